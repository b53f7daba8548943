#include "practice/gen3/common_talk.hpp"
#include "practice/gen3/places.hpp"

namespace practice::gen3 {

World dunmereWorld() {
  constexpr std::string_view INDOORS = "XX\nXX", WOODS = "TT\nTT", SEA = "ww\nww";
  World world{.prefix = "TN_", .pairs = commonPairs(true), .startMap = "HOME_HOUSE_2F", .startX = 6, .startY = 6};
  world.places = {
      {.id = "HOME_HOUSE_1F",
       .pair = "building__house",
       .border = INDOORS,
       .section = "FAIRWEATHER",
       .plan = planOf("HOME_HOUSE_1F"),
       .type = 8,
       .ways = {{4, 7, "HOME_TOWN", 1}, {5, 7, "HOME_TOWN", 1}, {8, 1, "HOME_HOUSE_2F", 1}},
       .people = {{"MOTHER", 8, 4, 8, "mother"}},
       .talk = R"(
mother
  "The removal men have put the kettle in the wardrobe.|Tea all the same?" no -> off
  play_fanfare MUS_HEAL
  special HealPlayerParty
  wait_fanfare
  set_respawn 1
  "Now, which box has the cups?"
off
  "Go and look at the weather. They are proud of it here."
)",
       .floor = 1},
      {.id = "HOME_HOUSE_2F",
       .pair = "building__house",
       .border = INDOORS,
       .section = "FAIRWEATHER",
       .plan = planOf("HOME_HOUSE_2F"),
       .type = 8,
       .ways = {{8, 1, "HOME_HOUSE_1F", 3}},
       .people = {{"ITEM_BALL", 2, 2, 8, "trunk"}, {"DRIVER", 9, 4, 9, "timetable"}},
       .talk = R"(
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
  give_item ITEM_MACH_BIKE 1
  give_item ITEM_WATERING_CAN 1
  give_item ITEM_OLD_ROD 1
  give_item ITEM_SUPER_ROD 1
  give_item ITEM_KIV_BALL 20
  give_item ITEM_POTION 20
  give_kivvet SPECIES_DEZ_004 50 0
  give_kivvet SPECIES_DEZ_008 50 0
  give_kivvet SPECIES_DEZ_014 50 0
  play_fanfare MUS_OBTAIN_KEY_ITEM
  wait_fanfare
  "Well. That was a short story."
trunk.shut
  "The trunk stays shut. It creaks a little, as if it were pleased."
)",
       .floor = 2},
      {.id = "HOME_TOWN",
       .pair = "general__isles",
       .border = SEA,
       .section = "FAIRWEATHER",
       .plan = R"(
TTTTTTTTTT..TTTTTTTTTTTT
TTTTTTTTTT..TTTTTTTTTTTT
TT,AAAAA,,..,,MMMMMM,,TT
TT,AAAAA,,..,,MMMMMM,,TT
TT,AAAAA,,..,,MMMMMM,,TT
TT,AADAAm,..,,MMDMMM,,TT
TT,,,...............,,TT
TT,,s,,,,,..,,,,s,,,,,TT
TT,,,,,ff,..,,,^^^,,,,TT
TT,jjj,,,,..,,,^^^,,,,TT
TT,jjj,gg,..,,,,,,,,,,TT
TT,jjj,gg,..nnnnnnnn,,TT
yy,,,,,,,,yyyyyyyyyyyyyy
wwww~~yyyyyyyyyyyp~wwwww
wwwww~~yyyyddyyy~~wwwwww
wwwwwwwwwwwwwwwwwwwwqwww
wwwwwqwwwwwwwwwwwwwwwwww
wwwwwwwwwwwwwwwwwwwwwwww)",
       .song = "MUS_HOME_TOWN",
       .ways = {{5, 5, "HOME_HOUSE_1F", 1}, {16, 5, "HOME_TOWN_MART", 1}, {19, 7, "FAIR", 1}},
       .neighbours = {{"north", "MEADOW"}},
       .people = {{"BERRY_GIRL", 14, 7, 2, "weather_girl", {}, 2},
                  {"FISHER", 9, 14, 8, "fisher"},
                  {"ROCK_SMASH_ROCK", 19, 9, 8, "rock", "FLAG_HIDE_TOWN_ROCK"},
                  {"CUT_TREE", 18, 10, 8, "tree", "FLAG_HIDE_TOWN_TREE"}},
       .signs = {{4, 7, "home"}, {16, 7, "shop"}},
       .finds = {{12, 13, "ITEM_NUGGET"}},
       .steps = {{10, 2, {}, 0, {}, 2}, {11, 2, {}, 0, {}, 2}, {10, 7, {}, 0, {}, 1}, {11, 7, {}, 0, {}, 1}},
       .talk = R"(
onEnter
  set_flag FLAG_WORLD_MAP_HOME_TOWN
weather_girl
  "Fairweather has three kinds of sunshine.|You get used to the third."
fisher
  "The tide goes out to think. Then it comes back and says nothing."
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
home
  "Somebody has painted your name on the post. It is spelt almost right."
shop
  "SHOP/Umbrellas half price while it is dry."
)",
       .patches = {{19, 7, 1, 1, "CAVE_DOOR"}}},
      {.id = "HOME_TOWN_MART",
       .pair = "building__shop",
       .border = INDOORS,
       .section = "FAIRWEATHER",
       .plan = planOf("TOWN2_MART"),
       .type = 8,
       .song = "MUS_SHOP",
       .ways = {{3, 7, "HOME_TOWN", 2}, {4, 7, "HOME_TOWN", 2}},
       .people = {{"CLERK", 0, 5, 10, "clerk"}, {"OLD_MAN", 5, 5, 7, "shopper"}},
       .talk = R"(
clerk
  "Dry goods, wet goods. What may it be?"
  open_mart [ITEM_KIV_BALL,ITEM_POTION,ITEM_ANTIDOTE,ITEM_REVIVE,ITEM_REPEL,ITEM_ESCAPE_ROPE,ITEM_RARE_CANDY,ITEM_WATER_STONE,ITEM_HP_UP] item
  "Mind the puddle!"
shopper
  "I bought an umbrella once. It never rained again."
)"},
      {.id = "MEADOW",
       .pair = "general__isles",
       .border = WOODS,
       .section = "LONG MEADOW",
       .plan = R"(
TTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTT
TT,,,,,,,,,,,,,,,,,,,,TT
TT,kkkkk,,,,,,ggggggg,TT
TT,kkkkk,,..,,ggggggg,TT
TT,kkkkk,,..,,ggggggg,TT
TT,,,,,,,,..,,,,,,,,,,TT
TTvvvvvvvv..vvvvvvvvvvTT
TT,,,,,,,,..,,,,,,,,,,TT
TT,aaaaa,,..,,www~~,,,TT
TT,aaaaa,s..,wwwww~,,,TT
TT,aaaaa,,..,,www~~,,,TT
TT,,,,,,,,..,,,,,,,,,,TT
TT,,ff,,,,..,,,,ff,,,,TT
TTTTTTTTTT..TTTTTTTTTTTT
TTTTTTTTTT..TTTTTTTTTTTT)",
       .type = 3,
       .song = "MUS_ROUTE",
       .neighbours = {{"south", "HOME_TOWN"}},
       .people = {{"YOUNGSTER", 13, 6, 8, "boy", {}, 3, 1}, {"GIRL", 8, 12, 2, "girl", {}, 2}},
       .signs = {{9, 10, "meadow"}},
       .talk = R"(
boy
  trainer_battle single TRAINER_KITE_BOY_PIP "There is wind! There is always wind! Fight me!" "Too much wind."
  "Less wind would have been fairer."
girl
  "The tall grass tickles. The long grass asks questions."
meadow
  "LONG MEADOW/Please do not mow the residents."
)",
       .wild = {.land = 20,
                .water = 4,
                .onLand = "DEZ_007 2 4, DEZ_009 2 4, DEZ_011 3, DEZ_009 3, DEZ_011 3, DEZ_007 4, DEZ_009 4, DEZ_011 4, DEZ_013 4, DEZ_007 "
                          "5, DEZ_009 5, "
                          "DEZ_015 5",
                .onWater = "DEZ_017 5 10, DEZ_017 5 10, DEZ_017 10 15, DEZ_018 15, DEZ_018 20",
                .onHook = "DEZ_017 5, DEZ_017 5 10, DEZ_017 10, DEZ_017 10 15, DEZ_018 15, DEZ_017 15, DEZ_018 15 20, DEZ_018 20, DEZ_018 "
                          "25, DEZ_018 30"}},
  };
  world.places.push_back(fair("general__isles", "HOME_TOWN", 3, true));
  world.heals = {{"HOME_HOUSE_1F", 8, 5, 1}};
  static const std::string talk = std::string(COMMON_TALK) + std::string(DUNMERE_TALK);
  world.talk = talk;
  return world;
}

}  // namespace practice::gen3
