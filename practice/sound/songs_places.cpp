/*
 * Provides the music for towns, houses and other places as a constant table of `Song` records,
 * with one function that gives a view of it. Each order here has capitals only, so the whole song
 * goes round and no section is kept for the start. A part's voice and its section texts have to be
 * read together: the voice sets the sound and the floor, the sections say what is played, and a
 * new floor can move the digits of a figure to other pitches though the figure stays the same.
 * Chords, tune and figures come together in `lineOf`, one part and one section at a time.
 */
#include "practice/sound/songs.hpp"

namespace practice {

// Digits take their pitch from chord and floor: in `Music_HomeTown`, with f55, 1 2 3 are 57, 60
// and 65 over F but 57, 62 and 65 over Dm, so only the middle note moves. Signs change meaning
// with the kind of text: r is a rest in a tune and the root in a figure, "-" a flat or a hold, d2
// a half note in a tune and a duty in a voice. `Music_House` has three beats, so its bar is 144
// and six steps last 24 each. In `Music_Cities1`, "e6 g12" is 32 + 16 = 48, one quarter split long
// and short, which fits its grids of twelve.
static constexpr Song PLACES[] = {
    // Three falling steps, a lift, and home again.
    {"Music_HomeTown",
     "F",
     100,
     4,
     "AB",
     {"F | C/E | Dm | Bb | F/A | Gm | C7 | F", "Bb | C | Am | Dm | Gm | C7 | F | Gm C7"},
     {{{1,
        "v8.0 d2 b18.1.4 t6",
        {"o4 a4. b-8 >c4 <a4 | g4. a8 g4 e4 | f4. g8 a4 f4 | b-2. a8 g8 | a4. b-8 >c4 f4 | d4. c8 <b-4 g4 | b-4 a8 g8 e4 g4 | g4 f2 r4",
         "o5 d2 f4 d4 | e4 d8 c8 <g2 | >c2 e4 c4 | d4 c8 <a8 f4. b-8 | ^4 b-8 >c8 d4 <b-4 | b-8 >c8 d8 e8 g4 e4 | f2 c4 <a4 | b-4 >d4 c4 "
         "<b-4"}},
       {2,
        "v6.4 d1 f55",
        {"~12321232", "o4 f2 b-4 f4 | g4 e4 e2 | a2 g4 e4 | f4 a4 d2 | d2 g4 d4 | g4 f4 e4 b-4 | a2 f4 c4 | d4 g4 e4 g4"}},
       {3, "w1.1 f41 g12", {"~r---q---", "~r---q-o-"}}}}},

    // A music box in three-four time.
    {"Music_House",
     "Bb",
     112,
     3,
     "ABC",
     {"Bb | F/A | Gm | Cm | Bb/D | Cm7 | F7 | Bb", "Gm | D7/F# | Gm | Eb | Cm | F7 | Bb | F7", "Bb | F/A | Gm | Eb | Eb | Ebm6 | F7 | Bb"},
     {{{1,
        "v10.6 d1",
        {"o5 b-4. a8 f4 | a4. g8 c4 | g4. f8 d4 | e-2 g4 | f4 b-4 >d4 | c4. <b-8 g4 | a4 >c8 <a8 e-4 | e-4 d4 r4",
         "o5 g8 a8 b-4 g4 | f+8 g8 a4 d4 | b-8 a8 g4 d4 | e-2. | e-8 f8 g4 e-4 | c8 d8 e-4 c4 | d4 f4 b-4 | a4. g8 f4",
         "o5 b-4. a8 f4 | a4. g8 c4 | g4. f8 d4 | e-4 f4 g4 | b-4. g8 e-4 | g-4. f8 e-4 | c4 d8 e-8 <a4 | b-2."}},
       {2, "v7.3 d2 f55", {"~..1-2-", "~..2-3-", "~.12321"}},
       {3, "w1.1 f41 g12", {"~r---..", "~r---q-", "~r---.."}}}}},

    // Something ticks, something bubbles, and the bass climbs down a ladder.
    {"Music_MentorsLab",
     "G",
     120,
     4,
     "AB",
     {"G | A | C D | G | G | A | C Cm | G", "Em | B7/D# | G/D | A/C# | C | G/B | Am7 | D7"},
     {{{1,
        "v10.3 d2",
        {"o5 d8 r8 g8 r8 f+8 e8 d8 r8 | c+8 r8 e8 r8 a4 r4 | g8 r8 e8 c8 f+8 r8 d8 <a8 | b4 >d4 g4 r4 | d8 r8 g8 r8 f+8 g8 b8 r8 | "
         "a8 r8 e8 r8 c+8 d8 e8 r8 | e4 g4 e-4 g4 | g4 d8 <b8 g4 r4",
         "o4 b4. >e8 g4 e4 | f+4. d+8 <b4 >f+4 | g4. f+8 d4 <b4 | a4 >c+4 e2 | g4 e8 g8 c4 e4 | d4 <b8 >d8 g4 d4 | c8 d8 e8 f+8 g8 e8 c4 | "
         "a4 f+4 d4 r4"}},
       {2, "v10.3 d0 f59", {"~.1.2.1.3", "~.3.2.1.2"}},
       {3, "w1.2 f38", {"~r.q.r.q.", "~r.r.r.r."}},
       {4, "", {"~h...h...h...h.h.", "~h.....h.h.....h."}}}}},

    // An easy afternoon, with a lilt.
    {"Music_Cities1",
     "C",
     104,
     4,
     "AB",
     {"C | Am7 | Dm7 | G7 | Em | A7 | Dm7 G7 | C", "F | Fm6 | C/E | A7 | Dm7 | G7 | C F | C G7"},
     {{{1,
        "v10.5 d2 b12.2.3",
        {"o5 g4 e6 g12 e4 c4 | <a6 b12 >c4 e2 | f4 d6 f12 d4 <a4 | b6 >c12 d4 <g2 | >g4 e6 g12 e4 <b4 | >c+6 d12 e4 g2 | f6 e12 d4 b6 g12 "
         "f4 "
         "| "
         "e2 c4 r4",
         "o5 a2 f6 g12 a4 | a-2 f6 g12 a-4 | g4 e6 f12 g4 >c4 | <a4 g6 e12 c+4 r6 d12 | ^6 e12 f4 a4 f4 | g6 f12 d4 <b4 g4 | >c4 e6 g12 a4 "
         "f4 | "
         "e4 g4 f4 d4"}},
       {2, "v8.4 d1 f55", {"~..1..2..1..3", "~1.2..3..2..1"}},
       {3, "w1.1 f40 g8", {"~r--q--o--q--", "~r--r-tq--q--"}},
       {4, "", {"~k..h.hs..h.h", "~k..h.hs..h.h"}}}}},

    // Shelves full of bright things.
    {"Music_Mart",
     "E",
     122,
     4,
     "AB",
     {"E | C#m7 | F#m7 | B7 | E | C#m7 | A B | E", "A | G#m | F#m | E | A | Am6 | E/B | B7"},
     {{{1,
        "v10.4 d1",
        {"o5 b8 a8 g+8 b8 r8 g+8 e4 | g+8 f+8 e8 g+8 r8 e8 c+4 | a8 g+8 f+8 a8 r8 f+8 c+4 | d+8 e8 f+8 a8 r4 b4 | b8 a8 g+8 b8 r8 >c+8 <b4 "
         "| "
         "g+8 a8 b8 g+8 r8 e8 c+4 | c+8 e8 a4 b8 a8 f+4 | g+8 f+8 e4 r2",
         "o5 c+8 e8 a4 r8 g+8 a4 | b8 g+8 d+4 r8 e8 d+4 | a8 f+8 c+4 r8 d+8 c+4 | <b4. >e4. g+4 | c+8 e8 a4 r8 b8 a4 | c8 e8 f+4 r8 a8 f+4 "
         "| "
         "g+8 f+8 e4 <b4 >e4 | d+4. f+4. r4"}},
       {2, "v7.3 d2 f56", {"~1.21.2.1", "~.2.1.2.1"}},
       {3, "w1.1 f40 g6", {"~r--qr--q", "~r--or--q"}},
       {4, "", {"~h.hsh.hs", "~h.hsh.sh"}}}}},

    // Slow breath over a shimmer.
    {"Music_HealingHouse",
     "Ab",
     96,
     4,
     "AB",
     {"Ab | Db/Ab | Ab | Db/Ab | Fm | Bbm7 | Eb7 | Ab", "Fm | Cm | Db | Ab/C | Bbm7 | Eb7 | Ab | Eb7"},
     {{{1,
        "v7.0 d2 b20.1.4 t6",
        {"o5 e-2. c4 | f2 d-2 | e-2. c8 d-8 | <a-2. r4 | >c4. d-8 c4 <a-4 | b-4 >d-4 f2 | e-4. d-8 <b-4 g4 | b-4 a-2 r4",
         "o5 f4. g8 a-4 f4 | e-4. f8 g4. f8 | ^4. e-8 d-4 f4 | e-2 c2 | d-4 f4 a-4 f4 | g4 f8 e-8 <b-4 >d-4 | c2 <a-4 >c4 | d-4. c8 <b-2"}},
       {2, "v6.3 d1 f56", {"~1234323212343232", "~2345434323454343"}},
       {3, "w1.1 f39", {"~r-------", "~r-----q-"}}}}},

    {"Music_Gym",
     "Cm",
     116,
     4,
     "AB",
     {"Cm | Cm | Ab | Bb | Cm | Eb | Fm | G", "Ab | Eb/G | Fm | Cm | Db | Cm | D7/F# | G7"},
     {{{1,
        "v10.5 d2",
        {"o5 c4 c12 d12 e-12 g4 e-4 | e-4 d12 c12 d12 c2 | e-4 e-12 f12 g12 a-4 e-4 | f4 d12 e-12 f12 b-2 | c4 c12 d12 e-12 g4 e-4 | "
         "b-4 b-12 a-12 g12 e-2 | a-4 a-12 g12 f12 >c4 <a-4 | g2 b4 g4",
         "o5 c2 e-4 a-4 | g2 b-4 g4 | a-4. g8 f4 c4 | e-2. r4 | f4. e-8 d-4 a-4 | g4. f8 e-4 c4 | f+4. a8 >c4 <a4 | b4 g4 f4 d4"}},
       {2, "v10.4 d0 f55", {"~1.1.2.1.", "~1.2.3.2."}},
       {3, "w1.3 f36 g6", {"~r.r.r.q.", "~r-r-q-q-"}},
       {4, "", {"~k...s..sk.s.s...", "~k...s...k.k.s..s"}}}}},

    // Slow and calm, with a ticking clock.
    {"Music_House2",
     "D",
     92,
     4,
     "AB",
     {"D | G/D | D | A7 | D | G/D | Em A7 | D", "G | D/F# | Em | D | G | D/F# | E7 | A7"},
     {{{1,
        "v10.5 d1 b14.2.3",
        {"o4 a8 r8 >d8 r8 f+4. e8 | d8 r8 <b8 r8 g2 | a8 r8 >d8 r8 f+4 a4 | g4 f+8 e8 <a2 | a8 r8 >d8 r8 f+4. e8 | d8 r8 <b8 r8 g2 | "
         "b4 >e4 c+4 <a4 | >d2. r4",
         "o5 b4. a8 g4 d4 | a4. g8 f+2 | g4. f+8 e4 <b4 | >d2. r8 b8 | ^4. a8 g4 d4 | a4. g8 f+4 d4 | e4 g+4 b4 g+4 | a4 g4 e4 c+4"}},
       {2, "v7.4 d2 f57", {"~..1...2.", "~1.2.3.2."}},
       {3, "w1.1 f38 g8", {"~r---q---", "~r---r-q-"}},
       {4, "", {"~h...h...", "~h...h...h...h.h."}}}}},

    {"Music_Cities2",
     "Bb",
     116,
     4,
     "AB",
     {"Bb | Dm | Eb | Bb | Bb | Dm | Cm7 | F7", "Gm | D | Eb | Bb/D | Cm | G7 | C7 | F7"},
     {{{1,
        "v10.5 d2 b12.2.3",
        {"o5 f4 b-8 a8 f4 d4 | a4. g8 f2 | g4 e-8 g8 b-4 g4 | f2 r4 r8 f8 | ^8 f8 b-8 a8 f4 d4 | a4. g8 f4 d4 | e-4 g4 >c4 <b-4 | "
         "a4 f4 e-4 c4",
         "o5 d4. e-8 d4 <b-4 | >d4 f+4 a2 | g4. f8 e-4 b-4 | f2. r4 | e-4 d8 c8 g4 e-4 | d4 f4 b4 g4 | >c4 <b-8 g8 e4 g4 | a4 f4 c4 e-4"}},
       {2, "v8.4 d1 f57", {"~.1.2.1.3", "~..1.2.3."}},
       {3, "w1.1 f41 g8", {"~r.r.q.r.", "~r-r-q-r-"}},
       {4, "", {"~k.hhs.h.", "~k.h.s.hh"}}}}},
};

// The arrays inside a `Song` have fixed sizes, so a reader can't tell from them how much was
// written. `parts` has four entries even for `Music_HomeTown`, `Music_House` and
// `Music_HealingHouse`, which fill three; the fourth keeps its defaults, channel 0 and no
// sections. In the same way `chords` has six places where most songs here use two. What is to be
// played follows from the letters of the order: "AB" reaches entries 0 and 1, "ABC" in
// `Music_House` also entry 2. A section added to the lists stays unheard until its letter is put
// into the order.
std::span<const Song> placeSongs() { return PLACES; }

}  // namespace practice
