/*
 * Turns each figure into a stack of upright cards and, if wanted, a shadow on the ground.
 * Breathing and blinking are computed from position and time alone, so no state is kept per person
 * and the same input gives the same picture. The alpha of a card's corners is not opacity but a
 * code that tells the shader which kind of layer it draws.
 */
#include "voxel/scene_cards.hpp"

#include <numbers>

namespace voxel {
namespace {

constexpr double SIDE_SHADE = .32;
constexpr uint8_t FRONT = 255, SIDE = 254, SHUT = 252;  // alpha codes for the shader; `SHUT`: a front with its eyes shut

// A number from 0 to 1 for each cell, so that people breathe and blink at different times.
double rhythm(double x, double y, int64_t byX, int64_t byY) {
  const auto cx = int64_t(std::floor(x / 16)), cy = int64_t(std::floor(y / 16));
  // The remainder takes the sign of its operand, so cells with negative sums need the correction:
  // -37 becomes 963 and yields .963.
  const int64_t rest = (cx * byX + cy * byY) % 1000;
  return double(rest < 0 ? rest + 1000 : rest) / 1000;
}

void addCard(Shape& cards, const Figure& who, double tall, int layer, uint8_t alpha) {
  // Deeper layers are darker and lie a third of a px further north each. The extra coordinates are
  // offsets from the feet, and `tall` scales only the height, so breathing never lifts the feet
  // off their position.
  const double shade = layer > 0 ? SIDE_SHADE : 1;
  auto corner = [&](int x, int y) {
    return host::MeshVertex{.x = float(who.x),
                            .y = float(who.y - layer / 3.),
                            .z = float(who.z),
                            .u = float(who.sx + x),
                            .v = float(who.sy + y),
                            .extraX = float(x - FOOT_X),
                            .extraY = float((FOOT_Y - y) * tall),
                            .r = channel(who.light.r * shade),
                            .g = channel(who.light.g * shade),
                            .b = channel(who.light.b * shade),
                            .a = alpha};
  };
  // Only the picture's part of the slot is drawn, as a body has many layers.
  const int left = who.width ? FOOT_X - (who.width + 1) / 2 : 0, right = who.width ? left + who.width : SLOT_W;
  // A height of 24 uses rows 56 to 80, ending at the feet. An unknown height takes all 96 rows,
  // including the 16 below the feet.
  const int top = who.height ? FOOT_Y - who.height : 0, bottom = who.height ? FOOT_Y : SLOT_H;
  cards.quad(corner(left, top), corner(right, top), corner(right, bottom), corner(left, bottom));
}

// Covers 12 × 5 px around the feet with the 16 × 8 picture, raised by .4 px so that it does not
// coincide with the ground's surface.
void addShadow(Shape& shadows, const Figure& who) {
  auto corner = [&](int u, int v) {
    return host::MeshVertex{.x = float(who.x - 6 + u * 12. / 16),
                            .y = float(who.y - 4.5 + v * 5. / 8),
                            .z = float(who.ground.value_or(who.z) + .4),
                            .u = float(u),
                            .v = float(v)};
  };
  shadows.quad(corner(0, 0), corner(16, 0), corner(16, 8), corner(0, 8));
}

}  // namespace

// Swings between 1 and 1 + breath. The cell's number sets both the period, 2.8 to 4.2 seconds, and
// the starting point.
double breathScale(double x, double y, double breath, double now) {
  constexpr double TURN = 2 * std::numbers::pi;
  if (breath <= 0) return 1;
  const double h = rhythm(x, y, 73856093, 19349663);
  return 1 + breath * (.5 + .5 * std::sin(now * TURN / (2.8 + 1.4 * h) + TURN * h));
}

// Eyes are shut for .12 seconds in each period of 3.5 to 6 seconds. With h = .5 the period is
// 4.75, and the first blink begins at 2.375 seconds.
bool isBlinking(double x, double y, double now) {
  const double h = rhythm(x, y, 83492791, 2971215073), period = 3.5 + 2.5 * h;
  return std::fmod(now + h * period, period) < .12;
}

// Both shapes are emptied first, so they can be reused between frames. A depth of 2 px gives
// layers 6 down to 0, seven cards; a depth of 0 leaves just the front.
int makeCards(std::span<const Figure> people, const CardStyle& style, Shape& cards, Shape& shadows) {
  cards.clear();
  shadows.clear();
  int shut = 0;
  for (const Figure& who : people) {
    const bool blinks = style.blink && isBlinking(who.x, who.y, style.now);
    shut += blinks;
    const double tall = breathScale(who.x, who.y, style.breath, style.now);
    // Three layers for each px of thickness, from back to front.
    for (int layer = int(std::floor(style.depth * 3 + .5)); layer >= 0; --layer)
      addCard(cards, who, tall, layer, layer > 0 ? SIDE : blinks ? SHUT : FRONT);
    if (who.shadow) addShadow(shadows, who);
  }
  return shut;
}

}  // namespace voxel
