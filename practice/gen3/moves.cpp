/*
 * Gathers the moves into one list and writes them as the tables of names, battle values and types
 * that the game reads. Both writeMoves and sparringMoves start from allMoves, which joins the
 * shared moves with those in LATER. On the way to the cartridge each move is looked up by type,
 * effect and number in small tables, and a missing entry falls back on a default. The numbers of
 * types are positions in two lists that have to keep the same order.
 */
#include <set>

#include "practice/gen3/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen3 {

// The result is a position in TYPES, from 0 to 17. An unknown name gives 9, the place of MYSTERY,
// so the result can always be passed to typeName.
int typeId(std::string_view type) {
  // The order is the numbering and must match TYPE_NAMES place for place: PSYCHIC_TYPE and MIND
  // both stand at 14. The flags in writeMoves also depend on which types come before 9.
  constexpr std::string_view TYPES[] = {"NORMAL",  "FIGHTING", "FLYING", "POISON", "GROUND",   "ROCK",         "BUG", "GHOST",  "STEEL",
                                        "MYSTERY", "FIRE",     "WATER",  "GRASS",  "ELECTRIC", "PSYCHIC_TYPE", "ICE", "DRAGON", "DARK"};
  constexpr int NONE = 9;
  const auto known = std::ranges::find(TYPES, type);
  return known == std::end(TYPES) ? NONE : int(known - TYPES);
}

namespace {

constexpr std::string_view TYPE_NAMES[] = {"PLAIN", "SCUFFLE", "AIR",   "SOUR", "EARTH", "STONE", "BUG",   "GHOST",  "TIN",
                                           "?",     "FIRE",    "WATER", "LEAF", "SPARK", "MIND",  "FROST", "DRAGON", "MISCHIEF"};

// Only the third generation has these.
constexpr MoveInfo LATER[] = {
    {252, "STOCKPILE", "FILL CHEEKS", "NORMAL", 0, 0, 10, "", "", 160, 0},
    {253, "UPROAR", "POT AND PAN", "NORMAL", 50, 100, 10, "", "", 159, 0},
    {254, "SPIT_UP", "CHERRY PIT", "NORMAL", 100, 100, 10, "", "", 161, 0},
    {255, "SWALLOW", "GULP", "NORMAL", 0, 0, 10, "", "", 162, 0},
    {256, "TORMENT", "AGAIN? NO!", "DARK", 0, 100, 15, "", "", 165, 0},
    {257, "FLATTER", "NICE HAT", "DARK", 0, 100, 15, "", "", 166, 0},
    {258, "HAIL", "ICE CUBES", "ICE", 0, 0, 10, "", "", 164, 0},
    {259, "WILL_O_WISP", "TEA LIGHT", "FIRE", 0, 75, 15, "", "", 167, 0},
    {260, "MEMENTO", "LAST WORD", "DARK", 0, 100, 10, "", "", 168, 0},
    {261, "FACADE", "BRAVE FACE", "NORMAL", 70, 100, 20, "", "", 169, 0},
    {262, "SMELLINGSALT", "PEPPER POT", "NORMAL", 60, 100, 10, "", "", 171, 0},
    {263, "NATURE_POWER", "VILLAGE FETE", "NORMAL", 0, 95, 20, "", "", 173, 0},
    {264, "FOCUS_PUNCH", "WINDING UP", "FIGHTING", 150, 100, 20, "", "", 170, 0},
    {265, "CHARGE", "RUB CARPET", "ELECTRIC", 0, 100, 20, "", "", 174, 0},
    {266, "FOLLOW_ME", "OVER HERE", "NORMAL", 0, 100, 20, "", "", 172, 0},
    {267, "TAUNT", "TONGUE OUT", "DARK", 0, 100, 20, "", "", 175, 0},
    {268, "ROLE_PLAY", "DRESSING UP", "PSYCHIC_TYPE", 0, 100, 10, "", "", 178, 0},
    {269, "WISH", "CAKE CANDLE", "NORMAL", 0, 100, 10, "", "", 179, 0},
    {270, "HELPING_HAND", "LEG UP", "NORMAL", 0, 100, 20, "", "", 176, 0},
    {271, "TRICK", "SWAP BAGS", "PSYCHIC_TYPE", 0, 100, 10, "", "", 177, 0},
    {272, "INGRAIN", "POTTED", "GRASS", 0, 100, 20, "", "", 181, 0},
    {273, "SUPERPOWER", "PIANO LIFT", "FIGHTING", 120, 100, 5, "", "", 182, 0},
    {274, "ASSIST", "ASK AROUND", "NORMAL", 0, 100, 20, "", "", 180, 0},
    {275, "MAGIC_COAT", "RUBBER APRON", "PSYCHIC_TYPE", 0, 100, 15, "", "", 183, 0},
    {276, "RECYCLE", "RUMMAGE", "NORMAL", 0, 100, 10, "", "", 184, 0},
    {277, "REVENGE", "SO THERE", "FIGHTING", 60, 100, 10, "", "", 185, 0},
    {278, "BRICK_BREAK", "THROUGH WALL", "FIGHTING", 75, 100, 15, "", "", 186, 0},
    {279, "YAWN", "BIG YAWN", "NORMAL", 0, 100, 10, "", "", 187, 0},
    {280, "KNOCK_OFF", "SHELF SWEEP", "DARK", 20, 100, 20, "", "", 188, 0},
    {281, "ENDEAVOR", "TUG OF WAR", "NORMAL", 1, 100, 5, "", "", 189, 0},
    {282, "ERUPTION", "BOILED OVER", "FIRE", 150, 100, 5, "", "", 190, 0},
    {283, "SKILL_SWAP", "SWAP COATS", "PSYCHIC_TYPE", 0, 100, 10, "", "", 191, 0},
    {284, "IMPRISON", "MINE TOO", "PSYCHIC_TYPE", 0, 100, 15, "", "", 192, 0},
    {285, "REFRESH", "COLD FLANNEL", "NORMAL", 0, 100, 20, "", "", 193, 0},
    {286, "GRUDGE", "LONG MEMORY", "GHOST", 0, 100, 5, "", "", 194, 0},
    {287, "TEETER_DANCE", "BARN DANCE", "NORMAL", 0, 100, 20, "", "", 199, 0},
    {288, "BLAZE_KICK", "HOT SOLES", "FIRE", 85, 90, 10, "", "", 200, 10},
    {289, "SNATCH", "LAST BISCUIT", "DARK", 0, 100, 10, "", "", 195, 0},
    {290, "SECRET_POWER", "LOOSE BRICK", "NORMAL", 70, 100, 20, "", "", 197, 30},
    {291, "DIVE", "HOLD BREATH", "WATER", 60, 100, 10, "", "", 155, 0},
    {292, "POISON_FANG", "RIPE CHEESE", "POISON", 50, 100, 15, "", "", 202, 30},
    {293, "WEATHER_BALL", "FORECAST", "NORMAL", 50, 100, 10, "", "", 203, 0},
    {294, "OVERHEAT", "STEAMED OVER", "FIRE", 140, 90, 5, "", "", 204, 0},
    {295, "TICKLE", "TICKLE", "NORMAL", 0, 100, 20, "", "", 205, 0},
    {296, "COSMIC_POWER", "STARGAZE", "PSYCHIC_TYPE", 0, 0, 20, "", "", 206, 0},
    {297, "SKY_UPPERCUT", "CEILING HIT", "FIGHTING", 85, 90, 15, "", "", 207, 0},
    {298, "BULK_UP", "SECOND HELP", "FIGHTING", 0, 0, 20, "", "", 208, 0},
    {299, "POISON_TAIL", "WASP STRIPE", "POISON", 50, 100, 25, "", "", 209, 10},
    {300, "MUD_SPORT", "MUD CAKES", "GROUND", 0, 100, 15, "", "", 201, 0},
    {301, "CALM_MIND", "CUP OF TEA", "PSYCHIC_TYPE", 0, 0, 20, "", "", 211, 0},
    {302, "DRAGON_DANCE", "MAYPOLE", "DRAGON", 0, 0, 20, "", "", 212, 0},
    {303, "CAMOUFLAGE", "WALLPAPER", "NORMAL", 0, 100, 20, "", "", 213, 0},
    {305, "WARM_HANDS", "WARM HANDS", "NORMAL", 0, 0, 10, "", "", 32, 0},
    {306, "LOW_SWEEP", "RUG PULL", "FIGHTING", 1, 100, 20, "", "", 196, 0},
    {312, "SOOTHING_AROMA", "LAVENDER BAG", "GRASS", 0, 0, 5, "", "", 102, 0},
    {328, "QUICKSAND", "SANDPIT", "GROUND", 15, 70, 15, "", "", 42, 0},
    {340, "BOUNCE", "TRAMPOLINE", "FLYING", 85, 85, 5, "", "", 155, 30},
    {343, "COVET", "OH, NICE HAT", "NORMAL", 40, 100, 40, "", "", 105, 100},
    {346, "WATER_SPORT", "HOSE FIGHT", "WATER", 0, 100, 15, "", "", 210, 0},
    {353, "DOOM_DESIRE", "RAINY DAY", "STEEL", 120, 85, 5, "", "", 148, 0},
};

// The targets of moves, by effect; all others hit the chosen target.
struct Reach {
  // Rows are found by effect, so moves that share an effect share its target as well.
  int effect, target;
};
constexpr int DEPENDS = 1, ANYBODY = 2, RANDOM = 4, BOTH_FOES = 8, USER = 16, FOES_AND_ALLY = 32, FIELD = 64;
constexpr Reach REACHES[] = {{7, FOES_AND_ALLY}, {9, DEPENDS},   {26, USER},       {27, RANDOM},         {83, DEPENDS},    {89, DEPENDS},
                             {112, FIELD},       {144, DEPENDS}, {146, BOTH_FOES}, {147, FOES_AND_ALLY}, {149, BOTH_FOES}, {159, RANDOM},
                             {164, USER},        {172, USER},    {173, DEPENDS},   {174, USER},          {176, USER},      {179, USER},
                             {180, DEPENDS},     {181, USER},    {183, DEPENDS},   {184, USER},          {190, BOTH_FOES}, {192, USER},
                             {193, USER},        {194, USER},    {195, DEPENDS},   {199, FOES_AND_ALLY}, {201, USER},      {206, USER},
                             {208, USER},        {210, USER},    {211, USER},      {212, USER},          {213, USER},      {160, USER},
                             {162, USER}};

// Rows are found by the number of the move, not by its effect, and a move without a row gets 0.
// FOCUS_PUNCH, number 264, gets -3, and HELPING_HAND, number 270, gets 5.
struct Priority {
  int move, priority;
};
// Protective moves come before attacks, counter-attacks after them.
constexpr Priority PRIORITIES[] = {{98, 1},  {182, 3},  {183, 1},  {197, 3}, {203, 3},  {245, 2},  {270, 5}, {275, 4}, {289, 4},
                                   {266, 3}, {264, -3}, {277, -4}, {68, -5}, {243, -5}, {233, -1}, {46, -6}, {18, -6}};

// Effects that come with every hit: a rampage, scattered coins, binding, an uproar, knocking off an item.
constexpr int ALWAYS[] = {27, 34, 42, 159, 188};

}  // namespace

// There is no range check: `type` must lie between 0 and 17, as typeId returns it.
std::string_view typeName(int type) { return TYPE_NAMES[type]; }

// Judges by words in `second`, and a move with power never counts. The choice of animation
// routines asks this too, so a new word here changes both the battle table and which moves get
// which animations.
bool targetsUser(const MoveInfo& move) {
  if (move.power) return false;
  // A word matches anywhere in the text, so a short one added here also catches longer names that
  // merely contain it.
  for (std::string_view word :
       {"_UP", "HEAL", "REST", "REFLECT", "LIGHT_SCREEN", "MIST", "FOCUS", "SUBSTITUTE", "PROTECT", "ENDURE", "SPLASH", "TELEPORT"})
    if (move.second.find(word) != std::string_view::npos) return true;
  return false;
}

// Keeps one move for each effect, the first in the order of allMoves. DIVE and BOUNCE share effect
// 155, for instance, so BOUNCE is never kept: DIVE comes before it.
std::vector<MoveInfo> sparringMoves() {
  std::vector<MoveInfo> all = allMoves(), first;
  std::set<int> shown;
  // The `second` of insert's result is true only when the effect was not in the set yet.
  for (const MoveInfo& move : all)
    if (shown.insert(move.third).second) first.push_back(move);
  return first;
}

// The shared moves come before LATER, and sparringMoves relies on this: where both have an effect,
// the shared move represents it.
std::vector<MoveInfo> allMoves() {
  std::vector<MoveInfo> all(moveInfo().begin(), moveInfo().end());
  all.insert(all.end(), std::begin(LATER), std::end(LATER));
  return all;
}

// Fills the three tables first and hands them to the cartridge at the end. Each move also gets a
// constant, such as MOVE_WISH, with the same number as its row.
void writeMoves(Cartridge& cartridge, Constants& constants) {
  constexpr int CONTACT = 1, PROTECT = 2, REFLECTED = 4, SNATCHED = 8, MIRROR = 16, FLINCH = 32, SELECTED = 0;
  auto names = table(), rows = table({}), types = table();
  // Row 0 belongs to no move in LATER and holds zeros. It names the same nine fields that `add`
  // writes below, so a new field belongs in both places.
  rows->set(0, table({{"power", 0},
                      {"type", 0},
                      {"accuracy", 0},
                      {"pp", 0},
                      {"effect", 0},
                      {"secondaryChance", 0},
                      {"target", 0},
                      {"priority", 0},
                      {"flags", 0}}));
  auto add = [&](const MoveInfo& move) {
    int type = typeId(move.type);
    bool own = targetsUser(move);
    auto priority = std::ranges::find(PRIORITIES, move.number, &Priority::move);
    auto reach = std::ranges::find(REACHES, move.third, &Reach::effect);
    // The order decides: WARM_HANDS is an exception by id, then the table of effects counts, then
    // the guess of targetsUser. Whatever is left hits the selected target.
    int target = move.id == "WARM_HANDS" ? ANYBODY : reach != std::end(REACHES) ? reach->target : own ? USER : SELECTED;
    // A move without power whose effect aims at the user counts as its own, even if targetsUser
    // found no word for it. This must come after `target` is known and before the flags and the
    // accuracy, which depend on it.
    own |= target == USER && !move.power;
    // An own move gets 8 and nothing else. BRICK_BREAK has power and type 1, below 9, so it gets 2
    // + 16 + 1 + 32 = 51; BLAZE_KICK has type 10 and gets 2 + 16 = 18. A move without power that
    // is aimed at others gets 2 + 16 + 4 = 22.
    int flags = own ? SNATCHED : PROTECT | MIRROR | (move.power ? (type < 9 ? CONTACT | FLINCH : 0) : REFLECTED);
    names->set(move.number, move.name);
    constants.add("moves", "MOVE_" + std::string(move.id), move.number);
    // Two values may differ from the move's own. WISH is listed with accuracy 100 but aims at the
    // user by effect 179, so 0 is written. KNOCK_OFF is listed with chance 0, but its effect 188
    // stands in ALWAYS, so 100 is written.
    rows->set(move.number, table({{"power", move.power},
                                  {"type", type},
                                  {"accuracy", own ? 0 : move.accuracy},
                                  {"pp", move.pp},
                                  {"effect", move.third},
                                  {"secondaryChance", std::ranges::find(ALWAYS, move.third) != std::end(ALWAYS) ? 100 : move.chance},
                                  {"target", target},
                                  {"priority", priority == std::end(PRIORITIES) ? 0 : priority->priority},
                                  {"flags", flags}}));
  };
  for (const MoveInfo& move : allMoves()) add(move);
  // Names are stored by position, so that the `type` of a row leads straight to its name.
  for (size_t i = 0; i < std::size(TYPE_NAMES); ++i) types->set(int(i), TYPE_NAMES[i]);
  cartridge.data(ROOT + "kivvet/move_names.tdat", names);
  // The rows go one level deeper, under the key `moves`, while names and types are written as they
  // are.
  cartridge.data(ROOT + "kivvet/battle_moves.tdat", table({{"moves", rows}}));
  cartridge.data(ROOT + "kivvet/type_names.tdat", types);
}

}  // namespace practice::gen3
