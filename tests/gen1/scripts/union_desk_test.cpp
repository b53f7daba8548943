// The desk above the healing centres, on floors built from a centre as the real ones are.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/union_centers.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using core::UnionCenters;
using testing::ElementsAre;
using Log = std::vector<std::string>;

// A stage that is ready for the desk to say yes: book owned, two creatures, online play open and a
// disk that accepts saves. Tests take away one of these at a time.
struct Upstairs : Stage {
  bool open = true;  // whether online play is available

  Upstairs() {
    for (std::string_view center : {maps::TOWN2_KIVCENTER, maps::TOWN4_KIVCENTER}) {
      addMap(center, {{"NURSE", 4, 1}}, 5, 4);
      game->dataset["text_pointers"].table()->child(center).set("TEXT_NURSE", table({{"nurse", true}}));
    }
    // KIVCENTER_2F is not added by hand; seeding makes it from the centres, so it has to come
    // after them and before the climb.
    UnionCenters::seed(*game->data);
    // The operation reads open when it is called, so a test may still change it after
    // construction. It holds a pointer to this stage, which therefore must not be copied or moved.
    game->screens.builtIn("UnionRoom", {.make = nullptr, .operations = {{"isOpen", [this](core::Game&, Args) { return Results(open); }}}});
    set(flags::EVENT_GOT_KIVDEX);
    join("MOSS");
    join("MOSS");
    saving().disk = {};
    climb(maps::TOWN4_KIVCENTER);
  }
  void climb(std::string_view center) {
    // The centre is entered first so that the floor above can note where the player came from;
    // that note decides where the stairs lead.
    ow->enter(center, 9, 7, "down");
    ow->enter(maps::KIVCENTER_2F, 7, 4, "right");
    play();
  }
  // The cast is unchecked and holds as long as Stage creates a BenchGame.
  tests::BenchGame& saving() { return static_cast<tests::BenchGame&>(*game); }
  // Cell 6, 3 lies in block 3, 1, since a block is two cells wide and high. The log's block 3 1 0
  // opens the gate and block 3 1 1 closes it.
  bool gateOpen() const { return ow->map->isWalkableCell(6, 3); }
};

// Each case fails one condition, and the expected log shows how far the talk gets before it does.
TEST(UnionDesk, NobodyGoesInUnsaved) {
  const std::string preparing = "say _CableClubNPCMakingPreparationsText", again = "say _CableClubNPCPleaseComeAgainText",
                    welcome = "ask Welcome to the", save = "ask _WouldYouLikeToSaveText";
  struct Case {
    const char* what;
    std::function<void(Upstairs&)> prepare;
    Log log;
  };
  const Case cases[] = {
      {"no book yet", [](Upstairs& s) { s.game->save->child("flags").set(flags::EVENT_GOT_KIVDEX, {}); }, {preparing}},
      {"no online play", [](Upstairs& s) { s.open = false; }, {preparing}},
      {"mods",
       [](Upstairs& s) {
         // One mod that changes the gameplay is enough, even behind another in the list that does
         // not.
         s.game->modStatus = table({{"loaded", list({table({{"gameplay", false}}), table({{"gameplay", true}})})}});
       },
       {"say Your mods change", again}},
      {"no, thanks", [](Upstairs& s) { s.answers = {false}; }, {welcome, again}},
      {"alone", [](Upstairs& s) { s.game->save->child("party").set(2, {}); }, {welcome, "say You need two or", again}},
      {"not saved",
       [](Upstairs& s) {
         // The first answer accepts the welcome and the second declines to save.
         s.answers = {true, false};
       },
       {welcome, save, again}},
      {"disk full", [](Upstairs& s) { s.saving().disk = base::fail("full"); }, {welcome, save, again}},
  };
  for (const Case& row : cases) {
    SCOPED_TRACE(row.what);
    Upstairs stage;
    row.prepare(stage);
    EXPECT_EQ(stage.talk(texts::TEXT_KIVCENTER2F_UNION), row.log);
    // A failed save must not count as one, and the gate stays shut in each case.
    EXPECT_EQ(stage.saving().saved, 0);
    EXPECT_FALSE(stage.gateOpen());
  }

  // The save comes before the gate opens. The player then goes from 7, 4 left to column 6 and up
  // through the gate to row 1.
  Upstairs stage;
  EXPECT_THAT(stage.talk(texts::TEXT_KIVCENTER2F_UNION),
              ElementsAre(welcome, save, "say _GameSavedText", "sound Save", "say Right this way.", "block 3 1 0", "sound Switch",
                          "player tries left 1", "player tries up 3", "warp to UNION_ROOM 9 13 up"));
  EXPECT_EQ(stage.saving().saved, 1);
}

TEST(UnionDesk, TheWayBackLeadsToTheSameCenter) {
  Upstairs stage;
  const Value origin = stage.game->save->get("unionOrigin");
  EXPECT_EQ(origin["map"], maps::TOWN4_KIVCENTER);
  stage.talk(texts::TEXT_KIVCENTER2F_UNION);
  // The gate is opened before the walk from row 1 down to row 4 and closed behind the player;
  // closing it earlier would block the way.
  EXPECT_THAT(stage.talk(texts::TEXT_UNIONROOM_ATTENDANT),
              ElementsAre("ask Leave the", "warp to KIVCENTER_2F 6 1 down", "block 3 1 0", "player tries down 3", "block 3 1 1",
                          "sound Switch", "say _CableClubNPCPleaseComeAgainText"));
  EXPECT_EQ(stage.ow->player->facing, "right");
  EXPECT_EQ(stage.ow->npcByIndex(1)->facing, "down");
  EXPECT_FALSE(stage.gateOpen());

  const core::Cell stairs = UnionCenters::STAIRS;
  EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, stairs.x + 1, stairs.y));
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, stairs.x, stairs.y));
  EXPECT_THAT(stage.play(), ElementsAre("take warp to TOWN4_KIVCENTER"));
  // Taking the stairs used up the note of the origin, so a second try finds none and sends the
  // player home.
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, stairs.x, stairs.y));
  EXPECT_THAT(stage.play(), ElementsAre("home")) << "nobody knows any more where the player came from";

  stage.climb(maps::TOWN2_KIVCENTER);
  // A warp number the centre does not have makes the noted origin useless; the player goes home,
  // and the note is removed all the same.
  stage.game->save->get("unionOrigin").table()->set("warp", 9);
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, stairs.x, stairs.y));
  EXPECT_THAT(stage.play(), ElementsAre("home")) << "the centre has been rebuilt";
  EXPECT_TRUE(stage.game->save->get("unionOrigin").isNone());
}

}  // namespace
}  // namespace gen1
