/*
 * Drives a linked battle of generation 1 from the choices of both sides. `sendChoice` only stores
 * the player's choice; `step` fixes the state for the round, sends the choice with it, waits for
 * the side or sides that must choose, and resolves the turn or the replacements. Clearing `state`
 * afterwards opens the next round. Any failure, forfeit or timeout goes through `end`.
 */
#include "gen1/battle/battle_rules.hpp"
#include "link/lockstep.hpp"

namespace links {
namespace {

using namespace gen1;

struct PeerOfGen1 final : BattlePeer {
  PeerOfGen1(std::shared_ptr<Link> link, host::Clock& clock)
      : steps(std::move(link), clock, {"THE FIRST TEAM", "THE SECOND TEAM", "THE LAST DAMAGE"}) {
    watches = steps.watches();
  }

  void sendChoice(std::string_view kind, int slot) override { own = {std::string(kind), slot}; }
  void step(BattleState& b) override {
    if (state.empty()) {
      if (!needsReplacement(b, true) && !needsReplacement(b, false)) clearTurnFlinches(b);  // the menu did, but not everybody has one
      state = linkSignature(b);  // the state does not change until both have chosen
      // `since` still holds the end of the last round here, so this measures the player's own
      // time. With a limit of 300 seconds, 310 make the player late, and a timeout from the peer
      // then counts as a loss instead of a draw.
      late = steps.clock.now() - std::exchange(since, steps.clock.now()) > Lockstep::MAX_WAIT;
    }
    const bool replaces = needsReplacement(b, true), peerReplaces = needsReplacement(b, false), turn = !replaces && !peerReplaces;
    // For a spectator seat 0 takes the player's side and `peerChoice` reads seat 1.
    if (watches && !own && (turn || replaces)) own = steps.of(0, state);
    if (own && !sent && !watches) {
      steps.choose(*own, state);
      sent = true;
    }
    if (own && own->kind == "forfeit") return end(b, "lose");
    if (!theirs && (turn || peerReplaces)) theirs = steps.peerChoice(state);
    if (!steps.failure.empty()) return end(b, steps.failure == "timeout" && late ? "lose" : "draw");
    if (steps.hasStoppedWatching(b.game)) return end(b, "draw");
    if (!theirs && !watches && steps.clock.now() - since > Lockstep::MAX_WAIT) {
      steps.fail("timeout");
      return end(b, "win");
    }
    if (theirs && theirs->kind == "forfeit") return end(b, "win");
    // A turn needs both choices, a replacement round only those of the sides whose creature has
    // fainted.
    if ((turn || replaces ? !own : false) || (turn || peerReplaces ? !theirs : false)) return;
    b.awaitsPeer = sent = false;
    // Both are emptied before anything is resolved, so that no choice carries over into the next
    // round.
    const auto mine = std::exchange(own, std::nullopt), other = std::exchange(theirs, std::nullopt);
    if (turn) {
      auto action = linkAction(b, true, mine->kind, mine->slot), answer = linkAction(b, false, other->kind, other->slot);
      if (!action || !answer) {
        steps.fail("illegal");
        return end(b, "draw");
      }
      resolveLinkTurn(b, action, answer);
    } else {
      // The player's own replacement is checked only for a spectator, to whom it came over the
      // link too.
      if ((peerReplaces && (other->kind != "next" || !canReplaceFainted(b, false, other->slot))) ||
          (watches && replaces && (mine->kind != "next" || !canReplaceFainted(b, true, mine->slot)))) {
        steps.fail("illegal");
        return end(b, "draw");
      }
      if (peerReplaces && b.mirrored) sendLinkReplacement(b, false, other->slot);  // the host's replacement enters first
      if (replaces) sendLinkReplacement(b, true, mine->slot);
      if (peerReplaces && !b.mirrored) sendLinkReplacement(b, false, other->slot);
    }
    state.clear();
    since = steps.clock.now();
    steps.nextRound(b.game);
  }
  void end(BattleState& b, const char* result) {
    b.awaitsPeer = false;
    b.result = result;
    // Pending messages are dropped, so the explanation is the next thing shown before the battle
    // finishes.
    b.queue.clear();
    if (!steps.failure.empty()) b.say(steps.explain(b.game.strings));
    b.phase = BattlePhase::Messages;
    b.afterQueue = AfterQueue::Finish;
  }

  Lockstep steps;
  std::optional<Lockstep::Choice> own, theirs;
  std::string state;
  double since = steps.clock.now();  // when the last round ended; once the player has chosen, when waiting began
  bool sent = false, late = false;   // late: this player took so long that the peer may have given up
};

}  // namespace

std::shared_ptr<BattlePeer> peerOfGen1(std::shared_ptr<Link> link, host::Clock& clock) {
  return std::make_shared<PeerOfGen1>(std::move(link), clock);
}

}  // namespace links
