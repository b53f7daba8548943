// Everything but fighting: running away, the bag, the safari, and the demonstration of how to throw a ball.
#include "core/ids/gen1_items.hpp"
#include "events/contexts.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/timing.hpp"
#include "render/list_menu.hpp"

namespace gen1 {

// Makes the menu the default continuation. Callers that end the battle must set AfterQueue::Finish
// after this call, or it would be overwritten.
static void beginMessages(BattleState& b) {
  b.phase = BattlePhase::Messages;
  b.afterQueue = AfterQueue::Menu;
}

// The sound plays at once while the text is queued; the battle finishes when the queue has run
// out.
static void endByRunning(BattleState& b) {
  playSfx(b, "Run");
  b.say(b.romText("_GotAwayText", "Got away safely!"));
  b.result = "run";
  b.playerRan = true;
  b.afterQueue = AfterQueue::Finish;
}

// --- running

static bool runRollVanilla(BattleState& b, int own, int other) {
  if (b.ghost.value_or(false) || own >= other) return true;
  // A quarter of the enemy's speed, wrapped at 256. It is 0 for speeds below 4, but also for 1024
  // to 1027, and then escape succeeds without a division by zero.
  int part = other / 4 % 256;
  if (part == 0) return true;
  // Speed 50 against 100: the part is 25, so the first try has odds of 50 * 32 / 25 = 64, the
  // second 94, the third 124. Odds of 256 or more need no draw.
  int odds = own * 32 / part + 30 * (b.runAttempts.value_or(1) - 1);
  return odds >= 256 || b.rng.draw(0, 255) <= odds;
}

bool runRoll(BattleState& b, int own, int other) {
  // Counted before the roll, so the first attempt is number 1 and adds no bonus.
  b.runAttempts = b.runAttempts.value_or(0) + 1;
  events::BattleRun context;
  context.battle = Ref<BattleState>(&b);
  context.pSpd = own;
  context.eSpd = other;
  context.attempts = *b.runAttempts;
  context.rng = &b.rng;
  // Takes the speeds from the context it is given, so a hook can pass on altered ones; `own` and
  // `other` are the fallbacks.
  auto usual = [&](const events::BattleRun& c) { return Results(runRollVanilla(b, c.pSpd.whole(own), c.eSpd.whole(other))); };
  return events::ask(b.game.runtime, events::Hook::BattleRun, context, usual)[0].truthy();
}

// Only a failed roll gives the enemy a turn. Being refused by a trainer, or declining to forfeit a
// link battle, leads back to the menu at no cost.
void tryRun(BattleState& b) {
  beginMessages(b);
  if (b.peer)
    return b.sayChoice(b.game.strings("Give up this\nbattle?"), [&b](bool yes) {
      if (yes) submitLinkChoice(b, "forfeit", 0);
    });
  if (b.kind == "trainer") {
    Value line = b.data->get("text")["_NoRunningText"];
    return b.say(line.isText() ? std::string(line.text()) : b.game.strings("No! There's no\nrunning from a\vtrainer battle!"));
  }
  if (runRoll(b, TurnOrder::effectiveSpeed(*b.player), TurnOrder::effectiveSpeed(*b.enemy))) return endByRunning(b);
  b.say(b.romText("_CantEscapeText", "Can't escape!"));
  queueEnemyTurn(b);
}

// --- the bag

void openItems(BattleState& b) {
  beginMessages(b);
  if (b.peer) return b.say(b.game.strings("Items can't be\nused here."));
  b.ui([&b] { return b.game.screens.build(b.game, "BagMenu", std::array{Value(table({{"battle", Ref<BattleState>(&b)}}))}); });
}

// Queues what follows an item in a fixed order: animation, messages, the HP bar, then the enemy's
// turn.
void itemUsed(BattleState& b, const Value& messages, const Value& options) {
  beginMessages(b);
  if (b.result) b.afterQueue = AfterQueue::Finish;  // a doll has distracted the wild creature: the battle ends
  syncShownStatus(b);
  bool shown = options["barShown"].truthy();
  for (Gen1Battler* battler : {b.player.get(), b.enemy.get()}) {
    // With "barShown" the bars jump straight to the real HP, as the change has already been
    // displayed. Otherwise the DrainRow below moves them after the messages.
    if (!shown) continue;
    battler->shownHP = battler->dez->hp;
    battler->shownPx = Timing::hpBarPixels(battler->dez->hp, battler->maxHP());
  }
  if (!options["anim"].text().empty())
    b.queue.push_back(std::make_shared<Row>(AnimationRow{.anim = std::string(options["anim"].text()), .attackerIsPlayer = true}));
  // The list counts from 1; a value that is not a table simply yields no messages.
  for (size_t i = 1; messages.isTable() && i <= messages.table()->length(); ++i)
    b.say(std::string(messages.table()->get(double(i)).text()));
  if (!shown) b.queue.push_back(std::make_shared<Row>(DrainRow{}));
  queueEnemyTurn(b);
}

// --- the safari

static bool flees(BattleState& b) {
  // Speed wraps at 256, and above 127 the creature flees without a draw. Below that, speed 60
  // gives odds of 120 out of 256, or 30 while eating and 240 while angry. Speed 100 while angry
  // would give 400 and is capped at 255.
  int speed = b.enemy->curStats->speed % 256;
  if (speed > 127) return true;
  int odds = speed * 2 % 256;
  if (b.baitFactor.value_or(0) > 0) odds /= 4;
  if (b.escapeFactor.value_or(0) > 0) odds = std::min(255, odds * 2);
  return b.rng.draw(0, 255) < odds;
}

static void safariEnemyTurn(BattleState& b) {
  std::string name = b.enemy->name;
  if (b.baitFactor.value_or(0) > 0) {
    // Counted down before the flee roll queued below. On the last turn the text still says
    // "eating", but the roll already uses the normal odds.
    --*b.baitFactor;
    b.sayNext(b.romText("_SafariZoneEatingText", "Wild %s\nis eating!", name));
  } else if (b.escapeFactor.value_or(0) > 0) {
    // Once the anger has run out, the catch rate returns to the species' own value.
    if (--*b.escapeFactor == 0) b.safariCatchRate = b.enemy->def["catchRate"].whole();
    b.sayNext(b.romText("_SafariZoneAngryText", "Wild %s\nis angry!", name));
  }
  b.act([&b, name] {
    if (!flees(b)) return;
    b.sayNext(b.romText("_WildRanText", "Wild %s\nran!", name));
    b.actNext([&b] {
      playSfx(b, "Run");
      b.fx->startPicKind(b.enemy, PictureFx::Kind::SlideOff);
    });
    b.waitNext(24);
    b.result = "run";
    b.afterQueue = AfterQueue::Finish;
  });
}

static void throwSafariBall(BattleState& b) {
  // Checked before the ball is deducted, so full boxes cost nothing and the menu returns.
  if (refuseBallIfBoxesFull(b)) return;
  std::string ball(items::SAFARI_BALL);
  b.safari->set("balls", b.safari->get("balls").whole() - 1);
  sayBallThrown(b, ball);
  b.act([&b, ball] {
    b.lastBall = ball;
    // The catch is rolled when this row runs, after the throw has been announced. The enemy's turn
    // is handed on as a callback, leaving it to queueBallResult whether to use it.
    Catching::Throw thrown = Catching::attempt(b, ball, b.safariCatchRate);
    ballChain(b, "ULTRATOSS_ANIM", thrown, ball);
    queueBallResult(b, thrown, [&b] { b.act([&b] { safariEnemyTurn(b); }); });
  });
}

void safariAction(BattleState& b, std::string_view choice) {
  beginMessages(b);
  if (choice == "run") return endByRunning(b);
  if (choice == "ball") return throwSafariBall(b);
  // Whatever is not "run", "ball" or "bait" is treated as a rock.
  bool bait = choice == "bait";
  b.sayAuto(bait ? b.romText("_ThrewBaitText", "%s threw some\nBAIT.", playerName(b))
                 : b.romText("_ThrewRockText", "%s threw a\nROCK.", playerName(b)));
  // References, so the same lines serve both throws: one counter is raised and the opposite one
  // cleared, which keeps eating and anger from being active together.
  std::optional<int>&raised = bait ? b.baitFactor : b.escapeFactor, &gone = bait ? b.escapeFactor : b.baitFactor;
  // A rate of 100 becomes 50 after bait and 200 after a rock; 150 doubled stops at 255.
  b.safariCatchRate = bait ? b.safariCatchRate.value_or(0) / 2 : std::min(255, b.safariCatchRate.value_or(0) * 2);
  // Repeated throws add up. The enemy's turn queued below already takes one off, so a first draw
  // of 1 is used up in the same turn.
  raised = std::min(255, raised.value_or(0) + b.rng.draw(1, 5));
  gone = 0;
  b.queue.push_back(
      std::make_shared<Row>(AnimationRow{.anim = bait ? "BAIT_ANIM" : "ROCK_ANIM", .attackerIsPlayer = true, .delayed = true}));
  b.queue.push_back(std::make_shared<Row>(WaitRow{70}));
  b.act([&b] { safariEnemyTurn(b); });
}

// --- the demonstration of how to throw a ball

std::array<int, 3> demoDelays(const BattleState& b) {
  if (b.game.services.versions.get() == "vessik") return {20, 20, 20};
  return {80, 50, 80};
}

static void oldManThrow(BattleState& b) {
  beginMessages(b);
  b.afterQueue = AfterQueue::Finish;
  b.result = "run";  // the caught creature is not kept
  std::string ball(items::KIV_BALL);
  b.sayAuto(b.romText("_ItemUseText001", "%s used\n%s!", b.demoName.value_or(""), b.data->get("items")[ball]["name"].text("KIV BALL")));
  b.act([&b, ball] {
    // The outcome is fixed by demoFails instead of being rolled by Catching::attempt.
    Catching::Throw thrown{!b.demoFails.value_or(false), 3};
    b.waitNext(20);
    ballChain(b, "TOSS_ANIM", thrown, ball);
    if (thrown.caught)
      sayWithSound(b, caughtText(b), "Caught_Dez");
    else
      b.sayNext(ballMissMessage(b, 3));
  });
}

void openOldManBag(BattleState& b) {
  beginMessages(b);
  b.ui([&b]() -> Ref<core::ScreenState> {
    bool third = b.game.services.versions.get() == "vessik";
    int hover = demoDelays(b)[2];
    std::vector<render::ListRow> rows{{.label = b.game.strings("KIV BALL"), .value = items::KIV_BALL, .count = third ? 1 : 50},
                                      {.label = b.game.strings("CANCEL"), .cancel = true}};
    // Works the list without the player, counting its own calls. With a hover of 80 the cursor
    // turns hollow on call 81, and call 89 closes the list and throws; with 20 these are calls 21
    // and 29.
    auto script = [&b, hover](render::ListMenu& list) {
      if (++list.steps == hover + 1) list.hollowIndex = list.index;
      if (list.steps <= hover + 8) return;
      list.close();
      oldManThrow(b);
    };
    return make<render::ListMenu>(b.game, b.game.strings("ITEMS"), std::move(rows),
                                  render::ListOptions{.kind = "items", .itemBox = true, .script = script});
  });
}

}  // namespace gen1
