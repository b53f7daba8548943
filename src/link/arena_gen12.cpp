/*
 * Brings two players of generations 1 or 2 together and starts their battle, or shows it to a
 * spectator. `update` polls for the link, sends greeting and team once, waits for the other team,
 * and hands both to the subclass's `fight`. If a greeting names a generation other than this
 * game's, a `MatchScreen` takes over instead. Every way out goes through `finish`, which returns
 * to the caller's `done` or to the launcher.
 */
#include "link/arena_gen12.hpp"

#include <algorithm>

#include "base/logger.hpp"
#include "link/match_screen.hpp"
#include "link/packers.hpp"

namespace links {

// `packed_` is initialised before `watches_`, by order of declaration, so it tests the role
// itself. A spectator starts with no team and takes the first player's later.
Gen12Arena::Gen12Arena(core::Game& game, Online& online, const Value& spec, int generation)
    : Screen(game, "ArenaState"),
      packed_(spec["role"] == "spectator" ? Value() : spec["myParty"]),
      generation_(generation),
      peerFinder_(online.client, spec, "battle_single", name()),
      watches_(spec["role"] == "spectator") {
  game.linkSession = true;
}

void Gen12Arena::update(double) {
  if (begun_) return;
  const std::shared_ptr<Link> link = peerFinder_.poll(game.services.clock.now());
  if (!link) {
    if (!peerFinder_.why().empty() || pressed("b")) finish(peerFinder_.why());
    return;
  }
  // Sent once, however many updates pass until the other side answers.
  if (!greeted_ && !watches_) {
    if (!packed_.isTable()) packed_ = ownParty();
    link->hello(table({{"name", name()}, {"gen", generation_}, {"version", game.services.versions.get()}}));
    link->send(table({{"type", "b_party"}, {"party", packed_}}));
    greeted_ = true;
  }
  const bool gone = !link->isOpen() && !(watches_ && link->isReady());  // a spectator can still watch what was already received
  if (pressed("b") || gone) return finish(gone ? game.strings("The other player is gone.") : "");
  // The greetings are read only after `isReady`, because `hello` is dereferenced here.
  for (const Link::Player& player : link->players())
    if (link->isReady() && !(player.hello->get("gen") == generation_)) return fightOtherGeneration(link);
  if (!link->isReady()) return;
  // Seat 1 faces seat 0. Any other seat looks at seat 1, so a spectator takes seat 0's team as
  // `own` and seat 1's as `peers`.
  const int other = link->seat() == 1 ? 0 : 1;
  if (const Ref<Table> first = watches_ && packed_.isNone() ? link->take("b_party", 0) : nullptr) packed_ = first->get("party");
  const Ref<Table> theirs = packed_.isNone() ? nullptr : link->take("b_party", other);
  if (!theirs) {
    if (!link->isOpen()) finish(game.strings("The other player is gone."));
    return;
  }
  const Party own = unpack(packed_), peers = unpack(theirs->get("party"));
  // A spectator's `own` is also a stranger's team, so a fault in it is never reported as "Your
  // team".
  if (!own || !peers) return refuse(own ? peers : own, !own && !watches_);
  // Seeded from the link, so that both games draw the same random numbers.
  chance = std::make_unique<gen3::CountedRandom>(*link->seed());
  const Link::Player* peer = link->player(other);
  // From here on `update` does nothing, and the battle on the stack has control.
  begun_ = true;
  fight(*own, *peers, peer ? peer->name : "", link);
}

void Gen12Arena::fightOtherGeneration(const std::shared_ptr<Link>& link) {
  for (const Link::Player& player : link->players())
    if (!within(player.hello->get("gen"), 1, 2)) return finish(game.strings("The other game is of another kind."));
  // A spectator has no team here: a successful result that holds null gets past the check below.
  const Party own = watches_ ? Party(Ref<Table>()) : unpack(packed_);
  if (!own) return refuse(own, true);
  begun_ = true;
  if (game.music) playSong();
  const XGen::Home home{generation_, game.data, *own};
  game.stack->push(make<MatchScreen>(game, link, home, [this](const std::string& result) { finish(result); }));
}

// What packers say in one word.
void Gen12Arena::refuse(const Party& party, bool own) {
  using core::Strings;
  static constexpr std::pair<std::string_view, std::string_view> REASONS[] = {
      {"nobody", Strings::source("nobody in it can fight.")},
      {"species", Strings::source("somebody in it is unknown here.")},
      {"level", Strings::source("a level doesn't match its experience.")},
      {"hp", Strings::source("somebody has more HP than possible.")},
      {"moves", Strings::source("a move in it is unknown here.")},
      {"pp", Strings::source("a move has more PP than possible.")},
      {"item", Strings::source("an item in it is unknown here.")},
      {"name", Strings::source("a name in it can't be written here.")}};
  // A word that isn't in the table gets the general reason, "somebody in it is damaged."
  const auto* known = std::ranges::find(REASONS, party.error(), [](const auto& reason) { return reason.first; });
  const std::string why = game.strings(known == std::end(REASONS) ? "somebody in it is damaged." : known->second);
  finish(game.strings(own ? "Your team can't fight: %s" : "The other team can't fight: %s", why));
}

void Gen12Arena::paint() {
  text(game.strings("Waiting for the"), 2, 7);
  text(game.strings("other player…"), 2, 9);
  text(game.strings("B: LEAVE"), 2, 15);
}

void Gen12Arena::finish(const std::string& how) {
  begun_ = true;
  const bool fought = how == "win" || how == "lose" || how == "draw";
  // The launcher tells a spectator "over", since "win" or "lose" would speak of somebody else.
  // `done` still gets the plain result.
  const std::string told = watches_ && fought ? "over" : how;
  Logger::info("arena: %s", told);
  game.linkSession = {};
  if (done) {
    // Leaving the stack may drop the last other reference to this screen, and `done` is still read
    // after that.
    const Ref<Gen12Arena> kept(this);
    core::leave(*game.stack, this);
    // `done` is emptied before it is called, so it can't run twice.
    return std::exchange(done, nullptr)(how);
  }
  if (game.returnToLauncher) game.returnToLauncher(table({{"tab", "online"}, {"result", told}}));
}

}  // namespace links
