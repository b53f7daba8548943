/*
 * Brings a save to the list of boxes before it stores a creature there.
 */
#include "creatures/boxes.hpp"

namespace creatures {

void Boxes::convertOldSave(Table& save, int count) {
  Table& boxes = save.child("boxes");
  // Missing boxes come first, so that box 1 exists for the old creatures; count must be at least
  // 1.
  for (int i = 1; i <= count; ++i)
    if (!boxes.get(i).isTable()) boxes.set(i, list());
  const Table* single = save.get("box").table();
  if (!single) return;
  for (const auto& [i, creature] : *single) boxes.get(1).table()->append(creature);  // an old box may hold more than it should
  save.set("box", {});
}

std::optional<int> Boxes::deposit(Table& save, const Value& creature, int count) {
  convertOldSave(save, count);
  int current = std::clamp(save.get("currentBox").whole(1), 1, count);
  for (int i = 0; i < count; ++i) {
    // Goes round once from the current box: with 12 boxes, 11 is followed by 12, then 1.
    int number = (current - 1 + i) % count + 1;
    Table& box = *save.get("boxes")[number].table();
    if (box.length() >= SIZE) continue;
    box.append(creature);
    return number;
  }
  return {};
}

}  // namespace creatures
