#include "gen3/field/objects.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto ObjectEventPool::find(const Value& localId) const -> ObjectEvent* { return {}; }
void Objects::loadMap(std::string_view id, const MapDef& def) {}
void Objects::reset() {}
void Objects::update() {}
auto Objects::find(const Value& localId) const -> ObjectEvent* { return {}; }
auto Objects::at(int x, int y) const -> ObjectEvent* { return {}; }
auto Objects::forDraw() const -> const std::vector<Ref<ObjectEvent>>& { return live_.order; }
auto Objects::blocks(int x, int y, const Value& exceptId, std::optional<int> elevation) const -> bool { return {}; }
auto Objects::playerBlocks(int x, int y) const -> bool { return {}; }
void Objects::freeze(const Value& localId) {}
void Objects::release() {}
void Objects::facePlayer(const Value& localId) {}
void Objects::startTrack(const Value& localId, std::vector<MovementAction> actions, std::function<void()> done) {}
auto Objects::tracking(const Value& localId) const -> bool { return {}; }
void Objects::removeObject(const Value& localId) {}
void Objects::addObject(const Value& localId) {}
void Objects::setObjectXY(const Value& localId, int x, int y) {}
void Objects::copyObjectXYToPerm(const Value& localId) {}
void Objects::syncFlagVisibility(int flag, bool value) {}
auto Objects::carryOut(int dx, int dy) -> Carried { return {}; }
auto Objects::walkPhase(const ObjectEvent& object) const -> int { return {}; }
auto Objects::fadeAlpha(const ObjectEvent& object) const -> std::optional<double> { return {}; }
auto Objects::spawnFromDefs(const Table& defs, const MapDef& def, std::string_view mapId) -> std::shared_ptr<ObjectEventPool> { return {}; }
void Objects::poolForDraw(const ObjectEventPool& pool, std::vector<Ref<ObjectEvent>>& into) const {}
void Objects::tickPool(ObjectEventPool& pool, const MovementContext& context) {}
void Objects::adoptPool(ObjectEventPool pool) {}
auto Objects::prefetchMap(std::string_view mapId, const MapDef& def, int priority) -> bool { return {}; }
auto Objects::preparationReady(std::string_view mapId, const MapDef& def) const -> bool { return {}; }

}  // namespace gen3
