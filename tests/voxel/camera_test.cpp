/*
 * Checks the camera's geometry in both directions: which ground a picture covers, and whether a
 * point projected into the picture is found again on the ground. Each camera passes through
 * solve() first, which works out its distance and eye.
 */
#include "voxel/camera.hpp"

#include <gtest/gtest.h>

namespace voxel {
namespace {

TEST(Camera, SeesTheGroundThatFitsItsPicture) {
  struct Row {
    double pitch, yaw, x1, y1, x2, y2;
  };
  // The distance is the same for every pitch and yaw. The last two rows agree because a yaw of 90
  // is cut to the limit that 30 already reaches or exceeds.
  for (const Row& row : {Row{0, 0, -120.8, -80.5, 120.8, 80.5},
                         {30, 0, -143.1, -111.3, 143.1, 90.7},
                         {55, 0, -196.7, -231.4, 196.7, 134.4},
                         {55, 30, -286.0, -298.8, 125.6, 149.7},
                         {55, 90, -286.0, -298.8, 125.6, 149.7}}) {  // the turn is limited
    const Camera camera = Camera{.pitch = row.pitch, .yaw = row.yaw}.solve();
    EXPECT_NEAR(camera.dist, 298.56, .01);
    const WorldRect seen = camera.visibleRect(40, 560);
    EXPECT_NEAR(seen.x1, row.x1, .06) << row.pitch;
    EXPECT_NEAR(seen.y1, row.y1, .06) << row.pitch;
    EXPECT_NEAR(seen.x2, row.x2, .06) << row.pitch;
    EXPECT_NEAR(seen.y2, row.y2, .06) << row.pitch;
  }
}

TEST(Camera, FindsBackWhatItShows) {
  const Camera camera = Camera{.focus = {300, 200, 8}, .pitch = 45, .yaw = -15, .scale = 3, .width = 720, .height = 480}.solve();
  const auto middle = camera.project(camera.focus);
  ASSERT_TRUE(middle);
  EXPECT_NEAR(middle->x, 360, 1e-9);
  EXPECT_NEAR(middle->y, 240, 1e-9);
  EXPECT_NEAR(middle->depth, camera.dist, 1e-9);
  const auto seen = camera.project({250, 170, 32});
  const auto hit = camera.groundHit(seen->x, seen->y, 32);
  ASSERT_TRUE(hit);
  EXPECT_NEAR(hit->first, 250, 1e-9);
  EXPECT_NEAR(hit->second, 170, 1e-9);
  // The eye has no place in its own picture, and a plane at the eye's height is never hit in front
  // of it.
  EXPECT_FALSE(camera.project(camera.eye));
  EXPECT_FALSE(camera.groundHit(360, 240, camera.eye.z));
  // Beyond the horizon the distance is limited.
  EXPECT_EQ(Camera{.pitch = 80}.solve().visibleRect(40, 560).y1, -560);
}

}  // namespace
}  // namespace voxel
