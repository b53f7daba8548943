// `PlayerState` and `ObjectEvent`: the avatar and the people of the map as plain records. All code may read and write them; only the field
// moves them.
#pragma once

#include <functional>

#include "base/object.hpp"

namespace gen3 {

struct PlayerState : Object {
  RECORD(PlayerState)
  static constexpr Alias ALIASES[] = {{"x", "cellX"}, {"y", "cellY"}};

  // At rest the target equals the cell; during a step both cells are occupied.
  int cellX = 0, cellY = 0, targetX = 0, targetY = 0, prevCellX = 0, prevCellY = 0;
  double px = 0, py = 0;
  std::string facing = "down", moveDir = "down";
  bool facingLocked = false, moving = false;
  double progress = 0;  // of the step, 0 to 1
  int stepFrames = 0;
  bool running = false, jumping = false, surfing = false, surfHopping = false, dismounting = false, underwater = false, biking = false;
  std::optional<std::string> bikeType;  // "mach", "acro"
  bool spinning = false, animDisabled = false, boulderPush = false, fishing = false, flyRide = false;
  int elevation = 3;  // the last elevation that was not 0
  int currentElevation = 3;

  int spriteXOffset = 0, spriteYOffset = 0;
  int oamPriority = 2;
  std::optional<int> fixedPriority;
  int subpriority = 83;
  bool hideReflection = false, visible = true;
  int fieldMoveAnim = 0, fieldMoveTotal = 0;  // remaining steps; total steps
  std::optional<std::string> fieldMoveKind;
  Ref<Table> acroAnim;  // `kind`, `clock`, `paused`
  int stepAnim = 0, animClock = 0;
  std::function<void()> stepDone;  // called at the end of a scripted step
};

struct ObjectEvent : Object {
  RECORD(ObjectEvent)
  static constexpr Alias ALIASES[] = {{"index", "localId"}, {"gfx", "graphicsId"}, {"graphics", "graphicsId"}};

  Value localId;  // a number from 1, or the name of a character that a mod added
  Value def;      // the row it was made from
  int cellX = 0, cellY = 0, targetX = 0, targetY = 0;
  double px = 0, py = 0;
  bool moving = false;
  std::string facing = "down";
  int elevation = 3;
  Value graphicsId;
  bool frozen = false, scriptBusy = false, visible = true, hidden = false, invisible = false, passable = false;
  std::optional<int> fadeIn;
  Value foreignMap, virtualId;

  bool stepFlip = false;
  std::optional<int> customFrame;
  int raiseX = 0, raiseY = 0, bowFrames = 0;
  bool raiseHand = false, fixedPriority = false, hideReflection = false;
  std::optional<int> fixedClass;  // its class in the drawing order when `fixedPriority` was set
  int subpriority = 0;
  Value disguise, berryTree, jumpArc, sprite;
};

}  // namespace gen3
