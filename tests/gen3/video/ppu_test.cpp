// Whole pictures for settings of the registers.
#include "ppu_fixture.hpp"

namespace gen3 {

// One scene for all settings: four layers and forty sprites that mix sizes, modes, depths and
// flips. kept() files each picture under its surface, which lets the Model read the places that
// the Ppu draws from.
class Pictures : public host::Drawn {
 protected:
  Pictures() {
    // The odd factor gives all 512 entries different 15-bit colours, so reading a neighbouring
    // entry shows up.
    for (int i = 0; i < Palette::SIZE; ++i) ppu.palette.fill(uint16_t(i * 7919 + 3), i, 1);
    ppu.setBg(0, 1, layer(256, 256, 4));
    ppu.setBg(1, 1, layer(100, 60, 8));  // repeats at sizes that are no power of two
    ppu.setBg(2, 2, layer(128, 128, 8));
    ppu.setBg(3, 3, layer(512, 32, 4));
    sheet->image = kept(places(64, 192, 15, 77));
    for (int i = 0; i < 40; ++i) addSprite(i);
  }

  Ref<host::Surface> kept(const ImageData& data) {
    Ref<host::Surface> image = g.newImage(data);
    art[image.get()] = data;
    return image;
  }
  Ref<IndexLayer> layer(int w, int h, int bpp) {
    auto made = make<IndexLayer>();
    made->w = w;
    made->h = h;
    made->bpp = bpp;
    // Places up to 60 reach four palette rows of a 4-bit layer, with the clear places 0, 16, 32
    // and 48 among them.
    made->image = kept(places(w, h, bpp == 8 ? 255 : 60, unsigned(w)));
    return made;
  }
  void addSprite(int i) {
    constexpr std::pair<int, int> SIZES[] = {{64, 64}, {8, 8}, {32, 16}, {16, 32}, {32, 64}};
    auto [w, h] = SIZES[i % 5];
    int id = ppu.sprites.create({.w = w,
                                 .h = h,
                                 .affineMode = i % 4,
                                 .objMode = i % 7 % 3,
                                 .priority = i % 3,
                                 .paletteNum = i % 16,
                                 .bpp = i % 6 ? 4 : 8,
                                 .sheet = sheet},
                                i * 47 % 260 - 8, i * 31 % 170 - 4, i);
    SpriteRecord& s = ppu.sprites.get(id);
    // Three frames of the tallest sprite, 64 each, just fill the 192 rows of the sheet.
    s.frame = i % 3;
    s.oam.hFlip = i & 4;
    s.oam.vFlip = i & 8;
    // Odd numbers have affine modes 1 and 3. Their matrix can be set only now, because create() is
    // what chooses its number.
    if (i & 1) ppu.sprites.matrices[size_t(s.oam.matrixNum)] = Affine::objAffineSet(180 + 20 * i, 300 - 5 * i, i * 1500);
  }

  void compare(const char* what) {
    // The order matters: buildOam() lists the sprites, vblank() makes the list and colours
    // current, and only then may the Model take its ranges. An empty difference means equal
    // pictures.
    ppu.sprites.buildOam();
    ppu.vblank();
    Model model(ppu);
    model.art = art;
    EXPECT_EQ(difference(model.picture(), ppu.snapshot()), "") << what;
  }

  Ppu ppu{&g};
  Ref<IndexSheet> sheet = make<IndexSheet>();
  std::map<const host::Surface*, ImageData> art;
};

TEST_F(Pictures, FollowTheRulesOfTheHardware) {
  using Set = std::vector<std::pair<std::string_view, int>>;
  constexpr int ALL = Ppu::DISPCNT_BG_ALL_ON | Ppu::DISPCNT_OBJ_ON;
  struct Case {
    const char* what;
    Set registers;
  };
  // Some values lie at a limit on purpose. The far offset 2^27 - 12345 is odd, while single
  // precision has steps of 8 there, so rounding would move it. The first window ends before it
  // starts, and a blend factor of 20 has to count as 16.
  const Case cases[] = {
      {"nothing is on", {}},
      {"layers scroll, each by itself",
       {{"DISPCNT", Ppu::DISPCNT_BG_ALL_ON | 5},
        {"BG0HOFS", 300},
        {"BG1VOFS", 77},
        {"BG1HOFS", 511},
        {"BG3HOFS", -9},
        {"BG2VOFS", 1024 + 3}}},
      {"priorities, and sprites among them", {{"DISPCNT", ALL}, {"BG0CNT", 3}, {"BG1CNT", 7}, {"BG2CNT", 0}, {"BG3CNT", 1}}},
      {"one turned layer, cut off at its edge",
       {{"DISPCNT", ALL | 1},
        {"BG2PA", 200},
        {"BG2PB", -90},
        {"BG2PC", 70},
        {"BG2PD", 300},
        {"BG2X", -2000},
        {"BG2Y", 3333},
        {"BG2CNT", 0}}},
      {"far away points are exact", {{"DISPCNT", 2 | 0x800}, {"BG3PA", 255}, {"BG3X", (1 << 27) - 12345}, {"BG3Y", -(1 << 27) + 54321}}},
      {"windows, one within the other, and that of sprites",
       {{"DISPCNT", ALL | 0xE000},
        {"WIN0H", Ppu::winRange(200, 100)},
        {"WIN0V", Ppu::winRange(20, 70)},
        {"WIN1H", Ppu::winRange(30, 250)},
        {"WIN1V", Ppu::winRange(50, 120)},
        {"WININ", 0x1D21},
        {"WINOUT", 0x3E13},
        {"BLDCNT", 0x80 | 0x3F},
        {"BLDY", 9}}},
      {"layers blend", {{"DISPCNT", ALL}, {"BLDCNT", 0x40 | 0x3F03}, {"BLDALPHA", Ppu::blendAlpha(20, 7)}}},
      {"half transparent sprites do without the effect", {{"DISPCNT", ALL}, {"BLDCNT", 0x2F00}, {"BLDALPHA", Ppu::blendAlpha(9, 12)}}},
      {"darker", {{"DISPCNT", ALL}, {"BLDCNT", 0xC0 | 0x15}, {"BLDY", 5}}},
      {"forced blank leaves the brightened backdrop", {{"DISPCNT", ALL | 0xE080}, {"BLDCNT", 0xA0}, {"WINOUT", 0x3F}, {"BLDY", 8}}},
  };
  for (const Case& c : cases) {
    // Each case starts from reset registers, so none depends on the one before. Wrapping for layer
    // 3 is set after that; without it the far points would lie outside the picture.
    ppu.resetRegs();
    for (auto [name, value] : c.registers) ASSERT_TRUE(ppu.set(name, value)) << name;
    ppu.bg[3].wrap = true;
    compare(c.what);
  }
  EXPECT_EQ(ppu.set("MOSAIC", 1).error(), "gba_ppu: unknown register MOSAIC");
}

TEST_F(Pictures, ScrollRowByRow) {
  ppu.set(Ppu::DISPCNT, Ppu::DISPCNT_BG_ALL_ON);
  for (int target : {Ppu::BG0HOFS, Ppu::BG1VOFS}) {
    auto& lines = ppu.scanline.next.emplace();
    lines.target = target;
    // The values run from -100 to 695, below zero and past the nine bits of a scroll register.
    for (int y = 0; y < 160; ++y) lines.values[size_t(y)] = y * 5 - 100;
    compare("wave");
  }
  // With no row values waiting, the next vblank() has to bring back the scroll registers for all
  // rows.
  ppu.scanline.next.reset();
  compare("calm");
}

TEST_F(Pictures, AreWidenedFromFiveBits) {
  // Entry 0 is the backdrop, which fills the screen while no layer is on.
  ppu.palette.fill(Palette::rgb(31, 16, 0), 0, 1);
  ppu.vblank();
  EXPECT_EQ(ppu.snapshot().at(0, 0), (Pixel{255, 132, 0, 255}));
  // The red must neither tint the picture nor be lost: draw() has to set its own colour and put
  // this one back. Drawn two to the right, the picture leaves column 1 black.
  g.setColor({1, 0, 0, 1});
  ppu.draw(2, 0);
  EXPECT_EQ(g.color(), (host::Color{1, 0, 0, 1}));
  EXPECT_EQ(g.capture().at(1, 0), (Pixel{0, 0, 0, 255}));
  EXPECT_EQ(g.capture().at(2, 0), (Pixel{255, 132, 0, 255}));
}

}  // namespace gen3
