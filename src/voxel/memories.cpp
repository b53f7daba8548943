/*
 * Keeps learned lamps, map types and tile art in two tab-separated text files, and cell kinds in
 * memory only. Each file is read on first use and merged with what this session has learned; save
 * writes it back when there is something new. A load that fails on an existing file turns off
 * writing for that file, while learning goes on in memory.
 */
#include "voxel/memories.hpp"

#include <charconv>

#include "voxel/diorama.hpp"

namespace voxel {

using Keep = mods::ModHandle::Keep;
constexpr std::string_view LAMPS = "lamps/v2.txt", ART = "tileart/v3.txt";

// An existing file that cannot be read must not be overwritten.
std::string Memories::read(std::string_view folder, std::string_view file, bool& writable) {
  // With no text, writing stays allowed only if the folder does not list the file, meaning it is
  // really absent.
  if (auto text = b_.mod.load(Keep::Installation, file)) return *text;
  writable = std::ranges::none_of(b_.mod.list(Keep::Installation, folder), [&](const std::string& name) { return file.ends_with(name); });
  return {};
}

// Lines of the form "key<tab>value"; others are skipped.
static void eachLine(std::string_view text, FunctionRef<void(std::string_view key, std::string_view value)> visit) {
  // The last line needs no line break. The views passed to `visit` point into the text and must be
  // copied to outlive it.
  while (!text.empty()) {
    const size_t end = std::min(text.find('\n'), text.size());
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    if (const size_t tab = line.find('\t'); tab != 0 && tab != line.npos) visit(line.substr(0, tab), line.substr(tab + 1));
  }
}

// The whole text must be a number: "12" passes, while "12x", "-1", an empty text and an overflow
// give none.
static std::optional<int> numberIn(std::string_view text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() && number >= 0 ? std::optional(number) : std::nullopt;
}

// --- street lamps and map types

void Memories::loadLamps() {
  // Set before reading, so a failed load is not tried again.
  if (std::exchange(lampsLoaded_, true)) return;
  const std::string own = std::string(b_.game.profile().family) + ":", ownType = "T:" + own;
  eachLine(read("lamps", LAMPS, lampsWritable_), [&](std::string_view key, std::string_view value) {
    const auto number = numberIn(value);
    if (!number) return;
    if (key.starts_with(ownType)) {
      // Does not replace a type already learned in this session, which is newer than the file.
      b_.maps.types.emplace(key.substr(ownType.size()), *number);
    } else if (key.starts_with(own)) {
      lamps_[std::string(key.substr(own.size()))].tiles.insert(*number);
      ++lampsSaved_;
    } else {
      others_.push_back(std::string(key) + '\t' + std::string(value));
    }
  });
}

LampMemory& Memories::lamps(std::string_view map) {
  loadLamps();
  return lamps_[std::string(map)];
}

void Memories::saveLamps() {
  // Before loading, the lines of other families are unknown, and writing would lose them.
  if (!lampsLoaded_ || !lampsWritable_) return;
  size_t count = 0;
  for (const auto& [map, memory] : lamps_) count += memory.tiles.size();
  // Only the number of tiles is compared, which is enough to notice added ones.
  if (count == lampsSaved_ && !b_.maps.typesDirty) return;
  lampsSaved_ = count;
  b_.maps.typesDirty = false;
  std::vector<std::string> lines = others_;
  const std::string own = std::string(b_.game.profile().family) + ":";
  for (const auto& [map, memory] : lamps_)
    for (const int tile : memory.tiles) lines.push_back(own + map + '\t' + std::to_string(tile));
  for (const auto& [map, type] : b_.maps.types) lines.push_back("T:" + own + map + '\t' + std::to_string(type));
  // Sorting makes the file independent of the order in which things were learned.
  std::ranges::sort(lines);
  std::string text;
  for (const std::string& line : lines) text += line + '\n';
  b_.mod.store(Keep::Installation, LAMPS, text);
}

// --- how tiles look

static std::optional<TileArt> artFrom(std::string_view digits) {
  // Six hex digits for each pixel: "ff8000" becomes 1, about .502 and 0. One bad digit rejects the
  // whole tile.
  if (digits.size() != PER * PER * 6) return {};
  TileArt art;
  for (size_t i = 0; i < art.size(); ++i) {
    std::array<float, 3> channels{};
    for (size_t c = 0; c < 3; ++c) {
      int byte = 0;
      const char* at = digits.data() + i * 6 + c * 2;
      if (std::from_chars(at, at + 2, byte, 16).ptr != at + 2) return {};
      channels[c] = float(byte) / 255;
    }
    art[i] = Colour{channels[0], channels[1], channels[2]};
  }
  return art;
}

static void append(std::string& text, const TileArt& art) {
  constexpr std::string_view DIGITS = "0123456789abcdef";
  for (const auto& colour : art)
    for (const float channel : {colour->r, colour->g, colour->b}) {
      // Rounding, not truncating, gives back the same byte that artFrom divided by 255.
      const auto byte = size_t(std::lround(channel * 255));
      text += DIGITS[byte / 16];
      text += DIGITS[byte % 16];
    }
}

static uint64_t keyOf(int pair, int mid) { return TileVerdicts::key({.mid = mid, .pair = pair}); }

void Memories::loadArt() {
  if (std::exchange(artLoaded_, true)) return;
  eachLine(read("tileart", ART, artWritable_), [&](std::string_view key, std::string_view value) {
    // The last colon separates the tile number, so the name before it may contain colons itself.
    const size_t colon = key.rfind(':');
    const auto mid = colon == key.npos ? std::nullopt : numberIn(key.substr(colon + 1));
    const auto art = mid ? artFrom(value) : std::nullopt;
    // Of two lines for the same tile the first wins. Rejected lines are left out of artFile_ and
    // so vanish from the file at the next save.
    if (!art || !art_.emplace(keyOf(b_.maps.names.number(key.substr(0, colon)), *mid), *art).second) return;
    artFile_ += std::string(key) + '\t' + std::string(value) + '\n';
  });
}

// The pointer stays valid while other tiles are learned, since growing an unordered_map does not
// move its elements and nothing here erases them.
const TileArt* Memories::art(int pair, int mid) {
  loadArt();
  const auto known = art_.find(keyOf(pair, mid));
  return known == art_.end() ? nullptr : &known->second;
}

// The first art learned for a tile stays; later calls return it and ignore their own.
const TileArt* Memories::learn(int pair, int mid, const TileArt& art) {
  loadArt();
  const auto [known, fresh] = art_.emplace(keyOf(pair, mid), art);
  if (fresh) fresh_.emplace_back(pair, mid);
  return &known->second;
}

// Only new tiles are encoded; the rest of the file is kept as text.
void Memories::saveArt() {
  constexpr size_t MANY = 40;
  constexpr double LONG = 30;  // seconds
  // Waits for 40 new tiles or 30 seconds since the last save, because each save stores the whole
  // file again.
  if (fresh_.empty() || !artWritable_ || (fresh_.size() < MANY && b_.now() - artSavedAt_ < LONG)) return;
  artSavedAt_ = b_.now();
  for (const auto& [pair, mid] : fresh_) {
    artFile_ += b_.maps.names.name(pair) + ':' + std::to_string(mid) + '\t';
    append(artFile_, *art(pair, mid));
    artFile_ += '\n';
  }
  fresh_.clear();
  b_.mod.store(Keep::Installation, ART, artFile_);
}

void Memories::save() {
  saveLamps();
  saveArt();
}

// Large areas are sampled at every second cell both ways: 80 by 60 cells is above 4000, so 40 by
// 30 are checked. Border cells do not count, and an area with nothing to count gives 0.
double Memories::seen(const MapCells& map, const CellRect& cells) {
  constexpr int MANY = 4000;
  const int step = cells.cols() * cells.rows() > MANY ? 2 : 1;
  int all = 0, known = 0;
  for (int y = cells.y0; y <= cells.y1; y += step)
    for (int x = cells.x0; x <= cells.x1; x += step) {
      const CellInfo cell = map.cell(x, y);
      if (cell.border || !cell.pair || cell.mid < 0) continue;
      ++all;
      known += art(cell.pair, cell.mid) != nullptr;
    }
  return all ? double(known) / all : 0;
}

// --- cell kinds

std::shared_ptr<Memories::CellKinds> Memories::kinds(const MapCells& map) {
  constexpr size_t MOST = 4;
  // The entry holds on to the definition and the world it was made for, so a new world cannot turn
  // up at the same address and pass for the old one.
  Kinds& memo = kinds_[map.id];
  if (!memo.cells || memo.def != map.def || memo.world != map.world() || memo.revision != map.revision)
    memo = {.def = map.def, .world = map.world(), .revision = map.revision, .cells = std::make_shared<CellKinds>()};
  memo.used = b_.now();
  // Taken before the cleanup, so the caller's kinds stay alive even if their entry is dropped.
  auto found = memo.cells;
  while (kinds_.size() > MOST) kinds_.erase(std::ranges::min_element(kinds_, {}, [](const auto& entry) { return entry.second.used; }));
  return found;
}

}  // namespace voxel
