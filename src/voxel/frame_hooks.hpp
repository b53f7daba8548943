// Connects the diorama to a game's frame: when the field is drawn, when the world's picture is finished, and when the frame ends.
#pragma once

#include "host/clock.hpp"
#include "host/graphics.hpp"

namespace voxel {

struct Diorama;

struct FrameState {
  explicit FrameState(host::Clock& clock) : timer(clock) {}

  host::FrameTimer timer;
  double endedAt = 0, dt = 1 / 60.;          // of the last frame
  double capturedAt = 0, elapsed = 1 / 60.;  // `elapsed`: since the previous capture, at most 0.1 s
  bool reuse = false;                        // show the last picture again in this frame
  int count = 0;                             // frames drawn with the diorama
  int steppedAt = 0;                         // the game's step count at the last frame
  double gameSpeed = 1;                      // how many times faster than normal the game runs
  bool half = false;                         // only every other frame is drawn
  std::optional<bool> shown;                 // whether the last frame succeeded; none: there was none
  double shownAt = -1e9;
  std::optional<double> flatSince;  // since when the flat map has been shown although the diorama is on
  bool explainedFlat = false;
  double captureMs = 0, renderMs = 0, buildMs = 0;
  std::optional<double> averageMs;
  Ref<host::Canvas> final, small, sharp;  // the finished picture, and the ones it is scaled from
};

void installHooks(const std::shared_ptr<Diorama>& b);

}  // namespace voxel
