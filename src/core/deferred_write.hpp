// `DeferredWrite`: delays writes that would otherwise follow every notch of a wheel. Each runs once, half a second after the last request.
// Flushed when the window loses focus or hides, when a game is left, and at the end of the process.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "host/clock.hpp"

namespace core {

class DeferredWrite {
 public:
  static constexpr double DELAY = 0.5;
  explicit DeferredWrite(host::Clock& clock) : clock_(clock) {}

  void schedule(std::string_view key, std::function<void()> write);  // replaces an earlier one of that key
  void tick();                                                       // once a frame
  void flush(std::string_view key) { run(key); }
  void flush();
  void cancel(std::string_view key) { take(key); }
  bool isPending(std::string_view key) const;

 private:
  struct Entry {
    std::string key;
    std::function<void()> write;
    double due;
  };
  std::function<void()> take(std::string_view key);
  void run(std::string_view key);
  void runDue(double now);

  host::Clock& clock_;
  std::vector<Entry> pending_;
};

}  // namespace core
