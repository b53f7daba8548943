#include "gen3/battle/effects.hpp"

#include "gen3/battle/effect_steps.hpp"

namespace gen3 {

using namespace effects;

namespace {

enum Needs : uint8_t { Nobody, Target };  // whoever aims at somebody fails where nobody stands

struct Row {
  int effect = 0;
  void (*run)(MoveUse&) = nullptr;
  Needs needs = Nobody;
};
constexpr Row ROWS[] = {
    // What ails somebody.
    {Effect::SLEEP, ail, Target},
    {Effect::POISON, ail, Target},
    {Effect::TOXIC, ail, Target},
    {Effect::PARALYZE, ail, Target},
    {Effect::WILL_O_WISP, ail, Target},
    {Effect::YAWN, yawn, Target},
    {Effect::CONFUSE, confuse, Target},
    {Effect::TEETER_DANCE, confuse, Target},
    {Effect::ATTRACT, attract, Target},
    {Effect::NIGHTMARE, nightmare, Target},
    {Effect::LEECH_SEED, leechSeed, Target},
    {Effect::CURSE, curse},
    {Effect::PERISH_SONG, perishSong},

    // What he may no longer do.
    {Effect::TAUNT, taunt, Target},
    {Effect::TORMENT, torment, Target},
    {Effect::ENCORE, encore, Target},
    {Effect::DISABLE, disable, Target},
    {Effect::SPITE, spite, Target},
    {Effect::IMPRISON, imprison},
    {Effect::MEAN_LOOK, meanLook, Target},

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
    {Effect::ATTACK_DOWN, changeStage, Target},
    {Effect::DEFENSE_DOWN, changeStage, Target},
    {Effect::SPEED_DOWN, changeStage, Target},
    {Effect::ACCURACY_DOWN, changeStage, Target},
    {Effect::EVASION_DOWN, changeStage, Target},
    {Effect::ATTACK_DOWN_2, changeStage, Target},
    {Effect::DEFENSE_DOWN_2, changeStage, Target},
    {Effect::SPEED_DOWN_2, changeStage, Target},
    {Effect::SPECIAL_DEFENSE_DOWN_2, changeStage, Target},
    {Effect::CALM_MIND, raiseTwo},
    {Effect::BULK_UP, raiseTwo},
    {Effect::DRAGON_DANCE, raiseTwo},
    {Effect::COSMIC_POWER, raiseTwo},
    {Effect::MINIMIZE, minimize},
    {Effect::DEFENSE_CURL, defenseCurl},
    {Effect::TICKLE, tickle, Target},
    {Effect::SWAGGER, provoke, Target},
    {Effect::FLATTER, provoke, Target},
    {Effect::PSYCH_UP, psychUp, Target},
    {Effect::MEMENTO, memento, Target},
    {Effect::HAZE, haze},

    // Before something else.
    {Effect::PROTECT, protect},
    {Effect::ENDURE, protect},
    {Effect::DESTINY_BOND, prepare},
    {Effect::FOCUS_ENERGY, prepare},
    {Effect::GRUDGE, prepare},
    {Effect::MAGIC_COAT, prepare},
    {Effect::SNATCH, prepare},
    {Effect::MUD_SPORT, prepare},
    {Effect::WATER_SPORT, prepare},
    {Effect::CHARGE, charge},
    {Effect::STOCKPILE, stockpile},
    {Effect::FORESIGHT, foresight, Target},
    {Effect::LOCK_ON, lockOn, Target},
    {Effect::HELPING_HAND, helpingHand},
    {Effect::FOLLOW_ME, followMe},
    {Effect::SUBSTITUTE, substitute},
    {Effect::FUTURE_SIGHT, futureSight, Target},

    // Masks and exchanges.
    {Effect::CAMOUFLAGE, camouflage},
    {Effect::CONVERSION, conversion},
    {Effect::CONVERSION_2, conversion2},
    {Effect::ROLE_PLAY, rolePlay, Target},
    {Effect::SKILL_SWAP, skillSwap, Target},
    {Effect::TRANSFORM, transform, Target},
    {Effect::MIMIC, mimic, Target},
    {Effect::SKETCH, sketch, Target},
    {Effect::TRICK, trick, Target},
    {Effect::RECYCLE, recycle},

    // Who comes and goes.
    {Effect::ROAR, roar, Target},
    {Effect::BATON_PASS, batonPass},
    {Effect::TELEPORT, teleport},

    // Sides and sky.
    {Effect::REFLECT, screen},
    {Effect::LIGHT_SCREEN, screen},
    {Effect::SAFEGUARD, screen},
    {Effect::MIST, screen},
    {Effect::SPIKES, spikes, Target},
    {Effect::SUNNY_DAY, weather},
    {Effect::RAIN_DANCE, weather},
    {Effect::SANDSTORM, weather},
    {Effect::HAIL, weather},

    // Health.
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
    {Effect::PAIN_SPLIT, painSplit, Target},
    {Effect::BELLY_DRUM, bellyDrum},

    {Effect::SPLASH, splash},
};

constexpr auto BY_NUMBER = [] {
  std::array<Row, Effect::COUNT> rows{};
  for (const Row& row : ROWS) rows[size_t(row.effect)] = row;
  return rows;
}();

}  // namespace

bool runEffect(MoveUse& use) {
  if (use.effect < 0 || use.effect >= Effect::COUNT) return false;
  const Row& row = BY_NUMBER[size_t(use.effect)];
  if (!row.run) return false;
  runNested(use.adapter, [&] { row.needs == Target && !use.target ? fail(use) : row.run(use); });
  return true;
}

void runNested(Adapter& adapter, const std::function<void()>& effect) {
  constexpr int DEEPEST = 8;
  const bool match = adapter.st.env->profile.gameId.empty();  // no mods there
  if (adapter.effectDepth >= DEEPEST && !match) throw std::runtime_error("effect context stack overflow");
  ++adapter.effectDepth;
  try {
    effect();
  } catch (const std::exception&) {  // not of a battle that was left in the middle: its adapter may have gone
    --adapter.effectDepth;
    throw;
  }
  --adapter.effectDepth;
}

}  // namespace gen3
