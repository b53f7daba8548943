/*
 * Connects the shared room to the map, the people and the screens of generation 1. The world type
 * tells UnionRoom where the player stands and whether they are free, and puts remote players among
 * the map's people. addUnionRoomGen1() registers the screen: its "enter" operation starts the
 * presence, and opening it starts a talk.
 */
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/overworld.hpp"
#include "link/union_room.hpp"

namespace links {
namespace {

using core::Actor;

struct UnionWorldOfGen1 final : Gen12UnionWorld {
  UnionWorldOfGen1(gen1::Game& game, Online& online) : Gen12UnionWorld(game, online, 1), game(game) {}

  gen1::Overworld* map() const {
    auto* found = static_cast<gen1::Overworld*>(game.overworld.get());
    return found && game.currentMapId() == core::gen1::maps::UNION_ROOM ? found : nullptr;  // at the title the last map is still loaded
  }
  std::optional<RoomSpot> player() override {
    const gen1::Overworld* here = map();
    return here ? std::optional(RoomSpot{here->player->cellX, here->player->cellY, here->player->facing}) : std::nullopt;
  }
  bool isIdle() override {
    const gen1::Overworld* here = map();
    // Another screen on top of the map, such as the talk itself, counts as busy, and so do a
    // running script and a step under way.
    return here && game.stack->top() == here && !here->transitioning && !here->runner->isRunning() && !here->player->moving;
  }
  bool canStandAt(int x, int y) override { return map() && map()->map->inBounds(x, y) && map()->map->isWalkableCell(x, y); }

  void place(const std::string& id, const RoomSpot& at) override {
    // Relies on map() being there: UnionRoom::step() returns before it updates the players if
    // player() is empty.
    placeRemotePlayer(map()->npcs, id, at, table({{"text", core::gen1::texts::TEXT_UNIONROOM_TRAINER}, {"sprite", "PLAYER"}}));
  }
  void remove(const std::string& id) override {
    if (gen1::Overworld* here = map()) removeRemotePlayer(here->npcs, id);
  }

  gen1::Game& game;
};

}  // namespace

void addUnionRoomGen1(core::Game& owner, Online& online) {
  auto& game = static_cast<gen1::Game&>(owner);
  // Generation 2 passes the same hall name, so players of both generations meet.
  const auto room = std::make_shared<UnionRoom>(game, online, "older", std::make_unique<UnionWorldOfGen1>(game, online));
  auto enter = [room, &game](core::Game&, Args) {
    room->enter();
    game.unionPresence = [room, &game] {
      // The presence removes itself when the player has left; entering again installs a new one
      // for the same room object.
      if (!room->step()) game.unionPresence = nullptr;
    };
    return Results();
  };
  // Called with the object's text, the object, and the callback.
  auto talk = [room](core::Game&, Args a) {
    // If the second argument is no actor, the id stays empty and the talk lists who is here.
    const auto* somebody = argument(a, 1).as<Actor>();
    return room->talk(somebody ? std::string(somebody->name()) : "", a.empty() ? Value() : a.back());
  };
  game.screens.builtIn("UnionRoom",
                       {.make = talk, .operations = {{"isOpen", [](core::Game&, Args) { return Results(true); }}, {"enter", enter}}});
}

}  // namespace links
