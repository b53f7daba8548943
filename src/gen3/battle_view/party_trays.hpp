// `PartyTrays`: the trays of six small balls that show each trainer's party before a battle, and its condition. They slide in by themselves
// while messages go on.
#pragma once

#include "gen3/battle/state.hpp"
#include "gen3/battle_view/anim_machine.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

class PartyTrays {
 public:
  using Looks = std::array<SmallBall, 6>;
  static Looks looksOf(const Gen3BattleState& st, Side side);

  PartyTrays(Game& game, AnimVm& vm) : game_(game), vm_(vm) {}
  ~PartyTrays() { reset(); }
  void show(Side side, const Looks& looks, int delay = 0);
  void hide(Side side);  // from wherever it is
  // Trays stay as they are.
  void reset() {
    cancel(Side::Player);
    cancel(Side::Enemy);
  }

 private:
  BattleStage::PartyBar& tray(Side side) { return side == Side::Enemy ? vm_.stage.enemyBar : vm_.stage.playerBar; }
  void cancel(Side side);
  void run(Side side, int frames, std::function<void(int frame)> step);
  void enter(Side side, int frame);
  void sound(const char* effect, int pan) const;

  Game& game_;
  AnimVm& vm_;
  std::array<int, 2> tasks_{};  // by side; 0: none yet
};

}  // namespace gen3
