/*
 * Puts together the world of the two Dunmere cartridges as plain data: maps drawn in letters, with
 * their doors, people, signs and scripts. dunmereWorld starts with the home isle, adds the other
 * groups of places, the fair and the shared rooms, and ends with the truck in which the game
 * begins. The parts find each other by name, but doors, people and healing points also by their
 * position in a list, so the order of the rows matters. The scripts tell the story through flags,
 * which a script in one place sets and scripts in others ask for.
 */
#include "practice/gen3/common_talk.hpp"
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

// The home isle, where the game begins.
std::vector<Place> homeIsle() {
  // Coordinates are column and row of the plan, from 0, and the line break that opens a plan is
  // not a row: the town's first warp, at 5, 5, lies on the D of "TT,AADAAm". The last number of a
  // warp is the position of its partner in the other place's list, from 1. So the stairs, third in
  // HOME_HOUSE_1F, are named by the 3 in HOME_HOUSE_2F. A new warp belongs at the end of its list,
  // or the partners must be counted again. The same goes for people: `remove_object 4` in
  // WEATHER_HOUSE means GALE, the fourth.
  return {
      {.id = "HOME_HOUSE_1F",
       .pair = "building__house",
       .border = INDOORS,
       .section = "FAIRWEATHER",
       .plan = R"(
WkkWWoebWW
.kk.T.ebs.
..........
.nrttr....
..rttr...n
.........n
p.........
nn..mm....)",
       .type = 8,
       .warps = {{4, 7, "HOME_TOWN", 1}, {5, 7, "HOME_TOWN", 1}, {8, 1, "HOME_HOUSE_2F", 1}},
       .people = {{"MOTHER", 8, 4, 8, "mother"}, {"YOUNGSTER", 2, 5, 1, "mover"}},
       .signs = {{6, 1, "clock"}},
       .talk = R"(
mother
  after FLAG_SYS_GAME_CLEAR -> mother.home
  check_flag FLAG_WEATHERCOCK_TURNS
  goto_if 1 @mother.proud
  "The removal men have put the kettle in the wardrobe.|Tea all the same?" no -> off
  play_fanfare MUS_HEAL
  special HealPlayerParty
  wait_fanfare
  set_respawn 1
  "Now, which box has the cups?"
off
  "Go and look at the weather. They are proud of it here.|The weather house is the stone one, past the shop."
mother.proud
  "I hung out the washing, and it rained, shone and snowed on it.|It has never been so clean. Tea?" no -> off
  special HealPlayerParty
  set_respawn 1
  "There you are."
mother.home
  "Home again! And the wind with you. All four, I see, they have blown the door open.|Sit. I have found the box with the cups." no -> off
  special HealPlayerParty
  set_respawn 1
  "Now tell me. And begin with the part where you were careful."
mover
  after FLAG_WEATHERCOCK_TURNS -> mover.later
  "One more box! It says FRAGILE. I have put it under the heavy one, so it can't fall."
mover.later
  "The umbrellas were in the very last box. And people say that I have no sense of timing!"
clock
  "The wall clock came in its own box. It ticked all the way, to be polite."
  special wall_clock
)",
       .floor = 1},
      {.id = "HOME_HOUSE_2F",
       .pair = "building__house",
       .border = INDOORS,
       .section = "FAIRWEATHER",
       .plan = R"(
wWb3bWoWWW
w.b4b...S.
........p.
..........
d.....rrr.
d..1..rrr.
........jn
p......znn)",
       .type = 8,
       .warps = {{8, 1, "HOME_HOUSE_1F", 3}},
       .people = {{"ITEM_BALL", 2, 2, 8, "trunk"}, {"DRIVER", 9, 4, 9, "timetable"}},
       .signs = {{3, 5, "screen"}, {3, 1, "ornament"}},
       .talk = R"(
onEnter
  check_flag FLAG_HAS_BEGUN
  goto_if 1 @begun
  set_flag FLAG_HAS_BEGUN
  set_flag FLAG_HIDE_FALLEN_BOULDER
begun
  return
screen
  effect 61
  wait_effect 61
  "One letter, from yourself: DO NOT FORGET THE CAT.|You have no cat. That settles that."
ornament
  "A castle of sand, dry for years. Touch it?" no -> careful
  effect 52
  wait_effect 52
  "It has been wanting to do that since the beach."
careful
  "It looks at you gratefully."
trunk
  "A sea chest, full to the lid with the end of a long voyage.|Open it now? There would be nothing left to sail for." no -> trunk.shut
  "Truly and honestly?" no -> trunk.shut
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
  set_flag FLAG_SYS_KIVNAV_GET
  set_flag FLAG_RUNNING_SHOES
  give_coins 500
  give_item ITEM_COIN_CASE 1
  give_item ITEM_MACH_BIKE 1
  give_item ITEM_WATERING_CAN 1
  give_item ITEM_OLD_ROD 1
  give_item ITEM_SUPER_ROD 1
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
  "Well. That was a calm crossing."
trunk.shut
  "The chest stays shut. It smells of tar, and a little of relief."
)",
       .floor = 2},
      {.id = "HOME_TOWN",
       .pair = "general__isles",
       .border = SEA,
       .section = "FAIRWEATHER",
       .plan = R"(
TTTTTTTTTT..TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTT..TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT
TT,AAAAA,,..,,MMMMMM,,,,,,GGGGGG,b,,BBBBB,,,TT
TT,AAAAA,,..,,MMMMMM,,,,,,GGGGGG,,,,BBBBB,o,TT
TT,AAAAA,,..,,MMMMMM,,,,,,GGGGGG,,,,BBBBB,,,TT
TT,AADAAm,..,,MMDMMMl,,,,,GGDDGG,,,,BBDBB,o,TT
TT,,,...................................,,,,TT
TT,,s,,,,,..,,,,s,,,s,,,,,,,,,,,,ww,,,,,,,f,TT
TT,,,,,ff,..,,,^^^,,,,,,,iii,wwwwwwwwww,,,f,TT
TT,jjj,,,,..,,,^^^,,,,,r,iiiwwwwwwwwwwww,,,fTT
TT,jjj,gg,..,,,,,,,,,,,,l,,,,,wwwwwwww,,,,,,TT
TT,jjj,gg,..nnnnnnnn,,,,,,,,,,,,,,,,,,,,,,,,TT
yy,,,,,,,,yyyyyyyyyyyyyyyyyyyyPPyyyyyyyyyyyyyy
wwww~~yyyyyyyyyyyp~wwwwwwwwwwwPPwwwwwwwwwwwwww
wwwww~~yyyyddyyy~~wwwwwwwwwwwwPPwwwwwwwwqwwwww
wwwwwwwwwwwwwwwwwwwwqwwwwwwwwwPPwwwwwwwwwwwwww
wwwwwqwwwwwwwwwwwwwwwwwwwwwwwwPPwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww)",
       .song = "MUS_FAIRWEATHER",
       .warps = {{5, 5, "HOME_HOUSE_1F", 1},
                 {16, 5, "HOME_TOWN_MART", 1},
                 {19, 7, "FAIR", 1},
                 {29, 5, "WEATHER_HOUSE", 2},
                 {28, 5, "WEATHER_HOUSE", 1},
                 {38, 5, "NEIGHBOURS_HOUSE", 1}},
       .neighbours = {{"north", "MEADOW"}},
       .people = {{"BERRY_GIRL", 14, 7, 2, "weather_girl", {}, 2},
                  {"FISHER", 9, 14, 8, "fisher"},
                  {"ROCK_SMASH_ROCK", 19, 9, 8, "rock", "FLAG_HIDE_TOWN_ROCK"},
                  {"CUT_TREE", 18, 10, 8, "tree", "FLAG_HIDE_TOWN_TREE"},
                  {"KEEPER", 31, 15, 9, "ferry"},
                  {"BAKER", 27, 10, 8, "ice_man"},
                  {"GIRL", 40, 8, 8, "jumper"},
                  {"BERRY_SOIL", 43, 10, 8, "berries", {}, 1, 0, 1},
                  {"YOUNGSTER", 21, 8, 8, "hidden_boy", {}, 1, 0, 0, "tree_disguise"},
                  {"PUSHABLE_BOULDER", 39, 11, 8, "boulder"},
                  {"WEATHERCOCK", 24, 5, 8, "cock"},
                  {"GENTLEMAN", 34, 7, 4, "crosser", {}, 3}},
       .signs =
           {{4, 7, "home"}, {16, 7, "shop"}, {20, 7, "fair"}, {33, 2, "bench"}, {20, 5, "lamp"}, {42, 3, "fruit"}, {42, 5, "hole_in_tree"}},
       .hiddenItems = {{12, 13, "ITEM_NUGGET"}, {42, 9, "ITEM_POTION"}},
       .stepTriggers = {{10, 2, {}, 0, {}, 2}, {11, 2, {}, 0, {}, 2}, {10, 7, {}, 0, {}, 1}, {11, 7, {}, 0, {}, 1}},
       .talk = R"(
onEnter
  special SafariLeave
  set_flag FLAG_WORLD_MAP_HOME_TOWN
  check_flag FLAG_WEATHERCOCK_TURNS
  goto_if 5 @weather.as_ever
  random 4
  copy_var VAR_TEMP_3 VAR_RESULT
  compare VAR_TEMP_3 0
  call_if 1 @weather.rain
  compare VAR_TEMP_3 1
  call_if 1 @weather.snow
  compare VAR_TEMP_3 2
  call_if 1 @weather.clouds
weather.as_ever
  return
weather.rain
  set_weather 3
  apply_weather
  return
weather.snow
  set_weather 4
  apply_weather
  return
weather.clouds
  set_weather 1
  apply_weather
  return
weather_girl
  rain -> weather_girl.rain
  check_flag FLAG_WEATHERCOCK_TURNS
  goto_if 1 @weather_girl.happy
  "Fairweather has three kinds of sunshine.|You get used to the third."
weather_girl.rain
  "It comes from UP THERE! Did you know? Why did nobody tell me?"
weather_girl.happy
  "It rained on me! On ME! I have waited all my life!"
fisher
  night -> fisher.night
  after FLAG_WEATHERCOCK_TURNS -> fisher.later
  "The tide goes out to think. Then it comes back and says nothing."
fisher.night
  "At night the sea is a sound with a smell."
fisher.later
  "Now the tide brings news from eight isles. It still says nothing. But it looks as if it could."
rock
  check_move 249
  compare VAR_RESULT 6
  goto_if 1 @rock.whole
  "The rock has a crack in it. Give it a knock?" no -> rock.whole
  effect_arg 0 VAR_RESULT
  effect 37
  wait_effect 37
  remove_object VAR_LAST_TALKED
rock.whole
  "It is a rock, and means to stay one."
tree
  check_move 15
  compare VAR_RESULT 6
  goto_if 1 @tree.whole
  "A sapling bars the way. Snip it?" no -> tree.whole
  effect_arg 0 VAR_RESULT
  effect 2
  wait_effect 2
  remove_object VAR_LAST_TALKED
tree.whole
  "A thin little tree with large plans."
boulder
  check_move 70
  compare VAR_RESULT 6
  goto_if 1 @boulder.firm
  "A round one. Somebody strong could give it a push. Ask for help?" no -> boulder.firm
  effect_arg 0 VAR_RESULT
  effect 40
  wait_effect 40
  set_flag FLAG_SYS_USE_STRENGTH
  "Now it rolls if you only frown at it."
boulder.firm
  "It will not budge. It has only just sat down."
ice_man
  night -> ice_man.night
  after FLAG_WEATHERCOCK_TURNS -> ice_man.later
  "Careful! I dropped the ice. All of it. It is still very good ice, if you lie down."
ice_man.night
  "I let it lie overnight. Ice is freshest in the morning."
ice_man.later
  "It snowed, and nobody could tell which of it was my fault. A wonderful day."
jumper
  move VAR_LAST_TALKED (JUMP_RIGHT,JUMP_LEFT)
  wait_move VAR_LAST_TALKED
  "Higher every day! Yesterday I saw over the hedge.|Behind it is another hedge."
berries
  after FLAG_WEATHERCOCK_TURNS -> berries.later
  "A bush with one berry. It is being very brave about it."
berries.later
  "There are two berries now. They are being brave together."
hidden_boy
  "How did you find me? I am a bush!|I have been a bush since Thursday."
cock
  check_flag FLAG_WEATHERCOCK_TURNS
  goto_if 1 @cock.turns
  "The old weathercock, taken down for repairs.|Somebody has plucked it: eight feathers are missing."
cock.turns
  "It turns, and whatever the weather is doing, it does there next."
crosser
  after FLAG_WEATHERCOCK_TURNS -> crosser.later
  "Three bridges. Low for ducks, middling for me, high for hats. I am saving up for a hat."
crosser.later
  "I have a hat now! It rained into it at once. The high bridge it is."
home
  "Somebody has painted your name on the post. It is spelt almost right."
fair
  "THE FAIR/Straight through the arch. It is bigger inside. It is mostly outside."
shop
  after FLAG_WEATHERCOCK_TURNS -> shop.later
  "SHOP/Umbrellas half price while it is dry."
shop.later
  "SHOP/Umbrellas full price. You had your chance."
bench
  night -> bench.night
  "IN MEMORY OF A LONG SIT-DOWN"
bench.night
  "Two owls sit on the bench. They are in memory of nobody. They just like it."
lamp
  night -> lamp.night
  "The lamp is lit at noon, so that nobody forgets where it stands."
lamp.night
  "The lamp is lit at night as well. It does not want to be thought lazy."
fruit
  "Ripe fruit, and a note: ASK THE WASPS."
hole_in_tree
  "There is room in this tree for somebody with a secret. Look inside?" no -> tree.later
  effect 26
  wait_effect 26
  "Empty. But nicely kept."
tree.later
  "Secrets keep."
)",
       .patches = {{19, 7, 1, 1, "CAVE_DOOR"},
                   {31, 8, 1, 3, "BRIDGE_OVER_POND_LOW"},
                   {34, 6, 1, 1, "NORMAL", BANK},
                   {34, 7, 1, 1, "BRIDGE_OVER_POND_MED", ON_BRIDGE},
                   {34, 8, 1, 2, "BRIDGE_OVER_POND_MED", BRIDGE},
                   {34, 10, 1, 1, "BRIDGE_OVER_POND_MED", ON_BRIDGE},
                   {34, 11, 1, 1, "NORMAL", BANK},
                   {37, 7, 1, 1, "NORMAL", BANK},
                   {37, 8, 1, 1, "BRIDGE_OVER_POND_HIGH", ON_BRIDGE},
                   {37, 9, 1, 1, "BRIDGE_OVER_POND_HIGH", BRIDGE},
                   {37, 10, 1, 1, "BRIDGE_OVER_POND_HIGH", ON_BRIDGE},
                   {37, 11, 1, 1, "NORMAL", BANK}}},
      {.id = "HOME_TOWN_MART",
       .pair = "building__shop",
       .border = INDOORS,
       .section = "FAIRWEATHER",
       .plan = planOf("TOWN2_MART"),
       .type = 8,
       .song = "MUS_SHOP",
       .warps = {{3, 7, "HOME_TOWN", 2}, {4, 7, "HOME_TOWN", 2}},
       .people = {{"CLERK", 0, 5, 10, "clerk"}, {"OLD_MAN", 5, 5, 7, "shopper"}, {"BERRY_GIRL", 7, 2, 9, "browser"}},
       .talk = R"(
clerk
  after FLAG_BADGE04_GET -> clerk.more
  "Dry goods, wet goods. What may it be?"
  open_mart [ITEM_KIV_BALL,ITEM_POTION,ITEM_ANTIDOTE,ITEM_REVIVE,ITEM_REPEL,ITEM_ESCAPE_ROPE,ITEM_RARE_CANDY,ITEM_WATER_STONE,ITEM_HP_UP] item
  "Mind the puddle!"
clerk.more
  "Four feathers! For such a hat we have better things at the back."
  open_mart [ITEM_KIV_BALL,ITEM_GREAT_BALL,ITEM_POTION,ITEM_SUPER_POTION,ITEM_ANTIDOTE,ITEM_FULL_HEAL,ITEM_REVIVE,ITEM_REPEL,ITEM_ESCAPE_ROPE,ITEM_RARE_CANDY,ITEM_WATER_STONE,ITEM_HP_UP] item
  "Mind the puddle!"
shopper
  after FLAG_WEATHERCOCK_TURNS -> shopper.later
  "I bought an umbrella once. It never rained again.|They would like me to give it back."
shopper.later
  "It rained, and I had an umbrella! I was so pleased that I forgot to open it."
browser
  night -> browser.night
  check_flag FLAG_WEATHERCOCK_TURNS
  goto_if 1 @browser.after
  "I only came in to get out of the weather. Then I remembered that we have none."
browser.night
  "I asked for something against the dark. They showed me a lamp. So simple!"
browser.after
  "I need boots! A real person with a real puddle needs real boots! Do I look calm?"
)"},
      {.id = "WEATHER_HOUSE",
       .pair = "building__laboratory",
       .border = INDOORS,
       .section = "FAIRWEATHER",
       .plan = R"(
WWWWWPPWWWWWWW
cc..........bb
..............
.tt........tt.
..............
.g..j....j..g.
..............
..............
p............p
......mm......)",
       .type = 8,
       .song = "MUS_LABORATORY",
       .warps = {{6, 9, "HOME_TOWN", 5}, {7, 9, "HOME_TOWN", 4}},
       .people = {{"MENTOR", 6, 3, 8, "keeper"},
                  {"SCIENTIST", 10, 4, 2, "helper", {}, 2},
                  {"GIRL", 3, 7, 1, "apprentice"},
                  {"SECOND", 4, 4, 10, "gale", "FLAG_HIDE_RIVAL_AT_HOME"}},
       .signs = {{5, 0, "map"}, {6, 0, "map"}},
       .talk =
           rivalTalk(
               "duel", "friendly", "FIRST",
               "I wanted to chase it out! I was just about to! I am GALE from next door, and I am quicker than you. Look, I have one, too!",
               "That was a breeze. A mere breeze!", "Whoosh! Did you see that?") +
           R"talk(
duel.then
  special HealPlayerParty
  "Eight feathers, was it? I shall blow round the isles and have all eight before supper!"
  fade 1 0
  remove_object 4
  fade 0 0
  "That was GALE. The door has never been shut since they moved in.|LONG MEADOW is just up the road. After that the ferry sails from the jetty: each feather shows it the way to the next isle."
gale
  "I am GALE. I live next door. And upstairs. And sometimes on the roof."
keeper
  check_flag FLAG_WEATHERCOCK_TURNS
  goto_if 1 @keeper.after
  check_flag FLAG_GOT_STARTER
  goto_if 1 @keeper.count
  "Aha! New people! New shoes, too. Good.|I look after the weather. Or I did. A gale took our weathercock and plucked it.|
   Now no weather knows where to go. Each has sat down on an isle and will not get up.|
   Eight isles, eight feathers. I would fetch them, but I have a cold. And a cough. And... what was that?|
   There is something in my washing! It has got my good sock! Quick, take one of these and chase it out! Which one?"
  choose [EMBRUIN,DRIZZREW,THISTOLIN] 1 1 0 1
  copy_var VAR_OWN_STARTER VAR_RESULT
  compare VAR_OWN_STARTER 0
  call_if 1 @give.fire
  compare VAR_OWN_STARTER 1
  call_if 1 @give.water
  compare VAR_OWN_STARTER 2
  call_if 1 @give.grass
  first_battle
  special HealPlayerParty
  set_flag FLAG_GOT_STARTER
  set_flag FLAG_SYS_KIVVET_GET
  set_flag FLAG_SYS_KIVDEX_GET
  set_flag FLAG_SYS_KIVNAV_GET
  set_flag FLAG_RUNNING_SHOES
  play_fanfare MUS_OBTAIN_KEY_ITEM
  wait_fanfare
  give_item ITEM_KIV_BALL 5
  "My sock! It only wanted to be hung out with the others, poor thing.|Keep your new friend. It likes you. It has not liked anybody since breakfast.|
   And here is my KIVNAV. All the isles are in it, and people who want to lose a second time call there."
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
keeper.count
  call @count
  compare VAR_TEMP_2 8
  goto_if 1 @keeper.all
  string 1 number VAR_TEMP_2
  "Feathers: {STRVAR1} of eight.|Whoever is proudest of the weather has one. They put them in their hats."
count
  set_var VAR_TEMP_2 0
  check_flag FLAG_BADGE01_GET
  call_if 1 @count.one
  check_flag FLAG_BADGE02_GET
  call_if 1 @count.one
  check_flag FLAG_BADGE03_GET
  call_if 1 @count.one
  check_flag FLAG_BADGE04_GET
  call_if 1 @count.one
  check_flag FLAG_BADGE05_GET
  call_if 1 @count.one
  check_flag FLAG_BADGE06_GET
  call_if 1 @count.one
  check_flag FLAG_BADGE07_GET
  call_if 1 @count.one
  check_flag FLAG_BADGE08_GET
  call_if 1 @count.one
  return
count.one
  add_var VAR_TEMP_2 1
  return
keeper.all
  "Eight! Hand me the glue. No, that is the honey. The other one.|There. Now everybody hold on to something."
  play_sound SE_THUNDER
  wait 40
  play_sound SE_RAIN_STOP
  wait 40
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  set_flag FLAG_WEATHERCOCK_TURNS
  "Hear that? All the weathers got up at once. And now they queue!|
   Whenever you come home now, another one will be there, and it will say thank you.|
   Only... it does not turn by itself. Somebody has to blow. And the FOUR WINDS sit in their house and sulk.|
   The ferry knows the way now. Take something warm along. And something cool. And an umbrella. And a hat."
keeper.after
  after FLAG_SYS_GAME_CLEAR -> keeper.home
  "Four winds, one after the other! I would go myself, but I have just sat down."
keeper.home
  "I have given the weather the afternoon off. It went to the beach."
helper
  night -> helper.night
  after FLAG_WEATHERCOCK_TURNS -> helper.later
  "I measure the wind. Today it is this long."
helper.night
  "At night the wind is shorter. It curls up."
helper.later
  "The wind will not lie still for me now. About from here to the cake, I should say."
apprentice
  after FLAG_WEATHERCOCK_TURNS -> apprentice.later
  "When I grow up I want to be a cold front."
apprentice.later
  "I have been promoted. I am a light breeze from the west!"
map
  "A MAP OF THE WEATHER/Sun on the meadow. Ash on CINDER HOLM. Fog on the SOUND. Snow on FROST HOLM.|
   A storm on the river, mist on the isle that hides, heat in the crater. On the long road it can't decide."
  special region_map
)talk"},
      {.id = "NEIGHBOURS_HOUSE",
       .pair = "building__house",
       .border = INDOORS,
       .section = "FAIRWEATHER",
       .plan = planOf("SEMMETS_HOUSE"),
       .type = 8,
       .warps = {{2, 7, "HOME_TOWN", 6}, {3, 7, "HOME_TOWN", 6}},
       .people = {{"LADY", 4, 2, 1, "lady"}, {"OLD_MAN", 5, 5, 9, "husband"}},
       .talk = R"(
lady
  after FLAG_WEATHERCOCK_TURNS -> lady.later
  "You are the new ones! I baked a cake to welcome you.|Then I was so pleased that I ate it. Have you met our GALE? You will. One always does."
lady.later
  "I baked a cake for the rain. They both went soft. It was very moving."
husband
  after FLAG_WEATHERCOCK_TURNS -> husband.later
  night -> husband.night
  "Forty years I have kept a diary of the weather here.|SUNNY. SUNNY. SUNNY. There was a cloud once. I drew it."
husband.later
  "SUN. RAIN. SNOW. HAIL. I need another diary! I need another PENCIL!"
husband.night
  "I write it down at bedtime. DARK, I write. One has to be exact."
)"},
      {.id = "MEADOW",
       .pair = "general__isles",
       .border = WOODS,
       .section = "LONG MEADOW",
       .plan = R"(
TTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTT
TT,,,,,,,,..,,,,,,,,,,TT
TT,kkkkk,,..,,ggggggg,TT
TT,kkkkk,,..,,ggggggg,TT
TT,kkkkk,,..,,ggggggg,TT
TT,,,,,,,,..,,,,,,,,,,TT
TTvvvvvvvv..vvvvvvvvvvTT
TT,,,,,,,,..,,,,,,,,,,TT
TT,jjjjj,,..,,www~~,,,TT
TT,jjjjj,s..,,wwwww~,,TT
TT,jjjjj,,..,,www~~,,,TT
TT,,ff,,,,..,,,,ff,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,jj,,,,,..,,,,,kkk,,TT
TT,jj,,,,,..,,,,,kkk,,TT
TT,,,,,,,,..,ff,,,,,,,TT
TT,,ff,,,,..,,,,,,,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,,,,kk,..,,ww~,,,,,TT
TT,,,,,kk,..,,www~,,f,TT
TT,,,,,,,,..,,,~~,,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,,,f,,,..,,,,jjj,,,TT
TT,,,,,,,,..,,f,jjj,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,kkkk,,..,,,,,,,f,,TT
TT,,kkkk,,..,,,,,,,,,,TT
TT,f,,,,,,..,,,,,,,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,,ww~,,..,,,,,,kk,,TT
TT,,wwww~,..,,,,,,kk,,TT
TT,,,~~,,,..,,,,,,,,,,TT
TT,f,,,,,,..,,ff,,,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,,,,,f,..,,jj,,f,,,TT
TT,,,,,,,,..,,jj,,,,,,TT
TT,jjj,,,,..,,,,,,,,,,TT
TT,jjj,,,,..,,,,,,,,,,TT
TT,,,,,f,,..,kk,,,,,,,TT
TT,,,,,,,,..,kk,,,,f,,TT
TT,,,ff,,,..,,,,,,,,,,TT
TT,,,,,,,,..,,,ff,,,,,TT
TT,,,,kk,,..,,,,,,jj,,TT
TT,,,,kk,,..,,,,,,jj,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,jj,,,,,..,,,,,kkk,,TT
TT,jj,,,,,..,,,,,kkk,,TT
TT,,,,,,,,..,ff,,,,,,,TT
TT,,ff,,,,..,,,,,,,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,,,,kk,..,,ww~,,,,,TT
TT,,,,,kk,..,,www~,,f,TT
TT,,,,,,,,..,,,~~,,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,,,f,,,..,,,,jjj,,,TT
TT,,,,,,,,..,,f,jjj,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,kkkk,,..,,,,,,,f,,TT
TT,,kkkk,,..,,,,,,,,,,TT
TT,f,,,,,,..,,,,,,,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,,ww~,,..,,,,,,kk,,TT
TT,,wwww~,..,,,,,,kk,,TT
TT,,,~~,,,..,,,,,,,,,,TT
TT,f,,,,,,..,,ff,,,,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,,,,,f,..,,jj,,f,,,TT
TT,,,,,,,,..,,jj,,,,,,TT
TT,jjj,,,,..,,,,,,,,,,TT
TT,jjj,,,,..,,,,,,,,,,TT
TT,,,,,f,,..,kk,,,,,,,TT
TT,,,,,,,,..,kk,,,,f,,TT
TT,,,ff,,,..,,,,,,,,,,TT
TT,,,,,,,,..,,,ff,,,,,TT
TT,,,,kk,,..,,,,,,jj,,TT
TT,,,,kk,,..,,,,,,jj,,TT
TTTTTTTTTT..TTTTTTTTTTTT
TTTTTTTTTT..TTTTTTTTTTTT)",
       .type = 3,
       .song = "MUS_MEADOW",
       .neighbours = {{"south", "HOME_TOWN"}},
       .people = {{"YOUNGSTER", 13, 6, 8, "boy", {}, 3, 1},
                  {"GIRL", 8, 12, 2, "girl", {}, 2},
                  {"MENTOR", 6, 6, 8, "shepherd"},
                  {"WOMAN", 19, 2, 8, "carer"},
                  {"BERRY_GIRL", 20, 13, 9, "feeder"},
                  {"GIRL", 8, 8, 10, "anne", {}, 4, 1},
                  {"GENTLEMAN", 13, 13, 9, "ranger"}},
       .signs = {{9, 10, "meadow"}},
       .hiddenItems = {{4, 4, "ITEM_ANTIDOTE"}},
       .talk = std::string(DAYCARE_TALK) + R"(
shepherd
  check_flag FLAG_BADGE01_GET
  goto_if 1 @shepherd.after
  "Shh. I am counting my clouds. They are the best-behaved clouds of all the isles.|
   You there! You have young eyes. That one over the tree: what does it look like?"
  choose [A SHEEP,A TEAPOT,A CLOUD] 1 1 0 1
  compare VAR_RESULT 2
  goto_if 1 @shepherd.right
  "So thought I! For twenty years! And then I looked again."
  goto @shepherd.gives
shepherd.right
  "A cloud! At last somebody who sees them for what they are!"
  goto @shepherd.gives
shepherd.gives
  set_var VAR_0x8004 35
  special RoamerRelease
  "Oh! One of them has run away while we talked. It never stays anywhere.|If you meet it: supper is ready.|
   But the others! Can you keep up with them? Watch. I whistle, and they come down."
  trainer_battle go_on TRAINER_LEADER_EWAN "Here, here, here! Heel!" "They went up again. They do that."
  "Take this feather. It fell out of the sky, and I said to myself: that is not one of mine."
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  set_flag FLAG_BADGE01_GET
  "{PLAYER} has the CLOUD FEATHER!"
shepherd.after
  "Eleven, twelve... now I have counted you. Stand still next time."
anne
  trainer_battle single TRAINER_KITE_GIRL_ANNE "I have let out all the string. My kite is on the next isle. It says you are next!" "It is coming home."
  "My brother says there is always wind. I say there is always string."
boy
  trainer_battle single TRAINER_KITE_BOY_PIP "There is wind! There is always wind! Fight me!" "Too much wind."
  "Less wind would have been fairer."
girl
  night -> girl.night
  after FLAG_WEATHERCOCK_TURNS -> girl.later
  "The tall grass tickles. The long grass asks questions."
girl.night
  "The long grass asks its questions at night, too. It whispers them."
girl.later
  "A cloud came down and asked me the way. Up, I said."
ranger
  night -> ranger.night
  check_item ITEM_KIVBLOCK_CASE 1
  compare VAR_RESULT 0
  goto_if 5 @ranger.again
  "SAFARI! That is what I call the meadow on my days off. Thirty balls, six hundred steps, and nobody fights.|One brings biscuits. Here is a tin, and these are two sorts of berries."
  give_item ITEM_KIVBLOCK_CASE 1
  give_item ITEM_HOTBERRY 2
  give_item ITEM_SWEETBERRY 2
  -> ranger.again
ranger.again
  "What shall it be?"
  choose [BAKE,SAFARI,NEITHER] 1 1 0 0
  copy_var VAR_TEMP_3 VAR_RESULT
  compare VAR_TEMP_3 0
  goto_if 1 @ranger.bakes
  compare VAR_TEMP_3 1
  goto_if 1 @ranger.safari
  "Neither! I shall write that down. It is the most popular one."
ranger.bakes
  "Mind the oven. It is the sun, and a stone."
  special berry_blender
ranger.safari
  after FLAG_SYS_SAFARI_MODE -> ranger.inside
  special SafariEnter
  "Then look around. Throw balls, throw biscuits, or just go nearer. They can't decide either."
ranger.inside
  "You are in the middle of it! If you have had enough: RETIRE, says your menu."
ranger.night
  "At night the safari is closed. The animals have people to watch."
feeder.post
  "The fence post is free! A biscuit on it?" no -> feeder.waits
  special FillSafariFeeder
  "Whoever comes will find a clean post, and perhaps a biscuit."
feeder.waits
  "It is a patient post."
feeder
  check_flag FLAG_SYS_SAFARI_MODE
  goto_if 1 @feeder.post
  night -> feeder.night
  after FLAG_WEATHERCOCK_TURNS -> feeder.later
  "I put biscuits on the fence post, and half the meadow comes to tea.|The other half comes for the post."
feeder.night
  "At night the biscuits go all by themselves. One hears them leave: crunch, crunch."
feeder.later
  "It rained on the biscuits. It turns out that half the meadow has no teeth."
meadow
  night -> meadow.night
  "LONG MEADOW/Please do not mow the residents."
meadow.night
  "LONG MEADOW/The residents are asleep. Graze quietly."
)",
       .wild = {.land = 20,
                .water = 4,
                .onLand = "DEZ_007 3 4, DEZ_009 3 4, DEZ_011 4, DEZ_009 4, DEZ_011 4, DEZ_007 5, DEZ_009 5, DEZ_011 5, DEZ_013 5, DEZ_007 "
                          "5, DEZ_009 5, DEZ_015 6",
                .onWater = "DEZ_017 5 10, DEZ_017 5 10, DEZ_017 10 15, DEZ_018 15, DEZ_018 20",
                .onHook = "DEZ_017 5, DEZ_017 5 10, DEZ_017 10, DEZ_017 10 15, DEZ_018 15, DEZ_017 15, DEZ_018 15 20, DEZ_018 20, DEZ_018 "
                          "25, DEZ_018 30"},
       .weather = 1},
  };
}

// The truck in which the player arrives: in the dark, between the boxes.
Place truck(const std::string& home) {
  // The first ride runs by itself: onFrame plays the noises, turns the mover round and goes on to
  // mover.lift, which warps the player upstairs. There HOME_HOUSE_2F sets FLAG_HAS_BEGUN when
  // entered, so on a later visit onFrame ends at once, and the player leaves by talking to the
  // mover, through the same mover.lift. `home` is pasted into the script as it is: with
  // "TN_HOME_HOUSE_2F" the line reads "warp TN_HOME_HOUSE_2F 255 6 6". It therefore has to be the
  // full name of the map, prefix included.
  return {.id = "TRUCK",
          .pair = "building__house",
          .border = INDOORS,
          .section = "FAIRWEATHER",
          .plan = R"(
WWWWWWWW
nnwn.nnn
n..n...T
nn......
n....nnn
nnn..nnn)",
          .type = 8,
          .people = {{"YOUNGSTER", 4, 5, 7, "mover"}},
          .signs = {{7, 2, "television"}, {2, 1, "wardrobe"}},
          .talk = R"(
onFrame
  set_var VAR_MAP_SCENE_TRUCK 1
  after FLAG_HAS_BEGUN -> onFrame.later
  lock_all
  "The engine coughs twice and is quiet. Outside there are gulls."
  play_sound SE_TRUCK_DOOR
  wait_sound
  face_object 1 2
  wait 20
  "“One more box! FRAGILE, it says. And it has shoes on.”"
  play_sound SE_TRUCK_UNLOAD
  wait_sound
  -> mover.lift
onFrame.later
  end
mover
  "You want to be carried again? Up we go!"
  -> mover.lift
mover.lift
  warp )" + home + R"( 255 6 6
television
  "It shows the dark inside of a truck. The picture is very good."
wardrobe
  "THIS WAY UP, says the wardrobe, and points at the floor."
)"};
}

}  // namespace

// `older` changes two things: the prefix of the names and what dunmereChambers builds. The rest is
// the same in both cartridges, so a change to the home isle or the fair shows up in both. The
// steps in between are not free to move: the tent and the games need the number of the fair's
// warps, and the truck has to come last.
World dunmereWorld(bool older) {
  // The names of the maps stand here without the prefix, unlike the one handed to truck below. The
  // start is a free spot upstairs: row 6 of that plan is "........jn", and column 6 is one of its
  // dots. The warp at the end of the truck's script leads to the same 6, 6, so whoever moves the
  // start has to change both. The fields in the braces must follow the order in which World
  // declares them, as the language demands.
  World world{.prefix = older ? "GR_" : "TN_", .pairs = commonPairs(true), .startMap = "HOME_HOUSE_2F", .startX = 6, .startY = 6};
  // The ride goes before the start: the player first stands in the truck, whose script then leads
  // to the start map. The truck is named here by its id and joins the places only near the end.
  world.rideMap = "TRUCK";
  // Row 3 of the truck's plan is "nn......", so column 3 is free floor between the boxes. The
  // mover stands at 4, 5, below and to the right.
  world.rideX = 3;
  world.rideY = 3;
  // The scripts of the home isle follow three steps. Without FLAG_GOT_STARTER the keeper tells his
  // story and gives a creature away. With it, he counts the eight badge flags anew at each talk,
  // so the order of the feathers doesn't matter to him, and at eight he sets
  // FLAG_WEATHERCOCK_TURNS. From then on people say other things, and the town draws its weather
  // on entering: 0 is rain, 1 snow, 2 clouds, and 3 leaves it as it is. The trunk upstairs sets
  // the eight badge flags but not FLAG_GOT_STARTER, so the keeper's story still comes first.
  world.places = homeIsle();
  // The groups follow the home isle in this order, and with it their places get their numbers.
  // `auto` copies each group on purpose: the elements of a list in braces are const, so the places
  // could not be moved out of them directly. Moving them out of the copy spares a second copy of
  // the long plans and scripts.
  for (auto group : {dunmereIsles(), dunmereFarIsles(), dunmereChambers(older), league(true)})
    for (Place& place : group) world.places.push_back(std::move(place));
  // The 3 is the fair's position in the town's list of warps, {19, 7, "FAIR", 1}, which in turn
  // leads to the first warp of the fair. If a warp is put in before it in HOME_TOWN, this number
  // has to grow with it.
  world.places.push_back(fair("general__isles", "HOME_TOWN", 3, true));
  // Has to be read right here, while the fair is still the last place; after the next line back()
  // would be the tent. Since warps count from 1, the number of warps is also the number of the
  // fair's last one.
  const int warps = int(world.places.back().warps.size());
  // The tent belongs to the last warp of the fair and the games to the one before it: if the fair
  // had five, they would get 5 and 4. A warp added to the fair must therefore go before these two,
  // not after them.
  world.places.push_back(fairTent("general__cave", warps, true));
  world.places.push_back(fairGames("building__tent", warps - 1, true));
  // The rooms are moved, not copied, out of the list that the call returns; the loop keeps that
  // list alive until it is done.
  for (Place& room : battleFacilityRooms()) world.places.push_back(std::move(room));
  // Names the shop of the home isle, so it comes after the places of homeIsle are in. It is handed
  // the whole world, not just one place, and so stands before the truck, which has to remain the
  // last.
  addLinkClub(world, "HOME_TOWN_MART", 0, 2);
  // The prefix is put on by hand, because the name goes into the text of a script, where
  // "HOME_HOUSE_2F" alone would not be the full name of the map. For the older cartridge this
  // gives "GR_HOME_HOUSE_2F", otherwise "TN_HOME_HOUSE_2F".
  world.places.push_back(truck(std::string(world.prefix) + "HOME_HOUSE_2F"));  // last: the others keep their numbers
  // Scripts name these by position, counted from 1: `set_respawn 1`, which the mother says after a
  // cup of tea, is the first row, her own house. New points therefore go at the end. The spot 8, 5
  // is the free square just below her, as she stands at 8, 4, so the player wakes up in front of
  // her.
  world.healPoints = {{"HOME_HOUSE_1F", 8, 5, 1}, {"CRATER_CITY_KIVVET_CENTER_1F", 7, 4, 1}, {"WIND_HOUSE", 7, 4, 1}};
  world.ferryTalk = "All aboard! One of us rows, and the other says how nice it is. Where to?";
  // Says the same as the keeper's talk after the duel: each feather shows the ferry the way to the
  // next isle. If the rule changes, both texts have to change.
  world.ferryStays = "There? Without the next feather we would row in circles. I have done that. It was long, and round.";
  // Joined once and kept for the whole run, so the text is still there after the return, even if
  // the world merely points to it. The talk of the single places is not in it; that stays with
  // each Place.
  static const std::string talk = std::string(COMMON_TALK) + std::string(DUNMERE_TALK);
  world.talk = talk;
  return world;
}

}  // namespace practice::gen3
