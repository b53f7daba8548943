/*
 * Runs a drawing through one shader that applies the palette effects and the blend, then puts the
 * former shader and blend mode back. If no effect is active or no shader can be made, `draw` just
 * draws.
 */
#include "gen3/video/fx.hpp"

#include "gen3/video/shaders.hpp"

namespace gen3 {

bool Fx::active(const std::optional<FxParams>& fx, const std::optional<BlendParams>& blend) {
  return blend || (fx && (fx->y > 0 || fx->bldy > 0 || fx->gray || fx->objWin || fx->band));
}

const Ref<host::Shader>& Fx::shader() {
  // A failure is stored as a null shader, so it is not tried again for each drawing.
  if (!shader_) shader_ = graphics ? graphics->newShader(shaders::FX).value_or(nullptr) : nullptr;
  return *shader_;
}

void Fx::send(const FxParams& fx) {
  host::Shader& s = **shader_;
  s.send("fade", {fx.y});
  s.send("goal", fx.color);
  s.send("gray", {float(fx.gray)});
  s.send("brighten", {fx.bldy});
  s.send("banded", {float(fx.band.has_value())});
  s.send("band", {float(fx.band.value_or(0))});
  // A window without a picture counts as none.
  const FxParams::ObjWin none, &window = fx.objWin && fx.objWin->image ? *fx.objWin : none;
  s.send("window", window.image);
  s.send("windowArea", {window.x, window.y, window.w, window.h});
  s.send("windowBrighten", {window.bldy});
}

void Fx::draw(FunctionRef<void()> draw, const std::optional<FxParams>& fx, const std::optional<BlendParams>& blend) {
  if (!active(fx, blend) || !shader()) return draw();
  const Ref<host::Shader> shaderBefore = graphics->shader(), own = *shader_;
  const host::Blend blendBefore = graphics->blend();
  graphics->setShader(own);
  send(fx.value_or(FxParams{}));
  auto run = [&](int blending, float sixteenths, host::Blend how) {
    own->send("blending", {float(blending)});
    own->send("share", {std::clamp(sixteenths, 0.f, 16.f) / 16});
    graphics->setBlend(how);
    draw();
  };
  if (blend) {
    // The order matters: what lies below is scaled first, then the layer is added; the other way
    // round the layer would be scaled too. With `eva` 12 and `evb` 4 the shares sent are 0.25,
    // then 0.75.
    run(1, blend->evb, host::Blend::Multiply);
    run(2, blend->eva, host::Blend::Add);
  } else {
    run(0, 0, blendBefore);
  }
  own->send("window", Ref<host::Surface>());  // a shader that reads a canvas cannot draw on it
  graphics->setBlend(blendBefore);
  graphics->setShader(shaderBefore);
}

void Fx::withClip(const std::optional<host::Rect>& clip, FunctionRef<void()> draw) {
  if (!clip || !graphics) return draw();
  auto before = graphics->scissor();
  // Negative sizes become 0, and a clip within a clip can only narrow it.
  graphics->intersectScissor({clip->x, clip->y, std::max(clip->w, 0.f), std::max(clip->h, 0.f)});
  draw();
  graphics->setScissor(before);
}

}  // namespace gen3
