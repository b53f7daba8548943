// `Islands`: a mod of generation 1 or 2 takes its player to the third generation's islands, and back. Both games are alive meanwhile; the
// shell drives the one that has the window.
#pragma once

#include "gen3/game/host_bridge.hpp"
#include "gen3/game/owner.hpp"
#include "shell/machine.hpp"

namespace shell {

class Islands {
 public:
  explicit Islands(Machine& machine);
  ~Islands();

  struct Home {  // the game that a visitor comes from
    core::Game& game;
    int generation;
    std::function<Result<>()> save;
    std::function<void()> title, resume;
    std::function<void(const gen3::HostBridge::Landing&)> arrive;
    std::function<void()> tidy = {};                       // after its scripts, once a frame
    std::function<void(Table&)> lend = {}, takeBack = {};  // name, money and coins at the top of its save
  };
  Value lentTo(Home home);  // what its mods get as `service("game3")`

  void follow(Ref<core::ServiceOwner>& driven);  // between two frames: who has them from now on
  void end(Ref<core::ServiceOwner>& driven);     // nobody stays there any longer, and nothing more is written

 private:
  struct Ground;
  Results enter(const std::shared_ptr<Home>& home, const Value& options);
  Results goHome(const Value& options);
  void takeAlong(Home& home);
  void remember(gen3::Gen3Session& session);
  void write(const std::shared_ptr<Home>& home, gen3::HostBridge::Write how);
  template <class F>
  auto bridged(Home& home, F body);
  bool active() const { return guest_ && !leaving_; }

  Machine& m_;
  std::unique_ptr<Ground> ground_;  // what scripts still hold of a visit may ask for it
  std::shared_ptr<Home> home_;
  Ref<gen3::Owner> guest_;
  Ref<core::ServiceOwner> waiting_;  // the game at home
  bool leaving_ = false, givenUp_ = false;
};

}  // namespace shell
