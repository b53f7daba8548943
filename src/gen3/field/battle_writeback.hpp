// `BattleParty`: the copy of the player's party that a battle works on. `writeBack` copies HP, status, items and experience back;
// `afterDefeat` handles a lost battle.
#pragma once

#include "gen3/battle/party_view.hpp"

namespace gen3 {

class Field;
struct BattleRequest;

struct BattleParty {
  Ref<Table> members = list();  // in the battle's order
  std::vector<int> places;      // … and where each stands in the player's party, from 1
  std::vector<party_view::MoveRemap> remapped;

  static BattleParty copyOf(const Ref<Table>& party, const Value& overlay, const Kivvet& kivvet);
  bool choose(const Value& places);  // only these take part, in this order; false: not a valid list, and all do
  Creature* of(int place) const;     // null: it does not take part
};

void writeBack(Game& game, const BattleParty& party);
bool isDefeat(const Game& game, std::string_view result);      // after `writeBack`
void afterDefeat(Field& field, const BattleRequest& request);  // a white-out, unless the request says otherwise
// Friendship for a battle against the league. → whether there was any
bool addLeagueFriendship(Game& game, const BattleParty& party, const Value& foe, const BattleRequest& request);

}  // namespace gen3
