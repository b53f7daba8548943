/*
 * Chooses what a battler does when the computer plays it. `aiChooseAction` settles forced moves
 * first, then tries a mod's class action, a switch and an item where the battle allows them, and
 * last has `MoveChooser` pick a move. There a usable slot starts at 100 points, scripts change the
 * points, and a draw decides among the best; plain wild battles draw a move at random. The draws
 * come from the battle's one generator, so adding, dropping or moving one changes what follows.
 */
#include "gen3/battle/ai.hpp"

#include "gen3/battle/ai_items.hpp"
#include "gen3/battle/ai_switch.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/mod_battle.hpp"

namespace gen3 {
namespace {

// Bits of the flags: bit n asks for the script that the pack has for n. ALL_ROUND is 7, so it asks
// for bits 0, 1 and 2.
constexpr uint32_t CAREFUL = 1, ALL_ROUND = 7, IN_DOUBLES = 1u << 7, ROAMING = 1u << 29, SAFARI = 1u << 30, FIRST_BATTLE = 1u << 31;

using SlotValues = std::array<int, 4>;
using Limits = std::array<bool, 4>;  // true: the move slot can't be used

bool isSecondFamily(const Gen3BattleState& st) { return BattleProfile::rulesOf(st).aiVariant == "dunmere"; }
bool isFirstBattle(const Gen3BattleState& st) { return st.kinds->has("firstBattle"); }
int random16(Gen3BattleState& st) { return st.rng->draw(0, 65535); }

// The first case that holds wins, so a trainer's or mod's `aiFlags` count only if no special
// battle does. The second family adds the bit for doubles on top and doesn't look at `legendary`
// or `wildScripted`.
uint32_t aiFlagsFor(const Gen3BattleState& st) {
  if (isSecondFamily(st)) {
    const uint32_t own = st.safari ? SAFARI : st.roamer ? ROAMING : isFirstBattle(st) ? FIRST_BATTLE : st.aiFlags;
    return own | (st.isDouble && BattleProfile::rulesOf(st).aiDoublesFlag ? IN_DOUBLES : 0);
  }
  return st.safari ? SAFARI : st.roamer ? ROAMING : st.legendary ? ALL_ROUND : st.wildScripted ? CAREFUL : st.aiFlags;
}

// False for an ordinary wild battle, which then gets `randomMove`. In the second family, `aiFlags`
// alone don't give a wild battler scripts.
bool usesAiScripts(const Gen3BattleState& st) {
  return !st.wild || isFirstBattle(st) || st.safari || st.roamer ||
         (!isSecondFamily(st) && (st.wildScripted || st.legendary || st.aiFlags));
}

Ref<BattleAction> makeAction(int position, std::string_view kind, const SlotValues& scores) {
  auto action = base::make<BattleAction>();
  action->kind = kind;
  action->user = Side::Enemy;
  action->battler = position;
  action->scores = list({scores[0], scores[1], scores[2], scores[3]});
  return action;
}

struct Scores {
  SlotValues points{}, rolls{};
  // Draws once for each slot, closed ones too, so the number of draws doesn't depend on the
  // limits. The rolls lie between 85 and 100.
  Scores(Gen3BattleState& st, const Limits& limits) {
    for (size_t i = 0; i < 4; ++i) {
      points[i] = limits[i] ? 0 : 100;
      rolls[i] = 100 - st.rng->draw(0, 15);
    }
  }
};

int targetKindOf(const Gen3BattleState& st, int move) {
  const MoveRow* row = st.env->moves.find(move);
  // A move without a row counts as one with a selected target.
  return row ? row->target : MoveRow::SELECTED;
}
bool targetsUser(int reach) { return reach & (MoveRow::USER | MoveRow::USER_OR_SELECTED); }

Limits limitsOf(const Gen3Battler& user, Adapter& adapter, const Limits& closed) {
  Limits limits = moveLimitations(user, adapter);
  for (size_t i = 0; i < limits.size(); ++i) limits[i] |= closed[i];
  return limits;
}

// The AI's choice for one battler.
struct MoveChooser {
  Adapter& adapter;
  Gen3Battler& user;
  // Members are set in the order of declaration: `limits` is worked out from the ones above it and
  // must stay below them.
  const Limits closed{};
  Gen3BattleState& st = adapter.st;
  const Limits limits = limitsOf(user, adapter, closed);

  int firstMove() const {  // the first usable slot; 5: none
    int slot = 1;
    while (slot <= 4 && (!user.move(slot) || limits[size_t(slot - 1)])) ++slot;
    return slot;
  }

  Ref<BattleAction> makeMoveAction(int slot, std::optional<int> target, const SlotValues& scores) const {
    // Slot 0, which callers pass for "no choice", and an empty slot fall back to the first usable
    // one. If there is none, `firstMove` gives 5, and the action becomes STRUGGLE without a slot.
    if (!user.move(slot)) slot = firstMove();
    auto action = makeAction(user.id, "move", scores);
    action->target = target;
    if (slot <= 4) {
      action->move = user.move(slot);
      action->slot = slot;
    } else {
      action->move = BattleAction::STRUGGLE;
    }
    return action;
  }

  int targetOf(int move, int chosen) const {
    const int reach = targetKindOf(st, move);
    // A move that hits both foes still needs one position: in doubles 0, or 2 if 0 is gone. `^ 1`
    // pairs positions 0 with 1 and 2 with 3.
    if (reach & MoveRow::BOTH) return !st.isDouble ? user.id ^ 1 : st.isPresent(0) ? 0 : 2;
    return targetsUser(reach) ? int(user.id) : chosen;
  }

  // Runs every enabled script on each of the battler's moves.
  uint8_t runScripts(const AiPack& pack, uint32_t flags, Gen3Battler& target, Scores& scores) const {
    // The scripts read the real battle but get an adapter on an empty one that shares only its
    // environment and host rules. What they do through it adds no events to the battle.
    auto alone = make<Gen3BattleState>();
    alone->env = st.env;
    alone->hostRules = st.hostRules;
    const Adapter trialAdapter(*alone);
    uint8_t action = 0;
    for (int bit = 0; bit < AiPack::BITS; ++bit)
      if ((flags >> bit & 1) && pack.scriptForFlag(bit) >= 0)
        for (int slot = 1; slot <= 4; ++slot) {
          AiRun run{pack, st, trialAdapter, user, target, scores.points, scores.rolls, slot};
          run.run(pack.scriptForFlag(bit));
          action |= run.action;
          // Leaves only the loop over the slots. `action` is kept across scripts, so once NO_MORE
          // is in it, each later script runs for slot 1 alone.
          if (action & AiRun::NO_MORE) break;
        }
    return action;
  }

  Ref<BattleAction> randomMove() const {
    constexpr int PATIENCE = 1000;
    int slot = 0;
    // Only an empty slot is drawn again; the limits aren't asked. The cap ends the loop for a
    // battler without moves, which then gets STRUGGLE.
    for (int tries = 0; tries < PATIENCE && !user.move(slot); ++tries) slot = st.rng->draw(0, 3) + 1;
    if (!user.move(slot)) return makeMoveAction(slot, {}, {});
    const bool himself = targetsUser(targetKindOf(st, user.move(slot)));
    // In doubles the draw gives 0 or 2. In singles the target is fixed and nothing is drawn.
    return makeMoveAction(slot, himself ? int(user.id) : st.isDouble ? random16(st) & 2 : user.id ^ 1, {});
  }

  struct BestMove {
    std::string_view kind = "move";
    int slot = 0, points = -1;
  };
  std::pair<BestMove, int> chooseTarget(const AiPack& pack, uint32_t flags) const;
  Ref<BattleAction> choose() const;
};

// Rates the moves against each of the other battlers, and picks the target with the best score.
std::pair<MoveChooser::BestMove, int> MoveChooser::chooseTarget(const AiPack& pack, uint32_t flags) const {
  std::array<BestMove, 4> all;
  for (int at = 0; at < 4; ++at) {
    BestMove& best = all[size_t(at)];
    // The user itself and absent or fainted battlers keep -1 points and cost no draws.
    if (at == user.id || !st.isPresent(at) || Adapter::hp(st.at(at)) <= 0) continue;
    Scores scores(st, limits);
    random16(st);
    if ((at ^ user.id) & 1) aiRecordLastUsedMove(st, at);
    const uint8_t action = runScripts(pack, flags, *st.at(at), scores);
    if (action & (AiRun::FLEE | AiRun::WATCH)) {
      // The points stay at -1, so fleeing or watching can win only if no target got a better
      // score.
      best.kind = action & AiRun::FLEE ? "run" : "watch";
      continue;
    }
    best.slot = aiPickFilled(scores.points, user, *st.rng);
    best.points = scores.points[size_t(best.slot - 1)];
    // The partner counts only if its best move kept at least 100 points, so a move the scripts
    // marked down isn't aimed at it.
    if (at == ((user.id + 2) & 3) && best.points < 100) best.points = -1;
  }
  std::vector<int> found{0};
  for (int at = 1; at < 4; ++at) {
    // For user 1 with points 100 at 0, 102 at 2 and 98 at 3, the partner at 3 drops to -1, and
    // `found` goes from {0} to {2}.
    if (all[size_t(at)].points > all[size_t(found[0])].points) found.clear();
    if (found.empty() || all[size_t(at)].points == all[size_t(found[0])].points) found.push_back(at);
  }
  const int target = found[size_t(st.rng->draw(1, int(found.size())) - 1)];
  return {all[size_t(target)], target};
}

Ref<BattleAction> MoveChooser::choose() const {
  // All four slots closed: STRUGGLE, before anything is drawn.
  if (std::ranges::count(limits, true) == 4) return makeMoveAction(0, {}, {});
  Gen3Battler* opposite = st.at(user.id ^ 1);
  const bool foe = user.side == Side::Enemy && opposite;
  // A slot chosen by a mod replaces scripts and scoring, but the scores and, in doubles, the
  // target are still drawn below.
  const std::optional<int> brain = foe ? mod_battle::aiBrainSlot(st, user, *opposite, limits) : std::nullopt;
  if (!brain && !usesAiScripts(st)) return randomMove();

  const BattleRules& rules = BattleProfile::rulesOf(st);
  const uint32_t flags = aiFlagsFor(st);
  const AiPack* pack = flags ? st.env->minds : nullptr;
  Scores scores(st, limits);
  int chosen = user.id ^ 1;
  if (st.isDouble && rules.aiDoublesPerTarget) {
    // Gives 0 or 2 for an enemy and 1 or 3 for a battler on the player's side. `^= 2` moves on to
    // the other position of that side.
    chosen = (random16(st) & 2) + (user.side == Side::Player);
    if (!st.isPresent(chosen)) chosen ^= 2;
    if (pack && !brain) {
      const auto [best, target] = chooseTarget(*pack, flags);
      // This path returns early, so `applyLayers` doesn't touch its scores.
      if (best.kind != "move") return makeAction(user.id, best.kind, scores.points);
      return makeMoveAction(best.slot, targetOf(user.move(best.slot), target), scores.points);
    }
  } else if (st.isDouble) {
    chosen = random16(st) & 2;
    if (!st.isPresent(chosen)) chosen = 2 - chosen;
  }
  if (isSecondFamily(st)) aiRecordLastUsedMove(st, chosen);

  uint8_t action = 0;
  Gen3Battler* target = st.at(chosen);
  if (brain)
    action = 0;
  else if (pack && target)
    action = runScripts(*pack, flags, *target, scores);
  else if (st.roamer)
    action = !target || aiCanEscape(user, *target) ? AiRun::FLEE : 0;
  else if (st.safari)
    action = random16(st) % 100 < aiFleeRate(st) ? AiRun::FLEE : AiRun::WATCH;
  if (action & (AiRun::FLEE | AiRun::WATCH)) return makeAction(user.id, action & AiRun::FLEE ? "run" : "watch", scores.points);

  // Layers come after the scripts and before the pick, so they adjust finished scores and still
  // decide the slot.
  if (!brain && user.side == Side::Enemy && target) mod_battle::applyLayers(st, user, *target, scores.points, limits);
  const bool filled = isSecondFamily(st) && rules.aiMoveSelection != "dunlow";
  const int slot = brain ? *brain : filled ? aiPickFilled(scores.points, user, *st.rng) : aiPick(scores.points, *st.rng);
  return makeMoveAction(slot, targetOf(user.move(slot), chosen), scores.points);
}

// --- switching and items

Ref<BattleAction> makeSwitchAction(Gen3BattleState& st, int position, int slot) {
  auto action = makeAction(position, "switch", {});
  action->scores = nullptr;
  // The slot is also noted in the battle state, at once and not when the action runs.
  action->slot = st.dezToSwitchInto[size_t(position)] = slot;
  return action;
}

Ref<BattleAction> ownSwitchOrItem(Adapter& adapter, int position) {
  if (const std::optional<int> slot = aiSwitch(adapter, position)) return makeSwitchAction(adapter.st, position, *slot);
  // Items are for odd positions only, those of the enemy's side, and only if no switch was wanted.
  return position % 2 ? aiTakeItem(adapter.st, position) : nullptr;
}

Ref<BattleAction> switchOrItem(Adapter& adapter, int position) {
  Gen3BattleState& st = adapter.st;
  if (!st.env->mods.wantsHook(events::Hook::BattleEnemySwitchOrItem)) return ownSwitchOrItem(adapter, position);
  // Stays empty unless a mod calls the original; the own choice is made only then.
  Ref<BattleAction> own;
  const Value arguments[] = {Ref<Gen3BattleState>(&st)};
  const Value answer = st.env->mods.call(
      events::Hook::BattleEnemySwitchOrItem,
      [&](Args) {
        own = ownSwitchOrItem(adapter, position);
        return Results(own ? Value(own) : Value(false));
      },
      arguments)[0];
  // True, or our own action handed back, means the own choice. True without a call of the original
  // gives null, and the battler goes on to choose a move.
  if (answer.is(true) || (own && answer.as<BattleAction>() == own.get())) return own;
  if (answer["kind"] == "switch") {
    const Value slot = answer["index"].isNone() ? answer["slot"] : answer["index"];
    // A mod's switch must pass the same check of the party slot; if refused, a move is chosen
    // instead.
    return aiMaySend(st, position, slot.whole()) ? makeSwitchAction(st, position, slot.whole()) : nullptr;
  }
  const auto item = answer["kind"] == "item" && st.env->names ? st.env->names->itemId(answer["item"]) : std::nullopt;
  return item ? aiTakeStocked(st, position, *item) : nullptr;
}

}  // namespace

int aiPick(const SlotValues& scores, Random& chance) {
  std::vector<int> found{1};
  int best = scores[0];
  for (int slot = 2; slot <= 4; ++slot) {
    const int score = scores[size_t(slot - 1)];
    // The two tests aren't exclusive: a slot that raises the best score is listed twice and weighs
    // double in the draw. Scores 90, 100, 100, 80 give {2, 2, 3}.
    if (score > best) {
      best = score;
      found = {slot};
    }
    if (score == best) found.push_back(slot);
  }
  return found[size_t(chance.draw(1, int(found.size())) - 1)];
}

// Unlike `aiPick`, skips empty slots after the first and lists each slot once. Scores 0, 90, 90,
// 100 with slot 4 empty give {2, 3}.
int aiPickFilled(const SlotValues& scores, const Gen3Battler& user, Random& chance) {
  std::vector<int> found{1};
  int best = scores[0];
  for (int slot = 2; slot <= 4; ++slot) {
    const int score = scores[size_t(slot - 1)];
    if (!user.move(slot) || score < best) continue;
    if (score > best) {
      best = score;
      found.clear();
    }
    found.push_back(slot);
  }
  return found[size_t(chance.draw(1, int(found.size())) - 1)];
}

// Replaces the history of an earlier battle and fills the stock before the draws. Doubles cost one
// draw more.
void aiBattleStart(Gen3BattleState& st) {
  st.aiHistory = std::make_shared<AiHistory>();
  aiStockItems(st);
  for (int i = 0; i < 4; ++i) st.rng->draw(0, 15);  // unused, but the cartridges draw them, too
  if (st.isDouble) random16(st);
}

// Chooses among moves only, never a switch or an item. `closed` adds to the limits that the rules
// find. Null: nobody is there.
Ref<BattleAction> aiChooseMove(Adapter& adapter, int position, const Limits& closed) {
  Gen3Battler* user = adapter.st.at(position);
  return user && user->dez ? MoveChooser{adapter, *user, closed}.choose() : nullptr;
}

Ref<BattleAction> aiChooseAction(Adapter& adapter, int position) {
  Gen3BattleState& st = adapter.st;
  Gen3Battler* user = st.at(position);
  if (!user || !user->dez) return nullptr;
  // A forced turn draws nothing. The recharging battler gets its first filled slot merely to
  // complete the action; a locked move then overwrites move and slot.
  if (user->expLockedMove || user->expMustRecharge) {
    int slot = 1;
    while (slot < 4 && !user->move(slot)) ++slot;
    auto action = MoveChooser{adapter, *user}.makeMoveAction(slot, {}, {});
    if (user->expLockedMove) {
      action->move = *user->expLockedMove;
      action->slot = user->expLockedSlot;
    }
    return action;
  }
  // Wild battlers and the tutorials go straight to a move. Otherwise a null from one step passes
  // the choice to the next.
  if (!st.wild && !st.kivdude && !st.oldManTutorial) {
    Ref<BattleAction> action = st.aiClass ? mod_battle::classAction(st, position) : nullptr;
    if (!action) action = switchOrItem(adapter, position);
    if (action) return action;
  }
  return MoveChooser{adapter, *user}.choose();
}

}  // namespace gen3
