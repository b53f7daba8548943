#include "gen3/battle_view/battle_chrome.hpp"

#include <cmath>

namespace gen3 {

static constexpr std::string_view PICTURES = "battle";
static constexpr host::Color INK{.26f, .26f, .26f, 1}, CREAM{1, 1, .87f, 1}, EMPTY{.55f, .55f, .5f, 1};

void BattleChrome::fill(host::Color color, host::Rect place) {
  ui_.graphics->setColor(color);
  ui_.graphics->rectangle(true, place);
  ui_.graphics->setColor({});
}

// --- behind everybody

// The lower part of the second frame is the player's.
void BattleChrome::terrain(std::string_view key, float foeX, float playerX, int passed) {
  constexpr float BETWEEN = 90;
  const UiSheet& country = ui_.pictures.sheet(PICTURES, ui_.pictures.manifest(PICTURES).get("terrain")[key].text());
  if (!country.image) return fill({.92f, .94f, .96f, 1}, {0, 0, 240, FIELD});
  const int ahead = passed ? JOURNEY - passed : 0;
  const float x = -float((ahead % country.w + country.w) % country.w);
  for (float copy : {x, x + float(country.w)}) ui_.graphics->draw(country.image, country.frame(0), copy, 0);
  const host::Quad stands = country.frame(1);
  ui_.graphics->draw(country.image, {stands.x, stands.y, stands.w, BETWEEN}, foeX, 0);
  ui_.graphics->draw(country.image, {stands.x, stands.y + BETWEEN, stands.w, stands.h - BETWEEN}, playerX, BETWEEN);
}

void BattleChrome::panel(Panel panel) {
  if (ui_.pictures.draw(PICTURES, "panels", 0, FIELD, int(panel))) return;
  fill(INK, {0, FIELD, 240, 48});
  if (panel == Panel::Menu) fill(CREAM, {122, FIELD + 2, 116, 44});
  if (panel == Panel::Moves) fill(CREAM, {2, FIELD + 2, 236, 44});
}

// --- of those who fight

void BattleChrome::box(Box box, float x, float y) {
  if (ui_.pictures.draw(PICTURES, "boxes", x, y, int(box))) return;
  const bool tall = box == Box::Player || box == Box::Safari, foe = box == Box::Enemy || box == Box::DoublesEnemy;
  fill(CREAM, {x + (foe ? 2.f : 10.f), y, 104, tall ? 41.f : 28.f});
}

BattleChrome::HpLevel BattleChrome::hpLevel(double hp, int maximum) {
  if (hp >= maximum) return HpLevel::Full;
  if (hp * 2 > maximum) return HpLevel::Green;
  return hp * 5 > maximum ? HpLevel::Yellow : HpLevel::Red;
}

void BattleChrome::hpBar(float x, float y, double hp, int maximum) {
  static constexpr host::Color LEVELS[] = {{.35f, .8f, .4f, 1}, {.35f, .8f, .4f, 1}, {.95f, .75f, .2f, 1}, {.93f, .35f, .25f, 1}};
  constexpr float LENGTH = 48;
  ui_.window.printPx("HP", x + 1, y - 3, {.small = true});  // numbers stand close below
  fill(INK, {x + 14, y, LENGTH + 2, 5});
  fill(EMPTY, {x + 15, y + 1, LENGTH, 3});
  // Whoever still stands has a pixel left.
  const double left = hp > 0 ? std::max(1.0, std::floor(hp * LENGTH / std::max(maximum, 1))) : 0;
  if (left > 0) fill(LEVELS[int(hpLevel(hp, maximum))], {x + 15, y + 1, float(std::min(left, double(LENGTH))), 3});
}

void BattleChrome::expBar(float x, float y, double ratio) {
  fill(EMPTY, {x, y + 3, 64, 2});
  const float filled = float(std::floor(std::clamp(ratio, 0.0, 1.0) * 64));
  if (filled > 0) fill({.3f, .65f, .95f, 1}, {x, y + 3, filled, 2});
}

void BattleChrome::tray(bool foe, const BattleStage::PartyBar& tray) {
  const float y = foe ? 34 : 90, x = foe ? 0 : 136;
  ui_.graphics->setColor({1, 1, 1, tray.alpha});
  ui_.pictures.draw(PICTURES, "trays", x + tray.ox, y, foe);
  for (size_t slot = 0; slot < tray.balls.size(); ++slot)
    if (const auto& one = tray.balls[slot]; !one.hidden) ball(one.look, ballAt(foe, int(slot)) + one.ox, y);
  ui_.graphics->setColor({});
}

}  // namespace gen3
