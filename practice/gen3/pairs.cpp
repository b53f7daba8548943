// The tile sets: generation 1's looks, and plain signs for ground that it does not know.
#include <stdexcept>

#include "practice/brush.hpp"
#include "practice/gen1/places.hpp"
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

constexpr uint8_t FLOOR = 0, WALL = 7, TURF = 0x13, GRASS = 0x18, WET = 0x29, DOOR = 0x71, BLUE = 0x27, GREY = 0x0F;

constexpr std::string_view CROWN = R"(
....########....
..##-------+##..
.#---------++.#.
#--------+--+++#
#-----+-----+++#
#---+----+--+++#
#-----------+++#
.#--+----+-+++#.
.#------+--+++#.
..#---+--+-++#..
..##------+##...
....##++###.....
................
................
................
................)";

// What one letter of a plan stands for: add() turns it into a look and a ground, and mark() paints
// its rows into the cell. No table here sets elevation, so 3 holds for all of them.
struct Mark {
  char letter;
  uint8_t code;  // whose colours it has, and whether one can walk on it
  std::string_view behaviour, rows, above = {};
  int elevation = 3;
};
constexpr std::string_view WAVES = R"(
..--....--....--
.+..++.+..++.+..
................
................
-....--....--...
.++.+..++.+..++.
................
................
..--....--....--
.+..++.+..++.+..
................
................
-....--....--...
.++.+..++.+..++.)";
constexpr std::string_view DOTS = R"(

...+.......+....

.......+........

..+.........+...

.........+......

....+.........+.

..........+.....

..+....+........)";
constexpr std::string_view BOARD = R"(

.##############.
.#------------#.
.#-##-#-###-#-#.
.#------------#.
.#-###-##-#-#-#.
.#------------#.
.##############.
......#++#......
......#++#......
......#++#......
.....######.....)";
constexpr std::string_view HOLE = R"(

....########....
..############..
.##############.
.##############.
.##############.
.##############.
..############..
....########....)";
constexpr std::string_view RUNGS = R"(
...#........#...
...##########...
...#........#...
...##########...
...#........#...
...##########...
...#........#...
...##########...
...#........#...
...##########...
...#........#...
...##########...)";
constexpr std::string_view ARROW = R"(


.......##.......
......#++#......
.....#++++#.....
....#++++++#....
...####++####...
......#++#......
......#++#......
......#++#......
......####......)";

// A letter must be unique within a style: OUTDOORS and ISLES can both go into the same one. Across
// styles it may change its meaning, as '^' does in CAVES.
constexpr Mark OUTDOORS[] = {
    {'p', FLOOR, "PUDDLE", WAVES},
    {'~', FLOOR, "SHALLOW_WATER", WAVES},
    {'y', FLOOR, "SAND", DOTS},
    {'^', TURF, "NORMAL", DOTS, CROWN},
    {'1', WALL, "KIVVET_CENTER_SIGN", BOARD},
    {'2', WALL, "KIVMART_SIGN", BOARD},
    {'3', WALL, "ULTIMATE_GOAL_SIGN", BOARD},
    {'4', WALL, "HIGHEST_AUTHORITY_SIGN", BOARD},
    {'O', FLOOR, "CAVE_DOOR", HOLE},
};
constexpr Mark CAVES[] = {
    {'O', FLOOR, "CAVE_DOOR", HOLE}, {'H', FLOOR, "LADDER", RUNGS},          {'u', FLOOR, "FALL_WARP", HOLE},
    {'i', BLUE - 0x27, "ICE", DOTS}, {'b', FLOOR, "STRENGTH_BUTTON", BOARD}, {'^', FLOOR, "WALK_NORTH", ARROW},
    {'w', WET, "POND_WATER", WAVES},
};
constexpr Mark CENTRES[] = {{'u', FLOOR, "UP_ESCALATOR", RUNGS}, {'d', FLOOR, "DOWN_ESCALATOR", RUNGS}};
// Where only the second family can go.
constexpr Mark ISLES[] = {
    {'a', TURF, "ASHGRASS", DOTS},      {'k', GRASS, "LONG_GRASS", DOTS}, {'j', TURF, "SHORT_GRASS", DOTS},
    {'d', FLOOR, "DEEP_SAND", DOTS},    {'n', FLOOR, "FOOTPRINTS", DOTS}, {'t', FLOOR, "BUMPY_SLOPE", ARROW},
    {'u', FLOOR, "MUDDY_SLOPE", ARROW}, {'i', FLOOR, "ICE", DOTS},
};

// The spans point at constant tables that live as long as the program. ISLES is the answer to any
// other letter, and add<'i'> relies on that.
std::span<const Mark> marksOf(char kind) {
  switch (kind) {
    case 'o':
      return OUTDOORS;
    case 'c':
      return CAVES;
    case 'k':
      return CENTRES;
    default:
      return ISLES;
  }
}

// The kind is a template argument, so each kind yields a function with the same three parameters
// that a Look can hold. That function is told only the cell, and so finds its mark again by the
// letter at that place.
template <char KIND>
void mark(Scene& scene, int x, int y) {
  for (const Mark& mark : marksOf(KIND)) {
    if (mark.letter != scene.at(x, y)) continue;
    // The rows leave pixels blank, so the whole cell is filled first; the other way round, the
    // filling would cover the drawing.
    fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 1);
    stamp(scene.picture, x * CELL, y * CELL, mark.rows);
    // This compares the text, so every mark drawn with WAVES counts. Puddles and shallow water
    // have the code FLOOR and are made WET only here. A cell spans 2 × 2 of the units of setKin(),
    // hence the doubled place.
    if (mark.rows == WAVES) scene.setKin(x * 2, y * 2, 2, 2, WET);
  }
}

// Adds the marks of a kind to a set, drawn as such.
template <char KIND>
void add(Pair::Style& style) {
  // Look and ground come from the same mark, so neither is added without the other. Both are
  // appended, so grounds must be assigned before add() is called, or the assignment would wipe out
  // the marks.
  for (const Mark& one : marksOf(KIND)) {
    style.looks.push_back({one.letter, one.code, mark<KIND>});
    style.grounds.push_back({one.letter, one.behaviour, one.elevation, one.above});
  }
}

// What the second family's cartridges call a thing; much of what one can read there has no name of its own.
std::string_view dunmereName(std::string_view behaviour) {
  constexpr std::string_view NAMELESS[] = {
      "SIGNPOST", "KIVVET_CENTER_SIGN", "KIVMART_SIGN", "ULTIMATE_GOAL_SIGN", "HIGHEST_AUTHORITY_SIGN", "BOOKSHELF", "KITCHEN",
      "DRESSER",  "PAINTING",           "COMPUTER",     "KIVMART_SHELF"};
  // Nameless things become NORMAL, and both kinds of stairs CAVE_DOOR; all else, such as
  // POND_WATER, comes back as it was.
  if (std::ranges::find(NAMELESS, behaviour) != std::end(NAMELESS)) return "NORMAL";
  return behaviour.ends_with("STAIR_WARP") ? "CAVE_DOOR" : behaviour;
}

}  // namespace

// Builds six styles, each from looks of generation 1 and grounds that say how its letters behave.
// dunmere picks the names, adds the marks of ISLES and translates the behaviours for the second
// family.
std::vector<Pair::Style> commonPairs(bool dunmere) {
  auto name = [&](std::string_view kestmar, std::string_view second) { return dunmere ? second : kestmar; };
  Pair::Style outdoors{name("nookton_outdoor", "general__isles"), gen1::outdoorLooks(), {}, "egbrws"};
  outdoors.grounds = {{'g', "TALL_GRASS"}, {'w', "POND_WATER"}, {'q', "POND_WATER"},
                      {'v', "JUMP_SOUTH"}, {'D', "WARP_DOOR"},  {'s', "SIGNPOST"}};
  outdoors.pins = {{',', 0x001}, {'g', 0x00D}};  // mown, and not
  add<'o'>(outdoors);
  if (dunmere) add<'i'>(outdoors);

  Pair::Style house{name("nookton_house", "building__house"), gen1::indoorLooks(), {}, "wcbrws"};
  house.grounds = {{'s', "UP_RIGHT_STAIR_WARP"},
                   {'S', "DOWN_RIGHT_STAIR_WARP"},
                   {'m', "SOUTH_ARROW_WARP"},
                   {'T', "TELEVISION"},
                   {'b', "BOOKSHELF"},
                   {'k', "KITCHEN"},
                   {'c', "PC"},
                   {'w', "DRESSER"},
                   {'t', "COUNTER"}};
  Pair::Style laboratory{name("nookton_laboratory", "building__laboratory"), gen1::laboratoryLooks(), {}, "scbrws"};
  laboratory.grounds = {{'m', "SOUTH_ARROW_WARP"}, {'c', "COMPUTER"}, {'b', "BOOKSHELF"}, {'P', "PAINTING"}, {'t', "COUNTER"}};
  Pair::Style shop{name("kivmart", "building__shop"), gen1::shopLooks(), {}, "ycbrws"};
  shop.grounds = {{'m', "SOUTH_ARROW_WARP"}, {'h', "KIVMART_SHELF"}, {'C', "COUNTER"}};
  Pair::Style centre{name("kivvet_center", "building__centre"), gen1::centreLooks(), {}, "rcbvws"};
  centre.grounds = {{'m', "SOUTH_ARROW_WARP"}, {'c', "PC"}, {'C', "COUNTER"}};
  add<'k'>(centre);
  Pair::Style cave{name("crag", "general__cave"), gen1::gymLooks(), {{'m', "SOUTH_ARROW_WARP"}, {'.', "CAVE"}}, "swbyws"};
  // CAVES brings its own 'i', the ice; this keeps the cave from having two looks for that letter.
  std::erase_if(cave.looks, [](const Look& look) { return look.letter == 'i'; });
  add<'c'>(cave);
  std::vector<Pair::Style> all = {outdoors, house, laboratory, shop, centre, cave};
  // This comes last because add() has brought in behaviours that need translating too, such as
  // KIVMART_SIGN. It has to work on all, which holds copies of the styles above.
  if (dunmere)
    for (Pair::Style& style : all)
      for (Ground& ground : style.grounds) ground.behaviour = dunmereName(ground.behaviour);
  return all;
}

// Searches the home town, the second town and then the roads; the first place with this id wins.
// The plan is returned as a string of its own, and an unknown id throws std::runtime_error.
std::string planOf(std::string_view id) {
  for (auto group : {gen1::homeTown(), gen1::secondTown(), gen1::roads()})
    for (const gen1::Place& place : group)
      if (place.id == id) return place.plan;
  throw std::runtime_error("no plan of " + std::string(id));
}

}  // namespace practice::gen3
