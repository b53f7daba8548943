// AI that mods add: "brains" choose a move, layers change the scores of moves, and trainer classes have habits.
#include "events/contexts.hpp"
#include "gen3/battle/ai_items.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3::mod_battle {

// Gives the class's record only if its `kind` fits the caller, so one registry can hold brains,
// layers and habits. With `orNone`, a record without a kind fits too. Wild battles and trainers
// without a class get null.
static Ref<Table> aiClassRecord(const Gen3BattleState& st, std::string_view kind, bool orNone) {
  const Ref<Table> record = st.wild || !st.aiClass ? nullptr : recordOf(*st.env, "gen3AiClasses", *st.aiClass);
  return record && (record->get("kind") == kind || (orNone && record->get("kind").isNone())) ? record : nullptr;
}

// The table handed to brains and layers. It holds the live battle and battlers, not copies, and
// the battle's own random source, so a mod's draws advance the same sequence.
static Ref<Table> aiContext(Gen3BattleState& st, Gen3Battler& who, Gen3Battler& target) {
  return table({{"battle", Ref<Gen3BattleState>(&st)},
                {"user", Ref<Gen3Battler>(&who)},
                {"target", Ref<Gen3Battler>(&target)},
                {"data", Ref<Table>(const_cast<Table*>(st.env->registries))},
                {"rng", events::rngValue(*st.rng)}});
}
static Value moveView(const Gen3BattleState& st, int move) { return st.env->names ? Value(st.env->names->moveView(move)) : Value(); }

// Asks the class's brain for a move. None means that there was no usable answer, whether because
// no brain exists, its function failed or its pick was refused.
std::optional<int> aiBrainSlot(Gen3BattleState& st, Gen3Battler& who, Gen3Battler& target, const std::array<bool, 4>& limits) {
  const Ref<Table> record = aiClassRecord(st, "brain", false);
  if (!record || !record->get("brain").isFunction()) return {};
  // Empty move slots are left out, but barred moves stay in with `usable` false. Each entry
  // carries its slot number, because positions in the list shift: with moves in slots 1 and 3, the
  // second entry has slot 3.
  auto moves = base::list();
  for (int slot = 1; slot <= Creature::MOVES; ++slot)
    if (const int move = who.move(slot))
      moves->append(table({{"slot", slot}, {"move", moveView(st, move)}, {"usable", !limits[size_t(slot - 1)]}}));
  const Ref<Table> view = aiContext(st, who, target);
  view->set("moves", moves);
  const Value given[] = {view};
  const auto answer = st.env->mods.run(record->get("brain"), given);
  if (!answer) return {};
  // The brain may return one of the listed entries or just a slot number.
  const Value pick = (*answer)[0].isTable() ? (*answer)[0]["slot"] : (*answer)[0];
  const int slot = pick.whole();
  // The comparison with the converted number refuses picks that are not whole: 2.5 can't equal any
  // int. The range is tested before `limits` is indexed, so this order has to stay.
  const bool real = pick == slot && slot >= 1 && slot <= Creature::MOVES && !limits[size_t(slot - 1)] && who.move(slot);
  return real ? std::optional(slot) : std::nullopt;
}

void applyLayers(Gen3BattleState& st, Gen3Battler& who, Gen3Battler& target, std::array<int, 4>& scores,
                 const std::array<bool, 4>& limits) {
  if (st.wild) return;
  constexpr int MOST = 10000;
  std::vector<Value> layers;
  // A record without a kind counts as a layer, provided that it has a `score` function.
  auto add = [&](std::string_view id) {
    const Ref<Table> record = recordOf(*st.env, "gen3AiClasses", id);
    if (record && record->get("score").isFunction() && (record->get("kind").isNone() || record->get("kind") == "layer"))
      layers.push_back(record->get("score"));
  };
  for (int i = 1; st.aiMods && i <= int(st.aiMods->length()); ++i) add(st.aiMods->get(i).text());
  if (st.aiClass) add(*st.aiClass);
  if (layers.empty()) return;
  // One table serves every slot and layer, so what a layer writes into it is visible to those that
  // run later.
  const Ref<Table> view = aiContext(st, who, target);
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const int move = who.move(slot);
    int& score = scores[size_t(slot - 1)];
    if (!move || limits[size_t(slot - 1)]) continue;
    const Value shown = moveView(st, move);
    for (const Value& layer : layers) {
      const Value given[] = {view, shown, score};
      // Each layer receives the score that the one before it left, so the order counts: the
      // battle's `aiMods` first, the trainer's class last. A failed layer leaves the score alone,
      // and the clamp keeps any one answer within 10000 either way.
      if (const auto answer = st.env->mods.run(layer, given)) score = std::clamp((*answer)[0].whole(score), -MOST, MOST);
    }
  }
}

// --- habits of trainer classes: switching, or using an item

namespace {
enum class Habit : uint8_t { None, Switch, Item };
}

// `draw` is 0 to 255 and serves both chances. With `switchChance` 20 and `chance` 128, draws 0 to
// 19 switch, 20 to 127 go on to the HP tests, and the rest do nothing.
static Habit habitOf(const Table& record, const Gen3Battler& who, int draw) {
  const int hp = Adapter::hp(&who), maxHp = std::max(1, Adapter::maxHp(&who));
  // The share is a divisor, rounded down: with 50 max HP and a share of 4 the limit is 12, so 11
  // HP is below it and 12 is not.
  auto below = [&](const char* share) { return hp < int(maxHp / std::max(1., record.get(share).number(1))); };
  auto set = [&](const char* field) { return record.get(field).truthy(); };
  if (set("switchChance") && draw < record.get("switchChance").number()) return Habit::Switch;
  // `onStatus` settles the matter by itself: `chance` and the HP limits are not looked at after
  // it.
  if (set("onStatus")) return !who.status.empty() || who.modStatus ? Habit::Item : Habit::None;
  if (set("chance") && draw >= record.get("chance").number()) return Habit::None;
  if (set("switch")) return Habit::Switch;
  // `switchBelow` matters only while HP is not yet below `hpBelow`. With 100 max HP, `hpBelow` 5
  // and `switchBelow` 4, the class switches at 20 to 24 HP and uses its item under 20.
  if (set("hpBelow") && !below("hpBelow")) return set("switchBelow") && below("switchBelow") ? Habit::Switch : Habit::None;
  return Habit::Item;
}

// Takes the first able creature in party order that isn't already on the field. The choice is also
// stored in `dezToSwitchInto`, and only when one is found.
static Ref<BattleAction> switchToNextAble(Gen3BattleState& st, int position) {
  const Side side = sideOf(position);
  for (int slot = 1; slot <= int((side == Side::Player ? st.playerParty : st.foeParty)->length()); ++slot) {
    const Ref<Creature> dez = partyDez(st, side, slot);
    const bool there =
        std::ranges::any_of(present(st), [&](const Gen3Battler* who) { return who->side == side && who->partyIndex == slot; });
    if (!dez || !dez->able() || there) continue;
    st.dezToSwitchInto[size_t(position)] = slot;
    auto action = base::make<BattleAction>();
    action->kind = "switch";
    action->user = side;
    action->battler = position;
    action->slot = slot;
    return action;
  }
  return nullptr;
}

static Ref<BattleAction> takeClassItem(Gen3BattleState& st, int position, const Value& ref) {
  const std::optional<int> item = st.env->names ? st.env->names->itemId(ref) : std::nullopt;
  return item ? aiTakeStocked(st, position, *item) : nullptr;
}

// Only odd positions have habits. The uses are counted per creature, starting from the record's
// `uses`.
Ref<BattleAction> classAction(Gen3BattleState& st, int position) {
  const Ref<Table> record = aiClassRecord(st, "class", true);
  const Gen3Battler* who = position % 2 ? st.at(position) : nullptr;
  if (!record || !who || !who->dez) return nullptr;
  const int uses = memoryOf(st, *who).usesLeft.value_or(record->get("uses").whole());
  if (uses <= 0) return nullptr;
  // The draw is made even if the habit turns out to be none, so the random sequence moves on
  // either way.
  const Habit habit = habitOf(*record, *who, st.rng->draw(0, 255));
  Ref<BattleAction> action = habit == Habit::Switch ? switchToNextAble(st, position)
                             : habit == Habit::Item ? takeClassItem(st, position, record->get("item"))
                                                    : nullptr;
  // Only an action that was really found costs a use; a switch with nobody left to send in leaves
  // the count as it was.
  if (action) memoryOf(st, *who).usesLeft = uses - 1;
  return action;
}

}  // namespace gen3::mod_battle
