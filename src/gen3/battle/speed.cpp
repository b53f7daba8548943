// The battlers' speed, and what ends with a new turn or when a battler is replaced.
#include <limits>

#include "gen3/battle/abilities.hpp"
#include "gen3/battle/battle_stats.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/rules.hpp"

namespace gen3 {

static bool badgeHelps(const Gen3BattleState& st) {
  constexpr int FASTER = 3;
  // Both conditions are needed: other families keep the bonus in frontier and recorded link
  // battles.
  const bool abroad = BattleProfile::rulesOf(st).family == "dunmere" && (hasKind(st, "frontier") || hasKind(st, "recordedLink"));
  return !abroad && hasBadge(st, FASTER);
}

int speedOf(const Gen3Battler& who, Adapter& adapter) {
  constexpr int FIRST_OF_ALL = std::numeric_limits<int>::max();
  const Gen3BattleState& st = adapter.st;
  const held::Effect item = held::of(who, st, "priority");
  const auto [part, whole] = item.chance();
  // A chance of 20 in 100 wins when the number is below 13107. The number comes from the state and
  // nothing is drawn here, so asking again with the same state gives the same order. The product
  // is taken in 64 bits so that a large `part` can't overflow.
  if (item.effect == held::QUICK_CLAW && st.randomTurnNumber < int64_t(65535) * part / whole) return FIRST_OF_ALL;

  // Without a creature's data behind the battler, 50 stands in for the stat.
  int speed = who.dez ? who.stat(Stat::Speed) : 50;
  const int ability = adapter.abilityOf(who);
  if (ability == SWIFT_SWIM || ability == CHLOROPHYLL)
    if (effectiveWeather(adapter) == (ability == SWIFT_SWIM ? Weather::Rain : Weather::Sun)) speed *= 2;
  speed = applyStage(speed, who.stages->speed);
  // From here the order matters, because each division drops its fraction: 75 becomes 82 with the
  // badge, 41 with Macho Brace and 10 with paralysis.
  if (who.side == Side::Player && badgeHelps(st)) speed = speed * 110 / 100;
  if (item.effect == held::MACHO_BRACE) speed /= 2;
  if (who.status == "PAR") speed /= 4;
  return mod_battle::penalty(who, st, "speed", speed);
}

// Badges count from 1 and bits from 0, so badge 3 is bit 2. In a link battle no badge counts.
bool hasBadge(const Gen3BattleState& st, int badge) { return !st.link && st.badges.value_or(0) >> (badge - 1) & 1; }

// This machine's positions mirror those of the leading one, so a draw that decides a speed tie counts the other way round.
bool linkSeatSwap(const Gen3BattleState& st) { return st.link && !st.linkMaster; }

int terrainOf(const Gen3BattleState& st) {
  constexpr int BUILDING = 8;
  return st.terrain.value_or(BUILDING);
}

void clearTurnFlags(Gen3Battler& who) {
  // What is listed here and in NUMBERS lasts one turn; a per-turn field left out would carry over
  // into the next.
  static constexpr Flag Gen3Battler::*FLAGS[] = {&Gen3Battler::expProtected,
                                                 &Gen3Battler::expEnduring,
                                                 &Gen3Battler::expMagicCoat,
                                                 &Gen3Battler::expSnatch,
                                                 &Gen3Battler::expHelpingHand,
                                                 &Gen3Battler::flinched,
                                                 &Gen3Battler::expLightningRodRedirected,
                                                 &Gen3Battler::expMovedThisTurn,
                                                 &Gen3Battler::expUnableToMove,
                                                 &Gen3Battler::statLoweredMsg};
  static constexpr std::optional<int> Gen3Battler::*NUMBERS[] = {
      &Gen3Battler::lastPhysicalDamageTaken, &Gen3Battler::lastSpecialDamageTaken, &Gen3Battler::expHurtById,
      &Gen3Battler::lastPhysicalById,        &Gen3Battler::lastSpecialById,        &Gen3Battler::expTurnOrder};
  for (auto flag : FLAGS) who.*flag = false;
  for (auto number : NUMBERS) (who.*number).reset();
  who.expHurtBy.reset();
  who.damageTakenThisTurn = 0;
  if (who.isFirstTurn > 0) --who.isFirstTurn;
  // An empty count is skipped. At zero both the count and the duty go, so the battler can choose
  // again.
  if (who.expRechargeTurns && --*who.expRechargeTurns <= 0) {
    who.expRechargeTurns.reset();
    who.expMustRecharge = false;
  }
}

void refreshLinks(Gen3BattleState& st) {
  for (int position = 0; position < 4; ++position) {
    Gen3Battler* who = st.at(position);
    if (!who) continue;
    // A link is stale when the battler it points to no longer stands in its place. In a double
    // battle that place is the battler's own id, in a single one the spot opposite. An empty link
    // is never stale.
    auto gone = [&](const Ref<Gen3Battler>& other) {
      return other && other.get() != st.at(st.isDouble ? int(other->id) : oppositeOf(position));
    };
    // Flag and source are cleared together here and below, or the effect would outlive the battler
    // that caused it.
    if (gone(who->expInfatuatedWith)) {
      who->expInfatuated = false;
      who->expInfatuatedWith = nullptr;
    }
    if (gone(who->expTrapSource)) {
      who->expTrapTurns.reset();
      who->expTrapSource = nullptr;
      who->expTrapMove.reset();
    }
    if (gone(who->expTrappedBy)) {
      who->expTrapped = false;
      who->expTrappedBy = nullptr;
    }
  }
}

}  // namespace gen3
