// In the older pair: which battler counts as attacker and which as target while one comes in, and the order in which faints by "leech seed"
// are announced.
#include "gen3/battle/adapter.hpp"
#include "gen3/battle/dunlow_policies.hpp"

namespace gen3::dunlow {

// Tells which of the two roles spikesFaint looks at. Only ATTACKER leads to the attacker; NEITHER
// is treated like TARGET there.
enum Selector { TARGET = 0, ATTACKER = 1, NEITHER = 3 };

// A battler dragged in by "roar" becomes the target, one that comes in by a switch becomes the
// attacker. Any other kind leaves both roles with whoever had them.
void EntryOrder::prepareSwitch(Adapter& adapter, Gen3Battler& entering, std::string_view kind) const {
  Adapter::FaintRoles& roles = adapter.faintRoles;
  int selector = NEITHER;
  if (kind == "roar") {
    roles.target = entering.id;
    selector = TARGET;
  } else if (kind == "switch" || kind == "baton_pass" || kind == "shift_player") {
    roles.attacker = entering.id;
    selector = ATTACKER;
  }
  roles.phase.clear();
  // The mask keeps the index within four entries, one for each battler.
  adapter.switchSelectors[size_t(entering.id & 3)] = selector;
}

bool EntryOrder::spikesFaint(Adapter& adapter, Gen3Battler& entering) const {
  const std::optional<int> selector = adapter.switchSelectors[size_t(entering.id & 3)];
  if (!selector) return false;
  const FaintScript script{adapter.faintRoles.attacker, adapter.faintRoles.target, *selector};
  const bool attacker = *selector == ATTACKER;
  // The victim comes from the role, so after an entry of another kind it may be a battler other
  // than `entering`.
  const std::optional<int> position = attacker ? script.attacker : script.target;
  Gen3Battler* victim = position && adapter.st.isPresent(*position) ? adapter.st.at(*position) : nullptr;
  if (!victim || !Adapter::isFainted(victim) || victim->faintAnnounced) return false;
  // Set before the events go out, so that a second call can't announce the same faint again.
  victim->faintAnnounced = true;
  adapter.prepareFaintAnnouncement(*victim, &script);
  adapter.push({.kind = BattleEvent::Kind::Faint, .side = victim->side, .battler = victim->id});
  if (attacker)
    adapter.sayText("STRINGID_ATTACKERFAINTED", {.atk = *victim});
  else
    adapter.sayText("STRINGID_TARGETFAINTED", {.def = *victim});
  adapter.emitFaint(*victim, &script);
  return true;
}

// Puts `who` first, then the current target, then the rest in their old order, each once. With
// `who` 2, target 1 and all of 0, 1, 2, 3, the result is 2, 1, 0, 3.
std::vector<Gen3Battler*> EntryOrder::residualOrder(Adapter& adapter, Gen3Battler* who, std::string_view phase,
                                                    std::vector<Gen3Battler*> all) const {
  if (phase != "leech_seed" || !who) return all;
  std::vector<Gen3Battler*> order{who};
  auto add = [&](Gen3Battler* one) {
    if (one && std::ranges::find(order, one) == order.end()) order.push_back(one);
  };
  if (adapter.faintRoles.target) add(adapter.st.at(*adapter.faintRoles.target));
  for (Gen3Battler* one : all) add(one);
  return order;
}

}  // namespace gen3::dunlow
