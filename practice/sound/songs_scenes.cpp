/*
 * Keeps a second set of tunes, from short jingles of a few bars to pieces in three or four parts,
 * and hands them out as one constant span. The voices of a tune share its form and its chords: the
 * section that a letter names is found at the same place in each of their lists. A form may use a
 * letter twice, and then the music is still written once. Not all tunes have four voices; the
 * jingles leave out the fourth, so code that reads the table has to go by the number in front of a
 * voice and not expect a fixed count.
 */
#include "practice/sound/songs.hpp"

namespace practice {

// "ABAC" has four letters but three strings: A is written once and serves twice, so its end has to
// lead into B as well as into C. With 3 beats a pattern has 6 characters instead of 8, as in
// "~..1-2-", and a written bar adds up to three: "a2 r8 f+8" is 2 + 1/2 + 1/2. Two chords in one
// bar take half of it each: over "Ab Eb" the first four eighths are e-, a-, c, a-, and the next
// four begin with b-, g, b-. The "@v10.4" within a line has the form of a voice's own setting and
// stands before the note it is meant for.
static constexpr Song SCENES[] = {
    {"Music_MeetRival",
     "Gm",
     146,
     4,
     "ABC",
     {"Gm | Gm | Cm | D7", "Gm | F | Eb | D7 | Gm | Cm | D7 | Gm", "Eb | F | Dm | Gm | Eb | Cm | D | D7"},
     {{{1,
        "v11.4 d1",
        {"r4 o5 d8 r8 g8 f+8 g4 | r4 d8 r8 b-8 a8 g4 | r4 e-8 r8 g8 e-8 c4 | r4 f+8 r8 a8 f+8 d4",
         "o5 g8 r8 a8 r8 b-8 a8 d4 | f8 r8 g8 r8 a8 g8 c4 | e-8 r8 f8 r8 g8 f8 <b-4 | >d8 e-8 f+4 a4 r4 | g8 r8 a8 r8 b-8 a8 d4 | "
         ">c8 r8 <g8 r8 e-8 f8 g4 | f+8 g8 a8 >c8 <a4 f+4 | g4 d4 <g4 r4",
         "o5 b-4. g8 e-4 g4 | a4. f8 c4 f4 | a8 f8 d4 a8 f8 d4 | b-2. r4 | >e-4. d8 <b-4 g4 | >c4. <b-8 g4 e-4 | f+8 r8 a8 r8 >d4 <a4 | "
         "f+8 r8 e-8 r8 c4 d4"}},
       {2, "v8.2 d0 f55", {"~1..1..2.", "~.1.2.1.2", "~1.21.21."}},
       {3, "w1.3 f38 g8", {"~r.q.r.q.", "~r.q.r.q.", "~r--rq-r-"}},
       {4, "", {"~h.hhs.h.", "~k.hhs.h.", "~k.h.s.hh"}}}}},

    {"Music_MeetProfMentor",
     "Bb",
     126,
     4,
     "AB",
     {"Bb | Bb | F7 | F7 | Cm F7 | F7 | Eb F7 | Bb", "Eb | Bb | C7 | F | Eb | Bb/D | Cm F7 | Bb"},
     {{{1,
        "v10.3 d2",
        {"o5 f8 g8 f8 e-8 d4 f4 | b-8 a8 g8 f8 d4 r4 | e-8 f8 e-8 d8 c4 e-4 | a8 g8 f8 e-8 c4 r4 | c8 d8 e-8 c8 f8 g8 a8 f8 | "
         ">c8 <b-8 a8 g8 f4 r4 | g8 a8 b-8 g8 a8 b-8 >c8 <a8 | b-4 f4 b-4 r4",
         "o5 g4. f8 e-4 g4 | f4. e-8 d4 f4 | e8 f8 g8 e8 c4 e4 | f2 r8 c8 d8 e-8 | g4. f8 e-4 b-4 | f4. g8 f4 d4 | e-8 f8 g8 e-8 f8 g8 a8 "
         "f8 | "
         "b-4 d4 <b-4 r4"}},
       {2, "v8.2 d1 f58", {"~..1...2.", "~.1.2.1.2"}},
       {3, "w1.3 f41 g12", {"~r---q---", "~r-..q-.."}},
       {4, "", {"~k.s.k.s.", "~k.s.k.ss"}}}}},

    {"Music_MeetMaleTrainer",
     "E",
     150,
     4,
     "ABC",
     {"E | E | A | B7", "E | G#m | A | B7 | C#m | A | F#m | B7", "A | E | A | E | F#m | G#m | A | B"},
     {{{1,
        "v10.3 d1 b12.2.2",
        {"o5 b8 b8 r8 b8 g+4 e4 | b8 b8 r8 >e8 <b4 g+4 | a8 a8 r8 a8 >c+4 <a4 | f+8 a8 b8 r8 d+4 r4",
         "o5 e4 g+8 b8 r8 g+8 e4 | d+4 g+8 b8 r8 g+8 d+4 | c+4 e8 a8 r8 e8 c+4 | <b4 >d+8 f+8 a4 f+4 | g+4 e8 g+8 r8 >c+8 <g+4 | "
         "a4 e8 a8 r8 >c+8 <a4 | a4 f+8 a8 >c+4 <f+4 | b4 a8 f+8 d+4 r4",
         "o5 c+8 d+8 e8 a8 r4 e4 | <b8 >c+8 d+8 e8 r4 g+4 | a8 b8 >c+8 <a8 r4 e4 | g+8 f+8 g+8 b8 r4 g+4 | a4 f+4 c+4 f+4 | b4 g+4 d+4 g+4 "
         "| "
         ">c+4 <a4 e4 a4 | b4 f+4 d+4 r4"}},
       {2, "v8.2 d2 f56", {"~1.1.1.2.", "~.1.1.2.2", "~.2.1.2.1"}},
       {3, "w1.2 f40 g6", {"~r.rrr.q.", "~r..rq.r.", "~r.r.q.q."}},
       {4, "", {"~k.s.k.s.", "~k.hks.h.", "~k.h.s.hh"}}}}},

    // Two voices that interrupt each other.
    {"Music_MeetVillainDuo",
     "Dm",
     142,
     4,
     "ABC",
     {"Dm | A7 | Dm | A7 | Gm | Dm | A7 | Dm", "Gm | Gm | Dm | Dm | E7 | E7 | A7 | A7", "F | C | Dm | A7 | Bb | Gm | A7 | Dm"},
     {{{1,
        "v11.4 d1",
        {"o5 d8 r8 f8 r8 e8 f8 d4 | c+8 r8 e8 r8 d8 e8 c+4 | d8 r8 f8 r8 a8 g8 f4 | e8 g8 f8 e8 c+4 r4 | g8 r8 b-8 r8 a8 b-8 g4 | "
         "f8 r8 a8 r8 g8 a8 f4 | e8 r8 g8 r8 f8 e8 c+4 | d4 a4 d4 r4",
         "o5 b-8 b-8 r8 b-8 g4 d4 | g8 g8 r8 g8 d4 <b-4 | >a8 a8 r8 a8 f4 d4 | f8 f8 r8 f8 d4 <a4 | >b8 b8 r8 b8 g+4 e4 | "
         "g+8 g+8 r8 g+8 e4 <b4 | >c+8 e8 g8 e8 a4 r4 | a8 g8 e8 g8 c+4 r4",
         "o5 a4. >c8 <a4 f4 | g4. >c8 <g4 e4 | f4. a8 f4 d4 | e4. g8 c+4 r4 | >d4. <b-8 f4 b-4 | g4. b-8 g4 d4 | "
         "e8 f8 g8 e8 c+8 e8 a4 | d2 <d4 r4"}},
       {2, "v8.2 d0 f55", {"~..1...2.", "~.1.2.1.2", "~1.21.21."}},
       {3, "w1.3 f38 g8", {"~r...q...", "~r.r.q.q.", "~r--rq-r-"}},
       {4, "", {"~h.h.h.hs", "~k.hhs.h.", "~k.h.s.hh"}}}}},

    // Up on one wave, down on the next.
    {"Music_Surfing",
     "D",
     160,
     3,
     "ABAC",
     {"D | Bm | G | A7 | D | F#m | Em | A7", "G | D | Em | A7 | G | D | A7 | D", "Bm | F#m | G | D | Em | Bm | A | A7"},
     {{{1,
        "v10.4 d2",
        {"o5 f+4. e8 d4 | f+4 b4. a8 | g4. a8 b4 | a2 r8 f+8 | ^4. e8 d4 | f+2 a4 | g4. f+8 e4 | c+4 e2",
         "o5 b4. a8 g4 | a4 f+4 d4 | e4 g4 b4 | a2 g4 | b4. >c+8 d4 | <a4 f+4 a4 | g4 e4 c+4 | d2 r4",
         "o5 d4 f+4 b4 | a4 f+4 c+4 | b4. a8 g4 | f+2 d4 | e4 g4 b4 | >d4. c+8 <b4 | a4 c+4 e4 | g4. f+8 e4"}},
       {2, "v7.3 d1 f57", {"~..1-2-", "~..2-1-", "~.12321"}},
       {3, "w1.1 f38 g10", {"~r---q-", "~r---..", "~r-q-q-"}},
       {4, "", {"~k.h.h.", "~k.h.s.", "~k.h.hh"}}}}},

    // Wind in the ears, and a road that goes on.
    {"Music_BikeRiding",
     "G",
     168,
     4,
     "ABAC",
     {"G | D | Em | C | G | D | C | D7", "C | G | Am | Em | C | G | A7 | D7", "C | D | G | Em | Am | D7 | G | D7"},
     {{{1,
        "v10.4 d2",
        {"o5 d8 g4 a8 b4 g8 a8 | ^8 f+4 e8 d4 a4 | b8 g4 f+8 e4 b4 | g8 e4 d8 c4 e4 | d8 g4 a8 b4 >d4 | <a8 f+4 g8 a4 f+4 | "
         "e8 g4 a8 g4 e4 | f+8 e8 f+8 a8 d4 r4",
         "o5 e4 g4 >c4. <b8 | b4 g4 d4. g8 | a4 >c4 <a4. g8 | g4 e4 b4. a8 | g4 >c4 e4. d8 | <b4 g4 >d4. <b8 | a4 >c+4 <a4. g8 | "
         "f+4 a4 d4 r4",
         "o5 g8 e8 g8 >c8 <g4 e4 | a8 f+8 a8 >d8 <a4 f+4 | b8 g8 b8 >d8 <b4 g4 | b4 g4 e4 r4 | >c8 <a8 >c8 e8 c4 <a4 | "
         ">c8 <a8 f+8 a8 >d4 <a4 | b8 a8 g8 a8 b4 >d4 | <a8 f+8 e8 f+8 d4 r4"}},
       {2, "v7.3 d1 f57", {"~.1.2.1.2", "~1-2-1-2-", "~.12.1.21"}},
       {3, "w1.1 f38 g10", {"~r.q.r.q.", "~r-q-r-q-", "~r.r.q.q."}},
       {4, "", {"~k.h.s.h.", "~k.h.s.hh", "~k.hhs.h."}}}}},

    {"Music_MuseumGuy",
     "F",
     116,
     4,
     "AB",
     {"F | C | F | C7 | Bb | F | C7 | F", "Bb | C | F/A | Dm | Bb6 | C7 | F | C7"},
     {{{1,
        "v11.6 d1",
        {"o5 f8 r8 a8 r8 >c4 <a4 | g8 r8 e8 r8 g4 r4 | a8 r8 f8 r8 a4 >c4 | <b-8 r8 g8 r8 e4 r4 | >d4. c8 <b-4 >d4 | <a4. f8 c4 f4 | "
         "e8 g8 b-8 g8 e4 c4 | f4 a4 f4 r4",
         "o5 b-8 r8 >d8 r8 <b-4 f4 | >c8 r8 <g8 r8 e4 g4 | a8 r8 >c8 r8 <a4 e4 | f8 r8 a8 r8 f4 r8 g8 | ^4. b-8 g4 d4 | e4. g8 b-4 g4 | "
         "a8 g8 f8 g8 a4 >c4 | <g8 f8 e8 d8 c4 r4"}},
       {2, "v9.3 d2 f55", {"~..1.1.2.", "~.1.2.1.2"}},
       {3, "w1.3 f36 g8", {"~r-..q-..", "~r-.rq-.q"}},
       {4, "", {"~k...s...", "~k.h.s.h."}}}}},

    {"Music_KvvtHealed",
     "Ab",
     132,
     4,
     "a",
     {"Ab Eb | Ab"},
     {{{1, "v10.4 d2", {"o5 e-8 a-8 >c8 <a-8 b-8 g8 b-8 >d-8 | c2 r2"}},
       {2, "v7.4 d1", {"o5 c8 e-8 a-8 e-8 g8 e-8 g8 b-8 | a-2 r2"}},
       {3, "w1.0 f44 g8", {"~r---q---"}}}}},

    {"Music_Safari",
     "A",
     118,
     4,
     "AB",
     {"A | B | A | B | C#m | D | E | A", "F#m | C#m | D | A/C# | F#m | B7 | D | E7"},
     {{{1,
        "v10.4 d1 b12.2.3",
        {"o5 e8 r8 e8 a8 r8 e8 >c+4 | <b8 r8 f+8 b8 r8 f+8 d+4 | e8 r8 e8 a8 r8 e8 >c+4 | <b4 a8 b8 f+2 | g+4. f+8 e4 g+4 | "
         "f+4. e8 d4 a4 | g+8 a8 b8 g+8 e4 b4 | a2. r4",
         "o5 a4. g+8 f+4 >c+4 | <g+4. f+8 e2 | f+4 a4 >d4 <a4 | e2. r8 c+8 | ^8 f+8 a4 >c+4 <a4 | b4. a8 f+4 d+4 | f+4 a4 >d4 <a4 | "
         "b4 g+4 e4 r4"}},
       {2, "v7.4 d2 f57", {"~1212321212123212", "~1.2.3.2."}},
       {3, "w1.2 f40 g8", {"~r...r.q.", "~r---q-r-"}},
       {4, "", {"~h.h.k.h.", "~k.h.s.h."}}}}},

    {"Music_HallOfFame",
     "D",
     88,
     4,
     "AB",
     {"D | F#m | G | A | D | F#m | Em A | D", "Bm | F#m | G | D/F# | Em | Bm | G | A7"},
     {{{1,
        "v9.7 d2 b16.2.3 t6",
        {"o5 a4. f+8 d4 a4 | >c+4 <b8 a8 f+4 a4 | b4. a8 g4 d4 | f+4 e2 r8 a8 | ^4. f+8 d4 a4 | >c+4 <b8 a8 f+4 a4 | b4 g4 a4 e4 | f+2. r4",
         "o5 b4 b8 >c+8 d4 <b4 | >c+4. <b8 a2 | b4 a8 g8 d4 g4 | a2. r8 f+8 | ^8 e8 g4 b4 g4 | f+4. e8 d2 | d4 g4 b4 >d4 | c+4 <a4 g4 e4"}},
       {2, "v7.5 d1 f57", {"~12321232", "~1232123212321232"}},
       {3, "w1.1 f38 g8", {"~r---r-q-", "~r---q-r-"}},
       {4, "", {"~k.....s.", "~k...s.s.k...s..."}}}}},

    // A lullaby.
    {"Music_Singer",
     "F",
     84,
     3,
     "a",
     {"F | Bb | C7 | F"},
     {{{1, "v10.6 d2 b16.3.4", {"o5 c4. d8 c8 <a8 | b-4. >d8 <b-8 g8 | b-4 a8 g8 e4 | @v10.4 f2."}},
       {2, "v6.4 d1 f57", {"~1-2-3-"}},
       {3, "w1.0 f41 g12", {"~r---.."}}}}},
};

// Like the table behind it, the span lives as long as the program, so callers may keep it or
// references into it. It is read only, and its order is that of the table. Callers see the tunes
// through this function alone, because the array is not visible outside of this file.
std::span<const Song> sceneSongs() { return SCENES; }

}  // namespace practice
