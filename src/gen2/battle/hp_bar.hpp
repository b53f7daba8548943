// `HpBar`: the bars of HP and experience: their length, their colour, and how they move from one value to another.
#pragma once

#include "creatures/timing.hpp"
#include "gen2/creatures/dez.hpp"

namespace host {
class Graphics;
}
namespace render {
class Font;
}

namespace gen2 {

struct HpBar {
  static constexpr int LENGTH_PX = 48, CHANNEL_PX = 3, GREEN_PIXELS = 24, YELLOW_PIXELS = 10;

  static constexpr int pixels(int hp, int maxHp) { return creatures::Timing::hpBarPixels(std::max(hp, 0), std::max(maxHp, 0)); }
  static constexpr std::string_view palette(int pixels) {
    return pixels >= GREEN_PIXELS ? "green" : pixels >= YELLOW_PIXELS ? "yellow" : "red";
  }

  // `palettes`: `gen2Palettes` of the dataset. The upper left corner is the first coloured pixel. Without graphics nothing happens.
  static void draw(host::Graphics* graphics, const Value& palettes, int pixels, float x, float y);
  static int drawWithLabel(host::Graphics* graphics, const Value& palettes, int pixels, int tx, int ty,
                           render::Font* font);  // returns the column behind the bar
  static void drawExp(host::Graphics* graphics, const Value& palettes, double fraction, float x, float y);

  struct Anim {
    int hp = 0, to = 0, maxHp = 0;  // `hp`: shown now; `to`: shown in the end
    int px = 0, toPx = 0, dir = 1;
    bool isLong = false;  // HP change by points, and the pixels follow
    int low = 0, high = 0;
  };
  static Anim newAnim(int from, int to, int maxHp);
  static bool animStep(Anim& anim);  // one frame; true: done

  // How far a creature is through its level, 0 to 1. `curve`: from `Dez::growthFor`.
  static double expFraction(int level, int experience, const Value& curve);
};

}  // namespace gen2
