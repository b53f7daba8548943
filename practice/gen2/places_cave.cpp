/*
 * Holds the end of the journey, the dark DEN and the TOP of the tower, and joins the places of all
 * three lists into one. In the DEN a memory cell keeps whether the stones are open. In the TOP two
 * event flags swap the champion for a calmer TILDA and unlock the machine; the champion's flag
 * also changes talk in the town.
 */
#include "practice/gen2/places.hpp"

namespace practice::gen2 {
namespace {

// A lever opens two heaps of stones; on another visit they lie as the player left them.
constexpr std::string_view DEN = R"(
lever
  play_sound Sfx_Strength
  read_mem den_open
  jump_if "==" 1 shut
  "Clunk! Somewhere, stones remember another place to be."
  write_mem den_open 1
  replace_block 7 4 @open
shut
  "Clunk! The stones come back."
  write_mem den_open 0
  replace_block 7 4 @heaps
again
  read_mem den_open
  jump_if "==" 0 leave
  replace_block 7 4 @open
leave
mark
  "Somebody has scratched eight circles with teeth into the rock."
)";

// The flags settle later visits, hide_object and show_object settle this one under the fade. A set
// event hides its person, so the champion's is set while EVENT_TILDA_AT_CLOCK is cleared to bring
// TILDA in. machine asks for the champion's flag, so the hall of fame waits for the battle.
constexpr std::string_view TOP = R"(
champion
  "You came up through the water? Nobody ever takes the stairs."
  "I'm TILDA. I have held this clock up for a week with one hand. Let me see eight cogs, and how you came by them."
  start_battle trainer CHAMPION 1
  set_beaten TOP_CHAMPION
  set_flag EVENT_BEAT_TOP_CHAMPION
  clear_flag EVENT_TILDA_AT_CLOCK
  fade out
  hide_object TOP_CHAMPION
  show_object TOP_TILDA
  fade in
  "In they go. One, two, three, four, five, six, seven..."
  play_once Sfx_TrainArrived
  "Eight. Listen!|Tick.|Now put your hand on the wheel. Whoever brought the cogs starts the clock."
tilda
  "Tock. You can set your watch by it. You can set your soup by it."
machine
  check_flag EVENT_BEAT_TOP_CHAMPION no -> still
  "You push the great wheel. TICKHAVEN strikes the hour, and everybody looks up."
  record_hall_of_fame
still
  "Eight empty axles. They look like a smile without teeth."
lift
  elevator tower
)";

}  // namespace

// Block 7 4 in the lever's script is two cells each way: columns 14 and 15, rows 8 and 9, where rr
// stands in the plan. The plan shows the heaps closed, so again has work only when den_open is 1.
// The boulder fills the one gap to the lever's room, at 10 10, and the champion the one at 4 4
// before the machine.
std::vector<Place> cavePlaces() {
  return {
      {.id = "DEN",
       .environment = "CAVE",
       .tileset = "CAVES",
       .border = "WW\nWW",
       .landmark = 4,
       .plan = R"(
WWWWWWWWWWWWWWWWWWWW
Ws.......WWWWWWWWWWW
W........WwwwwwwwwwW
WWWWFFWWWWwwwwwwwwwW
WwwwwwwwNNwwwwwwwwwW
WwwwwwwwNNwwwwwwwwwW
WWWWWWWWWWWWWW....WW
W..........WWW....WW
W....l.....WWWrrWWWW
W..........WWWrrWWWW
WWWWWWWWWW.WWW..WWWW
Wk........____....kW
W..................W
W...WWWW....WWWW...W
W...Wk.........W...W
W...W..........W...W
W...WWWW....WWWW...W
W..................W
W..l...........l...W
WWWWWWWWWmWWWWWWWWWW)",
       .doors = {{9, 19, "LANE", 2}, {1, 1, "TOP", 1}},
       .signs = {{5, 8, "lever"}, {5, 14, "mark"}},
       .people = {{.role = "BOULDER", .sprite = "BOULDER", .x = 10, .y = 10, .move = "push"},
                  {.role = "GREAT_BALL", .sprite = "BALL", .x = 6, .y = 14, .item = "GREAT_BALL"}},
       .scripts = DEN,
       .callbacks = "tiles=again",
       .dark = true},
      {.id = "TOP",
       .environment = "INDOOR",
       .tileset = "HALLS",
       .border = "XX\nXX",
       .landmark = 87,
       .plan = R"(
WWWWGGWWWW
...pGGp...
..........
..........
CCCC.CCCCC
..........
p........p
..........
p........p
..........
p........c
S.........)",
       .doors = {{0, 11, "DEN", 2}},
       .signs = {{4, 1, "machine"}, {5, 1, "machine"}, {9, 10, "lift"}},
       .people = {{.role = "CHAMPION", .sprite = "MOTHER", .x = 4, .y = 4, .event = "EVENT_BEAT_TOP_CHAMPION"},
                  {.role = "TILDA", .sprite = "MOTHER", .x = 3, .y = 5, .facing = "up", .event = "EVENT_TILDA_AT_CLOCK"}},
       .scripts = TOP},
  };
}

// The copies hold views into script texts that live as long as the program, so the list may
// outlast the groups it came from.
std::vector<Place> allPlaces() {
  std::vector<Place> all;
  for (auto group : {townPlaces(), roadPlaces(), cavePlaces()}) all.insert(all.end(), group.begin(), group.end());
  return all;
}

}  // namespace practice::gen2
