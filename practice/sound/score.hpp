// Songs as text, and what becomes of them: notes in time, for checks, and events for `ChipAsm`.
//
// A tune is written in letters: "o5 l8 c d+ e4. r | g2^8 r4." is octave, usual length, notes with their own lengths and dots, rests,
// bars (each must be full) and ties; "<" and ">" change the octave. A figure begins with "~" and is a bar drawn as a grid, taken again
// for every bar: digits are the chord's tones upwards from the part's floor, r t q s o root, third, fifth, seventh and octave,
// "-" holds, "." rests. Drums are grids of k s h o t c. "@" changes the voice: v12.3 volume and fade, d2 duty, b8.2.3 vibrato,
// w1.4 wave level and table, g6 a gap behind every note, t6 one between equal notes, f48 the floor.
#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "base/value.hpp"

namespace practice {

constexpr int QUARTER = 48, MOST_SECTIONS = 6;

struct Part {
  int channel = 0;  // 1, 2 square, 3 wave, 4 drums
  std::string_view voice;
  std::array<std::string_view, MOST_SECTIONS> sections;  // tune or figure of A, B, C …; empty: silent
};

struct Song {
  std::string_view label, key;  // "F", "Em"
  int beatsPerMinute, beats;
  std::string_view order;                              // sections; small letters in front play once, then the rest goes round
  std::array<std::string_view, MOST_SECTIONS> chords;  // "F | Dm7 C" by bars
  std::array<Part, 4> parts;
};

struct Chord {
  int root = 0, bass = 0;      // 0 = C
  std::vector<int> intervals;  // from the root, ascending
};

struct Note {
  static constexpr int REST = -1;
  int at = 0, length = 0;  // in 48ths of a quarter
  int pitch = REST;        // 60 = middle C; a drum's instrument
};

// One part's section: notes without holes, and changes of the voice in between.
struct Line {
  struct Step {
    Note note;
    std::string_view voice;  // a change in place of a note
  };
  std::vector<Step> steps;
  int length = 0;
};

int barLength(const Song& song);
std::vector<std::pair<int, Chord>> chordsOf(const Song& song, int section);  // with the place where each begins
Line lineOf(const Song& song, const Part& part, int section);

// The channel records of `ChipAsm`, in the order of the song's parts; the first one sets the tempo.
std::vector<base::Value> channelsOf(const Song& song);

// Events that play a tune on an effect channel at so many frames a quarter.
base::Value effectTune(int channel, int framesPerQuarter, std::string_view tune);

}  // namespace practice
