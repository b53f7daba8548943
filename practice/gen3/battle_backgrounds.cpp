/*
 * Draws battle scenery as pictures of tone numbers, with a palette of colours for each country.
 * paint() finds the country's painter by its place in the table, lets it fill the upper half of a
 * double-height picture through a Brush, then puts two round stands in the lower half. The
 * painters work from back to front, since later dots cover earlier ones: backdrop, then ground,
 * then the small things lying on it. Irregular detail comes from a hash of the position instead of
 * a random generator, so a country looks the same each time. foreground() makes a separate, lower
 * strip from the same tones.
 */
#include "practice/gen3/battle_backgrounds.hpp"

#include <cmath>

#include "practice/gen3/metatiles.hpp"

namespace practice::gen3 {
namespace {

constexpr int HIGH = 112, GROUND = 44;  // `GROUND`: the row where the ground begins

// These are indexes into the colour lists below. LOW starts at 1 because entry 0 is not a scenery
// tone, so a new tone needs a colour at the same position in each country.
enum Tone : uint8_t { LOW = 1, HIGH_UP, CLOUD, FAR, NEARER, SHADE_TONE, LIGHT_TONE, GROUND_TONE, DARK_TONE, RIM, SPARK };

// The order must match PAINTERS. The second string holds one or more names parted by spaces. A
// tone's role may shift between countries: SHADE_TONE is dark green in the meadow but nearly white
// on the beach, where it draws foam.
constexpr BattleBackground COUNTRIES[] = {
    {"meadow",
     "grass long_grass",
     {0, rgb(25, 30, 31), rgb(17, 26, 31), rgb(31, 31, 31), rgb(16, 25, 20), rgb(11, 21, 12), rgb(7, 15, 9), rgb(21, 29, 15),
      rgb(18, 27, 12), rgb(12, 21, 8), rgb(8, 15, 6), rgb(31, 29, 14)}},
    {"field",
     "plain",
     {0, rgb(28, 30, 31), rgb(19, 27, 31), rgb(31, 31, 31), rgb(19, 26, 22), rgb(15, 23, 13), rgb(10, 17, 9), rgb(26, 29, 17),
      rgb(23, 27, 14), rgb(17, 21, 9), rgb(12, 15, 7), rgb(31, 22, 12)}},
    {"heath",
     "mountain",
     {0, rgb(29, 29, 28), rgb(20, 25, 30), rgb(31, 31, 30), rgb(22, 21, 20), rgb(18, 16, 13), rgb(13, 11, 9), rgb(27, 25, 17),
      rgb(25, 22, 14), rgb(18, 15, 9), rgb(13, 10, 6), rgb(22, 14, 22)}},
    {"beach",
     "sand",
     {0, rgb(28, 30, 31), rgb(18, 26, 31), rgb(31, 31, 31), rgb(12, 24, 28), rgb(8, 19, 26), rgb(26, 31, 31), rgb(31, 29, 20),
      rgb(30, 27, 17), rgb(24, 20, 11), rgb(19, 14, 7), rgb(31, 20, 17)}},
    {"sea",
     "water pond",
     {0, rgb(28, 30, 31), rgb(17, 25, 31), rgb(31, 31, 31), rgb(14, 23, 22), rgb(10, 18, 18), rgb(7, 14, 15), rgb(15, 25, 31),
      rgb(12, 22, 30), rgb(8, 16, 26), rgb(6, 11, 21), rgb(30, 31, 31)}},
    {"deep",
     "underwater",
     {0, rgb(5, 14, 22), rgb(9, 20, 27), rgb(14, 26, 30), rgb(4, 11, 18), rgb(3, 8, 14), rgb(5, 17, 12), rgb(9, 18, 24), rgb(7, 15, 21),
      rgb(5, 11, 17), rgb(3, 7, 12), rgb(26, 31, 31)}},
    {"cave",
     "cave",
     {0, rgb(11, 9, 11), rgb(6, 5, 8), rgb(15, 12, 13), rgb(13, 11, 12), rgb(9, 8, 10), rgb(5, 4, 6), rgb(20, 17, 16), rgb(17, 14, 14),
      rgb(12, 10, 11), rgb(7, 5, 7), rgb(15, 25, 27)}},
    {"hall",
     "building indoor_1 indoor_2 link tower frontier",
     {0, rgb(29, 26, 20), rgb(27, 23, 17), rgb(31, 30, 26), rgb(21, 14, 8), rgb(17, 10, 6), rgb(12, 7, 4), rgb(27, 20, 12), rgb(25, 18, 10),
      rgb(19, 12, 7), rgb(12, 7, 5), rgb(18, 26, 31)}},
    {"stage",
     "gym leader champion elite_four_1 elite_four_2 elite_four_3 elite_four_4 land_team sea_team",
     {0, rgb(14, 10, 20), rgb(10, 7, 16), rgb(31, 28, 17), rgb(22, 6, 10), rgb(16, 4, 8), rgb(10, 2, 6), rgb(23, 20, 28), rgb(20, 17, 26),
      rgb(14, 11, 20), rgb(8, 6, 14), rgb(31, 26, 10)}},
    {"crater",
     "land_titan sea_titan sky_titan",
     {0, rgb(26, 12, 8), rgb(12, 5, 9), rgb(18, 8, 9), rgb(11, 5, 8), rgb(8, 3, 6), rgb(5, 2, 4), rgb(19, 10, 10), rgb(16, 8, 9),
      rgb(10, 5, 7), rgb(5, 2, 4), rgb(31, 19, 5)}},
};

// --- brushes

double wave(int x, int times, double shift) { return std::sin(x * times * 2 * M_PI / SCREEN_WIDTH + shift); }  // joins at the edges
// Unsigned arithmetic wraps on overflow, which the mixing relies on. Callers take a remainder to
// get a small range, as in chance(i, 2) % 4 for 0 to 3.
int chance(int x, int y) {  // 0 to 255, always the same for a place
  uint32_t h = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u;
  h = (h ^ h >> 13) * 1274126177u;
  return int((h ^ h >> 16) & 255);
}
// A share of .5 gives 8, so the eight cells holding 0 to 7 pass. A share of 0 or less passes none
// and one above 15/16 passes all, so callers can give gradients that run past either end.
bool dithered(int x, int y, double share) {  // of every sixteen pixels so many
  constexpr int ORDER[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
  return ORDER[y & 3][x & 3] < share * 16;
}

struct Brush {
  Picture& to;
  void dot(int x, int y, uint8_t tone) {
    // Columns wrap round, so x = -1 lands on the last column and shapes may hang over a side edge.
    // Rows from HIGH on are dropped, which protects the lower half kept for the stands. Negative
    // rows are not caught here, so callers must stay at 0 or below it on the screen.
    if (y < HIGH) to.set((x % SCREEN_WIDTH + SCREEN_WIDTH) % SCREEN_WIDTH, y, tone);
  }
  void bar(int x, int y, int w, int h, uint8_t tone) {
    for (int dy = 0; dy < h; ++dy)
      for (int dx = 0; dx < w; ++dx) dot(x + dx, y + dy, tone);
  }
  void blob(double mx, double my, double rx, double ry, uint8_t tone) {
    // The box is one pixel generous and the distance test cuts the ellipse out of it. Rows from
    // GROUND down are skipped, so bushes can be centred near the horizon and end flat on it.
    for (int y = int(my - ry); y <= int(my + ry) + 1; ++y)
      for (int x = int(mx - rx); x <= int(mx + rx) + 1; ++x)
        if (std::hypot((x - mx) / rx, (y - my) / ry) < 1 && y < GROUND) dot(x, y, tone);
  }
  // Light comes from the top left: below and to the right it is darker.
  void clump(double mx, double my, double rx, double ry, uint8_t light, uint8_t mid, uint8_t dark) {
    // The order matters, as each blob covers part of the one before. The middle one is smaller and
    // moved up and left, leaving about 2.2 pixels of dark at the right and bottom but only 0.2 at
    // the left and top.
    blob(mx, my, rx, ry, dark);
    blob(mx - 1, my - 1, rx - 1.2, ry - 1.2, mid);
    blob(mx - rx * .3, my - ry * .35, rx * .45, ry * .4, light);
  }
};

void sky(Brush& b, bool clouds) {
  // The share of LOW is nothing down to row 8, half at row 21 and full from row 33, so the sky
  // changes towards the horizon.
  for (int y = 0; y < GROUND; ++y)
    for (int x = 0; x < SCREEN_WIDTH; ++x) b.dot(x, y, dithered(x, y, (y - 8) / 26.) ? LOW : HIGH_UP);
  if (!clouds) return;
  struct Cloud {
    int x, y, size;
  };
  // Five overlapping blobs make a cloud, smaller and slightly lower towards the ends. For size 10
  // they span offsets of -15 to 15, with half-widths from 10 in the middle to 5.6 outside.
  for (const auto& [x, y, size] : {Cloud{28, 10, 10}, {150, 7, 12}, {206, 19, 8}, {92, 20, 7}})
    for (int i = -2; i <= 2; ++i)
      b.blob(x + i * size * .75, y + std::abs(i) * .8, size * (1 - std::abs(i) * .22), size * (.42 - std::abs(i) * .07), CLOUD);
}

void ridge(Brush& b, int height, double rough, double shift, uint8_t tone, uint8_t shade) {
  for (int x = 0; x < SCREEN_WIDTH; ++x) {
    // Whole numbers of waves (2, 5 and 11) make the ridge meet itself at the screen edges. Where
    // the waves dip below the height, top reaches GROUND or more and the column stays as it was.
    const int top =
        GROUND - height - int(std::lround(wave(x, 2, shift) * rough + wave(x, 5, shift * 2) * rough * .5 + wave(x, 11, 0) * rough * .15));
    // The top row keeps the plain tone as an outline; below it the shade thickens over 20 rows.
    // Passing the same tone twice gives a flat ridge.
    for (int y = top; y < GROUND; ++y) b.dot(x, y, y == top ? tone : dithered(x, y, (y - top) / 20.) ? shade : tone);
  }
}

// Stripes that grow wider towards the viewer, soft at their edges.
void ground(Brush& b) {
  for (int y = GROUND; y < HIGH; ++y)
    for (int x = 0; x < SCREEN_WIDTH; ++x) {
      // The whole part of depth numbers the stripe and the fraction tells how far into it the row
      // lies. Row 60 gives sqrt(16 * 2.2) = 5.93: stripe 5, a light one, and past .8, so half its
      // pixels already take the next stripe's tone.
      const double depth = std::sqrt((y - GROUND) * 2.2), within = depth - std::floor(depth);
      const bool light = int(depth) % 2;
      b.dot(x, y, within > .8 && dithered(x, y, .5) ? (light ? GROUND_TONE : LIGHT_TONE) : light ? LIGHT_TONE : GROUND_TONE);
    }
  // Drawn after the stripes, which would otherwise cover this horizon line.
  b.bar(0, GROUND, SCREEN_WIDTH, 1, DARK_TONE);
}

// Small things on it, larger and farther apart below.
template <class F>
void scatter(int seldom, F&& put) {
  // The same luck decides whether a thing appears, its sideways shift and, in the callbacks, its
  // kind. With seldom at 3 only luck 0 to 85 passes, about a third of the places. Size runs from 1
  // to 3 down the picture.
  for (int y = GROUND + 4; y < HIGH - 2; y += 2 + (y - GROUND) / 12)
    for (int x = 0; x < SCREEN_WIDTH; x += 7)
      if (const int luck = chance(x, y); luck * seldom < 256) put(x + luck % 6, y, 1 + (y - GROUND) / 26, luck);
}

// --- each country

void meadow(Brush& b) {
  sky(b, true);
  ridge(b, 12, 4, 1, FAR, FAR);
  ridge(b, 4, 2, 3, NEARER, NEARER);
  for (int i = 0; i < 12; ++i) {
    // Uneven offsets and sizes of 5 to 8 hide the regular spacing of 20.
    const int x = i * 20 + chance(i, 1) % 9, size = 5 + chance(i, 2) % 4;
    b.clump(x, GROUND - size * .8, size * 1.2, size, LIGHT_TONE, NEARER, SHADE_TONE);
  }
  ground(b);
  scatter(3, [&](int x, int y, int size, int luck) {
    if (luck % 11 == 0) {
      b.dot(x, y - size, SPARK);
      return b.dot(x, y, DARK_TONE);
    }
    // Two strokes spread upwards from one foot, making a V-shaped tuft.
    for (int i = 0; i <= size; ++i) {
      b.dot(x - i, y - i, DARK_TONE);
      b.dot(x + i, y - i, DARK_TONE);
    }
  });
}

void field(Brush& b) {
  sky(b, true);
  ridge(b, 14, 5, 2, FAR, FAR);
  ridge(b, 6, 3, 0, NEARER, NEARER);
  for (int x = 0; x < SCREEN_WIDTH; ++x) {  // a fence
    const bool post = x % 16 < 2;
    // Each post is two columns, a bright one and a dark one to its right. It reaches row GROUND,
    // where ground() later paints over its foot.
    if (post) b.bar(x, GROUND - 9, 1, 10, x % 16 ? RIM : CLOUD);
    for (int rail : {7, 4})
      if (!post) {
        b.dot(x, GROUND - rail, CLOUD);
        b.dot(x, GROUND - rail + 1, SHADE_TONE);
      }
  }
  ground(b);
  scatter(5, [&](int x, int y, int size, int luck) {
    if (luck % 4 == 0) {
      b.dot(x - 1, y - size, SPARK);
      b.dot(x + 1, y - size, SPARK);
      b.dot(x, y - size - 1, SPARK);
      return b.dot(x, y, DARK_TONE);
    }
    b.bar(x, y, size + 1, 1, DARK_TONE);
  });
}

void heath(Brush& b) {
  sky(b, true);
  for (int x = 0; x < SCREEN_WIDTH; ++x) {  // mountains, lit from the left
    // Each 80 columns hold one peak at column 34, steeper on its left. There the height is 30 plus
    // 2 to 4, so top is row 10 to 12; at column 0 the slope has used up the 30 and only the small
    // rest remains.
    const int along = x % 80, peak = std::abs(along - 34),
              top = GROUND - std::max(0, 30 - peak * (along < 34 ? 9 : 7) / 10) - 2 - chance(x / 3, 5) % 3;
    // Snow covers the first five rows of a column, but only where its top is above row 24. The
    // border between the lit and the dark side shifts by up to 4 columns from row to row, so it
    // looks rocky.
    for (int y = top; y < GROUND; ++y) b.dot(x, y, y < top + 5 && top < 24 ? CLOUD : along < 34 + chance(y, 3) % 5 ? FAR : NEARER);
  }
  ground(b);
  scatter(4, [&](int x, int y, int size, int luck) {
    if (luck % 3 == 0) {
      b.dot(x, y - 1, SPARK);
      b.dot(x + 1, y - 2, SPARK);
      return b.dot(x, y, DARK_TONE);
    }
    b.bar(x, y - size, size + 1, size, DARK_TONE);
    b.bar(x, y - size, size, 1, LIGHT_TONE);
  });
}

void water(Brush& b, int from, int to) {
  for (int y = from; y < to; ++y)
    for (int x = 0; x < SCREEN_WIDTH; ++x) {
      // Crests lie on every third row, each row shifted by its own chance. Lower down they are
      // longer and farther apart: 3 of every 16 columns at the first row, 5 of every 32 sixteen
      // rows later.
      const bool crest = (x + chance(y, 9)) % (16 + (y - from)) < 3 + (y - from) / 8 && y % 3 == 0;
      b.dot(x, y, crest ? SHADE_TONE : dithered(x, y, (y - from) / 14.) ? FAR : NEARER);
    }
}

void beach(Brush& b) {
  sky(b, true);
  water(b, 26, GROUND);
  ground(b);
  for (int x = 0; x < SCREEN_WIDTH; ++x) {  // the last wave on the beach
    // Must follow ground(): the water painted down to this edge hides the dark horizon line, so
    // sea and sand meet at the foam instead.
    const int edge = GROUND + 2 + int(wave(x, 3, 0) * 2 + wave(x, 7, 1));
    for (int y = GROUND; y < edge; ++y) b.dot(x, y, FAR);
    b.dot(x, edge, SHADE_TONE);
    b.dot(x, edge + 1, DARK_TONE);
  }
  scatter(5, [&](int x, int y, int size, int luck) {
    // Keeps shells and pebbles off the wave drawn above.
    if (y < GROUND + 8) return;
    if (luck % 4)
      b.bar(x, y, size + 2, 1, DARK_TONE);
    else
      b.bar(x, y - 1, size + 1, size + 1, SPARK);
  });
}

void sea(Brush& b) {
  sky(b, true);
  ridge(b, 5, 4, 2, FAR, NEARER);
  ground(b);
  // Glints grow from 4 pixels to about 15 towards the viewer. Their starts are at least 26 columns
  // apart, so those in a row do not run together.
  for (int y = GROUND + 2; y < HIGH; y += 3 + (y - GROUND) / 14)
    for (int x = chance(y, 4) % 30; x < SCREEN_WIDTH; x += 26 + chance(x, y) % 20) {
      const int length = 4 + (y - GROUND) / 6;
      b.bar(x, y, length, 1, SPARK);
      b.bar(x + 2, y + 1, length, 1, DARK_TONE);
    }
}

void deep(Brush& b) {
  // Slanting shafts of light, 12 columns wide in every 60, move one column left for every two rows
  // down. They are solid at the top and thin out towards the sea floor.
  for (int y = 0; y < GROUND; ++y)
    for (int x = 0; x < SCREEN_WIDTH; ++x)
      b.dot(x, y, (x + y / 2) % 60 < 12 && dithered(x, y, (GROUND - y) / 40.) ? CLOUD : dithered(x, y, y / 30.) ? LOW : HIGH_UP);
  ridge(b, 6, 4, 0, FAR, NEARER);
  ground(b);
  for (int i = 0; i < 18; ++i) {  // weed
    // The weed is rooted two rows below the horizon, so it has to come after ground(). Adding i to
    // the sine's angle makes neighbours sway differently.
    const int x = i * 14 + chance(i, 3) % 8, height = 8 + chance(i, 6) % 14;
    for (int y = 0; y < height; ++y) b.bar(x + int(std::lround(std::sin(y * .5 + i) * 1.4)), GROUND + 2 - y, 2, 1, SHADE_TONE);
  }
  scatter(6, [&](int x, int y, int size, int luck) {
    if (luck % 5)
      b.bar(x, y, size + 1, 1, DARK_TONE);
    else
      b.dot(x, y, SPARK);
  });
  for (int i = 0; i < 20; ++i) b.dot(i * 12 + chance(i, 8) % 9, chance(i, 7) % 40, SPARK);
}

void cave(Brush& b) {
  for (int y = 0; y < GROUND; ++y)
    for (int x = 0; x < SCREEN_WIDTH; ++x) b.dot(x, y, dithered(x, y, y / 34.) ? LOW : HIGH_UP);
  ridge(b, 9, 5, 1, FAR, NEARER);
  for (int i = 0; i < 16; ++i) {  // stalactites
    const int x = i * 15 + chance(i, 3) % 9, length = 8 + chance(i, 4) % 16, half = 3 + chance(i, 5) % 3;
    // A cone narrowing to a point, tested by multiplying so no fraction is lost. With length 8 and
    // half 3, row 0 is 7 pixels wide, row 4 is 3 and row 7 is 1.
    for (int y = 0; y < length; ++y)
      for (int dx = -half; dx <= half; ++dx)
        if (std::abs(dx) * length <= half * (length - y)) b.dot(x + dx, y, dx < 0 ? NEARER : SHADE_TONE);
  }
  ground(b);
  scatter(4, [&](int x, int y, int size, int luck) {
    if (luck % 13 == 0) {
      b.bar(x, y - size, 1, size, SPARK);
      return b.dot(x + 1, y, SPARK);
    }
    b.bar(x, y - size, size + 2, size + 1, DARK_TONE);
    b.bar(x, y - size, size + 1, 1, LIGHT_TONE);
  });
}

void hall(Brush& b) {
  for (int y = 0; y < GROUND; ++y)
    for (int x = 0; x < SCREEN_WIDTH; ++x) {
      const int along = x % 60;
      const bool window = along > 14 && along < 42 && y > 5 && y < 27;
      if (window) {
        // Two pixels of frame on each side and a bar at column 28. The panes get slanting streaks
        // from the sum of column and row.
        const bool frame = along < 17 || along > 39 || y < 8 || y > 24 || along == 28;
        b.dot(x, y, frame ? CLOUD : (along + y) % 13 < 3 ? CLOUD : SPARK);
      } else if (y > 31) {  // panels of wood
        b.dot(x, y, y == 32 ? SHADE_TONE : x % 20 == 0 ? SHADE_TONE : x % 20 == 1 ? FAR : NEARER);
      } else {
        b.dot(x, y, x % 12 < 6 ? LOW : HIGH_UP);
      }
    }
  ground(b);
  for (int y = GROUND + 1; y < HIGH; ++y) {  // boards
    // This must stay the same formula as in ground(), so that the seams fall where the stripes
    // change.
    const double depth = std::sqrt((y - GROUND) * 2.2);
    const int board = int(depth);
    // A row is a board's last when the next row has another number: row 45 gives 1.48 and row 46
    // gives 2.09, so row 45 becomes a seam. The shift of 37 per board keeps the end joints from
    // lining up.
    const bool last = int(std::sqrt((y + 1 - GROUND) * 2.2)) != board;
    for (int x = 0; x < SCREEN_WIDTH; ++x)
      if (last || (x + board * 37) % 80 == 0) b.dot(x, y, DARK_TONE);
  }
}

void stage(Brush& b) {
  for (int y = 0; y < GROUND; ++y)
    for (int x = 0; x < SCREEN_WIDTH; ++x) {
      const int fold = x % 10;  // a curtain, gathered between pillars
      const bool pillar = x % 80 > 68;
      // The curtain is shortest in the middle, ending at row 34, and hangs down to row 39 beside
      // the pillars.
      const int hem = 34 + int(std::abs(x % 80 - 34) / 6);
      if (pillar)
        b.dot(x, y, x % 80 == 69 || x % 80 == 79 ? SHADE_TONE : x % 80 < 73 ? CLOUD : SPARK);
      else
        b.dot(x, y, y > hem ? (dithered(x, y, .5) ? LOW : HIGH_UP) : y == hem ? SPARK : fold < 3 ? FAR : fold < 7 ? NEARER : SHADE_TONE);
    }
  b.bar(0, 0, SCREEN_WIDTH, 3, SPARK);
  b.bar(0, 3, SCREEN_WIDTH, 1, SHADE_TONE);
  ground(b);
  for (int y = GROUND + 1; y < HIGH; ++y) {  // tiles in perspective
    // Lines fan out from the middle: 40 pixels apart at row 66, where the scale is 2. Those beyond
    // half the screen are skipped, because dot() would wrap them round to the other side.
    const double scale = 1 + (y - GROUND) / 22.;
    for (int i = -6; i <= 6; ++i)
      if (const double x = i * 20 * scale; std::abs(x) < SCREEN_WIDTH / 2.) b.dot(SCREEN_WIDTH / 2 + int(std::lround(x)), y, DARK_TONE);
  }
}

void crater(Brush& b) {
  for (int y = 0; y < GROUND; ++y)
    for (int x = 0; x < SCREEN_WIDTH; ++x) b.dot(x, y, dithered(x, y, (y - 4) / 34.) ? LOW : HIGH_UP);
  for (int x = 0; x < SCREEN_WIDTH; ++x) {
    // The rim is lowest at column 20 of each 48 and climbs to both sides, with steps of up to 6
    // rows shared by four columns.
    const int top = GROUND - 8 - std::abs(x % 48 - 20) / 2 - chance(x / 4, 2) % 7;
    for (int y = top; y < GROUND; ++y) b.dot(x, y, y == top ? CLOUD : x % 48 < 20 ? FAR : NEARER);
  }
  ground(b);
  for (int i = 0; i < 9; ++i) {  // cracks that glow
    int x = i * 27, y = GROUND + 6 + chance(i, 2) % 56;
    for (int step = 0; step < 14; ++step) {
      b.dot(x, y, SPARK);
      b.dot(x, y + 1, DARK_TONE);
      x += 1;
      // One row up, level or one row down, chosen by the place just reached, so a crack takes the
      // same path each time. Steps that leave the bottom are dropped by dot().
      y += chance(x, y) % 3 - 1;
    }
  }
  scatter(5, [&](int x, int y, int size, int) {
    b.bar(x, y - size, size + 2, size + 1, DARK_TONE);
    b.bar(x, y - size, size + 1, 1, LIGHT_TONE);
  });
  for (int i = 0; i < 16; ++i) b.dot(i * 15 + chance(i, 8) % 9, 4 + chance(i, 7) % 36, SPARK);
}

using Painter = void (*)(Brush&);
constexpr Painter PAINTERS[] = {meadow, field, heath, beach, sea, deep, cave, hall, stage, crater};
// Only the counts are compared. A swapped order still compiles and would paint a country with
// another's shapes.
static_assert(std::size(PAINTERS) == std::size(COUNTRIES));

// A flat round of ground with a rim below: a thin one in the distance, a wide one in front.
void stand(Picture& to, double mx, double my, double rx, double ry, int thick) {
  // Writes to the picture directly, since dot() refuses the lower half and would wrap a stand that
  // reaches past the side. Pixels outside both ellipses are left untouched.
  for (int y = 0; y < HIGH; ++y)
    for (int x = 0; x < SCREEN_WIDTH; ++x) {
      // The second ellipse is the first moved down by thick. What lies in it but not in the first
      // is the visible side of the disc.
      const double far = std::hypot((x - mx) / rx, (y - my) / ry), below = std::hypot((x - mx) / rx, (y - thick - my) / ry);
      if (far >= 1 && below < 1) to.set(x, HIGH + y, far < 1.02 || below > .96 ? RIM : DARK_TONE);
      if (far >= 1) continue;
      const bool edge = far > .93;
      // From the outside in: a dark edge, a band whose dither fades inwards from .93 to .8, then a
      // light top with a few specks two pixels wide.
      to.set(x, HIGH + y,
             edge                                         ? DARK_TONE
             : far > .8 && dithered(x, y, (far - .8) * 7) ? GROUND_TONE
             : chance(x / 2, y) < 7                       ? GROUND_TONE
                                                          : LIGHT_TONE);
    }
}

}  // namespace

// The span points into the static table, so it stays valid, and its elements are the ones paint()
// needs.
std::span<const BattleBackground> battleBackgrounds() { return COUNTRIES; }

Picture foreground(const BattleBackground& country) {
  constexpr int TALL = 80;
  Picture made(SCREEN_WIDTH, TALL);
  const bool grows = country.look == "meadow" || country.look == "deep";
  for (int x = 0; x < SCREEN_WIDTH; ++x) {
    // Blades are three columns wide with one height, and the middle column rises 4 more as a tip,
    // so grass starts between rows 30 and 55. Other countries get a rolling edge around row 48.
    const int blade = chance(x / 3, 1) % 22, hill = int(std::lround(wave(x, 2, 1) * 7 + wave(x, 5, 0) * 4));
    const int top = 34 + (grows ? blade + (x % 3 == 1 ? -4 : 0) : 14 + hill);
    for (int y = top; y < TALL; ++y) made.set(x, y, y < top + 2 ? GROUND_TONE : dithered(x, y, (y - top) / 30.) ? RIM : DARK_TONE);
  }
  return made;
}

Picture paint(const BattleBackground& country) {
  Picture made(SCREEN_WIDTH, HIGH * 2);
  Brush brush{made};
  // The index is the distance from the table's start, so country must be an element of COUNTRIES
  // itself, as battleBackgrounds() hands out. A copy would give a meaningless index.
  PAINTERS[&country - COUNTRIES](brush);
  stand(made, 176, 71, 62, 12, 3);
  // Its centre is one row below the last one, so just the upper part of the near stand shows, cut
  // off by the bottom and the left edge.
  stand(made, 66, 113, 86, 17, 4);
  return made;
}

}  // namespace practice::gen3
