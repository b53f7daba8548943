// What a logic step computes: matrices, fades, sprites and their order, tasks. No picture is drawn.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/frame_allocations.hpp"
#include "gen3/video/ppu.hpp"
#include "gen3/video/tasks.hpp"

namespace gen3 {

using testing::ElementsAre;

TEST(Affine, RoundsAsTheHandheld) {
  // The offset is the texture point less the screen point in 1/256 pixels: 0x8000 - 120 * 256 =
  // 2048 and 0x8000 - 80 * 256 = 12288.
  EXPECT_EQ(Affine::bgAffineSet({0x8000, 0x8000, 120, 80}), (AffineRegisters{256, 0, 0, 256, 2048, 12288}));
  EXPECT_EQ(Affine::panFadeAndZoom(120, 80, 512, 0x4000), (AffineRegisters{0, -512, 512, 0, 73728, -28672}));
  EXPECT_EQ(Affine::objAffineSet(256, 256, 0x4000), (SpriteMatrix{0, -256, 256, 0}));
  // The low byte of the angle is dropped, so 0x20FF turns by exactly an eighth: 256 * sin 45° is
  // 181 in all four places. With the low byte counted, sine and cosine would differ.
  EXPECT_EQ(Affine::objAffineSet(256, 256, 0x20FF), (SpriteMatrix{181, -181, 181, 181}));
  // The reciprocal is 65536 / scale, cut to 16 signed bits: 3 gives 21845, 2 gives 32768 and wraps
  // to -32768, 1 gives 65536 and wraps to 0. A scale of 0 has to be caught before the division.
  for (auto [scale, reciprocal] : {std::pair{256, 256}, {512, 128}, {128, 512}, {3, 21845}, {2, -32768}, {1, 0}, {-256, -256}, {0, 0}})
    EXPECT_EQ(Affine::convertScaleParam(scale), reciprocal) << scale;
  // Above 2^24 single precision holds only even numbers, and a tie goes to the even mantissa: + 1
  // falls back to 2^24, + 3 rises to + 4.
  EXPECT_EQ(Affine::f32(0x1p24 + 1), 0x1p24);
  EXPECT_EQ(Affine::f32(0x1p24 + 3), 0x1p24 + 4);
  // The fraction goes first, then the value wraps instead of stopping at the limit: -32769 becomes
  // 32767.
  EXPECT_EQ(Affine::s16(-32769.9), 32767);
  EXPECT_EQ(Affine::s32(0x1p70), 0);
  EXPECT_EQ(Affine::s32(std::nan("")), 0);
  // An offset of -1 is 1/256 pixel left of the edge. It rounds down to column -1, which is column
  // 63 with wrapping and no point at all without it.
  AffineRegisters left{.dx = -1};
  EXPECT_EQ(Affine::sample(left, 0, 5, 64, 32, true), std::pair(63, 5));
  EXPECT_FALSE(Affine::sample(left, 0, 5, 64, 32, false));
}

// The counts fit nine steps of two sixteenths from 0 to 16, two updates for each and four to
// finish: 22. A delay of 2 adds two updates in each of the eight gaps, 38 in all. Fading the
// backgrounds alone takes just as long.
TEST(Palette, FadesInTheTimeOfTheHandheld) {
  struct Case {
    int delay, from, to, updates;
    uint32_t rows = Palette::ALL;
  } cases[] = {{0, 0, 16, 22}, {2, 0, 16, 38}, {-2, 16, 0, 14}, {0, 7, 7, 6}, {0, 0, 16, 22, Palette::BG}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.updates);
    Palette palette;
    palette.fill(Palette::WHITE, 0, Palette::SIZE);
    ASSERT_TRUE(palette.beginFade(c.rows, c.delay, c.from, c.to, Palette::BLACK));
    auto running = palette.fade;
    // A second fade is refused while one runs, and the running one must keep its state untouched.
    EXPECT_FALSE(palette.beginFade(1, 0, 3, 4, 0));
    EXPECT_EQ(palette.fade, running);
    // Starting at 1 counts the update that reports the end as well. The limit of 99 stops a fade
    // that would not finish.
    int updates = 1;
    for (; palette.update() != Palette::STATUS_DONE && updates < 99; ++updates) palette.transfer();
    EXPECT_EQ(updates, c.updates);
    // The shift rounds down, also below zero: for 7 it makes -217 / 16 into -14, which leaves 17
    // of 31.
    int left = 31 + (-31 * c.to >> 4);
    EXPECT_EQ(palette.pltt[255], Palette::rgb(left, left, left));
    // Entry 255 is the last background colour and 256 the first of the sprites, so a fade of the
    // backgrounds has to stop between them.
    EXPECT_EQ(palette.pltt[256], c.rows == Palette::BG ? Palette::WHITE : palette.pltt[255]);
    EXPECT_EQ(palette.unfaded[255], Palette::WHITE);
  }
}

TEST(Palette, StepsShowOneByOne) {
  Palette palette;
  palette.fill(Palette::WHITE, 0, Palette::SIZE);
  palette.beginFade(Palette::ALL, 0, 1, 16, Palette::BLACK);
  EXPECT_EQ(palette.pltt[0], Palette::rgb(29, 29, 29)) << "rounded away from the old colour, and shown at once";
  EXPECT_EQ(palette.pltt[256], Palette::WHITE) << "sprites follow an update later";
  EXPECT_EQ(palette.update(), Palette::STATUS_ACTIVE);
  EXPECT_EQ(palette.update(), Palette::STATUS_LOADING);
  // With the transfer held back, the finished colours stay out of `pltt`, and update() has to go
  // on reporting that it waits instead of computing the next step.
  palette.fade.bufferTransferDisabled = true;
  palette.transfer();
  EXPECT_EQ(palette.pltt[256], Palette::WHITE);
  EXPECT_EQ(palette.update(), Palette::STATUS_LOADING);

  uint16_t colors[] = {1, 2, 3};
  palette.load(colors, 510);  // the load ends where the palette memory does
  EXPECT_EQ(palette.faded[511], 2);
  // Four colours are asked for from place 1 of a source of three: 2 and 3 arrive, and zeros
  // replace the white in the other two places.
  palette.load(colors, 0, 4, 1);
  EXPECT_THAT(std::span(palette.unfaded).first(4), ElementsAre(2, 3, 0, 0));
  // Source and target overlap by all but one entry. Copying naively from the front would spread
  // the first 2 over all four places.
  palette.copyUnfaded(0, 1, 16);
  EXPECT_THAT(std::span(palette.unfaded).first(4), ElementsAre(2, 2, 3, 0));
}

constexpr ObjAnimCmd picture(int frame, int duration, bool flip = false) { return {AnimOp::Frame, frame, duration, flip}; }

TEST(Sprites, PlayTheirAnimations) {
  // A duration of 0 still shows its picture for one update. A loop count of 1 means one repeat, so
  // 5, 5, 6 comes twice.
  static constexpr ObjAnimCmd LOOP[] = {picture(5, 2), picture(6, 0), {.op = AnimOp::Loop, .count = 1}, picture(7, 1), {}};
  // A loop goes back only to just after the loop command before it: picture 2 appears three times
  // and picture 1 once. A loop with count 0 repeats nothing.
  static constexpr ObjAnimCmd INNER[] = {picture(1, 1), {.op = AnimOp::Loop}, picture(2, 1), {.op = AnimOp::Loop, .count = 2}, {}};
  static constexpr ObjAnimCmd JUMP[] = {picture(1, 1), picture(2, 2), {.op = AnimOp::Jump, .target = 1}};
  static constexpr std::span<const ObjAnimCmd> ANIMATIONS[] = {LOOP, INNER, JUMP};
  const int updates[] = {7, 4, 8};  // until they have ended
  const std::array<int, 8> expected[] = {{5, 5, 6, 5, 5, 6, 7, 7}, {1, 2, 2, 2, 2, 2, 2, 2}, {1, 2, 2, 2, 2, 2, 2, 2}};
  Palette palette;
  Sprites sprites(palette);
  SpriteRecord& s = sprites.get(sprites.create({.anims = ANIMATIONS}, 0, 0));
  for (int n = 0; n < 3; ++n) {
    // The same sprite plays all three, so starting one has to clear the end mark and loop count
    // left by the last.
    Sprites::startAnim(s, n);
    std::array<int, 8> shown{};
    int running = 0;
    for (int& frame : shown) {
      sprites.animateAll();
      frame = s.frame;
      running += !s.animEnded;
    }
    EXPECT_EQ(shown, expected[n]) << n;
    EXPECT_EQ(running, updates[n]) << n;
  }
}

TEST(Sprites, FlipAndGrowAndTurn) {
  static constexpr ObjAnimCmd MIRRORED[] = {picture(0, 9, true), {}};
  static constexpr std::span<const ObjAnimCmd> ANIMATIONS[] = {MIRRORED};
  // Duration 4 adds its values on each of four updates: the scale goes from 0x100 to 0x140 and the
  // turn to 4 * 8 = 0x20, the high byte of 0x2000. Duration 0 sets the values outright, which
  // brings back the identity matrix.
  static constexpr ObjAffineAnimCmd GROW[] = {{AnimOp::Frame, 0x10, 0x10, 8, 4}, {AnimOp::Frame, 0x100, 0x100, 0, 0}, {}};
  static constexpr std::span<const ObjAffineAnimCmd> GROWTH[] = {GROW};
  Palette palette;
  Sprites sprites(palette);
  SpriteRecord& plain = sprites.get(sprites.create({.anims = ANIMATIONS}, 0, 0));
  SpriteRecord& turning = sprites.get(sprites.create({.affineMode = 1, .anims = ANIMATIONS, .affineAnims = GROWTH}, 0, 0));
  sprites.animateAll();
  EXPECT_TRUE(plain.oam.hFlip);
  // In the hardware's sprite entry the flip bits of a turned sprite are part of its matrix number,
  // so the flip must not be written there.
  EXPECT_FALSE(turning.oam.hFlip);
  // The sprite's own flip and that of the picture cancel each other.
  plain.hFlip = plain.animPaused = true;
  for (int i = 0; i < 3; ++i) sprites.animateAll();
  EXPECT_FALSE(plain.oam.hFlip) << "the sprite's own flip shows at once, paused or not";
  EXPECT_EQ(sprites.matrices[0], Affine::objAffineSet(65536 / 0x140, 65536 / 0x140, 0x2000));
  sprites.animateAll();
  EXPECT_EQ(sprites.matrices[0], SpriteMatrix{});
  EXPECT_FALSE(turning.affineAnimEnded);
  sprites.animateAll();
  EXPECT_TRUE(turning.affineAnimEnded);
}

TEST(Sprites, AllocatePalettesAndSpritesFromWhatIsFree) {
  Palette palette;
  Sprites sprites(palette);
  sprites.setReservedPalettes(4);
  const uint16_t red[16] = {0, 31}, blue[16] = {0, 31 << 10};
  EXPECT_EQ(sprites.loadPalette(900, red), 4);
  EXPECT_EQ(sprites.loadPalette(900, blue), 4);
  // Palette 4 of the sprites starts at 256 + 4 * 16 = 320, so 321 is its second colour. Loading
  // blue under the same tag finds the palette and leaves red in it.
  EXPECT_EQ(palette.faded[321], 31) << "loaded once";
  EXPECT_EQ(sprites.get(sprites.create({.paletteTag = 900}, 0, 0)).oam.paletteNum, 4);
  // A tag that was not loaded gives palette 15, not an error.
  EXPECT_EQ(sprites.get(sprites.create({.paletteTag = 901}, 0, 0)).oam.paletteNum, 15);
  // The 33rd sprite finds no free matrix and is still made, sharing matrix 0; allocMatrix() itself
  // reports NONE.
  for (int i = 0; i < 33; ++i) EXPECT_EQ(sprites.get(sprites.create({.affineMode = 1}, 0, 0)).oam.matrixNum, i % 32);
  EXPECT_EQ(sprites.allocMatrix(), Sprites::NONE);
  while (sprites.create({}, 0, 0) < Sprites::MAX) {
  }
  sprites.destroy(sprites.get(7));
  EXPECT_EQ(sprites.create({}, 0, 0), 7);
  EXPECT_EQ(Sprites::shapeOf(24, 24).error(), "gba_sprites: no OBJ shape for 24x24");
  // The size has to be checked before the place is cleared, or the failed call would cost the
  // sprite that lives there.
  EXPECT_THROW(sprites.createAt(3, {.w = 24, .h = 24}, 0, 0), std::runtime_error);
  EXPECT_TRUE(sprites.get(3).inUse) << "untouched";

  // A callback may destroy its own sprite while animateAll() is still at work on it.
  struct Leaves {
    static void once(SpriteRecord& s, Sprites& all) { all.destroy(s); }
  };
  sprites.resetData();
  sprites.create({.callback = Leaves::once}, 0, 0);
  sprites.animateAll();
  EXPECT_FALSE(sprites.get(0).inUse);
}

TEST(Sprites, LieInTheOrderOfTheHandheld) {
  // Positions are centres: 100 less half of 32 is 84, or 68 in the doubled box. They wrap at 512
  // and 256, so 6 - 16 becomes 502.
  struct Case {
    int w, h, affineMode, x, y, priority, subpriority;
    int oamX, oamY;
  } cases[] = {
      {32, 32, 0, 100, 80, 1, 0, 84, 64}, {32, 32, 3, 100, 80, 1, 0, 68, 48}, {32, 32, 0, 6, 10, 1, 0, 502, 250},
      {8, 8, 0, 50, 104, 1, 0, 46, 100},  {8, 8, 0, 50, 4, 1, 256, 46, 0},    {8, 8, 0, 0, 0, 0, 255, 508, 252},
      {64, 64, 3, 64, 200, 1, 0, 0, 136}, {8, 8, 0, 50, 104, 1, 0, 46, 100},
  };
  Palette palette;
  Sprites sprites(palette);
  for (const Case& c : cases)
    sprites.create({.w = c.w, .h = c.h, .affineMode = c.affineMode, .priority = c.priority}, c.x, c.y, c.subpriority);
  sprites.get(7).invisible = true;
  sprites.buildOam();
  std::vector<std::pair<int, int>> places;
  for (const OamEntry& entry : sprites.oamBuffer) places.emplace_back(entry.x, entry.y);
  std::vector<std::pair<int, int>> expected;
  // Priority decides first, so 5 leads. The rest tie, with subpriority 256 counting as 0, and go
  // from the lowest on the screen upwards: 100, 64, 48, 0, -6, -120. The doubled 64 by 64 sprite
  // at 136 counts as 136 - 256.
  for (int i : {5, 3, 0, 1, 4, 2, 6}) expected.emplace_back(cases[i].oamX, cases[i].oamY);
  EXPECT_EQ(places, expected);
  sprites.loadOam();
  // The limit cuts the list being built; the shown one keeps its seven until the next loadOam().
  sprites.oamLimit = 2;
  sprites.buildOam();
  EXPECT_EQ(sprites.oamBuffer.size(), 2);
  EXPECT_EQ(sprites.oamShown.size(), 7);
}

TEST(Ppu, HasTimeForSoManySpritesOnARow) {
  std::vector<OamEntry> list(21, OamEntry{.w = 64, .h = 64, .x = 0, .y = 250});
  list[0].affineMode = Sprites::AFFINE_ERASE;
  std::vector<Ppu::ObjRange> ranges;
  // A row has 1210 cycles, or 954 with H-blank free, and a plain sprite takes its width. After 18
  // sprites 1152 are gone, and a 19th may still start. The erased sprite 0 costs nothing, so the
  // last number equals the count.
  for (auto [dispcnt, drawn] : {std::pair{0, 19}, {Ppu::DISPCNT_HBLANK_FREE, 15}}) {
    Ppu::objScanlineRanges(list, dispcnt, ranges);
    ASSERT_EQ(int(ranges.size()), drawn);
    EXPECT_EQ(ranges.back(), (Ppu::ObjRange{drawn, 0, 58}));
  }
  for (OamEntry& entry : list) entry.affineMode = Sprites::AFFINE_DOUBLE;  // 266 cycles each
  // Time is counted for each row: five doubled sprites fit. Above row 20 sprite 2 is absent and 5
  // gets its turn; from there on 2 takes the time and 5 ends.
  list[2].y = 20;
  Ppu::objScanlineRanges(list, 0, ranges);
  EXPECT_THAT(ranges, ElementsAre(Ppu::ObjRange{0, 0, 122}, Ppu::ObjRange{1, 0, 122}, Ppu::ObjRange{2, 20, 148}, Ppu::ObjRange{3, 0, 122},
                                  Ppu::ObjRange{4, 0, 122}, Ppu::ObjRange{5, 0, 20}));
}

TEST(Tasks, RunByPriorityWhateverTheyDo) {
  struct Log {
    Tasks tasks;
    std::string order;
  } log;
  static constexpr auto say = [](int, Tasks::Data& data, void* context) { static_cast<Log*>(context)->order += char(data[0]); };
  static constexpr auto leave = [](int id, Tasks::Data& data, void* context) {
    Log& log = *static_cast<Log*>(context);
    log.order += char(data[0]);
    log.tasks.destroy(id);
    // The other task's number is read after this task has destroyed itself, so destroy() must
    // leave the data in place.
    log.tasks.destroy(data[1]);
  };
  auto add = [&](Tasks::Func func, int priority, char name) {
    int id = log.tasks.create(func, priority);
    log.tasks.get(id).data[0] = name;
    return id;
  };
  auto run = [&] {
    log.order.clear();
    log.tasks.run(&log);
    return log.order;
  };
  EXPECT_EQ(run(), "");
  add(say, 2, 'a');
  int first = add(leave, 1, 'b');
  int victim = add(say, 2, 'c');
  add(say, 3, 'd');
  add(say, 0, 'e');
  log.tasks.get(first).data[1] = victim;
  // Lower priorities run first, and equal ones in the order they were added. 'b' removes itself
  // and 'c' in the middle of the run, without disturbing 'd'.
  EXPECT_EQ(run(), "ebad");
  EXPECT_EQ(run(), "ead");
  EXPECT_FALSE(log.tasks.isActive(leave));
  EXPECT_TRUE(log.tasks.isActive(say));

  // A task may destroy the next one, which then no longer runs.
  int next = add(say, 4, 'g');
  log.tasks.get(add(leave, 3, 'f')).data[1] = next;
  add(say, 5, 'h');
  EXPECT_EQ(run(), "eadfh");
  // create() answers 0 when no place is left. The run then adds one character per task, so its
  // length counts them.
  while (log.tasks.create(say, 9) != 0) {
  }
  EXPECT_EQ(run().size(), 16);
}

TEST(Ppu, AStepAllocatesNothingAndNeedsNoGraphics) {
  static constexpr ObjAnimCmd WALK[] = {picture(0, 3), picture(1, 3), {.op = AnimOp::Jump}};
  static constexpr std::span<const ObjAnimCmd> ANIMATIONS[] = {WALK};
  static constexpr ObjAffineAnimCmd SPIN[] = {{AnimOp::Frame, 0, 0, 4, 16}, {.op = AnimOp::Jump}};
  static constexpr std::span<const ObjAffineAnimCmd> SPINS[] = {SPIN};
  Ppu ppu(nullptr);
  for (int i = 0; i < Sprites::MAX; ++i)
    ppu.sprites.create({.affineMode = i & 1, .anims = ANIMATIONS, .affineAnims = SPINS, .sheet = make<IndexSheet>()}, i * 3, i * 7 % 160);
  ppu.palette.beginFade(Palette::ALL, 0, 0, 16, Palette::BLACK);
  // Read after the setup, so that only the frames count: a list that first grows in buildOam() or
  // vblank() would show here.
  size_t before = tests::allocations;
  for (int frame = 0; frame < 60; ++frame) {
    ppu.palette.update();
    ppu.sprites.animateAll();
    ppu.sprites.buildOam();
    ppu.vblank();
  }
  EXPECT_EQ(tests::allocations, before);
  EXPECT_EQ(ppu.sprites.oamShown.size(), 64);
  // Without graphics the step still runs in full; drawing reports false and the snapshot is empty.
  EXPECT_FALSE(ppu.draw());
  EXPECT_EQ(ppu.snapshot().width(), 0);
}

}  // namespace gen3
