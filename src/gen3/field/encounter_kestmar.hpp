// `KestmarEncounterRules`: wild encounters of the first family. For some steps after a battle an encounter is only possible with a small
// chance; after that every failed roll makes the next one likelier to succeed.
#pragma once

#include "gen3/field/encounter_rules.hpp"

namespace gen3 {

class KestmarEncounterRules final : public EncounterRules {
 public:
  using EncounterRules::EncounterRules;
  static constexpr int MAX_RATE = 1600;

  static std::optional<int> mapBaseCooldown(std::string_view terrain, std::optional<int> rate);  // steps; none: no encounters
  struct Cooldown {
    int steps = 0, leak = 0;  // `leak`: chance in percent that a step may roll all the same
    bool operator==(const Cooldown&) const = default;
  };
  std::optional<Cooldown> cooldownMinSteps(std::string_view terrain, std::optional<int> rate) const;
  bool handleCooldown(std::string_view terrain, std::optional<int> rate);  // → this step may roll for an encounter

  Wild step(const EncounterStep& step) override;
  void resetRateModifiers() override { state_.stepsSinceLastEncounter = state_.encounterRateBuff = 0; }
  int encounterRate(int rate, bool ignoreAbility) override;
  Wild rollLand(std::string_view map) override { return rollLand(map, {}, false); }
  Wild rollWater(std::string_view map) override { return rollWater(map, false); }
  Wild rollLand(std::string_view map, std::optional<int> rate, bool enterFromOther);
  Wild rollWater(std::string_view map, bool enterFromOther);
  Wild rollRocks(std::string_view map) override;
  Wild rollSweetScent(std::string_view map, std::string_view terrain) override;
  Wild rollFishing(std::string_view map, const FishingCast& cast) override;

 private:
  enum class Flute { None, White, Black };
  enum class Lead { Plain, Stench, Illuminate };
  Ref<Creature> leadCreature() const;
  Flute flute() const;
  bool cleanseTag() const;
  Lead leadAbility() const;

  struct Rolled {
    Wild wild;
    bool refused = false;  // a repel keeps the roaming creature away, and no other is rolled instead
  };
  Rolled rollArea(std::string_view map, std::string_view key, std::span<const int> weights, bool enterFromOther, int fallbackRate);
  bool rateTest(int rate, bool ignoreAbility) { return game_.rng.WildEncounterRandom() % MAX_RATE < encounterRate(rate, ignoreAbility); }
  void raiseNextChance(int rate) { state_.encounterRateBuff = helpers_.repelActive() ? 0 : uint16_t(state_.encounterRateBuff + rate); }
  WildEncounter met(const Value& entry, int level) const {  // the battle draws the held item, unless the table names one
    const Value item = entry["item"];
    return {.species = helpers_.speciesOf(entry), .level = level, .item = item.isNone() ? std::nullopt : std::optional(item.whole())};
  }
};

}  // namespace gen3
