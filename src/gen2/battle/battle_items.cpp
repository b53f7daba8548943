// Obedience, items from the bag on the active creature, and the two held items that act by themselves.
#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/battle_rules.hpp"

namespace gen2 {

// These items raise a stage, while those in the next table switch on a flag of Volatile. Pointers
// to members let one loop in useBattleItem serve all of the latter.
static constexpr std::pair<std::string_view, std::string_view> X_ITEM_STATS[] = {
    {items::X_ATTACK, "attack"}, {items::X_DEFEND, "defense"}, {items::X_SPEED, "speed"}, {items::X_SPECIAL, "specialAttack"}};
static constexpr std::pair<std::string_view, std::optional<bool> Volatile::*> SUBSTATUS_ITEMS[] = {
    {items::X_ACCURACY, &Volatile::xAccuracy}, {items::DIRE_HIT, &Volatile::focusEnergy}, {items::GUARD_SPEC, &Volatile::mist}};

// X_ACCURACY is not among them, because it sets a flag instead of raising a stage.
bool isXItem(std::string_view item) {
  return std::ranges::any_of(X_ITEM_STATS, [&](const auto& row) { return row.first == item; });
}

ItemUse useBattleItem(Battle& b, Dez& dez, std::string_view item, std::string line) {
  for (const auto& [id, stat] : X_ITEM_STATS)
    if (id == item) {
      emit(b, "message", {}, std::move(line));
      // The result is not looked at: the item counts as used even when the stage cannot rise any
      // further.
      changeStage(b, dez, stat, 1);
      return ItemUse::Used;
    }
  for (const auto& [id, flag] : SUBSTATUS_ITEMS)
    if (id == item) {
      // A flag that is already on gives NoEffect before any text is shown or anything is changed.
      if ((volatileOf(dez).*flag).value_or(false)) return ItemUse::NoEffect;
      volatileOf(dez).*flag = true;
      emit(b, "message", {}, std::move(line));
      return ItemUse::Used;
    }
  return ItemUse::Unknown;
}

ItemUse useBattleItem(Battle& b, std::string_view item) {
  return useBattleItem(b, *b.player, item, b.game.strings("Used the %s.", itemName(b, item)));
}

// --- held items

void checkAmuletCoin(Battle& b, const Dez& dez) { b.amuletCoin |= dez.item == items::AMULET_COIN; }

bool checkBerserkGene(Battle& b, Dez& dez) {
  if (dez.item != items::BERSERK_GENE || dez.hpLeft() <= 0) return false;
  constexpr int FOR_GOOD = 256;
  // The item goes before its effects, so a second check finds nothing to activate. It is used up
  // even if the attack cannot rise.
  dez.item.reset();
  Value name = b.itemDef(items::BERSERK_GENE)["name"];
  say(b, "%s's %s activated!", battlerName(b, &dez), name.isText() ? name : Value("BERSERK GENE"));
  changeStage(b, dez, "attack", 2);
  applyConfusion(b, dez, FOR_GOOD);
  return true;
}

// --- obedience

int rollBelow(Battle& b, int limit) {
  // Rolls that are too high are thrown away, which keeps the results below the limit equally
  // likely. The number of tries is bounded, and the remainder below then forces a result. A limit
  // of 0 or less fits no roll and ends at 0.
  for (int tries = 0; tries < 128; ++tries)
    if (int roll = b.random(256); roll < limit) return roll;
  return b.random(256) % std::max(1, limit);
}

// The rows run from the highest cap down and the first badge found decides, so lower ones need not
// be owned. Without any of the four the cap is 10.
static int obedienceLevel(const Battle& b) {
  constexpr std::pair<std::string_view, int> CAPS[] = {{"R2_BADGE_8", 101}, {"R2_BADGE_6", 70}, {"R2_BADGE_4", 50}, {"R2_BADGE_2", 30}};
  for (const auto& [badge, cap] : CAPS)
    if (hasBadge(b, "badges", badge)) return cap;
  return 10;
}

// Picks evenly among the other moves that have PP left and are not disabled. With none to pick it
// returns false, and checkObedience goes on to its other outcomes.
static bool usesAnother(Battle& b, Dez& dez, std::string_view chosen) {
  std::vector<std::string> others;
  for (int place = 1; place <= dez.moveCount(); ++place)
    if (const MoveEntry* move = dez.move(place); move && move->id != chosen && move->pp > 0 && !moveDisabled(dez, move->id))
      others.push_back(move->id);
  if (others.empty()) return false;
  useMove(b, dez, *b.enemy, others[b.random(int(others.size()))]);
  return true;
}

// True means that the creature did something else and the ordered move must not follow.
bool checkObedience(Battle& b, std::string_view move) {
  Dez& dez = *b.player;
  Value ownId = b.save ? b.save->get("player")["id"] : Value();
  // A charging creature, one without a trainer id and one whose id equals the player's obey
  // without a roll, as does any when the player's id is unknown.
  if ((dez.volatiles && dez.volatiles->chargeMove) || !dez.otId || ownId.isNone() || ownId == *dez.otId) return false;
  // At level 50 with a cap of 30 the limit is 80 and the margin 20. A roll from 0 to 79 obeys
  // below 30. A second such roll below 30 tries another move.
  int cap = obedienceLevel(b), limit = std::min(255, cap + dez.level), margin = dez.level - cap;
  if (margin <= 0 || rollBelow(b, limit) < cap) return false;
  if (rollBelow(b, limit) < cap && usesAnother(b, dez, move)) return true;

  std::string name = dezName(&dez);
  // With a margin of 20, rolls 0 to 19 bring a nap, 20 to 39 a hit against itself, and the rest
  // one of four lines. The further the level is above the cap, the likelier the first two.
  int roll = b.random(256);
  if (roll < margin) {
    // An earlier status is removed first, since sleep takes its place, for 1 to 7 turns.
    cureStatus(dez);
    dez.status = statuses::SLEEP;
    dez.statusTurns = b.random(7) + 1;
    emitStatus(b, dez, b.game.strings("%s began to nap!", name));
  } else if (roll - margin < margin) {
    say(b, "%s won't obey!", name);
    confusionSelfHit(b, dez, move);
  } else {
    constexpr std::string_view LINES[] = {"%s is loafing around.", "%s won't obey!", "%s turned away!", "%s ignored orders!"};
    say(b, LINES[b.random(4)], name);
  }
  return true;
}

}  // namespace gen2
