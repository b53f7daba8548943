// Shared by all pages: options, notices, file dialogs, and the frame around a page.
#include "launcher/launcher_context.hpp"

#include "core/launch_options.hpp"
#include "host/files.hpp"
#include "host/system.hpp"
#include "launcher/box_page.hpp"
#include "launcher/online_page.hpp"

namespace launcher {

// An entry with only two texts uses its title as heading too: the mods page is "Mods" in both
// places, while the inbox has the tab "Add" and the heading "Add a game".
struct PageName {
  std::string_view id, title, heading = title;
};
// The order is shared with `BUILDERS` in the constructor, which is indexed by `placeOf`, so a new
// page must go into both tables at the same place. It is also the order of the tabs and of the
// next and previous page commands.
static constexpr PageName PAGES[] = {
    {"games", core::Strings::source("Games")},     {"box", core::Strings::source("Box"), core::Strings::source("Storage box")},
    {"online", core::Strings::source("Online")},   {"mods", core::Strings::source("Mods")},
    {"options", core::Strings::source("Options")}, {"inbox", core::Strings::source("Add"), core::Strings::source("Add a game")},
    {"about", core::Strings::source("About")}};

// An unknown id gives 0, the games page, so callers can index the tables without a check.
static size_t placeOf(std::string_view page) {
  auto at = std::find_if(std::begin(PAGES), std::end(PAGES), [&](const PageName& p) { return p.id == page; });
  return at == std::end(PAGES) ? 0 : size_t(at - PAGES);
}

// Pages without their module keep their place in the table, so that indices still fit `BUILDERS`;
// they are only skipped here.
static bool shown(const LauncherContext& d, const PageName& page) {
  return (page.id != "box" || d.box) && (page.id != "online" || d.online);
}

// Walks round the table by `by` places until a visible page comes up. Going back is a step of size
// - 1: from games, 0 + 6 modulo 7 gives 6, the about page. Without box and online, the page after
// games is mods. The loop ends because the other pages are always shown.
static std::string_view pageBeside(const LauncherContext& d, std::string_view page, size_t by) {
  size_t at = placeOf(page);
  do {
    at = (at + by) % std::size(PAGES);
  } while (!shown(d, PAGES[at]));
  return PAGES[at].id;
}

// Sets up the shelf and the first page but starts no game: a requested start is only kept in
// `boot` until the first update. The functions given to `ui` and `imports` use members that are
// constructed later, such as `box` and `screen`, so they must not be called before those exist.
LauncherContext::LauncherContext(const LauncherServices& given, LauncherLinks lent, Launcher::Play playing, const Value& shell)
    : services(given),
      links(std::move(lent)),
      startGame(std::move(playing)),
      paint(given.graphics),
      art(given.graphics),
      ui({.page =
              [this](View& view) {
                using Page = void (LauncherContext::*)(View&);
                static constexpr Page BUILDERS[] = {
                    &LauncherContext::gamesPage,   &LauncherContext::boxPage,   &LauncherContext::onlinePage, &LauncherContext::modsPage,
                    &LauncherContext::optionsPage, &LauncherContext::inboxPage, &LauncherContext::aboutPage};
                (this->*BUILDERS[placeOf(screen)])(view);
                frame(view);
              },
          .command =
              [this](Action action) {
                // True means that the box page used up the Back command itself. Otherwise the next
                // line leaves for the games page.
                if (action == Action::Back && screen == "box" && box->back()) return;
                if (action == Action::Back && screen != "games") openPage("games");
                if (action == Action::NextPage) openPage(pageBeside(*this, screen, 1));
                if (action == Action::PreviousPage) openPage(pageBeside(*this, screen, std::size(PAGES) - 1));
                if (action == Action::Play && screen == "games") ui.press("play");
              },
          .events = given.events,
          .pads = given.core.input.gamepads,
          .padNavigation = links.padNavigation},
         paint),
      shelf(services),
      imports(given.importer, {.added = [this](const std::string& edition, const std::string& path) { added(edition, path); },
                               .failed =
                                   [this](const std::string& message) {
                                     if (screen != "inbox") say(message);  // that page shows the failure itself
                                     shelf.fill(true);                     // the import may have removed an older cache
                                     markMissing();
                                   }}) {
  ui.strings = &S;
  reload();
  shelf.fill(false);
  if (links.box && links.boxMedia) box = std::make_unique<BoxPage>(*this);
  if (links.online) online = std::make_unique<OnlinePage>(*this, *links.online);

  auto& cards = shelf.cards;
  // Counts editions only, not the carts made for them, whereas `first` accepts either kind of
  // card.
  size_t ready = size_t(std::count_if(cards.begin(), cards.end(), [](const Card& c) { return c.ready && !c.cart; }));
  auto first = std::find_if(cards.begin(), cards.end(), [](const Card& c) { return c.ready; });
  Value last = options->get("lastVersion"), cart = options->get("activeCart")[last.text()];
  // Tries the cart played last, then the plain edition, in case that cart is no longer on the
  // shelf.
  bool known = shelf.choose(last.text(), cart.text(), true) || shelf.choose(last.text(), "", true);
  // The first ready card replaces the stored choice if that is unknown, or if just one edition is
  // ready and the stored choice is not. With several ready editions, a known choice stays even
  // when it cannot be played.
  if (first != cards.end() && (!known || (ready == 1 && !shelf.card().ready))) shelf.choose(size_t(first - cards.begin()), true);

  shelf.leaveUnsavedGames();

  screen = "games";
  // No table means a cold start: without a ready edition the player lands on the page for adding
  // one, and a watch with exactly one goes straight into the chosen game.
  if (!shell.isTable()) {
    if (ready == 0) screen = "inbox";
    if (ready == 1 && links.watch) boot = table({{"boot", shelf.card().editionId()}, {"cart", shelf.card().cartId()}});
  } else if (!shell["boot"].isNone()) {
    boot = shell;
  } else if (Value wanted = shell["screen"]; wanted == "inbox" || wanted == "about") {
    screen = wanted.text();
  } else if (wanted == "online" && online) {
    screen = "online";
    online->enter();
    online->tell(shell["result"].text());
    if (const Value invite = shell["invite"]; invite.isText()) online->invited(invite.text());
  } else if (wanted == "online") {
    say(S("Online play is not part of this version."));
  }
  if (screen == "inbox") readInbox();
  ui.setFocus(screen == "games" ? "play" : "");
}

LauncherContext::~LauncherContext() = default;

// Only an ASCII letter is raised, and the end is compared by byte, which also recognises the last
// byte of "…". "disk full" becomes "Disk full."; an empty text stays empty.
std::string LauncherContext::sentence(std::string_view message) {
  std::string text(message);
  if (text.empty()) return text;
  if (text[0] >= 'a' && text[0] <= 'z') text[0] = char(text[0] - 32);
  if (std::string_view(".!?)…").find(text.back()) == std::string_view::npos) text += '.';
  return text;
}

// Stored by edition, so an edition and its carts share one notice, and a newer one replaces it.
void LauncherContext::showSaveNotice(const Card& card, bool ok, std::string_view message) {
  saveNotice->set(card.edition().id, table({{"ok", ok}, {"text", sentence(message)}}));
  ui.changed();
}

// `options` is replaced only here and in `store`; both must refresh `ui.still` with it, or the
// animations would follow the old setting.
void LauncherContext::reload() {
  services.saves.invalidateOptionsCache();
  options = services.saves.loadOptions();
  ui.still = options->get("reduceMotion").truthy();
  shelf.changed();
  ui.changed();
}

void LauncherContext::boxPage(View& view) { box->build(view); }
void LauncherContext::onlinePage(View& view) { online->build(view); }

// On success the table returned by the save replaces `options`, so `changes` needs to hold only
// the keys that differ. On failure the old options stay in force and a notice appears.
bool LauncherContext::store(const Table& changes) {
  ui.changed();
  if (auto stored = services.saves.saveOptions(changes)) {
    options = stored;
    ui.still = options->get("reduceMotion").truthy();
    return true;
  }
  say(S("Settings could not be saved."));
  return false;
}

// The old page is left while `screen` still names it, and the new one is entered after the change.
// Opening the current page again is allowed: the box is left and entered anew, while online is
// entered without being left.
void LauncherContext::openPage(std::string_view page) {
  while (!ui.sheet().empty()) ui.close();
  if (screen != page) ui.turnPage();
  if (screen == "box") box->leave();
  if (screen == "online" && page != "online") online->leave();
  screen = page;
  ui.setFocus(page == "games" ? "play" : "");
  if (page == "inbox") readInbox();
  if (page == "mods") readMods();
  if (page == "box") box->enter();
  if (page == "online") online->enter();
}

void LauncherContext::openFolder(const std::string& path) {
  services.files.createFolder(path);
  openHostFolder(services.files.saveFolder() + "/" + path);
}

void LauncherContext::openHostFolder(const std::string& path) {
  if (!services.system.openFolder(path)) ui.tell(S("Folder"), path);
}

// The linked picker answers later through `stepPick`; the platform's picker returns its path at
// once, so `then` runs before this returns. With neither, nothing happens.
void LauncherContext::pick(const std::string& prompt, const FileKind& kind, std::function<void(const std::string& path)> then) {
  if (pick_) return;  // only one dialog at a time
  if (links.pickFile) {
    pick_ = links.pickFile(prompt, kind);
    picked_ = std::move(then);
  } else if (services.platform.pickFile) {
    if (auto path = services.platform.pickFile(); path && !path->empty()) then(*path);
  }
}

void LauncherContext::stepPick() {
  // The answer has two layers: nothing yet, so ask again in the next update; an answer without a
  // path, so no dialog could be shown; or a path, where an empty one ends the matter silently.
  auto answer = pick_ ? pick_() : std::nullopt;
  if (!answer) return;
  // Both members are released before `then` runs, so that it can open another dialog; `pick` would
  // refuse while `pick_` is set.
  pick_ = nullptr;
  auto then = std::move(picked_);
  if (!*answer) {
    // The page changes first, so that the message below, chosen by `screen`, can mention the
    // folder.
    if (screen == "games") openPage("inbox");
    bool folder = screen == "inbox";
    say(folder ? S("No file dialog here. Drop the file on this window, or copy it into the folder below.")
               : S("No file dialog here. Drop the file on this window."));
  } else if (!(*answer)->empty()) {
    then(**answer);
  }
  ui.changed();
}

void LauncherContext::updateModules(bool pressed) {
  // Old notices go before the other steps run, so that one raised during this update survives
  // until the next press.
  if (pressed) {
    notice.clear();
    if (screen == "games") saveNotice->set(shelf.card().edition().id, Value());
    ui.changed();
  }
  // The shell changes `saveNotice` without notification.
  if (Value told = saveNotice->get(shelf.card().edition().id); !(told == shownSaveNotice_)) {
    shownSaveNotice_ = told;
    ui.changed();
  }
  ++updates_;
  if (updates_ == 1 && !boot.isNone()) startRequested();
  if (updates_ == 2) {  // after the first frame is shown, so that the window opens quickly
    shelf.fill(true);
    readMods();
    importStale();
    ui.changed();
  }
  // The request is taken out at once and therefore handled a single time, even if no card matches
  // it.
  if (std::string tab = std::exchange(services.launch.pendingTab, {}); !tab.empty() && shelf.choose(tab, "", true)) {
    openPage(shelf.card().ready ? "games" : "inbox");
    if (!shelf.card().ready) say(S("Add your %s cartridge to play it.", shelf.card().edition().launcherName()));
  }
  // The list is emptied before the loop, so files that arrive meanwhile wait for the next update
  // instead of disturbing the iteration.
  for (const std::string& path : std::exchange(dropped, {})) addFile(path);
  if (imports.update()) ui.changed();
  stepPick();
  if (stepFetch()) ui.changed();
  if (screen == "online" && online->update()) ui.changed();
}

bool LauncherContext::update(double dt, bool pressed) {
  updateModules(pressed);
  fit();
  // Both steps are separate declarations because joining the calls with `||` would skip the second
  // while the first is moving. Reduced motion passes 1 in place of the frame time.
  const bool slid = shelf.at.step(ui.still ? 1 : dt), fell = shelf.drop.step(ui.still ? 1 : dt);
  if (slid || fell) ui.changed();
  idle_ = pressed ? 0 : idle_ + dt;
  // After 30 seconds without a press the finish stops at its current time, and a press lets it go
  // on from there.
  if (idle_ < 30 && !ui.still) shine_ += dt;
  if (screen == "box") page_.stale |= box->update(dt);  // before the page is built, since it may close parts of it
  // `exchange` returns the previous news, and the right side is a reference read after the new
  // value is stored, so this compares old with new.
  if (links.updateNews && screen == "about" && std::exchange(updateNews, links.updateNews()) != updateNews) ui.changed();
  bool changed = ui.update(dt);
  page_.stale |= changed;
  return changed;
}

// Upright windows share the bottom edge equally: 390 units and five visible pages give 78 each.
// Otherwise a tab is as wide as its text plus a gap. Wide windows first subtract all these widths
// from the right edge, so that the row ends 20 units before it.
static void pageNames(LauncherContext& d, View& view) {
  const Layout& l = d.ui.layout;
  const size_t count = size_t(std::ranges::count_if(PAGES, [&](const PageName& page) { return shown(d, page); }));
  Type type = l.upright() ? l.smallType(true) : l.rowType();
  float gap = l.small() ? 10 : 18, x = l.small() ? 3 : 0;
  if (l.wide()) {
    x = l.width - 20;
    for (const PageName& page : PAGES)
      if (shown(d, page)) x -= d.paint.width(d.S(page.title), type) + gap;
  }
  size_t i = 0;
  for (const PageName& name : PAGES) {
    if (!shown(d, name)) continue;
    Control page{.id = "page:" + std::string(name.id), .text = d.S(name.title), .style = Control::Style::Page};
    page.on = d.screen == name.id;
    // The id is a view of a literal in `PAGES`, so it stays valid for as long as the control is
    // kept.
    page.press = [&d, id = name.id] { d.openPage(id); };
    float width = l.upright() ? l.width / float(count) : d.paint.width(page.text, type) + gap;
    page.box =
        l.upright() ? Rect{float(i) * width, l.height - 52, width, 52} : Rect{x, l.wide() ? 12.f : 2.f, width, l.wide() ? 38.f : 25.f};
    x += width;
    ++i;
    view.controls.push_back(std::move(page));
  }
}

// The current notice, or the reminder that safe mode is on.
static std::string topLine(const LauncherContext& d) {
  return d.notice.empty() && d.options->get("safeMode").is(true) ? d.S("Safe mode: no mod runs.") : d.notice;
}

static void notices(LauncherContext& d, View& view) {
  const Layout& l = d.ui.layout;
  std::string text = topLine(d);
  const PageName& page = PAGES[placeOf(d.screen)];
  if (l.wide() && page.id != "games" && page.id != "box") view.labels.push_back({d.S(page.heading), l.body().x, 104, {28, true}, TEXT});
  if (text.empty()) {
    if (l.wide()) view.labels.push_back({"Tarnwick", 32, 37, {20, true}, TEXT});
    if (l.upright()) view.labels.push_back({page.id == "games" ? "Tarnwick" : d.S(page.heading), 20, 30, {20, true}, TEXT});
    return;
  }
  Type type = l.smallType();
  float left = l.small() ? 10 : 20, right = l.width - left, step = type.size + 4;
  // Needs the tabs to be in the view already, which is why `frame` calls `pageNames` first.
  if (l.wide()) right = view.find("page:games")->box.x - 16;
  auto lines = d.paint.wrap(text, type, right - left - 20);
  if (lines.size() > 3) lines.resize(3);
  // Small windows put the notice at the bottom, where `keyHints` makes room for it. Wide ones
  // centre it on 28 but keep it 2 from the top: three lines with a step of 20 are 68 high, and 28
  // - 34 = -6 becomes 2.
  float height = float(lines.size()) * step + 8, top = l.small() ? l.height - height - 1 : l.wide() ? std::max(28 - height / 2, 2.f) : 6;
  float widest = 0;
  for (const std::string& line : lines) widest = std::max(widest, d.paint.width(line, type));
  Rect box{left, top, widest + 20, height};
  // The earlier backdrop is moved into the new function and painted first; assigning without this
  // would lose it.
  auto under = std::move(view.backdrop);
  view.backdrop = [=](Paint& paint) {
    if (under) under(paint);
    paint.box(box, 7, lighter(PANEL, 0.06f));
  };
  for (size_t i = 0; i < lines.size(); ++i) view.labels.push_back({lines[i], box.x + 10, box.y + 3 + float(i + 1) * step - 3, type, TEXT});
}

static void keyHints(LauncherContext& d, View& view) {
  const Layout& l = d.ui.layout;
  if (l.upright() || (l.small() && !topLine(d).empty())) return;
  bool pad = d.ui.byPad(), carrying = d.screen == "box" && d.box->carrying();
  // If the focused control is not on this page, the hints describe the page's own default focus.
  const Control *there = view.find(d.ui.focus()), *chosen = there ? there : view.find(view.focus);
  // The play button may carry another text, and then the hint says "Choose".
  const bool play = chosen && chosen->id == "play" && chosen->text == d.S("Play");
  const std::pair<const char*, std::string> hints[] = {{pad ? "A" : "Enter", carrying ? d.S("Put down")
                                                                             : play   ? d.S("Play")
                                                                                      : d.S("Choose")},
                                                       {pad ? "B" : "Esc", carrying ? d.S("Let go") : d.S("Back")},
                                                       {pad ? "X" : "Tab", chosen && chosen->more ? d.S("More") : ""},
                                                       {pad ? "L R" : "Q E", d.S("Pages")}};
  Type key = l.smallType(true), type = l.smallType();
  float x = l.small() ? 10 : 32, baseline = l.height - (l.small() ? 6 : 11);
  for (const auto& [name, meaning] : hints) {
    if (meaning.empty()) continue;
    view.labels.push_back({name, x, baseline, key, faded(QUIET, 0.9f)});
    x += d.paint.width(name, key) + 5;
    view.labels.push_back({meaning, x, baseline, type, faded(QUIET, 0.75f)});
    x += d.paint.width(meaning, type) + (l.small() ? 12 : 20);
  }
}

// Runs after the page's builder, because the hints look up its controls. The strip starts inside
// the safe area but reaches the window's real edge: with `top` 748, `window.y` -20 and `window.h`
// 854 it is 86 high and ends at 834.
void LauncherContext::frame(View& view) {
  pageNames(*this, view);
  notices(*this, view);
  keyHints(*this, view);
  Rect window = ui.layout.window;
  float height = ui.layout.upright() ? 52 : ui.layout.hintHeight(), top = ui.layout.height - height;
  bool upright = ui.layout.upright();
  auto under = std::move(view.backdrop);
  view.backdrop = [=](Paint& paint) {
    if (under) under(paint);
    paint.fill({window.x, top, window.w, window.y + window.h - top}, upright ? DEEP : faded(BLACK, 0.28f));
    if (upright) paint.fill({window.x, top, window.w, 1}, LINE);
  };
}

}  // namespace launcher
