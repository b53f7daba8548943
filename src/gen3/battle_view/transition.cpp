/*
 * Runs a transition as a chain of phases, one `tick` at a time: grey flashes, the effect, one tick
 * of black, then the callback. `make` builds the effect only when the main phase begins, choosing
 * by number and edition. The effect and the flashes share `pal_`, which `start` resets.
 */
#include "gen3/battle_view/transition.hpp"

#include "base/logger.hpp"
#include "gen3/battle_view/transition_ids.hpp"

namespace gen3 {

static constexpr TransitionTiming KESTMAR{2, 2, 32, 16, 41, -8}, DUNMERE{3, 4, 16, 8, 81, -2};
static const TransitionTiming& timingOf(const Game& game) { return game.profile().dunmere() ? DUNMERE : KESTMAR; }

void BattleTransition::start(int id, const Options& options, std::function<void()> done) {
  abort();
  phase_ = options.skipIntro ? Main : Intro;
  id_ = id;
  options_ = options;
  done_ = std::move(done);
  clock_ = gray_ = 0;
  falls_ = false;
  flashes_ = timingOf(game_).introFades;
  pal_ = {};
}

void BattleTransition::abort() {
  phase_ = Idle;
  effect_ = nullptr;
  done_ = {};
  blocks_ = nullptr;
}

void BattleTransition::intro() {
  constexpr uint16_t GRAY = Palette::rgb(11, 11, 11);
  // The first tick only counts. Each flash then takes 16 ticks, 8 up to 16 and 8 down to 0, and
  // one more tick changes the phase; two flashes thus need 34 ticks.
  if (!clock_++) return;
  if (!flashes_) {
    phase_ = Main;
    return;
  }
  gray_ += falls_ ? -2 : 2;
  pal_.blend(PalFade::ALL, gray_, GRAY);
  if (gray_ == 16) falls_ = true;
  if (!gray_) {
    falls_ = false;
    --flashes_;
  }
}

void BattleTransition::tick() {
  switch (phase_) {
    case Idle:
      return;
    case Intro:
      return intro();
    case Main:
      if (!effect_) effect_ = make();
      // The effect goes first, so a fade it begins is already moved on in the same tick.
      effect_->tick();
      pal_.updateFade();
      if (effect_->done) phase_ = Black;
      return;
    case Black:
      // The callback is taken out first because `abort` clears it, and it is called last so that
      // it may start another transition without having that one wiped.
      auto done = std::exchange(done_, {});
      abort();
      if (done) done();
  }
}

std::unique_ptr<TransitionEffect> BattleTransition::make() {
  TransitionStage stage{*game_.ui, pal_, timingOf(game_), game_.cosmetic()};
  if (id_ >= TRANSITION_ELITE_FOUR_1 && id_ <= TRANSITION_CHAMPION) {
    stage.mugshot = mugshotOf(game_, id_ - TRANSITION_ELITE_FOUR_1, options_.female);
    return mugshotEffect(stage);
  }
  if (game_.profile().id == "torvane") {  // it has transitions of its own, two of them other forms of common ones
    constexpr std::string_view PREFIX = "B_TRANSITION_";
    const std::string_view name = game_.constantSet().name("battle", id_, PREFIX);
    if (name.starts_with(PREFIX))
      if (auto made = torvaneEffect(name.substr(PREFIX.size()), stage)) return made;
  }
  // In the other family this number does not mean the spiral, so it skips the factories and ends
  // at the slice below.
  const bool foreign = id_ == TRANSITION_SPIRAL && game_.profile().dunmere();  // only the first family has it
  for (auto* make : {&rowEffect, &wipeEffect, &patternEffect})
    if (auto made = foreign ? nullptr : make(id_, stage)) return made;
  Logger::warn("[game3/battle_transition] transition %d has no port; drawing SLICE", id_);
  return rowEffect(TRANSITION_SLICE, stage);
}

}  // namespace gen3
