// `EncounterHelpers`: shared by both families' encounter rules and by the cries of wild creatures: areas, weighted slots, levels, repels.
#pragma once

#include "gen3/creatures/creature.hpp"
#include "gen3/field/field.hpp"

namespace gen3 {

struct EncounterArea {
  int rate = 0;
  Value slots;  // a list
  int count() const { return slots.isTable() ? int(slots.table()->length()) : 0; }
};

class EncounterHelpers {
 public:
  static constexpr int LAND_WEIGHTS[] = {20, 20, 10, 10, 10, 10, 5, 5, 4, 4, 1, 1};
  static constexpr int WATER_WEIGHTS[] = {60, 30, 5, 4, 1};  // rocks too
  static constexpr int LAND_RATE = 21, WATER_RATE = 15, ROCKS_RATE = 20;

  explicit EncounterHelpers(Field& field) : field_(field) {}

  static std::optional<EncounterArea> normalizeArea(const Value& area, int fallbackRate = LAND_RATE);
  std::optional<EncounterArea> areaFor(std::string_view map, std::string_view terrain) const;
  static int speciesOf(const Value& entry);
  struct Levels {
    int low, high;
  };
  static Levels levelsOf(const Value& entry, int fixed, int otherwise);  // `fixed`: used where the entry has no range; below 0: none

  // Each draws one random number, if there is anything to choose from.
  int pickSlotIndex(std::span<const int> weights) const;  // from 1
  Value pickSlot(const Value& slots, std::span<const int> weights) const;
  int levelOf(const Value& entry) const;

  bool bikeActive() const { return field_.game.player->biking; }
  bool repelActive() const;
  bool wildLevelAllowedByRepel(int level) const;
  Ref<Creature> member(int place) const;   // of the party, from 1; null: none there
  bool flag(std::string_view name) const;  // by the cartridge's name; false where the edition has no such flag

 private:
  Field& field_;
};

}  // namespace gen3
