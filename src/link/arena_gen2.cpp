/*
 * Supplies what `Gen12Arena` leaves open for generation 2: packing and unpacking teams, the music,
 * and the battle with its driver for the peer. The base class calls `fight` after both teams are
 * unpacked, and the outcome returns through `finish`.
 */
#include "gen2/battle/battle_music.hpp"
#include "gen2/battle/battle_state.hpp"
#include "link/arena_gen12.hpp"
#include "link/lockstep.hpp"
#include "link/packers.hpp"
#include "sound/music.hpp"

namespace links {
namespace {

struct ArenaOfGen2 final : Gen12Arena {
  // The cast is unchecked, so `owner` must really be a `gen2::Game`. `game2` and the inherited
  // `game` are the same object.
  ArenaOfGen2(core::Game& owner, Online& online, const Value& spec)
      : Gen12Arena(owner, online, spec, 2), game2(static_cast<gen2::Game&>(owner)) {}

  Value ownParty() override {
    Table& party = game.save->child("party");
    for (int i = 1; gen2::Dez::at(party, i);) ++i;  // how many creatures the party has
    return packGen2(party);
  }
  Party unpack(const Value& packed) override { return unpackGen2(packed, game2); }
  void playSong() override {
    game.music->play(game.data, gen2::BattleMusic::battleSong({.trainerClass = "PLAYER"}), true, {.reason = "battle", .kind = "trainer"});
  }
  void fight(const Ref<Table>& own, const Ref<Table>& peers, const std::string& peer, const std::shared_ptr<Link>& link) override {
    const Ref<gen2::Battle> battle = gen2::linkedBattle(game2, own, peers, peer, *chance, link->seat() == 1);
    gen2::BattleOptions options;
    // The driver needs the finished battle and draws from the same `chance`, so it is made after
    // the battle and before the state that owns the options.
    options.driver = peerOfGen2(link, *battle, *chance);
    options.onDone = [this](std::string_view outcome, gen2::Battle&) { finish(std::string(outcome)); };
    if (game.music) playSong();
    game.stack->push(make<gen2::BattleState>(game2, battle, std::move(options)));
  }

  gen2::Game& game2;
};

}  // namespace

Ref<core::ScreenState> arenaOfGen2(core::Game& game, Online& online, const Value& spec) { return make<ArenaOfGen2>(game, online, spec); }

}  // namespace links
