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
  std::optional<int> targetX, targetY;  // the cell it walks to: nobody else may; forget them when you stop it by hand
  std::optional<int> stepFrames;        // steps of the clock per cell. Absent: 16 for the player, 32 for all others
  std::optional<int> stepFramesCur;     // of the cell it is crossing

  // Of the player.
  bool surfing = false;
  int walkPhase = 0;
  bool stepFlip = false;

  // Of an object.
  Ref<Table> def;  // its row of the map: `name`, `index` from 1, `sprite`, `text`, `trainerClass`, `party`, `item`
  std::optional<std::string> facingBeforeTalk;  // while a talk has turned it

  int index() const { return def ? def->get("index").whole() : 0; }
  std::string_view name() const { return def ? def->get("name").text() : std::string_view(); }
  void facePlayer(const Actor& player);
  void place(int x, int y);                                           // at rest on a cell
  void setOut(std::string_view direction, int steps, int cells = 1);  // so many steps of the clock for each cell
  bool advance();                                                     // one of them; true: he has arrived

  // Of an object that strolls about: he turns now and then. The way he wants to go; empty: he stays. Never far from home.
  std::string_view strollWay(Random& chance);
};

// The player's way by the buttons: the direction pressed last counts while it is held, a tap counts once, and a turn takes a moment.
class Steering {
 public:
  std::string_view step(const Input& input, Actor& player);  // where to walk in this step; empty: nowhere, or he still turns
  void arrived() { strolling_ = true; }                      // a bend right after a step needs no turning first
  bool bumped();                                             // false: he has bumped a moment ago
  void tick() {                                              // in every step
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
