// Sealed chambers. Each has a sentence in the wall, and opens when the player does what it says.
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

// What opening a wall leaves behind: six cells from here on.
std::string opened(int x, int y) {
  // The order matters: the index picks both the name and the cell, so the names must stay two rows
  // of three, top row first.
  constexpr std::string_view PARTS[] = {"TopLeft", "TopMid", "TopRight", "BottomLeft", "BottomMid", "BottomRight"};
  std::string rows;
  // For opened(9, 1), i = 4 gives 9 + 4 % 3 = 10 and 1 + 4 / 3 = 2, so BottomMid lands on (10, 2),
  // where the outer room has its warp inwards. BottomLeft and BottomRight get a trailing 1, but
  // this doorway cell does not.
  for (int i = 0; i < 6; ++i)
    rows += "  set_metatile " + std::to_string(x + i % 3) + " " + std::to_string(y + i / 3) + " METATILE_Cave_BrailleChamberEntrance_" +
            std::string(PARTS[i]) + (i == 3 || i == 5 ? " 1\n" : "\n");
  return rows;
}

// The plans show a closed wall, so onLoad puts the six cells in again when the flag is set. The
// leading newline keeps onLoad apart from the caller's last line, and the return goes back to
// whoever used call_if. ICE_GOLEM_CHAMBER also jumps to @open from its own script, so the label
// can't be renamed here alone.
std::string reopens(std::string_view flag, int x, int y) {
  return "\nonLoad\n  check_flag " + std::string(flag) + "\n  call_if 1 @open\nopen\n" + opened(x, y) + "  return\n";
}

// A hall, a wall in which a door opens later, and the golem that sleeps behind it.
Place golemChamber(std::string_view id, std::string_view pair, std::string_view section, std::string plan, std::string_view outside,
                   int warp, std::string_view flag, std::string talk) {
  // The golem plans must fit these numbers: column 8 is the way through, rows 18 to 20 are solid
  // wall, and the front hall starts at row 21. The door cells fill rows 19 and 20.
  constexpr int MIDDLE = 8, WALL = 19;
  Place place{.id = id, .pair = pair, .border = CAVE_WALLS, .section = section, .plan = std::move(plan), .type = 4, .song = "MUS_CHAMBER"};
  // Warps are numbered from 1 in this order, and other maps refer to them by number. The first is
  // the mat on row 33 and leads outside. The second, in the wall at (8, 20), and the third, at (8,
  // 17) on the last row of the golem's hall, lead to each other.
  place.warps = {{MIDDLE, 33, outside, warp}, {MIDDLE, WALL + 1, id, 3}, {MIDDLE, 17, id, 2}};
  place.people = {{"GOLEM", MIDDLE, 7, 8, "golem"}};
  // The sentence is read at (8, 20), the same cell that becomes the doorway.
  place.signs = {{MIDDLE, WALL + 1, "wall", 1}};
  place.patches = {{MIDDLE, 17, 1, 1, "SOUTH_ARROW_WARP"}};
  // The caller's talk has to supply the labels wall and golem, and must not have an onLoad or open
  // of its own, because both are added here.
  place.talk = std::move(talk) + reopens(flag, MIDDLE - 1, WALL);
  place.cave = id == "STEEL_GOLEM_CHAMBER";  // dark until the player lights it up
  return place;
}

}  // namespace

// The flag older changes only the rock and steel chambers: it picks both the flag that opens the
// wall and the sentence on it. The two choices are made apart, so they must be changed together,
// or the wall would ask for one deed and wait for another.
std::vector<Place> dunmereChambers(bool older) {
  // The outer room's door hangs on the inner room: onEnter there sets FLAG_SYS_BRAILLE_DIG, and
  // the outer room's onLoad draws the door when it finds that flag. The ice chamber has to stay
  // last in this list, since it is picked out below with back().
  std::vector<Place> all = {
      {.id = "BRAILLE_CHAMBER_OUTER_ROOM",
       .pair = "general__cave",
       .border = CAVE_WALLS,
       .section = "THE SOUND",
       .plan = R"(
WWWWWWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWWWWWW
WWW................WWW
WWW.l............l.WWW
WWW................WWW
WWW................WWW
WWW....Y......Y....WWW
WWW................WWW
WWW................WWW
WWW................WWW
WWW.r............r.WWW
WWW................WWW
WWWWWWWWWW..WWWWWWWWWW
WWWWWWWWWW..WWWWWWWWWW
WWWWWWWWWWmmWWWWWWWWWW)",
       .type = 4,
       .song = "MUS_CHAMBER",
       .warps = {{10, 15, "SOUND_DEEP", 1}, {11, 15, "SOUND_DEEP", 1}, {10, 2, "BRAILLE_CHAMBER_INNER_ROOM", 1}},
       .people = {{"SCIENTIST", 5, 9, 10, "reader"}},
       .signs = {{10, 2, "wall", 1}, {7, 7, "left"}, {14, 7, "right"}},
       .talk = R"(
wall
  check_flag FLAG_SYS_BRAILLE_DIG
  goto_if 1 @wall.open
  "Dots in the wall. You read them with one finger:/DIG HERE. THEN WIPE YOUR FEET."
wall.open
  "The wall has a door now. It looks relieved."
reader
  "I read walls. This one is short. I hear it has a surprising exit."
left
  "It points to the right."
right
  "It points to the left. They have not spoken for centuries."
)" + reopens("FLAG_SYS_BRAILLE_DIG", 9, 1)},
      {.id = "BRAILLE_CHAMBER_INNER_ROOM",
       .pair = "general__cave",
       .border = CAVE_WALLS,
       .section = "THE SOUND",
       .plan = R"(
WWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWW
WW............WW
WW.k...Y....k.WW
WW............WW
WW............WW
WW............WW
WW............WW
WW............WW
WW.l........l.WW
WW............WW
WW............WW
WWWWWWWmmWWWWWWW)",
       .type = 4,
       .song = "MUS_CHAMBER",
       .warps = {{7, 13, "BRAILLE_CHAMBER_OUTER_ROOM", 3}, {8, 13, "BRAILLE_CHAMBER_OUTER_ROOM", 3}},
       .signs = {{7, 4, "dots"}},
       .talk = R"(
onEnter
  set_flag FLAG_SYS_BRAILLE_DIG
dots
  "Dots again:/FIRST THE COBBLE, LAST THE SAUCER. THEN ALL DOORS GET UP.|Put your hand on the stone?" no -> dots.later
  special CheckChamberPartyOrder
  compare VAR_RESULT 0
  goto_if 1 @dots.nothing
  special DoBrailleChamberShakingEffect_Long
  "Far away, on other isles, three heavy things turn over in their sleep."
dots.nothing
  special DoBrailleChamberShakingEffect_Short
  "The stone grumbles. That was not the order."
dots.later
  "It has waited this long."
)"},
      golemChamber("ROCK_GOLEM_CHAMBER", "general__cave", "CINDER HOLM", R"(
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWW...........WWWW
WWW.r...Y...r.WWWW
WWW...........WWWW
WWW.r.......r.WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWl.........lWWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW.r.........WWWW
WWW.........r.WWWW
WWW...........WWWW
WWWWWWW...WWWWWWWW
WWWWWWW...WWWWWWWW
WWWWWWW...WWWWWWWW
WWWWWWWWmWWWWWWWWW)",
                   "ASHFIELD", 2, older ? "FLAG_SYS_BRAILLE_STRENGTH" : "FLAG_SYS_ROCK_GOLEM_PUZZLE_COMPLETED",
                   (older ? R"(
wall
  "Dots in the wall:/TWO RIGHT, TWO DOWN. THEN LEAN ON IT, ALL OF YOU."
)"
                          : R"(
wall
  "Dots in the wall:/TWO LEFT, TWO DOWN. THEN HIT IT LIKE YOU MEAN IT."
)") + std::string(R"(
golem
  "A giant of rock, asleep. Round its neck hangs a card:/BACK IN A THOUSAND YEARS."
)")),
      golemChamber("STEEL_GOLEM_CHAMBER", "general__cave", "FROST HOLM", R"(
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWW...........WWWW
WWW.Y.......Y.WWWW
WWW...........WWWW
WWW.Y.......Y.WWWW
WWW...........WWWW
WWW.Y.......Y.WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWl.........lWWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW.i.......i.WWWW
WWW...........WWWW
WWWWWWW...WWWWWWWW
WWWWWWW...WWWWWWWW
WWWWWWW...WWWWWWWW
WWWWWWWWmWWWWWWWWW)",
                   "FROST_HOLM", 3, older ? "FLAG_SYS_BRAILLE_FLY" : "FLAG_SYS_STEEL_GOLEM_PUZZLE_COMPLETED",
                   (older ? R"(
wall
  "Dots in the wall:/STAND IN THE MIDDLE. NOW BE A BIRD. MIND THE CEILING."
)"
                          : R"(
wall
  "Dots in the wall:/STAND IN THE MIDDLE. LET THERE BE LIGHT. NOT IN MY EYES."
)") + std::string(R"(
golem
  "A giant of steel. It has been polished lately. By whom?"
)")),
      golemChamber("ICE_GOLEM_CHAMBER", "general__icecave", "FROST HOLM", R"(
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWW...........WWWW
WWW...........WWWW
WWW..i.....i..WWWW
WWW...........WWWW
WWW..i.....i..WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWWWWWWWWWWWWWWWWW
WWW...........WWWW
WWW...........WWWW
WWW...i...i...WWWW
WWW...........WWWW
WWW...........WWWW
WWW...........WWWW
WWW...i...i...WWWW
WWW...........WWWW
WWW...........WWWW
WWWWWWW...WWWWWWWW
WWWWWWW...WWWWWWWW
WWWWWWW...WWWWWWWW
WWWWWWWWmWWWWWWWWW)",
                   "FROST_HOLM", 2, "FLAG_SYS_BRAILLE_ICE_GOLEM_COMPLETED", R"(
wall
  check_flag FLAG_SYS_BRAILLE_ICE_GOLEM_COMPLETED
  goto_if 1 @wall.open
  clear_flag FLAG_TEMP_ICE_GOLEM_PUZZLE_FAILED
  set_var VAR_ICE_GOLEM_STEPS_1 0
  set_var VAR_ICE_GOLEM_STEPS_2 0
  set_var VAR_ICE_GOLEM_STEPS_3 0
  set_var VAR_TEMP_4 1
  set_flag FLAG_TEMP_ICE_GOLEM_PUZZLE_STARTED
  "Dots in the wall:/KEEP TO THE WALL. GO ROUND ONCE. COME BACK AND TELL ME WHAT YOU SAW."
wall.open
  "The door is open. It lets the cold in, or out."
step
  special ShouldDoBrailleIceGolemPuzzle
  compare VAR_RESULT 1
  call_if 1 @solved
solved
  set_flag FLAG_SYS_BRAILLE_ICE_GOLEM_COMPLETED
  set_var VAR_TEMP_4 0
  play_sound SE_BANG
  goto @open
golem
  "A giant of ice. It smiles. It may have been made that way."
)"),
  };
  // In this hall every step counts from the moment the player has read the wall.
  Place& ice = all.back();
  // The box covers the front hall, 11 columns by 9 rows, and leaves out the four cells marked i in
  // the plan, at columns 6 and 10 of rows 23 and 27. That makes 99 - 4 = 95 triggers. They wait
  // for VAR_TEMP_4 to be 1, which reading the wall sets and solved puts back to 0. If the plan
  // moves its i cells, this test must move with them.
  for (int y = 21; y <= 29; ++y)
    for (int x = 3; x <= 13; ++x)
      if ((x != 6 && x != 10) || (y != 23 && y != 27)) ice.stepTriggers.push_back({x, y, "VAR_TEMP_4", 1, "step"});
  return all;
}

}  // namespace practice::gen3
