// Small screens that scripts push: a framed picture, a counter of prizes, a moving lift, a trade.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct PicBox : Screen {
  PicBox(Game& game, std::string path, std::string words, std::string species = {});  // `species`: whose palette the picture uses
  void enter(Args) override;
  void update(double) override;

 private:
  void paint() override;
  std::string path_, words_, species_;
  bool talking_ = false;
};

// Asks for a number of items, and shows their total price.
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

// Shakes the map while a lift moves.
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

// A trade: the given creature leaves, two balls pass each other, the received one arrives.
struct TradeExchange : Screen {
  TradeExchange(Game& game, Ref<Creature> given, Ref<Creature> received, Value done);
  void update(double) override;

 private:
  void paint() override;
  Ref<Creature> given_, received_;
  int step_ = 0;
};

// What was set aside from a loaded save, and how its mods have changed.
struct QuarantineReport : Screen {
  QuarantineReport(Game& game, const Value& report);
  void update(double) override;

 private:
  void paint() override;
  std::vector<std::string> lines_;
  size_t top_ = 0;  // the first line in view
};

}  // namespace gen1
