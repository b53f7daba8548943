// How battles look. Colours are checked against the same screen in greys, positions against the screen at rest: what an effect does to a
// picture is computed here a second time, pixel by pixel.
#include <gtest/gtest.h>

#include "gen1/battle/battle_look.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/wide_battle.hpp"
#include "gen1/creatures/sprites.hpp"
#include "practice/imported.hpp"
#include "render/renderer_fixture.hpp"

namespace gen1 {
namespace {

using host::ImageData;
using render::PaletteFX;

// A wild battle of the practice edition at its menu, in a window that is higher than the picture.
struct Seen : testing::Test {
  // Importing the edition is done once for the whole suite. Each test works on deep copies of its
  // tables, so what one changes cannot reach the next.
  static void SetUpTestSuite() { edition = std::make_unique<practice::Imported>("tobrin"); }
  static void TearDownTestSuite() { edition = nullptr; }
  static inline std::unique_ptr<practice::Imported> edition;
  // The picture is drawn at twice its size: 608 is 2 * 304, the wide layout's full width, and 400
  // leaves 56 rows above and below the 2 * 144 of the picture.
  static constexpr int WIDTH = 608, HEIGHT = 400;

  render::Stage stage{WIDTH, HEIGHT};
  PaletteFX& palettes = stage.renderer->palettes;
  SeededRandom random{1};
  Ref<Game> game;
  Ref<BattleState> battle;

  void SetUp() override {
    // Files lose their edition prefix, which is seven characters long, before they go into the
    // cache.
    for (const auto& [path, bytes] : edition->files.files)
      if (path.starts_with("tobrin/")) stage.bench.cache.files[path.substr(7)] = bytes;
    core::Services s = stage.bench.services();
    // The same services as the bench's, except for the random source: a fixed seed makes the same
    // battle in each run.
    game =
        make<Game>(core::Services{s.runtime, s.versions, s.version, s.cache, s.persistence, s.caches, s.clock, random, s.pacing, s.input});
    for (const auto& [name, table] : *edition->data.tables()) game->data->set(name, deepCopy(table));
    game->renderer = &*stage.renderer;
    game->save->child("party").append(Kivvet::make(game->data, "STARTER_FIRE", 12, random));
    battle = newWild(*game, "DEZ_004", 9);
    game->stack->push(battle);
    // Pressing on every fourth step leaves steps without the button in between, so each press
    // counts as a new one. The limit keeps a battle that never reaches its menu from hanging the
    // suite.
    for (int i = 0; i < 3000 && battle->phase != BattlePhase::Menu; ++i) step(i % 4 ? nullptr : "a");
    ASSERT_EQ(battle->phase, BattlePhase::Menu);
  }
  void step(const char* button = nullptr) {
    // The press has to come before the input step for this update to see it, and the release comes
    // after the update.
    if (button) game->input->sourcePress(button, "test");
    game->input->step();
    game->stack->update(1 / 60.0);
    if (button) game->input->sourceRelease(button, "test");
  }
  // Registers an animation made of this one effect and starts it. Nothing moves on until a test
  // calls fx->update().
  void play(const char* effect, bool player) {
    game->data->get("battle_anims")["moveAnims"].table()->set("PROBE", table({{"seq", list({table({{"effect", effect}})})}}));
    ASSERT_TRUE(battle->fx->startAnimation({.anim = "PROBE", .attackerIsPlayer = player}));
  }

  ImageData window() {
    render::Renderer& r = *stage.renderer;
    // A width or height of 0 in the framing stands for the handheld's 160 by 144.
    const Framing look = battle->framing();
    r.setUISize(look.uiWidth ? look.uiWidth : 160, look.uiHeight ? look.uiHeight : 144);
    r.beginFrame(false);
    game->stack->draw();
    r.endFrame(*battle->sgbPalettes());
    ImageData seen = stage.g().capture();
    stage.g().present();
    return seen;
  }
  ImageData screen() {  // scaled down to the handheld's pixels
    ImageData seen = window();
    auto [w, h] = stage.renderer->uiSize();
    ImageData picture(w, h);
    // Takes the upper left pixel of each 2 by 2 block. A picture w wide covers 2 * w pixels around
    // the window's centre, hence the start at WIDTH / 2 - w: 144 for the classic layout, 0 for the
    // wide one.
    for (int y = 0; y < h; ++y)
      for (int x = 0; x < w; ++x) picture.set(x, y, seen.at(WIDTH / 2 - w + 2 * x, HEIGHT / 2 - h + 2 * y));
    return picture;
  }
  // No update runs here, so a grey and a coloured picture taken one after the other show the same
  // moment. The ramp is put back, which is why they may be taken in either order, even as
  // arguments of one call.
  ImageData greys() {
    palettes.setRamp(PaletteFX::GRAYS);
    ImageData picture = screen();
    palettes.setRamp({});
    return picture;
  }
  // Takes both pictures off the screen, the enemy's and the player's own, and leaves the rest.
  void hide(bool hidden) { battle->enemyHidden = battle->fx->sendingOut = hidden; }
};

ImageData part(const ImageData& picture, int x, int y, int w, int h) {
  ImageData cut(w, h);
  // paste takes the target position first and the source position second, here and in the tests
  // below.
  cut.paste(picture, 0, 0, x, y, w, h);
  return cut;
}

}  // namespace

TEST_F(Seen, EveryZoneWearsItsPaletteWhateverTheScreenDoes) {
  auto named = [&](std::string_view name) { return *palettes.pal(*game->data, name); };
  auto expected = [&](const ImageData& grey) {
    const render::Palette own = *palettes.dezPal(*game->data, "STARTER_FIRE"), foe = *palettes.dezPal(*game->data, "DEZ_004");
    const render::Palette ownBar = named("REDBAR"), foeBar = named("YELLOWBAR");
    ImageData coloured = grey;
    for (int y = 0; y < 144; ++y)
      for (int x = 0; x < 160; ++x) {
        // The first match wins, so the order matters: the bottom box takes all columns before the
        // upper zones are tried. The zones belong to places on the screen and do not move with the
        // picture.
        const render::Palette& colors = y >= 96                      ? own
                                        : x >= 88 && y < 56          ? foe
                                        : x < 72 && y >= 32          ? own
                                        : x >= 8 && x < 88 && y < 32 ? foeBar
                                                                     : ownBar;
        coloured.set(x, y, render::shown(grey.at(x, y), colors));
      }
    return coloured;
  };
  // Filled lengths of 5 and 20 pixels choose the red and the yellow bar palette, so the two bars
  // can be told apart.
  battle->player->shownPx = 5;
  battle->enemy->shownPx = 20;
  auto check = [&](const char* what) {
    for (const char* mode : {"gbc", "sgb"}) {
      palettes.setMode(mode);
      EXPECT_EQ(host::difference(expected(greys()), screen()), "") << what << " in " << mode;
    }
  };
  check("at rest");
  battle->fx->applyHit({.animType = 5});
  battle->fx->update();
  // Makes sure the screen really is displaced; otherwise the next check would only repeat the one
  // at rest.
  ASSERT_EQ(battle->fx->shake(), std::pair(2, 0));
  check("shaken");
  // Nothing is reset between the checks, so each effect is added to those before it.
  play("SE_DARK_SCREEN_PALETTE", true);
  check("dark and shaken");
  play("SE_WAVY_SCREEN", true);
  check("dark, shaken, in waves");
}

TEST_F(Seen, FourGreysAreRecolouredOnce) {
  // Taken before the mode changes, as the key for the comparison below.
  ImageData grey = greys();
  palettes.setMode("og_inv");
  const render::Rgb paper = palettes.paperShade();
  std::map<uint8_t, host::Pixel> shades;  // the mode's colours, by grey
  ImageData inverted = screen();
  for (int y = 0; y < 144; ++y)
    for (int x = 0; x < 160; ++x) {
      // The first pixel of each grey records its colour, and later ones must agree. A part of the
      // screen that was recoloured twice, or not at all, would break the agreement.
      auto [known, isNew] = shades.try_emplace(grey.at(x, y).r, inverted.at(x, y));
      ASSERT_EQ(known->second, inverted.at(x, y)) << x << ", " << y;
    }
  EXPECT_EQ(shades.size(), 4u);
  // The lightest grey must become the same colour that the renderer uses as paper.
  EXPECT_EQ(shades[255], render::pixelOf(paper));
}

TEST_F(Seen, WavesBendEachLineAndMoveUp) {
  ImageData rest = greys();
  play("SE_WAVY_SCREEN", true);
  for (int frame = 0; frame < 3; ++frame, battle->fx->update()) {
    ImageData bent = greys();
    for (auto [line, by] : {std::pair(2, 0), {5, 2}, {7, 1}, {9, 0}, {12, -2}, {21, 2}, {108, -2}, {133, 2}})
      EXPECT_EQ(host::difference(part(rest, 4 - by, line - frame, 150, 1), part(bent, 4, line - frame, 150, 1)), "")
          << line << " in frame " << frame;
  }
}

TEST_F(Seen, PicturesSinkRiseAndAreSqueezedInTheirPlaces) {
  using Kind = PictureFx::Kind;
  const ImageData rest = part(greys(), 96, 0, 56, 56);
  // The same area without the picture serves as the ground on which the expected stages are built.
  hide(true);
  const ImageData empty = part(greys(), 96, 0, 56, 56);
  hide(false);
  // Starts each kind from a reset, so the frames are counted from its own beginning.
  auto after = [&](Kind kind, int frames) {
    battle->fx->reset();
    battle->fx->startPicKind(battle->enemy, kind);
    for (int i = 0; i < frames; ++i) battle->fx->update();
    return part(greys(), 96, 0, 56, 56);
  };
  ImageData squeezed = empty;  // after four passes the columns – – 1 2 7 – – are left
  // The places and columns count from 0 in strips of 8 pixels, so columns 0, 1 and 6 are the 1, 2
  // and 7 named above.
  for (auto [place, column] : {std::pair(2, 0), {3, 1}, {4, 6}}) squeezed.paste(rest, place * 8, 0, column * 8, 0, 8, 56);
  EXPECT_EQ(host::difference(squeezed, after(Kind::Squish, 10)), "");
  ImageData sunk = empty;
  // After nine frames the picture stands 24 rows lower, and what passes the bottom of its 56 rows
  // is cut off.
  sunk.paste(rest, 0, 24, 0, 0, 56, 32);
  EXPECT_EQ(host::difference(sunk, after(Kind::SlideDown, 9)), "");
  ImageData risen = empty;
  // When rising, only the lowest 24 rows are there after five frames, at their final height; the
  // 32 above them are still empty.
  risen.paste(rest, 0, 32, 0, 32, 56, 24);
  EXPECT_EQ(host::difference(risen, after(Kind::SlideUp, 5)), "");
  ImageData gone = empty;
  // The picture has moved 24 columns to the right, so only its left 32 still fit.
  gone.paste(rest, 24, 0, 0, 0, 32, 56);
  EXPECT_EQ(host::difference(gone, after(Kind::SlideOff, 6)), "");

  play("SE_MINIMIZE_DEZ", false);
  const ImageData tiny = part(greys(), 96, 0, 56, 56);
  EXPECT_NE(host::difference(empty, tiny), "");
  // after() resets the effects first, so the small picture has to survive a reset, and a blink one
  // frame old still shows it.
  EXPECT_EQ(host::difference(tiny, after(Kind::Blink, 1)), "");
  play("SE_FLASH_ENEMY_DEZ_PIC", true);

  battle->fx->reset();
  battle->enemy->fainted = true;
  // A fainted creature is not drawn at rest, but the faint animation started next must still show
  // it sinking.
  EXPECT_EQ(host::difference(empty, part(greys(), 96, 0, 56, 56)), "");
  battle->fx->startFaint(battle->enemy);
  // Fainting brings the picture down 24 rows in 6 frames, where SlideDown needed 9.
  for (int i = 0; i < 6; ++i) battle->fx->update();
  EXPECT_EQ(host::difference(sunk, part(greys(), 96, 0, 56, 56)), "");
}

TEST_F(Seen, ListsOfMovesStandWhereThePicturesWere) {
  for (BattlePhase phase : {BattlePhase::MoveSelect, BattlePhase::MimicSelect}) {
    battle->phase = phase;
    // From this row down the list must cover the pictures, so hiding them changes nothing there.
    // Above it the upper part of the player's picture stays visible, 24 rows for one list and 16
    // for the other.
    int top = phase == BattlePhase::MoveSelect ? 64 : 56;
    ImageData with = greys();
    hide(true);
    ImageData without = greys();
    hide(false);
    EXPECT_EQ(host::difference(part(without, 0, top, 160, 144 - top), part(with, 0, top, 160, 144 - top)), "");
    EXPECT_NE(host::difference(part(without, 0, 40, 72, top - 40), part(with, 0, 40, 72, top - 40)), "");
  }
}

TEST_F(Seen, TheWideFieldKeepsEveryPixelOfThePictures) {
  ImageData classic = greys();
  game->options->set("battleLayout", "wide");
  ImageData wide = greys();
  ASSERT_EQ(wide.width(), 304);
  // The pictures are moved but not scaled: the enemy's goes 136 pixels to the right, the player's
  // 20 to the right and 8 down.
  EXPECT_EQ(host::difference(part(classic, 96, 0, 56, 56), part(wide, 232, 0, 56, 56)), "");
  EXPECT_EQ(host::difference(part(classic, 8, 40, 56, 56), part(wide, 28, 48, 56, 56)), "");

  // With the extended HUD the boxes lie at the window's edges.
  ImageData inside = window();
  game->options->set("battleHud", "extended");
  ImageData docked = window();
  // Rows of the window above the centred picture: (400 - 288) / 2 = 56.
  const int above = (HEIGHT - 288) / 2;
  // Docked boxes keep their distance to the picture's edge, now measured from the window's. The
  // text box begins 288 - 208 = 80 above the bottom and the player's status 288 - 112 = 176, while
  // the enemy's status moves to the very top.
  EXPECT_EQ(host::difference(part(inside, 0, above + 208, WIDTH, 80), part(docked, 0, HEIGHT - 80, WIDTH, 80)), "");
  EXPECT_EQ(host::difference(part(inside, 0, above, 256, 64), part(docked, 0, 0, 256, 64)), "");
  EXPECT_EQ(host::difference(part(inside, 368, above + 112, 240, 80), part(docked, 368, HEIGHT - 176, 240, 80)), "");

  // A screen that opens over the battle is visible.
  game->stack->push(make<StatBox>(*game, battle->player->dez->stats));
  docked = window();
  // With another screen on top both HUD settings must give the same window.
  game->options->set("battleHud", "standard");
  EXPECT_EQ(host::difference(window(), docked), "");

  AnimSprite sprite{.x = 48};
  EXPECT_EQ(WideBattle::animationOffset({&sprite, 1}), std::pair(26, 8));
  EXPECT_EQ(WideBattle::animationOffset({}), std::pair(0, 0));
}

TEST_F(Seen, ARebuiltBattleLooksAsBefore) {
  const ImageData before = greys();
  battle->exit();
  // The option changes while the battle is away, so resuming has to read it anew: the battle is no
  // longer opaque, yet its own picture stays the same.
  game->options->set("battleBg", "world");
  battle->resumeCheckpoint();
  EXPECT_FALSE(battle->isOpaque);
  EXPECT_EQ(host::difference(before, greys()), "");
}

TEST_F(Seen, ModsHideBoxesAndWhatLiesOverThem) {
  ImageData rest = greys();
  std::vector<const Object*> asked;
  // The hooks registered below share this variable by reference, so changing it changes what each
  // of them answers next.
  Value answer = false;
  auto wrap = [&](events::Hook hook) {
    stage.bench.runtime.wrap(
        hook,
        [&](events::Next, Args a) {
          // The first argument is the object the question is about. The next handler is not
          // called, so the answer stands alone.
          asked.push_back(argument(a, 0).object());
          return Results(answer);
        },
        "mod");
  };
  wrap(events::Hook::BattleStatusHudVisible);
  const ImageData hidden = greys();
  EXPECT_NE(host::difference(part(rest, 0, 0, 88, 32), part(hidden, 0, 0, 88, 32)), "");
  EXPECT_EQ(host::difference(part(rest, 0, 96, 160, 48), part(hidden, 0, 96, 160, 48)), "");
  // An answer that is no boolean is ignored, and the box stays visible.
  answer = "maybe";
  EXPECT_EQ(host::difference(rest, greys()), "");

  wrap(events::Hook::BattleBottomUiVisible);
  auto box = make<StatBox>(*game, battle->player->dez->stats), outside = make<StatBox>(*game, battle->player->dez->stats);
  game->stack->push(box);
  auto visible = [&](const core::ScreenState& state, bool query) { return bottomVisible(game->runtime, *game->stack, state, query); };
  asked.clear();
  EXPECT_TRUE(visible(*box, true));
  // The battle is asked before the screen that lies over it. Both still get the unusable "maybe",
  // so the bottom box counts as visible.
  EXPECT_EQ(asked, (std::vector<const Object*>{battle.get(), box.get()}));
  answer = false;
  EXPECT_FALSE(visible(*box, false));
  asked.clear();
  EXPECT_TRUE(visible(*outside, false));  // a question on the map belongs to no battle
  EXPECT_TRUE(asked.empty());

  answer = true;
  EXPECT_FALSE(caughtMarkerVisible(*battle));
  wrap(events::Hook::BattleCaughtMarkerVisible);
  // A hook that says true cannot show the marker for a creature that is not owned.
  EXPECT_FALSE(caughtMarkerVisible(*battle));
  game->save->child("kivdex").child("owned").set("DEZ_004", true);
  EXPECT_TRUE(caughtMarkerVisible(*battle));
  answer = 1;
  // Unlike the boxes above, the marker needs a real true: a 1 hides it.
  EXPECT_FALSE(caughtMarkerVisible(*battle));
}

TEST(BattleLook, OptionsDecideWhatSurroundsABattle) {
  struct Case {
    const char *layout, *fit, *hud, *bg, *mode;
    bool extended, world;
  };
  // The HUD is extended only in the wide layout with a known fit. It reaches into the world only
  // with the fixed fit and a world background; with fill, that background becomes white. Unknown
  // values fall back to white and to the normal HUD.
  for (const Case& c : {Case{"og", "fixed", "extended", "world", "world", false, false},
                        {"wide", "fixed", "extended", "world", "world", true, true},
                        {"wide", "fixed", "extended", "black", "black", true, false},
                        {"wide", "fill", "extended", "world", "white", true, false},
                        {"wide", "fill", "standard", "world", "world", false, false},
                        {"wide", "odd", "extended", "odd", "white", false, false}}) {
    BattleLayout layout(*table({{"battleLayout", c.layout}, {"battleFit", c.fit}, {"battleHud", c.hud}, {"battleBg", c.bg}}));
    EXPECT_EQ(std::tuple(layout.bgMode, layout.extendedHUD, layout.extendedWorldHUD()),
              std::tuple(std::string_view(c.mode), c.extended, c.world))
        << c.layout << c.fit << c.hud << c.bg;
  }
  EXPECT_EQ(BattleLayout(*table()).bgMode, "white");
}

TEST_F(Seen, WhoeverIsFoughtFromAfarIsAPlayer) {
  // Each call makes a new creature, so the two sides share none.
  auto party = [&] { return list({Kivvet::make(game->data, "DEZ_004", 9, random)}); };
  const Ref<BattleState> linked = newLinked(*game, party(), party(), "BEN", random, false);
  game->stack->push(linked);
  EXPECT_EQ(linked->fx->trainerPic, Sprites::PLAYER_FRONT);
}

TEST(BattlePictures, StandOnTheirFeetAtEverySize) {
  // Paints a solid block on a clear picture and returns width, height, and the empty space below
  // and to the left as measure() finds them.
  auto measured = [](const char* path, int size, host::Rect content) {
    ImageData picture(size, size);
    for (int y = 0; y < int(content.h); ++y)
      for (int x = 0; x < int(content.w); ++x) picture.set(int(content.x) + x, int(content.y) + y, {0, 0, 0, 255});
    BattleArt art{.path = path, .width = size, .height = size};
    art.measure(picture);
    return std::array{art.width, art.height, art.padBottom, art.padLeft};
  };
  // The block ends at row 35 of 40, which leaves 5 below it, and begins at column 3.
  EXPECT_EQ(measured("assets/generated/battle/front/x.png", 40, {3, 5, 10, 30}), (std::array{40, 40, 5, 3}));
  // A picture with nothing on it counts as padding over its full size.
  EXPECT_EQ(measured("assets/generated/battle/front/x.png", 32, {0, 0, 0, 0}), (std::array{32, 32, 32, 32}));
  // The path decides what is a back picture: these count as 28 by 28 without padding, whatever was
  // painted. A file called just b.png is not one of them.
  EXPECT_EQ(measured("assets/generated/battle/back/x1.png", 32, {3, 5, 10, 10}), (std::array{28, 28, 0, 0}));
  EXPECT_EQ(measured("assets/generated/battle/redb.png", 32, {3, 5, 10, 10}), (std::array{28, 28, 0, 0}));
  EXPECT_EQ(measured("assets/generated/battle/b.png", 32, {0, 0, 32, 32}), (std::array{32, 32, 0, 0}));

  EXPECT_EQ(foeSlot(56, 56), (PicPlace{96, 0}));
  // Smaller pictures are centred in the 56 by 56 field and stand on its floor: 96 + (56 - 40) / 2
  // = 104 and 56 - 40 = 16.
  EXPECT_EQ(foeSlot(40, 40), (PicPlace{104, 16}));
  // Scaling keeps the centre and the feet in place: at 112 pixels wide the left edge is 124 - 56 =
  // 68, and the top is 56 - 112 = -56.
  EXPECT_EQ(frontPlacement({96, 0}, 56, 56, 2), (PicPlace{68, -56}));
  // The feet stand on row 96, so padding below them is scaled and pushed under it: 96 + 4 * 2 - 64
  // = 40. Padding on the left pulls the picture back from column 8, as in 8 - 3 = 5.
  EXPECT_EQ(backPlacement({.width = 32, .height = 32, .padBottom = 4}, 2), (PicPlace{8, 40}));
  EXPECT_EQ(backPlacement({.width = 28, .height = 28, .padLeft = 3}, 1), (PicPlace{5, 68}));

  Value data =
      table({{"kivvet", table({{"MOSS", table({{"battleScaleFront", 3}})}})},
             {"battle_sprite_scales", table({{"_owners", table({{"big", "mod"}})}, {"big", table({{"path", "a.png"}, {"scale", 1.5}})}})}});
  // A scale registered for the picture's path comes before the one of the species. Without either,
  // a back picture is doubled.
  EXPECT_EQ(battleScale(data, PicSide::Back, "a.png", "MOSS"), 1.5);
  EXPECT_EQ(battleScale(data, PicSide::Front, "b.png", "MOSS"), 3);
  EXPECT_EQ(battleScale(data, PicSide::Back, "b.png", "MOSS"), 2);
}

TEST(BattlePictures, TrainersMayBorrowThem) {
  Value gang = table({{"pic", "gang.png"}, {"picGangDuo", "duo.png"}});
  Value data = table({{"trainers", table({{"OPP_GANG", gang}, {"OPP_BOY", table({{"pic", "boy.png"}, {"trueColor", true}})}})}});
  EXPECT_EQ(trainerPicPath(data, gang, "OPP_GANG", 41), "gang.png");
  // The second picture is used for party 42, while party 41 still has the ordinary one.
  EXPECT_EQ(trainerPicPath(data, gang, "OPP_GANG", 42), "duo.png");
  Value own = table({{"basePic", "OPP_BOY"}});
  // A trainer without a picture takes that of its basePic, together with its trueColor.
  EXPECT_EQ(trainerPicPath(data, own, "OPP_OWN", 1), "boy.png");
  EXPECT_TRUE(trainerTrueColor(data, own));
  own.table()->set("trueColor", false);
  // A false of its own overrides the borrowed true, so it must not be treated like a missing
  // value.
  EXPECT_FALSE(trainerTrueColor(data, own));
  EXPECT_EQ(trainerPicPath(data, {}, "OPP_OWN", 1), "");
}

}  // namespace gen1
