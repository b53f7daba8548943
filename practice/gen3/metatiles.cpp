/*
 * Turns plans written in letters into map layouts and the tilesets that draw them. A plan becomes
 * a scene, its squares are cut into metatiles, and the shared Metatiles gives a number to every
 * distinct one, so maps can reuse them. A pixel of a metatile is a colour slot times COLOURS plus
 * a place in that slot, and the palettes are built with the same arithmetic. lay() has to run
 * before index(), covers(), smoking() and swaying(), which read the lists it fills.
 */
#include "practice/gen3/metatiles.hpp"

#include <cmath>
#include <ranges>
#include <stdexcept>

#include "core/coll_permissions.hpp"
#include "import/cell_codes.hpp"
#include "practice/brush.hpp"

namespace practice::gen3 {
namespace {

// Low byte first: 300 becomes 44, 1. Values must fit into 16 bits.
void put16(std::string& bytes, int value) {
  bytes += char(value & 255);
  bytes += char(value >> 8);
}

struct NamedDye {
  char name;
  std::array<uint16_t, 4> shades;
};
constexpr NamedDye ALL_DYES[] = {
    {'e', {rgb(30, 27, 20), rgb(27, 23, 15), rgb(20, 15, 10), rgb(9, 6, 5)}},   // earth
    {'g', {rgb(25, 30, 18), rgb(16, 25, 11), rgb(8, 17, 8), rgb(3, 8, 4)}},     // green
    {'b', {rgb(28, 30, 31), rgb(15, 23, 30), rgb(8, 14, 26), rgb(4, 6, 14)}},   // blue
    {'r', {rgb(31, 28, 25), rgb(29, 16, 10), rgb(21, 8, 8), rgb(9, 3, 5)}},     // red
    {'w', {rgb(31, 29, 24), rgb(26, 19, 12), rgb(17, 11, 7), rgb(8, 5, 4)}},    // wood
    {'s', {rgb(30, 30, 30), rgb(22, 23, 25), rgb(13, 14, 17), rgb(5, 5, 8)}},   // stone
    {'y', {rgb(31, 31, 26), rgb(31, 27, 16), rgb(26, 20, 10), rgb(12, 8, 5)}},  // yellow
    {'v', {rgb(30, 28, 31), rgb(22, 17, 28), rgb(13, 9, 20), rgb(5, 4, 10)}},   // violet
    {'h', {rgb(31, 27, 22), rgb(31, 22, 15), rgb(20, 11, 8), rgb(8, 5, 5)}},    // heads, of all kinds
    {'i', {rgb(29, 22, 15), rgb(26, 16, 10), rgb(15, 9, 6), rgb(6, 4, 4)}},
    {'j', {rgb(24, 16, 11), rgb(18, 11, 7), rgb(10, 6, 5), rgb(5, 3, 3)}},
    {'m', {rgb(17, 17, 17), rgb(10, 10, 10), rgb(10, 10, 10), rgb(4, 4, 4)}},   // the stone whose colours a puzzle changes one by one
    {'N', {rgb(28, 31, 31), rgb(27, 30, 30), rgb(17, 20, 20), rgb(8, 9, 9)}},   // plants under snow
    {'A', {rgb(24, 23, 22), rgb(19, 18, 17), rgb(12, 11, 11), rgb(6, 5, 6)}},   // plants under ash
    {'O', {rgb(31, 30, 18), rgb(25, 26, 11), rgb(14, 18, 6), rgb(6, 8, 4)}},    // plants in the sun
    {'U', {rgb(31, 29, 17), rgb(29, 22, 9), rgb(20, 11, 4), rgb(10, 4, 3)}},    // plants in autumn
    {'G', {rgb(19, 26, 19), rgb(10, 20, 14), rgb(5, 13, 10), rgb(2, 6, 6)}},    // plants in the rain
    {'M', {rgb(27, 30, 27), rgb(20, 26, 21), rgb(12, 18, 16), rgb(5, 9, 9)}},   // plants in the mist
    {'n', {rgb(31, 31, 31), rgb(25, 29, 31), rgb(18, 23, 28), rgb(6, 8, 13)}},  // snow and ice
    {'a', {rgb(25, 24, 24), rgb(20, 19, 20), rgb(14, 13, 15), rgb(7, 6, 8)}},   // ash
    {'l', {rgb(31, 29, 14), rgb(31, 19, 5), rgb(25, 9, 4), rgb(12, 4, 4)}},     // embers
    {'k', {rgb(24, 22, 20), rgb(20, 18, 17), rgb(14, 12, 12), rgb(7, 5, 7)}},   // the floor of a cave
    {'p', {rgb(31, 29, 26), rgb(31, 25, 21), rgb(24, 14, 13), rgb(10, 4, 6)}},  // the floor of healing houses
    {'c', {rgb(31, 31, 31), rgb(29, 26, 20), rgb(18, 19, 21), rgb(6, 6, 9)}},   // wallpaper
};

// The colour slot of a thing follows from its collision code.
int slotOf(uint8_t code) {
  switch (code >> 4) {
    case 0:
      return code == 7 ? 1 : code == 0 ? 0 : 5;
    case 1:
    case 0xA:
      return 1;
    case 2:
      return 2;
    case 6:
      return 3;
    case 7:
      return code == 0x70 || code == 0x7F ? 3 : 4;
    default:
      return 4;
  }
}
constexpr size_t SLOTS = 6;  // the others are those of `DYES`

constexpr Ground PLAIN_GROUND{};  // for letters without a row of their own

constexpr char OUTSIDE = 'X';           // the empty space around a room
// colours() writes this entry for slot 0 alone, behind the places of the plain and the shaded
// colours, so no drawn shade lands on it.
constexpr uint8_t NIGHT = COLOURS - 1;  // a colour of the first slot

// One bit above the shades, so it can be set on a plain or a dyed pixel and masked off again
// without losing either.
constexpr uint8_t SHADED = 128;  // a pixel on which a shadow falls; its colours stand behind the plain four
constexpr int SHADES = 4;
constexpr std::string_view HOUSE_LETTERS = "ABLSGQKM";

}  // namespace

// x and y count cells. The rows are first stamped on a cell filled with CLEAR, which tells
// untouched pixels from those of shade 0; only the stamped ones are dyed and copied.
void stampDyed(Scene& scene, int x, int y, std::string_view rows, char dye) {
  constexpr uint8_t CLEAR = 255;
  Picture cell(CELL, CELL, CLEAR);
  stamp(cell, 0, 0, rows);
  for (int i = 0; i < CELL * CELL; ++i)
    if (uint8_t shade = cell.at(i % CELL, i / CELL); shade != CLEAR)
      scene.picture.set(x * CELL + i % CELL, y * CELL + i / CELL, dyed(dye, shade));
}

// Bit n of shades chooses shade n, so 6 dyes the shades 1 and 2. Pixels of 4 and more already have
// a dye or a shadow and stay as they are.
void dyeOver(Scene& scene, int x, int y, int width, int height, char dye, int shades) {
  for (int j = y * CELL; j < (y + height) * CELL; ++j)
    for (int i = x * CELL; i < (x + width) * CELL; ++i)
      if (uint8_t shade = scene.picture.at(i, j); shade < 4 && shades >> shade & 1) scene.picture.set(i, j, dyed(dye, shade));
}

std::array<uint16_t, 4> dye(char name) {
  for (const NamedDye& dye : ALL_DYES)
    if (dye.name == name) return dye.shades;
  throw std::runtime_error(std::string("no dye called ") + name);
}

// The header takes 16 bytes: the mark filled up with zeros to 10, width, height and two bytes of
// 2. The border follows, then four bytes for each cell, row by row.
std::string Layout::file() const {
  std::string bytes = "MID1";
  bytes.resize(10);
  put16(bytes, width);
  put16(bytes, height);
  bytes += "\2\2";
  for (int metatile : border) put16(bytes, metatile);
  for (const Cell& cell : cells) {
    put16(bytes, cell.metatile);
    bytes += char(cell.code);
    bytes += char(cell.elevation);
  }
  return bytes;
}

// Gives a metatile a number chosen from outside. emplace does not overwrite, so the first entry
// for a metatile or a number stays.
void Metatiles::pin(int number, const Metatile& metatile) {
  numbers_.emplace(metatile, number);
  known_.emplace(number, metatile);
}

// next_ moves on only for a metatile not seen before; an equal one gets the number it already has,
// pinned or not.
int Metatiles::number(const Metatile& metatile) {
  auto [at, isNew] = numbers_.try_emplace(metatile, next_);
  if (isNew) known_.emplace(next_++, metatile);
  return at->second;
}

// Pinned metatiles go into used_ at once, so they are in the index even if no plan shows them.
TilesetPair::TilesetPair(Metatiles& metatiles, Style style) : all_(metatiles), style_(std::move(style)) {
  if (style_.colours.size() != SLOTS) throw std::runtime_error(std::string(style_.name) + ": needs six colours");
  for (auto [letter, number] : style_.pins) {
    // Cut from the middle of a field of its kind.
    std::string row(4, letter), plan = row + "\n" + row + "\n" + row + "\n" + row;
    all_.pin(number, cut(Scene(plan, style_.looks), 1, 1));
    used_.push_back(number);
  }
}

const Ground& TilesetPair::groundOf(char letter) const {
  for (const Ground& ground : style_.grounds)
    if (ground.letter == letter) return ground;
  return PLAIN_GROUND;
}

// Turns one square of the scene into colour numbers. It reads the scene as it is at that moment,
// so shadows and patches must be drawn before the cut that should show them.
Metatiles::Metatile TilesetPair::cut(const Scene& scene, int x, int y) const {
  const Ground& ground = groundOf(scene.at(x, y));
  Metatiles::Metatile made;
  made.behaviour = ground.behaviour;
  if (scene.at(x, y) == OUTSIDE) {
    made.picture.fill(NIGHT);
    return made;
  }
  for (int j = 0; j < CELL; ++j) {
    for (int i = 0; i < CELL; ++i) {
      int px = x * CELL + i, py = y * CELL + j;
      // There is a colour code for every 8 × 8 pixels, two to a cell across. In a scene 10 wide,
      // pixel 20, 9 reads entry 1 * 20 + 2 = 22.
      int shade = scene.picture.at(px, py), slot = slotOf(scene.colourCode[size_t(py / 8 * scene.width * 2 + px / 8)]);
      const int dim = shade & SHADED ? SHADES : 0;
      // The shadow bit has to go first, or a shaded pixel would be taken for a dyed one below.
      shade &= SHADED - 1;
      // Dyed pixels carry their own slot: 6 is shade 2 of the first dye, so slot 6 and shade 2.
      // Plain ones keep the slot of the collision code.
      if (shade > 3) {
        slot = int(SLOTS) + shade / 4 - 1;
        shade %= 4;
      }
      made.picture[size_t(j * CELL + i)] = uint8_t(slot * COLOURS + 1 + shade + dim);
    }
  }
  if (ground.above.empty()) return made;
  Picture above = drawn(ground.above);
  made.covers = true;
  // In the upper picture shade 0 stays number 0, which is clear; the ground shows through there.
  const size_t slot = ground.dye ? SLOTS + DYES.find(ground.dye) : 1;
  for (int j = 0; j < CELL; ++j)
    for (int i = 0; i < CELL; ++i)
      if (uint8_t shade = above.at(i, j)) made.above[size_t(j * CELL + i)] = uint8_t(slot * COLOURS + 1 + shade);
  return made;
}

// Keeps the order of first use and holds a number once. index() writes in this order.
int TilesetPair::used(int number) {
  if (std::find(used_.begin(), used_.end(), number) == used_.end()) used_.push_back(number);
  return number;
}

Cell TilesetPair::cell(const Scene& scene, int x, int y) {
  char letter = scene.at(x, y);
  auto pin = std::find_if(style_.pins.begin(), style_.pins.end(), [&](const auto& p) { return p.first == letter; });
  // A side shadow reaches the bottom left corner and a shadow from above the top right one, so
  // these two pixels show whether the cell is shaded. If so, the pinned picture, which has no
  // shadow, cannot serve.
  const bool dim = (scene.picture.at(x * CELL, y * CELL + CELL - 1) | scene.picture.at(x * CELL + CELL - 1, y * CELL)) & SHADED;
  int number = used(pin == style_.pins.end() || dim ? all_.number(cut(scene, x, y)) : pin->second);
  auto note = [&](std::vector<int>& those) {
    if (std::ranges::find(those, number) == those.end()) those.push_back(number);
  };
  if (letter == 'f') note(flowers_);
  if (letter == 'w' || letter == 'q') note(waters_);

  const Ground& ground = groundOf(letter);
  int behaviour = import::behaviourId(ground.behaviour);
  // Stops here, since a negative number cannot be made into a cell code.
  if (behaviour < 0) throw std::runtime_error("no behaviour called " + std::string(ground.behaviour));
  bool blocked = core::CollPermissions::isWall(scene.codes[size_t(y * scene.width + x)]);
  return {number, import::cellCode(blocked, behaviour), uint8_t(import::isSurfable(behaviour) ? 1 : ground.elevation)};
}

// The light comes from the top left: houses shade what lies to their right, and a little of what lies before them.
void TilesetPair::castShadows(Scene& scene) const {
  constexpr int REACH = 5, FOOT = 2;
  auto house = [&](int x, int y) { return x >= 0 && y >= 0 && HOUSE_LETTERS.find(scene.at(x, y)) != std::string_view::npos; };
  for (int y = 0; y < scene.height; ++y)
    for (int x = 0; x < scene.width; ++x) {
      const char letter = scene.at(x, y);
      if (letter != ',' && letter != '.' && letter != 'f' && letter != 'y') continue;
      const bool aside = house(x - 1, y), begins = aside && !house(x - 1, y - 1), below = house(x, y - 1);
      for (int j = 0; j < CELL; ++j)
        for (int i = 0; i < CELL; ++i) {
          // Beside the topmost cell of a house the shadow starts halfway down and grows by a pixel
          // a row until it is REACH wide, which gives it a slanted end.
          const int reach = begins ? std::min(REACH, j - CELL / 2) : REACH;
          if (!(aside && i < reach) && !(below && j < FOOT)) continue;
          const int px = x * CELL + i, py = y * CELL + j;
          scene.picture.set(px, py, scene.picture.at(px, py) | SHADED);
        }
    }
}

// Puffs grow on their way up, and thin out.
static std::array<uint8_t, CELL * CELL> smokeAt(int cells, double frame) {
  constexpr double CHIMNEY = 11.5, HIGHEST = 28;
  const auto grey = uint8_t((SLOTS + DYES.find('s')) * COLOURS + 1);
  std::array<uint8_t, CELL * CELL> made{};
  for (int i = 0; i < CELL * CELL; ++i) {
    // Height is counted from the foot of the lowest smoke cell: the bottom row is 0 for the first
    // cell and CELL for the second. So a puff passes from one into the other without a break.
    const int x = i % CELL, height = (cells + 1) * CELL - 1 - i / CELL;
    // Puffs are CELL apart, and frame runs from 0 to just under 1. At its end a puff has come to
    // where the next one began, so the loop has no seam.
    for (double up = frame * CELL; up < HIGHEST; up += CELL) {
      const double size = 2.4 + up * .14, far = std::hypot(x - CHIMNEY + up * .13, height - up);
      // Above the first cell only every other pixel is set. The outer part of a puff gets the next
      // darker grey.
      if (far < size && (up < CELL || (x + height) % 2)) made[size_t(i)] = uint8_t(grey + (far > size * .6));
    }
  }
  return made;
}

void TilesetPair::lightFires(const Scene& scene, Layout& layout) {
  constexpr std::string_view WITH_CHIMNEY = "ABL", OPEN = ",.";  // smoke over a tree would look like a part of the house
  constexpr int FROM_RIGHT = 2, RISES = 2;
  for (int i = 0; i < scene.width * scene.height; ++i) {
    const int x = i % scene.width, y = i / scene.width;
    const int wide = WITH_CHIMNEY.find(scene.at(x, y)) == std::string_view::npos ? 0 : scene.extent(x, y).width;
    for (int up = 0; wide && up < std::min(RISES, y); ++up) {
      // Second column from the right, going up from the roof: a house at 4, 5 that is 4 wide
      // smokes in column 6, rows 4 and 3.
      const int above = (y - 1 - up) * scene.width + x + wide - FROM_RIGHT;
      Cell& cell = layout.cells[size_t(above)];
      Metatiles::Metatile made = all_.at(cell.metatile);
      // Stops at the first cell that is not open or already has an upper picture, so smoke never
      // goes on above a gap.
      if (made.covers || OPEN.find(scene.at(above % scene.width, above / scene.width)) == std::string_view::npos) break;
      // The still picture is frame 0. smokes_ keeps the number and the height of the cell, from
      // which smoking() draws the other frames.
      made.above = smokeAt(up, 0);
      made.covers = true;
      cell.metatile = used(all_.number(made));
      smokes_.emplace(cell.metatile, up);
    }
  }
}

// The order matters: shadows change the scene and come before the cells are cut, smoke needs the
// finished cells, and patches come last and replace what lies in their area.
Layout TilesetPair::lay(std::string_view plan, std::string_view border, const std::vector<Patch>& patches) {
  Scene scene(plan, style_.looks), edge(border, style_.looks);
  if (std::ranges::find(style_.looks, 'T', &Look::letter) != style_.looks.end()) castShadows(scene);
  Layout layout{scene.width, scene.height, {}, {}};
  for (int i = 0; i < 4; ++i) layout.border[size_t(i)] = cell(edge, i % 2, i / 2).metatile;
  for (int y = 0; y < scene.height; ++y)
    for (int x = 0; x < scene.width; ++x) layout.cells.push_back(cell(scene, x, y));
  if (std::ranges::find(style_.looks, 'A', &Look::letter) != style_.looks.end()) lightFires(scene, layout);
  for (const Patch& patch : patches) {
    int behaviour = import::behaviourId(patch.behaviour);
    if (behaviour < 0) throw std::runtime_error("no behaviour called " + std::string(patch.behaviour));
    for (int y = patch.y; y < patch.y + patch.height; ++y)
      for (int x = patch.x; x < patch.x + patch.width; ++x) {
        // Cut before drawGround changes the scene, because a bridge needs the old ground below it.
        Metatiles::Metatile made = cut(scene, x, y);
        drawGround(scene, x, y, patch.elevation > 3 ? "PLANK_BRIDGE" : patch.behaviour);
        const Metatiles::Metatile drawn = cut(scene, x, y);
        // A bridge goes into the upper picture, with the ground kept underneath. Other patches
        // take the place of the ground.
        if (patch.elevation == BRIDGE) {
          made.above = drawn.picture;
          made.covers = true;
        } else {
          made = drawn;
        }
        made.behaviour = patch.behaviour;
        layout.cells.at(size_t(y * layout.width + x)) = {used(all_.number(made)), import::cellCode(blocks(patch.behaviour), behaviour),
                                                         uint8_t(import::isSurfable(behaviour) ? 1 : patch.elevation)};
      }
  }
  return layout;
}

// Both layers are written with the same numbers in the same order, so an entry of one belongs to
// that entry of the other. The row count is rounded up: 20 metatiles need 2 rows of 16.
std::string TilesetPair::index(bool above) const {
  constexpr int COLUMNS = 16;
  std::string bytes = "IDX1";
  put16(bytes, COLUMNS);
  put16(bytes, int(used_.size() + COLUMNS - 1) / COLUMNS);
  put16(bytes, int(used_.size()));
  for (int number : used_) put16(bytes, number);
  for (int number : used_) {
    const auto& picture = above ? all_.at(number).above : all_.at(number).picture;
    bytes.append(picture.begin(), picture.end());
  }
  return bytes;
}

bool TilesetPair::covers() const {
  return std::any_of(used_.begin(), used_.end(), [&](int number) { return all_.at(number).covers; });
}

// Slots below SLOTS take their dye from the style, the others from DYES, and 'g' gives way to the
// growth of the style. Under water red is dimmed most and blue is raised: 31, 31, 31 becomes 12,
// 21, 28.
std::array<uint16_t, 4> TilesetPair::shades(int slot) const {
  const char name = slot < int(SLOTS) ? style_.colours[size_t(slot)] : DYES[size_t(slot) - SLOTS];
  std::array<uint16_t, 4> made = dye(name == 'g' ? style_.growth : name);
  if (style_.underwater)
    for (uint16_t& colour : made) colour = rgb((colour & 31) * 2 / 5, (colour >> 5 & 31) * 3 / 5 + 3, (colour >> 10) * 3 / 5 + 10);
  return made;
}

std::array<uint16_t, COLOURS> TilesetPair::colours(size_t slot) const {
  std::array<uint16_t, COLOURS> made{};
  std::ranges::copy(shades(int(slot)), made.begin() + 1);
  // Places 1 to 4 are the plain shades and 5 to 8 the same ones in shadow, which is why cut() adds
  // SHADES to a shaded pixel. White, 31, 31, 31, becomes 21, 23, 27.
  for (int i = 1; i <= SHADES; ++i) {
    const int colour = made[size_t(i)];
    made[size_t(i + SHADES)] =
        rgb((colour & 31) * 11 / 16, (colour >> 5 & 31) * 12 / 16, (colour >> 10) * 14 / 16);  // blue, as shadows are
  }
  made[0] = made[3];  // shows where nothing is drawn
  if (slot == 0) made[NIGHT] = rgb(1, 1, 2);
  return made;
}

std::string TilesetPair::palettes() const {
  std::string bytes;
  for (size_t slot = 0; slot < COLOURS; ++slot)
    for (uint16_t colour : colours(slot)) put16(bytes, colour);
  return bytes;
}

// Writes one pixel as four bytes: red, green, blue and full opacity. Five bits are stretched to
// eight, so 16 gives 132 and 31 gives 255. A clear pixel cannot be made here.
void TilesetPair::paint(std::string& bytes, int pixel) const {
  const int colour = colours(size_t(pixel / COLOURS))[size_t(pixel % COLOURS)];
  for (int shift : {0, 5, 10}) {
    constexpr int MOST = 31;
    bytes += char(((colour >> shift & MOST) * 255 + MOST / 2) / MOST);  // rounded, as the program does
  }
  bytes += char(255);
}

std::string TilesetPair::drifting(const std::vector<int>& sea, const std::vector<int>& metatiles, int frames) const {
  std::string bytes;
  for (int frame = 0; frame < frames; ++frame)
    for (int number : metatiles) {
      const auto& picture = all_.at(number).picture;
      // Counts the pixels that equal this picture at the same place. The sea metatile with the
      // most is taken as the open water behind a shore, so sea must not be empty.
      auto likeness = [&](int other) {
        return std::ranges::count(std::views::iota(0, CELL * CELL), true,
                                  [&](int i) { return all_.at(other).picture[size_t(i)] == picture[size_t(i)]; });
      };
      const auto& open = all_.at(*std::ranges::max_element(sea, {}, likeness)).picture;
      for (int i = 0; i < CELL * CELL; ++i) {
        // Rows are shifted and wrap around, in all by one cell over the frames: frame 2 of 8 is a
        // quarter of a cell on. Pixels that differ from the open water, such as a shore, stand
        // still.
        const int from = i / CELL * CELL + (i + frame * CELL / frames) % CELL;
        paint(bytes, picture[size_t(i)] == open[size_t(i)] ? open[size_t(from)] : picture[size_t(i)]);
      }
    }
  return bytes;
}

// Frames are the outer loop, so the smoke cells of one moment lie together. Pixels without smoke
// become four zero bytes, since paint() would make them opaque.
std::string TilesetPair::smoking(int frames) const {
  constexpr int BYTES = 4;
  std::string bytes;
  for (int frame = 0; frame < frames; ++frame)
    for (const auto& [number, cells] : smokes_)
      for (const uint8_t pixel : smokeAt(cells, double(frame) / frames))
        if (pixel)
          paint(bytes, pixel);
        else
          bytes.append(BYTES, 0);
  return bytes;
}

std::string TilesetPair::swaying(int frames) const {
  // One pixel right in the second frame, one left in the fourth; a full sway takes four frames.
  constexpr int WAY[] = {0, 1, 0, -1};
  std::string bytes;
  auto petal = [](uint8_t pixel) { return pixel >= SLOTS * COLOURS; };
  for (int frame = 0; frame < frames; ++frame)
    for (int number : flowers_) {
      const auto& picture = all_.at(number).picture;
      uint8_t lawn = picture[0];
      for (int i = 0; i < CELL * CELL; ++i) {
        const int from = i % CELL - WAY[frame % 4];
        // Remembers the last ground pixel passed. It fills the place a petal has left, while
        // ground pixels keep their own colour and do not move.
        if (!petal(picture[size_t(i)])) lawn = picture[size_t(i)];
        const uint8_t moved = from < 0 || from >= CELL ? lawn : picture[size_t(i / CELL * CELL + from)];
        paint(bytes, petal(moved) ? moved : lawn);
      }
    }
  return bytes;
}

}  // namespace practice::gen3
