/*
 * Returns the first town and the four interiors that belong to it, as plain data. Cells of a plan
 * are counted from 0, without the line break that opens the text, and doors and signs point at
 * letters drawn there: the door at (5, 5) of HOME_TOWN is the D in its sixth row. Whoever moves a
 * building has to change the plan and the lists together.
 */
#include "practice/gen1/places.hpp"

namespace practice::gen1 {

// Doors are joined by their number in the other map's list, so their order matters. The third door
// of HOME_HOUSE_1F leads to door 1 of HOME_HOUSE_2F, which leads back to 3, because the two mats
// come first. The exits to LAST_MAP carry 1, 2 and 3, the order of the houses in the doors of
// HOME_TOWN. The order of people counts too: makeThird moves people[0] of HOME_TOWN and expects
// the mentor there. It also replaces the people of MENTORS_LAB with a list of its own, so a change
// to them here does not reach the third edition.
std::vector<Place> homeTown() {
  return {
      {.id = "HOME_TOWN",
       .tileset = "OUTDOORS",
       .border = "TT\nTT",
       .plan = R"(
TTTTTTTTTT..TTTTTTTTTTTT
TTTTTTTTTT..TTTTTTTTTTTT
TT,AAAAA,,..,,o,o,o,o,TT
TT,AAAAA,,..,,,,,,,,,,TT
TT,AAAAA,,..,,o,o,o,o,TT
TT,AADAAm,..,,,,,,,,,,TT
TTff........,,,s,xxxxxTT
TTff............,,,r,,TT
TT,hhh,,,..LLLLLLLff,,TT
TT,,,,,,,..LLLLLLLff,,TT
TT,,,,,,,..LLLLLLLff,,TT
TT,BBBBB,..LDLLLLL,,,,TT
TT,BBBBB,........s,,,,TT
TT,BBBBB,..,,,,wwwwwwwTT
TT,BBDBBm..,,,wwwwwwwwTT
TT,,,......,,wwwqwwwwwTT
TT,,,s,,,,,,,wwwwwwwwwTT
TT,,,,,,ff,b,wwwwwwqwwTT
TTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTT)",
       .doors = {{5, 5, "HOME_HOUSE_1F", 1}, {5, 14, "SEMMETS_HOUSE", 1}, {12, 11, "MENTORS_LAB", 1}},
       .neighbours = {{"north", "ROUTE_1", 0}},
       .signs = {{15, 6, "ORCHARD_SIGN"}, {17, 12, "LAB_SIGN"}, {5, 16, "POND_SIGN"}},
       .people = {{"MENTOR", "MENTOR", 8, 5, "down", "script", true},
                  {"GIRL", "GIRL", 4, 9, "up", "walk"},
                  {"FISHER", "FISHER", 12, 15, "right"},
                  {"PET", "MOUSE", 6, 9, "left", "walk"}}},
      {.id = "HOME_HOUSE_1F",
       .tileset = "HOUSE",
       .border = "XX\nXX",
       .plan = R"(
WkkWWoebWW
.kk.T.ebs.
..........
..rttr....
..rttr...p
..........
p.........
....mm....)",
       .doors = {{4, 7, "LAST_MAP", 1}, {5, 7, "LAST_MAP", 1}, {8, 1, "HOME_HOUSE_2F", 1}},
       .signs = {{4, 1, "TV", "script"}},
       .people = {{"MOM", "MOTHER", 5, 4, "left", "script"}}},
      {.id = "HOME_HOUSE_2F",
       .tileset = "HOUSE",
       .border = "XX\nXX",
       .plan = R"(
wWbbWWoWWW
w.bb....S.
..........
..........
d.....rrr.
d..c..rrr.
..........
p........p)",
       .doors = {{8, 1, "HOME_HOUSE_1F", 3}}},
      {.id = "SEMMETS_HOUSE",
       .tileset = "HOUSE",
       .border = "XX\nXX",
       .plan = R"(
ebboWWkk
ebb...kk
........
.rttr...
.rttr..p
........
p.......
..mm....)",
       .doors = {{2, 7, "LAST_MAP", 2}, {3, 7, "LAST_MAP", 2}},
       .people = {{"SISTER1", "SISTER", 4, 3, "left", "script"},
                  {"SISTER2", "SISTER", 6, 4, "down", "", true},
                  {"TOWN_MAP", "PAPER", 3, 4}}},
      {.id = "MENTORS_LAB",
       .tileset = "LABORATORY",
       .border = "XX\nXX",
       .plan = R"(
WWWWPPWWbbbb
cctt....bbbb
...........g
......ttt...
............
g...........
jj........jj
............
jj........jj
............
p..........p
.....mm.....)",
       .doors = {{5, 11, "LAST_MAP", 3}, {6, 11, "LAST_MAP", 3}},
       .people = {{"RIVAL", "RIVAL", 4, 3, "down", "script"},
                  {"STARTER_FIRE_KIV_BALL", "BALL", 6, 3, "down", "script"},
                  {"STARTER_WATER_KIV_BALL", "BALL", 7, 3, "down", "script"},
                  {"STARTER_GRASS_KIV_BALL", "BALL", 8, 3, "down", "script"},
                  {"MENTOR1", "MENTOR", 5, 2, "down", "script", true},
                  {"KIVDEX1", "KIVDEX", 2, 1},
                  {"KIVDEX2", "KIVDEX", 3, 1},
                  {"MENTOR2", "MENTOR", 5, 10, "up", "", true},
                  {"SCIENTIST1", "SCIENTIST", 2, 8, "down", "walk"},
                  {"SCIENTIST2", "SCIENTIST", 9, 9, "left"},
                  {"PET", "BEAR", 10, 4, "left"}}},
  };
}

}  // namespace practice::gen1
