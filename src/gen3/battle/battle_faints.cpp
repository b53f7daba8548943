// After a faint in a single battle: experience, and the next creature.
#include "events/contexts.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/exp_awards.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/session/options.hpp"

namespace gen3 {

// Returns true once it has started whatever must follow, so the caller stops there; false means
// the turn can go on. Both down at once is tested first, because the single cases would otherwise
// catch it and replace only one side.
bool BattleRun::checkFaints() {
  if (st->safari) return false;
  const bool player = Adapter::isFainted(st->at(0)), foe = Adapter::isFainted(st->at(1));
  if (player && foe) {
    if (!hasLivingMons(*st, Side::Player))
      playerFaints();
    else if (!hasLivingMons(*st, Side::Enemy))
      foeFaints(true);
    else  // the player's replacement comes first, then the foe's; in a linked battle the first seat's
      foeFaints(true, [this](std::optional<int> next) {
        // The first replacement gets the second as its continuation, and the second, given none,
        // falls back to afterReplacement. So that runs once, after both have come.
        auto foe = [this, next](Done then) { awaitSwitch(1, next.value_or(1), [this, then](int slot) { sendOutFoe(slot, then); }); };
        if (linkSeatSwap(*st)) return foe([this] { playerFaints(); });
        playerFaints([foe] { foe({}); });
      });
    return true;
  }
  if (foe) {
    foeFaints();
    return true;
  }
  if (player) {
    playerFaints();
    return true;
  }
  // Nobody in front has fainted, yet there may be a result; win and loss take the same path as a
  // faint, so the party is brought up to date and a win still passes through the awards.
  const std::string_view result = checkEnd(*adapter);
  if (result == "win") {
    foeFaints();
    return true;
  }
  if (result == "lose") {
    playerFaints();
    return true;
  }
  if (result == "draw" && st->link) {
    endInDraw();
    return true;
  }
  return endIfOver();
}

// --- the player's creature

void BattleRun::playerFaints(Done then) {
  syncBattlerToParty(*st, *st->at(0));
  // With nobody left, then is never called. When the last creatures of both sides fall together,
  // only a linked battle counts it as a draw; otherwise the player loses.
  if (!hasLivingMons(*st, Side::Player)) {
    syncBattlerToParty(*st, *st->at(1));
    if (st->link && !hasLivingMons(*st, Side::Enemy))
      endInDraw();
    else
      lose();
    return;
  }
  if (!then) then = [this] { afterReplacement(); };
  chooseReplacement(0, [this, then](int slot) { sendOut(0, slot, {.reason = "replace"}, then); });
}

void BattleRun::chooseReplacement(int position, std::function<void(int slot)> then) {
  std::vector<int> slots;
  if (st->isDouble) slots = replacementCandidates(*st, position);
  const int first = slots.empty() ? firstUsable(*st, position, st->at(position)->partyIndex).value_or(1) : slots.front();
  if (isRemote(position)) return awaitSwitch(position, first, then);
  auto told = [this, slots, first, then](std::optional<int> chosen) {
    // In a double battle a choice outside the candidates gives way to the first: with 3 and 4
    // allowed, 2 becomes 3. In a single battle slots is empty and any choice stands.
    const int slot = chosen && (slots.empty() || std::ranges::find(slots, *chosen) != slots.end()) ? *chosen : first;
    if (isLinked()) battle.link->sendSwitch(slot);
    if (!isEnding()) then(slot);
  };
  if (headless || automatic || (st->facility && st->facility->fixedOrder())) return told(first);
  askForParty(position, {.forced = true}, told);
}

// --- the foe

std::optional<int> BattleRun::nextFoe(int position) {
  // An empty result means that nobody usable is left; foeFaints takes it as the win.
  const std::optional<int> first = firstUsable(*st, position, st->at(position)->partyIndex);
  if (!first || st->link || (st->facility && st->facility->fixedOrder())) return first;
  std::optional<int> best;
  captureEvents(*adapter, [&] { best = mostSuitableDez(*adapter, position); });
  const Ref<Creature> dez = best ? partyDez(*st, Side::Enemy, *best) : nullptr;
  // The AI's pick must be able to fight and not be the one that just fell; otherwise the first
  // usable slot comes.
  return dez && dez->able() && best != st->at(position)->partyIndex ? best : first;
}

void BattleRun::foeFaints(bool mutual, std::function<void(std::optional<int> next)> then) {
  setLowHpAlarm(false);
  Gen3Battler& foe = *st->at(1);
  syncBattlerToParty(*st, foe);
  const auto awards = noExp(*st) ? std::vector<ExpAward>() : awardFoe(game, *st, foe);
  const std::optional<int> next = st->wild ? std::nullopt : nextFoe(1);
  if (!awards.empty()) playVictorySong();
  // What follows the awards waits in this callback, which carries the slot picked above. Without a
  // slot it is a win, even if a continuation was given.
  showAwards(awards, [this, next, mutual, then = std::move(then)] {
    if (!next) return win();
    if (then)
      then(next);
    else
      replaceFoe(next, mutual);
  });
}

void BattleRun::replaceFoe(std::optional<int> next, bool mutual) {
  const bool set = game.session && Options::battleStyle(*game.session) == "set";
  const bool ordered = st->facility && st->facility->fixedOrder();
  if (st->link) return awaitSwitch(1, *next, [this](int slot) { sendOutFoe(slot); });
  if (headless || automatic || mutual || ordered || set || Adapter::isFainted(st->at(0))) return sendOutFoe(*next);
  say("STRINGID_ENEMYABOUTTOSWITCHKVVT", {.buff2 = env.creatures.name(partyDez(*st, Side::Enemy, *next)->species).value_or("")});
  shiftSlot_ = next;
  shiftAsked_ = false;
  phase = BattlePhase::ShiftPrompt;
}

void BattleRun::sendOutFoe(int slot, Done then) {
  if (!then) then = [this] { afterReplacement(); };
  sendOut(1, slot, {.reason = "replace"}, std::move(then));
}

// Before the next foe comes the player may switch, too.
void BattleRun::stepShiftPrompt() {
  // Runs again and again during the prompt, so the flag is tested last: it is set only when the
  // question is really put, and from then on blocks a second one.
  if (!linesRead() || show.ui.choiceActive() || std::exchange(shiftAsked_, true)) return;
  const int next = shiftSlot_.value_or(1);
  show.ui.askYesNo("", ifStillInPhase([this, next](bool yes) {
                     if (yes)
                       askForShift(next);
                     else
                       sendOutFoe(next);
                   }));
}

void BattleRun::askForShift(int next) {
  const int own = st->at(0)->partyIndex.value_or(1);
  // The creature already out is not refused, because choosing it means staying in, just like
  // cancelling: then only the foe comes.
  auto refuse = [this, own](int slot) { return slot == own ? std::nullopt : switchError(*adapter, slot, true); };
  askForParty(0, {.refuse = refuse}, [this, own, next](std::optional<int> slot) {
    if (!slot || *slot == own) return sendOutFoe(next);
    SwitchSeq::Options how{.say = lineHandler(), .done = ifStillInPhase([this] { afterReplacement(); }), .reason = "shift"};
    show.switches.beginShiftSwitch(*adapter, *slot, next, std::move(how));
  });
}

// --- experience

void BattleRun::showAwards(const std::vector<ExpAward>& awards, Done then) {
  phase = BattlePhase::Awarding;
  afterAwards_ = std::move(then);
  if (lesson_ && std::ranges::any_of(awards, [](const ExpAward& award) { return award.amount > 0; }))
    lesson_->playVoiceover(KivdudeBattle::Moment::Line, Side::Player, "STRINGID_KVVTGAINEDEXP");
  const bool visible = !awards.empty() && show.exp.begin(*st, awards, lineHandler());
  if (!awards.empty()) leveled_.insert(leveled_.end(), show.exp.leveled.begin(), show.exp.leveled.end());
  if (visible) return;
  // Taken out before the call, because the callback may show awards again, as stepFaints does, and
  // would otherwise have its new afterAwards_ wiped.
  if (const Done next = std::exchange(afterAwards_, {})) next();
}

void BattleRun::playVictorySong() {
  // The flag comes last in the chain, so a call that fails an earlier test doesn't use up the one
  // song.
  if (!st->wild || st->kivdude || st->link || Adapter::hp(st->at(0)) <= 0 || std::exchange(victorySongPlayed_, true)) return;
  setLowHpAlarm(false);
  if (headless || !game.audio) return;
  if (const auto song = game.audio->role("victoryWild")) game.audio->playSong(*song);
}

// A catch gives experience only where a mod wants it.
bool BattleRun::awardExpForCatch(Done then) {
  if (isTutorialThrow(*st) || st->link || noExp(*st) || !game.runtime.wantsHook(events::Hook::BattleCatchExp)) return false;
  if (std::exchange(catchAwarded_, true)) return false;
  const Value arguments[] = {table({{"battle", st}})};
  if (!game.runtime
           .call(
               events::Hook::BattleCatchExp, [](Args) { return Results(false); }, arguments)[0]
           .truthy())
    return false;
  // The hook may have stopped the battle. True keeps the caller from going on, though then is not
  // run in that case.
  if (!active) return true;
  showAwards(awardFoe(game, *st, *st->at(1)), std::move(then));
  return true;
}

}  // namespace gen3
