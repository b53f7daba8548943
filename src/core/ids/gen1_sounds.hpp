// Songs and sound effects.
#pragma once

#include <string_view>

#include "core/ids/gen1.hpp"

namespace core::gen1::songs {
#define ID(name) inline constexpr std::string_view name = #name
ID(Music_MentorsLab);
ID(Music_MeetRival);
ID(Music_MeetProfMentor);
ID(Music_MuseumGuy);
ID(Music_KvvtHealed);
ID(Music_Cities1);
ID(Music_Cities2);
ID(Music_Routes1);
ID(Music_Routes2);
ID(Music_Routes3);
ID(Music_Routes4);
ID(Music_Dungeon1);
ID(Music_Dungeon2);
ID(Music_Dungeon3);
ID(Music_HomeTown);
ID(Music_Town3);
ID(Music_Town5);
ID(Music_Town6);
ID(Music_Town7);
ID(Music_SummitPlateau);
ID(Music_Safari);
ID(Music_Surfing);
ID(Music_BikeRiding);
ID(Music_TitleScreen);
ID(Music_IntroBattle);
ID(Music_Credits);
ID(Music_HallOfFame);
ID(Music_MeetMaleTrainer);
ID(Music_MeetVillainDuo);
ID(Music_FinalBattle);
ID(Music_WildBattle);
ID(Music_TrainerBattle);
ID(Music_GymBattle);
ID(Music_WildWin);
ID(Music_TrainerWin);
ID(Music_GymWin);
ID(Music_Singer);
#undef ID
}  // namespace core::gen1::songs

namespace core::gen1::sounds {
#define ID(name) inline constexpr std::string_view name = #name
ID(Press_AB);
ID(Start_Menu);
ID(Collision);
ID(Go_Inside);
ID(Go_Outside);
ID(Ledge_Jump);
ID(Push_Boulder);
ID(Switch);
ID(Denied);
ID(Purchase);
ID(Save);
ID(Withdraw_Deposit);
ID(Heal_HP);
ID(Heal_Ailment);
ID(Ship_Horn);
ID(Tink);
ID(Get_Item1);
ID(Get_Item2);
ID(Get_Key_Item);
ID(Level_Up);
ID(Caught_Dez);
ID(Kivdex_Rating);
ID(Dex_Page_Added);
ID(Kivflute);
ID(Kivflute_In_Battle);
ID(Ball_Toss);
ID(Ball_Poof);
ID(Faint_Fall);
ID(Faint_Thud);
ID(Run);
ID(Swap);
ID(Trainer_Appeared);
ID(Damage);
ID(Super_Effective);
ID(Not_Very_Effective);
ID(Peck);
ID(Low_Health_Alarm);
ID(Public_Address);
#undef ID
}  // namespace core::gen1::sounds
