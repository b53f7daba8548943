/*
 * Sends a move to the function that carries out its effect. ROWS pairs effect numbers with
 * functions, BY_NUMBER turns these pairs into an array while compiling, and runEffect looks up
 * `use.effect` in it. Several numbers can share one function, which may then read `use.effect`
 * again to tell them apart, as the screens and the weather moves do with small tables of their
 * own. Nothing here changes while the game runs; all results of a move end up in the MoveUse and
 * what it refers to.
 */
#include "gen3/battle/effects.hpp"

#include "gen3/battle/effect_steps.hpp"

namespace gen3 {

using namespace effects;

namespace {

// The function returns nothing, so whether the move failed can't be learned from the call, only
// from the MoveUse and the messages.
struct Row {
  int effect;
  void (*run)(MoveUse&);
};
// The order is free, since each row is placed by its number, but a number given twice would keep
// the later row. An effect added for `screen` or `weather` also needs a row in that function's own
// table, which is searched without a test for a missing entry.
constexpr Row ROWS[] = {
    // Statuses.
    {Effect::SLEEP, inflictStatus},
    {Effect::POISON, inflictStatus},
    {Effect::TOXIC, inflictStatus},
    {Effect::PARALYZE, inflictStatus},
    {Effect::WILL_O_WISP, inflictStatus},
    {Effect::YAWN, yawn},
    {Effect::CONFUSE, confuse},
    {Effect::TEETER_DANCE, confuse},
    {Effect::ATTRACT, attract},
    {Effect::NIGHTMARE, nightmare},
    {Effect::LEECH_SEED, leechSeed},
    {Effect::CURSE, curse},
    {Effect::PERISH_SONG, perishSong},

    // Restrictions on what the target may do.
    {Effect::TAUNT, taunt},
    {Effect::TORMENT, torment},
    {Effect::ENCORE, encore},
    {Effect::DISABLE, disable},
    {Effect::SPITE, spite},
    {Effect::IMPRISON, imprison},
    {Effect::MEAN_LOOK, meanLook},

    // Stages. The numbers between these do nothing: no move ever had them.
    {Effect::ATTACK_UP, changeStage},
    {Effect::DEFENSE_UP, changeStage},
    {Effect::SPECIAL_ATTACK_UP, changeStage},
    {Effect::EVASION_UP, changeStage},
    {Effect::ATTACK_UP_2, changeStage},
    {Effect::DEFENSE_UP_2, changeStage},
    {Effect::SPEED_UP_2, changeStage},
    {Effect::SPECIAL_ATTACK_UP_2, changeStage},
    {Effect::SPECIAL_DEFENSE_UP_2, changeStage},
    {Effect::ATTACK_DOWN, changeStage},
    {Effect::DEFENSE_DOWN, changeStage},
    {Effect::SPEED_DOWN, changeStage},
    {Effect::ACCURACY_DOWN, changeStage},
    {Effect::EVASION_DOWN, changeStage},
    {Effect::ATTACK_DOWN_2, changeStage},
    {Effect::DEFENSE_DOWN_2, changeStage},
    {Effect::SPEED_DOWN_2, changeStage},
    {Effect::SPECIAL_DEFENSE_DOWN_2, changeStage},
    {Effect::CALM_MIND, raiseTwoStats},
    {Effect::BULK_UP, raiseTwoStats},
    {Effect::DRAGON_DANCE, raiseTwoStats},
    {Effect::COSMIC_POWER, raiseTwoStats},
    {Effect::MINIMIZE, minimize},
    {Effect::DEFENSE_CURL, defenseCurl},
    {Effect::TICKLE, tickle},
    {Effect::SWAGGER, raiseAndConfuse},
    {Effect::FLATTER, raiseAndConfuse},
    {Effect::PSYCH_UP, psychUp},
    {Effect::MEMENTO, memento},
    {Effect::HAZE, haze},

    // Preparations.
    {Effect::PROTECT, protect},
    {Effect::ENDURE, protect},
    {Effect::DESTINY_BOND, setUserFlag},
    {Effect::FOCUS_ENERGY, setUserFlag},
    {Effect::GRUDGE, setUserFlag},
    {Effect::MAGIC_COAT, setUserFlag},
    {Effect::SNATCH, setUserFlag},
    {Effect::MUD_SPORT, setUserFlag},
    {Effect::WATER_SPORT, setUserFlag},
    {Effect::CHARGE, charge},
    {Effect::STOCKPILE, stockpile},
    {Effect::FORESIGHT, foresight},
    {Effect::LOCK_ON, lockOn},
    {Effect::HELPING_HAND, helpingHand},
    {Effect::FOLLOW_ME, followMe},
    {Effect::SUBSTITUTE, substitute},
    {Effect::FUTURE_SIGHT, futureSight},

    // Changed types, abilities, moves and items.
    {Effect::CAMOUFLAGE, camouflage},
    {Effect::CONVERSION, conversion},
    {Effect::CONVERSION_2, conversion2},
    {Effect::ROLE_PLAY, rolePlay},
    {Effect::SKILL_SWAP, skillSwap},
    {Effect::TRANSFORM, transform},
    {Effect::MIMIC, mimic},
    {Effect::SKETCH, sketch},
    {Effect::TRICK, trick},
    {Effect::RECYCLE, recycle},

    // Switches and escapes.
    {Effect::ROAR, roar},
    {Effect::BATON_PASS, batonPass},
    {Effect::TELEPORT, teleport},

    // Sides and weather.
    {Effect::REFLECT, screen},
    {Effect::LIGHT_SCREEN, screen},
    {Effect::SAFEGUARD, screen},
    {Effect::MIST, screen},
    {Effect::SPIKES, spikes},
    {Effect::SUNNY_DAY, weather},
    {Effect::RAIN_DANCE, weather},
    {Effect::SANDSTORM, weather},
    {Effect::HAIL, weather},

    // Healing.
    {Effect::RESTORE_HP, recover},
    {Effect::SOFTBOILED, recover},
    {Effect::MORNING_SUN, morningSun},
    {Effect::SYNTHESIS, morningSun},
    {Effect::MOONLIGHT, morningSun},
    {Effect::SWALLOW, swallow},
    {Effect::REST, rest},
    {Effect::WISH, wish},
    {Effect::INGRAIN, ingrain},
    {Effect::REFRESH, refresh},
    {Effect::HEAL_BELL, healBell},
    {Effect::PAIN_SPLIT, painSplit},
    {Effect::BELLY_DRUM, bellyDrum},

    {Effect::SPLASH, splash},
};

// The empty braces make every entry null first, so effects without a row can be told from the
// others. As this is evaluated while compiling, a row whose number lies outside the array stops
// the build.
constexpr auto BY_NUMBER = [] {
  std::array<void (*)(MoveUse&), Effect::COUNT> handlers{};
  for (const Row& row : ROWS) handlers[size_t(row.effect)] = row.run;
  return handlers;
}();

}  // namespace

bool runEffect(MoveUse& use) {
  // Both bounds are tested before the lookup: a negative number would turn into a huge index
  // through the cast.
  const auto handler = use.effect >= 0 && use.effect < Effect::COUNT ? BY_NUMBER[size_t(use.effect)] : nullptr;
  if (handler) handler(use);
  // The pointer becomes the answer: true if a function was called, even if the move then failed,
  // and false if the number is out of range or has no row.
  return handler;
}

}  // namespace gen3
