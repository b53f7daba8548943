/*
 * Creates, moves and removes the snowflakes. While snow starts, snowMain lets
 * updateVisibleSnowflakeSprites add flakes one by one up to the target; snowFinish sets the target
 * to 0 and the same method takes them away. A flake falls and sways until its time runs out or it
 * leaves at the top, and is then held. waitSnowflakeSprite frees held flakes one at a time through
 * the shared snowflakeTimer.
 */
#include "gen3/field/dunmere_weather.hpp"

namespace gen3 {

static constexpr int NUM_SNOWFLAKE_SPRITES = 16, ABOVE = 250;  // the row where a flake enters; rows wrap at 256

void DunmereWeather::initSnowflakeSpriteMovement(SnowSprite& flake) {
  // Spreads neighbouring ids over eight columns of 30 pixels: ids 0, 1 and 2 fall in the columns
  // at 0, 150 and 60.
  const int column = flake.id * 5 % 8 * 30 + random() % 30;
  flake.y = -3 - (state.offY + flake.cy());
  flake.x = column - (state.offX + flake.cx());
  // posY counts 1/128 of a pixel, so a deltaY of 64 is half a pixel a step. It must be set again
  // whenever y is set directly.
  flake.posY = int16_t(flake.y * 128);
  flake.x2 = 0;
  const int drawn = random();
  flake.deltaY = drawn % 4 * 5 + 64;
  flake.startAnim(drawn % 2 ? 0 : 1);
  flake.waveIndex = 0;
  flake.waveDelta = drawn % 4 ? 1 : 2;
  flake.fallDuration = drawn % 32 + 210;
  flake.fallCounter = 0;
}

void DunmereWeather::updateSnowflakeSprite(SnowSprite& flake) {
  flake.posY = int16_t(flake.posY + flake.deltaY);
  flake.y = flake.posY >> 7;
  flake.waveIndex = (flake.waveIndex + flake.waveDelta) % 256;
  flake.x2 = sine(flake.waveIndex) / 64;

  const int left = state.offX + flake.cx(), top = state.offY + flake.cy();
  // Brings the column into -256 to 255: 500 becomes -12, just left of the screen.
  const int x = ((flake.x + left) & 511) - ((flake.x + left) & 256) * 2;
  if (x < -3)
    flake.x = 242 - left;
  else if (x > 242)
    flake.x = -3 - left;

  const int y = (flake.y + top) & 255;
  const bool below = y > 163 && y < 171, above = !below && y > 242 && y < ABOVE;
  if (below || above) {
    // A flake that sinks below the screen goes on from the top; one pushed out at the top is
    // parked at the bottom and held.
    flake.y = below ? ABOVE - top : 163;
    flake.posY = int16_t(flake.y * 128);
    flake.fallCounter = 0;
    flake.fallDuration = 220;
    if (above) flake.invisible = flake.held = true;
  }
  if (++flake.fallCounter != flake.fallDuration) return;
  initSnowflakeSpriteMovement(flake);
  flake.y = ABOVE;
  flake.invisible = flake.held = true;
}

void DunmereWeather::waitSnowflakeSprite(SnowSprite& flake) {
  if (state.snowflakeTimer <= 18) return;
  flake.invisible = flake.held = false;
  flake.y = ABOVE - (state.offY + flake.cy());
  flake.posY = int16_t(flake.y * 128);
  // The next held flake has to wait for the timer again, so they do not return in a bunch.
  state.snowflakeTimer = 0;
}

bool DunmereWeather::updateVisibleSnowflakeSprites() {
  auto& flakes = state.snowSprites;
  auto missingFlakes = [&] { return state.targetSnowflakeSpriteCount - int(flakes.size()); };
  if (missingFlakes() == 0) return false;
  if (++state.snowflakeVisibleCounter <= 36) return true;
  state.snowflakeVisibleCounter = 0;
  if (missingFlakes() < 0) {
    flakes.pop_back();
  } else {
    SnowSprite flake;
    flake.kind = WeatherSprite::Kind::Snow;
    flake.coordOffsetEnabled = true;
    flake.id = int(flakes.size());
    initSnowflakeSpriteMovement(flake);
    flakes.push_back(flake);
  }
  return missingFlakes() != 0;
}

void DunmereWeather::snowInitVars() {
  beginSetUp(3);
  state.targetSnowflakeSpriteCount = NUM_SNOWFLAKE_SPRITES;
  state.snowflakeVisibleCounter = 0;
}

void DunmereWeather::snowMain() {
  if (state.initStep == 0 && !updateVisibleSnowflakeSprites()) {
    ++state.initStep;
    state.weatherGfxLoaded = true;
  }
}

// Sets up the scene as if it had been snowing for a while.
void DunmereWeather::snowInitAll() {
  snowInitVars();
  // Starting with no flakes this takes 592 rounds, 37 for each of the 16.
  while (!state.weatherGfxLoaded) {
    snowMain();
    for (SnowSprite& flake : state.snowSprites) updateSnowflakeSprite(flake);
  }
}

bool DunmereWeather::snowFinish() {
  if (state.finishStep == 0) {
    state.targetSnowflakeSpriteCount = state.snowflakeVisibleCounter = 0;
    ++state.finishStep;
  }
  if (state.finishStep != 1) return false;
  if (updateVisibleSnowflakeSprites()) return true;
  ++state.finishStep;
  return false;
}

}  // namespace gen3
