// The rules by which the dunmere family chooses a map's music. The world is a few flags, variables and header songs.
#include "gen3/audio/audio_policy.hpp"

#include <gtest/gtest.h>

#include <map>

namespace gen3 {
namespace {

// Asks the two policies, dunmere and dunlow, which song or fade a situation calls for, and
// compares the answers. A `World` keeps flags and variables in one map and serves them through the
// callbacks of a `MusicContext`; the tests change the world or the context and ask again. The
// policies hand back a decision and play nothing. Most song numbers are arbitrary, but `NONE` and
// `SPLIT_MARK` are values that the policies treat specially.
enum Song {
  ABNORMAL = 1,
  LAND_TEAM,
  MOUNTAIN,
  DESERT,
  DESERT_ROUTE,
  SPLIT,
  WEST,
  EAST,
  UNDERWATER,
  SURF,
  BIKE,
  TOWN,
  OTHER,
  NONE = 0xFFFF,
  SPLIT_MARK = 0x7FFF
};
const std::map<std::string, int, std::less<>> SONGS = {{"MUS_ABNORMAL_WEATHER", ABNORMAL},
                                                       {"MUS_NONE", NONE},
                                                       {"MUS_ENCOUNTER_LAND_TEAM", LAND_TEAM},
                                                       {"MUS_MOUNTAIN_TOP", MOUNTAIN},
                                                       {"MUS_DESERT", DESERT},
                                                       {"MUS_SPLIT_ROUTE", SPLIT},
                                                       {"MUS_DESERT_ROUTE", DESERT_ROUTE},
                                                       {"MUS_SPLIT_WEST", WEST},
                                                       {"MUS_SPLIT_EAST", EAST},
                                                       {"MUS_SURF", SURF},
                                                       {"MUS_UNDERWATER", UNDERWATER}};

struct World {
  // A name that is missing reads as 0, and 0 here makes WEATHER_INSTITUTE_2F play `MOUNTAIN`, so
  // the world starts past that point.
  std::map<std::string, int, std::less<>> state = {{"VAR_WEATHER_INSTITUTE_STATE", 1}};  // flags and variables
  int header = TOWN;
  // The callbacks hold `this`: the world must outlive the context, and a later change to `state`
  // or `header` shows in a context made earlier. The map, x and the fields set by a test belong to
  // the context alone.
  MusicContext at(std::string_view map, int x = 0) {
    auto number = [this](std::string_view name) { return state.contains(name) ? state.find(name)->second : 0; };
    // `weather` answers 8 to whatever name it is asked, so a `savedWeather` of 8 matches in the
    // desert cases and 7 does not.
    return {.song = [](std::string_view name) { return SONGS.contains(name) ? std::optional(SONGS.find(name)->second) : std::nullopt; },
            .flag = [number](std::string_view name) { return number(name) != 0; },
            .var = number,
            .weather = [](std::string_view) { return 8; },
            .headerMusic = [this](const MusicLocation&) { return header; },
            .isIndoor = [](const MusicLocation& place) { return place.map == "HOUSE"; },
            .location = MusicLocation::of("EDITION_" + std::string(map), x, 0, "EDITION_"),
            .legendaryWeatherSong = "MUS_ABNORMAL_WEATHER"};
  }
};

const AudioPolicy &DUNMERE = *AudioPolicy::find("dunmere"), &DUNLOW = *AudioPolicy::find("dunlow");
MusicLocation place(std::string_view map, int x = 0, int y = 0) { return MusicLocation::of(map, x, y, ""); }

TEST(AudioPolicy, StoryAndWeatherReplaceTheMapsOwnSong) {
  struct Case {
    std::string_view map;
    std::map<std::string, int, std::less<>> state;
    // The header is `TOWN` unless a row says otherwise, so a result of `TOWN` means that no rule
    // stepped in. On ROUTE, x decides: 23 is still `WEST`, 24 is `EAST`. Dunmere splits a header
    // of `SPLIT`, dunlow one of `SPLIT_MARK`.
    int dunmere, dunlow, header = TOWN, x = 0;
    std::optional<int> weather = {};
  } cases[] = {
      {"SEA_ROUTE_5", {{"FLAG_SYS_WEATHER_CTRL", 1}}, ABNORMAL, ABNORMAL},
      {"SEA_ROUTE_6", {{"FLAG_SYS_WEATHER_CTRL", 1}, {"VAR_LEGEND_CITY_STATE", 3}}, TOWN, TOWN},
      {"SEA_ROUTE_6", {{"FLAG_SYS_WEATHER_CTRL", 1}, {"VAR_LEGEND_CITY_STATE", 4}}, ABNORMAL, TOWN},
      {"LEGEND_CITY", {{"FLAG_SYS_WEATHER_CTRL", 1}, {"VAR_SKY_TOWER_STATE", 1}}, NONE, ABNORMAL},
      {"SPACE_CENTER_1F", {{"VAR_SPACE_CITY_STATE", 2}}, LAND_TEAM, TOWN},
      {"SPACE_CENTER_1F", {{"VAR_SPACE_CITY_STATE", 3}}, TOWN, TOWN},
      {"WEATHER_INSTITUTE_2F", {{"VAR_WEATHER_INSTITUTE_STATE", 0}}, MOUNTAIN, MOUNTAIN},
      {"DESERT_ROUTE", {}, DESERT, DESERT_ROUTE, TOWN, 0, 8},
      {"DESERT_ROUTE", {}, TOWN, TOWN, TOWN, 0, 7},
      {"ROUTE", {}, WEST, SPLIT, SPLIT, 23},
      {"ROUTE", {}, EAST, SPLIT, SPLIT, 24},
      {"ROUTE", {}, SPLIT_MARK, WEST, SPLIT_MARK, 23},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(std::string(c.map) + " " + std::to_string(&c - cases));
    World world{.header = c.header};
    // A row is laid over the default state and does not replace it, so the institute's variable
    // stays 1 unless the row sets it.
    for (const auto& [name, value] : c.state) world.state[name] = value;
    MusicContext ctx = world.at(c.map, c.x);
    ctx.savedWeather = c.weather;
    EXPECT_EQ(DUNMERE.currLocationDefaultMusic(ctx), c.dunmere);
    EXPECT_EQ(DUNLOW.currLocationDefaultMusic(ctx), c.dunlow);
  }
}

TEST(AudioPolicy, RidesKeepTheirSongUnlessTheStoryForbidsIt) {
  World world;
  MusicContext ctx = world.at("TOWN");
  ctx.currentMusic = TOWN;
  EXPECT_EQ(DUNMERE.playSpecialMapMusic(ctx), std::nullopt);
  ctx.surfing = true;
  EXPECT_EQ(DUNMERE.specialMapMusic(ctx), SURF);
  EXPECT_EQ(DUNMERE.transitionMapMusic(ctx, place("SEA")), (MusicChange{SURF, 8, {}}));
  ctx.currentMusic = SURF;
  EXPECT_EQ(DUNMERE.transitionMapMusic(ctx, place("SEA")), std::nullopt);
  ctx.underwater = true;
  EXPECT_EQ(DUNMERE.specialMapMusic(ctx), UNDERWATER);
  // Three claims now stand at once, and the saved song wins over diving, which won over surfing.
  ctx.savedMusic = BIKE;
  EXPECT_EQ(DUNMERE.specialMapMusic(ctx), BIKE);
  // The old context sees the new header. For dunmere a header of `NONE` silences even a saved
  // song; dunlow keeps the saved one.
  world.header = NONE;
  EXPECT_EQ(DUNMERE.specialMapMusic(ctx), NONE);
  EXPECT_EQ(DUNLOW.specialMapMusic(ctx), BIKE);

  world.header = OTHER;
  // A new context drops the surfing, the diving and the saved song, which would otherwise win over
  // the bike.
  ctx = world.at("TOWN");
  ctx.currentMusic = TOWN;
  ctx.biking = true;
  EXPECT_EQ(DUNMERE.transitionMapMusic(ctx, place("ROUTE")), (MusicChange{OTHER, 4, 4}));
  EXPECT_EQ(DUNMERE.changeMusicTo(ctx, BIKE), (MusicChange{BIKE, 8, {}}));
  ctx.currentMusic = ABNORMAL;
  EXPECT_EQ(DUNMERE.changeMusicTo(ctx, BIKE), std::nullopt);
}

TEST(AudioPolicy, WarpsFadeOutMusicThatWillChange) {
  World world{.header = OTHER};
  MusicContext ctx = world.at("LEGEND_CITY");
  ctx.currentMusic = SURF;
  EXPECT_EQ(DUNMERE.tryFadeOutOldMapMusic(ctx, place("HOUSE")), 2);
  EXPECT_EQ(DUNMERE.tryFadeOutOldMapMusic(ctx, place("LEGEND_CITY", 29, 53)), 4);
  // The warp to this very spot faded with 4 a moment ago. The tower's state of 2 stops that for
  // dunmere but means nothing to dunlow.
  world.state["VAR_SKY_TOWER_STATE"] = 2;
  EXPECT_EQ(DUNMERE.tryFadeOutOldMapMusic(ctx, place("LEGEND_CITY", 29, 53)), std::nullopt);
  EXPECT_EQ(DUNLOW.tryFadeOutOldMapMusic(ctx, place("LEGEND_CITY", 29, 53)), 4);
  world.state["FLAG_DONT_TRANSITION_MUSIC"] = 1;
  EXPECT_EQ(DUNMERE.tryFadeOutOldMapMusic(ctx, place("HOUSE")), std::nullopt);
  world = {.header = SPLIT};
  ctx = world.at("JUNCTION_CITY");
  EXPECT_EQ(DUNMERE.warpDestinationMusic(ctx, place("ROUTE")), WEST);

  // `changeMusicTo` has to look this song up, because its playing can forbid the change. A name
  // that cannot be found throws, and the message carries the policy's name.
  ctx.legendaryWeatherSong = {};
  try {
    DUNLOW.changeMusicTo(ctx, BIKE);
    ADD_FAILURE();
  } catch (const std::exception& error) {
    EXPECT_STREQ(error.what(), "audio_policy_dunlow: no song ");
  }
}

}  // namespace
}  // namespace gen3
