// `ScanlineFx`: one scroll register takes a value of its own on each row of the screen: water, heat, a picture that slides in.
#pragma once

#include <array>
#include <optional>

#include "base/rooms.hpp"

namespace gen3 {

struct ScanlineFx {
  struct Lines {
    int target = 0;  // a scroll register of the picture unit
    std::array<int, 160> values{};
  };
  std::optional<Lines> next;  // written by the logic, shown after the next vertical blank

  void vblank() { shown_ = next; }
  const std::optional<Lines>& lineValues() const { return shown_; }

 private:
  std::optional<Lines> shown_;
};

}  // namespace gen3
