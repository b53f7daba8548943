// Effects: one-shot sounds, and those rendered ahead of time.
#include "base/logger.hpp"
#include "sound/chip_audio.hpp"

namespace sound {

static PlayOptions optionsOf(const SfxTone& tone) {
  PlayOptions options;
  options.frequencyOffset = tone.pitch;
  // The ordinary tempo 0x80 gives 0x100, the 256 ticks that effectChannelFrames counts as one
  // frame.
  options.frameTicks = 0x80 + tone.tempo;
  options.plainFrames = tone.plainFrames;
  return options;
}

static PlayOptions cryOptions(const Value& cry) {
  PlayOptions options;
  options.frequencyOffset = cry["pitch"].whole();
  if (cry["length"].isNumber()) options.cryLength = cry["length"].whole();
  return options;
}
// A cry with a `chip` is a program itself; otherwise the program stands in its `header`.
static Value cryProgram(const Value& cry) { return cry["chip"].isNone() ? cry["header"] : cry; }

// Definitions are compared by the program they play.
static Value identity(const Value& definition) { return definition["chip"].isNone() ? definition : definition["chip"]; }

Result<Ref<host::Source>> ChipAudio::newSfx(const Ref<Table>& data, std::string_view name, const Value& definition, const SfxTone& tone) {
  return renderEffect(data, definition, optionsOf(tone), std::string(name));
}

Result<Ref<host::Source>> ChipAudio::newCry(const Ref<Table>& data, std::string_view species, const Value& resolved) {
  Value cry = resolved.isNone() ? audioOf(data)["cries"][species] : resolved;
  return renderEffect(data, cryProgram(cry), cryOptions(cry), "cry:" + std::string(species));
}

Result<Ref<host::Source>> ChipAudio::renderEffect(const Ref<Table>& data, const Value& definition, const PlayOptions& options,
                                                  const std::string& label) {
  auto header = SoundHeader::of(definition);
  if (!services_.audio || !header) return fail("no source");
  while (auto effect = channels_ ? channels_->effects.pop() : std::nullopt) prewarm_.storeRendered(std::move(*effect));
  // The key must be built just as in prewarm(), or the lookup misses. Settings are part of it, so
  // an effect rendered ahead under other volumes, pitches, stereo or rate is not taken.
  auto pcm = prewarm_.take({audioOf(data), identity(definition), options, settings()});
  // There are two levels: an empty `pcm` means that nothing was rendered ahead, a null pointer
  // inside it stands for a rendered effect too short to be heard.
  if (pcm) {
    ++stats_.prewarmHits;
  } else {
    // Rendered on the calling thread while everything else waits, hence the timing. The stall is
    // reported before the error is looked at, so a failed render counts as well.
    double begin = services_.clock.now();
    auto rendered = synth_.renderEffectData(banksOf(data), *header, options);
    double seconds = services_.clock.now() - begin;
    ++stats_.syncRenders;
    stats_.syncRenderMs += seconds * 1000;
    stats_.syncRenderMsMax = std::max(stats_.syncRenderMsMax, seconds * 1000);
    stats_.syncRenderLast = label;
    if (logStats_) Logger::info("chipaudio: sync render %s %.1fms", label, seconds * 1000);
    services_.stalled(seconds);
    if (!rendered) return fail(rendered.error());
    pcm = *rendered ? std::make_shared<const host::SoundData>(std::move(**rendered)) : nullptr;
  }
  auto source = *pcm ? services_.audio->newSource(*pcm) : nullptr;
  if (!source) return fail("no source");
  return source;
}

std::vector<int> ChipAudio::effectChannels(const Ref<Table>& data, const Value& definition) {
  auto header = SoundHeader::of(definition);
  return header ? synth_.effectChannels(banksOf(data), *header) : std::vector<int>();
}

std::map<int, double> ChipAudio::effectFrames(const Ref<Table>& data, const Value& definition, const SfxTone& tone) {
  auto header = SoundHeader::of(definition);
  if (!header) return {};
  return synth_.effectChannelFrames(banksOf(data), *header, optionsOf(tone)).value_or(std::map<int, double>());
}

// Uses the same conversion as newSfx, so that both arrive at the same key.
bool ChipAudio::prewarmSfx(const Ref<Table>& data, const Value& definition, const SfxTone& tone) {
  return prewarm(data, definition, optionsOf(tone));
}
bool ChipAudio::prewarmCry(const Ref<Table>& data, const Value& resolved) {
  return prewarm(data, cryProgram(resolved), cryOptions(resolved));
}

bool ChipAudio::prewarm(const Ref<Table>& data, const Value& definition, const PlayOptions& options) {
  auto header = SoundHeader::of(definition);
  if (!header || !ensureWorker() || !workerAlive()) return false;
  EffectKey key{audioOf(data), identity(definition), options, settings()};
  // The key holds the bare program for comparing; the request carries what the worker needs to
  // render. True means accepted, not rendered yet.
  prewarm_.request({std::move(key), {0, std::move(*header), options, banksOf(data), settings()}, fronting_}, pinning_);
  pump();
  return true;
}

void ChipAudio::pumpEffects() {
  if (suspended_) return;
  // Ends the hold that prewarmFront set, which lets its requests go out at the new frame.
  pumpHeld_ = false;
  pump();
}

void ChipAudio::pump() {
  if (!channels_) return;
  while (auto effect = channels_->effects.pop()) prewarm_.storeRendered(std::move(*effect));
  // Finished effects are collected above even during a hold; only sending waits. The loop below
  // asks headroom() through the callback, so a command in flight raises the bar for the next.
  if (pumpHeld_ || !workerAlive()) return;
  while (auto command = prewarm_.next([this] { return headroom(); })) tell(std::move(*command));
}

// Whether the song has enough buffers in store for the worker to render effects now.
bool ChipAudio::headroom() const {
  if (!song_ || song_->engine || song_->finished || held_) return true;
  // With a preroll of 4 buffers, say, the first effect needs 16 in store, a second one beside it
  // 32.
  return song_->started && queued() + channels_->song.count() >= MUSIC_PREROLL * 4 * (prewarm_.inFlight() + 1);
}

namespace {
class Raised {  // a flag that is set for the length of a call, even if it throws
 public:
  // Keeps the earlier value, so an inner call does not end the flag of an outer one.
  explicit Raised(bool& flag) : flag_(flag), before_(std::exchange(flag, true)) {}
  ~Raised() { flag_ = before_; }

 private:
  bool& flag_;
  bool before_;
};
}  // namespace

void ChipAudio::prewarmPinned(FunctionRef<void()> requests) {
  Raised pinning(pinning_);
  requests();
}

void ChipAudio::prewarmFront(FunctionRef<void()> requests) {
  Raised fronting(fronting_);
  pumpHeld_ = true;  // the most important requests may come last
  requests();
}

Ref<host::Source> ChipAudio::newLowHealthAlarm() {
  if (!services_.audio) return nullptr;
  constexpr int HIGH = 0x750, LOW = 0x6EE, CYCLE = 30, HIGH_TICKS = 16;  // frequency registers; ticks of 1/60 s
  int rate = synth_.sampleRate();
  host::SoundData siren = synth_.newBuffer(size_t(rate));
  double phase = 0;
  for (int i = 0; i < rate; ++i) {
    // At 44100 Hz sample 11760 is tick 16, the first low one, and the second of sound holds two
    // cycles. The high tone is 131072 / (2048 - 0x750), about 745 Hz, the low one about 478 Hz.
    int tick = int(int64_t(i) * 60 / rate) % CYCLE;
    phase = std::fmod(phase + 131072.0 / (2048 - (tick < HIGH_TICKS ? HIGH : LOW)) / rate, 1);
    siren.samples[size_t(i) * 2] = siren.samples[size_t(i) * 2 + 1] = int16_t((phase < 0.5 ? 0.25 : -0.25) * 32767);
  }
  return services_.audio->newSource(std::make_shared<const host::SoundData>(std::move(siren)));
}

}  // namespace sound
