/*
 * Drives a linked battle of generation 2, in which the battle asks for an action or a replacement
 * and gets the resulting events through a callback. `take`, `replace` and `follow` all end in
 * `ask`, which fixes and sends the state and keeps the callback in `done`. `step` then collects
 * the missing choices and resolves the round, and `finish` hands the events back. Without an open
 * request `step` does nothing.
 */
#include "gen2/battle/battle_rules.hpp"
#include "link/lockstep.hpp"

namespace links {
namespace {

using namespace gen2;

struct PeerOfGen2 final : BattleDriver {
  PeerOfGen2(std::shared_ptr<Link> link, Battle& battle, gen3::CountedRandom& chance)
      : steps(std::move(link), battle.game.services.clock, {"WHO FIGHTS", "WHAT AILS THEM", "WHO WAITS"}), battle(&battle), chance(chance) {
    watches = steps.watches();
  }

  void take(const Ref<Gen2BattleAction>& action, Done then) override {
    if (watches) return ask({}, std::move(then));
    int slot = action->index.value_or(0);
    // A move is sent as its place in the creature's list, counted from 1, so the third move gives
    // slot 3. If no move matches, the action's index or 0 remains.
    for (int i = 1; const MoveEntry* move = battle->player->move(i); ++i)
      if (move->id == action->move) slot = i;
    ask(Lockstep::Choice{action->kind == "run" ? "forfeit" : action->kind, slot}, std::move(then));
  }
  void replace(int slot, Done then) override {
    if (watches)
      ask({}, std::move(then));
    else
      ask(Lockstep::Choice{"next", slot}, std::move(then));
  }
  // The player has nothing to choose here; `step` waits only for the side that has to.
  void follow(Done then) override { ask({}, std::move(then)); }

  void ask(std::optional<Lockstep::Choice> choice, Done then) {
    Battle& b = *battle;
    for (const Ref<Dez>& dez : {b.player, b.enemy}) forcedMove(*dez);  // clears expired locks on both machines alike
    // Like the locks above, the number of draws is brought up to date before the signature is
    // taken from the battle.
    b.rngDraws = int(chance.drawn);
    const LinkSignature signature = linkSignature(b, b.mirrored ? "guest" : "host");
    // The three lines must stay in the order of the names given to `steps`, because a desync is
    // reported by the number of the line.
    state = signature.actives + "\n" + signature.volatiles + "\n" + signature.bench;
    own = std::move(choice);
    theirs.reset();
    done = std::move(then);
    // Half the limit is enough to be late here: after 160 seconds, with 150 as the threshold, a
    // timeout from the peer is a loss and not a draw.
    late = steps.clock.now() - std::exchange(since, steps.clock.now()) > Lockstep::MAX_WAIT / 2;  // the peer may have given up by now
    if (own) steps.choose(*own, state);
  }

  void step() override {
    if (!done) return;
    Battle& b = *battle;
    const bool replaces = b.player->hpLeft() <= 0, peerReplaces = b.enemy->hpLeft() <= 0, turn = !replaces && !peerReplaces;
    if (watches && !own && (turn || replaces)) own = steps.of(0, state);
    if (own && own->kind == "forfeit") return end("lose");
    if (!theirs && (turn || peerReplaces)) theirs = steps.peerChoice(state);
    if (!steps.failure.empty()) return end(steps.failure == "timeout" && late ? "lose" : "draw");
    if (theirs && theirs->kind == "forfeit") return end("win");
    if (steps.hasStoppedWatching(b.game)) return end("draw");
    if (!watches && !theirs && (turn || peerReplaces) && steps.clock.now() - since > Lockstep::MAX_WAIT) {
      steps.fail("timeout");
      return end("win");
    }
    // In a replacement round a side that is still standing is not waited for.
    if ((!own && (turn || replaces)) || (!theirs && (turn || peerReplaces))) return;
    if (turn)
      playTurn(*theirs);
    else
      playReplacements(replaces, theirs);
  }

  void playTurn(const Lockstep::Choice& theirs) {
    Battle& b = *battle;
    const auto action = linkAction(b, sides::PLAYER, own->kind, own->slot), answer = linkAction(b, sides::ENEMY, theirs.kind, theirs.slot);
    if (!action || !answer) {
      steps.fail("illegal");
      return end("draw");
    }
    finish(takeLinkTurn(b, action, answer));
  }

  void playReplacements(bool replaces, const std::optional<Lockstep::Choice>& theirs) {
    Battle& b = *battle;
    auto follows = [](const Lockstep::Choice& choice, Table& party) {
      // Slot 0 or less is rejected before the party is read.
      const Ref<Dez> next = choice.kind == "next" && choice.slot >= 1 ? Dez::at(party, choice.slot) : nullptr;
      return next && next->able();
    };
    if ((theirs && !follows(*theirs, *b.enemyParty)) || (watches && replaces && !follows(*own, *b.party))) {
      steps.fail("illegal");
      return end("draw");
    }
    // The host's side goes first on both machines. On the guest's the host is the enemy, so the
    // loop starts with `ENEMY` there and with `PLAYER` on the host's.
    const std::string_view host = b.mirrored ? sides::ENEMY : sides::PLAYER;
    for (std::string_view side : {host, sides::other(host)}) {
      if (side == sides::PLAYER && replaces) forcedReplacement(b, side, own->slot);
      if (side == sides::ENEMY && theirs) forcedReplacement(b, side, theirs->slot);
    }
    finish(takeEvents(b));
  }

  void finish(BattleEvents events) {
    // The round advances before the callback runs, because the callback may call `ask` at once,
    // and its choice must carry the new number. For the same reason `done` is emptied before the
    // call: clearing it afterwards would lose the new request.
    steps.nextRound(battle->game);
    since = steps.clock.now();
    std::exchange(done, nullptr)(std::move(events));
  }
  void end(std::string_view result) {
    // The explanation is emitted before the battle is ended, so that it precedes the events of the
    // ending. The waiting callback receives both through `finish`.
    if (!steps.failure.empty()) emit(*battle, "message", {}, steps.explain(battle->game.strings));
    endBattle(*battle, result);
    finish(takeEvents(*battle));
  }

  Lockstep steps;
  Ref<Battle> battle;
  gen3::CountedRandom& chance;
  std::optional<Lockstep::Choice> own, theirs;
  std::string state;
  Done done;
  double since = steps.clock.now();  // when the last round ended; once the player has chosen, when waiting began
  bool late = false;
};

}  // namespace

std::shared_ptr<BattleDriver> peerOfGen2(std::shared_ptr<Link> link, Battle& battle, gen3::CountedRandom& chance) {
  return std::make_shared<PeerOfGen2>(std::move(link), battle, chance);
}

}  // namespace links
