// Input devices for tests: the program sees exactly what stands in these fields and what was posted.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <set>

#include "host/events.hpp"

namespace host {

// Setting a field posts no event; a test that wants the program to hear of the change posts one as
// well.
struct ScriptedJoystick final : Joystick {
  int number = 1;
  std::string label = "pad";
  // With `connected` false, buttons, axes and hats read as at rest, though the fields keep their
  // values and the counts stay.
  bool gamepad = true, connected = true;
  std::set<std::string, std::less<>> buttons;       // pad buttons held down
  std::map<std::string, double, std::less<>> axes;  // pad axes that are not at 0
  // The sizes of these three vectors are the counts reported; number n sits at index n - 1.
  std::vector<bool> rawButtons;
  std::vector<double> rawAxes;
  std::vector<std::string> hats;

  int id() const override { return number; }
  std::string name() const override { return label; }
  bool isGamepad() const override { return gamepad; }
  bool isConnected() const override { return connected; }
  bool isDown(std::string_view padButton) const override { return connected && buttons.contains(padButton); }
  double axis(std::string_view padAxis) const override {
    auto at = axes.find(padAxis);
    return connected && at != axes.end() ? at->second : 0;
  }
  int buttonCount() const override { return int(rawButtons.size()); }
  int axisCount() const override { return int(rawAxes.size()); }
  int hatCount() const override { return int(hats.size()); }
  // The range check must come before the index: with two entries, 1 and 2 are looked up, while 0
  // and 3 give false.
  bool rawButton(int n) const override { return connected && n > 0 && n <= buttonCount() && rawButtons[n - 1]; }
  double rawAxis(int n) const override { return connected && n > 0 && n <= axisCount() ? rawAxes[n - 1] : 0; }
  std::string hat(int n) const override { return connected && n > 0 && n <= hatCount() ? hats[n - 1] : "c"; }
};

// Held state and queue are separate, and only `keyEvent` changes both: a key event given to `post`
// leaves `keys` as it was, and `poll` releases nothing.
struct ScriptedEvents final : Events {
  std::deque<Event> queue;
  std::set<std::string, std::less<>> keys;                 // held down
  std::map<std::string, std::string, std::less<>> places;  // scancodes of keys that lie elsewhere than their name says
  std::set<int> mouseButtons;
  std::pair<double, double> mouse;
  std::vector<JoystickPtr> pads;
  std::vector<std::string> mappings;
  bool typing = false;

  // Nothing to fetch: what was posted can be polled at once, in the order it was posted.
  void pump() override {}
  std::optional<Event> poll() override {
    if (queue.empty()) return {};
    Event event = std::move(queue.front());
    queue.pop_front();
    return event;
  }
  void post(Event event) override { queue.push_back(std::move(event)); }
  void keyEvent(std::string_view key, bool pressed) override;

  bool isDown(std::string_view key) const override { return keys.contains(key); }
  bool isScancodeDown(std::string_view scancode) const override;
  // A key without an entry is its own scancode: with only "a" mapped to "q", "w" gives "w".
  std::string scancodeOf(std::string_view key) const override {
    auto at = places.find(key);
    return at == places.end() ? std::string(key) : at->second;
  }
  bool isMouseDown(int button) const override { return mouseButtons.contains(button); }
  std::pair<double, double> mousePosition() const override { return mouse; }
  const std::vector<JoystickPtr>& joysticks() const override { return pads; }
  // Keeps the text unparsed and reports success even for a repeat.
  bool addMappings(std::string_view textOrFile) override {
    mappings.emplace_back(textOrFile);
    return true;
  }
  // Only records the switch; posted text events arrive either way.
  void textInput(bool on, Rect) override { typing = on; }
};

}  // namespace host
