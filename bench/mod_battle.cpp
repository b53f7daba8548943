// What a mod pays each time it reads a battle: a full party, four moves, a bag with every item.
#include <benchmark/benchmark.h>

#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/game/battle_api.hpp"
#include "gen1/screens/screen.hpp"
#include "gen2/battle/battle_state.hpp"
#include "gen2/battle/small_rules.hpp"
#include "gen2/game/battle_api.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "gen3/items/bag.hpp"
#include "practice/imported.hpp"
#include "tests_support.hpp"

namespace gen1 {
namespace {

// Times one snapshot() of a running battle in each of the three generations. Each benchmark first
// builds a game with a party of six and a stock of items and starts a wild or small battle; only
// the call that reads it is in the loop. Generations 1 and 2 ask the battle API directly, while
// generation 3 goes through the service that a mod would look up. The counters report on the
// answer, to show that there was something to read.
void gen1BattleSnapshot(benchmark::State& state) {
  practice::Imported edition("tobrin");
  tests::Bench bench;
  SeededRandom chance{3};
  core::Services services{bench.runtime, bench.versions, bench.version, bench.cache,  bench.persistence,
                          bench.caches,  bench.clock,    chance,        bench.pacing, *bench.input};
  const Ref<Game> game = make<Game>(services);
  for (const auto& [name, rows] : *edition.data.tables()) game->data->set(name, rows);
  registerScreens(*game);
  for (int i = 0; i < 6; ++i) {
    const Ref<Creature> dez = Kivvet::make(game->data, "STARTER_FIRE", 30, chance);
    dez->moves = list();
    for (int move = 0; move < 4; ++move) dez->moves->append(Kivvet::newMove(game->data, "TACKLE"));
    game->save->child("party").append(dez);
  }
  for (const auto& [id, row] : *game->data->get("items").table())
    if (id.isText()) game->save->child("inventory").set(id, 9);
  game->stack->push(newWild(*game, "STARTER_WATER", 5));
  const auto api = battleApiOf(*game);
  for (auto _ : state) benchmark::DoNotOptimize(api->snapshot());
  state.counters["items"] = double(api->snapshot()["items"].table()->length());
}
BENCHMARK(gen1BattleSnapshot)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen1

namespace gen2 {
namespace {

void gen2BattleSnapshot(benchmark::State& state) {
  SmallRules rules;
  auto member = [&](std::string_view species) { return rules.creature(species, 40, {"TACKLE", "GUST", "THUNDER", "TOXIC"}); };
  // Six on one side and a single foe on the other.
  const Ref<Battle> battle = rules.battle(
      {member("GULL"), member("EMBER"), member("MOSS"), member("PUDDLE"), member("SHADE"), member("PEBBLE")}, {member("SHADE")});
  // The save names the same party as the battle, so both sources agree on who is there.
  rules.game->save->set("party", battle->party);
  for (int i = 0; i < 12; ++i) {  // as many as the pocket holds
    const std::string id = "BALL_" + std::to_string(i);
    // The id is made up, so it needs a row in the item data, with its pocket, before the inventory
    // can refer to it.
    rules.game->data->child("items").set(std::string_view(id), table({{"name", id}, {"pocket", "BALL"}}));
    rules.game->save->child("inventory").set(std::string_view(id), 9);
  }
  // The battle has to be on the stack before the API is asked for snapshots of it.
  rules.game->stack->push(make<BattleState>(*rules.game, battle, BattleOptions()));
  const auto api = battleApiOf(*rules.game);
  for (auto _ : state) benchmark::DoNotOptimize(api->snapshot());
  state.counters["moves"] = double(api->snapshot()["moves"].table()->length());
}
BENCHMARK(gen2BattleSnapshot)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen2

namespace gen3 {
namespace {

struct Fight : OwnerTest {
  // The fixture comes from googletest, where TestBody is pure virtual. An empty one allows a Fight
  // to be made outside a test.
  void TestBody() override {}
  // The order matters: the new game comes first, then its party and bag are filled, and the battle
  // starts from them. The 60 frames before and after it, a second each, let the game settle.
  Fight() {
    boot("torvane");
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    for (int species : {7, 9, 11, 7, 9, 11}) Party::giveDez(*game, *game->session, species, 30);
    for (int ball = 1; ball <= 12; ++ball) Bag::add(*game->itemsData, *game->session->bag, ball, 5);
    frames(60);
    auto party = list();
    // Places count from 1 to 6. The battle is handed copies, not the session's own members.
    for (int place = 1; place <= 6; ++place) party->append(Party::at(*game->session, place, game->kivvet)->copy());
    (void)game->battle->start({.playerParty = party, .foe = table({{"species", 5}, {"level", 20}}), .wild = true});
    frames(60);
  }
};

void gen3BattleSnapshot(benchmark::State& state) {
  Fight fight;
  // The service is looked up once, outside the timing. The loop pays for the call through the
  // function value and for the snapshot.
  const Value snapshot = fight.game->loader->links.findService("battle", "bench")["snapshot"];
  for (auto _ : state) benchmark::DoNotOptimize(snapshot.function()->call({}));
  // Is 1 if the snapshot holds something and 0 if it is none, so that a time for an empty answer
  // can be recognised.
  state.counters["there"] = !snapshot.function()->call({})[0].isNone();
}
BENCHMARK(gen3BattleSnapshot)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen3
