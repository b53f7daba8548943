// Who moves first, and what changes speed and damage: held items, badges, screens.
#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/battle_rules.hpp"
#include "gen2/session/save.hpp"

namespace gen2 {

// Decides which of the two creatures acts first, and works out the held items, badges, screens and
// DVs that change speed and damage. The order is settled in steps: move priority, then the held
// item's roll, then effective speed, then a coin toss, and each step runs only if the one before
// left a tie. The rolls come from the battle's own generator, so adding, dropping or reordering
// one shifts the numbers that follow. Mods can replace what a held item does before its result is
// used.
static constexpr std::pair<std::string_view, int> PRIORITY[] = {
    {effects::EFFECT_PRIORITY_HIT, 1}, {effects::EFFECT_PROTECT, 3},      {effects::EFFECT_ENDURE, 3},
    {effects::EFFECT_COUNTER, -1},     {effects::EFFECT_MIRROR_COAT, -1}, {effects::EFFECT_FORCE_SWITCH, -1},
};

// The type whose moves each badge strengthens; its place is the badge's number. No type occurs twice.
static constexpr std::string_view BADGE_TYPES[2][8] = {
    {types::FLYING, types::BUG, types::NORMAL, types::GHOST, types::STEEL, types::FIGHTING, types::ICE, types::DRAGON},
    {types::ROCK, types::WATER, types::ELECTRIC, types::GRASS, types::POISON, types::PSYCHIC_TYPE, types::FIRE, types::GROUND},
};
static constexpr std::string_view BADGE_SETS[] = {"badges", "region1Badges"}, BADGE_PREFIXES[] = {"R2_BADGE_", "R1_BADGE_"};

// The place is the index that hiddenPower() computes from the low two bits of the attack and
// defense DVs, so the order must not change.
static constexpr std::string_view HIDDEN_POWER_TYPES[] = {
    types::FIGHTING, types::FLYING, types::POISON, types::GROUND,   types::ROCK,         types::BUG, types::GHOST,  types::STEEL,
    types::FIRE,     types::WATER,  types::GRASS,  types::ELECTRIC, types::PSYCHIC_TYPE, types::ICE, types::DRAGON, types::DARK};

// --- order

int movePriority(const Battle& b, std::string_view move) {
  // Tested by id before the effect is looked up, so this move goes last whatever its effect says.
  if (move == moves::VITAL_THROW) return -1;
  Value effect = b.moveDef(move)["effect"];
  for (const auto& [id, priority] : PRIORITY)
    if (effect == id) return priority;
  return 0;
}

// The stage comes first, then the badge boost, then the status penalty; each step works on the
// rounded result of the last, so swapping them can change the speed. A creature without stats
// counts as speed 1.
int effectiveSpeed(Battle& b, Dez& dez) {
  int speed = Damage::applyStage(dez.stats ? dez.stats->speed : 1, b.stagesOf(dez).speed);
  if (Ref<StatBoosts> boosts = battleBadgeBoosts(b, dez); boosts && boosts->speed) speed = Damage::boostStat(speed);
  return statusPenaltyFor(b, dez, "speed", speed);
}

static bool quickClawTriggers(Battle& b, Dez& dez) {
  HeldEffect held = heldEffect(b, dez, "priority");
  // The roll is made only if the item answers to this trigger. A parameter of 60 succeeds for 0 to
  // 59, so 60 times in 256.
  return held.effect == held::HELD_QUICK_CLAW && b.random(256) < held.parameter;
}

std::string_view orderOf(Battle& b, const std::optional<std::string>& playerMove, const std::optional<std::string>& enemyMove) {
  // A side without a move counts as priority 0. If the priorities differ, no random number is
  // drawn.
  int own = playerMove ? movePriority(b, *playerMove) : 0, other = enemyMove ? movePriority(b, *enemyMove) : 0;
  if (own != other) return own > other ? sides::PLAYER : sides::ENEMY;

  // On both machines of a link the same creature rolls first.
  std::string_view first = b.mirrored ? sides::PLAYER : sides::ENEMY;
  // The first side to succeed wins at once, and the other then does not roll.
  for (std::string_view side : {first, sides::other(first)})
    if (quickClawTriggers(b, *b.active(side))) return side;

  own = effectiveSpeed(b, *b.player);
  other = effectiveSpeed(b, *b.enemy);
  if (own != other) return own > other ? sides::PLAYER : sides::ENEMY;
  // On the mirrored machine the sides are swapped, so the same roll must name the opposite side: a
  // 0 gives the player here and the enemy there, which is the same creature.
  return (b.random(2) == 0) != b.mirrored ? sides::PLAYER : sides::ENEMY;
}

// --- held items

HeldEffect heldEffect(Battle& b, Dez& dez, std::string_view trigger) {
  Value def = dez.item ? b.itemDef(*dez.item) : Value();
  Value effect = def["heldEffect"];
  int parameter = def["heldParameter"].whole();
  // Mods are asked even if no item is held, so they can give an effect to a creature with empty
  // hands.
  if (b.game.runtime.wantsHook(events::Hook::HeldItemTrigger)) {
    events::HeldItemTrigger context;
    context.battle = Ref<Battle>(&b);
    context.dez = Ref<Dez>(&dez);
    if (dez.item) context.item = *dez.item;
    context.def = def;
    context.effect = effect;
    context.parameter = parameter;
    context.trigger = trigger;
    Results answer = events::ask(b.game.runtime, events::Hook::HeldItemTrigger, context,
                                 [](events::HeldItemTrigger& c) { return Results(c.effect, c.parameter); });
    effect = answer[0];
    // A mod's number is held within 0 and Damage::MOST before any rule calculates with it.
    parameter = std::clamp(answer[1].whole(parameter), 0, Damage::MOST);
  }
  if (!effect.isText()) return {};
  return {effect, parameter};
}

// --- badges

bool hasBadge(const Battle& b, std::string_view set, std::string_view badge) {
  return b.save && Save::holdsBadge(b.save->get("player")[set], badge);
}

Ref<StatBoosts> battleBadgeBoosts(const Battle& b, const Dez& dez) {
  // The boosts belong to the player's creature alone, and not in link or tower battles; callers
  // must expect null.
  if (b.player != &dez || b.linkBattle || b.inBattleTowerBattle || !b.save) return nullptr;
  auto boosts = make<StatBoosts>();
  boosts->attack = hasBadge(b, "badges", "R2_BADGE_1");
  boosts->defense = hasBadge(b, "badges", "R2_BADGE_5");
  boosts->speed = hasBadge(b, "badges", "R2_BADGE_3");
  boosts->specialAttack = hasBadge(b, "badges", "R2_BADGE_7");
  // Special defense has no badge of its own here: it depends on the special attack after both its
  // stage and its boost.
  if (boosts->specialAttack)
    boosts->specialDefense =
        badgeBoostsSpDef(Damage::boostStat(Damage::applyStage(dez.stats ? dez.stats->specialAttack : 1, b.stagesOf(dez).specialAttack)));
  return boosts;
}

// The handheld tests what is left over from an earlier subtraction.
bool badgeBoostsSpDef(int specialAttack) {
  // Only bit 8 of the wrapped 16-bit difference counts, so the answer changes in bands of 256.
  // From 1 to 256 below the maximum it is set (0xFFFF to 0xFF00), from 257 to 512 below it is
  // clear (0xFEFF to 0xFE00), and then it is set again.
  return specialAttack == Damage::MAX_STAT_VALUE || (uint16_t(specialAttack - Damage::MAX_STAT_VALUE) >> 8 & 1);
}

bool badgeTypeBoost(const Battle& b, const Dez& attacker, std::string_view moveType) {
  if (b.player != &attacker || b.inBattleTowerBattle || !b.save) return false;
  // The place in the table gives the badge's name: GRASS is fourth in the second row, so it asks
  // for "R1_BADGE_4" in "region1Badges".
  for (int region = 0; region < 2; ++region)
    for (int i = 0; i < 8; ++i)
      if (BADGE_TYPES[region][i] == moveType) return hasBadge(b, BADGE_SETS[region], std::string(BADGE_PREFIXES[region]) + char('1' + i));
  return false;
}

// --- screens, HIDDEN POWER, moves that call others

bool screenActive(const Battle& b, const Dez& defender, bool physical) {
  const Screens& screens = b.screensOf(defender);
  return (physical ? screens.reflect : screens.lightScreen).value_or(0) > 0;
}

std::optional<HiddenPower> hiddenPower(const Dez& dez) {
  // While a creature is transformed, the copied DVs take the place of its own.
  const Dvs* dvs = dez.volatiles && dez.volatiles->transformDvs ? dez.volatiles->transformDvs.get() : dez.dvs.get();
  if (!dvs) return {};
  int attack = dvs->attack.value_or(0), defense = dvs->defense.value_or(0), speed = dvs->speed.value_or(0);
  int special = dvs->special ? *dvs->special : dvs->specialAttack ? *dvs->specialAttack : dvs->specialDefense.value_or(0);
  auto upper = [](int value) { return value >> 3 & 1; };
  // The top bit of each four-bit DV goes into the power, the low bits into the type. With all DVs
  // at 15, bits is 15, the power (75 + 3) / 2 + 31 = 70 and the type index 15, DARK; with all at 0
  // it is 31 and FIGHTING.
  int bits = 8 * upper(attack) + 4 * upper(defense) + 2 * upper(speed) + upper(special);
  return HiddenPower{(5 * bits + (special & 3)) / 2 + 31, HIDDEN_POWER_TYPES[(attack & 3) * 4 + (defense & 3)]};
}

Value moveOrder(Battle& b) {
  // An order given by the data wins over the list built below, which is kept in the battle after
  // the first call.
  for (const Value& order : {b.data->get("gen2Constants")["moveOrder"], b.data->get("moves")["order"]})
    if (order.isTable()) return order;
  if (b.moveIds.isTable()) return b.moveIds;
  std::vector<std::string_view> ids;
  if (const Table* all = b.data->get("moves").table())
    for (const auto& [id, move] : *all)
      if (id.isText() && !move["power"].isNone()) ids.push_back(id.text());
  // Sorted so that the place of a move does not depend on how the table is walked.
  std::ranges::sort(ids);
  auto order = list();
  for (std::string_view id : ids) order->append(id);
  return b.moveIds = order;
}

}  // namespace gen2
