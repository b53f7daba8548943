// `Clock`: code that measures or waits is given one, so that tests decide about time.
#pragma once

#include <cstdint>

#include "base/rooms.hpp"

namespace host {

class Clock {
 public:
  virtual ~Clock() = default;
  virtual double now() = 0;                // seconds, only ever forwards
  virtual void sleep(double seconds) = 0;  // exact to about 2 ms
  virtual int64_t wall() = 0;              // seconds since 1970
  virtual double processor() = 0;          // seconds that the calling thread ran; slower to read than the others
};

Clock& systemClock();

// Measures frames: `step` once in each.
class FrameTimer {
 public:
  explicit FrameTimer(Clock& clock) : clock_(clock), last_(clock.now()), since_(last_) {}
  double step();                       // seconds since the last one
  double fps() const { return fps_; }  // mean of the last second; 0 before there was one

 private:
  Clock& clock_;
  double last_, since_, fps_ = 0;
  int frames_ = 0;
};

// For tests: stands still until `time` is set; `sleep` moves it.
class ScriptedClock final : public Clock {
 public:
  double time = 0;
  int64_t date = 1'000'000'000;
  double now() override { return time; }
  void sleep(double seconds) override { time += seconds; }
  int64_t wall() override { return date + int64_t(time); }
  double processor() override { return time; }
};

}  // namespace host
