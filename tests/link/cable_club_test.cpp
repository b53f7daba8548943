// Scripts of two machines lead their players from the club's desk to a battle, over a real relay.
#include "link/cable_club.hpp"

#include <gtest/gtest.h>

#include "gen3/battle/headless_battle.hpp"
#include "host/clock.hpp"
#include "link/relay.hpp"

namespace links {
namespace {

// One player's whole machine: game, script engine, connection and club. The fields at the end are
// built in their order before the constructor's body runs, and each refers to those above it.
struct Desk {
  static constexpr int SUCCESS = 21;  // as its cartridge's scripts know it

  explicit Desk(int port, const char* name) {
    fixture.game->session->name = name;
    fixture.game->session->party = tests::HeadlessBattle::party({fixture.creature(7, 30), fixture.creature(1, 30)});
    online.client.connect({.port = port}, name);
    auto script = list();
    for (const char* special : {"TryBattleLinkup", "EnterColosseumPlayerSpot"}) script->append(list({"special", special}));
    space.bundle = table({{"scripts", table({{"DESK", script}})}});
    fixture.game->session->openStore();
  }
  int result() { return gen3::ScriptLink{space}.getVar(gen3::ScriptLink::VAR_RESULT); }
  // The mode lies in variable 0x8004 for the script to read, so it has to be set before the script
  // starts.
  void begin(int mode) {
    gen3::ScriptLink{space}.setVar(0x8004, mode);
    ASSERT_TRUE(space.startScript("DESK"));
  }
  // The order carries news through in one step: messages come in first, then the club acts on
  // them, then the script and the battle go on.
  void step(double now) {
    online.update(now);
    club.update();
    space.vm.tick();
    fixture.battle.update(0);
    // Picks the same move whenever the battle waits for a command, so that it reaches its end
    // without a player.
    if (fixture.battle.phase() == gen3::BattlePhase::Command)
      fixture.quiet.faces().ui.pendingCommand = gen3::BattleAction::use(0, fixture.battle.state()->at(0)->move(1), 1);
  }

  tests::HeadlessBattle fixture;
  gen3::Space space{*fixture.game};
  // Knows a single constant, the cartridge's number for a successful link-up. Scripts therefore
  // get 21 for success, while a failure below is reported with the number from the enum.
  box::Catalog catalog{{}, [](std::string_view name) { return name == "linkup" ? Value(table({{"SUCCESS", SUCCESS}})) : Value(); }};
  Online online{catalog, {}};
  CableClub club{*fixture.game, online, [this](const Value& foe, gen3::BattleRequest request) {
                   request.headless = true;
                   return startArenaBattle(*fixture.game, foe, std::move(request));
                 }};
};

TEST(CableClub, TwoPlayersMeetAtTheirDesksAndFight) {
  TradeLedger trades;
  // Port 0 lets the system choose a free port, which relay.port() then tells the two desks.
  Relay relay(*host::listen("127.0.0.1", 0), trades);
  Desk ana(relay.port(), "ANA"), ben(relay.port(), "BEN");
  double now = 0;
  // Runs the relay and both machines until the condition holds, for at most 4000 steps, about 67
  // seconds of game time. The short real sleep gives the sockets time to deliver. The condition is
  // asked once more at the end, so success in the last step counts.
  auto until = [&](auto&& so) {
    for (int i = 0; i < 4000 && !so(); ++i, now += 1 / 60.0) {
      relay.update(now);
      ana.step(now);
      ben.step(now);
      host::systemClock().sleep(0.0002);
    }
    return so();
  };
  ASSERT_TRUE(
      until([&] { return ana.online.client.state() == Client::State::Online && ben.online.client.state() == Client::State::Online; }));
  ana.begin(LB::SINGLE);
  ben.begin(LB::SINGLE);
  ASSERT_TRUE(until([&] { return ana.club.entry.rows().size() == 2 && ben.club.entry.rows().size() == 2; }));
  EXPECT_EQ(ana.club.entry.title(), "BATTLE SINGLE");
  ana.club.entry.select(0);  // opens a group of her own
  // The second row joins a group, so his list stays empty until hers has been announced.
  ben.club.entry.select(1);
  ASSERT_TRUE(until([&] { return !ben.club.entry.rows().empty(); }));
  EXPECT_EQ(ben.club.entry.rows()[0].label, "ANA");
  ben.club.entry.select(0);
  ASSERT_TRUE(until([&] { return ana.club.battles.state == LB::State::Battle; }));
  EXPECT_EQ(ana.result(), Desk::SUCCESS);
  ASSERT_TRUE(until([&] { return ana.club.battles.state == LB::State::Done && ben.club.battles.state == LB::State::Done; }));

  // Both saves record the result.
  const bool won = ana.club.battles.outcome == LB::WON;
  EXPECT_EQ(ben.club.battles.outcome, won ? LB::LOST : LB::WON);
  const Value record = ana.fixture.game->session->linkBattleRecords[1];
  EXPECT_EQ(record["name"], "BEN");
  EXPECT_EQ(record[won ? "wins" : "losses"], 1);
  // Statistic 23 counts the battles won over a link and 24 those lost.
  EXPECT_EQ(ana.fixture.game->session->gameStats->get(won ? 23 : 24), 1);
  EXPECT_EQ(ana.fixture.game->session->battleOutcome, won ? 1 : 2);
  EXPECT_EQ(gen3::Creature::at(*ana.fixture.game->session->party, 1, &ana.fixture.kivvet)->level, 30) << "they fought on level 50";

  // She returns to the title, and the peer notices.
  ASSERT_TRUE(ben.online.client.link->isOpen());
  ana.club.leave();
  EXPECT_TRUE(until([&] { return !ben.online.client.link->isOpen(); }));

  // The lobby without any other player.
  ben.online.client.close("quit");
  // Just waits for the end of her link, so that nobody else is there when she begins again.
  until([&] { return !ana.online.client.link->isOpen(); });
  ana.begin(LB::DOUBLE);
  ASSERT_TRUE(until([&] { return ana.club.entry.isOpen(); }));
  // Cancelling must also give the waiting script a result, or it would never go on.
  ana.club.entry.cancel();
  EXPECT_TRUE(until([&] { return ana.result() == int(Linkup::Failed); }));
}

}  // namespace
}  // namespace links
