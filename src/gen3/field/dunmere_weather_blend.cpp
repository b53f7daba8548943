// How fast colours and layers change, and how sprites keep their place on the map.
#include "gen3/field/dunmere_weather.hpp"

namespace gen3 {

void DunmereWeather::applyColorMapIfIdle(int index) {
  if (state.palProcessingState == WeatherState::IDLE) state.colorMapIndex = index;
}

// `index` takes effect at once; `updateWeatherColorMap` then walks to `target`. Until it arrives
// the state is not idle, so further requests are ignored.
void DunmereWeather::applyColorMapIfIdleGradual(int index, int target, int delay) {
  if (state.palProcessingState != WeatherState::IDLE) return;
  state.palProcessingState = WeatherState::CHANGING;
  state.colorMapIndex = index;
  state.targetColorMapIndex = target;
  state.colorMapStepCounter = 0;
  state.colorMapStepDelay = delay;
}

void DunmereWeather::updateWeatherColorMap() {
  WeatherState& s = state;
  // Tested before stepping, so the state turns idle one call after the last step: from 0 to 3 with
  // a delay of 20, steps fall on calls 20, 40 and 60, and call 61 sets `IDLE`.
  if (s.colorMapIndex == s.targetColorMapIndex) {
    s.palProcessingState = WeatherState::IDLE;
    return;
  }
  if (++s.colorMapStepCounter < s.colorMapStepDelay) return;
  s.colorMapStepCounter = 0;
  s.colorMapIndex += s.colorMapIndex < s.targetColorMapIndex ? 1 : -1;
}

void DunmereWeather::holdColors(bool held) {
  WeatherState& s = state;
  // A repeated hold must stop here, or it would save `FADING_OUT` as the state to restore.
  if (held == (s.palProcessingState == WeatherState::FADING_OUT)) return;
  if (held) s.heldPalState = s.palProcessingState;
  s.palProcessingState = held ? WeatherState::FADING_OUT : s.heldPalState;
}

void DunmereWeather::setBlendCoeffs(int eva, int evb) {
  // The targets move too, so `updateBlend` reports arrival at once.
  state.currBlendEVA = state.targetBlendEVA = eva;
  state.currBlendEVB = state.targetBlendEVB = evb;
}

void DunmereWeather::setTargetBlendCoeffs(int eva, int evb, int delay) {
  state.targetBlendEVA = eva;
  state.targetBlendEVB = evb;
  state.blendDelay = delay;
  state.blendFrameCounter = state.blendUpdateCounter = 0;
}

// The two coefficients change in turn; one that has reached its target skips its turn.
bool DunmereWeather::updateBlend() {
  WeatherState& s = state;
  auto settled = [&] { return s.currBlendEVA == s.targetBlendEVA && s.currBlendEVB == s.targetBlendEVB; };
  if (settled()) return true;
  // A turn comes every `blendDelay` + 1 calls. From (0, 16) to (12, 8) with a delay of 1, the
  // first coefficient needs the odd turns up to 23, so the blend settles on call 46.
  if (++s.blendFrameCounter <= s.blendDelay) return false;
  s.blendFrameCounter = 0;
  const bool first = ++s.blendUpdateCounter & 1;
  int& moving = first ? s.currBlendEVA : s.currBlendEVB;
  const int target = first ? s.targetBlendEVA : s.targetBlendEVB;
  moving += (target > moving) - (target < moving);
  return settled();
}

// Jumps of the camera, as after a warp, do not move the weather.
void DunmereWeather::setCamera(std::optional<float> camX, std::optional<float> camY) {
  constexpr int JUMP = 32;
  auto follow = [](std::optional<int>& last, uint16_t& total, float now) {
    const int at = int(std::floor(now)), moved = at - last.value_or(at);
    // The weather shifts against the camera: a move from 100 to 103 takes 3 off the total. `last`
    // is updated even after a jump, so the next move counts from the new place.
    if (std::abs(moved) <= JUMP) total = uint16_t(total - moved);
    last = at;
  };
  follow(state.lastCamX, state.totalCamX, camX.value_or(0));
  follow(state.lastCamY, state.totalCamY, camY.value_or(0));
  // The totals wrap at 16 bits and are read as signed: 65533 means −3.
  state.offX = int16_t(state.totalCamX);
  state.offY = int16_t(state.totalCamY - 40);
}

void DunmereWeather::resetCamera() {
  state.totalCamX = state.totalCamY = 0;
  state.offX = 0;
  state.offY = -40;
}

}  // namespace gen3
