#include "voxel/scene_shader.hpp"

namespace voxel {

// Everything is reckoned in px of the current map, which the land reaches by `uShift`: shadows of clouds, lamps and the circle of Flash lie
// alike on land and people.
const std::string_view SCENE_SHADER = R"(
uniform float uTerrain, uActors, uMirror, uWaterZ, uTime;
const int BUILDING_WALL = 0, SWAYING_WALL = 51, LEAFY_WALL = 77, FALL = 158, SWAYING = 179, LEAVES = 230, WATER = 247, LIT = 255;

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
    vec2 away = at.xy - who.xy;
    float distance = length(away), push = who.w * max(0.0, 1.0 - distance / who.z);
    at += vec3(away / max(distance, 0.5) * 5.0, -0.6 * at.z) * push;
  }
  return at;
}

vec4 position(vec4 clip, vec4 vertex) {
  vec3 at = vertex.xyz + vec3(uShift, 0.0);
  int cover = uTerrain > 0.5 ? int(hostTint.a * 255.0 + 0.5) : LIT;
  if (at.z > 0.0 && (cover == SWAYING || cover == LEAVES || cover == LEAFY_WALL || cover == SWAYING_WALL)) {
    at = swayed(at);
    if (uPartOn > 0.5 && at.z < 14.0 && (cover == SWAYING || cover == SWAYING_WALL)) at = parted(at);
  }
  place = at;
  vec2 offset = billOffset;
  if (uMirror > 0.5) {
    at.z = 2.0 * uWaterZ - at.z;
    offset.y = -offset.y;
  }
  vec4 seen = uView * vec4(at, 1.0);
  float weight = 1.0;
  if (billOffset != vec2(0.0)) {
    // A card faces the camera, but is as deep as an upright one: it stands in front of all of a wall, or behind all of it.
    vec3 corner = seen.xyz + vec3(offset, 0.0), normal = mat3(uView) * vec3(uBillN, 0.0);
    seen = vec4(corner * dot(normal, seen.xyz) / dot(normal, corner), 1.0);
    weight = -seen.z / uKRef;
  }
  texel = vec3((hostTexel + uShift) * weight, weight);
  codeAndDepth = vec2(hostTint.a, -seen.z);
  return uProj * seen;
}

#else

in vec3 texel;
in vec3 place;
in vec2 codeAndDepth;
uniform vec2 uOrigin, uSize, uFogRange, uCloudXY, uScreen;
uniform vec3 uShadow, uTint, uSlot;
uniform vec4 uFog, uLightRect, uDark;
uniform float uCutout, uEdge, uLit, uNight, uDesat, uDarkWarm, uCloudK, uCloudOn, uStars, uFoam, uFalls, uReflOn;
uniform sampler2D uLight, uCloud, uRefl;

float grey(vec3 c) { return dot(c, vec3(0.299, 0.587, 0.114)); }

// What is drawn between round crowns is teal, and would shine out of the leaves.
vec3 leafy(vec3 c) { return c.b > 0.72 * c.g && c.g > 1.15 * c.r ? vec3(0.5, 0.86, 0.4) * c.g : c; }

// Waves run towards the shore, where the foam lies.
float foam(float shore) {
  float wave = fract(shore * 2.5 + uTime * 0.2 + 0.06 * sin(place.x * 0.09));
  float crest = smoothstep(0.8, 0.94, wave) * (1.0 - smoothstep(0.94, 1.0, wave)) * (1.0 - shore);
  return max(crest * 0.5, 0.75 * smoothstep(0.2, 0.05, shore + 0.05 * sin(uTime * 1.6 + place.x * 0.25 + place.y * 0.2)));
}
float sparkle() {
  vec2 cell = floor(place.xy / 3.0);
  float chance = fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5453);
  return step(0.985, chance) * (0.5 + 0.5 * sin(uTime * 2.0 + chance * 900.0));
}

// Whose eyes are shut: the dark of the eyes takes the colour of the cheeks below.
vec4 shutEyes(sampler2D image, vec2 at, vec4 art) {
  float up = uSlot.x + floor((at.y - uSlot.x) / uSlot.y) * uSlot.y + uSlot.z - at.y;
  if (up < 16.0 || up > 21.0 || grey(art.rgb) > 0.45) return art;
  vec4 cheek = texture(image, (vec2(at.x, at.y + up - 15.5) - uOrigin) / uSize);
  return cheek.a > 0.5 && grey(cheek.rgb) > 0.45 ? cheek : art;
}

vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  bool terrain = uTerrain > 0.5;
  if (uMirror > 0.5 && terrain && place.z <= uWaterZ + 0.1) discard;  // what lies under water has no reflection
  int cover = terrain ? int(codeAndDepth.x * 255.0 + 0.5) : -1;
  vec2 at = texel.xy / texel.z, ripple = vec2(sin(place.y * 0.35 + uTime * 1.7), sin(place.x * 0.3 + uTime * 1.3));
  if (cover == WATER) at += ripple * 0.6;
  if (cover == FALL && uFalls > 0.5) at.y = floor(at.y / 16.0) * 16.0 + mod(at.y - uTime * 40.0, 16.0);
  vec4 art = texture(image, (at - uOrigin) / uSize);
  if (art.a < uCutout) discard;
  if (uActors > 1.5 && abs(codeAndDepth.x * 255.0 - 254.0) < 0.5) discard;  // a ghost has no body
  if (uActors > 0.5 && codeAndDepth.x < 0.99) art = shutEyes(image, at, art);
  if (cover == LEAVES || cover == LEAFY_WALL) art.rgb = leafy(art.rgb);

  vec3 c = art.rgb * color.rgb, bright = c;
  float lamp = 0.0;
  if (uLit > 0.5 && (cover == LIT || cover == WATER)) {
    vec4 light = texture(uLight, (place.xy - uLightRect.xy) / uLightRect.zw);
    if (cover == LIT) {
      c *= mix(uShadow, vec3(1.0), light.r) * light.g;
      lamp = (1.0 - light.b) * uNight;
      bright *= vec3(1.08, 0.96, 0.72);
    } else if (uFoam > 0.5) {
      c = mix(c, vec3(0.94, 0.98, 1.0), foam(light.a));
    }
  }
  if (cover == BUILDING_WALL && art.b > 0.45 && art.b > art.r + 0.1 && art.b > art.g - 0.02) {  // a pane
    lamp = uNight;
    bright = vec3(1.0, 0.84, 0.48) * (0.7 + 0.4 * grey(art.rgb));
  }
  if (uCloudOn > 0.0) c *= 1.0 - uCloudOn * texture(uCloud, (place.xy + uCloudXY) * uCloudK).r;
  c = mix(c, vec3(grey(c)), uDesat) * uTint;
  c = mix(c, bright, lamp);
  if (cover == WATER) {
    if (uStars > 0.0) c += 0.45 * uStars * sparkle();
    vec4 mirrored = texture(uRefl, (pixel + ripple * 1.5) / uScreen);
    c = mix(c, mirrored.rgb, mirrored.a * uReflOn);
  }

  float far = smoothstep(uFogRange.x, uFogRange.y, codeAndDepth.y) * uFog.a;
  if (uEdge > 0.5) {  // nobody knows what lies beyond the picture
    vec2 past = max(uOrigin - at, at - uOrigin - uSize);
    far = max(far, clamp(max(past.x, past.y) / 12.0, 0.0, 1.0));
  }
  c = mix(c, uFog.rgb, far);
  if (uDark.w > 0.5) {
    float reach = distance(place.xy, uDark.xy) / uDark.z;
    if (uDarkWarm > 0.5) c *= mix(vec3(1.14, 1.0, 0.78), vec3(0.9, 0.72, 0.5), clamp(reach, 0.0, 1.0));
    c *= 1.0 - 0.97 * smoothstep(0.9, 1.08, reach);
  }
  return vec4(c, terrain || uEdge > 0.5 ? 1.0 : uActors > 0.5 ? art.a * color.a / codeAndDepth.x : art.a * color.a);
}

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
