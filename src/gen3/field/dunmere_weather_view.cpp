/*
 * Draws the weather's state onto the current canvas. drawBelow prepares the actor mask and draws
 * clouds and fogs; draw then passes the whole picture through the weather's colours and puts ash,
 * sandstorm, rain, snow and bubbles on top. writeActorMask has an effect only between the two,
 * while masked_ is set. belowFrame_ remembers the step of the last drawBelow, so that draw can do
 * that part itself if it was left out. Layers go through withBlend, single sprites through
 * drawSprite.
 */
#include "gen3/field/dunmere_weather_view.hpp"

namespace gen3 {

static constexpr int SCREEN_W = 240, SCREEN_H = 160;
using Colors = DunmereWeatherColors;

// --- the two passes

void DunmereWeatherView::drawBelow(host::Graphics& graphics, float camX, float camY, int w, int h) {
  // Noted before the early return, so draw does not take this step for one without drawBelow.
  belowFrame_ = engine_.state.frames;
  masked_ = false;
  if (!engine_.state.started || !engine_.state.initialized || !loadAssets(graphics)) return;
  beginActorMask(graphics);
  w_ = w;
  h_ = h;
  // Centres the handheld's screen on the canvas: a width of 320 gives 40.
  ox_ = (w - SCREEN_W) / 2;
  oy_ = (h - SCREEN_H) / 2;
  const host::SavedAll saved(graphics);
  drawPriority2(graphics, camX, camY);
}

void DunmereWeatherView::draw(host::Graphics& graphics, float camX, float camY, int w, int h, Exchange exchange) {
  engine_.setCamera(camX, camY);
  const bool alone = belowFrame_ != engine_.state.frames;  // `drawBelow` was not called in this step
  // A mask from an earlier step no longer fits the picture.
  if (alone) masked_ = false;
  if (!engine_.state.started || !engine_.state.initialized || !loadAssets(graphics)) return;
  w_ = w;
  h_ = h;
  ox_ = (w - SCREEN_W) / 2;
  oy_ = (h - SCREEN_H) / 2;
  if (alone) {
    const host::SavedAll saved(graphics);
    drawPriority2(graphics, camX, camY);
  }
  // Must come before drawPriority1, whose layers and sprites get their colours as they are drawn
  // and would otherwise be coloured twice.
  colorMapPass(graphics, exchange);
  {
    const host::SavedAll saved(graphics);
    drawPriority1(graphics);
  }
  graphics.setColor({});
}

void DunmereWeatherView::drawPriority2(host::Graphics& graphics, float camX, float camY) {
  const WeatherState& s = engine_.state;
  if (s.cloudSpritesCreated) drawClouds(graphics, camX, camY);
  if (s.fogHSpritesCreated) withBlend(graphics, [&] { drawTiled(graphics, FOG_H, s.fogHScrollPosX, s.offY & 255); });
  if (s.fogDSpritesCreated) withBlend(graphics, [&] { drawTiled(graphics, FOG_D, s.fogDBaseSpritesX, s.fogDPosY - 32); });
}

void DunmereWeatherView::drawPriority1(host::Graphics& graphics) {
  const WeatherState& s = engine_.state;
  if (s.ashSpritesCreated)
    withBlend(graphics, [&] { drawTiled(graphics, s.ashAnim.frame ? ASH_64 : ASH_0, s.ashBaseSpritesX, s.offY + s.ashOffsetY); });
  if (s.sandstormSpritesCreated) {
    withBlend(graphics, [&] {
      drawTiled(graphics, SANDSTORM, s.sandstormBaseSpritesX, s.sandstormPosY - 32);
      for (const SwirlSprite& swirl : s.swirlSprites) drawSprite(graphics, swirl);
    });
  }
  // Set after the layers, because withBlend ends by taking the shader off. Without a colour table
  // the sprites are drawn plainly.
  if (assets_->shader && colorMapUniforms(Colors::COLOR_MAP_CONTRAST)) graphics.setShader(assets_->shader);
  for (const RainSprite& drop : s.rainSprites) drawSprite(graphics, drop);
  for (const SnowSprite& flake : s.snowSprites) drawSprite(graphics, flake);
  for (const BubbleSprite& bubble : s.bubbleSprites) drawSprite(graphics, bubble);
}

// --- layers and sprites

void DunmereWeatherView::drawClouds(host::Graphics& graphics, float camX, float camY) {
  const auto& clouds = engine_.state.cloudSprites;
  if (!assets_->layers[CLOUD]) return;
  constexpr float HALF = FRAME / 2.f;
  auto left = [](const CloudSprite& cloud) { return float(cloud.worldX + cloud.x) - HALF; };
  auto top = [](const CloudSprite& cloud) { return float(cloud.worldY) - HALF; };
  auto seen = [&](const CloudSprite& cloud) {
    const float x = left(cloud) - camX, y = top(cloud) - camY;
    return !cloud.invisible && x > -FRAME && y > -FRAME && x < float(w_) && y < float(h_);
  };
  withBlend(graphics, [&] {
    for (const CloudSprite& cloud : clouds)
      if (seen(cloud)) graphics.draw(assets_->layers[CLOUD], left(cloud) - camX, top(cloud) - camY);
  });
  // Runs after withBlend has put the drawing state back, so cover_ is not called under the cloud's
  // blend. The rectangle is in world coordinates.
  for (const CloudSprite& cloud : clouds)
    if (cover_ && seen(cloud)) cover_({left(cloud), top(cloud), FRAME, FRAME}, camX, camY);
}

// One frame, tiled over the canvas: the image repeats.
void DunmereWeatherView::drawTiled(host::Graphics& graphics, Layer layer, int baseX, int baseY) {
  const Ref<host::Image>& image = assets_->layers[layer];
  if (!image) return;
  // The mask wraps negative positions too, but works only if FRAME is a power of two. Starting the
  // source at FRAME - x puts an edge of the image at column x.
  const int x = (ox_ + baseX) & (FRAME - 1), y = (oy_ + baseY) & (FRAME - 1);
  graphics.draw(image, {float(FRAME - x), float(FRAME - y), float(w_), float(h_)}, 0, 0);
}

auto DunmereWeatherView::spriteCellOf(const WeatherSprite& sprite) -> std::optional<SpriteCell> {
  switch (sprite.kind) {
    case WeatherSprite::Kind::Rain:
      // Rain frames count in steps of 8, so frame 16 is the third cell.
      return SpriteCell(RAIN_0 + sprite.frame / 8);
    case WeatherSprite::Kind::Snow:
      return sprite.frame == 1 ? SNOW_2 : SNOW_1;
    case WeatherSprite::Kind::Bubble:
      return sprite.frame ? BUBBLE_1 : BUBBLE_0;
    case WeatherSprite::Kind::Sandstorm:
      return SWIRL;
    default:
      // Ash ends here: it is drawn as a tiled layer and has no cell.
      return {};
  }
}

// Positions are on the handheld's screen and wrap as its sprites did. On a larger canvas the whole screen is repeated.
void DunmereWeatherView::drawSprite(host::Graphics& graphics, const WeatherSprite& sprite) {
  const auto spriteCell = spriteCellOf(sprite);
  if (sprite.invisible || !spriteCell || !assets_->loaded[*spriteCell]) return;
  int x = sprite.x + sprite.x2 + sprite.cx(), y = sprite.y + sprite.y2 + sprite.cy();
  if (sprite.coordOffsetEnabled) {
    x += engine_.state.offX;
    y += engine_.state.offY;
  }
  // Wraps the column into -256 to 255, so 300 becomes -212.
  x = ((x + 256) & 511) - 256;
  y &= 255;
  // A sprite reaching past row 256 comes in from the top: row 240 with a height of 32 becomes -16.
  if (y + sprite.h > 256) y -= 256;
  const bool larger = w_ > SCREEN_W || h_ > SCREEN_H;
  // Screens to repeat on each side, rounded up: a margin of 40 needs one, a margin of 0 none.
  const int xs = larger ? (ox_ + SCREEN_W - 1) / SCREEN_W : 0, ys = larger ? (oy_ + SCREEN_H - 1) / SCREEN_H : 0;
  for (int ty = -ys; ty <= ys; ++ty) {
    for (int tx = -xs; tx <= xs; ++tx) {
      const int left = ox_ + x + tx * SCREEN_W, top = oy_ + y + ty * SCREEN_H;
      if (left + sprite.w <= 0 || top + sprite.h <= 0 || left >= w_ || top >= h_) continue;
      graphics.draw(assets_->sprites, {float(*spriteCell * SLOT), 0, float(sprite.w), float(sprite.h)}, float(left), float(top));
    }
  }
}

// --- colours

bool DunmereWeatherView::colorMapUniforms(Colors::Kind kind, bool useMask) {
  const int index = engine_.state.colorMapIndex;
  Uniforms now{.mode = 0, .row = sent_.row, .dtable = sent_.dtable, .useMask = useMask};
  if (index > 0) {
    now.mode = 1;
    now.row = (kind == Colors::COLOR_MAP_CONTRAST ? Colors::NUM_WEATHER_COLOR_MAPS : 0) + index - 1;
  }
  // Without the tables drought leaves the colours as they are.
  if (index < 0 && assets_->dlut) {
    now.mode = 2;
    now.dtable = -index - 1;
  }
  // Values are sent only when they change, so sent_ must match what the shader holds; nothing else
  // may send these four.
  if (now == sent_) return now.mode;
  host::Shader& shader = *assets_->shader;
  shader.send("mode", {float(now.mode)});
  shader.send("row", {float(now.row)});
  shader.send("dtable", {float(now.dtable)});
  shader.send("useMask", {float(now.useMask)});
  sent_ = now;
  return now.mode;
}

// The handheld's alpha blend in two draws: first the ground is darkened where the layer covers it, then the layer is added.
void DunmereWeatherView::withBlend(host::Graphics& graphics, FunctionRef<void()> draw) {
  const float eva = float(std::min(engine_.state.currBlendEVA, 16)) / 16, evb = float(std::min(engine_.state.currBlendEVB, 16)) / 16;
  if (!assets_->shader) {
    graphics.setColor({1, 1, 1, eva});
    draw();
    return graphics.setColor({});
  }
  if (evb < 1) {
    graphics.setShader(assets_->mask);
    graphics.setBlend(host::Blend::Multiply);
    graphics.setColor({evb, evb, evb, 1});
    draw();
  }
  if (eva > 0) {
    colorMapUniforms(Colors::COLOR_MAP_CONTRAST);
    graphics.setShader(assets_->shader);
    graphics.setBlend(host::Blend::Add);
    graphics.setColor({eva, eva, eva, 1});
    draw();
  }
  // Goes back to the defaults, not to what was set before the call.
  graphics.setColor({});
  graphics.setBlend(host::Blend::Alpha);
  graphics.setShader(nullptr);
}

static bool fits(const Ref<host::Canvas>& canvas, const host::Canvas& like) {
  return canvas && canvas->alive() && canvas->pixelSize() == like.pixelSize() && canvas->density() == like.density();
}
static Ref<host::Canvas> canvasLike(host::Graphics& graphics, const host::Canvas& like) {
  return graphics.newCanvas({.width = like.width(), .height = like.height(), .density = like.density()});
}

// Draws the whole picture so far through the weather's colours into a second canvas. If `exchange` puts that one in the first one's place,
// nothing has to be copied back.
void DunmereWeatherView::colorMapPass(host::Graphics& graphics, Exchange exchange) {
  const Ref<host::Canvas> target = graphics.target();
  if (!assets_->shader || !target) return;
  const bool masked = masked_ && fits(maskCanvas_, *target);
  // With no table in force the picture is already right and no canvas is needed.
  if (!colorMapUniforms(Colors::COLOR_MAP_DARK_CONTRAST, masked)) return;
  if (!fits(spare_, *target)) spare_ = canvasLike(graphics, *target);
  if (!spare_) return;
  if (masked) assets_->shader->send("amask", maskCanvas_);

  auto copy = [&](const Ref<host::Canvas>& from, const Ref<host::Canvas>& to, const Ref<host::Shader>& shader) {
    graphics.setTarget(to);
    graphics.setShader(shader);
    graphics.draw(from, 0, 0);
  };
  // With a scissor set only part of the second canvas would be filled, so it cannot take the first
  // one's place.
  if (!graphics.scissor() && exchange(target, spare_)) {
    // Kept by hand, because the target has to stay on the new canvas after the swap while the
    // other settings return.
    const Ref<host::Shader> shader = graphics.shader();
    const host::Blend blend = graphics.blend();
    const host::Color color = graphics.color();
    {
      const host::Saved transform(graphics);
      graphics.origin();
      graphics.setBlend(host::Blend::Replace);
      graphics.setColor({});
      copy(target, spare_, assets_->shader);
    }
    graphics.setShader(shader);
    graphics.setBlend(blend);
    graphics.setColor(color);
    // The old target becomes the spare for the next pass, so the two canvases take turns.
    spare_ = target;
  } else {
    const host::SavedAll saved(graphics);
    graphics.origin();
    graphics.setBlend(host::Blend::Replace);
    graphics.setColor({});
    // A canvas cannot be read while it is drawn on, so the picture goes to the spare plainly and
    // comes back through the shader.
    copy(target, spare_, nullptr);
    copy(spare_, target, assets_->shader);
  }
  if (masked) assets_->shader->send("amask", Ref<host::Surface>());  // a shader that reads a canvas cannot draw on it
}

// --- people who stay brighter than the ground

void DunmereWeatherView::beginActorMask(host::Graphics& graphics) {
  const Ref<host::Canvas> target = graphics.target();
  // The mask is only of use with a positive index; drought colours everyone alike.
  if (!assets_->shader || !assets_->maskWrite || engine_.state.colorMapIndex <= 0 || !target) return;
  if (!fits(maskCanvas_, *target)) maskCanvas_ = canvasLike(graphics, *target);
  if (!maskCanvas_) return;
  const host::SavedAll saved(graphics);
  graphics.setTarget(maskCanvas_);
  // Without this a scissor left by the caller would keep old codes alive outside its area.
  graphics.setScissor({});
  graphics.clear({0, 0, 0, 0});
  // Set last, so every early return above leaves writeActorMask without effect.
  masked_ = true;
}

int DunmereWeatherView::actorMaskCode(std::optional<int> paletteSlot) {
  constexpr int BACKGROUNDS = 16;
  const Ref<Table> manifest = paletteSlot ? engine_.colors.manifest() : nullptr;
  if (!manifest) return 0;
  // The sprite palettes follow the 16 background ones and entries count from 1, so slot 0 reads
  // entry 17. The result is 1 for a palette with the contrast table and 0 otherwise.
  return manifest->get("color_map_types")[BACKGROUNDS + *paletteSlot + 1].whole() == Colors::COLOR_MAP_CONTRAST;
}

void DunmereWeatherView::writeActorMask(host::Graphics& graphics, int code, FunctionRef<void()> draw) {
  if (!masked_) return;
  const host::SavedAll saved(graphics);
  graphics.setTarget(maskCanvas_);
  graphics.setShader(assets_->maskWrite);
  // Replaces instead of mixing, so where two people overlap the code of the one drawn later
  // counts, even if it is 0.
  graphics.setBlend(host::Blend::Replace);
  graphics.setColor({});
  assets_->maskWrite->send("code", {float(code)});
  draw();
}

}  // namespace gen3
