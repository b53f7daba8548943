// The operations of a battle for mods, above all for the handlers of their moves: battle:dealDamage(user, target, 20).
#include "gen2/battle/battle_rules.hpp"

namespace gen2 {

static Battle& battle(Args a) { return self<Battle>(a); }
// Arguments count from 1 after the battle itself, as in the example above. Throws instead of
// handing on a null pointer, since the callers take the result as a reference.
static Dez& dez(Args a, size_t i) {
  auto* one = argument(a, i).as<Dez>();
  if (!one) throw std::invalid_argument("argument " + std::to_string(i) + " must be a creature of the battle");
  return *one;
}
static std::string_view text(Args a, size_t i) { return argument(a, i).text(); }
// Anything but a number becomes an empty optional, which the called function sees as a value not
// given.
static std::optional<int> number(const Value& value) { return value.isNumber() ? std::optional(value.whole()) : std::nullopt; }

static Results emitTable(Args a) {
  auto event = make<Gen2BattleEvent>();
  // Fields under keys that aren't text are passed over; without a table the event goes out with
  // none set.
  if (const Table* fields = argument(a, 1).table())
    for (const auto& [name, value] : *fields)
      if (name.isText()) event->set(name.text(), value);
  return emit(battle(a), event);
}

static Results dealTo(Args a) {
  const Value& options = argument(a, 4);
  // `moveId` stays in a local until the call is done, because text() gives a view and not a copy.
  Value kind = options["kind"], moveId = options["moveId"];
  // Any `kind` other than "special", even none, counts as physical.
  DamageOptions given{.critical = options["critical"].truthy(),
                      .effectiveness = number(options["effectiveness"]),
                      .kind = kind == "special" ? "special" : "physical",
                      .move = options["move"],
                      .moveId = moveId.text(),
                      .checkFaint = options["checkFaint"].truthy()};
  return dealDamage(battle(a), dez(a, 1), dez(a, 2), argument(a, 3).whole(), given);
}

static Results hit(Args a) {
  Damage done = hitOnce(battle(a), dez(a, 1), dez(a, 2), argument(a, 3),
                        {.power = number(argument(a, 4)["power"]), .calculateOnly = argument(a, 4)["calculateOnly"].truthy()});
  // The mod receives two results: the amount, then the details of the calculation.
  return {done.amount, done.info.toValue()};
}

static Results inflict(Args a) {
  const Value& options = argument(a, 4);
  Value moveType = options["moveType"];
  InflictOptions given{options["primary"].truthy(), options["secondary"].truthy(), moveType.text()};
  // The creature that causes the status may be absent: as<Dez> then gives a null pointer, where
  // dez would throw.
  return applyStatus(battle(a), dez(a, 1), text(a, 2), argument(a, 3).as<Dez>(), given);
}

// The number 20 has to follow the entries: one more wouldn't compile, and one fewer would leave an
// empty entry at the end. useMove here doesn't raise `copyDepth`, so a move started by a mod is
// treated as the user's own and can cost PP, unless it begins inside a called move.
const Operation Battle::OPERATIONS[20] = {
    {"emit", emitTable},
    {"moveText", [](Args a) { moveText(battle(a), text(a, 1), dez(a, 2), argument(a, 3).as<Dez>(), argument(a, 4)); }},
    {"failText", [](Args a) { failText(battle(a), dez(a, 1), dez(a, 2), text(a, 3), text(a, 4)); }},
    {"fail",
     [](Args a) {
       // Marked before the text, in the same order for every handler that fails this way.
       markMissed(battle(a));
       say(battle(a), "But it failed!");
     }},
    {"markMissed", [](Args a) { markMissed(battle(a)); }},
    {"dealDamage", dealTo},
    {"hitOnce", hit},
    {"heal", [](Args a) { return Results(heal(battle(a), dez(a, 1), argument(a, 2).whole(), argument(a, 3)["anim"].text())); }},
    {"changeStage", [](Args a) { return Results(changeStage(battle(a), dez(a, 1), text(a, 2), argument(a, 3).whole())); }},
    {"applyStatus", inflict},
    {"applyConfusion",
     [](Args a) { return Results(applyConfusion(battle(a), dez(a, 1), number(argument(a, 2)), argument(a, 3).as<Dez>())); }},
    {"accuracyRoll", [](Args a) { return Results(accuracyRoll(battle(a), argument(a, 1), dez(a, 2), dez(a, 3), number(argument(a, 5)))); }},
    {"useMove", [](Args a) { useMove(battle(a), dez(a, 1), dez(a, 2), text(a, 3)); }},
    {"volatile",
     [](Args a) {
       // Called for what it does to the creature, as its result is dropped; only then is
       // `volatiles` handed out.
       volatileOf(dez(a, 1));
       return Results(dez(a, 1).volatiles);
     }},
    {"battlerName", [](Args a) { return Results(battlerName(battle(a), argument(a, 1).as<Dez>())); }},
    {"battlerTypes", [](Args a) { return Results(battlerTypes(battle(a), dez(a, 1))); }},
    {"sideOf", [](Args a) { return Results(battle(a).sideOf(dez(a, 1))); }},
    {"moveDef", [](Args a) { return Results(battle(a).moveDef(text(a, 1))); }},
    {"itemDef", [](Args a) { return Results(battle(a).itemDef(text(a, 1))); }},
    {"endBattle", [](Args a) { endBattle(battle(a), text(a, 1)); }},
};

}  // namespace gen2
