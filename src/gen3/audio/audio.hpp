// `Audio`: all that sounds in generation 3. Songs come from the music worker, or are rendered in the step without one; effects, fanfares
// and cries are rendered once and kept. What lasts (fades, fanfares, cries) is counted in steps of a sixtieth of a second of real time,
// whatever the speed of the game. Without a sound card, a thread or a pack every wait ends all the same.
#pragma once

#include "base/logger.hpp"
#include "gen3/audio/audio_policy.hpp"
#include "gen3/audio/m4a_sample.hpp"
#include "gen3/audio/m4a_worker.hpp"
#include "gen3/audio/mod_audio.hpp"
#include "gen3/audio/warm.hpp"
#include "sound/audio_mix.hpp"

namespace gen3 {

struct LegendSong {
  std::string_view species, role, song;  // without a role only the song
};

struct AudioProfile {  // how the editions differ
  std::string_view mapMusicPolicy = "kestmar";
  bool questLogGating = true;
  std::string_view cycling = "MUS_CYCLING", surf = "MUS_SURF";
  std::optional<std::span<const LegendSong>> legendaryBattleSongs = {};
  std::string_view legendaryBattleDefault = {};
  std::string_view fanfareFallback = "MUS_LEVEL_UP";
  std::optional<int> cryModeMax = {}, cryDefaultVolume = {};
  std::map<int, m4a::CryOverride> cryModeOverrides = {};
  std::string_view legendaryWeatherSong = {}, enginePrefix = {};
};

// What the music of a map depends on; the game answers from its field.
struct AudioField {
  virtual ~AudioField() = default;
  virtual std::string mapId() const { return {}; }  // full
  virtual std::pair<int, int> cell() const { return {}; }
  virtual int regionMapSection() const { return -1; }
  virtual int mapMusic(const std::string& /*mapId*/) const { return 0; }  // the song number in the map's definition; 0: none
  virtual bool isIndoor(const std::string& /*mapId*/) const { return false; }
  virtual bool underwater() const { return false; }
  virtual bool surfing() const { return false; }  // false when the player is about to land
  virtual bool biking() const { return false; }
  virtual bool flag(std::string_view /*name*/) const { return false; }
  virtual int var(std::string_view /*name*/) const { return 0; }
  virtual std::optional<int> weather(std::string_view /*name*/) const { return {}; }
  virtual std::optional<int> savedWeather() const { return {}; }
};

struct AudioServices {
  host::Audio* audio;    // null: nothing sounds
  sound::AudioMix* mix;  // null: no other program shares the device
  Warm& warm;
  const AudioField& field;
  ModAudio* mods = nullptr;
  AudioNames names = {};
  AudioProfile profile = {};
};

class Audio {
 public:
  using Id = Value;  // a song or effect: the cartridge's number or its name
  using Source = Ref<host::Source>;
  static constexpr std::string_view ROOT = "data/generated/gba/audio";
  static constexpr size_t SE_RAW_MAX_FRAMES = 1500000, SE_SOURCE_CACHE_MAX = 32, CRY_CACHE_MAX = 24;
  static constexpr double SE_LOOP_MAX_SEC = 2.5, SE_ONESHOT_MAX_SEC = 30;
  static const std::span<const LegendSong> LEGENDARY_BATTLE_SONGS;

  explicit Audio(AudioServices services);
  ~Audio();

  // Pack and questions about it
  Result<> install(const m4a::ReadFile& read, std::string root = std::string(ROOT));
  bool isReady() const { return pack_ != nullptr; }
  const std::shared_ptr<const m4a::Pack>& pack() const { return pack_; }
  void loadMeta(const Value& meta) { meta_ = meta; }  // {`songs`}: answers `songInfo` while there is no pack
  struct SongInfo {
    std::string kind;
    std::optional<double> duration;
    bool loop = true;
    int player = 1;
    std::optional<int> fanfareFrames;
  };
  std::optional<SongInfo> songInfo(const Id& id) const;
  std::optional<int> role(std::string_view name) const;
  Id resolveSong(const Id& id) const;  // an unknown name stays as it is: it may be a mod's
  std::optional<int> legendaryBattleSong(int species, bool legendary = false) const;
  bool questLogGating() const { return services_.profile.questLogGating; }

  // Options
  void applyEngineOptions(const Value& options);
  int setCryStereo(const Value& sound);  // `sound`: the option of the session, 0 is mono. Cheap while nothing changes
  void pushMixOptions();
  void setMods(ModAudio* mods) { services_.mods = mods; }  // null: no mod replaces anything
  const AudioNames& names() const { return services_.names; }
  void setBgmVolume(std::optional<double> volume = {});  // 0…256
  void setHelpActive(bool active);

  // Songs
  struct SongOptions {
    bool restart = false, fanfare = false;
  };
  bool playSong(const Id& id, const SongOptions& options);
  bool playSong(const Id& id) { return playSong(id, {}); }
  void fadeOutBgm(double speed = 4);
  void fadeInBgm(const Id& id, double speed = 4);
  void fadeOutAndPlay(const Id& id, double speed = 4, std::optional<double> fadeInSpeed = {});
  void pauseBgm();
  void resumeBgm();
  bool isBgmStopped() const;
  std::optional<int64_t> bgmHeardPosition() const;  // frames of the song
  struct Song {
    Id id;
    std::optional<double> duration;
    bool loop = true;
    int64_t steps = 0;  // steps that it has sounded
  };
  const std::optional<Song>& currentSong() const { return current_; }

  // Music of maps
  std::string_view mapMusicPolicy() const { return services_.profile.mapMusicPolicy; }
  Id currentMapMusic() const;
  Id mapSong() const { return mapSong_; }
  Id savedSong() const { return savedSong_; }
  struct MapLoad {
    Id song = {}, music = {};  // `song`: in place of the map's own
    bool seamless = false;
    std::string fromMapId = {}, mapId = {};
    int x = 0, y = 0;
  };
  void mapLoadMusic(const MapLoad& info);
  std::optional<int> tryFadeOutOldMapMusic(std::string_view destMapId, int x, int y);  // frames; none: no such rule
  struct MapSongOptions {
    Id mapSong = {};
    bool exact = false, restart = false;
  };
  void playMapSong(const Id& id, const MapSongOptions& options);
  void playMapSong(const Id& id) { playMapSong(id, {}); }
  void setMapSong(const Id& id);
  bool canOverrideMapMusic(const Id& song, std::optional<int> section = {}) const;
  Id specialMapSong(std::optional<int> section = {});
  void restoreMapSong(const SongOptions& options);
  void restoreMapSong() { restoreMapSong({}); }
  void changeMusicTo(const Id& id);
  void changeMusicToDefault();
  void startSurfMusic();
  void stopSurfMusic();
  void bikeMusic(bool on, bool forced = false);
  void setSavedSong(const Id& id);
  void clearSavedSong() { savedSong_ = {}; }
  Id cyclingSong() const { return named(services_.profile.cycling); }
  Id surfSong() const { return named(services_.profile.surf); }

  // Effects
  struct EffectOptions {
    Value pan = {};  // −64…63, "ATTACKER", "TARGET"
    double volume = 1;
    std::optional<bool> loop = {};
    std::optional<double> maxSec = {};
    bool fanfare = false;
  };
  bool playSe(const Id& id, const EffectOptions& options);
  bool playSe(const Id& id) { return playSe(id, {}); }
  bool prewarmSe(const Id& id, int priority = 0);
  static int normalizePan(const Value& pan);
  int setSePan(const Value& pan);
  void stopSe(const Id& id = {});
  bool isSePlaying(const Id& id = {}) const;
  bool isSpecialSePlaying() const;
  std::optional<int> seDurationFrames(const Id& id) const;
  void waitSe(const Id& id, std::function<void()> done, std::optional<int> frames = {});

  // Fanfares
  bool playFanfare(const Id& id);
  bool isFanfareFinished() const { return !fanfareActive_ || suspended_; }
  void waitFanfare(std::function<void()> done);

  // Cries
  struct CryOptions {
    int mode = 0;
    Value pan = {};
    std::optional<double> volume = {};
    bool noDuck = false, release = false, multi = false;
  };
  bool playCry(const Value& species, const CryOptions& options);
  bool playCry(const Value& species, int mode = 0, const Value& pan = {}) { return playCry(species, CryOptions{.mode = mode, .pan = pan}); }
  bool prewarmCry(const Value& species, int mode = 0, const Value& pan = {}, int priority = 0);
  void tickCry(double dt = 1 / 60.0) { cryClock_ += dt * 60; }
  bool isCryFinished() const;
  void stopCry();

  // Time and the machine
  void update(double dt = 1 / 60.0);
  void pumpBgm();
  void setSuspended(bool suspended) { suspended_ = suspended; }
  void onFocusGained();
  bool rebuildPlayback();
  void stopAll();
  void endSession();
  void shutdown();

  bool log = false;  // logs the sounds, to find one

 private:
  struct Queued {
    int64_t at;
    size_t n;
  };
  struct FadeOut {
    double t = 0, dur = 0, start = 1;
    double from = 1;  // the volume that an earlier fade had left
    Id songId;
    std::optional<int> songNumber;
    Id nextSong = {};
    std::optional<double> fadeIn = {};
    bool mapMusic = false;
    double level() const { return std::min(1.0, t / std::max(dur, 0.01) + 1e-9); }
  };
  struct FadeIn {
    double t = 0, dur = 0;
    double level() const { return std::min(1.0, t / std::max(dur, 0.01) + 1e-9); }
  };
  using Raw = std::shared_ptr<const m4a::Raw>;
  struct Effect {  // one that was started, and not yet replaced
    Source source;
    int id, player;
    Raw raw;  // null: a fanfare
    double master = 1;
    int pan = 0;
    bool mono = false, loop = false;
    std::shared_ptr<const host::SoundData> body;  // the loop, which follows an intro
  };
  struct Baked {
    Raw raw;
    bool loop = false;
  };
  struct SourceKey {
    int id, pan;
    double master;
    bool mono, loop;
    bool operator==(const SourceKey&) const = default;
  };
  struct Wait {
    Id id;
    std::function<void()> done;
    double frames;
  };
  struct CryKey {
    int cry, mode, pan;
    std::optional<double> volume;
    bool mono;
    bool operator==(const CryKey&) const = default;
    std::string text() const;
  };
  struct CryInputs {
    m4a::CryParams params;
    CryKey key;
  };

  template <class... V>
  void trace(std::string_view format, const V&... values) const {
    if (log) Logger::info("[game3.audio] " + std::string(format), values...);
  }
  void warn(const std::string& key, const std::string& message);
  static std::optional<int> numberOf(const Value& id);  // also of a number written as text
  Id named(std::string_view song) const;

  // Songs
  bool isHeard() const { return services_.audio && services_.audio->isHeard(); }
  void startWorker(bool threaded);
  void sendToWorker(m4a::Command command);
  void checkWorker();
  Source newBgmSource() const;
  double bgmGain(double volume) const { return volume * duck_ * (helpActive_ ? 0.5 : 1); }
  double bgmGain() const { return bgmGain(bgmVolume_); }
  bool fadesCurrentSong(const FadeOut& fade) const;
  double fadeVolume() const;  // the share of the volume that the fades leave
  void applyGain();
  void applyFilter(const Source& source) const;
  void begin(const Id& id);
  void streamSong(int id);
  void renderAhead();
  void stopBgm();
  void stopOwnSong();  // leaves a mod's song alone
  void forgetQueue(int64_t heardFrom);
  bool queueBuffer(const m4a::SongBuffer& buffer);
  bool modPlays() const { return services_.mods && !services_.mods->playing().empty(); }
  void stepFades(double dt);

  // Maps
  MusicContext context(std::optional<MusicLocation> at = {}) const;
  template <class T>
  std::optional<T> askPolicy(FunctionRef<std::optional<T>(const AudioPolicy&)> question);
  void playPolicySong(const Id& id, std::optional<double> fadeOut = {}, std::optional<double> fadeIn = {});

  // Effects and fanfares
  std::optional<int> resolveEffect(const Id& id) const;
  std::optional<Baked> bakeSe(int id, const EffectOptions& options, bool keep);
  const Baked* cached(int id);
  Source effectSource(int id, const Baked& baked, double master, int pan, bool mono);
  Source introLoopSource(Effect& effect) const;
  host::SoundData effectData(const m4a::Raw& raw, size_t from, size_t to, double master, int pan, bool mono) const;
  void clearEffects();
  void stopPlayer(int player);
  void pumpSeLoops();
  void stepWaits(double dt);
  void startFanfareSource(int id, int player);
  void pumpFanfares();
  void stepFanfare(double dt);
  void endFanfareHold();
  void runFanfareDone();

  // Cries
  std::optional<CryInputs> cryInputs(const Value& species, const CryOptions& options) const;
  std::shared_ptr<const m4a::Cry> renderCry(const Value& species, const CryInputs& inputs);
  void cryEndsIn(double frames) { cryUntil_ = cryClock_ + frames; }
  void makeWayForCry();

  AudioServices services_;
  const AudioPolicy* policy_;
  std::shared_ptr<const m4a::Pack> pack_;
  Value meta_;
  std::set<std::string> warned_;

  std::unique_ptr<m4a::Channels> channels_;  // none: no worker yet
  std::unique_ptr<host::Thread> thread_;
  std::unique_ptr<m4a::Worker> local_;  // the same worker, stepped here, when it has no thread

  std::optional<Song> current_;
  Id mapSong_, savedSong_;
  Source bgm_;
  std::optional<int> songNumber_;  // the song that fills `bgm_`
  int epoch_ = 0;
  std::deque<Queued> queuedAt_;
  int64_t baseAt_ = 0;
  std::optional<m4a::SongBuffer> pending_;  // a buffer that did not fit into the queue
  bool paused_ = false, suspended_ = false;
  std::optional<FadeOut> fadeOut_;
  std::optional<FadeIn> fadeIn_;

  double bgmVolume_ = 1, sfxVolume_ = 1, duck_ = 1;
  bool helpActive_ = false, mono_ = false;
  std::optional<bool> mixMono_;
  int filterLevel_ = 0;

  std::vector<Effect> effects_;
  std::vector<std::pair<int, Baked>> raws_;  // the longest unused first
  size_t rawFrames_ = 0;
  struct CachedSource {
    SourceKey key;
    Raw raw;
    Source source;
  };
  std::vector<CachedSource> sources_;  // the longest unused first
  std::vector<Wait> waits_;

  bool fanfareActive_ = false;
  double fanfareFrames_ = 0;
  Id fanfareRestore_, fanfareDeferred_;
  std::optional<std::pair<int, int>> fanfarePending_;  // song and player
  std::map<int, std::shared_ptr<const host::SoundData>> fanfareData_;
  std::map<int, Source> fanfareSources_;
  std::vector<std::function<void()>> fanfareDone_;

  double cryClock_ = 0;
  std::optional<double> cryUntil_;
  Source cry_, earlierCry_;  // two may be heard at once
  std::vector<std::pair<CryKey, std::shared_ptr<const m4a::Cry>>> cries_;
  double duckHold_ = 0;
  bool duckRestore_ = false;
};

}  // namespace gen3
