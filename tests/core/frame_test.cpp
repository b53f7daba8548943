// The frame cap, the profiler, and `FaithfulRes`.
#include <gtest/gtest.h>

#include "base/table.hpp"
#include "core/faithful_res.hpp"
#include "core/frame_cap.hpp"
#include "core/frame_fakes.hpp"
#include "core/frame_profiler.hpp"

namespace core {

TEST(FrameCap, TakesTheNearestStep) {
  FrameCap cap;
  struct {
    // 35 lies halfway between 30 and 40 and takes the lower. Values that are no number give 60. A
    // negative one means the display, which is 0, but before the main loop is ready it also has to
    // be 60.
    Value value;
    int before, after;  // before and after the main loop is ready
  } cases[] = {{45, 40, 40},   {35, 30, 30}, {155, 160, 160}, {10, 30, 30}, {1000, 160, 160},
               {"90", 90, 90}, {{}, 60, 60}, {"x", 60, 60},   {-5, 60, 0}};
  for (const auto& c : cases) EXPECT_EQ(cap.normalize(c.value), c.before) << toText(c.value);
  // As 0 still counts as 60 here, the next step is 75. After `bootPanelSync` the display has its
  // own place in the ring, between 160 and 30.
  EXPECT_EQ(cap.cycle(0), 75);
  cap.bootPanelSync();
  for (const auto& c : cases) EXPECT_EQ(cap.normalize(c.value), c.after) << toText(c.value);
  EXPECT_EQ(cap.cycle(160), FrameCap::DISPLAY);
  EXPECT_EQ(cap.cycle(0), 30);
  EXPECT_EQ(cap.cycle(30, -1), FrameCap::DISPLAY);
}

TEST(FrameCap, TheDisplayPacesWhereItCan) {
  std::optional<int> hz = 144;
  bool software = true;
  FrameCap cap;
  // The panel asks through these functions each time, so the test changes the locals and the next
  // `refresh` sees it.
  cap.setPanel({[&] { return hz; }, [&] { return hz; }, [&] { return software; }});
  cap.applyOptions(table({{"fpsCap", 0}}));  // the game was booted from the command line
  EXPECT_EQ(cap.current(), 60);
  // The choice stays DISPLAY while the cap in force is a number, since the frames are paced by
  // software at the panel's 144. Once `software` is false the display itself paces, and without a
  // known rate the cap is 60.
  EXPECT_EQ(cap.bootPanelSync(), 144);
  EXPECT_EQ(cap.selected(), FrameCap::DISPLAY);
  software = false;
  EXPECT_EQ(cap.refresh(), FrameCap::DISPLAY);
  software = true;
  hz.reset();
  EXPECT_EQ(cap.refresh(), 60);
  EXPECT_EQ(cap.label(0), "DISPLAY");
  hz = 75;
  EXPECT_EQ(cap.label(0), "DISPLAY (75HZ)");
  EXPECT_EQ(cap.label(120), "120 (75HZ)");

  software = false;
  hz = 60;
  cap.apply(0);
  // A display of 60 is within the limit, so the choice stands. At 120 it is over it, and the limit
  // replaces the choice itself, not just the cap in force. No limit changes nothing, and 50 is low
  // enough already.
  EXPECT_EQ(cap.clampToPerformance(60), FrameCap::DISPLAY);
  hz = 120;
  EXPECT_EQ(cap.clampToPerformance({}), FrameCap::DISPLAY);
  EXPECT_EQ(cap.clampToPerformance(60), 60);
  EXPECT_EQ(cap.selected(), 60);
  cap.apply(50);
  EXPECT_EQ(cap.clampToPerformance(60), 50);
}

TEST(FrameCap, HandheldsStartWithTheDisplay) {
  tests::FakeSystem system;
  EXPECT_FALSE(FrameCap::prefersDisplay(system));
  system.variables["MUOS"] = "1";
  EXPECT_TRUE(FrameCap::prefersDisplay(system));

  FrameCap cap(true);
  cap.applyOptions(table({{"fpsCap", 60}}));
  EXPECT_EQ(cap.current(), 60);
  // With the display preferred, a saved 60 gives way to it once the main loop is ready. Another
  // choice, such as 90, is kept.
  EXPECT_EQ(cap.bootPanelSync(), FrameCap::DISPLAY);
  EXPECT_EQ(cap.applyOptions(table({{"fpsCap", 90}})), 90);
  EXPECT_EQ(cap.applyOptions(nullptr), FrameCap::DISPLAY);
}

namespace {

// A profiler whose clock, output, heap size and end of program are plain fields. Its callbacks
// hold `this`, so a Profiled must not be moved.
struct Profiled {
  host::ScriptedClock clock;
  std::string out;
  int quits = 0;
  double heap = 1000;
  FrameProfiler profiler{clock,
                         {[this](std::string_view text) { out += text; }, [] { return "TitleState"; }, [this] { return heap; },
                          [] { return 60; }, [this] { ++quits; }}};

  void init(std::map<std::string, std::string> variables) {
    // The lookup refers to the parameter, so it works only until `init` returns.
    profiler.init([&](const std::string& name) -> std::optional<std::string> {
      auto at = variables.find(name);
      return at == variables.end() ? std::nullopt : std::optional(at->second);
    });
  }
  // Time passes only inside the two sections, so a frame lasts exactly `update` plus `present`,
  // and nothing is left between them.
  void frame(double update, double present = 0) {  // ms
    profiler.beginFrame(true);
    profiler.push("update");
    clock.time += update / 1000;
    profiler.pop("update");
    profiler.push("present");
    clock.time += present / 1000;
    profiler.pop("present");
    profiler.endFrame();
  }
};

}  // namespace

TEST(FrameProfiler, ABenchRunReportsOnceAndEnds) {
  Profiled run;
  run.init({{"VASTREL_GAME_PROF", "4"}, {"VASTREL_GC_PROBE", "1"}});
  // These frames of 100 ms must not appear in the report; a single one would raise its worst value
  // above 40.333 ms.
  for (int i = 0; i < 60; ++i) run.frame(100);  // warming up
  run.frame(4, 6);
  run.frame(16);
  run.frame(17);
  EXPECT_EQ(run.out, "");
  // The frame lasts 57 ms, of which one refresh of 16.667 is waiting, so it counts as 40.333. In
  // the first frame all 6 ms are waiting, which leaves 4. The mean is (4 + 16 + 17 + 40.333) / 4 =
  // 19.333, but the rate uses the full 100 ms: four frames give 40 per second. 16.0 is not yet a
  // spike.
  run.frame(16, 41);  // of the time in the present only one refresh counts as waiting
  EXPECT_EQ(run.quits, 1);
  EXPECT_EQ(run.out,
            "PROF update mean=13.250ms p95=17.000ms worst=17.000ms\n"
            "PROF present mean=11.750ms p95=41.000ms worst=41.000ms\n"
            "PROF frame mean=19.333ms p95=40.333ms worst=40.333ms\n"
            "PROF fps=40.0\n"
            "PROF orvo_kb=1000 drawcalls=0 texture_mb=0.0\n"
            "PROF alloc_kb mean=0.0 p95=0.0 worst=0.0 (underestimate: GC inside a frame is clamped to 0)\n"
            "PROF heap_kb min=1000 max=1000\n"
            "PROF spikes over16=2 over33=1\n"
            "PROF spike #1 frame=4 total=40.3ms update=16.0ms present=41.0ms ctx=TitleState\n"
            "PROF spike #2 frame=3 total=17.0ms update=17.0ms ctx=TitleState\n");
  run.out.clear();
  run.frame(100);
  run.profiler.finish();
  EXPECT_EQ(run.out, "");
}

TEST(FrameProfiler, KeepsTheWorstSpikes) {
  Profiled run;
  run.init({{"VASTREL_GAME_PROF", "all"}});
  for (int i = 0; i < 60; ++i) run.frame(1);
  // Twelve spikes of 20 to 31 ms for ten places. Frames 1 and 2, the shortest, drop out, so the
  // tenth is frame 3 with 22 ms and no eleventh is printed.
  for (int i = 0; i < 12; ++i) run.frame(20 + i);
  run.profiler.finish();
  EXPECT_NE(run.out.find("PROF spike #1 frame=12 total=31.0ms"), std::string::npos);
  EXPECT_NE(run.out.find("PROF spike #10 frame=3 total=22.0ms"), std::string::npos);
  EXPECT_EQ(run.out.find("PROF spike #11"), std::string::npos);

  // A count below one or an unknown word does not ask for a bench run.
  for (const char* no : {"0", "-3", "many", ""})
    EXPECT_FALSE(FrameProfiler::benchRequested([&](const std::string&) { return std::optional<std::string>(no); })) << no;
}

TEST(FrameProfiler, TheOverlayStartsAfresh) {
  Profiled run;
  run.init({});
  // Nobody is measuring yet, so these 100 ms must not turn up after the overlay is switched on.
  run.frame(100);
  EXPECT_EQ(run.profiler.stats("frame").worst, 0);
  run.profiler.toggle();
  run.frame(10);
  run.frame(10);
  // The 100 seconds that follow belong to no measured frame. Had they counted, the rate would be
  // far below the 100 that frames of 10 ms give.
  run.profiler.beginFrame(false);  // the launcher is shown for a while
  run.clock.time += 100;
  run.frame(10);
  EXPECT_NEAR(run.profiler.fps(), 100, 0.01);
  run.profiler.sampleGfx({.drawCalls = 7});
  // The draw count sampled before has to outlast the start of a new frame, because the overlay is
  // drawn in the middle of one.
  run.profiler.beginFrame(true);  // it is drawn before its own frame is counted
  EXPECT_NE(run.profiler.overlayText().find("draws 7"), std::string::npos);
  EXPECT_TRUE(run.profiler.overlayText().starts_with("FPS 100\nframe 10.00 / 10.00 / 10.00 ms\nupdate 10.00 / 10.00\n"));
  run.profiler.toggle();
  EXPECT_EQ(run.out, "PROF overlay fps=100.0 frame mean=10.000ms p95=10.000ms worst=10.000ms over16=0 over33=0\n");
  // Switching off prints one summary; switching on again begins with empty statistics.
  run.profiler.toggle();
  EXPECT_EQ(run.profiler.stats("frame").worst, 0);
}

TEST(FrameProfiler, DrawsAtTheTopLeftAndLeavesNoTrace) {
  host::WindowMode mode;
  mode.width = 320;
  mode.height = 288;
  auto window = host::Window::open("tests", mode, host::Window::Driver::Offscreen);
  // Stops the test here where no window or graphics can be had, as both are dereferenced next.
  ASSERT_TRUE(window && (*window)->graphics());
  host::Graphics& graphics = *(*window)->graphics();
  graphics.clear({1, 1, 1, 1});
  // The overlay has to ignore this shift while drawing, or its corner would not be near pixel 8,
  // and must put it back afterwards.
  graphics.translate(50, 50);
  Profiled run;
  run.init({{"VASTREL_GAME_PROF_OVERLAY", "1"}});
  run.profiler.draw(graphics, 1200);  // twice the size in a high window
  auto frame = graphics.capture();
  EXPECT_EQ(frame.at(7, 7).r, 255);
  // Its ground starts between pixels 7 and 9. 102 is 0.4 of 255, so a dark ground covers 60
  // percent of the white.
  EXPECT_EQ(frame.at(9, 9).r, 102);
  EXPECT_EQ(graphics.transformPoint(0, 0), std::pair(50.0f, 50.0f));
}

TEST(FaithfulRes, TheWindowIsThePicture) {
  tests::FakeWindow window;
  window.now.minWidth = 480;
  window.now.minHeight = 360;
  window.now.fullscreen = true;
  FaithfulRes faithful(window, false);
  // Nothing is on yet, so turning it off must not touch the window.
  EXPECT_FALSE(faithful.apply(0));
  EXPECT_EQ(window.changes, 0);

  // The picture is 160 by 144, twice that 320 by 288. The minimum has to shrink as well, because
  // 480 by 360 would not let the window get that small.
  EXPECT_TRUE(faithful.applyOptions(table({{"faithfulRes", 2}})));
  EXPECT_EQ(std::pair(window.now.width, window.now.height), std::pair(320, 288));
  EXPECT_EQ(std::pair(window.now.minWidth, window.now.minHeight), std::pair(320, 288));
  EXPECT_FALSE(window.now.resizable || window.now.fullscreen);
  faithful.setNativeSize(240, 160);
  EXPECT_TRUE(faithful.apply(3));
  EXPECT_EQ(std::pair(window.now.width, window.now.height), std::pair(720, 480));
  EXPECT_FALSE(faithful.scaleCap());
  // False says that the option is off now, not that something failed. Size, minimum and resizing
  // return to what they were before the first change.
  EXPECT_FALSE(faithful.apply(0));
  EXPECT_EQ(std::pair(window.now.width, window.now.height), std::pair(1024, 768));
  EXPECT_EQ(std::pair(window.now.minWidth, window.now.minHeight), std::pair(480, 360));
  EXPECT_TRUE(window.now.resizable);
  // One for each change of the window: to 2, to 3 and back to 0. The first call with 0 did nothing
  // and does not count.
  EXPECT_EQ(faithful.modeSerial(), 3);

  window.density = 2;
  faithful.setNativeSize(0, 10);
  // A native size with a zero falls back to 160 by 144. Three times that is 480 by 432 pixels,
  // which at density 2 are 240 by 216 units.
  EXPECT_EQ(faithful.size(3), std::pair(240, 216));
  EXPECT_EQ(faithful.normalize(7), 4);
  EXPECT_EQ(faithful.normalize(-1), 0);
  EXPECT_EQ(faithful.normalize(2.9), 2);
  EXPECT_EQ(faithful.normalize("3"), 3);
  EXPECT_EQ(faithful.label(3), "3X");
  EXPECT_EQ(faithful.cycle(4), 0);
  // The plain base class has no window to offer, so the option cannot be turned on.
  FrameWindow none;
  EXPECT_FALSE(FaithfulRes(none, false).apply(2));
}

// After full screen the window gets its old size back.
TEST(FaithfulRes, BetweenTwoTimesInFullScreen) {
  // Behaves like a desktop: going to full screen stores the window's mode, and leaving restores
  // it, whatever was set in between.
  struct Desktop : tests::FakeWindow {
    host::WindowMode window;
    bool setFullscreen(bool on) override {
      if (on && !now.fullscreen) {
        window = now;
        now.width = 1920;
        now.height = 1080;
      }
      if (!on && now.fullscreen) now = window;
      now.fullscreen = on;
      return true;
    }
  } desktop;
  FaithfulRes faithful(desktop, false);
  desktop.setFullscreen(true);
  EXPECT_TRUE(faithful.apply(1));
  EXPECT_EQ(std::pair(desktop.now.width, desktop.now.height), std::pair(160, 144));
  // This stores 160 by 144 as the size to come back to.
  desktop.setFullscreen(true);  // that option is applied first
  // The old size must reach that stored mode although the window stays in full screen; otherwise
  // leaving it later would bring back the small window.
  EXPECT_FALSE(faithful.apply(0));
  EXPECT_TRUE(desktop.now.fullscreen);
  desktop.setFullscreen(false);
  EXPECT_EQ(std::pair(desktop.now.width, desktop.now.height), std::pair(1024, 768));
}

TEST(FaithfulRes, WhereTheWindowIsTheScreenThePictureIsScaled) {
  tests::FakeWindow window;
  window.now.width = 540;
  window.now.height = 1200;
  window.density = 2;
  FaithfulRes faithful(window, true);
  EXPECT_FALSE(faithful.scaleCap());
  EXPECT_TRUE(faithful.apply(4));
  // The window has 1080 by 2400 pixels. 1080 / 160 is 6.75, so 6 whole times fit; turned, the
  // height decides with 1080 / 144 = 7.5, so 7. The chosen 4 has no influence, as the option is
  // only on or off here.
  EXPECT_EQ(faithful.scaleCap(), 6);
  std::swap(window.now.width, window.now.height);  // the display was turned
  EXPECT_EQ(faithful.scaleCap(), 7);
  EXPECT_EQ(faithful.label(1), "ON");
  EXPECT_EQ(faithful.cycle(1), 0);
  // The window is the whole screen in this mode, so only the picture is scaled and no mode may be
  // set.
  EXPECT_EQ(window.changes, 0);
}

}  // namespace core
