// What lies around the first two towns: shore, meadow, cave, islands and the league's rooms.
#include "practice/gen3/places.hpp"

namespace practice::gen3 {

static constexpr std::string_view INDOORS = "XX\nXX", WOODS = "TT\nTT", ROCKS = "XX\nXX", SEA = "ww\nww";

std::vector<Place> kestmarWilds() {
  return {
      {.id = "SECOND_TOWN_KIVVET_CENTER_2F",
       .pair = "kivvet_center",
       .border = INDOORS,
       .section = "MARKET BARROW",
       .plan = R"(
WWoWWWWWWWWoWW
CCCCCCCCCCCCCC
..............
..............
tt..........tt
..............
p............p
..............)",
       .type = 8,
       .song = "MUS_HEALING_HOUSE",
       .ways = {{0, 7, {}, 1}},  // down to wherever one came from
       .people = {{"CLERK", 3, 2, 8, "clerk"}, {"GIRL", 9, 4, 2, "girl", {}, 2}},
       .talk = R"(
clerk
  "The line is quiet today.|It has been quiet for thirty years. Any day now!"
girl
  "You can see the bus stop from up here. And no bus."
)",
       .floor = 2,
       .patches = {{0, 7, 1, 1, "DOWN_ESCALATOR"}}},
      {.id = "BAY",
       .pair = "nookton_outdoor",
       .border = SEA,
       .section = "TEACUP BAY",
       .plan = R"(
TTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTT
wwwwwwwwwwwwwyyyyy,,,,TT
wwwwwwwwwwwwwyyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,,,TT
wwwwwwwqwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwww~~yy......
wwwwwwwwwwwwww~~yy......
wwwwwwwwwwwwwwyyyy,,,,TT
wwwqwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwyyyyy,,,,TT
wwwwwwwwwwwwwyyyyy,,,,TT
wwwwwwwwwwwwyyyyyy,,,,TT
wwwwwwwwwwwwyyyyyy,,,,TT
TTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTT)",
       .type = 3,
       .song = "MUS_SURF",
       .neighbours = {{"east", "SECOND_TOWN"}},
       .people = {{"FISHER", 14, 9, 9, "fisher"}},
       .signs = {},
       .finds = {{16, 4, {}, 20}},
       .talk = R"(
fisher
  "A short rod for short fish, a long one for tall stories."
)",
       .wild = {.water = 8,
                .onWater = "DEZ_017 5 10, DEZ_017 10 15, DEZ_018 15, DEZ_018 20, DEZ_065 20 25",
                .onHook = "DEZ_017 5, FLOPFISH 5, DEZ_017 5 10, FLOPFISH 10, DEZ_017 15, DEZ_018 15, DEZ_018 20, DEZ_018 25, SEASTEED 20, "
                          "SEASTEED 25"},
       .patches = {{0, 2, 2, 18, "OCEAN_WATER"},
                   {3, 4, 3, 2, "EASTWARD_CURRENT"},
                   {3, 8, 3, 2, "WESTWARD_CURRENT"},
                   {8, 7, 2, 3, "NORTHWARD_CURRENT"},
                   {11, 4, 2, 3, "SOUTHWARD_CURRENT"},
                   {5, 14, 3, 3, "WATERFALL"},
                   {10, 14, 2, 2, "DEEP_WATER"}}},
      {.id = "MEADOW",
       .pair = "nookton_outdoor",
       .border = WOODS,
       .section = "LONG MEADOW",
       .plan = R"(
TTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTT
TT,,,,,,,,,,,,,,,,,,,,TT
TT,ggggg,,,,,,ggggggg,TT
TT,ggggg,....,ggggggg,TT
TT,ggggg,,...,ggggggg,TT
TT,,,,,,,,...,,,,,,,,,TT
TT,,ff,,,,...,,,,ff,,,TT
TT,,,,,,,,...,,,,,,,,,TT
TT,ggggggg...ggggggg,,TT
TT,ggggggg...ggggggg,,TT
TT,,,,,,,,...,,,,,,,,,TT
TTTTTTTTx...TTTTTTTTTTTT
TTTTTTTTx...TTTTTTTTTTTT)",
       .type = 3,
       .song = "MUS_ROUTE",
       .neighbours = {{"south", "SECOND_TOWN", -8}},
       .people = {{"OLD_MAN", 8, 2, 8, "carer"}, {"WOMAN", 15, 2, 8, "second_carer"}},
       .talk = R"(
carer
  "I look after other people's creatures. They look after me."
second_carer
  "Mine go home fatter. Nobody has complained."
)",
       .wild = {.land = 21,
                .onLand = "DEZ_055 5 7, DEZ_058 5, DEZ_009 6, DEZ_011 6, DEZ_055 6, DEZ_058 7, DEZ_015 7, DEZ_033 7, DEZ_062 8, DEZ_029 8, "
                          "DEZ_032 8, DEZ_035 9"}},
      {.id = "CRAG_1F",
       .pair = "crag",
       .border = ROCKS,
       .section = "THE CRAG",
       .plan = R"(
WWWWWWWWWWWWWWWWWWWWWWWW
........................
........................
........................
........................
........................
........................
........................
........................
........................
........................
........................
........................
........................
........................
...........mm...........)",
       .type = 4,
       .song = "MUS_CAVE",
       .ways = {{11, 15, "SECOND_TOWN", 3},
                {12, 15, "SECOND_TOWN", 3},
                {21, 2, "CRAG_B1F", 1},
                {18, 12, "CRAG_B1F", 2},
                {1, 2, "CRAG_1F", 6},
                {1, 13, "CRAG_1F", 5}},
       .people = {{"ROCK_SMASH_ROCK", 9, 12}, {"PUSHABLE_BOULDER", 15, 12}, {"SCIENTIST", 13, 14, 7, "leader"}},
       .finds = {{22, 14, "ITEM_MOON_STONE"}},
       .talk = R"(
leader
  "I lost my badge down here. It is somewhere between the ice and the hot water."
onEnter
  flash_level 7
)",
       .wild = {.land = 7,
                .rocks = 20,
                .onLand = "DEZ_013 8 10, DEZ_062 8, DEZ_013 9, DEZ_062 9, DEZ_013 10, DEZ_062 10, DEZ_013 11, DEZ_016 10, DEZ_013 12, "
                          "DEZ_016 11, DEZ_060 10, "
                          "DEZ_060 12",
                .underRocks = "DEZ_013 10 12, DEZ_013 12, DEZ_066 10, DEZ_066 12, DEZ_014 20"},
       .floor = 1,
       .cave = true,
       .patches = {{21, 2, 1, 1, "LADDER"},
                   {18, 12, 1, 1, "FALL_WARP"},
                   {1, 2, 1, 1, "REGULAR_WARP"},
                   {1, 13, 1, 1, "REGULAR_WARP"},
                   {16, 14, 1, 1, "STRENGTH_BUTTON"},
                   {4, 2, 4, 3, "ICE"},
                   {4, 6, 2, 2, "THIN_ICE"},
                   {6, 6, 2, 2, "CRACKED_ICE"},
                   {10, 2, 3, 1, "WALK_EAST"},
                   {10, 3, 3, 1, "WALK_WEST"},
                   {10, 5, 1, 3, "WALK_NORTH"},
                   {12, 5, 1, 3, "WALK_SOUTH"},
                   {15, 2, 3, 1, "SLIDE_EAST"},
                   {15, 3, 3, 1, "SLIDE_WEST"},
                   {15, 5, 1, 3, "SLIDE_NORTH"},
                   {17, 5, 1, 3, "SLIDE_SOUTH"},
                   {20, 5, 1, 1, "SPIN_RIGHT"},
                   {22, 5, 1, 1, "SPIN_DOWN"},
                   {22, 8, 1, 1, "SPIN_LEFT"},
                   {20, 8, 1, 1, "SPIN_UP"},
                   {21, 10, 1, 1, "STOP_SPINNING"},
                   {3, 10, 3, 2, "HOT_SPRINGS"},
                   {8, 10, 1, 1, "IMPASSABLE_EAST"},
                   {10, 10, 1, 1, "IMPASSABLE_NORTH"},
                   {12, 10, 1, 1, "IMPASSABLE_SOUTHWEST"}}},
      {.id = "CRAG_B1F",
       .pair = "crag",
       .border = ROCKS,
       .section = "THE CRAG",
       .plan = R"(
WWWWWWWWWWWWWWWW
................
................
................
................
................
................
................)",
       .type = 4,
       .song = "MUS_CAVE",
       .ways = {{13, 2, "CRAG_1F", 3}, {8, 4, "CRAG_1F", 4}},
       .people = {{"PUSHABLE_BOULDER", 9, 4, 8, {}, "FLAG_HIDE_FALLEN_BOULDER"}, {"ITEM_BALL", 2, 6, 8, "badge", "FLAG_HIDE_CAVE_BALL"}},
       .talk = R"(
badge
  set_var VAR_0x8000 ITEM_NUGGET
  set_var VAR_0x8001 1
  callstd 1
)",
       .floor = -1,
       .cave = true,
       .patches = {{13, 2, 1, 1, "LADDER"}, {8, 4, 1, 1, "LADDER"}}},
      {.id = "ISLANDCHAIN_VALLEY",
       .pair = "nookton_outdoor",
       .border = SEA,
       .section = "THE ISLANDS",
       .plan = R"(
wwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,ff,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,ggggggg,,,,,,,,,,,ww
ww,,,,,,ggggggg,,,,,,,,,,,ww
ww,,,,,,ggggggg,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,xxxxxww
ww,,,,,,,,,,,,,,,,,,,xxxxxww
ww,,,,,,,,,,,,,,,,,,,xxxxxww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
wwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwww)",
       .type = 3,
       .song = "MUS_SURF",
       .people = {{"DRIVER", 5, 20, 8, "ferry"}},
       .talk = R"(
ferry
  "Back to Nookton?" no -> ferry.stay
  warp BK_HOME_TOWN 255 10 7 teleport
ferry.stay
  "The hedge over there has a draught. As if there were a door in it."
)"},
      {.id = "PUZZLE_ISLAND_EXTERIOR",
       .pair = "nookton_outdoor",
       .border = SEA,
       .section = "THE ISLANDS",
       .plan = R"(
wwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,yyyyyyyyyyyyyyyy,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
ww,,,,,,,,,,,,,,,,,,,,,,,,ww
wwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwww)",
       .type = 3,
       .group = 2,
       .number = 56,
       .song = "MUS_SURF",
       .people = {{"METEORITE", 15, 12, 8, "rock"}, {"YOUNGSTER", 15, 10, 8, "nobody", "FLAG_HIDE_ALTFORM"}, {"DRIVER", 5, 18, 8, "ferry"}},
       .talk = R"(
rock
  special RockPuzzleTouch
nobody
  "..."
ferry
  "Back to Nookton?" no -> ferry.stay
  warp BK_HOME_TOWN 255 10 7 teleport
ferry.stay
  "That stone there. I would swear it was over there this morning."
)"},
      {.id = "KIVVET_LEAGUE_ELITE1S_ROOM",
       .pair = "nookton_laboratory",
       .border = INDOORS,
       .section = "THE LEAGUE",
       .plan = R"(
WWWWWWWWWWWW
............
............
............
............
............
............
.....mm.....)",
       .type = 8,
       .song = "MUS_HALL_OF_FAME",
       .ways = {{5, 1, "KIVVET_LEAGUE_CHAMPIONS_ROOM", 1}},
       .people = {{"WOMAN", 7, 2, 8, "first"}, {"DRIVER", 2, 6, 8, "ferry"}},
       .talk = R"(
onEnter
  set_flag FLAG_TEMP_2
first
  "The light comes and goes. It is the same with challengers."
ferry
  "Back to Nookton?" no -> ferry.stay
  warp BK_HOME_TOWN 255 10 7 teleport
ferry.stay
  "Very brave."
)",
       .patches = {{5, 1, 1, 1, "CAVE_DOOR"}}},
      {.id = "KIVVET_LEAGUE_CHAMPIONS_ROOM",
       .pair = "nookton_laboratory",
       .border = INDOORS,
       .section = "THE LEAGUE",
       .plan = R"(
WWWWWWWWWWWW
............
............
............
............
............
............
.....mm.....)",
       .type = 8,
       .song = "MUS_HALL_OF_FAME",
       .ways = {{5, 7, "KIVVET_LEAGUE_ELITE1S_ROOM", 1}, {6, 7, "KIVVET_LEAGUE_ELITE1S_ROOM", 1}},
       .people = {{"RIVAL", 6, 3, 8, "champion"}},
       .talk = R"(
onEnter
  set_flag FLAG_TEMP_2
champion
  "I was here first, you know. I always am."
)"},
  };
}

}  // namespace practice::gen3
