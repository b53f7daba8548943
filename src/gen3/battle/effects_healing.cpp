// Moves that heal, or cost HP for a stronger effect.
#include "gen3/battle/effect_steps.hpp"
#include "gen3/battle/policies.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/rules.hpp"

namespace gen3::effects {

// Says the message itself when it returns true, so the callers only have to stop.
bool hpFull(Adapter& adapter, Gen3Battler& who) {
  if (Adapter::hp(&who) < Adapter::maxHp(&who)) return false;
  adapter.sayText("STRINGID_KVVTHPFULL", {.def = who});
  return true;
}

static void regain(MoveUse& use, int amount) {
  use.attackAnimation();
  // At least 1 HP is asked for, even where the division gave 0: half of a maximum of 1 is 0.
  use.adapter.heal(*use.user, std::max(1, amount));
  use.adapter.sayText("STRINGID_KVVTREGAINEDHEALTH", {.def = *use.user});
}

void recover(MoveUse& use) {
  if (!hpFull(use.adapter, *use.user)) regain(use, Adapter::maxHp(use.user.get()) / 2);
}

void morningSun(MoveUse& use) {
  if (hpFull(use.adapter, *use.user)) return;
  const int most = Adapter::maxHp(use.user.get());
  const Weather weather = effectiveWeather(use.adapter);
  // With a maximum of 150 this gives 75 without weather, 100 in the sun and 37 in other weather.
  // The multiplication comes first to lose less by rounding: for 100 it gives 66, where dividing
  // first would give 60.
  regain(use, weather == Weather::None ? most / 2 : weather == Weather::Sun ? 20 * most / 30 : most / 4);
}

// The stockpile is used up, even if the HP are full.
void swallow(MoveUse& use) {
  Gen3Battler& user = *use.user;
  const int buns = user.expStockpile.value_or(0);
  if (buns <= 0) {
    use.adapter.sayText("STRINGID_FAILEDTOSWALLOW");
    return;
  }
  user.expStockpile = 0;
  // One stockpile shifts by 2 and heals a quarter, two heal half, three heal everything. The lower
  // limit of 0 keeps a larger count from giving a negative shift.
  if (!hpFull(use.adapter, user)) regain(use, Adapter::maxHp(&user) >> std::max(0, 3 - buns));
}

void rest(MoveUse& use) {
  Adapter& adapter = use.adapter;
  Gen3Battler& user = *use.user;
  if (user.status == "SLP") {
    adapter.sayText("STRINGID_KVVTALREADYASLEEP2", {.atk = user});
    return;
  }
  // Both tests say their own message, and the second is skipped if the first refuses. They come
  // before the status is touched, so a refused rest cures nothing.
  if (cantSleep(adapter, user) || hpFull(adapter, user)) return;
  // Has to be read before the status is cleared, as the message depends on it.
  const bool ill = !user.status.empty();
  adapter.clearStatus(user);
  adapter.applyStatus(user, "SLP", &user, {.force = true, .turns = 3});
  adapter.sayText(ill ? "STRINGID_KVVTSLEPTHEALTHY" : "STRINGID_KVVTWENTTOSLEEP", {.atk = user});
  regain(use, Adapter::maxHp(&user));
}

void wish(MoveUse& use) {
  constexpr std::string_view ID = "EXP_WISH";
  Gen3Battler& user = *use.user;
  Table& tokens = *use.adapter.ownSide(user).tokens;
  for (const auto& [key, token] : tokens)
    if (token["id"] == ID && (!use.st.isDouble || token["battlerId"] == int(user.id))) return moveFails(use);
  // The wisher's name is stored as it is now, along with the battler's id, which the test above
  // reads.
  tokens.append(table({{"id", ID}, {"turns", 2}, {"wisher", displayName(use.st, &user)}, {"battlerId", int(user.id)}}));
  use.attackAnimation();
}

void ingrain(MoveUse& use) {
  Gen3Battler& user = *use.user;
  if (user.expIngrain) return moveFails(use);
  // The roots also trap the user, so both flags are set together.
  user.expIngrain = user.expTrapped = true;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTPLANTEDROOTS", {.atk = user});
}

void refresh(MoveUse& use) {
  Gen3Battler& user = *use.user;
  // Only burn, poison, bad poison and paralysis are cured; with another status, such as sleep, or
  // with none, the move fails.
  if (user.status != "BRN" && user.status != "PSN" && user.status != "PAR" && user.status != "TOX") return moveFails(use);
  use.adapter.clearStatus(user);
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTSTATUSNORMAL", {.atk = user});
}

// Cures the party's statuses: with a bell, which does nothing for battlers with "soundproof", or with a scent.
void healBell(MoveUse& use) {
  constexpr int HEAL_BELL = 215;
  Adapter& adapter = use.adapter;
  Gen3Battler& user = *use.user;
  const bool bell = use.mnum == HEAL_BELL;
  const BattleRules& rules = BattleProfile::rulesOf(use.st);
  // The policy does the whole move, animation and messages included, so nothing below may run
  // after it.
  if (rules.partyStatusHeal) return rules.partyStatusHeal->healBell(use, bell);

  auto deaf = [&](const Gen3Battler* who) { return who && bell && adapter.abilityOf(*who) == SOUNDPROOF; };
  Gen3Battler* partner = adapter.partnerOf(user);
  for (Gen3Battler* who : {&user, partner}) {
    // A deaf battler keeps its status, and its nightmare as well.
    if (!who || deaf(who)) continue;
    adapter.clearStatus(*who);
    if (rules.partyStatusHealClearsNightmare) who->expNightmare = false;
  }
  Table& party = adapter.partyMons(user);
  // The bench is cured whatever its abilities are. Creatures on the field are left out: they were
  // dealt with above, and a deaf one has to stay ill.
  for (int slot = 1; slot <= int(party.length()); ++slot)
    if (const Ref<Creature> dez = Creature::at(party, slot, &use.st.env->creatures);
        dez && dez != user.dez && !(partner && dez == partner->dez)) {
      dez->status.clear();
      dez->sleep.reset();
    }

  use.attackAnimation();
  adapter.sayText(bell ? "STRINGID_BELLCHIMED" : "STRINGID_SOOTHINGAROMA");
  if (deaf(&user)) adapter.sayText("STRINGID_KVVTSXBLOCKSY", {.def = user, .currentMove = HEAL_BELL, .defAbility = SOUNDPROOF});
  if (deaf(partner))
    adapter.sayText("STRINGID_KVVTSXBLOCKSY2", {.scrActive = partner, .currentMove = HEAL_BELL, .scrActiveAbility = SOUNDPROOF});
}

void painSplit(MoveUse& use) {
  if (!reaches(use, MoveUse::Accuracy::LockOn)) return;
  if (hasSubstitute(*use.target)) return moveFails(use);
  // Worked out once, before either HP changes, and rounded down: 100 and 21 HP give both battlers
  // 60.
  const int share = (Adapter::hp(use.user.get()) + Adapter::hp(use.target.get())) / 2;
  use.attackAnimation();
  for (Gen3Battler* who : {use.user.get(), use.target.get()}) use.adapter.setHp(*who, share, true);
  use.adapter.sayText("STRINGID_SHAREDPAIN");
}

void bellyDrum(MoveUse& use) {
  Gen3Battler& user = *use.user;
  const int half = std::max(1, Adapter::maxHp(&user) / 2);
  // The HP must be above the cost, so that the move can't make its user faint: with a maximum of
  // 100, 50 HP fail and 51 are enough.
  if (user.stages->attack >= Stages::LIMIT || Adapter::hp(&user) <= half) return moveFails(use);
  // Set directly to the limit, so earlier drops of the stage don't matter.
  user.stages->attack = Stages::LIMIT;
  use.attackAnimation();
  use.adapter.applyHpLoss(user, half);
  use.adapter.sayText("STRINGID_KVVTCUTHPMAXEDATTACK", {.atk = user});
}

}  // namespace gen3::effects
