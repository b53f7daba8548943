// Both practice worlds in the running game: every map opens, and everybody there can be talked to.
#include <filesystem>
#include <fstream>

#include "gen3/battle/battle.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "gen3/session/constants.hpp"
#include "import/manifest.hpp"

namespace gen3 {
namespace {

// Opens the maps of whole editions, talks to their people and plays their stories through, always
// by way of the running field. begin() starts a new game, free() and settle() tell whether the
// player can go on, and speak() does the main work: it loads a map, stands beside a cell, starts
// what is there and reads until the player is released. Loading a map replaces its objects, so the
// tests keep cells and not the objects themselves. The picture helpers only act when a folder is
// given.
struct WorldsTest : OwnerTest {
  Field& field() { return *Field::of(*game); }
  bool free() {
    if (!Field::of(*game)) return true;  // the credits end at the title
    return !field().isLocked() && !field().uiBusy() && !game->fade->isActive();
  }
  // Tells the caller whether the player came free within the given frames, and does not fail by
  // itself, since some callers only want to wait.
  bool settle(int steps = 400) {
    while (steps-- > 0 && !free()) frames(1);
    return free();
  }
  void begin(const std::string& edition) {
    boot(edition);
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    ASSERT_TRUE(settle()) << edition;
  }
  // Saves a picture of the screen when PICTURES=<folder> is set.
  void picture(const std::string& name) {
    const char* folder = std::getenv("PICTURES");
    // Without a window there is nothing to capture, so a folder alone is not enough.
    if (!folder || !window) return;
    std::filesystem::create_directories(folder);
    game->draw();
    std::ofstream(std::filesystem::path(folder) / (name + ".png"), std::ios::binary) << window->graphics()->capture().encodePng();
    window->graphics()->present();
  }
  // Goes to a person, or onto an empty cell, and reads whatever follows.
  bool speak(const std::string& map, const Cell& who) {
    struct Side {
      int dx, dy;
      std::string_view facing;
    };
    // The sides are tried in this order, and the last one, two cells below, reaches people behind
    // a counter. Only a blocked or occupied cell leads on to the next side.
    for (const Side& side : {Side{0, 1, "up"}, {0, -1, "down"}, {1, 0, "left"}, {-1, 0, "right"}, {0, 2, "up"}}) {
      const Cell at{who.x + side.dx, who.y + side.dy};
      // Loaded anew for each side, since the checks below need the map and its people in place.
      if (!field().map->load(map, {.x = 0, .y = 0})) return false;
      if (!field().collision->isWalkable(at.x, at.y) || field().objects->at(at.x, at.y)) continue;
      // Decides how to begin: a person is addressed with A, while an empty cell is walked onto by
      // holding the direction the player faces.
      const bool somebody = bool(field().objects->at(who.x, who.y));
      field().map->load(map, {.x = at.x, .y = at.y, .facing = side.facing});
      settle();
      const std::string_view key = somebody ? "a" : side.facing;
      input->sourcePress(key, "test");
      // One frame is enough for a press, but a step onto the next cell takes longer, so the
      // direction is held for 20.
      frames(somebody ? 1 : 20);
      input->sourceRelease(key, "test");
      frames(1);
      // The player is still free after the press, so nothing has begun and nobody has answered.
      if (free()) return false;
      for (int i = 0; i < 1200 && !free(); ++i) {  // the ranger who bakes with the player by day needs 800
        frames(8);
        // Called in each round, because a talk can start a battle at any point.
        game->battle->runToEnd();  // only the lines before and after the battle matter here
        // Every third round, with numbers counted from 1000 so that the names sort in order.
        if (!pictures.empty() && i % 3 == 2) picture(pictures + "_" + std::to_string(1000 + shot++));
        // Of 200 rounds the first 180 press A and the last 20 press B. A question that comes back
        // after each yes is thus refused from round 180 on, and at round 200 it is A again.
        if (!free()) press(i % 200 < 180 ? "a" : "b");  // yes to everything; no where that never ends
      }
      return free();
    }
    // No side had room for the player.
    return false;
  }
  std::string pictures;  // the name for the pictures of a talk
  int shot = 0;

  // Finds the dry, walkable and empty cell with the fewest steps to near, walls not considered. Of
  // equal ones the first in reading order stays: around (5, 5), cell (5, 4) wins over (4, 5). The
  // result is empty if the map has no such cell.
  std::optional<Cell> standingRoom(const Cell& near) {
    const Collision& cells = *field().collision;
    std::optional<Cell> best;
    auto far = [&](const Cell& cell) { return std::abs(cell.x - near.x) + std::abs(cell.y - near.y); };
    for (int y = 0; y < cells.height(); ++y)
      for (int x = 0; x < cells.width(); ++x)
        if (cells.isWalkable(x, y) && !cells.isWater(x, y) && !field().objects->at(x, y) && (!best || far({x, y}) < far(*best)))
          best = Cell{x, y};
    return best;
  }
};

// Runs each of its tests once for each of the five editions below; GetParam() gives the name to
// boot.
struct EveryWorld : WorldsTest, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(Third, EveryWorld, testing::Values("brakken", "sollow", "torvane", "garrith", "velmar"));

// Out of the house, a save in the middle of the road, and on from there the next morning.
TEST_P(EveryWorld, IsSavedAndGoesOn) {
  begin(GetParam());
  // Read before the walk and compared after loading, so the walk down must not lead off this map.
  const std::string home = game->session->map;
  ASSERT_TRUE(home.ends_with("_2F"));
  const int from = game->player->cellY;
  input->sourcePress("down", "test");
  frames(60);
  input->sourceRelease("down", "test");
  settle();
  EXPECT_GT(game->player->cellY, from) << "he cannot walk";
  // Copied, because the player is looked up anew after the reset.
  const Cell at{game->player->cellX, game->player->cellY};
  ASSERT_TRUE(game->saveGame());
  // The running game is thrown away, so the place can only come back from the save.
  game->reset();
  game->load({});
  game->continueGame();
  ASSERT_TRUE(settle());
  EXPECT_EQ(game->session->map, home);
  // The extra parentheses keep the comma in the braces from splitting the macro's arguments.
  EXPECT_EQ((Cell{game->player->cellX, game->player->cellY}), at);
}

TEST_P(EveryWorld, MapsOpen) {
  if (std::getenv("PICTURES")) open();
  begin(GetParam());
  std::vector<std::string> maps;
  // The names are copied first, so that no map is loaded while the catalog is being walked
  // through.
  for (const auto& [id, map] : game->catalog.maps()) maps.emplace_back(id.text());
  for (const std::string& id : maps) {
    // The size of a map is known only once it is loaded, so it is loaded here first and then again
    // with the player near its middle. A map of 20 by 15 cells is searched from (10, 7).
    ASSERT_TRUE(field().map->load(id, {.x = 0, .y = 0})) << id;
    const auto at = standingRoom({field().collision->width() / 2, field().collision->height() / 2});
    ASSERT_TRUE(at) << id << ": nowhere to stand";
    ASSERT_TRUE(field().map->load(id, {.x = at->x, .y = at->y})) << id;
    EXPECT_TRUE(settle()) << id << ": the player cannot go on";
    frames(40);
    picture(id);
  }
}

// Everybody answers when talked to, and releases the player in the end.
TEST_P(EveryWorld, PeopleTalk) {
  begin(GetParam());
  std::vector<std::string> maps;
  for (const auto& [id, map] : game->catalog.maps()) maps.emplace_back(id.text());
  for (const std::string& map : maps) {
    ASSERT_TRUE(field().map->load(map, {.x = 0, .y = 0})) << map;
    std::vector<Cell> people;
    // Only objects with a script can answer, so the others are left out.
    for (const auto& object : field().objects->forDraw())
      if (object->def["scriptKey"].isText()) people.push_back({object->cellX, object->cellY});
    for (const Cell& who : people) {
      const bool answered = speak(map, who);
      // A talk that fails counts only if somebody still stands there. An earlier talk may have
      // sent the person away, and then the cell is empty.
      ASSERT_TRUE(answered || !field().objects->at(who.x, who.y)) << map << ": " << who.x << " " << who.y;  // or the person has gone since
    }
  }
}

// The whole story, from the first line to the last.
struct Story {
  const char* edition;
  // Names of maps without the edition's prefix, each with the cell to speak to, in the order the
  // story needs them.
  std::vector<std::pair<std::string_view, Cell>> talks;
};
// Googletest finds this by its name and prints the edition for a parameter, not the bytes of the
// struct.
void PrintTo(const Story& story, std::ostream* out) { *out << story.edition; }

struct StoryTest : WorldsTest, testing::WithParamInterface<Story> {};
// The order matters, for a talk can depend on what earlier ones have set. A place may return: in
// torvane the WEATHER_HOUSE comes first and again as the fifteenth.
INSTANTIATE_TEST_SUITE_P(Third, StoryTest,
                         testing::Values(Story{"brakken",
                                               {{"PLAYERS_HOUSE_1F", {8, 4}},
                                                {"MENTORS_LAB", {5, 2}},
                                                {"SECOND_TOWN", {18, 9}},
                                                {"CRAG_B1F", {2, 6}},
                                                {"CRAG_1F", {13, 14}},
                                                {"BAY", {14, 9}},
                                                {"HOME_TOWN", {12, 7}},
                                                {"HOME_TOWN", {12, 6}},
                                                {"ISLANDCHAIN_VALLEY_DEN", {5, 3}},
                                                {"PUZZLE_ISLAND_EXTERIOR", {22, 14}},
                                                {"KIVVET_LEAGUE_ELITE1S_ROOM", {7, 2}},
                                                {"KIVVET_LEAGUE_ELITE2S_ROOM", {7, 2}},
                                                {"KIVVET_LEAGUE_ELITE3S_ROOM", {7, 2}},
                                                {"KIVVET_LEAGUE_ELITE4S_ROOM", {7, 2}},
                                                {"KIVVET_LEAGUE_CHAMPIONS_ROOM", {6, 3}}}},
                                         Story{"torvane",
                                               {{"WEATHER_HOUSE", {6, 3}},
                                                {"MEADOW", {6, 6}},
                                                {"ASHFIELD_BAKERY", {2, 2}},
                                                {"CYCLING_ROAD_NORTH_ENTRANCE", {9, 3}},
                                                {"CYCLING_ROAD_NORTH_ENTRANCE", {2, 4}},
                                                {"CYCLING_ROAD", {10, 56}},
                                                {"CYCLING_ROAD", {7, 57}},
                                                {"SOUND", {16, 13}},
                                                {"CRATER_CITY_HALL", {5, 2}},
                                                {"RARE_FISHING_ROUTE", {6, 9}},
                                                {"HIDE_AND_SEEK_ISLAND_INTERIOR", {12, 8}},
                                                {"HIDE_AND_SEEK_ISLAND_INTERIOR", {18, 17}},
                                                {"FROST_HOLM_HOUSE", {4, 2}},
                                                {"FROST_HOLM", {14, 15}},
                                                {"WEATHER_HOUSE", {6, 3}},
                                                {"NORTH_ROOM", {7, 2}},
                                                {"EAST_ROOM", {7, 2}},
                                                {"SOUTH_ROOM", {7, 2}},
                                                {"WEST_ROOM", {7, 2}},
                                                {"STILL_ROOM", {6, 3}}}}));

TEST_P(StoryTest, CanBeFinished) {
  if (std::getenv("PICTURES")) open();
  begin(GetParam().edition);
  for (int i = 0; i < 5; ++i) Party::giveDez(*game, *game->session, 2, 100);  // the battles are not the point here
  const std::string prefix(game->profile().map.enginePrefix);
  // Looks up the number of a flag by its name and then asks the session. The name has to exist in
  // the edition, since the number is used without a check.
  auto has = [&](std::string_view flag) { return game->flags.getFlag(Value(game->session), int(*game->constantSet().flag(flag))); };
  auto over = [&] { return has("FLAG_SYS_GAME_CLEAR"); };
  for (const auto& [map, who] : GetParam().talks) {
    // Asked before each talk, the last included, so only the last talk may finish the story.
    EXPECT_FALSE(over()) << "already before " << map;
    // The same five creatures go through the whole story, so they are healed before each talk.
    Party::healAll(*game->session->party, *game->kivvet);
    pictures = "story_" + std::string(GetParam().edition);
    ASSERT_TRUE(speak(prefix + std::string(map), who)) << map;
  }
  // After the credits there may be no field any more. Going on from the save brings back a session
  // in which the flags can be read.
  if (!Field::of(*game)) game->continueGame();
  EXPECT_TRUE(over());
  EXPECT_EQ(has("FLAG_SYS_KIVNAV_GET"), game->profile().dunmere()) << "START has a row for it";
}

// Walls that were opened stay open, also after a save.
TEST_F(WorldsTest, OpenedWallsLeadOn) {
  struct Wall {
    // With the flag unset, the player must stay at before when he walks up; with it set, he must
    // arrive at behind.
    std::string_view map, flag;
    Cell before, behind;
  };
  // In the chambers the way leads straight up, from (8, 21) to (8, 17). In the first row, (7, 13)
  // lies lower than (10, 3), so walking up alone cannot lead there.
  for (const Wall& wall : {Wall{"TN_BRAILLE_CHAMBER_OUTER_ROOM", "FLAG_SYS_BRAILLE_DIG", {10, 3}, {7, 13}},
                           {"TN_ROCK_GOLEM_CHAMBER", "FLAG_SYS_ROCK_GOLEM_PUZZLE_COMPLETED", {8, 21}, {8, 17}},
                           {"TN_STEEL_GOLEM_CHAMBER", "FLAG_SYS_STEEL_GOLEM_PUZZLE_COMPLETED", {8, 21}, {8, 17}},
                           {"TN_ICE_GOLEM_CHAMBER", "FLAG_SYS_BRAILLE_ICE_GOLEM_COMPLETED", {8, 21}, {8, 17}},
                           {"GR_ROCK_GOLEM_CHAMBER", "FLAG_SYS_BRAILLE_STRENGTH", {8, 21}, {8, 17}},
                           {"GR_STEEL_GOLEM_CHAMBER", "FLAG_SYS_BRAILLE_FLY", {8, 21}, {8, 17}}}) {
    // The first three letters of the map's name give both the edition and the prefix for the other
    // map used below.
    const std::string edition = wall.map.starts_with("GR_") ? "garrith" : "torvane", prefix(wall.map.substr(0, 3));
    // Rows of one edition stand together, so a new game is begun only twice: at the first row and
    // at the first one for garrith.
    if (!game || game->profile().id != edition) begin(edition);
    for (bool open : {false, true}) {
      game->flags.setFlag(Value(game->session), int(*game->constantSet().flag(wall.flag)), open);
      // Goes to another map first, so that the chamber is entered from outside with the flag
      // already set.
      field().map->load(prefix + "MEADOW", {.x = 10, .y = 8});
      field().map->load(wall.map, {.x = wall.before.x, .y = wall.before.y, .facing = "up"});
      settle();
      input->sourcePress("up", "test");
      frames(30);
      input->sourceRelease("up", "test");
      frames(1);
      settle();
      const Cell at{game->player->cellX, game->player->cellY};
      EXPECT_EQ(at, open ? wall.behind : wall.before) << wall.map << ": " << at.x << " " << at.y << " in " << game->session->map;
    }
  }
}

// A person can walk over a bridge while another swims below: neither blocks the other.
TEST_F(WorldsTest, BridgesHaveTwoFloors) {
  struct Bridge {
    const char *edition, *map;
    Cell middle;
  };
  constexpr int ABOVE = 4, BANK = 2;  // the elevation of the bridge; cells from its middle to its end
  for (const Bridge& bridge : {Bridge{"brakken", "BK_SECOND_TOWN", {14, 15}}, {"torvane", "TN_HOME_TOWN", {34, 9}}}) {
    begin(bridge.edition);
    const auto [x, y] = bridge.middle;
    // Holds a direction for a number of frames and then waits until the player is free, so the
    // cell can be compared afterwards.
    auto go = [&](std::string_view way, int steps) {
      input->sourcePress(way, "test");
      frames(steps);
      input->sourceRelease(way, "test");
      settle();
    };
    auto arrive = [&](Cell at) {
      ASSERT_TRUE(field().map->load(bridge.map, {.x = at.x, .y = at.y, .facing = "up"}));
      // Walks over a copy of the list, because removing an object changes the original. Those who
      // cross the bridge are taken away, or they could stand in the player's way.
      for (const auto& object : std::vector(field().objects->forDraw()))
        if (object->def["scriptKey"].text().ends_with("crosser")) field().objects->removeObject(object->localId);
      settle();
    };
    // From the foot of the bridge to beyond its other end: in brakken the player starts at (14,
    // 17) and must get above row 13.
    arrive({x, y + BANK});
    go("up", 120);
    EXPECT_LT(game->player->cellY, y - BANK) << bridge.map << ": nobody gets over it";
    // The same foot, but away from the bridge: he must be able to leave it downwards as well.
    arrive({x, y + BANK});
    go("down", 40);
    EXPECT_GT(game->player->cellY, y + BANK) << bridge.map << ": who begins at its foot is caught there";

    // Set before the map is loaded, so that the player arrives on the water and not on foot.
    game->player->surfing = true;
    arrive({x - 1, y});
    // Long enough for one cell, so he stops right under the middle, where the next check needs
    // him.
    go("right", 20);
    EXPECT_EQ(game->player->cellX, x);
    // He is in the same cell as the bridge but below it, so somebody at the elevation of the
    // bridge can still pass.
    EXPECT_FALSE(field().objects->playerBlocks(x, y, ABOVE));
    go("right", 20);
    EXPECT_GT(game->player->cellX, x);
    EXPECT_TRUE(game->player->surfing) << bridge.map << ": he climbed out";
  }
}

// The program's built-in numbers win, so a cartridge that numbers the same name differently would mean something else.
TEST_P(EveryWorld, NumbersMeanTheSame) {
  boot(GetParam());
  import::Manifests manifests(files, versions);
  for (std::string_view kind : ConstantSet::KINDS) {
    const Ref<Table> given = manifests.constants({GetParam()}, kind);
    for (const auto& [name, number] : *given) {
      // Maps are given as a pair of group and number, the other kinds as a single number. Looking
      // at place first makes an unknown name fail the check before its fields are read.
      if (number.isTable()) {
        const auto place = game->constantSet().map(name.text());
        EXPECT_TRUE(place && place->group == number["group"].whole() && place->num == number["num"].whole()) << name.text();
      } else {
        EXPECT_EQ(game->constantSet().id(kind, name.text()), int64_t(number.number())) << kind << " " << name.text();
      }
    }
  }
}

}  // namespace
}  // namespace gen3
