/*
 * Finds the part of the window that is free for the picture, and how far the picture rises within
 * its view. An active touch skin overrides the player's choice: the label says so and stepping
 * changes nothing.
 */
#include "display/screen_position.hpp"

namespace display {

host::Rect SafeArea::windowRect() {
  auto mode = window_.mode();
  float width = mode ? float(std::max(mode->width, 1)) : 1, height = mode ? float(std::max(mode->height, 1)) : 1;
  auto safe = window_.safeArea();
  if (!safe || !(safe->w > 0) || !(safe->h > 0)) return {0, 0, width, height};

  auto [columns, rows] = window_.pixelSize();
  // An area larger than the window cannot be in units. In a window 400 wide with 800 pixels, a
  // width of 800 is halved to 400.
  if (safe->w > width + 0.5f || safe->h > height + 0.5f) {  // some systems answer in pixels
    float dx = columns > 0 ? float(columns) / width : 1, dy = rows > 0 ? float(rows) / height : 1;
    if (dx > 1.01f || dy > 1.01f) safe = host::Rect{safe->x / dx, safe->y / dy, safe->w / dx, safe->h / dy};
  }
  float x = std::clamp(safe->x, 0.0f, width), y = std::clamp(safe->y, 0.0f, height);
  return {x, y, std::max(std::min(safe->w, width - x), 1.0f), std::max(std::min(safe->h, height - y), 1.0f)};
}

bool ScreenPosition::skinActive() {
  auto mode = window_.mode();
  return mode && skinActive(float(mode->width), float(mode->height));
}

std::string_view ScreenPosition::label(const Value& mode) {
  static constexpr std::string_view LABELS[] = {"CENTER", "UPPER", "TOP"};
  if (skinActive()) return "SKIN";
  return LABELS[std::find(MODES.begin(), MODES.end(), normalize(mode)) - MODES.begin()];
}

std::string_view ScreenPosition::cycle(const Value& mode, int direction) {
  return skinActive() ? normalize(mode) : core::cycleEntry(MODES, normalize(mode), direction);
}

double ScreenPosition::lift(double viewHeight, double contentHeight, double safeTop) const {
  double slack = viewHeight - contentHeight;
  if (mode_ == "center" || !(slack > 0)) return 0;
  double centred = std::floor(slack / 2), target = mode_ == "top" ? 0 : std::floor(slack / 4);
  safeTop = std::floor(safeTop);
  // With a view of 800 and content of 400, the middle is 200 and "upper" aims at 100, a lift of
  // 100. A safe top of 120 lowers the target to 120 and the lift to 80. The middle is the limit,
  // so the lift is never negative.
  if (safeTop > 0 && target < safeTop) target = std::min(safeTop, centred);
  return centred - target;
}

}  // namespace display
