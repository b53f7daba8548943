#include "gen3/field/battle_bridge.hpp"

#include "base/logger.hpp"
#include "gen3/field/field.hpp"
#include "gen3/video/message_box.hpp"

namespace gen3 {

static constexpr std::string_view LOCK = "battle";

// A line in place of a battle, then the same end as after one.
static Result<> pretend(Field& field, bool& active, std::string_view line, std::string_view result, int code, BattleRequest request) {
  Game& game = field.game;
  if (active) return fail("a battle runs already");
  active = true;
  field.lock(LOCK);
  Logger::info("[game3/battle] there are no battles yet: this one ends with \"%s\"", result);
  auto end = [&field, &active, result, code, request = std::move(request)] {
    active = false;
    field.encounters->resetRateModifiers();
    field.session().battleOutcome = code;
    field.unlock(LOCK);
    if (request.done) request.done(result);
  };
  if (game.messageBox)
    game.messageBox->show(line, {.done = std::move(end)});
  else
    end();
  return {};
}

static bool anybodyAble(const Gen3Session& session, const Kivvet* kivvet) {
  for (int place = 1; session.party && place <= int(session.party->size()); ++place)
    if (auto dez = Creature::at(*session.party, place, kivvet); dez && dez->able()) return true;
  return false;
}

Result<> BattleBridge::start(const Value& foe, BattleRequest request) {
  if (!anybodyAble(field_.session(), field_.game.kivvet)) return fail("no_party");
  const Value name = foe["name"];
  return pretend(field_, active_, (name.isText() ? std::string(name.text()) : std::string("The trainer")) + " lets you win today.", "win",
                 1, std::move(request));
}

Result<> BattleBridge::startWild(const WildEncounter& encounter, BattleRequest request) {
  const Kivvet* kivvet = field_.game.kivvet;
  if (!anybodyAble(field_.session(), kivvet)) return fail("no_party");
  const std::string name = kivvet ? kivvet->name(encounter.species).value_or("KIVVET") : "KIVVET";
  return pretend(field_, active_, "A wild " + name + " looks at you\nand goes its way.", "run", 4, std::move(request));
}

}  // namespace gen3
