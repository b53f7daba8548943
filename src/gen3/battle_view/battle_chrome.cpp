/*
 * Draws what surrounds the creatures in a battle, piece by piece from one group of pictures; where
 * one is missing, landscape, panel, boxes and bars become filled rectangles. The current colour of
 * `graphics` is shared state: terrain() uses what the caller has set, while fill(), entry() and
 * tray() set their own and put the default back. Enum values serve as frame numbers, so their
 * order has to match the sheets.
 */
#include "gen3/battle_view/battle_chrome.hpp"

#include <cmath>

namespace gen3 {

static constexpr std::string_view PICTURES = "battle";
static constexpr host::Color INK{.13f, .23f, 0, 1}, CREAM{1, 1, .87f, 1}, EMPTY{.32f, .42f, .39f, 1};

auto BattleChrome::layout() const -> Layout {
  const Profile& profile = ui_.game.profile();
  return profile.ui.healthboxLayout == "dunlow" ? Layout::Dunlow : profile.dunmere() ? Layout::Torvane : Layout::Kestmar;
}

void BattleChrome::fill(host::Color color, host::Rect place) {
  ui_.graphics->setColor(color);
  ui_.graphics->rectangle(true, place);
  ui_.graphics->setColor({});
}

std::optional<uint16_t> BattleChrome::paletteColor(std::string_view list, int place) {
  // `place` counts from 0, the table from 1. A place without a number gives none, and the caller
  // then uses a colour of its own.
  const Value paletteColor = ui_.pictures.manifest(PICTURES).get(list)[place + 1];
  return paletteColor.isNumber() ? std::optional(uint16_t(paletteColor.whole())) : std::nullopt;
}

// --- the landscape

// The lower part of the second frame is the player's ground. Drawn in the current colour, so that the caller can dim it.
void BattleChrome::terrain(std::string_view key, const Slide& slide) {
  constexpr float BETWEEN = 90;
  const UiSheet& country = ui_.pictures.sheet(PICTURES, ui_.pictures.manifest(PICTURES).get("terrain")[key].text());
  if (!country.image) return fill({.92f, .94f, .96f, 1}, {0, 0, 240, FIELD});
  host::Graphics& g = *ui_.graphics;
  const int from = slide.remaining + slide.scrollX, y = -slide.scrollY;
  // The double remainder brings a negative `from` into 0 to w - 1: with w = 256, -3 becomes 253,
  // so one copy stands at -253 and the next at 3.
  const float x = -float((from % country.w + country.w) % country.w);
  const host::Quad all = country.frame(0), stands = country.frame(1);
  for (float copy : {x, x + float(country.w)}) {
    g.draw(country.image, all, copy, float(y));
    // Where shaking has uncovered an edge, its outermost row is repeated.
    if (y > 0) g.draw(country.image, {all.x, all.y, all.w, 1}, copy, 0, {.sy = float(y)});
    // With y = -3 the last row fills rows 109 to 111.
    if (y < 0) g.draw(country.image, {all.x, all.y + all.h - 1, all.w, 1}, copy, float(FIELD + y), {.sy = float(-y)});
  }
  // The grounds follow their own offsets and not `remaining`, so they can slide in while the
  // landscape scrolls by.
  g.draw(country.image, {stands.x, stands.y, stands.w, BETWEEN}, slide.foeX - float(slide.scrollX), float(y));
  g.draw(country.image, {stands.x, stands.y + BETWEEN, stands.w, stands.h - BETWEEN}, slide.playerX - float(slide.scrollX),
         BETWEEN + float(y));
}

// `entry` has the scroll position of a layer of the handheld: the picture moves the other way, and sinks behind the panel.
void BattleChrome::entry(const BattleStage::Entry& entry) {
  const UiSheet& near = ui_.pictures.sheet(PICTURES, ui_.pictures.manifest(PICTURES).get("entries")[entry.key].text());
  if (!near.image) return;
  ui_.graphics->setColor({1, 1, 1, entry.alpha});
  const int passed = int(std::floor(entry.x)) % near.w;
  // With a height of 64 and an entry.y of -16 the top is at 112 - 64 + 16 = 64, and the lowest 16
  // rows reach below FIELD. The panel has to be drawn afterwards to cover them.
  const float x = -float((passed + near.w) % near.w), y = float(FIELD - near.h) - entry.y;
  for (float copy : {x, x + float(near.w)}) ui_.graphics->draw(near.image, near.frame(0), copy, y);
  ui_.graphics->setColor({});
}

void BattleChrome::panel(Panel panel) {
  if (ui_.pictures.draw(PICTURES, "panels", 0, FIELD, int(panel))) return;
  fill({.26f, .26f, .26f, 1}, {0, FIELD, 240, 48});
  if (panel == Panel::Menu) fill(CREAM, {122, FIELD + 2, 116, 44});
  if (panel == Panel::Moves) fill(CREAM, {2, FIELD + 2, 236, 44});
}

// --- boxes and bars

void BattleChrome::box(Box box, float x, float y) {
  if (ui_.pictures.draw(PICTURES, "boxes", x, y, int(box))) return;
  const bool tall = box == Box::Player || box == Box::Safari, foe = box == Box::Enemy || box == Box::DoublesEnemy;
  fill(CREAM, {x + (foe ? 0.f : 6.f), y, 106, tall ? 40.f : 25.f});
}

// Of 100, 51 is Green, 50 and 21 are Yellow and 20 is Red. Full is tested first, so 0 of 0 gives
// Full.
BattleChrome::HpLevel BattleChrome::hpLevel(double hp, int maximum) {
  if (hp >= maximum) return HpLevel::Full;
  if (hp * 2 > maximum) return HpLevel::Green;
  return hp * 5 > maximum ? HpLevel::Yellow : HpLevel::Red;
}

void BattleChrome::hpBar(float x, float y, double hp, int maximum) {
  constexpr float LENGTH = 48, LABEL = 15;
  struct Shades {
    host::Color dark, light;
  };
  static constexpr Shades GREEN{{.29f, .65f, .29f, 1}, {.45f, .94f, .55f, 1}}, YELLOW{{.77f, .55f, .1f, 1}, {.97f, .87f, .22f, 1}},
      RED{{.65f, .2f, .18f, 1}, {.97f, .42f, .26f, 1}};
  if (!ui_.pictures.draw(PICTURES, "bars", x, y, 0)) {
    ui_.window.printPx("HP", x + 2, y - 3, {.small = true});
    fill(INK, {x + LABEL - 1, y + 1, LENGTH + 2, 5});
    fill(EMPTY, {x + LABEL, y + 2, LENGTH, 3});
  }
  // With HP left the bar has at least one pixel.
  const double left = hp > 0 ? std::max(1.0, std::floor(hp * LENGTH / std::max(maximum, 1))) : 0;
  // 1 of 300 would round down to 0 px but gives 1; 37 of 100 gives 17.
  if (left <= 0) return;
  const HpLevel level = hpLevel(hp, maximum);
  const Shades& shades = level == HpLevel::Red ? RED : level == HpLevel::Yellow ? YELLOW : GREEN;
  const float filled = float(std::min(left, double(LENGTH)));
  fill(shades.dark, {x + LABEL, y + 2, filled, 1});
  fill(shades.light, {x + LABEL, y + 3, filled, 2});
}

void BattleChrome::expBar(float x, float y, double ratio) {
  if (!ui_.pictures.draw(PICTURES, "bars", x, y, 1)) fill(EMPTY, {x, y + 3, 64, 2});
  // Rounded down, so the bar is full only from a ratio of 1; below 1/64 nothing is filled.
  const float filled = float(std::floor(std::clamp(ratio, 0.0, 1.0) * 64));
  if (filled > 0) fill({.25f, .78f, .97f, 1}, {x, y + 3, filled, 2});
}

void BattleChrome::tray(bool foe, const BattleStage::PartyBar& tray) {
  const float x = foe ? 0 : 136, y = (foe ? 34.f : 90.f) + tray.oy;
  // The alpha holds for the tray and its balls. tray.ox moves just the tray, as each ball has an
  // ox of its own; tray.oy moves them together.
  ui_.graphics->setColor({1, 1, 1, tray.alpha});
  ui_.pictures.draw(PICTURES, "trays", x + tray.ox, y, foe);
  for (size_t slot = 0; slot < tray.balls.size(); ++slot)
    if (const auto& one = tray.balls[slot]; !one.hidden) ball(one.look, ballX(foe, int(slot)) + one.ox, y);
  ui_.graphics->setColor({});
}

}  // namespace gen3
