#include "gen3/field/field_move_show.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

void FieldMoveShowDez::start(const Value& dez, const Options& options, std::function<void()> done) {}
void FieldMoveShowDez::step() {}
void FieldMoveShowDez::draw() {}
void FieldMoveShowDez::reset() {}
void FieldMoveShowDez::invalidate() {}

}  // namespace gen3
