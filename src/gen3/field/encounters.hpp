// `Encounters`: who lives where, and when one meets somebody. Tables are the dataset's own; the rules of each family stand behind
// `EncounterRules`. Order and number of draws are the cartridge's, so every call here changes the draws that follow.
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
  std::optional<int> item = {};  // 0: it holds nothing; none: nobody has decided yet
  bool roamer = false;
  Value own = {};  // a record of what is settled already: `personality` `ivs` `moves`, of a roamer `hp` `status` `sleep`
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

  // `gen3Encounters` of the dataset, read anew; false: the cache has no such file.
  static bool load(Game& game);
  bool ensureLoaded();

  Value tableFor(std::string_view map);                // `land` `water` `rocks` `fishing`; none: nobody lives there
  std::optional<int> encounterTypeAt(int cx, int cy);  // 0 nobody, 1 land, 2 water; none: the cache does not say
  std::string_view terrainAt(int cx, int cy);          // "land" "water"; empty: neither
  void noteGrass(int cx, int cy);                      // the avatar arrived
  std::optional<WildEncounter> onStep(int cx, int cy);
  std::optional<WildEncounter> rollSweetScent(std::string_view map, std::string_view terrain);
  std::optional<WildEncounter> rollRocks(std::string_view map);
  bool hasFishingMons(std::string_view map);
  std::optional<WildEncounter> rollFishing(std::string_view map, int rod, int spotX, int spotY);
  int wildHeldItem(int species, bool variantCave);       // 0: nothing; draws in the second family alone
  void setWildBattle(int species, int level, int item);  // of a script
  std::optional<WildEncounter> takePendingWild();
  void resetRateModifiers();  // a battle begins

  EncounterRules& rules();  // of the running edition
  const std::unique_ptr<EncounterHelpers> helpers;
  EncounterState state;

 private:
  std::optional<WildEncounter> hookedStep(const EncounterStep& step);

  Field& field_;
  std::unique_ptr<EncounterRules> rules_;
  const void* rulesOf_ = nullptr;  // the profile they were made for
  Ref<Table> types_;               // of metatiles, by pair; null: not read yet
  std::optional<WildEncounter> pending_;
};

}  // namespace gen3
