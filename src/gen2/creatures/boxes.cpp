/*
 * Decides whether a box can take a creature, and rests and heals it once it is in.
 */
#include "gen2/creatures/boxes.hpp"

#include "creatures/boxes.hpp"
#include "gen2/creatures/mail.hpp"
#include "gen2/session/save.hpp"

namespace gen2 {

void Boxes::enterBox(Dez& dez, const Value& data) {
  dez.status.reset();
  dez.statusTurns.reset();
  dez.toxicCounter.reset();
  dez.volatiles = nullptr;
  dez.hp = dez.maxHp;
  Dez::restoreAllPp(dez, data);
}

// A missing party or box counts as empty, so it has room.
bool Boxes::roomFor(const Table& save) {
  const Table* party = save.get("party").table();
  if (!party || party->length() < size_t(Dez::PARTY_SIZE)) return true;
  for (int box = 1; box <= Save::BOXES; ++box)
    if (const Table* held = save.get("boxes")[box].table(); !held || held->length() < size_t(Save::BOX_SIZE)) return true;
  return false;
}

std::optional<int> Boxes::deposit(Game& game, Table& save, const Ref<Dez>& dez) {
  if (!dez || Mail::dezHoldsMail(*dez)) return {};
  auto box = creatures::Boxes::deposit(save, dez, Save::BOXES);
  // Only after a box took it: a creature that is refused keeps its HP, PP and status.
  if (box) enterBox(*dez, game.data);
  return box;
}

}  // namespace gen2
