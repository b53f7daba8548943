// `EncounterRules`: when a wild creature appears, and which one. Each family has its own rules; both keep their state in `EncounterState`.
#pragma once

#include "gen3/field/encounter_helpers.hpp"
#include "gen3/field/encounters.hpp"

namespace gen3 {

struct EncounterStep {
  std::string_view map, terrain;  // "land" "water"; empty: neither
  int behavior = 0;               // of the cell
  bool enterFromOther = false;    // from a cell of another behaviour
  int x = 0, y = 0;
};

struct FishingCast {
  int rod = 0;  // 0 old, 1 good, 2 super
  int x = 0, y = 0;
  Value modFishingPool = {};  // a list that replaces the map's

  struct Window {
    int below, slot;  // of a draw out of 100
  };
  static std::span<const Window> windows(int rod);
  static int slotFor(int rod, int drawn);
  static int modIndex(const Table& pool, Rng& rng);  // by cumulative chances out of 256; if the rows have none, all are equally likely
};

class EncounterRules {
 public:
  using Wild = std::optional<WildEncounter>;
  explicit EncounterRules(Field& field)
      : field_(field), game_(field.game), helpers_(*field.encounters->helpers), state_(field.encounters->state) {}
  virtual ~EncounterRules() = default;

  virtual bool everyStep() const { return false; }  // `step` is also called for cells without wild creatures
  virtual Wild step(const EncounterStep& step) = 0;
  virtual void resetRateModifiers() = 0;
  virtual int encounterRate(int rate, bool ignoreAbility) = 0;
  virtual Wild rollLand(std::string_view map) = 0;
  virtual Wild rollWater(std::string_view map) = 0;
  virtual Wild rollRocks(std::string_view map) = 0;
  virtual Wild rollSweetScent(std::string_view map, std::string_view terrain) = 0;
  virtual Wild rollFishing(std::string_view map, const FishingCast& cast) = 0;
  virtual int wildHeldItem(int /*species*/, bool /*variantCave*/) { return 0; }

  static WildEncounter fromRecord(const Value& record);  // from a record of a mod or of the roaming creature

 protected:
  int draw(int below) { return game_.rng.Random() % below; }

  Field& field_;
  Game& game_;
  EncounterHelpers& helpers_;
  EncounterState& state_;
};

std::unique_ptr<EncounterRules> kestmarEncounterRules(Field& field);
std::unique_ptr<EncounterRules> dunmereEncounterRules(Field& field);

}  // namespace gen3
