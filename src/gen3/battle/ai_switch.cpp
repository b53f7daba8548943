/*
 * Decides whether a battler leaves and who replaces it. `aiSwitch` builds a `SwitchDecision` for
 * one position, and `decide` goes through its checks in a fixed order until one settles the
 * matter. A verdict to switch without a slot falls back on `mostSuitableDez`, then on the first
 * member that may be sent. Many checks draw from the battle's random numbers, and often only if an
 * earlier condition holds, so reordering conditions changes the later draws too.
 */
#include "gen3/battle/ai_switch.hpp"

#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/types.hpp"

namespace gen3 {
namespace {

struct SwitchVerdict {
  bool switches = false;
  std::optional<int> slot{};  // none: the most suitable one
};

// Made anew for each decision, since the last landed move is copied when it is built.
struct SwitchDecision {
  Adapter& adapter;
  Gen3BattleState& st;
  Gen3Battler& who;
  const int firstFoePosition = who.side == Side::Player ? 1 : 0;  // the left position of the other side
  const int lastLandedMove = who.expLastLandedMove.value_or(0);

  int draw(int high) const { return st.rng->draw(0, high); }
  // Null for 0, for the mark of a move that did not land, and for a move that is not in the table.
  const MoveRow* row(int move) const { return move && move != Gen3Battler::DID_NOT_LAND ? st.env->moves.find(move) : nullptr; }
  bool wasHitByDamagingMove() const { return row(lastLandedMove) && row(lastLandedMove)->power > 0; }

  TypeFlags effectOn(int move, int species, int ability) const;
  bool isSuper(int move, const Gen3Battler& on) const { return effectOn(move, on.species, adapter.abilityOf(on)).super; }
  template <class F>
  std::optional<int> findMember(F&& fits) const {
    // The lowest slot that fits wins. `fits` may draw random numbers, so it is asked only about
    // members that may be sent, and no further once one fits.
    for (int slot = 1; slot <= 6; ++slot)
      if (aiMaySend(st, who.id, slot) && fits(*partyDez(st, who.side, slot))) return slot;
    return {};
  }

  bool isHeld() const;
  bool hasSuperEffectiveMove(bool certain) const;
  std::optional<int> findWonderGuardBreaker() const;
  std::optional<int> findAbsorber() const;
  std::optional<int> findResister(bool TypeFlags::*how, int chance) const;
  std::optional<SwitchVerdict> switchToCureSleep() const;
  SwitchVerdict decide() const;
};

// By the types of the species, not those that the battler has now.
TypeFlags SwitchDecision::effectOn(int move, int species, int ability) const {
  // Struggle and unknown moves have no flags, so they count neither as super effective nor as
  // resisted.
  const MoveRow* used = move == BattleAction::STRUGGLE ? nullptr : row(move);
  if (!used) return {};
  if (used->type == Type::GROUND && ability == LEVITATE) return {.immune = true};
  const auto [first, second] = st.env->creatures.types(species);
  TypeFlags flags = typeCalc(*st.env, used->type, first, second, {}, false).flags;
  // A move without power can only be immune here, so a status move never passes as super
  // effective.
  if (used->power <= 0) return {.immune = flags.immune};
  // Wonder Guard makes whatever is not super effective immune, a neutral hit included.
  if (ability == WONDER_GUARD && !flags.super) flags = {.notVery = flags.notVery, .immune = true};
  return flags;
}

bool SwitchDecision::isHeld() const {
  if (who.expTrapped || who.expTrapTurns.value_or(0) > 0 || who.expIngrain) return true;
  for (int position = 0; position < 4; ++position)
    if (const Gen3Battler* other = st.at(position)) {
      const int ability = adapter.abilityOf(*other);
      if (other->side != who.side && (ability == SHADOW_TAG || ability == ARENA_TRAP)) return true;
      if (ability == MAGNET_PULL && who.is(Type::STEEL)) return true;
    }
  return false;
}

bool SwitchDecision::hasSuperEffectiveMove(bool certain) const {
  // Steps of two stay on the foe's side: 1 and 3, or 0 and 2.
  for (int position = firstFoePosition; position < (st.isDouble ? 4 : 2); position += 2)
    if (st.isPresent(position))
      for (int slot = 1; slot <= 4; ++slot)
        if (isSuper(who.move(slot), *st.at(position)) && (certain || draw(9) != 0)) return true;
  return false;
}

std::optional<int> SwitchDecision::findWonderGuardBreaker() const {
  const Gen3Battler* foe = st.at(firstFoePosition);
  if (st.isDouble || !foe || adapter.abilityOf(*foe) != WONDER_GUARD) return {};
  // If the battler can break Wonder Guard itself, there is no reason to leave.
  for (int slot = 1; slot <= 4; ++slot)
    if (isSuper(who.move(slot), *foe)) return {};
  // Each fitting move is accepted two times out of three; after a miss the member's next move gets
  // its own draw.
  return findMember([&](const Creature& dez) {
    for (int slot = 1; slot <= 4; ++slot)
      if (isSuper(dez.move(slot), *foe) && draw(2) < 2) return true;
    return false;
  });
}

std::optional<int> SwitchDecision::findAbsorber() const {
  // With a super effective move at hand it goes on only one time in three. Without one, nothing is
  // drawn.
  if (hasSuperEffectiveMove(true) && draw(2) != 0) return {};
  if (!wasHitByDamagingMove()) return {};
  static constexpr std::pair<int, int> ABSORB[] = {{Type::FIRE, FLASH_FIRE}, {Type::WATER, WATER_ABSORB}, {Type::ELECTRIC, VOLT_ABSORB}};
  // A battler that absorbs this type itself stays; otherwise each member with the matching ability
  // is taken half of the time.
  for (const auto& [type, ability] : ABSORB)
    if (type == row(lastLandedMove)->type)
      return adapter.abilityOf(who) == ability ? std::nullopt : findMember([&, ability = ability](const Creature& dez) {
        return st.env->creatures.abilityOf(dez) == ability && draw(1) == 1;
      });
  return {};
}

// A party member that resists the last move and has a super effective one against its user.
std::optional<int> SwitchDecision::findResister(bool TypeFlags::*how, int chance) const {
  // `how` selects the flag that the last move must have against the member, and `chance` is the 1
  // in N for each of its super effective moves. With 1 the draw always succeeds, but it is still
  // made.
  const Gen3Battler* attacker = who.expLastHitById ? st.at(*who.expLastHitById) : nullptr;
  if (!attacker || !wasHitByDamagingMove()) return {};
  return findMember([&](const Creature& dez) {
    if (!(effectOn(lastLandedMove, dez.species, st.env->creatures.abilityOf(dez)).*how)) return false;
    for (int slot = 1; slot <= 4; ++slot)
      if (isSuper(dez.move(slot), *attacker) && draw(chance - 1) == 0) return true;
    return false;
  });
}

std::optional<SwitchVerdict> SwitchDecision::switchToCureSleep() const {
  // Half is rounded down: of 101 points, 50 are enough.
  if (who.status != "SLP" || adapter.abilityOf(who) != NATURAL_CURE || Adapter::hp(&who) < Adapter::maxHp(&who) / 2) return {};
  const bool hit = lastLandedMove && lastLandedMove != Gen3Battler::DID_NOT_LAND;
  // If nothing landed, both draws can apply, which gives three chances in four; after a landed
  // move without damage only the second applies, which gives one in two.
  if ((!hit && draw(1) == 1) || (!wasHitByDamagingMove() && draw(1) == 1)) return SwitchVerdict{true};
  // Immunity is tried across the whole party before mere resistance.
  if (const auto slot = findResister(&TypeFlags::immune, 1)) return SwitchVerdict{true, slot};
  if (const auto slot = findResister(&TypeFlags::notVery, 1)) return SwitchVerdict{true, slot};
  return draw(1) == 1 ? std::optional(SwitchVerdict{true}) : std::nullopt;
}

SwitchVerdict SwitchDecision::decide() const {
  if (isHeld() || !findMember([](const Creature&) { return true; })) return {};
  // At a count of 0 it leaves for whoever suits best, before any check that looks for a particular
  // member.
  if (who.perishSong && who.expPerishTurns == 0) return {true};
  if (const auto slot = findWonderGuardBreaker()) return {true, slot};
  if (const auto slot = findAbsorber()) return {true, slot};
  if (const auto verdict = switchToCureSleep()) return *verdict;
  if (hasSuperEffectiveMove(false)) return {};
  int raised = 0;
  // Lowered stats do not offset raised ones: +2, +2 and −3 count as 4, and the battler stays.
  for (int stat = 0; stat <= int(Stat::Evasion); ++stat) raised += std::max(0, (*who.stages)[Stat(stat)]);
  if (raised > 3) return {};
  std::optional<int> slot = findResister(&TypeFlags::immune, 2);
  if (!slot) slot = findResister(&TypeFlags::notVery, 3);
  return {slot.has_value(), slot};
}

}  // namespace

bool aiMaySend(const Gen3BattleState& st, int position, int slot) {
  if (slot < 1 || slot > 6) return false;
  const Ref<Creature> dez = partyDez(st, sideOf(position), slot);
  if (!dez || !dez->able() || !ownsSlot(st, position, slot)) return false;
  // The partner's position matters only in a double battle while it is present. Both its current
  // slot and the one it is about to switch to are barred: if it goes from 2 to 4, neither can be
  // chosen.
  for (int at : {position, partnerOf(position)})
    if (at == position || (st.isDouble && st.isPresent(at)))
      if ((st.at(at) && st.at(at)->partyIndex.value_or(1) == slot) || st.dezToSwitchInto[size_t(at)] == slot) return false;
  return true;
}

std::optional<int> aiSwitch(Adapter& adapter, int position) {
  Gen3BattleState& st = adapter.st;
  if (!st.at(position) || !st.at(position)->dez) return {};
  const SwitchDecision decision{adapter, st, *st.at(position)};
  const SwitchVerdict verdict = decision.decide();
  // If it stays, the slot is empty, so this returns none.
  if (!verdict.switches || verdict.slot) return verdict.slot;
  const std::optional<int> suitable = mostSuitableDez(adapter, position);
  return suitable ? suitable : decision.findMember([](const Creature&) { return true; });
}

}  // namespace gen3
