// Trades with a fault at every step: afterwards each creature must exist exactly once.
#include "link/trade.hpp"

#include <gtest/gtest.h>

#include "base/save_serializer.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/session/game.hpp"
#include "gen2/creatures/dez.hpp"
#include "gen2/creatures/mail.hpp"
#include "gen2/session/game.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/game/save_schema.hpp"
#include "gen3/items/items_data.hpp"
#include "gen3/session/bench.hpp"
#include "host/clock.hpp"
#include "link/online.hpp"
#include "link/packers.hpp"
#include "link/relay.hpp"
#include "owner/save_tracker.hpp"
#include "practice/imported.hpp"
#include "save/save_data.hpp"
#include "save/staged_file.hpp"

namespace links {
namespace {

// Plays two complete players, each with a disk, client and game of their own, against a relay on a
// local socket, all moved on by one loop with a simulated clock. The fixture's trade seats both,
// lets them offer and agree while a callback breaks something, restarts them from their files and
// settles what their journals still hold. breakEverywhere repeats this and compares the creatures
// found with those of an undisturbed run, which works because creatures are drawn from seeds made
// of the trainer ids. Other tests write journal entries by hand or call a TradeHome directly to
// check single rules.
Result<> keep(core::Game& game, const Value& record) {
  const std::string file = game.services.saves->saveFilename();
  // BeginWithASave wipes the disk's folders in the middle of a run, so the folder is made again
  // before each write.
  game.services.persistence.createDirectory(file.substr(0, file.rfind('/')));
  // Goes through StagedFile because stored() reads the same file back that way. A full disk
  // reaches the trade as this Result.
  return save::StagedFile(game.services.persistence, file).write(*SaveSerializer::encode(record));
}

// Adds SaveTracker to a game of generation 1 or 2. Saving really reaches the player's disk, so
// that a restart can read it; the other answers are fixed, except that isBusy lets a test forbid
// quick saves.
template <class Game>
struct Running final : Game, owner::SaveTracker {
  using Game::Game;
  Result<> writeSave() override { return keep(*this, this->save); }
  std::string currentMapId() override { return "MAP"; }
  bool unsaved() override { return false; }
  bool quickSaveAllowed() override { return !isBusy; }
  Result<std::string> carry() override { return fail(BUSY); }
  void carryOn(const Ref<Table>&) override {}
  bool isBusy = false;
};

// Must stay where it was built: the catalog's file reader keeps `this`, so a copy would go on
// reading from the object it was copied from.
struct Edition {
  explicit Edition(const char* id, int generation) : imported(id), generation(generation) {
    data = generation == 1 ? Ref<Table>(imported.data.tables()) : imported.gen2Dataset();
  }
  practice::Imported imported;
  int generation;
  Ref<Table> data;
  box::Catalog catalog{[this](const std::string& path) {
                         const auto bytes = imported.files.read(path);
                         return bytes ? std::optional<std::string>(*bytes) : std::nullopt;
                       },
                       [](std::string_view name) {
                         // Ties catch rate 45 to BERRY. GoToTheOtherGenerationAndBack relies on
                         // it: a BERRY arrives in generation 1 as catch rate 45 and comes back as
                         // a BERRY.
                         return name == "catchRateItems" ? Value(table({{"45", "BERRY"}})) : Value();
                       }};
};

// A program with its own disk and connection.
struct TradePlayer {
  tests::Bench bench;
  // Built from bench's services, so bench has to stay declared before it.
  save::SaveData saves{bench.services()};
  Client client;
  // Replaced by restart, while bench, saves and client stay. Homes and trades made from the old
  // game must not be used after that.
  Ref<core::Game> game;

  explicit TradePlayer(const std::string& edition) {
    bench.versions.set(edition);
    saves.createSlot(saves.edition(edition));
  }
  virtual ~TradePlayer() = default;
  // A copy of the bench's services with saves replaced, so that the game takes its file name from
  // the same slot that stored() reads.
  core::Services services() {
    core::Services lent = bench.services();
    lent.saves = &saves;
    return lent;
  }
  Ref<Table> stored() { return save::StagedFile(bench.persistence, saves.saveFilename()).read().record; }
  virtual std::unique_ptr<TradeHome> home() = 0;
  virtual void restart() = 0;                        // as after a crash: only files remain
  virtual std::vector<std::string> everybody() = 0;  // identified by values that never change
  virtual void step() {}
  virtual bool watches() { return false; }  // the trade is shown as an animation
  virtual std::string firstOwner() = 0;     // original trainer of the party's first creature
  bool dead = false;                        // the program has crashed
};

struct Older final : TradePlayer {
  Edition& edition;

  Older(Edition& edition, const char* name, int id, std::vector<const char*> party)
      : TradePlayer(edition.imported.edition), edition(edition) {
    start();
    game->save->set("player", table({{"name", name}, {"id", id}}));
    // The trainer id is the seed: BEN with id 22 and the same party gets the same dvs in each run,
    // so a broken run can be compared with an undisturbed one.
    SeededRandom random{uint64_t(id)};
    Table& own = game->save->child("party");
    for (const char* species : party) {  // `move`s known in both generations
      if (edition.generation == 1) {
        const auto dez = gen1::Kivvet::make(game->data, species, 20, random);
        dez->moves = list({gen1::Kivvet::newMove(game->data, "TACKLE")});
        own.append(dez);
      } else {
        const auto dez = gen2::Dez::make(static_cast<gen2::Game&>(*game), species, 20, {.random = &random});
        dez->moves = list({gen2::Dez::newMove(game->data, "TACKLE")});
        own.append(dez);
      }
    }
    // Puts the party on disk at once, because restart fails without a save and a fault may come as
    // early as step 0.
    EXPECT_TRUE(home()->save());
  }
  std::unique_ptr<TradeHome> home() override { return tradeHomeOf(*game, edition.generation, edition.catalog); }
  void start() {
    if (edition.generation == 1)
      game = make<Running<gen1::Game>>(services());
    else
      game = make<Running<gen2::Game>>(services());
    for (const auto& [key, rows] : *edition.data) game->data->set(key, rows);
  }
  std::string firstOwner() override { return std::string(home()->pack(1)["ot"].text()); }
  void restart() override {
    start();
    // A failed ASSERT leaves just this function; the caller then goes on with the new game that
    // start has made.
    ASSERT_TRUE(stored());
    game->save = stored();
  }
  // Knows a creature by its dvs: one that exists twice gives two equal strings, a lost one gives a
  // string less. The party and 14 boxes are searched, but not the day care, which
  // TakeSomebodyFromTheDayCareToo makes use of.
  std::vector<std::string> everybody() override {
    std::vector<std::string> found;
    std::vector<Ref<Table>> lists{Ref<Table>(&game->save->child("party"))};
    for (int box = 1; box <= 14; ++box)
      if (Table* list = game->save->get("boxes")[box].table()) lists.emplace_back(list);
    auto add = [&](const Value& packed) { found.push_back(*SaveSerializer::encode(table({{"dvs", packed["dvs"]}}))); };
    for (const Ref<Table>& list : lists)
      for (int i = 1; i <= int(list->length()); ++i)
        add(edition.generation == 1 ? packOne(*creatures::Creature::at(*list, i, game->data)) : packOne(*gen2::Dez::at(*list, i)));
    return found;
  }
};

// Shared by all players of generation 3.
struct Cartridge {
  tests::PracticeGame practice{"brakken"};
  gen3::Kivvet kivvet;
  gen3::ItemsData items{gen3::Profile::of("brakken")};
  Cartridge() {
    // An exception, because gtest's ASSERT macros cannot be used in a constructor.
    if (!kivvet.install(practice.game->cache) || !items.load(practice.game->cache)) throw std::runtime_error("no cartridge");
  }
};

// A player of generation 3. The state lives in a session instead of game->save, so saving and
// restarting convert between the session and a save table.
struct Third final : TradePlayer {
  struct Running final : gen3::Game {
    using Game::Game;
    Result<> saveGame() override { return keep(*this, gen3::SaveSchema::toSaveTable(*session)); }
  };
  // Shows the trade for several steps before it is done.
  struct Seen final : TradeHome {
    Seen(Third& player) : player(player), inner(tradeHomeOfGen3(*player.game)) {}
    int size() override { return inner->size(); }
    Value pack(int place) override { return inner->pack(place); }
    std::string whyNotTradable(int place) override { return inner->whyNotTradable(place); }
    Result<> canReceive(const Value& packed) override { return inner->canReceive(packed); }
    std::string nameOf(const Value& packed) override { return inner->nameOf(packed); }
    Result<std::string> changes(const Value& own, const Value& theirs) override { return inner->changes(own, theirs); }
    bool has(const Value& packed) override { return inner->has(packed); }
    bool exchange(const Value& sent, const Value& got, bool keep) override { return inner->exchange(sent, got, keep); }
    // The creatures change places at once, but done waits until six steps have passed, so a fault
    // can strike between the exchange and whatever done does. False means that the exchange was
    // refused and done is not kept.
    bool show(const Value& sent, const Value& got, std::function<void()> done) override {
      if (!inner->exchange(sent, got, false)) return false;
      // Kept in the player, where step and watches find it and start can drop it.
      player.scene = std::move(done);
      player.left = 6;
      return true;
    }
    Result<> save() override { return inner->save(); }
    Third& player;
    std::unique_ptr<TradeHome> inner;
  };

  Cartridge& cartridge;
  std::function<void()> scene;
  int left = 0;

  Third(Cartridge& cartridge, const char* name, int id, std::vector<int> party) : TradePlayer("brakken"), cartridge(cartridge) {
    start(make<gen3::Gen3Session>());
    gen3::Gen3Session& session = *running().session;
    session.version = "brakken";
    session.name = name;
    session.trainerId = id;
    // Seeded with the trainer id, so that giveDez draws the same personalities in each run;
    // everybody() tells creatures apart by them.
    running().rng.seedNewGame(uint32_t(id));
    for (int species : party) gen3::Party::giveDez(running(), session, species, 20);
    EXPECT_TRUE(home()->save());
  }
  gen3::Game& running() { return static_cast<gen3::Game&>(*game); }
  void start(const Ref<gen3::Gen3Session>& session) {
    // A crash takes the animation with it: its callback belongs to the old game and must not run
    // against the new one.
    scene = nullptr;
    const auto made = make<Running>(services());
    made->kivvet = &cartridge.kivvet;
    made->itemsData = &cartridge.items;
    made->session = session;
    game = made;
  }
  std::unique_ptr<TradeHome> home() override { return std::make_unique<Seen>(*this); }
  std::string firstOwner() override { return gen3::Party::at(*running().session, 1, &cartridge.kivvet)->otName.value_or(""); }
  void restart() override {
    ASSERT_TRUE(stored());
    // Uses the constants of the old game, so it has to come before start replaces that game.
    const auto session = gen3::SaveSchema(running().constants).fromSaveTable(stored());
    ASSERT_TRUE(session) << session.error();
    start(*session);
  }
  bool watches() override { return bool(scene); }
  void step() override {
    // Calls done at the sixth step after show, when left has gone from 6 to 0. scene is emptied
    // before the call, so a new scene set by the callback is not lost.
    if (scene && --left <= 0) std::exchange(scene, nullptr)();
  }
  std::vector<std::string> everybody() override {
    std::vector<std::string> found;
    gen3::Gen3Session& session = *running().session;
    for (int i = 1; i <= gen3::Party::SIZE; ++i)
      if (const auto dez = gen3::Party::at(session, i, &cartridge.kivvet)) found.push_back(std::to_string(dez->personality));
    for (int box = 1; box <= gen3::Storage::BOXES; ++box)
      for (int slot = 1; slot <= gen3::Storage::SLOTS; ++slot)
        if (const auto dez = gen3::Storage::at(session, {box, slot}, cartridge.kivvet)) found.push_back(std::to_string(dez->personality));
    return found;
  }
};

// A relay's listener whose first client can be muted: its messages are lost without an error.
struct DeafDoor final : host::Listener {
  struct Line final : host::Stream {
    Line(std::unique_ptr<host::Stream> inner, const bool* deaf) : inner(std::move(inner)), deaf(deaf) {}
    Result<size_t> send(std::string_view bytes) override { return inner->send(bytes); }
    // The bytes are taken from the inner stream before they are dropped, so they are gone for good
    // even if the muting ends. Sending still works: the client hears the relay, but the relay does
    // not hear the client. Errors are passed on.
    Result<std::string> receive(size_t most, double limit) override {
      auto said = inner->receive(most, limit);
      return said && deaf && *deaf ? "" : said;
    }
    bool open() const override { return inner->open(); }
    std::unique_ptr<host::Stream> inner;
    const bool* deaf;
  };
  explicit DeafDoor(const bool& deaf) : deaf(&deaf) {}
  std::unique_ptr<host::Stream> accept() override {
    auto come = inner->accept();
    // The first client accepted takes the pointer, later ones get nullptr. A muted player is
    // therefore heard again after a reconnect, even while the flag is still true. A call that
    // finds nobody waiting does not use the pointer up.
    return come ? std::make_unique<Line>(std::move(come), std::exchange(deaf, nullptr)) : nullptr;
  }
  int port() const override { return inner->port(); }
  // Port 0 lets the system choose a free port; the tests ask the relay for it.
  std::unique_ptr<host::Listener> inner = *host::listen("127.0.0.1", 0);
  const bool* deaf;
};

struct Trades : testing::Test {
  // Species of generation 3: ben offers number 13, and ana must end up with number 14.
  static constexpr int GROWS_BY_TRADE = 13, GROWN = 14;
  Edition first{"tobrin", 1}, second{"ostrel", 2};
  // Null until a test of generation 3 makes it. Declared before the players, so that it is
  // destroyed after them: they keep references and pointers into it.
  std::unique_ptr<Cartridge> third;
  // Outlives relay and ledger, so that a relay opened later can find what the one before it
  // recorded.
  tests::MemoryFs relayDisk;
  std::unique_ptr<TradeLedger> ledger;
  std::unique_ptr<Relay> relay;
  std::unique_ptr<TradePlayer> ana, ben;
  double now = 0;
  bool deaf = false;  // the first client is muted

  void open() {
    // The old relay was built on the old ledger, so it goes before the ledger is replaced.
    relay = nullptr;
    deaf = false;
    ledger = std::make_unique<TradeLedger>(relayDisk, "127.0.0.1", 1, [] { return int64_t(1000); });
    relay = std::make_unique<Relay>(std::make_unique<DeafDoor>(deaf), *ledger);
  }
  // One tick for both players and the relay. Time is simulated, but the bytes go through real
  // sockets, and the short real sleep gives them a chance to arrive. Needs ana and ben to exist;
  // tests with one player run a loop of their own.
  void pump(double seconds = 0.01) {
    now += seconds;
    for (TradePlayer* player : {ana.get(), ben.get()}) {
      player->bench.clock.time = now;
      player->client.update(now);
      if (!player->dead) player->step();
    }
    if (relay) relay->update(now);
    host::systemClock().sleep(0.0002);
  }
  template <class Met>
  void until(Met met) {
    // At most 3000 ticks, or 30 simulated seconds, so that a failing connection cannot hang the
    // test. A failed ASSERT returns from until alone, and its caller goes on.
    for (int i = 0; i < 3000 && !met(); ++i) pump();
    ASSERT_TRUE(met());
  }
  void meet() {
    // ana is told to connect before ben, since the first client accepted is the one that can be
    // muted.
    for (TradePlayer* player : {ana.get(), ben.get()}) player->client.connect({.port = relay->port()}, "X");
    until([&] { return ana->client.state() == Client::State::Online && ben->client.state() == Client::State::Online; });
  }

  void sitDown() {
    meet();
    ana->client.ask(table({{"op", "make"}, {"wire", "trade"}}));
    // ben names her room when he enters, so he has to wait until she has it.
    until([&] { return bool(ana->client.room); });
    ben->client.ask(table({{"op", "enter"}, {"room", ana->client.room->get("room")}}));
    until([&] { return ana->client.link && ben->client.link; });
  }

  // `breaks` is called at every step; afterwards all programs restart and use the same relay. `his` null: both players have generation 3.
  std::vector<std::string> trade(Edition* his, const std::function<void(int step)>& breaks) {
    // Together with the new players below, this keeps a run from seeing the ledger or the saves of
    // an earlier one.
    relayDisk = {};
    open();
    if (his) {
      ana = std::make_unique<Older>(first, "ANA", 11, std::vector{"DEZ_018", "STARTER_GRASS"});
      ben = std::make_unique<Older>(*his, "BEN", 22, std::vector{"DEZ_018", "DEZ_018"});
    } else {
      ana = std::make_unique<Third>(*third, "ANA", 11, std::vector{7, 1});
      ben = std::make_unique<Third>(*third, "BEN", 22, std::vector{7, GROWS_BY_TRADE});
    }
    sitDown();
    {
      // The enclosing block ends both trades before the restart replaces the games they were made
      // from.
      Trade here(*ana->game, ana->client, ana->home()), there(*ben->game, ben->client, ben->home());
      here.offer(1);
      there.offer(2);
      bool agreed = false;
      // Faults come at step 23 at the latest, which leaves 36 more steps for their consequences to
      // show.
      for (int step = 0; step < 60; ++step) {
        breaks(step);
        pump(0.05);
        if (!ana->dead) here.update();
        there.update();
        // Both agree once, as soon as each side has seen the other's offer. If a fault keeps an
        // offer from arriving, nobody agrees.
        if (!agreed && !here.theirs.isNone() && !there.theirs.isNone()) {
          here.agree();
          there.agree();
          agreed = true;
        }
      }
    }
    for (TradePlayer* player : {ana.get(), ben.get()}) {
      player->client.close("quit");
      // Ends the full disk before the restart; otherwise the interrupted trade could not be
      // settled and saved.
      player->bench.persistence.failCount = 0;
      player->dead = false;
      player->restart();
    }
    // Null after the relay's own fault, which lasts for the rest of the steps. open keeps
    // relayDisk, so the record of the trade is not lost with the relay.
    if (!relay) open();
    meet();
    // The trades left over for each player. Inside this method the names hide the fixture's
    // editions.
    InterruptedTrades first(ana->client), second(ben->client);
    first.loadEntries(*ana->game, ana->home());
    second.loadEntries(*ben->game, ben->home());
    // At most 200 ticks of 0.4, or 80 simulated seconds. A running animation counts as unfinished,
    // because its callback is still to come.
    for (int i = 0; i < 200 && (first.hasEntries() || second.hasEntries() || ana->watches() || ben->watches()); ++i) {
      pump(0.4);
      first.update(now);
      second.update(now);
    }
    EXPECT_FALSE(first.hasEntries() || second.hasEntries());
    EXPECT_TRUE(TradeJournal(*ana->game).entries().empty() && TradeJournal(*ben->game).entries().empty());
    // Restarts once more, so that the count is taken from the files: a trade settled in memory but
    // not saved would show.
    for (TradePlayer* player : {ana.get(), ben.get()}) player->restart();
    std::vector<std::string> all = ana->everybody();
    for (const std::string& one : ben->everybody()) all.push_back(one);
    return all;
  }

  // Tries every fault at every step. `his`: the second player's edition.
  void breakEverywhere(const std::function<Edition*(int n)>& his) {
    // Order does not matter, since a trade moves creatures between the players. Duplicates stay in
    // the list and make it unequal.
    auto sorted = [](std::vector<std::string> all) {
      std::ranges::sort(all);
      return all;
    };
    // The outcome of an undisturbed trade for each edition the second player may have. With
    // generation 3 both rounds use the null key and fill the same entry.
    std::map<Edition*, std::vector<std::string>> whole;
    for (int n : {0, 1}) {
      whole[his(n)] = sorted(trade(his(n), [](int) {}));
      ASSERT_EQ(whole[his(n)].size(), 4u);
      // ana has BEN's second creature in her first place, while ben gave away his second and still
      // has his own first. So ana's first owner tells whether a trade was completed, and traded
      // counts by it.
      EXPECT_EQ(ana->firstOwner(), "BEN");
      EXPECT_EQ(ben->firstOwner(), "BEN");
    }
    int traded = 0;
    for (int at = 0; at < 24; ++at) {
      const struct {
        const char* what;
        std::function<void()> happens;
      } faults[] = {{"her line is cut", [&] { ana->client.close("cut"); }},
                    {"his line is cut", [&] { ben->client.close("cut"); }},
                    {"both are",
                     [&] {
                       ana->client.close("cut");
                       ben->client.close("cut");
                     }},
                    {"her program is killed",
                     [&] {
                       // The cut ends her line, and dead keeps her Trade and her animation from
                       // being updated until the restart.
                       ana->client.close("cut");
                       ana->dead = true;
                     }},
                    {"her disk is full",
                     [&] {
                       ana->bench.persistence.fault = tests::MemoryFs::Fault::CutShort;
                       // Failing starts at the disk's present operation count. 1 << 20 is
                       // 1,048,576 operations, meant to outlast the run; trade sets failCount to 0
                       // before it restarts her.
                       ana->bench.persistence.failFrom = ana->bench.persistence.operations;
                       ana->bench.persistence.failCount = 1 << 20;
                     }},
                    {"nobody hears her any more", [&] { deaf = true; }},
                    {"the relay starts anew", [&] { relay = nullptr; }}};
      for (const auto& fault : faults) {
        SCOPED_TRACE(std::string(fault.what) + " at step " + std::to_string(at));
        // Fault 2 gets his(5) at step 3 and his(6) at step 4. When the choice goes by odd and
        // even, a fault thus meets each edition at 12 of the 24 steps.
        Edition* other = his(at + int(&fault - faults));  // alternates, so that both editions see each fault and each step
        const auto left = sorted(trade(other, [&](int step) {
          if (step == at) fault.happens();
        }));
        traded += ana->firstOwner() == "BEN";
        EXPECT_EQ(left, whole[other]) << "somebody is lost, or there twice";
      }
    }
    // 24 steps with 7 faults make 168 runs. More than 10 must end with the trade done and at least
    // 19 without it, or the steps tried do not reach both outcomes.
    EXPECT_GT(traded, 10) << "late faults come too late";
    EXPECT_LT(traded, 150) << "early ones do not";
  }
};

TEST_F(Trades, HappenOnBothSidesOrOnNeither) {
  breakEverywhere([&](int n) { return n % 2 ? &second : &first; });
}

TEST_F(Trades, OfGeneration3Too) {
  third = std::make_unique<Cartridge>();
  breakEverywhere([](int) { return nullptr; });
  // breakEverywhere ends with a disturbed run, so one without a fault follows. ana is read back
  // from her file at its end, which means that the growth must have been saved too.
  trade(nullptr, [](int) {});
  const auto grown = gen3::Party::at(*static_cast<Third&>(*ana).running().session, 1, &third->kivvet);
  EXPECT_EQ(grown->species, GROWN);
  EXPECT_EQ(grown->otName, "BEN");
}

TEST_F(Trades, BeginWithASave) {
  // Leaves her creatures in memory alone. trade restarts her from disk later, so this can pass
  // only if a save was written again during the trade.
  const auto all = trade(&first, [&](int step) {
    tests::MemoryFs& disk = ana->bench.persistence;
    if (step == 0) {
      std::erase_if(disk.files, [](const auto& file) { return file.first.starts_with("saves/"); });
      disk.folders.clear();
    }
  });
  EXPECT_EQ(all.size(), 4u);
  EXPECT_EQ(ana->firstOwner(), "BEN");
}

// A disk with room for a shorter journal, but not for a save.
struct Crowded final : TradeHome {
  bool room = false;
  // here is the creature in memory, written the one on disk. save copies the first to the second
  // once there is room.
  std::string here = "sent", written = "sent";
  int size() override { return 1; }
  Value pack(int) override { return here; }
  std::string whyNotTradable(int) override { return ""; }
  Result<> canReceive(const Value&) override { return {}; }
  std::string nameOf(const Value& packed) override { return std::string(packed.text()); }
  Result<std::string> changes(const Value&, const Value&) override { return std::string(); }
  bool has(const Value& packed) override { return packed == here; }
  bool exchange(const Value&, const Value& got, bool) override {
    here = got.text();
    return true;
  }
  Result<> save() override { return room ? (written = here, Result<>()) : fail("no space left on device"); }
};

TEST_F(Trades, AreNotOverBeforeTheyAreSaved) {
  const Older ana(first, "ANA", 11, {"DEZ_018"});
  const TradeJournal journal(*ana.game);
  const Ref<Table> entry = table({{"id", "1"}, {"key", "k"}, {"sent", "sent"}, {"got", "got"}});
  ASSERT_TRUE(journal.add(entry));
  Crowded home;
  // Two failures in a row make the second attempt start from what the first left behind. Until the
  // save succeeds, the callback must not report the trade as settled and the entry must stay in
  // the journal, so that it can be tried again.
  for (const bool room : {false, false, true}) {
    home.room = room;
    bool over = false;
    settleTrade(home, journal, entry, "commit", [&](bool settled) { over = settled; });
    EXPECT_EQ(over, room);
    EXPECT_EQ(journal.entries().empty(), room);
  }
  EXPECT_EQ(home.written, "got");
}

// Another relay does not know how a trade ended, and must not cause the player to keep both creatures.
TEST_F(Trades, AreAskedAboutWhereTheyWereMade) {
  open();
  ana = std::make_unique<Older>(first, "ANA", 11, std::vector{"DEZ_018", "STARTER_GRASS"});
  // Three creatures, because three of the four cases give one to ana and each must be new to her.
  ben = std::make_unique<Older>(first, "BEN", 22, std::vector{"DEZ_018", "DEZ_018", "DEZ_018"});
  meet();
  const TradeJournal journal(*ana->game);
  const std::string here = ana->client.address().text();
  const double today = double(ana->bench.clock.wall()), longAgo = today - 31 * 24 * 60 * 60;
  // The last number is how many creatures ana has afterwards. It grows from 2 to 5, because each
  // case but the first ends with her having both sent and got.
  const std::tuple<const char*, Value, double, size_t> cases[] = {{"made elsewhere", "far.away:27480", today, 2},
                                                                  {"made here", here, today, 3},
                                                                  {"forgotten by now", "far.away:27480", longAgo, 4},
                                                                  {"by an older program", Value(), today, 5}};
  int his = 1;
  for (const auto& [what, where, at, left] : cases) {
    SCOPED_TRACE(what);
    // Loads her save again, so what the earlier cases added must have reached the disk to be
    // counted.
    ana->restart();
    const Value sent = ana->home()->pack(1), got = ben->home()->pack(his);
    ASSERT_TRUE(
        journal.add(table({{"id", "m1"}, {"key", std::string(32, 'a')}, {"sent", sent}, {"got", got}, {"at", at}, {"relay", where}})));
    InterruptedTrades trades(ana->client);
    trades.loadEntries(*ana->game, ana->home());
    // hasEntries becomes false in the first case too, although the journal keeps its entry: that
    // trade is set aside, not settled.
    until([&] {
      trades.update(now);
      return !trades.hasEntries();
    });
    EXPECT_EQ(ana->everybody().size(), left);
    EXPECT_EQ(journal.entries().size(), left == 2 ? 1u : 0u) << "it waits until he plays there again";
    if (left == 2)
      journal.remove("m1");
    else
      ++his;
  }
}

// The player has gone back to the title, and begun anew: the trade belongs to the older game.
TEST_F(Trades, AreNotOfTheNextGame) {
  ana = std::make_unique<Older>(first, "ANA", 11, std::vector{"DEZ_018", "STARTER_GRASS"});
  const Value own = ana->home()->pack(1);
  const double today = double(ana->bench.clock.wall());
  ASSERT_TRUE(TradeJournal(*ana->game).add(table({{"id", "m1"}, {"sent", own}, {"got", own}, {"at", today}, {"relay", "127.0.0.1:1"}})));
  Online online(first.catalog, {});
  // From here on a loaded save with an open trade makes the client connect. Nobody has to answer
  // at the address, since the test looks no further than Connecting.
  online.watchTrades(*ana->game, 1);
  ana->game->runtime.emit(events::Event::SaveLoaded, {});
  EXPECT_EQ(online.client.state(), Client::State::Connecting);
  // Another name and id make it another game, though the disk with the older game's journal is the
  // same.
  ana->game->save->set("player", table({{"name", "BEA"}, {"id", 12}}));
  ana->game->runtime.emit(events::Event::SaveCreated, {});
  online.update(now);
  EXPECT_EQ(online.client.state(), Client::State::Offline);
  online.resumeTrades(*ana->game, 1);  // as leaving the trading table does
  EXPECT_EQ(online.client.state(), Client::State::Offline);
}

// A player who has gone on to another room by then would be thrown out of it.
TEST_F(Trades, LeaveTheLineToARoom) {
  open();
  ana = std::make_unique<Older>(first, "ANA", 11, std::vector{"DEZ_018"});
  const Value own = ana->home()->pack(1), where = Client::Address{.port = relay->port()}.text();
  const double today = double(ana->bench.clock.wall());
  ASSERT_TRUE(TradeJournal(*ana->game)
                  .add(table({{"id", "m1"}, {"key", std::string(32, 'a')}, {"sent", own}, {"got", own}, {"at", today}, {"relay", where}})));
  Online online(first.catalog, {});
  online.resumeTrades(*ana->game, 1);
  // Like until, but without pump, which needs ben as well; here the client belongs to online.
  auto wait = [&](auto met) {
    for (int i = 0; i < 3000 && !met(); ++i) {
      relay->update(now += 0.01);
      online.update(now);
      host::systemClock().sleep(0.0002);
    }
    return met();
  };
  ASSERT_TRUE(wait([&] { return online.client.state() == Client::State::Online; }));
  online.client.room = table({{"wire", "hall"}});
  // value_or(true) takes an error for a pending trade, so it cannot pass for a settled one.
  ASSERT_TRUE(wait([&] { return !ana->saves.tradePending(ana->saves.saveFilename()).value_or(true); }));
  online.update(now);
  EXPECT_EQ(online.client.state(), Client::State::Online);
}

// Some mods show one all the time, and the world of generation 2 goes on below it.
TEST_F(Trades, AreSettledBelowAPicture) {
  ana = std::make_unique<Older>(second, "ANA", 11, std::vector{"DEZ_018"});
  const Value own = ana->home()->pack(1);
  // Old enough to be settled without its relay, as DoNotWaitForeverForARelayThatIsGone shows for 8
  // days. What holds the trade up below is therefore the script or the visit.
  const double lastWeek = double(ana->bench.clock.wall()) - 8 * 24 * 60 * 60;
  ASSERT_TRUE(TradeJournal(*ana->game).add(table({{"id", "m1"}, {"sent", own}, {"got", own}, {"at", lastWeek}, {"relay", "127.0.0.1:1"}})));
  ana->game->stack->push(core::screenFrom(ana->game->runtime, table({{"draw", function([](Args) { return Results(); })}})));
  Online online(second.catalog, {});
  online.resumeTrades(*ana->game, 2);
  bool& isBusy = static_cast<Running<gen2::Game>&>(*ana->game).isBusy;
  auto isPending = [&](int from, bool isVisiting) {
    // Five minutes in steps of a second. The three calls begin at 0, 300 and 600, so that time
    // goes on from one to the next.
    for (int second = 0; second < 300; ++second) online.update(from + second, isVisiting);
    return ana->saves.tradePending(ana->saves.saveFilename()).value();
  };
  isBusy = true;
  EXPECT_TRUE(isPending(0, false)) << "a script is running";
  isBusy = false;
  EXPECT_TRUE(isPending(300, true)) << "the party that comes back would replace the traded creature";
  EXPECT_FALSE(isPending(600, false));
}

// One that never comes back must not keep a save from trading, and from the boxes, for ever.
TEST_F(Trades, DoNotWaitForeverForARelayThatIsGone) {
  open();
  const int port = relay->port();
  relay = nullptr;
  ana = std::make_unique<Older>(first, "ANA", 11, std::vector{"DEZ_018", "STARTER_GRASS"});
  ben = std::make_unique<Older>(first, "BEN", 22, std::vector{"DEZ_018", "DEZ_018"});
  const TradeJournal journal(*ana->game);
  ana->client.connect({.port = port}, "X");
  // Giving up on the relay takes both age and patience: 6 days with 330 seconds of trying and 8
  // days with 30 change nothing, while 8 days with 330 add the new creature. An entry dated 400
  // days ahead is given up as well.
  for (const auto& [days, minutes, left] : {std::tuple(6, 5, 2u), {8, 0, 2u}, {8, 5, 3u}, {-400, 5, 4u}}) {  // the last: a wrong clock
    SCOPED_TRACE(days);
    const double at = double(ana->bench.clock.wall()) - days * 24 * 60 * 60;
    // ana already has his first creature from the case before, so the last case uses his second.
    const Value sent = ana->home()->pack(1), got = ben->home()->pack(days < 0 ? 2 : 1), where = ana->client.address().text();
    ASSERT_TRUE(
        journal.add(table({{"id", "m1"}, {"key", std::string(32, 'a')}, {"sent", sent}, {"got", got}, {"at", at}, {"relay", where}})));
    InterruptedTrades trades(ana->client);
    trades.loadEntries(*ana->game, ana->home());
    for (int second = 0; second < 30 + 60 * minutes; ++second) {
      pump(1);
      trades.update(now);
    }
    EXPECT_EQ(ana->everybody().size(), left);
    EXPECT_EQ(ana->saves.tradePending(ana->saves.saveFilename()).value_or(true), trades.hasEntries());
    (void)journal.remove("m1");
  }
}

// At a table in a room they share, both may sit down again and again.
TEST_F(Trades, BeginAnewWhenAPlayerLeavesTheTable) {
  open();
  ana = std::make_unique<Older>(first, "ANA", 11, std::vector{"DEZ_018", "STARTER_GRASS"});
  ben = std::make_unique<Older>(first, "BEN", 22, std::vector{"DEZ_018", "DEZ_018"});
  sitDown();
  Trade here(*ana->game, ana->client, ana->home());
  // ben sits down with a new Trade on the same client, while ana keeps hers throughout: it has to
  // notice by itself that he left.
  const auto sit = [&] { return std::make_unique<Trade>(*ben->game, ben->client, ben->home()); };
  auto there = sit();
  const auto play = [&] {
    for (int i = 0; i < 60; ++i) {
      pump(0.05);
      here.update();
      there->update();
    }
  };
  here.offer(1);
  there->offer(1);
  play();
  // She alone agrees, so nothing is exchanged yet. After ben has left, both have to offer and
  // agree again.
  here.agree();
  play();
  EXPECT_TRUE(there->theyAgree);

  Trade::leaveTable(*ben->client.link);
  there = sit();
  play();
  EXPECT_TRUE(here.own.isNone() && here.theirs.isNone());
  EXPECT_EQ(std::exchange(here.notice, ""), "The other player\nleft the table.");
  here.offer(1);
  there->offer(1);
  play();
  here.agree();
  there->agree();
  play();
  // BEN for ana's first creature, then ANA for ben's: both sides have traded.
  EXPECT_EQ(ana->firstOwner() + ben->firstOwner(), "BENANA");
}

// The creature is given a letter after the trade was agreed, while the connection is down.
TEST_F(Trades, LeaveALetterAtHome) {
  Older ana(second, "ANA", 11, {"DEZ_018"}), ben(second, "BEN", 22, {"DEZ_018"});
  Table& save = *ben.game->save;
  // Packed before the letter is given, so exchange must find the creature although its item has
  // changed since.
  const Value his = ben.home()->pack(1);
  gen2::Dez::at(save.child("party"), 1)->item = "PLAIN_MAIL";
  gen2::Mail::held(save)->set(1, table({{"item", "PLAIN_MAIL"}, {"text", "COME HOME"}}));
  ASSERT_TRUE(ben.home()->exchange(his, ana.home()->pack(1), false));
  EXPECT_TRUE(gen2::Mail::held(save)->get(1).isNone());
  EXPECT_EQ(gen2::Mail::stored(save)->get(1)["text"], "COME HOME");
}

// The connection fails after the agreement, and the creature is boarded in the day care before the trade is finished.
TEST_F(Trades, TakeSomebodyFromTheDayCareToo) {
  third = std::make_unique<Cartridge>();
  Older ana(first, "ANA", 11, {"DEZ_018", "STARTER_GRASS"}), ben(second, "BEN", 22, {"DEZ_018", "DEZ_018"});
  Third eve(*third, "EVE", 33, {7, 1}), ida(*third, "IDA", 44, {4});
  // The function yields the place where a guest is kept, which differs between the generations.
  // For eve it puts a new table into the session with each call, so a case may call it just once.
  const std::tuple<TradePlayer*, Value, std::function<Table&()>> cases[] = {
      {&ana, ben.home()->pack(1), [&]() -> Table& { return ana.game->save->child("daycare"); }},
      {&ben, ana.home()->pack(1), [&]() -> Table& { return ben.game->save->child("dayCare").child("lady"); }},
      {&eve, ida.home()->pack(1), [&]() -> Table& { return *(eve.running().session->secondDaycare = table()); }}};
  for (const auto& [player, got, stay] : cases) {
    const auto home = player->home();
    const Value sent = home->pack(1);
    Table& party = player == &eve ? *eve.running().session->party : player->game->save->child("party");
    // Moves the first creature to the day care after it was packed, then closes the gap in the
    // party.
    stay().set("dez", party.get(1));
    party.set(1, party.get(2));
    party.set(2, {});
    ASSERT_TRUE(home->has(sent));
    ASSERT_TRUE(home->exchange(sent, got, false));
    EXPECT_FALSE(home->has(sent));
    EXPECT_TRUE(home->has(got));
    // The day care is not counted, so 2 means that the newcomer joined the creature that stayed
    // behind, and did not take the guest's place.
    EXPECT_EQ(player->everybody().size(), 2u);
  }
}

// The day care stores letters apart from the creatures: the traded one's letter goes home, the other guest keeps its own.
TEST_F(Trades, LeaveALetterOfTheDayCareAtHome) {
  third = std::make_unique<Cartridge>();
  Third eve(*third, "EVE", 33, {7, 1, 4}), ida(*third, "IDA", 44, {4});
  const auto home = eve.home();
  const Value sent = home->pack(1);
  Table& party = *eve.running().session->party;
  auto letter = [](const char* words) { return table({{"message", table({{"words", words}, {"itemId", 121}})}}); };
  // Letters and steps are matched to the guests by index: 9 steps belong to the traded one, 7 to
  // the other.
  const Ref<Table> stay = table({{"mail", list({letter("his"), letter("hers")})}, {"steps", list({9, 7})}});
  stay->set(1, party.get(1));
  stay->set(2, party.get(2));
  party.set(1, party.get(3));
  party.set(2, {});
  party.set(3, {});
  eve.running().session->daycare = stay;
  ASSERT_TRUE(home->exchange(sent, ida.home()->pack(1), false));
  EXPECT_EQ(eve.running().session->mail->get(gen3::Mail::OF_PARTY + 1)["words"], "his");
  // The guest that stays moves up from place 2 to 1. Its letter and its 7 steps have to move
  // along, or it would take over those of the traded one.
  EXPECT_EQ(stay->get(1)["species"], 1);
  EXPECT_TRUE(stay->get(2).isNone() && stay->get("mail")[2].isNone());
  EXPECT_EQ(stay->get("mail")[1]["message"]["words"], "hers");
  EXPECT_EQ(stay->get("steps")[1], 7);
}

// Players are told beforehand what a creature keeps and loses in the other generation, or why it cannot go there.
TEST_F(Trades, GoToTheOtherGenerationAndBack) {
  Older ana(first, "ANA", 11, {"DEZ_018"}), ben(second, "BEN", 22, {"DEZ_018"});
  const auto here = ana.home(), there = ben.home();
  const Value hers = here->pack(1);
  Value his = there->pack(1);
  // Changes the packed record alone. exchange must still match it to ben's creature, whose own
  // item was not touched.
  his.table()->set("item", "BERRY");
  ASSERT_TRUE(here->canReceive(his));
  ASSERT_TRUE(there->canReceive(hers));
  EXPECT_EQ(*here->changes(hers, hers), "");
  EXPECT_NE(there->changes(his, hers)->find("Lost:\nFriendship, Kivrus, met data"), std::string::npos);
  EXPECT_NE(here->changes(hers, his)->find("Friendship:\n70"), std::string::npos);
  EXPECT_TRUE(here->exchange(hers, his, false));
  const Value came = here->pack(1);
  EXPECT_EQ(came["catchRate"], 45);
  // So far the exchange was made on ana's side alone, so ben still has the original to give for
  // the one that returns. The fields compared must survive both conversions.
  ASSERT_TRUE(there->exchange(his, came, false));
  const Value home = there->pack(1);
  for (const char* field : {"species", "level", "exp", "item", "ot", "otId"}) EXPECT_EQ(home[field], his[field]) << field;

  // Each case spoils one field and expects the exact text for the player. 16 is one above the
  // highest DV, and 1e300 is finite but fits no integer level.
  const std::tuple<const char*, Value, const char*> cases[] = {
      {"isEgg", true, "Gen 1 cannot represent eggs."},
      {"dex", 9999, "Only one of your games has this species."},
      {"moves", list({list({"OWN_WAY", 5, 0})}), "Only one of your games has move OWN WAY."},
      {"item", "BITTER_BERRY", "Time Capsule conversion refused: item"},
      {"dvs", list({1, 2, 3, 16}), "Time Capsule conversion refused: The source DVs are invalid."},
      {"statExp", list({-1, 0, 0, 0, 0}), "That one cannot\ncome here."},
      {"level", 1e300, "The source level is invalid."},
      {"ot", "{PLAYER}", "The destination cannot represent this nickname or trainer name without changing it."}};
  for (const auto& [field, value, why] : cases) {
    // A deep copy, so that the spoiled field of one case does not remain in his for the next.
    const Value changed = deepCopy(his);
    changed.table()->set(field, value);
    const auto refused = here->canReceive(changed);
    ASSERT_FALSE(refused) << field;
    EXPECT_EQ(refused.error(), why);
  }
}

}  // namespace
}  // namespace links
