/*
 * Computes matrices in doubles but rounds the steps to single precision and then cuts the results
 * to the width of the registers, since the low bits have to match the handheld's. Angles go
 * through a table of 256 directions, and `sample` applies a finished matrix to a point of the
 * screen.
 */
#include "gen3/video/affine.hpp"

#include <array>
#include <cmath>
#include <numbers>

namespace gen3 {
namespace {

struct Turn {
  double cos, sin;
};

// An angle of 0x4000 gives index 64, a quarter turn; the mask lets negative angles and those
// beyond a full turn wrap.
const Turn& turn(int angle) {
  static const auto TURNS = [] {
    std::array<Turn, 256> turns;
    for (int i = 0; i < 256; ++i) {
      double theta = Affine::f32(Affine::f32(i / 128.0) * Affine::f32(std::numbers::pi));
      turns[size_t(i)] = {Affine::f32(std::cos(theta)), Affine::f32(std::sin(theta))};
    }
    return turns;
  }();
  return TURNS[size_t(angle >> 8 & 0xFF)];
}

uint32_t lowBits(double v) {
  // Casting a larger double to 64 bits could be undefined. `fmod` removes multiples of 2^32, which
  // leaves the low 32 bits unchanged; infinity and NaN end as 0.
  if (std::abs(v) < 0x1p62) return uint32_t(int64_t(v));
  double rest = std::fmod(std::trunc(v), 0x1p32);
  return std::isfinite(rest) ? uint32_t(int64_t(rest)) : 0;
}

// `%` keeps the sign of `v`: -3 with `n` 256 gives -3 at first, then 253.
int floorMod(int64_t v, int n) { return int((v % n + n) % n); }

}  // namespace

int16_t Affine::s16(double v) { return int16_t(uint16_t(lowBits(v))); }
int32_t Affine::s32(double v) { return int32_t(lowBits(v)); }

// Each product and sum is rounded by itself: no compiler may fuse two of them.
AffineRegisters Affine::bgAffineSet(const AffineSource& source) {
  const Turn& t = turn(source.alpha);
  double ox = f32(s32(source.texX) / 256.0), oy = f32(s32(source.texY) / 256.0);
  double cx = s16(source.scrX), cy = s16(source.scrY);
  double sx = f32(s16(source.sx) / 256.0), sy = f32(s16(source.sy) / 256.0);
  double a = f32(t.cos * sx), b = f32(t.sin * -sx), c = f32(t.sin * sy), d = f32(t.cos * sy);
  // The offset makes the screen point land on the texture point: with `texX` 0x8000 (128 pixels),
  // `scrX` 120, scale 256 and no turn, `rx` is 8 and `dx` 2048.
  double rx = f32(ox - f32(f32(a * cx) + f32(b * cy))), ry = f32(oy - f32(f32(c * cx) + f32(d * cy)));
  return {s16(f32(a * 256)), s16(f32(b * 256)), s16(f32(c * 256)), s16(f32(d * 256)), s32(f32(rx * 256)), s32(f32(ry * 256))};
}

SpriteMatrix Affine::objAffineSet(double xScale, double yScale, int rotation) {
  const Turn& t = turn(rotation);
  double sx = s16(xScale) / 256.0, sy = s16(yScale) / 256.0;
  return {s16(f32(t.cos * sx) * 256), s16(f32(t.sin * -sx) * 256), s16(f32(t.sin * sy) * 256), s16(f32(t.cos * sy) * 256)};
}

AffineRegisters Affine::panFadeAndZoom(double screenX, double screenY, double zoom, int angle) {
  return bgAffineSet({0x8000, 0x8000, screenX, screenY, zoom, zoom, angle});
}

int16_t Affine::convertScaleParam(double scale) {
  int s = s16(scale);
  return s == 0 ? int16_t(0) : int16_t(uint16_t(65536 / s));
}

std::optional<std::pair<int, int>> Affine::sample(const AffineRegisters& r, int x, int y, int w, int h, bool wrap) {
  // 64 bits keep the sums from overflowing. The shift rounds down, so a point just left of the
  // picture gives -1 and not 0.
  int64_t tx = (r.dx + int64_t(r.pa) * x + int64_t(r.pb) * y) >> 8, ty = (r.dy + int64_t(r.pc) * x + int64_t(r.pd) * y) >> 8;
  if (wrap) return std::pair(floorMod(tx, w), floorMod(ty, h));
  if (tx < 0 || ty < 0 || tx >= w || ty >= h) return {};
  return std::pair(int(tx), int(ty));
}

}  // namespace gen3
