/*
 * Loads the maps of a dataset as grids of cell codes and searches them for cells that a player can
 * reach. The constructor loads the maps, and already notes faults in them. `walk` then spreads
 * from a starting cell over steps, ledges, warps and seams, and marks what it reaches in each
 * map's `reached`. `checkReached` compares warps, signs and people with those marks, so it belongs
 * after the last walk. The checks of warps, seams, texts and file names do not depend on the walk.
 */
#include "practice/world_walk.hpp"

#include <deque>

namespace practice {

// `COUNTER` is the code of a cell across which one can talk; `TEXT_WIDTH` is the number of letters
// that fit on a line.
static constexpr int COUNTER = 0x90, TEXT_WIDTH = 18;
namespace {
struct Direction {
  // `opposite` is the side by which the neighbouring map must join back: who goes up enters it
  // from its south.
  std::string_view name, opposite;
  int dx, dy;
};
// The order is relied on elsewhere: `hops` uses the index as a bit number, and `walk` takes 0 and
// 1 as vertical, 2 and 3 as horizontal.
constexpr Direction DIRECTIONS[] = {{"up", "south", 0, -1}, {"down", "north", 0, 1}, {"left", "east", -1, 0}, {"right", "west", 1, 0}};
constexpr std::string_view SIDE_NAMES[] = {"north", "south", "west", "east"};  // in the order of `DIRECTIONS`
}  // namespace

// Sorts codes into land and the rest. Walls are the listed codes, negative ones, 0x90 to 0x9F, and
// the first five of each eight from 0x80 to 0x8F: 0x8A is a wall, as 0x8A % 8 is 2, but 0x8D is
// land. Among the codes from 0x20 to 0x2F, 0x23 and 0x2B are land. Ledges, from 0xA0, are not land
// either, since they are only jumped over.
bool isLand(int code) {
  static constexpr int WALLS[] = {0x07, 0x0F, 0x12, 0x15, 0x1A, 0x1D, 0x27, 0x2F, 0x62, 0x6A, 0xFF};
  int high = code & 0xF8;
  bool wall = std::find(std::begin(WALLS), std::end(WALLS), code) != std::end(WALLS) || code < 0 || code >> 4 == 9 ||
              ((high == 0x80 || high == 0x88) && code % 8 < 5);
  bool water = (code >> 4 == 2 && code != 0x23 && code != 0x2B) || code >> 4 == 3 || code >> 4 == 0xC;
  return !wall && !water && code >> 4 != 0xA;
}
// Obstacles that the player can pass later: small trees to cut, water, currents.
static bool opensLater(int code) { return code == 0x12 || code >> 4 == 3 || (code >> 4 == 2 && code != 0x27 && code != 0x2F); }
// People who block the way until the story moves them.
static bool stepsAside(std::string_view object) {
  // Objects with "BOULDER" anywhere in their name count as well. `load` does not enter any of
  // these as obstacles.
  static constexpr std::string_view GUARDS[] = {"TOWN4CITY_GUARD2", "TOWN4CITY_CAVE_GUARD", "TOWN4CITY_GANG",  "TOWN9CITY_GANG1",
                                                "TOWN9CITY_GANG8",  "GAMECORNER_GANG",      "ROUTE12_SLEEPER", "ROUTE16_SLEEPER"};
  return std::find(std::begin(GUARDS), std::end(GUARDS), object) != std::end(GUARDS) || object.find("BOULDER") != object.npos;
}
// Ledges: right, left, up, down, then the four corners.
static bool hops(int code, int direction) {
  // One bit for each index in `DIRECTIONS`: 1 up, 2 down, 4 left, 8 right. Code 0xA4 holds 8 | 2 =
  // 10, so it can be jumped downwards (10 >> 1 & 1 is 1) but not upwards (10 & 1 is 0).
  static constexpr int BY_CODE[] = {8, 4, 1, 2, 8 | 2, 4 | 2, 8 | 1, 4 | 1};
  return code >> 4 == 0xA && (code & 15) < 8 && BY_CODE[code & 15] >> direction & 1;
}

// Beyond the edge the code is 0xFF, a wall, so no cell outside is free.
bool Map::free(int x, int y) const { return (isLand(code(x, y)) || opensLater(code(x, y))) && !taken.contains({x, y}); }

bool Map::canTalkTo(int x, int y) const {
  return std::any_of(std::begin(DIRECTIONS), std::end(DIRECTIONS), [&](const Direction& d) {
    // The thing's own cell need not be reached. Across a counter, the cell two steps away in the
    // same direction must be.
    return reached.contains({x + d.dx, y + d.dy}) ||
           (code(x + d.dx, y + d.dy) == COUNTER && reached.contains({x + 2 * d.dx, y + 2 * d.dy}));
  });
}

bool hopsDown(int code) { return hops(code, 1); }

WorldWalk::WorldWalk(const core::Data& data) : data_(data) {
  for (const auto& [letter, code] : *data_["font"]["chars"].table()) letters_.emplace_back(letter.text());
  for (const auto& [id, def] : *data_["maps"].table()) load(std::string(id.text()), def);
}

void WorldWalk::load(const std::string& id, const Value& def) {
  // The dataset gives sizes in blocks of 2 by 2 cells, so a width of 10 becomes 20 cells.
  Map map{id, def, def["width"].whole() * 2, def["height"].whole() * 2, {}, {}, {}};
  Value tileset = data_["tilesets"][def["tileset"].text()], blocks = def["blocks"];
  exists("tilesets", def["tileset"], id);
  // Cells that no valid block fills stay walls.
  map.codes.resize(size_t(map.width * map.height), 0xFF);
  // Returns before the map is stored, so it is missing from `maps_` and warps to it count as
  // leading nowhere.
  if (!blocks.isTable() || int(blocks.table()->length()) != map.width * map.height / 4)
    return addFault("%s: %dx%d cells, but other blocks", id, map.width, map.height);
  if (tileset["collision"][def["borderBlock"].whole(-1) + 1].isNone()) addFault("%s: no border", id);
  each(blocks, [&](const Value& block, int i) {
    Value codes = tileset["collision"][block.whole(-1) + 1];
    if (codes.isNone() || tileset["blocks"][block.whole() + 1].isNone()) return addFault("%s: no block %s", id, base::toText(block));
    // Blocks are counted from 1, row by row. On a map 20 cells wide, block 13 starts at cell (4,
    // 2), and its last cell is index 3 * 20 + 4 + 1 = 65.
    int x = (i - 1) % (map.width / 2) * 2, y = (i - 1) / (map.width / 2) * 2;
    for (int cell = 0; cell < 4; ++cell) map.codes[size_t((y + cell / 2) * map.width + x + cell % 2)] = codes[cell + 1].whole(0xFF);
  });
  each(def["objects"], [&](const Value& object, int) {
    // Only people who are there from the start and stay block a cell: hidden ones, those tied to
    // an event and those who step aside leave it open.
    if (!object["hidden"].truthy() && object["event"].isNone() && !stepsAside(object["name"].text()))
      map.taken.insert({object["x"].whole(), object["y"].whole()});
  });
  maps_[id] = std::move(map);
}

void WorldWalk::checkWidth(std::string_view who, std::string_view text) {
  int width = 0;
  while (!text.empty()) {
    // Skips a slot in braces. A brace that is never closed is treated as a letter.
    if (size_t end = text[0] == '{' ? text.find('}') : std::string_view::npos; end != std::string_view::npos) {
      text.remove_prefix(end + 1);
      continue;
    }
    // Control characters start a new line, except code 1, which keeps the count. The test for more
    // than 0 lets the bytes of longer letters, negative where `char` is signed, pass on to the
    // search below.
    if (text[0] < 0x20 && text[0] > 0) {
      width = text[0] == 1 ? width : 0;
      text.remove_prefix(1);
      continue;
    }
    // A letter may take several bytes but counts as one.
    auto letter = std::find_if(letters_.begin(), letters_.end(), [&](const std::string& l) { return text.starts_with(l); });
    if (letter == letters_.end()) return addFault("%s: no letter for %s", who, text.substr(0, 3));
    text.remove_prefix(letter->size());
    // Tests for equality so that each line is reported once, at its 19th letter, however long it
    // is.
    if (++width == TEXT_WIDTH + 1) addFault("%s: a line is too wide", who);
  }
}

Map* WorldWalk::find(const Value& id) {
  auto found = maps_.find(id.text());
  return found == maps_.end() ? nullptr : &found->second;
}

// Where a warp leads: through "LAST_MAP" to every map outside that has a way in.
std::vector<std::pair<Map*, Value>> WorldWalk::warpTargets(const Map& map, const Value& warp) {
  std::vector<std::pair<Map*, Value>> ends;
  for (auto& [id, other] : maps_) {
    // An ordinary warp has at most one end. "LAST_MAP" has one for each map that is outdoors or
    // has an environment, and has a warp to this one. The arrival is none if that map lacks the
    // numbered warp; callers must expect this.
    bool last = warp["destMap"] == "LAST_MAP", entrance = false;
    if (last && (other.def["outdoor"].truthy() || !other.def["environment"].isNone()))
      each(other.def["warps"], [&](const Value& w, int) { entrance |= w["destMap"] == map.id; });
    if (last ? entrance : warp["destMap"] == id) ends.emplace_back(&other, other.def["warps"][warp["destWarp"].whole()]);
  }
  return ends;
}

void WorldWalk::checkWarps(Map& map) {
  each(map.def["warps"], [&](const Value& warp, int i) {
    std::string who = map.id + ", warp " + std::to_string(i);
    // A warp without a place gets code 0xFF, and so is reported too.
    if (int code = map.code(warp["x"].whole(-1), warp["y"].whole(-1)); code < 0x60 || code > 0x7F)
      addFault("%s: lies on code %d", who, code);
    auto ends = warpTargets(map, warp);
    if (ends.empty()) addFault("%s leads nowhere", who);
    for (auto& [to, arrival] : ends) {
      if (arrival.isNone()) {
        addFault("%s: %s has no warp %s", who, to->id, base::toText(warp["destWarp"]));
        continue;
      }
      auto back = warpTargets(*to, arrival);
      // Compares maps, not warps: the way back may end at another warp of this map.
      if (std::none_of(back.begin(), back.end(), [&](const auto& end) { return end.first == &map; }))
        addFault("%s: no way back from %s", who, to->id);
    }
  });
}

void WorldWalk::checkConnections(Map& map) {
  for (int side = 0; side < 4; ++side) {
    Value seam = map.def["connections"][SIDE_NAMES[side]];
    if (seam.isNone()) continue;
    Map* other = find(seam["map"]);
    if (!other) {
      addFault("%s: no map %s beyond the %s side", map.id, base::toText(seam["map"]), SIDE_NAMES[side]);
      continue;
    }
    Value back = other->def["connections"][DIRECTIONS[side].opposite];
    // Both maps must name each other, with opposite offsets: 5 on one side needs -5 on the other.
    if (!(back["map"] == map.id) || back["offset"].whole() != -seam["offset"].whole()) addFault("%s and %s do not join", map.id, other->id);
  }
}

void WorldWalk::walk(const std::string& start, int x, int y) {
  struct Step {
    Map* map;
    int x, y;
  };
  std::deque<Step> open;
  auto arrive = [&](Map* map, int cx, int cy) {
    // Unknown maps and cells already reached are dropped, which is what ends the search in a world
    // full of circles.
    if (map && map->reached.insert({cx, cy}).second) open.push_back({map, cx, cy});
  };
  // The first cell is taken as given, without asking whether it is free.
  arrive(find(start), x, y);
  while (!open.empty()) {
    auto [map, cx, cy] = open.front();
    open.pop_front();
    each(map->def["warps"], [&, map = map, cx = cx, cy = cy](const Value& warp, int) {
      if (warp["x"] == cx && warp["y"] == cy)
        for (auto& [to, arrival] : warpTargets(*map, warp)) arrive(to, arrival["x"].whole(-1), arrival["y"].whole(-1));
    });
    for (int i = 0; i < 4; ++i) {
      int nx = cx + DIRECTIONS[i].dx, ny = cy + DIRECTIONS[i].dy;
      if (map->free(nx, ny)) arrive(map, nx, ny);
      // A ledge itself is never entered; the player lands on the cell behind it, which must be
      // free.
      if (hops(map->code(nx, ny), i) && map->free(nx + DIRECTIONS[i].dx, ny + DIRECTIONS[i].dy))
        arrive(map, nx + DIRECTIONS[i].dx, ny + DIRECTIONS[i].dy);
      Value seam = map->def["connections"][SIDE_NAMES[i]];
      // Reached by stepping over the edge; the offset shifts the position along the seam. Going
      // down from x = 10 with an offset of 4 arrives at (6, 0) of the neighbour, going up at x = 6
      // in its last row.
      if (Map* other = nx < 0 || ny < 0 || nx >= map->width || ny >= map->height ? find(seam["map"]) : nullptr) {
        int shift = seam["offset"].whole(),
            ox = i < 2    ? cx - shift
                 : i == 2 ? other->width - 1
                          : 0,
            oy = i >= 2   ? cy - shift
                 : i == 0 ? other->height - 1
                          : 0;
        if (other->free(ox, oy)) arrive(other, ox, oy);
      }
    }
  }
}

void WorldWalk::checkReached(const Map& map) {
  // One fault stands for the whole map, instead of one for each thing on it.
  if (map.reached.empty()) return addFault("nobody can walk to %s", map.id);
  each(map.def["warps"], [&](const Value& warp, int i) {
    // A warp must be stepped on, whereas signs, people and hidden items need only be approached.
    if (!map.reached.contains({warp["x"].whole(), warp["y"].whole()})) addFault("nobody can walk to warp %d of %s", i, map.id);
  });
  for (const char* kind : {"signs", "objects", "hiddenItems"})
    each(map.def[kind], [&](const Value& thing, int i) {
      if (!map.canTalkTo(thing["x"].whole(), thing["y"].whole())) addFault("nobody can walk up to %s %d of %s", kind, i, map.id);
    });
}

// Checks every file name in a value, at any depth.
void WorldWalk::checkFiles(const Value& value, const std::function<bool(const std::string&)>& exists) {
  // `value` must be a table, which the recursion ensures by descending only into tables. Entries
  // are tested, keys are not.
  for (const auto& [key, entry] : *value.table()) {
    if (entry.isTable()) checkFiles(entry, exists);
    std::string path(entry.text());
    if ((path.starts_with("assets/generated/") || path.starts_with("data/generated/")) && !exists(path)) addFault("no file %s", path);
  }
}

}  // namespace practice
