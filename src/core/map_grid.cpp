/*
 * Turns a map's record into a grid that answers what lies on a cell, and turns written directions
 * into routes. `load` checks the size, then the constructor copies the blocks, derives four
 * collision codes from each and places the neighbouring maps around the edges. `blocks_` and
 * `codes_` must agree, so a block changes only through `setBlock`, which reads its codes again.
 * Warps are not copied but looked up in the record at each call.
 */
#include "core/map_grid.hpp"

#include <charconv>

#include "base/logger.hpp"

namespace core {

static constexpr int MOST_BLOCKS = 255;  // a side
static constexpr size_t LONGEST = 1000;  // cells of a route that a mod may write

// y grows downwards, so `towards("up", 3)` is {0, -3}.
Cell towards(std::string_view direction, int cells) {
  if (direction == "up") return {0, -cells};
  if (direction == "down") return {0, cells};
  if (direction == "left") return {-cells, 0};
  if (direction == "right") return {cells, 0};
  return {};
}

std::string_view opposite(std::string_view direction) {
  if (direction == "up") return "down";
  if (direction == "down") return "up";
  return direction == "left" ? "right" : "left";
}

Route routeFrom(const Value& written) {
  static constexpr std::string_view DIRECTIONS[] = {"up", "down", "left", "right"};
  Route route;
  // Stores the constant from `DIRECTIONS`, not the view passed in, which points into the script's
  // text and could outlive it in the route. Unknown words, and the empty one, add nothing.
  auto add = [&](std::string_view direction, size_t count) {
    auto known = std::find(std::begin(DIRECTIONS), std::end(DIRECTIONS), direction);
    if (known != std::end(DIRECTIONS)) route.insert(route.end(), std::min(count, LONGEST), *known);
  };
  if (const Table* cells = written.table())
    for (size_t i = 1; i <= std::min(cells->length(), LONGEST); ++i) add(cells->get(double(i)).text(), 1);

  // A direction waits in `pending` until the next word shows whether a count follows. In "right 2
  // down 5" the "2" adds two steps right and empties `pending`, and the "5" adds five down; in "up
  // left" the word "left" adds one step up, and the line after the loop adds the last left.
  std::string_view text = written.text(), pending;
  while (!text.empty()) {
    std::string_view word = text.substr(0, text.find(' '));
    text.remove_prefix(std::min(word.size() + 1, text.size()));
    size_t count = 0;
    if (std::from_chars(word.data(), word.data() + word.size(), count).ec == std::errc())
      add(std::exchange(pending, {}), count);
    else
      add(std::exchange(pending, word), 1);
  }
  add(pending, 1);
  return route;
}

// Each step goes along the larger remaining distance, across on a tie. From {0, 0} to {3, 2} that
// gives right, right, down, right, down.
Route straightRoute(Cell from, Cell to) {
  int across = std::abs(to.x - from.x), along = std::abs(to.y - from.y);
  Route route;
  while (across + along > 0) {
    bool horizontal = across > 0 && across >= along;
    route.push_back(horizontal ? (to.x > from.x ? "right" : "left") : (to.y > from.y ? "down" : "up"));
    --(horizontal ? across : along);
  }
  return route;
}

// A side of 255 passes, 256 becomes 0, which callers treat as no usable map.
static int sideOf(const Value& def, const char* key) {
  int size = def[key].whole();
  return size <= MOST_BLOCKS ? size : 0;
}

std::unique_ptr<MapGrid> MapGrid::load(const Value& maps, const Value& tilesets, std::string_view id) {
  Value def = maps[id];
  if (def.isTable() && sideOf(def, "width") > 0 && sideOf(def, "height") > 0)
    return std::unique_ptr<MapGrid>(new MapGrid(maps, tilesets, id, def.table()));
  Logger::warn("there is no map %s", id);
  return nullptr;
}

// Relies on `load` having checked both sides: `width * height` is then at most 65025. The members
// are set in the order of the class, where `def` and `tileset` come before those that read them.
MapGrid::MapGrid(const Value& maps, const Value& tilesets, std::string_view id, Ref<Table> record)
    : id(id),
      def(std::move(record)),
      tileset(def->get("tileset").text()),
      width(def->get("width").whole()),
      height(def->get("height").whole()),
      borderBlock(def->get("borderBlock").whole()),
      collision_(tilesets[tileset]["collision"]),
      blocks_(size_t(width * height)),
      codes_(blocks_.size() * 4) {
  Value blocks = def->get("blocks");
  for (int by = 0; by < height; ++by)
    for (int bx = 0; bx < width; ++bx) {
      // Counts from 0, while the record's list counts from 1. The block must be stored before
      // `readCodes`, which fetches it through `blockAt`.
      int at = by * width + bx;
      blocks_[size_t(at)] = uint16_t(blocks[at + 1].whole(borderBlock));
      readCodes(bx, by);
    }
  struct Side {
    const char* name;
    bool vertical, before;
  };
  constexpr Side SIDES[] = {{"north", true, true}, {"south", true, false}, {"west", false, true}, {"east", false, false}};
  Value connections = def->get("connections");
  for (const Side& side : SIDES) {
    Value row = connections[side.name], other = maps[row["map"].text()];
    int w = sideOf(other, "width") * 2, h = sideOf(other, "height") * 2, offset = row["offset"].whole();
    if (w <= 0 || h <= 0) continue;
    // Puts the neighbour edge to edge with this map. One to the north, 10 blocks high, with offset
    // 4 starts at {4, -20}, so its last row is -1, right above row 0.
    Cell at = side.vertical ? Cell{offset, side.before ? -h : heightCells()} : Cell{side.before ? -w : widthCells(), offset};
    neighbours_.push_back({std::string(row["map"].text()), at, w, h});
  }
}

// A block that the tile set lacks is a wall.
void MapGrid::readCodes(int bx, int by) {
  // Block 0 is entry 1 of the list. Its four codes run left to right, then down: for block {3, 2}
  // the last one belongs to cell {7, 5}.
  Value codes = collision_[blockAt(bx, by) + 1];
  for (int cell = 0; cell < 4; ++cell)
    codes_[placeOf(bx * 2 + cell % 2, by * 2 + cell / 2, widthCells())] = uint8_t(codes[cell + 1].whole(0xFF));
}

int MapGrid::blockAt(int bx, int by) const {
  return bx >= 0 && by >= 0 && bx < width && by < height ? blocks_[placeOf(bx, by, width)] : borderBlock;
}

// Changes this grid's copy only; the shared record keeps its blocks.
bool MapGrid::setBlock(int bx, int by, int block) {
  if (bx < 0 || by < 0 || bx >= width || by >= height) return false;
  blocks_[placeOf(bx, by, width)] = uint16_t(block);
  readCodes(bx, by);
  return true;
}

bool MapGrid::walledOff(int from, int to, std::string_view direction) {
  // The mask drops the lowest three bits, so 0xB0 to 0xB7 and 0xC0 to 0xC7 count.
  auto wall = [](int code) { return code >= 0 && ((code & 0xF8) == 0xB0 || (code & 0xF8) == 0xC0); };
  // The wall may belong to either cell. Going up, the cell left behind must have its wall on the
  // upper side, the one entered on the lower side.
  return (wall(from) && CollPermissions::points(from, direction)) || (wall(to) && CollPermissions::points(to, opposite(direction)));
}

int MapGrid::warpAt(int x, int y) const {
  const Table* warps = def->get("warps").table();
  // The first match wins; without a list of warps the loop does not run and the answer is 0.
  for (int i = 1; warps && i <= int(warps->length()); ++i)
    if (Value warp = warps->get(i); warp["x"] == x && warp["y"] == y) return i;
  return 0;
}

}  // namespace core
