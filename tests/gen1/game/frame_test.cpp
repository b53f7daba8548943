// How an owner draws the screens on its stack, in a hidden window; printed pages; options and what they change.
#include "core/frame_allocations.hpp"
#include "gen1/game/owner_fixture.hpp"
#include "gen1/game/stack_queries.hpp"

namespace gen1 {
namespace {

using events::Hook;

// A screen whose framing, palettes and colour each test sets as it likes. It draws one plain
// rectangle, so a pixel read from the window tells which screen is seen there and how far it was
// moved.
struct Shown : core::ScreenState, ScreenLook {
  Framing look;
  std::optional<render::Zones> palettes;
  host::Color color;
  host::Graphics* graphics = nullptr;
  Framing framing() const override { return look; }
  // Without palettes it answers with nothing, which differs from an empty list: the search then
  // goes on to the screens below.
  std::optional<std::span<const render::Zone>> sgbPalettes() override {
    return palettes ? std::optional(std::span<const render::Zone>(*palettes)) : std::nullopt;
  }
  void draw() override {
    // There are no graphics if the window is hidden, and the screen then takes part in the stack
    // without drawing.
    if (!graphics) return;
    graphics->setColor(color);
    // Drawn from the screen's own origin, so any offset in the window comes from the owner. A
    // width of 0 stands for the usual 160.
    graphics->rectangle(true, {0, 0, float(look.uiWidth ? look.uiWidth : 160), 72});
    graphics->setColor({});
  }
};

struct FrameTest : ScreenTest {
  // Takes the graphics of the window open at this moment, so open() has to come first if pixels
  // are to be read. The screen is opaque unless the test changes that afterwards.
  Ref<Shown> push(host::Color color, const Framing& look = {}) {
    auto state = make<Shown>();
    state->isOpaque = true;
    state->look = look;
    state->color = color;
    state->graphics = screen ? screen->graphics() : nullptr;
    game->stack->push(state);
    return state;
  }
};

constexpr host::Pixel GREY{85, 85, 85, 255};
// The same shade as GREY, given in fractions for drawing, while GREY is in bytes as pixels are
// read back.
constexpr host::Color INK{85 / 255.0f, 85 / 255.0f, 85 / 255.0f, 1};

TEST_F(FrameTest, NarrowScreensLieInTheMiddleOfAWideBattle) {
  open(304, 144);
  newGame();
  auto battle = push(INK, {.bgMode = "white", .isWideBattleLayout = true, .uiWidth = 304, .uiHeight = 144});
  EXPECT_EQ(at(10, 10), GREY);
  EXPECT_EQ(at(300, 10), GREY);
  // A menu of 160 in a window of 304 leaves (304 - 160) / 2 = 72 on either side. It covers 72 to
  // 231, so 71 and 232 are the nearest pixels that still show the battle.
  auto menu = push({0, 0, 0, 1});
  EXPECT_EQ(at(71, 10), GREY);  // the battle still shows beside the menu
  EXPECT_EQ(at(72, 10), (host::Pixel{0, 0, 0, 255}));
  EXPECT_EQ(at(232, 10), GREY);

  // Palettes come from the topmost screen that has any, and are moved with it.
  render::Palette red = render::PaletteFX::GRAYS;
  // Only the last of the four shades is changed, the one that black is drawn in.
  red[3] = {200, 0, 0};
  // The zone is given in the menu's own coordinates, 0 to 80. Moved by 72 it covers 72 to 151 of
  // the window, so the pixel at 80 turns red and the one at 160 stays black.
  menu->palettes = render::Zones{{red, {0, 0, 80, 144}}};
  EXPECT_EQ(at(80, 10), (host::Pixel{200, 0, 0, 255}));
  EXPECT_EQ(at(160, 10), (host::Pixel{0, 0, 0, 255}));
  bench.runtime.wrap(
      Hook::RenderZones,
      [](events::Next, Args a) {
        // The hook gets the zones after they were moved, so a mod sees places in the window. The
        // empty list it returns replaces them, and the red is gone below.
        EXPECT_EQ(argument(a, 1)[1]["x"], 72);
        return Results(list());
      },
      "mod");
  EXPECT_EQ(at(80, 10), (host::Pixel{0, 0, 0, 255}));
  game->renderer->canvases = false;  // drawn straight into the window
  EXPECT_EQ(at(232, 10), GREY);
  EXPECT_EQ(at(72, 10), (host::Pixel{0, 0, 0, 255}));
}

TEST_F(FrameTest, MenusOverABattleInTheWorldKeepBoth) {
  // Builds a new stack each time: the map at index 0, then one screen for each look from index 1
  // on. A look over the world is see-through, the others are opaque.
  auto stackOf = [&](std::vector<Framing> looks) {
    game->stack->clear();
    game->stack->push(make<core::ScreenState>());
    game->stack->top()->isOpaque = game->stack->top()->isOverworld = true;
    for (const Framing& look : looks) push({}, look)->isOpaque = look.bgMode != "world";
    return StackQueries(*game->stack);
  };
  newGame();
  const Framing world{.bgMode = "world", .worldDim = 0.4f}, menu{};
  // drawBase gives the lowest screen that must be drawn for the one asked about. The menu at 2 is
  // opaque, yet a battle over the world takes the drawing down to the map at 0 and a wide battle
  // down to itself at 1. Over any plain black screen the menu begins with itself.
  EXPECT_EQ(stackOf({world, menu}).drawBase(2), 0u);
  EXPECT_EQ(stackOf({world, menu}).worldBgBattleDim(), 0.4f);
  // A dim of 0 is still an answer and says that there is a battle over the world; with a menu
  // alone the result is empty.
  EXPECT_EQ(stackOf({{.bgMode = "world", .extendedWorldHUD = true}}).worldBgBattleDim(), 0);
  EXPECT_EQ(stackOf({{.bgMode = "white", .isWideBattleLayout = true}, menu}).drawBase(2), 1u);
  EXPECT_EQ(stackOf({{.bgMode = "black"}, menu}).drawBase(2), 2u);
  EXPECT_FALSE(stackOf({menu}).worldBgBattleDim());
  EXPECT_EQ(stackOf({{.bgMode = "white"}, menu}).surround(), render::Surround::Paper);
}

TEST_F(FrameTest, OptionsActWhereTheyBelong) {
  open(640, 576, false);
  newGame();
  // Set straight into the table, as if loaded from disk; nothing takes effect before applyOptions
  // hands the values to the parts that use them.
  for (const auto& [key, value] : std::initializer_list<std::pair<const char*, Value>>{{"colors", "bw"},
                                                                                       {"tilt", 2},
                                                                                       {"zoom", -2},
                                                                                       {"voidFill", "black"},
                                                                                       {"vsync", "adaptive"},
                                                                                       {"fpsCap", 50},
                                                                                       {"logicClock", "gb"},
                                                                                       {"screenPos", "top"}})
    game->options->set(key, value);
  game->applyOptions();
  render::Renderer& r = *game->renderer;
  EXPECT_EQ(r.tilt.level(), 2);
  EXPECT_EQ(r.zoom.offset, -2);
  EXPECT_EQ(r.voidFill.mode(), "black");
  // Applying also writes back the mode that is really used, so the stored value no longer reads
  // adaptive.
  EXPECT_EQ(game->options->get("vsync"), "on");
  EXPECT_EQ(bench.pacing.frameCap.current(), 50);
  EXPECT_NE(bench.pacing.fixedStep.STEP, 1 / 60.0);
  EXPECT_EQ(display.screenPosition.mode(), "top");
  game->options->set("performance", "low");  // changes the live values, not the stored options
  game->applyOptions();
  EXPECT_EQ(r.tilt.level(), 0);
  EXPECT_EQ(r.zoom.offset, 0);
  EXPECT_EQ(game->options->get("tilt"), 2);

  game->options->set("performance", "high");
  game->applyOptions();
  // With performance high again the stored tilt of 2 is in force. The key takes it to 3 and saves
  // it at once, unlike the wheel below.
  key("3");
  EXPECT_EQ(saves->loadOptions()->get("tilt"), 3);
  // Three notches take the zoom from -2 to 1. It acts at once, but the write waits until the clock
  // has moved on and a frame has run, so that turning the wheel does not write at every notch.
  for (int i = 0; i < 3; ++i) game->handle(host::Event::wheel(1));
  EXPECT_EQ(game->options->get("zoom"), 1);
  EXPECT_NE(saves->loadOptions()->get("zoom"), 1);
  bench.clock.time += 0.6;
  frames(1);
  EXPECT_EQ(saves->loadOptions()->get("zoom"), 1);
}

TEST_F(FrameTest, PrintsAPage) {
  bench.versions.set("vessik");
  open(160, 144);
  newGame();
  game->save->child("kivdex").child("owned").set("MOSS", true);
  game->printPage("MOSS");
  auto& files = bench.persistence.files;
  // The rest of the file name is not known here, so this looks for the first name that is not less
  // than the prefix.
  auto print = files.lower_bound("prints/kivdex_");
  ASSERT_NE(print, files.end());
  auto png = host::ImageData::decode(print->second);
  ASSERT_TRUE(png);
  // The page of 160 by 144 is printed four times as large. The page's point 8, 76 is therefore the
  // block from 32, 304 to 35, 307, and both of its corners are read below; row 77 begins at 304 +
  // 4 = 308.
  EXPECT_EQ(png->width(), 640);
  EXPECT_EQ(png->height(), 576);
  EXPECT_EQ(png->at(4, 4), (host::Pixel{255, 255, 255, 255}));
  EXPECT_EQ(png->at(8 * 4, 76 * 4), (host::Pixel{0, 0, 0, 255}));          // the line below the picture …
  EXPECT_EQ(png->at(8 * 4 + 3, 76 * 4 + 3), (host::Pixel{0, 0, 0, 255}));  // … whole blocks of it
  EXPECT_EQ(png->at(8 * 4, 77 * 4), (host::Pixel{255, 255, 255, 255}));

  // A hidden open does not replace an earlier window, so it has to be dropped here for the
  // viewport to be made without graphics.
  screen = nullptr;
  open(160, 144, false);
  newGame();
  // The first print is still among the files, so only their number can show that no other was
  // added.
  size_t before = files.size();
  game->printPage("MOSS");
  EXPECT_EQ(files.size(), before);
}

TEST_F(FrameTest, ASteadyFrameTakesNothingFromTheHeap) {
  open(640, 576, false);
  newGame();
  // 200 logic steps in each frame, so that something allocated only now and then in a step has
  // many chances to show up.
  game->speedOverride = 200;
  // These frames and draws come before the count, because buffers may still grow to their working
  // size in them.
  frames(10);
  for (int i = 0; i < 4; ++i) game->draw();
  size_t before = tests::allocations;
  frames(4);
  EXPECT_EQ(tests::allocations, before);
  game->draw();
  EXPECT_EQ(tests::allocations, before);
}

}  // namespace
}  // namespace gen1
