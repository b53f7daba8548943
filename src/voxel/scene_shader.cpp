/*
 * Holds shader text that is built in variants: VERTEX selects the stage, and LAND separates the
 * landscape from cards and effects. The vertex stage sways, parts or mirrors a position and hands
 * on its place, its depth and a cover code, which travels in the tint's alpha as a whole number
 * out of 255. The pixel stage picks its treatment by that code, such as ripples, lit windows or
 * shut eyes, then applies the day's colours, and fog and darkness last. The codes must therefore
 * agree with those written into the meshes. A second, separate shader blurs a finished picture.
 */
#include "voxel/scene_shader.hpp"

namespace voxel {

// All positions are px of the current map; `uShift` moves the land there. So cloud shadows, lamps and the lit circle in dark caves match on
// land and people. LAND is defined for the landscape, which never discards a pixel, so the GPU can skip hidden ones.
const std::string_view SCENE_SHADER = R"(
uniform float uMirror, uWaterZ, uTime, uActors;
const int BUILDING_WALL = 0, SWAYING_WALL = 51, LEAFY_WALL = 77, FALL = 158, SWAYING = 179, LEAVES = 230, WATER = 247, LIT = 255;
const float SIDE = 254.0, SHUT = 252.0;  // of cards

#ifdef VERTEX

layout(location = 3) in vec2 billOffset;
uniform mat4 uView, uProj;
uniform vec2 uBillN, uShift;
uniform float uKRef, uWindV, uPartOn;
uniform vec4 uPartV[12];
out vec3 texel;  // times a weight, and that weight
out vec3 place;
out vec2 codeAndDepth;

vec3 swayed(vec3 at) {
  float tall = min(at.z / 32.0, 1.5), gust = sin(uTime * 1.7 + at.x * 0.021 + at.y * 0.017) + 0.4 * sin(uTime * 3.9 + at.x * 0.05);
  return at + vec3(0.7, 0.25, 0.0) * uWindV * tall * gust;
}
vec3 parted(vec3 at) {
  for (int i = 0; i < 12; ++i) {
    vec4 who = uPartV[i];
    vec2 away = at.xy - uShift - who.xy;
    float distance = length(away), push = who.w * max(0.0, 1.0 - distance / who.z);
    at += vec3(away / max(distance, 0.5) * 5.0, -0.6 * at.z) * push;
  }
  return at;
}

#ifdef LAND
vec4 position(vec4 clip, vec4 vertex) {
  vec3 at = vertex.xyz + vec3(uShift, 0.0);
  int cover = int(hostTint.a * 255.0 + 0.5);
  if (at.z > 0.0 && (cover == SWAYING || cover == LEAVES || cover == LEAFY_WALL || cover == SWAYING_WALL)) {
    at = swayed(at);
    if (uPartOn > 0.5 && at.z < 14.0 && (cover == SWAYING || cover == SWAYING_WALL)) at = parted(at);
  }
  place = at;
  if (uMirror > 0.5) {
    if (cover == WATER) return vec4(0.0, 0.0, 2.0, 1.0);  // nowhere: it would hide all that lies behind the mirror
    at.z = 2.0 * uWaterZ - at.z;
  }
  vec4 seen = uView * vec4(at, 1.0);
  texel = vec3(hostTexel + uShift, 1.0);
  codeAndDepth = vec2(hostTint.a * 255.0, -seen.z);
  return uProj * seen;
}
#else
vec4 position(vec4 clip, vec4 vertex) {
  vec3 at = vertex.xyz;
  vec2 offset = billOffset;
  place = at;
  if (uMirror > 0.5) {
    at.z = 2.0 * uWaterZ - at.z;
    offset.y = -offset.y;
  }
  vec4 seen = uView * vec4(at, 1.0);
  float weight = 1.0;
  if (offset != vec2(0.0)) {
    // A card faces the camera, but is as deep as an upright one: it stands in front of all of a wall, or behind all of it.
    vec3 corner = seen.xyz + vec3(offset, 0.0), normal = mat3(uView) * vec3(uBillN, 0.0);
    seen = vec4(corner * dot(normal, seen.xyz) / dot(normal, corner), 1.0);
    weight = -seen.z / uKRef;
  }
  texel = vec3(hostTexel * weight, weight);
  codeAndDepth = vec2(hostTint.a * 255.0, -seen.z);
  return uProj * seen;
}
#endif

#else

in vec3 texel;
in vec3 place;
in vec2 codeAndDepth;
uniform vec2 uOrigin, uSize, uFogRange, uCloudXY, uScreen;
uniform vec3 uShadow, uTint, uSlot;
uniform vec4 uFog, uLightRect, uDark;
uniform float uCutout, uLit, uNight, uDesat, uDarkWarm, uCloudK, uCloudOn, uStars, uFoam, uFalls, uReflOn;
uniform sampler2D uLight, uCloud, uRefl;

float grey(vec3 c) { return dot(c, vec3(0.299, 0.587, 0.114)); }

vec3 ofTheDay(vec3 c) {
  c *= 1.0 - uCloudOn * texture(uCloud, (place.xy + uCloudXY) * uCloudK).r;
  return mix(c, vec3(grey(c)), uDesat) * uTint;
}
vec3 fromAfar(vec3 c, float unknown) {
  c = mix(c, uFog.rgb, max(unknown, smoothstep(uFogRange.x, uFogRange.y, codeAndDepth.y) * uFog.a));
  float reach = distance(place.xy, uDark.xy) / uDark.z;
  c *= mix(vec3(1.0), mix(vec3(1.14, 1.0, 0.78), vec3(0.9, 0.72, 0.5), min(reach, 1.0)), uDarkWarm);
  return c * (1.0 - uDark.w * smoothstep(0.9, 1.05, reach));
}

#ifdef LAND

// As good as a sine, and cheaper: there is water in every pixel's sums. x in turns.
float wave(float x) {
  x = fract(x) * 2.0 - 1.0;
  return 4.0 * x * (abs(x) - 1.0);
}

// What is drawn between round crowns is teal, and would shine out of the leaves.
vec3 leafy(vec3 c) { return c.b > 0.72 * c.g && c.r < 0.75 * c.g ? vec3(0.5, 0.86, 0.4) * c.g : c; }
bool isGlass(vec3 c) { return c.g > 0.5 && c.b > 0.45 && c.b > c.r + 0.1 && c.b > c.g - 0.02 && c.g > c.r + 0.04; }
bool isGlassAt(sampler2D image, vec2 at) { return isGlass(texture(image, (at - uOrigin) / uSize).rgb); }
// A front also shows the lowest rows of its roof. Blue ones go on for longer than any pane.
bool isPane(sampler2D image, vec2 at, vec3 art) {
  if (!isGlass(art)) {  // white beside glass is the sky in it
    if (min(art.r, min(art.g, art.b)) < 0.85) return false;
    at.x += isGlassAt(image, at + vec2(1.0, 0.0)) ? 1.0 : -1.0;
    if (!isGlassAt(image, at)) return false;
  }
  for (float up = 5.0; up < 16.0; up += 5.0)
    if (!isGlassAt(image, at - vec2(0.0, up))) return true;
  return false;
}

// Waves run towards the shore, where the foam lies.
float foam(float shore) {
  float wobble = 0.5 * wave(place.x / 23.0 + uTime * 0.05) + 0.5 * wave(place.y / 19.0 + place.x / 57.0);
  float run = fract(shore * 1.4 + uTime * 0.18 + 0.12 * wobble);
  float crest = smoothstep(0.6, 0.9, run) * (1.0 - smoothstep(0.92, 1.0, run)) * (1.0 - shore);
  return max(crest * 0.45, 0.75 * smoothstep(0.28, 0.08, shore + 0.08 * wobble + 0.05 * wave(uTime * 0.25)));
}
// Of stars.
float sparkle() {
  vec2 cell = floor(place.xy / 3.0);
  float chance = fract(fract(dot(cell, vec2(0.1273, 0.3137))) * fract(dot(cell, vec2(0.7231, 0.0571))) * 97.0);
  return step(0.985, chance) * (0.5 + 0.5 * wave(uTime * 0.3 + chance * 150.0));
}

vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  int cover = int(codeAndDepth.x + 0.5);
  vec2 at = texel.xy, ripple = vec2(wave(place.y * 0.055 + uTime * 0.27), wave(place.x * 0.048 + uTime * 0.21));
  if (cover == WATER) at += ripple * 0.6;
  if (cover == FALL && uFalls > 0.5) at.y = floor(at.y / 16.0) * 16.0 + mod(at.y - uTime * 40.0, 16.0);
  vec3 art = texture(image, (at - uOrigin) / uSize).rgb;
  if (cover == LEAVES || cover == LEAFY_WALL) art = leafy(art);

  vec3 c = art * color.rgb, bright = c;
  vec4 light = mix(vec4(1.0), texture(uLight, (place.xy - uLightRect.xy) / uLightRect.zw), uLit);
  float lamp = 0.0;
  if (cover == LIT) {
    c *= mix(uShadow, vec3(1.0), light.r) * light.g;
    bright *= vec3(1.08, 0.96, 0.72);
    lamp = (1.0 - light.b) * uNight * step(place.z, 23.5);  // it ends beneath the eaves
  }
  if (cover == BUILDING_WALL && isPane(image, at, art)) {
    bright = vec3(1.0, 0.84, 0.48) * (0.7 + 0.4 * grey(art));
    lamp = uNight;
  }
  if (cover == WATER) c = mix(c, vec3(0.94, 0.98, 1.0), uFoam * foam(light.a));
  c = mix(ofTheDay(c), bright, lamp);
  if (cover == WATER) {
    vec4 mirrored = texture(uRefl, (pixel + ripple * 1.5) / uScreen);
    c = mix(c + 0.45 * uStars * sparkle(), mirrored.rgb, mirrored.a * uReflOn);
  }
  vec2 past = max(uOrigin - at, at - uOrigin - uSize);  // nobody knows what lies beyond the picture
  return vec4(fromAfar(c, clamp(max(past.x, past.y) / 12.0, 0.0, 1.0)), 1.0);
}

#else

// The dark of the eyes takes the colour of the cheeks below.
vec4 shutEyes(sampler2D image, vec2 at, vec4 art) {
  float up = uSlot.x + floor((at.y - uSlot.x) / uSlot.y) * uSlot.y + uSlot.z - at.y;
  if (up < 13.0 || up > 15.0) return art;
  vec4 cheek = texture(image, vec2(at.x, at.y + up - 12.5) / uSize);
  return cheek.a > 0.5 && grey(cheek.rgb) > grey(art.rgb) + 0.15 ? cheek : art;
}

vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec2 at = texel.xy / texel.z;
  vec4 art = texture(image, at / uSize);
  if (art.a < uCutout) discard;
  if (uActors > 0.5) {
    if (uActors > 1.5 && abs(codeAndDepth.x - SIDE) < 0.5) discard;  // a ghost has no body
    if (abs(codeAndDepth.x - SHUT) < 0.5) art = shutEyes(image, at, art);
    color.a *= 255.0 / codeAndDepth.x;
  }
  return vec4(fromAfar(ofTheDay(art.rgb * color.rgb), 0.0), art.a * color.a);
}

#endif
#endif
)";

const std::string_view BLUR_SHADER = R"(
uniform vec2 uTexel;
uniform float uRadius, uStart;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  float up = clamp((uStart - uv.y) / uStart, 0.0, 1.0), radius = uRadius * up * up;
  vec4 sum = texture(image, uv);
  if (radius < 0.75) return sum * color;
  sum *= 2.0;
  vec2 step = vec2(radius, 0.0);
  for (int i = 0; i < 8; ++i) {
    sum += texture(image, uv + step * uTexel) + texture(image, uv + step * 0.5 * uTexel);
    step = mat2(0.70710678, 0.70710678, -0.70710678, 0.70710678) * step;
  }
  return sum / 18.0 * color;
}
)";

}  // namespace voxel
