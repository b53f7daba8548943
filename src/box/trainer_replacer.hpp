// `TrainerReplacer`: replaces the trainer of everything that belongs to one of the player's saves: creatures, mail, the secret base, and
// the save itself. Changes decoded records in place.
#pragma once

#include <vector>

#include "box/trainer_identity.hpp"

namespace box {

struct SyncReport {
  int mons = 0, personalities = 0, spotPatterns = 0;  // how many were changed; a spot pattern follows from the personality
  int unknown = 0;                                    // creatures whose owner cannot be determined
};

class TrainerReplacer {
 public:
  // `target` must have a secret id, whatever its generation.
  TrainerReplacer(const TrainerProfile& target, const Owners& owners, SyncReport& report)
      : target_(target), owners_(owners), report_(report) {}

  static std::vector<Ref<Table>> monsOf(const Value& save, int generation);
  Result<bool> save(Table& save, int generation);  // true: something has changed
  // `local`: the trainer of the save that contains it; null for the warehouse.
  Result<bool> creature(Table& dez, int generation, const TrainerProfile* local);

 private:
  Result<bool> replaceTrainer(Table& dez, int generation, const TrainerProfile* local);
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
