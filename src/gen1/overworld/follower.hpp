// `Follower`: the starter of the third edition on the map. It takes the cell that the player leaves, blocks nobody, and no
// script counts it. On the other editions it never shows.
#pragma once

#include "core/map_grid.hpp"
#include "gen1/scripts/actor.hpp"

namespace gen1 {

struct OverworldController;

class Follower {
 public:
  explicit Follower(OverworldController& world) : world_(world) {}

  bool out() const;        // of its ball, wherever it stands
  Actor* current() const;  // null while it rests in its ball, or stands where the player does
  void enter();            // a new map: out of the player's shadow with the first step
  void comeOut();          // of its ball, behind the player
  void playerLeaves(core::Cell cell, int pace);
  void makeWay();  // into the player's shadow
  void update();
  void seamCrossed(core::Cell at);
  bool pressedAt(core::Cell cell);
  int hopLeft() const { return hopLeft_; }
  void startle();  // it cries out, and a bubble shows above it
  bool startled() const;

 private:
  void walkTo(core::Cell cell, int pace);
  bool asleep() const;  // a singer's doing: it stays where it lies until it is woken, or the map is left

  OverworldController& world_;
  Ref<Actor> actor_;
  bool away_ = false;                    // while the player walked on without it; it is back with the next step
  int hopLeft_ = 0, startledUntil_ = 0;  // step of the clock
};

}  // namespace gen1
