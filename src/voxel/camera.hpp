// `Camera`: stands south of its focus and looks north, tilted away from straight down and optionally turned. World coordinates: px of the
// map, x east, y south, z up. Screen: px of the picture, y down.
#pragma once

#include <array>
#include <optional>
#include <utility>

#include "base/rooms.hpp"

namespace voxel {

struct Vector {
  double x = 0, y = 0, z = 0;
  constexpr Vector operator+(Vector o) const { return {x + o.x, y + o.y, z + o.z}; }
  constexpr Vector operator-(Vector o) const { return {x - o.x, y - o.y, z - o.z}; }
  constexpr Vector operator*(double k) const { return {x * k, y * k, z * k}; }
  constexpr double dot(Vector o) const { return x * o.x + y * o.y + z * o.z; }
};
struct WorldRect {
  double x1 = 0, y1 = 0, x2 = 0, y2 = 0;
};
using Matrix = std::array<float, 16>;  // row by row

struct Camera {
  static constexpr double MAX_TURN = 30;

  Vector focus;
  double pitch = 0, yaw = 0, fov = 30;          // degrees
  double scale = 1, width = 240, height = 160;  // `scale`: px of the picture for one px of the world, at the focus; then the picture's size

  // Computed by `solve`.
  double dist = 0, near = 1, far = 2000, aspect = 1, f = 1;
  Vector eye, right, up, back;  // `back`: from the focus to the eye

  Camera& solve();
  Matrix view() const;
  Matrix projection(bool flip) const;  // `flip`: for drawing into a canvas

  struct Seen {
    double x, y, depth;
  };
  std::optional<Seen> project(Vector point) const;  // none: behind the eye
  std::optional<std::pair<double, double>> groundHit(double sx, double sy, double height = 0) const;
  // The visible ground, assuming objects up to `tall` px high, and at most `maxNorth` px north of the focus.
  WorldRect visibleRect(double tall = 32, double maxNorth = 800) const;
};

}  // namespace voxel
