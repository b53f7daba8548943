/*
 * Builds one stretch of the world as plain values: a route, a tunnel, a town with its houses, a
 * tower of seven floors, and the routes and underground path beyond. Nothing is drawn or stored
 * here; writeWorld later cuts the plans into blocks and turns signs, people and creature strings
 * into tables. The tower floors go through towerFloor, whose plan text graves may have put
 * together first. Doors and connections refer to places by id and to stairs by cell, so an id or a
 * stair in a plan must be changed in the door list as well.
 */
#include "practice/gen1/story_places.hpp"

namespace practice::gen1 {
namespace {

// A floor of the tower, with graves to walk round. The stairs come on top.
Place towerFloor(std::string_view id, std::string_view things, std::vector<Person> people = {}, std::string_view creatures = {}) {
  // Fills in what the floors have in common, so a floor gives only its id, its plan entries, its
  // people and its creatures. The list of people is taken by value and moved on, which saves a
  // second copy. The text made by graves is a temporary that lives until this call is over, long
  // enough for cave to read it. If creatures is left out, grass stays empty, and World::add then
  // writes no encounters for the floor instead of trying to parse an empty string.
  return {.id = id, .tileset = "CAVES", .border = "WW\nWW", .plan = cave(20, 18, things), .people = std::move(people), .grass = creatures};
}
// encountersOf reads this as a rate, then weight, species and level for each slot. Here the rate
// is 10, and the weights 160 and 96 become the running chances 160 and 256, so level 20 takes 160
// parts of 256 and level 22 the other 96. When changing one weight, change another too: the grass
// and water strings in this region all add up to 256. Floors 3 to 6 share this string, while
// floors 1, 2 and 7 have no creatures.
constexpr std::string_view HAUNTED = "10: 160 DEZ_016 20, 96 DEZ_016 22";
// Twelve Y entries in a grid, columns 3, 6, 13 and 16 by rows 4, 8 and 12, and one l entry in each
// upper corner. The space at the end is needed because graves appends directly: without it "l18,1"
// and "s17,15" would run together as "l18,1s17,15". Floors 2, 6 and 7 have another layout and
// write out their own entries, so a change here doesn't reach them.
constexpr std::string_view GRAVES = "Y3,4 Y6,4 Y13,4 Y16,4 Y3,8 Y6,8 Y13,8 Y16,8 Y3,12 Y6,12 Y13,12 Y16,12 l1,1 l18,1 ";

// Returns a string of its own, since a view could not hold the joined text. The shared entries
// come first and the floor's own after them.
std::string graves(std::string_view things) { return std::string(GRAVES) + std::string(things); }

}  // namespace

// Through the dim tunnel to the town of the tower, and on to the west.
Region towerTown() {
  // The stairs of the tower change sides from floor to floor. In the plans, S marks the cell where
  // one arrives from the floor below and s the cell that leads up, and the door pairs repeat these
  // cells: floor 3 has "S2,2 s17,15", so it is paired with floor 2 at 2,2 and with floor 4 at
  // 17,15. Move a stair in the plan and its door pair together, on both floors. The first
  // connection starts from TOWN4_CITY, which is not a place of this region, so that id has to
  // exist among the other places.
  return {
      .places =
          {{.id = "ROUTE_10",
            .tileset = "OUTDOORS_5",
            .border = "TT\nTT",
            .plan = land(32, 22,
                         ".0,4,14,2 R14,2,8,4 O16,5 .12,6,8,1 K4,8,6,4 .6,12,8,1 .12,7,1,5 w14,10,16,10 L18,12,6,4 ,18,16,6,2 g2,14,8,5 "
                         "f2,2,6,1 T24,2,6,2 T28,4,2,2 f24,6,5,1 q26,12 q16,18 l17,16 l24,16 b10,15"),
            .signs = {{15, 7, "TUNNEL_SIGN"}},
            .people = {{"RAMBLER", "SCOUT", 8, 14, "up", "", false, "OPP_RAMBLER", 4, 2, "EVENT_BEAT_ROUTE_10_TRAINER_0"}},
            .grass = "20: 90 DEZ_009 17, 70 DEZ_015 17, 60 DEZ_013 18, 36 DEZ_010 20",
            .water = "10: 200 DEZ_017 18, 56 DEZ_018 24"},
           centre("ROUTE_10_KIVCENTER", {{"GUEST", "DIGGER", 2, 4, "right"}}),
           inside("POWER_PLANT", "HALLS", 20, 14, "c2,2,3,1 c9,2,3,1 c15,2,3,1 j2,6,3,1 j9,6,3,1 j15,6,3,1 h6,9,2,1 h12,9,2,1 p0,13 p19,13",
                  {{"SPARKBALL1", "BALL", 1, 4, "down", "script"},
                   {"SPARKBALL2", "BALL", 6, 4, "down", "script"},
                   {"SPARKBALL3", "BALL", 13, 4, "down", "script"},
                   {"BLASTBALL1", "BALL", 18, 4, "down", "script"},
                   {"SPARKBALL4", "BALL", 1, 8, "down", "script"},
                   {"SPARKBALL5", "BALL", 18, 8, "down", "script"},
                   {"BLASTBALL2", "BALL", 3, 11, "down", "script"},
                   {"SPARKBALL6", "BALL", 16, 11, "down", "script"},
                   {"VOLT_BIRD", "BIRD", 10, 4, "down", "script"}}),
           {.id = "DIM_TUNNEL",
            .tileset = "CAVES",
            .border = "WW\nWW",
            .plan =
                cave(28, 14,
                     "W8,1,2,9 W16,4,2,9 k1,2 k6,9 w1,5,4,3 k10,1 k14,8 w10,9,4,2 k18,12 w19,5,4,4 k23,9 k20,1 W24,12,3,1 W1,11,2,2 s25,2"),
            .people = {{"MINER", "DIGGER", 12, 6, "down", "", false, "OPP_MINER", 4, 3, "EVENT_BEAT_DIM_TUNNEL_TRAINER_0"},
                       {.role = "REVIVE", .sprite = "BALL", .x = 26, .y = 11, .item = "REVIVE"}},
            .grass = "10: 100 DEZ_013 16, 90 DEZ_015 17, 66 DEZ_013 19",
            .hiddenItems = {{12, 11, "ELIXIR"}},
            .dark = true},
           {.id = "TOWN6_CITY",
            .tileset = "OUTDOORS_5",
            .border = "TT\nTT",
            .plan = land(34, 24,
                         "R2,2,6,4 O4,5 .4,6,1,6 K8,8,6,4 M16,8,6,4 Q24,4,6,8 .0,12,32,2 A6,16,6,4 B16,16,6,4 .6,20,18,1 .14,14,1,6 "
                         ".24,14,2,10 f28,14,3,4 o3,16 l23,11 l30,11 "
                         "T28,20,4,2 T2,20,4,2 T12,2,2,2 f14,3,4,2 b18,6 b3,14 f20,5,3,1 b26,17 f26,18,4,1"),
            .signs = {{22, 11, "TOWER_SIGN"}, {12, 19, "CITY_SIGN"}},
            .people = {{"WOMAN", "WOMAN", 15, 14, "down", "walk"}, {"BOY", "BOY", 27, 15, "up"}}},
           centre("TOWN6_KIVCENTER", {{"GUEST", "MOTHER", 7, 5, "right"}}),
           shop("TOWN6_MART", "GREAT_BALL, SUPER_POTION, REVIVE, ESCAPE_ROPE, SUPER_REPEL, ANTIDOTE, ICE_HEAL"),
           home("MR_CARETAKERS_HOUSE", "o3,0 e5,0 b0,1 b1,1 b7,1 t4,3,2,2 r3,3 r3,4 r6,3 r6,4 p0,6",
                {{"MR_CARETAKER", "OLD_MAN", 3, 2, "down", "script", true}, {"GIRL", "GIRL", 6, 4, "left"}, {"PET", "MOUSE", 1, 4}}),
           home("NAME_RATERS_HOUSE", STUDY, {{"NAME_RATER", "GAMBLER", 5, 3, "left", "script"}, {"PET", "BIRD", 6, 5, "left"}}),
           towerFloor("KIVVET_TOWER_1F", graves("s17,15 z9,3,2,14 p8,1 p11,1"), {{"WOMAN", "WOMAN", 9, 9, "down"}}),
           towerFloor("KIVVET_TOWER_2F", "Y3,4 Y6,4 Y9,4 Y3,8 Y6,8 Y9,8 W13,1,1,4 W13,7,1,10 Y16,3 S18,15 s2,2",
                      {{"RIVAL", "RIVAL", 14, 5, "down", "script"}}),
           towerFloor("KIVVET_TOWER_3F", graves("S2,2 s17,15 p9,1 p10,1 l8,8 l11,8 p1,16 p18,16"), {}, HAUNTED),
           towerFloor("KIVVET_TOWER_4F", graves("S17,15 s2,2 w9,6,2,5 l8,6 l11,6 l8,10 l11,10"),
                      {{.role = "ELIXIR", .sprite = "BALL", .x = 9, .y = 14, .item = "ELIXIR"}}, HAUNTED),
           towerFloor("KIVVET_TOWER_5F", graves("S2,2 s17,15 z10,8,2,2 l9,7 l12,7 l9,10 l12,10"), {{"MEDIUM", "MOTHER", 9, 6, "down"}},
                      HAUNTED),
           towerFloor("KIVVET_TOWER_6F",
                      "Y3,4 Y6,4 Y13,4 Y16,4 Y3,8 Y6,8 Y13,8 Y16,8 S17,15 s9,16 W8,15,3,1 W8,16,1,1 k1,1 k18,1 k1,16 k9,4 k10,10", {},
                      HAUNTED),
           towerFloor("KIVVET_TOWER_7F", "Y5,3 Y5,6 Y5,9 Y5,12 Y15,3 Y15,6 Y15,9 Y15,12 l1,1 l18,1 S9,16 z10,2,2,14 p8,1 p13,1",
                      {{"GANG1", "GAMBLER", 9, 11, "right", "", false, "OPP_GANG", 7, 3, "EVENT_BEAT_KIVVETTOWER_7_TRAINER_0"},
                       {"GANG2", "GAMBLER", 12, 9, "left", "", false, "OPP_GANG", 8, 3, "EVENT_BEAT_KIVVETTOWER_7_TRAINER_1"},
                       {"GANG3", "GAMBLER", 9, 7, "right", "", false, "OPP_GANG", 9, 3, "EVENT_BEAT_KIVVETTOWER_7_TRAINER_2"},
                       {"MR_CARETAKER", "OLD_MAN", 10, 3, "down", "script"}}),
           {.id = "ROUTE_8",
            .tileset = "OUTDOORS_5",
            .border = "TT\nTT",
            .plan =
                land(30, 16,
                     "H6,4 .6,5,1,1 .4,6,10,2 .12,5,7,2 .17,6,13,2 x5,3,3,1 x5,4 x7,4 Q2,8,6,4 .4,12,8,1 .11,8,1,4 g14,9,6,4 g20,10,4,3 "
                     "f13,3,5,1 T20,2,2,2 T24,2,4,2 T26,10,2,2 b9,8 o25,9"),
            .people = {{"FLORIST", "GARDENER", 20, 8, "up", "", false, "OPP_FLORIST", 4, 2, "EVENT_BEAT_ROUTE_8_TRAINER_0"}},
            .grass = "20: 90 DEZ_007 19, 70 DEZ_009 19, 60 DEZ_015 20, 36 DEZ_008 22"},
           {.id = "UNDERGROUND_PATH_WEST",
            .tileset = "CAVES",
            .border = "WW\nWW",
            .plan = cave(24, 8, "z3,3,18,2 s22,4 s1,3 l6,1 l6,6 p10,1 p10,6 l14,1 l14,6 p18,1 p18,6")},
           {.id = "ROUTE_7",
            .tileset = "OUTDOORS_5",
            .border = "TT\nTT",
            .plan = land(22, 16,
                         "H14,4 .14,5,1,1 .0,6,16,2 x13,3,3,1 x13,4 x15,4 Q14,8,6,4 .12,12,5,1 .12,8,1,4 g3,9,7,4 w3,2,7,3 q5,3 f10,3,2,1 "
                         "T18,2,2,2 T18,4,2,2 b2,5"),
            .grass = "20: 90 DEZ_007 19, 70 DEZ_011 19, 60 DEZ_015 20, 36 DEZ_012 22"}},
      .doorPairs = {{"ROUTE_10", 6, 11, "ROUTE_10_KIVCENTER", 4, 7, 2},
                    {"ROUTE_10", 20, 15, "POWER_PLANT", 9, 13, 2},
                    {"ROUTE_10", 16, 5, "DIM_TUNNEL", 4, 13, 2},
                    {"DIM_TUNNEL", 25, 2, "TOWN6_CITY", 4, 5},
                    {"TOWN6_CITY", 10, 11, "TOWN6_KIVCENTER", 4, 7, 2},
                    {"TOWN6_CITY", 18, 11, "TOWN6_MART", 3, 7, 2},
                    {"TOWN6_CITY", 8, 19, "MR_CARETAKERS_HOUSE", 2, 7, 2},
                    {"TOWN6_CITY", 18, 19, "NAME_RATERS_HOUSE", 3, 7, 2},
                    {"TOWN6_CITY", 26, 11, "KIVVET_TOWER_1F", 9, 17, 2},
                    {"KIVVET_TOWER_1F", 17, 15, "KIVVET_TOWER_2F", 18, 15},
                    {"KIVVET_TOWER_2F", 2, 2, "KIVVET_TOWER_3F", 2, 2},
                    {"KIVVET_TOWER_3F", 17, 15, "KIVVET_TOWER_4F", 17, 15},
                    {"KIVVET_TOWER_4F", 2, 2, "KIVVET_TOWER_5F", 2, 2},
                    {"KIVVET_TOWER_5F", 17, 15, "KIVVET_TOWER_6F", 17, 15},
                    {"KIVVET_TOWER_6F", 9, 16, "KIVVET_TOWER_7F", 9, 16},
                    {"ROUTE_8", 6, 4, "UNDERGROUND_PATH_WEST", 22, 4},
                    {"ROUTE_7", 14, 4, "UNDERGROUND_PATH_WEST", 1, 3}},
      .connections = {{"TOWN4_CITY", "east", "ROUTE_10", 16}, {"TOWN6_CITY", "west", "ROUTE_8", 6}},
  };
}

}  // namespace practice::gen1
