/*
 * Chooses the song for a battle and for its end from plain values, without needing a Battle.
 * battleSong returns at the first case that fits, so the order of its cases is their rank: a given
 * theme, then beast and roaming battles, wild battles, and single trainer classes before the
 * general song of the region. victorySong depends only on the class and, in the wild, on whether
 * those who fought have fainted.
 */
#include "gen2/battle/battle_music.hpp"

#include <algorithm>

#include "core/ids/gen2_maps.hpp"
#include "core/ids/gen2_sounds.hpp"
#include "core/ids/gen2_trainers.hpp"
#include "gen2/battle/battle.hpp"

namespace gen2 {

static bool isRegion1(int landmark) { return landmark >= landmarks::REGION1 && landmark < landmarks::LEAGUE_ROAD; }

// From one of his parties on, the rival fights to the champion's song.
static bool rivalAsChampion(const BattleMusic::Options& o) {
  // Searches from the back, so a smaller iterator is a later party. With parties A, B, C and the
  // cutoff at B, C (0) and B (1) pass and A (2) doesn't; a member that isn't listed never passes.
  auto last = [&](std::string_view id) { return std::find(o.members.rbegin(), o.members.rend(), id); };
  const auto cutoff = last(classes::RIVAL2_CHAMPION_MEMBER), own = last(o.member);
  return cutoff != o.members.rend() && own != o.members.rend() && own <= cutoff;
}

std::string_view BattleMusic::battleSong(const Options& o) {
  if (!o.battleTheme.empty()) return o.battleTheme;
  if (o.nevrin && (o.battleType == BATTLETYPE_BEAST || o.battleType == BATTLETYPE_ROAMING)) return songs::Music_BeastBattle;
  const bool region1 = isRegion1(o.landmark);
  const std::string_view id = o.trainerClass;
  // In region 1 the time of day makes no difference.
  if (id.empty())
    return region1               ? songs::Music_Region1WildBattle
           : o.daytime == "NITE" ? songs::Music_Region2WildBattleNight
                                 : songs::Music_Region2WildBattle;
  if (id == classes::CHAMPION || id == classes::TOBRIN) return songs::Music_ChampionBattle;
  if (id == classes::GRUNTM || id == classes::GRUNTF) return songs::Music_VillainBattle;
  if (classes::isRegion1GymLeader(id)) return songs::Music_Region1GymBattle;
  if (classes::isGymLeader(id)) return songs::Music_Region2GymBattle;
  if (id == classes::RIVAL1) return songs::Music_RivalBattle;
  if (id == classes::RIVAL2) return rivalAsChampion(o) ? songs::Music_ChampionBattle : songs::Music_RivalBattle;
  return region1 ? songs::Music_Region1TrainerBattle : songs::Music_Region2TrainerBattle;
}

std::string_view BattleMusic::victorySong(std::string_view trainerClass, bool participantsFainted) {
  if (trainerClass.empty()) return participantsFainted ? "" : songs::Music_WildKivvetVictory;
  return classes::isGymLeader(trainerClass) ? songs::Music_GymLeaderVictory : songs::Music_TrainerVictory;
}

}  // namespace gen2
