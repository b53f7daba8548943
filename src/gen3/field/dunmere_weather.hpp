// `DunmereWeather`: the weather effects of the second family, one weather at a time. To change, the old one finishes, the new one sets
// itself up, and the screen's colours step towards the new ones. All state is in `WeatherState` and advances with the game's clock;
// `DunmereWeatherView` draws it.
#pragma once

#include "gen3/field/dunmere_weather_colors.hpp"
#include "gen3/field/weather.hpp"

namespace gen3 {

struct WeatherSprite {
  enum class Kind { Rain, Snow, Cloud, Ash, Sandstorm, Bubble };
  Kind kind = Kind::Rain;
  int x = 0, y = 0;  // of its middle
  int x2 = 0, y2 = 0;
  int w = 8, h = 8;
  bool invisible = false, inUse = true;
  bool coordOffsetEnabled = false;  // it keeps its place on the map when the camera moves

  int animNum = 0, animCmd = 0, delay = 0;
  int frame = 0;  // the first tile of the current frame
  bool animBegin = true, animEnded = false;

  int cx() const { return -(w / 2); }
  int cy() const { return -(h / 2); }
  void startAnim(int number) {
    animNum = number;
    animBegin = true;
    animEnded = false;
  }
  void animate();
};

struct RainSprite : WeatherSprite {
  int random = 0;              // the cell of the screen where it lands, of 30×20
  int16_t posX = 0, posY = 0;  // sixteenths
  int counter = 0;
  bool splashing = false, active = false, waiting = false;
  bool held = false;  // it waits for its turn to fall for the first time
};
struct SnowSprite : WeatherSprite {
  int id = 0;
  int16_t posY = 0;  // 128ths
  int deltaY = 0, waveIndex = 0, waveDelta = 0, fallCounter = 0, fallDuration = 0;
  bool held = false;  // hidden until it may fall again
};
struct CloudSprite : WeatherSprite {
  int worldX = 0, worldY = 0;  // its place on the map; `x` counts how far it has drifted from there
  bool odd = false;
};
struct SwirlSprite : WeatherSprite {
  int waveIndex = 0, radius = 8, radiusCounter = 0, entranceDelay = 0;
  bool entered = false;
};
struct BubbleSprite : WeatherSprite {
  int scrollXCounter = 0, counter = 0;
  bool back = false;
};

struct AbnormalWeather {  // drought and downpour, which take turns
  int state = 0, delay = 600, weatherA = 0, weatherB = 0;
};

struct WeatherState {
  enum Pal { CHANGING, FADING_IN, FADING_OUT, IDLE };

  bool started = false, readyForInit = false, initialized = false, weatherChangeComplete = true;
  int currWeather = 0, nextWeather = 0;
  Pal palProcessingState = IDLE, heldPalState = IDLE;  // `heldPalState`: restored after a fade
  int initStep = 0, finishStep = 0;
  bool weatherGfxLoaded = false;
  std::optional<AbnormalWeather> abnormal;
  int currentAbnormal = Weather::DOWNPOUR;
  int frames = 0;

  int colorMapIndex = 0, targetColorMapIndex = 0, colorMapStepDelay = 0, colorMapStepCounter = 0;
  int currBlendEVA = 16, currBlendEVB = 0, targetBlendEVA = 16, targetBlendEVB = 0;
  int blendDelay = 0, blendFrameCounter = 0;
  uint8_t blendUpdateCounter = 0;

  uint16_t totalCamX = 0, totalCamY = 0;
  std::optional<int> lastCamX, lastCamY;
  int offX = 0, offY = -40;  // of sprites that stay on the map

  std::vector<CloudSprite> cloudSprites;
  bool cloudSpritesCreated = false;
  int droughtBrightnessStage = 0, droughtLastBrightnessStage = 0, droughtTimer = 0, droughtState = 0, droughtLoadFrames = 0;

  std::vector<RainSprite> rainSprites;
  int curRainSpriteIndex = 0, targetRainSpriteCount = 0, rainSpriteVisibleCounter = 0, rainSpriteVisibleDelay = 0;
  int isDownpour = 0, rainStrength = 0;

  std::vector<SnowSprite> snowSprites;
  int targetSnowflakeSpriteCount = 0, snowflakeVisibleCounter = 0, snowflakeTimer = 0;

  uint16_t thunderTimer = 0;
  int thunderSETimer = 0, thunderLongBolt = 0;
  uint8_t thunderShortBolts = 0;
  bool thunderAllowEnd = false, thunderEnqueued = false;

  bool fogHSpritesCreated = false;
  int fogHScrollPosX = 0, fogHScrollCounter = 0;
  uint16_t fogHScrollOffset = 0;

  bool ashSpritesCreated = false;
  int ashBaseSpritesX = 0, ashCounterY = 0;
  int16_t ashOffsetY = 0;
  WeatherSprite ashAnim;

  bool sandstormSpritesCreated = false, sandstormSwirlSpritesCreated = false;
  int32_t sandstormXOffset = 0, sandstormYOffset = 0;  // 256ths
  int sandstormBaseSpritesX = 0, sandstormPosY = 0, sandstormWaveCounter = 0;
  uint16_t sandstormWaveIndex = 0;
  std::vector<SwirlSprite> swirlSprites;

  bool fogDSpritesCreated = false;
  int fogDBaseSpritesX = 0, fogDPosY = 0, fogDScrollXCounter = 0, fogDScrollYCounter = 0;
  uint16_t fogDXOffset = 0, fogDYOffset = 0;

  std::vector<BubbleSprite> bubbleSprites;
  int bubblesDelayCounter = 0, bubblesDelayIndex = 0, bubblesCoordsIndex = 0;
};

class DunmereWeather {
 public:
  explicit DunmereWeather(Game& game) : game_(game), colors(game) {}

  // --- the state machine (dunmere_weather.cpp)
  void start();
  void restart();  // keeps the strength of the rain's sound
  bool isStarted() const { return state.started; }
  void setNextWeather(int id);
  void setCurrentAndNextWeather(int id);  // set up after `readyForInit`
  void setCurrentAndNextWeatherNoDelay(int id);
  void readyForInit();
  int startAbnormal();  // drought and downpour take turns; → the current one
  void stopAbnormal();
  int getCurrentWeather() const { return state.currWeather; }
  bool isWeatherChangeComplete() const { return state.weatherChangeComplete; }
  int colorMapIndex() const { return state.colorMapIndex; }
  void update();
  Ref<Table> snapshot() const;

  // --- colours (dunmere_weather_blend.cpp)
  void applyColorMapIfIdle(int index);
  void applyColorMapIfIdleGradual(int index, int target, int delay);
  void setBlendCoeffs(int eva, int evb);
  void setTargetBlendCoeffs(int eva, int evb, int delay);
  bool updateBlend();          // → both coefficients have reached their targets
  void holdColors(bool held);  // pauses colour changes while a fade covers the screen

  // --- the camera, for sprites that keep their place on the map. Called for drawn frames only.
  void setCamera(std::optional<float> camX, std::optional<float> camY);
  void resetCamera();

  void playRainStoppingSoundEffect();
  void resumeRainSound();  // after a battle, which stopped it

 private:
  Game& game_;

 public:
  WeatherState state;
  DunmereWeatherColors colors;

 private:
  struct Routines;
  static const Routines ROUTINES[15];
  const Routines& routines() const;

  void weatherInit();
  void setUp();  // `initVars`, and `main` until the weather is complete
  void stepAbnormal();
  void updateWeatherColorMap();
  void beginSetUp(int colorMap);
  bool fadeAway(int delay);  // the last steps of a layer: → it has faded out
  void nothing() {}
  bool doneAtOnce() { return false; }
  static int sine(int index);
  uint16_t random();

  template <class S>
  void runSprites(std::vector<S>& sprites, void (DunmereWeather::*routine)(S&));

  // fair (dunmere_weather_fair.cpp)
  void noneInit();
  void sunnyInitVars();
  void shadeInitVars();
  void cloudsInitVars();
  void cloudsMain();
  bool cloudsFinish();
  void updateCloudSprite(CloudSprite& cloud);
  void droughtInitVars();
  void droughtMain();
  void droughtStateInit();
  void droughtStateRun();
  void setDroughtColorMap(int stage) { applyColorMapIfIdle(-stage - 1); }

  // rain and thunder (dunmere_weather_rain.cpp)
  void rainInitVars();
  void rainMain();
  bool rainFinish();
  void thunderstormInitVars();
  void thunderstormMain();
  bool thunderstormFinish();
  void downpourInitVars();
  void beginRain(int kind, int drops, int delay, std::string_view sound);
  void startRainSpriteFall(RainSprite& drop);
  void updateRainSprite(RainSprite& drop);
  void waitRainSprite(RainSprite& drop);
  void runRainSprite(RainSprite& drop) {
    if (drop.held)
      waitRainSprite(drop);
    else
      updateRainSprite(drop);
  }
  void initRainSpriteMovement(RainSprite& drop, int steps);
  bool createRainSprite();
  bool updateVisibleRainSprites();
  void destroyRainSprites();
  bool thunderTimeUp() { return --state.thunderTimer == 0; }
  void enqueueThunder(int within);
  void updateThunderSound();
  void setRainStrengthFromSoundEffect(std::string_view name);
  void playSe(std::string_view name);

  // snow (dunmere_weather_snow.cpp)
  void snowInitVars();
  void snowMain();
  void snowInitAll();
  bool snowFinish();
  void initSnowflakeSpriteMovement(SnowSprite& flake);
  void updateSnowflakeSprite(SnowSprite& flake);
  void waitSnowflakeSprite(SnowSprite& flake);
  void runSnowflakeSprite(SnowSprite& flake) {
    if (flake.held)
      waitSnowflakeSprite(flake);
    else
      updateSnowflakeSprite(flake);
  }
  bool updateVisibleSnowflakeSprites();

  // layers (dunmere_weather_layers.cpp)
  void scrollFogH();
  void fogHorizontalInitVars();
  void fogHorizontalMain();
  bool fogHorizontalFinish();
  void bubblesInitVars();
  void bubblesMain();
  bool bubblesFinish();
  void createBubbleSprite(int place);
  void updateBubbleSprite(BubbleSprite& bubble);
  void updateFogDiagonalMovement();
  void fogDiagonalInitVars();
  void fogDiagonalMain();
  bool fogDiagonalFinish();
  void ashInitVars();
  void ashMain();
  bool ashFinish();
  void updateAsh();
  void updateSandstormMovement();
  void sandstormInitVars();
  void sandstormMain();
  bool sandstormFinish();
  void createSwirlSandstormSprites();
  void updateSandstormSwirlSprite(SwirlSprite& swirl);
};

template <class S>
void DunmereWeather::runSprites(std::vector<S>& sprites, void (DunmereWeather::*routine)(S&)) {
  for (size_t i = 0; i < sprites.size();) {
    (this->*routine)(sprites[i]);
    if (sprites[i].inUse)
      sprites[i++].animate();
    else
      sprites.erase(sprites.begin() + ptrdiff_t(i));
  }
}

}  // namespace gen3
