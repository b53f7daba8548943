/*
 * Compares the window's size with the one wanted for the console's present way of play and sets a
 * new mode only where they differ, so it can be called repeatedly.
 */
#include "display/host_display.hpp"

namespace display {

bool NxDisplay::sync() {
  auto operation = operationMode_ ? operationMode_() : std::nullopt;
  if (!operation) return false;
  auto mode = window_.mode();
  auto size = desiredSize(*operation);
  if (!mode || std::pair(mode->width, mode->height) == size) return false;
  mode->width = size.first;
  mode->height = size.second;
  mode->fullscreen = false;
  mode->resizable = true;
  return window_.setMode(*mode);
}

}  // namespace display
