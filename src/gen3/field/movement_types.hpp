// `MovementTypes`: what people do when nobody tells them: stand, look around, wander, walk to and fro. With them `Person`: one of them, and
// the step that he takes.
#pragma once

#include "base/function_ref.hpp"
#include "base/random.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

// What everybody may see stands in the record; the rest is how he moves.
struct Person final : ObjectEvent {
  int movement = 0;  // his type
  Cell home;         // those that wander stay near it
  int range = 0;     // cells; 0: as far as he likes

  int wait = 0;         // steps until he does something
  bool rested = false;  // the wait is behind him
  int frames = 0, elapsed = 0, height = 0;
  bool facingLocked = false;
  std::string_view turnsTo = {};  // as soon as he stands

  Cell cell() const { return {cellX, cellY}; }
  void place(Cell at);
  void turn(std::string_view dir);
  void begin(Cell to, std::string_view dir, int steps, int jump = 0);  // `to` may be where he stands: his feet move
  bool advance();                                                      // → he has arrived
  int walkPhase() const;
};

struct MovementTypes {
  static constexpr int NEVER_NEXT_DOOR = 0x4C;  // only seen on his own map

  struct Ground {
    FunctionRef<bool(const Person& person, Cell to, std::string_view dir)> free;
    Random& chance;
  };
  static std::string_view initialFacing(int type);
  static void think(Person& person, const Ground& ground);  // one step of somebody at rest
};

}  // namespace gen3
