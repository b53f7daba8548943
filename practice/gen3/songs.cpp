/*
 * A fixed table of songs, written as strings of notes, chords and patterns, is handed out by
 * isleSongs as a read-only view.
 */
#include "practice/gen3/songs.hpp"

namespace practice::gen3 {

// The strings of a song fit together by section: there is one string of chords for each different
// letter of the form, so ABA needs two, and part 1 has one tune for each of these, with as many
// bars as chords. The number before the form is the quarter notes in a bar: with 3, `d4. e8 d4` is
// 1.5 + 0.5 + 1. Patterns keep to it, with 6 signs behind the ~ for 3 quarters and 8 or 16 for 4.
static constexpr Song ISLES[] = {
    // A weathercock: up, round, and back to where the wind is.
    {"Music_Fairweather",
     "G",
     138,
     3,
     "ABC",
     {"G | Em | C | D | G | D/F# | Am7 | D7", "C | G/B | Am | Em | C | A7 | D | D7", "G | Em | C | D | G | Em | D7 | G"},
     {{{1,
        "v10.6 d2 b18.2.3",
        {"o5 d4. e8 d4 | <b2 g4 | >c4. d8 c4 | <a2 f+4 | >d4. e8 d4 | f+2 d4 | e4. d8 c4 | <a2 r4",
         "o5 e4 g4 e4 | d4 <b4 >d4 | c4 e4 c4 | <b2. | >e4 g4 a4 | g4 e4 c+4 | d4 f+4 a4 | >c4 <a4 f+4",
         "o5 d4. e8 d4 | <b2 g4 | >c4. d8 c4 | <a2 f+4 | >d4. e8 d4 | g2 e4 | c4. <b8 a4 | g2 r4"}},
       {2, "v7.4 d1 f55", {"~.12.12", "~123212", "~.12321"}},
       {3, "w1.1 f41 g10", {"~r---q-", "~r-----", "~r---q-"}},
       {4, "", {"~k.h.h.", "~k.....", "~k.h.h."}}}}},

    // A boat that rocks a little before the beat.
    {"Music_Isles",
     "D",
     112,
     4,
     "ABA",
     {"D | G | A | D | D | G | A7 | D", "Bm | F#m | G | D | G | D/F# | Em | A7"},
     {{{1,
        "v10.4 d2 t6",
        {"o5 d8 f+8 r8 a8^4 f+4 | g8 b8 r8 g8^4 d4 | e8 a8 r8 e8^4 c+4 | d2 r2 | d8 f+8 r8 a8^4 f+4 | b8 a8 g8 d8^4 g4 | g8 e8 c+8 "
         "e8^4 <a4 | >d2. r4",
         "o5 d4 f+4 b4 f+4 | a2 f+4 c+4 | b4 g4 d4 g4 | f+2. r4 | g8 b8 r8 g8^4 d4 | f+8 a8 r8 f+8^4 d4 | e4 g4 b4 g4 | a4 g4 e4 c+4"}},
       {2, "v8.3 d1 f57", {"~.1.2.3.2", "~12321232"}},
       {3, "w1.3 f38 g6", {"~r--r--q-", "~r---r-q-"}},
       {4, "", {"~k.hks.h.", "~k.h.s.h."}}}}},

    // Somebody is out there. Or a post.
    {"Music_Hush",
     "Gm",
     72,
     4,
     "AB",
     {"Gm | F | Eb | Dm | Gm | F | Eb | D", "Cm | Gm | Eb | D"},
     {{{1,
        "v9.0 d2 b24.2.3",
        {"o5 d2 <b-4 g4 | >c2 <a4 f4 | b-2 g4 e-4 | a2. r4 | >d2 <b-4 >d4 | f2 c4 <a4 | g4. b-8 >e-4 <b-4 | a2 f+4 r4",
         "o5 e-2 c4 <g4 | >d2. r4 | e-4 d4 c4 <b-4 | a2 f+4 r4"}},
       {2, "v6.6 d0 f55", {"~..1---2-..3---2-", "~1---2---3---2---"}},
       {3, "w1.1 f41 g4", {"~r-------", "~r-------"}}}}},

    // Breath that one can see, and a bell far off.
    {"Music_Frost",
     "Ab",
     96,
     4,
     "AB",
     {"Ab | Eb | Fm | Cm | Db | Fm7 | Bbm7 | Eb7", "Db | Eb | Cm | Fm | Db | Eb | Ab | Eb7"},
     {{{1,
        "v10.4 d1",
        {"o5 a-4 r8 e-8 c4 e-4 | g4 r8 e-8 <b-4 >e-4 | a-4 r8 f8 c4 f4 | g2. r4 | f4 r8 d-8 <a-4 >d-4 | e-4 r8 c8 <a-4 >c4 | d-4 f4 b-4 "
         "a-4 | "
         "g2 e-4 r4",
         "o5 f4 a-4 >d-2 | <b-4 g4 e-2 | g4 e-4 c4 e-4 | a-2. r4 | f4 a-4 >c4 <a-4 | b-4. a-8 g4 e-4 | a-2 e-4 c4 | d-4 <b-4 >e-4 r4"}},
       {2, "v7.2 d0 f60", {"~3.2.1.2.", "~1.2.3.2."}},
       {3, "w1.1 f41 g8", {"~r-----q-", "~r---q---"}},
       {4, "", {"~..h...h.", "~..h..hh."}}}}},
};

// ISLES lasts as long as the program, so the view stays valid. Its length comes from the array,
// and a song added above needs no change here.
std::span<const Song> isleSongs() { return ISLES; }

}  // namespace practice::gen3
