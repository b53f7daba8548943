/*
 * Works out which part of the window a display really shows and reduces it to a centred square, on
 * which the round face and its inner rectangle are built. With clamping on, screenRect tries the
 * viewport file first, then the desktop size, then the whole window. Whether this is a watch is
 * settled once, in the constructor, by an environment variable or else a marker file. The two
 * scale methods use nothing but their arguments and the config.
 */
#include "touch/watch.hpp"

#include <charconv>
#include <cmath>

#include "host/clock.hpp"
#include "host/files.hpp"
#include "host/system.hpp"

namespace touch {

static bool onAWrist(host::System& system, host::Files& files) {
  const std::string said = system.env("VASTREL_WATCH").value_or("");
  if (said == "1" || said == "0") return said == "1";
  return files.info("wearos.flag").has_value();  // this file is only in the package for watches
}

Watch::Watch(host::System& system, host::Files& files, host::Clock& clock, core::FrameWindow& window)
    : active(onAWrist(system, files)), clock_(clock), window_(window), viewportFile_(system.env("VASTREL_VIEWPORT_FILE").value_or("")) {}

// Takes the first six integers of the first line, whatever stands between them: "0,-20 480x480 450
// 450" gives sx 0, sy -20, then the sizes. A number too large for an int, a missing one or a size
// that is not positive rejects the whole line.
static std::optional<Watch::Viewport> parseViewport(std::string_view text) {
  text = text.substr(0, text.find('\n'));
  Watch::Viewport v;
  int* const fields[] = {&v.sx, &v.sy, &v.sw, &v.sh, &v.dw, &v.dh};
  size_t read = 0;
  auto digit = [&](size_t i) { return i < text.size() && text[i] >= '0' && text[i] <= '9'; };
  for (size_t i = 0; i < text.size() && read < std::size(fields);) {
    if (!digit(i) && !(text[i] == '-' && digit(i + 1))) {
      ++i;
      continue;
    }
    const auto [end, error] = std::from_chars(text.data() + i, text.data() + text.size(), *fields[read++]);
    if (error != std::errc()) return {};
    i = size_t(end - text.data());
  }
  if (read < std::size(fields) || v.sw <= 0 || v.sh <= 0 || v.dw <= 0 || v.dh <= 0) return {};
  return v;
}

// The layout of a watch may change at any time, but the file is read at most once a second.
std::optional<Watch::Viewport> Watch::hostViewport() {
  if (viewportFile_.empty()) return {};
  const double now = clock_.now();
  if (viewportRead_ && now - *viewportRead_ < 1) return viewport_;
  // Noted before the read, so that a missing or invalid file is also tried just once a second.
  viewportRead_ = now;
  if (auto text = host::NativeFiles::read(viewportFile_))
    if (auto fresh = parseViewport(*text)) viewport_ = fresh;
  return viewport_;
}

std::pair<double, double> Watch::windowSize() {
  const auto mode = window_.mode();
  // Without a mode, 1 by 1 keeps later divisions by the size away from zero.
  return mode ? std::pair(double(mode->width), double(mode->height)) : std::pair(1.0, 1.0);
}

double Watch::density() {
  const double height = windowSize().second;
  const int rows = window_.pixelSize().second;
  return rows > 0 && height > 0 ? rows / height : 1;
}

static host::Rect squareIn(double x, double y, double width, double height) {
  const double side = std::min(width, height);
  return {float(x + (width - side) / 2), float(y + (height - side) / 2), float(side), float(side)};
}

host::Rect Watch::screenRect(double width, double height) {
  if (!config.clampToDisplay) return squareIn(0, 0, width, height);
  if (const auto v = hostViewport()) {
    const auto [w, h] = windowSize();
    const auto [columns, rows] = window_.pixelSize();
    const double kx = width / std::max(1.0, columns > 0 ? columns : w), ky = height / std::max(1.0, rows > 0 ? rows : h);
    const double x0 = std::max(0.0, -double(v->sx)), y0 = std::max(0.0, -double(v->sy));
    // Surface px still on the display: with sx -20, sw 480 and dw 450, x runs from 20 to 470. A
    // surface wholly beside the display leaves nothing, and the desktop size decides instead.
    const double x1 = std::min(double(v->sw), double(v->dw) - v->sx), y1 = std::min(double(v->sh), double(v->dh) - v->sy);
    if (x1 > x0 && y1 > y0) return squareIn(x0 * kx, y0 * ky, (x1 - x0) * kx, (y1 - y0) * ky);
  }
  // Some watches open a window wider than their display, which shows its upper left part. Its size comes in px or in units.
  if (const auto desktop = window_.desktopSize(); desktop && desktop->first > 0 && desktop->second > 0) {
    const double k = density();
    // A size clearly above the window's must be in px: at 2 px per unit, 450 in a window of 225
    // becomes 225.
    auto shown = [k](double size, double window) { return std::min(window, size > window + 0.5 ? size / k : size); };
    return squareIn(0, 0, shown(desktop->first, width), shown(desktop->second, height));
  }
  return squareIn(0, 0, width, height);
}

host::Rect Watch::screenRect() {
  const auto [width, height] = windowSize();
  return screenRect(width, height);
}

Watch::Face Watch::face() {
  const host::Rect square = screenRect();
  return {square.x + square.w / 2, square.y + square.h / 2, std::max(1.f, square.w / 2)};
}

host::Rect Watch::inscribed() {
  const auto [x, y, r] = face();
  // Since 0.8² + 0.6² = 1, the corners lie exactly on the circle.
  return {x - 0.8f * r, y - 0.6f * r, 1.6f * r, 1.2f * r};
}

int Watch::worldScale(double columns, double rows) const {
  const double across = std::min(columns, rows);
  // Rounds to the nearest whole scale, at least 1: with a worldView of 200, 450 px give 2 and 500
  // px give 3.
  return across > 0 ? std::max(1, int(std::floor(across / config.worldView + 0.5))) : 1;
}

std::optional<double> Watch::uiScale(double columns, double rows, int uiWidth, int uiHeight) const {
  if (!config.circle || uiWidth <= 0 || uiHeight <= 0) return {};
  // The picture's diagonal is fitted to the screen's diameter: 160 by 144 on 450 px gives 2.09,
  // with a margin of 1.05 about 2.195. The width of 351.2 px is then cut to 351.
  const double inscribed = std::min(columns, rows) / std::hypot(uiWidth, uiHeight) * config.circleMargin;
  const double k = std::min({inscribed, columns / uiWidth, rows / uiHeight});
  const double whole = std::floor(k * uiWidth) / uiWidth;  // the width is a whole number of px
  if (!(whole > 0)) return {};
  return whole;
}

}  // namespace touch
