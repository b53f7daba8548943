// `Warp`: moves the player to another map with everything that is seen on the way: doors, stairs, holes, warp pads, escape ropes, fades.
#pragma once

#include <functional>

#include "base/fiber.hpp"
#include "base/function_ref.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

class Field;

class Warp {
 public:
  explicit Warp(Field& field) : field_(field) {}

  bool isBusy() const { return flow_ != nullptr; }  // from the request until the avatar has arrived
  bool isEscalatorActive() const { return escalator_; }
  void clear();  // cancels a running warp; the avatar stays where it is

  // Does nothing but unlock the field if there is no such map.
  void request(std::string_view map, int x, int y, std::string_view facing, const WarpOptions& options);
  bool startTeleport(std::string_view map, int x, int y, Cell from);
  bool startFall(std::string_view map, int x, int y, Cell from);
  using Arrival = std::function<void(std::string_view map, int x, int y)>;
  void startEscapeRope(std::string_view map, int x, int y, Arrival done);  // `done` has to load the map; it is called at black
  void startDive(std::string_view map, int x, int y);

  struct FadeModes {
    Fade::Mode out, in;
  };
  FadeModes fadeModes(std::string_view destMap) const;
  void mapTransition(std::string_view destMap, std::function<void()> onSetUp);  // scenes between two maps; `onSetUp` is called at black
  void releaseField();                                                          // unlocks it as soon as no fade runs

 private:
  enum class WarpKind { Cell, Door, Mat, Stairs, Escalator };
  struct Journey {
    std::string map;
    int x = 0, y = 0;
    std::string facing;
    WarpKind way = WarpKind::Cell;
    Cell from;
    bool fade = true;
  };

  // --- the flow (warp.cpp)
  bool exists(std::string_view map);
  void depart(const Journey& journey, std::optional<Cell> from);
  void begin(std::function<void()> body);
  void finish();
  void unlockUnlessScriptRuns();
  void until(FunctionRef<bool()> met);
  void pause(int steps);
  void fadeOut(std::string_view destMap);
  void fadeIn();
  bool land(const Journey& journey);

  // --- leaving and arriving (warp_ways.cpp)
  WarpKind warpKindFor(const WarpOptions& options) const;
  void playDeparture(const Journey& journey);
  void playArrival(const Journey& journey, WarpKind by);
  void arriveThroughDoor(const Journey& journey);
  void offsetAvatar(Cell speed, int steps);
  void slideAvatar(Cell speed, int steps, bool out);
  void spin(bool out);
  void stepOnTheSpot(int frames);
  void walk(std::string_view dir);
  void play(std::string_view effect) const;

  Field& field_;
  std::shared_ptr<Fiber> flow_;
  bool escalator_ = false, up_ = false;
};

}  // namespace gen3
