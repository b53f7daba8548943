// The rival stops the player: where he stands, how he leaves, and when he does not come.
#include <sstream>

#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using core::Cell;

// Plays each ambush of the rival on a bare stage, from both cells that set it off and with each of
// the three starters. A new stage is built for each case, with the rival at his index and the
// flags he waits for. The first battle is lost and he has to come again; the second is won, and he
// has to leave for good. What play returns as a log is then walked cell by cell from where he
// stood, to see that he does not pass through the player.
struct Ambush {
  std::string_view map, rival;
  int index;
  Cell home, cells[2];
  std::string_view beaten;
  const char* battles[3];  // with the starter of fire, water and grass
  // Flags that must be set before he comes; a row without them leaves this out.
  std::vector<std::string_view> before = {};
};
const Ambush AMBUSHES[] = {
    {maps::ROUTE_22,
     objects::ROUTE22_RIVAL1,
     1,
     {25, 5},
     {{29, 4}, {29, 5}},
     flags::EVENT_BEAT_ROUTE22_RIVAL_1ST_BATTLE,
     {"OPP_RIVAL1 4", "OPP_RIVAL1 5", "OPP_RIVAL1 6"},
     {flags::EVENT_GOT_KIVDEX}},
    {maps::ROUTE_22,
     objects::ROUTE22_RIVAL2,
     2,
     {25, 5},
     {{29, 4}, {29, 5}},
     flags::EVENT_BEAT_ROUTE22_RIVAL_2ND_BATTLE,
     {"OPP_RIVAL2 10", "OPP_RIVAL2 11", "OPP_RIVAL2 12"},
     {flags::EVENT_GOT_KIVDEX, flags::EVENT_BEAT_LEADER1, flags::EVENT_BEAT_BOSS}},
    {maps::TOWN4_CITY,
     objects::TOWN4CITY_RIVAL,
     1,
     {20, 2},
     {{20, 6}, {21, 6}},
     flags::EVENT_BEAT_TOWN4_RIVAL,
     {"OPP_RIVAL1 7", "OPP_RIVAL1 8", "OPP_RIVAL1 9"}},
    {maps::CORP_CO_7F,
     objects::CORPCO7F_RIVAL,
     9,
     {3, 7},
     {{3, 2}, {3, 3}},
     flags::EVENT_BEAT_CORP_CO_RIVAL,
     {"OPP_RIVAL2 7", "OPP_RIVAL2 8", "OPP_RIVAL2 9"}},
    {maps::SHIP_2F,
     objects::SHIP2F_RIVAL,
     2,
     {36, 4},
     {{36, 8}, {37, 8}},
     flags::EVENT_BEAT_SHIP_RIVAL,
     {"OPP_RIVAL2 1", "OPP_RIVAL2 2", "OPP_RIVAL2 3"}},
};

TEST(Ambushes, TheRivalStopsBeforeThePlayerAndLeavesAroundHim) {
  for (const Ambush& row : AMBUSHES)
    for (Cell cell : row.cells)
      for (int starter = 0; starter < 3; ++starter) {
        SCOPED_TRACE(testing::Message() << row.rival << " at " << cell.x << "," << cell.y);
        static constexpr std::string_view STARTERS[] = {flags::EVENT_CHOSE_STARTER_FIRE, flags::EVENT_CHOSE_STARTER_WATER,
                                                        flags::EVENT_CHOSE_STARTER_GRASS};
        Stage stage;
        stage.join("MOSS");
        std::vector<Stage::Object> people;
        // Fills the places before him, since npcByIndex counts from 1: for index 9, eight others
        // stand at 0,1 to 0,8.
        for (int i = 1; i < row.index; ++i) people.push_back({"SOMEBODY", 0, i, true});
        people.push_back({row.rival, row.home.x, row.home.y, true});
        stage.addMap(row.map, people, 20, 20);
        // Twelve, because the highest number among the battles above is "OPP_RIVAL2 12".
        for (const char* rival : {"OPP_RIVAL1", "OPP_RIVAL2"}) stage.addTrainer(rival, 12);
        stage.set(STARTERS[starter]);
        for (std::string_view flag : row.before) stage.set(flag);
        stage.ow->enter(row.map, cell.x, cell.y, "up");

        Cell rival;
        // Looked up at the start of a battle because he is gone after the second one. That battle
        // also overwrites the cell noted in the first, so the walk below begins at the right
        // place.
        stage.ow->asItStarts = [&] {
          const Actor &him = *stage.ow->npcByIndex(row.index), &player = *stage.ow->player;
          rival = {him.cellX, him.cellY};
          // Holds only if he stands right beside the player: from 28,4 facing right, the sum is
          // 29,4.
          EXPECT_EQ(rival + core::towards(him.facing), cell) << "he looks at the player";
          const Cell seen = cell + core::towards(player.facing);
          EXPECT_TRUE(seen == rival || row.map == maps::SHIP_2F) << "and the player at him";
        };
        // Only one outcome is given, for the first battle; the second is expected to end in a win
        // without one.
        stage.ow->outcomes = {"lose"};
        ASSERT_TRUE(stage.ow->scripts.onStep(*stage.ow, cell.x, cell.y));
        stage.play();
        EXPECT_FALSE(stage.has(row.beaten));

        stage.ow->enter(row.map, cell.x, cell.y, "up");
        ASSERT_TRUE(stage.ow->scripts.onStep(*stage.ow, cell.x, cell.y)) << "he tries again";
        EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, cell.x, cell.y)) << "one thing at a time";
        auto log = stage.play();
        // Steps before the battle brought him to the noted cell and must not be counted again, so
        // the walk starts here.
        auto battle = std::find(log.begin(), log.end(), std::string("battle ") + row.battles[starter]);
        ASSERT_NE(battle, log.end()) << testing::PrintToString(log);
        for (; battle != log.end(); ++battle) {
          std::istringstream words(*battle);
          std::string who, way;
          int cells = 0;
          // Takes lines of a name, a way and a number. "battle OPP_RIVAL1 4" has that form too,
          // but its first word is not the rival.
          if (!(words >> who >> way >> cells) || who != row.rival) continue;
          for (; cells > 0; --cells) {
            rival = rival + core::towards(way);
            // Checked after each single cell, as the end of a longer walk would not show that it
            // led through the player.
            EXPECT_NE(rival, cell) << "through the player";
          }
        }
        EXPECT_TRUE(stage.has(row.beaten));
        EXPECT_FALSE(stage.ow->npcByIndex(row.index));
        EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, cell.x, cell.y)) << "once is enough";
      }
}

TEST(Ambushes, WhoeverHasTheFirstBadgeIsLetPassUntilTheLast) {
  Stage stage;
  stage.addMap(maps::ROUTE_22, {{objects::ROUTE22_RIVAL1, 25, 5, true}, {objects::ROUTE22_RIVAL2, 25, 5, true}});
  stage.ow->enter(maps::ROUTE_22, 29, 4, "left");
  EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, 29, 4)) << "the errand first";
  stage.set(flags::EVENT_GOT_KIVDEX);
  stage.set(flags::EVENT_BEAT_LEADER1);
  // The first ambush is over with this badge although its battle was never fought, and the second
  // still waits for EVENT_BEAT_BOSS.
  EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, 29, 4));
}

}  // namespace
}  // namespace gen1
