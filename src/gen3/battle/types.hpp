// Types of creatures and moves, and what one does to another.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "gen3/battle/move_use.hpp"

namespace gen3 {

struct Type {
  enum : int {
    NORMAL,
    FIGHTING,
    FLYING,
    POISON,
    GROUND,
    ROCK,
    BUG,
    GHOST,
    STEEL,
    MYSTERY,  // no type at all
    FIRE,
    WATER,
    GRASS,
    ELECTRIC,
    PSYCHIC,
    ICE,
    DRAGON,
    DARK,
    COUNT
  };
};

inline bool isPhysical(const BattleEnv& env, int type) { return type >= 0 && type < Type::COUNT && env.physicalTypes >> type & 1; }
std::string typeName(const BattleEnv& env, int type);

struct TypeResult {
  int damage = 0;
  TypeFlags flags;
  double product = 1;  // 0 0.25 0.5 1 2 4
};
TypeResult typeCalc(const BattleEnv& env, int attack, int type1, std::optional<int> type2, std::optional<int> damage, bool identified);
double effectiveness(const BattleEnv& env, int attack, int type1, std::optional<int> type2);  // of who is not identified
// 0 10 20 40 80 160; 60: a neutral one of one's own type
int aiTypeCalcUnits(const BattleEnv& env, int attack, int type1, std::optional<int> type2, bool own);

// As whom he became, where he became somebody.
struct Types {
  int first;
  std::optional<int> second;
  explicit Types(const Gen3Battler& who);
  bool has(int type) const { return first == type || second == type; }
};
inline TypeResult typeCalc(const BattleEnv& env, int attack, const Gen3Battler& against, std::optional<int> damage = {}) {
  const Types types(against);
  return typeCalc(env, attack, types.first, types.second, damage, against.expIdentified);
}

}  // namespace gen3
