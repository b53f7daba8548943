// `Warp`: the way to another map as the player sees it: doors, stairs, holes, pads, ropes, and the fades between.
#pragma once

#include <functional>

#include "gen3/session/cells.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

class Field;

class Warp {
 public:
  explicit Warp(Field& field) : field_(field) {}

  bool isBusy() const { return busy_; }  // from the request to the end of the fade in
  bool isEscalatorActive() const { return escalator_; }
  void clear();
  void update();  // once a step of the clock

  void request(std::string_view map, int x, int y, std::string_view facing, const WarpOptions& options);
  bool startTeleport(std::string_view map, int x, int y, Cell from);
  bool startFall(std::string_view map, int x, int y, Cell from);
  using Arrival = std::function<void(std::string_view map, int x, int y)>;
  void startEscapeRope(std::string_view map, int x, int y, Arrival done);  // at black `done` loads the map
  void startDive(std::string_view map, int x, int y);

  struct FadeModes {
    Fade::Mode out, in;
  };
  FadeModes fadeModes(std::string_view destMap) const;
  void mapTransition(std::string_view destMap, std::function<void()> onSetUp);  // at black
  void releaseField();                                                          // once no fade runs

 private:
  Field& field_;
  bool busy_ = false, escalator_ = false;
};

}  // namespace gen3
