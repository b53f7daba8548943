// People in the scene: each is a card with its picture from the atlas, which faces the camera, breathes and blinks.
#pragma once

#include <span>

#include "voxel/cells.hpp"
#include "voxel/shape.hpp"

namespace voxel {

// The position of a person's feet within its atlas slot.
constexpr int SLOT_W = 160, SLOT_H = 96, FOOT_X = 48, FOOT_Y = 80;

struct Figure {
  double x = 0, y = 0, z = 0;      // the feet, in px of the current map
  int sx = 0, sy = 0;              // its slot
  int width = 0, height = 0;       // of its picture, which ends at the feet; 0: unknown, the whole slot is used
  Colour light = {1, 1, 1};        // of the ground it stands on
  bool effect = false;             // not a person, but an effect at the feet: grass, a splash
  bool shadow = true;              // casts a shadow …
  std::optional<double> ground{};  // … at this height, while jumping
};

struct CardStyle {
  double depth = 0;   // thickness of a body, in px
  double breath = 0;  // how much taller it gets while breathing in
  bool blink = false;
  double now = 0;  // seconds
};

double breathScale(double x, double y, double breath, double now);
bool isBlinking(double x, double y, double now);
// Returns how many of them have their eyes shut.
int makeCards(std::span<const Figure> people, const CardStyle& style, Shape& cards, Shape& shadows);

}  // namespace voxel
