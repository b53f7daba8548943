#include "link/arena_gen1.hpp"

#include "base/logger.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/screens/screen.hpp"
#include "gen3/session/rng.hpp"
#include "link/lockstep.hpp"
#include "link/packers.hpp"
#include "link/relay.hpp"

namespace links {
namespace {

using namespace gen1;

struct Arena final : Screen {
  Arena(Game& owner, Online& online, const Value& spec)
      : Screen(owner, "ArenaState"), client(online.client), invite(spec["join"]["invite"].text()), packed(spec["myParty"]) {
    if (!packed.isTable()) {
      Table& party = game.save->child("party");
      for (int i = 1; Creature::at(party, i, game.data);) ++i;  // records, all of them
      packed = packGen1(party);
    }
    const std::string relay(spec["join"]["relay"].text("127.0.0.1"));
    const size_t colon = relay.rfind(':');
    client.connect({.host = relay.substr(0, colon), .port = colon == relay.npos ? Relay::PORT : std::atoi(relay.c_str() + colon + 1)},
                   game.save->child("player").get("name").text("PLAYER"));
  }

  void update(double) override {
    if (begun) return;
    if (client.state() == Client::State::Error) return over("no line: " + client.reason());
    if (client.state() != Client::State::Online) return;
    if (!asked) client.ask(table({{"op", "enter"}, {"room", invite}})), asked = true;
    if (client.refusal == "gone" && !made) {  // the first to come opens it
      client.ask(table({{"op", "make"}, {"wire", "battle_single"}, {"hidden", true}, {"invite", invite}}));
      made = true;
    }
    if (!client.link) return;
    Link& link = *client.link;
    if (!greeted) {
      link.hello(table({{"name", game.save->child("player").get("name")}, {"gen", 1}}));
      link.send(table({{"type", "b_party"}, {"party", packed}}));
      greeted = true;
    }
    Ref<Table> theirs = link.isReady() ? link.take("b_party") : nullptr;
    if (!theirs) return link.isOpen() ? void() : over(link.reason());
    auto own = unpackGen1(packed, game.data), peers = unpackGen1(theirs->get("party"), game.data);
    if (!own || !peers) return over("a party is refused: " + (own ? peers.error() : own.error()));
    chance = std::make_unique<gen3::GbaRandom>(*link.seed());
    const Link::Player* peer = link.player(theirs->get("seat").whole());
    auto battle = newLinked(game, *own, *peers, peer ? peer->name : "", *chance, link.seat() == 1);
    battle->peer = peerOfGen1(client.link);
    battle->onFinish = [this](const std::string& result, BattleState&) { over(result); };
    game.stack->push(battle);
    begun = true;
  }
  void paint() override { text(game.strings("Waiting for the\nother player…"), 2, 8); }

  void over(const std::string& how) {
    begun = true;
    Logger::info("arena: %s", how);
    game.linkSession = {};
    if (game.returnToLauncher) game.returnToLauncher(table({{"tab", "online"}}));
  }

  Client& client;
  std::string invite;
  Value packed;
  std::unique_ptr<Random> chance;
  bool asked = false, made = false, greeted = false, begun = false;
};

}  // namespace

Ref<core::ScreenState> arenaOfGen1(core::Game& game, Online& online, const Value& spec) { return make<Arena>(gameOf(game), online, spec); }

}  // namespace links
