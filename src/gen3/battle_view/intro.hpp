// `IntroShow`: a battle opens. The landscape scrolls by, both sides slide in, trays of balls show how many creatures each has, and the
// first ones come out with a cry.
#pragma once

#include "gen3/battle_view/intro_opening.hpp"
#include "gen3/battle_view/intro_sendout.hpp"
#include "gen3/battle_view/party_trays.hpp"

namespace gen3 {

class IntroShow final : public IntroSeq {
 public:
  using Country = std::function<std::string_view()>;  // the name of the landscape's picture
  IntroShow(Game& game, AnimHost& host, AnimLauncher& launcher, SendOut& out, Country country)
      : game_(game), host_(host), launcher_(launcher), out_(out), trays_(game, host.vm), country_(std::move(country)) {}

  bool begin(Gen3BattleState& st) override;
  bool update() override { return flow_.step(); }
  bool busy() const override { return flow_.busy(); }
  void reset() override;

 private:
  using Positions = SendOut::Positions;
  void park();
  void parkTrainers();
  int trainerPic(int gender) const;

  // --- each waits until it is over
  void play();
  void slideIn();
  void showWild();
  void unveil();
  void showTrainers();
  void sendFoes();
  void sendOwn();

  BattleStage& stage() { return host_.vm.stage; }

  Game& game_;
  AnimHost& host_;
  AnimLauncher& launcher_;
  SendOut& out_;
  PartyTrays trays_;
  Country country_;
  Gen3BattleState* st_ = nullptr;
  std::optional<opening::Entry> entry_;
  ShowFlow flow_;  // declared last: its fiber uses the other members
};

}  // namespace gen3
