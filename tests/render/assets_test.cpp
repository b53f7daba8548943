/*
 * Checks how pictures are found, remembered and let go, and that drawing on a pixel canvas is
 * independent of the graphics state around it. The files are in memory, and each is a single shade
 * of grey, so one pixel tells which file was used.
 */
#include "font_fixture.hpp"
#include "render/pixel_canvas.hpp"

namespace render {
namespace {

std::string png(uint8_t shade) { return host::ImageData(8, 8, {shade, shade, shade, 255}).encodePng(); }

TEST_F(Screen, AssetsComeFromModsThenTheEditionUntilAFlush) {
  auto& files = played.bench.cache.files;
  Assets assets(played.bench.services(), &g);
  // -1 stands for no picture, which no real shade can be.
  auto shade = [&](const char* path) {
    auto picture = assets.imageData(path);
    return picture ? int(picture->at(0, 0).r) : -1;
  };
  files["assets/generated/a.png"] = png(10);
  files["save/mod-derived/m/a.png"] = png(20);
  files["broken.png"] = "no picture";
  EXPECT_EQ(shade("assets/generated/a.png"), 10);
  EXPECT_EQ(assets.resolve("assets/generated/a.png"), "assets/generated/a.png");
  Ref<host::Image> image = assets.image("assets/generated/a.png");
  ASSERT_TRUE(image);
  // The same object again, not merely an equal picture.
  EXPECT_EQ(assets.image("assets/generated/a.png"), image);

  EXPECT_FALSE(assets.exists("b.png"));
  EXPECT_FALSE(assets.image("b.png"));
  EXPECT_TRUE(assets.exists("broken.png"));
  EXPECT_FALSE(assets.image("broken.png"));
  files["b.png"] = png(30);
  EXPECT_FALSE(assets.exists("b.png")) << "a failure is remembered";
  // New colours leave remembered failures alone; only the reload below makes the file that was
  // added meanwhile visible.
  played.bench.caches.flush(core::Caches::Reason::Colours);
  EXPECT_FALSE(assets.exists("b.png"));
  played.bench.caches.flush(core::Caches::Reason::Reload);
  EXPECT_EQ(shade("b.png"), 30);
  EXPECT_TRUE(image->alive()) << "whoever holds a picture goes on drawing it";

  image = assets.image("assets/generated/a.png");
  // Unlike a flush, the end of a session frees the picture even while it is held here.
  played.bench.caches.releaseSession();
  EXPECT_FALSE(image->alive());
}

TEST_F(Screen, APixelCanvasIgnoresWhatWasInForce) {
  PixelCanvas canvas(&g, 16, 8);
  ASSERT_TRUE(canvas);
  g.reset();
  g.translate(5, 5);
  g.scale(3, 3);
  g.setScissor(host::Rect{0, 0, 1, 1});
  g.setColor({1, 0, 0});
  {
    // Lasts to the closing brace; then the red and the earlier target are back.
    auto drawing = canvas.draw();
    g.rectangle(true, {2, 1, 3, 4});
  }
  EXPECT_EQ(g.color(), (host::Color{1, 0, 0}));
  EXPECT_FALSE(g.target());
  // White pixels exactly where the rectangle was asked for: not moved, enlarged, cut off or red.
  host::ImageData expected(16, 8);
  for (int y = 1; y < 5; ++y)
    for (int x = 2; x < 5; ++x) expected.set(x, y, {255, 255, 255, 255});
  EXPECT_EQ(host::difference(expected, canvas.surface->read()), "");
  g.reset();
  EXPECT_FALSE(PixelCanvas(nullptr, 16, 8));
}

}  // namespace
}  // namespace render
