// The music of the practice editions as the synthesiser reads it, and by the rules of music: do its parts stay together, in its key, above
// its bass, and is no song the twin of another?
#include "practice/sound/practice_sound.hpp"

#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "base/table.hpp"
#include "practice/gen3/songs.hpp"
#include "practice/sound/effects.hpp"
#include "practice/sound/songs.hpp"
#include "sound/chip_synth_engine.hpp"

namespace practice {

static std::vector<Song> allSongs() {
  std::vector<Song> all;
  for (auto group : {placeSongs(), roadSongs(), battleSongs(), sceneSongs()}) all.insert(all.end(), group.begin(), group.end());
  return all;
}

// With those that only later generations have.
static std::vector<Song> allTunes() {
  std::vector<Song> all = allSongs();
  all.insert(all.end(), laterSongs().begin(), laterSongs().end());
  all.insert(all.end(), gen3::isleSongs().begin(), gen3::isleSongs().end());
  return all;
}

// Capital letters in the order mark sections that are repeated; an order in small letters alone
// plays through once.
static bool goesRound(const Song& song) { return song.order.find_first_of("ABCDEF") != song.order.npos; }

// The songs and effects of one edition together with a synthesiser that works from memory. The
// loader always fails, so the constructor must hand over the program bytes before an engine can
// read them.
struct Studio {
  Studio() {
    banks = sound::SoundBanks::of(made.audio);
    banks.programBytes = std::make_shared<std::string>(made.bytes);
  }
  sound::SoundHeader header(const char* kind, std::string_view name) { return sound::SoundHeader::of(made.audio[kind][name]).value(); }

  PracticeSound made = practiceSound("tobrin");
  sound::SoundBanks banks;
  sound::ChipSynth synth{[](const std::string&, const std::string&) -> base::Result<std::string> { return base::fail("all in memory"); }};
};

// The notes of a part in the order of the song, and the song's length until it begins to go round.
static std::vector<int> pitchesOf(const Song& song, const Part& part, int& length) {
  std::vector<int> pitches;
  length = 0;
  for (char letter : song.order) {
    // Setting bit 0x20 makes a capital small, so that 'C' and 'c' both give section 2.
    Line line = lineOf(song, part, (letter | 0x20) - 'a');
    length += line.length;
    for (const Line::Step& step : line.steps) {
      // A step that carries a voice is no note, and rests are left out because the synthesiser's
      // events are compared by tones and drums alone.
      if (step.voice.empty() && step.note.pitch != Note::REST) pitches.push_back(step.note.pitch);
    }
  }
  return pitches;
}

TEST(PracticeSound, ProgramsPlayWhatIsWritten) {
  Studio studio;
  for (const Song& song : allSongs()) {
    sound::PlayOptions once;
    // With loops the reading of events below would not come to an end.
    once.allowLoops = false;
    auto engine = studio.synth.newEngine(studio.banks, studio.header("songs", song.label), once).value();
    ASSERT_GE(engine->channels.size(), 3u) << song.label;
    for (size_t i = 0; i < engine->channels.size(); ++i) {
      sound::Channel& channel = engine->channels[i];
      int length = 0;
      auto written = pitchesOf(song, song.parts[i], length);
      std::vector<int> played;
      while (auto event = channel.nextEvent()) {
        using Kind = sound::ChannelEvent::Kind;
        // The pitch of a drum is not compared: one with samples takes over the number written at
        // its place, an empty one counts as 0. So this checks that drums are there, in the right
        // number, and not silent.
        if (event->kind == Kind::Drum) played.push_back(event->ring.drum->empty() ? 0 : written[played.size()]);
        if (event->kind != Kind::Tone) continue;
        // The Game Boy's formula from register to frequency; the wave channel, 3, sounds an octave
        // lower for the same value. Register 1750 on a pulse channel gives 131072 / 298, about
        // 439.8 Hz.
        double hertz = (song.parts[i].channel == 3 ? 65536 : 131072) / (2048.0 - event->frequency);
        // 440 Hz is pitch 69 and an octave is 12 steps. Rounding takes away the small error of the
        // register, so 439.8 Hz is 69 too.
        played.push_back(int(std::lround(69 + 12 * std::log2(hertz / 440))));
      }
      EXPECT_EQ(played, written) << song.label << ", part " << i + 1;
      // All parts take the same time, to the tick: they meet where the song goes round.
      EXPECT_EQ(channel.timeTicks(), int64_t(length) * engine->tempo) << song.label << ", part " << i + 1;
      // 15360 time ticks are a second, 60 frames of 256. A song that goes round must last at least
      // 30 seconds before it does.
      EXPECT_GE(double(channel.timeTicks()) / 15360, goesRound(song) ? 30 : 0) << song.label;
    }
  }
}

// Tells whether a pitch belongs to the key. Bit n of MAJOR stands for the note n semitones above
// the tonic. A minor key is treated as the major key three semitones higher with the same notes:
// "Am" gives 9 + 3 = 12, so pitch 60 falls on bit 0 and fits, while 61 falls on bit 1 and does
// not. A 'b' after the letter lowers the tonic by one. Adding 24 keeps the remainder from going
// negative.
static bool inScale(int pitch, std::string_view key) {
  static constexpr int TONICS[] = {9, 11, 0, 2, 4, 5, 7}, MAJOR = 0b101010110101;
  int tonic = TONICS[key[0] - 'A'] + (key.ends_with('m') ? 3 : 0) - (key.substr(0, 2).ends_with('b') ? 1 : 0);
  return MAJOR >> ((pitch - tonic + 24) % 12) & 1;
}

// A pitch fits in any octave if its distance from the root is one of the chord's intervals. The
// bass note counts as well, even if it lies outside them.
static bool inChord(int pitch, const Chord& chord) {
  int interval = (pitch - chord.root + 12) % 12;
  return pitch % 12 == chord.bass || std::find(chord.intervals.begin(), chord.intervals.end(), interval) != chord.intervals.end();
}

static int soundingAt(const Line& line, int at) {
  for (const Line::Step& step : line.steps) {
    // A note holds from its start up to but not including its end, so where two notes meet the
    // later one is found.
    if (step.voice.empty() && step.note.at <= at && at < step.note.at + step.note.length) return step.note.pitch;
  }
  return Note::REST;
}

TEST(PracticeSound, TunesFitKeyAndBass) {
  for (const Song& song : allTunes()) {
    int notes = 0, strange = 0, strong = 0, rough = 0;
    // Sections are filled from the front; the first one without chords ends the song.
    for (int section = 0; section < MOST_SECTIONS && !song.chords[section].empty(); ++section) {
      auto chords = chordsOf(song, section);
      // Finds the first chord that begins after the given time and steps back to the one before
      // it. This needs a chord at the very start of the section, or there would be nothing to step
      // back to.
      auto chordAt = [&](int at) {
        auto next = std::find_if(chords.begin(), chords.end(), [&](auto& entry) { return entry.first > at; });
        return std::prev(next)->second;
      };
      for (int part = 0; part < 3; ++part) {
        for (const Line::Step& step : lineOf(song, song.parts[part], section).steps) {
          if (!step.voice.empty() || step.note.pitch == Note::REST) continue;
          ++notes;
          // Strange is a note outside both the key and the chord of its moment, so a borrowed
          // chord may bring its own notes along.
          strange += !inScale(step.note.pitch, song.key) && !inChord(step.note.pitch, chordAt(step.note.at));
        }
      }
      Line melody = lineOf(song, song.parts[0], section), bass = lineOf(song, song.parts[2], section);
      // Compares melody and bass on the strong beats: twice a bar in four-beat time, otherwise at
      // the start of each bar.
      for (int at = 0; at < melody.length; at += barLength(song) / (song.beats == 4 ? 2 : 1)) {
        int above = soundingAt(melody, at), below = soundingAt(bass, at);
        if (above == Note::REST || below == Note::REST) continue;
        ++strong;
        // Bit n stands for an interval of n semitones, here 0, 3, 4, 7, 8 and 9. A melody note 67
        // over a bass of 60 gives 7 and passes; 65 gives 5 and is rough unless the chord contains
        // it.
        static constexpr int CONSONANT = 0b1110011001;  // unison, thirds, fifth, sixths
        rough += !(CONSONANT >> (above - below + 120) % 12 & 1) && !inChord(above, chordAt(at));
      }
    }
    // At most one note in 50 may be strange, and below at most one strong beat in ten may be
    // rough.
    EXPECT_LE(strange * 50, notes) << song.label;
    EXPECT_LE(rough * 10, strong) << song.label;
  }
}

TEST(PracticeSound, NoTwoSongsAreAlike) {
  std::map<std::vector<int>, std::string_view> openings;  // six steps of a melody, at any height
  for (const Song& song : allTunes()) {
    int length = 0;
    auto pitches = pitchesOf(song, song.parts[0], length);
    std::vector<int> steps;
    // Differences instead of pitches make transposed openings equal: 60 62 64 and 65 67 69 both
    // begin 2, 2. Six steps need a melody of at least seven notes.
    for (size_t i = 1; i <= 6; ++i) steps.push_back(pitches[i] - pitches[i - 1]);
    // emplace keeps the earlier entry, so the message can name the song that came first.
    auto [twin, isNew] = openings.emplace(steps, song.label);
    EXPECT_TRUE(isNew) << song.label << " begins like " << twin->second;
  }
}

// The ear knows a song again by its chords, too: a chain of eight, as degrees of the key, belongs to one section alone.
TEST(PracticeSound, NoTwoSongsShareTheirChords) {
  using Degree = std::pair<int, bool>;  // from the key's note; minor
  std::map<std::vector<Degree>, std::string> chains;
  for (const Song& song : allTunes()) {
    // Reads the key as if it were the only chord of a song, to get its root from the same parser:
    // "Am" gives A.
    const int tonic = chordsOf({.beats = 4, .chords = {song.key}}, 0)[0].second.root;
    for (int section = 0; section < MOST_SECTIONS && !song.chords[section].empty(); ++section) {
      std::vector<Degree> degrees;
      // Counting roots from the tonic makes the same progression equal in different keys. A third
      // of 3 semitones marks a minor chord.
      for (const auto& [at, chord] : chordsOf(song, section)) degrees.emplace_back((chord.root - tonic + 12) % 12, chord.intervals[1] == 3);
      const std::string where = std::string(song.label) + " " + char('A' + section);
      // Every run of eight neighbouring chords is a chain; a section with fewer has none.
      for (size_t i = 0; i + 8 <= degrees.size(); ++i) {
        auto [twin, isNew] = chains.emplace(std::vector(degrees.begin() + long(i), degrees.begin() + long(i) + 8), where);
        // A section may repeat its own chain, so meeting the same place again is no fault.
        EXPECT_TRUE(isNew || twin->second == where) << where << " goes like " << twin->second;
      }
    }
  }
}

static int loudest(const host::SoundData& data, size_t from = 0) {
  int peak = 0;
  // Widened to int before abs, because the lowest 16-bit value has no positive counterpart in 16
  // bits.
  for (size_t i = from; i < data.samples.size(); ++i) peak = std::max(peak, std::abs(int(data.samples[i])));
  return peak;
}

TEST(PracticeSound, JinglesDieAway) {
  Studio studio;
  for (const Effect& effect : effects()) {
    // Only effects whose first part begins with '&' are held to this rule.
    if (effect.parts[0].text[0] != '&') continue;
    auto data = studio.synth.renderEffectData(studio.banks, studio.header("sfx", effect.name)).value();
    // Start of the last thirtieth of a second: 44100 / 30 * 2 = 2940 samples in stereo. The min
    // keeps a shorter effect from going below 0; it is then measured whole.
    const size_t last = data->samples.size() - std::min(data->samples.size(), size_t(data->rate / 30 * data->channels));
    // The tail must stay below 35 percent of the loudest sample.
    EXPECT_LT(loudest(*data, last) * 100 / loudest(*data), 35) << effect.name;
  }
}

TEST(PracticeSound, CriesAreAboutEquallyLoud) {
  Studio studio;
  const int voices = int(studio.made.voices.table()->length());
  for (int number = 1; number <= 171; ++number) {
    base::Value cry = studio.made.cry(number);
    sound::PlayOptions options;
    // Cries share headers and differ by pitch and length, so both must go into the options or the
    // wrong sound would be measured.
    options.frequencyOffset = cry["pitch"].whole();
    options.cryLength = cry["length"].whole();
    const int peak = loudest(**studio.synth.renderEffectData(studio.banks, *sound::SoundHeader::of(cry["header"]), options));
    EXPECT_GT(peak, 12000) << number << ", kind " << number % voices;
    EXPECT_LT(peak, 32000) << number << ", kind " << number % voices;
  }
}

TEST(PracticeSound, EverythingSoundsAndNothingClips) {
  Studio studio;
  for (const Song& song : allSongs()) {
    auto engine = studio.synth.newEngine(studio.banks, studio.header("songs", song.label)).value();
    // A song that goes round fills 30 seconds; one that plays once is heard for 2, so that its end
    // does not count as a long silence.
    auto data = studio.synth.soundData(*engine, size_t(goesRound(song) ? 30 : 2) * 44100, 1).value();
    int silent = 0, longest = 0, clipped = 0;
    for (int value : data.samples) {
      // Counts samples quieter than 300 in a row; a louder one starts the count again.
      silent = std::abs(value) < 300 ? silent + 1 : 0;
      longest = std::max(longest, silent);
      clipped += std::abs(value) == 32767;
    }
    EXPECT_LT(longest, 44100 / 2) << song.label;
    EXPECT_EQ(clipped, 0) << song.label;
  }
  for (const auto& [name, definition] : *studio.made.audio["sfx"].table()) {
    auto data = studio.synth.renderEffectData(studio.banks, *sound::SoundHeader::of(definition)).value();
    ASSERT_TRUE(data) << name.text();
    EXPECT_LT(data->duration(), 4) << name.text();
    EXPECT_GT(*std::max_element(data->samples.begin(), data->samples.end()), 4000) << name.text();
    // Headers lie a multiple of three bytes from 0x4000: 0x4003 leaves the same remainder of 1,
    // 0x4002 does not.
    EXPECT_EQ(definition["address"].whole() % 3, 0x4000 % 3) << name.text();
  }
}

TEST(PracticeSound, TheTableNamesWhatIsThere) {
  PracticeSound made = practiceSound("vessik");
  for (const char* kind : {"mapSongs", "battle"}) {
    for (const auto& [key, label] : *made.audio[kind].table()) EXPECT_TRUE(made.audio["songs"][label.text()].isTable()) << key.text();
  }
  // A cry is told apart by header address, pitch and length together; 400 entries in the set mean
  // that no two numbers share all three.
  std::set<std::array<int, 3>> cries;
  for (int number = 1; number <= 400; ++number) {
    base::Value cry = made.cry(number);
    cries.insert({cry["header"]["address"].whole(), cry["pitch"].whole(), cry["length"].whole()});
  }
  EXPECT_EQ(cries.size(), 400u);
}

// TARNWICK_SOUNDS=<folder> writes everything there, to be listened to.
static void writeWav(const std::string& path, const host::SoundData& data) {
  auto size = uint32_t(data.samples.size() * 2), rate = uint32_t(data.rate);
  // The 44 bytes of a WAV header as little-endian words, written as they lie in memory. 0x00020001
  // packs PCM and two channels, 0x00100004 packs 4 bytes per frame and 16 bits per sample, so the
  // data must be stereo.
  const uint32_t head[] = {0x46464952, size + 36, 0x45564157, 0x20746D66, 16, 0x00020001, rate, rate * 4, 0x00100004, 0x61746164, size};
  std::ofstream file(path, std::ios::binary);
  file.write(reinterpret_cast<const char*>(head), sizeof head);
  file.write(reinterpret_cast<const char*>(data.samples.data()), size);
}

TEST(PracticeSound, WavFiles) {
  const char* folder = std::getenv("TARNWICK_SOUNDS");
  // Without the variable the test passes and writes nothing.
  if (!folder) return;
  Studio studio;
  auto path = [&](std::string_view name) { return std::string(folder) + "/" + std::string(name) + ".wav"; };
  for (const auto& [label, definition] : *studio.made.audio["songs"].table()) {
    // Loops stay allowed here, so that a song that goes round can fill the 50 seconds.
    auto engine = studio.synth.newEngine(studio.banks, *sound::SoundHeader::of(definition)).value();
    writeWav(path(label.text()), studio.synth.soundData(*engine, 50 * 44100).value());
  }
  for (const auto& [name, definition] : *studio.made.audio["sfx"].table()) {
    writeWav(path(name.text()), **studio.synth.renderEffectData(studio.banks, *sound::SoundHeader::of(definition)));
  }
  for (int number = 1; number <= 26; ++number) {
    base::Value cry = studio.made.cry(number);
    sound::PlayOptions options;
    options.frequencyOffset = cry["pitch"].whole();
    options.cryLength = cry["length"].whole();
    writeWav(path("cry_" + std::to_string(number)),
             **studio.synth.renderEffectData(studio.banks, *sound::SoundHeader::of(cry["header"]), options));
  }
}

}  // namespace practice
