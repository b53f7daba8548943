// Shared by all particles: the current frame's step, random numbers, and the small quads they are drawn with.
#pragma once

#include "base/random.hpp"
#include "voxel/camera.hpp"
#include "voxel/shape.hpp"

namespace voxel {

struct AirStep {
  double dt = 1 / 60.;            // seconds
  WorldRect view;                 // where particles exist, in px of the current map
  double shiftX = 0, shiftY = 0;  // from the map that the landscape was built for to the current one
  double budget = 1;              // lower on slow devices
  double wind = .9;               // px that the top of a tree sways

  static constexpr double LONGEST = .1;
  double seconds() const { return std::min(dt, LONGEST); }
  bool sees(double x, double y, double margin = 0) const {  // a position relative to the landscape
    x += shiftX;
    y += shiftY;
    return x >= view.x1 - margin && x <= view.x2 + margin && y >= view.y1 - margin && y <= view.y2 + margin;
  }
};

inline double randomFraction(Random& chance) {  // 0 ≤ x < 1
  constexpr int FINE = 1 << 24;
  return chance.draw(0, FINE - 1) / double(FINE);
}
inline double phase(Random& chance) { return 6.283 * randomFraction(chance); }

struct Tone {
  double r = 1, g = 1, b = 1, a = 1;
};

inline host::MeshVertex cornerAt(const Vector& at, double u, double v, const Tone& tone) {
  return {.x = float(at.x),
          .y = float(at.y),
          .z = float(at.z),
          .u = float(u),
          .v = float(v),
          .r = channel(tone.r),
          .g = channel(tone.g),
          .b = channel(tone.b),
          .a = channel(tone.a)};
}

constexpr double DOT = 16;  // texels of a soft dot

// An upright dot that faces south, towards the camera.
inline void addStanding(Shape& shape, const Vector& foot, double half, double height, const Tone& tone) {
  const Vector west{-half}, east{half}, up{0, 0, height};
  shape.quad(cornerAt(foot + west, 0, DOT, tone), cornerAt(foot + east, DOT, DOT, tone), cornerAt(foot + east + up, DOT, 0, tone),
             cornerAt(foot + west + up, 0, 0, tone));
}
// A dot that lies on the ground.
inline void addLying(Shape& shape, const Vector& middle, double half, const Tone& tone) {
  const double deep = .6 * half;
  shape.quad(cornerAt(middle + Vector{-half, -deep}, 0, 0, tone), cornerAt(middle + Vector{half, -deep}, DOT, 0, tone),
             cornerAt(middle + Vector{half, deep}, DOT, DOT, tone), cornerAt(middle + Vector{-half, deep}, 0, DOT, tone));
}
// A face in a single colour.
inline void addPlain(Shape& shape, const std::array<Vector, 4>& corners, const Tone& tone) {
  auto corner = [&](size_t i) { return cornerAt(corners[i], .5, .5, tone); };
  shape.quad(corner(0), corner(1), corner(2), corner(3));
}

}  // namespace voxel
