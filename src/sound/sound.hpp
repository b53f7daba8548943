// `Sound`: effects, cries and the sounds of moves in generations 1 and 2, by name. Decides whether a sound is heard at all,
// what it does to the music, and how long callers wait for it. Every sound is built once and kept.
#pragma once

#include "sound/music.hpp"

namespace sound {

class Sound {
 public:
  using Source = Ref<host::Source>;  // null: nothing sounds

  Sound(const Services& services, ChipAudio& chip, Music& music);

  // In generation 2 a sound with a lower number in the cartridge's list cuts one with a higher, and is not cut by it.
  Source play(const Ref<Table>& data, std::string_view name);
  Source playStereo(const Ref<Table>& data, std::string_view name);  // neither cuts others nor is cut
  Source playPress(const Ref<Table>& data);                          // the sound of a button press in text boxes and menus
  void dropPressSfx();                                               // ends the sound under that rule if it is one of those
  void sfxChannelsOff();                                             // ends it whatever it is
  void waitSfxDone() { sfxChannelsOff(); }
  bool sfxBusy();
  double sfxRemaining();  // seconds
  Source playKivfluteInBattle(const Ref<Table>& data);
  bool ducksMusic(const Ref<Table>& data, std::string_view name) {
    std::string found = resolve(data, name);
    return ducks(data, found, audioOf(data)["sfx"][found]);
  }
  std::string resolve(const Ref<Table>& data, std::string_view name) const;

  bool isPlaying(std::string_view name) const;
  int waitFrames(const Source& source, int fallback = 180) const;  // 1/60 s until it has surely ended
  int waitFramesFor(std::string_view name, int fallback = 180) const;
  void stop(std::string_view name);
  void stop();  // everything
  void startLoop(const Ref<Table>& data, std::string_view name);
  void stopLoop(std::string_view name);
  bool isLooping(std::string_view name) const { return looping_.contains(name); }

  static constexpr int FIRST_CLIP = 1;
  // The cry of a species. That of the follower is a recorded clip where the edition has them; without a clip number it is synthesised like
  // any other.
  Source playCry(const Ref<Table>& data, std::string_view species, std::optional<int> clip = FIRST_CLIP);
  Source playFollowerCry(const Ref<Table>& data, int clip = FIRST_CLIP);
  Source playMoveCry(const Ref<Table>& data, std::string_view species, int tempo = 0x80);
  Source playLongCry(const Ref<Table>& data, std::string_view species, int more);  // slower, no lower; 256: twice as long
  // `animation`: {`sound`, `pitch`, `tempo`}. Moves share four channels; the more important sound takes or keeps them.
  void playMove(const Ref<Table>& data, const Value& animation);
  bool moveSfxBusy();
  int moveSfxWaitFrames();

  // Render ahead of time what a play would need; false: it will be rendered then.
  bool prewarmSfx(const Ref<Table>& data, std::string_view name);
  bool prewarmCry(const Ref<Table>& data, std::string_view species);
  bool prewarmMove(const Ref<Table>& data, const Value& animation);

  void setRate(double rate);  // pitch of everything, up to 4; 1 for what is not a rate
  double rate() const { return rate_; }
  void setVolumeLevel(double level = 7);          // 0–7
  void setFollowerVolumeLevel(double level = 7);  // 0–7
  void applyOptions(const Value& options);
  void invalidate(std::optional<std::string_view> name = {});  // the sound with its variants; none: everything
  void onDeviceReset();

  std::map<std::string, std::string, std::less<>> aliases{{"Press_AB", "Sfx_ReadText2"}};  // for editions that lack the name

 private:
  using Cache = std::map<std::string, Source, std::less<>>;  // null: cannot be built
  struct Gated {
    Source source;
    int id;
    bool press = false;
  };
  struct Holder {  // the sound that holds a channel shared by moves
    Source source;
    int address;
    Value engine;
    std::optional<double> frames;  // 1/60 s that its program lasts on this channel
    double left() const { return frames.value_or(source->duration() * 60) - source->tell() * 60; }
  };

  bool silent() const { return !services_.audio || chip_.isSuspended(); }
  Source find(std::string_view name) const;
  Source playPath(const Ref<Table>& data, const std::string& key, const Value& definition, const SfxTone& tone = {});
  Source cached(Cache& cache, const std::string& key, FunctionRef<Source()> build);
  Source restart(const Source& source, double pitch);
  Source newSfxSource(const Ref<Table>& data, const std::string& key, const Value& definition, const SfxTone& tone);
  Result<Source> newFileSource(const Value& definition);
  Result<Source> newCrySource(const Ref<Table>& data, std::string_view species, const Value& definition);
  Source startSfx(const Ref<Table>& data, const std::string& name, const Value& definition);
  bool ducks(const Ref<Table>& data, std::string_view name, const Value& definition);
  void emitPlayed(std::string_view kind, const std::string& name, const Value& species = {});
  double volumeFor(std::string_view key) const;
  void setScale(double& scale, double level);

  void prune();
  std::optional<std::vector<Source>> takeChannels(const Value& definition, const std::vector<int>& channels);
  int plainFrames(const Value& effects, const Value& definition, const std::vector<int>& channels) const;

  Services services_;
  ChipAudio& chip_;
  Music& music_;
  core::Caches::Entry entry_;

  Cache cache_, loops_;
  std::set<std::string, std::less<>> looping_;
  std::optional<Gated> gated_;
  std::map<int, Holder> channels_;  // 5–8
  double scale_ = 1, followerScale_ = 1, rate_ = 1;
};

}  // namespace sound
