/*
 * Drives the weather step by step from a table of routines, one row per weather. Callers set the
 * next weather, and `update` runs the current row's `main` while current and next agree. When they
 * differ it runs `finish` until that has nothing left to do, then switches and calls the new row's
 * `initVars`. Nothing happens before `start` has run and `readyForInit` is set; the first step
 * after that does the whole set-up at once. All routines share `state`, and the sprites move after
 * them in the same step.
 */
#include "gen3/field/dunmere_weather.hpp"

#include <cmath>

namespace gen3 {

struct DunmereWeather::Routines {
  // Resets the weather's variables; after a change of weather the remaining set-up is left to
  // `main`, over the following steps.
  void (DunmereWeather::*initVars)();
  void (DunmereWeather::*main)();
  void (DunmereWeather::*initAll)();  // the whole set-up within one step, behind a fade
  bool (DunmereWeather::*finish)();   // → it needs more steps
};

using D = DunmereWeather;
// The weather's number is the index, so the order of the rows must not change. Rows 6 and 10 are
// the same fog, and row 13 has its own start but shares the thunderstorm's `main` and `finish`.
constexpr DunmereWeather::Routines DunmereWeather::ROUTINES[15] = {
    {&D::noneInit, &D::nothing, &D::noneInit, &D::doneAtOnce},
    {&D::cloudsInitVars, &D::cloudsMain, &D::setUp, &D::cloudsFinish},
    {&D::sunnyInitVars, &D::nothing, &D::sunnyInitVars, &D::doneAtOnce},
    {&D::rainInitVars, &D::rainMain, &D::setUp, &D::rainFinish},
    {&D::snowInitVars, &D::snowMain, &D::snowInitAll, &D::snowFinish},
    {&D::thunderstormInitVars, &D::thunderstormMain, &D::setUp, &D::thunderstormFinish},
    {&D::fogHorizontalInitVars, &D::fogHorizontalMain, &D::setUp, &D::fogHorizontalFinish},
    {&D::ashInitVars, &D::ashMain, &D::setUp, &D::ashFinish},
    {&D::sandstormInitVars, &D::sandstormMain, &D::setUp, &D::sandstormFinish},
    {&D::fogDiagonalInitVars, &D::fogDiagonalMain, &D::setUp, &D::fogDiagonalFinish},
    {&D::fogHorizontalInitVars, &D::fogHorizontalMain, &D::setUp, &D::fogHorizontalFinish},
    {&D::shadeInitVars, &D::nothing, &D::shadeInitVars, &D::doneAtOnce},
    {&D::droughtInitVars, &D::droughtMain, &D::setUp, &D::doneAtOnce},
    {&D::downpourInitVars, &D::thunderstormMain, &D::setUp, &D::thunderstormFinish},
    {&D::bubblesInitVars, &D::bubblesMain, &D::setUp, &D::bubblesFinish},
};

auto DunmereWeather::routines() const -> const Routines& {
  // A number outside the table, such as -1 or 15, gets row 0, which does nothing in `main`.
  const bool known = state.currWeather >= 0 && size_t(state.currWeather) < std::size(ROUTINES);
  return ROUTINES[known ? state.currWeather : 0];
}

// --- what callers set

void DunmereWeather::start() {
  if (state.started) return;
  // The reset clears everything except the last camera position. If the weather has already
  // started, the call changes nothing.
  const auto x = state.lastCamX, y = state.lastCamY;
  state = {};
  state.lastCamX = x;
  state.lastCamY = y;
  state.started = true;
}

void DunmereWeather::restart() {
  const int strength = state.rainStrength;
  // Clearing `started` is what makes `start` reset again; the rain strength is carried over by
  // hand.
  state.started = false;
  start();
  state.rainStrength = strength;
}

void DunmereWeather::setNextWeather(int id) {
  start();
  if (!Weather::isRainy(id)) playRainStoppingSoundEffect();
  // Back to the current weather while it was finishing: set it up again.
  if (id != state.nextWeather && id == state.currWeather) (this->*routines().initVars)();
  state.weatherChangeComplete = false;
  state.nextWeather = id;
  state.finishStep = 0;
}

void DunmereWeather::setCurrentAndNextWeather(int id) {
  start();
  playRainStoppingSoundEffect();
  // With both equal, `update` sees no change, so neither `finish` nor `initVars` runs for it; the
  // set-up comes from `weatherInit`.
  state.currWeather = state.nextWeather = id;
}

void DunmereWeather::setCurrentAndNextWeatherNoDelay(int id) {
  setCurrentAndNextWeather(id);
  state.readyForInit = true;
}

void DunmereWeather::readyForInit() {
  state.readyForInit = true;
  // Clearing this makes the next `update` run `weatherInit` again, even if the weather was already
  // set up.
  state.initialized = false;
}

int DunmereWeather::startAbnormal() {
  if (state.abnormal) return state.currentAbnormal;
  const bool wet = state.currentAbnormal != Weather::DROUGHT;
  if (wet) state.currentAbnormal = Weather::DOWNPOUR;
  state.abnormal.emplace();
  // `weatherA` is the opposite of the current one, so the turn taken at state 0 brings a real
  // change: from downpour to drought, or the reverse.
  state.abnormal->weatherA = wet ? Weather::DROUGHT : Weather::DOWNPOUR;
  state.abnormal->weatherB = wet ? Weather::DOWNPOUR : Weather::DROUGHT;
  return state.currentAbnormal;
}

void DunmereWeather::stopAbnormal() {
  // Ends the alternation only; the weather last set by it stays until another is chosen.
  state.abnormal.reset();
  state.currentAbnormal = Weather::DOWNPOUR;
}

Ref<Table> DunmereWeather::snapshot() const {
  const WeatherState& s = state;
  return table({{"curr", s.currWeather},
                {"next", s.nextWeather},
                {"colorMapIndex", s.colorMapIndex},
                {"target", s.targetColorMapIndex},
                {"rain", int(s.rainSprites.size())},
                {"rainVisible", s.curRainSpriteIndex},
                {"snow", int(s.snowSprites.size())},
                {"bubbles", int(s.bubbleSprites.size())},
                {"fogH", s.fogHSpritesCreated},
                {"fogD", s.fogDSpritesCreated},
                {"ash", s.ashSpritesCreated},
                {"sandstorm", s.sandstormSpritesCreated},
                {"swirls", int(s.swirlSprites.size())},
                {"clouds", int(s.cloudSprites.size())},
                {"eva", s.currBlendEVA},
                {"evb", s.currBlendEVB},
                {"initialized", s.initialized},
                {"palState", int(s.palProcessingState)},
                {"droughtStage", s.droughtBrightnessStage}});
}

// --- a step

void DunmereWeather::update() {
  WeatherState& s = state;
  if (!s.started) return;
  ++s.frames;
  // Fixed before `weatherInit` sets the flag, so the step that does the set-up runs neither `main`
  // nor `finish`.
  const bool first = !s.initialized;
  if (first && !s.readyForInit) return;
  if (first) weatherInit();
  stepAbnormal();
  if (!first && s.currWeather == s.nextWeather) {
    (this->*routines().main)();
  } else if (!first && !(this->*routines().finish)() && s.palProcessingState != WeatherState::FADING_OUT) {
    // Must precede `routines()`, which looks up the current weather. The switch also waits while
    // the palette fades out, and `finish` goes on being called until then.
    s.currWeather = s.nextWeather;
    (this->*routines().initVars)();
    s.colorMapStepCounter = 0;
    s.palProcessingState = WeatherState::CHANGING;
    s.weatherChangeComplete = true;
  }
  if (s.palProcessingState == WeatherState::CHANGING) updateWeatherColorMap();
  ++s.snowflakeTimer;  // a hidden snowflake may fall again only when this has passed 18
  runSprites(s.rainSprites, &D::runRainSprite);
  runSprites(s.snowSprites, &D::runSnowflakeSprite);
  runSprites(s.cloudSprites, &D::updateCloudSprite);
  runSprites(s.swirlSprites, &D::updateSandstormSwirlSprite);
  runSprites(s.bubbleSprites, &D::updateBubbleSprite);
  updateAsh();
}

void DunmereWeather::weatherInit() {
  WeatherState& s = state;
  s.palProcessingState = WeatherState::FADING_IN;
  (this->*routines().initAll)();
  s.initialized = true;
  // The colours jump to their target here instead of moving step by step; drought begins at the
  // negative end of its tables.
  s.colorMapIndex = s.currWeather == Weather::DROUGHT ? -DunmereWeatherColors::DROUGHT_TABLES : s.targetColorMapIndex;
  s.palProcessingState = WeatherState::IDLE;
}

void DunmereWeather::setUp() {
  constexpr int ENOUGH = 4096;
  (this->*routines().initVars)();
  // `beginSetUp` clears `weatherGfxLoaded`, and `main` is repeated until it is set. The bound
  // stops the loop if a weather never sets it.
  for (int i = 0; i < ENOUGH && !state.weatherGfxLoaded; ++i) (this->*routines().main)();
}

void DunmereWeather::stepAbnormal() {
  // The delay is tested before it is lowered: after 600 is set, 600 calls return here and the
  // 601st makes the turn.
  if (!state.abnormal || state.abnormal->delay-- > 0) return;
  AbnormalWeather& turn = *state.abnormal;
  const int next = turn.state == 0 ? turn.weatherA : turn.weatherB;
  turn.state ^= 1;
  turn.delay = 600;
  state.currentAbnormal = next;
  setNextWeather(next);
}

// Common start of every weather's `initVars`.
void DunmereWeather::beginSetUp(int colorMap) {
  state.initStep = 0;
  state.weatherGfxLoaded = false;
  // Only the target is set; `colorMapIndex` keeps its value, so a change of weather can move there
  // gradually.
  state.targetColorMapIndex = colorMap;
  state.colorMapStepDelay = 20;
}

void WeatherSprite::animate() {
  struct Command {
    int tile, steps;
  };
  // Both marks stand in the `steps` field of a command. Each list ends with one of them, which
  // keeps the look at `animCmd + 1` inside the array.
  constexpr int END = 0, LOOP = -1;
  struct Animation {
    Kind kind;
    int number;
    Command commands[4];
  };
  static constexpr Animation ANIMS[] = {
      {Kind::Rain, 0, {{0, 16}, {0, LOOP}}},
      {Kind::Rain, 1, {{8, 3}, {32, 2}, {40, 2}, {0, END}}},
      {Kind::Rain, 2, {{8, 3}, {16, 3}, {24, 4}, {0, END}}},
      {Kind::Snow, 0, {{0, 16}, {0, END}}},
      {Kind::Snow, 1, {{1, 16}, {0, END}}},
      {Kind::Cloud, 0, {{0, 16}, {0, END}}},
      {Kind::Ash, 0, {{0, 60}, {64, 60}, {0, LOOP}}},
      {Kind::Sandstorm, 0, {{0, 3}, {0, END}}},
      {Kind::Sandstorm, 1, {{64, 3}, {0, END}}},
      {Kind::Bubble, 0, {{0, 16}, {1, 16}, {0, END}}},
  };
  const auto* anim = std::ranges::find_if(ANIMS, [&](const Animation& a) { return a.kind == kind && a.number == animNum; });
  // A kind and number without a list keep the frame they have.
  if (anim == std::end(ANIMS)) return;
  // Whoever changes `animNum` must also set `animBegin`, or the new list goes on from the old
  // position. Rain 1 shows tile 8 for three steps, 32 for two and 40 for two, then stays on 40.
  if (animBegin) {
    animBegin = false;
    animCmd = 0;
  } else {
    if (animEnded) return;
    if (delay > 0) {
      --delay;
      return;
    }
    const int next = anim->commands[animCmd + 1].steps;
    if (next == END) {
      animEnded = true;
      return;
    }
    animCmd = next == LOOP ? 0 : animCmd + 1;
  }
  frame = anim->commands[animCmd].tile;
  // One less, because the call that sets the frame counts as its first step.
  delay = anim->commands[animCmd].steps - 1;
}

int DunmereWeather::sine(int index) {
  static const auto SINE = [] {
    std::array<int16_t, 320> made{};
    // A full turn is 256 entries and 1.0 is stored as 256, so entry 64 holds 256 and entry 192
    // holds -256. The 64 entries beyond the turn allow a cosine to be read as index + 64 for an
    // index up to 255.
    for (size_t i = 0; i < made.size(); ++i) made[i] = int16_t(std::floor(256 * std::sin(double(i) * M_PI / 128) + 0.5));
    return made;
  }();
  // The wrap is at 320, not at a full turn: index 320 reads entry 0, although its angle is that of
  // entry 64.
  return SINE[size_t(index) % SINE.size()];
}

// Draws from the game's own generator, so each call also advances the sequence for its other
// users.
uint16_t DunmereWeather::random() { return game_.rng.Random(); }

}  // namespace gen3
