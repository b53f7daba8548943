// Two who trade while everything breaks: afterwards each creature is there, and there once.
#include "link/trade.hpp"

#include <gtest/gtest.h>

#include "base/save_serializer.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "host/clock.hpp"
#include "link/packers.hpp"
#include "link/relay.hpp"
#include "practice/imported.hpp"
#include "save/save_data.hpp"
#include "save/staged_file.hpp"
#include "tests_support.hpp"

namespace links {
namespace {

struct Running final : gen1::Game {
  using Game::Game;
  Result<> writeSave() override {
    return save::StagedFile(services.persistence, services.saves->saveFilename()).write(*SaveSerializer::encode(save));
  }
};

struct Player {
  tests::Bench bench;
  save::SaveData saves{bench.services()};
  Client client;
  Ref<Running> game;
  const Table& data;

  Player(const Table& data, const char* name, int id, std::vector<const char*> party) : data(data) {
    saves.createSlot(saves.edition("tobrin"));
    start();
    game->save->set("player", table({{"name", name}, {"id", id}}));
    SeededRandom random{uint64_t(id)};
    for (const char* species : party) game->save->child("party").append(gen1::Kivvet::make(game->data, species, 20, random));
    EXPECT_TRUE(game->writeSave());
  }
  void start() {
    core::Services services = bench.services();
    services.saves = &saves;
    game = make<Running>(services);
    for (const auto& [key, rows] : data) game->data->set(key, rows);
  }
  void restart() {  // the program was killed: what counts is the disk
    start();
    const auto stored = save::StagedFile(bench.persistence, saves.saveFilename()).read();
    ASSERT_TRUE(stored.record);
    game->save = stored.record;
  }
  std::vector<std::string> everybody() {  // by what they were born with
    std::vector<std::string> found;
    std::vector<Ref<Table>> lists{Ref<Table>(&game->save->child("party"))};
    for (int box = 1; box <= 12; ++box)
      if (Table* list = game->save->get("boxes")[box].table()) lists.emplace_back(list);
    for (const Ref<Table>& list : lists)
      for (int i = 1; const auto dez = creatures::Creature::at(*list, i, game->data); ++i)
        found.push_back(*SaveSerializer::encode(table({{"dvs", packOne(*dez)["dvs"]}})));
    return found;
  }
};

struct Trades : testing::Test {
  practice::Imported edition{"tobrin"};
  tests::MemoryFs relayDisk;
  std::unique_ptr<TradeLedger> ledger;
  std::unique_ptr<Relay> relay;
  std::unique_ptr<Player> ana, ben;
  double now = 0;

  void open() {
    relay = nullptr;
    ledger = std::make_unique<TradeLedger>(relayDisk, [] { return int64_t(1000); });
    relay = std::make_unique<Relay>(*host::listen("127.0.0.1", 0), *ledger);
  }
  void pump(double seconds = 0.01) {
    now += seconds;
    for (Player* player : {ana.get(), ben.get()}) player->bench.clock.time = now, player->client.update(now);
    if (relay) relay->update(now);
    host::systemClock().sleep(0.0002);
  }
  template <class Met>
  void until(Met met) {
    for (int i = 0; i < 3000 && !met(); ++i) pump();
    ASSERT_TRUE(met());
  }
  void meet() {
    for (Player* player : {ana.get(), ben.get()}) player->client.connect({.port = relay->port()}, "X");
    until([&] { return ana->client.state() == Client::State::Online && ben->client.state() == Client::State::Online; });
  }

  // `breaks` is told the step; then all are started anew, and meet the same relay.
  std::vector<std::string> trade(const std::function<void(int step)>& breaks) {
    relayDisk = {};
    open();
    ana = std::make_unique<Player>(*edition.data.tables(), "ANA", 11, std::vector{"STARTER_FIRE", "STARTER_GRASS"});
    ben = std::make_unique<Player>(*edition.data.tables(), "BEN", 22, std::vector{"STARTER_WATER", "STARTER_FIRE"});
    meet();
    ana->client.ask(table({{"op", "make"}, {"wire", "trade"}}));
    until([&] { return bool(ana->client.room); });
    ben->client.ask(table({{"op", "enter"}, {"room", ana->client.room->get("room")}}));
    until([&] { return ana->client.link && ben->client.link; });
    {
      Trade here(*ana->game, ana->client, tradeHomeOf(*ana->game, 1)), there(*ben->game, ben->client, tradeHomeOf(*ben->game, 1));
      here.offer(1), there.offer(2);
      bool agreed = false;
      for (int step = 0; step < 60; ++step) {
        breaks(step);
        pump(0.05);
        here.update(), there.update();
        if (!agreed && !here.theirs.isNone() && !there.theirs.isNone()) here.agree(), there.agree(), agreed = true;
      }
    }
    for (Player* player : {ana.get(), ben.get()}) player->client.close("quit"), player->bench.persistence.failCount = 0, player->restart();
    if (!relay) open();
    meet();
    TradesLeft first(ana->client), second(ben->client);
    first.look(*ana->game, tradeHomeOf(*ana->game, 1)), second.look(*ben->game, tradeHomeOf(*ben->game, 1));
    for (int i = 0; i < 200 && (first.any() || second.any()); ++i) pump(0.4), first.update(now), second.update(now);
    EXPECT_FALSE(first.any() || second.any());
    EXPECT_TRUE(TradeJournal(*ana->game).entries().empty() && TradeJournal(*ben->game).entries().empty());
    for (Player* player : {ana.get(), ben.get()}) player->restart();
    std::vector<std::string> all = ana->everybody();
    for (const std::string& one : ben->everybody()) all.push_back(one);
    return all;
  }
  std::string first() { return std::string(tradeHomeOf(*ana->game, 1)->pack(1)["species"].text()); }
};

TEST_F(Trades, HappenOnBothSidesOrOnNeither) {
  auto sorted = [](std::vector<std::string> all) { return std::ranges::sort(all), all; };
  const auto whole = sorted(trade([](int) {}));
  ASSERT_EQ(whole.size(), 4u);
  EXPECT_EQ(first(), "STARTER_FIRE");
  EXPECT_EQ(tradeHomeOf(*ana->game, 1)->pack(1)["ot"], "BEN");

  int traded = 0;
  for (int at = 0; at < 24; ++at) {
    const struct {
      const char* what;
      std::function<void()> happens;
    } faults[] = {{"her line is cut", [&] { ana->client.close("cut"); }},
                  {"his line is cut", [&] { ben->client.close("cut"); }},
                  {"both are", [&] { ana->client.close("cut"), ben->client.close("cut"); }},
                  {"her disk is full",
                   [&] {
                     ana->bench.persistence.fault = tests::MemoryFs::Fault::CutShort;
                     ana->bench.persistence.failFrom = ana->bench.persistence.operations, ana->bench.persistence.failCount = 1 << 20;
                   }},
                  {"the relay starts anew", [&] { relay = nullptr; }}};
    for (const auto& fault : faults) {
      SCOPED_TRACE(std::string(fault.what) + " at step " + std::to_string(at));
      const auto left = sorted(trade([&](int step) {
        if (step == at) fault.happens();
      }));
      ASSERT_GE(left.size(), 4u) << "somebody is lost";
      traded += tradeHomeOf(*ana->game, 1)->pack(1)["ot"] == "BEN";
      if (fault.what != faults[4].what) {
        EXPECT_EQ(left, whole);
      }
    }
  }
  EXPECT_GT(traded, 10) << "late faults come too late";
  EXPECT_LT(traded, 110) << "early ones do not";
}

}  // namespace
}  // namespace links
