// `Ui`: turns device events into actions.
#include <cmath>

#include "launcher/ui.hpp"

namespace launcher {

using EventKind = host::Event::Kind;

// Turns keyboard, gamepad, mouse and touch events into actions on the current controls. `handle`
// filters events on arrival and queues them; `processEvent` sorts them by device when `update`
// runs. Keys, buttons, hats and the stick go through the tables and `hold`, which acts at once and
// leaves the repeats to `update`. Mouse and touch share a single `finger_`, which ends as a tap, a
// drag or a long press. `showsFocus_`, `hover_`, `pointer_` and `byPad_` follow the device used
// last and decide what is highlighted.
struct Binding {
  std::string_view name;
  Action action;
};
// `anythingDown` polls these names too, so a key added here also prolongs the wait for release.
static constexpr Binding KEYS[] = {
    {"up", Action::Up},      {"down", Action::Down},      {"left", Action::Left},    {"right", Action::Right},    {"w", Action::Up},
    {"s", Action::Down},     {"a", Action::Left},         {"d", Action::Right},      {"return", Action::Choose},  {"space", Action::Choose},
    {"z", Action::Choose},   {"escape", Action::Back},    {"x", Action::Back},       {"backspace", Action::Back}, {"tab", Action::More},
    {"e", Action::NextPage}, {"q", Action::PreviousPage}, {"kpenter", Action::Play}, {"acback", Action::Back},
};
// Compared with the names that `mapLauncherButton` returns, not with those the device reports.
static constexpr Binding PAD[] = {
    {"dpup", Action::Up},
    {"dpdown", Action::Down},
    {"dpleft", Action::Left},
    {"dpright", Action::Right},
    {"a", Action::Choose},
    {"b", Action::Back},
    {"x", Action::More},
    {"select", Action::More},
    {"start", Action::Play},
    {"rightshoulder", Action::NextPage},
    {"leftshoulder", Action::PreviousPage},
};

template <size_t N>
static std::optional<Action> bound(const Binding (&bindings)[N], std::string_view name) {
  for (const Binding& binding : bindings)
    if (binding.name == name) return binding.action;
  return {};
}

void Ui::handle(const host::Event& event) {
  switch (event.kind) {
    case EventKind::KeyPressed:
    case EventKind::TextInput:
    case EventKind::GamepadPressed:
    case EventKind::JoystickPressed:
    case EventKind::JoystickHat:
    case EventKind::MousePressed:
    case EventKind::TouchPressed:
      // Only presses are dropped. Releases, movement and axes still pass, so the stored stick and
      // pointer state stays current.
      if (waitingForRelease_) return;
      break;
    default:
      break;
  }
  bool mouse = event.kind == EventKind::MousePressed || event.kind == EventKind::MouseReleased || event.kind == EventKind::MouseMoved;
  if (mouse && event.flag) return;  // a mouse event that duplicates a touch
  waiting_.push_back(event);
}

void Ui::processEvent(const host::Event& event) {
  switch (event.kind) {
    case EventKind::Custom:
      return pressed(event.name);
    case EventKind::KeyPressed:
      return key(event.name, event.flag);
    case EventKind::TextInput:
      return type(event.name);
    case EventKind::GamepadPressed: {
      // Polled in every `update` long after the event has gone, hence the copies. It asks for the
      // device's own button name, not the mapped one. A missing device counts as released.
      auto down = [pad = event.device, name = event.name] { return pad && pad->isDown(name); };
      return pad(links_.pads.mapLauncherButton(event.name), down);
    }
    case EventKind::GamepadAxis:
      return stick(event.name, event.value);
    case EventKind::JoystickPressed:
    case EventKind::JoystickAxis:
    case EventKind::JoystickHat: {
      const host::Joystick* joystick = event.device.get();
      if (core::GamepadMap::ignoreRawForJoystick(joystick) || core::GamepadMap::isAccelerometer(joystick)) return;
      if (event.kind == EventKind::JoystickAxis) {
        // Axis 1 is horizontal and axis 2 vertical; higher axes are ignored.
        if (event.number <= 2) stick(event.number == 1 ? "leftx" : "lefty", event.value);
        return;
      }
      if (event.kind == EventKind::JoystickHat) {
        static constexpr Binding HAT[] = {{"u", Action::Up}, {"d", Action::Down}, {"l", Action::Left}, {"r", Action::Right}};
        auto way = bound(HAT, event.name);
        // Ends as soon as the hat reports anything else, also a diagonal that still includes this
        // direction.
        if (way) hold("hat", *way, [j = event.device, n = event.number, name = event.name] { return j && j->hat(n) == name; });
        return;
      }
      auto down = [j = event.device, n = event.number] { return j && j->rawButton(n); };
      return pad(links_.pads.mapLauncherButton(links_.pads.mapRawToGamepadButton(event.number)), down);
    }
    case EventKind::MousePressed:
      if (event.number == 2) return more(at(layout.fromWindow(event.x, event.y).first, layout.fromWindow(event.x, event.y).second, false));
      // The mouse is finger -1, and `pointerMove` recognises it by the negative id.
      if (event.number == 1) pointerDown(-1, event.x, event.y, false);
      return;
    case EventKind::MouseMoved:
      return pointerMove(-1, event.x, event.y);
    case EventKind::MouseReleased:
      if (event.number == 1) {
        // Applies the final position first, so that a drop or tap happens where the button was
        // released.
        pointerMove(-1, event.x, event.y);
        pointerUp(-1);
      }
      return;
    case EventKind::TouchPressed:
      return pointerDown(event.number, event.x, event.y, true);
    case EventKind::TouchMoved:
      return pointerMove(event.number, event.x, event.y);
    case EventKind::TouchReleased:
      pointerMove(event.number, event.x, event.y);
      return pointerUp(event.number);
    case EventKind::WheelMoved:
      return wheel(event.y);
    default:
      return;
  }
}

// Asks the devices directly, since `waitForRelease` has emptied the queue. Without `events`
// nothing counts as down and the wait ends at the next update. Sticks are not considered.
bool Ui::anythingDown() const {
  if (!links_.events) return false;
  const host::Events& events = *links_.events;
  for (int button = 1; button <= 3; ++button)
    if (events.isMouseDown(button)) return true;
  for (const Binding& binding : KEYS)
    if (events.isDown(binding.name)) return true;
  for (const auto& joystick : events.joysticks())
    for (std::string_view button : {"a", "b", "x", "y", "back", "start", "leftshoulder", "rightshoulder"})
      if (joystick->isDown(button)) return true;
  return false;
}

// A key that is still down has to be pressed again afterwards, because `key` does not start
// actions from repeated key events. An open text entry is closed as well.
void Ui::release() {
  waiting_.clear();
  held_.clear();
  finger_.reset();
  stickX_ = stickY_ = 0;
  stickDirection_.reset();
  if (links_.events && sheet() == "text") links_.events->textInput(false);
  if (sheet() == "text") close();
}

void Ui::waitForRelease() {
  waiting_.clear();
  waitingForRelease_ = true;
}

// Starts an action that repeats while the key is held. A key that is already held does nothing here.
void Ui::hold(std::string name, Action action, std::function<bool()> down) {
  showsFocus_ = true;
  hover_ = pointer_ = false;
  // `pointerMove` measures from here whether the mouse has really been moved since the key was
  // used.
  restX_ = mouseX_;
  restY_ = mouseY_;
  // The action is compared too, so a stick that swings from left to up starts a new action under
  // the same name.
  for (const Held& held : held_)
    if (held.name == name && held.action == action) return;
  // Stored before acting: if a callback calls `release`, this entry is cleared with the others
  // instead of being added afterwards. The first repeat comes after 0.35 seconds, later ones every
  // 0.09.
  held_.push_back({std::move(name), action, std::move(down), 0.35});
  act(action);
}

void Ui::key(const std::string& name, bool repeated) {
  byPad_ = false;
  auto down = [events = links_.events, name] { return events && events->isDown(name); };
  if (sheet() == "text") {  // letters arrive as text events
    if (name == "backspace" && !entry_.text.empty()) {
      // Removes a whole UTF-8 character by going back over its continuation bytes. For "é", stored
      // as C3 A9, it starts at A9, stops at C3 and cuts both. Repeated key events delete too, as
      // they are only rejected further down.
      size_t last = entry_.text.size() - 1;
      while (last > 0 && (uint8_t(entry_.text[last]) & 0xC0) == 0x80) --last;
      entry_.text.resize(last);
      stale_ = true;
    }
    // These keys produce text or edit it here, so "x" must not also mean Back. Return, escape and
    // the arrows continue to the bindings.
    if (name.size() == 1 || name == "backspace" || name == "space" || name == "tab") return;
  }
  // The prefix separates the key "a" from the gamepad button "a" in `held_`.
  if (auto action = bound(KEYS, name); action && !repeated) hold("key " + name, *action, down);
}

// Adds whole UTF-8 characters up to a length of 64 and skips control characters. With 63 present,
// "éa" adds only "é". The focus then goes to the confirming control, so that Return finishes the
// entry.
void Ui::type(std::string_view text) {
  if (sheet() != "text") return;
  size_t letters = size_t(std::count_if(entry_.text.begin(), entry_.text.end(), [](char c) { return (uint8_t(c) & 0xC0) != 0x80; }));
  for (size_t at = 0; at < text.size();) {
    size_t end = at + 1;
    while (end < text.size() && (uint8_t(text[end]) & 0xC0) == 0x80) ++end;
    bool control = uint8_t(text[at]) < 32 || text[at] == 127;
    if (!control && letters < 64) {
      entry_.text += text.substr(at, end - at);
      ++letters;
    }
    at = end;
  }
  focus_ = "sheet:ok";
  stale_ = true;
}

void Ui::pad(std::string_view button, std::function<bool()> down) {
  auto action = bound(PAD, button);
  if (!action) return;
  byPad_ = true;
  // The button taps what is under the pointer, with the tolerance of a touch, and does not repeat.
  // Other bound buttons go through `hold`, which hides the pointer.
  if (pointer_ && *action == Action::Choose) {
    float x = mouseX_, y = mouseY_;
    if (const Control* control = at(x, y, true)) tap(*control, x);
    return;
  }
  hold("pad " + std::string(button), *action, std::move(down));
}

void Ui::stick(std::string_view axis, double value) {
  if (axis != "leftx" && axis != "lefty") return;
  (axis == "leftx" ? stickX_ : stickY_) = float(value);
  // Here the values are only stored; `stepPointer` moves by them in each update.
  if (links_.padNavigation == "pointer") return;
  float x = std::abs(stickX_), y = std::abs(stickY_), most = std::max(x, y);
  // Two thresholds stop a trembling stick from acting repeatedly. At 0.6 a direction starts, at
  // 0.45 it continues, at 0.3 it ends, and the next start needs 0.55 again.
  if (most < 0.35f) return stickDirection_.reset();
  if (most < 0.55f) return;
  Action way = x > y ? (stickX_ < 0 ? Action::Left : Action::Right) : (stickY_ < 0 ? Action::Up : Action::Down);
  if (stickDirection_ == way) return;
  stickDirection_ = way;
  byPad_ = true;
  // Counts as held until the stick returns to the middle or takes another direction.
  hold("stick", way, [this, way] { return stickDirection_ == way; });
}

void Ui::stepPointer(double dt) {
  if (links_.padNavigation != "pointer" || std::max(std::abs(stickX_), std::abs(stickY_)) < 0.2f) return;
  // Full deflection moves 500 window units per second: with `dt` 0.016 and `u` 2, 4 layout units
  // per update.
  float reach = 500 * float(dt) / layout.u;
  mouseX_ = std::clamp(mouseX_ + stickX_ * reach, 0.f, layout.width);
  mouseY_ = std::clamp(mouseY_ + stickY_ * reach, 0.f, layout.height);
  pointer_ = byPad_ = stale_ = true;
}

// For touch, small controls also respond in an area around them.
const Control* Ui::at(float x, float y, bool touch) const {
  const Control* best = nullptr;
  float least = 1e9f;
  for (const Control& c : view().controls) {
    if (c.list >= 0) {
      // The hidden part of a row that is cut off by its list cannot be hit.
      const Rect& list = view().lists[size_t(c.list)].view;
      if (y < list.y || y >= list.y + list.h) continue;
    }
    float width = touch ? std::max(c.box.w, 40 / layout.u) : c.box.w, height = touch ? std::max(c.box.h, 40 / layout.u) : c.box.h;
    float dx = std::abs(x - c.box.x - c.box.w / 2), dy = std::abs(y - c.box.y - c.box.h / 2);
    if (dx > width / 2 || dy > height / 2) continue;
    // Zero inside the control's real box, so a direct hit beats a neighbour's enlarged area. At
    // `u` = 2, a control 12 wide responds up to 4 units beyond each side.
    float outside = std::max({dx - c.box.w / 2, dy - c.box.h / 2, 0.f});
    if (outside < least) {
      least = outside;
      best = &c;
    }
  }
  return best;
}

// Remembers what was touched; the action follows on release, drag or long press. Further fingers
// are ignored until this one is lifted.
void Ui::pointerDown(int id, double windowX, double windowY, bool touch) {
  if (finger_) return;
  auto [x, y] = layout.fromWindow(windowX, windowY);
  mouseX_ = x;
  mouseY_ = y;
  showsFocus_ = byPad_ = pointer_ = false;
  hover_ = !touch;
  finger_ = {id, touch, x, y, x, y};
  if (const Control* control = at(x, y, touch)) {
    // Kept as an id, because the controls may be rebuilt before the finger is lifted.
    finger_->control = control->id;
    finger_->gripX = x - control->box.x - control->box.w / 2;
    finger_->gripY = y - control->box.y - control->box.h / 2;
  }
  const auto& lists = view().lists;
  auto inside = [&, x = x, y = y](const Rect& r) { return x >= r.x && x < r.x + r.w && y >= r.y && y < r.y + r.h; };
  // A list counts only if it has something to scroll; otherwise the touch may turn the shelf.
  for (size_t i = 0; i < lists.size(); ++i)
    if (inside(lists[i].view) && lists[i].length > lists[i].view.h) finger_->list = int(i);
  finger_->sideways = finger_->list < 0 && view().drag.move && inside(view().drag.area);
  // Touching a list that is still running stops it.
  if (finger_->list >= 0) scrolls_[lists[size_t(finger_->list)].id].speed = 0;
  stale_ = true;
}

void Ui::pointerMove(int id, double windowX, double windowY) {
  auto [x, y] = layout.fromWindow(windowX, windowY);
  if (id < 0) {
    mouseX_ = x;
    mouseY_ = y;
  }
  if (!finger_) {
    // Ignore a resting or trembling mouse while keys are used.
    if (mouseIgnoredFor_ > 0) {
      restX_ = x;
      restY_ = y;
    }
    // After key use the mouse must move 4 window units from its resting place before it takes the
    // focus.
    if (id >= 0 || mouseIgnoredFor_ > 0 || (showsFocus_ && std::hypot(x - restX_, y - restY_) * layout.u < 4)) return;
    const Control* control = at(x, y, false);
    if (!control || control->style == Control::Style::Card || (hover_ && control->id == focus_)) return;
    focus_ = control->id;
    hover_ = true;
    showsFocus_ = pointer_ = false;
    stale_ = true;
    return;
  }
  Finger& f = *finger_;
  if (f.id != id) return;
  float dx = x - f.x, dy = y - f.y;
  f.x = x;
  f.y = y;
  // Less than 10 window units is still a tap. The position was updated above, so a starting drag
  // moves the list by the latest movement alone and does not jump by the whole distance.
  if (!f.dragging && std::hypot(x - f.startX, y - f.startY) * layout.u < 10) return;
  stale_ |= !f.dragging;
  f.dragging = true;
  if (const Control* control = view().find(f.control); control && control->moveTo && control->enabled) {
    carried_.clear();
    focus_ = control->id;
    stale_ = true;
    auto moveTo = control->moveTo;
    // Passes the new centre. A control centred at 120 and gripped at 125 moves to 140 when the
    // finger reaches 145.
    return moveTo(x - f.gripX, y - f.gripY);
  }
  // `stepFingers` lets this sum fade at a rate of 12 per second, so at a steady 600 units per
  // second it settles near 50. Multiplying by 12 gives the speed back.
  f.speed += (f.sideways ? dx : dy);
  if (f.list >= 0 && size_t(f.list) < view().lists.size()) scrollBy(f.list, -dy);
  if (f.sideways && view().drag.move) {
    view().drag.move(dx);
    stale_ = true;
  }
}

void Ui::pointerUp(int id) {
  if (!finger_ || finger_->id != id) return;
  // Copied and cleared first, so that callbacks find no finger down.
  Finger f = *finger_;
  finger_.reset();
  stale_ = true;
  if (f.dragging) {
    if (const Control* control = view().find(f.control); control && control->drop && control->enabled)
      if (auto drop = control->drop) return drop(f.x - f.gripX, f.y - f.gripY);
    if (f.sideways && view().drag.end) view().drag.end(f.speed * 12);
    // Negative because the content moves against the scroll position: a finger moving up scrolls
    // down.
    if (f.list >= 0 && size_t(f.list) < view().lists.size()) scrolls_[view().lists[size_t(f.list)].id].speed = -f.speed;
    return;
  }
  const Control* control = at(f.x, f.y, f.touch);
  // A tap needs the same control at press and release. A press beside the sheet that touched no
  // control closes the sheet.
  if (control && control->id == f.control) return tap(*control, f.x);
  bool beside = f.x < sheetBox_.x || f.y < sheetBox_.y || f.x > sheetBox_.x + sheetBox_.w || f.y > sheetBox_.y + sheetBox_.h;
  if (!sheets_.empty() && beside && f.control.empty()) dismiss();
}

void Ui::tap(const Control& control, float x) {
  const Rect& box = control.box;
  if (control.style != Control::Style::Card) focus_ = control.id;
  bool row = control.style == Control::Style::Row;
  // The right end of a row with a menu opens that menu instead of choosing the row.
  if (row && control.more && x > box.x + box.w - (layout.small() ? 20 : 30)) return more(&control);
  // The arrows on both sides of a value, at the position where `show` draws them.
  Type value = layout.rowType();
  value.size -= 1;
  value.bold = true;
  float right = box.x + box.w - (layout.small() ? 10 : 16),
        width = std::min(paint_.width("‹ " + control.value + " ›", value), box.w * 0.6f);
  // In a box from 0 to 300 with a value 80 wide, on a large layout, taps from 194 change the
  // value: down before 244, up from there. Without a label the whole box counts.
  float from = control.text.empty() ? box.x : right - width - 10, middle = control.text.empty() ? box.x + box.w / 2 : right - width / 2;
  if (control.mark == Control::Mark::Choice && x >= from && control.step && control.enabled) {
    auto step = control.step;
    stale_ = true;
    return step(x < middle ? -1 : 1);
  }
  choose(control);
}

// Scrolls the list under the mouse. If the page has no shelf, the first list scrolls wherever the
// mouse is; otherwise each event turns the shelf by one, however large the step.
void Ui::wheel(double steps) {
  const auto& lists = view().lists;
  for (size_t i = 0; i < lists.size(); ++i) {
    const Rect& r = lists[i].view;
    bool inside = mouseX_ >= r.x && mouseX_ < r.x + r.w && mouseY_ >= r.y && mouseY_ < r.y + r.h;
    if (inside || !view().wheel) return scrollBy(int(i), float(-steps) * layout.rowHeight());
  }
  if (view().wheel && steps != 0) {
    view().wheel(steps > 0 ? -1 : 1);
    stale_ = true;
  }
}

// Measures the finger's recent speed; a swiped list keeps scrolling and slows down.
bool Ui::stepFingers(double dt) {
  // The exponential makes the fading independent of the frame rate; at 60 updates per second the
  // factor is about 0.82.
  float decay = std::exp(-float(dt) * 12);
  bool moved = false;
  if (finger_) {
    Finger& f = *finger_;
    f.age += dt;
    f.speed *= decay;
    if (f.touch && !f.dragging && f.age >= 0.5) {
      rebuildIfStale();
      if (const Control* control = view().find(f.control); control && control->more) {
        // This clears `finger_`, so `f` must not be used after it.
        more(control);
        moved = true;
      }
    }
  }
  for (auto& [id, scroll] : scrolls_) {
    if (std::abs(scroll.speed) < 0.5f) continue;
    // Stops at the top here; `rebuildIfStale` stops it at the bottom, where the length is known. A
    // swipe released at 50 starts at 600 units per second and runs on for about 150 units.
    scroll.at.set(std::max(scroll.at.at() + scroll.speed * float(dt) * 12, 0.f));
    scroll.speed *= std::exp(-float(dt) * 4);
    stale_ = moved = true;
  }
  return moved;
}

}  // namespace launcher
