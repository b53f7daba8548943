// `Prize`: the money of a won battle, and what of it the mother puts aside.
#pragma once

#include "base/object.hpp"
#include "core/strings.hpp"

namespace gen2 {

struct PrizeAward : Object {
  RECORD(PrizeAward)
  int quarter = 0, total = 0;  // what is paid four times; what the text says
  int toMom = 0, mode = 0;     // payments that went to the savings; 0 none, 1 some, 2 half, 3 all
  int wallet = 0, saved = 0;   // afterwards
};

struct Prize {
  static constexpr int MAX_MONEY = 999999;

  static int reward(int baseMoney, int level);
  static int rewardLevel(Table& party);  // of its last member
  static int savingMode(const Table& save);
  struct Win {
    int baseMoney = 0, level = 0;
    bool amuletCoin = false;
  };
  static Ref<PrizeAward> award(Table& save, const Win& win);
  static std::string message(const core::Strings& strings, const PrizeAward* award, std::string_view playerName);
  // Coins that were scattered. None: nothing to pick up.
  static std::optional<int> payDay(Table& save, int amount, bool amuletCoin);
  static std::string payDayMessage(const core::Strings& strings, int amount, std::string_view playerName);
};

}  // namespace gen2
