// A frame of the game: what is drawn in which order, where it lies, and what remains when a part of it fails.
#include "gen3/video/display.hpp"

#include "render/renderer_fixture.hpp"

namespace gen3 {

// Puts a `Display` on a test stage and replaces its links with functions that write to `log` or
// paint plain colours. The flags below choose what the links report, and frame runs one whole
// frame and returns what was drawn, in order. Tests without graphics compare only that text and
// the placing, while the others read back pixels. The tests cover the order of the parts, the
// fallback after an error, the scale of layers and screens, and the slanted world.
struct Screen : render::Stage {
  explicit Screen(int width, int height, Drawing drawing = Drawing::None) : Stage(width, height, drawing) {
    bench.versions.set("brakken");
    auto says = [this](const char* what) { return [this, what] { log += what; }; };
    display3.links = {.battle = [this] { return battle; },
                      .fullscreen = [this] { return page; },
                      .shop = [this] { return shop; },
                      .transition = [this] { return transition; },
                      .drawField = [this](const FieldPass& pass) { drawField(pass); },
                      .drawBattle = says("battle "),
                      .drawUi = says("ui "),
                      .drawTransition = [this](const Ref<host::Canvas>&, int w,
                                               int h) { log += "transition " + std::to_string(w) + "x" + std::to_string(h) + ' '; }};
  }

  void drawField(const FieldPass& pass) {
    constexpr const char* PARTS[] = {"field ", "ground ", "actors "};
    // Fails only for the world's pass and before anything is logged, so the small pass can still
    // succeed and the failed one leaves no trace in `log`.
    if (pass.world && broken) throw std::runtime_error("no such tile");
    log += pass.world ? "" : "small ";
    log += PARTS[int(pass.part)];
    // With Drawing::None there is nothing to paint on, and the log is all that counts.
    if (!renderer->graphics) return;
    g().setColor({0, 1, 0, 1});
    g().rectangle(true, {0, 0, float(pass.w), float(pass.h)});
  }
  std::string frame() {
    log.clear();
    viewport->begin(3);
    auto shown = display3.present({});
    // Copied here because tests look at the place after the frame has ended.
    placed = {float(shown->gameX), float(shown->gameY), float(shown->gameWidth), float(shown->gameHeight)};
    viewport->finish({});
    return log;
  }

  bool battle = false, page = false, shop = false, transition = false, broken = false;
  std::string log;
  host::Rect placed;
  Fx fx{renderer->graphics};
  Bg bg{fx};
  // `Fx`, `Bg` and `Display` each take the one before, so their order must stay.
  Display display3{*renderer, bg};
};

TEST(Display, DrawsWhatThereIsInOrder) {
  Screen s(1000, 700);
  EXPECT_EQ(s.frame(), "field ui ");
  // The handheld's 240 by 160 fits 4 times, giving 960 by 640; the rest is halved into margins of
  // 20 and 30.
  EXPECT_EQ(s.placed, (host::Rect{20, 30, 960, 640}));
  s.transition = true;
  // At scale 4 the window is 250 by 175 pixels of the game, and the height comes out as 176.
  EXPECT_EQ(s.frame(), "field transition 250x176 ui ");
  // Earlier flags stay set, so each new one must win over them: the shop over the transition, the
  // page over the shop, the battle over the page.
  s.shop = true;
  EXPECT_EQ(s.frame(), "small field ui ");
  s.page = true;
  EXPECT_EQ(s.frame(), "ui ");
  s.battle = true;
  EXPECT_EQ(s.frame(), "battle ui ");
}

TEST(Display, FallsBackToTheHandheldsOwnFrame) {
  Screen s(480, 320, Screen::Drawing::Seen);
  s.broken = true;
  s.bg.setImage(1, s.g().newImage(host::ImageData(8, 8, {0, 0, 255, 255})));
  s.bg.show(1);
  EXPECT_EQ(s.frame(), "small field ui ");
  host::ImageData drawn = s.g().capture();
  // The scale is 2, so the layer's 8 pixels cover 0 to 15 and the green field begins at 16.
  EXPECT_EQ(drawn.at(15, 15), (host::Pixel{0, 0, 255, 255}));
  EXPECT_EQ(drawn.at(16, 15), (host::Pixel{0, 255, 0, 255}));
  EXPECT_EQ(drawn.at(479, 319), (host::Pixel{0, 255, 0, 255}));
  s.broken = false;
  // The cause is gone, yet the small field remains, as the failure is remembered.
  EXPECT_EQ(s.frame(), "small field ui ") << "for the rest of the session";
  EXPECT_TRUE(s.display3.planesBroken());
}

TEST(Display, LaysLayersOverTheWorldAndScreensOverBoth) {
  Screen s(480, 320, Screen::Drawing::Seen);
  s.bg.setImage(1, s.g().newImage(host::ImageData(8, 8, {0, 0, 255, 255})));
  s.bg.show(1);
  s.display3.links.drawUi = [&] {
    s.g().setColor({1, 0, 0, 1});
    s.g().rectangle(true, {4, 0, 8, 4});
  };
  s.frame();
  host::ImageData drawn = s.g().capture();
  EXPECT_EQ(drawn.at(7, 7), (host::Pixel{0, 0, 255, 255}));
  // The red box from 4 to 11 covers 8 to 23 on the window. It hides the blue layer from x = 8 on,
  // and at 24 the world shows again.
  EXPECT_EQ(drawn.at(8, 7), (host::Pixel{255, 0, 0, 255}));
  EXPECT_EQ(drawn.at(24, 7), (host::Pixel{0, 255, 0, 255}));

  s.viewport->begin(3);
  s.display3.presentUi({}, Display::Kind::Boot, [&] {
    s.g().setColor({0, 0, 0, 1});
    s.g().rectangle(true, {0, 0, 1, 1});
  });
  s.viewport->finish({});
  drawn = s.g().capture();
  EXPECT_EQ(drawn.at(1, 1), (host::Pixel{0, 0, 0, 255}));
  // A boot screen starts out white: one black pixel covers 0 and 1, and beside it the white
  // remains.
  EXPECT_EQ(drawn.at(2, 1), (host::Pixel{255, 255, 255, 255}));

  // A mod recolours what is white.
  const render::Zone zone{render::Palette{{{9, 8, 7}, {}, {}, {}}}, {0, 0, 120, 160}};
  s.bench.runtime.wrap(
      events::Hook::RenderZones, [&](events::Next, events::Args) { return events::Results(render::valueOf(std::span(&zone, 1))); }, "mod");
  s.viewport->begin(3);
  s.display3.presentUi({}, Display::Kind::Boot, [] {});
  s.viewport->finish({});
  drawn = s.g().capture();
  // The zone is 120 wide and ends at 240 on the window, so 239 is recoloured and 240 stays white.
  EXPECT_EQ(drawn.at(239, 0), (host::Pixel{9, 8, 7, 255}));
  EXPECT_EQ(drawn.at(240, 0), (host::Pixel{255, 255, 255, 255}));
}

TEST(Display, StandsPeopleUprightOnASlantedWorld) {
  Screen s(480, 320, Screen::Drawing::Seen);
  s.renderer->tilt.setLevel(2);
  s.renderer->tilt.update(9);
  std::string drawn = s.frame();
  // On a slant the ground and the people are separate passes, the ground first.
  EXPECT_TRUE(drawn.starts_with("ground actors ")) << drawn;
  s.transition = true;
  // During a transition the field is drawn in one pass again, although the tilt is unchanged.
  EXPECT_TRUE(s.frame().starts_with("field "));
}

}  // namespace gen3
