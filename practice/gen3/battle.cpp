// The pictures of battles: the country behind them, boxes, small balls, and balls as they open.
#include <cmath>

#include "practice/brush.hpp"
#include "practice/gen3/battle_backgrounds.hpp"
#include "practice/gen3/letters.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

// --- boxes

// Colours of the ways into a battle: clear, ink, cream, its shadow, deep, light.
const std::vector<uint16_t> PAPER = {0, rgb(8, 8, 8), rgb(31, 31, 27), rgb(27, 26, 22), rgb(7, 11, 17), rgb(14, 20, 28)};
// Places in PAPER; both lists must keep the same order.
enum : uint8_t { INK = 1, CREAM, SHADOW, DEEP, LIGHT };

// Colours of the status boxes. A new level makes paper and shadow glow, or outline and frame.
const std::vector<uint16_t> BOX_COLOURS = {
    0, rgb(4, 7, 0), rgb(10, 13, 12), rgb(31, 31, 27), rgb(27, 26, 22), rgb(31, 24, 9), rgb(19, 22, 19)};
// Places in BOX_COLOURS, which the boxes, the bars and the trays share, so a change of order
// touches all three.
enum : uint8_t { OUTLINE = 1, FRAME, PAPER_TONE, PAPER_SHADE, GOLD, PALE };

// Each row is drawn in by what is left of the corner after its distance to the nearer end. With a
// corner of 3, the first rows start 3, 2 and 1 pixels in, and the last ones mirror them.
void rounded(Picture& picture, int x, int y, int w, int h, uint8_t tone, int corner = 2) {
  for (int row = 0; row < h; ++row) {
    const int in = std::max(0, corner - std::min(row, h - 1 - row));
    fill(picture, x + in, y + row, w - 2 * in, 1, tone);
  }
}

// Status boxes: the player's, the foe's, both again for double battles, and the box that counts balls.
Picture statusBoxes() {
  // Every box gets a cell of 64 rows, whatever its own height; writeBattle hands over the same 64
  // with the picture, so the two must change together.
  constexpr int W = 128, H = 64;
  struct Box {
    int x, h;
    bool learns = false;
  };
  constexpr Box BOXES[] = {{6, 40, true}, {0, 27}, {6, 25}, {0, 25}, {6, 40}};
  Picture made(W, H * int(std::size(BOXES)));
  for (size_t i = 0; i < std::size(BOXES); ++i) {
    const auto [x, h, learns] = BOXES[i];
    constexpr int WIDTH = 106;
    const int y = int(i) * H;
    // Three layers, each a pixel further in with a corner smaller by one, leave an even outline
    // and frame around the paper.
    rounded(made, x, y, WIDTH, h, OUTLINE, 3);
    rounded(made, x + 1, y + 1, WIDTH - 2, h - 2, FRAME);
    rounded(made, x + 2, y + 2, WIDTH - 4, h - 4, PAPER_TONE, 1);
    // The strip covers rows 32 to 37, the last of the paper in a box 40 high; a lower box has no
    // room for it.
    if (learns) {  // a strip for the experience bar
      fill(made, x + 2, y + 32, WIDTH - 4, 6, FRAME);
      printTiny(made, x + 18, y + 33, "EXP", GOLD);
    } else {
      // Row h - 3 is the last one of the paper, so the shade lies along its lower edge, a pixel
      // short at both sides.
      fill(made, x + 3, y + h - 3, WIDTH - 6, 1, PAPER_SHADE);
    }
  }
  return made;
}

// Two cells of 8 rows: the HP bar in the upper one, the experience bar in rows 2 to 5 of the lower
// one.
Picture bars() {  // the HP bar with its label, and the experience bar
  Picture made(64, 16);
  rounded(made, 2, 0, 14, 7, OUTLINE, 1);
  printTiny(made, 8, 1, "HP", GOLD);
  rounded(made, 13, 1, 51, 5, OUTLINE, 1);
  // The groove is 48 wide and 3 high, from x = 15 to 62, which leaves an outline around it on all
  // sides.
  fill(made, 15, 2, 48, 3, FRAME);
  fill(made, 0, 10, 64, 4, OUTLINE);
  return made;
}

// The panels below the picture: for messages; for messages and the four commands; for four moves and the details of one.
Picture panels() {
  // Places in the colours that writeBattle gives for the panels; NIGHT and DUSK are the two that
  // differ between the games.
  enum : uint8_t { EDGE = 1, BRASS, NIGHT, DUSK, SHEET, FOLD };
  constexpr int H = 48;
  Picture made(SCREEN_WIDTH, H * 3);
  // A dark panel: inside the border, rows 4 to 7 are dusk, rows 8 to 13 a checkerboard of dusk and
  // night, and the rest is night, which gives a soft change with two colours.
  auto night = [&](int i, int w) {
    rounded(made, 0, i * H, w, H, EDGE);
    rounded(made, 1, i * H + 1, w - 2, H - 2, BRASS);
    rounded(made, 3, i * H + 3, w - 6, H - 6, EDGE, 1);
    for (int y = 4; y < H - 4; ++y)
      for (int x = 4; x < w - 4; ++x) made.set(x, i * H + y, y < 8 || (y < 14 && (x + y) % 2) ? DUSK : NIGHT);
  };
  auto sheet = [&](int i, int x, int w) {
    rounded(made, x, i * H, w, H, EDGE);
    rounded(made, x + 1, i * H + 1, w - 2, H - 2, BRASS);
    rounded(made, x + 2, i * H + 2, w - 4, H - 4, SHEET, 1);
    fill(made, x + 3, i * H + H - 4, w - 6, 1, FOLD);
  };
  night(0, SCREEN_WIDTH);
  night(1, 122);
  // Of two panels side by side, the right one starts two pixels before the left one ends (120
  // against 122, 162 against 164). It is drawn later and covers the seam, so the order of these
  // calls matters.
  sheet(1, 120, 120);
  sheet(2, 0, 164);
  sheet(2, 162, 78);
  return made;
}

Picture trays() {  // trays for the small balls: the player's, the foe's
  Picture made(104, 24);
  for (int x = 0; x < 104; ++x)
    for (int y = 0; y < 4; ++y) {
      const uint8_t tone = y == 0 || y == 3 ? OUTLINE : y == 1 ? PALE : FRAME;
      // The end is cut at a slant: the top row starts at x = 3, the bottom row at 0. The foe's
      // tray is the mirror image 12 rows further down, and each tray takes the last four rows of
      // its cell.
      if (x >= 3 - y) {
        made.set(x, 8 + y, tone);
        made.set(103 - x, 20 + y, tone);
      }
    }
  return made;
}

// Small balls: healthy, ill, fainted, empty place, and the sign of a species that was caught before.
Picture smallBalls() {
  Picture made(8, 40);
  // Places in the colours that writeBattle lists for "balls"; 0 stays clear.
  enum : uint8_t { RING = 1, STRAW, WEAVE, LEAF, LEAF_WEAVE, ASH, ASH_WEAVE, PLUM, PLUM_WEAVE };
  struct Ball {
    uint8_t light, dark;
  };
  // The order is that of the cells in the picture. The fourth pair is not used, because an empty
  // place is drawn as a ring alone.
  constexpr Ball BALLS[] = {{STRAW, WEAVE}, {LEAF, LEAF_WEAVE}, {ASH, ASH_WEAVE}, {0, 0}, {PLUM, PLUM_WEAVE}};
  for (int i = 0; i < 5; ++i)
    for (int y = 0; y < 8; ++y)
      for (int x = 0; x < 8; ++x) {
        // The middle of 8 pixels lies at 3.5, between two of them, so the ball comes out
        // symmetrical.
        const double far = std::hypot(x - 3.5, y - 3.5);
        if (far >= 4) continue;
        const bool ring = far > 2.9, flap = (x == 3 || x == 4) && y == 4;
        // An empty place shows every second pixel of its ring; the others have the whole ring and
        // a flap of two pixels.
        if (i == 3 ? ring && (x + y) % 2 : ring || flap) made.set(x, i * 8 + y, i == 3 ? uint8_t(ASH_WEAVE) : uint8_t(RING));
        if (i != 3 && !ring && !flap) made.set(x, i * 8 + y, (x + y) % 3 ? BALLS[i].light : BALLS[i].dark);
      }
  return made;
}

// --- balls: wicker baskets in twelve colours, shut, ajar, open; and sparks

void writeBalls(Cartridge& cartridge) {
  constexpr uint16_t KINDS[] = {rgb(27, 20, 10), rgb(8, 14, 27),  rgb(10, 20, 9), rgb(12, 12, 12), rgb(20, 9, 24), rgb(9, 23, 24),
                                rgb(6, 12, 22),  rgb(14, 22, 12), rgb(27, 18, 6), rgb(29, 29, 26), rgb(26, 12, 8), rgb(30, 22, 24)};
  constexpr int KIND_COUNT = int(std::size(KINDS)), CELL = 16, FRAMES = 3;
  std::vector<uint16_t> colours = {0, rgb(5, 4, 4), rgb(30, 28, 21)};
  // Halves red, green and blue in one step. The mask drops the bit that slides over from the
  // neighbouring channel: (27, 20, 10) becomes (13, 10, 5). Each kind thus owns two places, 3 + 2
  // * kind and the next.
  for (uint16_t kind : KINDS) colours.insert(colours.end(), {kind, uint16_t(kind >> 1 & 0x3DEF)});  // every second withe lies in shade
  Picture balls(CELL * KIND_COUNT, CELL * FRAMES), sparks(64, 8);
  auto tints = list(), sine = list();
  for (int kind = 0; kind < KIND_COUNT; ++kind) {
    for (int frame = 0; frame < FRAMES; ++frame)
      for (int y = 0; y < CELL; ++y)
        for (int x = 0; x < CELL; ++x) {
          // The lid rises by a pixel per frame: its rows are read `frame` rows lower in the shut
          // ball. In frame 2, rows 0 to 5 show what rows 2 to 7 held, and the loop moves along.
          const bool lid = y < 8 - frame;
          const double far = std::hypot(x - 7.5, (lid ? y + frame : y) - 9), loop = std::hypot(x - 7.5, y + frame - 2.5);
          const bool flap = !lid && std::abs(x - 7.5) < 2 && y > 8 && y < 12, over = (x / 2 + y / 2) % 2;
          if (far < 6)
            balls.set(kind * CELL + x, frame * CELL + y,
                      far > 5 || (frame && y == 8 - frame) ? 1
                      : flap                               ? 2
                                                           : uint8_t(3 + kind * 2 + over));
          else if (loop > 1.2 && loop < 2.6)
            balls.set(kind * CELL + x, frame * CELL + y, 1);
        }
    tints->append(table({{"r", KINDS[kind] & 31}, {"g", KINDS[kind] >> 5 & 31}, {"b", KINDS[kind] >> 10}}));
  }
  // A full turn has 256 steps, in units of 1/256. The 64 entries after it repeat the first
  // quarter, so entry i + 64 gives the cosine for every i of the turn without wrapping.
  for (int i = 0; i < 320; ++i) sine->append(int(std::floor(256 * std::sin(i * 2 * M_PI / 256) + .5)));
  for (int frame = 0; frame < 8; ++frame)
    for (int y = 0; y < 8; ++y)
      for (int x = 0; x < 8; ++x)
        if (std::abs(x - 3.5) + std::abs(y - 3.5) < 1.5 + frame % 4) sparks.set(frame * 8 + x, y, 1);
  const std::string folder = ROOT + "kivvet/battle/ball_open/";
  cartridge.sheet(folder + "balls.rgba", balls, colours);
  cartridge.sheet(folder + "particles.rgba", sparks, {0, rgb(31, 31, 24)});
  cartridge.data(folder + "manifest.tdat", table({{"sheet", "particles.rgba"},
                                                  {"sheetW", sparks.width},
                                                  {"sheetH", sparks.height},
                                                  {"ballSheet", "balls.rgba"},
                                                  {"ballSheetW", balls.width},
                                                  {"ballSheetH", balls.height},
                                                  {"fadeColors", tints},
                                                  {"sine", sine}}));
}

// --- ways into a battle

// The ball, a round wicker basket with a flap and a loop.
void basket(Picture& made, double mx, double my, double radius) {
  for (int y = 0; y < made.height; ++y)
    for (int x = 0; x < made.width; ++x) {
      // Measured from the middle of the pixel and divided by the radius, so 1 is the edge at any
      // size; one function can thus draw the large and the rolling ball.
      const double dx = x + .5 - mx, dy = y + .5 - my, far = std::hypot(dx, dy) / radius;
      if (far >= 1) continue;
      const bool rim = far > .93, flap = std::abs(dx) < radius * .22 && std::abs(dy) < radius * .16;
      // About nine squares of weave to a radius. Rounding down, rather than towards 0, keeps the
      // squares at the middle from becoming twice as wide.
      const bool over = (int(std::floor(dx / radius * 9)) + int(std::floor(dy / radius * 9))) & 1;
      made.set(x, y, rim ? INK : flap ? CREAM : over ? LIGHT : DEEP);
    }
}

void writeWays(Cartridge& cartridge, bool dunmere) {
  constexpr int LINES = 160, STAGES = 14, CELL = 8;
  Folder ways(cartridge, "transitions");
  Picture ball(SCREEN_WIDTH, LINES), rolling(32, 32), grid(CELL, CELL * STAGES), banner(256, LINES);
  basket(ball, SCREEN_WIDTH / 2., LINES / 2., 76);
  basket(rolling, 16, 16, 15);
  for (int stage = 0; stage < STAGES; ++stage)
    for (int i = 0; i < CELL * CELL; ++i) {
      const int x = i % CELL, y = i / CELL, fromMiddle = std::max(std::abs(2 * x - 7), std::abs(2 * y - 7));
      // The distance is 1, 3, 5 or 7, so the square grows in four jumps: 2 pixels wide from stage
      // 1, 4 from stage 5, 6 from stage 8, and the full 8 from stage 12. Stage 0 is empty.
      if (fromMiddle * STAGES <= (stage + 1) * 8) grid.set(x, stage * CELL + y, 1);
    }
  for (int y = 0; y < LINES; ++y)
    for (int x = 0; x < 256; ++x) banner.set(x, y, (x + y * 37 % 256) % 256 < 60 + y * 11 % 90 ? LIGHT : y % 5 ? DEEP : INK);
  ways.add("ball", ball, LINES, PAPER);
  ways.add("rolling", rolling, 32, PAPER);
  ways.add("grid", grid, CELL, {0, rgb(0, 0, 0)});
  // All five opponents share one banner, stored under a name for each of the two players.
  for (std::string_view who : {"eliteFour1", "eliteFour2", "eliteFour3", "eliteFour4", "champion"})
    for (const char* player : {"F", "M"}) ways.add(std::string(who) + player, banner, LINES, PAPER);
  if (dunmere) {  // the face to show, where, and how large in 1/256
    auto faces = list(), places = list(), sizes = list();
    // The three lists run side by side, one entry per opponent. A size of 384 is one and a half
    // times the natural one.
    for (int face : {112, 113, 114, 115, 125}) {
      faces->append(face);
      places->append(table({{"x", -6}, {"y", 4}}));
      sizes->append(list({384, 384}));
    }
    ways.rows->set("mugshotTrainerPics", faces);
    ways.rows->set("mugshotCoords", places);
    ways.rows->set("mugshotRotationScales", sizes);
  }
  ways.finish();
}

}  // namespace

void writeBattle(Cartridge& cartridge, bool dunmere) {
  Folder folder(cartridge, "battle");
  for (const BattleBackground& country : battleBackgrounds()) {
    const std::vector<uint16_t> colours(country.colours.begin(), country.colours.end());
    const std::string close = "near_" + std::string(country.look);
    folder.add(country.look, paint(country), 112, colours);
    folder.add(close, foreground(country), 80, colours);
    // Several keys may share a country. Each is led to the names of its two pictures, so the
    // pictures are stored once.
    for (const std::string& key : split(country.keys, ' ')) {
      folder.rows->child("terrain").set(std::string_view(key), country.look);
      folder.rows->child("entries").set(std::string_view(key), close);
    }
  }
  folder.add("boxes", statusBoxes(), 64, BOX_COLOURS);
  folder.add("bars", bars(), 8, BOX_COLOURS);
  const uint16_t night = dunmere ? rgb(4, 12, 14) : rgb(6, 9, 17), dusk = dunmere ? rgb(6, 15, 17) : rgb(8, 12, 21);
  // The order is that of the enum in `panels`, with clear in front; night and dusk must stay
  // fourth and fifth.
  folder.add("panels", panels(), 48, {0, rgb(4, 4, 6), rgb(24, 19, 11), night, dusk, rgb(31, 31, 27), rgb(27, 26, 22)});
  folder.add("trays", trays(), 12, BOX_COLOURS);
  // The order is that of the enum in `smallBalls`.
  folder.add("balls", smallBalls(), 8,
             {0, rgb(5, 4, 4), rgb(30, 24, 14), rgb(24, 16, 8), rgb(20, 26, 10), rgb(12, 18, 6), rgb(17, 17, 18), rgb(11, 11, 13),
              rgb(28, 12, 11), rgb(20, 6, 8)});
  folder.finish();
  writeBalls(cartridge);
  writeWays(cartridge, dunmere);
}

}  // namespace practice::gen3
