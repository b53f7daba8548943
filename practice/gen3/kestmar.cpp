/*
 * Builds the Kestmar world as one World value: its maps, their people and scripts, the places to
 * recover and the texts shared by all maps. `with` and `mown` edit ground plans, which are grids
 * of letters, and the two town functions use them to change plans that come from planOf.
 * kestmarWorld lists the towns and houses, appends the places that other functions build, and then
 * sets what belongs to the whole world. The scripts work together through flags: one sets
 * FLAG_BUS_CAME, and many others choose their words by it.
 */
#include "practice/gen3/common_talk.hpp"
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

// Changes a plan: puts letters into it from this cell on.
std::string with(std::string plan, int x, int y, std::string_view letters) {
  // A plan begins with a line break, and its first row starts at index 1. The search therefore
  // starts at 1 as well, to find the break after the first row. Its index is the length of a row
  // with its line break: rows of 14 cells end at index 15, so `width` is 15, not 14. The plan must
  // have that first break and rows of equal length, or the cells would be counted wrongly.
  size_t width = plan.find('\n', 1);
  // Both x and y count from 0. In a plan with 14 cells in a row, cell (2, 3) lies at 1 + 3 * 15 +
  // 2 = 48. As many letters are taken out as are put in, so the plan keeps its size and the next
  // call can count in the same way. The letters have to fit into the rest of their row: one too
  // many would overwrite the line break and shift each row after it.
  plan.replace(1 + size_t(y) * width + size_t(x), letters.size(), letters);
  return plan;
}

// Removes the flowers in the shade of trees.
std::string mown(std::string plan) {
  // This is again the length of a row with its line break, so adding it to an index leads to the
  // cell straight below.
  const size_t width = plan.find('\n', 1);
  // The loop ends one row early, since the last row has nothing below it. With 14 cells in a row,
  // an 'f' at index 20 is compared with index 35. Only 'f' is changed and only 'T' is looked for
  // below, so a change never affects a later comparison and the plan can be edited in place. Line
  // breaks are never touched.
  for (size_t i = 0; i + width < plan.size(); ++i)
    if (plan[i] == 'f' && plan[i + width] == 'T') plan[i] = ',';
  return plan;
}

// The plan of HOME_TOWN. The place has its doors, signs, people and step triggers at fixed cells
// of this plan, so whoever moves something here has to move the matching entry in kestmarWorld,
// too. All edits replace single cells or short runs and keep the size of the plan, which the
// neighbour to the north relies on as well.
std::string homeTownPlan() {
  // The flowers are mown first, so that the trees of the plan as planOf gives it decide, even
  // where a later edit replaces one. Then six cells of row 15 change, from x = 2 to x = 7. The
  // fourth of them, x = 5, lies right below the door of SISTERS_HOUSE at (5, 14), and x = 3 is the
  // cell of the hidden nugget.
  std::string plan = with(mown(planOf("HOME_TOWN")), 2, 15, "yyy~p~");
  // The 's' lands on x = 18, the second of the two cells, where the place has its sign
  // "laboratory" at (18, 12). The comma overwrites the cell to its left.
  plan = with(plan, 17, 12, ",s");       // beside the laboratory
  // Eight letters fill x = 13 to 20 of row 2. They must not begin further left without a look at
  // the step triggers, two of which lie at (10, 2) and (11, 2).
  plan = with(plan, 13, 2, "^^^^^^^^");  // the orchard has grown over the path
  // The same cell as the sign "stop" at (12, 3), whose words change at night and once the bus has
  // come.
  plan = with(plan, 12, 3, "s");         // a bus stop
  // The inner call works first, but the two cells are far apart, so the order makes no difference.
  // The second one, (12, 16), is right below the fisher, who stands at (12, 15).
  return with(with(plan, 9, 12, "3"), 12, 16, "4");
}

// The plan of SECOND_TOWN, made in the same way: mown first, then changed cell by cell. Here the
// coordinates are repeated in even more places: in the warps, signs and people, in the patches of
// the bridge, and in the doorman's script, which opens and closes the door at (28, 16), the cell
// of the warp to the shop.
std::string secondTownPlan() {
  std::string plan = mown(planOf("TOWN2_CITY"));
  // The digits land on (3, 17) and (32, 17), one row below the doors at (6, 16) and (28, 16):
  // three cells to the left of the first and four to the right of the second. The commas overwrite
  // what stood between, so that nothing of the old plan remains in those cells.
  plan = with(with(plan, 3, 17, "1,"), 30, 17, ",,2");  // signs stand beside their houses
  // Three edits, the innermost first. The 's' comes to lie at (9, 8), where the place has its sign
  // "school". The other two change the cells (4, 8) and (4, 9), to the left of the way down from
  // the entrance of the fair at (5, 7).
  plan = with(with(with(plan, 8, 8, ",s"), 4, 8, ","), 4, 9, "l");
  // The two ends of the bridge. The patches of SECOND_TOWN mark the same cells ON_BRIDGE, the two
  // cells between them, rows 14 and 15, BRIDGE, and the cells beyond the ends, rows 12 and 17,
  // BANK. Plan and patches have to be moved together. The person "crosser" starts on the upper
  // end, at (14, 13).
  plan = with(with(plan, 14, 13, "P"), 14, 16, "P");
  // Opens a square of two by two cells, x = 40 and 41 in rows 10 and 11. It takes two calls,
  // because the letters of one call run along a single row. BARROW_CLIFF is joined to the east of
  // this place with an offset of 2, so the opening has to meet the way on the other map.
  plan = with(with(plan, 40, 10, ".."), 40, 11, "..");  // the way to the cliff
  // Both stand in row 18, at x = 19 and x = 22.
  return with(with(plan, 19, 18, "$"), 22, 18, "$");    // two new street lamps
}

}  // namespace

// The first family's world: the home town of generation 1, thirty years later, with a bus stop.
World kestmarWorld() {
  // The game has to start in this room, because its onEnter script sets FLAG_HIDE_BUS and the two
  // other hiding flags, once, guarded by FLAG_HAS_BEGUN. In a world that started on another map,
  // the bus, its driver and the rival beside them would stand in HOME_TOWN from the beginning. The
  // `false` given to commonPairs is also given to league, fair, fairTent and fairGames below; keep
  // them the same.
  World world{.prefix = "BK_", .pairs = commonPairs(false), .startMap = "PLAYERS_HOUSE_2F", .startX = 6, .startY = 6};
  // Places refer to each other by id, and warps by their number, counted from 1: the third warp of
  // PLAYERS_HOUSE_1F leads to the first of PLAYERS_HOUSE_2F, and that one back to number 3. A warp
  // inserted in between renumbers those after it. People count from 1 as well: `remove_object 5`
  // in MENTORS_LAB takes away the fifth, "kid". Neighbours mirror their offsets, -10 from ROUTE_1
  // to SECOND_TOWN and 10 back. In the scripts `goto_if 1` jumps if the checked flag is set,
  // `goto_if 5` if it is not.
  world.places = {
      {.id = "PLAYERS_HOUSE_1F",
       .pair = "nookton_house",
       .border = INDOORS,
       .section = "NOOKTON",
       .plan = planOf("HOME_HOUSE_1F"),
       .type = 8,
       .warps = {{4, 7, "HOME_TOWN", 1}, {5, 7, "HOME_TOWN", 1}, {8, 1, "PLAYERS_HOUSE_2F", 1}},
       .people = {{"MOTHER", 8, 4, 8, "mother"}, {"OLD_MAN", 1, 3, 10, "grandfather"}},
       .signs = {{5, 0, "window"}},
       .talk = R"(
mother
  after FLAG_SYS_GAME_CLEAR -> mother.home
  check_flag FLAG_BUS_CAME
  goto_if 1 @mother.proud
  check_flag FLAG_GOT_SCARF
  goto_if 1 @mother.rest
  "There you are! Today is the day, {PLAYER}. Old enough to wait for the bus by yourself!|
   Your grandfather waited for it. So did I. It has been due for thirty years.|
   Ask the man in the laboratory. He always knows everything first. And take a scarf. There is a draught at that stop."
  set_flag FLAG_GOT_SCARF
  play_fanfare MUS_OBTAIN_ITEM
  wait_fanfare
  "{PLAYER} got a scarf! It goes round twice, and then round somebody else."
mother.rest
  "You look as if you had walked to Market Barrow and back.|Sit down for a moment?" no -> off
  play_fanfare MUS_HEAL
  special HealPlayerParty
  wait_fanfare
  set_respawn 1
  "There. Better?"
off
  "Then off with you. The bus does not wait.|It has never come, but it does not wait."
mother.proud
  "I heard it! Ding! And I said: that is my {PLAYER}.|Sit down and tell me." no -> off.now
  special HealPlayerParty
  set_respawn 1
  "And it was EARLY? Well, well."
off.now
  "Go on, then. It waits now. I have asked."
mother.home
  "There you are! All the way to the end of the line, and home for supper.|Shoes off, and tell me everything. Twice." no -> off.home
  special HealPlayerParty
  set_respawn 1
  "And he said SECOND? Well, well, well."
off.home
  "Then take a biscuit for the driver. He is so punctual now, he forgets to eat."
grandfather
  night -> grandfather.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @grandfather.after
  "My suitcase has stood by the door since I was young. Every spring I change the socks in it.|
   One has to be ready. The socks think so, too."
grandfather.night
  "At night I hear the stairs. They go up and down all by themselves. Exercise, I suppose."
grandfather.after
  "I heard it from here! I have unpacked the socks. Today I WEAR them."
window
  night -> window.night
  after FLAG_BUS_CAME -> window.later
  "From here one can see the bus stop. The glass is worn thin in one place."
window.night
  "Outside it is night. The bus stop stands in it and does not mind."
window.later
  "From here one can see the bus stop. Now the glass is worn thin in two places."
)",
       .floor = 1},
      {.id = "PLAYERS_HOUSE_2F",
       .pair = "nookton_house",
       .border = INDOORS,
       .section = "NOOKTON",
       .plan = with(planOf("HOME_HOUSE_2F"), 8, 2, "p"),  // so that the stairs of both floors lie in the same place
       .type = 8,
       .warps = {{8, 1, "PLAYERS_HOUSE_1F", 3}},
       .people = {{"ITEM_BALL", 2, 2, 8, "trunk"}, {"DRIVER", 9, 4, 9, "timetable"}},
       .signs = {{6, 0, "window"}, {0, 4, "bed"}},
       .talk = R"(
onEnter
  check_flag FLAG_HAS_BEGUN
  goto_if 1 @begun
  set_flag FLAG_HAS_BEGUN
  set_flag FLAG_HIDE_BUS
  set_flag FLAG_HIDE_ALTFORM
  set_flag FLAG_HIDE_FALLEN_BOULDER
begun
  return
trunk
  "A trunk full of things from the end of a long journey.|Open it? It would spoil the journey." no -> trunk.shut
  "Really?" no -> trunk.shut
  set_flag FLAG_BADGE01_GET
  set_flag FLAG_BADGE02_GET
  set_flag FLAG_BADGE03_GET
  set_flag FLAG_BADGE04_GET
  set_flag FLAG_BADGE05_GET
  set_flag FLAG_BADGE06_GET
  set_flag FLAG_BADGE07_GET
  set_flag FLAG_BADGE08_GET
  set_flag FLAG_SYS_KIVVET_GET
  set_flag FLAG_SYS_KIVDEX_GET
  set_flag FLAG_GOT_COIN_CASE
  set_flag FLAG_RUNNING_SHOES
  give_coins 500
  give_item ITEM_BICYCLE 1
  give_item ITEM_COIN_CASE 1
  give_item ITEM_ITEMFINDER 1
  give_item ITEM_OLD_ROD 1
  give_item ITEM_GOOD_ROD 1
  give_item ITEM_SUPER_ROD 1
  give_item ITEM_TOWN_MAP 1
  give_item ITEM_KIV_BALL 20
  give_item ITEM_POTION 20
  give_item ITEM_HM01 1
  give_item ITEM_HM02 1
  give_item ITEM_HM03 1
  give_item ITEM_HM04 1
  give_item ITEM_HM05 1
  give_item ITEM_HM06 1
  give_item ITEM_HM07 1
  give_item ITEM_HM08 1
  give_kivvet SPECIES_DEZ_004 50 0
  give_kivvet SPECIES_DEZ_008 50 0
  give_kivvet SPECIES_DEZ_014 50 0
  play_fanfare MUS_OBTAIN_KEY_ITEM
  wait_fanfare
  "Well. That was a short story."
trunk.shut
  "The trunk stays shut. It creaks a little, as if it were pleased."
window
  night -> window.night
  "All of Nookton is waving at you. No. That is the washing."
window.night
  "The washing has been taken in. Now it is the stars that wave."
bed
  night -> bed.night
  "You have only just got up. The bed looks hopeful all the same."
bed.night
  "The bed knew it all along."
)",
       .floor = 2},
      {.id = "HOME_TOWN",
       .pair = "nookton_outdoor",
       .border = WOODS,
       .section = "NOOKTON",
       .plan = homeTownPlan(),
       .song = "MUS_HOME_TOWN",
       .warps = {{5, 5, "PLAYERS_HOUSE_1F", 1}, {5, 14, "SISTERS_HOUSE", 1}, {12, 11, "MENTORS_LAB", 1}},
       .neighbours = {{"north", "ROUTE_1"}},
       .people = {{"GIRL", 8, 7, 2, "girl", {}, 2},
                  {"FISHER", 12, 15, 10, "fisher"},
                  {"ITEM_BALL", 9, 17, 8, "ball", "FLAG_HIDE_TOWN_BALL"},
                  {"CUT_TREE", 20, 7, 8, "tree", "FLAG_HIDE_TOWN_TREE"},
                  {"BUS", 13, 5, 8, "bus", "FLAG_HIDE_BUS"},
                  {"DRIVER", 12, 6, 8, "driver", "FLAG_HIDE_BUS"},
                  {"BERRY_GIRL", 18, 5, 2, "gardener", {}, 1},
                  {"LADY", 14, 3, 9, "queue"},
                  {"YOUNGSTER", 5, 10, 8, "counter"},
                  {"SECOND", 12, 7, 7, "kid", "FLAG_HIDE_BUS"}},
       .signs = {{15, 6, "orchard"},
                 {18, 12, "laboratory"},
                 {5, 16, "pond"},
                 {12, 3, "stop"},
                 {8, 5, "letter_box"},
                 {8, 14, "other_box"},
                 {11, 17, "bench"}},
       .hiddenItems = {{3, 9, "ITEM_POTION"}, {8, 9, {}, 10}, {3, 15, "ITEM_NUGGET", 1, true}},
       .stepTriggers = {{10, 2, {}, 0, {}, 2},
                        {11, 2, {}, 0, {}, 2},
                        {10, 6, {}, 0, {}, 3},
                        {11, 6, {}, 0, {}, 3},
                        {2, 17, {}, 0, {}, 6},
                        {3, 17, {}, 0, {}, 10}},
       .talk = rivalTalk("duel", "go_on", "SECOND",
                         "The queue begins HERE. With me. Do you see anybody in front of me? No, because that is the bus!|If you want to "
                         "get in first, you have to get past me!",
                         "After you. ...Did I really say that?") +
               R"talk(
duel.then
  set_flag FLAG_BEAT_RIVAL
  "All right, you get the first ticket. But I get the seat by the window.|I have already breathed on it."
kid
  check_flag FLAG_BEAT_RIVAL
  goto_if 5 @duel
  after FLAG_SYS_GAME_CLEAR -> kid.last
  "I take the bus after yours. Then I am first in that one."
kid.last
  "I have thought it over. Somebody has to be second, or nobody is first. So in a way it is all thanks to me!"
letter_box
  "Your letter box. There is a letter in it, from the box itself: THANK YOU FOR LOOKING IN."
other_box
  "Somebody has put a cushion into this letter box. The letters look well rested."
bench
  "The bench by the pond is always a little damp. It says it was like that when it came."
onEnter
  set_flag FLAG_WORLD_MAP_HOME_TOWN
girl
  rain -> girl.rain
  night -> girl.night
  check_flag FLAG_HIDE_BUS
  goto_if 5 @girl.bus
  "There is a bus stop now! Grandpa says that is how it starts."
girl.night
  "I may stay up until the last bus has gone. Nobody knows when that is!"
girl.rain
  "If I stand quite still in the rain, I grow. It works with cabbages."
girl.bus
  "It is RED! I always said it would be red!"
fisher
  rain -> fisher.rain
  night -> fisher.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @fisher.after
  "Thirty years I have fished here.|The teacups know me by name."
fisher.night
  "The teacups are asleep. At night I only fish for what they dream."
fisher.rain
  "Rain! Now everybody gets a refill."
fisher.after
  "It went ding, and every cup in the pond came up to look. I have never caught so much. I put them all back."
ball
  set_var VAR_0x8000 ITEM_GREAT_BALL
  set_var VAR_0x8001 1
  callstd 1
tree
  "A sapling. It means to be a hedge one day."
gardener
  rain -> gardener.rain
  night -> gardener.night
  "The trees were this high when the bus was due. Now they are THIS high.|If it comes in autumn, I shall give it a basket of apples."
  gossip 6 1
gardener.night
  "Shh. The trees are asleep. You can tell: they do not move."
gardener.rain
  "I had just watered everything. Then it rained. We laughed, the garden and I."
stop
  night -> stop.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @stop.after
  "BUS STOP/Next bus: soon."
stop.night
  "BUS STOP/Next bus: see above./(Above there is only the moon.)"
stop.after
  "BUS STOP/Next bus: now. Sorry about before."
bus
  "The bus. It is smaller than one thought, and redder."
driver
  check_flag FLAG_BUS_CAME
  goto_if 1 @ferry
  check_flag FLAG_BEAT_RIVAL
  goto_if 5 @driver.queue
  "Well, look who is here! One bell, one timetable, one driver. And one bus!|
   It stood in my shed all the time. Nobody had asked the shed.|
   According to the timetable I am thirty years late. But I held it upside down: I am four minutes EARLY!"
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  set_flag FLAG_BUS_CAME
  set_var VAR_VARIANT_CAVE_WILD_SET 1
  set_flag FLAG_BADGE05_GET
  "Everybody in Nookton comes out of the door to see it. Somebody cries. Somebody else says it is the wind.|
   You get the first ticket. It has the number 1, and a biscuit stuck to it.|
   The line goes on, you know. THE ISLANDS, TRIANGLE ISLE, and the TERMINUS, which nobody has seen since the timetable was new.|
   Each wants a ticket of its own. Get in when you are ready. The bus waits. It is used to that."
driver.queue
  "One after the other, please! {RIVAL} is first in the queue."
orchard
  after FLAG_BUS_CAME -> orchard.later
  "ORCHARD/Please take what falls down."
orchard.later
  "ORCHARD/One basket of apples is missing. The bus smells of it."
laboratory
  night -> laboratory.night
  "MENTOR'S LABORATORY/Knock twice. He is thinking."
laboratory.night
  "MENTOR'S LABORATORY/Closed. The hat thinks on."
pond
  night -> pond.night
  "POND/Lost cups are to be left where they are."
pond.night
  "POND/Quiet, please. Cups drying."
queue
  rain -> queue.rain
  night -> queue.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @queue.after
  "I am second in the queue. The first one is dusting his laboratory. I keep his place for him.|
   Nobody has ever tried to take it. It is a very polite queue."
queue.night
  "One queues best at night. There is so little pushing."
queue.rain
  "The umbrella is for his place. I would not want him to come back to a wet one."
queue.after
  "After you, after you! When one has waited so well, one does not push."
counter
  rain -> counter.rain
  night -> counter.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @counter.after
  "I count everybody who walks past. You were number four today. And number nine."
counter.night
  "Now I count sheep. They are all called Gerald."
counter.rain
  "Four thousand and six, four thousand and... You stood in front of a drop!"
counter.after
  "Today I counted a bus: ONE. I think I shall stop there. It can't get any better."
)talk"},
      {.id = "SISTERS_HOUSE",
       .pair = "nookton_house",
       .border = INDOORS,
       .section = "NOOKTON",
       .plan = planOf("SEMMETS_HOUSE"),
       .type = 8,
       .warps = {{2, 7, "HOME_TOWN", 2}, {3, 7, "HOME_TOWN", 2}},
       .people = {{"WOMAN", 4, 2, 1, "sister"}, {"GIRL", 6, 5, 9, "niece"}},
       .signs = {{3, 0, "drawing"}},
       .talk = R"(
sister
  after FLAG_BUS_CAME -> sister.later
  night -> sister.night
  "My brother? He keeps the laboratory now.|He still gets there before everybody else. Then he waits for us and looks at his watch."
  gossip 0 3
sister.later
  "He was first at the door of the bus. Then he let everybody else get in before him. I had to sit down."
sister.night
  "There is still a light on in the laboratory. He wants to be the first one who is tired."
niece
  night -> niece.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @niece.after
  "Uncle was the first at school and the first in the pond.|I was the first at breakfast. He does not know yet."
niece.night
  "I am the last one up! Uncle says that does not count. It does."
niece.after
  "Uncle cried when it came. He says somebody had to be the first."
drawing
  after FLAG_BUS_CAME -> drawing.later
  "A child's drawing: something red with wheels. Under it stands SOON, and in another hand: STILL SOON."
drawing.later
  "A child's drawing: something red with wheels. Under it stands now: TOLD YOU."
)"},
      {.id = "MENTORS_LAB",
       .pair = "nookton_laboratory",
       .border = INDOORS,
       .section = "NOOKTON",
       .plan = planOf("MENTORS_LAB"),
       .type = 8,
       .song = "MUS_LABORATORY",
       .warps = {{5, 11, "HOME_TOWN", 3}, {6, 11, "HOME_TOWN", 3}},
       .people = {{"RIVAL", 5, 2, 8, "rival"},
                  {"SCIENTIST", 2, 8, 2, "helper", {}, 2},
                  {"OLD_MAN", 7, 9, 9, "mentor"},
                  {"SCIENTIST", 9, 4, 8, "weigher"},
                  {"SECOND", 3, 4, 10, "kid", "FLAG_HIDE_RIVAL_AT_HOME"}},
       .signs = {{4, 0, "hat"}},
       .talk = rivalTalk("duel", "first", "FIRST",
                         "Then I take THIS one. I saw it first!|Uncle says one has to be first at everything. So: I start!",
                         "I was first at losing, then.", "First! Did you see, Uncle?") +
               R"(
duel.then
  special HealPlayerParty
  "I am off to the bus stop. Whoever is first in the queue gets the window!"
  fade 1 0
  remove_object 5
  fade 0 0
  "...That is {RIVAL}, the old man's grandchild. Always in a hurry. I can't think where one picks that up.|
   And here: a bus ticket, MARKET BARROW, single. The people there know things. Eight tickets fill the little book."
kid
  "I am {RIVAL}. I was here before you. I was even here before breakfast."
rival
  meet 15
  check_flag FLAG_BUS_CAME
  goto_if 1 @rival.after
  check_flag FLAG_GOT_STARTER
  goto_if 1 @rival.again
  "I knew you would come. I was here first, so I saw you coming.|
   The old man's hat hangs on the wall. He says it still thinks. I only look after the rest.|
   You want to wait for the bus? HA! I have been first in that queue for thirty years!|
   It can't come. It has no bell, no timetable and no driver. I worked that out. First.|
   Find them, and I let you stand in front of me. For a minute. And take somebody along!"
  choose [EMBRUIN,DRIZZREW,THISTOLIN] 1 1 0 1
  copy_var VAR_OWN_STARTER VAR_RESULT
  compare VAR_OWN_STARTER 0
  call_if 1 @give.fire
  compare VAR_OWN_STARTER 1
  call_if 1 @give.water
  compare VAR_OWN_STARTER 2
  call_if 1 @give.grass
  set_flag FLAG_GOT_STARTER
  set_flag FLAG_SYS_KIVVET_GET
  set_flag FLAG_SYS_KIVDEX_GET
  set_flag FLAG_VISITED_MENTORS_LAB
  set_flag FLAG_RUNNING_SHOES
  play_fanfare MUS_OBTAIN_KEY_ITEM
  wait_fanfare
  give_item ITEM_TOWN_MAP 1
  give_item ITEM_FAME_CHECKER 1
  give_item ITEM_KIV_BALL 5
  set_flag FLAG_BADGE01_GET
  "That is the one I would have taken. I looked at it first.|But what is THAT noise? Boots. Small, quick ones."
  goto @duel
give.fire
  give_kivvet SPECIES_STARTER_FIRE 5 0
  return
give.water
  give_kivvet SPECIES_STARTER_WATER 5 0
  return
give.grass
  give_kivvet SPECIES_STARTER_GRASS 5 0
  return
rival.again
  check_flag FLAG_GOT_BELL
  goto_if 5 @rival.bell
  check_flag FLAG_GOT_TIMETABLE
  goto_if 5 @rival.timetable
  "Bell, timetable... and now the driver. He went fishing. Only for five minutes, he said.|West of Market Barrow there is a bay."
rival.bell
  "The bell was lent to the leader of Market Barrow. She lives in the crag now. Things fall down there."
rival.timetable
  "A bell! I would have found it faster. Now the timetable.|
   The old man in Market Barrow has it. He used to lie across the road.|It was a large sheet, and a cold road."
rival.after
  after FLAG_SYS_GAME_CLEAR -> rival.second
  "Four minutes early! Four! And I was in here, dusting!|...Tell me again how it went ding."
rival.second
  "You were at the end of the line? So was I. I came home on foot, and I was here before you.|But I looked back now and then. I never used to."
mentor
  night -> mentor.night
  after FLAG_BUS_CAME -> mentor.later
  "I only come in for the biscuits. The hat does the work."
  gossip 5 4
mentor.night
  "You are up late. So is the hat."
mentor.later
  "There is a biscuit tin on the bus. I am thinking of moving my office."
hat
  night -> hat.night
  "A straw hat on a hook. It looks as if it had just had an idea."
hat.night
  "The hat hangs in the dark. Something in it hums."
helper
  night -> helper.night
  after FLAG_BUS_CAME -> helper.later
  "We count everything here. Today: biscuits. There is one fewer every time he comes."
  gossip 10 5
helper.night
  "At night we count the stars. We are two short."
helper.later
  "We counted the passengers. Then they counted us. It came out even."
weigher
  night -> weigher.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @weigher.after
  "I weigh what has no weight. A promise. A good idea. Last Tuesday.|So far they have all been heavier than one thinks."
weigher.night
  "A yawn weighs nothing. But try to hold one up!"
weigher.after
  "When it came round the corner, the needle went round, too. Twice. And the scales were empty!"
)"},
      {.id = "ROUTE_1",
       .pair = "nookton_outdoor",
       .border = WOODS,
       .section = "ROUTE 1",
       .plan = planOf("ROUTE_1"),
       .type = 3,
       .song = "MUS_ROUTE",
       .neighbours = {{"north", "SECOND_TOWN", -10}, {"south", "HOME_TOWN"}},
       .people = {{"YOUNGSTER", 14, 13, 9, "kite", {}, 3, 1},
                  {"CLERK", 7, 20, 1, "clerk"},
                  {"LADY", 17, 8, 2, "walker", {}, 2},
                  {"CYCLIST", 18, 15, 1, "runner"},
                  {"OLD_MAN", 3, 21, 10, "thinker"},
                  {"BERRY_GIRL", 7, 3, 10, "fern", {}, 4, 1}},
       .signs = {{14, 6, "ledges"}, {5, 24, "road"}},
       .hiddenItems = {{3, 2, "ITEM_ANTIDOTE"}},
       .talk = R"talk(
kite
  trainer_battle single TRAINER_KITE_BOY_PIP "Hold my kite! No, wait. Fight me!" "It was the wind."
  "My kite says you cheated. I say you did not."
fern
  trainer_battle single TRAINER_GARDENER_FERN "Careful, you walk like somebody who steps on things!" "You stepped on my pride. It will grow back."
  "I have planted a cabbage by the road. It is for the bus. It will be so hungry when it comes."
clerk
  night -> clerk.night
  after FLAG_BUS_CAME -> clerk.later
  "We have a shop in Market Barrow. It is a good shop. I stand in front of it, usually."
  gossip 15 0
clerk.night
  "At night I stand further away. The shop needs its sleep."
clerk.later
  "Customers by the busload! Well, one busload. Well, one."
walker
  night -> walker.night
  after FLAG_BUS_CAME -> walker.later
  "Thirty years ago this was a path. Now it is a path with a number."
  gossip 4 1
walker.night
  "I wanted to count the lamps on this road. There are none. That was quick."
walker.later
  "The bus takes three minutes. I wave to it, and take the afternoon."
runner
  night -> runner.night
  after FLAG_BUS_CAME -> runner.later
  "With good shoes one can run here. Hold B and think of dinner."
  gossip 9 2
runner.night
  "With good shoes one can run in the dark. With good luck one can stop."
runner.later
  "I raced the bus. It won. It did not even notice. What style!"
ledges
  night -> ledges.night
  "Hop down, walk round."
ledges.night
  "Hop down, feel your way round."
road
  after FLAG_BUS_CAME -> road.later
  "ROUTE 1/Nookton - Market Barrow/(by bus: 3 minutes)"
road.later
  "ROUTE 1/Nookton - Market Barrow/(by bus: 3 minutes. We have tried it!)"
thinker
  night -> thinker.night
  after FLAG_BUS_CAME -> thinker.later
  "On the way to Nookton I hop down four ledges. On the way back I climb none at all.|Where do they put them in the meantime?"
  gossip 14 3
thinker.night
  "Where does the path go when nobody can see it?"
thinker.later
  "The bus drives up without climbing a single ledge. I thought about it so hard that I had to get out."
)talk",
       .wild = {.land = 21,
                .onLand =
                    "DEZ_007 3 4, DEZ_009 3 4, DEZ_007 4, DEZ_009 4, DEZ_011 4, DEZ_007 5, DEZ_009 5, DEZ_011 5, DEZ_013 5, DEZ_007 5, "
                    "DEZ_009 5, DEZ_015 6"}},
      {.id = "SECOND_TOWN",
       .pair = "nookton_outdoor",
       .border = WOODS,
       .section = "MARKET BARROW",
       .plan = secondTownPlan(),
       .song = "MUS_CITY",
       .warps = {{6, 16, "SECOND_TOWN_KIVVET_CENTER_1F", 1}, {28, 16, "SECOND_TOWN_MART", 1}, {32, 7, "CRAG_1F", 1}, {5, 7, "FAIR", 1}},
       .neighbours = {{"south", "ROUTE_1", 10}, {"north", "MEADOW", 8}, {"west", "BAY"}, {"east", "BARROW_CLIFF", 2}},
       .people = {{"OLD_MAN", 18, 9, 1, "old_man"},
                  {"WOMAN", 34, 15, 2, "woman", {}, 2},
                  {"MOTHER", 36, 13, 8, "baker"},
                  {"GENTLEMAN", 24, 11, 2, "gentleman", {}, 2},
                  {"GIRL", 11, 19, 2, "girl", {}, 2},
                  {"KEEPER", 27, 17, 10, "doorman"},
                  {"CYCLIST", 12, 18, 9, "postman"},
                  {"LADY", 14, 13, 4, "crosser", {}, 3}},
       .signs = {{9, 8, "school"}, {23, 8, "gym"}, {10, 5, "school_bench"}, {6, 18, "shady_bench"}},
       .hiddenItems = {{35, 19, "ITEM_POTION"}},
       .talk = R"(
school_bench
  "The bench in front of the school. If you sit on it long enough, you know the seven times table."
shady_bench
  "Scratched into the wood:/I WAS EARLY./And below it:/I WAS EARLIER."
onEnter
  special SafariLeave
  set_flag FLAG_WORLD_MAP_SECOND_TOWN
old_man
  check_flag FLAG_GOT_TIMETABLE
  goto_if 1 @old_man.after
  "I used to lie across this road. Thirty years ago. Those were the days.|
   I still have the blanket: one large sheet of paper, with little numbers on it. It lets the wind in, but it is mine."
  check_flag FLAG_GOT_SCARF
  goto_if 5 @old_man.cold
  "Is that a SCARF? A real one? Would you swap?" no -> old_man.cold
  set_flag FLAG_GOT_TIMETABLE
  set_flag FLAG_BADGE02_GET
  play_fanfare MUS_OBTAIN_KEY_ITEM
  wait_fanfare
  "{PLAYER} got the TIMETABLE! It is warm, and has crumbs in it.|
   A bus ticket was stuck to it: SCHOOL TRIP, thirty years old. Still good, says the old man."
old_man.after
  "Twice round, and then round me again! I could lie down on the spot."
old_man.cold
  "Brr. I would give it for something woollen."
woman
  night -> woman.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @woman.after
  "Fresh bread, old cheese, middling weather."
woman.night
  "Yesterday's bread, older cheese, a moon. What more does one need?"
woman.after
  "Fresh bread, old cheese, and a bus at half past. We are a city!"
baker
  meet 13
  night -> baker.night
  after FLAG_BUS_CAME -> baker.later
  "Every loaf is somebody's favourite."
  gossip 3 4
baker.night
  "I bake at night, so that the morning has something to smell of."
baker.later
  "I baked a bus. Nobody dares to bite into it. We waited so long for it."
doorman
  "The shop door knows me. Watch!"
  play_sound SE_SLIDING_DOOR
  opendoor 28 16
  waitdooranim
  wait 20
  closedoor 28 16
  waitdooranim
  "I do this all day. My wife thinks I work there."
gentleman
  night -> gentleman.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @gentleman.after
  "I came for the bus. I sat down to wait, met my wife, raised three children. No complaints."
gentleman.night
  "My wife says I talk in my sleep. I call out the stops."
gentleman.after
  "I could go home at last. But there is soup today. And I live here now. Somebody should tell the bus."
girl
  night -> girl.night
  after FLAG_BUS_CAME -> girl.later
  "You can walk over the pond now! The fish were asked."
  gossip 8 5
girl.night
  "The fish have gone to bed. On tiptoe over the bridge, please."
girl.later
  "The fish would like a bus stop, too. They were asked."
school
  night -> school.night
  "SCHOOL/Today: a lesson at the fair."
school.night
  "SCHOOL/Closed. The blackboard has the evening off."
gym
  after FLAG_BADGE04_GET -> gym.later
  "GYM/The leader is down in the crag. Mind your head."
gym.later
  "GYM/The leader has time for tea now. Mind your cup."
postman
  night -> postman.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @postman.after
  "I bring the post from Nookton. At every door I ring twice. Once for the letter. Once for the bus, or people would forget the sound."
postman.night
  "At night I only bring soft letters."
postman.after
  "The letters take the bus now. So do I. It is the same work, only sitting down."
crosser
  night -> crosser.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @crosser.after
  "A bridge for one. I go over, I come back. It should not feel that it was built in vain."
crosser.night
  "There is no railing. In the dark I hold on to where it ought to be."
crosser.after
  "Now they want a second bridge, for whoever comes the other way. I shall have twice as much to do!"
)",
       .patches = {{14, 12, 1, 1, "NORMAL", BANK},
                   {14, 13, 1, 1, "NORMAL", ON_BRIDGE},
                   {14, 14, 1, 2, "NORMAL", BRIDGE},
                   {14, 16, 1, 1, "NORMAL", ON_BRIDGE},
                   {14, 17, 1, 1, "NORMAL", BANK}}},
      {.id = "SECOND_TOWN_KIVVET_CENTER_1F",
       .pair = "kivvet_center",
       .border = INDOORS,
       .section = "MARKET BARROW",
       .plan = R"(
WWoWWWWWWWWoWW
....Cnn.nnC..c
....C.....C...
....CCCCCCC...
..............
tt...rrrr...tt
.....rrrr.....
p....rrrr....p
..............
......mm......)",
       .type = 8,
       .song = "MUS_HEALING_HOUSE",
       .warps = {{6, 9, "SECOND_TOWN", 1}, {7, 9, "SECOND_TOWN", 1}, {0, 8, "SECOND_TOWN_KIVVET_CENTER_2F", 1}},
       .people = {{"NURSE", 7, 2, 8, "nurse"},
                  {"OLD_MAN", 2, 5, 10, "guest"},
                  {"MINER", 11, 5, 9, "miner"},
                  {"YOUNGSTER", 12, 8, 9, "patient"},
                  {"MENTOR", 3, 8, 10, "sparring"}},
       .talk = R"(
nurse
  "Good day! Tea and a rest for everybody?" no -> nurse.bye
  effect 25
  wait_effect 25
  special HealPlayerParty
  set_respawn 2
  "There we are. Right as rain."
nurse.bye
  "Mind the step!"
guest
  night -> guest.night
  after FLAG_BUS_CAME -> guest.later
  "I only come for the couch."
  gossip 13 0
guest.night
  "They let me stay the night. The couch had asked them to."
guest.later
  "I could take the bus home. But has the bus got a couch?"
miner
  night -> miner.night
  after FLAG_GOT_BELL -> miner.later
  "In the crag the floor moves. It is not the floor's fault, the leader had it built that way."
  gossip 2 1
miner.night
  "Up here it gets dark every evening? And you put up with that?"
miner.later
  "Since the bell is gone one can hear us sing down there. We are all here because of our ears."
patient
  night -> patient.night
  after FLAG_BUS_CAME -> patient.later
  "Mine had a cold, so they gave it tea. Now it has a cold, a cup and a new best friend."
  gossip 7 2
patient.night
  "It has fallen asleep. So has the cup."
patient.later
  "It is quite well again! It would like the cold back. It misses the tea."
)",
       .patches = {{0, 8, 1, 1, "UP_ESCALATOR"}}},
      {.id = "SECOND_TOWN_MART",
       .pair = "kivmart",
       .border = INDOORS,
       .section = "MARKET BARROW",
       .plan = planOf("TOWN2_MART"),
       .type = 8,
       .song = "MUS_SHOP",
       .warps = {{3, 7, "SECOND_TOWN", 2}, {4, 7, "SECOND_TOWN", 2}},
       .people = {{"CLERK", 0, 5, 10, "clerk"}, {"WOMAN", 5, 5, 7, "shopper"}, {"YOUNGSTER", 7, 2, 9, "errand"}},
       .talk = R"(
clerk
  after FLAG_BADGE04_GET -> clerk.more
  "Welcome! What may it be?"
  open_mart [ITEM_KIV_BALL,ITEM_POTION,ITEM_ANTIDOTE,ITEM_REVIVE,ITEM_REPEL,ITEM_ESCAPE_ROPE,ITEM_RARE_CANDY,ITEM_WATER_STONE,ITEM_HP_UP] item
  "Come again soon!"
clerk.more
  "Welcome! For people with four tickets we have opened the good cupboard."
  open_mart [ITEM_KIV_BALL,ITEM_GREAT_BALL,ITEM_POTION,ITEM_SUPER_POTION,ITEM_ANTIDOTE,ITEM_FULL_HEAL,ITEM_REVIVE,ITEM_REPEL,ITEM_ESCAPE_ROPE,ITEM_RARE_CANDY,ITEM_WATER_STONE,ITEM_HP_UP] item
  "Come again soon!"
shopper
  night -> shopper.night
  after FLAG_BUS_CAME -> shopper.later
  "I came for one tin. Look at me now."
  gossip 12 3
shopper.night
  "I only wanted to see whether tins glow in the dark. They do not. I took six."
shopper.later
  "Now I come by bus. It has so much room for tins."
errand
  night -> errand.night
  after FLAG_BUS_CAME -> errand.later
  "Mother said: eggs, soap, and hurry up. I have the eggs. I have the soap.|On which shelf is the hurry-up?"
  gossip 1 1
errand.night
  "Mother said: be home before dark. So I wait in here. Here it is light."
errand.later
  "They sell bus tickets now! Mother did not say tickets. But she did not say NO tickets."
)"},
  };
  // The list above already leads to MEADOW, BAY, BARROW_CLIFF and CRAG_1F without having places of
  // these names, so they must come in with what is appended from here on. The loop keeps a
  // returned list alive until it ends, and each place is moved out of it, as the long scripts need
  // not be copied.
  for (Place& place : kestmarWilds()) world.places.push_back(std::move(place));
  // The third heal point below names KIVVET_LEAGUE_HALL, which is not in the list above either.
  for (Place& place : league(false)) world.places.push_back(std::move(place));
  // The 4 is the number of the warp in SECOND_TOWN that leads to FAIR, the one at (5, 7) and the
  // last of its four. If a warp is put in before it, this number has to grow with it.
  world.places.push_back(fair("nookton_outdoor", "SECOND_TOWN", 4, false));
  // Has to be read right here, while the fair is still the last place: after the next push_back,
  // back() would be the tent. As warps are counted from 1, the size is also the number of the
  // fair's last warp. The cast to int makes the subtraction below a signed one.
  const int warps = int(world.places.back().warps.size());
  // The tent gets the number of the fair's last warp. If the fair has five, that is 5.
  world.places.push_back(fairTent("crag", warps, false));
  // The games get the number before it, 4 in the same example. So the order of the last two warps
  // in the fair matters to both calls.
  world.places.push_back(fairGames("nookton_tent", warps - 1, false));
  // The third warp of the centre, the escalator at (0, 8), leads to warp 1 of the id given here.
  // The world itself is handed over, so this call has to come after `world` has its list of
  // places: the assignment to world.places above would throw away what was added earlier.
  addLinkClub(world, "SECOND_TOWN_KIVVET_CENTER_2F", 11, 2);
  // The scripts choose from this list by position, counted from 1: the mother says `set_respawn 1`
  // and the nurse `set_respawn 2`, so new entries belong at the end. The first two cells lie in
  // front of the person who heals: (8, 5) is right below the mother at (8, 4), and (7, 4) is two
  // rows below the nurse at (7, 2), with the counter between them. If one of these people moves,
  // the cell has to follow.
  world.healPoints = {{"PLAYERS_HOUSE_1F", 8, 5, 1},
                      {"SECOND_TOWN_KIVVET_CENTER_1F", 7, 4, 1},
                      {"KIVVET_LEAGUE_HALL", 7, 4, 1},
                      {"ISLANDCHAIN_VALLEY", 11, 25, 9}};
  // The driver in HOME_TOWN jumps to @ferry once FLAG_BUS_CAME is set, and that label is not among
  // the scripts of his own place.
  world.ferryTalk = "Ding! Move up inside, please. Where to?";
  // The words for a passenger whose ticket for a line is missing, in keeping with the driver's
  // speech that each line wants a ticket of its own.
  world.ferryStays = "Let me see your little book. Hm. For that line there is a ticket missing, between the last one and the next.";
  // Joined once, at the first call, with the common scripts before those of this world. Being
  // static, the text lives on after the function has returned, so a World that only refers to it
  // stays valid; a plain local string would be gone by then. Both parts are turned into strings
  // first, so that + can join them.
  static const std::string talk = std::string(COMMON_TALK) + std::string(KESTMAR_TALK);
  world.talk = talk;
  return world;
}

}  // namespace practice::gen3
