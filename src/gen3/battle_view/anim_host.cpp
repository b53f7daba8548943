/*
 * Moves what the battle shows, frame by frame, while the rules wait for the callback that ends
 * each movement. Bars, fainting and blinking run as tweens on the shared frame tasks, and scripts
 * run on the animation machine that `update` drives. Three counters tell `busy` whether a tween is
 * still under way. In a headless battle the tweens jump to their end and call `done` at once, so
 * the rules take the same path without any frames.
 */
#include "gen3/battle_view/anim_host.hpp"

#include "gen3/battle/state.hpp"

namespace gen3 {

void AnimHost::reset(bool headless, bool isDouble) {
  // Running tweens are cancelled before the battlers are rebuilt, because their steps write into
  // them.
  for (int id : running_) tasks_.cancel(id);
  running_.clear();
  hpTween_ = expTween_ = stageTweens_ = 0;
  vm.headless = headless;
  vm.places.isDouble = isDouble;
  for (size_t i = 0; i < 4; ++i) {
    // Rebuilding in place gives every field its default while the battler keeps its address. In a
    // visible battle all battlers start hidden, in a headless one shown.
    std::destroy_at(&vm.present[i]);
    std::construct_at(&vm.present[i])->id = int(i);
    vm.present[i].visible = headless;
  }
  vm.stage = {};
  if (headless) {
    vm.stage.slide = 1;
    vm.stage.slideDone = true;
  }
  for (auto& box : vm.stage.healthbox) box.visible = headless;
  vm.bgBlend.reset();
  vm.bgPalAffine.reset();
  vm.reset();
  balls.reset();
  if (!headless && onBattleStart) onBattleStart();
}

// One call is one frame; the time that has passed is not used.
void AnimHost::update(double) {
  if (vm.headless) return;
  vm.update();
  balls.tick();
  if (!vm.active)
    for (BattlerPresent& who : vm.present) who.statMask.reset();
}

// --- tweens

int AnimHost::startTween(int frames, std::function<void(double, int)> step, Done done) {
  // The end callback is built before the task has a number, so both share a cell that is filled in
  // afterwards.
  auto id = std::make_shared<int>();
  *id = tasks_
            .tween(
                frames, [step = std::move(step)](double u, const FrameTasks::Task& task) { step(u, task.frames); },
                [this, id, done = std::move(done)] {
                  // The number goes first, so that a `reset` from within `done` does not cancel a
                  // task that has ended.
                  std::erase(running_, *id);
                  call(done);
                })
            ->id;
  running_.push_back(*id);
  return *id;
}

void AnimHost::tweenStage(int frames, std::function<void(double, int)> step, Done done) {
  if (vm.headless) {
    // One step with `u` at 1 leaves the end state behind.
    step(1, 0);
    return call(done);
  }
  ++stageTweens_;
  startTween(frames, std::move(step), [this, done = std::move(done)] {
    // The count drops before `done`, so `busy` no longer includes this tween when the next thing
    // starts.
    --stageTweens_;
    call(done);
  });
}

void AnimHost::tweenHp(int position, int from, int to, int maxHp, Done done) {
  BattlerPresent& who = vm.present[size_t(position)];
  maxHp = std::max(maxHp, 1);
  who.displayMaxHp = maxHp;
  who.displayHp = float(vm.headless ? to : from);
  if (vm.headless) return call(done);
  // Large bars move by several points a frame. Of 96 HP, a loss of 48 takes 48 / 2 + 4 = 28
  // frames; a loss of all 96 would take 52 and is held at 40.
  const int frames = std::clamp(int(std::abs(to - from) / std::max(1., maxHp / 48.)) + 4, 4, 40);
  auto mine = std::make_shared<int>();
  hpTween_ = *mine = startTween(
      frames, [&who, from, to](double u, int) { who.displayHp = float(from + (to - from) * u); },
      [this, mine, done = std::move(done)] {
        // A newer tween may have put its number here; clearing that would let the battle go on
        // while its bar still moves.
        if (hpTween_ == *mine) hpTween_ = 0;
        call(done);
      });
}

void AnimHost::tweenExp(int position, double from, double to, int level, Done done) {
  constexpr int LEAD_IN = 13, FULL = 64;
  BattlerPresent& who = vm.present[size_t(position)];
  from = std::clamp(from, 0., 1.);
  to = std::clamp(to, 0., 1.);
  who.displayLevel = level;
  who.displayExp = float(vm.headless ? to : from);
  if (vm.headless) return call(done);
  // One frame for each 64th of the bar, after a lead-in in which it stands still: from 0.25 to
  // 0.75 it takes 13 + 32 frames and passes 0.5 in frame 29.
  const int fill = std::max(int(std::lround(std::abs(to - from) * FULL)), 1);
  auto mine = std::make_shared<int>();
  expTween_ = *mine = startTween(
      LEAD_IN + fill,
      [&who, from, to, fill](double, int frame) {
        who.displayExp = float(from + (to - from) * std::clamp(double(frame - LEAD_IN) / fill, 0., 1.));
      },
      [this, mine, done = std::move(done)] {
        if (expTween_ == *mine) expTween_ = 0;
        call(done);
      });
}

void AnimHost::faintDez(int position, Done done) {
  BattlerPresent& who = vm.present[size_t(position)];
  for (size_t i = 0; i < vm.sprites.size(); ++i)
    if (AnimSprite& s = vm.sprites[i]; s.active && vm.at(s.host) == position) vm.sprites.release(s);
  if (!vm.headless) vm.play("SE_FAINT", 0);
  const float start = who.oy;
  const bool foe = position % 2;
  // Frames needed to sink out of the picture at 5 pixels each: with the centre at 80 it is 116 / 5
  // = 23. A foe instead sinks 64 pixels in steps of 8.
  const int fall = (160 - vm.places.center(position).y + 32 + 4) / 5;
  tweenStage(
      foe ? 16 : std::max(16, fall + 2),
      [&who, start, foe](double u, int frame) { who.oy = start + float(foe ? 8 * int(u * 8) : 5 * frame); },
      [this, &who, position, done = std::move(done)] {
        who.visible = false;
        // The offset goes back only once the battler is hidden, ready for the next one in this
        // position.
        who.oy = 0;
        vm.stage.healthbox[size_t(position)].visible = false;
        call(done);
      });
}

void AnimHost::blinkDez(int position, Done done) {
  BattlerPresent& who = vm.present[size_t(position)];
  if (!who.visible || vm.headless) return call(done);
  // Hidden in frames 1 to 4, shown in 5 to 8, and so on; frames 29 to 32 are shown, so the
  // blinking ends with the battler in view.
  tweenStage(
      32, [&who](double, int frame) { who.blinkHidden = (frame - 1) / 4 % 2 == 0; }, std::move(done));
}

void AnimHost::setSubstitute(int position, bool on) {
  BattlerPresent& who = vm.present[size_t(position)];
  who.substitute = on;
  who.substituteY.reset();
  if (on) who.substituteY = float(vm.places.center(position).y + (position % 2 ? 16 : 17));
}

std::optional<BattleAnim::Bar> AnimHost::shownHp(int position) {
  const BattlerPresent& who = vm.present[size_t(position)];
  if (!who.displayHp) return {};
  return Bar{int(*who.displayHp), who.displayMaxHp.value_or(1)};
}

void AnimHost::syncDisplayFromState(const Gen3BattleState& st) {
  for (int position = 0; position < (st.isDouble ? 4 : 2); ++position) syncDisplay(st, position);
}

void AnimHost::syncDisplay(const Gen3BattleState& st, int position) {
  const Gen3Battler* battler = st.at(position);
  // With nobody in the position, the last values stay on display.
  if (!battler || !battler->dez) return;
  const Creature& dez = *battler->dez;
  BattlerPresent& who = vm.present[size_t(position)];
  who.displayHp = float(dez.hpLeft());
  who.displayMaxHp = std::max(dez.maxHp, 1);
  who.displayLevel = std::max(dez.level, 1);
  who.displayStatus = std::string(battler->status);
  who.displayExp = float(Experience::progress(kivvet_, dez));
}

// Drops what belonged to the one before, such as a changed form or a substitute, and then takes
// the bars from the state without a tween.
void AnimHost::resetForNewcomer(const Gen3BattleState& st, int position) {
  BattlerPresent& who = vm.present[size_t(position)];
  who.shown = nullptr;
  who.weatherFormDez = nullptr;
  who.weatherForm.reset();
  who.transformSpecies.reset();
  who.switchedOut = false;
  setSubstitute(position, false);
  syncDisplay(st, position);
}

}  // namespace gen3
