#include "display/display.hpp"

#include <gtest/gtest.h>

#include "base/table.hpp"
#include "core/frame_allocations.hpp"
#include "core/frame_fakes.hpp"

namespace display {
namespace {

struct Shown {
  host::ScriptedClock clock;
  tests::FakeWindow window;
  tests::FakeSystem system;
  core::Pacing pacing{clock};
  std::optional<Display> display;
  PresentSync& open() { return display.emplace(window, clock, system, pacing).presentSync; }

  // Presents frames whose lengths repeat the list `gaps`.
  void present(int frames, std::vector<double> gaps) {
    for (int i = 0; i < frames; ++i) {
      display->presentSync.probe.waitBeforePresent();
      clock.time += gaps[size_t(i) % gaps.size()];
      display->presentSync.probe.notePresent();
      display->presentSync.applyFixedStepPeriod();
    }
  }
};

constexpr double FRAME = 1 / 60.0;

}  // namespace

TEST(PresentProbe, TrustsOnlyAPacedCadence) {
  struct {
    const char* why;
    int hz;
    std::vector<double> gaps;
    bool paced;
  } cases[] = {
      {"every refresh", 60, {0.0167}, true},
      {"every second one", 60, {0.0333}, true},
      {"jitter", 60, {0.0147, 0.0187}, false},
      {"outruns the display", 60, {0.005}, false},
      {"unknown rate, 60 before 75", 0, {0.0145}, true},
      {"unknown rate, half of 75", 0, {0.025}, true},
      {"unknown rate, none fits", 0, {0.04}, false},
      {"hitches are no samples", 60, {0.0167, 0.3}, true},
  };
  for (const auto& c : cases) {
    Shown shown;
    shown.window.hz = c.hz;
    shown.window.driver = "wayland";
    PresentSync& sync = shown.open();
    shown.present(c.gaps.size() > 1 && c.gaps[1] > 0.25 ? 120 : 51, c.gaps);
    EXPECT_EQ(sync.probe.gated(), c.paced) << c.why;
    EXPECT_EQ(sync.probe.needsSoftwareCap(), !c.paced) << c.why;
    EXPECT_EQ(sync.probe.status().strategy, c.paced ? "sdl" : "none") << c.why;
  }
}

TEST(PresentProbe, WhoPacesWhatTheDisplayDoesNot) {
  struct {
    const char *os, *driver, *variable;
    bool counter;
    const char *windowSystem, *strategy;
    bool software;
    int frames, interval;  // frames until the verdict; the driver's swap interval afterwards
  } cases[] = {
      {"Linux", "x11", "", true, "x11", "oml", false, 51, 1},
      {"Linux", "x11", "", false, "x11", "none", true, 51, 1},
      {"Linux", "x11", "WAYLAND_DISPLAY", true, "xwayland", "none", true, 51, 1},
      {"Linux", "x11", "GAMESCOPE_WAYLAND_DISPLAY", true, "xwayland", "none", true, 51, 1},
      {"Linux", "rpi", "", true, "kmsdrm", "none", true, 51, 1},
      {"Windows", "windows", "", true, "windows", "none", true, 51, 1},
      {"Android", "Android", "", true, "android", "none", true, 58, 0},
  };
  for (const auto& c : cases) {
    Shown shown;
    shown.system.name = c.os;
    shown.window.driver = c.driver;
    if (*c.variable) shown.system.variables[c.variable] = "x";
    if (c.counter) shown.window.blank = [] { return true; };
    PresentSync& sync = shown.open();
    sync.vsync.apply("on");
    shown.present(c.frames - 1, {0.002});
    EXPECT_FALSE(sync.probe.gated()) << c.os << c.variable;
    shown.present(1, {0.002});
    auto status = sync.probe.status();
    EXPECT_EQ(status.gated, false);
    EXPECT_EQ(status.windowSystem, c.windowSystem);
    EXPECT_EQ(status.strategy, c.strategy) << c.os << c.driver << c.variable;
    EXPECT_EQ(status.needsSoftwareCap, c.software) << c.os << c.driver << c.variable;
    EXPECT_EQ(shown.window.interval, c.interval) << c.os;
    EXPECT_TRUE(sync.vsync.isOn());
  }
}

TEST(PresentProbe, OurOwnSleepSaysNothingAboutTheDisplay) {
  Shown shown;
  PresentSync& sync = shown.open();
  for (int i = 0; i < 200; ++i) {
    sync.probe.noteSleep();
    shown.present(1, {1 / 60.0});
  }
  EXPECT_FALSE(sync.probe.gated());
  EXPECT_TRUE(sync.measuring());
  shown.present(60, {0.002});
  EXPECT_EQ(sync.probe.gated(), false);
  EXPECT_FALSE(sync.measuring());
}

TEST(PresentProbe, AWaitThatHangsIsGivenUp) {
  Shown shown;
  double wait = 0.016;
  shown.window.blank = [&] {
    shown.clock.time += wait;
    return true;
  };
  PresentSync& sync = shown.open();
  shown.present(51, {0.002});
  EXPECT_FALSE(sync.probe.needsSoftwareCap());
  wait = 0.15;
  shown.present(1, {0.002});
  EXPECT_TRUE(sync.probe.needsSoftwareCap());
  double before = shown.clock.time;
  shown.present(1, {0.002});
  EXPECT_NEAR(shown.clock.time - before, 0.002, 1e-9);
  sync.probe.onDisplayChange();
  EXPECT_FALSE(sync.probe.gated());
  EXPECT_FALSE(sync.probe.needsSoftwareCap());
}

TEST(PresentSync, WhatFollowsForCapAndLogicClock) {
  Shown shown;
  PresentSync& sync = shown.open();
  auto& [step, clock, speed, cap, writes, profiler] = shown.pacing;
  cap.bootPanelSync();
  cap.apply(core::FrameCap::DISPLAY);
  shown.present(1, {FRAME});
  EXPECT_TRUE(sync.probingDisplaySync());
  EXPECT_FALSE(step.refreshPeriod);
  shown.present(50, {FRAME});
  EXPECT_TRUE(sync.displaySyncConfirmed());
  EXPECT_EQ(step.refreshPeriod, FRAME);
  EXPECT_TRUE(sync.hardwarePacesCap(60));
  EXPECT_FALSE(sync.hardwarePacesCap(50));
  EXPECT_EQ(cap.current(), core::FrameCap::DISPLAY);

  size_t before = tests::allocations;  // runs in every frame, so it must not allocate
  for (int i = 0; i < 70; ++i) {
    sync.refreshRate.sample(FRAME);
    sync.probe.waitBeforePresent();
    shown.clock.time += FRAME;
    sync.probe.notePresent();
    sync.applyFixedStepPeriod();
  }
  EXPECT_EQ(tests::allocations, before);

  sync.vsync.applyOptions(table({{"vsync", "off"}}));
  sync.applyFixedStepPeriod();
  EXPECT_EQ(cap.current(), 60);  // kept by our own limiter
  EXPECT_EQ(cap.selected(), core::FrameCap::DISPLAY);
  EXPECT_FALSE(step.refreshPeriod);
  cap.apply(60);
  sync.applyFixedStepPeriod();
  EXPECT_EQ(step.refreshPeriod, FRAME);  // a cap at the panel's own rate

  sync.vsync.apply("on");
  EXPECT_TRUE(sync.vsyncStepAllowed("off", 1));
  shown.present(51, {0.002});
  EXPECT_TRUE(sync.vsyncEnableBlocked());
  EXPECT_TRUE(sync.vsyncStepAllowed("on", 1));
  EXPECT_FALSE(sync.vsyncStepAllowed("off", 1));
  EXPECT_FALSE(step.refreshPeriod);
}

TEST(RefreshRate, RoundsAndMeasures) {
  host::ScriptedClock clock;
  tests::FakeWindow window;
  RefreshRate rate(window, clock);
  auto reported = [&](int hz) {
    window.hz = hz;
    clock.time += 2;
    return rate.hz();
  };
  EXPECT_EQ(reported(59), 60);
  EXPECT_EQ(reported(119), 120);
  EXPECT_EQ(rate.mismatch(), std::nullopt);
  EXPECT_EQ(reported(144), 144);
  EXPECT_EQ(rate.mismatch(), 144);
  EXPECT_EQ(reported(5000), std::nullopt);
  EXPECT_EQ(reported(0), std::nullopt);

  for (int i = 0; i < 30; ++i) EXPECT_FALSE(rate.sample(i == 7 ? 0.04 : 1 / 59.94));
  EXPECT_FALSE(rate.sample(0.25));  // a stall is no frame
  EXPECT_TRUE(rate.sample(1 / 59.94));
  EXPECT_EQ(rate.hz(), 60);
  for (int i = 0; i < 31; ++i) EXPECT_FALSE(rate.sample(i % 2 ? 0.01 : 0.02));
  EXPECT_EQ(rate.measuredHz(), 60);
  window.hz = 75;
  EXPECT_EQ(rate.hz(), 60);  // asked once a second
  clock.time += 1.1;
  EXPECT_EQ(rate.hz(), 75);
}

TEST(VSync, WantedAndDoneAreTwoThings) {
  tests::FakeWindow window;
  VSync vsync(window);
  int applied = 0;
  vsync.onApply([&] { ++applied; });
  window.interval = 0;
  EXPECT_FALSE(vsync.isOn());
  EXPECT_EQ(vsync.normalize(nullptr), "off");  // as the window began
  auto options = table({{"vsync", "adaptive"}});
  EXPECT_EQ(vsync.applyOptions(options), "on");
  EXPECT_EQ(options->get("vsync"), "on");
  EXPECT_EQ(window.interval, 1);
  window.stubborn = true;
  vsync.apply("on");
  EXPECT_TRUE(vsync.isOn());
  EXPECT_EQ(vsync.effective(), "off");
  vsync.silenceDriver();
  EXPECT_EQ(window.interval, 0);
  EXPECT_TRUE(vsync.isOn());
  EXPECT_EQ(applied, 2);
}

TEST(ScreenPosition, SafeAreaAndLift) {
  tests::FakeWindow window;
  SafeArea area(window);
  window.now.width = 390;
  window.now.height = 844;
  window.density = 3;
  struct {
    std::optional<host::Rect> told;
    host::Rect usable;
  } areas[] = {{host::Rect{0, 132, 1170, 2400}, {0, 44, 390, 800}},
               {host::Rect{0, 0, 0, 0}, {0, 0, 390, 844}},
               {host::Rect{0, 10, 390.3f, 800}, {0, 10, 390, 800}},
               {host::Rect{-5, 840, 390, 100}, {0, 840, 390, 4}},
               {{}, {0, 0, 390, 844}}};
  for (const auto& c : areas) {
    window.safe = c.told;
    EXPECT_EQ(area.windowRect(), c.usable);
  }

  ScreenPosition position(window, area);
  struct {
    const char* mode;
    double view, content, safeTop, lift;
  } lifts[] = {{"center", 800, 576, 0, 0}, {"upper", 800, 576, 0, 56},  {"top", 800, 576, 0, 112},
               {"top", 800, 576, 40, 72},  {"upper", 800, 576, 150, 0}, {"top", 500, 576, 0, 0}};
  for (const auto& c : lifts) {
    position.setMode(c.mode);
    EXPECT_EQ(position.lift(c.view, c.content, c.safeTop), c.lift) << c.mode << " " << c.safeTop;
  }
  EXPECT_EQ(position.cycle("center", -1), "top");
  EXPECT_EQ(position.label("upper"), "UPPER");
  position.setSkin([](float width, float) { return width == 390; });
  EXPECT_EQ(position.label("upper"), "SKIN");
  EXPECT_EQ(position.cycle("upper"), "upper");
}

TEST(NxDisplay, FollowsTheDock) {
  tests::FakeWindow window;
  window.now.width = 1280;
  window.now.height = 720;
  window.now.fullscreen = true;
  std::optional<NxDisplay::Mode> mode = NxDisplay::Mode::Docked;
  NxDisplay nx(window, [&] { return mode; });
  EXPECT_TRUE(nx.sync());
  EXPECT_EQ(std::pair(window.now.width, window.now.height), std::pair(1920, 1080));
  EXPECT_FALSE(window.now.fullscreen);
  EXPECT_FALSE(nx.sync());
  mode.reset();
  EXPECT_FALSE(nx.sync());
  EXPECT_FALSE(NxDisplay(window, nullptr).sync());
}

TEST(Performance, EveryDeviceHasItsTier) {
  struct {
    const char *os, *processor;
    int processors;
    bool watch;
    const char* tier;
  } cases[] = {{"Linux", "arm64", 8, false, "low"}, {"Linux", "x64", 8, false, "high"},         {"Linux", "x64", 2, false, "balanced"},
               {"OS X", "arm64", 8, false, "high"}, {"Android", "arm64", 8, false, "balanced"}, {"Android", "arm64", 8, true, "watch"}};
  for (const auto& c : cases) {
    tests::FakeSystem system;
    system.name = c.os;
    system.processor = c.processor;
    system.processors = c.processors;
    Performance performance(system, c.watch);
    EXPECT_EQ(performance.tier(), "high");
    EXPECT_EQ(performance.applyOptions(table({{"performance", "watch"}})).tier, c.tier) << c.os;
    EXPECT_EQ(performance.applyOptions(table({{"performance", "low"}})).fpsMax, 60);
  }
  EXPECT_EQ(Performance::cycle("auto", -1), "low");
  EXPECT_EQ(Performance::label("watch"), "AUTO");
}

}  // namespace display
