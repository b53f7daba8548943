// After a battle: prize money, and the items that creatures pick up.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3::prize {

constexpr int MAX_MONEY = 999999;

// The money to be won. The caller that announces it also adds it to the purse.
int trainerPrize(Game& game, const Gen3BattleState& st);  // what the trainers pay together
int payDay(const Gen3BattleState& st);
int addMoney(Gen3Session& session, int amount);  // → the money that was added, up to the limit

std::string moneyMessage(const Gen3BattleState& st, int amount);
std::string payDayMessage(const Gen3BattleState& st, int amount);  // the message has room for 16 bits

struct PickedItem {
  int partySlot, item;
};
std::vector<PickedItem> pickup(Game& game, const Gen3BattleState& st);  // creatures with "pickup" that hold nothing may find something

}  // namespace gen3::prize
