// The records that hooks of a battle receive, the same for all generations, and `ask`, which calls them. Fields that some generation lacks
// are optional.
#pragma once

#include "base/object.hpp"
#include "base/random.hpp"
#include "events/runtime.hpp"

namespace events {

// The random source as mods get it: rng(low, high), both included, or rng(n) for 0 to n - 1. With ':' as well.
Value rngValue(Random& random);

}  // namespace events

namespace base {
template <>
struct As<Random*> {  // mods draw from it, and cannot put another one there
  static Value get(Random* const& random) { return random ? events::rngValue(*random) : Value(); }
  static bool set(Random*&, const Value&) { return false; }
};
}  // namespace base

namespace events {

// Numbers that a mod may scale are plain values: read them with `whole` and a fallback for what is no number.
struct BattleAccuracy : Object {
  RECORD(BattleAccuracy)
  static constexpr Alias ALIASES[] = {{"random", "rng"}};
  Value battle, move, user, target, ruleset, moveId, accuracy, accuracyRaw;
  std::optional<int> moveNum;
  Random* rng = nullptr;
};

struct BattleCrit : Object {
  RECORD(BattleCrit)
  static constexpr Alias ALIASES[] = {{"random", "rng"}};
  Value attacker, target, battle, ruleset, moveId, highCrit;
  std::optional<int> moveNum, criticalLevel, stage;
  Random* rng = nullptr;
};

struct BattleDamage : Object {
  RECORD(BattleDamage)
  static constexpr Alias ALIASES[] = {{"random", "rng"}};
  Value battle, user, target, move, moveId, opts;
  int moveNum = 0;
  Random* rng = nullptr;
};

struct BattleChargeRequired : Object {
  RECORD(BattleChargeRequired)
  Value battle, user, target, move, charge = true;
  bool isCalled = false;
};

struct HeldItemTrigger : Object {
  RECORD(HeldItemTrigger)
  Value battle, dez, item, def, effect, parameter;
  std::string trigger;
};

struct BattleRun : Object {
  RECORD(BattleRun)
  static constexpr Alias ALIASES[] = {{"random", "rng"}};
  Value battle, battler, pSpd, eSpd;
  int attempts = 1;
  Random* rng = nullptr;
};

struct ExpGain : Object {
  RECORD(ExpGain)
  Value defeatedDef, dez, battle, loser;
  int level = 1, participants = 1;
  bool isTrainer = false, traded = false;
  std::optional<bool> halved, luckyEgg, expShare;
  std::optional<int> index;
};

// Calls a hook. `builtIn` reads only the record, so that every change of a mod takes effect. Where no mod wraps the hook nothing is
// allocated.
template <class Context, class F>
Results ask(Runtime& runtime, Hook hook, Context context, F&& builtIn) {
  if (!runtime.wantsHook(hook)) return builtIn(context);
  const Ref<Context> record = make<Context>(context);
  const Value arguments[] = {record};
  return runtime.call(
      hook,
      [&](Args a) {
        if (auto* given = argument(a, 0).template as<Context>()) return builtIn(*given);
        if (const Table* own = argument(a, 0).table())
          for (const auto& [key, value] : *own) record->set(key.text(), value);
        return builtIn(*record);
      },
      arguments);
}

// --- `battle.field_residual`: mods see copies, and answer which battlers lose how much HP

// A plain copy: texts, flags, finite numbers, and tables of them. Everything else is left out, and so is a table that contains itself.
Value dataOnly(const Value& value);

struct FieldResidual {
  std::string side;  // "player" "enemy"
  int amount = 0;    // above 0
  std::string message;
  std::optional<int> battlerId;  // generation 3
};
// The valid rows of a mod's answer. The battle checks whether the battler is still there.
std::vector<FieldResidual> fieldResiduals(const Value& answer);

}  // namespace events
