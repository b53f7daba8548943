// What happens between two turns, in the handheld's order: foreseen attacks, weather, traps, perish counts, held items, screens, counters.
#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/battle_rules.hpp"
#include "gen2/battle/effects.hpp"

namespace gen2 {

// --- weather

static void sandstorm(Battle& b) {
  for (const Ref<Dez>& dez : {b.player, b.enemy}) {
    // Only digging shelters from the storm; a creature that has vanished in another way is still
    // hit.
    bool underground = vanished(*dez) && dez->volatiles->chargeMove == moves::DIG;
    if (dez->hpLeft() <= 0 || underground || !Effects::sandstormHits(battlerTypes(b, *dez))) continue;
    int damage = Effects::sandstormDamage(maxHpOf(*dez, 8));
    // HP stops at 0 here, while the event carries the full damage.
    dez->hp = std::max(0, dez->hpLeft() - damage);
    emitDamage(b, *dez, damage, "ANIM_IN_SANDSTORM");
    moveText(b, "SandstormHitsText", *dez);
  }
}

static void tickWeather(Battle& b) {
  if (!b.weather) return;
  // The count falls before the weather acts, so its last turn does no harm: a sandstorm with 2
  // turns left hits once more, and with 1 left it just ends.
  if (--b.weatherTurns <= 0) {
    // Clears the weather and keeps its name, which the closing text still needs.
    std::string ended = *std::exchange(b.weather, std::nullopt);
    emit(b, "weather", {}, b.game.strings(Effects::weatherEndText(ended)));
    return;
  }
  say(b, Effects::weatherTurnText(*b.weather));
  if (b.weather == "sandstorm") sandstorm(b);
}

// --- effects on a single creature

static void tickWrap(Battle& b, Dez& dez) {
  // Behind a substitute the trap neither hurts nor counts down.
  if (!dez.volatiles || !dez.volatiles->wrapCount || dez.hpLeft() <= 0 || behindSubstitute(dez)) return;
  Volatile& v = *dez.volatiles;
  // Both names are taken now, because the release below clears the move before the text is said.
  std::string name = battlerName(b, &dez), trap = v.wrapMove.value_or("the trap");
  // The count falls before the damage, so a count of 3 hurts twice and the third pass frees the
  // creature unharmed.
  if (--*v.wrapCount <= 0) {
    v.wrapCount.reset();
    v.wrapMove.reset();
    v.wrapMoveId.reset();
    say(b, "%s was released from %s!", name, trap);
    return;
  }
  // A sixteenth of the full HP, rounded down but at least 1: 100 gives 6, and 15 gives 1.
  int damage = std::max(1, maxHpOf(dez, 16) / 16);
  dez.hp = std::max(0, dez.hpLeft() - damage);
  say(b, "%s's hurt by %s!", name, trap);
  emitDamage(b, dez, damage)->animMove = v.wrapMoveId;
}

static void tickPerish(Battle& b, Dez& dez) {
  if (!dez.volatiles || !dez.volatiles->perish || dez.hpLeft() <= 0) return;
  std::optional<int>& left = dez.volatiles->perish;
  // A count of 4 is announced as 3, 2 and 1, and the fourth pass takes all HP. The faint itself is
  // left to the check that follows in betweenTurnEffects.
  if (--*left > 0) {
    say(b, "%s's PERISH count is %d!", battlerName(b, &dez), *left);
    return;
  }
  left.reset();
  dez.hp = 0;
  emitDamage(b, dez, 0, false);
}

static void tickCounters(Battle& b, Dez& dez) {
  if (!dez.volatiles) return;
  Volatile& v = *dez.volatiles;
  // These three hold for a single turn. They must be cleared above the encore test, which returns
  // early for a creature without one.
  v.protect.reset();
  v.endure.reset();
  v.flinched.reset();
  if (!v.encoreTurns || --*v.encoreTurns > 0) return;
  v.encore.reset();
  v.encoreTurns.reset();
  say(b, "%s's ENCORE ended!", battlerName(b, &dez));
}

static void tickDefrost(Battle& b, Dez& dez) {
  // The mark is taken away whether or not the rest applies, so it spares a creature from thawing
  // for one pass only.
  bool just = dez.volatiles && std::exchange(dez.volatiles->justFrozen, std::nullopt).value_or(false);
  // The chance is 25 in 256, close to a tenth. The number is drawn last, so a creature that cannot
  // thaw uses up no random number.
  if (dez.hpLeft() > 0 && dez.status == statuses::FREEZE && !just && b.random(256) < 25) thaw(b, dez);
}

// --- held items

static std::string useUp(Battle& b, Dez& dez) { return itemName(b, std::exchange(dez.item, std::nullopt).value_or("")); }

// Poison has two rows because TOXIC is a status of its own that the same item heals. An item for
// all statuses is not listed; cureHeldStatus tests it apart.
static constexpr std::pair<std::string_view, std::string_view> HELD_STATUS_CURES[] = {
    {held::HELD_HEAL_POISON, statuses::POISON}, {held::HELD_HEAL_POISON, statuses::TOXIC},  {held::HELD_HEAL_SLEEP, statuses::SLEEP},
    {held::HELD_HEAL_BURN, statuses::BURN},     {held::HELD_HEAL_FREEZE, statuses::FREEZE}, {held::HELD_HEAL_PARALYZE, statuses::PARALYZE},
};

// Returns true if the held item was used up. One item can heal the status and the confusion
// together; it is then spent once, and the text speaks of the status.
bool cureHeldStatus(Battle& b, Dez& dez) {
  bool confused = dez.volatiles && dez.volatiles->confuseCount;
  if (!dez.status && !confused) return false;
  Value effect = heldEffect(b, dez, "status").effect;
  bool all = effect == held::HELD_HEAL_STATUS, major = dez.status && all;
  for (const auto& [cure, status] : HELD_STATUS_CURES) major |= effect == cure && dez.status == status;
  bool clears = confused && (all || effect == held::HELD_HEAL_CONFUSION);
  if (!major && !clears) return false;
  Volatile& v = volatileOf(dez);
  if (major) {
    cureStatus(dez);
    // Nightmare and the kept toxic state hang on the healed status, so they end with it.
    v.nightmare.reset();
    v.toxicKept.reset();
  }
  if (clears) v.confuseCount.reset();
  std::string item = useUp(b, dez);
  emitStatus(b, dez, romText(b, major ? "RecoveredUsingText" : "BattleText_ItemHealedConfusion", &dez, &dez, item));
  return true;
}

static void tickLeftovers(Battle& b, Dez& dez) {
  if (dez.hpLeft() <= 0 || !(heldEffect(b, dez, "residual").effect == held::HELD_LEFTOVERS)) return;
  // The item stays in hand, unlike the berries, and the text comes only if heal reports a success.
  if (heal(b, dez, std::max(1, maxHpOf(dez) / 16)))
    moveText(b, "BattleText_TargetRecoveredWithItem", dez, nullptr, itemName(b, dez.item.value_or("")));
}

static void tickHealingItem(Battle& b, Dez& dez) {
  if (dez.hpLeft() <= 0) return;
  HeldEffect held = heldEffect(b, dez, "residual");
  // The berry needs less than half of the HP: 49 of 100 eats it, 50 does not. A creature that does
  // not eat gets the check for status items instead.
  if (!(held.effect == held::HELD_BERRY) || 2 * dez.hpLeft() >= maxHpOf(dez)) {
    cureHeldStatus(b, dez);
    return;
  }
  heal(b, dez, held.parameter, "RECOVER");
  std::string item = useUp(b, dez);
  moveText(b, "RecoveredUsingText", dez, nullptr, item);
}

static void tickMysteryBerry(Battle& b, Dez& dez) {
  if (dez.hpLeft() <= 0 || !(heldEffect(b, dez, "pp").effect == held::HELD_RESTORE_PP)) return;
  // The PP go to the party's own moves, which may be another table than the one the creature
  // fights with.
  Ref<Table> own = partyMoves(dez);
  for (int place = 1; place <= int(own->length()); ++place) {
    auto* move = own->get(place).as<MoveEntry>();
    // The first move with no PP left gets the berry and ends the search; if all have some, the
    // berry is kept.
    if (!move || move->pp != 0) continue;
    int restored = move->id == moves::SKETCH ? 1 : 5;
    move->pp += restored;
    // In battle it may fight with a copy of the move, which gets the PP as well.
    MoveEntry* copy = dez.moves != own && !volatileOf(dez).transformed.value_or(false) ? dez.move(place) : nullptr;
    // If both tables hold the same entry, adding here would restore the PP twice. The ids must
    // match too, since the fighting copy may have another move at that place.
    if (copy && copy != move && copy->id == move->id) copy->pp += restored;
    std::string item = useUp(b, dez);
    return moveText(b, "BattleText_UserRecoveredPPUsing", dez, nullptr, item);
  }
}

// --- screens

static void tickScreens(Battle& b) {
  std::string_view first = b.mirrored ? sides::ENEMY : sides::PLAYER;
  // The pointer to a member lets one lambda serve all three counters. A count of 1 falls to 0, is
  // cleared and brings the text.
  auto tick = [&](std::string_view side, std::optional<int> Screens::*turns, std::string_view label) {
    std::optional<int>& left = (*b.screens->of(side)).*turns;
    if (!left || --*left > 0) return;
    left.reset();
    moveText(b, label, *b.active(side), nullptr, b.game.strings(side == sides::PLAYER ? "Your" : "Enemy"));
  };
  // Safeguard ends on both sides before the other screens of either side are looked at.
  for (std::string_view side : {first, sides::other(first)}) tick(side, &Screens::safeguard, "BattleText_SafeguardFaded");
  for (std::string_view side : {first, sides::other(first)}) {
    tick(side, &Screens::lightScreen, "BattleText_MonsLightScreenFell");
    tick(side, &Screens::reflect, "BattleText_MonsReflectFaded");
  }
}

// --- all of it, in order

void betweenTurnEffects(Battle& b) {
  // A replacement that comes in meanwhile is not affected before the next turn.
  Ref<Dez> both[] = {b.player, b.enemy};
  // The mirrored battle runs the same steps with the enemy first, matching the order in
  // tickScreens.
  if (b.mirrored) std::swap(both[0], both[1]);
  auto each = [&](void (*tick)(Battle&, Dez&)) {
    for (const Ref<Dez>& dez : both) tick(b, *dez);
  };
  auto decided = [&] {
    // Faints are resolved between steps, and the remaining steps are skipped only if that ends the
    // battle. The first call deals with creatures that fell during the turn itself.
    if (b.player->hpLeft() <= 0 || b.enemy->hpLeft() <= 0) resolveFaints(b, !b.mirrored);
    return b.over;
  };
  if (decided()) return;
  each(tickFutureSight);
  if (decided()) return;
  tickWeather(b);
  if (decided()) return;
  each(tickWrap);
  if (decided()) return;
  each(tickPerish);
  if (decided()) return;
  // From here on the steps heal, thaw or count down, so no check for faints follows them.
  each(tickLeftovers);
  each(tickMysteryBerry);
  each(tickDefrost);
  tickScreens(b);
  each(tickHealingItem);
  each(tickCounters);
}

}  // namespace gen2
