// Battle animations of moves. A few scripts use every command there is; all other moves share one for their type. Sheets hold generation
// 1's figures twice as large, in two frames; a picture of palette places goes with each.
#include "practice/brush.hpp"
#include "practice/doll.hpp"
#include "practice/gen3/anim_routines.hpp"
#include "practice/gen3/anim_sheets.hpp"
#include "practice/gen3/new_creatures.hpp"
#include "practice/gen3/pictures.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

// The words after the op are matched to `fields` one by one. Words may be missing at the end, and
// their fields then stay unset; surplus words are dropped unless the last field is "args".
struct Command {
  std::string_view op, fields;  // "args": all remaining operands
};
// Commands without operands, such as "end", "return" or "waitforvisualfinish", need no entry:
// rowsOf writes a row with the op alone for a word it doesn't find here. An op with operands must
// be listed, or its operands are lost without a message.
constexpr Command COMMANDS[] = {{"loadspritegfx", "tag"},
                                {"unloadspritegfx", "tag"},
                                {"createsprite", "template tag animBattler subpriority args"},
                                {"createvisualtask", "task priority args"},
                                {"createsoundtask", "task args"},
                                {"delay", "frames"},
                                {"playse", "se"},
                                {"playsewithpan", "se pan"},
                                {"setpan", "pan"},
                                {"loopsewithpan", "se pan wait times"},
                                {"waitplaysewithpan", "se pan wait"},
                                {"panse", "se pan targetPan step wait"},
                                {"panse_adjustnone", "se pan targetPan step wait"},
                                {"panse_adjustall", "se pan targetPan step wait"},
                                {"monbg", "battler"},
                                {"clearmonbg", "battler"},
                                {"monbg_static", "battler"},
                                {"clearmonbg_static", "battler"},
                                {"splitbgprio", "battler"},
                                {"splitbgprio_foes", "battler"},
                                {"setalpha", "eva evb"},
                                {"call", "label"},
                                {"goto", "label"},
                                {"setarg", "argId value"},
                                {"choosetwoturnanim", "label1 label2"},
                                {"jumpifmoveturn", "turn label"},
                                {"jumpargeq", "argId value label"},
                                {"jumpifcontest", "label"},
                                {"fadetobg", "bg"},
                                {"fadetobgfromset", "bg1 bg2"},
                                {"changebg", "bg"},
                                {"invisible", "battler"},
                                {"visible", "battler"}};

struct Play {
  std::string_view name, rows;  // rows parted by "|"; a `call` comes back
};
// The closing part for moves without a script of their own. Each "%" becomes the sheet that rowsOf
// is given, here the one for the type of the move. It finishes with "end", so nothing can follow
// it.
constexpr std::string_view HIT =
    "loadspritegfx %|monbg target|setalpha 12 8|createvisualtask AnimTask_ShakeDez 2 target 3 0 6 1|playsewithpan SE_EFFECTIVE 63|"
    "createsprite gBasicHitSplatSpriteTemplate % target 2 0 0 1 2|waitforvisualfinish|clearmonbg target|blendoff|end";

// A name must equal the id of a move, since that is how writeBattleAnimations finds the script; a
// move listed here gets no generated one. The labels they call or jump to stand in
// ANIMATION_LABELS. A script that uses a sheet through a label relies on whoever loads it: "EMBER"
// loads SMALL_EMBER before it calls COALS, because COALS doesn't load it.
constexpr Play MOVES[] = {
    {"TACKLE", "createvisualtask AnimTask_HorizontalLunge 2 4 5|delay 5|call STRIKE|end"},
    {"POUND",
     "loadspritegfx HANDS_AND_FEET|createsprite gFistFootSpriteTemplate HANDS_AND_FEET target 3 0 0 10 1 0|delay 5|call STRIKE|end"},
    {"HEADBUTT",
     "createvisualtask AnimTask_BowDez 2 0|waitforvisualfinish|delay 2|createvisualtask AnimTask_BowDez 2 1|delay 2|call STRIKE|"
     "createvisualtask AnimTask_BowDez 2 2|waitforvisualfinish|end"},
    {"CUT",
     "loadspritegfx CUT|playsewithpan SE_M_CUT 63|createsprite gCuttingSliceSpriteTemplate CUT target 2 40 -32 0|delay 5|"
     "createvisualtask AnimTask_ShakeDez 2 target 3 0 8 1|waitforvisualfinish|end"},
    {"GROWL",
     "loadspritegfx NOISE_LINE|createsoundtask SoundTask_PlayDoubleCry 0 255|call ROAR|call ROAR|"
     "createvisualtask AnimTask_ShakeDez2 2 1 1 0 9 1|waitforvisualfinish|waitsound|end"},
    {"SAND_ATTACK",
     "loadspritegfx MUD_SAND|playsewithpan SE_M_RAZOR_WIND2 -64|createvisualtask AnimTask_HorizontalLunge 2 4 3|call SAND|call SAND|call "
     "SAND|"
     "waitforvisualfinish|end"},
    {"EMBER", "loadspritegfx SMALL_EMBER|loopsewithpan SE_M_FLAME_WHEEL -64 4 3|call COALS|waitforvisualfinish|call BURN|end"},
    {"FLAMETHROWER",
     "loadspritegfx SMALL_EMBER|createvisualtask AnimTask_ShakeDez2 2 0 1 0 30 1|call COALS|call COALS|call COALS|call COALS|call "
     "BURN|end"},
    {"WATER_GUN",
     "loadspritegfx WATER_ORB|playsewithpan SE_PUDDLE -64|createsprite @ThrowProjectile WATER_ORB attacker 2 20 0 0 0 24 -24|"
     "waitforvisualfinish|call SPLASH|end"},
    {"BUBBLEBEAM", "loadspritegfx BUBBLE|loopsewithpan SE_PUDDLE -64 8 3|call BUBBLES|call BUBBLES|waitforvisualfinish|call SPLASH|end"},
    {"RAZOR_LEAF",
     "loadspritegfx LEAF|loadspritegfx RAZOR_LEAF|call LEAVES|call LEAVES|delay 40|playsewithpan SE_M_RAZOR_WIND2 -64|"
     "createsprite @ThrowProjectile RAZOR_LEAF attacker 2 20 -10 0 8 16 -8|delay 3|"
     "createsprite @ThrowProjectile RAZOR_LEAF attacker 2 20 -10 0 -8 16 8|waitforvisualfinish|call STRIKE|end"},
    {"LEECH_SEED",
     "loadspritegfx SEED|playsewithpan SE_M_RAZOR_WIND2 -64|createsprite gLeechSeedSpriteTemplate SEED attacker 2 15 0 0 24 35 -32|delay 8|"
     "createsprite gLeechSeedSpriteTemplate SEED attacker 2 15 0 -16 24 35 -40|delay 8|"
     "createsprite gLeechSeedSpriteTemplate SEED attacker 2 15 0 16 24 35 -37|waitforvisualfinish|end"},
    {"ABSORB", "call STRIKE|loadspritegfx ORBS|call SIPS|call SIPS|waitforvisualfinish|end"},
    {"THUNDERSHOCK",
     "loadspritegfx SPARK|createvisualtask AnimTask_BlendBattleAnimPal 2 1 0 0 8 0|waitforvisualfinish|playsewithpan SE_BANG 63|"
     "createvisualtask AnimTask_ElectricBolt 5 0 -44 0|delay 9|createvisualtask AnimTask_ShakeDez 2 target 2 0 10 1|waitforvisualfinish|"
     "createvisualtask AnimTask_BlendBattleAnimPal 2 1 0 8 0 0|waitforvisualfinish|end"},
    {"THUNDERBOLT",
     "loadspritegfx LIGHTNING|loadspritegfx SPARK|createvisualtask AnimTask_InvertScreenColor 2 256 256 256|playsewithpan SE_BANG 63|"
     "createsprite gLightningSpriteTemplate LIGHTNING target 2 16 -36|delay 5|createsprite gLightningSpriteTemplate LIGHTNING target 2 -16 "
     "-20|"
     "delay 5|createvisualtask AnimTask_InvertScreenColor 2 256 256 256|call SPARKS|call SPARKS|waitforvisualfinish|end"},
    {"ICE_BEAM",
     "loadspritegfx ICE_CRYSTALS|playsewithpan SE_M_BLIZZARD2 -64|call COLD|call COLD|call COLD|"
     "createvisualtask AnimTask_BlendBattleAnimPal 2 4 1 0 10 32384|waitforvisualfinish|call CRYSTALS|"
     "createvisualtask AnimTask_BlendBattleAnimPal 2 4 1 10 0 32384|waitforvisualfinish|end"},
    {"GUST",
     "loadspritegfx GUST|loopsewithpan SE_M_RAZOR_WIND2 63 12 4|createsprite gEllipticalGustSpriteTemplate GUST target 2 0 -16|delay 20|"
     "createvisualtask AnimTask_ShakeDez 2 target 3 0 20 1|waitforvisualfinish|call STRIKE|end"},
    {"SLEEP_POWDER", "loadspritegfx SLEEP_POWDER|loopsewithpan SE_SELECT 63 10 6|call DROWSY|call DROWSY|waitforvisualfinish|end"},
    {"CONFUSION",
     "createvisualtask AnimTask_BlendBattleAnimPal 2 1 1 0 8 31775|createvisualtask AnimTask_SwayDez 2 0 6 2560 12 1|waitforvisualfinish|"
     "createvisualtask AnimTask_BlendBattleAnimPal 2 1 1 8 0 31775|waitforvisualfinish|end"},
    {"HARDEN", "playsewithpan SE_M_REFLECT -64|createvisualtask AnimTask_MetallicShine 5 0 0 0|waitforvisualfinish|end"},
    {"EARTHQUAKE",
     "loopsewithpan SE_BANG 0 10 5|createvisualtask AnimTask_HorizontalShake 5 5 10 30|"
     "createvisualtask AnimTask_ShakeDez2 2 1 2 0 40 1|waitforvisualfinish|end"},
    {"SING",
     "loadspritegfx MUSIC_NOTES|loopsewithpan SE_SELECT -64 8 3|call NOTES|call NOTES|panse SE_SELECT -64 63 8 1|waitsound|"
     "createsoundtask SoundTask_PlayCryHighPitch attacker|waitsound|unloadspritegfx MUSIC_NOTES|end"},
    {"FLY", "choosetwoturnanim FLY_UP FLY_DOWN"},
    {"BOUNCE", "choosetwoturnanim BOUNCE_UP BOUNCE_DOWN"},
    {"DIG", "choosetwoturnanim DIG_DOWN DIG_UP"},
    {"DIVE", "choosetwoturnanim DIVE_DOWN DIVE_UP"},
    {"DOUBLE_KICK", "jumpifmoveturn 1 SECOND_KICK|setpan -64|goto SECOND_KICK"},
    {"ROLLOUT", "createvisualtask AnimTask_GetRolloutCounter 2 0|jumpargeq 0 1 SECOND_KICK|setarg 7 0|jumpargeq 7 0 SECOND_KICK|end"},
    {"PSYCHIC_M",
     "fadetobg NIGHT|waitbgfadeout|createvisualtask AnimTask_SetPsychicBackground 5|waitbgfadein|splitbgprio target|"
     "createsprite gThinRingExpandingSpriteTemplate THIN_RING target 2 0 0|waitanimation|restorebg|waitbgfadein|end"},
    {"QUICK_ATTACK", "fadetobgfromset LINES NIGHT|waitbgfadein|invisible attacker|delay 8|visible attacker|restorebg|waitbgfadein|end"},
    {"HYPER_BEAM",
     "changebg LINES|playse SE_BANG|waitplaysewithpan SE_EFFECTIVE 63 20|splitbgprio_all|delay 30|stopsound|restorebg|waitbgfadein|end"},
    {"SURF",
     "splitbgprio_foes target|monbg_static attacker|createvisualtask AnimTask_CreateSurfWave 2 0|waitforvisualfinish|clearmonbg_static "
     "attacker|"
     "panse_adjustnone SE_PUDDLE -64 63 4 0|panse_adjustall SE_PUDDLE 63 -64 4 0|end"},
    {"FLASH", "jumpifcontest SECOND_KICK|createvisualtask AnimTask_Flash 2 1 2 2 32767|waitforvisualfinish|end"},
};
// Labels that finish with "return" are made to be called, such as STRIKE or SAND. Those that
// finish with "end", or go on to SECOND_KICK, close the whole script and are reached by a jump or
// by "choosetwoturnanim". Mixing the two would cut a script short or return from where nothing was
// called. Some load their own sheet, like STRIKE and SPLASH; others, like SAND or LEAVES, need it
// loaded before.
constexpr Play ANIMATION_LABELS[] = {
    {"STRIKE",
     "loadspritegfx IMPACT|playsewithpan SE_M_HEADBUTT 63|createvisualtask AnimTask_ShakeDez 2 target 3 0 6 1|"
     "createsprite gBasicHitSplatSpriteTemplate IMPACT target 2 0 0 1 2|waitforvisualfinish|return"},
    {"ROAR",
     "createsprite gRoarNoiseLineSpriteTemplate NOISE_LINE attacker 2 24 -8 0|createsprite gRoarNoiseLineSpriteTemplate NOISE_LINE "
     "attacker 2 24 8 1|createsprite gRoarNoiseLineSpriteTemplate NOISE_LINE attacker 2 28 0 2|delay 15|return"},
    {"SAND",
     "createsprite gSandAttackDirtSpriteTemplate MUD_SAND attacker 2 15 15 20 0 0|createsprite gSandAttackDirtSpriteTemplate MUD_SAND "
     "attacker 2 15 15 20 10 10|createsprite gSandAttackDirtSpriteTemplate MUD_SAND attacker 2 15 15 20 -10 -10|delay 3|return"},
    {"COALS",
     "createsprite gEmberSpriteTemplate SMALL_EMBER attacker 2 20 0 -12 8 20 1|delay 3|createsprite gEmberSpriteTemplate SMALL_EMBER "
     "attacker 2 20 0 0 0 20 1|delay 3|createsprite gEmberSpriteTemplate SMALL_EMBER attacker 2 20 0 12 8 20 1|delay 3|return"},
    {"BURN",
     "playsewithpan SE_M_FLAME_WHEEL 63|createvisualtask AnimTask_ShakeDez 2 target 2 0 10 1|"
     "createsprite gEmberFlareSpriteTemplate SMALL_EMBER target 2 -16 8 18 16 0 -1|delay 4|"
     "createsprite gEmberFlareSpriteTemplate SMALL_EMBER target 2 0 12 18 16 0 -1|delay 4|"
     "createsprite gEmberFlareSpriteTemplate SMALL_EMBER target 2 16 8 18 16 0 -1|waitforvisualfinish|return"},
    {"SPLASH",
     "loadspritegfx WATER_IMPACT|playsewithpan SE_PUDDLE 63|createvisualtask AnimTask_ShakeDez 2 target 3 0 6 1|"
     "createsprite gWaterHitSplatSpriteTemplate WATER_IMPACT target 2 0 0 1 1|waitforvisualfinish|return"},
    {"BUBBLES",
     "createsprite gWaterBubbleProjectileSpriteTemplate BUBBLE attacker 2 18 0 15 -15 10 128 50|delay 6|"
     "createsprite gWaterBubbleProjectileSpriteTemplate BUBBLE attacker 2 18 0 35 37 40 128 50|delay 6|"
     "createsprite gWaterBubbleProjectileSpriteTemplate BUBBLE attacker 2 18 0 10 -37 30 128 50|delay 6|return"},
    {"LEAVES",
     "createsprite gRazorLeafParticleSpriteTemplate LEAF attacker 2 -3 -2 10|delay 2|createsprite gRazorLeafParticleSpriteTemplate LEAF "
     "attacker 2 -1 -1 15|delay 2|createsprite gRazorLeafParticleSpriteTemplate LEAF attacker 2 4 -4 7|delay 2|"
     "createsprite gRazorLeafParticleSpriteTemplate LEAF attacker 2 3 -3 11|delay 2|return"},
    {"SIPS",
     "playsewithpan SE_M_HEAL_BELL 63|createsprite gAbsorptionOrbSpriteTemplate ORBS target 3 0 5 8 26|delay 4|"
     "createsprite gAbsorptionOrbSpriteTemplate ORBS target 3 10 -5 -8 26|delay 4|"
     "createsprite gAbsorptionOrbSpriteTemplate ORBS target 3 -10 20 20 39|delay 4|return"},
    {"SPARKS",
     "createsprite gSparkElectricitySpriteTemplate SPARK target 4 32 24 190 12 1 1 0|createsprite gSparkElectricitySpriteTemplate SPARK "
     "target 4 32 24 22 12 1 1 0|createsprite gSparkElectricitySpriteTemplate SPARK target 4 32 24 121 13 1 1 0|delay 8|return"},
    {"COLD",
     "createsprite gIceBeamOuterCrystalSpriteTemplate ICE_CRYSTALS attacker 2 20 12 0 12 20|createsprite "
     "gIceBeamOuterCrystalSpriteTemplate ICE_CRYSTALS attacker 2 20 -12 0 -12 20|delay 1|createsprite "
     "gIceBeamInnerCrystalSpriteTemplate@IceBeamParticle "
     "ICE_CRYSTALS attacker 2 20 0 0 0 11|delay 3|return"},
    {"CRYSTALS",
     "createsprite gIceCrystalHitLargeSpriteTemplate ICE_CRYSTALS target 2 -10 -10 0|delay 4|createsprite "
     "gIceCrystalHitLargeSpriteTemplate "
     "ICE_CRYSTALS target 2 10 20 0|delay 4|createsprite gIceCrystalHitLargeSpriteTemplate ICE_CRYSTALS target 2 -5 10 0|delay 4|return"},
    {"DROWSY",
     "createsprite gSleepPowderParticleSpriteTemplate SLEEP_POWDER target 2 -30 -22 117 80 5 1|delay 10|"
     "createsprite gSleepPowderParticleSpriteTemplate SLEEP_POWDER target 2 10 -22 117 80 -5 1|delay 10|"
     "createsprite gSleepPowderParticleSpriteTemplate SLEEP_POWDER target 2 -15 -22 117 112 7 2|delay 10|return"},
    {"NOTES",
     "createsprite gWavyMusicNotesSpriteTemplate MUSIC_NOTES attacker 2 0 0 8|delay 6|createsprite gWavyMusicNotesSpriteTemplate "
     "MUSIC_NOTES attacker 2 1 1 8|delay 6|return"},
    {"GRIT",
     "createsprite gFlyingSandCrescentSpriteTemplate FLYING_DIRT attacker 40 10 2304 96 0|createsprite gFlyingSandCrescentSpriteTemplate "
     "FLYING_DIRT attacker 40 70 2304 96 0|delay 8|return"},
    // A creature that flies up or digs in stays hidden until the second turn.
    {"FLY_UP",
     "loadspritegfx ROUND_SHADOW|playsewithpan SE_FLEE -64|createsprite gFlyBallUpSpriteTemplate ROUND_SHADOW attacker 2 0 0 13 336|"
     "waitforvisualfinish|invisible attacker|end"},
    {"FLY_DOWN",
     "loadspritegfx ROUND_SHADOW|playsewithpan SE_FLEE -64|createsprite gFlyBallAttackSpriteTemplate ROUND_SHADOW attacker 2 20|"
     "waitforvisualfinish|visible attacker|goto SECOND_KICK"},
    {"BOUNCE_UP",
     "loadspritegfx ROUND_SHADOW|playsewithpan SE_FLEE -64|createsprite gBounceBallShrinkSpriteTemplate ROUND_SHADOW attacker 2 0 0|"
     "waitforvisualfinish|invisible attacker|end"},
    {"BOUNCE_DOWN",
     "loadspritegfx ROUND_SHADOW|playsewithpan SE_FLEE -64|createsprite gBounceBallLandSpriteTemplate ROUND_SHADOW target 3|"
     "waitforvisualfinish|visible attacker|goto SECOND_KICK"},
    {"DIG_DOWN",
     "loadspritegfx MUD_SAND|playsewithpan SE_M_RAZOR_WIND2 -64|createvisualtask AnimTask_DigDownMovement 2 0|call SAND|call SAND|"
     "waitforvisualfinish|createvisualtask AnimTask_DigDownMovement 2 1|waitforvisualfinish|invisible attacker|end"},
    {"DIG_UP",
     "createvisualtask AnimTask_DigUpMovement 2 0|waitforvisualfinish|visible attacker|createvisualtask AnimTask_DigUpMovement 2 1|"
     "waitforvisualfinish|goto SECOND_KICK"},
    {"DIVE_DOWN",
     "loadspritegfx ROUND_SHADOW|loadspritegfx SPLASH|playsewithpan SE_PUDDLE -64|createsprite gDiveBallSpriteTemplate ROUND_SHADOW "
     "attacker "
     "2 0 0 13 336|waitforvisualfinish|invisible attacker|end"},
    {"DIVE_UP",
     "loadspritegfx SPLASH|playsewithpan SE_PUDDLE 63|createsprite gDiveWaterSplashSpriteTemplate SPLASH target 3 1|waitforvisualfinish|"
     "visible attacker|goto SECOND_KICK"},
    {"SECOND_KICK", "loadspritegfx IMPACT|createsprite gBasicHitSplatSpriteTemplate IMPACT target 2 0 0 1 2|waitforvisualfinish|end"},
};
// Animations that a battle starts by itself, in the order by which it knows them.
constexpr std::string_view GENERAL[] = {"STATS_CHANGE",        "SUBSTITUTE_FADE", "SNATCH_MOVE",        "RAIN_CONTINUES",   "SUN_CONTINUES",
                                        "SANDSTORM_CONTINUES", "HAIL_CONTINUES",  "LEECH_SEED_DRAIN",   "ITEM_STEAL",       "ITEM_KNOCKOFF",
                                        "FOCUS_PUNCH_SETUP",   "FOCUS_BAND",      "WISH_HEAL",          "INGRAIN_HEAL",     "TURN_TRAP",
                                        "FUTURE_SIGHT_HIT",    "DOOM_DESIRE_HIT", "WEATHERFORM_CHANGE", "SMOKEBALL_ESCAPE", "SCOPE_REVEAL",
                                        "BAIT_THROW",          "ROCK_THROW",      "KIVBLOCK_THROW",     "SAFARI_REACTION",  "DEZ_SCARED",
                                        "GHOST_GET_OUT"},
                           SPECIAL[] = {"SWITCH_OUT_PLAYER_DEZ", "SWITCH_OUT_OPPONENT_DEZ", "SUBSTITUTE_TO_DEZ", "DEZ_TO_SUBSTITUTE",
                                        "LVL_UP"},
                           STATUS[] = {"STATUS_PSN", "STATUS_CONFUSION", "STATUS_BRN",    "STATUS_INFATUATION", "STATUS_SLP",
                                       "STATUS_PRZ", "STATUS_FRZ",       "STATUS_CURSED", "STATUS_NIGHTMARE"};

// Those of them that show more than a star.
constexpr Play OCCASIONS[] = {
    {"STATS_CHANGE", "createvisualtask AnimTask_StatsChange 5"},
    {"SWITCH_OUT_PLAYER_DEZ", "createvisualtask AnimTask_SwitchOutBallEffect 2|delay 10|createvisualtask AnimTask_SwitchOutShrinkDez 2"},
    {"SWITCH_OUT_OPPONENT_DEZ", "createvisualtask AnimTask_SwitchOutBallEffect 2|delay 10|createvisualtask AnimTask_SwitchOutShrinkDez 2"},
    {"SUBSTITUTE_TO_DEZ", "createvisualtask AnimTask_SwapDezSpriteToFromSubstitute 2 1"},
    {"DEZ_TO_SUBSTITUTE", "createvisualtask AnimTask_SwapDezSpriteToFromSubstitute 2 0"},
    {"SUBSTITUTE_FADE", "createvisualtask AnimTask_SubstituteFadeToInvisible 5"},
    {"LVL_UP", "createvisualtask AnimTask_FlashHealthboxOnLevelUp 10 0 0"},
    {"WEATHERFORM_CHANGE", "createvisualtask AnimTask_TransformDez 2 1"},
    {"SCOPE_REVEAL", "createvisualtask AnimTask_TransformDez 2 255"},
    {"HAIL_CONTINUES", "loadspritegfx HAIL|createvisualtask AnimTask_Hail 5"},
    {"RAIN_CONTINUES",
     "loadspritegfx RAIN_DROPS|createvisualtask AnimTask_CreateRaindrops 2 0 3 60|createvisualtask "
     "AnimTask_CreateRaindrops 2 0 3 60|delay 50"},
    {"SUN_CONTINUES", "call SHOW_Sunlight"},
    {"SANDSTORM_CONTINUES", "loadspritegfx FLYING_DIRT|call GRIT|call GRIT|call GRIT"},
    {"SNATCH_MOVE", "call SHOW_SnatchOpposingDezMove"},
    {"LEECH_SEED_DRAIN", "createvisualtask AnimTask_GetBattlersFromArg 2|loadspritegfx ORBS|call SIPS|call SIPS"},
    {"ITEM_STEAL", "call SHOW_ItemSteal"},
    {"ITEM_KNOCKOFF", "call SHOW_KnockOffItem"},
    {"FOCUS_PUNCH_SETUP", "call SHOW_EndureEnergy"},
    {"FOCUS_BAND", "call SHOW_SlideDezForFocusBand"},
    {"WISH_HEAL", "call SHOW_GrantingStars"},
    {"INGRAIN_HEAL", "call SHOW_IngrainOrb"},
    {"TURN_TRAP", "call SHOW_ConstrictBinding"},
    {"FUTURE_SIGHT_HIT", "call SHOW_ExtrasensoryDistortion|call SHOW_ShakeDez"},
    {"DOOM_DESIRE_HIT", "call SHOW_DoomDesireLightBeam|call SHOW_ShakeDez"},
    {"SMOKEBALL_ESCAPE", "call SHOW_SmokeBallEscapeCloud"},
    {"BAIT_THROW", "call SHOW_SpriteCB_SafariBaitOrRock_Init"},
    {"KIVBLOCK_THROW", "call SHOW_SpriteCB_SafariBaitOrRock_Init"},
    {"ROCK_THROW", "call SHOW_SpriteCB_SafariBaitOrRock_Init"},
    {"SAFARI_REACTION", "createvisualtask AnimTask_SafariGetReaction 2|call SHOW_ShakeDezInPlace"},
    {"DEZ_SCARED", "call SHOW_ShakeDezInPlace"},
    {"GHOST_GET_OUT", "call SHOW_GhostGetOut"},
    {"STATUS_PSN", "call SHOW_BubbleEffect"},
    {"STATUS_CONFUSION", "call SHOW_ConfusionDuck"},
    {"STATUS_BRN", "call SHOW_BurnFlame"},
    {"STATUS_INFATUATION", "call SHOW_MagentaHeart"},
    {"STATUS_SLP", "call SHOW_SleepLetterZ"},
    {"STATUS_PRZ", "call SHOW_Electricity|call SHOW_ElectricPuff"},
    {"STATUS_FRZ", "call SHOW_FrozenIceCube"},
    {"STATUS_CURSED", "call SHOW_GhostStatusSprite"},
    {"STATUS_NIGHTMARE", "call SHOW_Devil"},
};

// A sheet names its figure by a letter, and the letter leads to two drawings that take turns from
// frame to frame. Tiles count along rows of 16, so tile 34 lies in column 2 of row 2.
struct SheetFigure {  // what sheets are made of
  char name;
  std::string_view from = {};  // none: a ball
  int first = 0, second = 0;   // tiles of its two drawings; from 64 on they are small
};
// Letters must be unique, since the first match is taken. Each `from` must be a name among the
// pictures that writeBattleAnimations collects, because it is looked up there with `at`, which
// throws for an unknown one. A figure may mix sizes: 'b' has a large drawing first and a small one
// second.
constexpr SheetFigure FIGURES[] = {
    {'i', "battle/anim0", 14, 12}, {'f', "battle/anim0", 32, 34}, {'b', "battle/anim0", 36, 77},
    {'w', "battle/anim0", 38, 64}, {'z', "battle/anim0", 40, 42}, {'r', "battle/anim0", 44, 70},
    {'c', "battle/anim0", 46, 74}, {'n', "battle/anim0", 66, 71}, {'s', "battle/anim0", 12, 74},
    {'g', "battle/anim1", 0, 0},   {'t', "battle/anim1", 2, 66},  {'h', "battle/anim1", 8, 10},
    {'x', "battle/anim1", 12, 14}, {'p', "battle/anim1", 36, 38}, {'u', "battle/anim0", 36, 36},
    {'l', "battle/anim1", 44, 64}, {'m', "battle/anim0", 69, 70}, {'o'},
};
// Indexed by the number of the type; the remainder in writeBattleAnimations keeps that number
// within the list. The entries go into scripts as tags of sheets, so they must be spelled as in
// ANIM_SHEETS.
constexpr std::string_view OF_TYPE[] = {"IMPACT", "HANDS_AND_FEET", "GUST",      "POISON_BUBBLE", "MUD_SAND",    "ROCKS",
                                        "STRING", "ORBS",           "SCRATCH",   "IMPACT",        "SMALL_EMBER", "WATER_IMPACT",
                                        "LEAF",   "SPARK",          "THIN_RING", "ICE_CRYSTALS",  "SMALL_EMBER", "SCRATCH"};

// How far battlers stretch and sink in moves that say no more about it: the change in each frame, and the number of frames.
constexpr struct {
  std::string_view name;
  int wide, high, frames;
} BATTLER_SHAPES[] = {{"sAffineAnim_MeditateStretchAttacker", -8, 10, 16}, {"sAffineAnims_Torment", -12, 8, 4},
                      {"sDeepInhaleAffineAnimCmds", -3, -2, 30},           {"sFacadeSquishAffineAnimCmds", -8, 10, 10},
                      {"sSlackOffSquishAffineAnimCmds", -6, 8, 16},        {"sSmellingSaltsSquishAffineAnimCmds", 10, -8, 8},
                      {"sSpitUpDeformDezAffineAnimCmds", 8, -6, 12},       {"sStockpileDeformDezAffineAnimCmds", -8, -4, 10},
                      {"sSwallowDeformDezAffineAnimCmds", 6, -8, 12},      {"sStrongFrustrationAffineAnimCmds", -10, -10, 8}};
// Each list goes one way and then the same way back, so the battler ends in the shape it began
// with: -8 a frame for 16 frames is -128 in all, and the second step adds 128 again.
Ref<Table> battlerShapes() {
  auto all = table();
  for (const auto& [name, wide, high, frames] : BATTLER_SHAPES) {
    auto step = [&](int way) {
      return table({{"op", "frame"}, {"xScale", way * wide}, {"yScale", way * high}, {"rotation", 0}, {"duration", frames}});
    };
    all->set(name, list({step(1), step(-1), table({{"op", "end"}})}));
  }
  return all;
}

// The routine of a particle follows from its template.
Value routineFor(const std::string& look) {
  // The blanks on both sides make sure that the whole word matches; without them, a template would
  // also be found inside a longer name. The first row that has it decides, and without a match the
  // result is an empty value.
  for (const AnimRoutine& one : ANIM_ROUTINES)
    if (one.row.find(" " + look + " ") != one.row.npos) return one.name;
  return {};
}

// Turns a script from text into a list of rows. Rows are split at "|" and words at blanks, and
// COMMANDS names the operands. `sheet` replaces each "%", and `routine`, if given, becomes the
// callback of the sprites in place of the one that routineFor finds.
Value rowsOf(std::string_view text, std::string_view sheet = {}, std::string_view routine = {}) {
  auto rows = list();
  for (const std::string& line : split(text, '|')) {
    std::vector<std::string> words = split(line, ' ');
    auto row = table({{"op", words[0]}});
    const Command* command = std::ranges::find(COMMANDS, words[0], &Command::op);
    // An op that isn't in the list gets no fields, so the loop below adds nothing to its row.
    const std::vector<std::string> fields = command == std::end(COMMANDS) ? std::vector<std::string>() : split(command->fields, ' ');
    auto valueOf = [&](const std::string& word) -> Value {
      if (word == "%") return sheet;
      // "#" and a tag stand for the number of that sheet: 10000 plus its place in ANIM_SHEETS.
      // addTemplates counts in the same way, and the two must agree.
      if (word[0] == '#') return 10000 + int(std::ranges::find(ANIM_SHEETS, word.substr(1), &AnimSheet::tag) - ANIM_SHEETS);
      // A word made up of digits and minus signs becomes a number, as "-64" does; all others stay
      // text, as "SE_M_CUT" does.
      return word.find_first_not_of("-0123456789") == std::string::npos ? Value(std::stoi(word)) : Value(word);
    };
    // For example, "createsprite gCuttingSliceSpriteTemplate CUT target 2 40 -32 0" sets template,
    // tag, animBattler and subpriority from its first four operands and leaves 40, -32 and 0 for
    // "args".
    for (size_t i = 0; i < fields.size() && i + 1 < words.size(); ++i) {
      if (fields[i] != "args") {
        row->set(std::string_view(fields[i]), valueOf(words[i + 1]));
        continue;
      }
      // "args" takes all words that are left, which is why it stands last among the fields. A row
      // with no words left for it gets no "args" at all, rather than an empty list.
      auto args = list();
      for (size_t n = i + 1; n < words.size(); ++n) args->append(valueOf(words[n]));
      row->set("args", args);
    }
    // Or the row names it:"gSomeTemplate@ThrowProjectile", and "@ThrowProjectile" for a sheet that has none.
    if (const size_t at = words.size() > 1 ? words[1].find('@') : words[0].npos; at != words[0].npos) {
      // Replaces the template that the loop has set with the "@" still in it. For
      // "@ThrowProjectile" the template becomes an empty text.
      row->set("template", words[1].substr(0, at));
      row->set("callback", words[1].substr(at + 1));
    } else if (words[0] == "createsprite") {
      row->set("callback", routine.empty() ? routineFor(words[1]) : Value(routine));
    }
    rows->append(row);
  }
  return rows;
}

// A script that shows a single routine; a `call` comes back.
Value shown(const AnimRoutine& one) {
  std::string rows(one.row);
  // A sprite needs its sheet first; the tag is the third word of the row, after the op and the
  // template.
  if (rows.starts_with("createsprite")) rows = "loadspritegfx " + split(one.row, ' ')[2] + "|" + rows;
  constexpr std::string_view TASK = "_noGfx_";  // marks a row for a particle that runs a task
  const bool isTask = one.name.starts_with(TASK);
  // The routine's own name, without the mark, is passed on as the callback, so no search by
  // template is needed. Both waits stand before "return", so the caller goes on when the effect
  // and its sound are over.
  const Value script = rowsOf(rows + "|waitforvisualfinish|waitsound|return", {}, one.name.substr(isTask ? TASK.size() : 0));
  if (isTask)
    for (const auto& [n, row] : *script.table())
      if (row["op"] == "createsprite") row.table()->set("noGfx", true);
  return script;
}

// A figure of 16 × 16 in a frame of any size: as large as fits, side by side or one above the other.
Picture sheetFrame(const Picture& drawn, int tile, int w, int h) {
  // A small drawing of 8 pixels is set 4 pixels in, so that it sits in the middle of the 16 × 16
  // figure and can be enlarged like a large one.
  const int side = tile < 64 ? 16 : 8, edge = (16 - side) / 2, fits = std::min(w, h);
  Picture figure(16, 16), made(w, h);
  figure.paste(drawn.part(tile % 16 * 8, tile / 16 * 8, side, side), edge, edge);
  while (figure.width < fits) figure = doubled(figure);
  // The middle of the figure would have to be shrunk here, so a small drawing is taken straight
  // from the source, pixel for pixel.
  if (side == 8 && fits == 8) {
    figure = drawn.part(tile % 16 * 8, tile / 16 * 8, 8, 8);
  } else if (fits < 16) {
    // A large drawing in a frame of 8: every second pixel of every second row is kept. The step of
    // 2 fits a side of 8, where 7 * 2 = 14 is the last place read in the 16.
    Picture small(fits, fits);
    for (int i = 0; i < fits * fits; ++i) small.set(i % fits, i / fits, figure.at(i % fits * 2, i / fits * 2));
    figure = small;
  }
  // Repeats the figure along the longer side: a frame of 32 × 16 gets two figures side by side,
  // one of 16 × 32 gets two on top of each other.
  for (int x = 0; x < w; x += fits)
    for (int y = 0; y < h; y += fits) made.paste(figure, x, y);
  return made;
}

// A shaded ball, as large as fits.
Picture ballFrame(int w, int h) {
  Picture made(w, h);
  // The middle lies half a pixel off for an even side, at 3.5 for a side of 8, which keeps the
  // ball symmetrical.
  const float side = float(std::min(w, h)), middle = (side - 1) / 2;
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) {
      // The remainder starts the ball anew after each `side` pixels, so a long frame shows
      // several, as in sheetFrame.
      const float right = std::fmod(float(x), side) - middle, down = std::fmod(float(y), side) - middle;
      // The light falls from the upper left: its middle is a sixth of the side above and to the
      // left of the ball's.
      const float fromEdge = side / 2 - std::hypot(right, down), fromLight = std::hypot(right + side / 6, down + side / 6);
      // Place 3 is the outline, 1 the light, and 2 the body; pixels beyond the edge stay clear.
      if (fromEdge > 0) made.set(x, y, fromEdge < 1 ? 3 : fromLight < side / 3 ? 1 : 2);
    }
  return made;
}

// Width and height of a frame in pixels, and how many such frames follow each other.
struct Size {
  int w = 0, h = 0, count = 0;
};
Size sizeOf(const std::string& text) {  // "8x16:3", "32"
  // std::stoi stops at the first character that isn't a digit, so "8x16:3" gives a width of 8
  // here, and the parts behind "x" and ":" can be read in the same way.
  Size size{std::stoi(text)};
  const size_t by = text.find('x'), times = text.find(':');
  size.h = by == text.npos ? size.w : std::stoi(text.substr(by + 1));
  // Without a count, the area decides: 16 frames below 512 pixels, 6 below 4096, and 2 from there
  // on. "32" thus means six frames of 32 × 32, and "64" two of 64 × 64.
  size.count = times != text.npos ? std::stoi(text.substr(times + 1)) : size.w * size.h < 512 ? 16 : size.w * size.h < 4096 ? 6 : 2;
  return size;
}

// All frames of a sheet, as the handheld keeps them: tile after tile.
Picture animationSheet(const AnimSheet& sheet, const std::map<std::string_view, Picture>& drawn) {
  // The letter must be in FIGURES, because the result of the search is used at once.
  const SheetFigure& figure = *std::ranges::find(FIGURES, sheet.figure, &SheetFigure::name);
  const std::vector<std::string> sizes = split(sheet.frames, ' ');
  std::vector<Picture> tiles;
  for (const std::string& text : sizes) {
    const Size size = sizeOf(text);
    for (int i = 0; i < size.count; ++i) {
      // Even frames take the first drawing and odd ones the second. A ball looks the same in all
      // frames.
      const Picture one = figure.from.empty() ? ballFrame(size.w, size.h)
                                              : sheetFrame(drawn.at(figure.from), i % 2 ? figure.second : figure.first, size.w, size.h);
      // Cuts the frame into tiles of 8 × 8, row by row: a frame of 16 × 16 gives four, the upper
      // two first. addTemplates counts on this order when it works out where a frame begins.
      for (int t = 0; t < size.w * size.h / 64; ++t) tiles.push_back(one.part(t % (size.w / 8) * 8, t / (size.w / 8) * 8, 8, 8));
    }
  }
  // The picture is as wide as the first size. Frames of another width are therefore not seen whole
  // in it, but their tiles still follow one another. The number of rows is rounded up: "16 8:1"
  // gives 64 + 1 tiles, two in a row, so 33 rows.
  const int across = sizeOf(sizes[0]).w / 8, count = int(tiles.size());
  Picture made(across * 8, (count + across - 1) / across * 8);
  for (int t = 0; t < count; ++t) made.paste(tiles[size_t(t)], t % across * 8, t / across * 8);
  return made;
}

// Lists for templates that the program has no row for: frames one after the other, then each by itself; sizes first natural, then smaller.
Value listsOf(std::initializer_list<std::string_view> all, bool shapes, int first, int tiles) {
  auto lists = list();
  for (const std::string_view text : all) {
    auto commands = list();
    for (const std::string& word : split(text, ' ')) {
      // A word is a value, a star and a number of frames: "1*10" holds frame 1 for ten frames, and
      // "216*0" sets a scale at once. Reading the value stops at the star.
      const int value = std::stoi(word), frames = std::stoi(word.substr(word.find('*') + 1));
      const Value size = shapes ? Value(value) : Value();
      // A scale is used as it stands, but a frame is turned into the number of its first tile.
      // With 4 tiles to a frame and 64 tiles in front, frame 1 begins at tile 68.
      commands->append(shapes ? table({{"op", "frame"}, {"xScale", size}, {"yScale", size}, {"duration", frames}})
                              : table({{"op", "frame"}, {"tile", first + value * tiles}, {"duration", frames}}));
    }
    commands->append(table({{"op", "end"}}));
    lists->append(commands);
  }
  return lists;
}
// Adds a template for each name that comes with a sheet. `number` is the place of the sheet in
// ANIM_SHEETS; with 10000 added it links a template to its sheet.
void addTemplates(const Ref<Table>& to, const AnimSheet& sheet, int number) {
  // An entry may start with "~", for a sprite that is half seen through, and may finish with a
  // stroke and a size, as in "~Name/16". Without a size, the first one of the sheet is used.
  for (const std::string& entry : split(sheet.templates, ' ')) {
    if (entry.empty()) continue;
    const size_t stroke = entry.find('/');
    const bool halfSeen = entry[0] == '~';
    // Takes off the "~" and the size. When there is no stroke, the length is so large that the
    // rest of the entry is taken. A stem that starts with a small letter is already a full name
    // and gets no "g" in front.
    const std::string stem = entry.substr(halfSeen, stroke - halfSeen), name = (stem[0] >= 'a' ? "" : "g") + stem;
    const std::vector<std::string> sizes = split(sheet.frames, ' ');
    const Size size = sizeOf(stroke == entry.npos ? sizes[0] : entry.substr(stroke + 1));
    int first = 0;  // its frames may lie behind others
    // Adds up the tiles of the sizes that come before the wanted one. In a sheet "32 16", the
    // first size takes 6 frames of 16 tiles, so the frames of 16 × 16 begin at tile 96. A size
    // after the stroke must therefore be among the sheet's frames.
    for (const std::string& other : sizes) {
      const Size before = sizeOf(other);
      if (before.w == size.w && before.h == size.h) break;
      first += before.count * before.w * before.h / 64;
    }
    // Names with one of these endings are complete; all others get "SpriteTemplate" behind them.
    const bool whole = name.ends_with("Template") || name.ends_with("Large") || name.ends_with("Small");
    to->set(std::string_view(whole ? name : name + "SpriteTemplate"),
            table({{"tileTag", 10000 + number},
                   {"paletteTag", 10000 + number},
                   {"oam", table({{"w", size.w}, {"h", size.h}, {"affineMode", 1}, {"objMode", int(halfSeen)}, {"priority", 2}})},
                   {"anims", listsOf({"0*12 1*12", "1*10", "0*10", "1*10"}, false, first, size.w * size.h / 64)},
                   {"affineAnims", listsOf({"0*8", "216*0 0*8", "176*0 0*8", "128*0 0*8"}, true, 0, 0)}}));
  }
}

// Writes indexed pictures into the folder of the pack and returns the rows that describe them. It
// keeps a reference, so the cartridge must live longer than the pack.
class AnimationPack {
 public:
  explicit AnimationPack(Cartridge& cartridge) : cartridge_(cartridge) {}

  // The places of the palette as greys, and the colours beside them: repeated, since some routines rotate them.
  Ref<Table> picture(std::string_view name, const Picture& drawn, const std::vector<uint16_t>& colours) {
    std::vector<uint16_t> places;
    // Spreads the 16 places over the greys from 0 to 31, and the multiplication copies the grey
    // into red, green and blue. Places 0, 1, 8 and 15 become 0, 2, 17 and 31; no two are alike, so
    // a place can be told from its grey.
    for (int i = 0; i < 16; ++i) places.push_back(uint16_t((i * 31 + 7) / 15 * 0x421));
    const std::string file = lower(name) + ".png";
    cartridge_.sheet(FOLDER + file, drawn, places);
    auto pal = list();
    // Place 0 keeps the first colour, and the others go round through the rest: with four colours,
    // places 1 to 6 get colours 1, 2, 3, 1, 2, 3. At least two colours are needed, since the
    // remainder is taken by their number less one.
    for (size_t i = 0; i < 16; ++i) pal->append(i ? colours[1 + (i - 1) % (colours.size() - 1)] : colours[0]);
    return table({{"idxFile", file}, {"pal", pal}, {"w", drawn.width}, {"h", drawn.height}});
  }
  const std::string FOLDER = ROOT + "kivvet/battle_anims/";

 private:
  Cartridge& cartridge_;
};

// The place of a name in the array is its key in both tables, so the order of the arrays must not
// change.
template <size_t N>
std::pair<Value, Value> named(const std::string_view (&names)[N], std::string_view sheet) {  // scripts and names, from 0
  auto scripts = table(), order = table();
  for (size_t i = 0; i < N; ++i) {
    order->set(double(i), names[i]);
    // An occasion with rows of its own gets the closing wait and "end" added here, which is why
    // the texts in OCCASIONS leave them out. For any other, a star is shown with the given sheet.
    const Play* own = std::ranges::find(OCCASIONS, names[i], &Play::name);
    scripts->set(double(i),
                 own != std::end(OCCASIONS)
                     ? rowsOf(std::string(own->rows) + "|waitforvisualfinish|end")
                     : rowsOf("loadspritegfx %|createsprite gWishStarSpriteTemplate % attacker 2 0 0|waitforvisualfinish|end", sheet));
  }
  return {scripts, order};
}

// Light that runs over a creature when a stat changes: arrows up or down, in a colour for each stat.
Value statMasks(AnimationPack& pack, Cartridge& cartridge) {
  auto files = table(), pals = table();
  std::vector<uint16_t> places;
  // Greys again, but in even steps of 2, from 0 to 30; the colours for each stat are stored apart
  // from the picture, under "pals".
  for (int i = 0; i < 16; ++i) places.push_back(uint16_t(i * 2 * 0x421));
  for (const auto& [number, file] : {std::pair(1, "stat_rises.png"), {2, "stat_falls.png"}}) {
    Picture arrows(64, 64, 3);
    // `slope` is 0 in the middle of each 32 columns and 8 at their edge. For rising arrows the
    // band starts at y = 0 in the middle and at 8 at the edge, so the tip points up; the other
    // formula turns it upside down. The added 32 keeps the remainder from going negative. Of every
    // 32 rows, 12 are drawn.
    for (int y = 0; y < 64; ++y)
      for (int x = 0; x < 64; ++x)
        if (const int slope = std::abs(x % 32 - 16) / 2, at = (number == 1 ? y + 32 - slope : 95 - y - slope) % 32; at < 12)
          arrows.set(x, y, uint8_t(at < 3 ? 1 : 2));
    cartridge.sheet(pack.FOLDER + file, arrows, places);
    files->set(double(number), file);
  }
  // One letter of dye for each stat, in the order of their numbers, which start from 1.
  for (int number = 1; const char colour : std::string_view("brgylvps")) {
    auto colours = list();
    for (int i = 0; i < 16; ++i) {
      const uint16_t c = i == 1 ? 0x7FFF : dye(colour)[size_t(i == 2 ? 1 : 2)];
      // Stretches each channel from 0 to 31 onto 0 to 255: 31 becomes 255, and 16 becomes 131.
      colours->append(list({(c & 31) * 255 / 31, (c >> 5 & 31) * 255 / 31, (c >> 10 & 31) * 255 / 31}));
    }
    pals->set(double(number++), colours);
  }
  return table({{"files", files}, {"pals", pals}});
}

}  // namespace

// Builds all tables in memory and writes them as one pack at the end; the pictures are written on
// the way. Sheets come first and give tags and templates, then the doll, the streak and the
// backgrounds. After that each routine gets its label, and the scripts of the moves call these
// labels by name.
void writeBattleAnimations(Cartridge& cartridge) {
  AnimationPack pack(cartridge);
  std::map<std::string_view, Picture> drawn;
  for (Artwork& one : sceneArt("tobrin")) drawn[one.name] = std::move(one.picture);
  auto tags = table(), grounds = table(), moves = table(), labels = table();
  auto templates = table(), all = list();
  for (const AnimSheet& sheet : ANIM_SHEETS) {
    // The place in the array, taken from the address; this needs the loop variable to be a
    // reference and not a copy. Reordering ANIM_SHEETS renumbers the tags and the templates
    // together.
    const int number = int(&sheet - ANIM_SHEETS);
    // Clear, and three shades for the places 1 to 3 that the figures use.
    std::vector<uint16_t> colours = {0};
    for (size_t shade = 1; shade < 4; ++shade) colours.push_back(dye(sheet.dye)[shade]);
    const Ref<Table> row = pack.picture(sheet.tag, animationSheet(sheet, drawn), colours);
    // The row describes frames of the first size; templates for other sizes carry their own in
    // "oam".
    const Size size = sizeOf(split(sheet.frames, ' ')[0]);
    row->set("frameW", size.w);
    row->set("frameH", size.h);
    if (sheet.tag == "MUSIC_NOTES_2")  // notes of a bell come in three colours
      for (const char other : {'b', 'g'})
        for (size_t i = 0; i < 16; ++i) row->get("pal").table()->append(i ? dye(other)[1 + (i - 1) % 3] : 0);
    tags->set(sheet.tag, row);
    addTemplates(templates, sheet, number);
    // Collects a loading row for every sheet, to be stored as a label of its own after the loop.
    all->append(table({{"op", "loadspritegfx"}, {"tag", sheet.tag}, {"tag_idx", number}}));
  }
  labels->set("ALL_SHEETS", all);
  // The front of the doll is the upper half of the stamped picture, the back is the half that
  // starts at row 16.
  for (const auto& [tag, row] : {std::pair("SUBSTITUTE_DOLL_FRONT", 0), {"SUBSTITUTE_DOLL_BACK", 16}}) {
    Picture doll(16, 32), shown(64, 64);
    stamp(doll, 0, 0, DOLL);
    shown.paste(framed(doubled(doll.part(0, row, 16, 16))).part(16, 32, 32, 32), 16, 14);  // half of its frame lies behind the panel
    const std::string file = lower(tag) + ".png";
    cartridge.sheet(pack.FOLDER + file, shown, colours("wrs"));
    tags->set(std::string_view(tag), table({{"file", file}, {"w", 64}, {"h", 64}}));
  }
  // The light that rises from a creature at a new level.
  Picture streak(8, 16);
  // The upper five rows are four pixels wide, the rest two. The places run from 1 at the top to 3
  // at the bottom, from white to the darkest of the colours given below.
  for (int y = 0; y < 16; ++y)
    for (int x = 3 - (y < 5); x < 5 + (y < 5); ++x) streak.set(x, y, uint8_t(y < 3 ? 1 : y < 9 ? 2 : 3));
  cartridge.sheet(pack.FOLDER + "streak.png", streak, {0, 0x7FFF, 31 | 29 << 5 | 14 << 10, 29 | 20 << 5 | 8 << 10});
  tags->set("LEVEL_UP_STREAK", table({{"file", "streak.png"}, {"w", streak.width}, {"h", streak.height}}));

  Picture night(256, 256, 1), lines(256, 256, 1);
  // Scatters 90 stars without chance, so each run gives the same picture. Since 97 is odd, no two
  // of them share a column, and they take turns between places 2 and 3.
  for (int i = 0; i < 90; ++i) night.set(i * 97 % 256, i * 53 % 256, uint8_t(2 + i % 2));
  for (int y = 0; y < 256; ++y)
    for (int x = 0; x < 256; ++x)
      if ((x + y * y * 31 % 97) % 128 < 40 && y % 8 < 3) lines.set(x, y, uint8_t(2 + y % 2));
  grounds->set("NIGHT", pack.picture("bg_night", night, {0, 4 | 2 << 5 | 12 << 10, 0x7FFF, 20 | 20 << 5 | 31 << 10}));
  Picture beams(256, 256);  // clear between them
  for (int y = 0; y < 256; ++y)
    for (int x = 0; x < 256; ++x)
      if (const int across = (x + y / 2) % 128; across < 40) beams.set(x, y, uint8_t(across < 8 || across > 32 ? 2 : 1));
  // Backgrounds that routines draw by themselves.
  constexpr std::pair<std::string_view, char> DRAWN[] = {
      {"FOG", 's'},    {"MORNING_SUN", 'y'},  {"SANDSTORM", 'w'},   {"SURF_PLAYER", 'b'},       {"SURF_OPPONENT", 'b'},
      {"CURSE", 'v'},  {"CURE_BUBBLES", 'g'}, {"METAL_SHINE", 's'}, {"SCARY_FACE_PLAYER", 'r'}, {"SCARY_FACE_OPPONENT", 'r'},
      {"ATTRACT", 'r'}};
  for (const auto& [name, colour] : DRAWN) {
    const std::array<uint16_t, 4> shades = dye(colour);
    // These fill the screen with the dashes of "LINES" in their own colour. The others use the
    // beams and leave the space between them clear.
    const bool whole = name == "FOG" || name == "SANDSTORM" || name.starts_with("SURF");
    grounds->set(name, pack.picture("bg_" + lower(name), whole ? lines : beams, {0, shades[1], shades[0], shades[2]}));
  }
  grounds->set("LINES", pack.picture("bg_lines", lines, {0, 28 | 30 << 5 | 31 << 10, 0x7FFF, 18 | 24 << 5 | 31 << 10}));

  // The prefix must match the one in `calls` and in OCCASIONS, which name these labels as text.
  for (const AnimRoutine& one : ANIM_ROUTINES) labels->set(std::string_view("SHOW_" + std::string(one.name)), shown(one));
  // Gives the end of MOVES for a move without a script of its own; callers must compare with that
  // before they use the result.
  auto byHand = [](const MoveInfo& move) { return std::ranges::find(MOVES, move.id, &Play::name); };
  std::vector<MoveInfo> others = allMoves();
  // What is left are the moves that need a generated script, and routines are asked for these
  // alone. The loop below keeps to this: it looks up routines after it has found no script in
  // MOVES.
  std::erase_if(others, [&](const MoveInfo& move) { return byHand(move) != std::end(MOVES); });
  // The rows of all occasions in one text, joined with "|" like the rows of a script.
  std::string occasions;
  for (const Play& one : OCCASIONS) occasions += std::string(one.rows) + "|";
  const auto routines = routinesOf(others, occasions);
  // Each call is followed by "|", so the result has to be continued with HIT or "end".
  auto calls = [](std::span<const std::string_view> names) {
    std::string rows;
    for (const std::string_view name : names) rows += "call SHOW_" + std::string(name) + "|";
    return rows;
  };
  constexpr int GATHERS[] = {39, 75, 145, 151};  // moves that charge for a turn and then strike
  for (const MoveInfo& move : allMoves()) {
    // Fills the "%" in HIT, so moves of one type share the look of their blow.
    const std::string_view sheet = OF_TYPE[size_t(typeId(move.type)) % std::size(OF_TYPE)];
    Value script;
    if (const Play* own = byHand(move); own != std::end(MOVES)) {
      script = rowsOf(own->rows);
    } else if (const std::span names = routines.at(move.number); std::ranges::find(GATHERS, move.third) != std::end(GATHERS)) {
      // Two labels made from the id of the move, one for each turn; "choosetwoturnanim" picks
      // between them.
      const std::string first = std::string(move.id) + "_GATHERS", second = std::string(move.id) + "_STRIKES";
      // The first half of the routines belongs to the turn of gathering, and the second half,
      // followed by the blow, to the strike. An odd number favours the strike: of three routines,
      // one is shown first and two later. With a single one, the first turn shows nothing.
      labels->set(std::string_view(first), rowsOf(calls(names.first(names.size() / 2)) + "end"));
      labels->set(std::string_view(second), rowsOf(calls(names.subspan(names.size() / 2)) + std::string(HIT), sheet));
      script = rowsOf("choosetwoturnanim " + first + " " + second);
    } else {
      // A move without power shows its routines and no blow.
      script = rowsOf(calls(names) + std::string(move.power ? HIT : "end"), sheet);
    }
    // Scripts are stored by the number of the move, not by its id.
    moves->set(double(move.number), script);
  }
  for (const Play& label : ANIMATION_LABELS) labels->set(label.name, rowsOf(label.rows));
  // The second argument is the sheet for names that OCCASIONS doesn't cover.
  const auto [general, generalNames] = named(GENERAL, "GOLD_STARS");
  const auto [special, specialNames] = named(SPECIAL, "GOLD_STARS");
  const auto [status, statusNames] = named(STATUS, "POISON_BUBBLE");
  cartridge.data(pack.FOLDER + "pack.tdat", table({{"version", 1},
                                                   {"tags", tags},
                                                   {"levelUpVertical", table({{"version", 1}, {"tag", "LEVEL_UP_STREAK"}})},
                                                   {"animBgs", grounds},
                                                   {"statMask", statMasks(pack, cartridge)},
                                                   {"nativeTemplates", templates},
                                                   {"nativeAffine", battlerShapes()},
                                                   {"moves", moves},
                                                   {"labels", labels},
                                                   {"general", general},
                                                   {"generalNames", generalNames},
                                                   {"special", special},
                                                   {"specialNames", specialNames},
                                                   {"status", status},
                                                   {"statusNames", statusNames}}));
}

}  // namespace practice::gen3
