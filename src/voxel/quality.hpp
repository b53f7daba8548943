// Adapts the diorama's detail to the device, by measuring how long frames take.
#pragma once

#include <deque>
#include <optional>
#include <span>

#include "base/rooms.hpp"

namespace voxel {

struct Diorama;
struct Figure;

struct Quality {
  static constexpr double LONG_AGO = -1e9;

  int tier = 0;                // 0: the finest
  std::optional<double> mean;  // seconds per frame, smoothed
  std::optional<double> slowSince, fastSince;
  double settledAt = 0;  // no change before this time
  double climbedAt = LONG_AGO;
  bool atItsBest = false;  // a finer tier proved too slow

  // For building neighbouring maps in spare time.
  std::optional<double> pace;
  double slowAt = LONG_AGO;
  std::deque<double> hitches;

  bool atlasChecked = false;  // `checkAtlas` has run
};

void adaptQuality(Diorama& b);
void watchPace(Diorama& b, bool hard);
bool hasTimeToSpare(const Diorama& b);
void checkAtlas(Diorama& b, std::span<const Figure> people, int rows);  // `rows`: height of the atlas above the slots

}  // namespace voxel
