#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto Field::interact() -> bool { return {}; }
auto Field::tryWalkIntoSign(std::string_view dir, bool probe) -> bool { return {}; }
void Field::pollRuntimeTalk() {}

}  // namespace gen3
