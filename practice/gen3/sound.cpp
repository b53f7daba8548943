#include <cmath>
#include <numbers>

#include "practice/gen3/newcomers.hpp"
#include "practice/gen3/songs.hpp"
#include "practice/gen3/tables.hpp"
#include "practice/sound/songs.hpp"
#include "practice/words/words.hpp"

namespace practice::gen3 {
namespace {

constexpr int TICKS = 24, RATE = 8000;  // a quarter note; samples a second

struct Tune {
  std::string_view name, label;  // of generation 1
};
constexpr Tune TUNES[] = {
    {"MUS_TITLE", "Music_TitleScreen"},
    {"MUS_INTRO", "Music_IntroBattle"},
    {"MUS_HOME_TOWN", "Music_HomeTown"},
    {"MUS_HOUSE", "Music_House"},
    {"MUS_ROUTE", "Music_Routes1"},
    {"MUS_CITY", "Music_Cities1"},
    {"MUS_HEALING_HOUSE", "Music_HealingHouse"},
    {"MUS_SHOP", "Music_Mart"},
    {"MUS_LABORATORY", "Music_MentorsLab"},
    {"MUS_CAVE", "Music_Dungeon1"},
    {"MUS_CYCLING", "Music_BikeRiding"},
    {"MUS_SURF", "Music_Surfing"},
    {"MUS_UNDERWATER", "Music_Hush"},
    {"MUS_VS_WILD", "Music_WildBattle"},
    {"MUS_VS_TRAINER", "Music_TrainerBattle"},
    {"MUS_VS_LEGEND", "Music_FinalBattle"},
    {"MUS_VS_ALTFORM", "Music_FinalBattle"},
    {"MUS_VS_CLONE_LEGEND", "Music_FinalBattle"},
    {"MUS_VICTORY", "Music_TrainerWin"},
    {"MUS_CAUGHT", "Music_WildWin"},
    {"MUS_EVOLUTION", "Music_Routes3"},
    {"MUS_ENCOUNTER_BOY", "Music_MeetMaleTrainer"},
    {"MUS_ENCOUNTER_GIRL", "Music_Singer"},
    {"MUS_ENCOUNTER_LAND_TEAM", "Music_MeetVillainDuo"},
    {"MUS_MOUNTAIN_TOP", "Music_Routes3"},
    {"MUS_DESERT", "Music_Safari"},
    {"MUS_DESERT_ROUTE", "Music_Safari"},
    {"MUS_SPLIT_ROUTE", "Music_Routes2"},
    {"MUS_SPLIT_WEST", "Music_Routes2"},
    {"MUS_SPLIT_EAST", "Music_Routes3"},
    {"MUS_ABNORMAL_WEATHER", "Music_GymBattle"},
    {"MUS_HALL_OF_FAME", "Music_HallOfFame"},
    {"MUS_CREDITS", "Music_Credits"},
    {"MUS_HELP", "Music_MuseumGuy"},
    {"MUS_FAIR", "Music_Safari"},
    {"MUS_ISLANDS", "Music_Isles"},
    {"MUS_PORT", "Music_House2"},
    {"MUS_FROST", "Music_Frost"},
    {"MUS_HUSH", "Music_Hush"},
    {"MUS_LEAGUE", "Music_Gym"},
    {"MUS_FAIRWEATHER", "Music_Fairweather"},
};

struct Jingle {  // keys, a sixteenth each; "-" holds
  std::string_view name, keys;
};
constexpr Jingle FANFARES[] = {
    {"MUS_HEAL", "72 76 79 84 - - 79 - 84 - - -"},
    {"MUS_LEVEL_UP", "72 72 72 79 - -"},
    {"MUS_OBTAIN_ITEM", "67 72 76 79 - 76 79 - - -"},
    {"MUS_OBTAIN_KEY_ITEM", "67 72 76 79 - 84 83 84 - - - -"},
    {"MUS_OBTAIN_BADGE", "60 64 67 72 - 67 72 76 - 72 76 79 - - - -"},
    {"MUS_EVOLVED", "65 69 72 77 - - 76 77 - 81 - - - -"},
    {"MUS_CAUGHT_INTRO", "72 74 76 79 - - -"},
    {"MUS_KIV_FLUTE", "76 - 79 - 81 79 76 - 74 - 76 - - -"},
};

// The first that a name contains; "!" before a key is a hiss.
constexpr Jingle EFFECTS[] = {
    {"SELECT", "84 91"},
    {"SAVE", "72 76 79 84"},
    {"DOOR", "!48 !60 !72"},
    {"EXIT", "!72 !60 !48"},
    {"WALL", "!40 41"},
    {"LEDGE", "60 67 72"},
    {"BANG", "!36 !36 !30"},
    {"WARP", "60 66 72 78 84"},
    {"FALL", "84 78 72 66 60"},
    {"PC_", "91 96"},
    {"RAIN", "!90 !88 !90 !88"},
    {"DOWNPOUR", "!80 !78 !80 !78"},
    {"THUNDER", "!40 !34 !30 !28"},
    {"BIKE_BELL", "96 91 96"},
    {"ICE", "!96 96"},
    {"NOTE_C_HIGH", "84"},
    {"NOTE_C", "72"},
    {"NOTE_D", "74"},
    {"NOTE_E", "76"},
    {"NOTE_F", "77"},
    {"NOTE_G", "79"},
    {"NOTE_A", "81"},
    {"NOTE_B", "83"},
    {"BALL", "!84 72 79"},
    {"M_", "!66 72 !60"},
    {"TRUCK", "!36 !38 !36 !38"},
    {"FAILURE", "60 54"},
    {"SUCCESS", "72 79"},
    {"PUDDLE", "!84 !90"},
    {"", "76 72"},
};

Value row(int wait, std::string_view name, std::initializer_list<Value> values) {
  auto made = list({wait, name});
  for (const Value& value : values) made->append(value);
  return made;
}

Ref<Table> voices() {
  auto wave = list();
  for (int i = 0; i < 32; ++i) wave->append(i < 16 ? i : 31 - i);
  return list({table({{"type", "square"}, {"duty", 2}}), table({{"type", "square"}, {"duty", 1}}),
               table({{"type", "wave"}, {"wave", wave}}), table({{"type", "noise"}}),
               table({{"type", "sample"}, {"sample", 1}, {"attack", 255}, {"decay", 250}, {"sustain", 60}, {"release", 200}})});
}
constexpr int NOISE = 4, BELL = 5;

const Song& songOf(std::string_view label) {
  for (auto group : {placeSongs(), roadSongs(), battleSongs(), sceneSongs(), isleSongs()})
    for (const Song& song : group)
      if (song.label == label) return song;
  throw std::runtime_error("no song called " + std::string(label));
}

// What small letters stand for is played once, the rest goes round.
Ref<Table> trackOf(const Song& song, const Part& part, bool first, bool bell, int& length) {
  constexpr int DRUMS[] = {36, 60, 84, 90, 66, 96};
  auto rows = list();
  if (first) rows->append(row(0, "tempo", {song.beatsPerMinute}));
  rows->append(row(0, "voice", {bell ? BELL : part.channel}));
  rows->append(row(0, "pan", {part.channel == 1 ? 10 : part.channel == 2 ? -16 : 0}));
  int at = 0, last = 0, round = 0;
  auto add = [&](int when, std::string_view name, std::initializer_list<Value> values) {
    rows->append(row(when - last, name, values));
    last = when;
  };
  for (char letter : song.order) {
    if (letter >= 'A' && letter <= 'Z' && !round) {
      add(at / 2, "volume", {part.channel == 1 ? 110 : 80});
      add(at / 2, "bend", {0});  // without a wait, which would count anew each time and pull the tracks apart
      round = int(rows->length());
    }
    for (const Line::Step& step : lineOf(song, part, (letter | 0x20) - 'a').steps) {
      if (!step.voice.empty()) continue;
      int pitch = step.note.pitch, ticks = std::max(1, step.note.length / 2 - 1);
      if (pitch != Note::REST && part.channel == 4)
        add(at / 2, "note", {DRUMS[size_t(pitch - 1) % std::size(DRUMS)], 70, std::min(ticks, 3)});
      else if (pitch != Note::REST)
        add(at / 2, "note", {pitch, 100, ticks});
      at += step.note.length;
    }
  }
  if (round)
    add(at / 2, "loop", {round});
  else
    add(at / 2, "end", {});
  length = at / 2;
  return rows;
}

Value written(const Song& song) {
  auto tracks = list();
  int length = 0;
  bool round = std::ranges::any_of(song.order, [](char letter) { return letter >= 'A' && letter <= 'Z'; });
  for (const Part& part : song.parts)
    if (part.channel) tracks->append(trackOf(song, part, tracks->length() == 0, part.channel == 1 && song.beats == 3, length));
  return table({{"kind", "song"},
                {"player", 1},
                {"duration", length * 60. / TICKS / song.beatsPerMinute},
                {"loop", round},
                {"reverb", 40},
                {"voices", voices()},
                {"tracks", tracks}});
}

// One voice, and a hiss beside it.
Value jingle(std::string_view keys, std::string_view kind, int player, int ticks, bool round) {
  constexpr int TEMPO = 150;
  auto tones = list({row(0, "tempo", {TEMPO}), row(0, "voice", {1}), row(0, "volume", {100})}),
       hisses = list({row(0, "voice", {NOISE}), row(0, "volume", {90})});
  int at = 0, tone = 0, hiss = 0;
  for (const std::string& key : split(keys, ' ')) {
    bool noise = key[0] == '!';
    int& last = noise ? hiss : tone;
    if (key == "-") {
      at += ticks;
      continue;
    }
    (noise ? hisses : tones)->append(row(at - last, "note", {std::stoi(key.substr(noise)), 100, ticks}));
    last = at;
    at += ticks;
  }
  tones->append(round ? row(at - tone, "loop", {3}) : row(at - tone, "end", {}));
  hisses->append(round ? row(at - hiss, "loop", {2}) : row(at - hiss, "end", {}));
  double seconds = at * 60. / TICKS / TEMPO;
  auto made = table({{"kind", kind},
                     {"player", player},
                     {"duration", seconds},
                     {"loop", round},
                     {"voices", voices()},
                     {"tracks", list({tones, hisses})}});
  if (kind == "fanfare") made->set("fanfareFrames", int(std::ceil(seconds * 60)));
  return made;
}

std::string bell() {
  std::string bytes;
  for (int i = 0; i < RATE / 2; ++i) {
    double phase = i * 2 * std::numbers::pi / 32, fade = std::exp(-i * 3. / RATE);
    bytes += char(std::lround((std::sin(phase) * 0.7 + std::sin(phase * 3) * 0.3) * fade * 110));
  }
  return bytes;
}

}  // namespace

void writeSound(Cartridge& cartridge, const Constants& constants, const World& world) {
  auto songs = table(), fanfares = table(), mapSongs = table(), cryIds = table(), cries = table(), samples = table();
  for (const Tune& tune : TUNES) songs->set(constants.of(tune.name), written(songOf(tune.label)));
  for (const Jingle& fanfare : FANFARES) {
    Value made = jingle(fanfare.keys, "fanfare", 2, 6, false);
    songs->set(constants.of(fanfare.name), made);
    fanfares->set(constants.of(fanfare.name), table({{"frames", made["fanfareFrames"]}}));
  }
  for (const auto& [name, number] : constants.songs()) {
    if (!name.starts_with("SE_")) continue;
    auto effect = std::ranges::find_if(EFFECTS, [&](const Jingle& e) { return name.find(e.name) != std::string::npos; });
    bool round = name == "SE_RAIN" || name == "SE_DOWNPOUR" || name == "SE_THUNDERSTORM";
    songs->set(number, jingle(effect->keys, "se", round || name.ends_with("_STOP") ? 3 : number % 2 + 1, 2, round));
  }
  for (const Place& place : world.places) mapSongs->set(Value(std::string(world.prefix) + std::string(place.id)), constants.of(place.song));

  std::string bytes = bell();
  samples->set(1, table({{"freq", RATE}, {"offset", 0}, {"length", bytes.size()}, {"loop", bytes.size() - 32}}));
  for (const auto& [species, words] : allCreatures()) {
    std::string cry = cryOf(words);
    int id = int(samples->length()) + 1;
    samples->set(id, table({{"freq", CRY_RATE}, {"offset", bytes.size()}, {"length", cry.size()}}));
    cries->set(id - 1, table({{"sampleId", id}}));
    cryIds->set(species, id - 1);
    bytes += cry;
  }
  auto roles = table();
  constexpr std::pair<std::string_view, std::string_view> ROLES[] = {
      {"title", "MUS_TITLE"},
      {"introBattle", "MUS_INTRO"},
      {"heal", "MUS_HEAL"},
      {"evolution", "MUS_EVOLUTION"},
      {"levelUp", "MUS_LEVEL_UP"},
      {"battleWild", "MUS_VS_WILD"},
      {"battleTrainer", "MUS_VS_TRAINER"},
      {"battleLegend", "MUS_VS_LEGEND"},
      {"battleAltForm", "MUS_VS_ALTFORM"},
      {"battleCloneLegend", "MUS_VS_CLONE_LEGEND"},
      {"victoryWild", "MUS_CAUGHT"},
      {"victoryTrainer", "MUS_VICTORY"},
      {"mentorRoute", "MUS_ROUTE"},
  };
  for (auto [role, song] : ROLES) roles->set(role, constants.of(song));
  const std::string folder = ROOT + "audio/";
  cartridge.data(
      folder + "index.tdat",
      table(
          {{"fanfares", fanfares}, {"roles", roles}, {"mapSongs", mapSongs}, {"cryIds", cryIds}, {"cries", cries}, {"samples", samples}}));
  cartridge.data(folder + "songs.tdat", songs);
  cartridge.bytes(folder + "samples.bin", bytes);
}

}  // namespace practice::gen3
