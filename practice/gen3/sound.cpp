/*
 * Builds a cartridge's audio: numbered songs, fanfares, sound effects and cries, the tables that
 * lead to them, and one long run of sample bytes. Tunes are looked up by label and arranged for a
 * band; effects are either written out as notes or played from a recording. Everything meets in
 * writeSound(), where the sample table and the byte string grow side by side. Each new sample
 * takes its number and offset from what they hold at that moment, so instruments, effects and
 * cries must be added in that order.
 */
#include <cmath>

#include "practice/gen3/arrangement.hpp"
#include "practice/gen3/new_creatures.hpp"
#include "practice/gen3/songs.hpp"
#include "practice/gen3/tables.hpp"
#include "practice/sound/songs.hpp"
#include "practice/words/words.hpp"

namespace practice::gen3 {
namespace {

// Groups of instruments.
constexpr Band VILLAGE{FLUTE, HARP, BASS, STRINGS, 40}, PARLOUR{MUSIC_BOX, HARP, BASS, NOBODY, 30}, KITCHEN{PIANO, HARP, BASS, STRINGS, 30},
    WALKERS{CLARINET, HARP, BASS, STRINGS, 30}, STREET{ACCORDION, PIANO, BASS, NOBODY, 30}, COUNTER{MARIMBA, PIANO, BASS, NOBODY, 26},
    WORKSHOP{CLARINET, PLUCKED, BASS, NOBODY, 26}, DARKNESS{FLUTE, MUSIC_BOX, BASS, CHOIR, 64}, DEPTHS{FLUTE, HARP, BASS, CHOIR, 64},
    SAILORS{ACCORDION, HARP, BASS, STRINGS, 40}, WINTER{MUSIC_BOX, HARP, BASS, CHOIR, 52}, FIGHT{TRUMPET, PLUCKED, BASS, STRINGS, 24},
    AWE{TRUMPET, HARP, BASS, CHOIR, 40}, PARADE{TRUMPET, CLARINET, BASS, STRINGS, 30}, CEREMONY{FLUTE, STRINGS, BASS, CHOIR, 44};

// Ties a constant to a song: `name` gives the number under which the song is stored, `label` is
// what songOf() looks for. The band is a reference, so a row must name a Band that lasts as long
// as the table.
struct Tune {
  std::string_view name, label;
  const Band& band;
};
// Two names may share a song and still differ in sound, since each row is arranged anew:
// Music_FinalBattle is played by FIGHT for MUS_VS_CHAMPION and by AWE for MUS_VS_CLONE_LEGEND. A
// label that songOf() cannot find stops the whole of writeSound().
constexpr Tune TUNES[] = {
    {"MUS_TITLE", "Music_TitleScreen", PARADE},
    {"MUS_INTRO", "Music_IntroBattle", FIGHT},
    {"MUS_HOME_TOWN", "Music_HomeTown", VILLAGE},
    {"MUS_HOUSE", "Music_House", PARLOUR},
    {"MUS_ROUTE", "Music_Routes1", VILLAGE},
    {"MUS_CITY", "Music_Cities1", STREET},
    {"MUS_HEALING_HOUSE", "Music_HealingHouse", VILLAGE},
    {"MUS_SHOP", "Music_Mart", COUNTER},
    {"MUS_LABORATORY", "Music_MentorsLab", WORKSHOP},
    {"MUS_CAVE", "Music_Dungeon1", DARKNESS},
    {"MUS_CYCLING", "Music_BikeRiding", WALKERS},
    {"MUS_SURF", "Music_Surfing", SAILORS},
    {"MUS_UNDERWATER", "Music_Depths", DEPTHS},
    {"MUS_VS_WILD", "Music_Ambush", FIGHT},
    {"MUS_VS_TRAINER", "Music_Duel", FIGHT},
    {"MUS_VS_RIVAL", "Music_RivalBattle", FIGHT},
    {"MUS_VS_LEADER", "Music_GymBattle", FIGHT},
    {"MUS_VS_CHAMPION", "Music_FinalBattle", FIGHT},
    {"MUS_VICTORY_LEADER", "Music_GymWin", PARADE},
    {"MUS_VS_LEGEND", "Music_LegendBattle", AWE},
    {"MUS_VS_ALTFORM", "Music_LegendBattle", AWE},
    {"MUS_VS_CLONE_LEGEND", "Music_FinalBattle", AWE},
    {"MUS_VICTORY", "Music_TrainerWin", PARADE},
    {"MUS_CAUGHT", "Music_WildWin", PARADE},
    {"MUS_EVOLUTION", "Music_Evolution", DARKNESS},
    {"MUS_ENCOUNTER_BOY", "Music_MeetMaleTrainer", WORKSHOP},
    {"MUS_ENCOUNTER_GIRL", "Music_MeetFemaleTrainer", WORKSHOP},
    {"MUS_ENCOUNTER_LAND_TEAM", "Music_MeetVillainDuo", WORKSHOP},
    {"MUS_MOUNTAIN_TOP", "Music_Routes3", PARADE},
    {"MUS_DESERT", "Music_Safari", WALKERS},
    {"MUS_DESERT_ROUTE", "Music_Safari", WALKERS},
    {"MUS_SPLIT_ROUTE", "Music_Routes2", WALKERS},
    {"MUS_SPLIT_WEST", "Music_Routes2", WALKERS},
    {"MUS_SPLIT_EAST", "Music_Routes3", PARADE},
    {"MUS_ABNORMAL_WEATHER", "Music_GymBattle", AWE},
    {"MUS_HALL_OF_FAME", "Music_HallOfFame", CEREMONY},
    {"MUS_CREDITS", "Music_Credits", CEREMONY},
    {"MUS_HELP", "Music_MuseumGuy", WORKSHOP},
    {"MUS_FAIR", "Music_Fair", SAILORS},
    {"MUS_ISLANDS", "Music_Isles", SAILORS},
    {"MUS_PORT", "Music_House2", WORKSHOP},
    {"MUS_FROST", "Music_Frost", WINTER},
    {"MUS_HUSH", "Music_Hush", DARKNESS},
    {"MUS_CHAMBER", "Music_Chamber", DARKNESS},
    {"MUS_MEADOW", "Music_Routes2", WALKERS},
    {"MUS_CRATER", "Music_Cities2", STREET},
    {"MUS_COTTAGE", "Music_House2", KITCHEN},
    {"MUS_LEAGUE", "Music_Gym", PARADE},
    {"MUS_FAIRWEATHER", "Music_Fairweather", VILLAGE},
};

// The first row whose name a constant contains counts. A sound that begins with a letter is a recording; else keys follow each other, "!"
// hisses, "-" holds.
struct SoundEffect {
  // `name` is a part of a constant's name, found anywhere in it, not the whole name.
  std::string_view name, sound;
  // The time that one key takes, in sixtieths of a second at the tempo of beeps(); a recording
  // ignores it.
  int ticks = 2;
};
// Narrow names must stand above the wider ones that they contain: NOT_EFFECTIVE above EFFECTIVE,
// THUNDERSTORM above THUNDER, BALLOON above BALL. Moved below, they would never be reached. For
// the same reason _STOP stands above RAIN, so that a name with both gets the ending and not the
// rain.
constexpr SoundEffect SOUND_EFFECTS[] = {
    {"BALL_TRAY", "Tink"},
    {"BALL_THROW", "Ball_Toss"},
    {"BALL_OPEN", "Ball_Poof"},
    {"BALL_TRADE", "Swap"},
    {"BALL_CLICK", "Switch"},
    {"BALL_BOUNCE", "!54 67"},
    {"BALLOON", "Ball_Poof"},
    {"MUD_BALL", "Collision"},
    {"BALL", "Ball_Toss"},
    {"SELECT", "Press_AB"},
    {"SAVE", "Save"},
    {"TRUCK_MOVE", "!36 !38 !36 !38", 4},
    {"TRUCK", "Push_Boulder"},
    {"_STOP", "96 . . . 91 . . . . 94", 3},
    {"DOOR", "Go_Inside"},
    {"EXIT", "Go_Outside"},
    {"WALL", "Collision"},
    {"LEDGE", "Ledge_Jump"},
    {"BIKE_HOP", "Ledge_Jump"},
    {"BIKE_BELL", "96 91 96"},
    {"BANG", "Faint_Thud"},
    {"WARP_IN", "60 66 72 78 84"},
    {"WARP_OUT", "84 78 72 66 60"},
    {"FALL", "Faint_Fall"},
    {"FAINT", "Faint_Fall"},
    {"PC_OFF", "Withdraw_Deposit"},
    {"PC_", "Start_Menu"},
    {"WIN_OPEN", "Start_Menu"},
    {"ITEMFINDER", "96 - 96 -"},
    {"BOO", "Denied"},
    {"FAILURE", "Denied"},
    {"SUCCESS", "72 79 -", 3},
    {"SHOP", "Purchase"},
    {"USE_ITEM", "Heal_HP"},
    {"MORNING_SUN", "Heal_HP"},
    {"HEAL_BELL", "Heal_Ailment"},
    {"LOW_HEALTH", "86 83 . . . . . . . . . .", 3},
    {"EXP", "60 61 62 63 64 65 66 67 68 69 70 71 72 73 74 75 76 77 78 79 80 81 82 83 84 85 86 87 88 89 90 91 92 93 94 95 96", 3},
    {"SUPER_EFFECTIVE", "Super_Effective"},
    {"NOT_EFFECTIVE", "Not_Very_Effective"},
    {"EFFECTIVE", "Damage"},
    {"POISON", "Not_Very_Effective"},
    {"FLEE", "Run"},
    {"SHINY", "Move_Twinkle"},
    {"MUGSHOT", "Trainer_Appeared"},
    {"TIMEUP", "Trainer_Appeared"},
    {"PUDDLE", "Move_Splash"},
    {"ICE", "!96 96"},
    {"FLUTE", "Kivflute_In_Battle"},
    {"SWITCH", "Switch"},
    {"UNLOCK", "Switch"},
    {"SHIP", "Ship_Horn"},
    {"EGG", "Swap"},
    {"CARD", "Swap"},
    {"DOWNPOUR", "!80 !78", 48},
    {"RAIN", "!90 !88", 48},
    {"THUNDERSTORM", "!80 !78", 48},
    {"BOLT", "Move_Spark"},
    {"THUNDER", "!40 - !34 - !30 - - !28 - - -", 4},
    {"NOTE_C_HIGH", "84", 12},
    {"NOTE_C", "72", 12},
    {"NOTE_D", "74", 12},
    {"NOTE_E", "76", 12},
    {"NOTE_F", "77", 12},
    {"NOTE_G", "79", 12},
    {"NOTE_A", "81", 12},
    {"NOTE_B", "83", 12},
    {"M_CUT", "Move_Slash"},
    {"SCRATCH", "Move_Slash"},
    {"M_DIG", "Push_Boulder"},
    {"ROCK", "Push_Boulder"},
    {"STRENGTH", "Push_Boulder"},
    {"DIVE", "Move_Splash"},
    {"BUBBLE", "Move_Splash"},
    {"FLY", "Move_Gust"},
    {"WIND", "Move_Gust"},
    {"BLIZZARD", "Move_Gust"},
    {"REPEL", "Move_Gust"},
    {"FLAME", "Move_Flame"},
    {"SCENT", "Move_Leaf"},
    {"REFLECT", "Move_Twinkle"},
    {"HEADBUTT", "Peck"},
    {"HORN", "Peck"},
    {"INCREASE", "67 71 74 79 83 86"},
    {"DECREASE", "86 83 79 74 71 67"},
    {"TELEPORT", "60 66 72 78 84 90"},
    {"RAY", "84 78 85 79 86 80 87 81"},
    {"METRONOME", "84 . 79 .", 4},
    {"M_", "!66 72 !60"},
    {"", "Tink"},
};

// Searches the groups in the order given, so if two songs had the same label, the one in the
// earlier group would win. The result refers to the song inside its group, whose storage must
// outlive the call.
const Song& songOf(std::string_view label) {
  for (auto group : {placeSongs(), roadSongs(), battleSongs(), sceneSongs(), laterSongs(), isleSongs()})
    for (const Song& song : group)
      if (song.label == label) return song;
  // Nobody here catches this, and the cartridge gets its files only at the end of writeSound(), so
  // a wrong label leaves no half-written audio.
  throw std::runtime_error("no song called " + std::string(label));
}

// One command of a track: the ticks to wait since the row before it, its name, then its values.
// row(4, "note", {60, 127, 2}) becomes the list 4, "note", 60, 127, 2.
Value row(int wait, std::string_view name, std::initializer_list<Value> values) {
  auto made = list({wait, name});
  for (const Value& value : values) made->append(value);
  return made;
}

// The tracks choose their voices by place in `voices`, counted from 1, so the two lists must be
// made to fit each other.
Value effect(Value voices, Value tracks, int player, double seconds, bool round) {
  return table({{"kind", "se"}, {"player", player}, {"duration", seconds}, {"loop", round}, {"voices", voices}, {"tracks", tracks}});
}

// One voice, and a hiss beside it.
Value beeps(const SoundEffect& written, int player, bool round) {
  // 150 beats a minute of 24 ticks each make 60 ticks a second: a key of 2 ticks lasts a thirtieth
  // of a second, one of 48 lasts 0.8 seconds.
  constexpr int TEMPO = 150, TICKS = 24;
  auto tones = list({row(0, "tempo", {TEMPO}), row(0, "voice", {1}), row(0, "volume", {127})}),
       hisses = list({row(0, "voice", {2}), row(0, "volume", {round ? 56 : 127})});  // the rain goes on for long, so it is softer
  // `at` is the time of the present key; `tone` and `hiss` are the times of the last note in each
  // track. Rows hold waits and not times, so each track needs a memory of its own.
  int at = 0, tone = 0, hiss = 0;
  const auto keys = split(written.sound, ' ');
  for (size_t i = 0; i < keys.size(); ++i, at += written.ticks) {
    // Both marks add no row but still take their time, since `continue` runs the step that moves
    // `at` on.
    if (keys[i] == "-" || keys[i] == ".") continue;
    // Also used as a number further down: substr(noise) skips one character of a hiss, so "!54" is
    // read as 54, and none of a tone.
    const bool noise = keys[i][0] == '!';
    int& last = noise ? hiss : tone;
    int ticks = written.ticks;
    // Looks ahead for holds, which lengthen just the key right before them. With 2 ticks a key,
    // "96 - 96 -" gives two notes of 4 ticks, at 0 and at 4.
    for (size_t next = i + 1; next < keys.size() && keys[next] == "-"; ++next) ticks += written.ticks;
    (noise ? hisses : tones)->append(row(at - last, "note", {std::stoi(keys[i].substr(noise)), 127, ticks}));
    last = at;
  }
  // The last wait runs to the end of the written sound, so that closing rests and holds count. A
  // loop's value equals the number of setup rows above the first note: three here, but two for the
  // hisses, which set no tempo. Another setup row would have to change it.
  tones->append(round ? row(at - tone, "loop", {3}) : row(at - tone, "end", {}));
  hisses->append(round ? row(at - hiss, "loop", {2}) : row(at - hiss, "end", {}));
  // Turns ticks into seconds: "72 79 -" at 3 ticks a key is 9 ticks, or 0.15 seconds.
  return effect(list({table({{"type", "square"}, {"duty", 1}}), table({{"type", "noise"}})}), list({tones, hisses}), player,
                at * 60. / TICKS / TEMPO, round);
}

// Three notes at once: one alone is not played at full level, since sixteen must fit.
Value played(int sample, double seconds, double loudness, int player) {
  constexpr int TEMPO = 150;
  // Rounded up, so that the notes do not end before the recording does: 0.51 seconds are 30.6
  // ticks and become 31.
  const int ticks = int(std::ceil(seconds * TEMPO * 24 / 60));
  // A loudness of 0.5 gives 0.6 of 127, cut to 76; from five sixths upwards the volume stays at
  // 127.
  auto rows = list({row(0, "tempo", {TEMPO}), row(0, "voice", {1}), row(0, "volume", {int(127 * std::min(1., loudness * 1.2))})});
  for (int i = 0; i < 3; ++i) rows->append(row(0, "note", {60, 127, ticks}));
  rows->append(row(ticks, "end", {}));
  return effect(list({table({{"type", "sample"}, {"sample", sample}})}), list({rows}), player, seconds, false);
}

}  // namespace

// Gathers everything in memory and writes three files at the end. `songs` is keyed by the numbers
// of the constants, for music, fanfares and effects alike.
void writeSound(Cartridge& cartridge, const Constants& constants, const World& world) {
  auto songs = table(), fanfares = table(), mapSongs = table(), cryIds = table(), cries = table(), samples = table();
  std::string bytes;
  // Must come before the effects and cries, which count their sample numbers and offsets on from
  // whatever the table and the bytes hold by then.
  recordBand(*samples, bytes);
  for (const Tune& tune : TUNES) songs->set(constants.of(tune.name), arranged(songOf(tune.label), tune.band));
  for (const Song& song : fanfareSongs()) {
    // A fanfare's label is itself the name of its constant, so no table like TUNES is needed.
    Value made = fanfare(song, song.label == "MUS_KIV_FLUTE" ? VILLAGE : PARADE);
    songs->set(constants.of(song.label), made);
    fanfares->set(constants.of(song.label), table({{"frames", made["fanfareFrames"]}}));
  }
  // Effects that share a recording share its sample: the bytes are stored once for each sound,
  // however many constants lead to it.
  std::map<std::string_view, std::pair<int, Recording>> recorded;
  for (const auto& [name, number] : constants.songs()) {
    if (!name.starts_with("SE_")) continue;
    // The result is used without a test for the end, so some row must match each name that begins
    // with SE_.
    auto written = std::ranges::find_if(SOUND_EFFECTS, [&](const SoundEffect& e) { return name.find(e.name) != std::string::npos; });
    // Whole names are compared, so a longer name such as one ending in _STOP is not repeated.
    // Other effects go to player 1 if their number is even and to player 2 if it is odd.
    const bool round = name == "SE_RAIN" || name == "SE_DOWNPOUR" || name == "SE_THUNDERSTORM" || name == "SE_LOW_HEALTH";
    // On the third player rain goes on until its own end effect, and no script waits for a sound that repeats there.
    const int player = round || name.ends_with("_STOP") ? 3 : number % 2 + 1;
    if (!std::isalpha(written->sound[0])) {
      songs->set(number, beeps(*written, player, round));
      continue;
    }
    // An entry that exists is left alone; `isNew` tells whether sample and recording still have to
    // be filled in.
    auto [at, isNew] = recorded.try_emplace(written->sound);
    auto& [sample, recording] = at->second;
    if (isNew) {
      recording = effectOf(written->sound);
      sample = int(samples->length()) + 1;
      // The offset is the length of the bytes before this recording is added, so this must stay
      // above the line that appends it.
      samples->set(sample, table({{"freq", EFFECT_RATE}, {"offset", bytes.size()}, {"length", recording.bytes.size()}}));
      bytes += recording.bytes;
    }
    // Takes one byte for one moment of sound: bytes divided by the rate give the seconds.
    songs->set(number, played(sample, double(recording.bytes.size()) / EFFECT_RATE, recording.loudness, player));
  }
  for (const Place& place : world.places) mapSongs->set(Value(std::string(world.prefix) + std::string(place.id)), constants.of(place.song));

  // Must be read after the last effect and before the first cry. If 40 samples exist by now, the
  // first cry is sample 41 but cry number 1.
  const int recordings = int(samples->length());
  for (const auto& [species, words] : allCreatures()) {
    std::string cry = cryOf(words);
    int id = int(samples->length()) + 1;
    samples->set(id, table({{"freq", CRY_RATE}, {"offset", bytes.size()}, {"length", cry.size()}}));
    // Two steps lead to a cry: cryIds gives a species its cry number, and `cries` gives that
    // number its sample.
    cries->set(id - recordings, table({{"sampleId", id}}));
    cryIds->set(species, id - recordings);
    bytes += cry;
  }
  auto roles = table();
  // Lets the program ask for music by its purpose. MUS_HEAL and MUS_LEVEL_UP have no row in TUNES,
  // so their songs must come from fanfareSongs().
  constexpr std::pair<std::string_view, std::string_view> ROLES[] = {
      {"title", "MUS_TITLE"},
      {"introBattle", "MUS_INTRO"},
      {"heal", "MUS_HEAL"},
      {"evolution", "MUS_EVOLUTION"},
      {"levelUp", "MUS_LEVEL_UP"},
      {"battleWild", "MUS_VS_WILD"},
      {"battleTrainer", "MUS_VS_TRAINER"},
      {"battleLeader", "MUS_VS_LEADER"},
      {"battleChampion", "MUS_VS_CHAMPION"},
      {"battleRival", "MUS_VS_RIVAL"},
      {"battleLegend", "MUS_VS_LEGEND"},
      {"battleAltForm", "MUS_VS_ALTFORM"},
      {"battleCloneLegend", "MUS_VS_CLONE_LEGEND"},
      {"victoryWild", "MUS_CAUGHT"},
      {"victoryTrainer", "MUS_VICTORY"},
      {"victoryLeader", "MUS_VICTORY_LEADER"},
      {"victoryChampion", "MUS_VICTORY_LEADER"},
      {"mentorRoute", "MUS_ROUTE"},
  };
  for (auto [role, song] : ROLES) roles->set(role, constants.of(song));
  const std::string folder = ROOT + "audio/";
  cartridge.data(
      folder + "index.tdat",
      table(
          {{"fanfares", fanfares}, {"roles", roles}, {"mapSongs", mapSongs}, {"cryIds", cryIds}, {"cries", cries}, {"samples", samples}}));
  cartridge.data(folder + "songs.tdat", songs);
  // The offsets in the index count from the start of this file, so nothing may be put before or
  // between these bytes.
  cartridge.bytes(folder + "samples.bin", bytes);
}

}  // namespace practice::gen3
