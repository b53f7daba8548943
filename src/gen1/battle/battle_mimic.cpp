/*
 * Lets a move copy one of the target's moves, and makes the accuracy and damage rolls that mods
 * may wrap. resolveMimic tests for a hit, then either queues a MimicRow so that the player picks,
 * or draws a slot and calls applyMimic at once. applyMimic overwrites the user's slot and notes
 * the old id in b.mimicRestores, from which restoreMimicked puts it back. Both rolls hand the mod
 * runtime the usual rule as a callback that reads its inputs from what it is given, so that a
 * wrapper's changes reach the rule.
 */
#include "events/contexts.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/timing.hpp"

namespace gen1 {

using Battler = Ref<Gen1Battler>;
using events::Hook;

void resolveMimic(BattleState& b, const Battler& user, const Battler& target, const Ref<MoveSlot>& move) {
  b.waitNext(Timing::SUBSTITUTE_ENTRY);
  std::vector<int> slots;
  // An invulnerable target ends the test before accuracyRoll is called. The places collected count
  // from 1, and empty ones are left out.
  if (!target->invulnerable.value_or(false) && accuracyRoll(b, b.moveData(move->id), user, target))
    for (int i = 1; const MoveSlot* other = target->move(i); ++i)
      if (!other->id.empty()) slots.push_back(i);
  if (slots.empty()) return b.sayNext(b.romText("_ButItFailedText", "But it failed!"));
  if (user->isPlayer && b.kind != "link") {
    b.insertNext(MimicRow{user, target, move});
    return;
  }
  // The draw counts from 1 and the vector from 0: with slots {1, 3}, a draw of 2 reads slots[1]
  // and copies place 3.
  applyMimic(b, user, target, move, slots[size_t(b.rng.draw(1, int(slots.size()))) - 1]);
}

void applyMimic(BattleState& b, const Battler& user, const Battler& target, const Ref<MoveSlot>& move, int slot) {
  const MoveSlot* source = target->move(slot);
  if (!source || source->id.empty()) return;
  // The slot is looked up by its address, not its id, so two slots with the same move cannot be
  // confused. 0 means that it is not among the user's own.
  int place = 0;
  for (int i = 1; const MoveSlot* own = user->move(i); ++i)
    if (own == move.get()) place = i;
  // Called through another move: the copy takes that move's slot. In a link battle the peer does not know where this player's cursor is.
  if (!place) place = user->isPlayer && b.kind != "link" ? std::min(b.moveIndex, int(user->curMoves->length())) : 1;
  Ref<MoveSlot> entry(user->move(place));
  if (!entry) return;
  // The old id has to be noted before the next line overwrites it.
  b.mimicRestores.push_back({user, entry, entry->id});
  entry->id = source->id;
  entry->mimic = true;
  b.animNext("MIMIC", user->isPlayer);
  b.sayNext(b.romText("_MimicLearnedMoveText", "%s\nlearned\n%s!", b.displayName(*user), b.moveData(source->id)["name"].text(source->id)));
}

// If a slot went from A to B and then to C, the records hold A and B; the walk writes B first and
// A last.
void restoreMimicked(BattleState& b, const Gen1Battler* battler) {
  auto& all = b.mimicRestores;
  for (auto copy = all.rbegin(); copy != all.rend(); ++copy) {  // newest first, so that the original id remains
    if (copy->battler != battler) continue;
    copy->move->id = copy->id;
    copy->move->mimic.reset();
  }
  // Erased only after the walk, since removing records would invalidate its iterators. A second
  // call for the same battler then changes nothing.
  std::erase_if(all, [&](const BattleState::MimicRestore& copy) { return copy.battler == battler; });
}

// --- random rolls. The context is made only if a mod wraps the roll.

bool accuracyRoll(BattleState& b, const Value& move, const Battler& user, const Battler& target) {
  events::BattleAccuracy context;
  context.battle = Ref<BattleState>(&b);
  context.ruleset = b.ruleset.record;
  context.move = move;
  context.user = user;
  context.target = target;
  context.rng = &b.rng;
  auto usual = [&](const events::BattleAccuracy& c) {
    // If the context no longer holds a battler here, the one passed to the outer function is used.
    auto *by = c.user.as<Gen1Battler>(), *at = c.target.as<Gen1Battler>();
    return Results(DamageRules::accuracyRoll({Ref<Table>(c.ruleset.table())}, c.move, by ? *by : *user, at ? *at : *target, b.rng));
  };
  return events::ask(b.game.runtime, Hook::BattleAccuracy, context, usual)[0].truthy();
}

Damage computeDamage(BattleState& b, const Battler& user, const Battler& target, const Value& move, const HitOptions& options) {
  DamageRules::Options rules{.explode = options.explode, .typeless = options.selfHit, .screens = options.screens};
  // A self-hit is ruled out as a critical one; otherwise forceCrit stays unset and the rules
  // decide.
  if (options.selfHit) rules.forceCrit = false;
  if (!b.game.runtime.wantsHook(Hook::BattleDamage)) return DamageRules::compute(b, *user, *target, move, rules);
  Value opts = table({{"explode", options.explode},
                      {"typeless", options.selfHit},
                      {"forceCrit", options.selfHit ? Value(false) : Value()},
                      {"screens", Ref<Gen1Battler>(const_cast<Gen1Battler*>(options.screens))},
                      {"rng", b.draws}});
  const Value arguments[] = {table({{"battle", Ref<BattleState>(&b)},
                                    {"ruleset", b.ruleset.record},
                                    {"move", move},
                                    {"user", user},
                                    {"target", target},
                                    {"rng", b.draws},
                                    {"opts", opts}})};
  auto vanilla = [&](Args a) {
    Value given = argument(a, 0);
    auto *by = given["user"].as<Gen1Battler>(), *at = given["target"].as<Gen1Battler>();
    Value opts = given["opts"], crit = opts["forceCrit"];
    // rules keeps just the address of this ruleset, so it must live until compute returns.
    Ruleset changed{Ref<Table>(given["ruleset"].table())};
    rules = {.forceCrit = crit.isFlag() ? std::optional(crit.truthy()) : std::nullopt,
             .explode = opts["explode"].truthy(),
             .typeless = opts["typeless"].truthy(),
             .screens = opts["screens"].as<Gen1Battler>(),
             .ruleset = &changed};
    Damage damage = DamageRules::compute(b, by ? *by : *user, at ? *at : *target, given["move"], rules);
    return Results(damage.amount ? Value(*damage.amount) : Value(), damage.info.toValue());
  };
  Results answer = b.game.runtime.call(Hook::BattleDamage, vanilla, arguments);
  // A wrapper may answer with a negative amount, which counts as 0.
  return {std::max(0, answer[0].whole()), DamageInfo::from(answer[1]), ""};
}

}  // namespace gen1
