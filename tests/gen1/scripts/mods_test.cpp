// What mods add to a map: functions that continue by themselves, rows that never end.
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using testing::ElementsAre;

// A route with one person, Ann, and one trainer to fight. Tests hand their mod's talk table to
// bring(), which registers it and enters the map.
struct Guest : Stage {
  Guest() {
    addMap(maps::ROUTE_1, {{"ANN", 5, 5}});
    addTrainer("OPP_BOY", 1);
  }
  // The scripts are registered before the map is entered. A map holds a list of mods, each with
  // its id and its scripts, and `talk` maps a text's name to rows or to a function.
  void bring(const Value& talk) {
    game->data->set("map_scripts", table({{"ROUTE_1", list({table({{"modId", "guest"}, {"scripts", table({{"talk", talk}})}})})}}));
    ow->enter(maps::ROUTE_1, 3, 3, "up");
  }
};

// Calls a function stored in a record the way a method is called: the record goes first, then the
// arguments. Only the first result is returned.
Value call(const Value& record, std::string_view operation, std::initializer_list<Value> arguments) {
  std::vector<Value> all{record};
  all.insert(all.end(), arguments);
  return record[operation].function()->call(all)[0];
}

// `done` is called after a walk and after rows, and the talk lasts until then.
TEST(ModScripts, AFunctionWalksAndRunsRowsBeforeItsTalkEnds) {
  Guest stage;
  // The talk function returns as soon as the walk has begun. `arrived` starts the rows, and their
  // onDone is the talk's own `done`. The values are captured by copy because `arrived` runs after
  // the function that made it has returned.
  stage.bring(
      table({{"TEXT_ANN", function([](Args a) {
                const Value ow = a[1], ann = a[2], done = a[3];
                Value rows = list({list({"face_player"}), list({"start_battle", "trainer", "OPP_BOY", 1}), list({"show_text", "WELL"})});
                Value arrived = function([=](Args) {
                  call(ow["runner"], "run", {rows, table({{"npc", ann}, {"onDone", done}})});
                  return Results();
                });
                call(ow, "scriptMove", {ann, "up", 1, arrived});
                return Results();
              })}}));
  EXPECT_THAT(stage.talk("TEXT_ANN"), ElementsAre("ANN up 1", "battle OPP_BOY 1", "after win", "say WELL"));
  // The walk goes up, so facing left shows that the face_player row was carried out.
  EXPECT_EQ(stage.ow->npcs[0]->facing, "left");
}

TEST(ModScripts, AScreenThatJustClosesHoldsNobodyUp) {
  Guest stage;
  // One table serves for both screens and takes itself off the stack at its first update without
  // reporting a result. The rows after it must go on all the same.
  Value closing = table({{"update", function([&](Args) { stage.game->stack->pop(); })}});
  stage.game->data->set("screens", table({{"Door", function([=](Args) { return Results(closing); })},
                                          {"NamingScreen", function([=](Args) { return Results(closing); })}}));
  stage.bring(table({{"TEXT_ANN", list({list({"push_screen", "Door"}), list({"give_kivvet", "MOSS", 5}), list({"show_text", "WELL"})})}}));
  EXPECT_THAT(stage.talk("TEXT_ANN"), ElementsAre("ask Do you want to", "say WELL"));
}

// An unknown item skips its own row only: the text still comes, and the bag gets no entry under
// that name.
TEST(ModScripts, WhatDoesNotExistIsNotGiven) {
  Guest stage;
  stage.bring(table({{"TEXT_ANN", list({list({"give_item", "TONICC", 1}), list({"show_text", "WELL"})})}}));
  EXPECT_THAT(stage.talk("TEXT_ANN"), ElementsAre("say WELL"));
  EXPECT_TRUE(stage.game->save->get("inventory")["TONICC"].isNone());
}

TEST(ModScripts, ABubbleIsATable) {
  Guest stage;
  stage.bring(table());
  const Ref<Actor> ann = stage.ow->npcs[0];
  EXPECT_TRUE(
      stage.ow->set("emote", table({{"frames", 60}, {"object", ann}, {"bubble", 1}, {"done", function([](Args) { return Results(); })}})));
  ASSERT_TRUE(stage.ow->emote);
  EXPECT_EQ(stage.ow->emote->frames, 60);
  EXPECT_EQ(stage.ow->emote->object, ann);
  EXPECT_TRUE(stage.ow->emote->doneByMod);
  // A number is refused, while an empty value is accepted and takes the bubble away.
  EXPECT_FALSE(stage.ow->set("emote", 5));
  EXPECT_TRUE(stage.ow->set("emote", {}));
  EXPECT_FALSE(stage.ow->emote);
}

// None of these rows waits for anything, so the runner itself has to break the circle. The test
// hangs if it does not.
TEST(ModScripts, RowsThatGoRoundInCirclesEnd) {
  Guest stage;
  stage.bring(table({{"TEXT_ANN", list({list({"label", "again"}), list({"set_flag", "X"}), list({"jump", "again"})})}}));
  Talk talk = stage.ow->scripts.talk(maps::ROUTE_1, "TEXT_ANN");
  EXPECT_THAT(stage.run(talk.script, {.source = talk.source}), ElementsAre());
  EXPECT_FALSE(stage.ow->runner->isRunning());
}

}  // namespace
}  // namespace gen1
