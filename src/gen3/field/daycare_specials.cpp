// Specials that the scripts of the daycare couple call.
#include "gen3/field/daycare.hpp"
#include "gen3/field/field.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

void Daycare::installSpecials() {
  if (!field_.game.space) return;
  using Answer = Space::SpecialAnswer;
  auto& specials = field_.game.space->specials;
  // The first argument is the place, at the daycare or in the party, counted from 0.
  auto argument = [this] { return field_.game.flags.getVar(field_.game.space->store(), 0x8004) + 1; };
  // 0 empty, 1 an egg waits, 2 one creature, 3 two.
  specials["DaycareState"] = [this](ScriptContext&) {
    const Ref<Table> record = state();
    const int there = count(record);
    return Answer{.result = isEggPending(record) ? 1 : there ? there + 1 : 0};
  };
  specials["DaycareCost"] = [=, this](ScriptContext&) {
    const Ref<Table> record = state();
    return Answer{.result = cost(dez(record, argument()).get(), record->get("steps")[argument()].whole())};
  };
  specials["DaycareLevelsGained"] = [=, this](ScriptContext&) {
    const Ref<Table> record = state();
    return Answer{.result = levelsGained(dez(record, argument()).get(), record->get("steps")[argument()].whole())};
  };
  specials["DaycareDeposit"] = [=, this](ScriptContext&) {
    return Answer{.result = canSpare(argument()) ? deposit(argument()).value_or(0) : 0};
  };
  // The creature is returned only if the player can pay, and paid for only if it is returned.
  auto sell = [this](int price, auto&& take) {
    int& money = field_.session().money;
    const int species = money < price ? 0 : take();
    if (species) money -= price;
    return Answer{.result = species};
  };
  specials["DaycareTake"] = [=, this, price = specials["DaycareCost"]](ScriptContext& run) {
    return sell(price(run).result.whole(), [&] { return take(argument()); });
  };
  // The second daycare keeps a single creature.
  specials["SecondDaycareCost"] = [this](ScriptContext&) {
    const Ref<Table> record = second();
    const Ref<Creature> guest = record ? Creature::from(record->get("dez"), field_.game.kivvet) : nullptr;
    return Answer{.result = guest && guest->species ? cost(guest.get(), record->get("steps").whole()) : 0};
  };
  specials["SecondDaycareDeposit"] = [=, this](ScriptContext&) {
    return Answer{.result = canSpare(argument()) && depositSecondDaycare(argument())};
  };
  specials["SecondDaycareTake"] = [=, this, price = specials["SecondDaycareCost"]](ScriptContext& run) {
    return sell(price(run).result.whole(), [&] { return takeSecondDaycare(); });
  };
  specials["DaycareGiveEgg"] = [this](ScriptContext&) { return Answer{.result = breeding.giveEggFromDaycare() ? 1 : 0}; };
  field_.game.small.dunmere.add("breeding", "createEgg", [this](Args a) -> Value {  // for scripts that give an egg as a gift
    return breeding.createEgg(base::argument(a, 0).whole(), base::argument(a, 1).truthy());
  });
  specials["DaycareRemoveEgg"] = [this](ScriptContext&) {
    breeding.removeEgg(state());
    return Answer{};
  };
}

}  // namespace gen3
