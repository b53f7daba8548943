// What only the third edition tells, played by buttons with the follower outside of its ball.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/overworld/practice_world.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// Stands for screens of other modules: it closes as soon as it opens, and answers.
struct Shown : core::ScreenState {
  // Set by whoever makes the screen, so that it can take itself off the game's stack.
  Ref<core::StateStack> stack;
  std::function<void()> over;
  // Pops first and answers afterwards: the callback may put a new state on the stack, and a later
  // pop would remove that one instead.
  void update(double) override {
    stack->pop();
    if (over) over();
  }
};

// A practice world of the edition "vessik" with helpers for save, party and texts. The long repel
// keeps wild creatures from disturbing the counts of battles. Tests of the later story call travel
// first; the others start with what the practice world gives them.
struct Third : PracticeWorld {
  Third() : PracticeWorld("vessik") {
    walker.settle();
    game->save->set("repelSteps", 100000);
    game->options->set("battleStyle", "set");  // no offers to switch: the party's menu belongs to another module
    for (const char* id : {"SurfingMinigame", "SurfHiScore", "PicBox"})
      game->screens.builtIn(id, {[this, id = std::string(id)](core::Game&, Args given) -> Ref<core::ScreenState> {
                              // Noted at the moment of opening, so the tests can compare both
                              // which screens came and in what order.
                              screens.push_back(id);
                              auto shown = base::make<Shown>();
                              shown->stack = game->stack;
                              Value last = given.empty() ? Value() : given.back();
                              // The last argument is the callback if it is a function; otherwise
                              // the screen just closes. The lambda keeps its own copy, because the
                              // arguments belong to the call that opens the screen.
                              if (last.isFunction()) shown->over = [last] { last.function()->call({}); };
                              return shown;
                            }});
  }

  // A state later in the journey: a strong creature in front, the follower behind.
  void travel() {
    for (std::string_view flag : {flags::EVENT_GOT_STARTER, flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB, flags::EVENT_GOT_KIVDEX}) set(flag);
    // The order of the two joins decides their places: this one is first and does the fighting,
    // the follower is second.
    strong = join("DEZ_004", 100);
    auto surf = Kivvet::newMove(game->data, "SURF");
    // Plenty of points, so that the move does not run out in a test with several fights.
    surf->pp = 200;
    strong->moves->set(1, surf);
    follower = join(species::FOLLOWER, 30);
  }
  // Appends without asking whether there is room; a caller who fills the party has to stop at six
  // himself.
  Ref<Creature> join(std::string_view id, int level) {
    Ref<Creature> creature = Kivvet::make(game->data, id, level, chance);
    Kivvet::stampOT(*game->save, *creature, chance);
    party().append(creature);
    return creature;
  }
  Table& party() { return game->save->child("party"); }
  void set(std::string_view flag) { game->save->child("flags").set(flag, true); }
  bool has(std::string_view flag) const { return game->save->get("flags")[flag].truthy(); }
  bool sees(std::string_view object) const { return walker.world().npcByName(object) != nullptr; }

  // Settles after the warp, so that scenes which start on arrival are over before the test goes
  // on.
  void begin(std::string_view map, int x, int y) {
    walker.world().warpToMapId(map, x, y);
    walker.settle();
  }
  // Goes there, presses A and answers everything. Returns the texts and questions, page by page.
  std::string talk(int x, int y, std::string_view way, std::string_view answer = "a") {
    walker.to(x, y);
    walker.face(way);
    walker.press("a");
    std::string all, page;
    for (int i = 1; i < 5000 && !walker.free(); ++i) {
      // Seven rounds of eight only let time pass, and the eighth presses the answer: "a" agrees
      // and goes on, "b" declines. The limit ends a talk that never lets the player go.
      if (i % 8)
        walker.step();
      else
        walker.press(answer);
      auto* box = dynamic_cast<render::TextBox*>(game->stack->top().get());
      std::string now;
      for (const std::string& line : box ? box->visibleText() : std::vector<std::string>()) now += line + " ";
      // A page that only gains lines is still the same page: "One " followed by "One Two " is kept
      // as "One Two ". Once the text no longer begins with the old one, the old page is added to
      // the result. A page can be added more than once, so callers search for a part of the text
      // and do not compare the whole.
      if (!now.starts_with(page)) all += page;
      if (box) page = now;
    }
    // The last page has had no successor to push it into the result, so it is added here.
    return all + page;
  }
  std::string heard() {  // the texts since the last call, without questions
    std::string all;
    // The exchange leaves an empty list behind, which is why the next call hears only what is new.
    for (const std::string& page : std::exchange(walker.heard, {})) all += page + " ";
    return all;
  }
  std::string told(std::string_view object) {
    // Throws away what was said before, so the result holds this talk alone.
    heard();
    walker.talkTo(object);
    return heard();
  }

  // Both are null until travel has been called.
  Ref<Creature> strong, follower;
  std::vector<std::string> screens;
};

using testing::HasSubstr;
using testing::Not;

TEST(ThirdEdition, FromTheBedroomToTheLesson) {
  Third third;
  Walker& walker = third.walker;
  walker.into(maps::HOME_HOUSE_1F);
  walker.into(maps::HOME_TOWN);
  EXPECT_FALSE(walker.to(10, 0)) << "the mentor takes the player along";
  ASSERT_EQ(walker.world().map->id, maps::MENTORS_LAB) << walker.where();
  // A at (7, 4) takes the ball on the table. The player ends up in column 5, two cells from where
  // he pressed, because of the rival.
  third.talk(7, 4, "up");  // from below, so that the rival pushes past the player
  EXPECT_TRUE(third.has(flags::EVENT_GOT_STARTER));
  ASSERT_EQ(third.party().length(), 1u);
  EXPECT_FALSE(third.sees(objects::MENTORSLAB_FOLLOWER_KIV_BALL));
  EXPECT_EQ(walker.world().player->cellX, 5);
  EXPECT_FALSE(walker.world().followerActor()) << "it is still in its ball";
  // Leaving the lab has to bring on the rival's battle by itself. Only after it does the follower
  // walk outside, which ROUTE_1 shows.
  walker.into(maps::HOME_TOWN);
  EXPECT_TRUE(third.has(flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB));
  walker.into(maps::ROUTE_1);
  EXPECT_TRUE(walker.world().followerActor());
  walker.into(maps::TOWN2_CITY);
  walker.into(maps::TOWN2_MART);
  EXPECT_TRUE(third.has(flags::EVENT_GOT_MENTORS_PARCEL));
  for (std::string_view map : {maps::TOWN2_CITY, maps::ROUTE_1, maps::HOME_TOWN, maps::MENTORS_LAB}) walker.into(map);
  walker.talkTo(objects::MENTORSLAB_MENTOR1);
  EXPECT_TRUE(third.has(flags::EVENT_GOT_KIVDEX));
  for (std::string_view map : {maps::HOME_TOWN, maps::ROUTE_1, maps::TOWN2_CITY}) walker.into(map);

  EXPECT_TRUE(third.sees(objects::TOWN2CITY_TUTOR));
  third.heard();
  // The lesson starts when the player walks up to this cell, without a talk. The texts were
  // emptied just before, so what is heard belongs to it.
  walker.to(19, 9);
  EXPECT_TRUE(third.has(flags::EVENT_COMPLETED_CATCH_TRAINING));
  EXPECT_THAT(third.heard(), HasSubstr("losing my touch"));
  EXPECT_FALSE(third.sees(objects::TOWN2CITY_TUTOR));
  // What is caught in the lesson is not the player's to keep.
  EXPECT_EQ(third.party().length(), 1u);
  walker.into(maps::TOWN2_MART);
  walker.into(maps::TOWN2_CITY);
  walker.talkTo(objects::TOWN2CITY_OLD_MAN);
  EXPECT_TRUE(third.has(flags::EVENT_COMPLETED_CATCH_TRAINING_AGAIN));
}

// If the player comes from below, the follower is behind him, where the old man wants to go.
TEST(ThirdEdition, TheLessonFromAnotherSide) {
  Third third;
  third.travel();
  third.begin(maps::TOWN2_CITY, 19, 13);
  third.walker.talkTo(objects::TOWN2CITY_TUTOR);
  EXPECT_TRUE(third.has(flags::EVENT_COMPLETED_CATCH_TRAINING));
  EXPECT_FALSE(third.sees(objects::TOWN2CITY_TUTOR));
  EXPECT_TRUE(third.walker.world().followerActor());
  // The lesson counts as a battle, and it must not run twice.
  EXPECT_EQ(third.walker.battles, 1);
}

TEST(ThirdEdition, TheFollowerCatchesUpWithAStep) {
  Third third;
  third.travel();
  third.begin(maps::TOWN2_CITY, 19, 13);
  Overworld& world = third.walker.world();
  // The follower's cell plus one step in the player's direction must be the player's cell: if he
  // stands at (19, 11) and looks up, it has to be at (19, 12). Without a follower the result is
  // false.
  auto behind = [&] {
    Ref<Actor> follower = world.followerActor();
    return follower && core::Cell{follower->cellX, follower->cellY} + core::towards(world.player->facing) ==
                           core::Cell{world.player->cellX, world.player->cellY};
  };
  // Two states in which the follower does not walk along. Taking the state away is not enough to
  // bring it back; the walk from row 11 to row 13 is what does it.
  for (const char* apart : {"onBike", "followerInBall"}) {
    third.game->save->set(apart, true);
    third.walker.to(19, 11);
    third.game->save->set(apart, {});
    EXPECT_FALSE(world.followerActor()) << apart << ": it never went there";
    third.walker.to(19, 13);
    EXPECT_TRUE(behind()) << apart;
  }
  third.game->save->set("followerInBall", true);
  third.walker.to(19, 11);
  // The save still says that the follower is in its ball, and no step is taken: the call alone has
  // to place it.
  world.spawnFollower();
  EXPECT_TRUE(behind()) << "at once";

  // An empty text means that the move was accepted. The check below follows after 40 steps without
  // settling, so the scene is not played to its end first.
  ASSERT_EQ(third.game->useFieldMove("TELEPORT", third.follower), "");
  for (int i = 0; i < 40; ++i) third.walker.step();
  EXPECT_FALSE(world.followerActor()) << "it is not left behind";
}

TEST(ThirdEdition, TheDuoLieInWait) {
  // The two cells are where the player arrives and where he walks into the trap; the flag must be
  // set only by a victory.
  struct Site {
    std::string_view map, flag, one, other;
    core::Cell from, to;
  };
  static constexpr Site SITES[] = {
      {maps::MT_CRAG_B2F, flags::EVENT_BEAT_CAVE_3_DUO, objects::MTCRAGB2F_DUO1, objects::MTCRAGB2F_DUO2, {12, 7}, {2, 3}},
      {maps::GANG_HIDEOUT_B4F,
       flags::EVENT_BEAT_HIDEOUT_4_DUO,
       objects::GANGHIDEOUTB4F_DUO1,
       objects::GANGHIDEOUTB4F_DUO2,
       {15, 8},
       {24, 5}},
      {maps::KIVVET_TOWER_7F,
       flags::EVENT_BEAT_GHOST_TOWER_7_DUO,
       objects::KIVVETTOWER7F_DUO1,
       objects::KIVVETTOWER7F_DUO2,
       {9, 15},
       {10, 4}},
      {maps::CORP_CO_11F, flags::EVENT_BEAT_COMPANY_11F_DUO, objects::CORPCO11F_DUO1, objects::CORPCO11F_DUO2, {6, 11}, {4, 2}},
  };
  Third third;
  third.travel();
  Walker& walker = third.walker;
  third.begin(maps::MT_CRAG_B2F, 12, 7);
  // The same walk as in the first row of the table, but before the fossil's flag is set, so it
  // must pass without a fight.
  walker.to(2, 3);
  EXPECT_EQ(walker.battles, 0) << "without a fossil nobody cares";
  third.set(flags::EVENT_GOT_DOME_FOSSIL);
  for (const Site& site : SITES) {
    SCOPED_TRACE(site.map);
    const int before = walker.battles;
    third.begin(site.map, site.from.x, site.from.y);
    // In the company the two can be seen from the start; on the other three maps they appear only
    // for the scene.
    EXPECT_EQ(third.sees(site.one), site.map == maps::CORP_CO_11F);
    // After a defeat they wait for the next visit.
    third.strong->hp = 0;
    // Makes the defeat certain: the first creature is out, and the follower has one point left and
    // a move that does no damage.
    third.follower->hp = 1;
    third.follower->moves = base::list({Kivvet::newMove(third.game->data, "GROWL")});
    walker.to(site.to.x, site.to.y);
    EXPECT_EQ(walker.battles, before + 1);
    EXPECT_FALSE(third.has(site.flag));
    // A defeat takes the player off the map, so the second try has to begin with a new warp.
    EXPECT_NE(walker.world().map->id, site.map) << walker.where();

    Kivvet::heal(third.game->data, *third.strong);
    third.begin(site.map, site.from.x, site.from.y);
    // The walk that was lost before is repeated with a healthy fighter. Were the flag set by the
    // defeat, no second battle would come and the count would stay at before + 1.
    walker.to(site.to.x, site.to.y);
    EXPECT_EQ(walker.battles, before + 2);
    EXPECT_TRUE(third.has(site.flag));
    EXPECT_FALSE(third.sees(site.one) || third.sees(site.other));
    EXPECT_EQ(walker.world().player->cellX, site.to.x) << walker.where();
    EXPECT_TRUE(walker.world().followerActor());
  }
  third.begin(maps::GANG_HIDEOUT_B4F, 4, 4);
  // A single talk has to be enough for the key to appear.
  walker.talkTo("GANGHIDEOUTB4F_GANG");
  EXPECT_TRUE(third.sees(objects::GANGHIDEOUTB4F_LIFT_KEY)) << "it falls with him";
}

// A save that comes from another edition keeps its trades.
TEST(ThirdEdition, TradesKeepTheirOldNames) {
  Third third;
  // Loads the data of another edition, whose trades give the flags their names.
  practice::Imported first("tobrin");
  Value rows = first.data["field"]["trades"];
  // The rows are counted from 1, and the first place without a table ends the list.
  for (int i = 1; rows[i].isTable(); ++i) {
    EXPECT_EQ(tradeFlag(*third.game, i),
              "EVENT_TRADED_" + std::string(rows[i]["give"].text()) + "_FOR_" + std::string(rows[i]["get"].text()));
    // Guards the test itself: if both editions gave away the same creature, the check above could
    // not tell whose names were used.
    EXPECT_NE(third.game->dataset["field"]["trades"][i]["give"], rows[i]["give"]);
  }
}

TEST(ThirdEdition, ThreeStartersAreGivenAway) {
  Third third;
  third.travel();
  Walker& walker = third.walker;
  third.begin(maps::TOWN4_CITY, 21, 8);
  walker.into(maps::TOWN4_CARERS_HOUSE);
  ASSERT_EQ(walker.world().map->id, maps::TOWN4_CARERS_HOUSE) << walker.where();
  // The border lies between 146 and 147. Below it the gift is not even mentioned; at 147 it is
  // offered.
  third.game->save->set("followerHappiness", 146);
  EXPECT_THAT(third.talk(5, 4, "up"), Not(HasSubstr("take the")));
  third.game->save->set("followerHappiness", 147);
  EXPECT_THAT(third.talk(5, 4, "up", "b"), HasSubstr("take the"));
  // The offer was answered with "b", so the party still has the two creatures from travel.
  EXPECT_EQ(third.party().length(), 2u);

  // With no room anywhere nothing is lost, and the next talk asks again.
  while (third.party().length() < 6) third.join("DEZ_007", 5);
  Table& boxes = third.game->save->child("boxes");
  // Fills a box with twenty entries of the same creature, since only their number matters here.
  auto full = base::list();
  while (full->length() < 20) full->append(third.party().get(6));
  // The one full list goes into all twelve places. Putting a new list in place 3 later makes room
  // there and leaves the others full.
  for (int box = 1; box <= 12; ++box) boxes.set(box, full);
  walker.talkTo("TOWN4CARERSHOUSE_CARER");
  // A gift that finds no room must leave both the flag and the creature in the house untouched, or
  // it could never be given again.
  EXPECT_FALSE(third.has(flags::EVENT_GOT_GRASS_STARTER_GIFT));
  EXPECT_TRUE(third.sees(objects::TOWN4CARERSHOUSE_GRASS_STARTER));
  boxes.set(3, base::list());
  walker.talkTo("TOWN4CARERSHOUSE_CARER");
  EXPECT_TRUE(third.has(flags::EVENT_GOT_GRASS_STARTER_GIFT));
  EXPECT_EQ(boxes.get(3)[1]["species"], species::STARTER_GRASS);
  EXPECT_FALSE(third.sees(objects::TOWN4CARERSHOUSE_GRASS_STARTER));
  EXPECT_THAT(third.told("TOWN4CARERSHOUSE_CARER"), HasSubstr("so empty"));
  EXPECT_THAT(third.talk(5, 5, "right"), HasSubstr("one ear up"));
  walker.into(maps::TOWN4_CITY);

  while (third.party().length() > 2) third.party().set(double(third.party().length()), {});
  // The party has been cut down to two from its end, so the next gifts take places 3 and 4 instead
  // of going to a box.
  third.begin(maps::ROUTE_24, 11, 6);
  walker.talkTo("ROUTE24_STARTER_GIVER");
  third.begin(maps::TOWN5_CITY, 15, 10);
  // Without the third badge the officer only talks; the three in the party are the first two and
  // the gift from ROUTE_24.
  EXPECT_THAT(third.told("TOWN5CITY_OFFICER"), HasSubstr("pickpocket with fins"));
  EXPECT_EQ(third.party().length(), 3u);
  third.game->save->child("inventory").set(items::R1_BADGE_3, 1);
  walker.talkTo("TOWN5CITY_OFFICER");
  ASSERT_EQ(third.party().length(), 4u);
  EXPECT_EQ(third.party().get(3)["species"], species::STARTER_FIRE);
  EXPECT_EQ(third.party().get(4)["species"], species::STARTER_WATER);
}

TEST(ThirdEdition, TheHouseOnTheBeach) {
  Third third;
  third.travel();
  Walker& walker = third.walker;
  third.begin("ROUTE_20", 20, 10);
  walker.into(maps::BEACH_HOUSE);
  ASSERT_EQ(walker.world().map->id, maps::BEACH_HOUSE) << walker.where();
  EXPECT_THAT(third.told("BEACHHOUSE_KEEPER"), HasSubstr("GOSLINKS only"));
  // The keeper has just turned the player away. The follower needs this move before the board
  // offers a ride.
  third.follower->moves->set(2, Kivvet::newMove(third.game->data, "SURF"));
  EXPECT_THAT(third.talk(2, 3, "left", "b"), HasSubstr("ride a wave"));
  // The ride was declined, so no screen may have opened, and the next check finds no score to
  // print.
  EXPECT_THAT(third.screens, testing::IsEmpty());
  EXPECT_THAT(third.talk(7, 2, "up"), Not(HasSubstr("Print yours")));
  EXPECT_THAT(third.talk(2, 3, "left"), HasSubstr("One more wave"));
  EXPECT_THAT(third.screens, testing::ElementsAre("SurfingMinigame"));
  EXPECT_THAT(third.talk(7, 2, "up", "b"), HasSubstr("Print yours"));
  // Declining the printout still shows the score. The ride is not repeated, so the list grows by
  // one name only.
  EXPECT_THAT(third.screens, testing::ElementsAre("SurfingMinigame", "SurfHiScore"));
  EXPECT_THAT(third.talk(7, 2, "up"), HasSubstr("Printer error")) << "there is nothing to draw with";
  // The three notices hang in the row above, at (1, 0), (3, 0) and (5, 0).
  for (auto [x, says] : {std::pair{1, "Lean back"}, {3, "Turn twice"}, {5, "Biggest"}})
    EXPECT_THAT(third.talk(x, 1, "up"), HasSubstr(says));
  EXPECT_THAT(third.told("BEACHHOUSE_FOLLOWER"), HasSubstr("sand everywhere"));
  walker.into("ROUTE_20");
}

TEST(ThirdEdition, PeopleSpeakOfTheFollower) {
  Third third;
  third.travel();
  Walker& walker = third.walker;
  third.begin(maps::TOWN5_CITY, 6, 14);
  walker.into(maps::KIVVET_FAN_CLUB);
  ASSERT_EQ(walker.world().map->id, maps::KIVVET_FAN_CLUB) << walker.where();
  EXPECT_TRUE(third.game->save->get("followerMapScriptActive").truthy()) << "it has seen the others";
  walker.talkTo("KIVVETFANCLUB_CHAIRMAN");
  EXPECT_TRUE(third.has(flags::EVENT_RECEIVED_BIKE_VOUCHER));
  EXPECT_THAT(third.told("KIVVETFANCLUB_FAN_A3"), HasSubstr("My sock"));
  EXPECT_THAT(third.told("KIVVETFANCLUB_FAN_B"), HasSubstr("Prettier"));
  for (int x : {1, 6}) third.talk(x, 1, "up");
  EXPECT_THAT(third.screens, testing::ElementsAre("PicBox", "PicBox"));
  // Leaving and coming back changes the club: the same FAN_A3 who spoke of a sock before now
  // speaks of an armchair.
  walker.into(maps::TOWN5_CITY);
  walker.to(5, 15);
  walker.into(maps::KIVVET_FAN_CLUB);
  EXPECT_THAT(third.talk(2, 2, "right"), HasSubstr("camera"));
  EXPECT_THAT(third.told("KIVVETFANCLUB_FAN_A3"), HasSubstr("armchair"));

  // One talk: the cell to start from, the follower's happiness at that time, and a part of the
  // text that must be heard.
  struct Talk {
    std::string_view map, object;
    core::Cell from;
    int happiness;
    std::string_view says;
  };
  // The hiker is asked at 100 and at 101, on both sides of his border. The old woman is asked at
  // 50 and at 255, far apart, so her border is not pinned here.
  static constexpr Talk TALKS[] = {
      {maps::MUSEUM_2F, "MUSEUM2F_HIKER", {6, 3}, 100, "Not at you"},
      {maps::MUSEUM_2F, "MUSEUM2F_HIKER", {6, 3}, 101, "I look at stones"},
      {maps::TOWN7_MANSION_1F, "TOWN7MANSION1F_OLD_WOMAN", {6, 7}, 50, "your mother"},
      {maps::TOWN7_MANSION_1F, "TOWN7MANSION1F_OLD_WOMAN", {6, 7}, 255, "into the bath"},
      {maps::TOWN7_MANSION_3F, "TOWN7MANSION3F_WRITER", {3, 8}, 90, "Any word"},
      {maps::TOWN3_GYM, "TOWN3GYM_GYM_GUIDE", {5, 10}, 90, "at your heels"},
      {maps::TOWN10_GYM, "TOWN10GYM_TRAINER2", {16, 9}, 90, "Quiz first"},
      {maps::TOWN3_KIVCENTER, "TOWN3KIVCENTER_COOLTRAINER", {4, 6}, 90, "to be carried"},
  };
  for (const Talk& talk : TALKS) {
    // Written before the warp, so that the map is entered with the value already in place.
    third.game->save->set("followerHappiness", talk.happiness);
    third.begin(talk.map, talk.from.x, talk.from.y);
    EXPECT_THAT(third.told(talk.object), HasSubstr(std::string(talk.says)));
  }
  for (const auto& [id, def] : *third.game->data->get("maps").table()) {
    // Goes by the tileset, so a healing centre added to the data is tested without a new row. The
    // two maps left out share the tileset but not this talk.
    if (def["tileset"] != "CENTRE" || id == maps::KIVCENTER_2F || id == maps::UNION_ROOM) continue;
    third.begin(id.text(), 4, 6);
    EXPECT_THAT(third.talk(3, 3, "up"), HasSubstr("hot-water")) << id.text();  // over the counter
  }
}

// After the lullaby in the healing centre the follower sleeps on.
TEST(ThirdEdition, ASleeperStaysWhereItLies) {
  Third third;
  third.travel();
  Walker& walker = third.walker;
  // Gives (-1, -1) if there is no follower, a cell that none of the comparisons expect.
  auto lies = [&] {
    Ref<Actor> follower = walker.world().followerActor();
    return follower ? std::pair(follower->cellX, follower->cellY) : std::pair(-1, -1);
  };
  third.begin(maps::TOWN3_KIVCENTER, 4, 6);
  // One step to the right leaves the follower on (4, 6), the cell the player came from; there it
  // falls asleep.
  walker.to(5, 6);
  walker.world().set("followerCenterSleepScene", true);
  walker.to(7, 6);
  // A follower that was awake would now be at (6, 6), right behind the player.
  EXPECT_EQ(lies(), std::pair(4, 6));
  third.talk(5, 6, "left");
  EXPECT_THAT(third.screens, testing::ElementsAre("PicBox")) << "woken";
  // Once woken it walks again: the player goes from (5, 6) to (6, 6), and it takes the cell he
  // left.
  walker.to(6, 6);
  EXPECT_EQ(lies(), std::pair(5, 6));
}

}  // namespace
}  // namespace gen1
