/*
 * Places a perspective camera over the map and converts between map and picture. `solve` derives
 * distance, axes and eye from focus, angles and scale; the other methods read those results, so it
 * must run again after its inputs change. `groundHit` reverses `project` for a given height, and
 * `visibleRect` encloses its hits.
 */
#include "voxel/camera.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace voxel {

static constexpr double radians(double degrees) { return degrees * std::numbers::pi / 180; }

Camera& Camera::solve() {
  const double tip = radians(pitch), turn = radians(std::clamp(yaw, -MAX_TURN, MAX_TURN)), half = std::tan(radians(fov) / 2);
  const double st = std::sin(tip), ct = std::cos(tip), sy = std::sin(turn), cy = std::cos(turn);
  // One world px at the focus becomes `scale` picture px: height 160, scale 1 and fov 30 give 80 /
  // tan 15°, about 299.
  dist = height / scale / 2 / half;
  right = {cy, -sy, 0};
  up = {-sy * ct, -cy * ct, st};
  back = {st * sy, st * cy, ct};
  eye = focus + back * dist;
  near = std::max(1.0, .05 * dist);
  far = 6 * dist + 2000;
  aspect = width / height;
  f = 1 / half;
  return *this;
}

Matrix Camera::view() const {
  Matrix rows{};
  int at = 0;
  for (const Vector& axis : {right, up, back}) {
    for (double value : {axis.x, axis.y, axis.z, -axis.dot(eye)}) rows[size_t(at++)] = float(value);
  }
  rows[15] = 1;
  return rows;
}

Matrix Camera::projection(bool flip) const {
  Matrix rows{};
  rows[0] = float(f / aspect);
  rows[5] = float(flip ? -f : f);
  rows[10] = float((far + near) / (near - far));
  rows[11] = float(2 * far * near / (near - far));
  // Makes w the depth in front of the eye, the value that `project` divides by.
  rows[14] = -1;
  return rows;
}

std::optional<Camera::Seen> Camera::project(Vector point) const {
  const Vector d = point - eye;
  const double w = -back.dot(d);
  if (w <= .001) return {};
  return Seen{(f / aspect * right.dot(d) / w / 2 + .5) * width, (.5 - f * up.dot(d) / w / 2) * height, w};
}

std::optional<std::pair<double, double>> Camera::groundHit(double sx, double sy, double h) const {
  const Vector ray = right * ((2 * sx / width - 1) * aspect / f) + up * ((1 - 2 * sy / height) / f) - back;
  // `back` has length 1 and is subtracted once, so t below is a depth. Level or rising rays never
  // come down to the plane.
  if (ray.z > -.0001) return {};
  const double t = (h - eye.z) / ray.z;
  if (t <= 0) return {};
  return std::pair(eye.x + ray.x * t, eye.y + ray.y * t);
}

WorldRect Camera::visibleRect(double tall, double maxNorth) const {
  constexpr double INF = std::numeric_limits<double>::infinity();
  WorldRect seen{INF, INF, -INF, -INF};
  // The upper plane catches objects that stand south of the picture's lower edge but whose tops
  // reach into it.
  for (double h : {-2.0, tall})
    for (auto [sx, sy] : {std::pair(0.0, 0.0), {width, 0.0}, {0.0, height}, {width, height}, {width / 2, 0.0}}) {
      const auto beyond = std::pair(focus.x + (sx / width - .5) * 2 * maxNorth, focus.y - maxNorth);  // the ray does not hit the ground
      const auto [x, y] = groundHit(sx, sy, h).value_or(beyond);
      seen = {std::min(seen.x1, x), std::min(seen.y1, y), std::max(seen.x2, x), std::max(seen.y2, y)};
    }
  seen.y1 = std::max(seen.y1, focus.y - maxNorth);
  seen.x1 = std::max(seen.x1, focus.x - 1.5 * maxNorth);
  seen.x2 = std::min(seen.x2, focus.x + 1.5 * maxNorth);
  return seen;
}

}  // namespace voxel
