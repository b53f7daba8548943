/*
 * Keeps the built-in particle templates as a table of short texts and turns them into
 * `SpriteTemplate` objects. The first call of `templateOf` reads the whole table into a map; later
 * calls only look names up. `lists` cuts a text into lists and words, `frame` or `shape` makes one
 * command of each word, and both eat their word from the front with `takes` and `number`.
 * `parseShapes` offers the same notation for texts from elsewhere. Nothing reports a badly written
 * word: what does not fit is dropped or read as 0.
 */
#include "gen3/battle_view/templates.hpp"

namespace gen3 {

// Flags: t it can turn and grow, b translucent, l the cartridge has its lists, a number is its priority. Lists, separated by |:
//   frames  tile/frames, with h and v mirrored
//   shapes  by how much it grows in each of so many frames: wide,high@turn*frames; with = it is set at once. 256 is its size, and a turn
//   both    <n goes on at the n-th, *n plays what lies behind the last * n times more
struct Row {
  std::string_view name, tag;
  // Stored as `uint8_t` later, so 255 is the limit. A row that stops early leaves these at 0 and
  // the texts behind them empty.
  int w, h;
  // An example for shapes: "=16 8*18 *0 -5*8 5*8 *5" starts at size 16 and grows by 8 in 18
  // frames, to 160. `*0` repeats nothing and only marks where the next loop begins. Then it
  // shrinks by 40 to 120 and grows back to 160, and `*5` plays this pair five times more, six in
  // all. Without the `*0`, the loop would take in the start from 16 as well.
  std::string_view flags, frames, shapes, callback;
};
// The key of a row is its name without the ending that `templateOf` cuts off; a row written with
// that ending would not be found. If a name stood here twice, the later row would win. Mind the
// flags: the letter `l` and the digit `1` look alike, but "1" in `gFlyingSandCrescent` is a
// priority. Rows with the letter leave their lists empty.
static constexpr Row ROWS[] = {
    {"gAbsorptionOrb", "ORBS", 16, 16, "tb", "8/1", "-5*1 <0", "AbsorptionOrb"},
    {"gAcidPoisonBubble", "POISON_BUBBLE", 16, 16, "t", "0/1 | 4/1 | 8/1", "=352 -10*10 10*10 <0", "AcidPoisonBubble"},
    {"gAcidPoisonDroplet", "POISON_BUBBLE", 16, 16, "t", "4/1 | 8/1", "-16,16*6 16,-16*6 <0", "AcidPoisonDroplet"},
    {"gAirCutterSlice", "CUT", 32, 32, "bl", "", "", "AirCutterSlice"},
    {"gAirWaveCrescent", "AIR_WAVE_2", 32, 16, "", "0/3 0/3h 0/3v 0/3hv <0", "", "AirWaveCrescent"},
    {"gAirWaveProjectile", "AIR_WAVE", 32, 16, "b", "", "", "AirWaveProjectile"},
    {"gAncientPowerRock", "ROCKS", 32, 32, "", "0/1 | 16/1 | 32/1 | 48/1 | 64/1 | 80/1"},
    {"gAngel", "ANGEL", 32, 32, "", "0/24", "", "Angel"},
    {"gAngerMark", "ANGER", 16, 16, "tl", "", "", "AngerMark"},
    {"gArmThrustHand", "HANDS_AND_FEET", 32, 32, "l"},
    {"gAromatherapyBigFlower", "FLOWER", 16, 16, "tl"},
    {"gAromatherapySmallFlower", "FLOWER", 8, 8, "l"},
    {"gAssistPawprint", "PAW_PRINT", 32, 32, "", "", "", "AssistPawprint"},
    {"gAuroraBeamRing", "RAINBOW_RINGS", 8, 16, "t", "0/1 | 4/1", "0*1 96*1"},
    {"gBarrageBall", "RED_BALL", 32, 32, "tl"},
    {"gBarrierWall", "GRAY_LIGHT_WALL", 64, 64, "b"},
    {"gBell", "BELL", 32, 32, "", "0/6 16/6 32/15 16/6 0/6 16/6h 32/15h 16/6h 0/6 16/6 32/15 16/6 0/6", "", "SpriteOnDezPos"},
    {"gBentSpoon", "BENT_SPOON", 16, 32, "",
     "8/60h 16/5h 8/5h 0/5h 8/22h *0 16/5h 8/5h 0/5h 8/5h *1 8/22h 24/3h 32/3h 40/22h | 8/60 16/5 8/5 0/5 8/22 *0 16/5 8/5 0/5 8/5 *1 8/22 "
     "24/3 32/3 40/22",
     "", "BentSpoon"},
    {"gBlizzardIceCrystal", "", 0, 0, "", "8/1"},
    {"gBonemerang", "", 0, 0, "t", "", "0@15*1 <0"},
    {"gClampJaw", "CLAMP", 64, 64, "tb", "", "0*1 | 0@32*1 | 0@64*1 | 0@96*1 | 0@-128*1 | 0@-96*1 | 0@-64*1 | 0@-32*1", "Bite"},
    {"gConstrictBinding", "TENDRILS", 64, 32, "t", "0/4 32/4 64/4 96/4 | 0/4 32/4 64/4 96/4",
     "=256 -11,0*6 11,0*6 | =-256,256 11,0*6 -11,0*6", "ConstrictBinding"},
    {"gDirtMound"},
    {"gDirtPlume"},
    {"gDragonBreathFire", "SMALL_EMBER", 32, 32, "t", "16/3 32/3 48/3 <0 | 16/3 32/3 48/3 <0", "=80@127 13*100 | =80 13*100",
     "DragonFireToTarget"},
    {"gEclipsingOrb", "ECLIPSING_ORB", 32, 32, "", "0/3 16/3 32/3 48/3 32/3h 16/3h 0/3h *1", "", "SpriteOnDezPos"},
    {"gElectricChargingParticles", "ELECTRIC_ORBS", 8, 8, "", "3/1 2/1 1/1 0/1 | 0/5 1/5 2/5 3/5"},
    {"gElectricPuff", "", 0, 0, "", "0/3 16/3 32/3 48/3", "", "ElectricPuff"},
    {"gElectricity", "", 0, 0, "", "", "", "Electricity"},
    {"gEruptionLaunchRock", "WARM_ROCK", 16, 16, "", "", "", "EruptionLaunchRock"},
    {"gFallingFeather", "WHITE_FEATHER", 32, 32, "t", "0/0 | 16/0", "", "FallingFeather"},
    {"gFallingRock", "", 0, 0, "", "32/1 | 48/1 | 64/1", "", "FallingRock"},
    {"gFastFlyingMusicNotes", "MUSIC_NOTES", 16, 16, "t", "0/10 | 4/10 | 8/41 | 12/10 | 16/10 | 20/10 | 0/10v | 4/10v", "12*16 -12*16 <0",
     "FlyingMusicNotes"},
    {"gFireSpin", "", 0, 0, "", "16/4 32/4 48/4 64/4 <0"},
    {"gFlamethrowerFlame", "", 0, 0, "", "16/2 32/2 48/2 <0"},
    {"gFlyingSandCrescent", "", 0, 0, "1", "", "", "FlyingSandCrescent"},
    {"gFollowMeFinger", "FINGER", 32, 32, "t", "", "=16 30*8 | 0@4*11 0@-4*11 *2 -30*8", "FollowMeFinger"},
    {"gGrowingChargeOrb", "CIRCLE_OF_LIGHT", 64, 64, "tb", "", "=16 4*60 =256 *0 -4*5 4*5 *10 | =16 8*30 =256 -4*5 4*5 <3 | =16 8*30 -8*30",
     "GrowingChargeOrb"},
    {"gGrowingShockWaveOrb", "CIRCLE_OF_LIGHT", 64, 64, "tb", "",
     "=16 4*60 =256 *0 -4*5 4*5 *10 | =16 8*30 =256 -4*5 4*5 <3 | =16 8*30 -8*30", "GrowingShockWaveOrb"},
    {"gGuardRing", "GUARD_RING", 64, 32, "tb", "", "=256 | =512,256", "GuardRing"},
    {"gHydroCannonBeam", "", 0, 0, "tb", "0/1 4/1 8/1 12/1 <0", "=336", "HydroCannonBeam"},
    {"gHydroCannonCharge", "", 0, 0, "tb", "0/1 4/1 8/1 12/1 <0", "3@10*50 0*10 -20@-10*20", "HydroCannonCharge"},
    {"gHydroPumpOrb", "", 0, 0, "b", "0/1 4/1 8/1 12/1 <0"},
    {"gHyperBeamOrb", "ORBS", 8, 8, "", "0/1 | 1/1 | 2/1 | 3/1 | 4/1 | 5/1 | 6/1", "", "HyperBeamOrb"},
    {"gIceBallChunk", "ICE_CHUNK", 32, 32, "t", "0/1 | 16/4 32/4 48/4 64/4", "=224 | =280 | =336 | =384 | =448", "InitIceBallAnim"},
    {"gIceBallImpactShard", "", 0, 0, "", "6/1"},
    {"gIceBeamInnerCrystal", "", 0, 0, "tb", "4/1", "0@10*1 <0"},
    {"gIceBeamOuterCrystal", "", 0, 0, "b", "6/1"},
    {"gIceCrystalHitLarge", "ICE_CRYSTALS", 8, 16, "tb", "4/1", "=206 5*10 0*6"},
    {"gIceCrystalHitSmall", "", 0, 0, "tb", "6/1", "=206 5*10 0*6"},
    {"gIceCrystalSpiralInwardLarge", "", 0, 0, "tb", "4/1", "0@40*1 <0"},
    {"gIceCrystalSpiralInwardSmall", "", 0, 0, "b", "6/1"},
    {"gIceGroundSpike", "", 0, 0, "b", "0/5 2/5 4/5 6/5 4/5 2/5 0/5"},
    {"gIcicleSpear", "", 0, 0, "t"},
    {"gKnockOffStrike", "SLAM_HIT_2", 64, 64, "t", "0/4 64/4", "=256 0@-4*8 | =-256,256 0@4*8", "KnockOffStrike"},
    {"gLeechLifeNeedle", "", 0, 0, "t", "", "0@-33*1 | 0@96*1 | 0@-96*1", "LeechLifeNeedle"},
    {"gLightning", "LIGHTNING", 32, 32, "", "0/5 16/5 32/8 48/5 64/5", "", "Lightning"},
    {"gLinearStinger", "", 0, 0, "t"},
    {"gMegahornHorn", "", 0, 0, "t", "", "=256@30 | =256@-99 | =256@94", "MegahornHorn"},
    {"gMetalSound", "METAL_SOUND_WAVES", 32, 64, "t", "", "=32 7*200", "TranslateAnimSpriteToTargetDezLocation"},
    {"gMetronomeFinger", "FINGER", 32, 32, "t", "", "=16 30*8 | 0@4*11 0@-4*11 *2 -30*8", "MetronomeFinger"},
    {"gMimicOrb", "ORBS", 16, 16, "t", "8/1", "=0 48*14 | -16*1 <0", "MimicOrb"},
    {"gMistBall"},
    {"gMistCloud", "", 0, 0, "b", "0/8 8/8 <0"},
    {"gMudShotOrb", "", 0, 0, "b", "0/1 4/1 8/1 12/1 <0"},
    {"gMudSlapMud", "", 0, 0, "", "1/1"},
    {"gMudsportMud"},
    {"gPinMissile", "", 0, 0, "t"},
    {"gPoisonBubble", "", 0, 0, "t", "0/1 | 4/1 | 8/1", "=156 5*20"},
    {"gPoisonGasCloud", "", 0, 0, "b", "0/8 8/8 <0"},
    {"gPowderSnowSnowball", "", 0, 0, "", "7/1"},
    {"gPsychoBoostOrb", "CIRCLE_OF_LIGHT", 64, 64, "tb", "", "=32 16*17 *0 -8*10 8*10 *4 *0 -16*5 16*5 *7 | -20,24*15", "PsychoBoost"},
    {"gPsywaveRing", "BLUE_RING", 16, 32, "t", "", "=32 7*200", "ToTargetInSinWave"},
    {"gRainDrop", "RAIN_DROPS", 16, 32, "", "0/2 8/2 16/2 24/6 32/2 40/2 48/2", "", "RainDrop"},
    {"gRockBlastRock", "", 0, 0, "t", "0/1 | 16/1 | 32/1 | 48/1 | 64/1 | 80/1", "0@-5*5 <0 | 0@5*5 <0", "RockBlastRock"},
    {"gRockFragment", "", 0, 0, "", "32/1 | 48/1 | 64/1", "", "RockFragment"},
    {"gRockScatter", "", 0, 0, "t", "0/1 | 16/1 | 32/1 | 48/1 | 64/1 | 80/1", "0@-5*5 <0 | 0@5*5 <0", "RockScatter"},
    {"gRockTombRock", "", 0, 0, "", "0/1 | 16/1 | 32/1 | 48/1 | 64/1 | 80/1"},
    {"gRolloutMud", "MUD_SAND", 8, 8},
    {"gRolloutRock", "ROCKS", 32, 32},
    {"gSafariBait"},
    {"gSafariRockTemplate", "", 0, 0, "", "64/1"},
    {"gSandAttackDirt"},
    {"gScreechRing", "PURPLE_RING", 16, 32, "t", "", "=32 7*200", "TranslateAnimSpriteToTargetDezLocation"},
    {"gSharpTeeth", "SHARP_TEETH", 64, 64, "tb", "", "0*1 | 0@32*1 | 0@64*1 | 0@96*1 | 0@-128*1 | 0@-96*1 | 0@-64*1 | 0@-32*1", "Bite"},
    {"gSignalBeamGreenOrb"},
    {"gSignalBeamRedOrb"},
    {"gSleepLetterZ", "LETTER_Z", 32, 32, "t", "0/40", "=20@-30 8@1*24 | =20@30 8@-1*24", "SleepLetterZ"},
    {"gSludgeBombHitParticle", "", 0, 0, "t", "8/1", "=236", "SludgeBombHitParticle"},
    {"gSludgeProjectile", "", 0, 0, "t", "0/1 | 4/1 | 8/1", "=352 -10*10 10*10 <0", "SludgeProjectile"},
    {"gSmallBubblePair", "", 0, 0, "", "12/6 13/6 <0", "", "SmallBubblePair"},
    {"gSmallDriftingBubbles", "", 0, 0, "", "", "", "SmallDriftingBubbles"},
    {"gSmallWaterOrb", "GLOWY_BLUE_ORB", 8, 8, "", "", "", "SmallWaterOrb"},
    {"gSmogCloud", "", 0, 0, "b", "0/8 8/8 <0"},
    {"gSoftBoiledEgg", "BREAKING_EGG", 32, 32, "tb", "", "0@-8*2 0@8*4 0@-8*2 <0 | =256 | -8,4*8 *0 16,-8*8 -16,8*8 *1 =256 0*15",
     "SoftBoiledEgg"},
    {"gSolarBeamBigOrb", "ORBS", 8, 8, "", "0/1 | 1/1 | 2/1 | 3/1 | 4/1 | 5/1 | 6/1", "", "SolarBeamBigOrb"},
    {"gSparkElectricity", "", 0, 0, "t", "", "", "SparkElectricity"},
    {"gSparkElectricityFlashing", "", 0, 0, "t", "", "0@20*1 <0", "SparkElectricityFlashing"},
    {"gSpiderWeb", "", 0, 0, "tb", "", "=16 6*1 <1", "SpiderWeb"},
    {"gSpinningBone", "", 0, 0, "t", "", "0@20*1 <0"},
    {"gSpriteTemplate_EnemyShadow", "GFXTAG_SHADOW", 32, 8, "3", "", "", "SpriteCB_SetInvisible"},
    {"gStringWrap", "", 0, 0, "", "", "", "StringWrap"},
    {"gSupersonicRing", "GOLD_RING", 16, 32, "t", "", "=32 7*200", "TranslateAnimSpriteToTargetDezLocation"},
    {"gSwirlingDirt"},
    {"gSwirlingSnowball", "", 0, 0, "", "7/1", "", "SwirlingSnowball"},
    {"gTailGlowOrb", "", 0, 0, "tb", "", "=16 8*18 *0 -5*8 5*8 *5", "TailGlowOrb"},
    {"gThunderWave", "SPARK_H", 32, 16, "", "", "", "ThunderWave"},
    {"gThunderboltOrb", "", 0, 0, "t", "0/6 16/6 32/6 <0", "=232 -8*10 8*10 <1", "ThunderboltOrb"},
    {"gTwisterRock", "ROCKS", 32, 32, "", "64/1 | 80/1", "", "MoveTwisterParticle"},
    {"gVoltTackleBolt", "SPARK", 8, 16, "t", "0/3 | 2/3 | 4/3 | 6/3", "=256@64", "VoltTackleBolt"},
    {"gVoltTackleOrbSlide", "CIRCLE_OF_LIGHT", 64, 64, "tb", "",
     "=16 4*60 =256 *0 -4*5 4*5 *10 | =16 8*30 =256 -4*5 4*5 <3 | =16 8*30 -8*30", "VoltTackleOrbSlide"},
    {"gWaterBubble", "", 0, 0, "tb", "0/1", "=156 5*20"},
    {"gWaterBubbleProjectile", "", 0, 0, "tb", "0/1 4/5 8/5", "-5*10 5*10 <0", "WaterBubbleProjectile"},
    {"gWaterGunDroplet", "", 0, 0, "tb", "4/1", "-16,16*6 16,-16*6 <0", "WaterGunDroplet"},
    {"gWaterHitSplat", "WATER_IMPACT", 32, 32, "tb", "", "0*8 | =216 0*8 | =176 0*8 | =128 0*8"},
    {"gWaterPulseBubble", "", 0, 0, "", "8/1 | 9/1", "", "WaterPulseBubble"},
    {"gWaterPulseRing", "", 0, 0, "t", "", "5*10 -10*10 10*10 -10*10 10*10 -10*10 10*10", "WaterPulseRing"},
    {"gWaterPulseRingBubble", "SMALL_BUBBLES", 8, 8, "t", "8/1 | 9/1", "=256 -10*15 | =224 -8*15", "WaterPulseRingBubble"},
    {"gWavyMusicNotes", "MUSIC_NOTES", 16, 16, "t", "0/10 | 4/10 | 8/41 | 12/10 | 16/10 | 20/10 | 0/10v | 4/10v", "12*16 -12*16 <0",
     "WavyMusicNotes"},
    {"gWebThread"},
    {"gWhirlpool", "", 0, 0, "tb", "0/1 4/1 8/1 12/1 <0", "=192 2,-3*5 -2,3*5 <1"},
    {"gZapCannonSpark", "", 0, 0, "t", "", "0@20*1 <0", "ZapCannonSpark"},
    {"sElectricBoltSegment", "SPARK", 8, 8, "", "", "", "ElectricBoltSegment"},
    {"sFlickeringPunch", "HANDS_AND_FEET", 32, 32, "t", "",
     "=256 | =256@32 | =256@64 | =256@96 | =256@-128 | =256@-96 | =256@-64 | =256@-32", "FlickeringPunch"},
    {"sHailParticle", "HAIL", 16, 16, "t", "", "=256 | =240 | =224"},
    {"sMovingClamp", "CLAMP", 64, 64, "tb", "", "0*1 | 0@32*1 | 0@64*1 | 0@96*1 | 0@-128*1 | 0@-96*1 | 0@-64*1 | 0@-32*1", "MovingClamp"},
    {"sShockWaveProgressingBolt", "SPARK", 8, 8, "", "", "", "ShockWaveProgressingBolt"},
    {"sSkillSwapOrb", "BLUEGREEN_ORB", 16, 16, "t", "",
     "-8*8 8*8 <0 | =240 -8*6 8*8 -8*2 <1 | =208 -8*4 8*8 -8*4 <1 | =176 -8*2 8*8 -8*6 <1", "SkillSwapOrb"},
    {"sSmokescreenImpact", "TAG_SMOKESCREEN", 16, 16, "1", "0/4 4/4 8/4 | 0/4h 4/4h 8/4h | 0/4v 4/4v 8/4v | 0/4hv 4/4hv 8/4hv", "",
     "SpriteCB_SmokescreenImpact"},
    {"sUnusedFeather", "WHITE_FEATHER", 32, 32, "t", "0/0 | 16/0", "", "UnusedFeather"},
};

// Stops at the first character that is not a digit and leaves it for the next `takes`: "-5*10"
// gives -5 and leaves "*10". Without digits the result is 0. The callers narrow the value to 16 or
// 8 bits without a check, so a row must stay within these ranges.
static int number(std::string_view& text) {  // takes the next number off `text`
  const bool negative = text.starts_with('-');
  int value = 0;
  text.remove_prefix(negative);
  for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1)) value = value * 10 + text[0] - '0';
  return negative ? -value : value;
}
// Removes `mark` only if it comes next; otherwise, and at the end of the text, `text` stays as it
// is. This is what makes the parts of a word optional.
static bool takes(std::string_view& text, char mark) {
  const bool found = text.starts_with(mark);
  text.remove_prefix(found);
  return found;
}

static FrameCmd frame(std::string_view word) {
  // The target counts commands from 0 within the same list, jumps and loops included. "16/3 32/3
  // 48/3 <0" shows three tiles for 3 frames each and begins again at tile 16.
  if (takes(word, '<')) return {FrameCmd::Jump, int16_t(number(word))};
  if (takes(word, '*')) return {FrameCmd::Loop, int16_t(number(word))};
  FrameCmd made{FrameCmd::Frame, int16_t(number(word))};
  if (takes(word, '/')) made.frames = uint8_t(number(word));
  // The order is fixed: "hv" sets both, but "vh" would set only `v`, and the `h` left over would
  // be ignored.
  made.h = takes(word, 'h');
  made.v = takes(word, 'v');
  return made;
}

static AffineCmd shape(std::string_view word) {
  // `xs` carries the target of a jump or the count of a loop. In "=16 8*30 =256 -4*5 4*5 <3" the
  // growth ends at 16 + 240 = 256; the jump then goes to command 3, the `-4*5`, so only the last
  // two steps repeat and the size swings between 236 and 256.
  if (takes(word, '<')) return {AffineCmd::Jump, int16_t(number(word))};
  if (takes(word, '*')) return {AffineCmd::Loop, int16_t(number(word))};
  // The sign is only for the reader and its result is not used. A step is set at once because it
  // has no `*`, which leaves `frames` at 0: "=256" and "256" give the same command, while "=256*5"
  // would be growth over 5 frames.
  takes(word, '=');
  AffineCmd made{AffineCmd::Step, int16_t(number(word))};
  // One number stands for both directions: "16*17" grows evenly, "-16,16*6" gets narrower and
  // higher.
  made.ys = takes(word, ',') ? int16_t(number(word)) : made.xs;
  // Must come before the `*`: in "8*24@1" the turn would be left over and lost. An `int8_t` ends
  // at 127, so half a turn is written as -128.
  if (takes(word, '@')) made.rot = int8_t(number(word));
  if (takes(word, '*')) made.frames = uint8_t(number(word));
  return made;
}

// `Command` follows from the function passed in, so frames and shapes share this code. "0/1 | 4/1"
// gives two lists of one command each. No `End` command is written; the size of a list tells where
// it ends.
template <class Command>
static std::vector<std::vector<Command>> lists(std::string_view text, Command (*command)(std::string_view)) {
  std::vector<std::vector<Command>> made;
  // An empty text gives no list at all, not one empty list. A `|` asks for another round even when
  // nothing follows it, which would give an empty last list.
  for (bool another = !text.empty(); another;) {
    std::vector<Command>& list = made.emplace_back();
    another = false;
    while (!text.empty() && !another) {
      const std::string_view word = text.substr(0, text.find(' '));
      // Takes the space along with the word. The last word has none behind it, and the minimum
      // keeps the cut within the text. Words must be parted by exactly one space: a second one
      // would make an empty word, and that becomes a command full of zeros.
      text.remove_prefix(std::min(word.size() + 1, text.size()));
      // The bar counts only as a word of its own. In "0/1|4/1" it would not part anything, and all
      // from the bar on would be lost.
      another = word == "|";
      if (!another) list.push_back(command(word));
    }
  }
  return made;
}

// Returns the first list only and ignores what follows a `|`. An empty text has no list, so `at`
// throws `std::out_of_range`.
std::vector<AffineCmd> parseShapes(std::string_view text) { return lists(text, shape).at(0); }

const SpriteTemplate* templateOf(std::string_view name) {
  // Built once, on the first call, and never changed, so the pointers handed out stay valid until
  // the program ends. The views in the templates point at the literals of the table, which live
  // just as long.
  static const std::map<std::string_view, SpriteTemplate> ALL = [] {
    std::map<std::string_view, SpriteTemplate> all;
    for (const Row& row : ROWS) {
      SpriteTemplate& made = all[row.name];
      // Members not named here take their defaults: the flags are off, `priority` is -1 and `pal`
      // stays empty, as no row has a column for it.
      made = {.name = row.name, .tag = row.tag, .w = uint8_t(row.w), .h = uint8_t(row.h), .callback = row.callback};
      made.anims = lists(row.frames, frame);
      made.affine = lists(row.shapes, shape);
      for (const char flag : row.flags) {
        if (flag == 't') made.turns = true;
        if (flag == 'b') made.blend = true;
        if (flag == 'l') made.listsFromCartridge = true;
        // Digits come before the small letters in ASCII, so "3" gives priority 3. Only one digit
        // works: of "12" the 2 would remain. A new flag must be a small letter, or it would be
        // taken for a number here.
        if (flag < 'a') made.priority = flag - '0';
      }
    }
    return all;
  }();
  constexpr std::string_view ENDING = "SpriteTemplate";
  // Callers may use the long or the short name: "gBellSpriteTemplate" and "gBell" find the same
  // row. Only the very end is cut, so "gSpriteTemplate_EnemyShadow" and "gSafariRockTemplate" stay
  // whole and stand like that in the table.
  if (name.ends_with(ENDING)) name.remove_suffix(ENDING.size());
  const auto found = ALL.find(name);
  // An unknown name gives null, which the caller has to check for.
  return found == ALL.end() ? nullptr : &found->second;
}

}  // namespace gen3
