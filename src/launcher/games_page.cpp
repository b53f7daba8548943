// The shelf: choosing a cartridge and a save, and starting the game.
#include <cmath>

#include "core/dates.hpp"
#include "core/launch_options.hpp"
#include "host/files.hpp"
#include "host/system.hpp"
#include "launcher/launcher_context.hpp"
#include "launcher/web_clip.hpp"
#include "save/cart_store.hpp"

namespace launcher {

// Measures of the shelf in the current layout. `top` is the y of the board's upper edge and
// `middle` the x handed to Shelf::place(). cardBox(), drawShelf() and gamesPage() take their
// numbers from here, so painted cards, their press areas and the drag distance agree; change a
// size here rather than in one of them.
struct Board {
  float top, width, gap, middle, thickness;  // `width`: of the chosen card
  Rect clip;

  static Board of(const Layout& l) {
    if (l.wide()) return {376, 224, 28, l.width / 2, 8, l.window};
    if (l.upright()) return {300, 208, 22, l.width / 2, 8, l.window};
    if (l.low()) return {172, 112, 14, l.width / 2, 5, l.window};
    // Here the shelf shares the window with the saves: the clip ends at x = 176 whatever the
    // window's left edge is, and gamesPage() starts the saves column at 184. The middle, 88, is
    // half of 176, not half of the layout's width.
    return {172, 112, 12, 88, 5, {l.window.x, l.window.y, 176 - l.window.x, l.window.h}};
  }
};

// The resting place comes from the shelf; just the chosen card is lifted while `drop` runs from 1
// to 0, which added() starts after an import. With a 224 wide card it begins 24 above the board,
// lands at age 0.6 (`drop` at 0.064), rises again by 6 at age 0.8 and rests at age 1. Narrower
// cards scale this down: 112 gives 12 and 3.
Rect LauncherContext::cardBox(size_t index) const {
  Board board = Board::of(ui.layout);
  Rect box = shelf.place(index, board.middle, board.top, board.width, board.gap);
  if (index != shelf.chosen || !shelf.drop.moving()) return box;
  float age = 1 - std::cbrt(shelf.drop.at());  // undoes the easing: the card must accelerate while falling, and bounce once
  float bounce = (age - 0.6f) / 0.4f;
  box.y -= board.width / 224 * (age < 0.6f ? 24 * (1 - age * age / 0.36f) : 24 * bounce * (1 - bounce));
  return box;
}

// Paints the board first and the cards over it, in shelf order and within the clip. It asks
// cardBox() for the places, as gamesPage() does for the controls, so a falling card is drawn where
// its control is.
static void drawShelf(LauncherContext& d, Paint& paint) {
  Board board = Board::of(d.ui.layout);
  const Rect& clip = board.clip;
  paint.clip(clip);
  Color wood = lighter(GROUND, 0.16f);
  paint.fill({clip.x, board.top, clip.w, board.thickness}, wood);
  paint.fill({clip.x, board.top, clip.w, 1}, lighter(wood, 0.22f));
  paint.fade({clip.x, board.top + board.thickness, clip.w, 14}, faded(BLACK, 0.33f));
  for (size_t i = 0; i < d.shelf.cards.size(); ++i) {
    const Card& card = d.shelf.cards[i];
    Rect box = d.cardBox(i);
    // The margin of 8 keeps a card that is just outside the clip, so one is skipped when it lies
    // further out than that on either side.
    if (box.x > clip.x + clip.w + 8 || box.x + box.w < clip.x - 8) continue;
    // Distance from the shelf's moving position, counted in cards and capped at 1. The size
    // changes over at half a card, while the last argument of draw() slides from 1 in the middle
    // to 0.8 one card away; at 0.3 it is 0.94.
    float away = std::min(std::abs(float(i) - d.shelf.at.at()), 1.f);
    float size = board.width * card.look.width() * (away < 0.5f ? 1 : Shelf::RESTING);
    // A copy, because `added` is set just for this frame: a card being imported is drawn as if it
    // were there already, with cover() told how far the import has come. The shelf's own card
    // stays as it is.
    CardLook look = card.look;
    const import::ImportJob* job = d.imports.busy() ? d.imports.job() : nullptr;
    bool filling = job && !card.cart && job->edition == card.edition().id;
    look.added |= filling;
    d.art.draw(paint, look, box, size, 1 - 0.2f * away);
    if (filling) d.art.cover(paint, look, box, job->progress);
    if (i != d.shelf.chosen || !d.ui.sheet().empty()) d.art.finish(paint, look, box, 0);
  }
  paint.unclip();
}

static std::string badgesText(const core::Strings& S, int badges) { return badges == 1 ? S("1 badge") : S("%d badges", badges); }

// Both times go through the user's date options, and the formatted dates are compared, so "today"
// means the calendar day and not the last 24 hours. A time of zero or less gives an empty text.
static std::string whenText(const LauncherContext& d, int64_t seconds) {
  if (seconds <= 0) return {};
  core::Dates then = core::Dates::of(d.options, double(seconds)), now = core::Dates::of(d.options, double(d.services.core.clock.wall()));
  return then.date == now.date ? d.S("Today %s", then.time) : then.date;
}

// A card's state: the text below it and its main button.
struct LauncherContext::CardFacts {
  std::string line{};
  bool bad = false;
  Control main{};
  // Stays false unless factsOf() reaches its last branch, so a card that is not ready cannot be
  // started from its button or its save rows.
  bool playable = false;
};

// The first matching branch wins, and the order matters: a running import hides an older failure,
// a cart lacking its base edition is handled before the edition's own troubles, and a missing
// manifest comes before failures, as another image would not help there. The last branch, for
// ready cards, relies on the saves having been read, which gamesPage() does just before the call.
LauncherContext::CardFacts LauncherContext::factsOf(Card& card) {
  const core::Edition& edition = card.edition();
  const import::ImportJob* job = imports.busy() ? imports.job() : nullptr;
  CardFacts facts;
  // An empty `press` is the way to get a disabled button: `enabled` is derived from it, so the two
  // cannot disagree.
  auto button = [&](const char* id, std::string text, const std::function<void()>& press) {
    facts.main = {.id = id, .text = std::move(text), .style = Control::Style::Main, .enabled = bool(press), .press = press};
  };
  auto add = [&] { button("add", S("Add cartridge…"), [this] { chooseImage(); }); };

  if (job && job->edition == edition.id && !card.cart) {
    // The cast cuts off the fraction: a progress of 0.426 shows as 42 %, and 100 % appears when
    // the progress has reached 1.
    facts.line = S("Adding: %d %%", int(job->progress * 100));
    button("adding", S("Cancel"), [this] { cancelImport(); });
    facts.main.progress = job->progress;
  } else if (!card.ready && card.cart) {
    facts.line = S("Needs %s.", edition.launcherName());
    add();
  } else if (!card.ready && services.core.versions.revisions(edition.id).empty()) {
    facts.line = S("Tarnwick needs an import manifest to read this cartridge. It belongs here:") + " " + services.files.saveFolder() + "/" +
                 edition.manifest();
    button("folder", S("Open folder"), [this] { openFolder("tools"); });
  } else if (auto failure = imports.failures.find(edition.id); !card.ready && failure != imports.failures.end()) {
    facts.line = failure->second;
    facts.bad = true;
    add();
  } else if (!card.ready) {
    facts.line = S("Add the image of your own %s cartridge.", edition.launcherName());
    if (!shelf.saves(card).empty()) facts.line += " " + S("Your saves are still there.");  // an update may have made its cache too old
    add();
  } else {
    const SaveRow* save = card.active();
    // An import of another edition blocks playing too, matching start() and newGame(), which
    // return at once while one is busy.
    facts.playable = !job;
    facts.line = S("A new adventure");
    // The slot must exist and have its `meta` to be described and played. Without an active save
    // the line above stays, and the button leads to a new game through start().
    if (save && save->slot.exists && save->slot.meta) {
      facts.line = (save->slot.name.empty() ? save->name(S) : save->slot.name) + " · " + badgesText(S, save->slot.meta->badges) + " · " +
                   save->slot.meta->timeText;
    } else if (save) {
      facts.line = S("This save cannot be read.");
      facts.bad = true;
      facts.playable = false;
    }
    // Missing mods outrank whatever the save said: line and button are replaced, and `playable`
    // turns false, which also stops the active save's row from starting. The way past it is "Play
    // anyway" in secondRow(), which calls start() directly. "Get mods" is disabled while a fetch
    // runs or when there is no link for it.
    if (!card.missing.empty()) {
      facts.line = sentence(card.missing.front().message);
      facts.bad = true;
      facts.playable = false;
      bool fetching = fetch && fetch->busy();
      button("get", fetching ? S("Getting mods…") : S("Get mods"),
             !fetching && links.fetch ? [this] { getMods(); } : std::function<void()>());
    } else {
      button("play", S("Play"), facts.playable ? [this] { start(shelf.card()); } : std::function<void()>());
    }
  }
  return facts;
}

// Pressing a card does not start the game; it brings the card to the middle and hands the focus
// on, so a second press can.
void LauncherContext::press(size_t index) {
  shelf.choose(index, ui.still);
  ui.setFocus("play");
}

// Fills the view in a fixed order: the cards, the main button, the second row, then the column
// with the saves. Later steps count on it, as the cards are found by their shelf index at the
// front of `controls`.
void LauncherContext::gamesPage(View& view) {
  const Layout& l = ui.layout;
  Board board = Board::of(l);
  for (size_t i = 0; i < shelf.cards.size(); ++i) {
    Control c{.id = shelf.cards[i].id(), .text = shelf.cards[i].look.name(), .box = cardBox(i), .style = Control::Style::Card};
    c.on = i == shelf.chosen;
    c.press = [this, i] { press(i); };
    // Moving the focus onto a card is enough to choose it; the buttons and the saves below then
    // belong to that card.
    c.reached = [this, i] { shelf.choose(i, ui.still); };
    if (shelf.cards[i].ready || shelf.cards[i].cart)
      c.more = [this, i] {
        shelf.choose(i, ui.still);
        cardMenu();
      };
    view.controls.push_back(std::move(c));
  }
  view.drag = {{board.clip.x, 0, board.clip.w, board.top},
               [this, board](float distance) {
                 // The drag that moves the shelf by one card. In the wide layout this is 224 * 0.7
                 // + 28 = 184.8, so dragging 92.4 to the left adds half a card to the position.
                 // The clamp below counts on a shelf with at least one card.
                 float step = board.width * 0.7f + board.gap;
                 shelf.at.set(std::clamp(shelf.at.at() - distance / step, 0.f, float(shelf.cards.size() - 1)));
               },
               [this, board](float speed) {
                 // Lets the shelf run on for a fifth of the speed before it settles on the nearest
                 // card: in the wide layout a release at -924 goes 924 * 0.2 / 184.8 = 1 card
                 // further.
                 float to = shelf.at.at() - speed * 0.2f / (board.width * 0.7f + board.gap);
                 shelf.choose(size_t(std::lround(std::clamp(to, 0.f, float(shelf.cards.size() - 1)))), ui.still);
               }};
  // The sum is made as int because `chosen` is unsigned: one step back from card 0 gives -1, which
  // is raised to 0 instead of wrapping to a huge index.
  view.wheel = [this](int steps) { shelf.choose(size_t(std::max(int(shelf.chosen) + steps, 0)), ui.still); };
  view.backdrop = [this](Paint& paint) { drawShelf(*this, paint); };

  Card& card = shelf.card();
  // Has to come before factsOf() and the uses of `card.saves` below, which dereference the list
  // without asking whether it was read.
  if (card.ready) shelf.saves(card);
  CardFacts facts = factsOf(card);
  std::string mainId = facts.main.id;
  // Must run while `controls` holds nothing but the cards: each gets the main button below it, and
  // the index in the next line is the shelf's.
  for (Control& c : view.controls) c.below = mainId;
  view.controls[shelf.chosen].value = facts.line;
  view.focus = mainId;

  float x = l.wide() ? 32 : l.small() ? 12 : 20, width = l.wide() ? 328 : l.low() ? 200 : l.small() ? 152 : l.width - 40;
  Rect main{x, board.top + (l.wide() ? 110 : l.low() ? 52 : l.small() ? 42 : 86), width, l.small() ? 36.f : 56.f};
  Type type = l.nameType(), quiet{l.small() ? 12.f : 15.f};
  bool centred = l.small() && !l.low();
  float nameLine = board.top + (l.wide() ? 64 : l.low() ? 27 : l.small() ? 30 : 48);
  view.labels.push_back(
      {paint.cut(card.look.name(), type, width), centred ? board.middle : x, nameLine, type, TEXT, centred ? Align::Centre : Align::Left});

  bool hasList = card.ready && !card.saves->empty();
  // The line goes beside the buttons if it fits there in one row. Otherwise, and in the centred
  // layout, which has no place for it, it can become a paragraph in the column further down.
  bool fits = !centred && paint.width(facts.line, quiet) <= width;
  if (fits) view.labels.push_back({facts.line, x, board.top + (l.wide() ? 88 : l.low() ? 43 : 70), quiet, facts.bad ? FAILURE : QUIET});
  facts.main.box = main;
  if (card.ready || card.cart) facts.main.more = [this] { cardMenu(); };
  view.controls.push_back(facts.main);
  secondRow(view, card, {x, main.y + (l.small() ? 42 : l.wide() ? 68 : 66), width, l.small() ? 30.f : l.wide() ? 44.f : 46.f});

  float bottom = l.height - (l.upright() ? l.barHeight() : l.hintHeight()) - (l.small() ? 4 : 8);
  // Low is asked before small, since a layout can be both. The height is filled in afterwards from
  // the bottom edge. In the last case a ready card's second row ends at board.top + 86 + 66 + 46 =
  // 198, so the column begins at 212.
  Rect saves = l.wide()    ? Rect{392, 450, std::min(l.width - 424, 960.f), 0}
               : l.low()   ? Rect{226, board.top + 18, l.width - 236, 0}
               : l.small() ? Rect{184, 38, l.width - 194, 0}
                           : Rect{20, board.top + (card.ready ? 212 : 160), l.width - 40, 0};
  saves.h = bottom - saves.y;
  Column column(view, l, paint, "saves", saves, ui.scrolled("saves"));
  // The notice for this edition, a table with `text` and `ok`. The wide layout shows it in place
  // of the "Saves" heading, cut to one row; the others give it a paragraph above the list.
  Value told = saveNotice->get(card.edition().id);
  if (told.isTable() && !l.wide()) column.paragraph(std::string(told["text"].text()), told["ok"].truthy() ? TEXT : FAILURE);
  if (l.wide() && (hasList || told.isTable()))
    view.labels.push_back({told.isTable() ? paint.cut(told["text"].text(), {15, true}, saves.w) : S("Saves"),
                           saves.x,
                           437,
                           {15, true},
                           told.isTable() && !told["ok"].truthy() ? FAILURE : QUIET});
  // In the centred layout a harmless line is left out when the saves are listed, since their rows
  // tell the same. Bad news is shown in any case.
  if (!fits && (!centred || !hasList || facts.bad)) column.paragraph(facts.line, facts.bad ? FAILURE : QUIET);
  if (hasList)
    for (const SaveRow& row : *card.saves) saveRow(column, card, row, facts.playable);
}

// Holds up to two buttons: "Play anyway" or "New game", depending on whether mods are missing, and
// "More". The handlers ask for shelf.card() when pressed instead of keeping `card`, which is just
// a reference for building the view.
void LauncherContext::secondRow(View& view, const Card& card, Rect area) {
  std::vector<Control> buttons;
  if (!card.missing.empty() && card.ready) {
    buttons.push_back({.id = "anyway", .text = S("Play anyway"), .enabled = !imports.busy(), .press = [this] {
                         ui.ask(S("Play without them?"), S("The cart's seal breaks, and stays broken in this save."), S("Cancel"),
                                S("Play anyway"), [this] { start(shelf.card()); });
                       }});
  } else if (card.ready && !card.saves->empty()) {
    buttons.push_back({.id = "new", .text = S("New game"), .enabled = !imports.busy(), .press = [this] { newGame(shelf.card()); }});
  }
  if (card.ready || card.cart) buttons.push_back({.id = "more", .text = S("More"), .press = [this] { cardMenu(); }});
  float gap = ui.layout.small() ? 6 : ui.layout.wide() ? 8 : 12, count = float(buttons.size());
  for (size_t i = 0; i < buttons.size(); ++i) {
    // The buttons share the row equally. In the wide layout two of them get (328 - 8) / 2 = 160
    // each; a single one takes the full 328.
    float width = (area.w - gap * (count - 1)) / count;
    buttons[i].box = {area.x + float(i) * (width + gap), area.y, width, area.h};
    buttons[i].style = Control::Style::Button;
    buttons[i].more = [this] { cardMenu(); };
    view.controls.push_back(std::move(buttons[i]));
  }
}

// Pressing a row that is not active makes it the active one; pressing the active row starts it,
// provided `playable` was true when the view was built. So changing to another save and playing it
// takes two presses.
void LauncherContext::saveRow(Column& column, const Card& card, const SaveRow& row, bool playable) {
  Control c{.id = "slot:" + row.slot.id, .text = row.name(S), .mark = Control::Mark::Ring};
  c.on = row.active;
  if (!row.slot.exists) {
    c.note = S("This save cannot be read.");
    c.failed = true;
  } else {
    c.note = whenText(*this, row.slot.savedAt);
    // The note has room for one thing, so the more serious one replaces the date: a broken seal
    // first, then a cart whose hash differs from the one stored with the save. A save without a
    // stored hash gets no such remark.
    if (row.slot.sealBroken)
      c.note = S("Seal broken");
    else if (card.cart && !row.slot.cartHash.empty() && row.slot.cartHash != card.hash)
      c.note = S("Played with an earlier version");
    if (row.slot.meta) {
      c.value = row.slot.meta->timeText;
      c.valueNote = badgesText(S, row.slot.meta->badges) + " · " + S("%d caught", row.slot.meta->dexCount);
    }
  }
  c.press = [this, id = row.slot.id, active = row.active, playable] {
    Card& chosen = shelf.card();
    if (active) {
      if (playable) start(chosen);
      return;
    }
    services.saves.setActiveSlot(shelf.scope(chosen), id);
    afterSaves({});
  };
  c.more = [this, id = row.slot.id] { saveMenu(id); };
  column.row(std::move(c));
}

// Common end of changes to the saves. A failure becomes a notice, but the options are read again
// and the shelf told either way, so the page shows what is stored and not what was intended.
void LauncherContext::afterSaves(const Result<>& done) {
  if (!done) showSaveNotice(shelf.card(), false, done.error());
  options = services.saves.loadOptions();
  shelf.changed();
  ui.changed();
}

// The handlers copy scope, slot and texts because they run later, when afterSaves() may have had
// the list read anew; `row` and `card` must not be captured. A slot that has vanished meanwhile
// opens no menu.
void LauncherContext::saveMenu(const std::string& slot) {
  const Card& card = shelf.card();
  save::Scope scope = shelf.scope(card);
  auto row = std::find_if(card.saves->begin(), card.saves->end(), [&](const SaveRow& r) { return r.slot.id == slot; });
  if (row == card.saves->end()) return;
  std::string name = row->name(S), label = row->slot.label;
  Sheet menu{.name = "menu", .title = name};
  menu.rows.push_back({.id = "rename", .text = S("Rename…"), .press = [this, scope, slot, label] {
                         ui.edit(S("Name of this save"), label, [this, scope, slot](const std::string& text) {
                           afterSaves(services.saves.renameSlot(scope, slot, text));
                         });
                       }});
  // A save that cannot be read can still be renamed and deleted, but there is nothing to copy or
  // edit. The editor is offered for saves of plain editions, not for those of carts.
  if (row->slot.exists) {
    menu.rows.push_back({.id = "copy", .text = S("Copy…"), .press = [this, scope, slot, name] {
                           ui.edit(S("Name of the copy"), S("Copy of %s", name), [this, scope, slot](const std::string& text) {
                             auto copy = services.saves.duplicateSlot(scope, slot, text);
                             afterSaves(copy ? Result<>() : fail(copy.error()));
                           });
                         }});
    if (links.openEditor && !card.cart)
      menu.rows.push_back({.id = "edit", .text = S("Edit…"), .press = [this, edition = card.editionId(), slot] {
                             leave = [this, edition, slot] { links.openEditor(edition, slot); };
                           }});
  }
  std::string what = name;
  if (row->slot.meta) what += " · " + row->slot.meta->timeText + " · " + badgesText(S, row->slot.meta->badges);
  menu.rows.push_back({.id = "delete", .text = S("Delete…"), .press = [this, scope, slot, what] {
                         ui.ask(S("Delete this save?"), what + "\n" + S("It cannot be brought back."), S("Keep it"), S("Delete"),
                                [this, scope, slot] { afterSaves(services.saves.deleteSlot(scope, slot)); });
                       }});
  ui.open(std::move(menu));
}

void LauncherContext::start(Card& card) {
  if (!card.ready || imports.busy()) return;
  if (updates_ < 2) readMods();  // not read yet before the first frame
  if (shelf.saves(card).empty()) return newGame(card);
  play(card);
}

// Remembers what is played last and which cart belongs to the edition. store() gets the whole
// `activeCart` table, so the entries of other editions are copied first; without that, playing one
// edition would forget the carts of the rest. Playing without a cart clears the edition's entry.
void LauncherContext::play(const Card& card) {
  auto carts = table();
  if (Value chosen = options->get("activeCart"); chosen.isTable())
    for (const auto& [edition, cart] : *chosen.table()) carts->set(edition, cart);
  carts->set(card.edition().id, card.cart ? Value(card.cartId()) : Value());
  store(*table({{"lastVersion", card.editionId()}, {"activeCart", carts}}));
  // Starting is put off: Launcher::update() runs `leave` as its last step, when the launcher is
  // done with this frame. The ids are captured as copies, so the start does not depend on the
  // card.
  leave = [this, edition = card.editionId(), cart = card.cartId()] { startGame(edition, cart, {}); };
}

// The new slot must be the active one before play(), which names no slot. afterSaves() stands
// between them because play() builds on `options`, and these have to be the ones stored after the
// slot was activated.
void LauncherContext::newGame(Card& card) {
  if (!card.ready || imports.busy()) return;
  save::Scope scope = shelf.scope(card);
  std::string slot = services.saves.slotForNewGame(scope);
  if (slot.empty() || !services.saves.setActiveSlot(scope, slot)) return say(S("Settings could not be saved."));
  afterSaves({});
  play(card);
}

// Handles a request to start a given card once, since `boot` is emptied on reading. A named slot
// must be known, even if a new game is asked for; no slot means to go on with the active save. If
// the check fails, the shelf has already moved, but no save was touched.
void LauncherContext::startRequested() {
  Value asked = std::exchange(boot, {});
  bool there = shelf.choose(asked["boot"].text(), asked["cart"].text(), true);
  Card& card = shelf.card();
  std::string slot(asked["slot"].text());
  // Both arms yield a temporary, which the reference keeps alive, so this is a list of its own
  // that later changes to the shelf do not affect.
  const auto& saves = there && card.ready ? shelf.saves(card) : std::vector<SaveRow>();
  bool known = std::any_of(saves.begin(), saves.end(), [&](const SaveRow& row) { return row.slot.id == slot; });
  if (!there || !card.ready || (!slot.empty() && !known)) return say(S("That save is no longer there."));
  if (asked["newGame"].truthy()) return newGame(card);
  if (!slot.empty()) {
    services.saves.setActiveSlot(shelf.scope(card), slot);
    afterSaves({});
  }
  start(card);
}

// The rows depend on the card: a ready one can be given a shortcut, a cart can be shared or
// removed, and a plain edition can take another image. An edition that is not ready has no rows,
// and then no sheet opens. The handlers keep ids rather than the card, as the shelf may be filled
// again before they run.
void LauncherContext::cardMenu() {
  const Card& card = shelf.card();
  std::string edition = card.editionId(), cart = card.cartId();
  Sheet menu{.name = "menu", .title = card.look.name()};
  auto row = [&](const char* id, std::string text, std::function<void()> press) {
    menu.rows.push_back({.id = id, .text = std::move(text), .press = std::move(press)});
  };
  if (card.ready) {
    shelf.saves(shelf.card());  // reads them, should they not be known yet
    const SaveRow* save = card.active();
    std::string command = core::LaunchOptions::commandFor(edition, save ? save->slot.id : "", {}) + (cart.empty() ? "" : " --cart=" + cart);
    row("shortcut", S("Shortcut…"), [this, command] {
      Sheet sheet{.name = "question",
                  .title = S("Start it directly"),
                  .text = S("A shortcut that starts Tarnwick with this leads straight here:") + "\n" + command,
                  .focus = "ok"};
      sheet.answers = {
          {.id = "copy",
           .text = S("Copy"),
           .press = [this, command] { say(services.system.setClipboard(command) ? S("Copied.") : S("There is no clipboard here.")); }},
          {.id = "ok", .text = S("OK"), .press = [] {}}};
      ui.open(std::move(sheet));
    });
    if (services.system.os() == "iOS")
      row("home", S("Add to Home Screen"), [this, edition, cart] {
        auto added = WebClip{services.carts, services.platform}.install(edition, cart);
        if (added)
          say(S("%s was added.", *added));
        else
          showError(added.error());
      });
  }
  if (card.cart) {
    row("mods", S("Mods"), [this, edition, cart] {
      openPage("mods");
      scopeEdition = edition;
      scopeCart = cart;
    });
    row("share", S("Share…"), [this, cart] { shareCart(cart); });
    row("remove", S("Remove…"), [this, cart, name = card.look.name()] {
      ui.ask(S("Remove %s?", name), S("Its saves stay, and are there again when you install it again."), S("Keep it"), S("Remove"),
             [this, cart] {
               auto done = services.carts.uninstall(cart);
               if (!done) showError(done.error());
               art.forget(cart);
               reload();
               shelf.fill(true);
             });
    });
  } else if (card.ready) {
    row("image", S("Add another image…"), [this] { chooseImage(); });
    if (links.openTouchControlsEditor)
      row("touch", S("Touch layout"), [this, edition] { leave = [this, edition] { links.openTouchControlsEditor(edition); }; });
  }
  if (!menu.rows.empty()) ui.open(std::move(menu));
}

}  // namespace launcher
