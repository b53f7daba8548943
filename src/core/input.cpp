/*
 * Presses and releases of keys, pads and the overlay end in `sourcePress` and `sourceRelease`,
 * which keep the sources that hold each button and put new presses into `pressQueue`. `step` turns
 * that queue into edges and copies edges and holds along the aliases; `isDown` and `wasPressed`
 * read the result. So an edge shows only after the next `step`, while a hold from a source shows
 * at once. The constructor runs `init`, as events find their buttons through the binding tables
 * that it fills.
 */
#include "core/input.hpp"

#include "host/events.hpp"

namespace core {

// The length 7 stands in the class's declaration too, so an added operation changes both.
constexpr Operation Input::OPERATIONS[7] = {
    {"wasPressed", [](Args a) { return Results(self<Input>(a).wasPressed(argument(a, 1).text())); }},
    {"isDown", [](Args a) { return Results(self<Input>(a).isDown(argument(a, 1).text())); }},
    {"reset", [](Args a) { self<Input>(a).reset(); }},
    {"step", [](Args a) { self<Input>(a).step(); }},
    {"sourcePress", [](Args a) { self<Input>(a).sourcePress(argument(a, 1).text(), argument(a, 2).text()); }},
    {"sourceRelease", [](Args a) { self<Input>(a).sourceRelease(argument(a, 1).text(), argument(a, 2).text()); }},
    {"setButtonAlias", [](Args a) { self<Input>(a).setButtonAlias(argument(a, 1).text(), argument(a, 2).text()); }},
};
FIELDS(Input, pressQueue)

static constexpr int SOFT_RESET_FRAMES = 16;

// Members start in the order of their declaration: `pressQueue` gets its table before `queue_`
// takes the same one, and `gamepads` reads `nx` before `links` is moved from.
Input::Input(InputLinks links) : pressQueue(table()), gamepads{links.nx}, links_(std::move(links)), queue_(pressQueue) { init(); }

void Input::init(bool shoulders) {
  shoulderGameplay = shoulders;
  // Bindings come first, because `reset` copies its waiting list from the `padPoll_` that is built
  // here.
  applyBindings();
  reset();
}

void Input::reset() {
  buttons_.clear();
  pressQueue = queue_;
  queue_->clear();
  left_ = right_ = {};
  std::fill(std::begin(triggersHeld_), std::end(triggersHeld_), false);
  disarmCapture();
  aliases_.clear();
  pads_.reset();
  // Without this list the next poll would press a button that is still down. A name leaves it when
  // `pollPads` sees the button up or `gamepadpressed` brings a new press.
  padSuppress_.clear();
  for (const PollEntry& entry : padPoll_) padSuppress_.push_back(entry.pad);
}

const Input::Button* Input::find(std::string_view name) const {
  for (const Button& button : buttons_)
    if (button.name == name) return &button;
  return nullptr;
}

// The reference points into a vector: a call that adds another name may move the buttons, so don't
// keep it across one.
Input::Button& Input::button(std::string_view name) {
  if (const Button* there = find(name)) return const_cast<Button&>(*there);
  buttons_.emplace_back().name = name;
  return buttons_.back();
}

void Input::sourcePress(std::string_view name, std::string_view source) {
  Button& pressed = button(name);
  // `touched` tells `step` that a source made this press. A second source of a held button still
  // gives a new edge: with "z" down, "return" presses "a" once more.
  pressed.touched = pressed.held = true;
  if (pressed.heldBy(source)) return;  // a key that repeats
  pressed.sources.emplace_back(source);
  if (!pressQueue) pressQueue = queue_;
  pressQueue->append(name);
}

void Input::sourceRelease(std::string_view name, std::string_view source) {
  Button& released = button(name);
  std::erase(released.sources, source);
  // This also ends a hold that has no source, such as one from a driver's queue entry.
  if (released.sources.empty()) released.held = false;
}

void Input::release(std::string_view source) {
  for (Button& button : buttons_)
    if (button.heldBy(source)) sourceRelease(button.name, source);
}

void Input::step() {
  // Polling goes first, so that its presses are in the queue for this very step.
  pollPads();
  for (Button& button : buttons_) button.pressed = button.aliased = false;

  // A caller may have put a table of its own in the queue's place: it is read and left as it is.
  Ref<Table> queue = std::exchange(pressQueue, queue_);
  // Say "a" was pressed and released since the last step: it is queued, touched and no longer
  // held, so it becomes an edge only. An "a" that a driver appended is untouched, so it is held as
  // well, until a release or `reset`.
  for (size_t i = 1, count = queue ? queue->length() : 0; i <= count; ++i) {
    Value name = queue->get(double(i));
    if (!name.isText()) continue;
    Button& pressed = button(name.text());
    pressed.pressed = true;
    if (!pressed.touched) pressed.held = true;
  }
  queue_->clear();
  for (Button& button : buttons_) button.touched = !button.sources.empty();

  for (const auto& [from, to] : aliases_) {
    const Button* source = find(from);
    if (!source) continue;
    // Copied out first, because `button(to)` may add a button and leave `source` pointing at old
    // storage. A hold passes along one alias only, since `held` is read here and `aliased` is not.
    bool pressed = source->pressed, held = source->held;
    if (!pressed && !held) continue;
    Button& target = button(to);
    target.pressed |= pressed;
    target.aliased |= held;
  }
}

bool Input::isDown(std::string_view name) const {
  const Button* button = find(name);
  return button && (button->held || button->aliased);
}

bool Input::wasPressed(std::string_view name) const {
  const Button* button = find(name);
  return button && button->pressed;
}

bool Input::isTouchDown(std::string_view name) const {
  const Button* button = find(name);
  return button && button->heldBy("touch:" + button->name);
}

bool Input::softResetHeld() const {
  auto held = [this](std::string_view name) {
    const Button* button = find(name);
    return button && button->held;
  };
  // A button that is down only through an alias doesn't count here.
  return held("a") && held("b") && held("start") && held("select") && !held("up") && !held("down") && !held("left") && !held("right");
}

bool Input::softResetStep() {
  // One step without the combination starts the count again. After the 16th it restarts from 0, so
  // holding on gives true again at the 32nd.
  softResetFrames_ = softResetHeld() ? softResetFrames_ + 1 : 0;
  if (softResetFrames_ < SOFT_RESET_FRAMES) return false;
  softResetFrames_ = 0;
  return true;
}

void Input::keypressed(std::string_view key) {
  capture("key", true, key);
  if (auto bound = keyBindings.find(key); bound != keyBindings.end()) sourcePress(bound->second, "key:" + std::string(key));
}

void Input::keyreleased(std::string_view key) {
  capture("key", false, key);
  std::string source = "key:" + std::string(key);
  // By source first, since the key may have had another binding when it went down. The look-up
  // below still does something when the key holds nothing: it can end a driver's hold on the bound
  // button.
  release(source);
  if (auto bound = keyBindings.find(key); bound != keyBindings.end()) sourceRelease(bound->second, source);
}

void Input::overlayPressed(std::string_view name) {
  capture("touch", true, name);
  sourcePress(name, "touch:" + std::string(name));
}

void Input::overlayReleased(std::string_view name) {
  capture("touch", false, name);
  sourceRelease(name, "touch:" + std::string(name));
}

void Input::setButtonAlias(std::string_view name, std::string_view target) {
  auto at = std::find_if(aliases_.begin(), aliases_.end(), [&](const auto& alias) { return alias.first == name; });
  if (at == aliases_.end()) {
    if (!target.empty()) aliases_.emplace_back(name, target);
  } else if (target.empty()) {
    aliases_.erase(at);
  } else if (at->second != target) {
    at->second = target;
  }
}

void Input::reconcile() {
  if (!links_.devices) return;
  for (const auto& [key, name] : keyBindings)
    if (links_.devices->isDown(key)) sourcePress(name, "key:" + key);

  for (const host::JoystickPtr& joystick : links_.devices->joysticks()) {
    if (GamepadMap::isAccelerometer(joystick.get())) continue;
    if (joystick->isGamepad()) {
      for (const auto& [pad, name] : padBindings)
        if (joystick->isDown(pad) && padAction(pad, shoulderGameplay).empty()) sourcePress(name, "pad:" + pad);
      // Current axis values take the path of events. After a `reset` the sticks and triggers count
      // as at rest, so one that is already tilted or pulled gives its press here.
      for (const char* axis : {"leftx", "lefty", "rightx", "righty", "triggerleft", "triggerright"})
        gamepadaxis(axis, joystick->axis(axis));
      continue;
    }
    for (const auto& [number, name] : joyBindings)
      if (joystick->rawButton(number)) sourcePress(name, "joy:" + std::to_string(number));
    for (int axis : {1, 2}) joystickaxis(joystick.get(), axis, joystick->rawAxis(axis));
    for (int hat = 1; hat <= joystick->hatCount(); ++hat) joystickhat(joystick.get(), hat, joystick->hat(hat));
  }
}

void Input::armCapture() {
  captureArmed = true;
  captured_.clear();
}

void Input::disarmCapture() {
  captureArmed = false;
  captured_.clear();
}

std::vector<Input::CaptureEvent> Input::takeCaptureEvents() { return std::exchange(captured_, {}); }

std::string Input::hotkeyKey(std::string_view key) const {
  auto isDigit = [](std::string_view text) { return text.size() == 1 && text[0] >= '0' && text[0] <= '9'; };
  // A bound key comes before the keypad rule: "kp5" gives "5", but stays "kp5" once the player has
  // bound it.
  if (isDigit(key) || keyBindings.contains(key)) return std::string(key);
  if (key.starts_with("kp") && isDigit(key.substr(2))) return std::string(key.substr(2));
  std::string scancode = links_.devices ? links_.devices->scancodeOf(key) : "";
  return isDigit(scancode) ? scancode : std::string(key);
}

}  // namespace core
