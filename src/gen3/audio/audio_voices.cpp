// Fanfares, which hold the music, and cries, which lower it.
#include "base/guard.hpp"
#include "gen3/audio/audio.hpp"

namespace gen3 {

// The length is the last resort: a row of the pack's index replaces it, and the song's own
// `fanfareFrames` replaces both. At 60 frames a second, 160 last about 2.7 seconds.
static constexpr int FANFARE_FRAMES = 160, FANFARE_PLAYER = 2;
static constexpr double CRY_DUCK = 85, SILENT_CRY = 64;

// Fanfares

bool Audio::playFanfare(const Id& asked) {
  auto known = resolveEffect(asked);
  if (!known) return false;
  int id = *known;
  int frames = FANFARE_FRAMES;
  if (pack_ && !pack_->index.fanfares.empty()) {
    const auto& fanfares = pack_->index.fanfares;
    // An unlisted effect is exchanged for the profile's fallback, and its length is then looked up
    // under the new id. If the fallback is unknown too, the asked id stays.
    if (!fanfares.contains(id)) id = services_.names.song(services_.profile.fanfareFallback).value_or(id);
    if (auto row = fanfares.find(id); row != fanfares.end()) frames = row->second;
  }
  auto info = songInfo(id);
  if (info && info->fanfareFrames) frames = *info->fanfareFrames;
  // A second fanfare during the first leaves these fields alone. The music is already paused, and
  // the song to return to was noted by the first.
  if (!fanfareActive_) {
    fanfareRestore_ = current_ ? current_->id : Id();
    fanfareDeferred_ = {};
    pauseBgm();
  }
  fanfareActive_ = true;
  fanfareFrames_ = frames;
  stopCry();
  // Without a pack nothing sounds, but the frames still run down, so those who wait for the end
  // are called.
  if (pack_) startFanfareSource(id, info ? info->player : FANFARE_PLAYER);
  trace("playFanfare id=%d frames=%d", id, frames);
  return true;
}

// Starts a fanfare now if its data is baked, or else asks the worker for it and leaves the start
// to `pumpFanfares`. Sounding effects that are not raw are stopped in both cases.
void Audio::startFanfareSource(int id, int player) {
  fanfarePending_.reset();
  std::erase_if(effects_, [&](const Effect& effect) {
    if (!effect.raw) effect.source->stop();
    return !effect.raw;
  });
  stopPlayer(player);
  auto data = fanfareData_.find(id);
  if (data == fanfareData_.end()) {
    // Noted before the local worker steps, because `pumpFanfares` starts only the fanfare that is
    // pending. By then the data is stored, so the second entry into this method finds it.
    fanfarePending_ = {id, player};
    sendToWorker(m4a::BakeFanfare{id});
    if (local_) {
      local_->step();
      pumpFanfares();
    }
    return;
  }
  // The source is kept for its id and used again, hence the stop before it plays.
  Source& source = fanfareSources_[id];
  if (!source && services_.audio) source = services_.audio->newSource(data->second);
  if (!source) return;
  applyFilter(source);
  source->stop();
  source->setVolume(bgmVolume_);
  source->play();
  effects_.push_back({.source = source, .id = id, .player = player, .raw = nullptr});
}

void Audio::pumpFanfares() {
  while (auto baked = channels_ ? channels_->fanfares.pop() : std::nullopt) {
    // An answer baked for another pack or another mono setting is dropped, since its id may now
    // mean different sound.
    if (baked->pack != pack_ || baked->mono != mono_) continue;
    fanfareData_.emplace(baked->id, std::move(baked->data));
    // Late data is stored even if the fanfare has ended, but it sounds only while the same id is
    // still awaited.
    if (fanfareActive_ && fanfarePending_ && fanfarePending_->first == baked->id) startFanfareSource(baked->id, fanfarePending_->second);
  }
}

void Audio::stepFanfare(double dt) {
  if (fanfareActive_) {
    fanfareFrames_ -= dt * 60;
    // Repeated subtraction can leave a tiny remainder above zero, which the tolerance absorbs;
    // otherwise the hold would last one step more. Suspension ends it at once.
    if (fanfareFrames_ > 1e-9 && !suspended_) return;
    endFanfareHold();
  }
  runFanfareDone();  // a song may have ended the hold as well
}

// The fields are cleared before any song starts, so that the start no longer meets an active
// fanfare. A deferred song other than the current one starts from the beginning; if it is the
// same, the paused music resumes where it stood. With nothing to resume, the song from before the
// fanfare is started again.
void Audio::endFanfareHold() {
  fanfareActive_ = false;
  fanfareFrames_ = 0;
  fanfarePending_.reset();
  Id deferred = std::exchange(fanfareDeferred_, {}), restore = std::exchange(fanfareRestore_, {});
  if (!deferred.isNone() && !(current_ && deferred == current_->id))
    playSong(deferred, {.restart = true});
  else if (songNumber_ || modPlays())
    resumeBgm();
  else if (!restore.isNone())
    playSong(restore, {.restart = true});
  else
    paused_ = false;
}

void Audio::runFanfareDone() {
  // The list is taken out before the calls, so a callback may wait for another fanfare without
  // disturbing the loop. Each call is guarded, and one that fails does not hold back the rest.
  for (const auto& call : std::exchange(fanfareDone_, {}))
    if (auto ran = guard([&] { call(); }); !ran) warn("fanfare:" + ran.error(), "after a fanfare: " + ran.error());
}

void Audio::waitFanfare(std::function<void()> done) {
  // With no fanfare active, `done` runs before this method returns.
  if (fanfareActive_)
    fanfareDone_.push_back(std::move(done));
  else
    done();
}

// Cries

std::string Audio::CryKey::text() const {
  return "cry:" + std::to_string(cry) + ":" + std::to_string(mode) + ":" + (volume ? toText(*volume) : "-") + ":" + std::to_string(pan) +
         (mono ? ":m" : ":s");
}

std::optional<Audio::CryInputs> Audio::cryInputs(const Value& species, const CryOptions& options) const {
  const AudioProfile& profile = services_.profile;
  // If the profile sets a highest mode, one outside the range counts as 0: with a highest of 5,
  // both -1 and 6 do. Without a limit the mode passes unchanged.
  int mode = profile.cryModeMax && (options.mode < 0 || options.mode > *profile.cryModeMax) ? 0 : options.mode;
  std::optional<double> volume = options.volume;
  if (!volume && profile.cryDefaultVolume) volume = *profile.cryDefaultVolume;
  CryInputs inputs{m4a::cryParams(mode, volume, profile.cryModeOverrides), {0, mode, normalizePan(options.pan), volume, mono_}};
  int number = numberOf(species).value_or(-1);
  if (!pack_ || !pack_->cry(number)) return {};
  // The key holds the cry's id and not the species, so species that share a cry share its
  // rendering.
  inputs.key.cry = pack_->index.cryIds.at(number);
  return inputs;
}

std::shared_ptr<const m4a::Cry> Audio::renderCry(const Value& species, const CryInputs& inputs) {
  services_.warm.flush(inputs.key.text());
  using Kept = std::pair<CryKey, std::shared_ptr<const m4a::Cry>>;
  if (auto known = std::ranges::find(cries_, inputs.key, &Kept::first); known != cries_.end()) return known->second;
  const m4a::Sample* sample = pack_->cry(numberOf(species).value_or(-1));
  auto pcm = sample ? m4a::loadPcm(pack_->samplesBin, *sample) : std::nullopt;
  if (!pcm) return nullptr;
  auto made = m4a::renderCry(*pcm, m4a::waveRate(sample->freq), inputs.params, {m4a::SAMPLE_RATE, inputs.key.pan, inputs.key.mono},
                             [&] { services_.warm.yield(); });
  if (!made) return nullptr;
  auto cry = std::make_shared<const m4a::Cry>(std::move(*made));
  // A full cache is emptied as a whole. Shared ownership keeps a cry alive for those who still
  // hold it.
  if (cries_.size() == CRY_CACHE_MAX) cries_.clear();
  cries_.emplace_back(inputs.key, cry);
  return cry;
}

// At most two cries sound at once: the current one goes on, an earlier one is stopped.
void Audio::makeWayForCry() {
  if (earlierCry_) earlierCry_->stop();
  earlierCry_ = std::exchange(cry_, nullptr);
}

bool Audio::playCry(const Value& species, const CryOptions& options) {
  // A replacement from a mod counts as played even without a source; it then lasts as long as a
  // silent cry. The music is not lowered for it.
  if (auto replaced = services_.mods ? services_.mods->playCry(species) : std::nullopt) {
    makeWayForCry();
    cry_ = replaced->source;
    cryUntil_.reset();
    if (!cry_) cryEndsIn(SILENT_CRY);
    return true;
  }
  trace("playCry species=%s mode=%d", toText(species), options.mode);
  auto inputs = cryInputs(species, options);
  if (!inputs) {  // a cry that is not heard lasts as long as one that is
    cryEndsIn(SILENT_CRY);
    // True when there is no pack at all, false when the pack lacks this species.
    return !pack_;
  }
  makeWayForCry();
  bool doubles = inputs->params.mode == 1 || options.noDuck;
  // With `release` the music may be lowered, but `duckHold_` and `duckRestore_` are left as they
  // are; the ordinary cry sets both.
  if (options.release) {
    if (inputs->params.mode != 1 && !options.multi) setBgmVolume(CRY_DUCK);
  } else if (!doubles) {
    setBgmVolume(CRY_DUCK);
    duckHold_ = 2;
    duckRestore_ = true;
  }
  auto cry = renderCry(species, *inputs);
  cryEndsIn(cry ? cry->frames : SILENT_CRY);
  if (!cry || !services_.audio) return true;
  // The pointer leads to the data inside the cry but shares ownership of the whole, so emptying
  // the cache does not free it while this pointer is held.
  cry_ = services_.audio->newSource(std::shared_ptr<const host::SoundData>(cry, &cry->data));
  if (!cry_) return true;
  cry_->setVolume(sfxVolume_);
  cry_->play();
  return true;
}

// False also means that the cry is already rendered. The inputs are copied into the job, so its
// key stays the same if the mono setting changes before it runs.
bool Audio::prewarmCry(const Value& species, int mode, const Value& pan, int priority) {
  auto inputs = cryInputs(species, {.mode = mode, .pan = pan});
  if (!inputs) return false;
  for (const auto& [key, cry] : cries_)
    if (key == inputs->key) return false;
  return services_.warm.add(inputs->key.text(), priority, [this, species, inputs = *inputs] { renderCry(species, inputs); });
}

bool Audio::isCryFinished() const {
  if (cryUntil_ && cryClock_ >= *cryUntil_ - 1e-9) return true;  // even if the device reports that it still plays
  if (cry_) return !cry_->isPlaying();
  // Without a source, a cry with an end time is still running here; with neither, there is nothing
  // to wait for.
  return !cryUntil_;
}

// Both cries end, and the music's volume returns at once, so the pending restore is cancelled as
// well.
void Audio::stopCry() {
  for (Source* cry : {&cry_, &earlierCry_})
    if (const Source heard = std::exchange(*cry, nullptr)) heard->stop();
  cryUntil_.reset();
  duckHold_ = 0;
  duckRestore_ = false;
  setBgmVolume();
}

}  // namespace gen3
