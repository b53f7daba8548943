// The on-screen pad, with all its services in plain memory. Its art is the real one.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/frame_window.hpp"
#include "display/screen_position.hpp"
#include "host/events_scripted.hpp"
#include "host/system_scripted.hpp"
#include "practice/memory_files.hpp"
#include "tests_support.hpp"
#include "touch/touch_controls.hpp"

namespace touch {

// Window size and pixel size come from the same two fields, so a test that changes them changes
// both together.
struct Pane : core::FrameWindow {
  int width = 800, height = 400;
  std::optional<host::WindowMode> mode() override { return host::WindowMode{.width = width, .height = height}; }
  std::pair<int, int> pixelSize() override { return {width, height}; }
};

// Constructed first and opened second, so that a test can alter pane, system, files or watch in
// between. Both skins and controls stay empty until open.
struct Pad {
  tests::Bench bench;
  import::MemoryFiles files;
  Pane pane;
  display::SafeArea safeArea{pane};
  host::ScriptedSystem system;
  host::ScriptedEvents events;
  host::Graphics* graphics = nullptr;
  core::TouchOverlay* watch = nullptr;
  std::optional<TouchSkin> skins;
  std::optional<TouchControls> controls;
  Ref<core::Game> game = make<core::Game>(bench.services());
  std::string heard;  // actions: "+menu" "-menu"
  std::function<void()> onAction;

  explicit Pad(host::Graphics* graphics = nullptr) : graphics(graphics) {
    system.variables["VASTREL_TOUCH"] = "1";
    system.vibrates = true;
    for (const char* name : {"dpad", "dpad_up", "dpad_down", "dpad_left", "dpad_right", "a", "b", "start", "select", "l", "r"}) {
      std::string path = std::string("assets/touch/") + name + ".png";
      // Art that cannot be read becomes an empty file instead of stopping the setup.
      files.files[path] = host::NativeFiles::read(path).value_or("");
    }
  }
  TouchControls& open(const Value& options = {}) {
    // Comes first because the links of controls refer to it.
    skins.emplace(files, pane, graphics);
    controls.emplace(TouchLinks{bench.input.operator*(), bench.versions, pane, safeArea, system, files, *skins, &events, graphics, watch});
    controls->init(game.get(), [this](std::string_view action, bool pressed) {
      // Noted before onAction runs, so the callback finds its own press in heard; a release does
      // not call it.
      heard += (pressed ? "+" : "-") + std::string(action) + " ";
      if (pressed && onAction) onAction();
    });
    controls->applyOptions(options);
    return *controls;
  }
  // Follows the order of the list, not of the presses: b and then a still gives "a b".
  std::string down() const {  // buttons of the handheld that are held
    std::string names;
    for (const char* button : {"up", "down", "left", "right", "a", "b", "start", "select", "l", "r"})
      if (bench.input->isTouchDown(button)) names += (names.empty() ? "" : " ") + std::string(button);
    return names;
  }
  // Empties the queue. An event other than KeyPressed is written as a release.
  std::string keys() {  // since the last call
    std::string typed;
    while (auto event = events.poll()) typed += (event->kind == host::Event::Kind::KeyPressed ? "+" : "-") + event->name + " ";
    return typed;
  }
  // Takes dx and dy as offsets from the centre of the control in the current layout, and passes on
  // what touchpressed returns. Needs open first.
  bool press(int id, PadControl control, double dx = 0, double dy = 0) {
    const PadZone& zone = controls->layout()[control];
    return controls->touchpressed(id, zone.cx + dx, zone.cy + dy);
  }
};

}  // namespace touch
