/*
 * Steps the weather and pins its timing, colours and random draws to exact numbers. WeatherTest
 * drives a DunmereWeather by itself: a test orders a weather, calls update for each step and reads
 * the state, which it may also write in order to begin in the middle of a cycle. The later tests
 * go through the Weather service of a field, where cells, map edges and screens on the stack come
 * into play, and the last one drives LightWeather. Many expected values are counts of updates, so
 * a change in the order of the engine's work can shift them by one.
 */
#include <gtest/gtest.h>

#include "gen3/audio/audio.hpp"
#include "gen3/field/coord_weather.hpp"
#include "gen3/field/dunmere_weather.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/weather_light.hpp"
#include "host/audio_fixture.hpp"
#include "tests/gen3/field/field_bench.hpp"

namespace gen3 {
namespace {

using Colors = DunmereWeatherColors;
using S = WeatherState;

struct WeatherTest : testing::Test, tests::Gen3Bench {
  WeatherTest() : Gen3Bench("torvane") {}
  DunmereWeather sky{*game};
  // Refers to the engine's own state, so assigning to s resets the engine in place.
  S& s = sky.state;

  // One update is needed after the order, as it is the update that initializes the weather.
  void settle(int id) {
    sky.setCurrentAndNextWeatherNoDelay(id);
    sky.update();
    ASSERT_TRUE(s.initialized);
  }
  // Updates before it asks, so 1 means the very next step and 0 is never returned; -1 means that
  // it did not happen within the limit.
  int stepsUntil(FunctionRef<bool()> met, int most = 3000) {
    for (int i = 1; i <= most; ++i)
      if (sky.update(), met()) return i;
    return -1;
  }
};

TEST_F(WeatherTest, ColoursAreMappedAsTheHandheldReckoned) {
  EXPECT_EQ(sky.colors.mapColor({31, 16, 0}, 3, Colors::COLOR_MAP_DARK_CONTRAST), (Colors::Rgb{25, 13, 0}));
  EXPECT_EQ(sky.colors.mapColor({31, 16, 0}, 3, Colors::COLOR_MAP_CONTRAST), (Colors::Rgb{31, 16, 0}));
  EXPECT_EQ(sky.colors.mapColor({31, 16, 0}, -1, Colors::COLOR_MAP_DARK_CONTRAST), (Colors::Rgb{31, 16, 0}));  // no tables
  const auto& [dark, contrast] = Colors::colorMaps;
  EXPECT_EQ(dark[9][12], 19);
  EXPECT_EQ(dark[9][31], 27);
  EXPECT_EQ(contrast[3][12], 13);
  // The last step of the table climbs by one up to 11, which gives 12, and jumps to full
  // brightness from 12 on. The dark table below makes its jump at the same place, from 10 to 31.
  for (size_t v = 0; v < 32; ++v) {
    EXPECT_EQ(contrast[18][v], v < 12 ? v + 1 : 31) << v;
  }
  EXPECT_EQ(dark[18][0], 1);
  EXPECT_EQ(dark[18][11], 10);
  EXPECT_EQ(dark[18][12], 31);
}

TEST_F(WeatherTest, BlendCoefficientsReachTheirTargetsInTurns) {
  const struct {
    // The counts fit turns of delay + 1 calls in which eva and evb move by one alternately, eva
    // first. In the first case eva needs 12 moves, the last of them in turn 23, and 23 * 2 is 46.
    // In the third, 4 moves end in turn 7, and 7 * 4 is 28. With nothing to do, the first call
    // already reports the end.
    int eva, evb, toA, toB, delay, calls;
  } CASES[] = {{0, 16, 12, 8, 1, 46}, {0, 16, 16, 0, 0, 32}, {4, 16, 0, 16, 3, 28}, {12, 8, 12, 8, 3, 1}};
  for (const auto& c : CASES) {
    sky.setBlendCoeffs(c.eva, c.evb);
    sky.setTargetBlendCoeffs(c.toA, c.toB, c.delay);
    // Starts at 1 because the call that returns true is not counted by the loop.
    int calls = 1;
    while (!sky.updateBlend()) ++calls;
    EXPECT_EQ(calls, c.calls) << c.eva << " to " << c.toA;
  }
}

// How long a weather takes to leave, and how long it takes to come where there was none.
TEST_F(WeatherTest, EachWeatherTakesItsTimeToComeAndGo) {
  const struct {
    int id, leaves, loaded;
  } CASES[] = {{Weather::SUNNY_CLOUDS, 48, 48},      {Weather::FOG_HORIZONTAL, 95, 93}, {Weather::UNDERWATER, 31, 8},
               {Weather::UNDERWATER_BUBBLES, 31, 8}, {Weather::FOG_DIAGONAL, 49, 209},  {Weather::VOLCANIC_ASH, 66, 66},
               {Weather::SANDSTORM, 35, 34},         {Weather::RAIN, 91, 116},          {Weather::SNOW, 592, 592}};
  for (const auto& c : CASES) {
    // Clears what the case before has left, so that its sprites and timers do not shorten or
    // lengthen this one.
    s = {};
    settle(c.id);
    EXPECT_TRUE(s.weatherGfxLoaded) << c.id;
    // SHADE serves as the weather in between: it has no sprites of its own, so the lists must be
    // empty once it rules, and it gives way in a single step.
    sky.setNextWeather(Weather::SHADE);
    EXPECT_EQ(stepsUntil([&] { return s.currWeather == Weather::SHADE; }), c.leaves) << c.id;
    EXPECT_TRUE(s.weatherChangeComplete);
    EXPECT_TRUE(s.rainSprites.empty() && s.snowSprites.empty() && s.cloudSprites.empty() && s.bubbleSprites.empty());
    sky.setNextWeather(c.id);
    EXPECT_EQ(stepsUntil([&] { return s.currWeather == c.id; }), 1);
    EXPECT_EQ(stepsUntil([&] { return s.weatherGfxLoaded; }), c.loaded) << c.id;
  }
}

TEST_F(WeatherTest, ColoursStepTowardsTheirGoal) {
  settle(Weather::SHADE);
  EXPECT_EQ(s.colorMapIndex, 3);
  sky.setNextWeather(Weather::SUNNY);
  // From index 3 back to 0. The state becomes IDLE one step after the last colour is reached.
  EXPECT_EQ(stepsUntil([&] { return s.palProcessingState == S::IDLE; }), 61);
  EXPECT_EQ(s.colorMapIndex, 0);

  settle(Weather::SHADE);
  // From 19 down to 3 are 16 shades at 5 steps each, which makes 80.
  sky.applyColorMapIfIdleGradual(19, 3, 5);  // the flash of a bolt
  EXPECT_EQ(stepsUntil([&] { return s.colorMapIndex == 3; }), 80);
  // The goal is reached but the change is not yet marked as over, so this request is dropped and
  // not kept for later.
  sky.applyColorMapIfIdle(19);
  EXPECT_EQ(s.colorMapIndex, 3) << "colours still change";
}

TEST_F(WeatherTest, AWeatherMayComeBackWhileItLeaves) {
  settle(Weather::SUNNY_CLOUDS);
  sky.setNextWeather(Weather::SUNNY);
  // Long enough for the clouds to begin to fade, but well short of the 48 steps that they need to
  // leave.
  for (int i = 0; i < 20; ++i) sky.update();
  const int faded = s.currBlendEVA;
  EXPECT_LT(faded, 12);
  sky.setNextWeather(Weather::SUNNY_CLOUDS);
  // The blend goes on from where it was; starting again from 0 would make the clouds blink.
  EXPECT_EQ(s.currBlendEVA, faded);
  EXPECT_GT(stepsUntil([&] { return s.currBlendEVA == 12 && s.currBlendEVB == 8; }), 0);
  // Still three: the clouds that were there are used again and not joined by a second set.
  EXPECT_EQ(s.cloudSprites.size(), 3u);
}

TEST_F(WeatherTest, NothingChangesWhileAFadeCoversTheColours) {
  settle(Weather::SHADE);
  sky.holdColors(true);
  sky.setNextWeather(Weather::SUNNY);
  // The -1 is the wanted result: 50 steps go by and the old weather stays, because it may not hand
  // over while the colours are held.
  EXPECT_EQ(stepsUntil([&] { return s.currWeather != Weather::SHADE; }, 50), -1);
  sky.holdColors(false);
  EXPECT_EQ(stepsUntil([&] { return s.currWeather == Weather::SUNNY; }), 1);
  for (int i = 0; i < 25; ++i) sky.update();
  sky.holdColors(true);
  sky.holdColors(false);
  // 1 + 25 + 34 steps make 60, as many as without a fade: in the test above IDLE follows one step
  // later, at 61.
  EXPECT_EQ(stepsUntil([&] { return s.colorMapIndex == 0; }), 34) << "a fade in between does not stop the change";
}

TEST_F(WeatherTest, RaindropsLandByTheirRandomSequenceAndStayInAStrongerRain) {
  settle(Weather::RAIN);
  EXPECT_EQ(s.rainSprites.size(), 24u);
  // The sprites for the strongest rain are made at once, but a plain rain uses 10 of the 24.
  EXPECT_EQ(std::ranges::count(s.rainSprites, true, &RainSprite::active), 10);
  std::vector<int> cells;
  for (int i = 0; i < 120 && cells.size() < 4; ++i) {
    // Notes a value when it differs from the last one, so the list holds one entry for each fall
    // of the first drop, however many steps it takes.
    if (cells.empty() || cells.back() != s.rainSprites[0].random) cells.push_back(s.rainSprites[0].random);
    sky.update();
  }
  EXPECT_EQ(cells, (std::vector{348, 26, 412, 534}));

  const uint32_t seed = game->rng.main.seed;
  sky.setNextWeather(Weather::RAIN_THUNDERSTORM);
  EXPECT_EQ(stepsUntil([&] { return s.currWeather == Weather::RAIN_THUNDERSTORM; }), 1);
  // The 10 drops of the rain stay, and the storm adds 6 to them; starting from 0 would leave a gap
  // in the rain.
  EXPECT_EQ(s.curRainSpriteIndex, 10);
  EXPECT_EQ(stepsUntil([&] { return s.weatherGfxLoaded; }), 33);
  EXPECT_EQ(s.curRainSpriteIndex, 16);
  // The drops have a sequence of their own. A draw from the game's generator would shift whatever
  // else depends on it.
  EXPECT_EQ(game->rng.main.seed, seed) << "rain never draws";
}

// The order of random draws, step by step of a bolt's cycle.
TEST_F(WeatherTest, ThunderDrawsInItsOrder) {
  // Values of initStep at which the test enters the cycle or expects to find it.
  enum { NEW_CYCLE = 4, INIT_CYCLE_1 = 6, INIT_CYCLE_2 = 7, TRY_NEW_BOLT = 9, WAIT_BOLT_SHORT = 10, WAIT_BOLT_LONG = 12 };
  settle(Weather::RAIN_THUNDERSTORM);
  // Puts the engine straight into one step of the cycle, runs a single update, and returns the
  // generator as it was before. The test then draws from this copy in the order in which the
  // engine should have drawn.
  auto from = [&](int step, int longBolt, int shortBolts, int timer) {
    s.initStep = step;
    s.thunderLongBolt = longBolt;
    s.thunderShortBolts = uint8_t(shortBolts);
    s.thunderTimer = uint16_t(timer);
    s.thunderEnqueued = false;
    GbaRandom drawn = game->rng.main;
    sky.update();
    return drawn;
  };
  // Equal seeds mean that the engine drew as many numbers as the test did, no more and no fewer.
  auto drawnAll = [&](const GbaRandom& random) { return random.seed == game->rng.main.seed; };

  // The generator moves on from round to round, so both one bolt and two can come up.
  for (int round = 0; round < 8; ++round) {
    GbaRandom r = from(NEW_CYCLE, 0, 0, 0);
    // Between 359 and 718 steps until the next cycle.
    EXPECT_EQ(s.thunderTimer, r.next() % 360 + 359);
    EXPECT_TRUE(drawnAll(r));
    r = from(INIT_CYCLE_1, 0, 0, 0);
    EXPECT_EQ(s.thunderLongBolt, r.next() % 2);
    EXPECT_TRUE(drawnAll(r));

    r = from(INIT_CYCLE_2, 0, 0, 0);
    const int bolts = r.next() % 2 + 1;
    EXPECT_EQ(s.thunderShortBolts, bolts);
    // The sound's delay is drawn between the number of bolts and the timer, and left out when
    // another bolt follows. Asking for it at the wrong time would shift the timer's draw.
    if (bolts == 1) {  // the last one thunders
      EXPECT_EQ(s.thunderSETimer, r.next() % 20);
    }
    EXPECT_EQ(s.thunderEnqueued, bolts == 1);
    EXPECT_EQ(s.thunderTimer, r.next() % 3 + 6);
    EXPECT_TRUE(drawnAll(r));
    EXPECT_EQ(s.colorMapIndex, 19);

    // A timer of 1 runs out in this very update. With two short bolts to go, one is left, so a
    // pause of 60 to 75 steps is drawn and the colours return to 3.
    r = from(TRY_NEW_BOLT, 0, 2, 1);
    EXPECT_EQ(s.thunderTimer, r.next() % 16 + 60);
    EXPECT_EQ(s.initStep, WAIT_BOLT_SHORT);
    EXPECT_EQ(s.colorMapIndex, 3);
    // That was the last short bolt: the cycle begins anew, and since nothing is taken from r, the
    // check below says that nothing was drawn.
    r = from(TRY_NEW_BOLT, 0, 1, 1);
    EXPECT_EQ(s.initStep, NEW_CYCLE);
    EXPECT_TRUE(drawnAll(r));

    // The long bolt draws the delay of its thunder first, 0 to 99, and then its own length, 30 to
    // 45 steps.
    r = from(WAIT_BOLT_LONG, 1, 0, 1);
    EXPECT_EQ(s.thunderSETimer, r.next() % 100);
    EXPECT_EQ(s.thunderTimer, r.next() % 16 + 30);
    EXPECT_TRUE(drawnAll(r));
  }
}

TEST_F(WeatherTest, AStormEndsBetweenTwoBolts) {
  settle(Weather::DOWNPOUR);
  EXPECT_EQ(s.curRainSpriteIndex, 24);
  s.initStep = 12;  // it waits for a long bolt
  s.thunderTimer = 40;
  sky.setNextWeather(Weather::SUNNY);
  const int bolt = stepsUntil([&] { return s.thunderAllowEnd; });
  // The storm may not stop in the middle: 40 steps of waiting, at least 30 of the bolt, and the 80
  // in which its flash fades from 19 to 3.
  EXPECT_GT(bolt, 40 + 30 + 80);
  EXPECT_EQ(stepsUntil([&] { return s.currWeather == Weather::SUNNY; }), 121);
}

TEST_F(WeatherTest, SnowGoesOnFalling) {
  settle(Weather::SNOW);
  for (int second = 0; second < 30; ++second) {
    for (int i = 0; i < 60; ++i) sky.update();
    // Flakes that have left the picture must come back; otherwise the count would sink to 0 as the
    // seconds pass.
    EXPECT_GE(std::ranges::count(s.snowSprites, false, &SnowSprite::invisible), 5) << second;
  }
}

TEST_F(WeatherTest, DroughtBrightensAndThenPulses) {
  settle(Weather::DROUGHT);
  // Indices below 0 brighten the picture, as those above 0 darken it.
  EXPECT_EQ(s.colorMapIndex, -6);
  int least = -6, most = -6;
  for (int i = 0; i < 200; ++i) {
    sky.update();
    least = std::min(least, s.colorMapIndex);
    most = std::max(most, s.colorMapIndex);
  }
  // The pulse swings between -6 and -2, so it does not get back to the plain colours at 0.
  EXPECT_EQ(least, -6);
  EXPECT_EQ(most, -2);
}

TEST_F(WeatherTest, DroughtAndDownpourTakeTurns) {
  settle(Weather::SUNNY);
  EXPECT_EQ(sky.startAbnormal(), Weather::DOWNPOUR);
  // The order for the next weather is watched, not its arrival, so the time that a weather needs
  // to leave does not enter into the count.
  EXPECT_EQ(stepsUntil([&] { return s.nextWeather == Weather::DROUGHT; }), 601);
  // A second call while the cycle runs reports the weather whose turn it is and does not go back
  // to the downpour.
  EXPECT_EQ(sky.startAbnormal(), Weather::DROUGHT) << "it goes on";
  EXPECT_EQ(stepsUntil([&] { return s.nextWeather == Weather::DOWNPOUR; }), 601);
}

TEST_F(WeatherTest, SpritesFollowTheMapUnlessTheCameraJumps) {
  settle(Weather::SNOW);
  sky.setCamera(100, 100);
  EXPECT_EQ(s.offX, 0);
  EXPECT_EQ(s.offY, -40);
  // The fraction is cut off: from 100 to 132 makes 32 pixels, by which the sprites move the other
  // way.
  sky.setCamera(132.9f, 100);
  EXPECT_EQ(s.offX, -32);
  // 33 pixels across and 40 up in one call. The offsets stay, so the sprites keep their places on
  // the screen instead of being swept away.
  sky.setCamera(165, 60);
  EXPECT_EQ(s.offX, -32) << "a jump";
  EXPECT_EQ(s.offY, -40);
}

struct LuckyBench : tests::Gen3Bench {  // draws that only affect pictures may come as they like
  SeededRandom luck{3};
  // A game gets its services when it is made, so another source of luck needs another game. The
  // session is held here meanwhile and handed over, so that both games share it.
  explicit LuckyBench(std::string_view edition) : Gen3Bench(edition) {
    const Ref<Gen3Session> session = game->session;
    game = make<Game>(core::Services{runtime, versions, version, cache, persistence, caches, clock, luck, pacing, *input});
    game->session = session;
  }
};

// Runs the same tests for two editions. The bench is a base class, so its game exists before field
// is built on it.
struct WeatherServiceTest : testing::TestWithParam<const char*>, LuckyBench {
  WeatherServiceTest() : LuckyBench(GetParam()) {}
  Field field{*game};
  Weather& weather = *field.weatherService;
};

TEST_P(WeatherServiceTest, CellsChangeTheWeather) {
  // The number of a trigger is not that of its weather: 7 brings 9. A -1 marks triggers that
  // change nothing, for which run returns false and the sun set before stays saved.
  const struct { int trigger, weather; } CASES[] = {{1, 1}, {6, 6}, {7, 9}, {8, 7}, {9, 8}, {10, 11}, {12, -1}, {0, -1}};
  for (const auto& c : CASES) {
    weather.setWeather(Weather::SUNNY);
    EXPECT_EQ(field.coordWeather->run(c.trigger), c.weather > 0);
    EXPECT_EQ(weather.getSaved(), c.weather > 0 ? c.weather : Weather::SUNNY) << c.trigger;
  }
  // A cell with a script is no weather cell; the 0 in scriptPtr makes the difference, since var is
  // the same in both.
  EXPECT_FALSE(CoordWeather::isWeatherEvent(table({{"scriptPtr", 8}, {"var", 3}})));
  EXPECT_TRUE(CoordWeather::isWeatherEvent(table({{"scriptPtr", 0}, {"var", 3}})));
}

TEST_P(WeatherServiceTest, ChangesBehindAFade) {
  weather.setCurrentAndNextWeather(Weather::RAIN);
  weather.update();
  EXPECT_EQ(weather.get(), Weather::RAIN);
  weather.setNextWeather(Weather::SHADE);
  // More than the 91 steps that rain needs to leave in the table above.
  for (int i = 0; i < 200; ++i) weather.update();
  EXPECT_EQ(weather.get(), Weather::SHADE);
  EXPECT_EQ(weather.getSaved(), Weather::SHADE);
}
INSTANTIATE_TEST_SUITE_P(Families, WeatherServiceTest, testing::Values("brakken", "torvane"));

TEST(CloudsTest, StayWhereTheyAreWhenThePlayerCrossesAnEdge) {
  FieldBench in("torvane");
  in.enter("HOME_TOWN", 11, 0, "up");
  Weather& weather = *in.field().weatherService;
  weather.setCurrentAndNextWeather(Weather::SUNNY_CLOUDS);
  in.steps(2);
  // A reference to the engine's own list, so the checks after the loading see what became of it.
  const auto& clouds = weather.dunmereEngine()->state.cloudSprites;
  ASSERT_FALSE(clouds.empty());
  const int before = clouds.front().worldY;
  // Read before the loading, which replaces the list of neighbours with that of the new map.
  const int rows = in.game->map.neighborList.at(0).def->midLayout->height;
  ASSERT_TRUE(in.field().map->load("TN_MEADOW", {.x = 11, .y = rows - 1, .seamless = true}));
  ASSERT_FALSE(clouds.empty());
  // Positions count from the corner of the current map. The new one lies to the north, so its
  // height is added and the cloud stays where it was on the screen.
  EXPECT_EQ(clouds.front().worldY, before + rows * CELL);
}

// A battle's own sounds replace that of the rain, which must start again afterwards.
TEST(RainTest, SoundsAgainAfterABattle) {
  tests::Speaker speaker;
  Warm warm(speaker.clock);
  AudioField nowhere;
  FieldBench b("torvane");
  Audio audio({.audio = speaker.audio.get(), .mix = nullptr, .warm = warm, .field = nowhere, .names = {.song = [&](std::string_view name) {
                                                                                               return b.game->constantSet().song(name);
                                                                                             }}});
  ASSERT_TRUE(audio.install([&](const std::string& path) -> Result<std::string> {
    const auto bytes = b.game->cache.read(path);
    return bytes ? Result<std::string>(*bytes) : fail("no file");
  }));
  b.game->audio = &audio;
  b.enter("ASHFIELD", 10, 18);
  b.field().weatherService->setCurrentAndNextWeather(Weather::RAIN);
  b.steps(3);
  EXPECT_TRUE(audio.isSpecialSePlaying());
  // An opaque page stands in for the battle: it covers the field, and the sound is then stopped
  // from outside.
  const auto page = make<core::ScreenState>();
  page->isOpaque = true;
  b.game->stack->push(page);
  b.steps(3);
  audio.stopSe();
  b.steps(3);
  // The rain must not start its sound again as long as it is covered, but within three steps after
  // the page is gone.
  EXPECT_FALSE(audio.isSpecialSePlaying());
  b.game->stack->pop();
  b.steps(3);
  EXPECT_TRUE(audio.isSpecialSePlaying());
  // audio was declared after b and so is destroyed first; the game must not keep a pointer to it.
  b.game->audio = nullptr;
}

TEST(LightWeatherTest, FogDriftsAndRainFalls) {
  LuckyBench bench("brakken");
  LightWeather light(*bench.game);
  light.setWeather(Weather::FOG_HORIZONTAL);
  for (int i = 1; i <= 1024; ++i) {
    light.update();
    // The fog moves one pixel in 4 steps, so 1024 steps make 256 pixels, where the offset is back
    // at 0.
    if (i == 4) {
      EXPECT_EQ(light.fogOffset(), 1);
    }
  }
  EXPECT_EQ(light.fogOffset(), 0);

  light.setWeather(Weather::RAIN);
  size_t most = 0;
  for (int i = 0; i < 2000; ++i) {
    light.update();
    // The number of drops changes from step to step, so the largest is kept: more than 5 must have
    // been there at once, and no more than 24.
    most = std::max(most, light.drops().size());
    for (const auto& drop : light.drops()) EXPECT_LT(drop.splash, 6);
  }
  EXPECT_GT(most, 5u);
  EXPECT_LE(most, 24u);
}

}  // namespace
}  // namespace gen3
