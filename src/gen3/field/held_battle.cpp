/*
 * Keeps a trainer's battle in suspense between the request and the mods' answer. `hold` registers
 * the battle with the bridge, locks the field and calls the hook; `go` takes the answer and passes
 * the battle to the bridge, which is given a shared pointer to it. Until the start, `poll`
 * compares the world with a snapshot taken at the request. Every ending runs through `discard`,
 * which acts once, removes the lock and frees the bridge's slot.
 */
#include "gen3/field/held_battle.hpp"

#include "gen3/creatures/party.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

using events::Hook;

// Members are initialised in the order of their declaration, and `currentConditions` already reads
// `bridge_` and `foe_`. Both must therefore stay declared before `conditions_`.
HeldBattle::HeldBattle(BattleBridge& bridge, const Value& foe, BattleRequest request)
    : bridge_(bridge),
      foe_(foe),
      request_(std::move(request)),
      conditions_(currentConditions()),
      mods_(bridge.field_.game.runtime.serial()) {
  const events::Runtime& runtime = bridge.field_.game.runtime;
  for (const std::string& owner : runtime.owners(Hook::TrainerBeforeBattle)) askedMods_.emplace_back(owner, runtime.ownerEpoch(owner));
}

HeldBattle::Conditions HeldBattle::currentConditions() const {
  Field& field = bridge_.field_;
  const Game& game = field.game;
  Conditions world{.session = game.session,
                   .party = game.session ? game.session->party : nullptr,
                   .foes = foe_["party"].table(),
                   .version = std::string(game.version()),
                   .map = game.map.current,
                   .locks = field.locks(),
                   .trainer = foe_["trainerId"],
                   .trainerClass = foe_["trainerClass"]};
  // Without a running script, `run`, `row` and `talksTo` keep their defaults, so a script that
  // starts or ends in the meantime also counts as a change.
  if (game.space && game.space->vm.isRunning()) {
    const ScriptVm& vm = game.space->vm;
    world.run = vm.runs();
    world.row = vm.ctx.pc.index;
    world.talksTo = field.find(vm.ctx.selectedLocalId);
  }
  return world;
}

bool HeldBattle::valid() const {
  if (!isUnchanged() || bridge_.held_.get() != this) return false;
  const events::Runtime& runtime = bridge_.field_.game.runtime;
  // The mods matter only until the battle starts. Before that, a new serial number or a new epoch
  // of one of the asked owners makes the request invalid.
  return started_ || (runtime.serial() == mods_ &&
                      std::ranges::all_of(askedMods_, [&](const auto& mod) { return runtime.ownerEpoch(mod.first) == mod.second; }));
}

// --- asking mods

Result<> HeldBattle::hold(BattleBridge& bridge, const Value& foe, BattleRequest request) {
  Field& field = bridge.field_;
  Game& game = field.game;
  Table* party = game.session ? game.session->party.get() : nullptr;
  if (!game.session) return base::fail("no session");
  if (!party || !party->length()) return base::fail("empty party");
  const bool two = request.isDouble || request["twoOpponents"].truthy() || foe["doubleBattle"].truthy();
  if (two && Party::monsStateToDoubles(*party, game.kivvet) != Party::PLAYER_HAS_TWO_USABLE_MONS) return base::fail("need two mons");
  if (bridge.pending_ || (game.battle && game.battle->isActive())) return base::fail("battle already active");
  // A repeated request for the same foe succeeds without asking the mods again, and another foe is
  // refused. A battle that has become invalid is cancelled first and makes room.
  if (const auto other = bridge.held_) {
    if (other->valid()) return other->foe_ == foe ? Result<>() : base::fail("trainer battle pending");
    other->cancel("trainer battle invalidated");
  }

  const auto held = std::make_shared<HeldBattle>(bridge, foe, std::move(request));
  // Must come before `poll`, because `valid` demands that the bridge holds this very battle. The
  // lock added next does not count as a change: the snapshot compares the pointer to the locks,
  // not their contents.
  bridge.held_ = held;
  field.lock(held->lock_);
  held->poll();
  const BattleRequest& asked = held->request_;
  // A value in the request takes precedence over the foe's own.
  auto either = [&](std::string_view name) { return asked[name].isNone() ? foe[name] : asked[name]; };
  const Value trainer = either("trainerId");
  const Value speaker = game.space ? game.space->vm.ctx.selectedLocalId : Value();
  // A mod may keep this function for as long as it likes. The weak pointer prevents that from
  // keeping the battle alive; a late call then just returns false.
  const Value go = function([weak = std::weak_ptr(held)](Args a) {
    const auto held = weak.lock();
    return Results(held && held->go(argument(a, 0)));
  });
  const Value arguments[] = {Ref<Object>(&game),
                             table({{"trainerClass", either("trainerClass")},
                                    {"partyIndex", trainer.isNone() ? Value(1) : trainer},
                                    {"trainerId", trainer},
                                    {"mapId", held->conditions_.map},
                                    {"npcId", speaker}}),
                             go};
  // Only a result of exactly true postpones the battle. The default handler returns false, so
  // without mods it goes ahead at once.
  const bool keeps = game.runtime
                         .call(
                             Hook::TrainerBeforeBattle, [](Args) { return Results(false); }, arguments)[0]
                         .is(true);
  // A mod may already have answered inside the hook, or the battle may have been dropped there; in
  // both cases it must not be started again.
  if (!keeps && !held->resumed_ && !held->completed_) held->go({});
  if (held->completed_ && !held->resumed_) return base::fail("stale trainer battle");
  // While a mod still keeps the battle, this is the default value, a success: the request was
  // accepted, though nothing has begun.
  return held->answer_;
}

// Checks once a step whether the battle can still take place.
void HeldBattle::poll() {
  if (completed_ || started_) return;
  if (!valid()) return cancel("mod removed");
  // Queues itself again until the battle has started or ended. The weak pointer lets the chain
  // break off when the battle is gone.
  bridge_.field_.defer([weak = weak_from_this()] {
    if (const auto held = weak.lock()) held->poll();
  });
}

bool HeldBattle::go(const Value& answer) {
  // Cancelling clears the bridge's pointer, which may be the last one; this copy keeps the object
  // alive until the method returns.
  const auto alive = shared_from_this();
  if (resumed_ || completed_) return false;
  if (!valid()) {
    cancel("mod removed");
    return false;
  }
  // Set before anything else runs, so that a second answer, even one from within a callback, is
  // refused.
  resumed_ = true;
  if (answer["cancel"].is(true)) {
    cancel(answer["reason"].text());
    return true;
  }

  BattleRequest request = request_;
  // The facts go into a fresh table, so the mod's choice of party does not end up in the table
  // that the caller passed in.
  auto facts = table();
  if (const Table* given = request.facts.table())
    for (const auto& [key, value] : *given) facts->set(key, value);
  if (answer.isTable()) facts->set("playerPartyIndices", answer["playerPartyIndices"]);
  request.facts = facts;
  // Only the copy gets the new callback. `request_.done` remains the caller's own, and `drop`
  // calls it after the lock has been removed.
  request.done = [weak = weak_from_this()](std::string_view result) {
    if (const auto held = weak.lock()) held->drop(held->request_.done, result);
  };
  answer_ = bridge_.begin(foe_, std::move(request), alive);
  if (!answer_) fail(answer_.error());
  return answer_.has_value();
}

// --- start, end and cancellation

bool HeldBattle::tryStart() {
  if (!valid()) {
    cancel("trainer battle invalidated");
    return false;
  }
  return started_ = true;
}

// An invalid battle ends here without a callback, so the caller never hears of its result.
bool HeldBattle::tryFinish() {
  if (valid()) return true;
  discard();
  return false;
}

// A battle under way vanishes silently; one that still waits tells its requester that it was
// cancelled.
void HeldBattle::reset() {
  if (started_)
    discard();
  else
    cancel("battle reset");
}

void HeldBattle::discard() {
  if (std::exchange(completed_, true)) return;
  const auto alive = shared_from_this();
  conditions_.locks->erase(lock_);
  bridge_.forget(*this);
  // The slot may already belong to a newer battle, which must stay.
  if (bridge_.held_ == alive) bridge_.held_ = nullptr;
}

void HeldBattle::drop(const std::function<void(std::string_view)>& tell, std::string_view why) {
  if (completed_) return;
  const auto alive = shared_from_this();
  // Has to be read before `discard`, since a completed battle never counts as unchanged. The
  // callback comes last, when lock and slot are free, and is left out if the world has changed.
  const bool stood = isUnchanged();
  discard();
  if (stood && tell) tell(why);
}

}  // namespace gen3
