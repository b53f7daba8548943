// What rooms of every kind have in them.
#pragma once

#include "practice/brush.hpp"
#include "practice/scenery.hpp"

namespace practice::gen1 {

// Collision codes; the colours of walls, floor, water and doors go with the code.
constexpr uint8_t FLOOR = 0, BROWN = 7, GREY = 0x0F, BLUE = 0x27, RED = 0x62, COUNTER = 0x90, MAT = 0x70, STAIRS = 0x7A, RUG = 0x7F;

void put(Scene& scene, int x, int y, std::string_view rows);  // drawn over the cell
void shadow(Scene& scene, int x, int y);                      // of the wall behind

void outside(Scene& scene, int x, int y);
void bookshelf(Scene& scene, int x, int y);
void computer(Scene& scene, int x, int y);
void tableTop(Scene& scene, int x, int y);
void plant(Scene& scene, int x, int y);
void mat(Scene& scene, int x, int y);
void rug(Scene& scene, int x, int y);

extern const std::string_view SASH;  // a window, for any wall

}  // namespace practice::gen1
