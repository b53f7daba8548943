/*
 * Compares a map with two known rooms and answers with the name of the facility. Editions that
 * fail the profile test, and an empty map, get the empty answer before the catalog is asked.
 */
#include "gen3/session/battle_facilities.hpp"

namespace gen3 {

std::string_view battleFacilityOn(const Game& game, std::string_view map) {
  static constexpr std::pair<std::string_view, std::string_view> ROOMS[] = {{"MAP_BATTLE_PYRAMID_FLOOR", "pyramid"},
                                                                            {"MAP_BATTLE_PIKE_WILD_ROOM", "pike"}};
  const Profile& edition = game.profile();
  if (!edition.dunmere() || edition.dunlow() || map.empty()) return {};
  for (const auto& [room, house] : ROOMS)
    if (map == game.catalog.forConst(room)) return house;
  return {};
}

}  // namespace gen3
