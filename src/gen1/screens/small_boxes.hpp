// Small screens that scripts push: a framed picture, a counter of prizes, a lift under way, a creature changing hands.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct PicBox : Screen {
  PicBox(Game& game, std::string path, std::string words, std::string species = {});  // whose colours it wears
  void enter(Args) override;
  void update(double) override;

 private:
  void paint() override;
  std::string path_, words_, species_;
  bool talking_ = false;
};

// How many of something, and what they cost together.
struct AmountBox : Screen {
  AmountBox(Game& game, int most, std::function<void(int count)> chosen, int price = 0);
  void update(double) override;

 private:
  void paint() override;
  std::function<void(int)> chosen_;
  int count_ = 1, most_, price_;
};

// Prizes for coins, with NO THANKS as the last row. It stays open after a choice: the caller closes it.
struct PrizeCounter : Screen {
  // rows {`name`, `cost`}; onPick(row, place); the place where the cursor begins
  PrizeCounter(Game& game, const Value& rows, Value onPick, Value onCancel, int index);
  void update(double) override;

 private:
  void paint() override;
  std::vector<Value> rows_;
  Value onPick_, onCancel_;
  int index_;
};

// A lift under way: the map shakes.
struct ElevatorShake : Screen {
  static constexpr int LEAD_IN = 12;
  ElevatorShake(Game& game, const Value& overworld, int leadIn, Value done);
  void enter(Args) override;
  void exit() override;
  void update(double) override;

 private:
  void scroll(int px);
  Ref<Object> player_;  // the view follows it
  double y_ = 0;
  int leadIn_, step_ = 0;
  render::SoundHandle chime_;
};

// A goodbye, two balls that pass each other, a welcome.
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
  size_t top_ = 0;  // the first that shows
};

}  // namespace gen1
