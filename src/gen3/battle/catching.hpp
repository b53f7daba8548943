// Throwing balls: whether the creature is caught, and where it is put.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3::catching {

struct Throw {
  bool caught = false;
  int shakes = 0;  // 4: caught
};
Gen3Battler* targetFor(const Gen3BattleState& st, int thrower);
bool isBall(const Gen3BattleState& st, int item);
int ballMultiplier(Adapter& adapter, int ball, const Gen3Battler& foe);  // in tenths
int catchOdds(Adapter& adapter, int ball, const Gen3Battler& foe);       // 1 to 255
Throw tryCatch(Adapter& adapter, int ball, Gen3Battler& foe);
bool hasRoomForCatch(Game& game);  // false: party and boxes are full, and no ball may be thrown

struct Stored {
  std::string_view location;  // "party" "pc"; empty: nowhere
  Ref<Creature> dez;
  bool firstTime = false;  // the player had never caught its species
  int partySlot = 0, box = 0, place = 0;
  bool pending = false;  // it goes into a box only with `givePending`
};
Stored storeCaught(Game& game, Gen3BattleState& st, Gen3Battler& foe, int ball, bool deferPc = false);
bool givePending(Game& game, Stored& stored);

}  // namespace gen3::catching
