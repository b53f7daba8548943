// Creatures that move when they appear, and their pictures.
#include "gen3/creatures/dez_anim.hpp"

#include <gtest/gtest.h>

#include "gen3/creatures/dez_pics.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "gen3/session/bench.hpp"

namespace gen3 {

static Ref<Table> tables() {
  // Each cell is a picture and how long it stays: picture 1 for four steps, then picture 0 for
  // two.
  auto cells = list({list({1, 4}), list({0, 2}), list({"end"})});
  auto made = table({{"species", table()},
                     {"lists", list({table({{"cmds", list()}}), table({{"cmds", cells}})})},
                     {"functions", list({"a_small_shake", "something_new"})},
                     {"animIds", list({1, 2})},
                     {"animDelays", list({5})}});
  made->child("species").set(1, list({1, 2}));
  return made;
}

TEST(DezAnim, MovesCriesOnceAndComesToRest) {
  FrameTasks tasks;
  DezAnim anim(tables(), &tasks);
  EXPECT_TRUE(anim.hasTwoFramesAnimation(1));
  EXPECT_FALSE(anim.hasTwoFramesAnimation(2));

  int cries = 0, steps = 0, ends = 0, firstMove = 0, changed = 0;
  auto sprite = anim.newSprite(1);
  // The animation is started from the sprite's callback, so it begins only once the sprite is run
  // by the tasks.
  sprite->callback = [&](DezAnim::Sprite& s) {
    anim.startSpriteAnim(s, 1);
    // One cry adds species 1 and pan 1, so a total of 2 proves that it sounded exactly once.
    anim.battleFront(s, 1, false, 1, {.cry = [&](int species, int pan) { cries += species + pan; }});
  };
  anim.run(sprite, {.onStep =
                        [&](DezAnim::Sprite& s) {
                          ++steps;
                          if (s.pose.x2 != 0 && !firstMove) firstMove = steps;
                          changed += s.pose.frame == 1;
                        },
                    .onDone = [&](DezAnim::Sprite&) { ++ends; }});
  // Far more ticks than the 37 steps needed, so an animation that failed to stop would be noticed.
  for (int i = 0; i < 200; ++i) tasks.tick();
  EXPECT_EQ(cries, 2);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(firstMove, 6);  // after its delay
  EXPECT_EQ(changed, 4);
  // Five steps of delay come first, then 32 of motion. The picture change runs at the same time
  // and adds none.
  EXPECT_EQ(steps, 5 + 32);
  EXPECT_EQ(sprite->pose.x2, 0);
  EXPECT_TRUE(tasks.empty());

  auto still = anim.newSprite(2);  // an unknown motion: only the cry
  anim.battleFront(*still, 2, false, 0, {.cry = [&](int, int) { ++cries; }});
  // Nothing has to move, so a single step is enough to be done.
  DezAnim::step(*still);
  EXPECT_TRUE(DezAnim::done(*still));
  EXPECT_EQ(cries, 3);

  auto stopped = anim.newSprite(1);
  anim.battleBack(*stopped, 1, 24, {});
  anim.run(stopped, {});
  // Stopping early has to remove the task as well as mark the sprite as idle.
  anim.stop(*stopped);
  EXPECT_TRUE(tasks.empty() && !DezAnim::busy(*stopped));
}

TEST(DezPics, AreReadFromTheCache) {
  tests::PracticeGame practice("brakken");
  DezPics pics(*practice.game);
  const auto front = pics.pixels("front", {.species = 7}), rare = pics.pixels("front", {.species = 7, .shiny = true});
  ASSERT_TRUE(front && rare);
  EXPECT_EQ(front->width(), 64);
  // The pictures have the same shape, so the difference must come from the shiny colours.
  EXPECT_NE(*front, *rare);
  EXPECT_EQ(*pics.pixels("front", {.species = 7, .form = 3}), *front);  // the species has only one form
  EXPECT_TRUE(pics.pixels("back", {.species = 7}));
  // A species without a picture gives an empty result, not an error.
  EXPECT_FALSE(pics.pixels("front", {.species = 999}));
  EXPECT_FALSE(pics.frontPic({.species = 7}));  // drawing is not available
}

}  // namespace gen3
