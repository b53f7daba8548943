// What items of the bag do on the field: fishing, riding, escaping from a cave, starting scripts.
#include "gen3/field/bike.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

std::pair<bool, std::string> Field::listenForItems() {
  ItemfinderAnswer answer = scanForItems();
  return {answer.found, std::move(answer.text)};
}

// A waterfall is refused even though it is water. On foot, other water ahead is enough; while
// surfing, the tile must also be surfable.
bool Field::canFish() {
  const Cell ahead = facingCell();
  const Behaviors::Id behaviour = collision->behavior(ahead.x, ahead.y);
  if (Behaviors::isWaterfall(behaviour) || !collision->isWater(ahead.x, ahead.y)) return false;
  return !game.player->surfing || Behaviors::isSurfable(behaviour);
}

bool Field::onRail() { return bike->onRail(); }
bool Field::bikingDisallowed() { return bike->bikingDisallowedByPlayer(); }

// The rope sequence calls back with the place to appear at, and the respawn happens there and not
// here. The callback holds `this`, so the field has to outlive the sequence.
void Field::leaveByRope(std::string_view id, int x, int y) {
  warp->startEscapeRope(id, x, y, [this](std::string_view there, int toX, int toY) {
    travel->respawnAtHeal({.fieldMove = true, .map = there, .cell = Cell{toX, toY}});
  });
}

// Without a script space the answer is false, the same as for a label that does not start.
bool Field::startScript(std::string_view label, const Value& localId) { return game.space && game.space->startLabel(label, localId); }

}  // namespace gen3
