// `Prize`: the money of a won battle, and how much of it the player's mother saves.
#pragma once

#include "base/object.hpp"
#include "core/strings.hpp"

namespace gen2 {

struct PrizeAward : Object {
  RECORD(PrizeAward)
  int quarter = 0, total = 0;  // `quarter`: paid four times; `total`: as the text says
  int toMom = 0, mode = 0;     // `toMom`: payments that went to the savings; `mode`: 0 none, 1 some, 2 half, 3 all
  int wallet = 0, saved = 0;   // both after the payment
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
  // Pays out the coins that PAY DAY has scattered. None: there are none.
  static std::optional<int> payDay(Table& save, int amount, bool amuletCoin);
  static std::string payDayMessage(const core::Strings& strings, int amount, std::string_view playerName);
};

}  // namespace gen2
