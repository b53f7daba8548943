// Clients and a real relay, over real sockets.
#include "link/relay.hpp"

#include <gtest/gtest.h>

#include "base/json.hpp"
#include "base/random.hpp"
#include "base/save_serializer.hpp"
#include "host/clock.hpp"
#include "link/gift_fetch.hpp"
#include "spoiled.hpp"
#include "tests_support.hpp"

namespace links {
namespace {

// Relay and clients run in one thread and move only when `until` updates them. The clock is made
// up, so waiting times of many seconds pass quickly, while the bytes go through real loopback
// sockets.
struct PeerFinder : testing::Test {
  TradeLedger trades;
  // Port 0 lets the system choose a free one, which relay.port() then tells the clients. The
  // ledger is declared before the relay, which works on it, and therefore also outlives it.
  Relay relay{*host::listen("127.0.0.1", 0), trades};
  double now = 0;
  // Held by pointer, so that the references which join returns stay valid when the vector grows.
  std::vector<std::unique_ptr<Client>> clients;

  Client& join(const char* name) {
    clients.push_back(std::make_unique<Client>());
    clients.back()->connect({.port = relay.port()}, name);
    until([&] { return clients.back()->state() == Client::State::Online; });
    return *clients.back();
  }
  // Gives up after 2000 rounds, which is 20 seconds on the made-up clock. The failure is recorded
  // here, so callers that ignore the result, like join, still fail the test. `met` may take
  // messages out of a link, as it is not called again once it was true.
  bool until(const std::function<bool()>& met) {
    for (int i = 0; i < 2000; ++i) {
      relay.update(now);
      for (auto& client : clients) client->update(now);
      if (met()) return true;
      now += 0.01;
      host::systemClock().sleep(0.0005);
    }
    ADD_FAILURE() << "never came";
    return false;
  }
};

TEST_F(PeerFinder, AGroupGathersAndStartsAMatch) {
  Client &ana = join("ANASTASIA"), &ben = join("BEN");
  // With `gather` those who enter are first put on the room's pending list, and the leader accepts
  // them and starts the match. Without it, as in the tests below, the match begins when the second
  // player enters.
  ana.ask(table({{"op", "make"}, {"wire", "battle_single"}, {"gather", true}}));
  ben.ask(table({{"op", "list"}, {"wire", "battle_single"}}));
  ASSERT_TRUE(until([&] { return ben.rooms && ben.rooms->get("rooms")[1].isTable(); }));
  // Names are cut to seven letters: ANASTASIA becomes ANASTAS.
  EXPECT_EQ(ben.rooms->get("rooms")[1]["name"], "ANASTAS");
  ben.ask(table({{"op", "enter"}, {"room", ben.rooms->get("rooms")[1]["leader"]}}));
  ASSERT_TRUE(until([&] { return ana.room && ana.room->get("pending")[1].isTable(); }));
  // Both requests go out without waiting in between. They travel on one connection and are handled
  // in order, so Ben is accepted before the start.
  ana.ask(table({{"op", "accept"}, {"id", ben.id()}, {"yes", true}}));
  ana.ask(table({{"op", "start"}}));
  ASSERT_TRUE(until([&] { return ana.link && ben.link; }));
  EXPECT_EQ(ana.link->seat(), 0);
  EXPECT_EQ(ben.link->seat(), 1);
  EXPECT_EQ(ana.link->seed(), ben.link->seed());
  // A link counts as ready after the hellos have been exchanged, so both sides have to send one
  // before either is waited for.
  ana.link->hello(table({{"name", "ANA"}}));
  ben.link->hello(table({{"name", "BEN"}}));
  ASSERT_TRUE(until([&] { return ana.link->isReady() && ben.link->isReady(); }));

  // Ben claims seat 0, but the relay's seating counts and the messages arrive with seat 1. Three
  // are sent so that some are still untaken when he quits.
  for (int i = 1; i <= 3; ++i) ben.link->send(table({{"type", "b_choice"}, {"turn", i}, {"seat", 0}}));
  Ref<Table> first;
  // take removes the message it returns, so it is kept in `first`. The next take of this type
  // gives turn 2.
  ASSERT_TRUE(until([&] { return first || (first = ana.link->take("b_choice")); }));
  EXPECT_EQ(first->get("turn"), 1);
  EXPECT_EQ(first->get("seat"), 1) << "nobody speaks for another seat";
  ben.close("quit");
  ASSERT_TRUE(until([&] { return !ana.link->isOpen(); }));
  EXPECT_EQ(ana.link->take("b_choice")->get("turn"), 2) << "what had come can still be taken";
}

TEST_F(PeerFinder, AKeeperGivesTicketsAway) {
  // The relay asks this function with the family's name. No value means that there is nothing for
  // that family, which reaches the client as a successful but empty offer and not as an error.
  relay.giftsFor = [](std::string_view family) { return family == "dunmere" ? Value(table({{"cards", list({7})}})) : Value(); };
  GiftFetch fetch;
  for (const auto& [family, edition] : {std::pair("dunmere", "torvane"), {"kestmar", "brakken"}}) {
    // Two layers: an empty optional means no answer yet, and the Result inside tells whether
    // fetching succeeded.
    std::optional<Result<Value>> offer;
    ASSERT_TRUE(until([&] {
      // `until` drives just the relay and the joined clients, so the fetch has to be updated here.
      // poll is repeated with the same arguments until it answers, and not called again after
      // that.
      fetch.update(now);
      return offer || (offer = fetch.poll({.port = relay.port()}, family, edition));
    }));
    ASSERT_TRUE(*offer);
    EXPECT_EQ((**offer)["cards"][1], edition == std::string_view("torvane") ? Value(7) : Value());
  }
}

TEST_F(PeerFinder, AnInvitationLeadsToAHiddenRoomAndWatchersSeeItFromTheStart) {
  Client &ana = join("ANA"), &ben = join("BEN"), &eve = join("EVE");
  ana.ask(table({{"op", "make"}, {"wire", "battle_single"}, {"gen", 2}, {"hidden", true}}));
  ASSERT_TRUE(until([&] { return bool(ana.room); }));
  // The invitation is longer than the code; its first Relay::CODE characters are enough to find
  // the hidden room.
  const Value code = ana.room->get("invite").text().substr(0, Relay::CODE);
  ben.ask(table({{"op", "look"}, {"room", code}}));
  ASSERT_TRUE(until([&] { return bool(ben.found); }));
  EXPECT_EQ(ben.found->get("gen"), 2);
  EXPECT_FALSE(ben.room) << "he only looked";
  ben.ask(table({{"op", "enter"}, {"room", code}}));
  ASSERT_TRUE(until([&] { return ana.link && ben.link; }));
  // The one who entered is not given the invitation, which the room's maker does see.
  EXPECT_TRUE(ben.room->get("invite").isNone());
  ana.link->send(table({{"type", "b_choice"}, {"turn", 1}}));
  // Waiting until Ben has this message makes sure that the relay has passed it on before Eve
  // comes. She can then get it only from what the relay has kept of the match.
  ASSERT_TRUE(until([&] { return bool(ben.link->take("b_choice")); }));
  eve.ask(table({{"op", "enter"}, {"room", ana.room->get("room")}, {"as", "spectator"}}));
  Ref<Table> seen;
  ASSERT_TRUE(until([&] { return eve.link && (seen || (seen = eve.link->take("b_choice"))); }));
  EXPECT_EQ(seen->get("seat"), 0);
  // Eve sends turn 9 before Ben sends turn 1. The first choice Ana takes must be Ben's.
  eve.link->send(table({{"type", "b_choice"}, {"turn", 9}}));
  ben.link->send(table({{"type", "b_choice"}, {"turn", 1}}));
  Ref<Table> heard;
  ASSERT_TRUE(until([&] { return heard || (heard = ana.link->take("b_choice")); }));
  EXPECT_EQ(heard->get("turn"), 1) << "who watches has no say";

  ben.close("quit");
  ASSERT_TRUE(until([&] { return !ana.link->isOpen(); }));
  Client& late = join("LATE");
  late.ask(table({{"op", "enter"}, {"room", ana.room->get("room")}, {"as", "spectator"}}));
  // Waiting for the closed end also means that the kept messages before it have been read, so both
  // can be taken at once. The second argument of take picks the seat.
  ASSERT_TRUE(until([&] { return late.link && !late.link->isOpen(); }));
  EXPECT_TRUE(late.link->take("b_choice", 0) && late.link->take("b_choice", 1)) << "she sees it all, also of whoever has left";
}

TEST_F(PeerFinder, WhoIsAskedInAHallGoesAlongOnlyWithWhomHeAnswers) {
  Client &ana = join("ANA"), &ben = join("BEN"), &eve = join("EVE");
  // Nobody makes a hall: entering it by name is enough, and the link for walking about is there
  // without a match being started.
  for (Client* client : {&ana, &ben, &eve}) client->ask(table({{"op", "enter"}, {"wire", "hall"}, {"room", "gb"}}));
  ASSERT_TRUE(until([&] { return eve.room && eve.room->get("players")[3].isTable(); }));
  ben.link->send(table({{"type", "at"}, {"x", 4}}));
  ASSERT_TRUE(until([&] { return bool(eve.link->take("at")); }));
  // Ana has asked nothing yet, so an answer to her is refused. Otherwise Eve could pull her into a
  // trade against her will.
  eve.ask(table({{"op", "answer"}, {"to", ana.id()}, {"what", "trade"}, {"yes", true}}));
  ASSERT_TRUE(until([&] { return eve.refusal == "busy"; }));
  ana.ask(table({{"op", "ask"}, {"to", ben.id()}, {"what", "trade"}}));
  // Ana calls herself busy while her own question is open. That must not spoil Ben's answer to it.
  ana.ask(table({{"op", "status"}, {"is", "busy"}}));  // waiting for the answer
  ASSERT_TRUE(until([&] { return bool(ben.invitation); }));
  ben.ask(table({{"op", "answer"}, {"to", ben.invitation->get("from")}, {"what", "trade"}, {"yes", true}}));
  // The two have moved from the hall to a room of their own, so their new link has two players. In
  // the hall Eve moves up, the second place becomes empty, and her link there stays usable.
  ASSERT_TRUE(until([&] { return ana.room->get("stage") == "battling" && ben.room->get("stage") == "battling"; }));
  EXPECT_EQ(ana.link->players().size(), 2u);
  ASSERT_TRUE(until([&] { return eve.room->get("players")[2].isNone(); }));
  EXPECT_TRUE(eve.link->isOpen());
}

TEST_F(PeerFinder, TwoWhoOpenTheSameInvitationMeetAndNeitherCanCutTheOthersLine) {
  const std::string invite(32, 'f');
  Client &ana = join("ANA"), &ben = join("BEN");
  // Both ask to make a room with the same invitation. Whoever comes second joins the first one's
  // room, so the match starts although neither sent an `enter`.
  for (Client* client : {&ana, &ben}) client->ask(table({{"op", "make"}, {"wire", "battle_single"}, {"invite", invite}}));
  ASSERT_TRUE(until([&] { return ana.link && ben.link; }));
  auto numbers = list();
  for (int i = 0; i < 6000; ++i) numbers->append(1e15);
  ana.ask(table({{"op", "say"}, {"m", numbers}}));  // a valid message, but too long after the relay has added the seat
  // The consequences fall on the sender: Ben loses his partner with the reason "peer_left", but
  // his own connection to the relay stays up.
  ASSERT_TRUE(until([&] { return !ben.link->isOpen(); }));
  EXPECT_EQ(ben.link->reason(), "peer_left");
  EXPECT_EQ(ben.state(), Client::State::Online);
  ben.ask(table({{"op", "leave"}}));
  ASSERT_TRUE(until([&] { return !ben.room; }));
}

TEST_F(PeerFinder, StrangersCannotHurtIt) {
  struct Case {
    const char* what;
    std::string bytes;
  };
  // A message on the line is its length in four bytes, lowest first, followed by the text. "[1]"
  // is sent as 3, 0, 0, 0 and then its three characters.
  auto frame = [](std::string text) {
    std::string size;
    for (int i = 0; i < 4; ++i) size += char(text.size() >> (8 * i));
    return size + text;
  };
  const std::string hello = frame(*Json::encode(table({{"op", "hello"}, {"v", Relay::GREETING}})));
  std::string flood = hello;
  for (int i = 0; i < 400; ++i) flood += frame(R"({"op":"ping"})");
  // The first case announces 2147483647 bytes and sends none of them, so the relay has to hang up
  // on the length alone. The flood begins with a proper hello, which shows that a greeted guest is
  // bounded as well.
  const Case cases[] = {{"a length beyond all bounds", "\xFF\xFF\xFF\x7F"},
                        {"no JSON", frame("GET / HTTP/1.1")},
                        {"a list", frame("[1]")},
                        {"nested too deep", frame(std::string(40, '[') + std::string(40, ']'))},
                        {"no hello", frame(R"({"op":"make","wire":"trade"})")},
                        {"an older program", frame(R"({"op":"hello","v":3})")},
                        {"too much at once", flood}};
  // A well-behaved guest who is there throughout. She must be the one guest left after the
  // strangers have been dropped.
  Client& ana = join("ANA");
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    // Connecting takes several rounds, in which the relay has to be updated to accept. After
    // success poll is not called again, because the stream has been moved out of its result.
    auto way = host::connect("127.0.0.1", relay.port());
    std::unique_ptr<host::Stream> line;
    ASSERT_TRUE(until([&] {
      auto found = line ? std::nullopt : way->poll();
      if (found) line = std::move(**found);
      return bool(line);
    }));
    // The socket may take only part of the bytes, so the rest is offered again. An error here
    // means that the line is already closed, which is the outcome wanted anyway. Inside this loop
    // `now` is the result of sending and hides the fixture's clock.
    for (size_t sent = 0; sent < c.bytes.size();) {
      auto now = line->send(std::string_view(c.bytes).substr(sent));
      if (!now) break;
      sent += *now;
    }
    // receive gives an error once the relay has closed the line. Until then it returns what has
    // come, possibly nothing.
    EXPECT_TRUE(until([&] { return !line->receive().has_value(); }));
  }
  EXPECT_EQ(relay.guests(), 1u);
  EXPECT_EQ(ana.state(), Client::State::Online);
}

TEST(Link, NobodySpeaksForAnotherSeat) {
  // A link without any relay, sitting on seat 0 among three players. receive is called directly
  // with the sender's seat.
  Link link({}, 0, {{.seat = 0}, {.seat = 1}, {.seat = 2}});
  struct Case {
    int sender;
    const char* message;
    int seat;  // seat in the received message; −1: it does not arrive
  };
  // The sender's seat replaces the claimed one, even where the claim is text. Messages from the
  // link's own seat 0 and from seat 7, which nobody holds, are dropped.
  const Case cases[] = {{1, R"({"type":"b_choice","seat":2})", 1},
                        {1, R"({"type":"game3_battle_setup","seat":0})", 1},
                        {2, R"({"type":"game3_battle_seat","seat":"3"})", 2},
                        {0, R"({"type":"b_choice"})", -1},
                        {7, R"({"type":"b_choice"})", -1}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.message);
    const Value message = *Json::decode(c.message);
    link.receive(c.sender, message);
    Ref<Table> came = link.take(message["type"].text());
    EXPECT_EQ(came ? came->get("seat").whole() : -1, c.seat);
  }
}

// The other end of a client's connection, which sends whatever the test wants.
struct Pretended {
  std::unique_ptr<host::Listener> door = *host::listen("127.0.0.1", 0);
  Client client;
  // Holds one connection at a time. Setting it to nullptr hangs up and lets `until` accept the
  // client's next attempt.
  std::unique_ptr<MessageStream> relay;
  double now = 0;

  Pretended() { client.connect({.port = door->port()}, "ANA"); }
  // Unlike the fixture's version this one records no failure, because one test expects that
  // nothing comes. It gives up after 5000 rounds, or 50 seconds on the made-up clock.
  bool until(const std::function<bool()>& met) {
    for (int i = 0; i < 5000 && !met(); ++i) {
      client.update(now += 0.01);
      if (relay) relay->update();
      if (auto stream = relay ? nullptr : door->accept()) relay = std::make_unique<MessageStream>(std::move(stream));
      host::systemClock().sleep(0.0002);
    }
    return met();
  }
};

TEST(Client, ARelayThatLiesOrFallsSilentIsLeft) {
  Pretended p;
  // These names refer to the parts of `p`. Assigning to `relay` or `now` in the test therefore
  // changes what `until` works with.
  auto& [door, client, relay, now] = p;
  auto until = [&](const std::function<bool()>& met) { return p.until(met); };
  ASSERT_TRUE(until([&] { return bool(relay); }));
  const std::string own(16, 'a'), other(16, 'b');
  relay->send(table({{"op", "welcome"}, {"id", own}}));
  // Seats and seed are far outside of what a match can have, and the client must still build a
  // link from them. The third id is a word instead of 16 letters like the others, and that player
  // is left out.
  auto players =
      list({table({{"id", own}, {"seat", 5}}), table({{"id", other}, {"seat", 1e300}}), table({{"id", "GARDENER"}, {"seat", 2}})});
  auto room = table({{"op", "room"}, {"room", "r"}, {"stage", "battling"}, {"match", "m"}, {"seed", -1e300}, {"players", players}});
  relay->send(room);
  ASSERT_TRUE(until([&] { return bool(client.link); }));
  // Keeps the old link alive after the client has replaced it, so that its closing can be checked.
  const std::shared_ptr<Link> first = client.link;
  EXPECT_EQ(first->players().size(), 2u) << "nobody is called like people on a map";
  room->set("match", "another");
  relay->send(room);
  ASSERT_TRUE(until([&] { return client.link != first; }));
  EXPECT_FALSE(first->isOpen()) << "nobody waits for a match that is over";
  // Of the three answers just "abort" is one, so a single trade is noted. They are sent before the
  // hall message, so they have been read by the time the room is gone.
  for (const Value& is : {Value(), Value("perhaps"), Value("abort")}) relay->send(table({{"op", "trade"}, {"id", is}, {"is", is}}));
  relay->send(table({{"op", "room"}, {"room", ""}, {"wire", "hall"}}));
  ASSERT_TRUE(until([&] { return !client.room; })) << "a hall where nobody can speak is none";
  EXPECT_EQ(client.trades.size(), 1u) << "what is no answer decides no trade";
  // A burst of refusals, each with a number as its reason, must be digested first. After it the
  // relay sends nothing more, and the client gives up within the 50 seconds of `until`.
  for (int i = 0; i < 5000; ++i) relay->send(table({{"op", "no"}, {"why", i}}));
  ASSERT_TRUE(until([&] { return client.state() == Client::State::Error; }));
  EXPECT_EQ(client.reason(), "silence");
}

// The client reconnects by itself: when a relay is just ending, when the socket has connected to itself, and when the relay crashes.
TEST(Client, ALineThatIsLostIsTriedAgain) {
  Pretended p;
  auto& [door, client, relay, now] = p;
  auto until = [&](const std::function<bool()>& met) { return p.until(met); };
  ASSERT_TRUE(until([&] { return bool(relay); }));
  // Hangs up before the client was welcomed. The next condition can only come true on a new
  // connection, where the client introduces itself again.
  relay = nullptr;
  Ref<Table> hello;
  ASSERT_TRUE(until([&] { return hello || (relay && (hello = relay->receive())); }));
  // A hello is what a client says, so receiving one means that it hears itself. It has to drop the
  // line and go on trying, and not take this for a welcome.
  relay->send(table({{"op", "hello"}, {"v", Relay::GREETING}}));
  ASSERT_TRUE(until([&] { return !relay->receive() && !relay->open(); }));
  EXPECT_EQ(client.state(), Client::State::Connecting);
  // The second round begins with waiting for a new connection, which proves that the client came
  // back by itself from the error at the end of the first.
  for (int i = 0; i < 2; ++i) {
    relay = nullptr;
    ASSERT_TRUE(until([&] { return bool(relay); }));
    relay->send(table({{"op", "welcome"}, {"id", "a"}}));
    ASSERT_TRUE(until([&] { return client.state() == Client::State::Online; })) << i;
    relay->close("cut");
    ASSERT_TRUE(until([&] { return client.state() == Client::State::Error; }));
  }
  // After a close by its own side the client must not try again. The ten seconds added here and
  // the 50 of `until` leave ample time for an attempt that would be wrong.
  client.close("quit");
  relay = nullptr;
  now += 10;
  EXPECT_FALSE(until([&] { return bool(relay); })) << "nobody wants it any more";
}

TEST(Client, WhateverARelaySaysIsRead) {
  auto door = *host::listen("127.0.0.1", 0);
  const std::string own(16, 'a');
  const Value player = table({{"id", own}, {"seat", 0}, {"name", "ANA"}}),
              other = table({{"id", std::string(16, 'b')}, {"seat", 1}, {"name", "BEN"}});
  const Value said = table({{"op", "say"}, {"seat", 1}, {"m", table({{"type", "at"}, {"x", 3}, {"y", 4}, {"facing", "up"}})}});
  const Value room =
      table({{"op", "room"}, {"room", "r"}, {"wire", "hall"}, {"match", "m"}, {"seed", 5}, {"players", list({player, other})}});
  // One sound example of each kind of message. They serve as templates and are copied deeply
  // before being spoiled, so that the damage does not pile up from round to round.
  const Value messages[] = {room, said, table({{"op", "list"}, {"rooms", list({room})}}), table({{"op", "found"}, {"room", room}}),
                            table({{"op", "trade"}, {"id", "m1"}, {"is", "open"}})};
  Client client;
  client.connect({.port = door->port()}, "ANA");
  std::unique_ptr<MessageStream> relay;
  SeededRandom dice(11);
  double now = 0;
  int heard = 0;
  for (int i = 0; i < 4000; ++i) {
    client.update(now += 0.01);
    heard += client.state() == Client::State::Online;
    if (relay && !relay->open()) relay = nullptr;
    if (client.link) {
      // Uses the link in whatever state the last messages have left it, and keeps its received
      // messages from piling up.
      client.link->take("at");
      client.link->send(table({{"type", "at"}}));
    }
    if (auto stream = relay ? nullptr : door->accept()) {
      relay = std::make_unique<MessageStream>(std::move(stream));
      // The welcome is sent undamaged, since without it the client would not get online and the
      // rest would hardly be tested.
      relay->send(table({{"op", "welcome"}, {"id", own}}));
    }
    if (!relay) {
      host::systemClock().sleep(0.0002);
      continue;
    }
    // Empties what the client has sent, so that its messages do not pile up unread.
    while (relay->receive()) {
    }
    const Value message = deepCopy(messages[dice.draw(0, int(std::size(messages)) - 1)]);
    // The draw includes both ends, so about three of four messages are spoiled. The others arrive
    // whole and bring the client back into a room with a link.
    if (dice.draw(0, 3)) tests::spoil(*message.table(), dice);
    relay->send(message.table());
    ASSERT_NE(client.state(), Client::State::Offline);
    // Does not wait for the client's own next attempt but connects again at once, and drops the
    // old stream so that the new one is accepted.
    if (client.state() == Client::State::Error) {
      client.connect({.port = door->port()}, "ANA");
      relay = nullptr;
    }
  }
  // Guards the test itself: were the client online in fewer rounds, most of the damaged messages
  // would have reached nobody.
  EXPECT_GT(heard, 1000);
}

// Eight players send random requests, and lose their connections.
TEST_F(PeerFinder, NoOrderOfRequestsUpsetsIt) {
  SeededRandom dice(7);
  for (int i = 0; i < 8; ++i) join(("P" + std::to_string(i)).c_str());
  auto any = [&](std::initializer_list<const char*> words) { return std::string(*(words.begin() + dice.draw(0, int(words.size()) - 1))); };
  int matches = 0;
  for (int i = 0; i < 6000; ++i) {
    auto& client = clients[size_t(dice.draw(0, 7))];
    const Client &other = *clients[size_t(dice.draw(0, 7))], &third = *clients[size_t(dice.draw(0, 7))];
    // Happens in about one of 401 rounds, so roughly 15 times in 6000. The client then returns
    // under a new name, while others may still name it in their requests.
    if (dice.draw(0, 400) == 0) {
      client->close("quit");
      client->connect({.port = relay.port()}, "AGAIN");
    }
    // All fields are filled in whatever the request is, so many do not fit their `op`. "enter" is
    // listed three times to bring players together more often.
    auto request =
        table({{"op", any({"make", "enter", "enter", "enter", "accept", "start", "leave", "ask", "answer", "say", "list", "status"})}});
    request->set("wire", any({"trade", "battle_multi", "record_corner", "chat", "hall", "hall", "nonsense"}));
    // In two of three cases the room is named by another player's id, which finds a room that this
    // player leads. Otherwise it is a third player's current room, or the hall "gb" if there is
    // none.
    request->set("room", dice.draw(0, 2) ? Value(other.id()) : third.room ? third.room->get("room") : Value("gb"));
    request->set("to", other.id());
    request->set("id", other.id());
    request->set("what", any({"trade", "chat", ""}));
    request->set("yes", dice.draw(0, 2) > 0);
    request->set("gather", dice.draw(0, 1) > 0);
    if (dice.draw(0, 5) == 0) request->set("as", "spectator");
    client->ask(request);
    now += 0.01;
    relay.update(now);
    for (auto& each : clients) each->update(now);
    // Counts rounds, not matches. The bound below makes sure that the random requests do lead to
    // matches and are not simply refused.
    matches += client->room && client->room->get("stage") == "battling";
  }
  EXPECT_GT(matches, 100);
  for (auto& client : clients) client->close("quit");
  clients.clear();
  // With the clients gone only the relay is updated. `until` fails the test if a guest remains, so
  // its result needs no check.
  until([&] { return relay.guests() == 0; });
}

TEST_F(PeerFinder, NobodyFillsTheLedgerAlone) {
  Client &ana = join("ANA"), &ben = join("BEN");
  ana.ask(table({{"op", "make"}, {"wire", "trade"}}));
  ASSERT_TRUE(until([&] { return bool(ana.room); }));
  ben.ask(table({{"op", "enter"}, {"room", ana.room->get("room")}}));
  ASSERT_TRUE(until([&] { return bool(ana.link); }));
  const std::string match(ana.room->get("match").text()), key(32, 'a');
  // Offers a trade of this match and waits for some answer. The assertion inside leaves just the
  // lambda, not the test.
  auto ask = [&](int number) {
    ana.ask(table({{"op", "trade"}, {"id", match + std::to_string(number)}, {"key", key}, {"digest", "01234567"}}));
    ASSERT_TRUE(until([&] { return ana.trades.contains(match + std::to_string(number)); }));
  };
  // All 20 offers are answered, but in this short time just the first gets into the ledger. Five
  // seconds later there is room for another one. Without this limit a single player could push out
  // other people's trades.
  for (int i = 0; i < 20; ++i) ask(i);
  EXPECT_TRUE(trades.knows(match + "0"));
  EXPECT_FALSE(trades.knows(match + "1"));
  now += 5;
  ask(20);
  EXPECT_TRUE(trades.knows(match + "20"));
}

// If the rooms' names are too long for one message, no connection may be lost, and rooms with short names must stay visible.
TEST_F(PeerFinder, LongNamesHideNobodyElse) {
  auto many = [](int letters) {
    std::string name;
    for (int i = 0; i < letters; ++i) name += "\U0001F3B2";
    return name;
  };
  // The letter takes four bytes in UTF-8. One guest sends 7 + 64 + 30 of them, or 404 bytes, so
  // 130 guests bring 52520 bytes of names.
  for (int i = 0; i < 130; ++i)
    join(many(7).c_str()).ask(table({{"op", "make"}, {"wire", "trade"}, {"gen", 1}, {"cart", many(64)}, {"title", many(30)}}));
  join("ANA").ask(table({{"op", "make"}, {"wire", "trade"}, {"gen", 1}}));
  Client& ben = join("BEN");
  auto sees = [&] {
    for (int i = 1; ben.rooms && ben.rooms->get("rooms")[i].isTable(); ++i)
      if (ben.rooms->get("rooms")[i]["name"] == "ANA") return true;
    return false;
  };
  now += 1;
  ben.ask(table({{"op", "list"}, {"wire", "any"}}));
  // Also stops when Ben has lost his connection, so that the next line can report the reason
  // instead of a mere timeout.
  EXPECT_TRUE(until([&] { return sees() || ben.state() != Client::State::Online; }));
  ASSERT_EQ(ben.state(), Client::State::Online) << ben.reason();
  // Of 131 rooms more than 100 must be listed, so leaving out nearly all the long names would not
  // do either.
  EXPECT_GT(ben.rooms->get("rooms").table()->length(), 100u);
}

// Connections without a network.
struct Wire {
  // Bytes that the relay has yet to read from this guest. `waiting` is the size of what it last
  // tried to send to a deaf one.
  std::string says;
  size_t waiting = 0;
  bool deaf = false, gone = false;
};
struct End final : host::Stream {
  explicit End(Wire& wire) : wire(wire) {}
  // A deaf guest takes 0 bytes without an error. The relay keeps them and offers them again
  // together with newer ones, so `waiting` shows how much has piled up.
  Result<size_t> send(std::string_view bytes) override { return wire.deaf ? (wire.waiting = bytes.size(), 0) : bytes.size(); }
  Result<std::string> receive(size_t, double) override {
    // Hands over everything at once and leaves the text empty. An empty result means that nothing
    // new has come; only `gone` is an error.
    return wire.gone ? fail("gone") : Result<std::string>(std::exchange(wire.says, ""));
  }
  bool open() const override { return !wire.gone; }
  // A reference, because the test goes on writing to the wire while the relay owns the stream. The
  // wires must therefore be declared before the relay.
  Wire& wire;
};
struct Door final : host::Listener {
  explicit Door(std::deque<Wire*> come) : come(std::move(come)) {}
  std::unique_ptr<host::Stream> accept() override {
    if (come.empty()) return nullptr;
    Wire* next = come.front();
    come.pop_front();
    return std::make_unique<End>(*next);
  }
  int port() const override { return 0; }
  std::deque<Wire*> come;
};

// Adds to what is already there, so a guest can say several things before the relay's next update.
static void say(Wire& wire, const Ref<Table>& message) {
  const std::string text = *Json::encode(message);
  for (int i = 0; i < 4; ++i) wire.says += char(text.size() >> (8 * i));
  wire.says += text;
}

TEST(Relay, WhoSaysNothingKeepsNobodyOut) {
  std::deque<Wire> silent(Relay::MAX_GUESTS);
  Wire ana{.deaf = true};
  std::deque<Wire*> come;
  for (Wire& wire : silent) come.push_back(&wire);
  // Ana comes last, when the silent ones have already taken all places. Within a single update one
  // of them has to give way; being deaf, she shows in `waiting` that the relay has answered her.
  come.push_back(&ana);
  TradeLedger trades;
  Relay relay(std::make_unique<Door>(std::move(come)), trades);
  say(ana, table({{"op", "hello"}, {"v", Relay::GREETING}, {"name", "ANA"}}));
  relay.update(1);
  EXPECT_EQ(relay.guests(), Relay::MAX_GUESTS);
  EXPECT_GT(ana.waiting, 0u) << "she is welcome";
}

// A guest that does not read is disconnected while it is told that another one has left. Its seat must be freed too.
TEST(Relay, WhoDoesNotListenLeavesNoSeatBehind) {
  Wire ana{.deaf = true}, ben, eve;
  TradeLedger trades;
  Relay relay(std::make_unique<Door>(std::deque{&ana, &ben, &eve}), trades);
  double now = 0;
  auto talk = [&](size_t letters) { say(ben, table({{"op", "say"}, {"m", std::string(letters, 'x')}})); };
  // Ana and Eve ping in each step, so that they do not count as silent while the clock moves on by
  // a second. Ben's own talk does this for him.
  auto step = [&] {
    say(ana, table({{"op", "ping"}}));
    say(eve, table({{"op", "ping"}}));
    relay.update(++now);
  };
  for (Wire* wire : {&ana, &ben, &eve}) say(*wire, table({{"op", "hello"}, {"v", Relay::GREETING}, {"name", "X"}}));
  const std::string invite(32, 'f');
  say(ana, table({{"op", "make"}, {"wire", "record_corner"}, {"invite", invite}}));
  say(ben, table({{"op", "enter"}, {"room", invite}}));
  step();

  // 2 << 20 is 2097152 bytes, the unread amount that the test brings Ana close to without crossing
  // it.
  constexpr size_t UNREAD = 2 << 20, LEFT = 60;  // `LEFT`: less than the message about a player who leaves
  while (ana.waiting + 100000 < UNREAD) {
    talk(50000);
    step();
  }
  // Measures what one message costs beyond its letters. The last one has to be sized exactly, and
  // this keeps the test independent of how the relay wraps it.
  const size_t before = ana.waiting;
  talk(0);
  step();
  const size_t frame = ana.waiting - before;  // including a pong
  // Stops early enough that the amount computed next cannot fall below zero, which would wrap
  // around in size_t.
  while (ana.waiting + 2 * frame + 50000 < UNREAD) {
    talk(40000);
    step();
  }
  // Letters and wrapping together bring Ana to 60 bytes below the limit. The news that Ben has
  // left is longer than that and pushes her over.
  talk(UNREAD - ana.waiting - frame - LEFT);
  step();
  ASSERT_GT(ana.waiting, UNREAD - 2 * LEFT);
  ASSERT_EQ(relay.guests(), 3u);
  ben.gone = true;
  relay.update(++now);
  // Eve asks for the rooms after both have gone, so the relay has to walk through what they left
  // behind. She must be the only guest at the end.
  say(eve, table({{"op", "list"}, {"wire", "record_corner"}}));
  for (int i = 0; i < 3; ++i) relay.update(++now);
  EXPECT_EQ(relay.guests(), 1u);
}

TEST_F(PeerFinder, ATradeIsTheSameForBothSidesWhateverHappens) {
  const std::string a(32, 'a'), b(32, 'b'), other(32, 'c');
  // The last argument is the time in seconds. The first offer stays open, and the second one with
  // the same digest settles the trade for both keys. A third key learns nothing about it.
  EXPECT_EQ(trades.offer("m1", a, "01234567", 0), "open");
  EXPECT_EQ(trades.offer("m1", b, "01234567", 1), "commit");
  EXPECT_EQ(trades.ask("m1", a, 900), "commit") << "the line was cut before the answer";
  EXPECT_EQ(trades.ask("m1", other, 900), "unknown");
  EXPECT_EQ(trades.offer("m1", other, "01234567", 900), "unknown");
  trades.offer("m2", a, "01234567", 0);
  EXPECT_EQ(trades.offer("m2", b, "89abcdef", 0), "abort");
  trades.offer("m3", a, "01234567", 0);
  // After 31 seconds the open offer has lapsed. Committing now would contradict what the first
  // side may already have been told.
  EXPECT_EQ(trades.offer("m3", b, "01234567", 31), "abort") << "the first one was told so";
  EXPECT_EQ(trades.ask("m3", a, 31), "abort");

  // A side that was cut off before its offer has traded nothing, and the other side must get the same answer.
  const std::string unheard = trades.name() + "m4";
  EXPECT_EQ(trades.ask(unheard, a, 40), "abort");
  EXPECT_EQ(trades.offer(unheard, b, "01234567", 41), "abort");
  // Here the second side asks without having offered. That settles the trade as aborted, for the
  // first side too, although its offer was just one second old.
  trades.offer("m5", a, "01234567", 50);
  EXPECT_EQ(trades.ask("m5", b, 51), "abort");
  EXPECT_EQ(trades.ask("m5", a, 51), "abort");
  EXPECT_EQ(trades.ask("m6", a, 51), "unknown") << "another relay may know it";
}

// After forgetting a trade, the ledger must not claim that it never happened.
TEST(TradeLedger, OwnsUpToWhatItHasForgotten) {
  tests::MemoryFs disk;
  int64_t wall = 0;
  const std::string a(32, 'a'), b(32, 'b');
  std::string name;
  // Each round opens a new ledger on the same disk, so what it knows comes from the file. On day 0
  // the unheard id "2" is denied, on day 20 the trade "1" is still there, and on day 40 it is
  // forgotten, which must give "unknown" and not "abort".
  for (const auto& [days, is] : {std::pair(0, "abort"), {20, "commit"}, {40, "unknown"}}) {
    wall = int64_t(days) * 24 * 60 * 60;
    TradeLedger trades(disk, "127.0.0.1", 1, [&] { return wall; });
    // The first ledger's name is kept, because the id asked for later was made with it.
    if (!days) name = trades.name();
    if (!days) {
      trades.offer(name + "1", a, "01234567", 0);
      trades.offer(name + "1", b, "01234567", 0);
    }
    EXPECT_EQ(trades.ask(name + (days ? "1" : "2"), a, 0), is) << days;
  }
}

// A player who trades at several relays of one machine has traded at each, whichever wrote last.
TEST(TradeLedger, IsNotWrittenOverByANeighbour) {
  tests::MemoryFs disk;
  const std::string a(32, 'a'), b(32, 'b');
  const auto sides = list({list({a, "01234567"}), list({b, "01234567"})});
  const auto old = table({{"id", "cafe00001"}, {"is", "commit"}, {"at", 0}, {"sides", sides}});
  // One file written under a single name before the ledgers divide it among themselves. All three
  // must take over its trade.
  disk.files["relay/trades.tdat"] = *SaveSerializer::encode(table({{"name", "cafe0000"}, {"trades", list({old})}}));  // of them both
  auto open = [&](std::string_view address, int port) { return TradeLedger(disk, address, port, [] { return int64_t(0); }); };
  std::array<std::string, 3> ids;
  {
    // The three are open at the same time on one disk and differ in port or address. They end with
    // this block, so the ones below can rely only on what was written.
    TradeLedger ledgers[] = {open("127.0.0.1", 1), open("127.0.0.1", 2), open("10.0.0.5", 1)};
    for (size_t i : {0, 1, 2}) {
      ids[i] = ledgers[i].name() + "1";
      for (const std::string& key : {a, b}) ledgers[i].offer(ids[i], key, "01234567", 0);
    }
  }
  TradeLedger ledgers[] = {open("0.0.0.0", 1), open("127.0.0.1", 2), open("10.0.0.5", 1)};
  for (size_t i : {0, 1, 2}) {
    EXPECT_EQ(ledgers[i].ask(ids[i], a, 0), "commit") << i;
    // A neighbour's trade is "unknown" and not "abort", because its id carries another name and
    // this ledger cannot say that it did not happen.
    EXPECT_EQ(ledgers[i].ask(ids[(i + 1) % 3], a, 0), "unknown") << i;
    EXPECT_EQ(ledgers[i].ask("cafe00001", a, 0), "commit") << i;
    EXPECT_EQ(ledgers[i].ask("cafe00002", a, 0), "unknown") << "it may have been written over";
  }
  EXPECT_EQ(open("10.0.0.7", 1).ask(ids[2], a, 0), "commit") << "it has moved";
}

}  // namespace
}  // namespace links
