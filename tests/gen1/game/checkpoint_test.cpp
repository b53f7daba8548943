/*
 * Takes checkpoints of a running game, puts them back, and checks which moments and which records
 * are refused. Records are compared by their encoded text, so one comparison covers position, save
 * and random state together. Restoring needs a game on the map, resuming needs one at the title;
 * both answer with an outcome that code() turns into a string, empty for success. A refused
 * restore has to leave the running game as it was.
 */
#include "gen1/game/owner_fixture.hpp"

namespace gen1 {
namespace {

using events::Event;

std::string text(const Value& value) { return SaveSerializer::encode(value).value(); }
// A deep copy, so that a case can spoil nested tables while the good record stays whole for the
// next one.
Ref<Table> copyOf(const Value& value) { return deepCopy(value).table(); }

struct CheckpointTest : OwnerTest {
  // Throws the refusal's code if the game cannot be captured, so a test stops there and does not
  // go on with an empty record.
  Ref<Table> taken() {
    auto record = Checkpoint::capture(*game);
    if (!record) throw std::runtime_error(record.error().code);
    return *record;
  }
  std::string code(const Checkpoint::Outcome<>& outcome) { return outcome ? "" : outcome.error().code; }
  // Asks without capturing; an empty string means that a checkpoint could be taken now.
  std::string reason() {
    auto state = Checkpoint::inspect(*game);
    return state.refusal ? state.refusal->code : "";
  }
};

TEST_F(CheckpointTest, PutsEverythingBack) {
  newGame();
  hold("right", 20);
  frames(8);
  game->save->child("party").append(table({{"species", "MOSS"}, {"level", 5}}));
  creatures::Creature::at(game->save->child("party"), 1, game->data);
  game->save->set("poisonSteps", 3);
  Ref<Table> record = taken();
  const std::string kept = text(record);
  // Restoring has to keep this very options object, not put the one from the record in its place,
  // or whoever holds it would read old settings.
  const Ref<Table> options = game->options;
  int told = 0;
  bench.runtime.listen(
      Event::CheckpointRestored, [&](const Value& payload) { told += payload["kind"] == "overworld"; }, 0, "mod");

  hold("left", 30);
  frames(8);
  game->save->child("flags").set("EVENT_GOT_KIVDEX", true);
  // The draw moves the random state on. With the steps to the left and the new flag, the restore
  // below has three different things to undo before the texts agree.
  chance.draw(0, 9);
  EXPECT_EQ(code(Checkpoint::restore(*game, record)), "");
  EXPECT_EQ(text(taken()), kept);
  EXPECT_EQ(game->options, options);
  EXPECT_EQ(told, 1);
  record->child("save").child("flags").set("X", true);  // the record is a copy
  EXPECT_TRUE(game->save->get("flags")["X"].isNone());

  ASSERT_TRUE(Checkpoint::ensureNormalSave(*game, taken()));
  // The second call finds the save that the first one made and reports it instead of making
  // another.
  EXPECT_EQ(Checkpoint::ensureNormalSave(*game, taken()), Checkpoint::Saved::AlreadyThere);
  boot();
  // After a boot the intro is on top, which is neither the map nor the title, so both ways are
  // refused until two frames have led to the title. The record is decoded from the kept text, as
  // after a restart of the program; the table itself was changed above.
  EXPECT_EQ(code(Checkpoint::restore(*game, *SaveSerializer::decode(kept))), "not_overworld");
  EXPECT_EQ(code(Checkpoint::resume(*game, *SaveSerializer::decode(kept))), "not_at_title");
  frames(2);
  EXPECT_EQ(code(Checkpoint::resume(*game, *SaveSerializer::decode(kept))), "");
  EXPECT_EQ(text(taken()), kept);
}

TEST_F(CheckpointTest, OnlySettledMoments) {
  newGame();
  EXPECT_EQ(reason(), "");
  // Each case pairs the expected code with a switch that puts one obstacle in place and takes it
  // away again.
  const std::pair<const char*, std::function<void(bool)>> cases[] = {
      {"screen_busy",
       [&](bool on) {
         if (on)
           game->screens.push(*game, "TrainerCard");
         else
           game->stack->pop();
       }},
      {"transition_busy", [&](bool on) { world().transitioning = on; }},
      {"script_busy",
       [&](bool on) {
         if (on)
           world().scriptMoves.push_back(make<ScriptMove>());
         else
           world().scriptMoves.clear();
       }},
      {"animation_busy", [&](bool on) { world().healAnim = on ? Value(0) : Value(); }},  // 0 counts as playing
      {"animation_busy", [&](bool on) { world().emote = on ? make<Emote>() : nullptr; }},
      {"movement_busy",
       [&](bool on) {
         // A set targetX is enough to count as movement, though no step has been started.
         if (on)
           world().player->targetX = 1;
         else
           world().player->targetX.reset();
       }},
  };
  for (const auto& [expected, set] : cases) {
    set(true);
    EXPECT_EQ(reason(), expected);
    EXPECT_FALSE(Checkpoint::capture(*game));
    set(false);
    // Has to be empty again after each case, or an obstacle left behind could answer for the next
    // one.
    EXPECT_EQ(reason(), "");
  }
}

TEST_F(CheckpointTest, RefusesWhatDoesNotFit) {
  newGame();
  const Ref<Table> good = taken();
  // The position stands in two places of the record, which have to agree. Changing only one of
  // them, as the case that sets x to 1 in the save does, is refused for the mismatch; to have the
  // value itself judged, both must change.
  auto place = [](Table& r, const char* key, const Value& value) {
    r.child("runtime").child("overworld").set(key, value);
    r.child("save").child("player").set(key, value);
  };
  // The codes show how far a record gets. An x of 3.5 fails as a malformed record, while 10 is
  // well formed but off the map. The random state "no state" is a string like a real one, so it is
  // found out only while restoring.
  const std::pair<const char*, std::function<void(Table&)>> cases[] = {
      {"unsupported_format", [](Table& r) { r.set("format", 2); }},
      {"unsupported_runtime_kind", [](Table& r) { r.set("kind", "dream"); }},
      {"invalid_checkpoint", [](Table& r) { r.set("more", function([](Args) { return Results(); })); }},
      {"wrong_game", [](Table& r) { r.child("identity").set("gameVersion", "semmet"); }},
      {"wrong_playthrough", [](Table& r) { r.child("identity").set("playthroughId", "other"); }},
      {"invalid_checkpoint", [](Table& r) { r.child("save").child("player").set("x", 1); }},
      {"invalid_checkpoint", [&](Table& r) { place(r, "x", 3.5); }},
      {"invalid_position", [&](Table& r) { place(r, "x", 10); }},
      {"invalid_map", [&](Table& r) { place(r, "map", "GONE"); }},
      {"invalid_content",
       [](Table& r) {
         r.child("save").child("party").append(table({{"species", "GONE"}, {"level", 5}}));
       }},
      {"invalid_checkpoint", [](Table& r) { r.child("rng").set("hostkit", ""); }},
      {"restore_failed", [](Table& r) { r.child("rng").set("hostkit", "no state"); }},
      // Entering the map decides this value, so it would not be restored as it was.
      {"restore_failed", [](Table& r) { r.child("save").child("player").set("surfing", {}); }},
  };
  const std::string before = text(good);
  for (const auto& [expected, spoil] : cases) {
    Ref<Table> bad = copyOf(good);
    spoil(*bad);
    EXPECT_EQ(code(Checkpoint::restore(*game, bad)), expected);
    // Holds for the restore_failed cases too, where the restore had already begun: the game must
    // be put back to what it was.
    EXPECT_EQ(text(taken()), before) << expected;
  }
  Ref<Table> last = copyOf(good);
  // 9 is the last column that is accepted, next to the 10 that was refused above.
  place(*last, "x", 9);
  EXPECT_EQ(code(Checkpoint::restore(*game, last)), "");
  EXPECT_EQ(world().player->cellX, 9);
}

TEST_F(CheckpointTest, AFailedResumeEndsAtTheTitle) {
  newGame();
  ASSERT_TRUE(game->writeSave());
  Ref<Table> record = taken();
  // This fault shows only while the record is being applied, so the resume has already left the
  // title behind when it fails.
  record->child("rng").set("hostkit", "no state");
  game->returnToTitle();
  EXPECT_EQ(code(Checkpoint::resume(*game, record)), "resume_failed");
  // One screen alone means that no map or other remnant of the failed resume lies under the title.
  EXPECT_EQ(game->stack->states.size(), 1u);
  EXPECT_EQ(top(), "TitleState");
}

}  // namespace
}  // namespace gen1
