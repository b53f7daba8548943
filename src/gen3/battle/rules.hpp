// Small rules that many others use: weather, critical hits, the length of a trap.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

enum class Weather : uint8_t { None, Sun, Rain, Sand, Hail };
Weather weatherKind(std::string_view name);
Weather effectiveWeather(const Adapter& adapter);  // none while an ability on the field cancels it
constexpr int chipAmount(int maxHp) { return std::max(1, maxHp / 16); }

struct Critical {
  static int stage(const Gen3Battler& who, const MoveRow& move, std::optional<bool> highCrit = {});  // 0 to 4
  static bool roll(const Gen3Battler& who, const MoveRow& move, std::optional<bool> highCrit, Random& random, const Gen3BattleState& st);
  static constexpr int MULTIPLIER = 2;
};

int rollTrapTurns(Random& random);  // 3 to 6

}  // namespace gen3
