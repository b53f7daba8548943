// The instruments and scores of the storage box. A score is short: a melody and patterns that take their notes from the chords.
#pragma once

#include <span>
#include <string_view>

namespace box::songs {

enum class Wave { Sine, Pulse, Triangle, Saw, Modulated, Harp };

struct Instrument {  // times in seconds
  std::string_view name;
  Wave wave;
  double attack, release;
  double decay = 0, sustain = 0;        // a fall to a level that holds
  double fading = 0;                    // or one that never ends
  double gate = 0.92;                   // so much of a note is held
  double lowpass = 0;                   // Hz; 0: none
  double vibrato = 0, vibratoRate = 0;  // semitones, Hz
  double duty = 0.5, detune = 0;        // cents between two oscillators; 0: one
  double secondHarmonic = 0, brightness = 0;
  double ratio = 0, index = 0, indexDecay = 0;  // of the modulator
};

enum class Role { Chord, Bass, Drum };

// One character a step, repeated: "." is silence, "-" holds what came before.
//   bass:  r root, f fifth, o octave, t third, w on the way to the next chord
//   chord: c all of it, 1 2 3 … its notes upwards
//   drum:  which one; a capital is louder
struct Part {
  Role role;
  std::string_view instrument, pattern;
  int octave;
  double volume, pan = 0, send = 0;
};

struct Song {
  std::string_view name;
  double bpm;
  int stepsPerBeat;
  double swing;                     // odd steps come later by so much of a step
  std::string_view chords, melody;  // "Bb:4": a chord or a note, and how many steps it lasts
  std::string_view lead;
  int octave;
  double volume, pan, send;
  struct Echo {
    int steps;
    double feedback, mix;
  } echo;
  std::span<const Part> parts;
};

const Instrument& instrument(std::string_view name);
const Song* find(std::string_view name);  // null: there is no such song
std::span<const Song> all();

}  // namespace box::songs
