// The houses of the towns, each as large as its letters on the plan, with a door where the plan has a 'D'.
#pragma once

#include "practice/scenery.hpp"

namespace practice::gen1 {

constexpr uint8_t PATH = 0, DOOR = 0x71;  // collision codes

inline constexpr std::string_view HOUSES = "ABLSGQKM";  // home, neighbour, laboratory, school, gym, gatehouse, healing house, shop
void house(Scene& scene, int x, int y);
void stall(Scene& scene, int x, int y);   // an awning over crates
void crates(Scene& scene, int x, int y);  // of one cell

}  // namespace practice::gen1
