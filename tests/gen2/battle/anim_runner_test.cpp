// Whole animations: what a script of a few rows leaves behind after each frame.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gen2/battle/anim_fixture.hpp"

namespace gen2 {
namespace {

using testing::ElementsAre;

// One object that is thrown at the target, and three sheets with a still object each.
const Value CONSTANTS = rows(
    "battleAnimFramesetOrder={'F'}, battleAnimObjectOrder={'O','A','B','C'}, battleAnimGfxOrder={'G','A10','B20','C30','D4','E4','H40'}");

// Builds the tables that the scripts run on. Each sheet's name ends in its number of tiles, so the
// place of the next one can be added up by hand.
Value data(const std::string& scripts) {
  std::string text =
      "gfx={G={tiles=4},A10={tiles=10},B20={tiles=20},C30={tiles=30},D4={tiles=4},E4={tiles=4},H40={tiles=40}},"
      "oamsets={S={sprites={{y=0,x=0,tile=0,attr=0}}}}, framesets={F={{'S',2,0},{'end'}}}, objects={"
      "O={flags=0,fixY=0,frameset='F',func='BATTLE_ANIM_FUNC_THROW_TO_TARGET',palette='PAL_BATTLE_OB_GRAY',gfx='G'}";
  // These objects share their name with their sheet and have no function. They stay where they are
  // put, and their sprite's tile shows where the sheet was laid, because the sprite itself has
  // tile 0.
  for (const char* gfx : {"A10", "B20", "C30", "BATTLE_ANIM_GFX_PLAYERHEAD", "BATTLE_ANIM_GFX_ENEMYFEET"})
    text += ",['" + std::string(gfx) + "']={frameset='F',gfx='" + gfx + "'}";
  return rows(text + "}, scripts={" + scripts + "}, moves={POUND='A'}");
}

struct Played : AnimRunner {
  explicit Played(const std::string& scripts, AnimOptions options = {}) : AnimRunner(with(scripts, std::move(options))) { start("A"); }
  // Static because it runs before the base class exists: the runner has to get its data and
  // constants in its constructor. Whatever a test put in those two options is overwritten.
  static AnimOptions with(const std::string& scripts, AnimOptions options) {
    options.data = data(scripts);
    options.constants = CONSTANTS;
    return options;
  }
  // Stops at 1000 frames, which lets a script that loops for ever be tested too.
  Played& toTheEnd() {
    while (frames < 1000 && step()) {
    }
    return *this;
  }
  std::vector<int> tiles() {
    std::vector<int> found;
    for (const OamEntry& sprite : oam()) found.push_back(sprite.tile);
    return found;
  }
};

}  // namespace

TEST(AnimRunner, ThrowsOneObjectAndEnds) {
  // This variable hides the function rows for the rest of the test.
  Value rows = data("A={{'1gfx','G'},{'obj','O',48,80,0},{'wait',20},{'ret'}}");
  AnimRunner runner({.data = rows, .constants = CONSTANTS});
  runner.start(AnimRunner::scriptForMove(rows, "POUND"));
  // A wait of 20 lasts 21 frames. The commands before it run in the first of them, and the object
  // already moves in that frame, by 2 right and 1 up.
  for (int frame = 1; frame <= 21; ++frame) {
    ASSERT_TRUE(runner.step());
    ASSERT_EQ(runner.oam().size(), 1u);
    EXPECT_EQ(runner.oam()[0].x, 48 + 2 * frame);
    EXPECT_EQ(runner.oam()[0].y, 80 - frame);
  }
  // The 22nd step reaches ret, clears the sprites and is still counted. Steps after the end change
  // nothing, so frames stays at 22.
  EXPECT_FALSE(runner.step());
  EXPECT_TRUE(runner.oam().empty());
  EXPECT_FALSE(runner.step());
  EXPECT_EQ(runner.frames, 22);

  // An unknown move gives a script that ends in its first step.
  runner.start(AnimRunner::scriptForMove(rows, "NOBODY"));
  EXPECT_FALSE(runner.step());
}

TEST(AnimRunner, ReadsScriptsToTheirEnd) {
  struct Case {
    const char* scripts;
    uint8_t param;
    int frames, var, paramLeft;
  };
  // In the first row the waits take 4 and 1 frames and the ret one more, 6 in all. A loop of 3
  // jumps back three times, so its body runs four times: 4 × 2 + 1 = 9 frames. A loop of 0 never
  // ends. With jumpuntil the parameter itself counts down to 0.
  const Case cases[] = {
      {"A={{'incvar'},{'wait',3},{'incvar'},{'wait',0},{'incvar'},{'ret'}}", 0, 6, 3, 0},
      {"A={{'incvar'},{'wait',1},{'loop',3,'A'},{'ret'}}", 0, 9, 4, 0},
      {"A={{'incvar'},{'wait',0},{'loop',0,'A'},{'ret'}}", 0, 1000, 1000 % 256, 0},
      {"A={{'incvar'},{'jumpuntil','A'},{'ret'}}", 3, 1, 4, 0},
      {"A={{'incvar'},{'jumpuntil','A'},{'ret'}}", 0, 1, 1, 0},
      {"A={{'call','B'},{'setvar',1},{'ret'}}, B={{'call','C'},{'incvar'},{'ret'}}, C={{'setvar',5},{'ret'}}", 0, 1, 6, 0},
      {"A={{'if_param_and',6,'B'},{'ret'}}, B={{'if_param_equal',3,'C'},{'ret'}}, C={{'setvar',300},{'if_var_equal',44,'D'},{'ret'}},"
       "D={{'incvar'},{'jump','NOWHERE'}}",
       3, 1, 45, 3},
      {"A={{'oamon'},{'nobody knows',1},{'incvar'}}", 0, 1, 1, 0},
      {"A={{'incvar'},{'incvar'},{'incvar'},{'jump','A'}}", 0, 1, 3 * 128 % 256, 0},  // never pauses
  };
  // After nested calls, C returns to B, but the ret of B then ends the script, so the setvar of A
  // never runs and var stays 6. In the row with conditions, 3 & 6 is not 0, and 300 is stored in a
  // byte as 300 - 256 = 44, which D raises to 45.
  for (const Case& c : cases) {
    Played played(c.scripts, {.param = c.param});
    // Unknown commands are skipped, and a missing label or the end of the rows ends the script.
    // The row that never pauses is stopped in its first frame after 512 commands, which is 128
    // passes of 4, with three incvar in each.
    played.toTheEnd();
    EXPECT_EQ(played.frames, c.frames) << c.scripts;
    EXPECT_EQ(played.var, c.var) << c.scripts;
    EXPECT_EQ(played.param, c.paramLeft) << c.scripts;
  }
}

TEST(AnimRunner, LaysSheetsSideBySide) {
  const std::string three = "{'obj','A10',0,0},{'obj','B20',0,0},{'obj','C30',0,0},";
  const std::string battlers = "{'obj','BATTLE_ANIM_GFX_PLAYERHEAD',0,0},{'obj','BATTLE_ANIM_GFX_ENEMYFEET',0,0},";
  auto tiles = [](const std::string& commands) {
    Played played("A={" + commands + "{'wait',1}}");
    played.step();
    return played.tiles();
  };
  // A sheet can be given by number, counted from 0 in the gfx order, so 3 is C30. Each sheet
  // starts where the one before it ends.
  EXPECT_THAT(tiles("{'3gfx','A10','B20',3}," + three), ElementsAre(0, 10, 30));
  // A second load starts again at tile 0 and replaces sheets place by place. D4 and B20 take the
  // first two, and C30 keeps its entry at 30.
  EXPECT_THAT(tiles("{'3gfx','A10','B20','C30'},{'2gfx','D4','B20'}," + three), ElementsAre(0, 4, 30));
  // Sheets that were replaced are no longer found, and their objects fall back to tile 0.
  EXPECT_THAT(tiles("{'3gfx','A10','B20','C30'},{'3gfx','H40','H40','D4'}," + three), ElementsAre(0, 0, 30));  // no room for the third
  // Go by the numbers here, not by the command's name: battlergfx_1row lays two rows of each
  // battler, 7 × 2 = 14 tiles at 53 and 6 × 2 = 12 at 67.
  EXPECT_THAT(tiles("{'3gfx','A10','B20','C30'},{'battlergfx_1row'}," + battlers), ElementsAre(53, 67));
  EXPECT_THAT(tiles("{'battlergfx_2row'}," + battlers), ElementsAre(66, 73));
  // The four sheets take 64 tiles, so tile 66 is free, yet neither battler is found: three sheets
  // and two battlers fit, four and two do not.
  EXPECT_THAT(tiles("{'4gfx','A10','B20','C30','D4'},{'battlergfx_2row'}," + battlers), ElementsAre(0, 0));

  Played played("A={{'2gfx','A10','B20'},{'battlergfx_1row'},{'wait',1}}");
  played.step();
  std::string loaded;  // tile, tiles, whose picture, its rows
  for (const auto& sheet : played.loaded)
    for (int number : {sheet.tile, sheet.tiles, int(sheet.battler), sheet.rows}) loaded += std::to_string(number) + " ";
  EXPECT_EQ(loaded, "0 10 0 0 10 20 0 0 53 14 2 2 67 12 1 2 ");
}

TEST(AnimRunner, AsksForSoundsCriesAndWobbles) {
  for (uint8_t turn : {0, 1}) {
    std::string heard;
    AnimOptions options{.sfxOrder = rows("'Sfx_A','Sfx_B'"), .env = {.battleTurn = turn}};
    options.hooks.sound = [&](const AnimSound& s) {
      // The first number packs two values: 33 is 8 × 4 + 1, so the duration is 8 and the low bits
      // choose the side, which is swapped on turn 1. Sound 9 lies beyond the two names in the
      // order and arrives with an empty label.
      heard += std::string(s.label) + "/" + std::to_string(s.panning) + "/" + std::to_string(s.duration) + "/" + std::to_string(s.id) + " ";
    };
    options.hooks.cry = [&](bool players, int pitch, int length) {
      heard += (players ? "player/" : "enemy/") + std::to_string(pitch) + "/" + std::to_string(length);
    };
    // The hook's answer ends up in var, where a script can branch on it.
    options.hooks.kivballWobble = [] { return 2; };
    Played played("A={{'sound',33,1},{'sound',0,9},{'cry',5},{'checkkivball'},{'ret'}}", std::move(options));
    EXPECT_FALSE(played.step());
    EXPECT_EQ(heard, turn ? "Sfx_B/240/8/1 /15/0/9 enemy/0/64" : "Sfx_B/15/8/1 /240/0/9 player/0/64");
    EXPECT_EQ(played.var, 2);
  }
}

TEST(AnimRunner, ChangesThePictureOfTheAttacker) {
  using Pic = PicOverride;
  const std::pair<const char*, Pic> cases[] = {{"transform", {Pic::Transform}},
                                               {"raisesub", {Pic::Substitute}},
                                               {"dropsub", {Pic::Own}},
                                               {"minimizeopp", {Pic::Minimize}},
                                               {"beatup", {Pic::BeatUp, 4}}};
  // Turn 0 makes the player the attacker. Each command changes the attacker's picture alone,
  // minimizeopp too, and beatup also stores the parameter 4.
  for (const auto& [command, expected] : cases) {
    for (uint8_t turn : {0, 1}) {
      Played played("A={{'" + std::string(command) + "'}}", {.param = 4, .env = {.battleTurn = turn}});
      played.step();
      EXPECT_EQ(played.picOverride.of(turn == 0), expected) << command;
      EXPECT_EQ(played.picOverride.of(turn != 0), Pic()) << command;
    }
  }
}

TEST(AnimRunner, SpritesOutliveTheirScriptOnlyWhenKept) {
  std::string ten;
  // Object 0 is the first in the order, O, which is thrown. The ten fill the pool, and their x
  // from 0 to 9 tells later which ones are left.
  for (int i = 0; i < 10; ++i) ten += "{'obj',0," + std::to_string(i) + ",80,0},";
  Played played("A={" + ten + "{'wait',0},{'clearobjs'},{'keepsprites'}}");
  EXPECT_TRUE(played.step());
  EXPECT_EQ(played.oam().size(), 10u);
  EXPECT_FALSE(played.step());
  ASSERT_EQ(played.oam().size(), 3u);  // the last three are never cleared
  // The first one left began at x 7 and has moved 2 in each of two frames. Its row asks for the
  // gray palette, but kept sprites report the enemy's.
  EXPECT_EQ(played.oam()[0].x, 7 + 4);
  EXPECT_EQ(played.oam()[0].palette, "PAL_BATTLE_OB_ENEMY");
}

TEST(AnimRunner, BackgroundMovesAndMakesObjects) {
  // Rollout lifts the first object, the frame after it was moved.
  Played played("A={{'obj','A10',0,100},{'bgeffect','BATTLE_BG_EFFECT_ROLLOUT',4,254,0},{'wait',9}}");
  std::vector<int> y;
  for (int i = 0; i < 6; ++i) {
    played.step();
    y.push_back(played.oam()[0].y);
  }
  // A lift of 254 is -2 in a byte, so 100 becomes 98 in every other frame until the effect is
  // over.
  EXPECT_THAT(y, ElementsAre(100, 98, 100, 98, 100, 100));

  // What an effect asks for shows in the same frame.
  Value table = data("A={{'bgeffect','BATTLE_BG_EFFECT_BATTLEROBJ_1ROW',0,0,0},{'wait',9}}");
  // The effect asks for its object by this name, which data() does not define, so it borrows the
  // row of A10.
  table["objects"].table()->set("BATTLE_ANIM_OBJ_ENEMYFEET_1ROW", table["objects"]["A10"]);
  AnimRunner runner({.data = table, .constants = CONSTANTS});
  runner.start("A");
  runner.step();
  ASSERT_EQ(runner.oam().size(), 1u);
  EXPECT_EQ(runner.oam()[0].x, 132);
  EXPECT_EQ(runner.oam()[0].y, 64);
}

}  // namespace gen2
