// The instruments and scores of the storage box's music. A score is compact: a melody, and patterns that take their notes from the chords.
#pragma once

#include <span>
#include <string_view>

namespace box::songs {

enum class Wave { Sine, Pulse, Triangle, Saw, Modulated, Harp };

struct Instrument {  // times in seconds
  std::string_view name;
  Wave wave;
  double attack, release;
  double decay = 0, sustain = 0;        // falls to the level `sustain` and holds it
  double fading = 0;                    // or fades exponentially instead
  double gate = 0.92;                   // the part of a note's length that sounds
  double lowpass = 0;                   // Hz; 0: none
  double vibrato = 0, vibratoRate = 0;  // semitones, Hz
  double duty = 0.5, detune = 0;        // `detune`: cents between two oscillators; 0: one oscillator
  double secondHarmonic = 0, brightness = 0;
  double ratio = 0, index = 0, indexDecay = 0;  // of the frequency modulator
};

enum class Role { Chord, Bass, Drum };

// One character for each step, repeated: "." is silence, "-" holds the previous note.
//   bass:  r root, f fifth, o octave, t third, w leads to the next chord
//   chord: c all notes, 1 2 3 … a single one, counted upwards
//   drum:  the kind of drum; a capital is louder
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
  double swing;                     // how much later odd steps sound, in steps
  std::string_view chords, melody;  // "Bb:4": a chord or a note, and its length in steps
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
const Song* find(std::string_view name);  // null: unknown
std::span<const Song> all();

}  // namespace box::songs
