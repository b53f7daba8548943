// Moves that cure the whole party, in the older pair: one request, in which six bits say which party slots are cured.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/dunlow_policies.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3::dunlow {

// Finds the ability of a party member that isn't on the field. A stored ability number wins;
// without one, the lowest bit of the personality chooses, and only if the species has a second
// ability.
static int benchAbility(const Kivvet& creatures, const Creature& dez) {
  const auto [first, second] = creatures.abilities(dez.species);
  return dez.abilityNum.value_or(second ? int(dez.personality & 1) : 0) ? second : first;
}

void PartyCure::healBell(MoveUse& use, bool bell) const {
  constexpr int PARTY = 6, HEAL_BELL = 215;
  Adapter& adapter = use.adapter;
  Gen3Battler& user = *use.user;
  Gen3Battler* partner = adapter.partnerOf(user);
  auto deaf = [&](const Gen3Battler* who) { return who && bell && adapter.abilityOf(*who) == SOUNDPROOF; };

  std::array<Ref<Creature>, PARTY> party;
  // The scent starts with all six bits set (63) and keeps them; the bell starts at 0 and earns
  // each bit below, so slots 1 and 3 alone give 5.
  int mask = bell ? 0 : (1 << PARTY) - 1;
  for (int slot = 1; slot <= PARTY; ++slot) {
    const Ref<Creature>& dez = party[size_t(slot - 1)] = partyDez(use.st, user.side, slot);
    if (!bell || !dez || !dez->species || dez->egg() || dez->isBadEgg.value_or(false)) continue;
    // A battler may have another ability in battle than its species gives it, so those on the
    // field are asked through the adapter.
    const int ability = slot == user.partyIndex                  ? adapter.abilityOf(user)
                        : partner && slot == partner->partyIndex ? adapter.abilityOf(*partner)
                                                                 : benchAbility(use.st.env->creatures, *dez);
    if (ability != SOUNDPROOF) mask |= 1 << (slot - 1);
  }

  for (Gen3Battler* who : {&user, partner}) {
    if (!who) continue;
    if (!deaf(who)) {
      who->status.clear();
      who->sleepTurns.reset();
      who->toxicCounter.reset();
    } else if (who->status == "SLP" && !who->sleepTurns) {
      // Must come before the party loop, which may clear this creature's own sleep count: if
      // nobody hears the bell, the mask is 0 and the user's slot is cleared all the same.
      who->sleepTurns = who->dez->sleep;
    }
  }
  for (const Gen3Battler* who : {&user, partner})
    if (deaf(who)) adapter.push({.kind = BattleEvent::Kind::AbilityRecord, .battler = who->id, .arg = SOUNDPROOF});
  // The mask is sent as it is, even when it is 0; the loop below then reads it by the same rule.
  adapter.push({.kind = BattleEvent::Kind::ControllerSetDezData, .side = user.side, .battler = user.id, .arg = mask});
  for (int slot = 1; slot <= PARTY; ++slot) {
    const Ref<Creature>& dez = party[size_t(slot - 1)];
    const bool meant = mask ? mask >> (slot - 1) & 1 : slot == user.partyIndex;  // no bit at all means the user's slot
    if (dez && meant) {
      dez->status.clear();
      dez->sleep.reset();
    }
  }

  use.attackAnimation();
  adapter.sayText(bell ? "STRINGID_BELLCHIMED" : "STRINGID_SOOTHINGAROMA");
  if (deaf(&user)) adapter.sayText("STRINGID_KVVTSXBLOCKSY", {.def = user, .currentMove = HEAL_BELL, .defAbility = SOUNDPROOF});
  if (deaf(partner))
    adapter.sayText("STRINGID_KVVTSXBLOCKSY2", {.scrActive = *partner, .currentMove = HEAL_BELL, .scrActiveAbility = SOUNDPROOF});
}

}  // namespace gen3::dunlow
