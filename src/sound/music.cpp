/*
 * Decides which song plays and follows it from request to end. Requests for maps, battles,
 * victories and one-shots all go through play(), which lets a hook replace the label, ignores the
 * song already playing, and then either fades toward the new song or starts it. update() has to be
 * called regularly: it steps fades, resumes after fanfares, passes from a song's beginning to its
 * repeating part and brings the map's song back after a one-shot. Songs are chip programs or
 * files, and `playing_.chip` tells which kind is current.
 */
#include "sound/music.hpp"

#include "base/logger.hpp"

namespace sound {

using events::Event;
using events::Hook;

namespace {

// Outdoor songs, which the bicycle's and the sea's replace in generation 1.
constexpr std::string_view OUTDOOR[] = {"Music_HomeTown", "Music_Cities1",  "Music_Cities2",  "Music_Town3",
                                        "Music_Town5",    "Music_Town6",    "Music_Town7",    "Music_Routes1",
                                        "Music_Routes2",  "Music_Routes3",  "Music_Routes4",  "Music_SummitPlateau",
                                        "Music_Safari",   "Music_Dungeon1", "Music_Dungeon2", "Music_Dungeon3"};

struct Role {
  std::string_view name, label;
};
constexpr Role GEN1_ROLES[] = {{"heal", "Music_KvvtHealed"},         {"title", "Music_TitleScreen"},
                               {"credits", "Music_Credits"},         {"hallOfFame", "Music_HallOfFame"},
                               {"introBattle", "Music_IntroBattle"}, {"mentorRoute", "Music_Routes2"},
                               {"bike", "Music_BikeRiding"},         {"surf", "Music_Surfing"},
                               {"evolution", "Music_Safari"}};
constexpr Role GEN2_ROLES[] = {{"surf", "Music_Surf"}, {"bike", "Music_Bicycle"}, {"evolution", "Music_Evolution"}};

std::string_view roleIn(std::span<const Role> roles, std::string_view name) {
  for (const Role& role : roles)
    if (role.name == name) return role.label;
  return {};
}

bool isGen2(const Ref<Table>& data) { return audioOf(data)["generation"] == 2; }
Value songOf(const Ref<Table>& data, std::string_view label) { return audioOf(data)["songs"][label]; }

}  // namespace

Music::Music(const Services& services, ChipAudio& chip, AudioMix& mix) : services_(services), chip_(chip), mix_(mix) {
  cache_ = services_.caches.add({.invalidate = [this] { reload(); }, .release = {}});
}

void Music::play(const Ref<Table>& data, std::string_view asked, bool loop, SongContext context) {
  if (asked.empty() || !services_.audio) return;
  std::string label(asked);
  // A song that waited behind a fade has been through the hook already, so it is marked and not
  // asked about twice.
  if (!context.selected) label = select(label, context);
  if (label.empty()) return;
  // The current song isn't started again unless its tempo or start differs. If a fade is leading
  // away from it, this request calls the fade off.
  if (label == current_ && context.tempo == song_.context.tempo && context.start == song_.context.start) {
    if (!fade_ || !fade_->pending) return;
    fade_.reset();  // it was leading to another song
    return applyVolume();
  }
  Value definition = songOf(data, label);
  if (definition.isNone() || failed_.contains(label)) return;
  // Generation 1 needs a playing source to fade, while generation 2 takes this way from silence as
  // well. The fade is moved out of the context, so that the waiting song doesn't ask for another
  // one.
  if (context.fade && (playing_.source || isGen2(data))) {
    auto control = std::exchange(context.fade, {});
    context.selected = true;
    Song pending{data, label, loop, std::move(context)};
    // A generation 1 fade under way keeps its pace and just gets a new song to lead to.
    if (fade_ && !fade_->gen2)
      fade_->pending = std::move(pending);
    else
      fadeOut(control, std::move(pending));
    return;
  }

  auto started = startSong(data, definition, label, loop, context);
  if (!started) {
    // Remembered so that repeated requests report the failure once; reload() forgets it.
    failed_.insert(label);
    return services_.reportBad("song", audioOf(data), "songs", label, started.error());
  }
  // Stopped only now: a broken definition must not silence the current song.
  for (const auto& old : {playing_.source, playing_.loop})
    if (old) old->stop();
  // startSong() has already handed a new chip song to the synthesiser, so a stop here would come
  // after that start. It is for a file that takes over from a chip song.
  if (playing_.chip && !started->chip) chip_.stopMusic();
  fade_.reset();
  restoreLeft_ = 0;
  playing_ = std::move(*started);
  std::string previous = std::exchange(current_, label);
  song_ = {data, label, loop, std::move(context)};
  applyVolume();
  applyFilter();
  // While a fanfare sounds, a file is set up but not started; update() plays it once the fanfare
  // has ended.
  resume_ = fanfareActive();
  if (!resume_ && !playing_.chip) playing_.source->play();  // the synthesiser starts its songs itself
  if (!services_.runtime.wants(Event::MusicStarted)) return;
  services_.runtime.emit(Event::MusicStarted, table({{"song", label},
                                                     {"previous", previous.empty() ? Value() : Value(previous)},
                                                     {"chip", playing_.chip},
                                                     {"reason", song_.context.reason}}));
}

std::string Music::select(const std::string& label, const SongContext& context) {
  if (!services_.runtime.wantsHook(Hook::MusicSelect)) return label;
  Value details = table({{"reason", context.reason},
                         {"mapId", context.mapId},
                         {"mapSong", mapSong_.empty() ? Value() : Value(mapSong_)},
                         {"onBike", onBike_},
                         {"surfing", surfing_},
                         {"kind", context.kind},
                         {"battleKind", context.kind},
                         {"trainerId", context.trainerId}});
  // The hook's fallback: it returns the label it was given. If the hook answers with empty text,
  // play() starts nothing.
  auto keep = [](Args arguments) { return Results(argument(arguments, 0)); };
  return std::string(services_.runtime.call(Hook::MusicSelect, keep, std::array<Value, 2>{label, details})[0].text());
}

Result<Music::Sources> Music::startSong(const Ref<Table>& data, const Value& definition, const std::string& label, bool loop,
                                        const SongContext& context) {
  if (!definition["chip"].isNone() || (!definition["address"].isNone() && !definition["bank"].isNone())) {
    auto header = SoundHeader::of(definition);
    if (!header) return fail("no chip program and no file");
    if (context.tempo) header->tempo = context.tempo;
    // Bank and address are checked besides the label, so a song of this name with another program
    // keeps its own channel starts.
    if (context.start == "rival" && label == "Music_MeetRival" && header->bank == 2 && header->address == 0x429A)
      header->startChannels = services_.versions.get() == "vessik" ? std::vector<ProgramChannel>{{1, 0x7075}, {2, 0x70F0}, {3, 0x7188}}
                                                                   : std::vector<ProgramChannel>{{1, 0x71A2}, {2, 0x721D}, {3, 0x72B5}};
    auto source = chip_.playMusic(data, *header, loop);
    if (!source) return fail(source.error());
    return Sources{*source, nullptr, true};
  }
  if (!definition["file"].isText()) return fail("no chip program and no file");
  auto open = [&](const Value& path) -> Result<Ref<host::Source>> {
    auto bytes = services_.read(std::string(path.text()));
    if (!bytes) return fail(bytes.error());
    auto source = services_.audio->newStream(std::move(*bytes));
    if (!source) return fail("unsupported format");
    return source;
  };
  auto source = open(definition["file"]);
  if (!source) return fail(source.error());
  Sources sources{*source, nullptr, false};
  // A loop file that can't be opened is no error: the first file then repeats itself. With one,
  // the first file plays once and update() moves on to the second.
  if (definition["loopFile"].isText()) sources.loop = open(definition["loopFile"]).value_or(nullptr);
  (sources.loop ? sources.loop : sources.source)->setLooping(loop);
  return sources;
}

void Music::stop() {
  for (const auto& source : {playing_.source, playing_.loop})
    if (source) source->stop();
  chip_.stopMusic();
  playing_ = {};
  song_ = {};
  fade_.reset();
  fadeCount_ = 0;
  restoreLeft_ = 0;
  std::string label = std::exchange(current_, {});
  if (!label.empty() && services_.runtime.wants(Event::MusicStopped)) services_.runtime.emit(Event::MusicStopped, table({{"song", label}}));
}

void Music::reload() {
  failed_.clear();
  stop();
}

std::string Music::special(const Ref<Table>& data, std::string_view role) const {
  if (Value label = audioOf(data)["special"][role]; label.isText()) return std::string(label.text());
  // Generation 2 has three labels of its own and falls back on generation 1's list for other
  // roles. A label in the data goes before both.
  std::string_view label = isGen2(data) ? roleIn(GEN2_ROLES, role) : "";
  return std::string(label.empty() ? roleIn(GEN1_ROLES, role) : label);
}

// The song that really sounds on a map with this one: the bicycle's or the sea's may replace it.
std::string Music::effective(const Ref<Table>& data, const std::string& label) const {
  if (label.empty()) return label;
  if (!isGen2(data)) {
    Value outdoor = audioOf(data)["outdoorSongs"];
    // The data's own list of outdoor songs, if there is one, replaces the built-in list entirely.
    // Generation 2 skips this test, so there any map song can give way.
    if (outdoor.isNone() ? std::find(std::begin(OUTDOOR), std::end(OUTDOOR), label) == std::end(OUTDOOR) : !outdoor[label].truthy())
      return label;
  }
  // The bicycle goes before the sea when both are on, and a song missing from the data leaves the
  // map's own in place.
  for (auto [on, role] : {std::pair(onBike_, "bike"), std::pair(surfing_, "surf")})
    if (std::string song = special(data, role); on && !songOf(data, song).isNone()) return song;
  return label;
}

void Music::playMap(const Ref<Table>& data, const Value& mapId, bool onBike, bool surfing, std::optional<int> fade,
                    std::string_view label) {
  // These fields are set before play() because select() shows them to the hook; restoreMap() uses
  // them again later.
  mapSong_ = label.empty() ? audioOf(data)["mapSongs"][mapId.text()].text() : label;
  onBike_ = onBike;
  surfing_ = surfing;
  play(data, effective(data, mapSong_), true, {.reason = "map", .mapId = mapId, .fade = fade});
}

void Music::setSurfing(const Ref<Table>& data, bool surfing) {
  surfing_ = surfing;
  play(data, effective(data, mapSong_), true, {.reason = "map"});
}

void Music::restoreMap(const Ref<Table>& data, std::string_view reason) {
  current_.clear();  // the map's song starts anew even when it is the one that plays
  restoreLeft_ = 0;
  play(data, effective(data, mapSong_), true, {.reason = std::string(reason)});
}

void Music::playBattle(const Ref<Table>& data, std::string_view kind, const Value& trainerId, std::string_view label) {
  Value songs = audioOf(data)["battle"];
  if (songs.isNone()) return;
  // An explicit label wins, then the song for this kind, then the wild one.
  std::string_view own = songs[kind].text(songs["wild"].text());
  play(data, label.empty() ? own : label, true, {.reason = "battle", .kind = kind, .trainerId = trainerId});
}

bool Music::playVictory(const Ref<Table>& data, std::string_view kind, const Value& trainerId) {
  Value label = audioOf(data)["battle"][std::string(kind) + "Win"];
  if (!label.isText() || songOf(data, label.text()).isNone()) return false;
  play(data, label.text(), true, {.reason = "victory", .kind = kind, .trainerId = trainerId});
  return true;
}

bool Music::playOnce(const Ref<Table>& data, std::string_view label) {
  if (songOf(data, label).isNone() || chip_.isSuspended()) return false;
  play(data, label, false, {.reason = "once"});
  // play() gives no answer, so this tells whether the label got through: a hook may have chosen
  // another song, or the start may have failed.
  if (label != current_) return false;
  awaitEnd();
  return true;
}

// The length of a song program is calculated, not measured: a script waits as long with a slow worker, or in a run faster than sound.
void Music::awaitEnd() {
  restoreLeft_ = ONE_SHOT_CEILING;
  // The header can be taken without a check because startSong() has already built one from the
  // same definition.
  if (playing_.chip) jingleLeft_ = chip_.songTicks(song_.data, *SoundHeader::of(songOf(song_.data, current_)));
}

void Music::stepOneShot(const Ref<Table>& data) {
  if (restoreLeft_ == 0) return;
  --restoreLeft_;
  // A chip song ends by countdown: with 3 left, the third call ends it. A file ends when its
  // source has stopped and no repeating part waits. `restoreLeft_` is the upper limit for both,
  // and 0 means that no one-shot is running.
  bool ended = playing_.chip ? --jingleLeft_ <= 0 : !playing_.source->isPlaying() && !playing_.loop;
  if (!ended && restoreLeft_ > 0) return;
  if (!ended) Logger::warn("music: one-shot %s never finished; restoring map theme", current_);
  restoreMap(data);
}

// The synthesiser is held even when no song plays, so a chip song started during the fanfare waits
// too. `resume_` is set just for a source that was playing, so a stopped one isn't woken
// afterwards.
void Music::duckForFanfare(const Ref<host::Source>& source) {
  if (!source) return;
  fanfare_ = source;
  chip_.holdMusic(true);
  if (!playing_.source || !playing_.source->isPlaying()) return;
  playing_.source->pause();
  resume_ = true;
}

// Asking has an effect: the first call after the fanfare's end drops it and releases the
// synthesiser.
bool Music::fanfareActive() {
  if (!fanfare_) return false;
  if (fanfare_->isPlaying()) return true;
  fanfare_ = nullptr;
  chip_.holdMusic(false);
  return false;
}

// The order matters. A fade takes the whole update, and a sounding fanfare returns early as well,
// so the countdown of a one-shot stands still during both. The resume comes before the test for an
// ended beginning, or a paused source would be taken for a finished one.
void Music::update(const Ref<Table>& data) {
  if (playing_.chip) chip_.update();
  if (fade_) return stepFade();
  if (services_.runtime.wantsHook(Hook::MusicVolume)) applyVolume();
  if (fanfare_) {
    if (fanfareActive()) return;
    if (std::exchange(resume_, false) && playing_.source) playing_.source->play();
  }
  if (playing_.chip) chip_.ensureMusicPlaying();
  if (playing_.loop && !playing_.source->isPlaying()) {  // the song's beginning has ended: now the part that repeats
    // Emptying `loop` makes this change happen once and lets stepOneShot() see the end of the
    // second part.
    playing_.source = std::exchange(playing_.loop, nullptr);
    playing_.source->play();
  }
  stepOneShot(data);
}

void Music::onDeviceReset() { rebind(); }

}  // namespace sound
