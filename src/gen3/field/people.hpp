// `TrainerSight`: trainers who see the player and walk up for a battle. `Follower`: a creature or person behind the player. `CameraObject`:
// an invisible object that scripts move to move the camera.
#pragma once

#include "gen3/session/cells.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

class Field;
struct FieldActor;

class TrainerSight {
 public:
  explicit TrainerSight(Field& field) : field_(field) {}
  bool check();  // true: a trainer has seen the player and walks up to him
  std::optional<int> trainerOf(const ObjectEvent& object) const { return trainerOf(object.def); }
  std::optional<int> trainerOf(const Value& def) const;  // the number of the trainer whom the object's script battles first

 private:
  Value battleOf(const Value& def) const;  // the `trainer_battle` row of the object's script
  bool fightBesideEachOther(const ObjectEvent& one, const ObjectEvent& other) const;
  struct Seen {
    std::string_view dir;
    int cells = 0;  // distance; 0: does not see the player
  };
  Seen sees(const ObjectEvent& object) const;
  bool wayIsFree(const ObjectEvent& object, const Seen& seen) const;
  void approachPlayer(const Ref<ObjectEvent>& object, const Seen& seen);
  void startTalk(const Ref<ObjectEvent>& object, std::string_view dir);
  void waitForTurn(const Ref<ObjectEvent>& object);

  Field& field_;
  Ref<ObjectEvent> secondTrainer_;  // a second trainer who saw the player, and comes after the first
};

class Follower {  // only mods add one, with `follower.graphics` in the dataset's `field`
 public:
  explicit Follower(Field& field) : field_(field) {}
  void update();
  std::optional<FieldActor> actor() const;

 private:
  int graphics() const;  // −1: no follower

  Field& field_;
  std::string map_;  // the map that the cells belong to
  Cell from_, at_;   // it walks from one to the other during the player's step
  std::string facing_ = "down";
  bool flip_ = false;
};

class CameraObject {
 public:
  explicit CameraObject(Field& field);
  ObjectEvent* spawn(std::string_view facing = {});  // returns the existing one, or makes a new one where the camera was left
  bool remove();                                     // false: there was none
  void reset();                                      // centres the camera on the avatar again
  ObjectEvent* object() const;
  bool active() const { return object() != nullptr; }
  Cell offset() const;  // px from the avatar, which the view adds

 private:
  Field& field_;
  mutable Ref<ObjectEvent> object_;
  mutable std::string mapId_;  // the map that it was made on
  Cell lastOffset_;            // the offset at which it was removed
};

}  // namespace gen3
