// Moves that poison, burn, paralyse, put to sleep or confuse.
#include "gen3/battle/effect_steps.hpp"

namespace gen3::effects {

// Says the refusal itself, so a caller that gets true has only to stop. The side asked is the
// target's, and a counter that was never set counts as 0.
bool safeguarded(MoveUse& use) {
  if (use.adapter.ownSide(*use.target).expSafeguardTurns.value_or(0) <= 0) return false;
  use.adapter.sayText("STRINGID_KVVTUSEDSAFEGUARD", {.def = *use.target});
  return true;
}

// True once the reason has been said. The uproar is tested before the ability, so a battler with
// INSOMNIA gets the uproar line while one is going on. SOUNDPROOF shuts the uproar out, and such a
// battler can fall asleep.
bool cantSleep(Adapter& adapter, Gen3Battler& who) {
  const int ability = adapter.abilityOf(who);
  if (adapter.uproarActive() && ability != SOUNDPROOF)
    adapter.sayText("STRINGID_KVVTCANTSLEEPINUPROAR", {.def = who});
  else if (ability == INSOMNIA || ability == VITAL_SPIRIT)
    adapter.sayText("STRINGID_KVVTSTAYEDAWAKEUSING", {.def = who, .defAbility = ability});
  else
    return false;
  return true;
}

// --- burn, poison, bad poison, sleep, paralysis

namespace {

// "Other" matches any status at all, so each order has to ask "AlreadyHasIt" before it; otherwise
// the line of its own for a repeated status would never be said.
enum StatusObstacle : uint8_t {
  Substitute,
  AlreadyHasIt,
  Immune,
  Prevented,
  Other,
  Awake
};  // why a status is refused; each move has its own order

struct Ailment {
  int effect;
  MoveSideEffect sideEffect;
  std::string_view status, already;
  int ability;
  std::string_view prevents;
  // Sleep names only four obstacles. The fifth is then zero, which is "Substitute": it was already
  // answered with no at the start, so asking again changes nothing. This holds only while
  // "Substitute" stays first in the enum.
  std::array<StatusObstacle, 5> order;
};
// The order decides which line the player sees. Take a burned STEEL target without the ability or
// a substitute: POISON reaches "Immune" first and says that it doesn't affect the target, while
// TOXIC reaches "Other" first and simply fails.
constexpr Ailment AILMENTS[] = {
    {Effect::WILL_O_WISP,
     MoveSideEffect::Burn,
     "BRN",
     "STRINGID_KVVTALREADYHASBURN",
     WATER_VEIL,
     "STRINGID_KVVTSXPREVENTSBURNS",
     {Substitute, AlreadyHasIt, Immune, Prevented, Other}},
    {Effect::POISON,
     MoveSideEffect::Poison,
     "PSN",
     "STRINGID_KVVTALREADYPOISONED",
     IMMUNITY,
     "STRINGID_KVVTPREVENTSPOISONINGWITH",
     {Prevented, Substitute, AlreadyHasIt, Immune, Other}},
    {Effect::TOXIC,
     MoveSideEffect::Toxic,
     "PSN",
     "STRINGID_KVVTALREADYPOISONED",
     IMMUNITY,
     "STRINGID_KVVTPREVENTSPOISONINGWITH",
     {Prevented, Substitute, AlreadyHasIt, Other, Immune}},
    {Effect::SLEEP, MoveSideEffect::Sleep, "SLP", "STRINGID_KVVTALREADYASLEEP", NO_ABILITY, {}, {Substitute, AlreadyHasIt, Awake, Other}},
    {Effect::PARALYZE,
     MoveSideEffect::Paralysis,
     "PAR",
     "STRINGID_KVVTISALREADYPARALYZED",
     LIMBER,
     "STRINGID_KVVTPREVENTSPARALYSISWITH",
     {Prevented, Substitute, Immune, AlreadyHasIt, Other}},
};

bool immune(const MoveUse& use, MoveSideEffect ailment) {
  const Gen3Battler& target = *use.target;
  const Types types(target);
  if (ailment == MoveSideEffect::Burn) return types.has(Type::FIRE);
  // Whatever is neither burn nor paralysis is answered as poison. Sleep would be too, but its
  // order never asks "Immune".
  if (ailment != MoveSideEffect::Paralysis) return types.has(Type::POISON) || types.has(Type::STEEL);
  // Paralysis depends on the type of the move itself, against the target's own types: those copied by "transform" do not count.
  const int type = use.move.type;
  // LEVITATE is asked separately, since the type calculation is only given the types.
  return typeCalc(*use.st.env, type, target.type1, target.type2, {}, target.expIdentified).flags.immune ||
         (type == Type::GROUND && use.adapter.abilityOf(target) == LEVITATE);
}

// True ends the move: by then the failure or the message has been dealt with here. False has no
// effect on the battle, so the next obstacle can be asked.
bool refuses(MoveUse& use, const Ailment& ailment, StatusObstacle why) {
  Gen3Battler& target = *use.target;
  switch (why) {
    case Substitute:
      if (!hasSubstitute(target)) return false;
      moveFails(use);
      return true;
    case Other:
      if (target.status.empty()) return false;
      moveFails(use);
      return true;
    case Awake:
      return cantSleep(use.adapter, target);
    case AlreadyHasIt:
      // Poison and bad poison both have "PSN" in the table, but a badly poisoned target carries
      // "TOX". Without the second test it would fall through to a later obstacle and lose the
      // "already poisoned" line.
      if (target.status != ailment.status && !(ailment.status == "PSN" && target.status == "TOX")) return false;
      use.adapter.sayText(ailment.already, {.def = target});
      return true;
    case Immune:
      if (!immune(use, ailment.sideEffect)) return false;
      use.now.noEffect = true;
      use.adapter.sayText("STRINGID_ITDOESNTAFFECT", {.def = target});
      return true;
    case Prevented:
      if (use.adapter.abilityOf(target) != ailment.ability) return false;
      use.adapter.sayText(ailment.prevents, {.eff = target, .defAbility = ailment.ability, .effAbility = ailment.ability});
      return true;
  }
  return false;
}

}  // namespace

void inflictStatus(MoveUse& use) {
  // The result of the search is used unchecked: only an effect that has a row in AILMENTS may be
  // sent here.
  const Ailment& ailment = *std::ranges::find(AILMENTS, use.effect, &Ailment::effect);
  for (StatusObstacle why : ailment.order)
    if (refuses(use, ailment, why)) return;
  // Comes after all obstacles, so a refused move never gets as far as this test. If the move
  // doesn't reach the target, the safeguard isn't asked and its line stays unsaid.
  if (!reaches(use) || safeguarded(use)) return;
  use.attackAnimation();
  applySideEffect(use, ailment.sideEffect, {.primary = true});
}

// --- taunt, yawn

void taunt(MoveUse& use) {
  Gen3Battler& target = *use.target;
  if (!reaches(use)) return;
  // A taunt that is still running is neither renewed nor lengthened.
  if (target.expTauntedTurns.value_or(0) > 0) return moveFails(use);
  target.expTauntedTurns = 2;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTFELLFORTAUNT", {.def = target});
}

// Puts nobody to sleep yet: it only starts a counter on the target. The abilities are tested here
// rather than through cantSleep because the line differs, and because an uproar makes this move
// fail without a line about the uproar.
void yawn(MoveUse& use) {
  Adapter& adapter = use.adapter;
  Gen3Battler& target = *use.target;
  const int ability = adapter.abilityOf(target);
  if (ability == VITAL_SPIRIT || ability == INSOMNIA) {
    adapter.sayText("STRINGID_KVVTSXMADEITINEFFECTIVE", {.scrActive = target, .scrActiveAbility = ability});
    return;
  }
  if (hasSubstitute(target)) return moveFails(use);
  // Here the safeguard is asked before the move is tested for reaching its target, the reverse of
  // inflictStatus.
  if (safeguarded(use) || !reaches(use, MoveUse::Accuracy::LockOn)) return;
  const bool loud = adapter.uproarActive() && ability != SOUNDPROOF;
  if (loud || target.expYawnTurns.value_or(0) > 0 || !target.status.empty()) return moveFails(use);
  target.expYawnTurns = 2;
  use.attackAnimation();
  adapter.sayText("STRINGID_KVVTWASMADEDROWSY", {.atk = *use.user, .def = target});
}

}  // namespace gen3::effects
