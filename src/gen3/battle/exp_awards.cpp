/*
 * Shares the experience for one beaten foe among the player's party and returns a record of each
 * award, already applied to the creature. First the total and two groups of party slots are fixed:
 * those that fought and those that hold an "exp share". Each award then works out the slot's
 * share, lets mods change it, raises the creature and appends its record. A mod may also take over
 * the whole sharing; it then gets the usual way as a fallback and a function to give single
 * shares.
 */
#include "gen3/battle/exp_awards.hpp"

#include <bit>

#include "events/contexts.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {
namespace {

constexpr int SLOTS = 6;
// Slot 1 is the lowest bit. A slot outside 1 to 6 gives 0, so it belongs to no group and never
// causes an invalid shift.
constexpr int bitOf(int slot) { return slot >= 1 && slot <= SLOTS ? 1 << (slot - 1) : 0; }
constexpr int countOf(int slots) { return std::popcount(unsigned(slots)); }

// Turns the bits back into slot numbers for mods: bits 5 become the list 1, 3.
Ref<Table> slotsIn(int bits) {
  auto slots = list();
  for (int slot = 1; slot <= SLOTS; ++slot)
    if (bits & bitOf(slot)) slots->append(slot);
  return slots;
}

// One foe's experience among the player's party.
struct ExpSharing {
  // These are references, so the object must not outlive the call of awardFoe that makes it.
  Game& game;
  Gen3BattleState& st;
  Gen3Battler& foe;
  int totalExp;                           // the foe's experience before it is shared
  int fighters = 0, expShareHolders = 0;  // party slots, a bit each: able creatures that fought, and that hold an "exp share"
  std::vector<ExpAward> awards;

  ExpSharing(Game& game, Gen3BattleState& st, Gen3Battler& foe);
  Ref<Creature> member(int slot) const {  // null: none that can fight
    const Ref<Creature> dez = partyDez(st, Side::Player, slot);
    return dez && dez->species && dez->hpLeft() > 0 ? dez : nullptr;
  }
  bool holds(const Creature& dez, int effect) const { return held::effectOf(dez.heldItem, st.env->items).effect == effect; }
  int shareOf(int slot, std::optional<int> split) const;
  int gainOf(int slot, const Ref<Creature>& dez, std::optional<int> split, bool traded) const;
  void award(int slot, std::optional<int> split = {}, bool announce = true);
  void awardAll() {
    for (int slot = 1; slot <= SLOTS; ++slot)
      if ((fighters | expShareHolders) & bitOf(slot)) award(slot);
  }
  int slotOf(const Value& given) const;
  void askMods();
};

// The division by 7 comes last and rounds down: a yield of 64 at level 10 gives 640 / 7 = 91. A
// battler without a species of its own falls back on its creature's, and a level below 1 counts as
// 1.
ExpSharing::ExpSharing(Game& game, Gen3BattleState& st, Gen3Battler& foe)
    : game(game),
      st(st),
      foe(foe),
      totalExp(Experience::expYield(st.env->creatures, foe.species ? foe.species : foe.dez->species) * std::max(1, foe.dez->level) / 7) {
  int fought = foe.participants;
  // If no participants were noted, the battler at position 0 counts as the only one, provided it
  // still has HP.
  if (const Gen3Battler* player = st.at(0); !fought && Adapter::hp(player) > 0) fought = bitOf(player->partyIndex.value_or(1));
  for (int slot = 1; slot <= SLOTS; ++slot)
    if (const Ref<Creature> dez = member(slot)) {
      // Only members that can still fight get this far, so a fainted participant is dropped and
      // the others divide by a smaller number. A holder needn't have fought.
      fighters |= fought & bitOf(slot);
      if (holds(*dez, held::EXP_SHARE)) expShareHolders |= bitOf(slot);
    }
}

// With a holder in the party, each group divides half the total. Take 91 with two fighters, one of
// them the only holder: the pool is 45, each fighter gets 22, and the holder another 45, so 67. A
// given `split` replaces the groups but still divides the halved pool; it must not be 0.
int ExpSharing::shareOf(int slot, std::optional<int> split) const {
  const int pool = expShareHolders ? totalExp / 2 : totalExp;
  if (split) return std::max(1, pool / *split);
  int amount = 0;
  for (int group : {fighters, expShareHolders})
    if (group & bitOf(slot)) amount += std::max(1, pool / countOf(group));
  return amount;
}

int ExpSharing::gainOf(int slot, const Ref<Creature>& dez, std::optional<int> split, bool traded) const {
  const int share = shareOf(slot, split);
  events::ExpGain context;
  context.isTrainer = !st.wild;
  context.traded = traded;
  context.luckyEgg = holds(*dez, held::LUCKY_EGG);
  // The remaining fields are only for mods, so they are filled in only when one listens. The three
  // flags above are needed by the usual calculation as well.
  if (game.runtime.wantsHook(events::Hook::ExpGain)) {
    context.defeatedDef = st.env->names ? Value(st.env->names->speciesView(foe.species)) : Value();
    context.level = foe.dez->level;
    context.participants = split.value_or(countOf(fighters));
    context.expShare = (expShareHolders & bitOf(slot)) != 0;
    context.halved = expShareHolders != 0;
    context.dez = dez;
    context.index = slot;
    context.battle = Ref<Gen3BattleState>(&st);
    context.loser = Ref<Gen3Battler>(&foe);
  }
  const Results answer = events::ask(game.runtime, events::Hook::ExpGain, context, [share](const events::ExpGain& c) {
    int amount = share;
    // The boosts multiply one another, rounding down each time: 67 becomes 100, then 150, then 225
    // with all three. They are read from the context handed in, not from the local variables, so
    // changes made to it by a mod count.
    for (bool boost : {c.luckyEgg.value_or(false), c.isTrainer, c.traded})
      if (boost) amount = amount * 150 / 100;
    return Results(amount);
  });
  return std::max(0, answer[0].whole());
}

void ExpSharing::award(int slot, std::optional<int> split, bool announce) {
  const Ref<Creature> dez = member(slot);
  // A share refused here is lost, not passed on: the groups were counted with this member in them.
  if (!dez || dez->level >= Creature::MAX_LEVEL) return;
  const Kivvet& creatures = st.env->creatures;
  // In a party shared with a partner, the slots above `playerHalf` are the partner's, and those
  // never get the boost for traded creatures.
  const bool partners = st.playerHalf && slot > *st.playerHalf;
  const bool traded = !partners && isTradedDez(st, *dez);
  const int amount = gainOf(slot, dez, split, traded);
  creatures.gainEVs(*dez, foe.species);
  ExpAward award{.dez = dez, .partyIndex = slot, .amount = amount, .boosted = traded, .announce = announce};
  award.result = Experience::apply(creatures, game.runtime, dez, amount);
  // Once for each level gained, so a jump of three levels raises friendship three times.
  for (size_t level = 0; level < award.result.levels.size(); ++level)
    creatures.adjustFriendship(*dez, FRIENDSHIP_EVENT_GROW_LEVEL, {.mapSec = Kivvet::currentMapSec(game)});

  // Looks for the creature on the player's two positions; the first match is kept. Without one,
  // `battler` stays empty and the creature gained from the bench.
  for (int position : {0, 2})
    if (Gen3Battler* who = st.at(position); who && !award.battler && st.isPresent(position) && who->partyIndex == slot) {
      who->fainted = dez->hpLeft() <= 0;
      award.battler = who;
    }
  // For a creature on the bench in a double battle, position 0 stands in, or 2 if nobody is
  // present at 0.
  if (st.isDouble) award.expGetterBattlerId = award.battler ? int(award.battler->id) : st.isPresent(0) ? 0 : 2;

  if (game.runtime.wants(events::Event::BattleExpGained)) {
    auto levels = list();
    for (int level : award.result.levels) levels->append(level);
    game.runtime.emit(events::Event::BattleExpGained, table({{"battle", Ref<Gen3BattleState>(&st)},
                                                             {"dez", dez},
                                                             {"gained", award.result.gained},
                                                             {"levels", levels},
                                                             {"index", slot},
                                                             {"battler", award.battler ? Value(award.battler) : Value()},
                                                             {"battlerId", award.expGetterBattlerId}}));
  }
  // Has to stay last: the record is moved away, and the event above still reads it.
  awards.push_back(std::move(award));
}

// --- mods that share it out themselves

// The party slot of a creature that a mod names: by the record itself, or by a copy whose `native` fields match; 0: none.
int ExpSharing::slotOf(const Value& given) const {
  // The record itself is looked for in all slots before any fields are compared, so that a similar
  // creature in an earlier slot isn't taken for it.
  for (int slot = 1; slot <= SLOTS; ++slot)
    if (const Ref<Creature> dez = partyDez(st, Side::Player, slot); dez && given.as<Creature>() == dez.get()) return slot;
  const Value native = given["native"];
  if (!native.isTable()) return 0;
  for (int slot = 1; slot <= SLOTS; ++slot) {
    const Ref<Creature> dez = partyDez(st, Side::Player, slot);
    bool same = bool(dez);
    // Fields that are tables are not compared. For an empty slot `same` starts as false, which
    // keeps `dez` from being read.
    for (const auto& [field, value] : *native.table()) same = same && (value.isTable() || dez->get(field.text()) == value);
    if (same) return slot;
  }
  return 0;
}

void ExpSharing::askMods() {
  auto alive = list();
  for (int slot = 1; slot <= SLOTS; ++slot)
    if (fighters & bitOf(slot)) alive->append(member(slot));
  // The function given to mods shares this pointer instead of holding `this`. It is set to null
  // after the call, because the object is gone soon afterwards.
  const auto running = std::make_shared<ExpSharing*>(this);
  const Value applyShare = function([running](Args a) {
    const int slot = *running ? (*running)->slotOf(argument(a, 0)) : 0;  // a mod may have kept the function: afterwards it does nothing
    // A missing divisor counts as 1, as does anything lower, which keeps shareOf from dividing by
    // 0. Without a third argument the award is announced.
    if (slot) (*running)->award(slot, std::max(1, argument(a, 1).whole(1)), a.size() < 3 || a[2].truthy());
    return Results();
  });
  const Value arguments[] = {table({{"battle", Ref<Gen3BattleState>(&st)},
                                    {"loser", Ref<Gen3Battler>(&foe)},
                                    {"participants", countOf(fighters)},
                                    {"alive", alive},
                                    {"recipients", slotsIn(fighters)},
                                    {"holders", slotsIn(expShareHolders)},
                                    {"halved", expShareHolders != 0},
                                    {"applyShare", applyShare}})};
  game.runtime.call(
      events::Hook::BattleExpAward,
      [this](Args) {
        // Runs only if the mods let the usual sharing go ahead. A mod that replaces it must call
        // `applyShare` itself, or nobody gains anything.
        awardAll();
        return Results();
      },
      arguments);
  *running = nullptr;
}

}  // namespace

// The awards are in the order in which they were given: by slot in the usual sharing, otherwise as
// the mod called for them. A foe without a creature gives none.
std::vector<ExpAward> awardFoe(Game& game, Gen3BattleState& st, Gen3Battler& foe) {
  if (!foe.dez) return {};
  ExpSharing sharing(game, st, foe);
  if (game.runtime.wantsHook(events::Hook::BattleExpAward))
    sharing.askMods();
  else
    sharing.awardAll();
  // A member of a local object isn't moved by itself on return; without std::move the whole list
  // would be copied.
  return std::move(sharing.awards);
}

}  // namespace gen3
