// Where a game's frame reaches the diorama: the field is drawn, the world's picture ends, the frame ends.
#pragma once

#include "host/clock.hpp"
#include "host/graphics.hpp"

namespace voxel {

struct Bridge;

struct Passes {
  explicit Passes(host::Clock& clock) : timer(clock) {}

  host::FrameTimer timer;
  double endedAt = 0, dt = 1 / 60.;          // of the last frame
  double capturedAt = 0, elapsed = 1 / 60.;  // since the last one that was drawn in three dimensions, at most a tenth of a second
  bool reuse = false;                        // the last picture stands in for this frame's
  int count = 0;                             // frames in three dimensions
  int steppedAt = 0;                         // the game's step at the last frame …
  double hurry = 1;                          // … and how many times faster than usual it goes
  bool half = false;                         // every other one is drawn
  std::optional<bool> shown;                 // whether the last one came to its end; none: there was none
  double shownAt = -1e9;
  std::optional<double> flatSince;  // on, and yet one sees the flat map
  bool toldFlat = false;
  double captureMs = 0, renderMs = 0, buildMs = 0;
  std::optional<double> averageMs;
  Ref<host::Canvas> final, small, sharp;  // the finished picture; what it was drawn into before
};

void installHooks(const std::shared_ptr<Bridge>& b);

}  // namespace voxel
