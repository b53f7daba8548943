/*
 * Lays out the last two story regions as data: the island with its sea route, cave, mansion,
 * laboratory and gym, and the league from its gate to the last hall. Plans are short strings, a
 * letter followed by x, y and optionally width and height, which land, cave and room expand into
 * rows of letters. Things are laid in order, so a later one covers an earlier one. The places
 * carry no door lists of their own here: addStory adds the places of the regions first and then
 * makes doors and seams from doorPairs and connections.
 */
#include "practice/gen1/story_places.hpp"

namespace practice::gen1 {
namespace {

// Makes one floor of the boulder cave. The wall around it is one cell thick, and things are laid
// over wall and floor alike, so a letter may also replace a piece of the wall. The five floors
// built here share both encounter lists, so a change to either reaches all five. The numbers
// before the species add up to 256 in each list, 100 + 90 + 66 in the first and 200 + 56 in the
// second, and the water lists of ROUTE_20 and ROUTE_23 keep the same sum.
Place cavern(std::string_view id, int width, int height, std::string_view things, std::vector<Person> people) {
  // The size must hold whatever things names, because laidOut writes through at, which throws
  // std::out_of_range for a cell outside the map. On a floor of 30 by 12 the last column is 29 and
  // the last row 11: W24,9,5,2 on RIPTIDE_ISLANDS_B1F ends at column 28 and row 10, right against
  // the wall. The border uses the same letter W as that wall. The list of people is taken by value
  // and moved on, which spares a second copy.
  return {.id = id,
          .tileset = "CAVES",
          .border = "WW\nWW",
          .plan = cave(width, height, things),
          .people = std::move(people),
          .grass = "10: 100 DEZ_017 28, 90 DEZ_013 29, 66 DEZ_018 31",
          .water = "10: 200 DEZ_017 28, 56 DEZ_018 32"};
}
// The role tells the boulders of a floor apart, while sprite, facing and push are the same for
// each. A boulder is in view unless hidden is given: on RIPTIDE_ISLANDS_1F both are in view, on
// B1F, B2F and B4F both start hidden, and B3F has four in view and two hidden. The coordinates are
// plan cells and have to fit the letters around them: on the first floor the boulders at 14, 6 and
// 21, 6 each stand three cells left of a u, at 17, 6 and 24, 6.
Person boulder(std::string_view role, int x, int y, bool hidden = false) { return {role, "BOULDER", x, y, "down", "push", hidden}; }

}  // namespace

// Across the sea: the cave of boulders, and the island with its mansion, its laboratory and the gym that asks questions.
Region islandTown() {
  // Order in doorPairs matters, since open numbers a map's doors as it adds them. The first pair
  // gives RIPTIDE_ISLANDS_1F two mats, at 5, 11 and 6, 11, in the bottom wall of the cave, where
  // addDoor turns W into m; the stairs at 27, 2 come after them. Stairs keep the letter drawn in
  // the plan, s on the lower floor and S on the upper, so both ends must be drawn. Town doors lie
  // in the bottom row of a building: K4,9,6,4 covers rows 9 to 12, and its door is at 6, 12.
  return {
      .places =
          {{.id = "ROUTE_20",
            .tileset = "OUTDOORS_10",
            .border = "ww\nww",
            .plan = land(36, 20, "w0,0,36,20 R14,5,6,4 O16,8 ,12,9,10,3 f19,10,2,1 q6,5 q28,4 q8,15 q30,14"),
            .people = {{"ANGLER", "FISHER", 13, 10, "right", "", false, "OPP_ANGLER", 4, 2, "EVENT_BEAT_ROUTE_20_TRAINER_0"}},
            .water = "10: 160 DEZ_017 28, 96 DEZ_018 32"},
           cavern("RIPTIDE_ISLANDS_1F", 30, 12, "u17,6 u24,6 S27,2 i3,3 i4,2 l8,2 l20,9 w1,1,2,3 w11,9,5,2 i10,10 W12,1,4,2 W1,9,2,2",
                  {boulder("BOULDER1", 14, 6), boulder("BOULDER2", 21, 6)}),
           cavern("RIPTIDE_ISLANDS_B1F", 30, 12, "u18,6 u23,6 s27,2 S2,9 i7,3 i8,2 l12,9 w15,1,6,2 w5,1,2,2 i14,1 W24,9,5,2",
                  {boulder("BOULDER1", 16, 6, true), boulder("BOULDER2", 21, 6, true)}),
           cavern("RIPTIDE_ISLANDS_B2F", 30, 12, "u19,6 u22,6 s2,9 S27,9 i12,2 i13,1 i14,2 l6,3 w8,9,7,2 i7,10 W1,1,4,3 i24,1 w25,1,4,2",
                  {boulder("BOULDER1", 17, 6, true), boulder("BOULDER2", 24, 6, true)}),
           cavern("RIPTIDE_ISLANDS_B3F", 24, 20, "w1,6,22,3 v1,9,22,1 u3,16 u6,16 s2,3 S20,16 l9,3 i10,14 i11,15 i17,1 i21,2 W20,11,3,2",
                  {boulder("BOULDER1", 12, 3), boulder("BOULDER2", 3, 13), boulder("BOULDER3", 6, 13), boulder("BOULDER4", 9, 10),
                   boulder("BOULDER5", 18, 8, true), boulder("BOULDER6", 19, 8, true)}),
           cavern("RIPTIDE_ISLANDS_B4F", 14, 18, "w2,12,7,5 s11,3 l2,2 i3,6 i9,6 i4,5 i8,5 i1,11 i10,12 i11,14 W10,15,3,2",
                  {boulder("BOULDER1", 4, 13, true),
                   boulder("BOULDER2", 5, 13, true),
                   {.role = "RARE_CANDY", .sprite = "BALL", .x = 3, .y = 9, .item = "RARE_CANDY"},
                   {"ICE_BIRD", "BIRD", 6, 8, "down", "script"}}),
           {.id = "TOWN10_ISLAND",
            .tileset = "OUTDOORS_10",
            .border = "ww\nww",
            .plan = land(34, 24,
                         "w0,0,34,2 w32,2,2,22 w10,2,4,4 w28,2,4,2 w30,20,2,4 G14,2,8,3 .4,6,26,2 .18,5 K4,9,6,4 L14,9,8,4 M24,9,6,4 "
                         ".4,13,26,2 .12,6,1,15 Q4,16,8,4 "
                         ".4,20,9,1 f16,17,10,3 r21,18 o28,18 f24,4,4,2 "
                         "T2,2,4,2 T26,14,2,2 l11,15 l13,15 b18,15"),
            .signs = {{22, 5, "GYM_SIGN"}, {23, 12, "LAB_SIGN"}, {13, 19, "MANSION_SIGN"}},
            .people = {{"WOMAN", "WOMAN", 20, 16, "down", "walk"}}},
           centre("TOWN10_KIVCENTER", {{"GUEST", "FISHER", 7, 5, "right"}}),
           shop("TOWN10_MART", "ULTRA_BALL, HYPER_POTION, MAX_REPEL, ESCAPE_ROPE, FULL_HEAL, REVIVE"),
           inside("TOWN10_LAB", "HALLS", 20, 8, "P6,0 P12,0 D3,0 D9,0 D15,0 c0,3,2,1 j17,3,3,1 p0,7 p19,7",
                  {{"SCIENTIST", "SCIENTIST", 12, 4, "left"}}),
           inside("TOWN10_LAB_FOSSIL_ROOM", "HALLS", 8, 8, "c0,1,2,1 j5,1,3,1 t2,3,3,1 p7,7",
                  {{"SCIENTIST1", "SCIENTIST", 3, 2, "down", "script"}, {"SCIENTIST2", "SISTER", 6, 4, "left", "script"}}),
           inside("TOWN10_LAB_TRADE_ROOM", "HALLS", 8, 8, "g0,1 j5,1,3,1 t2,3,3,1 p7,7",
                  {{"OLD_MAN", "OLD_MAN", 1, 5, "right", "script"}, {"WOMAN", "WOMAN", 6, 4, "left", "script"}}),
           inside("TOWN10_LAB_TM_ROOM", "HALLS", 8, 8, "c0,1,3,1 b6,1,2,1 t2,3,3,1 p7,7",
                  {{"SCIENTIST", "SCIENTIST", 5, 4, "left", "script"}}),
           inside(
               "TOWN10_MANSION_1F", "MANSION", 28, 28,
               "P5,0 P12,0 P20,0 P2,5 s5,2 S24,24 h12,1,2,5 h12,6,16,2 .16,6,2,2 h22,12,6,2 .24,12,2,2 h18,16,10,2 .20,16,2,2 h18,18,2,10 "
               "j4,10,3,1 t6,16,3,2 p0,27 p17,27 b26,3 "
               "b1,14,2,1 b3,20,3,1 c9,12,2,1 p1,9 t13,23,3,2 j2,24,2,1 g15,12 b9,3,2,1 p20,27 b22,20,3,1",
               {{"VISITOR", "DIGGER", 10, 20, "left", "", false, "OPP_MINER", 5, 3, "EVENT_BEAT_MANSION_1_TRAINER_0"},
                {.role = "CARBOS", .sprite = "BALL", .x = 24, .y = 3, .item = "CARBOS"}}),
           inside("TOWN10_MANSION_2F", "MANSION", 20, 24,
                  "P4,0 P14,0 P2,11 S5,2 s2,8 h10,1,2,7 h10,8,10,2 .18,8,2,2 t5,16,3,2 j12,18,3,1 p0,23 p19,23 b15,12,3,1 p9,9 c2,19,2,1 "
                  "g17,20 b9,12,2,1",
                  {{.role = "CALCIUM", .sprite = "BALL", .x = 15, .y = 3, .item = "CALCIUM"}}),
           inside("TOWN10_MANSION_3F", "MANSION", 22, 16,
                  "P4,0 P18,0 P10,5 S2,8 h14,1,2,15 .14,4,2,2 .14,10,2,2 u16,14 u17,14 u19,14 t4,11,3,2 p0,15 b5,1,3,1 p12,14 c9,9,2,1",
                  {{.role = "MAX_POTION", .sprite = "BALL", .x = 20, .y = 2, .item = "MAX_POTION"}}),
           inside("TOWN10_MANSION_B1F", "MANSION", 28, 28,
                  "P4,0 P24,0 P20,3 P18,25 s24,24 h8,1,2,13 .8,6,2,2 h0,14,10,2 j14,8,3,1 t20,12,3,2 b4,20,2,1 p0,27 p27,27 b11,3,2,1 "
                  "p13,5 t4,17,3,2 j22,7,2,1 g10,25 p24,10 b14,19,2,1 h21,23,2,1",
                  {{"VISITOR", "SCIENTIST", 20, 20, "left", "", false, "OPP_PEDANT", 3, 3, "EVENT_BEAT_MANSION_4_TRAINER_0"},
                   {.role = "SECRET_KEY", .sprite = "BALL", .x = 3, .y = 4, .item = "SECRET_KEY"}}),
           {.id = "TOWN10_GYM",
            .tileset = "MANSION",
            .border = "XX\nXX",
            .plan =
                room(20, 18,
                     "h0,6,20,2 h0,12,8,2 h8,12,6,2 h14,8,1,10 h6,0,2,16 c15,7 c10,1 c9,7 c9,13 c1,13 c1,7 .18,6,2,2 .12,6,2,2 .12,12,2,2 "
                     ".6,16,2,2 .4,12,2,2 .4,6,2,2 p15,17"),
            .people = {{"LEADER7", "DIGGER", 3, 2, "down", "script", false, "OPP_LEADER7", 1},
                       {"TRAINER1", "DIGGER", 18, 11, "left", "", false, "OPP_MINER", 5, 2, "EVENT_BEAT_TOWN10_GYM_TRAINER_0"},
                       {"TRAINER2", "DIGGER", 17, 8, "left", "script", false, "OPP_MINER", 6, 0, "EVENT_BEAT_TOWN10_GYM_TRAINER_1"},
                       {"TRAINER3", "SCIENTIST", 11, 4, "left", "script", false, "OPP_PEDANT", 3, 0, "EVENT_BEAT_TOWN10_GYM_TRAINER_2"},
                       {"TRAINER4", "DIGGER", 11, 8, "left", "script", false, "OPP_MINER", 5, 0, "EVENT_BEAT_TOWN10_GYM_TRAINER_3"},
                       {"TRAINER5", "SCIENTIST", 11, 14, "left", "script", false, "OPP_PEDANT", 2, 0, "EVENT_BEAT_TOWN10_GYM_TRAINER_4"},
                       {"TRAINER6", "DIGGER", 3, 14, "left", "script", false, "OPP_MINER", 6, 0, "EVENT_BEAT_TOWN10_GYM_TRAINER_5"},
                       {"TRAINER7", "SCIENTIST", 3, 8, "left", "script", false, "OPP_PEDANT", 3, 0, "EVENT_BEAT_TOWN10_GYM_TRAINER_6"},
                       {"GYM_GUIDE", "GYM_GUIDE", 19, 15, "left", "script"}}}},
      .doorPairs = {{"ROUTE_20", 16, 8, "RIPTIDE_ISLANDS_1F", 5, 11, 2},
                    {"RIPTIDE_ISLANDS_1F", 27, 2, "RIPTIDE_ISLANDS_B1F", 27, 2},
                    {"RIPTIDE_ISLANDS_B1F", 2, 9, "RIPTIDE_ISLANDS_B2F", 2, 9},
                    {"RIPTIDE_ISLANDS_B2F", 27, 9, "RIPTIDE_ISLANDS_B3F", 2, 3},
                    {"RIPTIDE_ISLANDS_B3F", 20, 16, "RIPTIDE_ISLANDS_B4F", 11, 3},
                    {"TOWN10_ISLAND", 18, 4, "TOWN10_GYM", 16, 17, 2},
                    {"TOWN10_ISLAND", 6, 12, "TOWN10_KIVCENTER", 4, 7, 2},
                    {"TOWN10_ISLAND", 16, 12, "TOWN10_LAB", 9, 7, 2},
                    {"TOWN10_ISLAND", 26, 12, "TOWN10_MART", 3, 7, 2},
                    {"TOWN10_ISLAND", 8, 19, "TOWN10_MANSION_1F", 9, 27, 2},
                    {"TOWN10_LAB", 3, 0, "TOWN10_LAB_FOSSIL_ROOM", 3, 7, 2},
                    {"TOWN10_LAB", 9, 0, "TOWN10_LAB_TRADE_ROOM", 3, 7, 2},
                    {"TOWN10_LAB", 15, 0, "TOWN10_LAB_TM_ROOM", 3, 7, 2},
                    {"TOWN10_MANSION_1F", 5, 2, "TOWN10_MANSION_2F", 5, 2},
                    {"TOWN10_MANSION_1F", 24, 24, "TOWN10_MANSION_B1F", 24, 24},
                    {"TOWN10_MANSION_2F", 2, 8, "TOWN10_MANSION_3F", 2, 8}},
      .connections = {{"TOWN8_CITY", "south", "ROUTE_20", 0}, {"ROUTE_20", "south", "TOWN10_ISLAND", 0}},
  };
}

// The league: the checks of the eight badges, the cave of barriers, four rooms, and the champion behind them.
Region league() {
  // The plan shared by the rooms of ELITE1, ELITE2 and ELITE3, drawn for 10 by 12 cells. The two D
  // cells in row 0 are the way on and keep their letter when doors are added. ELITE2 and ELITE3
  // append to the text, starting with a space because things are split at spaces. What comes later
  // wins: h0,5,2,2 replaces the j cells at 0, 5 and 1, 5, and p0,2 replaces the g there. The
  // conversion to std::string is needed because two pieces of text held as views cannot be joined
  // with a plus.
  constexpr std::string_view CHAMBER = "P2,0 P7,0 D4,0 D5,0 g0,2 g9,2 j0,5,2,1 j8,5,2,1 p0,9 p9,9";
  // On ROUTE_23 each fence row leaves three cells open, for a guard and the path in columns 9 and
  // 10. In row 8 the fences end at 8 and resume at 12, with GUARD1 at 11; in row 12 they end at 7
  // and resume at 11, with GUARD2 at 8. ELITE1 to ELITE3 are joined door by door, so each column
  // leads to the same column. The pair for ELITE4S_ROOM is written from the far side, because its
  // one stair cell at 24, 16 serves both doors of ELITE3S_ROOM.
  return {
      .places =
          {inside("ROUTE_22_GATE", "HOMES", 8, 8, "o1,0 o6,0 b0,3,2,1 b6,3,2,1 p0,6", {{"GUARD", "SCOUT", 2, 3, "right", "script"}}),
           {.id = "ROUTE_23",
            .tileset = "OUTDOORS_10",
            .border = "TT\nTT",
            .plan =
                land(20, 44,
                     "R6,2,8,4 O9,5 .9,6,2,30 Q6,36,6,4 .8,40,6,1 .12,35,1,6 .10,35,3,1 x2,8,7,1 x12,8,6,1 x2,12,6,1 x11,12,7,1 x2,16,7,1 "
                     "x12,16,6,1 x2,20,6,1 x11,20,7,1 x2,24,7,1 x12,24,6,1 x2,28,6,1 x11,28,7,1 x2,32,7,1 x12,32,6,1 w2,13,5,3 "
                     "q4,14 w13,21,5,3 q15,22 f3,26,4,1 f13,10,4,1 T14,14,2,2 T4,18,2,2 T2,22,2,2 T14,26,2,2 f3,30,4,1 T16,30,2,2 "
                     "l8,6 l11,6 l8,34 l11,34 T2,36,2,2 T16,38,2,2"),
            .people = {{"GUARD1", "SCOUT", 11, 8, "left", "script"},
                       {"GUARD2", "SCOUT", 8, 12, "right", "script"},
                       {"SWIMMER1", "FISHER", 11, 16, "left", "script"},
                       {"SWIMMER2", "FISHER", 8, 20, "right", "script"},
                       {"GUARD3", "SCOUT", 11, 24, "left", "script"},
                       {"GUARD4", "SCOUT", 8, 28, "right", "script"},
                       {"GUARD5", "SCOUT", 11, 32, "left", "script"}},
            .water = "10: 200 DEZ_018 32, 56 DEZ_018 36"},
           inside("LEAGUE_ROAD_1F", "LEAGUE_ROAD", 22, 18,
                  "W0,0,22,18 .1,1,20,16 W8,1,2,16 .8,12,2,2 s3,3 z17,13 l12,3 l5,14 Y1,3 Y5,3 Y14,16 Y19,16 i18,2 i11,15",
                  {boulder("BOULDER1", 14, 13),
                   {"RAMBLER", "SCOUT", 14, 6, "left", "", false, "OPP_RAMBLER", 7, 3, "EVENT_BEAT_LEAGUE_ROAD_1_TRAINER_0"}}),
           inside("LEAGUE_ROAD_2F", "LEAGUE_ROAD", 26, 20,
                  "W0,0,26,20 .1,1,24,18 W6,1,2,18 .6,8,2,2 W16,1,2,15 W18,14,7,2 .22,14,2,2 S2,2 s12,3 s21,3 z1,16 z9,16 l10,10 l20,10",
                  {boulder("BOULDER1", 3, 16),
                   boulder("BOULDER2", 12, 9),
                   boulder("BOULDER3", 21, 16, true),
                   {"MINER", "DIGGER", 12, 12, "down", "", false, "OPP_MINER", 7, 3, "EVENT_BEAT_LEAGUE_ROAD_2_TRAINER_0"},
                   {"FIRE_BIRD", "BIRD", 15, 1, "down", "script"}}),
           inside("LEAGUE_ROAD_3F", "LEAGUE_ROAD", 28, 18, "W0,0,28,18 .1,1,26,16 W1,10,26,2 .6,10,2,2 S12,3 z3,5 u23,15 l18,4 l14,14",
                  {boulder("BOULDER1", 5, 5), boulder("BOULDER4", 20, 15)}),
           {.id = "SUMMIT_PLATEAU",
            .tileset = "OUTDOORS_10",
            .border = "TT\nTT",
            .plan = land(24, 14,
                         "R2,2,6,4 O4,5 .4,6,12,2 L12,2,8,4 f3,9,6,2 f14,9,6,2 l11,5 l20,5 T8,2,4,2 "
                         "b3,8 b8,8"),
            .signs = {{18, 7, "SIGN"}}},
           centre("SUMMIT_PLATEAU_LOBBY", {{"GUEST", "OLD_MAN", 2, 4, "down"}}),
           inside("ELITE1S_ROOM", "LEAGUE", 10, 12, CHAMBER, {{"ELITE1", "SISTER", 6, 3, "down", "script", false, "OPP_ELITE1", 1}}),
           inside("ELITE2S_ROOM", "LEAGUE", 10, 12, std::string(CHAMBER) + " h0,5,2,2 h8,5,2,2 h0,8 h9,8",
                  {{"ELITE2", "DIGGER", 6, 3, "down", "script", false, "OPP_ELITE2", 1}}),
           inside("ELITE3S_ROOM", "LEAGUE_3", 10, 12, std::string(CHAMBER) + " b0,5,2,1 b8,5,2,1 p0,2 p9,2 p0,7 p9,7",
                  {{"ELITE3", "MOTHER", 6, 3, "down", "script", false, "OPP_ELITE3", 1}}),
           inside("ELITE4S_ROOM", "LEAGUE_4", 26, 26,
                  "h0,1,26,25 .17,16,8,2 .17,16,2,9 .5,22,14,3 .5,12,2,12 .2,1,9,11 D5,0 S24,16 g2,1 g10,1",
                  {{"ELITE4", "GAMBLER", 6, 1, "down", "script", false, "OPP_ELITE4", 1}}),
           inside("CHAMPIONS_ROOM", "LEAGUE", 8, 8, "P1,0 P6,0 g0,1 g7,1 p0,7 p7,7",
                  {{"RIVAL", "RIVAL", 4, 2, "down", "script"}, {"MENTOR", "MENTOR", 3, 7, "up", "", true}}),
           inside("HALL_OF_FAME", "LEAGUE", 10, 8, "P2,0 P7,0 c4,1,2,1 j0,3,2,1 j8,3,2,1 p0,7 p9,7", {{"MENTOR", "MENTOR", 5, 2, "down"}})},
      .doorPairs = {{"ROUTE_22", 6, 5, "ROUTE_22_GATE", 3, 7, 2},
                    {"ROUTE_23", 8, 39, "ROUTE_22_GATE", 3, 0, 2},
                    {"ROUTE_23", 9, 5, "LEAGUE_ROAD_1F", 16, 17, 2},
                    {"LEAGUE_ROAD_1F", 3, 3, "LEAGUE_ROAD_2F", 2, 2},
                    {"LEAGUE_ROAD_2F", 12, 3, "LEAGUE_ROAD_3F", 12, 3},
                    {"LEAGUE_ROAD_2F", 21, 3, "SUMMIT_PLATEAU", 4, 5},
                    {"SUMMIT_PLATEAU", 14, 5, "SUMMIT_PLATEAU_LOBBY", 4, 7, 2},
                    {"SUMMIT_PLATEAU_LOBBY", 9, 0, "ELITE1S_ROOM", 4, 11, 2},
                    {"ELITE1S_ROOM", 4, 0, "ELITE2S_ROOM", 4, 11},
                    {"ELITE1S_ROOM", 5, 0, "ELITE2S_ROOM", 5, 11},
                    {"ELITE2S_ROOM", 4, 0, "ELITE3S_ROOM", 4, 11},
                    {"ELITE2S_ROOM", 5, 0, "ELITE3S_ROOM", 5, 11},
                    {"ELITE4S_ROOM", 24, 16, "ELITE3S_ROOM", 4, 0, 2},
                    {"ELITE4S_ROOM", 5, 0, "CHAMPIONS_ROOM", 3, 7, 2},
                    {"CHAMPIONS_ROOM", 3, 0, "HALL_OF_FAME", 4, 7, 2}},
  };
}

}  // namespace practice::gen1
