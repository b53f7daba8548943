// `CatchShow`: a ball is thrown, and one sees whether it holds.
#pragma once

#include "gen3/battle_view/battle_screen.hpp"
#include "gen3/battle_view/show_flow.hpp"
#include "gen3/battle_view/thrown_ball.hpp"

namespace gen3 {

class CatchShow final : public CatchSeq {
 public:
  // `told`: what happens where nobody watches.
  CatchShow(Game& game, BattleScreen& screen, AnimHost& host, const BattlerPics& pics, CatchSeq& told)
      : game_(game), screen_(screen), host_(host), pics_(pics), told_(told) {}

  bool begin(Adapter& adapter, const Throw& thrown, Say say) override;
  bool update() override { return flow_.step(); }
  bool busy() const override { return flow_.busy(); }
  void reset() override;
  AnimVm::OnItsWay throwForScript(bool byTrainer);  // of an animation: how it ends stands there

 private:
  void play(Gen3BattleState& st, const Throw& thrown);
  std::weak_ptr<const ThrownBall> throwBall(const Gen3BattleState& st, ThrownBall::Throw how);  // the host steps it; it may outlive this
  void keep(Gen3BattleState& st, const Throw& thrown, const BattleTextFill& fill);
  void waitUntilRead() const;

  Game& game_;
  BattleScreen& screen_;
  AnimHost& host_;
  const BattlerPics& pics_;
  CatchSeq& told_;
  Say say_;
  std::shared_ptr<bool> celebrated_;  // the fanfare is over
  ShowFlow flow_;                     // the last member: what stands on it uses the others
};

}  // namespace gen3
