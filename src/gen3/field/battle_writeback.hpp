// A battle fights with a copy of the party: what comes back of it, and what a defeat means.
#pragma once

#include "gen3/battle/party_view.hpp"

namespace gen3 {

class Field;
struct BattleRequest;

struct BattleParty {
  Ref<Table> members = list();  // in the battle's order
  std::vector<int> places;      // … and where each stands in the player's party, from 1
  std::vector<party_view::MoveRemap> lent;

  static BattleParty copyOf(const Ref<Table>& party, const Value& overlay, const Kivvet& kivvet);
  bool choose(const Value& places);  // these alone, in this order; false: it is no such list, and all fight
  Creature* of(int place) const;     // null: stayed at home
};

void writeBack(Game& game, const BattleParty& party);
bool isDefeat(std::string_view result);
void afterDefeat(Field& field, const BattleRequest& request);  // home, and poorer: unless the story goes on
// Friendship for a battle against the league. → whether there was any
bool likeLeagueBattle(Game& game, const BattleParty& party, const Value& foe, const BattleRequest& request);

}  // namespace gen3
