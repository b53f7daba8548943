/*
 * Tests how a round watch face is turned into a game controller: where the picture goes, which
 * language the hints use, and how taps, strokes, two fingers and the crown become buttons. Wrist
 * ties the parts together. Its play() builds Watch, WatchText and WatchGestures in that order,
 * touches then go into the gestures, and step() reads from the bench's input what the game would
 * see. Time is the bench's clock, moved by hand, so holds and timeouts take no real waiting.
 * Variables and the graphics pointer have to be set before the objects that receive them are
 * built.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>

#include "host/system_scripted.hpp"
#include "host/window.hpp"
#include "practice/memory_files.hpp"
#include "save/mod_settings.hpp"
#include "save/save_data.hpp"
#include "tests_support.hpp"
#include "touch/watch_gestures.hpp"

namespace touch {
namespace {

struct Glass : core::FrameWindow {  // the round window of a watch
  int width = 200, height = 200;
  // Empty means that the system does not tell the size of its display, and Watch has to make do
  // with the window.
  std::optional<std::pair<int, int>> desktop;
  std::optional<host::WindowMode> mode() override { return host::WindowMode{.width = width, .height = height}; }
  std::pair<int, int> pixelSize() override { return {width, height}; }
  std::optional<std::pair<int, int>> desktopSize() override { return desktop; }
};

// A face whose middle is 100, 100 and whose radius is 100: every distance is a percentage.
struct Wrist {
  // Has to stand above game, whose initializer calls bench.services(). Members are destroyed from
  // the bottom up, so gestures go before the text and the watch they were built from.
  tests::Bench bench;
  import::MemoryFiles files;
  Glass glass;
  host::ScriptedSystem system;
  std::optional<Watch> watch;
  std::optional<WatchText> text;
  std::optional<WatchGestures> gestures;
  Ref<core::Game> game = make<core::Game>(bench.services());
  host::Graphics* graphics = nullptr;
  // Read through the lambda given to init(), so a test can switch it after play(). While it is
  // true, two fingers run and the crown is left to the map.
  bool free = false;
  int drawers = 0;

  Wrist() {
    system.variables["VASTREL_WATCH"] = "1";
    system.vibrates = true;
  }
  // A second call replaces the Watch, so it must not follow play(), which built text and gestures
  // on the first one.
  Watch& open() { return watch.emplace(system, files, bench.clock, glass); }
  WatchGestures& play() {
    open();
    text.emplace(*watch, system, files);
    gestures.emplace(*watch, *text, WatchGestures::Links{*bench.input, bench.clock, system, files, glass, graphics});
    gestures->init(game.get(), {}, [this] { return free; });
    gestures->openDrawer = [this] {
      ++drawers;
      gestures->reset();
    };
    bench.clock.time = 100;
    return *gestures;
  }
  // Needs play() first. The clock moves before tick(), so the gestures see the whole span at once,
  // and a limit inside it counts as passed.
  void wait(double seconds) {
    bench.clock.time += seconds;
    gestures->tick();
  }
  // What the next step of the game sees: "right!" was pressed for it, "right" is held.
  std::string step() {
    bench.input->step();
    std::string seen;
    // The order of this list, not that of the presses, decides the order in the string: "right!
    // b!" could have been pressed either way round.
    for (const char* button : {"up", "down", "left", "right", "a", "b", "start", "select", "l", "r"})
      if (bench.input->isDown(button) || bench.input->wasPressed(button))
        seen += (seen.empty() ? "" : " ") + std::string(button) + (bench.input->wasPressed(button) ? "!" : "");
    return seen;
  }
  void tap(double x, double y, int id = 1) {
    gestures->touchpressed(id, x, y);
    gestures->touchreleased(id, x, y);
  }
};

TEST(Watch, IsOneByItsPackageOrWhenToldSo) {
  // The variable outranks the package: "1" is enough without the flag file, and "0" switches the
  // watch off in spite of it. Another word such as "yes" does not count as being told so.
  for (auto [said, flag, active] : {std::tuple("1", false, true), {"0", true, false}, {"", true, true}, {"yes", false, false}}) {
    Wrist wrist;
    wrist.system.variables["VASTREL_WATCH"] = said;
    if (flag) wrist.files.files["wearos.flag"] = "";
    EXPECT_EQ(wrist.open().active, active) << said << flag;
  }
}

TEST(Watch, PutsPicturesIntoTheCircle) {
  Wrist wrist;
  Watch& watch = wrist.open();
  struct Case {
    int display, wide, small;  // px across; the picture's width in 240×160 and 160×144
  };
  // A picture of 240×160 with its corners exactly on a circle of 384 would be 384 / 288.44 × 240 =
  // 319 wide. The expected 335 is about 5 percent more, so the corners are cut a little in favour
  // of size. Widths come out as whole pixels, hence the division back to a scale.
  for (auto [display, wide, small] : {Case{384, 335, 299}, {454, 396, 354}, {480, 419, 374}}) {
    EXPECT_NEAR(*watch.uiScale(display, display, 240, 160), wide / 240.0, 1e-9);
    EXPECT_NEAR(*watch.uiScale(display, display, 160, 144), small / 160.0, 1e-9);
  }
  // The scale of the world is a whole number and at least 1, even for 0 and nan. The steps at 300
  // and 500 match display / 200 rounded to the nearest: 299 gives 1.495 and so 1, 300 gives 1.5
  // and so 2.
  for (auto [display, scale] : {std::pair(0.0, 1), {std::nan(""), 1}, {299, 1}, {300, 2}, {499, 2}, {500, 3}})
    EXPECT_EQ(watch.worldScale(display, display), scale) << display;
  watch.config.circle = false;
  EXPECT_FALSE(watch.uiScale(480, 480, 240, 160));
}

TEST(Watch, FindsTheScreenInAWindowThatIsWider) {
  using host::Rect;
  const std::string path = std::filesystem::temp_directory_path() / ("tarnwick-watch-" + std::to_string(getpid()));
  Wrist wrist;
  wrist.glass.width = 480;
  wrist.glass.height = 384;
  wrist.system.variables["VASTREL_VIEWPORT_FILE"] = path;
  (void)host::NativeFiles::remove(path);
  Watch& watch = wrist.open();
  // With no other word the square is centred in the window: (480 - 384) / 2 = 48. Once the desktop
  // is known to be 384 wide, the window is taken to start at its left edge.
  EXPECT_EQ(watch.screenRect(), (Rect{48, 0, 384, 384}));
  wrist.glass.desktop = {384, 384};
  EXPECT_EQ(watch.screenRect(), (Rect{0, 0, 384, 384}));
  auto told = [&](const char* line) {
    EXPECT_TRUE(host::NativeFiles::write(path, line));
    // Time has to pass between writing the file and asking again, or an answer from before could
    // still stand.
    wrist.bench.clock.time += 1;
    return watch.screenRect();
  };
  // The line holds the window's place and size, then the size of the display. A window that starts
  // at -48 has the display's left edge at its own 48. The second line is ignored, and a line that
  // cannot be used leaves the last good one in force.
  EXPECT_EQ(told("-48,0,480,384,384,384\n1,1,1,1,1,1"), (Rect{48, 0, 384, 384}));
  EXPECT_EQ(told("0,0,0,384,384,384"), (Rect{48, 0, 384, 384})) << "nonsense changes nothing";
  EXPECT_EQ(told("0,0,99999999999,384,384,384"), (Rect{48, 0, 384, 384}));
  EXPECT_EQ(told("0,0,480,384,384"), (Rect{48, 0, 384, 384}));
  EXPECT_EQ(told("0,0,480,384,384,384"), (Rect{0, 0, 384, 384}));
  EXPECT_EQ(told("900,0,480,384,384,384"), (Rect{0, 0, 384, 384})) << "off the display: as without a word";
  (void)host::NativeFiles::remove(path);
  wrist.bench.clock.time += 1;
  // The file is gone by now, but what it said last is kept.
  EXPECT_EQ(watch.hostViewport()->sx, 900);
}

TEST(WatchText, SpeaksTheLanguageOfTheWatch) {
  struct Case {
    const char *option, *locale, *all, *lang, *spoken;
  };
  // The option wins if the language is supported; "ja" is not, so the locale of the watch decides.
  // LC_ALL comes before LANG, and its "C" means English even though LANG asks for French. A null
  // leaves the variable unset.
  for (auto [option, locale, all, lang, spoken] : {Case{"auto", "pt-BR", nullptr, nullptr, "pt"},
                                                   {"de", "pt-BR", nullptr, nullptr, "de"},
                                                   {"ja", "pt-BR", nullptr, nullptr, "pt"},
                                                   {"auto", nullptr, nullptr, "fr_CA.UTF-8", "fr"},
                                                   {"auto", nullptr, "C", "fr_CA.UTF-8", "en"},
                                                   {"auto", "", nullptr, "fr_CA", "en"},
                                                   {"auto", nullptr, nullptr, nullptr, "en"}}) {
    Wrist wrist;
    for (auto [name, value] : {std::pair("VASTREL_LOCALE", locale), {"LC_ALL", all}, {"LANG", lang}})
      if (value) wrist.system.variables[name] = value;
    wrist.open().config.language = option;
    EXPECT_EQ(WatchText(*wrist.watch, wrist.system, wrist.files).lang, spoken);
  }
  for (const WatchLine& line : watchLines())
    for (std::string_view text : line.texts) EXPECT_FALSE(text.empty()) << line.key;
}

TEST(WatchText, FitsItsLinesIntoTheFace) {
  Wrist wrist;
  wrist.open();
  for (std::string_view language : WatchText::SUPPORTED) {
    wrist.watch->config.language = language;
    WatchText text(*wrist.watch, wrist.system, wrist.files);
    for (double radius : {150, 240}) {  // of the smallest and of a usual watch
      auto [font, tops] = text.fitCircle(text.hintLines(), radius, radius * 0.16);
      EXPECT_EQ(tops.size(), 9u);
      // An empty layout is how circleLayout says that the lines do not fit, so the font that
      // fitCircle chose is laid out once more to check it.
      EXPECT_FALSE(WatchText::circleLayout(*font, text.hintLines(), radius).empty()) << language << " overflows a face of " << radius;
    }
  }
  WatchText text(*wrist.watch, wrist.system, wrist.files);
  const std::string_view one[] = {"A"};
  const Ref<host::Font> font = text.font(21.6);
  // Sizes are rounded before the font is looked up, so 21.6 and 22 share one.
  EXPECT_EQ(font, text.font(22));
  EXPECT_NEAR(WatchText::circleLayout(*font, one, 100)[0], -0.48f * font->height(), 1e-3);
}

TEST(WatchText, SwitchesTranslationsWithTheLanguage) {
  Wrist wrist;
  wrist.system.variables["VASTREL_LOCALE"] = "pt-BR";
  wrist.files.files["mods/azul/manifest.json"] = R"({"id": "azul", "name": "Azul", "language": "pt-BR"})";
  wrist.files.files["mods/blau/manifest.json"] = R"({"id": "blau", "name": "Blau", "language": "de"})";
  wrist.files.files["mods/green/manifest.json"] = R"({"id": "green", "name": "Green"})";
  save::SaveData saves(wrist.bench.services());
  WatchText text(wrist.open(), wrist.system, wrist.files);
  text.applyTranslationMods(saves, "brakken");
  const Ref<Table> options = saves.loadOptions();
  EXPECT_EQ(save::modEnabled(*options, "azul", "brakken"), true);
  EXPECT_EQ(save::modEnabled(*options, "blau", "brakken"), false);
  // A mod that names no language is no translation, and the options must stay silent about it
  // rather than say false.
  EXPECT_EQ(save::modEnabled(*options, "green", "brakken"), std::nullopt);
  EXPECT_NE(save::modEnabled(*options, "blau", "tobrin"), false) << "other editions keep theirs";
  const int before = wrist.bench.persistence.operations;
  // A copy, so that the second call can be compared with the state before it.
  const auto files = wrist.bench.persistence.files;
  text.applyTranslationMods(saves, "brakken");
  EXPECT_EQ(wrist.bench.persistence.files, files);
  EXPECT_LE(wrist.bench.persistence.operations, before + 1) << "nothing to write";
}

// --- gestures

TEST(WatchGestures, EveryPlaceOfTheFaceIsAButton) {
  Wrist wrist;
  WatchGestures& g = wrist.play();
  struct Case {
    double x, y;
    const char* button;
  };
  // On this face the top band ends at y = 55 and the bottom one begins no later than 145. Between
  // them x = 100 already belongs to A and 99 to B. A touch outside the window still counts for the
  // band it is nearest to.
  for (auto [x, y, button] : {Case{100, 100, "a"},
                              {99, 100, "b"},
                              {100, 55, "select"},
                              {70, 55, "l"},
                              {130, 10, "r"},
                              {100, 145, "start"},
                              {100, 56, "a"},
                              {-50, 300, "start"}}) {
    wrist.tap(x, y);
    EXPECT_EQ(wrist.step(), std::string(button) + "!") << x << " " << y;
    wrist.wait(0.07);
    EXPECT_EQ(wrist.step(), "");
  }
  // Of the eight taps three were A or B, which leaves five.
  EXPECT_EQ(wrist.system.buzzes.size(), 5u) << "A and B are felt in the game alone";
  g.touchpressed(1, 100, 100);
  wrist.wait(30);
  g.touchreleased(1, 100, 100);
  EXPECT_EQ(wrist.step(), "a!") << "there is no long press";
  wrist.tap(100, 100);
  EXPECT_EQ(wrist.step(), "a!") << "a fast tap is a press of its own";
}

TEST(WatchGestures, AFingerSteersLikeAStick) {
  Wrist wrist;
  WatchGestures& g = wrist.play();
  g.touchpressed(1, 50, 100);
  g.touchmoved(1, 61, 100);
  EXPECT_EQ(wrist.step(), "");
  // A stroke has to leave the landing point by more than 11 percent of the radius before it
  // steers; 13 is enough.
  g.touchmoved(1, 63, 100);
  EXPECT_EQ(wrist.step(), "right!");
  for (double x = 70; x <= 150; x += 10) g.touchmoved(1, x, 100);
  EXPECT_EQ(wrist.step(), "right");
  g.touchpressed(2, 100, 20);
  g.touchreleased(2, 100, 20);
  EXPECT_EQ(wrist.step(), "right") << "the palm presses nothing";
  // The way is measured from where the finger last went furthest, not from where it landed: 150 to
  // 138 is a turn to the left, though 138 is still far to the right of 50.
  g.touchmoved(1, 138, 100);
  EXPECT_EQ(wrist.step(), "left!") << "a short stroke back, however far it had gone";
  g.touchmoved(1, 138, 92);
  EXPECT_EQ(wrist.step(), "up!");
  wrist.wait(1);
  g.touchreleased(1, 138, 92);
  EXPECT_EQ(wrist.step(), "");

  g.touchpressed(1, 100, 100);  // a flick lasts as long as a step
  // These 9 percent would be too short for a finger that stays down, but lifting it makes them a
  // flick.
  g.touchmoved(1, 100, 109);
  g.touchreleased(1, 100, 109);
  EXPECT_EQ(wrist.step(), "down!");
  wrist.wait(0.13);
  EXPECT_EQ(wrist.step(), "down");
  wrist.wait(0.02);
  EXPECT_EQ(wrist.step(), "");

  g.touchpressed(1, 100, 100);
  g.touchmoved(1, 100, 120);
  EXPECT_EQ(wrist.step(), "down!");
  g.reset();
  EXPECT_EQ(wrist.step(), "");
  g.touchmoved(1, 100, 180);
  g.touchreleased(1, 100, 180);
  EXPECT_EQ(wrist.step(), "") << "a finger from before is forgotten";
}

TEST(WatchGestures, TwoFingersRunSwipeAndOpenTheDrawer) {
  Wrist wrist;
  WatchGestures& g = wrist.play();
  auto land = [&] {
    g.touchpressed(1, 80, 100);
    wrist.wait(0.1);
    g.touchpressed(2, 120, 100);
  };
  auto drag = [&](double dx, double dy) {
    g.touchmoved(1, 80 + dx, 100 + dy);
    g.touchmoved(2, 120 + dx, 100 + dy);
  };
  auto lift = [&] {
    g.touchreleased(2, 120, 100);
    g.touchreleased(1, 80, 100);
    wrist.wait(0.1);
  };
  land();
  drag(-20, 0);
  EXPECT_EQ(wrist.step(), "");
  // Away from free walking a swipe counts only when a finger lifts. The lift() below then releases
  // finger 2 again, which must do nothing.
  g.touchreleased(2, 100, 100);
  EXPECT_EQ(wrist.step(), "l!");
  lift();

  wrist.free = true;
  land();
  drag(20, 2);
  EXPECT_EQ(wrist.step(), "right! b!");
  drag(2, 30);
  EXPECT_EQ(wrist.step(), "down! b");
  // Five seconds would be plenty for the drawer, but fingers that have moved no longer count as
  // resting.
  wrist.wait(5);
  EXPECT_EQ(wrist.drawers, 0);
  g.touchreleased(2, 100, 100);
  EXPECT_EQ(wrist.step(), "") << "one finger does not run";
  g.touchmoved(1, 10, 10);
  lift();
  EXPECT_EQ(wrist.step(), "");

  land();
  wrist.wait(0.5);
  EXPECT_EQ(wrist.drawers, 0);
  // Makes 0.61 seconds since the second finger landed; 0.5 was too short. Holding on for longer
  // must not open the drawer again.
  wrist.wait(0.11);
  EXPECT_EQ(wrist.drawers, 1);
  wrist.wait(3);
  lift();
  EXPECT_EQ(wrist.drawers, 1);
  EXPECT_EQ(wrist.step(), "");

  wrist.system.buzzes.clear();  // the switch for 3D is felt longer than any button
  for (int taps = 0; taps < 3; ++taps) {
    // Checked before each tap, so the buzz found after the loop can only come from the third.
    EXPECT_TRUE(wrist.system.buzzes.empty());
    land();
    lift();
  }
  EXPECT_THAT(wrist.system.buzzes, testing::ElementsAre(0.03));
}

TEST(WatchGestures, TheCrownScrollsWhereNobodyWalks) {
  Wrist wrist;
  WatchGestures& g = wrist.play();
  EXPECT_TRUE(g.wheelmoved(1).handled);
  EXPECT_EQ(wrist.step(), "up!");
  EXPECT_TRUE(g.wheelmoved(-1).handled);
  EXPECT_TRUE(g.wheelmoved(-1).handled);
  // Both turns down fall into one step and show as one press, while the up from before is still
  // held for its short moment.
  EXPECT_EQ(wrist.step(), "up down!");
  wrist.wait(0.1);
  EXPECT_EQ(wrist.step(), "");
  wrist.free = true;
  EXPECT_FALSE(g.wheelmoved(2).handled);
  EXPECT_EQ(g.wheelmoved(2).steps, -2) << "the map's zoom turns the other way";
  wrist.tap(100, 100);
  // The crown is ignored for a while after a touch: at 0.3 seconds the turn is swallowed without a
  // press, and at 0.5 it goes to the map again.
  wrist.wait(0.3);
  EXPECT_TRUE(g.wheelmoved(1).handled) << "a finger on the rim is no crown";
  EXPECT_EQ(wrist.step(), "a!");
  wrist.wait(0.2);
  EXPECT_FALSE(g.wheelmoved(1).handled);
}

// The face stays clear except for the sign of what was just pressed.
TEST(WatchGestures, LightUpTheRimForAMoment) {
  auto window = host::Window::open("watch", {.width = 200, .height = 200}, host::Window::Driver::Offscreen);
  ASSERT_TRUE(window && (*window)->graphics());
  Wrist wrist;
  wrist.graphics = (*window)->graphics();
  host::Graphics& g = *wrist.graphics;
  WatchGestures& gestures = wrist.play();
  auto drawn = [&] {
    g.reset();
    g.clear({0, 0, 1, 1});
    gestures.draw();
    host::ImageData seen = g.capture();
    g.present();
    return seen;
  };
  const host::Pixel bare{0, 0, 255, 255};
  EXPECT_NE(drawn().at(100, 190), bare) << "the controls are explained";
  wrist.tap(100, 100);
  host::ImageData seen = drawn();
  // This point lies about 95 from the middle, just inside the rim on the right, the side of A. The
  // background has no green, so a high value there can only come from the sign.
  const host::Pixel rim = seen.at(194, 117);
  EXPECT_GT(rim.g, 200);
  EXPECT_EQ(seen.at(5, 100), bare);
  EXPECT_EQ(seen.at(100, 100), bare);
  wrist.wait(0.3);
  seen = drawn();
  // The grid also covers (100, 190), where the explanation stood, so that has to be gone as well.
  // ASSERT stops at the first wrong pixel instead of reporting up to 1600.
  for (int x = 0; x < 200; x += 5)
    for (int y = 0; y < 200; y += 5) ASSERT_EQ(seen.at(x, y), bare) << x << " " << y;
}

}  // namespace
}  // namespace touch
