// `ItemEffects`: what an item does when it is used. The bag screen spends it, shows the words, and plays what follows.
#pragma once

#include "gen1/creatures/kivvet.hpp"
#include "gen1/session/item_links.hpp"

namespace gen1 {

struct ItemUse {
  Ref<Creature> creature;
  MoveSlot* move = nullptr;  // for medicine that fills one move
  const BattleItems* battle = nullptr;
  const FieldItems* field = nullptr;
};

struct ItemResult {
  bool used = false;  // false: text only, nothing changed, nothing is spent
  bool keep = false;  // used and not spent
  std::string text = {}, sfx = {}, anim = {};
  bool barShown = false;                  // HP moved
  std::vector<std::string> learned = {};  // moves to offer
  std::string evolution = {};             // the species it turns into; the item is spent when that happened
  std::string teaches = {};               // a machine's move, to be learned through its screen
};

struct ItemEffects {
  static bool isBall(const Value& data, std::string_view id);  // mods' own, too
  static bool isBattleMedicine(std::string_view id);           // works on a party creature in battle
  static bool needsTarget(const Value& data, std::string_view id);
  static bool needsMove(std::string_view id);  // one of the creature's moves has to be chosen
  static bool usable(const Value& data, std::string_view id, bool inBattle);
  static ItemResult use(Game& game, std::string_view id, const ItemUse& on);
};

}  // namespace gen1
