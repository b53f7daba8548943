/*
 * Builds a table of functions through which scripts query the map, an open choice and the battle.
 * The map functions go through `ask`, which looks up the current field on each call and answers
 * nothing unless it is running. `choice` and `chooses` bypass it and read the game directly, so
 * they also work without a field.
 */
#include "gen3/game/ground.hpp"

#include "gen3/battle/battle.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/forced_movement.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/step_events.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/video/choice.hpp"
#include "gen3/video/fade.hpp"
#include "gen3/video/message_box.hpp"

namespace gen3 {

// One busy part is enough to refuse: a lock, an open interface, a warp, a step event, forced
// movement, a fade or a player still between cells.
static bool mayWalk(const Game& game, Field& field) {
  return !field.isLocked() && !field.uiBusy() && !field.warp->isBusy() && !field.stepEvents->isBusy() &&
         !field.forcedMovement->isForced() && !game.fade->isActive() && field.player->atRest();
}

// From a cell at some height one cell on: where that leads, at which height, and whether the floor there carries one further.
static Results onward(const Field& field, Cell from, int elevation, std::string_view dir) {
  const Collision& cells = *field.collision;
  // A ledge is answered before the neighbouring cell is tested. The height stays as it was and the
  // last value is false.
  if (const auto landing = cells.ledgeLanding(from.x, from.y, dir)) return {landing->x, landing->y, elevation, false};
  const Cell to = from + deltaOf(dir);
  // No result means that the way is blocked. Otherwise cell and height can be passed in again to
  // follow a path step by step.
  if (!cells.inBounds(to.x, to.y) || !cells.canEnter(to.x, to.y, {.from = from, .dir = dir, .elevation = elevation})) return {};
  return {to.x, to.y, cells.nextElevation(cells.mapDef().get(), elevation, to, from).current,
          field.forcedMovement->isForcedMovementTile(cells.behavior(to.x, to.y))};
}

Ref<Table> groundOf(Game& game) {
  auto ask = [&game](Results (*answer)(const Game&, Field&, Args)) {
    return function([&game, answer](Args a) {
      Field* field = Field::of(game);
      // Without a running field `free` returns nothing, which differs from the false given when
      // walking is not possible now.
      return field && field->running() ? answer(game, *field, a) : Results();
    });
  };
  return table(
      {{"free", ask([](const Game& g, Field& field, Args) { return Results(mayWalk(g, field)); })},
       {"choice", function([&game](Args) { return game.choice->active() ? Results(std::string_view(game.choice->label())) : Results(); })},
       {"chooses", function([&game](Args) {  // it is the player's turn in a battle, and nobody speaks
          const bool turn = game.battle->phase() == BattlePhase::Command && !game.messageBox->isOpen() && !game.fade->isActive();
          return Results(turn && game.stack->states.empty());
        })},
       {"onward", ask([](const Game&, Field& field, Args a) {
          return onward(field, {argument(a, 0).whole(), argument(a, 1).whole()}, argument(a, 2).whole(), argument(a, 3).text());
        })},
       {"warp", ask([](const Game&, Field& field, Args a) {
          // Gives only the name of the map, and nothing if the warp at this cell resolves to no
          // destination.
          const auto to = field.collision->resolveWarpDestination(field.collision->warpAt(argument(a, 0).whole(), argument(a, 1).whole()));
          return to ? Results(std::string_view(to->map)) : Results();
        })},
       {"people", ask([](const Game&, Field& field, Args) {
          auto all = list();
          for (const auto& person : field.objects->forDraw()) all->append(person);
          return Results(all);
        })}});
}

}  // namespace gen3
