/*
 * Leads from the map into a battle with a timed picture. `update` only counts steps, and `draw`
 * works out the whole picture from that count. Each order function gives a tile its moment on a
 * scale from 0 to 1, and `draw` blackens the tiles whose moment has passed.
 */
#include "render/battle_wipe.hpp"

#include "core/screens.hpp"
#include "render/renderer.hpp"

namespace render {

namespace {

struct Tile {
  int column, row;
  double x, y;                                                         // from the middle, -1 to 1
  // The right edge (x 1, y 0) gives atan2(-1, 0), a quarter turn below zero, and so .25.
  double turn() const { return std::atan2(-x, y) / (2 * M_PI) + .5; }  // clockwise from the top, 0 to 1
  double distance() const { return std::max(std::abs(x), std::abs(y)); }
};

// When a tile turns black, from 0 to 1.
double twoHands(const Tile& t) { return std::fmod(t.turn() * 2, 1); }
double oneHand(const Tile& t) { return t.turn(); }
// Neighbouring rows run against each other: odd ones fill from left to right, even ones from right
// to left.
double rows(const Tile& t) { return (1 + (t.row % 2 ? t.x : -t.x)) / 2; }
double columns(const Tile& t) { return (1 + (t.column % 2 ? t.y : -t.y)) / 2; }
double closing(const Tile& t) { return 1 - t.distance(); }
double opening(const Tile& t) { return t.distance(); }
// Whole rings count from the edge inwards, and the turn orders the tiles within a ring. At
// distance .5 and turn .25: floor(2.5) is 2, so (2 + .25) / 5 = .45.
double spiral(const Tile& t) {
  constexpr int TURNS = 5;
  return (std::floor(closing(t) * TURNS) + t.turn()) / TURNS;
}
double unwinding(const Tile& t) { return 1 - spiral(t); }

// Indexed by trainer, indoors, stronger: all false gives `twoHands`, all true gives `opening`.
constexpr double (*ORDERS[2][2][2])(const Tile&) = {{{twoHands, oneHand}, {rows, columns}}, {{spiral, unwinding}, {closing, opening}}};

}  // namespace

BattleWipe::BattleWipe(core::Game& game, Situation situation, int length, std::function<void()> then)
    : game_(game), situation_(situation), length_(length), then_(std::move(then)) {
  name = "BattleWipe";
}

void BattleWipe::update(double) {
  if (++step_ < length_) return;
  // Leaving the stack may drop the last other reference, and `then_` is a member, so the object is
  // kept alive until the call is over.
  Ref<ScreenState> kept(this);
  core::leave(*game_.stack, this);
  then_();
}

void BattleWipe::draw() {
  Renderer* renderer = game_.renderer;
  if (!renderer) return;
  // Half of the time it flashes; in the end all is black for a moment.
  constexpr int FLASHES = 3;
  // With a length of 100 a flash takes 16 steps, so the tiles start at step 48 and take 48 more,
  // up to 96. The minimum of 1 keeps a very short length from dividing by zero below.
  const int flash = std::max(1, length_ * 16 / 100), covering = std::max(1, length_ * 48 / 100), covered = step_ - flash * FLASHES;
  if (covered < 0) {
    // Flashes go black, white, black. Each one's strength rises to its middle and falls again,
    // rounded up to quarters: in a flash of 16, step 1 gives .25 and step 4 gives .5.
    const float light = float(step_ / flash % 2), part = 1 - std::abs(float(step_ % flash) / (float(flash) / 2) - 1);
    renderer->fade = host::Color{light, light, light, std::ceil(part * 4) / 4};
    return;
  }
  const auto size = renderer->frameRects();
  // Both counts are rounded up, so tiles that only partly fit still cover the right and bottom
  // edges.
  const int tile = 8 * std::max(1, renderer->worldScale()), across = (size.w + tile - 1) / tile, down = (size.h + tile - 1) / tile;
  const auto order = ORDERS[situation_.trainer][situation_.indoors][situation_.stronger];
  for (int row = 0; row < down; ++row)
    for (int column = 0; column < across; ++column)
      if (order({column, row, (2 * column + 1.) / across - 1, (2 * row + 1.) / down - 1}) * covering < covered)
        renderer->black.push_back({float(column * tile), float(row * tile), float(tile), float(tile)});
}

}  // namespace render
