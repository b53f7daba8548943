/*
 * Sends each host event down a chain in which an early taker ends its way. Keys, pad input and the
 * wheel are offered to mods first, with the game's own handling as the innermost call; raw
 * joystick events skip the mods. Touches and mouse events are reported to mods as pointers, which
 * are remembered from press to release. When focus, visibility or the set of devices changes, held
 * state is cleared so that no button or pointer stays down.
 */
#include "owner/input_router.hpp"

#include "render/game_viewport.hpp"

namespace owner {

using events::Hook;
using Kind = host::Event::Kind;

// Offers an event to the mods that wrap `hook`, then to `builtIn`. `payload` is made only when a mod asks for it.
template <class Payload>
void InputRouter::offerToMods(Hook hook, Payload payload, FunctionRef<void()> builtIn) {
  // Without a wrapping mod no payload is built. With one, `builtIn` runs only if the call gets
  // through to the innermost function, so a mod can swallow the event.
  if (!game_.runtime.wantsHook(hook)) return builtIn();
  const Value arguments[] = {Ref<Object>(&game_), payload()};
  game_.runtime.call(
      hook,
      [&](Args) {
        builtIn();
        return Results();
      },
      arguments);
}

void InputRouter::handle(const host::Event& event) {
  switch (event.kind) {
    case Kind::KeyPressed:
      if (!event.flag) key(event.name, true);  // key repeats are ignored
      break;
    case Kind::KeyReleased:
      key(event.name, false);
      break;
    case Kind::GamepadPressed:
      // Noted ahead of the mods, so it counts even if one of them swallows the press.
      game_.input->padEventSeen(event.name);
      pad(event.device, event.name, true);
      break;
    case Kind::GamepadReleased:
      pad(event.device, event.name, false);
      break;
    case Kind::GamepadAxis:
      padAxis(event.device, event.name, event.value);
      break;
    case Kind::JoystickPressed:
    case Kind::JoystickReleased:
    case Kind::JoystickAxis:
    case Kind::JoystickHat:
      joystick(event);
      break;
    case Kind::JoystickAdded:
    case Kind::JoystickRemoved:
      // The new set of devices has to be known before the held buttons are read back from it.
      game_.input->joysticksChanged();
      restoreHeldButtons();
      releaseMods_();
      if (event.kind == Kind::JoystickRemoved && game_.services.touch) game_.services.touch->joystickremoved();
      break;
    case Kind::TouchPressed:
    case Kind::TouchMoved:
    case Kind::TouchReleased:
      touch(event);
      break;
    case Kind::MousePressed:
    case Kind::MouseMoved:
    case Kind::MouseReleased:
      if (!event.flag) mouse(event);  // the touch itself is reported, too
      break;
    case Kind::WheelMoved: {
      double amount = event.y;
      offerToMods(
          Hook::InputWheel, [&] { return Value(amount); },
          [&] {
            // Mods get the full amount, the game only its direction: 3.5 becomes 1, -0.2 becomes
            // -1, and 0 does nothing.
            if (amount != 0) gameKeys_.wheel(amount > 0 ? 1 : -1);
          });
      break;
    }
    case Kind::Focus:
      if (event.flag) {
        restoreHeldButtons();
      } else {
        // A delayed write of the options, such as the one after a zoom step, is done now, since
        // the game may not come back to the foreground.
        game_.services.pacing.writes.flush("options");
        releaseAll();
      }
      break;
    case Kind::Visible:
      if (event.flag) return restoreHeldButtons();
      game_.services.pacing.writes.flush("options");
      releaseAll();
      break;
    case Kind::LowMemory:
      restoreHeldButtons();
      break;
    default:
      break;
  }
}

// --- pads

static Value padRecord(const host::JoystickPtr& pad, std::string_view phase, std::string_view what, std::string_view name) {
  // `what` is both the key of the last field and the kind of input: "button" or "axis". Without a
  // pad the joystick field stays empty.
  Value joystick = pad ? Value(table({{"id", pad->id()}, {"name", pad->name()}})) : Value();
  return table({{"phase", phase}, {"joystick", joystick}, {what, name}});
}

void InputRouter::key(std::string_view key, bool pressed) {
  offerToMods(
      Hook::InputKey,
      [&] {
        return Value(table({{"phase", pressed ? "pressed" : "released"}, {"key", key}}));
      },
      [&] {
        if (pressed) return gameKeys_.press(key);
        // The buttons hear of the release before the screen does, and whatever the screen makes of
        // it.
        game_.input->keyreleased(key);
        if (Ref<core::ScreenState> top = game_.stack->top()) top->onKeyReleased(key);
      });
}

bool InputRouter::speedKey(std::string_view action) {
  // An empty action means that the button is not one for the speed, and the caller goes on with
  // it. Any name but "speedUp" slows down.
  if (!action.empty()) gameKeys_.cycleSpeed(action == "speedUp" ? 1 : -1);
  return !action.empty();
}

void InputRouter::pad(const host::JoystickPtr& pad, std::string_view button, bool pressed) {
  offerToMods(
      Hook::InputGamepad, [&] { return padRecord(pad, pressed ? "pressed" : "released", "button", button); },
      [&] { padButton(pad, button, pressed); });
}

void InputRouter::padButton(const host::JoystickPtr& pad, std::string_view button, bool pressed) {
  core::Input& input = *game_.input;
  // Held by a counted reference, so the screen outlives its own handler even if that takes it off
  // the stack.
  Ref<core::ScreenState> top = game_.stack->top();
  if (!pressed) {
    input.gamepadreleased(button);
    if (top) top->onGamepadReleased(button);
    return;
  }
  if (game_.services.touch) game_.services.touch->noteGamepad();
  if (top && top->onGamepadPressed(button)) return;
  // Comes before the speed and chord checks, or buttons with such a use could not be bound.
  if (input.captureArmed) return input.gamepadpressed(button);  // the controls screen waits for a button to bind
  // SELECT counts if it is down as the game's button, whatever it is bound to, or if the pad's own
  // "back" is held.
  const bool select = input.isDown("select") || (pad && pad->isDown("back"));
  if (!select && speedKey(input.padAction(button, input.shoulderGameplay))) return;
  // A chord that the generation does not take falls through to the plain press below.
  if (std::string_view digit = select ? input.gamepads.displayChordDigit(button) : ""; !digit.empty() && gameKeys_.chord(digit)) return;
  input.gamepadpressed(button);
}

void InputRouter::padAxis(const host::JoystickPtr& pad, std::string_view axis, double value) {
  auto payload = [&] {
    Value record = padRecord(pad, "axis", "axis", axis);
    record.table()->set("value", value);
    return record;
  };
  auto turned = [&](const core::Input::PadEvent& event) { padButton(pad, event.button, event.pressed); };  // mods were asked already
  offerToMods(Hook::InputGamepad, payload, [&] {
    // Small values, as from a stick at rest, do not count as use of the pad.
    if (std::abs(value) > 0.5 && game_.services.touch) game_.services.touch->noteGamepad();
    if (axis == "triggerleft" || axis == "triggerright") {
      // A trigger acts as a button: `triggerAxis` answers only when its value makes a press or a
      // release, and other values end here.
      if (auto edge = game_.input->triggerAxis(axis, value)) turned(*edge);
      return;
    }
    auto events = game_.input->stickAxisEvents(axis, value);
    for (const auto& event : events) turned(event);
    // The plain axis value is passed on only when the movement made no button events, so one
    // movement is not handled twice.
    if (events.empty()) game_.input->gamepadaxis(axis, value);
  });
}

// Sticks that the machine does not know by name; those that it knows speak through the pad's events.
void InputRouter::joystick(const host::Event& event) {
  const host::Joystick* stick = event.device.get();
  if (core::GamepadMap::isAccelerometer(stick)) return;
  Ref<core::ScreenState> top = game_.stack->top();
  // False for a stick whose input also arrives as pad events; its raw presses would count twice.
  const bool raw = !core::GamepadMap::ignoreRawForJoystick(stick);
  auto noted = [&](bool moved) {
    if (moved && game_.services.touch) game_.services.touch->noteGamepad();
  };
  switch (event.kind) {
    case Kind::JoystickPressed: {
      if (!raw) return;
      noted(true);
      if (top && top->onJoystickPressed(event.number)) return;
      // While a button is being bound or SELECT is held, a speed button is an ordinary press.
      if (!game_.input->captureArmed && !game_.input->isDown("select") && speedKey(game_.input->joyAction(event.number))) return;
      return game_.input->joystickpressed(stick, event.number);
    }
    case Kind::JoystickReleased:
      // Not bound to `raw`, unlike the press: a release too many does no harm here, but a lost one
      // would leave a button down.
      game_.input->joystickreleased(stick, event.number);
      if (raw && top) top->onJoystickReleased(event.number);
      return;
    case Kind::JoystickAxis:
      noted(std::abs(event.value) > 0.5);
      return game_.input->joystickaxis(stick, event.number, event.value);
    default:
      // "c" is the centred hat, so letting go of it is not taken as use of the stick.
      noted(event.name != "c");
      return game_.input->joystickhat(stick, event.number, event.name);
  }
}

// --- after the system took the window away, when releases were lost

void InputRouter::releaseAll() {
  game_.input->reset();
  if (game_.services.touch) game_.services.touch->reset();
  cancelPointers();
}

void InputRouter::restoreHeldButtons() {
  // Clears everything first, so that only what `reconcile` finds held is down afterwards. Pointers
  // are not brought back: a finger that stays on the glass sends no more moves to mods until it is
  // pressed anew.
  releaseAll();
  game_.input->reconcile();
}

// --- pointers, for mods

InputRouter::Pointer* InputRouter::pointer(int id) {
  // The answer points into the vector, so it must not be used after an entry was added or erased.
  auto found = std::find_if(pointers_.begin(), pointers_.end(), [&](const Pointer& p) { return p.id == id; });
  return found == pointers_.end() ? nullptr : &*found;
}

void InputRouter::tellPointer(std::string_view phase, const Pointer& p, double dx, double dy, int button) {
  if (!game_.runtime.wantsHook(Hook::InputPointer)) return;
  render::GameViewport::Point local;
  if (game_.services.viewport) local = game_.services.viewport->toLocal(float(p.x), float(p.y));
  const bool mouse = p.id == MOUSE;
  const Value arguments[] = {Ref<Object>(&game_), table({{"phase", phase},
                                                         {"source", mouse ? "mouse" : "touch"},
                                                         {"id", mouse ? Value("mouse") : Value(p.id)},
                                                         {"x", p.x},
                                                         {"y", p.y},
                                                         {"gameX", local.x},
                                                         {"gameY", local.y},
                                                         {"insideGame", local.inside},
                                                         {"dx", dx},
                                                         {"dy", dy},
                                                         {"pressure", mouse ? Value() : Value(p.pressure)},
                                                         {"button", button ? Value(button) : Value()}})};
  // The result is not looked at: mods are told of pointers but cannot stop them here.
  game_.runtime.call(
      Hook::InputPointer, [](Args) { return Results(false); }, arguments);
}

void InputRouter::touch(const host::Event& event) {
  core::TouchOverlay* overlay = game_.services.touch;
  const int id = event.number;
  if (event.kind == Kind::TouchPressed) {
    // A touch that the overlay takes is never entered in the list, so mods hear nothing of its
    // moves and release either.
    if (overlay && overlay->touchpressed(id, event.x, event.y)) return;
    if (!game_.runtime.wantsHook(Hook::InputPointer)) return;
    // A second press with a known id starts its entry over instead of adding another. The lookup
    // below is repeated because `push_back` may move the entries.
    if (!pointer(id)) pointers_.push_back({.id = id});
    Pointer& begun = *pointer(id);
    begun = {.id = id, .x = event.x, .y = event.y, .pressure = event.value};
    return tellPointer("pressed", begun, event.dx, event.dy);
  }
  const bool released = event.kind == Kind::TouchReleased;
  if (overlay) {
    if (released)
      overlay->touchreleased(id, event.x, event.y);
    else
      overlay->touchmoved(id, event.x, event.y);
  }
  Pointer* known = pointer(id);
  if (!known) return;
  known->x = event.x;
  known->y = event.y;
  known->pressure = event.value;
  // Copied, since the entry is erased before mods are told of the release.
  const Pointer now = *known;
  if (released) std::erase_if(pointers_, [&](const Pointer& p) { return p.id == id; });
  tellPointer(released ? "released" : "moved", now, event.dx, event.dy);
}

void InputRouter::mouse(const host::Event& event) {
  Pointer* known = pointer(MOUSE);
  if (event.kind == Kind::MousePressed) {
    if (!game_.runtime.wantsHook(Hook::InputPointer)) return;
    // All mouse buttons share one entry, and `held` counts them: left and right down make 2, the
    // first release leaves 1, and the second removes the entry.
    if (!known) known = &pointers_.emplace_back(Pointer{.id = MOUSE});
    *known = {.id = MOUSE, .x = event.x, .y = event.y, .button = event.number, .held = known->held + 1};
    return tellPointer("pressed", Pointer(*known), 0, 0, event.number);
  }
  const bool released = event.kind == Kind::MouseReleased;
  // A release without a known press is dropped, while a move without one is still told, as
  // hovering.
  if (released && !known) return;
  Pointer now = known ? *known : Pointer{.id = MOUSE};
  now.x = event.x;
  now.y = event.y;
  if (released && --now.held <= 0)
    std::erase_if(pointers_, [](const Pointer& p) { return p.id == MOUSE; });
  else if (known)
    *known = now;
  if (released)
    tellPointer("released", now, 0, 0, event.number);
  else
    tellPointer("moved", now, event.dx, event.dy);
}

void InputRouter::cancelPointers() {
  // The list is emptied before the mods are called, so a nested cancel finds nothing to report
  // twice.
  for (const Pointer& p : std::exchange(pointers_, {})) tellPointer("cancelled", p, 0, 0, p.button);
}

}  // namespace owner
