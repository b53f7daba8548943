// What touches do. A skin's action may release all touches or end the game while the touch that caused it is still being handled.
#include <algorithm>
#include <cmath>

#include "base/guard.hpp"
#include "core/input.hpp"
#include "host/events.hpp"
#include "touch/touch_controls.hpp"

namespace touch {

// --- what lies under a point

static bool inCircle(const PadZone& zone, double slop, double x, double y) {
  // Slop stretches the radius: a width of 60 with slop 1.3 reaches 39 from the centre instead of
  // 30.
  return std::hypot(x - zone.cx, y - zone.cy) <= 0.5 * zone.w * slop;
}
static bool inBox(const PadZone& zone, double slop, double x, double y) {
  // Uses height(), so a flat plate keeps its shape: 80 by 40 with slop 1.25 reaches 54 sideways
  // and 27 up or down.
  return std::abs(x - zone.cx) <= 0.54 * zone.w * slop && std::abs(y - zone.cy) <= 0.54 * zone.height() * slop;
}
static bool inPad(const PadZone& zone, double x, double y) {
  // A square that reaches 0.15 of the width past the edge on each side, corners included.
  return std::abs(x - zone.cx) <= 0.65 * zone.w && std::abs(y - zone.cy) <= 0.65 * zone.w;
}

static constexpr double HOTBAR_SLOP = 1.4;
// The small buttons get the largest share of extra room, the wide shoulders the smallest.
static double slopOf(PadControl control) {
  const bool small = control == START || control == SELECT, shoulder = control == SHOULDER_L || control == SHOULDER_R;
  return small ? 1.4 : shoulder ? 1.25 : 1.3;
}

// Only looks and changes no state; an empty result means that nothing is there.
TouchControls::Hit TouchControls::hitTest(double x, double y) {
  if (const SkinPage* page = links_.skins.page()) {
    const SkinBox surface = links_.skins.surface();
    // Backwards, because drawSkin paints in list order: where controls overlap, the last one is on
    // top and must win.
    for (size_t i = page->controls.size(); i-- > 0;)
      if (hits(*page, page->controls[i], surface, x, y)) return {page->controls[i].spec, &page->controls[i]};
    return {};
  }
  const PadLayout& zones = layout();
  if (hotbarShown() && inCircle(zones[HOTBAR], HOTBAR_SLOP, x, y)) return {CONTROLS[HOTBAR]};
  for (PadControl control : buttons()) {
    const PadZone& zone = zones[control];
    if (inCircle(zone, slopOf(control), x, y) || (zone.h > 0 && inBox(zone, slopOf(control), x, y))) return {CONTROLS[control]};
  }
  // The cross comes last, so a button whose area overlaps its square takes the point.
  return {inPad(zones[DPAD], x, y) ? CONTROLS[DPAD] : std::string_view()};
}

// Gives a point in the coordinates of the layout or skin surface, not the fractions that stored
// places use. With a skin, only a control bound to exactly this one button counts, so diagonals
// are passed over.
std::optional<PadPlace> TouchControls::placeOf(std::string_view button) {
  if (const SkinPage* page = links_.skins.page()) {
    for (const SkinControl& control : page->controls) {
      if (control.buttons.size() != 1 || control.buttons[0] != button) continue;
      const ControlGeometry at = controlGeometry(*page, control, links_.skins.surface());
      // Sector controls share one centre, so the point moves 0.6 of the way out along the sector's
      // middle. Sector 3 is at 90 degrees, which is straight down because y grows downwards.
      // Sector 0 means no sector and stays at the centre.
      const double way = (control.sector - 1) * SECTOR_SPAN, out = control.sector ? 0.6 : 0;
      return PadPlace{at.x + out * at.rangeX * std::cos(way), at.y + out * at.rangeY * std::sin(way)};
    }
    return {};
  }
  const PadLayout& zones = layout();
  const PadZone& cross = zones[DPAD];
  // The middle of an arm lies a third of the width out: 40 from the centre on a cross 120 wide.
  const double third = cross.w / 3;
  if (button == "up" || button == "down") return PadPlace{cross.cx, cross.cy + (button == "up" ? -third : third)};
  if (button == "left" || button == "right") return PadPlace{cross.cx + (button == "left" ? -third : third), cross.cy};
  for (PadControl control : buttons())
    if (CONTROLS[control] == button) return PadPlace{zones[control].cx, zones[control].cy};
  return {};
}

// Gives one direction and no diagonals. On a pad 100 wide, offsets under 16 on both axes count as
// rest; 30 right and 30 down is a tie, which goes to "right".
static std::string_view directionAt(const PadZone& pad, double x, double y) {
  const double dx = x - pad.cx, dy = y - pad.cy, still = 0.16 * pad.w;
  if (std::abs(dx) < still && std::abs(dy) < still) return {};  // a resting thumb
  if (std::abs(dx) >= std::abs(dy)) return dx > 0 ? "right" : "left";
  return dy > 0 ? "down" : "up";
}

// --- buttons: the first owner presses, the last one releases

template <class Counts>
static auto counted(Counts& counts, std::string_view name) {
  return std::find_if(counts.begin(), counts.end(), [&](const auto& count) { return count.name == name; });
}

// True only for the first owner. With two fingers on A the input hears one press; the first
// release lowers the count to 1 and the second reports the release.
bool TouchControls::press(std::string_view button) {
  if (auto at = counted(held_, button); at != held_.end()) {
    ++at->owners;
    return false;
  }
  held_.push_back({button, 1});
  links_.input.overlayPressed(button);
  buzz();
  return true;
}

void TouchControls::release(std::string_view button) {
  auto at = counted(held_, button);
  // A name without a count is ignored, which is what happens when `reset` has emptied the list in
  // the meantime.
  if (at == held_.end() || --at->owners > 0) return;
  held_.erase(at);
  links_.input.overlayReleased(button);
}

// Lets go of the old direction before pressing the new one, so a single finger does not hold two
// at once. Moves within the same direction do nothing.
void TouchControls::point(Finger& finger, double x, double y) {
  std::string_view direction = directionAt(layout()[DPAD], x, y);
  if (direction == finger.button) return;
  if (!finger.button.empty()) release(finger.button);
  finger.button = direction;
  if (!direction.empty()) press(direction);
}

void TouchControls::key(std::string_view name, bool pressed) {
  if (links_.events) links_.events->keyEvent(name, pressed);
}

// --- touches

TouchControls::Finger* TouchControls::finger(int id) {
  auto at = std::find_if(fingers_.begin(), fingers_.end(), [&](const Finger& f) { return f.id == id; });
  return at == fingers_.end() ? nullptr : &*at;
}

// True means that the pad took the touch. Open hotbar cells are tried before the toggle, then the
// buttons, then the cross, so earlier ones win where areas overlap.
bool TouchControls::touchpressed(int id, double x, double y) {
  if (gestures()) return links_.watch->touchpressed(id, x, y);
  if (preview_ || !playing_ || !active_ || !enabled || !(links_.skins.active || art_.loaded())) return false;
  if (std::exchange(controllerHidden_, false)) return false;  // this touch only shows the pad again
  touchreleased(id, x, y);                                    // the end of the last touch with this id got lost
  using On = Finger::On;
  if (links_.skins.active) {
    auto wanted = skinHits(nullptr, x, y);
    if (wanted.empty()) return false;
    // The finger has to be stored before `hold`, which finds it by id. It shares ownership of the
    // skin because its `held` list points at controls inside that skin.
    take({.on = On::Skin, .id = id, .skin = links_.skins.active});
    hold(id, wanted);
    return true;
  }
  const PadLayout& zones = layout();
  if (hotbarShown()) {
    if (auto cell = hotbarCellAt(x, y)) {
      take({.on = On::Cell, .id = id, .cell = *cell});
      key(hotbarStrip()[*cell].key, true);
      buzz();
      return true;
    }
    if (inCircle(zones[HOTBAR], HOTBAR_SLOP, x, y)) {
      // The toggle acts on the press. Its finger carries no button or cell, so lifting it just
      // removes it and the strip stays as it is.
      hotbarOpen_ = !hotbarOpen_;
      take({.on = On::Toggle, .id = id});
      buzz();
      return true;
    }
  }
  for (PadControl control : buttons()) {
    if (!inCircle(zones[control], slopOf(control), x, y)) continue;
    take({.on = On::Button, .id = id, .button = CONTROLS[control]});
    press(CONTROLS[control]);
    return true;
  }
  // A second finger on the cross is refused; otherwise two thumbs could hold opposite directions.
  const bool owned = std::any_of(fingers_.begin(), fingers_.end(), [](const Finger& f) { return f.on == On::Pad; });
  if (owned || !inPad(zones[DPAD], x, y)) return false;
  take({.on = On::Pad, .id = id});
  point(fingers_.back(), x, y);
  return true;
}

// Fingers on a button, a cell or the toggle ignore movement and keep what they hold until lifted.
void TouchControls::touchmoved(int id, double x, double y) {
  if (gestures()) return links_.watch->touchmoved(id, x, y);
  Finger* moved = preview_ ? nullptr : finger(id);
  if (!moved) return;
  if (moved->on == Finger::On::Skin) return hold(id, skinHits(moved, x, y));  // the finger may be removed during the call
  if (moved->on == Finger::On::Pad) point(*moved, x, y);
}

void TouchControls::touchreleased(int id, double x, double y) {
  if (gestures()) return links_.watch->touchreleased(id, x, y);
  const Finger* lifted = preview_ ? nullptr : finger(id);
  if (!lifted) return;
  // The copy is taken and the finger removed before anything is released, because an action may
  // call `reset`, which would release the same controls again. The copy also keeps the skin alive
  // for the pointers in `held`.
  const Finger last = *lifted;
  fingers_.erase(fingers_.begin() + (lifted - fingers_.data()));
  for (const SkinControl* control : last.held) leave(*control);
  if (last.on == Finger::On::Cell) key(hotbarStrip()[last.cell].key, false);
  if (!last.button.empty()) release(last.button);
}

// Lets go of everything at once. The raised counter tells `hold` and `enter`, which may be running
// further up the stack, that their finger is gone.
void TouchControls::reset() {
  if (links_.watch) links_.watch->reset();
  ++resets_;
  // Each list is emptied first: a release may call this again.
  for (const Finger& last : std::exchange(fingers_, {})) {
    for (const SkinControl* control : last.held) leave(*control);
    if (last.on == Finger::On::Cell) key(hotbarStrip()[last.cell].key, false);
  }
  for (const Count& action : std::exchange(actions_, {})) tell(action.name, false);
  // Covers the buttons of plain fingers and of the cross, which the loop over the fingers leaves
  // to this step.
  for (const Count& button : std::exchange(held_, {})) links_.input.overlayReleased(button.name);
  hotbarOpen_ = false;
}

// --- with a controller in use the pad on the screen hides

void TouchControls::noteGamepad() {
  if (links_.watch || !active_ || !enabled || controllerHidden_) return;
  // Set before the reset, so a repeated or nested call returns at the first test.
  controllerHidden_ = true;
  reset();
}

// The pad comes back once no connected stick is left, accelerometers not counted, or when there
// are no events to ask.
void TouchControls::joystickremoved() {
  reset();
  auto plays = [](const host::JoystickPtr& stick) { return stick->isConnected() && !core::GamepadMap::isAccelerometer(stick.get()); };
  if (!links_.events || std::ranges::none_of(links_.events->joysticks(), plays)) controllerHidden_ = false;
}

// --- skins: a finger holds every control under it, and slides from one to the next

static bool turnsPage(const SkinControl& control) {
  // Compares with the action names that setBind stores, hence "overlay_prev" and not the skin
  // file's "overlay_previous".
  return std::ranges::any_of(control.hotkeys, [](std::string_view action) { return action == "overlay_next" || action == "overlay_prev"; });
}

std::vector<const SkinControl*> TouchControls::skinHits(const Finger* finger, double x, double y) {
  std::vector<const SkinControl*> found;
  const SkinPage* page = links_.skins.page();
  if (!page) return found;
  const SkinBox surface = links_.skins.surface();
  for (const SkinControl& control : page->controls) {
    // A finger that has turned the page cannot turn it again until it is lifted. Without this, a
    // page button at the same spot on the new page would fire on the next move.
    if (control.decorative || (finger && finger->turned && turnsPage(control))) continue;
    const bool held = finger && std::ranges::find(finger->held, &control) != finger->held.end();
    if (hits(*page, control, surface, x, y, held)) found.push_back(&control);
  }
  return found;
}

// Brings the finger's controls in line with `wanted`: first it leaves those no longer under it,
// then it enters the new ones. The finger must exist at the start. It is looked up by id again
// after actions, since they may change the list of fingers.
void TouchControls::hold(int id, const std::vector<const SkinControl*>& wanted) {
  const int resets = resets_;
  const std::shared_ptr<Skin> alive = finger(id)->skin;  // an action may select another skin
  // Walks over a copy, as the loop erases from the finger's own list.
  for (const SkinControl* control : std::vector(finger(id)->held)) {
    if (std::ranges::find(wanted, control) != wanted.end()) continue;
    std::erase(finger(id)->held, control);
    leave(*control);
    // After a reset the lookup by id would find nothing, and `reset` has already left the
    // remaining controls.
    if (resets != resets_) return;
  }
  bool turned = false;
  for (const SkinControl* control : wanted) {
    auto& held = finger(id)->held;
    if (std::ranges::find(held, control) != held.end()) continue;
    held.push_back(control);  // before any action runs, so that `reset` finds it
    turned |= enter(*control);
    if (resets != resets_) return;
  }
  // After a page turn the held controls belong to the page just left, so all are released at once
  // instead of staying down until the finger lifts.
  if (!turned) return;
  finger(id)->turned = true;
  for (const SkinControl* control : std::exchange(finger(id)->held, {})) leave(*control);
}

// Buttons and keys come before the actions, since an action may reset everything. Once that has
// happened the remaining actions are dropped, as nobody would release them.
bool TouchControls::enter(const SkinControl& control) {
  const int resets = resets_;
  bool pressed = false, turned = false;
  for (std::string_view button : control.buttons) pressed |= press(button);
  for (const std::string& name : control.keys) key(name, true);
  for (std::string_view action : control.hotkeys) {
    if (resets == resets_) turned |= fire(action, true, control);
  }
  // `press` already buzzes for a first owner; this covers controls with keys or actions where no
  // button was newly pressed, so there is one buzz and not two.
  if (!pressed && (!control.keys.empty() || !control.hotkeys.empty())) buzz();
  return turned;
}

void TouchControls::leave(const SkinControl& control) {
  for (std::string_view button : control.buttons) release(button);
  for (const std::string& name : control.keys) key(name, false);
  for (std::string_view action : control.hotkeys) fire(action, false, control);
}

// Returns true only when a page was turned. That happens on the press and is not counted; other
// actions are counted by owner like buttons, so the handler hears the first press and the last
// release.
bool TouchControls::fire(std::string_view action, bool pressed, const SkinControl& control) {
  if (action == "overlay_next" || action == "overlay_prev") {
    if (!pressed) return false;
    if (action == "overlay_next")
      links_.skins.nextPage(control.nextTarget);
    else
      links_.skins.setPage(double(links_.skins.pageIndex - 1));
    return true;
  }
  auto at = counted(actions_, action);
  if (pressed && at != actions_.end()) {
    ++at->owners;
    return false;
  }
  if (pressed) {
    actions_.push_back({action, 1});
    tell(action, true);
  } else if (at != actions_.end() && --at->owners == 0) {
    // Erased before the handler runs, so a `reset` from inside it does not report the release
    // twice.
    actions_.erase(at);
    tell(action, false);
  }
  return false;
}

void TouchControls::tell(std::string_view action, bool pressed) {
  // Calls a copy, so a handler that replaces `hotkey_` while it runs does not destroy itself.
  if (auto handler = hotkey_) (void)guard([&] { handler(action, pressed); });
}

}  // namespace touch
