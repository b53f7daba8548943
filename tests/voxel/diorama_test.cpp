// The diorama in a running practice edition. `PICTURES=folder` saves the screenshots.
#include "voxel/diorama.hpp"

#include <iostream>
#include <sstream>

#include "gen3/field/weather.hpp"
#include "gen3/session/mb.hpp"
#include "voxel/diorama_fixture.hpp"
#include "voxel/ground_colours.hpp"
#include "voxel/options.hpp"

namespace gen3 {
namespace {

TEST_F(DioramaTest, AKeyMakesTheTownStandUp) {
  open(480, 320);
  begin("brakken");
  go("BK_HOME_TOWN", 8, 9);
  const host::ImageData flat = draw("flat");
  // Nothing is installed as long as the level is 0, so the picture before is the game's own.
  EXPECT_EQ(voxel("status")["installed"], false);
  for (const int level : {1, 2, 3}) {
    key("6");
    EXPECT_EQ(voxel("level"), level);
  }
  const host::ImageData shown = draw("town");
  const Value status = voxel("status");
  EXPECT_TRUE(status["drawing"].truthy()) << toText(status["why"]) << toText(status["lastError"]);
  EXPECT_FALSE(shown == flat);
  key("7");
  EXPECT_FALSE(draw("turned") == shown);

  choose("mode", "LOW");  // a change in the menu overrides the keys
  // The menu's new value is only noticed while frames run, so a few are drawn before the level is
  // asked for.
  draw({}, 2);
  EXPECT_EQ(voxel("level"), 1);
  EXPECT_EQ(voxel("setLevel", {0}), 0);
  draw();
  clock.time += 5;  // all notices have disappeared
  const host::ImageData off = draw("flat-again", 1);
  // Without the painter the game draws its field alone. At level 0 the mod must give exactly this
  // picture, pixel for pixel.
  game->fieldPainter = nullptr;
  game->draw();
  EXPECT_TRUE(window->graphics()->capture() == off);
}

TEST_F(DioramaTest, OverTheEdgeOfAMapTheLandGoesOn) {
  open(480, 320);
  begin("brakken");
  choose("mode", "MID");
  go("BK_HOME_TOWN", 10, 2);
  draw();
  input->sourcePress("up", "test");
  int crossed = 0;
  for (int i = 0; i < 120; ++i) {
    draw({}, 1);
    // Counts the frames spent on the next map. More than 20 are wanted, so that the check below
    // covers the time well after the crossing and not just the step over the edge.
    crossed += game->map.current != "BK_HOME_TOWN";
    const Value status = voxel("status");
    ASSERT_TRUE(status["drawing"].truthy()) << toText(status["why"]);
  }
  input->sourceRelease("up", "test");
  EXPECT_GT(crossed, 20);
  draw("over-the-edge", 1);
}

TEST_F(DioramaTest, AfterThreeErrorsItStaysFlatUntilSomebodyAsks) {
  open(240, 160);
  begin("brakken");
  mods::ModHandle handle(*game->loader, {.id = "test"});
  voxel::Diorama b(*game, handle);
  voxel::setLevel(b, 2);
  // Two failures are forgiven and the third switches it off: before each report it must still be
  // active. Setting a level, even the same one, starts afresh.
  for (int i = 0; i < 3; ++i) {
    EXPECT_TRUE(voxel::isActive(b));
    // Runs of white space become one blank, so a b and the x make 3 + 176 = 179 bytes. Each é
    // takes two bytes more, and the shortened message ends before the first of them.
    voxel::reportFailure(b, "capture", "a\n \tb" + std::string(176, 'x') + "\u00e9\u00e9");
  }
  EXPECT_FALSE(voxel::isActive(b));
  EXPECT_EQ(b.health.lastError, "capture: a b" + std::string(176, 'x') + "...");  // not cut within a UTF-8 character
  voxel::setLevel(b, 2);
  EXPECT_TRUE(voxel::isActive(b));
}

TEST_F(DioramaTest, ACreatureThatAModBringsLeavesPrintsInSand) {
  open(480, 320);
  begin("torvane");
  // The handle bears the mod's own id because choose() stores the options under it.
  mods::ModHandle handle(*game->loader, {.id = "voxel_world_gen3"});
  handle.defineOptions(voxel::optionRows());
  const auto b = std::make_shared<voxel::Diorama>(*game, handle);
  voxel::installHooks(b);
  choose("footprints", true);
  draw({}, 1);
  b->live.level = 2;
  go("TN_HOME_TOWN", 8, 9);
  Cell sand{-1, -1};
  const auto map = voxel::MapCells::current(*game, b->maps);
  // Looks for the first four sand cells side by side. If x = 5 to 8 are sand, run reaches 4 at x =
  // 8 and the strip begins at 5. Any other cell sets run back to 0.
  for (int y = 0; y < 30 && sand.x < 0; ++y)
    for (int x = 0, run = 0; x < 30 && sand.x < 0; ++x) {
      const voxel::CellInfo cell = map->cell(x, y);
      run = cell.kind == voxel::CellKind::Ground && cell.beh == MB::id("SAND") ? run + 1 : 0;
      if (run == 4) sand = {x - 3, y};
    }
  ASSERT_GE(sand.x, 0);
  go("TN_HOME_TOWN", sand.x, sand.y);
  // An actor as another mod would add it, with its place in pixels, 16 to a cell.
  auto visitor = table({{"kind", "wild_dez"}, {"i", 7}, {"y", sand.y * 16}, {"graphicsId", 5}, {"facing", "right"}});
  game->set("fieldActors", list({visitor}));
  for (int x = 0; x < 48; ++x) {
    visitor->set("x", sand.x * 16 + x);
    draw({}, 1);
  }
  const auto& tracks = b->air.prints.prints;
  // It walks from 0 to 47 px, so it stays within the four cells. With a print every 8 px, at 8,
  // 16, 24, 32 and 40, that makes five.
  EXPECT_EQ(std::ranges::count(tracks, voxel::Footprints::Kind::Sand, &voxel::Footprints::Print::kind), 5) << tracks.size();

  draw("visitor", 1);
  EXPECT_EQ(b->health.lastError, "");
}

TEST_F(DioramaTest, ASwimmerPassesUnderABridge) {
  open(240, 160);
  begin("torvane");
  mods::ModHandle handle(*game->loader, {.id = "test"});
  voxel::Diorama b(*game, handle);
  go("TN_HOME_TOWN", 37, 9);
  // Counts the figures in the middle of the player's cell: 37 * 16 + 8 = 600. Capturing again
  // after each change of elevation is needed, since the list of people belongs to the capture.
  auto peopleAt = [&](int elevation) {
    game->player->elevation = elevation;
    EXPECT_TRUE(voxel::capture(b));
    return std::ranges::count(b.view.captured->people, 37 * 16 + 8, &voxel::Figure::x);
  };
  EXPECT_EQ(peopleAt(4), 1);
  EXPECT_EQ(peopleAt(1), 0);
}

// Colours of tiles that were learned in sunshine must still be recognised in rain.
TEST_F(DioramaTest, StandsUnderAnotherSkyToo) {
  open(480, 320);
  begin("torvane");
  mods::ModHandle handle(*game->loader, {.id = "voxel_world_gen3"});
  handle.defineOptions(voxel::optionRows());
  const auto b = std::make_shared<voxel::Diorama>(*game, handle);
  voxel::installHooks(b);
  draw({}, 1);
  b->live.level = 2;
  go("TN_HOME_TOWN", 8, 9);
  draw();
  field().weatherService->apply(Weather::RAIN);
  frames(200);
  ASSERT_TRUE(voxel::capture(*b));
  const auto map = voxel::MapCells::current(*game, b->maps);
  // The second round claims that the same picture was taken 72 px further on, which is four and a
  // half cells. Tiles then lie beside their true places, and the comparison must notice it even
  // though rain has changed the colours. The capture is copied, so the first one stays as it is.
  for (const int aside : {0, 72}) {
    voxel::CapturedFrame captured = *b->view.captured;
    captured.corner.x += aside;
    captured.corner.y += aside;
    const voxel::GroundPicture picture(*b, captured);
    EXPECT_EQ(voxel::GroundColours(*b, *map, picture).aligned(), aside == 0) << b->framing.aligned;
  }
}

TEST_F(DioramaTest, AStreetLampStandsInDriftingFogToo) {
  open(480, 320);
  begin("torvane");
  mods::ModHandle handle(*game->loader, {.id = "voxel_world_gen3"});
  const auto b = std::make_shared<voxel::Diorama>(*game, handle);
  voxel::installHooks(b);
  b->live.level = 2;
  b->live.menuLevel = 0;
  go("TN_SOUND", 18, 13);
  draw();
  ASSERT_TRUE(b->land.grid);
  const voxel::HeightGrid& grid = *b->land.grid;
  // Turns a place on the map, in pixels, into an index of the grid, which begins at px, py and has
  // one height per VOXEL.
  auto height = [&](int x, int y) { return grid.H[grid.at((x - grid.px) / voxel::VOXEL, (y - grid.py) / voxel::VOXEL)]; };
  // Both points are in cell 16, 11. The one at 6 px stands 8 high and the one 4 px further east is
  // bare ground, so the lamp has its own narrow shape and the cell is not raised as a block.
  EXPECT_EQ(height(16 * 16 + 6, 11 * 16 + 6), 8);
  EXPECT_EQ(height(16 * 16 + 10, 11 * 16 + 6), 0);
}

TEST_F(DioramaTest, MoreNeighboursThanItKeepsAreNotBuiltInTurn) {
  open(240, 160);
  begin("brakken");
  mods::ModHandle handle(*game->loader, {.id = "voxel_world_gen3"});
  handle.defineOptions(voxel::optionRows());
  const auto b = std::make_shared<voxel::Diorama>(*game, handle);
  voxel::installHooks(b);
  b->live.level = 2;
  b->live.menuLevel = 0;
  choose("quality", "balanced");
  choose("nearMaps", true);
  go("BK_SECOND_TOWN", 16, 12);
  field().map->refreshWorld(60, 60, "BK_SECOND_TOWN");
  ASSERT_EQ(game->map.world->size(), 5u);
  draw({}, 60);
  const auto map = voxel::MapCells::current(*game, b->maps);
  const voxel::Frame frame{.map = *map, .focus = {16 * 16 + 8, 12 * 16 + 8}, .cells = {6, 2, 26, 22}};
  int built = 0;
  // Twenty rounds are far more than five maps need. If a new neighbour pushed out an old one, the
  // old one would be started again and the count would pass 5. Fewer than 5 is fine, because the
  // frames drawn before may have built some already.
  for (int round = 0; round < 20; ++round) {
    clock.time += 2;
    built += voxel::startNeighbour(*b, frame) == "started";
    voxel::step(*b, b->wholes.job, 1);
  }
  EXPECT_EQ(b->wholes.kept.size(), 5u) << b->wholes.nearNote;
  EXPECT_LE(built, 5);
}

TEST_F(DioramaTest, RainStaysOutside) {
  open(240, 160);
  begin("brakken");
  mods::ModHandle handle(*game->loader, {.id = "voxel_world_gen3"});
  handle.defineOptions(voxel::optionRows());
  const auto b = std::make_shared<voxel::Diorama>(*game, handle);
  voxel::installHooks(b);
  b->live.level = 2;
  b->live.menuLevel = 0;
  choose("weather3d", true);
  go("BK_HOME_TOWN", 8, 9);
  field().weatherService->apply(Weather::RAIN);
  draw();
  EXPECT_GT(b->scene.count(voxel::Layer::Weather), 0);
  go("BK_PLAYERS_HOUSE_1F", 4, 6);
  // A few frames must be enough indoors: the rain outside was still at full strength when the door
  // was passed.
  draw({}, 4);
  EXPECT_EQ(b->scene.count(voxel::Layer::Weather), 0);
}

// With drifting fog no tile looks as it was learned, but the diorama must still appear.
TEST_F(DioramaTest, StandsUpThoughAllLooksUnlikeWhatItKnows) {
  open(480, 320);
  begin("torvane");
  mods::ModHandle handle(*game->loader, {.id = "voxel_world_gen3"});
  handle.defineOptions(voxel::optionRows());
  const auto b = std::make_shared<voxel::Diorama>(*game, handle);
  voxel::installHooks(b);
  go("TN_HOME_TOWN", 8, 9);
  const auto map = voxel::MapCells::current(*game, b->maps);
  for (int y = 0; y < map->layout->height; ++y)
    for (int x = 0; x < map->layout->width; ++x) {
      const voxel::CellInfo cell = map->cell(x, y);
      voxel::TileArt art;
      // Gives every tile one flat, false colour. For mid = 3 the products 111, 159 and 213 leave
      // 10, 58 and 11 after division by 101, which makes .10, .58 and .11. The remainder is at
      // most 100, so the values stay between 0 and 1.
      art.fill(voxel::Colour{float(cell.mid * 37 % 101) / 100, float(cell.mid * 53 % 101) / 100, float(cell.mid * 71 % 101) / 100});
      b->memories.learn(cell.pair, cell.mid, art);
    }
  draw({}, 1);
  b->live.level = 2;
  draw({}, 10);
  // Ten frames are too early: it waits in case the right picture is still to come. After thirty
  // more it builds without a match.
  EXPECT_FALSE(b->land.built) << "it may be the picture of another map";
  draw({}, 30);
  EXPECT_TRUE(b->land.built) << b->framing.aligned;
  EXPECT_EQ(b->health.lastError, "");
}

TEST(ArtCheck, TellsExchangedColoursFromWrongOnes) {
  using enum voxel::ArtCheck::Verdict;
  // The numbers are pixels compared, those that fit, and those that fit with exchanged colours.
  // Fewer than 200 give no verdict, however well they fit. 160 of 200 are 80 percent and pass, 159
  // do not.
  EXPECT_EQ((voxel::ArtCheck{199, 199, 0}).verdict(), None);
  EXPECT_EQ((voxel::ArtCheck{200, 160, 0}).verdict(), Good);
  EXPECT_EQ((voxel::ArtCheck{200, 159, 10}).verdict(), Bad);
  EXPECT_EQ((voxel::ArtCheck{200, 20, 170}).verdict(), Swapped);
  // Entry 1 is Good with 160 of 200, entry 2 Swapped with 330 of 400. Entry 3 has by far the most
  // pixels but only 77.5 percent fit, so it is Bad and has no say. Of the two that passed, the
  // larger decides for a map that has too few pixels of its own.
  const std::map<int, voxel::ArtCheck> known{{1, {200, 160, 10}}, {2, {400, 20, 330}}, {3, {4000, 3100, 0}}};
  EXPECT_EQ(voxel::artOf(known, {199, 199, 0}), Swapped) << "as most of those that passed";
  EXPECT_EQ(voxel::artOf({}, {199, 199, 0}), None);
}

TEST_F(DioramaTest, WhatItLearnedOfMapsIsStillKnownTheNextTime) {
  using mods::ModHandle;
  const auto keep = ModHandle::Keep::Installation;
  open(240, 160);
  begin("brakken");
  ModHandle handle(*game->loader, {.id = "test"});
  const std::string art(94, 'A');
  // Stored before the Diorama is made, as if an earlier run had left it. Among the lines are
  // entries of another game and one that cannot be read.
  ASSERT_TRUE(handle.store(keep, "lamps/v2.txt", "kestmar:B\t9\ndunmere:12\t731\nT:dunmere:12\t1\nno line\nT:kestmar:A\t2\n"));
  ASSERT_TRUE(handle.store(keep, "tileart/v3.txt", "one:5\t" + art + "FF\none:6\t" + art + "F\n"));
  clock.time = 100;
  voxel::Diorama b(*game, handle);
  EXPECT_EQ(b.memories.lamps("B").tiles, std::set{9});
  EXPECT_EQ(b.maps.types.at("A"), 2);
  const int one = b.maps.names.number("one");
  ASSERT_TRUE(b.memories.art(one, 5));
  EXPECT_FALSE(b.memories.art(one, 6));  // the line is too short
  b.memories.lamps("A").tiles.insert(3);
  voxel::TileArt grey;
  grey.fill(voxel::Colour{.2f, .2f, .2f});
  b.memories.learn(one, 6, grey);
  b.memories.save();
  // Lines of the other game are written back unchanged, the unreadable one is dropped, and the new
  // lamp is added. The order is that of the bytes, so a capital T comes before small letters.
  EXPECT_EQ(handle.load(keep, "lamps/v2.txt"), "T:dunmere:12\t1\nT:kestmar:A\t2\ndunmere:12\t731\nkestmar:A\t3\nkestmar:B\t9\n");
  std::string greys;
  // .2 of 255 is 51, in hexadecimal 33. A tile has 48 such values, 96 digits in all, which is why
  // the line with 95 was refused above.
  for (int i = 0; i < 48; ++i) greys += "33";
  EXPECT_EQ(handle.load(keep, "tileart/v3.txt"), "one:5\t" + art + "FF\none:6\t" + greys + "\n");
}

// For viewing any scene: LOOK="brakken BK_HOME_TOWN 8 9 mode=HIGH roofs=on; …" saves a picture of each; frames=1 takes the first frame.
TEST_F(DioramaTest, WhatOneAsksFor) {
  const char* wishes = std::getenv("LOOK");
  if (!wishes) GTEST_SKIP();
  open(960, 640);
  std::istringstream all(wishes);
  std::string wish, running;
  for (int number = 1; std::getline(all, wish, ';'); ++number) {
    std::istringstream words(wish);
    std::string edition, map, option;
    int x = 0, y = 0, sky = -1, frames = 150;
    words >> edition >> map >> x >> y;
    // The game is only started anew when the edition changes. Wishes for the same edition share
    // one game, so options other than the mode stay as the wish before left them.
    if (std::exchange(running, edition) != edition) begin(edition);
    choose("mode", "MID");
    while (words >> option) {
      const size_t at = option.find('=');
      // Without an equals sign at is npos, at + 1 wraps round to 0, and value is the whole word.
      // The word all is dealt with below, before this matters.
      const std::string value = option.substr(at + 1);
      if (option.starts_with("hour=")) {
        // The clock only goes forward: from 22 to 5 o'clock it is (5 - 22 + 24) % 24 = 7 hours.
        // The minutes remain.
        clock.date += (std::stoll(value) - (clock.wall() / 3600 % 24) + 24) % 24 * 3600;
        continue;
      }
      if (option.starts_with("weather=")) {
        sky = std::stoi(value);
        continue;
      }
      if (option.starts_with("frames=")) {
        frames = std::stoi(value);
        continue;
      }
      if (option == "all") {
        // Switches on each option whose first choice has no label, except these two. Options with
        // named values follow one by one.
        for (const voxel::Option& row : voxel::OPTIONS)
          if (row.choices[0].label.empty() && row.key != "perf" && row.key != "prebuild") choose(row.key, true);
        for (auto [key, best] :
             {std::pair("quality", "high"), {"daynight", "game"}, {"treeStyle", "rounded"}, {"solid", "3"}, {"rate", "full"}})
          choose(key, best);
        continue;
      }
      // on and off become true and false, anything else stays text.
      choose(std::string_view(option).substr(0, at), value == "on" || value == "off" ? Value(value == "on") : Value(value));
    }
    go(map.c_str(), x, y);
    // Set after go(), so that it applies to the map just loaded.
    if (sky >= 0) field().weatherService->apply(sky);
    // The number in front keeps two pictures of the same map apart.
    draw(std::to_string(number) + "-" + map, frames);
    const Value status = voxel("status"), stats = voxel("stats");
    std::cout << map << ": " << toText(status["why"]) << ' ' << toText(status["lastError"]) << " built in " << stats["mesh"].number()
              << " ms, drawn in " << stats["render"].number() << " ms\n";
  }
}

}  // namespace
}  // namespace gen3
