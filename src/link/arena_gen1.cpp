/*
 * Supplies what `Gen12Arena` leaves open for generation 1: packing and unpacking teams, the music,
 * and the battle itself. The base class exchanges the teams and then calls `fight`, and the
 * battle's result comes back to it through `finish`.
 */
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/screens/screen.hpp"
#include "link/arena_gen12.hpp"
#include "link/lockstep.hpp"
#include "link/packers.hpp"
#include "sound/music.hpp"

namespace links {
namespace {

struct ArenaOfGen1 final : Gen12Arena {
  ArenaOfGen1(core::Game& owner, Online& online, const Value& spec) : Gen12Arena(owner, online, spec, 1) {}

  Value ownParty() override {
    Table& party = game.save->child("party");
    for (int i = 1; gen1::Creature::at(party, i, game.data);) ++i;  // how many records the party has
    return packGen1(party);
  }
  Party unpack(const Value& packed) override { return unpackGen1(packed, game.data); }
  // Needs `game.music`, which `fightOtherGeneration` tests before it calls this.
  void playSong() override { game.music->playBattle(game.data, "trainer", {}); }
  void fight(const Ref<Table>& own, const Ref<Table>& peers, const std::string& peer, const std::shared_ptr<Link>& link) override {
    const auto battle = gen1::newLinked(gen1::gameOf(game), own, peers, peer, *chance, link->seat() == 1);
    battle->peer = peerOfGen1(link, game.services.clock);
    // Set before the push, so that the battle knows where to report its end by the time it is on
    // the stack.
    battle->onFinish = [this](const std::string& result, gen1::BattleState&) { finish(result); };
    game.stack->push(battle);
  }
};

}  // namespace

Ref<core::ScreenState> arenaOfGen1(core::Game& game, Online& online, const Value& spec) { return make<ArenaOfGen1>(game, online, spec); }

}  // namespace links
