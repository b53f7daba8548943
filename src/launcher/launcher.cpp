/*
 * Connects the launcher's pages with the host's events and with the shell. handle() passes input
 * on and notes that something was pressed; update() first takes over what the shell changed in the
 * public fields, then moves the context on and publishes its state again if that reported a
 * change. A page that wants to hand over to a game or an editor sets `leave`, which update() runs
 * last. HeadlessLauncher does without pages and runs a single import job, printing its progress.
 */
#include "launcher/launcher.hpp"

#include <cmath>

#include "launcher/box_page.hpp"
#include "launcher/launcher_context.hpp"
#include "launcher/online_page.hpp"

namespace launcher {

FIELDS(Launcher, isLauncher, screen, edition, cart, focus, sheet, notice, saveNotice, job, controls, capturePath)

const Operation Launcher::OPERATIONS[2] = {
    {"press", [](Args a) { return Results(self<Launcher>(a).press(argument(a, 1).text())); }},
    {"type", [](Args a) { self<Launcher>(a).type(argument(a, 1).text()); }},
};

// Publishing here gives the shell filled fields before the first update().
Launcher::Launcher(const LauncherServices& services, LauncherLinks links, Play play, const Value& shell)
    : context_(std::make_unique<LauncherContext>(services, std::move(links), std::move(play), shell)) {
  context_->fit();
  publish();
}
Launcher::~Launcher() = default;

// Dropped files are just collected here, and neither they nor focus changes reach the ui. Presses
// are noted for the next update() and then handled by the ui like other input.
void Launcher::handle(const host::Event& event) {
  using Kind = host::Event::Kind;
  switch (event.kind) {
    case Kind::FileDropped:
      return context_->dropped.push_back(event.name);
    case Kind::Focus:
      if (event.flag && context_->screen == "inbox") context_->readInbox();
      return;
    case Kind::KeyPressed:
    case Kind::GamepadPressed:
    case Kind::JoystickPressed:
    case Kind::MousePressed:
    case Kind::TouchPressed:
      pressed_ = true;
      break;
    default:
      break;
  }
  context_->ui.handle(event);
}

bool Launcher::press(std::string_view id) {
  bool known = context_->ui.press(id);
  pressed_ |= known;
  return known;
}
void Launcher::type(std::string_view text) { context_->ui.handle(host::Event::text(text)); }

void Launcher::publish() {
  LauncherContext& d = *context_;
  screen = d.screen;
  edition = d.shelf.card().editionId();
  cart = d.shelf.card().cartId();
  focus = d.ui.focus();
  sheet = d.ui.sheet();
  controls = d.ui.controls();
  notice = d.notice;
  saveNotice = d.saveNotice;
  const import::ImportJob* running = d.imports.job();
  job = !running ? nullptr
                 : table({{"busy", running->busy},
                          {"progress", running->progress},
                          {"step", running->step},
                          {"message", running->message},
                          {"edition", running->edition}});
}

void Launcher::update(double dt) {
  LauncherContext& d = *context_;
  // The shell may change `notice` and `saveNotice`.
  if (notice != d.notice) {
    d.notice = notice;
    d.ui.changed();
  }
  if (saveNotice != d.saveNotice) {
    // An emptied notice becomes an empty table, as gamesPage() calls get() on it without a check.
    d.saveNotice = saveNotice ? saveNotice : table();
    d.ui.changed();
  }
  if (focus != d.ui.focus()) d.ui.setFocus(focus);

  if (d.links.presence) d.links.presence(dt);
  // The flag is cleared as it is passed, so a press counts for one update.
  if (d.update(dt, std::exchange(pressed_, false))) publish();
  // Taken out before the call, so it runs once, and after publish(), when nothing here needs the
  // context any more.
  if (auto leave = std::exchange(d.leave, nullptr)) leave();
}

// The path is handed over for one frame and cleared, so a capture is not repeated.
void Launcher::draw() { context_->draw(std::exchange(capturePath, {})); }

void Launcher::prepareOverlayHandoff() {
  context_->ui.release();
  if (context_->box) context_->box->leave();
}
// Input held while the overlay was open must not press anything here, and saves may have changed
// meanwhile, so both are started afresh.
void Launcher::resumeAfterOverlay() {
  context_->ui.release();
  context_->ui.waitForRelease();
  savesChanged("");
}
void Launcher::ignoreReturningPointer() { context_->ui.waitForRelease(); }
void Launcher::savesChanged(const std::string&) {
  context_->reload();
  if (context_->box) context_->box->savesChanged();
}
void Launcher::invited(std::string_view code) {
  if (context_->online) context_->online->invited(code);
}
bool Launcher::busy() const { return context_->imports.busy(); }

void HeadlessLauncher::update(double) { job_.update(); }

void HeadlessLauncher::draw() {
  if (!graphics_) return;
  // Rounded down, so 0.999 shows 99 %. A message from the job takes the place of name and
  // percentage.
  int percent = int(std::floor(job_.progress * 100));
  std::string name = job_.edition.empty() ? "…" : std::string(core::GameVersion::find(job_.edition)->launcherName());
  graphics_->setColor({1, 1, 1, 1});
  graphics_->print(job_.message.empty() ? name + "  " + std::to_string(percent) + " %" : job_.message, 16, 16);
}

void HeadlessLauncher::filedropped(const std::string& path) { job_.start(path); }

}  // namespace launcher
