// Things from a bag, used in the middle of a fight: the player's and a trainer's own.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3::battle_items {

bool isStatBooster(Game& game, int item);
bool isBattleUsable(Game& game, const Gen3BattleState& st, int item);
bool needsPartySelect(Game& game, int item);
std::optional<std::string> whyNotUse(Game& game, Adapter& adapter, int item, std::optional<int> partySlot,
                                     std::optional<int> moveSlot = {});

struct Used {
  std::string_view result;  // "used" "ball" "escaped" …; empty: it was refused
  std::vector<std::string> texts;
  bool endsTurn = false, endsBattle = false;
  std::string refusal;
};
Used use(Game& game, Adapter& adapter, int item, std::optional<int> partySlot, int position = 0, int moveSlot = 1);
bool enemyUse(Adapter& adapter, const BattleAction& action);

}  // namespace gen3::battle_items
