// `CatchShow`: shows a thrown ball, whether it holds, and the messages after it.
#pragma once

#include "gen3/battle_view/battle_screen.hpp"
#include "gen3/battle_view/show_flow.hpp"
#include "gen3/battle_view/thrown_ball.hpp"

namespace gen3 {

class CatchShow final : public CatchSeq {
 public:
  // `quiet`: does the same in a headless battle.
  CatchShow(Game& game, BattleScreen& screen, AnimHost& host, const BattlerPics& pics, CatchSeq& quiet)
      : game_(game), screen_(screen), host_(host), pics_(pics), quiet_(quiet) {}

  bool begin(Adapter& adapter, const Throw& thrown, Say say) override;
  bool update() override { return flow_.step(); }
  bool busy() const override { return flow_.busy(); }
  void reset() override;
  AnimVm::IsBallFlying throwForScript(bool byTrainer);  // for an animation's script, whose `AnimCtx` says how the throw ends

 private:
  void play(Gen3BattleState& st, const Throw& thrown);
  std::weak_ptr<const ThrownBall> throwBall(const Gen3BattleState& st, ThrownBall::Throw how);  // the host steps it; it may outlive this
  void showCaught(Gen3BattleState& st, const Throw& thrown, const BattleTextFill& fill);
  void waitUntilRead() const;

  Game& game_;
  BattleScreen& screen_;
  AnimHost& host_;
  const BattlerPics& pics_;
  CatchSeq& quiet_;
  Say say_;
  std::shared_ptr<bool> fanfareOver_;  // true once the fanfare is over
  ShowFlow flow_;                      // declared last: its fiber uses the other members
};

}  // namespace gen3
