// Judges tiles by their art. The art is visible only near the camera, so verdicts are kept by tile; otherwise a forest would turn into a
// solid block when seen from elsewhere.
#include <algorithm>
#include <cmath>

#include "voxel/build_context.hpp"

namespace voxel {

namespace {

using Kept = std::unordered_map<uint64_t, bool>;

std::optional<bool> recall(const Kept& kept, const CellInfo& cell) {
  const auto verdict = kept.find(TileVerdicts::key(cell));
  return cell.mid < 0 || verdict == kept.end() ? std::nullopt : std::optional(verdict->second);
}
bool keep(Kept& kept, const CellInfo& cell, bool verdict) {
  if (cell.mid >= 0) kept[TileVerdicts::key(cell)] = verdict;
  return verdict;
}

struct Corners {
  int seen = 0, hits = 0;
};
Corners corners(const BuildContext& b, int cx, int cy, int near, int far, bool (*rule)(Colour)) {
  Corners found;
  for (int y : {near, far})
    for (int x : {near, far})
      if (const auto sample = b.colour(cx * CELL + x, cy * CELL + y)) {
        ++found.seen;
        found.hits += rule(*sample);
      }
  return found;
}

}  // namespace

std::optional<bool> BuildContext::foliage(int cx, int cy) {
  return once(known(cx, cy).foliage, [&]() -> std::optional<bool> {
    const CellInfo* cell = hasArt() ? at(cx, cy) : nullptr;
    return cell ? judgeFoliage(cx, cy, *cell) : std::nullopt;
  });
}

std::optional<bool> BuildContext::judgeFoliage(int cx, int cy, const CellInfo& cell) {
  tick();
  if (source.shape && isPost(source.shape(cell))) return false;  // the green around a street lamp is lawn
  const Corners found = corners(*this, cx, cy, 2, 13, isLeafColour);
  if (found.seen < 3) return recall(verdicts.leaf, cell);
  // The mean colour excludes earth mounds with grass at the corners.
  const CellStats* whole = stats(cx, cy);
  return keep(verdicts.leaf, cell, found.hits >= 3 && (!whole || isGreen(whole->mean)));
}

std::optional<bool> BuildContext::rock(int cx, int cy) {
  return once(known(cx, cy).rock, [&]() -> std::optional<bool> {
    const CellInfo* cell = at(cx, cy);
    return cell ? judgeRock(cx, cy, *cell) : std::nullopt;
  });
}

std::optional<bool> BuildContext::judgeRock(int cx, int cy, const CellInfo& cell) {
  tick();
  if (cell.cliff) return true;
  const Corners found = corners(*this, cx, cy, 3, 12, isRockColour);
  return found.seen == 4 ? keep(verdicts.rock, cell, found.hits >= 3) : recall(verdicts.rock, cell);
}

bool isThingOnLawn(BuildContext& b, int cx, int cy) {
  const CellStats* art = b.stats(cx, cy);
  auto isGrey = [](Colour c) { return luminance(c) > .2 && std::abs(c.r - c.g) < .08 && c.b >= c.g; };
  auto isBush = [&](int x) { return b.isStructure(x, cy) && b.foliage(x, cy) != false; };
  return art && std::ranges::count_if(art->samples, isGrey) >= 2 && !isBush(cx - 1) && !isBush(cx + 1);
}

// Bright art is higher. The shade follows the rounded height, so that equal neighbours can be merged.
Relief relief(const BuildContext& b, double x, double y, double low, double high) {
  const auto sample = b.options.lumps ? b.colour(x, y) : std::nullopt;
  if (!sample) return {};
  const double bright = std::clamp((luminance(*sample) - .15) / .6, 0., 1.), step = std::max(1, b.options.reliefStep);
  const double offset = std::clamp(std::floor((low + (high - low) * bright) / step + .5) * step, low, high);
  const double part = high > low ? (offset - low) / (high - low) : bright;
  return {offset, std::floor((.86 + .14 * part) * 32 + .5) / 32};
}

}  // namespace voxel
