/*
 * Builds the two built-in rulesets as records from one table of switches. `made` walks that table
 * once per ruleset and reads the column its caller picks, so a new switch needs just one row here.
 */
#include "gen1/battle/ruleset.hpp"

namespace gen1 {

namespace {
struct Switch {
  std::string_view key;
  std::optional<bool> faithful, clean;  // absent where the record says nothing
};
constexpr Switch SWITCHES[] = {
    {"statCapRollbackBug", true, false},
    {"oneIn256Miss", true, false},
    {"critUsesBaseSpeed", true, true},
    {"critIgnoresStages", true, false},
    {"focusEnergyBug", true, false},
    {"enemyUnlimitedPP", true, false},
    {"hyperBeamSkipRechargeOnKO", true, false},
    {"residualAfterMove", true, false},
    {"badgeBoostReapplyBug", true, {}},
    {"zeroDamageMiss", true, false},
    {"statusPenaltyIsBaked", true, false},
    {"healHpLowByteBug", {}, false},
    {"toxicFlagSurvivesCure", {}, false},
    {"substituteZeroHpBug", true, false},
};

// `one.*side` tests whether the column has an entry, not whether the entry is true: "oneIn256Miss"
// is stored as false for `clean`, while "badgeBoostReapplyBug" gets no key there, which
// `onUnlessFalse` reads as on.
Ref<Table> made(std::string_view name, std::optional<bool> Switch::*side) {
  auto record = table({{"name", name}, {"randMin", 217}, {"randMax", 255}});
  for (const Switch& one : SWITCHES)
    if (one.*side) record->set(one.key, *(one.*side));
  return record;
}
}  // namespace

Ref<Table> Ruleset::builtIns() {
  return table({{"gen1_faithful", made("gen1_faithful", &Switch::faithful)}, {"modern_clean", made("modern_clean", &Switch::clean)}});
}

}  // namespace gen1
