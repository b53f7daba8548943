// Online play on one machine: how long a message takes, what a full relay costs, and a battle between the generations.
#include <benchmark/benchmark.h>

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <thread>

#include "../tests/tests_support.hpp"
#include "host/clock.hpp"
#include "link/client.hpp"
#include "link/match.hpp"
#include "link/relay.hpp"
#include "link/relay_program.hpp"
#include "practice/imported.hpp"

using namespace links;
using base::table;

namespace {

// Connects clients to a relay on this machine and times the traffic, then plays battles without
// any network. Clients move only when they are updated, so until() keeps updating them until a
// condition holds, and guests() uses it to bring them online. message() has its relay in a thread
// of its own, whereas relayWithHundredPlayers() calls the relay itself, so as to time it apart
// from the clients.
void until(const std::vector<std::unique_ptr<Client>>& clients, const std::function<bool()>& met) {
  while (!met()) {
    for (const auto& client : clients) client->update(host::systemClock().now());
    host::systemClock().sleep(0.0001);
  }
}

// Each client is online before the next one connects. The callback gives a relay on this same
// thread its turn while the client waits; for a relay with its own thread it does nothing.
std::vector<std::unique_ptr<Client>> guests(int port, int count, const std::function<void()>& relay) {
  std::vector<std::unique_ptr<Client>> all;
  for (int i = 0; i < count; ++i) {
    all.push_back(std::make_unique<Client>());
    all.back()->connect({.port = port}, "ANA");
    until(all, [&] {
      relay();
      return all.back()->state() == Client::State::Online;
    });
  }
  return all;
}

// From one player to the other, through a relay that works as the program's own does.
void message(benchmark::State& state) {
  tests::MemoryFs files;
  std::atomic<bool> goOn = true;
  // Port 0 lets the system choose a free port. This listener lasts only to the end of the
  // statement, which leaves the port to the relay below.
  const int port = host::listen("127.0.0.1", 0).value()->port();
  std::thread relay(
      [&] { (void)runRelay({.address = "127.0.0.1", .port = port}, host::systemClock(), files, [&] { return goOn.load(); }); });
  // Gives the relay's thread time to start listening before the first client connects.
  host::systemClock().sleep(0.1);
  const auto players = guests(port, 2, [] {});
  for (const auto& player : players) player->ask(table({{"op", "enter"}, {"wire", "hall"}, {"room", "bench"}}));
  until(players, [&] { return players[0]->room && players[0]->room->get("players")[2].isTable() && players[1]->link; });
  for (auto _ : state) {
    // The time runs from the send until the other player has taken the message. It includes the
    // short sleeps in until(), but not the pause at the end of the pass.
    const double sent = host::systemClock().now();
    players[0]->link->send(table({{"type", "at"}, {"x", 1}, {"y", 2}}));
    until(players, [&] { return bool(players[1]->link->take("at")); });
    state.SetIterationTime(host::systemClock().now() - sent);
    host::systemClock().sleep(0.005);  // a client that sends too much at once is disconnected
  }
  // The thread uses locals of this function, so it has to be told to stop and joined before they
  // go.
  goOn = false;
  relay.join();
}
BENCHMARK(message)->UseManualTime()->Iterations(500)->Unit(benchmark::kMillisecond);

// A second of 100 players who walk about in halls of eight: the relay's share of the processor.
void relayWithHundredPlayers(benchmark::State& state) {
  TradeLedger trades;
  Relay relay(*host::listen("127.0.0.1", 0), trades);
  const auto players = guests(relay.port(), 100, [&] { relay.update(host::systemClock().now()); });
  // Eight to a room: players 0 to 7 enter bench0, and the last four, 96 to 99, share bench12.
  for (size_t i = 0; i < players.size(); ++i)
    players[i]->ask(table({{"op", "enter"}, {"wire", "hall"}, {"room", "bench" + std::to_string(i / 8)}}));
  until(players, [&] {
    relay.update(host::systemClock().now());
    return std::ranges::all_of(players, [](const auto& player) { return bool(player->link); });
  });
  // From here on the relay gets a clock of its own that moves 2 ms a step, so 500 steps are one
  // second to it, however long they really take.
  double clock = host::systemClock().now();
  for (auto _ : state) {
    double taken = 0;
    for (int step = 0; step < 500; ++step) {  // each 2 ms
      // Every 100 steps, 0.2 s on that clock: five messages a second from each player.
      if (step % 100 == 0)
        for (const auto& player : players) player->link->send(table({{"type", "at"}, {"x", step}, {"y", 2}}));
      const double began = host::systemClock().now();
      relay.update(clock += 0.002);
      // Only the relay's update is summed; what the clients send and read stays out.
      taken += host::systemClock().now() - began;
      if (step % 10 == 0)
        for (const auto& player : players) {
          // Every 20 ms the clients take all that has come, so that messages do not pile up over
          // the run.
          player->update(clock);
          while (player->link->take("at")) continue;
        }
    }
    state.SetIterationTime(taken);
  }
}
BENCHMARK(relayWithHundredPlayers)->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);

void battleBetweenGenerations(benchmark::State& state) {
  practice::Imported edition("ostrel");
  const NeutralTable rules = *NeutralTable::build(OldRules::of(base::Value(edition.gen2Dataset()), 2));
  const MatchDez dez{.species = 7,
                     .level = 50,
                     .hp = 150,
                     .maxHp = 150,
                     .attack = 90,
                     .defense = 90,
                     .spAtk = 90,
                     .spDef = 90,
                     .speed = 90,
                     .moves = {{33, 35}, {47, 15}},
                     .nickname = "A"};
  // Counts up from match to match, so the battles differ but come in the same order in each run.
  uint32_t seed = 0;
  int turns = 0;
  for (auto _ : state) {
    Match match(rules, {.seed = ++seed, .parties = {{{dez, dez, dez}, {dez, dez, dez}}}});
    (void)match.start();
    while (match.phase() != Match::Phase::Over) {
      std::array<MatchAction, 2> chosen;
      // Both seats take their first legal action. A seat that has none keeps its default entry,
      // and in the Replace phase only the slots are used.
      for (int seat : {0, 1})
        if (const auto legal = match.legalActions(seat); !legal.empty()) chosen[size_t(seat)] = legal.front();
      (void)(match.phase() == Match::Phase::Replace ? match.replace({chosen[0].slot, chosen[1].slot}) : match.submit(chosen));
    }
    turns += match.turn();
  }
  // Divided by the number of passes, this gives the turns of an average match.
  state.counters["turns"] = benchmark::Counter(turns, benchmark::Counter::kAvgIterations);
}
BENCHMARK(battleBetweenGenerations)->Unit(benchmark::kMicrosecond);

}  // namespace
