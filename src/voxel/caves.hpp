// The air of a cave: drifting dust that catches the light, and an occasional drop from the ceiling.
#pragma once

#include <optional>

#include "base/function_ref.hpp"
#include "voxel/particles.hpp"

namespace voxel {

struct CaveAir {
  struct Ground {
    double height = 0;
    bool water = false;
  };
  using GroundAt = FunctionRef<Ground(double x, double y)>;

  void reset();  // when the map changes
  void update(const AirStep& step, const Vector& feet, GroundAt ground, Random& chance);
  void build(Shape& glow) const;

  struct Mote {
    Vector at;
    double phase = 0, life = 0, age = 0, speed = 1;
  };
  struct Drop {
    Vector at;
    Ground ground;
    double speed = 0;  // downwards
  };
  struct Ring {
    Vector at;
    double life = 0, size = 0, age = 0;
  };
  std::vector<Mote> motes;
  std::vector<Drop> drops;
  std::vector<Ring> rings;

 private:
  static constexpr double FIRST_DROP = 1.2;
  double time_ = 0, nextDrop_ = FIRST_DROP;
};

}  // namespace voxel
