// The fair, where every kind of ground can be tried.
#include <set>

#include "import/cell_codes.hpp"
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

// Builds three linked places: a fairground with a stall for each ground behaviour, a games tent
// and a dark tent. The fairground is worked out: the behaviours are gathered and counted, the plan
// is sized to hold them, and paths, stalls and tents are written over it while warps, patches,
// signs and talk are collected beside it. The two tents are fixed plans with scripts. Places find
// each other by id and by a warp's position in the other's list, counted from 1, so the order of
// warps matters as much as their coordinates.
struct Pitch {
  std::string_view behaviour, words;
};
constexpr Pitch PITCHES[] = {
    {"NORMAL", "Plain ground. The best we have."},
    {"TALL_GRASS", "Somebody lives in it. Knock first."},
    {"CAVE", "All of the cave, none of the roof."},
    {"RUNNING_DISALLOWED", "No running. The floor is asleep."},
    {"NO_RUNNING", "No running. The floor is asleep."},
    {"INDOOR_ENCOUNTER", "A carpet with a secret."},
    {"MOUNTAIN_TOP", "The top of a mountain. The rest is to follow."},
    {"POND_WATER", "Water, from a pond. We asked the pond."},
    {"FAST_WATER", "Late water. It is in a hurry."},
    {"DEEP_WATER", "Goes on for quite a while, downwards."},
    {"WATERFALL", "It has been told to stop. It says it can't."},
    {"OCEAN_WATER", "With real salt. Please do not season."},
    {"PUDDLE", "One jump each. There is a queue."},
    {"SHALLOW_WATER", "For careful socks."},
    {"STRENGTH_BUTTON", "Do not press. Well, now you have read it."},
    {"SAND", "Counted this morning. All there."},
    {"SEAWEED", "It waves. Wave back."},
    {"ICE", "Once you start, you are an expert."},
    {"THIN_ICE", "For people who like to be brief."},
    {"CRACKED_ICE", "You should have come yesterday."},
    {"HOT_SPRINGS", "Bring a towel. Take your own one home."},
    {"ROCK_STAIRS", "Up is down, if you come from there."},
    {"JUMP_SOUTH", "Hop. There is no way back but round."},
    {"WALK_EAST", "Saves you the trouble."},
    {"WALK_WEST", "Saves you the trouble, the other way."},
    {"WALK_NORTH", "This floor knows where it is going."},
    {"WALK_SOUTH", "This floor is going home."},
    {"SLIDE_EAST", "Keep your arms in."},
    {"SLIDE_WEST", "Keep your hat on."},
    {"SPIN_RIGHT", "For those who can't decide."},
    {"SPIN_LEFT", "For those who could not decide before."},
    {"STOP_SPINNING", "Here you may be sick."},
    {"CAVE_DOOR", "Leads to the gate. Everything does."},
    {"LADDER", "It is longer from above."},
    {"FALL_WARP", "Mind the hole. The hole minds you."},
    {"REGULAR_WARP", "Here. There. Thank you."},
    {"BOOKSHELF", "Take one, leave one, mix them up."},
    {"TELEVISION", "The weather. Again."},
    {"KITCHEN", "Something simmers."},
    {"TRASH_BIN", "Somebody's treasure. Not ours."},
    {"CUP", "Empty. It is looking for a fish."},
    {"BURGLARY", "There was something here."},
    {"PORTHOLE", "For looking out. Or in. Be honest."},
    {"VIDEO_GAME", "A small person in there waits for you to press A."},
    {"LONG_GRASS", "We lost a gardener in it. He likes it there."},
    {"SHORT_GRASS", "Long grass, when it was young."},
    {"ASHGRASS", "Shake before use."},
    {"DEEP_SAND", "Shoes go in. Fewer come out."},
    {"FOOTPRINTS", "Try yours. They all fit."},
    {"NO_SURFACING", "There is a ceiling. Sorry."},
    {"CRACKED_FLOOR", "Think light thoughts."},
    {"CRACKED_FLOOR_HOLE", "Somebody thought of lunch."},
    {"BUMPY_SLOPE", "Hop, hop, hop."},
    {"MUDDY_SLOPE", "With a run-up, or not at all."},
    {"VERTICAL_RAIL", "For one wheel and a good deal of nerve."},
    {"HORIZONTAL_RAIL", "The same, lying down."},
    {"PLANK_BRIDGE", "It creaks in tune."},
    {"SECRET_BASE_JUMP_MAT", "Higher!"},
    {"SECRET_BASE_SPIN_MAT", "Round!"},
    {"SECRET_BASE_WALL", "A wall. Ask it nothing, it tells no lies."},
    {"WATER_DOOR", "Wet, but a door."},
};

// The text of a sign: the name of the ground, and what it does.
std::string inWords(std::string_view behaviour) {
  std::string words;
  for (char letter : behaviour) words += letter == '_' ? ' ' : letter;
  auto pitch = std::ranges::find(PITCHES, behaviour, &Pitch::behaviour);
  // The slash parts the heading from the remark, as in THIN ICE/For people who like to be brief. A
  // name that has no entry in PITCHES comes back alone, without a slash.
  return pitch == std::end(PITCHES) ? words : words + "/" + std::string(pitch->words);
}

}  // namespace

// The gate leads to warp number warp in the place from. The flag dunmere picks which part of the
// behaviour table is shown, and which scripts and people come with it.
Place fair(std::string_view pair, std::string_view from, int warp, bool dunmere) {
  // A stall is four cells square: grass on top, two rows for sign and ground, and the lane below.
  // EDGE is the depth of the trees on each side.
  constexpr int ACROSS = 8, STALL = 4, EDGE = 2;
  std::vector<std::string_view> grounds;
  std::set<int> seen;
  // The id is entered last, after the other tests have passed, so a row that is turned down does
  // not use up its id for a later name. Of several names with one id, the first gets the stall.
  for (const import::CellBehaviour& row : import::BEHAVIOURS)
    if (dunmere == (row.id >= import::DUNMERE_BASE) && !row.name.starts_with("UNUSED") && seen.insert(row.id).second)
      grounds.push_back(row.name);

  // The division rounds up, so a part-filled row still gets its space: 50 grounds make 7 rows, a
  // width of 36 and a height of 7 * 4 + 4 + 4 = 36. The last 4 is the strip between stalls and
  // trees that holds the gate.
  const int width = ACROSS * STALL + EDGE * 2, rows = int(grounds.size() + ACROSS - 1) / ACROSS, height = rows * STALL + EDGE * 2 + 4;
  const int middle = width / 2, gate = height - 3;
  std::vector<std::string> plan(size_t(height), "TT" + std::string(size_t(width - EDGE * 2), ',') + "TT");
  for (int y : {0, 1, height - 2, height - 1}) plan[size_t(y)] = std::string(size_t(width), 'T');
  // Puts letters over as many old ones, so the row keeps its length. They must fit between x and
  // the right edge: a run past the end would lengthen the row and put the plan out of square.
  auto lay = [&](int x, int y, std::string_view letters) { plan[size_t(y)].replace(size_t(x), letters.size(), letters); };
  for (int y = EDGE + rows * STALL; y <= gate; ++y) lay(middle - 1, y, "..");  // from the gate, and a lane before each row
  for (int row = 0; row < rows; ++row) lay(EDGE, EDGE + row * STALL + 3, std::string(size_t(width - EDGE * 2), '.'));
  // Twelve letters from column 3 end at column 14, and the four on the other side begin at 21, so
  // both leave the path in columns 17 and 18 free.
  lay(EDGE + 1, gate, "lf,,,ff,l,ff");
  lay(middle + 3, gate, "l,ff");

  Place place{.id = "FAIR", .pair = pair, .border = "TT\nTT", .section = "THE FAIR", .type = 1, .song = "MUS_FAIR"};
  // This warp has to go in first: the stalls that lead somewhere and the hole in the dark tent
  // come back to number 1 of FAIR.
  place.warps.push_back({middle, gate, from, warp});
  place.patches.push_back({middle, gate, 1, 1, "SOUTH_ARROW_WARP"});
  for (size_t i = 0; i < grounds.size(); ++i) {
    int x = EDGE + int(i) % ACROSS * STALL, y = EDGE + int(i) / ACROSS * STALL;
    uint8_t code = import::cellCode(false, import::behaviourId(grounds[i]));
    // Codes from 0x60 to 0x7F get a warp below. Codes with 0xA in the upper half are laid as a
    // strip, two cells wide and one high.
    bool leads = code >= 0x60 && code < 0x80, ledge = code >> 4 == 0xA;
    // A ground with a warp is a single cell, since only one warp is added for it; on a larger
    // patch the other cells would look the same and lead nowhere.
    int side = leads ? 1 : 2;
    lay(x, y + 1, "s,,,");
    lay(x, y + 2, ",,,,");
    place.patches.push_back({x + 1, y + 1, side, ledge ? 1 : side, grounds[i]});
    // The strip fills the column between a two-cell ground and the next stall's sign. The test is
    // for the start of the name, so STOP_SPINNING itself and the spin mat do not get one.
    if (grounds[i].starts_with("SPIN_"))
      place.patches.push_back({x + 3, y + 1, 1, 2, "STOP_SPINNING"});  // otherwise neighbouring spinners would pass the player to and fro
    if (leads) place.warps.push_back({x + 1, y + 1, "FAIR", 1});       // every way down leads back to the gate
    std::string script = "stall" + std::to_string(i);
    // The label must equal the script name given to the sign, and this line has to come before the
    // move below, after which script can't be relied on.
    place.talk += script + "\n  \"" + inWords(grounds[i]) + "\"\n";
    place.signs.push_back({x, y + 1, std::move(script)});
  }
  constexpr int GAMES = EDGE + 1;
  for (int y = gate - 3; y < gate; ++y) lay(GAMES, y, y == gate - 1 ? "MMDMM" : "MMMMM");
  // Comes after the stalls' warps, so its number depends on how many grounds lead somewhere: with
  // 9 of those it is number 11, and the dark tent 12. The back given to fairGames and fairTent has
  // to match.
  place.warps.push_back({GAMES + 2, gate - 1, "FAIR_GAMES", 1});
  // The dark tent stands by the gate; its way is the last one.
  const int tent = width - EDGE - 6, top = gate - 4;
  for (int y = top; y < top + 4; ++y) lay(tent, y, y == top + 3 ? "MMDMM" : "MMMMM");
  place.warps.push_back({tent + 2, top + 3, "FAIR_TENT", 1});
  // This assigns the whole list, so anybody added earlier would be lost; the others are appended
  // afterwards.
  place.people = {{"CLERK", middle - 3, gate - 1, 8, "barker"},
                  {"GIRL", middle + 4, gate - 1, 2, "lost", {}, 2},
                  {"OLD_MAN", tent - 1, top + 4, 8, "tent"},
                  {"GENTLEMAN", middle - 7, gate - 1, 8, "conjurer"}};
  // The script hands 5 to the effect as its argument 0, so nobody may be put in before the stone.
  // It also sends the stone back to middle - 9, the column given here.
  if (!dunmere) place.people.push_back({"METEORITE", middle - 9, gate - 1, 8, "stone"});  // the fifth: the conjurer moves it
  place.people.push_back({"OLD_MAN", middle + 7, gate - 1, 8, "tutor"});
  place.people.push_back({"CLERK", middle - 5, gate - 1, 8, dunmere ? "referee" : "televisions"});
  if (!dunmere) place.people.push_back({"GENTLEMAN", middle + 9, gate - 1, 8, "tower"});
  // The conjurer's own cell, spliced in after effect_arg 0: with middle 18 it reads 11, then on a
  // new line effect_arg 1 and the row. If he moves in the people list, this has to move too.
  const std::string at = std::to_string(middle - 7) + "\n  effect_arg 1 " + std::to_string(gate - 1);
  // Each half must define the labels that its own people name: referee on one side, televisions,
  // tower and stone on the other, tutor and conjurer on both. After a choice the compared number
  // is its place in the list, counted from 0, and the last choice has no comparison but falls
  // through. The fright, the riddle and love need the argument set before their jumps; sparks sets
  // its own. Where the tutor lends a creature, the party is saved first and loaded after the
  // battle, or the player would be left with the loan.
  place.talk += dunmere ? R"(
referee
  "Ding! Five houses, five sorts of rules!|Where do you fight?"
  choose [THE ARENA,THE DOME,THE PALACE,THE PYRAMID,THE PIKE,THE BOOK,NOWHERE] 1 1 0 0
  copy_var VAR_TEMP_3 VAR_RESULT
  compare VAR_TEMP_3 0
  goto_if 1 @house.arena
  compare VAR_TEMP_3 1
  goto_if 1 @house.dome
  compare VAR_TEMP_3 2
  goto_if 1 @house.palace
  compare VAR_TEMP_3 3
  goto_if 1 @house.pyramid
  compare VAR_TEMP_3 4
  goto_if 1 @house.pike
  compare VAR_TEMP_3 5
  goto_if 1 @house.book
  "Nowhere! The oldest house of all. It has no roof."
house.arena
  trainer_battle arena TRAINER_KITE_BOY_PIP "Three turns each! Then I decide. I have a bell." "The bell has spoken."
  "Ding! That was you!"
house.dome
  trainer_battle dome TRAINER_KITE_BOY_PIP "In the dome everything is as usual. But it echoes." "Usual... usual... usual..."
  "You won... won... won..."
house.palace
  trainer_battle palace TRAINER_KITE_BOY_PIP "In the palace nobody gives orders. Tell it to fight, and then sit down." "It did not listen to me, either."
  "It has fought well! Ask it how."
house.book
  "I write it all down. In pencil, to be kind."
  special frontier_records
house.pyramid
  "Leave your bag with me, I shan't look into it. There is one inside that you may borrow. It is the dark thing next to the other dark things."
  warp MAP_BATTLE_PYRAMID_FLOOR 255 6 8
house.pike
  "The pike has many rooms, and you may open one door. I have opened it for you, it was quicker."
  warp MAP_BATTLE_PIKE_WILD_ROOM 255 5 5
tutor
  night -> tutor.night
  "I can roll a ball round a corner! Well, straight on. Would you like to watch?" no -> tutor.later
  special SavePlayerParty
  set_var VAR_0x8004 SPECIES_DEZ_002
  set_var VAR_0x8005 7
  special LendKivvet
  set_wild SPECIES_DEZ_009 7 0
  wild_battle lesson
  special LoadPlayerParty
  "There! And now I let it go again. It has to be home for tea."
conjurer
  "Wonders! Small ones, by the piece! Which one?"
  choose [A BIRD,SPARKS,A FRIGHT,A RIDDLE,LOVE,NOTHING] 1 1 0 0
  copy_var VAR_TEMP_3 VAR_RESULT
  compare VAR_TEMP_3 0
  goto_if 1 @wonder.bird
  compare VAR_TEMP_3 1
  goto_if 1 @wonder.sparks
  effect_arg 0 VAR_LAST_TALKED
  compare VAR_TEMP_3 2
  goto_if 1 @wonder.fright
  compare VAR_TEMP_3 3
  goto_if 1 @wonder.riddle
  compare VAR_TEMP_3 4
  goto_if 1 @wonder.love
  "Nothing! My masterpiece. There, did you see?"
wonder.bird
  effect 30
  wait_effect 30
  "It is always the same bird. She has a key."
wonder.sparks
  effect_arg 0 )" + at + R"(
  effect 54
  wait_effect 54
  "Not hot at all! Ow."
wonder.fright
  effect 0
  wait_effect 0
  "I frighten myself every time."
wonder.riddle
  effect 33
  wait_effect 33
  "What has four legs and waits? ...A table."
wonder.love
  effect 46
  wait_effect 46
  "That one is real. Tell my wife."
)"
                        : R"(
televisions
  check_item ITEM_DEMO_TV 1
  compare VAR_RESULT 0
  goto_if 5 @televisions.again
  "A television, for the pocket! It has only one programme, but that one knows everything. Take it, I keep hearing it talk."
  give_item ITEM_DEMO_TV 1
  "{PLAYER} got the POCKET TV! Somebody in there says hello."
tower
  "I stand for the tower. It is not up yet, but we fight as if it were: the winner gets honour, the loser gets the bill.|Upstairs?" no -> tower.down
  trainer_battle tower TRAINER_KITE_BOY_PIP "Seventh floor! I am out of breath already." "I shall take the stairs down, then."
  check_item ITEM_VS_SEEKER 1
  compare VAR_RESULT 0
  goto_if 5 @tower.again
  "Honour weighs nothing, that is the good thing about it. Take this bell as well. Ring it on the road, and whoever lost to you once may like to do so again."
  give_item ITEM_VS_SEEKER 1
tower.again
  "I have counted the steps of the tower. None yet. We are making good time."
tower.down
  "Down is also a direction. We have that too."
televisions.again
  "Does it still talk? Mine only ever explained things. All night."
tutor
  night -> tutor.night
  "I can roll a ball round a corner! Well, straight on. Would you like to watch?" no -> tutor.later
  set_wild SPECIES_DEZ_009 7 0
  wild_battle lesson
  "There! And now I let it go again. It has to be home for tea."
conjurer
  "This stone weighs as much as a cow! I move it with my eyebrows.|Shall I?" no -> wonder.later
  effect_arg 0 5
  effect_arg 3 )" + std::to_string(middle - 10) +
                              "\n  effect_arg 4 " + std::to_string(gate - 1) + R"(
  effect_arg 5 30
  effect 67
  wait_effect 67
  "There! And back again, before anybody trips."
  effect_arg 3 )" + std::to_string(middle - 9) +
                              R"(
  effect 67
  wait_effect 67
wonder.later
  "My eyebrows thank you. They were tired."
stone
  "It is made of paper. It is very good at it."
)";
  // Both halves above share these, which is why tutor.night and tutor.later live here. The raw
  // text opens with a line break, so its first label begins a line of its own.
  place.talk += R"(
onEnter
  set_flag FLAG_WORLD_MAP_THIRD_TOWN
barker
  night -> barker.night
  "Walk up, walk up! Every kind of ground there is, and two that there are not!|
   Whatever swallows you spits you out at the gate. Our promise!"
barker.night
  "Walk up, walk up, but softly! Half of the ground is asleep."
lost
  night -> lost.night
  "I am not lost. I know where I am. Everybody else is lost."
tutor.night
  "In the dark I hit everything. Only never what I throw at."
tutor.later
  "Later, then. The corner is not going anywhere."
lost.night
  "Now it is dark, and not even the others can find me. I have won!"
tent
  night -> tent.night
  "The dark tent! Nobody has seen what is in it.|That is the whole idea."
tent.night
  "At night the dark is free of charge. But ours has seats."
)";
  // Left to the end because lay works on the separate rows; anything laid after this would not
  // reach the place.
  for (const std::string& row : plan) place.plan += row + "\n";
  return place;
}

// Both door cells lead to the same warp of the fair, number back. Coordinates count from 0 at the
// first row of letters, after the line break that opens the plan: the letters mm are in columns 5
// and 6 of row 7, where the warps are. The same goes for the signs, with the sleeping machine at
// the question mark in column 2 of row 5.
Place fairGames(std::string_view pair, int back, bool dunmere) {
  // The scripts test before they give. The seller asks for the coin case and then for 400 before
  // taking any money, and the wife hands over her 50 coins only when the case has gone into the
  // bag. Machines and wheels turn away a player without a case at one shared label, caseless. The
  // flag for the case is set only when dunmere is false.
  return {.id = "FAIR_GAMES",
          .pair = pair,
          .border = "XX\nXX",
          .section = "THE FAIR",
          .plan = R"(
WWoWWWWWWoWW
.........C..
.$$$.@@..C..
.........CCC
............
.$?$..rr....
p.....rr...p
.....mm.....)",
          .type = 8,
          .song = "MUS_FAIR",
          .warps = {{5, 7, "FAIR", back}, {6, 7, "FAIR", back}},
          .people = {{"CLERK", 10, 2, 8, "prizes"},
                     {"WOMAN", 4, 4, 8, "wife"},
                     {"GIRL", 10, 5, 9, "seller"},
                     {"OLD_MAN", 1, 6, 7, "gambler"},
                     {"YOUNGSTER", 7, 3, 7, "watcher"}},
          .signs = {{1, 2, "machine"},
                    {2, 2, "machine"},
                    {3, 2, "machine"},
                    {1, 5, "machine"},
                    {3, 5, "machine"},
                    {2, 5, "asleep"},
                    {5, 2, "wheel"},
                    {6, 2, "wheel"}},
          .talk = R"(
prizes
  "Prizes! For coins only. I can't be bribed with cake. People have tried. Please go on trying."
  open_mart [ITEM_POTION,ITEM_ANTIDOTE,ITEM_REPEL,ITEM_REVIVE,ITEM_RARE_CANDY] prize
  "Come back when you rattle."
wife
  check_item ITEM_COIN_CASE 1
  compare VAR_RESULT 0
  goto_if 5 @wife.again
  "My husband says that luck is only practice. He has practised since Monday.|Take his coin case, dear. Then he must come home for supper."
  give_item ITEM_COIN_CASE 1
  compare VAR_RESULT 0
  goto_if 1 @wife.full
  give_coins 50)" +
                  std::string(dunmere ? "" : "\n  set_flag FLAG_GOT_COIN_CASE") + R"(
  play_fanfare MUS_OBTAIN_KEY_ITEM
  wait_fanfare
  "{PLAYER} got the COIN CASE! Fifty coins giggle in it."
wife.full
  "Your bag is full already? Then you are the lucky one."
wife.again
  "He came home! He brought the supper. He had WON it."
seller
  check_item ITEM_COIN_CASE 1
  compare VAR_RESULT 0
  goto_if 1 @seller.pocketless
  "Twenty coins for 400. They are like all others, only I have warmed them up. Will you?" no -> seller.later
  check_money 400
  compare VAR_RESULT 0
  goto_if 1 @seller.poor
  take_money 400
  give_coins 20
  play_sound SE_SHOP
  "There they go. Write to me, I said. They never write."
seller.later
  "They are in no hurry. They are coins."
seller.poor
  "You are short of money. So were they, before they became coins."
seller.pocketless
  "Where would you put them? In your sock? Ask the lady over there."
gambler
  night -> gambler.night
  "I always stop the last wheel too late. Once I stopped it on a Tuesday."
gambler.night
  "One more game, and then to bed. I said so yesterday as well. It is still the same game."
watcher
  "I have never played. I only watch. So far I have won every time."
machine
  check_item ITEM_COIN_CASE 1
  compare VAR_RESULT 0
  goto_if 1 @caseless
  "Three wheels and a lever. It winks at you. Play?" no -> politely
  special slot_machine
asleep
  "OUT OF ORDER/It won, and has gone to the seaside."
wheel
  check_item ITEM_COIN_CASE 1
  compare VAR_RESULT 0
  goto_if 1 @caseless
  "A wheel as tall as you. It would so like a push. Give it one?" no -> politely
  special roulette
caseless
  "It has a slot, just as wide as a coin. You have nothing to keep coins in."
politely
  "It stops winking. It understands."
)"};
}

// A dark tent with a hole in the middle.
Place fairTent(std::string_view pair, int back, bool dunmere) {
  // No letter in the plan shows the hole: it is the patch in column 10 of row 2, and the warp with
  // the same coordinates, which drops the player at the gate and not at back. The kind of patch,
  // the darkness on entering and the extra flag after lighting the lamp depend on dunmere. Saying
  // no to the lamp skips the lighting and goes to the label dark.
  return {.id = "FAIR_TENT",
          .pair = pair,
          .border = "XX\nXX",
          .section = "THE FAIR",
          .plan = R"(
WWWWWWWWWWWW
............
....rr......
............
..l.....r...
............
.....r....l.
............
............
.....mm.....)",
          .type = 4,
          .song = "MUS_CAVE",
          .warps = {{5, 9, "FAIR", back}, {6, 9, "FAIR", back}, {10, 2, "FAIR", 1}},
          .people = {{"OLD_MAN", 2, 2, 10, "showman"}},
          .talk = dunmere ? R"(
onEnter
  flash_level 7
showman
  "Ladies and gentlemen: the dark!|Shall I light the lamp?" no -> dark
  animate_flash 0
  set_flag FLAG_SYS_USE_FLASH
  "And there it goes. That was the show."
dark
  "Splendid. Mind the hole."
)"
                          : R"(
onEnter
  flash_level 4
showman
  "Ladies and gentlemen: the dark!|Shall I light the lamp?" no -> dark
  animate_flash 0
  "And there it goes. That was the show."
dark
  "Splendid. Mind the hole."
)",
          .floor = 0,
          .cave = true,
          .patches = {{10, 2, 1, 1, dunmere ? "MOUNTAIN_HOLE" : "FALL_WARP"}}};
}

}  // namespace practice::gen3
