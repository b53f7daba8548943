/*
 * Holds four pixel effects twice, as shader source and as C++ functions that do the same
 * arithmetic. Both forms of an effect share thresholds and rounding and must be changed together.
 * Three of them turn one texel into a colour; the tilt instead finds the source pixel for a
 * position, and its C++ form leaves the bounds check, the reading and the tint to the caller.
 */
#include "host/shaders.hpp"

namespace host::shaders {
namespace {

Color times(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

}  // namespace

const std::string_view SHADE = R"(
uniform vec4 c0, c1, c2, c3;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec4 texel = texture(image, uv);
  vec4 shade = texel.r > 0.83 ? c0 : texel.r > 0.5 ? c1 : texel.r > 0.17 ? c2 : c3;
  return vec4(shade.rgb, texel.a) * color;
}
)";

Color shade(Color texel, Color tint, const std::array<Color, 4>& colors) {
  // The comparisons are strict: a red of 0.6 picks colour 1, exactly 0.5 picks colour 2.
  Color shade = colors[texel.r > .83f ? 0 : texel.r > .5f ? 1 : texel.r > .17f ? 2 : 3];
  shade.a = texel.a;
  return times(shade, tint);
}

const std::string_view PALETTE = R"(
uniform vec4 pal[16];
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec4 texel = texture(image, uv);
  if (texel.a < 0.5) return vec4(0.0);
  return pal[int(texel.r * 15.0 + 0.5)] * color;
}
)";

Color palette(Color texel, Color tint, const std::array<Color, 16>& colors) {
  if (texel.a < .5f) return {0, 0, 0, 0};
  // Red carries the index in steps of 1/15, so 0.2 gives 3. It must lie between 0 and 1 to stay
  // within the array.
  return times(colors[std::lround(texel.r * 15)], tint);
}

const std::string_view BLEND = R"(
uniform float coeff;
uniform vec3 target;
uniform float first;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec4 texel = texture(image, uv);
  if (first > 0.5) texel *= color;
  vec3 c5 = floor(texel.rgb * 31.0 + 0.5);
  vec4 result = vec4((c5 + floor((target - c5) * coeff / 16.0)) / 31.0, texel.a);
  return first > 0.5 ? result : result * color;
}
)";

Color blend(Color texel, Color tint, float coeff, std::array<float, 3> target, bool first) {
  if (first) texel = times(texel, tint);
  auto moved = [&](float c, float to) {
    // Counts in steps of 0 to 31, and `to` is given in these steps too. From c = 1 towards 0 with
    // coeff 8: 31 + floor(-15.5) = 15, so 15/31. A coeff of 16 reaches the target.
    float c5 = std::floor(c * 31 + .5f);
    return (c5 + std::floor((to - c5) * coeff / 16)) / 31;
  };
  Color result{moved(texel.r, target[0]), moved(texel.g, target[1]), moved(texel.b, target[2]), texel.a};
  return first ? result : times(result, tint);
}

const std::string_view TILT = R"(
uniform vec2 size;
uniform float angle;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec2 p = (uv - 0.5) * size;
  float far = 2.0 * max(size.x, size.y);
  float v = p.y * far / (far * cos(angle) + p.y * sin(angle));
  float u = p.x * (far - v * sin(angle)) / far;
  vec2 from = floor(vec2(u, v) + size * 0.5);
  if (from != clamp(from, vec2(0.0), size - 1.0)) return vec4(0.0);
  return texture(image, (from + 0.5) / size) * color;
}
)";

std::pair<float, float> tilt(float x, float y, float width, float height, float angle) {
  float px = x - width / 2, py = y - height / 2, far = 2 * std::max(width, height);
  // At angle 0 this reduces to v = py and u = px, and the picture stays as it is.
  float v = py * far / (far * std::cos(angle) + py * std::sin(angle));
  float u = px * (far - v * std::sin(angle)) / far;
  return {std::floor(u + width / 2), std::floor(v + height / 2)};
}

}  // namespace host::shaders
