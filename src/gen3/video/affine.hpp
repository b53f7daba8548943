// `Affine`: how the handheld turned a scale and a rotation into the matrix of a background or a sprite, with its rounding. Numbers have
// 8 fraction bits (256 = 1); of an angle, 0x10000 a turn, only the high byte counts.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "base/rooms.hpp"

namespace gen3 {

struct AffineRegisters {  // from a point of the screen to one of the background
  int16_t pa = 256, pb = 0, pc = 0, pd = 256;
  int32_t dx = 0, dy = 0;
  bool operator==(const AffineRegisters&) const = default;
};

struct SpriteMatrix {
  int16_t a = 256, b = 0, c = 0, d = 256;
  bool operator==(const SpriteMatrix&) const = default;
};

struct AffineSource {
  double texX = 0, texY = 0;  // this point of the background …
  double scrX = 0, scrY = 0;  // … lies here on the screen, in whole pixels
  double sx = 256, sy = 256;
  int alpha = 0;  // the angle
};

struct Affine {
  static double f32(double x) { return float(x); }  // the nearest single-precision number
  static int16_t s16(double v);                     // the low bits of the whole part
  static int32_t s32(double v);

  static AffineRegisters bgAffineSet(const AffineSource& source);
  static SpriteMatrix objAffineSet(double xScale, double yScale, int rotation = 0);
  // A background of 256×256 turned about its middle, which lies at that point of the screen.
  static AffineRegisters panFadeAndZoom(double screenX, double screenY, double zoom, int angle);
  static int16_t convertScaleParam(double scale);  // 1 / scale
  // The texel under a point of the screen; none outside of w × h.
  static std::optional<std::pair<int, int>> sample(const AffineRegisters& registers, int x, int y, int w, int h, bool wrap);
};

}  // namespace gen3
