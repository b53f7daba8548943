// `TrainerIdSync`: one trainer for all of the player's saves, and for every creature that belongs to one of them. A save is read or planned
// in each step; nothing is written before all are planned, and then all together.
#pragma once

#include "box/service.hpp"
#include "box/trainer_stamp.hpp"

namespace box {

class TrainerIdSync {
 public:
  static constexpr size_t MOST_LINKS = 240;

  // `scope` and `slot` of the save whose trainer he chose.
  TrainerIdSync(const Service::Needs& needs, std::string scope, std::string slot);

  bool step();  // true: it is over
  double progress() const;
  std::string error;  // empty: everything went well
  SyncReport report;
  int written = 0;  // saves
  bool boxUpdated = false;

 private:
  enum class Phase { Read, Plan, Commit, Done };
  struct Member {
    std::string scope, cart, version, slot, path, text;
    Ref<Table> save{};
    int generation = 1;
    TrainerProfile profile{};
    std::string giftKey{};  // as it was
    bool changed = false;
    BoxSource source() const { return {.version = version, .slotId = slot, .cartId = cart, .path = path}; }
  };

  Result<> begin();
  Result<> check(const Member& member);
  Result<> read(Member& member);
  Result<> settleTarget();
  Result<> fits(int generation) const;
  Result<> plan(Member& member);
  Result<> commit();
  void link(Member& member, const Value& options);
  Result<> stampWarehouse();
  Result<> stampEntry(const Value& entry);
  Result<> unchangedOnDisk();
  std::optional<std::string> textOf(const std::string& path);

  Service::Needs needs_;
  const std::string scope_, slot_;
  Phase phase_ = Phase::Read;
  size_t at_ = 0;
  std::vector<Member> members_;
  Owners owners_;
  std::optional<TrainerProfile> target_;
  Store::State warehouse_;
  std::optional<std::string> boxText_, optionsText_;  // as they were at the start; none: there is no such file
};

}  // namespace box
