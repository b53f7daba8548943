// `AudioPolicy`: which song a map of the dunmere family plays: its own, or one that the story, the weather or a ride puts in its place.
// Decides only; the caller describes the moment in a `MusicContext` and plays the song.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/rooms.hpp"

namespace gen3 {

struct MusicLocation {
  std::string id, map;  // full, and without the edition's prefix
  int x = 0, y = 0;
  static MusicLocation of(std::string_view id, int x, int y, std::string_view prefix);
};

struct MusicContext {
  std::function<std::optional<int>(std::string_view name)> song;
  std::function<bool(std::string_view name)> flag;
  std::function<int(std::string_view name)> var;
  std::function<std::optional<int>(std::string_view name)> weather;
  std::function<int(const MusicLocation&)> headerMusic;
  std::function<bool(const MusicLocation&)> isIndoor;
  MusicLocation location;
  std::optional<int> savedWeather;
  int savedMusic = 0, currentMusic = 0;
  bool surfing = false, biking = false, underwater = false;
  std::string_view legendaryWeatherSong;
};

struct MusicChange {
  int song, fadeOut;
  std::optional<int> fadeIn;
  bool operator==(const MusicChange&) const = default;
};

class AudioPolicy {
 public:
  static const AudioPolicy* find(std::string_view name);  // "dunmere", "dunlow"; null for every other name

  // A song that the edition lacks is an error, raised when a rule needs it.
  bool shouldLegendaryMusicPlayAtLocation(const MusicContext& ctx, const MusicLocation& at) const;
  bool noMusicInLegendCityWithLegendaries(const MusicContext& ctx, const MusicLocation& at) const;
  bool isInfiltratedWeatherInstitute(const MusicContext& ctx, const MusicLocation& at) const;
  bool isInfiltratedSpaceCenter(const MusicContext& ctx, const MusicLocation& at) const;
  int locationMusic(const MusicContext& ctx, const MusicLocation& at) const;
  int currLocationDefaultMusic(const MusicContext& ctx) const;
  int warpDestinationMusic(const MusicContext& ctx, const MusicLocation& dest) const;
  int specialMapMusic(const MusicContext& ctx) const;
  std::optional<int> playSpecialMapMusic(const MusicContext& ctx) const;
  std::optional<MusicChange> transitionMapMusic(const MusicContext& ctx, const MusicLocation& dest) const;
  std::optional<MusicChange> changeMusicToDefault(const MusicContext& ctx) const;
  std::optional<MusicChange> changeMusicTo(const MusicContext& ctx, int song) const;
  int mapMusicFadeoutSpeed(const MusicContext& ctx, const MusicLocation& dest) const;
  std::optional<int> tryFadeOutOldMapMusic(const MusicContext& ctx, const MusicLocation& dest) const;

  std::string_view name, module;
  bool hasLateRules;  // the later edition has more rules: silence in the legend city, the space centre, three more routes of the sea
  std::string_view desert;

 private:
  int song(const MusicContext& ctx, std::string_view name) const;
  int legendSong(const MusicContext& ctx) const;
  int splitMarker(const MusicContext& ctx) const;
  bool blocksRideMusic(const MusicContext& ctx, int song) const;
};

}  // namespace gen3
