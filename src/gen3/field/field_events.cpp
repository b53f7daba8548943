#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto Field::bgEvents(std::string_view map) const -> Value { return {}; }
auto Field::coordEvents() const -> Value { return {}; }
auto Field::hiddenItemAt(int x, int y) const -> Value { return {}; }
auto Field::pickUpHiddenItem(const Value& hidden) -> bool { return {}; }
auto Field::useItemfinder() -> bool { return {}; }
auto Field::tryCoordEvents(int cx, int cy) -> bool { return {}; }
auto Field::onBoulderMoved(ObjectEvent& boulder) -> bool { return {}; }
void Field::pollObtainSequence() {}

}  // namespace gen3
