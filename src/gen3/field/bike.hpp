// `Bike`: the two bicycles of the `dunmere` family and the timed run on the cycling road. The other family's bicycle is a faster walk.
#pragma once

#include <array>

#include "core/input.hpp"
#include "gen3/session/behaviors.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

class Field;
struct Gen3Session;

class Bike {
 public:
  enum Speed { STANDING, NORMAL, FAST, FASTER, FASTEST };
  enum Collision {
    NONE,
    OUTSIDE_RANGE,
    IMPASSABLE,
    ELEVATION_MISMATCH,
    OBJECT_EVENT,
    STOP_SURFING,
    LEDGE_JUMP,
    PUSHED_BOULDER,
    ROTATING_GATE,
    WHEELIE_HOP,
    ISOLATED_VERTICAL_RAIL,
    ISOLATED_HORIZONTAL_RAIL,
    VERTICAL_RAIL,
    HORIZONTAL_RAIL
  };
  enum Running { NOT_MOVING, TURN_DIRECTION, MOVING };
  enum Acro { RIDING, TURNING, WHEELIE_STANDING, BUNNY_HOP, WHEELIE_MOVING, SIDE_JUMP, TURN_JUMP };

  explicit Bike(Field& field) : field_(field) {}

  bool has() const;  // the edition has these two

  // --- riding (bike.cpp)
  struct State {
    Acro acroState = RIDING;
    std::string_view newDirBackup = {};  // the direction of a turn that has begun; empty: none
    int frameCounter = 0;
    int speed = STANDING;
    Running running = NOT_MOVING;
    uint32_t dirHistory = 0, abHistory = 0;  // eight entries of four bits, the newest lowest
    std::array<uint8_t, 8> dirTimers{}, abTimers{};
    bool cyclingChallenge = false;
    int collisions = 0, cyclingTimer = 0;
  } state;
  struct Transition {
    std::string_view name, dir;
    bool operator==(const Transition&) const = default;
  };

  void clearState(uint32_t dirHistory = 0, uint32_t abHistory = 0);
  void updateCounterSpeed(int counter);
  Speed playerSpeed() const;
  Transition update(const core::Input* input);  // while the avatar is at rest; empty: no input, or something else took over
  void stop();
  bool getOnOff(std::string_view kind);  // "mach" "acro" → mounted
  bool bikingDisallowedByPlayer() const;
  bool runningDisallowedByMetatile(Behaviors::Id id) const;
  bool notUsingAcroOnBumpySlope() const;
  bool onRail() const;
  static Collision acroCollision(Behaviors::Id id);
  static bool canFaceDir(std::string_view dir, Behaviors::Id id);
  Collision collision(std::string_view dir);
  Transition machTransition(std::string_view dir);  // empty: none is held

  // --- tricks (bike_acro.cpp)
  void historyUpdate(const core::Input* input);  // every step of the clock while the trick bicycle is ridden
  std::string_view jumpDirection() const;        // of a fresh press; empty: none
  struct Held {
    bool b = false, bNew = false;
  };
  Transition acroInput(std::string_view dir, Held held);

  // --- the timed run (bike_challenge.cpp)
  void beginCyclingRoadChallenge();
  void resetCyclingRoadChallenge();
  struct Run {
    int frames = 0, collisions = 0;
  };
  Run finishCyclingRoadChallenge() const;
  struct Results {
    int score = 0;
    std::string collisions, time;
  };
  Results cyclingRoadResults(Run run) const;
  void recordCyclingRoadResults(Run run);
  void installSpecials();

 private:
  struct StepOptions {
    std::string_view jump = {}, anim = {};
  };

  std::string_view movementDirection() const;
  Behaviors::Id behaviorHere() const;
  static bool blocks(Collision kind) { return kind > NONE && kind < VERTICAL_RAIL; }
  bool locked() const;
  void resetSpeed();
  void handleBumpySlopeJump();

  // --- acting on the avatar
  void faceDir(std::string_view dir);
  void faceWithoutTrick(std::string_view dir);
  void bump(std::string_view dir);
  void jumpLedge(std::string_view dir);
  bool stepTo(std::string_view dir, int frames, const StepOptions& options);
  bool stepTo(std::string_view dir, int frames) { return stepTo(dir, frames, {}); }
  void animateOnSpot(std::string_view dir, int frames, std::string_view anim, std::string_view jump = {});

  void machAct(const Transition& transition);
  void machAdvance(std::string_view dir, bool speedsUp);

  // --- the trick bicycle: the next transition, by its state …
  bool isOnBumpySlope() const { return Behaviors::isBumpySlope(behaviorHere()); }
  Transition riding(std::string_view dir, Held held);
  Transition turning(std::string_view dir, Held held);
  Transition wheelieStanding(std::string_view dir, Held held);
  Transition bunnyHop(std::string_view dir, Held held);
  Transition wheelieMoving(std::string_view dir, Held held);
  Transition sideJump(std::string_view dir, Held held);
  Transition turnJump(std::string_view dir, Held held);
  // … and how each transition is carried out
  void acroAct(const Transition& transition);
  void idleWheelie(std::string_view dir);
  void endWheelie(std::string_view dir);
  void standingHop(std::string_view dir);
  void hopForward(std::string_view dir);
  void jumpSideways(std::string_view dir);
  void jumpAndTurn(std::string_view dir);
  void startWheelie(std::string_view dir);
  void startMovingWheelie(std::string_view dir);
  void continueWheelie(std::string_view dir);
  void hopOverLedge(std::string_view dir);
  void rideWheelie(std::string_view dir, std::string_view anim);
  void lowerWheelie(std::string_view dir);
  void rideForward(std::string_view dir);

  Field& field_;
  bool locked_ = false;  // the field was locked at the last step
};

}  // namespace gen3
