/*
 * Draws people, recoloured sheets, status tiles and HP bars, and compares the pixels with ones
 * worked out separately. The sheets are painted in code so that a wrong frame, tile or mirroring
 * changes the picture. They go into the bench's cache as PNGs, and the classes under test load
 * them from there by path, so a sheet has to be stored before its first use. The last test draws
 * nothing and only asks whether a level is shown.
 */
#include <thread>

#include "font_fixture.hpp"
#include "render/atlas_prefetch.hpp"
#include "render/level_display.hpp"
#include "render/pixel_canvas.hpp"
#include "render/sprite_renderer.hpp"

namespace render {
namespace {

// Each frame has its number in its shade, its left half is darker, and its corner is clear.
host::ImageData people(int frames) {
  host::ImageData sheet(16, frames * 16);
  for (int y = 0; y < sheet.height(); ++y)
    for (int x = 0; x < 16; ++x)
      if (x + y % 16 > 2) sheet.set(x, y, {uint8_t(y / 16 * 40 + (x < 8 ? 0 : 9)), 0, 0, 255});
  return sheet;
}

// Six frames are down, up and left standing, then the same three in step, so phase 1 adds 3: left
// goes from 2 to 5. Right is left mirrored. The flip mirrors the step up, but changes neither the
// standing frame nor left and right. With three frames a step falls back on the standing one, and
// a single frame is used as it is.
TEST_F(Screen, PeopleFaceAndStep) {
  const struct {
    int frames;
    const char* facing;
    int phase;
    bool flip;
    int frame;
    bool mirrored;
  } cases[] = {{6, "down", 0, false, 0, false}, {6, "up", 0, true, 1, false},    {6, "left", 0, false, 2, false},
               {6, "right", 0, false, 2, true}, {6, "down", 1, false, 3, false}, {6, "up", 1, true, 4, true},
               {6, "left", 1, true, 5, false},  {6, "right", 1, true, 5, true},  {3, "right", 1, false, 2, true},
               {1, "left", 1, false, 0, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.frames << " frames, " << c.facing << ", phase " << c.phase);
    std::string path = "people" + std::to_string(c.frames) + ".png";
    host::ImageData sheet = people(c.frames);
    played.bench.cache.files[path] = sheet.encodePng();
    Theme& theme = Theme::of(game);
    SpriteRenderer sprite(theme.assets, theme.sheets, table({{"image", path}}));
    paper.image = host::ImageData(160, 144, {0, 0, 99, 255});
    // The place follows from the call below: 100 - 60 = 40 across, and 50 - 20 = 30 down less the
    // 4 by which people are raised, so 26. Clear pixels are not copied, so the background has to
    // show through the corner.
    for (int y = 0; y < 16; ++y)
      for (int x = 0; x < 16; ++x)
        if (host::Pixel p = sheet.at(c.mirrored ? 15 - x : x, c.frame * 16 + y); p.a) paper.image.set(40 + x, 26 + y, p);
    g.reset();
    g.clear({0, 0, 99 / 255.f, 1});
    sprite.draw(g, 100, 50, 60, 20, c.facing, c.phase, c.flip);
    EXPECT_EQ(host::difference(paper.image, g.capture()), "");
    g.present();
  }
}

TEST_F(Screen, SheetsTakeTheColoursOfTheirPalette) {
  host::ImageData greys(16, 16);
  for (int x = 0; x < 16; ++x) greys.set(x, 0, {uint8_t(x * 17), 0, 0, uint8_t(x == 3 ? 0 : 255)});
  Palette colors{{{1, 1, 1}, {2, 2, 2}, {3, 3, 3}, {4, 4, 4}}};
  std::string shades;
  for (int x = 0; x < 16; ++x) shades += std::to_string(recolored(greys, colors).at(x, 0).g);
  // Bright red takes the first colour and dark red the fourth: x = 2 (34) still gives 4, x = 4
  // (68) gives 3, x = 8 (136) gives 2 and x = 13 (221) gives 1. The clear pixel at x = 3 is not
  // coloured and keeps its green of 0.
  EXPECT_EQ(shades, "4440333322222111");

  played.bench.cache.files["s.png"] = greys.encodePng();
  Assets assets(played.bench.services(), &g);
  ObjectSheets sheets(assets);
  auto sheet = sheets.obpImage("s.png", colors);
  // Path and palette together name an image, which is shared until the colours are flushed. A path
  // without a file gives null.
  EXPECT_TRUE(sheet && sheet == sheets.obpImage("s.png", colors));
  EXPECT_NE(sheet, sheets.obpImage("s.png", PaletteFX::GRAYS));
  EXPECT_FALSE(sheets.obpImage("missing.png", colors));
  played.bench.caches.flush(core::Caches::Reason::Colours);
  EXPECT_NE(sheet, sheets.obpImage("s.png", colors));
}

TEST_F(Screen, AWorkerColoursTileSheetsAheadOfTime) {
  host::ImageData sheet(128, 16);
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 128; ++x) sheet.set(x, y, {uint8_t((x / 2 + y) % 4 * 85), 0, 0, 255});
  played.bench.cache.files["t.png"] = sheet.encodePng();
  game.data->set("tilesets", table({{"T", table({{"image", "t.png"},
                                                 {"blocks", list({list({0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15})})},
                                                 {"collision", list({list({0, 7, 0x14, 0x29})})}})}}));
  // Declared before the prefetch and therefore destroyed after it, since the services hold only
  // its address.
  core::SessionLifecycle lifecycle;
  game.services.lifecycle = &lifecycle;
  AtlasPrefetch atlases(game, game.dataset["tilesets"],
                        [&](const std::string& tileset) { return std::optional(renderer.palettes.tileColors(*game.data, tileset)); });
  for (const char* tileset : {"U", "T"}) atlases.prefetch(tileset);  // there is no U
  std::optional<host::ImageData> made;
  // The colouring runs beside the test, so the loop has to wait for it: an update about every
  // millisecond, and a request at i = 99, 199 and so on. After 2000 passes, at least two seconds,
  // it gives up and the assertion below fails.
  for (int i = 0; i < 2000 && !made; ++i) {
    atlases.update();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    if (i % 100 == 99) made = atlases.take("T");
  }
  ASSERT_TRUE(made);
  EXPECT_EQ(host::difference(colorTiles(sheet, renderer.palettes.tileColors(*game.data, "T")), *made), "");
  EXPECT_FALSE(atlases.take("T")) << "whoever has it keeps it";
  EXPECT_FALSE(atlases.take("U"));
  lifecycle.endProcess();
}

TEST_F(Screen, StatusBoxTilesAndBars) {
  host::ImageData hud(128, 8);
  for (int x = 0; x < 128; ++x) hud.set(x, x % 8, {uint8_t(x), 85, 85, 255});
  played.bench.cache.files["hud.png"] = hud.encodePng();
  game.data->get("font").table()->set("hud", table({{"image", "hud.png"}, {"first", 0x6E}}));
  // A bar is 48 px long unless length says otherwise: 50 of 100 fills 24, and 1 of 2 on 11 tiles
  // fills 88 / 2 = 44. The last HP still shows one pixel, though 48 / 999 rounds to none. shownPx
  // goes before the HP, 12 despite full health.
  const struct {
    HudTiles::Bar bar;
    int filled;  // px
  } cases[] = {{{.hp = 50, .maxHP = 100, .grayFill = true}, 24}, {{.hp = 1, .maxHP = 999, .grayFill = true}, 1},
               {{.hp = 0, .maxHP = 9, .grayFill = true}, 0},     {{.hp = 9, .maxHP = 9, .shownPx = 12, .grayFill = true}, 12},
               {{.hp = 9, .maxHP = 9, .grayFill = true}, 48},    {{.hp = 1, .maxHP = 2, .grayFill = true, .length = 11}, 44}};
  HudTiles& tiles = Theme::of(game).hud;
  tiles.load(*game.data);
  g.reset();
  g.clear({1, 1, 1, 1});
  g.setColor({0, 0, 0});
  // The sheet starts with code 0x6E, so 0x73 is tile 5 and begins at x = 5 * 8 = 40, the same
  // column as on the paper. It must keep its own colours although black is set.
  tiles.tile(0x73, 40, 120);
  int row = 0;
  for (const auto& c : cases) tiles.drawHPBar(1, row++, c.bar);
  host::ImageData drawn = keep("bars");
  for (int i = 0; i < 8; ++i) EXPECT_EQ(drawn.at(40 + i, 120 + i), hud.at(40 + i, i));
  for (row = 0; row < int(std::size(cases)); ++row) {
    int filled = 0;
    for (int x = 0; x < 160; ++x) filled += drawn.at(x, row * 8 + 3) == host::Pixel{85, 85, 85, 255};
    EXPECT_EQ(filled, cases[row].filled) << "bar " << row;
  }
}

TEST(LevelDisplay, OnlyAnExactNoHidesALevel) {
  Played played;
  EXPECT_TRUE(LevelDisplay::visible({}, "battle.enemy", *played.game));
  // The hook refers to this variable, so a new value below changes its answer without wrapping
  // again.
  Value answer = false;
  played.bench.runtime.wrap(
      events::Hook::KivvetLevelVisible,
      [&](events::Next next, Args a) { return argument(a, 1) == "battle.enemy" ? Results(answer) : next(a); }, "mod");
  EXPECT_FALSE(LevelDisplay::visible({}, "battle.enemy", *played.game));
  EXPECT_TRUE(LevelDisplay::visible({}, "battle.player", *played.game));
  answer = 0;
  EXPECT_TRUE(LevelDisplay::visible({}, "battle.enemy", *played.game));
}

}  // namespace
}  // namespace render
