// `HeldBattle`: a trainer's battle that waits for a mod's answer. The mod may start it at once or later, with a party of its choice, or
// cancel it. Meanwhile the field is locked; if the session, the map or the script changes all the same, the battle is dropped.
#pragma once

#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/field.hpp"
#include "gen3/scripts/script_vm.hpp"

namespace gen3 {

class HeldBattle : public std::enable_shared_from_this<HeldBattle> {
 public:
  static Result<> hold(BattleBridge& bridge, const Value& foe, BattleRequest request);
  HeldBattle(BattleBridge& bridge, const Value& foe, BattleRequest request);

  bool tryStart();   // called when the battle starts; false: it has become invalid
  bool tryFinish();  // called when the battle is over; false: it has become invalid, and the result does not count
  void cancel(std::string_view why) { drop(request_.cancel, why); }
  void fail(std::string_view why) { drop(request_.failed, why); }
  void reset();
  bool valid() const;

 private:
  // Everything that must stay unchanged while the battle waits.
  struct Conditions {
    Ref<Gen3Session> session;
    Ref<Table> party, foes;
    std::string version, map;
    std::shared_ptr<Field::Locks> locks;
    int run = 0, row = 0;  // the script's run and its current row
    const ObjectEvent* talksTo = nullptr;
    Value trainer, trainerClass;
    bool operator==(const Conditions&) const = default;
  };
  Conditions currentConditions() const;
  bool isUnchanged() const { return !completed_ && currentConditions() == conditions_; }

  bool go(const Value& answer);  // the mod's answer
  void poll();
  void drop(const std::function<void(std::string_view)>& tell, std::string_view why);
  void discard();

  BattleBridge& bridge_;
  const Value foe_;
  BattleRequest request_;
  const Conditions conditions_;
  const uint64_t mods_;                                      // the set of mods when the battle was requested …
  std::vector<std::pair<std::string, uint64_t>> askedMods_;  // … and the mods that were asked
  const std::string lock_ = "battle " + std::to_string(uintptr_t(this));
  bool resumed_ = false, started_ = false, completed_ = false;
  Result<> answer_{};
};

}  // namespace gen3
