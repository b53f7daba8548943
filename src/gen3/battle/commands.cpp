/*
 * Builds the action a battler takes, from the player's menu, the AI or a mod's hook, and supplies
 * the text shown when a choice is refused. playerAction turns menu entries into actions, while
 * fightShortcut can settle the turn before a move menu is needed. selectionError and moveUsable
 * both judge a slot through hindranceOf, so the message and the availability agree. enemyAction
 * falls back on aiChoice, which itself falls back on the first move with PP, so a failing mod or
 * AI still yields an action.
 */
#include "gen3/battle/commands.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/battle/ai.hpp"
#include "gen3/battle/facility.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {

// A battler's choicedMove of 0 or NO_CHOICE means that no move is locked in.
static constexpr int CHOICE_BAND = 186, NO_CHOICE = 0xFFFF;

// --- the player's actions

static bool hasPp(const Gen3Battler& who, int slot) { return !who.pp() || who.pp()->get(slot).whole(1) > 0; }

// Slot 0 stands for Struggle: the action then carries no slot, so nothing ties it to a slot's PP.
// For a real slot the position must hold a battler, since it is read without a test.
static Ref<BattleAction> moveAction(const Gen3BattleState& st, int position, int slot, std::optional<int> target = {}) {
  const int move = slot ? st.at(position)->move(slot) : BattleAction::STRUGGLE;
  auto action = BattleAction::use(position, move, slot ? std::optional(slot) : std::nullopt, target);
  if (const MoveRow* row = st.env->moves.find(move)) action->targetType = row->target;
  return action;
}

// Looks at PP only, not at Taunt, Torment or the other hindrances. An empty position also gives 0,
// which moveAction turns into Struggle.
static int firstSlot(const Gen3Battler* who) {  // 0: no move has PP left
  for (int slot = 1; who && slot <= Creature::MOVES; ++slot)
    if (who->move(slot) && hasPp(*who, slot)) return slot;
  return 0;
}

// A move slot that is empty or out of PP is replaced by the first one with PP, or by Struggle, so
// the fight entry yields a move in any case. Other hindrances are not looked at here;
// selectionError reports them.
Ref<BattleAction> playerAction(const Gen3BattleState& st, int menuIndex, int moveSlot, int position, std::optional<int> target) {
  static constexpr std::string_view KINDS[] = {"move", "bag", "switch", "run"};
  static constexpr std::string_view SAFARI[] = {"ball", "bait", "rock", "run"}, SECOND_SAFARI[] = {"ball", "kivblock", "go_near", "run"};
  // An index outside 1 to 4 counts as the first entry: 0 or 7 gives entry 0, which is fight, or
  // the ball in a safari.
  const size_t entry = menuIndex >= 1 && menuIndex <= 4 ? size_t(menuIndex - 1) : 0;
  if (!st.safari && !entry) {
    const Gen3Battler* who = st.at(position);
    const bool usable = who && who->move(moveSlot) && hasPp(*who, moveSlot);
    return moveAction(st, position, usable ? moveSlot : firstSlot(who), target);
  }
  auto action = BattleAction::use(position, 0, {}, target);
  action->kind = KINDS[entry];
  // Running from a safari stays a plain "run" marked with safariRun; the other three safari
  // entries become kind "safari" and are told apart by `action`.
  if (!st.safari || entry == 3) {
    action->safariRun = bool(st.safari);
    return action;
  }
  action->kind = "safari";
  action->action = (BattleProfile::rulesOf(st).family == "dunmere" ? SECOND_SAFARI : SAFARI)[entry];
  return action;
}

// --- why a choice is refused

namespace {
struct Hindrance {
  std::string_view line{};  // empty: there is none
  int move = 0, item = 0;
};
}  // namespace

// Of several reasons the last one is told.
static Hindrance hindranceOf(const Adapter& adapter, const Gen3Battler& who, int slot) {
  const int move = who.move(slot);
  const MoveRow* row = adapter.st.env->moves.find(move);
  Hindrance found;
  if (move && who.expDisabledMove == move) found = {"STRINGID_KVVTMOVEISDISABLED", move};
  // Struggle is exempt, or a tormented battler with nothing else left could not act twice in a
  // row.
  if (move && who.expTormented && move != BattleAction::STRUGGLE && who.lastMoveId == move)
    found = {"STRINGID_KVVTCANTUSEMOVETORMENT", move};
  // Taunt blocks moves without power; a move with no row counts as one of these.
  if (who.expTauntedTurns.value_or(0) > 0 && !(row && row->power)) found = {"STRINGID_KVVTCANTUSEMOVETAUNT", move};
  if (move && isImprisoned(adapter, who, move)) found = {"STRINGID_KVVTCANTUSEMOVESEALED", move};
  // The message gets the locked move, not the refused one, because it names the move that is still
  // allowed.
  const int choice = who.choicedMove.value_or(0);
  if (who.item == CHOICE_BAND && choice && choice != NO_CHOICE && choice != move)
    found = {"STRINGID_ITEMALLOWSONLYYMOVE", choice, CHOICE_BAND};
  // Tested last so that it wins: a tormented battler whose repeated move is also out of PP is told
  // about the PP.
  if (!hasPp(who, slot)) found = {"STRINGID_NOPPLEFT", move};
  return found;
}

std::optional<std::string> selectionError(Adapter& adapter, int slot, int position) {
  const Gen3BattleState& st = adapter.st;
  Gen3Battler* who = st.at(position);
  const Hindrance found = who && slot ? hindranceOf(adapter, *who, slot) : Hindrance();
  if (found.line.empty()) return {};
  return st.env->texts.get(found.line, st, {.active = who, .currentMove = found.move, .lastItem = found.item});
}

bool moveUsable(Adapter& adapter, int slot, int position) {
  const Gen3Battler* who = adapter.st.at(position);
  // The slot must hold a move as well, since hindranceOf can find nothing wrong with an empty one.
  return who && who->move(slot) && hindranceOf(adapter, *who, slot).line.empty();
}

// The order decides: having no usable move comes before Encore, and Encore before the facility's
// own rule. A null action without a message leaves the choice to the move menu.
Shortcut fightShortcut(Adapter& adapter, int position) {
  Gen3BattleState& st = adapter.st;
  Gen3Battler* who = st.at(position);
  if (!who) return {};
  int usable = 0;
  for (int slot = 1; slot <= Creature::MOVES; ++slot) usable += moveUsable(adapter, slot, position);
  if (!usable) return {moveAction(st, position, 0), st.env->texts.get("STRINGID_KVVTHASNOMOVESLEFT", st, {.active = who})};
  if (who->expEncoreMove && who->expEncoreTurns.value_or(0) > 0) {
    // The recorded slot is preferred; without one the lowest slot holding the encored move is
    // taken. If no slot holds it, the facility is asked as if there were no Encore.
    int slot = who->expEncoreSlot.value_or(0);
    for (int other = 1; !slot && other <= Creature::MOVES; ++other)
      if (who->move(other) == who->expEncoreMove) slot = other;
    if (slot) return {moveAction(st, position, slot), {}};
  }
  return {st.facility ? st.facility->fightShortcut(st, position) : nullptr, {}};
}

// Unlike hindranceOf, the first reason found is the one told, so the order of the tests sets which
// message wins.
std::optional<std::string> switchError(Adapter& adapter, int slot, bool forced, int position) {
  const Gen3BattleState& st = adapter.st;
  const Ref<Creature> dez = partyDez(st, Side::Player, slot);
  if (!dez) return {};
  auto refuse = [&](std::string_view line, std::string name) {
    return std::optional(st.env->texts.get(line, st, {.stringVars = {std::move(name)}}));
  };
  const std::string name = st.env->creatures.displayDezName(*dez);
  auto stands = [&](int at) { return st.at(at) && !st.at(at)->fainted && st.at(at)->partyIndex == slot; };

  // In a multi battle without playerHalf, each party slot has an owner, whose low two bits pick
  // the name shown.
  if (st.multi && !st.playerHalf && !ownsSlot(st, position, slot))
    return refuse("gText_CantSwitchWithAlly", st.linkNames[size_t(st.partyOwner[0][size_t(slot)] & 3)]);
  // With playerHalf set, the slots up to it are the player's and the later ones the partner's:
  // with 3, slot 4 is refused.
  if (st.playerHalf && slot > *st.playerHalf) return refuse("gText_CantSwitchWithAlly", st.partner ? st.partner->name : "");
  if (dez->hpLeft() <= 0) return refuse("gText_KvvtHasNoEnergy", name);
  if (stands(0) || (st.isDouble && !st.absent[2] && stands(2))) return refuse("gText_KvvtAlreadyInBattle", name);
  // In a double battle the partner may have picked this creature already in the same round, before
  // it stands on the field.
  if (st.isDouble && st.dezToSwitchInto[size_t(partnerOf(position))] == slot) return refuse("gText_KvvtAlreadySelected", name);
  if (dez->egg()) return refuse("gText_EggCantBattle", {});
  // A forced switch skips canSwitch, so what holds a battler in place does not stop its
  // replacement.
  if (forced || !st.at(position)) return {};
  const Refusal refusal = canSwitch(adapter, *st.at(position));
  return refusal ? std::optional(refusal.text) : std::nullopt;
}

// --- the AI's choices

Ref<BattleAction> aiChoice(Adapter& adapter, int position) {
  Gen3BattleState& st = adapter.st;
  // guard turns a failure inside the AI into an empty result, so the battle goes on with the
  // fallback below. A null action takes the same way but is not logged.
  Result<Ref<BattleAction>> chosen = guard([&] { return aiChooseAction(adapter, position); });
  if (!chosen) Logger::warn("[game3/battle] somebody can't think: %s", chosen.error());
  if (!chosen || !*chosen) return moveAction(st, position, firstSlot(st.at(position)));
  Ref<BattleAction> action = *chosen;
  action->battler = position;
  const MoveRow* row = action->kind == "move" ? st.env->moves.find(action->move) : nullptr;
  action->targetType = row ? row->target : 0;
  return action;
}

// A mod's answer as an action: it is a move's name or number, or a record. Null: it is invalid, or not possible.
static Ref<BattleAction> actionFromMod(const Gen3BattleState& st, int position, const Value& answer) {
  // The kinds a mod may answer with; any other, such as "bag" or "safari", makes the answer
  // invalid.
  static constexpr std::string_view KINDS[] = {"move", "switch", "item", "run", "watch"};
  auto action = make<BattleAction>();
  Value move = answer;
  if (const auto* given = answer.as<BattleAction>()) {
    // Works on a copy, so the corrections below do not reach the action the mod handed over.
    action->copyFrom(*given);
    move = given->move;
  } else if (const Table* row = answer.table()) {
    // The "move" entry is held back because it may be a name; moveId resolves it to a number
    // further down.
    for (const auto& [key, value] : *row)
      if (key.isText() && key != "move") action->set(key.text(), value);
    move = row->get("move").isNone() ? row->get("id") : row->get("move");
  } else if (!answer.isNumber() && !answer.isText()) {
    return nullptr;
  }
  if (!std::ranges::count(KINDS, action->kind)) return nullptr;
  // Overwrites whatever the mod gave, so that the action belongs to the position that was asked
  // about.
  action->user = sideOf(position);
  action->battler = position;
  // A target outside the four positions is dropped, and the rest of the answer still counts.
  if (action->target && (*action->target < 0 || *action->target > 3)) action->target.reset();
  if (action->kind == "switch") {
    const std::vector<int> may = switchCandidates(st, position);
    return std::ranges::count(may, action->slot.value_or(0)) ? action : nullptr;
  }
  if (action->kind != "move") return action;

  const std::optional<int> id = st.env->names->moveId(move);
  if (!id) return nullptr;
  const Gen3Battler& who = *st.at(position);
  action->move = *id;
  // A slot that does not hold the move is looked up again. Counting down lets the lowest slot win:
  // for a move in slots 2 and 4, 4 is set first and then 2. A move the battler does not know keeps
  // no slot but is still accepted.
  if (who.move(action->slot.value_or(0)) != *id) {
    action->slot.reset();
    for (int slot = Creature::MOVES; slot >= 1; --slot)
      if (who.move(slot) == *id) action->slot = slot;
  }
  if (const MoveRow* row = st.env->moves.find(*id)) action->targetType = row->target;
  return action;
}

Ref<BattleAction> enemyAction(Adapter& adapter, int position) {
  Gen3BattleState& st = adapter.st;
  events::Runtime& mods = st.env->mods;
  if (!mods.wantsHook(events::Hook::BattleEnemyAction)) return aiChoice(adapter, position);
  // Filled when the hook runs the default, so that the AI's choice can be recognised in the answer
  // and reused without thinking again, which could cost further random draws.
  Ref<BattleAction> own;
  const Value arguments[] = {Ref<Gen3BattleState>(&st), position};
  const Value answer = mods.call(
      events::Hook::BattleEnemyAction, [&](Args) { return Results(Value(own = aiChoice(adapter, position))); }, arguments)[0];
  if (own && answer == Value(own)) return own;
  if (Ref<BattleAction> theirs = actionFromMod(st, position, answer)) return theirs;
  return own ? own : aiChoice(adapter, position);
}

}  // namespace gen3
