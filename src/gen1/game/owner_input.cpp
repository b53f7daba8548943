// Who gets a press: a mod, the screen on top, the owner's own keys, the passes of mods, and last the buttons of the handheld. Releases
// reach the button model first, so that nothing stays down when a screen took the keys meanwhile.
#include "gen1/game/owner.hpp"
#include "gen1/game/stack_queries.hpp"
#include "render/text_box.hpp"
#include "save/save_data.hpp"

namespace gen1 {

using events::Hook;
using Kind = host::Event::Kind;

// `payload` is made only when a mod asks for it.
template <class Payload>
void Owner::road(Hook hook, Payload payload, FunctionRef<void()> builtIn) {
  if (!runtime.wantsHook(hook)) return builtIn();
  const Value arguments[] = {Ref<Object>(this), payload()};
  runtime.call(
      hook, [&](Args) { return builtIn(), Results(); }, arguments);
}

static ScreenLook* lookOf(const Ref<core::ScreenState>& state) { return dynamic_cast<ScreenLook*>(state.get()); }

void Owner::handle(const host::Event& event) {
  switch (event.kind) {
    case Kind::KeyPressed:
      if (!event.flag) keypressed(event.name);  // no repeats
      break;
    case Kind::KeyReleased:
      keyreleased(event.name);
      break;
    case Kind::GamepadPressed:
      input->padEventSeen(event.name);
      padPressed(event.joystick, event.name);
      break;
    case Kind::GamepadReleased:
      padReleased(event.joystick, event.name);
      break;
    case Kind::GamepadAxis:
      padAxis(event.joystick, event.name, event.value);
      break;
    case Kind::JoystickPressed:
    case Kind::JoystickReleased:
    case Kind::JoystickAxis:
    case Kind::JoystickHat:
      rawJoystick(event);
      break;
    case Kind::JoystickAdded:
    case Kind::JoystickRemoved:
      input->joysticksChanged();
      recoverInput();
      loader->releaseModInput();
      if (event.kind == Kind::JoystickRemoved && services.touch) services.touch->joystickremoved();
      break;
    case Kind::TouchPressed:
    case Kind::TouchMoved:
    case Kind::TouchReleased:
      touch(event);
      break;
    case Kind::MousePressed:
    case Kind::MouseMoved:
    case Kind::MouseReleased:
      if (!event.flag) mouse(event);  // a touch tells of itself
      break;
    case Kind::WheelMoved: {
      double amount = event.dy;
      road(
          Hook::InputWheel, [&] { return Value(amount); },
          [&] {
            if (amount != 0) zoomStep(amount > 0 ? 1 : -1);
          });
      break;
    }
    case Kind::Focus:
      if (event.flag) {
        recoverInput();
      } else {
        services.pacing.writes.flush("options");
        loseInput();
      }
      break;
    case Kind::Visible:
      if (event.flag) return onResume();
      services.pacing.writes.flush("options");
      loseInput();
      break;
    case Kind::LowMemory:
      onResume();
      break;
    default:
      break;
  }
}

// --- keys

void Owner::keypressed(std::string_view key) {
  road(
      Hook::InputKey,
      [&] {
        return Value(table({{"phase", "pressed"}, {"key", key}}));
      },
      [&] { pressRoad(key); });
}

void Owner::keyreleased(std::string_view key) {
  road(
      Hook::InputKey,
      [&] {
        return Value(table({{"phase", "released"}, {"key", key}}));
      },
      [&] {
        input->keyreleased(key);
        if (Ref<core::ScreenState> top = stack->top()) top->onKeyReleased(key);
      });
}

void Owner::pressRoad(std::string_view key) {
  Ref<core::ScreenState> top = stack->top();
  if (top && top->onKeyPressed(key)) return;
  if (key == "f10") {
    if (top && top->screenId == "ManagerState")
      stack->pop();
    else
      screens.push(*this, "ManagerState");
    return;
  }
  if (hotkey(key)) return;
  if (renderer_ && renderer_->pipelines.hotkey(key, top, overworld)) {
    renderer_->pipelines.syncOptions(*options);
    renderer_->tilt.applyOptions(options);
    return writeOptions();
  }
  input->keypressed(key);
}

// True: it is one of the owner's, even when it may not act now.
bool Owner::hotkey(std::string_view key) {
  if (key == "f1") return quickSave(), true;
  if (key == "f2") {
    if (quickSaveAllowed()) continueGame({.freshBoot = true});
    return true;
  }
  if (key == "-" || key == "=") return zoomStep(key == "=" ? 1 : -1), true;
  std::string digit = input->hotkeyKey(key);
  if (digit == "1" || digit == "0") return cycleSpeed(digit == "1" ? 1 : -1), true;
  if (digit != "2" && digit != "3" && digit != "4") return false;
  if (!renderer_) return true;
  const bool onTop = render::worldOnTop(stack->top().get(), overworld.get());
  if (digit == "2" && !worldBusy())
    options->set("colors", renderer_->palettes.cycleMode());
  else if (digit == "3" && onTop)
    options->set("tilt", renderer_->tilt.cycle());
  else if (digit == "4" && onTop)
    options->set("zoom", renderer_->zoom.cycle(renderer_->fitScale()));
  else
    return true;
  writeOptions();
  return true;
}

void Owner::quickSave() {
  // At the title there is nothing that was played: it must not replace what is stored.
  const auto& states = stack->states;
  if (std::find(states.begin(), states.end(), overworld) == states.end() || !quickSaveAllowed()) return;
  if (auto saved = writeSave(); !saved)
    stack->push(make<render::TextBox>(*this, strings("The game could\nnot be saved.\f%s", saved.error())));
}

// Something on the map is under way that a change of colours or speed would disturb.
bool Owner::worldBusy() const {
  const Overworld* ow = world();
  if (!ow) return false;
  if (ow->transitioning) return true;
  return stack->top() == overworld &&
         ((ow->runner && ow->runner->isRunning()) || !ow->scriptMoves.empty() || ow->engaging.truthy() || ow->emote);
}

void Owner::cycleSpeed(int direction) {
  if (!speedLock().empty() || worldBusy()) return;
  int level = services.pacing.speed.step(speedOption(), direction);
  for (std::string_view category : core::GameSpeed::CATEGORIES) options->set(Value(core::GameSpeed::optionKey(category)), level);
  writeOptions();
}

void Owner::zoomStep(int direction) {
  if (!renderer_ || !render::worldOnTop(stack->top().get(), overworld.get())) return;
  options->set("zoom", renderer_->zoom.step(direction, renderer_->fitScale()));
  services.pacing.writes.schedule("options", [this] { writeOptions(); });  // a spinning wheel writes once
}

// --- pads

static Value padRecord(const host::JoystickPtr& pad, std::string_view phase, std::string_view what, std::string_view name) {
  Value joystick = pad ? Value(table({{"id", pad->id()}, {"name", pad->name()}})) : Value();
  return table({{"phase", phase}, {"joystick", joystick}, {what, name}});
}

void Owner::padPressed(const host::JoystickPtr& pad, std::string_view button) {
  road(
      Hook::InputGamepad, [&] { return padRecord(pad, "pressed", "button", button); },
      [&] {
        if (services.touch) services.touch->noteGamepad();
        bool select = input->isDown("select") || (pad && pad->isDown("back"));
        if (auto* look = lookOf(stack->top()); look && look->onGamepadPressed(button)) return;
        if (input->captureArmed) return input->gamepadpressed(button);  // it is being bound
        if (std::string_view action = select ? "" : input->padAction(button); !action.empty())
          return cycleSpeed(action == "speedUp" ? 1 : -1);
        if (std::string_view digit = select ? input->gamepads.displayChordDigit(button) : ""; !digit.empty()) return keypressed(digit);
        input->gamepadpressed(button);
      });
}

void Owner::padReleased(const host::JoystickPtr& pad, std::string_view button) {
  road(
      Hook::InputGamepad, [&] { return padRecord(pad, "released", "button", button); },
      [&] {
        input->gamepadreleased(button);
        if (auto* look = lookOf(stack->top())) look->onGamepadReleased(button);
      });
}

void Owner::padAxis(const host::JoystickPtr& pad, std::string_view axis, double value) {
  auto payload = [&] {
    Value record = padRecord(pad, "axis", "axis", axis);
    record.table()->set("value", value);
    return record;
  };
  auto turned = [&](const core::Input::PadEvent& event) { event.pressed ? padPressed(pad, event.button) : padReleased(pad, event.button); };
  road(Hook::InputGamepad, payload, [&] {
    if (std::abs(value) > 0.5 && services.touch) services.touch->noteGamepad();
    if (axis == "triggerleft" || axis == "triggerright") {
      if (auto edge = input->triggerAxis(axis, value)) turned(*edge);
      return;
    }
    auto events = input->stickAxisEvents(axis, value);
    for (const auto& event : events) turned(event);
    if (events.empty()) input->gamepadaxis(axis, value);
  });
}

// Sticks that the machine does not know by name; those that it knows speak through the pad's events.
void Owner::rawJoystick(const host::Event& event) {
  const host::Joystick* stick = event.joystick.get();
  if (core::GamepadMap::isAccelerometer(stick)) return;
  auto* look = lookOf(stack->top());
  const bool raw = !core::GamepadMap::ignoreRawForJoystick(stick);
  auto noted = [&](bool moved) {
    if (moved && services.touch) services.touch->noteGamepad();
  };
  switch (event.kind) {
    case Kind::JoystickPressed: {
      if (!raw) return;
      noted(true);
      if (look && look->onJoystickPressed(event.number)) return;
      std::string_view action = input->isDown("select") ? "" : input->joyAction(event.number);
      if (!action.empty()) return cycleSpeed(action == "speedUp" ? 1 : -1);
      return input->joystickpressed(stick, event.number);
    }
    case Kind::JoystickReleased:
      input->joystickreleased(stick, event.number);
      if (raw && look) look->onJoystickReleased(event.number);
      return;
    case Kind::JoystickAxis:
      noted(std::abs(event.value) > 0.5);
      return input->joystickaxis(stick, event.number, event.value);
    default:
      noted(event.name != "c");
      return input->joystickhat(stick, event.number, event.name);
  }
}

// --- when the system took the window away, releases were lost

void Owner::loseInput() {
  input->reset();
  if (services.touch) services.touch->reset();
  cancelPointers();
}

void Owner::recoverInput() {
  loseInput();
  input->reconcile();
}

void Owner::onResume() { recoverInput(); }

// --- pointers, for mods

Owner::Pointer* Owner::pointer(int id) {
  auto found = std::find_if(pointers_.begin(), pointers_.end(), [&](const Pointer& p) { return p.id == id; });
  return found == pointers_.end() ? nullptr : &*found;
}

void Owner::tellPointer(std::string_view phase, const Pointer& p, double dx, double dy, int button) {
  if (!runtime.wantsHook(Hook::InputPointer)) return;
  render::GameViewport::Point local;
  if (services.viewport) local = services.viewport->toLocal(float(p.x), float(p.y));
  const bool mouse = p.id == MOUSE;
  const Value arguments[] = {Ref<Object>(this), table({{"phase", phase},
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
  runtime.call(
      Hook::InputPointer, [](Args) { return Results(false); }, arguments);
}

void Owner::touch(const host::Event& event) {
  core::TouchOverlay* overlay = services.touch;
  const int id = event.number;
  if (event.kind == Kind::TouchPressed) {
    if (overlay && overlay->touchpressed(id, event.x, event.y)) return;
    if (!runtime.wantsHook(Hook::InputPointer)) return;
    if (!pointer(id)) pointers_.push_back({.id = id});
    Pointer& begun = *pointer(id);
    begun = {.id = id, .x = event.x, .y = event.y, .pressure = event.value};
    return tellPointer("pressed", begun, event.dx, event.dy);
  }
  const bool released = event.kind == Kind::TouchReleased;
  if (overlay) released ? overlay->touchreleased(id, event.x, event.y) : overlay->touchmoved(id, event.x, event.y);
  Pointer* known = pointer(id);
  if (!known) return;
  known->x = event.x;
  known->y = event.y;
  known->pressure = event.value;
  const Pointer now = *known;
  if (released) std::erase_if(pointers_, [&](const Pointer& p) { return p.id == id; });
  tellPointer(released ? "released" : "moved", now, event.dx, event.dy);
}

void Owner::mouse(const host::Event& event) {
  Pointer* known = pointer(MOUSE);
  if (event.kind == Kind::MousePressed) {
    if (!runtime.wantsHook(Hook::InputPointer)) return;
    if (!known) known = &pointers_.emplace_back(Pointer{.id = MOUSE});
    *known = {.id = MOUSE, .x = event.x, .y = event.y, .button = event.number, .held = known->held + 1};
    return tellPointer("pressed", Pointer(*known), 0, 0, event.number);
  }
  const bool released = event.kind == Kind::MouseReleased;
  if (released && !known) return;
  Pointer now = known ? *known : Pointer{.id = MOUSE};
  now.x = event.x;
  now.y = event.y;
  if (released && --now.held <= 0)
    std::erase_if(pointers_, [](const Pointer& p) { return p.id == MOUSE; });
  else if (known)
    *known = now;
  released ? tellPointer("released", now, 0, 0, event.number) : tellPointer("moved", now, event.dx, event.dy);
}

void Owner::cancelPointers() {
  for (const Pointer& p : std::exchange(pointers_, {})) tellPointer("cancelled", p, 0, 0, p.button);
}

}  // namespace gen1
