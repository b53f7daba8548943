/*
 * Connects the shared room to the world and the screens of generation 2. The world type answers
 * UnionRoom's questions from the current map and adds remote players to its people.
 * addUnionRoomGen2() registers the screen, whose "enter" operation starts the presence and whose
 * opening starts a talk.
 */
#include "gen2/scripts/union_desk.hpp"
#include "link/union_room.hpp"

namespace links {
namespace {

struct UnionWorldOfGen2 final : Gen12UnionWorld {
  UnionWorldOfGen2(gen2::Game& game, Online& online) : Gen12UnionWorld(game, online, 2), game(game) {}

  gen2::World* map() const {
    gen2::World* found = gen2::worldOf(game);
    // Map and player are tested before the id is read, so the callers need to check one pointer
    // only.
    return found && found->map && found->player && found->map->id == gen2::UNION_ROOM ? found : nullptr;
  }
  std::optional<RoomSpot> player() override {
    const gen2::World* here = map();
    return here ? std::optional(RoomSpot{here->player->cellX, here->player->cellY, here->player->facing}) : std::nullopt;
  }
  bool isIdle() override { return map() && map()->acceptsMenuInput(); }
  bool canStandAt(int x, int y) override { return map() && map()->map->grid->inBounds(x, y) && map()->isWalkable(x, y); }
  void place(const std::string& id, const RoomSpot& at) override {
    // Needs map() to be there, which holds in UnionRoom::step() once player() has given a
    // position.
    placeRemotePlayer(map()->npcs, id, at, table({{"script", "union.trainer"}, {"sprite", "PLAYER"}}));
  }
  void remove(const std::string& id) override {
    if (gen2::World* here = map()) removeRemotePlayer(here->npcs, id);
  }

  gen2::Game& game;
};

}  // namespace

void addUnionRoomGen2(core::Game& owner, Online& online) {
  auto& game = static_cast<gen2::Game&>(owner);
  const auto room = std::make_shared<UnionRoom>(game, online, "older", std::make_unique<UnionWorldOfGen2>(game, online));
  auto enter = [room, &game](core::Game&, Args) {
    room->enter();
    game.unionPresence = [room, &game] {
      // Once the player has left, the presence clears itself, until "enter" sets it again.
      if (!room->step()) game.unionPresence = nullptr;
    };
    return Results();
  };
  auto talk = [room](core::Game&, Args a) {  // {`who`, `onDone`}
    // Options come as one table here, not as separate arguments; an empty `who` leads to the list
    // of those present.
    const Value options = argument(a, 0), who = options["who"];
    return room->talk(std::string(who.text()), options["onDone"]);
  };
  game.screens.builtIn("UnionRoom",
                       {.make = talk, .operations = {{"isOpen", [](core::Game&, Args) { return Results(true); }}, {"enter", enter}}});
}

}  // namespace links
