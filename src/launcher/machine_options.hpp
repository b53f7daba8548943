// The option rows that every game and the launcher share, for the owner of all these modules to add once.
#pragma once

#include "core/option_rows.hpp"

namespace display {
struct Display;
}

namespace launcher {

struct MachineParts {  // what acts at once
  display::Display* display = nullptr;
  std::function<void(const Value&options)> orientation{}, audioMode{};
  bool phone = false;  // its screen turns
  bool touch = false;  // there are on-screen controls to set up
};
void addMachineRows(core::OptionRows& rows, const MachineParts& parts);

}  // namespace launcher
