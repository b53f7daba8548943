/*
 * Plays the music of a generation-3 game: a worker renders the song into buffers, on its own
 * thread or step by step in `update`, and `pumpBgm` moves them into the sound source. Commands go
 * to the worker through `channels_`, and buffers and failures come back the same way. Each start
 * or pause raises `epoch_`, and a buffer with an older number is dropped, so late output cannot
 * mix with the new song. A mod's song is tried before the pack's. Fades, ducking and options meet
 * in `applyGain`. `install` must come first, as it starts the worker.
 */
#include "gen3/audio/audio.hpp"

#include "base/guard.hpp"

namespace gen3 {

using m4a::BUFFER_COUNT;
using m4a::SAMPLE_RATE;

namespace {

constexpr LegendSong LEGENDS[] = {
    {"DEZ_150", "battleCloneLegend", "MUS_VS_CLONE_LEGEND"},
    {"ALTFORM", "battleAltForm", "MUS_VS_ALTFORM"},
    {"DEZ_243", "battleAltForm", "MUS_VS_ALTFORM"},
    {"DEZ_244", "battleAltForm", "MUS_VS_ALTFORM"},
    {"DEZ_245", "battleAltForm", "MUS_VS_ALTFORM"},
    {"DEZ_144", "battleLegend", "MUS_VS_LEGEND"},
    {"DEZ_145", "battleLegend", "MUS_VS_LEGEND"},
    {"DEZ_146", "battleLegend", "MUS_VS_LEGEND"},
    {"DEZ_249", "battleLegend", "MUS_VS_LEGEND"},
    {"DEZ_250", "battleLegend", "MUS_VS_LEGEND"},
};
constexpr double FILTERS[] = {1, 0.4, 0.16, 0.064};  // the share of high tones that is left

// Level 7 or a missing level is full volume; 3.5 gives 0.5.
double gainOf(const Value& level) { return std::clamp(level.number(7), 0.0, 7.0) / 7; }
// Speed 2 gives 32 / 60, a little over half a second.
double fadeSeconds(double speed) { return 16 * speed / 60; }

}  // namespace

const std::span<const LegendSong> Audio::LEGENDARY_BATTLE_SONGS = LEGENDS;

Audio::Audio(AudioServices services) : services_(std::move(services)), policy_(AudioPolicy::find(services_.profile.mapMusicPolicy)) {}

Audio::~Audio() { shutdown(); }

std::optional<int> Audio::numberOf(const Value& id) {
  if (id.isNumber()) return id.whole();
  std::string_view text = id.text();
  // At most nine digits, so `stoi` cannot overflow an int. Signs, spaces and longer numbers count
  // as no number.
  if (text.empty() || text.size() > 9 || text.find_first_not_of("0123456789") != text.npos) return {};
  return std::stoi(std::string(text));
}

void Audio::warn(const std::string& key, const std::string& message) {
  // A key is logged once. `checkWorker` uses the key "song" for each failure of a song, so only
  // the first of them shows.
  if (warned_.insert(key).second) Logger::warn("[game3.audio] %s", message);
}

// Pack

Result<> Audio::install(const m4a::ReadFile& read, std::string root) {
  auto pack = guard([&] { return m4a::loadPack(read, root); });
  pack_ = pack.value_or(nullptr);
  if (!pack) return fail(pack.error());
  // Effects and baked fanfares came from the previous pack, so they go before the worker gets the
  // new one. The worker itself is started once and kept across packs.
  clearEffects();
  fanfareData_.clear();
  fanfareSources_.clear();
  if (!channels_) startWorker(isHeard());
  sendToWorker(m4a::InstallPack{pack_});
  trace("installed root=%s", root);
  return {};
}

std::optional<Audio::SongInfo> Audio::songInfo(const Id& id) const {
  auto number = numberOf(id);
  if (!number) return {};
  if (pack_) {
    const m4a::Song* song = pack_->song(*number);
    if (!song) return {};
    return SongInfo{song->kind, song->duration, song->loop, song->player, song->fanfareFrames};
  }
  // Without a pack the metadata answers. The songs may lie under `songs` or at the top, keyed by
  // number or by the number as text.
  Value songs = meta_["songs"].isNone() ? meta_ : meta_["songs"];
  Value song = songs[*number].isNone() ? songs[std::to_string(*number)] : songs[*number];
  if (!song.isTable()) return {};
  SongInfo info{std::string(song["kind"].text()), {}, !song["loop"].is(false), std::clamp(song["player"].whole(1), 1, 3), {}};
  if (song["duration"].isNumber()) info.duration = song["duration"].number();
  if (song["fanfareFrames"].isNumber()) info.fanfareFrames = song["fanfareFrames"].whole();
  return info;
}

std::optional<int> Audio::role(std::string_view name) const {
  if (!pack_) return {};
  auto at = pack_->index.roles.find(name);
  return at == pack_->index.roles.end() ? std::nullopt : std::optional(at->second);
}

Audio::Id Audio::resolveSong(const Id& id) const {
  if (auto number = numberOf(id)) return *number;
  if (auto known = id.isText() ? services_.names.song(id.text()) : std::nullopt) return *known;
  // An unknown name is passed on unchanged, since a mod may still have a song for it.
  return id;
}

Audio::Id Audio::named(std::string_view song) const {
  auto id = services_.names.song(song);
  return id ? Id(*id) : Id();
}

std::optional<int> Audio::legendaryBattleSong(int species, bool legendary) const {
  const AudioProfile& profile = services_.profile;
  auto table = profile.legendaryBattleSongs.value_or(LEGENDARY_BATTLE_SONGS);
  std::string name = services_.names.speciesName(species);
  // A species without a row gets the profile's default, and only if the caller calls it legendary.
  // With a row, the pack's role comes first and the song's name second.
  auto row = std::ranges::find(table, std::string_view(name), &LegendSong::species);
  if (name.empty() || row == table.end()) {
    if (!legendary || profile.legendaryBattleDefault.empty()) return {};
    return services_.names.song(profile.legendaryBattleDefault);
  }
  if (auto song = row->role.empty() ? std::nullopt : role(row->role)) return song;
  return services_.names.song(row->song);
}

// Options

void Audio::applyEngineOptions(const Value& options) {
  if (!options.isTable()) return;
  std::string_view mode = options["audioMode"].text("both");
  if (services_.mix) services_.mix->set(mode != "game_only");
  // "external_only" silences the music alone; effects keep their volume.
  bgmVolume_ = mode == "external_only" ? 0 : gainOf(options["musicVol"]);
  sfxVolume_ = gainOf(options["sfxVol"]);
  if (services_.mods) services_.mods->applyOptions(options);
  filterLevel_ = std::clamp(options["musicFilter"].whole(), 0, 3);
  pushMixOptions();
}

int Audio::setCryStereo(const Value& sound) {
  bool mono = sound.number() == 0;
  if (std::exchange(mono_, mono) != mono) pushMixOptions();
  return mono ? 0 : 1;
}

void Audio::pushMixOptions() {
  // `mixMono_` is the setting the baked fanfares were made with. When it differs they are dropped,
  // and the one being waited for is ordered again after the new setting has been sent, so it is
  // baked with that.
  bool changed = mixMono_ != mono_;
  mixMono_ = mono_;
  if (changed) sendToWorker(m4a::DropFanfares{});
  sendToWorker(m4a::Mix{mono_});
  if (changed) {
    fanfareData_.clear();
    fanfareSources_.clear();
    if (fanfarePending_) sendToWorker(m4a::BakeFanfare{fanfarePending_->first});  // the game waits for it
  }
  applyFilter(bgm_);
  for (const Effect& effect : effects_)
    if (!effect.raw) applyFilter(effect.source);
  applyGain();
}

void Audio::applyFilter(const Source& source) const {
  if (source) source->setLowpass(FILTERS[filterLevel_]);
}

void Audio::applyGain() {
  // While the current song fades out, the volume noted at the start of the fade counts, so a
  // change of the option does not make it jump.
  if (bgm_) bgm_->setVolume(bgmGain(fadeOut_ && fadesCurrentSong(*fadeOut_) ? fadeOut_->start : bgmVolume_) * fadeVolume());
}

double Audio::fadeVolume() const {
  // Starts from the level reached so far: a song half faded in has `from` 0.5, and a quarter of
  // the way out it stands at 0.375.
  if (fadeOut_ && fadesCurrentSong(*fadeOut_)) return fadeOut_->from * (1 - fadeOut_->level());
  return fadeIn_ ? fadeIn_->level() : 1;
}

void Audio::setBgmVolume(std::optional<double> volume) {
  // 256 is full volume and 128 half; no value ends the ducking.
  duck_ = std::clamp(volume.value_or(256), 0.0, 256.0) / 256;
  applyGain();
}

void Audio::setHelpActive(bool active) {
  if (std::exchange(helpActive_, active) != active) applyGain();
}

// The worker

void Audio::startWorker(bool threaded) {
  channels_ = std::make_unique<m4a::Channels>();
  local_ = nullptr;
  thread_ = threaded ? host::Thread::start([channels = channels_.get()] { m4a::Worker(*channels).run(); }) : nullptr;
  // Without a thread, because none was wanted or none could be started, the worker lives here and
  // `update` drives it.
  if (!thread_) local_ = std::make_unique<m4a::Worker>(*channels_);
  sendToWorker(m4a::Mix{mono_});
}

void Audio::sendToWorker(m4a::Command command) {
  if (channels_) channels_->commands.push(std::move(command));
}

void Audio::checkWorker() {
  if (!channels_) return;
  while (auto failure = channels_->status.pop()) warn("song", "bgm worker: " + failure->error);
  auto error = thread_ ? thread_->error() : std::nullopt;
  if (!error) return;
  warn("worker", "bgm worker ended: " + *error);  // the main thread goes on with its work
  // Let go before `startWorker` replaces the channels, to which the thread holds a bare pointer.
  thread_ = nullptr;
  startWorker(false);
  // The new worker begins with empty channels, so it is told everything again: first the pack,
  // then the song and the fanfare that need it.
  sendToWorker(m4a::InstallPack{pack_});
  if (songNumber_ && isHeard()) streamSong(*songNumber_);
  if (fanfarePending_ && fanfareActive_) startFanfareSource(fanfarePending_->first, fanfarePending_->second);
}

// Songs

void Audio::begin(const Id& id) {
  auto info = songInfo(id);
  // A song without information counts as looping and has no known length.
  current_ = Song{id, info ? info->duration : std::nullopt, !info || info->loop};
  if (mapSong_.isNone()) mapSong_ = id;
  fadeOut_.reset();
  fadeIn_.reset();
  fanfareActive_ = false;
  fanfareFrames_ = 0;
  fanfareRestore_ = fanfareDeferred_ = {};
  fanfarePending_.reset();
  paused_ = false;
}

bool Audio::playSong(const Id& asked, const SongOptions& options) {
  Id id = resolveSong(asked);
  // Both numbers ask for silence here, as does no id at all. This also cancels fades and what a
  // fanfare would have brought back, and counts as success.
  if (id.isNone() || id == 0 || id == 0xFFFF) {
    fadeOut_.reset();
    fadeIn_.reset();
    fanfareRestore_ = fanfareDeferred_ = {};
    stopBgm();
    current_.reset();
    return true;
  }
  // False during a fade-out, so asking for the song that is fading starts it again instead of
  // letting it die away.
  bool same = !options.restart && !fadeOut_ && current_ && current_->id == id;
  ModAudio* mods = services_.mods;
  std::string key = mods ? mods->songKey(id) : "";
  if (mods && !key.empty()) {
    if (same && mods->playing() == key) {
      if (fanfareActive_) fanfareDeferred_ = {};
      return true;
    }
    if (mods->playSong(key)) {
      stopOwnSong();
      begin(id);
      return true;
    }
    same = same && songNumber_;  // the mod's song cannot be played: the edition's own instead
  }

  auto info = songInfo(id);
  // Checked before `same`, so a fanfare is handed over even when its id is the current one.
  if (options.fanfare || (info && info->kind == "fanfare") || (pack_ && id.isNumber() && pack_->index.fanfares.contains(id.whole())))
    return playFanfare(id);
  if (same) {
    if (fanfareActive_) fanfareDeferred_ = {};
    return true;
  }
  if (mods) mods->stopSong();
  begin(id);
  trace(pack_ ? "playsong id=%s" : "playsong id=%s (no pack)", toText(id));
  if (!pack_) return true;
  if (id.isNumber())
    streamSong(id.whole());
  else
    stopBgm();  // an unknown name
  return true;
}

Audio::Source Audio::newBgmSource() const {
  auto source = services_.audio ? services_.audio->newQueue(SAMPLE_RATE, 2, BUFFER_COUNT) : nullptr;
  applyFilter(source);
  return source;
}

void Audio::streamSong(int id) {
  songNumber_ = id;
  // The number of the song alone would not do: when the same song starts again, buffers of its
  // earlier run carry the same number and only the epoch tells them apart.
  ++epoch_;
  forgetQueue(0);
  if (!bgm_) bgm_ = newBgmSource();
  if (bgm_) bgm_->stop();
  if (isHeard()) sendToWorker(m4a::PlaySong{id, epoch_});  // a run whose sound goes nowhere needs no music
  renderAhead();
  applyGain();
}

// Without a thread a step renders hardly more than it plays, so a song begins with some buffers in hand.
void Audio::renderAhead() {
  for (int i = 0; local_ && i < 4; ++i) local_->step();
}

// Drops all that was rendered up to now.
void Audio::forgetQueue(int64_t heardFrom) {
  if (channels_) channels_->out.clear();
  pending_.reset();
  queuedAt_.clear();
  baseAt_ = heardFrom;
}

void Audio::stopBgm() {
  if (services_.mods) services_.mods->stopSong();
  stopOwnSong();
}

void Audio::stopOwnSong() {
  if (bgm_) bgm_->stop();
  sendToWorker(m4a::StopSong{});
  // With no number set, buffers that the worker still delivers match nothing, and `queueBuffer`
  // drops them.
  songNumber_.reset();
  forgetQueue(0);
}

bool Audio::fadesCurrentSong(const FadeOut& fade) const {
  // A fade belongs to the song it began with. A part that was not noted matches anything.
  return (!fade.songNumber || fade.songNumber == songNumber_) && (fade.songId.isNone() || (current_ && fade.songId == current_->id));
}

void Audio::fadeOutBgm(double speed) {
  trace("fadeOutBgm speed=%s", speed);
  if ((bgm_ || modPlays()) && current_) {
    fadeOut_ =
        FadeOut{.dur = fadeSeconds(speed), .start = bgmVolume_, .from = fadeVolume(), .songId = current_->id, .songNumber = songNumber_};
    fadeIn_.reset();
    return;
  }
  stopBgm();
  current_.reset();
}

void Audio::fadeInBgm(const Id& id, double speed) {
  // Comes before the fade is set, since `begin` clears both fades.
  playSong(id);
  fadeIn_ = FadeIn{.dur = fadeSeconds(speed)};
  if (modPlays())
    services_.mods->setFade(0);
  else
    applyGain();
}

void Audio::fadeOutAndPlay(const Id& asked, double speed, std::optional<double> fadeInSpeed) {
  Id id = resolveSong(asked);
  if (fanfareActive_) {
    // The fanfare is not interrupted; the song is only noted for later, and a second request
    // replaces the first.
    fanfareDeferred_ = id;
    return;
  }
  if (!current_ || !(bgm_ || modPlays())) {
    playSong(id);
    return;
  }
  // A fade to map music that already runs keeps its pace and only gets another song to follow, so
  // two quick calls do not start the fade over.
  if (!fadeOut_ || !fadeOut_->mapMusic) fadeOutBgm(speed);
  fadeOut_->nextSong = id;
  fadeOut_->fadeIn = fadeInSpeed;
  fadeOut_->mapMusic = true;
}

void Audio::stepFades(double dt) {
  if (fadeOut_) {
    fadeOut_->t += dt;
    bool own = fadesCurrentSong(*fadeOut_);
    if (own && modPlays()) services_.mods->setFade(fadeVolume());
    applyGain();
    if (fadeOut_->level() >= 1) {
      // Taken out of the member first: `playSong` looks at `fadeOut_` and clears it, while the
      // song to follow is still needed here.
      FadeOut done = *std::exchange(fadeOut_, {});
      if (own) {
        stopBgm();
        current_.reset();
      }
      // If another song has taken over meanwhile, the fade ends without touching it, and the song
      // that was to follow is not played.
      if (own && !done.nextSong.isNone()) {
        if (done.fadeIn)
          fadeInBgm(done.nextSong, *done.fadeIn);
        else
          playSong(done.nextSong);
      }
    }
  }
  if (!fadeIn_ || !(bgm_ || modPlays())) return;
  fadeIn_->t += dt;
  if (modPlays()) services_.mods->setFade(fadeVolume());
  applyGain();
  if (fadeIn_->level() >= 1) fadeIn_.reset();
}

std::optional<int64_t> Audio::bgmHeardPosition() const {
  if (queuedAt_.empty()) return baseAt_;
  if (!bgm_) return {};
  int left = BUFFER_COUNT - bgm_->freeBufferCount();
  // The source has run dry, so all that was queued has been heard.
  if (left <= 0) return queuedAt_.back().at + int64_t(queuedAt_.back().n);
  // The buffers still in the source are the last ones noted: with 6 noted and 2 left, entry 4 is
  // playing.
  const Queued& playing = queuedAt_[queuedAt_.size() - std::min(queuedAt_.size(), size_t(left))];
  return playing.at + int64_t(bgm_->tellFrames());
}

void Audio::pauseBgm() {
  if (std::exchange(paused_, true)) return;
  // Must be read before `forgetQueue`, which clears the notes it is reckoned from. Buffers
  // rendered beyond this point are dropped, and the worker is told the position instead.
  int64_t at = bgmHeardPosition().value_or(baseAt_);
  ++epoch_;
  forgetQueue(at);
  sendToWorker(m4a::StopAt{at, epoch_});
  if (bgm_) bgm_->stop();
  if (services_.mods) services_.mods->setPaused(true);
}

void Audio::resumeBgm() {
  paused_ = false;
  sendToWorker(m4a::Resume{});
  if (services_.mods) services_.mods->setPaused(false);
  renderAhead();
  applyGain();
  pumpBgm();
}

bool Audio::isBgmStopped() const {
  if (paused_ || !current_) return true;
  if (modPlays()) return false;
  if (!bgm_) return false;
  if (isHeard()) return !bgm_->isPlaying();
  // With no output nothing is rendered, so the end is reckoned from logic steps: a song of 2.5
  // seconds has stopped after 150.
  return !current_->loop && current_->duration && double(current_->steps) >= *current_->duration * 60;
}

// Moves what the worker has rendered into the source: in order, and nothing is lost that did not fit.
void Audio::pumpBgm() {
  // Comes before the early return, so a worker that has ended is replaced even during a pause.
  checkWorker();
  if (suspended_ || paused_ || !channels_ || !bgm_) return;
  int free = bgm_->freeBufferCount();
  // The buffer that found no room last time goes first, or the song would be heard out of order.
  if (pending_) {
    if (free <= 0 || !queueBuffer(*pending_)) return;
    pending_.reset();
    --free;
  }
  for (; free > 0; --free) {
    auto buffer = channels_->out.pop();
    if (!buffer) return;
    if (queueBuffer(*buffer)) continue;
    pending_ = std::move(buffer);
    return;
  }
}

// False: the source has no room. What belongs to an older song, or to the time before a pause, is dropped.
bool Audio::queueBuffer(const m4a::SongBuffer& buffer) {
  if (songNumber_ != buffer.songNumber || epoch_ != buffer.epoch) return true;
  if (!bgm_->queue(buffer.data)) return false;
  queuedAt_.push_back({buffer.at, buffer.data.frames()});
  if (queuedAt_.size() > size_t(BUFFER_COUNT) + 8) queuedAt_.pop_front();
  // Started only once it holds sound; this also sets it going again after it ran dry.
  if (!bgm_->isPlaying()) bgm_->play();
  return true;
}

// Time and the machine

void Audio::update(double dt) {
  if (services_.mods) services_.mods->update();
  tickCry(dt);
  pumpSeLoops();
  pumpFanfares();
  stepFanfare(dt);
  if (duckHold_ > 0) {
    // The hold is counted in sixtieths of a second. Full volume returns only when it is over and
    // the cry has ended as well.
    duckHold_ = std::max(0.0, duckHold_ - dt * 60);
  } else if (duckRestore_ && isCryFinished()) {
    duckRestore_ = false;
    setBgmVolume();
  }
  stepFades(dt);
  if (current_ && !paused_) ++current_->steps;
  if (local_) local_->step();  // at most one buffer
  pumpBgm();
  stepWaits(dt);
}

void Audio::onFocusGained() {
  suspended_ = false;
  if (!songNumber_ || paused_ || !bgm_) return;
  for (int i = 0; i < 16; ++i) pumpBgm();  // the worker went on meanwhile
  applyGain();
  if (!bgm_->isPlaying()) bgm_->play();
}

bool Audio::rebuildPlayback() {
  suspended_ = false;
  if (!songNumber_ || !bgm_) return true;
  if (bgm_->freeBufferCount() < BUFFER_COUNT) return true;  // went over to the new device with all it held
  auto source = newBgmSource();
  // The old source is still in place on failure, so the call can be repeated.
  if (!source) return false;
  // The old source is empty here, so this is the end of what was queued last, and the new source
  // counts on from there.
  int64_t at = bgmHeardPosition().value_or(baseAt_);
  std::exchange(bgm_, source)->stop();
  queuedAt_.clear();
  baseAt_ = at;
  for (int i = 0; i < 4; ++i) pumpBgm();
  applyGain();
  return true;
}

void Audio::stopAll() {
  stopBgm();
  stopSe();
  stopCry();
  current_.reset();
  fanfareActive_ = false;
  fanfareDone_.clear();  // the callbacks are dropped: their owners may be gone
}

void Audio::endSession() {
  stopAll();
  clearEffects();
  fanfareData_.clear();
  fanfareSources_.clear();
  fanfareRestore_ = fanfareDeferred_ = {};
  fanfarePending_.reset();
  fanfareDone_.clear();
  fanfareFrames_ = 0;
  waits_.clear();
  if (bgm_) bgm_->release();
  bgm_ = nullptr;
  pack_ = nullptr;
  // The worker stays alive but lets go of the pack, ready for the next `install`.
  sendToWorker(m4a::InstallPack{});
  mapSong_ = savedSong_ = {};
  fadeOut_.reset();
  fadeIn_.reset();
  paused_ = suspended_ = false;
}

void Audio::shutdown() {
  endSession();
  sendToWorker(m4a::Quit{});
  thread_ = nullptr;  // waits for its end
  local_ = nullptr;
  // Last, since the worker uses the channels until it has ended, on its thread or here. A second
  // call finds none and sends nothing.
  channels_ = nullptr;
}

}  // namespace gen3
