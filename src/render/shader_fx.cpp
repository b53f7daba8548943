/*
 * Draws finished layers through a panel shader, made by joining a shared head, the chosen preset's
 * snippet and a shared tail. applyOptions() builds it from the stored id. render() then uses it
 * for each layer, and does nothing while there is no shader.
 */
#include "render/shader_fx.hpp"

#include "base/logger.hpp"
#include "base/table.hpp"

namespace render {

// `at`: the place within one of the handheld's pixels, 0 … 1. Below three px there is no room for a pattern.
static constexpr std::string_view BEFORE = R"(
uniform vec2 origin;
uniform float cell;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec4 texel = texture(image, uv);
  if (cell < 3.0) return texel * color;
  vec2 at = fract((pixel - origin) / cell);
  float light = 1.0;
)";
// light scales the colour but not the alpha, so holes in a layer stay as clear as they were.
static constexpr std::string_view AFTER = "return vec4(texel.rgb * light, texel.a) * color; }";

// Snippets read at, cell, uv, image and texel, and set light. In the grid at cell 4, the test
// holds where at * 4 exceeds 3: the last px of four.
static constexpr ShaderFX::Preset PRESETS[] = {
    {"off", "OFF", ""},
    {"grid", "LCD GRID", "if (max(at.x, at.y) * cell > cell - 1.0) light = 0.82;"},
    {"dots", "DOT MATRIX", "light = mix(1.0, 0.62, smoothstep(0.38, 0.66, length(at - 0.5)));"},
    {"lines", "SCANLINES", "light = 0.76 + 0.24 * sin(at.y * 3.14159);"},
    {"shadow", "UNLIT PANEL", R"(
  vec2 back = vec2(0.4 * cell) / vec2(textureSize(image, 0));
  vec4 caster = texture(image, uv - back);
  light = 1.0 - 0.22 * caster.a * max(0.0, texel.g - caster.g);
  if (max(at.x, at.y) * cell > cell - 1.0) light *= 0.94;
)"},
};

std::span<const ShaderFX::Preset> ShaderFX::presets() { return PRESETS; }

bool ShaderFX::applyOptions(Table& options) {
  // Cleared first, so that "off", an unknown id or a failed build leaves no earlier shader in use.
  shader_ = {};
  error_.reset();
  std::string_view wanted = options.get("shaderfx").text("off");
  if (wanted == "off") return false;
  auto preset = std::find_if(std::begin(PRESETS), std::end(PRESETS), [&](const Preset& p) { return p.id == wanted; });
  if (preset == std::end(PRESETS)) {
    error_ = "there is no panel '" + std::string(wanted) + "'";
  } else if (graphics_) {
    // Without graphics this branch is passed over with no error, so a valid choice stays stored.
    if (auto made = graphics_->newShader(std::string(BEFORE) + std::string(preset->light) + std::string(AFTER)))
      shader_ = *made;
    else
      error_ = made.error();
  }
  if (!error_) return false;
  Logger::warn("panel effect off: %s", *error_);
  options.set("shaderfx", "off");
  return true;
}

void ShaderFX::render(const Ref<host::Surface>& frame, const Grid& grid) {
  if (!shader_) return;
  shader_->send("origin", {grid.x, grid.y});
  shader_->send("cell", {grid.scale});
  graphics_->setShader(shader_);
  graphics_->setBlend(host::Blend::AlphaPre);
  graphics_->draw(frame, 0, 0);
  graphics_->setBlend(host::Blend::Alpha);
  graphics_->setShader(nullptr);
}

}  // namespace render
