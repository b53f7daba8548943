// The target of a move: the chosen one, one that draws moves to itself, or the one that is left.
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/move_steps.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/types.hpp"

namespace gen3 {

// Even positions are the player's side and odd ones the enemy's, the right one being the left one
// plus 2.
static int leftFoePosition(const Gen3Battler& attacker) { return attacker.id % 2 ? 0 : 1; }
static int presentOrPartner(const Gen3BattleState& st, int position) {
  // The partner is returned without a test of its own, so if both are absent the caller still gets
  // an absent position. A single battle keeps the position as it is.
  return !st.isDouble || st.isPresent(position) ? position : partnerOf(position);
}
static int randomFoe(Adapter& adapter, const Gen3Battler& attacker) {
  return presentOrPartner(adapter.st, leftFoePosition(attacker) + (adapter.roll(0, 1) ? 0 : 2));
}

// A stored id goes before the battler reference, which is used only when there is no id. The
// result may name a battler that has fainted; followMeTarget sorts that out.
std::optional<int> followMeId(const Adapter& adapter, const Gen3Battler& attacker) {
  const BattleSide& side = adapter.foeSide(attacker);
  if (side.expFollowMeId || !side.expFollowMe) return side.expFollowMeId;
  return int(side.expFollowMe->id);
}

static std::optional<int> followMeTarget(const Adapter& adapter, const Gen3Battler& attacker) {
  const std::optional<int> drawn = followMeId(adapter, attacker);
  return drawn && Adapter::hp(adapter.st.at(*drawn)) > 0 ? drawn : std::nullopt;
}

static bool hasLightningRod(const Adapter& adapter, int position) {
  return adapter.st.isPresent(position) && adapter.abilityOf(*adapter.st.at(position)) == LIGHTNING_ROD;
}

static int randomFoeOrRod(Adapter& adapter, const Gen3Battler& attacker, const MoveRow& move) {
  constexpr int TRIES = 256;
  Gen3BattleState& st = adapter.st;
  const std::array<int, 4> order = battlerOrder(st);
  int target = leftFoePosition(attacker);
  // Draws until a present foe comes up. Each rejected draw also uses up a random number, so
  // another way of picking would shift all later rolls. After 256 failures the left foe stands.
  for (int i = 0; i < TRIES; ++i) {
    const int drawn = order[size_t(adapter.roll(0, st.isDouble ? 3 : 1))];
    if (sideOf(drawn) == attacker.side || !st.isPresent(drawn)) continue;
    target = drawn;
    break;
  }
  // Only the target's partner can take the move over here, and not if the target has the ability
  // itself.
  if (move.type != Type::ELECTRIC || hasLightningRod(adapter, target) || !hasLightningRod(adapter, partnerOf(target))) return target;
  // The mark is read and cleared by lightningRodTook when the move is carried out.
  st.at(partnerOf(target))->expLightningRodRedirected = true;
  return partnerOf(target);
}

int moveTargetOf(Adapter& adapter, Gen3Battler& attacker, int move, std::optional<int> targetKind) {
  Gen3BattleState& st = adapter.st;
  const MoveRow& row = st.env->moves.get(move);
  const std::optional<int> drawn = followMeTarget(adapter, attacker);
  // Target kinds without a case below keep the user as the target.
  int target = attacker.id;
  switch (targetKind.value_or(row.target)) {
    case MoveRow::SELECTED:
      target = drawn ? *drawn : randomFoeOrRod(adapter, attacker, row);
      break;
    case MoveRow::DEPENDS:
    case MoveRow::BOTH:
    case MoveRow::FOES_AND_ALLY:
    case MoveRow::OPPONENTS_FIELD:
      // These kinds ignore a battler that draws moves to itself. For BOTH and FOES_AND_ALLY this
      // is only the first target; forEachTarget adds the others.
      target = presentOrPartner(st, leftFoePosition(attacker));
      break;
    case MoveRow::RANDOM:
      target = drawn ? *drawn : st.isDouble ? randomFoe(adapter, attacker) : leftFoePosition(attacker);
      break;
  }
  st.moveTarget[size_t(attacker.id)] = target;
  return target;
}

// The place in the recorded turn order, or, while there is none, the place among the battlers
// present. If battlerOrder gives 0, 1, 2, 3 and 1 is absent, position 2 has place 1. The result 4
// means no turn.
int turnOrderOf(const Gen3BattleState& st, int position) {
  constexpr int NO_TURN = 4;
  int place = 0;
  if (!st.turnOrder.empty()) {
    const auto found = std::ranges::find(st.turnOrder, position);
    return found == st.turnOrder.end() ? NO_TURN : int(found - st.turnOrder.begin());
  }
  for (int there : battlerOrder(st)) {
    if (!st.isPresent(there)) continue;
    if (there == position) return place;
    ++place;
  }
  return NO_TURN;
}

// The battler that draws an electric move to itself; of several, the first to act.
static std::optional<int> lightningRodFor(const Adapter& adapter, const Gen3Battler& attacker, const MoveRow& move, int start) {
  if (move.type != Type::ELECTRIC || (!move.power && move.target == MoveRow::USER) || hasLightningRod(adapter, start)) return {};
  std::optional<int> rod;
  // Equal to turnOrderOf's answer for a battler without a turn, so the strict comparison never
  // picks such a one.
  int first = 4;
  // Steps of 2 stay on the foes' side, so the attacker's ally does not draw the move.
  for (int position = leftFoePosition(attacker); position < 4; position += 2)
    if (position != start && hasLightningRod(adapter, position) && turnOrderOf(adapter.st, position) < first) {
      rod = position;
      first = turnOrderOf(adapter.st, position);
    }
  return rod;
}

int resolveTarget(Adapter& adapter, Gen3Battler& attacker, int move, std::optional<int> chosen, std::optional<int> chosenMove) {
  Gen3BattleState& st = adapter.st;
  const MoveRow& row = st.env->moves.get(move);
  const int start = chosen ? *chosen & 3 : moveTargetOf(adapter, attacker, move);
  // Keeps the target as it was meant; a redirection further down changes only the returned
  // position.
  st.moveTarget[size_t(attacker.id)] = start;
  if (row.target == MoveRow::SELECTED)
    if (const auto drawn = followMeTarget(adapter, attacker)) return *drawn;
  if (st.isDouble) {
    // Tests the id alone, so even a fainted battler that drew moves to itself keeps the lightning
    // rod out of it.
    if (!followMeId(adapter, attacker))
      if (const auto rod = lightningRodFor(adapter, attacker, row, start)) {
        st.at(*rod)->expLightningRodRedirected = true;
        return *rod;
      }
    // Goes by the move that was chosen, if one is given, and not by the one that is carried out.
    // If it strikes at random, the foe is drawn anew here.
    if (const MoveRow* meant = st.env->moves.find(chosenMove.value_or(move)); meant && meant->target & MoveRow::RANDOM)
      return randomFoe(adapter, attacker);
  }
  if (st.isPresent(start)) return start;
  // An absent foe is replaced by its partner: aimed at 3, the move goes to 1. An absent ally is
  // replaced by a foe.
  return sideOf(start) != attacker.side ? presentOrPartner(st, start) : presentOrPartner(st, leftFoePosition(attacker));
}

// --- several targets

static void switchTarget(MoveUse& use, int position) {
  // Results of the last strike must not leak into the next one, so they are cleared for each
  // target. The position has to be filled.
  use.now = {};
  use.anim->missed = false;
  use.target = use.st.at(position);
  use.target->statLoweredMsg = false;
}

static void strikeAll(MoveUse& use, void (*strike)(MoveUse&)) {
  use.targets = presentIds(use.st);
  std::erase(use.targets, int(use.user->id));
  if (use.targets.empty()) return strike(use);
  // The user of an explosion may faint only after the last target is struck, so its faint is held
  // back until the loop ends.
  use.deferUserFaint = use.effect == Effect::EXPLOSION;
  bool landed = false;
  for (use.targetIndex = 0; use.targetIndex < use.targets.size() && !use.stopTargets; ++use.targetIndex) {
    switchTarget(use, use.targets[use.targetIndex]);
    strike(use);
    landed = landed || !use.anim->missed;
  }
  // The move counts as missed only if it missed everyone.
  use.anim->missed = !landed;
  // The mark is cleared before the call, so that the faint is no longer deferred when it is tried.
  if (std::exchange(use.deferUserFaint, false)) use.tryFaintUser();
}

void forEachTarget(MoveUse& use, void (*strike)(MoveUse&)) {
  use.targets = {use.target->id};
  use.targetIndex = 0;
  if (use.st.isDouble && use.move.target == MoveRow::FOES_AND_ALLY) return strikeAll(use, strike);
  strike(use);
  const int beside = partnerOf(use.target->id);
  if (!use.st.isDouble || use.move.target != MoveRow::BOTH || use.stopTargets) return;
  if (!use.st.isPresent(beside) || Adapter::hp(use.st.at(beside)) <= 0) return;
  // Saved because switchTarget clears it. One hit out of two is enough for the move not to count
  // as missed.
  const bool missed = use.anim->missed;
  use.targets.push_back(beside);
  use.targetIndex = 1;
  switchTarget(use, beside);
  strike(use);
  use.anim->missed = missed && use.anim->missed;
}

// Clears the mark as it reads it, so that one redirection is announced once.
bool lightningRodTook(MoveUse& use) {
  if (!use.target->expLightningRodRedirected) return false;
  use.target->expLightningRodRedirected = false;
  use.attackString();
  use.adapter.sayText("STRINGID_KVVTSXTOOKATTACK", {.def = *use.target, .defAbility = LIGHTNING_ROD});
  return true;
}

}  // namespace gen3
