// Resets: what lasts only for one visit, and the league, which begins anew after each run.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_maps.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// Takes back progress that should not outlast a visit or a league run, mostly when a certain map
// is entered. Flags are removed by storing an empty value in the save's "flags" table. Entering
// the league's first room marks a run as started, and the next entry to the lobby finds that mark
// and wipes the run's flags together with its records of defeated trainers.
void clear(Overworld& ow, std::string_view flag) { ow.game.save->child("flags").set(flag, {}); }

void enterLeagueLobby(Overworld& ow, const Arrival&) {
  static constexpr std::string_view RUN[] = {flags::EVENT_BEAT_ELITE1S_ROOM_TRAINER_0, flags::EVENT_AUTOWALKED_INTO_ELITE1S_ROOM,
                                             flags::EVENT_BEAT_ELITE2S_ROOM_TRAINER_0, flags::EVENT_AUTOWALKED_INTO_ELITE2S_ROOM,
                                             flags::EVENT_BEAT_ELITE3S_ROOM_TRAINER_0, flags::EVENT_AUTOWALKED_INTO_ELITE3S_ROOM,
                                             flags::EVENT_BEAT_ELITE4S_ROOM_TRAINER_0, flags::EVENT_BEAT_ELITE4,
                                             flags::EVENT_ELITE4S_ROOM_LOCK_DOOR,      flags::EVENT_BEAT_CHAMPION_RIVAL_THIS_RUN};
  // This stands before the test for a begun run, so the boulder switch is reset on every entry to
  // the lobby.
  clear(ow, flags::EVENT_LEAGUE_ROAD_1_BOULDER_ON_SWITCH);
  // Any one of the ten flags in RUN also counts as a begun run, so a save with traces of a run but
  // no start flag is still cleaned up.
  bool begun = hasFlag(ow, flags::EVENT_STARTED_ELITE_4) ||
               std::any_of(std::begin(RUN), std::end(RUN), [&](std::string_view flag) { return hasFlag(ow, flag); });
  if (!begun) return;
  clear(ow, flags::EVENT_STARTED_ELITE_4);
  for (std::string_view flag : RUN) clear(ow, flag);
  // Defeats are recorded apart from the event flags, under a key of room and object 1. Both must
  // go, or the two records would disagree about who is beaten.
  for (std::string_view room : {maps::ELITE1S_ROOM, maps::ELITE2S_ROOM, maps::ELITE3S_ROOM, maps::ELITE4S_ROOM})
    ow.game.save->child("defeatedTrainers").set(std::string_view(defeatedKey(room, 1)), {});
}

void enterFirstRoom(Overworld& ow, const Arrival& from) {
  // The mark is set before anyone is fought, so a run broken off in the first room is also reset
  // in the lobby.
  setFlag(ow, flags::EVENT_STARTED_ELITE_4);
  enterLeagueRoom(ow, from);
}

void enterIsland(Overworld& ow, const Arrival&) {
  clear(ow, flags::EVENT_MANSION_SWITCH_ON);
  clear(ow, flags::EVENT_LAB_STILL_REVIVING_FOSSIL);
}

constexpr MapModule RESET_MAPS[] = {
    {.map = maps::TOWN10_ISLAND, .onEnter = enterIsland},
    {.map = maps::TOWN3_CITY, .onEnter = [](Overworld& ow, const Arrival&) { clear(ow, flags::EVENT_BOUGHT_MUSEUM_TICKET); }},
    {.map = maps::SUMMIT_PLATEAU_LOBBY, .onEnter = enterLeagueLobby},
    {.map = maps::ELITE1S_ROOM, .onEnter = enterFirstRoom},
};

}  // namespace

std::span<const MapModule> resetMaps() { return RESET_MAPS; }

}  // namespace gen1
