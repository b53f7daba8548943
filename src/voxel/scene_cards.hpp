// People in the room: each is a card cut from his slot of the atlas, which faces the camera, breathes and blinks.
#pragma once

#include <span>

#include "voxel/cells.hpp"
#include "voxel/shape.hpp"

namespace voxel {

// Where somebody stands in his slot of the atlas.
constexpr int SLOT_W = 160, SLOT_H = 96, FOOT_X = 48, FOOT_Y = 80;

struct Stander {
  double x = 0, y = 0, z = 0;      // his feet, in px of the current map
  int sx = 0, sy = 0;              // his slot
  int width = 0, height = 0;       // of his picture, which ends at his feet; 0: it may fill the slot
  Colour light = {1, 1, 1};        // on the ground that he stands on
  bool effect = false;             // rather something at his feet: grass, a splash
  bool shadow = true;              // he throws one …
  std::optional<double> ground{};  // … at this height, when he is up in the air
};

struct CardStyle {
  double depth = 0;   // of a body, in px
  double breath = 0;  // how much taller it grows
  bool blink = false;
  double now = 0;  // seconds
};

double breathScale(double x, double y, double breath, double now);
bool blinking(double x, double y, double now);
// How many of them have their eyes shut.
int makeCards(std::span<const Stander> people, const CardStyle& style, Shape& cards, Shape& shadows);

}  // namespace voxel
