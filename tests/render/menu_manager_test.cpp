/*
 * Drives the mod manager by button presses and checks what it leaves in the options, what it logs
 * and how it looks. `Managed` supplies three mods, one with options of its own, and callbacks that
 * only note their call. The settings tests open the manager, press their way through and leave it,
 * because writing and restarting show up in the log after that.
 */
#include "font_fixture.hpp"
#include "render/manager_state.hpp"
#include "save/mod_settings.hpp"

namespace render {
namespace {

struct Managed : Played {
  ManagerLinks links{
      .installed = list({table({{"id", "b"}, {"name", "Bees"}, {"version", "1.2"}}), table({{"id", "a"}, {"name", "Ants"}}),
                         table({{"id", "old"}, {"name", "Old"}, {"skipped", "needs a newer version of the program"}})}),
      .optionRows = list({table(
          {{"id", "b"},
           {"rows", list({table({{"key", "hum"}, {"type", "toggle"}, {"default", true}}),
                          table({{"key", "size"},
                                 {"label", "Size"},
                                 {"type", "choice"},
                                 {"choices", list({table({{"label", "S"}, {"value", 1}}), table({{"label", "L"}, {"value", 2}})})}})})}})}),
      .status = table({{"errors", list({table({{"mod", "a"}, {"message", "a: no sugar"}})})}}),
      .writeOptions = noting("write"),
      .restart = noting("restart")};

  Ref<ManagerState> open() {
    auto manager = make<ManagerState>(*game, links);
    game->stack->push(manager);
    return manager;
  }
  // Each button is a step of its own, so the order of the list is the order in time.
  void press(std::initializer_list<std::string_view> buttons) {
    for (std::string_view button : buttons) step(button);
  }
  // A mod without a stored switch counts as on.
  bool on(const char* mod) { return save::modEnabled(*game->options, mod, "tobrin").value_or(true); }
};

TEST(ManagerState, SwitchesOrdersAndRestartsOnlyAfterAChange) {
  Managed game;
  game.open();
  // Leaving without a change neither writes nor restarts.
  game.press({"down", "b"});
  EXPECT_EQ(game.log, "");
  EXPECT_EQ(game.game->stack->top(), game.below);

  game.game->options->set("activeProfile", "Mine");
  game.open();
  // Rows are sorted by name, so the cursor starts on Ants although Bees is installed first.
  game.press({"a", "right"});  // Ants off, and behind Bees
  EXPECT_FALSE(game.on("a"));
  EXPECT_TRUE(game.on("b"));
  EXPECT_EQ(save::modOrder(*game.game->options), (std::vector<std::string>{"b", "a", "old"}));
  // The switches no longer match the chosen setup, so its name is dropped.
  EXPECT_TRUE(game.game->options->get("activeProfile").isNone());
  game.press({"right", "right", "down", "a"});  // it is last now; safe mode
  EXPECT_TRUE(game.game->options->get("safeMode").is(true));
  game.press({"b"});
  // One write and one restart for all the changes, at the ninth press, the `b` that leaves.
  EXPECT_EQ(game.log, "write9 restart9");
}

TEST(ManagerState, AModsOwnOptionsActWithoutARestart) {
  Managed game;
  game.open();
  // Down to Bees and into its options: the first `a` turns "hum" off, the next three go through
  // the two sizes and end on S, value 1. One `b` leaves the options, the other the manager.
  game.press({"down", "start", "a", "down", "a", "a", "a", "b", "b"});
  Value stored = game.game->options->get("modOptions")["b"];
  EXPECT_TRUE(stored["hum"].is(false));
  EXPECT_EQ(stored["size"], 1);
  EXPECT_EQ(game.log, "write9");
}

TEST(ManagerState, ASetupBringsItsSwitchesAndOptions) {
  Managed game;
  game.game->options->set(
      "modProfiles",
      list({table({{"name", "Calm"}, {"enabled", table({{"b", true}})}, {"options", table({{"b", table({{"size", 2}})}})}})}));
  game.open();
  // Four rows down, past the three mods and safe mode, lies the setup. It names only "b", so Ants
  // goes off.
  game.press({"down", "down", "down", "down", "a", "b"});
  EXPECT_FALSE(game.on("a"));
  EXPECT_TRUE(game.on("b"));
  EXPECT_EQ(game.game->options->get("activeProfile"), "Calm");
  EXPECT_EQ(game.game->options->get("modOptions")["b"]["size"], 2);
  EXPECT_EQ(game.log, "write6 restart6");
}

TEST_F(Screen, ModsAreListedWithWhatIsWrongWithThem) {
  Managed links;
  links.links.status = table({{"errors", list({table({{"mod", "a"}, {"message", "a: no sugar\nin line 7\nof main.lua"}})})}});
  // Only the links come from `Managed`; the manager runs in the fixture's game, whose screen is
  // compared.
  game.stack->push(make<ManagerState>(game, links.links));
  played.step();
  paper.box(0, 0, 20, 12);
  paper.text("MODS", 8, 8);
  const char* rows[] = {"ON Ants", "ON Bees", "-- Old", "SAFE MODE OFF"};
  for (int i = 0; i < 4; ++i) paper.text(rows[i], 16, 24 + i * 16);
  paper.code(Font::CURSOR, 8, 24);
  paper.code(Font::ARROW, 144, 80);
  paper.box(0, 12, 20, 6);
  // The hint lies over the upper border of the box: twelve letters of 8 pixels make the 96 that
  // are cleared.
  paper.fill(8, 96, 96, 8);
  paper.text("SELECT: MORE", 8, 96);
  // Kept without the message, so that the second picture can start from it.
  const auto first = paper.image;
  paper.text("a: no sugar", 8, 112);
  paper.text("in line 7", 8, 128);
  EXPECT_EQ(host::difference(paper.image, shot("mods")), "");
  // The box shows two lines of the message, and `select` moves on by one.
  played.step("select");
  paper.image = first;
  paper.text("in line 7", 8, 112);
  paper.text("of main.lua", 8, 128);
  EXPECT_EQ(host::difference(paper.image, shot("mods_more")), "");
}

}  // namespace
}  // namespace render
