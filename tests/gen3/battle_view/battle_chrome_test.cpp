/*
 * Checks the colour limits of the HP bar and paints a battle's screen piece by piece for each
 * family and terrain. Every round builds the picture from back to front: terrain, creatures, boxes
 * with bars and words, then the lower panel. All rounds share one window without a display, so
 * each starts by resetting the graphics. Few pixels are judged here; the saved pictures are for
 * the eye.
 */
#include "gen3/battle_view/battle_chrome.hpp"

#include <gtest/gtest.h>

#include <fstream>

#include "gen3/creatures/dez_pics.hpp"
#include "gen3/session/bench.hpp"
#include "host/window.hpp"

namespace gen3 {

TEST(BattleChrome, AsMuchOfTheBarAsOfTheHp) {
  using Level = BattleChrome::HpLevel;
  // 18 of 35 is just over half and still green, 17 is just under and yellow. 7 is exactly a fifth
  // and already red.
  EXPECT_EQ(BattleChrome::hpLevel(35, 35), Level::Full);
  EXPECT_EQ(BattleChrome::hpLevel(18, 35), Level::Green);
  EXPECT_EQ(BattleChrome::hpLevel(17, 35), Level::Yellow);
  EXPECT_EQ(BattleChrome::hpLevel(7, 35), Level::Red);
}

// Every place of a battle has a picture, in both families. PICTURES=folder saves them.
TEST(BattleChrome, FramesABattle) {
  auto window = std::move(*host::Window::open("tests", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  host::Graphics& g = *window->graphics();
  for (const char* edition : {"brakken", "torvane"}) {
    tests::PracticeGame practice(edition);
    Game& game = *practice.game;
    Ui ui(game, &g);
    DezPics pics(game);
    BattleChrome chrome(ui);
    for (std::string_view key : {"grass", "sand", "cave", "building", "leader", "water"}) {
      SCOPED_TRACE(std::string(edition) + " " + std::string(key));
      EXPECT_TRUE(ui.pictures.sheet("battle", ui.pictures.manifest("battle").get("terrain")[key].text()).image);
      g.reset();
      g.clear({});
      chrome.terrain(key);
      // A creature without pixels is left out, and the rest of the picture is still painted.
      if (auto foe = pics.pixels("front", {.species = 7})) g.draw(g.newImage(*foe), 144, 16);
      if (auto own = pics.pixels("back", {.species = 4})) g.draw(g.newImage(*own), 40, 48);
      chrome.box(BattleChrome::Box::Enemy, 12, 14);
      chrome.hpBar(36, 30, 12, 35);
      chrome.box(BattleChrome::Box::Player, 126, 72);
      chrome.hpBar(158, 88, 30, 35);
      chrome.expBar(158, 104, .4);
      const auto small = [&](std::string_view text, float x, float y) { ui.window.printPx(text, x, y, {.small = true}); };
      small("PEBBLE♂", 20, 17);
      small("Lv5", 86, 17);
      small("TWIGGY♀", 142, 75);
      small("Lv12", 203, 75);
      small("30/ 35", 190, 93);
      const BattleStage::PartyBar balls{.balls = {{{SmallBall::Ok}, {SmallBall::Status}, {SmallBall::Faint}}}};
      // The trays with the balls appear on one terrain only, so the other pictures keep a free
      // view of the boxes.
      if (key == "leader") {
        chrome.tray(true, balls);
        chrome.tray(false, balls);
      }
      // Sand and cave take the two rarer panels, so each edition shows all three.
      chrome.panel(key == "sand" ? BattleChrome::Panel::Moves : key == "cave" ? BattleChrome::Panel::Words : BattleChrome::Panel::Menu);
      ui.window.printPx("What will\nTWIGGY do?", 10, 122, {&render::KestmarFont::WHITE});
      const host::ImageData shown = g.capture();
      EXPECT_NE(shown.at(120, 60).a, 0);
      // The folder must exist already, since the stream creates none and writes nothing without
      // it.
      if (const char* folder = std::getenv("PICTURES"))
        std::ofstream(std::string(folder) + "/battle_" + edition + "_" + std::string(key) + ".png", std::ios::binary) << shown.encodePng();
      g.present();
    }
  }
}

}  // namespace gen3
