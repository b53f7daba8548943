// How loud the music is: fades, options, and what mods make of them.
#include "sound/music.hpp"

namespace sound {

void Music::fadeOut(std::optional<int> control) { fadeOut(control, std::nullopt); }

void Music::fadeOut(std::optional<int> control, std::optional<Song> pending) {
  // The playing song decides the generation. With no song yet, the one to follow does, and with
  // neither the fade takes the path of generation 1.
  bool gen2 = audioOf(song_.data ? song_.data : pending ? pending->data : nullptr)["generation"] == 2;
  // Without a source there is nothing to fade, so the next song starts at once.
  if (!gen2 && !playing_.source) {
    stop();
    if (pending) perform(std::move(*pending));
    return;
  }
  Fade fade{.control = control.value_or(MAP_FADE), .from = fullVolume(), .pending = std::move(pending), .gen2 = gen2};
  if (gen2) {
    // Keeps the control within 0 to 63. At 0 the level changes on each tick.
    fade.control &= 63;
    if (fade_) {  // starts at the volume that the current fade has reached
      fade.level = fade_->level;
      fade.from = fade_->from;
    }
  } else {
    // Control 10 counts down for ten ticks and steps on the eleventh. Levels 7 to 0 thus take 77
    // ticks, and the song ends 11 later.
    fade.counter = fade.control = std::max(1, fade.control);
  }
  fade_ = std::move(fade);
}

void Music::fadeIn(std::optional<int> control, std::optional<int> level) {
  if (!playing_.source) return;
  // The values are read from the old fade before it is replaced. `from` must be its full volume,
  // not the lowered one that sounds now. A song still pending is dropped.
  fade_ = Fade{.control = control.value_or(4) & 63,
               .level = level.value_or(fade_ ? fade_->level : 7),
               .from = fade_ ? fade_->from : fullVolume(),
               .gen2 = true,
               .fadeIn = true};
  if (level) setFadeLevel(*level);
}

std::optional<Music::FadeLevel> Music::fadeLevel() const {
  if (!fade_) return {};
  return FadeLevel{fade_->level, fade_->pending ? fade_->pending->label : "",
                   playing_.source ? std::optional(playing_.source->volume()) : std::nullopt};
}

void Music::setFadeLevel(int level) {
  // Needs a fade. The volume is linear in the level: from 0.7, level 3 gives 0.3.
  fade_->level = level;
  for (const auto& source : {playing_.source, playing_.loop})
    if (source) source->setVolume(fade_->from * level / 7);
}

void Music::stepFade() {
  int& count = fade_->gen2 ? fadeCount_ : fade_->counter;
  if (count > 0) {
    --count;
    return;
  }
  // Set before the level changes, because `count` may lie inside the fade that `finishFade`
  // removes.
  count = fade_->control;
  if (fade_->fadeIn) {
    if (fade_->level >= 7)
      fade_.reset();
    else
      setFadeLevel(fade_->level + 1);
  } else if (fade_->level > 0) {
    setFadeLevel(fade_->level - 1);
  } else {
    finishFade();
  }
}

void Music::finishFade() {
  // The fade is taken out first, so that the next song, and a `fadeIn` for it, do not inherit its
  // level and volume.
  Fade fade = *std::exchange(fade_, {});
  stop();
  if (!fade.pending) return;
  // Held separately, since the request is moved away before `special` needs its data.
  Ref<Table> data = fade.pending->data;
  perform(std::move(*fade.pending));
  if (fade.gen2 && playing_.source && !mapSong_.empty() && mapSong_ == special(data, "bike")) fadeIn(0, 0);
}

void Music::applyVolume() {
  double volume = fullVolume();
  if (services_.runtime.wantsHook(events::Hook::MusicVolume)) {
    auto details = table({{"song", current_.empty() ? Value() : Value(current_)},
                          {"mapSong", mapSong_.empty() ? Value() : Value(mapSong_)},
                          {"onBike", onBike_},
                          {"surfing", surfing_},
                          {"fading", fade_.has_value()},
                          {"optionScale", scale_}});
    if (place) place(*details);
    // The default handler hands the volume back unchanged. Further down, an answer that is no
    // number also leaves it, and a negative one becomes 0.
    auto keep = [](Args arguments) { return Results(argument(arguments, 0)); };
    auto answer = services_.runtime.call(events::Hook::MusicVolume, keep, std::array<Value, 2>{volume, details});
    volume = std::max(0.0, answer[0].number(volume));
  }
  for (const auto& source : {playing_.source, playing_.loop})
    if (source) source->setVolume(volume);
}

void Music::applyFilter() {
  constexpr double HIGH_GAIN[] = {1, 0.4, 0.16, 0.064};
  for (const auto& source : {playing_.source, playing_.loop})
    if (source) source->setLowpass(HIGH_GAIN[filter_]);
}

// The synthesiser may have given the song another source.
void Music::rebind() {
  auto source = chip_.currentSource();
  if (!playing_.chip || !source) return;
  playing_.source = source;
  // During a fade the new source must get the fade's level, or the song would jump to full volume.
  if (fade_)
    setFadeLevel(fade_->level);
  else
    applyVolume();
  applyFilter();
}

void Music::setVolumeLevel(std::optional<double> level) {
  level_ = level.value_or(level_);
  // `level_` keeps the wish while the scale is 0, so leaving "external_only" brings the old
  // loudness back.
  scale_ = mode_ == "external_only" ? 0 : std::max(0.0, std::min(level_, 7.0)) / 7;
  applyVolume();
}

void Music::setAudioMode(std::string_view mode) {
  mode_ = mode;
  mix_.set(mode_ != "game_only");
  // Called without a level, it only works out the scale again, so `mode_` must be set before.
  setVolumeLevel();
}

void Music::setFilterLevel(int level) {
  filter_ = std::clamp(level, 0, 3);
  applyFilter();
}

void Music::setPitch(double pitch) {
  for (const auto& source : {playing_.source, playing_.loop})
    if (source) source->setPitch(pitch);
}

void Music::applyOptions(const Value& options) {
  setAudioMode(std::string(options["audioMode"].text(mode_)));
  setVolumeLevel(options["musicVol"].number(level_));
  setFilterLevel(options["musicFilter"].whole());
  // Copied, with the two flags, before `stop` and `perform` change the state they describe.
  Song song = song_;
  bool chip = playing_.chip, jingle = oneShotPlaying();
  // The call stands first in the condition so that the synthesiser gets the options whatever
  // plays.
  if (chip_.applyOptions(options) && chip && song.data) {  // at another rate the song must start anew
    stop();
    // Tempo and start carry over. Any fade is left out, and `selected` spares mods a second
    // choice.
    song.context = {.reason = "audiorate", .tempo = song.context.tempo, .start = song.context.start, .selected = true};
    perform(std::move(song));
    if (jingle && !current_.empty()) awaitEnd();
  }
  chip_.setStereo(options["sound"] == "STEREO");
  rebind();
}

}  // namespace sound
