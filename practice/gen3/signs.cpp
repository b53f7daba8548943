// Plain pictures for every kind of ground, and the fair where all of them can be tried.
#include <set>

#include "import/cell_codes.hpp"
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

constexpr std::string_view ARROW = R"(
................
.......##.......
......#--#......
.....#----#.....
....#------#....
...#--------#...
...####--####...
......#--#......
......#--#......
......#--#......
......#--#......
......####......)";
constexpr std::string_view HOLE = R"(
................
....########....
..############..
.##############.
.##############.
.##############.
.##############.
..############..
....########....)";
constexpr std::string_view RUNGS = R"(
...##......##...
...##########...
...##......##...
...##......##...
...##########...
...##......##...
...##......##...
...##########...
...##......##...
...##......##...
...##########...
...##......##...)";
constexpr std::string_view BOARD = R"(
.##############.
.#............#.
.#.##.#.###.#.#.
.#............#.
.#.###.##.#.#.#.
.#............#.
.#.#.##.###.#.#.
.#............#.
.##############.
................
..#..........#..
..#..........#..)";
constexpr std::string_view DOTS = R"(
................
...+.......+....
................
.......+........
................
..+.........+...
................
.........+......
................
....+.........+.
................
..........+.....)";
constexpr std::string_view BLADES = R"(
.+...+...+...+..
.++..++..++..++.
#.+.#.+.#.+.#.+.
.#.+.#.+.#.+.#.+
................
...+...+...+...+
.+..++..++..++..
+.#.+.#.+.#.+.#.
.+.#.+.#.+.#.+.#
................
.+...+...+...+..
.++..++..++..++.)";

constexpr int EARTH = 0, GREEN = 1, BLUE = 2, RED = 3, WOOD = 4, STONE = 5;

struct Look {
  std::string_view word;  // the first that the name contains
  std::string_view rows;
  int slot;
};
// The first match wins, so WATERFALL has to stand before WATER, or it would get dots.
// SOUTH_ARROW_WARP meets WARP and gets a red hole, not an arrow. The empty word at the end is
// found in every name, so signFor always gets a row; an entry below it would never be reached.
constexpr Look LOOKS[] = {
    {"CURRENT", ARROW, BLUE}, {"WATERFALL", ARROW, BLUE},   {"WATER", DOTS, BLUE},       {"PUDDLE", DOTS, BLUE}, {"SPRINGS", DOTS, RED},
    {"ICE", DOTS, BLUE},      {"GRASS", BLADES, GREEN},     {"SEAWEED", BLADES, BLUE},   {"DOOR", HOLE, WOOD},   {"HOLE", HOLE, EARTH},
    {"LADDER", RUNGS, EARTH}, {"STAIR", RUNGS, STONE},      {"ESCALATOR", RUNGS, STONE}, {"WARP", HOLE, RED},    {"RAIL", RUNGS, STONE},
    {"LOG", RUNGS, WOOD},     {"BRIDGE", RUNGS, WOOD},      {"SPIN", ARROW, RED},        {"JUMP", ARROW, GREEN}, {"WALK", ARROW, EARTH},
    {"SLIDE", ARROW, STONE},  {"IMPASSABLE", ARROW, STONE}, {"SLOPE", ARROW, EARTH},     {"BUTTON", BOARD, RED}, {"", DOTS, EARTH},
};

// Upwards as drawn; the rest by turning.
Picture turned(const Picture& picture, std::string_view behaviour) {
  auto has = [&](std::string_view word) { return behaviour.find(word) != std::string_view::npos; };
  Picture made(CELL, CELL);
  for (int y = 0; y < CELL; ++y)
    for (int x = 0; x < CELL; ++x) {
      int last = CELL - 1;
      bool down = has("SOUTH") || has("DOWN") || has("WATERFALL");
      // Follow the tip, say at (7, 1): east puts it at (last - 1, 7), west at (1, 7), down at (7,
      // last - 1). West only swaps x and y, which also mirrors; in the symmetrical arrow that does
      // not show. East and west are tested first, so they win in a name that also holds SOUTH.
      made.set(x, y,
               has("EAST") || has("RIGHT")  ? picture.at(y, last - x)
               : has("WEST") || has("LEFT") ? picture.at(y, x)
               : down                       ? picture.at(x, last - y)
                                            : picture.at(x, y));
    }
  return made;
}

// SOUTH_ARROW_WARP becomes `South arrow warp`.
std::string inWords(std::string_view behaviour) {
  std::string words;
  for (char letter : behaviour) words += letter == '_' ? ' ' : words.empty() ? letter : char(std::tolower(letter));
  return words;
}

}  // namespace

bool blocks(std::string_view behaviour) {
  int id = import::behaviourId(behaviour);
  return (id >= 0x80 && id < 0xD0) || behaviour == "SECRET_BASE_WALL";
}

// A behaviour that blocks gets the wooden board, whatever LOOKS has for its name.
Metatiles::Metatile signFor(std::string_view behaviour) {
  const Look* look =
      std::find_if(std::begin(LOOKS), std::end(LOOKS), [&](const Look& l) { return behaviour.find(l.word) != std::string_view::npos; });
  bool thing = blocks(behaviour);
  Picture picture = drawn(thing ? BOARD : look->rows);
  if (look->rows == ARROW) picture = turned(picture, behaviour);
  Metatiles::Metatile made;
  made.behaviour = behaviour;
  // Each slot has COLOURS values of its own. A picture value of 0 is raised to 1, so the lowest
  // result in slot GREEN is COLOURS + 2.
  for (int i = 0; i < CELL * CELL; ++i)
    made.picture[size_t(i)] = uint8_t((thing ? WOOD : look->slot) * COLOURS + 1 + std::max<int>(1, picture.at(i % CELL, i / CELL)));
  return made;
}

Place fair(std::string_view pair, std::string_view from, int way, bool dunmere) {
  constexpr int ACROSS = 8, STALL = 4, EDGE = 2;
  std::vector<std::string_view> grounds;
  std::set<int> seen;
  // The insert comes last in the test, so a row that is turned away does not use up its id; of
  // several names with one id the first gets the stall.
  for (const import::CellBehaviour& row : import::BEHAVIOURS)
    if (dunmere == (row.id >= import::DUNMERE_BASE) && !row.name.starts_with("UNUSED") && seen.insert(row.id).second)
      grounds.push_back(row.name);

  // The rows are rounded up: 17 grounds need (17 + 7) / 8 = 3 rows, so the plan is 36 wide and 3 *
  // 4 + 4 + 4 = 20 high.
  const int width = ACROSS * STALL + EDGE * 2, rows = int(grounds.size() + ACROSS - 1) / ACROSS, height = rows * STALL + EDGE * 2 + 4;
  std::vector<std::string> plan(size_t(height), "TT" + std::string(size_t(width - EDGE * 2), ',') + "TT");
  for (int y : {0, 1, height - 2, height - 1}) plan[size_t(y)] = std::string(size_t(width), 'T');

  Place place{.id = "FAIR", .pair = pair, .border = "TT\nTT", .section = "THE FAIR", .type = 1, .song = "MUS_SHOP"};
  // The gate lies just above the two rows of T at the bottom. Its way has to go in first, as the
  // stalls below send people to way 1.
  const int middle = width / 2, gate = height - 3;
  place.ways.push_back({middle, gate, from, way});
  place.patches.push_back({middle, gate, 1, 1, "SOUTH_ARROW_WARP"});
  for (size_t i = 0; i < grounds.size(); ++i) {
    // Stall 9 starts at (6, 6): its sign goes to (6, 7) and its ground begins at (7, 7).
    int x = EDGE + int(i) % ACROSS * STALL, y = EDGE + int(i) / ACROSS * STALL;
    uint8_t code = import::cellCode(false, import::behaviourId(grounds[i]));
    // Ground that leads elsewhere covers one cell, which also becomes a way; a ledge covers 2 by
    // 1, the rest 2 by 2.
    bool leads = code >= 0x60 && code < 0x80, ledge = code >> 4 == 0xA;
    int side = leads ? 1 : 2;
    plan[size_t(y + 1)][size_t(x)] = 's';
    place.patches.push_back({x + 1, y + 1, side, ledge ? 1 : side, grounds[i]});
    if (leads) place.ways.push_back({x + 1, y + 1, "FAIR", 1});  // everything that swallows people here spits them out at the gate
    std::string script = "stall" + std::to_string(i);
    // This is the form that readScripts takes, name first and quote indented. script is moved away
    // in the next line, so it has to be used before that.
    place.talk += script + "\n  \"" + inWords(grounds[i]) + "\"\n";
    place.signs.push_back({x, y + 1, std::move(script)});
  }
  for (const std::string& row : plan) place.plan += row + "\n";
  return place;
}

}  // namespace practice::gen3
