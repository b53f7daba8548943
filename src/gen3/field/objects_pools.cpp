// People of neighbouring maps: created from their definitions, moved like those of the current map, and taken over when the player enters.
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/connections.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/movement_types.hpp"
#include "gen3/field/objects_track.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/ow_sprites.hpp"

namespace gen3 {

// Places count from 1 and go by the row in `defs`, not by the position in the pool: if row 2 is
// left out as not visible, row 3 is still made with place 3. Without a script space every row is
// taken.
std::shared_ptr<ObjectEventPool> Objects::spawnFromDefs(const Table& defs, const MapDef& def, std::string_view mapId) {
  auto pool = std::make_shared<ObjectEventPool>();
  pool->mapId = mapId;
  pool->bounds = Connections::sizeOf(def);
  const Space* space = field_.game.space;
  for (int i = 1; i <= int(defs.length()); ++i)
    if (const Value& row = defs.get(i); !space || space->objectVisible(row)) pool->order.push_back(make(row, mapId, i));
  return pool;
}

void Objects::poolForDraw(const ObjectEventPool& pool, std::vector<Ref<ObjectEvent>>& into) const {
  into.clear();
  for (const Ref<ObjectEvent>& object : pool.order) {
    const auto* person = dynamic_cast<const Person*>(object.get());
    if (object->visible && !object->hidden && !object->invisible && !(person && person->movement == MovementTypes::NEVER_NEXT_DOOR))
      into.push_back(object);
  }
}

void Objects::tickPool(ObjectEventPool& pool, const MovementContext& context) {
  const Ref<MapDef> def = field_.map->defOf(pool.mapId);
  // Asked once for the whole pool. It only stops new movements: `advancePerson` below runs
  // regardless, so a step already under way goes on.
  const bool begins = canPeopleMove();
  // The person's own id is excepted, otherwise it could be stopped by the cells that it takes up
  // itself.
  const auto free = [&context](const Person& person, Cell to, std::string_view dir) {
    return context.canEnter(to.x, to.y, person.cell(), dir) && !context.blocks(to.x, to.y, person.localId);
  };
  const MovementTypes::Ground ground{free, neighbourRandom_};
  for (const Ref<ObjectEvent>& object : pool.order) {
    auto* person = dynamic_cast<Person*>(object.get());
    if (!person) continue;
    if (begins && !person->moving && !person->frozen) MovementTypes::think(*person, ground);
    advancePerson(*person, def.get());
  }
}

void Objects::adoptPool(ObjectEventPool pool) {
  live_ = std::move(pool);
  // A person whom a script led away and back replaces the copy that was created on its own map meanwhile.
  for (const Ref<ObjectEvent>& object : std::vector(live_.order)) {
    // `carryOut` noted the map that the person came from. Once that map is the live one the person
    // is home, and the mark must go, because `TrainerSight::sees` ignores people who bear one. The
    // loop runs over a copy, since the erasure changes `order`.
    if (!(object->foreignMap == live_.mapId)) continue;
    object->foreignMap = {};
    std::erase_if(live_.order, [&](const Ref<ObjectEvent>& other) { return !(other == object) && other->localId == object->localId; });
  }
}

// --- preparing sprites

bool Objects::prefetchMap(std::string_view mapId, const MapDef& def, int) {
  const Table* rows = definitions(mapId, def);
  if (!rows) return false;
  // An entry stays after its list has run empty, so asking again for the same map does not start
  // the work anew.
  if (std::ranges::find(preparing_, mapId, &Preparing::mapId) != preparing_.end()) return true;
  Preparing& next = preparing_.emplace_back(Preparing{.mapId = std::string(mapId)});
  for (const auto& [place, row] : *rows) {
    const Value look = field_.game.space ? field_.game.space->resolveObjectGraphicsId(row) : row["graphicsId"];
    // Each look is listed once, however many people share it.
    if (look.isNumber() && std::ranges::find(next.looks, look.whole()) == next.looks.end()) next.looks.push_back(look.whole());
  }
  return true;
}

// A map without definitions never gets an entry, so the answer for it is false, as for one that
// was not asked for.
bool Objects::preparationReady(std::string_view mapId, const MapDef&) const {
  const auto known = std::ranges::find(preparing_, mapId, &Preparing::mapId);
  return known != preparing_.end() && known->looks.empty();
}

void Objects::prefetchNextSprite() {
  for (Preparing& next : preparing_) {
    if (next.looks.empty()) continue;
    // The look is dropped below even when there are no sprites to prepare, which keeps the number
    // of calls the same.
    if (field_.game.owSprites) field_.game.owSprites->prefetch(next.looks.back());
    next.looks.pop_back();
    return;
  }
}

}  // namespace gen3
