// Battle animations that no move owns, and the palettes, objects and sheets that the runner asks for by name.
#pragma once

#include <string_view>

#include "core/ids/gen2.hpp"

namespace core::gen2::anims {
#define ID(name) inline constexpr std::string_view name = #name
ID(ANIM_IN_SANDSTORM);
ID(ANIM_SAP);
ID(ANIM_IN_NIGHTMARE);
ID(ANIM_BRN);
ID(ANIM_PSN);
ID(ANIM_HIT_CONFUSION);
ID(ANIM_THROW_BALL);
ID(ANIM_SEND_OUT);
ID(ANIM_RETURN);
ID(ANIM_SHINY);
ID(ANIM_DAMAGE);
ID(ANIM_STAT_DOWN);
ID(ANIM_SLP);
ID(ANIM_FRZ);
ID(ANIM_PAR);
// Sprite palettes
ID(PAL_BATTLE_OB_ENEMY);
ID(PAL_BATTLE_OB_PLAYER);
ID(PAL_BATTLE_OB_GRAY);
ID(PAL_BATTLE_OB_YELLOW);
ID(PAL_BATTLE_OB_RED);
ID(PAL_BATTLE_OB_GREEN);
ID(PAL_BATTLE_OB_BLUE);
ID(PAL_BATTLE_OB_BROWN);
// Pieces of the battlers' own pictures
ID(BATTLE_ANIM_OBJ_PLAYERHEAD_1ROW);
ID(BATTLE_ANIM_OBJ_PLAYERHEAD_2ROW);
ID(BATTLE_ANIM_OBJ_ENEMYFEET_1ROW);
ID(BATTLE_ANIM_OBJ_ENEMYFEET_2ROW);
ID(BATTLE_ANIM_GFX_PLAYERHEAD);
ID(BATTLE_ANIM_GFX_ENEMYFEET);
#undef ID
}  // namespace core::gen2::anims
