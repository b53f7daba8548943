// Double battles: the actions of a turn, and after each of them experience, the result and replacements, one at a time.
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/exp_awards.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {

// Plans the four choices into rows_ and opens the turn, but runs none of them: stepDoubleAction
// takes the rows one by one, starting from nextRow_, which must go back to 0 with each new plan.
void BattleRun::resolveDoubleTurn(const std::array<Row, 4>& chosen) {
  rows_ = planTurnActions(*adapter, chosen);
  nextRow_ = 0;
  openTurn(chosen[0], chosen[1], true);
  midTurn_ = true;
  phase = BattlePhase::Actions;
  announceFocusPunches();
}

void BattleRun::stepDoubleAction() {
  if (endIfOver()) return;
  while (nextRow_ < rows_.size() && !actionRunnable(*st, *rows_[nextRow_])) ++nextRow_;
  if (nextRow_ >= rows_.size()) return afterActions();
  const Row row = rows_[nextRow_++];
  row->done = true;
  const int position = row->battler.value_or(0) & 3;
  Gen3Battler* user = st->at(position);
  if (!user || Adapter::isFainted(user)) return afterEach();
  if (row->kind == "move") return useMove(*user, row->target ? st->at(*row->target & 3) : nullptr, *row);
  if (row->kind == "switch") return beginDoubleSwitch(*row);
  if (row->kind == "bag" && sideOf(position) == Side::Player) return useDoubleBag(*row);
  if (row->kind == "run") return runFromDouble(*row);
  if (row->kind == "item") return foeUsesItem(*row);
  afterEach();
}

void BattleRun::afterEach() {
  if (!endIfOver()) settleFaints([this] { phase = BattlePhase::Actions; });
}

void BattleRun::endDoubleTurn() {
  if (!endIfOver()) settleFaints([this] { startCommandPhase(); });
}

// --- faints

void BattleRun::settleFaints(Done then) {
  refreshAbsent(*st);
  faints_ = Faints{.done = std::move(then)};
  stepFaints();
}

// Works through the stages Awards, Check and Replace, stopping wherever something has to be shown
// or chosen. The stage lives in faints_, so a callback can simply call this again and it goes on
// where it stopped; once faints_ is reset, such a late call does nothing.
void BattleRun::stepFaints() {
  if (!faints_) return;
  if (faints_->stage == Faints::Awards) {
    for (int position : expAwardOrder(*st)) {
      Gen3Battler& foe = *st->at(position);
      if (foe.expGiven) continue;
      // Set before the award is shown, because the callback enters this loop anew. With fallen
      // foes at 1 and 3 the first pass pays for 1 and returns, the second skips 1 and pays for 3,
      // and the third goes on to Check.
      foe.expGiven = true;
      syncBattlerToParty(*st, foe);
      const auto awards = noExp(*st) ? std::vector<ExpAward>() : awardFoe(game, *st, foe);
      updateSentKivs(*st, foe);
      showAwards(awards, [this] { stepFaints(); });
      return;
    }
    faints_->stage = Faints::Check;
  }
  if (faints_->stage == Faints::Check) {
    const std::string_view result = checkEnd(*adapter);
    if (!result.empty()) {
      // This drops the waiting done as well: once there is a result, neither the next action nor
      // the next turn may follow.
      faints_.reset();
      setLowHpAlarm(false);
      if (result == "win") return win();
      if (result == "lose") return lose();
      if (result == "draw" && st->link)
        endInDraw();
      else
        end(result);
      return;
    }
    faints_->stage = Faints::Replace;
  }
  for (int position : battlerOrder(*st)) {
    if (!st->isPresent(position) || !Adapter::isFainted(st->at(position))) continue;
    const std::vector<int> candidates = replacementCandidates(*st, position);
    if (candidates.empty()) {
      markAbsent(*st, position);
      continue;
    }
    auto come = [this, position](int slot) {
      st->dezToSwitchInto[size_t(position)] = slot;
      sendOut(position, slot, {.reason = "replace"}, [this] {
        if (faints_) faints_->stage = Faints::Awards;  // spikes may have made the newcomer faint
        stepFaints();
      });
    };
    // In a linked battle both sides go through chooseReplacement, which waits for the other
    // machine where needed. Otherwise only spots the player controls are asked, not the foe's or
    // the AI partner's.
    if (isLinked() || (sideOf(position) == Side::Player && controllerOf(*st, position) != Controller::AiPartner))
      return chooseReplacement(position, come);
    std::optional<int> best;
    captureEvents(*adapter, [&] { best = mostSuitableDez(*adapter, position); });
    // The AI's pick counts only if it is a candidate: with candidates 3 and 5 and a pick of 4,
    // slot 3 comes.
    return come(best && std::ranges::find(candidates, *best) != candidates.end() ? *best : candidates.front());
  }
  const Done done = std::move(faints_->done);
  faints_.reset();
  const auto events = captureEvents(*adapter, [&] { afterAction(*adapter); });
  if (!events.empty()) return showEvents(events, done);
  done();
}

// --- switching

void BattleRun::beginDoubleSwitch(const BattleAction& row) {
  const int position = *row.battler;
  const int slot = (row.slot ? row.slot : st->dezToSwitchInto[size_t(position)]).value_or(0);
  const std::vector<int> candidates = switchCandidates(*st, position);
  // Earlier actions of the turn may have changed who can come in, so the slot is checked now; if
  // it doesn't fit, the action is spent and nobody moves.
  if (std::ranges::find(candidates, slot) == candidates.end()) return afterEach();
  show.ui.push(returnText(*st, position));
  const bool players = sideOf(position) == Side::Player;
  // Opponents stand at odd positions against the player's even ones, so a switch at 0 or 2 lets 3
  // and then 1 pursue.
  doubleSwitch_ = DoubleSwitch{.position = position, .slot = slot, .pursuers = players ? std::vector{3, 1} : std::vector{2, 0}};
  stepDoubleSwitch();
}

void BattleRun::stepDoubleSwitch() {
  while (!doubleSwitch_->pursuers.empty()) {
    const int pursuer = doubleSwitch_->pursuers.front();
    doubleSwitch_->pursuers.erase(doubleSwitch_->pursuers.begin());
    const Row row = pursuitRow(pursuer, doubleSwitch_->position);
    if (!row) continue;
    row->done = true;
    return useMove(*st->at(pursuer), st->at(doubleSwitch_->position), *row, true, [this] { stepDoubleSwitch(); });
  }
  const auto [position, slot, pursuers] = *std::exchange(doubleSwitch_, std::nullopt);
  // The pursuit may have knocked out the leaver. Then the switch is off, its stored slot is
  // forgotten, and afterEach settles the faint in the usual way.
  if (Adapter::isFainted(st->at(position))) {
    st->dezToSwitchInto[size_t(position)].reset();
    return afterEach();
  }
  sendOut(position, slot, {.withdraw = true, .noWithdrawMsg = true, .reason = "switch"}, [this] { afterEach(); });
}

// --- the bag, and running

void BattleRun::useDoubleBag(const BattleAction& row) {
  const int item = row.itemId.value_or(0);
  if (!catching::isBall(*st, item)) return useItem(row);
  // A ball is used up and blocked here, and the action ends without a catch attempt.
  removeBall(item);
  st->lastUsedItem = item;
  for (const char* line : {"STRINGID_PLAYERUSEDITEM", "STRINGID_TRAINERBLOCKEDBALL", "STRINGID_DONTBEATHIEF"})
    say(line, {.lastItem = item});
  afterEach();
}

void BattleRun::runFromDouble(const BattleAction& row) {
  if (row.forfeit) return forfeit();
  bool away = false;
  const auto events = captureEvents(*adapter, [&] { away = tryFlee(*adapter, *st->at(*row.battler)); });
  if (away) {
    st->over = true;
    st->result = "run";
    st->endReason = "flee";
  }
  showEvents(events);
}

}  // namespace gen3
