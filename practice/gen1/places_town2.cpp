/*
 * Builds the second town as plain data: the outdoor map and the four buildings its doors lead
 * into, each a Place with a plan drawn in letters and lists of doors, signs and people. The parts
 * are tied together by position and number. A door, sign or person gives the column and row of a
 * plan cell, counted from 0, while a door's last number picks a door of the map it leads to,
 * counted from 1. Doors back outside name LAST_MAP instead of the town, so their number must
 * follow the order of the town's own door list.
 */
#include "practice/gen1/places.hpp"

namespace practice::gen1 {

// The town lists its doors as school, gym, KIVCENTER and mart, so the mats of the school lead back
// to door 1, those of the gym to 2, of the KIVCENTER to 3 and of the mart to 4. Reordering or
// inserting a town door means renumbering these. Both mats of a building share one number, because
// they end at the same outside door.
std::vector<Place> secondTown() {
  // Letters and coordinates must move together: in row 7 of the town the D of the school is the
  // character at column 5, matching its door at 5, 7, and the s cells in rows 8 and 17 are the
  // four signs. The rows of a plan need equal width, because cellOf takes the width from the first
  // one. OLD_MAN is the one person here who starts hidden.
  return {
      {.id = "TOWN2_CITY",
       .tileset = "OUTDOORS",
       .border = "TT\nTT",
       .plan = R"(
TTTTTTTTTTTTTTTTx...TTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTx...TTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTx...TTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTx...TTTTTTTTTTTTTTTTTTTTTT
TT,SSSSSS,,,ffTTx...TT,,o,,,GGGGGGGG,o,,TT
TT,SSSSSS,b,ffTTx...TT,,,,,,GGGGGGGG,,,,TT
TT,SSSSSS,,,,,TTx...TT,,o,,,GGGGGGGG,o,,TT
TT,SSDSSS,,,,,TTx...TT,,,,,,GGGGDGGG,,,,TT
TT,,l.,,s,,,,,TTx...TT,s,............,,,TT
TT,,,.,,,,,,,,TTx...TTvvv..vvvvvvvvvvvvvTT
........................................TT
........................................TT
TT,,,,,,,,,,,,ff,,,l..l,ff,,,,,,........TT
TT,,KKKKKK,,,www,,,,..,,,,MMMMMM,.zz.zz.TT
TT,,KKKKKK,,wqwww,,,..,,,,MMMMMM,.zz.zz.TT
TT,,KKKKKK,,wwwww,,,..,,,,MMMMMM,.......TT
TT,,KKDKKK,,,www,,,,..,,,,MMDMMMC.zz.zz.TT
TT,,s,.......................,s,,.zz.zz.TT
TT,,,,b,,,,,,b,,,,,l..l,,,,,,,,,,.......TT
TT,,ff,,,,ff,,,,,,,,..,,,,,,ff,,,,ff,,,,TT
TTTTTTTTTTTTTTTTTTTT..TTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTT..TTTTTTTTTTTTTTTTTTTT)",
       .doors = {{5, 7, "TOWN2_SCHOOL_HOUSE", 1}, {32, 7, "TOWN2_GYM", 1}, {6, 16, "TOWN2_KIVCENTER", 1}, {28, 16, "TOWN2_MART", 1}},
       .neighbours = {{"north", "ROUTE_2", 8}, {"south", "ROUTE_1", 10}, {"west", "ROUTE_22", 0}},
       .signs = {{8, 8, "SCHOOL_SIGN"}, {23, 8, "GYM_SIGN"}, {4, 17, "KIVCENTER_SIGN"}, {30, 17, "MART_SIGN"}},
       .people = {{"OLD_MAN_SLEEPY", "OLD_MAN", 18, 9, "down", "script"},
                  {"OLD_MAN", "OLD_MAN", 17, 5, "down", "script", true},
                  {"GIRL", "GIRL", 17, 9, "right", "script"},
                  {"GAMBLER1", "GAMBLER", 25, 6, "down", "script"},
                  {"YOUNGSTER2", "BOY", 11, 12, "down", "script"},
                  {"FISHER", "FISHER", 17, 15, "left", "script"},
                  {"WOMAN", "WOMAN", 34, 15, "down", "walk"},
                  {"BAKER", "MOTHER", 36, 13, "down"},
                  {"GENTLEMAN", "GAMBLER", 39, 16, "left"},
                  {"PET", "BIRD", 24, 12, "down", "walk"}}},
      {.id = "TOWN2_MART",
       .tileset = "SHOP",
       .border = "XX\nXX",
       .plan = R"(
WWoWWoWW
hhhhhhhh
........
...hh.hh
CC.hh.hh
.C......
CC......
...mm...)",
       .doors = {{3, 7, "LAST_MAP", 4}, {4, 7, "LAST_MAP", 4}},
       .people = {{"CLERK", "CLERK", 0, 5, "right", "script"}, {"SHOPPER", "WOMAN", 5, 5, "up"}, {"BOY", "BOY", 2, 2, "right", "walk"}},
       .stock = "KIV_BALL, POTION, ANTIDOTE, PARLYZ_HEAL, BURN_HEAL"},
      {.id = "TOWN2_KIVCENTER",
       .tileset = "CENTRE",
       .border = "XX\nXX",
       .plan = R"(
WWoWWWWoWW
.nn...C.c.
CCCCCCC...
s.........
...rrrr...
tt.rrrr.tt
p..rrrr..p
....mm....)",
       .doors = {{4, 7, "LAST_MAP", 3}, {5, 7, "LAST_MAP", 3}},
       .signs = {{8, 1, "PC", "pc"}},
       .people = {{"NURSE", "NURSE", 4, 1, "down", "nurse"},
                  {"GENTLEMAN", "OLD_MAN", 2, 5, "left"},
                  {"GIRL", "GIRL", 7, 4, "down", "walk"}}},
      {.id = "TOWN2_SCHOOL_HOUSE",
       .tileset = "HOUSE",
       .border = "XX\nXX",
       .plan = R"(
bbWBBWob
bb.....b
........
.y.yy.y.
.y.yy.y.
........
p......p
...mm...)",
       .doors = {{3, 7, "LAST_MAP", 1}, {4, 7, "LAST_MAP", 1}},
       .people = {{"TEACHER", "WOMAN", 5, 1}, {"BOY", "BOY", 1, 5, "up"}}},
      {.id = "TOWN2_GYM",
       .tileset = "GYM",
       .border = "XX\nXX",
       .plan = R"(
WWWWWWWWWWWWWW
WWWWl....lWWWW
rrq........qrr
rr..........rr
rrrrrr..rrrrrr
..............
...q......q...
..rrrrrrrrrr..
.....q........
..............
rrrrrr..rrrrrr
..q.........q.
....Y....Y....
......mm......)",
       .doors = {{6, 13, "LAST_MAP", 2}, {7, 13, "LAST_MAP", 2}},
       .signs = {{4, 12, "STATUE1", "statue"}, {9, 12, "STATUE2", "statue"}},
       .people = {{"BOSS", "BOSS", 6, 1, "down", "script", false, "OPP_BOSS", 3},
                  {"DIGGER1", "DIGGER", 1, 5, "right", "", false, "OPP_DIGGER", 1, 4, "EVENT_BEAT_TOWN2_GYM_TRAINER_0"},
                  {"DIGGER2", "DIGGER", 12, 9, "left", "", false, "OPP_DIGGER", 2, 4, "EVENT_BEAT_TOWN2_GYM_TRAINER_1"},
                  {"SCOUT", "SCOUT", 6, 6, "down", "", false, "OPP_SCOUT", 1, 3, "EVENT_BEAT_TOWN2_GYM_TRAINER_2"},
                  {"GYM_GUIDE", "GYM_GUIDE", 5, 12, "down", "script"}}},
  };
}

}  // namespace practice::gen1
