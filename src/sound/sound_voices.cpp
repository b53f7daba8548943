// Cries, and the sounds of battle moves, which share the handheld's four effect channels.
#include "base/format.hpp"
#include "sound/sound.hpp"

namespace sound {

namespace {

constexpr std::string_view FOLLOWER = "FOLLOWER";  // the species that walks behind the player
// Channel 7 is left out, so a sound that holds nothing else keeps no caller of moveSfxBusy or
// moveSfxWaitFrames waiting, though it still competes in takeChannels.
constexpr int WAITED_CHANNELS[] = {5, 6, 8};

bool isProgram(const Value& cry) { return !cry["header"].isNone() || !cry["chip"].isNone(); }

// A derived cry takes the program of its base, and what it does not set itself.
Result<Value> resolveCry(const Value& cries, const Value& definition, int depth = 0) {
  // Follows "base" links by recursion. A definition without a base comes back as it is, and may
  // then be a file rather than a program.
  Value name = definition["base"];
  if (name.isNone()) return definition;
  // Ends a chain that leads back to itself with an error instead of endless recursion.
  if (depth > 8) return fail("cry base chain too deep");
  Value found = cries[name.text()];
  if (found.isNone()) return fail("unknown base cry " + toText(name));
  auto base = resolveCry(cries, found, depth + 1);
  if (!base) return base;
  if (!isProgram(*base)) return fail("base cry " + toText(name) + " is not a chip program");
  auto own = [&](const char* field) { return definition[field].isNone() ? (*base)[field] : definition[field]; };
  // Header and chip come from the base even if the derived cry sets its own. Only pitch and length
  // can be overridden, each by itself.
  return Value(table({{"header", (*base)["header"]}, {"chip", (*base)["chip"]}, {"pitch", own("pitch")}, {"length", own("length")}}));
}

// Pitch 0x10 and tempo 0x80 make "Peck@1080", and 12 plain frames make "Peck@1080~12". playMove
// also looks up recorded variants in the sound table by this key, so its form must match the names
// there.
std::string moveKey(const std::string& name, const SfxTone& tone) {
  std::string key = name + *base::format("@%02x%02x", tone.pitch & 0xFF, tone.tempo & 0xFF);
  return tone.plainFrames > 0 ? key + "~" + std::to_string(tone.plainFrames) : key;
}

SfxTone toneOf(const Value& animation) { return {animation["pitch"].whole(), animation["tempo"].whole(0x80)}; }

// Headers are three bytes long: the place in their bank numbers the sounds, and ranks them.
std::optional<int> soundId(int address) {
  // 0x4003 gives 1 and 0x4006 gives 2. 0x4000 itself and addresses between headers, such as
  // 0x4004, have no number.
  int offset = address - 0x4000;
  return offset > 0 && offset % 3 == 0 ? std::optional(offset / 3) : std::nullopt;
}

bool contains(const auto& items, const auto& item) { return std::find(items.begin(), items.end(), item) != items.end(); }

}  // namespace

Result<Sound::Source> Sound::newCrySource(const Ref<Table>& data, std::string_view species, const Value& definition) {
  auto cry = resolveCry(audioOf(data)["cries"], definition);
  if (!cry) return fail(cry.error());
  return isProgram(*cry) ? chip_.newCry(data, species, *cry) : newFileSource(*cry);
}

Sound::Source Sound::playCry(const Ref<Table>& data, std::string_view species, std::optional<int> clip) {
  // The recorded clip goes first. If it yields nothing, the lines below synthesise the cry, and a
  // call without a clip number goes there directly.
  if (species == FOLLOWER && clip)
    if (Source source = playFollowerCry(data, *clip)) return source;
  Value definition = audioOf(data)["cries"][species];
  if (silent() || definition.isNone()) return nullptr;
  Source source = cached(cache_, "cry:" + std::string(species), [&] {
    auto made = newCrySource(data, species, definition);
    if (!made) services_.reportBad("cry", audioOf(data), "cries", species, made.error());
    return made.value_or(nullptr);
  });
  // The event goes out only if the restart succeeded, but the source is returned either way.
  if (restart(source, 1)) emitPlayed("cry", std::string(species), species);
  return source;
}

Sound::Source Sound::playFollowerCry(const Ref<Table>& data, int clip) {
  int clips = audioOf(data)["followerCries"].whole();
  if (silent() || clips < 1) return nullptr;
  // With 3 clips, 0 becomes 1 and 7 becomes 3. The check for fewer than one clip has to come
  // first, as std::clamp needs a lower bound that is not above the upper.
  clip = std::clamp(clip, 1, clips);
  Source source = cached(cache_, "followercry:" + std::to_string(clip), [&] {
    auto made = newFileSource(*base::format("assets/generated/audio/follower_cries/cry_%02d.wav", clip));
    // A missing clip is an error only with this variable set. Otherwise null is returned and
    // playCry falls back to synthesis.
    if (!made && services_.system.env("VASTREL_DEV") == "1")
      throw std::runtime_error(*base::format("follower cry %d failed to load: %s", clip, made.error()));
    return made.value_or(nullptr);
  });
  if (restart(source, 1)) emitPlayed("cry", "FOLLOWER_PCM_" + std::to_string(clip), FOLLOWER);
  return source;
}

Sound::Source Sound::playMoveCry(const Ref<Table>& data, std::string_view species, int tempo) {
  Source source = playCry(data, species);
  // Tempo 0x80 would give factor 1, 0 gives 2 and 255 about 0.67. This has to follow playCry,
  // which restarts the source at pitch 1.
  if (source && tempo != 0x80) source->setPitch(256.0 / (128 + std::clamp(tempo, 0, 255)) * rate_);
  return source;
}

Sound::Source Sound::playLongCry(const Ref<Table>& data, std::string_view species, int more) {
  constexpr int USUAL = 0x100;
  const Value cries = audioOf(data)["cries"];
  const auto usual = resolveCry(cries, cries[species]);
  // Recorded cries and those that do not resolve cannot be lengthened by a program, so they are
  // played as usual.
  if (more <= 0 || silent() || !usual || !isProgram(*usual)) return playCry(data, species);
  Source source = cached(cache_, "cry:" + std::string(species) + "@" + std::to_string(more), [&] {
    // The derived cry names the species as its base, so it keeps program and pitch and differs in
    // length alone. With a usual length of 0x100, `more` = 256 gives 512. `more` is part of the
    // key because each length is a separate rendering.
    return newCrySource(data, species, table({{"base", species}, {"length", (*usual)["length"].whole(USUAL) + more}})).value_or(nullptr);
  });
  if (restart(source, 1)) emitPlayed("cry", std::string(species), species);
  return source;
}

void Sound::playMove(const Ref<Table>& data, const Value& animation) {
  Value effects = audioOf(data)["sfx"];
  std::string name(animation["sound"].text());
  Value definition = effects[name];
  std::vector<int> channels;
  // Without an address the channel list stays empty, so the sound cuts nothing, is never refused
  // and leaves no holder behind.
  if (!definition["address"].isNone()) channels = chip_.effectChannels(data, definition);
  // No value means refused; an empty list means that the sound plays and cuts nothing.
  auto cut = takeChannels(definition, channels);
  if (!cut) return;

  SfxTone tone = toneOf(animation);
  Source source;
  if (isChip(definition)) {
    // Has to run after takeChannels, since it reads channels_ and must not count sounds that are
    // being cut.
    if (!tone.plain()) tone.plainFrames = plainFrames(effects, definition, channels);
    source = playPath(data, moveKey(name, tone), definition, tone);
  } else if (std::string variant = moveKey(name, tone); !tone.plain() && !effects[variant].isNone()) {
    source = playPath(data, variant, effects[variant]);
  } else {
    source = playPath(data, name, definition);
  }
  // The old sounds stop even if the new one could not be built. Sources are kept and reused, so a
  // repeated sound can be its own predecessor, and stopping it would silence the new play.
  for (const Source& old : *cut)
    if (old != source) old->stop();
  if (!source) return;
  emitPlayed("move", name);

  if (channels.empty()) return channels_.clear();  // unknown channels: nothing to compare the next sound with
  auto frames = chip_.effectFrames(data, definition, tone);
  for (int channel : channels) {
    auto own = frames.find(channel);
    // A channel without a known program length gets no frames, and Holder::left then counts by the
    // length of the whole source.
    channels_[channel] = {source, definition["address"].whole(), definition["engine"],
                          own == frames.end() ? std::nullopt : std::optional(own->second)};
  }
}

void Sound::prune() {
  // A channel is given up as soon as its own part of the program has run out, even while the
  // source still sounds on another.
  std::erase_if(channels_, [](const auto& entry) { return !entry.second.source->isPlaying() || entry.second.left() <= 0; });
}

// The sounds that this one cuts off; none: a more important one holds a channel, and this one is not played.
std::optional<std::vector<Sound::Source>> Sound::takeChannels(const Value& definition, const std::vector<int>& channels) {
  prune();
  std::vector<Source> cut;
  for (int channel : channels) {
    auto holder = channels_.find(channel);
    // Addresses rank sounds only within one engine, so a holder from another neither blocks this
    // sound nor is cut by it.
    if (holder == channels_.end() || !(holder->second.engine == definition["engine"])) continue;
    // The lower address wins, and an equal one cuts, so a sound can restart itself. Returning
    // before the erase leaves all holders as they were.
    if (definition["address"].whole() > holder->second.address) return {};
    cut.push_back(holder->second.source);
  }
  // A cut sound is stopped as a whole, so it also loses the channels that the new one does not
  // use.
  std::erase_if(channels_, [&](const auto& entry) { return contains(cut, entry.second.source); });
  return cut;
}

// The handheld bends a move's sound only while the numbers of all sounds on two of its channels, joined bit by bit, lie among the moves'
// own. Until then the sound stays as it is.
int Sound::plainFrames(const Value& effects, const Value& definition, const std::vector<int>& channels) const {
  auto id = soundId(definition["address"].whole()), first = soundId(effects["Peck"]["address"].whole()),
       last = soundId(effects["Trainer_Appeared"]["address"].whole());
  if (!id || !first || !last || channels.empty()) return 0;
  // The sound's own number counts only if it plays on channel 5 or 8, the two that are joined.
  int joined = contains(channels, 5) || contains(channels, 8) ? *id : 0;
  std::vector<std::pair<int, int>> others;  // frames left, id
  for (int channel : {5, 8}) {
    auto holder = channels_.find(channel);
    // On a channel that this sound takes, its own number replaces the holder's.
    if (contains(channels, channel) || holder == channels_.end() || !(holder->second.engine == definition["engine"])) continue;
    auto other = soundId(holder->second.address);
    int left = int(std::ceil(holder->second.left()));
    if (other && left > 0) others.emplace_back(left, *other);
  }
  std::sort(others.begin(), others.end());
  int plain = 0;
  // Drops the other sounds in the order in which they end, until the joined number is in range.
  // With moves from 64 to 110, own number 70 and another sound 41 with 12 frames left, 70 | 41 =
  // 111 is outside; 70 alone is inside, so the answer is 12. If no step fits, the longest
  // remaining time stays.
  for (size_t ended = 0; ended <= others.size(); ++ended) {
    int all = joined;
    for (size_t i = ended; i < others.size(); ++i) all |= others[i].second;
    if (*first <= all && all <= *last) break;
    if (ended < others.size()) plain = others[ended].first;
  }
  return plain;
}

bool Sound::moveSfxBusy() {
  prune();
  return std::any_of(std::begin(WAITED_CHANNELS), std::end(WAITED_CHANNELS), [&](int channel) { return channels_.contains(channel); });
}

int Sound::moveSfxWaitFrames() {
  prune();
  int longest = 0;
  for (int channel : WAITED_CHANNELS) {
    auto holder = channels_.find(channel);
    if (holder == channels_.end()) continue;
    const Holder& held = holder->second;
    // A source's own pitch shortens the wait, while the general rate cancels out: 30 frames left
    // at pitch 2 take 15 at rate 1, but 30 at rate 2. Two frames are added where the length is
    // only known from the source.
    longest = std::max(longest, int(std::ceil(held.left() / held.source->pitch() * rate_)) + (held.frames ? 0 : 2));
  }
  return longest;
}

bool Sound::prewarmCry(const Ref<Table>& data, std::string_view species) {
  Value audio = audioOf(data), definition = audio["cries"][species];
  if (silent()) return false;
  if (cache_.contains("cry:" + std::string(species))) return true;
  // The follower's cry comes from clips where the edition has them, and those are not rendered
  // ahead here.
  if (definition.isNone() || (species == FOLLOWER && !audio["followerCries"].isNone())) return false;
  auto cry = resolveCry(audio["cries"], definition);
  return cry && chip_.prewarmCry(data, *cry);
}

bool Sound::prewarmMove(const Ref<Table>& data, const Value& animation) {
  std::string name(animation["sound"].text());
  Value definition = audioOf(data)["sfx"][name];
  if (silent() || !isChip(definition)) return false;
  SfxTone tone = toneOf(animation);
  // The tone has no plain frames yet, since these depend on what sounds at the moment of play. If
  // playMove then finds some, its key differs from this one.
  return cache_.contains(moveKey(name, tone)) || chip_.prewarmSfx(data, definition, tone);
}

}  // namespace sound
