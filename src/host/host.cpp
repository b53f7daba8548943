/*
 * Opens the facilities one after the other; only missing files end the start, while a window that
 * fails leaves its reason in `noWindow_`.
 */
#include "host/host.hpp"

#include <clocale>

#include "base/logger.hpp"

namespace host {

Result<std::unique_ptr<Host>> Host::start(const HostOptions& options) {
  using Display = HostOptions::Display;
  // Only the time category changes, so numbers keep their decimal point.
  std::setlocale(LC_TIME, "");  // dates as the player's system writes them
  std::unique_ptr<Host> host(new Host);
  auto files = openFiles(options.files);
  if (!files) return fail(files.error());
  host->files_ = std::move(*files);
  if (options.display != Display::None) {
    auto driver = options.display == Display::Offscreen ? Window::Driver::Offscreen : Window::Driver::Any;
    auto window = Window::open(options.title, options.window, driver);
    if (window)
      host->window_ = std::move(*window);
    else
      Logger::warn("no window: %s", host->noWindow_ = window.error());
  }
  host->events_ = openEvents();
  // Audio gets a reference to the events, so they must be opened first.
  if (options.audio) host->audio_ = openAudio(*host->events_, systemClock());
  host->platform_ = desktopPlatform();
  return host;
}

Host::~Host() = default;

}  // namespace host
