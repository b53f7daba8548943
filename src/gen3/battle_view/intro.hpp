// `IntroShow`: a battle opens. The landscape scrolls by, both sides slide in, trays of balls show how many creatures each has, and the
// first ones come out with a cry.
#pragma once

#include "gen3/battle_view/intro_opening.hpp"
#include "gen3/battle_view/intro_sendout.hpp"
#include "gen3/battle_view/party_trays.hpp"

namespace gen3 {

class IntroShow final : public IntroSeq {
 public:
  using LandscapeName = std::function<std::string_view()>;  // the name of the landscape's picture
  IntroShow(Game& game, AnimHost& host, AnimLauncher& launcher, SendOut& out, LandscapeName country)
      : game_(game), host_(host), launcher_(launcher), sendOut_(out), trays_(game, host.vm), landscapeName_(std::move(country)) {}

  bool begin(Gen3BattleState& st) override;
  bool update() override { return flow_.step(); }
  bool busy() const override { return flow_.busy(); }
  void reset() override;

 private:
  using Positions = SendOut::Positions;
  void placeOutside();
  void placeTrainersOutside();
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
  SendOut& sendOut_;
  PartyTrays trays_;
  LandscapeName landscapeName_;
  Gen3BattleState* st_ = nullptr;
  std::optional<opening::Entry> entry_;
  ShowFlow flow_;  // declared last: its fiber uses the other members
};

}  // namespace gen3
