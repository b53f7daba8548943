// A row for every routine that scripts of animations call: how it is shown. Moves without a script of their own take turns with them.
#pragma once

#include <string_view>

namespace practice::gen3 {

struct AnimRoutine {
  std::string_view name, row;
};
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
    {"SwitchOutShrinkDez", "createvisualtask AnimTask_SwitchOutShrinkDez 2"},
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
};

}  // namespace practice::gen3
