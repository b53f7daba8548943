// `TrainerAI`: how an opponent chooses its action. Moves are scored by layers, the lowest score wins; some trainers use an item or switch
// instead.
#pragma once

#include "gen1/battle/battle_state.hpp"

namespace gen1 {

struct TrainerAI {
  struct ClassAction {
    std::string item;  // empty: a switch
    int switchTo = 0;  // party position
  };
  static Value classFor(const BattleState& battle);
  static int usesFor(const BattleState& battle) { return classFor(battle)["uses"].whole(); }
  static std::optional<ClassAction> classAction(BattleState& battle);
  static std::optional<int> switchAction(const BattleState& battle);

  struct Line {
    std::string text, anim;  // one of them is empty
  };
  static std::vector<Line> useItem(BattleState& battle, std::string_view item);  // on the enemy's active creature
  static bool playsRestoringSfx(std::string_view item);

  static Ref<MoveSlot> chooseMove(BattleState& battle, Gen1Battler& battler);

  // The classes of an edition and the three layers.
  static void registerInto(std::string_view edition, const std::function<void(std::string_view id, const Value& record)>& add);
};

}  // namespace gen1
