#include "gen3/field/ghosts.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

void Ghosts::sync() {}
void Ghosts::update() {}
auto Ghosts::forDraw(std::string_view mapId) const -> const std::vector<Ref<ObjectEvent>>* { return {}; }
auto Ghosts::blocksOn(std::string_view mapId, const MapDef& def, int tx, int ty) -> bool { return {}; }
void Ghosts::capture(std::string_view mapId) {}
auto Ghosts::adopt(std::string_view mapId) -> bool { return {}; }
void Ghosts::clear() {}

}  // namespace gen3
