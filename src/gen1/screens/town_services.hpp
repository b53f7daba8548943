// Shops, the healing counter, the computer and its boxes.
#pragma once

#include "creatures/bag.hpp"
#include "gen1/screens/screen.hpp"
#include "render/list_menu.hpp"

namespace gen1 {

struct Mart : Screen {
  Mart(Game& game, const Value& stock, Value done);
  void enter(Args) override;
  void update(double) override;

 private:
  void paint() override;
  void greet(std::string_view words);
  void open(bool buying);
  void fill();
  void deal(const std::string& item, int count);
  int priceOf(const std::string& item) const;

  std::vector<std::string> stock_, rows_;
  bool buying_ = true, open_ = false;
  Cursor cursor_;
};

struct Nurse : Screen {
  Nurse(Game& game, Value done);
  void enter(Args) override;
  void exit() override { showBalls({}); }
  void update(double) override;

 private:
  void farewell();
  void heal();
  void showBalls(const Value& count);  // on the counter
  int step_ = 0;                       // steps since the first ball was put down; 0: there is none
};

struct Computer : Screen {
  Computer(Game& game, Value done);
  void enter(Args) override;

 private:
  void menu();
  void items(creatures::Bag::Place from, int row = 1);
  void move(const std::string& item, creatures::Bag::Place from, render::ListMenu& list);
  int row_ = 1;  // the menu's row
};

struct BoxMenu : Screen {
  BoxMenu(Game& game, Value done);
  void enter(Args) override;

 private:
  void menu();
  void creatures(bool fromParty, std::string_view verb, std::function<void(int place)> chosen);
  void moveCreature(bool intoBox, int place);
  void changeBox();
  Table& box() const;
  int row_ = 1;  // the menu's row
  int current() const { return std::clamp(game.save->get("currentBox").whole(1), 1, 12); }
};

}  // namespace gen1
