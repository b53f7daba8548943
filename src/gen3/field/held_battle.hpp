// `HeldBattle`: a trainer's battle that mods look at before it begins. They may begin it at once or later, with a party of their choice, or
// call it off. Meanwhile the field stands still; should the world change all the same, the battle is forgotten.
#pragma once

#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/field.hpp"
#include "gen3/scripts/script_vm.hpp"

namespace gen3 {

class HeldBattle : public std::enable_shared_from_this<HeldBattle> {
 public:
  static Result<> hold(BattleBridge& bridge, const Value& foe, BattleRequest request);
  HeldBattle(BattleBridge& bridge, const Value& foe, BattleRequest request);

  bool begins();  // now; false: too late
  bool ends();    // it is over; false: nobody wants to know
  void cancel(std::string_view why) { drop(request_.cancel, why); }
  void fail(std::string_view why) { drop(request_.failed, why); }
  void reset();
  bool valid() const;

 private:
  // All that must still be so.
  struct World {
    Ref<Gen3Session> session;
    Ref<Table> party, foes;
    std::string version, map;
    std::shared_ptr<Field::Locks> locks;
    int run = 0, row = 0;  // of the script that asked
    const ObjectEvent* talksTo = nullptr;
    Value trainer, trainerClass;
    bool operator==(const World&) const = default;
  };
  World now() const;
  bool stands() const { return !completed_ && now() == world_; }

  bool go(const Value& answer);  // the mod's word
  void poll();
  void drop(const std::function<void(std::string_view)>& tell, std::string_view why);
  void discard();

  BattleBridge& bridge_;
  const Value foe_;
  BattleRequest request_;
  const World world_;
  const uint64_t mods_;                                  // those that were loaded …
  std::vector<std::pair<std::string, uint64_t>> asked_;  // … and who of them was asked
  const std::string lock_ = "battle " + std::to_string(uintptr_t(this));
  bool resumed_ = false, started_ = false, completed_ = false;
  Result<> answer_{};
};

}  // namespace gen3
