/*
 * Holds the battle and victory music as constant data: one table of `Song` records and one
 * function that hands out a view of it. Nothing is parsed here; the strings stay text until
 * `chordsOf` and `lineOf` read them for one section, and `channelsOf` makes channel records from a
 * whole song. The letters in a song's order tie its fields together, because the same letter picks
 * the chord line of a section and the matching entry in each part's list. The table cannot change,
 * so no call has to come before another and readers can share it freely.
 */
#include "practice/sound/songs.hpp"

namespace practice {

static constexpr Song BATTLES[] = {
    {"Music_WildBattle",
     "Em",
     172,
     4,
     "aBCD",
     {"Em | Em", "Em | Em | Am7 | Bm7 | Em | G | Am | B", "Am | Em | C | G | Am | Em | C | B7", "Em | Em | D | D | C | C | B | B7"},
     {{{1,
        "v10.4 d2 b10.2.2",
        {"@v10.1 o5 l16 e d+ e <b > e d+ e <b > g f+ g e g f+ g e | b a+ b g b a+ b g > e d+ e <b > e8 r8",
         "o5 e4. b8 r8 b8 a8 g8 | f+4. e8 r8 <b8 >e4 | e4. g8 r8 g8 e8 c8 | d4. f+8 r8 a8 f+4 | e4. b8 r8 b8 a8 g8 | b4. a8 r8 g8 b4 | "
         ">c4. <b8 a8 g8 e4 | d+4 f+4 b4 r4",
         "o5 a2 >c4 <a4 | g2 b4 g4 | e4 g8 e8 c4 e4 | d2. r4 | a8 b8 >c8 <b8 a4 e4 | g8 a8 b8 a8 g4 e4 | c4 e4 g4 >c4 | <b4 a8 f+8 d+4 f+4",
         "o5 l8 e e r g r e a g | e e r b r g e r | d d r f+ r d a f+ | d d r a r f+ d r | c c r e r g e c | e e r g r >c <g e | "
         "<b >d+ f+ b r f+ d+ f+ | a4 f+4 d+4 <b4"}},
       {2, "v8.3 d1 f59", {"", "~1212323212123232", "~1.2.3.2.", "~1131121311311213"}},
       {3, "w1.3 f40 g4", {"~r.r.r.r.", "~rrorrror", "~r.rrq.qr", "~rrrorrqr"}},
       {4, "", {"~k.k.k.k.ssssssss", "~k.h.s.h.k.k.s.h.", "~k.h.s.hkk.h.s.h.", "~k.hks.h.k.hks.ss"}}}}},

    {"Music_TrainerBattle",
     "Bm",
     178,
     4,
     "ABC",
     {"Bm | A | G | F# | Bm | D | G | F#7", "G | A | F#m | Bm | G | A | D | F#7", "Em | Bm | Em | F# | G | Em | C#dim | F#7"},
     {{{1,
        "v9.4 d1 b10.2.2",
        {"o4 b8 b16 >c+16 d8 <b8 >f+4 d4 | e8 e16 d16 c+8 <a8 >e2 | d8 d16 e16 d8 <b8 g4 b4 | a+4 >c+4 f+2 | f+8 f+16 e16 d8 f+8 b4 f+4 | "
         "a8 a16 g16 f+8 d8 a2 | g8 g16 f+16 e8 g8 b4 g4 | f+4 e4 c+4 <a+4",
         "o5 d2 g4. f+8 | e2 a4. g8 | f+4. e8 c+4 <a4 | b2. r8 >b8 | ^4. a8 g4 b4 | >c+4. <b8 a4 e4 | a4 f+4 d4 a4 | a+4 >c+4 <f+4 e4",
         "o5 e8 f+8 g4 e8 f+8 g4 | d8 e8 f+4 d8 e8 f+4 | g8 a8 b4 g8 a8 b4 | a+2 f+2 | b8 a8 g4 d4 g4 | g8 f+8 e4 <b4 >e4 | g4 e4 c+4 e4 | "
         "f+8 e8 c+8 <a+8 >f+4 r4"}},
       {2, "v6.2 d2 f59", {"~1.12.23.", "~1212123212121232", "~1.1.2.2."}},
       {3, "w1.3 f38 g4", {"~r.rrr.rrr.rrq.qq", "~r.rrr.rro.oor.rr", "~r-r-q-r-"}},
       {4, "", {"~k.kks.kkk.kks.ss", "~k.hhs.hhk.khs.hh", "~k...s...k.k.s.ss"}}}}},

    // Slow and heavy.
    {"Music_GymBattle",
     "Dm",
     152,
     4,
     "ABC",
     {"Dm | Dm | Bb | A | Dm | F | Gm | A7", "Gm | Dm | Gm | Dm | Eb | Bb/D | Edim | A7", "Dm | C | Bb | A | Dm | C | Gm | A"},
     {{{1,
        "v11.5 d2 b12.2.2",
        {"o5 d4 a4. b-8 a4 | f4 e8 f8 d2 | d4 b-4. >c8 <b-4 | a4 g8 e8 c+2 | d4 a4. b-8 >d4 | c4 <a8 >c8 <f2 | g4. f8 d4 <b-4 | a4 >c+4 e4 "
         "g4",
         "o5 b-4 a8 g8 d4 g4 | a4 g8 f8 d2 | b-4 >c8 d8 <g4 b-4 | a2. r4 | g4. f8 e-4 b-4 | f4. e-8 d4 <b-4 | >e4 g4 b-4 g4 | a4 e4 c+4 e4",
         "@v11.7 o5 d1 | e2 g2 | f2 d2 | c+2 e2 | a2. f4 | g2. e4 | d4 g4 b-4 >d4 | c+4 <a4 e4 c+4"}},
       {2, "v8.3 d0 f57", {"~1.11.1.2", "~1232123212321232", "~1231231212312312"}},
       {3, "w1.3 f38 g6", {"~r..rr.q.", "~r.r.q.r.", "~rr.rr.rr"}},
       {4, "", {"~k..ks...k.k.s..k", "~k.h.s.h.k.k.s.h.", "~k.k.s.k.k.kks.ss"}}}}},

    {"Music_WildWin",
     "C",
     138,
     4,
     "aBC",
     {"C | F G", "C | Dm7 | G | C | Am | Dm | G7 | C", "F | C/E | Dm | G | F | C/E | Dm7 | G7"},
     {{{1,
        "v10.5 d2 b12.2.3",
        {"o5 e8 g8 r8 e8 >c4 <g4 | a8 b8 >c8 <a8 b4 r4",
         "o5 e8 f8 g4 r8 e8 c4 | f8 g8 a4 r8 f8 c4 | d8 e8 f8 g8 b4 g4 | e2 r4 c4 | c8 d8 e4 r8 c8 <a4 | >d8 e8 f4 r8 d8 <a4 | >g8 f8 d4 "
         "<b4 >d4 "
         "| c2. r4",
         "o5 a4. g8 f4 c4 | g4. f8 e4 c4 | f4. e8 d4 a4 | g2. r4 | a8 g8 a4 >c4 <a4 | g8 f8 g4 >c4 <g4 | f4 a4 d4 f4 | g4 b4 g4 f4"}},
       {2, "v8.3 d1 f55", {"~1.1.2.3.", "~.1.2.1.2", "~.2.3.2.1"}},
       {3, "w1.1 f40 g8", {"~r.r.r.r.", "~r-q-r-q-", "~r-q-o-q-"}},
       {4, "", {"~k.s.k.ss", "~k.h.s.h.", "~k.h.s.hh"}}}}},

    {"Music_TrainerWin",
     "G",
     132,
     4,
     "aBC",
     {"G | C D", "G | Em | C | D | G | Em | Am D | G", "C | Bm | Am | G | C | Bm | Am | D7"},
     {{{1,
        "v10.5 d1 b12.2.3",
        {"o5 d8. d16 d8 g8 b4. g8 | >c8. <b16 a8 g8 f+4 a4",
         "o5 b8. a16 g4 d4 g4 | b8. a16 g4 e4 b4 | >c8. <b16 g4 e4 g4 | f+4 a4 d2 | b8. a16 g4 d4 b4 | >e8. d16 <b4 g4 e4 | c8. d16 e4 "
         "f+8. e16 d4 | "
         "g2. r4",
         "o5 e2 g4. e8 | d2 f+4. d8 | c4 e4 a4 e4 | d2 <b4 r4 | >g4 e8. g16 >c4 <g4 | f+4 d8. f+16 b4 f+4 | e4 c8. e16 a4 e4 | f+4 a4 >c4 "
         "<a4"}},
       {2, "v7.4 d2 f55", {"~1-112-3-", "~1.2.3.2.", "~32123212"}},
       {3, "w1.2 f40 g8", {"~r-rrr-r-", "~r-.rq-r-", "~r---q-r-"}},
       {4, "", {"~k.sss.s.k.s.s.ss", "~k..hs..hk.khs..h", "~k...s...k.k.s..."}}}}},

    {"Music_GymWin",
     "F",
     112,
     4,
     "aBC",
     {"F | Bb C", "F | C/E | Dm | Am/C | Bb | F/A | Gm | C", "Dm | Bb | F | C | Dm | Bb | C7 | F"},
     {{{1,
        "v8.0 d2 b14.2.3 t6",
        {"o5 c8 f12 f12 f12 a4 f8 >c4 | <b-12 a12 b-12 >d4 c4 <g4",
         "o5 a2 >c4 <a4 | g2 c4 e4 | f4. g8 a4 f4 | e2 c4 e4 | d4 f4 b-4. a8 | a4 f4 c4 f4 | g4. a8 b-4 g4 | g2 e4 r4",
         "o5 f4 f12 g12 a12 >d2 | <b-4 b-12 a12 g12 f2 | a4 a12 b-12 >c12 <a4 f4 | g4 g12 a12 b-12 >c2 | <a4 a12 g12 f12 d4 a4 | "
         "b-4 b-12 >c12 d12 <b-4 f4 | e4 g4 b-4 g4 | f2. r4"}},
       {2,
        "v7.4 d1 f57",
        {"~1-1-2-3-", "o5 f2 a4 f4 | e2 <g4 >c4 | d4. e8 f4 d4 | c2 <a4 >c4 | <b-4 >d4 f4. f8 | f4 c4 <a4 >c4 | d4. f8 g4 d4 | e2 c4 r4",
         "~123321123321"}},
       {3, "w1.3 f41 g8", {"~r-r-r-r-", "~r---r-q-", "~r-----r--q--"}},
       {4, "", {"~k..ssss..s.s", "~k.....s.....", "~k..sssk..s.s"}}}}},

    {"Music_FinalBattle",
     "Am",
     168,
     4,
     "aBCD",
     {"Am | E", "Am | F | C | G | Am | F | Dm | E", "F | G | Em | Am | Dm | G | Bdim | E7", "Dm | Am | E | Am | Dm | Am | Bb | E7"},
     {{{1,
        "v10.5 d2 b10.2.2",
        {"@v10.2 o5 l16 a e c e a e c e > c < a e a > c < a e a | b g+ e g+ b g+ e g+ > e8 r8 < e8 r8",
         "o5 a4. e8 a8 b8 >c8 <b8 | a4. f8 r8 f8 a8 >c8 | <g4. e8 c4 e4 | d4. g8 b2 | a4. e8 a8 b8 >c8 <b8 | a4. f8 r8 f8 a8 >c8 | "
         "d4 <a8 f8 d4 f4 | e4 g+4 b4 r4",
         "o5 c4 f8 a8 >c4 <a4 | b4 g8 d8 b4 >d4 | <b4 g8 e8 g4 b4 | a2. r4 | f8 g8 a4 d4 f4 | g8 a8 b4 g4 d4 | f4 a4 b4 >d4 | "
         "<b4 g+4 e4 d4",
         "o5 d8 r8 f8 a8 r8 a8 f4 | e8 r8 a8 >c8 r8 c8 <a4 | b8 r8 g+8 e8 r8 e8 g+4 | a4 e4 c4 r4 | d8 r8 f8 a8 r8 a8 f4 | "
         "e8 r8 a8 >c8 r8 c8 <a4 | b-4. a8 f4 d4 | e4 g+4 b4 g+4"}},
       {2, "v7.3 d1 f57", {"", "~1.12.13.1.12.12.", "~1232123212321232", "~.1.1.2.2"}},
       {3, "w1.3 f40 g4", {"~r.r.r.r.", "~r.rr.rq.", "~rrorrrqr", "~r-r-q-r-"}},
       {4, "", {"~k.k.k.k.ssssssss", "~k.hks.h.k.hks.hh", "~k.h.s.hkk.h.s.h.", "~k.k.s...k.k.s.ss"}}}}},
};

// The span takes its length from the array's type, so a song added to the table needs no count
// changed here. It owns nothing, yet stays valid for the whole run, since the table has static
// storage and its texts are string literals. `BATTLES` can be named only in this file, so other
// code comes in through this call. Being constexpr, the table is ready before any dynamic
// initialisation, and a global object elsewhere may call this while it is being built. The
// compiler checks types and limits such as four parts, but not the music: a bar of the wrong
// length still builds.
std::span<const Song> battleSongs() { return BATTLES; }

}  // namespace practice
