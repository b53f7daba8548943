/*
 * Runs small scripts, written as rows of text, and judges them by the variables and flags they
 * leave and by whether the player is free again. startScript only makes a script ready, and each
 * step() then lets it go on until it waits or ends. runImmediately instead finishes within the
 * call. The tests share the fixture's single space, so a script that stays running would keep the
 * next one from starting.
 */
#include "gen3/scripts/script_vm.hpp"

#include "gen3/scripts/script_fixture.hpp"

namespace gen3 {

using ScriptVmTest = ScriptTest;

TEST_F(ScriptVmTest, RowsBranchCallAndCount) {
  // 3 and 7 make 10, which equals the compared value, so condition 4 jumps to "far" and 0x4051
  // stays 0. There 10 less 11 wraps round to 0xFFFF. Flag 800 is still unset, so condition 5 makes
  // the call that sets it.
  script("main", {"set_var 0x4050 3", "call more", "compare 0x4050 10", "goto_if 4 far", "set_var 0x4051 1", "end"});
  script("more", {"add_var 0x4050 7", "return"});
  script("far", {"sub_var 0x4050 11", "check_flag 800", "call_if 5 flag", "end"});
  script("flag", {"set_flag 800", "return"});
  ASSERT_TRUE(space.startScript("main"));
  EXPECT_FALSE(space.startScript("main")) << "one runs";
  EXPECT_EQ(var(0x4050), 0) << "the first row runs with the next step";
  step();
  EXPECT_TRUE(free());
  EXPECT_EQ(var(0x4050), 0xFFFF);
  EXPECT_EQ(var(0x4051), 0);
  EXPECT_TRUE(game->flags.getFlag(space.store(), 800));
}

TEST_F(ScriptVmTest, EndlessScriptsAreStopped) {
  script("loop", {"nop", "goto loop"});
  script("deep", {"call deep"});
  script("lost", {"goto nowhere"});
  script("odd", {"dance"});
  // Neither a loop, nor endless calls, nor an unknown script or command may hold the player, and
  // runImmediately has to come back from each of them as well.
  for (std::string_view key : {"loop", "deep", "lost", "odd"}) {
    ASSERT_TRUE(space.startScript(key)) << key;
    steps(ScriptVm::BUSY_STEPS);
    EXPECT_TRUE(free()) << key;
    EXPECT_TRUE(space.vm.runImmediately(key));
  }
}

TEST_F(ScriptVmTest, AWaitMaySetTheNextOne) {
  int first = 0, second = 0;
  space.specials["Wait"] = [&](ScriptContext& run) {
    run.nativePoll = [&] {
      // Replaces the poll from inside its own call, and first is still counted afterwards, so the
      // machine must keep the running function alive. The true that follows must not clear the new
      // poll either.
      run.nativePoll = [&] { return ++second == 2; };
      return ++first > 0;
    };
    return Space::SpecialAnswer{};
  };
  script("main", {"special Wait", "set_var 0x4050 1", "end"});
  ASSERT_TRUE(space.startScript("main"));
  // After three steps each poll has run once. The fourth brings second to 2, which ends the wait.
  steps(3);
  EXPECT_EQ(first, 1);
  EXPECT_EQ(second, 1);
  EXPECT_EQ(var(0x4050), 0);
  step();
  EXPECT_EQ(var(0x4050), 1) << "the rows go on in the same step";
}

// Map scripts run while another script waits, and neither affects the other.
TEST_F(ScriptVmTest, MapScriptsRunWhileAnotherWaits) {
  script("main", {"compare 1 2", "wait 3", "set_var 0x4050 1", "end"});
  script("enter", {"compare 2 1", "wait 100", "set_var 0x4051 1", "end"});
  ASSERT_TRUE(space.startScript("main"));
  step();
  EXPECT_TRUE(space.vm.runImmediately("enter"));
  EXPECT_EQ(var(0x4051), 1) << "nobody waits there";
  EXPECT_TRUE(space.vm.isRunning());
  // "main" compared 1 with 2 and "enter" 2 with 1; the result of "main" must survive, or its next
  // condition would go wrong.
  EXPECT_EQ(space.vm.ctx.comparison, 0);
  EXPECT_EQ(field.locks.size(), 1u);
  steps(4);
  EXPECT_EQ(var(0x4050), 1);
  EXPECT_FALSE(space.vm.runImmediately("nowhere"));
}

TEST_F(ScriptVmTest, MapsHaveScriptsOfTheirOwn) {
  game->map.current = "HERE";
  script("enter", {"step_callback ash", "set_var 0x4050 1"});
  script("scene", {"add_var 0x4050 1", "end"});
  space.bundle->set("mapScripts",
                    table({{"HERE", table({{"onEnter", "enter"},
                                           {"onFrame", list({table({{"var", 0x4050}, {"value", 9}, {"script", "lost"}}),
                                                             table({{"var", 0x4050}, {"value", 1}, {"script", "scene"}})})}})}}));
  EXPECT_FALSE(space.runOnFrame());
  // HERE has no onLoad script and its onEnter has not been run here, yet the callback that onEnter
  // names is in force afterwards.
  space.runMapScript("HERE", "onLoad");  // as a saved game goes on
  EXPECT_EQ(space.stepCallbackFor("HERE"), "ash");
  const int before = space.stepCallbackSetting;
  EXPECT_TRUE(space.runMapScript("HERE", "onEnter"));
  EXPECT_FALSE(space.runMapScript("HERE", "onLoad"));
  EXPECT_EQ(space.stepCallbackFor("HERE"), "ash");
  EXPECT_EQ(space.stepCallbackFor("THERE"), "");
  // The callback is "ash" as before, but setting it again must still show in this value.
  EXPECT_NE(space.stepCallbackSetting, before);
  // The row for value 9 is passed over and the one for value 1 starts "scene". That raises the
  // variable to 2, which no row asks for, so the last call finds nothing.
  EXPECT_TRUE(space.runOnFrame());
  EXPECT_FALSE(space.runOnFrame()) << "it runs";
  step();
  EXPECT_EQ(var(0x4050), 2);
  EXPECT_FALSE(space.runOnFrame());
}

TEST_F(ScriptVmTest, TurningAwayEndsASignsScript) {
  script("sign", {"show_text Orchard", "set_var 0x4050 1", "end"});
  ASSERT_TRUE(space.startScript("sign", {}, 2));
  space.vm.ctx.walkAwayFromSignInhibitTimer = 6;
  space.vm.ctx.canWalkAway = space.vm.ctx.msgBoxIsCancelable = true;
  // Left stays held, as no release follows. Six polls use up the timer and the seventh ends the
  // script, so the row after the text never runs.
  input->sourcePress("left", "test");
  for (int i = 0; i < 6; ++i) {
    step();
    space.pollWalkaway(*input);
  }
  EXPECT_TRUE(ui.message.isOpen());
  step();
  space.pollWalkaway(*input);
  EXPECT_TRUE(free());
  EXPECT_EQ(var(0x4050), 0);
}

}  // namespace gen3
