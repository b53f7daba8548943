// Wild encounters, the start of every battle on the map, and what happens to the player after one.
#include "gen2/battle/battle.hpp"
#include "gen2/battle/battle_start.hpp"
#include "gen2/battle/encounter.hpp"
#include "gen2/creatures/boxes.hpp"
#include "gen2/creatures/roaming.hpp"
#include "gen2/overworld/world_controller.hpp"
#include "gen2/scripts/contest.hpp"
#include "gen2/session/clock.hpp"

namespace gen2 {

using Cause = BattleRequest::Cause;
using core::CollPermissions;

// The level of the first creature that can fight: while a repel lasts, weaker wild ones stay away.
static int firstLevel(Table& party) {
  // Party slots count from 1. The result is 0 when no member can fight, and encounter() then
  // starts nothing. Since the first able member decides, changing the party's order changes which
  // wild ones a repel holds off.
  for (int i = 1; i <= int(party.length()); ++i)
    if (Ref<Dez> dez = Dez::at(party, i); dez && dez->able()) return dez->level;
  return 0;
}

// Returns true once a battle has been started. The tests go from the ground under the player,
// through the leader and the rate roll, to a roaming creature and at last the map's own table.
bool WorldController::encounter() {
  const int code = map->grid->codeAt(player->cellX, player->cellY);
  // Water inside a cave counts as water and uses the water tables. Every other cave cell can bring
  // an encounter, while elsewhere only grass does.
  const bool water = CollPermissions::isWater(code), cave = map->def->get("environment") == "CAVE" && !water;
  if (!water && !cave && !CollPermissions::isGrass(code)) return false;
  const int leader = firstLevel(party());
  if (leader == 0) return false;
  const Value tables = game.data->get("gen2Encounters");
  const std::string_view time = daytime();
  Random& chance = game.services.chance;
  const int rate = water ? Encounter::waterRate(tables, map->id) : Encounter::grassRate(tables, map->id, time);
  // The roll comes before the look for a roaming creature, so one is met only on a step that would
  // have brought an encounter anyway.
  if (!Encounter::triggers(rate, chance)) return false;

  std::optional<int> slot;
  if (Ref<Dez> wanderer = roamerHere(slot)) {
    meetWild(wanderer, Cause::Roamer, slot);
    return true;
  }
  const auto pick = water ? Encounter::waterSlot(tables, map->id, chance) : Encounter::grassSlot(tables, map->id, time, chance);
  // The repel is tested against the creature already picked: with a leader at level 20, a pick at
  // 19 is dropped and one at 20 appears. A dropped pick is not drawn again. Roaming creatures have
  // left this method above and skip the test.
  if (!pick || (game.save->get("repelSteps").whole() > 0 && pick->level < leader)) return false;
  Dez::Options options;
  options.wild = true;
  Ref<Dez> wild = Dez::make(game, pick->species, pick->level, options);
  if (!wild) return false;
  // A running contest outranks the terrain, because typeOf() and the contest option in
  // startBattle() both depend on this cause.
  meetWild(wild, Contest::running(*game.save) ? Cause::Contest : water ? Cause::Water : Cause::Grass);
  return true;
}

// Besides the creature it hands back its roaming slot through the parameter, which meetWild()
// passes on with the battle. During a contest the slot stays untouched.
Ref<Dez> WorldController::roamerHere(std::optional<int>& slot) {
  if (Contest::running(*game.save)) return nullptr;  // the contest's balls are only for the park's own creatures
  slot = Roaming::meet(game, *game.save, map->id);
  return slot ? Roaming::creature(game, *game.save, *slot) : nullptr;
}

void WorldController::meetWild(const Ref<Dez>& wild, Cause cause, std::optional<int> roaming) {
  startBattle({.cause = cause, .wild = wild, .trainer = {}, .type = {}, .roaming = roaming}, {});
}

// A type given in the request wins over the one that follows from the cause. Grass and water
// encounters have no type of their own and give an empty result.
static std::optional<int> typeOf(const BattleRequest& request) {
  if (request.type) return request.type;
  switch (request.cause) {
    case Cause::Rod:
      return BATTLETYPE_FISH;
    case Cause::Tree:
      return BATTLETYPE_TREE;
    case Cause::Roamer:
      return BATTLETYPE_ROAMING;
    case Cause::Contest:
      return BATTLETYPE_CONTEST;
    default:
      return {};
  }
}

// The outcome reaches the caller's function except after a defeat that is not allowed: whiteOut()
// then takes over and that function is not called.
void WorldController::startBattle(BattleRequest request, std::function<void(std::string_view outcome)> done) {
  BattleOptions options;
  options.wild = request.wild;
  options.trainer = request.trainer;
  options.battleType = typeOf(request);
  options.roaming = request.roaming;
  options.timeOfDay = daytime();
  options.landmark = std::string(Value(map->def->get("landmark")).isNumber() ? toText(map->def->get("landmark")) : "");
  options.map = map->id;
  options.backupMap = backupWarp["map"].text();
  options.transition = request.wild ? map->def->get("environment") == "CAVE" ? "cave" : "wild" : "trainer";
  options.tutorial = request.tutorial;
  options.contest = request.cause == Cause::Contest;
  // Worked out here and captured by value, because the options themselves are moved into the
  // battle below.
  const bool mayLose = options.battleType == BATTLETYPE_CANLOSE;
  options.onDone = [this, done = std::move(done), mayLose](std::string_view outcome, Battle&) {
    if (outcome == "lose" && !mayLose) return whiteOut();
    restoreMapMusic();
    if (done) done(outcome);
  };
  BattleStart::run(game, std::move(options));
}

// The whole party has fainted.
void WorldController::whiteOut() {
  // The script is stopped first, and walks, following, fade and a trainer's approach are cleared
  // with it, so that nothing half done goes on behind the message or after the warp.
  vm->stop();
  walks_.clear();
  follow({}, {});
  fade_ = {};  // the script that darkened the map has been stopped
  trainerApproaches_ = false;
  game.say(game.strings("{PLAYER} is out of\nuseable KIVVET!\f{PLAYER} whited\nout!"), [this] {
    for (int i = 1; i <= int(party().length()); ++i)
      if (Ref<Dez> dez = Dez::at(party(), i); dez && !dez->isEgg.value_or(false)) Boxes::enterBox(*dez, game.data);
    Table& owner = game.save->child("player");
    // Whole division drops the odd coin: 2501 becomes 1250.
    owner.set("money", owner.get("money").whole() / 2);
    game.save->set("contest", {});
    playerState = "walk";
    warpToKivvetCenter({});
  });
}

}  // namespace gen2
