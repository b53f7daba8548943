// `Daycare`: creatures that the player leaves with the daycare couple, the levels they gain there, and the eggs that the party carries. The
// records are kept in the session's `modData`; its fields `daycare` and `secondDaycare` refer to the same tables.
#pragma once

#include "gen3/creatures/creature.hpp"
#include "gen3/field/breeding.hpp"

namespace gen3 {

class Field;
struct Game;
struct Gen3Session;

class Daycare {
 public:
  static constexpr int DAYCARE_DEZ_COUNT = 2, PARTY_SIZE = 6, MAX_LEVEL = Creature::MAX_LEVEL;

  explicit Daycare(Field& field);

  Breeding breeding;

  // --- the records. Null: there is no session. Places count from 1.
  static std::string saveKey(const Gen3Session& session);
  Ref<Table> state() const;   // `steps`, `mail`, `stepCounter`, `offspringPersonality`, `eggPending`, and the creatures under 1 and 2
  Ref<Table> second() const;  // `dez`, `mail`, `steps`
  Ref<Creature> dez(const Ref<Table>& record, int place) const;
  static void setDez(const Ref<Table>& record, int place, const Ref<Creature>& dez);
  int count(const Ref<Table>& record) const;
  std::optional<int> findEmptySpot(const Ref<Table>& record) const;
  static bool isEggPending(const Ref<Table>& record);

  // --- levels, moves and prices
  std::string nickname(const Creature* dez) const;
  int levelAfterSteps(const Creature* dez, int steps) const;  // 0: there is none
  int levelsGained(const Creature* dez, int steps) const;
  int cost(const Creature* dez, int steps) const { return 100 + 100 * levelsGained(dez, steps); }
  bool teachMove(Creature* dez, int move) const;  // replaces the oldest move if there is no room; false: it knows the move already
  int applyExperience(const Ref<Creature>& dez, int steps) const;  // → levels gained

  // --- deposit and withdraw. The caller makes sure that the party has room for a creature that comes back.
  bool canSpare(int partyPlace) const;         // another creature that can fight stays in the party
  std::optional<int> deposit(int partyPlace);  // → its place here
  bool depositSecondDaycare(int partyPlace);
  int take(int place);  // → the species; 0: the place is empty
  int takeSecondDaycare();
  void shiftSlots(const Ref<Table>& record) const;
  void addToParty(const Ref<Creature>& dez) const;  // as the last of the party
  void compactParty() const;

  // --- called for every step of the player; → the place in the party of an egg that hatches
  std::optional<int> step();
  int eggCyclesToSubtract() const;
  std::optional<int> tickEggCycles();
  Ref<Creature> hatchDez(const Ref<Creature>& egg) { return breeding.hatchDez(egg); }
  void hatch(int partyPlace);  // without the animation

 private:
  Ref<Table> storedRecord(Ref<Table> Gen3Session::*member, const char* name) const;
  struct TakenCreature {
    Ref<Creature> dez;
    Ref<Table> mail;
  };
  std::optional<TakenCreature> takeFromParty(int partyPlace) const;
  int withdraw(const Ref<Creature>& dez, int steps, const Value& mail) const;
  void installSpecials();

  Field& field_;
};

// A move list's entry: a number, or a record that tools write.
int moveNumberOf(const Value& entry);

}  // namespace gen3
