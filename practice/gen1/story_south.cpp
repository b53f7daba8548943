/*
 * Builds one Region as plain data: maps drawn from letter plans, the doors between them and the
 * edges where they meet. Places, door pairs and connections refer to each other by id text alone,
 * so a renamed id has to change in all three lists. Some connections start at TOWN5_CITY,
 * TOWN6_CITY and TOWN7_CITY, which this region doesn't make itself. People pick a trainer's party
 * by a number counted from 1: OPP_ANGLER with 4 is the last of its four parties. The shares in
 * each grass or water text add up to 256, as in 90 + 70 + 60 + 36, so raise one and lower another.
 */
#include "practice/gen1/story_places.hpp"

namespace practice::gen1 {
namespace {

// The upper floor of a gatehouse, with a view to both sides.
Place lookout(std::string_view id, std::vector<Person> people) {
  // The two y things stand at (1,1) and (6,1) and the signs sit on the same cells, so whoever
  // moves one in the plan has to take its sign along. The door pairs in meadowTown() put the mats
  // of these floors at (3,7) and (4,7), in the bottom row, so guests and furniture have to stay
  // clear of them. The sign names are the same on each floor, and only the id tells the floors
  // apart. `people` comes in by value and is moved on, as it isn't needed here again.
  return home(id, "o1,0 o6,0 y1,1 y6,1 t3,3,2,1 p0,6", std::move(people),
              {{1, 1, "LEFT_BINOCULARS", "script"}, {6, 1, "RIGHT_BINOCULARS", "script"}});
}

}  // namespace

// Two roads to the south, each with a sleeper across it, and the town of the meadow.
Region meadowTown() {
  // Plan, doors and people share one grid, so a building that moves takes its door along:
  // Q20,2,4,4 on ROUTE_11 covers rows 2 to 5, and its door is at (21,5), in the bottom row. On
  // ROUTE_16, column 28 has x in rows 2 to 7 and 9 to 15, and SLEEPER stands in the gap at row 8.
  // Mats widen only the far end, so the way into SAFARI_ZONE_CENTER, two cells wide on both sides,
  // takes two pairs. Offsets line up the roads: with -10, row 16 of ROUTE_12 meets row 6 of
  // ROUTE_11.
  return {
      .places =
          {{.id = "ROUTE_11",
            .tileset = "OUTDOORS_8",
            .border = "TT\nTT",
            .plan = land(28, 14,
                         ".0,6,5,2 .3,7,7,2 .8,6,20,2 Q20,2,4,4 g3,10,9,2 g6,2,6,2 v4,4,9,1 T2,2,2,2 w14,9,6,3 q16,10 T24,2,2,2 T22,10,2,2 "
                         "x26,7,2,1 o25,9"),
            .people = {{"ANGLER", "FISHER", 14, 4, "down", "", false, "OPP_ANGLER", 3, 3, "EVENT_BEAT_ROUTE_11_TRAINER_0"}},
            .grass = "20: 90 DEZ_009 20, 70 DEZ_015 20, 60 DEZ_007 21, 36 DEZ_010 23"},
           lookout("ROUTE_11_GATE_2F", {{"AIDE", "SCIENTIST", 2, 4, "right", "script"}, {"YOUNGSTER", "BOY", 6, 4, "up", "script"}}),
           {.id = "ROUTE_12",
            .tileset = "OUTDOORS_8",
            .border = "TT\nTT",
            .plan = land(
                20, 40,
                "w2,10,6,22 w10,10,8,22 P8,10,2,22 .8,0,2,10 .8,32,2,8 w9,16 P0,16,8,1 x0,17,2,1 Q12,4,4,4 .10,8,4,1 B12,32,4,4 .10,36,4,1 "
                "g2,3,5,5 f2,33,4,3 q4,13 q14,20 q5,27 q13,28 T2,36,2,2 b6,33"),
            .people = {{"SLEEPER", "BEAR", 8, 16, "down", "script"},
                       {"ANGLER", "FISHER", 9, 28, "left", "", false, "OPP_ANGLER", 4, 1, "EVENT_BEAT_ROUTE_12_TRAINER_0"}},
            .grass = "20: 90 DEZ_009 22, 70 DEZ_015 22, 60 DEZ_007 23, 36 DEZ_010 25",
            .water = "10: 200 DEZ_017 20, 56 DEZ_018 26",
            .hiddenItems = {{3, 34, "HYPER_POTION"}}},
           lookout("ROUTE_12_GATE_2F", {{"GIRL", "GIRL", 3, 5, "up", "script"}}),
           home("ROUTE_12_SUPER_ROD_HOUSE", HUT, {{"FISHING_GURU", "FISHER", 5, 3, "left", "script"}}),
           {.id = "ROUTE_15",
            .tileset = "OUTDOORS_8",
            .border = "TT\nTT",
            .plan = land(26, 14,
                         ".18,0,2,10 .0,8,18,2 Q8,4,4,4 g13,3,4,4 g2,10,10,2 f2,3,4,1 v2,5,5,1 T20,2,2,2 f21,5,3,3 T22,10,2,2 T16,10,2,2"),
            .people = {{"FLORIST", "GARDENER", 14, 10, "up", "", false, "OPP_FLORIST", 7, 2, "EVENT_BEAT_ROUTE_15_TRAINER_0"}},
            .grass = "20: 90 DEZ_008 26, 70 DEZ_012 26, 60 DEZ_010 27, 36 DEZ_016 28"},
           home("ROUTE_15_GATE_2F", "o1,0 o6,0 y1,2 t3,4,2,1 p7,6", {{"AIDE", "SCIENTIST", 5, 2, "left", "script"}},
                {{1, 2, "BINOCULARS", "script"}}),
           {.id = "ROUTE_16",
            .tileset = "OUTDOORS_9",
            .border = "TT\nTT",
            .plan = land(36, 18,
                         ".20,8,16,2 x18,2,2,14 Q12,4,14,4 .4,8,14,2 .6,10,2,8 B4,3,4,4 x28,2,1,6 x28,9,1,7 g21,11,6,4 f30,3,4,3 "
                         "g10,11,7,4 T2,12,2,2 T30,12,4,2 f9,11,1,4 T8,2,2,2"),
            .people = {{"SLEEPER", "BEAR", 28, 8, "down", "script"}},
            .grass = "20: 90 DEZ_008 24, 70 DEZ_012 24, 60 DEZ_010 25, 36 DEZ_016 26"},
           home("ROUTE_16_FLY_HOUSE", KITCHEN, {{"GIRL", "GIRL", 5, 3, "left", "script"}, {"PET", "BIRD", 6, 6, "up"}}),
           inside("ROUTE_16_GATE_1F", "HOMES", 10, 14, "o2,0 o7,0 b4,1,1,5 b4,11,1,3 s7,2 p9,13 p0,13",
                  {{"GUARD", "SCOUT", 4, 6, "down", "script"}}),
           lookout("ROUTE_16_GATE_2F", {{"GIRL", "GIRL", 3, 5, "up"}}),
           {.id = "ROUTE_18",
            .tileset = "OUTDOORS_9",
            .border = "TT\nTT",
            .plan = land(30, 18,
                         ".6,0,2,10 .6,8,8,2 x14,2,2,14 Q8,4,14,4 .16,8,14,2 g4,11,9,4 g18,11,6,4 f24,3,4,3 "
                         "T2,2,2,2 w24,12,4,4 q25,13"),
            .people = {{"RAMBLER", "SCOUT", 5, 5, "right", "", false, "OPP_RAMBLER", 6, 2, "EVENT_BEAT_ROUTE_18_TRAINER_0"}},
            .grass = "20: 90 DEZ_008 26, 70 DEZ_012 26, 60 DEZ_010 27, 36 DEZ_016 28"},
           inside("ROUTE_18_GATE_1F", "HOMES", 10, 10, "o2,0 o7,0 b4,1 b4,7,1,3 s7,2 p9,9 p0,9",
                  {{"GUARD", "SCOUT", 4, 2, "down", "script"}}),
           lookout("ROUTE_18_GATE_2F", {{"YOUNGSTER", "BOY", 3, 5, "up", "script"}}),
           {.id = "TOWN8_CITY",
            .tileset = "OUTDOORS_8",
            .border = "TT\nTT",
            .plan = land(36, 26,
                         "K2,4,6,4 L12,4,10,4 M26,4,6,4 .2,8,32,2 A2,11,6,4 B10,11,6,4 G22,11,8,4 .2,15,32,1 .0,16,36,2 .18,10,2,5 "
                         "w2,21,32,3 w10,24,16,2 x3,19,9,2 f4,20 f6,20 f8,20 f10,20 x24,19,5,2 f25,20 f27,20 l17,11 l20,11 T22,4,2,2 "
                         "T8,4,2,2 q8,22 q27,22 b22,20 "
                         "b33,20 f33,11,1,3"),
            .signs = {{20, 8, "MEADOW_SIGN"},
                      {31, 14, "GYM_SIGN"},
                      {14, 19, "BEACH_SIGN"},
                      {4, 19, "PEN1"},
                      {6, 19, "PEN2"},
                      {8, 19, "PEN3"},
                      {10, 19, "PEN4"},
                      {25, 19, "PEN5"},
                      {27, 19, "FOSSIL_PEN"}},
            .people = {{"WOMAN", "WOMAN", 16, 19, "down", "walk"}, {"BOY", "BOY", 9, 10, "down"}},
            .water = "10: 200 DEZ_017 22, 56 DEZ_018 28"},
           centre("TOWN8_KIVCENTER", {{"GUEST", "DIGGER", 2, 4, "down"}}),
           shop("TOWN8_MART", "ULTRA_BALL, GREAT_BALL, SUPER_POTION, REVIVE, FULL_HEAL, SUPER_REPEL"),
           gym("TOWN8_GYM", 'h',
               {{"LEADER5", "GAMBLER", 4, 1, "down", "script", false, "OPP_LEADER5", 1},
                {"TRAINER1", "CLERK", 1, 8, "right", "", false, "OPP_PEDANT", 3, 4, "EVENT_BEAT_TOWN8_GYM_TRAINER_0"},
                {"TRAINER2", "MOTHER", 8, 5, "left", "", false, "OPP_FLORIST", 7, 4, "EVENT_BEAT_TOWN8_GYM_TRAINER_1"},
                {"GYM_GUIDE", "GYM_GUIDE", 3, 10, "down", "script"}}),
           home("WARDENS_HOUSE", PARLOUR, {{"WARDEN", "OLD_MAN", 5, 3, "left", "script"}}),
           home("TOWN8_GOOD_ROD_HOUSE", HUT, {{"FISHING_GURU", "FISHER", 5, 3, "left", "script"}}),
           inside("SAFARI_ZONE_GATE", "HOMES", 8, 6, "o1,0 o6,0 C0,2,3,1 C6,2,2,1 p0,1 p7,1",
                  {{"SAFARI_ZONE_WORKER1", "CLERK", 5, 2, "left", "script"}}),
           {.id = "SAFARI_ZONE_CENTER",
            .tileset = "OUTDOORS_9",
            .border = "TT\nTT",
            .plan = land(
                30, 22,
                ".14,9,2,12 .12,8,4,2 j14,21 j15,21 B22,4,4,4 w4,4,8,5 q6,5 g2,12,8,6 g10,14,3,5 g18,10,9,5 g20,15,6,3 f13,3,5,3 b13,7 "
                "T4,2,4,2 T18,4,2,2 T2,18,4,2 T26,18,2,2 f17,12,1,5 o27,3"),
            .signs = {{16, 18, "SIGN"}},
            .people = {{.role = "GOLD_TEETH", .sprite = "BALL", .x = 2, .y = 2, .item = "GOLD_TEETH"}},
            .grass = "30: 80 DEZ_010 24, 70 DEZ_012 25, 50 DEZ_016 26, 36 DEZ_014 27, 20 DEZ_123 28",
            .water = "10: 200 DEZ_017 22, 56 DEZ_147 20",
            .hiddenItems = {{15, 4, "NUGGET"}}},
           home("SAFARI_ZONE_SECRET_HOUSE", HUT, {{"FISHING_GURU", "FISHER", 5, 3, "left", "script"}})},
      .doorPairs = {{"ROUTE_11", 21, 5, "ROUTE_11_GATE_2F", 3, 7, 2},
                    {"ROUTE_12", 13, 7, "ROUTE_12_GATE_2F", 3, 7, 2},
                    {"ROUTE_12", 13, 35, "ROUTE_12_SUPER_ROD_HOUSE", 3, 7, 2},
                    {"ROUTE_15", 9, 7, "ROUTE_15_GATE_2F", 3, 7, 2},
                    {"ROUTE_16", 22, 7, "ROUTE_16_GATE_1F", 9, 8},
                    {"ROUTE_16", 14, 7, "ROUTE_16_GATE_1F", 0, 8},
                    {"ROUTE_16_GATE_1F", 7, 2, "ROUTE_16_GATE_2F", 3, 7, 2},
                    {"ROUTE_16", 5, 6, "ROUTE_16_FLY_HOUSE", 3, 7, 2},
                    {"ROUTE_18", 18, 7, "ROUTE_18_GATE_1F", 9, 4},
                    {"ROUTE_18", 10, 7, "ROUTE_18_GATE_1F", 0, 4},
                    {"ROUTE_18_GATE_1F", 7, 2, "ROUTE_18_GATE_2F", 3, 7, 2},
                    {"TOWN8_CITY", 4, 7, "TOWN8_KIVCENTER", 4, 7, 2},
                    {"TOWN8_CITY", 28, 7, "TOWN8_MART", 3, 7, 2},
                    {"TOWN8_CITY", 4, 14, "WARDENS_HOUSE", 3, 7, 2},
                    {"TOWN8_CITY", 12, 14, "TOWN8_GOOD_ROD_HOUSE", 3, 7, 2},
                    {"TOWN8_CITY", 25, 14, "TOWN8_GYM", 4, 11, 2},
                    {"SAFARI_ZONE_GATE", 3, 0, "SAFARI_ZONE_CENTER", 14, 21},
                    {"SAFARI_ZONE_GATE", 4, 0, "SAFARI_ZONE_CENTER", 15, 21},
                    {"TOWN8_CITY", 16, 7, "SAFARI_ZONE_GATE", 3, 5, 2},
                    {"SAFARI_ZONE_CENTER", 23, 7, "SAFARI_ZONE_SECRET_HOUSE", 3, 7, 2}},
      .connections = {{"TOWN5_CITY", "east", "ROUTE_11", 8},
                      {"ROUTE_11", "east", "ROUTE_12", -10},
                      {"TOWN6_CITY", "south", "ROUTE_12", 16},
                      {"ROUTE_12", "south", "ROUTE_15", -10},
                      {"TOWN8_CITY", "east", "ROUTE_15", 8},
                      {"TOWN7_CITY", "west", "ROUTE_16", 8},
                      {"ROUTE_16", "south", "ROUTE_18", 0},
                      {"TOWN8_CITY", "west", "ROUTE_18", 8}},
  };
}

}  // namespace practice::gen1
