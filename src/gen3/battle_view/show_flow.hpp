// `ShowFlow`: runs a scene, step after step, on a fiber; each pause is a frame.
#pragma once

#include "base/fiber.hpp"

namespace gen3 {

class ShowFlow {
 public:
  void begin(std::function<void()> body) { fiber_ = std::make_shared<Fiber>(std::move(body)); }
  bool busy() const { return fiber_ != nullptr; }
  void drop() { fiber_ = nullptr; }              // also from within the flow
  bool step() {                                  // a frame: true when it is over
    const std::shared_ptr<Fiber> mine = fiber_;  // keeps the fiber alive while it runs: the flow may drop itself
    if (!mine) return true;
    const bool goesOn = mine->resume();
    if (mine == fiber_ && !goesOn) fiber_ = nullptr;
    return !fiber_;
  }

  // --- for code that runs on it
  static void frame() { Fiber::pause(); }
  static void wait(int frames) {
    for (; frames > 0; --frames) frame();
  }
  template <class F>
  static void until(F met) {
    while (!met()) frame();
  }

 private:
  std::shared_ptr<Fiber> fiber_;
};

}  // namespace gen3
