// The rules of a battle, a file for each group. Every function works on the `Battle` and reports what happened as events.
#pragma once

#include "gen2/battle/damage.hpp"

namespace gen2 {

using Register = std::function<void(std::string_view id, const Value& record)>;  // a registry's `add`, for the program's own records

// --- battle_turn.cpp: how a caller plays a battle. Each returns the events since the last call.
BattleEvents takeTurn(Battle& b, const Ref<Gen2BattleAction>& action);
BattleEvents takeLinkTurn(Battle& b, const Ref<Gen2BattleAction>& own, const Ref<Gen2BattleAction>& peers);
BattleEvents takeEvents(Battle& b);

// --- battle.cpp
std::optional<int> battleTypeId(const Value& value);
int firstHealthy(Table& party);  // place from 1; 0: none can fight
void endBattle(Battle& b, std::string_view outcome);
void syncSides(Battle& b);
Ref<BattleSide> sideRecord(Battle& b, const Dez& dez);

// --- battle_say.cpp: names, lines, events
std::string dezName(const Dez* dez);                       // "?" for null
std::string battlerName(const Battle& b, const Dez* dez);  // an enemy's name is marked as one
std::string sentOutText(const Battle& b, std::string_view trainerName, const Dez& dez);
std::string moveName(const Battle& b, std::string_view id);  // its id, if it has no name
std::string itemName(const Battle& b, std::string_view id);
Ref<Gen2BattleEvent> emit(Battle& b, Ref<Gen2BattleEvent> event);
Ref<Gen2BattleEvent> emit(Battle& b, std::string_view kind, std::string_view side = {}, std::string text = {});
template <class... V>
Ref<Gen2BattleEvent> say(Battle& b, std::string_view source, const V&... values) {  // a "message" through the text catalog
  return emit(b, "message", {}, b.game.strings(source, values...));
}
std::string romText(const Battle& b, std::string_view label, const Dez* user, const Dez* target, const Value& value = {});
void moveText(Battle& b, std::string_view label, const Dez& attacker, const Dez* defender = nullptr, const Value& value = {});
Ref<Gen2BattleEvent> emitDamage(Battle& b, const Dez& dez, int amount, Value anim = {});  // with the HP of this moment
Ref<Gen2BattleEvent> emitStatus(Battle& b, const Dez& dez, std::string text = {});        // with the status of this moment
Ref<Gen2BattleEvent> emitSend(Battle& b, const Ref<Dez>& dez, std::string text);          // of the side on which it stands now
void emitSwitched(Battle& b, const Ref<Dez>& dez, const Ref<Dez>& previous);              // `battle.battler_switched`

// --- battle_volatile.cpp: what a switch clears
void clearVolatile(Battle& b, Dez* dez);
void clearAllVolatiles(Battle& b);  // before the party may be saved
MoveEntry* findMove(const Dez& dez, std::string_view id);
bool hasUsableMoves(const Dez& dez);
void copyStats(const Ref<Stats>& from, const Ref<Stats>& to);  // all but HP, and in place, since others refer to the same record
bool restoreMimickedMoves(Dez& dez);                           // restores its own list of moves
bool untransform(Dez& dez);                                    // restores its own shape
bool pinIdentity(Battle& b, Dez& dez);                         // tells the screen that it is about to regain its own shape
Value battlerTypes(const Battle& b, const Dez& dez);           // its types at this moment
std::string partySpecies(const Dez& dez);                      // its species before it transformed
Ref<Table> partyMoves(Dez& dez);                               // its own list, even if it fights with a copied one
inline bool behindSubstitute(const Dez& dez) { return dez.volatiles && dez.volatiles->substitute.value_or(0) > 0; }
inline bool vanished(const Dez& dez) { return dez.volatiles && dez.volatiles->vanished.value_or(false); }
void cancelMove(Volatile& v);  // ends whatever runs over several turns

// --- battle_before_move.cpp: whether a creature acts
bool canAct(Battle& b, Dez& dez, std::string_view move);
int confusionSelfHit(Battle& b, Dez& dez, std::string_view move);
bool flinch(Battle& b, Dez& dez, bool held = false);

// --- battle_order.cpp: who moves first, and what changes speed and damage
struct HeldEffect {
  Value effect;  // its id; none: it does nothing here
  int parameter = 0;
};
HeldEffect heldEffect(Battle& b, Dez& dez, std::string_view trigger = "check");
int effectiveSpeed(Battle& b, Dez& dez);
std::string_view orderOf(Battle& b, const std::optional<std::string>& playerMove, const std::optional<std::string>& enemyMove);
int movePriority(const Battle& b, std::string_view move);
bool hasBadge(const Battle& b, std::string_view set, std::string_view badge);  // `set`: "badges" "region1Badges"
bool badgeBoostsSpDef(int specialAttack);
Ref<StatBoosts> battleBadgeBoosts(const Battle& b, const Dez& dez);  // null: none
bool badgeTypeBoost(const Battle& b, const Dez& attacker, std::string_view moveType);
inline std::string_view weatherNow(const Battle& b) { return b.weather ? std::string_view(*b.weather) : std::string_view(); }
bool screenActive(const Battle& b, const Dez& defender, bool physical);
struct HiddenPower {
  int power;
  std::string_view type;
};
std::optional<HiddenPower> hiddenPower(const Dez& dez);  // none: it has no DVs
Value moveOrder(Battle& b);                              // list of ids, for a move that calls any other

// --- battle_hit.cpp: a hit, and all that changes HP or stages
struct HitOptions {
  std::string_view moveId = {};  // empty: the row's own
  std::optional<int> power = {};
  double damageMultiplier = 1, rageMultiplier = 1, finalMultiplier = 1;
  bool calculateOnly = false;
};
Damage hitOnce(Battle& b, Dez& attacker, Dez& defender, const Value& def, HitOptions options = {});
struct DamageOptions {
  bool critical = false;
  std::optional<int> effectiveness = {};
  std::string_view kind = "physical";
  Value move = {};  // its row; none: no move caused the damage
  std::string_view moveId = {};
  bool checkFaint = false;  // a target that faints may take the attacker with it, even without a `move`
};
int dealDamage(Battle& b, Dez& attacker, Dez& defender, int damage, const DamageOptions& options = {});  // returns the damage dealt
int heal(Battle& b, Dez& dez, int amount, std::string_view anim = {});                                   // returns the HP gained
void selfdestructUser(Battle& b, Dez& user);
bool changeStage(Battle& b, Dez& target, std::string_view stat, int stages);
void markMissed(Battle& b);
void failText(Battle& b, const Dez& attacker, const Dez& defender, std::string_view label, std::string_view protectedLabel = {});
bool reflectOverflowFixed(const Battle& b);
bool aiRandomFail(Battle& b, const Dez* attacker, const Dez& defender);
bool holdsOwnItem(const Dez& dez, std::string_view item);  // for items that work for a single species
int typeBoostPercent(const HeldEffect& held, std::string_view moveType);
void fillSide(Battle& b, const Dez& dez, DamageSide& side);  // all but its types and the penalty of its status
void payHp(Battle& b, Dez& dez, int cost);                   // takes HP from the creature itself, without an animation

// --- battle_accuracy.cpp
bool consumeLockOn(Dez& defender);
int accuracyByte(const Value& def);
bool accuracyRoll(Battle& b, const Value& def, Dez& attacker, Dez& defender, std::optional<int> accuracyRaw = {});
bool changeStageAgainstMist(Battle& b, Dez& attacker, Dez& target, std::string_view stat, int stages);

// --- battle_move.cpp, battle_move_hits.cpp: a move from its announcement to its last consequence
void useMove(Battle& b, Dez& attacker, Dez& defender, std::string_view moveId);
bool moveScriptHas(const Battle& b, std::string_view effect, std::string_view command);
void heldFlinch(Battle& b, Dez& attacker, Dez& defender, const Value& def, int dealt);
bool effectChanceFailed(Battle& b, const Value& def, const Dez& defender);

// --- move_effects.cpp: what moves do beyond damage
Value moveEffectRecordFor(const Value& data, std::string_view effect);  // {`kind`, `run`, `status`}; none: plain damage
void registerMoveEffectsInto(const Value& data, const Register& add);

// --- move_rules.cpp
void tickFutureSight(Battle& b, Dez& dez);
void noteMove(Battle& b, Dez& user, Dez& target, const Value& def);  // before every move, for moves that react to others
void jumpKickCrash(Battle& b, Dez& user, const Damage& hit);
bool pursuitSwitch(Battle& b, Dez& outgoing, const std::optional<std::string>& move);

// --- status.cpp
inline constexpr std::string_view CONFUSE = "confuse";  // treated as a status, but it can come on top of another
Value statusRecordFor(const Value& data, const std::optional<std::string>& status);  // none: healthy, or unknown
void registerStatusesInto(const Register& add);
int statusPenaltyFor(const Battle& b, const Dez& dez, std::string_view stat, int value);
bool safeguarded(const Battle& b, const Dez& dez);
Value matchupsAgainst(Battle& b, const Dez& defender);  // rows of the type chart
int typeMultiplierAgainst(Battle& b, std::string_view moveType, const Dez& defender);
bool statusRefusedByType(Battle& b, const Dez& defender, std::string_view moveType, std::string_view status);
struct InflictOptions {
  bool primary = false;    // it is the move's only effect
  bool secondary = false;  // it is a side effect of a hit
  std::string_view moveType = {};
};
bool applyStatus(Battle& b, Dez& dez, std::string_view status, Dez* source = nullptr, const InflictOptions& options = {});
bool applyConfusion(Battle& b, Dez& dez, std::optional<int> turns = {}, Dez* source = nullptr);
void applyMoveSecondary(Battle& b, Dez& attacker, Dez& defender, const Value& def, bool hadSubstitute);
bool thaw(Battle& b, Dez& dez);
bool statDropBlocked(const Dez& dez);
bool aiStatDropFailed(Battle& b, const Dez& attacker, const Dez& defender, std::string_view effect);
void tickStatus(Battle& b, Dez& dez);
void cureStatus(Dez& dez);  // cures its main status, and resets the counters of it

// --- battle_end_of_turn.cpp, battle_residual.cpp: between two turns
void betweenTurnEffects(Battle& b);
bool cureHeldStatus(Battle& b, Dez& dez);
void tickSeedAndCurse(Battle& b, Dez& dez);
void applyFieldResiduals(Battle& b);

// --- battle_faint.cpp
bool resolveFaints(Battle& b, bool playerFirst);  // true: the battle is over
void announceEnemyFaint(Battle& b);
void announcePlayerFaint(Battle& b, bool noHappiness = false);
bool isOutsider(const Battle& b, const Dez& dez);

// --- battle_experience.cpp
void awardExperience(Battle& b, Dez& loser);
Ref<Dez> caught(Battle& b, Ref<Dez> dez = {});  // what the battle does for a catch; `dez` null: the enemy
void resetParticipants(Battle& b);
bool resolveForget(Battle& b, int index, int slot, const Ref<MoveEntry>& entry, std::string_view moveName);  // answers "choose-forget"
void declineForget(Battle& b, int index, std::string_view moveName);

// --- battle_switch.cpp
// Sends in a creature between two turns, after a faint. `index`: place in the party; if that one cannot fight, the first that can. False:
// none is left.
bool forcedReplacement(Battle& b, std::string_view side, int index, bool noOffer = false);
bool shiftSwitch(Battle& b, int index);  // the player switches as well, after the enemy has sent in its next one
bool switchLocked(const Battle& b, std::string_view side = sides::PLAYER);  // true: it may not be switched
bool switchPlayer(Battle& b, int index);                                    // within a turn, like all below
bool sendReplacement(Battle& b, std::string_view side, int index, bool noOffer = false);
void settleFaints(Battle& b);  // until every faint is announced: a replacement may faint on spikes
void breakTrapsOnSend(Battle& b, const Dez& incoming);
void clearCounterMoves(Battle& b, const Dez& incoming);
void spikesDamage(Battle& b, Dez& dez);

// --- battle_items.cpp: obedience, items from the bag, two held items that act by themselves
enum class ItemUse { Used, NoEffect, Unknown };
ItemUse useBattleItem(Battle& b, std::string_view item);                              // on the player's creature
ItemUse useBattleItem(Battle& b, Dez& dez, std::string_view item, std::string line);  // `line`: the text that it was used, shown first
bool checkObedience(Battle& b, std::string_view move);                                // true: it disobeyed
int rollBelow(Battle& b, int limit);
bool checkBerserkGene(Battle& b, Dez& dez);
void checkAmuletCoin(Battle& b, const Dez& dez);
bool isXItem(std::string_view item);

// --- battle_escape.cpp: moves a creature is bound to, running away
std::optional<std::string> lockedInMove(const Dez& dez);
std::optional<std::string> fightLockedMove(const Dez& dez);  // BIDE, while it stores energy
std::optional<std::string> encoredMove(Dez& dez);            // also ends an encore whose move cannot be used any more
std::optional<std::string> forcedMove(Dez& dez);
void cancelBide(Dez& dez);
bool moveDisabled(const Dez& dez, std::string_view move);
std::vector<Ref<MoveEntry>> usableMoves(Dez& dez);
bool tryRun(Battle& b, std::optional<int> playerSpeed = {});
bool tryEnemyFlee(Battle& b);

// --- battle_link.cpp
struct LinkSignature {
  std::string actives, volatiles, bench;
  bool operator==(const LinkSignature&) const = default;
};
LinkSignature linkSignature(const Battle& b, std::string_view role);  // `role`: "guest", else the host's
// Against another machine: copies of both parties, and the random numbers that both machines share.
Ref<Battle> linkedBattle(Game& game, const Ref<Table>& own, const Ref<Table>& peers, std::string_view peer, Random& chance, bool mirrored);
// The action of a side that chose "move" or "switch" and a place. Null: it is not possible. Both machines call this for both sides.
Ref<Gen2BattleAction> linkAction(Battle& b, std::string_view side, std::string_view kind, int slot);

// --- battle_enemy.cpp: the enemy's decisions
bool enemyTrySwitchOrItem(Battle& b);  // true: that was the enemy's turn
bool switchEnemy(Battle& b, int index);
bool enemyUseItem(Battle& b, const std::optional<std::string>& item);
std::optional<std::string> enemyMove(Battle& b);  // none: no usable move is left
int playerMatchupScore(const Battle& b);

}  // namespace gen2
