// The handheld's arithmetic: whole numbers of 8 and 16 bits that wrap, sines of 256 steps a turn, colours of 5 bits. Animations and
// transitions are written in it, and look right only with its rounding.
#pragma once

#include <array>
#include <cmath>
#include <cstdint>

#include "base/rooms.hpp"

namespace gen3::handheld {

constexpr int8_t s8(int v) { return int8_t(v); }
constexpr uint8_t u8(int v) { return uint8_t(v); }
constexpr int16_t s16(int v) { return int16_t(v); }
constexpr uint16_t u16(int v) { return uint16_t(v); }
inline int floored(double v) { return std::isfinite(v) ? int(int64_t(std::floor(v))) : 0; }

// Division and remainder that round towards zero; dividing by 0 gives 0.
constexpr int cdiv(int a, int b) { return b ? int(int64_t(a) / b) : 0; }
constexpr int cmod(int a, int b) { return b ? int(int64_t(a) % b) : 0; }

// 256 = 1, and so is a whole turn.
inline int sine(int index) {
  static const std::array<int16_t, 256> TURN = [] {
    std::array<int16_t, 256> all{};
    for (size_t i = 0; i < all.size(); ++i) all[i] = int16_t(std::floor(256 * std::sin(double(i) * 2 * M_PI / 256) + .5));
    return all;
  }();
  return TURN[size_t(index & 255)];
}
inline int Sin(int index, int amplitude) { return s16(amplitude * sine(index) >> 8); }
inline int Cos(int index, int amplitude) { return Sin(index + 64, amplitude); }
// Whole degrees; 4096 = 1. Four entries of the handheld's table are off.
inline int Sin2(int angle) {
  static const std::array<int16_t, 180> HALF = [] {
    std::array<int16_t, 180> all{};
    for (size_t i = 0; i < all.size(); ++i) all[i] = int16_t(std::floor(4096 * std::sin(double(i) * M_PI / 180) + .5));
    all[84] = all[96] = 4073;
    all[88] = all[92] = 4093;
    return all;
  }();
  const int degrees = u16(angle), v = HALF[size_t(degrees % 180)];
  return degrees / 180 % 2 ? -v : v;
}
inline uint16_t arcTan2(int x, int y) { return uint16_t(int(std::floor(std::atan2(y, x) * 65536 / (2 * M_PI) + .5))); }
inline uint16_t arcTan2Neg(int x, int y) { return uint16_t(-arcTan2(x, y)); }

// Numbers with 8 fraction bits.
constexpr int16_t Q88mul(int a, int b) { return int16_t(s16(a) * s16(b) / 256); }
constexpr int16_t Q88inv(int a) { return int16_t(cdiv(0x10000, s16(a))); }

constexpr int blend5(int channel, int towards, int sixteenths) { return channel + ((towards - channel) * sixteenths >> 4); }

}  // namespace gen3::handheld
