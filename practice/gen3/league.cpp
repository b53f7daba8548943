// The league, where the story ends: a place outside, a hall, four rooms with a trainer in each, and the champion's.
#include "practice/gen3/common_talk.hpp"
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

// Builds the seven places of the closing league in one of two versions, with the scripts that run
// in them. league picks terminus or fourWinds; each sets out an outdoor place and a hall from
// hallOf, adds four rooms from roomOf and ends with the champion's. The rooms share the script
// variable VAR_MAP_SCENE_KIVVET_LEAGUE: the hall sets it to 0, a win in room n makes it n + 1, and
// the champion's win takes it from 4 to 5. Warps name a place by id and a way by its position in
// that place's warp list, counted from one, so ids and list order must agree.
constexpr int FIRST_OF_FOUR = 4;  // the first of the league's scene numbers

// A trainer of the league, who blocks the next door. All four must be beaten in one go.
struct Master {
  // room is both the id of the place and the name its neighbours' warps use. before and defeat are
  // handed to the battle itself, then is spoken after the win, and after belongs to the label used
  // once the scene variable has moved on. They are all of one type, so the compiler will not
  // notice two of them swapped in a list.
  std::string_view room, graphics, trainer, before, defeat, then, after;
  std::string plan;
  // Adds the fanfare and HealPlayerParty after the words of then. It comes last with a default, so
  // a list that ends at the plan leaves it false.
  bool treats = false;  // heals the whole party: it is a long way out
};

// A room with a way in below and one on above, which the trainer blocks.
Place roomOf(const Master& master, int number, std::string_view pair, std::string_view section, std::string_view back, int backWay,
             std::string_view on) {
  // number counts the rooms from 0, as the scene variable does, while the flags
  // FLAG_DEFEATED_ELITE_FOUR_ count from 1. So next serves twice: room 0 stores 1 in the variable
  // and sets the flag ending in 1, and room 3 stores 4, the value the champion's script compares
  // with.
  const std::string n = std::to_string(number), next = std::to_string(number + 1), trainer(master.trainer);
  // Puts words between the quotes that the script text needs. Nothing is escaped, so a line of a
  // trainer must not hold a double quote itself.
  auto said = [](std::string_view words) { return '"' + std::string(words) + '"'; };
  // The way on is at column 5, row 1, with wall above it, and the three step triggers lie on the
  // tiles below, left and right of it. Whoever walks to the door therefore steps on one of them
  // and starts the master script while the variable equals number. After the win it holds number +
  // 1, so these triggers no longer match and those of the next room do. clear_trainer comes before
  // the battle because the hall can start the run again, and then the same trainer has to fight
  // once more.
  return {.id = master.room,
          .pair = pair,
          .border = INDOORS,
          .section = section,
          .plan = master.plan,
          .type = 8,
          .song = "MUS_LEAGUE",
          .warps = {{5, 7, back, backWay}, {6, 7, back, backWay}, {5, 1, on, 1}},
          .people = {{master.graphics, 7, 2, 8, "master"}},
          .stepTriggers = {{5, 2, "VAR_MAP_SCENE_KIVVET_LEAGUE", number, "master"},
                           {4, 1, "VAR_MAP_SCENE_KIVVET_LEAGUE", number, "master"},
                           {6, 1, "VAR_MAP_SCENE_KIVVET_LEAGUE", number, "master"}},
          .talk = "\nonEnter\n  set_flag FLAG_TEMP_2\nmaster\n  compare VAR_MAP_SCENE_KIVVET_LEAGUE " + n +
                  "\n  goto_if 5 @master.after\n  clear_trainer " + trainer + "\n  trainer_battle go_on " + trainer + " " +
                  said(master.before) + " " + said(master.defeat) + "\n  set_var VAR_MAP_SCENE_KIVVET_LEAGUE " + next +
                  "\n  set_flag FLAG_DEFEATED_ELITE_FOUR_" + next + "\n  " + said(master.then) +
                  (master.treats ? "\n  play_fanfare MUS_HEAL\n  special HealPlayerParty\n  wait_fanfare" : "") + "\nmaster.after\n  " +
                  said(master.after) + "\n",
          .patches = {{5, 1, 1, 1, "CAVE_DOOR"}},
          .scene = FIRST_OF_FOUR + number};
}

// Four plans of 12 columns and 8 rows that can be exchanged, because roomOf uses the same
// coordinates for them all. Row 0 is the line after the opening bracket. A new plan needs its mm
// at columns 5 and 6 of row 7, where the ways back are, and free floor at 4, 5 and 6 in row 1 and
// at 5 and 7 in row 2 for the triggers, the door and the trainer.
constexpr std::string_view BARE = R"(
WWPWWWWWWPWW
............
g..........g
............
............
g..........g
p..........p
.....mm.....)",
                           JARS = R"(
WWWWPWWPWWWW
............
jj........jj
............
............
jj........jj
............
.....mm.....)",
                           BOOKS = R"(
WWbbWWWWbbWW
..........bb
p..........p
............
b..........b
b..........b
p..........p
.....mm.....)",
                           TABLES = R"(
WWPWWWWWWPWW
............
tt........tt
............
g..........g
............
tt........tt
.....mm.....)";

// The hall: healing, a shop, and the door to the first trainer.
Place hallOf(std::string_view id, std::string_view pair, std::string_view section, std::string_view outside, std::string_view first,
             std::vector<Person> people, std::string talk) {
  // The onEnter put before the caller's talk sets the scene variable to 0 on every entry, also
  // when somebody comes back out of the first room, so the run begins again. Walking back from the
  // second room to the first does not pass here and keeps the count. The caller's talk must not
  // bring an onEnter of its own. The door to the first trainer has to stay third in the warps,
  // since that room leads back to way 3.
  return {.id = id,
          .pair = pair,
          .border = INDOORS,
          .section = section,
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
          .warps = {{6, 9, outside, 1}, {7, 9, outside, 1}, {2, 1, first, 1}},
          .people = std::move(people),
          .talk = "\nonEnter\n  set_var VAR_MAP_SCENE_KIVVET_LEAGUE 0\n" + std::move(talk),
          .patches = {{2, 1, 1, 1, "CAVE_DOOR"}}};
}

// Lists the places in walking order: TERMINUS, the hall, the four rooms and the champion's room.
// The first two are written out at once, the rest are added behind them, and the warps join them
// by id.
std::vector<Place> terminus() {
  constexpr std::string_view LABORATORY = "nookton_laboratory", SECTION = "THE LEAGUE";
  // Coordinates are column and row in the plan, from zero: the D in row 5 stands at column 10,
  // which is the warp {10, 5}. SECOND stands at 10, 6, right in front of that door, until the
  // script takes him away with remove_object 3. That number is his position among the people,
  // counted from one, so nobody may be put in before him without changing it. rivalTalk writes the
  // label rival and ends it with a jump to rival.then, which the text joined to it has to supply.
  std::vector<Place> all = {
      {.id = "TERMINUS",
       .pair = "nookton_outdoor",
       .border = WOODS,
       .section = SECTION,
       .plan = R"(
TTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTT
TT,,,,GGGGGGGGGG,,,,TT
TT,ff,GGGGGGGGGG,ff,TT
TT,,,,GGGGGGGGGG,,,,TT
TT,,,,GGGGDGGGGG,,,,TT
TT,,s,l,,,..,,,l,b,,TT
TT,,,,,,,,..,,,,,,,,TT
TT................,,TT
TT................,,TT
TT,,,,ff,,,,,,ff,,,,TT
TT,,,,,,,,,,,,,,,,,,TT
TTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTT)",
       .type = 3,
       .song = "MUS_LEAGUE",
       .warps = {{10, 5, "KIVVET_LEAGUE_HALL", 1}},
       .people = {{"BUS", 4, 7, 8, "bus"},
                  {"DRIVER", 5, 8, 8, "ferry"},
                  {"SECOND", 10, 6, 8, "rival", "FLAG_HIDE_RIVAL_AT_LEAGUE"},
                  {"LADY", 14, 9, 9, "waiting"},
                  {"CYCLIST", 9, 7, 9, "skye", {}, 3, 1},
                  {"BERRY_GIRL", 14, 7, 8, "peat", {}, 3, 1}},
       .signs = {{4, 6, "sign"}, {17, 6, "bench"}},
       .talk = rivalTalk(
                   "rival", "go_on", "THIRD",
                   "You as well? The bus has a back door, and I was out of it FIRST!|I only stand here because of the door. It says PULL.",
                   "I pushed. All this time I pushed!") +
               R"talk(
rival.then
  "Go on, then. You first. ...Oh, that felt strange. Not even so bad.|I shall wait here for whoever comes second."
  fade 1 0
  remove_object 3
  fade 0 0
bus
  "The bus. It has turned its nose towards home already."
skye
  trainer_battle single TRAINER_RAMBLER_SKYE "I walked here! All the way! Along the bus line! And now you get out of the BUS!" "My feet did say so."
  "Do you think he would take me back? I have no ticket. But I have such nice blisters."
peat
  trainer_battle single TRAINER_GARDENER_PEAT "There is a weed in this flower bed! Oh. It is you." "Weeds always win."
  "At the end of the line everything grows a little slower. It has arrived, you see."
waiting
  after FLAG_SYS_GAME_CLEAR -> waiting.later
  "Four inspectors, one after the other, and no sitting down in between. I only came to see the building."
waiting.later
  "You went in with a face like a Monday, and you came out like a Sunday!"
sign
  "TERMINUS/All change, please. (You have. It suits you.)"
bench
  "For those who arrive. It has been waiting longer than anybody."
)talk",
       .ticket = "FLAG_BADGE07_GET"},
      hallOf("KIVVET_LEAGUE_HALL", "kivvet_center", SECTION, "TERMINUS", "KIVVET_LEAGUE_ELITE1S_ROOM",
             {{"NURSE", 7, 2, 8, "nurse"}, {"CLERK", 12, 4, 9, "clerk"}, {"KEEPER", 4, 4, 9, "usher"}, {"GENTLEMAN", 12, 8, 9, "guest"}},
             R"talk(
nurse
  "All four in one go? Then sit down first. Tea?" no -> nurse.bye
  effect 25
  wait_effect 25
  special HealPlayerParty
  set_respawn 3
  "There. Drink up, and go while it is still warm inside you."
nurse.bye
  "They have been waiting for years. They can wait for a cup."
clerk
  "Last shop before the end of the line!"
  open_mart [ITEM_GREAT_BALL,ITEM_SUPER_POTION,ITEM_HYPER_POTION,ITEM_FULL_HEAL,ITEM_REVIVE,ITEM_ETHER] item
  "Whatever you do not need, I take back. Whatever you do need, I never saw."
usher
  "Tickets, please! One, two... seven. Through that door, and no turning back: whoever comes out has to begin again.|
   And please clap when somebody wins. If nobody else does, I do. It echoes nicely in there."
guest
  night -> guest.night
  "I am here to inspect the inspectors. So far they have all been punctual."
guest.night
  "Late shows are the best. Even the echo yawns in time."
)talk")};
  // The order here is the order of the fights, as the index becomes the number of the room and the
  // value its triggers wait for. The plans are string_views and plan is a std::string, so each
  // needs the conversion written out.
  const Master MASTERS[] = {
      {"KIVVET_LEAGUE_ELITE1S_ROOM", "LADY", "TRAINER_ELITE_ADA", "The light comes and goes. So do challengers. Your ticket, please!",
       "And there it goes out.", "Valid. Mind the step, it is dark in the next one as well. I have the only bulb.",
       "I punched your ticket. The hole is the best part, you can look through it.", std::string(BARE)},
      {"KIVVET_LEAGUE_ELITE2S_ROOM", "OLD_MAN", "TRAINER_ELITE_KNUT",
       "In my waiting room it is cold on purpose. Nobody stays who does not mean it. Do you mean it?", "Warm! How very warm!",
       "You mean it. Take biscuits from the stove, one for each of you. The stove is off, but the biscuits do not know.",
       "I have put on a second scarf. It was that exciting.", std::string(JARS), true},
      {"KIVVET_LEAGUE_ELITE3S_ROOM", "WOMAN", "TRAINER_ELITE_OLGA",
       "Lost property. Umbrellas, hats, three trombones, and a few who never noticed that they were left behind. Say hello to them!",
       "Lost. Well, I know where to put that.",
       "If you ever lose anything, it will be here. Not your courage, though. We are out of shelves.",
       "One of the trombones has started to play by itself. It is a happy tune.", std::string(BOOKS)},
      {"KIVVET_LEAGUE_ELITE4S_ROOM", "MINER", "TRAINER_ELITE_DUNSTAN",
       "I am the brakes. Everything stops at me: buses, hiccups, challengers.", "Then who stops YOU?",
       "He is behind that door. He got there first. He always does.", "I tried to stop smiling. The brakes failed.", std::string(TABLES)},
  };
  // Used as the way on from the fourth room and as the id of the last place, so the two cannot
  // drift apart.
  constexpr std::string_view CHAMPION = "KIVVET_LEAGUE_CHAMPIONS_ROOM";
  // Chains the rooms: i = 0 leads back to the hall and i = 3 on to the champion, the others to
  // their neighbours. For i = 2 that is back to ELITE2S and on to ELITE4S. The back way is 3 each
  // time, because the door on is the third warp in the hall as well as in a room.
  for (int i = 0; i < 4; ++i)
    all.push_back(roomOf(MASTERS[i], i, LABORATORY, SECTION, i ? MASTERS[i - 1].room : "KIVVET_LEAGUE_HALL", 3,
                         i < 3 ? MASTERS[i + 1].room : CHAMPION));
  // The end of the chain, so it has only the two ways back and no step triggers: the champion has
  // to be spoken to. The script checks FLAG_SYS_GAME_CLEAR before setting it; the other way round,
  // the first win would already count as a repeat, and the badge flag, the fanfare and the last
  // ticket would be passed over. Storing 5 after the win keeps a second talk from starting the
  // fight again until the hall has reset the count.
  all.push_back({.id = CHAMPION,
                 .pair = LABORATORY,
                 .border = INDOORS,
                 .section = SECTION,
                 .plan = R"(
WWPWWPPWWPWW
............
g..........g
............
............
g..........g
p..........p
.....mm.....)",
                 .type = 8,
                 .song = "MUS_HALL_OF_FAME",
                 .warps = {{5, 7, "KIVVET_LEAGUE_ELITE4S_ROOM", 3}, {6, 7, "KIVVET_LEAGUE_ELITE4S_ROOM", 3}},
                 .people = {{"RIVAL", 6, 3, 8, "champion"}, {"OLD_MAN", 9, 3, 9, "steward"}},
                 .talk = R"talk(
onEnter
  set_flag FLAG_TEMP_2
champion
  compare VAR_MAP_SCENE_KIVVET_LEAGUE 4
  goto_if 5 @champion.after
  clear_trainer TRAINER_CHAMPION_ODELL
  trainer_battle go_on TRAINER_CHAMPION_ODELL "I was here first, you know. I always am. I took the stairs while you were waiting for the bus.|
   Thirty years I have stood here, and nobody came! Well, come on!" "Second. So THIS is what it is like."
  set_var VAR_MAP_SCENE_KIVVET_LEAGUE 5
  set_flag FLAG_DEFEATED_CHAMP
  check_flag FLAG_SYS_GAME_CLEAR
  goto_if 1 @champion.again
  set_flag FLAG_BADGE08_GET
  set_flag FLAG_SYS_GAME_CLEAR
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  "Here, the last ticket. LAST BUS HOME. Now the little book is full.|
   One sees so much from back here! Your back, for instance. It looks like somebody who has arrived."
  goto @champion.fame
champion.again
  "Second AGAIN! I am getting good at it."
champion.fame
  set_respawn 1
  "Come, they want to write your names down. And then the bus goes. It has asked for you.|THE END/(Please have your ticket ready.)"
  special hall_of_fame
champion.after
  "I shall practise being second. I bet I am the first who does."
steward
  night -> steward.night
  after FLAG_BADGE08_GET -> steward.later
  "Every morning he polishes the cup. Then he puts out a second chair.|He says it is for his hat. He has no hat."
  gossip 0 5
steward.night
  "He is polishing again. He says the moon leaves fingerprints."
steward.later
  "He has sat down on the second chair, to see how that is. He has been there for an hour. He is smiling."
)talk"});
  return all;
}

// The same chain as terminus with other places, people and words: WIND_ISLE, WIND_HOUSE, four
// rooms and STILL_ROOM. It uses the same scene variable and the same defeat flags, so a change to
// how the count works must suit both.
std::vector<Place> fourWinds() {
  constexpr std::string_view LABORATORY = "building__laboratory", SECTION = "THE FOUR WINDS";
  // The D in row 6 of the plan is at column 9, which gives the warp {9, 6}, and the s in row 8 at
  // column 7 gives the sign. WIND_HOUSE must name WIND_ISLE as its outside and NORTH_ROOM as its
  // first room, or the chain breaks at that end.
  std::vector<Place> all = {{.id = "WIND_ISLE",
                             .pair = "general__storm",
                             .border = SEA,
                             .section = SECTION,
                             .plan = R"(
wwwwwwwwwwwwwwwwwwww
wwwwwyyyyyyyyyywwwww
wwwwyy,,,,,,,,yywwww
wwwyy,GGGGGGGG,yywww
wwwy,,GGGGGGGG,,ywww
wwyy,,GGGGGGGG,,yyww
wwy,f,GGGDGGGG,f,yww
wwy,,,,,,.,,,,,,,yww
wwy,l,,s,.,,,l,,,yww
wwyy,,,,,.,,,,,,yyww
wwwyyyyyyPPyyyyyywww
wwwwwwwwwPPwwwwwwwww
wwwwwwwwwPPwwwwwwwww
wwwwwwwwwwwwwwwwwwww)",
                             .type = 3,
                             .song = "MUS_LEAGUE",
                             .warps = {{9, 6, "WIND_HOUSE", 1}},
                             .people = {{"KEEPER", 10, 11, 9, "ferry"}, {"GIRL", 13, 7, 2, "hat", {}, 1}},
                             .signs = {{7, 8, "sign"}},
                             .talk = R"talk(
hat
  after FLAG_SYS_GAME_CLEAR -> hat.later
  "I came to get my hat back. One of the four has it. They pass it round."
hat.later
  "They gave me my hat back! And eleven others. We are a family now."
sign
  "THE FOUR WINDS/Please shut the door. Please. PLEASE."
)talk",
                             .ticket = "FLAG_WEATHERCOCK_TURNS"},
                            hallOf("WIND_HOUSE", "building__centre", SECTION, "WIND_ISLE", "NORTH_ROOM",
                                   {{"NURSE", 7, 2, 8, "nurse"}, {"CLERK", 12, 4, 9, "clerk"}, {"OLD_MAN", 4, 4, 9, "porter"}},
                                   R"talk(
nurse
  "Hold on to your cup. Tea?" no -> nurse.bye
  effect 25
  wait_effect 25
  special HealPlayerParty
  set_respawn 3
  "There. Some of it even got into the cups."
nurse.bye
  "Then hold on to your hair."
clerk
  "Everything is nailed down. Ask, and I fetch the pliers."
  open_mart [ITEM_GREAT_BALL,ITEM_SUPER_POTION,ITEM_HYPER_POTION,ITEM_FULL_HEAL,ITEM_REVIVE,ITEM_ETHER] item
  "Hold it tight!"
porter
  "Four winds live here, and they will not blow for a weathercock with eight feathers. Out of pride, I think.|
   Whoever wants them to must go through all four rooms in one breath. If you come out, you begin again."
)talk")};
  // North, east, south, west is the order of the fights, numbers 0 to 3. The four plans are dealt
  // out differently from terminus, and here the third trainer heals the party instead of the
  // second.
  const Master MASTERS[] = {
      {"NORTH_ROOM", "OLD_MAN", "TRAINER_ELITE_NORTH",
       "I am the NORTH WIND. I go through coats. I go through walls. I shall go through YOU.", "I went round you. How embarrassing.",
       "Very well. On Mondays I shall blow. But I choose the songs.", "Put a scarf on. I say that as a friend.", std::string(JARS)},
      {"EAST_ROOM", "LADY", "TRAINER_ELITE_EAST", "EAST WIND. I turn umbrellas inside out. They are much prettier from inside. Are you?",
       "Turned inside out myself!", "On Tuesdays, then. I shall need a list of all umbrellas.",
       "Your hair looked dull before. You are welcome.", std::string(BARE)},
      {"SOUTH_ROOM", "GENTLEMAN", "TRAINER_ELITE_SOUTH",
       "South wind. I smell of oranges and I never hurry. We could fight... or we could not. Oh, all right.", "That was almost work.",
       "Wednesdays. From noon. Not every Wednesday.|Sit down for a moment. Oranges for everybody!",
       "Is it still today? What a long day for a fight.", std::string(TABLES), true},
      {"WEST_ROOM", "WOMAN", "TRAINER_ELITE_WEST",
       "I am the WEST WIND, and I bring the rain, and the smell behind the rain. People forget to thank me for the smell.",
       "And now I am the one who drips.",
       "You noticed the smell. All the other days are yours.|There is somebody behind that door. It blew in ahead of you.",
       "Thank you for the thank you.", std::string(BOOKS)},
  };
  // Room i goes back through way 3 of the one before, or of WIND_HOUSE for i = 0, and on to the
  // next, or to STILL_ROOM for i = 3.
  for (int i = 0; i < 4; ++i)
    all.push_back(
        roomOf(MASTERS[i], i, LABORATORY, SECTION, i ? MASTERS[i - 1].room : "WIND_HOUSE", 3, i < 3 ? MASTERS[i + 1].room : "STILL_ROOM"));
  // Both ways back lead to the third warp of WEST_ROOM, its door on. As with the other champion,
  // the fight belongs to the value 4, which only a win in the fourth room stores, and the clear
  // flag is checked before it is set. Unlike there, a first win sets no badge flag.
  all.push_back({.id = "STILL_ROOM",
                 .pair = LABORATORY,
                 .border = INDOORS,
                 .section = SECTION,
                 .plan = R"(
WWPWWPPWWPWW
............
g..........g
............
............
g..........g
p..........p
.....mm.....)",
                 .type = 8,
                 .song = "MUS_HALL_OF_FAME",
                 .warps = {{5, 7, "WEST_ROOM", 3}, {6, 7, "WEST_ROOM", 3}},
                 .people = {{"SECOND", 6, 3, 8, "champion"}},
                 .talk = R"talk(
champion
  compare VAR_MAP_SCENE_KIVVET_LEAGUE 4
  goto_if 5 @champion.after
  clear_trainer TRAINER_CHAMPION_GALE
  trainer_battle go_on TRAINER_CHAMPION_GALE "Shh. Do you hear that? Nothing. It is the middle of the storm, and I got here FIRST.|
   All my life they said: GALE, be still. Now I am. It is awful. Fight me!" "...And breathe out."
  set_var VAR_MAP_SCENE_KIVVET_LEAGUE 5
  set_flag FLAG_DEFEATED_CHAMP
  check_flag FLAG_SYS_GAME_CLEAR
  goto_if 1 @champion.again
  set_flag FLAG_SYS_GAME_CLEAR
  play_fanfare MUS_OBTAIN_BADGE
  wait_fanfare
  "Did you feel that? They all let go at once. North, east, south, west. The cock does not know where to look!|
   I shall be the fifth one. Somebody has to blow on the soup."
  goto @champion.fame
champion.again
  "Again! Every time you leave, my ears ring. In a good way."
champion.fame
  set_respawn 1
  "Come, they write down the names of everybody who ever stood still here. It is a short list.|THE END/(It will be fine again tomorrow.)"
  special hall_of_fame
champion.after
  "I am being still. Count with me. ...Two. Oh, it is no good!"
)talk"});
  return all;
}

}  // namespace

// Writes the script of a rival whose trainer depends on the player's starter. The result starts
// with the label script, tries the three starters in turn, jumps to script.then, and carries the
// three fights behind that jump. The caller must add the .then label. The trainers' names are put
// together here, so THIRD needs TRAINER_RIVAL_THIRD_0, _1 and _2 to exist.
std::string rivalTalk(std::string_view script, std::string_view kind, std::string_view meeting, std::string_view before,
                      std::string_view defeat, std::string_view victory) {
  const std::string name(script);
  // Two texts grow side by side: rows holds the comparisons, which have to follow one another, and
  // fights the blocks they call. Written in one piece, a fight would stand between two
  // comparisons.
  std::string rows = "\n" + name, fights;
  // Characters, not numbers, so that + appends the digit itself to the label, the compared value
  // and the trainer's name.
  for (char starter : {'0', '1', '2'}) {
    // The std::string around the first literal is needed: a bare literal plus a char would move a
    // pointer instead of joining text. For '1' and the script rival this gives compare
    // VAR_OWN_STARTER 1 and call_if 1 @rival.1.
    rows += std::string("\n  compare VAR_OWN_STARTER ") + starter + "\n  call_if 1 @" + name + "." + starter;
    fights += name + "." + starter + "\n  trainer_battle " + std::string(kind) + " TRAINER_RIVAL_" + std::string(meeting) + "_" + starter;
    // The order is that of the battle's arguments. An empty line is left out altogether, so no
    // pair of empty quotes gets into the script.
    for (std::string_view line : {before, defeat, victory})
      if (!line.empty()) fights += " \"" + std::string(line) + '"';
    // The block was called, so return leads back to the comparisons. The remaining ones do not
    // match the same starter, and the script comes to the jump to .then after one fight.
    fights += "\n  return\n";
  }
  return rows + "\n  -> " + name + ".then\n" + fights;
}

// Gives one chain or the other, never both: the two share the scene variable, the defeat flags and
// the scene numbers 4 to 7 of their rooms.
std::vector<Place> league(bool dunmere) { return dunmere ? fourWinds() : terminus(); }

}  // namespace practice::gen3
