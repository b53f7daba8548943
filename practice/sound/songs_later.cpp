/*
 * Supplies another constant table of songs, in the same form as the battle songs, behind a single
 * function. Code outside gets a view of the `Song` records and passes one of them with a section
 * number to `chordsOf` or `lineOf`, which turn the text into chords and notes. Four of the songs
 * have an opening that is left out of the repeats, while `Music_Evolution` goes round as a whole.
 * All of it is read-only, so the songs keep no state between calls.
 */
#include "practice/sound/songs.hpp"

namespace practice {

// A section can come up twice without being written twice: "aBCBD" plays the two bars of A, then B
// C B D over and over, 32 bars a round. In `Music_Ambush`, at 160 beats a minute, that is 128
// beats or 48 seconds. A change to B is therefore heard twice a round and has to lead into both C
// and D. Each song's last section ends on a dominant seventh, such as F7 before Bbm, which leads
// back to where the round begins. In `Music_Duel`, "c8 | ^4." is one note of 24 + 72 = 96 across
// the bar line, and both bars still count as full.
static constexpr Song LATER[] = {
    {"Music_Ambush",
     "Bbm",
     160,
     4,
     "aBCBD",
     {"Bbm | F", "Bbm | Gb | Ab | F | Bbm | Gb | Ebm | F7", "Db | Ab | Ebm | Bbm | Gb | Db/F | Ebm | F",
      "Gb | Gb | Ab | Ab | Bbm | Bbm | F | F7"},
     {{{1,
        "v10.5 d2 b10.2.2",
        {"o4 b-8 >d-8 f8 b-8 r8 b-8 >d-4 | c8 <a8 f8 a8 >c4 r4",
         "o5 f4. b-4. >c4 | d-4. <b-4. g-4 | a-4. >c4. <a-4 | a4 f8 a8 >c4 r4 | <f4. b-4. >c4 | d-4. <b-4. >d-4 | <b-4 g-4 e-4 g-4 | "
         "f4 a4 >c4 <a4",
         "o5 d-8 f8 a-8 f8 d-4 a-4 | c8 e-8 a-8 e-8 c4 a-4 | e-8 g-8 b-8 g-8 e-4 b-4 | d-8 f8 b-8 f8 >d-4 <b-4 | b-4. a-8 g-4 d-4 | "
         "a-4. g-8 f4 d-4 | g-4 e-8 g-8 b-4 g-4 | f2 a4 r4",
         "o5 b-2. >d-4 | <b-4 a-8 g-8 d-2 | c2. e-4 | a-4 g-8 e-8 c2 | d-4 f4 b-4 >d-4 | c4 <b-8 a-8 f2 | a4. >c4. <a4 | f4. a4. >c4"}},
       {2, "v8.3 d1 f56", {"~1.1.1.1.", "~1.12.13.1.12.13.", "~1.2.3.2.", "~1232123212321232"}},
       {3, "w1.3 f37 g4", {"~r.r.r.r.", "~r..r..r.", "~r.rr.rq.", "~rrrorrqr"}},
       {4, "", {"~k.k.k.k.ssssssss", "~k..hs.hk..k.s.h.", "~k.h.s.hkk.h.s.h.", "~k.hks.h.k.hks.ss"}}}}},

    {"Music_Duel",
     "Bb",
     162,
     4,
     "aBCBD",
     {"Bb | F", "Bb | Ab | Eb | Bb | Bb | Ab | Eb | F", "Gm | Eb | F | Dm | Gm | Eb | Cm | F", "Gb | Ab | Bb | Gm | Gb | Ab | F | F7"},
     {{{1,
        "v9.4 d1 b10.2.2",
        {"o4 b-8 >d8 f8 b-8 r8 f8 b-4 | a8 f8 a8 >c8 r8 <a8 f4",
         "o5 f8 f8 b-4 r8 f8 b-8 >c8 | ^4. <b-8 a-4 e-4 | g8 g8 b-4 r8 g8 b-8 >c8 | d4. c8 <b-4 f4 | f8 f8 b-4 r8 f8 b-8 >c8 | "
         "^4. <b-8 a-4 >c4 | <b-4 g8 b-8 >c4 <g4 | a4 f8 a8 >c4 r4",
         "o5 d4. g8 b-4. a8 | g4. e-8 g2 | c4. f8 a4. g8 | f4. d8 f2 | d4. g8 b-4. a8 | g4 b-8 g8 e-4 g4 | e-8 f8 g8 e-8 >c4 <g4 | "
         "f2 a4 >c4",
         "o5 b-4. g-8 d-4 g-4 | >c4. <a-8 e-4 a-4 | >d2. c8 <b-8 | g2. r4 | b-4. g-8 d-4 g-4 | >c4. <a-8 e-4 a-4 | a4 >c4 <f4 a4 | "
         ">c4 <a4 e-4 c4"}},
       {2, "v7.3 d2 f58", {"~1.1.1.1.", "~1.12.12.", "~1.2.3.2.", "~1212321212123212"}},
       {3, "w1.3 f38 g4", {"~r.r.r.r.", "~r..rr.q.", "~r-r-q-r-", "~r.rrr.qr"}},
       {4, "", {"~k.k.k.k.ssssssss", "~k..ks..k..k.s.h.", "~k.h.s.h.k.k.s.h.", "~k.hks.h.k.hks.ss"}}}}},

    // Begins in one mood, holds its breath, and ends in another.
    {"Music_Evolution",
     "Dm",
     126,
     4,
     "AB",
     {"Dm | F | Ab | F | Dm | F | Ab | A7", "Bb | C | Dm | F | Gm | A | Bb | A7"},
     {{{1,
        "v9.6 d2 b18.2.3",
        {"o4 d4. e8 f4 a4 | f4. g8 a4 >c4 | <a-4. b-8 >c4 e-4 | c2 <a4 f4 | >d4. e8 f4 a4 | f4. g8 a4 >c4 | <a-4. b-8 >c4 <a-4 | "
         "g4 e4 c+4 e4",
         "o5 f4. e8 d4 f4 | g4. f8 e4 g4 | a2 f4 d4 | c2. r8 a8 | b-4. a8 g4 d4 | e4 c+4 <a4 >e4 | f4 d4 <b-4 >f4 | e4 c+4 e4 <a4"}},
       {2, "v7.3 d1 f50", {"~1232123212321232", "~1.2.3.2."}},
       {3, "w1.2 f38 g6", {"~r.r...r.", "~r.r.r.q."}},
       {4, "", {"~k.......k.......", "~k...s...k.k.s..."}}}}},

    {"Music_LegendBattle",
     "Fm",
     144,
     4,
     "aBCD",
     {"Fm | C7", "Fm | Db | Gb | C | Fm | Db | Bbm | C7", "Ab | Eb | Bbm | Fm | Db | Ab/C | Gb | C",
      "Fm | Gb | Fm | Gb | Db | Eb | C | C7"},
     {{{1,
        "v10.6 d2 b12.2.2",
        {"o4 f4. f8 a-4 >c4 | e4. e8 g4 b-4",
         "o5 c2 f4. g8 | a-2 f4 d-4 | b-4. a-8 g-4 d-4 | c2 e4 g4 | c2 f4. g8 | a-2 >d-4 <a-4 | b-4. >c8 d-4 <b-4 | g4 b-4 e4 r4",
         "o5 e-8 e-8 r8 e-8 a-4 e-4 | g8 g8 r8 g8 b-4 g4 | f8 f8 r8 f8 b-4 >d-4 | c4. <a-8 f2 | a-8 a-8 r8 a-8 >d-4 <a-4 | "
         "a-4. g8 e-4 c4 | d-4 g-4 b-4 g-4 | g2 e4 c4",
         "o5 f1 | g-2 b-4 g-4 | a-2. f4 | b-2 g-4 d-4 | f4. a-8 >d-4 <a-4 | b-4. g8 e-4 g4 | e4 g4 >c4 <g4 | b-4 g4 e4 g4"}},
       {2, "v8.3 d0 f56", {"", "~1.12.13.1.12.13.", "~1232123212321232", "~1231231212312312"}},
       {3, "w1.3 f36 g4", {"~r.r.r.r.", "~r..rr.q.", "~r.rrr.rq", "~rrorrror"}},
       {4, "", {"~k.k.k.k.ssssssss", "~k..ks...k.k.s..k", "~k.h.s.hkk.h.s.h.", "~k.k.s.k.k.kks.ss"}}}}},

    {"Music_RivalBattle",
     "Gm",
     170,
     4,
     "aBCD",
     {"Gm | D", "Gm | Eb | Cm | D | Gm | Eb | F | D7", "Bb | F | Gm | D | Eb | Bb/D | Cm | D", "Eb | F | Gm | Gm | Eb | F | D | D7"},
     {{{1,
        "v9.4 d1 b10.2.2",
        {"o5 d8 r8 g8 f+8 g4 r4 | d8 r8 a8 g8 a8 r8 >c4",
         "o5 d8 g8 r8 f+8 g4 b-4 | b-8 a8 g8 e-8 g4. f8 | e-8 g8 r8 g8 >c4 <g4 | f+4 a4 d2 | d8 g8 r8 f+8 g4 b-4 | "
         "b-8 a8 b-8 >c8 <b-4 g4 | a4. >c8 <a4 f4 | f+8 a8 >c8 <a8 f+4 r4",
         "o5 f4. d8 f4 b-4 | a4. f8 c4 f4 | g4. b-8 a4 g4 | f+2 a2 | g4. e-8 g4 b-4 | f4. d8 <b-4 >f4 | e-8 d8 c8 e-8 g4 e-4 | d4 f+4 a4 "
         "r4",
         "o5 g8 g8 a8 b-8 r8 g8 e-4 | a8 a8 b-8 >c8 r8 <a8 f4 | b-4 a8 g8 d4 g4 | b-2 g4 r4 | g8 g8 a8 b-8 r8 g8 e-4 | "
         "a8 a8 b-8 >c8 r8 c8 <a4 | f+8 a8 >d8 <a8 f+4 a4 | >c4 <a4 f+4 a4"}},
       {2, "v7.3 d0 f58", {"", "~1212321212123212", "~1.2.3.2.", "~1.12.13.1.12.13."}},
       {3, "w1.2 f41 g4", {"~r.r.r.r.", "~r.rr.rq.", "~rr.rrrqr", "~r.rrr.rq"}},
       {4, "", {"~k.k.k.k.ssssssss", "~k.hks.h.k.hks.hh", "~k.h.s.h.k.k.s.h.", "~k.k.s.hkk.k.s.ss"}}}}},
};

// The view refers to the table itself and not to copies, so each call gives the same `Song`
// objects and a pointer to one of them can be kept. Their positions follow the order of the table:
// a song put in the middle moves those behind it along, which matters to any code that goes by
// index, while one added at the end leaves the others in place. The elements are const, so a
// caller that wants to alter a song must copy it first.
std::span<const Song> laterSongs() { return LATER; }

}  // namespace practice
