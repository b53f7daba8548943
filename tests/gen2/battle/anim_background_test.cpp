// Background effects: what they leave on the screen, frame by frame.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gen2/battle/anim_fixture.hpp"

// Declared by hand for the last test, which is built only with AddressSanitizer; its runtime
// supplies the function.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t), void (*)(const volatile void*));

namespace gen2 {
namespace {

using Look = int (*)(const BgEffects& bg);
// Stands for an optional value that is not set. It lies far outside the sizes and rows seen here,
// and watch() prints it as "-".
constexpr int ABSENT = -1000;

// Each of these functions reduces the state to one number, so that watch() can follow it without
// knowing what it is. Yes and no become 1 and 0.
int scx(const BgEffects& bg) { return bg.scx; }
int bgp(const BgEffects& bg) { return bg.bgp; }
int obp0(const BgEffects& bg) { return bg.obp0; }
int playerShade(const BgEffects& bg) { return bg.battlers.player.dezShade; }
int enemyShade(const BgEffects& bg) { return bg.battlers.enemy.dezShade; }
int enemySize(const BgEffects& bg) { return bg.battlers.enemy.picSize.value_or(ABSENT); }
int enemyHidden(const BgEffects& bg) { return bg.battlers.enemy.hidden; }
int playerSlide(const BgEffects& bg) { return bg.battlers.player.slide; }
int playerHidden(const BgEffects& bg) { return bg.battlers.player.hidden; }
int enemyLifted(const BgEffects& bg) { return bg.battlers.enemy.liftedRows ? bg.battlers.enemy.liftedRows->first : ABSENT; }
// The line is a template argument, not a parameter, so that line<0x36> is a plain function and
// fits the type Look.
template <int LINE>
int line(const BgEffects& bg) {
  return bg.lyBackup[LINE];
}
// How many lines are blank.
int blankLines(const BgEffects& bg) { return int(std::ranges::count(bg.lyBackup, 0x90)); }

// What is visible after each frame, repeated values as "value*times"; "end" where the effect ends.
std::string watch(BgEffects& bg, std::string_view effect, std::array<int, 3> arguments, int frames, Look look) {
  // Queues the effect and keeps its slot, whose function becomes none when the effect is over.
  auto [jt, turn, param] = arguments;
  BgEffect* fx = bg.queue("BATTLE_BG_EFFECT_" + std::string(effect), uint8_t(jt), uint8_t(turn), uint8_t(param));
  std::string text;
  int before = 0, times = 0;
  // Writes down the run that has just finished. Before the first frame there is none, so nothing
  // is written.
  auto tell = [&] {
    if (times)
      text +=
          (text.empty() ? "" : " ") + (before == ABSENT ? "-" : std::to_string(before)) + (times > 1 ? "*" + std::to_string(times) : "");
  };
  for (int frame = 0; frame < frames; ++frame) {
    bg.playFrame();
    int now = look(bg);
    // A new value closes the old run and starts counting again from 0; the frame itself is counted
    // below. The values 0, 0, 2 become "0*2 2".
    if (now != before || !times) {
      tell();
      before = now;
      times = 0;
    }
    ++times;
    // Checked after the value was taken, so the state that an effect leaves behind in its last
    // frame is part of the text: "254 2 254 2 0 end" is five frames.
    if (fx->func.isNone()) {
      tell();
      return text + " end";
    }
  }
  // Reached when the frames run out first. The last run still has to be written, without "end".
  tell();
  return text;
}

}  // namespace

TEST(BgEffects, LeaveTheirMarkFrameByFrame) {
  struct Case {
    const char* effect;
    std::array<int, 3> arguments;  // state, turn, param
    int frames;
    Look look;
    const char* expected;
  };
  // Shifts are bytes, so a move the other way wraps around: 254 is two below 0. An expectation
  // without "end" stops at the number of frames, as the effect is still running. Some effects are
  // watched twice: REMOVE_DEZ slides the picture for 1 + 8 * 4 + 3 = 36 frames, and in the 37th
  // the slide returns to 0 just as the picture is hidden.
  const Case cases[] = {
      {"SHAKE_SCREEN_X", {4, 2, 0}, 9, scx, "254 2 254 2 0 end"},
      {"SHAKE_SCREEN_X", {4, 2, 0x11}, 9, scx, "2 254*2 2 0 end"},
      {"WOBBLE_SCREEN", {0, 0, 0x40}, 3, scx, "0*3"},
      {"FLASH_WHITE", {0, 1, 4}, 20, bgp, "0*2 228*2 0*2 228*3 end"},
      {"FLASH_INVERTED", {1, 0, 1}, 20, bgp, "228*3 end"},
      {"WHITE_HUES", {0, 2, 0}, 20, bgp, "228 224*3 208*4 end"},
      {"CYCLE_OBPALS_GRAY_AND_YELLOW", {0, 0, 0}, 7, obp0, "228 144 228*2 144 228*2"},
      {"FADE_DEZ_TO_BLACK", {0, 0, 0x10}, 20, enemyShade, "228*3 248*2 252*15"},
      {"FADE_DEZ_TO_BLACK", {2, 0, 0}, 20, enemyShade, "228 end"},
      {"FADE_MONS_TO_BLACK_REPEATING", {0, 0, 0}, 35, enemyShade, "228*9 248*8 252*8 248*8 228*2"},
      {"FADE_MONS_TO_BLACK_REPEATING", {0, 0, 0}, 35, playerShade, "228*9 144*8 64*8 144*8 228*2"},
      {"ENTER_DEZ", {0, 0, 0}, 20, enemySize, "5*4 4*4 3*4 - end"},
      {"RETURN_DEZ", {0, 0, 0}, 20, enemyHidden, "0*12 1*5 end"},
      {"REMOVE_DEZ", {0, 1, 0}, 40, playerSlide, "0 -8*4 -16*4 -24*4 -32*4 -40*4 -48*4 -56*4 -64*4 -72*3 0 end"},
      {"REMOVE_DEZ", {0, 1, 0}, 40, playerHidden, "0*36 1 end"},
      {"BATTLEROBJ_1ROW", {0, 0, 0}, 9, enemyLifted, "- 6*5 end"},
      {"BATTLEROBJ_2ROW", {0, 0, 0}, 9, enemyLifted, "- 5*5 end"},
      {"TACKLE", {0, 0, 0}, 20, line<0x36>, "0*2 2 4 6 8 10 8 6 4 2 0*2 end"},
      {"TACKLE", {0, 1, 0}, 20, line<0x5e>, "0*2 254 252 250 248 246 248 250 252 254 0*2 end"},
      {"TACKLE", {0, 1, 0}, 20, line<0x2e>, "0*13 end"},
      {"BODY_SLAM", {0, 1, 0}, 6, line<0x2d>, "0*2 254 252 250 248"},
      {"VITAL_THROW", {0, 0, 0}, 20, line<0>, "0*2 254 252 250 248*15"},
      {"WITHDRAW", {0, 0, 0x45}, 9, blankLines, "0 1 2 3 4*5"},
      {"WITHDRAW", {0, 0, 0x05}, 9, blankLines, "0 1*8"},
      {"DIG", {0, 0, 0}, 25, blankLines, "0*2 2 4 6 8*18 10 12"},
      {"WATER", {10, 0, 0}, 20, line<10>, "0 1 2*2 3 2*2 1 0*2 255*2 254 255*2 0*2 end"},
      {"WOBBLE_PLAYER", {0, 0, 0}, 40, line<0x37>, "0*34 end"},
      {"VIBRATE_DEZ", {0, 0, 0}, 40, line<0>, "0*2 255*2 1*2 255*2 1*2 255*2 1*2 255*2 1*2 255*2 1*2 255*2 1*2 255*2 1*2 255*2 1 0 end"},
      {"PSYCHIC", {0, 0, 0}, 10, line<0>, "0 2*4 4*4 5"},
      {"DOUBLE_TEAM", {3, 0, 0x10}, 18, line<0>, "16 15 14 13 12 11 10 9 8 7 6 5 4 3 2 1 0*2"},
      {"BETA_SEND_OUT_DEZ2", {0, 0, 0}, 70, line<1>, "0 5 4*8 3*8 2*8 1*8 0*32 end"},
      {"END", {0, 0, 0}, 2, scx, "0 end"},
  };
  for (const Case& c : cases) {
    // A new set of effects for each case, so that no shift or used slot is carried over.
    AnimEnv env;
    BgEffects bg({}, env, nullptr);
    bg.window(BgScreen::Register::None, 0, 0x37);  // for effects that begin in a later state
    EXPECT_EQ(watch(bg, c.effect, c.arguments, c.frames, c.look), c.expected) << c.effect;
  }
}

TEST(BgEffects, WorkOnBandsOfLines) {
  AnimEnv env;
  BgEffects bg({}, env, nullptr);
  auto lines = [&](int from, int to) {  // runs of equal values
    std::string text;
    // Each round measures one run and continues behind it. The limit is tested before the line is
    // read, so nothing after the last line is looked at.
    for (int at = from; at <= to;) {
      int end = at;
      while (end <= to && bg.lyBackup[end] == bg.lyBackup[at]) ++end;
      text += (text.empty() ? "" : " ") + std::to_string(bg.lyBackup[at]) + "*" + std::to_string(end - at);
      at = end;
    }
    return text;
  };
  bg.window(BgScreen::Register::Scy, 0x2f, 0x5f);
  bg.displaceLY(3);
  EXPECT_EQ(lines(0, 144), "0*47 144*3 252*45 0*50");
  bg.reset();
  bg.window(BgScreen::Register::Scy, 0x2f, 0x2f);
  bg.fillLY(7);
  EXPECT_EQ(lines(0, 144), "0*47 7*98");
  bg.displaceLY(0);
  EXPECT_EQ(lines(0, 144), "0*47 144*98");

  bg.clearLYOverrides();
  bg.window(BgScreen::Register::Scy, 10, 12);
  bg.deformScreen(64, 16);  // each line by its own number
  EXPECT_EQ(lines(9, 13), "0*2 192*1 0*2");
  for (int i = 0; i < 145; ++i) bg.lyBackup[i] = uint8_t(i);
  bg.wavyScreenFX();
  EXPECT_EQ(lines(9, 13), "9*1 11*1 12*1 10*1 13*1");

  bg.clearLYOverrides();
  bg.window(BgScreen::Register::Scy, 10, 20);
  bg.deformWater(3, 64, 16, 5);
  EXPECT_EQ(lines(10, 20), "0*3 45*1 59*1 64*1 59*1 45*1 0*3");

  bg.clearLYOverrides();
  // Turning a wave that was never set up must leave the lines as they are.
  bg.rotateSurfWave();
  EXPECT_EQ(lines(0, 144), "0*145");
  bg.initSurfWaves(64, 16);
  bg.lyStart = 0x40;
  bg.rotateSurfWave();  // 64 0 −64 0 …
  EXPECT_EQ(lines(0x40, 0x46), "0*2 192*1 0*1 64*1 0*1 192*1");
  EXPECT_EQ(lines(0x5f, 144), "0*50");
}

// Slots are taken from the front and become free again when an effect ends, and an unknown effect
// is dropped or thrown at, depending on the mode.
TEST(BgEffects, ShareFiveSlots) {
  AnimEnv env{.battleTurn = 3};
  std::vector<std::string> dropped;
  BgEffects bg(rows("battleBgEffectOrder={'BATTLE_BG_EFFECT_END','BATTLE_BG_EFFECT_WOBBLE_SCREEN'}"), env, &dropped);
  // Numbers count from 0 in the given order, so the second slot gets END and the other four get
  // WOBBLE_SCREEN. A sixth effect finds no room and gives null.
  for (int i = 0; i < 5; ++i) EXPECT_EQ(bg.queue(i == 1 ? 0 : 1, 255, 0, 0), &bg.effects[i]);
  EXPECT_EQ(bg.queue(1, 0, 0, 0), nullptr);
  // Four slots hold this effect, and the first of them is moved on. Its state is a byte, so 255 +
  // 1 becomes 0.
  EXPECT_EQ(bg.incEffect("BATTLE_BG_EFFECT_WOBBLE_SCREEN"), &bg.effects[0]);
  EXPECT_EQ(bg.effects[0].jt, 0);
  // END gives up its slot in this frame, which is why the next effect lands in the second one.
  bg.playFrame();
  EXPECT_EQ(bg.queue(60, 0, 1, 0), &bg.effects[1]);  // no effect has this number
  EXPECT_FALSE(bg.playerSide(bg.effects[1]));
  bg.playFrame();
  // The unknown effect comes a second time, but its number is noted just once.
  bg.queue(60, 0, 0, 0);
  bg.playFrame();
  EXPECT_THAT(dropped, testing::ElementsAre("60"));

  // The last argument makes it strict: what was dropped with a note before now throws.
  BgEffects strict({}, env, &dropped, true);
  strict.queue(60, 0, 0, 0);
  EXPECT_THROW(strict.playFrame(), std::runtime_error);
}

#ifdef __SANITIZE_ADDRESS__
// Every object and every effect, from both sides, moved on by a script at odd moments: nothing is written out of bounds or allocated on the
// heap.
TEST(AnimMass, NothingLeavesItsBoundsOrAllocates) {
  // The hooks are plain C functions and cannot capture anything, so what they share with the test
  // has to be static.
  static int allocations = 0;
  static bool counting = false;
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { allocations += counting; }, [](const volatile void*) {});

  Value order = list(), framesets = table();
  // One short, endless animation serves for every frameset, so each function finds its frames
  // whichever set it asks for.
  const Value frames = rows("{'S',2,0},{'wait',1},{'T',0,32},{'restart'}");
  for (std::string_view name : FRAMESETS) {
    order.table()->append(name);
    framesets.table()->set(name, frames);
  }
  std::vector<Value> functions, effects;
  for (auto set : {travelFunctions(), placeFunctions()}) {
    for (const NamedFunction& function : set) {
      Value row = rows("flags=1,fixY=144,frameset='BATTLE_ANIM_FRAMESET_EMBER',func='BATTLE_ANIM_FUNC_" + std::string(function.name) + "'");
      functions.push_back(row);
    }
  }
  for (auto set : {pictureEffects(), lineEffects()})
    for (const NamedEffect& effect : set) effects.emplace_back("BATTLE_BG_EFFECT_" + std::string(effect.name));
  // The exact numbers make sure that no function or effect is left out of the run.
  EXPECT_EQ(functions.size(), 80u);
  EXPECT_EQ(effects.size(), 54u);

  Value data = rows("oamsets={S={sprites={{x=-8},{x=0},{y=8}}},T={vtile=200,sprites={{x=-8},{x=0}}}}, scripts={A={{'wait',1000}}}");
  data.table()->set("framesets", framesets);
  Value constants(table({{"battleAnimFramesetOrder", order}}));
  for (uint8_t turn : {0, 1}) {
    for (int param : {0, 1, 2, 7, 0x12, 0x40, 0x5f, 0x87, 0xff}) {
      AnimRunner runner({.data = data, .constants = constants, .env = {.battleTurn = turn}});
      // Goes through the longer of the two lists; the shorter one starts again from its beginning.
      // Each round takes ten objects and five effects in a row, so neighbours run together as
      // well.
      for (size_t i = 0; i < std::max(functions.size(), effects.size()); ++i) {
        runner.start("A");
        for (size_t n = 0; n < 10; ++n) runner.objects.queue(functions[(i + n) % functions.size()], 48, uint8_t(80 + n), uint8_t(param), 0);
        for (size_t n = 0; n < 5; ++n)
          runner.bg.queue(effects[(i + n) % effects.size()], param > 9 ? 0 : uint8_t(param), n % 2, uint8_t(param));
        // Starting and queueing may allocate. Only the frames themselves are counted.
        counting = true;
        for (int frame = 0; frame < 300; ++frame) {
          // The states are pushed on every 23rd and every 31st frame. The two rhythms rarely meet,
          // so effects are caught in the middle of different states.
          if (frame % 23 == 22) runner.objects.structs[frame % 10].incJt();
          if (frame % 31 == 30) runner.bg.effects[frame % 5].incJt();
          // The script waits for 1000 frames, longer than the 300 played here, so a step that
          // reports the end would be wrong.
          ASSERT_TRUE(runner.step());
        }
        counting = false;
      }
    }
  }
  EXPECT_EQ(allocations, 0);
}
#endif

}  // namespace gen2
