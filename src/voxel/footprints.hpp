// Prints in sand and ash, wet ones beside puddles, and the foam behind swimmers. Who walks is followed from frame to frame.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "base/function_ref.hpp"
#include "voxel/particles.hpp"

namespace voxel {

struct Footprints {
  enum class Ground : uint8_t { None, Open, Sand, Wet, Water };
  struct Walker {
    enum class Kind : uint8_t { Object, Player, Follower, Visitor };
    Kind kind{};
    const void* id = nullptr;  // the same from frame to frame …
    int number = 0;            // … and so is this
    double x = 0, y = 0;       // his feet, in px of the current map
    double floor = 0;
    bool moving = false, bike = false;
    bool sand = true;   // he leaves prints there: the second family's games draw the player's own
    bool wakes = true;  // and foam in water; false where a mod draws it in another way
  };
  using GroundAt = FunctionRef<Ground(double x, double y)>;

  void reset();
  void update(double dt, std::string_view map, std::span<const Walker> walkers, GroundAt groundAt, bool ash);
  void build(Shape& prints, Shape& wakes) const;

  enum class Kind : uint8_t { Sand, Ash, Wet, Wake };
  struct Print {
    Vector at, along;  // the latter: which way he went, one long
    Kind kind{};
    bool tire = false;
    double age = 0;
  };
  std::vector<Print> prints;  // the oldest first
  int rate = 0;               // laid in the last second …
  struct Top {
    Walker who;
    double path = 0;  // px
  };
  Top top;  // … in which he came furthest

 private:
  struct Track {
    Walker who;
    double x = 0, y = 0;   // where his last step was counted …
    double steppedAt = 0;  // … and when
    double walked = 0;     // px towards the next print …
    double path = 0;       // … and in this second
    double wet = 0;        // seconds until his feet are dry
    double printedAt = -1;
    bool rightFoot = false;
  };
  void follow(Track& track, GroundAt groundAt, bool ash);
  void walk(Track& track, double dx, double dy, GroundAt groundAt, bool ash);

  std::vector<Track> tracks_, last_;
  std::string map_;
  double time_ = 0, countedAt_ = 0;
  int laid_ = 0;
};

}  // namespace voxel
