// `Editor`: a screen that takes the window while the launcher waits behind it. Each builds its page from its own data; devices, sheets,
// drawing and what scripts see are the same for all. Scripts meet it in the launcher's place.
#pragma once

#include "launcher/kept_page.hpp"
#include "launcher/launcher.hpp"
#include "launcher/ui.hpp"

namespace launcher {

struct Editor : Object {
  RECORD(Editor)
  Editor(std::string screen, const LauncherServices& services, std::string padNavigation = {});

  void update(double dt);  // what it leaves for comes last: keep the editor alive until this has returned
  void draw();             // on a cleared window
  virtual void handle(const host::Event& event) { ui.handle(event); }  // all that the launcher gets
  virtual bool mayClose() { return true; }                             // the program ends; false: it asks first
  virtual void unload() {}                                             // frees what was loaded; nothing is asked of it afterwards

  bool press(std::string_view id) { return ui.press(id); }
  void type(std::string_view text) { ui.handle(host::Event::text(text)); }

  bool isLauncher = true;
  std::string screen, focus, sheet;
  ControlList controls;
  std::string capturePath;  // the next frame is written there as a PNG

  static const Operation OPERATIONS[2];

 protected:
  virtual void build(View& view) = 0;
  virtual void back() = 0;                     // the player wants to leave
  virtual void turnPage(int) {}                // to the next one, or the one before
  virtual bool step(double) { return false; }  // once a frame; true: something changed

  LauncherServices services;
  core::Strings S;
  Paint paint;
  Ui ui;
  std::function<void()> leave;  // the last step of an update
  Color accent = rgb(0xd9a066);

 private:
  void fit();
  KeptPage page_;
  std::string told_;  // the focus as it was published last
};

}  // namespace launcher
