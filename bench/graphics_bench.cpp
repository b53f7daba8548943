// Frames through the software renderer, and the host's own share of them.
#include <benchmark/benchmark.h>

#include "host/window.hpp"

namespace host {
namespace {

// Draws the same ten thousand sprites one by one or as a batch, and also panels with text, to tell
// the host's work from that of the renderer. Scene opens the offscreen window, makes the sheet and
// works out each sprite's place. The host-only runs switch submitting off; the others call
// capture() so that the drawing itself is counted.
constexpr int SPRITES = 10'000;

struct Scene {
  explicit Scene(benchmark::State& state) : width(int(state.range(0))), height(int(state.range(1))) {
    auto opened = Window::open("bench", {.width = width, .height = height, .swapInterval = 0}, Window::Driver::Offscreen);
    // On failure g stays null and the run is marked as skipped. The timed loop is then not
    // entered, but code outside it that uses g has to check it first.
    if (!opened || !(*opened)->graphics()) {
      state.SkipWithError("no graphics");
      return;
    }
    window = std::move(*opened);
    g = window->graphics();
    ImageData sheet(256, 256);
    // Red holds the column and green the row, and each fifth pixel is transparent. Pixel 515 is
    // column 3 of row 2, and as 515 % 5 is 0 its alpha is 0.
    for (int i = 0; i < 256 * 256; ++i) sheet.pixels()[i] = {uint8_t(i), uint8_t(i >> 8), 99, uint8_t(i % 5 ? 255 : 0)};
    image = g->newImage(sheet);
  }
  // Cuts the sheet into 16 by 16 cells: sprite 18 gets the one at (32, 16). After 256 sprites the
  // cells repeat.
  Quad part(int i) const { return {float(i % 16 * 16), float(i / 16 % 16 * 16), 16, 16}; }
  float x(int i, int frame) const { return float((i * 37 + frame) % width); }
  float y(int i) const { return float(i * 91 % height); }
  void frame(int number) {
    g->clear({0, 0, 0, 1});
    for (int i = 0; i < SPRITES; ++i) g->draw(image, part(i), x(i, number), y(i));
  }

  int width, height;
  std::unique_ptr<Window> window;
  Graphics* g = nullptr;
  Ref<Image> image;
};

void tenThousandSprites(benchmark::State& state) {
  Scene scene(state);
  int frame = 0;
  for (auto _ : state) {
    scene.frame(++frame);
    benchmark::DoNotOptimize(scene.g->capture());  // waits until all is drawn
    scene.g->present();
  }
}

void tenThousandSpritesHostOnly(benchmark::State& state) {
  Scene scene(state);
  if (!scene.g) return;
  scene.g->setSubmitting(false);
  int frame = 0;
  for (auto _ : state) {
    scene.frame(++frame);
    scene.g->present();
  }
}

void tenThousandBatched(benchmark::State& state) {
  Scene scene(state);
  if (!scene.g) return;
  // Filled once, outside the timing, with the places of frame 0, so the loop pays only for drawing
  // the finished batch.
  auto batch = make<SpriteBatch>(scene.image, SPRITES);
  for (int i = 0; i < SPRITES; ++i) batch->add(scene.part(i), scene.x(i, 0), scene.y(i));
  for (auto _ : state) {
    scene.g->clear({0, 0, 0, 1});
    scene.g->draw(batch);
    benchmark::DoNotOptimize(scene.g->capture());
    scene.g->present();
  }
}

// What a frame of the launcher costs: panels with round corners and some two thousand letters.
void panelsAndTextHostOnly(benchmark::State& state) {
  Scene scene(state);
  if (!scene.g) return;
  Graphics& g = *scene.g;
  g.setSubmitting(false);
  for (auto _ : state) {
    for (int i = 0; i < 40; ++i) {
      // Ends with each panel, so that the shifts do not add up from one panel to the next.
      SavedAll saved(g);
      g.translate(float(i * 20), float(i * 15));
      g.setColor({.2f, .2f, .3f, 1});
      g.rectangle(true, {0, 0, 200, 60}, 8);
      g.setColor({});
      g.printf("Some words for a panel, about fifty letters of text", 8, 8, 184);
    }
    g.present();
  }
}

// The pairs arrive as range(0) and range(1), which Scene takes as width and height.
void sizes(benchmark::internal::Benchmark* bench) { bench->Args({320, 288})->Args({1024, 768})->Unit(benchmark::kMicrosecond); }
BENCHMARK(tenThousandSprites)->Apply(sizes);
BENCHMARK(tenThousandBatched)->Apply(sizes);
BENCHMARK(tenThousandSpritesHostOnly)->Args({1024, 768})->Unit(benchmark::kMicrosecond);
BENCHMARK(panelsAndTextHostOnly)->Args({1024, 768})->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace host
