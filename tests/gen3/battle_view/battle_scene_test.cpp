// Whole pictures of a battle. SCENES=folder saves them.
#include <gtest/gtest.h>

#include <fstream>

#include "core/frame_allocations.hpp"
#include "gen3/battle/terrain.hpp"
#include "gen3/battle_view/scene_bench.hpp"

namespace gen3 {

using Mode = BattleUi::Mode;

// The window is declared first because graphics is a reference into it.
struct BattleSceneTest : testing::Test {
  std::unique_ptr<host::Window> window =
      std::move(*host::Window::open("tests", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  host::Graphics& graphics = *window->graphics();

  // Without SCENES nothing is written, and the tests judge the same pixels either way.
  static void keep(const host::ImageData& picture, const std::string& name) {
    if (const char* folder = std::getenv("SCENES"))
      std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary) << picture.encodePng();
  }
};

// Each menu in each layout, alone and side by side; once all pictures are there, a frame allocates nothing.
TEST_F(BattleSceneTest, ShowsEveryMenu) {
  for (const std::string edition : {"brakken", "torvane", "garrith"}) {
    for (bool two : {false, true}) {
      SceneBench s(edition, graphics);
      s.enter(0, 4, 12).dez->hp = 21;
      s.enter(1, 7, 5).dez->hp = 4;
      s.vm.present[0].displayExp = .6f;
      if (two) {
        // Ten of the widest letters and level 100 try the box at its fullest.
        s.enter(2, 1, 100, "WWWWWWWWWW").dez->hp = 50;
        s.enter(3, 16, 9);
        s.at(3).status = "PAR";
        s.at(0).status = "BRN";
        s.shown.chosen[2].numbers = true;
      }
      s.scene->backdrop.terrain = two ? Terrain::CAVE : Terrain::GRASS;
      // In a double battle the partner at position 2 chooses, so the menus are also seen for
      // someone other than the first.
      const int who = two ? 2 : 0;
      const std::pair<std::string, ShownMenu> menus[] = {{"words", {}},
                                                         {"menu", {.mode = Mode::Menu, .position = who, .entry = 2}},
                                                         {"moves", {.mode = Mode::Moves, .position = who}},
                                                         {"swap", {.mode = Mode::Moves, .position = who, .swap = 3}}};
      // Whole pictures as PNG bytes: two menus that look alike would leave the set too small.
      std::set<std::string> seen;
      for (const auto& [name, menu] : menus) {
        s.shown.menu = menu;
        const host::ImageData picture = s.picture();
        keep(picture, edition + (two ? "_double_" : "_single_") + name);
        seen.insert(picture.encodePng());
        // Counted only after the first picture has loaded what it needs and the PNG has been made,
        // as both may allocate. The three frames after that must leave the counter untouched.
        const size_t before = tests::allocations;
        for (int i = 0; i < 3; ++i) {
          s.draw();
          graphics.present();
        }
        EXPECT_EQ(tests::allocations - before, 0u) << edition << " " << name;
      }
      EXPECT_EQ(seen.size(), std::size(menus));
    }
  }
}

TEST_F(BattleSceneTest, ShowsEveryCountry) {
  for (const std::string edition : {"brakken", "torvane"}) {
    SceneBench s(edition, graphics);
    s.enter(0, 1, 12);
    s.enter(1, 10, 5);
    std::set<std::string> seen;
    for (int country = 0; country < 20; ++country) {
      s.scene->backdrop.terrain = country;
      const host::ImageData picture = s.picture();
      keep(picture, edition + "_country_" + std::string(Terrain::nameOf(s.game->profile(), country)));
      seen.insert(picture.encodePng());
    }
    // Twenty countries give only 9 or 10 different pictures; a new picture for one of them changes
    // these numbers.
    EXPECT_EQ(seen.size(), edition == "brakken" ? 9u : 10u);  // some places share a picture
  }
}

TEST_F(BattleSceneTest, ShowsWhatHappens) {
  SceneBench s("brakken", graphics);
  s.enter(0, 4, 12);
  s.enter(1, 7, 5);
  BattleStage& stage = s.vm.stage;
  auto shown = [&](const std::string& name) {
    const host::ImageData picture = s.picture();
    keep(picture, "scene_" + name);
    return picture;
  };
  // Taken before anything is changed; the pixels below are compared with it.
  const host::ImageData still = shown("still");

  s.vm.tints.invert(AnimTints::bit(AnimTints::BACKDROP) | AnimTints::EVERYBODY);
  const host::ImageData inverted = shown("inverted");
  // An inverted colour and its original add up to 255.
  EXPECT_EQ(int(inverted.at(120, 3).r) + still.at(120, 3).r, 255);
  EXPECT_EQ(inverted.at(230, 76), still.at(230, 76)) << "boxes stay as they are";
  s.vm.tints = {};

  // At a new level first the frame of the creature's box glows, then its paper.
  stage.healthbox[0].levelUpBlend = Blend{16, 0x7C1F};
  const host::Pixel glow{255, 0, 255, 255}, frame = still.at(133, 82), paper = still.at(136, 100);
  host::ImageData glowing = shown("glowing");
  EXPECT_EQ(glowing.at(133, 82), glow);
  EXPECT_EQ(glowing.at(136, 100), paper);
  stage.healthbox[0].paperGlows = true;
  glowing = s.picture();
  EXPECT_EQ(glowing.at(133, 82), frame);
  EXPECT_EQ(glowing.at(136, 100), glow);
  // Puts the whole box back, or its paper would still glow in the pictures that follow.
  stage.healthbox[0] = {.visible = true};

  // White at full strength covers every colour of the picture, here at the middle of the foe.
  s.vm.present[1].ballTint = Blend{16, 0x7FFF};
  EXPECT_EQ(shown("tinted").at(176, 40), (host::Pixel{255, 255, 255, 255}));
  s.vm.present[1] = {.id = 1, .visible = false};
  stage.enemy = {.visible = true, .picId = 1};
  stage.player = {.visible = true, .frame = 2};
  s.vm.present[0].visible = false;
  stage.healthbox[0].visible = stage.healthbox[1].visible = false;
  stage.playerBar.visible = stage.enemyBar.visible = true;
  for (auto* bar : {&stage.playerBar, &stage.enemyBar})
    bar->balls = {{{SmallBall::Ok}, {SmallBall::Ok}, {SmallBall::Status}, {SmallBall::Faint}, {SmallBall::Empty}, {SmallBall::Empty}}};
  stage.ball = {.visible = true, .x = 120, .y = 30, .frame = 1, .ballId = 3};
  shown("trainers");
  stage.slide = .4f;
  stage.enemyBgOx = -144;
  stage.playerBgOx = 144;
  stage.entry = BattleStage::Entry{.key = "grass", .x = 370, .y = -8};
  // Only the rows from 20 to 141 are open, so the pixel in row 10 is black whatever else slides
  // in.
  stage.win0 = std::pair(20, 141);
  EXPECT_EQ(shown("opening").at(120, 10), (host::Pixel{0, 0, 0, 255}));

  // An empty stage shows neither boxes nor trainers, and both creatures were hidden above, so all
  // that the safari needs is switched on again.
  stage = {};
  s.st->safari = true;
  s.st->safariState = table({{"balls", 27}});
  for (int position : {0, 1}) stage.healthbox[size_t(position)].visible = s.vm.present[size_t(position)].visible = true;
  stage.player = {.visible = true};
  s.shown.menu.mode = Mode::Menu;
  s.scene->reset();
  shown("safari");
  s.shown.dim = .5f;
  s.shown.litBox = true;
  shown("voice");
}

// Editions keep this word under different names. Changing the other edition's text must leave the
// picture as it was, byte for byte; changing the own one must show.
TEST_F(BattleSceneTest, CallsASafarisBallsAsTheEditionDoes) {
  for (const auto& [edition, own, other] :
       {std::tuple{"garrith", "BattleText_SafariBalls", "gText_SafariBalls"}, {"brakken", "gText_SafariBalls", "BattleText_SafariBalls"}}) {
    SceneBench s(edition, graphics);
    s.enter(0, 4, 12);
    s.enter(1, 7, 5);
    s.st->safari = true;
    const std::string before = s.picture().encodePng();
    s.game->texts.overrides->set(other, "PARK");
    EXPECT_EQ(s.picture().encodePng(), before) << edition;
    s.game->texts.overrides->set(own, "PARK");
    EXPECT_NE(s.picture().encodePng(), before) << edition;
  }
}

TEST_F(BattleSceneTest, ShowsWhoWasCaught) {
  for (const std::string edition : {"brakken", "torvane"}) {
    SceneBench s(edition, graphics);
    s.enter(0, 4, 12);
    s.enter(1, 7, 5);
    CaughtScene& caught = s.scene->caught;
    // With nobody caught, update reports that it is finished, so a battle does not wait here.
    EXPECT_TRUE(caught.update()) << "nobody was";
    caught.begin({.species = 7});
    EXPECT_EQ(s.picture().at(5, 60), (host::Pixel{0, 0, 0, 255}));
    // Starts at 1 so that the call which returns true is counted: 22 say no and the 23rd says yes.
    int steps = 1;
    while (!caught.update() && steps < 100) ++steps;
    EXPECT_EQ(steps, 23);
    keep(s.picture(), edition + "_caught");
    s.scene->reset();
    EXPECT_FALSE(caught.isOn());
  }
}

TEST_F(BattleSceneTest, PutsPicturesWhereTheyBelong) {
  SceneBench s("torvane", graphics);
  Gen3Battler& foe = s.enter(1, 7, 5);
  const BattlerPics& pics = s.scene->battlers.pics;
  // 129 is 128 + 1: without the highest bit, form 1 is left.
  s.vm.present[1].weatherForm = 129;  // the highest bit has another meaning
  foe.species = 385;
  BattlerLook look = pics.lookOf(*s.st, 1);
  EXPECT_EQ(look.form, 1);
  EXPECT_EQ(pics.center(1, look).y, 35);
  // The form counts only for the creature it was noted for. With another one in its place the look
  // falls back to form 0.
  s.vm.present[1].weatherFormDez = make<Creature>();  // belongs to another creature
  EXPECT_EQ(pics.lookOf(*s.st, 1).form, 0);
  // A ghost stands at its own height, 40, and no longer at the 35 of the species.
  s.st->ghostBattle = true;
  EXPECT_EQ(pics.center(1, pics.lookOf(*s.st, 1)).y, 40);
}

TEST(BattleMenus, TellHowMuchIsLeft) {
  struct Case {
    int pp, maximum, state;
  };
  // With 35, more than half gives 3, and the next limit lies between 9 and 8, at a quarter. Small
  // maxima have limits of their own: 1 of 2 is a half and gives 1, where 17 of 35 gives 0. Nothing
  // left is 2.
  for (const auto& [pp, maximum, state] :
       {Case{35, 35, 3}, {18, 35, 3}, {17, 35, 0}, {9, 35, 0}, {8, 35, 1}, {0, 35, 2}, {2, 5, 0}, {1, 2, 1}})
    EXPECT_EQ(BattleMenus::ppColorState(pp, maximum), state) << pp << " of " << maximum;
}

}  // namespace gen3
