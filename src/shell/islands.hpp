// `Islands`: lets a mod of generation 1 or 2 take its player to generation 3's islands and back. Both games are loaded meanwhile; the shell
// updates the one that is shown.
#pragma once

#include "gen3/game/host_bridge.hpp"
#include "gen3/game/owner.hpp"
#include "shell/machine.hpp"

namespace shell {

class Islands {
 public:
  explicit Islands(Machine& machine);
  ~Islands();

  struct Home {  // the visitor's own game
    core::Game& game;
    int generation;
    std::function<Result<>()> save;
    std::function<void()> title, resume;
    std::function<void(const gen3::HostBridge::Landing&)> arrive;
    std::function<void()> tidy = {};  // called once a frame after its scripts
    std::function<void(Table&)> exposeToGuestGame = {},
                                reclaimFromGuestGame = {};  // copy name, money and coins to the top of its save, and back
  };
  Value serviceFor(Home home);  // what mods get from `service("game3")`

  void switchToShownGame(Ref<core::ServiceOwner>& driven);  // call between frames: switches to the game that is shown now
  void end(Ref<core::ServiceOwner>& driven);                // ends the visit without saving
  bool active() const { return guest_ && !leaving_; }

 private:
  struct GuestState;
  Results enter(const std::shared_ptr<Home>& home, const Value& options);
  Results goHome(const Value& options);
  void bringCompanionsHome(Home& home);
  void restoreOriginalValues(gen3::Gen3Session& session);
  void write(const std::shared_ptr<Home>& home, gen3::HostBridge::Write how);
  template <class F>
  auto withBridge(Home& home, F body);

  Machine& m_;
  std::unique_ptr<GuestState> guestState_;  // kept after a visit, as scripts may still refer to it
  std::shared_ptr<Home> home_;
  Ref<gen3::Owner> guest_;
  Ref<core::ServiceOwner> pausedGame_;  // the visitor's own game, while the islands are shown
  bool leaving_ = false, givenUp_ = false;
};

}  // namespace shell
