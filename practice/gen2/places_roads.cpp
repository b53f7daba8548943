/*
 * Holds the lane east of TICKHAVEN, the care cottage and the park that open off it, and the quay
 * of NOOKTON. roadPlaces pairs each map with its script, and its signs, people and triggers lead
 * to the labels there. What should happen only once is remembered by a scene number, an event
 * flag, an item, a badge or a number in the phone, and the talk asks for that first. The memory
 * cell starter, filled in the YARD, decides which party the rival brings.
 */
#include "practice/gen2/places.hpp"

namespace practice::gen2 {
namespace {

// early runs from the trigger cells in scene 0. starter 2 and 3 jump to parties of their own; any
// other value, 1 included, goes on to party 1. canlose keeps the script going after a defeat, so
// early_over heals either way, and its set_scene 1 ends the triggers. The flag keeps the rival
// away on later visits, hide_object on this one. The boy's battle is skipped once he is beaten,
// and he asks about his number until it is in the list. Fisher and rider offer their item only
// while the player lacks it.
constexpr std::string_view LANE = R"(
early
  play_music Music_RivalBattle
  emote LANE_RIVAL happy
  walk_npc LANE_RIVAL [left,left]
  "There you are! I've been here since before the clock stopped."
  "I'm after the cogs as well. You may have the ones I drop."
  read_mem starter
  jump_if "==" 2 early_water
  jump_if "==" 3 early_grass
  start_battle trainer RIVAL1 1 canlose
  -> early_over
early_water
  start_battle trainer RIVAL1 2 canlose
  -> early_over
early_grass
  start_battle trainer RIVAL1 3 canlose
  -> early_over
early_over
  heal_party
  "You haven't forgotten what I'm called, have you?"
  special name_rival
  "{RIVAL}. I'll answer to that. When I've time."
  "Well, I must dash. I'm late for being early."
  fade out
  set_flag EVENT_RIVAL_LEFT_LANE
  hide_object LANE_RIVAL
  fade in
  set_scene 1
  play_default_music
rival
  "Tap tap tap. That's my foot. Somebody has to tick."
boy
  check_flag EVENT_BEAT_LANE_BOY yes -> number
  "Mind the string!"
  start_battle trainer YOUNGSTER 1
  set_beaten LANE_BOY
  -> number
number
  check_contact BOY yes -> chat
  "You're good! Shall I call you when the wind is right?" no -> chat
  add_contact BOY
  "Got your number. It's shorter than mine!"
chat
  "The wind is nearly right. It's always nearly right."
boy_call
  "It's me, PIP! My kite is up a tree again. I only wanted somebody to know."
boy_rings
  special caller_place
  "It's PIP! There's wind at {RAM:1}! Bring a coat!"
fisher
  check_item OLD_ROD yes -> bites
  "I've two rods and one chair. Want a rod? The chair stays." no -> bites
  give_item OLD_ROD 1
  "Face the water, throw, wait. Two of the three are easy."
bites
  "They bite when they like. No fish ever asked for the time."
rider
  check_item BICYCLE yes -> ride
  "I bought a bicycle to save time. Now I've all this time and nowhere to put it."
  give_item BICYCLE 1
  "You have it. Ring the bell at corners."
ride
  "Ring ring! No, that was me."
grunt
  "Nobody goes in! We are looking for cogs to sell, and there's... There's a draught."
  start_battle trainer GRUNTM 1
  set_beaten LANE_GRUNT
  "All right! But you never saw me leave early!"
  fade out
  hide_object LANE_GRUNT
  fade in
bench
  "From here one sees the lane, and the lane sees you."
care_sign
  "CARE COTTAGE.|We look after yours as if it were ours. You do get it back."
west_sign
  "LANE.|West: TICKHAVEN. East: a longer way to TICKHAVEN."
cave_sign
  "THE DEN.|It is dark in there. It is dark out here, too, at times."
park_sign
  "CLOVER PARK.|Catch, compare, go home happy."
)";

// Lady and man call the same special and differ only in the word they pass to it. Two sign cells
// share books, because the shelf is two cells wide.
constexpr std::string_view CARE = R"(
lady
  special day_care lady
man
  special day_care man
books
  "WHAT THEY EAT. Volume one of nine. The other eight have been eaten."
pictures
  "Everybody who has ever stayed here, in a frame. Some have nibbled at theirs."
)";

// The contest lies between two scripts. keeper gives contest_start the name park.over, so renaming
// the label over means changing it there too; over then closes the contest with contest_finish.
// The bare no asks about the special before it: if the contest didn't start, the talk goes to
// later and the player isn't sent off.
constexpr std::string_view PARK = R"(
keeper
  "Twenty balls, twenty minutes, one creature to keep. The minutes I count myself." no -> later
  special contest_start park.over
  no -> later
  "Off you go! One... One and a half..."
later
  "The clover isn't going anywhere."
over
  "Ding! That was me. Time is up! Let me see what everybody has caught."
  special contest_finish
sign
  "FIRST PRIZE: a stone from the sun.|Second prize: a stone that likes things as they are. Third prize: a berry from the bush over there."
)";

// The ferryman sets the player down at 19 16 in the YARD, the cell above where he stands there,
// and the YARD's script brings them to 7 12 here, on the quay. If either plan changes, the numbers
// in the other place's script must follow. HAZEL's badge is also the mark of the finished battle:
// with R1_BADGE_1 in hand the talk goes straight to hazel_after.
constexpr std::string_view PORT = R"(
ferryman
  "Back to TICKHAVEN?" no -> stay
  fade out
  warp YARD 19 16 up
stay
  "I'll be here. So will the boat, if it's tied up."
sign
  "NOOKTON QUAY.|Bus to the meadow: on the hour. Hour: ask at TICKHAVEN."
wall
  "The door is on the other side. So is the other side."
bench
  "It faces the sea. One can wait here for a boat, or for the sea."
lamp
  "It is lit by hand. The hand has gone to supper."
tree
  std fruit_tree
hazel
  check_badge R1_BADGE_1 yes -> hazel_after
  "HAZEL, of ACORN CROSS. You have eight cogs? I have a pin. It is an acorn. Let's see who wants it more."
  start_battle trainer R1_LEADER_1 1
  set_beaten R1_PORT_HAZEL
  give_badge R1_BADGE_1
hazel_after
  "Thirty years ago a child came by in a bobble hat. It's always the hats."
)";

}  // namespace

// LANE and YARD join with offset 0 on both sides, so their open rows 10 and 11 meet, and the
// triggers in column 2 catch whoever comes in from the west in scene 0. The grunt stands at 31 4,
// right below the den's door; event and beaten name the same flag, so beating him also keeps him
// away. The boy's trainer fields and his script both name party 1 of YOUNGSTER and must agree.
// R1_PORT has no doors or connections: one gets there by the ferryman's warp or by townFly.
std::vector<Place> roadPlaces() {
  return {
      {.id = "LANE",
       .environment = "ROUTE",
       .tileset = "OUTDOORS",
       .border = "TT\nTT",
       .landmark = 3,
       .plan = R"(
TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT
TT,BBBBBB,,,,gggggg,,,x,,,,,RRRRRRRRTT
TT,BBBBBB,,,,gggggg,,,x,o,,,RRRORRRRTT
TT,BBBBBB,,,,gggggg,,,x,,,,,,,,.,,,,TT
TT,BBDBBB,,,,,,,,,,,,,x,,,,,s,,.,,,,TT
TT,,,.,s,,vvvvvvvvvvvvx,gggggg,.,ff,TT
TT,,,.,,,,,,,,,,,,,,,,x,gggggg,.,ff,TT
TT,,,.,,,,o,,,ggggg,,,xxxxxxxxxcxxxxTT
TT,,,.,,,,,,,,ggggg,,,,,,,,,,,,.,,,,TT
................................,,,,TT
................................,,,,TT
TT,,s,,,,,,,,,,,..,,,,,ggggg,,,,,,,,TT
TT,,,,,,,,wwww,,..,,,,,ggggg,,QQQQQQTT
TT,,,,,,wwwwwwww..,,o,,ggggg,,QQQQQQTT
TT,,,,,wwww,,www..,,,,,,,,,,,,QQQQQQTT
TT,,b,,wwww,,www..............QQDQQQTT
TT,,,,,,wwwwwwww.................s,,TT
TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT)",
       .doors = {{5, 5, "CARE", 1}, {31, 3, "DEN", 1}, {32, 16, "PARK", 1}},
       .connections = {{"west", "YARD", 0}},
       .signs = {{7, 6, "care_sign"}, {4, 12, "west_sign"}, {28, 5, "cave_sign"}, {33, 17, "park_sign"}, {4, 16, "bench"}},
       .people = {{.role = "RIVAL", .sprite = "RIVAL", .x = 6, .y = 10, .facing = "left", .event = "EVENT_RIVAL_LEFT_LANE"},
                  {.role = "BOY",
                   .sprite = "KITE_BOY",
                   .x = 19,
                   .y = 8,
                   .trainer = "YOUNGSTER",
                   .party = 1,
                   .range = 3,
                   .battle = "Mind the string! Oh. You walked into it. Now we fight, that's the rule.",
                   .won = "My string broke!",
                   .after = "The wind is nearly right."},
                  {"FISHER", "FISHER", 16, 15, "left"},
                  {"RIDER", "BOY", 25, 9},
                  {.role = "GRUNT", .sprite = "BOSS", .x = 31, .y = 4, .event = "EVENT_BEAT_LANE_GRUNT", .beaten = "EVENT_BEAT_LANE_GRUNT"},
                  {.role = "POTION", .sprite = "BALL", .x = 20, .y = 4, .item = "POTION"},
                  {.role = "LEAF_STONE", .sprite = "BALL", .x = 11, .y = 15, .item = "LEAF_STONE"}},
       .hiddenItems = {{12, 16, "NUGGET"}, {34, 12, "ETHER"}},
       .sceneTriggers = {{2, 10, "early"}, {2, 11, "early"}},
       .scripts = LANE},
      {.id = "CARE",
       .environment = "INDOOR",
       .tileset = "HOMES",
       .border = "XX\nXX",
       .landmark = 3,
       .plan = R"(
WWobbWoW
...bb..y
........
CCC.rr..
..C.rr..
..C....p
p......p
...mm...)",
       .doors = {{3, 7, "LANE", 1}, {4, 7, "LANE", 1}},
       .signs = {{3, 1, "books"}, {4, 1, "books"}, {7, 1, "pictures"}},
       .people = {{"LADY", "WOMAN", 1, 4, "right"}, {"MAN", "OLD_MAN", 1, 5, "right"}},
       .scripts = CARE},
      {.id = "PARK",
       .environment = "ROUTE",
       .tileset = "OUTDOORS",
       .border = "TT\nTT",
       .landmark = 19,
       .plan = R"(
TTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTT
TTggggggggggggggggTT
TTgggggggggggoggggTT
TTggggwwwwggggggggTT
TTgggwwwwwwgggggggTT
TTgogwwwwwwgggggggTT
TTggggwwwwgggg,,ggTT
TTggggggggggg,,,,gTT
TTggggfff,,..,,,,gTT
TTgggg,,,,,..,,s,,TT
TT,,,,,,,,,..,,,,,TT
TTTTTTTTTTx..xTTTTTT
TTTTTTTTTTxiixTTTTTT)",
       .doors = {{11, 13, "LANE", 3}, {12, 13, "LANE", 3}},
       .signs = {{15, 10, "sign"}},
       .people = {{"KEEPER", "GARDENER", 13, 11, "left"}},
       .scripts = PARK},
      {.id = "R1_PORT",
       .environment = "TOWN",
       .tileset = "OUTDOORS",
       .border = "TT\nTT",
       .landmark = 46,
       .plan = R"(
TTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTT
TT,BBBBB,,ggggTT
TT,BBBBB,,ggggTT
TT,BBBBB,,ggggTT
TT,BBBBB,s,,,,TT
TT,,,,,,......TT
TT,ff,,,.,,,o,TT
TT,ff,l,.,ggggTT
TT,,,,,,.,ggggTT
TT,b,,,,.,ggggTT
TT......PP....TT
wwwwwwwPPPwwwwww
wwwwwwwwwwwwwwww)",
       .signs = {{9, 5, "sign"}, {12, 7, "tree"}, {5, 5, "wall"}, {3, 10, "bench"}, {6, 8, "lamp"}},
       .people = {{"FERRYMAN", "FISHER", 9, 12, "left"}, {"HAZEL", "GARDENER", 5, 7, "down"}},
       .scripts = PORT,
       .townFly = "8 9"},
  };
}

}  // namespace practice::gen2
