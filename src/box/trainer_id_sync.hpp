// `TrainerIdSync`: gives all of the player's saves, and the creatures that belong to them, the same trainer id and name. Each step reads or
// plans one save; everything is written together at the end.
#pragma once

#include "box/service.hpp"
#include "box/trainer_replacer.hpp"

namespace box {

class TrainerIdSync {
 public:
  static constexpr size_t MAX_LINKS = 240;

  // The save whose trainer the others shall get.
  TrainerIdSync(const Service::Needs& needs, std::string scope, std::string slot);

  bool step();  // true: finished
  double progress() const;
  std::string error;  // empty: no error
  SyncReport report;
  int written = 0;  // number of saves
  bool boxUpdated = false;

 private:
  enum class Phase { Read, Plan, Commit, Done };
  struct Member {
    std::string scope, cart, version, slot, path, text;
    Ref<Table> save{};
    int generation = 1;
    TrainerProfile profile{};
    std::string giftKey{};  // before the change
    bool changed = false;
    BoxSource source() const { return {.version = version, .slotId = slot, .cartId = cart, .path = path}; }
  };

  Result<> begin();
  Result<> check(const Member& member);
  Result<> read(Member& member);
  Result<> chooseTarget();
  Result<> fits(int generation) const;
  Result<> plan(Member& member);
  Result<> commit();
  void link(Member& member, const Value& options);
  Result<> replaceInWarehouse();
  Result<> replaceInEntry(const Value& entry);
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
  std::optional<std::string> boxText_, optionsText_;  // at the start; none: there is no such file
};

}  // namespace box
