/*
 * Turns the story regions into places, doors and seams, and supplies the looks and blocks their
 * tilesets need. land, cave and room expand short strings into letter plans through laidOut, and
 * inside, centre, shop and gym build on room for common interiors. addStory registers the
 * tilesets, moves the places of the regions into the shared list, and only then links them with
 * open and join, which find maps by name and write at both ends. pinBlocks stands apart: it gives
 * certain blocks fixed numbers in a tileset that must not have used those numbers yet.
 */
#include "practice/gen1/story_places.hpp"

#include <stdexcept>

#include "practice/brush.hpp"
#include "practice/gen1/houses.hpp"
#include "practice/gen1/rooms.hpp"

namespace practice::gen1 {
namespace {

constexpr uint8_t CURRENT_UP = 0x32, ROCK = 0x91;

// Works with or without a line break at the start of the plan. The width comes from the first row,
// so the others must match it, and the extra 1 steps over the line break. With a leading break and
// 42 columns, cell 5, 7 is at 1 + 7 * 43 + 5 = 307.
size_t cellOf(const Place& place, int x, int y) {
  size_t start = place.plan.find_first_not_of('\n'), width = place.plan.find('\n', start) - start;
  return start + size_t(y) * (width + 1) + size_t(x);
}
bool onEdge(const Place& place, int x, int y) {
  size_t at = cellOf(place, x, y), below = cellOf(place, x, y + 1);
  // The test against the size comes before plan[at + 1] is read, since the last cell has nothing
  // after it.
  return y == 0 || below >= place.plan.size() || x == 0 || at + 1 == place.plan.size() || place.plan[at + 1] == '\n';
}

// The reference points into the vector, so it holds only until places grows. An unknown id throws.
Place& placeCalled(std::vector<Place>& places, std::string_view id) {
  auto found = std::find_if(places.begin(), places.end(), [&](const Place& place) { return place.id == id; });
  if (found == places.end()) throw std::runtime_error("no place called " + std::string(id));
  return *found;
}

// A house gets a door, the edge of a room a mat; whatever leads elsewhere by its own letter stays.
void addDoor(Place& place, const Door& door) {
  place.doors.push_back(door);
  char& letter = place.plan[cellOf(place, door.x, door.y)];
  if (HOUSES.find(letter) != std::string_view::npos && place.tileset.starts_with("OUTDOORS"))
    letter = 'D';
  else if ((letter == '.' || letter == 'W') && onEdge(place, door.x, door.y))
    letter = 'm';
}

void open(std::vector<Place>& places, const DoorPair& way) {
  Place &from = placeCalled(places, way.from), &to = placeCalled(places, way.to);
  // Door numbers start at 1 and are taken before either map gains a door. If from has two doors
  // and to has none, the new door is number 3 and leads to door 1; with two mats, both lead back
  // to 3.
  int here = int(from.doors.size()) + 1, there = int(to.doors.size()) + 1;
  addDoor(from, {way.x, way.y, to.id, there});
  for (int i = 0; i < way.mats; ++i) addDoor(to, {way.toX + i, way.toY, from.id, here});
}

void join(std::vector<Place>& places, const Connection& seam) {
  static constexpr std::pair<std::string_view, std::string_view> OPPOSITE[] = {
      {"north", "south"}, {"south", "north"}, {"west", "east"}, {"east", "west"}};
  placeCalled(places, seam.map).neighbours.push_back({seam.side, seam.next, seam.offset});
  // The way back turns the sign of the offset: a south seam at 3 gets a north one at -3.
  for (auto [side, back] : OPPOSITE)
    if (side == seam.side) placeCalled(places, seam.next).neighbours.push_back({back, seam.map, -seam.offset});
}

// Outdoors a sign overwrites the letter of its cell. Other tilesets are left alone, as s marks
// stairs in the caves and the mansion.
void signposts(Place& place) {
  if (!place.tileset.starts_with("OUTDOORS")) return;
  for (const Sign& sign : place.signs) place.plan[cellOf(place, sign.x, sign.y)] = 's';
}

// Fills the map with border, clears the inside to ground, then lays each thing over what is there.
// Order decides: W1,10,26,2 .6,10,2,2 draws a wall and then opens a gap in it at columns 6 and 7.
std::string laidOut(int width, int height, std::string_view things, char border, int thickness, char ground) {
  std::vector<std::string> rows(size_t(height), std::string(size_t(width), border));
  for (int y = thickness; y < height - thickness; ++y)
    for (int x = thickness; x < width - thickness; ++x) rows[size_t(y)][size_t(x)] = ground;
  for (const std::string& thing : split(things, ' ')) {
    // These are x, y, width and height. The last two stay 1 when left out, so s3,3 is a single
    // cell; a thing may have four numbers at most.
    int numbers[4] = {0, 0, 1, 1}, count = 0;
    for (const std::string& number : split(std::string_view(thing).substr(1))) numbers[count++] = std::stoi(number);
    for (int y = numbers[1]; y < numbers[1] + numbers[3]; ++y)
      for (int x = numbers[0]; x < numbers[0] + numbers[2]; ++x) rows.at(size_t(y)).at(size_t(x)) = thing[0];
  }
  std::string plan;
  for (const std::string& row : rows) plan += (plan.empty() ? "" : "\n") + row;
  return plan;
}

// --- looks of its own

void opening(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
################
####++++++++####
###++######++###
##++########++##
##+##########+##
#++##########++#
#+############+#
#+############+#
#+############+#
#+############+#
#+############+#
#+############+#
#+###++++++###+#
#+##+------+##+#
#+#+-......-+#+#
#++-........-++#)");
}

void hatch(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
----------------
-##############-
-#............#-
-#.##########.#-
-#.#++++++++#.#-
-#.#+------+#.#-
-#.##########.#-
-#.##########.#-
-#.#++++++++#.#-
-#.#+------+#.#-
-#.##########.#-
-#.##########.#-
-#............#-
-##############-
-++++++++++++++-
----------------)");
}

void planks(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
................
-.-..-...-..-.-.
................
++++++++++++++++
................
.-..-..-..-..-..
................
++++++++++++++++
................
-..-...-.-..-..-
................
++++++++++++++++
................
..-.-..-...-.-..
................
++++++++++++++++)");
}

Look borrowed(const std::vector<Look>& looks, char letter, char as, std::optional<uint8_t> code = {}) {
  // The letter has to exist in looks. The copy keeps its drawing, takes the new letter, and
  // changes its code only if one is given.
  Look look = *std::find_if(looks.begin(), looks.end(), [&](const Look& l) { return l.letter == letter; });
  return {as, code.value_or(look.code), look.draw};
}

std::vector<Look> with(std::vector<Look> looks, std::initializer_list<Look> more) {
  looks.insert(looks.end(), more);
  return looks;
}

// P, J and j share one drawing and differ only in their code: path, door and mat.
std::vector<Look> wideLand() {
  return with(outdoorLooks(), {borrowed(gymLooks(), 'W', 'R', ROCK),
                               {'O', DOOR, opening},
                               {'H', DOOR, hatch},
                               {'P', PATH, planks},
                               {'J', DOOR, planks},
                               {'j', MAT, planks}});
}

// v is drawn like w but carries CURRENT_UP, and u like q but with PATH, so cells that look alike
// can behave differently.
std::vector<Look> rocks() {
  return with(gymLooks(), {borrowed(indoorLooks(), 's', 's'),
                           borrowed(indoorLooks(), 'S', 'S'),
                           borrowed(outdoorLooks(), 'w', 'w'),
                           borrowed(outdoorLooks(), 'w', 'v', CURRENT_UP),
                           borrowed(centreLooks(), 'p', 'p'),
                           borrowed(shopLooks(), 'h', 'h'),
                           borrowed(centreLooks(), 'r', 'z'),
                           borrowed(gymLooks(), 'q', 'u', PATH),
                           {'n', GREY, crates}});
}

std::vector<Look> halls() {
  return with(laboratoryLooks(), {borrowed(indoorLooks(), 's', 's'),
                                  borrowed(indoorLooks(), 'S', 'S'),
                                  borrowed(shopLooks(), 'C', 'C'),
                                  borrowed(shopLooks(), 'h', 'h'),
                                  borrowed(gymLooks(), 'q', 'u', PATH),
                                  {'D', DOOR, opening}});
}

std::vector<Look> homes() { return with(indoorLooks(), {borrowed(shopLooks(), 'C', 'C'), {'D', DOOR, opening}}); }

}  // namespace

std::string land(int width, int height, std::string_view things) {
  // Corners are read from plan and written to shores. Within one string a cut corner would count
  // as dry for the next cell, and a pond of 3 by 3 would lose more than its four corners.
  std::string plan = laidOut(width, height, things, 'T', 2, ','), shores = plan;
  size_t row = size_t(width) + 1;
  auto dry = [&](size_t i) { return std::string_view(",.fgx").find(plan[i]) != std::string_view::npos; };
  for (size_t i = row; i + row < plan.size(); ++i)  // ponds have no corners
    if (plan[i] == 'w' && (dry(i - 1) || dry(i + 1)) && (dry(i - row) || dry(i + row))) shores[i] = ',';
  return shores;
}
std::string cave(int width, int height, std::string_view things) { return laidOut(width, height, things, 'W', 1, '.'); }
// The wall goes first, so that things can replace parts of it.
std::string room(int width, int height, std::string_view things) {
  return laidOut(width, height, "W0,0," + std::to_string(width) + ",1 " + std::string(things), '.', 0, '.');
}

Place inside(std::string_view id, std::string_view tileset, int width, int height, std::string_view things, std::vector<Person> people,
             std::vector<Sign> signs, std::string_view stock) {
  return {.id = id,
          .tileset = tileset,
          .border = "XX\nXX",
          .plan = room(width, height, things),
          .signs = std::move(signs),
          .people = std::move(people),
          .stock = stock};
}

Place home(std::string_view id, std::string_view things, std::vector<Person> people, std::vector<Sign> signs) {
  return inside(id, "HOMES", 8, 8, things, std::move(people), std::move(signs));
}

Place centre(std::string_view id, std::vector<Person> guests) {
  guests.insert(guests.begin(), {"NURSE", "NURSE", 4, 1, "down", "nurse"});
  return inside(id, "CENTRE", 10, 8, "o2,0 o7,0 n1,1,2,1 c8,1 C1,2,6,1 s0,3 r3,4,4,3 t0,5,2,1 t8,5,2,1 p0,6 p9,6", std::move(guests),
                {{8, 1, "PC", "pc"}});
}

Place shop(std::string_view id, std::string_view stock) {
  // The C cells close in the clerk at 0, 5 from above, below and the right.
  return inside(id, "SHOP", 8, 8, "o2,0 o5,0 h0,1,8,1 h3,3,2,2 h6,3,2,2 C0,4,2,1 C1,5 C0,6,2,1",
                {{"CLERK", "CLERK", 0, 5, "right", "script"}}, {}, stock);
}

Place gym(std::string_view id, char obstacle, std::vector<Person> people) {
  // The Y cells must stay where the signs for the two statues are. From top to bottom the obstacle
  // rows leave gaps at columns 4 to 5, 2 to 3 and 6 to 7, so the way through winds.
  std::string things = "l2,1 l7,1 W0,1,2,1 W8,1,2,1 Y2,10 Y7,10";
  for (std::string_view row : {"0,3,4,1", "6,3,4,1", "0,6,2,1", "4,6,6,1", "0,9,6,1", "8,9,2,1"})
    things += std::string(" ") + obstacle + std::string(row);
  return inside(id, "GYMS", 10, 12, things, std::move(people), {{2, 10, "STATUE1", "statue"}, {7, 10, "STATUE2", "statue"}});
}

std::vector<Region> storyRegions() {
  return {museumTown(), bridgeTown(), portTown(), towerTown(), storeTown(), companyCity(), meadowTown(), islandTown(), league()};
}

void addStory(std::vector<Place>& places, TileSets& sets) {
  for (std::string_view id :
       {"OUTDOORS_2", "OUTDOORS_3", "OUTDOORS_4", "OUTDOORS_5", "OUTDOORS_6", "OUTDOORS_7", "OUTDOORS_8", "OUTDOORS_9", "OUTDOORS_10"})
    sets.emplace_back(id, wideLand());
  sets.emplace_back("DOCK", with(wideLand(), {borrowed(laboratoryLooks(), 'W', 'U', ROCK)}));
  sets.emplace_back("GYMS", rocks());
  sets.emplace_back("CAVES", rocks());
  sets.emplace_back("LEAGUE_ROAD", rocks());
  for (std::string_view id : {"HALLS", "MANSION", "LEAGUE", "LEAGUE_3", "LEAGUE_4"}) sets.emplace_back(id, halls());
  sets.emplace_back("HOMES", homes());
  for (auto& [id, looks] : sets)
    if (id == "CENTRE") looks = with(looks, {borrowed(indoorLooks(), 's', 's'), borrowed(indoorLooks(), 'S', 'S')});

  // Opens the forest's way out to the north.
  Place& forest = placeCalled(places, "FIRST_FOREST");
  // Row 1 is opened as well, so that the mats in row 0 can be reached.
  for (int x : {18, 19}) {
    forest.plan[cellOf(forest, x, 0)] = 'm';
    forest.plan[cellOf(forest, x, 1)] = '.';
  }

  placeCalled(places, "ROUTE_22").tileset = "OUTDOORS_10";  // there is room for its gate's door

  std::vector<Region> regions = storyRegions();
  for (Region& region : regions)
    for (Place& place : region.places) {
      signposts(place);
      places.push_back(std::move(place));
    }
  // Linking waits until the maps of every region are in the list, since a pair or seam may name a
  // map from elsewhere. The places were moved out above, so only pairs and connections are read
  // here.
  for (const Region& region : regions) {
    for (const DoorPair& way : region.doorPairs) open(places, way);
    for (const Connection& seam : region.connections) join(places, seam);
  }
}

// Blocks that scripts put on maps by number: the empty dock, a locked door, barriers.
void pinBlocks(std::string_view tileset, TileSet& set, const std::vector<Look>& looks) {
  struct Pin {
    std::string_view tileset;
    size_t number;
    std::string_view plan;
  };
  // Numbers must rise within a tileset, because the filling below only adds blocks up to the next
  // number.
  static constexpr Pin PINS[] = {
      {"CENTRE", 0, "..\nS."},         {"CENTRE", 1, "XX\nWW"},         {"CENTRE", 2, "XX\noo"},         {"CENTRE", 3, "..\nCC"},
      {"DOCK", 1, "PP\nww"},           {"DOCK", 13, "ww\nwq"},          {"GYMS", 0x24, "rr\nrr"},        {"HALLS", 0x2A, "bb\nbb"},
      {"HALLS", 0x43, "S.\n.."},       {"MANSION", 0x0E, "..\n.."},     {"MANSION", 0x2D, "hh\nhh"},     {"MANSION", 0x54, "bb\nbb"},
      {"MANSION", 0x5F, "jj\njj"},     {"LEAGUE_ROAD", 0x15, "..\n.."}, {"LEAGUE_ROAD", 0x1D, "zz\nzz"}, {"LEAGUE_ROAD", 0x25, "rr\nrr"},
      {"LEAGUE_ROAD", 0x37, "nn\nnn"}, {"LEAGUE", 0x05, "DD\n.."},      {"LEAGUE", 0x24, "hh\nhh"},      {"LEAGUE_3", 0x0E, "DD\n.."},
      {"LEAGUE_3", 0x3B, "hh\nhh"},    {"LEAGUE_4", 0x31, "h.\nh."},    {"LEAGUE_4", 0x32, ".h\n.h"},    {"LEAGUE_4", 0x72, "hh\nhh"},
      {"LEAGUE_4", 0x73, "bb\nbb"},
  };
  // Unused blocks fill the numbers in between.
  static constexpr std::string_view PINNED = "TDwqrbS.hjznXWCo";
  // Fillers use up to six letters that PINNED does not list, which keeps them from forming a
  // pinned block early.
  std::string letters;
  for (const Look& look : looks)
    if (PINNED.find(look.letter) == std::string_view::npos && letters.size() < 6) letters += look.letter;
  size_t filler = 0;
  for (const Pin& pin : PINS) {
    if (pin.tileset != tileset) continue;
    while (set.blocks.size() < pin.number) {
      std::string plan = "..\n..";
      // Writes filler as a number in base letters.size(), lowest digit first, stepping over the
      // line break at index 2. With six letters, 7 gives the digits 1, 1, 0, 0. The count runs on
      // from pin to pin, so fillers do not start over.
      for (size_t i = 0, n = filler++; i < 4; ++i, n /= letters.size()) plan[i / 2 * 3 + i % 2] = letters[n % letters.size()];
      set.cut(Scene(plan, looks));
    }
    // Any other number means the block or its place was already taken, so pins have to be set
    // before maps are cut into the same set.
    if (set.cut(Scene(pin.plan, looks))[0] != int(pin.number)) throw std::runtime_error("a pinned block is there already");
  }
}

}  // namespace practice::gen1
