/*
 * Draws the HP and experience bars and works out the frames of a moving HP bar. `newAnim` turns
 * two HP values into a state that the caller owns, and `animStep` advances it once per frame until
 * it returns true; `px` and `hp` in that state are what to show meanwhile. The drawing functions
 * keep no state and take a length in pixels or a fraction.
 */
#include "gen2/battle/hp_bar.hpp"

#include "host/graphics.hpp"
#include "render/font.hpp"

namespace gen2 {

static constexpr host::Color BLACK{0, 0, 0}, WHITE{1, 1, 1};

static host::Color colorOf(const Value& rgb, host::Color otherwise) {
  if (!rgb.isTable()) return otherwise;
  auto part = [&](int i) { return float(rgb[i].number() / 255); };
  return {part(1), part(2), part(3)};
}

// Paints from back to front: a black frame one pixel wider on each side, the white empty bar, then
// the filled part. The colour is left at black for whatever is drawn next.
static void drawBar(host::Graphics& g, float x, float y, float height, int pixels, host::Color fill) {
  g.setColor(BLACK);
  g.rectangle(true, {x - 1, y - 1, HpBar::LENGTH_PX + 2, height + 2});
  g.setColor(WHITE);
  g.rectangle(true, {x, y, HpBar::LENGTH_PX, height});
  if (pixels > 0) {
    g.setColor(fill);
    g.rectangle(true, {x, y, float(pixels), height});
  }
  g.setColor(BLACK);
}

void HpBar::draw(host::Graphics* graphics, const Value& palettes, int pixels, float x, float y) {
  if (graphics) drawBar(*graphics, x, y, CHANNEL_PX, pixels, colorOf(palettes["hpBar"][palette(pixels)][2], {0.1f, 0.1f, 0.1f}));
}

int HpBar::drawWithLabel(host::Graphics* graphics, const Value& palettes, int pixels, int tx, int ty, render::Font* font) {
  if (graphics && font) {
    graphics->setColor(BLACK);
    const bool fits = font->encode("HP:").size() <= 2;  // else the bar would cover only a part of the colon
    font->draw(fits ? "HP:" : "HP", float(tx * 8 - !fits), float(ty * 8));
  }
  draw(graphics, palettes, pixels, float((tx + 2) * 8), float(ty * 8 + 2));
  // Two columns of label and 48 / 8 = 6 columns of bar.
  return tx + 8;
}

void HpBar::drawExp(host::Graphics* graphics, const Value& palettes, double fraction, float x, float y) {
  if (!graphics) return;
  const Value pair = palettes["expBar"];
  const Value fill = pair[2].isTable() ? pair[2] : pair[1];
  drawBar(*graphics, x, y, 1, int(std::clamp(fraction, 0.0, 1.0) * LENGTH_PX), colorOf(fill, {0.3f, 0.55f, 0.95f}));
}

HpBar::Anim HpBar::newAnim(int from, int to, int maxHp) {
  return {from,
          to,
          maxHp,
          pixels(from, maxHp),
          pixels(to, maxHp),
          to < from ? -1 : 1,
          maxHp >= LENGTH_PX,
          std::min(from, to),
          std::max(from, to)};
}

// Where a pixel is worth less than a point, the number follows the bar.
static int hpOfPixels(const HpBar::Anim& anim) {
  // With 20 max HP, 24 pixels show 20 * 24 / 48 + 1 = 11. The clamp keeps the number between the
  // two ends of the change, and the ends of the bar are exactly 0 and `maxHp`.
  if (anim.px >= HpBar::LENGTH_PX) return anim.maxHp;
  if (anim.px <= 0) return 0;
  return std::clamp(anim.maxHp * anim.px / HpBar::LENGTH_PX + 1, anim.low, anim.high);
}

bool HpBar::animStep(Anim& anim) {
  if (!anim.isLong) {
    if (anim.px == anim.toPx) return true;
    anim.px += anim.dir;
    anim.hp = hpOfPixels(anim);
    return false;
  }
  // One frame takes as many points as are needed to move the bar by a pixel, about ten with 480
  // max HP. Points left over that move no pixel are counted in the call that returns true.
  while (anim.hp != anim.to) {
    anim.hp += anim.dir;
    if (const int now = pixels(anim.hp, anim.maxHp); now != anim.px) {
      anim.px = now;
      return false;
    }
  }
  return true;
}

double HpBar::expFraction(int level, int experience, const Value& curve) {
  if (curve.isNone()) return 0;
  const int base = Dez::experienceForLevel(curve, level), next = Dez::experienceForLevel(curve, level + 1);
  // Where the curve does not rise to the next level, the bar is empty; this also avoids a division
  // by zero.
  return next > base ? std::clamp((double(experience) - base) / (next - base), 0.0, 1.0) : 0;
}

}  // namespace gen2
