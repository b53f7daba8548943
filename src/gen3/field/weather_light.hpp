// `LightWeather`: the weather of the first family: shade, drifting fog, rain. It covers the screen and does not move with the camera.
#pragma once

#include "gen3/session/game.hpp"
#include "host/graphics.hpp"

namespace gen3 {

class LightWeather {
 public:
  explicit LightWeather(Game& game) : game_(game) {}

  void setWeather(int id);
  int weather() const { return weather_; }
  void update();
  void draw(host::Graphics& graphics, int w, int h);
  void invalidate() { fog_.reset(); }

  int fogOffset() const { return fogOffset_; }
  struct Drop {
    int x, y, speed, ground;
    int splash = -1;  // steps since it landed; −1: it falls
  };
  const std::vector<Drop>& drops() const { return drops_; }

 private:
  void rain();
  void drawFog(host::Graphics& graphics, int w, int h);
  void drawRain(host::Graphics& graphics, int w, int h) const;
  void drawRain(host::Graphics& graphics) const;

  Game& game_;
  int weather_ = 0, fogOffset_ = 0, fogFrames_ = 0;
  std::vector<Drop> drops_;
  std::optional<Ref<host::Image>> fog_;  // null: its image is missing; no value: not loaded yet
};

}  // namespace gen3
