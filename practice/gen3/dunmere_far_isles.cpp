// The isles that lie further out: heat, thunder, mist and snow.
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

// The town comes first and its three interiors follow. Their doors are tied by number, counted
// from 1 in the order of the town's warps: the hall returns to 1 at (19, 6), the house to 2 at (9,
// 12) and the healing house to 3 at (30, 12). A new door therefore belongs at the end of that
// list, or the numbers inside the houses must change too. Each interior has two mat cells with the
// same target, while the town's doors lead to warp 1 inside, the left one. The names are plain
// strings, so the compiler won't catch a misspelt map.
std::vector<Place> craterIsle() {
  // Some scripts here lean on each other. The camera goes ten steps up and ten down, so it is back
  // where it began before CameraRemove, and the scene variable is set just before release_all. The
  // clerk turns FLAG_LEGENDARIES_IN_CRATER_CITY on and off, and the fountain sign reads it;
  // answering no leaves it as it was. Basil and Olive each name the other as partner and repeat
  // the other's losing line, so a change to one needs the same change in the other. Saying no to
  // the nurse skips both the healing and set_respawn.
  return {
      {.id = "CRATER_CITY",
       .pair = "general__sun",
       .border = ROCKS,
       .section = "KETTLE CRATER",
       .plan = R"(
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRR,,,,,,,,,,RRRRRRRRRRRRRRR
RRRRRRRRRRRR,,,GGGGGGGGGG,,RRRRRRRRRRRRR
RRRRRRRRRR,,,,,GGGGGGGGGG,,,,RRRRRRRRRRR
RRRRRRRR,,,,,,,GGGGGGGGGG,,,,,RRRRRRRRRR
RRRRRRR,,,,,,,,GGGGDGGGGG,,,,,,RRRRRRRRR
RRRRRR,,,,,,,,,,,,,..,,,,,,,,,,,RRRRRRRR
RRRRRR,,,,,,,,,,,,,..,,,,,,,,,,,,RRRRRRR
RRRRR,,,,,,,,,,,,,,..,,s,,,,KKKKKKRRRRRR
RRRRR,,AAAAA,,,,,,,..,,,,,,,KKKKKKRRRRRR
RRRR,,,AAAAA,,,,,,,..,,,,,,,KKKKKK,RRRRR
RRRR,,,AADAA,,f,,,,..,,,,f,,KKDKKK,RRRRR
RRRR,,,,,.,,,,,,,wwwwww,,,,,,,.,,,,,RRRR
RRR,,,,,,.,,,,,,wwwwwwww,,,,,,.,,,,,RRRR
RRR,,,.........wwwwwwwwww.........,,,RRR
RRR,,,.........wwwwwwwwww.........,,,RRR
RRR,,,,,,,,,,,,,wwwwwwww,,,,,,,,,,,,,RRR
RRR,,,,,,,,,,,s,,,wwww,,,,,,,,,,,,,,,RRR
RRRR,,,,,,,,,,,,,,,..,,,,,,,,,,,,,,,,RRR
RRRR,,,,zz,zz,l,,,,..,,,,l,.b,b.,,,,,RRR
RRRRR,,,,,,,,,,,,,,..,,,,,,.....,,,,RRRR
RRRRRR,,,,,,,,,,,,,..,,,,,,.....,,,RRRRR
RRRRRRR,zz,zz,,,,,,..,,,,,,.....,,,RRRRR
RRRRRRRRR,,,,,,,,,,..,,,,,,,,,,,,RRRRRRR
RRRRRRRRRRR,,,,,,,,..,,,,,,,,,,,RRRRRRRR
RRRRRRRRRRRRR,,,,,,..,,,,,,,,,RRRRRRRRRR
RRRRRRRRRRRRRRR,,......,,,,,RRRRRRRRRRRR
RRRRRRRRRRRRRRRRR......,RRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRRRR......RRRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR
RRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR)",
       .song = "MUS_CRATER",
       .warps = {{19, 6, "CRATER_CITY_HALL", 1}, {9, 12, "CRATER_CITY_HOUSE", 1}, {30, 12, "CRATER_CITY_KIVVET_CENTER_1F", 1}},
       .people = {{"KEEPER", 18, 28, 8, "ferry"},
                  {"GIRL", 14, 16, 2, "girl", {}, 2},
                  {"OLD_MAN", 29, 21, 8, "bather"},
                  {"WOMAN", 10, 21, 2, "seller", {}, 1},
                  {"GENTLEMAN", 24, 19, 9, "gentleman", {}, 4, 1},
                  {"GENTLEMAN", 18, 9, 10, "basil", {}, 2, 1},
                  {"LADY", 21, 9, 9, "olive", {}, 2, 1}},
       .signs = {{23, 9, "hall"}, {14, 18, "water"}},
       .hiddenItems = {{31, 23, "ITEM_REVIVE"}},
       .talk = R"(
onEnter
  set_flag FLAG_WORLD_MAP_SECOND_TOWN
onFrame
  lock_all
  special CameraSpawn
  move 127 (HURRY_UP,HURRY_UP,HURRY_UP,HURRY_UP,HURRY_UP,HURRY_UP,HURRY_UP,HURRY_UP,HURRY_UP,HURRY_UP)
  wait_move 127
  wait 30
  move 127 (HURRY_DOWN,HURRY_DOWN,HURRY_DOWN,HURRY_DOWN,HURRY_DOWN,HURRY_DOWN,HURRY_DOWN,HURRY_DOWN,HURRY_DOWN,HURRY_DOWN)
  wait_move 127
  special CameraRemove
  set_var VAR_MAP_SCENE_CRATER_CITY 1
  release_all
girl
  after FLAG_WEATHERCOCK_TURNS -> girl.later
  "It has not rained since I was born. What is a puddle like?"
girl.later
  "I have met a puddle! There was sky in it. I stepped right into the sky!"
bather
  night -> bather.night
  "I am not asleep. I am being ironed."
bather.night
  "Now I am being aired."
seller
  night -> seller.night
  after FLAG_WEATHERCOCK_TURNS -> seller.later
  "Hot soup! Hot tea! Hot ice!"
seller.night
  "Cold soup! Cold tea! Nobody? By day you all shout for it."
seller.later
  "Umbrellas! Hot umbrellas!"
gentleman
  trainer_battle single TRAINER_GENTLEMAN_ERNEST "A duel, in the shade? There is no shade. A duel!" "I must lie down. On something cold."
  "My hat has boiled over twice this week."
basil
  trainer_battle double TRAINER_GENTLEMAN_BASIL "She wants the window open. I want it shut. You decide!" "A draught!" "We only quarrel in pairs. Wake up a second one, and we go on." "Then it stays as it is. What window, you ask? We have not got that far." TRAINER_RAMBLER_OLIVE "Fresh air at last!"
  "There is no window out here. It is the PRINCIPLE that is shut."
olive
  trainer_battle double TRAINER_RAMBLER_OLIVE "He wants the window shut. In this heat! You there, whose side are you on?" "Fresh air at last!" "Whose side is yours on? You need two of them to have sides." "Nobody's side? How very refreshing. Like a window." TRAINER_GENTLEMAN_BASIL "A draught!"
  "When we have a house, we shall quarrel about the door as well."
hall
  night -> hall.night
  "TOWN HALL/Please wipe your brow."
hall.night
  "TOWN HALL/The sun is out. Back at six."
water
  check_flag FLAG_LEGENDARIES_IN_CRATER_CITY
  goto_if 1 @water.closed
  "THE FOUNTAIN/Open. Warm."
water.closed
  "THE FOUNTAIN/Closed: two very large guests are arguing in it."
)",
       .wild = {.water = 6, .onWater = "DEZ_017 15 20, DEZ_017 20, DEZ_018 20, DEZ_018 25, DEZ_065 25"},
       .weather = 12,
       .ticket = "FLAG_BADGE04_GET"},
      {.id = "CRATER_CITY_HALL",
       .pair = "building__laboratory",
       .border = INDOORS,
       .section = "KETTLE CRATER",
       .plan = R"(
WWWWPWWPWWWW
bb........bb
............
..tttttttt..
............
g..........g
............
.....mm.....)",
       .type = 8,
       .song = "MUS_HELP",
       .warps = {{5, 7, "CRATER_CITY", 1}, {6, 7, "CRATER_CITY", 1}},
       .people = {{"GENTLEMAN", 5, 2, 8, "mayor"}, {"CLERK", 9, 5, 9, "clerk"}},
       .talk = R"(
mayor
  check_flag FLAG_BADGE05_GET
  goto_if 1 @mayor.after
  "Sunshine! Every day! The council has voted on it: nine for, none against, one melted.|
   And yet, between ourselves... do you remember rain?" no -> mayor.sad
  "Tell me about it. Slowly.|...|It comes DOWN? By itself? And nobody has to carry it?|I must be strict. Whoever speaks of rain in this hall has to stand up for it!"
  trainer_battle go_on TRAINER_LEADER_SOLLY "In the name of the sun, the council, and my new hat!" "Carried. By one vote."
  "Take the feather out of my fan. If it can bring some here, I shall close both eyes."
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  set_flag FLAG_BADGE05_GET
  "{PLAYER} has the SUN FEATHER!"
mayor.after
  "I have bought an umbrella. The whole town has been to look at it."
mayor.sad
  "No. Nobody does. Perhaps I made it up."
clerk
  check_flag FLAG_LEGENDARIES_IN_CRATER_CITY
  goto_if 1 @clerk.calm
  "Two guests have booked the fountain: one wants it hotter, the other wetter. Shall I let them in?" no -> clerk.no
  set_flag FLAG_LEGENDARIES_IN_CRATER_CITY
  "Nobody else may bathe until they agree. That may take a few thousand years."
clerk.calm
  "Still arguing. Shall I send them home?" no -> clerk.no
  clear_flag FLAG_LEGENDARIES_IN_CRATER_CITY
  "They have gone. They took the soap."
clerk.no
  "Very wise."
)"},
      {.id = "CRATER_CITY_HOUSE",
       .pair = "building__house",
       .border = INDOORS,
       .section = "KETTLE CRATER",
       .plan = planOf("SEMMETS_HOUSE"),
       .type = 8,
       .song = "MUS_COTTAGE",
       .warps = {{2, 7, "CRATER_CITY", 2}, {3, 7, "CRATER_CITY", 2}},
       .people = {{"WOMAN", 4, 2, 8, "cook"}, {"GIRL", 6, 5, 9, "daughter"}},
       .talk = R"(
cook
  after FLAG_WEATHERCOCK_TURNS -> cook.later
  "I fry the eggs on the doorstep. The hen has moved to the cellar."
cook.later
  "It rained on the doorstep: poached eggs! The hen came up to look."
daughter
  night -> daughter.night
  "The hen got a sun hat for her birthday. She wears it in the cellar. She says it is the thought that counts."
daughter.night
  "The hen says good night at noon. In the cellar you can never be sure."
)"},
      {.id = "CRATER_CITY_KIVVET_CENTER_1F",
       .pair = "building__centre",
       .border = INDOORS,
       .section = "KETTLE CRATER",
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
       .warps = {{6, 9, "CRATER_CITY", 3}, {7, 9, "CRATER_CITY", 3}},
       .people =
           {{"NURSE", 7, 2, 8, "nurse"}, {"MINER", 2, 5, 10, "guest"}, {"LADY", 12, 8, 9, "fainted"}, {"MENTOR", 11, 5, 9, "sparring"}},
       .talk = R"(
nurse
  "Iced tea and a rest for everybody?" no -> nurse.bye
  effect 25
  wait_effect 25
  special HealPlayerParty
  set_respawn 2
  "There we are. Cool as a cellar."
nurse.bye
  "Keep to the walls!"
guest
  night -> guest.night
  "I came up from the mine to cool down. Now I go back down to cool up."
guest.night
  "At night I come up to see what a mine looks like with stars in it."
fainted
  after FLAG_WEATHERCOCK_TURNS -> fainted.later
  "I asked for something cold. They gave me a postcard from FROST HOLM to hold.|It helps. You may have it after me."
fainted.later
  "They sent me a real snowball! It arrived as a damp envelope. I cried. Now it is damper."
)"},
  };
}

// The tickets form a chain with the leaders' feathers. The mayor of CRATER_CITY sets
// FLAG_BADGE05_GET, which is the ticket of RARE_FISHING_ROUTE; the angler there sets 06, the
// ticket of HIDE_AND_SEEK_ISLAND_INTERIOR; the girl there sets 07, the ticket of FROST_HOLM, where
// the builder sets 08. Whoever moves a feather to another isle has to move the ticket as well. The
// warps of FROST_HOLM are numbered too: 1 is the house, 2 the ice chamber and 3 the steel chamber,
// and the chambers name 2 and 3 as their way out. The steel one has no door in the plan, so a
// patch lays a LADDER at (27, 12).
std::vector<Place> outerIsles() {
  // Leaders test their flags from the latest back to the earliest. FLAG_CAUGHT_HIDER and
  // FLAG_FOUND_NOSE stay set after the fight, so if the girl or the builder asked for those before
  // the feather, the fight would begin anew at every talk. The carrot comes from the grandfather
  // in FROST_HOLM_HOUSE, who sets FLAG_FOUND_NOSE once and from then on offers to heal the party
  // instead. The angler remembers nothing between talks: a no to either question means waiting
  // from the start. Two of the scripts use the delimiter talk because they hold a bracket followed
  // by a quote, which would end a plain raw string.
  return {
      {.id = "RARE_FISHING_ROUTE",
       .pair = "general__storm",
       .border = SEA,
       .section = "THUNDER RIVER",
       .plan = R"(
RRRRRRRRwwwwwwwwwwwwwwwwRRRR
RR,,,,,ywwwwwwwwwwwwwwwwy,,R
RRs,,,,,ywwwwwwwwwwwwwwwwy,R
RR,,,,,,ywwwwwwwwwwwwwwwwy,R
RR,f,,,,ywwwwwwwwwwwwwwwwwyR
RRb,,,,,,ywwwwwwwwwwwwwwwwyR
RR,,,,,,ywwwwwwwwwwwwwwwwwyR
RR,,,,,,ywwwwwwwwwwwwwwwwwyR
RR,,,,ywwwwwwwwwwwwwwwwwwwww
RR,,,ywwwwwwwwwwwwwwwwwwwwwR
RR,,,ywwwwwwwwwwwwwwwwwwwwwR
RR,,ywwwwwwwwwwwwwwwwwwwwwyR
RR,ywwwwwwwwwwwwwwwwwwwwwy,R
RR,ywwwwwwwwwwwwwwwwwwwwwy,R
RR,ywwwwwwwwwwwwwwwwwwwwy,,R
RRywwwwwwwwwwwwwwwwwwwwwy,,R
RR,ywwwwwwwwwwwwwwwwwwwy,,,R
RR,ywwwwwwwwwwwwwwwwwwwy,,,R
RR,,ywwwwwwwwwwwwwwwwwwy,,,R
RR,,ywwwwwwwwwwwwwwwwwwwy,,R
RR,,,ywwwwwwwwwwwwwwwwwwy,,R
RR,,,ywwwwwwwwwwwwwwwwwwwy,R
RR,,,,ywwwwwwwwwwwwwwwwwwy,R
RRRRRRRwwwwwwwwwwwwwwwwwwwRR)",
       .type = 3,
       .song = "MUS_ROUTE",
       .people = {{"KEEPER", 3, 6, 10, "ferry"},
                  {"FISHER", 6, 9, 10, "angler"},
                  {"YOUNGSTER", 4, 2, 2, "boy", {}, 1},
                  {"FISHER", 3, 8, 10, "moe", {}, 3, 1}},
       .signs = {{2, 2, "sign"}, {2, 5, "bench"}},
       .talk = R"talk(
moe
  trainer_battle single TRAINER_ANGLER_MOE "The worms are asleep, the fish are awake, and now YOU come!" "Good night to all."
  "I fish with a lamp. They come up to complain."
angler
  check_flag FLAG_BADGE06_GET
  goto_if 1 @angler.after
  "Shh. It is about to bite. Thunder makes them hungry.|Wait with me?" no -> angler.alone
  play_sound SE_THUNDER
  wait 60
  "...|There! No. That was me. A little longer?" no -> angler.alone
  play_sound SE_THUNDER2
  wait 90
  "...|Well. It has not bitten for eleven years. But nobody has ever waited TWICE. Wait... NOW! It bites! All of them bite!"
  trainer_battle go_on TRAINER_LEADER_SETH "Eleven years of fish, all at once! Hold on to something!" "And gone again. What a day. What a DAY."
  "Take the feather off my hook. It is a fly that has given up."
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  set_flag FLAG_BADGE06_GET
  "{PLAYER} has the STORM FEATHER!"
angler.after
  "There are six good places in this river. They change every time somebody finds one."
angler.alone
  "They all go. The rain stays. That is why I like it."
boy
  night -> boy.night
  after FLAG_BADGE06_GET -> boy.later
  "I count from the flash to the bang. Then I know how loud it was."
boy.night
  "At night you can see the flash better. And the boy who is afraid of it. That is me."
boy.later
  "Today the bang came before the flash. I think it wanted to surprise me."
sign
  "THUNDER RIVER/Four hundred and forty-seven puddles, all in one place."
bench
  "WET PAINT/(It has been wet since they painted it.)"
)talk",
       .wild = {.water = 10,
                .onWater = "DEZ_017 15 20, DEZ_018 15, DEZ_077 20, DEZ_031 20, DEZ_077 25",
                .onHook = "FLOPFISH 5, DEZ_017 10, FLOPFISH 10, DEZ_017 15, DEZ_018 15, DEZ_018 20, DEZ_077 20, DEZ_077 25, SEASTEED 25, "
                          "SEASTEED 30"},
       .weather = 5,
       .ticket = "FLAG_BADGE05_GET"},
      {.id = "HIDE_AND_SEEK_ISLAND_INTERIOR",
       .pair = "general__mist",
       .border = SEA,
       .section = "PEEKABOO ISLE",
       .plan = R"(
wwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwyywwwwwwwwwwwww
wwwwwwwwwyyyyyyyyyywwwwwwwww
wwwwwwyyyy,,,,,,,,yyywwwwwww
wwwwwyy,,,,,,,,,,,,,yywwwwww
wwwwyy,,,,,gggggg,,,,yyywwww
wwwyy,,,,gggggggggg,,,,yywww
wwyy,,,ggggggggggggg,,,,yyww
wwy,,,gggggggggggggg,,,,,yyw
wyy,,,gggggggkRkkkRgg,,,,,yw
wyy,f,gggRggkkkkkkkkg,,,,,yw
wyy,,,gggggggkkkkkkgg,,,,,yw
wwy,,,,ggggggkkkkkkg,,,,,yyw
wwy,,,,ggggggRgggggg,,,,,yyw
wwyy,,,,gggggggggggg,,,,yyww
wwyy,,,,,,,,gggggg,,,,,yywww
wwwyyy,,,,,,,,,,,,,,,,yyywww
wwwwyyyy,,,s,,,,l,,,yyywwwww
wwwwwyyyyyyyyPPyyyyyyywwwwww
wwwwwwwwwyyyyPPyyyywwwwwwwww
wwwwwwwwwwwwwPPwwwwwwwwwwwww
wwwwwwwwwwwwwPPwwwwwwwwwwwww)",
       .type = 3,
       .song = "MUS_HUSH",
       .people = {{"KEEPER", 14, 20, 7, "ferry"},
                  {"HIDER", 12, 8, 8, "hider", "FLAG_HIDE_HIDER"},
                  {"GIRL", 18, 17, 8, "girl"},
                  {"OLD_MAN", 19, 5, 8, "resident"},
                  {"CYCLIST", 11, 16, 10, "nora", {}, 4, 1}},
       .signs = {{11, 17, "rules"}, {16, 17, "lamp"}},
       .talk = R"talk(
girl
  check_flag FLAG_BADGE07_GET
  goto_if 1 @girl.after
  check_flag FLAG_CAUGHT_HIDER
  goto_if 1 @girl.gives
  "Best mist of all the isles. You can hide anything in it! I have hidden a friend.|
   Only I have hidden it so well that I can't find it. It rustles every fourth step."
girl.gives
  "You FOUND it! In MY mist!|But there are three more, and they are much better at it. Eyes shut! ...Eyes open!"
  trainer_battle go_on TRAINER_LEADER_POPPY "Boo! And boo! And BOO!" "Found, found and found. Bother!"
  "Then this is yours. I had hidden it behind my ear, and nobody ever looked."
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  set_flag FLAG_BADGE07_GET
  "{PLAYER} has the MIST FEATHER!"
girl.after
  "Now you hide! I count to a hundred thousand."
nora
  trainer_battle double TRAINER_RAMBLER_NORA "Found you! And your friend! Both of you! ...You were not playing? You are now!" "I shall count to ten. Slowly." "Found you! Only you? I always look for two. It saves time."
  "I have been looking for the path since Monday. It plays as well."
hider
  set_var VAR_0x8004 0
  special SetHiderAboveGrass
  "...!|(It looks at you. It looks at the grass. It sighs, and holds up a small white flag.)"
  special DestroyHiderEmergingGrassSprite
  set_flag FLAG_CAUGHT_HIDER
  remove_object VAR_LAST_TALKED
rules
  "RULES/No peeping. No sneezing. No going home for tea."
lamp
  "The lamp is hiding. It stands quite still and hopes."
resident
  night -> resident.night
  after FLAG_BADGE07_GET -> resident.later
  "I am not playing. I live here. People keep finding me and shouting HA."
resident.night
  "At night they search with lanterns. I have put up a sign: NOT HERE, EITHER."
resident.later
  "Nobody has shouted HA at me all day. I must say, I rather miss it. ...Ha?"
)talk",
       .wild = {.land = 10,
                .onLand = "DEZ_104 17, DEZ_016 17, DEZ_104 18, DEZ_016 18, DEZ_009 18, DEZ_104 19, DEZ_063 18, DEZ_016 19, DEZ_063 19, "
                          "DEZ_385 19, DEZ_063 20, DEZ_201 20"},
       .weather = 9,
       .ticket = "FLAG_BADGE06_GET"},
      {.id = "FROST_HOLM",
       .pair = "general__frost",
       .border = SEA,
       .section = "FROST HOLM",
       .plan = R"(
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww
wwwwwwwwwwwww~~~~~~~wwwwwwwwwwwwwwww
wwwwwwwwwww~~~~,,,,~~~~wwwwwwwwwwwww
wwwwwwwww~~~,,,,,,,,,,~~~~wwwwwwwwww
wwwwwwww~~,,,,RRRRRRRR,,,~~~wwwwwwww
wwwwwww~~,,,,,RRRRRRRR,,,,,,~~wwwwww
wwwwww~,,,,,,,RRRORRRR,,,,,,,,~~wwww
wwwww~,,,,,,,,,,,.,,,,,,,,,,,,,~~www
wwww~,TT,,,,TT,s,.,,,,,,TTTT,,,,~~ww
www~,,TT,,,,TT,,,.,,,,,,TTTT,,,,,~ww
ww~~,,,,,,,,,,,,,.,,,,,,,,,,TT,,,~~w
ww~,,,,,,,,,,,,,,.,,,,,,,,,,TT,,,,~w
w~~,,,,,BBBBB,,,,.,,,,,,,,s,,,,,,,~w
w~~,,,,,BBBBB,,,,.,,,,,,,,,,,,,,,,~w
w~,,,,,,BBBBB,,,,.,,,,iiii,,,,,,,,~w
w~~,,,,,BBDBB,,,,.,,iiiiiii,,,,,,,~w
w~~,,,,,,,.........,iiiiiiii,,,,,~~w
w~~,,,,,,,,,,,l,,..iiiiiiiiii,,,,~~w
ww~,TT,,,,,,,,,,,..iiiiiiiiii,,,,~ww
ww~~TT,,,,,,,,,,,..iiiiiiiiii,,,~~ww
www~~,,,TT,,,,,,,..,,iiiiiii,,,~~www
www~~,,,TT,,,,,,,..,,,,iii,,,,~~~www
wwww~~,,,,TT,,,,,..,,,,,,,TT,~~~wwww
wwwww~~,,,TT,,,,,..,,,,,,,TT~~~wwwww
wwwwww~~~,,,,,,,,..,,,~~~~~~~wwwwwww
wwwwwww~~~~,,,,,,..~~~~~~wwwwwwwwwww
wwwwwwwww~~~~~~~~PP~wwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwPPwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwPPwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwPPwwwwwwwwwwwwwwwww)",
       .type = 3,
       .song = "MUS_FROST",
       .warps = {{10, 15, "FROST_HOLM_HOUSE", 1}, {17, 6, "ICE_GOLEM_CHAMBER", 1}, {27, 12, "STEEL_GOLEM_CHAMBER", 1}},
       .people = {{"KEEPER", 18, 27, 9, "ferry"},
                  {"SNOWMAN", 13, 14, 8, "snowman"},
                  {"SNOWMAN", 21, 9, 8, "snowman_two"},
                  {"BERRY_GIRL", 14, 15, 9, "builder"},
                  {"CYCLIST", 28, 15, 9, "skater"},
                  {"YOUNGSTER", 16, 20, 10, "elsie", {}, 3, 1}},
       .signs = {{15, 8, "cave"}, {14, 17, "lamp"}, {26, 12, "hatch"}},
       .hiddenItems = {{24, 18, "ITEM_NUGGET"}, {6, 14, "ITEM_POTION"}},
       .talk = R"(
builder
  check_flag FLAG_BADGE08_GET
  goto_if 1 @builder.after
  check_flag FLAG_FOUND_NOSE
  goto_if 1 @builder.gives
  "Isn't it marvellous? It has snowed for so long that I have built the whole village. Twice.|
   Only the mayor here lacks a nose. I had a carrot. Then I had soup."
builder.gives
  "A NOSE! Oh, look at him. He is so much more himself. He wants to say something. He says... HAVE AT YOU? Oh dear. He means it."
  trainer_battle go_on TRAINER_LEADER_HOLLY "I only translate. He is a little cross about the hat." "He says: well fought. He says it with his eyebrows."
  "This was his hat. It is a feather, really, but he was never vain. Take it, he has a nose now."
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  set_flag FLAG_BADGE08_GET
  "{PLAYER} has the SNOW FEATHER!"
builder.after
  "He says thank you. You have to know him to hear it."
snowman
  check_flag FLAG_FOUND_NOSE
  goto_if 1 @snowman.nose
  "A man of snow. He looks as if he were about to smell something, and then not."
snowman.nose
  "A man of snow, with a fine nose. He smells soup."
snowman_two
  after FLAG_WEATHERCOCK_TURNS -> snowman_two.later
  "A woman of snow. She is waiting for somebody taller."
snowman_two.later
  "A woman of snow. The weather had a day off, and so did she. She looks rested."
elsie
  trainer_battle single TRAINER_SKATER_ELSIE "I can't stop! Out of the way! No, wait, stay there, you will do!" "Thank you. I have been going since breakfast."
  "Stopping is the hard part. The rest is only ice."
skater
  night -> skater.night
  "One push, and you are across. One more, and you are back. What else is there?"
skater.night
  "By moonlight you slide just as far. Only you do not see who with."
hatch
  "An iron lid, older than the snow. It hums. Something down there knows one song."
cave
  "COLD STORE/Please shut the isle behind you."
lamp
  "The lamp wears a hat of snow, and wears it well."
)",
       .wild =
           {.land = 10,
            .onHook =
                "FLOPFISH 5, DEZ_017 5, DEZ_017 10, DEZ_065 15, DEZ_065 20, DEZ_065 20, DEZ_018 20, DEZ_065 25, SEASTEED 25, SEASTEED 30"},
       .weather = 4,
       .patches = {{27, 12, 1, 1, "LADDER"}},
       .ticket = "FLAG_BADGE07_GET"},
      {.id = "FROST_HOLM_HOUSE",
       .pair = "building__house",
       .border = INDOORS,
       .section = "FROST HOLM",
       .plan = planOf("SEMMETS_HOUSE"),
       .type = 8,
       .song = "MUS_COTTAGE",
       .warps = {{2, 7, "FROST_HOLM", 1}, {3, 7, "FROST_HOLM", 1}},
       .people = {{"OLD_MAN", 4, 2, 8, "grandfather"}, {"GIRL", 6, 5, 9, "granddaughter"}},
       .talk = R"(
grandfather
  check_flag FLAG_FOUND_NOSE
  goto_if 1 @grandfather.after
  "In my day we had TWO kinds of snow. White, and the other one.|
   Are you hungry? I have one carrot left. It is a very good carrot." no -> grandfather.later
  set_flag FLAG_FOUND_NOSE
  play_fanfare MUS_OBTAIN_ITEM
  wait_fanfare
  "{PLAYER} got a carrot!|You are not going to eat it? I know that look. It is for the mayor."
grandfather.after
  "I stood model for him, you know. Before my nose got warm.|There is room on the stove. Do yours want to thaw?" no -> grandfather.later
  play_fanfare MUS_HEAL
  special HealPlayerParty
  wait_fanfare
  "Careful, they drip."
grandfather.later
  "It will keep. Everything keeps here."
granddaughter
  after FLAG_FOUND_NOSE -> granddaughter.later
  night -> granddaughter.night
  "Grandfather says the snow used to come up to his chin.|Grandmother says he was sitting down."
granddaughter.later
  "First Grandfather had a carrot. Now the mayor has a nose. Grandmother says that is how one becomes mayor."
granddaughter.night
  "Grandmother says it is bedtime. It has been dark since October!"
)"},
  };
}

}  // namespace

// Gives eight places in a fixed order: the four of the crater, then the three outer isles and the
// house on FROST_HOLM. The two houses share more than a plan: both take it from SEMMETS_HOUSE and
// put their mats at (2, 7) and (3, 7) and their people at (4, 2) and (6, 5), so a change to that
// plan touches both. The order of tests in the small talk matters as well. The seller, the boy and
// the resident ask for night first, so their later lines are heard only by day, while the
// granddaughter asks for the carrot first and then has no night line left.
std::vector<Place> dunmereFarIsles() {
  // These four places keep the positions 0 to 3, with CRATER_CITY at the front. The vector is a
  // local of its own, so it can grow below without touching anything else.
  std::vector<Place> all = craterIsle();
  // Built in full before anything is joined, so the two groups don't depend on each other while
  // they are made. They meet only through names in the data, such as the ticket FLAG_BADGE05_GET,
  // which the mayor in the first group sets.
  std::vector<Place> more = outerIsles();
  // The loop takes each place by plain reference, because std::move on a const one would quietly
  // copy the long plans and scripts instead of moving them. Afterwards the places in more are
  // husks and must not be read; they go when the function ends. The order is kept, so
  // RARE_FISHING_ROUTE lands at position 4 and FROST_HOLM_HOUSE at 7. push_back may move the whole
  // vector to new memory, so no reference into all should be held across this line. If more were
  // empty, all would stay as it is.
  for (Place& place : more) all.push_back(std::move(place));
  // Returned by its bare name, so the vector is moved or built in place; wrapping it in std::move
  // would only rule out the second.
  return all;
}

}  // namespace practice::gen3
