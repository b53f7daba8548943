#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

void Field::runFieldMove(const FieldMoveResult& result) {}

}  // namespace gen3
