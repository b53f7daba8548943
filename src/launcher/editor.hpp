// `Editor`: base of the screens that take over the window while the launcher waits behind them. Each builds a page from its own data;
// input, sheets, drawing and scripting are shared. Scripts get it instead of the launcher.
#pragma once

#include "launcher/cached_page.hpp"
#include "launcher/launcher.hpp"
#include "launcher/ui.hpp"

namespace launcher {

struct Editor : Object {
  RECORD(Editor)
  Editor(std::string screen, const LauncherServices& services, std::string padNavigation = {});

  void update(double dt);  // may call `leave` at its end: keep the editor alive until it returns
  void draw();             // clear the window first
  virtual void handle(const host::Event& event) { ui.handle(event); }  // receives all events that the launcher would get
  virtual bool mayClose() { return true; }  // called when the program should end; false: the player must be asked first
  virtual void unload() {}                  // frees loaded resources; nothing may be called after it

  bool press(std::string_view id) { return ui.press(id); }
  void type(std::string_view text) { ui.handle(host::Event::text(text)); }

  bool isLauncher = true;
  std::string screen, focus, sheet;
  ControlList controls;
  std::string capturePath;  // the next frame is saved there as a PNG

  static const Operation OPERATIONS[2];

 protected:
  virtual void build(View& view) = 0;
  virtual void back() = 0;                     // the player presses Back
  virtual void turnPage(int) {}                // 1 or −1
  virtual bool step(double) { return false; }  // once a frame; true: the page has changed

  LauncherServices services;
  core::Strings S;
  Paint paint;
  Ui ui;
  std::function<void()> leave;  // called at the end of an update, to close the editor
  Color accent = rgb(0xd9a066);

 private:
  void fit();
  CachedPage page_;
  std::string reportedFocus_;  // the focus as last reported to scripts
};

}  // namespace launcher
