// People's pictures: which frame, mirrored or not, and in which colours.
#include "gen3/video/ow_sprites.hpp"

#include <gtest/gtest.h>

#include "tests/gen3/session/bench.hpp"

namespace gen3 {
namespace {

TEST(OwSprites, ChoosesTheFrame) {
  using Options = OwSprites::PoseOptions;
  struct Row {
    int frames;
    const char* facing;
    int phase;
    bool flip;
    Options options;
    int frame;
    bool hflip;
  };
  // Nine frames are down, up and side standing, then two steps for each: up has 5 and 6, side 7
  // and 8. Right is left mirrored. Running adds 9 where there are 18 frames, so up's second step
  // is 6 + 9 = 15. Twelve frames are four per direction: up fishing at 3 is 4 + 3, left at 2 is 8
  // + 2. A frame beyond the sheet is ignored in favour of the direction.
  for (const Row& row : {Row{9, "down", 0, false, {}, 0, false},
                         {9, "up", 1, false, {}, 5, false},
                         {9, "left", 1, true, {}, 8, false},
                         {9, "right", 1, true, {}, 8, true},
                         {9, "right", 0, false, {.running = true}, 2, true},
                         {18, "up", 1, true, {.running = true}, 15, false},
                         {1, "right", 1, true, {}, 0, false},  // things have only one side
                         {4, "up", 0, false, {.frame = 3}, 3, false},
                         {9, "up", 0, false, {.frame = 12}, 1, false},
                         {4, "left", 0, false, {}, 0, false},  // a tree that can be cut has one picture for all directions
                         {4, "right", 0, false, {}, 0, false},
                         {12, "left", 1, true, {.fieldMoveFrame = 2}, 10, false},
                         {12, "up", 0, false, {.fishFrame = 3}, 7, false}}) {
    OwSprite sprite;
    sprite.frameCount = row.frames;
    const OwSprites::Pose pose = OwSprites::pose(sprite, row.facing, row.phase, row.flip, row.options);
    EXPECT_EQ(pose.frame, row.frame) << row.frames << " " << row.facing;
    EXPECT_EQ(pose.hflip, row.hflip) << row.frames << " " << row.facing;
  }
}

TEST(OwSprites, KnowsTheAvatarInEveryPose) {
  for (const char* edition : {"brakken", "torvane"}) {
    tests::PracticeGame b(edition);
    OwSprites sprites(*b.game);
    b.game->player = make<PlayerState>();
    EXPECT_TRUE(sprites.ready());
    PlayerState& avatar = *b.game->player;
    for (int gender : {0, 1}) {
      b.game->session->gender = gender;
      std::set<int> looks = {sprites.playerGraphicsId()};
      // One state at a time is set and taken back, so no look comes from two together. The set
      // then has to hold four different numbers: on foot and these three.
      for (bool PlayerState::*way : {&PlayerState::biking, &PlayerState::surfing, &PlayerState::fishing}) {
        avatar.*way = true;
        looks.insert(sprites.playerGraphicsId());
        avatar.*way = false;
      }
      EXPECT_EQ(looks.size(), 4u) << edition;
      for (int look : looks) EXPECT_TRUE(sprites.getDraw(look)) << edition << " " << look;
    }
  }
}

TEST(OwSprites, DamagedSheetsAreNotThere) {
  tests::PracticeGame b("brakken");
  const std::string path = std::string("brakken/") + b.game->cache.paths.CACHE_ROOT + "/ow_sprites/92.rgba";
  // Without this check a wrong path would go unnoticed, since files[path] below would create an
  // entry of its own.
  ASSERT_TRUE(b.files.files.contains(path));
  OwSprites sprites(*b.game);
  ASSERT_TRUE(sprites.getDraw(92));
  EXPECT_FALSE(sprites.getDraw(4711));
  // A picture that does not exist still has a size, so callers can place it.
  EXPECT_EQ(sprites.sizeOf(4711).height, 32);
  // A hundred bytes are too few for the sheet. The loaded picture hides that until invalidate()
  // forces another read.
  b.files.files[path].resize(100);
  EXPECT_TRUE(sprites.getDraw(92)) << "until somebody asks for new pictures";
  sprites.invalidate();
  EXPECT_FALSE(sprites.getDraw(92));
}

}  // namespace
}  // namespace gen3
