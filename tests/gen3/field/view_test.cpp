// The order in which people are drawn, the darkness of caves, and a whole frame.
#include "core/frame_allocations.hpp"
#include "gen3/field/collision.hpp"
#include "tests/gen3/field/view_bench.hpp"

namespace gen3 {
namespace {

TEST(DrawOrder, SortsAsTheHandheldDoes) {
  struct Row {
    int elevation;
    float y;
    int subpriority;
    bool over;
  };
  DrawOrder order;
  // Each 16 pixels further down take 2 off the subpriority: y 72 lies in row 4, so 148 - 8 = 140,
  // and y -1 lies in row -1, which gives 150. Elevation 4 starts from 116 instead and goes to the
  // upper list.
  for (const Row& row : {Row{3, 0, 148, false},
                         {3, 72, 140, false},
                         {3, 144, 130, false},
                         {3, -1, 150, false},
                         {4, 0, 116, true},
                         {4, 72, 108, true},
                         {4, 144, 98, true},
                         {13, 0, 33, true},
                         {16, 0, 148, false}}) {
    const FieldActor actor{.y = row.y, .elevation = row.elevation};
    order.sort({&actor, 1}, 0);
    ASSERT_EQ(order.over.size(), row.over) << row.elevation;
    EXPECT_EQ((row.over ? order.over : order.under)[0].subpriority, row.subpriority) << row.elevation << ", " << row.y;
  }
}

TEST(DrawOrder, BreaksTies) {
  const Ref<ObjectEvent> person = make<ObjectEvent>();
  // The numbers expected below are positions in this array. The fourth actor sorts by 48 instead
  // of 40, which is the next row of 16 pixels, so it is drawn later than the others at 40. The
  // fixed 200 is the highest subpriority and is drawn first.
  const FieldActor actors[] = {{.y = 40, .object = person, .index = 9},
                               {.y = 40, .index = 2},
                               {.y = 40},                             // the avatar
                               {.y = 40, .index = 1, .sortY = 48.f},  // walks down
                               {.y = 0, .index = 5, .disguiseOf = person.get()},
                               {.y = 90, .index = 3, .subpriority = 200, .fixedPriority = true}};
  DrawOrder order;
  order.sort(actors, 0);
  std::vector<size_t> drawn;
  for (const DrawOrder::Place& place : order.under) drawn.push_back(place.actor);
  // The disguise is drawn after its person, although its own y of 0 would put it near the front of
  // the list.
  EXPECT_EQ(drawn, (std::vector<size_t>{5, 2, 1, 0, 3, 4}));
}

TEST(Darkness, IsTheHandheldsCircle) {
  // A span is a run of rows with the same lit columns, given as y, height, left and right. A
  // circle of radius 24 around 120, 80 begins at row 80 - 24 = 56, so the 56 rows above it form
  // one dark span.
  const auto spans = FieldView::flashSpans(24, 240, 160, 120, 80);
  EXPECT_EQ(spans.size(), 29u);
  EXPECT_EQ(spans[0], (FlashSpan{0, 56, 0, 0}));
  EXPECT_EQ(spans[1], (FlashSpan{56, 1, 114, 126}));
  // The middle row is lit over the full width, 120 - 24 to 120 + 24.
  EXPECT_TRUE(
      std::ranges::any_of(spans, [](const FlashSpan& s) { return s.y <= 80 && s.y + s.height > 80 && s.left == 96 && s.right == 144; }));
  EXPECT_EQ(FieldView::flashSpans(72, 240, 160, 120, 80).size(), 85u);
  // The corners are about 144 pixels from the middle, so a radius of 200 lights everything and one
  // span is enough. Its right edge is 255 even on a picture 240 wide.
  EXPECT_EQ(FieldView::flashSpans(200, 240, 160, 120, 80), (std::vector<FlashSpan>{{0, 160, 0, 255}}));
}

struct ViewTest : testing::Test {};

TEST_F(ViewTest, CavesAreDarkUntilTheyAreLit) {
  for (const char* edition : {"brakken", "torvane"}) {
    ViewBench b(edition);
    b.enter("HOME_TOWN", 10, 10);
    FieldView& view = *b.field().view;
    EXPECT_EQ(view.getFlashLevel(), 0);
    EXPECT_NE(b.view().at(2, 2), (host::Pixel{0, 0, 0, 255}));
    // The map turns into a cave after it was entered, so the default level has to be asked for
    // again by hand.
    b.game->map.def->cave = 1;
    view.setDefaultFlashLevel(b.game->map.current);
    EXPECT_EQ(view.getFlashLevel(), b.game->profile().dunmere() ? view.maxFlashLevel() - 1 : 4);
    EXPECT_EQ(b.view().at(2, 2), (host::Pixel{0, 0, 0, 255}));
    EXPECT_NE(b.view().at(120, 80), (host::Pixel{0, 0, 0, 255}));
    // A level out of range ends as 0, not as the darkest one.
    view.setFlashLevel(99);
    EXPECT_EQ(b.game->session->flashLevel, 0);
  }
}

// Puts people into the picture through the game's link players, without touching the map's own
// objects.
struct Visitors final : LinkPlayers {
  std::vector<Ref<ObjectEvent>> all;
  // Cell, target and pixel position agree, so the person stands still. The returned reference
  // stays valid when the list grows, because the list holds Refs and not the objects themselves.
  ObjectEvent& add(int x, int y, int look) {
    ObjectEvent& one = *all.emplace_back(make<ObjectEvent>());
    one.cellX = one.targetX = x;
    one.cellY = one.targetY = y;
    one.px = x * CELL;
    one.py = y * CELL;
    one.graphicsId = look;
    return one;
  }
  bool inLinkRoom() override { return true; }
  bool tryInteract(int, int) override { return false; }
  void forceSeatFacing(int, int) override {}
  bool blocks(int, int) override { return false; }
  std::vector<Ref<ObjectEvent>> forDraw() override { return all; }
};

// Leaves hide people below them, not those on a bridge; invisible people are never drawn.
TEST_F(ViewTest, WhatLiesOverheadCoversPeople) {
  ViewBench b("brakken");
  b.enter("HOME_TOWN", 14, 6);
  // With the avatar hidden, the visitor is the only person added after the picture of nobody is
  // taken.
  b.game->player->visible = false;
  Visitors visitors;
  b.game->linkPlayers = &visitors;
  const host::ImageData nobody = b.view();
  ObjectEvent& one = visitors.add(15, 2, 21);  // in the orchard
  auto seen = [&] {
    const host::ImageData now = b.view();
    int pixels = 0;
    for (int y = 0; y < 160; ++y)
      for (int x = 0; x < 240; ++x) pixels += now.at(x, y) != nobody.at(x, y);
    return pixels;
  };
  const int below = seen();
  // Elevation 4 moves the visitor to the list drawn over the leaves, so more of the same figure
  // shows.
  one.elevation = 4;
  const int above = seen();
  EXPECT_GT(below, 0);
  EXPECT_GT(above, below + 30);
  one.invisible = true;
  EXPECT_EQ(seen(), 0);
  // The visitors are destroyed before the bench, so the game must forget them first.
  b.game->linkPlayers = nullptr;
}

// The avatar is placed where the handheld has it, on a picture of any size, and moves by single pixels against the ground.
TEST_F(ViewTest, TheCameraFollowsEveryPixel) {
  ViewBench b("brakken");
  b.enter("HOME_TOWN", 10, 10);
  b.field().view->hideActors = true;
  // The larger picture shows the same middle: its extra width of 240 and height of 160 put the
  // small one at 120, 80.
  const host::ImageData before = b.view(), large = b.view(480, 320);
  b.game->player->px += 5;
  b.game->player->py -= 3;
  const host::ImageData after = b.view();
  b.field().view->setCameraPanning(0, -3);
  const host::ImageData shaken = b.view();
  // The margins keep the shifted lookups, up to x + 5 and down to y - 3, inside the picture.
  for (int y = 8; y < 150; ++y)
    for (int x = 8; x < 230; ++x) {
      ASSERT_EQ(after.at(x, y), before.at(x + 5, y - 3)) << x << ", " << y;
      ASSERT_EQ(shaken.at(x, y), after.at(x, y - 3)) << x << ", " << y;
      ASSERT_EQ(large.at(x + 120, y + 80), before.at(x, y)) << x << ", " << y;
    }
}

// Also onto the next map: every step moves the ground by one pixel.
TEST_F(ViewTest, OneWalksOverTheEdgeWithoutAJolt) {
  ViewBench b("brakken");
  b.enter("HOME_TOWN", 10, 3, "up");
  b.field().view->hideActors = true;
  for (int i = 0; i < 4000; ++i) b.chance.add({0});  // for people who wander about
  const std::string from = b.game->map.current;
  b.input->sourcePress("up", "test");
  b.step();
  host::ImageData before = b.view();
  for (int frame = 0; frame < 100; ++frame) {
    b.step();
    constexpr int ROUND = 128;
    // The count starts at 1 because the step above has already moved the animations once; 127 more
    // complete the cycle of 128.
    for (int i = 1; i < ROUND; ++i) b.tilesets.stepAnimations();  // one full cycle: flowers look as they did
    const host::ImageData now = b.view();
    // Walking up moves the ground down, so each pixel is looked for one row higher in the last
    // picture. Rows start at 1 for that reason, and a sample of the pixels keeps 100 frames quick.
    for (int y = 1; y < 160; y += 7)
      for (int x = 0; x < 240; x += 5) ASSERT_EQ(now.at(x, y), before.at(x, y - 1)) << frame << ": " << x << ", " << y;
    before = now;
  }
  // Without this check the test would also pass if he never reached the edge.
  EXPECT_NE(b.game->map.current, from);
}

TEST_F(ViewTest, ASteadyFrameTakesNothingFromTheHeap) {
  for (const char* edition : {"brakken", "torvane"}) {
    ViewBench b(edition);
    b.enter("HOME_TOWN", 10, 10);
    const Ref<host::Canvas> canvas = b.graphics.newCanvas({.width = 240, .height = 160});
    // The avatar's px runs from 224 down to 160 and back in 128 frames. Drawing goes straight to
    // one canvas, since the bench's view makes a new one for each picture.
    auto walk = [&](int frames) {  // across some cells and back, on a clock that moves the water
      for (int i = 0; i < frames; ++i) {
        b.game->player->px = 160 + std::abs(i % 128 - 64);
        b.tilesets.stepAnimations();
        b.graphics.setTarget(canvas);
        b.field().view->draw({.w = 240, .h = 160});
        b.graphics.present();
      }
    };
    // Two rounds first let caches and buffers grow; the same two rounds again must then allocate
    // nothing.
    walk(256);
    const size_t before = tests::allocations;
    walk(256);
    EXPECT_EQ(tests::allocations - before, 0u) << edition;
  }
}

// A mod's map may have no metatiles, but blocks of 4×4 tiles.
TEST_F(ViewTest, MapsMayBeLaidFromBlocks) {
  ViewBench b("brakken");
  b.enter("HOME_TOWN", 10, 10);
  Ui pictures(*b.game, &b.graphics);  // replaces the bench's own `Ui`
  // The atlas holds two tiles of 8 × 8 pixels: tile 0 is red and tile 1 is blue.
  host::ImageData atlas(16, 8, {200, 0, 0, 255});
  for (int y = 0; y < 8; ++y)
    for (int x = 8; x < 16; ++x) atlas.set(x, y, {0, 0, 200, 255});
  b.cache.files["mod/tiles.png"] = atlas.encodePng();
  auto red = list(), mixed = list();
  for (int i = 0; i < 16; ++i) {
    red->append(0);
    // Entry 5 is the second tile of the second row, so the blue square covers pixels 8 to 15 both
    // ways.
    mixed->append(int(i == 5));
  }
  // Each block has four collision values, one for each of its 2 × 2 cells, row by row: in the
  // second block 0x29 is the cell at 1, 0 and 7 the one at 0, 1.
  b.game->data->child("tilesets")
      .set("MOD", table({{"image", "mod/tiles.png"},
                         {"tilesPerRow", 2},
                         {"blocks", list({red, mixed})},
                         {"collision", list({list({0, 0, 0, 0}), list({0, 0x29, 7, 0})})}}));
  const Ref<MapDef> def = make<MapDef>();
  def->tileset = "MOD";
  def->width = 2;
  def->height = 1;
  // Block numbers count from 0, so the mixed block lies on the left and the red one on the right.
  def->set("blocks", list({1, 0}));
  b.game->data->child("maps").set("BK_CARPET", def);
  b.enter("CARPET", 2, 0);
  EXPECT_TRUE(b.field().collision->isWater(1, 0));
  EXPECT_FALSE(b.field().canEnter(0, 1));
  EXPECT_TRUE(b.field().canEnter(3, 1));
  b.field().view->hideActors = true;
  // The map's corner lies in the picture's.
  b.game->player->px = 112;
  // The picture's corner lies at px + 8 - 120 and py + 8 - 80, so 112 and 72 make both 0.
  b.game->player->py = 72;
  const host::ImageData drawn = b.view();
  // The map is only 64 × 32 pixels, and the ground beyond it is expected to be red too.
  for (int y = 0; y < 160; ++y)
    for (int x = 0; x < 240; ++x) {
      const bool blue = x >= 8 && x < 16 && y >= 8 && y < 16;
      ASSERT_EQ(drawn.at(x, y), (blue ? host::Pixel{0, 0, 200, 255} : host::Pixel{200, 0, 0, 255})) << x << ", " << y;
    }

  // Drawn in greys, they take the colours of generation 2's maps.
  auto shades = [](int red) { return list({list({red, 1, 2}), list({red, 3, 4}), list({red, 5, 6}), list({red, 7, 8})}); };
  // The three times of day share these slots, so the clock cannot change the result. The tiles'
  // palettes count from 1: tile 0 takes the slot with 90 and tile 1 the one with 30.
  auto slots = list({shades(90), shades(30)});
  b.game->data->set("gen2Palettes", table({{"bg", table({{"TOWN", table({{"DAY", slots}, {"MORN", slots}, {"NITE", slots}})}})}}));
  b.game->data->child("tilesets").child("MOD").set("tilePalettes", list({1, 2}));
  // White stands for the first colour of a slot, which is why the pixels below begin with 90, 1, 2
  // and 30, 1, 2.
  b.cache.files["mod/grey.png"] = host::ImageData(16, 8, {255, 255, 255, 255}).encodePng();
  b.game->data->child("tilesets").child("MOD").set("image", "mod/grey.png");
  const host::ImageData dyed = b.view();
  EXPECT_EQ(dyed.at(4, 4), (host::Pixel{90, 1, 2, 255}));
  EXPECT_EQ(dyed.at(12, 12), (host::Pixel{30, 1, 2, 255}));
}

TEST_F(ViewTest, WithoutAMapThereAreWords) {
  ViewBench b("brakken");
  b.enter("HOME_TOWN", 10, 10);
  b.game->map.def = make<MapDef>();
  EXPECT_EQ(b.view().at(200, 100), (host::Pixel{51, 89, 140, 255}));
}

// A mod that shows the map in its own way gets it in two pictures, which are the same where nothing hangs over people's heads.
TEST_F(ViewTest, GroundAndPeopleCanBeTakenApart) {
  ViewBench bench("brakken");
  bench.enter("HOME_TOWN", 12, 8);
  FieldView& view = *bench.field().view;
  const host::ImageData whole = bench.view();
  std::vector<FieldActor::Kind> who;
  // Notes who is drawn and leaves everybody where he stands, so the result can be compared with
  // the whole picture.
  const auto stay = [&](const FieldActor& actor, float x, float y) {
    who.push_back(actor.kind);
    return std::pair(x, y);
  };
  EXPECT_EQ(bench.shot(240, 160,
                       [&] {
                         // The first call draws the ground and returns the map pixel in the
                         // picture's corner: the middle of the avatar's cell less half the
                         // picture. The second adds the people, so it must come after.
                         EXPECT_EQ(view.take({.w = 240, .h = 160}), (Cell{12 * CELL + 8 - 120, 8 * CELL + 8 - 80}));
                         view.take({.w = 240, .h = 160, .stand = stay});
                       }),
            whole);
  EXPECT_EQ(std::ranges::count(who, FieldActor::Kind::Player), 1);

  view.setFlashRadius(24);  // there a dark cave is drawn as light as day
  const host::ImageData further = bench.shot(240, 160, [&] { view.take({.w = 240, .h = 160, .panY = 16}); });
  const host::ImageData ground = bench.shot(240, 160, [&] { view.take({.w = 240, .h = 160}); });
  // Panning by 16 moves the view down, so row 0 shows what was row 16. The last 16 rows have no
  // counterpart, which leaves 144 to compare.
  for (int y = 0; y < 144; ++y) EXPECT_TRUE(std::equal(further.row(y), further.row(y) + 240, ground.row(y + 16))) << y;
}

}  // namespace
}  // namespace gen3
