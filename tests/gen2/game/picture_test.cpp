// The position of the picture in the player's window.
#include "core/frame_allocations.hpp"
#include "gen2/game/edition_fixture.hpp"
#include "gen2/scripts/script_machine.hpp"

namespace gen2 {

// Checks what reaches the window's pixels, by drawing the running game into an offscreen window
// and capturing it. The tests call open() before play(), then run frames, draw and look at the
// capture. RedPage fills the 160 by 144 page with one plain colour, so that its edges can be found
// in the capture. One test counts heap allocations instead of reading pixels.
struct RedPage final : core::ScreenState {
  explicit RedPage(host::Graphics& graphics) : g(graphics) {}
  void draw() override {
    g.setColor({1, 0, 0, 1});
    g.rectangle(true, {0, 0, 160, 144});
    g.setColor({});
  }
  host::Graphics& g;
};

// The map, pages, the pointer and mods' HUDs use the same position, wherever the player or a touch skin puts it.
TEST_F(EditionTest, APageLiesWhereEverybodyLooksForIt) {
  open(500, 600);
  play();
  host::Graphics& g = *window->graphics();
  struct Case {
    const char* position;
    std::optional<host::Rect> skin;
    host::Rect expected;
  };
  // The page grows by whole numbers. In 500 by 600, three times fits: 480 by 432, with 10 left at
  // each side and 84 above when centred. The skin's 400 by 330 holds only twice the size, 320 by
  // 288, centred in it at 50 + 40 = 90 and 40 + 21 = 61, even though the position says "top".
  const Case cases[] = {
      {"center", {}, {10, 84, 480, 432}}, {"top", {}, {10, 0, 480, 432}}, {"top", host::Rect{50, 40, 400, 330}, {90, 61, 320, 288}}};
  for (const Case& c : cases) {
    SCOPED_TRACE(std::string(c.position) + (c.skin ? " with a skin" : ""));
    playfield.links.skinRect = [&](float, float, float, float) { return c.skin ? std::optional(render::SkinRect{*c.skin}) : std::nullopt; };
    display.screenPosition.setSkin([&](float, float) { return c.skin.has_value(); });
    game->options->set("screenPos", c.position);
    game->applyOptions();
    game->stack->push(make<RedPage>(g));
    g.clear({0, 0, 0, 1});
    game->draw();
    game->stack->pop();

    const host::ImageData seen = g.capture();
    // The box starts inside out, so the first red pixel sets all four sides.
    int left = 500, top = 600, right = 0, bottom = 0;
    for (int y = 0; y < 600; ++y)
      for (int x = 0; x < 500; ++x)
        if (seen.at(x, y) == host::Pixel{255, 0, 0, 255}) {
          left = std::min(left, x);
          top = std::min(top, y);
          // One past the last red pixel: columns 10 to 489 give 490 - 10 = 480.
          right = std::max(right, x + 1);
          bottom = std::max(bottom, y + 1);
        }
    const host::Rect page{float(left), float(top), float(right - left), float(bottom - top)};
    EXPECT_TRUE(page == c.expected) << left << ' ' << top << ' ' << page.w << ' ' << page.h;
    const auto at = viewport->toLocal(c.expected.x + c.expected.w / 2, c.expected.y + c.expected.h / 2);
    EXPECT_EQ(std::tuple(at.x, at.y, at.inside), std::tuple(80.f, 72.f, true));
  }
}

// A page of the credits stands still: whatever ends a line in a text box ends one here.
TEST_F(EditionTest, TheCreditsShowEveryWord) {
  open();
  play();
  auto shown = [&](std::string_view words) {
    game->data->get("gen2Credits").table()->set("pages", list({words}));
    game->data->get("gen2Scripts").table()->set("test.credits", list({list({"push_screen", "Gen2Credits"})}));
    EXPECT_TRUE(world().vm->start("test.credits"));
    frames(10);
    EXPECT_EQ(top(), "Gen2Credits");
    game->draw();
    const host::ImageData seen = window->graphics()->capture();
    // Lets the page run on after its capture, before the next call starts the script again.
    frames(200);
    return std::vector(seen.pixels().begin(), seen.pixels().end());
  };
  const auto lines = shown("IT IS FIVE\nO'CLOCK.\nPUT THE KETTLE\nON.");
  EXPECT_TRUE(shown("IT IS FIVE\nO'CLOCK.\fPUT THE KETTLE\vON.") == lines);
}

TEST_F(EditionTest, AFrameAtRestTakesNothingFromTheHeap) {
  open();
  play();
  for (int mode = 0; mode < 3; ++mode, key("2")) {
    // Three frames go by uncounted, so that whatever is allocated on first use does not spoil the
    // comparison. The key "2" comes after each round, so the first round has the colours the game
    // starts with.
    for (int i = 0; i < 3; ++i) {
      frames(1);
      game->draw();
    }
    const size_t before = tests::allocations;
    frames(1);
    game->draw();
    EXPECT_EQ(tests::allocations, before) << "colours " << mode;
  }
}

TEST_F(EditionTest, AModsScreenMayHaveTheWholeWindow) {
  open(500, 600);
  play();
  host::Graphics& g = *window->graphics();
  auto paint = [&](Args a) {
    // The size comes from the call's own arguments, so the last pixel, 499 by 599, turns red only
    // if the screen is told of the whole window.
    g.setColor({1, 0, 0, 1});
    g.rectangle(true, {0, 0, float(argument(a, 1).number()), float(argument(a, 2).number())});
    g.setColor({});
    return Results();
  };
  game->stack->push(core::screenFrom(bench.runtime, table({{"drawsWidescreen", true}, {"drawWidescreen", function(paint)}})));
  game->draw();
  const host::ImageData seen = g.capture();
  const host::Pixel red{255, 0, 0, 255};
  EXPECT_TRUE(seen.at(0, 0) == red && seen.at(499, 599) == red);
}

}  // namespace gen2
