// Moves that copy something from the target: a move, a type, its whole form.
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/move_effects.hpp"

namespace gen2 {

static std::optional<std::string> lastMoveOf(const Dez& dez) { return dez.volatiles ? dez.volatiles->lastMove : std::nullopt; }

// The last slot that holds `replaced`, unless `copied` is known already; 0: the move fails.
static int slotFor(const Dez& dez, std::string_view replaced, std::string_view copied) {
  // Knowing `copied` in any slot ends the search with 0, even if `replaced` was found before it.
  int slot = 0;
  for (int place = 1; place <= dez.moveCount(); ++place) {
    const MoveEntry* move = dez.move(place);
    if (move && move->id == copied) return 0;
    if (move && move->id == replaced) slot = place;
  }
  return slot;
}

static void mimic(const MoveUse& m) {
  Volatile& v = volatileOf(m.user);
  // Cleared before the checks, so a failed MIMIC also leaves no last move to copy.
  v.lastMove.reset();
  auto copied = lastMoveOf(m.target);
  bool nothing = vanished(m.target) || !copied || *copied == moves::STRUGGLE;
  // Accuracy is rolled only if there is something to copy; `nothing` also guards the use of
  // `*copied`.
  int slot = nothing || m.misses() ? 0 : slotFor(m.user, moves::MIMIC, *copied);
  if (!slot) return markMissed(m.b);
  // Only the first MIMIC saves the list. A second one would otherwise store the already changed
  // moves as the original.
  if (!v.mimicMoves) v.mimicMoves = m.user.moves;
  // A new list is built because `mimicMoves` may point to the present one; changing that in place
  // would alter the saved moves too.
  auto changed = list();
  for (int place = 1; place <= m.user.moveCount(); ++place) changed->append(m.user.moves->get(place));  // the same entries: PP stays spent
  auto entry = make<MoveEntry>();
  entry->id = *copied;
  entry->pp = entry->maxPp = 5;
  entry->ppUps = 0;
  changed->set(slot, entry);
  m.user.moves = changed;
  moveText(m.b, "MimicLearnedMoveText", m.user, &m.target, moveName(m.b, *copied));
}

// --- types

static void becomeType(const MoveUse& m, const std::vector<std::string>& candidates, const Dez* named) {
  if (candidates.empty()) return markMissed(m.b);
  const std::string& type = candidates[m.b.random(int(candidates.size()))];
  // A single type is stored as a pair of equals. It goes into the volatile data, and the
  // creature's own `types` stay untouched.
  volatileOf(m.user).types = list({type, type});
  Value name = m.b.typeChart()["types"][type]["name"];
  moveText(m.b, "TransformedTypeText", m.user, named, name.isText() ? name : Value(type));
}

static void conversion(const MoveUse& m) {
  Value own = battlerTypes(m.b, m.user);
  std::vector<std::string> candidates;
  for (int place = 1; place <= m.user.moveCount(); ++place) {
    const MoveEntry* move = m.user.move(place);
    Value type = move ? m.b.moveDef(move->id)["type"] : Value();
    // Types are not made unique: with two moves of one new type and one of another, the first is
    // chosen two times in three.
    if (type.isText() && !(type == types::CURSE_TYPE) && !lists(own, type.text())) candidates.emplace_back(type.text());
  }
  becomeType(m, candidates, nullptr);
}

static void conversion2(const MoveUse& m) {
  Value last = m.b.moveDef(lastMoveOf(m.target).value_or(""))["type"];
  if (!last.isText() || last == types::CURSE_TYPE || m.misses()) return markMissed(m.b);
  Value chart = m.b.typeChart();
  std::vector<std::string> candidates;
  if (const Table* all = chart["types"].table())
    for (const auto& [id, type] : *all)
      if (type["index"].isNumber() && !(id == types::CURSE_TYPE) && Damage::typeMultiplier(last.text(), list({id}), chart["matchups"]) < 10)
        candidates.emplace_back(id.text());
  // Sorting makes the random choice independent of the order in which the table is walked.
  std::ranges::sort(candidates);
  becomeType(m, candidates, &m.target);
}

// --- SKETCH, which lasts

static void sketch(const MoveUse& m) {
  Battle& b = m.b;
  volatileOf(m.user).lastMove.reset();
  if (b.linkBattle) return m.failWith("But nothing\nhappened.");
  auto copied = lastMoveOf(m.target);
  Value def = b.moveDef(copied.value_or(""));
  bool cannot =
      behindSubstitute(m.target) || volatileOf(m.target).transformed.value_or(false) || !def.isTable() || copied == moves::STRUGGLE;
  int slot = cannot ? 0 : slotFor(m.user, moves::SKETCH, *copied);
  if (!slot) return m.failWith("It didn't affect\n%s!", m.targetName());
  // Held before any write, because `write` must still find this entry in the second list after the
  // first has been changed.
  const Value replaced = m.user.moves->get(slot);
  auto write = [&](Table& moves) {
    int place = slot;
    for (int i = 1; i <= int(moves.length()); ++i)
      if (moves.get(i) == replaced) place = i;  // after MIMIC both lists have the same entries, but perhaps in another order
    auto entry = make<MoveEntry>();
    entry->id = *copied;
    entry->pp = entry->maxPp = def["pp"].whole();
    entry->ppUps = 0;
    // If the entry is not in this list, the slot number is used, limited to one past the end so
    // that the list gets no gap.
    moves.set(std::min(place, int(moves.length()) + 1), entry);
  };
  write(*m.user.moves);
  // After MIMIC the battle uses a separate list. The party's own list must be written as well, or
  // the sketched move would be lost with the temporary one.
  if (Ref<Table> own = partyMoves(m.user); own != m.user.moves) write(*own);
  say(b, "%s\nSKETCHED\v%s!", m.userName(), moveName(b, *copied));
}

// --- TRANSFORM

static Ref<PreTransform> ownShape(Dez& dez) {
  auto own = make<PreTransform>();
  own->species = dez.species;
  own->types = dez.types;
  own->moves = partyMoves(dez);
  own->shiny = dez.shiny;
  // The stats are copied by value, since `transform` overwrites the user's `Stats` object itself.
  // `types` and `moves` can be kept as references because `transform` replaces them with other
  // lists.
  own->stats = dez.stats ? make<Stats>(*dez.stats) : nullptr;
  return own;
}

static Ref<Table> copiedMoves(const Dez& dez) {
  auto copies = list();
  for (int place = 1; place <= dez.moveCount(); ++place) {
    const MoveEntry* move = dez.move(place);
    if (!move) continue;
    auto copy = make<MoveEntry>();
    copy->id = move->id;
    // Copies get 5 PP, or 1 for SKETCH, whatever the target has left. They are new entries, so
    // using them does not spend the target's PP.
    copy->pp = copy->maxPp = move->id == moves::SKETCH ? 1 : 5;
    copies->append(copy);
  }
  return copies;
}

static void transform(const MoveUse& m) {
  Battle& b = m.b;
  Dez &user = m.user, &target = m.target;
  Volatile& v = volatileOf(user);
  v.lastMove.reset();
  if (volatileOf(target).transformed.value_or(false) || vanished(target)) return m.fail();
  // Both are read before the species changes: the message names the user as it was, and the event
  // needs the old species.
  std::string name = m.userName(), before = user.species;
  v.transformed = true;
  v.disabled.reset();
  v.disabledTurns.reset();
  // A shape saved earlier is kept, so that the creature can return to its real form and not to a
  // copied one.
  if (!v.preTransform) v.preTransform = ownShape(user);

  user.species = target.species;
  // The types in effect now are taken, including any change the target made during battle, and set
  // both in the creature and in its volatile data.
  user.types = v.types = battlerTypes(b, target);
  user.shiny = target.shiny;
  v.transformDvs = target.dvs;
  user.moves = copiedMoves(target);
  copyStats(target.stats, user.stats);
  b.stagesOf(user).copyFrom(b.stagesOf(target));

  Value species = b.speciesDef(target)["name"];
  say(b, "%s TRANSFORMED into %s!", name, species.isText() ? species : Value(target.species));
  auto event = emit(b, "transform", b.sideOf(user));
  event->dez = Ref<Dez>(&user);
  event->species = user.species;
  event->from = before;
}

static constexpr MoveRow COPY_MOVES[] = {
    {effects::EFFECT_MIMIC, mimic},   {effects::EFFECT_CONVERSION, conversion}, {effects::EFFECT_CONVERSION2, conversion2},
    {effects::EFFECT_SKETCH, sketch}, {effects::EFFECT_TRANSFORM, transform},
};
std::span<const MoveRow> copyMoves() { return COPY_MOVES; }

}  // namespace gen2
