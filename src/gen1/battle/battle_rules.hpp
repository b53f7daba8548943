// The rules of a battle, a file for each group. Every function works on the `BattleState`: it changes the state at once, and queues rows
// that show the change to the player.
#pragma once

#include "gen1/battle/effect.hpp"
#include "gen1/creatures/kivvet.hpp"

namespace gen1 {

template <size_t N>
bool among(const std::string_view (&list)[N], const Value& id) {
  return std::find(std::begin(list), std::end(list), id.text()) != std::end(list);
}
inline std::string butItFailed(const BattleState& b) { return b.romText("_ButItFailedText", "But it failed!"); }

// --- battle_entry.cpp: how it begins
std::string sendOutText(BattleState& b, std::string_view name);         // also notes the enemy's HP, for `withdrawText`
std::string withdrawText(const BattleState& b, std::string_view name);  // praises it by the HP that the enemy has lost meanwhile
render::SoundHandle playEntranceCry(BattleState& b, const Gen1Battler& battler);
render::SoundHandle playSfx(BattleState& b, std::string_view name);
std::string computeMusicKind(BattleState& b);  // "wild" "trainer" "gym" "final"; also tells whether a badge is at stake
void playBattleTheme(BattleState& b);          // also called by the transition into the battle
void syncSides(BattleState& b);
void provideItemActions(BattleState& b);       // the functions through which items act on this battle
std::string battleKind(const BattleState& b);  // "ghost" "safari" "oldman", else the battle's own

// --- battle_choices.cpp: what the player may choose. A refusal is the reason; empty: accepted.
std::string chooseMenu(BattleState& b, std::string_view choice);  // "fight" "party" "item" "run"
std::string chooseMove(BattleState& b, int index);
std::string cancelMove(BattleState& b);
std::string chooseSafari(BattleState& b, std::string_view action);  // "ball" "bait" "rock" "run"
std::string chooseMimic(BattleState& b, int index);
void swapMoves(BattleState& b, int i, int j);
void enterCommandMenu(BattleState& b);
Ref<BattleAction> menuLockedAction(const Gen1Battler& battler);  // an action that skips the menu; null: the player chooses
Ref<BattleAction> lockedAction(const BattleState& b, const Gen1Battler& battler);  // also one that skips only the list of moves
void clearTurnFlinches(BattleState& b);
void snapIdleBars(BattleState& b);  // HP that changed outside of a hit shows at once
void endTrapping(Gen1Battler* battler);
void resetSendOutCursors(BattleState& b);
bool moveGridNavigation(BattleState& b);

// --- battle_turn.cpp
Ref<BattleAction> moveAction(const Ref<MoveSlot>& move);
Ref<BattleAction> specialAction(std::string_view special);
Ref<MoveSlot> struggle();                                                // used when no move can be
Value moveRowOf(const BattleState& b, const Ref<BattleAction>& action);  // none: not a move
Ref<BattleAction> enemyAction(BattleState& b);
void resolveTurn(BattleState& b, const Ref<BattleAction>& playerAction);
void resolveSwitch(BattleState& b, const Ref<Creature>& creature);
int placeOf(const Table& party, const Ref<Creature>& creature);  // from 1; 0: it is not there
void queueEnemyTurn(BattleState& b);                             // after the player spent the turn on something other than a move
void markParticipant(BattleState& b);
void announceSwitch(BattleState& b, const Ref<Gen1Battler>& battler, const Ref<Gen1Battler>& previous);
void sendOutPlayerCreature(BattleState& b, const Ref<Creature>& creature,
                           const Table* save);  // sends out the player's next creature, with the message
void endOfTurn(BattleState& b);
void residualFor(BattleState& b, const Ref<Gen1Battler>& battler, const Ref<Gen1Battler>& opponent);
bool animationsOn(const BattleState& b);
void cancelMoveAnim(BattleState& b);

// --- battle_action.cpp
void executeAction(BattleState& b, const Ref<Gen1Battler>& user, const Ref<Gen1Battler>& target, Ref<BattleAction> action);
void performMove(BattleState& b, const Ref<Gen1Battler>& user, const Ref<Gen1Battler>& target, const Ref<MoveSlot>& move, bool isCalled);
int applyDamage(BattleState& b, const Ref<Gen1Battler>& target, int damage);  // returns the damage dealt, also to a substitute
void applyRecoil(BattleState& b, const Ref<Gen1Battler>& user, int recoil);
void selfDestruct(BattleState& b, const Ref<Gen1Battler>& user);
void handleBuildingRage(BattleState& b, const Ref<Gen1Battler>& target);
void syncShownStatus(BattleState& b);
std::string prefixEnemy(const BattleState& b, const Gen1Battler& battler,
                        std::string line);  // puts "Enemy" before an enemy's name in `line`

// --- battle_mimic.cpp: copied moves, and the three rolls that mods may wrap
void resolveMimic(BattleState& b, const Ref<Gen1Battler>& user, const Ref<Gen1Battler>& target, const Ref<MoveSlot>& move);
void applyMimic(BattleState& b, const Ref<Gen1Battler>& user, const Ref<Gen1Battler>& target, const Ref<MoveSlot>& move, int slot);
void restoreMimicked(BattleState& b, const Gen1Battler* battler);
bool accuracyRoll(BattleState& b, const Value& move, const Ref<Gen1Battler>& user, const Ref<Gen1Battler>& target);
struct HitOptions {
  bool explode = false, selfHit = false;
  const Gen1Battler* screens = nullptr;
};
Damage computeDamage(BattleState& b, const Ref<Gen1Battler>& user, const Ref<Gen1Battler>& target, const Value& move,
                     const HitOptions& options = {});

// --- battle_effects.cpp: the stages of a move with power; effects_*.cpp hold the effects themselves
void runDamaging(EffectContext& ctx, const Effect* effect);
std::optional<Effect> effectRecord(const BattleState& b, std::string_view id);
void warnUnknown(BattleState& b, const Value& effect);
struct MoveEffects {
  static const std::map<std::string_view, Effect>& records();
  static void registerInto(const std::function<void(std::string_view id, const Value& record)>& add);
  static Messages changeStage(BattleState& b, Gen1Battler& who, std::string_view stat, int delta, bool fromEnemy);
};
void addStatEffects(std::map<std::string_view, Effect>& records);
void addSpecialEffects(std::map<std::string_view, Effect>& records);
void addDamagingEffects(std::map<std::string_view, Effect>& records);

// --- battle_faint.cpp
void onFaint(BattleState& b, const Ref<Gen1Battler>& battler);
void openReplacementMenu(BattleState& b);
void offerToGiveUp(BattleState& b);       // after many turns in which nothing changed
std::string battleStyle(BattleState& b);  // "shift" "set"
std::string currentMapId(const BattleState& b);
bool isStarterLabRival(const BattleState& b);

// --- battle_experience.cpp
void awardExp(BattleState& b);
void learnMove(BattleState& b, const Ref<Creature>& creature, const std::string& move);
void holdPage(BattleState& b, std::string_view text);  // keeps a page in the box, typed already

// --- battle_escape.cpp: running, the bag, the party, the safari
void tryRun(BattleState& b);
bool runRoll(BattleState& b, int playerSpeed, int enemySpeed);
void openItems(BattleState& b);
void itemUsed(BattleState& b, const Value& messages, const Value& options);
void openParty(BattleState& b);
void safariAction(BattleState& b, std::string_view choice);
void openOldManBag(BattleState& b);
std::array<int, 3> demoDelays(const BattleState& b);  // frames over FIGHT, over ITEM, in the bag

// --- battle_catch.cpp
struct Catching {
  struct Throw {
    bool caught = false;
    int shakes = 0;
  };
  static Throw attempt(BattleState& b, std::string_view ball, std::optional<int> rate = {});
  static std::optional<double> chance(const BattleState& b, std::string_view ball,
                                      std::optional<int> rate = {});  // percent; none: a mod decides
  static Value ballDef(const BattleState& b, std::string_view ball);
  static void registerInto(const std::function<void(std::string_view id, const Value& record)>& add);
};
void throwBall(BattleState& b, const std::string& ball);
bool refuseBallIfBoxesFull(BattleState& b);  // true: no place for a caught creature, and the player was told; asked before a ball is spent
void sayBallThrown(BattleState& b, std::string_view ball);
void sayPages(BattleState& b, const std::string& text);  // one message for each page, since the battle's box has no pages
void ballChain(BattleState& b, const std::string& toss, const Catching::Throw& thrown, const std::string& ball);
void queueBallResult(BattleState& b, const Catching::Throw& thrown, const std::function<void()>& missed);  // the message, and what follows
std::string ballMissMessage(const BattleState& b, int shakes);
std::string caughtText(const BattleState& b);

// --- battle_link.cpp: two machines play the same battle, each with its own player as the player
// A side's choice, as both machines read it; null: it is not possible now. `slot`: of the move, or a place in the party.
Ref<BattleAction> linkAction(const BattleState& b, bool own, std::string_view kind, int slot);
void resolveLinkTurn(BattleState& b, const Ref<BattleAction>& own, const Ref<BattleAction>& peers);
void submitLinkChoice(BattleState& b, std::string_view kind, int slot);  // the player's choice; from now on the peer's is awaited
bool needsReplacement(const BattleState& b, bool own);
bool canReplaceFainted(const BattleState& b, bool own, int place);  // whether that creature may replace a fainted one
void sendLinkReplacement(BattleState& b, bool own, int place);
void endLinkBattleIfDecided(BattleState& b);      // after a faint
std::string linkSignature(const BattleState& b);  // equal on both machines as long as their battles are

// --- battle_finish.cpp
void playVictoryMusic(BattleState& b);
void finish(BattleState& b);

// Queues a message. Its sound starts once the text is typed, and is waited for.
inline void sayWithSound(BattleState& b, std::string text, const std::string& sound, std::optional<int> autoDelay = {}) {
  b.insertNext(MessageRow{.text = std::move(text), .autoDelay = autoDelay, .learningSfx = [&b, sound] { return playSfx(b, sound); }});
}
inline std::string playerName(const BattleState& b) { return std::string(b.game.save->get("player")["name"].text()); }
inline bool isWild(const BattleState& b) { return b.kind == "wild"; }

}  // namespace gen1
