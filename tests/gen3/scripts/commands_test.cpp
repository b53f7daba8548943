/*
 * Runs script commands one at a time and compares the calls they make on the field and the result
 * variable they leave. begin() puts the game into a known state, play() runs a single row to its
 * end, and asked() lists the field calls it caused. The same table of rows is used again to halt
 * scripts midway. A separate field port holds back the outcome of a trainer battle so that the
 * test can choose it. The last tests run through the scripts of both practice editions, checking
 * their rows and that they end.
 */
#include "gen3/scripts/commands.hpp"

#include "gen3/scripts/script_fixture.hpp"

namespace gen3 {

struct CommandsTest : ScriptTest {
  CommandsTest() {
    auto object = make<ObjectEvent>();
    object->localId = 3;
    field.objects["3"] = object;
    game->map.current = "BK_HOME_TOWN";
    game->map.def = &map("BK_HOME_TOWN");
    space.specials["Answer"] = [](ScriptContext&) { return Space::SpecialAnswer{.result = 7}; };
    game->small.dunmere.add("breeding", "createEgg",
                            [this](Args a) -> Value { return Party::make(kivvet, game->rng, a[0].whole(), 5, {}); });
    space.bundle->set("movements", table({{"walk", list({0, "WALK_SLOW_UP", "EMOTE_HEART", "JUMP_2_LEFT"})}}));
    space.bundle->set("choices", table({{"fruit", list({"APPLE", "PEAR"})}}));
    space.bundle->child("std").set(0, "other");
    script("other", {"set_var 0x4051 5", "return"});
    script("saved_script", {"set_var 0x4051 6", "returnram"});
  }
  // Called before each row, because rows change money, bag, flags and variables that later ones
  // rely on. The result becomes 99, a value that shows whether a command wrote to it.
  void begin() {
    Gen3Session& session = *game->session;
    session.money = 500;
    session.coins = 10;
    session.party = list();
    Party::giveDez(*game, session, 7, 30, "PIP", {.moves = {15, 57}});
    Bag::set(items, *session.bag, 13, 2);
    field.setWildBattle(7, 5, 0);
    field.battle = fail("no battles here");
    field.flash = 0;
    setVar(0x4050, 4);
    setVar(0x8004, 800);
    setVar(Flags::VAR_RESULT, 99);
    game->flags.setFlag(space.store(), Flags::trainerFlagId(9), true);
    game->flags.setFlag(space.store(), Flags::trainerFlagId(1), false);
    // Comes last, so that calls made by the setup are not taken for the command's own.
    field.calls.clear();
  }
  void play(std::string_view line) {
    auto rows = list({row(line), list({"end"})});
    space.bundle->child("scripts").set("main", rows);
    ASSERT_TRUE(space.startScript("main", 3, 2));
    // Button a is pressed on every eighth turn, which moves texts on and answers questions. The
    // limit keeps a command that never finishes from hanging the test.
    for (int i = 0; i < 400 && space.vm.isRunning(); ++i)
      if (i % 8)
        step();
      else
        press("a");
  }
  std::string asked() {
    std::string all;
    // Locking and releasing are left out of the comparison; free() checks afterwards that nothing
    // is still held.
    for (const std::string& call : field.calls)
      if (call != "lock default" && call != "unlock default" && call != "release") all += (all.empty() ? "" : "; ") + call;
    return all;
  }
};

struct CommandCase {
  const char* row;
  const char* calls = "";
  int result = 99;
};
// Results follow from begin(). Variable 0x4050 holds 4, so set_var gives 4; 99 and 5 give 104; 99
// less 100 wraps in sixteen bits to 65535. An operand may name a variable: set_flag 0x8004 sets
// flag 800. Taking 3 items of 2, 501 money of 500 or 11 coins of 10 gives 0. For check_move,
// however, 0 is no refusal, since the party's first creature knows 57.
static constexpr CommandCase CASES[] = {
    {"nop"},
    {"nop1"},
    {"end"},
    {"return"},
    {"call other"},
    {"call_if 1 other"},
    {"goto other"},
    {"goto_if 1 other"},
    {"callstd 0"},
    {"callstd_if 1 0"},
    {"gotostd 0"},
    {"gotostd_if 1 0"},
    {"gotoram"},
    {"returnram"},
    {"set_flag 0x8004", "syncFlagVisibility 800 true"},
    {"clear_flag 801", "syncFlagVisibility 801 false"},
    {"check_flag 801"},
    {"check_trainer 9"},
    {"set_trainer 8"},
    {"clear_trainer 9"},
    {"set_var 0x800D 0x4050", "", 4},
    {"add_var 0x800D 5", "", 104},
    {"sub_var 0x800D 100", "", 65535},
    {"copy_var 0x800D 0x4050", "", 4},
    {"compare 1 2"},
    {"random 1", "", 0},

    {"lock", "freeze 3"},
    {"lock_all", "freeze nil"},
    {"release"},
    {"release_all"},
    {"face_player", "facePlayer 3"},
    {"show_text Hello"},
    {"open_text Hello"},
    {"wait_text"},
    {"close_text"},
    {"wait_button"},
    {"ask Well?", "", 1},
    {"choose [A,B] 1 1 1 0", "", 1},
    {"choose_list fruit 1 1 0 0", "", 0},
    {"string 1 number 0x4050"},

    {"move 3 walk", "startTrack 3 face-down walk-up emote-heart jump-left"},
    {"wait_move 3"},
    {"face_object 0x800F 3", "startTrack 3 face-left"},
    {"add_object 4", "addObject 4"},
    {"remove_object 0x800F", "removeObject 3"},
    {"show_object 3"},
    {"hide_object 255", "setVisible false"},
    {"place_npc 4 5 6", "setObjectXY 4 5 6"},
    {"keep_object 4", "copyObjectXYToPerm 4"},
    {"object_type 4 8", "setObjectType 4 8"},

    {"set_metatile 1 2 300 1", "setMetatile 1 2 300 true"},
    {"redraw_map"},
    {"opendoor 1 2", "openDoor 1 2"},
    {"closedoor 1 2", "closeDoor 1 2"},
    {"waitdooranim"},
    {"warp BK_ROUTE_1 255 4 5 silent", "request BK_ROUTE_1 4 5 down"},
    {"set_warp heal BK_ROUTE_1 255 4 5", "setHealPoint BK_ROUTE_1 4 5"},
    {"set_respawn 1", "setRespawn 1"},
    {"set_weather 3", "setWeather 3"},
    {"apply_weather 3", "applyWeather 3"},
    {"flash_level 2", "setFlashLevel 2"},
    {"animate_flash 2", "animateFlashLevel 0 2"},
    {"step_callback ash"},
    {"effect_arg 0 0x4050", "setFieldEffectArgument 0 4"},
    {"effect 25", "doFieldEffect 25"},
    {"wait_effect 25", "waitFieldEffect 25"},
    {"fade 1 1"},
    {"wait 3"},

    {"give_item 13 3", "", 1},
    {"take_item 13 3", "", 0},
    {"check_item 13 2", "", 1},
    {"check_room 13", "", 1},
    {"give_money 5", "", 1},
    {"take_money 501", "", 0},
    {"check_money 500", "", 1},
    {"give_coins 5", "", 1},
    {"take_coins 11", "", 0},
    {"coins 0x800D", "", 10},
    {"money_box 0 0"},
    {"coins_box off"},
    {"give_kivvet 7 5 0", "", 0},
    {"give_egg 7", "", 0},
    {"check_move 57", "", 0},
    {"open_mart [13] item"},

    {"trainer_battle single 1 Hello Bye", "startBattle 1"},
    {"set_wild 7 5 0", "setWildBattle 7 5 0"},
    {"wild_battle", "startWild 7 5"},
    {"first_battle", "startFirstBattle"},
    {"special Answer", "", 7},
    {"special_var 0x800D Answer", "", 7},

    {"play_sound 1"},
    {"wait_sound"},
    {"play_fanfare 1"},
    {"wait_fanfare"},
    {"play_music 1"},
    {"save_music 1"},
    {"play_default_music"},
    {"fade_music"},
    {"play_cry 7"},
    {"wait_cry"},
};

TEST_F(CommandsTest, EveryCommandWorks) {
  std::set<std::string_view> untried;
  for (std::string_view name : Commands::names()) untried.insert(name);
  for (const CommandCase& row : CASES) {
    SCOPED_TRACE(row.row);
    begin();
    play(row.row);
    EXPECT_TRUE(free());
    EXPECT_EQ(asked(), row.calls);
    EXPECT_EQ(var(Flags::VAR_RESULT), row.result);
    // A row without operands has no blank; find then returns npos and substr keeps the whole name.
    untried.erase(std::string_view(row.row).substr(0, std::string_view(row.row).find(' ')));
  }
  // A new command fails here until it has a row in CASES. The message is built only on failure, so
  // begin() is not read when the set is empty.
  EXPECT_EQ(untried.size(), 0) << *untried.begin();
}

TEST_F(CommandsTest, WithoutOperandsNothingBreaks) {
  for (std::string_view name : Commands::names()) {
    SCOPED_TRACE(name);
    begin();
    play(name);
    EXPECT_TRUE(free());
  }
}

// A reset, a lost battle or a mod may stop the script at any moment.
TEST_F(CommandsTest, HaltingAScriptUnlocksEverybody) {
  for (const CommandCase& row : CASES) {
    SCOPED_TRACE(row.row);
    begin();
    // The loop variable hides the fixture's row(), hence the qualified name. The wait keeps the
    // script alive for the halt even when the command itself is done at once.
    space.bundle->child("scripts").set("main", list({ScriptTest::row(row.row), list({"wait", 50})}));
    ASSERT_TRUE(space.startScript("main", 3, 2));
    steps(2);
    space.vm.halt(true);
    EXPECT_TRUE(free());
    EXPECT_EQ(field.calls.back(), "release");
  }
}

// Accepts every battle but reports no outcome. It keeps the table of callbacks, and the script
// stays waiting until the test calls one.
struct Arena : tests::RecordingFieldPort {
  Value request;
  Result<> startBattle(const Value&, const Value& asked) override {
    request = asked;
    return Result<>();
  }
};

TEST_F(CommandsTest, ATrainerIsBeatenOnlyByAVictory) {
  struct Row {
    const char *kind, *answer, *word;
    bool beaten;
    int after, next;  // whether the script for it ran, and the next row
  };
  Arena arena;
  game->field = &arena;
  script("after", {"set_var 0x4051 1", "end"});
  // Only single and go_on mark the trainer as beaten, and only after a win. A won single battle
  // runs the after script in place of the next row, while go_on carries on. A friendly battle
  // carries on either way, dome only after a win, and neither marks anyone. A cancelled or failed
  // battle ends the script.
  for (const Row& row :
       {Row{"single", "done", "win", true, 1, 0}, Row{"go_on", "done", "win", true, 0, 1}, Row{"single", "done", "lose", false, 0, 0},
        Row{"plain", "done", "draw", false, 0, 0}, Row{"single", "cancel", "", false, 0, 0}, Row{"single", "failed", "", false, 0, 0},
        Row{"friendly", "done", "win", false, 0, 1}, Row{"friendly", "done", "lose", false, 0, 1}, Row{"dome", "done", "win", false, 0, 1},
        Row{"dome", "done", "lose", false, 0, 0}}) {
    SCOPED_TRACE(std::string(row.kind) + " " + row.answer + " " + row.word);
    begin();
    setVar(0x4051, 0);
    setVar(0x4052, 0);
    script("main", {"", "set_var 0x4052 1", "end"});
    space.bundle->get("scripts")["main"].table()->set(1,
                                                      ScriptTest::row("trainer_battle " + std::string(row.kind) + " 1 Hello Bye - after"));
    ASSERT_TRUE(space.startScript("main", 3, 2));
    for (int i = 0; i < 200 && arena.request.isNone(); ++i)
      if (i % 8)
        step();
      else
        press("a");
    ASSERT_TRUE(arena.request.isTable());
    EXPECT_TRUE(space.vm.isRunning());
    const Value word = row.word;
    // The request is emptied before its callback runs, so the next case waits for its own battle.
    // The temporary keeps the table alive during the call.
    std::exchange(arena.request, {})[row.answer].function()->call(std::span(&word, 1));
    steps(2);
    EXPECT_FALSE(space.vm.isRunning());
    EXPECT_TRUE(arena.locks.empty());
    EXPECT_EQ(game->flags.isTrainerDefeated(space.store(), 1), row.beaten);
    EXPECT_EQ(var(0x4051), row.after);
    EXPECT_EQ(var(0x4052), row.next);
  }
  // The arena is local and dies before the fixture, so the game must point to the fixture's port
  // again.
  game->field = &field;
}

// Every row of the practice cartridges' scripts is known: an unknown one would end a talk in the middle.
TEST(PracticeScripts, HaveNoRowThatNobodyKnows) {
  for (const char* edition : {"brakken", "torvane"}) {
    tests::PracticeGame bench(edition);
    Space space(*bench.game);
    const Value scripts = space.ensureBundle().get("scripts");
    for (const auto& [key, rows] : *scripts.table())
      for (const auto& [place, row] : *rows.table()) {
        const std::string_view name = row[1].text();
        EXPECT_TRUE(Commands::find(name)) << key.text() << ": " << name;
        // Operands start at index 2. The conditional jumps carry their condition there, which
        // moves the target to index 3.
        const bool jumps = name == "goto" || name == "call", perhaps = name == "goto_if" || name == "call_if";
        const std::string_view to = row[jumps ? 2 : 3].text();
        EXPECT_TRUE(!(jumps || perhaps) || space.hasScript(to)) << key.text() << ": " << to;
      }
  }
}

struct Worlds : ScriptTest {
  explicit Worlds(const std::string& edition) : ScriptTest(edition) {}
  // Needed only to make the class complete: it is created by hand, once per edition, and
  // GoogleTest never runs it as a test.
  void TestBody() override {}

  // Answers yes to everything, then no.
  void playAll() {
    // Dropped so that ensureBundle() below loads the edition's own scripts instead of keeping the
    // fixture's bundle.
    space.bundle = nullptr;
    field.battle = fail("nobody fights here");
    Party::giveDez(*game, *game->session, 7, 30);
    for (const auto& [key, rows] : *space.ensureBundle().get("scripts").table())
      for (std::string_view answer : {"a", "b"}) {
        if (!space.startScript(key.text(), 1, 2)) continue;
        for (int i = 0; i < 4000 && space.vm.isRunning(); ++i)
          if (i % 5)
            step();
          else
            press(answer);
        EXPECT_TRUE(free()) << key.text() << " with " << answer;
        // Stops a script that ran into the limit, so that it can't spill into the next one.
        space.vm.halt(true);
      }
  }
};

TEST(PracticeScripts, ComeToAnEnd) {
  for (const char* edition : {"brakken", "torvane"}) Worlds(edition).playAll();
}

}  // namespace gen3
