/*
 * Plays an evolution on an emulated picture unit, with `clock_` as the only source of motion. The
 * constructor loads both pictures, the light and the sparks, and starts two tasks; `step` advances
 * the clock, runs those tasks and the sprites, and hands the result to the picture unit. `draw`
 * shows it only if both pictures fitted their palettes. Creatures, sparks and light are
 * independent, so a missing light or spark image costs only that effect.
 */
#include "gen3/screens/evolution_animation.hpp"

#include <cmath>

namespace gen3 {
namespace {

constexpr int SIDE = 64, MIDDLE_X = 120, MIDDLE_Y = 64, ROWS_EACH = 7;  // `ROWS_EACH`: palette rows for each of the two
constexpr int SPARKS = 14, SPARK_TAG = 1;

constexpr ObjAnimCmd TWINKLE[] = {
    {AnimOp::Frame, 0, 6}, {AnimOp::Frame, 1, 6}, {AnimOp::Frame, 2, 6}, {AnimOp::Frame, 3, 6}, {.op = AnimOp::Jump}};
constexpr std::span<const ObjAnimCmd> TWINKLES[] = {TWINKLE};

// Sparks rise, and sway as they do.
void rise(SpriteRecord& spark, Sprites&) {
  // The first four data slots are set by the constructor. Spark 4 has speed 2, start 188 and x 20:
  // on its first step height is (2 + 188) % 150 = 40, so it stands at y 100 and x 120 + 66 = 186.
  // The remainder sends it back to the bottom.
  auto& [clock, speed, start, x, r1, r2, r3, r4] = spark.data;
  const int height = (++clock * speed + start) % 150;
  spark.x = MIDDLE_X + int(80 * std::sin(float(x) + float(height) / 40));
  spark.y = 140 - height;
}

}  // namespace

EvolutionAnimation::EvolutionAnimation(render::Assets& assets, const host::ImageData& before, const host::ImageData& after)
    : assets_(assets), images_(assets), ppu_(assets.graphics) {
  static constexpr uint16_t LIGHT[] = {Palette::rgb(2, 3, 6),  Palette::rgb(3, 4, 9),   Palette::rgb(4, 6, 12),
                                       Palette::rgb(5, 8, 15), Palette::rgb(7, 11, 19), Palette::rgb(10, 15, 24)};
  static constexpr uint16_t SPARK[] = {0, Palette::rgb(31, 31, 20), Palette::WHITE};
  ppu_.palette.load(LIGHT, 0);
  // Rows 0 to 13 belong to the two pictures, so the palette found by tag for the sparks must stay
  // out of them.
  ppu_.sprites.setReservedPalettes(2 * ROWS_EACH);
  ppu_.sprites.loadPalette(SPARK_TAG, SPARK);
  loadPicture(BEFORE, before);
  loadPicture(AFTER, after);
  if (const auto light = images_.indexLayer("assets/evolution/light.png")) ppu_.setBg(1, 3, *light);
  if (const auto sheet = images_.indexSheet("assets/evolution/sparks.png", 8, 8))
    for (int i = 0; i < SPARKS; ++i) {
      const int spark = ppu_.sprites.create({.paletteTag = SPARK_TAG, .anims = TWINKLES, .sheet = *sheet, .callback = rise}, 0, 0);
      ppu_.sprites.get(spark).data = {0, 1 + i % 3, i * 47, i * 5};
    }
  ppu_.set(Ppu::DISPCNT, Ppu::DISPCNT_BG1_ON | Ppu::DISPCNT_OBJ_ON);
  // `self` is the pointer that `step` passes to `tasks_.run`; the lambdas capture nothing.
  tasks_.create([](int, Tasks::Data&, void* self) { static_cast<EvolutionAnimation*>(self)->alternateForms(); }, 0);
  tasks_.create([](int, Tasks::Data&, void* self) { static_cast<EvolutionAnimation*>(self)->brighten(); }, 1);
}

// Gives each of the two palette rows of its own, so that both can stand in the same light.
void EvolutionAnimation::loadPicture(Who who, const host::ImageData& picture) {
  std::vector<uint16_t> colors{0};
  host::ImageData places(SIDE, SIDE);
  // Colours of the first picture start at 0, those of the second at 112. The pixels hold these
  // full 8-bit indices, offset included.
  const int first = who * ROWS_EACH * 16;
  for (int y = 0; y < SIDE; ++y)
    for (int x = 0; x < SIDE; ++x) {
      const host::Pixel own = picture.at(x, y);
      if (own.a < 128) continue;
      // Rounds to the nearest of 32 levels: 255 becomes 31, and 128 becomes 16.
      auto five = [](uint8_t c) { return (c * 31 + 127) / 255; };
      const uint16_t color = Palette::rgb(five(own.r), five(own.g), five(own.b));
      const auto known = std::find(colors.begin() + 1, colors.end(), color);
      const auto place = uint8_t(first + int(known - colors.begin()));
      if (known == colors.end()) colors.push_back(color);
      places.set(x, y, {place, place, place, 255});
    }
  // Entry 0 stays transparent and counts, which leaves 111 colours for a picture. One failure is
  // final, as nothing sets `complete_` again.
  complete_ &= assets_.graphics && colors.size() <= ROWS_EACH * 16;
  if (!complete_) return;
  ppu_.palette.load(colors, Palette::OBJ_OFFSET + first);
  const auto sheet = make<IndexSheet>();
  sheet->image = assets_.graphics->newImage(places);
  sheet->w = sheet->h = SIDE;
  // The fixed slot lets `alternateForms` find the sprite by `who`.
  ppu_.sprites.createAt(who, {.w = SIDE, .h = SIDE, .affineMode = Sprites::AFFINE_NORMAL, .bpp = 8, .sheet = sheet}, MIDDLE_X, MIDDLE_Y);
}

// Shows the old and the new form in turn, ever faster; each grows out of the other.
void EvolutionAnimation::alternateForms() {
  // A form stays for 32 steps at first and for 2 from clock 240 on.
  const int pace = std::max(2, 32 - clock_ / 8), now = clock_ / pace % 2;
  const double size = .4 + .6 * std::sin(M_PI * (clock_ % pace + .5) / pace);
  for (int who : {BEFORE, AFTER}) {
    SpriteRecord& sprite = ppu_.sprites.get(who);
    sprite.invisible = who != now;
    // The matrix maps screen to picture, so it takes the inverse: 256 is full size, 640 would be
    // size .4. That lower bound also keeps the division away from zero.
    const int step = int(256 / size);
    ppu_.sprites.setMatrix(Sprites::matrixNumOf(sprite), step, 0, 0, step);
  }
}

// Both become white, and the light behind them trembles.
void EvolutionAnimation::brighten() {
  // Bits 16 to 29, the object rows 0 to 13; the sparks keep their colours. White is complete at
  // clock 128.
  constexpr uint32_t BOTH = ((1u << 2 * ROWS_EACH) - 1) << 16;
  ppu_.palette.blendMask(BOTH, std::min(clock_ / 8, 16), Palette::WHITE);
  ScanlineFx::Lines lines{.target = Ppu::BG1HOFS};
  for (size_t row = 0; row < lines.values.size(); ++row)
    lines.values[row] = Ppu::W + int(std::lround(std::min(clock_ / 60, 3) * std::sin(float(row) / 5 + float(clock_) / 6)));
  ppu_.scanline.next = lines;
}

void EvolutionAnimation::step() {
  ++clock_;
  tasks_.run(this);
  ppu_.sprites.animateAll();
  ppu_.sprites.buildOam();
  ppu_.vblank();
}

// Before the first step no sprites have been built, so there is nothing to draw yet.
bool EvolutionAnimation::draw() { return complete_ && clock_ && ppu_.draw(); }

}  // namespace gen3
