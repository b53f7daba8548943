// Footprints in sand and ash, wet ones after puddles, and the wake of swimmers. Everybody who walks is tracked from frame to frame.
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
    const void* id = nullptr;  // `id` and `number` identify a walker across frames
    int number = 0;
    double x = 0, y = 0;  // the feet, in px of the current map
    double floor = 0;
    bool moving = false, bike = false;
    bool sand = true;   // leaves prints in sand; false for the player where the game draws them itself
    bool wakes = true;  // leaves a wake in water; false for figures of mods
  };
  using GroundAt = FunctionRef<Ground(double x, double y)>;

  void reset();
  void update(double dt, std::string_view map, std::span<const Walker> walkers, GroundAt groundAt, bool ash);
  void build(Shape& prints, Shape& wakes) const;

  enum class Kind : uint8_t { Sand, Ash, Wet, Wake };
  struct Print {
    Vector at, along;  // `along`: unit vector of the walking direction
    Kind kind{};
    bool tire = false;
    double age = 0;
  };
  std::vector<Print> prints;  // oldest first
  int rate = 0;               // prints in the last second
  struct Top {
    Walker who;
    double path = 0;  // px
  };
  Top top;  // the walker that moved furthest in the last second

 private:
  struct Track {
    Walker who;
    double x = 0, y = 0;  // position and time of the last counted step
    double steppedAt = 0;
    double walked = 0;  // px since the last print
    double path = 0;    // px in this second
    double wet = 0;     // seconds until the feet are dry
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
