/*
 * Plays switches as scripts on a fiber. The public `begin…` methods store adapter and options and
 * hand a body to `flow_`; `update` then resumes it once per call until it ends, and calls `done`.
 * The helpers further down pause that fiber, so they belong inside a body. In a headless battle
 * the call goes to `quiet_` instead and no flow begins here.
 */
#include "gen3/battle_view/switches.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/battle/battle_lines.hpp"

namespace gen3 {

// How long an event's message stays when the event names no wait of its own.
static constexpr int READ = 64;

bool SwitchShow::begin(Adapter& adapter, Options options, std::function<void()> flow) {
  // A flow that still runs is dropped without its `done` being called. The members are set before
  // the fiber is made, because the body reads them.
  reset();
  adapter_ = &adapter;
  options_ = std::move(options);
  flow_.begin(std::move(flow));
  return true;
}

void SwitchShow::reset() {
  flow_.drop();
  options_ = {};
  adapter_ = nullptr;
}

bool SwitchShow::update() {
  if (!flow_.step()) return false;
  // Nothing was begun, or `reset` came in between: there is no `done` to call.
  if (!adapter_) return true;
  stampSwitchIn(adapter_->st);
  // The options are emptied before `done` runs. Emptied afterwards, they would take the options of
  // a switch begun by `done` with them.
  const Done done = std::exchange(options_, {}).done;
  if (done) done();  // it may begin the next switch
  return true;
}

// --- entry points

bool SwitchShow::beginSwitch(Adapter& adapter, int position, int slot, Options options) {
  if (host_.vm.headless) return quiet_.beginSwitch(adapter, position, slot, std::move(options));
  // This and the next lines read `options` before it is moved away, and the farewell needs the
  // state in which the old creature still stands at `position`.
  const bool leaves = options.withdraw;
  const std::string farewell = leaves && !options.noWithdrawMsg ? returnText(adapter.st, position) : std::string();
  // A given reason wins. Without one, a creature that is called back makes it "switch", an empty
  // place "replace".
  const std::string reason(!options.reason.empty() ? options.reason : leaves ? "switch" : "replace");
  const SwitchOptions how{.batonPass = options.batonPass, .reason = reason};
  return begin(adapter, std::move(options), [this, position, slot, leaves, farewell, how] {
    say(farewell);
    if (leaves) withdrawCreature(position);
    sendIn(position, slot, how);
  });
}

bool SwitchShow::beginShiftSwitch(Adapter& adapter, int playerSlot, int enemySlot, Options options) {
  if (host_.vm.headless) return quiet_.beginShiftSwitch(adapter, playerSlot, enemySlot, std::move(options));
  return begin(adapter, std::move(options), [this, playerSlot, enemySlot, farewell = returnText(adapter.st, 0)] {
    say(farewell);
    withdrawCreature(0);
    // The last argument tells `entryEvents` that another newcomer follows, here the foe's at
    // position 1.
    sendIn(0, playerSlot, {.reason = "shift"}, true);
    sendIn(1, enemySlot, {.reason = "shift"});
  });
}

bool SwitchShow::beginEventSwitchIn(Adapter& adapter, int position, Options options) {
  if (host_.vm.headless) return quiet_.beginEventSwitchIn(adapter, position, std::move(options));
  // Makes no exchange: the state must already hold the creature at `position`, since `showArrival`
  // dereferences it.
  return begin(adapter, std::move(options), [this, position] { showArrival(position); });
}

bool SwitchShow::beginTrainerSlideIn(Adapter& adapter, Options options) {
  if (host_.vm.headless) return quiet_.beginTrainerSlideIn(adapter, std::move(options));
  return begin(adapter, std::move(options), [this] {
    // The picture in the options goes before the one in the battle state; 0 if neither is there.
    slideTrainerIn(options_.picId.value_or(adapter_->st.trainerPicId.value_or(0)));
    say(options_.loseText);
    if (!options_.trainerB) return;
    slideTrainerOut();
    slideTrainerIn(options_.trainerB->pic.value_or(0));
  });
}

bool SwitchShow::beginCatchTutorialThrow(Adapter& adapter, Options options) {
  if (host_.vm.headless) return quiet_.beginCatchTutorialThrow(adapter, std::move(options));
  return begin(adapter, std::move(options), [this, farewell = returnText(adapter.st, 0)] {
    constexpr int FRAMES = 48;
    constexpr float AWAY = -96;
    say(farewell);
    withdrawCreature(0);
    BattleStage::Trainer& player = host_.vm.stage.player;
    player.gender = options_.backPic.value_or(player.gender);
    player.visible = true;
    player.frame = 0;
    player.ox = AWAY;
    sendOut_.animate(FRAMES, [this](double u, int) { host_.vm.stage.player.ox = AWAY * float(1 - u); });
    say(lineOf(adapter_->st, "STRINGID_YOUTHROWABALLNOWRIGHT"));
  });
}

// --- creatures

void SwitchShow::say(const std::string& text) {
  if (options_.say && !text.empty()) {
    options_.say(text, {});
    sendOut_.waitUntilRead();
  }
}

void SwitchShow::withdrawCreature(int position) {
  constexpr int SHRINKS = 12;
  host_.vm.stage.healthbox[size_t(position)].visible = false;
  if (game_.audio && !host_.vm.headless) game_.audio->playSe("SE_BALL_OPEN");
  // The scale stops at .01 and does not reach zero. Afterwards it returns to 1 while the creature
  // is hidden, so that the next one here does not start tiny.
  sendOut_.animate(SHRINKS, [this, position](double u, int) { host_.vm.present[size_t(position)].scale = std::max(float(1 - u), .01f); });
  BattlerPresent& who = host_.vm.present[size_t(position)];
  who.visible = false;
  who.scale = 1;
}

void SwitchShow::sendIn(int position, int slot, const SwitchOptions& how, bool anotherComes) {
  // From here on the state holds the newcomer, so farewells must be made earlier. If no exchange
  // comes about, nothing is shown.
  Gen3Battler* newcomer = exchange(*adapter_, position, slot, how);
  if (!newcomer) return;
  host_.resetForNewcomer(adapter_->st, position);
  host_.syncDisplayFromState(adapter_->st);
  sendOut_.sayAlong(switchInText(adapter_->st, position));
  showArrival(position);
  // `entryEvents` is called only after the arrival has been shown, so its messages follow the
  // creature's entry.
  present(entryEvents(*adapter_, *newcomer, how, anotherComes));
}

void SwitchShow::showArrival(int position) {
  constexpr int LIES = 16, BOX_FRAMES = 20;
  // Odd positions are the foe's: their ball is laid down and lies for 16 frames, while the
  // player's is thrown.
  if (position % 2) {
    sendOut_.layBalls({position});
    sendOut_.pause(LIES);
  } else {
    sendOut_.throwBalls({position});
  }
  sendOut_.openBalls({position});
  sendOut_.emerge({position});
  const Gen3BattleState& st = adapter_->st;
  sendOut_.motions.start(st, position);
  sendOut_.cry(position, SendOut::releaseCryMode(*st.at(position)));
  sendOut_.waitFor(sendOut_.sparkle({position}));
  sendOut_.waitForCry();
  sendOut_.awaitMotions({position});
  sendOut_.slideBoxes({position}, BOX_FRAMES);
}

void SwitchShow::present(const std::vector<BattleEvent>& events) {
  if (events.empty()) return;
  events_.beginEvents(events,
                      [this](const std::string& text, const SayOptions& how) { screen_.pushTimed(text, how.wait.value_or(READ), {}); });
  ShowFlow::until([this] { return events_.update(); });
}

// --- trainers

void SwitchShow::slideTrainerIn(int picture) {
  constexpr int FRAMES = 35;
  constexpr float AWAY = 240;
  // Both foe positions are cleared, in a single battle too, to make room for the trainer.
  for (size_t position : {1, 3}) host_.vm.present[position].visible = host_.vm.stage.healthbox[position].visible = false;
  host_.vm.stage.enemy = {.visible = true, .ox = AWAY, .picId = picture};
  sendOut_.animate(FRAMES, [this](double u, int) { host_.vm.stage.enemy.ox = AWAY * float(1 - u); });
}

void SwitchShow::slideTrainerOut() {
  constexpr int FRAMES = 35;
  constexpr float AWAY = 104;
  sendOut_.animate(FRAMES, [this](double u, int) { host_.vm.stage.enemy.ox = AWAY * float(u); });
  // Clears the whole trainer, offset included, so the next one starts afresh.
  host_.vm.stage.enemy = {};
}

}  // namespace gen3
