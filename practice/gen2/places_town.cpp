/*
 * Holds TICKHAVEN itself: the player's house, the yard and the buildings around it, with what
 * people there say and do. Most scripts stand as fixed text; those of the eight leaders and the
 * sparring partner are put together from tables, and townPlaces joins all of them with plans,
 * doors and people. Progress runs through shared marks. The mentor's gift sets EVENT_GOT_KIVDEX
 * and starter, each leader after the first asks for the badge of the one before, and
 * EVENT_BEAT_TOP_CHAMPION changes what many people and things have to say.
 */
#include "practice/gen1/places.hpp"
#include "practice/gen2/places.hpp"
#include "practice/gen2/tables.hpp"

namespace practice::gen2 {
namespace {

// Rooms that are built alike everywhere.
std::string planOf(std::string_view id) {
  // Both towns of the first generation are searched in turn and the first match is copied out,
  // since the groups are gone when the function returns.
  for (auto group : {gen1::homeTown(), gen1::secondTown()})
    for (gen1::Place& place : group)
      if (place.id == id) return place.plan;
  // An id that neither town has gives an empty plan and no error, so a misspelt name shows only as
  // a map without cells.
  return {};
}

// The computer passes @home, which the one in the CENTRE leaves out. Clock and wardrobe choose
// between two texts by the flag that the battle at the TOP sets.
constexpr std::string_view ROOM = R"(
computer
  play_sound Sfx_Menu
  push_screen Gen2Computer @home
clock
  check_flag EVENT_BEAT_TOP_CHAMPION yes -> clock_goes
  "You can see the tower from here. It is seven minutes past seven. It was an hour ago, too."
clock_goes
  "You can see the tower from here. The big hand has just moved. You wave back."
bookshelf
  "HOW TO TELL THE TIME WITHOUT A CLOCK.|Chapter one: ask somebody."
wardrobe
  check_flag EVENT_BEAT_TOP_CHAMPION yes -> wardrobe_tidy
  "Clothes for all seven days. They all hang on one hook: the clock says it is still the same day."
wardrobe_tidy
  "Clothes for all seven days. They have a hook each again."
bed
  "It is too early for bed. Or too late. You could ask the bed."
doll
  "It was sewn in seven minutes. That is all it knows about time."
)";

// EVENT_GOT_KIVGEAR splits mom's talk: the first time she hands over the gear with its map and
// phone cards and enters her number, afterwards she opens the bank. The radio card isn't among
// them; it comes from the fan in the SHOP. Calling her gives the joke about the next room until
// the mentor has set EVENT_GOT_KIVDEX.
constexpr std::string_view HOUSE = R"(
mom
  check_flag EVENT_GOT_KIVGEAR yes -> bank
  "There you are! The tower clock has stopped, so nobody knows how late you are."
  "Here. Every explorer needs a KIVGEAR. It has a map, a telephone and no opinion."
  set_flag EVENT_GOT_KIVGEAR
  set_flag EVENT_GOT_MAP_CARD
  set_flag EVENT_GOT_PHONE_CARD
  play_once Sfx_KeyItem
  add_contact MOM
  "I have put my number in. Somebody is waiting for you at the edge of town, to the east."
bank
  special mom_bank
stove
  check_flag EVENT_BEAT_TOP_CHAMPION yes -> soup
  "Soup. It has been nearly ready since the clock stopped."
soup
  "Soup. It is ready! There is even a spoon."
clock
  check_flag EVENT_BEAT_TOP_CHAMPION yes -> clock_goes
  "It is right, but it does not dare to say so while the big one stands still."
clock_goes
  "It is a minute behind the big one. Out of politeness."
cookbook
  "SOUP. Boil for one hour.|Somebody has written beside it: WHOSE hour?"
tv
  check_flag EVENT_BEAT_TOP_CHAMPION yes -> tv_time
  "...and now the time. It is... It is... Here is some music."
tv_time
  "...and now the time. There! You have missed it. Here is some music."
mom_call
  check_flag EVENT_GOT_KIVDEX no -> mom_early
  "It's you! Are you wearing a scarf? Good. I have put your savings under the teapot."
mom_early
  "You are calling me from the next room, dear."
)";

// The trigger cells run stopped, which leads to the same choose as talking to the mentor. A menu
// left without a choice matches no jump: the player is walked from column 23 back to 22 and the
// scene stays 0, so the next step east stops them again. A choice writes starter as 1, 2 or 3 for
// the rival in LANE, and equipped then sets scene 1. The fruit is marked for the day last, after
// the bare no, so a berry that couldn't be given is still there to be picked.
constexpr std::string_view YARD = R"(
stopped
  stop_music
  emote YARD_MENTOR shock
  face_object YARD_MENTOR right
  face_object player left
  play_music Music_MeetTrainer
  "Wait! You can't go out there with empty pockets!"
  -> choose
mentor
  check_flag EVENT_GOT_KIVDEX no -> choose
  check_flag EVENT_BEAT_TOP_CHAMPION yes -> mentor_after
  "Eight cogs are missing from the clock. Eight people in the HALL have one each. They won't give them away. They like to be asked properly."
mentor_after
  "It ticks! I have counted to four. Then it struck, and I had to begin again."
choose
  "I am counting creatures. I always lose count at three. Take one of them along!"
  menu EMBRUIN DRIZZREW THISTOLIN
  jump_if "==" 1 fire
  jump_if "==" 2 water
  jump_if "==" 3 grass
  "Take your time. There is plenty of it about."
  walk_npc player [left]
  play_default_music
fire
  give_kivvet DEZ_001 5 BERRY
  write_mem starter 1
  -> equipped
water
  give_kivvet DEZ_003 5 BERRY
  write_mem starter 2
  -> equipped
grass
  give_kivvet DEZ_005 5 BERRY
  write_mem starter 3
  -> equipped
equipped
  "A fine choice. It chose you while you were thinking."
  set_flag EVENT_GOT_KIVDEX
  play_once Sfx_KeyItem
  "This is a KIVDEX. It writes down what you meet. Spelling is its weak point."
  give_item KIV_BALL 5
  set_scene 1
  "Now then. TILDA the clockmaker sits at the top of the tower and can't leave her clock. Somebody else must fetch the cogs."
  play_default_music
owl
  play_cry DEZ_057
  "CUCK!|It says so once an hour, and it is always right."
hawker
  "Only on Saturdays and Sundays! The other five days I rest my voice."
  open_mart HAWKER
ferryman
  "I row to NOOKTON and back. It is an old place. They have a bus stop now." no -> stay
  fade out
  warp R1_PORT 7 12 up
stay
  "The sea isn't going anywhere."
fruit
  check_daily tickhaven_fruit yes -> bare
  "Currants! One is ripe." no -> bare
  give_item BERRY 1
  no -> bare
  set_daily tickhaven_fruit
bare
  "The rest needs another day."
house_sign
  "Your house.|The door mat says GOOD MORNING. It is guessing."
hall_sign
  "HALL OF THE EIGHT COGS.|Please knock. Please wait. Please win."
centre_sign
  "HEALING CENTRE.|Beds are made at all hours, whichever they are."
shop_sign
  "THE CORNER SHOP.|If we don't have it, it is on the top shelf."
bench
  "Somebody has scratched into it: BACK IN SEVEN MINUTES."
letter_box
  "Yesterday's letters. Or today's. They are not sure."
lamp
  check_flag EVENT_BEAT_TOP_CHAMPION yes -> lamp_after
  "It was lit when the clock stopped and doesn't know when to go out."
lamp_after
  "It knows when to go out again. It stays up a little longer all the same."
boy
  check_flag EVENT_BEAT_TOP_CHAMPION yes -> boy_after
  check_time NITE yes -> boy_night
  "I've been seven for ages! My birthday is at three o'clock."
boy_after
  "It was three o'clock! I'm eight now. I had eight pieces of cake."
boy_night
  "It's dark! Does that mean it is late? Nobody sends me to bed any more."
)";

// The fan gives the RADIO CARD once, guarded by its flag, and goes on to the lucky number either
// way; that is why number has a label of its own.
constexpr std::string_view SHOP = R"(
clerk
  open_mart TICKHAVEN
shelf
  "Tins without labels. Every supper is a surprise."
maker
  "Bring me a fruit and I'll hollow it out. Tomorrow it is a ball. That's the whole secret. Don't tell anyone."
  special make_ball
fan
  check_flag EVENT_GOT_RADIO_CARD yes -> number
  "You have no radio? How do you know what to hum?"
  set_flag EVENT_GOT_RADIO_CARD
  play_once Sfx_KeyItem
  "I've put a RADIO CARD into your KIVGEAR. Now, the lucky number!"
  -> number
number
  special lucky_number
)";

// Both answers to the nurse end in bye, and the healing lies between the fades. townPlaces appends
// the sparring scripts to this text, so no label here may be called sparring or begin with spar_.
constexpr std::string_view CENTRE = R"(
nurse
  "Shall your creatures lie down for a while?" no -> bye
  fade out
  play_once Sfx_Fanfare2
  heal_party
  fade in
  "There. They asked for the window open."
  -> bye
bye
  "Come back soon!"
computer
  play_sound Sfx_Menu
  push_screen Gen2Computer
guest
  "My creature and I had a difference. She healed both of us."
)";

// The bare no asks about the trade before it. The flag is set only after that, so a swap that
// didn't come about leaves the offer open for another visit.
constexpr std::string_view UPSTAIRS = R"(
attendant
  special union_desk
trader
  check_flag EVENT_GOT_PEBBLE yes -> trader_after
  "One of my feet is cold. Would you swap a NAPSOCK for my PEBBLE?" no -> trader_waits
  trade 1
  no -> trader_waits
  set_flag EVENT_GOT_PEBBLE
  "Carry it carefully. It grows when it is passed on."
trader_after
  "Both feet are warm! That only leaves my nose."
trader_waits
  "I'm in no hurry. I've been here since the clock stopped."
deleter
  "I forget things for other people. What was it?"
  special move_deleter
)";

// What one leader says and gives, in the order of use: the challenge, the words on losing the cog,
// the item, what the item is good for, and the answer on later visits.
struct Leader {
  std::string_view before, cog, machine, advice, after;
};
// The position in this table is the leader's number: the first row goes with R2_BADGE_1, trainer
// R2_LEADER_1 and the person LEADER_1 in the HALL. Moving a row gives its words and its item to
// somebody else, and a further row would need a person, a badge and a trainer as well.
constexpr Leader LEADERS[] = {
    {"ANCHOR of the harbour. I keep a cog on my watch chain. It has stopped me being late for lunch.",
     "It went round with the tide. Now it goes with you.", "HM_FLASH",
     "That machine teaches LIGHT UP. The cave behind LANE is as dark as a boot.", "The tide comes in without a clock. Show-off."},
    {"BOBBIN. I use my cog to count stitches. You'll have to unpick me first.", "There goes my pattern. It was only a sock.", "HM_CUT",
     "SNIP goes through small trees. Mind the roots, they have feelings.", "Without it I knit by ear."},
    {"CRUST, baker. My cog cuts the biscuits. Teeth all round, see?", "Now they'll be square. People will talk.", "HM_STRENGTH",
     "HEAVE-HO moves whatever has no handle.", "Square biscuits. They fit the tin!"},
    {"VESPER. I keep the night. Speak softly, it has only just dropped off.", "Take it. Night will find the way without.", "HM_SURF",
     "SET SAIL carries you over water. Both of you, if you sit still.", "Hush."},
    {"RIVET. I found a cog in my soup and kept it. Who takes a cog out of the soup takes it from me!",
     "I'm told the soup was the clock's, too.", "HM_FLY", "UP AND AWAY brings you to any town that knows your face.",
     "The soup tastes of more now."},
    {"TUMBLE! I roll my cog down the hill and run after it. I've never won.", "You're faster than the hill.", "TM_HEADBUTT",
     "KNOCK KNOCK on a round tree, and somebody falls out. Say sorry.", "Now I run after my hat."},
    {"RIMA. My cog was frozen in a pond. I skate round it when I think.", "It melted when you said please.", "HM_WHIRLPOOL",
     "BATH PLUG calms what goes round and round.", "I skate in straight lines now. It ends in hedges."},
    {"SASHA. First prize for deportment, eight years running. The cog is on my sash.", "Well worn, and well won.", "HM_WATERFALL",
     "GUTTER SPOUT takes you up where water comes down. TILDA waits at the top.", "I have pinned a pastry there. Nobody has noticed."},
};

// Begins with the fixed scripts and appends two labels for each leader, so the steps of a
// challenge are written down once. welcome sets scene 1, which keeps it from greeting again on the
// next visit.
std::string hallScripts() {
  std::string text = R"(
welcome
  emote HALL_GUIDE happy
  "Welcome to the HALL! Eight people, eight cogs. Begin on the left and work your way up. Everybody does."
  set_scene 1
guide
  "Lost? Left, right, left, right. It's a hall, not a maze."
guest
  check_badge R2_BADGE_1 yes -> guest_proud
  "I'm only looking. One day I'll ask for a cog myself."
guest_proud
  "You did it! So I bought a white coat. It helps me look as if I had known."
statue
  "It has been pointing at the clock for a hundred years. At last somebody looks."
too_early
  "First things first, and I'm not first. Ask the one before me."
)";
  // For i = 1 this writes leader_2 and leader_2_after: with R2_BADGE_2 the talk goes to the
  // latter, without R2_BADGE_1 to too_early, and otherwise on to the battle against R2_LEADER_2.
  for (size_t i = 0; i < std::size(LEADERS); ++i) {
    const Leader& leader = LEADERS[i];
    std::string n = std::to_string(i + 1), badge = "R2_BADGE_" + n;
    // Steps are indented by two spaces and labels stand at the margin, as in the fixed scripts.
    auto line = [&](const std::string& row) { text += "  " + row + "\n"; };
    // The quotes are added here, so the words in the table must not contain a double quote.
    auto say = [&](std::string_view words) { line('"' + std::string(words) + '"'); };
    text += "leader_" + n + "\n";
    // Asked before anything else, so a leader whose badge the player holds goes straight to the
    // closing words and doesn't fight again.
    line("check_badge " + badge + " yes -> leader_" + n + "_after");
    // Badges count from 1, so i is the number of the leader before. The first leader has nobody to
    // wait for.
    if (i > 0) line("check_badge R2_BADGE_" + std::to_string(i) + " no -> too_early");
    say(leader.before);
    line("start_battle trainer R2_LEADER_" + n + " 1");
    line("set_beaten HALL_LEADER_" + n);
    say(leader.cog);
    line("give_badge " + badge);
    line("give_item " + std::string(leader.machine) + " 1");
    say(leader.advice);
    // The guest in the HALL has the sprite VAR_0. The first badge turns it into SCIENTIST, the
    // white coat that guest_proud talks about.
    if (i == 0) {
      line("set_engine_flag 21");
      line("variable_sprite 0 SCIENTIST");
    }
    // The last leader also sets the clock moving. This hangs on index 7 and not on the end of the
    // table, so it must be changed by hand if rows are added or removed.
    if (i == 7) {
      line("shake 60");
      line("play_once Sfx_TrainArrived");
      say("Did you hear that? The clock has moved! And something has jumped out of it. Three somethings!");
      line("special release_roamers");
    }
    text += "leader_" + n + "_after\n";
    say(leader.after);
  }
  return text;
}

// The sparring partner: menus with every effect that a move can have, and a battle for each.
std::string sparringScripts() {
  static constexpr size_t ROWS = 6;
  // The opening leads to sparring_0, which the loop below writes only if there is a move to offer;
  // sparringMoves() must not be empty.
  std::string text = "sparring\n  \"I know every trick there is, and I'm happy to lose to any of them. Which one?\"\n  -> sparring_0\n";
  std::vector<SparringMove> all = sparringMoves();
  // A page holds up to six moves and MORE. With 14 moves the pages start at 0, 6 and 12, and the
  // last has only two rows, so MORE is answer 3 there instead of 7.
  for (size_t first = 0, page = 0; first < all.size(); first += ROWS, ++page) {
    size_t count = std::min(ROWS, all.size() - first);
    // MORE goes round in a circle: with 14 moves, 12 + 6 is not below 14, so sparring_2 leads back
    // to sparring_0. If all moves fit on one page, it leads to itself.
    std::string name = "sparring_" + std::to_string(page), next = "sparring_" + std::to_string(first + ROWS < all.size() ? page + 1 : 0),
                menu, jumps;
    for (size_t i = 0; i < count; ++i) {
      menu += " \"" + std::string(all[first + i].name) + '"';
      // Answers count from 1 within the page, battles from 1 over the whole list: the third row of
      // the page that starts at 6 is answer 3 and leads to spar_9.
      jumps += "  jump_if \"==\" " + std::to_string(i + 1) + " spar_" + std::to_string(first + i + 1) + "\n";
    }
    text += name + "\n  menu" + menu + " \"MORE\"\n" + jumps + "  jump_if \"==\" " + std::to_string(count + 1) + " " + next + "\n";
  }
  // The number of a move is also the party of the trainer SPARRING, so those parties must keep the
  // order of sparringMoves(). canlose lets the script go on after a defeat, and spar_over heals
  // whichever way it went.
  for (size_t n = 1; n <= all.size(); ++n) {
    std::string number = std::to_string(n);
    text += "spar_" + number + "\n  start_battle trainer SPARRING " + number + " canlose\n  -> spar_over\n";
  }
  return text + "spar_over\n  heal_party\n  \"That's how it goes. Another day, another trick.\"\n";
}

}  // namespace

// Doors find each other by their position in the list, so inserting a row in the middle changes
// where others lead. YARD lists HOUSE, HALL, CENTRE and SHOP, hence the SHOP's exits say YARD 4.
// An exit two cells wide takes a row for each cell, which makes the stairs in HOUSE its door 3,
// the one ROOM names.
std::vector<Place> townPlaces() {
  // Place keeps scripts only as a view, so the built texts are static: ordinary local strings
  // would be gone once the list is returned. They are built on the first call and shared by later
  // ones. The plan is a string of its own and may come from a temporary.
  static const std::string HALL = hallScripts(), SPARRING = std::string(CENTRE) + sparringScripts();
  // Rooms that use planOf take only the plan from there; the cells of their doors, signs and
  // people are given here and must fit it. KIVCENTER_2F leads to door 3 of LAST_MAP, so a centre
  // below it needs its stairs as the third door, as CENTRE has. The YARD's triggers cover both
  // rows that are open to the east, 10 and 11, so nobody gets past the mentor in scene 0. The
  // OWL's hours, 18 to 4, run over midnight.
  return {
      {.id = "ROOM",
       .environment = "INDOOR",
       .tileset = "HOUSE",
       .border = "XX\nXX",
       .landmark = 1,
       .plan = planOf("HOME_HOUSE_2F"),
       .doors = {{8, 1, "HOUSE", 3}},
       .signs = {{3, 5, "computer"},
                 {6, 0, "clock"},
                 {2, 1, "bookshelf"},
                 {3, 1, "bookshelf"},
                 {0, 1, "wardrobe"},
                 {0, 4, "bed"},
                 {0, 5, "bed"}},
       .people = {{"DOLL", "VAR_8", 5, 2}},  // a decoration, once there is one
       .scripts = ROOM},
      {.id = "HOUSE",
       .environment = "INDOOR",
       .tileset = "HOUSE",
       .border = "XX\nXX",
       .landmark = 1,
       .plan = planOf("HOME_HOUSE_1F"),
       .doors = {{4, 7, "YARD", 1}, {5, 7, "YARD", 1}, {8, 1, "ROOM", 1}},
       .signs = {{4, 1, "tv"}, {1, 1, "stove"}, {2, 1, "stove"}, {6, 1, "clock"}, {7, 1, "cookbook"}},
       .people = {{"MOM", "MOTHER", 5, 4, "left"}},
       .scripts = HOUSE},
      {.id = "YARD",
       .environment = "TOWN",
       .tileset = "OUTDOORS",
       .border = "TT\nTT",
       .landmark = 1,
       .plan = R"(
TTTTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTTTT
TT,AAAAA,,,ff,,,GGGGGGGGTT
TT,AAAAA,o,,,,o,GGGGGGGGTT
TT,AAAAA,,,bb,,,GGGGGGGGTT
TT,AADAAm,,,,,,,GGGGDGGGTT
TT,,,.,,s,,,,,,,,,s,.,,,TT
TT,,,................,,,TT
TT,,,,,,,,l..l,,,,,,,,,,TT
TT,,,,,,,,,..,,,,,,,,,,,TT
TT,KKKKKK,,...............
TT,KKKKKK,,...............
TT,KKKKKK,,..,MMMMMM,,,,TT
TT,KKDKKK,,..,MMMMMM,,o,TT
TT,,,.,s,,,..,MMMMMM,,,,TT
TT,,,........sMMDMMMC,,,TT
TT,ff,,,,,,.........wwwwTT
TT,ff,,b,,,,ff,,,,,.wwwwTT
TTTTTTTTTTTTTTTTTTTTTTTTTT
TTTTTTTTTTTTTTTTTTTTTTTTTT)",
       .doors = {{5, 5, "HOUSE", 1}, {20, 5, "HALL", 1}, {5, 13, "CENTRE", 1}, {16, 15, "SHOP", 1}},
       .connections = {{"east", "LANE", 0}},
       .signs = {{8, 6, "house_sign"},
                 {18, 6, "hall_sign"},
                 {7, 14, "centre_sign"},
                 {13, 15, "shop_sign"},
                 {22, 13, "fruit"},
                 {10, 8, "lamp"},
                 {13, 8, "lamp"},
                 {11, 4, "bench"},
                 {12, 4, "bench"},
                 {7, 17, "bench"},
                 {8, 5, "letter_box"}},
       .people = {{"MENTOR", "MENTOR", 22, 9, "down"},
                  {.role = "OWL", .sprite = "BIRD", .x = 13, .y = 5, .move = "walk", .from = 18, .to = 4},
                  {.role = "HAWKER", .sprite = "GAMBLER", .x = 21, .y = 14, .days = {0, 6}},
                  {"FERRYMAN", "FISHER", 19, 17, "right"},
                  {"BOY", "BOY", 9, 9, "down", "walk"}},
       .sceneTriggers = {{23, 10, "stopped"}, {23, 11, "stopped"}},
       .scripts = YARD,
       .townFly = "5 6"},
      {.id = "SHOP",
       .environment = "INDOOR",
       .tileset = "SHOP",
       .border = "XX\nXX",
       .landmark = 1,
       .plan = planOf("TOWN2_MART"),
       .doors = {{3, 7, "YARD", 4}, {4, 7, "YARD", 4}},
       .signs = {{0, 1, "shelf"}, {1, 1, "shelf"}, {3, 4, "shelf"}, {4, 4, "shelf"}, {6, 4, "shelf"}, {7, 4, "shelf"}},
       .people = {{"CLERK", "CLERK", 0, 5, "right"}, {"MAKER", "OLD_MAN", 5, 5, "up"}, {"FAN", "GIRL", 2, 2, "right"}},
       .scripts = SHOP},
      {.id = "CENTRE",
       .environment = "INDOOR",
       .tileset = "CENTRE",
       .border = "XX\nXX",
       .landmark = 1,
       .plan = planOf("TOWN2_KIVCENTER"),
       .doors = {{4, 7, "YARD", 3}, {5, 7, "YARD", 3}, {0, 3, "KIVCENTER_2F", 1}},
       .signs = {{8, 1, "computer"}},
       .people = {{"NURSE", "NURSE", 4, 1}, {"SPARRING", "DIGGER", 9, 4, "left"}, {"GUEST", "WOMAN", 2, 5, "left"}},
       .scripts = SPARRING,
       .healPoint = "4 3"},
      {.id = "KIVCENTER_2F",
       .environment = "INDOOR",
       .tileset = "CENTRE",
       .border = "XX\nXX",
       .plan = R"(
WWoWWWWWWoWW
............
CCCC.CCC.CCC
S...........
...rr..rr...
tt.rr..rr.tt
p..........p
............)",
       .doors = {{0, 3, "LAST_MAP", 3}},
       .people = {{"ATTENDANT", "WOMAN", 6, 1}, {"TRADER", "SCOUT", 4, 5}, {"DELETER", "OLD_MAN", 9, 5, "left"}},
       .scripts = UPSTAIRS},
      {.id = "HALL",
       .environment = "INDOOR",
       .tileset = "GYMS",
       .border = "XX\nXX",
       .landmark = 2,
       .plan = R"(
WWWWWWWWWWWW
WWWWl..lWWWW
W..........W
W...zzzz...W
W.Y.zzzz.Y.W
W...zzzz...W
W...zzzz...W
W.Y.zzzz.Y.W
W...zzzz...W
W...zzzz...W
W.Y.zzzz.Y.W
W...zzzz...W
W...zzzz...W
W.Y......Y.W
W..........W
WWWWWmmWWWWW)",
       .doors = {{5, 15, "YARD", 2}, {6, 15, "YARD", 2}},
       .signs = {{2, 13, "statue"},
                 {9, 13, "statue"},
                 {2, 10, "statue"},
                 {9, 10, "statue"},
                 {2, 7, "statue"},
                 {9, 7, "statue"},
                 {2, 4, "statue"},
                 {9, 4, "statue"}},
       .people = {{"LEADER_1", "FISHER", 3, 11, "right"},
                  {"LEADER_2", "GARDENER", 8, 11, "left"},
                  {"LEADER_3", "CLERK", 3, 8, "right"},
                  {"LEADER_4", "WOMAN", 8, 8, "left"},
                  {"LEADER_5", "DIGGER", 3, 5, "right"},
                  {"LEADER_6", "KITE_BOY", 8, 5, "left"},
                  {"LEADER_7", "SCOUT", 4, 2},
                  {"LEADER_8", "SISTER", 7, 2},
                  {"GUIDE", "GYM_GUIDE", 4, 14, "right"},
                  {"GUEST", "VAR_0", 8, 14, "left"}},
       .scripts = HALL,
       .scenes = {"welcome"}},
  };
}

}  // namespace practice::gen2
