// Compares screenshots with approved pictures. `./dev test --accept launcher` replaces them with the current ones.
#include <unistd.h>

#include <cstdlib>

#include "host/window.hpp"
#include "launcher/launcher_fixture.hpp"

namespace launcher {
namespace {

struct Scene {
  const char* name;
  int width, height;
  // A width of 0 means that the scene keeps the pane's usual safe area.
  host::Rect safe;
};

class Pictures : public testing::TestWithParam<Scene> {};

// Compares the mean colours of small blocks, as drivers render edges and letters slightly differently.
double difference(const host::ImageData& a, const host::ImageData& b) {
  // Pictures of different sizes get the highest possible value, far above the limit of 12.
  if (a.width() != b.width() || a.height() != b.height()) return 255;
  // Only whole blocks are compared. A picture 390 wide has 97 of them, so its last two columns are
  // left out.
  static constexpr int BLOCK = 4;
  double most = 0;
  for (int y = 0; y + BLOCK <= a.height(); y += BLOCK)
    for (int x = 0; x + BLOCK <= a.width(); x += BLOCK) {
      std::array<int, 3> sum{};
      for (int i = 0; i < BLOCK * BLOCK; ++i) {
        host::Pixel p = a.at(x + i % BLOCK, y + i / BLOCK), q = b.at(x + i % BLOCK, y + i / BLOCK);
        // The differences keep their sign, so a pixel that is 30 too bright cancels one in the
        // same block that is 30 too dark.
        sum[0] += p.r - q.r;
        sum[1] += p.g - q.g;
        sum[2] += p.b - q.b;
      }
      // The worst channel of the worst block decides, so a small but clear change is not averaged
      // away. One pixel off by 160 gives 160 / 16 = 10 and passes; off by 192 it gives 12 and
      // fails.
      for (int channel : sum) most = std::max(most, std::abs(channel) / double(BLOCK * BLOCK));
    }
  return most;
}

}  // namespace

TEST_P(Pictures, Shelf) {
  const Scene& scene = GetParam();
  setenv("TZ", "UTC", 1);  // saves show their time
  tzset();
  auto window = host::Window::open("launcher", {.width = scene.width, .height = scene.height}, host::Window::Driver::Offscreen);
  ASSERT_TRUE(window) << window.error();
  Home home;
  home.pane.width = scene.width;
  home.pane.height = scene.height;
  if (scene.safe.w > 0) home.pane.safe = scene.safe;
  home.graphics = (*window)->graphics();
  ASSERT_TRUE(home.graphics);
  home.ready("tobrin", "Practice 1");
  home.ready("semmet");
  home.known("vessik");
  home.ready("ostrel");
  home.bench.persistence.modified = home.bench.clock.date;
  save::Scope scope = home.saves.edition("semmet");
  home.save(scope, "Ana", 3, 43500);
  home.save(scope, "Long way round", 8, 173400);
  home.saves.createSlot(scope);
  home.saves.setActiveSlot(scope, "slot1");
  home.saves.saveOptions(*table({{"lastVersion", "semmet"}}));
  home.open();
  home.settle();

  std::string path = "tests/launcher/pictures/" + std::string(scene.name) + ".png";
  // The process id keeps runs at the same time from overwriting each other's picture.
  std::string drawn = testing::TempDir() + "tarnwick-" + scene.name + "-" + std::to_string(getpid()) + ".png";
  // Has to be set before the drawing, and the file is read only after the frame has been
  // presented.
  home.launcher->capturePath = drawn;
  home.graphics->clear({0, 0, 0, 1});
  home.launcher->draw();
  home.graphics->present();
  std::string today = host::NativeFiles::read(drawn).value();
  // When accepting, the approved picture is written first, so the comparison below reads back the
  // one just drawn.
  if (host::system().env("TARNWICK_ACCEPT")) {
    ASSERT_TRUE(host::NativeFiles::write(path, today));
  }
  auto expected = host::ImageData::decode(host::NativeFiles::read(path).value_or(""));
  ASSERT_TRUE(expected) << path;
  EXPECT_LT(difference(*expected, host::ImageData::decode(today).value()), 12) << "compare " << drawn << " with " << path;
  // After a failure the drawn picture stays, as the message asks to compare the two.
  if (!HasFailure()) (void)host::NativeFiles::remove(drawn);
}

// The upright scene has a safe area that leaves 47 pixels free at the top and 844 - 47 - 763 = 34
// at the bottom.
INSTANTIATE_TEST_SUITE_P(Layouts, Pictures,
                         testing::Values(Scene{"wide", 1024, 768, {}}, Scene{"small", 480, 360, {}}, Scene{"low", 900, 480, {}},
                                         Scene{"upright", 390, 844, {0, 47, 390, 763}}),
                         [](const auto& info) { return info.param.name; });

}  // namespace launcher
