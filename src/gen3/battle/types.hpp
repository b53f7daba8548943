// The types of creatures and moves, and how effective they are against each other.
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
double effectiveness(const BattleEnv& env, int attack, int type1, std::optional<int> type2);  // on a target that is not identified
// Effectiveness as AI scripts compare it: 0 10 20 40 80 160, and 60 for a neutral move of the user's own type.
int aiTypeCalcUnits(const BattleEnv& env, int attack, int type1, std::optional<int> type2, bool own);

// A battler's types; after "transform" those that it copied.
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
