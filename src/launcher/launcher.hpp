// `Launcher`: the home screen. A shelf of cartridges to pick up and play, and all that is done outside of a game. Works
// without graphics too: its controls are built in `update`, and `draw` only shows them. Scripts drive it by name.
#pragma once

#include <memory>

#include "base/object.hpp"
#include "host/events.hpp"
#include "launcher/controls.hpp"
#include "launcher/links.hpp"

namespace import {
class ImportJob;
}

namespace launcher {

struct Desk;

struct Launcher : Object {
  RECORD(Launcher)
  // `bootOptions`: none, so far.
  using Play = std::function<void(const std::string& edition, const std::string& cart, const Value& bootOptions)>;

  // `shell`: where it opens, {`screen`} or {`boot`, `cart`, `slot`, `newGame`}; none: a cold start. Calls nothing back.
  Launcher(const LauncherServices& services, LauncherLinks links, Play play, const Value& shell = {});
  ~Launcher() override;

  void update(double dt);                 // `play` comes last: keep the launcher alive until this has returned
  void draw();                            // on a cleared window
  void handle(const host::Event& event);  // every event but key releases; it sorts out touch twins itself
  void prepareOverlayHandoff();           // another owner takes the window …
  void resumeAfterOverlay();              // … and gives it back
  void ignoreReturningPointer();          // a press may still come from the game that was left
  void savesChanged(const std::string& edition);
  bool busy() const;                    // an import runs: launch requests wait
  void invited(std::string_view code);  // to a room of somebody else

  // For scripted runs. False: there is no such control, or it is off. Done in the next `update`.
  bool press(std::string_view id);
  void type(std::string_view text);

  bool isLauncher = true;
  std::string screen;         // "games" "mods" "options" "inbox" "about"
  std::string edition, cart;  // the chosen card
  std::string focus, sheet;   // the control that has it; the kind of the open sheet
  std::string notice;         // a line on top of every page, until the next press
  Ref<Table> saveNotice;      // by edition: {`ok`, `text`}, above that card's saves until the next press there
  Ref<Table> job;             // null: none. {`busy`, `progress`, `step`, `message`, `edition`}
  ControlList controls;
  std::string capturePath;  // the next frame is written there as a PNG

  static const Operation OPERATIONS[2];

 private:
  void publish();

  std::unique_ptr<Desk> desk_;
  bool pressed_ = false;  // since the last update
};

// The window's owner while a scripted run imports a cartridge.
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
