// Objects of animations: how they are drawn and moved, and when they end.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gen2/battle/anim_fixture.hpp"

namespace gen2 {
namespace {

using testing::ElementsAre;

// A pool whose objects show one tile at their place, whatever their frameset.
struct Stage {
  // Gives each name in the order a frameset of its own with one frame and an end, then lets the
  // framesets in more replace or extend them. Without an entry for each name in FRAMESETS, a
  // function that switches its object to another frameset would find nothing to show.
  explicit Stage(AnimEnv with = {}, const std::string& more = "") : env(std::move(with)) {
    Value order = list(), sets = table();
    order.table()->append("ONE");
    for (std::string_view name : FRAMESETS) order.table()->append(name);
    for (const char* name : {"A", "B", "C"}) order.table()->append(name);
    for (const auto& entry : *order.table()) sets.table()->set(entry.value, rows("{'S',2,0},{'end'}"));
    // S holds one sprite with no fields set, so an object drawn with it adds exactly one entry to
    // oam().
    data = rows("oamsets={S={sprites={{}}}}, " + more);
    if (data["framesets"].isTable())
      for (const auto& entry : *data["framesets"].table()) sets.table()->set(entry.key, entry.value);
    // Set only after the framesets from more were copied over the defaults, because this replaces
    // the table they were read from.
    data.table()->set("framesets", sets);
    pool = std::make_unique<AnimObjects>(data, Value(table({{"battleAnimFramesetOrder", order}})), env, screen);
  }
  AnimObject& add(const std::string& func, int param, int x = 48, int y = 80) {
    // The row has neither flags nor gfx, so a case depends on the function, its parameter and the
    // starting place alone.
    Value row = rows("frameset='ONE',func='BATTLE_ANIM_FUNC_" + func + "'");
    // The pool returns null when it has no free place, so this may be called only while one is
    // left. Coordinates are cut to a byte, as the pool stores them.
    return *pool->queue(row, uint8_t(x), uint8_t(y), uint8_t(param), 0);
  }
  AnimObject& addRow(const Value& row, int x, int y) { return *pool->queue(row, uint8_t(x), uint8_t(y), 0, 0); }
  // Ids count from 0 but list entries from 1, hence the + 1. The first 21 characters are the
  // prefix before names like KIV_BALL_4; a shorter name such as ONE would make substr throw, so
  // ask only after a function has changed the frameset.
  std::string shown(const AnimObject& o) const { return std::string(valueAt(pool->framesetOrder, o.framesetId + 1).text().substr(21)); }

  AnimEnv env;
  BgScreen screen;
  Value data;
  // Declared last and therefore destroyed first, while the screen it writes to still exists.
  std::unique_ptr<AnimObjects> pool;
};

}  // namespace

TEST(AnimObjects, MirrorTheEnemysAttack) {
  struct Case {
    const char* row;
    const char* animId;
    int turn, x, y, attr;
  };
  // On turn 1 flag 1 mirrors the place: x is 180 - 48 = 132, y is 144 - 80 = 64 with fixY=144, or
  // 80 + 40 = 120 with fixY=255. KINESIS takes 8 more off the first of these heights but leaves
  // 120 alone. Flag 32 on turn 1 toggles the 0x20 bit and moves the sprite 8 left, since a flipped
  // tile hangs on its other edge. Flag 192 sets 0x80 on both turns, and on turn 1 also 0x40 with y
  // 8 higher.
  const Case cases[] = {
      {"flags=1,fixY=255", "", 0, 48, 80, 0x10},
      {"flags=1,fixY=255", "", 1, 132, 120, 0x10},
      {"flags=1,fixY=144", "", 1, 132, 64, 0x10},
      {"flags=1,fixY=144", "KINESIS", 1, 132, 56, 0x10},
      {"flags=1,fixY=255", "KINESIS", 1, 132, 120, 0x10},
      {"flags=0,fixY=144", "KINESIS", 1, 48, 80, 0x10},
      {"flags=32", "", 0, 48, 80, 0x10},
      {"flags=32", "", 1, 40, 80, 0x30},
      {"flags=192", "", 0, 48, 80, 0x90},
      {"flags=192", "", 1, 48, 72, 0xd0},
  };
  for (const Case& c : cases) {
    Stage stage({.battleTurn = uint8_t(c.turn), .animId = c.animId}, "framesets={ONE={{'T',0}}}");
    // The value 31 sets the five low bits, and the expected attributes keep just 0x10 of them. The
    // set is added after the pool was built, so the pool has to see the same table and not a copy.
    stage.data["oamsets"].table()->set("T", rows("sprites={{attr=31}}"));
    stage.addRow(rows(std::string("frameset='ONE',") + c.row), 0x30, 0x50);
    stage.pool->playFrame();
    ASSERT_EQ(stage.pool->oam().size(), 1u);
    const OamEntry& sprite = stage.pool->oam()[0];
    EXPECT_EQ(sprite.x, c.x) << c.row << c.animId << c.turn;
    EXPECT_EQ(sprite.y, c.y) << c.row << c.animId << c.turn;
    EXPECT_EQ(sprite.attr, c.attr) << c.row << c.animId << c.turn;
  }
}

TEST(AnimObjects, WalkThroughTheirFramesets) {
  // A row with duration n is shown for n + 1 frames, so {'1',2} gives 111. An end repeats the row
  // before it, and shows nothing when there is none. A wait leaves the object blank but alive, and
  // an unknown oamset does the same for its duration: {'nobody',1} gives two dots. Rows that run
  // out without an end show nothing more.
  const std::pair<const char*, const char*> cases[] = {
      {"{'1',2},{'2',0},{'end'}", "111222222"},      {"{'1',1},{'wait',0},{'restart'}", "11.11.11."},
      {"{'1',2},{'delete'},{'2',0}", "111......"},   {"{'end'},{'1',0}", "........."},
      {"{'1',0},{'nobody',1},{'2',9}", "1..222222"}, {"{'1',0}", "1........"},
  };
  for (const auto& [frames, expected] : cases) {
    Stage stage({}, "framesets={ONE={" + std::string(frames) + "}}");
    // The tile number equals the set's name, so each frame adds one readable digit to the string.
    for (const char* name : {"1", "2"}) stage.data["oamsets"].table()->set(name, rows("vtile=" + std::string(name) + ",sprites={{}}"));
    stage.addRow(rows("frameset='ONE'"), 0, 0);
    std::string shown;
    for (int i = 0; i < 9; ++i) {
      stage.pool->playFrame();
      shown += stage.pool->oam().empty() ? "." : std::to_string(stage.pool->oam()[0].tile);
    }
    EXPECT_EQ(shown, expected) << frames;
  }
  // A restart with no timed row before it would never reach a frame to show, so it has to throw
  // instead of looping.
  Stage endless({}, "framesets={ONE={{'restart'}}}");
  endless.addRow(rows("frameset='ONE'"), 0, 0);
  EXPECT_THROW(endless.pool->playFrame(), std::runtime_error);
  EXPECT_THROW(endless.pool->framesetId("NOBODY"), std::runtime_error);
}

TEST(AnimObjects, WhoeverFindsTheListFullWaits) {
  Stage stage({}, "framesets={ONE={{'T',0},{'end'}}}");
  // Sixteen sprites for each object fill the list of 40 in the middle of the third one: 16 + 16 +
  // 8. That third object has already moved by then, while the seven after it are not moved in this
  // frame.
  stage.data["oamsets"].table()->set("T", rows("sprites={{},{},{},{},{},{},{},{},{},{},{},{},{},{},{},{}}"));
  for (int i = 0; i < 10; ++i) stage.add("AGILITY", 1, 0);
  // Ten objects fill the pool. A refused one must not use up an index, so lastIndex stays at 10.
  EXPECT_EQ(stage.pool->queue(rows("frameset='ONE'"), 0, 0, 0, 0), nullptr);
  EXPECT_EQ(stage.pool->lastIndex, 10);
  stage.pool->playFrame();
  EXPECT_EQ(stage.pool->oam().size(), 40u);
  std::vector<int> moved;
  for (const AnimObject& o : stage.pool->structs) moved.push_back(o.x);
  EXPECT_THAT(moved, ElementsAre(1, 1, 1, 0, 0, 0, 0, 0, 0, 0));

  stage.pool->clear();
  // The counter is one byte, so the index after 255 is 0.
  stage.pool->lastIndex = 255;
  EXPECT_EQ(stage.add("AGILITY", 1).index, 0);  // 0 means a free place
  EXPECT_EQ(stage.add("AGILITY", 1).index, 1);
}

// The frame in which each object ends, counted from the one in which it came.
TEST(AnimObjects, LeaveOnTime) {
  struct Case {
    const char* func;
    int param, frames, x = 48, y = 80, jt = 0;
  };
  const Case cases[] = {
      {"ROCK_SMASH", 0x5f, 18},
      {"LOCK_ON_MIND_READER", 0x30, 57},
      {"POWDER", 0, 113},
      {"SOLAR_BEAM", 7, 80},
      {"SPIRAL_DESCENT", 0, 328},
      {"PETAL_DANCE", 0, 164},
      {"SMOKE_FLAME_WHEEL", 0, 100},
      {"SACRED_FIRE", 0, 50},
      {"CONVERSION", 0, 129},
      {"ENCORE_BELLY_DRUM", 0, 9},
      {"RAPID_SPIN", 0, 13},
      {"ANCIENT_POWER", 8, 33},
      {"SOUND", 1, 10},
      {"DROP", 0x48, 16},
      {"BETA_PURSUIT", 0, 8},
      {"RECOVER", 0x0f, 1},
      {"RECOVER", 0x10, 33},
      {"HIDDEN_POWER", 0, 14, 48, 80, 1},
      {"THROW_TO_TARGET_DISAPPEAR", 0, 2, 0x87},
      {"HORN", 2, 6},
  };
  for (const Case& c : cases) {
    Stage stage;
    AnimObject& o = stage.add(c.func, c.param, c.x, c.y);
    // The queue has no argument for this, so it is set before the first frame to start a function
    // in a later step.
    o.jt = uint8_t(c.jt);
    int frames = 0;
    // The reference points to a place in the pool, which can still be read after the object ends;
    // index 0 then tells that the place is free. The limit of 1000 turns an object that never
    // leaves into a failed count instead of a hanging test.
    while (o.index && frames < 1000) {
      stage.pool->playFrame();
      ++frames;
    }
    EXPECT_EQ(frames, c.frames) << c.func;
    EXPECT_EQ(stage.pool->oam().size(), 1u) << c.func;  // still drawn in its last frame
  }
}

// "x y xOffset yOffset", signed, after so many frames.
TEST(AnimObjects, MoveAsTheHandheldCounted) {
  struct Case {
    const char* func;
    int param, frames;
    const char* expected;
    int x = 48, y = 80, jt = 0;
  };
  // USER_TO_TARGET shows how to read the rows: 0x0f steps 15 right and half of that, rounded down,
  // up, so 48 80 becomes 63 73. With 0x21 the step is 1, and half of it is 0, so y stays.
  // THROW_TO_TARGET from 0x87 takes a single step to 137 79 and then stands still for the rest of
  // its nine frames.
  const Case cases[] = {
      {"USER_TO_TARGET", 0x21, 1, "49 80 0 0"},
      {"USER_TO_TARGET", 0x0f, 1, "63 73 0 0"},
      {"THROW_TO_TARGET", 0, 9, "137 79 0 0", 0x87},
      {"WAVE_TO_TARGET", 0, 5, "58 75 0 16"},
      {"KIVBALL", 0, 9, "48 80 0 -11", 48, 80, 3},
      {"USER_TO_TARGET_SPIN", 0x14, 17, "128 80 -9 -1", 0x80},  // a lap of 16 frames, then one without a step
      {"STRENGTH_SEISMIC_TOSS", 0, 63, "48 80 0 -32"},
      {"HEAL_BELL_NOTES", 0, 16, "48 81 2 16", 48, 81},
      {"HEAL_BELL_NOTES", 0, 16, "32 80 2 16"},
      {"THIEF_PAYDAY", 0, 4, "44 80 0 -35"},
      {"THIEF_PAYDAY", 1, 4, "46 80 0 -35"},
      {"RAZOR_LEAF", 0x40, 4, "52 80 0 0"},
      {"RAZOR_LEAF", 0x10, 4, "56 80 0 -4"},
      {"RAZOR_LEAF", 0x98, 4, "42 80 0 -6"},
      {"LEECH_SEED", 0x12, 17, "66 72 0 -32"},
      {"ABSORB", 5, 2, "90 84 0 0", 100},
      {"BATTLE_ANIM_OBJ_B0", 0x18, 2, "83 80 0 0"},
      {"MOVE_IN_CIRCLE", 0x90, 17, "48 80 0 -16"},
      {"RAZOR_WIND", 8, 2, "48 80 0 8"},
      {"SHAKE", 0x23, 4, "48 80 3 0"},
      {"BITE", 8, 9, "48 80 0 1"},
      {"BETA_PURSUIT", 1, 40, "48 80 0 -40"},
      {"RAIN_SANDSTORM", 0, 29, "48 80 56 0"},
      {"METRONOME_HAND", 0, 9, "48 80 0 2"},
      {"PARALYZED", 0xa4, 2, "48 80 4 0"},
      {"BATON_PASS", 32, 17, "48 80 0 -32"},
      {"MOVE_UP", 3, 15, "48 80 0 -42"},
  };
  for (const Case& c : cases) {
    Stage stage;
    AnimObject& o = stage.add(c.func, c.param, c.x, c.y);
    o.jt = uint8_t(c.jt);
    for (int i = 0; i < c.frames; ++i) stage.pool->playFrame();
    // The offsets are read as signed bytes, so 245 is written as -11.
    std::string place =
        std::to_string(o.x) + " " + std::to_string(o.y) + " " + std::to_string(int8_t(o.xOffset)) + " " + std::to_string(int8_t(o.yOffset));
    EXPECT_EQ(place, c.expected) << c.func << " " << c.param;
  }
}

TEST(AnimObjects, ABallBouncesFourTimesAndLies) {
  Stage stage({.ballPalette = "PAL_BATTLE_OB_RED"});
  AnimObject& ball = stage.add("KIVBALL", 8);
  stage.pool->playFrame();
  EXPECT_EQ(ball.palette, "PAL_BATTLE_OB_RED");
  // Skips the throw and starts with the bouncing.
  ball.jt = 3;
  std::vector<int> heights;
  // Four bounces of 32 frames each. Offsets upward are negative, so the sign is turned to keep the
  // highest point, and exchange resets it for the next bounce. The check before each frame means
  // that step 5 may be reached in the last of the 128 frames but no earlier.
  for (int i = 0, top = 0; i < 128; ++i) {
    EXPECT_NE(ball.jt, 5);
    stage.pool->playFrame();
    top = std::max(top, -int8_t(ball.yOffset));
    if (i % 32 == 31) heights.push_back(std::exchange(top, 0));
  }
  EXPECT_THAT(heights, ElementsAre(16, 12, 8, 4));
  EXPECT_EQ(ball.jt, 5);
  EXPECT_EQ(stage.shown(ball), "KIV_BALL_4");
  // One step past lying still, the function changes the frameset and comes back to step 5 within a
  // single frame.
  ball.incJt();
  stage.pool->playFrame();
  EXPECT_EQ(ball.jt, 5);
  EXPECT_EQ(stage.shown(ball), "KIV_BALL_5");
}

TEST(AnimObjects, TheSkyDarkensAndTheSeaRises) {
  // The bytes fit shades 0xff, 0xaa, 0x55 and 0xaa, two frames each, masked with 0xf0 on turn 0
  // and 0xcc on turn 1: 0xaa & 0xf0 = 160, 0xaa & 0xcc = 136. With sgb set, four frames of 0xff
  // are followed by four of 0.
  for (auto [turn, sgb, expected] : {std::tuple(0, false, "240 240 160 160 80 80 160 160 "),
                                     {1, false, "204 204 136 136 68 68 136 136 "},
                                     {0, true, "240 240 240 240 0 0 0 0 "},
                                     {1, true, "204 204 204 204 0 0 0 0 "}}) {
    Stage stage({.battleTurn = uint8_t(turn), .sgb = sgb});
    stage.add("SKY_ATTACK", 0);
    // The frame in which the object comes is played but not recorded.
    stage.pool->playFrame();
    std::string bytes;
    for (int i = 0; i < 8; ++i) {
      stage.pool->playFrame();
      bytes += std::to_string(stage.screen.obp0) + " ";
    }
    EXPECT_EQ(bytes, expected);
  }
  Stage stage;
  AnimObject& wave = stage.add("SURF", 0x60, 88, 0x68);
  std::string lines;
  for (int i = 0; i < 12; ++i) {
    // Moves the wave on to a later step before the twelfth frame, so the last number, 81, belongs
    // to that step.
    if (i == 11) wave.jt = 3;
    stage.pool->playFrame();
    lines += std::to_string(stage.screen.lyStart) + " ";
  }
  EXPECT_EQ(lines, "88 87 89 91 92 94 95 95 95 95 0 81 ");
  EXPECT_EQ(stage.screen.lcdc, BgScreen::Register::Scy);
  while (wave.index) stage.pool->playFrame();
  // The object gives the scroll register and its first line back when it ends; otherwise lines
  // would go on being scrolled with no wave there.
  EXPECT_EQ(stage.screen.lcdc, BgScreen::Register::None);
  EXPECT_EQ(stage.screen.lyStart, 0);
}

}  // namespace gen2
