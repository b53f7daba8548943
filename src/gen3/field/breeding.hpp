// `Breeding`: how well two creatures match, when there is an egg, what it holds, and hatching.
#pragma once

#include <map>

#include "gen3/creatures/creature.hpp"
#include "gen3/session/rng.hpp"

namespace gen3 {

class Daycare;
class Field;
struct Game;

class Breeding {
 public:
  enum Compatibility {
    PARENTS_INCOMPATIBLE = 0,
    PARENTS_LOW_COMPATIBILITY = 20,
    PARENTS_MED_COMPATIBILITY = 50,
    PARENTS_MAX_COMPATIBILITY = 70
  };
  static constexpr int EGG_HATCH_LEVEL = 5, EGG_GENDER_MALE = 0x8000, INHERITED_IV_COUNT = 3;
  static constexpr std::string_view IV_KEYS[] = {"hp", "atk", "def", "spe", "spa", "spd"};

  Breeding(Field& field, const Daycare& daycare) : field_(field), daycare_(daycare) {}

  // --- the pair, and the egg that waits (breeding.cpp)
  std::array<int, 2> eggGroups(int species) const;
  int builtInCompatibility(const Creature* one, const Creature* other) const;
  int compatibility(const Ref<Table>& record, bool dayCare);  // in percent; mods may change it
  static int fromModScale(int shared);                        // from the scale of 0 to 255 that mods see
  static int toModScale(int level, bool sameSpecies);
  bool tryProduceEgg(const Ref<Table>& record, int count);
  uint32_t triggerPendingEgg(const Ref<Table>& record);
  std::optional<int> parentToInheritNature(const Ref<Table>& record);
  uint32_t dunmerePersonality(const Ref<Table>& record);
  void removeEgg(const Ref<Table>& record);
  int pendingEggFlag() const;

  // --- the creature in the egg (breeding_eggs.cpp)
  int eggSpecies(int species);  // the first stage of its evolution line
  struct Parents {
    int species, mother, father;  // places
  };
  Parents parentSlots(const Ref<Table>& record);
  int alterEggSpeciesWithIncenseItem(int species, const Ref<Table>& record) const;
  struct Inherited {
    std::array<int, INHERITED_IV_COUNT> ivs, from;  // from 1
  };
  Inherited inheritIVs(Creature& egg, const Ref<Table>& record);
  void buildEggMoveset(Creature& egg, const Creature* father, const Creature* mother) const;
  bool giveHeldItemEggMove(Creature& egg, const Ref<Table>& record);
  Ref<Creature> setInitialEggData(int species, const Ref<Table>& record);
  Ref<Creature> createEgg(int species, bool specialLocation);  // a gift that is not in the party yet
  Ref<Creature> giveEggFromDaycare();                          // null: none could be made, and nothing changed

  // --- hatching (breeding_hatch.cpp)
  Ref<Creature> hatchDez(const Ref<Creature>& egg);

 private:
  static constexpr int UNIVERSAL_PARTNER = 132;  // the species that breeds with any other
  int speciesAt(const Ref<Table>& record, int place) const;
  std::string_view genderOf(const Creature* dez) const;
  int heldItemAt(const Ref<Table>& record, int place) const;
  Ref<Creature> build(int species, uint32_t personality) const;
  void applyEggData(Creature& egg, bool specialLocation) const;
  Ref<Creature> hatchNative(const Ref<Creature>& egg) const;
  Rng& rng() const;

  Field& field_;
  const Daycare& daycare_;
  std::optional<int> daycareCompatibility_;  // compatibility of the pair at the daycare on that scale, for the event about its egg
  Ref<Table> evolutions_;                    // the table that `earlierStages_` was made from
  std::map<int, int> earlierStages_;         // each species' earlier stage
};

}  // namespace gen3
