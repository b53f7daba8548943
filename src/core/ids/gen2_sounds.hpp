// Songs and sound effects.
#pragma once

#include <string_view>

#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen2.hpp"

namespace core::gen2::songs {
#define ID(name) inline constexpr std::string_view name = #name
#define SAME(name) using core::gen1::songs::name
// Battles
ID(Music_Region1WildBattle);
ID(Music_Region2WildBattle);
ID(Music_Region2WildBattleNight);
ID(Music_BeastBattle);
ID(Music_Region1TrainerBattle);
ID(Music_Region2TrainerBattle);
ID(Music_Region1GymBattle);
ID(Music_Region2GymBattle);
ID(Music_RivalBattle);
ID(Music_VillainBattle);
ID(Music_ChampionBattle);
ID(Music_WildKivvetVictory);
ID(Music_TrainerVictory);
ID(Music_GymLeaderVictory);
// Roles
ID(Music_Surf);
ID(Music_Bicycle);
ID(Music_Evolution);
ID(Music_Title);
ID(Music_MainMenu);
ID(Music_KivCenter);
ID(Music_Contest);
SAME(Music_HallOfFame);
SAME(Music_Credits);
ID(Music_MeetTrainer);
#undef ID
#undef SAME
}  // namespace core::gen2::songs

namespace core::gen2::sounds {
#define ID(name) inline constexpr std::string_view name = #name
#define SAME(name) using core::gen1::sounds::name
// Menus, doors, things
ID(Sfx_Item);
ID(Sfx_KeyItem);
ID(Sfx_GetTm);
ID(Sfx_ReadText2);
ID(Sfx_Menu);
ID(Sfx_Bump);
ID(Sfx_EnterDoor);
ID(Sfx_ExitBuilding);
ID(Sfx_JumpOverLedge);
ID(Sfx_WarpTo);
ID(Sfx_WarpFrom);
ID(Sfx_Save);
ID(Sfx_Transaction);
ID(Sfx_Wrong);
ID(Sfx_SwitchKivvet);
ID(Sfx_GetBadge);
ID(Sfx_Strength);
// Jingles during which the song pauses
ID(Sfx_Fanfare);
ID(Sfx_Fanfare2);
ID(Sfx_3rdPlace);
ID(Sfx_TrainArrived);
ID(Sfx_DexFanfare5079);
// Battles
ID(Sfx_Potion);
ID(Sfx_Damage);
ID(Sfx_SuperEffective);
ID(Sfx_NotVeryEffective);
ID(Sfx_Run);
ID(Sfx_Faint);
ID(Sfx_ThrowBall);
ID(Sfx_BallPoof);
ID(Sfx_ExpBar);
#undef ID
#undef SAME
}  // namespace core::gen2::sounds
