// The plainer routines, called one by one: how long they take, and what they leave.
#include <gtest/gtest.h>

#include "gen3/battle_anims/routines.hpp"

namespace gen3 {

// Runs single routines by hand, without a script. task() and sprite() call one until it ends,
// return the number of calls and leave the poses in steps: task() those of the watched battler,
// sprite() those of the sprite itself. The fixed seed makes every run alike.
struct FallbackRoutines : testing::Test {
  AnimNames all;
  SeededRandom chance{1};
  AnimVm vm{all, chance};
  size_t watched = 0;
  std::vector<std::array<float, 5>> steps;  // of that one: ox, oy, sx, sy, rotation

  FallbackRoutines() { addAnimations(all); }
  // Arguments are numbered from 1, as the routines read them.
  static Ref<Table> words(std::initializer_list<int> args) {
    Ref<Table> made = table();
    for (int i = 1; int word : args) made->set(i++, word);
    return made;
  }
  // How many calls it takes.
  int task(TaskFunc func, std::initializer_list<int> args) {
    steps.clear();
    AnimTask& t = *vm.tasks.get(vm.tasks.acquire());
    t.args = words(args);
    int calls = 0;
    do {
      // Sprites move before the task, so those that the task makes in this call move for the first
      // time in the next. The loop goes by index and asks for the size each time, as a callback
      // may change the pool.
      for (size_t i = 0; i < vm.sprites.size(); ++i)
        if (AnimSprite& s = vm.sprites[i]; s.active) s.callback(s, vm);
      func(t, vm);
      const BattlerPresent& who = vm.present[watched];
      steps.push_back({who.ox, who.oy, who.sx, who.sy, who.rotation});
    } while (++calls < 999 && t.active);
    if (t.active) vm.tasks.release(t);
    return calls;
  }
  int sprite(SpriteCallback callback, std::initializer_list<int> args) {
    steps.clear();
    AnimSprite& s = *vm.sprites.get(vm.sprites.acquire());
    s.row = table({{"args", words(args)}, {"callback", "x"}});
    int calls = 0;
    do {
      callback(s, vm);
      // The call in which the sprite ends leaves no pose, so back() is the last one that could be
      // seen.
      if (s.active) steps.push_back({s.ox, s.oy, s.scaleX, s.scaleY, s.rotation});
    } while (++calls < 999 && s.active);
    if (s.active) vm.sprites.release(s);
    return calls;
  }
  // Fractions are cut off towards zero.
  std::vector<int> x() const {
    std::vector<int> made;
    for (const auto& step : steps) made.push_back(int(step[0]));
    return made;
  }
};

TEST_F(FallbackRoutines, TakeAsLongAsTheyDid) {
  // The counts are exact, as scripts wait for these routines and would otherwise fall out of step.
  // A blend from 0 to 16 takes 17 calls, one for each strength with both ends; from 8 to 8 it
  // takes one.
  const struct {
    const char* name;
    std::initializer_list<int> args;
    int calls;
  } TASKS[] = {{"DefenseCurlDeformDez", {}, 48},
               {"Minimize", {}, 144},
               {"Withdraw", {}, 74},
               {"DarkenBattleAnimBg", {}, 33},
               {"RockDezBackAndForth", {0, 1, 0}, 33},
               {"TranslateDezElliptical", {0, 8, 4, 1, 9}, 8},
               {"DragonDanceWaver", {}, 17},
               {"AttackerFadeToInvisible", {}, 16},
               {"AcidArmor", {}, 80},
               {"InvertScreenColor", {}, 9},
               {"SetGrayscaleOrOriginalPal", {}, 13},
               {"AlphaFadeIn", {30}, 31},
               {"BlendBattleAnimPal", {2, 0, 16, 0}, 17},
               {"BlendBattleAnimPal", {2, 0, 8, 8}, 1},
               {"BlendColorCycle", {2, 0, 2, 0, 2}, 6},
               {"CreateSurfWave", {}, 47},
               {"MoveSkyUppercutBg", {}, 37},
               {"MistBallFog", {}, 17},
               {"VoltTackleBolt", {2}, 17},
               {"SoundTask_PlayDoubleCry", {}, 1}},
    SPRITES[] = {
        {"HitSplatBasic", {}, 16},         {"ThrowProjectile", {}, 16}, {"FireRing", {}, 74},     {"FireSpiralOutward", {0, 0, 24, 3}, 27},
        {"ShinySparkleOrbit", {}, 22},     {"ShinySparkle", {}, 17},    {"EclipsingOrb", {}, 42}, {"CuttingSlice", {}, 20},
        {"BasicFistOrFoot", {0, 0, 5}, 12}};
  for (const auto& one : TASKS) EXPECT_EQ(task(all.fallback->task(one.name), one.args), one.calls) << one.name;
  for (const auto& one : SPRITES) EXPECT_EQ(sprite(all.fallback->callback(one.name), one.args), one.calls) << one.name;
}

TEST_F(FallbackRoutines, MoveAsTheyDid) {
  using Xs = std::vector<int>;
  task(all.fallback->task("ShakeDez"), {0, 3, 0, 3, 1});
  // He goes to 3 and back to 0 by turns, staying two calls at each, and the last call puts him
  // back.
  EXPECT_EQ(x(), (Xs{3, 3, 0, 0, 3, 3, 0}));
  task(all.fallback->task("ShakeDezInPlace"), {0, 3, 0, 4, 0});
  // Here he swings to both sides of his place, four times, before he is put back.
  EXPECT_EQ(x(), (Xs{3, -3, 3, -3, 0}));
  // The first argument of the slide, 1, means the target. The watched battler is 0, so for this
  // one he has to be the target.
  vm.setBattlers(1, 0);
  task(all.fallback->task("SlideDezToOffset"), {1, 16, -8, 1, 4});
  // 16 in 4 calls makes steps of 4. The slide leaves him at 16, which is why his offsets are
  // cleared by hand afterwards.
  EXPECT_EQ(x(), (Xs{4, 8, 12, 16}));
  vm.present[0].ox = vm.present[0].oy = 0;
  vm.setBattlers(0, 1);
  task(all.fallback->task("DefenseCurlDeformDez"), {});
  // The eighth call, since steps counts from 0: he is widest and pressed down by 12.
  EXPECT_FLOAT_EQ(steps[7][2], 1.6f);
  EXPECT_EQ(steps[7][1], 12);
  sprite(all.fallback->callback("CuttingSlice"), {});
  EXPECT_LT(x().back(), -55);
}

// A creature that bows leans forward: the plain ones lean as the full ones do.
TEST_F(FallbackRoutines, LeanTheSameWayAsTheFullOnes) {
  const struct {
    const char* name;
    std::initializer_list<int> args;
  } LEANING[] = {{"BowDez", {0}},
                 {"Withdraw", {}},
                 {"RockDezBackAndForth", {0, 1, 0}},
                 {"RotateDezSpriteToSide", {8, 256, 0, 2}},
                 {"RotateDezToSideAndRestore", {8, 256, 0, 2}}};
  // The watched battler is the attacker each time, once on either side, because the direction of a
  // lean can depend on the side.
  for (watched = 0; watched < 2; ++watched) {
    vm.setBattlers(int(watched), int(1 - watched));
    for (const auto& [name, args] : LEANING) {
      auto firstLean = [&](TaskFunc func) {
        vm.present[watched] = {};
        task(func, args);
        const auto leans = std::ranges::find_if(steps, [](const auto& step) { return step[4] != 0; });
        // Takes the sign of the sine, not of the angle: a turn can be written as a small negative
        // angle or as nearly a full circle, and both lean the same way. 0 means that he never
        // leaned.
        return leans == steps.end() ? 0 : std::sin(leans->at(4)) > 0 ? 1 : -1;
      };
      const int way = firstLean(all.task(name));
      // Two routines that do not lean at all would agree as well, so that case must fail first.
      EXPECT_NE(way, 0) << name;
      EXPECT_EQ(firstLean(all.fallback->task(name)), way) << name << " of " << watched;
    }
  }
}

// What is not back in the end: who hides, digs or has been told to stay.
TEST_F(FallbackRoutines, AllEndAndLeaveEverybodyWhereHeStood) {
  // These are excused only from putting the battler back; they too must end before 999 calls.
  static const std::set<std::string_view> STAYS{"ShakeAndSinkDez",
                                                "SlideDezToOffset",
                                                "SkullBashPosition",
                                                "SlideOffScreen",
                                                "WindUpLunge",
                                                "DigDownMovement",
                                                "AttackerStretchAndDisappear",
                                                "AttackerFadeToInvisible",
                                                "BowDez",
                                                "AnimBowDez",
                                                "RotateDezSpriteToSide",
                                                "RotateDezToSideAndRestore",
                                                "SetAllNonAttackersInvisiblity"};
  for (const auto& [attacker, target] : {std::pair(0, 1), {1, 0}, {2, 0}, {3, 2}}) {
    // Positions 2 and 3 exist only in a double battle.
    vm.places.isDouble = attacker > 1;
    for (const auto& [name, func] : all.fallback->tasks) {
      vm.reset();
      vm.setBattlers(attacker, target);
      for (BattlerPresent& who : vm.present) {
        // Built anew in place before each routine, so that what one from STAYS left behind is not
        // blamed on the next.
        std::destroy_at(&who);
        std::construct_at(&who);
      }
      // The others share one list of arguments; SwayDez needs its own. Below 999 means that it
      // ended by itself.
      EXPECT_LT(name == "SwayDez" ? task(func, {0, 4, 2048, 2, 1}) : task(func, {0, 4, 8, 2, 1, 1, 2}), 999) << name;
      // All battlers are checked, not just the two in the animation: a routine may not leave a
      // bystander changed either.
      for (const BattlerPresent& who : vm.present)
        EXPECT_TRUE(STAYS.contains(name) || (who.ox == 0 && who.oy == 0 && who.sx == 1 && who.sy == 1 && who.rotation == 0 &&
                                             who.alpha == 1 && !who.hidden() && !who.flash))
            << name << " of " << attacker << ": " << who.ox << ", " << who.oy;
    }
    for (const auto& [name, callback] : all.fallback->callbacks) {
      vm.reset();
      vm.setBattlers(attacker, target);
      // Sprites are asked only whether they end; they have their own pose, and it goes with them.
      EXPECT_LT(sprite(callback, {0, 0, 20, 20, 20}), 999) << name;
    }
  }
}

TEST_F(FallbackRoutines, TakeOverFromThoseThatFail) {
  // Takes the place of the full routine of that name, while the plainer one in fallback remains.
  all.add("DefenseCurlDeformDez", [](AnimTask&, AnimVm&) { throw std::runtime_error("torn"); });
  const Value curl = table({{"op", "createvisualtask"}, {"task", "DefenseCurlDeformDez"}}), wait = table({{"op", "waitforvisualfinish"}});
  // Plays the same short script from its beginning and counts the updates until it is over.
  auto frames = [&] {
    vm.launch(list({curl, wait}), {});
    int count = 0;
    for (; vm.active && count < 999; ++count) vm.update();
    return count;
  };
  // In the first run the routine throws, and the script ends almost at once instead of hanging in
  // the wait. The failure is remembered: the second run uses the plainer routine, whose 48 calls
  // explain the 40.
  EXPECT_LT(frames(), 5);
  EXPECT_GT(frames(), 40);
}

TEST_F(FallbackRoutines, StatsShineAsLongAsTheyChange) {
  // The routine takes no arguments; what it shows depends on animArg, which must be set after the
  // reset and before the first call.
  auto shine = [&](int told) {
    vm.reset();
    vm.now.ctx.animArg = told;
    return task(all.task("StatsChange"), {});
  };
  EXPECT_EQ(shine(22), 64);
  EXPECT_EQ(shine(56), 86);
  // One call means that it ended at once, with nothing to show for this value.
  EXPECT_EQ(shine(29), 1);
  EXPECT_EQ(shine(53), 1);
  vm.now.ctx.animArg = 22;
  AnimTask& t = *vm.tasks.get(vm.tasks.acquire());
  // Called by hand, as task() would run it to its end; after four of its 64 calls the mask is
  // still there to be looked at.
  for (int i = 0; i < 4; ++i) all.task("StatsChange")(t, vm);
  const BattlerPresent::StatMask& mask = *vm.present[0].statMask;
  EXPECT_EQ(std::tuple(mask.layer.whole(), mask.pal, mask.x, mask.y), std::tuple(2, 2, 64, -3));
}

// An animation that begins while another runs finds every battler at its own place.
TEST_F(FallbackRoutines, NobodyKeepsWhatAnotherAnimationDidToHim) {
  // 40 in 20 calls makes 2 a call, so after the 12 updates below he is still on his way.
  const Value away = table({{"op", "createvisualtask"}, {"task", "SlideDezToOffset"}, {"args", words({0, 40, 8, 0, 20})}});
  const Value rest = table({{"op", "delay"}, {"frames", 30}});
  vm.launch(list({away, rest}), {});
  for (int i = 0; i < 12; ++i) vm.update();
  EXPECT_GT(vm.present[0].ox, 0);
  // Launched while the first animation is still running. The slide never gets to its end, so the
  // launch itself has to put him back.
  vm.launch(list({rest}), {});
  EXPECT_EQ(vm.present[0].ox, 0);
  EXPECT_EQ(vm.present[0].oy, 0);
}

}  // namespace gen3
