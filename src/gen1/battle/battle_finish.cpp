// After a battle is decided: money, evolutions, and the way back to the map.
#include "base/logger.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/creatures/evolution.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "render/transition.hpp"
#include "sound/sound.hpp"

namespace gen1 {

// Can be reached twice in one battle. The alarm is silenced each time, but victoryMusicPlayed lets
// only the first call start the music.
void playVictoryMusic(BattleState& b) {
  if (b.game.sound) b.game.sound->stopLoop("Low_Health_Alarm");
  b.fx->lowHealthAlarmDisabled = true;
  if (std::exchange(b.fx->victoryMusicPlayed, true)) return;
  std::string kind = b.musicKind.value_or("wild");
  // A gym leader or the final battle gets the "gym" tune. Music kind "gym" without the leader flag
  // becomes "trainer", and other kinds pass unchanged.
  if (kind == "final" || b.isGymLeader.value_or(false))
    kind = "gym";
  else if (kind == "gym")
    kind = "trainer";
  if (b.game.music) b.game.music->playVictory(b.data, kind, b.trainer["id"]);
}

static void emitBattleEnded(BattleState& b, std::string_view result) {
  if (b.game.runtime.wants(events::Event::BattleEnded))
    b.game.runtime.emit(events::Event::BattleEnded, table({{"battle", Ref<BattleState>(&b)}, {"result", result}}));
}
static void callOnFinish(const Ref<BattleState>& b, const std::string& result) {
  if (b->onFinish) b->onFinish(result, *b);
}

static void fadeToBlack(BattleState& b) {
  b.fx->blank = true;
  // The captured Ref keeps the battle alive after core::leave has taken it off the stack, since
  // the event and the callback still need it. blackoutFaded is true only while onFinish runs, so
  // the callback can tell that the screen has already faded.
  auto midpoint = [battle = Ref<BattleState>(&b)] {
    BattleState& b = *battle;
    if (b.game.music) b.game.music->restoreMap(b.data);
    core::leave(*b.game.stack, &b);
    emitBattleEnded(b, "lose");
    b.game.blackoutFaded = true;
    callOnFinish(battle, "lose");
    b.game.blackoutFaded = false;
  };
  b.game.stack->push(make<render::Transition>(b.game, midpoint, nullptr,
                                              render::TransitionOptions{.fadeOut = Timing::FADE_OUT_TO_BLACK, .fadeIn = 0, .hold = 110}));
  if (b.game.music) b.game.music->fadeOut(8);
}

static void leave(BattleState& b) {
  // Holds the battle beyond core::leave; the transition's callback keeps its own copy until it has
  // run.
  Ref<BattleState> kept(&b);
  std::string result = b.result.value_or("run");
  // After a won final battle the music is left as it is; otherwise the map's music returns.
  if (b.game.music && !(result == "win" && b.musicKind == "final")) b.game.music->restoreMap(b.data);
  core::leave(*b.game.stack, &b);
  emitBattleEnded(b, result);
  if (result == "lose" && !isStarterLabRival(b)) return callOnFinish(kept, result);  // a link battle or a demonstration: no blackout
  b.game.stack->push(render::Transition::battleReturn(b.game, [kept, result] { callOnFinish(kept, result); }));
}

// Runs in passes. Pay Day money and the evolution check each return early and lead back here when
// they are done; each clears its value or sets its flag beforehand, so the next pass goes past it.
// Only the last pass leaves the battle.
void finish(BattleState& b) {
  bool link = b.kind == "link", demo = b.demo.value_or(false);
  if (b.payDay && b.result == "win") {
    int found = *std::exchange(b.payDay, {});
    b.game.save->set("money", std::min(999999, b.game.save->get("money").whole() + found));
    b.say(b.romText("_PickUpPayDayMoneyText", "%s picked up\n¥%d!", playerName(b), found));
    b.afterQueue = AfterQueue::Finish;
    b.phase = BattlePhase::Messages;
    return;
  }
  if (!std::exchange(b.evolutionsChecked, true).value_or(false)) {
    std::set<const Creature*> grown;
    // Only creatures that gained a level in this battle are handed to the evolution check; the set
    // removes duplicates from leveledUp.
    for (const Ref<Creature>& creature : b.leveledUp) grown.insert(creature.get());
    return Evolution::checkParty(
        b.game, [battle = Ref<BattleState>(&b)] { finish(*battle); }, &grown);
  }
  if (!std::exchange(b.followerMoodChecked, true).value_or(false))
    if (link || (!demo && (b.result == "win" || (b.result == "run" && !b.playerRan.value_or(false)))))
      FollowerCreature(b.game).moodAfterBattle();
  // Must come before the choice between fadeToBlack and leave: a battle that ended as "win" or
  // "run" with no healthy creature is turned into a loss, so the player does not return to the map
  // with a fainted party.
  if (!link && !demo && b.result != "lose" && !Party::firstHealthy(*b.playerPartyView(), b.data)) {
    Logger::warn("battle finished %s with no healthy party; forcing blackout", b.result.value_or("run"));
    b.result = "lose";
  }
  b.fx->lockedBall = false;
  restoreMimicked(b, b.player.get());
  restoreMimicked(b, b.enemy.get());
  if (b.game.sound) b.game.sound->stopLoop("Low_Health_Alarm");
  if (b.result == "lose" && !link && !demo && !isStarterLabRival(b))
    fadeToBlack(b);
  else
    leave(b);
}

}  // namespace gen1
