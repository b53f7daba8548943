/*
 * Lets creatures fight on their own: their nature decides about the move, and some turns are lost.
 * `turnStart` has to run first, as it keeps the adapter that `actions` needs; it also marks
 * creatures whose HP have become low. `actions` then replaces chosen moves through `makeOwnChoice`
 * and leaves in `positions_` whether a creature is unable to act, and with what message.
 * `resolveMove` uses these marks up when the action's time comes. `desperate` lasts longer than a
 * turn: it stays until another creature is seen at the position.
 */
#include "gen3/battle_view/palace.hpp"

#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/ai.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/types.hpp"

namespace gen3 {

static constexpr int MAX_RANDOM = 65535;  // the cartridge draws random numbers of 16 bits

static int natureOf(const Gen3Battler& who) { return Kivvet::natureId(who.dez->personality); }

// Half is rounded down: of 101 HP, 50 is low and 51 is not. A sleeper does not count, so its
// change waits until it is awake.
static bool isLow(const Gen3Battler& who) {
  const int hp = Adapter::hp(&who);
  const std::string& status = who.status.empty() ? who.dez->status : who.status;
  return hp > 0 && hp <= Adapter::maxHp(&who) / 2 && status != "SLP";
}

// For the first five kinds of target the power decides, and a move without any is Support. Kinds
// not listed count as Attack whatever their power.
Palace::Group Palace::moveGroup(const MoveRow& move) {
  switch (move.target) {
    case MoveRow::SELECTED:
    case MoveRow::USER_OR_SELECTED:
    case MoveRow::RANDOM:
    case MoveRow::BOTH:
    case MoveRow::FOES_AND_ALLY:
      return move.power ? Attack : Support;
    case MoveRow::DEPENDS:
    case MoveRow::OPPONENTS_FIELD:
      return Support;
    case MoveRow::USER:
      return Defense;
    default:
      return Attack;
  }
}

// A number without a row counts as Attack.
static Palace::Group groupOf(const Gen3BattleState& st, int move) {
  const MoveRow* row = st.env->moves.find(move);
  return row ? Palace::moveGroup(*row) : Palace::Attack;
}

// --- low HP

void Palace::noteNewBattlers(const Gen3BattleState& st) {
  for (int position = 0; position < (st.isDouble ? 4 : 2); ++position) {
    const Gen3Battler* who = st.at(position);
    Place& place = positions_[size_t(position)];
    if (!who || place.seen == who->dez) continue;
    const bool comesLater = place.seen != nullptr;
    // The first creature seen at a position starts unmarked even if it is low, so `turnStart` can
    // still tell of it. One that comes later and is already low is marked at once, without a
    // message.
    place = {.seen = who->dez, .desperate = comesLater && isLow(*who)};
  }
}

bool Palace::turnStart(Gen3BattleState& st, Adapter& adapter, bool headless) {
  adapter_ = &adapter;
  noteNewBattlers(st);
  // In turn 0 the newcomers are noted, but nothing is told.
  if (!st.turn) return false;
  bool told = false;
  for (int position = 0; position < 4; ++position) {
    Place& place = positions_[size_t(position)];
    Gen3Battler* who = st.at(position);
    if (!st.isPresent(position) || place.desperate || !isLow(*who)) continue;
    // Set before the text is looked up: the change counts even if there is no text, it is told
    // once, and healing does not undo it.
    place.desperate = true;
    const Value line = data_->get("flavorTextTable")[data_->get("flavorTextId")[natureOf(*who)].whole()];
    const std::string text = st.env->texts.get(line.text(), st, {.atk = *who, .active = *who, .scrActive = *who});
    if (text.empty()) continue;
    if (adapter.sink) adapter.sink(text);
    told = true;
  }
  return told && !headless;  // the turn goes on once the messages are read
}

// --- its choice of a move

void Palace::actions(Gen3BattleState& st, Actions& chosen) {
  if (!adapter_) return;
  // Clears marks that no action has used up, or they would cost a creature this turn as well.
  for (Place& place : positions_) {
    place.unable = false;
    place.refusal = {};
  }
  for (int position = 0; position < (st.isDouble ? 4 : 2); ++position) {
    Ref<BattleAction>& action = chosen[size_t(position)];
    if (!action || !st.isPresent(position)) continue;
    const Gen3Battler& who = *st.at(position);
    // A creature that is bound to a move, has to recharge or is under an encore keeps its action.
    const bool locked = who.expLockedMove || who.expMustRecharge || who.expEncoreTurns.value_or(0) > 0;
    if (action->kind == "move" && action->move != BattleAction::STRUGGLE && !locked) action = makeOwnChoice(*adapter_, position);
  }
}

Ref<BattleAction> Palace::makeOwnChoice(Adapter& adapter, int position) {
  const Gen3BattleState& st = adapter.st;
  const int slot = choose(adapter, position), move = st.at(position)->move(slot);
  const MoveRow* row = st.env->moves.find(move);
  const int target = row ? targetFor(adapter, position, *row) : oppositeOf(position) & 1;
  // If `choose` has given up, slot 1 merely fills the action, and checking it could add a refusal
  // that has nothing to do with the reason.
  if (!positions_[size_t(position)].unable) checkSelection(adapter, position, slot);
  Ref<BattleAction> action = BattleAction::use(position, move, slot, st.isDouble ? std::optional(target) : std::nullopt);
  action->targetType = row ? row->target : 0;
  return action;
}

int Palace::choose(Adapter& adapter, int position) {
  const Gen3BattleState& st = adapter.st;
  const Gen3Battler& who = *st.at(position);
  const std::array<bool, 4> limited = moveLimitations(who, adapter);
  const int roll = adapter.roll(0, 99), base = positions_[size_t(position)].desperate ? 2 : 0;
  const Value row = data_->get("moveGroupLikelihood")[natureOf(who)];
  // The two numbers are limits on one roll, not separate chances. With 60 and 80, say, a roll of 0
  // to 59 means Attack, 60 to 79 Defense and 80 to 99 Support. A desperate creature uses the
  // second pair in the row.
  const Group wish = row[base].whole() > roll ? Attack : row[base + 1].whole() > roll ? Defense : Support;
  // Slots from the first gap on stay closed. `limited` is not asked here; `checkSelection` deals
  // with a forbidden move after the choice.
  std::array<bool, 4> closed{true, true, true, true};
  for (int slot = 1; slot <= Creature::MOVES && who.move(slot); ++slot)
    closed[size_t(slot - 1)] = groupOf(st, who.move(slot)) != wish || !who.pp() || who.pp()->get(slot).whole() <= 0;
  return std::ranges::count(closed, false) ? chooseLikeTrainer(adapter, position, closed)
                                           : chooseFromOtherGroups(adapter, position, limited);
}

// It chooses among the open slots as a trainer's AI would.
int Palace::chooseLikeTrainer(Adapter& adapter, int position, const std::array<bool, 4>& closed) {
  const Gen3Battler& who = *adapter.st.at(position);
  const Ref<BattleAction> chosen = aiChooseMove(adapter, position, closed);
  if (chosen && chosen->kind == "move" && chosen->slot) return *chosen->slot;
  // If the AI names no slot, any known move may come, even a closed one. The list is not empty,
  // because `choose` calls this only when a slot with a move is open.
  std::vector<int> known;
  for (int slot = 1; slot <= Creature::MOVES; ++slot)
    if (who.move(slot)) known.push_back(slot);
  return known[size_t(adapter.roll(1, int(known.size())) - 1)];
}

// It has no usable move of the group that it wants: half of the time it takes another one, otherwise it does nothing.
int Palace::chooseFromOtherGroups(Adapter& adapter, int position, const std::array<bool, 4>& limited) {
  const Gen3BattleState& st = adapter.st;
  const Gen3Battler& who = *st.at(position);
  bool& unable = positions_[size_t(position)].unable;
  if (std::ranges::count(limited, true) == 4) {
    unable = true;
    return 1;
  }
  std::array<int, 3> usable{};
  for (int slot = 1; slot <= Creature::MOVES; ++slot)
    if (!limited[size_t(slot - 1)]) ++usable[size_t(groupOf(st, who.move(slot)))];
  // A group is preferred only if it alone has two or more usable moves. Three attacks and one
  // defence give Attack; two of each give no wish, so any usable slot will do.
  const bool attacks = usable[Attack] >= 2, defends = usable[Defense] >= 2;
  const std::optional<Group> wish = attacks == defends ? std::nullopt : std::optional(attacks ? Attack : Defense);
  int slot;
  // Draws again until a slot fits. This ends, because at least one slot is not limited, and a
  // wished group has at least two such slots.
  do {
    slot = adapter.roll(0, MAX_RANDOM) % 4 + 1;
  } while (limited[size_t(slot - 1)] || (wish && groupOf(st, who.move(slot)) != *wish));
  // The slot is drawn before this toss, so random numbers are used up in the same order whether or
  // not the turn is lost.
  if (adapter.roll(0, MAX_RANDOM) % 100 < 50) return slot;
  unable = true;
  return 1;
}

int Palace::targetFor(Adapter& adapter, int position, const MoveRow& move) const {
  constexpr int CURSE = 174;
  const bool haunts = adapter.st.at(position)->is(Type::GHOST);
  // Curse depends on its user: a Ghost aims it at a foe, others at themselves.
  const int kind = move.id != CURSE ? move.target : haunts ? int(MoveRow::SELECTED) : int(MoveRow::USER);
  if (kind & MoveRow::USER) return position;
  return kind == MoveRow::SELECTED ? preferredTarget(adapter, position) : oppositeOf(position) & 1;
}

int Palace::preferredTarget(Adapter& adapter, int position) const {
  enum { STRONGER, WEAKER };
  const Gen3BattleState& st = adapter.st;
  const int first = oppositeOf(position) & 1;
  if (!st.isDouble) return first;
  const int left = Adapter::hp(st.at(first)), right = Adapter::hp(st.at(first + 2));
  const int taste = data_->get("moveTarget")[natureOf(*st.at(position))].whole();
  // `& 2` turns the draw into 0 or 2, the step from the first position of a side to its second.
  if (left == right || taste > WEAKER) return first + (adapter.roll(0, MAX_RANDOM) & 2);
  // With 120 HP on the left and 80 on the right, STRONGER takes `first` and WEAKER takes `first +
  // 2`.
  return (left > right) == (taste == STRONGER) ? first : first + 2;
}

// If there are several reasons, the last one is told.
void Palace::checkSelection(Adapter& adapter, int position, int slot) {
  constexpr int NO_CHOICE = 0xFFFF;
  const Gen3BattleState& st = adapter.st;
  const Gen3Battler& who = *st.at(position);
  Place& place = positions_[size_t(position)];
  const int move = who.move(slot), choice = who.choicedMove.value_or(0);
  const MoveRow* row = st.env->moves.find(move);
  auto refuse = [&](bool refuses, std::string_view line) {
    if (refuses) {
      place.unable = true;
      place.refusal = line;
    }
  };
  refuse(move && who.expDisabledMove == move, "STRINGID_KVVTMOVEISDISABLED");
  refuse(who.expTormented && move != BattleAction::STRUGGLE && who.lastMoveId == move, "STRINGID_KVVTCANTUSEMOVETORMENT");
  // A move without a row counts as one without power and is refused too.
  refuse(who.expTauntedTurns.value_or(0) > 0 && !(row && row->power), "STRINGID_KVVTCANTUSEMOVETAUNT");
  refuse(isImprisoned(adapter, who, move), "STRINGID_KVVTCANTUSEMOVESEALED");
  const bool other = choice && choice != NO_CHOICE && choice != move && held::has(who, held::CHOICE_BAND, st);
  // These reasons bring no line of their own. If none was set above, `resolveMove` says the
  // general one.
  if (other || !who.pp() || who.pp()->get(slot).whole() <= 0) place.unable = true;
}

// Names the first move just so that there is an action; `actions` replaces it later with the
// creature's own choice, unless it is bound to a move.
Ref<BattleAction> Palace::fightShortcut(Gen3BattleState& st, int position) {
  const Gen3Battler* who = st.at(position);
  if (!who) return nullptr;
  return BattleAction::use(position, who->move(1), 1, st.isDouble ? std::optional(oppositeOf(position) & 1) : std::nullopt);
}

// --- turns in which it does nothing

// True: it sleeps on.
static bool sleepsOn(Adapter& adapter, Gen3Battler& who) {
  // Its result is false, that is, awake. `resolveMove` then still says the general line, so waking
  // up does not save the turn.
  auto wake = [&](std::string_view line) {
    adapter.clearStatus(who);
    who.expNightmare = false;
    adapter.sayText(line, {.atk = who});
    return false;
  };
  const int ability = adapter.abilityOf(who);
  if (ability != SOUNDPROOF && adapter.uproarActive()) return wake("STRINGID_KVVTWOKEUPINUPROAR");
  // A count of 0 or less is rolled anew before it is lowered. With 3 turns left, EARLY_BIRD leaves
  // 1 and wakes up the next time; others go 2, 1 and wake up the third time.
  int turns = who.sleepTurns ? *who.sleepTurns : who.dez->sleep.value_or(0);
  if (turns <= 0) turns = adapter.rollSleepTurns();
  who.sleepTurns = turns = std::max(0, turns - (ability == EARLY_BIRD ? 2 : 1));
  if (!turns) return wake("STRINGID_KVVTWOKEUP");
  adapter.sayText("STRINGID_KVVTFASTASLEEP", {.atk = who});
  adapter.statusAnim(who);
  return true;
}

static bool staysFrozen(Adapter& adapter, Gen3Battler& who) {
  // One remainder in five thaws it. There is a message either way, but the animation plays only if
  // it stays frozen.
  const bool frozen = adapter.roll(0, MAX_RANDOM) % 5 != 0;
  if (!frozen) adapter.clearStatus(who);
  adapter.sayText(frozen ? "STRINGID_KVVTISFROZEN" : "STRINGID_KVVTWASDEFROSTED2", {.atk = who});
  if (frozen) adapter.statusAnim(who);
  return frozen;
}

std::optional<MoveResolution> Palace::resolveMove(Gen3BattleState& st, Adapter& adapter, const BattleAction& row) {
  constexpr int INCAPABLE_OF_POWER = 4;
  const int position = row.battler.value_or(row.user == Side::Player ? 0 : 1) & 3;
  Place& place = positions_[size_t(position)];
  // None means that the move goes ahead as usual. The mark is taken and cleared together, so it
  // stops one action only.
  if (!std::exchange(place.unable, false)) return {};
  Gen3Battler& who = *st.at(position);
  const std::string_view refusal = std::exchange(place.refusal, {});
  const size_t mark = adapter.mark();
  MoveResolution made;
  // Texts are collected in the result instead of being told now. The sink refers to the local
  // `made`, so the old one has to be back before the method returns.
  const Adapter::Say aloud = std::exchange(adapter.sink, [&made](const std::string& text) { made.texts.push_back(text); });
  // A fainted creature says nothing, but its action still counts as dealt with. A refusal comes
  // before sleep and ice, whose counts and rolls then do not advance.
  if (!Adapter::isFainted(&who)) {
    if (!refusal.empty())
      adapter.sayText(refusal, {.atk = who, .active = who, .currentMove = row.move});
    else if (!(who.status == "SLP" && sleepsOn(adapter, who)) && !(who.status == "FRZ" && staysFrozen(adapter, who)))
      adapter.sayText(data_->get("inobedientStringIds")[INCAPABLE_OF_POWER].text(), {.atk = who});
  }
  adapter.sink = aloud;
  made.events = adapter.since(mark);
  made.anim = std::make_shared<MoveAnim>(MoveAnim{.moveId = row.move, .user = &who, .target = &who, .statusOnly = true});
  return made;
}

}  // namespace gen3
