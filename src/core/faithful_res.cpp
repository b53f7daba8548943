#include "core/faithful_res.hpp"

#include <tuple>

#include "core/option_values.hpp"
#include "host/system.hpp"

namespace core {

bool FaithfulRes::isFixedDisplay(host::System& system) {
  std::string os = system.os();
  return os == "Android" || os == "iOS" || os == "NX" || os == "PS4" || system.env("VASTREL_FORCE_MOBILE") == "1";
}

void FaithfulRes::setNativeSize(int width, int height) {
  bool possible = width >= 1 && height >= 1;
  WIDTH = possible ? width : 160;
  HEIGHT = possible ? height : 144;
}

int FaithfulRes::normalize(const Value& level) const {
  double wanted = readNumber(level).value_or(0);
  return wanted >= 1 ? int(std::min(wanted, double(maxLevel()))) : 0;
}

std::string FaithfulRes::label(const Value& level) const {
  int n = normalize(level);
  if (n == 0) return "OFF";
  return fixedDisplay_ ? "ON" : std::to_string(n) + "X";
}

int FaithfulRes::cycle(const Value& level, int direction) const {
  int count = maxLevel() + 1;
  return ((normalize(level) + direction) % count + count) % count;
}

// The ratio of pixels to units is measured on the window: its desktop may scale contents without the window knowing.
std::optional<std::pair<int, int>> FaithfulRes::size(const Value& level) const {
  int n = normalize(level);
  if (n == 0) return {};
  auto mode = window_.mode();
  int pixels = window_.pixelSize().first;
  double ratio = mode && mode->width > 0 && pixels > 0 ? double(pixels) / mode->width : 1;
  return std::pair(int(std::floor(WIDTH * n / ratio + 0.5)), int(std::floor(HEIGHT * n / ratio + 0.5)));
}

int FaithfulRes::deviceScale() const {
  auto [width, height] = window_.pixelSize();
  return std::max(1, std::min(width / WIDTH, height / HEIGHT));
}

std::optional<int> FaithfulRes::scaleCap() const {
  if (!fixedDisplay_ || !locked_) return {};
  return deviceScale();
}

bool FaithfulRes::setMode(const host::WindowMode& mode) {
  if (!window_.setMode(mode)) return false;
  ++modeSerial_;
  return true;
}

bool FaithfulRes::apply(const Value& level) {
  int n = normalize(level);
  if (fixedDisplay_) return locked_ = n > 0;
  auto now = window_.mode();
  if (!now || (n == 0 && !locked_)) return false;  // off never resizes a window that the player sized
  const bool full = now->fullscreen;
  if (full && window_.setFullscreen(false)) now = window_.mode();  // the size to return to is a window's, not the screen's
  auto mode = *now;
  if (n == 0) {
    mode.width = before_->width;
    mode.height = before_->height;
    mode.minWidth = before_->minWidth;
    mode.minHeight = before_->minHeight;
    mode.resizable = true;
    if (setMode(mode)) locked_ = false;
    if (full) window_.setFullscreen(true);
    return locked_;
  }
  std::tie(mode.width, mode.height) = *size(n);
  mode.minWidth = mode.width;  // small levels lie below the usual minimum
  mode.minHeight = mode.height;
  mode.fullscreen = mode.resizable = false;
  if (!setMode(mode)) return locked_;
  if (!locked_) before_ = now;
  return locked_ = true;
}

}  // namespace core
