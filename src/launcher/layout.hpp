// The look of launcher and drawer: three layouts with their sizes and colours. Positions are in drawing units from the top left of the
// usable area; one drawing unit is `u` window units.
#pragma once

#include "host/graphics.hpp"

namespace launcher {

using host::Color;
using host::Rect;

constexpr Color rgb(unsigned hex, float alpha = 1) {
  return {float(hex >> 16 & 255) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255, alpha};
}
constexpr Color mix(Color from, Color to, float share) {
  return {from.r + (to.r - from.r) * share, from.g + (to.g - from.g) * share, from.b + (to.b - from.b) * share, from.a};
}
constexpr Color faded(Color color, float alpha) { return {color.r, color.g, color.b, color.a * alpha}; }

inline constexpr Color WHITE = rgb(0xffffff), BLACK = rgb(0x000000);
inline constexpr Color GROUND = rgb(0x1b1e2a), DEEP = rgb(0x12141c), PANEL = rgb(0x2a2f42), LINE = rgb(0x454c66);
inline constexpr Color TEXT = rgb(0xf2efe6), QUIET = rgb(0xa9aec0), FAILURE = rgb(0xe8907f), INK = rgb(0x14161f);

inline Color lighter(Color color, float share) { return mix(color, WHITE, share); }
inline Color darker(Color color, float share) { return mix(color, BLACK, share); }

struct Type {
  float size = 13;
  bool bold = false;
  auto operator<=>(const Type&) const = default;
};

struct Layout {
  enum class Shape { Wide, Small, Upright } shape = Shape::Wide;
  float u = 1;
  float width = 1024, height = 768;
  float left = 0, top = 0;  // where the drawing begins, in window units
  Rect window;              // the whole window in drawing units; may begin before 0, 0

  static Layout of(float windowWidth, float windowHeight, Rect safe);
  bool operator==(const Layout&) const = default;

  bool wide() const { return shape == Shape::Wide; }
  bool small() const { return shape == Shape::Small; }
  bool low() const { return small() && width >= 640; }  // small, but with room for two things side by side
  bool upright() const { return shape == Shape::Upright; }
  Rect toWindow(Rect r) const { return {left + r.x * u, top + r.y * u, r.w * u, r.h * u}; }
  std::pair<float, float> fromWindow(double x, double y) const { return {(float(x) - left) / u, (float(y) - top) / u}; }

  Type nameType() const { return {wide() ? 32.f : small() ? 18.f : 28.f, true}; }
  Type mainType() const { return {small() ? 15.f : 20.f, true}; }
  Type rowType() const { return {small() ? 13.f : 16.f, true}; }
  Type smallType(bool bold = false) const { return {small() ? 11.f : 13.f, bold}; }
  float radius() const { return small() ? 7 : 10; }
  float rowHeight() const { return wide() ? 54 : small() ? 40 : 58; }
  float gap() const { return small() ? 4 : 6; }

  float barHeight() const { return wide() ? 56 : small() ? 28 : 52; }  // of the page tabs
  float hintHeight() const { return wide() ? 32 : small() ? 20 : 0; }
  Rect body() const;  // the column of every page except the shelf
};

}  // namespace launcher
