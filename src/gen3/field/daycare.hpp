// `Daycare`: who stays with the couple, what they learn there, and the eggs that the player carries. The records lie in the session's
// `modData`, where tools and other rooms find them; the session's own fields name the very same tables.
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

  // --- the records. Null: nobody plays. Places count from 1.
  static std::string saveKey(const Gen3Session& session);
  Ref<Table> state() const;   // `steps`, `mail`, `stepCounter`, `offspringPersonality`, `eggPending`, and the creatures under 1 and 2
  Ref<Table> second() const;  // `dez`, `mail`, `steps`
  Ref<Creature> dez(const Ref<Table>& record, int place) const;
  static void setDez(const Ref<Table>& record, int place, const Ref<Creature>& dez);
  int count(const Ref<Table>& record) const;
  std::optional<int> findEmptySpot(const Ref<Table>& record) const;
  static bool isEggPending(const Ref<Table>& record);

  // --- what they learn, and what it costs
  std::string nickname(const Creature* dez) const;
  int levelAfterSteps(const Creature* dez, int steps) const;  // 0: there is none
  int levelsGained(const Creature* dez, int steps) const;
  int cost(const Creature* dez, int steps) const { return 100 + 100 * levelsGained(dez, steps); }
  bool teachMove(Creature* dez, int move) const;                   // the oldest one makes room; false: it is known
  int applyExperience(const Ref<Creature>& dez, int steps) const;  // → levels

  // --- in and out. The caller makes sure that the party has room for one that comes back.
  bool canSpare(int partyPlace) const;         // somebody able to fight stays with the player
  std::optional<int> deposit(int partyPlace);  // → its place here
  bool depositSecondDaycare(int partyPlace);
  int take(int place);  // → the species; 0: nobody is there
  int takeSecondDaycare();
  void shiftSlots(const Ref<Table>& record) const;
  void join(const Ref<Creature>& dez) const;  // behind the last of the party
  void compactParty() const;

  // --- on the road (every step): the place in the party of an egg that hatches
  std::optional<int> step();
  int eggCyclesToSubtract() const;
  std::optional<int> tickEggCycles();
  Ref<Creature> hatchDez(const Ref<Creature>& egg) { return breeding.hatchDez(egg); }
  void hatch(int partyPlace);  // without a scene

 private:
  Ref<Table> kept(Ref<Table> Gen3Session::*member, const char* name) const;
  struct Boxed {
    Ref<Creature> dez;
    Ref<Table> mail;
  };
  std::optional<Boxed> box(int partyPlace) const;
  int withdraw(const Ref<Creature>& dez, int steps, const Value& mail) const;
  void installSpecials();

  Field& field_;
};

// A move list's entry: a number, or a record that tools write.
int moveIn(const Value& entry);

}  // namespace gen3
