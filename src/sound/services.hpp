// `Services`: what the sound players need of the program. The shell lends it for the life of the process.
#pragma once

#include <functional>
#include <string>

#include "base/table.hpp"
#include "core/caches.hpp"
#include "core/game_version.hpp"
#include "events/runtime.hpp"
#include "host/audio.hpp"
#include "host/clock.hpp"
#include "host/system.hpp"
#include "sound/chip_synth.hpp"

namespace sound {

struct Services {
  host::Audio* audio;  // null: nothing sounds, and every function answers accordingly
  host::Clock& clock;
  host::System& system;
  events::Runtime& runtime;
  core::Caches& caches;
  const core::GameVersion& versions;
  ChipSynth::ReadFile readFile;  // the music worker calls it too
  // The tier that the stored option "performance" stands for on this machine.
  std::function<std::string(std::string_view stored)> performance = [](std::string_view) { return "high"; };
  std::function<void(double seconds)> stalled = [](double) {};  // called when one sound held up the main thread for so long

  // A file of the active edition, or of a mod.
  Result<std::string> read(const std::string& path) const { return readFile(versions.active().cachePrefix(), path); }

  // Reports a broken sound to the log and to the mod that brought it, once: callers remember that `key` failed. `table` is where it stands
  // in the audio data.
  void reportBad(std::string_view kind, const Value& audio, std::string_view table, std::string_view key, std::string_view error) const;
};

inline Value audioOf(const Ref<Table>& data) { return data ? data->get("audio") : NONE; }
inline bool isChip(const Value& definition) { return !definition["chip"].isNone() || !definition["address"].isNone(); }

}  // namespace sound
