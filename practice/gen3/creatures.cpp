/*
 * Turns the word list of the creatures into the game's tables and pictures, mostly by arithmetic
 * on type, height and species number, so that nobody has to enter stats or moves by hand.
 * writeCreatures goes through the list once: the first type gives a Nature, the height a strength,
 * and learnsetOf picks the moves. Picture sheets go to the cartridge on the way; the tables grow
 * along and are written as files after the loop. The second abilities and the regional numbers run
 * on from one creature to the next, so both depend on the order of the list.
 */
#include "practice/gen3/new_creatures.hpp"
#include "practice/gen3/pictures.hpp"
#include "practice/gen3/script_text.hpp"
#include "practice/gen3/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen3 {
namespace {

constexpr int EGG = 412;

// What a creature's first type decides: its ability, and its stats in tenths of the usual.
struct Nature {
  std::string_view type;
  // Counts from 1, like the rows of ABILITIES: 26, for GHOST, is FLOATS.
  int ability;
  // In tenths: 13 with a strength of 60 makes 78. The order must stay that of KEYS in
  // writeCreatures, which finds a stat's name by its position here.
  std::array<int, 6> sides;  // HP, attack, defence, speed, special attack, special defence
};
// Needs a row for each type that can stand first in a creature's types, since natureOf uses what
// it finds without a check.
constexpr Nature NATURES[] = {
    {"NORMAL", 50, {11, 10, 9, 11, 9, 10}},   {"FIGHTING", 62, {10, 13, 10, 10, 7, 10}},   {"FLYING", 51, {9, 10, 9, 13, 9, 10}},
    {"POISON", 38, {10, 10, 10, 10, 10, 10}}, {"GROUND", 8, {11, 11, 12, 8, 8, 10}},       {"ROCK", 69, {9, 12, 14, 6, 7, 12}},
    {"BUG", 68, {9, 10, 10, 13, 10, 10}},     {"GHOST", 26, {8, 6, 9, 12, 13, 10}},        {"STEEL", 5, {9, 11, 14, 7, 9, 10}},
    {"FIRE", 66, {10, 11, 9, 11, 11, 8}},     {"WATER", 67, {11, 9, 10, 10, 10, 10}},      {"GRASS", 65, {10, 10, 11, 8, 11, 10}},
    {"ELECTRIC", 9, {9, 9, 9, 13, 11, 9}},    {"PSYCHIC_TYPE", 28, {9, 8, 8, 12, 13, 10}}, {"ICE", 47, {10, 9, 10, 10, 11, 10}},
    {"DRAGON", 61, {10, 12, 10, 10, 10, 8}},  {"DARK", 46, {9, 12, 9, 12, 9, 9}},
};

// The parameter depends on the method: for LEVEL it is the level, for ITEM and TRADE_ITEM the
// number of the item.
struct Change {
  int from, method, parameter, to;
};
constexpr int FRIENDSHIP = 1, BY_DAY = 2, BY_NIGHT = 3, LEVEL = 4, TRADE = 5, TRADE_ITEM = 6, ITEM = 7, STRONGER = 8, BALANCED = 9,
              TOUGHER = 10, ONE_WAY = 11, OTHER_WAY = 12, SHEDS = 13, SHELL = 14, BEAUTY = 15;
// Several rows may start from the same species: 52 has three, which end up in one list in the
// order given here.
constexpr Change CHANGES[] = {{1, LEVEL, 16, 2},         {3, LEVEL, 16, 4},           {5, LEVEL, 16, 6},          {7, LEVEL, 18, 8},
                              {9, LEVEL, 17, 10},        {11, LEVEL, 10, 12},         {13, TRADE, 0, 14},         {17, ITEM, 97, 18},
                              {20, BEAUTY, 170, 329},    {52, STRONGER, 20, 23},      {52, TOUGHER, 20, 24},      {52, BALANCED, 20, 53},
                              {55, BY_DAY, 0, 56},       {55, BY_NIGHT, 0, 57},       {58, LEVEL, 28, 59},        {60, TRADE_ITEM, 218, 61},
                              {62, LEVEL, 24, 64},       {104, FRIENDSHIP, 0, 105},   {147, LEVEL, 30, 148},      {290, ONE_WAY, 7, 291},
                              {290, OTHER_WAY, 7, 293},  {301, SHEDS, 20, 302},       {301, SHELL, 20, 303},      {350, FRIENDSHIP, 0, 183},
                              {360, FRIENDSHIP, 0, 202}, {373, TRADE_ITEM, 192, 374}, {373, TRADE_ITEM, 193, 375}};

// An ability's number is its position, counted from 1, so a new name in the middle would shift the
// numbers in NATURES.
constexpr std::string_view ABILITIES[] = {
    "WET SOCKS",    "RAINMAKER",   "WARM ENGINE",  "THICK COAT",   "FIRM FOOTING", "DAMP CLOTH",   "LIMBER",      "DUSTY",
    "CRACKLY",      "FUSE BOX",    "SOAKS IT UP",  "DAYDREAMER",   "CLEAR SKIES",  "MANY EYES",    "NIGHT OWL",   "SUITS ITSELF",
    "IRON STOMACH", "FIREPROOF",   "SOFT LANDING", "OWN MIND",     "STICKY FEET",  "HARD STARE",   "LONG SHADOW", "SPLINTERY",
    "ODD LUCK",     "FLOATS",      "SPORES",       "SAME TO YOU",  "POLISHED",     "FRESH AIR",    "WEATHERVANE", "GOOD SHEPHERD",
    "PUDDLER",      "SUNBATHER",   "LANTERN",      "COPYCAT",      "BIG MITTENS",  "NETTLED",      "CALM",        "COAL HEART",
    "WET COAT",     "MAGNETIC",    "EARMUFFS",     "RAIN BARREL",  "SANDPIT",      "LOOMING",      "WELL FED",    "EARLY RISER",
    "HOT STOVE",    "GOOD SHOES",  "SPECTACLES",   "SHARP SHEARS", "POCKETS",      "LATE SLEEPER", "IN A HURRY",  "SWEET FACE",
    "PLUS SIGN",    "MINUS SIGN",  "BAROMETER",    "GLUEY",        "NEW COAT",     "STUBBORN",     "GLOSSY",      "SOUR DRINK",
    "GREEN THUMB",  "STOKED",      "HIGH TIDE",    "GOOD COMPANY", "HARD HAT",     "HEATWAVE",     "DEEP HOLES",  "WIDE AWAKE",
    "CHIMNEY",      "PURE MUSCLE", "SNAIL SHELL",  "LOUD PIPES",   "SHUT WINDOWS",
};
// Two names without a comma between them would silently become one string and move the later
// numbers down by one. The count catches that.
static_assert(std::size(ABILITIES) == 77);

const Nature& natureOf(const CreatureInfo& words) {
  std::string first = split(words.types)[0];
  // Refers into the constant table, not to the local string, so the reference stays good after the
  // return.
  return *std::ranges::find(NATURES, first, &Nature::type);
}

// Small ones are weak, large ones strong.
int strengthOf(const CreatureInfo& words) { return 40 + std::min(45, words.height * 2); }

// Creatures in the trunk that know all field moves: the species, and four moves.
struct Guide {
  int species;
  std::array<int, 4> moves;
};
// The trunk in HOME_HOUSE_2F hands out just these three species, at level 50. Numbers 8 and 14
// know the moves 15, 70 and 249, which the tree, the boulder and the rock in HOME_TOWN ask for.
constexpr Guide GUIDES[] = {{4, {57, 127, 291, 100}}, {8, {19, 15, 148, 230}}, {14, {70, 249, 91, 290}}};

// An attack, something clever, two attacks, and so on. The moves get stronger with the level, and one attack is of the normal type, for
// foes that resist the creature's own.
Ref<Table> learnsetOf(int species, const CreatureInfo& words) {
  // Six attacks and three clever moves: POWER needs one entry for each A. With STEP 5 the nine
  // turns fall on levels 5 to 45, below GUIDE_LEVEL, so the rows stay in order of level.
  constexpr std::string_view ORDER = "ACAACAACA";
  // POWER is the upper limit for each attack in turn. PLAIN is the index of the one that comes
  // from the normal moves: the third A, at level 20, with a limit of 70.
  constexpr int STEP = 5, GUIDE_LEVEL = 50, POWER[] = {45, 60, 70, 80, 95, 120}, PLAIN = 2;
  constexpr int AWKWARD[] = {7, 8, 80, 92, 158, 161, 170};  // effects that are too unreliable
  // Whatever its type offers, a creature starts with two moves. The loop below leaves both numbers
  // out, so they are not learned twice.
  auto rows = list({table({{"level", 1}, {"move", 33}}), table({{"level", 1}, {"move", 45}})});
  std::vector<const MoveInfo*> attacks, plain, clever;
  auto types = split(words.types);
  // Kept between calls, because the lists hold pointers into it and it would otherwise be built
  // anew for each creature.
  static const std::vector<MoveInfo> all = allMoves();
  for (const MoveInfo& move : all) {
    const bool own = std::ranges::find(types, move.type) != types.end(),
               known = move.number == 33 || move.number == 45 || move.number == 165;
    const bool stays = std::ranges::find(HIDDEN_MOVES, move.number) != std::end(HIDDEN_MOVES);
    if (known || stays || std::ranges::find(AWKWARD, move.third) != std::end(AWKWARD)) continue;
    // Moves with a power from 1 to 19 come into none of the three lists.
    if (move.power >= 20 && own) attacks.push_back(&move);
    if (move.power >= 20 && move.type == "NORMAL") plain.push_back(&move);
    if (!move.power && own) clever.push_back(&move);
  }
  // Strongest first, which blow relies on. The stable sort keeps moves of equal power in the order
  // of allMoves, so the result is the same at each build.
  for (auto* moves : {&attacks, &plain}) std::ranges::stable_sort(*moves, std::greater(), &MoveInfo::power);
  // The strongest move that is not too strong; creatures of the same type get different ones.
  auto blow = [&](std::vector<const MoveInfo*>& from, int power) -> const MoveInfo* {
    const auto first = std::ranges::find_if(from, [power](const MoveInfo* move) { return move->power <= power; });
    if (first == from.end()) return nullptr;
    const auto next = first + 1;
    // Odd species take the second best if it reaches three quarters of the limit: for 60 it must
    // have at least 45. Otherwise they take the best, as even ones do.
    const auto taken = species % 2 && next != from.end() && (*next)->power * 4 >= power * 3 ? next : first;
    // Read before the erase, which makes the iterator invalid. The move itself lives on in `all`;
    // it only leaves the list, so that the next blow can't pick it again.
    const MoveInfo* move = *taken;
    from.erase(taken);
    return move;
  };
  size_t attack = 0, trick = 0;
  for (size_t i = 0; i < ORDER.size(); ++i) {
    const MoveInfo* move = nullptr;
    if (ORDER[i] == 'A') {
      move = blow(attack == PLAIN ? plain : attacks, POWER[attack]);
      // Counts on even if no move was found, so that a gap doesn't shift the later limits to other
      // levels.
      ++attack;
    } else if (const size_t nth = trick++; nth < clever.size()) {
      // Spreads the three picks over the list and lets the species shift them. With nine clever
      // moves the step is 3, and species 7 gets indices 1, 4 and 7. With fewer than three the step
      // is 1, and the later turns stay empty.
      const size_t step = std::max<size_t>(1, clever.size() / 3);
      move = clever[std::min(nth * step + size_t(species) % step, clever.size() - 1)];
    }
    if (move) rows->append(table({{"level", int(i + 1) * STEP}, {"move", move->number}}));
  }
  for (const Guide& guide : GUIDES)
    if (guide.species == species)
      for (int move : guide.moves) rows->append(table({{"level", GUIDE_LEVEL}, {"move", move}}));
  return rows;
}

Picture stacked(const Picture& frame, bool twice) {
  if (!twice) return frame;
  Picture made(SIDE, SIDE * 2);
  made.paste(frame, 0, 0);
  // The bottom row is left out, so that the second frame still ends exactly at SIDE * 2, and the
  // row at SIDE stays empty.
  made.paste(frame.part(0, 0, SIDE, SIDE - 1), 0, SIDE + 1);  // pressed down by a row
  return made;
}

// The four forms that depend on the weather, one below the other.
Picture hats() {
  // Has room for HATS frames; weatherCreature has to supply them in the order of the forms.
  Picture made(SIDE, SIDE * HATS);
  int at = 0;
  for (const Picture& one : weatherCreature()) made.paste(framed(one), 0, SIDE * at++);
  return made;
}

constexpr int SHELL_CREATURE = 303, SPLINTERY = 25;  // an ability that lets only super-effective moves hit
// These get no second ability, and they don't use up a turn in secondAbility either.
constexpr int GIFTS[] = {172, 288, 315, 358};        // the creatures that hatch from eggs, gifts for a full storage box

// The next ability in turn, so that each of them occurs.
int secondAbility(int first, int& last) {
  do {
    // Runs from 1 to the last ability and then starts again at 1. The caller keeps `last`: after
    // 24 comes 26, since 25 is skipped, or 27 if the creature already has 26.
    last = last % int(std::size(ABILITIES)) + 1;
  } while (last == SPLINTERY || last == first);
  return last;
}

}  // namespace

// Adds the species names to the constants as well. `dunmere` decides whether the front pictures
// have two frames and whether the two files with the regional order are written.
void writeCreatures(Cartridge& cartridge, Constants& constants, bool dunmere) {
  auto names = table(), toNational = table(), toSpecies = table(), types = table(), stats = table(), meta = table(), abilities = table(),
       learnsets = table(), changes = table(), eggMoves = table(), machines = table(), dex = table(), front = table(), back = table(),
       elevation = table(), abilityNames = table(), order = table(), regional = table();
  Pictures pictures;
  const std::vector<Gen3Creature> all = allCreatures();
  int turn = 0;
  for (const auto& [n, words] : all) {
    // Between 40 and 85, the upper end from a height of 23 on. The formulas below count on that:
    // the catch rate runs from 255 down to 165 and the experience from 120 up to 255, so both fit
    // into a byte.
    const int strength = strengthOf(words);
    const Nature& nature = natureOf(words);
    auto kinds = split(words.types);
    names->set(n, words.name);
    toNational->set(n, words.number);
    toSpecies->set(words.number, n);
    // A creature with a single type gets it twice, because front and back of the list are then the
    // same.
    types->set(n, list({typeId(kinds[0]), typeId(kinds.back())}));
    auto side = [&](int i) { return strength * nature.sides[size_t(i)] / 10; };
    stats->set(n, table({{"hp", side(0)}, {"atk", side(1)}, {"def", side(2)}, {"spe", side(3)}, {"spa", side(4)}, {"spd", side(5)}}));
    auto yields = table({{"hp", 0}, {"atk", 0}, {"def", 0}, {"spe", 0}, {"spa", 0}, {"spd", 0}});
    constexpr std::string_view KEYS[] = {"hp", "atk", "def", "spe", "spa", "spd"};
    // Effort goes to the highest stat, and to the first of equals: DARK has 12 in attack and in
    // speed, so attack gets it. Two points are given from a height of 11 on, one below.
    yields->set(KEYS[size_t(std::ranges::max_element(nature.sides) - nature.sides.begin())], strength > 60 ? 2 : 1);
    meta->set(n, table({{"growthRate", n % 6},
                        {"genderRatio", words.genderRatio()},
                        {"eggCycles", 20},
                        {"eggGroup1", 1 + typeId(kinds[0]) % 12},
                        {"eggGroup2", 1 + typeId(kinds.back()) % 12},
                        {"catchRate", 335 - strength * 2},
                        {"expYield", strength * 3},
                        {"itemCommon", 0},
                        {"itemRare", 139},
                        {"friendship", 70},
                        {"safariZoneFleeRate", 0},
                        {"evYield", yields}}));
    const bool one = n == SHELL_CREATURE || std::ranges::find(GIFTS, n) != std::end(GIFTS);
    // The shell creature gets the ability its single point of defence depends on, instead of the
    // one of its type. A 0 means no second ability.
    abilities->set(n, list({n == SHELL_CREATURE ? SPLINTERY : nature.ability, one ? 0 : secondAbility(nature.ability, turn)}));
    learnsets->set(n, learnsetOf(n, words));
    auto able = list();  // the fifty machines by chance, the eight others by build
    // The first rule gives each creature exactly ten of the fifty: number 1 gets 2, 7, 12 and so
    // on. Of the last eight it gets every other one; the species below 7 get the whole eight.
    for (int i = 0; i < 58; ++i)
      if (i >= 50 ? (i + n) % 2 == 0 || n < 7 : (i * 7 + n) % 5 == 0) able->append(i);
    machines->set(n, able);
    eggMoves->set(n, list({33}));
    dex->set(n, table({{"weight", words.weight}, {"height", words.height}, {"category", words.kind}, {"text", speech(words.text)}}));
    order->append(words.number);
    // The length after the append is the creature's place in the order, counted from 1, so the two
    // lines can't change places.
    regional->set(n, order->length());
    constants.add("species", "SPECIES_" + speciesId(n), n);
    if (!words.role.empty()) constants.add("species", "SPECIES_" + std::string(words.role), n);

    Picture before = pictures.creature("battle/front/", n, words), behind = pictures.creature("battle/back/", n, words);
    front->set(n, table({{"y", 0}, {"width", SIDE}, {"height", SIDE}}));
    back->set(n, table({{"y", 0}, {"width", SIDE}, {"height", SIDE}}));
    // Raises a creature that flies by its last type or is a ghost by its first. A ghost by its
    // second type stays on the ground.
    elevation->set(n, kinds.back() == "FLYING" || kinds[0] == "GHOST" ? 8 : 0);
    const std::string file = "/" + std::to_string(n) + ".rgba";
    const std::string common = coatOf(n, words.types);
    // Writes the same pictures twice with other colours: number 1 has the coat "rcl", and its rare
    // form "lcr".
    for (const auto& [suffix, dyes] : {std::pair{"", common}, {"_shiny", shinyCoat(common)}}) {
      const std::vector<uint16_t> coat = colours(dyes);
      // The weather creature's sheet holds its forms instead of the two frames, whichever edition
      // it is.
      cartridge.sheet(ROOT + "kivvet/pics/front" + suffix + file, n == WEATHER_CREATURE ? hats() : stacked(before, dunmere), coat);
      cartridge.sheet(ROOT + "kivvet/pics/back" + suffix + file, behind, coat);
    }
    cartridge.sheet(ROOT + "kivvet/icons" + file, pictures.icon(words.icon), colours(common));
  }
  // The letters behind A have pictures of their own.
  const std::string LETTER_COAT = coatOf(LETTER_CREATURE, "PSYCHIC_TYPE");
  // Starts at 1, since the letter A is the creature's ordinary picture, written above. Letter 1
  // gets the file number FIRST_LETTER_FORM.
  for (int letter = 1; letter < LETTER_FORMS; ++letter) {
    const std::string file = "/" + std::to_string(FIRST_LETTER_FORM + letter - 1) + ".rgba";
    const Picture type = framed(letterCreature(letter));
    for (const auto& [suffix, name] : {std::pair{"", LETTER_COAT}, {"_shiny", shinyCoat(LETTER_COAT)}})
      for (const char* side : {"front", "back"})
        cartridge.sheet(ROOT + "kivvet/pics/" + side + suffix + file, stacked(type, dunmere && side == std::string_view("front")),
                        colours(name));
    cartridge.sheet(ROOT + "kivvet/icons" + file, pictures.icon("ball"), colours(LETTER_COAT));
  }
  cartridge.sheet(ROOT + "kivvet/pics/ghost.rgba", pictures.front("battle/front/ghost"), colours("vns"));
  for (const Change& change : CHANGES) {
    // The first change of a species makes its list; later rows for the same species add to it.
    if (!changes->get(change.from).isTable()) changes->set(change.from, list());
    changes->get(change.from).table()->append(table({{"method", change.method}, {"param", change.parameter}, {"target", change.to}}));
  }
  // Appended in order, so that the position in the file is the number used in `abilities`.
  for (size_t i = 0; i < std::size(ABILITIES); ++i) abilityNames->append(ABILITIES[i]);
  constants.add("species", "SPECIES_EGG", EGG);
  constants.add("species", "SPECIES_ALTFORM", 410);
  constants.add("species", "SPECIES_CHAMBER_LEAD", 13);
  constants.add("species", "SPECIES_CHAMBER_TAIL", 18);

  auto file = [&](std::string_view name, const Ref<Table>& rows) { cartridge.data(ROOT + "kivvet/" + std::string(name) + ".tdat", rows); };
  file("names", names);
  file("national", table({{"toNational", toNational}, {"toSpecies", toSpecies}}));
  file("types", types);
  file("stats", stats);
  file("meta", meta);
  file("abilities", abilities);
  file("ability_names", abilityNames);
  file("learnsets", learnsets);
  file("evolutions", changes);
  file("egg_moves", eggMoves);
  file("tmhm", machines);
  file("dex", dex);
  file("pic_coords", table({{"front", front}, {"back", back}, {"elevation", elevation}}));
  if (!dunmere) return;
  file("dex_order", table({{"count", order->length()}, {"order", order}}));
  file("dex_region", table({{"toRegion3", regional}}));
}

}  // namespace practice::gen3
