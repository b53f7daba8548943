// Songs, effects and cries that mods put in place of the edition's own. They are found in the dataset's `audio` under the names of the
// cartridge's constants; a chip program goes to the synthesiser of the older handhelds, everything else is a sound file.
#pragma once

#include <set>

#include "sound/chip_audio.hpp"

namespace gen3 {

struct AudioNames {  // finds names of the edition's constants; empty: there is none
  std::function<std::optional<int>(std::string_view name)> song = [](std::string_view) { return std::optional<int>(); };
  std::function<std::string(int id)> songName = [](int) { return std::string(); };
  std::function<std::string(int species)> speciesName = [](int) { return std::string(); };
};

class ModAudio {
 public:
  using Source = Ref<host::Source>;

  ModAudio(const sound::Services& services, sound::ChipAudio& chip, Ref<Table> data, AudioNames names)
      : services_(services), chip_(chip), data_(std::move(data)), names_(std::move(names)) {}
  ~ModAudio() { stopSong(); }

  std::string songKey(const Value& id) const;  // empty: no mod replaces it
  const std::string& playing() const { return songKey_; }
  bool playSong(const std::string& key);  // false: it cannot be played, and no longer counts as replaced
  void stopSong();
  void setPaused(bool paused);
  void setFade(double fade);  // 0…1

  bool playSe(const Value& id);
  struct Cry {
    Source source;  // null: the mod wants silence
  };
  std::optional<Cry> playCry(const Value& species);  // none: no mod has one

  void update();
  void applyOptions(const Value& options);

 private:
  std::string nameOf(const Value& id, const std::function<std::string(int)>& name) const;
  Value definition(const char* kind, const std::string& key) const;
  Result<Source> open(const Value& path) const;
  void reportFailure(const char* kind, const std::string& key, const std::string& error);
  void applyVolume();
  Source current() const { return chipSong_ ? chip_.currentSource() : song_; }

  sound::Services services_;
  sound::ChipAudio& chip_;
  Ref<Table> data_;
  AudioNames names_;
  std::string songKey_;
  Source song_, body_;            // `body_`: the part that repeats after `song_`
  std::vector<Source> sounding_;  // effects
  bool chipSong_ = false, paused_ = false;
  double music_ = 1, effects_ = 1, fade_ = 1;
  std::set<std::string> failed_;
};

}  // namespace gen3
