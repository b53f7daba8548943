// Power points: restoring them, and raising their maximum.
#include "gen3/items/item_use.hpp"

namespace gen3 {
namespace {

struct PpEffect {
  bool up = false, max = false, one = false;
  std::optional<int> heal;
  std::optional<Kivvet::Tiers> friendship;
  explicit operator bool() const { return up || max || heal; }
};

// Bytes 4 and 5 are sets of bits, and from byte 6 on stand the parameters of those bits, so a
// parameter that is of no use here must still be consumed to reach the next. With 0x0C in byte 4
// and then 5 and 10 from byte 6, bit 4 takes the 5 and heal becomes 10. Fewer than six bytes give
// an empty effect, for which plan finds no changes.
PpEffect readPpEffect(std::span<const int> bytes) {
  PpEffect effect;
  if (bytes.size() < 6) return effect;
  size_t at = 6;  // parameters follow in the order of their bits
  auto next = [&] { return at < bytes.size() ? bytes[at++] : 0; };
  for (int bit : {1, 2, 4})
    if (bytes[4] & bit) next();
  effect.up = bytes[4] & 0x20;
  effect.max = bytes[5] & 0x10;
  if (bytes[4] & 8) {
    effect.heal = next();
    effect.one = bytes[4] & 0x10;
  }
  for (int bit : {1, 2, 4, 8})
    if (bytes[5] & bit) next();
  if (bytes[5] & 0xE0) {
    // A tier whose bit is clear takes no parameter and keeps its initial value. The parameters are
    // signed bytes: 255 becomes -1.
    effect.friendship = Kivvet::Tiers{};
    for (size_t tier = 0; tier < 3; ++tier)
      if (bytes[5] & 0x20 << tier)
        if (int value = next(); true) (*effect.friendship)[tier] = value >= 128 ? value - 256 : value;
  }
  return effect;
}

struct Change {
  int slot, pp;
  std::optional<int> bonus, max;
};

int listed(const Ref<Table>& list, int slot) { return list ? list->get(slot).whole() : 0; }

// Works out the new values without writing them, so that ppItemHasEffect and changePp decide by
// the same rules. Raising goes before healing: an effect that has both never reaches the heal
// branch.
std::vector<Change> plan(const Kivvet& kivvet, const Creature& dez, const PpEffect& effect, int chosen) {
  std::vector<Change> changes;
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const int move = dez.move(slot), bonus = dez.ppBonus(slot), maximum = kivvet.maxPpOf(move, bonus), pp = listed(dez.pp, slot);
    if (!move) continue;
    if (effect.up || effect.max) {
      if (slot != chosen || bonus >= 3 || (!effect.max && maximum <= 4)) continue;
      const int more = effect.max ? 3 : bonus + 1, raised = kivvet.maxPpOf(move, more);
      // The current PP grow by as much as the maximum does: 20 of 35, with a raised maximum of 42,
      // become 27 of 42.
      changes.push_back({slot, pp + raised - maximum, more, raised});
    } else if (effect.heal && (!effect.one || slot == chosen) && pp != maximum) {
      changes.push_back({slot, std::min(maximum, pp + *effect.heal), {}, {}});
    }
  }
  return changes;
}

}  // namespace

bool ItemUse::ppItemNeedsMove(const Value& item) const {
  const PpEffect does = readPpEffect(effect(item));
  return does.one || does.up || does.max;
}

bool ItemUse::ppItemHasEffect(const Creature& dez, const Value& item, int moveSlot) const {
  return !plan(*game_.kivvet, dez, readPpEffect(effect(item)), moveSlot).empty();
}

bool ItemUse::changePp(Creature& dez, std::span<const int> effect, int moveSlot) const {
  const std::vector<Change> changes = plan(*game_.kivvet, dez, readPpEffect(effect), moveSlot);
  // The loop writes through both lists, so they must exist by now; plan has already read a missing
  // one as 0 PP.
  if (!dez.pp) dez.pp = list();
  if (!dez.maxPp) dez.maxPp = list();
  for (const Change& change : changes) {
    dez.pp->set(change.slot, change.pp);
    // A heal leaves bonus and max empty together, so it must stop before they are dereferenced.
    if (!change.bonus) continue;
    dez.maxPp->set(change.slot, *change.max);
    dez.setPpBonus(change.slot, *change.bonus);
  }
  return !changes.empty();
}

bool ItemUse::applyPpItem(Creature& dez, const Value& item, int moveSlot) {
  const std::vector<int> bytes = effect(item);
  if (!changePp(dez, bytes, moveSlot)) return false;
  // Friendship changes only after PP did; a refused item has returned above.
  if (const auto friendship = readPpEffect(bytes).friendship) game_.kivvet->itemFriendship(dez, *friendship, here());
  return true;
}

std::string ItemUse::ppItemText(const Creature& dez, const Value& item, int moveSlot) const {
  const PpEffect does = readPpEffect(effect(item));
  if (!does.up && !does.max) return rom("gText_PPWasRestored");
  return rom("gText_MovesPPIncreased", game_.kivvet->moveName(dez.move(moveSlot)).value_or(""));
}

}  // namespace gen3
