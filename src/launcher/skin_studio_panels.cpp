// The skin studio's side panels: lists of pages and controls on the left, properties of the chosen item on the right.
#include <cmath>

#include "core/strings.hpp"
#include "launcher/skin_studio.hpp"

namespace launcher {

using touch::Orient;
using touch::SkinControl;
using touch::SkinPage;

// ROW is the height of a plain row, and rows that carry a note add 8 to it. SIDE is the panel
// width; the wide layout subtracts it twice from the display's width, so changing it also resizes
// the display.
static constexpr float ROW = 38, SIDE = 216;

// What a control does, in words for the player.
std::string SkinStudio::bindingText(std::string_view spec) const {
  // The keys are matched against the finished description, not against the raw spec. The words are
  // kept as source strings and go through S() only when one matches.
  static constexpr std::pair<std::string_view, std::string_view> WORDS[] = {
      {"fast_forward_hold", core::Strings::source("Fast, held")}, {"fast_forward_toggle", core::Strings::source("Fast, on and off")},
      {"soft_reset", core::Strings::source("Back to the title")}, {"menu", core::Strings::source("Menu")},
      {"overlay_next", core::Strings::source("Next page")},       {"overlay_prev", core::Strings::source("Page before")},
      {"decoration", core::Strings::source("Decoration")}};
  std::string text = touch::describeBind(spec);
  // Erasing moves the rest of the text to the same position, so the search resumes at that
  // position and not after it. A text like "GB A + GB B" would become "A + B".
  for (size_t at = text.find("GB "); at != text.npos; at = text.find("GB ", at)) text.erase(at, 3);
  for (const auto& [action, words] : WORDS)
    if (text == action) return S(words);
  // Anything outside the table, such as a combination, is shown as described and without S().
  return text;
}

// Fills the view in one of two arrangements. The wide one shows both panels and puts name, export
// and try in the top bar. The narrow one shows one panel, picked by details_, and leaves those
// three to the end of the left panel.
void SkinStudio::build(View& view) {
  const Layout& l = ui.layout;
  const Rect window = l.window;
  // The rectangle is captured by value because the backdrop is drawn after this method has
  // returned.
  view.backdrop = [window](Paint& paint) {
    paint.fill(window, GROUND);
    paint.fade(window, DEEP, false);
  };
  auto button = [&](const char* id, const std::string& text, float x, float y, float w, std::function<void()> press, bool main = false) {
    view.controls.push_back({.id = id,
                             .text = text,
                             .box = {x, y, w, l.small() ? 28.f : 36.f},
                             .style = main ? Control::Style::Main : Control::Style::Button,
                             .press = std::move(press)});
  };
  // The label only reports the state: it reads "Saved" while kept_ is set and nothing has changed
  // since. The button keeps its action either way.
  const std::string stored = kept_ && !changed() ? S("Saved") : S("Save");
  if (!l.wide()) {  // only one panel fits, beside or below the display
    constexpr float GAP = 10, TOP = 46, FRAME = 8;
    const float height = l.height - TOP - GAP, wide = l.width - 2 * GAP;
    // On a small layout the panel stands to the right of the display, otherwise below it. With a
    // width of 640, wide is 620, the display covers 10 to 404 and the panel starts at 414, which
    // leaves one GAP between them.
    const Rect display = l.small() ? Rect{GAP, TOP, wide - SIDE - GAP, height} : Rect{GAP, TOP, wide, height * 0.45f};
    const Rect side =
        l.small() ? Rect{l.width - SIDE - GAP, TOP, SIDE, height} : Rect{GAP, TOP + display.h + GAP, wide, height - display.h - GAP};
    canvas(view, {display.x + FRAME, display.y + FRAME, display.w - 2 * FRAME, display.h - 2 * FRAME});
    if (details_)
      rightPanel(view, side);
    else
      leftPanel(view, side);
    button("back", S("Back"), GAP, 8, 80, [this] { back(); });
    button("side", details_ ? S("List") : S("Details"), l.width / 2 - 45, 8, 90, [this] { details_ = !details_; });
    button(
        "save", stored, l.width - GAP - 90, 8, 90, [this] { save(); }, true);
    // The focus must name a control that this build added. The row "page:1" exists only when the
    // left panel was built, so the details view focuses the switch button instead.
    view.focus = details_ ? "side" : "page:1";
    return;
  }
  // The left panel ends at 232 and the display starts at 260. On the other side the display ends
  // 260 before the right edge and the panel starts 236 before it. A change to one of these offsets
  // needs the matching change in the others.
  canvas(view, {SIDE + 44, 76, l.width - 2 * SIDE - 88, l.height - 108});
  leftPanel(view, {16, 68, SIDE, l.height - 84});
  rightPanel(view, {l.width - SIDE - 20, 68, SIDE, l.height - 84});
  button("back", S("Back"), 16, 14, 90, [this] { back(); });
  view.controls.push_back({.id = "name", .text = skin_->name, .note = skin_->id, .box = {118, 10, 250, 44}, .press = [this] { rename(); }});
  // The buttons are laid out from right to left: each one moves x by its own width plus a gap of
  // 8, as in 94 + 8 = 102. Try comes last, so leaving it out opens no hole in the row.
  float x = l.width - 20;
  button(
      "save", stored, x -= 110, 14, 110, [this] { save(); }, true);
  button("export", S("Export…"), x -= 102, 14, 94, [this] { exportMenu(); });
  if (links_.onPlay) button("try", S("Try"), x -= 88, 14, 80, [this] { tryIt(); });
  view.focus = "page:1";
}

// Only the displayed name changes; the id shown next to it stays as it is.
void SkinStudio::rename() {
  ui.edit(S("Name of the skin"), skin_->name, [this](const std::string& name) { skin_->name = name; });
}

// --- left panel

void SkinStudio::leftPanel(View& view, Rect area) {
  Column column(view, ui.layout, paint, "left", area, ui.scrolled("left"));
  column.heading(S("Pages"));
  for (size_t i = 0; i < skin_->pages.size(); ++i) {
    // pageIndex counts from 1, while this loop and choosePage() count from 0. The page at i = 0 is
    // therefore marked when pageIndex is 1.
    bool present = size_t(skins_.pageIndex) == i + 1;
    Control row{.id = "page:" + std::to_string(i + 1), .text = skin_->pages[i].name, .mark = Control::Mark::Ring, .on = present};
    row.press = [this, i] { choosePage(i); };
    // The page is chosen first because pageMenu() works on the present page and takes no index.
    row.more = [this, i] {
      choosePage(i);
      pageMenu();
    };
    column.row(std::move(row), ROW);
  }
  column.row({.id = "addPage",
              .text = S("Add a page"),
              .press =
                  [this] {
                    // A fresh skin serves as the template, so an added page starts with whatever
                    // its first page contains.
                    SkinPage page = touch::TouchSkin::newSkin()->pages[0];
                    // The number is the new page's position: with two pages present the name
                    // becomes "page3".
                    page.name = "page" + std::to_string(skin_->pages.size() + 1);
                    page.aspectFromCfg = true;  // avoids stretched controls
                    skin_->pages.push_back(std::move(page));
                    // Has to follow the push_back, since the index refers to the page just added.
                    choosePage(skin_->pages.size() - 1);
                  }},
             ROW);
  column.heading(S("On this page"));
  column.row({.id = "picture",
              .text = S("Game picture"),
              .mark = Control::Mark::Ring,
              .on = chosen_ == Chosen::Screen,
              .press = [this] { chosen_ = Chosen::Screen; }},
             ROW);
  // An item is a run of controls that is handled as one: first and count give the run, lead the
  // control that speaks for it. The row numbers and item_ index this list, not page().controls.
  auto all = items();
  for (size_t i = 0; i < all.size(); ++i) {
    const SkinControl& control = page().controls[all[i].lead];
    std::string text = all[i].count > 1 ? S("Directions") : bindingText(control.spec);
    Control row{.id = "item:" + std::to_string(i + 1), .text = text, .mark = Control::Mark::Ring};
    // Both tests are needed, because item_ keeps its old value while the page or the game picture
    // is chosen.
    row.on = chosen_ == Chosen::Control && item_ == i;
    row.press = [this, i] { chooseItem(i); };
    // itemMenu() reads item_, so the item must be chosen before the menu is built.
    row.more = [this, i] {
      chooseItem(i);
      itemMenu();
    };
    column.row(std::move(row), ROW);
  }
  column.row({.id = "addControl", .text = S("Add a button"), .press = [this] { addButton(); }}, ROW);
  column.row({.id = "addPad", .text = S("Add a pad"), .press = [this] { addPad(); }}, ROW);
  if (ui.layout.wide()) return;  // wide layouts show the rest above
  column.heading(S("Skin"));
  column.row({.id = "name", .text = skin_->name, .note = skin_->id, .press = [this] { rename(); }}, ROW + 8);
  column.row({.id = "export", .text = S("Export…"), .press = [this] { exportMenu(); }}, ROW);
  if (links_.onPlay) column.row({.id = "try", .text = S("Try"), .press = [this] { tryIt(); }}, ROW);
}

// On a page without a picture, a control uses the standard pad's art until it gets its own.
void SkinStudio::setDefaultArt(SkinControl& control, std::string_view art) {
  static constexpr std::string_view OURS = "/assets/touch/";
  // A control without a picture gets standard art only if the page has no picture either. A
  // control that already shows standard art is updated in both cases, and a picture from elsewhere
  // is left alone.
  if (control.imagePath.empty() ? !page().imagePath.empty() : !control.imagePath.starts_with(OURS)) return;
  // Empty art clears the path. A control that goes from "a" to a bind without a drawing loses
  // a.png and does not keep a misleading letter.
  control.imagePath = art.empty() ? "" : std::string(OURS) + std::string(art) + ".png";
  // The resolved image has to be renewed together with the path, or the control would go on using
  // the former picture.
  control.image = skins_.resolveImage(skin_->root, control.imagePath);
}

// Names the drawing for a control that presses exactly one button and has no hotkey or key.
// Combinations and undrawn buttons give an empty view. The results point to string literals, so
// they stay valid after the call.
static std::string_view artFor(const SkinControl& control) {
  if (control.buttons.size() != 1 || !control.hotkeys.empty() || !control.keys.empty()) return {};
  for (std::string_view drawn : {"a", "b", "start", "select", "l", "r"})
    if (control.buttons[0] == drawn) return drawn;
  return {};
}

// A square's width and height on the page, as a share of its shorter side.
std::pair<double, double> SkinStudio::squareSize(double part) {
  const Rect whole = shown({});
  // Sizes are raised to at least 1 so that a page without an area causes no division by zero. On a
  // page of 400 by 800 a part of 0.15 is 60 units, which gives a width of 0.15 and a height of
  // 0.075.
  const double w = std::max(whole.w, 1.f), h = std::max(whole.h, 1.f), size = part * std::min(w, h);
  return {size / w, size / h};
}

void SkinStudio::addButton() {
  std::string_view missing = "a";
  // The last match wins, so the list runs from least to most wanted: a missing "a" beats "b", then
  // "start", then "select". If all four are present, the new button is another "a".
  for (std::string_view button : {"select", "start", "b", "a"})
    if (std::ranges::none_of(page().controls, [&](const SkinControl& c) { return c.spec == button; })) missing = button;
  auto [w, h] = squareSize(0.15);
  const size_t before = items().size();  // placed to the right of a pad, without overlap
  // New buttons fill a grid of two columns and three rows, spaced at 1.3 times their size. With
  // three items on the page, the next goes to column 1, row 1. After six items the places repeat.
  // A pad counts as one item.
  SkinControl control = touch::newControl(missing, 0.6 + 1.3 * w * double(before % 2), 0.6 + 1.3 * h * double(before / 2 % 3), w, h, true);
  setDefaultArt(control, artFor(control));
  addControls({std::move(control)});
}

void SkinStudio::addPad() {
  auto [w, h] = squareSize(0.4);
  // art is copied here, before area gets its kind and names, so it stays a plain control with the
  // same box.
  SkinControl area = touch::newControl("nul", 0.25, 0.75, w, h), art = area;
  area.areaKind = "dpad_area";
  area.areaNames = touch::AreaNames{"up", "down", "left", "right"};
  std::vector<SkinControl> controls = touch::expandSectors(area, *area.areaNames);
  setDefaultArt(art, "dpad");
  // The art goes in front of its sectors: earlier controls lie further back, and controlPanel()
  // reads the pad's picture from the item's first control. If setDefaultArt() gave no picture, the
  // pad consists of the sectors alone.
  if (!art.imagePath.empty()) controls.insert(controls.begin(), std::move(art));
  addControls(std::move(controls));
}

void SkinStudio::addControls(std::vector<SkinControl> controls) {
  // A page holds at most 512 controls, and a group is added whole or not at all. With 510 present,
  // a pad is refused while a single button still fits.
  if (page().controls.size() + controls.size() > 512) return;
  for (SkinControl& control : controls) page().controls.push_back(std::move(control));
  // The controls were appended, so the last item is the new one. The list must be read again after
  // the insertion.
  chooseItem(items().size() - 1);
}

void SkinStudio::pageMenu() {
  Sheet menu{.name = "menu", .title = page().name};
  // The index is fixed when the menu opens, and the rows below use this copy. pageIndex counts
  // from 1, hence the subtraction.
  const size_t at = size_t(skins_.pageIndex) - 1;
  auto row = [&](const char* id, const std::string& text, std::function<void()> press) {
    menu.rows.push_back({.id = id, .text = text, .press = std::move(press)});
  };
  // The selection moves along with the page, so that the same page stays chosen after the swap.
  auto swap = [this, at](size_t with) {
    std::swap(skin_->pages[at], skin_->pages[with]);
    choosePage(with);
  };
  row("copy", S("Copy"), [this, at] {
    // The page is copied out before the insertion, which may move the elements of the vector.
    SkinPage copy = skin_->pages[at];
    copy.name += " 2";
    skin_->pages.insert(skin_->pages.begin() + long(at) + 1, std::move(copy));
    choosePage(at + 1);
  });
  if (at > 0) row("up", S("Up"), [swap, at] { swap(at - 1); });
  if (at + 1 < skin_->pages.size()) row("down", S("Down"), [swap, at] { swap(at + 1); });
  // The last remaining page cannot be deleted, because the panels read page() and need one to
  // exist.
  if (skin_->pages.size() > 1)
    row("delete", S("Delete"), [this, at] {
      skin_->pages.erase(skin_->pages.begin() + long(at));
      // Chooses the page before the deleted one. Deleting the first selects the page that has
      // moved into index 0.
      choosePage(at > 0 ? at - 1 : 0);
    });
  ui.open(std::move(menu));
}

void SkinStudio::itemMenu() {
  auto all = items();
  if (item_ >= all.size()) return;
  const Item item = all[item_];
  // Builds the iterator when it is called. The rows run later, and an iterator stored now would
  // become invalid if the vector had grown by then.
  const auto first = [this](size_t at) { return page().controls.begin() + long(at); };
  Sheet menu{.name = "menu", .title = bindingText(page().controls[item.lead].spec)};
  auto row = [&](const char* id, const std::string& text, std::function<void()> press) {
    menu.rows.push_back({.id = id, .text = text, .press = std::move(press)});
  };
  row("copy", S("Copy"), [this, first, item] {
    // The controls are copied into a vector of their own first, since addControls() appends to the
    // vector they come from. The small shift keeps the copy from hiding the original.
    std::vector<SkinControl> copy(first(item.first), first(item.first + item.count));
    for (SkinControl& control : copy) {
      control.x += 0.03;
      control.y += 0.03;
    }
    addControls(std::move(copy));
  });
  if (item_ > 0)
    row("down", S("Further back"), [this, first, item, below = all[item_ - 1]] {
      // Swaps two neighbouring runs without changing the order inside either. With one control
      // below at 3 and a pad at 4 to 12, the pad moves to 3 to 11 and the control to 12. This
      // relies on items being adjacent in the vector.
      std::rotate(first(below.first), first(item.first), first(item.first + item.count));
      // The selection follows the moved item; without this its neighbour would appear chosen.
      --item_;
    });
  if (item_ + 1 < all.size())
    row("up", S("Further forward"), [this, first, item, above = all[item_ + 1]] {
      std::rotate(first(item.first), first(above.first), first(above.first + above.count));
      ++item_;
    });
  row("delete", S("Delete"), [this, first, item] {
    page().controls.erase(first(item.first), first(item.first + item.count));
    // item_ would now refer to the next item or to none, so the selection falls back to the page.
    chosen_ = Chosen::Page;
  });
  ui.open(std::move(menu));
}

// --- right panel

void SkinStudio::choice(Column& column, const std::string& id, const std::string& text, const std::string& value,
                        std::function<void(int by)> step) {
  column.row({.id = id, .text = text, .value = value, .mark = Control::Mark::Choice, .step = std::move(step)}, ROW);
}

// Adds a stepper for a number. The new value is rounded to three decimals, so repeated steps
// gather no floating-point remainders, and is then raised to least if it falls below; there is no
// upper limit. With a step of 0.01 and a least of 0.01, going down from 0.01 stays at 0.01.
void SkinStudio::number(Column& column, const std::string& id, const std::string& text, double value, double step, double least,
                        const std::function<void(double value)>& set) {
  char shown[32];
  std::snprintf(shown, sizeof shown, "%.4g", value);
  // The closure holds copies of value and set. Each step starts from the value that was current
  // when the panel was built.
  choice(column, id, text, shown, [=](int by) { set(std::max(std::round((value + by * step) * 1000) / 1000, least)); });
}

// Returns the neighbour of now, wrapping at both ends. With four entries, a step back from index 0
// gives (0 + 3) % 4 = 3. A value that is not in the list counts as the first one.
template <class T, size_t N>
static T next(const T (&all)[N], const T& now, int by) {
  size_t at = size_t(std::find(std::begin(all), std::end(all), now) - std::begin(all)) % N;
  return all[(at + (by > 0 ? 1 : N - 1)) % N];
}

void SkinStudio::rightPanel(View& view, Rect area) {
  Column column(view, ui.layout, paint, "right", area, ui.scrolled("right"));
  // An item_ past the end can remain after the list has shrunk. In that case the page's panel is
  // shown, and controlPanel() may rely on a valid index.
  if (chosen_ == Chosen::Control && item_ < items().size()) return controlPanel(column);
  if (chosen_ == Chosen::Screen)
    screenPanel(column);
  else
    pagePanel(column);
}

void SkinStudio::pagePanel(Column& column) {
  using core::Strings;
  // ORIENTS and ANCHORS are indexed with the enum's numeric value, so their order must match the
  // enums.
  static constexpr std::string_view ORIENTS[] = {Strings::source("By name"), Strings::source("Upright"), Strings::source("Sideways"),
                                                 Strings::source("Both")};
  static constexpr std::string_view ANCHORS[] = {Strings::source("None"), Strings::source("Top"), Strings::source("Bottom"),
                                                 Strings::source("Left"), Strings::source("Right")};
  // ASPECTS and NAMES run in parallel. Entry 0 is no ratio but stands for the picture's own shape.
  static constexpr double ASPECTS[] = {0.0, 9.0 / 18, 9.0 / 16, 3.0 / 4, 1.0, 4.0 / 3, 16.0 / 9, 18.0 / 9};
  static constexpr const char* NAMES[] = {"", "9:18", "9:16", "3:4", "1:1", "4:3", "16:9", "18:9"};
  SkinPage& p = page();
  column.heading(S("Page"));
  column.row({.id = "pageName",
              .text = p.name,
              .note = S("Name"),
              .press = [this] { ui.edit(S("Name of the page"), page().name, [this](const std::string& name) { page().name = name; }); }},
             ROW + 8);
  column.row(
      {.id = "image", .text = p.imagePath.empty() ? S("None") : p.imagePath, .note = S("Picture"), .press = [this] { imageMenu(false); }},
      ROW + 8);
  size_t aspect = 0;
  // Finds the listed ratio nearest to the page's, since a stored value need not match one exactly:
  // 0.6 is closer to 9:16 (0.5625) than to 9:18 (0.5). Without aspectFromCfg the loop does not run
  // and the index stays 0.
  for (size_t i = 1; p.aspectFromCfg && i < std::size(ASPECTS); ++i)
    if (aspect == 0 || std::abs(ASPECTS[i] - p.aspect) < std::abs(ASPECTS[aspect] - p.aspect)) aspect = i;
  choice(column, "aspect", S("Shape"), aspect ? NAMES[aspect] : S("Picture's"), [this, aspect](int by) {
    // Adding the size less one is a step back without a negative number: from 0 this gives (0 + 8
    // + 7) % 8 = 7.
    size_t to = (aspect + std::size(ASPECTS) + size_t(by > 0 ? 1 : std::size(ASPECTS) - 1)) % std::size(ASPECTS);
    SkinPage& p = page();
    p.aspectFromCfg = to > 0;
    p.aspectFromImage = false;
    // For entry 0 the former ratio is left in place, and only the flag says that it no longer
    // comes from the settings.
    if (to) p.aspect = ASPECTS[to];
    touch::applyImageAspect(p);
  });
  choice(column, "orient", S("Display"), S(ORIENTS[size_t(p.orient)]), [this](int by) {
    static constexpr Orient ALL[] = {Orient::None, Orient::Portrait, Orient::Landscape, Orient::Any};
    page().orient = next(ALL, page().orient, by);
  });
  choice(column, "anchor", S("At the edge"), S(ANCHORS[size_t(p.anchor)]), [this](int by) {
    static constexpr touch::Anchor ALL[] = {touch::Anchor::None, touch::Anchor::Top, touch::Anchor::Bottom, touch::Anchor::Left,
                                            touch::Anchor::Right};
    page().anchor = next(ALL, page().anchor, by);
  });
  column.row({.id = "fullScreen",
              .text = S("Full screen"),
              .mark = Control::Mark::Switch,
              .on = p.fullScreen,
              .press = [this] { page().fullScreen = !page().fullScreen; }},
             ROW);
  // Controls that have their page's value follow the change.
  auto all = [this](double SkinPage::*ofPage, double SkinControl::*ofControl) {
    // Equality is tested against the page's old value, so the page must be written last. If page
    // and control both have 1.5 and another control has 2, a step to 1.6 changes the first control
    // and leaves the second at 2.
    return [this, ofPage, ofControl](double value) {
      for (SkinControl& control : page().controls)
        if (control.*ofControl == page().*ofPage) control.*ofControl = value;
      page().*ofPage = value;
    };
  };
  number(column, "rangeMod", S("Reach, held"), p.rangeMod, 0.1, 0.1, all(&SkinPage::rangeMod, &SkinControl::rangeMod));
  number(column, "alphaMod", S("Pressed art"), p.alphaMod, 0.1, 0, all(&SkinPage::alphaMod, &SkinControl::alphaMod));
}

void SkinStudio::screenPanel(Column& column) {
  SkinPage& p = page();
  column.heading(S("Game picture"));
  // A viewport takes precedence over screenRemainder, here and in the step below.
  std::string value = p.viewport ? S("Frame") : p.screenRemainder ? S("What is free") : S("Anywhere");
  choice(column, "place", S("Place"), value, [this](int by) {
    SkinPage& p = page();
    // The three places are numbered 0 to 2, and adding 2 modulo 3 is one step back. Leaving
    // "Frame" discards its box, so coming back starts with the default one and not with a box that
    // was found in the picture.
    int now = p.viewport ? 0 : p.screenRemainder ? 1 : 2, to = (now + (by > 0 ? 1 : 2)) % 3;
    p.viewport.reset();
    if (to == 0) p.viewport = touch::SkinBox{0, 0, 1, 0.5};
    p.screenRemainder = to == 1;
  });
  if (p.viewport)
    column.row({.id = "fill",
                .text = S("Fill it"),
                .mark = Control::Mark::Switch,
                .on = p.viewportFill,
                .press = [this] { page().viewportFill = !page().viewportFill; }},
               ROW);
  if (p.imagePath.empty()) return;
  column.row({.id = "find",
              .text = S("Find it"),
              .note = S("The hole in the picture"),
              .press =
                  [this] {
                    // A failed search returns before anything is written, so the present place is
                    // kept. On success screenRemainder is cleared as well, which leaves one place
                    // in force.
                    auto hole = skins_.detectViewport(skin_->root, page().imagePath);
                    if (!hole) return ui.tell(S("Nothing found"), S("The middle of the picture is not clear."));
                    page().viewport = hole->viewport;
                    page().screenRemainder = false;
                  }},
             ROW + 8);
}

void SkinStudio::bindMenu() {
  Sheet menu{.name = "menu", .title = S("What it presses")};
  // Looks the item up when a bind is picked instead of keeping a reference, because the controls
  // may have changed while the menu was open.
  auto bind = [this](std::string_view spec) {
    auto all = items();
    if (item_ >= all.size()) return;
    SkinControl& control = page().controls[all[item_].lead];
    touch::setBind(control, spec);
    // Comes after setBind(), as artFor() decides from what the control presses now.
    setDefaultArt(control, artFor(control));
  };
  for (std::string_view spec : touch::BINDS)
    menu.rows.push_back({.id = "bind:" + std::string(spec), .text = bindingText(spec), .press = [bind, spec] { bind(spec); }});
  menu.rows.push_back({.id = "key", .text = S("A key…"), .press = [this] {
                         // Set before the question opens. Both ways of leaving it, the answer and
                         // going back, must clear the flag, or later keys would still count as the
                         // awaited one.
                         capturing_ = true;
                         ui.open({.name = "question",
                                  .title = S("Press the key"),
                                  .answers = {{.id = "cancel", .text = S("Cancel"), .press = [this] { capturing_ = false; }}},
                                  .focus = "cancel",
                                  .back = [this] { capturing_ = false; }});
                       }});
  menu.rows.push_back({.id = "other", .text = S("Several…"), .note = "a|b|key:q", .press = [this, bind] {
                         auto all = items();
                         if (item_ >= all.size()) return;
                         // The present spec is the starting text, so an existing combination can
                         // be extended.
                         ui.edit(S("What it presses"), page().controls[all[item_].lead].spec,
                                 [bind](const std::string& spec) { bind(spec); });
                       }});
  ui.open(std::move(menu));
}

// Shows the lead control's values for the whole item, but takes the picture from the first
// control, where addPad() puts the art. The caller has checked that item_ is in range.
void SkinStudio::controlPanel(Column& column) {
  const Item item = items()[item_];
  const SkinControl &control = page().controls[item.lead], &art = page().controls[item.first];
  const bool area = item.count > 1;
  // A directional pad is one item, so a change applies to all eight controls.
  auto each = [this, item](auto change) {
    return [this, item, change](auto value) {
      for (size_t i = item.first; i < item.first + item.count; ++i) change(page().controls[i], value);
    };
  };
  column.heading(area ? S("Directions") : S("Control"));
  if (!area) column.row({.id = "bind", .text = bindingText(control.spec), .note = S("Presses"), .press = [this] { bindMenu(); }}, ROW + 8);
  // The target state is worked out once from the lead control and given to all. Flipping each
  // control separately would keep a mixed group mixed.
  column.row({.id = "shape",
              .text = S("Round"),
              .mark = Control::Mark::Switch,
              .on = control.radial,
              .press = [set = each([](SkinControl& c, bool on) { c.radial = on; }), on = !control.radial] { set(on); }},
             ROW);
  auto picture = [&](const char* id, const std::string& path, const std::string& note, bool pressed) {
    column.row({.id = id, .text = path.empty() ? S("None") : path, .note = note, .press = [this, pressed] { imageMenu(pressed); }},
               ROW + 8);
  };
  picture("image", art.imagePath, S("Picture"), false);
  if (!area) picture("pressedImage", art.pressedImagePath, S("Picture while pressed"), true);
  column.heading(S("Size"));
  // rangeX is half the width. A width of 0.15 is stored as 0.075, and one step up stores 0.08.
  number(column, "width", S("Width"), control.rangeX * 2, 0.01, 0.01, each([](SkinControl& c, double v) { c.rangeX = v / 2; }));
  number(column, "height", S("Height"), control.rangeY * 2, 0.01, 0.01, each([](SkinControl& c, double v) { c.rangeY = v / 2; }));
  column.heading(S("Reach"));
  number(column, "reachUp", S("Up"), control.reachUp, 0.1, 0, each([](SkinControl& c, double v) { c.reachUp = v; }));
  number(column, "reachDown", S("Down"), control.reachDown, 0.1, 0, each([](SkinControl& c, double v) { c.reachDown = v; }));
  number(column, "reachLeft", S("Left"), control.reachLeft, 0.1, 0, each([](SkinControl& c, double v) { c.reachLeft = v; }));
  number(column, "reachRight", S("Right"), control.reachRight, 0.1, 0, each([](SkinControl& c, double v) { c.reachRight = v; }));
  // A target page makes sense only for a control that changes pages, so the others end here. Rows
  // meant for every control belong above this line.
  if (std::find(control.hotkeys.begin(), control.hotkeys.end(), "overlay_next") == control.hotkeys.end()) return;
  choice(column, "nextPage", S("Leads to"), control.nextTarget.empty() ? S("The next page") : control.nextTarget, [this, item](int by) {
    // The empty name at index 0 stands for the next page. A target that matches no page name is
    // treated like it when stepping.
    std::vector<std::string> names = {""};
    for (const SkinPage& p : skin_->pages) names.push_back(p.name);
    std::string& target = page().controls[item.lead].nextTarget;
    size_t at = size_t(std::find(names.begin(), names.end(), target) - names.begin()) % names.size();
    target = names[(at + (by > 0 ? 1 : names.size() - 1)) % names.size()];
  });
}

}  // namespace launcher
