/*
 * Keeps a set of tunes as constant text and hands them out as one span; nothing is parsed or
 * checked here. A tune gives its form as letters, then its chords, then its numbered voices, which
 * run side by side. The chords and each voice have one string for each section, in the order of
 * the letters. A new section therefore has to be added to the form, to the chords and to each
 * voice at once, or the parts no longer line up. The table is private to this file, and
 * roadSongs() is the way to it.
 */
#include "practice/sound/songs.hpp"

namespace practice {

// Written lines must fill their bars: "d4 e8 f+8 a4 f+4" is 1 + 1/2 + 1/2 + 1 + 1 = 4 beats. "c+6
// d12" shares one beat as 2/3 and 1/3. "<" and ">" shift the octave until the next shift, also
// across "|", so moving a bar can move what follows; each written section sets its octave with "o"
// before its first note. In "r8 d8 | ^8 e8" the "^8" prolongs the d over the bar line. A string
// with "~" is a pattern of one bar for the whole section: 8, 12 or 16 characters divide four beats
// into halves, thirds or quarters, so a dropped character changes the rhythm.
static constexpr Song ROADS[] = {
    // First steps out of town: whistled, in good shoes.
    {"Music_Routes1",
     "D",
     128,
     4,
     "ABC",
     {"D | D | G | A | D | Bm | Em A | D", "G | D/F# | Em | A | G | F#m | Em | A7", "C | G | D | A | C | G | A | A7"},
     {{{1,
        "v9.5 d2 b14.2.3",
        {"o5 d4 e8 f+8 a4 f+4 | a8 f+8 e4 d2 | <b4 >c+8 d8 g4 d4 | d4 c+4 <a2 | >d4 e8 f+8 a4 f+4 | b8 a8 f+4 d4 f+4 | g8 f+8 e4 c+8 d8 "
         "e4 | "
         "d2 r4 <b8 >c+8",
         "o5 d4. e8 d4 <b4 | a4. b8 a4 f+4 | g4 b4 >e4 d8 <b8 | >c+2. r8 d8 | ^8 e8 f+8 g8 b4 g4 | a4 f+8 e8 c+4 <a4 | b8 >c+8 d8 e8 g4 "
         "e4 | "
         "c+4 e4 a4 r4",
         "o5 e4. d8 c4 e4 | d4. <b8 >d2 | f+8 g8 a4 >d4 <f+4 | e4. c+8 e2 | g4. e8 c4 e4 | b4. g8 d4 g4 | a4 g8 f+8 e4 c+4 | e4 a8 g8 e4 "
         "c+4"}},
       {2,
        "v6.4 d1 f57",
        {"~.1.2.1.3",
         "o4 b2 g4 d4 | f+2 d4 a4 | g2 b4 g4 | r8 a8 b8 >c+8 e4 <a4 | b2 >d4 <b4 | a2 f+4 c+4 | g2 b4 g4 | a8 >c+8 <a8 g8 e4 g4",
         "~1.2.3.2."}},
       {3, "w1.1 f38 g8", {"~r-q-r-q-", "~r-q-o-q-", "~r-r-q-q-"}},
       {4, "", {"~k.h.s.h.", "~k.h.s.hh", "~k.hks.h."}}}}},

    // A light trot downhill.
    {"Music_Routes2",
     "A",
     114,
     4,
     "AB",
     {"A | E/G# | F#m | D | A/C# | D | E | A", "D | E | C#m | F#m | Bm | E | A | E7"},
     {{{1,
        "v9.5 d1 b12.2.3",
        {"o5 e4 c+6 d12 e4 a4 | b4 g+6 f+12 e2 | f+4 a6 g+12 f+4 c+4 | d4 f+6 e12 d2 | e4 c+6 d12 e4 a4 | a4 f+6 a12 >d4 <a4 | "
         "g+6 f+12 e6 d12 <b4 >e4 | a2. r4",
         "o5 a4 f+4 d6 e12 f+4 | g+4 e4 <b6 >c+12 d4 | e4 c+4 <g+6 a12 b4 | >c+2 <a4 r6 b12 | ^6 >c+12 d6 e12 f+4 d4 | e6 f+12 g+6 a12 b4 "
         "g+4 "
         "| "
         "a4 e6 c+12 <a4 >c+4 | <b4 >e4 d4 <b4"}},
       {2, "v7.3 d2 f57", {"~..1..2..1..3", "~1-.2-.3-.2-."}},
       {3, "w1.2 f40 g8", {"~r-.q-.r-.q-r", "~r-.r-.q-.q-."}},
       {4, "", {"~k..h.hk..h..", "~k..h.hk.hh.."}}}}},

    {"Music_Routes3",
     "Am",
     132,
     4,
     "ABC",
     {"Am | C | F | G | Am | C | Dm | E", "C | G/B | F/A | C/G | Dm | Am | F | E", "Am | G | F | E"},
     {{{1,
        "v10.5 d2 b12.2.3",
        {"o4 a4. >c8 e4. d8 | c8 <b8 a4 >e2 | f4. e8 c4. <a8 | b4. >d8 g2 | <a4. >c8 e4. d8 | c8 <b8 a4 >e4. f8 | ^8 e8 d4 a4 f4 | e4 g+4 "
         "b4 "
         "r4",
         "o5 g2 e4 c4 | d4. e8 d4 <b4 | >c2 <a4 f4 | g4. a8 >c4 e4 | f4 d8 f8 a4 f4 | e4 c8 e8 a4 e4 | c8 d8 e8 f8 a4 f4 | e2 <b4 g+4",
         "o4 a8 >c8 <a8 e8 a4 r4 | b8 >d8 <b8 g8 b4 r4 | >c8 f8 c8 <a8 >c4 r4 | e4 r4 <b4 >d4"}},
       {2, "v7.4 d0 f55", {"~12321232", "~1.3.2.3.", "~1112..12"}},
       {3, "w1.3 f40 g6", {"~r--rq-r-", "~r---r-q-", "~r.r.r.q."}},
       {4, "", {"~k..hs.h.", "~k.h.s.h.", "~k.k.s.ss"}}}}},

    {"Music_TitleScreen",
     "Eb",
     126,
     4,
     "aBC",
     {"Eb | Db | Ab/C | Bb", "Eb | Bb/D | Cm | Ab | Eb/G | Db | Bb7 | Eb", "Ab | Bb | Gm | Cm | Ab | Fm | Bb | Bb7"},
     {{{1,
        "v8.0 d2 b16.2.3 t6",
        {"o4 b-4 >e-4. f8 g4 | a-4. f8 d-2 | e-4 a-4. b-8 >c4 | <b-2. r4",
         "o5 e-2 b-4. g8 | f2 d4 f4 | g2 >c4. <b-8 | a-2 e-4 a-4 | e-2 b-4. g8 | a-4. b-8 a-4 f4 | f4 a-4 d4 f4 | e-2. r4",
         "o6 c2 <b-8 a-8 >c4 | d2 c4 <b-4 | b-2 g4 d4 | e-2 g4 >c4 | <a-8 b-8 >c4. <a-8 e-4 | f8 g8 a-4. f8 c4 | d4 f4 b-4 f4 | f2 a-4 "
         "f4"}},
       {2,
        "v7.4 d1 f58",
        {"~1-112-3-", "o4 b-2 >g4. e-8 | d2 <b-4 >d4 | e-2 g4. g8 | e-2 c4 <a-4 | b-2 >g4. e-8 | f4. e-8 f4 d-4 | d4 f4 <b-4 >d4 | <g2. r4",
         "~32123212"}},
       {3, "w1.3 f39 g6", {"~r-rrr-q-", "~r---q-r-", "~r-r-q-q-"}},
       {4, "", {"~k.sss.s.k.sss.ss", "~k...s...k.k.s...", "~k...s..kk.k.s.ss"}}}}},

    // Dark at first, then wide awake.
    {"Music_IntroBattle",
     "Cm",
     140,
     4,
     "ABC",
     {"Cm | Cm | Ab | Bb", "Cm | Bb | Ab | G | Cm | Eb | Fm | G", "Ab | Bb | Cm | Eb | Ab | Bb | Fm | G"},
     {{{1,
        "v10.6 d2 b10.2.2",
        {"r1 | r2 r8 o4 e-8 f8 g8 | a-4 g4 e-2 | f4 g8 f8 d2",
         "o5 c4 r8 g4. e-4 | d4 r8 f4. d4 | c4 r8 e-4. a-4 | g4. f8 d4 <b4 | >e-8 d8 c8 d8 e-4 g4 | b-8 a-8 g8 a-8 b-2 | a-4. g8 f4 a-4 | "
         "g8 f8 d8 <b8 >g2",
         "o5 e-2 c4 e-4 | f2 d4 f4 | g2 e-4 g4 | b-2. a-8 g8 | a-4 >c4 e-4 c4 | d4 <b-4 f4 b-4 | >c2 <a-4 f4 | g2 b2"}},
       {2, "v8.3 d0 f55", {"~1121312111213121", "~1.2.3.2.", "~1232123212321232"}},
       {3, "w1.3 f36 g6", {"~r.rrr.r.", "~r.rrr.q.", "~rrorrror"}},
       {4, "", {"~k.......k.....k.", "~k..ks...k.k.s...", "~k.h.s.h.k.k.s.hh"}}}}},

    // Dripping water, and an echo.
    {"Music_Dungeon1",
     "Em",
     84,
     4,
     "AB",
     {"Em | F | Em | C | Am | Em | F | B7", "Em | Dm | C | B7"},
     {{{1,
        "v9.0 d0 b20.3.3",
        {"o4 b2. >c8 <b8 | a2. r4 | g2 b4 e4 | c2. r4 | >c4. <b8 a4 e4 | g4. f+8 e2 | f4 a4 >c2 | <b2 d+4 r4",
         "o4 e4 g4 b4. a8 | f4 a4 >d4. c8 | <g4 b4 >e4. d8 | d+2. r4"}},
       {2, "v8.3 d1 f59", {"~3---2---1---2---", "~1-3-2-3-1-3-2-3-"}},
       {3, "w1.1 f40 g6", {"~r-------", "~r---r-q-"}},
       {4, "", {"~..........h.....", "~........h...h..."}}}}},

    {"Music_Credits",
     "F",
     92,
     4,
     "AB",
     {"F | Am | Bb | F/A | Dm | Bb | Gm7 C7 | F", "Db | Eb | F | F | Db | Eb | C | C7"},
     {{{1,
        "v9.7 d2 b16.2.3 t6",
        {"o5 a4. b-8 >c4 <a4 | e2 c4 e4 | d4. f8 b-4 a8 g8 | a2. r4 | a4. b-8 >c4 d4 | <b-4. a8 f4 d4 | g4 b-4 g4 e4 | g4 f2 r4",
         "o5 f2 a-4 f4 | g2 b-4 g4 | a2. f4 | >c2. r8 d-8 | ^2 <a-4 f4 | b-2 g4 e-4 | e4. f8 g4 c4 | b-4 g4 e4 c4"}},
       {2, "v7.4 d1 f57", {"~12321232", "~1232123212321232"}},
       {3, "w1.1 f41 g8", {"~r---r-q-", "~r-r-r-q-"}},
       {4, "", {"~k...s...", "~k.h.s.h."}}}}},
};

// The array has static storage, so the span and the pointers in it stay valid until the program
// ends, and the caller neither copies nor frees anything. The tunes come in the order of the
// table. The length is taken from the array itself, so a tune added above is handed out without a
// change here.
std::span<const Song> roadSongs() { return ROADS; }

}  // namespace practice
