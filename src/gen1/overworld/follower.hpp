// `Follower`: the starter that walks behind the player in the third edition. It takes the cell that the player leaves, blocks nothing, and
// scripts do not count it. On the other editions it never shows.
#pragma once

#include "core/map_grid.hpp"
#include "gen1/scripts/actor.hpp"

namespace gen1 {

struct OverworldController;

class Follower {
 public:
  explicit Follower(OverworldController& world) : world_(world) {}

  bool isOut() const;      // out of its ball, wherever it stands
  Actor* current() const;  // null: it is in its ball, or stands where the player does
  void enter();            // on a new map: hidden under the player until the first step
  void comeOut();          // out of its ball, behind the player
  void playerLeaves(core::Cell cell, int pace);
  void makeWay();  // moves under the player
  void update();
  void seamCrossed(core::Cell at);
  bool pressedAt(core::Cell cell);
  int hopLeft() const { return hopLeft_; }
  void startle();  // it cries out, and a bubble shows above it
  bool startled() const;

 private:
  void walkTo(core::Cell cell, int pace);
  bool asleep() const;  // put to sleep by the singer: it stays until it is woken or the player leaves the map

  OverworldController& world_;
  Ref<Actor> actor_;
  bool leftBehind_ = false;              // the player walked on without it; it is back with the next step
  int hopLeft_ = 0, startledUntil_ = 0;  // `startledUntil_`: a step of the clock
};

}  // namespace gen1
