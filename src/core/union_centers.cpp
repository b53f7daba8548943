/*
 * Adds the shared upper floor and the union room to the dataset's maps and stairs to the centres.
 * A centre is a map with a nurse among its people; `seed` takes the first one's tile set, finds a
 * floor and a wall block in it and lays out both maps from letter plans. People, signs and warps
 * are placed in cells, two to a block each way, while plans and block lists count blocks.
 * `leaveUnionRoom` and `stairsOf` later work on what `seed` has added.
 */
#include "core/union_centers.hpp"

#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"

namespace core {

using namespace gen1;

namespace {

struct Center {
  Value map, nurse;  // its id, and her row among the objects
};

std::vector<Center> centersOf(const Table& dataset) {
  std::vector<Center> centers;
  for (const auto& [id, map] : *dataset.get("maps").table()) {
    const Value texts = dataset.get("text_pointers")[map["label"].text()], people = map["objects"];
    // Rows count from 1. The walk ends at the first nurse or behind the last person, so a map
    // without a nurse is left out.
    int i = 1;
    while (people[i].isTable() && !texts[people[i]["text"].text()]["nurse"].truthy()) ++i;
    if (people[i].isTable()) centers.push_back({id, people[i]});
  }
  return centers;
}

struct Blocks {
  int floor = -1, wall = -1;
  int back = -1, gate = -1, desk = -1;  // only in tile sets made for this room; else floor and wall stand in
};

// Floor or wall stays -1 if the map does not load or no block has four fitting cells; callers must
// check both before they lay out a map.
Blocks blocksOf(const Value& maps, const Value& tilesets, std::string_view center) {
  const auto grid = MapGrid::load(maps, tilesets, center);
  if (!grid) return {};
  const Value codes = tilesets[grid->tileset]["collision"];
  auto all = [&](int block, auto matches) {
    // Blocks count from 0 and the rows of this table from 1, so block 0 is row 1.
    const Value cells = codes[block + 1];
    return cells.isTable() && matches(cells[1].whole()) && matches(cells[2].whole()) && matches(cells[3].whole()) &&
           matches(cells[4].whole());
  };
  // Blocks that the centre itself shows come first: they look best.
  std::vector<int> candidates{grid->borderBlock};
  for (int i = 0; i < grid->width * grid->height; ++i) candidates.push_back(grid->blockAt(i % grid->width, i / grid->width));
  // The whole tile set follows, in case the centre shows no fitting block. The first match wins,
  // so the order of candidates matters.
  for (int block = 0; codes[block + 1].isTable(); ++block) candidates.push_back(block);
  Blocks found;
  for (int block : candidates) {
    if (found.floor < 0 && all(block, [](int code) { return code == CollPermissions::LAND; })) found.floor = block;
    if (found.wall < 0 && all(block, CollPermissions::isWall)) found.wall = block;
  }
  return found;
}

// `plan`: a letter for each block, F floor, W wall, B the wall at the back, G gate, D desk.
Ref<Table> laidOut(std::string_view label, const Value& tileset, const Blocks& blocks, int width, std::string_view plan) {
  auto list = base::list();
  for (char letter : plan)
    list->append(letter == 'F'   ? blocks.floor
                 : letter == 'B' ? blocks.back
                 : letter == 'G' ? blocks.gate
                 : letter == 'D' ? blocks.desk
                                 : blocks.wall);
  // The plan runs row by row, so its length must be a multiple of the width: 30 letters at width 6
  // make a height of 5.
  return table({{"label", label},
                {"tileset", tileset},
                {"width", width},
                {"height", int(plan.size()) / width},
                {"borderBlock", blocks.wall},
                {"blocks", list},
                {"warps", base::list()},
                {"signs", base::list()},
                {"objects", base::list()}});
}

Ref<Table> attendant(const Center& center, std::string_view name, std::string_view text, Cell at, std::string_view facing) {
  return table(
      {{"name", name}, {"text", text}, {"sprite", center.nurse["sprite"]}, {"x", at.x}, {"y", at.y}, {"facing", facing}, {"move", "stay"}});
}

// The free cell nearest to the lower right corner.
std::optional<Cell> cornerOf(const MapGrid& grid) {
  auto taken = [&](Cell cell) {
    const Value people = grid.def->get("objects");
    for (int i = 1; people[i].isTable(); ++i)
      if (people[i]["x"] == cell.x && people[i]["y"] == cell.y) return true;
    return grid.codeAt(cell.x, cell.y) != CollPermissions::LAND || grid.warpAt(cell.x, cell.y) != 0;
  };
  const Cell last{grid.widthCells() - 1, grid.heightCells() - 1};
  // Goes outward from the corner, `left` steps to the left and the rest up: at distance 1 the cell
  // above comes first, then the one to the left. These diagonals run past the edges of the map,
  // hence `inBounds`.
  for (int away = 0; away <= last.x + last.y; ++away)
    for (int left = 0; left <= away; ++left)
      if (Cell cell{last.x - left, last.y - (away - left)}; grid.inBounds(cell.x, cell.y) && !taken(cell)) return cell;
  return {};
}

void addStairs(Table& dataset, const Center& center) {
  const auto grid = MapGrid::load(dataset.get("maps"), dataset.get("tilesets"), center.map.text());
  if (!grid) return;
  // The dataset can name the cell for a map by its id; otherwise the corner is searched. A centre
  // without a free cell gets no stairs.
  const Value given = dataset.get("field")["unionStairs"][center.map.text()];
  const auto cell = given.isTable() ? std::optional(Cell{given["x"].whole(), given["y"].whole()}) : cornerOf(*grid);
  // Appended, so the warps before it keep their numbers. `destWarp` 1 is the single warp that
  // `seed` gives the upper floor.
  if (cell) grid->def->child("warps").append(table({{"x", cell->x}, {"y", cell->y}, {"destMap", maps::KIVCENTER_2F}, {"destWarp", 1}}));
}

std::string roomPlan() {
  // 10 by 8 blocks: a row of back wall, then seven rows of wall, of which rows 1 to 6 get floor in
  // columns 1 to 8. Row 1 is filled from letter 1 * 10 + 1 = 11.
  std::string plan = "WBBBBBBBBW" + std::string(70, 'W');
  for (int by = 1; by < 7; ++by) plan.replace(size_t(by * 10 + 1), 8, 8, 'F');
  return plan;
}

}  // namespace

Ref<Table> UnionCenters::room(const Value& maps, const Value& tilesets, std::string_view center) {
  Blocks blocks = blocksOf(maps, tilesets, center);
  if (blocks.floor < 0 || blocks.wall < 0) return nullptr;
  // The room's plan has no gate or desk, so those two may stay at -1.
  blocks.back = blocks.wall;
  return laidOut("UnionRoom", maps[center]["tileset"], blocks, 10, roomPlan());
}

void UnionCenters::leaveUnionRoom(Table& save, const Table& dataset) {
  Table& player = save.child("player");
  if (!(player.get("map") == maps::UNION_ROOM)) return;
  const Value home = save.get("lastHeal");
  // A dataset without the upper floor sends the player to the last healing place. Otherwise cell
  // {6, 4} lies just below the gate, whose block covers the cell rows 2 and 3.
  const bool desk = dataset.get("maps")[maps::KIVCENTER_2F].isTable();
  player.set("map", desk ? Value(maps::KIVCENTER_2F) : home["map"]);
  player.set("x", desk ? Value(BEHIND_GATE.x) : home["x"]);
  player.set("y", desk ? Value(4) : home["y"]);
  player.set("facing", desk ? "right" : "down");
}

void UnionCenters::seed(Table& dataset) {
  Table& all = dataset.child("maps");
  const std::vector<Center> centers = centersOf(dataset);
  // With the upper floor already there, another run would append a second warp to every centre.
  if (centers.empty() || all.has(maps::KIVCENTER_2F)) return;
  const Center& first = centers.front();
  Blocks blocks = blocksOf(dataset.get("maps"), dataset.get("tilesets"), first.map.text());
  if (blocks.floor < 0 || blocks.wall < 0) return;
  // Besides the cells by map id, this table can hold block numbers for the tile set. `back`,
  // `gate` and `desk` become wall where it has none.
  const Value own = dataset.get("field")["unionStairs"];
  blocks.back = own["back"].whole(blocks.wall);
  blocks.gate = own["gate"].whole(blocks.wall);
  blocks.desk = own["desk"].whole(blocks.wall);
  const Value tileset = all.get(first.map)["tileset"];

  for (const Center& center : centers) addStairs(dataset, center);

  auto floor = laidOut("Kivcenter2F", tileset, blocks, 6,
                       "WWWFWW"
                       "WBBGBW"
                       "WFFFDW"
                       "WFFFFW"
                       "WWWWWW");
  // From cells to blocks: {2, 7} is column 1 of row 3, so 3 * 6 + 1 + 1 = 20 in a list that counts
  // from 1.
  if (own["block"].isNumber()) floor->child("blocks").set(STAIRS.y / 2 * 6 + STAIRS.x / 2 + 1, own["block"]);
  // The plan's G was laid with this same block, so the floor starts with its gate closed.
  floor->set("gateClosed", blocks.gate);
  floor->set("gateOpen", blocks.floor);
  // The map's script knows which centre the player came from; without it they lead outdoors.
  floor->child("warps").append(table({{"x", STAIRS.x}, {"y", STAIRS.y}, {"destMap", "LAST_MAP"}, {"destWarp", 0}}));
  // Cell {8, 4} lies in the D block, column 4 of row 2.
  floor->child("objects").append(attendant(first, objects::KIVCENTER2F_UNION_RECEPTIONIST, texts::TEXT_KIVCENTER2F_UNION, {8, 4}, "down"));

  auto room = laidOut("UnionRoom", tileset, blocks, 10, roomPlan());
  room->child("signs").append(table({{"x", 9}, {"y", 1}, {"text", texts::TEXT_UNIONROOM_BOARD}}));
  room->child("objects").append(attendant(first, ATTENDANT, texts::TEXT_UNIONROOM_ATTENDANT, {7, 13}, "right"));

  Table* songs = dataset.get("audio")["mapSongs"].table();
  for (const auto& [id, map] : {std::pair(maps::KIVCENTER_2F, floor), std::pair(maps::UNION_ROOM, room)}) {
    all.set(id, map);
    // Both new maps play the first centre's song.
    if (songs) songs->insert(id, songs->get(first.map));
  }
}

// Searches by destination, since the stairs' cell differs between centres. Rows count from 1,
// which leaves 0 free for none.
int UnionCenters::stairsOf(const Table& dataset, std::string_view map) {
  const Value warps = dataset.get("maps")[map]["warps"];
  for (int i = 1; warps[i].isTable(); ++i)
    if (warps[i]["destMap"] == maps::KIVCENTER_2F) return i;
  return 0;
}

}  // namespace core
