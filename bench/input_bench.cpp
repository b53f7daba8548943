// A logic step of the button model: two pads, one of them in use, and what a game asks of it.
#include <benchmark/benchmark.h>

#include "core/input.hpp"
#include "host/events_scripted.hpp"

namespace core {

static void inputStep(benchmark::State& state) {
  host::ScriptedEvents devices;
  auto pad = std::make_shared<host::ScriptedJoystick>();
  devices.pads = {pad, std::make_shared<host::ScriptedJoystick>()};
  auto input = make<Input>(InputLinks{&devices});
  input->step();
  pad->buttons = {"dpup", "b"};
  for (auto _ : state) {
    input->step();
    for (const char* button : {"up", "down", "left", "right"}) benchmark::DoNotOptimize(input->isDown(button));
    for (const char* button : {"a", "b", "start", "select"}) benchmark::DoNotOptimize(input->wasPressed(button));
    benchmark::DoNotOptimize(input->softResetStep());
  }
}
BENCHMARK(inputStep);

}  // namespace core
