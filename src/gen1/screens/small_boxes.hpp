// Small screens that scripts push: a framed picture, a counter of prizes, a lift under way, a creature changing hands.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct PicBox : Screen {
  PicBox(Game& game, std::string path, std::string words);
  void enter(Args) override;
  void update(double) override;

 private:
  void paint() override;
  std::string path_, words_;
  bool talking_ = false;
};

// Two cries and two pictures that pass each other.
struct TradeExchange : Screen {
  TradeExchange(Game& game, Ref<Creature> given, Ref<Creature> received, Value done);
  void update(double) override;

 private:
  void paint() override;
  Ref<Creature> given_, received_;
  int step_ = 0;
};

// What a loaded save had to leave behind, and what happened to its mods.
struct QuarantineReport : Screen {
  QuarantineReport(Game& game, const Value& report);
  void update(double) override;

 private:
  void paint() override;
  std::vector<std::string> lines_;
};

}  // namespace gen1
