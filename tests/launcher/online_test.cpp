// The "Online" page with a malicious relay.
#include "link/online.hpp"

#include "box/catalog.hpp"
#include "host/window.hpp"
#include "launcher/launcher_fixture.hpp"
#include "spoiled.hpp"

namespace launcher {

// A save counts by its party alone: one made by a save editor may have no dex entries.
TEST(OnlinePage, WhoeverHasATeamCanGo) {
  Home home;
  home.ready("tobrin");
  home.save(home.saves.edition("tobrin"), "Ana");
  // Port 0 lets the system pick a free port, so that tests running side by side do not collide.
  // The variable below passes the chosen number on to the client.
  const auto door = host::listen("127.0.0.1", 0).value();
  home.system.variables["VASTREL_RELAY"] = "127.0.0.1:" + std::to_string(door->port());
  box::Catalog catalog([](const std::string&) { return std::nullopt; }, [](std::string_view) { return Value(); });
  ::links::Online online(catalog, {});
  home.links.online = &online;
  home.open();
  ASSERT_TRUE(home.press("page:online"));
  std::unique_ptr<::links::MessageStream> line;
  bool made = false;
  // Runs both ends of the connection in one thread: the client and the launcher advance by a step,
  // then the relay's side takes in what has arrived. The sleep is real, as the socket needs real
  // time. With 5000 rounds of at least a millisecond, it gives up after some five seconds instead
  // of hanging.
  auto listen = [&](const std::function<bool()>& until) {
    for (int i = 0; i < 5000 && !until(); ++i) {
      host::systemClock().sleep(0.001);
      online.update(home.bench.clock.time);
      home.frames();
      if (auto came = door->accept()) line = std::make_unique<::links::MessageStream>(std::move(came));
      // The inner loop ends as soon as no complete message is waiting, or when nobody has
      // connected yet.
      while (const Ref<Table> message = line ? line->receive() : nullptr) {
        // Stays true once a "make" has been seen, whatever follows it.
        made |= message->get("op") == "make";
        if (message->get("op") == "hello") line->send(table({{"op", "welcome"}, {"id", "0123456789abcdef"}}));
      }
    }
  };
  // The button to open a room is missing at first, so this waits until the greeting has been
  // answered and the page has caught up.
  listen([&] { return home.control("open"); });
  ASSERT_TRUE(home.press("open"));
  EXPECT_EQ(home.launcher->sheet, "question") << "Ana walks alone";
  home.key("escape");

  const save::Scope scope = home.saves.edition("tobrin");
  // One empty table is the whole party, and there is no dex at all: that must be enough.
  ASSERT_TRUE(home.saves.writeSlot(scope, "slot1", *table({{"player", table({{"name", "Ana"}})}, {"party", list({table()})}})));
  // The slot was written past the launcher, which has to be told before it judges the save again.
  home.launcher->savesChanged("tobrin");
  ASSERT_TRUE(home.press("open"));
  listen([&] { return made; });
  EXPECT_TRUE(made);
}

TEST(OnlinePage, NoRelayHarmsWhoeverLooksIn) {
  Home home;
  home.ready("tobrin");
  home.save(home.saves.edition("tobrin"), "Ana");
  // The pages are really drawn here, so that broken text from the relay also passes through the
  // drawing code.
  auto window = host::Window::open("online", {.width = 480, .height = 360}, host::Window::Driver::Offscreen);
  ASSERT_TRUE(window) << window.error();
  home.graphics = (*window)->graphics();
  home.pane.width = 480;
  home.pane.height = 360;
  const auto door = host::listen("127.0.0.1", 0).value();
  home.system.variables["VASTREL_RELAY"] = "127.0.0.1:" + std::to_string(door->port());
  box::Catalog catalog([](const std::string&) { return std::nullopt; }, [](std::string_view) { return Value(); });
  ::links::Online online(catalog, {});
  home.links.online = &online;

  const std::string id = "0123456789abcdef", invite = id + id;
  // Both ids have the same length, but the second one starts with "ff", so the two players stay
  // distinct.
  const Value ana = table({{"seat", 0}, {"id", id}, {"name", "ANA"}}),
              bo = table({{"seat", 1}, {"id", "ff" + id.substr(2)}, {"name", "BO"}});
  const Value room = table({{"room", "r1"}, {"wire", "battle_single"}, {"gen", 1}, {"stage", "open"}, {"name", "BO"}, {"title", "MOON"}});
  auto match = [&](const char* stage, const Value& players) {
    return table({{"op", "room"},
                  {"room", "r1"},
                  {"wire", "battle_single"},
                  {"stage", stage},
                  {"players", players},
                  {"gen", 1},
                  {"max", 2},
                  {"match", "m1"},
                  {"seed", 7},
                  {"invite", invite}});
  };
  // Messages in the relay's own form, apart from a "room" without any fields. They are sent in
  // random order, so many arrive when the client expects something else.
  const Value messages[] = {table({{"op", "list"}, {"wire", "any"}, {"rooms", list({room, room, room})}}),
                            table({{"op", "found"}, {"room", room}}),
                            match("open", list({ana})),
                            match("battling", list({ana, bo})),
                            table({{"op", "room"}}),
                            table({{"op", "ask"}, {"from", id}, {"name", "BO"}, {"what", "battle_single"}}),
                            table({{"op", "trade"}, {"id", "t1"}, {"is", "done"}}),
                            table({{"op", "say"}, {"seat", 1}, {"m", table({{"t", "choice"}, {"n", 1}})}}),
                            table({{"op", "no"}, {"why", "gone"}}),
                            table({{"op", "welcome"}, {"id", id}})};

  // The variable raises the number of seeds for a longer run; without it there are five. Each seed
  // fixes the dice, and the trace names the one that failed.
  const char* many = std::getenv("TARNWICK_STRANGERS");
  int heard = 0;
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 5); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    SeededRandom dice(seed);
    // The frame loop stops once a game has been started, so what the seed before it started must
    // be forgotten.
    home.played.clear();
    home.open();
    home.settle();
    ASSERT_TRUE(home.press("page:online"));
    std::unique_ptr<::links::MessageStream> line;
    bool greeted = false;
    for (int frame = 0; frame < 300 && home.played.empty(); ++frame) {  // some of the messages start a battle
      // A message or a random press may have led away from the page.
      if (home.launcher->screen != "online") home.launcher->press("page:online");
      online.update(home.bench.clock.time * 20);  // fast, as the client waits three seconds before it reconnects
      home.frames();
      home.launcher->draw();
      if (auto came = door->accept()) {
        line = std::make_unique<::links::MessageStream>(std::move(came));
        greeted = false;
      }
      // Reads everything the client has sent, but answers only the first message of each
      // connection with a welcome.
      while (line && line->receive())
        if (!std::exchange(greeted, true)) line->send(table({{"op", "welcome"}, {"id", id}}));
      // Without a greeting or an open line there is nobody to send to in this frame.
      if (!greeted || !line->open()) continue;
      for (int left = dice.draw(1, 6); left; --left, ++heard) {
        // The copy is needed because spoiling changes a table in place, and the room is shared by
        // several messages. About two in three are spoiled, the rest go out intact.
        const Ref<Table> message(deepCopy(messages[dice.draw(0, int(std::size(messages)) - 1)]).table());
        if (dice.draw(0, 2)) tests::spoil(*message, dice);
        // About once in 900 messages, 60000 opening brackets go out as raw text instead, which
        // tests how the reader copes with very deep nesting.
        if (dice.draw(0, 900))
          line->send(message);
        else
          line->forward(std::string(60000, '['));
      }
      const auto& there = home.launcher->controls;
      // The id is copied into a string first, so it outlives whatever the press does to the list
      // it came from.
      if (!dice.draw(0, 5) && !there.empty()) home.launcher->press(std::string(there[size_t(dice.draw(0, int(there.size()) - 1))].id));
    }
    // Ends the connection, so that the next seed starts with a new one and a new greeting.
    online.client.close("quit");
  }
  // Without this the test would also pass if no message had ever been sent.
  EXPECT_GT(heard, 0);
  home.launcher = nullptr;  // before the window closes
}

}  // namespace launcher
