/*
 * Writes the type chart, the battle rules and the move tables, and picks one move per effect for
 * sparring. writeMoves() starts with writeTypes(), which sets up the list "type" that the move
 * rows refer to and stores the result of battleRules() with the chart. Moves keep the order of
 * moveInfo() throughout, so ids, names and rows match by position. Effects are numbered by first
 * appearance, and sparringMoves() goes by the same rule.
 */
#include "practice/gen2/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen2 {
namespace {

// Whether a type is special decides the category of the whole type; types that don't say so are
// physical.
struct Type {
  std::string_view id, name;
  bool special = false;
};
// The position is the type's index, from NORMAL with 0 to CURSE_TYPE with 17, so a new type in the
// middle renumbers those after it.
constexpr Type TYPES[] = {
    {"NORMAL", "PLAIN"},
    {"FIGHTING", "SCUFFLE"},
    {"FLYING", "AIR"},
    {"POISON", "SOUR"},
    {"GROUND", "EARTH"},
    {"ROCK", "STONE"},
    {"BUG", "BUG"},
    {"GHOST", "GHOST"},
    {"STEEL", "TIN"},
    {"FIRE", "FIRE", true},
    {"WATER", "WATER", true},
    {"GRASS", "LEAF", true},
    {"ELECTRIC", "SPARK", true},
    {"PSYCHIC_TYPE", "MIND", true},
    {"ICE", "FROST", true},
    {"DRAGON", "DRAGON", true},
    {"DARK", "DUSK", true},
    {"CURSE_TYPE", "???"},
};

// "attacker: good at; bad at; nothing to".
constexpr std::pair<std::string_view, std::array<std::string_view, 3>> MATCHUPS[] = {
    {"WATER", {"FIRE, GROUND, ROCK", "WATER, GRASS, DRAGON", ""}},
    {"FIRE", {"GRASS, ICE, BUG, STEEL", "FIRE, WATER, ROCK, DRAGON", ""}},
    {"GRASS", {"WATER, GROUND, ROCK", "FIRE, GRASS, POISON, BUG, FLYING, STEEL", ""}},
    {"ELECTRIC", {"WATER, FLYING", "GRASS, ELECTRIC, DRAGON", "GROUND"}},
    {"GROUND", {"FIRE, ELECTRIC, ROCK, POISON, STEEL", "GRASS, BUG", "FLYING"}},
    {"ROCK", {"FIRE, FLYING, BUG, ICE", "GROUND, FIGHTING, STEEL", ""}},
    {"FLYING", {"GRASS, BUG, FIGHTING", "ROCK, ELECTRIC, STEEL", ""}},
    {"BUG", {"GRASS, PSYCHIC_TYPE, DARK", "FIRE, FLYING, FIGHTING, GHOST, STEEL", ""}},
    {"NORMAL", {"", "ROCK, STEEL", "GHOST"}},
    {"FIGHTING", {"NORMAL, ROCK, ICE, STEEL, DARK", "FLYING, BUG, PSYCHIC_TYPE", "GHOST"}},
    {"POISON", {"GRASS, BUG", "POISON, GROUND, ROCK, GHOST", "STEEL"}},
    {"GHOST", {"GHOST, PSYCHIC_TYPE", "DARK, STEEL", "NORMAL"}},
    {"PSYCHIC_TYPE", {"FIGHTING, POISON", "PSYCHIC_TYPE, STEEL", "DARK"}},
    {"ICE", {"GRASS, GROUND, FLYING, DRAGON", "WATER, ICE, FIRE, STEEL", ""}},
    {"DRAGON", {"DRAGON", "STEEL", ""}},
    {"DARK", {"GHOST, PSYCHIC_TYPE", "FIGHTING, DARK, STEEL", ""}},
    {"STEEL", {"ROCK, ICE", "FIRE, WATER, ELECTRIC, STEEL", ""}},
};

// What a move's script does, as far as rules look for it; without the names' "EFFECT_".
constexpr std::pair<std::string_view, std::string_view> SCRIPTS[] = {
    {"applydamage, kingsrock",
     "NORMAL_HIT, ALWAYS_HIT, MULTI_HIT, DOUBLE_HIT, RECOIL_HIT, PRIORITY_HIT, RAMPAGE, TRIPLE_KICK, ROLLOUT, FURY_CUTTER, RETURN, "
     "FRUSTRATION, FALSE_SWIPE, MAGNITUDE, EARTHQUAKE, GUST, PURSUIT, RAPID_SPIN, HIDDEN_POWER, SOLARBEAM, RAZOR_WIND, FLY, HYPER_BEAM, "
     "RAGE, REVERSAL, BIDE, COUNTER, MIRROR_COAT, STATIC_DAMAGE, LEVEL_DAMAGE, PSYWAVE, SUPER_FANG, BEAT_UP, JUMP_KICK, TRAP_TARGET, "
     "PAY_DAY, SKULL_BASH"},
    {"applydamage", "THIEF, LEECH_HIT, DREAM_EATER, SELFDESTRUCT, OHKO, PRESENT, FUTURE_SIGHT"},
    {"effectchance, applydamage, flinchtarget", "FLINCH_HIT, STOMP, SNORE, TWISTER, FAKE_OUT, SKY_ATTACK"},
    {"effectchance, applydamage",
     "POISON_HIT, BURN_HIT, FREEZE_HIT, PARALYZE_HIT, CONFUSE_HIT, TRI_ATTACK, THUNDER, POISON_MULTI_HIT, ATTACK_DOWN_HIT, "
     "DEFENSE_DOWN_HIT, SPEED_DOWN_HIT, SP_ATK_DOWN_HIT, SP_DEF_DOWN_HIT, ACCURACY_DOWN_HIT, EVASION_DOWN_HIT"},
    {"applydamage, effectchance", "ATTACK_UP_HIT, DEFENSE_UP_HIT, ALL_UP_HIT"},
    {"defrost, effectchance, applydamage", "FLAME_WHEEL, SACRED_FIRE"},
};

// Compared with a move's field third, while the effects written for this generation come from
// second.
constexpr int HIGH_CRITICAL = 43;  // the third generation has an effect for it

// Gathers the numbers and scripts for battles in one table. Of these, only the moves with high
// critical chances are worked out from moveInfo(); the others are fixed here.
Value battleRules() {
  auto critical = table(), chances = table(), accuracy = table(), scripts = table();
  for (const MoveInfo& move : moveInfo())
    if (move.third == HIGH_CRITICAL) critical->set(move.id, true);
  // The last three levels are equal, so raising the level beyond 4 gains nothing.
  static constexpr int CHANCES[] = {16, 32, 64, 96, 128, 128, 128};
  for (int level = 0; level < 7; ++level) chances->set(level, CHANCES[level]);
  // Fractions as numerator and denominator: stage 2 is 5/3 and stage -2 is 3/5, up to 9/3 and 3/9
  // at the ends. Stage 0 has no entry.
  for (int stage = 1; stage <= 6; ++stage) {
    accuracy->set(stage, list({3 + stage, 3}));
    accuracy->set(-stage, list({3, 3 + stage}));
  }
  // Turns each row round, from a script with many effects to one entry per effect: THIEF becomes
  // EFFECT_THIEF with applydamage. The commands keep their order, which is all that tells some
  // rows apart.
  for (auto [commands, effects] : SCRIPTS) {
    auto names = list();
    for (const std::string& command : split(commands)) names->append(command);
    for (const std::string& effect : split(effects)) scripts->set(Value("EFFECT_" + effect), names);
  }
  return table({{"highCriticalMoves", critical},
                {"criticalChances", chances},
                {"accuracyMultipliers", accuracy},
                {"flailPower", list({list({8, 150}), list({48, 40})})},
                {"presentPower", list({list({120, 40}), list({200, 80})})},
                {"moveScripts", scripts}});
}

void writeTypes(Cartridge& cartridge) {
  std::vector<Value> ids;
  auto types = table(), matchups = list();
  for (const Type& type : TYPES) {
    // The index is the count of ids before this one is added, so this line has to stay above the
    // push; otherwise NORMAL would get 1.
    types->set(type.id, table({{"name", type.name}, {"category", type.special ? "special" : "physical"}, {"index", ids.size()}}));
    ids.push_back(type.id);
  }
  cartridge.list("type", ids);
  // The place of a group decides the multiplier: 20, 5 or 0. WATER against FIRE is written with
  // 20, WATER against GRASS with 5. Pairs that no group names get no entry.
  for (const auto& [attacker, groups] : MATCHUPS)
    for (size_t group = 0; group < 3; ++group)
      for (const std::string& defender : split(groups[group]))
        matchups->append(table({{"attacker", attacker}, {"defender", defender}, {"multiplier", std::array{20, 5, 0}[group]}}));
  cartridge.data("type_chart", table({{"types", types},
                                      {"matchups", matchups},
                                      {"foresightMatchups", list({table({{"attacker", "NORMAL"}, {"defender", "GHOST"}})})},
                                      {"battleRules", battleRules()}}));
}

}  // namespace

// Unlike writeItems(), this adds no empty entry at the front: position 0 is the first move of
// moveInfo().
void writeMoves(Cartridge& cartridge) {
  // Has to be called here or before, as it alone sets up the list "type".
  writeTypes(cartridge);
  std::vector<Value> ids, effects;
  std::vector<std::string> names;
  std::vector<Cartridge::Record> rows;
  for (const MoveInfo& move : moveInfo()) {
    ids.push_back(move.id);
    names.emplace_back(move.name);
    // Many moves share an effect, and a second copy in the list would give it two numbers.
    if (std::ranges::find(effects, Value(move.second)) == effects.end()) effects.push_back(move.second);
    // Percentages are also stored on a scale up to 255: 100 becomes 255, 95 becomes 242 and a
    // chance of 30 becomes 76, with the fraction dropped. Multiplying comes first, as dividing
    // first would turn whole percentages below 100 into 0. A percentage above 100 would not fit
    // the u8 column.
    rows.push_back(
        {move.id, move.type, move.power, move.accuracy, move.accuracy * 255 / 100, move.pp, move.second, move.chance * 255 / 100});
  }
  cartridge.list("move", ids);
  cartridge.list("effect", effects);
  // Keeps the order of the moves as data too, from the same ids as the list.
  cartridge.value("constants", table({{"moveOrder", base::listOf(ids)}}));
  // The columns follow the order of the values pushed above; swapping two on one side only would
  // store them under the wrong names.
  cartridge.records("moves", "move", "*",
                    {{"id", "u8", "move"},
                     {"type", "u8", "type"},
                     {"power", "u8"},
                     {"accuracy", "u8"},
                     {"accuracyRaw", "u8"},
                     {"pp", "u8"},
                     {"effect", "u8", "effect"},
                     {"effectChanceRaw", "u8"}},
                    rows);
  cartridge.texts("moves", "move", "*.name", names);
}

// The first move with each effect stands for it, and later ones with the same effect are skipped.
// The result has as many entries as the list "effect" in writeMoves(), in the same order.
std::vector<SparringMove> sparringMoves() {
  std::vector<SparringMove> sparringMoves;
  std::vector<std::string_view> known;
  for (const MoveInfo& move : moveInfo()) {
    if (std::ranges::find(known, move.second) != known.end()) continue;
    known.push_back(move.second);
    sparringMoves.push_back({move.name, move.id});
  }
  return sparringMoves;
}

}  // namespace practice::gen2
