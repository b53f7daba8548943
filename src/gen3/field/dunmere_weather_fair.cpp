// Fair weather: none, sun, shade, clouds that drift over the map; and drought.
#include "gen3/field/dunmere_weather.hpp"

namespace gen3 {

// With no delay, the colours move one map at each step of `updateWeatherColorMap`.
void DunmereWeather::noneInit() { state.targetColorMapIndex = state.colorMapStepDelay = 0; }

void DunmereWeather::sunnyInitVars() {
  state.targetColorMapIndex = 0;
  state.colorMapStepDelay = 20;
}

void DunmereWeather::shadeInitVars() {
  state.initStep = 0;
  // The darkest curve: a channel of 16 becomes 13.
  state.targetColorMapIndex = 3;
  state.colorMapStepDelay = 20;
}

// --- clouds

void DunmereWeather::cloudsInitVars() {
  beginSetUp(0);
  // Clouds still on the screen keep their blend; resetting it would make them vanish and fade in
  // again.
  if (!state.cloudSpritesCreated) setBlendCoeffs(0, 16);
}

void DunmereWeather::cloudsMain() {
  static constexpr int CLOUD_MAP_COORDS[][2] = {{0, 66}, {5, 73}, {10, 78}};
  switch (state.initStep) {
    case 0:
      ++state.initStep;
      // A second set-up finds the flag set and keeps the old clouds instead of adding three more.
      if (std::exchange(state.cloudSpritesCreated, true)) break;
      for (const auto& [x, y] : CLOUD_MAP_COORDS) {
        CloudSprite& cloud = state.cloudSprites.emplace_back();
        cloud.kind = WeatherSprite::Kind::Cloud;
        cloud.w = cloud.h = 64;
        cloud.worldX = x * 16;
        cloud.worldY = y * 16;
      }
      break;
    case 1:
      ++state.initStep;
      setTargetBlendCoeffs(12, 8, 1);
      break;
    case 2:
      if (updateBlend()) {
        ++state.initStep;
        state.weatherGfxLoaded = true;
      }
  }
}

void DunmereWeather::updateCloudSprite(CloudSprite& cloud) {
  cloud.odd = !cloud.odd;
  // One pixel to the left on every second call, beginning with the first.
  if (cloud.odd) --cloud.x;
}

// True means that there is more to do. The clouds go only after the blend is back at (0, 16), and
// that call still returns true; the next returns false.
bool DunmereWeather::cloudsFinish() {
  switch (state.finishStep) {
    case 0:
      ++state.finishStep;
      setTargetBlendCoeffs(0, 16, 1);
      return true;
    case 1:
      if (!updateBlend()) return true;
      state.cloudSprites.clear();
      state.cloudSpritesCreated = false;
      ++state.finishStep;
      return true;
    default:
      return false;
  }
}

// --- drought

void DunmereWeather::droughtInitVars() {
  beginSetUp(0);
  state.colorMapStepDelay = 0;
}

void DunmereWeather::droughtMain() {
  constexpr int LOAD_STEPS = 1;
  switch (state.initStep) {
    case 0:
      // Waits for a running colour change to end, because `applyColorMapIfIdle` would ignore the
      // drought's stages until then.
      state.initStep += state.palProcessingState != WeatherState::CHANGING;
      break;
    case 1:
      ++state.initStep;
      state.droughtLoadFrames = 0;
      break;
    case 2:
      state.initStep += ++state.droughtLoadFrames >= LOAD_STEPS;
      break;
    case 3:
      ++state.initStep;
      droughtStateInit();
      break;
    case 4:
      droughtStateRun();
      // Set-up is complete once the first brightening ends; later calls go to `default` and pulse.
      if (state.droughtBrightnessStage == 6) {
        ++state.initStep;
        state.weatherGfxLoaded = true;
      }
      break;
    default:
      droughtStateRun();
  }
}

void DunmereWeather::droughtStateInit() {
  state.droughtBrightnessStage = state.droughtTimer = state.droughtState = state.droughtLastBrightnessStage = 0;
}

// It brightens to the full once, then pulses.
void DunmereWeather::droughtStateRun() {
  WeatherState& s = state;
  if (s.droughtState == 0) {
    // A stage lasts six calls. The sixth, on call 36, sets colour index −6 and raises the stage to
    // 6, which `droughtMain` waits for.
    if (++s.droughtTimer <= 5) return;
    s.droughtTimer = 0;
    setDroughtColorMap(s.droughtBrightnessStage++);
    if (s.droughtBrightnessStage <= 5) return;
    s.droughtLastBrightnessStage = s.droughtBrightnessStage;
    s.droughtState = 1;
    s.droughtTimer = 60;
    return;
  }
  // The timer moves by 3 and wraps at 128, so the pulse repeats after 128 calls.
  s.droughtTimer = (s.droughtTimer + 3) % 128;
  // A sine of 0 gives stage 1, as −1 >> 6 is −1; 64 gives 2 and 256 gives 5, which is colour index
  // −6 again.
  s.droughtBrightnessStage = ((sine(s.droughtTimer) - 1) >> 6) + 2;
  if (s.droughtBrightnessStage != s.droughtLastBrightnessStage) setDroughtColorMap(s.droughtBrightnessStage);
  s.droughtLastBrightnessStage = s.droughtBrightnessStage;
}

}  // namespace gen3
