/*
 * Runs conversations written as first-generation rows on the third generation's script machine,
 * and checks how movements are read. TalkScripts::run takes the rows and starts them in the space,
 * after which the fixture's steps and button presses carry them to their end. Movements are read
 * in two ways, by name and by the number that the game's edition gives them.
 */
#include "gen3/scripts/talk_scripts.hpp"

#include "gen3/scripts/movement.hpp"
#include "gen3/scripts/script_fixture.hpp"

namespace gen3 {

using TalkScriptsTest = ScriptTest;

TEST_F(TalkScriptsTest, RowsOfTheFirstGenerationRunHere) {
  // The first run finds the flag unset, asks, gives two items and sets the flag. The second jumps
  // to "again" and only pays 100. "moonwalk" is no known command and must not stop the rows after
  // it.
  const Value talk = list({list({"check_flag", "MY_MOD_FLAG"}), list({"jump_if_true", "again"}), list({"ask", "Take one?"}),
                           list({"jump_if_false", "bye"}), list({"give_item", "POTION", 2, "Here: {RAM:wStringBuffer}."}),
                           list({"set_flag", "MY_MOD_FLAG"}), list({"moonwalk", 3}), list({"give_kivvet", 7, 5}),
                           list({"move_player", "up", 2}), list({"jump", "bye"}), list({"label", "again"}), list({"take_money", 100}),
                           list({"label", "bye"}), list({"show_text", "Bye!"})});
  game->session->money = 500;
  for (int money : {500, 400}) {
    ASSERT_TRUE(TalkScripts::run(space, talk, "a_mod", 1, 2));
    // The limit turns a conversation that never ends into a failed check instead of a hanging
    // test. Every fifth pass presses A to answer the question and close the texts.
    for (int i = 0; i < 400 && space.vm.isRunning(); ++i)
      if (i % 5)
        step();
      else
        press("a");
    EXPECT_TRUE(free());
    EXPECT_EQ(game->session->money, money);
    // Still 2 after the second run, since the flag led past the gift.
    EXPECT_EQ(Bag::get(items, *game->session->bag, 13), 2);
    EXPECT_TRUE(game->session->flags->get("MY_MOD_FLAG").is(true));
  }
  EXPECT_FALSE(TalkScripts::run(space, function([](Args) { return Results(); }), "a_mod", 1, 2));
}

TEST_F(TalkScriptsTest, MovementsGoByTheirNames) {
  struct Row {
    std::string_view name, kind, dir;
    int frames, cells;
  };
  // The prefix may be left out. Cells are 0 for movements in place and 2 for JUMP_2, while a delay
  // has no direction.
  for (const Row& row :
       {Row{"MOVEMENT_ACTION_FACE_DOWN_FAST", "face", "down", 1, 1}, Row{"WALK_SLOWER_UP", "walk", "up", 64, 1},
        Row{"WALK_IN_PLACE_FASTEST_LEFT", "walk", "left", 2, 0}, Row{"WALK_FAST_RIGHT", "walk", "right", 8, 1},
        Row{"JUMP_2_DOWN", "jump", "down", 32, 2}, Row{"JUMP_IN_PLACE_UP", "jump", "up", 16, 0}, Row{"DELAY_16", "delay", "", 16, 1}}) {
    const auto action = Movement::read(row.name);
    ASSERT_TRUE(action) << row.name;
    EXPECT_EQ(action->kind, row.kind) << row.name;
    EXPECT_EQ(action->dir, row.dir) << row.name;
    EXPECT_EQ(action->frames, row.frames) << row.name;
    EXPECT_EQ(action->cells, row.cells) << row.name;
  }
  // A walk has to name its speed, so WALK_DOWN alone is refused.
  for (std::string_view name : {"DANCE", "WALK_DOWN", "JUMP_", "DELAY_x", ""}) EXPECT_FALSE(Movement::read(name)) << name;
  EXPECT_EQ(Movement::decode(*game, 12).dir, "down");  // in this family a slow step; in the other one a jump
  EXPECT_EQ(Movement::decode(*game, 12).frames, 32);
  EXPECT_EQ(Movement::decode(*game, 0x69).kind, "fall");
  // An unknown number still gives an action, one frame long.
  EXPECT_EQ(Movement::decode(*game, 9999).frames, 1);
}

}  // namespace gen3
