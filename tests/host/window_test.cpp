// The window, and what outlives it.
#include <SDL.h>

#include <cstdlib>

#include "graphics_fixture.hpp"

#ifdef __SANITIZE_ADDRESS__
// Declared by hand; the function itself comes with the address sanitizer, so it exists only in
// such builds.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t), void (*)(const volatile void*));
#endif

namespace host {
namespace {

// The expectation reports a failure but does not end the test, so the caller gets null then.
std::unique_ptr<Window> openWindow(WindowMode mode = {.width = 64, .height = 48}) {
  auto window = Window::open("tests", mode, Window::Driver::Offscreen);
  EXPECT_TRUE(window) << window.error();
  return window ? std::move(*window) : nullptr;
}

}  // namespace

TEST(Window, TakesANewSizeWithoutLosingPictures) {
  auto window = openWindow();
  Graphics& g = *window->graphics();
  ImageData data = chart(16, 12);
  Ref<Image> image = g.newImage(data);
  // First larger both ways, then narrower than at the start but taller.
  for (auto [width, height] : {std::pair{100, 70}, {33, 90}}) {
    WindowMode mode = window->mode();
    mode.width = width;
    mode.height = height;
    g.clear({1, 0, 0, 1});
    EXPECT_TRUE(window->setMode(mode));
    EXPECT_EQ(window->size(), std::pair(width, height));
    EXPECT_EQ(window->pixelSize(), std::pair(width, height));
    EXPECT_EQ(window->mode().width, width);
    // Blue all over with the picture in the lower right corner, at (84, 58) for 100 × 70 and (17,
    // 78) for 33 × 90. It was made before the change of size, and none of the red from before may
    // show.
    ImageData expected(width, height, {0, 0, 255, 255});
    expected.paste(data, width - 16, height - 12, 0, 0, 16, 12);
    g.clear({0, 0, 1, 1});
    g.draw(image, float(width - 16), float(height - 12));
    EXPECT_EQ(difference(expected, g.capture()), "");
    g.present();
  }
  EXPECT_FALSE(window->vblankWait());
  EXPECT_EQ(window->videoDriver(), "offscreen");
  EXPECT_FALSE(window->hasFocus()) << "unknown";
}

TEST(Window, BecomesSmallerThanItsEarlierMinimum) {
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");  // minds the minimum as a desktop does; the other driver makes a new window
  WindowMode mode{.width = 480, .height = 360, .minWidth = 480, .minHeight = 360};
  auto window = Window::open("tests", mode, Window::Driver::Any);
  SDL_ResetHint(SDL_HINT_VIDEODRIVER);
  ASSERT_TRUE(window);
  // The new size lies below the old minimum of 480 × 360, so the window gets there only if the
  // minimum is lowered as well.
  mode.width = mode.minWidth = 160;
  mode.height = mode.minHeight = 144;
  EXPECT_TRUE((*window)->setMode(mode));
  EXPECT_EQ((*window)->size(), std::pair(160, 144));
}

TEST(Window, GrowsIntoTheRoomThatThereIs) {
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");  // its display has 1024 × 768
  auto window = Window::open("tests", {.width = 300, .height = 200, .x = 700, .y = 60}, Window::Driver::Any);
  SDL_ResetHint(SDL_HINT_VIDEODRIVER);
  ASSERT_TRUE(window);
  WindowMode mode = (*window)->mode();
  mode.width = 900;
  mode.height = 700;
  EXPECT_TRUE((*window)->setMode(mode));
  // From 700 a width of 900 would end at 1600, so the window moves left to 1024 - 900 = 124.
  // Downwards 60 + 700 = 760 still fits into 768, and y stays.
  EXPECT_EQ(std::pair((*window)->mode().x, (*window)->mode().y), std::pair(std::optional(124), std::optional(60)));
}

TEST(Window, LeavesWhatOutlivesItHarmless) {
  auto window = openWindow();
  Graphics* g = window->graphics();
  Ref<Image> image = g->newImage(chart(4, 4));
  Ref<Canvas> canvas = g->newCanvas({.width = 4, .height = 4});
  Ref<Shader> shader = *g->newShader("uniform float k; vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) { return vec4(k); }");
  Ref<Font> font = *Font::make({}, {});
  auto batch = make<SpriteBatch>(image, 1);
  batch->add({0, 0, 4, 4}, 0, 0);
  g->setFont(font);
  g->print("a", 0, 0);
  g->draw(batch);
  // Closing ends the drawing but keeps the window object, so `g` still points to something: its
  // calls do nothing from here on.
  window->close();
  EXPECT_FALSE(window->isOpen());
  EXPECT_FALSE(window->graphics());
  EXPECT_FALSE(g->active());
  g->draw(image, 0, 0);  // a caller kept the pointer
  g->print("a", 0, 0);
  g->rectangle(true, {0, 0, 5, 5});
  EXPECT_FALSE(g->newImage(chart(4, 4)));
  g->present();
  EXPECT_FALSE(image->alive());
  image->setFilter(Filter::Linear);
  EXPECT_TRUE(canvas->read().pixels().empty());

  // The old window is destroyed here and its graphics with it, so `g` must be fetched again before
  // its next use.
  window = openWindow();
  g = window->graphics();
  g->clear({0, 0, 0, 1});
  // The picture and the batch belong to the closed window. Drawing them in another must leave it
  // black.
  g->draw(image, 0, 0);
  g->draw(batch);
  EXPECT_EQ(difference(ImageData(64, 48, {0, 0, 0, 255}), g->capture()), "");
  g->setShader(shader);
  shader->send("k", {1});
  g->rectangle(true, {0, 0, 5, 5});
  EXPECT_EQ(g->capture().at(4, 4), (Pixel{255, 255, 255, 255})) << "drawn plain";
  g->setShader({});
  g->setFont(font);  // a font draws in any window
  g->clear({0, 0, 0, 1});
  g->print("a", 0, 0);
  EXPECT_NE(difference(ImageData(64, 48, {0, 0, 0, 255}), g->capture()), "");
  // The window goes before the picture, the shader and the others, which are released at the end
  // of the test and must cope without it.
  window.reset();
}

TEST(Window, OpensWithoutDrawingWhereThereIsNone) {
  // Needed only while opening. With this driver there is a window but no graphics, and its sizes
  // must work all the same.
  setenv("SDL_VIDEODRIVER", "dummy", 1);
  auto window = Window::open("tests", {.width = 64, .height = 48}, Window::Driver::Any);
  unsetenv("SDL_VIDEODRIVER");
  ASSERT_TRUE(window) << window.error();
  EXPECT_FALSE((*window)->graphics());
  EXPECT_EQ((*window)->size(), std::pair(64, 48));
  EXPECT_TRUE((*window)->setMode({.width = 80, .height = 48}));
  EXPECT_EQ((*window)->pixelSize(), std::pair(80, 48));
}

#ifdef __SANITIZE_ADDRESS__
static size_t allocations = 0;
// The hook below runs for each thread that allocates, and elsewhere this stays false, so it adds 0
// there.
static thread_local bool counting = false;  // a graphics driver has threads of its own

TEST(Window, ASteadyFrameAllocatesNothing) {
  auto window = openWindow();
  Graphics& g = *window->graphics();
  Ref<Image> image = g.newImage(chart(16, 12));
  Ref<Canvas> canvas = g.newCanvas({.width = 64, .height = 48});
  auto shader = g.newShader("uniform vec4 k; vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) { return k; }");
  auto batch = make<SpriteBatch>(image, 1);
  g.setSubmitting(false);  // the driver's own are not ours
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { allocations += counting; }, [](const volatile void*) {});
  // The first three frames let buffers grow to the size they need, and only the fourth is counted.
  // So a frame must do the same work each time.
  for (int frame = 0; frame < 4; ++frame) {
    counting = frame == 3;
    g.setTarget(canvas);
    for (int i = 0; i < 3000; ++i) g.draw(image, {float(i % 8), 0, 8, 8}, float(i % 64), 5);
    {
      // Puts the target and the shader back at the end of the block, so the polygon and the text
      // go to the canvas again.
      SavedAll saved(g);
      g.setShader(*shader);
      (*shader)->send("k", {float(frame), 0, 0, 1});
      g.ellipse(true, 9, 9, 9, 9);
      g.setTarget({});
      g.rectangle(false, {1, 1, 30, 30}, 4);
    }
    g.polygon(true, std::array<float, 8>{0, 0, 9, 0, 3, 3, 0, 9});
    g.printf("some words that need two lines", 0, 0, 90, Align::Center);
    // Made for one piece, the batch grows to 50 in the first frame. Clearing has to keep that
    // room, or the counted frame would allocate.
    batch->clear();
    for (int i = 0; i < 50; ++i) batch->add({0, 0, 4, 4}, 0, 0);
    g.draw(batch);
    g.present();
    // Off before the expectation, whose own allocations are not part of a frame.
    counting = false;
  }
  EXPECT_EQ(allocations, 0u);
}
#endif

}  // namespace host
