/*
 * Keeps the windows that scripts have opened and paints them over the field. `show` and `hide`
 * only change the map of open windows; `draw` reads money, coins and floor anew each time, so an
 * open box follows the session without being told. The table `KINDS` decides which names exist and
 * how each is painted.
 */
#include "gen3/screens/field_windows.hpp"

#include "gen3/screens/dez_draw.hpp"

namespace gen3 {
namespace {

using FieldWindow = FieldWindows::Shown;

// Positions come in cells of 8 pixels and the text in pixels: at cell x 2 the frame starts at
// pixel 16, and the row runs from 23 to 96.
void amount(Game& game, const FieldWindow& at, std::string_view label, int value) {
  const DezDraw draw{game, *game.ui};
  game.ui->chrome.userFrame({int(at.x), int(at.y), 11, 3});
  draw.row(label, std::to_string(value), at.x * 8 + 7, at.x * 8 + 80, at.y * 8 + 7);
}

// Floors above 127 are negative numbers stored in a byte: 255 gives -1 and so "B1F", while 3 gives
// "3F". An unknown map counts as floor 0.
std::string floorBelow(Game& game) {
  const Value warp = game.session->dynamicWarp;
  const auto* map = game.data->get("maps")[warp["map"].text()].as<MapDef>();
  const int floor = map ? map->floorNum : 0;
  constexpr int ROOFTOP = 127, SIGNED = 256;
  if (floor == ROOFTOP) return std::string(game.strings.lookup("ROOFTOP"));
  const int level = floor > ROOFTOP ? floor - SIGNED : floor;
  return (level < 0 ? "B" : "") + std::to_string(std::abs(level)) + "F";
}

struct WindowKind {
  std::string_view name;
  void (*draw)(Game& game, const FieldWindow& at);
};
// The order here is the order of painting, so a later window covers an earlier one.
constexpr WindowKind KINDS[] = {
    {"money_box", [](Game& g, const FieldWindow& at) { amount(g, at, core::Strings::source("MONEY"), g.session->money); }},
    {"coins_box", [](Game& g, const FieldWindow& at) { amount(g, at, core::Strings::source("COINS"), g.session->coins); }},
    {"berry_powder_box", [](Game& g, const FieldWindow& at) { amount(g, at, core::Strings::source("POWDER"), g.session->berryPowder); }},
    {"elevator_window",
     [](Game& g, const FieldWindow& at) {
       const DezDraw draw{g, *g.ui};
       g.ui->chrome.userFrame({int(at.x), int(at.y), 9, 5});
       draw.small(g.strings.lookup("NOW ON"), at.x * 8 + 10, at.y * 8 + 8);
       // A text from the script takes precedence over the floor worked out from the warp.
       g.ui->window.printPx(at.what.isText() ? std::string(at.what.text()) : floorBelow(g), at.x * 8 + 10, at.y * 8 + 18, {});
     }},
    {"help_window",
     [](Game& g, const FieldWindow& at) {
       g.ui->chrome.userFrame({0, 0, 30, 4});
       DezDraw{g, *g.ui}.lines(at.what.text(), 10, 7, 220, 2);
     }},
    {"call_window",
     [](Game& g, const FieldWindow& at) {
       const DezDraw draw{g, *g.ui};
       g.ui->chrome.userFrame({0, 0, 30, 5});
       // Two waves for 16 logic steps, then three for 16. Each bar is centred on y 20 like the
       // handset: wave 1 spans 16 to 24, wave 3 spans 10 to 30.
       for (int wave = 1; wave <= 2 + g.logicStep / 16 % 2; ++wave)  // the phone rings
         draw.fill(draw.titleColor(), {10 + 4 * float(wave), 19 - 3 * float(wave), 2, 2 + 6 * float(wave)}, 1);
       draw.fill(draw.titleColor(), {8, 14, 4, 12}, 2);
       draw.lines(at.what.text(), 34, 8, 196, 2);
     }},
    {"dez_pic",
     [](Game& g, const FieldWindow& at) {
       g.ui->chrome.userFrame({int(at.x), int(at.y), 10, 10});
       DezDraw{g, *g.ui}.front(at.what.whole(), at.x * 8 + 8, at.y * 8 + 8);
     }},
    {"museum_fossil_pic",
     [](Game& g, const FieldWindow& at) {
       g.ui->chrome.userFrame({int(at.x), int(at.y), 10, 10});
       // Without a picture, the text itself stands in the frame.
       if (!g.ui->pictures.draw("fossils", at.what.text(), at.x * 8 + 8, at.y * 8 + 8))
         DezDraw{g, *g.ui}.lines(at.what.text(), at.x * 8 + 10, at.y * 8 + 32, 60, 3);
     }},
};

}  // namespace

void FieldWindows::show(std::string_view window, int x, int y, const Value& what) {
  const auto kind = std::ranges::find(KINDS, window, &WindowKind::name);
  // The key is the name from `KINDS`, not `window`: the map stores only a view, and the caller's
  // characters may be gone later. Unknown names are ignored, and showing a window again replaces
  // its place and content.
  if (kind != std::end(KINDS)) shown_[kind->name] = {float(x), float(y), what};
}

void FieldWindows::hide(std::string_view window) {
  if (window.empty()) return shown_.clear();
  shown_.erase(window);
}

void FieldWindows::draw() const {
  // The amounts and the floor are read through the session, so nothing can be painted without one.
  if (!game_.session) return;
  for (const WindowKind& kind : KINDS)
    if (const auto at = shown_.find(kind.name); at != shown_.end()) kind.draw(game_, at->second);
}

}  // namespace gen3
