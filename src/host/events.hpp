// `Events`: input and system events in order of arrival, and what keys and pads hold down right now.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/value.hpp"
#include "host/graphics.hpp"

namespace host {

// A pad or joystick. Stays valid after it was unplugged; then nothing is pressed.
class Joystick {
 public:
  virtual ~Joystick() = default;
  virtual int id() const = 0;
  virtual std::string name() const = 0;
  virtual bool isGamepad() const = 0;
  virtual bool isConnected() const = 0;
  virtual bool isDown(std::string_view padButton) const = 0;  // "a" "dpup" "leftshoulder" …
  virtual double axis(std::string_view padAxis) const = 0;    // "leftx" "triggerleft" … −1…1
  virtual int buttonCount() const = 0;
  virtual int axisCount() const = 0;
  virtual int hatCount() const = 0;
  virtual bool rawButton(int number) const = 0;  // numbers from 1
  virtual double rawAxis(int number) const = 0;
  virtual std::string hat(int number) const = 0;  // "c" "u" "d" "l" "r" "lu" "ru" "ld" "rd"
};
using JoystickPtr = std::shared_ptr<Joystick>;

struct Event {
  enum class Kind {
    KeyPressed,
    KeyReleased,
    TextInput,
    MousePressed,
    MouseReleased,
    MouseMoved,
    WheelMoved,
    TouchPressed,
    TouchMoved,
    TouchReleased,
    GamepadPressed,
    GamepadReleased,
    GamepadAxis,
    JoystickPressed,
    JoystickReleased,
    JoystickAxis,
    JoystickHat,
    JoystickAdded,
    JoystickRemoved,
    Focus,
    Visible,
    Resize,
    LowMemory,
    FileDropped,
    FolderDropped,
    Quit,
    Custom,
  };

  // One maker for each kind that carries more than its name: the machine and the tests say the same things in the same fields.
  static Event key(std::string_view name, bool pressed = true, bool repeated = false, std::string_view scancode = {});  // none: as named
  static Event text(std::string_view typed);
  static Event mouse(Kind phase, double x, double y, int button = 1, bool twin = false);  // `twin`: the system made it from a touch
  static Event mouseMoved(double x, double y, double dx, double dy, bool twin = false);
  static Event wheel(double steps, double sideways = 0);
  static Event touch(Kind phase, int id, double x, double y, double dx = 0, double dy = 0, double pressure = 1);
  static Event pad(std::string_view button, bool pressed = true, JoystickPtr device = {});
  static Event padAxis(std::string_view axis, double value, JoystickPtr device = {});
  static Event joystick(int button, bool pressed = true, JoystickPtr device = {});
  static Event joystickAxis(int axis, double value, JoystickPtr device = {});
  static Event joystickHat(int hat, std::string_view direction, JoystickPtr device = {});
  static Event plugged(bool in, JoystickPtr device);
  static Event focus(bool gained);
  static Event visible(bool shown);
  static Event resize(double width, double height);
  static Event dropped(std::string_view path, bool folder = false);
  static Event quit(Value exit = {});
  static Event custom(std::string_view name, Value data = {});
  explicit Event(Kind kind = Kind::Custom) : kind(kind) {}

  Kind kind;
  std::string name = {};                // key, pad button or axis, hat direction, dropped path, text, custom event
  std::string scancode = {};            // a key's scancode
  double x = 0, y = 0, dx = 0, dy = 0;  // position and movement; new size; wheel steps
  double value = 0;                     // position of an axis; pressure of a touch
  int number = 0;                       // mouse button (1 left, 2 right, 3 middle), raw button, axis or hat, from 1; touch id
  bool flag = false;                    // repeat, touch twin of a mouse event, focus gained, visible
  JoystickPtr device = {};
  Value data = {};  // data of a custom event; exit value of a quit
};

class Events {
 public:
  virtual ~Events() = default;
  // Moves what has arrived into the queue; the only operation that talks to the system.
  virtual void pump() = 0;
  virtual std::optional<Event> poll() = 0;
  virtual void post(Event event) = 0;                             // "intent_uri", "audiosuspend", a quit …
  virtual void keyEvent(std::string_view key, bool pressed) = 0;  // as if typed: it is down until it is released

  virtual bool isDown(std::string_view key) const = 0;
  virtual bool isScancodeDown(std::string_view scancode) const = 0;
  virtual std::string scancodeOf(std::string_view key) const = 0;
  virtual bool isMouseDown(int button) const = 0;
  virtual std::pair<double, double> mousePosition() const = 0;  // always inside the window
  virtual const std::vector<JoystickPtr>& joysticks() const = 0;
  virtual bool addMappings(std::string_view textOrFile) = 0;  // of controllers, before the first `pump`; false: nothing new
  virtual void textInput(bool on, Rect where = {}) = 0;       // text events, and the system's keyboard where it has one
};

// Keys, pointers and pads of this machine; open the window first. Without one there are still pads and posted events.
std::unique_ptr<Events> openEvents();

}  // namespace host
