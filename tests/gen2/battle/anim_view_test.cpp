// The picture of an animation, against one computed pixel by pixel; and animations that fail.
#include "gen2/battle/anim_view.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gen2/battle/anim_fixture.hpp"
#include "host/graphics_fixture.hpp"

namespace gen2 {
namespace {

using host::ImageData;
using host::Pixel;

// Pictures come in these gray shades and get their colours from the stage, so a LIGHT pixel turns
// PINK for the enemy and PALE for the player.
constexpr Pixel WHITE{255, 255, 255}, LIGHT{170, 170, 170}, DARK{85, 85, 85}, BLACK{0, 0, 0}, CLEAR{0, 0, 0, 0};
constexpr Pixel RED{200, 0, 0}, PINK{250, 150, 150}, BLUE{0, 0, 200}, PALE{150, 150, 250}, GREEN{0, 200, 0};

ImageData filled(int width, int height, std::function<Pixel(int, int)> at) {
  ImageData image(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) image.set(x, y, at(x, y));
  return image;
}

// A red enemy with a clear left half and a black foot, a blue player, a green bar and a message box. The sheet's tiles: a block whose left
// half is clear, and a full one.
AnimStage stage() {
  return {
      .picture = [](bool player, const PicOverride& instead) -> std::optional<ImageData> {
        // The substitute is smaller and of another shade than both battlers, so a test can see its
        // size as well as its colour.
        if (instead.kind == PicOverride::Substitute) return ImageData(40, 40, BLACK);
        if (player) return ImageData(48, 48, LIGHT);
        return filled(56, 56, [](int x, int y) { return x < 28 ? CLEAR : y < 48 ? DARK : BLACK; });
      },
      .colors = {{{{255, 255, 255}, {150, 150, 250}, {0, 0, 200}, {0, 0, 0}}},
                 {{{255, 255, 255}, {250, 150, 150}, {200, 0, 0}, {0, 0, 0}}}},
      .sheet = [](std::string_view) { return filled(16, 8, [](int x, int) { return x < 4 ? CLEAR : DARK; }); },
      .palette =
          [](std::string_view) {
            // The sheet's dark pixels take the third colour, GREEN. The two odd neighbours appear
            // in no expected picture, so a wrong shade shows up as a failure.
            return render::Palette{{{255, 255, 255}, {1, 1, 1}, {0, 200, 0}, {9, 9, 9}}};
          },
      .boxes = [] { return filled(160, 144, [](int x, int y) {
                      // The box and the bar already have their final colours. The rest is clear,
                      // so the battlers below show through.
                      return y >= 96 ? BLACK : x < 40 && y < 8 ? Pixel{10, 250, 10} : CLEAR;
                    }); },
  };
}

AnimOptions animation(const std::string& script) {
  // The sheets of the two battlers are crossed over: the head, 6 tiles or 48 pixels wide like the
  // player's picture, is drawn from ENEMYFEET, and the feet, 7 tiles wide, from PLAYERHEAD. X
  // mirrors its tile with flag 32, and P sets attribute 128, which puts it behind the picture. BAD
  // can only restart, so playing it throws.
  Value data = rows(
      "gfx={G={tiles=2,image='sheet.png'}}, oamsets={S={sprites={{tile=0}}},P={sprites={{tile=1,attr=128}}},"
      "HEAD={sprites={{x=-24,tile=0},{x=-16,tile=1},{x=-8,tile=2},{x=0,tile=3},{x=8,tile=4},{x=16,tile=5}}},"
      "FEET={sprites={{x=-28,tile=0},{x=-20,tile=1},{x=-12,tile=2},{x=-4,tile=3},{x=4,tile=4},{x=12,tile=5},{x=20,tile=6}}}},"
      "framesets={F={{'S',9},{'end'}},X={{'S',9,32},{'end'}},P={{'P',9},{'end'}},HEAD={{'HEAD',9}},FEET={{'FEET',9}},BAD={{'restart'}}},"
      "objects={O={frameset='F',gfx='G'},X={frameset='X',gfx='G'},P={frameset='P',gfx='G'},BAD={frameset='BAD'},"
      "BATTLE_ANIM_OBJ_PLAYERHEAD_1ROW={frameset='HEAD',gfx='BATTLE_ANIM_GFX_ENEMYFEET',palette='PAL_BATTLE_OB_PLAYER'},"
      "BATTLE_ANIM_OBJ_ENEMYFEET_1ROW={frameset='FEET',gfx='BATTLE_ANIM_GFX_PLAYERHEAD',palette='PAL_BATTLE_OB_ENEMY'}},"
      "moves={POUND='A'}, scripts={A={" +
      script + "}}");
  // The view finds the script through the move: POUND leads to A.
  return {.data = data, .constants = rows("battleAnimFramesetOrder={'F','X','P','HEAD','FEET','BAD'}"), .env = {.animId = "POUND"}};
}

// The same scene computed without any scroll.
Pixel scene(int x, int y) {
  // Scrolled cases ask for places beyond the screen, and the background is blank there.
  if (x >= 160 || y >= 144) return WHITE;
  if (y >= 96) return BLACK;
  if (x < 40 && y < 8) return {10, 250, 10};
  // The enemy's picture starts at x 96, but its left half is clear, so colour begins at 96 + 28 =
  // 124. Its last 8 lines are the black foot.
  if (x >= 124 && x < 152 && y < 56) return y < 48 ? RED : BLACK;
  if (x >= 16 && x < 64 && y >= 48) return PALE;
  return WHITE;
}

struct Case {
  const char* script;
  int steps;
  std::function<Pixel(int, int)> expected;
};

}  // namespace

TEST(AnimView, ComposesEachLineAsTheHandheldDid) {
  auto inside = [](int x, int y, int left, int top) { return x >= left && x < left + 8 && y >= top && y < top + 8; };
  const Case cases[] = {
      {"{'wait',9}", 1, scene},
      {"{'bgeffect','BATTLE_BG_EFFECT_SHAKE_SCREEN_X',9,2,0},{'wait',9}", 1, [](int x, int y) { return scene((x - 2) & 255, y); }},
      {"{'bgeffect','BATTLE_BG_EFFECT_SHAKE_SCREEN_Y',9,254,0},{'wait',9}", 1, [](int x, int y) { return scene(x, y + 2); }},
      {"{'bgeffect','BATTLE_BG_EFFECT_TACKLE',0,0,0},{'wait',9}", 4, [](int x, int y) { return scene(y <= 0x36 ? x + 4 : x, y); }},
      {"{'bgeffect','BATTLE_BG_EFFECT_WITHDRAW',0,0,69},{'wait',9}", 2,  // one line blank, the others two lower
       [](int x, int y) { return y == 0 ? WHITE : scene(x, y <= 0x36 ? (y - 2) & 255 : y); }},
      {"{'bgp',27},{'wait',9}", 1,
       [](int x, int y) {
         // The byte 27 is 00 01 10 11 in bits, lowest pair first for shade 0. It turns shades 0,
         // 1, 2, 3 into 3, 2, 1, 0, so white and black change places, and so do light and dark.
         Pixel p = scene(x, y);
         return p == WHITE ? BLACK : p == BLACK ? WHITE : p == RED ? PINK : p == PALE ? BLUE : DARK;
       }},
      {"{'bgeffect','BATTLE_BG_EFFECT_FADE_DEZ_TO_LIGHT',0,0,0},{'wait',9}", 3,
       [](int x, int y) {
         // Inside the enemy's square each colour moves one shade lighter, while the black message
         // box keeps its own.
         Pixel p = scene(x, y);
         return x < 96 || y >= 56 ? p : p == RED ? PINK : p == BLACK ? RED : p;
       }},
      {"{'bgeffect','BATTLE_BG_EFFECT_HIDE_DEZ',0,1,0},{'wait',9}", 1,
       [](int x, int y) { return scene(x, y) == PALE ? WHITE : scene(x, y); }},
      {"{'bgeffect','BATTLE_BG_EFFECT_ENTER_DEZ',0,1,0},{'wait',9}", 1,  // 2 × 2 tiles
       [](int x, int y) { return scene(x, y) != PALE || (x >= 32 && x < 48 && y >= 80) ? scene(x, y) : WHITE; }},
      {"{'raisesub'},{'wait',9}", 1, [](int x, int y) { return scene(x, y) != PALE  ? scene(x, y)
                                                               : x >= 24 && y >= 56 ? BLACK
                                                                                    : WHITE; }},
      // Sprites: half a block, its mirror image, and a full one behind the picture.
      {"{'1gfx','G'},{'obj','O',58,66},{'obj','X',78,66},{'obj','P',128,36},{'wait',9}", 1,
       [&](int x, int y) {
         // Sprite places count from 8 left of and 16 above the screen, so 58, 66 is drawn at 50,
         // 50. The mirrored one lies 8 further left: 78 - 8 - 8 = 62. The third, at 120, is hidden
         // from x 124 on, where the enemy's picture begins.
         bool block = (inside(x, y, 50, 50) && x >= 54) || (inside(x, y, 62, 50) && x < 66) || (inside(x, y, 120, 20) && x < 124);
         return block ? GREEN : scene(x, y);
       }},
      // Objects draw the player's head and the enemy's feet; as long as they stand still there is no difference.
      {"{'battlergfx_2row'},{'bgeffect','BATTLE_BG_EFFECT_BATTLEROBJ_1ROW',0,1,0},{'wait',9}", 3, scene},
      {"{'battlergfx_2row'},{'bgeffect','BATTLE_BG_EFFECT_BATTLEROBJ_1ROW',0,0,0},{'wait',9}", 3, scene},
  };
  for (const Case& c : cases) {
    AnimView view;
    view.start(animation(c.script), stage());
    for (int i = 0; i < c.steps; ++i) EXPECT_TRUE(view.step());
    const ImageData& picture = view.compose();
    int wrong = 0;
    for (int y = 0; y < 144; ++y) {
      for (int x = 0; x < 160; ++x) {
        const Pixel p = picture.at(x, y), expected = c.expected(x, y);
        // Equal pixels leave the count alone, and after three wrong ones the rest of the case is
        // silent, so one bad scroll does not print thousands of failures.
        if (p == expected || ++wrong > 3) continue;
        ADD_FAILURE() << c.script << " at " << x << ", " << y << ": " << int(p.r) << " " << int(p.g) << " " << int(p.b) << " not "
                      << int(expected.r) << " " << int(expected.g) << " " << int(expected.b);
      }
    }
  }
}

TEST(AnimView, ShowsEveryFrameAnew) {
  auto window = host::Window::open("tests", {.width = 160, .height = 144, .resizable = false}, host::Window::Driver::Offscreen);
  ASSERT_TRUE(window) << window.error();
  host::Graphics& g = *(*window)->graphics();
  AnimView view;
  view.start(animation("{'bgeffect','BATTLE_BG_EFFECT_SHAKE_SCREEN_X',9,2,0},{'1gfx','G'},{'obj','P',88,48},{'wait',0},{'keepsprites'}"),
             stage());
  EXPECT_TRUE(view.step());
  view.draw(g);
  EXPECT_EQ(host::difference(view.compose(), g.capture()), "");
  EXPECT_FALSE(view.step());
  // Blue occurs nowhere in the scene, so whatever the second draw leaves uncovered can be told
  // apart from what it paints.
  g.clear({0, 0, 1, 1});
  view.draw(g);  // only the sprites that stay
  ImageData expected(160, 144, {0, 0, 255, 255});
  // The sprite at 88, 48 covers 80 to 87 and 32 to 39. It was green while the animation ran and is
  // now RED, the enemy's dark colour, because kept sprites change palette.
  for (int i = 0; i < 64; ++i) expected.set(80 + i % 8, 32 + i / 8, RED);
  EXPECT_EQ(host::difference(expected, g.capture()), "");
}

TEST(AnimView, EndsWhateverHappens) {
  // BAD throws in the second step, and the view has to end quietly instead of passing the
  // exception on. The endless loop is stopped after 1800 steps.
  const std::pair<const char*, int> cases[] = {
      {"{'wait',0},{'obj','BAD',0,0},{'wait',9}", 2}, {"{'wait',0},{'loop',0,'A'}", 1800}, {"{'ret'}", 1}};
  AnimView view;
  for (const auto& [script, steps] : cases) {
    view.start(animation(script), stage());
    // Starts at 1 because the step that returns false is counted too.
    int taken = 1;
    while (view.step()) ++taken;
    EXPECT_EQ(taken, steps) << script;
    EXPECT_FALSE(view.running());
    EXPECT_EQ(view.left(), nullptr);
  }
  view.start(animation("{'1gfx','G'},{'obj','P',88,48},{'keepsprites'}"), stage());
  // With no wait the script is over in its first step, yet the sprite it queued is drawn and kept.
  EXPECT_FALSE(view.step());
  const ImageData* left = view.left();
  ASSERT_TRUE(left);
  EXPECT_EQ(left->at(80, 32), RED);
  // Just right of the sprite the picture is clear, so it can be laid over whatever comes next.
  EXPECT_EQ(left->at(88, 32), CLEAR);
}

}  // namespace gen2
