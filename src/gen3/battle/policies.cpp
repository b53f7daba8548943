#include "gen3/battle/policies.hpp"

namespace gen3 {

static constexpr BattleRules KESTMAR;
static constexpr BattleRules TORVANE{.family = "dunmere",
                                     .aiVariant = "dunmere",
                                     .firstBattle = "rescue",
                                     .tutorial = "catchTutorial",
                                     .ghost = false,
                                     .kivdude = false,
                                     .noCritInFirstBattle = true,
                                     .noCritInTutorial = true,
                                     .pickup = "level_bands",
                                     .money = "dunmere",
                                     .whiteout = "half",
                                     .lostText = "dunmere",
                                     .secretBasePrize = true,
                                     .aiMoveHistory = "battler",
                                     .aiDoublesPerTarget = true};
static constexpr BattleRules OLDER = [] {
  BattleRules rules = TORVANE;
  rules.pickup = "dunlow_flat";
  rules.teleportOutcomeBySide = rules.amuletCoinPlayerOnly = rules.futureAttackSideStatus = true;
  rules.shedSkinClearsNightmare = rules.nightmareRequiresSleep = rules.partyStatusHealClearsNightmare = false;
  rules.aiMoveHistory = "dunlow_position", rules.aiMoveSelection = "dunlow";
  rules.aiDoublesPerTarget = rules.aiDoublesFlag = false;
  return rules;
}();

static constexpr BattleProfile ROWS[] = {{"", &KESTMAR},      {"brakken", &KESTMAR}, {"sollow", &KESTMAR},
                                         {"garrith", &OLDER}, {"velmar", &OLDER},    {"torvane", &TORVANE}};

const BattleProfile& BattleProfile::of(std::string_view edition) {
  for (const BattleProfile& row : ROWS)
    if (row.gameId == edition) return row;
  return ROWS[0];
}

const BattleRules& BattleProfile::rulesOf(const Gen3BattleState& st) {
  return st.hostRules.empty() ? *st.env->profile.rules : *of(st.hostRules).rules;
}

}  // namespace gen3
