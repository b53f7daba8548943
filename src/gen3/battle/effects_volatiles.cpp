// Moves whose effect ends when the battler leaves: protection, encore, perish song, infatuation, torment. Also "spite".
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/effect_steps.hpp"
#include "gen3/battle/engine.hpp"

namespace gen3::effects {

// The last place in the turn order is 4 in a double battle and 2 otherwise.
bool actsLast(const MoveUse& use) { return use.user->expTurnOrder == (use.st.isDouble ? 4 : 2); }

// Slots count from 1. Move 0 finds nothing, so a battler without a last move is not matched with
// an empty slot.
std::optional<int> slotOf(const Gen3Battler& who, int move) {
  for (int slot = 1; move && slot <= Creature::MOVES; ++slot)
    if (who.move(slot) == move) return slot;
  return {};
}

// A battler without PP records counts as having none left.
static int ppLeft(const Gen3Battler& who, int slot) { return who.pp() ? who.pp()->get(slot).whole() : 0; }

// Each use in a row is half as likely to work, down to an eighth.
void protect(MoveUse& use) {
  Gen3Battler& user = *use.user;
  const int last = user.expLastResulting.value_or(0);
  // The streak goes on only if the last move was one of these three; any other, or none, starts it
  // again from 0.
  if (last != 182 && last != 197 && last != 203) user.expProtectStreak = 0;
  const int streak = user.expProtectStreak.value_or(0);
  // Any roll but 0 fails. After one success the roll is 0 to 1, after two 0 to 3, after three or
  // more 0 to 7. No number is drawn for the first use or for a user that acts last.
  if (actsLast(use) || (streak > 0 && use.adapter.roll(0, (1 << std::min(streak, 3)) - 1))) {
    user.expProtectStreak = 0;
    return moveFails(use);
  }
  user.expProtectStreak = streak + 1;
  use.attackAnimation();
  const bool endures = use.effect == Effect::ENDURE;
  (endures ? user.expEnduring : user.expProtected) = true;
  use.adapter.sayText(endures ? "STRINGID_KVVTBRACEDITSELF" : "STRINGID_KVVTPROTECTEDITSELF2", {.atk = user});
}

void encore(MoveUse& use) {
  Gen3Battler& target = *use.target;
  if (!reaches(use)) return;
  constexpr int ENCORE = 227, MIRROR_MOVE = 119;
  const int last = target.lastMoveId.value_or(0);
  const std::optional<int> slot = slotOf(target, last);
  // The missing slot must be tested first, since ppLeft reads the slot at the end of the same
  // condition.
  if (!slot || last == BattleAction::STRUGGLE || last == ENCORE || last == MIRROR_MOVE || target.expEncoreTurns.value_or(0) > 0 ||
      ppLeft(target, *slot) <= 0)
    return moveFails(use);
  target.expEncoreMove = last;
  target.expEncoreSlot = slot;
  // Gives 3 to 6 turns.
  target.expEncoreTurns = use.adapter.roll(0, 3) % 4 + 3;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTGOTENCORE", {.def = target});
}

void perishSong(MoveUse& use) {
  Adapter& adapter = use.adapter;
  std::vector<Gen3Battler*> deaf;
  bool heard = false;
  // The user gets no exemption. A battler whose count is already running is passed over, so it
  // keeps its count and doesn't make the move succeed.
  for (Gen3Battler* who : adapter.activeBattlers()) {
    if (adapter.abilityOf(*who) == SOUNDPROOF) {
      deaf.push_back(who);
    } else if (!who->expPerishTurns) {
      who->expPerishTurns = 3;
      who->perishSong = heard = true;
    }
  }
  if (!heard) return moveFails(use);
  use.attackAnimation();
  adapter.sayText("STRINGID_FAINTINTHREE");
  // These lines wait until the move is known to work: if nobody new has heard it, there is only
  // the failure.
  for (Gen3Battler* who : deaf)
    adapter.sayText("STRINGID_KVVTSXBLOCKSY2", {.scrActive = who, .currentMove = use.mnum, .scrActiveAbility = SOUNDPROOF});
}

void attract(MoveUse& use) {
  Gen3Battler &user = *use.user, &target = *use.target;
  if (!reaches(use)) return;
  if (use.adapter.abilityOf(target) == OBLIVIOUS) {
    use.adapter.sayText("STRINGID_KVVTPREVENTSROMANCEWITH", {.def = target, .defAbility = OBLIVIOUS});
    return;
  }
  const std::string own = abilities::genderOf(use.st, user), theirs = abilities::genderOf(use.st, target);
  // "U" on either side rules it out, even before the two are compared.
  if (target.expInfatuated || own == "U" || theirs == "U" || own == theirs) return moveFails(use);
  target.expInfatuated = true;
  target.expInfatuatedBy = user.side;
  // Points at the user itself, so the link has to be ended when that battler leaves; refreshLinks
  // does this.
  target.expInfatuatedWith = &user;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTFELLINLOVE", {.def = target});
}

void spite(MoveUse& use) {
  Gen3Battler& target = *use.target;
  if (!reaches(use)) return;
  const int last = target.lastMoveId.value_or(0);
  const std::optional<int> slot = slotOf(target, last);
  const int left = slot ? ppLeft(target, *slot) : 0;
  // A last PP can't be taken: with 1 left the move fails.
  if (left <= 1) return moveFails(use);
  // Takes 2 to 5 PP, but no more than there are. With 3 left and a roll of 3, 5 is cut down to 3;
  // the slot is then empty, so a move running over several turns is cancelled too. The message
  // names the 3 really taken.
  const int cut = std::min(left, use.adapter.roll(0, 3) % 4 + 2);
  target.pp()->set(*slot, left - cut);
  if (cut == left) cancelMultiTurnMoves(target);
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTREDUCEDPP", {.def = target, .buff1 = moveName(use, last), .buff2 = std::to_string(cut)});
}

void torment(MoveUse& use) {
  Gen3Battler& target = *use.target;
  if (!reaches(use)) return;
  if (target.expTormented) return moveFails(use);
  target.expTormented = true;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTSUBJECTEDTOTORMENT", {.def = target});
}

}  // namespace gen3::effects
