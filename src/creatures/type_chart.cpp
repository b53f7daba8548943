/*
 * Walks the matchup list from front to back and hands the visitor the multiplier of every row that
 * fits. Combining the multipliers is left to the visitor.
 */
#include "creatures/type_chart.hpp"

namespace creatures {

static bool lists(const Value& types, const Value& type) {
  // Indices start at 1; a value that is no table lists nothing.
  for (size_t i = 1; types.isTable() && i <= types.table()->length(); ++i)
    if (types.table()->get(double(i)) == type) return true;
  return false;
}

void TypeChart::rows(const Value& matchups, std::string_view moveType, const Value& defenderTypes, FunctionRef<void(int)> visit) {
  const Table* list = matchups.table();
  for (size_t i = 1, count = list ? list->length() : 0; i <= count; ++i) {
    const Table* row = list->get(double(i)).table();  // no copies: a battle asks for all rows many times a turn
    // A defender with two types can meet two rows, so one call may visit twice.
    if (row && row->get("attacker") == moveType && lists(defenderTypes, row->get("defender"))) visit(row->get("multiplier").whole(10));
  }
}

}  // namespace creatures
