/*
 * Runs whole frames of pacing, logic steps and profiling and checks that they leave the allocation
 * counter where it was. What may allocate, such as the screen, the options and the pending write,
 * is set up beforehand. The counter is read after a first frame and again ten frames later, once
 * with the profiler off and once with it on.
 */
#include <gtest/gtest.h>

#include "core/frame_allocations.hpp"
#include "core/frame_pacing.hpp"
#include "core/state_stack.hpp"

namespace core {

TEST(Frame, ASteadyFrameTakesNothingFromTheHeap) {
  struct Idle : ScreenState {
    int steps = 0;
    void update(double) override { ++steps; }
  };
  host::ScriptedClock clock;
  events::Runtime runtime;
  StateStack stack(runtime);
  auto idle = make<Idle>();
  stack.push(idle);
  Pacing pacing(clock);
  pacing.fixedStep.init([&](double dt) { stack.update(dt); });
  pacing.writes.schedule("options", [] {});
  auto options = table({{"speedOverworld", 200}, {"fpsCap", 60}});
  auto frame = [&] {
    pacing.profiler.beginFrame(true);
    pacing.writes.tick();
    double speed = pacing.speed.clamp(options->get("speedOverworld"));
    pacing.fixedStep.maxAccum = pacing.fixedStep.catchupLimit(speed, 1 / 60.0);
    pacing.fixedStep.update(1 / 60.0, speed);
    pacing.frameCap.refresh();
    pacing.profiler.endFrame();
  };
  // The first frame stays outside the count, as it may still set things up.
  frame();
  size_t before = tests::allocations;
  for (int i = 0; i < 10; ++i) frame();
  EXPECT_EQ(tests::allocations, before);
  // Shows that the frames did their full work: eleven of them with 200 steps each, so 2200.
  EXPECT_EQ(idle->steps, 11 * 200);

  pacing.profiler.setEnabled(true);  // measuring allocates nothing either, once its rings exist
  for (int i = 0; i < 2; ++i) frame();
  before = tests::allocations;
  for (int i = 0; i < 10; ++i) frame();
  EXPECT_EQ(tests::allocations, before);
}

}  // namespace core
