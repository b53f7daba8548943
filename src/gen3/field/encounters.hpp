// `Encounters`: who lives where, and when one meets somebody.
#pragma once

#include "base/table.hpp"
#include "gen3/field/behaviors.hpp"

namespace gen3 {

class Field;

struct WildEncounter {
  int species = 0, level = 1, item = 0;
  bool roamer = false;
  Value own = {};  // of a roamer: what it brings, else a whole creature that was made already
};

class Encounters {
 public:
  explicit Encounters(Field& field);
  ~Encounters();

  Value tableFor(std::string_view map);        // `land` `water` `rocks` `fishing`; none: nobody lives there
  std::string_view terrainAt(int cx, int cy);  // "land" "water"; empty: neither
  void noteGrass(int cx, int cy);              // the avatar arrived
  std::optional<WildEncounter> onStep(int cx, int cy);
  std::optional<WildEncounter> rollSweetScent(std::string_view map, std::string_view terrain);
  std::optional<WildEncounter> rollRocks(std::string_view map);
  bool hasFishingMons(std::string_view map);
  std::optional<WildEncounter> rollFishing(std::string_view map, int rod, int spotX, int spotY);
  std::optional<bool> sweetScentFacility(std::string_view map);  // a facility's own rule: → its battle began
  void setWildBattle(int species, int level, int item);          // of a script
  std::optional<WildEncounter> takePendingWild();
  void resetRateModifiers();  // after a battle

 private:
  [[maybe_unused]] Field& field_;
  std::optional<WildEncounter> pending_;
};

}  // namespace gen3
