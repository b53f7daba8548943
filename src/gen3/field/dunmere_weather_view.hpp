// `DunmereWeatherView`: draws the weather in two passes, below the people of the map and over everything, and applies its colours to the
// whole picture.
#pragma once

#include "gen3/field/dunmere_weather.hpp"

namespace gen3 {

class DunmereWeatherView {
 public:
  using Exchange = FunctionRef<bool(const Ref<host::Canvas>& target, const Ref<host::Canvas>& spare)>;
  using Cover = std::function<void(const host::Rect& area, float camX, float camY)>;

  DunmereWeatherView(DunmereWeather& engine, const Cover& cover) : engine_(engine), cover_(cover) {}

  void drawBelow(host::Graphics& graphics, float camX, float camY, int w, int h);
  // `exchange` is asked to make the spare canvas the current target from now on; false: it cannot.
  void draw(host::Graphics& graphics, float camX, float camY, int w, int h, Exchange exchange);
  void invalidate();

  bool maskActive() const { return masked_; }
  int actorMaskCode(std::optional<int> paletteSlot);
  void writeActorMask(host::Graphics& graphics, int code, FunctionRef<void()> draw);

 private:
  // Parts of the weather's sheets. Sprites share one image, in this order; each layer has its own, which repeats.
  enum SpriteCell { RAIN_0, RAIN_8, RAIN_16, RAIN_24, RAIN_32, RAIN_40, SNOW_1, SNOW_2, BUBBLE_0, BUBBLE_1, SWIRL, SPRITES };
  enum Layer { CLOUD, FOG_H, FOG_D, ASH_0, ASH_64, SANDSTORM, LAYERS };
  static constexpr int FRAME = 64, SLOT = 32;
  struct Assets {
    Ref<host::Image> sprites, layers[LAYERS], lut, dlut;
    bool loaded[SPRITES] = {};
    Ref<host::Shader> shader, mask, maskWrite;
  };
  struct Uniforms {
    int mode = -1, row = -1, dtable = -1;
    bool useMask = false;
    bool operator==(const Uniforms&) const = default;
  };

  bool loadAssets(host::Graphics& graphics);
  void loadShaders(host::Graphics& graphics);
  bool colorMapUniforms(DunmereWeatherColors::Kind kind, bool useMask = false);  // → the colours change
  void withBlend(host::Graphics& graphics, FunctionRef<void()> draw);
  void colorMapPass(host::Graphics& graphics, Exchange exchange);
  void beginActorMask(host::Graphics& graphics);
  void drawPriority2(host::Graphics& graphics, float camX, float camY);
  void drawPriority1(host::Graphics& graphics);
  void drawClouds(host::Graphics& graphics, float camX, float camY);
  void drawTiled(host::Graphics& graphics, Layer layer, int baseX, int baseY);
  void drawSprite(host::Graphics& graphics, const WeatherSprite& sprite);
  static std::optional<SpriteCell> spriteCellOf(const WeatherSprite& sprite);

  DunmereWeather& engine_;
  const Cover& cover_;
  std::unique_ptr<Assets> assets_;
  Uniforms sent_;
  Ref<host::Canvas> maskCanvas_, spare_;
  bool masked_ = false;
  int belowFrame_ = -1;
  int w_ = 240, h_ = 160, ox_ = 0, oy_ = 0;  // the canvas' size, and where the handheld's screen lies on it
};

}  // namespace gen3
