// Money and finds after a battle.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3::prize {

int trainerWin(Game& game, const Gen3BattleState& st);  // what the trainers pay together
int credit(Gen3Session& session, int amount);           // → what fitted into the purse
int payDay(const Gen3BattleState& st);
struct Pick {
  int partySlot, item;
};
std::vector<Pick> pickup(Game& game, const Gen3BattleState& st);  // creatures who hold nothing may have found something

}  // namespace gen3::prize
