// The places around the first two towns: shore, meadow, cave, islands and the league's rooms.
#include "practice/gen3/common_talk.hpp"
#include "practice/gen3/places.hpp"

namespace practice::gen3 {

// Builds the list of places afresh on each call and returns it by value, with no state kept
// between calls. A place joins its drawn plan, warps, people and signs to a talk script, whose
// labels are the names the people and signs carry. Places point to one another by id, so renaming
// one means changing the warps and neighbours that name it. Story progress passes between them
// through flags: picking up the bell in CRAG_B1F sets FLAG_GOT_BELL, which opens the leader's
// fight in CRAG_1F and one of the two checks before the fisher's battle in BAY.
std::vector<Place> kestmarWilds() {
  // Cells count from zero, column then row: MEADOW's door warp {13, 6} lands on the D in its plan.
  // Warp targets count from one: in CRAG_1F the fifth warp names 6 and the sixth names 5, so they
  // lead to each other, and inserting a warp before them would break the pair. People count from
  // one too: add_object 2 brings out the second person of PUZZLE_ISLAND_EXTERIOR. Two scripts use
  // the talk delimiter because their text holds a bracket followed by a quote, which would end a
  // plain raw string. Designated fields must keep the order Place declares.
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
       .warps = {{0, 7, {}, 1}},  // back down to where the player came from
       .people = {{"CLERK", 3, 2, 8, "clerk"}, {"GIRL", 9, 4, 2, "girl", {}, 2}, {"GENTLEMAN", 12, 5, 9, "caller"}},
       .talk = R"(
clerk
  night -> clerk.night
  after FLAG_BUS_CAME -> clerk.later
  "The line is quiet today.|It has been quiet for thirty years. Any day now!"
  gossip 6 2
clerk.night
  "The line is asleep. Listen: tuuut... tuuut..."
clerk.later
  "It rang! It was the bus. It wanted to know whether anybody had rung."
girl
  night -> girl.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @girl.after
  "You can see the bus stop from up here. And no bus."
girl.night
  "From up here you can see all the lights of the town. Both!"
girl.after
  "It waved! Do buses wave?"
caller
  night -> caller.night
  after FLAG_BUS_CAME -> caller.later
  "I write to somebody on the isles. They have eight weathers there, and all of them have sat down.|
   I wrote back: we have a bus stop. Now we are friends."
  gossip 11 3
caller.night
  "I asked the isles whether it is night there, too. They went to look. They are still looking."
caller.later
  "I wrote: come by bus! They wrote: we live on an isle. Now we are all thinking about it."
)",
       .floor = 2,
       .patches = {{0, 7, 1, 1, "DOWN_ESCALATOR"}}},
      {.id = "BAY",
       .pair = "shore_outdoor",
       .border = SEA,
       .section = "TEACUP BAY",
       .plan = R"(
TTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTT
wwwwwwwwwwwwwyyyyy,f,,TT
wwwwwwwwwwwwwyyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,b,,TT
wwwwwwwqwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,f,TT
wwwwwwwwwwwwwwyyyy,s,,TT
wwwwwwwwwwwwww~~yy......
wwwwwwwwwwwwww~~yy......
wwwwwwwwwwwwwwyyyy,,l,TT
wwwqwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyy,,,,TT
wwwwwwwwwwwwwwyyyyggggTT
wwwwwwwwwwwwwyyyyyggggTT
wwwwwwwwwwwwwyyyyy,,,,TT
wwwwwwwwwwwwyyyyyy,,ffTT
wwwwwwwwwwwwyyyyyy,,,,TT
TTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTT)",
       .type = 3,
       .song = "MUS_SURF",
       .neighbours = {{"east", "SECOND_TOWN"}},
       .people = {{"FISHER", 14, 9, 9, "fisher", "FLAG_HIDE_FISHING_DRIVER"},
                  {"YOUNGSTER", 16, 17, 2, "boy", {}, 2},
                  {"LADY", 17, 13, 9, "painter"},
                  {"GIRL", 16, 5, 8, "builder"},
                  {"FISHER", 17, 8, 8, "hugh", {}, 3, 1},
                  {"GIRL", 18, 12, 7, "ivy", {}, 2, 1},
                  {"GIRL", 19, 12, 7, "may", {}, 2, 1}},
       .signs = {{19, 9, "sign"}, {19, 5, "bench"}},
       .hiddenItems = {{16, 4, {}, 20}},
       .talk = R"(
fisher
  meet 14
  check_flag FLAG_GOT_BELL
  goto_if 5 @fisher.fishing
  check_flag FLAG_GOT_TIMETABLE
  goto_if 5 @fisher.bell
  "Shh, you will scare the... is that MY BELL? And my TIMETABLE?|What time is it? No. What YEAR is it?|
   I only wanted to fish for five minutes! One more, then I come. Oh! Something is biting. ...It is YOU?"
  trainer_battle go_on TRAINER_ANGLER_WALT "Hold still, you will be the finest catch of my life!" "You have let ME off the hook!"
  "Tell them I am on my way! Tell them... tell them there was traffic!"
  set_flag FLAG_FOUND_DRIVER
  set_flag FLAG_BADGE03_GET
  clear_flag FLAG_HIDE_BUS
  play_fanfare MUS_OBTAIN_KEY_ITEM
  wait_fanfare
  "He pressed something into your hand: a bus ticket, RETURN.|There! He is running. He runs like somebody who knows the way to Nookton."
  fade 1 0
  remove_object VAR_LAST_TALKED
  fade 0 0
fisher.fishing
  "A short rod for short fish, a long one for tall stories.|
   I used to drive something. It went ding. Without the ding I could never do it again."
fisher.bell
  "That ding! I know that ding!|But when would I have to be where? I had it all written down. On a large sheet."
hugh
  trainer_battle single TRAINER_ANGLER_HUGH "You cast a shadow on my water! Now they are all awake." "Back to bed, both of you."
  "I fish for tea. They come up with the cup already."
ivy
  trainer_battle double TRAINER_TWINS_IVY_AND_MAY "We water the sea. It was nearly empty this morning! And now we water YOU!" "All poured out." "We do everything in twos. Come back when two of yours are awake."
  "I carry the can. MAY carries the water. It is heavier, so she is allowed to complain."
may
  trainer_battle double TRAINER_TWINS_IVY_AND_MAY "Mind the can! IVY, somebody has stepped into our sea!" "All poured out." "One against the two of us? That would be rude. Wake another one, please."
  "It gets fuller every day until tea. Then somebody drinks it, I think."
boy
  after FLAG_FOUND_DRIVER -> boy.later
  night -> boy.night
  "He has been here since before I was born. He says: one more, then I go."
  gossip 0 4
boy.later
  "He has gone! He left me his rod. One more, and then I go, too."
boy.night
  "The fish look at the moon. I look at the fish. I wonder what the moon looks at."
painter
  night -> painter.night
  after FLAG_BUS_CAME -> painter.later
  "I paint the sea. It will not sit still. I am on my ninth blue."
  gossip 5 5
painter.night
  "Night is easy. One blue, and I am in bed by nine."
painter.later
  "I painted the bus on the beach. It was never here. But it looks so happy in the picture."
sign
  night -> sign.night
  "TEACUP BAY/No saucers beyond this point."
sign.night
  "TEACUP BAY/Low tide: when it feels like it."
builder
  night -> builder.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @builder.after
  "A castle needs three things. A tower, a moat, and a bus stop."
builder.night
  "At night I build cellars."
builder.after
  "The tide came and took the tower and the moat. Then it waited at the stop."
bench
  after FLAG_FOUND_DRIVER -> bench.later
  "On the bench there is a little plate:/I ONLY WANTED TO SIT FOR FIVE MINUTES."
bench.later
  "The little plate has been polished. Somebody has added:/AND THEN I WENT."
)",
       .wild = {.land = 15,
                .water = 8,
                .onLand = "DEZ_055 7 9, DEZ_072 7, DEZ_009 8, DEZ_072 8, DEZ_055 8, DEZ_072 9, DEZ_015 9, DEZ_055 9, DEZ_072 9, DEZ_055 9, "
                          "DEZ_015 9, DEZ_029 10",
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
TT,ggggg,,,BBBBB,gggg,TT
TT,ggggg,..BBBBB,gggg,TT
TT,ggggg,..BBBBB,gggg,TT
TT,,,,,,,..BBDBB,s,,,,TT
TT,5678,,.......,9<=>,TT
TT,,,,s,,,...,,f,,,,,,TT
TT,ggggggg...ggggggg,,TT
TT,ggggggg...ggggggg,,TT
TT,,,,,,,,...,,,,,,,,,TT
TTTTTTTTx...TTTTTTTTTTTT
TTTTTTTTx...TTTTTTTTTTTT)",
       .type = 3,
       .song = "MUS_MEADOW",
       .warps = {{13, 6, "MEADOW_COTTAGE", 1}},
       .neighbours = {{"south", "SECOND_TOWN", -8}},
       .people = {{"OLD_MAN", 8, 2, 8, "carer"},
                  {"WOMAN", 17, 2, 8, "second_carer"},
                  {"BERRY_GIRL", 18, 11, 9, "gardener", {}, 4, 1},
                  {"GIRL", 9, 8, 2, "newcomer", {}, 2},
                  {"SCIENTIST", 3, 8, 10, "census"},
                  {"GENTLEMAN", 20, 8, 9, "ranger"},
                  {"GIRL", 8, 6, 10, "anne", {}, 4, 1}},
       .signs = {{17, 6, "cottage"}, {6, 8, "plot"}},
       .talk = std::string(DAYCARE_TALK) + R"talk(
second_carer
  night -> second_carer.night
  "Mine go home fatter. Nobody has complained.|One could not get through the door any more. He is the manager now."
  gossip 10 0
second_carer.night
  "They are all in bed. The eldest reads to the others. He holds the book upside down, but they like it."
anne
  trainer_battle single TRAINER_KITE_GIRL_ANNE "My kite can see you from up there! It says you look beatable." "It needs spectacles."
  "It can see all the way to the bus stop. There is nothing there. It waved."
gardener
  trainer_battle single TRAINER_GARDENER_MOSS "You stepped on a daisy! Explain yourself!" "The daisy forgives you."
  "Eight kinds of grass grow here. I know them by their first names."
ranger
  after FLAG_SYS_SAFARI_MODE -> ranger.inside
  "For some this is a meadow. For some it is a SAFARI!|Thirty balls, six hundred steps, and nobody fights. Do you want to be one of those?" no -> ranger.no
  special SafariEnter
  "Then look around. Behind every blade of grass there may be another one."
ranger.inside
  "You ARE one of those! Take your time. If you have had enough: RETIRE, says your menu."
ranger.no
  "A meadow, then. It is the same grass."
cottage
  night -> cottage.night
  "CREATURES MINDED/By the hour, the day, or the biscuit."
cottage.night
  "CREATURES MINDED/Please ring softly. If nobody comes, ring softer."
newcomer
  night -> newcomer.night
  check_flag FLAG_BUS_CAME
  goto_if 1 @newcomer.now
  "Always the same ones in the grass. If only there were a way to get here!"
newcomer.night
  "Other ones come out at night! Or the same ones with their eyes open."
newcomer.now
  "Have you looked in the grass? They came by bus!"
plot
  night -> plot.night
  "Do not mow./(If you must: left to right.)"
plot.night
  "Do not mow in the dark./(You would never find the end.)"
census
  night -> census.night
  after FLAG_BUS_CAME -> census.later
  "I am counting the blades of grass. One. Two. Three. No, that one only waved.|One."
  gossip 15 1
census.night
  "Now I count by feel. One. Two. Ow. Thistle."
census.later
  "The new ones came by bus, and sat down on the grass I had counted. From the beginning, then."
)talk",
       .wild = {.land = 21,
                .onLand = "DEZ_055 5 7, DEZ_058 5, DEZ_009 6, DEZ_011 6, DEZ_055 6, DEZ_058 7, DEZ_015 7, DEZ_033 7, DEZ_062 8, DEZ_029 8, "
                          "DEZ_032 8, DEZ_035 9",
                .otherLand =
                    "DEZ_070 15 17, DEZ_090 15, DEZ_083 16, DEZ_067 16, DEZ_070 16, DEZ_083 17, DEZ_123 17, DEZ_127 17, DEZ_308 18, "
                    "DEZ_290 15, DEZ_301 16, DEZ_132 19"}},
      {.id = "MEADOW_COTTAGE",
       .pair = "nookton_house",
       .border = INDOORS,
       .section = "LONG MEADOW",
       .plan = planOf("SEMMETS_HOUSE"),
       .type = 8,
       .song = "MUS_COTTAGE",
       .warps = {{2, 7, "MEADOW", 1}, {3, 7, "MEADOW", 1}},
       .people = {{"LADY", 4, 2, 8, "lady"}, {"OLD_MAN", 6, 5, 9, "husband"}},
       .talk = R"(
lady
  night -> lady.night
  after FLAG_BUS_CAME -> lady.later
  "Two who like each other, one afternoon, and then: an egg. Nobody ever sees how.|I think the postman brings them."
  gossip 4 2
lady.night
  "The eggs want the door open a crack. It must be very dark in an egg."
lady.later
  "The postman came by bus today, with empty hands. And there was an egg all the same!"
husband
  night -> husband.night
  "When it gets cold I sit on the eggs. My wife says there is a stove for that.|The stove does not tell them stories."
  gossip 9 3
husband.night
  "I told them the one with the wolf. Now two of them refuse to hatch."
)"},
      {.id = "CRAG_1F",
       .pair = "crag",
       .border = CAVE_WALLS,
       .section = "THE CRAG",
       .plan = R"(
WWWWWWWWWWWWWWWWWWWWWWWW
...l.....l....l....l...l
........................
........................
........................
........i.........i.....
...k....................
........................
rr......i....W....i.....
WWW..........W..........
..W.....................
........................
........................
.......W................
..k....Wl........l.....k
...........mm...........)",
       .type = 4,
       .song = "MUS_CAVE",
       .warps = {{11, 15, "SECOND_TOWN", 3},
                 {12, 15, "SECOND_TOWN", 3},
                 {21, 2, "CRAG_B1F", 1},
                 {18, 12, "CRAG_B1F", 2},
                 {1, 2, "CRAG_1F", 6},
                 {1, 13, "CRAG_1F", 5}},
       .people = {{"ROCK_SMASH_ROCK", 9, 12},
                  {"PUSHABLE_BOULDER", 15, 12},
                  {"LADY", 13, 14, 7, "leader"},
                  {"YOUNGSTER", 2, 5, 8, "slider"},
                  {"GENTLEMAN", 22, 12, 9, "lost"},
                  {"MINER", 23, 3, 9, "dot", {}, 4, 1}},
       .hiddenItems = {{22, 14, "ITEM_MOON_STONE"}},
       .stepTriggers = {{16, 14, "VAR_TEMP_5", 0, "click"}},
       .talk = R"(
click
  play_sound SE_SWITCH
  set_metatile 13 8 0x3F0
  set_metatile 14 7 0x3F0
  set_var VAR_TEMP_5 1
  "Click. Somewhere a wall thinks better of it."
dot
  trainer_battle single TRAINER_MINER_DOT "Stop! I guard this ladder. Nobody has ever wanted to go down it, but I guard it." "Guard yourself!"
  "It is dark down there. The light stays up here with me. We get on well."
leader
  check_flag FLAG_BADGE04_GET
  goto_if 1 @leader.after
  check_trainer TRAINER_LEADER_MINA
  goto_if 1 @leader.beaten
  check_flag FLAG_GOT_BELL
  goto_if 1 @leader.fights
  "Welcome to my gym! Ice, slides, spinners. In town they said: not between the market stalls.|
   I had the bus bell here, to ring for the winner. It rang so well that it fell down the hole.|
   If you find it, it is yours. I am not going down there. It is DARK."
leader.fights
  trainer_battle go_on TRAINER_LEADER_MINA "You went down THERE? Then you are not afraid of me, either. En garde!" "Ding, as they say."
  goto @leader.beaten
leader.beaten
  set_flag FLAG_BADGE04_GET
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  give_item ITEM_HM01 1
  "Here is your ticket: CRAG AND BACK. It is the back that counts.|
   And take my shears: HM01! They snip through hedges, and through doors that think they are rocks. There is one on THE ISLANDS."
leader.after
  night -> leader.night
  "I have put up a sign by the hole: HOLE. Since then somebody falls in every day, to see whether it is true."
leader.night
  "At night the floor slides more slowly. It is tired, too."
onBreak
  lock_all
  wait 12
  set_var VAR_TEMP_1 0
  warp MAP_CRAG_B1F 1 0 0 hole
onEnter
  step_callback ice
  check_flag FLAG_SYS_FLASH_ACTIVE
  goto_if 1 @bright
  flash_level 1
bright
  return
slider
  after FLAG_BADGE04_GET -> slider.later
  night -> slider.night
  "I went across the ice on my stomach! It was the best day of my life.|If you find four buttons, they are mine."
  gossip 14 4
slider.later
  "The leader went across on her stomach, too! First she screamed. Then she queued."
slider.night
  "Is it dark outside? It was light when I set off. What a LONG slide!"
lost
  night -> lost.night
  after FLAG_BUS_CAME -> lost.later
  "I only came in to see what the arrows point at.|They point at each other. It is quite a private matter, I feel."
  gossip 3 5
lost.night
  "I meant to be home for supper. The arrows had other plans. Rather good ones, I must say."
lost.later
  "I hear there is a bus now. Could it come in here? I would follow it out."
)",
       .wild = {.land = 7,
                .rocks = 20,
                .onLand = "DEZ_062 7 9, DEZ_013 7, DEZ_062 8, DEZ_013 8, DEZ_062 8, DEZ_062 9, DEZ_013 9, DEZ_016 9, DEZ_013 10, "
                          "DEZ_016 10, DEZ_060 9, DEZ_060 10",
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
                   {20, 6, 1, 1, "STOP_SPINNING"},
                   {3, 10, 3, 2, "HOT_SPRINGS"},
                   {8, 10, 1, 1, "IMPASSABLE_EAST"},
                   {10, 10, 1, 1, "IMPASSABLE_NORTH"},
                   {12, 10, 1, 1, "IMPASSABLE_SOUTHWEST"}}},
      {.id = "CRAG_B1F",
       .pair = "crag",
       .border = CAVE_WALLS,
       .section = "THE CRAG",
       .plan = R"(
WWWWWWWWWWWWWWWW
.k....i....l....
................
...rr...........
...r...........k
......i.........
..........r.....
l..........rr..l)",
       .type = 4,
       .song = "MUS_CAVE",
       .warps = {{13, 2, "CRAG_1F", 3}, {8, 4, "CRAG_1F", 4}},
       .people = {{"PUSHABLE_BOULDER", 9, 4, 8, {}, "FLAG_HIDE_FALLEN_BOULDER"},
                  {"ITEM_BALL", 2, 6, 8, "bell", "FLAG_HIDE_CAVE_BALL"},
                  {"MINER", 5, 6, 10, "miner", {}, 3, 1},
                  {"GIRL", 12, 5, 9, "brave"}},
       .talk = R"(
onEnter
  check_flag FLAG_SYS_FLASH_ACTIVE
  goto_if 1 @bright
  flash_level 2
bright
  return
bell
  set_flag FLAG_GOT_BELL
  play_fanfare MUS_OBTAIN_KEY_ITEM
  wait_fanfare
  "Under the wicker lay a bell, very dusty./Ding!|{PLAYER} got the BUS BELL!|Somewhere above, somebody says: was that the bus?"
  remove_object VAR_LAST_TALKED
miner
  trainer_battle single TRAINER_MINER_GUS "Who is there? I dropped my lamp in the year..." "Ah. There is my lamp."
  "I heard a ding once. I have been down here to find it ever since. Is it dinner?"
brave
  after FLAG_GOT_BELL -> brave.later
  night -> brave.night
  "I am not afraid of the dark! I have my eyes shut, so I can't see it.|...Who is there?"
  gossip 8 0
brave.later
  "The thing that went ding has gone. Now I am afraid of nothing at all. What was THAT?"
brave.night
  "Up there it is dark as well? Then it has got out!"
)",
       .floor = -1,
       .cave = true,
       .patches = {{13, 2, 1, 1, "LADDER"}, {8, 4, 1, 1, "LADDER"}}},
      {.id = "ISLANDCHAIN_VALLEY",
       .pair = "islands_outdoor",
       .border = SEA,
       .section = "THE ISLANDS",
       .plan = R"(
wwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwyyyyywwwwwwwwwww
wwwwwwwwwyyyy,,,yyyywwwwwwww
wwwwwwwyyy,,,,,,,,,,yywwwwww
wwwwwwyy,,,,,,,,,,TT,yywwwww
wwwwwyy,,,,,,,,,,,TT,,yywwww
wwwwyy,,,,,,,,,,,,,,TT,yywww
wwwwy,,,,,g,,,,,,,,,TT,,ywww
wwwyy,gggggggg,,,,,,,,,,ywww
wwwy,,gggggggg,,,www,,,,yyww
wwyy,,ggggggg,,,wwwww,,,yyww
wwy,,,,,,ggg,,,,wwwww,,,,yww
wyy,,,,,,,,,,,,,,www,,,,,yww
wyy,,,,,,,,,,,,,,,,,,,,,,yww
wyy,TT,,,,,,,,,,,,,,,,,,,yww
wyy,TT,,,,,,,,,,,,,,,,,,yyww
wyy,,,TT,,,,,f.f,,,,,,,,yyww
wwy,,,TT,,,,,,,,,,,,,,,,yyww
wwyyTT,,,,,,,,,,,,,,,,,,ywww
wwwyTT,,,,,,,,,,,,,,,,,yywww
wwwyy,,,,,,s,,,,,,,,,,,yywww
wwPPPPPPP..........RRRRRRRww
wwPPPPPPP,,,,,,,,,,RRRRRRRww
wwwwwwyy,,,,,,,,,,,RRRRRRRww
wwwwwwwyyy,,,,,,,,yRRRRRRRww
wwwwwwwwyyyyyyyyyyy,,,,,,,ww
wwwwwwwwwwwyyyyywwyyyyyyywww
wwwwwwwwwwwwwwwwwwwwwwwwwwww)",
       .type = 3,
       .song = "MUS_ISLANDS",
       .warps = {{24, 24, "ISLANDCHAIN_VALLEY_DEN", 1}},
       .people = {{"DRIVER", 4, 22, 7, "ferry"},
                  {"WOMAN", 12, 12, 2, "woman", {}, 2},
                  {"YOUNGSTER", 22, 17, 1, "boy"},
                  {"MINER", 18, 20, 8, "digger"},
                  {"GENTLEMAN", 8, 5, 2, "guest", {}, 2},
                  {"LADY", 14, 20, 8, "opal", {}, 2, 1},
                  {"BERRY_GIRL", 20, 12, 9, "reed", {}, 4, 1},
                  {"MINER", 23, 20, 8, "sandy", {}, 4, 1},
                  {"BAKER", 11, 24, 8, "cook"}},
       .signs = {{11, 20, "sign"}, {24, 24, "door", 1}},
       .hiddenItems = {{13, 25, "ITEM_NUGGET"}},
       .talk = R"(
onLoad
  check_flag 0x2E3
  goto_if 5 @shut
  set_metatile 24 24 0x358
shut
  return
onFrame
  lock_all
  special CameraSpawn
  move 127 (HURRY_RIGHT,HURRY_RIGHT,HURRY_RIGHT,HURRY_RIGHT,HURRY_RIGHT,HURRY_RIGHT,HURRY_RIGHT,HURRY_RIGHT,HURRY_RIGHT)
  wait_move 127
  wait 30
  move 127 (HURRY_LEFT,HURRY_LEFT,HURRY_LEFT,HURRY_LEFT,HURRY_LEFT,HURRY_LEFT,HURRY_LEFT,HURRY_LEFT,HURRY_LEFT)
  wait_move 127
  special CameraRemove
  set_var VAR_MAP_SCENE_ISLANDCHAIN_VALLEY 1
  release_all
opal
  trainer_battle single TRAINER_RAMBLER_OPAL "I have walked round this isle four hundred times. You are the first thing that is new!" "Four hundred and one, then."
  "It gets shorter every time. Or my legs get longer."
reed
  trainer_battle single TRAINER_GARDENER_REED "That grass is mine! I know, because I combed it." "All tousled. It suits it."
  "The sea waters everything here. Salted. One gets used to the salad."
sandy
  trainer_battle single TRAINER_MINER_SANDY "This is MY rock! There is a door in it, I can feel it in my shovel!" "My shovel has gone quiet."
  "If there is a door, somebody must be able to cut it out. I only dig."
cook
  "Fish soup! It would wake the dead. Sorry: the tired. A bowl?" no -> cook.bye
  play_fanfare MUS_HEAL
  special HealPlayerParty
  wait_fanfare
  set_respawn 4
  "And all of it eaten. The fish will be so proud."
cook.bye
  "It will be here. It has been here since Sunday."
woman
  night -> woman.night
  after FLAG_BUS_CAME -> woman.later
  "We came for a weekend. How is the weather at home? Is there still weather?"
  gossip 13 1
woman.night
  "So many stars! At home we only have the usual ones."
woman.later
  "They say there is a bus now. So we could go home. Or on Sunday. Or in spring."
boy
  after 0x2E3 -> boy.later
  night -> boy.night
  "There is a door in that rock! Only it has no handle, no hinges and no door."
  gossip 2 2
boy.later
  "There IS a door! I knocked. Somebody said that nobody was in."
boy.night
  "I shall watch that rock all night. Wake me if it does anything."
digger
  after 0x2E3 -> digger.later
  night -> digger.night
  "I have dug for treasure on all four sides of that rock. It must be on the fifth."
  gossip 7 3
digger.later
  "Four sides, and I never thought of the INSIDE!"
digger.night
  "I dig by moonlight. The moon can at least hold a lamp still."
guest
  night -> guest.night
  after FLAG_BUS_CAME -> guest.later
  "Do you know when the bus goes back? Not that I am in a hurry. I have only just taken my shoes off."
  gossip 12 4
guest.night
  "Every evening the sea tells the same story. I have never heard the end. It is so restful."
guest.later
  "It does go back? Oh dear. Then I ought to look for my shoes. But not too hard."
sign
  night -> sign.night
  "THE ISLANDS/Please return any sand you find in your shoes."
sign.night
  "THE ISLANDS/Last one to bed switches off the sea."
door
  "A thin line in the rock, and dots beside it:/CUT HERE."
)",
       .wild = {.land = 18,
                .water = 8,
                .onLand = "DEZ_123 15 17, DEZ_127 15, DEZ_012 16, DEZ_123 16, DEZ_127 16, DEZ_012 17, DEZ_070 17, DEZ_123 18, DEZ_127 18, "
                          "DEZ_070 18, DEZ_147 17, DEZ_147 20",
                .onWater = "DEZ_018 20 25, DEZ_065 20 25, DEZ_018 25, SEASTEED 30, DEZ_148 35"}},
      {.id = "ISLANDCHAIN_VALLEY_DEN",
       .pair = "crag",
       .border = CAVE_WALLS,
       .section = "THE ISLANDS",
       .plan = R"(
WWWWWWWWWW
W.k....i.W
W........W
W........W
W.r....r.W
W........W
W........W
WWWWmmWWWW)",
       .type = 4,
       .song = "MUS_CAVE",
       .warps = {{4, 7, "ISLANDCHAIN_VALLEY", 1}, {5, 7, "ISLANDCHAIN_VALLEY", 1}},
       .people = {{"OLD_MAN", 5, 3, 8, "hermit"}},
       .signs = {{2, 1, "mushrooms"}},
       .talk = R"(
onEnter
  set_flag 0x2E3
hermit
  check_flag FLAG_GOT_BICYCLE_BELL
  goto_if 1 @hermit.after
  trainer_battle go_on TRAINER_LEADER_HOLLIS "A visitor! How did you get in? There is no door!|There is now? Oh dear. Then there will be people. I had better frighten you." "I have frightened myself."
  "Here, take this and say I was out."
  give_item ITEM_RARE_CANDY 1
  set_flag FLAG_GOT_BICYCLE_BELL
  set_flag FLAG_BADGE06_GET
  play_fanfare MUS_OBTAIN_ITEM
  wait_fanfare
  "A sweet, wrapped in a bus ticket: SIGHTSEEING, BOTH SIDES."
hermit.after
  night -> hermit.after.night
  "I am out."
hermit.after.night
  "I am still out. At this hour! I shall have a word with myself."
mushrooms
  night -> mushrooms.night
  "Mushrooms, in a row, by size. Somebody has dusted them."
mushrooms.night
  "The mushrooms glow a little. Even the smallest has been allowed to stay up."
)"},
      {.id = "PUZZLE_ISLAND_EXTERIOR",
       .pair = "islands_outdoor",
       .border = SEA,
       .section = "TRIANGLE ISLE",
       .plan = R"(
wwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwww,,,,,,,wwwwwwwwww
wwwwwwww,,,,,,,,,,,,,wwwwwww
wwwwww,,,,f,,,,,,,,,,,wwwwww
wwww,,,,,,,,,,,,,,,,,,fwwwww
www,,,,,,,,yyyyyyyy,,,,,wwww
www,,,,,,yyyyyyyyyyy,,,,TTww
ww,,,,,,yyyyyyyyyyyyy,,,TTww
ww,,,,,,yyyyyyyyyyyyyy,,,,ww
w,,f,,,yyyyyyyyyyyyyyy,,,,,w
w,,,TT,yyyyyyyyyyyyyyyy,,,,w
w,,,TT,yyyyyyyyyyyyyyyy,,,,w
w,,,,,,yyyyyyyyyyyyyyyy,,,,w
w,,,,,,yyyyyyyyyyyyyyyy,,,,w
ww,,,,,,yyyyyyyyyyyyyy,,,,ww
ww,,,,,,,yyyyyyyyyyyy,,,,,ww
www,,,,,s,,yyyyyyyyy,,,,,www
wwwwwPP,,,,,,yyyyy,,,,,wwwww
wwwwwPP,,,,,,,,,,,f,,,wwwwww
wwwwwPPwww,,,,,,,,,wwwwwwwww
wwwwwPPwwwwwwwwwwwwwwwwwwwww
wwwwwPPwwwwwwwwwwwwwwwwwwwww)",
       .type = 3,
       .group = 2,
       .number = 56,
       .song = "MUS_HUSH",
       .people = {{"METEORITE", 15, 12, 8, "rock"},
                  {"GIRL", 15, 9, 8, "nobody", "FLAG_HIDE_ALTFORM"},
                  {"DRIVER", 6, 19, 7, "ferry"},
                  {"SCIENTIST", 22, 14, 9, "scholar"},
                  {"OLD_MAN", 5, 8, 10, "boatman"},
                  {"GENTLEMAN", 9, 18, 9, "ambrose", {}, 3, 1},
                  {"FISHER", 24, 10, 9, "brine", {}, 3, 1}},
       .signs = {{8, 16, "sign"}},
       .talk = R"talk(
rock
  special RockPuzzleTouch
  wait 20
  compare VAR_RESULT 0
  goto_if 1 @rock.home
  compare VAR_RESULT 2
  goto_if 1 @rock.done
rock.home
  "The stone sulks. You took too many steps, it thinks."
rock.done
  clear_flag FLAG_HIDE_ALTFORM
  add_object 2
  "Behind the stone stands something new. It looks a little like everybody."
nobody
  "...|It looks like you. Then it looks like somebody else, and then it makes up its mind."
  set_wild SPECIES_ALTFORM 25 0
  wild_battle
  remove_object 2
ambrose
  trainer_battle double TRAINER_GENTLEMAN_AMBROSE "I came here to be alone with three corners. You make a fourth. Very well: a SQUARE! Two and two!" "A triangle it is." "Two of mine and one of yours: that makes three. I have a triangle already."
  "In the evening I sit in the pointed one. One sees the least, and thinks the most."
brine
  trainer_battle single TRAINER_ANGLER_BRINE "Shh! There is a stone in the sea that has just moved. Or was it the sea? Or YOU?" "It was me."
  "I have caught the same stone twice. It was quite friendly about it."
scholar
  after FLAG_BADGE07_GET -> scholar.after
  "Touch it, and it hops. Follow it by the shortest way, and it hops again. Dawdle, and it goes home.|
   I have studied it for years. It has studied me back. And now I should like to study YOU."
  trainer_battle go_on TRAINER_LEADER_IDA "Stand there. A little to the left. Perfect! Now struggle." "Remarkable. I must write that down."
  set_flag FLAG_BADGE07_GET
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  "I used this for a bookmark: a bus ticket, ANYWHERE. Take it. I know now where I was.|With seven tickets the bus goes to the end of the line."
scholar.after
  night -> scholar.night
  "The stone is thinking. I can tell, because it does nothing."
  gossip 1 2
scholar.night
  "It hops at night, too. One only hears it. Pok."
sign
  "That stone there. It was over there this morning./(Signed: everybody)"
boatman
  night -> boatman.night
  after FLAG_SYS_GAME_CLEAR -> boatman.later
  "I always tie my boat to that big stone. Nothing holds like a big stone!|Have you seen my boat?"
  gossip 6 3
boatman.night
  "I can't see my boat. But I could not see it by day, either."
boatman.later
  "I found her! She was tied to the stone the whole time. It was the stone that was somewhere else."
)talk",
       .ticket = "FLAG_BADGE06_GET"},
      {.id = "BARROW_CLIFF",
       .pair = "nookton_outdoor",
       .border = WOODS,
       .section = "MARKET BARROW",
       .plan = R"(
@@@@@@@@@@@@@@@@@@@@TT
@@@@@@@@@@@@@@@@@@@@TT
@@@@@@@@@@@@@@@@@@@@TT
@@@@@@@@@@@@@@@@@@@@TT
@@@@@@@@@@@@@@@@@@@@TT
@@@@@&@@@@@@@@@@@@@@TT
,,,,,.,,,,ff,,,,,,,,TT
,,,,,.,s,,,,,,,,,b,,TT
....................TT
....................TT
,ff,,,,,,,,,,,,ff,,,TT
,,,,,,,,,,,,,,,,,,,,TT
TTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTT)",
       .type = 3,
       .song = "MUS_CITY",
       .warps = {{5, 5, "BARROW_CLIFF_CAVE", 1}},
       .neighbours = {{"west", "SECOND_TOWN", -2}},
       .people = {{"MINER", 13, 7, 7, "climber"}},
       .signs = {{7, 7, "sign"}, {17, 7, "bench"}},
       .talk = R"(
climber
  night -> climber.night
  after FLAG_BUS_CAME -> climber.later
  "I could climb that. Easily. I only have to finish looking at it."
climber.night
  "In the dark it is no higher than I am."
climber.later
  "There is a bus up there now, they say. Round the back. I have started to look at the back."
sign
  "BARROW CLIFF/Please do not lean on it."
bench
  "From here one sees all of the cliff. It sees you, too."
)"},
      {.id = "BARROW_CLIFF_CAVE",
       .pair = "crag",
       .border = CAVE_WALLS,
       .section = "MARKET BARROW",
       .plan = R"(
WWWWWWWWWWWWWWWW
W55555555555555W
W55555555555555W
WWWWWWWWW/WWWWWW
WW444444444444WW
WW444444444444WW
WW444444444444WW
WWW/WWWWWWWWWWWW
W..............W
W..l........k..W
W..............W
W......mm......W)",
       .type = 4,
       .song = "MUS_CAVE",
       .warps = {{7, 11, "BARROW_CLIFF", 1}, {8, 11, "BARROW_CLIFF", 1}},
       .people = {{"GIRL", 4, 1, 8, "upstairs"}},
       .hiddenItems = {{13, 1, "ITEM_POTION"}},
       .talk = R"(
upstairs
  night -> upstairs.night
  "This is the second floor. There is no third. I have knocked."
upstairs.night
  "Not so loud! The first floor is asleep."
)"},
  };
}

}  // namespace practice::gen3
