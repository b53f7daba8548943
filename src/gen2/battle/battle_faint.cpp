// Fainting: its announcement, the replacement, and whether the battle is over.
#include "gen2/battle/battle_rules.hpp"
#include "gen2/battle/prize.hpp"
#include "gen2/creatures/happiness.hpp"

namespace gen2 {

static constexpr int MUCH_STRONGER = 30;

static void announce(Battle& b, const Ref<Dez>& dez, std::string_view line) {
  emit(b, "faint", b.sideOf(*dez), b.game.strings(line, dezName(dez.get())));
  if (b.game.runtime.wants(events::Event::BattleFainted))
    b.game.runtime.emit(events::Event::BattleFainted,
                        table({{"battle", Ref<Battle>(&b)}, {"battler", dez}, {"side", sideRecord(b, *dez)}}));
}

// Has no guard against repetition, unlike the player's version. `resolveFaints` compares
// `enemyFaintAnnounced` with the current enemy before it gets here.
void announceEnemyFaint(Battle& b) {
  b.enemyFaintAnnounced = b.enemy;
  announce(b, b.enemy, "Enemy %s fainted!");
}

// Works once for each creature sent out, so `resolveFaints` may call it at several points and the
// first call fixes the order of the texts. With `noHappiness` the faint also counts as announced,
// so a later call will not lower happiness either.
void announcePlayerFaint(Battle& b, bool noHappiness) {
  if (b.faintAnnounced == b.player) return;
  b.faintAnnounced = b.player;
  announce(b, b.player, "%s fainted!");
  if (noHappiness) return;
  // Against a level 20 creature the enemy must be at least level 50; 49 is an ordinary faint.
  bool strong = b.enemy && b.enemy->level >= b.player->level + MUCH_STRONGER;
  Happiness::change(*b.player, strong ? Happiness::BEATENBYSTRONGFOE : Happiness::FAINTED);
}

// Without a save, or without an `otId` on the creature, only the `traded` flag can make it an
// outsider.
bool isOutsider(const Battle& b, const Dez& dez) {
  if (dez.traded.value_or(false)) return true;
  Value own = b.save ? b.save->get("player")["id"] : Value();
  return dez.otId && !own.isNone() && !(own == *dez.otId);
}

// --- the end

static void printWinLossText(Battle& b, bool won) {
  if (!b.trainer.truthy()) return;
  auto back = emit(b, "trainer-return");
  if (!won) back->cleared = true;
  if (Value text = b.trainer[won ? "winText" : "lossText"]; text.isText() && !text.text().empty())
    emit(b, "win-text", {}, std::string(text.text()));
}

static void payPrizes(Battle& b) {
  Value player = b.save ? b.save->get("player") : Value();
  if (player.isNone()) return;
  std::string name(player["name"].text());
  if (!b.wild && !b.inBattleTowerBattle) {
    auto award = Prize::award(*b.save, {b.trainer["baseMoney"].whole(), Prize::rewardLevel(*b.enemyParty), b.amuletCoin});
    b.prize = award;
    emit(b, "money", {}, Prize::message(b.game.strings, award.get(), name))->award = award;
  }
  // Stands outside the trainer branch, so coins from `payDay` are paid after wild battles, too.
  if (auto paid = Prize::payDay(*b.save, b.payDay, b.amuletCoin)) emit(b, "money", {}, Prize::payDayMessage(b.game.strings, *paid, name));
}

static bool won(Battle& b) {
  if (!b.wild) {
    Value name = b.trainer["name"];
    say(b, "%s was defeated!", name.isText() ? name : Value("TRAINER"));
    printWinLossText(b, true);
  }
  payPrizes(b);
  // Cleared once paid, so the same amount cannot be paid again.
  b.payDay = 0;
  endBattle(b, "win");
  return true;
}

static bool lostBattle(Battle& b) {
  say(b, "You have no more KIVVET!");
  // Only a link battle can end in a draw here. Elsewhere the player loses even if the enemy's
  // party is used up as well.
  if (b.linkBattle && !firstHealthy(*b.enemyParty)) {
    endBattle(b, "draw");
    return true;
  }
  if (b.battleType == BATTLETYPE_CANLOSE || b.inBattleTowerBattle) printWinLossText(b, false);
  endBattle(b, "lose");
  return true;
}

// --- replacements

// Handles an enemy that has just fainted, unannounced. True: the battle is over.
static bool enemyFell(Battle& b, bool playerDown) {
  Ref<Dez> loser = b.enemy;
  announceEnemyFaint(b);
  if (playerDown) announcePlayerFaint(b);
  awardExperience(b, *loser);
  int next = firstHealthy(*b.enemyParty);
  if (!next) return won(b);
  if (b.linkBattle) {  // the peer chooses; if both have fainted the player chooses, too, or each machine would wait for the other
    b.pendingEnemySwitch = true;
  } else if (playerDown) {
    // With both down, the enemy's next creature is only noted and not sent in ahead of the
    // player's choice.
    b.pendingEnemySwitch = true;
    b.pendingEnemyIndex = next;
  } else {
    sendReplacement(b, sides::ENEMY, next);
    b.faintInterrupt = true;
  }
  return false;
}

// Returns whether the battle is over. It can be called again while a replacement is pending:
// `enemyNews` keeps the same enemy from being announced and awarded twice.
bool resolveFaints(Battle& b, bool playerFirst) {
  if (!b.player || !b.enemy || b.over) return b.over;
  bool playerDown = b.player->hpLeft() <= 0, enemyDown = b.enemy->hpLeft() <= 0, enemyNews = b.enemyFaintAnnounced != b.enemy;
  // Must precede `enemyFell`, which awards experience. If places 1 and 2 took part and 1 faints
  // together with the enemy, 2 is paid with a count of 1 instead of 2.
  if (playerDown && b.participantsCleared != b.player) {
    b.participants->set(b.playerIndex, {});
    b.participantsCleared = b.player;
  }
  // Settled before `enemyFell` can run, so a player with nobody left gets neither experience nor a
  // win, even if this was the enemy's last creature.
  if (playerDown && enemyDown && !firstHealthy(*b.party)) {
    if (playerFirst) announcePlayerFaint(b);
    if (enemyNews) announceEnemyFaint(b);
    announcePlayerFaint(b);
    return lostBattle(b);
  }
  if (playerDown && enemyDown && playerFirst) announcePlayerFaint(b);
  if (enemyDown && enemyNews && enemyFell(b, playerDown)) return true;
  if (enemyDown && b.linkBattle) b.faintInterrupt = true;  // until the peer has chosen
  if (!playerDown) return false;

  announcePlayerFaint(b);
  if (!firstHealthy(*b.party)) return lostBattle(b);
  // The request goes out once and `pendingSwitch` remembers it; further calls only renew the
  // interrupt.
  if (!std::exchange(b.pendingSwitch, true)) emit(b, "choose-switch");
  b.faintInterrupt = true;
  return false;
}

}  // namespace gen2
