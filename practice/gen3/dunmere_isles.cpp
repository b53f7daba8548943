// The isles: each has a weather of its own.
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

// Builds ASHFIELD and the bakery behind its D. Coordinates are column, then row, both from zero,
// and row 0 is the line under the plan's opening bracket: warp {20, 15} lands on the D in the
// sixteenth line, sign {23, 16} on the s one row lower. A row added at the top therefore shifts
// the y of warps, people, signs, items and triggers alike. The last number of a warp counts from
// one in the target's own warp list: both bakery mats name ASHFIELD 1, which is the bakery door,
// not the second entry at {23, 5}. Reordering warps sends people through the wrong door.
std::vector<Place> cinderHolm() {
  // The step triggers lie along the lane on row 18 and name neither a variable nor a talk label;
  // what sets them apart is their column and last number. None stands on columns 19 to 22, where
  // the path from the south joins at 20 and 21. weather_man copies VAR_RESULT before his chain of
  // compares, so each test reads the same choice, and 127 leaves before a set_weather is reached.
  // The set blocks end in return to bring control back to apply_weather: choice 2 sets 13, choice
  // 4 sets 7, the number in .weather. The baker tests FLAG_BADGE02_GET first, so his feather is
  // given once.
  return {
      {.id = "ASHFIELD",
       .pair = "general__cinder",
       .border = SEA,
       .section = "CINDER HOLM",
       .plan = R"(
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwww77777777777wwwwwwwwwwwwwwww
wwwwwwwwwwwwww777777RRRRRRRR7777wwwwwwwwwwww
wwwwwwwwwwwww7777777RRRRRRRR777777wwwwwwwwww
wwwwwwwwwww777777777RRRORsRR7777777wwwwwwwww
wwwwwwwwww77777777777777666666677777wwwwwwww
wwwwwwwww7777777777777776666666777777wwwwwww
wwwwwwww777777777777777666666666777777wwwwww
wwwwwww7755557777777777666666666677777wwwwww
wwwwww77555555555777777766666666677777wwwwww
wwwww775555555555577777777766666777777wwwwww
wwww77555555555555577777g!<=>777777777wwwwww
wwww77555555555555AAAAA7()|+,777777777wwwwww
www777555555555555AAAAA777777s77777777wwwwww
ww7777755555555557AADAA777777777777777wwwwww
ww777777555577777777.77s77777777777777wwwwww
ww777777777777777777.77777777777777777wwwwww
w777777777..........................77wwwwww
w7777777777777777777..777777yyyyyy7777wwwwww
ww777777777777777777..kkkkkyyyyyyyyy77wwwwww
ww777777777777777777..kkkkkyyyyyyyyyy7wwwwww
ww77777777%%%%%%%%77..kkkkkyyyyydyyyyywwwwww
www7777777%%%aa%%%%7..yyyyyyyyddddyyyywwwwww
wwww77777%%%aaaa%%%%..yyyyyyyddddddyywwwwwww
wwww77777%%%aaaa%%%7..yyyyyydddddddyywwwwwww
wwwww7777%%%%%a%%%77..yyyyyydddddddywwwwwwww
wwwwww7777%%%%%%7777..yyyyyyyddddddywwwwwwww
wwwwwww77777%%%77777..7yyyyyyydddddwwwwwwwww
wwwwwwwww77777777777..77yyyyyyyyyywwwwwwwwww
wwwwwwwwww7777777777..7777777777wwwwwwwwwwww
wwwwwwwwwww777777777..77777777wwwwwwwwwwwwww
wwwwwwwwwwww77777777PP777777wwwwwwwwwwwwwwww
wwwwwwwwwwwwwww77777PP777wwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwPPwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwPPwwwwwwwwwwwwwwwwwwwwww)",
       .type = 3,
       .song = "MUS_ISLANDS",
       .warps = {{20, 15, "ASHFIELD_BAKERY", 1}, {23, 5, "ROCK_GOLEM_CHAMBER", 1}},
       .people = {{"KEEPER", 21, 33, 9, "ferry"},
                  {"BERRY_GIRL", 28, 13, 9, "gardener"},
                  {"SCIENTIST", 26, 17, 8, "weather_man"},
                  {"MINER", 15, 28, 7, "stoker"},
                  {"OLD_MAN", 30, 25, 2, "sleeper", {}, 2},
                  {"YOUNGSTER", 17, 19, 10, "sweep", {}, 4, 1},
                  {"MINER", 24, 20, 9, "ash", {}, 4, 1}},
       .signs = {{23, 16, "bakery"}, {25, 5, "cave"}, {29, 14, "plot"}},
       .hiddenItems = {{32, 26, "ITEM_NUGGET"}, {12, 12, "ITEM_RARE_CANDY"}},
       .stepTriggers = {{10, 18, {}, 0, {}, 1},
                        {12, 18, {}, 0, {}, 2},
                        {14, 18, {}, 0, {}, 3},
                        {16, 18, {}, 0, {}, 4},
                        {18, 18, {}, 0, {}, 5},
                        {23, 18, {}, 0, {}, 6},
                        {25, 18, {}, 0, {}, 7},
                        {27, 18, {}, 0, {}, 8},
                        {29, 18, {}, 0, {}, 9},
                        {31, 18, {}, 0, {}, 10},
                        {33, 18, {}, 0, {}, 11},
                        {34, 18, {}, 0, {}, 20},
                        {35, 18, {}, 0, {}, 21}},
       .talk = R"(
onEnter
  step_callback ash
gardener
  night -> gardener.night
  "One of each! Tall, long, ashen, and two that I can't tell apart.|If you have shears, be a dear and do not."
gardener.night
  "In the dark they all have the same colour. My favourite, by the way."
weather_man
  "I have the weathers of the whole lane on a string. Which one would you like?"
  choose [NONE AT ALL,INDOOR SHADE,HEAVY RAIN,BUBBLES,THE USUAL] 1 1 4 0
  copy_var VAR_TEMP_3 VAR_RESULT
  compare VAR_TEMP_3 127
  goto_if 1 @weather_man.bye
  compare VAR_TEMP_3 0
  call_if 1 @set.none
  compare VAR_TEMP_3 1
  call_if 1 @set.shade
  compare VAR_TEMP_3 2
  call_if 1 @set.rain
  compare VAR_TEMP_3 3
  call_if 1 @set.bubbles
  compare VAR_TEMP_3 4
  call_if 1 @set.ash
  apply_weather
weather_man.bye
  "Walk the lane from end to end. The first step is spring, the last is Tuesday."
set.none
  set_weather 0
  return
set.shade
  set_weather 10
  return
set.rain
  set_weather 13
  return
set.bubbles
  set_weather 14
  return
set.ash
  set_weather 7
  return
stoker
  night -> stoker.night
  after FLAG_WEATHERCOCK_TURNS -> stoker.later
  "I keep the isle warm. Without me it would only be grey. With me it is grey and warm."
stoker.night
  "I keep the night warm as well. Somebody has to tuck it in."
stoker.later
  "Yesterday it snowed on my ash! Grey, white, and warm underneath. Like my grandfather."
sleeper
  after FLAG_WEATHERCOCK_TURNS -> sleeper.later
  "The sand is deep here. I came for a minute, and my shoes have stayed a week."
sleeper.later
  "My shoes came back. They had been to see the rain."
ash
  trainer_battle single TRAINER_STOKER_ASH "You let the warm out! It was only just in!" "Phew. Now I am warm all over."
  "Grey is a colour for every day. On Sundays I wear dark grey."
sweep
  trainer_battle single TRAINER_SWEEP_COLE "Clean shirt? Not for long!" "Now we match."
  "I swept the whole isle once. Then somebody opened a window."
bakery
  "GREY BREAD/Baked with ash from our own sky."
cave
  "THE STRONG ROOM/Knock three times. Not with your hand.|There is a crack beside the sign. Look inside?" no -> cave.later
  effect 11
  wait_effect 11
  "A very small room. Somebody has swept it."
cave.later
  "The crack does not mind."
plot
  "MUSTER OF GRASSES/Mow only what is yours. Nothing is yours."
)",
       .wild = {.land = 15,
                .onLand = "DEZ_062 9 11, DEZ_062 10, DEZ_013 10, DEZ_062 11, DEZ_032 11, DEZ_064 12, DEZ_062 12, DEZ_032 12, DEZ_301 13, "
                          "DEZ_064 13, DEZ_290 14, DEZ_058 14"},
       .weather = 7,
       .ticket = "FLAG_BADGE01_GET"},
      {.id = "ASHFIELD_BAKERY",
       .pair = "building__house",
       .border = INDOORS,
       .section = "CINDER HOLM",
       .plan = R"(
WkkWWoWWkk
.kk..n..kk
..........
.tttt.....
........rr
........rr
p.........
....mm....)",
       .type = 8,
       .song = "MUS_COTTAGE",
       .warps = {{4, 7, "ASHFIELD", 1}, {5, 7, "ASHFIELD", 1}},
       .people = {{"BAKER", 2, 2, 8, "baker"}, {"WOMAN", 8, 4, 9, "guest"}},
       .talk = R"(
baker
  check_flag FLAG_BADGE02_GET
  goto_if 1 @baker.after
  "Grey bread! The only bread that is darker before you toast it.|
   People say: wash the ash off. I say: that IS the crust! Will you try a slice?" no -> baker.sad
  play_sound SE_USE_ITEM
  wait 30
  "...|You finished it. Nobody has ever finished it. Then you are strong enough for the crust!"
  trainer_battle go_on TRAINER_LEADER_BERTHA "It has risen. It is angry. Do not let it smell fear!" "Flat as a pancake. Now there is an idea!"
  "Here. I had this in my hat, for the smoke to hold on to. It is yours."
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  set_flag FLAG_BADGE02_GET
  "{PLAYER} has the ASH FEATHER! And a crumb of something."
baker.after
  "Tomorrow I try it with currants. They will be hard to find."
baker.sad
  "Everybody wants white bread. As if clouds grew on trees."
guest
  after FLAG_BADGE02_GET -> guest.later
  "The trick is the butter. Put on so much that you can't see the bread.|There is a bench by the oven. Does anybody of yours want to lie down for a moment?" no -> guest.bye
  goto @guest.rest
guest.bye
  "The oven will be warm tomorrow, too."
guest.later
  "You ate it WITHOUT butter? Sit down. Shall I call somebody?" no -> guest.bye
  goto @guest.rest
guest.rest
  play_fanfare MUS_HEAL
  special HealPlayerParty
  wait_fanfare
  "Nicely browned on both sides."
)"},
  };
}

// Builds the road and the guard's house, tied together by VAR_CYCLING_CHALLENGE_STATE. The guard
// sets it to 1 once the challenge has begun; the triggers on row 56 wait for that 1 and run
// arrive, which sets 2, so crossing the line again does not score twice; at 2 the referee offers
// his battle. The triggers fill columns 6 to 15, the whole width of the road as it comes down from
// row 55, and must grow with it if it is widened. The referee leaves the state at 2 and sets
// FLAG_BADGE03_GET after the battle, which is why he has to test that flag first.
std::vector<Place> longRoad() {
  // Patches give column, row, width, height and a behaviour laid over the plan's letters. Rows 38
  // to 42 are all w, and PLANK_BRIDGE at {7, 38, 2, 5} spans columns 7 and 8 for just those five
  // rows; the logs bridge rows 46 and 47. Warps on a plain dot need a patch as well: {10, 10, 2,
  // 1} covers both road warps on row 10. Counted from one, road warps 1, 3 and 2 pair with house
  // warps 1, 2 and 3, and house warp 4 shares road warp 2. The smith hands out the racer whatever
  // is chosen, so ITEM_MACH_BIKE alone shows he has been visited.
  return {
      {.id = "CYCLING_ROAD",
       .pair = "general__isles",
       .border = SEA,
       .section = "THE LONG ROAD",
       .plan = R"(
wwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwww
wwwyyyyyyyyyyyyyyyywww
wwwyy,,,,,,,,,,,,yywww
wwwyy,s,,,,,,ff,,yywww
wwwyy,,,,,,,,bf,,yywww
wPPP........,,,,,yywww
wPPP........,,,,,yywww
wwwyy,,,,,..,l,,,yywww
wwwyy,,,,,..,,,,,yywww
wwwyyyyyyy..yyyyyyywww
wwwwwwQQQQQQQQQQwwwwww
wwwwwwQQQQQQQQQQwwwwww
wwwwwwQQQQQQQQQQwwwwww
wwwwwwQQQQQDQQQQwwwwww
wwwwww..........wwwwww
wwwwww..........wwwwww
wwwwww......C...wwwwww
wwwwww..........wwwwww
wwwwww..........wwwwww
wwwwww..........wwwwww
wwwwwwf.........wwwwww
wwwwww.........lwwwwww
wwwwww..........wwwwww
wwwwwwxxxxxx....wwwwww
wwwwww..........wwwwww
wwwwww..........wwwwww
wwwwww.....C....wwwwww
wwwwww..........wwwwww
wwwwww....xxxxxxwwwwww
wwwwww..........wwwwww
wwwwww..........wwwwww
wwwwww..........wwwwww
wwwwww..........wwwwww
wwwwww..........wwwwww
wwwwwwxxxxx.....wwwwww
wwwwww.........fwwwwww
wwwwww..........wwwwww
wwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwww
wwwwww..........wwwwww
wwwwwwl.........wwwwww
wwwwww..........wwwwww
wwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwww
wwwwww..........wwwwww
wwwwww..........wwwwww
wwwwww..........wwwwww
wwwwww...CC....fwwwwww
wwwwww..........wwwwww
wwwwww.......x..wwwwww
wwwwww.x........wwwwww
wwwwww..........wwwwww
wwwww,..........,wwwww
wwwwws..........,wwwww
wwwwy,.........l,ywwww
wwwwy,,,,,,,,,,,,ywwww
wwwwyyyy..yyyyyyyywwww
wwwwyyyyPPyyyyyyyywwww
wwwwwwwwPPwwwwwwwwwwww
wwwwwwwwPPwwwwwwwwwwww)",
       .type = 3,
       .song = "MUS_CYCLING",
       .warps = {{10, 10, "CYCLING_ROAD_NORTH_ENTRANCE", 1},
                 {11, 14, "CYCLING_ROAD_NORTH_ENTRANCE", 3},
                 {11, 10, "CYCLING_ROAD_NORTH_ENTRANCE", 2}},
       .people = {{"KEEPER", 2, 6, 8, "ferry"},
                  {"CYCLIST", 7, 57, 10, "referee"},
                  {"CYCLIST", 14, 24, 9, "racer", {}, 4, 1},
                  {"GIRL", 14, 5, 2, "girl", {}, 1},
                  {"WOMAN", 6, 36, 10, "crowd"},
                  {"OLD_MAN", 15, 45, 9, "mender"}},
       .signs = {{6, 4, "welcome"}, {5, 57, "finish"}},
       .hiddenItems = {{15, 9, {}, 20}},
       .stepTriggers = {{6, 56, "VAR_CYCLING_CHALLENGE_STATE", 1, "arrive"},
                        {7, 56, "VAR_CYCLING_CHALLENGE_STATE", 1, "arrive"},
                        {8, 56, "VAR_CYCLING_CHALLENGE_STATE", 1, "arrive"},
                        {9, 56, "VAR_CYCLING_CHALLENGE_STATE", 1, "arrive"},
                        {10, 56, "VAR_CYCLING_CHALLENGE_STATE", 1, "arrive"},
                        {11, 56, "VAR_CYCLING_CHALLENGE_STATE", 1, "arrive"},
                        {12, 56, "VAR_CYCLING_CHALLENGE_STATE", 1, "arrive"},
                        {13, 56, "VAR_CYCLING_CHALLENGE_STATE", 1, "arrive"},
                        {14, 56, "VAR_CYCLING_CHALLENGE_STATE", 1, "arrive"},
                        {15, 56, "VAR_CYCLING_CHALLENGE_STATE", 1, "arrive"}},
       .talk = R"(
arrive
  lock
  special FinishCyclingRoadChallenge
  set_var VAR_CYCLING_CHALLENGE_STATE 2
  play_fanfare MUS_LEVEL_UP
  wait_fanfare
  string 3 number VAR_RESULT
  "{STRVAR1} in {STRVAR2}!|That makes {STRVAR3} points of ten."
  release
referee
  check_flag FLAG_BADGE03_GET
  goto_if 1 @referee.after
  compare VAR_CYCLING_CHALLENGE_STATE 2
  goto_if 1 @referee.gives
  "This is the end of the road. The clock starts at the other one. Ask the guard.|
   The weather here? It can't decide. That is what I admire in it: it never gives up trying."
referee.gives
  "You came all the way down, through the rain AND the sun! But that was only the road. The road is easy. I am the finish!"
  trainer_battle go_on TRAINER_LEADER_OTIS "Bells ready? On your marks!" "By the length of a wheel!"
  "Hold out your hand.|
   It was stuck in my spokes. It goes tick-tick-tick when I ride. I shall miss that."
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  set_flag FLAG_BADGE03_GET
  "{PLAYER} has the WHEEL FEATHER!"
referee.after
  "I have put a playing card there instead. The three of hearts. She is faster."
racer
  trainer_battle single TRAINER_RACER_TESS "You are in my lane! I have no brakes!" "I found the brakes."
  "Downhill I am unbeatable. It is the uphill that beats me."
girl
  after FLAG_BADGE03_GET -> girl.later
  "I have three wheels. In a year I get rid of one."
girl.later
  "I have two wheels now! The third one comes along in my bag, so that it is not sad."
crowd
  after FLAG_BADGE03_GET -> crowd.later
  "Go on! Go on! Oh, you are walking. Then: stroll on! Stroll on!"
crowd.later
  "You were wonderful! Would you do it again, only slower? I blinked."
mender
  night -> mender.night
  after FLAG_BADGE03_GET -> mender.later
  "I count the wheels that go past. So far: an odd number. That worries me.|I mend, too: spokes, shins, creatures. Shall I?" no -> mender.bye
mender.mends
  play_fanfare MUS_HEAL
  special HealPlayerParty
  wait_fanfare
  "A drop of oil on every hinge. Off you roll."
mender.bye
  "Then roll on."
mender.night
  "A wheel with a lamp counts double at night. And I mend by the light of it. Shall I?" no -> mender.bye
  goto @mender.mends
mender.later
  "An even number, at last! Then I rode home. On one wheel. Now I have to begin again.|Shall I mend something, meanwhile?" no -> mender.bye
  goto @mender.mends
welcome
  night -> welcome.night
  "THE LONG ROAD/Two wheels good, none better left at home."
welcome.night
  "THE LONG ROAD/At night it is longer."
finish
  "FINISH/Whoever reads this has stopped too early."
)",
       .weather = 20,
       .patches = {{10, 10, 2, 1, "SOUTH_ARROW_WARP"},
                   {8, 18, 1, 5, "VERTICAL_RAIL"},
                   {13, 19, 1, 1, "ISOLATED_VERTICAL_RAIL"},
                   {6, 26, 4, 1, "HORIZONTAL_RAIL"},
                   {13, 27, 1, 1, "ISOLATED_HORIZONTAL_RAIL"},
                   {6, 31, 2, 3, "BUMPY_SLOPE"},
                   {14, 31, 2, 3, "MUDDY_SLOPE"},
                   {7, 38, 2, 5, "PLANK_BRIDGE"},
                   {13, 38, 1, 5, "PLANK_BRIDGE"},
                   {8, 46, 1, 1, "FLOATING_VERTICAL_LOG_TOP"},
                   {8, 47, 1, 1, "FLOATING_VERTICAL_LOG_BOTTOM"},
                   {12, 46, 1, 2, "FLOATING_HORIZONTAL_LOG_LEFT"},
                   {13, 46, 1, 2, "FLOATING_HORIZONTAL_LOG_RIGHT"}},
       .ticket = "FLAG_BADGE02_GET"},
      {.id = "CYCLING_ROAD_NORTH_ENTRANCE",
       .pair = "building__laboratory",
       .border = INDOORS,
       .section = "THE LONG ROAD",
       .plan = R"(
WWWWWWWWWWWW
b...........
............
..tt........
............
g..........g
............
.....mm.....)",
       .type = 8,
       .song = "MUS_PORT",
       .warps = {{5, 1, "CYCLING_ROAD", 1}, {6, 1, "CYCLING_ROAD", 3}, {5, 7, "CYCLING_ROAD", 2}, {6, 7, "CYCLING_ROAD", 2}},
       .people = {{"KEEPER", 2, 4, 10, "guard"}, {"CYCLIST", 9, 3, 9, "smith"}},
       .signs = {{0, 1, "record"}},
       .talk = R"talk(
onEnter
  special UpdateCyclingRoadState
guard
  check_item ITEM_MACH_BIKE 1
  compare VAR_RESULT 0
  goto_if 1 @guard.walker
  "Down the road, in one go? I start the clock as you leave.|Each bump is written down. In ink. Ready?" no -> guard.later
  special Special_BeginCyclingRoadChallenge
  set_var VAR_CYCLING_CHALLENGE_STATE 1
  "Then off with you! Feet up, hat on, and greet the sea from me!"
guard.later
  "The road will still be long tomorrow."
guard.walker
  "On foot? The road is for wheels. But walk, if you like. I did not see you.|
   The smith over there gives bicycles away. They follow her home."
smith
  check_item ITEM_MACH_BIKE 1
  compare VAR_RESULT 0
  goto_if 5 @smith.swap
  "Two bicycles! One that can't stop, and one that can't stand still. Choose!"
  choose [THE RACER,THE HOPPER] 1 1 0 1
  compare VAR_RESULT 1
  call_if 1 @smith.hopper
  give_item ITEM_MACH_BIKE 1
  play_fanfare MUS_OBTAIN_KEY_ITEM
  wait_fanfare
  "Take the racer in any case. It has been looking at you."
smith.hopper
  give_item ITEM_ACRO_BIKE 1
  return
smith.swap
  special SwapRegisteredBike
  "I have oiled the one and told the other a story. They like that."
record
  special GetRecordedCyclingRoadResults
  compare VAR_RESULT 0
  goto_if 1 @record.none
  "THE RECORD/{STRVAR2}|With {STRVAR1}. Under it somebody has written: WITH THE WIND."
record.none
  "THE RECORD/(Still to be set. Nobody has come back to say.)"
)talk",
       .patches = {{5, 1, 2, 1, "NORTH_ARROW_WARP"}}},
  };
}

// Builds the fog isle, the sea floor below it and the lighthouse. SOUND names SOUND_DEEP under
// "dive" and SOUND_DEEP names SOUND under "emerge"; change one and the other must follow. Both
// plans have 28 rows, and below the two DEEP_WATER patches, columns 9 to 17 and 22 to 28 on rows
// 18 to 22, the lower plan has no R, so redraw the two together. The warp at {20, 4} stands on a
// plain y and owes its door to the CAVE_DOOR patch on the same square, while the lighthouse door
// is a D in the plan and needs none. Both lighthouse mats lead back to that D.
std::vector<Place> theSound() {
  // SOUND joins two pieces of talk: what rivalTalk returns, then the raw text. The name duel ties
  // them, as the first argument, in duel.then and in gale's jump to @duel, so rename it in all
  // three. After check_flag or compare, condition 1 means set or equal and 5 the opposite: gale
  // jumps to the duel while FLAG_BEAT_RIVAL is unset, and duel.then sets it. The raw text is
  // closed by )talk" because the notice holds a bracket followed by a quote, which would end a
  // plain raw string there; the guard's house has the same need. In SOUND_DEEP, ball must fill
  // VAR_0x8000 and VAR_0x8001 before callstd.
  return {
      {.id = "SOUND",
       .pair = "general__mist",
       .border = SEA,
       .section = "THE SOUND",
       .plan = R"(
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwLLLLwwwwwwwwqwwwwwwwww
wwwwwwwwwwwwwwwwwwLLLLwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwyyyyLLLLyyywwwwwwwwwwwwwww
wwwwwwwwwwwwwyy,,,LDLLf,yyywwwwwwwwwwwww
wwwwwwwwwwwwyyy,,,,..,,,,yyywwwwwwwwwwww
wwwwwwwwwwwwyyy,l,,..,,s,yyywwwwwwwwwwww
wwwwwwwwwwwwwyy,,,,..,,,,yywwwwwwwwwwwww
wwwwwwwwwwwwwyyy,,,..,,,yyywwwwwwwwwwwww
wwwwwwwwwwwwwwyyyyy..,,yyywwwwwwwwwwwwww
wwwwwwwwwwwwwwwyyyyPPyyyywwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwPPyywwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwPPwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwPPwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwqwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwqwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww)",
       .type = 3,
       .song = "MUS_HUSH",
       .warps = {{19, 9, "LIGHTHOUSE", 1}},
       .neighbours = {{"dive", "SOUND_DEEP"}},
       .people = {{"KEEPER", 19, 17, 10, "ferry"},
                  {"OLD_MAN", 16, 13, 1, "keeper"},
                  {"FISHER", 23, 13, 10, "diver"},
                  {"FISHER", 22, 12, 9, "milo", {}, 4, 1},
                  {"SECOND", 17, 12, 10, "gale"}},
       .signs = {{23, 11, "notice"}},
       .talk = rivalTalk("duel", "go_on", "SECOND",
                         "You are wet! I am wetter! I have blown through three isles, and everywhere they say: you have just missed the "
                         "feather!|So I shall just have to beat the one who has them!",
                         "Out of puff. For once.") +
               R"talk(
duel.then
  set_flag FLAG_BEAT_RIVAL
  "Keep your feathers. I know now what I want. Not the cock. The WIND!"
gale
  check_flag FLAG_BEAT_RIVAL
  goto_if 5 @duel
  "When I grow up I shall have a storm named after me. I have already chosen the name."
keeper
  check_flag FLAG_BADGE04_GET
  goto_if 1 @keeper.after
  "Finest fog of all the isles! So thick that I have lost my lighthouse in it.|
   It was here this morning. Tall. White. You have not seen it?" no -> keeper.lost
  "BEHIND me? All the time?|So THAT was the cold thing I leant on. But who are YOU? I can't see you. Say something! Or fight something!"
  trainer_battle go_on TRAINER_LEADER_FINN "Where are you? Here? There? Have at you, wherever you are!" "Ah, THERE you are. Pleased to meet you."
  "Take this feather. I use it to find my mouth."
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  set_flag FLAG_BADGE04_GET
  "{PLAYER} has the FOG FEATHER!"
keeper.after
  "Now it has gone again. It is shy, for a lighthouse."
keeper.lost
  "That makes two of us. Lovely fog!"
milo
  trainer_battle single TRAINER_DIVER_MILO "I hold my breath for a living! Mmmpf!" "Haaah. I had forgotten how good that is."
  "My brother dives deeper. But I dive longer. I once missed a Wednesday."
diver
  night -> diver.night
  after FLAG_BADGE04_GET -> diver.later
  "Out there the sea is dark. That is where it is deep. Somebody who can hold his breath could go and look.|
   There is a letter box down there. I had a reply once."
diver.night
  "At night one need not dive. The deep comes up by itself."
diver.later
  "Another letter from below! It says: PLEASE WRITE LARGER. WE HAVE FOG, TOO."
notice
  "CAUTION/(The rest can't be seen.)"
)talk",
       .wild = {.water = 8,
                .onWater = "DEZ_017 15 20, DEZ_018 20, DEZ_065 20 25, DEZ_018 25, SEASTEED 30",
                .onHook = "DEZ_017 5, FLOPFISH 5, DEZ_017 10, FLOPFISH 10, DEZ_077 15, DEZ_018 15, DEZ_065 20, DEZ_018 25, SEASTEED 20, "
                          "SEASTEED 25"},
       .weather = 6,
       .patches = {{9, 18, 9, 5, "DEEP_WATER"}, {22, 18, 7, 5, "DEEP_WATER"}, {28, 2, 3, 4, "WATERFALL"}},
       .ticket = "FLAG_BADGE03_GET"},
      {.id = "SOUND_DEEP",
       .pair = "general__deep",
       .border = ROCKS,
       .section = "THE SOUND",
       .plan = R"(
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRRRyyyyyyyyyyyyRRRRRRRRRRRR
RRRRRRRRyyyyyyyyyyyyyyyyyyyyyyyRRRRRRRRR
RRRRRyyyyyyyyyyyyyyyyyyyyyyyyyyyyyRRRRRR
RRRyyyyy,,,,,,,,yyyyyyyyyyyyyyyyyyyRRRRR
RRyyyyy,,,,,,,,,,yyyyyyyyyyyyyyyyyyyyRRR
RRyyyyyy,,,,,,,,yyyyyyyyyyyyyyyyyyyyyyRR
Ryyyyyyyy,,,,,,yyyyyyyyyryyyyyyyyyyyyyRR
RyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyR
RyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyR
RRyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyR
RRyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyRR
RRRyyyyyyyyyyyyyyyyyyyyyyyyy,,,yyyyyyyRR
RRRyyyyyyyyyyyyyyyyyyyyy,,,,,,,,,,yyyRRR
RRRRyyyyyyyyyyyyyyyyyyy,,,,,,,,,,,,yRRRR
RRRRyyyyyyyyyyyyyyyyyyyy,,,,,,,,,,yRRRRR
RRRRRyyyyyyyyysyyyyyyyyyy,,,,,,,,yRRRRRR
RRRRRRyyyyyyyyyyyyyyyyyyyyy,,,,,yRRRRRRR
RRRRRRRyyyyyyyyyyyyyyyyyyyyyyyyyRRRRRRRR
RRRRRRRRRyyyyyyyyyyyyyyyyyyyyyyRRRRRRRRR
RRRRRRRRRRRRyyyyyyyyyyyyyyyyyyRRRRRRRRRR
RRRRRRRRRRRRRRRRRRyyyyyyyyyyRRRRRRRRRRRR
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR)",
       .type = 5,
       .song = "MUS_UNDERWATER",
       .warps = {{20, 4, "BRAILLE_CHAMBER_OUTER_ROOM", 1}},
       .neighbours = {{"emerge", "SOUND"}},
       .people = {{"ITEM_BALL", 28, 17, 8, "ball", "FLAG_HIDE_DEEP_BALL"}, {"FISHER", 16, 14, 8, "walker"}},
       .signs = {{14, 19, "sign"}, {24, 10, "well"}},
       .hiddenItems = {{12, 9, "ITEM_NUGGET"}},
       .talk = R"(
ball
  set_var VAR_0x8000 ITEM_WATER_STONE
  set_var VAR_0x8001 1
  callstd 1
sign
  "LETTERS/Emptied at low tide. There is no low tide."
well
  "A well, at the bottom of the sea. Somebody was very thorough."
walker
  "Glub. Glub, glub.|He holds up a slate:/I CAN'T SWIM. I WALKED."
)",
       .wild = {.land = 4, .water = 4, .onWater = "DEZ_018 25 30, DEZ_077 25, DEZ_065 30, DEZ_077 30, SEASTEED 35"},
       .weather = 14,
       .patches = {{20, 4, 1, 1, "CAVE_DOOR"},
                   {8, 8, 5, 2, "SEAWEED"},
                   {26, 17, 2, 2, "SEAWEED"},
                   {17, 5, 3, 2, "NO_SURFACING"},
                   {22, 5, 3, 2, "SEAWEED_NO_SURFACING"}}},
      {.id = "LIGHTHOUSE",
       .pair = "building__house",
       .border = INDOORS,
       .section = "THE SOUND",
       .plan = R"(
WWoWWokk
bb....kk
........
..rttr..
..rttr.n
........
p.......
...mm...)",
       .type = 8,
       .song = "MUS_PORT",
       .warps = {{3, 7, "SOUND", 1}, {4, 7, "SOUND", 1}},
       .people = {{"LADY", 5, 2, 8, "wife"}, {"GIRL", 1, 5, 10, "daughter"}},
       .talk = R"(
wife
  "He is out looking for the lighthouse. I have told him. He says I can't know, I was inside.|Sit down, you are damp through." no -> bye
  special HealPlayerParty
  play_fanfare MUS_HEAL
  wait_fanfare
  "There. Dry on one side at least."
bye
  "Mind the fog. It gets into the sugar."
daughter
  night -> daughter.night
  check_flag FLAG_BADGE04_GET
  goto_if 1 @daughter.after
  "I am painting the lighthouse for Father. Then he will know it when he meets it."
daughter.night
  "I read by the lighthouse. One line each time it comes round. It is a very exciting book."
daughter.after
  "Father has met it! He says it is taller than in the picture."
)"},
  };
}

}  // namespace

// Joins the three builders into one list; they sit in the unnamed namespace, so this is the way to
// reach them from outside. A new isle needs a builder of its own and an entry in the loop's list.
// The isles hang together by badge flags: the baker sets FLAG_BADGE02_GET, which is the ticket of
// CYCLING_ROAD; the referee sets FLAG_BADGE03_GET, the ticket of SOUND; the lighthouse keeper sets
// FLAG_BADGE04_GET, which the diver and the daughter read. Rename a flag in the block that sets
// it, in the ticket and in the talk that tests it. Places name each other by id, as plain strings
// the compiler does not check.
std::vector<Place> dunmereIsles() {
  // Starts empty and grows by push_back without a reserve, so a growth step may move the places
  // already in it. Don't keep a pointer or reference to an element while the loop is still
  // running. With the builders as they stand it ends with 2 + 2 + 3 = 7 places.
  std::vector<Place> all;
  // The braces make an initializer list, whose elements are const, so the vectors in it can't be
  // moved from. auto by value takes a copy of each, and the inner loop moves the places out of
  // that copy; with auto& the vector would be const and Place& would not bind to it. The
  // moved-from places go when isle ends its turn. The builders run from left to right and each
  // keeps its own order, so the result begins with ASHFIELD and ASHFIELD_BAKERY, goes on with
  // CYCLING_ROAD, and ends with LIGHTHOUSE. Put a new builder last if the existing positions are
  // to stay as they are.
  for (auto isle : {cinderHolm(), longRoad(), theSound()})
    for (Place& place : isle) all.push_back(std::move(place));
  // A local returned by its plain name is built in place or moved out, so the long plans and talk
  // texts are not copied here. Wrapping it in std::move would gain nothing and would rule out
  // building it in place. The caller owns the list and may change it freely, since each call
  // builds a fresh one.
  return all;
}

}  // namespace practice::gen3
