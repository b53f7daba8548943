// Whole frames, pixel by pixel against plain sums on image data.
#include "core/frame_allocations.hpp"
#include "host/shaders.hpp"
#include "renderer_fixture.hpp"

namespace render {

namespace {

using host::ImageData;
using host::Pixel;

// Both ramps run from light to dark as PaletteFX::GRAYS does, so an index means the same shade in
// each and shown can exchange them.
constexpr Palette MEADOW{{{240, 250, 220}, {140, 200, 90}, {50, 120, 70}, {10, 30, 40}}};
constexpr Palette BRICK{{{255, 240, 220}, {240, 170, 120}, {180, 70, 50}, {40, 10, 20}}};
constexpr Pixel CLEAR{0, 0, 0, 0}, BLACK{0, 0, 0, 255};

// Each pixel in the palette of the last zone that holds it.
ImageData coloured(ImageData plane, const Zones& zones) {
  for (int y = 0; y < plane.height(); ++y)
    for (int x = 0; x < plane.width(); ++x)
      for (size_t i = zones.size(); i-- > 0;) {
        auto [left, top, w, h] = zones[i].rect;
        // With a negative width the right edge lies left of the left one, and the zone holds
        // nothing.
        if (float(x) < left || float(y) < top || float(x) >= left + w || float(y) >= top + h) continue;
        // The search runs from the last zone back and ends at the first hit. A zone without
        // colours ends it too, so it keeps its greys even over a coloured one. Clear pixels stay
        // clear.
        if (zones[i].colors && plane.at(x, y).a) plane.set(x, y, shown(plane.at(x, y), *zones[i].colors));
        break;
      }
  return plane;
}

// A plane in the window, k window px per pixel.
void lay(ImageData& window, const ImageData& plane, int left, int top, int k) {
  // Starts no further left than the plane does: there the division would round towards zero, and
  // -1 / 2 would give column 0 once more.
  for (int y = std::max(top, 0); y < window.height(); ++y)
    for (int x = std::max(left, 0); x < window.width(); ++x)
      if (Pixel p = plane.at((x - left) / k, (y - top) / k); p.a) window.set(x, y, p);
}

void paint(ImageData& plane, int x, int y, int w, int h, Pixel color) {
  for (int row = y; row < y + h; ++row)
    for (int column = x; column < x + w; ++column) plane.set(column, row, color);
}

// A box with a frame and two lines, as menus are.
ImageData menu(Size size, host::Rect r) {
  ImageData surface(size.w, size.h, CLEAR);
  int x = int(r.x), y = int(r.y), w = int(r.w), h = int(r.h);
  paint(surface, x, y, w, h, BLACK);
  paint(surface, x + 2, y + 2, w - 4, h - 4, {255, 255, 255, 255});
  for (int line = 1; line < 3; ++line) paint(surface, x + 8, y + line * 12, w / 2, 6, {85, 85, 85, 255});
  return surface;
}

// Plays one frame in the order the renderer needs: begin, the world pass, the surface above it,
// then endFrame, which puts both in the window with their zones. An empty surface is not drawn,
// and without world the pass is left out.
struct Frame {
  Stage& stage;
  bool transparent = true, world = true;
  ImageData surface;
  Zones zones, worldZones;

  ImageData draw() {
    Renderer& renderer = *stage.renderer;
    host::Graphics& g = stage.g();
    renderer.beginFrame(transparent);
    if (world) {
      renderer.beginWorldPass();
      // The land is made exactly as large as the view, so that its middle falls on the view's
      // middle.
      g.draw(g.newImage(land(renderer.worldViewSize())), 0, 0);
      renderer.endWorldPass();
    }
    if (surface.width() > 0) g.draw(g.newImage(surface), 0, 0);
    renderer.endFrame(zones, worldZones);
    ImageData seen = g.capture();
    g.present();
    return seen;
  }
};

Zones whole(Size size, const Palette& colors) { return {{colors, {0, 0, float(size.w), float(size.h)}}}; }

}  // namespace

TEST(Renderer, ZonesPutTheirPalettesOnGreys) {
  Stage stage(350, 300);
  // The first zone names no rectangle and holds everything. The third shows greys again and runs
  // past the surface's lower end, the fourth lies outside it, and the fifth has a width of -3.
  Zones zones = {
      {MEADOW}, PaletteFX::zone(BRICK, 4, 2, 12, 9), {std::nullopt, {88, 60, 40, 200}}, {BRICK, {300, 0, 10, 10}}, {BRICK, {5, 5, -3, 9}}};
  ImageData expected(350, 300, BLACK);
  // 350 / 160 and 300 / 144 both allow 2 whole window pixels, which leaves (350 - 320) / 2 = 15 at
  // the left and (300 - 288) / 2 = 6 above.
  lay(expected, coloured(land({160, 144}), zones), 15, 6, 2);
  EXPECT_EQ(host::difference(expected, Frame{stage, false, false, land({160, 144}), zones, {}}.draw()), "");

  stage.renderer->palettes.setRamp(BRICK);  // the ramp lies over everything, once
  expected = ImageData(350, 300, BLACK);
  lay(expected, coloured(land({160, 144}), {{BRICK}}), 15, 6, 2);
  EXPECT_EQ(host::difference(expected, Frame{stage, false, false, land({160, 144}), {}, {}}.draw()), "") << "without zones";
  EXPECT_EQ(host::difference(expected, Frame{stage, false, false, land({160, 144}), {{MEADOW}}, {}}.draw()), "");
  // A fade reorders the greys of a zone; where a ramp is set, its colours must come out reordered
  // in the same way.
  Palette moved = PaletteFX::permute(PaletteFX::GRAYS, {3, 2, 1, 0});
  lay(expected, coloured(land({160, 144}), {{PaletteFX::permute(BRICK, {3, 2, 1, 0})}}), 15, 6, 2);
  EXPECT_EQ(host::difference(expected, Frame{stage, false, false, land({160, 144}), {{moved}}, {}}.draw()), "") << "a fade keeps its step";
}

// On the desk 400 / 144 gives k = 2, so x = (500 - 320) / 2 = 90 and y = (400 - 288) / 2 = 56. The
// zoom is added to the world's scale alone, which becomes 3 or 1. On the upright phone the surface
// starts at the top of the safe area, so y is 40.
TEST(Renderer, AMenuLiesOverTheMapInEveryWindow) {
  struct Case {
    const char* why;
    int w, h, ui, zoom;  // ui: the surface's width
    int k, x, y, scale;  // what must come of it: the surface, and the world's scale
    const char* position = "center";
    std::optional<host::Rect> safe = {};
  } cases[] = {
      {"on a desk", 500, 400, 160, 0, 2, 90, 56, 2},
      {"zoomed in", 500, 400, 160, 1, 2, 90, 56, 3},
      {"zoomed out", 501, 401, 160, -1, 2, 90, 56, 1},
      {"a wide battle", 640, 300, 304, 0, 2, 16, 6, 2},
      {"a phone held upright", 400, 800, 160, 0, 2, 40, 40, 2, "top", host::Rect{0, 40, 400, 760}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.why);
    Stage stage(c.w, c.h);
    stage.frameWindow.safe = c.safe;
    stage.display.screenPosition.setMode(c.position);
    stage.renderer->zoom.offset = c.zoom;
    Size ui{c.ui, 144};
    stage.renderer->setUISize(ui.w, ui.h);
    ImageData box = menu(ui, {float(c.ui - 80), 0, 80, 112});
    ImageData expected(c.w, c.h, BLACK), world = coloured(land({1000, 1000}), whole({1000, 1000}, MEADOW));
    // Pixel (500, 500) is the middle of the land and belongs under the middle of the surface: on
    // the desk that is 90 + 160 = 250 and 56 + 144 = 200, the window's own middle.
    lay(expected, world, c.x + c.ui * c.k / 2 - 500 * c.scale, c.y + 72 * c.k - 500 * c.scale, c.scale);
    lay(expected, coloured(box, {{BRICK, {0, 0, 400, 400}}}), c.x, c.y, c.k);
    EXPECT_EQ(host::difference(expected, Frame{stage, true, true, box, whole(ui, BRICK), whole({2000, 2000}, MEADOW)}.draw()), "");
  }
}

TEST(Renderer, WithoutCanvasesTheSameFrameInGreys) {
  for (int zoom : {0, 1})
    for (bool transparent : {true, false}) {
      Stage stage(500, 400);
      stage.renderer->zoom.offset = zoom;
      stage.renderer->battleDim = 0.5f;
      stage.renderer->surround = Surround::Paper;
      Frame frame{stage, transparent, true, menu({160, 144}, {0, 96, 160, 48}), {}, {}};
      ImageData expected = frame.draw();
      // Without canvases a zone has no effect, so BRICK must leave the frame as it was, while
      // zoom, dimming and surround still have to come out the same.
      stage.renderer->canvases = false;
      frame.zones = {{BRICK}};
      EXPECT_EQ(host::difference(expected, frame.draw()), "");
      frame.world = false;
      ImageData flat = frame.draw();
      stage.renderer->canvases = true;
      frame.zones.clear();
      EXPECT_EQ(host::difference(frame.draw(), flat), "") << "no world";
    }
}

TEST(Renderer, ATiltedWorldWithPeopleStandingOnIt) {
  Stage stage(480, 432);
  Renderer& renderer = *stage.renderer;
  host::Graphics& g = stage.g();
  renderer.tilt.setLevel(2);
  renderer.tilt.update(1);
  renderer.beginFrame(true);
  renderer.beginWorldPass();
  Size view = renderer.worldViewSize();
  float w = float(view.w), h = float(view.h);
  g.draw(g.newImage(land(view)), 0, 0);
  renderer.beginUprightPass();
  // Finds where a point of the flat map, 40 right of the middle and 30 below it, comes to stand in
  // the tilted view. Whole numbers keep the person's edges on pixel borders.
  auto [px, py] = renderer.tilt.groundPoint(w / 2 + 40, h / 2 + 30, w, h);
  px = std::floor(px);
  py = std::floor(py);
  g.setColor(PaletteFX::GRAYS[2].color());
  g.rectangle(true, {px - 8, py - 32, 16, 32});
  // The rectangle is given in map coordinates and takes away the people it covers; its own colour
  // is not seen.
  renderer.occludeUprightActors([&] { g.rectangle(true, {0, h / 2 - 40, w, 50}); });  // a roof before the upper half
  renderer.endUprightPass();
  renderer.endWorldPass();
  renderer.endFrame({}, whole(view, MEADOW));
  ImageData seen = g.capture();
  g.present();

  // The middle of the view is the window's; 3 px each.
  float angle = renderer.tilt.angle();
  int wrong = 0, people = 0;
  for (int y = 0; y < 432; ++y)
    for (int x = 0; x < 480; ++x) {
      // Goes from the centre of a window pixel back to the view, counted from the middle: x = 240
      // gives w / 2 + 1 / 6.
      float vx = (float(x) + .5f - 240) / 3 + w / 2, vy = (float(y) + .5f - 216) / 3 + h / 2;
      auto [u, v] = host::shaders::tilt(vx, vy, w, h, angle);
      // The roof lies on the ground and is tested in map coordinates; the person stands upright
      // and is tested in the view's.
      bool roof = v >= h / 2 - 40 && v < h / 2 + 10;
      bool person = vx >= px - 8 && vx < px + 8 && vy >= py - 32 && vy < py && !roof;
      Pixel expected = person ? pixelOf(MEADOW[2]) : pixelOf(MEADOW[shadeOfLand(int(u) - view.w / 2, int(v) - view.h / 2)]);
      wrong += seen.at(x, y) != expected;
      people += person;
    }
  // A view pixel covers 9 in the window, so more than ten rows of the person must stay visible
  // below the roof, or the comparison would say little about people.
  EXPECT_GT(people, 16 * 9 * 10);
  EXPECT_LT(wrong, 480 * 432 / 500) << "only where rounding decides between two texels";
}

TEST(Renderer, AnExtendedBattleOverTheDimmedWorld) {
  Stage stage(800, 400);
  Renderer& renderer = *stage.renderer;
  host::Graphics& g = stage.g();
  Size ui{304, 144};
  renderer.setUISize(ui.w, ui.h);
  renderer.battleDim = 0.5f;
  renderer.extendedWorldBand = true;
  renderer.paperShade = host::Color{1, 1, 0, 1};
  renderer.beginFrame(true);
  renderer.beginWorldPass();
  g.draw(g.newImage(land(renderer.worldViewSize())), 0, 0);
  renderer.endWorldPass();
  auto ball = g.newImage(ImageData(8, 8, {200, 30, 30, 255}));
  g.draw(ball, 20, 100);
  renderer.palettes.setMarkOffset(10);
  // The mark's x is 10 plus the offset of 10, which meets the ball drawn at 20. So marked, it
  // keeps its red instead of taking a palette's colour.
  renderer.palettes.markUiSpriteRedraw(ball, {0, 0, 8, 8}, 10, 100);
  renderer.palettes.setMarkOffset(0);
  // What is drawn in this pass can be taken apart afterwards: parts with an anchor go to an edge
  // of the window, the rest stays with the surface. Ending the pass makes the renderer's canvas
  // the target again.
  auto token = renderer.beginBattleHUDPass();
  g.setColor({0, 0, 0, 1});
  g.rectangle(true, {0, 0, 128, 32});     // docked to the top
  g.rectangle(true, {184, 56, 120, 40});  // to the bottom
  g.rectangle(true, {140, 60, 8, 8});     // stays
  g.setColor({});
  renderer.endBattleHUDPass(token);
  EXPECT_EQ(g.target(), renderer.canvas());
  renderer.setBattleUIAnchor(0, 0, 128, 32, "top");
  renderer.setBattleUIAnchor(184, 56, 120, 40, "bottom");
  const auto& viewport = renderer.endFrame(whole(ui, MEADOW), {});
  EXPECT_EQ(std::tuple(viewport->gameX, viewport->gameWidth, viewport->scale), std::tuple(96, 608, 2));

  ImageData expected(800, 400, BLACK);
  lay(expected, land({1000, 1000}), 400 - 1000, 200 - 1000, 2);
  for (Pixel& p : expected.pixels()) p = {uint8_t((p.r + 1) / 2), uint8_t((p.g + 1) / 2), uint8_t((p.b + 1) / 2), 255};
  // The band is as high as the surface, from 56 to 344, but as wide as the window.
  paint(expected, 0, 56, 800, 288, {255, 255, 0, 255});
  paint(expected, 96 + 40, 56 + 200, 16, 16, {200, 30, 30, 255});
  Pixel ink = pixelOf(MEADOW[3]);
  paint(expected, 96, 0, 256, 64, ink);
  paint(expected, 96 + 368, 400 - 80, 240, 80, ink);
  paint(expected, 96 + 280, 56 + 120, 16, 16, ink);
  // Halving a colour may round either way, hence the tolerance of 1.
  EXPECT_EQ(host::difference(expected, g.capture(), 1), "");
  g.present();
}

TEST(Renderer, AnotherPictureMayStandForTheWorld) {
  Stage stage(400, 300);
  Renderer& renderer = *stage.renderer;
  host::Graphics& g = stage.g();
  std::string order;
  // The first and the last callback also check what they find: the world's canvas at the start and
  // the window as target at the end. Otherwise a question mark spoils the order.
  renderer.setWorldPassListener({[&](const auto& world) { order += world == renderer.worldCanvas() ? "begun " : "?"; },
                                 [&] { order += "ending "; }, [&] { order += "frame "; }, [&] { order += g.target() ? "?" : "done"; }});
  renderer.beginFrame(true);
  auto other = g.newCanvas({.width = 10, .height = 10});
  EXPECT_FALSE(renderer.exchangeWorldCanvas(renderer.worldCanvas(), other)) << "no world yet";
  renderer.beginWorldPass();
  Size view = renderer.worldViewSize();
  auto changed = g.newCanvas({.width = view.w, .height = view.h});
  // An exchange needs a world pass that has begun and, as first argument, the canvas now in use.
  // The target moves with it, so later drawing lands on the new canvas.
  EXPECT_FALSE(renderer.exchangeWorldCanvas(changed, other));
  EXPECT_TRUE(renderer.exchangeWorldCanvas(renderer.worldCanvas(), changed));
  EXPECT_EQ(g.target(), changed);
  g.clear({0, 1, 0, 1});
  renderer.endWorldPass();
  renderer.endFrame();
  EXPECT_EQ(host::difference(ImageData(400, 300, {0, 255, 0, 255}), g.capture()), "");
  EXPECT_EQ(order, "begun ending frame done");

  ASSERT_EQ(renderer.frameRects(), (Size{400, 300}));
  auto picture = g.newCanvas({.width = 400, .height = 300});
  g.setTarget(picture);
  g.draw(g.newImage(land({400, 300})), 0, 0);
  renderer.setWorldOverride(picture);
  // With no present in between, capture shows this second composition, in which the picture takes
  // the place of the green world.
  renderer.endFrame();  // composed once more in the same frame
  EXPECT_EQ(host::difference(land({400, 300}), g.capture()), "");
  g.present();
}

TEST(Renderer, TheRimOfAWatchShowsThePictureDimmed) {
  Stage stage(240, 240);
  WatchLinks& watch = stage.playfield.links.watch;
  watch.active = true;
  // "fill" is answered with a word and every other key with 0.5, which takes 170 down to 85 on the
  // rim.
  watch.config = [](std::string_view key) { return key == "fill" ? Value("ambient") : Value(0.5); };
  ImageData seen = Frame{stage, false, false, ImageData(160, 144, {170, 170, 170, 255}), {}, {}}.draw();
  EXPECT_EQ(seen.at(120, 120), (Pixel{170, 170, 170, 255}));
  EXPECT_EQ(seen.at(120, 20), (Pixel{85, 85, 85, 255}));
}

// Uncentred, the surface stands at the lower edge: 400 - 288 = 112. A shift takes it to the right,
// 500 - 320 = 180, and hold centres it again. Zooming out shrinks it, so y becomes 400 - 144 =
// 256, but zooming in does not enlarge it, and an opaque screen stays centred at scale 2.
TEST(Renderer, TheDynamicLayoutDocksScreensToTheWindow) {
  struct {
    bool shift, hold, opaque;
    int zoom, k, x, y;
  } cases[] = {
      {false, false, false, 0, 2, 90, 112},   {true, false, false, 0, 2, 180, 112}, {false, true, false, 0, 2, 90, 56},
      {false, false, false, -1, 1, 170, 256}, {false, false, false, 1, 2, 90, 112}, {false, false, true, -1, 2, 90, 56},
  };
  for (const auto& c : cases) {
    Stage stage(500, 400, Stage::Drawing::None);
    Renderer& renderer = *stage.renderer;
    renderer.uiCentered = false;
    renderer.uiAnchorHold = c.hold;
    renderer.zoom.offset = c.zoom;
    renderer.beginFrame(!c.opaque);
    renderer.uiShiftRight = c.shift;
    renderer.beginWorldPass();
    renderer.endWorldPass();
    const auto& viewport = renderer.endFrame();
    EXPECT_EQ(std::tuple(viewport->scale, viewport->gameX, viewport->gameY), std::tuple(c.k, c.x, c.y)) << &c - cases;
  }
}

TEST(Renderer, ModsComposeReadAndDecorateAFrame) {
  Stage stage(320, 288);
  host::Graphics& g = stage.g();
  auto& runtime = stage.bench.runtime;
  std::string order;
  // A hook takes over the composing by answering true itself; 1 is not that, so the renderer goes
  // on.
  Value composed = 1, output = false;
  auto listen = [&](events::Hook hook, const char* name, Value* answer) {
    runtime.wrap(
        hook,
        [&, hook, name, answer](events::Next, Args a) {
          order += name;
          if (hook == events::Hook::RenderCompose) {
            EXPECT_EQ(a[1]["uiw"], 160);
            EXPECT_EQ(a[1]["uiCanvas"]["width"], 160);
            EXPECT_EQ(a[0]["fitScale"], 2);
            EXPECT_EQ(a[1]["zones"][1]["w"], 160);
            if (composed.is(true)) g.clear({0, 1, 0, 1});
          }
          g.setColor({0, 0, 1, 1});  // the drawing state that it leaves behind
          g.setShader(stage.renderer->palettes.shader());
          g.translate(33, 3);
          return Results(answer ? *answer : Value(true));
        },
        "mod");
  };
  listen(events::Hook::RenderCompose, "compose ", &composed);
  listen(events::Hook::RenderLetterbox, "letterbox ", nullptr);
  listen(events::Hook::RenderOutputEnabled, "enabled ", nullptr);
  listen(events::Hook::RenderOutput, "output ", &output);

  ImageData expected(320, 288, BLACK);
  lay(expected, coloured(land({160, 144}), {{BRICK}}), 0, 0, 2);
  // The colour, shader and shift that the hooks leave behind must not show in this picture.
  Frame frame{stage, false, false, land({160, 144}), {{BRICK}}, {}};
  EXPECT_EQ(host::difference(expected, frame.draw()), "");
  EXPECT_EQ(order, "compose enabled letterbox output ");
  order.clear();
  output = true;
  frame.draw();
  EXPECT_EQ(order, "compose enabled letterbox output ");
  order.clear();
  // Now the mod has drawn the frame, so nothing may be laid over its green and no later hook is
  // asked.
  composed = true;
  EXPECT_EQ(host::difference(ImageData(320, 288, {0, 255, 0, 255}), frame.draw()), "");
  EXPECT_EQ(order, "compose ");
}

TEST(Renderer, APanelEffectReadsTheFinishedFrame) {
  Stage stage(640, 576);
  auto options = table({{"shaderfx", "grid"}});
  EXPECT_FALSE(stage.renderer->shaderFx.applyOptions(*options));
  ImageData seen = Frame{stage, false, false, {}, {}, {}}.draw();
  // 640 / 160 gives 4 window pixels for one of the surface, and the grid darkens the last of them:
  // column 3 is darker, 1 and 4 are not.
  EXPECT_EQ(seen.at(1, 1), (Pixel{255, 255, 255, 255}));
  EXPECT_LT(seen.at(3, 1).r, 220);
  EXPECT_EQ(seen.at(4, 4), (Pixel{255, 255, 255, 255}));
  for (const auto& preset : ShaderFX::presets()) {
    options->set("shaderfx", preset.id);
    EXPECT_FALSE(stage.renderer->shaderFx.applyOptions(*options)) << preset.id << ": " << stage.renderer->shaderFx.lastError().value_or("");
  }
  // An unknown effect is put back to off in the options, and the answer true tells that they were
  // changed.
  options->set("shaderfx", "gone");
  EXPECT_TRUE(stage.renderer->shaderFx.applyOptions(*options));
  EXPECT_EQ(options->get("shaderfx"), "off");
  EXPECT_FALSE(stage.renderer->shaderFx.active());
}

TEST(Renderer, WithoutGraphicsAllNumbersAreTheSame) {
  // The same calls are played with a window and without one: view, scale, place and coordinates
  // must not depend on graphics being there.
  auto run = [](Stage& stage) {
    Renderer& renderer = *stage.renderer;
    renderer.tilt.setLevel(1);
    renderer.tilt.update(1);
    EXPECT_EQ(renderer.fitScale(), 2) << "before the first frame";
    stage.viewport->begin(1);
    renderer.beginFrame(true);
    renderer.beginWorldPass();
    Size view = renderer.worldViewSize();
    renderer.beginUprightPass();
    renderer.occludeUprightActors([] {});
    renderer.endUprightPass();
    renderer.clip({0, 0, 9, 9});
    renderer.endWorldPass();
    renderer.endBattleHUDPass(renderer.beginBattleHUDPass());
    renderer.palettes.useColors(MEADOW);
    renderer.setBattleUIAnchor(0, 0, 8, 8, "top");
    renderer.blitCanvas(nullptr, {}, 0, 0, 1, 1);
    auto viewport = renderer.endFrame();
    stage.viewport->finish({});
    return std::tuple(view.w, view.h, viewport->gameX, viewport->gameY, viewport->scale, stage.viewport->toLocal(100, 100).x,
                      renderer.worldScale());
  };
  Stage seen(500, 400), unseen(500, 400, Stage::Drawing::None);
  EXPECT_EQ(run(seen), run(unseen));
}

TEST(Renderer, ASteadyFrameTakesNothingFromTheHeap) {
  Stage stage(640, 576);
  Renderer& renderer = *stage.renderer;
  host::Graphics& g = stage.g();
  g.setSubmitting(false);
  auto tiles = g.newImage(land({64, 64}));
  // Made once, outside the frame, since building these vectors would itself take from the heap.
  Zones zones = {{MEADOW}, PaletteFX::zone(BRICK, 1, 1, 9, 9)}, worldZones = whole({400, 400}, MEADOW);
  auto frame = [&] {
    stage.viewport->begin(1);
    renderer.beginFrame(true);
    renderer.beginWorldPass();
    for (int i = 0; i < 90; ++i) g.draw(tiles, {float(i % 4 * 16), 0, 16, 16}, float(i % 10 * 16), float(i / 10 * 16));
    renderer.endWorldPass();
    auto token = renderer.beginBattleHUDPass();
    g.draw(tiles, 0, 0);
    renderer.endBattleHUDPass(token);
    renderer.setBattleUIAnchor(0, 0, 64, 64, "top");
    renderer.palettes.markTrueColor({0, 0, 8, 8});
    renderer.endFrame(zones, worldZones);
    stage.viewport->finish({});
    g.present();
  };
  for (int i = 0; i < 3; ++i) frame();
  size_t before = tests::allocations;
  for (int i = 0; i < 10; ++i) frame();
  EXPECT_EQ(tests::allocations, before);
}

}  // namespace render
