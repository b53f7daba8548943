/*
 * Colours pictures while they are drawn, with shaders that are built once in the constructor. Each
 * effect first checks that it has something to change, then installs its shader and sends the
 * uniforms, and answers true only if the shader is now set. It stays set on the graphics until
 * `clear`, so the caller draws its picture between the two calls. `affine`, `gray` and `mosaic`
 * share one shader and pass neutral values for the parts they do not use.
 */
#include "gen3/battle_view/battler_effects.hpp"

#include "host/shaders.hpp"

namespace gen3 {

// Turns part of a picture's colour grey, then takes each channel times `factor`, plus `added`. A block has the colour of its first texel.
static constexpr std::string_view CHANGE = R"(
uniform float factor;
uniform vec3 added;
uniform float gray;
uniform float block;
uniform vec2 size;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  if (block > 1.0) uv = (floor(floor(uv * size) / block) * block + 0.5) / size;
  vec4 texel = texture(image, uv) * color;
  vec3 c5 = floor(texel.rgb * 31.0 + 0.5);
  vec3 level = vec3(floor((c5.r + c5.g + c5.b) / 3.0) / 31.0);
  return vec4(clamp(mix(texel.rgb, level, gray) * factor + added, 0.0, 1.0), texel.a);
}
)",
                                  MASK = R"(
uniform sampler2D layer;
uniform vec4 place;
uniform vec2 scroll;
uniform float mirrored;
uniform float black;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  if (texture(image, uv).a < 0.01) return vec4(0.0);
  if (mirrored > 0.5) uv.x = 1.0 - uv.x;
  vec4 texel = texture(layer, (floor(place.xy + uv * place.zw) + scroll + 0.5) / 256.0);
  return texel.a < 0.01 ? vec4(0.0) : vec4(black > 0.5 ? vec3(0.0) : texel.rgb, color.a);
}
)",
                                  GLOW = R"(
uniform vec3 first;
uniform vec3 second;
uniform vec3 goal;
uniform float share;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec4 texel = texture(image, uv) * color;
  bool meant = min(distance(texel.rgb, first), distance(texel.rgb, second)) < 0.04;
  return vec4(meant ? mix(texel.rgb, goal, share) : texel.rgb, texel.a);
}
)";

// Without graphics all four shaders stay null. A shader that cannot be built also becomes null, so
// only the effects that need it drop out.
PictureEffects::PictureEffects(host::Graphics* graphics) : graphics_(graphics) {
  if (!graphics) return;
  blend_ = graphics->newShader(host::shaders::BLEND).value_or(nullptr);
  change_ = graphics->newShader(CHANGE).value_or(nullptr);
  mask_ = graphics->newShader(MASK).value_or(nullptr);
  glow_ = graphics->newShader(GLOW).value_or(nullptr);
}

// The test for null also guards `graphics_`: without graphics no shader exists, so the pointer is
// not used.
bool PictureEffects::install(const Ref<host::Shader>& shader) {
  if (shader) graphics_->setShader(shader);
  return bool(shader);
}

void PictureEffects::clear() {
  if (graphics_) graphics_->setShader(nullptr);
}

bool PictureEffects::blend(const Blend& blend) {
  if (blend.coeff <= 0 || !install(blend_)) return false;
  blend_->send("coeff", {float(std::min(blend.coeff, 16))});
  // Five bits per channel, red lowest: 0x7FFF gives 31, 31, 31 and 0x001F gives 31, 0, 0. This
  // shader gets the steps themselves, whereas `glow` sends fractions.
  blend_->send("target", {float(blend.color & 31), float(blend.color >> 5 & 31), float(blend.color >> 10 & 31)});
  blend_->send("first", {1});
  return true;
}

bool PictureEffects::change(const PalAffine& change, float gray, float block, float w, float h) {
  if (!install(change_)) return false;
  change_->send("factor", {change.m});
  change_->send("added", {change.r, change.g, change.b});
  change_->send("gray", {gray});
  change_->send("block", {block});
  change_->send("size", {w, h});
  return true;
}

bool PictureEffects::affine(const PalAffine& how) {
  const bool plain = how.m == 1 && how.r == 0 && how.g == 0 && how.b == 0;
  // A factor of 1 with nothing added would draw the same colours, so it counts as no effect. The
  // size can be 1 by 1 because the shader reads it only for blocks above 1.
  return !plain && change(how, 0, 1, 1, 1);
}
bool PictureEffects::gray(float share) { return share > 0 && change({}, share, 1, 1, 1); }
// The shader needs the true size to find whole texels. At level 1 in a picture 64 wide, texel 5
// falls into the block that begins at 4 and takes the colour there.
bool PictureEffects::mosaic(int level, const host::Surface& picture) {
  return level > 0 && change({}, 0, float(level + 1), float(picture.width()), float(picture.height()));
}

bool PictureEffects::mask(const Mask& mask) {
  if (!mask.layer || !install(mask_)) return false;
  mask_->send("layer", mask.layer);
  // In pixels of the screen, from which the shader finds the texel of the layer: for a picture at
  // x 88 and 64 wide, its middle lies at 120, and a scroll of 10 makes that 130.
  mask_->send("place", {mask.x, mask.y, mask.w, mask.h});
  mask_->send("scroll", {float(mask.scrollX), float(mask.scrollY)});
  mask_->send("mirrored", {float(mask.mirrored)});
  mask_->send("black", {float(mask.black)});
  // The shader takes its alpha from the draw colour, so the share goes in here. This replaces the
  // caller's colour, and `clear` does not bring it back.
  graphics_->setColor({1, 1, 1, mask.share});
  return true;
}

bool PictureEffects::glow(const Blend& blend, const std::array<Rgb, 2>& keys) {
  if (blend.coeff <= 0 || !install(glow_)) return false;
  const Rgb goal = fractions(blend.color);
  // The shader compares the keys after the draw colour is multiplied in, so a colour other than
  // white moves the pixels away from them. Its tolerance of 0.04 is slightly more than one step of
  // 1/31.
  glow_->send("first", {keys[0].r, keys[0].g, keys[0].b});
  glow_->send("second", {keys[1].r, keys[1].g, keys[1].b});
  glow_->send("goal", {goal.r, goal.g, goal.b});
  glow_->send("share", {float(std::min(blend.coeff, 16)) / 16});
  return true;
}

}  // namespace gen3
