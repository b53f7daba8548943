/*
 * Finds or builds the cry of a stored creature and plays it, one at a time. `play` tries the
 * creature's own edition first and then the others from the newest down, until a source starts.
 * `source` caches finished sources, `make` chooses between samples of generation 3 and the sound
 * chip of the older ones, and `pack` keeps the sound data of the editions used last to be loaded.
 * `reset` drops both caches.
 */
#include "box/cry.hpp"

#include <algorithm>

#include "base/guard.hpp"
#include "base/save_serializer.hpp"
#include "gen3/audio/m4a_mix.hpp"
#include "gen3/audio/m4a_pack.hpp"
#include "gen3/audio/m4a_sample.hpp"
#include "gen3/session/profile.hpp"
#include "sound/chip_audio.hpp"

namespace box {

namespace m4a = gen3::m4a;
static constexpr std::string_view FOLLOWER = "FOLLOWER", FOLLOWERS_EDITION = "vessik";

Cry::Cry(const Needs& needs) : needs_(needs) {}
Cry::~Cry() = default;

void Cry::stop() {
  if (playing_) playing_->stop();
  playing_ = nullptr;
}

void Cry::reset() {
  stop();
  sources_.clear();
  packs_.clear();
}

// Resets when suspending and when resuming, so the next cry builds its source anew.
void Cry::setSuspended(bool suspended) {
  suspended_ = suspended;
  reset();
}

// --- reading cries from a cache

static Ref<Table> chipPack(const Catalog::Read& read, const std::string& edition) {
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  const auto text = read(edition + "/data/generated/audio.tdat");
  const auto audio = text ? SaveSerializer::decode(*text, limits) : fail("");
  // The decoded table only names its program file. The bytes are read separately and put into the
  // table, and without them there is no pack.
  const auto programs = audio ? read(edition + "/" + std::string((*audio)->get("programFile").text())) : std::nullopt;
  if (!programs) return nullptr;
  (*audio)->set("programBytes", *programs);
  // `make` reads the data back under this same key, "audio".
  return table({{"audio", *audio}});
}

// Skips the songs: loading them would take longer than all the cries.
static std::shared_ptr<const m4a::Pack> sampledPack(const Catalog::Read& read, const std::string& edition) {
  auto file = [&](const std::string& path) -> Result<std::string> {
    // The loader still asks for the song file, so it gets an empty table instead of an error.
    if (path.ends_with("/songs.tdat")) return "return {}\n";
    auto bytes = read(edition + "/" + path);
    return bytes ? Result<std::string>(std::move(*bytes)) : fail("missing");
  };
  auto pack = m4a::loadPack(file, "data/generated/gba/audio");
  return pack && !(*pack)->samplesBin.empty() ? *pack : nullptr;
}

// Needs the id of a known edition. The reference lasts only until the pack is pushed out, so
// callers copy the pointer they need at once.
auto Cry::pack(std::string_view edition) -> const Pack& {
  for (const auto& [known, pack] : packs_)
    if (known == edition) return pack;
  const std::string id(edition);
  Pack made;
  (void)guard([&] {
    // If loading fails, the empty pack is stored all the same, and the edition is not read again
    // while it stays in the queue.
    if (core::GameVersion::find(edition)->generation == 3)
      made.sampled = sampledPack(needs_.read, id);
    else
      made.chip = chipPack(needs_.read, id);
  });
  // The pack loaded first goes first, however recently it was used.
  if (packs_.size() == MAX_PACKS) packs_.pop_front();
  return packs_.emplace_back(id, std::move(made)).second;
}

// --- making a source

Ref<host::Source> Cry::sampled(const core::Edition& edition, const Value& species) {
  // This copy of the pointer keeps the pack alive as long as `sample` is in use.
  const auto pack = this->pack(edition.id).sampled;
  const m4a::Sample* sample = pack ? pack->cry(species.whole()) : nullptr;
  const auto pcm = sample ? m4a::loadPcm(pack->samplesBin, *sample) : std::nullopt;
  if (!pcm) return nullptr;
  const m4a::CryParams params = m4a::cryParams(0, gen3::Profile::of(edition.id).audio.cryDefaultVolume);
  auto cry = m4a::renderCry(*pcm, m4a::waveRate(sample->freq), params, {});
  return cry ? needs_.audio->newSource(std::make_shared<const host::SoundData>(std::move(cry->data))) : nullptr;
}

// One edition has a recorded voice for the creature that follows the player.
Ref<host::Source> Cry::follower(const core::Edition& edition) {
  const auto clip = needs_.read(std::string(edition.id) + "/assets/generated/audio/follower_cries/cry_01.wav");
  auto voice = clip ? host::SoundData::decode(*clip) : fail("");
  if (!voice) return nullptr;
  if (voice->channels == 1) {
    std::vector<int16_t> both;
    // Each mono sample is written twice, for left and right: 5, 9 becomes 5, 5, 9, 9.
    for (int16_t sample : voice->samples) both.insert(both.end(), {sample, sample});
    voice->samples = std::move(both);
    voice->channels = 2;
  }
  return needs_.audio->newSource(std::make_shared<const host::SoundData>(std::move(*voice)));
}

Ref<host::Source> Cry::make(const core::Edition& edition, const Value& species) {
  if (edition.generation == 3) return sampled(edition, species);
  const Ref<Table> chip = pack(edition.id).chip;
  if (!chip) return nullptr;
  // Without a readable recording the follower falls through to its ordinary chip cry.
  if (species == FOLLOWER && !chip->get("audio")["followerCries"].isNone())
    if (Ref<host::Source> voiced = follower(edition)) return voiced;
  return needs_.chip.newCry(chip, species.text()).value_or(nullptr);
}

Ref<host::Source> Cry::source(const core::Edition& edition, const Value& species) {
  const std::string key = std::string(edition.id) + ":" + toText(species);
  if (auto known = sources_.find(key); known != sources_.end()) return known->second;
  Ref<host::Source> made;
  (void)guard([&] { made = make(edition, species); });
  // Unlike an empty pack, a failure is not remembered here, so the next call tries again.
  if (!made) return nullptr;
  // `play` has already stopped the previous cry, so the whole cache can be dropped.
  if (sources_.size() == MAX_SOURCES) sources_.clear();
  return sources_[key] = made;
}

// --- playing

static double level(const Table& options, const char* key) { return std::clamp(options.get(key).number(7), 0.0, 7.0) / 7; }

// Stops the previous cry first, even when the new one is then refused, as for an egg or at volume
// 0.
std::string Cry::play(const Value& entry) {
  stop();
  const Value dez = entry["dez"], display = entry["display"];
  if (suspended_ || !needs_.audio || needs_.chip.isSuspended() || !dez.isTable()) return {};
  if (dez["isEgg"].truthy() || display["egg"].truthy()) return {};
  const Ref<Table> options = needs_.options();
  // Options run from 0 to 7, and a missing one counts as 7, full volume. Values outside are
  // clamped: 3 gives about 0.43, and 9 gives 1.
  const double loud = level(*options, "boxCryVol");
  if (loud == 0) return {};

  // The first place is kept for the creature's own edition even if it is unknown and therefore
  // null. The loop skips null, and `order[0]` keeps its meaning.
  std::vector<const core::Edition*> order{core::GameVersion::find(entry["version"].text())};
  const auto editions = core::GameVersion::editions();
  for (size_t i = editions.size(); i-- > 0;)
    if (&editions[i] != order[0]) order.push_back(&editions[i]);
  for (const core::Edition* edition : order) {
    if (!edition) continue;
    const CatalogData& data = needs_.catalog.get(edition->id);
    // The stored species number is valid only in its own edition; the others are asked by national
    // number.
    const Value species = edition == order[0] ? dez["species"] : data.speciesOf(display["national"].whole());
    const Ref<host::Source> voice = data.ready && !species.isNone() ? source(*edition, species) : nullptr;
    if (!voice) continue;
    const bool real = edition->id == FOLLOWERS_EDITION && species == FOLLOWER;
    // For the recorded follower both settings multiply: 5 and 3 give 5/7 * 3/7, about 0.31.
    voice->setVolume(loud * (real ? level(*options, "followerVol") : 1));
    voice->stop();  // restarts a cached source
    // A source that does not start is passed over, and the next edition gets its turn.
    if (!voice->play()) continue;
    playing_ = voice;
    return std::string(edition->id);
  }
  return {};
}

}  // namespace box
