/*
 * Walks the species once: a named one that the order lacks is appended to it, and a `dexEntry` is
 * merged field by field, so fields that the patch does not name keep their value.
 */
#include "gen2/session/kivdex_text.hpp"

#include <set>

namespace gen2 {

void KivdexText::apply(Table& data) {
  const Table* species = data.get("kivvet").table();
  if (!species) return;
  Table* order = data.get("gen2Kivdex")["order"].table();
  std::set<std::string> listed;
  for (size_t i = 1; order && i <= order->length(); ++i) listed.emplace(order->get(double(i)).text());
  for (const auto& [id, row] : *species) {
    if (order && row["name"].isText() && !listed.contains(std::string(id.text()))) order->append(id);
    const Table* patch = row["dexEntry"].table();
    if (!patch) continue;
    Table& entry = data.child("gen2Kivdex").child(id.text());
    for (const auto& [field, value] : *patch) entry.set(field, value);
  }
}

}  // namespace gen2
