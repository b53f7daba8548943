// Pictures of Torvane's own ways into a battle: signs, three great weather-makers, squares and circles. All are computed, as palette
// places, so that their colours can be animated.
#include <cmath>

#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

using Shade = int (*)(double x, double y);  // the place of a colour, counted from the middle of the picture; 0: transparent

double halfWave(double x) { return std::sin(x) * .5 + .5; }

// A layer of 256 columns that wraps around.
int drop(double x, double y) {  // the gang of the sea: a drop that falls into rings
  const double far = std::hypot(x, (y - 30) * 2.2), tall = std::hypot(x, (y + 28) * (y < -28 ? .55 : 1));
  if (tall < 30) return tall < 26 ? 6 + int(3 * halfWave(y / 6)) : 2;
  return far < 90 && int(far) % 18 < 5 ? 4 + int(far) / 18 : 0;
}
int hill(double x, double y) {  // the gang of the land: two hills and a flag
  if (std::abs(x - 4) < 2 && y > -66 && y < -20) return 2;
  if (x > 6 && x < 38 && y > -66 && y < -46) return 9;
  const double ridge = std::min(std::abs(x + 26) * .9 - 30, std::abs(x - 30) * .7 - 18);
  return y > ridge && y < 52 ? (y > ridge + 5 ? 5 + int(y - ridge) / 16 % 4 : 2) : 0;
}
template <int SIDES>
int stone(double x, double y) {  // a golem with so many sides, and a row of buttons
  const double turn = std::atan2(y, x), part = 2 * M_PI / SIDES,
               far = std::hypot(x, y) * std::cos(std::fmod(turn + 4 * M_PI, part) - part / 2);
  if (far > 62) return 0;
  for (int i = -1; i <= 1; ++i)
    if (std::hypot(x - i * 24, y) < 7) return 10 + SIDES % 3;
  return far > 56 ? 2 : 4 + int(far / 14);
}
int sign(double x, double y) {  // the sign of the battle houses: a cup
  if (std::abs(x) < 40 - std::max(0., y + 10) * .8 && y > -46 && y < 34)
    return std::abs(x) < 34 - std::max(0., y + 10) * .8 && y > -40 ? 7 : 2;
  if (std::abs(x) < 22 && y >= 34 && y < 42) return 2;
  const double ear = std::hypot(std::abs(x) - 42, y + 20);
  return ear > 12 && ear < 18 ? 5 : 0;
}
int weather(double x, double y, int kind) {  // all of the picture, in fourteen bands of colour
  const double band = kind == 0 ? y / 7 + 6 * std::sin(x / 19) : kind == 1 ? std::hypot(x, y - 80) / 8 : (x + y) / 9 + 3 * std::sin(y / 11);
  return 1 + int(std::floor(band) - 15 * std::floor(std::floor(band) / 15.)) % 15;
}

std::string painted(int w, int h, const std::function<int(double x, double y)>& place) {
  std::string places;
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) places += char(place(x + .5, y + .5));
  return places;
}

Value hueColours(int from, int hue, double bright = 1) {  // sixteen colours that blend into each other
  auto made = list();
  for (int i = 0; i < 16; ++i) {
    const double at = (i + from) * 2 * M_PI / 15;
    auto part = [&](double shift) { return int(31 * bright * (.25 + .7 * halfWave(at * .5 + shift + hue))); };
    made->append(i ? int(rgb(part(0), part(1.1), part(2.3))) : 0);
  }
  return made;
}

}  // namespace

void writeTorvaneTransitions(Cartridge& cartridge) {
  const std::string folder = ROOT + "ui/transitions/";
  auto assets = table();
  auto add = [&](const std::string& name, int w, int h, const std::function<int(double, double)>& place, const Value& first,
                 const Value& second = list()) {
    cartridge.bytes(folder + name + ".idx", painted(w, h, place));
    assets->set(std::string_view(name), table({{"file", name + ".idx"}, {"w", w}, {"h", h}, {"palettes", list({first, second})}}));
  };
  const std::pair<const char*, Shade> SIGNS[] = {
      {"ball", [](double x, double y) { return std::hypot(x, y) < 76 ? stone<12>(x, y) + 1 : 0; }},
      {"sea_team", drop},
      {"land_team", hill},
      {"ice_golem", stone<6>},
      {"steel_golem", stone<8>},
      {"rock_golem", stone<5>},
      {"frontier_logo", sign},
      {"frontier_logo_center", [](double x, double y) { return std::hypot(x, y + 5) < 22 ? 7 : 0; }}};
  int hue = 0;
  for (const auto& [name, place] : SIGNS)
    add(
        name, 256, 256, [place = place](double x, double y) { return place(x - 120, y - 80); }, list({hueColours(0, hue++)}));

  for (int kind = 0; kind < 3; ++kind) {
    static constexpr const char* NAMES[] = {"sea_titan", "land_titan", "sky_titan"};
    auto first = list(), second = list();
    for (int bank = 0; bank < 16; ++bank) {
      first->append(hueColours(bank, kind + 2));
      second->append(hueColours(bank, kind + 2, 1 - bank * .03));
    }
    add(
        NAMES[kind], 256, kind == 2 ? 512 : 256, [kind](double x, double y) { return weather(x - 120, y, kind); }, first, second);
  }
  // Four tiles by four, and one below them for what lies between.
  for (int stage = 0; stage < 4; ++stage) {
    static constexpr const char* NAMES[] = {"filled", "empty", "shrink1", "shrink2"};
    const double half = 16 - stage * 4.;
    add(
        std::string("frontier_squares_") + NAMES[stage], 32, 40,
        [half, stage](double x, double y) {
          if (y > 32) return 1;
          const double far = std::max(std::abs(x - 16), std::abs(y - 16));
          return far > half ? 1 : far > half - 2 ? 3 : stage ? 1 : 10 + int(far / 4);
        },
        list({hueColours(3, 4)}));
  }
  add(
      "frontier_logo_circles", 64, 192,
      [](double x, double y) {
        const double far = std::hypot(x - 32, std::fmod(y, 64.) - 32);
        return far > 28 ? 0 : far > 24 ? 2 : 5 + int(y / 64) * 3;
      },
      list({hueColours(0, 5)}));
  cartridge.data(folder + "manifest.tdat", assets, "assets");
  cartridge.data(folder + "manifest.tdat", table({{"w", 64}, {"h", 64}, {"frames", list({0, 1, 2})}}), "logoCircles");
}

}  // namespace practice::gen3
