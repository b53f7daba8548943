/*
 * Slides a drawer over the paused game, from which the player resumes, changes the save, starts
 * anew or leaves. A key, a pad button, a swipe or a held Select ends in Overlay::open(), which
 * resets the game's input and lets the Drawer read the active game, its slot and the time of its
 * last save. While it is open, update() moves the slide and the sound, and draw() paints the
 * drawer over a captured picture of the game. Choices that leave the game do not act at once: they
 * store a function in `act`, which update() calls after closing the drawer, so that sound and
 * input are restored first.
 */
#include "launcher/overlay.hpp"

#include <cctype>
#include <cmath>

#include "core/dates.hpp"
#include "core/frame_window.hpp"
#include "core/input.hpp"
#include "host/audio.hpp"
#include "launcher/cached_page.hpp"
#include "launcher/shelf.hpp"
#include "launcher/ui.hpp"
#include "launcher/window_fit.hpp"
#include "render/key_capture.hpp"
#include "save/cart_store.hpp"

namespace launcher {

FIELDS(Overlay, focus, sheet, controls)

const Operation Overlay::OPERATIONS[2] = {
    {"press", [](Args a) { return Results(self<Overlay>(a).press(argument(a, 1).text())); }},
    {"type", [](Args a) { self<Overlay>(a).type(argument(a, 1).text()); }},
};

static constexpr float FADE = 0.1f, SLIDE = 0.15f;  // seconds

// The state behind Overlay. Its callbacks hold `this`, so it must stay where it was created. `ui`
// is built from `links` and `paint` and has to be declared after them.
struct Overlay::Drawer {
  Drawer(Overlay& owner, const LauncherServices& given, LauncherLinks lent)
      : overlay(owner),
        services(given),
        links(std::move(lent)),
        paint(given.graphics),
        art(given.graphics),
        ui({.page = [this](View& view) { build(view); },
            .command =
                [this](Action action) {
                  if (action == Action::Back) close();
                },
            .events = given.events,
            .pads = given.core.input.gamepads,
            .padNavigation = links.padNavigation},
           paint) {}

  Overlay& overlay;
  LauncherServices services;
  LauncherLinks links;
  Paint paint;
  CardArt art;
  Ui ui;
  // Used when the host lends no strings of its own.
  core::Strings english;

  CardLook look;      // of the running game
  save::Scope scope;  // of its saves
  // The active slot, and the time of its last save as text. An empty `saved` means never saved.
  std::string slot, saved;
  // `in` runs from 0 (hidden) to 1 (fully open). `sound` is a factor for `volume` and runs from 1
  // to 0.
  EasedValue in{0}, sound{1};
  Ref<host::Image> game;  // the paused game's picture
  CachedPage page;
  double volume = 1;          // before fading out
  std::function<void()> act;  // the chosen action, called after the drawer is closed
  bool bare = false;          // shows only a question
  // The clock time at which Select went down, or 0 while it is not held.
  double selectHeld = 0;
  // A finger that may be opening the drawer: its id, where it started and when.
  struct Pull {
    int id;
    double x, since;
  };
  std::optional<Pull> pull;

  const core::Strings& S() const { return *ui.strings; }
  void open();
  void close();
  void fit();
  void drawPage();
  void build(View& view);
  void leaveFor(const Ref<Table>& shell);
  void ask(const std::string& answer, std::function<void()> action);
  std::string loss() const;
  void otherSaves();
  std::string timeOf(int64_t seconds) const;
};

Overlay::Overlay(const LauncherServices& services, LauncherLinks links)
    : drawer_(std::make_unique<Drawer>(*this, services, std::move(links))) {}
// Stands here because the unique_ptr can destroy a Drawer only where the type is complete.
Overlay::~Overlay() = default;

// Empty for a time of 0 or less, which callers take as "never saved". Both dates are made with the
// same options, so comparing them as text tells whether it was today.
std::string Overlay::Drawer::timeOf(int64_t seconds) const {
  if (seconds <= 0) return {};
  Value options = services.saves.loadOptions();
  core::Dates then = core::Dates::of(options, double(seconds)), now = core::Dates::of(options, double(services.core.clock.wall()));
  return (then.date == now.date ? S()("today") : then.date) + " " + then.time;
}

void Overlay::Drawer::open() {
  ui.strings = overlay.host.strings ? overlay.host.strings : &english;
  ui.still = services.saves.loadOptions()->get("reduceMotion").truthy();
  std::string cart = services.saves.getCart();
  look = {.edition = &services.core.versions.active()};
  scope = cart.empty() ? services.saves.edition() : services.saves.cart(cart);
  // Without a cart, fail("") makes the condition false. The look then stays that of the plain
  // edition, as it does for a cart that cannot be loaded.
  if (auto installed = cart.empty() ? fail("") : services.carts.get(cart)) {
    look.cart = cart;
    look.title = installed->cart->get("title").text();
    look.shell = installed->cart->get("shell").text();
  }
  slot = services.saves.activeSlot(scope);
  saved = timeOf(services.saves.slotSavedAt(scope, slot));
  while (!ui.sheet().empty()) ui.close();
  // Makes hasPicture() false, so that the next draw() captures the game as it is now and not as it
  // was at the last opening.
  game = nullptr;
  fit();
  bare = false;
  ui.changed();
  ui.setFocus("resume");
  ui.waitForRelease();
  in.set(0);
  in.go(1, SLIDE);
  if (services.audio) {
    // Has to be read before the fade begins, because close() returns to it. Overlay::open()
    // ignores a second call, which would otherwise remember a faded volume.
    volume = services.audio->volume();
    sound.set(1);
    sound.go(0, FADE);
  }
}

// Releases held buttons, so that the game does not see them as presses.
void Overlay::Drawer::close() {
  ui.release();
  overlay.open_ = false;
  services.core.input.reset();
  if (services.audio) services.audio->setVolume(volume);
}

void Overlay::Drawer::leaveFor(const Ref<Table>& shell) {
  act = [this, shell] { overlay.host.leave(shell); };
}

// Acts without a question only if the host can tell that nothing is unsaved. If it cannot tell,
// the player is asked.
void Overlay::Drawer::ask(const std::string& answer, std::function<void()> action) {
  if (overlay.host.unsaved && !overlay.host.unsaved()) return action();
  ui.ask(S()("Leave this game?"), loss(), S()("Keep playing"), answer, std::move(action));
}

std::string Overlay::Drawer::loss() const {
  return saved.empty() ? S()("This game was never saved: all of it will be lost.")
                       : S()("What you did since your last save (%s) will be lost.", saved);
}

void Overlay::Drawer::otherSaves() {
  Sheet menu{.name = "menu", .title = S()("Continue another save")};
  std::string edition(look.edition->id), cart = look.cart;
  for (const save::SlotListing& listed : services.saves.listSlots(scope)) {
    // The slot being played is no other save, and an empty slot has nothing to continue.
    if (listed.id == slot || !listed.exists) continue;
    SaveRow row{listed};
    Control c{.id = listed.id, .text = row.name(S()), .note = timeOf(listed.savedAt)};
    // timeOf() writes "today" for use within a sentence, but here it opens the note.
    if (!c.note.empty()) c.note[0] = char(std::toupper(c.note[0]));
    if (listed.meta) c.value = listed.meta->timeText;
    c.press = [this, edition, cart, id = listed.id] {
      ask(S()("Continue it"), [=, this] {
        // A game without a cart passes no value instead of an empty text.
        leaveFor(table({{"boot", edition}, {"cart", cart.empty() ? Value() : Value(cart)}, {"slot", id}}));
      });
    };
    menu.rows.push_back(std::move(c));
  }
  if (menu.rows.empty()) menu.text = S()("There is no other save of this game.");
  menu.answers.push_back({.id = "back", .text = S()("Back"), .press = [] {}});
  ui.open(std::move(menu));
}

void Overlay::Drawer::build(View& view) {
  if (bare) return;
  const Layout& l = ui.layout;
  // At most 340 wide, and 86% of a narrow layout: 300 gives 258. drawPage() uses the same formula
  // for the ground behind, so both must change together.
  float width = std::min(340.f, l.width * 0.86f), side = l.small() ? 10 : 16, row = l.small() ? 36 : 50;
  std::string edition(look.edition->id), cart = look.cart;
  Ref<Table> fresh = table({{"boot", edition}, {"cart", cart.empty() ? Value() : Value(cart)}, {"newGame", true}});
  float card = l.small() ? 44 : 72, cardHeight = card * look.height(), top = l.small() ? side : 28, head = std::max(cardHeight, 30.f);

  view.labels.push_back({paint.cut(look.name(), {l.small() ? 17.f : 24.f, true}, width - card - 3 * side),
                         side + 8 + card * look.width() + side,
                         top + head / 2 - 2,
                         {l.small() ? 17.f : 24.f, true},
                         TEXT});
  view.labels.push_back({saved.empty() ? S()("Not saved yet") : S()("Saved %s", saved),
                         side + 8 + card * look.width() + side,
                         top + head / 2 + 18,
                         {l.small() ? 11.f : 14.f},
                         QUIET});
  // Captures copies of the measurements, because it is called for drawing after build() has
  // returned.
  view.backdrop = [=, this](Paint& p) {
    art.draw(p, look, {side + 8, top + (head - cardHeight) / 2, card * look.width(), cardHeight}, card * look.width());
  };

  Rect area{side, top + head + (l.small() ? 10 : 26), width - 2 * side, 0};
  area.h = l.height - area.y - (l.small() ? 4 : 36);
  Column column(view, l, paint, "drawer", area, ui.scrolled("drawer"));
  // Returns the control so that the caller can still change it, as "resume" does to be marked.
  auto add = [&](const char* id, const std::string& text, std::function<void()> press) {
    Control c{.id = id, .text = text, .style = Control::Style::Row, .press = std::move(press)};
    return &column.row(std::move(c), row);
  };
  add("resume", S()("Resume"), [this] { close(); })->on = true;
  add("other", S()("Continue another save"), [this] { otherSaves(); });
  add("new", S()("New game"), [=, this] { ask(S()("New game"), [=, this] { leaveFor(fresh); }); });
  add("games", S()("All games"), [this] { ask(S()("Leave"), [this] { leaveFor(table({{"screen", "games"}})); }); });
  add("inbox", S()("Add a game"), [this] { ask(S()("Leave"), [this] { leaveFor(table({{"screen", "inbox"}})); }); });
  if (!links.systemQuit) {
    column.space(l.small() ? 2 : 10);
    // Two steps: the answer to the question sets `act`, and only update() then calls quit().
    add("quit", S()("Quit Tarnwick"), [this] { ask(S()("Quit"), [this] { act = [this] { overlay.host.quit(); }; }); });
  }
  if (l.wide()) view.labels.push_back({(ui.byPad() ? "B  " : "F12  ") + S()("Resume"), side + 8, l.height - 22, {13}, QUIET});
}

void Overlay::Drawer::fit() {
  Layout layout = fitToWindow(services, paint);
  // Called every frame, so an unchanged layout must not count as a change of the page.
  if (layout == ui.layout) return;
  ui.layout = layout;
  ui.changed();
}

// Without `host.leave` there is nowhere to go, and the drawer stays shut. The input is reset so
// that no button stays held in the paused game.
void Overlay::open() {
  if (open_ || !host.leave) return;
  open_ = true;
  drawer_->services.core.input.reset();
  if (drawer_->links.resetTouch) drawer_->links.resetTouch();
  drawer_->open();
}

// Asks a single question, without the drawer's page, before the game is given up. If the drawer
// cannot open, `then` runs at once.
void Overlay::ask(const core::ServiceOwner::Loss& loss, std::function<void()> then) {
  if (!host.leave) return then();
  open();
  Drawer& d = *drawer_;
  while (!d.ui.sheet().empty()) d.ui.close();
  // Must follow open(), which sets it to false.
  d.bare = true;
  // An empty function still counts as an action, so update() closes the drawer. A null one would
  // leave it open.
  auto stay = [&d] { d.act = [] {}; };
  d.ui.open({.name = "question",
             .title = d.S()(loss.title),
             .text = d.loss(),
             .answers = {{.id = "no", .text = d.S()("Keep playing"), .press = stay},
                         {.id = "yes", .text = d.S()(loss.answer), .press = [&d, then = std::move(then)] { d.act = then; }}},
             .focus = "no",
             .back = stay});
}

// True means that the key was used here and is not for the game. While a key is being captured for
// an assignment, the drawer leaves it alone.
bool Overlay::gameKey(std::string_view key) {
  if (drawer_->services.core.input.captureArmed || !host.leave || !render::KeyCapture::alwaysLeavesGame(key)) return false;
  open();
  drawer_->ui.setByPad(false);
  return true;
}

bool Overlay::gameButton(std::string_view button) {
  if (drawer_->services.core.input.captureArmed || !host.leave || !render::KeyCapture::alwaysLeavesGame(button)) return false;
  open();
  drawer_->ui.setByPad(true);
  return true;
}

// Opens the drawer by a swipe from the left edge. Watches use a two-finger gesture instead.
void Overlay::observeTouch(std::string_view phase, int id, double x, double y) {
  auto& pull = drawer_->pull;
  if (drawer_->links.watch || open_) return pull.reset();
  auto mode = drawer_->services.window.mode();
  double now = drawer_->services.core.clock.now();
  // A swipe must start within 24 of the left edge and in the upper half. Without a window mode a
  // height of 768 is assumed, so the limit is 384.
  if (phase == "pressed" && x < 24 && y < (mode ? mode->height : 768) / 2.0) pull = {id, x, now};
  if (!pull || pull->id != id) return;
  // The finger has half a second to move 72 to the right: from x = 10 it must reach 82. Other
  // fingers are ignored above.
  if (phase == "released" || now - pull->since > 0.5) return pull.reset();
  if (x - pull->x < 72) return;
  pull.reset();
  open();
}

// Opens the drawer by holding Select alone, because consoles reserve the middle button.
void Overlay::poll() {
  Drawer& d = *drawer_;
  double now = d.services.core.clock.now();
  bool held = false;
  if (d.services.events && !d.services.core.input.captureArmed)
    for (const auto& pad : d.services.events->joysticks()) {
      bool other = false;
      // Select together with any of these is a combination meant for the game, and it starts the
      // count again.
      for (std::string_view button : {"a", "b", "x", "y", "start", "dpup", "dpdown", "dpleft", "dpright", "leftshoulder", "rightshoulder"})
        other |= pad->isDown(button);
      held |= pad->isDown("back") && !other;
    }
  if (!held) {
    d.selectHeld = 0;
  } else if (d.selectHeld == 0) {
    // The first frame only notes the time, and the drawer opens once a full second has passed.
    d.selectHeld = now;
  } else if (now - d.selectHeld >= 1) {
    d.selectHeld = 0;
    open();
    d.ui.setByPad(true);
  }
}

void Overlay::update(double dt) {
  Drawer& d = *drawer_;
  if (!open_) return;
  d.fit();
  // With less motion a step of a whole second is taken, longer than SLIDE, so the drawer is there
  // in one frame. The |= keeps an earlier mark and still runs both steps.
  d.page.stale |= d.in.step(d.ui.still ? 1 : dt);
  // At a volume of 0.8 and half way through the fade, 0.4 is set.
  if (d.sound.step(dt) && d.services.audio) d.services.audio->setVolume(d.volume * d.sound.at());
  d.page.stale |= d.ui.update(dt);
  focus = d.ui.focus();
  sheet = d.ui.sheet();
  controls = d.ui.controls();
  // Taken out before it is called, so it runs once and may itself set a new action. Closing comes
  // first, as close() resets the input and the volume for whatever follows.
  if (auto act = std::exchange(d.act, nullptr)) {
    d.close();
    act();
  }
}

void Overlay::Drawer::drawPage() {
  const Layout& l = ui.layout;
  // At 0 the drawer lies its whole width to the left, at 1 in its place. With a width of 340 and
  // the window at 0, half way gives a shift of -170 and an edge at 170.
  float width = std::min(340.f, l.width * 0.86f) - l.window.x, shift = (in.at() - 1) * width, edge = l.window.x + shift + width;
  paint.begin();
  paint.picture(game, l.window);
  paint.fill(l.window, faded(BLACK, 0.5f * in.at()));
  if (!bare) {
    // The three strips overlap, so the shadow is darkest in the 6 next to the edge, where all of
    // them lie, and lightest from 12 to 18.
    for (float reach : {18.f, 12.f, 6.f}) paint.fill({edge, l.window.y, reach, l.window.h}, faded(BLACK, 0.12f));
    paint.fill({l.window.x + shift, l.window.y, width, l.window.h}, GROUND);
  }
  paint.end();
  ui.shift = bare ? 0 : shift;
  ui.draw(look.accent());
}

// A picture that was lost or no longer has the window's size in pixels counts as none, and draw()
// captures a new one.
bool Overlay::hasPicture() const {
  auto [width, height] = drawer_->services.window.pixelSize();
  const auto& game = drawer_->game;
  return game && game->alive() && game->width() == width && game->height() == height;
}

void Overlay::draw() {
  Drawer& d = *drawer_;
  host::Graphics* g = d.services.graphics;
  if (!open_ || !g || !g->active()) return;
  d.fit();
  if (!hasPicture()) {
    d.game = g->newImage(g->capture());
    d.page.stale = true;
  }
  d.page.draw(*g, d.ui.layout, d.paint, [&d] { d.drawPage(); });
}

void Overlay::handle(const host::Event& event) {
  using Kind = host::Event::Kind;
  // The key or button that opens the drawer also closes it, and it never reaches the controls.
  const bool opener =
      (event.kind == Kind::KeyPressed || event.kind == Kind::GamepadPressed) && render::KeyCapture::alwaysLeavesGame(event.name);
  if (!opener) return drawer_->ui.handle(event);
  if (event.kind != Kind::KeyPressed || !event.flag) drawer_->close();  // ignores repeats of the key that opened it
}

bool Overlay::press(std::string_view id) { return drawer_->ui.press(id); }
void Overlay::type(std::string_view text) { drawer_->ui.handle(host::Event::text(text)); }

}  // namespace launcher
