// `ItemEffects`: what an item does when it is used. The bag screen spends it, shows the words, and plays what follows.
#pragma once

#include "gen1/creatures/kivvet.hpp"

namespace gen1 {

// What a running battle lends: it knows its battlers, the items only say what they want.
struct BattleItems {
  std::function<bool(std::string_view stat, int stages)> changeStage{};   // of the player's battler
  std::function<bool(std::string_view field)> setField{};                 // "xAccuracy" "mist" "focusEnergy"; false: set already
  std::function<void(const Creature& cured)> cured{};                     // drops the penalties of a status on the battler
  std::function<std::string()> playFlute{};                               // wakes everybody; what to say
  std::function<bool()> escapeWithDoll{};                                 // false: not from this battle
};

// The same on the map.
struct FieldItems {
  std::function<std::string(std::string_view item)> useFieldItem{};  // "BICYCLE", rods …; a refusal, or empty: it is under way
  std::function<bool()> escape{};                                    // with the rope; false: not here
  std::function<std::string()> playFlute{};
};

struct ItemUse {
  Ref<Creature> creature;
  MoveSlot* move = nullptr;  // for medicine that fills one move
  const BattleItems* battle = nullptr;
  const FieldItems* field = nullptr;
};

struct ItemResult {
  bool used = false;  // false: text only, nothing changed, nothing is spent
  bool keep = false;  // used and not spent
  std::string text, sfx, anim;
  bool barShown = false;             // HP moved
  std::vector<std::string> learned;  // moves to offer
  std::string evolution;             // the species it turns into; the item is spent when that happened
  std::string teaches;               // a machine's move, to be learned through its screen
};

struct ItemEffects {
  static bool isBall(std::string_view id);
  static bool isBattleMedicine(std::string_view id);  // works on a party creature in battle
  static bool needsTarget(const Value& data, std::string_view id);
  static bool needsMove(std::string_view id);  // one of the creature's moves has to be chosen
  static bool usable(const Value& data, std::string_view id, bool inBattle);
  static ItemResult use(Game& game, std::string_view id, const ItemUse& on);
};

}  // namespace gen1
