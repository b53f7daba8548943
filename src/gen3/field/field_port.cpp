// `FieldPort`, the field's interface for lower layers: passes calls on to its services.
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/bike.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/doors.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

// A fade counts as busy only while it also locks the input. The HUD and the fade may be missing
// and then do not count.
bool Field::uiBusy() {
  return battles->isActive() || scriptRunning() || (game.hud && game.hud->busy()) ||
         (game.fade && game.fade->isActive() && game.fade->lockInput);
}

// The services are used here without a null test, so the field must have them before one of these
// calls arrives.
void Field::startSurfing(Done done) { player->startSurfing(std::move(done)); }
void Field::setVisible(bool visible) { player->setVisible(visible); }
void Field::scriptFace(std::string_view dir) { player->scriptFace(dir); }
void Field::syncSavePosition() { player->syncSavePosition(); }
bool Field::getOnOff(std::string_view bicycle) { return bike->getOnOff(bicycle); }
void Field::resetPlayer(int x, int y, std::string_view facing) { player->reset(x, y, facing); }

ObjectEvent* Field::find(const Value& localId) { return objects->find(localId); }
ObjectEvent* Field::objectAt(int x, int y) { return objects->at(x, y); }
void Field::freeze(const Value& localId) { objects->freeze(localId); }
void Field::release() { objects->release(); }
void Field::facePlayer(const Value& localId) { objects->facePlayer(localId); }
// `done` is moved on, so the object service becomes its holder and nothing here calls it.
void Field::startTrack(const Value& localId, const std::vector<MovementAction>& actions, Done done) {
  objects->startTrack(localId, actions, std::move(done));
}
void Field::removeObject(const Value& localId) { objects->removeObject(localId); }
void Field::addObject(const Value& localId) { objects->addObject(localId); }
void Field::setObjectXY(const Value& localId, int x, int y) { objects->setObjectXY(localId, x, y); }
void Field::copyObjectXYToPerm(const Value& localId) { objects->copyObjectXYToPerm(localId); }
void Field::syncFlagVisibility(int flag, bool value) { objects->syncFlagVisibility(flag, value); }
// The type meant here is the movement type, which decides which setter of the service is called.
void Field::setObjectType(const Value& localId, int movementType) { objects->setMovementType(localId, movementType); }

LayoutNative* Field::ensureMidLayout(std::string_view id) { return map->ensureMidLayout(id); }
void Field::setMetatile(int x, int y, int mid, bool impassable) { travel->setMetatile(x, y, mid, impassable); }
std::optional<int> Field::behavior(int x, int y) { return collision->behavior(x, y); }
bool Field::canEnter(int x, int y) { return collision->canEnter(x, y, {}); }
// Scripts give just a cell; the door is looked for on the map that is current at the time of the
// call, as in `closeDoor`.
void Field::openDoor(int x, int y) { doors->open(game.map.current, x, y, {}, {}); }
void Field::closeDoor(int x, int y) { doors->close(game.map.current, x, y, {}, {}); }
bool Field::doorBusy() { return doors->isBusy(); }

bool Field::warpBusy() { return warp->isBusy(); }
void Field::request(std::string_view id, int x, int y, std::string_view facing, const WarpOptions& options) {
  warp->request(id, x, y, facing, options);
}
bool Field::startTeleport(std::string_view id, int x, int y) {
  // The caller names the destination, and the player's present cell is added here as the last
  // argument. `startFall` does the same.
  return warp->startTeleport(id, x, y, {game.player->cellX, game.player->cellY});
}
bool Field::startFall(std::string_view id, int x, int y) { return warp->startFall(id, x, y, {game.player->cellX, game.player->cellY}); }
// `warp` may be a plain map id or a table. A table with map "A", x 5 and y 8 gives the map "A" and
// the cell (5, 8); the text "A" gives the map without a cell. Only `x` is tested for being a
// number, so a table that has `x` must give `y` too.
void Field::respawnAtHeal(const Value& options) {
  const Value place = options["warp"];
  travel->respawnAtHeal({.fieldMove = options["fieldMove"].truthy(),
                         .map = place.isText() ? place.text() : place["map"].text(),
                         .cell = place["x"].isNumber() ? std::optional(Cell{place["x"].whole(), place["y"].whole()}) : std::nullopt});
}
void Field::setHealPoint(std::string_view id, int x, int y) { travel->setHealPoint(id, x, y); }
bool Field::setRespawn(int healLocation) { return travel->setRespawn(healLocation); }
// Without a map id in `pick.dest` the section and `dez` alone determine the flight. Otherwise the
// chosen place is passed by pointer; it is a local variable, so the pointer is good only until the
// call returns.
bool Field::flyTo(const Value& section, const Value& dez, const Value& pick) {
  const Value dest = pick["dest"];
  if (!dest["map"].isText()) return travel->flyTo(section, dez);
  const Travel::FlyDestination place{.map = std::string(dest["map"].text()), .x = dest["x"].whole(), .y = dest["y"].whole()};
  return travel->flyTo(section, dez, &place);
}

int Field::weather() { return weatherService->get(); }
void Field::setWeather(int id) { weatherService->setWeather(id); }
void Field::applyWeather(int id) { weatherService->apply(id); }
int Field::getFlashLevel() { return view->getFlashLevel(); }
void Field::setFlashLevel(int level) { view->setFlashLevel(level); }
void Field::animateFlashLevel(int from, int to) { view->animateFlashLevel(from, to); }

void Field::setFieldEffectArgument(int slot, int value) { effects->setFieldEffectArgument(slot, value); }
bool Field::doFieldEffect(int number) { return effects->doFieldEffect(number); }
bool Field::isFieldEffectActive(int number) { return effects->isFieldEffectActive(number); }
void Field::waitFieldEffect(int number, Done done) { effects->waitFieldEffect(number, std::move(done)); }

// The callbacks in a request's table are script functions that take one string.
static BattleRequest requestFrom(const Value& request) {
  // A name that is missing or holds no function gives an empty `std::function`, which throws when
  // called, so the receiver has to test it first. The script value is captured by copy, because
  // the returned function may be called long after this one has ended.
  auto callback = [&](std::string_view name) -> std::function<void(std::string_view)> {
    const Value tell = request[name];
    if (!tell.isFunction()) return {};
    return [tell](std::string_view word) {
      const Value arguments[] = {word};
      tell.function()->call(arguments);
    };
  };
  // A missing `fade` means true, while the other flags are false when missing: a request with just
  // `wild` set gives wild, single, not headless and with a fade. `facts` carries the whole table
  // on for whatever is not picked out here.
  return {.wild = request["wild"].truthy(),
          .isDouble = request["double"].truthy(),
          .headless = request["headless"].truthy(),
          .fade = !request["fade"].is(false),
          .facts = request,
          .done = callback("done"),
          .cancel = callback("cancel"),
          .failed = callback("failed")};
}
// The table is translated before the battle service is called, in the same way for the three kinds
// of start, so defaults belong in `requestFrom`.
Result<> Field::startBattle(const Value& foe, const Value& request) { return battles->start(foe, requestFrom(request)); }
Result<> Field::startWild(const Value& encounter, const Value& request) { return battles->startWild(encounter, requestFrom(request)); }
Result<> Field::startFirstBattle(const Value& request) { return battles->startFirstBattle(requestFrom(request)); }
std::optional<int> Field::wildHeldItem(int species, bool variantCave) { return encounters->wildHeldItem(species, variantCave); }
void Field::setWildBattle(int species, int level, int item) { encounters->setWildBattle(species, level, item); }
// An empty value tells the script that no wild battle is pending. A missing item becomes 0, so the
// table has a number in each of its fields.
Value Field::takePendingWild() {
  const auto pending = encounters->takePendingWild();
  if (!pending) return {};
  return table({{"species", pending->species}, {"level", pending->level}, {"item", pending->item.value_or(0)}});
}

}  // namespace gen3
