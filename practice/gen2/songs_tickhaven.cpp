// The songs of the second generation's town, whose tower clock has stopped.
#include "practice/gen2/tables.hpp"

namespace practice::gen2 {

static constexpr Song TICKHAVEN_SONGS[] = {
    // The drums tick like a clock; the tune winds itself up twice and lets go.
    {"Music_Tickhaven",
     "Bb",
     120,
     4,
     "ABA",
     {"Bb | Gm7 | Eb | F | Bb | Gm7 | Cm7 F7 | Bb", "Gm | Dm | Eb | Bb/D | Cm7 | Gm | C7 | F7"},
     {{{1,
        "v10.4 d2 b16.2.3 t6",
        {"o5 d8 f8 b-4 a8 b-8 f4 | d8 f8 b-4 >c8 <b-8 g4 | g4 b-8 g8 e-4 g4 | f2. r4 | d8 f8 b-4 a8 b-8 f4 | d8 f8 b-4 >c8 <b-8 g4 | "
         "e-4 g8 b-8 a4 f4 | b-2. r4",
         "o5 b-4. a8 g4 d4 | a4. g8 f4 d4 | g4. f8 e-4 <b-4 | >d2 f4 r4 | e-4. f8 g4 e-4 | d4 g4 b-2 | g4 e4 c4 e4 | f2. r4"}},
       {2, "v7.3 d1 f53", {"~.1.2.1.3", "~..1.2.3."}},
       {3, "w1.1 f41 g12", {"~r---q-o-", "~r---q---"}},
       {4, "", {"~h...o...h...o...", "~h...h...h...o..."}}}}},

    // A slow waltz, in which every voice is a little behind the last.
    {"Music_Tower",
     "Dm",
     100,
     3,
     "ABA",
     {"Dm | Gm/D | A7 | Dm | Bb | Gm | Em7 | A7", "F | C/E | Dm | Bb | Gm7 | Dm/A | A7 | Dm"},
     {{{1,
        "v9.0 d1 b20.2.3 t6",
        {"o5 d4 f4 a4 | b-4. a8 g4 | a4 e4 c+4 | d2. | f4 b-4 >d4 | <b-4. a8 g4 | g4 b4 e4 | a2 r4",
         "o5 a4 >c4 <a4 | g4. f8 e4 | f4 a4 d4 | d2 f4 | g4. a8 b-4 | a4 f4 d4 | e4 c+4 <a4 | >d2."}},
       {2, "v7.4 d2 f52", {"~..1-2-", "~.12321"}},
       {3, "w1.1 f38 g12", {"~r---..", "~r---q-"}},
       {4, "", {"~h.h.h.", "~o.h.h."}}}}},

    // Slow and menacing.
    {"Music_Region2WildBattleNight",
     "Cm",
     150,
     4,
     "ABA",
     {"Cm | Ab | Fm | G | Cm | Ab | Db | G7", "Eb | Bb | Fm | Cm | Ab | Eb/G | Db | G"},
     {{{1,
        "v10.3 d1 b10.2.2",
        {"o5 c8 r8 c8 e-8 g4 e-4 | c8 r8 c8 e-8 a-4 e-4 | f8 r8 f8 a-8 >c4 <a-4 | g8 f8 d8 f8 g4 r4 | c8 r8 c8 e-8 g4 e-4 | "
         "c8 r8 c8 e-8 a-4 e-4 | f4 a-4 >d-4 <a-4 | b4 g4 d4 f4",
         "o5 b-4. g8 e-4 g4 | f4. d8 <b-4 >f4 | a-4. g8 f4 c4 | g2 e-4 r4 | a-4. b-8 >c4 <a-4 | b-4 g4 e-4 g4 | f4 d-4 a-4 f4 | g2 d4 r4"}},
       {2, "v8.3 d0 f51", {"~1.1.2.1.", "~.1.2.3.2"}},
       {3, "w1.2 f36", {"~r.r.q.r.", "~r.r.r.q."}},
       {4, "", {"~k.h.s.h.k.k.s.h.", "~k...s...k.k.s.h."}}}}},
};

std::span<const Song> tickhavenSongs() { return TICKHAVEN_SONGS; }

}  // namespace practice::gen2
