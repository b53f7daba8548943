// `MovementTypes`: how people of the map move on their own: stand, look around, wander, walk to and fro. `Person` is one of them with the
// state of its current step.
#pragma once

#include "base/function_ref.hpp"
#include "base/random.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

// `ObjectEvent` holds what other services use; the fields here are for movement alone.
struct Person final : ObjectEvent {
  int movement = 0;  // its movement type
  Cell home;         // where it starts; wandering people stay near it
  int range = 0;     // cells from `home`; 0: unlimited

  int wait = 0;         // steps until its next action
  bool rested = false;  // the pause is over
  int frames = 0, elapsed = 0, height = 0;
  bool facingLocked = false;
  std::string_view turnsTo = {};  // applied when the current step ends

  Cell cell() const { return {cellX, cellY}; }
  void place(Cell at);
  void turn(std::string_view dir);
  void begin(Cell to, std::string_view dir, int steps, int jump = 0);  // `to` may be its own cell: it then walks on the spot
  bool advance();                                                      // → the step is finished
  int walkPhase() const;
};

struct MovementTypes {
  static constexpr int NEVER_NEXT_DOOR = 0x4C;  // this movement type is only shown on its own map, never from a neighbour

  struct Ground {
    FunctionRef<bool(const Person& person, Cell to, std::string_view dir)> free;
    Random& chance;
  };
  static std::string_view initialFacing(int type);
  static void think(Person& person, const Ground& ground);  // once a step, for a person at rest
};

}  // namespace gen3
