/*
 * Holds the battle rules of the editions as constant tables and looks them up. `KESTMAR` is the
 * plain defaults, `TORVANE` overrides options, and `OLDER` starts from `TORVANE`, changes more
 * options and plugs in its own steps. `PROFILES` ties an edition's id to its rules; `of` searches
 * it, and `rulesOf` uses it for a battle that names a host's rules.
 */
#include "gen3/battle/dunlow_policies.hpp"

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
// These need static storage: only then are their addresses constants that the `constexpr` rules
// below can hold.
static const dunlow::DamageSteps DAMAGE{};
static const dunlow::ChanceStep CHANCE{};
static const dunlow::FaintMemory FRIENDSHIP{};
static const dunlow::HitEnds HITS{};
static const dunlow::EntryOrder ENTRY{};
static const dunlow::PartyCure CURE{};
// A lambda run at compile time, so that a copy can be changed field by field. What it doesn't
// assign follows `TORVANE`: `money`, for example, stays "dunmere".
static constexpr BattleRules OLDER = [] {
  BattleRules rules = TORVANE;
  rules.pickup = "dunlow_flat";
  rules.teleportOutcomeBySide = rules.amuletCoinPlayerOnly = rules.futureAttackSideStatus = true;
  rules.shedSkinClearsNightmare = rules.nightmareRequiresSleep = rules.partyStatusHealClearsNightmare = false;
  rules.aiMoveHistory = "dunlow_position";
  rules.aiMoveSelection = "dunlow";
  rules.aiDoublesPerTarget = rules.aiDoublesFlag = false;
  rules.damageAdjustment = &DAMAGE;
  rules.effectChance = &CHANCE;
  rules.faintFriendship = &FRIENDSHIP;
  rules.multiHitMoveEnd = &HITS;
  rules.sequencing = &ENTRY;
  rules.partyStatusHeal = &CURE;
  return rules;
}();
static const dunlow::TvRecord RESULTS{};
static const dunlow::TrainerParties TRAINERS{};

// The first row must stay first, as `of` falls back to it. Rows that name no results or trainer
// policy leave those pointers null.
static constexpr BattleProfile PROFILES[] = {{"", &KESTMAR},
                                             {"brakken", &KESTMAR},
                                             {"sollow", &KESTMAR},
                                             {"garrith", &OLDER, &RESULTS, &TRAINERS},
                                             {"velmar", &OLDER, &RESULTS, &TRAINERS},
                                             {"torvane", &TORVANE}};

// An id that is in no row gets the first row, not an error. The reference is to static data and
// stays valid.
const BattleProfile& BattleProfile::of(std::string_view edition) {
  for (const BattleProfile& row : PROFILES)
    if (row.gameId == edition) return row;
  return PROFILES[0];
}

// Without `hostRules` the profile in the environment decides; otherwise the host's id is looked up
// afresh at each call.
const BattleRules& BattleProfile::rulesOf(const Gen3BattleState& st) {
  return st.hostRules.empty() ? *st.env->profile.rules : *of(st.hostRules).rules;
}

}  // namespace gen3
