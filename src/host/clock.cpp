/*
 * Reads time from the system's steady, calendar and per-thread clocks, and derives frame times and
 * rates from whichever `Clock` it is given.
 */
#include "host/clock.hpp"

#include <chrono>
#include <ctime>
#include <thread>

namespace host {
namespace {

class SystemClock final : public Clock {
 public:
  double now() override { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
  void sleep(double seconds) override {
    if (seconds > 0) std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
  }
  int64_t wall() override { return std::time(nullptr); }
  double processor() override {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + 1e-9 * double(time.tv_nsec);
  }
};

}  // namespace

Clock& systemClock() {
  static SystemClock clock;
  return clock;
}

// The rate is renewed once at least a second has passed, and divided by the true span: 75 frames
// in 1.25 seconds give 60.
double FrameTimer::step() {
  double now = clock_.now(), dt = now - last_;
  last_ = now;
  ++frames_;
  if (now - since_ >= 1) {
    fps_ = frames_ / (now - since_);
    since_ = now;
    frames_ = 0;
  }
  return dt;
}

}  // namespace host
