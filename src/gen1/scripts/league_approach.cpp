// The guarded road before the league: each guard asks for a badge. Coming here puts the boulders of the cave behind it back in their first
// places.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// The flags and the boulders must go back together. With the hole's flag still set, boulderMoved
// would not let the boulder fall again; with only the flags cleared, the one that fell would still
// lie on the second floor. The first floor's switch is not in the list, because enterLeagueRoad
// clears it.
void enterLeagueApproach(Overworld& ow, const Arrival&) {
  for (std::string_view flag : {flags::EVENT_LEAGUE_ROAD_2_BOULDER_ON_SWITCH1, flags::EVENT_LEAGUE_ROAD_2_BOULDER_ON_SWITCH2,
                                flags::EVENT_LEAGUE_ROAD_3_BOULDER_ON_SWITCH1, flags::EVENT_LEAGUE_ROAD_3_BOULDER_ON_SWITCH2})
    ow.game.save->child("flags").set(flag, {});
  // The reverse of what boulderMoved does when a boulder reaches the hole.
  showObject(ow, maps::LEAGUE_ROAD_3F, objects::LEAGUEROAD3F_BOULDER4);
  hideObject(ow, maps::LEAGUE_ROAD_2F, objects::LEAGUEROAD2F_BOULDER3);
}

// Badge and flag are template arguments, so each pair gives a plain function that fits into a
// TalkRow without captured state.
template <const std::string_view& BADGE, const std::string_view& PASSED>
void badgeGuard(Scene& scene) {
  // The check takes over the end of the scene and gets done to report when it has finished.
  scene.endWith([&ow = scene.ow](Scene::Done done) { ow.badgeGuardCheck(BADGE, PASSED, std::move(done)); });
}

// The numbers don't follow the order of the rows: the guards take badges 8, 7, 4, 3 and 2, the
// swimmers 6 and 5.
constexpr TalkRow LEAGUE_APPROACH_TALK[] = {
    {texts::TEXT_ROUTE23_GUARD1, badgeGuard<items::R1_BADGE_8, flags::EVENT_PASSED_R1_BADGE_8_CHECK>},
    {texts::TEXT_ROUTE23_GUARD2, badgeGuard<items::R1_BADGE_7, flags::EVENT_PASSED_R1_BADGE_7_CHECK>},
    {texts::TEXT_ROUTE23_GUARD3, badgeGuard<items::R1_BADGE_4, flags::EVENT_PASSED_R1_BADGE_4_CHECK>},
    {texts::TEXT_ROUTE23_GUARD4, badgeGuard<items::R1_BADGE_3, flags::EVENT_PASSED_R1_BADGE_3_CHECK>},
    {texts::TEXT_ROUTE23_GUARD5, badgeGuard<items::R1_BADGE_2, flags::EVENT_PASSED_R1_BADGE_2_CHECK>},
    {texts::TEXT_ROUTE23_SWIMMER1, badgeGuard<items::R1_BADGE_6, flags::EVENT_PASSED_R1_BADGE_6_CHECK>},
    {texts::TEXT_ROUTE23_SWIMMER2, badgeGuard<items::R1_BADGE_5, flags::EVENT_PASSED_R1_BADGE_5_CHECK>},
};
constexpr MapModule LEAGUE_APPROACH_MAPS[] = {{.map = maps::ROUTE_23, .talk = LEAGUE_APPROACH_TALK, .onEnter = enterLeagueApproach}};

}  // namespace

std::span<const MapModule> leagueApproachMaps() { return LEAGUE_APPROACH_MAPS; }

}  // namespace gen1
