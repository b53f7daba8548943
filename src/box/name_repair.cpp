/*
 * Decodes stored name bytes again for Japanese creatures and replaces names in place, in a save or
 * throughout the warehouse, including archived forms and departed entries.
 */
#include "box/name_repair.hpp"

#include "box/trainer_replacer.hpp"
#include "creatures/text_ir.hpp"

namespace box {

using creatures::TextIr;

static bool repaired(const Value& dez) {
  static constexpr std::pair<const char*, const char*> NAMES[] = {
      {"nickname", "nicknameRaw"}, {"otName", "otNameRaw"}, {"ot", "otNameRaw"}};
  if (!dez.isTable() || !(dez["language"] == TextIr::JAPANESE)) return false;
  bool changed = false;
  for (const auto& [field, bytes] : NAMES) {
    const Value shown = dez[field], raw = dez["cartExtra"][bytes];
    // A name is replaced only if it is exactly what the Western character set makes of the bytes.
    // Names changed since then stay, and a corrected name no longer matches on the next run unless
    // both readings are equal.
    if (!shown.isText() || !raw.isText() || !(shown == TextIr::name(raw.text(), TextIr::ENGLISH))) continue;
    const std::string name = TextIr::name(raw.text(), TextIr::JAPANESE);
    changed |= !(shown == name);
    dez.table()->set(field, name);
  }
  return changed;
}

bool NameRepair::save(const Value& save) {
  bool changed = false;
  for (const Ref<Table>& dez : TrainerReplacer::monsOf(save, 3)) changed |= repaired(dez);
  return changed;
}

// Archives are searched whatever the entry's current generation is, since a converted entry may
// hold a generation 3 form. `|=` doesn't short-circuit, so later forms are still visited after a
// change.
static bool entryRepaired(const Value& entry) {
  bool changed = entry["generation"] == 3 && repaired(entry["dez"]);
  if (const Table* archives = entry["archives"].table())
    for (const auto& [i, form] : *archives) changed |= entryRepaired(form);
  return changed;
}

bool NameRepair::store(const Value& state) {
  bool changed = false;
  for (const auto& [number, box] : *state["boxes"].table())
    for (const auto& [slot, entry] : *box["mons"].table()) changed |= entryRepaired(entry);
  if (const Table* gone = state["departures"].table())
    for (const auto& [id, departure] : *gone) changed |= entryRepaired(departure["entry"]);
  return changed;
}

}  // namespace box
