// `DunmereEncounterRules`: wild encounters of the second family: none for four steps after a battle, then every step may bring one. The
// creature's nature and gender are drawn at once, since the ability of the party's first creature may influence both. The older pair of
// editions has fewer such abilities.
#pragma once

#include "gen3/creatures/kivvet.hpp"
#include "gen3/field/encounter_rules.hpp"
#include "gen3/session/behaviors.hpp"

namespace gen3 {

class DunmereEncounterRules final : public EncounterRules {
 public:
  explicit DunmereEncounterRules(Field& field) : EncounterRules(field), isOlderPair_(game_.profile().dunlow()) {}
  static constexpr int MAX_RATE = 2880, IMMUNITY_STEPS = 4;

  bool everyStep() const override { return true; }
  Wild step(const EncounterStep& step) override;
  void resetRateModifiers() override { state_.immunitySteps = 0; }
  int encounterRate(int rate, bool ignoreAbility) override;
  int encounterRate(int rate, bool ignoreAbility, bool pyramidFloor);
  Wild rollLand(std::string_view map) override { return rollArea(map, Kind::Land); }
  Wild rollWater(std::string_view map) override { return rollArea(map, Kind::Water); }
  Wild rollRocks(std::string_view map) override { return rollArea(map, Kind::Rocks); }
  Wild rollSweetScent(std::string_view map, std::string_view terrain) override;
  Wild rollFishing(std::string_view map, const FishingCast& cast) override;
  int wildHeldItem(int species, bool variantCave) override;

  std::string_view classify(int behavior, std::string_view terrain) const;  // "land", "water" or empty
  using BehaviorAt = FunctionRef<Behaviors::Id(int x, int y)>;
  bool checkRareFishingSpot(std::string_view map, const FishingCast& cast, int mapWidth, BehaviorAt behaviorAt);

  // --- the creature (encounter_dunmere_dez.cpp)
  enum class Kind { Land, Water, Rocks };
  int chooseLevel(const Value& entry);
  Wild tryGenerate(const EncounterArea& area, Kind kind, bool checkRepel, bool checkKeenEye);
  WildEncounter createWild(int species, int level);

 private:
  std::optional<EncounterArea> areaOf(std::string_view map, Kind kind) const;
  Wild rollArea(std::string_view map, Kind kind);
  Wild rollStandard(const EncounterStep& step, int before);
  bool rateTest(int rate, bool ignoreAbility) { return draw(MAX_RATE) < encounterRate(rate, ignoreAbility); }
  bool inBattleFacility(std::string_view map) const;
  bool isWaterDeserted(std::string_view map) const;
  Value roamer(std::string_view map, Kind kind);
  Wild outbreak(std::string_view map, bool checkRepel);
  Value wildExtra();

  bool leadHasAbility(std::initializer_list<std::string_view> abilities) const;  // of the party's first creature, if it is no egg
  int slotByAbility(const Value& slots, std::string_view ability, int type);  // the ability draws creatures of that type: → a slot, or 0
  int slotIndex(const EncounterArea& area, Kind kind);
  bool scaredAway(int level);
  int chooseNature();
  std::optional<int> feederNature();

  const bool isOlderPair_;
  Ref<Table> wildExtra_;
};

}  // namespace gen3
