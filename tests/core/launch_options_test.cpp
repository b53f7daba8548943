#include "core/launch_options.hpp"

#include <gtest/gtest.h>

#include <map>

namespace core {
namespace {

struct LaunchTest : testing::Test {
  std::map<std::string, std::string> environment;
  std::string startUri, intent;
  int intentAsked = 0;
  LaunchOptions options{{.environment = [this](const std::string& name) -> std::optional<std::string> {
                           auto at = environment.find(name);
                           return at == environment.end() ? std::nullopt : std::optional(at->second);
                         },
                         .startUri = [this] { return startUri; },
                         .intentGame =
                             [this] {
                               ++intentAsked;
                               return intent;
                             }}};

  LaunchRequest resolve(std::vector<std::string> arguments = {}) { return options.resolveRequest(arguments); }
};

std::string text(std::optional<bool> flag) { return flag ? *flag ? "on" : "off" : "-"; }

std::string text(const LaunchUri& uri) {
  return uri.game + (uri.gameSpecified ? "!" : "") + "," + uri.cart + (uri.cartSpecified ? "!" : "") + "," + uri.slot + "," +
         text(uri.launcher) + text(uri.sync) + text(uri.update) + text(uri.updateMods);
}
std::string text(const LaunchTasks& tasks) { return text(tasks.sync) + (tasks.update ? " update" : "") + (tasks.mods ? " mods" : ""); }

}  // namespace

TEST(LaunchUri, ReadsWhatItIsGiven) {
  const std::string longest(64, 'x');
  for (const auto& [uri, expected] : std::initializer_list<std::pair<std::string, std::string>>{
           {"TARNWICK++://Launch/?GAME=Semmet#top", "semmet!,,,----"},
           {"tarnwick++://launch", ",,,----"},
           {"tarnwick++://launch?game=semmet&&game=tobrin&launcher&=5", "semmet!,,,on---"},
           {"tarnwick++://launch?game=nonsense&cart=&slot=%20my+2%20&launcher=maybe", "!,!,my+2,----"},
           {"tarnwick++://launch?game=bk&cart=" + longest + "&sync=OFF&update=%31&update_mods=no", "brakken!," + longest + "!,,-offonoff"},
           {"tarnwick++://launch?game=to&cart=" + longest + "x", "torvane!,!,,----"},
           {"tarnwick++://launch?cart=moon%20run", ",!,,----"},
           {"tarnwick++://launch#?game=semmet", ",,,----"},
       }) {
    auto parsed = LaunchOptions::parseURI(uri);
    ASSERT_TRUE(parsed) << uri;
    EXPECT_EQ(text(*parsed), expected) << uri;
  }
  for (const char* uri : {"", "semmet", "tarnwick++://launch/x?game=semmet", "tarnwick++://other?game=semmet", "tarnwick://launch"}) {
    EXPECT_FALSE(LaunchOptions::isLaunchURI(uri)) << uri;
    EXPECT_FALSE(LaunchOptions::parseURI(uri)) << uri;
  }
  for (const char* uri : {"tarnwick++://launch?game=%zz", "tarnwick++://launch?x=%4", "tarnwick++://launch?%"}) {
    EXPECT_TRUE(LaunchOptions::isLaunchURI(uri)) << uri;
    EXPECT_FALSE(LaunchOptions::parseURI(uri)) << uri;
  }
}

TEST(LaunchUri, BuildsWhatItReads) {
  LaunchUri wanted{.slot = " my slot ", .update = true};
  EXPECT_EQ(LaunchOptions::uriFor("T", wanted), "tarnwick++://launch?game=tobrin&slot=my%20slot&update=1");
  EXPECT_EQ(LaunchOptions::uriFor("tobrin", {.cart = "a b"}), "tarnwick++://launch?game=tobrin");
  EXPECT_EQ(LaunchOptions::uriFor("nobody"), "");
  LaunchUri full{.game = "velmar",
                 .cart = "moon-run",
                 .slot = "ä&=",
                 .gameSpecified = true,
                 .cartSpecified = true,
                 .launcher = false,
                 .sync = true,
                 .update = false,
                 .updateMods = true};
  EXPECT_EQ(text(*LaunchOptions::parseURI(LaunchOptions::uriFor("velmar", full))), text(full));
}

TEST_F(LaunchTest, TheFirstSourceThatNamesAnEditionWins) {
  environment = {{"VASTREL_GAME", "vessik"}, {"VASTREL_LAUNCH", "ostrel"}};
  EXPECT_EQ(resolve({"tarnwick", "--game", "S"}).game, "semmet");
  EXPECT_EQ(resolve({"--game=nonsense", "--game=tobrin"}).game, "vessik");
  EXPECT_EQ(resolve({"--game"}).game, "vessik");
  environment["VASTREL_GAME"] = "?";
  EXPECT_EQ(resolve().game, "ostrel");
  startUri = "tarnwick++://launch?game=nonsense";
  EXPECT_EQ(resolve().game, "");  // the URI's key counts although it names nothing
  EXPECT_EQ(resolve({"--game=nonsense"}).game, "");
  EXPECT_EQ(resolve({"--game=tobrin"}).game, "tobrin");
  startUri = "tarnwick++://launch?slot=2";
  EXPECT_EQ(resolve().game, "ostrel");
  EXPECT_EQ(intentAsked, 1);
}

TEST_F(LaunchTest, SlotCartAndLauncher) {
  environment = {{"VASTREL_SLOT", " 3 "}, {"VASTREL_FORCE_LAUNCHER", "1"}};
  auto request = resolve({"--slot= ", "--cart", "moon run"});
  EXPECT_EQ(request.slot, "3");
  EXPECT_EQ(request.cart, "");
  EXPECT_TRUE(request.cartSpecified);
  EXPECT_TRUE(request.launcher);
  EXPECT_FALSE(resolve({"--cart"}).cartSpecified);

  startUri = "tarnwick++://launch?cart=moon-run&slot=slot2&launcher=0";
  request = resolve({"--launcher=1"});
  EXPECT_EQ(request.slot, "slot2");
  EXPECT_EQ(request.cart, "moon-run");
  EXPECT_FALSE(request.launcher);
  request = resolve({"-launcher", "--cart="});
  EXPECT_TRUE(request.launcher);
  EXPECT_EQ(request.cart, "");
  EXPECT_TRUE(request.cartSpecified);
}

TEST_F(LaunchTest, Tasks) {
  EXPECT_EQ(text(resolve().tasks), "-");
  EXPECT_EQ(text(resolve({"--sync", "--no-sync", "-updatemods", "--update"}).tasks), "off update mods");
  environment = {{"VASTREL_LAUNCH_SYNC", "0"}, {"VASTREL_LAUNCH_UPDATE", "1"}, {"VASTREL_LAUNCH_UPDATE_MODS", "yes"}};
  EXPECT_EQ(text(resolve().tasks), "off update");
  startUri = "tarnwick++://launch?sync=1&update=0&update_mods";
  EXPECT_EQ(text(resolve().tasks), "on mods");
  EXPECT_EQ(text(resolve({"--no-updatemods", "--update"}).tasks), "on update");

  auto request = options.fromGame("v");
  ASSERT_TRUE(request);
  EXPECT_EQ(request->game + "," + request->source + "," + text(request->tasks), "vessik,intent,on");
  EXPECT_FALSE(options.fromGame("nobody"));
}

TEST(LaunchOptions, ShortcutCommand) {
  EXPECT_EQ(LaunchOptions::commandFor("vessik", "2", {.sync = false, .update = true}), "--game=vessik --slot=2 --update --no-sync");
  EXPECT_EQ(LaunchOptions::commandFor("vessik", "", {.mods = true}), "--game=vessik --update-mods");
}

TEST(LaunchOptions, SlotsByPlaceOrId) {
  std::vector<std::string> slots = {"slot4", "slot1", "slot9"};
  std::string active;
  auto select = [&](std::string_view slot) {
    active.clear();
    std::string chosen = LaunchOptions::selectSlot(
        slot, [&] { return slots; }, [&](const std::string& id) { active = id; });
    EXPECT_EQ(chosen, active);
    return chosen;
  };
  EXPECT_EQ(select("2"), "slot1");
  EXPECT_EQ(select("slot9"), "slot9");
  for (const char* missing : {"9", "0", "-1", "slot2", ""}) EXPECT_EQ(select(missing), "") << missing;
  slots.push_back("9");
  EXPECT_EQ(select("9"), "9");
  auto broken = []() -> std::vector<std::string> { throw std::runtime_error("no disk"); };
  EXPECT_EQ(LaunchOptions::selectSlot("1", broken, [](const std::string&) {}), "");
}

}  // namespace core
