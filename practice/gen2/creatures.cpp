/*
 * Turns compact rows about creatures into the tables "kivvet" and "kivdex" and hands both to the
 * cartridge. writeCreatures walks creatureInfo(), finds the row with the same number in ROWS and
 * lets speciesRow build the full record. One strength and a build letter give the stats, the types
 * give moves and machines, and short texts in the row give evolutions, held items and further
 * moves. Those texts are parsed while the tables are written, so a misspelt move or a species
 * without a row ends in an exception. After the species, writeKivdex stores their descriptions in
 * the order of creatureInfo().
 */
#include <cmath>

#include "base/format.hpp"
#include "practice/gen2/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen2 {
namespace {

// Shares of a creature's strength, in percent.
struct Build {
  // Species::build names one of these letters, so each letter used in ROWS needs a row in BUILDS.
  char letter;
  // The order is that of STATS in speciesRow, where one index runs through both. Whoever reorders
  // one has to reorder the other.
  std::array<int, 6> shares;  // HP, attack, defense, speed, special attack, special defense
};
// A stat is strength * share / 100 in whole numbers. Strength 50 with build 's' gives 55 HP, 65
// attack, 55 defense, 35 speed and 45 for both specials. The letters 'f' and 's' also decide the
// egg move in speciesRow, and a new letter would get the egg move of the others there.
constexpr Build BUILDS[] = {
    {'e', {100, 100, 100, 100, 100, 100}},  // even
    {'f', {90, 100, 80, 150, 100, 80}},     // fast
    {'s', {110, 130, 110, 70, 90, 90}},     // strong
    {'t', {120, 90, 140, 50, 80, 120}},     // tough
    {'c', {90, 70, 80, 100, 140, 120}},     // clever
};

// What is known of a creature beside its words. The strength feeds the six stats, the base
// experience and the egg steps, so changing it shifts all of these together. The group "NONE"
// means that no egg groups are written.
struct Species {
  int number, strength;
  char build;
  // Picks the growth rate as well: below 50 is medium slow, above 200 is fast, and the rest, 50
  // and 200 included, is medium fast.
  int catchRate;
  std::string_view group;
  uint32_t light, dark;             // the two colours between white and black
  // Several ways are parted by commas, and the number of the species it turns into is the last
  // word of each. evolutionsOf tells the ways apart by their first word and by how many words they
  // have.
  std::string_view evolution = {};  // "16 2", "WATER_STONE 18", "TRADE 14", "TRADE METAL_COAT 61", "HAPPY DAY 56", "20 > 23"
  std::string_view holds = {};      // in the wild: often, seldom
  // Level and move in turn, the same form as in TRICKS. A move that the types already teach keeps
  // the level from TRICKS.
  std::string_view knows = {};      // beside what its types teach
};

// Rows are found by number, so their order is free and gaps do no harm: 30 stands after 34 here.
// To give a later text without an earlier one, the earlier is written as "", as in row 2, which
// has moves of its own but neither evolution nor held items.
constexpr Species ROWS[] = {
    {1, 50, 's', 45, "FIELD", 0xF0A860, 0xB04820, "16 2"},
    {2, 78, 's', 45, "FIELD", 0xE89850, 0x983818, "", "", "14 STRENGTH"},
    {3, 52, 'f', 45, "FIELD", 0x88C8F0, 0x3068A8, "16 4"},
    {4, 80, 'f', 45, "FIELD", 0x70B8E8, 0x205898},
    {5, 52, 't', 45, "FIELD", 0xA0D878, 0x388030, "16 6"},
    {6, 80, 't', 45, "FIELD", 0xC898D0, 0x387030},
    {7, 44, 'f', 255, "FLYING", 0xF8E8C0, 0xB05038, "18 8"},
    {8, 74, 'f', 90, "FLYING", 0xF0E0B8, 0x406090},
    {9, 42, 'e', 255, "FIELD", 0xF0A0A0, 0xA04858, "17 10", "BERRY", "6 DEFENSE_CURL"},
    {10, 68, 't', 120, "FIELD", 0xD8B080, 0x805030, "", "BERRY GREAT_BERRY"},
    {11, 38, 'e', 255, "BUG", 0xF0D088, 0x58A048, "10 12"},
    {12, 68, 'c', 90, "BUG", 0xF0B0C8, 0x7858A8},
    {13, 52, 't', 190, "MINERAL", 0xC8C0B0, 0x707868, "TRADE 14", "", "10 SELFDESTRUCT"},
    {14, 86, 't', 45, "MINERAL", 0xB8B0A0, 0x586858},
    {15, 72, 'c', 75, "FLYING", 0xF8E070, 0x4878A8},
    {16, 62, 'f', 90, "SHAPELESS", 0xE0E8F8, 0x7880B8, "", "SPELL_TAG"},
    {17, 48, 't', 200, "WATER", 0xF0F0F8, 0x5088C0, "WATER_STONE 18"},
    {18, 80, 'c', 60, "WATER", 0xD8E8F8, 0x3868B0, "", "MYSTIC_WATER"},
    {19, 92, 't', 25, "MONSTER", 0xC8B8A0, 0x585878, "", "LEFTOVERS", "1 REST 20 SNORE 30 SLEEP_TALK"},
    {20, 26, 'f', 255, "WATER", 0xF8B888, 0xC05838, "20 21", "", "1 SPLASH 30 REVERSAL"},
    {21, 84, 's', 45, "WATER", 0x78A8D8, 0x284888},
    {22, 54, 'e', 45, "FIELD", 0xE09878, 0x904030, "", "", "1 THIEF 12 PAY_DAY 20 BATON_PASS"},
    {23, 78, 's', 45, "HUMANLIKE", 0xE8C080, 0x986030, "", "", "20 TRIPLE_KICK 28 JUMP_KICK"},
    {24, 78, 's', 45, "HUMANLIKE", 0xE88080, 0x903848, "", "", "20 FIRE_PUNCH 28 DETECT"},
    {25, 58, 'f', 190, "FLYING", 0xF8E060, 0xA07020, "", "LIGHT_BALL", "1 THUNDERSHOCK"},
    {26, 62, 't', 45, "WATER", 0xE0C0A0, 0x886858},
    {27, 62, 't', 45, "WATER", 0xD8B890, 0x704840, "", "", "8 BIDE 14 ENDURE"},
    {28, 84, 'f', 45, "FLYING", 0xF0B048, 0x986018},
    {29, 46, 'e', 235, "FIELD", 0xF0F0F8, 0x8898B0, "", "", "12 ATTRACT"},
    {31, 58, 'f', 190, "MINERAL", 0xF0A0B8, 0xB03858, "30 34", "", "1 SMALL_TALK"},
    {32, 46, 's', 235, "FIELD", 0x989898, 0x484858, "", "", "12 ATTRACT"},
    {34, 76, 'f', 60, "MINERAL", 0xD07890, 0x802040, "", "", "36 SELFDESTRUCT"},
    {30, 58, 'e', 190, "PLANT", 0xC078A0, 0x504878, "", "POISON_BARB"},
    {33, 50, 'e', 235, "PLANT", 0xB0A878, 0x606838, "", "", "4 LEECH_SEED"},
    {35, 52, 'c', 150, "FAIRY", 0xF8D0E0, 0xC06890, "MOON_STONE 113", "", "10 MOONLIGHT 14 SING 18 METRONOME 24 ENCORE"},
    {36, 96, 'c', 3, "NONE", 0xF8E888, 0xB89028},
    {38, 96, 't', 3, "NONE", 0xC8F0F8, 0x5098C0},
    {39, 96, 's', 3, "NONE", 0xF8B050, 0xC03020},
    {41, 120, 'c', 3, "NONE", 0xD8C8F0, 0x8060A0, "", "", "1 TRANSFORM 30 RECOVER 50 BARRIER"},
    {52, 38, 's', 75, "NONE", 0xF0B070, 0x3878A0, "20 > 23, 20 < 24, 20 = 53"},
    {53, 78, 'e', 45, "HUMANLIKE", 0xC89060, 0x603828, "", "", "20 RAPID_SPIN 30 MIRROR_MOVE"},
    {55, 44, 'f', 190, "FLYING", 0xE8C058, 0x886028, "HAPPY DAY 56, HAPPY NITE 57"},
    {56, 80, 'f', 45, "FLYING", 0xF0D068, 0xC04828, "", "QUICK_CLAW", "30 HEAL_BELL"},
    {57, 80, 'c', 45, "FLYING", 0xA88868, 0x483860, "", "", "30 FORESIGHT 36 MEAN_LOOK"},
    {58, 40, 'e', 170, "FIELD", 0xF0D098, 0xA87040, "HAPPY 59"},
    {59, 86, 's', 60, "FIELD", 0xF0C070, 0xA05828, "", "LEFTOVERS", "20 ROLLOUT 30 STOMP"},
    {60, 56, 's', 120, "MINERAL", 0xD0D0D8, 0xB04040, "TRADE DRUMSTICKS 61", "DRUMSTICKS"},
    {61, 84, 's', 45, "MINERAL", 0xC8C8D8, 0x903060, "", "METAL_COAT", "30 BELLY_DRUM"},
    {62, 48, 'f', 190, "FIELD", 0x888098, 0x403850, "24 64"},
    {64, 80, 'f', 60, "FIELD", 0xE08048, 0x383048, "", "CHARCOAL", "24 SPITE 32 DESTINY_BOND"},
    {63, 58, 'c', 100, "HUMANLIKE", 0xD8D8E0, 0x7878A0, "", "TWISTEDSPOON", "1 TELEPORT 16 KINESIS 24 DISABLE"},
    {65, 66, 't', 120, "WATER", 0xC0E0F0, 0x4878A8, "", "NEVERMELTICE", "12 SAFEGUARD"},
    {66, 60, 't', 190, "BUG", 0xE0A878, 0x906048, "", "BERRY BERRY", "8 WRAP 16 BIDE"},
    {67, 54, 't', 150, "BUG", 0xD8D8E8, 0x708090, "", "", "14 SPIKES 22 BEESWAX"},
    {70, 66, 's', 120, "PLANT", 0x90B068, 0x485038, "", "MIRACLE_SEED", "18 SYNTHESIS 26 SWAGGER"},
    {72, 48, 'f', 190, "MINERAL", 0xF09090, 0x4870B0, "", "", "10 KITE_STRING 20 TWISTER 30 WHIRLWIND"},
    {74, 50, 'e', 190, "SHAPELESS", 0xE0E0D0, 0x5888A0, "", "", "8 SLIPPERY_SOAP 18 RAPID_SPIN 26 HAZE"},
    {77, 70, 'c', 75, "WATER", 0xF8E878, 0x386090, "", "", "12 LOCK_ON 28 SUNNY_DAY"},
    {83, 56, 's', 120, "FIELD", 0xD8B088, 0x705038, "", "STICK", "10 SLASH 22 SWORDS_DANCE"},
    {90, 74, 't', 75, "FIELD", 0xC89868, 0x486838, "", "MIRACLE_SEED", "1 STRENGTH 20 MILK_DRINK"},
    {104, 46, 'c', 190, "SHAPELESS", 0xD0D8F0, 0x7070A0, "28 105", "THICK_CLUB", "1 SING 22 PERISH_SONG"},
    {105, 70, 's', 75, "SHAPELESS", 0xC0C0E8, 0x585090, "", "THICK_CLUB", "1 SING 30 HEAL_BELL"},
    {113, 82, 't', 30, "FAIRY", 0xF8E0E8, 0xD07088, "", "LUCKY_EGG", "1 SOFTBOILED 20 PRESENT 30 DOUBLE_EDGE"},
    {123, 82, 'f', 45, "BUG", 0xA8D070, 0x487840, "", "", "12 SLASH 24 FALSE_SWIPE 30 SWORDS_DANCE"},
    {127, 82, 's', 45, "BUG", 0xC8A878, 0x684838, "", "", "8 BIND 24 CLAMP 36 SEISMIC_TOSS"},
    {132, 48, 'e', 35, "ANY", 0xF0E0B8, 0xB08858, "", "METAL_POWDER", "1 TRANSFORM"},
    {137, 66, 'c', 45, "MINERAL", 0xF0A8A8, 0x4880B0, "", "", "1 CONVERSION 9 CONVERSION2 24 TRI_ATTACK 36 LOCK_ON"},
    {147, 50, 'e', 45, "DRAGON", 0xF098B0, 0x6058B0, "30 148", "DRAGON_SCALE"},
    {148, 74, 'e', 30, "DRAGON", 0xE87098, 0x4848A0, "", "DRAGON_SCALE"},
    {161, 58, 't', 120, "WATER", 0xC8E8F0, 0x6090A8, "", "NEVERMELTICE", "10 SAND_ATTACK"},
    {170, 80, 't', 45, "MINERAL", 0xD8B048, 0x806028, "", "SPELL_TAG METAL_COAT", "20 MIRROR_COAT 34 COUNTER"},
    {183, 36, 'e', 200, "NONE", 0xA8D8F8, 0x4880C8, "HAPPY 74"},
    {201, 54, 'c', 225, "NONE", 0xE8E0D0, 0x484848, "", "", "1 HIDDEN_POWER"},
    {202, 74, 't', 45, "SHAPELESS", 0xA8C0C8, 0x486070, "", "", "1 COUNTER 1 MIRROR_COAT 1 SAFEGUARD 1 DESTINY_BOND"},
    {211, 98, 's', 3, "NONE", 0xF8A848, 0xB83820, "", "", "1 ROAR 20 SACRED_FIRE 50 MORNING_SUN"},
    {212, 98, 'c', 3, "NONE", 0xF8E850, 0x688828, "", "", "1 ROAR 20 SUNNY_DAY 50 SOLARBEAM"},
    {213, 98, 'f', 3, "NONE", 0x7880C0, 0x282850, "", "", "1 ROAR 20 NIGHTMARE 50 MOONLIGHT"},
};

// The moves that creatures of a type learn, whatever their species.
constexpr std::pair<std::string_view, std::string_view> TRICKS[] = {
    {"NORMAL", "1 TACKLE 5 GROWL 11 QUICK_ATTACK 17 HEADBUTT 25 BODY_SLAM 35 DOUBLE_EDGE"},
    {"FIRE", "1 TACKLE 7 EMBER 14 LIT_MATCH 22 FLAME_WHEEL 30 HOT_POTATO 38 FLAMETHROWER 46 FIRE_BLAST"},
    {"WATER", "1 POUND 7 WATER_GUN 14 BUBBLE 20 BUBBLEBEAM 28 RAIN_BARREL 36 RAIN_DANCE 44 HYDRO_PUMP"},
    {"GRASS", "1 TACKLE 7 VINE_WHIP 12 LEECH_SEED 18 RAZOR_LEAF 24 SLEEP_POWDER 30 HEDGE_MAZE 40 SOLARBEAM"},
    {"ELECTRIC", "1 THUNDERSHOCK 9 THUNDER_WAVE 17 STATIC_SOCK 26 LIGHT_SCREEN 33 THUNDERBOLT 44 THUNDER"},
    {"FLYING", "1 PECK 9 GUST 19 WING_ATTACK 27 AGILITY 33 NOSEDIVE 45 SKY_ATTACK"},
    {"POISON", "1 NETTLES 10 SOUR_GRAPES 19 BAD_PICKLE 28 TOXIC 36 GONE_OFF"},
    {"GROUND", "1 MUD_PIE 12 MAGNITUDE 20 FLOWERPOT 28 DIG 40 EARTHQUAKE"},
    {"ROCK", "1 TACKLE 1 HARDEN 8 ROCK_THROW 16 ROLLOUT 23 GRAVEL_PATH 30 SANDSTORM 37 DOORSTOP"},
    {"BUG", "1 STRING_SHOT 1 TACKLE 6 LEECH_LIFE 13 FURY_CUTTER 20 TWINEEDLE 28 BUZZ_OFF"},
    {"GHOST", "1 LICK 9 CONFUSE_RAY 16 NIGHT_SHADE 23 COLD_HAND 29 CURSE 36 CREAKY_FLOOR"},
    {"STEEL", "1 TIN_CAN 13 MAGNET 20 SHARP_ELBOW 28 SAUCEPAN 37 POT_LID"},
    {"DARK", "1 PRANK 11 PURSUIT 18 LIGHTS_OUT 25 BEAT_UP 34 MIDNIGHT_SNACK"},
    {"PSYCHIC_TYPE", "1 CONFUSION 10 HYPNOSIS 18 SECOND_THOUGHT 26 REFLECT 34 PSYCHIC_M 42 FUTURE_SIGHT"},
    {"ICE", "1 RED_NOSE 13 ICY_WIND 20 SNOWBALLS 27 MIST 34 ICE_BEAM 45 BLIZZARD"},
    {"DRAGON", "1 WRAP 12 TWISTER 19 BOW_TIE 26 DRAGON_RAGE 36 LONG_SHADOW"},
    {"FIGHTING", "1 KARATE_CHOP 10 DOUBLE_KICK 17 FOCUS_ENERGY 24 ARM_WRESTLE 32 PILLOW_FIGHT 41 REVERSAL"},
};
// Machines that more creatures can use than those of the move's type.
constexpr std::pair<std::string_view, std::string_view> ABLE[] = {
    {"CUT", "GRASS, BUG, STEEL, NORMAL, DARK"},
    {"FLY", "FLYING"},
    {"SURF", "WATER"},
    {"WHIRLPOOL", "WATER"},
    {"WATERFALL", "WATER"},
    {"STRENGTH", "FIRE, ROCK, GROUND, FIGHTING, STEEL, NORMAL"},
    {"FLASH", "ELECTRIC, PSYCHIC_TYPE, FIRE, GHOST, GRASS, FLYING"},
    {"DIG", "NORMAL, FIRE, ROCK, GROUND, GRASS"},
};

// Looks a move up by its id and throws if there is none, so callers can use the result without a
// check.
const MoveInfo& moveCalled(std::string_view id) {
  auto found = std::ranges::find(moveInfo(), id, &MoveInfo::id);
  if (found == moveInfo().end()) throw std::runtime_error("no move called " + std::string(id));
  return *found;
}

// Merges the moves of each type with those of the species itself into one list ordered by level.
// Each type needs a row in TRICKS.
Value learnsetOf(const Species& species, const std::vector<std::string>& types) {
  std::vector<std::pair<int, std::string>> moves;
  // The words come in pairs, level first, hence the steps of two. An empty text has to split into
  // no words, since the word after i is read at once.
  auto add = [&](std::string_view text) {
    auto words = split(text, ' ');
    for (size_t i = 0; i < words.size(); i += 2) {
      // Called for its check alone: an id that moveInfo() lacks throws here, before it can get
      // into the table.
      moveCalled(words[i + 1]);
      // The first mention of a move wins, even if a later one has a lower level. A ROCK and BUG
      // creature gets TACKLE once. A NORMAL one learns DOUBLE_EDGE at 35, even if its own text
      // says 30.
      if (std::ranges::find(moves, words[i + 1], &std::pair<int, std::string>::second) == moves.end())
        moves.emplace_back(std::stoi(words[i]), words[i + 1]);
    }
  };
  // The types go first, in the order in which they are given, so their levels take precedence over
  // those in knows.
  for (const std::string& type : types) add(std::ranges::find(TRICKS, type, &std::pair<std::string_view, std::string_view>::first)->second);
  add(species.knows);
  // Stable, so that moves of one level stay in the order of mention: first type, second type, then
  // the species' own.
  std::ranges::stable_sort(moves, {}, &std::pair<int, std::string>::first);
  auto rows = list();
  for (const auto& [level, move] : moves) rows->append(table({{"level", level}, {"move", move}}));
  return rows;
}

// Reads the ways in which a creature evolves and makes a row of each. An empty text has to split
// into no ways, because the loop takes the last word of whatever it gets.
Value evolutionsOf(std::string_view text) {
  auto rows = list();
  for (const std::string& way : split(text)) {
    auto words = split(way, ' ');
    // The target is the last word in each form, so it can be read before the method is known. For
    // "TRADE METAL_COAT 61" that is 61.
    auto row = table({{"species", speciesId(std::stoi(words.back()))}});
    // TRADE and HAPPY have to be tested before the check for a digit. They begin with a letter too
    // and would otherwise be taken for items.
    if (words[0] == "TRADE") {
      row->set("method", "EVOLVE_TRADE");
      // Three words mean that something must be held for the trade. "TRADE 14" has two and gets no
      // item.
      if (words.size() == 3) row->set("item", words[1]);
    } else if (words[0] == "HAPPY") {
      row->set("method", "EVOLVE_HAPPINESS");
      // "HAPPY DAY 56" sets the time to DAY, while "HAPPY 59" leaves it out.
      if (words.size() == 3) row->set("time", words[1]);
    } else if (!std::isdigit(words[0][0])) {
      // A first word that is neither of the two above and has no digit in front is the item
      // itself, as in "WATER_STONE 18".
      row->set("method", "EVOLVE_ITEM");
      row->set("item", words[0]);
    } else {
      // "16 2" has two words and is a plain level. "20 > 23" has three, with a comparison of stats
      // in the middle.
      row->set("method", words.size() == 3 ? "EVOLVE_STAT" : "EVOLVE_LEVEL");
      row->set("level", std::stoi(words[0]));
      // Species 52 shows the three cases: ">" becomes 1 and leads to 23, "<" becomes -1 and leads
      // to 24, and "=" becomes 0 and leads to 53.
      if (words.size() == 3) row->set("compare", words[1] == ">" ? 1 : words[1] == "<" ? -1 : 0);
    }
    rows->append(row);
  }
  return rows;
}

// Goes through the machine moves in their given order and keeps those that suit at least one of
// the creature's types.
Value machinesOf(const std::vector<std::string>& types) {
  auto moves = list();
  for (std::string_view move : machineMoves()) {
    std::string_view type = moveCalled(move).type;
    auto able = std::ranges::find(ABLE, move, &std::pair<std::string_view, std::string_view>::first);
    // A row in ABLE replaces the move's own type and does not add to it, so that type has to be in
    // the row if it is to count.
    auto others = able == std::end(ABLE) ? std::vector<std::string>{std::string(type)} : split(able->second);
    // A NORMAL move without a row in ABLE suits everybody. One with a row does not: it is held to
    // the types listed there, whatever its own type is.
    bool fits = (able == std::end(ABLE) && type == "NORMAL") ||
                std::ranges::any_of(types, [&](const std::string& t) { return std::ranges::find(others, t) != others.end(); });
    if (fits) moves->append(move);
  }
  return moves;
}

// Gives a pair of colours, light before dark, for the normal look and one for the shiny look. The
// shiny pair is worked out from the normal one, so no row has to state it.
Value coloursOf(const Species& species) {
  // The lowest byte moves to the top and the two above it move down one place, so 0xF0A860 becomes
  // 0x60F0A8. This needs colours of 24 bits, with nothing above them.
  auto turned = [](uint32_t c) { return (c & 255) << 16 | c >> 8; };  // swaps red and blue
  return table({{"normal", list({rgb(species.light), rgb(species.dark)})},
                {"shiny", list({rgb(turned(species.light)), rgb(turned(species.dark))})}});
}

// The coefficients of the experience curves. speciesRow writes the names of curves into its rows
// as plain strings, so a name changed here has to be changed there.
Value growthRates() {
  auto curve = [](int numerator, int denominator, int squared, int linear, int constant) {
    return table(
        {{"numerator", numerator}, {"denominator", denominator}, {"squared", squared}, {"linear", linear}, {"constant", constant}});
  };
  // The fraction is kept as two whole numbers, 6 and 5 for instance, so nothing is rounded here.
  return table({{"GROWTH_MEDIUM_FAST", curve(1, 1, 0, 0, 0)},
                {"GROWTH_MEDIUM_SLOW", curve(6, 5, -15, 100, 140)},
                {"GROWTH_FAST", curve(4, 5, 0, 0, 0)},
                {"GROWTH_SLOW", curve(5, 4, 0, 0, 0)}});
}

// Builds the complete record of one species from its row and from the words of the same number.
// The types come from the words, not from the row, and decide both the learnset and the machines.
Value speciesRow(const Species& species) {
  const CreatureInfo& words = creatureInfo(species.number);
  static constexpr std::string_view STATS[] = {"hp", "attack", "defense", "speed", "specialAttack", "specialDefense"};
  auto stats = table(), items = list();
  const Build& build = *std::ranges::find(BUILDS, species.build, &Build::letter);
  // Multiplying before dividing matters in whole numbers: 50 * 130 / 100 is 65, while 130 / 100
  // first would leave 50. The cap of 255 is not reached at present, as the highest result is 120 *
  // 140 / 100 = 168.
  for (size_t i = 0; i < 6; ++i) stats->set(STATS[i], std::min(species.strength * build.shares[i] / 100, 255));
  auto types = split(words.types);
  auto typeList = list();
  for (const std::string& type : types) typeList->append(type);
  // Order and repeats are kept. "BERRY BERRY" gives two equal entries, so it holds the same thing
  // in the often and the seldom place.
  for (const std::string& item : split(species.holds, ' ')) {
    itemNumber(item);
    items->append(item);
  }
  std::string id = speciesId(species.number), picture = lower(id);
  auto letters = list();  // a picture for each
  // The test for the species is part of the loop condition, so for others the loop ends before its
  // first round and the list stays empty. The pictures are numbered from 1 to 26.
  for (int letter = 1; letter <= 26 && species.number == LETTER_CREATURE; ++letter) {
    std::string file = picture + "_" + std::to_string(letter) + ".png";
    letters->append(
        table({{"spriteFront", "assets/generated/battle/front/" + file}, {"spriteBack", "assets/generated/battle/back/" + file}}));
  }
  // An empty list of letters is written as an empty Value, as is the group "NONE". Divisions drop
  // the remainder here as well: strength 50 gives 50 / 6 = 8 egg steps.
  return table({{"id", id},
                {"letters", letters->length() ? Value(letters) : Value()},
                {"name", words.name},
                {"dex", species.number},
                {"types", typeList},
                {"baseStats", stats},
                {"baseExp", std::min(species.strength * 2, 255)},
                {"catchRate", species.catchRate},
                {"growthRate", species.catchRate < 50    ? "GROWTH_MEDIUM_SLOW"
                               : species.catchRate > 200 ? "GROWTH_FAST"
                                                         : "GROWTH_MEDIUM_FAST"},
                {"genderRatio", words.genderRatio()},
                {"levelMoves", learnsetOf(species, types)},
                {"evolutions", evolutionsOf(species.evolution)},
                {"items", items},
                {"tmhm", machinesOf(types)},
                {"eggGroups", species.group == "NONE" ? Value() : list({species.group})},  // without a group they cannot breed
                {"eggSteps", species.strength / 6},
                {"eggMoves", list({species.build == 'f'   ? "PURSUIT"
                                   : species.build == 's' ? "COUNTER"
                                                          : "SAFEGUARD"})},
                {"colors", coloursOf(species)},
                {"spriteFront", "assets/generated/battle/front/" + picture + ".png"},
                {"spriteBack", "assets/generated/battle/back/" + picture + ".png"}});
}

// From tenths of a metre: 3'07".
std::string feet(int height) {
  // Rounded to whole inches before feet are split off, so that twelve inches can't be left over.
  // Height 3 is 11.8 inches, becomes 12 and reads 1'00", not 0'12".
  const int inches = int(std::lround(height * 3.937));
  return *base::format("%d'%02d\"", inches / 12, inches % 12);
}

// Writes the descriptions by species id, and beside them, under "order", the ids in the order of
// creatureInfo(). That key shares the table with the ids, so no species may be called "order".
void writeKivdex(Cartridge& cartridge) {
  auto dex = table(), order = list();
  for (const CreatureInfo& words : creatureInfo()) {
    std::string id = speciesId(words.number);
    // The weight is cut off, not rounded as the height is: 8 gives 17.6 and is written as 17.
    dex->set(Value(id), table({{"category", words.kind},
                               {"height", feet(words.height)},
                               {"weight", int(words.weight * 2.20462)},  // in tenths of a pound
                               {"text", page(words.text, PageKind::Book)}}));
    order->append(id);
  }
  dex->set("order", order);
  cartridge.data("kivdex", dex);
}

}  // namespace

// Writes both tables. creatureInfo() decides which species exist: a row in ROWS whose number it
// lacks is simply not written, while a species without a row stops everything.
void writeCreatures(Cartridge& cartridge) {
  auto rows = table({{"growthRates", growthRates()}});
  for (const CreatureInfo& words : creatureInfo()) {
    auto found = std::ranges::find(ROWS, words.number, &Species::number);
    // Thrown before anything is handed to the cartridge, since both tables are stored after this
    // loop.
    if (found == std::end(ROWS)) throw std::runtime_error("nothing is known about " + std::string(words.name));
    rows->set(Value(speciesId(words.number)), speciesRow(*found));
  }
  cartridge.data("kivvet", rows);
  writeKivdex(cartridge);
}

}  // namespace practice::gen2
