// Victory, defeat and draw: their lines, prize money, and evolutions.
#include "gen3/audio/audio.hpp"
#include "gen3/battle/advice.hpp"
#include "gen3/battle/battle_money.hpp"
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/prize.hpp"
#include "gen3/creatures/trainers.hpp"

namespace gen3 {

// Turns the outcome into the past tense that the line needs: "lose" gives "lost", "draw" gives
// "drew", and anything else counts as "won".
std::string BattleRun::linkEndText(std::string_view outcome, bool ran) const {
  const char* how = outcome == "lose" ? "lost" : outcome == "draw" ? "drew" : "won";
  return lineOf(*st, "STRINGID_BATTLEEND", {.linkRan = ran, .outcome = how});
}

// --- won

void BattleRun::win() {
  // Set first because `evolveOrEnd` reads it, and on some paths that runs only later, from the
  // callback of the slide-in.
  pendingEnd_ = "win";
  st->over = true;
  st->result = "win";
  // Wild battles keep their music. A missing trainer id is looked up as 0, and a role for which no
  // song is found gives way to the fallback song.
  if (!st->wild && !headless && game.audio && game.trainers && !st->kivdude) {
    const Trainers::Music music = game.trainers->getVictoryMusicRole(st->trainerId.value_or(0));
    game.audio->playSong(game.audio->role(music.role).value_or(music.fallback));
  }
  // Linked battles leave through this branch, so they bring neither prize money, coins nor
  // picked-up items.
  if (st->link) {
    show.ui.push(linkEndText("win"));
    if (!st->towerLinkMulti) return evolveOrEnd();
    // The first trainer's words go with the slide-in. The second's are queued in the callback, so
    // that they follow.
    return slideInBeatenTrainers(st->defeatText, [this] {
      if (st->trainerB) show.ui.push(st->trainerB->defeatText);
      evolveOrEnd();
    });
  }
  if (st->wild || !st->trainerId) {
    collectCoinsAndItems();
    return evolveOrEnd();
  }
  say(st->trainerB ? "STRINGID_TWOENEMIESDEFEATED" : "STRINGID_PLAYERDEFEATEDTRAINER1");
  // With two trainers the first speech is handed to the slide-in, and `showDefeatAndPrize` is told
  // not to repeat it. A single trainer slides in silently and speaks afterwards.
  slideInBeatenTrainers(st->trainerB ? defeatSpeech() : "", [this] {
    showDefeatAndPrize(bool(st->trainerB));
    collectCoinsAndItems();
    evolveOrEnd();
  });
}

// The beaten trainers come back into view. Of two, the first one speaks before the second comes.
void BattleRun::slideInBeatenTrainers(std::string firstSpeech, Done then) {
  // The phase changes before `ifStillInPhase` wraps `then`, so the wrapper is made when the battle
  // is already in `Switching`.
  phase = BattlePhase::Switching;
  SwitchSeq::Options how{.say = lineHandler(),
                         .done = ifStillInPhase(std::move(then)),
                         .picId = st->trainerPicId,
                         .trainerB = st->trainerB,
                         .loseText = std::move(firstSpeech)};
  show.switches.beginTrainerSlideIn(*adapter, std::move(how));
}

// A text already in the battle state wins. The special kinds of trainer get that text even when it
// is empty; only an ordinary trainer with an id is looked up in the dialogs.
std::string BattleRun::defeatSpeech() const {
  if (!st->defeatText.empty() || !st->trainerId || !game.trainers || st->trainerTower || st->eReader || st->frontierTrainer)
    return st->defeatText;
  return std::string(game.trainers->dialogs(*st->trainerId)["defeat"].text());
}

void BattleRun::showDefeatAndPrize(bool firstHasSpoken) {
  if (!firstHasSpoken) show.ui.push(defeatSpeech());
  if (st->trainerB) show.ui.push(st->trainerB->defeatText);
  if (st->trainerTower || st->eReader || st->frontierTrainer || !game.session) return;
  // `prize` is what the trainer is worth, `gained` what `addMoney` reports. Should these be 500
  // and 200, the "dunmere" rules name 500 and the others 200. The others also say nothing when
  // nothing was gained.
  const int prize = prize::trainerPrize(game, *st), gained = prize::addMoney(*game.session, prize);
  if (BattleProfile::rulesOf(*st).money == "dunmere") return show.ui.push(prize::moneyMessage(*st, prize));
  if (gained <= 0) return;
  show.ui.push(prize::moneyMessage(*st, gained));
  showMentorAdvice("winEarnsPrize");
}

// The coins of "pay day", and the items that creatures have picked up.
void BattleRun::collectCoinsAndItems() {
  const bool guest = st->trainerTower || st->eReader || st->frontierTrainer;
  if (game.session && !guest)
    if (const int coins = prize::payDay(*st); coins > 0) {
      prize::addMoney(*game.session, coins);
      show.ui.push(prize::payDayMessage(*st, coins));
    }
  // Stands outside the condition, so it runs for guest battles and without a session too.
  prize::pickup(game, *st);
}

// --- lost

void BattleRun::showMentorAdvice(std::string_view key) {
  advice::say(*st, key, [this](const std::string& text, std::string_view) {
    show.ui.markVoiceover(text, false);
    show.ui.push(text);
  });
}

// Here `end` is called before the closing lines are queued, whereas `win` reaches it last, through
// `evolveOrEnd`.
void BattleRun::lose() {
  setLowHpAlarm(false);
  st->over = true;
  st->result = "lose";
  end("lose");
  if (st->link) {
    if (!st->towerLinkMulti) return show.ui.push(linkEndText("lose"));
    show.ui.push(st->victoryText);
    return show.ui.push(st->trainerB ? st->trainerB->victoryText : "");
  }
  // A loss to the early rival has its own words. With `rivalHealAfter` that is all; otherwise the
  // usual lines of defeat follow.
  if (st->earlyRival) {
    show.ui.push(st->victoryText);
    showMentorAdvice("howDisappointing");
    if (st->rivalHealAfter) return;
  }
  if (BattleProfile::rulesOf(*st).lostText == "dunmere") {
    if (st->frontierTrainer) return show.ui.push(st->victoryText);
    if (st->eReader || st->secretBase) return;
    say("STRINGID_PLAYERWHITEOUT");
    return say("STRINGID_PLAYERWHITEOUT2");
  }
  // Capped at the money in hand, so the text can't name more than the player has: a computed 800
  // with 300 in hand gives 300. Without a session it is 0.
  const int loss = std::min(calcMoneyLossKestmar(game, st.get()), game.session ? game.session->money : 0);
  const BattleTextFill fill{.buff1 = std::to_string(loss)};
  say(st->wild ? "STRINGID_PLAYERWHITEOUT" : "STRINGID_PLAYERLOSTAGAINSTENEMYTRAINER", fill);
  // The second line depends on the loss first: at 0 neither the wild nor the trainer line about
  // money fits.
  say(loss <= 0 ? "STRINGID_PLAYERWHITEDOUT" : st->wild ? "STRINGID_PLAYERWHITEOUT2" : "STRINGID_PLAYERPAIDPRIZEMONEY", fill);
}

void BattleRun::endInDraw() {
  setLowHpAlarm(false);
  st->over = true;
  st->result = "draw";
  end("draw");
  show.ui.push(linkEndText("draw"));
}

// --- evolutions

void BattleRun::evolveOrEnd() {
  // Shared last step of a victory. Only "win" can lead to evolutions; they are sought among the
  // player's party with the help of `leveled_`. If none is due, or the scene doesn't begin, the
  // battle ends at once.
  if (pendingEnd_.empty()) pendingEnd_ = "win";
  recordTvResults(pendingEnd_);
  // A copy, so the result handed to `end` stays the same even if `pendingEnd_` changes meanwhile.
  const std::string result = pendingEnd_;
  if (result != "win" || !game.kivvet) return end(result);
  auto pending = Evolution(game).pending(*st->playerParty, &leveled_);
  if (pending.empty()) return end(result);
  phase = BattlePhase::Evolving;
  if (!show.evolution.begin(std::move(pending), lineHandler(), {})) end(result);
}

}  // namespace gen3
