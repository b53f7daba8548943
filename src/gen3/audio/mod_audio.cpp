/*
 * Plays a mod's own songs, effects and cries: each is looked up by name in the dataset's audio
 * table, then handed to the chip synthesiser or opened as a sound file. A song is either a chip
 * program or up to two file sources, an intro and the body that repeats after it. update() has to
 * be called regularly, since it moves from intro to body and drops effects that have ended. A
 * definition that could not be played is remembered by kind and key, and later lookups treat it as
 * absent.
 */
#include "gen3/audio/mod_audio.hpp"

namespace gen3 {

std::string ModAudio::nameOf(const Value& id, const std::function<std::string(int)>& name) const {
  return id.isNumber() ? name(id.whole()) : std::string(id.text());
}

Value ModAudio::definition(const char* kind, const std::string& key) const {
  return key.empty() || !data_ || failed_.contains(std::string(kind) + ":" + key) ? NONE : sound::audioOf(data_)[kind][key];
}

Result<ModAudio::Source> ModAudio::open(const Value& path) const {
  if (!services_.audio) return fail("no source");
  if (!path.isText()) return fail("no chip program and no file");
  auto bytes = services_.read(std::string(path.text()));
  if (!bytes) return fail(bytes.error());
  auto source = services_.audio->newStream(std::move(*bytes));
  if (!source) return fail("unsupported format");
  return source;
}

void ModAudio::reportFailure(const char* kind, const std::string& key, const std::string& error) {
  // insert() reports a new entry only the first time, so a broken sound is reported once and not
  // at each attempt to play it.
  if (failed_.insert(std::string(kind) + ":" + key).second) services_.reportBad(kind, sound::audioOf(data_), kind, key, error);
}

std::string ModAudio::songKey(const Value& id) const {
  std::string key = nameOf(id, names_.songName);
  return definition("songs", key).isTable() ? key : "";
}

bool ModAudio::playSong(const std::string& key) {
  // This also empties `body_` and the key: an old body would otherwise follow the new song, and a
  // failure below would leave the old key behind.
  stopSong();
  Value song = definition("songs", key);
  if (sound::isChip(song)) {
    auto header = sound::SoundHeader::of(song);
    auto source = header ? chip_.playMusic(data_, *header) : fail("no chip program and no file");
    if (!source) {
      reportFailure("songs", key, source.error());
      return false;
    }
    chipSong_ = true;
  } else {
    auto source = open(song["file"]);
    if (!source) {
      reportFailure("songs", key, source.error());
      return false;
    }
    song_ = *source;
    // With a loopFile only the body is set to loop; the intro must come to an end, because
    // update() waits for that.
    if (song["loopFile"].isText()) {
      auto body = open(song["loopFile"]);
      if (!body) {
        reportFailure("songs", key, body.error());
        song_ = nullptr;
        return false;
      }
      body_ = *body;
    }
    (body_ ? body_ : song_)->setLooping(true);
  }
  songKey_ = key;
  fade_ = 1;
  applyVolume();
  if (song_) song_->play();
  return true;
}

void ModAudio::stopSong() {
  if (chipSong_) chip_.stopMusic();
  for (const Source& source : {song_, body_})
    if (source) source->stop();
  song_ = body_ = nullptr;
  chipSong_ = paused_ = false;
  songKey_.clear();
}

void ModAudio::setPaused(bool paused) {
  if (paused_ == paused || songKey_.empty()) return;
  paused_ = paused;
  if (chipSong_) chip_.holdMusic(paused);
  Source source = current();
  if (source && paused) source->pause();
  if (source && !paused) source->play();
}

void ModAudio::setFade(double fade) {
  fade_ = fade;
  applyVolume();
}

void ModAudio::applyVolume() {
  // `body_` gets its volume while it still waits, as update() starts it without setting one.
  for (const Source& source : {current(), body_})
    if (source) source->setVolume(music_ * fade_);
}

bool ModAudio::playSe(const Value& id) {
  std::string key = nameOf(id, names_.songName);
  Value effect = definition("sfx", key);
  if (!effect.isTable()) return false;
  auto source = sound::isChip(effect) ? chip_.newSfx(data_, key, effect) : open(effect["file"]);
  if (!source) {
    reportFailure("sfx", key, source.error());
    return false;
  }
  (*source)->setVolume(effects_);
  (*source)->play();
  sounding_.push_back(std::move(*source));
  return true;
}

std::optional<ModAudio::Cry> ModAudio::playCry(const Value& species) {
  std::string key = nameOf(species, names_.speciesName);
  Value cry = definition("cries", key);
  if (cry.isNone() && !key.empty())
    cry = definition("cries", key = "SPECIES_" + key);  // a species may be given without the constant's prefix
  // A plain false means silence and gives a Cry without a source; a missing definition gives no
  // Cry at all.
  if (cry.is(false)) return Cry{};
  if (!cry.isTable()) return {};
  auto source = cry["file"].isText() ? open(cry["file"]) : chip_.newCry(data_, key, cry);
  if (!source) {
    reportFailure("cries", key, source.error());
    return std::nullopt;
  }
  (*source)->setVolume(effects_);
  (*source)->play();
  return Cry{*source};
}

void ModAudio::update() {
  std::erase_if(sounding_, [](const Source& source) { return !source->isPlaying(); });
  chip_.update();
  if (chipSong_) {
    if (!paused_) chip_.ensureMusicPlaying();
  } else if (body_ && !paused_ && !song_->isPlaying()) {
    // Emptying `body_` makes this happen once. The test of `paused_` keeps a song that is held in
    // its intro from going on to its body.
    song_ = std::exchange(body_, nullptr);
    song_->play();
  }
}

void ModAudio::applyOptions(const Value& options) {
  // Volumes run from 0 to 7 and a missing one counts as 7: 3 gives 3/7, while 9 is cut to 7 and
  // gives 1.
  auto gain = [&](const char* name) { return std::clamp(options[name].number(7), 0.0, 7.0) / 7; };
  music_ = options["audioMode"] == "external_only" ? 0 : gain("musicVol");
  effects_ = gain("sfxVol");
  applyVolume();
}

}  // namespace gen3
