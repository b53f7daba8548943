/*
 * Decodes the binary cells of a map and answers which metatile, collision code and elevation a
 * position has. The decoded cells stay as they were read; changes go into a separate table of
 * overrides, which lookups consult first. `cellAt` and `midAt` let a function of a mod take over
 * and otherwise end in `ownCellAt`. Methods that change cells raise `revision` when they store or
 * remove something, and tell the tile layer what to refresh. `workerPacked` passes the file's
 * bytes and the overrides on to worker threads.
 */
#include "gen3/session/layout_native.hpp"

#include "gen3/session/game.hpp"

namespace gen3 {

// Little-endian: the bytes 0x34 0x12 give 0x1234. The casts keep a byte of 0x80 or more from
// counting as negative where `char` is signed. The caller must know that both bytes exist.
static int u16(std::string_view bytes, size_t at) { return uint8_t(bytes[at]) | uint8_t(bytes[at + 1]) << 8; }

int DecodedLayout::widthIn(std::string_view bytes) { return u16(bytes, 10); }
int DecodedLayout::heightIn(std::string_view bytes) { return u16(bytes, 12); }
// The border's metatiles follow the 16-byte header with two bytes each, so a border of 2 × 2 puts
// the first cell at 16 + 2 · 2 · 2 = 24. Needs at least 16 bytes, which is why `decode` tests
// `isLayout` first.
size_t DecodedLayout::firstCell(std::string_view bytes) { return 16 + 2 * size_t(uint8_t(bytes[14])) * uint8_t(bytes[15]); }

std::optional<DecodedLayout> DecodedLayout::decode(std::string_view bytes) {
  if (!isLayout(bytes) || bytes.size() < firstCell(bytes)) return {};
  DecodedLayout layout;
  layout.width = widthIn(bytes);
  layout.height = heightIn(bytes);
  layout.borderWidth = uint8_t(bytes[14]);
  layout.borderHeight = uint8_t(bytes[15]);
  for (size_t at = 16; at < firstCell(bytes); at += 2) layout.borderMids.push_back(u16(bytes, at));
  // A truncated file gives only the complete cells it contains: 20 × 10 cells need 800 bytes, and
  // if 400 follow the border, 100 cells or five rows are decoded.
  const size_t count = std::min(size_t(layout.width) * size_t(layout.height), (bytes.size() - firstCell(bytes)) / 4);
  layout.cells.reserve(count);
  for (size_t at = firstCell(bytes); layout.cells.size() < count; at += 4)
    layout.cells.push_back({uint16_t(u16(bytes, at)), uint8_t(bytes[at + 2]), uint8_t(bytes[at + 3])});
  return layout;
}

static Value asValue(const LayoutCell& cell) { return table({{"mid", cell.mid}, {"coll", cell.coll}, {"elev", cell.elev}}); }

static LayoutNative::Change changeOf(const Value& row) {
  // A field that is not a number counts as absent, so `setMetatiles` keeps that part of the cell.
  auto field = [&](const char* name) { return row[name].isNumber() ? std::optional(row[name].whole()) : std::nullopt; };
  return {row["x"].whole(), row["y"].whole(), field("mid"), field("coll"), field("elev")};
}

constexpr Operation LayoutNative::OPERATIONS[7] = {
    // These ignore functions of mods, so that such a function can call what it replaces.
    {"cellAt", [](Args a) { return Results(asValue(self<LayoutNative>(a).ownCellAt(argument(a, 1).whole(), argument(a, 2).whole()))); }},
    {"midAt", [](Args a) { return Results(self<LayoutNative>(a).ownCellAt(argument(a, 1).whole(), argument(a, 2).whole()).mid); }},
    {"collAt", [](Args a) { return Results(self<LayoutNative>(a).collAt(argument(a, 1).whole(), argument(a, 2).whole())); }},
    {"elevAt", [](Args a) { return Results(self<LayoutNative>(a).elevAt(argument(a, 1).whole(), argument(a, 2).whole())); }},
    {"applyOverride",
     [](Args a) {
       LayoutCell cell{uint16_t(argument(a, 3).whole()), uint8_t(argument(a, 4).whole(0xFF)), uint8_t(argument(a, 5).whole())};
       self<LayoutNative>(a).applyOverride(argument(a, 1).whole(), argument(a, 2).whole(), cell);
       return Results();
     }},
    {"setMetatiles",
     [](Args a) {
       std::vector<Change> rows;
       if (const Table* given = argument(a, 1).table())
         for (const auto& [key, row] : *given) rows.push_back(changeOf(row));
       return Results(self<LayoutNative>(a).setMetatiles(rows));
     }},
    {"clearOverrides", [](Args a) { self<LayoutNative>(a).clearOverrides(); }},
};
FIELDS(LayoutNative, mapId, pair, width, height, trueWidth, trueHeight, borderWidth, borderHeight, borderMids, revision)

Ref<LayoutNative> LayoutNative::fromDecoded(DecodedLayout decoded, std::string_view mapId, std::string_view pair,
                                            std::shared_ptr<const std::string> blob) {
  auto layout = make<LayoutNative>();
  layout->mapId = mapId;
  if (!pair.empty()) layout->pair = pair;
  layout->width = layout->trueWidth = decoded.width;
  layout->height = layout->trueHeight = decoded.height;
  layout->borderWidth = decoded.borderWidth;
  layout->borderHeight = decoded.borderHeight;
  if (!decoded.borderMids.empty()) layout->borderMids = std::move(decoded.borderMids);
  layout->cells_ = std::move(decoded.cells);
  layout->blob_ = std::move(blob);
  // The sizes are public and may change later; `workerPacked` compares them with this copy before
  // it hands out the file.
  layout->sizeInFile_ = {layout->width, layout->height, layout->trueWidth, layout->trueHeight};
  return layout;
}

int LayoutNative::borderAt(int x, int y) const {
  if (borderWidth <= 0 || borderHeight <= 0) return 0;
  // The remainder of a negative number is not positive in C++, so the size is added before a
  // second remainder: for a border width of 2, x = -1 gives -1, then 1, and so column 1.
  const int bx = (x % borderWidth + borderWidth) % borderWidth, by = (y % borderHeight + borderHeight) % borderHeight;
  const size_t at = size_t(by) * size_t(borderWidth) + size_t(bx);
  return at < borderMids.size() ? borderMids[at] : 0;
}

// Overrides come before the test of the bounds, so cells outside the map can be changed too. A
// border cell has only a metatile and keeps the default collision code, which is blocked. Inside
// the map but beyond the stored cells the result is metatile 0, also blocked; comparing `x` with
// `width` keeps such a column from reading a cell of the next row.
LayoutCell LayoutNative::ownCellAt(int x, int y) const {
  if (!overrides_.empty())
    if (auto at = overrides_.find(key(x, y)); at != overrides_.end()) return at->second;
  if (!inside(x, y)) return {uint16_t(borderAt(x, y))};
  const size_t at = size_t(y) * size_t(width) + size_t(x);
  return x < width && at < cells_.size() ? cells_[at] : LayoutCell{};
}

// The layout itself is the first argument, as in a method call from a script; only the first
// result is used.
static Value call(const Value& lookup, const LayoutNative& layout, int x, int y) {
  const Value arguments[] = {Value(Ref<Object>(const_cast<LayoutNative*>(&layout))), x, y};
  return lookup.function()->call(arguments)[0];
}

LayoutCell LayoutNative::cellAt(int x, int y) const {
  if (!replaced("cellAt")) return ownCellAt(x, y);
  const Value cell = call(extraFields->get("cellAt"), *this, x, y);
  return {uint16_t(cell["mid"].whole()), uint8_t(cell["coll"].whole(0xFF)), uint8_t(cell["elev"].whole())};
}

// A replaced `midAt` wins. Otherwise the metatile comes from `cellAt`, so a mod that replaces only
// that one changes this result too.
int LayoutNative::midAt(int x, int y) const {
  if (replaced("midAt")) return call(extraFields->get("midAt"), *this, x, y).whole();
  return cellAt(x, y).mid;
}

int LayoutNative::collAt(int x, int y) const { return cellAt(x, y).coll; }
int LayoutNative::elevAt(int x, int y) const { return cellAt(x, y).elev; }

// Reads past functions of mods. Stored cells outside the map's true size are reported as blocked,
// even if they have an override.
std::vector<uint8_t> LayoutNative::collArray() const {
  std::vector<uint8_t> codes;
  if (width <= 0 || height <= 0) return codes;
  codes.reserve(size_t(width) * size_t(height));
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) codes.push_back(inside(x, y) ? ownCellAt(x, y).coll : 0xFF);
  return codes;
}

// Null while the layout has no game or the game has no tile layer; changes are then stored without
// a refresh.
TileLayer* LayoutNative::view() const { return game ? game->tileLayer : nullptr; }

void LayoutNative::applyOverride(int x, int y, LayoutCell cell) {
  ++revision;
  overrides_[key(x, y)] = cell;
  if (TileLayer* layer = view()) layer->invalidateLayoutCell(*this, x, y);
}

int LayoutNative::setMetatiles(std::span<const Change> rows) {
  constexpr size_t SINGLY = 64;  // for more cells it is cheaper to refresh the whole layer
  if (rows.empty()) return 0;
  ++revision;
  for (const Change& row : rows) {
    // Read anew for each row, so that a later row for the same cell builds on the earlier one:
    // `mid` 5 and then `coll` 0 leave both in place, unless a mod's `cellAt` answers otherwise.
    const LayoutCell now = cellAt(row.x, row.y);
    overrides_[key(row.x, row.y)] = {uint16_t(row.mid.value_or(now.mid)), uint8_t(row.coll.value_or(now.coll)),
                                     uint8_t(row.elev.value_or(now.elev))};
  }
  if (TileLayer* layer = view()) {
    if (rows.size() > SINGLY)
      layer->invalidateLayer();
    else
      for (const Change& row : rows) layer->invalidateLayoutCell(*this, row.x, row.y);
  }
  return int(rows.size());
}

// Writes the source as overrides with its top left cell at (x, y). With a source width of 3, cell
// 4 lands one column right and one row down. Where a truncated source has no cells, the layout
// keeps its own.
int LayoutNative::stamp(const DecodedLayout& source, int x, int y) {
  if (source.width <= 0) return 0;
  for (size_t i = 0; i < source.cells.size(); ++i) {
    const int column = int(i) % source.width, row = int(i) / source.width;
    overrides_[key(x + column, y + row)] = source.cells[i];
  }
  if (!source.cells.empty()) ++revision;
  if (TileLayer* layer = view()) layer->invalidateLayer();
  return int(source.cells.size());
}

void LayoutNative::clearOverrides() {
  // Without overrides no cell changes, so the revision stays as it is.
  if (!overrides_.empty()) ++revision;
  overrides_.clear();
  if (TileLayer* layer = view()) layer->invalidateLayer();
}

// Workers read the file's bytes and cannot see functions of mods, so any replaced lookup or
// changed size rules the view out. The view shares ownership of the bytes but copies the
// overrides, so later changes do not reach it.
std::optional<PackedLayoutView> LayoutNative::workerPacked(bool picturesReplaced) const {
  const bool asInFile = sizeInFile_ == std::array{width, height, trueWidth, trueHeight};
  if (!blob_ || !asInFile || picturesReplaced || replaced("cellAt") || replaced("midAt")) return {};
  PackedLayoutView view{blob_, DecodedLayout::firstCell(*blob_), width, trueWidth, trueHeight, borderWidth, borderHeight, borderMids, {}};
  for (const auto& [place, cell] : overrides_) view.overrides.emplace(place, cell.mid);
  return view;
}

}  // namespace gen3
