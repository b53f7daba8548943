// The presence with a fake Discord, which records what it receives and sends what the test wants.
#include "shell/discord_presence.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <filesystem>

#include "base/json.hpp"
#include "base/logger.hpp"
#include "host/system_scripted.hpp"
#include "host/threads.hpp"
#include "tests_support.hpp"

namespace shell {

using events::Event;
using testing::ElementsAre;

// A frame is the opcode and the body's length, four bytes each with the lowest first, and then the
// body. framed(1, "{}") starts with 1 0 0 0 2 0 0 0.
static std::string framed(uint32_t opcode, std::string_view body) {
  std::string frame;
  for (uint32_t number : {opcode, uint32_t(body.size())})
    for (int i = 0; i < 4; ++i) frame += char(number >> 8 * i & 255);
  return frame + std::string(body);
}

// The state lies here and not in the Line, so it outlasts a connection and a test can look at it
// across reconnects. The three switches set whether a connection succeeds, whether the greeting is
// refused, and whether sending fails.
struct FakeDiscord {
  bool running = true, refuses = false, hungUp = false;
  int tries = 0;
  std::vector<std::pair<int, Value>> heard;
  std::string says;

  struct Line : host::Stream {
    explicit Line(FakeDiscord& d) : discord(d) {}
    Result<size_t> send(std::string_view bytes) override {
      if (discord.hungUp) return fail("gone");
      // The first byte is enough for these small opcodes, and the body follows the 8 bytes of the
      // header. This relies on one whole frame for each send.
      discord.heard.emplace_back(bytes[0], Json::decode(bytes.substr(8)).value_or(Value()));
      // Opcode 0 is the greeting. It is answered with 1, or with 2 to refuse it.
      if (bytes[0] == 0) discord.says = framed(discord.refuses ? 2 : 1, "{}");
      return bytes.size();
    }
    Result<std::string> receive(size_t most, double) override {
      // At most the wanted number of bytes is handed out and the rest kept, so a frame can be read
      // in pieces. An empty string means that nothing is waiting.
      std::string part = discord.says.substr(0, most);
      discord.says.erase(0, part.size());
      return part;
    }
    bool open() const override { return true; }
    FakeDiscord& discord;
  };
  // First and second line of the activities since the last call.
  std::vector<std::string> activities() {
    std::vector<std::string> lines;
    // The exchange empties the record, so the next call sees only what came after this one.
    // Messages without an activity, such as the greeting, are passed over.
    for (const auto& [opcode, message] : std::exchange(heard, {}))
      if (Value activity = message["args"]["activity"]; activity.isTable())
        lines.push_back(std::string(activity["details"].text()) + " / " + std::string(activity["state"].text()));
    return lines;
  }
};

struct DiscordPresenceTest : testing::Test {
  DiscordPresenceTest() { game->data = table({{"kivvet", table({{"MOSSIT", table({{"name", "Mossit"}})}})}}); }

  void enter(const char* map) { bench.runtime.emit(Event::MapEntered, table({{"mapId", map}, {"map", table()}})); }
  void hear(const std::string& secret) {
    discord.says = framed(1, Json::encode(table({{"evt", "ACTIVITY_JOIN"}, {"data", table({{"secret", secret}})}})).value());
    presence.update();
  }

  // Members are built in this order: the game and the links need the bench, and the presence needs
  // the links.
  tests::Bench bench;
  host::ScriptedSystem system;
  FakeDiscord discord;
  Ref<core::Game> game = make<core::Game>(bench.services());
  DiscordPresence::Links links{system,
                               bench.clock,
                               bench.runtime,
                               bench.versions,
                               "1234567890123456789",
                               [this](const std::string& path) -> Result<std::unique_ptr<host::Stream>> {
                                 // Only the first socket is counted, so a search through several
                                 // of them is one try.
                                 discord.tries += path == "/tmp/discord-ipc-0";
                                 if (!discord.running) return fail("nobody");
                                 return std::make_unique<FakeDiscord::Line>(discord);
                               }};
  DiscordPresence presence{links};
};

TEST_F(DiscordPresenceTest, TellsAtMostEveryTwoSecondsAndOnlyNews) {
  presence.init(game);
  EXPECT_THAT(discord.activities(), ElementsAre("Title screen / At the title screen"));
  bench.clock.time = 3;
  // The first map is told at once, as 3 seconds have passed since the title. The other two fall
  // within its two seconds; at 4.9 it is still too early, and at 5 only the latest, HARBOUR, is
  // told.
  for (const char* map : {"MILL_ROAD", "OLD_MILL", "HARBOUR"}) enter(map);
  EXPECT_THAT(discord.activities(), ElementsAre("MILL ROAD / Exploring the overworld"));
  bench.clock.time = 4.9;
  presence.update();
  EXPECT_THAT(discord.activities(), ElementsAre());
  bench.clock.time = 5;
  presence.update();
  EXPECT_THAT(discord.activities(), ElementsAre("HARBOUR / Exploring the overworld"));
  bench.clock.time = 9;
  // Enough time has passed, but the text would be the same, so nothing is sent.
  enter("HARBOUR");
  EXPECT_THAT(discord.activities(), ElementsAre());
}

TEST_F(DiscordPresenceTest, KnowsWhatIsFought) {
  presence.init(game);
  enter("HARBOUR");
  struct Case {
    Ref<Table> battle;
    const char* line;
  };
  Ref<Table> ana = table({{"trainer", table({{"name", "ANA"}})}});
  // A species without an entry in the data is shown by its id with spaces for underscores, and a
  // missing level leaves out the "Lv". A trainer without a name and an unknown kind have lines of
  // their own.
  const Case cases[] = {{table({{"kind", "wild"}, {"species", "MOSSIT"}, {"level", 7}}), "Battling wild Mossit Lv7"},
                        {table({{"kind", "wild"}, {"species", "ODD_ONE"}}), "Battling wild ODD ONE"},
                        {table({{"kind", "trainer"}, {"battle", ana}}), "Battling ANA"},
                        {table({{"kind", "trainer"}}), "Trainer battle"},
                        {table({{"kind", "link"}}), "Link battle"},
                        {table({{"kind", "ghost"}}), "In battle"}};
  // Drops what the start and the map have sent, so that each case sees its own line.
  discord.activities();
  for (const Case& c : cases) {
    // Ten seconds take each case past the limit of two.
    bench.clock.time += 10;
    bench.runtime.emit(Event::BattleStarted, c.battle);
    EXPECT_THAT(discord.activities(), ElementsAre(std::string(c.line) + " / HARBOUR"));
  }
  bench.clock.time += 10;
  bench.runtime.emit(Event::BattleEnded, table());
  EXPECT_THAT(discord.activities(), ElementsAre("HARBOUR / Exploring the overworld"));
}

TEST_F(DiscordPresenceTest, TriesAgainAfterHalfAMinuteAndSaysOnceThatNobodyIsThere) {
  discord.running = false;
  size_t lines = Logger::history().size();
  presence.init(game);
  // init makes the first try, and the next ones come at 30 and 60; 10, 29 and 31 are too early.
  // All three failures leave a single line in the log.
  for (double time : {10., 29., 30., 31., 60.}) {
    bench.clock.time = time;
    presence.update();
  }
  EXPECT_EQ(discord.tries, 3);
  EXPECT_EQ(Logger::history().size(), lines + 1);
  discord.running = true;
  // The socket opens now but the greeting is refused, which counts as a failure too: the next try
  // comes at 120.
  discord.refuses = true;
  bench.clock.time = 90;
  presence.update();
  EXPECT_THAT(discord.activities(), ElementsAre());
  discord.refuses = false;
  bench.clock.time = 120;
  presence.update();
  EXPECT_EQ(discord.activities().size(), 1u);

  // Sending fails at 130, so the connection is given up and the half minute runs from there, to
  // 160. The map entered meanwhile is told after reconnecting.
  discord.hungUp = true;
  bench.clock.time = 130;
  enter("HARBOUR");
  discord.hungUp = false;
  bench.clock.time = 159;
  presence.update();
  EXPECT_THAT(discord.activities(), ElementsAre());
  bench.clock.time = 160;
  presence.update();
  EXPECT_THAT(discord.activities(), ElementsAre("HARBOUR / Exploring the overworld"));
}

TEST_F(DiscordPresenceTest, AFriendJoins) {
  std::vector<std::string> asked;
  auto listening = bench.runtime.on(
      Event::DiscordJoinRequested,
      [&](const Value& payload) {
        asked.push_back(std::string(payload["kind"].text()) + " " + std::string(payload["code"].text()) + " " + toText(payload["invite"]));
      },
      0, "test");
  Value returned;
  game->returnToLauncher = [&](const Value& options) { returned = options; };
  presence.init(game);

  const std::string token(32, 'a');
  // The code is passed on as it came, while the invite is in small letters. A room join has no
  // invite.
  hear("join:i:" + std::string(32, 'A'));
  hear("join:r:room");
  EXPECT_THAT(asked, ElementsAre("i " + std::string(32, 'A') + " " + token, "r room nil"));
  EXPECT_EQ(returned["tab"], "online");
  // This is still the invite of the first join; the room join did not replace it.
  EXPECT_EQ(returned["invite"], token);

  // Neither during a link session nor in battle may a join interrupt the game, so the count stays
  // at two.
  game->linkSession = true;  // connected to another player
  hear("join:i:" + token);
  game->linkSession = {};
  bench.runtime.emit(Event::BattleStarted, table({{"kind", "wild"}}));
  hear("join:i:" + token);
  EXPECT_EQ(asked.size(), 2u);

  discord.heard.clear();
  // Opcode 3 is a ping and must be answered with opcode 4 and the same body.
  discord.says = framed(3, "{\"a\":1}");
  presence.update();
  ASSERT_EQ(discord.heard.size(), 1u);
  EXPECT_EQ(discord.heard[0].first, 4);
  EXPECT_EQ(discord.heard[0].second["a"], 1);

  // The length becomes 2147483647. Such a frame must end the connection instead of being waited
  // for, which the new try after half a minute shows.
  discord.says = framed(1, "").replace(4, 4, "\xff\xff\xff\x7f");  // a frame with an enormous length
  int tries = discord.tries;
  presence.update();
  bench.clock.time += 31;
  presence.update();
  EXPECT_GT(discord.tries, tries);
}

TEST_F(DiscordPresenceTest, TheLobbyShowsWhileItsTokenIsValid) {
  std::string joined;
  presence.joinHandler = [&](const std::string& token) { joined = token; };
  EXPECT_TRUE(presence.ensureLauncher());
  const std::string token = "0123456789abcdef0123456789abcdef";
  // Takes the newest message and empties the record. Something must have changed before each call,
  // because back() needs a message to return.
  auto last = [&] {
    bench.clock.time += 5;
    presence.update();
    Value activity = discord.heard.back().second["args"]["activity"];
    discord.activities();
    return activity;
  };
  EXPECT_EQ(last()["details"], "In the launcher");
  presence.setJoinSecret(token);
  Value lobby = last();
  EXPECT_EQ(lobby["state"], "Waiting in a lobby");
  // The party's id shows just the first 16 of the token's 32 characters.
  EXPECT_EQ(lobby["party"]["id"], "vastrel-0123456789abcdef");
  EXPECT_EQ(lobby["party"]["size"][2], 2);
  EXPECT_EQ(lobby["secrets"]["join"], "join:i:" + token);
  // A token of 31 characters is not valid and takes the lobby away.
  presence.setJoinSecret(token.substr(1));
  EXPECT_TRUE(last()["party"].isNone());
  hear("join:i:" + token);
  EXPECT_EQ(joined, token);

  presence.init(game);
  // Once a game has been given to init, the launcher's presence is not started again.
  EXPECT_FALSE(presence.ensureLauncher());
  discord.heard.clear();
  presence.shutdown();
  // First an empty activity clears what is shown, then opcode 2 closes the line. Later events send
  // nothing.
  ASSERT_EQ(discord.heard.size(), 2u);
  EXPECT_TRUE(discord.heard[0].second["args"]["activity"].isNone());
  EXPECT_EQ(discord.heard[1].first, 2);
  enter("HARBOUR");
  EXPECT_EQ(discord.heard.size(), 2u);
}

TEST_F(DiscordPresenceTest, StaysOffWhereNobodyAskedForIt) {
  // It is enough that one of these variables is set: the empty VASTREL_DRIVER switches the
  // presence off as well.
  for (auto [name, value] : {std::pair("VASTREL_NO_DISCORD", "1"), {"VASTREL_DRIVER", ""}, {"VASTREL_AUTOPILOT", "x"}}) {
    system.variables = {{name, value}};
    presence.init(game);
    EXPECT_FALSE(presence.enabled()) << name;
  }
  system.variables.clear();
  system.name = "Android";
  presence.init(game);
  EXPECT_FALSE(presence.enabled());
  system.name = "Linux";
  links.application = "";
  DiscordPresence unknown(links);
  unknown.init(game);
  EXPECT_FALSE(unknown.enabled());
  // Being off means that not even a connection was tried.
  EXPECT_EQ(discord.tries, 0);
}

TEST_F(DiscordPresenceTest, PlacesHaveNamesForPeople) {
  presence.init(game);
  game->data->set("field", table({{"townMap", table({{"locations", table({{"MILL", table({{"name", "<KV><VT> MILL"}})}})}})}}));
  // The name from the town map comes before the id, with its two markers written out as KIVVET.
  EXPECT_EQ(presence.locationName("MILL", {}), "KIVVET MILL");
  // A label is split where a small letter meets a capital, but not before a digit.
  EXPECT_EQ(presence.locationName("X_1", table({{"label", "HomeTown2F"}})), "Home Town2F");
  EXPECT_EQ(presence.locationName("X_1", {}), "X 1");
  EXPECT_EQ(presence.locationName({}, {}), "");
  // What the world itself calls the place goes before the town map.
  game->set("world", table({{"landmarkName", function([](Args) { return Results("The Old Mill"); })}}));
  EXPECT_EQ(presence.locationName("MILL", {}), "The Old Mill");
  bench.versions.set("brakken");
  // Here the prefix goes and words are put in small letters after their first letter: B2F becomes
  // B2f, while in 2F the F is the first letter and stays.
  EXPECT_EQ(presence.locationName("MAP_NORTH_HALL_B2F", {}), "North Hall B2f");
  EXPECT_EQ(presence.locationName("BK_HALL_2F", {}), "Hall 2F");
  bench.versions.set("torvane");
  EXPECT_EQ(presence.locationName("TN_HALL_2F", {}), "Hall 2F");
}

TEST_F(DiscordPresenceTest, SpeaksThroughARealSocket) {
  auto folder = std::filesystem::temp_directory_path() / ("tarnwick-discord-" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  sockaddr_un address{AF_UNIX, {}};
  (folder / "discord-ipc-3").string().copy(address.sun_path, sizeof address.sun_path - 1);
  int listener = socket(AF_UNIX, SOCK_STREAM, 0);
  ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
  // Listening starts before the client connects, so the connection can wait even if the thread has
  // not reached accept yet.
  listen(listener, 1);
  std::string heard;
  auto server = host::Thread::start([&] {
    int line = accept(listener, nullptr, nullptr);
    char buffer[4096];
    bool greeted = false;
    // read gives 0 when the client closes, which ends the loop. The presence must therefore be
    // destroyed before join, or the thread would wait on.
    for (ssize_t count; (count = read(line, buffer, sizeof buffer)) > 0; greeted = true) {
      heard.append(buffer, size_t(count));
      std::string ready = framed(1, "{\"evt\":\"READY\"}");
      if (!greeted) (void)!write(line, ready.data(), ready.size());
    }
    close(line);
  });
  // The path ends in a slash, and the socket is number 3: both must still lead the search to it.
  system.variables["XDG_RUNTIME_DIR"] = folder.string() + "/";
  links.connect = [](const std::string& path) { return host::connectLocal(path); };
  {
    DiscordPresence real(links);
    real.init(game);
    EXPECT_TRUE(real.enabled());
  }
  server->join();
  close(listener);
  std::filesystem::remove_all(folder);
  // The stream is searched as raw text, since one read may hold several frames or part of one.
  for (const char* part : {"\"client_id\":\"1234567890123456789\"", "SUBSCRIBE", "Title screen"})
    EXPECT_THAT(heard, testing::HasSubstr(part));
}

}  // namespace shell
