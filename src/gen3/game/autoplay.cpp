/*
 * Builds a table of functions through which a caller can ask what the game is doing: whether the
 * player can walk, where a step or a warp leads, and what a battle or a screen waits for. Each
 * function reads the live state when it is called, so answers are not kept between calls.
 * Questions about the field go through a shared wrapper that gives no result unless a field is
 * running. The functions hold references to the game and the battle's interface, so both must
 * outlive the table.
 */
#include "gen3/game/autoplay.hpp"

#include "gen3/battle/battle.hpp"
#include "gen3/battle/types.hpp"
#include "gen3/creatures/learn_move.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/forced_movement.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/step_events.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/screens/screen.hpp"
#include "gen3/video/choice.hpp"
#include "gen3/video/fade.hpp"
#include "gen3/video/message_box.hpp"

namespace gen3 {

// One cause is enough to say no, even a step that is still under way, because the avatar has to be
// at rest.
static bool canWalk(const Game& game, Field& field) {
  return !field.isLocked() && !field.uiBusy() && !field.warp->isBusy() && !field.stepEvents->isBusy() &&
         !field.forcedMovement->isForced() && !game.fade->isActive() && field.player->atRest();
}

// A step from a cell in a direction: the cell it leads to, the elevation there, and whether that floor moves the player on or may break.
// Nothing if it is blocked.
static Results stepFrom(const Field& field, Cell from, int elevation, std::string_view dir) {
  const Collision& cells = *field.collision;
  // Ledges come first, because a jump lands beyond the neighbouring cell that the code below would
  // test. The elevation is kept, and the last value is false without a look at the landing's
  // floor.
  if (const auto landing = cells.ledgeLanding(from.x, from.y, dir)) return {landing->x, landing->y, elevation, false};
  const Cell to = from + deltaOf(dir);
  // The bounds are checked before `canEnter` and before the floor is read.
  if (!cells.inBounds(to.x, to.y) || !cells.canEnter(to.x, to.y, {.from = from, .dir = dir, .elevation = elevation})) return {};
  const Behaviors::Id floor = cells.behavior(to.x, to.y);
  // The elevation returned belongs to the cell reached, so a caller can feed it into the next
  // question and follow a path step by step.
  return {to.x, to.y, cells.nextElevation(cells.mapDef().get(), elevation, to, from).current,
          field.forcedMovement->isForcedMovementTile(floor) || Behaviors::isThinIce(floor) || Behaviors::isCrackedIce(floor)};
}

// A rough estimate of a move's strength: power, stat, matching type, accuracy.
static double strengthOf(const Gen3BattleState& st, const Gen3Battler& who, int id) {
  const MoveRow* move = st.env->moves.find(id);
  if (!move) return 0;
  // An accuracy of 0 counts as 100, otherwise such a move would be rated worthless.
  const int sure = move->accuracy ? move->accuracy : 100;
  // Whether Attack or Sp. Atk counts depends on the move's type. Power 40, stat 50, matching type
  // and accuracy 90 give 40 * 50 * 1.5 * 90 / 100 = 2700; a move without power gives 0.
  return move->power * who.stat(isPhysical(*st.env, move->type) ? Stat::Attack : Stat::SpAtk) * (who.is(move->type) ? 1.5 : 1) * sure / 100;
}

static Results battleFacts(const Game& game, const BattleUi& ui) {
  using Mode = BattleUi::Mode;
  Gen3BattleState* st = game.battle->running();
  // Gives nothing until both sides have a battler with its data, since `own` and `foe` are
  // dereferenced below.
  if (!st || !st->at(0) || !st->at(1) || !st->at(0)->dez || !st->at(1)->dez) return {};
  const BattlePhase phase = game.battle->phase();
  // The player's battlers sit at 0 and 2, so the bit with value 2 in `active` is itself the
  // position, and `chooses ^ 2` gives the partner: 0 becomes 2, and 2 becomes 0.
  const int chooses = st->isDouble && st->at(2) ? ui.active & 2 : 0;
  const Gen3Battler* beside = st->isDouble ? st->at(chooses ^ 2) : nullptr;
  // The foe at 1 is taken unless it is gone and there is one at 3.
  const Gen3Battler &own = *st->at(chooses), &foe = *st->at(st->isPresent(1) || !st->at(3) ? 1 : 3);
  auto strength = list(), worth = list();  // in general; against this foe, −1 without PP
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const MoveRow* move = st->env->moves.find(own.move(slot));
    // An empty slot finds no move, so it gets strength 0 and worth -1. Both lists thus keep one
    // entry per slot, in order.
    const bool left = move && own.pp() && own.pp()->get(slot).whole() > 0;
    strength->append(strengthOf(*st, own, own.move(slot)));
    // A move that cannot affect the foe is worth 0, which still ranks above one that has no PP
    // left.
    worth->append(left ? strengthOf(*st, own, own.move(slot)) * typeCalc(*st->env, move->type, foe).product : -1);
  }
  return Results(
      table({{"wild", bool(st->wild)},
             {"party", st->playerParty},
             {"slot", own.partyIndex.value_or(0)},
             {"beside", beside ? beside->partyIndex.value_or(0) : 0},
             {"asks", phase == BattlePhase::ShiftPrompt      ? "shift"
                      : phase == BattlePhase::NicknamePrompt ? "nickname"
                                                             : ""},
             {"own", own.dez},
             {"foe", foe.dez},
             {"strength", strength},
             {"worth", worth},
             {"learns", game.learnMove && game.learnMove->move() ? Value(strengthOf(*st, own, game.learnMove->move())) : Value()},
             {"opened", ui.mode == Mode::Menu     ? "menu"
                        : ui.mode == Mode::Moves  ? "moves"
                        : ui.mode == Mode::Target ? "target"
                                                  : ""},
             {"row", ui.mode == Mode::Moves ? ui.moveIndex : ui.menuIndex}}));
}

Ref<Table> autoplayFunctions(Game& game, const BattleUi& ui) {
  // Takes a plain function pointer, so the answers cannot capture anything and get the game and
  // the field as arguments. The field is looked up at each call, not when the table is built.
  auto ask = [&game](Results (*answer)(const Game&, Field&, Args)) {
    return function([&game, answer](Args a) {
      Field* field = Field::of(game);
      return field && field->running() ? answer(game, *field, a) : Results();
    });
  };
  return table(
      {{"free", ask([](const Game& g, Field& field, Args) { return Results(canWalk(g, field)); })},
       {"choice", function([&game](Args) { return game.choice->active() ? Results(std::string_view(game.choice->label())) : Results(); })},
       {"chooses", function([&game](Args) {  // true when a battle waits for the player's command and shows no message
          // The command phase alone is not enough: a message or a fade can still be running during
          // it.
          const bool turn = game.battle->phase() == BattlePhase::Command && !game.messageBox->isOpen() && !game.fade->isActive();
          // With a screen on the stack, input would go there and not to the battle.
          return Results(turn && game.stack->states.empty());
        })},
       {"fight", function([&game, &ui](Args) { return battleFacts(game, ui); })},
       {"cursor", function([&game](Args) {  // what the current screen's cursor points at
          // Only the topmost state is asked; one that is not a `Screen` gives no result, just like
          // an empty stack.
          const auto* page = game.stack->states.empty() ? nullptr : dynamic_cast<const Screen*>(game.stack->states.back().get());
          return page ? Results(page->pointsAt()) : Results();
        })},
       {"onward", ask([](const Game&, Field& field, Args a) {
          // The arguments are x, y, elevation and direction, in this order.
          return stepFrom(field, {argument(a, 0).whole(), argument(a, 1).whole()}, argument(a, 2).whole(), argument(a, 3).text());
        })},
       {"warp", ask([](const Game&, Field& field, Args a) {
          // Gives only the destination's map, not the cell there, and nothing if the warp leads
          // nowhere.
          const auto to = field.collision->resolveWarpDestination(field.collision->warpAt(argument(a, 0).whole(), argument(a, 1).whole()));
          return to ? Results(std::string_view(to->map)) : Results();
        })},
       {"people", ask([](const Game&, Field& field, Args) {
          auto all = list();
          for (const auto& person : field.objects->forDraw()) all->append(person);
          return Results(all);
        })},
       {"guests", function([&game](Args) {  // players at other machines
          // Does not depend on a running field, and gives an empty list rather than nothing when
          // there are no linked players.
          auto all = list();
          if (game.linkPlayers)
            for (const auto& person : game.linkPlayers->forDraw()) all->append(person);
          return Results(all);
        })}});
}

}  // namespace gen3
