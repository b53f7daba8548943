// What full pictures of 160 × 144 are put together from.
#pragma once

#include "practice/art/draw_forms.hpp"

namespace practice::scenes {

constexpr int WIDTH = 160, HEIGHT = 144;
constexpr Coat CLOUD{0, 0, 1, 1, 2, 1, 1};

Picture figure(std::string_view name);  // of a creature, by the end of its name: "front/dez_007"
Sketch view();                          // white as yet
void place(Sketch& sketch, const Picture& figure, int x, int y);
void fade(Sketch& sketch, int top, int bottom, uint8_t from, uint8_t to);
void tree(Sketch& sketch, double x, double y, double size);
void house(Sketch& sketch, int x, int y, int width);
void grass(Sketch& sketch, int y, int step, uint8_t shade);
void nameInCushions(Sketch& sketch, std::string_view edition, double y);
void words(Sketch& sketch, std::string_view text, int x, int y);

}  // namespace practice::scenes
