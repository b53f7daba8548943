/*
 * Gives the battle's records the names by which their fields can be reached, fills in a move
 * action, and takes a finished battle apart. The alias tables put a second name beside a field, or
 * beside a path such as `battlers.player`. The four positions go out as a table built anew on each
 * read, so a change to that table does not move a battler. Once drop() has run, the battlers and
 * the actions are gone, while the parties, the sides and the result can still be read.
 */
#include "gen3/battle/state.hpp"

#include "events/contexts.hpp"

namespace base {

Value As<gen3::Gen3BattleState::Positions>::get(const gen3::Gen3BattleState::Positions& battlers) {
  auto made = table();
  // An unused position gets no key: with only 0 and 1 filled, the table has just the keys 0 and 1.
  for (int position = 0; position < 4; ++position)
    if (battlers[position]) made->set(position, battlers[position]);
  return made;
}

}  // namespace base

namespace gen3 {

constexpr Alias BattleSide::ALIASES[] = {
    {"reflect", "expReflectTurns"}, {"lightScreen", "expLightScreenTurns"}, {"safeguard", "expSafeguardTurns"}, {"mist", "expMistTurns"}};
constexpr Alias Gen3BattleState::ALIASES[] = {
    {"double", "isDouble"}, {"random", "rng"}, {"player", "battlers.player"}, {"enemy", "battlers.enemy"}, {"battleResult", "result"}};

FIELDS(BattleAction, kind, user, battler, target, move, targetType, slot, itemId, partySlot, moveSlot, item, aiItemType, aiItemFlags,
       refundItem, usedInMenu, action, safariRun, forfeit, scores, done, finished)
FIELDS(BattleSide, id, hazards, tokens, spikes, expReflectTurns, expLightScreenTurns, expSafeguardTurns, expMistTurns, expFollowMeId,
       expUsedHeldItem, expFollowMe)
FIELDS(BattleTrainer, trainerId, trainerClass, pic, backPic, playerPic, className, name, defeatText, victoryText)
FIELDS(Gen3BattleState, rng, session, wild, isDouble, multi, playerParty, foeParty, battlers, battlers.player, battlers.enemy, playerSide,
       enemySide, foeHalf, playerHalf, weather, weatherTurns, turn, fleeAttempts, terrain, field, randomTurnNumber, over, result, endReason,
       moneyMultiplier, payDayCoins, kinds, safari, roamer, legendary, wildScripted, firstBattle, oldManTutorial, kivdude, ghostBattle,
       ghostUnveiled, trainerTower, eReader, battleTower, towerLinkMulti, secretBase, pyramid, earlyRival, safariState, trainerId,
       trainerIdB, trainerClass, trainerPicId, trainerPartySize, playerGender, badges, trainerClassName, trainerName, defeatText,
       victoryText, playerName, rivalName, peerName, trainerB, partner, aiFlags, aiClass, aiMods, link, spectate, unionRoom, linkMaster,
       linkFlags, hostRules, linkOwn, battleResults, overworldWeather, safariReaction, lastUsedItem, backPicOverride, frontierTrainer,
       adviceIntroDone)

Ref<BattleAction> BattleAction::use(int battler, int move, std::optional<int> slot, std::optional<int> target) {
  auto made = make<BattleAction>();
  // The side is worked out from the position, so a caller cannot pass two that disagree.
  made->user = sideOf(battler);
  made->battler = battler;
  made->move = move;
  made->slot = slot;
  made->target = target;
  return made;
}

void Gen3BattleState::drop() {
  pendingChoice = nullptr;
  // Each battler gives up its own references before its position lets go of it, because a ring of
  // counted references would otherwise keep all of them alive.
  for (int position = 0; position < 4; ++position) {
    if (battlers[position]) battlers[position]->drop();
    battlers[position] = nullptr;
    chosen[size_t(position)] = nullptr;
  }
  playerSide->expFollowMe = enemySide->expFollowMe = nullptr;
  turnActions.clear();
  focusPunchSetup.clear();
  modMemory.clear();
}

}  // namespace gen3
