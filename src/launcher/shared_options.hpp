// The option rows that launcher and all games share. The owner of these modules adds them once.
#pragma once

#include "core/option_rows.hpp"

namespace display {
struct Display;
}

namespace launcher {

struct SharedOptionModules {  // modules that apply a change immediately
  display::Display* display = nullptr;
  std::function<void(const Value&options)> orientation{}, audioMode{};
  bool phone = false;  // the screen can rotate
  bool touch = false;  // there are on-screen controls to set up
};
void addSharedRows(core::OptionRows& rows, const SharedOptionModules& parts);

}  // namespace launcher
