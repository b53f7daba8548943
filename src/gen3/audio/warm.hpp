// `Warm`: work that may be done ahead of its time, a little in each frame: sounds that are likely to be heard next. A sound that is needed
// before its turn is finished at once.
#pragma once

#include <functional>
#include <list>
#include <string>

#include "base/fiber.hpp"
#include "host/clock.hpp"

namespace gen3 {

class Warm {
 public:
  explicit Warm(host::Clock& clock) : clock_(clock) {}

  bool add(std::string key, int priority, std::function<void()> job);  // lower numbers first; false: it is in the queue already
  void flush(std::string_view key);
  void step();   // up to a millisecond
  void yield();  // called inside of a job, pauses it for the frame; does nothing anywhere else
  void clear() { jobs_.clear(); }
  size_t count() const { return jobs_.size(); }

 private:
  static constexpr double SLICE = 0.001;
  struct Job {
    std::string key;
    int priority;
    std::unique_ptr<Fiber> fiber;
  };
  bool resume(Job& job);  // false: it is done, or has failed

  host::Clock& clock_;
  std::list<Job> jobs_;
  Fiber* running_ = nullptr;
};

}  // namespace gen3
