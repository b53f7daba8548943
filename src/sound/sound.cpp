/*
 * Plays sound effects, from chip programs or files, and keeps one source per key, so that a
 * repeated play restarts it. A play resolves the name, checks its rank against the sound in
 * `gated_`, fetches or builds the source, then pauses the music if need be and tells the mods.
 * Loops have a cache of their own, and `looping_` names those that run. Failures are cached as
 * null and so reported once, until `invalidate` clears them.
 */
#include "sound/sound.hpp"

namespace sound {

namespace {

constexpr double BASE_VOLUME = 0.8, RATE_MAX = 4;
constexpr size_t FULL_BAND = 4;  // channels: such a sound leaves none for the music

// Sounds that pause the music where the edition does not say which.
constexpr std::string_view FANFARES[] = {"Level_Up",      "Caught_Dez",     "Get_Item1", "Get_Item2",         "Get_Key_Item",
                                         "Kivdex_Rating", "Dex_Page_Added", "Kivflute",  "Kivflute_In_Battle"};
constexpr std::string_view GEN2_JINGLES[] = {"Sfx_Fanfare", "Sfx_Fanfare2", "Sfx_3rdPlace", "Sfx_TrainArrived"};

bool isOneOf(std::span<const std::string_view> names, std::string_view name) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

// Such keys are also scaled by the follower's volume; the second form counts in one edition only.
bool isFollower(std::string_view key, const core::GameVersion& versions) {
  return key.starts_with("followercry:") || (key == "cry:FOLLOWER" && versions.get() == "vessik");
}

// The place in the cartridge's own list is its rank; none: no rule for this sound.
std::optional<int> rankOf(const Value& audio, std::string_view label) {
  if (audio["sfx"][label]["generation"] != 2) return {};
  Value order = audio["sfxOrder"];
  // The list starts at 1, the rank at 0: the third entry has rank 2.
  for (int i = 1; !order[i].isNone(); ++i)
    if (order[i] == label) return i - 1;
  return {};
}

}  // namespace

Sound::Sound(const Services& services, ChipAudio& chip, Music& music) : services_(services), chip_(chip), music_(music) {
  entry_ = services_.caches.add({.invalidate = [this] { invalidate(); }, .release = {}});
}

std::string Sound::resolve(const Ref<Table>& data, std::string_view name) const {
  Value effects = audioOf(data)["sfx"];
  auto alias = aliases.find(name);
  // The alias serves only where the data lacks the name but has the alias's target. Otherwise the
  // name comes back as asked, even if unknown.
  bool other = effects.isTable() && effects[name].isNone() && alias != aliases.end() && !effects[alias->second].isNone();
  return other ? alias->second : std::string(name);
}

Sound::Source Sound::play(const Ref<Table>& data, std::string_view asked) {
  std::string name = resolve(data, asked);
  auto rank = rankOf(audioOf(data), name);
  if (rank && sfxBusy()) {
    // A lower number goes first. While rank 5 sounds, rank 8 is refused, but 3 or another 5 cuts
    // it off. `sfxBusy` has just made sure that `gated_` is set.
    if (gated_->id < *rank) return nullptr;
    sfxChannelsOff();
  }
  Source source = startSfx(data, name, audioOf(data)["sfx"][name]);
  if (source && rank) gated_ = Gated{source, *rank};
  return source;
}

Sound::Source Sound::playStereo(const Ref<Table>& data, std::string_view asked) {
  std::string name = resolve(data, asked);
  // Passes by the ranks: it is neither refused by the gated sound nor takes its place.
  return startSfx(data, name, audioOf(data)["sfx"][name]);
}

Sound::Source Sound::startSfx(const Ref<Table>& data, const std::string& name, const Value& definition) {
  Source source = playPath(data, name, definition);
  // Null when silent, undefined or broken. Then the music must not pause and no event goes out.
  if (!source) return nullptr;
  if (ducks(data, name, definition)) music_.duckForFanfare(source);
  emitPlayed("sfx", name);
  return source;
}

bool Sound::ducks(const Ref<Table>& data, std::string_view name, const Value& definition) {
  Value fanfares = audioOf(data)["fanfares"];
  if (definition["fanfare"].is(true) || isOneOf(GEN2_JINGLES, name)) return true;
  // An edition's own table replaces the built-in list entirely; the two are not merged.
  if (fanfares.isNone() ? isOneOf(FANFARES, name) : fanfares[name].truthy()) return true;
  return !definition["address"].isNone() && definition["generation"] == 2 && chip_.effectChannels(data, definition).size() >= FULL_BAND;
}

Sound::Source Sound::playPress(const Ref<Table>& data) {
  Source source = play(data, "Press_AB");
  // Without a rank the press never enters the gate, which may then hold another sound that must
  // not be marked.
  if (source && gated_ && gated_->source == source) gated_->press = true;
  return source;
}

void Sound::dropPressSfx() {
  if (gated_ && gated_->press) sfxChannelsOff();
}

void Sound::sfxChannelsOff() {
  if (gated_) gated_->source->stop();
  gated_.reset();
}

bool Sound::sfxBusy() {
  // A finished sound is noticed only here, so ask this before using `gated_`.
  if (gated_ && !gated_->source->isPlaying()) gated_.reset();
  return gated_.has_value();
}

double Sound::sfxRemaining() { return sfxBusy() ? std::max(0.0, gated_->source->duration() - gated_->source->tell()) : 0; }

Sound::Source Sound::playKivfluteInBattle(const Ref<Table>& data) {
  Value effects = audioOf(data)["sfx"];
  if (!effects["Kivflute_In_Battle"].isNone()) return play(data, "Kivflute_In_Battle");
  auto stands = [&](const char* name, int bank, int address) {  // whether the sound is still the cartridge's own
    Value definition = effects[name];
    return definition["chip"].isNone() && definition["bank"] == bank && definition["address"] == address;
  };
  // A flute changed by a mod wins. So does the plain flute if "Caught_Dez" is no longer the
  // cartridge's, because its header is needed below.
  bool ownFlute = !effects["Kivflute"].isNone() && !stands("Kivflute", 2, 0x4228);
  if (ownFlute || !stands("Caught_Dez", 8, 0x41CE)) return play(data, "Kivflute");

  // The cartridge plays this sound with the header of another one and programs of its own.
  auto derived = table();
  // Copied entry by entry, since the original table belongs to the audio data and must stay as it
  // is.
  for (const auto& [key, value] : *effects["Caught_Dez"].table()) derived->set(key, value);
  bool vessik = services_.versions.get() == "vessik";
  auto start = [](int number, int address) { return Value(table({{"number", number}, {"address", address}})); };
  derived->set("startChannels",
               list({start(5, vessik ? 0x59EB : 0x6322), start(6, vessik ? 0x59EE : 0x6325), start(7, vessik ? 0x444B : 0x449B)}));
  // Makes the music pause even where the edition's own fanfare table lacks this sound.
  derived->set("fanfare", true);
  return startSfx(data, "Kivflute_In_Battle", derived);
}

Sound::Source Sound::playPath(const Ref<Table>& data, const std::string& key, const Value& definition, const SfxTone& tone) {
  if (silent() || definition.isNone()) return nullptr;
  // The pitch is read at each play, while the source is built just once.
  return restart(cached(cache_, key, [&] { return newSfxSource(data, key, definition, tone); }), definition["pitch"].number(1));
}

Sound::Source Sound::restart(const Source& source, double pitch) {
  if (!source) return nullptr;
  // Each key has one source, so a sound never overlaps itself: a second play begins it again.
  // `rate_` enters here, so a new rate is heard from the next play on.
  source->stop();
  source->setPitch(pitch * rate_);
  source->play();
  return source;
}

Sound::Source Sound::cached(Cache& cache, const std::string& key, FunctionRef<Source()> build) {
  if (auto at = cache.find(key); at != cache.end()) return at->second;
  Source source = build();
  if (source) source->setVolume(volumeFor(key));
  // Null is stored as well, which keeps a broken sound from being built and reported at each play.
  return cache[key] = source;
}

Sound::Source Sound::newSfxSource(const Ref<Table>& data, const std::string& key, const Value& definition, const SfxTone& tone) {
  // The synthesiser gets the name without the variant after "@"; the cache and the report use the
  // whole key.
  auto source = isChip(definition) ? chip_.newSfx(data, key.substr(0, key.find('@')), definition, tone) : newFileSource(definition);
  if (!source) services_.reportBad("sfx", audioOf(data), "sfx", key, source.error());
  return source.value_or(nullptr);
}

Result<Sound::Source> Sound::newFileSource(const Value& definition) {
  Value path = definition.isText() ? definition : definition["file"];
  if (!path.isText()) return fail("no chip program and no file");
  auto bytes = services_.read(std::string(path.text()));
  if (!bytes) return fail(bytes.error());
  auto decoded = host::SoundData::decode(*bytes);
  if (!decoded) return fail(decoded.error());
  if (decoded->channels == 1) {  // played on both sides, as loud as what the synthesiser makes
    host::SoundData wide{decoded->rate, 2, {}};
    wide.samples.reserve(decoded->samples.size() * 2);
    // Each sample is written twice, left then right: 3, 5 becomes 3, 3, 5, 5.
    for (int16_t sample : decoded->samples) wide.samples.insert(wide.samples.end(), 2, sample);
    decoded = std::move(wide);
  }
  auto source = services_.audio->newSource(std::make_shared<const host::SoundData>(std::move(*decoded)));
  if (!source) return fail("no source");
  // `restart` sets the pitch again, but loops start without it and depend on this.
  source->setPitch(definition["pitch"].number(1));
  return source;
}

void Sound::emitPlayed(std::string_view kind, const std::string& name, const Value& species) {
  // Spares building the table when nobody listens.
  if (!services_.runtime.wants(events::Event::SoundPlayed)) return;
  services_.runtime.emit(events::Event::SoundPlayed, table({{"kind", kind}, {"name", name}, {"species", species}}));
}

Sound::Source Sound::find(std::string_view name) const {
  // Searches sounds already built, without the game's data, and leaves out loops. Null also stands
  // for a sound that failed.
  auto at = cache_.find(name);
  if (auto alias = aliases.find(name); at == cache_.end() && alias != aliases.end()) at = cache_.find(alias->second);
  return at == cache_.end() ? nullptr : at->second;
}

bool Sound::isPlaying(std::string_view name) const {
  Source source = find(name);
  return source && source->isPlaying();
}

int Sound::waitFrames(const Source& source, int fallback) const {
  if (!source) return 0;
  double seconds = source->duration() / source->pitch();
  // The pitch contains `rate_`, and the frames pass faster by the same factor, so the two cancel
  // out. One second at rate 2 lasts 0.5 s, which is 60 frames, plus 2 to spare. A length of 0
  // gives the fallback.
  return seconds > 0 ? int(std::ceil(seconds * 60 * rate_)) + 2 : fallback;
}

int Sound::waitFramesFor(std::string_view name, int fallback) const { return waitFrames(find(name), fallback); }

void Sound::stop(std::string_view name) {
  if (Source source = find(name)) source->stop();
}

void Sound::stop() {
  for (const Cache* cache : {&cache_, &loops_})
    for (const auto& [key, source] : *cache)
      if (source) source->stop();
  looping_.clear();
}

void Sound::startLoop(const Ref<Table>& data, std::string_view name) {
  Value definition = audioOf(data)["sfx"][name];
  // The synthesiser's alarm is used only if the data defines none.
  bool alarm = definition.isNone() && name == "Low_Health_Alarm";
  if (!services_.audio || isLooping(name) || (definition.isNone() && !alarm)) return;
  std::string key(name);
  Source source = cached(loops_, key, [&] { return alarm ? chip_.newLowHealthAlarm() : newSfxSource(data, key, definition, {}); });
  if (!source) return;
  source->setLooping(true);
  source->play();
  looping_.insert(key);
}

void Sound::stopLoop(std::string_view name) {
  auto at = looping_.find(name);
  if (at == looping_.end()) return;
  // Not null, since `startLoop` enters a name only once it has a source, and `invalidate` removes
  // it from both places.
  loops_[*at]->stop();
  looping_.erase(at);
}

bool Sound::prewarmSfx(const Ref<Table>& data, std::string_view asked) {
  if (silent()) return false;
  std::string name = resolve(data, asked);
  Value definition = audioOf(data)["sfx"][name];
  // A file sound counts only when cached, because the worker renders nothing but chip programs.
  return cache_.contains(name) || (isChip(definition) && chip_.prewarmSfx(data, definition));
}

// 0 or less means normal speed, and 6 becomes 4.
void Sound::setRate(double rate) { rate_ = rate > 0 ? std::min(rate, RATE_MAX) : 1; }

double Sound::volumeFor(std::string_view key) const {
  // At volume level 3.5 the result is 0.8 × 0.5 = 0.4.
  return BASE_VOLUME * scale_ * (isFollower(key, services_.versions) ? followerScale_ : 1);
}

void Sound::setScale(double& scale, double level) {
  // `scale` refers to one of the two members that `volumeFor` reads, so it must be set before the
  // loop.
  scale = std::clamp(level, 0.0, 7.0) / 7;
  for (const Cache* cache : {&cache_, &loops_})
    for (const auto& [key, source] : *cache)
      if (source) source->setVolume(volumeFor(key));
}
void Sound::setVolumeLevel(double level) { setScale(scale_, level); }
void Sound::setFollowerVolumeLevel(double level) { setScale(followerScale_, level); }

void Sound::applyOptions(const Value& options) {
  setVolumeLevel(options["sfxVol"].number(7));
  setFollowerVolumeLevel(options["followerVol"].number(7));
}

void Sound::invalidate(std::optional<std::string_view> name) {
  channels_.clear();
  gated_.reset();
  for (Cache* cache : {&cache_, &loops_}) {
    std::erase_if(*cache, [&](const auto& entry) {
      const auto& [key, source] = entry;
      // A name also takes its variants with it: whatever follows "@" is ignored. No name clears
      // everything.
      if (name && key.substr(0, key.find('@')) != *name) return false;
      if (source) source->stop();
      // Removed together with the source, so that no loop is listed without one.
      looping_.erase(key);
      return true;
    });
  }
}

// Sounds that still play go on with the new device, and waits for them take as long as before.
void Sound::onDeviceReset() {
  // Idle sources are built again at their next play, and sounds that failed get another try.
  std::erase_if(cache_, [](const auto& entry) { return !entry.second || !entry.second->isPlaying(); });
}

}  // namespace sound
