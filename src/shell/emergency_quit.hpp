// `EmergencyQuit`: ends the program when Start and Select, Escape and Return, or Alt and F4 are held for five seconds.
#pragma once

#include <functional>

#include "host/events.hpp"

namespace shell {

class EmergencyQuit {
 public:
  static constexpr double HOLD = 5;
  EmergencyQuit(host::Events& events, std::function<void()> leave) : events_(events), leave_(std::move(leave)) {}
  void check(double dt);  // once a frame

 private:
  bool held() const;
  host::Events& events_;
  std::function<void()> leave_;
  double time_ = 0;
};

}  // namespace shell
