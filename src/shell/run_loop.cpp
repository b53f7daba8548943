/*
 * Runs one frame at a time: events, update, drawing, then a wait that sets the pace. How long to
 * wait depends on whether the window is visible and focused, on the time since the last input, and
 * on whether the display already paces the frames. An outcome comes only from a quit event that
 * the shell lets through. The idle time and slowed_ carry over from one frame to the next.
 */
#include "shell/run_loop.hpp"

#include <cmath>

#include "core/option_values.hpp"

namespace shell {

using Kind = host::Event::Kind;

// Automated runs go as fast as they can, unless VASTREL_DRIVER_PACED is "1", which wins over the
// other variables.
static bool pacingEnabled(Machine& m) {
  if (m.env("VASTREL_DRIVER_PACED") == "1") return true;
  return !m.env("VASTREL_AUTOPILOT") && !m.env("VASTREL_DRIVER") && m.env("VASTREL_IMPORT_ONLY") != "1";
}

RunLoop::RunLoop(Machine& machine, Shell& shell, EmergencyQuit& emergency)
    : m_(machine),
      shell_(shell),
      emergency_(emergency),
      timer_(machine.clock),
      paced_(pacingEnabled(machine)),
      deadline_(machine.clock.now()) {
  m_.pacing.frameCap.bootPanelSync();
}

// Whether the event shows that a player is present. Axes of gamepads do not count, as they jitter on their own.
static bool showsPresence(const host::Event& event) {
  switch (event.kind) {
    case Kind::GamepadAxis:
    case Kind::Quit:
    case Kind::LowMemory:
    case Kind::Custom:
      return false;
    case Kind::JoystickAxis:
      // A raw joystick axis counts only beyond half its way: -0.8 shows a player, 0.1 does not.
      return std::abs(event.value) > 0.5;
    default:
      return true;
  }
}

// Empties the whole queue before the frame goes on. An accepted quit returns at once and leaves
// later events unread.
std::optional<Outcome> RunLoop::events() {
  host::Events& events = m_.host.events();
  events.pump();
  while (auto event = events.poll()) {
    if (event->kind == Kind::Quit) {
      // True means that the shell dealt with the request itself, and the program goes on.
      if (shell_.quit()) continue;
      // The value posted with the quit event carries either a status, 0 by default, or the word
      // "restart".
      return Outcome{event->data.whole(0), event->data == "restart"};
    }
    if (showsPresence(*event)) idle_ = 0;
    if (event->kind == Kind::Resize || (event->kind == Kind::Focus && event->flag)) m_.display.presentSync.probe.onDisplayChange();
    shell_.handle(std::move(*event));
  }
  return {};
}

// dt spans the previous frame with its wait, and slowed_ still describes that frame until
// frameRate() sets it anew below. Updates go on while the window is hidden; only the drawing is
// left out.
std::optional<Outcome> RunLoop::frame() {
  if (auto ended = events()) return ended;
  double dt = timer_.step();
  idle_ += dt;
  if (!slowed_) m_.display.presentSync.refreshRate.sample(dt);  // otherwise the reduced rate would be taken for the display's
  emergency_.check(dt);
  shell_.update(dt);

  host::Window* window = m_.host.window();
  // Without a window, or if the system cannot tell, the program counts as visible and focused.
  bool visible = !window || window->isVisible().value_or(true), focused = !window || window->hasFocus().value_or(true);
  int rate = frameRate(visible, focused);
  bool shown = visible && m_.host.graphics() && m_.host.graphics()->active();
  if (shown) show();
  m_.display.presentSync.applyFixedStepPeriod();
  wait(rate, shown);
  return {};
}

void RunLoop::show() {
  host::Graphics& graphics = *m_.host.graphics();
  core::FrameProfiler& profiler = m_.pacing.profiler;
  graphics.reset();
  graphics.clear({0, 0, 0, 1});
  shell_.draw();
  profiler.push("present");
  m_.display.presentSync.probe.waitBeforePresent();
  graphics.present();
  profiler.pop("present");
  profiler.endFrame();
  m_.display.presentSync.probe.notePresent();
}

// The launcher is held to 30 frames per second. A game is slowed only if both variables are
// positive numbers and the last input is at least VASTREL_IDLE_AFTER seconds ago.
std::optional<double> RunLoop::idlePresentationCap() {
  if (shell_.launcherHasWindow()) return 30;
  auto after = core::readNumber(m_.env("VASTREL_IDLE_AFTER").value_or("")), fps = core::readNumber(m_.env("VASTREL_IDLE_FPS").value_or(""));
  if (!after || !fps || *after <= 0 || *fps <= 0 || idle_ < *after || !shell_.gameHasWindow()) return {};
  return fps;
}

// The first matching case wins: hidden gives 10, a launcher without focus or with 30 seconds of no
// input gives 15, then comes the idle cap, and last the player's own setting.
int RunLoop::frameRate(bool visible, bool focused) {
  display::PresentSync& sync = m_.display.presentSync;
  int rate = m_.pacing.frameCap.current();
  slowed_ = true;
  if (!visible)
    rate = 10;
  else if (shell_.launcherHasWindow() && (!focused || idle_ > 30))
    rate = 15;
  else if (auto idle = idlePresentationCap())
    rate = std::max(1, int(*idle));
  else
    slowed_ = false;
  // DISPLAY leaves the pace to vsync. If that is off or does not hold frames back, the loop would
  // run unchecked, so a fixed rate replaces it.
  if (rate == core::FrameCap::DISPLAY && (!sync.vsync.isOn() || sync.probe.needsSoftwareCap())) return core::FrameCap::DEFAULT;
  return rate;
}

void RunLoop::wait(int rate, bool shown) {
  // While the display is being measured, no sleep of ours may mix with its timing.
  if (paced_ && shown && m_.display.presentSync.measuring()) return;
  if (!paced_ || rate == core::FrameCap::DISPLAY || m_.display.presentSync.hardwarePacesCap(rate)) {
    if (paced_) m_.clock.sleep(0.001);
    return;
  }
  double budget = 1.0 / rate, now = m_.clock.now();
  // Deadlines advance in fixed steps, so small errors do not add up. At 50 per second, after a
  // deadline of 1.000, the next is 1.020; a frame ready at 1.030 keeps it and the following one
  // catches up, while one ready at 1.050 is over 0.020 late and starts anew from there.
  deadline_ += budget;
  if (now - deadline_ > budget) deadline_ = now;  // after a delay, do not make up for missed frames
  sleepUntilFrame(deadline_);
}

void RunLoop::sleepUntilFrame(double deadline) {
  m_.display.presentSync.probe.noteSleep();
  // Sleeps may last too long, so a long one stops 2 ms early and the rest is measured again: 10 ms
  // left become a sleep of 8, then one of 2. A rest of 1 ms or less is not slept at all.
  for (double left; (left = deadline - m_.clock.now()) > SLEEP_FLOOR;) m_.clock.sleep(left > 0.004 ? left - 0.002 : left);
}

}  // namespace shell
