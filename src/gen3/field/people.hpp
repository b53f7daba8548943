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
  bool check();  // true: a trainer has seen the player and walks up to him
  std::optional<int> trainerOf(const ObjectEvent& object) const { return trainerOf(object.def); }
  std::optional<int> trainerOf(const Value& def) const;  // whom his script sends into battle first

 private:
  Value battleOf(const Value& def) const;  // that row of his script
  bool fightBesideEachOther(const ObjectEvent& one, const ObjectEvent& other) const;
  struct Seen {
    std::string_view dir;
    int cells = 0;  // 0: he does not see the player
  };
  Seen sees(const ObjectEvent& object) const;
  bool wayIsFree(const ObjectEvent& object, const Seen& seen) const;
  void come(const Ref<ObjectEvent>& object, const Seen& seen);
  void speak(const Ref<ObjectEvent>& object, std::string_view dir);
  void waitForTurn(const Ref<ObjectEvent>& object);

  Field& field_;
  Ref<ObjectEvent> next_;  // saw the player too, and comes when the first is done
};

class Follower {  // only mods bring one: `follower` {`graphics`} among the field's data
 public:
  explicit Follower(Field& field) : field_(field) {}
  void update();
  std::optional<FieldActor> actor() const;

 private:
  int graphics() const;  // -1: nobody follows

  Field& field_;
  std::string map_;  // on which the cells count
  Cell from_, at_;   // it goes from one to the other while the player takes his step
  std::string facing_ = "down";
  bool flip_ = false;
};

class CameraObject {
 public:
  explicit CameraObject(Field& field);
  ObjectEvent* spawn(std::string_view facing = {});  // the one that is there, else a new one where the picture was left
  bool remove();                                     // false: there was none of ours
  void reset();                                      // the picture is centred on the avatar again
  ObjectEvent* object() const;
  bool active() const { return object() != nullptr; }
  Cell offset() const;  // px from the avatar: the view adds it

 private:
  Field& field_;
  mutable Ref<ObjectEvent> eye_;
  mutable std::string mapId_;  // on which it was made
  Cell rest_;                  // where it was left
};

}  // namespace gen3
