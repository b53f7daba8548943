// `StateStack`: the stack of screens on which generations 1 and 2 run. Only the top one updates; drawing starts at the highest visible
// opaque one, so a text box lies over the world and a battle replaces it.
#pragma once

#include <vector>

#include "base/object.hpp"
#include "events/runtime.hpp"

namespace core {

struct ScreenState : Object {
  RECORD(ScreenState)
  std::string screenId;  // "TitleState" …
  std::string name;
  bool isOpaque = false;                                       // covers everything below it
  bool isMenu = false, isBattle = false, isOverworld = false;  // these decide which game speed applies
  bool isFixedSpeed = false, isMinigame = false;               // always speed 1
  bool isPassive = false;                                      // only a picture: a world below it goes on

  virtual void enter(Args) {}
  virtual void exit() {}
  virtual void update(double) {}
  virtual void draw() {}
  virtual bool onKeyPressed(std::string_view) { return false; }  // true: the key is taken
  virtual bool onKeyReleased(std::string_view) { return false; }
  virtual bool onGamepadPressed(std::string_view /*button*/) { return false; }
  virtual bool onJoystickPressed(int /*number*/) { return false; }
  virtual void onGamepadReleased(std::string_view /*button*/) {}
  virtual void onJoystickReleased(int /*number*/) {}
};

struct StateStack : Object {
  RECORD(StateStack)
  explicit StateStack(events::Runtime& runtime) : runtime_(runtime) {}

  std::vector<Ref<ScreenState>> states;  // bottom first

  void init() { states.clear(); }  // without calling `exit` or raising events
  void push(Ref<ScreenState> state, Args arguments = {});
  Ref<ScreenState> pop();
  Ref<ScreenState> top() const { return states.empty() ? nullptr : states.back(); }
  void clear();
  void update(double dt);
  bool renderVisible(const ScreenState* state) const;
  bool fixedSpeed() const;     // one of the screens wants speed 1
  size_t visibleBase() const;  // index into `states`
  bool stopsWorld() const { return !states.empty() && !states.back()->isPassive; }
  void draw();

  static const Operation OPERATIONS[3];

 private:
  events::Runtime& runtime_;
  bool updating_ = false;
  std::vector<Ref<ScreenState>> left_;  // closed screens, kept to the end of the step: their own code may still be running
};

}  // namespace core
