// A row for every routine that scripts of animations call: how it is shown. Moves without a script of their own take turns with them.
#pragma once

#include <string_view>

namespace practice::gen3 {

// Pairs the name of a routine with the script that shows it. Both fields are views and own
// nothing, so the text behind them must live as long as the table; string literals do, and they
// let the whole array be a compile-time constant. The compiler doesn't look inside a row: a
// misspelt command, tag or argument still builds, and can only come to light where the row is
// read.
struct AnimRoutine {
  // `row` holds commands with "|" between them and words with spaces between. After createsprite
  // come a template or "none", a tag for the picture, the battler, a number and then the
  // arguments, which may be absent, as in WhiteHalo. After createvisualtask come the task, a
  // number and its arguments; createsoundtask goes straight from the task to its arguments.
  // SwitchOutShrinkDez, for one, is three commands: the task, the wait for its end, and the one
  // that makes the attacker visible again.
  std::string_view name, row;
};
// Order inside a row matters. Where "visible attacker" follows waitforvisualfinish, the wait keeps
// it from running while the effect is still on screen. A row that calls monbg calls clearmonbg for
// the same battler later, so that the next animation starts from the usual layers.
// SmokescreenImpact loads its graphics by a command of its own, as a visual task names no tag.
// Long rows are split into literals that the compiler joins without a gap, so the space before a
// closing quote counts: SlideDezForFocusBand ends in "attacker 0 0 1 0" only thanks to those
// spaces.
constexpr AnimRoutine ANIM_ROUTINES[] = {
    {"ThrowProjectile", "createsprite none ROCKS target 2 0 0 0 0 24 -30"},
    {"LeechSeed", "createsprite gLeechSeedSpriteTemplate MUSIC_NOTES target 2 0 0 0 24 24 -40"},
    {"MovePowderParticle", "createsprite none GOLD_STARS target 2 0 -30 60 200 12 6"},
    {"OutrageFlame", "createsprite none SMALL_EMBER target 2 0 0 40 512 -128 3"},
    {"DragonDanceOrb", "createsprite none ORBS attacker 2 0"},
    {"DizzyPunchDuck", "createsprite none GOLD_STARS target 2 0 -20 256 10"},
    {"Bite", "createsprite none SCRATCH target 2 0 -32 0 0 512 10"},
    {"LetterZ", "createsprite none MUSIC_NOTES attacker 2 0 0 3 -2"},
    {"RockTomb", "createsprite none ROCKS target 2 0 20 60 20 0"},
    {"WaterPulseRing", "createsprite none THIN_RING attacker 2 0 0 40 6"},
    {"ShakeDez", "createvisualtask AnimTask_ShakeDez 2 target 6 0 9 3"},
    {"HorizontalLunge", "createvisualtask AnimTask_HorizontalLunge 2 6 5"},
    {"UproarDistortion", "createvisualtask AnimTask_UproarDistortion 2 1"},
    {"DefenseCurlDeformDez", "createvisualtask AnimTask_DefenseCurlDeformDez 2"},
    {"HelpingHandAttackerMovement", "createvisualtask AnimTask_HelpingHandAttackerMovement 2"},
    {"FlailMovement", "createvisualtask AnimTask_FlailMovement 2 0"},
    {"SwitchOutShrinkDez", "createvisualtask AnimTask_SwitchOutShrinkDez 2|waitforvisualfinish|visible attacker"},
    {"ElectricChargingParticles", "createvisualtask AnimTask_ElectricChargingParticles 2 1 12 2 3"},
    {"SimplePaletteBlend", "createvisualtask AnimTask_SimplePaletteBlend 2 4 0 0 12 31"},
    {"SoundTask_FireBlast", "createsoundtask SoundTask_FireBlast SE_BANG SE_EFFECTIVE"},
    {"SetAttackerInvisibleWaitForSignal",
     "createvisualtask AnimTask_SetAttackerInvisibleWaitForSignal 5|waitforvisualfinish|delay 20|setarg 7 4096|delay 1"},
    {"MimicOrb", "createsprite gMimicOrbSpriteTemplate ORBS target 2 0 0"},
    {"TranslateStinger", "createsprite gLinearStingerSpriteTemplate SCRATCH target 2 0 0 0 0 24"},
    {"MissileArc", "createsprite gPinMissileSpriteTemplate SCRATCH target 2 0 0 0 0 24 -40"},
    {"HazeScrollingFog", "createvisualtask AnimTask_HazeScrollingFog 5"},
    {"MistBallFog", "createvisualtask AnimTask_MistBallFog 5"},
    {"Hail", "createvisualtask AnimTask_Hail 5"},
    // --- smoke, eyes, stars, beams, whole bodies
    {"BlackSmoke", "createsprite gBlackSmokeSpriteTemplate BLACK_SMOKE target 2 0 -10 400 0 30"},
    {"YawnCloud", "createsprite gYawnCloudSpriteTemplate PINK_CLOUD attacker 2 0"},
    {"SmokeBallEscapeCloud", "createsprite gSmokeBallEscapeCloudSpriteTemplate GRAY_SMOKE attacker 2 0 -8 8 20"},
    {"WhiteHalo", "createsprite gWhiteHaloSpriteTemplate ROUND_WHITE_HALO target 2"},
    {"TealAlert", "createsprite gTealAlertSpriteTemplate TEAL_ALERT target 2 -24 -24 16"},
    {"MeanLookEye", "createsprite gMeanLookEyeSpriteTemplate EYE target 2"},
    {"Leer", "createsprite gLeerSpriteTemplate LEER attacker 2 24 -12"},
    {"Fang", "createsprite gFangSpriteTemplate FANG_ATTACK target 2"},
    {"Spikes", "createsprite gSpikesSpriteTemplate SPIKES target 2 20 0 0 24 30"},
    {"TriAttackTriangle", "createsprite gTriAttackTriangleSpriteTemplate TRI_ATTACK_TRIANGLE attacker 2 16 0"},
    {"WeakFrustrationAngerMark", "createsprite gWeakFrustrationAngerMarkSpriteTemplate ANGER attacker 2 20 -28"},
    {"RapidSpin", "createsprite gRapidSpinSpriteTemplate RAPID_SPIN attacker 2 0 0 32 -32 40 -2"},
    {"SmokescreenImpact", "loadspritegfx TAG_SMOKESCREEN|createvisualtask AnimTask_SmokescreenImpact 8|waitanimation"},
    {"WishStar", "createsprite gWishStarSpriteTemplate GOLD_STARS attacker 2"},
    {"GreenStar", "createsprite gGreenStarSpriteTemplate GREEN_STAR attacker 2 30 512"},
    {"FlatterConfetti", "createsprite gFlatterConfettiSpriteTemplate CONFETTI target 2 0"},
    {"ReversalOrb", "createsprite gReversalOrbSpriteTemplate BLUE_ORB attacker 2 26 0"},
    {"SweetScentPetal", "createsprite gSweetScentPetalSpriteTemplate PINK_PETAL attacker 2 100 0"},
    {"SwallowBlueOrb", "createsprite gSwallowBlueOrbSpriteTemplate BLUE_ORB attacker 2 0 -8"},
    {"PainSplitProjectile", "createsprite gPainSplitProjectileSpriteTemplate PAIN_SPLIT attacker 2 -8 -42 0"},
    {"MorningSunLightBeam", "createvisualtask AnimTask_MorningSunLightBeam 5"},
    {"DoomDesireLightBeam", "createvisualtask AnimTask_DoomDesireLightBeam 5"},
    {"FacadeSweatDrop", "createsprite gFacadeSweatDropSpriteTemplate SWEAT_DROP attacker 2"},
    {"BatonPassKivball", "createsprite gBatonPassKivballSpriteTemplate KIVBALL attacker 2|waitforvisualfinish|visible attacker"},
    {"StockpileDeformDez", "createvisualtask AnimTask_StockpileDeformDez 5"},
    {"SpitUpDeformDez", "createvisualtask AnimTask_SpitUpDeformDez 5"},
    {"SwallowDeformDez", "createvisualtask AnimTask_SwallowDeformDez 5"},
    {"StrongFrustrationGrowAndShrink", "createvisualtask AnimTask_StrongFrustrationGrowAndShrink 5"},
    {"DeepInhale", "createvisualtask AnimTask_DeepInhale 2 0"},
    {"TormentAttacker", "createvisualtask AnimTask_TormentAttacker 5"},
    {"SquishAndSweatDroplets", "createvisualtask AnimTask_SquishAndSweatDroplets 2 0 2"},
    {"FacadeColorBlend", "createvisualtask AnimTask_FacadeColorBlend 2 0 48"},
    {"RockDezBackAndForth", "createvisualtask AnimTask_RockDezBackAndForth 5 0 2 1"},
    {"PainSplitMovement", "createvisualtask AnimTask_PainSplitMovement 2 1 1"},
    {"SlideDezForFocusBand",
     "createvisualtask AnimTask_SlideDezForFocusBand 5 20 512 0 1 1 0 2|waitforvisualfinish|createvisualtask AnimTask_ShakeDez 2 attacker "
     "0 0 "
     "1 0"},
    {"TransformDez", "createvisualtask AnimTask_TransformDez 2 0"},
    {"WeatherFormGfxChange", "createvisualtask AnimTask_WeatherFormGfxChange 2"},
    {"RolePlaySilhouette", "createvisualtask AnimTask_RolePlaySilhouette 2"},
    {"RapinSpinDezElevation",
     "monbg attacker|createvisualtask AnimTask_RapinSpinDezElevation 2 0 2 0|waitforvisualfinish|createvisualtask "
     "AnimTask_RapinSpinDezElevation 2 0 3 1|waitforvisualfinish|clearmonbg attacker"},
    {"AcidArmor", "monbg attacker|createvisualtask AnimTask_AcidArmor 5 0|waitforvisualfinish|clearmonbg attacker|blendoff"},
    {"IsTargetPlayerSide", "createvisualtask AnimTask_IsTargetPlayerSide 2"},
    {"IsHealingMove", "createvisualtask AnimTask_IsHealingMove 2"},
    {"IsDezInvisible", "createvisualtask AnimTask_IsDezInvisible 2"},
};

}  // namespace practice::gen3
