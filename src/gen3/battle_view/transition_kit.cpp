/*
 * Turns window numbers into column ranges, fills rows with a circle, and walks lines pixel by
 * pixel for the transition effects.
 */
#include "gen3/battle_view/transition_kit.hpp"

namespace gen3 {

using namespace handheld;

Spans::Span windowSpan(int value) {
  const int from = value >> 8 & 255;
  int to = value & 255;
  // A start of 100 and an end of 50 thus become 100 to 240, while 10 and 10 stay empty.
  if (to > TransitionView::W || from > to) to = TransitionView::W;
  return from < to ? Spans::Span{from, to} : Spans::Span{};
}

void circle(WindowRows& rows, int x, int y, int radius) {
  rows.fill(windowOf(10, 10));
  auto put = [&](int row, int value) { rows[size_t(std::clamp(row, 0, TransitionView::H - 1))] = value; };
  for (int i = 0; i < 64; ++i) {
    const int s = Sin(i, radius), c = Cos(i, radius), next = Cos(i + 1, radius);
    const int value = windowOf(std::max(x - s, 0), std::min(x + s, TransitionView::W));
    // Filling all rows up to the next step leaves no gaps where the outline is steep.
    for (int row = y - c; row <= y - next; ++row) put(row, value);
    for (int row = y + c; row >= y + next; --row) put(row, value);
  }
}

LineStepper::LineStepper(int x, int y, int endX, int endY)
    : x(x),
      y(y),
      endX(endX),
      endY(endY),
      moveX(endX < x ? -1 : 1),
      moveY(endY < y ? -1 : 1),
      distX(std::abs(endX - x)),
      distY(std::abs(endY - y)) {}

bool LineStepper::step() {
  if (distX > distY) {
    x += moveX;
    rest += distY;
    if (rest > distX) {
      y += moveY;
      rest -= distX;
    }
  } else {
    y += moveY;
    rest += distX;
    if (rest > distY) {
      x += moveX;
      rest -= distY;
    }
  }
  // Each axis waits at its end for the other. From (0,0) to (4,2), x arrives on the fourth step
  // while y is still 1, so the walk takes five.
  const bool there = (x - endX) * moveX >= 0, above = (y - endY) * moveY >= 0;
  if (there) x = endX;
  if (above) y = endY;
  return there && above;
}

}  // namespace gen3
