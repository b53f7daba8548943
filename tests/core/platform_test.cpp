/*
 * Checks what Platform::detect() concludes from the system's name and from what a host offers, and
 * how sensor readings and orientation locks pass through the host's callbacks. The callbacks of a
 * host start out empty. The tests fill them in one after another and ask again, so the same
 * question is answered first without the service and then with it.
 */
#include "core/platform.hpp"

#include <gtest/gtest.h>

#include "core/platform_motion.hpp"
#include "host/system_scripted.hpp"

namespace core {

TEST(Platform, KnowsWhatEachSystemAllows) {
  struct Case {
    const char *os, *importMode, *navigation;
    bool spawns, updates, fetches, systemQuit;
  };
  const Case cases[] = {{"Linux", "desktop", "", true, true, true, false},
                        {"Android", "native-picker", "", false, true, true, false},
                        {"iOS", "native-picker", "", false, true, true, true},
                        {"NX", "save-directory", "pointer", false, false, false, false},
                        {"UWP", "native-picker", "focus", false, false, false, false},
                        {"", "desktop", "", false, true, true, false}};
  for (const Case& c : cases) {
    host::ScriptedSystem system;
    system.name = c.os;
    host::Platform offered;
    // NX is offered a picker too and still expects save-directory, so there the name outweighs the
    // callback.
    if (std::string_view(c.importMode) != "desktop") offered.pickFile = [] { return std::nullopt; };
    Platform p = Platform::detect(system, offered);
    EXPECT_EQ(p.romImportMode, c.importMode) << c.os;
    EXPECT_EQ(p.padNavigation, c.navigation) << c.os;
    EXPECT_EQ(p.canSpawnProcess, c.spawns) << c.os;
    EXPECT_EQ(p.networkValidated, c.updates) << c.os;
    EXPECT_EQ(p.canFetchRemote, c.fetches) << c.os;
    EXPECT_EQ(p.systemQuit, c.systemQuit) << c.os;
    // With a download callback even NX and UWP can fetch, which the table denies them without it.
    offered.network.download = [](auto&&...) { return true; };
    EXPECT_TRUE(Platform::detect(system, offered).canFetchRemote) << c.os;
    // The third argument switches networkValidated off, also where the table expects it to be
    // true.
    EXPECT_FALSE(Platform::detect(system, offered, true).networkValidated) << c.os;
  }
}

TEST(PlatformMotion, FollowsTheTurnedScreen) {
  using Turned = host::Platform::Orientation;
  host::Platform platform;
  auto read = [&] { return readSensor(platform, host::Platform::Sensor::Accelerometer); };
  EXPECT_EQ(read(), (std::array<double, 3>{0, 0, 0}));
  platform.sensor = [](auto) { return std::array<double, 3>{1, 2, 3}; };
  EXPECT_EQ(read(), (std::array<double, 3>{1, 2, 3}));
  Turned turned = Turned::Landscape;
  // The callback reads turned by reference, so each assignment below turns the screen for the next
  // reading.
  platform.orientation = [&] { return turned; };
  // Landscape makes -y, x out of x, y, so 1, 2 becomes -2, 1. LandscapeFlipped gives y, -x and
  // PortraitFlipped -x, -y; the third axis stays 3.
  EXPECT_EQ(read(), (std::array<double, 3>{-2, 1, 3}));
  turned = Turned::LandscapeFlipped;
  EXPECT_EQ(read(), (std::array<double, 3>{2, -1, 3}));
  turned = Turned::PortraitFlipped;
  EXPECT_EQ(read(), (std::array<double, 3>{-1, -2, 3}));
}

TEST(PlatformMotion, TheScreenIsLockedAsThePlayerChose) {
  host::Platform platform;
  // Without a setOrientation callback nothing can be locked, and the result says so.
  EXPECT_FALSE(lockOrientation(platform, "portrait"));
  std::vector<std::pair<std::string, int>> asked;
  platform.setOrientation = [&](const std::string& hint, int constant) {
    asked.emplace_back(hint, constant);
    return true;
  };
  EXPECT_TRUE(lockOrientation(platform, "reverseLandscape"));
  // An unknown name is no failure: it reaches the callback with an empty hint and 13.
  EXPECT_TRUE(lockOrientation(platform, "sideways"));
  EXPECT_EQ(asked, (std::vector<std::pair<std::string, int>>{{"LandscapeRight", 8}, {"", 13}}));
}

}  // namespace core
