/*
 * Finds one colour for each voxel of ground by weighing the captured picture against the art of
 * the map's tiles. The picture is shrunk to one texel per voxel and read back once, and later
 * lookups use that copy. Where `kestmar` is set, tile art is compared with the picture until a
 * verdict tells whether it fits, perhaps with red and blue swapped, and is then preferred. On
 * other maps the picture comes first and remembered tiles fill in, which `learn` collects and
 * `aligned` compares with the picture. Verdicts and memories belong to the `Diorama`, while cells
 * and tile art are cached here.
 */
#include "voxel/ground_colours.hpp"

#include <cmath>

#include "voxel/diorama.hpp"

namespace voxel {

// Floor rather than truncation, so that pixels just below zero fall into voxel -1 and not into
// voxel 0.
static int voxelOf(double px) { return int(std::floor(px / VOXEL)); }

static double apart(const Colour& a, const Colour& b) { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b); }

// --- the picture

GroundPicture::GroundPicture(Diorama& b, const CapturedFrame& captured)
    : captured_(captured), left_(voxelOf(captured.corner.x)), top_(voxelOf(captured.corner.y)) {
  // The extra texel is for a corner that lies inside a voxel. With voxels of 4 px, a width of 240
  // starting at pixel 2 touches voxels 0 to 60, which makes 61.
  const Ref<host::Canvas> small =
      b.g.newCanvas({.width = (captured.w + VOXEL - 1) / VOXEL + 1, .height = (captured.h + VOXEL - 1) / VOXEL + 1});
  const Ref<host::Canvas> ground = groundInClearAir(b, captured);
  // On failure the picture stays empty, and `block` then answers with no colour.
  if (!small || !ground) return;
  const host::SavedAll saved(b.g);
  b.g.origin();
  b.g.setScissor({});
  b.g.setShader({});
  b.g.setColor({});
  b.g.setBlend(host::Blend::Replace);
  b.g.setTarget(small);
  b.g.clear({0, 0, 0, 0});
  // The centre of each texel must hit the centre of one pixel of its voxel.
  auto offset = [](int px, int voxel) { return (float(px - voxel * VOXEL) - .5f) / VOXEL; };
  // With voxels of 4 px and a corner at 0 the offset is -.125, so the centre of texel 0, at .5,
  // reads the source at 2.5, the centre of pixel 2. That is the pixel whose position `block`
  // tests.
  b.g.draw(ground, offset(captured.corner.x, left_), offset(captured.corner.y, top_), {.sx = 1.f / VOXEL, .sy = 1.f / VOXEL});
  picture_ = small->read();
}

std::optional<Colour> GroundPicture::block(int x, int y) const {
  // A voxel that is cut by the picture's edge counts only if its sampled pixel is inside.
  const int px = x * VOXEL + 2 - captured_.corner.x, py = y * VOXEL + 2 - captured_.corner.y;
  if (!*this || px < 0 || py < 0 || px >= captured_.w || py >= captured_.h) return {};
  const host::Pixel seen = picture_.at(x - left_, y - top_);
  return Colour{float(seen.r) / 255, float(seen.g) / 255, float(seen.b) / 255};
}

std::optional<Colour> GroundPicture::at(double x, double y) const { return block(voxelOf(x), voxelOf(y)); }

// --- the ground

GroundColours::Place& GroundColours::place(int cx, int cy) {
  const uint64_t key = cellKey(cx, cy);
  // Neighbouring lookups mostly hit the same cell, so the last one is kept. The pointer stays
  // valid while the map grows, because an unordered map does not move its elements.
  if (last_ && key == lastKey_) return *last_;
  Place& place = places_[key];
  lastKey_ = key;
  last_ = &place;
  if (std::exchange(place.known, true)) return place;
  place.cell = map_.cell(cx, cy);
  const CellInfo& cell = place.cell;
  if (cell.border || !cell.pair || cell.mid < 0) return place;
  if (!map_.kestmar) {
    place.art = b_.memories.art(cell.pair, cell.mid);
    return place;
  }
  place.check = &b_.art[cell.pair];
  // Cells with the same tile share one set of colours, read only the first time at the middle of
  // each voxel.
  const auto [art, fresh] = arts_.try_emplace(TileVerdicts::key(cell));
  if (fresh)
    for (int i = 0; i < PER * PER; ++i) art->second[size_t(i)] = map_.tilePixel(cell, i % PER * VOXEL + 2, i / PER * VOXEL + 2);
  place.art = &art->second;
  return place;
}

// Also compares neighbouring pixels, as water and flowers are animated.
void GroundColours::compare(const Place& place, int i, int j, const Colour& seen) {
  constexpr int ENOUGH = 4000;
  if (!place.check || place.check->samples >= ENOUGH) return;
  // Colours differ by at most 3 in total, so a 9 that is left over means that the tile had no
  // pixel here.
  double same = 9, swapped = 9;
  for (int y = j * VOXEL + 1; y <= j * VOXEL + 3; ++y)
    for (int x = i * VOXEL + 1; x <= i * VOXEL + 3; ++x)
      if (const auto own = map_.tilePixel(place.cell, x, y)) {
        same = std::min(same, apart(*own, seen));
        swapped = std::min(swapped, apart({own->b, own->g, own->r}, seen));
      }
  if (same == 9) return;
  constexpr double ALIKE = .12;
  ++place.check->samples;
  // A greyish pixel can count for both orders and so favours neither. Art of .8, .4, .2 seen as
  // .2, .4, .8 is 1.2 away as it is and 0 away when swapped, so only the second count grows.
  place.check->same += same < ALIKE;
  place.check->swapped += swapped < ALIKE;
}

ArtCheck::Verdict artOf(const std::map<int, ArtCheck>& all, const ArtCheck& pair) {
  if (const ArtCheck::Verdict own = pair.verdict(); own != ArtCheck::Verdict::None) return own;
  // Without a verdict of its own, a pair follows the majority of those that passed. A tie means
  // unswapped, and no evidence at all means no verdict.
  int same = 0, swapped = 0;
  for (const auto& [other, check] : all)
    if (check.passed()) {
      same += check.same;
      swapped += check.swapped;
    }
  if (same + swapped == 0) return ArtCheck::Verdict::None;
  return swapped > same ? ArtCheck::Verdict::Swapped : ArtCheck::Verdict::Good;
}

std::optional<Colour> GroundColours::at(double x, double y) {
  // Floor keeps negative places right: with 4 voxels to a cell, voxel -1 lies in cell -1 at
  // position 3.
  const int vx = voxelOf(x), vy = voxelOf(y), cx = int(std::floor(double(vx) / PER)), cy = int(std::floor(double(vy) / PER));
  const int i = vx - cx * PER, j = vy - cy * PER;
  Place& here = place(cx, cy);
  const std::optional<Colour> own = here.art ? (*here.art)[size_t(j) * PER + size_t(i)] : std::nullopt;
  const std::optional<Colour> seen = picture_.block(vx, vy);
  if (!map_.kestmar) return seen ? seen : own;
  using enum ArtCheck::Verdict;
  const ArtCheck::Verdict verdict = here.check ? artOf(b_.art, *here.check) : None;
  const bool right = own && (verdict == Good || verdict == Swapped);
  // Comparing goes on while the verdict is only borrowed from other pairs, so that this pair can
  // still reach its own.
  if (seen && !(right && here.check->passed())) compare(here, i, j, *seen);
  fromTiles += right;
  fromScreen += !right && seen;
  if (!right) return seen;
  return verdict == Swapped ? Colour{own->b, own->g, own->r} : *own;
}

// Fits a linear change of each channel, since the known colours may have been learned at another time of day.
class SkyShift {
 public:
  void add(const Colour& known, const Colour& seen) {
    const float from[] = {known.r, known.g, known.b}, to[] = {seen.r, seen.g, seen.b};
    for (size_t i = 0; i < 3; ++i) channels_[i].add(from[i], to[i]);
  }
  Colour of(const Colour& known) const { return {channels_[0].of(known.r), channels_[1].of(known.g), channels_[2].of(known.b)}; }

 private:
  struct Channel {
    double n = 0, x = 0, y = 0, xx = 0, xy = 0;
    void add(double from, double to) {
      ++n;
      x += from;
      y += to;
      xx += from * from;
      xy += from * to;
    }
    float of(float from) const {
      constexpr double LEAST = .6, MOST = 1.4;
      // A least squares slope, held between .6 and 1.4 so that a few odd samples cannot distort
      // it. Known .2 and .6 seen as .2 and .4 would give .5, which becomes .6, so .6 maps to .42.
      // If the known values are all alike, the slope is 1 and only the mean shifts. At least one
      // sample must have been added, as `n` divides.
      const double spread = xx - x * x / n, slope = spread > 1e-6 ? std::clamp((xy - x * y / n) / spread, LEAST, MOST) : 1;
      return float(y / n + slope * (from - x / n));
    }
  };
  std::array<Channel, 3> channels_;
};

bool GroundColours::aligned() {
  if (map_.kestmar || !picture_) return true;
  static constexpr int INNER[] = {5, 6, 9, 10};
  const CapturedFrame& captured = picture_.captured();
  const int mx = int(std::floor((captured.corner.x + captured.w / 2.) / CELL)),
            my = int(std::floor((captured.corner.y + captured.h / 2.) / CELL));
  struct Pair {
    Colour known, seen;
  };
  std::vector<std::vector<Pair>> cells;
  SkyShift shift;
  for (int cy = my - 8; cy <= my + 8; cy += 2)
    for (int cx = mx - 12; cx <= mx + 12; cx += 2) {
      const TileArt* art = place(cx, cy).art;
      if (!art) continue;
      std::vector<Pair> samples;
      for (const int block : INNER)
        if (const auto seen = picture_.block(cx * PER + block % PER, cy * PER + block / PER)) {
          // The art's colour is read without a check, which relies on remembered tiles being
          // whole; `learn` stores no others.
          samples.push_back({*(*art)[size_t(block)], *seen});
          shift.add(samples.back().known, *seen);
        }
      if (samples.size() >= 3) cells.push_back(std::move(samples));
    }
  // This has to wait until the shift was fitted to all samples. One sample in a cell may miss, for
  // instance where something covers the ground.
  const size_t matched = size_t(std::ranges::count_if(cells, [&](const std::vector<Pair>& samples) {
    const auto good = std::ranges::count_if(samples, [&](const Pair& pair) { return apart(pair.seen, shift.of(pair.known)) < .15; });
    return size_t(good) + 1 >= samples.size();
  }));
  b_.framing.aligned = std::to_string(matched) + "/" + std::to_string(cells.size());
  // Fewer than 8 cells prove nothing. Otherwise half must match: 4 of 8 passes, 3 of 8 does not.
  return cells.size() < 8 || 2 * matched >= cells.size();
}

int GroundColours::learn(const Tick& tick) {
  const CapturedFrame& captured = picture_.captured();
  if (map_.kestmar || !picture_) return 0;
  // Rounding up at the start and down at the end leaves only cells that lie wholly in the picture.
  // With cells of 16 px, a picture from 5 to 245 gives cells 1 to 14.
  auto first = [](int px) { return int(std::ceil(px / double(CELL))); };
  auto past = [](int px) { return int(std::floor(px / double(CELL))); };
  int learned = 0;
  for (int cy = first(captured.corner.y); cy < past(captured.corner.y + captured.h); ++cy) {
    tick();
    for (int cx = first(captured.corner.x); cx < past(captured.corner.x + captured.w); ++cx) {
      Place& here = place(cx, cy);
      if (here.cell.border || !here.cell.pair || here.cell.mid < 0) continue;
      // Asks the memory again, as a place cached earlier stays without art even if another cell
      // has since taught the same tile. This also keeps a repeated tile from being learned twice.
      if (!here.art) here.art = b_.memories.art(here.cell.pair, here.cell.mid);
      if (here.art) continue;
      TileArt art;
      bool whole = true;
      for (int i = 0; i < PER * PER && whole; ++i) {
        art[size_t(i)] = picture_.block(cx * PER + i % PER, cy * PER + i / PER);
        whole = art[size_t(i)].has_value();
      }
      if (!whole) continue;
      here.art = b_.memories.learn(here.cell.pair, here.cell.mid, art);
      ++learned;
    }
  }
  return learned;
}

}  // namespace voxel
