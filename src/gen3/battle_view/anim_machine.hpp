// `AnimVm`: the machine that runs an animation's script, with what its sprites and tasks may read and write of it.
#pragma once

#include "base/random.hpp"
#include "gen3/battle_view/anim_records.hpp"

namespace gen3 {

struct AnimCtx {  // of the move that is shown
  int moveDmg = 0, movePower = 0, friendship = 0, weather = 0, furyCutter = 0, turn = 0, animArg = 0;
  bool catchTutorial = false, isContest = false;
};

struct AnimVm {
  static constexpr int WAIT_CAP = 900;  // polls: no wait is longer

  AnimSprites& sprites;
  AnimTasks& tasks;
  std::array<BattlerPresent, 4>& present;
  BattleStage& stage;
  Random& chance;  // for what only shows

  bool active = false, headless = false, isReversed = false, statusAnimActive = false;
  std::array<int16_t, 16> args{};  // the first eight are the script's; a task leaves its answer in the eighth
  int attacker = 0, target = 1;    // positions
  std::array<int, 4> species{};    // as they show
  AnimCtx ctx;
  int bg3X = 0, bg3Y = 0, animCustomPanning = 0;
  std::optional<int> animBg;
  std::optional<Blend> animBgBlend, bgBlend;
  std::optional<std::pair<int, int>> bldAlpha;  // sixteenths of what is half seen, and of what lies below
  std::map<std::string_view, Blend> tagBlend;

  std::vector<std::function<void(AnimVm&)>> onReset;  // of the layers of effects
  std::vector<std::function<void(AnimVm&)>> hooks;    // before the sprites of each frame; the last one first
};

using SpriteCallback = void (*)(AnimSprite&, AnimVm&);
using TaskFunc = void (*)(AnimTask&, AnimVm&);
struct AnimNames {  // a batch brings two tables; a later one wins
  std::map<std::string_view, SpriteCallback> callbacks;
  std::map<std::string_view, TaskFunc> tasks;
};

}  // namespace gen3
