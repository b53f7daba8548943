// Machines play the same linked battle of generation 3 over slow connections, and must have the same state after every turn.
#include "link/link_battle.hpp"

#include "base/json.hpp"
#include "gen3/battle/random_player.hpp"

namespace links {
namespace {

// Delivers each player's messages in order, but after random delays.
struct Wires {
  std::vector<std::shared_ptr<Link>> ends;  // the last one can be a spectator's
  // One queue for each receiver, with the sender's seat and the message as JSON text. Machines
  // therefore share no tables, and a test can change a message on its way.
  std::vector<std::deque<std::pair<int, std::string>>> under;
  base::SeededRandom luck{7};

  Wires(int players, int watchers, uint32_t seed) : under(size_t(players + watchers)) {
    std::vector<Link::Player> people;
    for (int seat = 0; seat < players; ++seat) people.push_back({.seat = seat, .id = std::to_string(seat)});
    for (int seat = 0; seat < players + watchers; ++seat)
      ends.push_back(std::make_shared<Link>(
          [this, seat](const Ref<Table>& message) {
            for (size_t other = 0; other < ends.size(); ++other)
              if (int(other) != seat) under[other].emplace_back(seat, *Json::encode(message));
          },
          seat < players ? seat : -1, people, seed));
    // Said only after all ends exist, since a message goes just to those already in the list.
    for (int seat = 0; seat < players; ++seat) ends[size_t(seat)]->hello(table({{"gen", 3}}));
  }
  void deliver() {
    // Each end gets up to three messages per call, or none, taken from the front so that their
    // order stays.
    for (size_t end = 0; end < ends.size(); ++end)
      for (int left = luck.draw(0, 3); left && !under[end].empty(); --left) {
        // Taken off the queue before it is received, because receiving can send replies and so
        // change the queues.
        const auto [seat, text] = std::move(under[end].front());
        under[end].pop_front();
        ends[end]->receive(seat, *Json::decode(text));
      }
  }
};

// One player's game with a battle and a link battle of its own, played by random choices. It is
// used for many battles, and each one gives it a new link and party.
struct Machine {
  explicit Machine(uint64_t seed) : dice(seed) {
    fixture.game->battle = &battle;
    // The link is asked for through a callback, so a test can put in a new one without building
    // the link battle again.
    lb.emplace(*fixture.game, LB::Callbacks{.link = [this] { return link; },
                                            .startBattle =
                                                [this](const Value& foe, gen3::BattleRequest request) {
                                                  return startArenaBattle(*fixture.game, foe, std::move(request));
                                                }});
    // Keeps the text behind the hashes, which apart() prints to show what differs.
    lb->keepsRaw = true;
    for (const auto& [species, name] : *fixture.kivvet.tables.names)
      if (fixture.kivvet.stats(species.whole()).isTable() && species.whole() != 410) kinds.push_back(species.whole());
  }

  // The seed alone decides the party: two to six creatures with random species, levels, moves and
  // items. It has its own generator, so the choices made in battle don't change it.
  void takeParty(uint64_t seed) {
    base::SeededRandom luck(seed);
    auto party = list();
    for (int left = luck.draw(2, 6); left; --left) {
      auto moves = list(), pp = list();
      // Draws until four numbers belong to known moves. The same move can come twice.
      while (moves->length() < 4)
        if (const int move = luck.draw(1, 354); fixture.moves.find(move)) {
          moves->append(move);
          pp->append(fixture.kivvet.movePp(move));
        }
      const Ref<gen3::Creature> dez = gen3::Creature::from(table({{"species", kinds[size_t(luck.draw(0, int(kinds.size()) - 1))]},
                                                                  {"level", luck.draw(20, 90)},
                                                                  {"personality", luck.draw(0, 1 << 30)},
                                                                  {"item", luck.draw(0, 1) ? luck.draw(133, 225) : 0},
                                                                  {"moves", moves},
                                                                  {"pp", pp},
                                                                  {"maxPp", base::deepCopy(Value(pp))}}),
                                                           &fixture.kivvet);
      // An item number that the game has no data for becomes 0, no item.
      if (!fixture.items.info(int(dez->heldItem))) dez->heldItem = 0;
      party->append(dez);
    }
    fixture.game->session->party = party;
    // Seed 31, for example, gives the name P31 and the trainer id 31, so the players of one battle
    // can be told apart in the logs.
    fixture.game->session->name = "P" + std::to_string(seed % 100);
    fixture.game->session->trainerId = int(seed);
  }
  // The link battle goes first, so that what has arrived reaches the battle in the same step.
  void step() {
    lb->update();
    battle.update(1 / 60.0);
  }

  tests::HeadlessBattle fixture;
  // Must stand above the player, which is built with it. Tests assign a new generator here to
  // change the player's choices.
  base::SeededRandom dice;
  tests::RandomPlayer player{dice};
  gen3::Presentation faces = fixture.quiet.faces();
  gen3::Battle battle{
      *fixture.game,
      fixture.env,
      {player, faces.anim, faces.events, faces.intro, faces.switches, faces.catching, faces.exp, faces.evolution, faces.backdrop}};
  std::shared_ptr<Link> link;
  std::optional<LB> lb;
  std::vector<int> kinds;
  // The word with which the battle ended. It stays empty as long as the battle goes on, so tests
  // clear it before they start and wait for it to fill.
  std::string heard;
};

// Describes the first difference.
std::string apart(const LB& one, const LB& other) {
  for (const auto& [turn, hash] : one.history) {
    const auto at = other.history.find(turn);
    // A turn that the other one has no hash for is no difference, as with a spectator who came
    // late.
    if (at == other.history.end()) continue;
    for (size_t part = 0; part < hash.parts.size(); ++part)
      if (hash.parts[part] != at->second.parts[part])
        return "turn " + std::to_string(turn) + " " + std::string(gen3::BattleHash::PARTS[part]) + "\n" +
               (part < 4 ? hash.raw[part] + "\n" + at->second.raw[part] : hash.parts[part] + " " + at->second.parts[part]);
  }
  return {};
}

struct LinkBattles : testing::Test {
  // Five machines are enough for four players and a spectator. All tests of the suite share them,
  // so a battle left unfinished has to be reset before the next test.
  static void SetUpTestSuite() {
    for (uint64_t seed = 0; seed < 5; ++seed) machines.push_back(std::make_unique<Machine>(seed + 1));
  }
  static void TearDownTestSuite() { machines.clear(); }
  static std::vector<std::unique_ptr<Machine>> machines;

  // Plays one battle to its end and compares all machines. In watched battles the last machine is
  // the spectator.
  void fight(int mode, uint64_t seed, bool watched) {
    SCOPED_TRACE("mode " + std::to_string(mode) + ", seed " + std::to_string(seed));
    const int players = mode == LB::MULTI ? 4 : 2;
    Wires wires(players, watched, uint32_t(seed));
    std::vector<Machine*> all;
    for (int seat = 0; seat < players + watched; ++seat) {
      Machine& m = *machines[size_t(seat)];
      all.push_back(&m);
      m.link = wires.ends[size_t(seat)];
      m.heard.clear();
      auto told = [&m](std::string_view word) { m.heard = word; };
      // The spectator's seat comes right after the players'. It gets its link here but starts
      // later, inside the loop.
      if (seat == players) continue;
      // Seed 3 gives the seats the parties 30 to 33, so no two of them are alike.
      m.takeParty(seed * 10 + uint64_t(seat));
      m.lb->startArena({.mode = mode}, told);
    }
    // The spectator counts too, so a watched battle goes on until it has also seen the end.
    auto over = [&] { return std::ranges::all_of(all, [](Machine* m) { return !m->heard.empty(); }); };
    int steps = 0;
    for (; steps < 40000 && !over(); ++steps) {
      wires.deliver();
      if (steps == 60 && watched)  // the spectator joins late
        all.back()->lb->startSpectator({.mode = mode}, [m = all.back()](std::string_view word) { m->heard = word; });
      // A machine sits out one step in five on average, which drives them out of pace.
      for (Machine* m : all)
        if (wires.luck.draw(0, 4)) m->step();
      late += all.back()->lb->isSpectatorBehind();
    }
    for (Machine* m : all) {
      // Every machine is compared with the first, over the turns that both have.
      EXPECT_EQ(apart(*all[0]->lb, *m->lb), "");
      EXPECT_EQ(m->lb->endReason, "") << (m->lb->log.empty() ? "" : m->lb->log.back());
      EXPECT_FALSE(m->heard.empty()) << "phase " << int(m->battle.phase()) << " state " << int(m->lb->state) << " turn " << m->lb->turn();
      EXPECT_EQ(std::ranges::count_if(m->lb->log, [](const std::string& line) { return line.find("mismatch") != line.npos; }), 0);
    }
    turns += int(all[0]->lb->history.size());
    const std::string first = all[0]->heard, second = all[1]->heard;
    // Seats 0 and 1 are on opposite sides: one's win is the other's loss, and a draw is the same
    // for both.
    EXPECT_EQ(second, first == "win" ? "lose" : first == "lose" ? "win" : first);
    EXPECT_TRUE(!watched || (all.back()->heard == "ended" && all.back()->lb->outcome == all[0]->lb->outcome));
    ++results[first];
  }
  int turns = 0, late = 0;
  std::map<std::string, int> results;
};
std::vector<std::unique_ptr<Machine>> LinkBattles::machines;

TEST_F(LinkBattles, AllMachinesComeToTheSame) {
  const char* many = std::getenv("TARNWICK_BATTLES");
  // Twelve seeds in three modes make 36 battles, and the odd seeds have a spectator. The
  // environment variable asks for more.
  const uint64_t last = many ? std::strtoull(many, nullptr, 10) : 12;
  for (int mode : {LB::SINGLE, LB::DOUBLE, LB::MULTI})
    for (uint64_t seed = 1; seed <= last && !HasFailure(); ++seed) fight(mode, seed, seed % 2);
  // Guards against battles that agree because hardly anything happened. With 12 seeds there must
  // be more than 72 turns, and more than 24 of the 36 battles must end in a win or a loss.
  EXPECT_GT(turns, int(last) * 6);
  EXPECT_GT(results["win"] + results["lose"], int(last) * 2);
  EXPECT_GT(late, 0) << "who came later never had anything to catch up with";
}

// After the second player has fallen silent, a malformed message from its seat must end the battle for the first one, as a draw.
TEST_F(LinkBattles, AStrangersWordsEndIt) {
  struct Case {
    const char *message, *component;
  };
  // Among them are one slot chosen twice, a slot beyond the party, a turn far ahead, fields of the
  // wrong type, a number too large for an integer and a wrong hash. The second text is the
  // component that the log must name.
  const Case cases[] = {
      {R"({"type":"game3_battle_action","turn":1,"kind":"list","actions":[{"slot":1},{"slot":1}]})", "action"},
      {R"({"type":"game3_battle_action","turn":1,"kind":"item","itemId":13})", "action"},
      {R"({"type":"game3_battle_action","turn":1,"kind":{}, "slot":{}, "actions":7})", "action"},
      {R"({"type":"game3_battle_action","turn":1,"kind":"switch","slot":9})", "switch"},
      {R"({"type":"game3_battle_action","turn":1,"kind":"switch","slot":1})", "switch"},
      {R"({"type":"game3_battle_action","turn":40,"slot":1})", "action"},
      {R"({"type":"game3_battle_outcome","outcome":1e300})", "action"},
      {R"({"type":"game3_battle_hash","turn":1,"value":"deadbeef"})", "action"},
  };
  Machine &one = *machines[0], &other = *machines[1];
  for (const Case& c : cases) {
    SCOPED_TRACE(c.message);
    Wires wires(2, 0, 5);
    for (size_t seat : {0, 1}) {
      machines[seat]->link = wires.ends[seat];
      machines[seat]->heard.clear();
      machines[seat]->takeParty(40 + seat);
      machines[seat]->lb->startArena({}, [m = machines[seat].get()](std::string_view word) { m->heard = word; });
    }
    for (int i = 0; i < 200 && one.lb->turn() < 1; ++i) {
      wires.deliver();
      one.step();
      // Once its battle has begun, the other machine is no longer updated. It therefore sends no
      // choice of its own that could come before the message below.
      if (!other.battle.isActive()) other.lb->update();
    }
    ASSERT_EQ(one.lb->turn(), 1);
    // Cleared, so that the first line afterwards is the one about the message.
    one.lb->log.clear();
    // Goes straight into the first player's end as if seat 1 had sent it, past the queues and
    // their delays.
    wires.ends[0]->receive(1, *Json::decode(c.message));
    for (int i = 0; i < 20; ++i) one.step();
    EXPECT_EQ(one.heard, "draw");
    EXPECT_EQ(one.lb->endReason, "desync");
    EXPECT_NE(one.lb->log.front().find("component=" + std::string(c.component)), std::string::npos) << one.lb->log.front();
    for (int i = 0; i < 400 && other.heard.empty(); ++i) {
      wires.deliver();
      other.step();
    }
    EXPECT_FALSE(other.heard.empty()) << "the other one hears of it";
  }
}

// Messages are changed, repeated or lost at random. The other players must always get a result.
TEST_F(LinkBattles, NobodyHangsOnWhatAStrangerSends) {
  const char* many = std::getenv("TARNWICK_BATTLES");
  // Holds nothing, numbers out of range, words where numbers belong and tables where single values
  // belong.
  const Value strange[] = {{}, 0, -1, 7, 2147483647, -2147483648.0, 1e300, "switch", "run", "", true, table(), list({-1, 1e300})};
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 9); ++seed) {
    // Seed 1 plays doubles, 2 multi and 3 singles, so nine seeds play each mode three times.
    const int mode = std::array{LB::SINGLE, LB::DOUBLE, LB::MULTI}[seed % 3], players = mode == LB::MULTI ? 4 : 2;
    SCOPED_TRACE("mode " + std::to_string(mode) + ", seed " + std::to_string(seed));
    Wires wires(players, 0, uint32_t(seed));
    base::SeededRandom dice(seed);
    for (int seat = 0; seat < players; ++seat) {
      Machine& m = *machines[size_t(seat)];
      m.link = wires.ends[size_t(seat)];
      m.heard.clear();
      m.takeParty(seed * 10 + uint64_t(seat));
      m.lb->startArena({.mode = mode}, [&m](std::string_view word) { m.heard = word; });
    }
    // Replaces one random value in a message. It enters a nested table four times out of five and
    // otherwise replaces the table itself. An entry named type is never changed; if it is drawn,
    // the message stays as it was.
    auto spoil = [&](std::pair<int, std::string>& sent) {
      const Value message = *Json::decode(sent.second);
      Table* at = message.table();
      while (at->size()) {
        auto entry = at->begin();
        for (int left = dice.draw(0, int(at->size()) - 1); left; --left) ++entry;
        const auto [key, value] = *entry;
        if (key == "type") break;
        if (value.table() && dice.draw(0, 4)) {
          at = value.table();
          continue;
        }
        at->set(key, strange[dice.draw(0, int(std::size(strange)) - 1)]);
        break;
      }
      // If the new value can't be written as JSON, the old text stays.
      if (auto text = Json::encode(message)) sent.second = *text;
    };
    for (int steps = 0; steps < 2500; ++steps) {
      auto& wire = wires.under[size_t(dice.draw(0, players - 1))];
      // One step in about 150 does harm, if the chosen queue holds a message: three times in four
      // the newest one is spoiled, otherwise it is sent twice.
      if (!wire.empty() && dice.draw(0, 150) == 0) {
        if (dice.draw(0, 3))
          spoil(wire.back());
        else
          wire.push_back(wire.back());
      }
      wires.deliver();
      for (int seat = 0; seat < players; ++seat) machines[size_t(seat)]->step();
    }
    for (int seat = 0; seat < players; ++seat) {
      Machine& m = *machines[size_t(seat)];
      // Whoever still waits after 2500 steps must get a result within five steps of losing its
      // link.
      m.link->close("peer_left");
      for (int i = 0; i < 5; ++i) m.step();
      EXPECT_FALSE(m.heard.empty()) << "phase " << int(m.battle.phase()) << " state " << int(m.lb->state);
      m.lb->reset();
      m.battle.reset();
    }
  }
}

// The host's table of moves is used by both machines, and may contain any values.
TEST_F(LinkBattles, AHostsMovesAreNobodysEnd) {
  const char* many = std::getenv("TARNWICK_BATTLES");
  Machine &host = *machines[0], &guest = *machines[1];
  // Kept to be put back after each battle. The strange table is a deep copy, so its changes don't
  // reach this one.
  const Ref<Table> own = host.fixture.kivvet.tables.battleMoves;
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 6); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    Wires wires(2, 0, uint32_t(seed));
    base::SeededRandom dice(seed);
    for (size_t seat : {0, 1}) {
      machines[seat]->link = wires.ends[seat];
      machines[seat]->heard.clear();
      machines[seat]->takeParty(seed * 10 + seat);
      // The two name different versions. The guest keeps its own table, so equal states show that
      // the host's moves were used on both sides.
      wires.ends[seat]->player(int(seat))->hello->set("version", int(seat));
    }
    const Ref<Table> strange = base::deepCopy(Value(own)).table();
    for (const auto& [move, row] : *strange) {
      // Name of a column with its lowest and highest value. About two in three columns of each
      // move get a random value, which gives combinations that the game's own moves don't have.
      static constexpr std::tuple<const char*, int, int> COLUMNS[] = {
          {"power", 0, 255},           {"type", 0, 17},    {"accuracy", 0, 100}, {"effect", 0, 255},
          {"secondaryChance", 0, 100}, {"target", 0, 255}, {"priority", -6, 6},  {"flags", 0, 255}};
      for (const auto& [column, low, high] : COLUMNS)
        if (dice.draw(0, 2)) row.table()->set(column, dice.draw(low, high));
    }
    host.fixture.kivvet.tables.battleMoves = strange;
    // The moves are read from the table when they are loaded, so a new table has no effect without
    // this. The same holds when the old one is put back.
    host.fixture.moves.load(host.fixture.kivvet);
    for (Machine* m : {&host, &guest})
      m->lb->startArena({.mode = seed % 2 ? LB::SINGLE : LB::DOUBLE}, [m](std::string_view word) { m->heard = word; });
    for (int steps = 0; steps < 6000 && (host.heard.empty() || guest.heard.empty()); ++steps) {
      wires.deliver();
      host.step();
      guest.step();
    }
    EXPECT_EQ(apart(*host.lb, *guest.lb), "");
    EXPECT_FALSE(host.heard.empty() || guest.heard.empty())
        << "turn " << host.lb->turn() << " " << host.lb->endReason << guest.lb->endReason;
    for (Machine* m : {&host, &guest}) {
      m->lb->reset();
      m->battle.reset();
    }
    // The machine is shared, so without this the next battles would be played with the strange
    // moves.
    host.fixture.kivvet.tables.battleMoves = own;
    host.fixture.moves.load(host.fixture.kivvet);
  }
}

// The relay assigns seats that do not exist, and returns a player's own messages as the first seat's.
TEST_F(LinkBattles, ASeatThatIsNoneIsRefused) {
  // One number below and one far above the four seats of a multi battle.
  for (int seat : {-7, 1001}) {
    Wires wires(4, 0, 5);
    // Puts each message into all four queues, the sender's too, with 0 as the sender.
    const auto out = [&](const Ref<Table>& message) {
      for (auto& wire : wires.under) wire.emplace_back(0, *Json::encode(message));
    };
    // Takes the place of the end that Wires made, so it has to say hello again itself.
    wires.ends[0] = std::make_shared<Link>(out, seat, wires.ends[1]->players(), 5u);
    wires.ends[0]->hello(table({{"gen", 3}}));
    for (size_t i = 0; i < 4; ++i) {
      machines[i]->link = wires.ends[i];
      machines[i]->heard.clear();
      machines[i]->takeParty(40 + i);
      machines[i]->lb->startArena({.mode = LB::MULTI}, [m = machines[i].get()](std::string_view word) { m->heard = word; });
    }
    for (int i = 0; i < 200 && machines[0]->heard.empty(); ++i) {
      wires.deliver();
      // The battles themselves aren't stepped, since the refusal has to come before any of them
      // starts.
      for (size_t who = 0; who < 4; ++who) machines[who]->lb->update();
    }
    EXPECT_EQ(machines[0]->lb->endReason, "missing_seat");
    for (size_t i = 0; i < 4; ++i) {
      machines[i]->lb->reset();
      machines[i]->battle.reset();
    }
  }
}

TEST_F(LinkBattles, ALostLineIsADraw) {
  Machine& one = *machines[0];
  Wires wires(2, 0, 5);
  for (size_t seat : {0, 1}) {
    machines[seat]->link = wires.ends[seat];
    machines[seat]->heard.clear();
    machines[seat]->takeParty(40 + seat);
    machines[seat]->dice = base::SeededRandom(3);  // no forfeits
    machines[seat]->lb->startArena({}, [m = machines[seat].get()](std::string_view word) { m->heard = word; });
  }
  for (int i = 0; i < 200 && one.lb->turn() < 2; ++i) {
    wires.deliver();
    one.step();
    machines[1]->step();
  }
  // Closes just the first player's end, in the middle of a battle. A single step must be enough
  // for the result.
  wires.ends[0]->close("peer_left");
  one.step();
  EXPECT_EQ(one.heard, "draw");
  EXPECT_EQ(one.lb->endReason, "peer_dropped");
  // The second machine may still be in its battle, so it is reset for the next test.
  machines[1]->lb->reset();
  machines[1]->battle.reset();
}

// The second player never chooses, and loses. If it only claims that the other one is too slow, the battle is a draw.
TEST_F(LinkBattles, NobodyHoldsItForEver) {
  constexpr double FIVE_MINUTES = 5 * 60;
  for (bool lies : {false, true}) {
    Wires wires(2, 0, 5);
    Machine &one = *machines[0], &silent = *machines[1];
    for (size_t seat : {0, 1}) {
      machines[seat]->link = wires.ends[seat];
      machines[seat]->heard.clear();
      machines[seat]->takeParty(40 + seat);
      machines[seat]->dice = base::SeededRandom(3);  // no forfeits
      machines[seat]->lb->startArena({}, [m = machines[seat].get()](std::string_view word) { m->heard = word; });
    }
    for (int i = 0; i < 200 && one.lb->turn() < 1; ++i) {
      wires.deliver();
      one.step();
      // The silent machine starts its battle but never steps it, so no choice is ever made there.
      if (!silent.battle.isActive()) silent.lb->update();
    }
    // Reaches the silent machine in seat 0's name, before the clock has moved. A timeout that is
    // merely claimed must not decide the battle.
    if (lies) wires.ends[1]->receive(0, *Json::decode(R"({"type":"forfeit","reason":"timeout"})"));
    // Moves both clocks at once and then gives the messages 400 rounds to arrive. The silent
    // machine is stepped in full only after its battle has ended, so that it can report the
    // result.
    auto wait = [&](double seconds) {  // the peer learns how the battle ended
      for (Machine* m : {&one, &silent}) m->fixture.clock.time += seconds;
      for (int i = 0; i < 400; ++i) {
        wires.deliver();
        one.step();
        if (silent.lb->endReason.empty())
          silent.lb->update();
        else
          silent.step();
      }
    };
    // After 297 seconds nothing may have happened yet. The 6 seconds below make it 303, just over
    // the limit of 300.
    wait(lies ? 3 : FIVE_MINUTES - 3);
    EXPECT_EQ(silent.heard, lies ? "draw" : "");
    wait(6);
    EXPECT_EQ(one.heard, lies ? "draw" : "win");
    if (!lies) {
      EXPECT_EQ(silent.heard, "lose");
      EXPECT_EQ(silent.lb->endReason, "timeout");
    }
    for (Machine* m : {&one, &silent}) {
      m->lb->reset();
      m->battle.reset();
    }
  }
}

// The peer chose at once, but this machine was paused for longer than the time limit.
TEST_F(LinkBattles, WhatCameMeanwhileIsNoSilence) {
  Wires wires(2, 0, 5);
  Machine &away = *machines[0], &quick = *machines[1];
  for (size_t seat : {0, 1}) {
    machines[seat]->link = wires.ends[seat];
    machines[seat]->takeParty(40 + seat);
    machines[seat]->dice = base::SeededRandom(3);  // no forfeits
    machines[seat]->lb->startArena({}, [m = machines[seat].get()](std::string_view word) { m->heard = word; });
  }
  for (int i = 0; i < 200 && away.lb->turn() < 1; ++i) {
    wires.deliver();
    away.step();
    if (!quick.battle.isActive()) quick.lb->update();
  }
  // The quick player goes on alone. Nothing is delivered meanwhile, so its messages wait in the
  // queue.
  for (int i = 0; i < 200 && quick.lb->turn() < 1; ++i) quick.step();
  // Ten minutes are twice the limit. Messages are delivered before the next update, which must
  // count what has arrived before it calls the peer silent.
  away.fixture.clock.time += 10 * 60;
  wires.deliver();
  away.lb->update();
  for (int i = 0; i < 20 && away.lb->turn() < 2; ++i) {
    wires.deliver();
    away.step();
    quick.step();
  }
  EXPECT_EQ(away.lb->endReason, "");
  EXPECT_GT(away.lb->turn(), 1);
  for (Machine* m : {&away, &quick}) {
    m->lb->reset();
    m->battle.reset();
  }
}

TEST_F(LinkBattles, WhoCanNotFightIsRefused) {
  struct Case {
    const char *party, *why;
  };
  // A table instead of a list, a number, seven members where six are the most, and one member
  // without any data. The second text is the reason that must be given.
  const Case cases[] = {
      {"{}", "bad party"}, {"7", "bad party"}, {"[{},{},{},{},{},{},{}]", "bad party"}, {"[{}]", "shape (slot 1, species ?)"}};
  Machine& one = *machines[0];
  one.takeParty(3);
  for (const Case& c : cases) {
    SCOPED_TRACE(c.party);
    Wires wires(2, 0, 5);
    one.link = wires.ends[0];
    one.lb->startArena({}, [&](std::string_view word) { one.heard = word; });
    // The messages of a whole peer are put in by hand, in the order greeting, seat and party, so
    // that the party is the only thing wrong.
    one.link->receive(1, table({{"type", "hello"}}));
    one.link->receive(1, table({{"type", "game3_battle_seat"}}));
    one.link->receive(1, table({{"type", "game3_battle_setup"}, {"name", "{PLAYER}"}, {"party", *Json::decode(c.party)}}));
    for (int i = 0; i < 5; ++i) one.step();
    EXPECT_EQ(one.heard, "error");
    EXPECT_EQ(one.lb->endReason, c.why);

    Machine& watcher = *machines[2];
    // This link sends nowhere and has no seat. The spectator gets both parties directly and must
    // refuse them in its first update, for the same reason as the player.
    watcher.link = std::make_shared<Link>([](const Ref<Table>&) {}, -1, one.link->players(), 5u);
    watcher.lb->startSpectator({}, [&](std::string_view word) { watcher.heard = word; });
    for (int seat : {0, 1}) watcher.link->receive(seat, table({{"type", "game3_battle_setup"}, {"party", *Json::decode(c.party)}}));
    watcher.lb->update();
    EXPECT_EQ(watcher.heard, "error");
    EXPECT_EQ(watcher.lb->log.back(), "spectator refused a party: " + std::string(c.why));
  }
}

}  // namespace
}  // namespace links
