/*
 * Exercises the script runner with small tables of rows: a script is played to its end on a
 * recording stage, and the log and the save are compared with what the rows should have done.
 * Field supplies the people, items, trainers and purse that the rows refer to. The commands met in
 * the cases are held against the four command tables, so a command without a case is noticed. The
 * later tests let a mod's scripts fail, and carry the record kept by a battle through the
 * serializer into a new Field, where the script goes on.
 */
#include "gen1/battle/battle_setup.hpp"
#include "gen1/scripts/stage.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {

FIELDS(AnsweringScreen, screenId)

namespace {

using testing::ElementsAre;
using Log = std::vector<std::string>;

struct Field : Stage {  // a meadow with two people on it
  explicit Field(std::string_view edition = "tobrin") : Stage(edition) {
    // BEN starts hidden, so ANN is npcs[0] and alone on the map; show_object has to bring him in.
    addMap(maps::HOME_TOWN, {{"ANN", 5, 5}, {"BEN", 8, 5, true}});
    addMap(maps::ROUTE_1);
    for (const char* item : {"POTION", "ROPE"}) addItem(item);
    addItem("KEY", true);
    for (const char* rival : {"OPP_RIVAL1", "OPP_RIVAL2", "OPP_RIVAL3", "OPP_BOY"}) addTrainer(rival, 10);
    ow->enter(maps::HOME_TOWN, 3, 5, "down");
    // The same creature is the first of the party and the answer of the party screen. The trade
    // needs that, since it asks for MOSS.
    screenAnswers["PartyMenu"] = join("MOSS");
    Table& rows = *game->dataset["field"].table();
    rows.set("trades", list({table({{"give", "MOSS"}, {"get", "FOLLOWER"}, {"dialogset", 1}, {"nickname", "PIP"}})}));
    rows.set("oldManBattle", table({{"species", "SLEEPER"}, {"level", 5}}));
    game->save->set("money", 500);
    game->save->set("coins", 30);
  }
};

TEST(ScriptRunner, FollowsItsRows) {
  Field stage;
  // SEEN is not set in the first run, so FIRST is said, and row 99 lies beyond the nine rows,
  // which ends the run. The second run jumps to "later". No label is called "end"; jumping there
  // ends the run too.
  static constexpr ScriptRow ROWS[] = {{"check_flag", "SEEN"}, {"jump_if_true", "later"}, {"show_text", "FIRST"}, {"set_flag", "SEEN"},
                                       {"jump", 99},           {"label", "later"},        {"ask", "AGAIN?"},      {"jump_if_false", "end"},
                                       {"show_text", "LATER"}};
  EXPECT_THAT(stage.run(ROWS), ElementsAre("say FIRST"));
  EXPECT_THAT(stage.run(ROWS), ElementsAre("ask AGAIN?", "say LATER"));
  stage.answers = {false};
  EXPECT_THAT(stage.run(ROWS), ElementsAre("ask AGAIN?"));

  // A second run waits for the first, and `onDone` finds the runner idle.
  bool idle = false;
  stage.ow->runner->run(ROWS, {.onDone = [&] { idle = !stage.ow->runner->isRunning(); }});
  stage.ow->runner->run({std::vector<ScriptRow>{{"show_text", "SECOND"}}});
  EXPECT_THAT(stage.play(), ElementsAre("ask AGAIN?", "say LATER", "say SECOND"));
  EXPECT_TRUE(idle);
}

// Every command once. Music is silent here; the rest is checked by its effect or its log.
TEST(ScriptRunner, KnowsEveryCommand) {
  struct Case {
    std::vector<ScriptRow> rows;
    Log log;
    std::function<bool(Field&)> holds = nullptr;
  };
  auto field = [](const char* name) { return [name](Field& s) { return s.game->save->get(name); }; };
  // The checks and jumps are laid out so that a wrong result shows. In the first case ROPE is
  // missing, then two are given, and NO would be said if the second check failed. In the money
  // case 500 is enough, taking 600 leaves 0 and not -100, the check for 1 then fails, and so 10 of
  // the 30 coins are taken.
  const std::vector<Case> cases = {
      {{{"check_item", "ROPE"},
        {"jump_if_true", "end"},
        {"give_item", "ROPE", 2, "GOT"},
        {"check_item", "ROPE"},
        {"jump_if_true", "end"},
        {"show_text", "NO"}},
       {"say GOT", "sound Get_Item1"},
       [](Field& s) { return s.game->save->get("inventory")["ROPE"] == 2 && s.game->stringBuffer == "ROPE"; }},
      {{{"give_item", "KEY", 1}, {"show_text", "TOOK {RAM:wStringBuffer}"}, {"take_item", "KEY", 3}},
       {"say TOOK KEY", "sound Get_Key_Item"},
       [](Field& s) { return s.game->save->get("inventory")["KEY"].isNone(); }},
      {{{"check_money", 500},
        {"jump_if_false", "end"},
        {"take_money", 600},
        {"check_money", 1},
        {"jump_if_true", "end"},
        {"take_coins", 10}},
       {},
       [=](Field& s) { return field("money")(s) == 0 && field("coins")(s) == 20; }},
      {{{"set_flag", "A"}, {"clear_flag", "A"}, {"set_field", "x", 3}, {"mark_seen", "MOSS"}, {"set_option", "animations", true}},
       {},
       [=](Field& s) {
         // Clearing a flag removes its entry and does not store false.
         return s.game->save->get("flags")["A"].isNone() && field("x")(s) == 3 && field("kivdex")(s)["seen"]["MOSS"].truthy() &&
                s.game->options->get("animations").truthy();
       }},
      {{{"set_field", "money"}}, {}, [=](Field& s) { return field("money")(s).isNone(); }},
      {{{"remember_outdoor", "ROUTE_1", 4, 7}, {"set_catch_rate", 1, 100}},
       {},
       [=](Field& s) { return field("lastOutdoor")(s)["y"] == 7 && field("party")(s)[1].as<Creature>()->get("catchRate") == 100; }},
      {{{"load_player_starter_name"},
        {"show_text", "IS {RAM:x}"},
        {"show_text", "{RAM:x}!",
         [](Game&) -> Value {
           // A function in the row supplies the value for RAM, which takes the place of the
           // starter's name said in the row before.
           return table({{"RAM", "OWN"}});
         }}},
       {"say IS STARTER_FIRE", "say OWN!"}},
      {{{"check_dex_owned", 1},
        {"jump_if_true", "end"},
        {"give_kivvet", "MOSS", 9, false, true},
        {"check_dex_owned", 1},
        {"jump_if_true", "done"},
        {"jump", "end"},
        {"label", "done"},
        {"check_flag", "X"},
        {"jump_if_false", "end"},
        {"show_text", "NO"}},
       {"say ANA got", "sound Get_Key_Item", "ask Do you want to", "screen NamingScreen"},
       [=](Field& s) { return field("party")(s)[2]["level"] == 9; }},
      {{{"trade", 1, "TRADED"}},
       {"ask Will you trade", "screen PartyMenu", "screen TradeExchange", "say I will look after"},
       [=](Field& s) {
         // The newcomer takes the place of the creature given away, so it is found at 1 again.
         return s.has("TRADED") && field("party")(s)[1]["species"] == "FOLLOWER" && field("party")(s)[1]["nickname"] == "PIP";
       }},
      {{{"old_man_demo", "fail"}}, {"demonstration SLEEPER 5"}, [](Field& s) { return s.ow->battle->demoFails.value_or(false); }},
      {{{"dex_rating"}}, {"say KIVDEX so far:", "say Keep filling your", "sound Kivdex_Rating"}},
      {{{"push_screen", "DexEntryMenu", "MOSS"}, {"open_mart", "X"}, {"record_hall_of_fame"}},
       {"screen DexEntryMenu", "screen Mart", "screen HallOfFame"},
       [=](Field& s) { return field("hallOfFame")(s)[1][1]["species"] == "MOSS"; }},
      {{{"face_player"},
        {"face_player_dir", "left"},
        {"face_object", 1, "up",
         [](Game&) -> Value {
           return table({{"hold", 5}});
         }},
        {"no_npc_face_player", true},
        {"wait", 5}},
       {},
       [](Field& s) { return s.ow->player->facing == "left" && s.ow->npcs[0]->facing == "up" && s.ow->noNpcFacePlayer; }},
      {{{"hide_object", "HOME_TOWN", "ANN"},
        {"show_object", "HOME_TOWN", "BEN"},
        {"hide_object", "ROUTE_1", "EVE"},
        {"move_npc", 1, "up", 1}},
       {"hide ANN", "show BEN"},
       [](Field& s) { return s.game->save->get("objectToggles")["ROUTE_1"]["EVE"].is(false); }},
      {{{"move_npc", 1, "up", 2},
        {"place_npc", 1, 3, 7, "left"},
        {"move_npc_to", 1, 3, 4},
        {"walk_npc", "player", "right 2 down"},
        {"move_player", "up", 1}},
       {"ANN up 2", "ANN up 1", "ANN left 1", "ANN up 2", "ANN right 1", "player right 2", "player down 1", "player tries up 1"}},
      {{{"emote", 1, "shock"}, {"replace_block", 1, 2, 1}, {"warp", "ROUTE_1", 2, 3, "up"}, {"spawn_follower"}, {"follower_make_way"}},
       {"block 1 2 1", "warp to ROUTE_1 2 3 up", "follower comes", "follower makes way"},
       [](Field& s) { return s.ow->map->id == "ROUTE_1"; }},
      {{{"ship_departs"}}, {}, [](Field& s) { return s.ow->map->blockAt(5, 1) == 1 && s.ow->map->blockAt(8, 2) == 13; }},
      {{{"save_end_battle_text", "LOST"},
        {"start_battle", "trainer", "OPP_BOY", 2},
        {"jump_if_false", "end"},
        {"heal_party"},
        {"check_battle_result", "win"},
        {"jump_if_false", "end"},
        {"show_text", "WON"}},
       {"battle OPP_BOY 2", "after win", "say WON"},
       [](Field& s) { return s.ow->battle->endBattleText == "LOST"; }},
      {{{"rival_battle", "OPP_RIVAL1", 4}}, {"battle OPP_RIVAL1 4", "after win"}},
      {{{"static_battle", "SLEEPER", 30, "GONE"}}, {"battle SLEEPER 30", "after win", "hide ANN"}, [](Field& s) { return s.has("GONE"); }},
      {{{"play_music", "S"},
        {"engage_music", "S"},
        {"play_once", "S"},
        {"play_default_music"},
        {"stop_music"},
        {"fade_music", 10},
        {"play_sound", "Switch"}},
       {"sound Switch"}},
      {{{"text_opts",
         [](Game&) -> Value {
           return table({{"auto", true}});
         }},
        {"text_sound", "Switch"},
        {"show_text", "BY ITSELF"},
        {"play_cry", "MOSS"},
        {"ask", "CRY?"}},
       {"say BY ITSELF", "sound Switch", "ask CRY?"}},
      {{{"fade", "out"}, {"show_text", "DARK"}, {"fade", "in"}}, {"say DARK"}, [](Field& s) { return !s.ow->screenFade; }},
      {{{"fade", "out", "white"}}, {}, [](Field& s) { return !s.ow->screenFade; }},  // the screen is never left dark
  };
  std::set<std::string_view> met;
  for (const Case& test : cases) {
    // A fresh field for each case, because the rows change money, flags and party. ANN is the one
    // talked to, which is why "hide ANN" follows the static battle although its row does not name
    // her.
    Field stage;
    EXPECT_EQ(stage.run(test.rows, {.npc = stage.ow->npcs[0]}), test.log) << test.rows[0].command;
    EXPECT_TRUE(!test.holds || test.holds(stage)) << test.rows[0].command;
    for (const ScriptRow& row : test.rows) met.insert(row.command);
  }
  // A command without a case fails here by its name. The count works the other way: a case with a
  // misspelt command would bring it above 64.
  for (auto commands : {flowCommands(), goodsCommands(), actorCommands(), stageCommands()})
    for (const Command& command : commands) EXPECT_TRUE(met.contains(command.name)) << command.name;
  EXPECT_EQ(met.size(), 64u);
}

// Builds the rows as lists of plain values, the form in which the mods below supply them, and not
// as ScriptRow.
Value rows(std::initializer_list<std::initializer_list<Value>> all) {
  auto made = list();
  for (const auto& row : all) made->append(list(row));
  return made;
}

// A mod's talks replace the game's. An error in one ends the talk, and is reported for that mod.
TEST(ScriptRunner, ModsMayFail) {
  Field stage;
  std::vector<std::string> errors;
  stage.runtime.setErrorSink([&](std::string_view owner, std::string_view) { errors.emplace_back(owner); });
  Value broken = function([](Args) -> Results { throw std::runtime_error("no"); });
  // In A the unknown command and the unknown species are each reported, and the rows after them
  // still run. B is a function that throws; it is run below without a source, so its error goes to
  // "base" and not to "pest".
  auto talks =
      table({{"A", rows({{"nonsense"}, {"show_text", "ONE"}, {"give_kivvet", "NOBODY", 5}, {"show_text", "TWO"}})}, {"B", broken}});
  int steps = 0;
  auto second = table({{"onStep", function([&](Args) {
                          ++steps;
                          return Results(steps > 1);
                        })}});
  // Two mods for one map: the talks come from one and onStep from the other, and neither hides the
  // other.
  stage.game->data->set("map_scripts", table({{"HOME_TOWN", list({table({{"modId", "pest"}, {"scripts", table({{"talk", talks}})}}),
                                                                  table({{"modId", "guest"}, {"scripts", second}})})}}));

  Talk talk = stage.ow->scripts.talk(maps::HOME_TOWN, "A");
  EXPECT_EQ(talk.source, "pest");
  int done = 0;
  EXPECT_THAT(stage.run(talk.script, {.onDone = [&] { ++done; }, .source = talk.source}), ElementsAre("say ONE", "say TWO"));
  EXPECT_THAT(stage.run(stage.ow->scripts.talk(maps::HOME_TOWN, "B").script, {.onDone = [&] { ++done; }}), ElementsAre());
  // A talk that fails must still call onDone, or whoever waits for its end would wait for good.
  EXPECT_EQ(done, 2);
  EXPECT_THAT(errors, ElementsAre("pest", "pest", "base"));
  EXPECT_FALSE(stage.ow->runner->isRunning());
  EXPECT_FALSE(ScriptRunner::validate(talk.script).empty());

  EXPECT_TRUE(stage.ow->scripts.talk(maps::HOME_TOWN, "TEXT_HOMETOWN_MENTOR").source.empty());
  // The mod's function returns false for the first step and true for the second, and both answers
  // have to come through.
  EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, 3, 3));
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 3, 3));
}

// A battle knows which row waits for it. In another session the run continues after that row.
TEST(ScriptRunner, GoesOnAfterACheckpoint) {
  static constexpr ScriptRow ROWS[] = {
      {"show_text", "BEFORE"}, {"start_battle", "trainer", "OPP_BOY", 2}, {"jump_if_false", "lost"}, {"show_text", "WON"},
      {"label", "lost"},       {"check_battle_result", "lose"},           {"jump_if_false", "end"},  {"show_text", "LOST"}};
  Field before;
  before.ow->runner->run(ROWS, {.npc = before.ow->npcs[0], .checkpointOnDone = "release_npc"});
  // Stepped by hand up to the battle, since play() would go on and finish it.
  while (!before.ow->battle) {
    before.press("a");
    before.input->step();
    before.game->stack->update(1 / 60.0);
  }
  EXPECT_TRUE(before.ow->runner->isCheckpointBattle(*before.ow->battle));
  // Written and read again, so that just what a save can hold gets through. pc counts rows from 1,
  // which makes start_battle row 2. The person is kept by text label and not by pointer.
  auto written = SaveSerializer::encode(before.ow->battle->checkpointOrigin);
  ASSERT_TRUE(written);
  Value origin = *SaveSerializer::decode(*written);
  EXPECT_EQ(origin["pc"], 2);
  EXPECT_EQ(origin["npcId"], "TEXT_ANN");

  for (const char* outcome : {"win", "lose"}) {
    Field after;
    auto battle = newTrainer(*after.game, "OPP_BOY", 2);
    bool released = false;
    ASSERT_TRUE(after.ow->runner->resume(origin, battle, [&] { released = true; }));
    EXPECT_TRUE(after.ow->runner->isCheckpointBattle(*battle));
    // This battle was never pushed, so its end is called by hand. After "win" WON is said and the
    // later check for "lose" jumps to the end; after "lose" the first jump skips WON, and LOST is
    // said.
    battle->onFinish(outcome, *battle);
    EXPECT_THAT(after.play(), ElementsAre("after " + std::string(outcome), outcome == std::string("win") ? "say WON" : "say LOST"));
    EXPECT_TRUE(released);
  }
  // A record with an unknown command in its script is refused as a whole, not run up to the bad
  // row.
  origin["script"].table()->append(list({"no such command"}));
  Field refusing;
  EXPECT_FALSE(refusing.ow->runner->resume(origin, newTrainer(*refusing.game, "OPP_BOY", 2)));
}

}  // namespace
}  // namespace gen1
