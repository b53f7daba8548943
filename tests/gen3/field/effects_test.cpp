// Small scenes on the map: they end by themselves, after the same steps with pictures and without.
#include "base/save_serializer.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/fldeff_misc.hpp"
#include "gen3/field/player.hpp"
#include "gen3/session/mb.hpp"
#include "tests/gen3/field/view_bench.hpp"

namespace gen3 {
namespace {

using Op = EffectCommand::Op;

TEST(EffectAnim, PlaysAsTheCartridgeSays) {
  struct Row {
    EffectCommands commands;
    int seek;
    std::vector<int> frames;  // lengths in steps
    int last;
  };
  // The first row plays its frame once and repeats it twice, 3 * 2 = 6 steps. In the second, an
  // unknown command is skipped, a negative loop count repeats nothing, and the end of the list
  // ends the animation without an End. The third starts at its second command. A jump to itself
  // and a start beyond the list must end at once with no frame shown, not hang.
  const Row rows[] = {
      {{{Op::Loop, 0}, {Op::Frame, 3, 2}, {Op::Loop, 2}, {Op::End}}, 0, {3, 3, 3, 3, 3, 3}, 3},
      {{{Op::Frame, 1, 1}, {Op::Other}, {Op::Frame, 2, 2}, {Op::Loop, -4}, {Op::Frame, 5, 1}}, 0, {1, 2, 2, 5}, 5},
      {{{Op::Frame, 1, 1}, {Op::Frame, 2, 1}}, 1, {2}, 2},
      {{{Op::Jump, 0}}, 0, {}, 0},
      {{{Op::Frame, 1, 1}}, 7, {}, 0},
  };
  for (const Row& row : rows) {
    EffectAnim anim(std::make_shared<const EffectCommands>(row.commands), row.seek);
    std::vector<int> seen;
    for (; !anim.ended && seen.size() < 99; anim.tick()) seen.push_back(anim.frame);
    EXPECT_EQ(seen, row.frames);
    EXPECT_EQ(anim.frame, row.last);
  }
}

TEST(FieldEffects, ALandingShakesTheGround) {
  FieldBench b("brakken");
  b.enter("HOME_TOWN", 10, 10);
  bool done = false;
  b.field().effects->startLandingShake([&] { done = true; });
  // The shake swings four steps each at 4, 2 and 1 pixels. The callback comes in the thirteenth
  // step, the one that brings the camera back to 0, and not before.
  for (const float pan : {4, -4, 4, -4, 2, -2, 2, -2, 1, -1, 1, -1, 0}) {
    EXPECT_FALSE(done);
    b.field().effects->step();
    EXPECT_EQ(b.field().view->cameraPanY(), pan);
  }
  EXPECT_TRUE(done);
}

// Scripts start effects by number and wait for them: none may keep its script for ever.
TEST(FieldEffects, EveryNumberEnds) {
  for (const char* edition : {"brakken", "torvane"}) {
    FieldBench b(edition);
    b.give({});
    int begun = 0;
    for (int number = 0; number < 72; ++number) {
      b.enter("HOME_TOWN", 10, 10);
      FieldEffects& effects = *b.field().effects;
      const auto& people = b.field().objects->live().order;
      // Effects that act on a person read the number from argument 0, so the first one on the map
      // is offered where there is one.
      effects.setFieldEffectArgument(0, people.empty() ? 0 : people.front()->localId.whole());
      const std::string name(effects.fldeffName(number));
      begun += effects.doFieldEffect(number);
      bool over = false;
      // The wait is asked for even when nothing was started: a script that waits for such a number
      // has to be called back as well.
      effects.waitFieldEffect(number, [&] { over = true; });
      int steps = 0;
      while ((!over || effects.isFieldEffectActive(number) || b.field().isLocked()) && ++steps < 1000) b.step();
      EXPECT_LT(steps, 1000) << edition << " " << name;
    }
    // Without a minimum of effects that really start, the test would also pass if every number
    // were refused.
    EXPECT_GE(begun, b.game->profile().dunmere() ? 15 : 3) << edition;
  }
}

TEST(FieldEffects, ADisguiseFallsApart) {
  FieldBench b("torvane");
  b.enter("HOME_TOWN", 10, 10);
  b.steps(20);
  ObjectEvent* boy = nullptr;
  for (const Ref<ObjectEvent>& object : b.field().objects->live().order)
    if (object->disguise.isTable()) boy = object.get();
  ASSERT_TRUE(boy);
  b.field().facePlayer(boy->localId);
  // Turning to the player is what sets off the disguise, and its end is reported in the disguise
  // table of the object itself.
  int steps = 0;
  while (!boy->disguise["done"].truthy() && ++steps < 100) b.step();
  EXPECT_EQ(steps, 17);
}

// → steps until each has called back
std::vector<int> lengths(FieldBench& b, ViewBench* seen = nullptr) {
  b.enter("HOME_TOWN", 10, 10, "left");
  FieldEffects& effects = *b.field().effects;
  std::vector<int> made;
  auto count = [&](auto start) {
    bool done = false;
    start([&] { done = true; });
    int steps = 0;
    for (; !done && steps < 2000; ++steps) {
      b.step();
      if (seen) seen->view();
    }
    made.push_back(steps);
  };
  count([&](auto done) { effects.startCutGrass(10, 10, done); });
  count([&](auto done) { effects.startFlash(done); });
  count([&](auto done) { effects.startSweetScent(done); });
  count([&](auto done) { effects.startExclamation(nullptr, done); });
  count([&](auto done) { effects.startFlyOut(done); });
  EXPECT_FALSE(b.avatar().visible);
  count([&](auto done) { effects.startFlyIn(done); });
  EXPECT_TRUE(b.avatar().visible && !b.avatar().flyRide && b.avatar().facing == "down" && !b.avatar().fieldMoveAnim);
  // The flight has left him facing down, so he is turned again; otherwise the check after the
  // teleport would prove nothing.
  b.avatar().facing = "left";
  count([&](auto done) { effects.startTeleportOut(done); });
  EXPECT_FALSE(b.avatar().visible);
  count([&](auto done) { effects.startTeleportIn(done); });
  EXPECT_TRUE(b.avatar().visible && b.avatar().facing == "down" && !b.avatar().spriteYOffset);
  return made;
}

TEST(FieldEffects, LastAsLongWithoutGraphics) {
  for (const char* edition : {"brakken", "torvane"}) {
    FieldBench dark(edition);
    const std::vector<int> steps = lengths(dark);
    // The first four lengths are fixed numbers. For the rest it is enough to stay below 400, far
    // from the limit of 2000 at which counting gives up.
    EXPECT_EQ(std::vector(steps.begin(), steps.begin() + 4), (std::vector{24, 30, 50, 60}));
    EXPECT_TRUE(std::ranges::all_of(steps, [](int n) { return n < 400; }));
    ViewBench seen(edition);
    EXPECT_EQ(lengths(seen, &seen), steps) << edition;
  }
}

TEST(FieldEffects, StepsStartGroundEffects) {
  FieldBench b("brakken");
  b.enter("FAIR", 10, 10);
  const Collision& cells = *b.field().collision;
  const FieldEffects& effects = *b.field().effects;
  // Two cells side by side are needed because the player steps from the left one onto the right
  // one, and both ends of that step should be the same ground.
  auto put = [&](std::string_view kind) {  // places the player on the left one of two such cells
    for (int y = 1; y < cells.height(); ++y)
      for (int x = 1; x < cells.width() - 1; ++x)
        if (cells.behavior(x, y) == MB::id(kind) && cells.behavior(x + 1, y) == MB::id(kind)) {
          b.field().player->reset(x, y, "right");
          b.step();
          return;
        }
    FAIL() << kind;
  };
  struct Row {
    std::string_view ground;
    std::array<int, 5> begins, ends;  // splash, feet_water, hot_springs, tracks, ripple
  };
  // The first list is counted one step into the walk, the second after 16 more. Only the puddle
  // adds something on arrival: its splash is joined by a ripple.
  for (const Row& row : {Row{"PUDDLE", {1, 0, 0, 0, 0}, {1, 0, 0, 0, 1}},
                         {"SHALLOW_WATER", {0, 1, 0, 0, 0}, {0, 1, 0, 0, 0}},
                         {"HOT_SPRINGS", {0, 0, 1, 0, 0}, {0, 0, 1, 0, 0}},
                         {"SAND", {0, 0, 0, 1, 0}, {0, 0, 0, 1, 0}}}) {
    put(row.ground);
    auto now = [&] {
      return std::array{effects.count("splash"), effects.count("feet_water"), effects.count("hot_springs"), effects.count("tracks"),
                        effects.count("ripple")};
    };
    b.field().player->scriptStep("right");
    b.step();
    EXPECT_EQ(now(), row.begins) << row.ground;
    b.steps(16);
    EXPECT_EQ(now(), row.ends) << row.ground;
    // The map isn't entered again between the rows, so what is left has to run out here or the
    // next row would count it too.
    b.steps(90);
  }
}

// A script that heals, shows a sign and waits for both goes on by itself.
TEST(FieldEffects, ScriptsGoOn) {
  for (const char* edition : {"brakken", "torvane"}) {
    FieldBench b(edition);
    b.give({});
    b.give({});
    b.enter("HOME_TOWN", 10, 10);
    const Value row = list({list({"effect_arg", 0, 255}), list({"effect", 33}), list({"wait_effect", 33}), list({"effect", 25}),
                            list({"wait_effect", 25}), list({"end"})});
    // The test script is written straight into the bundle, so the bundle has to exist first.
    b.space.ensureBundle();
    b.space.bundle->child("scripts").set("test", row);
    ASSERT_TRUE(b.space.startScript("test"));
    int steps = 0;
    while (b.space.vm.isRunning() && steps < 999) {
      b.step();
      ++steps;
    }
    // Two creatures were given, and the length of the scene depends on their number. The margin of
    // 5 leaves room for small shifts, while a wait that never ends would show as 999.
    EXPECT_NEAR(steps, b.game->profile().dunmere() ? 112 : 52, 5) << edition;  // a sign that bounces, and a ball for each creature
  }
}

// Some cartridges have six frames for it, others three and a list for each way.
TEST(FieldEffects, WhoeverCarriesHimLooksAhead) {
  ViewBench b("torvane");
  auto swim = [&] {
    std::vector<host::ImageData> ways;
    for (const char* way : {"down", "up", "left", "right"}) {
      b.enter("HOME_TOWN", 10, 10, way);
      b.avatar().surfing = true;
      const float x = float(b.avatar().px) - 8, y = float(b.avatar().py) - 8;
      // Takes only what the effects draw behind the player, 32 by 32 pixels from 8 pixels up and
      // left of him, so his own picture doesn't count.
      ways.push_back(b.shot(32, 32, [&] { b.field().effects->drawBehind(x, y); }));
    }
    return ways;
  };
  const std::vector<host::ImageData> six = swim();
  // Down and up must differ, and so must left and right; if all pictures were alike or empty, the
  // comparison at the end would mean nothing.
  EXPECT_FALSE(six[0] == six[1] || six[2] == six[3]);

  constexpr size_t FRAME = 32 * 32 * 4;
  // The six-frame sheet is cut down to frames 0, 2 and 4, and the object row gets one list for
  // each way: down 0, up 1, left 2, right 2 mirrored. The frame numbers in the lists refer to the
  // shortened sheet. Both files have to change together, or the lists would point at the wrong
  // pictures.
  for (auto& [path, bytes] : b.files.files) {
    if (path.ends_with("field_effects/surf_blob.rgba"))
      bytes = bytes.substr(0, FRAME) + bytes.substr(2 * FRAME, FRAME) + bytes.substr(4 * FRAME, FRAME);
    if (!path.ends_with("field_effects/objects.tdat")) continue;
    const Ref<Table> all = b.game->cache.loadDataTable(b.game->cache.paths.CACHE_ROOT + "/field_effects/objects.tdat");
    for (const auto& [place, row] : *all->get("objects").table()) {
      if (!(row["name"] == "surf_blob")) continue;
      auto frame = [](int number, bool mirrored) { return list({list({"frame", number, 1, mirrored, false})}); };
      row.table()->set("frames", 3);
      row.table()->set("anims", list({frame(0, false), frame(1, false), frame(2, false), frame(2, true)}));
    }
    // Only the stored bytes count for the next reading, so the changed table is encoded again into
    // the file.
    bytes = *SaveSerializer::encode(all);
  }
  EXPECT_TRUE(swim() == six);
}

TEST(FieldEffects, ARockBreaksAndIsGone) {
  FieldBench b("brakken");
  b.enter("HOME_TOWN", 10, 10);
  FieldEffects& effects = *b.field().effects;
  EXPECT_FALSE(effects.startDestroyPuzzleRock(999));
  ASSERT_FALSE(b.field().objects->live().order.empty());
  const Value rock = b.field().objects->live().order.front()->localId;
  ASSERT_TRUE(effects.startMovePuzzleRock(rock, 3, 4, 0));
  // The cell changes at once, but the pixel position follows with the next step, even for a move
  // of length 0. Collision and picture therefore disagree for a moment.
  EXPECT_EQ(b.field().objects->find(rock)->cellX, 3);
  EXPECT_NE(b.field().objects->find(rock)->px, 3 * CELL);
  effects.step();
  EXPECT_EQ(b.field().objects->find(rock)->px, 3 * CELL);
  ASSERT_TRUE(effects.startDestroyPuzzleRock(rock));
  // The rock is still there after 204 steps and is removed in the 205th. By then the shaking must
  // have put the camera back to 0.
  for (int i = 0; i < 204; ++i) effects.step();
  EXPECT_TRUE(b.field().objects->find(rock));
  effects.step();
  EXPECT_FALSE(b.field().objects->find(rock));
  EXPECT_EQ(b.field().view->cameraPanY(), 0);
}

TEST(FxDunmere, LandsByTheGround) {
  FieldBench b("torvane");
  b.enter("HOME_TOWN", 10, 10);
  FieldEffects& effects = *b.field().effects;
  FxDunmere& own = *effects.dunmere();
  for (const auto& [ground, sheet] : {std::pair("TALL_GRASS", "jump_tall_grass"),
                                      {"LONG_GRASS", "jump_long_grass"},
                                      {"PUDDLE", "jump_small_splash"},
                                      {"POND_WATER", "jump_big_splash"},
                                      {"NORMAL", ""}}) {
    own.jumpLanding({3, 3}, MB::id(ground));
    // The landing shows either a sheet of this edition or the common dust, which is counted in the
    // other set of effects; the sum has to be exactly one. After 60 steps neither may be left.
    EXPECT_EQ(own.count(sheet) + effects.count("dust"), 1) << ground;
    b.steps(60);
    EXPECT_EQ(own.count(sheet) + effects.count("dust"), 0) << ground;
  }
  EXPECT_EQ(FxDunmere::tireTrackAnim("down", "right"), 8);

  int after = 0;  // a sparkle stays invisible for a while before it ends
  const FxEntry* sparkle = own.startSparkle({4, 7}, [&] { after = -after; });
  // The position is the middle of the cell: 4 * 16 + 8 = 72 and 7 * 16 + 8 = 120.
  EXPECT_EQ(sparkle->x, 72);
  EXPECT_EQ(sparkle->y, 120);
  while (!sparkle->hidden) own.step();
  // Counts the steps from the moment the sparkle is hidden. The callback turns the count negative,
  // which ends the loop and keeps the number: -34 means it came in the 34th step. A callback while
  // the count is still 0 would leave it at 0, and the test would fail at 99.
  while (after >= 0 && after < 99) {
    ++after;
    own.step();
  }
  EXPECT_EQ(after, -34);
}

int labelled(const FieldBench& b, std::string_view label) {
  return int(b.game->constantSet().require("metatile_labels", "METATILE_" + std::string(label)));
}

// The ash falls off the grass only where the player walks into it: the cell in which he arrived stays grey.
TEST(FxDunmere, WalkingShakesTheAshOffGrass) {
  FieldBench b("torvane");
  const Cell first{11, 10}, next{12, 10};
  // The second visit finds the same cell grey again, so the change made by walking must not
  // outlast the map being entered anew.
  for (int visit = 0; visit < 2; ++visit) {
    b.enter("ASHFIELD", first.x, first.y, "right");
    // Fetched again on each visit, after entering, so that it belongs to the map definition now in
    // use.
    const LayoutNative& cells = *b.game->map.def->midLayout.get();
    const int grey = labelled(b, "Greyash_AshGrass");
    ASSERT_EQ(cells.midAt(next.x, next.y), grey);
    b.field().player->scriptStep("right");
    b.steps(10);
    EXPECT_EQ(b.field().effects->dunmere()->count("ash"), 1);
    EXPECT_EQ(cells.midAt(next.x, next.y), labelled(b, "Greyash_NormalGrass"));
    EXPECT_EQ(cells.midAt(first.x, first.y), grey);
  }
}

TEST(FldeffMisc, SecretBaseFurnitureChangesStepByStep) {
  FieldBench b("torvane");
  b.enter("HOME_HOUSE_2F", 5, 4, "up");
  FldeffMisc& misc = b.field().effects->misc();
  const LayoutNative& cells = *b.game->map.def->midLayout.get();
  const int balloon = labelled(b, "SecretBase_RedBalloon");
  // Both changes run at the same time in neighbouring cells, and neither may delay the other.
  misc.popBalloon(balloon, 5, 3);
  misc.shatterBreakableDoor(6, 3);
  struct Change {
    int step, x, mid;
    bool operator==(const Change&) const = default;
  };
  std::vector<Change> seen;
  int before[] = {cells.midAt(5, 3), cells.midAt(6, 3)};
  for (int step = 1; step < 40; ++step) {
    b.step();
    for (int i = 0; i < 2; ++i)
      if (const int now = cells.midAt(5 + i, 3); now != std::exchange(before[i], now)) seen.push_back({step, 5 + i, now});
  }
  const int door = labelled(b, "SecretBase_BreakableDoor_BottomOpen");
  // The balloon moves on to the next metatile every 7 steps, at 7, 14 and 21, and then stays at
  // the third. The door changes once, in step 8.
  EXPECT_EQ(seen, (std::vector<Change>{{7, 5, balloon + 1}, {8, 6, door}, {14, 5, balloon + 2}, {21, 5, balloon + 3}}));
  misc.pcTurnOff(true);
  // The computer is written to the cell the player faces: he stands at 5, 4 looking up, so 5, 3
  // changes, where the balloon was.
  EXPECT_EQ(cells.midAt(5, 3), labelled(b, "SecretBase_RegisterPC"));
}

// People beside the water are reflected in it, and nowhere else.
TEST(EffectMirrors, KeepToTheWater) {
  for (const char* edition : {"brakken", "torvane"}) {
    ViewBench b(edition);
    b.enter("HOME_TOWN", 10, 10);
    const Collision& cells = *b.field().collision;
    // The last cell that fits is kept: water directly below it, and no reflecting floor of its
    // own. If there is none, the row stays 0 and the check after the search stops the test.
    Cell shore;
    for (int y = 2; y < cells.height() - 2; ++y)
      for (int x = 2; x < cells.width() - 2; ++x)
        if (cells.behavior(x, y) == MB::id("POND_WATER") && !isFloor(cells.behavior(x, y - 1), Floor::Reflective)) shore = {x, y - 1};
    ASSERT_GT(shore.y, 0) << edition;
    b.field().player->reset(shore.x, shore.y, "down");
    b.step();
    // No step is made between the two pictures, so the reflection is the only thing that can
    // differ.
    const host::ImageData with = b.view();
    b.avatar().hideReflection = true;
    const host::ImageData without = b.view();
    int seen = 0;
    for (int y = 0; y < 160; ++y)
      for (int x = 0; x < 240; ++x)
        if (with.at(x, y) != without.at(x, y)) {
          ++seen;
          // The player's cell begins at 112, 72 on the screen. Rounding down matters left of it
          // and above: x = 100 gives -0.75 and must become cell -1, where cutting off the fraction
          // would give 0.
          const Cell cell{shore.x + int(std::floor((x - 112) / 16.0)), shore.y + int(std::floor((y - 72) / 16.0))};
          ASSERT_TRUE(isFloor(cells.behavior(cell.x, cell.y), Floor::Reflective)) << edition << " " << x << "," << y;
        }
    // A reflection that is never drawn would also keep to the water, so a minimum of differing
    // pixels is required.
    EXPECT_GT(seen, 50) << edition;
  }
}

}  // namespace
}  // namespace gen3
