// `Overlay`: the drawer over a running game, for leaving it and changing settings. The game is paused while it is open.
#pragma once

#include <memory>

#include "launcher/launcher.hpp"

namespace launcher {

struct Overlay : Object {
  RECORD(Overlay)
  explicit Overlay(const LauncherServices& services, LauncherLinks links);
  ~Overlay() override;

  struct Host {  // set at each boot; without it the drawer does not open
    std::function<void(const Value& shell)> leave;
    std::function<void()> quit;
    std::function<bool()> unsaved{};         // false: nothing would be lost
    const core::Strings* strings = nullptr;  // the game's translations
  } host;

  void open();
  // Shows only the question that every exit asks before progress is lost. `then` is called if the player agrees.
  void ask(const core::ServiceOwner::Loss& loss, std::function<void()> then);
  bool isOpen() const { return open_; }

  // While closed, it sees every press and touch before the game. True: the press was handled.
  bool gameKey(std::string_view key);
  bool gameButton(std::string_view button);
  void observeTouch(std::string_view phase, int id, double x, double y);  // "pressed" "moved" "released"
  void poll();                                                            // once a frame, before the game's update

  // While open, it receives all events and draws the window.
  void update(double dt);
  void draw();
  bool hasPicture() const;  // of the paused game, which need not be drawn again
  void handle(const host::Event& event);

  bool press(std::string_view id);
  void type(std::string_view text);
  std::string focus, sheet;
  ControlList controls;

  static const Operation OPERATIONS[2];

 private:
  struct Drawer;
  std::unique_ptr<Drawer> drawer_;
  bool open_ = false;
};

}  // namespace launcher
