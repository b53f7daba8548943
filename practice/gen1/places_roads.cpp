/*
 * Returns three routes and a forest as plain data. Maps are joined in two ways: a neighbour goes
 * on at the edge, shifted by its offset, and a door leads to a numbered door elsewhere. TOWN2_CITY
 * begins at column -10 of ROUTE_1, so the path at columns 10 and 11 meets its columns 20 and 21.
 * Seen from ROUTE_2 it begins at -8, and the path at 9 to 11 meets 17 to 19. ROUTE_22 has it in
 * the east, where the offset counts rows. A path moved at an edge must be moved in the neighbour
 * too.
 */
#include "practice/gen1/places.hpp"

namespace practice::gen1 {

// The shares of each grass or water list add up to 256: 90 + 70 + 50 + 46 on ROUTE_1, 200 + 56 for
// the water of ROUTE_22. What one species gains, another has to lose. The three doors of ROUTE_2
// and the three of FIRST_FOREST pair up by number and lie in the same columns, 9 to 11. The hidden
// items of the forest lie where its plan has a u and a k, so they move with these letters. RIVAL1
// and RIVAL2 can share the cell (25, 5) because both stay hidden until a script shows them.
std::vector<Place> roads() {
  return {
      {.id = "ROUTE_1",
       .tileset = "OUTDOORS",
       .border = "TT\nTT",
       .plan = R"(
TTTTTTTTTT..TTTTTTTTTTTT
TTTTTTTTTT..TTTTTTTTTTTT
TT,,,,,,,,..,,,gggggg,TT
TT,,,,,,,,..,,,gggggg,TT
TTvvvvvvvv..vvvvvv,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,gggg,,,..,,s,TTTT,,TT
TT,gggg,,,...,,,TTTT,,TT
TT,gggg,,,,..,,,,,,,,,TT
TTvvvvvvvvv..vvvvvvvvvTT
TT,,TTTT,,,..,,ggggg,,TT
TT,,TTTT,,,..,,ggggg,,TT
TT,,,,,,,....,,ggggg,,TT
TT,,,,,,,..,,,,ggggg,,TT
TTvvvv,,,..,,vvvvvvvvvTT
TT,,,,,,,..,,,,,,,,,,,TT
TT,ggggg,..,,,,,TTTT,,TT
TT,ggggg,..,,,,,TTTT,,TT
TT,ggggg,..,,,,,,,,,,,TT
TTvvvvvvv..vvvvvv,,,,,TT
TT,,,,,,,..,,,,,,,,,,,TT
TT,,ff,,,...,,,,ff,,,,TT
TT,,,,,,,,..,,ggggggg,TT
TT,,,,,,,,..,,ggggggg,TT
TT,,,s,,,,..,,ggggggg,TT
TT,,,,,,,,..,,,,,,,,,,TT
TTTTTTTTTT..TTTTTTTTTTTT
TTTTTTTTTT..TTTTTTTTTTTT)",
       .neighbours = {{"north", "TOWN2_CITY", -10}, {"south", "HOME_TOWN", 0}},
       .signs = {{14, 6, "LEDGE_SIGN"}, {5, 24, "SIGN"}},
       .people = {{"YOUNGSTER1", "CLERK", 7, 20, "down", "script"}, {"YOUNGSTER2", "BOY", 14, 13, "down", "walk"}},
       .grass = "25: 90 DEZ_007 2, 70 DEZ_009 2, 50 DEZ_007 3, 46 DEZ_009 3"},
      {.id = "ROUTE_2",
       .tileset = "OUTDOORS",
       .border = "TT\nTT",
       .plan = R"(
TTTTTTTTxEEETTTTTTTTTTTT
TTTTTTTTxeeeTTTTTTTTTTTT
TT,ff,,,,...,,,ggggg,,TT
TT,gggg,,..,,,,ggggg,,TT
TT,gggg,..,,,,,ggggg,,TT
TTvvvvv,..,,,vvvvvvvvvTT
TT,,,,,,..,,,,,,TTTT,,TT
TT,,,,,,...,,,,,TTTT,,TT
TT,,,s,,,...,xxxxcxxxxTT
TT,,,,,,,,..,,ggggggg,TT
TT,ggggg,,..,,ggggggg,TT
TT,ggggg,...,,ggggggg,TT
TTvvvvvv,..,,,,,,,,,,,TT
TT,,,,,,,...,,ff,,,,,,TT
TTTTTTTTx...TTTTTTTTTTTT
TTTTTTTTx...TTTTTTTTTTTT)",
       .doors = {{9, 1, "FIRST_FOREST", 1}, {10, 1, "FIRST_FOREST", 2}, {11, 1, "FIRST_FOREST", 3}},
       .neighbours = {{"south", "TOWN2_CITY", -8}},
       .signs = {{5, 8, "SIGN"}},
       .people = {{"KITE_BOY", "KITE_BOY", 12, 9, "left", "", false, "OPP_KITE_BOY", 1, 3, "EVENT_BEAT_ROUTE_2_TRAINER_0"},
                  {"GARDENER", "GARDENER", 12, 3, "left", "", false, "OPP_GARDENER", 1, 3, "EVENT_BEAT_ROUTE_2_TRAINER_1"},
                  {.role = "POTION", .sprite = "BALL", .x = 20, .y = 13, .item = "POTION"}},
       .grass = "25: 80 DEZ_011 3, 70 DEZ_007 4, 50 DEZ_009 4, 36 DEZ_011 4, 20 DEZ_015 5"},
      {.id = "FIRST_FOREST",
       .tileset = "FOREST",
       .border = "TT\nTT",
       .plan = R"(
TTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTT
TT,,,gggg,,,,,k,,.....TT
TT,,,gggg,u,,,,,,.b...TT
TT,,TTTT,,..........s,TT
TT,,TTTT,,..........,,TT
TT,,,,,,,,..TTTT,,ggggTT
TTggg,,,,,..TTTT,,ggggTT
TTggg,f,,...,,,,,,ggggTT
TTggg,,,,..,u,,,,,,,,,TT
TTTTTTTT,..,,,,,TTTTTTTT
TTTTTTTT,..,,,,,TTTTTTTT
TT,,ggg,,..,gggggg,,,,TT
TT,,ggg,,..,gggggg,k,,TT
TT,,ggg,,...gggggg,,,,TT
TT,u,,,,,...,,,,,,,,,,TT
TTTTTTTT,...TTTTTTTTTTTT
TTTTTTTTxmmmTTTTTTTTTTTT)",
       .doors = {{9, 17, "ROUTE_2", 1}, {10, 17, "ROUTE_2", 2}, {11, 17, "ROUTE_2", 3}},
       .signs = {{20, 4, "SIGN"}},
       .people = {{"SWEEPER", "GIRL", 19, 2, "left"},
                  {"YOUNGSTER1", "BOY", 11, 9, "down", "walk"},
                  {.role = "ANTIDOTE", .sprite = "BALL", .x = 2, .y = 5, .item = "ANTIDOTE"},
                  {.role = "KIV_BALL", .sprite = "BALL", .x = 20, .y = 15, .item = "KIV_BALL"}},
       .grass = "20: 100 DEZ_011 4, 60 DEZ_011 5, 40 DEZ_009 5, 30 DEZ_013 6, 26 DEZ_015 6",
       .hiddenItems = {{12, 9, "ANTIDOTE"}, {19, 13, "RARE_CANDY"}}},
      {.id = "ROUTE_22",
       .tileset = "OUTDOORS",
       .border = "TT\nTT",
       .plan = R"(
TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT
TTQQQQQQ,,,,,wwwwww,,,,,TTTTTTTTTTTT
TTQQQQQQ,,,,wwwwqww,,,,,TTTTTTTTTTTT
TTQQQQQQ,ff,wwwwwww.............TTTT
TTQQQQQQ,ff,,wwwww..............TTTT
TT,,s,.............,,,,,TTTTTT..TTTT
TT,,,,,,,,,,,,gggggg,,,,TTTTTT..TTTT
TT,gggggg,,,,,gggggg,,,,TTTTTT..TTTT
TT,gggggg,vvvvvvvvvvv,,,TTTTTT..TTTT
TT,gggggg,,,,,,,,,,,,,,,TTTTTT......
TT,,,,,,,,,,,,,,,ff,,,,,TTTTTT......
TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT)",
       .neighbours = {{"east", "TOWN2_CITY", 0}},
       .signs = {{4, 6, "GATE_SIGN"}},
       .people = {{"RIVAL1", "RIVAL", 25, 5, "right", "script", true}, {"RIVAL2", "RIVAL", 25, 5, "right", "script", true}},
       .grass = "25: 80 DEZ_007 3, 70 DEZ_009 3, 60 DEZ_013 4, 46 DEZ_009 5",
       .water = "10: 200 DEZ_017 10, 56 DEZ_017 15"},
  };
}

}  // namespace practice::gen1
