/*
 * Four GLSL sources, each a string that supplies an `effect` function for the pixels being drawn.
 * `LAYER` and `SPRITE` look up palette places and write plain colours; `COMPOSE` reads such
 * pictures at the same pixel and decides what shows. The alpha that `SPRITE` writes is no opacity
 * but a code that `COMPOSE` unpacks. `FX` stands apart and recolours a picture that already has
 * its colours.
 */
#include "gen3/video/shaders.hpp"

namespace gen3::shaders {

// Grey comes first, then the fade, then brightening, each on whole 31sts. The grey weights add up
// to 256: (10, 20, 30) gives 4650 / 256 = 18, then 18 / 5 = 3, the grey 16. `floor` also rounds
// negative steps down, so 31 faded by 8 towards 0 becomes 31 - 16 = 15. A band has coefficient 15
// on its own row and one less per row away; `windowBrighten` replaces the coefficient, it is not
// added.
const std::string_view FX = R"(
uniform float fade, brighten;  // sixteenths
uniform vec3 goal;             // of the fade
uniform bool gray, banded;
uniform float band;            // the brightest row
uniform sampler2D window;      // where it is opaque another coefficient holds
uniform vec4 windowArea;
uniform float windowBrighten;
uniform int blending;          // 1: how much of what lies below stays, 2: the picture's own share
uniform float share;

const float GRAYS[7] = float[7](0.0, 5.0, 11.0, 16.0, 21.0, 27.0, 31.0);

vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec4 texel = texture(image, uv);
  if (texel.a < 0.5) discard;
  if (blending == 1) return vec4(vec3(share), 1.0);
  vec3 c = floor(texel.rgb * 31.0 + 0.5);
  if (gray) {
    ivec3 whole = ivec3(c);
    c = vec3(GRAYS[min((76 * whole.r + 151 * whole.g + 29 * whole.b) / 256, 31) / 5]);
  }
  c += floor((goal - c) * fade / 16.0);
  float coeff = banded ? max(15.0 - abs(floor(pixel.y) - band), 0.0) : brighten;
  if (windowArea.z > 0.0) {
    vec2 at = (pixel - windowArea.xy) / windowArea.zw;
    if (at == clamp(at, vec2(0.0), vec2(1.0)) && texture(window, at).a > 0.5) coeff = windowBrighten;
  }
  c += floor((31.0 - c) * coeff / 16.0);
  return blending == 2 ? vec4(c / 31.0 * share, 1.0) : vec4(c / 31.0, color.a);
}
)";

// `wrapped` avoids `%` on negative operands, which GLSL leaves undefined: -1 in 256 becomes 255.
// The halves of `start` are joined as integers, and `>> 8` drops the fraction only after the sum.
// A row's own scroll has its low byte in red, its high byte in green. The lookup aims at the
// middle of a layer pixel: column 3 of 256 reads 7 * 512 / 512 = 7 in a picture 512 wide.
const std::string_view LAYER = R"(
uniform sampler2D colors, lines;
uniform vec2 size;    // of the layer; its picture is spread over it
uniform int depth;    // indices in a row of colours that begins with the transparent one
uniform vec2 scroll;
uniform int lined;    // each row scrolls by itself: 1 across, 2 down
uniform bool turned, wraps;
uniform vec4 turn;    // pa, pb, pc, pd
uniform vec4 start;   // dx and dy, each in two halves: floats hold 24 bits

int wrapped(int v, int n) { return v >= 0 ? v % n : n - 1 - (-1 - v) % n; }

vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  ivec2 at = ivec2(pixel), all = ivec2(size), from;
  if (turned) {
    ivec4 m = ivec4(turn), s = ivec4(start);
    from = ivec2(s.x * 65536 + s.y + m.x * at.x + m.y * at.y, s.z * 65536 + s.w + m.z * at.x + m.w * at.y) >> 8;
    if (!wraps && (from.x < 0 || from.y < 0 || from.x >= all.x || from.y >= all.y)) return vec4(0.0);
  } else {
    vec2 row = floor(texelFetch(lines, ivec2(at.y, 0), 0).rg * 255.0 + 0.5);
    float own = row.r + 256.0 * row.g;
    from = at + ivec2(lined == 1 ? own : scroll.x, lined == 2 ? own : scroll.y);
  }
  from = ivec2(wrapped(from.x, all.x), wrapped(from.y, all.y));
  int index = int(texelFetch(image, (from * 2 + 1) * textureSize(image, 0) / (all * 2), 0).r * 255.0 + 0.5);
  return index % depth == 0 ? vec4(0.0) : vec4(texelFetch(colors, ivec2(index, 0), 0).rgb, 1.0);
}
)";

// An `a` of 322 is 2 + 16 * 4 + 256 * 1: 16 wide, 32 tall, mirrored. With a matrix, the offset is
// taken from the middle of the box, which is `size` itself when the box is doubled, and `size / 2`
// is added after turning to get back into the picture; what falls outside it is discarded. Index 0
// is tested before the palette place is added, so it is transparent in whatever row.
const std::string_view SPRITE = R"(
uniform sampler2D colors;
uniform vec4 matrices[32];

vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  ivec4 told = ivec4(color + 0.5);
  ivec2 size = ivec2(told.a & 15, told.a >> 4 & 15) * 8;
  ivec2 from = ivec2(floor(uv * vec2(textureSize(image, 0))));  // in the sprite's box
  int turn = told.a >> 8 & 63;
  if (turn >= 4) {
    ivec4 m = ivec4(matrices[turn - 4]);
    ivec2 d = from - (told.a >= 16384 ? size : size / 2);
    from = (ivec2(m.x * d.x + m.y * d.y, m.z * d.x + m.w * d.y) >> 8) + size / 2;
    if (from.x < 0 || from.y < 0 || from.x >= size.x || from.y >= size.y) discard;
  } else {
    if ((turn & 1) != 0) from.x = size.x - 1 - from.x;
    if ((turn & 2) != 0) from.y = size.y - 1 - from.y;
  }
  int index = int(texelFetch(image, told.rg + from, 0).r * 255.0 + 0.5);
  if (index == 0) discard;
  return vec4(texelFetch(colors, ivec2((told.b & 255) + index & 255, 1), 0).rgb, float(told.b >> 8) / 255.0);
}
)";

// `see` keeps the two foremost finds, and an id of `BACKDROP` marks a place still free. On each
// level the sprite is seen before the layers, and layers in rising number, which settles equal
// priorities. A sprite alpha of 26 gives `told` 10: level 2, half transparent. Such a sprite
// blends over a second target in whatever `mode`. The first window that holds the pixel decides
// the mask. The last line widens 31 to 248 + 7 = 255.
const std::string_view COMPOSE = R"(
uniform sampler2D colors, layer0, layer1, layer2, layer3, sprites, spriteWindow;
uniform int shown;                 // a bit for each layer, 16 for sprites
uniform int priorities;            // of the layers, two bits each
uniform int windows;               // that are on: 1, 2, and 4 for that of sprites
uniform vec4 window0, window1;     // left, top, right, bottom
uniform int inside0, inside1, insideSprites, outside;  // what shows there, + 32 for the effect
uniform int mode, first, second;   // the effect and its two sets of targets
uniform float eva, evb, evy;       // sixteenths

const int SPRITES = 4, BACKDROP = 5;

struct Found {
  vec3 color;
  int id;
};
Found top, below;

void see(vec4 texel, int id) {
  Found found = Found(floor(texel.rgb * 31.0 + 0.5), id);
  if (top.id == BACKDROP) top = found;
  else if (below.id == BACKDROP) below = found;
}

bool within(vec4 area, ivec2 at) {
  ivec4 edge = ivec4(area);
  return at.x >= edge.x && at.y >= edge.y && at.x < edge.z && at.y < edge.w;
}

int maskAt(ivec2 at) {
  if (windows == 0) return 63;
  if ((windows & 1) != 0 && within(window0, at)) return inside0;
  if ((windows & 2) != 0 && within(window1, at)) return inside1;
  if ((windows & 4) != 0 && texelFetch(spriteWindow, at, 0).a > 0.5) return insideSprites;
  return outside;
}

vec3 colorAt(int mask, bool halfTransparent) {
  vec3 t = top.color;
  if ((mask & 32) == 0) return t;
  bool isFirst = (first >> top.id & 1) != 0, isSecond = (second >> below.id & 1) != 0;
  if (isSecond && (halfTransparent || mode == 1 && isFirst)) return min(floor((t * eva + below.color * evb) / 16.0), 31.0);
  if (mode == 2 && isFirst) return t + floor((31.0 - t) * evy / 16.0);
  if (mode == 3 && isFirst) return t - floor(t * evy / 16.0);
  return t;
}

vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  ivec2 at = ivec2(pixel);
  int mask = maskAt(at), seen = shown & mask;
  vec4 layers[4] = vec4[4](texelFetch(layer0, at, 0), texelFetch(layer1, at, 0), texelFetch(layer2, at, 0), texelFetch(layer3, at, 0));
  vec4 sprite = texelFetch(sprites, at, 0);
  int told = (seen & 16) == 0 ? -1 : int(sprite.a * 255.0 + 0.5) - 16;
  top = below = Found(floor(texelFetch(colors, ivec2(0, 0), 0).rgb * 31.0 + 0.5), BACKDROP);
  for (int level = 0; level < 4; ++level) {
    if (told >= 0 && told / 4 == level) see(sprite, SPRITES);
    for (int i = 0; i < 4; ++i)
      if ((seen >> i & 1) != 0 && (priorities >> 2 * i & 3) == level && layers[i].a > 0.5) see(layers[i], i);
  }
  vec3 c = colorAt(mask, top.id == SPRITES && (told & 2) != 0);
  return vec4((c * 8.0 + floor(c / 4.0)) / 255.0, 1.0);
}
)";

}  // namespace gen3::shaders
