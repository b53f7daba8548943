// The pad and joystick half of `Input`: sticks and triggers as buttons, raw joysticks, and the polling that mends a hold
// whose event never came.
#include "core/input.hpp"
#include "events/runtime.hpp"
#include "host/events.hpp"

namespace core {

// Between the two values a stick keeps its direction, so a small tremor around one threshold
// doesn't press and release in turn.
static constexpr double STICK_ON = 0.5, STICK_OFF = 0.3;

namespace {
struct StickButton {
  std::string_view pad, axis;
  // Multiplied with the axis value, this makes a tilt towards the button positive.
  int sign;
};
// The order is that of the columns in `STICK_BUTTONS`, and `NOWHERE` must stay -1, the value that
// `Stick` starts with and `applyBindings` sets.
enum Direction { NOWHERE = -1, UP, DOWN, LEFT, RIGHT };
}  // namespace
// The index is also that of `triggersHeld_`.
static constexpr std::string_view TRIGGERS[] = {"triggerleft", "triggerright"};
static constexpr StickButton STICK_BUTTONS[2][4] = {
    {{"leftstick_up", "lefty", -1}, {"leftstick_down", "lefty", 1}, {"leftstick_left", "leftx", -1}, {"leftstick_right", "leftx", 1}},
    {{"rightstick_up", "righty", -1},
     {"rightstick_down", "righty", 1},
     {"rightstick_left", "rightx", -1},
     {"rightstick_right", "rightx", 1}},
};

std::string_view Input::padButton(std::string_view pad) const {
  // The player's bindings come before the stick defaults; an empty result means that nothing is
  // bound.
  if (auto bound = padBindings.find(pad); bound != padBindings.end()) return bound->second;
  auto stick = stickBindings_.find(pad);
  return stick == stickBindings_.end() ? std::string_view() : stick->second;
}

void Input::padEventSeen(std::string_view pad) {
  pad = GamepadMap::normalizePad(pad);
  // The press has been heard but perhaps not yet passed on to `gamepadpressed`. Until then the
  // name waits here, or a poll in between would press the button first.
  if (std::find(padSuppress_.begin(), padSuppress_.end(), pad) == padSuppress_.end()) padSuppress_.emplace_back(pad);
}

void Input::gamepadpressed(std::string_view pad) {
  pad = GamepadMap::normalizePad(pad);
  // A real event ends the wait that `reset` or `padEventSeen` began.
  std::erase(padSuppress_, pad);
  // Written down before the bindings are asked, so the controls screen also gets buttons that are
  // unbound or change the speed.
  capture("pad", true, pad);
  std::string_view button = padButton(pad);
  if (!button.empty() && padAction(pad, shoulderGameplay).empty()) sourcePress(button, "pad:" + std::string(pad));
}

void Input::gamepadreleased(std::string_view pad) {
  pad = GamepadMap::normalizePad(pad);
  capture("pad", false, pad);
  // Goes by the source alone, so it finds the right button even if the binding has changed since
  // the press.
  release("pad:" + std::string(pad));
}

std::optional<Input::PadEvent> Input::triggerAxis(std::string_view axis, double value) {
  axis = GamepadMap::normalizePad(axis);
  for (int i : {0, 1}) {
    if (TRIGGERS[i] != axis) continue;
    // A trigger goes down at 0.4 and comes up at 0.2: the values 0.45, 0.3, 0.2 give a press,
    // nothing and a release. The state is kept, so the same value asked twice gives its event
    // once.
    bool held = triggersHeld_[i] ? value > GamepadMap::TRIGGER_OFF : value >= GamepadMap::TRIGGER_ON;
    if (held == triggersHeld_[i]) return {};
    triggersHeld_[i] = held;
    return PadEvent{TRIGGERS[i], held};
  }
  return {};
}

std::vector<Input::PadEvent> Input::stickAxisEvents(std::string_view axis, double value) {
  bool isLeft = axis == "leftx" || axis == "lefty";
  if (!isLeft && axis != "rightx" && axis != "righty") return {};
  Stick& stick = isLeft ? left_ : right_;
  (axis.back() == 'x' ? stick.x : stick.y) = value;

  // The larger tilt wins, and a tie goes to the horizontal. With x at 0.6 the stick points right;
  // y rising to 0.7 makes it down; y back at 0.6 makes it right again. One stick thus never holds
  // two directions.
  double across = std::fabs(stick.x), along = std::fabs(stick.y);
  int direction = stick.direction;
  if (across > STICK_ON || along > STICK_ON)
    direction = across >= along ? (stick.x > 0 ? RIGHT : LEFT) : (stick.y > 0 ? DOWN : UP);
  else if (across < STICK_OFF && along < STICK_OFF)
    direction = NOWHERE;
  if (direction == stick.direction) return {};

  const auto& buttons = STICK_BUTTONS[isLeft ? 0 : 1];
  std::vector<PadEvent> events;
  // The old direction is released before the new one is pressed, so a turn from right to down
  // gives two events in that order.
  if (stick.direction != NOWHERE) events.push_back({buttons[stick.direction].pad, false});
  if (direction != NOWHERE) events.push_back({buttons[direction].pad, true});
  stick.direction = direction;
  return events;
}

void Input::gamepadaxis(std::string_view axis, double value) {
  auto pass = [this](const PadEvent& event) {
    if (event.pressed)
      gamepadpressed(event.button);
    else
      gamepadreleased(event.button);
  };
  // No axis name belongs to both a trigger and a stick, so at most one of these two calls yields
  // events.
  if (auto event = triggerAxis(axis, value)) pass(*event);
  for (const PadEvent& event : stickAxisEvents(axis, value)) pass(event);
}

static bool isDropped(const host::Joystick* joystick) {
  return GamepadMap::ignoreRawForJoystick(joystick) || GamepadMap::isAccelerometer(joystick);
}

void Input::joystickpressed(const host::Joystick* joystick, int number) {
  if (isDropped(joystick)) return;
  capture("joy", true, number);
  // No check for a speed action is needed, since `applyBindings` takes such numbers out of
  // `joyBindings`.
  if (auto bound = joyBindings.find(number); bound != joyBindings.end()) sourcePress(bound->second, "joy:" + std::to_string(number));
}

void Input::joystickreleased(const host::Joystick* joystick, int number) {
  if (isDropped(joystick)) return;
  capture("joy", false, number);
  std::string source = "joy:" + std::to_string(number);
  release(source);
  if (auto bound = joyBindings.find(number); bound != joyBindings.end()) sourceRelease(bound->second, source);
}

void Input::joystickaxis(const host::Joystick* joystick, int axis, double value) {
  if (isDropped(joystick)) return;
  // The first two axes act as the left stick, with its thresholds and bindings; a rebind of
  // "leftstick_up" therefore holds for raw joysticks too.
  if (axis == 1) gamepadaxis("leftx", value);
  if (axis == 2) gamepadaxis("lefty", value);
}

void Input::joystickhat(const host::Joystick* joystick, int hat, std::string_view direction) {
  if (isDropped(joystick)) return;
  std::string source = "hat:" + std::to_string(hat);
  release(source);  // a direction that stays is pressed anew
  // The horizontal letter comes first and the vertical one last: "lu" presses left and up, "u"
  // only up, and a text with none of these letters leaves the hat released.
  if (direction.starts_with('l')) sourcePress("left", source);
  if (direction.starts_with('r')) sourcePress("right", source);
  if (direction.ends_with('u')) sourcePress("up", source);
  if (direction.ends_with('d')) sourcePress("down", source);
}

void Input::refreshPads() {
  const auto& joysticks = links_.devices->joysticks();
  auto gone = [](const host::JoystickPtr& pad) { return !pad->isConnected(); };
  // The list is kept between steps and made anew when the number of joysticks changes, a listed
  // pad is gone or `joysticksChanged` dropped it. The connection test catches one pad swapped for
  // another, where the number stays the same.
  if (pads_ && pads_->joysticks == joysticks.size() && std::none_of(pads_->list.begin(), pads_->list.end(), gone)) return;
  pads_ = Pads{joysticks.size(), {}};
  for (const host::JoystickPtr& joystick : joysticks)
    if (joystick->isGamepad() && !GamepadMap::isAccelerometer(joystick.get())) pads_->list.push_back(joystick);
}

// Needs the list from `refreshPads`; one pad that holds the button is enough. For "leftstick_up" a
// "lefty" of -0.8 times the sign -1 gives 0.8, which is over 0.5 and so down.
bool Input::isPadDown(std::string_view pad) const {
  auto anyPad = [this](auto&& test) { return std::any_of(pads_->list.begin(), pads_->list.end(), test); };
  for (std::string_view trigger : TRIGGERS)
    if (pad == trigger) return anyPad([&](const host::JoystickPtr& p) { return p->axis(trigger) >= GamepadMap::TRIGGER_ON; });
  for (const auto& stick : STICK_BUTTONS)
    for (const StickButton& button : stick)
      if (pad == button.pad) return anyPad([&](const host::JoystickPtr& p) { return p->axis(button.axis) * button.sign >= STICK_ON; });
  return anyPad([&](const host::JoystickPtr& p) { return p->isDown(pad); });
}

void Input::pollPads() {
  if (!links_.devices || padPoll_.empty()) return;
  refreshPads();
  if (pads_->list.empty()) return;

  std::optional<bool> mayPress, selectHeld;  // asked at most once, and only when a button waits for the answer
  for (const PollEntry& entry : padPoll_) {
    bool down = isPadDown(entry.pad);
    const Button* button = find(entry.button);
    bool held = button && button->heldBy(entry.source);
    if (!down) {
      // Seen up once, the button may be pressed by polling again. The line below ends a hold whose
      // release event was missed.
      if (!padSuppress_.empty()) std::erase(padSuppress_, entry.pad);
      if (held) sourceRelease(entry.button, entry.source);
      continue;
    }
    if (held || std::find(padSuppress_.begin(), padSuppress_.end(), entry.pad) != padSuppress_.end()) continue;
    if (!padAction(entry.pad, shoulderGameplay).empty()) continue;
    if (!mayPress) {
      // Only new presses wait for this answer. Releases were dealt with above, so a hold still
      // ends while a mod or the controls screen has the pads or the window is minimized.
      bool claimed = captureArmed || (links_.mods && links_.mods->wantsHook(events::Hook::InputGamepad));
      mayPress = !claimed && !(links_.windowMinimized && links_.windowMinimized());
    }
    if (!*mayPress) continue;
    if (entry.chord) {
      if (!selectHeld) {
        const Button* select = find("select");
        // The entries come sorted by name, so "a" is reached before "back" and Select may not be
        // marked as held yet. Asking the pad directly closes that gap.
        selectHeld = (select && select->held) || isPadDown("back");
      }
      if (*selectHeld) continue;
    }
    // The source has the form that `gamepadpressed` uses: an event that comes late is taken for a
    // repeat, and `gamepadreleased` can end this hold.
    sourcePress(entry.button, entry.source);
  }
}

}  // namespace core
