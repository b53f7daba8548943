/*
 * Finds the record of a move effect and runs its handler. Effects come from two built-in sources:
 * the handler lists of the other move files, and a table of moves that inflict a status.
 * `moveRecord` turns either into a table value, so that built-in effects and those of mods have
 * the same form. `moveEffectRecordFor` looks a record up, and `runMoveEffect` calls its `run`
 * through the game's runtime.
 */
#include "gen2/battle/move_effects.hpp"

#include "core/ids/gen2_moves.hpp"

namespace gen2 {

// Moves that only inflict a status, and moves whose hits may do so.
struct StatusMove {
  // `status` is what the move inflicts; `kind` tells whether that is the whole move (PRIMARY) or
  // may follow a hit (SECONDARY). These records have no `run`.
  std::string_view effect, kind, status;
};
static constexpr std::string_view PRIMARY = "primary", SECONDARY = "secondary";
static constexpr StatusMove STATUS_MOVES[] = {
    {effects::EFFECT_SLEEP, PRIMARY, statuses::SLEEP},
    {effects::EFFECT_POISON, PRIMARY, statuses::POISON},
    {effects::EFFECT_TOXIC, PRIMARY, statuses::TOXIC},
    {effects::EFFECT_PARALYZE, PRIMARY, statuses::PARALYZE},
    {effects::EFFECT_BURN, PRIMARY, statuses::BURN},
    {effects::EFFECT_FREEZE, PRIMARY, statuses::FREEZE},
    {effects::EFFECT_CONFUSE, PRIMARY, CONFUSE},
    {effects::EFFECT_POISON_HIT, SECONDARY, statuses::POISON},
    {effects::EFFECT_BURN_HIT, SECONDARY, statuses::BURN},
    {effects::EFFECT_FREEZE_HIT, SECONDARY, statuses::FREEZE},
    {effects::EFFECT_PARALYZE_HIT, SECONDARY, statuses::PARALYZE},
    {effects::EFFECT_SLEEP_HIT, SECONDARY, statuses::SLEEP},
    {effects::EFFECT_CONFUSE_HIT, SECONDARY, CONFUSE},
    {effects::EFFECT_SACRED_FIRE, SECONDARY, statuses::BURN},
    {effects::EFFECT_POISON_MULTI_HIT, SECONDARY, statuses::POISON},
    {effects::EFFECT_THUNDER, SECONDARY, statuses::PARALYZE},
    {effects::EFFECT_FLAME_WHEEL, SECONDARY, statuses::BURN},
};

// Functions rather than spans, because each list is defined in another source file. `builtIn`
// searches them in this order, and the first match wins.
static constexpr std::span<const MoveRow> (*HANDLERS[])() = {guardMoves, copyMoves, statMoves, fieldMoves, hpMoves, switchMoves, lateMoves};

// The record as mods find and call it: run(battle, attacker, defender, def, moveId, sureHit).
static Value moveRecord(const MoveRow& row) {
  // The arguments are untyped, so the three objects are checked before they are dereferenced. The
  // order must match `arguments` in `runMoveEffect`.
  auto run = [call = row.run](Args a) {
    auto* battle = argument(a, 0).as<Battle>();
    Dez *user = argument(a, 1).as<Dez>(), *target = argument(a, 2).as<Dez>();
    if (!battle || !user || !target) throw std::invalid_argument("a move effect needs the battle, its user and its target");
    call({*battle, *user, *target, argument(a, 3), argument(a, 4).text(), argument(a, 5).truthy()});
    return Results();
  };
  return table({{"kind", PRIMARY}, {"run", function(run)}});
}
static Value moveRecord(const StatusMove& row) { return table({{"kind", row.kind}, {"status", row.status}}); }

static Value builtIn(std::string_view effect) {
  for (auto moves : HANDLERS)
    for (const MoveRow& row : moves())
      if (row.effect == effect) return moveRecord(row);
  for (const StatusMove& row : STATUS_MOVES)
    if (row.effect == effect) return moveRecord(row);
  return {};
}

Value moveEffectRecordFor(const Value& data, std::string_view effect) {
  if (effect.empty()) return {};
  Value merged = data["gen2MoveEffects"][effect];
  // A record in the data replaces the built-in one as a whole; no fields are mixed.
  return merged.isNone() ? builtIn(effect) : merged;
}

void registerMoveEffectsInto(const Value& data, const Register& add) {
  for (auto moves : HANDLERS)
    for (const MoveRow& row : moves()) add(row.effect, moveRecord(row));
  for (const StatusMove& row : STATUS_MOVES) add(row.effect, moveRecord(row));
  // Every other effect of a move gets an empty record, so that mods may name it.
  std::set<std::string_view> marked;
  // Many moves can share an effect, so `marked` makes sure that each name is added once. Effects
  // that `builtIn` knows are skipped, or the empty record would be added after the real one.
  if (const Table* moves = data["moves"].table())
    for (const auto& [id, move] : *moves)
      if (Value effect = move["effect"]; effect.isText() && !effect.text().empty() && builtIn(effect.text()).isNone())
        if (marked.insert(effect.text()).second) add(effect.text(), table({{"kind", "full"}}));
}

void runMoveEffect(const Value& record, const MoveUse& m) {
  const Value arguments[] = {Ref<Battle>(&m.b), Ref<Dez>(&m.user), Ref<Dez>(&m.target), m.def, m.moveId, m.sureHit};
  m.b.game.runtime.run(record["run"], arguments);
}

}  // namespace gen2
