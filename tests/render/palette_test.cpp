// Which colours a name, a creature, a sprite or a mode stands for.
#include <set>

#include "render/gb_palettes.hpp"
#include "renderer_fixture.hpp"

namespace render {

namespace {

constexpr Palette grey(uint8_t a, uint8_t b, uint8_t c, uint8_t d) { return {{{a, a, a}, {b, b, b}, {c, c, c}, {d, d, d}}}; }

Value rgb(int r, int g, int b) { return list({r, g, b}); }

// Sprites S0 to S81 have their own number as index. The creatures have two types, one type and a
// type called SOUND, and the ramp BROKEN has one colour of the four it needs.
Ref<Table> dataset() {
  auto sprites = table();
  for (int i = 0; i < 82; ++i) sprites->set(Value("S" + std::to_string(i)), table({{"index", i}}));
  return table({{"kivvet", table({{"SPROUT", table({{"types", list({"GRASS", "POISON"})}})},
                                  {"EMBER", table({{"types", list({"FIRE"})}})},
                                  {"ODD", table({{"types", list({"SOUND"})}})}})},
                {"sprites", sprites},
                {"palettes", table({{"palettes", table({{"REDMON", list({rgb(250, 240, 230), rgb(9, 9, 9), rgb(8, 8, 8), rgb(7, 7, 7)})},
                                                        {"MOD", list({rgb(1, 1, 1), rgb(2, 2, 2), rgb(3, 3, 3), rgb(4, 4, 4)})},
                                                        {"BROKEN", list({rgb(1, 1, 1)})}})}})}});
}

}  // namespace

TEST(Palette, TheCatalogueOfRamps) {
  EXPECT_EQ(gbPalette("Grey"), grey(0xec, 0xa4, 0x5c, 0x14));
  EXPECT_EQ(gbPalette("Grey - Inverted"), grey(0x14, 0x5c, 0xa4, 0xec));
  EXPECT_TRUE(gbPalette("Night Ferry"));
  // Not every ramp has an inverted one; such a name and an unknown one both give nullopt.
  EXPECT_EQ(gbPalette("Night Ferry - Inverted"), std::nullopt);
  EXPECT_EQ(gbPalette("none such"), std::nullopt);
}

TEST(Palette, NamesAndCreatures) {
  Stage stage(160, 144, Stage::Drawing::None);
  PaletteFX& fx = stage.renderer->palettes;
  auto data = dataset();
  Palette ember = *fx.dezPal(*data, "EMBER"), sprout = *fx.dezPal(*data, "SPROUT");
  EXPECT_GT(ember[2].r, ember[2].g);
  EXPECT_GT(sprout[1].g, sprout[1].r);
  EXPECT_GT(sprout[2].b, sprout[2].g) << "the second type shades it";
  EXPECT_TRUE(fx.dezPal(*data, "ODD")) << "a mod's type";
  EXPECT_FALSE(fx.dezPal(*data, "NOBODY"));
  EXPECT_EQ(fx.pal(*data, "MOD"), (Palette{{{1, 1, 1}, {2, 2, 2}, {3, 3, 3}, {4, 4, 4}}}));
  EXPECT_FALSE(fx.pal(*data, "BROKEN"));
  EXPECT_EQ(fx.dezPalName(*data, "EMBER"), "EMBER");

  // In this mode a creature takes a named ramp of the data: EMBER gets REDMON, whose first colour
  // is 250, 240, 230. BLACK is not in the data and still finds a ramp, but sprites get none of
  // their own.
  fx.setMode("sgb");  // the cartridge's own few
  EXPECT_EQ((*fx.dezPal(*data, "EMBER"))[0], (Rgb{250, 240, 230}));
  EXPECT_EQ(fx.dezPalName(*data, "EMBER"), "REDMON");
  EXPECT_TRUE(fx.pal(*data, "BLACK")) << "ours, where it has none";
  EXPECT_FALSE(fx.spriteObp(*data, "S0"));

  fx.setMode("gbc");
  stage.bench.versions.set("vessik");
  EXPECT_EQ(fx.pal(*data, "BLACK"), grey(255, 25, 25, 25));
  EXPECT_EQ(fx.pal(*data, "GREENBAR"), (Palette{{{255, 255, 255}, {255, 255, 0}, {0, 255, 0}, {25, 25, 25}}}));

  // 19 and 21 of 100 lie to either side of the limit between red and yellow. The third argument is
  // the drawn length and goes before the other two: 1 of 100 would be red, but 48 px are green.
  EXPECT_EQ(PaletteFX::barPalName(19, 100), "REDBAR");
  EXPECT_EQ(PaletteFX::barPalName(21, 100), "YELLOWBAR");
  EXPECT_EQ(PaletteFX::barPalName(1, 100, 48), "GREENBAR") << "as the bar is drawn";
}

TEST(Palette, SpritesOfTheThirdEdition) {
  Stage stage(160, 144, Stage::Drawing::None);
  PaletteFX& fx = stage.renderer->palettes;
  auto data = dataset();
  auto group = [&](int index, const char* who) { return fx.spriteObp(*data, "S" + std::to_string(index), who)->group; };
  std::array<int, 72> others{};
  // Read before the edition is set, because the later groups are compared with these.
  for (int i = 0; i < 72; ++i) others[size_t(i)] = group(i, "a");
  stage.bench.versions.set("vessik");
  EXPECT_EQ(group(60, "a"), 4);
  int different = 0;  // sprites that look another way on each person
  for (int i = 0; i < 82; ++i) {
    // The edition puts ten sprites in at 60 to 69. Those before keep their place and those after
    // move up by ten, so 70 must look as 60 did before, and 81 as 71.
    if (i < 60 || i >= 70) {
      EXPECT_EQ(group(i, "a"), others[size_t(i < 60 ? i : i - 10)]) << i;
    }
    std::set<int> seen;
    // A group that depends on the person leaves more than one number in the set, a fixed one a
    // single entry.
    for (const char* who : {"a", "b", "c", "d", "e", "f", "g", "h", "i", "j"}) seen.insert(group(i, who));
    different += seen.size() > 1;
  }
  EXPECT_EQ(different, 42);
}

TEST(Palette, TilesTakeTheirColoursFromWhatTheyAre) {
  Stage stage(160, 144, Stage::Drawing::None);
  // A block is one tile sixteen times and its cells share one code, so tile n takes its colours
  // from the n-th code without a neighbour's say.
  auto block = [](int tile) {
    auto tiles = list();
    for (int i = 0; i < 16; ++i) tiles->append(tile);
    return Value(tiles);
  };
  auto cells = [](int code) { return Value(list({code, code, code, code})); };
  auto tileset = table(
      {{"blocks", list({block(1), block(2), block(3), block(4)})}, {"collision", list({cells(0), cells(0x14), cells(0x29), cells(7)})}});
  auto data = table({{"tilesets", table({{"LAND", tileset}, {"BEACH_HOUSE", tileset}})}});
  TileColors land = stage.renderer->palettes.tileColors(*data, "LAND");
  auto middle = [&](int tile) { return land.palettes[land.groups[size_t(tile)]][2]; };
  EXPECT_GT(middle(2).g, middle(2).b);
  EXPECT_GT(middle(3).b, middle(3).r);
  EXPECT_NE(land.groups[1], land.groups[2]);
  EXPECT_EQ(land.groups[4], land.groups[2]) << "outdoors a tree stands in the way";

  // The same tiles under another name: colours depend on the tileset's name as well. Here the
  // first seven groups share their lightest and their darkest colour.
  TileColors house = stage.renderer->palettes.tileColors(*data, "BEACH_HOUSE");
  for (int group = 0; group < 7; ++group) {
    EXPECT_EQ(house.palettes[size_t(group)][0], (Rgb{255, 239, 198}));
    EXPECT_EQ(house.palettes[size_t(group)][3], (Rgb{58, 58, 58}));
  }
  EXPECT_EQ(house.palettes[7], grey(255, 255, 255, 0));
  EXPECT_EQ(stage.renderer->palettes.tileColors(*data, "GONE").groups[5], 0);
}

TEST(Palette, ModesCycleAndForgetPicturesInOldColours) {
  Stage stage(160, 144, Stage::Drawing::None);
  PaletteFX& fx = stage.renderer->palettes;
  int pictures = 0, music = 0;
  // The third field marks a cache that has to be emptied when the colours change: five changes of
  // mode call the first one five times and the second not once.
  auto one = stage.bench.caches.add({[&] { ++pictures; }, {}, true});
  auto other = stage.bench.caches.add({[&] { ++music; }, {}});
  std::string seen;
  for (int i = 0; i < 5; ++i) seen += std::string(fx.cycleMode()) + " ";
  EXPECT_EQ(seen, "sgb og og_inv classic gbc ");
  EXPECT_EQ(std::pair(pictures, music), std::pair(5, 0));
  fx.applyOptions(table({{"colors", "classic"}, {"palette", "Sapphire"}}));
  EXPECT_EQ(fx.paperShade(), (*gbPalette("Sapphire"))[0]);
  fx.applyOptions(table({{"colors", "unheard of"}}));
  EXPECT_EQ(fx.mode().id, "gbc");
}

TEST(Palette, ModsReadAndWriteZones) {
  Zones zones = {{PaletteFX::GRAYS, {8, 0, 16, 24}}, {std::nullopt, {0, 0, 160, 144}}};
  Value list = valueOf(zones);
  // Tables count from 1, so this is the second zone; its missing palette is written as false.
  EXPECT_TRUE(list[2]["colors"].is(false));
  auto again = zonesOf(list);
  ASSERT_EQ(again.size(), 2u);
  EXPECT_EQ(again[0].colors, PaletteFX::GRAYS);
  EXPECT_EQ(again[0].rect, zones[0].rect);
  // A value that is not a table is left out. A table with too few colours and a width that is no
  // number stays, as a zone without colours over the whole 240 by 160.
  list.table()->append("nonsense");
  list.table()->append(table({{"colors", base::list({1, 2})}, {"w", "wide"}}));
  again = zonesOf(list, 240, 160);
  ASSERT_EQ(again.size(), 3u);
  EXPECT_EQ(again[2].rect, (host::Rect{0, 0, 240, 160}));
  EXPECT_FALSE(again[2].colors);
}

}  // namespace render
