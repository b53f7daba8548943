/*
 * Maps the effect or id of a move to what a battle needs to know about it: stat stages, hit
 * counts, set damage, weather, durations. The cases sit in constant tables, which the methods
 * search by id; an id without a row gives null, an empty text, no value or a neutral number, so
 * callers can ask about any effect. Amounts are integer formulas that round down. Chance comes
 * from the caller's `Random` through `below`, so the number and order of draws matter to a
 * repeatable battle. Nothing is remembered between calls: counts such as earlier successes are
 * passed in, and `applyStage` and `dropForBatonPass` write straight into the caller's data.
 */
#include "gen2/battle/effects.hpp"

#include "core/ids/gen2_moves.hpp"

namespace gen2 {
namespace {

// --- tables

constexpr Effects::StatChange STAT_CHANGES[] = {
    {effects::EFFECT_ATTACK_UP, "attack", 1, true},         {effects::EFFECT_DEFENSE_UP, "defense", 1, true},
    {effects::EFFECT_SP_ATK_UP, "specialAttack", 1, true},  {effects::EFFECT_EVASION_UP, "evasion", 1, true},
    {effects::EFFECT_ATTACK_UP_2, "attack", 2, true},       {effects::EFFECT_DEFENSE_UP_2, "defense", 2, true},
    {effects::EFFECT_SPEED_UP_2, "speed", 2, true},         {effects::EFFECT_SP_DEF_UP_2, "specialDefense", 2, true},
    {effects::EFFECT_DEFENSE_CURL, "defense", 1, true},     {effects::EFFECT_ATTACK_DOWN, "attack", -1, false},
    {effects::EFFECT_DEFENSE_DOWN, "defense", -1, false},   {effects::EFFECT_SPEED_DOWN, "speed", -1, false},
    {effects::EFFECT_ACCURACY_DOWN, "accuracy", -1, false}, {effects::EFFECT_EVASION_DOWN, "evasion", -1, false},
    {effects::EFFECT_ATTACK_DOWN_2, "attack", -2, false},   {effects::EFFECT_DEFENSE_DOWN_2, "defense", -2, false},
    {effects::EFFECT_SPEED_DOWN_2, "speed", -2, false},
};
// Kept apart from STAT_CHANGES because here the stat change only accompanies a hit. An effect
// belongs in one table or the other, as each has its own lookup.
constexpr Effects::StatChange STAT_CHANGES_ON_HIT[] = {
    {effects::EFFECT_ATTACK_UP_HIT, "attack", 1, true},
    {effects::EFFECT_DEFENSE_UP_HIT, "defense", 1, true},
    {effects::EFFECT_ATTACK_DOWN_HIT, "attack", -1, false},
    {effects::EFFECT_DEFENSE_DOWN_HIT, "defense", -1, false},
    {effects::EFFECT_SPEED_DOWN_HIT, "speed", -1, false},
    {effects::EFFECT_ACCURACY_DOWN_HIT, "accuracy", -1, false},
    {effects::EFFECT_SP_DEF_DOWN_HIT, "specialDefense", -1, false},
};

using Word = std::pair<std::string_view, std::string_view>;
// The left word is the stat's key as the tables above spell it, the right one the catalog text
// that `statName` passes to `strings`.
constexpr Word STAT_NAMES[] = {{"attack", "ATTACK"},          {"defense", "DEFENSE"},         {"speed", "SPEED"},
                               {"specialAttack", "SPCL.ATK"}, {"specialDefense", "SPCL.DEF"}, {"accuracy", "ACCURACY"},
                               {"evasion", "EVASION"}};

// These skip the accuracy check, and work on a target that has vanished or protects itself.
constexpr std::string_view NO_CHECK_HIT[] = {effects::EFFECT_MIRROR_MOVE,
                                             effects::EFFECT_ATTACK_UP,
                                             effects::EFFECT_DEFENSE_UP,
                                             effects::EFFECT_SPEED_UP,
                                             effects::EFFECT_SP_ATK_UP,
                                             effects::EFFECT_SP_DEF_UP,
                                             effects::EFFECT_ACCURACY_UP,
                                             effects::EFFECT_EVASION_UP,
                                             effects::EFFECT_RESET_STATS,
                                             effects::EFFECT_CONVERSION,
                                             effects::EFFECT_HEAL,
                                             effects::EFFECT_LIGHT_SCREEN,
                                             effects::EFFECT_MIST,
                                             effects::EFFECT_FOCUS_ENERGY,
                                             effects::EFFECT_ATTACK_UP_2,
                                             effects::EFFECT_DEFENSE_UP_2,
                                             effects::EFFECT_SPEED_UP_2,
                                             effects::EFFECT_SP_ATK_UP_2,
                                             effects::EFFECT_SP_DEF_UP_2,
                                             effects::EFFECT_ACCURACY_UP_2,
                                             effects::EFFECT_EVASION_UP_2,
                                             effects::EFFECT_TRANSFORM,
                                             effects::EFFECT_REFLECT,
                                             effects::EFFECT_SUBSTITUTE,
                                             effects::EFFECT_METRONOME,
                                             effects::EFFECT_SPLASH,
                                             effects::EFFECT_COUNTER,
                                             effects::EFFECT_SKETCH,
                                             effects::EFFECT_DEFROST_OPPONENT,
                                             effects::EFFECT_SLEEP_TALK,
                                             effects::EFFECT_DESTINY_BOND,
                                             effects::EFFECT_HEAL_BELL,
                                             effects::EFFECT_MEAN_LOOK,
                                             effects::EFFECT_NIGHTMARE,
                                             effects::EFFECT_CURSE,
                                             effects::EFFECT_PROTECT,
                                             effects::EFFECT_SPIKES,
                                             effects::EFFECT_PERISH_SONG,
                                             effects::EFFECT_SANDSTORM,
                                             effects::EFFECT_ENDURE,
                                             effects::EFFECT_SAFEGUARD,
                                             effects::EFFECT_BATON_PASS,
                                             effects::EFFECT_MORNING_SUN,
                                             effects::EFFECT_SYNTHESIS,
                                             effects::EFFECT_MOONLIGHT,
                                             effects::EFFECT_RAIN_DANCE,
                                             effects::EFFECT_SUNNY_DAY,
                                             effects::EFFECT_BELLY_DRUM,
                                             effects::EFFECT_PSYCH_UP,
                                             effects::EFFECT_MIRROR_COAT,
                                             effects::EFFECT_TELEPORT,
                                             effects::EFFECT_DEFENSE_CURL};

// Searched for membership alone, so the order of the rows is free. It may overlap with
// NO_CHECK_HIT, as Counter and Mirror Coat do: the two lists answer different questions.
constexpr std::string_view THEN_DAMAGE[] = {effects::EFFECT_NORMAL_HIT,
                                            effects::EFFECT_POISON_HIT,
                                            effects::EFFECT_LEECH_HIT,
                                            effects::EFFECT_BURN_HIT,
                                            effects::EFFECT_FREEZE_HIT,
                                            effects::EFFECT_PARALYZE_HIT,
                                            effects::EFFECT_SELFDESTRUCT,
                                            effects::EFFECT_DREAM_EATER,
                                            effects::EFFECT_ALWAYS_HIT,
                                            effects::EFFECT_BIDE,
                                            effects::EFFECT_RAMPAGE,
                                            effects::EFFECT_MULTI_HIT,
                                            effects::EFFECT_FLINCH_HIT,
                                            effects::EFFECT_PAY_DAY,
                                            effects::EFFECT_TRI_ATTACK,
                                            effects::EFFECT_UNUSED_25,
                                            effects::EFFECT_OHKO,
                                            effects::EFFECT_RAZOR_WIND,
                                            effects::EFFECT_SUPER_FANG,
                                            effects::EFFECT_STATIC_DAMAGE,
                                            effects::EFFECT_TRAP_TARGET,
                                            effects::EFFECT_UNUSED_2B,
                                            effects::EFFECT_DOUBLE_HIT,
                                            effects::EFFECT_JUMP_KICK,
                                            effects::EFFECT_RECOIL_HIT,
                                            effects::EFFECT_ATTACK_DOWN_HIT,
                                            effects::EFFECT_DEFENSE_DOWN_HIT,
                                            effects::EFFECT_SPEED_DOWN_HIT,
                                            effects::EFFECT_SP_ATK_DOWN_HIT,
                                            effects::EFFECT_SP_DEF_DOWN_HIT,
                                            effects::EFFECT_ACCURACY_DOWN_HIT,
                                            effects::EFFECT_EVASION_DOWN_HIT,
                                            effects::EFFECT_SKY_ATTACK,
                                            effects::EFFECT_CONFUSE_HIT,
                                            effects::EFFECT_POISON_MULTI_HIT,
                                            effects::EFFECT_UNUSED_4E,
                                            effects::EFFECT_HYPER_BEAM,
                                            effects::EFFECT_RAGE,
                                            effects::EFFECT_LEVEL_DAMAGE,
                                            effects::EFFECT_PSYWAVE,
                                            effects::EFFECT_COUNTER,
                                            effects::EFFECT_SNORE,
                                            effects::EFFECT_REVERSAL,
                                            effects::EFFECT_FALSE_SWIPE,
                                            effects::EFFECT_PRIORITY_HIT,
                                            effects::EFFECT_TRIPLE_KICK,
                                            effects::EFFECT_THIEF,
                                            effects::EFFECT_FLAME_WHEEL,
                                            effects::EFFECT_UNUSED_6E,
                                            effects::EFFECT_ROLLOUT,
                                            effects::EFFECT_FURY_CUTTER,
                                            effects::EFFECT_RETURN,
                                            effects::EFFECT_FRUSTRATION,
                                            effects::EFFECT_SACRED_FIRE,
                                            effects::EFFECT_MAGNITUDE,
                                            effects::EFFECT_PURSUIT,
                                            effects::EFFECT_RAPID_SPIN,
                                            effects::EFFECT_UNUSED_82,
                                            effects::EFFECT_UNUSED_83,
                                            effects::EFFECT_HIDDEN_POWER,
                                            effects::EFFECT_DEFENSE_UP_HIT,
                                            effects::EFFECT_ATTACK_UP_HIT,
                                            effects::EFFECT_ALL_UP_HIT,
                                            effects::EFFECT_FAKE_OUT,
                                            effects::EFFECT_MIRROR_COAT,
                                            effects::EFFECT_SKULL_BASH,
                                            effects::EFFECT_TWISTER,
                                            effects::EFFECT_EARTHQUAKE,
                                            effects::EFFECT_FUTURE_SIGHT,
                                            effects::EFFECT_GUST,
                                            effects::EFFECT_STOMP,
                                            effects::EFFECT_SOLARBEAM,
                                            effects::EFFECT_THUNDER,
                                            effects::EFFECT_BEAT_UP,
                                            effects::EFFECT_FLY};
// Lists both the one-stage and the two-stage drops. The drops that come with a hit are in
// THEN_DAMAGE instead.
constexpr std::string_view THEN_STAT_DOWN[] = {
    effects::EFFECT_ATTACK_DOWN,     effects::EFFECT_DEFENSE_DOWN,  effects::EFFECT_SPEED_DOWN,    effects::EFFECT_SP_ATK_DOWN,
    effects::EFFECT_SP_DEF_DOWN,     effects::EFFECT_ACCURACY_DOWN, effects::EFFECT_EVASION_DOWN,  effects::EFFECT_ATTACK_DOWN_2,
    effects::EFFECT_DEFENSE_DOWN_2,  effects::EFFECT_SPEED_DOWN_2,  effects::EFFECT_SP_ATK_DOWN_2, effects::EFFECT_SP_DEF_DOWN_2,
    effects::EFFECT_ACCURACY_DOWN_2, effects::EFFECT_EVASION_DOWN_2};

// The last field says whether the user is out of reach while it charges; in this table that holds
// for the Fly effect alone.
constexpr Effects::Charge CHARGES[] = {
    {effects::EFFECT_RAZOR_WIND, "%s made a whirlwind!", false},
    {effects::EFFECT_SOLARBEAM, "%s took in sunlight!", false},
    {effects::EFFECT_SKULL_BASH, "%s lowered its head!", false},
    {effects::EFFECT_SKY_ATTACK, "%s is glowing!", false},
    {effects::EFFECT_FLY, "%s flew up high!", true},
};
// These are move ids, not effects: `hitsVanished` compares them with the move being used against
// the vanished target.
constexpr std::string_view REACH_THE_SKY[] = {moves::GUST, moves::WHIRLWIND, moves::THUNDER, moves::TWISTER},
                           REACH_UNDERGROUND[] = {moves::EARTHQUAKE, moves::FISSURE, moves::MAGNITUDE};

// One band of the 0 … 255 roll, where `upTo` is the highest roll that still belongs to it.
struct Tremor {
  int upTo, power, number;
};
// Rows must rise by `upTo` and end at 255, because the first row that reaches the roll wins. A
// band's width is its chance: rolls 0 … 13 give number 4, 14 of 256, and rolls 243 … 255 give
// number 10, 13 of 256.
constexpr Tremor MAGNITUDES[] = {{13, 10, 4}, {38, 30, 5}, {89, 50, 6}, {166, 70, 7}, {217, 90, 8}, {242, 110, 9}, {255, 150, 10}};

// The field `effect` must keep that name, since `rowOf` searches by it. The three texts are for
// the start, each further turn and the end.
struct Weather {
  std::string_view id, effect, start, each, end;
};
constexpr Weather WEATHERS[] = {
    {"rain", effects::EFFECT_RAIN_DANCE, "It started to rain!", "Rain continues to fall.", "The rain stopped."},
    {"sun", effects::EFFECT_SUNNY_DAY, "The sunlight got bright!", "The sunlight is strong.", "The sunlight faded."},
    {"sandstorm", effects::EFFECT_SANDSTORM, "A sandstorm brewed!", "The sandstorm rages.", "The sandstorm subsided."},
};
// `of` is compared with both the move's type and its effect, so one table serves both kinds of
// row.
struct WeatherFactor {
  std::string_view weather, of;  // a type or an effect
  double factor;
};
// Order matters: the first matching row is the only one used. Sandstorm has no row and so leaves
// damage unchanged.
constexpr WeatherFactor FACTORS[] = {{"rain", types::WATER, 1.5},
                                     {"rain", types::FIRE, 0.5},
                                     {"sun", types::FIRE, 1.5},
                                     {"sun", types::WATER, 0.5},
                                     {"rain", effects::EFFECT_SOLARBEAM, 0.5}};
constexpr std::string_view AT_HOME_IN_SAND[] = {types::ROCK, types::GROUND, types::STEEL};

// The position in this list is the number of the time of day, from 0, and SUN_HEALS relies on the
// same positions. The fourth entry has no partner there, so no healing move is at its best then.
constexpr std::string_view TIMES[] = {"MORN", "DAY", "NITE", "DARK"};
constexpr std::string_view SUN_HEALS[] = {effects::EFFECT_MORNING_SUN, effects::EFFECT_SYNTHESIS, effects::EFFECT_MOONLIGHT};  // by `TIMES`

constexpr std::string_view ENCORE_BLOCKED[] = {moves::ENCORE, moves::MIRROR_MOVE, moves::STRUGGLE};
constexpr std::string_view NEVER_BY_METRONOME[] = {moves::METRONOME, moves::STRUGGLE,     moves::SKETCH,     moves::MIMIC,
                                                   moves::COUNTER,   moves::MIRROR_COAT,  moves::PROTECT,    moves::DETECT,
                                                   moves::ENDURE,    moves::DESTINY_BOND, moves::SLEEP_TALK, moves::THIEF};
// MOST_RAMP limits the doublings that `rampedPower` takes from its count; TRIES limits the draws
// in `metronomePick`.
constexpr int MOST_RAMP = 4, TRIES = 64;

template <size_t N>
bool among(const std::string_view (&ids)[N], std::string_view id) {
  return std::find(std::begin(ids), std::end(ids), id) != std::end(ids);
}
// Works for any row type with a member `effect`. The pointer leads into a constant table, so it
// stays valid and the caller must not free it.
template <class Row, size_t N>
const Row* rowOf(const Row (&rows)[N], std::string_view effect) {
  for (const Row& row : rows)
    if (row.effect == effect) return &row;
  return nullptr;
}
// An unknown or empty id gets the blank row, whose texts are all empty, so the text getters need
// no check of their own. That row is static because a reference to it is returned.
const Weather& weatherRow(std::string_view id) {
  static constexpr Weather CLEAR{};
  for (const Weather& row : WEATHERS)
    if (row.id == id) return row;
  return CLEAR;
}
// Gives 0 … n - 1. `n` must be at least 1, or the range passed to `draw` is empty; callers with a
// computed `n` make sure of that first.
int below(Random& random, int n) { return random.draw(0, n - 1); }

}  // namespace

// --- stages

const Effects::StatChange* Effects::statChange(std::string_view effect) { return rowOf(STAT_CHANGES, effect); }
const Effects::StatChange* Effects::statChangeOnHit(std::string_view effect) { return rowOf(STAT_CHANGES_ON_HIT, effect); }

// Clamps the new stage to -6 … 6 and reports the part that took effect. At stage 5 a change of +2
// stores 6 and returns 1, so the message made from it says "rose" and not "sharply rose".
std::optional<int> Effects::applyStage(Stages& stages, std::string_view stat, int change) {
  int* stage = stages.find(stat);
  // A name that `stages` does not know gives the same empty answer as a stat already at its limit.
  if (!stage) return {};
  const int wanted = std::clamp(*stage + change, -MAX_STAGE, MAX_STAGE), applied = wanted - *stage;
  if (applied == 0) return {};
  *stage = wanted;
  return applied;
}

// A stat without a label is returned as its raw id, untranslated, instead of failing.
std::string Effects::statName(const core::Strings& strings, std::string_view stat) {
  for (const auto& [known, label] : STAT_NAMES)
    if (known == stat) return strings(label);
  return std::string(stat);
}

// Expects the result of `applyStage`, which is never 0; a 0 would fall through to the last text,
// "fell".
std::string Effects::stageMessage(const core::Strings& strings, std::string_view name, std::string_view stat, int applied) {
  const std::string_view text = applied >= 2    ? "%s's %s sharply rose!"
                                : applied > 0   ? "%s's %s rose!"
                                : applied <= -2 ? "%s's %s sharply fell!"
                                                : "%s's %s fell!";
  return strings(text, name, statName(strings, stat));
}

// --- hits

bool Effects::noCheckHit(std::string_view effect) { return among(NO_CHECK_HIT, effect); }

// THEN_DAMAGE is asked first and would win if an effect were in both lists. Effects in neither,
// such as the plain stat raises, give an empty text.
std::string_view Effects::afterAnim(std::string_view effect) {
  return among(THEN_DAMAGE, effect) ? "damage" : among(THEN_STAT_DOWN, effect) ? "statdown" : "";
}

int Effects::hitCount(std::string_view effect, Random& random) {
  if (effect == effects::EFFECT_DOUBLE_HIT || effect == effects::EFFECT_POISON_MULTI_HIT) return 2;
  if (effect == effects::EFFECT_TRIPLE_KICK) return 3;
  if (effect != effects::EFFECT_MULTI_HIT) return 1;
  // A first draw of 0 or 1 settles on 2 or 3 hits; 2 or 3 leads to a second draw that picks 2 … 5
  // evenly. With even draws, 2 and 3 hits have a chance of 3/8 each, 4 and 5 hits 1/8 each. It
  // therefore uses one or two draws.
  const int first = below(random, 4);
  return 2 + (first < 2 ? first : below(random, 4));
}

// A quarter of the damage dealt, but at least 1: 7 dealt costs 1, and so does 0 dealt, so whether
// recoil applies at all is for the caller to decide.
int Effects::recoilDamage(int dealt) { return std::max(1, dealt / 4); }
bool Effects::drains(std::string_view effect) { return effect == effects::EFFECT_LEECH_HIT || effect == effects::EFFECT_DREAM_EATER; }
// Half of the damage dealt, with the same floor of 1.
int Effects::drainAmount(int dealt) { return std::max(1, dealt / 2); }

bool Effects::ramps(std::string_view effect) { return effect == effects::EFFECT_ROLLOUT || effect == effects::EFFECT_FURY_CUTTER; }
// Each step doubles the power, and `curled` adds one more doubling on top of the limit. Power 30
// with count 2 and `curled` is 30 << 3 = 240; the largest factor is 32, from count 4 or more with
// `curled`.
int Effects::rampedPower(int power, int count, bool curled) { return power << (std::clamp(count, 0, MOST_RAMP) + curled); }

// One draw picks the band: a roll of 100 is above 89 and not above 166, so it gives power 70 and
// number 7.
Effects::Magnitude Effects::magnitudePower(Random& random) {
  const int roll = below(random, 256);
  for (const Tremor& row : MAGNITUDES)
    if (roll <= row.upTo) return {row.power, row.number};
  // Not reached while the last row ends at 255; it is there so that every path returns a value.
  return {};
}

// Both directions share one scale of 0 … 102: happiness 255 gives 2550 / 25 = 102, and with
// `frustration` happiness 0 does. Multiplying before dividing keeps the precision; inputs below 3
// still round down to 0.
int Effects::happinessPower(int happiness, bool frustration) {
  happiness = std::clamp(happiness, 0, 255);
  return (frustration ? 255 - happiness : happiness) * 10 / 25;
}

// An empty result means that the effect has no set damage. Every set amount is at least 1, and
// only Psywave uses a draw.
std::optional<int> Effects::fixedDamage(std::string_view effect, const Dez& attacker, const Dez& defender, Random& random, int power) {
  if (effect == effects::EFFECT_LEVEL_DAMAGE) return std::max(1, attacker.level);
  if (effect == effects::EFFECT_SUPER_FANG) return std::max(1, defender.hpLeft() / 2);
  // For this effect the move's power is itself the damage.
  if (effect == effects::EFFECT_STATIC_DAMAGE) return std::max(1, power);
  // Ranges from 1 to just under one and a half times the level: level 50 gives 75, so 1 + (0 … 73)
  // = 1 … 74. The inner maximum of 2 keeps the range of the draw from being empty at level 1,
  // where the result is always 1.
  if (effect == effects::EFFECT_PSYWAVE) return 1 + below(random, std::max(2, attacker.level * 3 / 2) - 1);
  return {};
}

// Returns 1 even when nothing was taken, so the caller must first check that there was a hit to
// answer, of the kind that `counters` names.
int Effects::counterDamage(int taken) { return std::max(1, taken * 2); }
std::string_view Effects::counters(std::string_view effect) {
  return effect == effects::EFFECT_COUNTER ? "physical" : effect == effects::EFFECT_MIRROR_COAT ? "special" : "";
}
int Effects::substituteCost(int maxHp) { return std::max(1, maxHp / 4); }

// Each level of advantage adds 2 to the accuracy byte, up to 255: 76 at level 60 against level 50
// gives 96. A target of a higher level gives no value, which differs from a low accuracy: no roll
// can succeed.
std::optional<int> Effects::ohkoAccuracy(int accuracyRaw, int level, int targetLevel) {
  if (targetLevel > level) return {};
  return std::min(255, accuracyRaw + 2 * (level - targetLevel));
}

// Places count from 1, and the walk ends at the first one for which `Dez::at` returns null. The
// list holds party places, not positions among the strikers, so skipped members leave gaps: with
// the second asleep it is 1, 3.
std::vector<int> Effects::beatUpParty(Table& party) {
  std::vector<int> places;
  for (int place = 1; Ref<Dez> dez = Dez::at(party, place); ++place)
    if (dez->able() && !dez->status) places.push_back(place);
  return places;
}

// --- two turns

const Effects::Charge* Effects::charge(std::string_view effect) { return rowOf(CHARGES, effect); }

// Takes move ids on both sides, whereas `charge` goes by effect, because what reaches the target
// depends on which move hid it. Gust reaches a target in Fly but not one in Dig.
bool Effects::hitsVanished(std::string_view chargeMove, std::string_view move) {
  return (chargeMove == moves::FLY && among(REACH_THE_SKY, move)) || (chargeMove == moves::DIG && among(REACH_UNDERGROUND, move));
}

// --- weather and the time of day

std::string_view Effects::weatherOf(std::string_view effect) {
  // The same table is searched by effect here and by weather id in `weatherRow`.
  const Weather* row = rowOf(WEATHERS, effect);
  return row ? row->id : "";
}
std::string_view Effects::weatherStartText(std::string_view weather) { return weatherRow(weather).start; }
std::string_view Effects::weatherTurnText(std::string_view weather) { return weatherRow(weather).each; }
std::string_view Effects::weatherEndText(std::string_view weather) { return weatherRow(weather).end; }

// A plain factor, while `DamageRequest::weatherPercent` counts in tenths, where 1.5 is 15.
double Effects::weatherModifier(std::string_view weather, std::string_view moveType, std::string_view effect) {
  // Factors are never combined: in rain, Solar Beam's effect on a Water move would give 1.5 and
  // not 0.75, while on a Grass move no type row matches and it gives 0.5.
  for (const WeatherFactor& row : FACTORS)  // the rows of types come first
    if (row.weather == weather && (row.of == moveType || row.of == effect)) return row.factor;
  return 1;
}

// No value means that the move's own accuracy stands. When `alwaysHits` is set, `accuracyRaw`
// stays 0 and must not be used for a roll.
std::optional<Effects::WeatherAccuracy> Effects::weatherAccuracyOverride(std::string_view weather, std::string_view effect) {
  if (effect != effects::EFFECT_THUNDER) return {};
  if (weather == "rain") return WeatherAccuracy{.alwaysHits = true};
  // On the scale of the accuracy byte, so about one half.
  if (weather == "sun") return WeatherAccuracy{.accuracyRaw = 128};
  return {};
}

// One type from the list is enough to be spared, so a dual type needs only one match. A value that
// is not a table counts as having no types, and the sandstorm hits.
bool Effects::sandstormHits(const Value& types) {
  const Table* list = types.table();
  // Tables count from 1, and a null `list` ends the loop before its length is read.
  for (size_t i = 1; list && i <= list->length(); ++i)
    if (among(AT_HOME_IN_SAND, list->get(double(i)).text())) return false;
  return true;
}
int Effects::sandstormDamage(int maxHp) { return std::max(1, maxHp / 8); }

// The position in SUN_HEALS doubles as an index into TIMES, so Synthesis gives 1, "DAY". The
// result is meant as `wanted` for `timeBasedHeal`; -1 marks any other effect.
int Effects::sunHeal(std::string_view effect) {
  const auto at = std::find(std::begin(SUN_HEALS), std::end(SUN_HEALS), effect);
  return at == std::end(SUN_HEALS) ? -1 : int(at - std::begin(SUN_HEALS));
}

static int timeIndex(const Value& timeOfDay) {  // −1: unknown
  // A number is taken as the index itself, without a check against TIMES; a text is looked up.
  if (timeOfDay.isNumber()) return timeOfDay.whole(-1);
  const auto at = std::find(std::begin(TIMES), std::end(TIMES), timeOfDay.text());
  return at == std::end(TIMES) ? -1 : int(at - std::begin(TIMES));
}

int Effects::timeBasedHeal(std::string_view weather, int wanted, const Value& timeOfDay) {
  const int now = timeIndex(timeOfDay);
  // Counts in powers of two of an eighth: 2 stands for 4/8, half of the maximum. Right time and
  // sun give 3, all of it; wrong time and rain give 0, one eighth.
  int doublings = 2;
  // The penalty needs both times to be known; a -1 on either side leaves the heal at its base.
  if (wanted >= 0 && now >= 0 && now != wanted) --doublings;
  // Any weather other than sun lowers the heal, sandstorm included; an empty id is no weather.
  if (!weather.empty()) doublings += weather == "sun" ? 1 : -1;
  return 1 << std::clamp(doublings, 0, 3);
}

// --- durations and chances

int Effects::encoreTurns(Random& random) { return 3 + below(random, 4); }

// A 0 is drawn again, so the result is 2 … 8 turns. The limit of eight tries keeps a random source
// that goes on giving 0 from hanging the battle; it then settles for the shortest duration, 2.
int Effects::disableTurns(Random& random) {
  for (int tries = 0; tries < 8; ++tries)
    if (int turns = below(random, 8); turns != 0) return turns + 1;
  return 2;
}

// Each success in a row halves the threshold. With none it is 255 against a draw of 0 … 254, which
// always succeeds; after one it is 127 of 255, after seven 1 of 255. From eight on it is 0, and
// the call fails without using a draw.
bool Effects::protectSucceeds(int successes, Random& random) {
  const int threshold = 255 >> std::clamp(successes, 0, 8);
  return threshold > 0 && below(random, 255) < threshold;
}

int Effects::bideTurns(Random& random) { return 2 + below(random, 2); }
// The inner limit comes before the doubling so that a huge total cannot overflow an int; the outer
// one keeps the result in 16 bits. 40000 stored gives 65535, not 80000.
int Effects::bideDamage(int stored) { return std::min(65535, std::min(65535, stored) * 2); }

bool Effects::encoreBlocked(std::string_view move) { return among(ENCORE_BLOCKED, move); }

// Clears what must not pass to the next battler; every field not named here is left as it is and
// so carries over. A new volatile that belongs to one battler alone needs a line here. Disable and
// Encore each lose their turn counter along with the move, so that no counter is left without its
// move.
void Effects::dropForBatonPass(Volatile& v) {
  v.nightmare.reset();
  v.disabled.reset();
  v.disabledTurns.reset();
  v.attract.reset();
  v.transformed.reset();
  v.encore.reset();
  v.encoreTurns.reset();
  v.lastMove.reset();
}

// Draws from `order` until a move is neither on the forbidden list nor already known to the user.
// Each rejected pick costs another draw, so the number of draws varies.
std::optional<std::string> Effects::metronomePick(const Value& order, const Dez& user, Random& random) {
  const Table* ids = order.table();
  const int count = ids ? int(ids->length()) : 0;
  auto owned = [&](std::string_view id) {
    for (int place = 1; const MoveEntry* move = user.move(place); ++place)
      if (move->id == id) return true;
    return false;
  };
  // An empty list skips the loop, which also keeps `below` from getting 0. The limit on tries ends
  // the search when nearly every move is excluded; the caller must then handle having no move.
  for (int tries = 0; count > 0 && tries < TRIES; ++tries) {
    const std::string_view id = ids->get(1 + below(random, count)).text();
    // Returned as a string of its own, because `id` is only a view of text held elsewhere.
    if (!among(NEVER_BY_METRONOME, id) && !owned(id)) return std::string(id);
  }
  return {};
}

}  // namespace gen2
