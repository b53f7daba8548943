#include "gen3/field/collision.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

void Collision::clear() {
  mapId_.clear();
  mapDef_ = nullptr;
  width_ = height_ = 0;
  grid_.clear();
  warps_.clear();
}

bool Collision::bindMap(std::string_view mapId, const Ref<MapDef>& def) {
  clear();
  mapId_ = mapId, mapDef_ = def;
  const LayoutNative* layout = def ? def->midLayout.get() : nullptr;
  if (!layout) return false;
  grid_ = layout->collArray();
  width_ = layout->width, height_ = layout->height;
  installWarps(*def);
  return true;
}

auto Collision::patchCell(std::string_view mapId, const MapDef* def, int x, int y) -> bool { return {}; }
auto Collision::cell(int cx, int cy) const -> int { return {}; }
auto Collision::behaviorOn(const MapDef* def, int cx, int cy) const -> Behaviors::Id { return {}; }
auto Collision::behaviorOf(std::string_view pair, int mid) const -> Behaviors::Id { return {}; }
auto Collision::worldBehavior(int cx, int cy) const -> Behaviors::Id { return {}; }
auto Collision::isWalkable(int cx, int cy) const -> bool { return {}; }
auto Collision::isGrass(int cx, int cy) const -> bool { return {}; }
auto Collision::isWater(int cx, int cy) const -> bool { return {}; }
auto Collision::isWaterOn(const MapDef* def, int cx, int cy, std::optional<int> code) const -> bool { return {}; }
auto Collision::elevationOn(const MapDef* def, int cx, int cy) const -> std::optional<int> { return {}; }
auto Collision::elevationMismatchOn(const MapDef* def, std::optional<int> elevation, int cx, int cy) const -> bool { return {}; }
auto Collision::nextElevation(const MapDef* def, int current, Cell now, Cell before) const -> Elevations { return {}; }
auto Collision::isSurfDismount(int cx, int cy, int elevation) const -> bool { return {}; }
auto Collision::directionallyImpassableOn(const MapDef* def, std::optional<Cell> from, int tx, int ty, std::string_view dir) const -> bool {
  return {};
}
auto Collision::rotatingGateCollision(std::string_view dir, int x, int y) const -> bool { return {}; }
auto Collision::refusal(int tx, int ty, const EnterOptions& options) const -> Refusal { return {}; }
void Collision::installWarps(const MapDef& def) {}
auto Collision::warpAt(int cx, int cy) const -> Value { return {}; }
auto Collision::resolveWarpDestination(const Value& warp) const -> std::optional<Destination> { return {}; }
auto Collision::noteDynamicWarpEntry(std::string_view destMap, int destX, int destY, std::optional<Cell> source) -> bool { return {}; }
auto Collision::isDoorWarp(int cx, int cy) const -> std::optional<WarpHit> { return {}; }
auto Collision::isExitWarp(int cx, int cy) const -> std::optional<WarpHit> { return {}; }
auto Collision::isEscalatorWarp(int cx, int cy) const -> std::optional<WarpHit> { return {}; }
auto Collision::isArrowWarp(int cx, int cy, std::string_view dir) const -> std::optional<WarpHit> { return {}; }
auto Collision::isStairWarp(int cx, int cy, std::string_view dir) const -> std::optional<WarpHit> { return {}; }
auto Collision::arrowWarpDir(Behaviors::Id id) -> std::string_view { return {}; }
auto Collision::stairWarpDir(Behaviors::Id id) -> std::string_view { return {}; }
auto Collision::stairArrivalFacing(Behaviors::Id id) -> std::string_view { return {}; }
auto Collision::arrivalFacing(Behaviors::Id id, std::string_view storedDir) -> std::string_view { return {}; }
auto Collision::destArrivalFacing(std::string_view destMap, int destX, int destY, std::string_view storedDir) const -> std::string_view {
  return {};
}
auto Collision::stairSpeeds(Behaviors::Id id) -> Cell { return {}; }
auto Collision::tryWarpAt(int cx, int cy, std::string_view facing, bool arrow) -> bool { return {}; }
auto Collision::ledgeLanding(int fromX, int fromY, std::string_view dir) const -> std::optional<Cell> { return {}; }
auto Collision::connectionLanding(const MapDef& dest, const Connection& connection, std::string_view dir, int fromX, int fromY)
    -> std::optional<Cell> {
  return {};
}
auto Collision::tryConnection(int fromX, int fromY, std::string_view dir, bool run) -> bool { return {}; }
auto Collision::scriptConnection(int fromX, int fromY, std::string_view dir) -> std::optional<Cell> { return {}; }

}  // namespace gen3
