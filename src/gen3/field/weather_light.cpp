/*
 * Steps and draws a simple weather directly in screen coordinates. `setWeather` picks the id and
 * resets what the new weather animates, `update` advances fog or rain by one step, and `draw`
 * shows the state that results. The fog picture is loaded at the first draw that needs it and kept
 * until `invalidate`. Rain is simulated once for a small picture and repeated over larger ones.
 */
#include "gen3/field/weather_light.hpp"

#include "gen3/field/weather.hpp"
#include "gen3/session/cache_faults.hpp"

namespace gen3 {

static constexpr int LIGHT_TILE = 64, SPLASH_FRAMES = 6;

// Going from one rain to another also starts with no drops. Drops left from a rain that ended are
// neither moved nor drawn, and the next rain clears them.
void LightWeather::setWeather(int id) {
  weather_ = id;
  if (id == Weather::FOG_HORIZONTAL) fogOffset_ = fogFrames_ = 0;
  if (Weather::isRainy(id)) drops_.clear();
}

void LightWeather::update() {
  // The fog moves one pixel every fourth step. The wrap at 256 is a multiple of the 64-pixel tile,
  // so it causes no jump.
  if (weather_ == Weather::FOG_HORIZONTAL && ++fogFrames_ > 3) {
    fogFrames_ = 0;
    fogOffset_ = (fogOffset_ + 1) % 256;
  }
  if (Weather::isRainy(weather_)) rain();
}

void LightWeather::rain() {
  constexpr size_t MOST = 24;
  Random& chance = game_.cosmetic();
  // A full list is tested first, so no random number is drawn for it. Otherwise a step adds a drop
  // with a chance of 35 in 100.
  if (drops_.size() < MOST && chance.draw(1, 100) <= 35) {
    // Drops drift 2 pixels to the left at each step, hence starting points beyond the right edge
    // at 240.
    const int x = chance.draw(-20, 260), y = chance.draw(-40, -10), speed = chance.draw(7, 10);
    drops_.push_back({x, y, speed, chance.draw(20, 160)});
  }
  for (Drop& drop : drops_) {
    if (drop.splash >= 0) {
      ++drop.splash;
    } else {
      drop.x -= 2;
      drop.y += drop.speed;
      if (drop.y >= drop.ground) drop.splash = 0;
    }
  }
  // A splash is drawn with the values 0 to 5 and goes at 6, so it lasts six steps.
  std::erase_if(drops_, [](const Drop& drop) { return drop.splash >= SPLASH_FRAMES; });
}

void LightWeather::draw(host::Graphics& graphics, int w, int h) {
  const host::SavedAll saved(graphics);
  if (weather_ == Weather::SHADE) {
    graphics.setBlend(host::Blend::Multiply);
    graphics.setColor({.68f, .68f, .74f, 1});
    graphics.rectangle(true, {0, 0, float(w), float(h)});
  }
  if (weather_ == Weather::FOG_HORIZONTAL) drawFog(graphics, w, h);
  if (Weather::isRainy(weather_)) drawRain(graphics, w, h);
}

void LightWeather::drawFog(host::Graphics& graphics, int w, int h) {
  // A missing picture is remembered as null, so the file is not read again at each draw. An image
  // that is no longer alive is loaded anew.
  if (!fog_ || (*fog_ && !(*fog_)->alive())) {
    const std::string path = game_.cache.paths.CACHE_ROOT + "/weather/fog_horizontal.rgba";
    const auto bytes = game_.cache.read(path);
    constexpr size_t SIZE = size_t(LIGHT_TILE) * LIGHT_TILE * 4;
    // Needs at least 64 * 64 * 4 = 16384 bytes; more are cut off, fewer count as no picture.
    auto picture = bytes && bytes->size() >= SIZE ? host::ImageData::raw(LIGHT_TILE, LIGHT_TILE, std::string_view(*bytes).substr(0, SIZE))
                                                  : fail("no picture");
    // Only a file that was read but is unusable is reported; a missing one just leads to the bands
    // below.
    if (bytes && !picture) reportCacheFault(path, "is damaged");
    fog_ = picture ? graphics.newImage(*picture) : nullptr;
    if (*fog_) (*fog_)->setWrap(host::Wrap::Repeat);
  }
  if (*fog_) {
    graphics.setColor({1, 1, 1, .7f});
    return graphics.draw(*fog_, {float(fogOffset_ % LIGHT_TILE), 0, float(w), float(h)}, 0, 0);
  }
  graphics.setColor({.92f, .95f, 1, .28f});
  // Each band starts up to 63 pixels left of the edge and is 64 wider than the screen, so no gap
  // opens. Offset 10 at y = 16 gives (20 + 64) % 64 = 20, a start at -20.
  for (int y = 0; y <= h; y += 16)
    graphics.rectangle(true, {-float((fogOffset_ * 2 + y * 4) % LIGHT_TILE), float(y), float(w + LIGHT_TILE), 12});
}

// Drops fall on a picture of the handheld's size, which is repeated on a larger one.
void LightWeather::drawRain(host::Graphics& graphics, int w, int h) const {
  constexpr int WIDTH = 240, HEIGHT = 160;
  for (int top = 0; top < h; top += HEIGHT)
    for (int left = 0; left < w; left += WIDTH) {
      // Saved for each copy, so that the translations do not add up.
      const host::SavedAll saved(graphics);
      graphics.translate(float(left), float(top));
      drawRain(graphics);
    }
}

void LightWeather::drawRain(host::Graphics& graphics) const {
  for (const Drop& drop : drops_) {
    const float x = float(drop.x), y = float(drop.y);
    if (drop.splash < 0) {
      graphics.setColor({.75f, .85f, 1, .85f});
      graphics.line(std::array{x, y, x - 2, y + 7});
    } else {
      const float radius = float(drop.splash + 1);
      // The ring grows from radius 1 to 6 while its opacity falls from .65 to .15.
      graphics.setColor({.85f, .92f, 1, .65f - .1f * float(drop.splash)});
      graphics.ellipse(false, x, float(drop.ground), radius, radius);
    }
  }
}

}  // namespace gen3
