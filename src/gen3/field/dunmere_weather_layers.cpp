// Weathers that cover the whole screen: fogs, the haze under water, ash, sandstorm. Each fades in and out and scrolls by itself. One that
// starts again while it is still fading out continues from its current state.
#include "gen3/field/dunmere_weather.hpp"

namespace gen3 {

// Advances finishStep: the first call aims for an invisible layer (0) over full ground (16), the
// next ones move the blend, and true comes only on the call after updateBlend reports its end. The
// finish methods return true while they still have work. The fogs and the sandstorm therefore
// clean up at step 2, raise it to 3 and give false one call later.
bool DunmereWeather::fadeAway(int delay) {
  switch (state.finishStep) {
    case 0:
      ++state.finishStep;
      setTargetBlendCoeffs(0, 16, delay);
      return false;
    case 1:
      state.finishStep += updateBlend();
      return false;
    default:
      return true;
  }
}

// --- fog, and the haze under water

void DunmereWeather::scrollFogH() {
  // The mask keeps the position in 0 to 255 when the offset is larger: offX 10 and offset 12 give
  // -2, which becomes 254.
  state.fogHScrollPosX = (state.offX - state.fogHScrollOffset) & 255;
  if (++state.fogHScrollCounter > 3) {
    state.fogHScrollCounter = 0;
    ++state.fogHScrollOffset;
  }
}

void DunmereWeather::fogHorizontalInitVars() {
  beginSetUp(0);
  // A layer left over from a fade-out keeps its scroll and blend; resetting them would make it
  // jump and vanish at once.
  if (state.fogHSpritesCreated) return;
  state.fogHScrollCounter = state.fogHScrollOffset = state.fogHScrollPosX = 0;
  setBlendCoeffs(0, 16);
}

void DunmereWeather::fogHorizontalMain() {
  scrollFogH();
  if (state.initStep == 0) {
    state.fogHSpritesCreated = true;
    // The bubbles run through this method too and take the other branch: 4/16 of haze over full
    // ground, against 12/16 of fog over ground at 8/16.
    if (state.currWeather == Weather::FOG_HORIZONTAL)
      setTargetBlendCoeffs(12, 8, 3);
    else
      setTargetBlendCoeffs(4, 16, 0);
    ++state.initStep;
  } else if (state.initStep == 1 && updateBlend()) {
    state.weatherGfxLoaded = true;
    ++state.initStep;
  }
}

// True means not finished yet. The scrolling goes on during the fade so that the fog does not
// freeze while it thins out.
bool DunmereWeather::fogHorizontalFinish() {
  scrollFogH();
  if (!fadeAway(3)) return true;
  state.fogHSpritesCreated = false;
  return state.finishStep++ == 2;
}

// --- bubbles

static constexpr uint8_t BUBBLE_START_DELAYS[] = {40, 90, 60, 90, 2, 60, 40, 30};
// Thirteen places against eight delays, so the pairing of the two tables repeats only after 104
// bubbles.
static constexpr int16_t BUBBLE_START_COORDS[][2] = {{120, 160}, {376, 160}, {40, 140},  {296, 140}, {180, 130}, {436, 130}, {60, 160},
                                                     {436, 160}, {220, 180}, {476, 180}, {10, 90},   {266, 90},  {256, 160}};

void DunmereWeather::bubblesInitVars() {
  fogHorizontalInitVars();
  state.bubblesDelayIndex = state.bubblesCoordsIndex = 0;
  state.bubblesDelayCounter = BUBBLE_START_DELAYS[0];  // the first bubble comes at once
}

void DunmereWeather::bubblesMain() {
  fogHorizontalMain();
  // A delay of n takes n + 1 calls: after the first bubble the index points at 90, and the next
  // one comes 91 calls later.
  if (++state.bubblesDelayCounter <= BUBBLE_START_DELAYS[state.bubblesDelayIndex]) return;
  state.bubblesDelayCounter = 0;
  state.bubblesDelayIndex = (state.bubblesDelayIndex + 1) % int(std::size(BUBBLE_START_DELAYS));
  createBubbleSprite(state.bubblesCoordsIndex);
  state.bubblesCoordsIndex = (state.bubblesCoordsIndex + 1) % int(std::size(BUBBLE_START_COORDS));
}

// The bubbles stay until the haze has faded; no new ones come meanwhile, since only bubblesMain
// creates them.
bool DunmereWeather::bubblesFinish() {
  if (fogHorizontalFinish()) return true;
  state.bubbleSprites.clear();
  return false;
}

void DunmereWeather::createBubbleSprite(int place) {
  BubbleSprite& bubble = state.bubbleSprites.emplace_back();
  bubble.kind = WeatherSprite::Kind::Bubble;
  bubble.coordOffsetEnabled = true;
  bubble.x = BUBBLE_START_COORDS[place][0];
  // drawSprite adds offY again, so the table gives the starting row on the screen: row 160 with
  // offY 12 is stored as 148. The column is not corrected and shifts with offX.
  bubble.y = BUBBLE_START_COORDS[place][1] - state.offY;
}

void DunmereWeather::updateBubbleSprite(BubbleSprite& bubble) {
  bubble.scrollXCounter += 2;
  // Passes 8 on every fifth call. The bubble then sways by one pixel, out to 5 and back to 0.
  if (bubble.scrollXCounter > 8) {
    bubble.scrollXCounter = 0;
    bubble.x2 += bubble.back ? -1 : 1;
    bubble.back = bubble.back ? bubble.x2 > 0 : bubble.x2 > 4;
  }
  bubble.y -= 3;
  if (++bubble.counter >= 120) bubble.inUse = false;
}

// --- diagonal fog

void DunmereWeather::updateFogDiagonalMovement() {
  // The fog drifts a pixel sideways every third call and a pixel in height every fifth, which
  // gives the slant.
  if (++state.fogDScrollXCounter > 2) {
    state.fogDScrollXCounter = 0;
    ++state.fogDXOffset;
  }
  if (++state.fogDScrollYCounter > 4) {
    state.fogDScrollYCounter = 0;
    ++state.fogDYOffset;
  }
  state.fogDBaseSpritesX = (state.offX - state.fogDXOffset) & 255;
  state.fogDPosY = state.offY + state.fogDYOffset;
}

void DunmereWeather::fogDiagonalInitVars() {
  beginSetUp(0);
  if (state.fogDSpritesCreated) return;
  state.fogDScrollXCounter = state.fogDScrollYCounter = state.fogDXOffset = state.fogDYOffset = 0;
  state.fogDBaseSpritesX = state.fogDPosY = 0;
  setBlendCoeffs(0, 16);
}

void DunmereWeather::fogDiagonalMain() {
  updateFogDiagonalMovement();
  switch (state.initStep) {
    case 0:
      ++state.initStep;
      state.fogDSpritesCreated = true;
      break;
    case 1:
      ++state.initStep;
      setTargetBlendCoeffs(12, 8, 8);
      break;
    case 2:
      if (updateBlend()) {
        ++state.initStep;
        state.weatherGfxLoaded = true;
      }
  }
}

bool DunmereWeather::fogDiagonalFinish() {
  updateFogDiagonalMovement();
  if (!fadeAway(1)) return true;
  state.fogDSpritesCreated = false;
  return state.finishStep++ == 2;
}

// --- ash

void DunmereWeather::ashInitVars() {
  beginSetUp(0);
  if (!state.ashSpritesCreated) setBlendCoeffs(0, 16);
}

void DunmereWeather::ashMain() {
  // The mask makes a negative offX positive before the remainder is taken: -10 becomes 502 and
  // then 22.
  state.ashBaseSpritesX = (state.offX & 511) % 240;
  switch (state.initStep) {
    case 0:
      ++state.initStep;
      break;
    case 1:
      ++state.initStep;
      // The scroll is reset here, and only if no ash was left, so ash that returns during its
      // fade-out does not jump.
      if (!std::exchange(state.ashSpritesCreated, true)) {
        state.ashCounterY = state.ashOffsetY = 0;
        state.ashAnim = {};
        state.ashAnim.kind = WeatherSprite::Kind::Ash;
      }
      setTargetBlendCoeffs(16, 0, 1);
      break;
    case 2:
      if (updateBlend()) {
        ++state.initStep;
        state.weatherGfxLoaded = true;
      }
      break;
    default:
      updateBlend();
  }
}

void DunmereWeather::updateAsh() {
  if (!state.ashSpritesCreated) return;
  if (++state.ashCounterY > 5) {
    state.ashCounterY = 0;
    ++state.ashOffsetY;
  }
  state.ashAnim.animate();
}

// Drops its flag in the same call in which the fade ends, when finishStep has just become 2, so
// the next call already gives false.
bool DunmereWeather::ashFinish() {
  if (!fadeAway(1)) {
    if (state.finishStep == 2) state.ashSpritesCreated = false;
    return true;
  }
  return false;
}

// --- sandstorm

static constexpr int MIN_SANDSTORM_WAVE_INDEX = 0x20, NUM_SWIRL_SANDSTORM_SPRITES = 5;

// The wind blows in gusts.
void DunmereWeather::updateSandstormMovement() {
  auto blown = [](int32_t from, int by) { return int32_t(uint32_t(from) - uint32_t(by)); };  // unsigned, since it may wrap after hours
  const int wind = sine(state.sandstormWaveIndex);
  // Offsets count 1/256 of a pixel, hence the shifts by 8 below. The wind pushes four times as far
  // sideways as in height.
  state.sandstormXOffset = blown(state.sandstormXOffset, wind * 4);
  state.sandstormYOffset = blown(state.sandstormYOffset, wind);
  state.sandstormBaseSpritesX = (state.offX + (state.sandstormXOffset >> 8)) & 255;
  state.sandstormPosY = state.offY + (state.sandstormYOffset >> 8);
  // The old value is compared, so the index moves on every sixth call.
  if (state.sandstormWaveCounter++ > 4) {
    state.sandstormWaveCounter = 0;
    ++state.sandstormWaveIndex;
  }
}

void DunmereWeather::sandstormInitVars() {
  beginSetUp(0);
  if (state.sandstormSpritesCreated) return;
  state.sandstormXOffset = state.sandstormYOffset = state.sandstormWaveCounter = 0;
  state.sandstormWaveIndex = 8;
  setBlendCoeffs(0, 16);
}

void DunmereWeather::sandstormMain() {
  updateSandstormMovement();
  // Once the index has climbed from 8, this keeps it within 0x20 to 0x5F, the middle of the sine's
  // positive half: the wind swells and drops but never stops or turns.
  if (state.sandstormWaveIndex >= 0x80 - MIN_SANDSTORM_WAVE_INDEX) state.sandstormWaveIndex = MIN_SANDSTORM_WAVE_INDEX;
  switch (state.initStep) {
    case 0:
      ++state.initStep;
      state.sandstormSpritesCreated = true;
      createSwirlSandstormSprites();
      break;
    case 1:
      ++state.initStep;
      setTargetBlendCoeffs(16, 0, 0);
      break;
    case 2:
      if (updateBlend()) {
        ++state.initStep;
        state.weatherGfxLoaded = true;
      }
  }
}

bool DunmereWeather::sandstormFinish() {
  updateSandstormMovement();
  if (!fadeAway(0)) return true;
  // Flags and sprites must go together: a swirl flag left set would give the next storm no swirls,
  // and sprites left behind would get five more beside them.
  state.sandstormSpritesCreated = state.sandstormSwirlSpritesCreated = false;
  state.swirlSprites.clear();
  return state.finishStep++ == 2;
}

void DunmereWeather::createSwirlSandstormSprites() {
  static constexpr int SWIRL_ENTRANCE_DELAYS[NUM_SWIRL_SANDSTORM_SPRITES] = {0, 120, 80, 160, 40};
  if (std::exchange(state.sandstormSwirlSpritesCreated, true)) return;
  for (int i = 0; i < NUM_SWIRL_SANDSTORM_SPRITES; ++i) {
    SwirlSprite& swirl = state.swirlSprites.emplace_back();
    swirl.kind = WeatherSprite::Kind::Sandstorm;
    swirl.w = swirl.h = 32;
    swirl.x = i * 48 + 24;
    swirl.y = 208;
    // 51 is about a fifth of the 256 steps of a turn, so the five swirls circle out of step with
    // each other.
    swirl.waveIndex = i * 51;
    swirl.entranceDelay = SWIRL_ENTRANCE_DELAYS[i];
    swirl.startAnim(1);
  }
}

void DunmereWeather::updateSandstormSwirlSprite(SwirlSprite& swirl) {
  if (!swirl.entered) {
    // A delay of 0 still costs this one call, and 120 costs 121.
    swirl.entered = --swirl.entranceDelay < 0;
    return;
  }
  // Climbs a pixel a call from below the screen to row -48, then starts again at the bottom with a
  // narrow circle.
  if (--swirl.y < -48) {
    swirl.y = 208;
    swirl.radius = 4;
  }
  swirl.x2 = (swirl.radius * sine(swirl.waveIndex)) >> 8;
  // 64 steps are a quarter turn, so x2 and y2 together trace a circle, whose radius grows by one
  // every ninth call.
  swirl.y2 = (swirl.radius * sine(swirl.waveIndex + 64)) >> 8;
  swirl.waveIndex = (swirl.waveIndex + 10) & 255;
  if (++swirl.radiusCounter > 8) {
    swirl.radiusCounter = 0;
    ++swirl.radius;
  }
}

}  // namespace gen3
