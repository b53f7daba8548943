#include "practice/gen3/common_talk.hpp"
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

constexpr std::string_view INDOORS = "XX\nXX", WOODS = "TT\nTT";

// Opens a plan for something new: letters from this cell on.
std::string with(std::string plan, int x, int y, std::string_view letters) {
  size_t width = plan.find('\n', 1);
  plan.replace(1 + size_t(y) * width + size_t(x), letters.size(), letters);
  return plan;
}

std::string homeTownPlan() {
  std::string plan = with(planOf("HOME_TOWN"), 2, 15, "yyy~p~");
  plan = with(plan, 13, 2, "^^^^^^^^");  // the orchard has grown over the path
  return with(with(plan, 9, 12, "3"), 12, 16, "4");
}

}  // namespace

World kestmarWorld() {
  World world{.prefix = "BK_", .pairs = commonPairs(false), .startMap = "PLAYERS_HOUSE_2F", .startX = 6, .startY = 6};
  world.places = {
      {.id = "PLAYERS_HOUSE_1F",
       .pair = "nookton_house",
       .border = INDOORS,
       .section = "NOOKTON",
       .plan = planOf("HOME_HOUSE_1F"),
       .type = 8,
       .ways = {{4, 7, "HOME_TOWN", 1}, {5, 7, "HOME_TOWN", 1}, {8, 1, "PLAYERS_HOUSE_2F", 1}},
       .people = {{"MOTHER", 8, 4, 8, "mother"}},
       .talk = R"(
mother
  "You look as if you had walked to Market Barrow and back.|Sit down for a moment?" no -> off
  play_fanfare MUS_HEAL
  special HealPlayerParty
  wait_fanfare
  set_respawn 1
  "There. And take a scarf."
off
  "Then off with you. The bus does not wait.|It has never come, but it does not wait."
)",
       .floor = 1},
      {.id = "PLAYERS_HOUSE_2F",
       .pair = "nookton_house",
       .border = INDOORS,
       .section = "NOOKTON",
       .plan = planOf("HOME_HOUSE_2F"),
       .type = 8,
       .ways = {{8, 1, "PLAYERS_HOUSE_1F", 3}},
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
  set_flag FLAG_GOT_COIN_CASE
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
       .pair = "nookton_outdoor",
       .border = WOODS,
       .section = "NOOKTON",
       .plan = homeTownPlan(),
       .song = "MUS_HOME_TOWN",
       .ways = {{5, 5, "PLAYERS_HOUSE_1F", 1}, {5, 14, "SISTERS_HOUSE", 1}, {12, 11, "MENTORS_LAB", 1}},
       .neighbours = {{"north", "ROUTE_1"}},
       .people = {{"GIRL", 8, 7, 2, "girl", {}, 2},
                  {"FISHER", 12, 15, 10, "fisher"},
                  {"ITEM_BALL", 9, 17, 8, "ball", "FLAG_HIDE_TOWN_BALL"},
                  {"CUT_TREE", 20, 7, 8, "tree", "FLAG_HIDE_TOWN_TREE"}},
       .signs = {{15, 6, "orchard"}, {17, 12, "laboratory"}, {5, 16, "pond"}},
       .finds = {{3, 9, "ITEM_POTION"}, {8, 9, {}, 10}, {3, 15, "ITEM_NUGGET", 1, true}},
       .steps = {{10, 2, {}, 0, {}, 2}, {11, 2, {}, 0, {}, 2}, {10, 6, {}, 0, {}, 3}, {11, 6, {}, 0, {}, 3}},
       .talk = R"(
onEnter
  set_flag FLAG_WORLD_MAP_HOME_TOWN
girl
  "There is a bus stop now! Grandpa says that is how it starts."
fisher
  "Thirty years I have fished here.|The teacups know me by name."
ball
  set_var VAR_0x8000 ITEM_GREAT_BALL
  set_var VAR_0x8001 1
  callstd 1
tree
  "A sapling. It means to be a hedge one day."
orchard
  "ORCHARD/Please take what falls down."
laboratory
  "MENTOR'S LABORATORY/Knock twice. He is thinking."
pond
  "POND/Lost cups are to be left where they are."
)"},
      {.id = "SISTERS_HOUSE",
       .pair = "nookton_house",
       .border = INDOORS,
       .section = "NOOKTON",
       .plan = planOf("SEMMETS_HOUSE"),
       .type = 8,
       .ways = {{2, 7, "HOME_TOWN", 2}, {3, 7, "HOME_TOWN", 2}},
       .people = {{"WOMAN", 4, 2, 1, "sister"}},
       .talk = R"(
sister
  "My brother? He keeps the laboratory now.|He still gets there before everybody else."
)"},
      {.id = "MENTORS_LAB",
       .pair = "nookton_laboratory",
       .border = INDOORS,
       .section = "NOOKTON",
       .plan = planOf("MENTORS_LAB"),
       .type = 8,
       .song = "MUS_LABORATORY",
       .ways = {{5, 11, "HOME_TOWN", 3}, {6, 11, "HOME_TOWN", 3}},
       .people = {{"MENTOR", 5, 2, 8, "mentor"}, {"SCIENTIST", 2, 8, 2, "helper", {}, 2}},
       .talk = R"(
mentor
  check_flag FLAG_GOT_STARTER
  goto_if 1 @mentor.again
  "You came! The hat on the hook was right about you.|This one has been waiting since breakfast. Take it along?" no -> mentor.later
  give_kivvet SPECIES_STARTER_FIRE 5 0
  set_flag FLAG_GOT_STARTER
  set_flag FLAG_SYS_KIVVET_GET
  play_fanfare MUS_OBTAIN_ITEM
  wait_fanfare
  "Mind the embers."
mentor.again
  "Go on! The grass is full of people you have not met."
mentor.later
  "It will wait. It is good at that. I am not."
helper
  "We count everything here. Today: biscuits."
)"},
      {.id = "ROUTE_1",
       .pair = "nookton_outdoor",
       .border = WOODS,
       .section = "ROUTE 1",
       .plan = planOf("ROUTE_1"),
       .type = 3,
       .song = "MUS_ROUTE",
       .neighbours = {{"north", "SECOND_TOWN", -10}, {"south", "HOME_TOWN"}},
       .people = {{"YOUNGSTER", 14, 13, 9, "kite", {}, 3, 1}, {"CLERK", 7, 20, 1, "clerk"}},
       .signs = {{14, 6, "ledges"}, {5, 24, "road"}},
       .talk = R"(
kite
  trainer_battle single TRAINER_KITE_BOY_PIP "Hold my kite! No, wait. Fight me!" "It was the wind."
  "My kite says you cheated. I say you did not."
clerk
  "We have a shop in Market Barrow. It is a good shop. I stand in front of it, usually."
ledges
  "Hop down, walk round."
road
  "ROUTE 1/Nookton - Market Barrow"
)",
       .wild = {.land = 21,
                .onLand =
                    "DEZ_007 2 4, DEZ_009 2 4, DEZ_007 3, DEZ_009 3, DEZ_011 3, DEZ_007 4, DEZ_009 4, DEZ_011 4, DEZ_013 4, DEZ_007 5, "
                    "DEZ_009 5, DEZ_015 5"}},
      {.id = "SECOND_TOWN",
       .pair = "nookton_outdoor",
       .border = WOODS,
       .section = "MARKET BARROW",
       .plan = with(with(planOf("TOWN2_CITY"), 4, 17, "1"), 30, 17, "2"),
       .song = "MUS_CITY",
       .ways = {{6, 16, "SECOND_TOWN_KIVVET_CENTER_1F", 1}, {28, 16, "SECOND_TOWN_MART", 1}, {32, 7, "CRAG_1F", 1}, {5, 7, "FAIR", 1}},
       .neighbours = {{"south", "ROUTE_1", 10}, {"north", "MEADOW", 8}, {"west", "BAY"}},
       .people = {{"OLD_MAN", 18, 9, 1, "old_man"}, {"WOMAN", 34, 15, 2, "woman", {}, 2}, {"MOTHER", 36, 13, 8, "baker"}},
       .signs = {{8, 8, "school"}, {23, 8, "gym"}},
       .talk = R"(
onEnter
  set_flag FLAG_WORLD_MAP_SECOND_TOWN
old_man
  "I used to lie across this road. Thirty years ago. Those were the days."
woman
  "Fresh bread, old cheese, middling weather."
baker
  "Every loaf is somebody's favourite."
school
  "SCHOOL/Today: a lesson at the fair."
gym
  "GYM/The leader is down in the crag. Mind your head."
)"},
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
       .ways = {{6, 9, "SECOND_TOWN", 1}, {7, 9, "SECOND_TOWN", 1}, {0, 8, "SECOND_TOWN_KIVVET_CENTER_2F", 1}},
       .people = {{"NURSE", 7, 2, 8, "nurse"}, {"OLD_MAN", 2, 5, 10, "guest"}},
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
  "I only come for the couch."
)",
       .patches = {{0, 8, 1, 1, "UP_ESCALATOR"}}},
      {.id = "SECOND_TOWN_MART",
       .pair = "kivmart",
       .border = INDOORS,
       .section = "MARKET BARROW",
       .plan = planOf("TOWN2_MART"),
       .type = 8,
       .song = "MUS_SHOP",
       .ways = {{3, 7, "SECOND_TOWN", 2}, {4, 7, "SECOND_TOWN", 2}},
       .people = {{"CLERK", 0, 5, 10, "clerk"}, {"WOMAN", 5, 5, 7, "shopper"}},
       .talk = R"(
clerk
  "Welcome! What may it be?"
  open_mart [ITEM_KIV_BALL,ITEM_POTION,ITEM_ANTIDOTE,ITEM_REVIVE,ITEM_REPEL,ITEM_ESCAPE_ROPE,ITEM_RARE_CANDY,ITEM_WATER_STONE,ITEM_HP_UP] item
  "Come again soon!"
shopper
  "I came for one tin. Look at me now."
)"},
  };
  for (Place& place : kestmarWilds()) world.places.push_back(std::move(place));
  world.places.push_back(fair("nookton_outdoor", "SECOND_TOWN", 4, false));
  world.heals = {{"PLAYERS_HOUSE_1F", 8, 5, 1}, {"SECOND_TOWN_KIVVET_CENTER_1F", 7, 4, 1}};
  static const std::string talk = std::string(COMMON_TALK) + std::string(KESTMAR_TALK);
  world.talk = talk;
  return world;
}

}  // namespace practice::gen3
