// `Overlay`: the drawer over a running game, through which one leaves it. The game stands still while it is open.
#pragma once

#include <memory>

#include "launcher/launcher.hpp"

namespace launcher {

struct Overlay : Object {
  RECORD(Overlay)
  explicit Overlay(const LauncherServices& services, LauncherLinks links);
  ~Overlay() override;

  struct Host {  // written by each boot; without it the drawer does not open
    std::function<void(const Value& shell)> leave;
    std::function<void()> quit;
    std::function<bool()> unsaved{};         // false: nothing would get lost
    const core::Strings* strings = nullptr;  // the game's text catalog
  } host;

  void open();
  // The same question as before each of its own ways out, over the game alone. `then` comes once the drawer is shut, or never.
  void ask(const core::ServiceOwner::Loss& loss, std::function<void()> then);
  bool isOpen() const { return open_; }

  // While it is closed it sees every press and touch before the game does. True: it took the press.
  bool gameKey(std::string_view key);
  bool gameButton(std::string_view button);
  void observeTouch(std::string_view phase, int id, double x, double y);  // "pressed" "moved" "released"
  void poll();                                                            // once a frame, before the game's update

  // While it is open it has the window.
  void update(double dt);
  void draw();
  bool hasPicture() const;  // of the game, which need not be drawn again: it stands still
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
