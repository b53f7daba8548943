// The options screen, and the screens where the player spends time and coins.
#include <gtest/gtest.h>

#include "core/option_rows.hpp"
#include "gen1/screens/player.hpp"
#include "mods/mods_fixture.hpp"
#include "render/key_capture.hpp"

namespace gen1 {
namespace {

// Counts how often options are applied and written. Writing does nothing else, so nothing is
// stored, while applying still hands the bindings to the input so that tests can see them act.
struct Counting : Game {
  using Game::Game;
  int applied = 0, written = 0;
  void applyOptions() override {
    ++applied;
    input->applyBindings(options->get("bindings"));
  }
  void writeOptions() override { ++written; }
};

struct OptionsPlayer : Player {
  Ref<Counting> counting = make<Counting>(services());
  OptionsPlayer() {
    // The tables are copied while `game` is still the one made by the base class. The next line
    // replaces it, and from then on presses go to the counting game.
    for (const auto& [name, table] : *game->data) counting->data->set(name, table);
    game = counting;
    registerScreens(*game);
    input->init(false);
    game->screens.push(*game, "OptionsMenu");
  }
  const Value& option(const char* key) { return game->options->get(key); }
};

}  // namespace

TEST(OptionsMenu, EveryChangeActsAtOnceAndIsWrittenOnceAtTheEnd) {
  OptionsPlayer p;
  p.press("drrl");  // text speed: medium after fast, slow, and back
  EXPECT_EQ(p.option("textSpeed"), 3);
  p.press("dr");
  EXPECT_TRUE(p.option("animations").is(false));
  p.press(
      "uuru"
      "r");  // the page's title: the next page; its last row
  EXPECT_EQ(p.option("battleBg"), "black");
  // Three changes of the text speed, one of the animations and one of the page after it. Turning a
  // page does not count.
  EXPECT_EQ(p.counting->applied, 5);
  EXPECT_EQ(p.counting->written, 0);
  p.press("b");
  EXPECT_EQ(p.counting->written, 1);
  EXPECT_EQ(p.top(), "");

  p.game->screens.push(*p.game, "OptionsMenu");
  // Turns pages and moves the cursor without touching a value, so closing the screen must not
  // write again.
  p.press("rrrldub");
  EXPECT_EQ(p.counting->written, 1) << "nothing was changed";
}

TEST(OptionsMenu, AKeyIsBoundWithoutPressingAnything) {
  OptionsPlayer p;
  // K starts out as the key of B, so giving it to A below has to take it away there.
  p.game->options->set("bindings", table({{"b", "k"}}));
  p.press("lluuuuuuua");  // the controls, from the last row up: A
  p.steps(2);
  auto menu = p.game->stack->top();
  EXPECT_TRUE(menu->onKeyPressed("k"));
  EXPECT_TRUE(menu->onKeyPressed("k")) << "it repeats while it is held";
  // Letting go still belongs to the question, and afterwards the same key is no longer swallowed.
  EXPECT_TRUE(menu->onKeyReleased("k"));
  EXPECT_FALSE(menu->onKeyPressed("k"));
  EXPECT_EQ(p.option("bindings")["a"]["key"], "k");
  EXPECT_TRUE(p.option("bindings")["b"].isNone()) << "a key does one thing";
  EXPECT_EQ(p.input->keyBindings["k"], "a");
  const render::KeyCapture shown(*p.game, {});
  EXPECT_EQ(shown.boundTo("start", 17), "ESC, KEYPAD ENTER");
  EXPECT_EQ(shown.boundTo("up", 17), "UP, W, PAD UP");

  p.press("a");
  p.steps(2);
  p.input->gamepadpressed("x");
  p.steps(1);
  p.input->gamepadreleased("x");
  EXPECT_EQ(p.option("bindings")["a"]["pad"], "x");
  // Key and pad button are kept side by side, so binding one leaves the other alone.
  EXPECT_EQ(p.option("bindings")["a"]["key"], "k");
  EXPECT_FALSE(p.input->captureArmed);

  p.press("a");
  // With no press at all the question gives up by itself and must not leave the input waiting for
  // a button.
  p.steps(400);
  EXPECT_FALSE(p.input->captureArmed) << "nobody pressed anything";
  p.press("dddddda");  // the last row: reset
  EXPECT_EQ(p.option("bindings").table()->size(), 0u) << "as at first";
  EXPECT_FALSE(p.input->keyBindings.contains("k"));
  p.press("b");
  EXPECT_EQ(p.top(), "");
}

TEST(OptionsMenu, NoButtonIsLeftWithoutAKey) {
  OptionsPlayer p;
  p.press("lluuuuuuua");  // the controls, from the last row up: A
  // Answers a question that is already open, so each call needs a press of A on the row before it.
  // An empty name leaves out that device, and in any case the input must have stopped listening
  // afterwards.
  auto bind = [&](const char* key, const char* pad = "") {
    p.steps(2);
    const auto menu = p.game->stack->top();
    if (*key) {
      menu->onKeyPressed(key);
      menu->onKeyReleased(key);
    }
    if (*pad) {
      p.input->gamepadpressed(pad);
      p.steps(1);
      p.input->gamepadreleased(pad);
    }
    EXPECT_FALSE(p.input->captureArmed);
  };
  bind("f12");
  p.press("a");
  bind("escape");
  p.press("a");
  EXPECT_TRUE(p.option("bindings").isNone()) << "these lead out of the game, and out of this question";
  // The pad's b belonged to B. A takes it over and B gets a in return, so neither is left without
  // a button.
  bind("", "b");
  EXPECT_EQ(p.input->padBindings["b"], "a");
  EXPECT_EQ(p.input->padBindings["a"], "b") << "they change places";
  p.press("a");
  p.steps(2);
  p.input->joystickpressed(nullptr, 2);
  p.steps(1);
  EXPECT_EQ(p.input->joyBindings[2], "a");
  EXPECT_EQ(p.input->joyBindings[1], "b") << "on a joystick, too";
  // For B, START and SELECT.
  for (const char* last : {"z", "return", "space"}) {
    // One row down and A to open the question there. Each round therefore binds the next of the
    // three buttons.
    p.press("da");
    bind(last);
  }
  const auto& keys = p.input->keyBindings;
  // Several keys have just been given to other buttons, and at least one must still lead to A.
  EXPECT_TRUE(std::ranges::any_of(keys, [](const auto& bound) { return bound.second == "a"; }));
  // Tells a key that the player has bound from one that merely works by default.
  EXPECT_TRUE(render::KeyCapture::isChosen(*p.game->options, "space"));
  EXPECT_FALSE(render::KeyCapture::isChosen(*p.game->options, "x"));
}

TEST(OptionsMenu, ModsLetThePlayerChoose) {
  OptionsPlayer p;
  // Closes the screen opened by the constructor, without a write because nothing was changed. It
  // is opened again once the mod is loaded, so that the mod's rows are there.
  p.press("b");
  mods::MemoryFiles files;
  files.files = {{"mods/dusk/manifest.json", R"({"api": 3, "version": "1.0"})"},
                 {"mods/dusk/main.lua", R"(return function(mod) mod.options.define {
                    { key = "sky", label = "SKY", type = "choice", default = 2, choices = { { label = "RED", value = 1 }, { label = "BLUE", value = 2 } } },
                    { key = "stars", type = "toggle", default = true } } end)"}};
  auto loader = make<mods::Loader>(p.services(), mods::ModLinks{.files = &files, .options = [&] { return p.game->options; }});
  loader->load(p.game->data);
  p.game->set("mods", loader);
  p.game->screens.push(*p.game, "OptionsMenu");
  p.press(
      "lurul"
      "ul");  // the last page, from its last row up: the stars, the sky and back, nothing on the manager's row
  // Both values differ from the defaults, which were true and 2, and each is stored under the name
  // of its mod.
  EXPECT_TRUE(p.option("modOptions")["dusk"]["stars"].is(false));
  EXPECT_EQ(p.option("modOptions")["dusk"]["sky"], 1);
  p.press("b");
  EXPECT_EQ(p.counting->written, 1);
}

TEST(TownMap, LeadsOnlyToTownsThatWereSeen) {
  Player p;
  auto place = [](const char* name, int x, int y, bool town) {
    // A place that is no town has no "fly" entry, and the map must not stop there when asked for a
    // flight.
    return table({{"name", name}, {"x", x}, {"y", y}, {"fly", town ? Value(table({{"x", 1}, {"y", 1}})) : Value()}});
  };
  p.game->data->get("field").table()->set("townMap", table({{"locations", table({{"NOOK", place("NOOK", 4, 12, true)},
                                                                                 {"NOOK_HOUSE", place("NOOK", 4, 12, false)},
                                                                                 {"PATH", place("PATH", 4, 8, false)},
                                                                                 {"BARROW", place("BARROW", 4, 4, true)},
                                                                                 {"FARAWAY", place("FARAWAY", 9, 12, true)}})}}));
  p.game->save->set("visited", table({{"NOOK", true}, {"BARROW", true}}));
  // The house shares its spot with NOOK, so the map opens on the town although the player is
  // indoors.
  p.game->save->child("player").set("map", "NOOK_HOUSE");
  // Up from NOOK skips PATH, which is no town, and lands on BARROW. Right stays at NOOK because
  // FARAWAY was not visited, and B answers with nothing.
  const std::pair<const char*, Value> FLIGHTS[] = {{"a", "NOOK"}, {"ua", "BARROW"}, {"ra", "NOOK"}, {"uub", {}}};
  for (const auto& [buttons, town] : FLIGHTS) {
    p.game->screens.push(*p.game, "TownMap", table({{"fly", true}}), p.done());
    p.press(buttons);
    ASSERT_FALSE(p.answers.empty());
    EXPECT_EQ(p.answers.back(), town) << buttons;
  }
  p.game->screens.push(*p.game, "TownMap", Value(), p.done());
  p.press("ua");
  EXPECT_TRUE(p.answers.back().isNone()) << "only looked at";
  EXPECT_EQ(p.answers.size(), 5u);
}

TEST(PrizeCounter, LeavesClosingToWhoeverOpenedIt) {
  Player p;
  Value picked;
  // Whoever opened the counter closes it in here, after noting the number of the prize, counted
  // from 1.
  auto pick = function([&](Args a) {
    picked = a[1];
    p.game->stack->pop();
  });
  auto open = [&] {
    p.game->screens.push(*p.game, "PrizeCounter", list({table({{"name", "MOSS"}, {"cost", 5}}), table({{"name", "FERN"}, {"cost", 9}})}),
                         pick, p.done());
  };
  open();
  p.press("da");
  EXPECT_EQ(picked, 2);
  EXPECT_EQ(p.top(), "");
  open();
  // Up from the first prize goes round to NO THANKS. That calls done() but not pick(), so nobody
  // takes the screen away and it is still on top.
  p.press("ua");
  EXPECT_EQ(p.answers.size(), 1u) << "NO THANKS";
  EXPECT_EQ(p.top(), "PrizeCounter");
}

TEST(SlotMachine, TheLuckySeatPaysMoreAndNoCoinIsLost) {
  Player p;
  SeededRandom random(3);
  core::Services s = p.services();
  // Has its own random numbers with a fixed seed, so the comparison of the two seats comes out the
  // same each time.
  auto game =
      make<Game>(core::Services{s.runtime, s.versions, s.version, s.cache, s.persistence, s.caches, s.clock, random, s.pacing, s.input});
  game->data->set("constants", table({{"coinCap", 9999}}));
  registerScreens(*game);
  game->overworld = make<core::ScreenState>();
  // Seat 2 is the lucky one, and seat 1 serves as the measure for it.
  game->overworld->set("luckySlot", 2);
  p.game = game;
  int wins[3] = {};
  for (int seat : {1, 2}) {
    game->save->set("coins", 5000);
    game->screens.push(*game, "SlotMachine", seat, p.done());
    for (int i = 0, before = 5000; i < 40000; ++i) {
      p.press("a");
      int now = game->save->get("coins").whole();
      // Counts the presses after which there are more coins than before, whatever the amount.
      wins[seat] += now > before;
      before = now;
      ASSERT_GE(now, 0);
      ASSERT_LE(now, 9999);
    }
    // Leaves the machine before the other seat is tried, with a limit in case it does not close.
    for (int i = 0; i < 100 && game->stack->top(); ++i) p.press("ab");
  }
  EXPECT_GT(wins[1], 20);
  EXPECT_GT(wins[2], wins[1] * 5 / 4);
  EXPECT_EQ(p.answers.size(), 2u);

  // Starts at the cap, where any win would go beyond it if it were not cut off.
  game->save->set("coins", 9999);
  game->screens.push(*game, "SlotMachine", 2, Value());
  for (int i = 0; i < 5000; ++i) {
    p.press("a");
    ASSERT_LE(game->save->get("coins").whole(), 9999);
  }
}

TEST(ElevatorShake, TheGroundIsWhereItWas) {
  Player p;
  auto overworld = make<core::ScreenState>(), player = make<core::ScreenState>();
  overworld->set("player", player);
  player->set("py", 64);
  p.game->screens.push(*p.game, "ElevatorShake", overworld, 9, p.done());
  std::set<int> seen;
  int steps = 0;
  for (; p.game->stack->top() && steps < 1000; ++steps) {
    p.steps(1);
    seen.insert(player->get("py").whole());
  }
  // The 9 passed in above is part of the total, and the last step counted is the one in which the
  // screen goes away.
  EXPECT_EQ(steps, 9 + 200 + 1);
  // The ground moves by one pixel to either side of 64 and, as the next line asks, ends where it
  // began.
  EXPECT_EQ(seen, (std::set<int>{63, 64, 65}));
  EXPECT_EQ(player->get("py"), 64);
  EXPECT_EQ(p.answers.size(), 1u);
}

TEST(HallOfFame, TheFirstWinIsWatchedToItsEnd) {
  Player p;
  auto winner = list({table({{"species", "MOSS"}, {"level", 50}})});
  for (bool again : {false, true}) {
    p.game->save->child("hallOfFame").append(winner);
    p.game->screens.push(*p.game, "HallOfFame", p.done());
    int presses = 0;
    for (; p.game->stack->top() && presses < 5000; ++presses) p.press("a");
    // The first time ten presses or more are needed. With an earlier winner on record, fewer than
    // ten lead out of the screen.
    EXPECT_EQ(presses < 10, again) << presses;
    EXPECT_LT(presses, 5000);
  }
  EXPECT_EQ(p.answers.size(), 2u);
}

TEST(SurfingMinigame, KeepsTheBestRide) {
  Player p;
  int best = 0;
  for (bool jumps : {true, false}) {
    p.game->screens.push(*p.game, "SurfingMinigame", p.done());
    for (int i = 0; i < 3000; ++i) {
      p.press(jumps ? "a" : "0");
      // Without jumps each round advances the count by 200, so there are 15 presses instead of
      // 3000.
      i += jumps ? 0 : 199;
    }
    p.press("b");
    EXPECT_EQ(p.top(), "");
    // Keeps the highest score seen so far. If the second ride replaced a better one, the saved
    // value would fall below this and the comparison would fail.
    best = std::max(best, p.game->save->get("surfHiScore").whole());
    EXPECT_GT(best, 0);
    EXPECT_EQ(p.game->save->get("surfHiScore"), best);
  }
  EXPECT_EQ(p.answers.size(), 2u);
}

}  // namespace gen1
