// Pictures of places, shown when the player arrives.
#include <cmath>
#include <stdexcept>

#include "practice/brush.hpp"
#include "practice/gen3/emblems.hpp"
#include "practice/gen3/metatiles.hpp"
#include "practice/gen3/page_backgrounds.hpp"

namespace practice::gen3 {
namespace {

// The shade counts from 0, the lightest, to 3, the outline, and is used as an index without a
// check.
struct Tint {
  char dye;
  int shade;
};

// A picture may have only fifteen colours; it gets those that it uses.
class Canvas {
 public:
  Picture picture{SCREEN_WIDTH, SCREEN_HEIGHT};
  std::vector<uint16_t> colours = {0};

  void put(int x, int y, Tint tint) {
    const uint16_t colour = dye(tint.dye)[size_t(tint.shade)];
    // The search leaves out entry 0, which is kept for what is clear, so a real colour with the
    // value 0 still gets a number of its own.
    auto known = std::find(colours.begin() + 1, colours.end(), colour);
    if (known == colours.end()) {
      if (colours.size() == 16) throw std::runtime_error("a view has too many colours");
      known = colours.insert(known, colour);
    }
    // Only here are points outside the picture dropped. Their colour has been entered by then, so
    // even a shape wholly outside uses up one of the fifteen.
    if (picture.inside(x, y)) picture.set(x, y, uint8_t(known - colours.begin()));
  }
  template <class F>
  void each(F&& tintOf) {
    for (int y = 0; y < SCREEN_HEIGHT; ++y)
      for (int x = 0; x < SCREEN_WIDTH; ++x) put(x, y, tintOf(x, y));
  }
  void disc(double cx, double cy, double radius, Tint tint) {
    for (int y = int(cy - radius); y <= int(cy + radius); ++y)
      for (int x = int(cx - radius); x <= int(cx + radius); ++x)
        if (std::hypot(x - cx, y - cy) <= radius) put(x, y, tint);
  }
  void box(int x, int y, int width, int height, Tint tint) {
    for (int j = y; j < y + height; ++j)
      for (int i = x; i < x + width; ++i) put(i, j, tint);
  }
  void line(double ax, double ay, double bx, double by, Tint tint) {
    // One step more than the longer side, so neighbouring points leave no gap, and a line of no
    // length still divides by 1 and not by 0.
    const int steps = int(std::max(std::abs(bx - ax), std::abs(by - ay))) + 1;
    for (int i = 0; i <= steps; ++i) put(int(std::lround(ax + (bx - ax) * i / steps)), int(std::lround(ay + (by - ay) * i / steps)), tint);
  }
};

// Whether a dot of the second of two colours falls here; `much`: 0 none, 1 all.
bool second(int x, int y, double much) {
  constexpr int ORDER[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
  // The table spreads the dots evenly over cells of 4 × 4: at .5, eight of sixteen fall here. The
  // limits run from .03 to .97, so values below 0 or above 1 do no harm. x and y must not be
  // negative, or the remainders would point outside the table.
  return (ORDER[y % 4][x % 4] + .5) / 16 < much;
}

void pine(Canvas& view, int middle, int foot, int height) {
  view.box(middle - 1, foot - 2, 3, 6, {'e', 2});
  for (int j = 0; j < height; ++j) {
    // Three tiers, each starting narrow again. With height 42 a tier has 14 rows: row 13 reaches 3
    // + 6 + 1 = 10 to each side, row 14 only 4. Heights are multiples of three, as leftover rows
    // would begin a fourth tier, and below 3 the remainder would divide by 0.
    const int step = height / 3, half = j / 4 + j % step / 2 + 1;
    for (int i = -half; i <= half; ++i) view.put(middle + i, foot - height + j, {'g', i < half / 3 && (i + j) % 5 ? 2 : 3});
  }
}

// A mountain at sunset, with a light in it.
Canvas crag() {
  struct Peak {
    int x, top;
    double slope;
  };
  constexpr Peak PEAKS[] = {{46, 58, 1.0}, {200, 48, 1.1}, {120, 20, .9}};
  constexpr int FOOT = 138, MOUTH = 120;
  Canvas view;
  view.each([&](int x, int y) -> Tint {
    // The first answer wins, so the order is that of depth: ground and path, then the cave, its
    // rim, and last the mountains before the sky. The ground cuts off the lower part of the cave's
    // ellipse, whose middle lies at row 141.
    if (y >= FOOT + std::lround(2 * std::sin(x * .09))) {
      const double path = std::abs(x - MOUTH - 5 * std::sin((y - FOOT) * .15)), half = 12 + (y - FOOT) * .9;
      if (path < half) return {'e', path > half - 3 || (x * 7 + y * 5) % 31 == 0 ? 2 : 1};
      return {'g', second(x, y, (y - FOOT) / 60.) ? 2 : 1};
    }
    const double across = (x - MOUTH) / 18., up = (y - FOOT - 3) / 34., mouth = across * across + up * up;
    if (mouth < 1) {
      const double glow = std::hypot(x - MOUTH - 3, y - 130);
      return glow < 4 ? Tint{'l', 0} : glow < 16 && second(x, y, 1.3 - glow / 14) ? Tint{'l', 1} : Tint{'s', 3};
    }
    // A ring of stones around the mouth, light and dark by turns. Adding 4 keeps the angle
    // positive, so that rounding towards 0 makes no stone twice as wide.
    if (mouth < 1.35) return {'s', int((std::atan2(up, across) + 4) * 6) % 2 ? 1 : 2};
    Tint tint{second(x, y, y / 90.) ? 'y' : 'v', 1};
    // There is no break: a later peak paints over an earlier one, which puts the middle one, last
    // in the list, in front.
    for (const Peak& peak : PEAKS) {
      const double edge = peak.top + std::abs(x - peak.x) * peak.slope + 2.5 * std::sin(x * .35 + peak.x) + 1.5 * std::sin(x * .9);
      if (y <= edge) continue;
      const bool lit = x < peak.x + 6 * std::sin(y * .16 + peak.x) + (y - peak.top) * .12;
      const bool crack = int(y + 6 * std::sin(x * .11 + peak.x)) % 17 == 0 || int(x * 1.7 + y + peak.x) % 41 == 0;
      if (y < peak.top + 20 + 4 * std::sin(x * .5))
        tint = {'s', lit ? 0 : 1};
      else
        tint = {'s', (lit ? 1 : 2) + crack};
    }
    return tint;
  });
  // From the back to the front, as later trees cover earlier ones. The first entry gives the list
  // its type, so it has to name std::array.
  for (const auto& [x, foot, height] :
       {std::array{30, 146, 42}, {56, 140, 33}, {212, 144, 42}, {186, 140, 30}, {10, 154, 48}, {232, 155, 51}})
    pine(view, x, foot, height);
  return view;
}

void tent(Canvas& view, int middle, int half, int top, int eave, int foot, char dye) {
  auto stripe = [&](double u) { return int((u + 1) * 4.5) % 2 ? Tint{dye, u > .4 ? 2 : 1} : Tint{'y', u > .4 ? 1 : 0}; };
  for (int y = top; y < foot; ++y) {
    // The roof swings outwards: for the large tent, half way down at row 79, it is 2 + 44 · .35,
    // about 18, wide to each side, and 46 at the eave. The walls below stand back a little, at .88
    // of that.
    const double wide = y < eave ? 2 + (half - 2) * std::pow(double(y - top) / (eave - top), 1.5) : half * .88;
    for (int x = int(middle - wide); x <= int(middle + wide); ++x) {
      const double u = (x - middle) / (wide + .5);
      const bool door = y > foot - 24 && std::abs(x - middle) < 3 + (y - foot + 24) / 4;
      view.put(x, y, door ? Tint{'l', 1} : stripe(u));
    }
  }
  // The scalloped edge hangs 3 to 5 pixels deep in waves of 8. It comes after the walls to cover
  // the place where the roof ends.
  for (int x = middle - half; x <= middle + half; ++x)
    for (int j = 0; j < 5 - std::abs((x - middle + half) % 8 - 4) / 2; ++j)
      view.put(x, eave + j, {'y', (x - middle + half) / 8 % 2 ? 1 : 0});
  view.line(middle, top - 12, middle, top, {'s', 0});
  for (int i = 0; i < 10; ++i) view.line(middle + 1 + i, top - 12 + i * .3, middle + 1 + i, top - 6 - i * .3, {dye, 1});
}

// The fair in the evening, with lights and a big wheel.
Canvas fairground() {
  constexpr int FOOT = 134, HUB_X = 186, HUB_Y = 72, RIM = 46;
  Canvas view;
  view.each([&](int x, int y) -> Tint {
    if (y >= FOOT) return {'g', second(x, y, .7 - std::abs(x - 100) / 200. - (y - FOOT) / 60.) ? 2 : 3};
    if (y < 70 && (x * 37 + y * 91 + x * y % 13) % 397 == 0) return {'s', 0};
    // The same test picks dye and shade, so the two change together. Both halves of the sky meet
    // at row 60 in the same violet, the upper one with all dots set and the lower one with none.
    return y < 60 ? Tint{second(x, y, y / 60.) ? 'v' : 'b', second(x, y, y / 60.) ? 2 : 3}
                  : Tint{'v', second(x, y, (y - 60) / 74.) ? 1 : 2};
  });
  for (const int side : {-1, 1}) {
    view.line(HUB_X, HUB_Y, HUB_X + side * 26, FOOT, {'s', 0});
    view.line(HUB_X + 1, HUB_Y, HUB_X + 1 + side * 26, FOOT, {'s', 0});
  }
  // Steps of half a degree are far shorter than a pixel at this radius, so the rings have no
  // holes.
  for (int i = 0; i < 720; ++i)
    for (const double radius : {RIM + 0., RIM - 1., RIM - 7.})
      view.put(int(std::lround(HUB_X + radius * std::cos(i * M_PI / 360))), int(std::lround(HUB_Y + radius * std::sin(i * M_PI / 360))),
               {'s', 0});
  for (int i = 0; i < 10; ++i) {
    const double x = HUB_X + RIM * std::cos(i * M_PI / 5 + .2), y = HUB_Y + RIM * std::sin(i * M_PI / 5 + .2);
    view.line(HUB_X, HUB_Y, x, y, {'s', 0});
    const char dye = "ry"[i % 2];
    view.disc(x, y + 5, 5, {dye, 1});
    view.box(int(x) - 3, int(y) + 3, 7, 3, {'b', 3});
  }
  view.disc(HUB_X, HUB_Y, 4, {'y', 0});
  for (int x = 0; x < SCREEN_WIDTH; ++x) {  // a string of lights
    // The string hangs in bows of 80 pixels, from row 38 at the ends to row 50 in the middle.
    const int y = 50 - int(std::lround(12 * std::pow((x % 80 - 40) / 40., 2)));
    view.put(x, y, {'v', 1});
    if (x % 10 == 5) view.disc(x, y + 2, 1.5, {"ylr"[x / 10 % 3], 1});
  }
  tent(view, 58, 46, 62, 96, 140, 'r');
  tent(view, 128, 28, 88, 110, 138, 'v');
  for (const auto& [x, size] : {std::pair{16, 5}, {26, 3}, {98, 5}, {108, 4}, {160, 5}, {206, 4}, {214, 5}}) {  // visitors
    view.disc(x, 146 - size * 2, size * .7, {'b', 3});
    for (int j = 0; j < size * 2; ++j) view.box(x - size / 2 - j / 5, 146 - size - size / 2 + j, size + j / 5 * 2, 1, {'b', 3});
  }
  view.line(101, 138, 106, 122, {'s', 0});
  view.disc(106, 117, 5, {'r', 1});
  view.disc(104, 115, 1.5, {'y', 0});
  return view;
}

// The sea, and a bus that crosses it.
Canvas islands() {
  constexpr int SEA = 84, LEFT = 34, TOP = 88, SIZE = 2;
  struct Isle {
    int x, half, height, foot;
  };
  constexpr Isle ISLES[] = {{70, 34, 12, 88}, {142, 24, 8, 87}, {198, 74, 46, 116}};
  Canvas view;
  view.each([&](int x, int y) -> Tint {
    Tint tint{'b', second(x, y, y / 84.) ? 0 : 1};
    if (y >= SEA) tint = (x + y * 7) % 29 < 4 && y % 6 == 0 ? Tint{'b', 0} : Tint{'b', second(x, y, (y - SEA) / 50.) ? 2 : 1};
    for (const Isle& isle : ISLES) {
      // 1 in the middle of the isle and 0 at its ends; it scales height, beach and lower edge
      // alike. The large isle rises to about row 70, and its sand begins below row 108.
      const double in = 1 - std::pow((x - isle.x) / double(isle.half), 2);
      if (in <= 0 || y < isle.foot - isle.height * in - 1.5 * std::sin(x * .4) || y > isle.foot + 3 * in) continue;
      const bool sand = y > isle.foot - isle.height * .16 * in;
      tint = sand ? Tint{'y', (x * 3 + y * 5) % 17 ? 0 : 1} : Tint{'g', second(x, y, .2 + (x - isle.x) * .8 / isle.half) ? 2 : 1};
    }
    return tint;
  });
  for (const auto& [x, y, size] : {std::array{150, 30, 9},
                                   {162, 26, 12},
                                   {176, 31, 9},
                                   {204, 48, 6},
                                   {213, 46, 8},
                                   {222, 49, 5},
                                   {30, 52, 6},
                                   {40, 50, 8},
                                   {49, 53, 5}})
    view.disc(x, y, size, {'s', 0});
  for (const auto& [x, y, size] :
       {std::array{176, 84, 7}, {190, 78, 8}, {204, 86, 7}, {218, 82, 8}, {196, 96, 6}, {168, 98, 6}, {230, 96, 7}}) {
    view.disc(x, y, size, {'g', 3});
    view.disc(x - 1, y - 1, size - 1, {'g', 2});
    view.disc(x - 2, y - 2, size / 2, {'g', 1});
  }
  view.box(LEFT - 8, TOP + 40, 84, 8, {'w', 2});
  for (int i = 0; i < 84; i += 7) view.box(LEFT - 7 + i, TOP + 40, 6, 6, {'w', 1});
  constexpr uint8_t CLEAR = 255;
  // Filled with a value that is no shade, so that what the stamp leaves free can be told from
  // shade 0 and the sea shows through.
  Picture bus(32, 32, CLEAR);
  stamp(bus, 0, 0, BUS);
  // Up to here this view has asked for eleven tints, and the bus can add four shades of red. That
  // makes fifteen, so one more tint anywhere in this view can make put throw.
  for (int y = 0; y < 32 * SIZE; ++y)
    for (int x = 0; x < 32 * SIZE; ++x)
      if (const uint8_t shade = bus.at(x / SIZE, y / SIZE); shade != CLEAR) view.put(LEFT + x, TOP + y, {'r', shade});
  // Painted last, so that the spray covers the planks' lower edge: 2 to 5 rows, counted upwards
  // from the row just beneath them.
  for (int x = LEFT - 16; x < LEFT + 84; ++x)
    for (int j = 0; j < 2 + int(2 * std::sin(x * .5) + 2); ++j) view.put(x, TOP + 48 - j, {'b', j ? 1 : 0});
  return view;
}

}  // namespace

std::vector<Preview> previews() {
  constexpr std::pair<std::string_view, Canvas (*)()> VIEWS[] = {{"THE_CRAG", crag}, {"THE_FAIR", fairground}, {"THE_ISLANDS", islands}};
  std::vector<Preview> all;
  for (const auto& [section, paint] : VIEWS) {
    // Each view starts with a canvas and a palette of its own, so the limit of fifteen counts for
    // each alone. The picture's numbers mean something only with these colours, which is why both
    // move on together.
    Canvas view = paint();
    all.push_back({section, std::move(view.picture), std::move(view.colours)});
  }
  return all;
}

}  // namespace practice::gen3
