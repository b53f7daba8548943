// Logic steps, speeds, delayed writes and dates.
#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "base/table.hpp"
#include "core/dates.hpp"
#include "core/frame_pacing.hpp"

namespace core {
namespace {

// One logic step at 60 per second, about 16.67 ms; the expected counts below are worked out from
// it.
constexpr double S = 1 / 60.0;

// Runs a FixedStep frame by frame and counts its steps. The clock stands before the step because
// the step is built on it, and the callback holds `this`, so a Played must stay where it was made.
// `body` runs after the count is raised and so sees the number of the current step, from 1.
struct Played {
  host::ScriptedClock clock;
  FixedStep step{clock};
  int steps = 0;
  std::function<void()> body;
  Played() {
    step.init([this](double) {
      ++steps;
      if (body) body();
    });
  }
  int frame(double dt, double speed = 1) {
    steps = 0;
    // The ceiling depends on speed and frame time, so it is set anew before each update; an old
    // one could cut off steps that this frame is due.
    step.maxAccum = step.catchupLimit(speed, dt);
    step.update(dt, speed);
    return steps;
  }
};

}  // namespace

TEST(FixedStep, AConfirmedDisplayHidesEveryJitter) {
  Played run;
  run.step.refreshPeriod = S;
  // Each of these lengths is nearest to one refresh: 0.0126 is 0.76 of it and 0.0208 is 1.25.
  // Further down, 0.035 is 2.1 refreshes and gives two steps.
  for (double dt : {S, 0.0126, 0.0208, 0.0126, 0.0126, 0.0208, 0.0208}) EXPECT_EQ(run.frame(dt), 1) << dt;
  EXPECT_EQ(run.frame(0.035), 2);
  EXPECT_EQ(run.frame(S), 1);

  Played fast;
  fast.step.refreshPeriod = S / 2;
  std::string steps;
  // At twice the refresh rate a frame is worth half a step, about 8.33 ms, so steps and empty
  // frames must alternate although 7.5 and 9.1 ms are uneven.
  for (int i = 0; i < 8; ++i) steps += char('0' + fast.frame(i % 2 ? 0.0075 : 0.0091));
  EXPECT_EQ(steps, "10101010");
  EXPECT_DOUBLE_EQ(fast.step.phaseOffset(S), S / 2);
  EXPECT_DOUBLE_EQ(fast.step.phaseOffset(S / 2), S * 3 / 4);
}

TEST(FixedStep, WithoutOneFramesAreAveraged) {
  Played run;
  for (int i = 0; i < 40; ++i) {
    // Long and short frames average S: 29.33 and 4 ms make 33.33 ms for two. With no refresh
    // period set the step has to find this average itself, hence the four frames of grace.
    int steps = run.frame(i % 2 ? 0.004 : 2 * S - 0.004);
    EXPECT_TRUE(i < 4 || steps == 1) << i << ": " << steps;
  }
}

TEST(FixedStep, OwedTimeHasACeiling) {
  host::ScriptedClock clock;
  FixedStep step(clock);
  struct {
    // At 200 the 200 steps of a frame last 3.33 s and the limit is 1.5 times that, 5. Likewise 2 *
    // 0.04 * 1.5 gives 0.12. A negative or NAN speed falls back to two steps.
    double speed, dt, limit;
  } cases[] = {{1, S, 2 * S},    {10, S, 0.25},   {200, S, 5},    {10, S / 2, 0.25},
               {10, 0.05, 0.25}, {2, 0.04, 0.12}, {-3, S, 2 * S}, {NAN, NAN, 2 * S}};
  for (auto [speed, dt, limit] : cases) EXPECT_NEAR(step.catchupLimit(speed, dt), limit, 1e-12) << speed << " " << dt;
  Played run;
  // Half a second would be 30 steps. Two run and the rest is forgotten, or the next frame would
  // run more than one.
  EXPECT_EQ(run.frame(0.5), 2);
  EXPECT_EQ(run.frame(S), 1);
}

TEST(FixedStep, AStepCanEndTheFrame) {
  Played run;
  run.body = [&] {
    // Seven of ten steps are left when the frame ends. They are not owed later: the frame after
    // next runs exactly ten.
    if (run.steps == 3) run.step.endFrame();
  };
  EXPECT_EQ(run.frame(S, 10), 3);
  run.body = nullptr;
  run.step.endFrame();  // outside a step it means nothing
  EXPECT_EQ(run.frame(S, 10), 10);

  run.body = [&] {
    // Unlike `endFrame`, this also reaches into the next frame, which runs a single step even at
    // speed 200.
    if (run.steps == 4) run.step.discardCatchup();
  };
  EXPECT_EQ(run.frame(S, 10), 4);
  run.body = nullptr;
  EXPECT_EQ(run.frame(0.2, 200), 1);  // one step, whatever the frame's length and speed
  EXPECT_EQ(run.frame(S / 2), 1);     // half a step was left over
  EXPECT_EQ(run.frame(S / 2), 0);
}

TEST(FixedStep, FastForwardLeavesTimeToDraw) {
  Played run;
  // Each step costs a millisecond of clock time, so the frame stops after 13 of its 200 steps and
  // leaves the rest of its 16.7 ms for drawing.
  run.body = [&] { run.clock.time += 0.001; };
  EXPECT_EQ(run.frame(S, 200), 13);
  EXPECT_EQ(run.frame(S, 200), 13);
  run.clock.time = 0;
  run.body = nullptr;
  EXPECT_EQ(run.frame(S, 2), 2);  // steps that did not fit are dropped
}

TEST(LogicClock, TheHandheldsOwnRate) {
  Played run;
  LogicClock clock(run.step);
  EXPECT_EQ(clock.applyOptions(table({{"logicClock", "gb"}})), "gb");
  EXPECT_DOUBLE_EQ(run.step.STEP, 70224 / 4194304.0);
  run.step.refreshPeriod = S;
  int idle = 0;
  // This step lasts 16.743 ms against a refresh of 16.667, so 59.73 steps fall on 60 frames. Over
  // 2200 frames about 10 stay without one.
  for (int i = 0; i < 2200; ++i) idle += run.frame(S) == 0;
  EXPECT_NEAR(idle, 10, 1);
  EXPECT_EQ(clock.applyOptions(nullptr), "60");
  EXPECT_DOUBLE_EQ(run.step.STEP, S);
  EXPECT_EQ(run.step.setHz(0), 60);
  EXPECT_EQ(LogicClock::cycle("gb"), "60");
  EXPECT_EQ(LogicClock::cycle("other", -1), "gb");
  EXPECT_EQ(LogicClock::label("gb"), "59.73HZ");
}

TEST(GameSpeed, FreeValuesLandOnTheLadder) {
  GameSpeed speed;
  struct {
    Value value;
    int level;
  } cases[] = {{7, 4}, {15, 10}, {0, 1}, {-5, 1}, {250, 200}, {"10", 10}, {" 75 ", 75}, {"fast", 1}, {NAN, 1}, {{}, 1}};
  for (const auto& [value, level] : cases) EXPECT_EQ(speed.clamp(value), level) << toText(value);
  // `step` wraps from the top to 1 but stops at the bottom, while `cycle` wraps both ways. 7
  // counts as level 4, so a step up from it gives 10.
  EXPECT_EQ(speed.step(200), 1);
  EXPECT_EQ(speed.step(1, -1), 1);
  EXPECT_EQ(speed.cycle(1, -1), 200);
  EXPECT_EQ(speed.step(7), 10);

  // The list is sorted, loses its duplicate, and loses 5, which is no level. One level left locks
  // the speed; a list with no valid level, as {5} below, lifts the restriction.
  speed.setAllowed(list({10, 1, 10, 5}));
  EXPECT_EQ(std::vector<int>(speed.allowed().begin(), speed.allowed().end()), (std::vector<int>{1, 10}));
  speed.setAllowed(list({2}));
  EXPECT_TRUE(speed.isLocked());
  EXPECT_EQ(speed.clamp(100), 2);
  EXPECT_EQ(speed.step(2), 2);
  speed.setAllowed(list({5}));
  EXPECT_EQ(speed.clamp(100), 100);
  EXPECT_FALSE(speed.isLocked());

  EXPECT_EQ(GameSpeed::levelLabel(nullptr), "NORMAL");
  EXPECT_EQ(GameSpeed::levelLabel(7), "7X");
  EXPECT_EQ(GameSpeed::optionKey("battle"), "speedBattle");
}

TEST(DeferredWrite, RunsOnceAfterTheLastRequest) {
  host::ScriptedClock clock;
  DeferredWrite writes(clock);
  std::string log;
  auto at = [&](double time) {
    clock.time = time;
    writes.tick();
  };
  at(10);
  writes.schedule("options", [&] { log += "a"; });
  at(10.3);
  // A second request under the same key replaces the first and starts the wait again, so only "b"
  // is written, and once, though the clock ticks at 10.8 and at 12.
  writes.schedule("options", [&] { log += "b"; });
  at(10.5);
  EXPECT_EQ(log, "");
  at(10.8);
  at(12);
  EXPECT_EQ(log, "b");

  writes.schedule("options", [&] {  // a write that fails is gone, and may schedule itself anew
    // The running entry must be off the list before its write is called; removing it afterwards
    // would also throw away the request made here.
    writes.schedule("options", [&] { log += "c"; });
    throw std::runtime_error("disk full");
  });
  writes.flush("options");
  EXPECT_TRUE(writes.isPending("options"));
  writes.schedule("other", [&] { log += "d"; });
  writes.cancel("other");
  writes.flush();
  writes.flush();
  EXPECT_EQ(log, "bc");
}

TEST(Dates, FollowThePreferences) {
  // The expected times are in UTC, so the zone of the machine must not count. `tzset` makes the C
  // library take up the new value.
  setenv("TZ", "UTC0", 1);
  tzset();
  // Patterns other than %X and %p come back unchanged, so the case that uses this shows which
  // pattern was chosen: the AM in the locale's own time leads to the 12 hour form.
  auto twelve = [](int64_t, const char* pattern) {  // a locale with a marker in its own form of the time
    return std::string(pattern) == "%X" ? "07:05:01 AM" : std::string(pattern) == "%p" ? "AM" : std::string(pattern);
  };
  constexpr double MOMENT = 1709967901.9;  // 2024-03-09 07:05:01
  // An unknown date format such as "iso" counts as "device". "C" and "POSIX" get a fixed form with
  // the day first, whereas "C.UTF-8" goes by the locale's own %x. Negative, NAN and infinite
  // moments give dashes instead of a date.
  struct {
    double moment;
    const char *date, *time, *locale, *shown;
    Dates::Render render = Dates::localTime;
  } cases[] = {
      {MOMENT, "ymd", "24h", "C", "2024-03-09 07:05"},
      {MOMENT, "mdy", "12h", "C", "03-09-2024 07:05 AM"},
      {MOMENT, "device", "device", "C", "09-03-2024 07:05"},
      {MOMENT, "iso", "device", "POSIX", "09-03-2024 07:05"},
      {MOMENT, "device", "device", "", "09-03-2024 07:05"},
      {MOMENT, "device", "device", "C.UTF-8", "03/09/24 07:05"},
      {MOMENT, "device", "device", "en_US.UTF-8", "%x %I:%M %p", twelve},
      {-1, "ymd", "24h", "C", "---- ----"},
      {NAN, "ymd", "24h", "C", "---- ----"},
      {HUGE_VAL, "ymd", "24h", "C", "---- ----"},
  };
  for (const auto& c : cases) {
    Dates both = Dates::formatWithLocale(c.moment, c.date, c.time, c.locale, c.render);
    EXPECT_EQ(both.date + " " + both.time, c.shown);
  }
  EXPECT_EQ(Dates::dateTime(table({{"dateFormat", "ymd"}}), MOMENT), "2024-03-09 07:05");
  EXPECT_EQ(Dates::dateTime(nullptr, -1), "----");
}

}  // namespace core
