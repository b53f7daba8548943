// `Input`, the button model: turns keys, pads, joysticks, the touch overlay and mods into the buttons of the handheld, and
// says for each logic step which are held and which went down. A button is held while any source holds it ("key:z",
// "pad:a", "touch:a", a name of a mod's own). It outlives the games that use it.
#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "base/object.hpp"
#include "core/input_gamepad_map.hpp"

namespace events {
class Runtime;
}

namespace core {

struct InputLinks {
  host::Events* devices = nullptr;        // none in a bare run: nothing is ever down by itself
  const events::Runtime* mods = nullptr;  // while one claims the pads, only their events press buttons
  std::function<bool()> windowMinimized = nullptr;
  bool nx = false;  // the Switch's pad tables; the host reports the system "NX"
};

struct Input : Object {
  RECORD(Input)
  explicit Input(InputLinks links = {});

  // A press or release of a pad button, also one that a stick or trigger makes ("leftstick_up", "triggerleft").
  struct PadEvent {
    std::string_view button;
    bool pressed;
  };
  struct CaptureEvent {
    std::string_view kind;  // "key", "pad", "joy", "touch"
    bool pressed;
    Value value;  // the key's, pad button's or button's name; the number of a joystick's button
  };
  template <class K>
  using Bindings = std::map<K, std::string, std::less<>>;

  // A game takes over: default bindings, nothing held. Without `shoulders` the pad's shoulder buttons change the speed.
  void init(bool shoulders = true);
  void reset();      // nothing is held any more; pad buttons still down wait until they were let go once
  void reconcile();  // presses what the devices hold down now; after a `reset`, once the window hears every event again

  // Once in a logic step, after whatever presses buttons for this very step. Presses since the last one become its edges:
  // a tap between two steps is one edge and no hold.
  void step();
  bool isDown(std::string_view button) const;
  bool wasPressed(std::string_view button) const;
  bool isTouchDown(std::string_view button) const;

  bool softResetHeld() const;  // A, B, Start and Select, and no direction
  bool softResetStep();        // true in the 16th step in a row

  // Events that the running game passes on, in order of arrival.
  void keypressed(std::string_view key);
  void keyreleased(std::string_view key);
  void padEventSeen(std::string_view pad);  // call it first for every press, so that polling does not report the same press again
  void gamepadpressed(std::string_view pad);
  void gamepadreleased(std::string_view pad);
  void gamepadaxis(std::string_view axis, double value);
  std::optional<PadEvent> triggerAxis(std::string_view axis, double value);    // when a trigger passes its threshold
  std::vector<PadEvent> stickAxisEvents(std::string_view axis, double value);  // when a stick changes its direction
  void joystickpressed(const host::Joystick* joystick, int number);            // null: a joystick like any other
  void joystickreleased(const host::Joystick* joystick, int number);
  void joystickaxis(const host::Joystick* joystick, int axis, double value);
  void joystickhat(const host::Joystick* joystick, int hat, std::string_view direction);
  void joysticksChanged() { pads_.reset(); }
  void overlayPressed(std::string_view button);
  void overlayReleased(std::string_view button);

  void sourcePress(std::string_view button, std::string_view source);
  void sourceRelease(std::string_view button, std::string_view source);
  void setButtonAlias(std::string_view button, std::string_view target);  // counts as `target` too; none: no longer

  // The player's rebinds over the defaults: action → key, or {`key`, `pad`}.
  void applyBindings(const Value& overlay = {});
  // "speedUp", "speedDown", or empty: such a button changes the speed and presses nothing.
  std::string_view padAction(std::string_view pad, bool shoulderGameplay = false) const;
  std::string_view joyAction(int number) const;
  // The digit a key stands for as a hotkey, on any keyboard layout; else the key.
  std::string hotkeyKey(std::string_view key) const;

  // While armed, everything pressed and released is written down for the controls screen.
  void armCapture();
  void disarmCapture();
  std::vector<CaptureEvent> takeCaptureEvents();

  Ref<Table> pressQueue;  // names, in order of arrival; a driver may append its own: they press and stay held
  double speed = 1;       // the game's speed: a hold is measured in the player's own time, however many steps fit into it
  bool captureArmed = false;
  bool shoulderGameplay = true;
  const GamepadMap gamepads;
  Bindings<std::string> keyBindings, padBindings, padActions;
  Bindings<int> joyBindings, joyActions;

  static const Operation OPERATIONS[7];

 private:
  struct Button {
    std::string name;
    std::vector<std::string> sources;
    bool touched = false;  // a source changed it since the last step; a hold without a source is a driver's
    bool held = false, pressed = false, aliased = false;
    bool heldBy(std::string_view source) const { return std::find(sources.begin(), sources.end(), source) != sources.end(); }
  };
  struct Stick {
    double x = 0, y = 0;
    int direction = -1;  // index of the direction it points to
  };
  struct PollEntry {
    std::string pad, button, source;
    bool chord;  // stands for a digit while Select is held
  };
  struct Pads {
    size_t joysticks;  // number of joysticks when the list was made
    std::vector<std::shared_ptr<host::Joystick>> list;
  };

  const Button* find(std::string_view name) const;
  Button& button(std::string_view name);
  void release(std::string_view source);  // releases every button that `source` holds: bindings may have changed since it was pressed
  template <class V>
  void capture(std::string_view kind, bool pressed, V value) {
    if (captureArmed) captured_.push_back({kind, pressed, value});
  }
  std::string_view padButton(std::string_view pad) const;
  void pollPads();
  void refreshPads();
  bool isPadDown(std::string_view pad) const;

  InputLinks links_;
  std::vector<Button> buttons_;
  const Ref<Table> queue_;  // the one `pressQueue` is after every step
  std::vector<std::pair<std::string, std::string>> aliases_;
  int softResetFrames_ = 0;  // 0: not running
  std::vector<CaptureEvent> captured_;

  std::set<std::string, std::less<>> explicitPadActions_;
  Bindings<std::string> stickBindings_;
  std::vector<PollEntry> padPoll_;
  std::vector<std::string> padSuppress_;  // polling may not press these until they were seen up
  std::optional<Pads> pads_;
  Stick left_, right_;
  bool triggersHeld_[2] = {};
};

}  // namespace core
