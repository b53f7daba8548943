/*
 * Turns the parts of a song into a table of timed tracks, one for each instrument that has
 * something to play. Arranger does its work while it is constructed: it picks a player for a part,
 * walks the song's order of sections once per player, and lets a writer for melody, drums or
 * chords add the notes of each section. Voices and tracks are appended in pairs, so the number in
 * a track's "voice" row is its place in the list of voices. The two public functions run the same
 * arrangement and differ in what they add to the finished table.
 */
#include "practice/gen3/arrangement.hpp"

#include <algorithm>
#include <cmath>

namespace practice::gen3 {
namespace {

using base::list;
using base::Ref;
using base::Table;
using base::table;
using base::Value;

constexpr int TICKS = 24;  // of a quarter note

class Track {
 public:
  // A row holds the wait since the row before, not its own time, so calls must come in order of
  // `at`: rows at 0, 12 and 12 are stored with 0, 12 and 0.
  void add(int at, std::string_view name, std::initializer_list<Value> values) {
    auto made = list({at - last_, name});
    for (const Value& value : values) made->append(value);
    rows_->append(made);
    last_ = at;
  }
  // Callers take a tick off the length to part the notes, which can leave 0 for a very short one;
  // hence the lower limit of 1.
  void note(int at, int key, int velocity, int ticks) {
    add(at, "note", {key, velocity, std::max(1, ticks)});
    sounds_ = true;
  }
  bool sounds() const { return sounds_; }
  int rows() const { return int(rows_->length()); }
  Ref<Table> table() const { return rows_; }

 private:
  Ref<Table> rows_ = list();
  int last_ = 0;
  bool sounds_ = false;
};

class Arranger {
 public:
  Arranger(const Song& song, const Band& band) : song_(song) {
    for (const Part& part : song.parts) {
      const Player players[] = {{band.tune, 127, 6}, {band.second, 104, -18}, {band.bass, 116, 0}};
      // Drums get a track each, and each track picks its own hits out of the same part; their
      // pitches count from 1 for KICK.
      if (part.channel == 4)
        for (int drum = KICK; drum <= CRASH; ++drum)
          play({Instrument(drum), 127, 0}, [&](Track& track, int section, int at) { drums(track, part, section, at, drum - KICK + 1); });
      else if (part.channel)
        play(players[part.channel - 1], [&](Track& track, int section, int at) { notes(track, part, section, at); });
    }
    if (band.chords) play({band.chords, 56, 12}, [&](Track& track, int section, int at) { chords(track, section, at); });
    made_ = table({{"duration", length_ * 60. / TICKS / song.beatsPerMinute},
                   {"loop", goesRound_},
                   {"reverb", band.room},
                   {"voices", voices_},
                   {"tracks", tracks_}});
  }
  Ref<Table> made() const { return made_; }

 private:
  struct Player {
    Instrument instrument;
    int volume, pan;
  };

  // Sections with small letters are played once, the rest repeats.
  template <class Write>
  void play(const Player& player, Write write) {
    Track track;
    // A silent track is thrown away below, so the tempo goes to each new track until one has been
    // kept.
    if (tracks_->length() == 0) track.add(0, "tempo", {song_.beatsPerMinute});
    track.add(0, "voice", {int(voices_->length()) + 1});
    track.add(0, "pan", {player.pan});
    int at = 0, round = 0;
    for (char letter : song_.order) {
      const int section = (letter | 0x20) - 'a';
      // The first capital marks where the repeat begins. Volume and bend are set again there, so a
      // jump back finds them as they were.
      if (letter >= 'A' && letter <= 'Z' && !round) {
        track.add(at, "volume", {player.volume});
        track.add(at, "bend", {0});  // without a wait, which would be rounded anew each time and pull the tracks apart
        // The count of rows so far, which is above 0 here, so later capitals don't move the mark.
        round = track.rows();
      } else if (at == 0) {
        track.add(0, "volume", {player.volume});
      }
      write(track, section, at);
      at += lengthOf(section);
    }
    if (!track.sounds()) return;
    if (round)
      track.add(at, "loop", {round});
    else
      track.add(at, "end", {});
    goesRound_ = round;
    length_ = at;
    voices_->append(voiceOf(player.instrument));
    tracks_->append(track.table());
  }

  // The first part sets the length of a section for all players, which keeps the tracks together;
  // it needs at least one step.
  int lengthOf(int section) const {
    const Line::Step last = lineOf(song_, song_.parts[0], section).steps.back();
    return (last.note.at + last.note.length) / 2;
  }

  // The first beat leads, then the one in the middle; notes between the beats are played lightly.
  int accent(int at) const {
    const int inBar = at % barLength(song_);
    return inBar == 0 ? 127 : song_.beats == 4 && inBar == 2 * QUARTER ? 119 : inBar % QUARTER == 0 ? 111 : 98;
  }

  void notes(Track& track, const Part& part, int section, int at) const {
    for (const auto& [note, voice] : lineOf(song_, part, section).steps)
      if (voice.empty() && note.pitch != Note::REST) track.note(at + note.at / 2, note.pitch, accent(note.at), note.length / 2 - 1);
  }

  void drums(Track& track, const Part& part, int section, int at, int drum) const {
    for (const auto& [note, voice] : lineOf(song_, part, section).steps)
      if (voice.empty() && note.pitch == drum) track.note(at + note.at / 2, 60, accent(note.at), 2 * TICKS);
  }

  // Places each tone of a chord nearest to the last chord, between G and the next F sharp. A chord of four tones goes without its fifth.
  void chords(Track& track, int section, int at) const {
    // With 55 as the floor, a tone 4 above root 0 becomes 55 + (4 - 7 + 24) % 12 = 64. The 24
    // keeps the remainder from going negative.
    constexpr int FLOOR = 55;
    const auto chords = chordsOf(song_, section);
    for (size_t i = 0; i < chords.size(); ++i) {
      const auto& [from, chord] = chords[i];
      const int to = i + 1 < chords.size() ? chords[i + 1].first / 2 : lengthOf(section);
      for (size_t tone = 0; tone < chord.intervals.size(); ++tone)
        if (tone != 2 || chord.intervals.size() == 3)
          track.note(at + from / 2, FLOOR + (chord.root + chord.intervals[tone] - FLOOR % 12 + 24) % 12, 100, to - from / 2 - 1);
    }
  }

  const Song& song_;
  Ref<Table> tracks_ = list(), voices_ = list(), made_;
  bool goesRound_ = false;
  int length_ = 0;
};

}  // namespace

Value arranged(const Song& song, const Band& band) {
  auto made = Arranger(song, band).made();
  made->set("kind", "song");
  made->set("player", 1);
  return made;
}

Value fanfare(const Song& song, const Band& band) {
  auto made = Arranger(song, band).made();
  made->set("kind", "fanfare");
  made->set("player", 2);
  // Rounded up at 60 frames a second, so the wait is not shorter than the music: 2.01 seconds give
  // 121 frames.
  made->set("fanfareFrames", int(std::ceil(made->get("duration").number() * 60)));
  return made;
}

}  // namespace practice::gen3
