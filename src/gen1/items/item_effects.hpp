// `ItemEffects`: what an item does when it is used. The bag screen removes it, shows the text, and plays what follows.
#pragma once

#include "gen1/creatures/kivvet.hpp"
#include "gen1/session/item_actions.hpp"

namespace gen1 {

struct ItemUse {
  Ref<Creature> creature;
  MoveSlot* move = nullptr;  // for medicine that fills one move
  const BattleItemActions* battle = nullptr;
  const FieldItemActions* field = nullptr;
};

struct ItemResult {
  bool used = false;  // false: only a text; nothing changed, nothing is spent
  bool keep = false;  // used and not spent
  std::string text = {}, sfx = {}, anim = {};
  bool barShown = false;                  // HP moved
  std::vector<std::string> learned = {};  // moves to offer
  std::string evolution = {};             // the species it turns into; the item is spent once that has happened
  std::string teaches = {};               // a machine's move, to be learned through its screen
};

struct ItemEffects {
  static bool isBall(const Value& data, std::string_view id);  // also a ball of a mod
  static bool isBattleMedicine(std::string_view id);           // works on a party creature in battle
  static bool needsTarget(const Value& data, std::string_view id);
  static bool needsMove(std::string_view id);  // the player has to choose one of the creature's moves
  static bool usable(const Value& data, std::string_view id, bool inBattle);
  static ItemResult use(Game& game, std::string_view id, const ItemUse& on);
};

}  // namespace gen1
