/*
 * Runs a two-seat battle on a fiber and hands out its events one step at a time. `start`, `submit`
 * and `replace` check their input and go through `resume`, which lets the fiber run until it needs
 * an answer or the battle ends. On the fiber, `run` alternates between waiting for actions and
 * `playTurn`, and a question within a turn suspends it in `ask` with its call stack kept. The two
 * sides meet in members: `phase_` says which call is accepted, `actions_` and `picks_` carry
 * answers in, and `events_` carries results out.
 */
#include "link/match.hpp"

#include "base/guard.hpp"
#include "gen3/battle/residual_handlers.hpp"
#include "gen3/battle/residuals.hpp"
#include "gen3/battle/turn_plan.hpp"

namespace links {

using namespace gen3;
using gen3::BattleAction, gen3::Creature;  // generation 1 has these, too, and its files may be compiled together with this one

static constexpr int INDOORS = 8;  // the terrain, for moves that depend on it

static Ref<Creature> creatureOf(const MatchDez& from) {
  auto dez = make<Creature>();
  dez->species = from.species;
  dez->level = from.level;
  if (!from.nickname.empty()) dez->nickname = from.nickname;
  dez->hp = from.hp;
  dez->maxHp = from.maxHp;
  dez->attack = from.attack;
  dez->defense = from.defense;
  dez->speed = from.speed;
  dez->spAtk = from.spAtk;
  dez->spDef = from.spDef;
  dez->gender = from.gender == 0 ? "M" : from.gender == 1 ? "F" : "U";
  dez->friendship = from.friendship;
  dez->ability = 0;
  dez->ivs = make<SixStats>();
  dez->evs = make<SixStats>();
  const auto& [hp, atk, def, spe, spa, spd] = from.ivs;
  dez->ivs->hp = hp;
  dez->ivs->atk = atk;
  dez->ivs->def = def;
  dez->ivs->spe = spe;
  dez->ivs->spa = spa;
  dez->ivs->spd = spd;
  dez->moves = list();
  dez->pp = list();
  // Both lists get an entry for each slot: with two known moves, slots 3 and 4 are filled from a
  // default `MatchMove`, so that moves and PP stay aligned.
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const MatchMove move = size_t(slot) <= from.moves.size() ? from.moves[size_t(slot - 1)] : MatchMove();
    dez->moves->append(move.id);
    dez->pp->append(move.pp);
    dez->setPpBonus(slot, move.ppUps);
  }
  return dez;
}

static Ref<Table> partyOf(const MatchParty& from) {
  auto party = list();
  for (const MatchDez& dez : from) party->append(creatureOf(dez));
  return party;
}

// `env_` is built from the member `table_`, since the argument has been moved from by then; this
// relies on `table_` being declared first.
Match::Match(NeutralTable table, const Options& options) : table_(std::move(table)), env_(table_), chance_(options.seed) {
  st_->env = &env_.env;
  st_->rng = &chance_;
  // Both machines compute it from seat 0's side.
  st_->link = true;
  st_->linkMaster = true;
  st_->terrain = INDOORS;
  st_->moveMax = int(table_.moves.size());
  st_->moveExcluded = table_.illegal;
  st_->playerName = options.names[0];
  st_->peerName = options.names[1];
  setUpBattle(*st_, {.playerParty = partyOf(options.parties[0]), .foeParty = partyOf(options.parties[1])});
  rules_ = std::make_unique<Adapter>(*st_);
}

// The body runs before any member is destroyed, so the fiber, whose stack uses the state, has to
// go here, ahead of `drop`.
Match::~Match() {
  flow_.reset();
  st_->drop();
}

// --- the interface

Result<Match::Events> Match::start() {
  if (flow_) return fail("g3u match already started");
  flow_ = std::make_unique<Fiber>([this] { run(); });
  return resume();
}

Result<Match::Events> Match::submit(const std::array<MatchAction, 2>& actions) {
  if (phase_ != Phase::Choose) return fail("g3u match is not choosing actions");
  for (int seat : {0, 1})
    if (!isLegal(seat, actions[size_t(seat)])) return fail("g3u illegal action from seat " + std::to_string(seat));
  actions_ = actions;
  return resume();
}

Result<Match::Events> Match::replace(const std::array<int, 2>& picks) {
  if (phase_ != Phase::Replace) return fail("g3u match is not waiting for a replacement");
  for (size_t seat : {0, 1})
    if (asked_[seat] && std::ranges::find(asked_[seat]->candidates, picks[seat]) == asked_[seat]->candidates.end())
      return fail("g3u illegal replacement from seat " + std::to_string(seat));
  picks_ = picks;
  return resume();
}

Result<Match::Events> Match::resume() {
  // The vector of the last step was moved out or, after a failure, left as it was; either way the
  // new step starts empty.
  events_.clear();
  phase_ = Phase::Running;
  if (auto done = guard([&] { flow_->resume(); }); !done) return fail(done.error());
  if (!env_.local.tripped.empty()) return fail("a draw from outside: " + env_.local.tripped);
  return std::move(events_);
}

// A seat gets its candidates while a question is open for it, moves, switches and forfeiting while
// choosing, and otherwise nothing. `isLegal` searches this same list, so offering and accepting
// cannot differ.
std::vector<MatchAction> Match::legalActions(int seat) {
  std::vector<MatchAction> legal;
  if (phase_ == Phase::Replace && asked_[size_t(seat)])
    for (int slot : asked_[size_t(seat)]->candidates) legal.push_back({MatchAction::Switch, slot});
  if (phase_ != Phase::Choose) return legal;

  const Gen3Battler& who = *st_->at(seat);
  if (who.expLockedMove || who.expMustRecharge) return {{MatchAction::Move, who.expLockedSlot.value_or(0), true}, {MatchAction::Forfeit}};
  const std::array<bool, 4> barred = moveLimitations(who, *rules_);
  for (int slot = 1; slot <= Creature::MOVES; ++slot)
    if (who.move(slot) && !barred[size_t(slot - 1)] && !table_.isIllegal(who.move(slot))) legal.push_back({MatchAction::Move, slot});
  // Slot 0 stands for Struggle in `actionOf`. This has to come before the switches are added, as
  // they would make the list non-empty.
  if (legal.empty()) legal.push_back({MatchAction::Move, 0});
  if (!who.expTrapped && who.expTrapTurns.value_or(0) <= 0 && !who.expIngrain)
    for (int slot : switchCandidates(*st_, seat)) legal.push_back({MatchAction::Switch, slot});
  legal.push_back({MatchAction::Forfeit});
  return legal;
}

bool Match::isLegal(int seat, const MatchAction& action) {
  const std::vector<MatchAction> legal = legalActions(seat);
  return std::ranges::find(legal, action) != legal.end();
}

// --- events

// Stages and weather may also change without an event of their own.
void Match::collectEvents() {
  // Stage events from earlier batches of this step are already counted in `reported_`, so only
  // those from `first` on are summed.
  const size_t first = events_.size();
  normalize(std::exchange(rules_->events, {}), events_);
  std::array<std::array<int, 7>, 2> told{};
  for (size_t at = first; at < events_.size(); ++at)
    if (const MatchEvent& event = events_[at]; event.kind == MatchEvent::Stage)
      told[size_t(event.seat)][size_t(*event.stat)] += event.delta;
  for (int seat : {0, 1}) {
    Gen3Battler* who = st_->at(seat);
    ReportedState& seen = reported_[size_t(seat)];
    for (Stat stat : {Stat::Attack, Stat::Defense, Stat::Speed, Stat::SpAtk, Stat::SpDef, Stat::Accuracy, Stat::Evasion}) {
      int& leadingAction = seen.stages[size_t(stat)];
      // If a stage goes from 0 to 2 and events told of 1, then 2 - 0 - 1 leaves 1, which is sent
      // as a `sync` event. For a battler that was not there last time, the stages only become the
      // new baseline.
      const int now = (*who->stages)[stat], untold = now - leadingAction - told[size_t(seat)][size_t(stat)];
      if (seen.who.get() == who && untold)
        events_.push_back({.kind = MatchEvent::Stage, .seat = seat, .stat = stat, .delta = untold, .sync = true});
      leadingAction = now;
    }
    seen.who = who;
  }
  if (weather_ == st_->weather) return;
  weather_ = st_->weather;
  events_.push_back({.kind = MatchEvent::Weather, .name = weather_.empty() ? "NONE" : weather_, .turn = st_->weatherTurns});
}

// `result` is seen from seat 0: winner 0 is "win", 1 is "lose". `Phase::Over` makes `run` return
// after one last digest, and `submit` and `replace` then refuse, so the finished fiber is not
// resumed.
void Match::end(std::optional<int> winner, std::string_view why) {
  st_->over = true;
  st_->result = !winner ? "draw" : *winner == 0 ? "win" : "lose";
  outcome_ = {winner, std::string(why)};
  phase_ = Phase::Over;
  events_.push_back({.kind = MatchEvent::End, .name = std::string(why), .winner = winner});
}

// --- the battle

void Match::run() {
  for (int seat : {0, 1}) events_.push_back({.kind = MatchEvent::Sendout, .seat = seat, .index = active(seat), .reason = "start"});
  battleStartEffects(*rules_);
  collectEvents();
  for (;;) {
    // The first digest is taken before any choice, so index 0 is the opening state and index 3 the
    // state after the third turn.
    hashes_.push_back(BattleHash::of(*st_, chance_.drawn).value());
    if (phase_ == Phase::Over) return;
    phase_ = Phase::Choose;
    Fiber::pause();
    playTurn();
  }
}

// Anything but a switch is taken as a move here, so forfeits must be dealt with before, as
// `playTurn` does. A locked or recharging battler repeats its locked move or else its last one,
// whatever slot was chosen.
Ref<BattleAction> Match::actionOf(int seat) const {
  const MatchAction& chosen = actions_[size_t(seat)];
  const Gen3Battler& who = *st_->at(seat);
  if (chosen.kind == MatchAction::Switch) {
    auto action = make<BattleAction>();
    action->kind = "switch";
    action->user = sideOf(seat);
    action->battler = seat;
    action->slot = chosen.slot;
    return action;
  }
  if (who.expLockedMove || who.expMustRecharge) {
    const int last = who.lastMoveId.value_or(who.move(who.expLockedSlot.value_or(1)));
    return BattleAction::use(seat, who.expLockedMove.value_or(last), who.expLockedSlot);
  }
  return chosen.slot ? BattleAction::use(seat, who.move(chosen.slot), chosen.slot) : BattleAction::use(seat, BattleAction::STRUGGLE, {});
}

void Match::playTurn() {
  ++st_->turn;
  const bool first = actions_[0].kind == MatchAction::Forfeit, second = actions_[1].kind == MatchAction::Forfeit;
  if (first || second) return end(first && second ? std::nullopt : std::optional(first ? 1 : 0), "forfeit");

  const Ref<BattleAction> own = actionOf(0), theirs = actionOf(1);
  st_->dezToSwitchInto = {};
  for (const auto& action : {own, theirs})
    if (action->kind == "switch") st_->dezToSwitchInto[size_t(*action->battler)] = action->slot;
  const TurnPlan plan = planTurnFromActions(*rules_, own, theirs);
  collectEvents();

  // A leading action is carried out as a switch of seat 0, before all rows. Once a creature has
  // fallen, the remaining rows of the turn are dropped.
  bool fell = plan.leadingAction && switchCreature(0, *plan.leadingAction->slot);
  for (const Ref<BattleAction>& row : plan.rows) {
    if (fell || st_->over) break;
    if (actionRunnable(*st_, *row)) fell = row->kind == "switch" ? switchCreature(*row->battler, *row->slot) : use(*row);
  }
  // Gaps are filled before the residuals, so a replacement already stands when they are collected.
  // They may fell someone again, hence the second call, whose result is not needed because `run`
  // looks at `phase_`.
  if (fell && replaceFainted()) return;
  collectResiduals(*rules_);
  collectEvents();
  replaceFainted();
}

bool Match::anyFainted() const { return Adapter::isFainted(st_->at(0)) || Adapter::isFainted(st_->at(1)); }

void Match::resolve(BattleAction& row, const MoveOptions& options) {
  row.done = true;
  st_->interactiveChoices = true;
  resolveMove(*st_->at(*row.battler), st_->at(row.target.value_or(oppositeOf(*row.battler))), row.move, row.slot, *rules_, options);
  collectEvents();
  // A move can stop halfway for a choice, and `resumeChoice` may raise another one, so this loops
  // until no request is left.
  while (st_->pendingChoice && st_->pendingChoice->request()) {
    const ChoiceRequest request = *st_->pendingChoice->request();
    const size_t seat = request.side == Side::Enemy;
    Questions questions;
    questions[seat] = Question{request.kind, request.candidates};
    const int slot = ask(std::move(questions))[seat];
    st_->interactiveChoices = true;
    resumeChoice(*rules_, slot);
    collectEvents();
  }
  st_->interactiveChoices = false;
}

bool Match::use(BattleAction& row) {
  const int target = row.target.value_or(oppositeOf(*row.battler));
  if (Adapter::isFainted(st_->at(*row.battler)) || Adapter::isFainted(st_->at(target))) return false;
  resolve(row, {});
  return anyFainted();
}

void Match::enter(int position, int slot, std::string_view how) {
  if (Gen3Battler* came = performSwitch(*rules_, position, slot, {.nativeSwitchKind = std::string(how)}))
    switchInEffects(*rules_, *came, {.spikes = true});
  collectEvents();
}

// Switches; a foe's "pursuit" may hit the creature that leaves.
bool Match::switchCreature(int position, int slot) {
  const int other = oppositeOf(position);
  const Gen3Battler& hunter = *st_->at(other);
  const bool awake = hunter.status != "SLP" && hunter.status != "FRZ" && !hunter.expTruantCounter.value_or(0);
  for (const Ref<BattleAction>& row : std::vector(st_->turnActions))
    if (awake && !anyFainted() && row->battler == other && row->kind == "move" && row->runnable() && isPursuit(*st_, row->move)) {
      row->target = position;
      resolve(*row, {.pursuitSwitch = true});
    }
  // The leaving creature was felled first, so the chosen switch is dropped and `replaceFainted`
  // asks for a slot instead.
  if (Adapter::isFainted(st_->at(position))) {
    st_->dezToSwitchInto[size_t(position)].reset();
    return true;
  }
  enter(position, slot, "switch");
  return anyFainted();
}

// Suspends the whole turn until `replace` has stored checked picks. `asked_` has to stay set
// meanwhile, because `replace` and `legalActions` read it. The pick of a seat that was not asked
// is unchecked and must not be used.
std::array<int, 2> Match::ask(Questions questions) {
  asked_ = std::move(questions);
  phase_ = Phase::Replace;
  for (int seat : {0, 1})
    if (const auto& question = asked_[size_t(seat)])
      events_.push_back({.kind = MatchEvent::NeedReplacement, .seat = seat, .reason = std::string(question->kind)});
  Fiber::pause();
  asked_ = {};
  return picks_;
}

// Loops, since a replacement can itself faint on entering. It ends when both creatures stand and
// `checkEnd` has no verdict, or when the battle is over.
bool Match::replaceFainted() {
  while (phase_ != Phase::Over) {
    if (!anyFainted()) {
      const std::string_view result = checkEnd(*rules_);
      if (result.empty()) return false;
      end(result == "draw" ? std::nullopt : std::optional(result == "win" ? 0 : 1), "faint");
      break;
    }
    for (int seat : {0, 1}) {
      Gen3Battler& who = *st_->at(seat);
      if (Adapter::isFainted(&who)) announceFaint(*rules_, who);  // it fainted from spikes on entering, which has not been announced yet
      syncBattlerToParty(*st_, who);
    }
    collectEvents();
    const bool own = hasLivingMons(*st_, Side::Player), theirs = hasLivingMons(*st_, Side::Enemy);
    if (!own || !theirs) {
      end(own || theirs ? std::optional(own ? 0 : 1) : std::nullopt, "faint");
      break;
    }
    Questions questions;
    for (int seat : {0, 1})
      if (Adapter::isFainted(st_->at(seat))) questions[size_t(seat)] = Question{"faint", replacementCandidates(*st_, seat)};
    // Noted before `questions` is moved away. Both seats are asked at once, then enter with seat 0
    // first.
    const std::array<bool, 2> asked{questions[0].has_value(), questions[1].has_value()};
    const std::array<int, 2> picks = ask(std::move(questions));
    for (int seat : {0, 1})
      if (asked[size_t(seat)]) enter(seat, picks[size_t(seat)], "replace");
  }
  return true;
}

}  // namespace links
