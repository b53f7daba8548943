// Battle houses: the tables for their referees and for creatures that fight without orders, and the two houses in which the player walks
// about.
#include "practice/gen3/places.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {

namespace {

// The first four numbers go into the table of windows and x and y into the table of text looks,
// both under id. Six of the eight rows leave x and y out and so get -1 and 0.
struct Window {
  int id, left, top, w, h, x = -1, y = 0;  // in cells; x below 0: in the middle
};
// Windows 15, 16 and 17 join into one strip without a gap, columns 7 to 22 in rows 2 and 3.
// Windows 18 to 20 stand below it in a stack, two rows each, so a change to one width or top means
// moving its neighbours.
constexpr Window WINDOWS[] = {{15, 7, 2, 7, 2},  {16, 14, 2, 2, 2}, {17, 16, 2, 7, 2},          {18, 12, 4, 6, 2},
                              {19, 12, 6, 6, 2}, {20, 12, 8, 6, 2}, {21, 8, 11, 14, 1, -1, -3}, {22, 1, 15, 28, 4, 6, 1}};
// The numbers follow the order of the colours in writeBattleFacilities, where 1 is the palest, 2
// nearly black, 3 a light grey and 4 brown.
constexpr int PLAN_PAPER = 1, PLAN_DARK = 2, PLAN_SOFT = 3, PLAN_BROWN = 4;

Ref<Table> arena() {
  auto ratings = table(), windows = table(), looks = table();
  // Moves without damage get a 0 of their own, so the table has an entry for each move in
  // allMoves().
  for (const MoveInfo& move : allMoves()) ratings->set(move.number, move.power > 0 ? 1 : 0);  // moves that do damage count as bold
  for (const Window& window : WINDOWS) {
    // The window with this id is set in brown, the others in the dark colour; paper and shadow are
    // the same for all eight.
    const bool title = window.id == 21;
    windows->set(window.id, table({{"left", window.left}, {"top", window.top}, {"w", window.w}, {"h", window.h}}));
    looks->set(
        window.id,
        table({{"x", window.x}, {"y", window.y}, {"fg", title ? PLAN_BROWN : PLAN_DARK}, {"bg", PLAN_PAPER}, {"shadow", PLAN_SOFT}}));
  }
  return table({{"mindRatings", ratings}, {"windows", windows}, {"textInfo", looks}, {"refereeStrings", table()}, {"text", table()}});
}

// Each of the 25 natures prefers one group of moves; with few HP left it prefers another.
Ref<Table> palace() {
  // Five rows serve 25 natures, picked by nature % 5: nature 7 takes row 2, that is 30, 50, 20,
  // 80. The numbers rise within the first pair and within the second, but may fall between the
  // pairs, as from 50 to 20 here.
  constexpr int NATURES = 25, LIKES[][4] = {{60, 80, 80, 90}, {25, 85, 60, 70}, {30, 50, 20, 80}, {50, 70, 90, 95}, {35, 60, 40, 50}};
  auto likes = table(), targets = table(), lines = table();
  for (int nature = 0; nature < NATURES; ++nature) {
    auto row = table();
    for (int i = 0; i < 4; ++i) row->set(i, LIKES[nature % 5][i]);
    likes->set(nature, row);
    targets->set(nature, nature % 3);
    // This is a key into ofLines, so the divisor has to match the number of lines made below.
    // Nature 7 gets 1, which leads to STRINGID_PALACEDESPERATE2.
    lines->set(nature, nature % 3);
  }
  auto ofLines = table(), refusals = table();
  // Keys count from 0, the names of the strings from 1.
  for (int i = 0; i < 3; ++i) ofLines->set(i, "STRINGID_PALACEDESPERATE" + std::to_string(i + 1));
  for (int i = 0; i < 5; ++i) refusals->set(i, "STRINGID_PALACELOST");
  return table({{"moveGroupLikelihood", likes},
                {"moveTarget", targets},
                {"flavorTextId", lines},
                {"flavorTextTable", ofLines},
                {"inobedientStringIds", refusals}});
}

}  // namespace

// The line break after R"( is not part of the plan, so rows count from 0 at the first line of
// walls. The warps must lie on the mats: columns 5 and 6, in row 9 of the first room and row 7 of
// the second. The last word of each person names the label in the talk, and the item balls fill
// 0x8000 and 0x8001 before callstd 1, which reads both.
std::vector<Place> battleFacilityRooms() {
  return {
      {.id = "BATTLE_PYRAMID_FLOOR",
       .pair = "general__cave",
       .border = "XX\nXX",
       .section = "THE FAIR",
       .plan = R"(
WWWWWWWWWWWWWW
W..r....l....W
W............W
Wl...rr.....rW
W............W
W..k.....r...W
W............W
Wr....l......W
W............W
WWWWWmmWWWWWWW)",
       .type = 4,
       .song = "MUS_CAVE",
       .warps = {{5, 9, "FAIR", 1}, {6, 9, "FAIR", 1}},
       .people = {{"ITEM_BALL", 10, 2, 8, "pepper", "FLAG_TEMP_1"},
                  {"ITEM_BALL", 2, 6, 8, "potions", "FLAG_TEMP_2"},
                  {"GENTLEMAN", 8, 4, 8, "lodger"},
                  {"GIRL", 3, 8, 10, "guide"}},
       .talk = R"(
onEnter
  flash_level 3
pepper
  set_var VAR_0x8000 ITEM_X_ATTACK
  set_var VAR_0x8001 1
  callstd 1
potions
  set_var VAR_0x8000 ITEM_POTION
  set_var VAR_0x8001 1
  callstd 1
lodger
  trainer_battle rematch TRAINER_KITE_BOY_PIP "Who is there? I am Pip, I think. It is hard to tell in here." "Then it was YOU in the dark!"
  "I come here to practise being nobody. You have spoilt it."
guide
  "What you find in here is yours in here. Outside it is a stone and a smell."
)",
       .wild = {.land = 15,
                .onLand = "DEZ_062 12 14, DEZ_013 12, DEZ_060 13, DEZ_062 13, DEZ_013 13, DEZ_060 14, DEZ_062 14, DEZ_013 14, DEZ_062 15, "
                          "DEZ_060 15, DEZ_013 15, DEZ_062 15"},
       .cave = true},
      {.id = "BATTLE_PIKE_WILD_ROOM",
       .pair = "general__cave",
       .border = "XX\nXX",
       .section = "THE FAIR",
       .plan = R"(
WWWWWWWWWWWW
W..........W
W.k......k.W
W..........W
W..........W
W..........W
W..........W
WWWWWmmWWWWW)",
       .type = 4,
       .song = "MUS_CAVE",
       .warps = {{5, 7, "FAIR", 1}, {6, 7, "FAIR", 1}},
       .people = {{"CLERK", 5, 2, 8, "doorman"}},
       .talk = R"(
doorman
  "Behind this door there was a room full of somebody. Mind where you tread.|Nothing lies about here, we have swept."
)",
       .wild = {.land = 20,
                .onLand = "DEZ_072 12 14, DEZ_055 12, DEZ_072 13, DEZ_055 13, DEZ_072 13, DEZ_055 14, DEZ_072 14, DEZ_055 14, DEZ_072 15, "
                          "DEZ_055 15, DEZ_072 15, DEZ_055 15"}}};
}

// ITEM_POTION is not among the names that the constructor of Constants hands out, so it must have
// been added before this call; constants.of throws if it is missing.
void writeBattleFacilities(Cartridge& cartridge, const Constants& constants) {
  auto colours = table();
  const int words[] = {0, rgb(28, 30, 31), rgb(8, 8, 9), rgb(25, 25, 24), rgb(20, 9, 3)};
  for (int i = 0; i < int(std::size(words)); ++i) colours->set(i, words[i]);
  cartridge.data(ROOT + "frontier/battles.tdat",
                 table({{"arena", arena()},
                        {"dome", table({{"windowText", colours}})},
                        {"palace", palace()},
                        {"pyramid", table({{"runMultiplier", 80}, {"find", constants.of("ITEM_POTION")}})}}));
}

}  // namespace practice::gen3
