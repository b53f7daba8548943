/*
 * Sets up a battle, turns party slots into battlers, writes battlers back to their party, and
 * tells who is on the field and in what order. Even positions are the player's side, odd ones the
 * foe's, and party slots count from 1. `setUpBattle` fills the positions through `makeBattler`,
 * and `syncBattlerToParty` carries the state back. Two kinds of bit masks over party slots are
 * kept: `knockedOff` for each side, and `participants` for each foe.
 */
#include "gen3/battle/positions.hpp"

#include "gen3/battle/battle_stats.hpp"
#include "gen3/battle/engine.hpp"

namespace gen3 {

// --- setting up

void setUpBattle(Gen3BattleState& st, const BattleSetup& setup) {
  st.wild = setup.wild;
  st.isDouble = setup.isDouble;
  // Badges that the state already has are kept.
  if (!st.badges && st.env->badges) st.badges = st.env->badges();
  st.playerParty = setup.playerParty ? setup.playerParty : list();
  // A lone foe is wrapped as a party of one, so that slot lookups work the same for it.
  st.foeParty = setup.foeParty ? setup.foeParty : list({Value(setup.foe)});
  st.multi = st.isDouble && setup.partyOwner;
  if (st.multi) st.partyOwner = *setup.partyOwner;
  // The halves and owners must be in place before the first `firstUsable` below, which asks
  // `ownsSlot` about them.
  if (st.isDouble) {
    st.foeHalf = setup.foeHalf;
    st.playerHalf = setup.playerHalf;
  }

  // Without `partyOwner` the second position takes the next slot, whichever trainer's half it belongs to.
  auto send = [&](int position, std::optional<int> slot, Ref<Creature> dez = {}) {
    // A creature passed in is used as it is; the party is searched only without one.
    if (slot && !dez) dez = partyDez(st, sideOf(position), *slot);
    if (dez) st.battlers[position] = makeBattler(st, dez, position, slot.value_or(1));
    // Only positions 2 and 3 can be marked absent here.
    st.absent[size_t(position)] = position > 1 && !dez;
  };
  const bool owned = st.multi || st.playerHalf;
  // A requested slot counts only while one trainer owns the whole party. Otherwise the first
  // usable slot goes out, and if there is none, the requested slot or 1.
  const int player = (setup.playerIndex && !owned ? setup.playerIndex : firstUsable(st, 0)).value_or(setup.playerIndex.value_or(1));
  send(0, player);
  const int foe = firstUsable(st, 1).value_or(1);
  send(1, foe, setup.foe);
  if (!st.isDouble) {
    if (st.at(1)) trackParticipant(*st.at(1), player);
    return;
  }
  // The slot already sent is left out, so the same creature can't stand in both positions. If no
  // other is usable, the position stays absent.
  send(2, firstUsable(st, 2, player));
  send(3, firstUsable(st, 3, foe));
  // Has to follow all four sends, as the masks are built from the positions then present.
  resetSentKivs(st);
}

// The battler shares the creature given to it but has its own copy of item, status and sleep
// turns. Changes to those reach the party only through `syncBattlerToParty`, which doesn't write
// the item.
Ref<Gen3Battler> makeBattler(const Gen3BattleState& st, Ref<Creature> dez, int position, int partyIndex) {
  const Kivvet& creatures = st.env->creatures;
  ensureStats(*dez, creatures);
  auto who = make<Gen3Battler>();
  who->id = position;
  who->side = sideOf(position);
  who->partyIndex = partyIndex;
  who->species = dez->species;
  const auto [first, second] = creatures.types(dez->species);
  who->type1 = first;
  // A creature with a single type has it twice in the table; `type2` then stays unset.
  if (second != first) who->type2 = second;
  who->ability = creatures.abilityOf(*dez);
  who->item = dez->heldItem;
  who->status = dez->status;
  who->sleepTurns = dez->sleep;
  who->fainted = dez->hpLeft() <= 0;
  who->dez = std::move(dez);
  // The mark belongs to the party slot, so a creature that comes back in is still without its
  // item, although its record has it.
  if (isKnockedOff(st, *who)) {
    who->item = 0;
    who->expKnockedOff = true;
  }
  return who;
}

// Blanks a battler but keeps its position and side, which are saved first because `copyFrom`
// overwrites them. It gets a fresh creature, so the zero level and HP don't land in the party's
// record, and `zeroed` makes `syncBattlerToParty` skip it.
void zeroBattler(Gen3Battler& who) {
  who.drop();
  const OwnPosition id = who.id;
  const Side side = who.side;
  who.copyFrom(*make<Gen3Battler>());
  who.id = id;
  who.side = side;
  who.dez = make<Creature>();
  who.dez->level = 0;
  who.dez->hp = 0;
  who.stages = make<Stages>();
  who.isFirstTurn = 0;
  who.zeroed = true;
}

// --- the battlers on the field

Gen3Battler* occupant(const Gen3BattleState& st, const Gen3Battler* who) {
  if (!who) return nullptr;
  Gen3Battler* now = st.at(who->id);
  return now ? now : const_cast<Gen3Battler*>(who);
}

// This order also decides in which sequence `speedOrder` compares battlers, and so which rolls its
// ties take.
std::array<int, 4> battlerOrder(const Gen3BattleState& st) {
  if (st.multi && st.linkOrder.size() == 4) return {st.linkOrder[0], st.linkOrder[1], st.linkOrder[2], st.linkOrder[3]};
  if (st.link && !st.linkMaster) return {1, 0, 3, 2};
  return {0, 1, 2, 3};
}

std::vector<int> presentIds(const Gen3BattleState& st) {
  std::vector<int> ids;
  for (int position : battlerOrder(st))
    if (st.isPresent(position)) ids.push_back(position);
  return ids;
}

std::vector<Gen3Battler*> present(const Gen3BattleState& st) {
  std::vector<Gen3Battler*> there;
  for (int position : presentIds(st)) there.push_back(st.at(position));
  return there;
}

std::vector<Gen3Battler*> foesOf(const Gen3BattleState& st, const Gen3Battler& who) {
  std::vector<Gen3Battler*> foes;
  for (int position = 0; position < 4; ++position)
    if (sideOf(position) != who.side && st.isPresent(position)) foes.push_back(st.at(position));
  return foes;
}

int countPresentOnSide(const Gen3BattleState& st, Side side) {
  const int left = side == Side::Player ? 0 : 1;
  return st.isPresent(left) + st.isPresent(left + 2);
}

// Higher priority goes first, then higher speed. With equal priority and speeds 50, 80, 60 for
// positions 0, 1, 2, the swaps give 1, 0, 2 and then 1, 2, 0.
std::vector<int> speedOrder(Adapter& adapter, const std::array<int, 4>& priority) {
  std::vector<int> order = presentIds(adapter.st);
  std::array<int, 4> speed{};
  for (int position : order) speed[size_t(position)] = speedOf(*adapter.st.at(position), adapter);
  auto slower = [&](int a, int b) {
    if (priority[size_t(a)] != priority[size_t(b)]) return priority[size_t(a)] < priority[size_t(b)];
    // A tie is rolled anew at each comparison, so the answers needn't agree with each other.
    // `std::sort` demands a consistent order; the plain exchange loops below don't, and they end
    // whatever is rolled.
    if (speed[size_t(a)] == speed[size_t(b)]) return adapter.roll(0, 1) == 1;
    return speed[size_t(a)] < speed[size_t(b)];
  };
  for (size_t i = 0; i + 1 < order.size(); ++i)
    for (size_t j = i + 1; j < order.size(); ++j)
      if (slower(order[i], order[j])) std::swap(order[i], order[j]);
  return order;
}

// --- party slots

static const Ref<Table>& partyOf(const Gen3BattleState& st, Side side) { return side == Side::Player ? st.playerParty : st.foeParty; }

Ref<Creature> partyDez(const Gen3BattleState& st, Side side, int slot) {
  return Creature::at(*partyOf(st, side), slot, &st.env->creatures);
}

// An empty `except` equals no slot and so excludes none.
std::optional<int> firstUsable(const Gen3BattleState& st, int position, std::optional<int> except) {
  const int length = int(partyOf(st, sideOf(position))->length());
  for (int slot = 1; slot <= length; ++slot)
    if (slot != except && ownsSlot(st, position, slot))
      if (const Ref<Creature> dez = partyDez(st, sideOf(position), slot); dez && dez->able()) return slot;
  return {};
}

// With a half of 3, slots 1 to 3 belong to position 0 or 1 and slots 4 to 6 to position 2 or 3. A
// half takes precedence over `partyOwner`. With neither, both positions of a side own every slot.
bool ownsSlot(const Gen3BattleState& st, int position, int slot) {
  if (const std::optional<int> half = position % 2 ? st.foeHalf : st.playerHalf) return (slot <= *half) == (position < 2);
  return !st.multi || slot < 1 || slot > 6 || st.partyOwner[size_t(position % 2)][size_t(slot)] == position;
}

void syncBattlerToParty(const Gen3BattleState& st, const Gen3Battler& who) {
  if (who.zeroed || !who.dez) return;
  const Ref<Creature> dez = partyDez(st, who.side, who.partyIndex.value_or(1));
  if (!dez || (who.fainted && dez->hpLeft() > 0)) return;  // he was revived since
  dez->hp = who.dez->hpLeft();
  dez->maxHp = who.dez->maxHp;
  dez->status = who.status;
  dez->sleep = who.sleepTurns;
  dez->level = who.dez->level;
  dez->exp = who.dez->exp;
  // Without separate battle moves, the creature's own moves and PP are the current ones and go
  // over whole.
  if (!who.battleMoves) {
    dez->moves = who.dez->moves;
    dez->pp = who.dez->pp;
    return;
  }
  // HP, status and experience are written by now; the moves are not, since a transformed battler's
  // belong to another.
  if (who.transformed) return;
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    // Only permanent slots are written back, so a move held just for this battle doesn't reach the
    // party. The move itself changes only if it was sketched; otherwise just its PP do.
    if (!who.battleMoves->permanent[size_t(slot - 1)]) continue;
    if (who.battleMoves->sketched[size_t(slot - 1)]) dez->moves->set(slot, who.move(slot));
    if (dez->pp && who.pp()->has(slot)) dez->pp->set(slot, who.pp()->get(slot));
  }
}

// The opposite way to `syncBattlerToParty`: reloads the permanent slots from the creature's record
// and leaves temporary moves alone.
void refreshMoves(Gen3Battler& who) {
  if (!who.battleMoves) return;
  for (int slot = 1; slot <= Creature::MOVES; ++slot)
    if (who.battleMoves->permanent[size_t(slot - 1)]) {
      who.moves()->set(slot, who.dez->move(slot));
      if (who.dez->pp) who.pp()->set(slot, who.dez->pp->get(slot));
    }
}

// Slot 3 gives 4. A slot outside 1 to 6 gives 0, so it is neither marked nor found.
static int knockedBit(const Gen3Battler& who) {
  const int slot = who.partyIndex.value_or(1);
  return slot >= 1 && slot <= 6 ? 1 << (slot - 1) : 0;
}
void markKnockedOff(Gen3BattleState& st, const Gen3Battler& who) { st.knockedOff[size_t(who.side)] |= knockedBit(who); }
bool isKnockedOff(const Gen3BattleState& st, const Gen3Battler& who) { return st.knockedOff[size_t(who.side)] & knockedBit(who); }

// --- which party members have faced a foe

static int slotBit(int slot) { return slot >= 1 && slot <= 6 ? 1 << (slot - 1) : 0; }
// With slots 1 and 4 on the field, the mask is 1 + 8 = 9.
static int activePartySlots(const Gen3BattleState& st) {
  int out = 0;
  for (int position : {0, 2})
    if (st.isPresent(position)) out |= slotBit(st.at(position)->partyIndex.value_or(1));
  return out;
}

void trackParticipant(Gen3Battler& foe, int slot) { foe.participants |= slotBit(slot); }

// Overwrites the masks, so earlier participants are forgotten; `trackParticipant` only adds.
void resetSentKivs(Gen3BattleState& st) {
  for (int position : {1, 3})
    if (Gen3Battler* foe = st.at(position)) foe->participants = activePartySlots(st);
}

// A new foe starts with the player's slots now present. A newcomer of the player is added to both
// foes' masks, where those who left remain.
void updateSentKivs(Gen3BattleState& st, Gen3Battler& newcomer) {
  if (newcomer.side == Side::Enemy) {
    newcomer.participants = activePartySlots(st);
    return;
  }
  for (int position : {1, 3})
    if (Gen3Battler* foe = st.at(position)) trackParticipant(*foe, newcomer.partyIndex.value_or(1));
}

std::string displayName(const Gen3BattleState& st, const Gen3Battler* who) {
  return who && who->dez ? st.env->creatures.displayDezName(*who->dez) : "KIVVET";
}

std::string prefixedName(const Gen3BattleState& st, Side side, const std::string& name) {
  BattleTexts& texts = st.env->texts;
  if (side == Side::Player || texts.keysOnly()) return name;
  const std::string word = texts.get(st.wild ? "sText_WildKvvtPrefix" : "sText_FoeKvvtPrefix", st, {});
  // A word that begins with a space is put behind the name, for languages that order it so.
  return word.starts_with(' ') ? name + word : word + name;
}

}  // namespace gen3
