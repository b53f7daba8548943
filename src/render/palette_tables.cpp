/*
 * Holds the fixed colours for named palettes, creature types, tile groups and sprites, with the
 * rules that choose among them. Names and types are looked up row by row. For a tileset, collision
 * codes become groups, and the cells vote on the group of each of 256 tile ids. A sprite's group
 * comes from digit strings, or from a hash of the person's name where these give none. Nothing
 * here changes after start-up, so calls may come in any order.
 */
#include "render/palette_tables.hpp"

#include "base/table.hpp"

namespace render::tables {

namespace {

// The columns follow `Named`. `named` stops at the first equal name, so a second row with the same
// name would not be found.
constexpr Named NAMED[] = {
    {"TOWNMAP", 0x88c8f0, 0x58a058, 0x7bceff, 0x42b542},
    // Towns have the ids of their maps.
    {"TOWN2_CITY", 0xa8d878, 0x5888a8, 0xa5e763, 0x4a84bd},
    {"TOWN3_CITY", 0xc8c0b0, 0x78806c, 0xcec6b5, 0x73847b},
    {"TOWN4_CITY", 0x90c8f0, 0x4878c0, 0x84c6ff, 0x396bce},
    {"TOWN5_CITY", 0xf0b070, 0xb86040, 0xffb563, 0xc65a31},
    {"TOWN6_CITY", 0xc8a8e8, 0x7c60a8, 0xcea5f7, 0x7352b5},
    {"TOWN7_CITY", 0xa0d8a0, 0x489070, 0x94de94, 0x399473},
    {"TOWN8_CITY", 0xf8a8c0, 0xb05888, 0xffa5c6, 0xbd4a8c},
    {"TOWN9_CITY", 0xf0a088, 0xa84848, 0xff947b, 0xb53942},
    {"TOWN10_CITY", 0xf0d878, 0x98884c, 0xffde63, 0xa58c39},
    {"SUMMIT_PLATEAU", 0xb0b8e8, 0x6068a0, 0xadb5f7, 0x525aad},
    {"LOGO_TOBRIN", 0xf8d060, 0xc83838, 0xffd64a, 0xd62929},
    {"LOGO_SEMMET", 0xf8d060, 0x3868c0, 0xffd64a, 0x295ace},
    {"LOGO_VESSIK", 0xf8d060, 0x4c9858, 0xffd64a, 0x399c4a},
    {"EXPBAR", 0x98c8f8, 0x3878e0, 0x8cc6ff, 0x296bf7},
    // Families of creatures.
    {"PLAINMON", 0xf0c8a8, 0xa87060, 0xffc694, 0xb56b52},
    {"REDMON", 0xf8b060, 0xd04830, 0xffad4a, 0xde3118},
    {"ORANGEMON", 0xf8c078, 0xc87030, 0xffbd63, 0xd66b18},
    {"YELLOWMON", 0xf8e068, 0xc88820, 0xffe74a, 0xce8408},
    {"GREENMON", 0x98d878, 0x388850, 0x8cde63, 0x298c42},
    {"CYANMON", 0xa0e0f0, 0x4890b8, 0x94e7ff, 0x3994c6},
    {"BLUEMON", 0x88c0f8, 0x3860c0, 0x73bdff, 0x2952ce},
    {"PURPLEMON", 0xc8a0e8, 0x704898, 0xce94f7, 0x6b39a5},
    {"PINKMON", 0xf8b0c8, 0xc85888, 0xffadc6, 0xd64a84},
    {"BROWNMON", 0xe0b888, 0x906040, 0xe7b573, 0x945a31},
    {"SANDMON", 0xe8d090, 0xa88850, 0xefd67b, 0xad8442},
    {"SLOTS1", 0xf8e068, 0xd04830, 0xffe74a, 0xde3118},
    {"SLOTS2", 0x98d878, 0x3868c0, 0x8cde63, 0x295ace},
    {"SLOTS3", 0xf8b0c8, 0x704898, 0xffadc6, 0x6b39a5},
    {"SLOTS4", 0xa0e0f0, 0x388850, 0x94e7ff, 0x298c42},
    {"BLACK", 0x18141c, 0x18141c, 0x191919, 0x191919},
    {"GREENBAR", 0xf8e078, 0x40b850, 0xffff00, 0x00ff00},
    {"YELLOWBAR", 0xf8e078, 0xe8a820, 0xffff00, 0xffad00},
    {"REDBAR", 0xf8e078, 0xe04838, 0xffff00, 0xff2900},
    {"BADGE", 0xf0d070, 0x88909c, 0xffd65a, 0x84949c},
    {"CAVE", 0xc8a078, 0x785850, 0xce9c6b, 0x7b524a},
    {"MAKERLOGO", 0xf8c078, 0x5060a8, 0xffbd63, 0x425aad},
    {"PLAYER", 0xf8c0a0, 0xc84038, 0xffbd94, 0xd63129},
    {"GRAYMON", 0xc0c0c8, 0x787888, 0xbdbdc6, 0x737384},
    {"ROUTE", 0xa8d878, 0x689858, 0x9cde63, 0x5a9c4a},
    {"HOME_TOWN", 0xc0d890, 0x9870a0, 0xbdde7b, 0x946ba5},
};

// Each family here is the name of a row in NAMED. The last row is what `ofType` gives for a type
// that no row names, so new rows go before it.
constexpr TypeColors TYPES[] = {
    {"NORMAL", "BROWNMON", 0xe8c8a0, 0xa07858},      {"FIGHTING", "ORANGEMON", 0xf0a878, 0xa84830},
    {"FLYING", "CYANMON", 0xb0ccf0, 0x6078c0},       {"POISON", "PURPLEMON", 0xd0a0e8, 0x8048a8},
    {"GROUND", "SANDMON", 0xe8c878, 0xa07040},       {"ROCK", "GRAYMON", 0xc8b898, 0x786858},
    {"BUG", "GREENMON", 0xc8d860, 0x688828},         {"GHOST", "PURPLEMON", 0xb098d8, 0x584080},
    {"FIRE", "REDMON", 0xf8b050, 0xd04828},          {"WATER", "BLUEMON", 0x80c0f8, 0x3860c0},
    {"GRASS", "GREENMON", 0x90d870, 0x388850},       {"ELECTRIC", "YELLOWMON", 0xf8e060, 0xc88018},
    {"PSYCHIC_TYPE", "PINKMON", 0xf8b0c8, 0xc85088}, {"ICE", "CYANMON", 0xa8e8f0, 0x4898b8},
    {"DRAGON", "BLUEMON", 0x98a8f8, 0x5048b8},       {"", "PLAINMON", 0xf0c8a8, 0xa87060},
};

// The values index both `GroupColors` and the votes in `tileColors`; their order must match the
// order of the pairs passed to `groups`, with TEXT last.
enum Group : uint8_t { GROUND, WALL, PLANT, WATER, ROCK, DOOR, FLOWER, TEXT };
using GroupColors = std::array<Palette, 8>;

constexpr GroupColors groups(uint32_t paper, uint32_t ink, std::array<std::pair<uint32_t, uint32_t>, 7> middles) {
  GroupColors all{};
  // Seven pairs fill entries 0 to 6, GROUND to FLOWER, each between the shared paper and ink.
  // Entry 7 is left for TEXT.
  for (size_t i = 0; i < middles.size(); ++i) all[i] = {rgb(paper), rgb(middles[i].first), rgb(middles[i].second), rgb(ink)};
  all[TEXT] = {WHITE, WHITE, WHITE, rgb(0)};
  return all;
}

constexpr GroupColors OUTDOORS = groups(0xf8f4e0, 0x2c2c3c,
                                        {{{0xe4cc94, 0xac8454},
                                          {0xe8ac8c, 0xa0544c},
                                          {0x94cc60, 0x407c48},
                                          {0x84bcf0, 0x4070c8},
                                          {0xd0b48c, 0x80685c},
                                          {0xecbc58, 0x9c5c3c},
                                          {0xf4a0b0, 0xb84c70}}});
constexpr GroupColors INDOORS = groups(0xf8f4e8, 0x302c38,
                                       {{{0xe4dcc4, 0xa89c90},
                                         {0xe0c09c, 0x98705c},
                                         {0xa0cc7c, 0x4c8454},
                                         {0x94c4f0, 0x5078bc},
                                         {0xc8c4cc, 0x74748c},
                                         {0xe8a890, 0xb05454},
                                         {0xf0c868, 0xa87c3c}}});
constexpr GroupColors BEACH_HOUSE = groups(0xffefc6, 0x3a3a3a,
                                           {{{0xf4d49c, 0xbc8c5c},
                                             {0xe4b07c, 0x98603c},
                                             {0x98d084, 0x48885c},
                                             {0x88ccf0, 0x3c84c4},
                                             {0xd8c0a4, 0x887460},
                                             {0xf89c80, 0xc85048},
                                             {0xf8d060, 0xb8843c}}});

// For the sprites of editions Tobrin and Semmet: 60 people and creatures, 12 things. Vessik has ten more between them.
constexpr std::string_view PEOPLE = "013?2??1??0?3??2??1?0??2???1??0?2?3??1??0?2??3??0?1??2?3?0??";
constexpr std::string_view VESSIK_ONLY = "4?0??1?2??", THINGS = "033313303310";

// The kind of tile follows from what one can do on it.
Group groupOf(int collision, bool outdoors) {
  // The high four bits decide: 0x29 >> 4 is 2, which is water. Within 0x10 to 0x1f only 0x10
  // itself is ground, the others are plants.
  switch (collision >> 4) {
    case 1:
      return collision == 0x10 ? GROUND : PLANT;
    case 2:
    case 3:
      return WATER;
    case 6:
    case 7:
      return DOOR;
    case 9:
      return WALL;
    case 10:
      return ROCK;
    default:
      // Code 7 blocks the way, and only here does `outdoors` matter: it turns a wall into a tree.
      // Codes without a case of their own are ground.
      return collision == 7 ? (outdoors ? PLANT : WALL) : GROUND;
  }
}

}  // namespace

const Named* named(std::string_view name) {
  for (const Named& row : NAMED)
    if (row.name == name) return &row;
  // Callers must be ready for null. A pointer that is found stays valid, as the table is static.
  return nullptr;
}

const TypeColors& ofType(std::string_view type) {
  for (const TypeColors& row : TYPES)
    if (row.type == type) return row;
  return TYPES[std::size(TYPES) - 1];
}

// A tile gets the group of most cells that show it. Outdoors whatever blocks the way is a tree, unless a door is beside it.
TileColors tileColors(const Value& tileset, std::string_view id) {
  // votes[tile id][group] counts the cells. If `blocks` is no table, nothing is counted and each
  // tile ends up as GROUND.
  std::array<std::array<int, 8>, 256> votes{};
  Value blocks = tileset["blocks"], collision = tileset["collision"];
  size_t count = blocks.isTable() ? blocks.table()->length() : 0;
  // The script tables count from 1, hence the loops from 1 here and the + 1 on tiles below.
  auto code = [&](size_t block, int cell) { return collision[int(block)][cell].whole(); };
  bool outdoors = false;
  // One plant cell makes the whole tileset an outdoor one. `outdoors` is passed as false so that
  // code 7 counts as a wall here and cannot decide the question by itself.
  for (size_t block = 1; block <= count; ++block)
    for (int cell = 1; cell <= 4; ++cell) outdoors |= groupOf(code(block, cell), false) == PLANT;
  for (size_t block = 1; block <= count; ++block) {
    bool house = false;
    // A single door cell marks the whole block as part of a house, so its blocking cells stay
    // walls instead of becoming trees.
    for (int cell = 1; cell <= 4; ++cell) house |= groupOf(code(block, cell), false) == DOOR;
    for (int tile = 0; tile < 16; ++tile) {
      // A block has 4 × 4 tiles but 2 × 2 cells, so each cell covers four tiles. Tile 13 lies in
      // the lower left: 13 / 8 * 2 = 2, 13 % 4 / 2 = 0, plus 1 gives cell 3.
      int group = groupOf(code(block, tile / 8 * 2 + tile % 4 / 2 + 1), outdoors && !house);
      // The mask keeps the id within the 256 rows of `votes`: 352 becomes 96.
      ++votes[size_t(blocks[int(block)][tile + 1].whole() & 255)][size_t(group)];
    }
  }
  TileColors colors{{}, id == "BEACH_HOUSE" ? BEACH_HOUSE : outdoors ? OUTDOORS : INDOORS};
  // max_element returns the first of equal counts, so a tie goes to the lower group: three votes
  // each for GROUND and WALL give GROUND.
  for (size_t tile = 0; tile < votes.size(); ++tile)
    colors.groups[tile] = uint8_t(std::max_element(votes[tile].begin(), votes[tile].end()) - votes[tile].begin());
  return colors;
}

// The index is the number that `spriteGroup` returns. The header's extern declaration gives the
// array external linkage; a constexpr object at namespace scope would otherwise be visible in this
// file only.
constexpr std::array<Palette, 9> SPRITES = {{
    {WHITE, rgb(0xf8c098), rgb(0xd04838), INK},  // red
    {WHITE, rgb(0xf8c098), rgb(0x4070d0), INK},  // blue
    {WHITE, rgb(0xf8c098), rgb(0x48a058), INK},  // green
    {WHITE, rgb(0xf8c098), rgb(0xa86c40), INK},  // brown
    {WHITE, rgb(0xc8c8d0), rgb(0x80808c), INK},  // stone
    {WHITE, rgb(0xf8c098), rgb(0x9058b0), INK},  // purple
    {WHITE, rgb(0xf8e078), rgb(0xd89020), INK},  // gold
    {WHITE, rgb(0xa0d878), rgb(0x388048), INK},  // leaves
    {WHITE, rgb(0xf8b0c8), rgb(0xc85888), INK},  // pink
}};
constexpr Palette FOLLOWER = {WHITE, rgb(0xffde4a), rgb(0xde6b31), VESSIK_INK};

// People without a row get colours that depend on their name, the same in every game.
static int clothesOf(std::string_view who) {
  // The length is part of the start value because the last piece is padded with zero bytes;
  // without it, a name and the same name followed by a zero byte would hash alike.
  uint64_t h = 0x9E3779B97F4A7C15u ^ who.size();
  // Takes eight bytes at a time: a name of 11 bytes gives pieces of 8 and 3. An empty name skips
  // the loop.
  for (; !who.empty(); who.remove_prefix(std::min<size_t>(who.size(), 8))) {
    uint64_t word = 0;
    std::memcpy(&word, who.data(), std::min<size_t>(who.size(), 8));
    h = (h ^ word) * 0xFF51AFD7ED558CCDu;
    // Multiplication carries bits only upwards, so the high half is folded back into the low bits,
    // which decide the result.
    h ^= h >> 32;
  }
  // The shift binds tighter than the xor. The remainder is 0 to 3: red, blue, green or brown.
  return int((h ^ h >> 29) % 4);
}

int spriteGroup(int index, bool vessik, std::string_view who) {
  size_t at = size_t(std::max(index, 0));
  // The lists lie end to end, and `at` is counted down by the length of each one passed. In
  // edition Vessik index 72 becomes 12, then 2, and THINGS[2] gives group 3.
  for (std::string_view list : {PEOPLE, vessik ? VESSIK_ONLY : "", THINGS}) {
    if (at < list.size() && list[at] != '?') return list[at] - '0';
    // A '?' ends the search. Going on would subtract more than `at` holds, and the unsigned value
    // would wrap round.
    if (at < list.size()) break;
    at -= list.size();
  }
  // Reached for a '?' and for an index beyond the last list.
  return clothesOf(who);
}

constexpr Palette START_UP = {WHITE, rgb(0xa4d49c), rgb(0x3c7c78), rgb(0x101820)};
constexpr Palette START_UP_OBJECTS = {WHITE, rgb(0xf8b090), rgb(0xc84848), rgb(0x201018)};

}  // namespace render::tables
