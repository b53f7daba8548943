// What tiles are drawn with. Light comes from the top left.
#pragma once

#include <string_view>

#include "practice/art/art.hpp"

namespace practice {

void fill(Picture& picture, int x, int y, int width, int height, uint8_t shade);
// Rows of letters as in `drawn`, but a blank leaves what is there.
void stamp(Picture& picture, int x, int y, std::string_view rows);
// A round clump of leaves, lit and shaded like a ball.
void clump(Picture& picture, double x, double y, double radius);

}  // namespace practice
