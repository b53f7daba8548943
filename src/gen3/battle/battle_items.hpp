// Items used in a battle, by the player and by trainers.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3::battle_items {

// What an item does to a battler, read from the cartridge's bytes.
struct Effect {
  enum Cures : int { CONFUSION = 1, PARALYSIS = 2, FREEZE = 4, BURN = 8, POISON = 16, SLEEP = 32, AILMENTS = 0x3E };
  static constexpr int FULL = 255, HALF = 254, BY_LEVEL = 253;  // special values of `hp`
  struct Boost {
    Stat stat;
    int stages;
  };

  std::array<Boost, 5> boosts{};  // in the order in which they act
  bool critical = false, mist = false, infatuation = false, heals = false, revives = false;
  int cures = 0, hp = 0;

  bool boostsAny() const {
    return critical || std::ranges::any_of(boosts, [](const Boost& boost) { return boost.stages > 0; });
  }
  static std::optional<Effect> of(const Gen3BattleState& st, int item);  // none: it does nothing
  static int cureOf(std::string_view status);                            // 0: no item cures it
};

// --- the player
bool isStatBooster(const Gen3BattleState& st, int item);
bool isBattleUsable(Game& game, const Gen3BattleState& st, int item);
bool needsPartySelect(Game& game, const Gen3BattleState& st, int item);
// None: the item would have an effect. Without a party slot the battler at `position` is meant.
std::optional<std::string> whyNotUse(Game& game, Adapter& adapter, int item, std::optional<int> partySlot, int moveSlot = 1,
                                     int position = 0);

struct Used {
  std::string_view result = "error";  // "error": refused; also "need_slot" "heal" "xitem" "doll" "catch" "fail_catch"
  std::vector<std::string> texts{};   // what was said, refusals too
  bool endsTurn = false, endsBattle = false;
  std::string text{};  // for a menu to show: it is not said in the battle
};
Used use(Game& game, Adapter& adapter, int item, std::optional<int> partySlot, int position = 0, int moveSlot = 1);
bool afterPlayerItem(Adapter& adapter, int item);  // → the mentor has commented on it

// --- a trainer's item, which has been taken from the stock before (foe_items.cpp). False: there is no battler to use it on.
bool enemyUse(Adapter& adapter, const BattleAction& action);

}  // namespace gen3::battle_items
