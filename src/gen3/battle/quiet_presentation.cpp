#include "gen3/battle/quiet_presentation.hpp"

namespace gen3 {

void QuietPresentation::Ui::push(const std::string& text, Done then) {
  if (!text.empty()) log.push_back(text);
  if (then) read.push_back(std::move(then));
}

// Whoever has read a line may say the next one.
bool QuietPresentation::Ui::pump() {
  while (!read.empty())
    for (Done& then : std::exchange(read, {})) then();
  return true;
}

void QuietPresentation::Ui::reset(bool) {
  log.clear();
  read.clear();
  mode = Mode::None;
  pendingCommand = selCmd = nullptr;
}

void QuietPresentation::Events::beginEvents(const std::vector<BattleEvent>& events, Say say) {
  for (const BattleEvent& event : events)
    if (event.kind == BattleEvent::Kind::Msg && say) say(event.text, {.wait = event.wait, .id = event.id});
}

bool QuietPresentation::Switches::finish(const Options& options) {
  if (options.done) options.done();
  return false;
}

static void change(Adapter& adapter, int position, int slot, const SwitchOptions& how, bool anotherComes = false) {
  if (Gen3Battler* newcomer = performSwitch(adapter, position, slot, how))
    switchInEffects(adapter, *newcomer, {.spikes = true, .deferIntimidate = anotherComes});
}

bool QuietPresentation::Switches::beginSwitch(Adapter& adapter, int position, int slot, Options options) {
  if (options.reason.empty()) options.reason = options.withdraw ? "switch" : "replace";
  change(adapter, position, slot, {.batonPass = options.batonPass, .reason = std::string(options.reason)});
  return finish(options);
}

bool QuietPresentation::Switches::beginShiftSwitch(Adapter& adapter, int playerSlot, int enemySlot, Options options) {
  change(adapter, 0, playerSlot, {.reason = "shift"}, true);
  change(adapter, 1, enemySlot, {.reason = "shift"});
  return finish(options);
}

bool QuietPresentation::Catching::begin(Adapter&, const Throw& thrown, Say) {
  result = thrown.caught && !thrown.ghostDodge ? "catch" : "fail_catch";
  return false;
}

bool QuietPresentation::Exp::begin(Gen3BattleState&, const std::vector<ExpAward>& awards, Say) {
  leveled.clear();
  for (const ExpAward& award : awards)
    if (!award.result.levels.empty()) leveled.push_back(award.partyIndex);
  return false;
}

bool QuietPresentation::Evo::begin(std::vector<Evolution::Pending> pending, Say, Done done) {
  for (const Evolution::Pending& one : pending) rules.apply(one.dez, one.toSpecies);
  if (done) done();
  return false;
}

}  // namespace gen3
