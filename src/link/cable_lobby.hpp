// The page of the cable club's lobby: the groups and players there, and what the player can do.
#pragma once

#include "gen3/screens/screen.hpp"
#include "link/cable_entry.hpp"

namespace links {

struct CableLobby final : gen3::Screen {
  CableLobby(gen3::Game& game, CableEntry& entry) : Screen(game, "cable_lobby", table(), Kind::Box), entry_(entry) {}

 private:
  Value pointsAt() const override;  // the row's id
  void step() override;
  void paint() override;

  CableEntry& entry_;
};

}  // namespace links
