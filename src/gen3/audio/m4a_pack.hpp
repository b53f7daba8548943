// `Pack`: the sounds of an edition as they lie in its cache, read once into plain structs. Nothing changes in a loaded pack, so the music
// worker shares it. Damaged parts are left out here and named in the log, once a song; the players rely on the rest.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/result.hpp"

namespace gen3::m4a {

using ReadFile = std::function<Result<std::string>(const std::string& path)>;

struct Sample {  // signed bytes in `samplesBin`
  double freq = 0;
  size_t offset = 0, length = 0;
  std::optional<size_t> loop;  // the sample goes on from there; none: it ends
};

struct Voice {
  enum class Type : uint8_t { Silent, Sample, Square, Wave, Noise };
  Type type = Type::Silent;
  const Sample* sample = nullptr;
  int attack = 255, decay = 0, sustain = 255, release = 0;
  std::array<double, 32> shape{};  // one period of a square or wave
  bool narrow = false;             // only for noise
};

struct Row {
  enum class Kind : uint8_t { Nothing, Tempo, Voice, Volume, Pan, Bend, Note, Loop, End };
  int wait = 0;  // ticks since the row before
  Kind kind = Kind::Nothing;
  double value = 0;  // for a note its key; rows and voices count from 0
  int velocity = 0, ticks = 0;
};

struct Song {
  std::string kind = "song";  // "fanfare", "se"
  int player = 1;
  double duration = 0;
  bool loop = true;
  std::optional<int> fanfareFrames;
  double reverb = 0;  // 0…127, as the handheld counts
  std::vector<Voice> voices;
  std::vector<std::vector<Row>> tracks;
  int loopTrack = -1;  // the first one that jumps back; it decides where a bake is cut
  size_t loopRow = 0;  // … and where it jumps to
  bool hasGoto() const { return loopTrack >= 0; }
};

struct Index {
  std::map<int, int> fanfares;  // song → frames
  std::map<std::string, int, std::less<>> roles, mapSongs;
  std::map<int, int> cryIds, cries;  // species → cry → sample
};

struct Pack {
  std::string root;
  Index index;
  std::map<int, Sample> samples;
  std::string samplesBin;
  std::map<int, Song> songs;

  const Song* song(int id) const {
    auto at = songs.find(id);
    return at == songs.end() ? nullptr : &at->second;
  }
  const Sample* cry(int species) const;  // null when any link to it is missing
};

// "no <path>" or "bad <path>: <reason>" when it cannot be had.
Result<std::shared_ptr<const Pack>> loadPack(const ReadFile& read, const std::string& root);

}  // namespace gen3::m4a
