/*
 * Keeps one song's queue of sound buffers filled and steers the thread that renders for it.
 * playMusic checks the definition, opens a queue and hands the song to the worker or, without one,
 * keeps an engine and renders here. Each update then moves finished buffers into the queue or
 * renders a slice, starts the source once enough is queued, and takes the measurements. Commands
 * reach the worker through `tell`; take_ numbers what it sends back, so that buffers of an earlier
 * song or stereo setting are recognised and dropped.
 */
#include "sound/chip_audio.hpp"

#include "base/format.hpp"
#include "base/logger.hpp"

namespace sound {

constexpr size_t BUFFER = ChipSynth::MUSIC_BUFFER_SAMPLES;
constexpr size_t FILL_INITIAL = 4 * BUFFER;  // without a worker: frames at a song's start
constexpr int LOW_WATER = 2;                 // with fewer buffers queued, a tick renders a whole one

ChipAudio::ChipAudio(const Services& services)
    : services_(services),
      synth_(services.readFile),
      askedRate_(ChipSynth::rateFrom(services.system.env("VASTREL_AUDIO_RATE").value_or(""))),
      logStats_(services.system.env("VASTREL_AUDIO_STATS") == "1") {
  if (askedRate_) synth_.setSampleRate(*askedRate_);
  cache_ = services_.caches.add({.invalidate = [this] { invalidate(); }, .release = {}});
}

ChipAudio::~ChipAudio() { shutdown(); }

bool ChipAudio::ensureWorker() {
  if (worker_ != Worker::Untried) return worker_ == Worker::Running;
  // Set before the attempt, so that a missing device or a thread that does not start is not tried
  // again until shutdown resets it.
  worker_ = Worker::Unavailable;
  if (!services_.audio) return false;
  channels_ = std::make_unique<WorkerChannels>();
  // The thread works on a bare pointer to channels_, which therefore has to outlive it.
  thread_ = host::Thread::start([channels = channels_.get(), read = services_.readFile] { ChipWorker(*channels, read).run(); });
  if (thread_) worker_ = Worker::Running;
  return thread_ != nullptr;
}

bool ChipAudio::workerAlive() {
  if (worker_ != Worker::Running) return false;
  auto error = thread_->error();
  if (!error) return true;
  Logger::warn("chip audio worker died: %s", *error);
  worker_ = Worker::Unavailable;
  prewarm_.dropQueue();
  return false;
}

bool ChipAudio::tell(WorkerCommand command) {
  if (worker_ != Worker::Running) return false;
  channels_->commands.push(std::move(command));
  return true;
}

// The order matters: the worker gets its Quit, the thread is waited for, and only then do the
// channels go that it works on. Untried lets the next song or prewarm start a new worker.
void ChipAudio::shutdown() {
  stopMusic();
  tell(Quit{});
  thread_ = nullptr;  // waits for its end
  channels_ = nullptr;
  worker_ = Worker::Untried;
  prewarm_.drop();
}

SynthSettings ChipAudio::settings() const {
  return {synth_.sampleRate(), synth_.getStereo(), synth_.getChannelVolumes(), synth_.getChannelPitches()};
}

SoundBanks ChipAudio::banksOf(const Ref<Table>& data) const {
  SoundBanks banks = SoundBanks::of(audioOf(data));
  // Every edition gives its banks the same file name: the folder keeps them apart.
  if (banks.programPrefix.empty()) banks.programPrefix = services_.versions.active().cachePrefix();
  return banks;
}

Result<Ref<host::Source>> ChipAudio::playMusic(const Ref<Table>& data, const SoundHeader& header, bool allowLoops) {
  if (!services_.audio) return fail("no source");
  SoundBanks banks = banksOf(data);
  PlayOptions options;
  options.allowLoops = allowLoops;
  auto engine = synth_.newEngine(banks, header, options);  // with a worker only to check the definition
  if (!engine) return fail(engine.error());
  auto source = services_.audio->newQueue(synth_.sampleRate(), 2, ChipSynth::MUSIC_BUFFER_COUNT);
  if (!source) return fail("no source");
  // Everything that can fail lies above, so an error leaves the old song untouched.
  stopMusic();
  song_ = Song{source, {}, 1, false, false, {}, 0};
  if (!services_.audio->isHeard()) return source;  // its length is counted, so nothing needs to be rendered
  if (ensureWorker() && workerAlive()) {
    song_->preroll = allowLoops ? MUSIC_PREROLL : 1;
    // The raised number makes take() drop whatever the worker had already rendered for the song
    // before.
    tell(PlaySong{++take_, header, allowLoops, std::move(banks), settings()});
  } else {
    song_->engine = std::move(*engine);
    render(FILL_INITIAL);
    start();
  }
  return source;
}

int ChipAudio::songTicks(const Ref<Table>& data, const SoundHeader& song) {
  constexpr double TICKS = BUFFER / 735.0;  // audio ticks of one buffer
  double longest = 0;
  if (auto channels = synth_.effectChannelFrames(banksOf(data), song))
    for (auto [channel, frames] : *channels) longest = std::max(longest, frames);
  // Even an exact multiple gets one buffer more. If a buffer held 1470 samples, TICKS would be 2,
  // and 4 frames would give floor(2) + 1 = 3 buffers, so 6 ticks. The cap of 1e6 keeps the result
  // inside an int; a song without a known length counts as one buffer.
  return int(std::ceil((std::floor(std::min(longest, 1e6) / TICKS) + 1) * TICKS));  // a song always plays whole buffers
}

void ChipAudio::stopMusic() {
  inHand_.reset();
  if (!song_) return;
  song_->source->stop();
  song_.reset();
  tell(StopSong{});
}

// Effects are pumped before the song is looked at, so they move on even when no music plays.
// start() comes after the refill because it needs the buffers that this tick has added.
void ChipAudio::update() {
  if (suspended_) return;
  pumpEffects();
  if (!song_) return;
  if (song_->engine)
    renderTick();
  else
    take();
  start();
  noteStats();
}

// Moves finished buffers from the worker into the queue.
void ChipAudio::take() {
  if (!workerAlive()) return;
  // The piece in hand is older than those in the channel and has to go first, or the song would
  // play out of order.
  while (auto piece = inHand_ ? std::exchange(inHand_, {}) : channels_->song.pop()) {
    if (piece->take != take_) continue;
    // A piece without data marks the end, by an error or because the song is over. From then on
    // ready() asks for one buffer only, so a song shorter than its preroll still starts.
    if (!piece->data) {
      if (!piece->error.empty()) Logger::warn("chip audio: %s", piece->error);
      song_->finished = true;
    } else if (song_->source->queue(*piece->data)) {
      ++stats_.buffers;
      stats_.xrt = piece->load;
      stats_.xrtSum += piece->load;
      stats_.xrtMax = std::max(stats_.xrtMax, piece->load);
    } else {
      inHand_ = std::move(piece);
      return;
    }
  }
}

// Without a worker: renders so many of the song's next frames, in whole buffers.
void ChipAudio::render(size_t frames) {
  Song& song = *song_;
  while (frames > 0 && !song.finished) {
    if (!song.staging) {
      song.finished = ChipSynth::finished(*song.engine);
      if (song.finished || song.source->freeBufferCount() == 0) return;
      song.staging = synth_.newBuffer(BUFFER);
      song.staged = 0;
    }
    // With 100 frames left in the staged buffer and 1024 asked for, 100 complete it and it is
    // queued; the other 924 carry on in the next. A buffer that stays incomplete is kept in
    // `staging` for the next call.
    size_t count = std::min(frames, BUFFER - song.staged);
    if (auto done = synth_.renderInto(*song.engine, *song.staging, song.staged, count); !done) {
      Logger::warn("chip audio: %s", done.error());
      song.finished = true;
      return;
    }
    frames -= count;
    song.staged += count;
    if (song.staged < BUFFER) return;
    song.source->queue(*song.staging);
    song.staging.reset();
  }
}

void ChipAudio::renderTick() {  // more than the 735 frames that are heard, so that the queue fills up
  size_t tick = std::max<size_t>(256, size_t(std::lround(1024.0 * synth_.sampleRate() / 44100)));
  render(queued() < LOW_WATER ? BUFFER : tick);
}

// Called after every refill. If play() fails, `started` stays false and the next update tries
// again.
void ChipAudio::start() {
  if (song_->started || held_ || suspended_ || !ready()) return;
  song_->started = song_->source->play();
}

// Acts only on a song that was started before; the first start belongs to start(). An engine
// refills the empty queue at once, while a worker song waits until its preroll is there again.
void ChipAudio::ensureMusicPlaying() {
  if (suspended_ || !song_ || held_ || !song_->started || song_->source->isPlaying()) return;
  if (song_->engine && !ready()) render(FILL_INITIAL);
  if (ready() && song_->source->play()) ++stats_.restarts;
}

void ChipAudio::holdMusic(bool held) {
  if (held == std::exchange(held_, held) || held) return;
  update();
  ensureMusicPlaying();
}

// A fresh queue for the song that plays; what the old one still held is not heard.
bool ChipAudio::renewSource() {
  // Opened before the old one is stopped, so that on failure the song keeps the source it has.
  auto source = services_.audio->newQueue(synth_.sampleRate(), 2, ChipSynth::MUSIC_BUFFER_COUNT);
  if (!source) return false;
  source->setVolume(song_->source->volume());
  std::exchange(song_->source, source)->stop();
  inHand_.reset();
  song_->started = false;
  if (song_->engine) render(FILL_INITIAL);
  start();
  return true;
}

bool ChipAudio::rebuildPlayback() {
  if (!song_ || queued() > 0) return true;  // the queue went over to the new device with all it held
  return renewSource();
}

void ChipAudio::invalidate() {
  stopMusic();
  synth_.invalidateBanks();
  prewarm_.drop();
  pumpHeld_ = false;
  tell(ForgetSounds{});
}

void ChipAudio::setStereo(bool stereo) {
  if (stereo == synth_.getStereo()) return;
  synth_.setStereo(stereo);
  // Follows the setter because settings() reads the synthesiser. The new number goes along so that
  // buffers mixed the old way are dropped.
  tell(ChangeMix{settings(), ++take_});
  if (!song_) return;
  if (song_->engine) ChipSynth::applyStereo(*song_->engine);
  song_->staging.reset();
  renewSource();
}

// No new number goes along, so buffers already rendered are still played and the change is heard
// after them.
void ChipAudio::mixChanged() { tell(ChangeMix{settings(), {}}); }

void ChipAudio::setChannelVolume(int channel, double scale) {
  synth_.setChannelVolume(channel, scale);
  mixChanged();
}
void ChipAudio::setChannelVolumes(const Scales& scales) {
  synth_.setChannelVolumes(scales);
  mixChanged();
}
void ChipAudio::setChannelPitch(int channel, double scale) {
  synth_.setChannelPitch(channel, scale);
  mixChanged();
}
void ChipAudio::setChannelPitches(const Scales& scales) {
  synth_.setChannelPitches(scales);
  mixChanged();
}

int ChipAudio::selectSampleRate(const Value& options) const {
  if (askedRate_) return *askedRate_;
  std::string tier = services_.performance(options["performance"].text());
  // Android gets 44100 only with the tier "high"; elsewhere only "low" brings it down to 22050.
  // The rate from the environment comes before both.
  return tier == "low" || (services_.system.os() == "Android" && tier != "high") ? 22050 : 44100;
}

bool ChipAudio::setSampleRate(double rate) {
  int before = synth_.sampleRate();
  // Compares the rate after clamping: 96000 becomes 48000, which is no change if 48000 was set.
  // The song's queue was opened at the old rate, so the song cannot go on.
  if (synth_.setSampleRate(rate) == before) return false;
  stopMusic();
  return true;
}

bool ChipAudio::applyOptions(const Value& options) { return setSampleRate(selectSampleRate(options)); }

void ChipAudio::noteStats() {
  // A finished song drains its queue by design and must not count as underruns.
  if (!song_->started || song_->finished) return;
  int depth = queued();
  ++stats_.frames;
  ++depths_;
  depthSum_ += depth;
  stats_.depthMin = std::min(stats_.depthMin.value_or(depth), depth);
  if (depth == 0) ++stats_.underruns;
  if (logStats_ && stats_.frames % 60 == 0)
    Logger::info("chipaudio: depth=%d/%d out=%d underruns=%d restarts=%d rate=%d", depth, ChipSynth::MUSIC_BUFFER_COUNT,
                 song_->engine ? -1 : int(channels_->song.count()), stats_.underruns, stats_.restarts, synth_.sampleRate());
}

ChipAudio::Stats ChipAudio::stats() const {
  Stats stats = stats_;
  stats.rate = synth_.sampleRate();
  stats.worker = worker_ == Worker::Untried ? "none" : worker_ == Worker::Unavailable ? "sync" : stats_.buffers ? "interp" : "starting";
  if (song_) stats.depth = queued();
  if (depths_) stats.depthAvg = depthSum_ / depths_;
  stats.prewarmQueued = prewarm_.queued();
  stats.prewarmInFlight = prewarm_.inFlight();
  stats.prewarmReady = prewarm_.ready();
  return stats;
}

void ChipAudio::resetSyncStats() {
  stats_.syncRenders = stats_.prewarmHits = 0;
  stats_.syncRenderMs = stats_.syncRenderMsMax = 0;
  stats_.syncRenderLast.clear();
}

std::string ChipAudio::Stats::line() const {
  auto shown = [](const char* format, std::optional<double> number) { return number ? *base::format(format, *number) : "-"; };
  auto load = [&](double value) { return shown("%.3f", buffers ? std::optional(value) : std::nullopt); };
  auto whole = [&](std::optional<int> number) { return shown("%d", number); };
  // The order has to match the placeholders of the format below, one value for each.
  std::vector<Value> values{rate,
                            worker,
                            whole(depth),
                            ChipSynth::MUSIC_BUFFER_COUNT,
                            whole(depthMin),
                            shown("%.1f", depthAvg),
                            underruns,
                            restarts,
                            load(xrt),
                            load(buffers ? xrtSum / buffers : 0),
                            load(xrtMax),
                            buffers,
                            syncRenders,
                            shown("%.1f", syncRenderMs),
                            shown("%.1f", syncRenderMsMax),
                            syncRenderLast.empty() ? "-" : syncRenderLast,
                            prewarmHits,
                            prewarmQueued + prewarmInFlight};
  return *base::format(
      "rate=%d worker=%s depth=%s/%d min=%s avg=%s underruns=%d restarts=%d xrt=%s/%s/%s n=%d sync=%d/%sms max=%sms "
      "last=%s prewarm=%d q=%d",
      Args(values));
}

}  // namespace sound
