// `TrainerStamp`: gives what belongs to one of the player's saves to the one trainer that he has chosen: creatures, mail, his secret base
// and the save itself. Works on decoded records, in place.
#pragma once

#include <vector>

#include "box/trainer_identity.hpp"

namespace box {

struct SyncReport {
  int mons = 0, personalities = 0, spotPatterns = 0;  // that changed; a spot pattern follows from the personality
  int unknown = 0;                                    // nobody can tell whose they are
};

class TrainerStamp {
 public:
  // `target` has a secret id, whatever generation it comes from.
  TrainerStamp(const TrainerProfile& target, const Owners& owners, SyncReport& report)
      : target_(target), owners_(owners), report_(report) {}

  static std::vector<Ref<Table>> monsOf(const Value& save, int generation);
  Result<bool> save(Table& save, int generation);  // true: something changed
  // `local`: who plays the save it lies in; null for the warehouse.
  Result<bool> creature(Table& dez, int generation, const TrainerProfile* local);

 private:
  Result<bool> stamp(Table& dez, int generation, const TrainerProfile* local);
  bool identity(Table& dez, int generation);
  Result<bool> dayCareBlock(Table& save, const TrainerProfile& old);
  bool mails(const Value& save, int generation, const TrainerProfile& old);
  bool mail(const Value& mail, int generation, const TrainerProfile& old);
  Result<bool> islands(const Value& save, int generation, const TrainerProfile& old);
  bool secretBase(const Value& save, const TrainerProfile& old);
  bool differs(const TrainerProfile& old, int generation) const;

  const TrainerProfile& target_;
  const Owners& owners_;
  SyncReport& report_;
};

}  // namespace box
