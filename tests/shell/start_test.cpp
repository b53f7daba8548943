/*
 * Checks how the command line and the environment become the settings of a start. Start::read
 * takes variables from the scripted system, so most tests set a few there and compare the fields
 * that come back. Two things pass through the real environment of the process instead: the hint
 * for SDL and the window kept for the next start. CommandLine is tested apart from that, for
 * unknown words and for values that make no sense.
 */
#include "shell/start.hpp"

#include <gtest/gtest.h>

#include <cstdlib>

#include "host/system_scripted.hpp"
#include "shell/command_line.hpp"

namespace shell {

struct StartTest : testing::Test {
  host::ScriptedSystem system;
  // With a display present, a test sees the case without one only after erasing this variable.
  StartTest() { system.variables["DISPLAY"] = ":0"; }
  Start read(std::vector<std::string> arguments) { return Start::read(system, "tarnwick", std::move(arguments)); }
};

TEST_F(StartTest, TheModeShapesTheWindowAndChoosesTheSaveFolder) {
  system.variables["VASTREL_IDENTITY"] = "mine";
  Start game = read({});
  EXPECT_EQ(game.host.window.width, 1024);
  EXPECT_EQ(game.host.window.minHeight, 360);
  EXPECT_EQ(game.host.files.identity, "mine");
  Start editor = read({"--editor"});
  EXPECT_TRUE(editor.editor);
  EXPECT_EQ(editor.host.window.width, 1280);
  EXPECT_EQ(editor.host.files.identity, "mine");
  EXPECT_EQ(read({"--editor", "--save", "old.tdat"}).save, "old.tdat");
  // An empty value and a missing one both give an empty name; the last word must not make read
  // look past the end.
  EXPECT_EQ(read({"--save", "", "--save"}).save, "");
  // The companion wins over --editor, and its own folder name wins over the variable set above.
  Start companion = read({"--editor", "--display-companion=5000,a1"});
  ASSERT_TRUE(companion.companion);
  EXPECT_EQ(companion.companion->port, 5000);
  EXPECT_EQ(companion.host.files.identity, "kivvet-keep-companion");
  EXPECT_FALSE(companion.host.audio);
  // Refused are a port that is no number, an empty second part, one with a dash, a missing comma
  // and a port too large for the range.
  for (const char* wrong : {"--display-companion=5x,a", "--display-companion=5000,", "--display-companion=5000,a-b",
                            "--display-companion=5000", "--display-companion=99999999999,a"})
    EXPECT_FALSE(read({wrong}).companion) << wrong;
}

TEST_F(StartTest, InTheBackgroundAMacNeitherShowsTheProgramNorGivesItTheFocus) {
  system.name = "OS X";
  system.variables["VASTREL_BACKGROUND"] = "1";
  EXPECT_EQ(read({}).host.window.x, -30000);
  // SDL takes its hints from the environment of the process, so this looks there and not at the
  // scripted variables.
  EXPECT_STREQ(std::getenv("SDL_MAC_BACKGROUND_APP"), "1");
}

TEST_F(StartTest, ANumberOnTheCommandLineReplacesTheSpeed) {
  system.variables["VASTREL_SPEED"] = "4";
  // A word that is no number leaves the speed from the variable in force.
  EXPECT_EQ(read({"--speed", "fast"}).speed, 4);
  EXPECT_EQ(read({"--speed", "20"}).speed, 20);
}

TEST_F(StartTest, TheNextWindowStandsWhereThisOneStood) {
  Start::keepWindow({.width = 1280, .height = 800, .x = 30, .y = -5});
  // Carries the value from the real environment to the scripted one, as a restarted program would
  // find it. keepWindow must come first: std::getenv gives null for a variable that is not set.
  system.variables["VASTREL_WINDOW"] = std::getenv("VASTREL_WINDOW");
  const host::WindowMode again = read({}).host.window;
  EXPECT_EQ(std::tuple(again.x, again.y, again.width, again.height), std::tuple(30, -5, 1280, 800));
  Start::keepWindow({.width = 1920, .height = 1080, .fullscreen = true, .x = 1920, .y = 0});  // on the second display
  system.variables["VASTREL_WINDOW"] = std::getenv("VASTREL_WINDOW");
  const host::WindowMode beside = read({}).host.window;
  // A fullscreen window is not restored as such: the usual 1024 by 768 is centred on the same
  // display. That is 1920 + (1920 - 1024) / 2 = 2368 across and (1080 - 768) / 2 = 156 down.
  EXPECT_EQ(std::tuple(beside.x, beside.y, beside.width, beside.height), std::tuple(2368, 156, 1024, 768));
  // A window this tiny would be of no use, so the usual size applies.
  system.variables["VASTREL_WINDOW"] = "0,0,1,1";
  EXPECT_EQ(read({}).host.window.width, 1024);
}

// The expected word is optional because an empty argument is itself unknown: "" is then the
// answer, while nothing means that all words are known. A known option with a bad or missing value
// is not reported here.
TEST_F(StartTest, AWordThatMeansNothingIsNamed) {
  const struct {
    std::vector<std::string> arguments;
    std::optional<std::string> unknown;
  } CASES[] = {
      {{}, {}},
      {{"--game=tobrin", "--slot", "2", "-launcher", "--no-sync"}, {}},
      {{"--relay", "--listen", "0.0.0.0", "--port", "5"}, {}},
      {{"--editor", "--save", "--mine", "--developer"}, {}},
      {{"--display-companion=5x,a"}, {}},
      {{"--save"}, {}},
      {{"--speed", "2", "3"}, "3"},
      {{"--fullscreen"}, "--fullscreen"},
      {{"--launcher=1"}, "--launcher=1"},
      {{"-editor"}, "-editor"},
      {{""}, ""},
  };
  for (const auto& row : CASES) EXPECT_EQ(CommandLine::unknown(row.arguments), row.unknown) << testing::PrintToString(row.arguments);
  // One element must spell out its type, or the compiler cannot deduce what the braced list holds.
  for (const std::vector<std::string>& sound : {{"--game=Bk", "--speed", "0.5"}, {"--game", "tobrin"}, std::vector<std::string>()})
    EXPECT_EQ(CommandLine::badValue(sound), std::nullopt) << testing::PrintToString(sound);
  EXPECT_EQ(CommandLine::badValue({"--speed", "abc"}), "\"abc\" is no speed. Possible are 1 to 200.");
  for (const std::vector<std::string>& wrong : {{"--game=foo"}, std::vector<std::string>{"--editor", "--game", "foo"}})
    EXPECT_TRUE(CommandLine::badValue(wrong).value_or("").starts_with("There is no game \"foo\". Possible are tobrin "));
}

TEST_F(StartTest, AScriptedRunNeedsNoDisplay) {
  using Display = host::HostOptions::Display;
  system.variables["VASTREL_DRIVER"] = "run.lua";
  EXPECT_EQ(read({}).host.display, Display::Window);
  system.variables.erase("DISPLAY");
  // It takes both, a driver and no display, to go offscreen.
  EXPECT_EQ(read({}).host.display, Display::Offscreen);
  EXPECT_TRUE(read({}).driven);
  system.variables.erase("VASTREL_DRIVER");
  EXPECT_EQ(read({}).host.display, Display::Window);     // the program then explains why no window can open
  system.variables["VASTREL_IMPORT_ROM"] = "image.bin";  // starts with this game, but for a player, with sound and real random numbers
  EXPECT_TRUE(read({}).scripted);
  EXPECT_FALSE(read({}).driven);
}

TEST_F(StartTest, AWatchIsSmallAndPhonesFillTheirScreen) {
  system.variables["VASTREL_WATCH"] = "1";
  EXPECT_EQ(read({}).host.window.minWidth, 200);
  // The watch variable shrinks the game only; the editor keeps its width.
  EXPECT_EQ(read({"--editor"}).host.window.width, 1280);
  system.variables.clear();
  system.name = "Android";
  EXPECT_TRUE(read({}).host.window.fullscreen);
}

}  // namespace shell
