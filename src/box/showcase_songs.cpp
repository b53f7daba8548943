/*
 * Holds the music as constant tables and looks up entries in them by name. A song carries its
 * chord line, its melody and a span over one of the part arrays; its lead and its parts refer to
 * instruments by name, and `instrument` turns such a name into the sound's settings. Nothing is
 * computed or allocated here, so the references, pointers and spans handed out stay valid for the
 * whole run. The part arrays come before the songs because the songs' spans point into them.
 */
#include "box/showcase_songs.hpp"

#include <algorithm>

namespace box::songs {

// Fields left out keep the defaults of `Instrument`, and the designators must follow its order of
// declaration. Each entry describes its level in one of two ways: `decay` with `sustain`, or
// `fading` alone. A `gate` above 1 lets a note ring into the following ones: a step of "Gentle"
// lasts 60 / 76 / 2 = 0.39 s, so a harp note of one step sounds for 2.5 times that, about 0.99 s.
static constexpr Instrument INSTRUMENTS[] = {
    {.name = "flute", .wave = Wave::Sine, .attack = 0.07, .release = 0.18, .decay = 0.3, .sustain = 0.75, .vibrato = 0.14, .vibratoRate = 5,
     .secondHarmonic = 0.25},
    {.name = "chip", .wave = Wave::Pulse, .attack = 0.004, .release = 0.04, .decay = 0.1, .sustain = 0.7, .gate = 0.85, .vibrato = 0.1,
     .vibratoRate = 6.5, .duty = 0.25},
    {.name = "chiparp", .wave = Wave::Pulse, .attack = 0.002, .release = 0.02, .decay = 0.06, .sustain = 0.4, .gate = 0.7, .duty = 0.125},
    {.name = "tri", .wave = Wave::Triangle, .attack = 0.003, .release = 0.03, .decay = 0.08, .sustain = 0.85, .gate = 0.85},
    {.name = "accordion", .wave = Wave::Pulse, .attack = 0.03, .release = 0.06, .decay = 0.12, .sustain = 0.85, .lowpass = 2800,
     .vibrato = 0.04, .vibratoRate = 5.5, .duty = 0.4, .detune = 14},
    {.name = "brass", .wave = Wave::Saw, .attack = 0.03, .release = 0.08, .decay = 0.2, .sustain = 0.75, .gate = 0.9, .lowpass = 2200,
     .vibrato = 0.07, .vibratoRate = 5.2, .detune = 7},
    {.name = "tuba", .wave = Wave::Saw, .attack = 0.02, .release = 0.06, .decay = 0.15, .sustain = 0.7, .gate = 0.7, .lowpass = 500},
    {.name = "bell", .wave = Wave::Modulated, .attack = 0.002, .release = 0.8, .fading = 1.1, .ratio = 3.5, .index = 2.2, .indexDecay = 0.5},
    {.name = "epiano", .wave = Wave::Modulated, .attack = 0.004, .release = 0.12, .fading = 1, .ratio = 1, .index = 1.4, .indexDecay = 0.3},
    {.name = "pad", .wave = Wave::Triangle, .attack = 0.8, .release = 0.9, .decay = 0.6, .sustain = 0.8, .lowpass = 1500, .detune = 10},
    {.name = "harp", .wave = Wave::Harp, .attack = 0.002, .release = 0.3, .fading = 0.9, .gate = 2.5, .brightness = 5},
    {.name = "nylon", .wave = Wave::Harp, .attack = 0.003, .release = 0.25, .fading = 1.3, .gate = 2, .brightness = 3},
    {.name = "ocarina", .wave = Wave::Triangle, .attack = 0.05, .release = 0.12, .decay = 0.2, .sustain = 0.8, .lowpass = 2400,
     .vibrato = 0.16, .vibratoRate = 5},
    {.name = "muted", .wave = Wave::Saw, .attack = 0.05, .release = 0.1, .decay = 0.25, .sustain = 0.65, .gate = 0.9, .lowpass = 850,
     .vibrato = 0.12, .vibratoRate = 4.6},
    {.name = "upright", .wave = Wave::Triangle, .attack = 0.004, .release = 0.05, .fading = 0.45, .gate = 0.95, .lowpass = 700},
    {.name = "sub", .wave = Wave::Sine, .attack = 0.02, .release = 0.2, .decay = 0.3, .sustain = 0.8},
    {.name = "square", .wave = Wave::Pulse, .attack = 0.002, .release = 0.05, .decay = 0.08, .sustain = 0.5, .gate = 0.55, .lowpass = 3500},
};

using enum Role;

// The values after the pattern are octave, volume, pan and send; those left out at the end are 0,
// so the bass here is centred and has no send. The pad strikes again after four steps, not eight,
// so that the short chords "Bb:4 C:4" near the end of "Gentle" each get a stroke of their own.
static constexpr Part GENTLE[] = {{Chord, "harp", "12343212", 1, 0.12, -0.35, 0.3},
                                  {Chord, "pad", "c---c---", 0, 0.05, 0.25},
                                  {Bass, "sub", "r---f---", 0, 0.3}};
// A pattern holds one character for each step, so drums that sound together need separate parts:
// "K" and "h" both fall on the first step here.
static constexpr Part BRIGHT[] = {{Chord, "chiparp", "1324132413241324", 0, 0.09, -0.3, 0.2},
                                  {Bass, "tri", "r-.ro.r.r-.ro.r.", 0, 0.35},
                                  {Drum, "", "K...s..kk.k.S...", 0, 0.45},
                                  {Drum, "", "h.h.h.hoh.h.h.h.", 0, 0.22, 0.35}};
// Six steps are one bar of three beats, at two steps for each beat. The bass pattern is twice as
// long as the others, so it plays the root in one bar and the fifth in the next, while the chords
// answer on beats two and three.
static constexpr Part WALTZ[] = {{Bass, "tuba", "r-....f-....", 0, 0.35},
                                 {Chord, "square", "..c.c.", 1, 0.045, -0.3, 0.1},
                                 {Drum, "", "..u.u.", 0, 0.12, 0.4}};
static constexpr Part MARCH[] = {{Bass, "tuba", "r-......f-......", 0, 0.35},
                                 {Chord, "brass", "....c-......c-..", 0, 0.04, -0.3},
                                 {Drum, "", "S..ss.s.S..ss.ss", 0, 0.28, 0.2},
                                 {Drum, "", "k.......k.......", 0, 0.5}};
// The pad is struck once in eight steps, which is exactly the length of every chord in "Dream". A
// shorter chord in that song would need a pattern with more strokes.
static constexpr Part DREAM[] = {{Chord, "pad", "c-------", 0, 0.07, 0, 0.3},
                                 {Chord, "bell", "..3...4.", 1, 0.06, -0.5, 0.6},
                                 {Bass, "sub", "r-------", 0, 0.25}};
// Patterns in one song may differ in length. At 60 beats a minute and three steps for each beat a
// step takes a third of a second, so the "w" of twelve steps comes every 4 s, over two rounds of
// the six-step patterns.
static constexpr Part WAVES[] = {{Chord, "nylon", "123432", 0, 0.13, -0.3, 0.2},
                                 {Bass, "sub", "r--f--", 0, 0.25},
                                 {Drum, "", "w-----------", 0, 0.35},
                                 {Drum, "", "..r..r", 0, 0.12, 0.5}};
static constexpr Part NIGHT[] = {{Bass, "upright", "r-t-f-w-", 0, 0.4},
                                 {Chord, "epiano", "c--...c-", 0, 0.07, -0.25, 0.2},
                                 {Drum, "", "u.uuu.uu", 0, 0.2, 0.3},
                                 {Drum, "", "..x...x.", 0, 0.2, -0.2}};
static constexpr Part PLAYFUL[] = {{Bass, "tri", "r.......f.......", 0, 0.35},
                                   {Chord, "square", "....c.......c...", 1, 0.04, -0.3},
                                   {Drum, "", "b..b..b.....b.b.", 0, 0.2, 0.4}};

// In each song the lengths of the chords and those of the melody add up to the same number of
// steps, and that number is a multiple of the length of each pattern used. Keep both when editing,
// or the lines end apart and a pattern is cut off where the loop closes. "Gentle" has 64 steps in
// both lines and patterns of 8, so they run eight times; 64 steps are 32 beats, or about 25.3 s at
// 76 beats a minute. "Waltz" has 96, which fits its patterns of 12 and 6.
static constexpr Song SONGS[] = {
    {"Gentle", 76, 2, 0, "F:8 Dm:8 Bb:8 C:8 F:8 Am:8 Bb:4 C:4 F:8",
     "C5:3 A4:1 Bb4:2 C5:2  D5:3 E5:1 D5:4  F5:2 D5:2 E5:2 F5:2  G5:6 -:2 "
     "F5:3 E5:1 F5:2 G5:2  A5:3 F5:1 E5:4  D5:2 F5:2 E5:1 D5:3  C5:4 F5:2 -:2",
     "flute", 0, 0.32, 0.1, 0.35, {3, 0.4, 0.35}, GENTLE},
    {"Bright", 144, 4, 0, "D:16 A:16 Bm:16 G:16 D:16 A:16 G:8 A:8 D:16",
     "D5:3 E5:3 F#5:2 A5:2 B5:2 A5:4  C#6:3 B5:3 A5:2 A5:8  B5:3 C#6:3 B5:2 D6:2 E6:2 D6:4  B5:3 A5:3 G5:2 G5:6 -:2 "
     "A5:3 D6:3 E6:2 F#6:2 E6:2 D6:4  E6:3 F#6:3 E6:2 C#6:2 B5:2 A5:2 B5:1 C#6:1  B5:2 B5:2 C#6:2 B5:2 A5:2 B5:2 C#6:2 B5:2 "
     "A5:4 B5:2 C#6:2 D6:6 -:2",
     "chip", -1, 0.2, 0.1, 0.3, {3, 0.3, 0.2}, BRIGHT},
    {"Waltz", 132, 2, 0, "G:6 G:6 C:6 C:6 D7:6 D7:6 G:6 G:6 Em:6 Em:6 Am:6 Am:6 D:6 D7:6 G:12",
     "B5:4 C6:2  B5:2 A5:2 B5:2  C6:4 A5:2  G5:6  A5:4 F#5:2  E5:2 D5:2 F#5:2  G5:4 B5:2  A5:4 -:2 "
     "B5:4 C6:2  B5:2 B5:2 D6:2  E6:4 F#6:2  E6:3 D6:1 E6:2  F#6:2 G6:2 E6:2  D6:1 C6:1 B5:2 A5:2  B5:2 D6:2 B5:2  G5:4 -:2",
     "accordion", -1, 0.2, 0.15, 0.15, {2, 0.25, 0.18}, WALTZ},
    {"March", 112, 4, 0, "Bb:16 Eb:16 Bb:16 F:16 Bb:16 Eb:16 F7:16 Bb:16",
     "Bb5:3 A5:1 Bb5:3 G5:1 F5:4 F5:4  G5:3 A5:1 Bb5:3 A5:1 G5:8  Bb5:3 A5:1 Bb5:3 C6:1 D6:4 Bb5:4  C6:4 A5:3 Bb5:1 C6:8 "
     "Bb5:3 A5:1 Bb5:3 C6:1 D6:4 Bb5:4  Bb5:3 G5:1 Bb5:3 A5:1 G5:4 Bb5:4  C6:3 D6:1 Eb6:3 D6:1 C6:2 Eb6:2 D6:2 C6:2 "
     "Bb5:3 A5:1 Bb5:4 D6:2 Bb5:4 -:2",
     "brass", -1, 0.22, 0.1, 0.15, {4, 0.2, 0.15}, MARCH},
    {"Dream", 72, 2, 0, "Ebmaj7:8 F:8 Ebmaj7:8 F:8 Cm7:8 Abmaj7:8 Bbsus4:8 Bb:8",
     "D6:6 Eb6:2  C6:4 Bb5:2 A5:2  G5:4 F5:2 G5:2  A5:6 -:2  C6:4 D6:2 F6:2  G6:4 Eb6:2 D6:2  Eb6:2 F6:2 Eb6:4  D6:4 Bb5:2 -:2", "bell", 0,
     0.25, 0, 0.5, {3, 0.5, 0.45}, DREAM},
    {"Waves", 60, 3, 0, "A:6 D:6 A:6 E:6 F#m:6 D:6 Bm:6 E:6 A:6 D:6 E:6 A:6",
     "E5:2 F#5:1 E5:3  D5:3 D5:3  C#5:2 B4:1 A4:3  G#4:6  C#5:2 E5:1 F#5:3  A5:3 F#5:3  F#5:2 G#5:1 B5:2 A5:1  B5:6 "
     "C#6:2 D6:1 C#6:3  A5:2 F#5:1 G#5:2 A5:1  G#5:2 F#5:1 G#5:3  A5:6",
     "ocarina", 0, 0.28, 0.15, 0.35, {2, 0.35, 0.25}, WAVES},
    {"Night", 92, 2, 0.33, "Am7:8 Dm7:8 G7:8 Cmaj7:8 Fmaj7:8 Bm7b5:8 E7:8 Am7:8",
     "G5:2 A5:1 B5:1 C6:4  A5:2 G5:1 F5:1 D5:2 -:2  F5:2 G5:1 A5:1 B5:4  G5:6 -:2 "
     "A5:2 B5:1 C6:1 A5:2 C6:2  D6:2 E6:1 D6:1 F6:2 D6:2  E6:1 D6:1 D6:1 E6:1 D6:2 B5:2  A5:2 G5:1 A5:3 -:2",
     "muted", -1, 0.3, 0.15, 0.3, {3, 0.3, 0.2}, NIGHT},
    {"Playful", 126, 4, 0, "C:16 A7:16 D7:16 G7:16 C:16 C7:16 F:8 G7:8 C:16",
     "E5:2 D5:2 E5:1 G5:1 F5:2 E5:2 F5:2 G5:4  A5:2 G5:2 E5:4 G5:2 A5:2 G5:2 -:2  C6:2 B5:2 A5:1 C6:1 D6:2 C6:2 B5:2 A5:4 "
     "G5:4 F5:4 G5:2 B5:4 -:2  C6:2 B5:2 A5:1 C6:1 D6:2 C6:2 B5:2 C6:4  Bb5:2 C6:2 D6:1 C6:1 B5:2 C6:2 D6:2 E6:2 -:2 "
     "F6:1 E6:1 D6:2 E6:1 F6:1 E6:2 D6:2 C6:2 D6:2 B5:2  C6:2 A5:2 G5:2 F5:2 G5:2 C6:4 -:2",
     "square", 0, 0.14, 0.1, 0.15, {3, 0.25, 0.15}, PLAYFUL},
};

// The name must be one from INSTRUMENTS, because the search result is dereferenced directly and
// there is no answer for an unknown name. A new part or lead therefore needs its instrument in the
// table first.
const Instrument& instrument(std::string_view name) { return *std::ranges::find(INSTRUMENTS, name, &Instrument::name); }
std::span<const Song> all() { return SONGS; }
// Unlike `instrument`, this accepts any text. The comparison is exact, including capitals: "Waltz"
// is found, "waltz" gives null.
const Song* find(std::string_view name) {
  const auto song = std::ranges::find(SONGS, name, &Song::name);
  return song == std::end(SONGS) ? nullptr : song;
}

}  // namespace box::songs
