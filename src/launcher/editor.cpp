/*
 * Runs the frame of an editor screen: `update` fits the layout, steps the derived screen and its
 * controls, and exchanges state with scripts through plain fields, while `draw` shows the cached
 * page. Whatever changes the page marks it as stale, so that it is rendered again.
 */
#include "launcher/editor.hpp"

#include "host/files.hpp"
#include "launcher/window_fit.hpp"

namespace launcher {

FIELDS(Editor, isLauncher, screen, focus, sheet, controls, capturePath)

const Operation Editor::OPERATIONS[2] = {
    {"press", [](Args a) { return Results(self<Editor>(a).press(argument(a, 1).text())); }},
    {"type", [](Args a) { self<Editor>(a).type(argument(a, 1).text()); }},
};

Editor::Editor(std::string name, const LauncherServices& given, std::string padNavigation)
    : screen(std::move(name)),
      services(given),
      paint(given.graphics),
      ui({.page = [this](View& view) { build(view); },
          .command =
              [this](Action action) {
                if (action == Action::Back) back();
                if (action == Action::NextPage || action == Action::PreviousPage) turnPage(action == Action::NextPage ? 1 : -1);
              },
          .events = given.events,
          .pads = given.core.input.gamepads,
          .padNavigation = std::move(padNavigation)},
         paint) {
  ui.strings = &S;
  ui.waitForRelease();
}

void Editor::fit() {
  if (Layout layout = fitToWindow(services, paint); layout != ui.layout) ui.fit(layout);
}

void Editor::update(double dt) {
  fit();
  if (step(dt)) ui.changed();
  // Has to come before `ui.update`, since `focus` is overwritten with the actual one afterwards.
  if (focus != reportedFocus_) ui.setFocus(focus);  // a script has changed it
  if (ui.update(dt)) page_.stale = true;
  reportedFocus_ = focus = ui.focus();
  sheet = ui.sheet();
  controls = ui.controls();
  // Cleared before the call, so it runs once, and placed last because the editor may be gone
  // afterwards.
  if (auto next = std::exchange(leave, nullptr)) next();
}

void Editor::draw() {
  host::Graphics* g = services.graphics;
  if (!g || !g->active()) return;
  fit();
  page_.draw(*g, ui.layout, paint, [this] { ui.draw(accent); });
  // Taking the path empties it, so one request saves one frame.
  if (std::string path = std::exchange(capturePath, {}); !path.empty()) (void)host::NativeFiles::write(path, g->capture().encodePng());
}

}  // namespace launcher
