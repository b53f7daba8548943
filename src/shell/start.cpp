/*
 * Settles from the environment and the command line what has to be known before the window opens.
 * `Start::read` first finds the start mode, then derives the title, the identity, audio and
 * display from it, and last the window's size, which depends on the mode and the display.
 * `keepWindow` works the other way round: it leaves the window's place in an environment variable,
 * from which the next start of a game takes it again.
 */
#include "shell/start.hpp"

#include <algorithm>
#include <charconv>
#include <cstdio>

#include "base/format.hpp"
#include "core/option_values.hpp"
#include "core/version.hpp"
#include "host/process.hpp"

namespace shell {

// Reads a port and a token: "--display-companion=5000,ab12" gives 5000 and "ab12". If one part is
// wrong, the whole argument counts as absent.
static std::optional<Start::Companion> companionOf(std::string_view argument) {
  constexpr std::string_view OPTION = "--display-companion=";
  if (!argument.starts_with(OPTION)) return {};
  argument.remove_prefix(OPTION.size());
  size_t comma = argument.find(',');
  if (comma == argument.npos) return {};
  Start::Companion companion{0, std::string(argument.substr(comma + 1))};
  auto isWord = [](char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
  // The split is at the first comma, so a second one would be in the token and is refused here.
  if (companion.token.empty() || !std::all_of(companion.token.begin(), companion.token.end(), isWord)) return {};
  const char* end = argument.data() + comma;
  auto read = std::from_chars(argument.data(), end, companion.port);
  // `from_chars` stops at the first character that is not part of the number, so "50x0,ab" fails
  // because the reading ends before the comma. An empty or too large number sets `ec`.
  if (read.ptr != end || read.ec != std::errc() || companion.port < 1 || companion.port > 65535) return {};
  return companion;
}

// Hidden windows also count as `Window`; scripted runs without a desktop draw offscreen.
static host::HostOptions::Display displayFor(host::System& system, bool scripted) {
  using Display = host::HostOptions::Display;
  std::string driver = system.env("SDL_VIDEODRIVER").value_or("");
  if (driver == "dummy") return Display::None;
  if (driver == "offscreen") return Display::Offscreen;
  // On Linux either display variable is enough, and so is a named SDL driver. Other systems always
  // count as having a desktop.
  bool desktop = system.os() != "Linux" || system.env("DISPLAY") || system.env("WAYLAND_DISPLAY") || !driver.empty();
  return scripted && !desktop ? Display::Offscreen : Display::Window;
}

// The same form is used for printing and for scanning, so it must stay valid for both.
static constexpr const char *PLACE = "VASTREL_WINDOW", *PLACE_FORM = "%d,%d,%d,%d";

void Start::keepWindow(const host::WindowMode& window) {
  // Without a known position nothing is stored, and a place stored earlier remains.
  if (!window.x || !window.y) return;
  int x = *window.x, y = *window.y, width = window.width, height = window.height;
  // At 1920 × 1080 this gives 1024 × 768, moved by 448 and 156.
  if (window.fullscreen) {  // centred on the same display, at the initial size
    width = std::min(1024, width * 3 / 4);
    height = std::min(768, height * 3 / 4);
    x += (window.width - width) / 2;
    y += (window.height - height) / 2;
  }
  host::setEnvironment(PLACE, *base::format(PLACE_FORM, x, y, width, height));
}

// Changes the window only if four numbers are read and the size lies between the window's minimum
// and 16384; otherwise the size chosen before remains. The position may be negative, as on a
// display to the left of the main one. The minimum must therefore be set before this call.
static void restoreWindowPlace(host::WindowMode& window, const std::string& place) {
  int x, y, width, height;
  if (std::sscanf(place.c_str(), PLACE_FORM, &x, &y, &width, &height) != 4) return;
  if (width < window.minWidth || height < window.minHeight || width > 16384 || height > 16384) return;
  window.x = x;
  window.y = y;
  window.width = width;
  window.height = height;
}

// Later steps override earlier ones: first the start mode, then the system, then the two variables
// for small windows. `companion`, `editor` and `host.display` must already be set in `start`.
static void chooseWindowMode(host::WindowMode& window, host::System& system, const Start& start) {
  std::string os = system.os();
  if (start.companion) {
    window = {.width = 640, .height = 576, .minWidth = 160, .minHeight = 144};
  } else if (start.editor) {
    window = {.width = 1280, .height = 800};
  } else {
    window = {.width = 1024, .height = 768, .minWidth = 480, .minHeight = 360};  // games fit into any size
  }
  // The system's branches replace single fields, so the minimum size from the start mode remains.
  if (os == "PS4") {
    window.width = 1920;
    window.height = 1080;
    window.resizable = false;
    window.highDensity = false;
  } else if (os == "NX") {
    window.width = 1280;
    window.height = 720;
    window.highDensity = false;
  } else if (os == "Android" || os == "iOS") {
    window.width = 1080;
    window.height = 1920;
    window.fullscreen = true;
  } else if (os == "OS X" && system.env("VASTREL_BACKGROUND") == "1") {
    window.borderless = true;
    window.x = -30000;
    window.y = -30000;
    host::setEnvironment("SDL_MAC_BACKGROUND_APP", "1");  // nobody's window loses the focus to it
  } else if (!start.companion && !start.editor) {
    restoreWindowPlace(window, system.env(PLACE).value_or(""));
  }
  if (system.env("VASTREL_WATCH") == "1" && !start.companion && !start.editor) {
    window.width = window.height = 480;
    window.minWidth = window.minHeight = 200;
  }
  if (start.host.display == host::HostOptions::Display::Offscreen && system.env("VASTREL_SMALL") == "1") {
    window.width = 320;
    window.height = 288;
    window.minWidth = 160;
    window.minHeight = 144;
  }
}

Start Start::read(host::System& system, const std::string& program, std::vector<std::string> arguments) {
  // The environment is read first, so that the arguments can override it. When an option is
  // repeated, its last usable value wins.
  Start start{.arguments = std::move(arguments)};
  start.editor = system.env("VASTREL_EDITOR") == "1";
  start.speed = core::readNumber(system.env("VASTREL_SPEED").value_or(""));
  for (size_t i = 0; i < start.arguments.size(); ++i) {
    const std::string& argument = start.arguments[i];
    if (argument == "--editor") start.editor = true;
    if (argument == "--developer") start.developer = true;
    if (argument == "--save" && i + 1 < start.arguments.size() && !start.arguments[i + 1].empty()) start.save = start.arguments[i + 1];
    // A speed that cannot be read leaves the earlier one in place.
    if (argument == "--speed" && i + 1 < start.arguments.size())
      if (auto speed = core::readNumber(start.arguments[i + 1])) start.speed = speed;
    if (auto found = companionOf(argument)) start.companion = found;
  }
  // The first two variables count with whatever value they have, the third only with "1".
  start.driven = system.env("VASTREL_AUTOPILOT") || system.env("VASTREL_DRIVER") || system.env("VASTREL_IMPORT_ONLY") == "1";
  start.scripted = start.driven || system.env("VASTREL_IMPORT_ROM");

  start.host.title = start.companion ? "Tarnwick Secondary Display" : start.editor ? "Kivvet Save Editor" : core::Version().title();
  // The companion ignores `VASTREL_IDENTITY` and has an identity of its own, apart from the
  // process whose display it shows.
  start.host.files = {.identity = start.companion ? "kivvet-keep-companion" : system.env("VASTREL_IDENTITY").value_or("kivvet-keep"),
                      .program = program};
  start.host.audio = !start.companion;
  start.host.display = displayFor(system, start.scripted);
  // Comes last because it reads the display chosen in the line before.
  chooseWindowMode(start.host.window, system, start);
  return start;
}

}  // namespace shell
