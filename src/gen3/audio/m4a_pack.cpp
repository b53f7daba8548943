/*
 * Loads a sound pack from two tables and one binary file, and turns its loosely typed rows into
 * samples, songs and lookup maps. The samples are read before the songs, because `SongReader`
 * points each sampled voice at an entry of the pack's sample map. An unreadable table makes the
 * load fail, while faults inside it cost only the sample, voice or row concerned. Numbers from the
 * songs are brought into range here, so players can rely on the limits.
 */
#include "gen3/audio/m4a_pack.hpp"

#include <charconv>
#include <set>

#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "base/table.hpp"
#include "sound/waveforms.hpp"

namespace gen3::m4a {
namespace {

constexpr size_t TRACKS_MAX = 16, ROWS_MAX = 65536;

struct RowName {
  std::string_view name;
  Row::Kind kind;
  double low, high;
};
// The lower bound is also the value for a row that gives none: a tempo without a number becomes
// 20.
constexpr RowName ROW_NAMES[] = {
    {"tempo", Row::Kind::Tempo, 20, 500},   {"voice", Row::Kind::Voice, 1, 65536}, {"volume", Row::Kind::Volume, 0, 127},
    {"pan", Row::Kind::Pan, -64, 63},       {"bend", Row::Kind::Bend, -48, 48},    {"note", Row::Kind::Note, 0, 127},
    {"loop", Row::Kind::Loop, 1, ROWS_MAX}, {"end", Row::Kind::End, 0, 0},
};

Result<Ref<Table>> readTable(const ReadFile& read, const std::string& path) {
  auto bytes = read(path);
  if (!bytes) return fail("no " + path);
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  limits.rootName = "data";
  auto table = SaveSerializer::decode(*bytes, limits);
  if (!table) return fail("bad " + path + ": " + table.error());
  return table;
}

// Text counts only if it is a number to its last character: "12" gives 12, while "12a" and an
// empty key give nothing.
std::optional<int> numberOf(const Value& key) {
  if (key.isNumber()) return key.whole();
  std::string_view text = key.text();
  int number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}

// A value that is not a table yields no calls, and keys that are not numbers are passed over.
template <class F>
void eachNumbered(const Value& rows, F take) {
  if (!rows.isTable()) return;
  for (const auto& [key, value] : *rows.table())
    if (auto number = numberOf(key)) take(*number, value);
}

int limited(const Value& value, int otherwise, int low, int high) { return std::clamp(value.whole(otherwise), low, high); }

// Serves one song, because `complained_` limits the warnings to one per reader. The samples must
// outlive the songs it returns, since their voices hold pointers into that map.
class SongReader {
 public:
  SongReader(int id, const std::map<int, Sample>& samples, const std::set<int>& lost) : id_(id), samples_(samples), lost_(lost) {}

  Song read(const Value& data) {
    Song song;
    song.kind = data["kind"].text("song");
    song.player = limited(data["player"], song.kind == "fanfare" ? 2 : 1, 1, 3);
    song.duration = std::max(0.0, data["duration"].number());
    song.loop = !data["loop"].is(false);
    song.reverb = limited(data["reverb"], 0, 0, 127);
    // Left empty when absent, so that a song without a length differs from one with a length of 0.
    if (data["fanfareFrames"].isNumber()) song.fanfareFrames = limited(data["fanfareFrames"], 0, 0, 36000);
    // Voices come before tracks, whose rows are checked against the number of voices. The tables
    // count from 1.
    if (const Table* voices = data["voices"].table())
      for (size_t i = 1; i <= std::min(voices->length(), size_t(256)); ++i) song.voices.push_back(voice(voices->get(double(i))));
    const Table* tracks = data["tracks"].table();
    if (!tracks || tracks->length() == 0) complain("no tracks", {});
    for (size_t i = 1; tracks && i <= std::min(tracks->length(), TRACKS_MAX); ++i)
      song.tracks.push_back(track(tracks->get(double(i)), song.voices.size()));
    // The first loop row in track order is the one that counts. If the second and the fourth track
    // have one, `loopTrack` is 1 and the other is ignored.
    for (size_t t = 0; t < song.tracks.size() && song.loopTrack < 0; ++t)
      for (const Row& row : song.tracks[t])
        if (row.kind == Row::Kind::Loop) {
          song.loopTrack = int(t);
          song.loopRow = size_t(row.value);
          break;
        }
    return song;
  }

 private:
  void complain(std::string_view what, const Value& which) {
    if (!std::exchange(complained_, true)) Logger::warn("[game3.audio] song %d: %s %s", id_, what, toText(which));
  }

  Voice voice(const Value& data) {
    using Type = Voice::Type;
    Voice voice;
    std::string_view type = data["type"].text();
    if (type == "sample") {
      auto at = samples_.find(data["sample"].whole(-1));
      // The voice goes back with its default type, and so keeps its place in the list that the
      // rows refer to by number.
      if (at == samples_.end() && lost_.contains(data["sample"].whole(-1))) return voice;  // this sample was reported already
      if (at == samples_.end()) {
        complain("unknown sample", data["sample"]);
        return voice;
      }
      voice.type = Type::Sample;
      voice.sample = &at->second;
      voice.attack = limited(data["attack"], 255, 0, 255);
      voice.decay = limited(data["decay"], 0, 0, 255);
      voice.sustain = limited(data["sustain"], 255, 0, 255);
      voice.release = limited(data["release"], 0, 0, 255);
    } else if (type == "square") {
      voice.type = Type::Square;
      const auto& pattern = sound::WAVE_PATTERN_TABLES[size_t(limited(data["duty"], 2, 0, 3))];
      // The pattern has 8 steps; repeating each 4 times fills the 32 places.
      for (size_t i = 0; i < 32; ++i) voice.shape[i] = pattern[i / 4];
    } else if (type == "wave") {
      voice.type = Type::Wave;
      // Values from 0 to 15 become 0 to 1.
      for (int i = 0; i < 32; ++i) voice.shape[size_t(i)] = limited(data["wave"][i + 1], 0, 0, 15) / 15.0;
    } else if (type == "noise") {
      voice.type = Type::Noise;
      voice.narrow = data["short"].truthy();
    } else {
      complain("unknown voice", data["type"]);
    }
    double middle = 0;  // the wave is centred on zero, so that a note does not push the whole mix aside
    // A shape that is 1 in half its places and 0 in the others has a middle of 0.5 and ends up at
    // 0.5 and -0.5.
    for (double value : voice.shape) middle += value / 32;
    for (double& value : voice.shape) value -= middle;
    return voice;
  }

  std::vector<Row> track(const Value& data, size_t voices) {
    std::vector<Row> rows;
    const Table* list = data.table();
    size_t count = list ? std::min(list->length(), ROWS_MAX) : 0;
    // Faulty rows are added too, because a loop names its target by position and a gap would shift
    // it.
    for (size_t i = 1; i <= count; ++i) rows.push_back(row(list->get(double(i)), voices, count));
    return rows;
  }

  Row row(const Value& data, size_t voices, size_t rows) {
    Row row{limited(data[1], 0, 0, 1 << 20)};  // an unreadable row keeps its time
    auto name = std::ranges::find(ROW_NAMES, data[2].text(), &RowName::name);
    if (name == std::end(ROW_NAMES)) {
      complain("unknown row", data[2]);
      return row;
    }
    // A tempo of 900 becomes 500, and one of 120.4 becomes 120. Bends keep their fraction, and
    // infinities and NaN fall back to the lower bound.
    double value = data[3].number(name->low);
    row.value = std::isfinite(value) ? std::clamp(value, name->low, name->high) : name->low;
    if (name->kind != Row::Kind::Bend) row.value = std::round(row.value);
    // These two values are numbers counted from 1 and are turned into indices: voice 3 becomes 2.
    // One beyond the end is rejected, so in a song without voices even voice 1 is.
    if (name->kind == Row::Kind::Voice || name->kind == Row::Kind::Loop) {
      if (row.value > double(name->kind == Row::Kind::Voice ? voices : rows)) {
        complain("nothing at", data[3]);
        return row;
      }
      --row.value;
    }
    // Set after the checks, so a row rejected above keeps the default kind.
    row.kind = name->kind;
    row.velocity = limited(data[4], 127, 0, 127);
    row.ticks = limited(data[5], 1, 1, 1 << 20);
    return row;
  }

  int id_;
  const std::map<int, Sample>& samples_;
  const std::set<int>& lost_;
  bool complained_ = false;
};

}  // namespace

// Goes from species to cry id, to sample id, to sample; a gap at any step gives null. The pointer
// belongs to the pack and is valid as long as the pack is.
const Sample* Pack::cry(int species) const {
  auto id = index.cryIds.find(species);
  if (id == index.cryIds.end()) return nullptr;
  auto cry = index.cries.find(id->second);
  if (cry == index.cries.end()) return nullptr;
  auto sample = samples.find(cry->second);
  return sample == samples.end() ? nullptr : &sample->second;
}

Result<std::shared_ptr<const Pack>> loadPack(const ReadFile& read, const std::string& root) {
  auto index = readTable(read, root + "/index.tdat");
  if (!index) return fail(index.error());
  auto songs = readTable(read, root + "/songs.tdat");
  if (!songs) return fail(songs.error());

  auto pack = std::make_shared<Pack>();
  pack->root = root;
  // A missing file counts as empty: every sample then fails the check below, but the pack still
  // loads.
  pack->samplesBin = read(root + "/samples.bin").value_or("");
  const Value data = *index;
  std::set<int> lost;
  eachNumbered(data["samples"], [&](int id, const Value& row) {
    double offset = row["offset"].number(-1), length = row["length"].number(-1), loop = row["loop"].number(0),
           all = double(pack->samplesBin.size());
    // Written as a negated whole, so that NaN is refused as well. In a file of 1000 bytes, offset
    // 900 with length 100 just fits and length 101 does not. The loop has to start before the end
    // of the sample.
    if (!(offset >= 0 && length >= 1 && offset + length <= all && loop >= 0 && loop < length)) {
      lost.insert(id);
      return;
    }
    Sample sample{row["freq"].number(), size_t(offset), size_t(length), {}};
    // Zero is a valid loop start, so a sample without a loop is told apart by the missing number.
    if (row["loop"].isNumber()) sample.loop = size_t(loop);
    pack->samples.emplace(id, sample);
  });
  if (!lost.empty()) Logger::warn("[game3.audio] %d samples leave samples.bin and stay silent", lost.size());
  eachNumbered(data["fanfares"],
               [&](int id, const Value& row) { pack->index.fanfares.emplace(id, limited(row["frames"], 160, 0, 36000)); });
  eachNumbered(data["cryIds"], [&](int species, const Value& cry) { pack->index.cryIds.emplace(species, cry.whole()); });
  eachNumbered(data["cries"], [&](int cry, const Value& row) { pack->index.cries.emplace(cry, row["sampleId"].whole()); });
  // These keys stay text, since map songs are looked up by map id; entries whose song is not a
  // number are left out.
  for (auto [name, into] : {std::pair("roles", &pack->index.roles), {"mapSongs", &pack->index.mapSongs}})
    if (const Table* rows = data[name].table())
      for (const auto& [key, song] : *rows)
        if (song.isNumber()) into->emplace(toText(key), song.whole());
  eachNumbered(*songs, [&](int id, const Value& song) { pack->songs.emplace(id, SongReader(id, pack->samples, lost).read(song)); });
  return pack;
}

}  // namespace gen3::m4a
