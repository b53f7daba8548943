// `Music`: which song plays, and how it changes to the next. Songs of generations 1 and 2 are named by label; they are programs of the
// cartridge, of a mod, or sound files. Every count of ticks counts calls of `update`, whatever the game speed.
#pragma once

#include <set>

#include "sound/audio_mix.hpp"
#include "sound/chip_audio.hpp"

namespace sound {

// Why and how a song is asked for.
struct SongContext {
  std::string reason = "direct";
  Value mapId = {}, kind = {}, trainerId = {};  // for mods
  std::optional<int> fade = {};                 // fade control: the current song fades out first
  std::optional<int> tempo = {};                // instead of the song's own
  std::string start = {};                       // "rival": from the middle
  bool selected = false;                        // mods have chosen already
};

class Music {
 public:
  static constexpr int MAP_FADE = 10;           // fade control from the title's song to the map's
  static constexpr int ONE_SHOT_CEILING = 600;  // ticks that a jingle may take at most

  Music(const Services& services, ChipAudio& chip, AudioMix& mix);

  void play(const Ref<Table>& data, std::string_view label, bool loop = true, SongContext context = {});
  void stop();
  void reload();  // also tries broken songs again
  void fadeOut(std::optional<int> control = {});
  void fadeIn(std::optional<int> control = {}, std::optional<int> level = {});
  // The label of the song for a scene's role; empty: none.
  std::string special(const Ref<Table>& data, std::string_view role) const;

  void playMap(const Ref<Table>& data, const Value& mapId, bool onBike = false, bool surfing = false, std::optional<int> fade = {},
               std::string_view label = {});
  void setSurfing(const Ref<Table>& data, bool surfing);
  void restoreMap(const Ref<Table>& data, std::string_view reason = "map");
  void playBattle(const Ref<Table>& data, std::string_view kind, const Value& trainerId = {}, std::string_view label = {});
  bool playVictory(const Ref<Table>& data, std::string_view kind, const Value& trainerId = {});  // false: the battle's song goes on
  bool playOnce(const Ref<Table>& data, std::string_view label);                                 // then the map's song returns
  bool oneShotPlaying() const { return restoreLeft_ > 0; }

  const std::string& current() const { return current_; }  // empty: none
  const std::string& mapSong() const { return mapSong_; }
  void setMapSong(std::string_view label) { mapSong_ = label; }  // the song that the next restore plays
  struct FadeLevel {
    int level;
    std::string pending;  // the song that follows
    std::optional<double> volume;
  };
  std::optional<FadeLevel> fadeLevel() const;

  void setVolumeLevel(std::optional<double> level = {});  // 0–7
  AudioMix& mix() { return mix_; }
  void setAudioMode(std::string_view mode = "both");  // "both" "game_only" "external_only"
  const std::string& audioMode() const { return mode_; }
  void setFilterLevel(int level = 0);  // 0–3
  void setPitch(double pitch = 1);     // for the current song
  void applyOptions(const Value& options);

  void update(const Ref<Table>& data);                   // one audio tick
  void duckForFanfare(const Ref<host::Source>& source);  // the song pauses until this has ended
  void onDeviceReset();

  // What a game adds to the context of `music.volume`: `x`, `y`, `mapId`, `tod`.
  std::function<void(Table& context)> place;

 private:
  struct Song {  // the request that started a song
    Ref<Table> data;
    std::string label;
    bool loop = true;
    SongContext context;
  };
  struct Fade {
    int control, counter = 0;  // ticks between two steps, less one
    int level = 7;
    double from = 0;  // volume at level 7
    std::optional<Song> pending = {};
    bool gen2 = false, fadeIn = false;
  };
  struct Sources {
    Ref<host::Source> source, loop;
    bool chip = false;
  };

  void perform(Song song) { play(song.data, song.label, song.loop, std::move(song.context)); }
  std::string select(const std::string& label, const SongContext& context);
  Result<Sources> startSong(const Ref<Table>& data, const Value& definition, const std::string& label, bool loop,
                            const SongContext& context);
  std::string effective(const Ref<Table>& data, const std::string& label) const;
  double fullVolume() const { return 0.7 * scale_; }
  void applyVolume();
  void applyFilter();
  void fadeOut(std::optional<int> control, std::optional<Song> pending);
  void setFadeLevel(int level);
  void stepFade();
  void finishFade();
  bool fanfareActive();
  void rebind();
  void awaitEnd();
  void stepOneShot(const Ref<Table>& data);

  Services services_;
  ChipAudio& chip_;
  AudioMix& mix_;
  core::Caches::Entry cache_;

  std::string current_;
  Song song_;  // the request that started `current_`
  Sources playing_;
  std::string mapSong_;
  bool onBike_ = false, surfing_ = false;
  int restoreLeft_ = 0;  // ticks until the map's song returns at the latest; 0: no jingle plays
  int jingleLeft_ = 0;   // ticks left of a jingle that the synthesiser plays
  Ref<host::Source> fanfare_;
  bool resume_ = false;  // the song goes on after the fanfare
  std::optional<Fade> fade_;
  int fadeCount_ = 0;  // generation 2 has one countdown for all fades
  std::set<std::string> failed_;

  double level_ = 7, scale_ = 1;
  std::string mode_ = "both";
  int filter_ = 0;
};

}  // namespace sound
