// `AnimHost`: everything that moves in a battle while its rules wait: HP bars, battlers that sink or blink, and the machine that plays
// animations.
#pragma once

#include "gen3/battle/presentation.hpp"
#include "gen3/battle_view/ball_open.hpp"
#include "gen3/session/frame_tasks.hpp"

namespace gen3 {

class AnimHost final : public BattleAnim {
 public:
  AnimHost(AnimVm& vm, FrameTasks& tasks, const Kivvet& kivvet) : vm(vm), tasks_(tasks), kivvet_(kivvet) { vm.balls = &balls; }

  void reset(bool headless, bool isDouble) override;
  void update(double dt) override;
  bool busy() override { return !vm.headless && (hpTween_ || expTween_ || stageTweens_ || vm.active); }

  std::optional<Bar> shownHp(int position) override;
  void syncDisplayFromState(const Gen3BattleState& st) override;
  void resetForNewcomer(const Gen3BattleState& st, int position);  // another battler has taken the position; it is still hidden
  void tweenHp(int position, int from, int to, int maxHp, Done done) override;
  void tweenExp(int position, double from, double to, int level, Done done) override;
  void faintDez(int position, Done done) override;
  void blinkDez(int position, Done done);
  void setSubstitute(int position, bool on);

  // Calls `step` in each of `frames` frames; the battle waits for it. `u` ends at 1; `frame` counts from 1, and is 0 in a headless battle.
  void tweenStage(int frames, std::function<void(double u, int frame)> step, Done done);

  AnimVm& vm;
  BallOpen balls{vm};
  std::function<void()> onBattleStart;  // called before each battle that is not headless

 private:
  int startTween(int frames, std::function<void(double u, int frame)> step, Done done);
  void syncDisplay(const Gen3BattleState& st, int position);

  FrameTasks& tasks_;
  const Kivvet& kivvet_;
  std::vector<int> running_;
  int hpTween_ = 0, expTween_ = 0, stageTweens_ = 0;  // the newest task of each bar, 0: it stands still; the number of running stages
};

}  // namespace gen3
