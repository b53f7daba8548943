// Two players in the union room, over a real relay: both must see each other, and nobody may be moved or left behind by mistake.
#include "link/union_room.hpp"

#include <gtest/gtest.h>

#include "gen1/session/game.hpp"
#include "gen3/session/bench.hpp"
#include "host/clock.hpp"
#include "link/relay.hpp"

namespace links {
namespace {

// Runs two complete clients against one relay on the loopback address, with simulated time and
// real sockets. A round updates the relay first and then both visitors, which set their clock,
// update their connection and step their room in that order. The rooms act on a Floor, which
// records who was placed, asked, told or sent to play, and the test reads the outcome there. The
// scenarios share the same two visitors, so each starts from the state the one before has left.
struct Floor final : UnionWorld {
  std::optional<RoomSpot> player() override { return RoomSpot{4, 4}; }
  bool canStandAt(int, int) override { return true; }
  void place(const std::string& id, const RoomSpot&) override { people.insert(id); }
  void remove(const std::string& id) override { people.erase(id); }
  std::string name() override { return "ANA"; }
  bool isIdle() override { return free; }
  void ask(const std::string&, std::function<void(bool yes)> answer) override {
    asked = std::move(answer);
    // Being asked makes the player busy. Nothing in here frees her again, so the test has to set
    // this back by hand.
    free = false;
  }
  void tell(const std::string& words) override { told = words; }
  void play(std::string_view, std::function<void()>) override { ++played; }

  std::set<std::string> people;
  std::function<void(bool yes)> asked;
  std::string told;
  bool free = true;
  int played = 0;
};

struct Visitor {
  explicit Visitor(int port) {
    game->options->set("online.relay", "127.0.0.1:" + std::to_string(port));
    room->enter();
  }
  void step(double now) {
    bench.clock.time = now;
    online.update(now);
    room->step();
  }
  Client& client() { return online.client; }

  // Built from top to bottom: the game takes its services from the bench, and the room takes the
  // game, the connection and the floor. A member must stay below those it is built from.
  tests::Bench bench;
  Ref<gen1::Game> game = make<gen1::Game>(bench.services());
  box::Catalog catalog{{}, {}};
  Online online{catalog, {}};
  std::shared_ptr<Floor> floor = std::make_shared<Floor>();
  std::shared_ptr<UnionRoom> room = std::make_shared<UnionRoom>(*game, online, "older", floor);
};

TEST(UnionRoom, WhoeverIsSeenIsThere) {
  TradeLedger trades;
  Relay relay(*host::listen("127.0.0.1", 0), trades);
  Visitor ana(relay.port()), ben(relay.port());
  double now = 0;
  auto until = [&](auto&& met) {
    // At most 3000 rounds of 0.02, which is 60 on the simulated clock. The time is kept from one
    // wait to the next and never starts over.
    for (int i = 0; i < 3000 && !met(); ++i, now += 0.02) {
      relay.update(now);
      ana.step(now);
      ben.step(now);
      // The sockets do not follow the simulated clock, so a short real pause lets their bytes
      // arrive.
      host::systemClock().sleep(0.0002);
    }
    return met();
  };
  auto together = [&] {
    return ana.floor->people.size() == 1 && ben.floor->people.size() == 1 && ana.room->inHall() && ben.room->inHall();
  };
  ASSERT_TRUE(until(together));

  for (const char* why : {"cut", "quit"}) {  // "quit": another module used the connection, and closed it
    ana.client().close(why);
    ana.step(now);
    EXPECT_TRUE(ana.floor->people.empty()) << "without a line nobody is there";
    ASSERT_TRUE(until([&] { return ben.floor->people.empty(); }));
    ASSERT_TRUE(until(together)) << why;
  }

  // He invites her, and is gone when she accepts.
  ben.room->invite(ana.client().id(), "trade");
  ASSERT_TRUE(until([&] { return bool(ana.floor->asked); }));
  // The question is taken out before it is answered, so that the later wait for a question can be
  // met by a new one only.
  std::exchange(ana.floor->asked, {})(true);
  ASSERT_TRUE(until([&] { return ben.floor->played == 1; }));
  ben.client().close("cut");
  ben.room->enter();
  ASSERT_TRUE(until([&] { return !ana.client().link->isOpen(); }));
  ana.floor->free = true;
  ASSERT_TRUE(until(together));
  EXPECT_EQ(ana.floor->played, 0);

  // He invites her again, and withdraws the invitation.
  ben.floor->free = false;
  // The deadline is worked out once, when the lambda is made; the rounds until then run with him
  // busy.
  ASSERT_TRUE(until([&, later = now + 0.5] { return now > later; }));
  ben.room->invite(ana.client().id(), "trade");
  ASSERT_TRUE(until([&] { return bool(ana.floor->asked); }));
  ben.floor->free = true;
  ASSERT_TRUE(until([&, later = now + 0.5] { return now > later; }));
  std::exchange(ana.floor->asked, {})(true);
  ana.floor->free = true;
  ASSERT_TRUE(until([&] { return !ana.floor->told.empty(); })) << "she said yes, and waits";
  EXPECT_EQ(ana.floor->told, "ANA has no time\njust now.");  // both have this name here
  EXPECT_TRUE(together());
}

}  // namespace
}  // namespace links
