/*
 * Keeps the people of the current map in `live_` and moves them once per clock step. `loadMap`
 * builds the pool from the map's rows and the state saved in the session; `update` then lets idle
 * people choose an action and advances the steps under way. Scripts address people by local
 * number: changes of place or movement type go into the session state, which `make` reads, and
 * flags in the rows decide who is present. The avatar is not created from a row; `find` answers
 * for it with a copy of the player's state.
 */
#include "gen3/field/objects.hpp"

#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/ghosts.hpp"
#include "gen3/field/movement_types.hpp"
#include "gen3/field/objects_track.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/puzzles.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

static constexpr int FADE = 16, EVERY_LEVEL = 15;

Objects::Objects(Field& field) : field_(field), avatar_(base::make<ObjectEvent>()) { avatar_->localId = AVATAR; }
Objects::~Objects() = default;

// --- finding people

ObjectEvent* ObjectEventPool::find(const Value& localId) const {
  for (const Ref<ObjectEvent>& object : order)
    if (object->localId == localId) return object.get();
  return nullptr;
}

static bool isSolid(const ObjectEvent& object) { return object.visible && !object.hidden && !object.passable; }
static bool occupying(const ObjectEvent& object, int x, int y) {
  // A walking object takes up two cells, the one it leaves and the one it enters, so both count as
  // occupied until it arrives.
  return (object.cellX == x && object.cellY == y) || (object.moving && object.targetX == x && object.targetY == y);
}

ObjectEvent* ObjectEventPool::occupying(int x, int y, const Value& exceptId) const {
  for (const Ref<ObjectEvent>& object : order)
    if (isSolid(*object) && gen3::occupying(*object, x, y) && (exceptId.isNone() || !(object->localId == exceptId))) return object.get();
  return nullptr;
}

// While a script runs, a person that it has led over from the previous map takes precedence over one of this map with the same number.
ObjectEvent* Objects::find(const Value& localId) const {
  // The copy is filled anew here, so it shows the player as of this call; writing to it does not
  // move the player.
  if (localId == AVATAR) {
    refreshAvatarCopy();
    return avatar_.get();
  }
  ObjectEvent* found = nullptr;
  for (const Ref<ObjectEvent>& object : live_.order) {
    if (!(object->localId == localId)) continue;
    if (!object->foreignMap.isNone() && field_.scriptRunning()) return object.get();
    if (!found) found = object.get();
  }
  return found;
}

void Objects::refreshAvatarCopy() const {
  const PlayerState& player = *field_.game.player;
  ObjectEvent& avatar = *avatar_;
  avatar.cellX = player.cellX;
  avatar.cellY = player.cellY;
  avatar.targetX = player.targetX;
  avatar.targetY = player.targetY;
  avatar.px = player.px;
  avatar.py = player.py;
  avatar.moving = player.moving;
  avatar.facing = player.facing;
  avatar.elevation = player.elevation;
  avatar.visible = player.visible;
}

ObjectEvent* Objects::at(int x, int y) const {
  // Looks at the target alone: someone walking away is no longer found on the cell being left,
  // though `blocks` still counts it.
  for (const Ref<ObjectEvent>& object : live_.order)
    if (isSolid(*object) && object->targetX == x && object->targetY == y) return object.get();
  return nullptr;
}

static bool elevationsMeet(int one, int other) { return one == other || !one || !other || one == EVERY_LEVEL || other == EVERY_LEVEL; }

// People above and below a bridge do not block each other, except on cells that join both levels.
static std::optional<int> levelAt(const Field& field, int x, int y, std::optional<int> elevation) {
  // No value means that heights are not compared. On a cell of elevation 0 people of all levels
  // therefore block; elsewhere someone at 3 does not block someone at 4.
  return field.collision->elevationAt(x, y) == 0 ? std::nullopt : elevation;
}

bool Objects::blocks(int x, int y, const Value& exceptId, std::optional<int> elevation) const {
  elevation = levelAt(field_, x, y, elevation);
  for (const Ref<ObjectEvent>& object : live_.order)
    if (isSolid(*object) && occupying(*object, x, y) && (!elevation || elevationsMeet(*elevation, object->elevation)) &&
        (exceptId.isNone() || !(object->localId == exceptId)))
      return true;
  return false;
}

bool Objects::playerBlocks(int x, int y, std::optional<int> elevation) const {
  const PlayerState& player = *field_.game.player;
  elevation = levelAt(field_, x, y, elevation);
  if (elevation && !elevationsMeet(*elevation, player.currentElevation)) return false;
  return (player.cellX == x && player.cellY == y) || (player.moving && player.targetX == x && player.targetY == y);
}

int Objects::walkPhase(const ObjectEvent& object) const {
  const auto* person = dynamic_cast<const Person*>(&object);
  return person ? person->walkPhase() : 0;
}

std::optional<double> Objects::fadeAlpha(const ObjectEvent& object) const {
  // Empty means no fade. A count of 4 out of 16 gives 0.25.
  if (!object.fadeIn) return {};
  return std::clamp(double(*object.fadeIn) / FADE, 0.0, 1.0);
}

// --- a step of the clock

bool Objects::canPeopleMove() const { return !field_.isLocked() && !field_.battles->isActive(); }

bool Objects::mayEnter(const Person& person, Cell to, std::string_view dir) const {
  const Collision& cells = *field_.collision;
  // Swimmers stay in the water and the others on land: the new cell must be of the same kind as
  // the present one.
  const bool swims = cells.isWater(person.cellX, person.cellY);
  const int height = cells.elevationAt(person.cellX, person.cellY) == 0 ? 0 : person.elevation;  // cells with elevation 0 join all levels
  return cells.isWater(to.x, to.y) == swims && !playerBlocks(to.x, to.y, height) &&
         cells.canEnter(to.x, to.y, {.surfing = swims, .from = person.cell(), .dir = dir, .elevation = height});
}

void Objects::updateElevation(Person& person, const MapDef* def, Cell before) const {
  const auto height = field_.collision->nextElevation(def, person.elevation, person.cell(), before);
  if (height.remembered) person.elevation = *height.remembered;
}

void Objects::advancePerson(Person& person, const MapDef* def) const {
  // Comes before the test below, so fades and bows also run for people who stand still or are busy
  // with a script.
  if (person.fadeIn && ++*person.fadeIn >= FADE) person.fadeIn.reset();
  if (person.bowFrames > 0) --person.bowFrames;
  if (!person.moving || person.scriptBusy) return;
  // `advance` may change the cell, and the elevation rule needs both the old and the new one.
  const Cell before = person.cell();
  if (person.advance()) updateElevation(person, def, before);
}

void Objects::update() {
  prefetchNextSprite();
  stepTracks();
  const MapDef* def = field_.game.map.def.get();
  // Read once, after the tracks have run. When `begins` is false no new action starts, but steps
  // under way still go on below, so a lock does not stop people between two cells.
  const bool begins = canPeopleMove(), hiding = field_.hideAndSeek->onMap();
  const auto free = [this](const Person& person, Cell to, std::string_view dir) { return mayEnter(person, to, dir); };
  // People draw from the main generator in pool order, so a change in that order or in who is idle
  // shifts the numbers that others get.
  const MovementTypes::Ground ground{free, field_.game.rng.main};
  for (const Ref<ObjectEvent>& object : live_.order) {
    auto* person = dynamic_cast<Person*>(object.get());
    if (!person) continue;
    if (begins && !person->moving && !person->frozen && !person->scriptBusy) {
      if (hiding && field_.hideAndSeek->isHider(*person))
        field_.hideAndSeek->hide(*person);
      else
        MovementTypes::think(*person, ground);
    }
    // Also runs for a step begun just above, so a walk of 16 frames takes 16 updates including
    // this one.
    advancePerson(*person, def);
  }
}

// --- freezing and facing the player

void Objects::freeze(const Value& localId) {
  // No id means everyone. Freezing stops new actions; a step under way still goes on to its end.
  for (const Ref<ObjectEvent>& object : live_.order)
    if (localId.isNone() || object->localId == localId) object->frozen = true;
}

void Objects::release() {
  for (const Ref<ObjectEvent>& object : live_.order) object->frozen = false;
}

static std::string_view towards(Cell from, const PlayerState& player) {
  const Cell way = Cell{player.cellX, player.cellY} - from;
  if (way == Cell{}) return directionOf(player.facing)->opposite;
  // Equal distances go to the vertical: from (5, 5), a player at (8, 4) gives right, one at (7, 7)
  // gives down.
  if (std::abs(way.x) > std::abs(way.y)) return way.x > 0 ? "right" : "left";
  return way.y > 0 ? "down" : "up";
}

void Objects::facePlayer(const Value& localId) {
  ObjectEvent* object = localId == AVATAR ? nullptr : find(localId);
  if (!object) return;
  const std::string_view dir = towards({object->targetX, object->targetY}, *field_.game.player);
  if (object->disguise.isTable()) object->disguise.table()->set("revealing", true);
  auto* person = dynamic_cast<Person*>(object);
  if (!person) {
    object->facing = dir;
    return;
  }
  // A step keeps its facing until `advance` ends it and applies `turnsTo`.
  if (person->moving)
    person->turnsTo = dir;
  else
    person->turn(dir);
}

// --- adding and removing people

const Table* Objects::definitions(std::string_view mapId, const MapDef& def) const {
  // A list in the bundle takes precedence over the map's own, even an empty one. The caller gets a
  // plain pointer and does not own the table.
  const Value events = field_.game.space ? field_.game.space->ensureBundle().get("events")[mapId] : Value();
  for (const char* list : {"objects", "objectEvents"})
    if (const Value rows = events[list]; rows.isTable()) return rows.table();
  return def.objects.get();
}

Value Objects::definition(const Value& localId) const {
  const MapDef* def = field_.game.map.def.get();
  const Table* rows = def ? definitions(field_.game.map.current, *def) : nullptr;
  for (int i = 1; rows && i <= int(rows->length()); ++i) {
    const Value& row = rows->get(i);
    // The same order as in `make`: `localId`, then `index`, then the place in the list counted
    // from 1. The two must agree, or a person could not be traced back to its row.
    const Value id = !row["localId"].isNone() ? row["localId"] : row["index"];
    if (id.isNone() ? localId == i : id == localId) return row;
  }
  return {};
}

void Objects::loadMap(std::string_view id, const MapDef& def) {
  // Needs `game.map` to describe the new map already, because it compares with the current id and
  // the placed world.
  forgetFarMaps();
  // Derived from the main seed without drawing from it, so the main sequence is not disturbed.
  neighbourRandom_.seed = ~field_.game.rng.main.seed;
  const Table* rows = definitions(id, def);
  static const Ref<Table> NOBODY = list();
  ObjectEventPool pool = std::move(*spawnFromDefs(rows ? *rows : *NOBODY, def, id));
  // When the rows come from the bundle, those marked `runtime` in the map's own table are still
  // missing. When both are the same table, they have already been passed on above.
  if (def.objects && def.objects.get() != rows)  // people whom mods have added since the dataset was loaded
    for (const auto& [place, row] : *def.objects)
      if (row["runtime"].truthy()) pool.order.push_back(make(row, id, place.whole()));
  adoptPool(std::move(pool));
}

void Objects::reset() {
  for (const auto& track : std::exchange(tracks_, {})) track->over = true;
  live_ = {};
  preparing_.clear();
}

void Objects::addExtra(const Ref<ObjectEvent>& object) {
  removeExtra(object->localId);
  live_.order.push_back(object);
}

ObjectEvent* Objects::spawn(const Value& def) {
  // The number counts only if the row has neither `localId` nor `index`. The pool owns the result,
  // so the pointer is good only while the object stays there.
  const Ref<ObjectEvent> made = make(def, live_.mapId, int(live_.order.size()) + 1);
  addExtra(made);
  return made.get();
}

bool Objects::removeExtra(const Value& localId) {
  return std::erase_if(live_.order, [&](const Ref<ObjectEvent>& object) { return object->localId == localId; }) > 0;
}

void Objects::removeObject(const Value& localId) {
  // This `Ref` keeps the object alive to the end, even if a call below takes it out of the pool.
  const Ref<ObjectEvent> object(localId == AVATAR ? nullptr : find(localId));
  const Value def = object ? object->def : definition(localId);
  if (const int flag = def["flag"].whole(); flag > 0) field_.game.flags.setFlag(Value(field_.game.session), flag, true);
  endTrack(localId);
  std::erase(live_.order, object);
}

void Objects::addObject(const Value& localId) {
  if (localId == AVATAR) return;
  if (ObjectEvent* object = find(localId)) {
    object->hidden = object->invisible = false;
    return;
  }
  if (const Value def = definition(localId); !def.isNone()) spawn(def);
}

void Objects::syncFlagVisibility(int flag, bool value) {
  if (flag <= 0) return;
  if (value) field_.ghosts->hide(flag);
  if (value) {
    std::erase_if(live_.order, [&](const Ref<ObjectEvent>& object) { return object->def["flag"] == flag; });
    return;
  }
  const MapDef* def = field_.game.map.def.get();
  const Table* rows = def && live_.mapId == field_.game.map.current ? definitions(live_.mapId, *def) : nullptr;
  for (int i = 1; rows && i <= int(rows->length()); ++i) {
    if (!(rows->get(i)["flag"] == flag)) continue;
    // Made before the test, since `make` settles its number. One already present stays as it is.
    const Ref<ObjectEvent> made = make(rows->get(i), live_.mapId, i);
    if (!find(made->localId)) live_.order.push_back(made);
  }
}

void Objects::applyChangedFlags() {
  const MapDef* def = field_.game.map.def.get();
  const Table* rows = def ? definitions(live_.mapId, *def) : nullptr;
  for (int i = 1; rows && i <= int(rows->length()); ++i) {
    const Value& row = rows->get(i);
    if (const int flag = row["flag"].whole(); flag > 0)
      syncFlagVisibility(flag, field_.game.flags.getFlag(Value(field_.game.session), flag));
    if (row["runtime"].truthy() && !find(row["localId"])) live_.order.push_back(make(row, live_.mapId, i));  // added by a mod
  }
}

// --- starting positions. Scripts may set them before the people of the current map exist.

// A save may put the avatar on a cell where a person starts: that person starts next to it.
void Objects::makeRoom(Cell taken) {
  for (const Ref<ObjectEvent>& object : live_.order) {
    auto* person = dynamic_cast<Person*>(object.get());
    if (!person || !isSolid(*person) || person->cell() != taken) continue;
    for (const Direction& way : DIRECTIONS)
      if (const Cell to = taken + way.delta; mayEnter(*person, to, way.name)) {
        // `home` remains the starting cell, so the range is still measured from there. If no side
        // is free, the person stays where it is.
        person->place(to);
        break;
      }
  }
}

void Objects::setObjectXY(const Value& localId, int x, int y) {
  if (localId == AVATAR) return field_.player->place({x, y});
  // Saved before the tests below, so it also counts when the person does not exist yet and `make`
  // places it later.
  saveObjectState("perm", localId, Value(table({{"x", x}, {"y", y}})));
  if (live_.mapId != field_.game.map.current) return;
  auto* person = dynamic_cast<Person*>(find(localId));
  if (!person) return;
  person->place({x, y});
  // Otherwise a wandering person would still keep to the range around its old place.
  person->home = {x, y};
  // 0 and 15 meet all levels and do not tell which one the person is on, so it keeps its own.
  if (const auto height = field_.collision->elevationAt(x, y); height && *height && *height != EVERY_LEVEL) person->elevation = *height;
}

void Objects::copyObjectXYToPerm(const Value& localId) {
  ObjectEvent* object = localId == AVATAR ? nullptr : find(localId);
  // A person led over from another map would be saved under this map's id and could displace one
  // with the same number.
  if (!object || !object->foreignMap.isNone()) return;
  // Takes the target, so a person in mid-step is saved where it will arrive.
  saveObjectState("perm", localId, Value(table({{"x", object->targetX}, {"y", object->targetY}})));
  if (auto* person = dynamic_cast<Person*>(object)) person->home = {person->targetX, person->targetY};
}

// Changes nothing on a person already there; `make` reads it when the person is next created.
void Objects::setMovementType(const Value& localId, int type) { saveObjectState("movementType", localId, type); }

void Objects::saveObjectState(const char* what, const Value& localId, const Value& value) {
  Gen3Session& session = field_.session();
  if (!session.objectState) session.objectState = table();
  session.objectState->child(field_.game.map.current).child(what).set(localId, value);
}

Value Objects::savedObjectState(std::string_view mapId, const char* what, const Value& localId) const {
  const Value all = field_.session().objectState ? field_.session().objectState->get(mapId)[what] : Value();
  return all.isTable() ? all.table()->get(localId) : Value();
}

// Drops changed positions and movements on maps that are no longer in sight.
void Objects::forgetFarMaps() {
  Table* all = field_.session().objectState.get();
  if (!all) return;
  const MapState& map = field_.game.map;
  // Collected first, because removing entries while walking through the table could disturb the
  // loop.
  std::vector<Value> far;
  for (const auto& [id, state] : *all)
    if (!(id == map.current) && std::ranges::none_of(*map.world, [&id = id](const MapState::Placed& placed) { return id == placed.id; }))
      far.push_back(id);
  for (const Value& id : far) all->set(id, {});
}

Ref<ObjectEvent> Objects::make(const Value& row, std::string_view mapId, int place) const {
  auto made = base::make<Person>();
  Person& person = *made;
  person.def = row;
  person.localId = !row["localId"].isNone() ? row["localId"] : !row["index"].isNone() ? row["index"] : Value(place);
  const Value moved = savedObjectState(mapId, "perm", person.localId), type = savedObjectState(mapId, "movementType", person.localId);
  // Saved state replaces the position and the movement type alone; the rest still comes from the
  // row.
  const Value& from = moved.isNone() ? row : moved;
  person.movement = type.isNone() ? row["movementType"].whole() : type.whole();
  person.range = row["range"].whole();
  constexpr int FAR = 4096;  // beyond any map; limits what a damaged save may contain
  // A saved x of 100000 becomes 4096, which keeps the pixel position computed in `place` small.
  person.home = {std::clamp(from["x"].whole(), -FAR, FAR), std::clamp(from["y"].whole(), -FAR, FAR)};
  person.place(person.home);
  // A missing or unknown facing falls back to that of the movement type, since `pace` relies on a
  // valid direction.
  const Direction* facing = directionOf(row["facing"].text());
  person.facing = facing ? facing->name : MovementTypes::initialFacing(person.movement);
  person.elevation = row["elevation"].whole(3);
  person.passable = row["passable"].truthy();
  const Space* space = field_.game.space;
  const Value look = !row["graphicsId"].isNone() ? row["graphicsId"] : !row["gfx"].isNone() ? row["gfx"] : row["graphics"];
  person.graphicsId = space && look.isNumber() ? space->resolveObjectGraphicsId(row) : look;
  return made;
}

}  // namespace gen3
