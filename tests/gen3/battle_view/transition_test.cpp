/*
 * Runs battle transitions and checks how many ticks they last, which one is chosen for a fight,
 * and what stands on the picture meanwhile. Lengths come from `lengthOf`, which builds a new bench
 * for each call and ticks until the callback given to `start` fires. The tests of choice ask the
 * picking functions directly, with prepared chances where a roll is needed. The tests of pictures
 * open an offscreen window, tick a transition, let `drawWorld` paint on a canvas and read its
 * pixels back; the last of them asks `lengthOf` first, to know at which ticks to look.
 */
#include "gen3/battle_view/transition.hpp"

#include <gtest/gtest.h>

#include <fstream>

#include "gen3/battle_view/transition_ids.hpp"
#include "gen3/session/bench.hpp"
#include "host/window.hpp"

namespace gen3 {

static int lengthOf(const char* edition, int id, bool skipIntro) {
  tests::Gen3Bench bench(edition);
  bench.chance.add({1});
  Ui ui(*bench.game, nullptr);
  BattleTransition transition(*bench.game);
  bool begun = false;
  transition.start(id, {.skipIntro = skipIntro}, [&] { begun = true; });
  int steps = 0;
  // The limit only keeps a transition that never calls back from hanging the test.
  while (!begun && steps < 1000) {
    transition.tick();
    ++steps;
  }
  EXPECT_FALSE(transition.isActive());
  // With the callback on the 48th tick the length is 47.
  return steps - 1;  // not counting the one that only shows black
}

TEST(BattleTransition, LastsAsLongAsOnTheHandheld) {
  struct Case {
    int id, kestmar, dunmere;
  };
  constexpr Case CASES[] = {{TRANSITION_BLUR, 47, 72},           {TRANSITION_SWIRL, 56, 56},
                            {TRANSITION_SHUFFLE, 56, 56},        {TRANSITION_BIG_KIVBALL, 72, 72},
                            {TRANSITION_KIVBALLS_TRAIL, 68, 68}, {TRANSITION_CLOCKWISE_WIPE, 38, 73},
                            {TRANSITION_RIPPLE, 52, 96},         {TRANSITION_WAVE, 36, 36},
                            {TRANSITION_SLICE, 38, 38},          {TRANSITION_WHITE_BARS_FADE, 51, 51},
                            {TRANSITION_GRID_SQUARES, 56, 56},   {TRANSITION_ANGLED_WIPES, 76, 76},
                            {TRANSITION_CHAMPION, 171, 171},     {TRANSITION_SPIRAL, 86, 38}};  // the last is of the first family alone
  for (const Case& row : CASES) {
    SCOPED_TRACE(row.id);
    EXPECT_EQ(lengthOf("brakken", row.id, true), row.kestmar);
    EXPECT_EQ(lengthOf("garrith", row.id, true), row.dunmere);
  }
  // With the intro the length is the sum of both: 38 for the slice, as in the table, after 34
  // frames in one edition and 50 in the other.
  EXPECT_EQ(lengthOf("brakken", TRANSITION_SLICE, false), 34 + 38);
  EXPECT_EQ(lengthOf("torvane", TRANSITION_SLICE, false), 50 + 38);
}

TEST(BattleTransition, TorvaneTakesItsTime) {
  constexpr std::pair<const char*, int> CASES[] = {{"BIG_KIVBALL", 108},
                                                   {"WHITE_BARS_FADE", 101},
                                                   {"SEA_TEAM", 169},
                                                   {"ICE_GOLEM", 109},
                                                   {"SEA_TITAN", 223},
                                                   {"SKY_TITAN", 253},
                                                   {"SHRED_SPLIT", 173},
                                                   {"BLACKHOLE", 78},
                                                   {"BLACKHOLE_PULSATE", 158},
                                                   {"RECTANGULAR_SPIRAL", 78},
                                                   {"FRONTIER_LOGO_WIGGLE", 108},
                                                   {"FRONTIER_LOGO_WAVE", 125},
                                                   {"FRONTIER_SQUARES", 92},
                                                   {"FRONTIER_SQUARES_SCROLL", 131},
                                                   {"FRONTIER_SQUARES_SPIRAL", 108},
                                                   {"FRONTIER_CIRCLES_MEET", 118},
                                                   {"FRONTIER_CIRCLES_CROSS", 108},
                                                   {"FRONTIER_CIRCLES_ASYMMETRIC_SPIRAL", 102},
                                                   {"FRONTIER_CIRCLES_SYMMETRIC_SPIRAL", 102},
                                                   {"FRONTIER_CIRCLES_MEET_IN_SEQ", 126},
                                                   {"FRONTIER_CIRCLES_CROSS_IN_SEQ", 121},
                                                   {"FRONTIER_CIRCLES_ASYMMETRIC_SPIRAL_IN_SEQ", 134},
                                                   {"FRONTIER_CIRCLES_SYMMETRIC_SPIRAL_IN_SEQ", 134}};
  // Serves only to turn names into numbers; `lengthOf` makes a bench of its own for each run.
  tests::Gen3Bench bench("torvane");
  for (const auto& [name, frames] : CASES) {
    SCOPED_TRACE(name);
    EXPECT_EQ(lengthOf("torvane", int(bench.game->constantSet().require("battle", std::string("B_TRANSITION_") + name)), true), frames);
  }
}

TEST(BattleTransition, PlaceAndStrengthChoose) {
  tests::Gen3Bench bench("brakken");
  const Game& game = *bench.game;
  // Level 10 against 10 already takes the transition for a strong foe, 9 the one for a weaker.
  EXPECT_EQ(pickWild(game, {.playerLevel = 10, .foeLevel = 10}), TRANSITION_WHITE_BARS_FADE);
  EXPECT_EQ(pickWild(game, {.playerLevel = 10, .foeLevel = 9}), TRANSITION_SLICE);
  // The same 87 leads to different transitions with 736 and 500, so the last argument alone does
  // not decide.
  EXPECT_EQ(pickTrainer(game, {}, 736, 87), TRANSITION_ELITE_FOUR_1 + 1);
  EXPECT_EQ(pickTrainer(game, {}, 500, 87), TRANSITION_CHAMPION);
  EXPECT_EQ(pickTrainer(game, {}, 1, {}), TRANSITION_KIVBALLS_TRAIL);
}

TEST(BattleTransition, HousesOfBattlesHaveSignsOfTheirOwn) {
  tests::Gen3Bench bench("torvane");
  // One value for each house, taken in the order of the list below; changing that order changes
  // the picks.
  bench.chance.add({4 * 65536, 2, 12 * 65536 - 1});
  const ConstantSet& names = bench.game->constantSet();
  for (auto [house, name] : {std::pair{"dome", "LOGO_WIGGLE"}, {"pyramid", "SQUARES_SPIRAL"}, {"arena", "CIRCLES_SYMMETRIC_SPIRAL_IN_SEQ"}})
    EXPECT_EQ(pickForFacility(*bench.game, house, bench.chance), names.require("battle", std::string("B_TRANSITION_FRONTIER_") + name))
        << house;
}

TEST(BattleTransition, CartridgesOfTheSecondFamilyTellWhomTheyShow) {
  tests::PracticeGame bench("torvane");
  Ui ui(*bench.game, nullptr);
  const Mugshot champion = mugshotOf(*bench.game, 4, true);
  EXPECT_EQ(champion.pic, 125);
  EXPECT_EQ(champion.playerPic, 136);
  EXPECT_EQ(champion.x, -6);
  EXPECT_EQ(champion.scale, 1.5);

  tests::Gen3Bench silent("torvane");
  Ui none(*silent.game, nullptr);
  EXPECT_LT(mugshotOf(*silent.game, 4, true).pic, 0) << "nobody, not the first one there is";
}

TEST(BattleTransition, TheLightOfAFaceDoesNotFlicker) {
  // The offscreen driver needs no visible window. The graphics belong to this one, so it is made
  // before the canvas and the transition and goes after them.
  auto window = std::move(*host::Window::open("tests", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  host::Graphics& g = *window->graphics();
  const Ref<host::Canvas> world = g.newCanvas({.width = 240, .height = 160});
  tests::PracticeGame bench("brakken");
  Ui ui(*bench.game, &g);
  BattleTransition transition(*bench.game);
  transition.start(TRANSITION_CHAMPION, {.skipIntro = true}, {});
  for (int frame = 1; frame <= 155; ++frame) {  // all is light in the 153rd, and darkens from the 155th on
    transition.tick();
    if (frame < 153) continue;
    transition.drawWorld(world, 240, 160);
    EXPECT_GE(world->read().at(120, 150).r, 235) << frame;
  }
}

TEST(BattleTransition, TheFrameAroundTheSquaresReachesEveryEdge) {
  auto window = std::move(*host::Window::open("tests", {.width = 320, .height = 200, .swapInterval = 0}, host::Window::Driver::Offscreen));
  host::Graphics& g = *window->graphics();
  // Larger than the handheld's 240 by 160, so that a frame painted only for that size would leave
  // the right and lower edges bare.
  const Ref<host::Canvas> world = g.newCanvas({.width = 320, .height = 200});
  tests::PracticeGame bench("torvane");
  Ui ui(*bench.game, &g);
  BattleTransition transition(*bench.game);
  transition.start(int(bench.game->constantSet().require("battle", "B_TRANSITION_FRONTIER_SQUARES")), {.skipIntro = true}, {});
  for (int i = 0; i < 20; ++i) transition.tick();
  transition.drawWorld(world, 320, 200);
  const host::ImageData seen = world->read();
  // Each point is compared with one near the left edge; the check of the blue makes sure that they
  // are not merely alike in being black.
  for (auto [x, y] : {std::pair{0, 0}, {160, 0}, {319, 100}, {160, 199}}) {
    EXPECT_EQ(seen.at(x, y), seen.at(2, 100)) << x << " " << y;
    EXPECT_GT(seen.at(x, y).b, 100);
  }
}

// PICTURES=folder keeps a frame of each, on a picture wider than the handheld's.
TEST(BattleTransition, EndsBlackOnAnyPicture) {
  auto window = std::move(*host::Window::open("tests", {.width = 320, .height = 200, .swapInterval = 0}, host::Window::Driver::Offscreen));
  host::Graphics& g = *window->graphics();
  const Ref<host::Canvas> world = g.newCanvas({.width = 320, .height = 200});
  tests::PracticeGame first("brakken"), second("torvane");
  Ui firstUi(*first.game, &g), secondUi(*second.game, &g);
  // One loop runs through both editions: up to TRANSITION_SPIRAL the numbers belong to brakken,
  // then they start again at 1 for torvane and go up to 41.
  for (int n = 0, LAST = 41; n <= TRANSITION_SPIRAL + LAST; ++n) {
    const bool torvane = n > TRANSITION_SPIRAL;
    const int id = torvane ? n - TRANSITION_SPIRAL : n;
    // Leaves out the numbers strictly between these two, in both editions.
    if (id > TRANSITION_ELITE_FOUR_1 && id < TRANSITION_CHAMPION) continue;
    const char* edition = torvane ? "torvane" : "brakken";
    SCOPED_TRACE(edition + std::to_string(id));
    tests::PracticeGame& bench = torvane ? second : first;
    bench.chance.add({1});
    BattleTransition transition(*bench.game);
    transition.start(id, {.skipIntro = true}, {});
    // `drawWorld` paints on the very canvas that it is given, so the scene is painted anew each
    // time; otherwise remains of an earlier frame could pass for the black that is expected at the
    // end.
    auto shown = [&] {
      g.setTarget(world);
      g.clear({.3f, .6f, .3f, 1});
      for (int i = 0; i < 20; ++i) {
        g.setColor({i % 2 ? 1.f : .2f, .5f, float(i) / 20, 1});
        g.rectangle(true, {float(i * 16), float(i * 10), 16, 40});
      }
      g.setColor({});
      g.setTarget(nullptr);
      transition.drawWorld(world, 320, 200);
      return world->read();
    };
    // Run once beforehand on another bench to learn the length. After that many ticks the callback
    // is still one tick away, but the picture must already be black.
    const int steps = lengthOf(edition, id, true);
    for (int i = 0; i < steps; ++i) {
      transition.tick();
      // Looks at two moments; for a length of 38 these are i = 15 and i = 28. Both are drawn even
      // if no folder is set, so that drawing halfway is tried as well.
      if (i != steps * 2 / 5 && i != steps * 3 / 4) continue;
      const host::ImageData seen = shown();
      if (const char* folder = std::getenv("PICTURES"))
        std::ofstream(std::string(folder) + "/" + edition + std::to_string(id) + (i == steps * 2 / 5 ? "a" : "b") + ".png",
                      std::ios::binary)
            << seen.encodePng();
    }
    const host::ImageData black = shown();
    for (auto [x, y] : {std::pair{0, 0}, {160, 100}, {319, 199}}) {
      const auto pixel = black.at(x, y);
      EXPECT_EQ(pixel.r + pixel.g + pixel.b, 0) << x << " " << y;
    }
    g.present();
  }
}

}  // namespace gen3
