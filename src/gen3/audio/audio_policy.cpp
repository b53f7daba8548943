/*
 * Answers questions about map music from a `MusicContext` alone and keeps no state between them.
 * `locationMusic` ranks story and weather above the map's header, and two callers turn the marker
 * of the split route into a real song. The remaining questions add rides, compare the result with
 * `currentMusic` and return an empty optional when the music should stay. A song name that the
 * context can't resolve raises an exception, so the caller has to catch it.
 */
#include "gen3/audio/audio_policy.hpp"

#include <algorithm>
#include <stdexcept>

namespace gen3 {

namespace {
constexpr AudioPolicy POLICIES[] = {{"dunmere", "audio_policy_dunmere", true, "MUS_DESERT"},
                                    {"dunlow", "audio_policy_dunlow", false, "MUS_DESERT_ROUTE"}};

constexpr std::string_view LEGEND_WEATHER_MAPS[] = {"HARBOR_CITY", "SPACE_CITY",  "LEGEND_CITY", "LEAGUE_CITY", "SEA_ROUTE_1",
                                                    "SEA_ROUTE_2", "SEA_ROUTE_3", "SEA_ROUTE_4", "SEA_ROUTE_5"};
constexpr std::string_view LEGEND_WEATHER_LATE_MAPS[] = {"SEA_ROUTE_6", "SEA_ROUTE_7", "SEA_ROUTE_8"};

constexpr int FADE = 8, BIKE_FADE = 4;
constexpr int SPLIT_X = 24;  // the column from which the route has its eastern song

bool among(const auto& maps, const MusicLocation& at) { return std::ranges::find(maps, at.map) != std::end(maps); }
}  // namespace

MusicLocation MusicLocation::of(std::string_view id, int x, int y, std::string_view prefix) {
  // An id without the prefix is kept whole in `map`. With the prefix X_, X_HARBOR_CITY and
  // HARBOR_CITY give the same `map`, the name that the rules compare.
  return {std::string(id), std::string(id.starts_with(prefix) ? id.substr(prefix.size()) : id), x, y};
}

// The pointer leads into a constant table, so it stays valid for the whole run and needs no owner.
const AudioPolicy* AudioPolicy::find(std::string_view name) {
  auto policy = std::ranges::find(POLICIES, name, &AudioPolicy::name);
  return policy == std::end(POLICIES) ? nullptr : policy;
}

int AudioPolicy::song(const MusicContext& ctx, std::string_view name) const {
  if (auto id = ctx.song(name)) return *id;
  throw std::runtime_error(std::string(module) + ": no song " + std::string(name));
}

int AudioPolicy::legendSong(const MusicContext& ctx) const {
  return song(ctx, hasLateRules ? "MUS_ABNORMAL_WEATHER" : ctx.legendaryWeatherSong);
}
// A header with this value has no single song; the callers choose west or east for it.
int AudioPolicy::splitMarker(const MusicContext& ctx) const { return hasLateRules ? song(ctx, "MUS_SPLIT_ROUTE") : 0x7FFF; }
bool AudioPolicy::blocksRideMusic(const MusicContext& ctx, int played) const {
  // MUS_NONE is looked up under the late rules alone, so an edition without that song does not
  // fail here.
  return played == legendSong(ctx) || (hasLateRules && played == song(ctx, "MUS_NONE"));
}

bool AudioPolicy::shouldLegendaryMusicPlayAtLocation(const MusicContext& ctx, const MusicLocation& at) const {
  if (!ctx.flag("FLAG_SYS_WEATHER_CTRL")) return false;
  // The three later routes also need the city's state to be 4 or more; at 3 they keep their usual
  // music.
  return among(LEGEND_WEATHER_MAPS, at) || (hasLateRules && ctx.var("VAR_LEGEND_CITY_STATE") >= 4 && among(LEGEND_WEATHER_LATE_MAPS, at));
}

bool AudioPolicy::noMusicInLegendCityWithLegendaries(const MusicContext& ctx, const MusicLocation& at) const {
  return hasLateRules && ctx.var("VAR_SKY_TOWER_STATE") == 1 && at.map == "LEGEND_CITY";
}

bool AudioPolicy::isInfiltratedWeatherInstitute(const MusicContext& ctx, const MusicLocation& at) const {
  return ctx.var("VAR_WEATHER_INSTITUTE_STATE") == 0 && (at.map == "WEATHER_INSTITUTE_1F" || at.map == "WEATHER_INSTITUTE_2F");
}

bool AudioPolicy::isInfiltratedSpaceCenter(const MusicContext& ctx, const MusicLocation& at) const {
  if (!hasLateRules || (at.map != "SPACE_CENTER_1F" && at.map != "SPACE_CENTER_2F")) return false;
  int state = ctx.var("VAR_SPACE_CITY_STATE");
  return state == 1 || state == 2;
}

int AudioPolicy::locationMusic(const MusicContext& ctx, const MusicLocation& at) const {
  // Silence must be tested before the weather: LEGEND_CITY is in the weather list too, and the
  // other order would let the weather song win while the tower's state is 1.
  if (noMusicInLegendCityWithLegendaries(ctx, at)) return song(ctx, "MUS_NONE");
  if (shouldLegendaryMusicPlayAtLocation(ctx, at)) return legendSong(ctx);
  if (isInfiltratedSpaceCenter(ctx, at)) return song(ctx, "MUS_ENCOUNTER_LAND_TEAM");
  if (isInfiltratedWeatherInstitute(ctx, at)) return song(ctx, "MUS_MOUNTAIN_TOP");
  return ctx.headerMusic(at);
}

int AudioPolicy::currLocationDefaultMusic(const MusicContext& ctx) const {
  // The saved weather is tested for presence first, since two empty optionals compare equal and an
  // unknown sandstorm would then match a missing weather.
  if (ctx.location.map == "DESERT_ROUTE" && ctx.savedWeather && ctx.savedWeather == ctx.weather("WEATHER_SANDSTORM"))
    return song(ctx, desert);
  int music = locationMusic(ctx, ctx.location);
  if (music != splitMarker(ctx)) return music;
  // Column 23 still gets the western song, column 24 the eastern one.
  return song(ctx, ctx.location.x < SPLIT_X ? "MUS_SPLIT_WEST" : "MUS_SPLIT_EAST");
}

int AudioPolicy::warpDestinationMusic(const MusicContext& ctx, const MusicLocation& dest) const {
  int music = locationMusic(ctx, dest);
  if (music != splitMarker(ctx)) return music;
  // On a warp the side follows from the map being left; the column of the destination plays no
  // part.
  return song(ctx, ctx.location.map == "JUNCTION_CITY" ? "MUS_SPLIT_WEST" : "MUS_SPLIT_EAST");
}

int AudioPolicy::specialMapMusic(const MusicContext& ctx) const {
  int music = currLocationDefaultMusic(ctx);
  // The weather song and silence end the search here, so neither a saved song nor a ride covers
  // them. After that a saved song wins even under water.
  if (blocksRideMusic(ctx, music)) return music;
  if (ctx.savedMusic) return ctx.savedMusic;
  if (ctx.underwater) return song(ctx, "MUS_UNDERWATER");
  return ctx.surfing ? song(ctx, "MUS_SURF") : music;
}

std::optional<int> AudioPolicy::playSpecialMapMusic(const MusicContext& ctx) const {
  int music = specialMapMusic(ctx);
  return music == ctx.currentMusic ? std::nullopt : std::optional(music);
}

std::optional<MusicChange> AudioPolicy::transitionMapMusic(const MusicContext& ctx, const MusicLocation& dest) const {
  if (ctx.flag("FLAG_DONT_TRANSITION_MUSIC")) return {};
  int music = warpDestinationMusic(ctx, dest);
  // A ride's song runs on across the border unless the destination has a song that blocks it.
  // Someone who surfs but hears another song gets the surf song instead of the map's.
  if (!blocksRideMusic(ctx, music)) {
    int surf = song(ctx, "MUS_SURF");
    if (ctx.currentMusic == surf || ctx.currentMusic == song(ctx, "MUS_UNDERWATER")) return {};
    if (ctx.surfing) music = surf;
  }
  if (music == ctx.currentMusic) return {};
  // On a bicycle the change fades out and in at 4; otherwise it fades out at 8 and has no fade-in.
  return ctx.biking ? MusicChange{music, BIKE_FADE, BIKE_FADE} : MusicChange{music, FADE, {}};
}

std::optional<MusicChange> AudioPolicy::changeMusicToDefault(const MusicContext& ctx) const {
  int music = currLocationDefaultMusic(ctx);
  return music == ctx.currentMusic ? std::nullopt : std::optional(MusicChange{music, FADE, {}});
}

std::optional<MusicChange> AudioPolicy::changeMusicTo(const MusicContext& ctx, int music) const {
  // While the legendary weather song plays, requests for another song are declined.
  // `changeMusicToDefault` has no such test and can therefore end it.
  if (music == ctx.currentMusic || ctx.currentMusic == legendSong(ctx)) return {};
  return MusicChange{music, FADE, {}};
}

int AudioPolicy::mapMusicFadeoutSpeed(const MusicContext& ctx, const MusicLocation& dest) const { return ctx.isIndoor(dest) ? 2 : 4; }

std::optional<int> AudioPolicy::tryFadeOutOldMapMusic(const MusicContext& ctx, const MusicLocation& dest) const {
  if (ctx.flag("FLAG_DONT_TRANSITION_MUSIC") || warpDestinationMusic(ctx, dest) == ctx.currentMusic) return {};
  // One arrival point inside LEGEND_CITY keeps the surf song, provided that the tower's state is 2
  // and the warp starts in the same city.
  bool toShore = dest.map == "LEGEND_CITY" && dest.x == 29 && dest.y == 53;
  if (hasLateRules && toShore && ctx.location.map == "LEGEND_CITY" && ctx.var("VAR_SKY_TOWER_STATE") == 2 &&
      ctx.currentMusic == song(ctx, "MUS_SURF"))
    return {};
  return mapMusicFadeoutSpeed(ctx, dest);
}

}  // namespace gen3
