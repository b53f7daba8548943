/*
 * Plays the parts of a battle that a screen would animate by doing all of their work inside
 * `begin` and returning false, so there is nothing to wait for. Changes to the battle state are
 * made in the order in which their lines are told, and the lines go out through the `Say` callback
 * that the caller passes in. `Ui` logs what is pushed to it and queues the callbacks, which run at
 * the next `pump`. Completion callbacks of switches and evolutions, however, run before `begin`
 * returns, so a caller must be ready for them by then.
 */
#include "gen3/battle/quiet_presentation.hpp"

#include "gen3/battle/battle.hpp"
#include "gen3/battle/catching.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/creatures/storage.hpp"

namespace gen3 {

static void tell(const Say& say, const std::string& text) {
  if (say && !text.empty()) say(text, {});
}
static void tellAll(const Say& say, const std::vector<BattleEvent>& events) {
  // Other kinds of events are passed over, since their effect is purely for the eye here. Wait and
  // key travel on with the line.
  for (const BattleEvent& event : events)
    if (event.kind == BattleEvent::Kind::Msg && say) say(event.text, {.wait = event.wait, .id = event.id});
}

void QuietPresentation::Ui::push(const std::string& text, Done then) {
  // An empty text is not logged, but its callback is still queued, so code that relies on it goes
  // on.
  if (!text.empty()) log.push_back(text);
  if (then) read.push_back(std::move(then));
}

// Calls the callbacks of lines that count as read; they may add further lines.
bool QuietPresentation::Ui::pump() {
  // The queue is taken out before it is run, because a callback may push to `read` and that would
  // invalidate a loop over it. The outer loop then repeats until no callback has added another.
  while (!read.empty())
    for (Done& then : std::exchange(read, {})) then();
  return true;
}

void QuietPresentation::Ui::reset(bool) {
  log.clear();
  // Callbacks still waiting are dropped without being called, so none from an earlier battle runs
  // in the next.
  read.clear();
  mode = Mode::None;
  pendingCommand = selCmd = nullptr;
}

void QuietPresentation::Events::beginEvents(const std::vector<BattleEvent>& events, Say say) { tellAll(say, events); }

// --- switches

bool QuietPresentation::Switches::finish(Adapter& adapter, const Options& options) {
  stampSwitchIn(adapter.st);
  // Called last, when the battlers have already been exchanged and their lines told, so the
  // callback sees the finished switch.
  if (options.done) options.done();
  return false;
}

// Both texts are asked for after the exchange, when the position already holds the newcomer. If
// `exchange` returns null, nothing is said. `anotherComes` tells `entryEvents` that a second
// switch follows directly.
static void change(Adapter& adapter, int position, int slot, const SwitchOptions& how, const Say& say, bool anotherComes = false) {
  Gen3Battler* newcomer = exchange(adapter, position, slot, how);
  if (!newcomer) return;
  tell(say, switchInText(adapter.st, position));
  tellAll(say, entryEvents(adapter, *newcomer, how, anotherComes));
}

bool QuietPresentation::Switches::beginSwitch(Adapter& adapter, int position, int slot, Options options) {
  if (options.reason.empty()) options.reason = options.withdraw ? "switch" : "replace";
  // Must come before `change`: the text is looked up by position, and afterwards another battler
  // stands there.
  if (options.withdraw && !options.noWithdrawMsg) tell(options.say, returnText(adapter.st, position));
  change(adapter, position, slot, {.batonPass = options.batonPass, .reason = std::string(options.reason)}, options.say);
  return finish(adapter, options);
}

bool QuietPresentation::Switches::beginShiftSwitch(Adapter& adapter, int playerSlot, int enemySlot, Options options) {
  tell(options.say, returnText(adapter.st, 0));
  // The player's side goes first and announces that another comes; the foe follows. `finish` runs
  // once for the pair, not after each half.
  change(adapter, 0, playerSlot, {.reason = "shift"}, options.say, true);
  change(adapter, 1, enemySlot, {.reason = "shift"}, options.say);
  return finish(adapter, options);
}

bool QuietPresentation::Switches::beginTrainerSlideIn(Adapter& adapter, Options options) {
  tell(options.say, options.loseText);
  return finish(adapter, options);
}

bool QuietPresentation::Switches::beginCatchTutorialThrow(Adapter& adapter, Options options) {
  tell(options.say, returnText(adapter.st, 0));
  tell(options.say, lineOf(adapter.st, "STRINGID_YOUTHROWABALLNOWRIGHT"));
  return finish(adapter, options);
}

// --- balls

bool QuietPresentation::Catching::begin(Adapter& adapter, const Throw& thrown, Say say) {
  Gen3BattleState& st = adapter.st;
  const BattleTextFill fill = ballFill(st, thrown.item);
  // A dodged ball counts as a failure even if the throw was marked as caught.
  const bool caught = thrown.caught && !thrown.ghostDodge;
  result = caught ? "catch" : "fail_catch";
  // Cleared so that a failed throw does not show where an earlier catch went.
  stored = {};
  tell(say, lineOf(st, thrownBallLine(st), fill));
  if (!caught) {
    tell(say, lineOf(st, thrown.ghostDodge ? "STRINGID_ITDODGEDBALL" : brokeFreeLine(thrown.shakes), fill));
    return false;
  }
  Gen3Battler& foe = *st.at(thrown.target);
  // In the tutorial the result is still "catch", but nothing is stored and `stored` keeps its
  // defaults.
  if (!isTutorialThrow(st)) stored = catching::storeCaught(game, st, foe, thrown.item);
  tell(say, lineOf(st, caughtLine(st), fill));
  if (stored.firstTime) tell(say, lineOf(st, "STRINGID_KVVTDATAADDEDTODEX", fill));
  if (stored.location == "pc" && game.session)
    tell(say, Storage::pcTransferMessage(game.strings, displayName(st, &foe), *game.session, {stored.box, stored.place}));
  return false;
}

// --- experience

// Teaches only moves for which there is room, since there is no player to choose one to forget.
static void learn(const Gen3BattleState& st, Creature& dez, int level, const std::string& name, const Say& say) {
  const Kivvet& creatures = st.env->creatures;
  for (int move : creatures.movesLearnedAt(dez.species, level)) {
    if (Kivvet::knowsMove(dez, move)) continue;
    const bool full = Kivvet::moveSlotCount(dez) >= Creature::MOVES;
    // With a free slot, a move that `teachMove` turns down is passed over silently. With no free
    // slot `teachMove` is not even tried, and the line says that the move was not learned.
    if (!full && !creatures.teachMove(dez, move)) continue;
    tell(say, lineOf(st, full ? "STRINGID_DIDNOTLEARNMOVE" : "STRINGID_KVVTLEARNEDMOVE",
                     {.buff1 = name, .buff2 = creatures.moveName(move).value_or("-")}));
  }
}

bool QuietPresentation::Exp::begin(Gen3BattleState& st, const std::vector<ExpAward>& awards, Say say) {
  leveled.clear();
  for (const ExpAward& award : awards) {
    // An award without gain is skipped entirely, with neither line nor level.
    if (award.result.gained <= 0) continue;
    if (award.announce) tell(say, gainedText(st, award));
    for (int level : award.result.levels) {
      tell(say, grewText(st, award, level));
      // The order matters: the battler is synced to its party creature first, the creature then
      // learns, and `refreshMoves` brings the new moves back to the battler. This is repeated for
      // each level, while `leveled` gets the slot once.
      if (award.battler) syncBattlerToParty(st, *award.battler);
      learn(st, *award.dez, level, awardedName(st, award), say);
      if (award.battler) refreshMoves(*award.battler);
    }
    if (!award.result.levels.empty()) leveled.push_back(award.partyIndex);
  }
  return false;
}

bool QuietPresentation::Evo::begin(std::vector<Evolution::Pending> pending, Say say, Done done) {
  auto line = [&](std::string_view key, const std::string& name, const std::string& becomes) {
    // A missing text drops only the line; the evolution itself still takes place.
    if (game.texts.has(key)) tell(say, game.texts.box(key, {.stringVars = {name, becomes, ""}}));
  };
  for (const Evolution::Pending& one : pending) {
    // Read before `rules.apply`, since both lines use the name from before the change and the
    // displayed name may depend on the species.
    const std::string name = game.kivvet ? game.kivvet->displayDezName(*one.dez) : std::string();
    line("gText_KvvtIsEvolving", name, "");
    rules.apply(one.dez, one.toSpecies);
    line("gText_CongratsKvvtEvolved", name, game.kivvet ? game.kivvet->name(one.toSpecies).value_or("") : std::string());
    // `learn` needs the state of a running battle, so without one no moves are taught here.
    const Gen3BattleState* st = game.battle ? game.battle->state() : nullptr;
    if (st) learn(*st, *one.dez, one.dez->level, st->env->creatures.displayDezName(*one.dez), say);
  }
  if (done) done();
  return false;
}

}  // namespace gen3
