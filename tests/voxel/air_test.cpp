// Particles, animals and weather over the landscape, and the light of each hour.
#include <gmock/gmock.h>

#include "voxel/caves.hpp"
#include "voxel/critters.hpp"
#include "voxel/day_night.hpp"
#include "voxel/footprints.hpp"
#include "voxel/smoke.hpp"
#include "voxel/waterfall_effects.hpp"
#include "voxel/weather3d.hpp"

namespace voxel {
namespace {

using testing::ElementsAre;

struct Lowest : Random {  // always draws the lowest number
  int draw(int low, int) override { return low; }
  std::string state() const override { return "."; }
  bool restore(std::string_view) override { return true; }
};

// A view of 400 by 400 px around the origin, in the order west, north, east, south.
const AirStep FRAME{.view = {-200, -200, 200, 200}};

template <typename Act>
void frames(int count, Act act) {
  for (int i = 0; i < count; ++i) act();
}

TEST(DayNight, TurnsSoftlyFromOneMomentToTheNext) {
  for (auto [hour, night] : {std::pair(0., 1.), {5, .796}, {6, .287}, {12, 0}, {18.5, .439}, {-1, 1}})
    EXPECT_NEAR(DayNight::at(hour).night(), night, 1e-3) << hour;
  // The key is the number of the half hour: 19:29 is 19.48, doubled 38.97, so 38. Both ends of the
  // day are left out, since 5.5 and 19.5 themselves are still night.
  for (auto [hour, key] :
       {std::pair(5.5, "night"), {5 + 31 / 60., "11"}, {12, "24"}, {19 + 29 / 60., "38"}, {19.5, "night"}, {25.5, "night"}})
    EXPECT_EQ(sunKey(hour), key) << hour;
  const DayNight noon = DayNight::at(12);
  EXPECT_NEAR(noon.sun->x, -.18, 1e-3);
  EXPECT_NEAR(noon.sun->y, .422, 1e-3);
  EXPECT_FALSE(sunOf("night"));
  // A key stands for the middle of its half hour: 24 covers 12:00 to 12:30, so its sun is that of
  // 12:15.
  EXPECT_EQ(sunOf("24")->y, DayNight::at(12.25).sun->y);
  EXPECT_EQ(sunOf(NOON)->x, Sun{}.x);
}

// With Lowest in place of real chance, the number of motes and the length of a fall are exact and
// can be compared as they are.
TEST(CaveAir, HasDustAndDrops) {
  CaveAir air;
  Lowest chance;
  auto step = [&] {
    air.update(
        FRAME, {},
        [](double, double) {
          return CaveAir::Ground{16, true};
        },
        chance);
  };
  frames(15, step);
  EXPECT_EQ(air.motes.size(), 44u);
  while (air.drops.empty()) step();
  // The step that let the drop go counts as the first. The ground is at 16 everywhere, and the
  // ring lies .6 above it.
  int falling = 1;
  for (; air.rings.empty(); ++falling) step();
  EXPECT_EQ(falling, 44);
  EXPECT_NEAR(air.rings[0].at.z, 16.6, 1e-9);
  EXPECT_EQ(air.rings[0].size, 9);  // larger on water
}

TEST(Weather, ComesAndGoesSlowly) {
  Weather3d weather;
  SeededRandom chance(1);
  // Returns a step that can be repeated. The weather is captured by value, because the parameter
  // is gone by the time frames() calls the step.
  auto step = [&](std::optional<Precipitation> now) { return [&, now] { weather.update(FRAME, now, chance); }; };
  step(precipitationOf(3))();
  EXPECT_EQ(weather.flakes.size(), 4u);
  // Rain grows by 4 flakes a frame: 4 after the first, 240 after sixty.
  frames(59, step(Precipitation::Rain));
  EXPECT_EQ(weather.flakes.size(), 240u);
  frames(60, step(Precipitation::Rain));
  EXPECT_NEAR(weather.tint()->r, .8, 1e-3);
  frames(1, step(Precipitation::Storm));
  EXPECT_EQ(weather.flakes.size(), 620u);  // as many as the rain before had
  frames(30, step({}));
  // Fading takes about a second: after 30 of 60 frames half of the 620 are left, and after 61 even
  // the tint is gone.
  EXPECT_EQ(weather.flakes.size(), 310u);
  frames(31, step({}));
  EXPECT_FALSE(weather.tint());
  EXPECT_FALSE(precipitationOf(6));
}

// Flies need both night and something that sways. The first 600 frames have the darkness but an
// empty SW, so none may appear; by day the flies go and birds come instead.
TEST(Critters, LiveWhereThingsSway) {
  HeightGrid grid;
  grid.vcols = grid.vrows = 40;
  grid.H.assign(1600, 32);
  Critters critters;
  SeededRandom chance(1);
  auto night = [&] { critters.update(FRAME, 1, false, chance); };
  critters.setSpots(grid);
  frames(600, night);
  EXPECT_TRUE(critters.flies.empty());
  grid.SW.assign(1600, 1);
  // The spots are handed over again after SW has changed, as update() is not given the grid.
  critters.setSpots(grid);
  frames(600, night);
  EXPECT_EQ(critters.flies.size(), 60u);
  EXPECT_EQ(critters.flocks, 0);
  frames(600, [&] { critters.update(FRAME, 0, true, chance); });
  EXPECT_TRUE(critters.flies.empty());
  EXPECT_GE(critters.flocks, 1);
  EXPECT_FALSE(critters.birds.empty());
}

TEST(WaterfallEffects, RiseFromTheFootOfAFallInView) {
  HeightGrid grid;
  grid.falls = {{.x1 = 0, .x2 = 64, .y0 = 0, .y1 = 32, .z0 = 34, .z1 = -6}};
  WaterfallEffects fx;
  SeededRandom chance(1);
  fx.setFalls(grid, false);
  frames(61, [&] { fx.update(FRAME, chance); });
  EXPECT_EQ(fx.mist.size(), 24u);
  // The flag decides what happens to mist already in the air: true keeps the 24 puffs, false drops
  // them.
  fx.setFalls(grid, true);
  EXPECT_EQ(fx.mist.size(), 24u);
  fx.setFalls(grid, false);
  EXPECT_TRUE(fx.mist.empty());
  AirStep south = FRAME;
  // The foot is at y1 = 32 and the view begins at 65, which is far enough away for no mist to
  // rise.
  south.view = {-200, 65, 200, 400};  // the waterfall's foot is 33 px north of the view
  frames(61, [&] { fx.update(south, chance); });
  EXPECT_TRUE(fx.mist.empty());
}

// Which roofs smoke must not depend on chance, because the stacks are set again and again while
// the player walks.
TEST(Smoke, RisesFromTheSameHomesAlways) {
  auto town = [](double wide, double deep) {
    HeightGrid grid;
    for (int i = 0; i < 20; ++i)
      grid.roofs.push_back({.x1 = i * 160., .x2 = i * 160 + wide, .y0 = 0, .y1 = deep, .h = 32, .maxRise = 20, .eastWest = true});
    return grid;
  };
  Smoke smoke;
  // Houses 113 px wide get no chimney at all. Of those 64 px wide only some do, so the number lies
  // between 10 and 20.
  smoke.setStacks(town(113, 48));
  EXPECT_TRUE(smoke.stacks.empty());
  smoke.setStacks(town(64, 48));
  const size_t homes = smoke.stacks.size();
  EXPECT_TRUE(homes > 10 && homes < 20);
  EXPECT_EQ(smoke.stacks[0].top, 32 + 16 + 7);  // above the roof's ridge
  SeededRandom chance(1);
  AirStep all = FRAME;
  // The last roof ends at 19 * 160 + 64 = 3104 px, far outside the 200 px that FRAME shows.
  all.view.x2 = 4000;
  frames(240, [&] { smoke.update(all, false, chance); });
  const double next = smoke.stacks[3].next;
  const size_t puffs = smoke.puffs.size();
  EXPECT_GT(puffs, homes);
  // Stacks found again keep their time for the next puff, otherwise smoke would stutter with every
  // rebuild. A town without roofs drops the puffs too.
  smoke.setStacks(town(64, 48));  // the same town, rebuilt as the player walks
  EXPECT_EQ(smoke.stacks[3].next, next);
  EXPECT_EQ(smoke.puffs.size(), puffs);
  smoke.setStacks({});
  EXPECT_TRUE(smoke.puffs.empty());
}

TEST(Footprints, FollowWhoWalks) {
  using Ground = Footprints::Ground;
  struct Case {
    const char* what;
    Ground ground;
    Footprints::Walker who;
    double speed;  // px per frame
    bool ash;
    size_t prints;  // after 160 px
    Footprints::Kind kind;
  };
  const Footprints::Walker walks{.moving = true}, rides{.moving = true, .bike = true}, player{.moving = true, .sand = false};
  // Over 160 px, 20 prints are one per 8 px on foot, 40 are one per 4 px on a bicycle, and 32 are
  // one wake per 5 px. The one who stands is moved along as well, so only his moving flag prevents
  // prints. Moving 16 px in one frame counts as a jump. Where no prints are expected, the kind is
  // never compared.
  const Case CASES[] = {
      {"in sand", Ground::Sand, walks, 1, false, 20, Footprints::Kind::Sand},
      {"on a bicycle", Ground::Sand, rides, 4, false, 40, Footprints::Kind::Sand},
      {"whose prints the game draws", Ground::Sand, player, 1, false, 0, {}},
      {"the same in ash", Ground::Sand, player, 1, true, 20, Footprints::Kind::Ash},
      {"on a path", Ground::Open, walks, 1, false, 0, {}},
      {"in a puddle", Ground::Wet, walks, 1, false, 0, {}},
      {"swims", Ground::Water, walks, 4, false, 32, Footprints::Kind::Wake},
      {"whose foam somebody else draws", Ground::Water, {.moving = true, .wakes = false}, 4, false, 0, {}},
      {"stands", Ground::Sand, {}, 1, false, 0, {}},
      {"jumps", Ground::Sand, walks, 16, false, 0, {}},
  };
  for (const Case& test : CASES) {
    SCOPED_TRACE(test.what);
    Footprints prints;
    Footprints::Walker who = test.who;
    who.id = &test;
    auto step = [&] {
      prints.update(
          1 / 60., "a map", {&who, 1}, [&](double, double) { return test.ground; }, test.ash);
    };
    // The first update only shows where the walker starts, so that the later ones have a distance
    // to measure.
    step();
    for (; who.x < 160; step()) who.x += test.speed;
    ASSERT_EQ(prints.prints.size(), test.prints);
    for (const auto& print : prints.prints) EXPECT_EQ(print.kind, test.kind);
  }
}

TEST(Footprints, AreWetBesideWaterAndGoneOnAnotherMap) {
  Footprints prints;
  Footprints::Walker who{.id = &prints, .moving = true};
  auto step = [&](std::string_view map) {
    prints.update(
        1 / 60., map, {&who, 1}, [](double x, double) { return x < 20 ? Footprints::Ground::Wet : Footprints::Ground::Open; }, false);
  };
  step("a map");
  for (; who.x < 60; ++who.x) step("a map");
  // Wet ground itself takes no prints, as the table above shows, so all five lie on the open
  // ground after x = 20.
  ASSERT_EQ(prints.prints.size(), 5u);
  EXPECT_EQ(prints.prints[0].kind, Footprints::Kind::Wet);
  // The walker goes east at y = 0. His prints lie 2.2 px to either side of y = -1, at 1.2 and
  // -3.2, which add up to -2.
  EXPECT_NEAR(std::abs(prints.prints[0].at.y + 1), 2.2, 1e-9);
  EXPECT_NEAR(prints.prints[0].at.y + prints.prints[1].at.y, -2, 1e-9);  // alternately left and right
  for (int left = 2; left; --left) step("a map");
  EXPECT_NEAR(prints.top.path, 56, 4);  // px in the first second
  step("another");
  EXPECT_TRUE(prints.prints.empty());
}

}  // namespace
}  // namespace voxel
