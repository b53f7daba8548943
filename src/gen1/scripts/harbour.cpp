// The dock: once the player has the captain's gift, the ship leaves, and he is sent away from here.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/scripts/story.hpp"
#include "sound/music.hpp"

namespace gen1 {
namespace {

// Decides on arrival at the dock whether the ship sails now, has already gone or is still there.
// enterHarbour reads two flags and the player's row, then queues one of two scripts: the
// departure, or a warp back to town. EVENT_SHIP_LEFT links the visits, and mayStay lets a hook
// cancel the sending back.
constexpr ScriptRow DEPARTURE[] = {
    {"face_player_dir", "down"},       {"wait", 120}, {"play_sound", sounds::Ship_Horn}, {"ship_departs"},
    {"play_sound", sounds::Ship_Horn}, {"wait", 120}, {"move_player", "up", 2},          {"warp", maps::TOWN5_CITY, 18, 31, "up"},
    {"move_player", "up", 2},
};
constexpr ScriptRow SENT_BACK[] = {{"show_text", lines::Town5CitySailorShipHasSailed}, {"warp", maps::TOWN5_CITY, 18, 29, "up"}};

bool mayStay(Overworld& ow) {
  Game& game = ow.game;
  // With no hook listening the answer is no, and the context is not built.
  if (!game.runtime.wantsHook(events::Hook::MapOccupancyAllowed)) return false;
  const Value context[] = {table({{"mapId", maps::TOWN5_DOCK},
                                  {"reason", "ship_departed"},
                                  {"gameVersion", game.save->get("version")},
                                  {"x", ow.player->cellX},
                                  {"y", ow.player->cellY}})};
  // The fallback returns false and only a true result counts, so a hook must allow the stay
  // outright.
  return game.runtime
      .call(
          events::Hook::MapOccupancyAllowed, [](Args) { return Results(false); }, context)[0]
      .is(true);
}

void enterHarbour(Overworld& ow, const Arrival&) {
  if (hasFlag(ow, flags::EVENT_SHIP_LEFT)) {
    clearShip(*ow.map);
    if (!mayStay(ow)) ow.queueScript(SENT_BACK);
  } else if (hasFlag(ow, flags::EVENT_GOT_HM01) && ow.player->cellY == 2) {  // coming off the ship
    // Set before the script runs, so the departure cannot start twice.
    setFlag(ow, flags::EVENT_SHIP_LEFT);
    if (ow.game.music) ow.game.music->stop();
    playSong(ow.game, songs::Music_Surfing);
    ow.queueScript(DEPARTURE);
  }
}

constexpr MapModule HARBOUR_MAPS[] = {{.map = maps::TOWN5_DOCK, .onEnter = enterHarbour}};

}  // namespace

std::span<const MapModule> harbourMaps() { return HARBOUR_MAPS; }

}  // namespace gen1
