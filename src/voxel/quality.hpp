// How finely this device can draw: found out from how long its frames take.
#pragma once

#include <deque>
#include <optional>
#include <span>

#include "base/rooms.hpp"

namespace voxel {

struct Bridge;
struct Stander;

struct Quality {
  static constexpr double LONG_AGO = -1e9;

  int tier = 0;                // 0 the finest
  std::optional<double> mean;  // seconds that a frame takes, smoothed
  std::optional<double> slowSince, fastSince;
  double settledAt = 0;  // nothing changes before
  double climbedAt = LONG_AGO;
  bool atItsBest = false;  // a climb had to be taken back

  // Whether there is time to spare for maps that nobody has reached.
  std::optional<double> pace;
  double slowAt = LONG_AGO;
  std::deque<double> hitches;

  bool looked = false;  // whether people arrive in their slots
};

void adapt(Bridge& b);
void watchPace(Bridge& b, bool hard);
bool hasTimeToSpare(const Bridge& b);
void checkAtlas(Bridge& b, std::span<const Stander> people, int rows);  // rows above their slots

}  // namespace voxel
