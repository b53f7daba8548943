// The two last resorts: holding the emergency keys for five seconds, and the crash screen.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/logger.hpp"
#include "host/events_scripted.hpp"
#include "host/graphics_fixture.hpp"
#include "host/system_scripted.hpp"
#include "shell/crash_screen.hpp"
#include "shell/emergency_quit.hpp"
#include "shell/throw_trace.hpp"
#include "tests_support.hpp"

namespace shell {

using Kind = host::Event::Kind;
using testing::HasSubstr;

TEST(EmergencyQuit, TakesFiveSecondsWithoutABreak) {
  host::ScriptedEvents events;
  int left = 0;
  EmergencyQuit quit(events, [&] { ++left; });
  auto hold = [&](double seconds) {
    // Subtracting 0.1 is inexact and may cost one extra round, but 49 checks are still only 4.9
    // seconds.
    for (; seconds > 0; seconds -= 0.1) quit.check(0.1);
  };
  events.keys = {"escape", "return"};
  hold(4.8);
  events.keys = {"escape"};
  quit.check(0.1);
  events.keys = {"escape", "return"};
  hold(4.8);
  EXPECT_EQ(left, 0);
  // Brings the second hold to about 5.2 seconds. The callback may come again while the keys stay
  // down, hence at least 1.
  hold(0.4);
  EXPECT_GE(left, 1);
}

TEST(EmergencyQuit, KnowsPadsByNameAndByNumber) {
  // A single check of five seconds stands for the whole hold, so the answer depends on the buttons
  // alone.
  auto leaves = [](host::ScriptedJoystick pad) {
    host::ScriptedEvents events;
    events.pads = {std::make_shared<host::ScriptedJoystick>(std::move(pad))};
    bool left = false;
    EmergencyQuit(events, [&] { left = true; }).check(5);
    return left;
  };
  auto raw = [](std::vector<int> held, int count) {
    host::ScriptedJoystick pad;
    pad.gamepad = false;
    pad.rawButtons.resize(size_t(count));
    // Button numbers start at 1 and the vector at 0: button 7 lands in slot 6. No number may be
    // larger than count.
    for (int number : held) pad.rawButtons[size_t(number - 1)] = true;
    return pad;
  };
  host::ScriptedJoystick pad;
  pad.buttons = {"start", "guide"};
  EXPECT_TRUE(leaves(pad));
  pad.buttons = {"start", "a"};
  EXPECT_FALSE(leaves(pad));
  EXPECT_TRUE(leaves(raw({7, 8}, 8)));
  EXPECT_TRUE(leaves(raw({9, 8}, 10)));
  EXPECT_FALSE(leaves(raw({7, 9}, 10)));
}

TEST(Diagnostics, WritesAReportAndKeepsTheNewestTen) {
  tests::MemoryFs folder;
  host::ScriptedSystem system;
  Logger::warn("a line before the end");
  Diagnostics::Moment moment{"1.2", "tobrin", "", ""};
  for (int i = 0; i < 12; ++i) Diagnostics::report(folder, system, 60 * i, moment, "it broke", "here");
  EXPECT_EQ(folder.getDirectoryItems("crash").size(), 10u);
  const std::string& text = folder.files.rbegin()->second;
  for (const char* part : {"1.2", "tobrin", "it broke", "here", "a line before the end"}) EXPECT_THAT(text, HasSubstr(part));
  // A folder that refuses to be written must not make the report itself fail: it comes back with
  // an empty path.
  folder.fault = tests::MemoryFs::Fault::Refused;
  folder.failFrom = 0;
  folder.failCount = 1 << 30;
  EXPECT_EQ(Diagnostics::report(folder, system, 0, moment, "it broke", "here").logPath, "");
}

TEST(RaiseTrace, TellsWhereAnErrorCameFrom) {
  try {
    throw std::runtime_error("x");
  } catch (const std::exception&) {
  }
#ifdef __GLIBC__
  // Read after the catch block has ended, so the trace must outlive the exception it describes.
  EXPECT_NE(lastThrowTrace(), "");
#endif
}

struct CrashScreenTest : host::Drawn {
  host::ScriptedSystem system;
  host::ScriptedEvents devices;
  // Eighty lines are more than a window 600 high can show, which gives the scrolling below its
  // range.
  std::string trace = [] {
    std::string lines;
    for (int i = 0; i < 80; ++i) lines += "core/state_stack.cpp:" + std::to_string(i) + " StateStack::update\n";
    return lines;
  }();
};

TEST_F(CrashScreenTest, IsReadScrolledCopiedAndClosed) {
  CrashScreen screen(g, system, {"no tileset \"cavern\"", "Add the Tobrin cartridge again.", trace, "crash/1.txt"});
  screen.fit(800, 600);
  auto key = [&](const char* name) { return screen.handle(host::Event::key(name), devices); };
  // The result of handle tells whether the screen is to be closed; keys that scroll answer false.
  EXPECT_FALSE(key("end"));
  float all = screen.scrolled();
  EXPECT_GT(all, 500);
  key("up");
  EXPECT_EQ(screen.scrolled(), all - CrashScreen::lineHeight);
  screen.handle(host::Event::wheel(1), devices);
  // One notch of the wheel moves three lines, which with the line from "up" makes four.
  EXPECT_EQ(screen.scrolled(), all - 4 * CrashScreen::lineHeight);
  key("home");
  EXPECT_EQ(screen.scrolled(), 0);

  key("c");
  EXPECT_EQ(system.copied, "");
  // The modifier is read from the devices and not from the event, so the same "c" copies only now.
  devices.keys = {"lctrl"};
  key("c");
  EXPECT_EQ(system.copied, "crash/1.txt");
  EXPECT_TRUE(screen.copied);

  auto press = host::Event::mouse(Kind::MousePressed, screen.closeArea().x + 3, screen.closeArea().y + 3, 1, true);
  EXPECT_FALSE(screen.handle(press, devices));  // a mouse press that duplicates a touch
  press.flag = false;
  EXPECT_TRUE(screen.handle(press, devices));
  EXPECT_TRUE(key("escape"));
  EXPECT_TRUE(screen.handle(host::Event::pad("back"), devices));
  screen.draw();
}

}  // namespace shell
