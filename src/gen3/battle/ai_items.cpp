/*
 * Keeps the opposing trainer's items for a battle and turns one into an action when it would help.
 * aiStockItems fills the stock in the shared AiHistory, which must already exist. aiTakeItem goes
 * through the places and asks what each item would do now; aiTakeStocked takes a given item
 * without asking. Both end in `take`, which empties the place, so making the action already spends
 * the item.
 */
#include "gen3/battle/ai_items.hpp"

#include "gen3/battle/positions.hpp"

namespace gen3 {

using ItemEffect = battle_items::Effect;

// The first match decides: an item that both heals and cures counts as Heal, and its cures are not
// weighed.
AiItem aiItemType(int item, const ItemEffect& effect) {
  constexpr int FULL_RESTORE = 19;
  return item == FULL_RESTORE ? AiItem::FullRestore
         : effect.heals       ? AiItem::Heal
         : effect.cures       ? AiItem::Cure
         : effect.boostsAny() ? AiItem::Boost
         : effect.mist        ? AiItem::Mist
                              : AiItem::Unknown;
}

void aiStockItems(Gen3BattleState& st) {
  AiHistory& history = *st.aiHistory;
  history.stock = {};
  // `stocked` counts the items at the start. `take` does not lower it, and aiTakeItem's holding
  // back depends on that.
  history.stocked = 0;
  if (st.wild || st.safari) return;
  for (int item : st.trainerItems)
    if (item) history.stock[size_t(history.stocked++)] = item;
}

static Ref<BattleAction> take(AiHistory& history, int position, size_t place, AiItem type, int flags) {
  auto action = base::make<BattleAction>();
  action->kind = "item";
  action->user = Side::Enemy;
  action->battler = action->target = position;
  action->item = std::exchange(history.stock[place], 0);
  action->aiItemType = int(type);
  action->aiItemFlags = flags;
  return action;
}

// One bit for each raised stat by its number, and 0x80 for critical hits: stat 1 with critical
// gives 0x82.
static int boostFlags(const ItemEffect& effect) {
  int flags = effect.critical ? 0x80 : 0;
  for (const auto& [stat, stages] : effect.boosts)
    if (stages > 0) flags |= 1 << int(stat);
  return flags;
}

// What the item would do for the battler now, a bit for each effect; none: it is not worth using.
static std::optional<int> usefulEffects(Gen3BattleState& st, const Gen3Battler& who, AiItem type, const ItemEffect& effect) {
  const int hp = Adapter::hp(&who), maxHp = Adapter::maxHp(&who);
  // The quarter is rounded down: with 103 maximum HP, 24 is weak and 25 is not.
  const bool weak = hp > 0 && hp < maxHp / 4;
  bool wants = false;
  int flags = 0;
  if (type == AiItem::FullRestore) wants = weak;
  // Also used earlier if nothing is wasted: an item for 50 HP serves once more than 50 are
  // missing.
  if (type == AiItem::Heal) wants = effect.hp && (weak || (hp > 0 && maxHp - hp > effect.hp));
  if (type == AiItem::Cure) {
    const int reels = who.confusionTurns.value_or(0) > 0 ? ItemEffect::CONFUSION : 0;
    flags = effect.cures & (ItemEffect::cureOf(who.status) | reels);
    wants = flags;
  }
  if (type == AiItem::Boost) {
    flags = boostFlags(effect);
    wants = who.isFirstTurn;
  }
  if (type == AiItem::Mist) wants = who.isFirstTurn && !st.sideOf(who.side).expMistTurns.value_or(0);
  return wants ? std::optional(flags) : std::nullopt;
}

Ref<BattleAction> aiTakeItem(Gen3BattleState& st, int position) {
  const Gen3Battler* who = st.at(position);
  if (!who || !who->dez || !st.aiHistory || !st.aiHistory->stocked) return nullptr;
  int usable = 0;
  for (int slot = 1; slot <= 6; ++slot)
    if (const Ref<Creature> dez = partyDez(st, Side::Enemy, slot)) usable += dez->able();

  AiHistory& history = *st.aiHistory;
  for (int place = 0; place < 4; ++place) {
    const int item = history.stock[size_t(place)];
    // With four items stocked, the second waits for at most 4 usable creatures, the third for 3,
    // the fourth for 2.
    if (!item || (place > 0 && usable > history.stocked - place + 1)) continue;  // later items are kept until fewer creatures are left
    const std::optional<ItemEffect> effect = ItemEffect::of(st, item);
    if (!effect) continue;
    const AiItem type = aiItemType(item, *effect);
    if (type == AiItem::Unknown) return nullptr;  // the items after it are never used
    if (const std::optional<int> flags = usefulEffects(st, *who, type, *effect))
      return take(history, position, size_t(place), type, *flags);
  }
  return nullptr;
}

Ref<BattleAction> aiTakeStocked(Gen3BattleState& st, int position, int item) {
  // Only odd positions, the enemy side, draw on the stock.
  if (!item || position % 2 == 0 || !st.aiHistory) return nullptr;
  const std::optional<ItemEffect> effect = ItemEffect::of(st, item);
  const auto& stock = st.aiHistory->stock;
  const auto found = std::ranges::find(stock, item);
  if (!effect || found == stock.end()) return nullptr;
  return take(*st.aiHistory, position, size_t(found - stock.begin()), aiItemType(item, *effect), 0);
}

}  // namespace gen3
