// Small services around people: trainers who see the player, somebody who follows him, and the camera as an object that scripts move.
#pragma once

#include "gen3/session/cells.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

class Field;
struct FieldActor;

class TrainerSight {
 public:
  explicit TrainerSight(Field& field) : field_(field) {}
  bool check();  // true: one comes over
  void reset() {}

 private:
  [[maybe_unused]] Field& field_;
};

class Follower {  // only mods bring one
 public:
  explicit Follower(Field& field) : field_(field) {}
  void update() {}
  void reset() {}
  std::optional<FieldActor> actor() const;

 private:
  [[maybe_unused]] Field& field_;
};

class CameraObject {
 public:
  explicit CameraObject(Field& field) : field_(field) {}
  void spawn() {}
  void remove() {}
  bool active() const { return false; }
  Cell offset() const { return {}; }  // px from the avatar: the view adds it

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
