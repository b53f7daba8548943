// `Launcher`: the home screen with the shelf of cartridges, and everything that is done outside a game. Also works without graphics:
// `update` builds its controls and `draw` only shows them. Scripts press controls by id.
#pragma once

#include <memory>

#include "base/object.hpp"
#include "host/events.hpp"
#include "launcher/controls.hpp"
#include "launcher/launcher_links.hpp"

namespace import {
class ImportJob;
}

namespace launcher {

struct LauncherContext;

struct Launcher : Object {
  RECORD(Launcher)
  // `bootOptions`: reserved, always none.
  using Play = std::function<void(const std::string& edition, const std::string& cart, const Value& bootOptions)>;

  // `shell`: the first page, {`screen`} or {`boot`, `cart`, `slot`, `newGame`}; none: a cold start. The constructor makes no callbacks.
  Launcher(const LauncherServices& services, LauncherLinks links, Play play, const Value& shell = {});
  ~Launcher() override;

  void update(double dt);                 // may call `play` at its end: keep the launcher alive until it returns
  void draw();                            // clear the window first
  void handle(const host::Event& event);  // every event except key releases; it filters mouse events that duplicate touches
  void prepareOverlayHandoff();           // an editor takes the window …
  void resumeAfterOverlay();              // … and returns it
  void ignoreReturningPointer();          // a press may still be held from the game that was left
  void savesChanged(const std::string& edition);
  bool busy() const;                    // an import is running: launch requests must wait
  void invited(std::string_view code);  // to another player's room

  // For scripts; carried out in the next `update`. False: the control does not exist or is disabled.
  bool press(std::string_view id);
  void type(std::string_view text);

  bool isLauncher = true;
  std::string screen;         // "games" "mods" "options" "inbox" "about"
  std::string edition, cart;  // the chosen card
  std::string focus, sheet;   // the focused control's id; the kind of the open sheet
  std::string notice;         // shown above every page, until the next press
  Ref<Table> saveNotice;      // by edition: {`ok`, `text`}, shown above that card's saves until the next press there
  Ref<Table> job;             // null: no import. {`busy`, `progress`, `step`, `message`, `edition`}
  ControlList controls;
  std::string capturePath;  // the next frame is saved there as a PNG

  static const Operation OPERATIONS[2];

 private:
  void publish();

  std::unique_ptr<LauncherContext> context_;
  bool pressed_ = false;  // since the last update
};

// Takes the launcher's place while a scripted run imports a cartridge.
class HeadlessLauncher {
 public:
  HeadlessLauncher(import::ImportJob& job, host::Graphics* graphics) : job_(job), graphics_(graphics) {}
  void update(double dt);
  void draw();
  void filedropped(const std::string& path);

 private:
  import::ImportJob& job_;
  host::Graphics* graphics_;
};

}  // namespace launcher
