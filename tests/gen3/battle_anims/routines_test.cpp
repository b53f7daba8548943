// Routines call by call: where a particle or a battler stands, and when it is over.
#include "gen3/battle_anims/routines.hpp"

#include <gmock/gmock.h>

#include "base/json.hpp"
#include "gen3/battle_view/templates.hpp"
#include "gen3/battle_view/tints.hpp"

namespace gen3 {

using testing::ElementsAre;
using Steps = std::vector<std::pair<int, int>>;

// A vm without a scene, for calling routines directly. The vm is built from names and chance, so
// these must stay declared before it. The seed is fixed, which makes routines that draw lots
// repeat the same path in each run.
struct Stage {
  AnimNames names;
  SeededRandom chance{1};
  AnimVm vm{names, chance};
  Stage(int attacker = 0, int target = 1) {
    addAnimations(names);
    vm.setBattlers(attacker, target);
  }

  // Scripts count their arguments from 1, so the first word goes to key 1 and not to 0.
  static Ref<Table> words(std::initializer_list<int> args) {
    Ref<Table> made = table();
    for (int i = 1; int word : args) made->set(i++, word);
    return made;
  }
  // The offset of a particle after each call, until it is gone.
  Steps sprite(std::string_view name, std::initializer_list<int> args, std::string_view look = "") {
    // The slot is taken straight from the pool and no script runs. The first call of the callback
    // is therefore the one that sets the particle up, which is why many expected lengths below
    // begin with "1 +".
    AnimSprite& s = *vm.sprites.get(vm.sprites.acquire());
    s.row = table({{"args", words(args)}, {"template", look}});
    // The iterator is used without a check, so the name has to be one that addAnimations
    // registered.
    const SpriteCallback callback = vm.names.callbacks.find(name)->second;
    Steps steps;
    while (steps.size() < 999) {
      callback(s, vm);
      // The call that ends the particle leaves no entry. The length is thus the number of calls
      // after which it was still there, and a particle that ends on its first call gives an empty
      // list. The limit of 999 ends the loop for one that stays forever.
      if (!s.active) break;
      steps.push_back({int(s.ox), int(s.oy)});
      // Overwritten after each call that the particle survives, so what remains is the angle of
      // its last visible position.
      turned = int(std::lround(s.rotation * 180 / M_PI));
    }
    return steps;
  }
  int turned = 0;  // by so many degrees in the end
  // The same of a battler's picture.
  Steps task(std::string_view name, std::initializer_list<int> args, int who = 0) {
    // Unlike sprite(), this notes the position after the last call too, so the list is one longer
    // than the number of calls the task survived. Offsets are read from vm.present, which is kept
    // between calls: a second task on the same Stage begins where the first one left the battler.
    AnimTask& t = *vm.tasks.get(vm.tasks.acquire());
    t.args = words(args);
    const TaskFunc func = vm.names.task(name);
    Steps steps;
    do {
      func(t, vm);
      steps.push_back({int(vm.present[size_t(who)].ox), int(vm.present[size_t(who)].oy)});
    } while (t.active && steps.size() < 999);
    return steps;
  }
};

TEST(AnimLines, RoundAsTheHandheldDid) {
  // Gives the offset from the starting point after so many moves, not the place itself: from 10 to
  // 110 the result is 100.
  auto end = [](Spot from, Spot to, int frames, int calls) {
    AnimSprite s;
    Line line(from, to, frames);
    for (int i = 0; i < calls; ++i) line.move(s);
    return int(s.ox);
  };
  EXPECT_EQ(end({10, 0}, {110, 0}, 10, 10), 100);
  // The step is -2.5 px, and the fraction is cut off towards zero: 2.5 gives -2, 7.5 gives -7,
  // while the second and fourth moves land on whole pixels.
  for (int i : {0, 1, 2, 3}) EXPECT_EQ(end({10, 0}, {0, 0}, 4, i + 1), (std::array{-2, -5, -7, -10}[size_t(i)]));
  // The line ends a pixel short. Counted in 256ths, 100 px are 25600; a third of that is 8533, and
  // three such steps make 25599, just under 100 px. Over 20 frames the division leaves no rest, so
  // the next line arrives in full.
  EXPECT_EQ(end({0, 0}, {-100, 0}, 3, 3), -99);
  EXPECT_EQ(end({0, 0}, {-100, 0}, 20, 20), -100);
  // 300 px are 76800 in 256ths, of which 16 bits keep 11264. A tenth is 1126, ten steps make
  // 11260, and that is 43 whole pixels.
  EXPECT_EQ(end({0, 0}, {300, 0}, 10, 10), 43);  // distances are counted in 16 bits
}

// Counts the frames that an animation shows. The template is used without a check, so its name
// must exist. If tiles is given, it receives the tile number of each frame, followed by a space.
static int framesOf(std::string_view name, size_t which, std::string* tiles = nullptr) {
  const std::vector<FrameCmd>& commands = templateOf(name)->anims.at(which);
  AnimList<FrameCmd> list{.commands = commands};
  int frames = 0;
  // The list is stepped before it is asked whether it ended, so the step that finds the end is not
  // counted. Lists that loop forever would stop at 999.
  for (; list.step(), !list.ended && frames < 999; ++frames)
    if (tiles) *tiles += std::to_string(list.command().tile) + " ";
  return frames;
}
// Runs a list of affine commands and returns how long it took together with the shape it left
// behind. shape.step() also moves the list forward, so the list must not be stepped separately.
static std::pair<int, AnimShape> shapeAtEnd(std::span<const AffineCmd> commands) {
  AnimList<AffineCmd> list{.commands = commands};
  AnimShape shape;
  int frames = 0;
  for (; shape.step(list), !list.ended && frames < 999;) ++frames;
  return {frames, shape};
}

TEST(AnimTemplates, PlayAsLongAsTheyDid) {
  std::string tiles;
  EXPECT_EQ(framesOf("gElectricChargingParticlesSpriteTemplate", 0, &tiles), 4);
  // One tile for each of the four frames, so this pins the order as well as the length: the list
  // plays backwards.
  EXPECT_EQ(tiles, "3 2 1 0 ");
  EXPECT_EQ(framesOf("gBentSpoonSpriteTemplate", 0), 187);
  EXPECT_EQ(framesOf("gEclipsingOrbSpriteTemplate", 0), 42);
  EXPECT_EQ(framesOf("gFallingFeatherSpriteTemplate", 0), 1);
  EXPECT_EQ(framesOf("gWavyMusicNotesSpriteTemplate", 2), 41);
  // What a list of affine commands should end with: its frames, the final xs, and the upper byte
  // of the final turn.
  struct Case {
    std::string_view name;
    size_t list;
    int frames, wide, turn;
  };
  for (auto [name, list, frames, wide, turn] : {Case{"gPsywaveRingSpriteTemplate", 0, 201, 1432, 0},
                                                {"gGrowingChargeOrbSpriteTemplate", 0, 172, 256, 0},
                                                {"gPsychoBoostOrbSpriteTemplate", 0, 198, 304, 0},
                                                {"gSoftBoiledEggSpriteTemplate", 2, 56, 256, 0},
                                                {"gSleepLetterZSpriteTemplate", 0, 25, 212, -6},
                                                {"gMetronomeFingerSpriteTemplate", 1, 74, 16, 0},
                                                {"gTailGlowOrbSpriteTemplate", 0, 115, 160, 0}}) {
    const auto [took, shape] = shapeAtEnd(templateOf(name)->affine.at(list));
    EXPECT_EQ(took, frames) << name;
    EXPECT_EQ(shape.xs, wide) << name;
    // The upper byte is read with a sign, so a turn slightly backwards becomes a small negative
    // number: 0xFA00 gives 0xFA, which is 250 unsigned and -6 here.
    EXPECT_EQ(int8_t(shape.turn >> 8), turn) << name;
  }
  // An unknown name gives a false result instead of some default template, so callers can tell it
  // apart.
  EXPECT_FALSE(templateOf("BellSpriteTemplate"));
}

TEST(AnimTints, FadeLikePaletteMemory) {
  AnimTints tints;
  const uint32_t foe = tints.bit(tints.BATTLERS + 1), ground = tints.bit(tints.BACKDROP);
  EXPECT_TRUE(tints.beginFade(foe | ground, 0, 0, 16, Palette::WHITE));
  // One fade runs at a time. The second request is refused and must leave the first as it is,
  // because the checks below still expect white.
  EXPECT_FALSE(tints.beginFade(foe, 0, 0, 16, Palette::BLACK));
  // Starts at 1 because beginFade itself stands for the first frame. Levels 0, 2, 4 up to 16 are
  // nine, at two frames each, and five more pass before isFading() lets go: 23 in all.
  int frames = 1;
  for (; tints.isFading(); ++frames) tints.step();
  EXPECT_EQ(frames, 9 * 2 + 5);
  // Row 17 is the foe, BATTLERS + 1. A colour is its own value times m plus what is added, so m =
  // 0 with r = 1 is pure white with nothing left of the picture.
  EXPECT_EQ(tints.faded[17].m, 0);
  EXPECT_EQ(tints.faded[17].r, 1);
  tints.restore(foe);
  // Two inversions cancel each other, so m comes back to 1. The restore before them is needed,
  // since after the white fade m would be 0 and stay there.
  tints.invert(foe);
  tints.invert(foe);
  EXPECT_EQ(tints.faded[17].m, 1);
  // A running veil also keeps a palette fade from beginning, although it was started through
  // another method.
  tints.beginVeil({tints.veil.Black, 0}, {.to = 16});
  EXPECT_FALSE(tints.beginFade(foe, 0, 0, 16, Palette::BLACK));

  // Two tags that differ only by their address. Only leaf is given a row through rowOf(), so note
  // must show its plain colours and not those of leaf.
  const AnimTag leaf, note;
  tints.blend(tints.bit(tints.rowOf(&leaf)), 8, Palette::WHITE);
  // 8 of 16 parts white, which adds exactly one half.
  EXPECT_EQ(tints.shown(&leaf).r, .5f);
  EXPECT_EQ(tints.shown(&note).m, 1);
}

TEST(AnimRoutines, Fly) {
  Stage s;
  const Steps thrown = s.sprite("ThrowProjectile", {0, 0, 0, 0, 16, -20});
  // An assertion and not an expectation, because the next line reads entry 16.
  ASSERT_EQ(thrown.size(), 17u);
  // One call sets up and sixteen move, so entry 16 is the arrival. The two battlers stand 104 px
  // apart.
  EXPECT_EQ(thrown[16].first, 104);
  // A second name for the same movement must give the same path, step by step.
  EXPECT_EQ(s.sprite("sub_80794A8", {0, 0, 0, 0, 16, -20}), thrown);
  // The set-up, four frames of flight as the fifth argument says, then 12 and 62 calls that do not
  // depend on the arguments. With a flight of 10, the table further down has 85.
  EXPECT_EQ(s.sprite("LeechSeed", {0, 0, 0, 0, 4, 8}).size(), 1u + 4 + 12 + 62);
  // A speed of 256 is one pixel a call. The offset is shown before it grows, so the first call
  // after the set-up still gives 0, and three moving calls end at 2.
  EXPECT_EQ(s.sprite("MovePowderParticle", {0, 0, 3, 256, 0, 0}), (Steps{{0, 0}, {0, 0}, {0, 1}, {0, 2}}));
  const Steps orb = s.sprite("MimicOrb", {0, 0}, "gMimicOrbSpriteTemplate");
  EXPECT_EQ(orb.size(), 1u + 16 + 26);
  // Negative because the orb goes the other way, from the target back to the attacker.
  EXPECT_EQ(orb.back().first, -104);
  EXPECT_EQ(s.sprite("DragonDanceOrb", {0}).size(), 82u);
  EXPECT_EQ(s.sprite("DizzyPunchDuck", {0, 0, 256, 0}).size(), 41u);
  Stage foes(1, 0);
  const Steps flame = foes.sprite("OutrageFlame", {8, 0, 20, 256, -128, 2});
  ASSERT_EQ(flame.size(), 22u);
  // Seen from the other side, both speeds change their sign. Entry 20 has 19 steps behind it: 256
  // gives 19 px to the left, and -128 gives 9.5 px down, cut to 9.
  EXPECT_EQ(flame[20], (std::pair{-19, 9}));
  // 512 is two pixels a call, for two calls out and two back. The call that would return to 0 ends
  // the particle, so the list stops at 2.
  EXPECT_EQ(s.sprite("Bite", {0, 0, 0, 512, 0, 2}), (Steps{{0, 0}, {2, 0}, {4, 0}, {2, 0}}));
}

TEST(AnimRoutines, PointWhereTheyFly) {
  Stage s;
  // The two places look equally high.
  s.vm.places.moved[0] = {40, 40};
  s.vm.places.moved[1] = {140, 48};
  EXPECT_EQ(s.sprite("TranslateStinger", {0, 0, 0, 0, 10}, "gLinearStingerSpriteTemplate").size(), 12u);
  EXPECT_EQ(s.turned, -270);  // to the right
  const Steps thrown = s.sprite("ThrowProjectile", {0, 0, 0, 0, 16, -20}),
              missile = s.sprite("MissileArc", {0, 0, 0, 0, 16, -20}, "gPinMissileSpriteTemplate");
  ASSERT_EQ(missile.size(), thrown.size());
  // The missile is one move ahead of the thrown object: its entry 1 is the other's entry 2, and
  // its entry 15 the arrival at entry 16. Both lists still have the same length.
  EXPECT_EQ(missile[1], thrown[2]);
  EXPECT_EQ(missile[15], thrown[16]);
  EXPECT_TRUE(s.turned < -180 && s.turned > -270) << s.turned;  // and down
}

TEST(AnimRoutines, FallAndStay) {
  Stage s;
  // It starts 20 px up and falls by 3, 4, 5 and 6 px, each step a pixel longer than the one
  // before. That leaves 2 px; a step of 7 would go through the ground, so it rests at -2.
  EXPECT_EQ(s.sprite("RockTomb", {0, 0, 20, 2, 0}), (Steps{{0, 0}, {0, -20}, {0, -17}, {0, -13}, {0, -8}, {0, -2}, {0, -2}}));
}

// How many calls each routine lasts: all waits of scripts follow from them.
TEST(AnimRoutines, LastAsLongAsTheHandhelds) {
  // The length that a routine must have with the given arguments. Sums are written out where a
  // life has several phases, so that a wrong length can be traced to one of them.
  struct Life {
    std::string_view name;
    std::initializer_list<int> args;
    int calls;
  };
  // A particle that ends on its first call has 0, as NeedleArmSpike does here. Protect appears
  // twice because a short life does not follow the sum of a long one: 1 + 40 + 20 holds for 40,
  // but for 2 the result is 5 and not 23.
  for (const Life& one : {Life{"WhiteHalo", {}, 100},
                          {"Spikes", {0, 0, 0, 0, 10}, 1 + 10 + 32 + 15},
                          {"YawnCloud", {0}, 66},
                          {"SmokeBallEscapeCloud", {0, 0, 0, 5}, 6},
                          {"TriAttackTriangle", {0, 0}, 60 + 22},
                          {"FacadeSweatDrop", {}, 6},
                          {"StringWrap", {0, 0}, 51},
                          {"SpiderWeb", {}, 1 + 20 + 32},
                          {"ZapCannonSpark", {0, 0, 8, 12, 0, 3, 0}, 12},
                          {"SparkElectricityFlashing", {0, 0, 8, 12, 0, 3, 0, 0}, 12},
                          {"Electricity", {0, 0, 5, 0}, 7},
                          {"ThunderWave", {0, 0}, 51},
                          {"DigDirtMound", {0, 0, 5}, 7},
                          {"IcePunchSwirlingParticle", {0}, 31},
                          {"FallingRock", {0, 0, 4, 0}, 50},
                          {"RockScatter", {0, 0, 4, 0}, 18},
                          {"ToTargetInSinWave", {0, 0, 0, 8, 0, 0, 0, 0}, 30},
                          {"SmallDriftingBubbles", {0, 0}, 21},
                          {"WaterPulseBubble", {0, 0, 5, 5, 5, 20}, 20},
                          {"BonemerangProjectile", {}, 1 + 21 + 20},
                          {"HitSplatBasic", {0, 0, 1, 2}, 16},
                          {"CrossImpact", {0, 0, 1, 10}, 12},
                          {"FlashingHitSplat", {0, 0, 1, 0}, 14},
                          {"ConfusionDuck", {0, 0, 0, 4, 10}, 9},
                          {"MoveTwisterParticle", {10, 0, 5, 20, 0}, 10},
                          {"TranslateLinearSingleSineWave", {0, 0, 0, 0, 0}, 2},
                          {"FlyBallAttack", {0}, 2},
                          {"RazorLeafParticle", {1, 1, 10}, 1 + 10 + 1 + 80},
                          {"IngrainRoot", {0, 0, 0, 0, 20}, 20},
                          {"FrenzyPlantRoot", {50, 0, 0, 0, 0, 20}, 21},
                          {"KnockOffItem", {}, 40},
                          {"Present", {0, 0}, 1 + 60 + 50},
                          {"CuttingSlice", {0, 0, 0}, 1 + 20 + 4},
                          {"NeedleArmSpike", {1, 0, 5, 5, 0}, 0},
                          {"HornHit", {0, 0, 10}, 10},
                          {"FalseSwipePositionedSlice", {0}, 18},
                          {"Protect", {0, 0, 2}, 5},
                          {"Protect", {0, 0, 40}, 1 + 40 + 20},
                          {"MilkBottle", {}, 1 + 32 + 9 + 61 + 1},
                          {"SleepLetterZ", {0, 0}, 61},
                          {"FlyingMusicNotes", {0, 10, 0}, 48},
                          {"Conversion2", {0, 0, 0}, 1 + 1 + 31},
                          {"OverheatFlame", {0, 0, 0, 0, 0}, 1},
                          {"FallingCoin", {}, 52},
                          {"BulletSeed", {0, 0}, 1 + 20 + 2 + 15},
                          {"MagentaHeart", {0, 0}, 59},
                          {"HyperVoiceRing", {24, 0, 0, 0, 0, 0, 0}, 24},
                          {"JaggedMusicNote", {0, 0, 0, 0}, 17},
                          {"PerishSongMusicNote2", {20}, 179},
                          {"FallingFeather", {0, 0, 0, 0, 0, 0, -8, 0}, 2},
                          {"ArmThrustHit", {0, 0, 4, 0}, 5},
                          {"CrossChopHand", {0, 0, 0}, 1 + 31 + 11 + 9},
                          {"FireSpiralInward", {0}, 31},
                          {"FireCross", {0, 0, 5, 1, 1}, 7},
                          {"WillOWispFire", {0}, 29},
                          {"EllipticalGust", {0, 0}, 70},
                          {"SprayWaterDroplet", {0, 0}, 31},
                          {"DiveWaterSplash", {0}, 24},
                          {"PinkHeart", {0, 0}, 1 + 24 + 30},
                          {"Angel", {0, 0}, 100},
                          {"Devil", {0, 0}, 90},
                          {"SpitUpOrb", {0, 0}, 1},
                          {"SuperpowerOrb", {0}, 1 + 180 + 17},
                          {"EruptionFallingRock", {40, 0, 0, 20, 0}, 1 + 3 + 16},
                          {"ConfuseRayBallSpiral", {0, 0}, 60},
                          {"ShadowBall", {0, 0, 0}, 4},
                          {"GhostStatusSprite", {}, 41},
                          {"HelpingHandClap", {0}, 1 + 9 + 4 + 12 + 2 + 12 + 6 + 9 + 1 + 4},
                          {"BlockX", {}, 1 + 10 + 32 + 22 + 9 + 62},
                          {"RedX", {0, 5}, 6}}) {
    // A new Stage for each row: the lots, the slots and the battlers' offsets all begin afresh, so
    // rows can be added or moved without changing the others.
    Stage s;
    EXPECT_EQ(s.sprite(one.name, one.args).size(), size_t(one.calls)) << one.name;
  }
  // For SwayDez a round is half a wave: at 0x400 a call, 0x8000 takes 32 calls, and two rounds
  // take 64. With a speed of 0 it would never finish a wave, so it must end at once, and so must
  // SlideOffScreen.
  for (const Life& one : {Life{"SwapDezSpriteToFromSubstitute", {1}, 20 + 1 + 21},
                          {"SubstituteFadeToInvisible", {}, 49},
                          {"FlashHealthboxOnLevelUp", {0, 5}, 48},
                          {"ElectricBolt", {0, 0, 0}, 11},
                          {"MoveSeismicTossBg", {}, 120},
                          {"RockDezBackAndForth", {0, 2, 1}, 2 * 24 + 1},
                          {"PainSplitMovement", {0, 1}, 13},
                          {"TransformDez", {0}, 92},
                          {"SlideDezForFocusBand", {0 + 8, 256, 0, 0, 0, 0, 0}, 8 + 30},
                          {"HorizontalShake", {0, 1, 3}, 2 * (3 + 3 * 4) + 1},
                          {"VerticalDip", {4, 1, 0}, 12},
                          {"SlideDezToOffset", {0, 24, 0, 0, 8}, 10},
                          {"TranslateDezElliptical", {0, 10, 5, 1, 3}, 31},
                          {"SwayDez", {0, 10, 0x400, 2, 0}, 64},
                          {"SwayDez", {0, 10, 0, 2, 0}, 0},
                          {"SlideOffScreen", {0, 0}, 0},
                          {"BowDez", {2}, 13},
                          {"SkullBashPosition", {1}, 9},
                          {"BlendBattleAnimPal", {2, 0, 0, 16, 31}, 16},
                          {"BlendDezInAndOut", {0, 31, 2, 1, 2}, 8},
                          {"ComplexPaletteBlend", {2, 2, 3, 31, 8, 0, 8}, 13},
                          {"ConversionAlphaBlend", {}, 65},
                          {"AlphaFadeIn", {0, 16, 16, 0, 0}, 32},
                          {"Flash", {}, 40},
                          {"LoadSandstormBackground", {0}, 159},
                          {"CreateSurfWave", {0}, 135},
                          {"StatusClearedEffect", {}, 90},
                          {"MetallicShine", {0, 0, 0}, 96},
                          {"GhostGetOut", {}, 223},
                          {"DragonDanceWaver", {}, 75},
                          {"Withdraw", {}, 22 + 30 + 22},
                          {"Splash", {0, 2}, 2 * (8 + 8 + 13 + 8 + 1)},
                          {"ThrashMoveDezVertical", {}, 84},
                          {"ExtremeSpeedImpact", {}, 3 * 12 + 24},
                          {"FakeOut", {}, 16},
                          {"SketchDrawDez", {}, 21 + 1 + 63 * 4},
                          {"HeartsBackground", {}, 64 + 141 + 64 + 2},
                          {"ScaryFace", {}, 28 + 21 + 28 + 1},
                          {"MoveHeatWaveTargets", {}, 16 + 96 + 16 + 1},
                          {"AttackerFadeToInvisible", {0}, 16},
                          {"SkillSwap", {0}, 1 + 77 + 18},
                          {"CurseStretchingBlackBg", {}, 18}}) {
    Stage s;
    // The helper also notes the last call, in which the task ends, so one is added to the number
    // in the table.
    EXPECT_EQ(s.task(one.name, one.args).size(), 1u + size_t(one.calls)) << one.name;
  }
}

// Details of the handheld's arithmetic that are easily lost.
TEST(AnimRoutines, CountAndRoundAsTheHandheld) {
  Stage s;
  // The same Stage serves the whole test. That works for these shakes because each returns the
  // battler to where he stood.
  EXPECT_EQ(s.task("HorizontalShake", {0, 4, 1})[2], (std::pair{4, 0}));
  EXPECT_EQ(s.task("HorizontalShake", {0, 4, 2})[4], (std::pair{-3, 0}));
  EXPECT_EQ(s.sprite("SludgeBombHitParticle", {40, 0, 20}).back().first, 21) << "it slows down about halfway";
  // The speed grows by a pixel with each call, so the third step after the set-up has added up 1,
  // 2 and 3 px.
  EXPECT_EQ(s.sprite("RockScatter", {40, 0, 0, 0})[3], (std::pair{1 + 2 + 3, 0}));

  // Counts the particles that a task makes. Only the task is called and never its particles, so
  // none of them moves on or runs out, and what is active at the end is what was made. The reset
  // clears away what the previous count left in the slots.
  auto made = [&](std::string_view task, std::initializer_list<int> args, int frames) {
    s.vm.reset();
    s.vm.setBattlers(0, 1);
    // 24 of 100 is just below a quarter, and the number of drops from WaterSpoutLaunch depends on
    // it.
    s.vm.now.ctx.attackerHp = 24;
    s.vm.now.ctx.attackerMaxHp = 100;
    AnimTask& t = *s.vm.tasks.get(s.vm.tasks.acquire());
    t.args = s.words(args);
    for (int n = 0; n < frames && t.active; ++n) s.vm.names.task(task)(t, s.vm);
    int count = 0;
    for (size_t i = 0; i < s.vm.sprites.size(); ++i) count += s.vm.sprites[i].active;
    return count;
  };
  EXPECT_EQ(made("VoltTackleBolt", {0}, 20), 11);
  EXPECT_EQ(made("WaterSpoutLaunch", {}, 60), 5) << "with a quarter of his HP";
  // One drop in every three of 30 frames makes ten. An interval of 1 makes none instead of 30,
  // which is what comes of comparing a remainder with 1: a division by 1 always leaves 0.
  EXPECT_EQ(made("CreateRaindrops", {0, 3, 30}, 99), 10);
  EXPECT_EQ(made("CreateRaindrops", {0, 1, 30}, 99), 0);
  EXPECT_EQ(made("ElectricBolt", {0, 0, 1}, 99), 5);
}

TEST(AnimRoutines, MoveBattlers) {
  Stage s;
  // Each position lasts two calls, a delay of 1 between changes, and the offset changes between 4
  // and 0. The first call already moves him.
  EXPECT_EQ(s.task("ShakeDez", {0, 4, 0, 3, 1}), (Steps{{4, 0}, {0, 0}, {0, 0}, {4, 0}, {4, 0}, {0, 0}}));
  // Two calls of 3 px carry him to 6; he rests there and comes back the same way. The length is
  // twice the first argument plus five, here 9.
  EXPECT_EQ(s.task("HorizontalLunge", {2, 3}), (Steps{{0, 0}, {3, 0}, {6, 0}, {6, 0}, {6, 0}, {3, 0}, {0, 0}, {0, 0}, {0, 0}}));
  // The last argument, 3, stands for 8 of 256 parts of a circle a call. Eight calls after the
  // first make 64, a quarter turn, where the full width of 10 is reached and the height is at its
  // middle, 5.
  EXPECT_EQ(s.task("TranslateDezElliptical", {0, 10, 5, 1, 3})[8], (std::pair{10, 5}));
  s.vm.now.ctx.movePower = 40;
  EXPECT_EQ(s.task("ShakeTargetBasedOnMovePowerOrDmg", {0, 0, 3, 1, 1}, 1), (Steps{{0, 0}, {2, 3}, {-1, 0}, {0, 0}}));
  s.vm.now.ctx.movePower = 250;
  // Strength does not grow without limit. A power of 40 shook by 3 px; in proportion 250 would
  // pass 18, but the shake stops at 16.
  EXPECT_EQ(s.task("ShakeTargetBasedOnMovePowerOrDmg", {0, 0, 2, 0, 1}, 1)[1].second, 16);
  // The slide has to begin from an offset. Half of 5 px is 2.5, and the remaining -2.5 is rounded
  // down to -3 before the second step reaches 0.
  s.vm.present[0].ox = -5;
  EXPECT_EQ(s.task("SlideDezToOriginalPos", {0, 0, 2}), (Steps{{-5, 0}, {-3, 0}, {0, 0}, {0, 0}}));
  EXPECT_EQ(Stage(1, 0).task("SkullBashPosition", {1}, 1)[1], (std::pair{0, 3})) << "he sinks by whole steps of his turn";
  EXPECT_EQ(s.task("HelpingHandAttackerMovement", {}).size(), 1u + 61);
  EXPECT_EQ(s.task("FlailMovement", {0}).size(), 1u + 42);
  EXPECT_EQ(s.task("UproarDistortion", {0}).size(), 1u + 13);
  EXPECT_EQ(s.task("DefenseCurlDeformDez", {}).size(), 1u + 52);  // the end of a round takes a frame
  EXPECT_EQ(s.task("SwitchOutShrinkDez", {}).size(), 1u + 11);
  // He stays hidden after shrinking, since the task ends without showing him again. Tests that
  // need him visible should not follow on this Stage.
  EXPECT_FALSE(s.vm.present[0].visible);
  EXPECT_EQ(s.task("SoundTask_FireBlast", {1, 2}).size(), 1u + 118);
}

TEST(AnimRoutines, GoWhereTheHandheldsWent) {
  Stage s, foes(1, 0);
  EXPECT_EQ(s.sprite("CoinThrow", {0, 0, 0, 0, 1024})[26], (std::pair{104, -40 - 8}));  // 104 px at 4 px a frame
  const Steps fire = s.sprite("FirePlume", {0, 0, 9, 4, 2, -1});
  // For the foe the sideways drift is mirrored while the rise is not: 6 becomes -6, and -3 stays.
  EXPECT_EQ(fire.back(), (std::pair{6, -3}));
  EXPECT_EQ(foes.sprite("FirePlume", {0, 0, 9, 4, 2, -1}).back(), (std::pair{-6, -3}));
  const Steps orb = s.sprite("OrbitScatter", {64});
  // 64 is a quarter of a circle of 256, so the orb flies straight to the right without rising.
  // Entry 5 has five steps of 10 px behind it.
  EXPECT_EQ(orb[5], (std::pair{50, 0}));
  EXPECT_EQ(foes.task("ThrashMoveDezVertical", {}, 1)[7], (std::pair{-28, 0}));
  EXPECT_EQ(s.task("SnatchPartnerMove", {})[18], (std::pair{108, 0}));
  EXPECT_EQ(s.task("TeeterDanceMovement", {})[32], (std::pair{32, 0}));
  s.vm.now.ctx.friendship = 61;
  s.task("GetReturnPowerLevel", {});
  // The level is handed to the script through the last argument, index 7 counted from 0. The
  // border lies between 60 and 61.
  EXPECT_EQ(s.vm.args[7], 1);
  s.vm.now.ctx.friendship = 60;
  s.task("GetReturnPowerLevel", {});
  EXPECT_EQ(s.vm.args[7], 0);
}

// The whole path of each particle: its number of calls, and the sums of all its positions. The numbers come from a second calculation,
// written without looking at these routines.
TEST(AnimRoutines, GoEveryStepOfTheWay) {
  // The look is the template's name without its ending, which walk() adds. With an empty look the
  // row names a template that does not exist, for routines whose path does not need one.
  struct Way {
    std::string_view name, look;
    std::initializer_list<int> args;
    int calls, x, y;
  };
  // Walks one particle as Stage::sprite does, but adds up places instead of offsets, so a wrong
  // starting point is noticed too. The attacker and target are given, as many paths are mirrored
  // for the other side.
  auto walk = [](const Way& one, int attacker, int target) {
    Stage s(attacker, target);
    s.vm.places.figures = {{{8, 0, 56, 48}, {12, 6, 48, 40}}};
    s.vm.now.ctx.rolloutTimer = 3;
    AnimSprite& p = *s.vm.sprites.get(s.vm.sprites.acquire());
    p.row = table({{"args", s.words(one.args)}, {"template", std::string(one.look) + "SpriteTemplate"}});
    const SpriteCallback callback = s.names.callbacks.find(one.name)->second;
    int calls = 0, x = 0, y = 0;
    // The count follows the same rule as in Stage::sprite: the call that ends the particle adds
    // nothing to the sums.
    for (callback(p, s.vm); p.active && calls < 999; callback(p, s.vm)) {
      ++calls;
      // Each position is cut to whole pixels before it is added. The sums notice a deviation in
      // the middle of a path that the last position would hide. For example, 57 calls with a y sum
      // of 5472 mean a height of 96 on average.
      x += int(p.x + p.ox);
      y += int(p.y + p.oy);
    }
    EXPECT_THAT(std::tuple(calls, x, y), testing::FieldsAre(one.calls, one.x, one.y)) << one.name;
  };
  // These rows run from position 0 towards 1. Some routines draw lots, so their numbers hold only
  // for the seed in Stage and for a particle that is the first to draw.
  for (const Way& one : {Way{"MegahornHorn", "gMegahornHorn", {-4, -15, 1, 17, 9}, 11, 1916, 527},
                         {"LeechLifeNeedle", "gLeechLifeNeedle", {-20, 10, 11}, 13, 2161, 663},
                         {"TranslateWebThread", "gWebThread", {-1, 13, 571, 8, 0}, 48, 5912, 3744},
                         {"TranslateStinger", "gLinearStinger", {3, 2, -20, -9, 10}, 12, 1420, 786},
                         {"MissileArc", "gPinMissile", {11, 3, -21, 12, 11, -10}, 12, 1487, 836},
                         {"SparkElectricity", "gSparkElectricity", {203, 9, -10, 9, 0, 1, 1}, 10, 630, 980},
                         {"ZapCannonSpark", "gZapCannonSpark", {-15, 10, 11, 17, 92, 11, 0}, 17, 1974, 1246},
                         {"ThunderboltOrb", "gThunderboltOrb", {19, -18, 11, 0}, 20, 3160, 1140},
                         {"SparkElectricityFlashing", "gSparkElectricityFlashing", {12, -21, 14, 23, 218, 18, 1, 5}, 23, 1412, 1757},
                         {"VoltTackleOrbSlide", "gVoltTackleOrbSlide", {}, 57, 6024, 5472},
                         {"BonemerangProjectile", "gBonemerang", {}, 42, 5195, 2947},
                         {"BoneHitProjectile", "gSpinningBone", {-3, 22, 4, -6, 10}, 12, 2115, 638},
                         {"MudSportDirt", "gMudsportMud", {0, 48, 24}, 32, 4080, 1856},
                         {"DirtPlumeParticle", "gDirtPlume", {1, 1, -22, 18, -20, 18}, 19, 3087, 1149},
                         {"SludgeProjectile", "gSludgeProjectile", {13, 5, 10, 0}, 11, 1430, 617},
                         {"AcidPoisonBubble", "gAcidPoisonBubble", {-7, 6, 10, 0, 22, 20}, 11, 1441, 736},
                         {"SludgeBombHitParticle", "gSludgeBombHitParticle", {-5, 17, 22}, 22, 3821, 1131},
                         {"AcidPoisonDroplet", "gAcidPoisonDroplet", {-6, 21, 0, 18, 19}, 21, 3570, 1616},
                         {"BubbleEffect", "gPoisonBubble", {-23, 5, 1}, 22, 3357, 1089},
                         {"IcePunchSwirlingParticle", "gIceCrystalSpiralInwardLarge", {86}, 31, 5339, 1174},
                         {"IceBeamParticle", "gIceBeamInnerCrystal", {15, -17, 7, -21, 14}, 16, 2199, 814},
                         {"SwirlingSnowball", "gSwirlingSnowball", {1, 1, 7, -19, 50, 1}, 125, 16955, 8523},
                         {"MoveParticleBeyondTarget", "gBlizzardIceCrystal", {1, 11, -7, -16, 67, 11, 16, 1}, 54, 6278, 3743},
                         {"InitSwirlingFogAnim", "gMistCloud", {-10, -15, -19, 13, 0, 0}, 13, 1161, 744},
                         {"InitPoisonGasCloudAnim", "gPoisonGasCloud", {17, -24, -15, 2, 10, 0, 0, 1}, 122, 21678, 10582},
                         {"InitIceBallAnim", "gIceBallChunk", {15, 12, -4, -16, 24, 15}, 43, 6303, 2491},
                         {"FallingRock", "gFallingRock", {23, 0, 5, 1}, 50, 10099, 1434},
                         {"RockFragment", "gRockFragment", {1, 1, 1, -18, 23, 2}, 25, 4425, 930},
                         {"ParticleInVortex", "gSwirlingDirt", {1, -21, 197, 10, 14, 4, 0}, 11, 821, 612},
                         {"RaiseSprite", "gAncientPowerRock", {-17, -3, 14, 9, 0}, 11, 605, 925},
                         {"RockTomb", "gRockTombRock", {-24, 12, 12, 11, 2}, 14, 2128, 724},
                         {"RockScatter", "gRockScatter", {16, -8, 19, 4}, 18, 3779, -1270},
                         {"WaterBubbleProjectile", "gWaterBubbleProjectile", {-1, 6, -17, -17, 249, 1054, 23}, 47, 6345, 3586},
                         {"AuroraBeamRings", "gAuroraBeamRing", {6, -5, -19, -15, 11, 0, 0, -1}, 11, 1326, 646},
                         {"ToTargetInSinWave", "gPsywaveRing", {23, -8, 0, 23, 0, 0, 0, 50}, 30, 4088, 1911},
                         {"WaterGunDroplet", "gWaterGunDroplet", {20, 10, -23, 24, 24}, 26, 4799, 1780},
                         {"SmallBubblePair", "gSmallBubblePair", {-5, 17, 10, 1}, 11, 1905, 688},
                         {"WaterPulseBubble", "gWaterPulseBubble", {42, 45, 15, 24, -3, 15}, 15, 617, 521},
                         {"Bite", "gPoisonBubble", {-9, 1, 0, 23, -10, 14}, 28, 4681, 1289},
                         {"TearDrop", "gPoisonBubble", {1, 2}, 33, 4964, 1048},
                         {"RoarNoiseLine", "gKnockOffStrike", {-7, 6, 1}, 14, 1134, 1428},
                         {"AssistPawprint", "", {49, 88, 154, 44, 22}, 24, 2473, 1554},
                         {"SmellingSaltsHand", "", {1, 1, 1}, 46, 9796, 2116},
                         {"HelpingHandClap", "", {1}, 60, 8345, 3531},
                         {"ForesightMagnifyingGlass", "", {0, -3}, 139, 10272, 13359},
                         {"BlockX", "", {}, 136, 23936, 4902},
                         {"KnockOffStrike", "gKnockOffStrike", {6, 17}, 9, 1757, 518},
                         {"BlackSmoke", "", {-2, 17, 186, 0, 20}, 21, 3782, 1323},
                         {"TealAlert", "gLinearStinger", {21, 24, 14}, 16, 2977, 922},
                         {"Spikes", "", {6, -13, 3, 16, 18}, 66, 10798, 3282},
                         {"LetterZ", "", {1, 0, 8, 1}, 41, 6437, 4348},
                         {"ClappingHand", "", {23, -19, 0, 0, 1}, 12, 1068, 732},
                         {"RapidSpin", "", {1, 18, 31, -36, 22, -3}, 23, 4454, 874},
                         {"TriAttackTriangle", "", {-23, -24}, 82, 5467, 4482},
                         {"BatonPassKivball", "", {}, 28, 2016, 1302},
                         {"SwallowBlueOrb", "", {22, 17}, 47, 4418, 1376},
                         {"WeakFrustrationAngerMark", "", {23, -16}, 37, 3593, 2740},
                         {"SweetScentPetal", "", {75, 0}, 49, 5880, 2890},
                         {"PainSplitProjectile", "gElectricPuff", {-12, -11, 0}, 13, 831, 1192},
                         {"ReversalOrb", "", {14, 149}, 27, 2080, 2658},
                         {"YawnCloud", "gPoisonBubble", {0}, 66, 8209, 4676},
                         {"SmokeBallEscapeCloud", "gPoisonBubble", {0, 8, -9, 18}, 19, 1216, 1653},
                         {"ConfuseRayBallBounce", "", {-8, 10, 729}, 76, 13006, 3797},
                         {"ConfuseRayBallBounce", "", {104, 10, 729}, 31, 5600, 3240},  // begins above the battler
                         {"ConfuseRayBallSpiral", "", {-16, -21}, 60, 9701, 2030},
                         {"ShadowBall", "", {19, 22, 24}, 66, 8246, 4627},
                         {"Lick", "gElectricPuff", {2, 8}, 53, 9434, 2862},
                         {"CurseNail", "", {-16, 10}, 233, 15604, 24698},
                         {"GhostStatusSprite", "", {}, 41, 7205, 1025},
                         {"PsychoBoost", "gPsychoBoostOrb", {}, 224, 16128, 16876}})
    walk(one, 0, 1);
  // The same check from the foe's side, attacker 1 and target 0, with other routines. Arguments
  // that count sideways may act with the opposite sign here.
  for (const Way& one : {Way{"ConfusionDuck", "gConstrictBinding", {4, 11, 238, 5, 17}, 16, 1292, 1572},
                         {"ThrowProjectile", "", {13, -12, -13, 8, 16, 20}, 17, 2115, 1362},
                         {"WeatherBallUp", "", {}, 29, 4698, 76},
                         {"WeatherBallDown", "", {-19, 10, 26, 20, 16, -22}, 28, 2884, 491},
                         {"MovePowderParticle", "", {14, 1, 15, -278, 19, -20}, 16, 1379, 1430},
                         {"SolarBeamSmallOrb", "", {-12, -9, 20, 15}, 20, 2550, 1369},
                         {"AbsorptionOrb", "", {5, -4, 8, 19}, 20, 2420, 1474},
                         {"LeechSeed", "gConstrictBinding", {-12, 9, -10, 16, 10, 11}, 85, 7633, 7920},
                         {"SporeParticle", "gConstrictBinding", {-24, 18, 43, 15, 1}, 15, 1894, 1700},
                         {"MimicOrb", "gMimicOrb", {2, 11}, 43, 4443, 3291},
                         {"PetalDanceBigFlower", "", {-19, 21, -8, 11}, 11, 2406, 563},
                         {"PetalDanceSmallFlower", "", {24, -10, 8, 10}, 10, 1579, 453},
                         {"RazorLeafParticle", "", {-9, -7, 19}, 101, 3129, -5857},
                         {"TranslateLinearSingleSineWave", "", {-18, 1, -18, -6, 13, -16, 0}, 27, 2430, 2403},
                         {"MoveTwisterParticle", "", {28, 1, -7, 13, 0}, 28, 1922, 3489},
                         {"IngrainOrb", "", {12, 16, -1, -3, 11}, 11, 2002, 610},
                         {"Present", "gConstrictBinding", {-19, -5}, 111, 12045, 7288},
                         {"KnockOffItem", "gConstrictBinding", {}, 91, -510, 7686},
                         {"ItemSteal", "gConstrictBinding", {-3, -24}, 111, 16225, 4924},
                         {"TrickBag", "gKnockOffStrike", {42, 60}, 168, 17383, 13074},
                         {"FlyingParticle", "", {17, -5, 51, 1, -8, 3, 1}, 273, 33032, 30773},
                         {"CuttingSlice", "", {-13, 19, 0}, 25, 499, 3628},
                         {"AirCutterSlice", "", {4, 8, 0, 0}, 25, 924, 3353},
                         {"FalseSwipeSlice", "gConstrictBinding", {}, 57, 3720, 5472},
                         {"FalseSwipePositionedSlice", "gConstrictBinding", {2}, 18, 468, 1728},
                         {"HornHit", "", {1, 2, 13}, 13, 1220, 1130},
                         {"Protect", "", {-24, -7, 57}, 78, 10764, 2574},
                         {"MilkBottle", "gSoftBoiledEgg", {}, 104, 7488, 8152},
                         {"GrantingStars", "", {13, -5, 0, -169, -217, 13}, 15, 2371, 519},
                         {"SleepLetterZ", "gSleepLetterZ", {14, 17}, 61, 9552, 3016},
                         {"EndureEnergy", "gConstrictBinding", {0, -22, -15, 1}, 17, 2618, 289},
                         {"Conversion2", "gConstrictBinding", {4, -8, 0}, 33, 4007, 1965},
                         {"WavyMusicNotes", "gWavyMusicNotes", {5, 2, 3}, 70, 6265, 6225},
                         {"FlyingMusicNotes", "gWavyMusicNotes", {1, -20, -19}, 48, 14364, -32994},
                         {"SlowFlyingMusicNotes", "gWavyMusicNotes", {0, 3, 0, 188}, 41, 6628, 1351},
                         {"FollowMeFinger", "gMetronomeFinger", {1}, 180, 12900, 12960},
                         {"DragonFireToTarget", "gConstrictBinding", {15, 5, -16, 13, 16}, 18, 2297, 1462},
                         {"DragonDanceOrb", "", {69}, 82, 14719, 4559},
                         {"OverheatFlame", "", {3, 93, 40, 9, -5}, 10, 833, 1027},
                         {"FallingCoin", "", {}, 52, 4394, 4998},
                         {"RazorWindTornado", "", {-10, 15, -5, 0, 81, 20, 18}, 19, 3525, 1058},
                         {"GuillotinePincer", "gConstrictBinding", {0}, 75, 6712, 5816},
                         {"Pencil", "", {}, 230, 12944, 16543},
                         {"HyperVoiceRing", "", {25, 6, 0, 2, -21, 0, 0}, 25, 3335, 1306},
                         {"MagentaHeart", "", {-22, 8}, 59, 11739, 1962},
                         {"SlideHandOrFootToTarget", "gWavyMusicNotes", {-8, -9, 23, 21, 13, 1, 3, 1}, 15, 1008, 1398},
                         {"CrossChopHand", "", {-6, 9, 0}, 52, 3556, 4960},
                         {"SlidingKick", "", {22, -20, -16, 8, 1963, 15}, 9, 522, 748},
                         {"DizzyPunchDuck", "", {17, 15, -449, -3}, 41, 795, 4455},
                         {"FocusPunchFist", "gKnockOffStrike", {}, 50, 3586, 4800},
                         {"FireSpiralInward", "", {108}, 31, 2007, 2807},
                         {"FirePlume", "", {-1, 9, 19, 5, -4, 0}, 19, 3627, 1045},
                         {"BurnFlame", "", {-16, 4, -3, 18, 24, 0, 0}, 27, 4194, 1621},
                         {"FireRing", "", {-23, 6, 183}, 74, 9256, 5783},
                         {"FireSpiralOutward", "", {14, 16, 3, 15}, 20, 3240, 1240},
                         {"WillOWispOrb", "gWavyMusicNotes", {-20, 22, 2}, 157, 23044, 11791},
                         {"WillOWispFire", "", {163}, 29, 2353, 2820},
                         {"EllipticalGust", "", {-16, -20}, 70, 5900, 5667},
                         {"GustToTarget", "gKnockOffStrike", {-20, 4, 10, -1, 24}, 36, 5261, 2397},
                         {"AirWaveCrescent", "gConstrictBinding", {-19, 19, 6, -20, 28, 3, 0}, 30, 3866, 2172},
                         {"FlyBallUp", "", {7, 12, 0, 179}, 17, 2873, 486},
                         {"FlyBallAttack", "gConstrictBinding", {26}, 40, 4901, 2539},
                         {"WhirlwindLine", "gConstrictBinding", {0, 0, 0, 20, 0}, 21, 3600, 840},
                         {"BounceBallLand", "", {}, 25, 1800, 640},
                         {"DiveBall", "", {-19, -19, 20, 49}, 81, 15795, 57},
                         {"DiveWaterSplash", "gConstrictBinding", {1}, 24, 1728, 1816},
                         {"RedHeartProjectile", "", {2, 22}, 96, 11852, 8034},
                         {"RedHeartRising", "", {84, 457, 18}, 73, 6199, 9153},
                         {"OrbitScatter", "", {234}, 20, 2380, 2060},
                         {"Angel", "", {4, 5}, 100, 7526, 12441},
                         {"Devil", "gConstrictBinding", {10, -19}, 90, 7595, 7373},
                         {"BrickBreakWallShard", "", {0, 2, 14, -19}, 41, 5330, 3321},
                         {"SuperpowerOrb", "", {1}, 198, 15240, 18540},
                         {"SuperpowerRock", "", {25, 335, 0, 15}, 22, 451, 2400},
                         {"EruptionFallingRock", "", {199, 32, 8, 1, 2}, 26, 5174, 302},
                         {"FallingFeather", "gFallingFeather", {-5, -15, 13275, -10538, 445, 22447, 52, 0}, 58, 4808, 5696},
                         {"JaggedMusicNote", "", {1, -9, -4, 1}, 17, 911, 1492},
                         {"PerishSongMusicNote", "gConstrictBinding", {85, 1, 101}, 164, 19225, 11218}})
    walk(one, 1, 0);
}

TEST(AnimRoutines, MoveBattlersEveryStepOfTheWay) {
  // As the table for particles, but with offsets of a battler's picture instead of places; who is
  // the position that is watched, and it need not be the one the arguments name.
  struct Way {
    std::string_view name;
    std::initializer_list<int> args;
    int who, calls, x, y;
  };
  // Here calls includes the last one, so it is one more than in the table of lengths: Withdraw has
  // 22 + 30 + 22 there and 75 here. A movement that returns may still have a large sum, since it
  // counts the whole way.
  for (const Way& one : {Way{"ShakeDez2", {6, 24, -12, 4, 3}, 1, 16, -24, 12},
                         {"ShakeDezInPlace", {1, -10, -7, 6, 4}, 0, 26, 50, 35},
                         {"ShakeAndSinkDez", {1, 1, 1, -422, 14}, 0, 14, -1, -180},
                         {"ShakeDezOrBattleTerrain", {-12, 0, 13, 4, 2}, 1, 15, 0, 84},
                         {"VerticalDip", {15, -1, 1}, 0, 35, 0, -255},
                         {"SlideDezToOffset", {1, 42, -11, 1, 18}, 0, 21, 469, -135},
                         {"SlideDezToOffsetAndBack", {0, 10, -20, 1, 16, 1}, 1, 19, -102, 184},
                         {"SlideOffScreen", {1, 3}, 0, 36, -1890, 0},
                         {"WindUpLunge", {0, 15, -14, 24, 4, -8, 15}, 1, 44, -427, -283},
                         {"TranslateDezElliptical", {0, -18, -8, 2, 3}, 1, 64, -31, -484},
                         {"SwayDez", {0, 20, 1920, 1, 0}, 1, 19, -225, 0},
                         {"RotateDezSpriteToSide", {30, -414, 1, 1}, 0, 31, 0, 844},
                         {"RotateDezToSideAndRestore", {22, -313, 0, 3}, 1, 23, 0, 234},
                         {"BowDez", {0}, 1, 13, 114, 31},
                         {"SkullBashPosition", {1}, 1, 10, 0, 11},
                         {"Withdraw", {}, 1, 75, 0, 569},
                         {"ThrashMoveDezHorizontal", {}, 1, 89, 0, 48},
                         {"StretchAttackerUp", {}, 1, 22, 4, -150},
                         {"Splash", {0, 3}, 1, 115, 0, 1116},
                         {"ThrashMoveDezVertical", {}, 1, 85, 0, 84},
                         {"ExtremeSpeedImpact", {}, 0, 61, 924, 0},
                         {"MoveHeatWaveTargets", {}, 0, 130, -3586, 0}}) {
    // The foe attacks, so ANIM_ATTACKER, the 0 in the arguments, means position 1 and the 1 means
    // position 0.
    Stage s(1, 0);
    s.vm.places.figures = {{{8, 0, 56, 48}, {12, 6, 48, 40}}};
    const Steps steps = s.task(one.name, one.args, one.who);
    int x = 0, y = 0;
    for (const auto& [toX, toY] : steps) {
      x += toX;
      y += toY;
    }
    EXPECT_THAT(std::tuple(int(steps.size()), x, y), testing::FieldsAre(one.calls, one.x, one.y)) << one.name;
  }
}

TEST(AnimRoutines, UnderstandWords) {
  Stage s;
  AnimTask& t = *s.vm.tasks.get(s.vm.tasks.acquire());
  // Arguments may be words or numbers written as text. The name has to become battler 1 and "4"
  // the number 4. One call is enough to see it, because ShakeDez moves in its first.
  t.args = list({"ANIM_TARGET", "4", 0, 9, 9});
  s.vm.names.task("ShakeDez")(t, s.vm);
  EXPECT_EQ(s.vm.present[1].ox, 4);
}

// A picture is drawn from its feet, four rows at a time in their own order.
TEST(AnimRoutines, DrawRowByRow) {
  Stage s;
  AnimTask& t = *s.vm.tasks.get(s.vm.tasks.acquire());
  std::vector<int> drawn;
  // The first row needs 22 calls and one more, then seven rows follow at four calls each, which
  // makes the eight rows expected below.
  for (int n = 0; n < 22 + 7 * 4 + 1; ++n) {
    s.vm.names.task("SketchDrawDez")(t, s.vm);
    for (int line = 8; line <= 72; ++line)
      if (s.vm.present[1].hShift->rows[size_t(line)] == 0 && std::ranges::find(drawn, line) == drawn.end()) drawn.push_back(line);
  }
  EXPECT_THAT(drawn, ElementsAre(72, 69, 71, 70, 68, 65, 67, 66));
}

TEST(AnimRoutines, MakeOthersAndWaitForThem) {
  Stage s;
  // Visits each active particle and returns how many there were. One that ends during its visit is
  // still counted, so a loop on the result runs once for each frame in which something was left.
  auto others = [&](auto&& each) {
    int count = 0;
    for (size_t i = 0; i < s.vm.sprites.size(); ++i)
      if (s.vm.sprites[i].active) {
        each(s.vm.sprites[i]);
        ++count;
      }
    return count;
  };
  auto step = [&](AnimSprite& one) { one.callback(one, s.vm); };
  // Only the ring itself is called here. The bubbles it makes stay as they were created until
  // step() moves them, which is why their full life of 20 calls is still ahead.
  EXPECT_EQ(s.sprite("WaterPulseRing", {0, 0, 10, 5}).size(), 11u);
  EXPECT_EQ(others([](AnimSprite&) {}), 4);
  int calls = 0;
  while (others(step)) ++calls;
  EXPECT_EQ(calls, 20);

  AnimTask& charging = *s.vm.tasks.get(s.vm.tasks.acquire());
  charging.args = s.words({0, 3, 0, 1});
  const TaskFunc charge = s.vm.names.task("ElectricChargingParticles");
  int frames = 0;
  for (; charging.active; ++frames) {
    // Particles move before the task does, so one that the task creates in this frame makes its
    // first move in the next. The other order would shorten the total.
    others(step);
    charge(charging, s.vm);
  }
  EXPECT_EQ(frames, 2 + 7 + 40 + 1);  // created in the second frame; appears, flies, disappears

  AnimTask& hail = *s.vm.tasks.get(s.vm.tasks.acquire());
  const TaskFunc fall = s.vm.names.task("Hail");
  int crystals = 0;
  for (frames = 0; hail.active; ++frames) {
    others([&](AnimSprite& one) {
      step(one);
      // Looks only at particles that survived their step and have the size of 8 by 16. Four of
      // them for 19 frames each would give the 76 expected below.
      crystals += one.active && one.h == 16 && one.w == 8;
    });
    fall(hail, s.vm);
  }
  EXPECT_EQ(frames, 1 + 10 * 8 + 16);
  EXPECT_EQ(crystals, 4 * 19);
}

// Other routines wait for a sign that the thief gives when it passes its target, whether the target is visible or not.
TEST(AnimRoutines, PassATargetThatNobodySees) {
  Stage s;
  s.vm.present[1].visible = false;
  const Value snatch = table({{"op", "createvisualtask"}, {"task", "AnimTask_SnatchOpposingDezMove"}});
  ASSERT_TRUE(s.vm.launch(list({snatch, table({{"op", "waitforvisualfinish"}}), table({{"op", "delay"}, {"frames", 1}})}), {}));
  int frames = 0;
  // The loop also ends when the script does, so a sign that never comes shows up as a wrong number
  // of frames instead of a hang.
  for (; s.vm.active && s.vm.args[s.vm.RESULT] != -1; ++frames) s.vm.update();
  EXPECT_EQ(frames, 39);
}

// The script goes on once the last of theirs is gone, whether the target is visible or not.
TEST(AnimRoutines, HoldTheScriptAsLong) {
  for (const auto& [task, frames] : {std::pair{"AnimTask_DrillPeckHitSplats", 28 + 14 + 1}, {"AnimTask_OdorSleuthMovement", 73 + 1}})
    for (const bool seen : {true, false}) {
      Stage s;
      s.vm.present[1].visible = seen;
      const Value row = table({{"op", "createvisualtask"}, {"task", task}});
      ASSERT_TRUE(s.vm.launch(list({row, table({{"op", "waitforvisualfinish"}}), table({{"op", "end"}})}), {}));
      int lasted = 0;
      // Counts the update in which the script ends as well, hence the 1 at the end of both sums.
      for (; s.vm.active; ++lasted) s.vm.update();
      EXPECT_EQ(lasted, frames) << task << " " << seen;
    }
}

// What a task makes is seen before it first moves: in its own picture, the right way round, as clear as it should be.
TEST(AnimRoutines, MakeOthersThatLookRightAtOnce) {
  // Launches a script of one task and stops at the update in which the first slot is filled, so
  // the particle is seen as it was made. The result refers into the Stage, which therefore has to
  // outlive it.
  auto first = [](Stage& s, std::string_view task, std::initializer_list<int> args) -> AnimSprite& {
    const Value row = table({{"op", "createvisualtask"}, {"task", task}, {"args", s.words(args)}});
    EXPECT_TRUE(s.vm.launch(list({row, table({{"op", "waitforvisualfinish"}})}), {.attacker = 1, .target = 0}));
    for (int frames = 0; frames < 99 && !s.vm.sprites[0].active; ++frames) s.vm.update();
    return s.vm.sprites[0];
  };
  // A Stage for each task, because first() takes whatever is in slot 0 for the new particle.
  Stage rocks, air, cube;
  EXPECT_EQ(first(rocks, "AnimTask_EruptionLaunchRocks", {}).tile, 64);
  EXPECT_TRUE(first(air, "AnimTask_AirCutterProjectile", {0, 0, 20, 5, 0}).hFlip);
  EXPECT_EQ(first(cube, "AnimTask_FrozenIceCube", {}).alpha, 1 / 16.f);
}

// Two halves of one picture: neither lags behind the other.
TEST(AnimRoutines, CrossTheFieldSideBySide) {
  for (const int attacker : {0, 1}) {
    Stage s;
    // One row makes two particles, expected in slots 0 and 1.
    const Value sand = table({{"op", "createsprite"}, {"callback", "FlyingSandCrescent"}, {"args", s.words({40, 2000, 300, 1})}});
    ASSERT_TRUE(s.vm.launch(list({sand, table({{"op", "waitforvisualfinish"}})}), {.attacker = attacker, .target = 1 - attacker}));
    const AnimSprite &one = s.vm.sprites[0], &other = s.vm.sprites[1];
    for (int frames = 0; frames < 20; ++frames) {
      s.vm.update();
      // The second half lies 32 px to the right of the first, or to the left when the foe attacks.
      // If it were made or moved a frame later, the distance would differ by a step of the flight.
      EXPECT_EQ(other.x + other.ox - one.x - one.ox, attacker ? -32 : 32) << frames;
      EXPECT_EQ(other.y + other.oy, one.y + one.oy) << frames;
    }
  }
}

// Rows for particles without a picture, which only move a battler or change colours.
TEST(AnimRoutines, StandForParticlesThatNobodySees) {
  // Three ways to name the same lunge: by the template alone, by the routine's name, and by that
  // name with AnimDo in front. In the last two the template is unknown, so the callback must be
  // enough.
  for (const char* callback : {"", "HorizontalLunge", "AnimDoHorizontalLunge"}) {
    Stage s;
    const Value row = table({{"op", "createsprite"}, {"template", "gHorizontalLungeSpriteTemplate"}, {"args", s.words({4, 4})}});
    if (*callback) {
      row.table()->set("callback", callback);
      row.table()->set("template", "gUnknown");
    }
    ASSERT_TRUE(s.vm.launch(list({row, table({{"op", "waitforvisualfinish"}}), table({{"op", "end"}})}), {}));
    float furthest = 0;
    int frames = 0;
    for (; s.vm.active; ++frames) {
      s.vm.update();
      // He comes back before the script ends, so the furthest point has to be kept on the way.
      furthest = std::max(furthest, s.vm.present[0].ox);
    }
    // Four frames at 4 px each. The length is again twice the duration plus five, 13 frames.
    EXPECT_EQ(furthest, 16) << callback;
    EXPECT_EQ(frames, 13) << callback;
  }
}

TEST(AnimRoutines, LeaveTraces) {
  Stage s;
  auto launch = [&](std::string_view task) {
    const Value row = table({{"op", "createvisualtask"}, {"task", task}});
    return s.vm.launch(list({row, table({{"op", "waitforvisualfinish"}}), table({{"op", "end"}})}), {});
  };
  ASSERT_TRUE(launch("AttackerPunchWithTrace"));
  std::vector<int> x;
  // The script waits for the traces too and may last longer than the punch, so the positions are
  // cut to the nine that matter.
  for (; s.vm.active; x.push_back(int(s.vm.present[0].ox))) s.vm.update();
  x.resize(9);
  // He goes out 8 px a frame to 40 and back by the same steps, but the last one leads from 16
  // straight to 0.
  EXPECT_THAT(x, ElementsAre(8, 16, 24, 32, 40, 32, 24, 16, 0));

  ASSERT_TRUE(launch("LeafBlade"));
  s.vm.update();
  s.vm.update();
  const AnimSprite& blade = s.vm.sprites[0];
  // This compares the starting place alone. Ten updates later the place with its offset is 90 px
  // further left and 90 px lower, 9 px a frame each way.
  EXPECT_EQ(std::pair(blade.x, blade.y), std::pair(224.f, -8.f));
  for (int i = 0; i < 10; ++i) s.vm.update();
  EXPECT_EQ(std::pair(blade.x + blade.ox, blade.y + blade.oy), std::pair(134.f, 82.f));
}

TEST(AnimRoutines, DriftAsFog) {
  Stage s;
  EXPECT_EQ(s.task("HazeScrollingFog", {}).size(), 1u + 193 + 1);
  EXPECT_EQ(s.task("MistBallFog", {}).size(), 1u + 120 + 1);
}

// A named function because task<> takes it as a template argument.
static void halve(TaskFlow& f) { f.deform(f.attacker(), "=512"); }
TEST(AnimFlow, ShapesABattlerAtOnce) {
  Stage s;
  s.names.add("Halve", task<halve>);
  // He is made half as tall while his feet stay where they are. Of 64 px 32 remain, so the picture
  // moves down by 16, and once the task is over shape and place are as before.
  EXPECT_EQ(s.task("Halve", {}), (Steps{{0, 0}, {0, 16}, {0, 0}}));
}

TEST(AnimRoutines, ColorWhoIsMeant) {
  Stage s;
  const Value fade =
      table({{"op", "createvisualtask"}, {"task", "AnimTask_SimplePaletteBlend"}, {"args", s.words({1 | 4, 0, 0, 16, 0x7FFF})}});
  ASSERT_TRUE(s.vm.launch(list({fade, table({{"op", "waitforvisualfinish"}}), table({{"op", "end"}})}), {}));
  int frames = 0;
  PalAffine attacker, target;
  for (; s.vm.active; ++frames) {
    // Taken before each update, so after the loop they hold the state just before the script
    // ended. Read afterwards, the battlers' rows would already be restored.
    attacker = s.vm.tints.faded[16];
    target = s.vm.tints.faded[17];
    s.vm.update();
    if (frames == 10) {
      // The eleventh update brings the sixth level, 10 of 16, which leaves 1 - 10/16 of his own
      // colours.
      EXPECT_EQ(s.vm.tints.faded[17].m, .375f);
    }
  }
  EXPECT_EQ(frames, 9 * 2 + 5 + 1);
  EXPECT_EQ(target.r, 1);
  EXPECT_EQ(attacker.r, 0);
  // The background keeps its white when the script ends; only the battlers get their colours back.
  EXPECT_EQ(s.vm.tints.faded[0].r, 1);
  EXPECT_EQ(s.vm.tints.faded[17].r, 0) << "everybody has his own colours again";
}

TEST(AnimRoutines, ShakeAsFarAsTheScriptSaysByNow) {
  Stage s;
  const Value shake = table({{"op", "createvisualtask"}, {"task", "AnimTask_ShakeTargetInPattern"}, {"args", s.words({8, 4, 1, 0})}});
  // Numbers of arguments count from 0 here, so 1 is the second one, the 4 in the row above. The
  // task has to read it anew for each shake: the first goes 4 deep and the next 9.
  const Value rest = table({{"op", "delay"}, {"frames", 1}}), further = table({{"op", "setarg"}, {"argId", 1}, {"value", 9}});
  ASSERT_TRUE(s.vm.launch(list({shake, rest, further, table({{"op", "waitforvisualfinish"}}), table({{"op", "end"}})}), {}));
  std::vector<int> deep;
  for (; s.vm.active; deep.push_back(int(s.vm.present[1].oy))) s.vm.update();
  EXPECT_THAT(deep, ElementsAre(0, 4, 4, 0, 0, 9, 0, 0));
}

TEST(AnimRoutines, WaitForTheScriptsSign) {
  Stage s;
  const Value hide = table({{"op", "createvisualtask"}, {"task", "AnimTask_SetAttackerInvisibleWaitForSignal"}});
  const Value rest = table({{"op", "delay"}, {"frames", 3}}), sign = table({{"op", "setarg"}, {"argId", 7}, {"value", 0x1000}});
  // The hiding task is still running when the script waits for the visuals, and the wait must let
  // it pass. Otherwise the script would never reach the row that gives the sign, and both would
  // wait for each other.
  ASSERT_TRUE(s.vm.launch(list({hide, table({{"op", "waitforvisualfinish"}}), rest, sign, rest, table({{"op", "end"}})}), {}));
  std::string seen;
  for (; s.vm.active; seen += s.vm.present[0].hidden() ? '-' : '*') s.vm.update();
  // One character for each update: hidden for five, then visible from the frame of the sign on,
  // while the second rest lasts.
  EXPECT_EQ(seen, "-----******");
}

TEST(AnimRoutines, RunFromAScript) {
  Stage s;
  // A pack with a single tag, of which only the width is given, and a loader that finds no file.
  // That is enough for the particle to get its tag and size.
  AnimPack pack(table({{"tags", table({{"CLAMP", table({{"w", 64}})}})}}), [](const std::string&) { return std::nullopt; });
  s.vm.pack = &pack;
  const Value jaw = table({{"op", "createsprite"}, {"template", "gClampJawSpriteTemplate"}, {"args", s.words({0, 0, 2, 512, 0, 4})}});
  ASSERT_TRUE(s.vm.launch(list({jaw, table({{"op", "waitanimation"}}), table({{"op", "end"}})}), {}));
  s.vm.update();
  const AnimSprite& biting = s.vm.sprites[0];
  EXPECT_EQ(biting.tag->name, "CLAMP");
  EXPECT_EQ(biting.w, 64);
  // The third argument chooses the direction of the jaw, and 2 is a quarter turn. It must be there
  // in the first frame already.
  EXPECT_NEAR(biting.rotation, -M_PI / 2, 1e-5);
  EXPECT_EQ(biting.ox, 2) << "made and moved in the same frame";
  int frames = 1;
  for (; s.vm.active; ++frames) s.vm.update();
  // Four steps out and four back at 2 px, and the script ends in the frame after.
  EXPECT_EQ(frames, 8 + 1);
}

// Mods and damaged cartridges pass any number. Every routine must end, and the next one must be visible.
TEST(AnimRoutines, NumbersThatNobodyMeantEndToo) {
  // The number of rounds can be raised through this variable, and then each row is also printed.
  // Without it there is one round.
  const char* many = std::getenv("TARNWICK_STRANGERS");
  // Zero stands twice and so is drawn twice as often. The limits of 16 and 32 bits are among the
  // numbers; the last is written as a difference because 2147483648 does not fit into an int.
  const int numbers[] = {0, 0, 1, 2, 3, -1, 4, 7, 16, 31, 64, 255, 256, 1000, 32767, -32768, 2147483647, -2147483647 - 1};
  const char* looks[] = {"gClampJawSpriteTemplate", "gEmberSpriteTemplate", "gMusicNotesSpriteTemplate", "nothing"};
  // A fixed seed, so the same numbers come in the same order and a failure can be repeated with
  // the same number of rounds.
  SeededRandom dice(5);
  // One Stage for all rows on purpose of the check: whatever a routine leaves behind is there when
  // the next one is launched.
  Stage s;
  std::vector<std::pair<const char*, std::string>> all;
  for (const auto& [name, task] : s.names.tasks) all.emplace_back("createvisualtask", name);
  for (const auto& [name, callback] : s.names.callbacks) all.emplace_back("createsprite", name);
  for (int round = 0; round < (many ? std::atoi(many) : 1); ++round)
    for (const auto& [op, name] : all) {
      const Ref<Table> args = table();
      // draw() includes both ends, so the upper one is the last index.
      for (int i = 1; i <= 8; ++i) args->set(i, numbers[dice.draw(0, int(std::size(numbers)) - 1)]);
      // The row holds the name as task and as callback; op decides which of them is used.
      const Value row =
          table({{"op", op}, {"task", name}, {"callback", name}, {"template", looks[dice.draw(0, 3)]}, {"args", args}, {"tag", "IMPACT"}});
      // Printed before the launch, so that if the program dies the last line names the routine and
      // its arguments.
      if (many) std::fprintf(stderr, "%s %s\n", name.c_str(), Json::encode(args).value_or("").c_str());
      // Attacker and target are drawn separately from four positions, so they may be partners or
      // the same battler.
      ASSERT_TRUE(s.vm.launch(list({row, table({{"op", "waitforvisualfinish"}}), table({{"op", "end"}})}),
                              {.attacker = dice.draw(0, 3), .target = dice.draw(0, 3)}));
      // After 200 frames the next launch takes the place of what is still running.
      for (int frames = 0; s.vm.active && frames < 200; ++frames) s.vm.update();
    }
}

}  // namespace gen3
