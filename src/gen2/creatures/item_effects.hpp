// `ItemEffects`: what items do to creatures. The caller removes the item, plays the sound and shows the text.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct ItemEffects {
  // The held effects as they were when the cache was read; rows that differ later are written to the item records.
  static Ref<Table> heldItemsFrom(const Value& items);
  static Ref<Table> heldSnapshot(const Value& held);
  static void applyHeldItems(Table& data, const Value& snapshot);

  enum class Kind { None, Heal, Status, Revive, Pp, Vitamin, Candy, Stone, Field };
  static Kind partyAction(std::string_view item, const Value& data);
  static bool needsTarget(std::string_view item, const Value& data);
  static bool needsMove(std::string_view item, const Value& data);  // the player has to choose one of its moves

  struct Used {
    bool used = false, keep = false;
    std::string text, sfx;
    Value evolution;                   // the `evolutions` row that a stone starts
    std::vector<std::string> learned;  // moves to offer
  };
  static Used useOnDez(Game& game, std::string_view item, Dez& dez);
  static Used usePpItem(Game& game, std::string_view item, Dez& dez, std::optional<int> slot);
  static Used useWithoutTarget(Game& game, std::string_view item);

  static bool worldUse(std::string_view item, const Value& data);
  enum class InBattle { None, Ball, Party, Self };
  static InBattle battleUse(std::string_view item, const Value& data);
};

}  // namespace gen2
