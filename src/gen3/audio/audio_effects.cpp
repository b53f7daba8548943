// Effects: rendered once, kept while there is room, played on one of the handheld's three players.
#include "base/guard.hpp"
#include "gen3/audio/audio.hpp"

namespace gen3 {

using m4a::SAMPLE_RATE;

// Turns a sound effect request into a playing source, and answers whether it still sounds and when
// it ends. playSe resolves the id, silences the player it needs, takes the rendered samples from
// raws_ or bakes them, and wraps them in a source with volume and pan already mixed in. Started
// effects go into effects_, which stopping, panning, loop feeding and the queries all read. Loops
// with an intro depend on repeated calls of pumpSeLoops, and waits on stepWaits.
static constexpr int SPECIAL_PLAYER = 3, LOOP_BUFFERS = 3;

// Numbers are clamped and lose their fraction toward zero: "-70" gives -64 and 12.9 gives 12. Text
// that is no number gives 0, and so does an infinite value.
int Audio::normalizePan(const Value& pan) {
  if (pan == "SOUND_PAN_TARGET" || pan == "TARGET") return 63;
  if (pan == "SOUND_PAN_ATTACKER" || pan == "ATTACKER") return -64;
  double number = pan.isText() ? std::strtod(std::string(pan.text()).c_str(), nullptr) : pan.number();
  return std::isfinite(number) ? int(std::clamp(number, -64.0, 63.0)) : 0;
}

std::optional<int> Audio::resolveEffect(const Id& id) const {
  Id known = resolveSong(id);
  return known.isNumber() ? std::optional(known.whole()) : std::nullopt;
}

void Audio::clearEffects() {
  services_.warm.clear();  // its half-finished jobs belong to the old pack
  raws_.clear();
  rawFrames_ = 0;
  sources_.clear();
  cries_.clear();
}

// A hit moves to the back, so the front stays the longest unused: asking for 5 in 5, 7, 9 leaves
// 7, 9, 5. The pointer leads into raws_ and holds only until the next lookup or change there.
const Audio::Baked* Audio::cached(int id) {
  auto at = std::ranges::find(raws_, id, &std::pair<int, Baked>::first);
  if (at == raws_.end()) return nullptr;
  std::rotate(at, at + 1, raws_.end());
  return &raws_.back().second;
}

std::optional<Audio::Baked> Audio::bakeSe(int id, const EffectOptions& options, bool keep) {
  m4a::Slot slot;
  if (!m4a::start(pack_, slot, id)) {
    warn("se:" + std::to_string(id), "SE " + std::to_string(id) + " missing");
    return {};
  }
  bool alarm = named("SE_LOW_HEALTH") == id;
  bool loop = options.loop.value_or(alarm || pack_->song(id)->hasGoto());
  // A song with a goto and no options keeps its intro and one loop body, up to 30 seconds. The
  // alarm, or a loop asked for by option, is instead cut at 2.5 seconds and repeats whole.
  bool loopBody = loop && !options.loop && !alarm;
  bool cut = (loop && !loopBody) || named("SE_EXP") == id;
  double seconds = options.maxSec.value_or(cut ? SE_LOOP_MAX_SEC : SE_ONESHOT_MAX_SEC);
  auto raw = std::make_shared<const m4a::Raw>(
      m4a::bakeSlot(slot, {.maxSec = seconds, .stopOnGoto = loop, .loopBody = loopBody}, [&] { services_.warm.yield(); }));
  size_t frames = raw->left.size();
  if (!cut && !options.maxSec && frames >= size_t(seconds * SAMPLE_RATE))
    warn("selen:" + std::to_string(id), "SE " + std::to_string(id) + " hit the " + toText(seconds) + "s bake ceiling");
  if (keep && frames <= SE_RAW_MAX_FRAMES && !cached(id)) {
    raws_.push_back({id, {raw, loop}});
    // With 1,000,000 frames held, adding 600,000 exceeds the limit of 1,500,000, so entries leave
    // from the front. The new one, at the back, survives because it fits the limit by itself.
    for (rawFrames_ += frames; rawFrames_ > SE_RAW_MAX_FRAMES; raws_.erase(raws_.begin()))
      rawFrames_ -= raws_.front().second.raw->left.size();
  }
  return Baked{raw, loop};
}

host::SoundData Audio::effectData(const m4a::Raw& raw, size_t from, size_t to, double master, int pan, bool mono) const {
  host::SoundData data{SAMPLE_RATE, mono ? 1 : 2, {}};
  data.samples.reserve((to - from) * size_t(data.channels));
  auto [left, right] = m4a::panGains(pan);
  // Pan and volume apply before the clamp, and mono averages the clamped sides, so a pan still
  // affects loudness in mono.
  for (size_t i = from; i < to; ++i) {
    double l = std::clamp(raw.left[i] * left * master, -1.0, 1.0), r = std::clamp(raw.right[i] * right * master, -1.0, 1.0);
    data.samples.push_back(m4a::toSample(mono ? (l + r) / 2 : l));
    if (!mono) data.samples.push_back(m4a::toSample(r));
    if (i % 4096 == 4095) services_.warm.yield();
  }
  // An empty range still yields one silent frame.
  if (data.samples.empty()) data.samples.resize(size_t(data.channels));
  return data;
}

Audio::Source Audio::effectSource(int id, const Baked& baked, double master, int pan, bool mono) {
  if (!services_.audio) return nullptr;
  SourceKey key{id, pan, master, mono, baked.loop};
  auto at = std::ranges::find(sources_, key, &CachedSource::key);
  // After an eviction the same id can be baked anew, so an equal key is not enough: the source
  // must come from this very raw.
  if (at != sources_.end() && at->raw == baked.raw) {
    std::rotate(at, at + 1, sources_.end());
    Source source = sources_.back().source;
    source->stop();
    return source;
  }
  auto data = std::make_shared<const host::SoundData>(effectData(*baked.raw, 0, baked.raw->left.size(), master, pan, mono));
  Source source = services_.audio->newSource(std::move(data));
  if (!source) return nullptr;
  source->setLooping(baked.loop);
  const Baked* kept = cached(id);
  if (!kept || kept->raw != baked.raw) return source;  // rendered for this play only
  // Drops a source with this key made from an older raw, which would otherwise be found first.
  std::erase_if(sources_, [&](const CachedSource& old) { return old.key == key; });
  if (sources_.size() == SE_SOURCE_CACHE_MAX) sources_.erase(sources_.begin());
  sources_.push_back({key, baked.raw, source});
  return source;
}

// What comes before the loop once, then the loop for as long as the effect lasts.
Audio::Source Audio::introLoopSource(Effect& effect) const {
  const m4a::Raw& raw = *effect.raw;
  size_t start = raw.loopStart.value_or(0), end = raw.left.size();
  // Null sends playSe on to effectSource, which repeats the whole sound; that suffices when the
  // loop starts at frame 0.
  if (!effect.loop || start == 0 || start >= end || !services_.audio) return nullptr;
  auto source = services_.audio->newQueue(SAMPLE_RATE, effect.mono ? 1 : 2, LOOP_BUFFERS);
  if (!source) return nullptr;
  // A set body marks the effect as a queued loop: pumpSeLoops feeds it and setSePan leaves it
  // alone.
  effect.body = std::make_shared<const host::SoundData>(effectData(raw, start, end, effect.master, effect.pan, effect.mono));
  source->queue(effectData(raw, 0, start, effect.master, effect.pan, effect.mono));
  source->queue(*effect.body);
  return source;
}

// Adds at most one loop body per effect and call. A stopped effect must leave effects_, or this
// would start it again.
void Audio::pumpSeLoops() {
  for (const Effect& effect : effects_)
    if (effect.body && effect.source->freeBufferCount() > 0 && effect.source->queue(*effect.body))
      effect.source->play();  // it ran dry in a stall longer than what was queued
}

// True means the request was accepted, not that it is heard: it is also the answer without a pack
// or a device.
bool Audio::playSe(const Id& asked, const EffectOptions& options) {
  if (services_.mods && services_.mods->playSe(asked)) return true;
  auto id = resolveEffect(asked);
  if (!id) return false;
  auto info = songInfo(*id);
  if (options.fanfare || (info && info->kind == "fanfare")) return playFanfare(*id);
  if (!pack_) {
    trace("playse id=%d (no pack)", *id);
    return true;
  }
  int player = info ? info->player : 1;
  stopPlayer(player);
  // raws_ is keyed by id alone, so a render shaped by its own loop or length must not be stored
  // there.
  bool keep = !options.loop && !options.maxSec;
  if (keep) services_.warm.flush("se:" + std::to_string(*id));
  const Baked* known = keep ? cached(*id) : nullptr;
  auto baked = known ? std::optional(*known) : bakeSe(*id, options, keep);
  if (!baked) return false;

  Effect effect{nullptr, *id, player, baked->raw, sfxVolume_ * options.volume, normalizePan(options.pan), mono_, baked->loop, nullptr};
  effect.source = introLoopSource(effect);
  if (!effect.source) effect.source = effectSource(*id, *baked, effect.master, effect.pan, mono_);
  if (!effect.source) {
    trace("playse id=%d (baked, no device)", *id);
    return true;
  }
  // The volume is already in the samples; setting it here too would apply it twice.
  effect.source->setVolume(1);
  effect.source->play();
  trace("playse id=%d player=%d pan=%d loop=%s", *id, player, effect.pan, effect.loop);
  effects_.push_back(std::move(effect));
  return true;
}

bool Audio::prewarmSe(const Id& asked, int priority) {
  auto id = resolveEffect(asked);
  auto info = id ? songInfo(*id) : std::nullopt;
  if (!id || !pack_ || cached(*id) || (info && info->kind == "fanfare")) return false;
  return services_.warm.add("se:" + std::to_string(*id), priority, [this, id = *id] {
    // The effect may have been played, and so baked, since the job was added.
    if (cached(id)) return;
    auto baked = bakeSe(id, {}, true);
    // The source is prepared for centre pan and full effect volume; a play with other values
    // reuses only the raw.
    if (baked && !baked->loop) effectSource(id, *baked, sfxVolume_, 0, mono_);
  });
}

int Audio::setSePan(const Value& asked) {
  int pan = normalizePan(asked);
  for (Effect& effect : effects_) {
    if (effect.player == SPECIAL_PLAYER || !effect.raw || effect.body || effect.pan == pan) continue;
    effect.pan = pan;
    if (effect.mono || !effect.source->isPlaying()) continue;
    // Pan is part of the samples, so a sounding effect needs a new source, which takes over at the
    // old one's position.
    auto data = effectData(*effect.raw, 0, effect.raw->left.size(), effect.master, pan, false);
    auto moved = services_.audio->newSource(std::make_shared<const host::SoundData>(std::move(data)));
    if (!moved) continue;
    moved->setLooping(effect.loop);
    moved->seek(double(effect.source->tellFrames()) / SAMPLE_RATE);
    moved->play();
    std::exchange(effect.source, moved)->stop();
  }
  return pan;
}

void Audio::stopPlayer(int player) {
  std::erase_if(effects_, [&](const Effect& effect) {
    if (effect.player == player) effect.source->stop();
    return effect.player == player;
  });
}

void Audio::stopSe(const Id& asked) {
  auto id = resolveEffect(asked);
  // An unknown name stops nothing; only an empty id stops everything.
  if (!id && !asked.isNone()) return;
  std::erase_if(effects_, [&](const Effect& effect) {
    bool stops = !id || effect.id == *id;
    if (stops) effect.source->stop();
    return stops;
  });
}

bool Audio::isSePlaying(const Id& asked) const {
  auto id = resolveEffect(asked);
  if (suspended_ || (!id && !asked.isNone())) return false;
  return std::ranges::any_of(effects_, [&](const Effect& effect) {
    // Without an id, player 3 is left out when there is a policy; asking by id does find it.
    if (id ? effect.id != *id : policy_ && effect.player == SPECIAL_PLAYER) return false;
    return effect.source->isPlaying();
  });
}

bool Audio::isSpecialSePlaying() const {
  return !suspended_ &&
         std::ranges::any_of(effects_, [](const Effect& effect) { return effect.player == SPECIAL_PLAYER && effect.source->isPlaying(); });
}

std::optional<int> Audio::seDurationFrames(const Id& asked) const {
  auto id = resolveEffect(asked);
  // Half a second gives 30 frames and 0.51 gives 31; the small subtraction keeps rounding noise
  // from adding a frame.
  for (const Effect& effect : effects_)
    if (effect.id == id && effect.source->duration() > 0) return int(std::ceil(effect.source->duration() * 60 - 1e-9));
  return {};
}

void Audio::waitSe(const Id& id, std::function<void()> done, std::optional<int> frames) {
  // The limit is only an upper bound, as stepWaits ends sooner once the effect falls silent. A
  // 30-frame effect gets 90, an unknown length 180.
  if (auto length = frames ? std::nullopt : seDurationFrames(id)) frames = *length + 60;
  waits_.push_back({id, std::move(done), double(frames.value_or(180))});
}

void Audio::stepWaits(double dt) {
  std::vector<std::function<void()>> done;  // a callback may wait for the next sound at once
  std::erase_if(waits_, [&](Wait& wait) {
    wait.frames -= dt * 60;
    bool over = suspended_ || wait.frames <= 1e-9 || !isSePlaying(wait.id);
    if (over) done.push_back(std::move(wait.done));
    return over;
  });
  // Runs after the erase, since a callback that calls waitSe changes waits_. One that fails is
  // reported and the rest still run.
  for (const auto& call : done)
    if (auto ran = guard([&] { call(); }); !ran) warn("wait:" + ran.error(), "after an effect: " + ran.error());
}

}  // namespace gen3
