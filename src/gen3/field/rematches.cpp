/*
 * Brings beaten trainers back into battle by clearing their defeated flag. The bell acts through
 * `use`, which looks at the live objects near the player and gives each beaten trainer one chance.
 * Calls go through `maybeCall`, which runs at the start of a battle, counts battles in the session
 * and draws one beaten trainer from the maps' definitions. Those who called are kept as rows in
 * the session, and `callers` filters them by the defeated flag whenever they are read.
 */
#include "gen3/field/rematches.hpp"

#include "base/one_more.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/people.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

static constexpr std::string_view CALLERS = "rematchCallers", BATTLES = "battlesSinceCall";  // in the session

// Hidden by a flag of the story: the player could not find this trainer.
static bool hasLeft(const Game& game, const Value& person) {
  const int flag = person["flag"].whole();
  // A flag number of 0 or less counts as no flag, so such a person is still there.
  return flag > 0 && game.flags.getFlag(Value(game.session->store), flag);
}
static bool beaten(const Game& game, int trainer) { return game.flags.isTrainerDefeated(Value(game.session->store), trainer); }

void Rematches::markForRematch(Gen3Session& session, int trainer) const {
  field_.game.flags.setFlag(Value(session.store), Flags::trainerFlagId(trainer), false);
}

// --- the bell

bool Rematches::canUseHere(const Gen3Session&) {
  constexpr int OUTSIDE = 3;  // towns and roads
  const Ref<MapDef> map = field_.map->defOf(field_.game.map.current);
  return map && map->mapType <= OUTSIDE;
}

std::string Rematches::notTimeText() { return field_.game.strings("The walls would only ring back."); }

bool Rematches::use(Gen3Session& session) {
  constexpr int WIDE = 7, HIGH = 5;  // cells that are visible on the handheld
  Game& game = field_.game;
  if (game.ui) game.ui->play("SE_BIKE_BELL");
  // Worlds are compared by pointer. Holding the shared pointer keeps the old world alive, so a new
  // one cannot get the same address and pass for it.
  if (askedInWorld_ != game.map.world) {
    askedInWorld_ = game.map.world;
    asked_.clear();
  }
  bool heard = false, wants = false;
  for (const Ref<ObjectEvent>& object : field_.objects->live().order) {
    const auto trainer = object->def["trainerType"].whole() ? field_.trainerSight->trainerOf(*object) : std::nullopt;
    const bool near = std::abs(object->cellX - game.player->cellX) <= WIDE && std::abs(object->cellY - game.player->cellY) <= HIGH;
    if (!trainer || !near || object->hidden || !beaten(game, *trainer)) continue;
    heard = true;
    // The trainer is entered before the draw, so one who refuses is not drawn again by ringing
    // twice. An odd random number is a refusal.
    if (!asked_.insert(*trainer).second || game.rng.Random() % 2) continue;
    wants = true;
    markForRematch(session, *trainer);
    field_.effects->startExclamation(object.get(), {});
  }
  if (!wants)
    field_.say(heard ? game.strings("They heard it, and look the other way.") : game.strings("Nobody here has anything to make good."));
  return wants;
}

// --- trainers who call the player

auto Rematches::trainersOnMaps() const -> std::vector<Caller> {
  std::vector<Caller> all;
  const Value maps = field_.game.data->get("maps");
  for (const auto& [id, map] : *maps.table()) {
    const auto* def = map.as<MapDef>();
    if (!def || !def->objects) continue;
    for (const auto& [n, person] : *def->objects)
      if (person["trainerType"].whole() && !hasLeft(field_.game, person))
        if (const auto trainer = field_.trainerSight->trainerOf(person)) all.push_back({*trainer, def->id});
  }
  return all;
}

void Rematches::maybeCall(Gen3Session& session) {
  constexpr int BATTLES_BETWEEN = 10, WAITING = 4;
  Game& game = field_.game;
  const auto free = game.constantSet().flag("FLAG_SYS_GAME_CLEAR");
  if (!free || !game.flags.getFlag(Value(session.store), int(*free))) return;
  const int battles = oneMore(session.get(BATTLES));
  // Stored before the checks below: a tenth battle puts the count back to 0 even when nobody can
  // call, and the next chance comes a full round later.
  session.set(BATTLES, battles % BATTLES_BETWEEN);
  if (battles < BATTLES_BETWEEN) return;
  std::vector<Caller> all = trainersOnMaps(), waiting = callers(game);
  // Trainers who are waiting are marked as not beaten, so this also keeps anyone from being chosen
  // twice.
  std::erase_if(all, [&](const Caller& who) { return !beaten(game, who.trainer); });
  if (all.empty() || int(waiting.size()) >= WAITING) return;
  const Caller& chosen = all[size_t(game.cosmetic().draw(0, int(all.size()) - 1))];
  waiting.push_back(chosen);
  markForRematch(session, chosen.trainer);
  // The list is written anew from `waiting`, which drops the rows of callers who have been beaten
  // again.
  auto kept = list();
  for (const Caller& who : waiting) kept->append(table({{"trainer", who.trainer}, {"map", who.map}}));
  session.set(CALLERS, kept);
}

auto Rematches::callers(const Game& game) -> std::vector<Caller> {
  std::vector<Caller> all;
  const Value kept = game.session ? game.session->get(CALLERS) : Value();
  if (const Table* rows = kept.table())
    for (const auto& [n, row] : *rows)
      if (!beaten(game, row["trainer"].whole())) all.push_back({row["trainer"].whole(), std::string(row["map"].text())});
  return all;
}

}  // namespace gen3
