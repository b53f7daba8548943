// Rain, thunderstorm and downpour, which share their drops; the last two also have thunder.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/field/dunmere_weather.hpp"

namespace gen3 {

// Also the upper limit for targetRainSpriteCount, because updateVisibleRainSprites uses that count
// to index the drops without a check.
static constexpr size_t MAX_RAIN_SPRITES = 24;

struct RainKind {
  int moveX, moveY;        // sixteenths a step
  int falling, splashing;  // steps
  int splash;              // its animation
};
// Indexed by isDownpour. Plain rain moves 6.5 pixels left and 13 down a step, so in 18 steps a
// drop falls 234 pixels.
static constexpr RainKind KINDS[] = {{-104, 208, 18, 7, 1}, {-160, 320, 12, 10, 2}};

// --- drops

// Where a drop lands follows from where it landed before, so no random number of the game is used.
void DunmereWeather::startRainSpriteFall(RainSprite& drop) {
  const RainKind& kind = KINDS[state.isDownpour];
  // The first drop is seeded with 0 and a later draw can give 0 as well; both go on from 361.
  if (drop.random == 0) drop.random = 361;
  drop.random = int((uint32_t(drop.random) * 1103515245 + 12345) >> 16 & 0x7FFF) % 600;
  // The 600 values are 30 columns by 20 rows of 8 pixels, and the drop starts a whole fall before
  // its landing place. In plain rain 95 is column 5, row 3: it lands at (40, 24) and starts at
  // (157, -210).
  drop.posX = int16_t(drop.random % 30 * 128 - kind.moveX * kind.falling);
  drop.posY = int16_t(drop.random / 30 * 128 - kind.moveY * kind.falling);
  drop.startAnim(0);
  drop.splashing = drop.coordOffsetEnabled = false;
  drop.counter = kind.falling;
}

void DunmereWeather::updateRainSprite(RainSprite& drop) {
  const RainKind& kind = KINDS[state.isDownpour];
  if (drop.splashing) {
    if (!drop.animEnded) return;
    // x and y still hold the place of the splash until the next step, so the drop is hidden for
    // this one.
    drop.invisible = true;
    return startRainSpriteFall(drop);
  }
  drop.posX = int16_t(drop.posX + kind.moveX);
  drop.posY = int16_t(drop.posY + kind.moveY);
  drop.x = drop.posX >> 4;
  drop.y = drop.posY >> 4;
  // The margins are half of the 16 by 32 sprite, so a drop disappears only when it is wholly off
  // the screen.
  drop.invisible = !drop.active || drop.x < -8 || drop.x > 248 || drop.y < -16 || drop.y > 176;
  if (--drop.counter != 0) return;
  drop.startAnim(kind.splash);
  drop.splashing = drop.coordOffsetEnabled = true;  // the splash stays on the ground while the camera moves
  // drawSprite adds the offset back for a sprite with coordOffsetEnabled, so it is taken off here
  // to keep the splash where the drop landed.
  drop.x -= state.offX;
  drop.y -= state.offY;
}

// Lets a drop that began in the middle of its splash time sit out the rest, as counted by
// initRainSpriteMovement, before its first visible fall.
void DunmereWeather::waitRainSprite(RainSprite& drop) {
  if (drop.counter > 0) {
    --drop.counter;
    return;
  }
  startRainSpriteFall(drop);
  drop.held = false;
}

// Puts a drop where it would be after that many steps, so that the drops do not all fall together.
// Plain rain has a period of 25: 63 steps are two whole rounds and 13 steps of falling, while 45
// are one round and 20, which is past the 18 of the fall, so the drop waits 2 more. The caller
// must have started a first fall already.
void DunmereWeather::initRainSpriteMovement(RainSprite& drop, int steps) {
  const RainKind& kind = KINDS[state.isDownpour];
  const int period = kind.falling + kind.splashing, rest = steps % period;
  for (int i = 0; i < steps / period; ++i) startRainSpriteFall(drop);
  drop.waiting = rest >= kind.falling;
  if (drop.waiting) {
    drop.counter = rest - kind.falling;
    drop.invisible = true;
  } else {
    // rest is below the length of the fall here, so the loop cannot reach the landing.
    for (int i = 0; i < rest; ++i) updateRainSprite(drop);
  }
}

// Makes one drop a call and returns true while more are to come.
bool DunmereWeather::createRainSprite() {
  static constexpr uint8_t RAIN_COORDS[MAX_RAIN_SPRITES][2] = {
      {0, 0},   {0, 160},   {0, 64},   {144, 224}, {144, 128}, {32, 32},   {32, 192}, {32, 96},  {72, 128}, {72, 32}, {72, 192}, {216, 96},
      {216, 0}, {104, 160}, {104, 64}, {104, 224}, {144, 0},   {144, 160}, {144, 64}, {32, 224}, {32, 128}, {72, 32}, {72, 192}, {48, 96}};
  const size_t number = state.rainSprites.size();
  // Drops kept from a rainy weather before this one are used again, so the step ends at once.
  if (number == MAX_RAIN_SPRITES) return false;
  RainSprite& drop = state.rainSprites.emplace_back();
  drop.w = 16;
  drop.h = 32;
  drop.x = RAIN_COORDS[number][0];
  drop.y = RAIN_COORDS[number][1];
  drop.random = int(number) * 145 % 600;
  startRainSpriteFall(drop);
  initRainSpriteMovement(drop, int(number) * 9);
  drop.invisible = true;
  if (number + 1 < MAX_RAIN_SPRITES) return true;
  // Waiting drops are held only when the last one exists, so their countdowns start together.
  for (RainSprite& each : state.rainSprites) each.held = each.waiting;
  return false;
}

// Brings the number of active drops one nearer to the target every rainSpriteVisibleDelay + 1
// calls, and returns false once they are equal. With a delay of 8, ten drops take 90 calls. The
// active ones are always the first curRainSpriteIndex in the list.
bool DunmereWeather::updateVisibleRainSprites() {
  WeatherState& s = state;
  if (s.curRainSpriteIndex == s.targetRainSpriteCount) return false;
  if (++s.rainSpriteVisibleCounter <= s.rainSpriteVisibleDelay) return true;
  s.rainSpriteVisibleCounter = 0;
  if (s.curRainSpriteIndex < s.targetRainSpriteCount) {
    s.rainSprites[size_t(s.curRainSpriteIndex++)].active = true;
  } else {
    RainSprite& last = s.rainSprites[size_t(--s.curRainSpriteIndex)];
    last.active = false;
    // Needed besides active, because updateRainSprite does not work out the visibility anew during
    // a splash.
    last.invisible = true;
  }
  return true;
}

// Only for when curRainSpriteIndex is back at 0; both callers wait for that, since the index would
// otherwise point past the empty list.
void DunmereWeather::destroyRainSprites() { state.rainSprites.clear(); }

// --- rain

void DunmereWeather::beginRain(int kind, int drops, int delay, std::string_view sound) {
  // Leaves the drops and curRainSpriteIndex alone, so after another rain the count moves from its
  // old value to the new target.
  beginSetUp(3);
  state.rainSpriteVisibleCounter = 0;
  state.rainSpriteVisibleDelay = delay;
  state.isDownpour = kind;
  state.targetRainSpriteCount = drops;
  setRainStrengthFromSoundEffect(sound);
}

void DunmereWeather::rainInitVars() { beginRain(0, 10, 8, "SE_RAIN"); }

void DunmereWeather::rainMain() {
  switch (state.initStep) {
    case 0:
      ++state.initStep;
      break;
    case 1:
      state.initStep += !createRainSprite();
      break;
    case 2:
      if (!updateVisibleRainSprites()) {
        ++state.initStep;
        state.weatherGfxLoaded = true;
      }
  }
}

bool DunmereWeather::rainFinish() {
  if (state.finishStep == 0) {
    if (Weather::isRainy(state.nextWeather)) {
      // Rain follows rain: any step other than 0 and 1 counts as finished, and the drops stay for
      // the next weather.
      state.finishStep = 255;
      return false;
    }
    state.targetRainSpriteCount = 0;
    ++state.finishStep;
  }
  if (state.finishStep != 1) return false;
  if (updateVisibleRainSprites()) return true;
  destroyRainSprites();
  ++state.finishStep;
  return false;
}

// --- thunder

enum Thunder {
  // The order matters: thunderstormMain gets from CREATE_RAIN to INIT_RAIN and on to WAIT_CHANGE
  // by adding one.
  LOAD_RAIN,
  CREATE_RAIN,
  INIT_RAIN,
  WAIT_CHANGE,
  NEW_CYCLE,
  NEW_CYCLE_WAIT,
  INIT_CYCLE_1,
  INIT_CYCLE_2,
  SHORT_BOLT,
  TRY_NEW_BOLT,
  WAIT_BOLT_SHORT,
  INIT_BOLT_LONG,
  WAIT_BOLT_LONG,
  FADE_BOLT_LONG,
  END_BOLT_LONG,
};
static constexpr int FLASH = 19, DARK = 3;

void DunmereWeather::thunderstormInitVars() {
  state.thunderEnqueued = false;
  beginRain(0, 16, 4, "SE_THUNDERSTORM");
}

void DunmereWeather::downpourInitVars() { beginRain(1, 24, 4, "SE_DOWNPOUR"); }

void DunmereWeather::thunderstormMain() {
  WeatherState& s = state;
  // Comes before the steps so that thunder already due keeps counting down whatever the lightning
  // is doing.
  updateThunderSound();
  switch (s.initStep) {
    case LOAD_RAIN:
      s.initStep = CREATE_RAIN;
      break;
    case CREATE_RAIN:
      s.initStep += !createRainSprite();
      break;
    case INIT_RAIN:
      if (!updateVisibleRainSprites()) {
        ++s.initStep;
        s.weatherGfxLoaded = true;
      }
      break;
    case WAIT_CHANGE:
      // The first bolt waits until the change of palette is over, but not for the long pause of
      // NEW_CYCLE.
      if (s.palProcessingState != WeatherState::CHANGING) s.initStep = INIT_CYCLE_1;
      break;
    case NEW_CYCLE:
      s.thunderAllowEnd = true;
      // A pause of 360 to 719 between cycles.
      s.thunderTimer = uint16_t(random() % 360 + 360);
      s.initStep = NEW_CYCLE_WAIT;
      [[fallthrough]];
    case NEW_CYCLE_WAIT:
      if (thunderTimeUp()) s.initStep = INIT_CYCLE_1;
      break;
    case INIT_CYCLE_1:
      s.thunderAllowEnd = true;
      s.thunderLongBolt = random() % 2;
      s.initStep = INIT_CYCLE_2;
      break;
    case INIT_CYCLE_2:
      s.thunderShortBolts = uint8_t(random() % 2 + 1);
      [[fallthrough]];
    case SHORT_BOLT:
      applyColorMapIfIdle(FLASH);
      // Thunder belongs to the last flash of a cycle: a short bolt gets it only if no other short
      // one and no long one follows.
      if (!s.thunderLongBolt && s.thunderShortBolts == 1) enqueueThunder(20);
      s.thunderTimer = uint16_t(random() % 3 + 6);
      s.initStep = TRY_NEW_BOLT;
      break;
    case TRY_NEW_BOLT:
      if (!thunderTimeUp()) break;
      applyColorMapIfIdle(DARK);
      s.thunderAllowEnd = true;
      // With two short bolts the first pass leaves 1 and waits 60 to 75 for the second; the next
      // pass leaves 0 and goes on to the long bolt or a new cycle.
      if (--s.thunderShortBolts != 0) {
        s.thunderTimer = uint16_t(random() % 16 + 60);
        s.initStep = WAIT_BOLT_SHORT;
      } else {
        s.initStep = s.thunderLongBolt ? INIT_BOLT_LONG : NEW_CYCLE;
      }
      break;
    case WAIT_BOLT_SHORT:
      if (thunderTimeUp()) s.initStep = SHORT_BOLT;
      break;
    case INIT_BOLT_LONG:
      s.thunderTimer = uint16_t(random() % 16 + 60);
      s.initStep = WAIT_BOLT_LONG;
      break;
    case WAIT_BOLT_LONG:
      if (!thunderTimeUp()) break;
      enqueueThunder(100);
      applyColorMapIfIdle(FLASH);
      s.thunderTimer = uint16_t(random() % 16 + 30);
      s.initStep = FADE_BOLT_LONG;
      break;
    case FADE_BOLT_LONG:
      if (!thunderTimeUp()) break;
      applyColorMapIfIdleGradual(FLASH, DARK, 5);
      s.initStep = END_BOLT_LONG;
      break;
    case END_BOLT_LONG:
      if (s.palProcessingState != WeatherState::IDLE) break;
      s.thunderAllowEnd = true;
      s.initStep = NEW_CYCLE;
  }
}

// A storm ends only between two flashes of lightning.
bool DunmereWeather::thunderstormFinish() {
  WeatherState& s = state;
  if (s.finishStep == 0) {
    // Cleared so that thunderstormMain, still run below, has to reach a point between flashes and
    // set it again. From NEW_CYCLE_WAIT that happens only when the timer is up.
    s.thunderAllowEnd = false;
    ++s.finishStep;
  }
  if (s.finishStep == 1) {
    thunderstormMain();
    if (!s.thunderAllowEnd) return true;
    if (Weather::isRainy(s.nextWeather)) return false;
    s.targetRainSpriteCount = 0;
    ++s.finishStep;
    return true;
  }
  if (s.finishStep != 2) return false;
  if (updateVisibleRainSprites()) return true;
  destroyRainSprites();
  s.thunderEnqueued = false;
  ++s.finishStep;
  return false;
}

// --- sounds

void DunmereWeather::enqueueThunder(int within) {
  if (state.thunderEnqueued) return;
  state.thunderSETimer = random() % within;
  state.thunderEnqueued = true;
}

void DunmereWeather::updateThunderSound() {
  if (!state.thunderEnqueued) return;
  if (state.thunderSETimer > 0) {
    --state.thunderSETimer;
    return;
  }
  // The thunder is put off, not lost, while another sound effect plays, since thunderEnqueued
  // stays set.
  if (game_.audio && game_.audio->isSePlaying()) return;
  playSe(random() % 2 ? "SE_THUNDER" : "SE_THUNDER2");
  state.thunderEnqueued = false;
}

// The looping sound and the closing one, by strength.
struct RainSound {
  std::string_view begins, stops;
};
// rainStrength is an index into this table, so it also picks the closing sound that fits the loop.
static constexpr RainSound SOUNDS[] = {
    {"SE_RAIN", "SE_RAIN_STOP"}, {"SE_DOWNPOUR", "SE_DOWNPOUR_STOP"}, {"SE_THUNDERSTORM", "SE_THUNDERSTORM_STOP"}};

void DunmereWeather::setRainStrengthFromSoundEffect(std::string_view name) {
  // During a fade-out the strength stays as it is, so the closing sound still matches the rain
  // being heard.
  if (state.palProcessingState == WeatherState::FADING_OUT) return;
  const auto* sound = std::ranges::find(SOUNDS, name, &RainSound::begins);
  if (sound == std::end(SOUNDS)) return;
  state.rainStrength = int(sound - SOUNDS);
  playSe(name);
}

void DunmereWeather::playRainStoppingSoundEffect() {
  if (game_.audio && game_.audio->isSpecialSePlaying()) playSe(SOUNDS[state.rainStrength].stops);
}

void DunmereWeather::resumeRainSound() {
  const bool rains = state.initialized && Weather::isRainy(state.currWeather) && Weather::isRainy(state.nextWeather);
  // A loop that is already playing is not started again.
  if (rains && game_.audio && !game_.audio->isSpecialSePlaying()) playSe(SOUNDS[state.rainStrength].begins);
}

// A song the game does not have is skipped silently, and a failure to play is only logged, so the
// weather runs on without sound.
void DunmereWeather::playSe(std::string_view name) {
  if (!game_.audio || !game_.constantSet().song(name)) return;
  if (auto played = guard([&] { game_.audio->playSe(name); }); !played)
    Logger::warn("[game3/field] the weather makes no sound: %s", played.error());
}

}  // namespace gen3
