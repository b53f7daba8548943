// `Actor`: the player, a person or a thing on the map. Cells are 16 px; code that moves an actor by hand sets both its cell and its px.
#pragma once

#include "base/random.hpp"
#include "core/input.hpp"

namespace core {

struct Actor : Object {
  RECORD(Actor)
  static const Operation OPERATIONS[1];

  int cellX = 0, cellY = 0;
  double px = 0, py = 0;
  std::string facing = "down";
  bool moving = false;
  std::optional<int> targetX, targetY;  // the cell it walks to, closed to all others; clear them when you stop the actor by hand
  std::optional<int> stepFrames;        // steps of the clock per cell. Absent: 16 for the player, 32 for all others
  std::optional<int> stepFramesCur;     // the same for the cell it is crossing now

  // Only for the player:
  bool surfing = false;
  int walkPhase = 0;
  bool stepFlip = false;

  // Only for map objects:
  Ref<Table> def;  // its row of the map: `name`, `index` from 1, `sprite`, `text`, `trainerClass`, `party`, `item`
  std::optional<std::string> facingBeforeTalk;  // set while a talk has turned it

  int index() const { return def ? def->get("index").whole() : 0; }
  std::string_view name() const { return def ? def->get("name").text() : std::string_view(); }
  void facePlayer(const Actor& player);
  void place(int x, int y);                                              // puts it at rest on a cell
  void startWalk(std::string_view direction, int steps, int cells = 1);  // starts to walk, at so many steps of the clock for each cell
  bool advance();                                                        // one step of the clock; true: it has arrived

  // For an object that wanders about: the direction it wants to walk now, never far from home; empty: it stays. Now and then it only turns.
  std::string_view strollDirection(Random& chance);
};

// `Steering`: turns buttons into the player's steps. The direction pressed last counts while it is held, a tap counts once, and turning
// takes a moment.
class Steering {
 public:
  std::string_view step(const Input& input, Actor& player);  // where to walk in this step; empty: nowhere, or the player is still turning
  void arrived() { strolling_ = true; }                      // a bend right after a step needs no turning first
  bool bumpSoundDue();  // the player walked into something; true when the bump sound is due, which needs a pause between two
  void tick() {         // call it in every step
    if (bumpLeft_ > 0) --bumpLeft_;
  }
  bool keptWalking = false;  // the direction has been held since the map was entered: it does not lead back through the door

 private:
  std::string_view wanted(const Input& input);

  std::string held_;
  bool strolling_ = false;
  int turnLeft_ = 0, bumpLeft_ = 0;
};

}  // namespace core
