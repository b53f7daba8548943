#include "gen3/field/battle_bridge.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/ambient_cry.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/step_events.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

BattleBridge::BattleBridge(Field& field) : transition(field.game), field_(field) {}

TransitionPlace BattleBridge::place(int foeLevel) const {
  const Game& game = field_.game;
  const Ref<MapDef> map = field_.map->defOf(game.map.current);
  const auto first = game.session && game.session->party ? Creature::at(*game.session->party, 1, game.kivvet) : nullptr;
  const auto here = field_.collision->behavior(game.player->cellX, game.player->cellY);
  return {
      .terrain = TransitionPlace::of(game, here, map ? map->mapType : 0, map ? std::string_view(map->kind) : "", game.session->flashLevel),
      .playerLevel = first ? first->level : 5,
      .foeLevel = foeLevel};
}

// Steps that follow a battle, whatever it was.
void BattleBridge::finish(std::string_view result, const BattleRequest& request) {
  Game& game = field_.game;
  active_ = false;
  field_.ambientCry->resetTask();
  field_.session().battleOutcome = result == "win" ? 1 : 4;
  if (!field_.scriptRunning()) field_.unlock();  // a script that waits for the end goes on with the player held
  if (game.space)
    if (auto back = guard([&] { game.space->returnToField(); }); !back) Logger::warn("[game3/battle] back on the field: %s", back.error());
  if (request.done) request.done(result);
}

// A line in place of a battle, then the same end as after one.
Result<> BattleBridge::pretend(const std::string& line, std::string_view result, int way, BattleRequest request) {
  Game& game = field_.game;
  if (!game.session) return fail("no session");
  Table* party = game.session->party.get();
  if (!party || !Creature::at(*party, 1, game.kivvet)) return fail("empty party");
  if (request.isDouble && !request.wild && Party::monsStateToDoubles(*party, game.kivvet) != Party::PLAYER_HAS_TWO_USABLE_MONS)
    return fail("need two mons");
  if (active_) return fail("battle did not start");
  active_ = true;
  field_.lock();
  Logger::info("[game3/battle] there are no battles yet: this one ends with \"%s\"", result);
  const std::string_view why = std::exchange(told_, true) ? "" : "\fThere are no battles\nin these parts yet.";
  auto speak = [this, result, words = line + std::string(why), request = std::move(request)] {
    if (field_.game.fade) field_.game.fade->begin(Fade::FROM_BLACK);
    field_.say(words, [this, result, request] { finish(result, request); });
  };
  if (!game.ui) return speak(), Result<>();
  transition.start(way, {.female = game.session->gender.whole() == 1}, std::move(speak));
  field_.addFrameTask([this] {
    if (!field_.stepEvents->poisonEffectActive()) transition.tick();
    return !transition.isActive();
  });
  return {};
}

Result<> BattleBridge::start(const Value& foe, BattleRequest request) {
  if (foe["doubleBattle"].truthy()) request.isDouble = true;
  const Value name = foe["name"];
  return pretend((name.isText() ? std::string(name.text()) : std::string("The trainer")) + " lets you win today.", "win",
                 pickTrainer(field_.game, place(foe["level"].whole(3)), foe["trainerId"].whole(), foe["trainerClass"].whole()),
                 std::move(request));
}

Result<> BattleBridge::startWild(const WildEncounter& encounter, BattleRequest request) {
  request.wild = true;
  field_.encounters->resetRateModifiers();
  const Kivvet* kivvet = field_.game.kivvet;
  const std::string name = kivvet ? kivvet->name(encounter.species).value_or("KIVVET") : "KIVVET";
  return pretend("A wild " + name + " looks at you\nand goes its way.", "run", pickWild(field_.game, place(encounter.level)),
                 std::move(request));
}

}  // namespace gen3
