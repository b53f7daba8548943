// The rules of skins: binds, areas, overlay configurations, places on a surface.
#include "touch/touch_skin.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/frame_window.hpp"
#include "practice/memory_files.hpp"

namespace touch {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Pane : core::FrameWindow {
  int width = 1000, height = 500;
  std::optional<host::WindowMode> mode() override { return host::WindowMode{.width = width, .height = height}; }
};

// The spec is cut at the bars, and its parts are trimmed, lowercased and sorted into buttons, keys
// and hotkeys. Aliases end up as one name, so shoulder_L becomes l, while wobble and the empty
// part land in none of the lists.
TEST(SkinBinds, NamesOfAnyKindInOneSpec) {
  SkinControl control = newControl("A| b |KEY:F5|menu_toggle|wobble||shoulder_L", 0.5, 0.5, 0.2, 0.1);
  EXPECT_THAT(control.buttons, ElementsAre("a", "b", "l"));
  EXPECT_THAT(control.keys, ElementsAre("f5"));
  EXPECT_THAT(control.hotkeys, ElementsAre("menu"));
  EXPECT_EQ(control.rangeX, 0.1);
  EXPECT_TRUE(setBind(control, "nul|wobble|key:").decorative);
  EXPECT_EQ(describeBind("b|reset|key:q"), "GB B + soft_reset + key q");
  EXPECT_EQ(describeBind("nul"), "decoration");
}

TEST(SkinBinds, DirectionsOfAreas) {
  struct Case {
    double dx, dy;
    int sector;
  };
  // Sectors are 45 degrees wide and count from 1 at +x towards +y, so (0, 1) at 90 degrees is 3
  // and (1, -1) at 315 is 8. The exact middle has no direction and goes to 1.
  for (Case c : {Case{1, 0, 1}, {1, 1, 2}, {0, 1, 3}, {-1, 0, 5}, {0, -1, 7}, {1, -1, 8}, {0, 0, 1}})
    for (int sector = 1; sector <= 8; ++sector) EXPECT_EQ(sectorHit(sector, c.dx, c.dy), sector == c.sector) << c.dx << " " << c.dy;

  SkinControl pad = newControl("nul", 0.5, 0.5, 0.3, 0.3);
  pad.reachLeft = 2;
  auto cells = expandDirectional(pad, {"up", "down", "left", "right"});
  ASSERT_EQ(cells.size(), 8u);
  EXPECT_THAT(cells[0].buttons, ElementsAre("left", "up"));
  EXPECT_NEAR(cells[4].x - cells[1].x, 0.1, 1e-12);
  EXPECT_NEAR(cells[3].rangeX, 0.05, 1e-12);
  // The pad reaches 2 × 0.15 to the left of 0.5, which is 0.2. The left cell has its middle at 0.4
  // and a half width of 0.05, so it needs (0.4 - 0.2) / 0.05 = 4 to get there. The middle column
  // has no outer side on the left and keeps 1.
  EXPECT_EQ(cells[3].reachLeft, 4);  // reaches outwards as far as the pad does
  EXPECT_EQ(cells[1].reachLeft, 1);
}

const char* OVERLAY = R"(
# a comment = 7
overlays = 2.9
overlays_are_fun
overlay0_name = "My Portrait"  # of a phone
overlay0_overlay = img/deck.png  // drawn at night
overlay0_full_screen = true
overlay0_normalized = "true"
overlay0_range_mod = 1.5
overlay0_rect = "0,0.25 0.5,0x1"
overlay0_viewport = "0,0,1"
overlay0_descs = 4
overlay0_desc0 = "a,0.1,0.2,RADIAL,-0.05,0.06" # note
overlay0_desc0_reach_x = 2
overlay0_desc0_reach_left = 1.5
overlay0_desc0_next_target = "second"
overlay0_desc1 = "b,0.1,0.2,rect,0.05"
overlay0_desc2 = "abxy_area,0.8,0.5,radial,0.1,0.1"
overlay0_desc2_overlay = abxy.png
overlay0_desc2_up = "start"
overlay0_desc3 = "retrok_F1|overlay_next,5,nan,oval,.5,1e-1"
overlay1_name = second
overlay1_name = third
overlay1_descs = 0
)";

TEST(SkinOverlay, ReadsWhatPeopleWrite) {
  auto skin = parseOverlay(OVERLAY);
  ASSERT_TRUE(skin) << skin.error();
  ASSERT_EQ(skin->pages.size(), 2u);
  const SkinPage& page = skin->pages[0];
  EXPECT_EQ(page.name, "My Portrait");
  EXPECT_EQ(page.imagePath, "img/deck.png");
  EXPECT_EQ(page.orient, Orient::Portrait);
  EXPECT_EQ(page.aspect, PORTRAIT_ASPECT);
  EXPECT_EQ(page.rect, (SkinBox{0, 0.25, 0.5, 1}));
  EXPECT_FALSE(page.viewport);
  EXPECT_EQ(skin->pages[1].name, "third");
  EXPECT_THAT(skin->warnings, ElementsAre("My Portrait is missing desc 1", "third has no base image: desc coordinates read as normalized"));

  // Desc 0 gives one control, desc 1 is dropped because its second range is missing, desc 2 gives
  // its art and eight sectors, and desc 3 gives one. Sector n of the area therefore sits at index
  // n + 1: index 8 is sector 7, up, which the _up line rebinds to start.
  ASSERT_EQ(page.controls.size(), 1 + 1 + 8 + 1u);
  const SkinControl& a = page.controls[0];
  EXPECT_TRUE(a.radial);
  EXPECT_EQ(a.rangeX, 0.05);
  EXPECT_EQ(a.rangeMod, 1.5);
  EXPECT_THAT((std::array{a.reachLeft, a.reachRight, a.reachUp}), ElementsAre(1.5, 2, 1));
  EXPECT_TRUE(page.controls[1].decorative);  // the area's art, then its eight directions
  EXPECT_EQ(page.controls[1].imagePath, "abxy.png");
  EXPECT_THAT(page.controls[2].buttons, ElementsAre("a"));
  EXPECT_THAT(page.controls[3].buttons, ElementsAre("a", "b"));
  EXPECT_TRUE(page.controls[6].decorative);
  EXPECT_THAT(page.controls[8].buttons, ElementsAre("start"));
  const SkinControl& last = page.controls[10];
  EXPECT_THAT(last.keys, ElementsAre("f1"));
  // nan falls back to 0.5, but 5 is kept although it lies outside the page.
  EXPECT_THAT((std::array{last.x, last.y, last.rangeX, last.rangeY}), ElementsAre(5, 0.5, 0.5, 0.1));

  // What we write can be read again: areas are whole.
  auto again = parseOverlay(toRetroArchConfig(*skin));
  ASSERT_TRUE(again);
  ASSERT_EQ(again->pages[0].controls.size(), page.controls.size());
  for (size_t i = 0; i < page.controls.size(); ++i) {
    const SkinControl &was = page.controls[i], &now = again->pages[0].controls[i];
    EXPECT_EQ(was.buttons, now.buttons);
    EXPECT_EQ(was.sector, now.sector);
    EXPECT_EQ(was.areaNames, now.areaNames);
    // Compared without a tolerance, so the writer has to print enough digits for these doubles to
    // come back unchanged.
    EXPECT_EQ((std::array{was.x, was.y, was.rangeX, was.rangeY, was.reachLeft}),
              (std::array{now.x, now.y, now.rangeX, now.rangeY, now.reachLeft}));
  }
}

TEST(SkinOverlay, RefusesNothingAndTooMuch) {
  for (const char* none : {"", "overlays = 0", "overlays = -3", "overlays = many", "overlays = inf"})
    EXPECT_EQ(parseOverlay(none).error(), "no overlays") << none;
  EXPECT_EQ(parseOverlay("overlays = 1e9").error(), "too many overlays");
  EXPECT_EQ(parseOverlay("overlays = 1\noverlay0_descs = 1e9").error(), "too many controls");
  // A count of 8000 is accepted though none of the descs exist, and the list of warnings must not
  // grow along with it.
  auto gaps = parseOverlay("overlays = 1\noverlay0_normalized = true\noverlay0_descs = 8000");
  ASSERT_TRUE(gaps);
  EXPECT_LE(gaps->warnings.size(), 100u);
}

TEST(SkinPlaces, PageBox) {
  struct Case {
    double aspect;
    Anchor anchor;
    SkinBox surface, box;
  };
  // The page takes the largest box of its aspect: 500 × 16 / 9 = 888.889 wide, which leaves
  // 111.111 to share or to put on the left. Without an anchor a portrait page sits at the bottom,
  // where thumbs are (2400 - 1920 = 480), and the others are centred, as in (2400 - 810) / 2 =
  // 795.
  for (Case c : {Case{16.0 / 9, Anchor::None, {0, 0, 1000, 500}, {55.556, 0, 888.889, 500}},
                 {16.0 / 9, Anchor::Right, {0, 0, 1000, 500}, {111.111, 0, 888.889, 500}},
                 {9.0 / 16, Anchor::None, {0, 0, 1080, 2400}, {0, 480, 1080, 1920}},
                 {9.0 / 16, Anchor::Top, {7, 9, 1080, 2400}, {7, 9, 1080, 1920}},
                 {4.0 / 3, Anchor::None, {0, 0, 1080, 2400}, {0, 795, 1080, 810}}}) {
    SkinPage page;
    page.fullScreen = false;
    page.aspect = c.aspect;
    page.anchor = c.anchor;
    SkinBox box = pageBox(&page, c.surface);
    EXPECT_NEAR(box.x, c.box.x, 0.001);
    EXPECT_NEAR(box.y, c.box.y, 0.001);
    EXPECT_NEAR(box.w, c.box.w, 0.001);
    EXPECT_NEAR(box.h, c.box.h, 0.001);
    page.fullScreen = true;  // and its aspect is unknown
    EXPECT_EQ(pageBox(&page, c.surface), c.surface);
  }
}

TEST(SkinPlaces, ThePicture) {
  SkinPage deck;
  deck.fullScreen = false;
  deck.aspect = PORTRAIT_ASPECT;
  deck.viewport = SkinBox{0, 0, 1, 0.5};
  SkinBox phone{0, 0, 1080, 2400};
  // The deck is 1920 high and starts at 480. Its viewport is the upper half, 960, and because it
  // touches the deck's top edge it grows up to the top of the surface. Moved down by 30 pixels it
  // no longer touches, and stays at 480 + 30 = 510.
  EXPECT_EQ(static_cast<SkinBox>(*pageViewport(&deck, phone)), (SkinBox{0, 0, 1080, 960 + 480}));  // and the room above the deck
  deck.viewport->y = 30.0 / 1920;
  EXPECT_EQ(pageViewport(&deck, phone)->y, 510);
  deck.viewport->w = 0;
  EXPECT_FALSE(pageViewport(&deck, phone));

  SkinPage half;
  half.screenRemainder = true;
  half.rect = {0, 0.5, 1, 0.5};
  EXPECT_EQ(static_cast<SkinBox>(*pageViewport(&half, {0, 0, 1000, 1000})), (SkinBox{0, 0, 1000, 500}));
  half.rect = {};
  EXPECT_FALSE(pageViewport(&half, {0, 0, 1000, 1000}));
}

TEST(SkinPlaces, Hits) {
  SkinPage page;
  SkinBox surface{0, 0, 200, 200};
  auto hit = [&](const SkinControl& control, double x, double y, bool held = true) { return hits(page, control, surface, x, y, held); };
  // A width of 0.1 on 200 pixels is 10 to either side of 100. With reachLeft at 2 the control
  // spans 80 to 110, edges included; rangeMod stretches that to 115 on the right, but only for a
  // finger that already holds it.
  SkinControl rect = newControl("a", 0.5, 0.5, 0.1, 0.1);
  rect.reachLeft = 2;
  EXPECT_TRUE(hit(rect, 81, 100));
  EXPECT_TRUE(hit(rect, 110, 110));
  EXPECT_FALSE(hit(rect, 111, 100));
  rect.rangeMod = 1.5;
  EXPECT_FALSE(hit(rect, 112, 100, false));
  EXPECT_TRUE(hit(rect, 112, 100));
  rect.reachLeft = 0;
  EXPECT_FALSE(hit(rect, 99, 100));
  SkinControl round = newControl("a", 0.5, 0.5, 0.1, 0.1, true);
  // Inside the ellipse: 0.7² + 0.7² = 0.98. Half a pixel further it is 1.125, though the square
  // would still be hit.
  EXPECT_TRUE(hit(round, 107, 107));
  EXPECT_FALSE(hit(round, 107.5, 107.5));
}

TEST(SkinPages, FollowTheDisplayAndTheHotkeys) {
  import::MemoryFiles files;
  Pane pane;
  TouchSkin skins(files, pane);
  EXPECT_FALSE(skins.page());
  auto skin = TouchSkin::newSkin();
  skin->pages.resize(3);
  skin->pages[0].name = "my Portrait page";
  skin->pages[1].name = "keys";
  skin->pages[2].name = "LANDSCAPE";
  skins.setActive(skin);
  EXPECT_EQ(skins.page()->name, "LANDSCAPE");
  // The step from the last page wraps to the first, and the display, wider than high, sends it
  // back to the landscape page.
  EXPECT_EQ(skins.nextPage()->name, "LANDSCAPE");  // page 1 is for portrait
  EXPECT_EQ(skins.setPage(2.7)->name, "keys");     // no lock: stays
  EXPECT_EQ(skins.nextPage("nowhere")->name, "keys");
  pane.height = 2000;
  EXPECT_EQ(skins.setPage(4)->name, "my Portrait page");
  skins.autoOrient = false;
  // Page 0 wraps to the last one, and with autoOrient off the tall window does not object.
  EXPECT_EQ(skins.setPage(0)->name, "LANDSCAPE");
  EXPECT_TRUE(skins.decorativeOnly());
  // A surface without width is not taken, so the size of the window still counts.
  skins.setSurface({0, 0, 0, 10});
  EXPECT_EQ(skins.surface(), (SkinBox{0, 0, 1000, 2000}));
}

}  // namespace
}  // namespace touch
