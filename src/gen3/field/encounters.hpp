// `Encounters`: wild encounters of the field: tables of the dataset, and the rules of each family behind `EncounterRules`. Random numbers
// are drawn in the cartridge's order and number, so every roll here changes the ones that follow.
#pragma once

#include "base/table.hpp"
#include "gen3/session/behaviors.hpp"

namespace gen3 {

class EncounterHelpers;
class EncounterRules;
class Field;
struct EncounterStep;
struct Game;

struct WildEncounter {
  int species = 0, level = 1;
  std::optional<int> item = {};  // 0: it holds nothing; none: not drawn yet
  bool roamer = false;
  Value own = {};  // a record of what is fixed already: `personality` `ivs` `moves`, of a roaming creature `hp` `status` `sleep`
};

struct EncounterState {  // between two steps
  bool prevGrass = false;
  int prevMetatileBehavior = 0;
  int stepsSinceLastEncounter = 0, encounterRateBuff = 0;  // of the first family
  int immunitySteps = 0, dunmerePrevBehavior = 0;          // of the second
};

class Encounters {
 public:
  explicit Encounters(Field& field);
  ~Encounters();

  // Reads `gen3Encounters` of the dataset again; false: the cache has no such file.
  static bool load(Game& game);
  bool ensureLoaded();

  Value tableFor(std::string_view map);                // `land` `water` `rocks` `fishing`; none: no wild creatures
  std::optional<int> encounterTypeAt(int cx, int cy);  // 0 none, 1 land, 2 water; no value: the cache does not say
  std::string_view terrainAt(int cx, int cy);          // "land" "water"; empty: neither
  void noteGrass(int cx, int cy);                      // the avatar arrived
  std::optional<WildEncounter> onStep(int cx, int cy);
  std::optional<WildEncounter> rollSweetScent(std::string_view map, std::string_view terrain);
  std::optional<WildEncounter> rollRocks(std::string_view map);
  bool hasFishingMons(std::string_view map);
  std::optional<WildEncounter> rollFishing(std::string_view map, int rod, int spotX, int spotY);
  int wildHeldItem(int species, bool variantCave);       // 0: nothing; only the second family draws a random number
  void setWildBattle(int species, int level, int item);  // the battle that a script prepares
  std::optional<WildEncounter> takePendingWild();
  void resetRateModifiers();  // a battle begins

  EncounterRules& rules();  // of the running edition
  const std::unique_ptr<EncounterHelpers> helpers;
  EncounterState state;

 private:
  std::optional<WildEncounter> stepThroughHooks(const EncounterStep& step);

  Field& field_;
  std::unique_ptr<EncounterRules> rules_;
  const void* rulesOf_ = nullptr;  // the profile that `rules_` was made for
  Ref<Table> types_;               // encounter types of metatiles, by tileset pair; null: not read yet
  std::optional<WildEncounter> pending_;
};

}  // namespace gen3
