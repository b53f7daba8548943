// Which song a map plays, and when a ride or a story replaces it. The dunmere family leaves the decision to its policy.
#include "base/guard.hpp"
#include "gen3/audio/audio.hpp"

namespace gen3 {

static constexpr int QUIET_SECTIONS[] = {97, 123, 132};  // sections of the region map in which rides keep the map's song
static constexpr double MAP_FADE = 8;

// Describes the present moment for the policy. `at` replaces the location alone; song, ride and
// weather remain the current ones. The lambdas hold references to the field and to this object, so
// the context is for asking a question at once and not for keeping.
MusicContext Audio::context(std::optional<MusicLocation> at) const {
  const AudioField& field = services_.field;
  auto [x, y] = field.cell();
  return {.song = services_.names.song,
          .flag = [&field](std::string_view name) { return field.flag(name); },
          .var = [&field](std::string_view name) { return field.var(name); },
          .weather = [&field](std::string_view name) { return field.weather(name); },
          .headerMusic =
              [this, &field](const MusicLocation& place) {
                // The field's answer comes first; zero sends the search on to the pack, by full
                // map id, and 0 is returned when that has no entry either.
                if (int music = field.mapMusic(place.id)) return music;
                if (!pack_) return 0;
                auto song = pack_->index.mapSongs.find(place.id);
                return song == pack_->index.mapSongs.end() ? 0 : song->second;
              },
          .isIndoor = [&field](const MusicLocation& place) { return field.isIndoor(place.id); },
          .location = at ? *at : MusicLocation::of(field.mapId(), x, y, services_.profile.enginePrefix),
          .savedWeather = field.savedWeather(),
          .savedMusic = savedSong_.whole(),
          .currentMusic = currentMapMusic().whole(),
          .surfing = field.surfing(),
          .biking = field.biking(),
          .underwater = field.underwater(),
          .legendaryWeatherSong = services_.profile.legendaryWeatherSong};
}

// A rule may need a song that the edition lacks: then the music stays as it is.
template <class T>
std::optional<T> Audio::askPolicy(FunctionRef<std::optional<T>(const AudioPolicy&)> question) {
  // The result is empty both when the policy wants no change and when the question failed, so
  // callers can't tell the two apart.
  auto answer = guard([&] { return question(*policy_); });
  if (answer) return *answer;
  warn(answer.error(), answer.error());
  return {};
}

// The song the music is heading for, which may differ from what is heard. A song put off by a
// fanfare comes first, then the target of a running fade, then the current one. During a fade to
// nothing the answer is 0 although the old song still sounds.
Audio::Id Audio::currentMapMusic() const {
  if (fanfareActive_ && !fanfareDeferred_.isNone()) return fanfareDeferred_;
  if (fadeOut_) return fadeOut_->nextSong.isNone() ? Id(0) : fadeOut_->nextSong;
  return current_ ? current_->id : Id(0);
}

// During a fanfare the song is merely noted and its fades are dropped; `endFanfareHold` starts it
// later.
void Audio::playPolicySong(const Id& id, std::optional<double> fadeOut, std::optional<double> fadeIn) {
  if (id.isNone()) return;
  if (fanfareActive_)
    fanfareDeferred_ = id;
  else if (fadeOut)
    fadeOutAndPlay(id, *fadeOut, fadeIn);
  else
    playSong(id);
}

// With a policy, `mapSong_` is updated even if the music then stays the same, because later
// restores fall back on it.
void Audio::mapLoadMusic(const MapLoad& info) {
  if (!policy_) return playMapSong(info.song.isNone() ? info.music : info.song, {.mapSong = info.music});
  MusicContext here = context();
  auto own = askPolicy<int>([&](const AudioPolicy& policy) { return std::optional(policy.currLocationDefaultMusic(here)); });
  if (own) mapSong_ = *own;
  if (info.seamless && !info.fromMapId.empty() && !info.mapId.empty()) {
    std::string_view prefix = services_.profile.enginePrefix;
    // The context for a transition carries the map being left: `warpDestinationMusic` needs it to
    // choose the western song for someone who comes from JUNCTION_CITY.
    MusicContext before = context(MusicLocation::of(info.fromMapId, here.location.x, here.location.y, prefix));
    auto change = askPolicy<MusicChange>([&](const AudioPolicy& policy) {
      return policy.transitionMapMusic(before, MusicLocation::of(info.mapId, info.x, info.y, prefix));
    });
    if (change) playPolicySong(change->song, change->fadeOut, change->fadeIn);
  } else if (auto song = askPolicy<int>([&](const AudioPolicy& policy) { return policy.playSpecialMapMusic(here); })) {
    playPolicySong(*song);
  }
}

// Empty without a policy, 0 when nothing fades, otherwise 16 times the speed: 2 for an indoor
// destination gives 32, 4 for others gives 64.
std::optional<int> Audio::tryFadeOutOldMapMusic(std::string_view destMapId, int x, int y) {
  if (!policy_) return {};
  auto speed = askPolicy<int>([&](const AudioPolicy& policy) {
    return policy.tryFadeOutOldMapMusic(context(), MusicLocation::of(destMapId, x, y, services_.profile.enginePrefix));
  });
  if (!speed) return 0;
  fadeOutBgm(*speed);
  return 16 * *speed;
}

void Audio::playMapSong(const Id& asked, const MapSongOptions& options) {
  // Here the asked song is ignored and the policy decides from the map. This can't run in a
  // circle, since `mapLoadMusic` comes back here only when there is no policy.
  if (policy_ && !options.mapSong.isNone() && !options.exact) return mapLoadMusic({.music = options.mapSong});
  Id id = resolveSong(asked);
  if (id.isNone() || id == 0xFFFF) return;
  // The song that plays and the song of the map are kept apart, so a later restore returns to the
  // map's own.
  mapSong_ = options.mapSong.isNone() ? id : resolveSong(options.mapSong);
  if (fanfareActive_)
    fanfareDeferred_ = id;
  else
    playSong(id, {.restart = options.restart});
}

void Audio::setMapSong(const Id& id) {
  if (!policy_) {
    mapSong_ = resolveSong(id);
  } else if (auto own =
                 askPolicy<int>([&](const AudioPolicy& policy) { return std::optional(policy.currLocationDefaultMusic(context())); })) {
    mapSong_ = *own;
  }
}

// Only the two ride songs can be refused, and only without a policy, which has its own test in
// `blocksRideMusic`. In section 97 the surf song gives false, while any other song gives true.
bool Audio::canOverrideMapMusic(const Id& song, std::optional<int> section) const {
  if (policy_ || !(song == cyclingSong() || song == surfSong())) return true;
  return std::ranges::find(QUIET_SECTIONS, section.value_or(services_.field.regionMapSection())) == std::end(QUIET_SECTIONS);
}

Audio::Id Audio::specialMapSong(std::optional<int> section) {
  if (policy_) {
    auto song = askPolicy<int>([&](const AudioPolicy& policy) { return std::optional(policy.specialMapMusic(context())); });
    return song ? Id(*song) : mapSong_;
  }
  // A saved song, such as that of the bicycle, outranks surfing, and surfing outranks the map.
  if (!savedSong_.isNone()) return savedSong_;
  return services_.field.surfing() && canOverrideMapMusic(surfSong(), section) ? surfSong() : mapSong_;
}

void Audio::restoreMapSong(const SongOptions& options) {
  if (Id song = specialMapSong(); !song.isNone()) playSong(song, options);
}

void Audio::changeMusicTo(const Id& asked) {
  Id id = resolveSong(asked);
  if (policy_) {
    auto change = askPolicy<MusicChange>([&](const AudioPolicy& policy) { return policy.changeMusicTo(context(), id.whole()); });
    // The comparison uses the song being approached, so asking again during a fade does not start
    // the fade anew.
    if (change) fadeOutAndPlay(change->song, change->fadeOut);
  } else if (currentMapMusic() != id) {
    fadeOutAndPlay(id, MAP_FADE);
  }
}

void Audio::changeMusicToDefault() {
  if (policy_) {
    auto change = askPolicy<MusicChange>([&](const AudioPolicy& policy) { return policy.changeMusicToDefault(context()); });
    if (change) fadeOutAndPlay(change->song, change->fadeOut);
  } else if (!mapSong_.isNone()) {
    changeMusicTo(mapSong_);
  }
}

void Audio::startSurfMusic() {
  // The saved song goes first, because `specialMapSong` would otherwise prefer it to surfing.
  clearSavedSong();
  if (canOverrideMapMusic(surfSong())) changeMusicTo(surfSong());
}

void Audio::stopSurfMusic() {
  clearSavedSong();
  changeMusicToDefault();
}

void Audio::bikeMusic(bool on, bool forced) {
  if (on) {
    if (!forced && !canOverrideMapMusic(cyclingSong())) return;
    // Saved before the change is asked for, so the ride's song is remembered even if the policy
    // declines to switch now.
    savedSong_ = cyclingSong();
    return changeMusicTo(cyclingSong());
  }
  // Without this step `specialMapSong` would return the cycling song again. The song that follows
  // starts without a fade.
  clearSavedSong();
  if (Id song = specialMapSong(); song != currentMapMusic()) playPolicySong(song);
}

void Audio::setSavedSong(const Id& id) {
  Id song = resolveSong(id);
  // 0 and 0xFFFF become an empty id, the form that `specialMapSong` passes over.
  savedSong_ = song == 0 || song == 0xFFFF ? Id() : song;
}

}  // namespace gen3
