// `InputRouter`: passes the input events of a running game on, to the first that takes them: a mod, the screen on top, the touch overlay,
// the game's own keys, the buttons of the handheld. Releases reach the buttons first, so that nothing stays down when a screen took the
// keys meanwhile.
#pragma once

#include "core/game.hpp"
#include "host/events.hpp"

namespace owner {

struct GameKeys {                                  // what each generation decides for itself
  virtual void press(std::string_view key) = 0;    // after the mods have let it through
  virtual bool chord(std::string_view digit) = 0;  // SELECT with a pad button. False: the button is pressed after all
  virtual void cycleSpeed(int direction) = 0;
  virtual void wheel(int direction) = 0;
};

class InputRouter {
 public:
  InputRouter(core::Game& game, GameKeys& keys, std::function<void()> releaseMods)
      : game_(game), gameKeys_(keys), releaseMods_(std::move(releaseMods)) {}

  void handle(const host::Event& event);
  void key(std::string_view key, bool pressed);
  void releaseAll();          // nothing is held any more
  void restoreHeldButtons();  // presses again what is physically held

 private:
  template <class Payload>
  void offerToMods(events::Hook hook, Payload payload, FunctionRef<void()> builtIn);
  void pad(const host::JoystickPtr& pad, std::string_view button, bool pressed);
  void padButton(const host::JoystickPtr& pad, std::string_view button, bool pressed);  // also for a stick or trigger that acts as a button
  void padAxis(const host::JoystickPtr& pad, std::string_view axis, double value);
  void joystick(const host::Event& event);
  bool speedKey(std::string_view action);

  struct Pointer {  // a press that mods were told of, so that they must hear of its end, too
    int id = 0;     // id of a touch, or MOUSE
    double x = 0, y = 0, pressure = 0;
    int button = 0, held = 0;
  };
  static constexpr int MOUSE = -1;
  Pointer* pointer(int id);
  void touch(const host::Event& event);
  void mouse(const host::Event& event);
  void tellPointer(std::string_view phase, const Pointer& pointer, double dx, double dy, int button = 0);
  void cancelPointers();

  core::Game& game_;
  GameKeys& gameKeys_;
  const std::function<void()> releaseMods_;
  std::vector<Pointer> pointers_;
};

}  // namespace owner
