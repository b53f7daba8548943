#include "gen2/session/kivdex_text.hpp"

namespace gen2 {

void KivdexText::apply(Table& data) {
  const Table* species = data.get("kivvet").table();
  if (!species) return;
  for (const auto& [id, row] : *species) {
    const Table* patch = row["dexEntry"].table();
    if (!patch) continue;
    Table& entry = data.child("gen2Kivdex").child(id.text());
    for (const auto& [field, value] : *patch) entry.set(field, value);
  }
}

}  // namespace gen2
