// `Host`: the machine as the program sees it. Any facility may be missing: test its pointer.
#pragma once

#include <memory>
#include <string>

#include "host/audio.hpp"
#include "host/clock.hpp"
#include "host/events.hpp"
#include "host/files.hpp"
#include "host/platform.hpp"
#include "host/system.hpp"
#include "host/window.hpp"

namespace host {

struct HostOptions {
  std::string title = "Tarnwick";
  WindowMode window;
  enum class Display { Window, Offscreen, None } display = Display::Window;
  bool audio = true;
  FilesOptions files;
};

class Host {
 public:
  // Fails only without files; whatever else is missing is logged, and its pointer is null.
  static Result<std::unique_ptr<Host>> start(const HostOptions& options);
  ~Host();

  Window* window() const { return window_.get(); }
  Graphics* graphics() const { return window_ ? window_->graphics() : nullptr; }
  std::string drawingProblem() const { return window_ ? window_->problem() : noWindow_; }  // why there is none
  Audio* audio() const { return audio_.get(); }
  Events& events() const { return *events_; }
  Files& files() const { return *files_; }
  Platform& platform() { return platform_; }

 private:
  Host() = default;
  std::unique_ptr<Files> files_;
  std::unique_ptr<Window> window_;
  std::string noWindow_;
  std::unique_ptr<Events> events_;
  std::unique_ptr<Audio> audio_;
  Platform platform_;
};

}  // namespace host
