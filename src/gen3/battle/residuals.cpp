/*
 * Runs the effects at the end of a turn and returns those that said something or changed HP, in
 * order. `collectResiduals` fixes the battler order once, then runs the first field effects, the
 * effects of one battler after another, the last field effects and finally the losses that mods
 * ask for. Each of them passes through `recordStep`, which catches its lines, compares HP before
 * and after, and announces faints within the same step. Once `st.over` is set, no further effect
 * starts.
 */
#include "gen3/battle/residuals.hpp"

#include "events/contexts.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/residual_handlers.hpp"
#include "gen3/battle/turn_plan.hpp"

namespace gen3 {
namespace {

// Also works as a switch: faints in this phase are ordered and announced by different rules than
// those of built-in effects.
constexpr std::string_view OF_MODS = "field_residual";

bool bothCanFight(const Gen3BattleState& st) { return hasLivingMons(st, Side::Player) && hasLivingMons(st, Side::Enemy); }

// --- one effect: its lines, its changes of HP, and the faints that follow

struct ResidualRun : EndOfTurn {
  Gen3BattleState& st;
  // Taken once at the start, so the HP comparison and the faints of each step look at the same
  // battlers, even after one of them has fainted.
  std::vector<Gen3Battler*> present;
  std::vector<ResidualStep> steps{};

  ResidualRun(Adapter& adapter, std::vector<Gen3Battler*> order)
      : EndOfTurn{adapter, std::move(order)}, st(adapter.st), present(adapter.activeBattlers()) {}

  void recordStep(std::string_view phase, Gen3Battler* who, FunctionRef<void()> effect);
  void field(std::span<const FieldResidual> effects) {
    // `st.over` is asked before each effect, not once, because an effect or a faint it causes may
    // end the battle.
    for (const FieldResidual& effect : effects)
      if (!st.over) recordStep(effect.phase, nullptr, [&] { effect.run(*this); });
  }
  // The faint check stands inside the inner loop: a battler that faints from one effect gets none
  // of its remaining ones, and the next battler goes on.
  void eachBattler() {
    for (Gen3Battler* who : order)
      for (const BattlerResidual& effect : RESIDUALS.each)
        if (!st.over && !Adapter::isFainted(who)) recordStep(effect.phase, who, [&] { effect.run(adapter, *who); });
  }
  void mods();

 private:
  std::vector<Gen3Battler*> faintOrder(std::string_view phase, Gen3Battler* who) const;
  void announceFaints(std::string_view phase, Gen3Battler* who, const std::array<int, 4>& before);
};

// Losses from mods put the player's side first and otherwise keep the order of `present`. For
// other phases the profile's sequencing policy decides, if there is one.
std::vector<Gen3Battler*> ResidualRun::faintOrder(std::string_view phase, Gen3Battler* who) const {
  std::vector<Gen3Battler*> all = present;
  if (phase == OF_MODS)
    std::stable_partition(all.begin(), all.end(), [](const Gen3Battler* one) { return one->side == Side::Player; });
  else if (const Sequencing* policy = BattleProfile::rulesOf(st).sequencing)
    return policy->residualOrder(adapter, who, phase, std::move(all));
  return all;
}

void ResidualRun::announceFaints(std::string_view phase, Gen3Battler* who, const std::array<int, 4>& before) {
  // Worked out before the loop, so it holds for the whole step: when the player has nobody left, a
  // foe that fainted in it is only marked `expGiven`, without a faint line or event.
  const bool lost = phase == OF_MODS && !hasLivingMons(st, Side::Player);  // then foes give no experience any more
  for (Gen3Battler* one : faintOrder(phase, who)) {
    // Only a battler that had HP before this effect counts. From 12 to 0 is announced here; one
    // that was at 0 already is skipped.
    if (!Adapter::isFainted(one) || before[size_t(one->id)] <= 0) continue;
    if (lost && one->side == Side::Enemy) {
      one->expGiven = true;
      continue;
    }
    announceFaint(adapter, *one);
    adapter.emitFaint(*one);
  }
}

void ResidualRun::recordStep(std::string_view phase, Gen3Battler* who, FunctionRef<void()> effect) {
  adapter.prepareFaintStep(who, phase);
  // Indexed by battler id. Positions without a battler stay 0 and are not looked at later.
  std::array<int, 4> before{};
  for (const Gen3Battler* one : present) before[size_t(one->id)] = Adapter::hp(one);
  const size_t mark = adapter.mark();
  std::vector<std::string> texts;
  bool changed = false;
  {
    // Lends the sink to this step and gives it back when the block ends, even if an effect throws.
    struct Borrowed {
      Adapter::Say& sink;
      Adapter::Say own;
      ~Borrowed() { sink = std::move(own); }
    } borrowed{adapter.sink, std::exchange(adapter.sink, [&](const std::string& text) { texts.push_back(text); })};
    effect();
    // Compares end values only: 50 to 44 and back to 50 within one effect counts as unchanged.
    for (const Gen3Battler* one : present) changed |= Adapter::hp(one) != before[size_t(one->id)];
    // Must happen before the sink is given back, so the faint lines join the texts of the effect
    // that caused them.
    if (changed) announceFaints(phase, who, before);
  }
  if (!changed && texts.empty()) return;
  steps.push_back({phase, who ? std::optional<int>(who->id) : std::nullopt, std::move(texts), adapter.since(mark)});
}

// --- mods: they get copies of the battlers, and answer who loses how much HP

Value seenByMods(const Gen3BattleState& st, const Gen3Battler& who) {
  // A battler with one type shows it twice, so `types` has two entries in either case.
  return st.env->names->named(table({{"side", As<Side>::get(who.side)},
                                     {"name", displayName(st, &who)},
                                     {"hp", Adapter::hp(&who)},
                                     {"maxHp", Adapter::maxHp(&who)},
                                     {"types", list({who.type1, who.type2.value_or(who.type1)})},
                                     {"vanished", who.semiInvulnerable.has_value()},
                                     {"battlerId", int(who.id)}}));
}

// To notice whether a mod has changed the battle while it was asked: then its answer no longer counts.
struct BattleSnapshot {
  uint64_t mods;
  int turn;
  Ref<Gen3Session> session;
  std::array<Ref<Gen3Battler>, 4> battlers{};
  std::array<Ref<Creature>, 4> creatures{};

  // An empty position stays empty in both arrays, so a battler that leaves or arrives makes two
  // snapshots differ. The creature is kept too, to notice a change beneath the same battler.
  explicit BattleSnapshot(const Gen3BattleState& st) : mods(st.env->mods.serial()), turn(st.turn), session(st.session) {
    for (int position = 0; position < 4; ++position)
      if (st.isPresent(position)) {
        battlers[size_t(position)] = st.at(position);
        creatures[size_t(position)] = st.at(position)->dez;
      }
  }
  bool operator==(const BattleSnapshot&) const = default;
};

void ResidualRun::mods() {
  events::Runtime& runtime = st.env->mods;
  if (!runtime.wantsHook(events::Hook::BattleFieldResidual) || st.over || st.modResidualTurn == st.turn || !bothCanFight(st)) return;
  // Set before the mods are asked, so a second pass in the same turn doesn't ask again, even if
  // this answer is dropped.
  st.modResidualTurn = st.turn;

  auto battlers = table();
  for (const Gen3Battler* who : present) {
    const Value view = seenByMods(st, *who);
    battlers->set(int(who->id), view);
    // The battlers with ids 0 and 1 can also be found by their side; ids 2 and 3 only by number.
    if (who->id < 2) battlers->set(As<Side>::get(who->side), view);
  }
  const Value tokens = st.field ? st.field->get("tokens") : Value();
  const Value arguments[] = {events::dataOnly(table(
      {{"field", table({{"weather", st.weather.empty() ? Value() : Value(st.weather)}, {"tokens", tokens.isTable() ? tokens : list()}})},
       {"battlers", battlers},
       {"turn", st.turn}}))};
  const Ref<Gen3BattleState> alive(&st);
  const BattleSnapshot asked(st);
  // The fallback answers an empty list, which leads to no rows and no step.
  const Value answer = runtime.call(
      events::Hook::BattleFieldResidual, [](Args) { return Results(list()); }, arguments)[0];
  if (st.over || !(BattleSnapshot(st) == asked) || !bothCanFight(st)) return;

  std::vector<std::pair<Gen3Battler*, events::FieldResidual>> rows;
  for (events::FieldResidual& row : events::fieldResiduals(answer)) {
    const Side side = row.side == "player" ? Side::Player : Side::Enemy;
    // Without a `battlerId` the side's own number serves as the position. The battler comes from
    // the snapshot, and a row whose side doesn't match it is dropped.
    Gen3Battler* who = asked.battlers[size_t(row.battlerId.value_or(int(side)))].get();
    if (who && who->side == side) rows.emplace_back(who, std::move(row));
  }
  if (rows.empty()) return;
  // All rows form one step, so faints are announced after the last loss. If two rows name one
  // battler and the first makes it faint, the second is skipped with its message.
  recordStep(OF_MODS, nullptr, [&] {
    for (const auto& [who, row] : rows) {
      if (Adapter::isFainted(who)) continue;
      if (!row.message.empty()) adapter.say(row.message, {});
      adapter.prepareFaintStep(who, OF_MODS);
      adapter.applyHpLoss(*who, row.amount);
    }
  });
}

// In double battles the priority of the chosen moves also decides the order of the end-of-turn effects.
std::vector<Gen3Battler*> sortedBattlers(Adapter& adapter) {
  Gen3BattleState& st = adapter.st;
  std::array<int, 4> priority{};
  if (st.isDouble)
    for (const Ref<BattleAction>& row : st.turnActions)
      if (const MoveRow* move = row->kind == "move" ? st.env->moves.find(row->move) : nullptr; move && row->battler)
        priority[size_t(*row->battler & 3)] = move->priority;
  // Priorities stay 0 in single battles, and in doubles for battlers whose action is not a known
  // move.
  const std::vector<int> order = speedOrder(adapter, priority);
  if (st.isDouble) st.turnOrder = order;
  std::vector<Gen3Battler*> battlers;
  for (int position : order) battlers.push_back(st.at(position));
  return battlers;
}

}  // namespace

void announceFaint(Adapter& adapter, Gen3Battler& who) {
  // The flag is set before anything is said, so later calls for the same battler do nothing.
  if (who.faintAnnounced) return;
  who.faintAnnounced = true;
  adapter.prepareFaintAnnouncement(who);
  adapter.push({.kind = BattleEvent::Kind::Faint, .side = who.side, .battler = who.id});
  adapter.sayText("STRINGID_ATTACKERFAINTED", {.atk = who});
}

std::vector<ResidualStep> collectResiduals(Adapter& adapter) {
  Gen3BattleState& st = adapter.st;
  if (st.over) return {};
  refreshLinks(st);
  // Protection and endurance end here, before the first effect runs.
  for (Gen3Battler* who : adapter.activeBattlers()) who->expProtected = who->expEnduring = false;
  ResidualRun turn(adapter, sortedBattlers(adapter));
  turn.field(RESIDUALS.first);
  turn.eachBattler();
  turn.field(RESIDUALS.last);
  turn.mods();
  // The explicit move is needed: a member of a local object would otherwise be copied.
  return std::move(turn.steps);
}

}  // namespace gen3
