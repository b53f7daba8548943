// A fake machine and window, set by the test.
#pragma once

#include <map>

#include "core/frame_window.hpp"
#include "host/system.hpp"

namespace tests {

// Answers from its public fields, which a test may change at any time. The rest of the interface
// reports nothing or refuses, so nothing reaches the real machine.
struct FakeSystem : host::System {
  std::string name = "Linux", processor = "x64";
  int processors = 8;
  std::map<std::string, std::string> variables;

  std::string os() override { return name; }
  std::optional<std::string> env(const std::string& key) override {
    // A variable that is not in the map is unset, which differs from one that is set to an empty
    // text.
    auto at = variables.find(key);
    return at == variables.end() ? std::nullopt : std::optional(at->second);
  }
  int processorCount() override { return processors; }
  std::string architecture() override { return processor; }
  std::string locale() override { return "C"; }
  size_t memoryInUse() override { return 0; }
  std::string localTime(int64_t, const std::string&) override { return {}; }
  std::string clipboard() override { return {}; }
  bool setClipboard(const std::string&) override { return false; }
  bool openUrl(const std::string&) override { return false; }
  bool openFolder(const std::string&) override { return false; }
  bool displaySleep(bool) override { return false; }
  bool vibrate(double) override { return false; }
};

// Keeps what it is told and hands it back, so a test can set a starting state and later read what
// the code under test asked for.
struct FakeWindow : core::FrameWindow {
  host::WindowMode now;
  double density = 1;  // px per unit
  std::optional<host::Rect> safe;
  int interval = 1, hz = 60;
  bool stubborn = false;  // reports no swap interval, whatever was asked
  std::string driver = "x11";
  std::function<bool()> blank;
  // Counts calls of `setMode` only; going in or out of full screen leaves it alone.
  int changes = 0;

  std::optional<host::WindowMode> mode() override { return now; }
  bool setMode(const host::WindowMode& mode) override {
    now = mode;
    // Raises the counter and reports success in one go, since a count of one or more converts to
    // true.
    return ++changes;
  }
  bool setFullscreen(bool on) override {
    now.fullscreen = on;
    return true;
  }
  // Window sizes are in units, this one in pixels: 540 units at density 2 are 1080. Fractions are
  // cut off.
  std::pair<int, int> pixelSize() override { return {int(now.width * density), int(now.height * density)}; }
  std::optional<host::Rect> safeArea() override { return safe; }
  // The requested interval is still stored in `interval`; a stubborn window merely answers 0.
  std::optional<int> swapInterval() override { return stubborn ? 0 : interval; }
  bool setSwapInterval(int value) override {
    interval = value;
    return true;
  }
  std::optional<int> refreshRate() override { return hz; }
  std::string videoDriver() override { return driver; }
  // With no `blank` set this is an empty function, which tells the caller that there is no
  // vertical blank to wait for.
  std::function<bool()> vblankWait() override { return blank; }
  std::string vblankSource() override { return blank ? "oml" : ""; }
};

}  // namespace tests
