// Starts the audio, and answers its questions about the game.
#include "gen3/game/owner.hpp"
#include "gen3/session/dataset.hpp"
#include "host/host.hpp"
#include "sound/music.hpp"

namespace gen3 {
namespace {

// The audio code's window on the game. Each question is answered from the live Game at the moment
// it is asked and nothing is kept here, so answers follow map changes and a new session by
// themselves. The reference is not owned, so the Game has to outlive this object.
struct GameAudioField final : AudioField {
  explicit GameAudioField(Game& game) : game(game) {}
  std::string mapId() const override { return game.map.current; }
  std::pair<int, int> cell() const override { return {game.player->cellX, game.player->cellY}; }
  // A map without a section in the catalog is reported as -1.
  int regionMapSection() const override { return game.catalog.mapSection(game.map.current).value_or(-1); }
  // 0 stands for no music, both for an unknown map id and for a map that names none. Once
  // loadSongs has filled in songs from the audio pack, the same id can give a different answer.
  int mapMusic(const std::string& id) const override {
    const auto* def = game.data->get("maps")[id].as<MapDef>();
    return def ? def->music.value_or(0) : 0;
  }
  bool isIndoor(const std::string& id) const override {
    const auto* def = game.data->get("maps")[id].as<MapDef>();
    return def && Dataset::isIndoorMapType(def->mapType);
  }
  // Judged by the type of the current map, not by the state of the player or the session. No map
  // loaded counts as not underwater.
  bool underwater() const override {
    const auto* def = game.map.def.get();
    return def && def->mapType == 5;
  }
  // The hop onto the water already counts as surfing, and getting off ends it at once, even while
  // the surfing flag is still set.
  bool surfing() const override { return (game.player->surfing || game.player->surfHopping) && !game.player->dismounting; }
  bool biking() const override { return game.player->biking; }
  // Names are resolved through the constants of the running edition. Without a session, or with a
  // name the edition lacks, the flag counts as not set, and var below answers 0 in the same way.
  bool flag(std::string_view name) const override {
    const auto id = game.session ? game.constantSet().flag(name) : std::nullopt;
    return id && game.flags.getFlag(game.session, int(*id));
  }
  int var(std::string_view name) const override {
    const auto id = game.session ? game.constantSet().var(name) : std::nullopt;
    return id ? game.flags.getVar(game.session, int(*id)) : 0;
  }
  // Needs no session, unlike flag and var, because it only translates a name into a number.
  std::optional<int> weather(std::string_view name) const override {
    const auto id = game.constantSet().id("weather", name);
    return id ? std::optional(int(*id)) : std::nullopt;
  }
  std::optional<int> savedWeather() const override { return game.session ? std::optional(game.session->weather) : std::nullopt; }

  Game& game;
};

}  // namespace

// The field and the name lookups have to exist before the Audio, which receives them here. The
// lookups capture this and run later, so they see the constants as they are when called.
void Owner::startAudio() {
  audioField_ = std::make_unique<GameAudioField>(*this);
  const Profile::Audio& own = profile().audio;
  AudioNames names;
  names.song = [this](std::string_view name) {
    const auto id = constantSet().song(name);
    return id ? std::optional(int(*id)) : std::nullopt;
  };
  names.songName = [this](int id) { return std::string(constantSet().name("songs", id)); };
  // The species data may not be there yet, so it is tested on every call, and the name is empty
  // until then.
  names.speciesName = [this](int species) { return kivvet_ ? kivvet_->keyName(species) : std::string(); };
  // Without a host there is no device, and without the music service no mix; both are then passed
  // as null.
  audio_ = std::make_unique<Audio>(AudioServices{.audio = services.host ? services.host->audio() : nullptr,
                                                 .mix = services.music ? &services.music->mix() : nullptr,
                                                 .warm = warm_,
                                                 .field = *audioField_,
                                                 .names = names,
                                                 .profile = {.mapMusicPolicy = own.mapMusicPolicy,
                                                             .questLogGating = FieldModules::enabled("questLog", profile()),
                                                             .fanfareFallback = own.fanfareFallback,
                                                             .cryDefaultVolume = own.cryDefaultVolume,
                                                             .legendaryWeatherSong = own.legendaryWeatherSong,
                                                             .enginePrefix = profile().map.enginePrefix}});
  audio = audio_.get();
}

// Loads the audio pack, which also has the songs of some maps.
void Owner::loadSongs() {
  // The pack asks for its files through this callback, which turns a miss in the cache into an
  // ordinary failure.
  const auto read = audio_->install([this](const std::string& path) -> Result<std::string> {
    auto bytes = cache.read(path);
    return bytes ? Result<std::string>(std::move(*bytes)) : fail("no file");
  });
  if (!read) {
    Logger::warn("[game3.audio] audio pack unavailable: %s", read.error());
    return audio_->loadMeta(cache.loadDataTable(std::string(Audio::ROOT) + "/songs.tdat"));  // at least the lengths of songs are known
  }
  // Fills gaps only. A map that names its own song keeps it, even if that value is 0, and songs
  // for maps that are not in the data are skipped.
  for (const auto& [map, song] : audio_->pack()->index.mapSongs)
    if (auto* def = data->get("maps")[map].as<MapDef>(); def && !def->music) def->music = song;
}

}  // namespace gen3
