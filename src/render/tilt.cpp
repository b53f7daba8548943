#include "render/tilt.hpp"

namespace render {

static constexpr double DEGREES_A_SECOND = 90, DEGREE = 3.14159265358979 / 180;

float Tilt::angle() const { return active() ? float(degrees_ * DEGREE) : 0; }

void Tilt::update(double dt) {
  double goal = ANGLES[size_t(level_)], step = DEGREES_A_SECOND * dt;
  degrees_ = std::clamp(goal, degrees_ - step, degrees_ + step);
}

// The eye is as far away as twice the longer side of the view.
std::pair<float, float> Tilt::groundPoint(float x, float y, float w, float h) const {
  float u = x - w / 2, v = y - h / 2, far = 2 * std::max(w, h);
  float nearness = far / (far - v * std::sin(angle()));
  return {w / 2 + u * nearness, h / 2 + v * std::cos(angle()) * nearness};
}

std::pair<float, float> Tilt::covering(float w, float h) const {
  if (!active()) return {w, h};
  // One size for the whole way between two levels: a canvas is made anew for each.
  double degrees = *std::ranges::find_if(ANGLES, [&](int angle) { return angle >= degrees_; });
  double angle = degrees * DEGREE, x = w / 2, y = h / 2, width = w, height = h;
  for (int i = 0; i < 16; ++i) {  // a larger view lies further from the eye, which makes the rest smaller
    double far = 2 * std::max(width, height), v = y * far / (far * std::cos(angle) - y * std::sin(angle));
    width = 2 * x * (far + v * std::sin(angle)) / far;
    height = 2 * v;
  }
  return {float(width), float(height)};
}

}  // namespace render
