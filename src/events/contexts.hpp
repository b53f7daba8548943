// What hooks of a battle are given, one record for all generations, and how they are asked. What not every generation knows is optional.
#pragma once

#include "base/object.hpp"
#include "base/random.hpp"
#include "events/runtime.hpp"

namespace base {
template <>
struct As<Random*> {  // mods draw from it, and cannot put another one there
  static Value get(Random* const& random) {
    if (!random) return {};
    return function([random](Args a) { return Results(random->draw(argument(a, 0).whole(), argument(a, 1).whole())); });
  }
  static bool set(Random*&, const Value&) { return false; }
};
}  // namespace base

namespace events {

struct ExpGain : Object {
  RECORD(ExpGain)
  Value defeatedDef, dez, battle, loser;
  int level = 1, participants = 1;
  bool isTrainer = false, traded = false;
  std::optional<bool> halved, luckyEgg, expShare;
  std::optional<int> index;
};

struct BattleCrit : Object {
  RECORD(BattleCrit)
  Value attacker, target, battle, ruleset, moveId, highCrit;
  std::optional<int> moveNum, criticalLevel, stage;
  Random* rng = nullptr;
};

// The built-in reads only the record, so whatever a mod changes there acts. While nobody claims the hook nothing is allocated.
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

}  // namespace events
