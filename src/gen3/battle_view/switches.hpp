// `SwitchShow`: shows switches: one creature returns to its ball, another comes out. Also slides a trainer back into the picture.
#pragma once

#include "gen3/battle/engine.hpp"
#include "gen3/battle_view/intro_sendout.hpp"

namespace gen3 {

class SwitchShow final : public SwitchSeq {
 public:
  // `quiet` makes the switch in a headless battle; `events` shows what happens to the creature that came in.
  SwitchShow(Game& game, BattleScreen& screen, AnimHost& host, SendOut& out, SwitchSeq& quiet, AnimSeq& events)
      : game_(game), screen_(screen), host_(host), sendOut_(out), quiet_(quiet), events_(events) {}

  bool beginSwitch(Adapter& adapter, int position, int slot, Options options) override;
  bool beginShiftSwitch(Adapter& adapter, int playerSlot, int enemySlot, Options options) override;
  bool beginEventSwitchIn(Adapter& adapter, int position, Options options) override;
  bool beginTrainerSlideIn(Adapter& adapter, Options options) override;
  bool beginCatchTutorialThrow(Adapter& adapter, Options options) override;
  bool update() override;
  bool busy() const override { return flow_.busy(); }
  void reset() override;

 private:
  bool begin(Adapter& adapter, Options options, std::function<void()> flow);

  // --- each waits until it is over
  void say(const std::string& text);
  void withdrawCreature(int position);
  void sendIn(int position, int slot, const SwitchOptions& how, bool anotherComes = false);
  void showArrival(int position);
  void present(const std::vector<BattleEvent>& events);
  void slideTrainerIn(int picture);
  void slideTrainerOut();

  Game& game_;
  BattleScreen& screen_;
  AnimHost& host_;
  SendOut& sendOut_;
  SwitchSeq& quiet_;
  AnimSeq& events_;
  Adapter* adapter_ = nullptr;
  Options options_;
  ShowFlow flow_;  // declared last: its fiber uses the other members
};

}  // namespace gen3
