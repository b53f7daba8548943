// `HostDisplay`: what a native host around the program may do: watch every frame and wrap each drawing, and on the Switch change the size
// between handheld and docked play.
#pragma once

#include <functional>
#include <optional>

#include "base/value.hpp"
#include "core/frame_window.hpp"
#include "host/platform.hpp"

namespace display {

class HostDisplay {
 public:
  explicit HostDisplay(const host::DisplayBackend* backend = nullptr) : backend_(backend) {}
  void update(double dt) {
    if (backend_ && backend_->update) backend_->update(dt);
  }
  // `kind`: "editor", "touch_editor", "skin_studio", "launcher" or "game"; `subject`: the object that draws.
  void beginFrame(std::string_view kind, const Value& subject) {
    if (backend_ && backend_->beginFrame) backend_->beginFrame(kind, subject);
  }
  void endFrame(std::string_view kind, const Value& subject) {
    if (backend_ && backend_->endFrame) backend_->endFrame(kind, subject);
  }

 private:
  const host::DisplayBackend* backend_;
};

class NxDisplay {
 public:
  enum class Mode { Handheld, Docked };
  static std::pair<int, int> desiredSize(Mode mode) { return mode == Mode::Docked ? std::pair(1920, 1080) : std::pair(1280, 720); }

  // Empty, or no answer: not that console, or it does not say; the window stays as it is.
  NxDisplay(core::FrameWindow& window, std::function<std::optional<Mode>()> operationMode)
      : window_(window), operationMode_(std::move(operationMode)) {}
  bool sync();  // true: the window got another size

 private:
  core::FrameWindow& window_;
  std::function<std::optional<Mode>()> operationMode_;
};

}  // namespace display
