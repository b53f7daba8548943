/*
 * Keeps the effects, drums and voices as short texts and turns them into the channel records that
 * the assembler takes. The three tables go out as spans, and practice_sound.cpp walks them in
 * order, so the place of an entry is part of its meaning. channelsOf picks a reader for each part
 * by its first character: a tune behind '&' goes to effectTune in score.cpp, a row of words to
 * eventsOf. Where a number is due and none stands, building the sound ends in an exception.
 */
#include "practice/sound/effects.hpp"

#include <charconv>
#include <cmath>
#include <stdexcept>
#include <string>

#include "base/table.hpp"
#include "practice/sound/score.hpp"

namespace practice {

using base::list;
using base::table;
using base::Value;

// practice_sound.cpp hands out headers in this order, and a battle ranks sounds by the place of
// their header, so moving an entry changes its rank. In Peck, "2/13.1/1400" is 2 frames at volume
// 13 with fade 1 and 1400 hertz, which becomes register 1954.
static constexpr Effect EFFECTS[] = {
    // Effects of moves and battles. A move's pitch and tempo were chosen for these sounds.
    {"Peck", {{5, "d1 2/13.1/1400 2/9.1/900"}, {8, "2/10.1/31"}}},
    {"Damage", {{5, "d0 2/14.0/190 2/13.0/150 3/12.1/120 4/9.1/98"}, {8, "2/14.0/33 3/13.1/43 6/11.1/54"}}},
    {"Super_Effective", {{5, "d0 2/15.0/420 2/15.0/260 2/14.0/180 4/14.1/130 8/11.1/90"}, {8, "3/15.0/22 3/15.0/34 4/14.1/45 12/13.2/56"}}},
    {"Not_Very_Effective", {{5, "d2 2/10.0/210 3/8.1/170"}, {8, "2/9.1/53 3/7.1/62"}}},
    {"Move_Slash", {{8, "2/6.0/10 2/10.0/01 2/13.0/00 4/12.1/11 5/8.1/22"}}},
    {"Move_Gust", {{8, "4/4.-2/32 4/8.-2/31 6/12.0/30 6/12.0/31 6/11.1/32 10/9.2/33"}}},
    {"Move_Flame",
     {{8, "3/10.0/44 2/13.0/42 3/11.0/45 2/13.0/41 3/12.0/44 2/13.0/43 8/12.2/45"}, {5, "d0 6/6.-2/120 8/8.0/140 9/7.2/110"}}},
    {"Move_Splash", {{5, "d2 s2.3 3/10.1/500 s0.0 2/8.1/900 2/7.1/1300 3/6.1/1700"}, {8, "4/11.1/21 5/9.1/20 10/8.2/10"}}},
    {"Move_Spark",
     {{5, "d0 1/14.0/1900 1/12.0/300 1/14.0/1600 1/12.0/260 2/14.0/2100 1/10.0/240 4/12.1/1500"},
      {8, "2/9.0/08 2/5.0/18 2/10.0/08 6/8.1/19"}}},
    {"Move_Leaf", {{8, "2/9.1/12 r1 2/10.1/11 r1 2/11.1/10 r1 5/9.1/01"}, {5, "d2 3/7.1/c5 3/7.1/e5 3/7.1/a5 6/8.2/c6"}}},
    {"Move_Twinkle",
     {{5, "d1 3/10.1/a5 3/10.1/e6 3/10.1/c+6 3/10.1/a6 10/10.2/e7"}, {6, "r2 d1 3/5.1/a5 3/5.1/e6 3/5.1/c+6 3/5.1/a6 10/5.2/e7"}}},
    {"Trainer_Appeared", {{5, "d2 3/13.0/g5 3/13.0/g5 r2 14/14.3/d+6"}, {6, "d2 3/10.0/c+5 3/10.0/c+5 r2 14/11.3/a5"}}},

    {"Ball_Toss", {{5, "d2 2/9.0/500 2/10.0/640 2/11.0/800 2/11.0/960 2/10.0/1080 2/9.0/1140 2/8.0/1080 2/7.0/960 3/6.1/820"}}},
    {"Ball_Poof", {{8, "1/15.0/00 2/14.0/12 4/13.1/23 8/11.1/34"}, {5, "d1 2/12.0/300 2/11.0/600 6/10.1/1200"}}},
    {"Faint_Fall", {{5, "d2 3/12.0/880 3/12.0/780 3/12.0/690 3/11.0/600 3/11.0/520 3/10.0/440 3/9.0/370 3/8.0/310 5/7.1/250"}}},
    {"Faint_Thud", {{8, "2/15.0/52 3/14.1/63 8/11.1/64"}, {5, "d2 2/14.0/110 5/12.1/80"}}},
    {"Run", {{8, "2/11.1/42 r3 2/11.1/32 r3 2/10.1/42 r3 2/9.1/32 r3 2/7.1/42"}}},
    {"Swap", {{5, "d1 2/11.0/e5 2/11.0/b5 4/11.1/e6"}, {6, "d1 2/8.0/b5 2/8.0/e5 4/8.1/b4"}}},
    {"Kivflute_In_Battle",
     {{5, "&16 @v12.0 @d2 @b8.2.2 o5 f+8 g8 a4 >d4. @v10.2 <a4"}, {6, "&16 @v5.0 @d2 r8 o5 f+8 g8 a4 >d4. @v4.3 <a8"}}},

    {"Press_AB", {{5, "d2 1/11.0/e6 3/11.1/a6"}}},
    {"Start_Menu", {{5, "d1 2/10.0/a5 2/10.0/d6 4/10.1/f+6"}}},
    {"Tink", {{5, "d1 1/12.0/2600 4/11.1/2200"}}},
    {"Collision", {{5, "d2 2/12.0/110 4/10.1/82"}, {8, "2/7.1/63"}}},
    {"Go_Inside", {{8, "2/11.1/43 r4 2/9.1/53 r4 3/7.1/63"}, {5, "d2 4/8.1/330 r2 4/7.1/262 r2 5/6.1/220"}}},
    {"Go_Outside", {{8, "2/7.1/63 r4 2/9.1/53 r4 3/11.1/43"}, {5, "d2 4/6.1/220 r2 4/7.1/277 r2 5/8.1/370"}}},
    {"Ledge_Jump", {{5, "d2 2/11.0/330 2/11.0/400 2/11.0/480 2/11.0/560 2/10.0/620 2/9.0/580 2/8.0/500 3/7.1/410"}}},
    {"Push_Boulder", {{8, "4/11.0/65 3/12.0/56 4/11.0/66 3/12.0/55 4/11.0/65 6/10.1/66"}}},
    {"Switch", {{5, "d1 1/13.0/1500 2/9.1/700"}, {8, "1/10.0/21 2/8.1/41"}}},
    {"Denied", {{5, "d1 5/13.0/156 r2 9/13.1/147"}, {6, "d1 5/10.0/165 r2 9/10.1/156"}}},
    {"Purchase", {{8, "2/8.1/10 2/9.1/00"}, {5, "d1 2/11.0/f+6 2/11.0/a6 12/12.2/d7"}, {6, "r5 d1 12/7.2/a6"}}},
    {"Save", {{5, "d2 5/11.2/d5 5/11.2/a5 5/11.2/f+5 14/12.4/d6"}, {6, "r2 d2 5/7.2/d5 5/7.2/a5 5/7.2/f+5 12/8.4/a5"}}},
    {"Withdraw_Deposit", {{5, "d1 3/10.0/b5 r1 3/10.0/f+5 r1 3/10.0/b5 r1 6/11.1/d6"}}},
    {"Heal_HP", {{5, "d2 2/9.0/c5 2/9.0/e5 2/10.0/g5 2/10.0/b5 2/11.0/d6 2/11.0/f+6 8/11.2/a6"}}},
    {"Heal_Ailment",
     {{5, "d1 3/10.1/g6 3/10.1/d6 3/10.1/b5 3/10.1/d6 10/11.2/b6"}, {6, "r2 d1 3/5.1/g6 3/5.1/d6 3/5.1/b5 3/5.1/d6 8/6.2/b6"}}},
    {"Ship_Horn",
     {{5, "d2 4/7.-3/a2 16/13.0/a2 16/13.0/a2 r8 16/13.0/a2 16/13.0/a2 12/12.2/a2"},
      {6, "d2 4/6.-3/e3 16/11.0/e3 16/11.0/e3 r8 16/11.0/e3 16/11.0/e3 12/10.2/e3"}}},
    {"Public_Address", {{5, "d2 16/12.4/a5 16/12.4/f5 16/12.4/c5 16/12.6/f5"}, {6, "d2 16/7.4/f5 16/7.4/c5 16/7.4/a4 16/7.6/c5"}}},

    {"Level_Up",
     {{5, "&12 @v11.4 @d2 o5 c8 e8 c8 g4 e8 @v11.1 >c4."},
      {6, "&12 @v7.4 @d2 o4 g8 >c8 <g8 >e4 c8 @v7.2 g4."},
      {7, "&12 @w1.3 o3 c4 e8 g4. >c8 r8"}}},
    {"Get_Item1",
     {{5, "&16 @v11.4 @d1 o5 f8 a8 >c4 <b-8 >d8 @v11.2 c2"},
      {6, "&16 @v7.4 @d1 o5 c8 f8 a4 g8 b-8 @v7.3 a2"},
      {7, "&16 @w1.3 o3 f4 a4 b-4 >c8 r8 <f8 r8"}}},
    {"Get_Item2",
     {{5, "&12 @v11.4 @d1 o5 a8 f8 >c8 <a8 @v11.2 >f2"},
      {6, "&12 @v7.4 @d1 o5 f8 c8 a8 f8 @v7.3 >c2"},
      {7, "&12 @w1.3 o3 f4 c4 f8 r8 <f8 r8"}}},
    {"Get_Key_Item",
     {{5, "&16 @v11.5 @d2 o5 d4 a8 d8 b-4 a8 g8 f+4 a4 @v11.2 >d2"},
      {6, "&16 @v7.5 @d2 o4 a4 >d8 <a8 >d4 d8 d8 d4 e4 @v7.3 f+2"},
      {7, "&16 @w1.3 o3 d4 f+4 g4 b-4 a4 c+4 d8 r8 <d8 r8"}}},
    {"Caught_Dez",
     {{5, "&12 @v11.4 @d1 o5 g8 g8 b8 g8 >d4 c8 <a8 b4 g8 b8 @v11.2 >g2"},
      {6, "&12 @v7.4 @d1 o5 d8 d8 g8 d8 b4 a8 f+8 g4 d8 g8 @v7.3 b2"},
      {7, "&12 @w1.3 o3 g4 g4 b4 a8 d8 g4 d4 g8 r8 <g8 r8"}}},
    {"Dex_Page_Added",
     {{5, "&12 @v11.3 @d2 o5 e8 b8 g+8 b8 @v11.1 >e4."},
      {6, "&12 @v8.3 @d2 o5 r16 e8 b8 g+8 b8 @v8.1 >e4"},
      {7, "&12 @w1.0 o4 e4 b4 e8 r4"}}},
    {"Kivdex_Rating",
     {{5, "&16 @v11.5 @d2 o5 e-4 g8 b-8 a-4 f4 g8 a-8 b-8 d8 @v11.2 e-2"},
      {6, "&16 @v7.5 @d2 o4 b-4 >e-8 g8 f4 c4 e-8 f8 f8 <b-8 @v7.3 b-2"},
      {7, "&16 @w1.3 o3 e-4 g4 a-4 f4 b-4 b-4 e-8 r8 <e-8 r8"}}},
    {"Kivflute",
     {{5, "&24 @v12.0 @d2 @b10.2.3 o5 f+8 g8 a4 >d4. c+8 <b4 a4 f+8 e8 @v12.3 d2"},
      {6, "&24 @v5.0 @d2 @b10.2.3 r8 o5 f+8 g8 a4 >d4. c+8 <b4 a4 f+8 e8 @v5.4 d4."}}},
};

// The order is that of DRUM_SIGNS, "kshotc", in score.cpp: a sign's index plus 1 is the drum's
// number in a song, and practice_sound.cpp numbers these entries from 1 as well. So 'h' is number
// 3, the hat. A new drum needs the same place in both, or songs play the wrong instruments.
static constexpr Effect DRUM_EFFECTS[] = {
    {"kick", {{8, "1/8.0/51 1/7.1/63"}}}, {"snare", {{8, "1/7.0/21 1/6.1/32"}}}, {"hat", {{8, "1/4.1/00"}}},
    {"open hat", {{8, "1/5.2/01"}}},      {"tom", {{8, "1/9.0/4A 1/8.1/5A"}}},   {"crash", {{8, "1/8.4/11"}}},
};

// PracticeSound::cry picks a voice by its place, 1 + kind * 5 % kinds, where kinds is the number
// of entries here. With 13 entries the step of 5 reaches each one: kinds 0, 1, 2 and 3 take voices
// 1, 6, 11 and 3. A count divisible by 5 would leave most voices unused, and adding or moving an
// entry gives many species another cry.
static constexpr Effect VOICES[] = {
    {"chirp",
     {{5, "d1 3/12.0/640 3/13.0/760 3/14.0/900 2/13.0/1060 6/12.1/980"},
      {6, "d2 3/8.0/643 3/9.0/764 3/10.0/905 2/9.0/1066 6/8.1/985"},
      {8, "2/5.1/14 r9 4/5.1/13"}}},
    {"growl",
     {{5, "d0 4/12.0/150 3/13.0/172 4/13.0/160 3/13.0/184 5/12.0/166 10/11.2/132"},
      {6, "d0 4/10.0/157 3/11.0/180 4/11.0/167 3/11.0/193 5/10.0/174 10/9.2/139"},
      {8, "9/8.0/45 8/9.0/44 10/8.2/55"}}},
    {"hoot",
     {{5, "d2 5/12.0/420 6/13.0/440 r4 4/12.0/420 12/13.2/392"},
      {6, "d2 5/6.0/840 6/7.0/880 r4 4/6.0/840 12/7.2/784"},
      {8, "3/4.1/42 r11 3/4.1/42"}}},
    {"squeak",
     {{5, "d1 2/13.0/1500 2/13.0/1320 3/13.0/1640 r1 2/12.0/1500 5/12.1/1760"},
      {6, "d0 2/7.0/750 2/7.0/660 3/7.0/820 r1 2/6.0/750 5/6.1/880"},
      {8, "1/6.0/04 r6 1/6.0/04"}}},
    {"roar",
     {{5, "d2 3/13.0/240 4/13.0/300 5/13.0/270 6/12.0/220 7/13.0/180 12/12.2/140"},
      {6, "d1 3/11.0/248 4/13.0/312 5/13.0/279 6/12.0/228 7/11.0/187 12/10.2/145"},
      {8, "6/9.0/34 10/11.0/43 16/10.2/54"}}},
    {"click",
     {{5, "d0 1/14.0/900 2/10.0/450 r2 1/14.0/1000 2/10.0/500 r2 1/14.0/1120 2/10.0/560 5/11.1/700"},
      {8, "1/11.0/21 r4 1/11.0/21 r4 1/11.0/11 r3 4/8.1/22"}}},
    {"whistle",
     {{5, "d2 4/9.-3/700 4/12.0/820 4/12.0/980 4/12.0/1180 8/11.0/1240 10/10.2/1020"},
      {6, "d2 r3 4/4.-3/700 4/6.0/820 4/6.0/980 4/6.0/1180 8/5.0/1240 8/5.2/1020"},
      {8, "12/3.0/00 10/3.2/01"}}},
    {"croak",
     {{5, "d1 2/14.0/210 1/8.0/105 2/14.0/220 1/8.0/110 2/14.0/232 1/8.0/116 2/14.0/245 1/8.0/122 8/12.1/260"},
      {6, "d0 3/10.0/315 3/10.0/330 3/10.0/348 3/10.0/367 8/9.1/390"},
      {8, "12/5.0/53 8/5.1/62"}}},
    {"bell",
     {{5, "d1 4/13.1/880 4/13.1/1109 4/13.1/1319 12/13.3/1661"},
      {6, "d1 4/9.1/1319 4/9.1/1661 4/9.1/1976 12/9.3/2489"},
      {8, "1/6.0/08 r11 2/6.1/08"}}},
    {"bark",
     {{5, "d0 2/11.0/380 2/11.0/520 3/12.1/340 r5 2/11.0/400 2/11.0/560 6/12.1/320"},
      {6, "d1 2/9.0/388 2/9.0/532 3/10.1/347 r5 2/9.0/410 2/9.0/571 6/10.1/327"},
      {8, "3/10.0/32 4/8.1/43 r5 3/10.0/32 6/8.1/43"}}},
    {"hum",
     {{5, "d2 5/8.-2/294 8/12.0/311 6/12.0/294 6/12.0/277 12/11.2/262"},
      {6, "d2 5/6.-2/441 8/9.0/467 6/9.0/441 6/9.0/415 12/8.2/392"},
      {8, "6/2.0/72 16/3.2/72"}}},
    {"screech",
     {{5, "d1 2/11.0/1900 2/11.0/1500 2/11.0/1800 2/11.0/1350 2/11.0/1650 2/10.0/1200 9/9.1/1050"},
      {6, "d1 2/8.0/1840 2/8.0/1450 2/8.0/1740 2/8.0/1300 2/8.0/1590 2/7.0/1160 9/6.1/1010"},
      {8, "6/7.0/19 6/6.0/1A 8/5.1/2B"}}},
    {"purr",
     {{5, "d0 2/13.0/130 2/9.0/130 2/13.0/138 2/9.0/138 2/14.0/146 2/9.0/146 2/14.0/138 2/9.0/138 10/12.2/123"},
      {6, "d2 8/7.0/260 8/8.0/292 10/6.2/246"},
      {8, "2/6.0/63 2/3.0/63 2/6.0/63 2/3.0/63 2/6.0/63 2/3.0/63 2/6.0/63 2/3.0/63 8/4.1/64"}}},
};

std::span<const Effect> effects() { return EFFECTS; }
std::span<const Effect> drums() { return DRUM_EFFECTS; }
std::span<const Effect> voices() { return VOICES; }

// Drops empty words, so doubled spaces do no harm, but a field left out moves the later ones up:
// "2//1400" at "/" gives only "2" and "1400". The words are views into the text and last only as
// long as it does.
static std::vector<std::string_view> words(std::string_view text, std::string_view between) {
  std::vector<std::string_view> found;
  while (!text.empty()) {
    size_t end = std::min(text.find_first_of(between), text.size());
    if (end) found.push_back(text.substr(0, end));
    // The last word has no separator behind it, so the step is capped at what is left;
    // remove_prefix must not go past the end.
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return found;
}

// Reads the number at the front and ignores what follows, which callers rely on: "2.3" in a sweep
// gives 2, and "12 @v11.4" behind '&' gives 12. A minus sign is read, as in a fade of -2, but a
// plus sign is not. A number too large for an int throws too.
static int number(std::string_view text, int base = 10) {
  int value = 0;
  if (std::from_chars(text.data(), text.data() + text.size(), value, base).ec != std::errc())
    throw std::runtime_error("no number: " + std::string(text));
  return value;
}

// The 11-bit register of a note or of hertz.
static int frequencyOf(std::string_view pitch, int channel) {
  // Semitones above c for the letters a to g. Octaves begin at c, so a and b are the highest in
  // theirs.
  static constexpr int CLASSES[] = {9, 11, 0, 2, 4, 5, 7};
  double hertz = 0;
  if (pitch[0] >= 'a' && pitch[0] <= 'g') {
    // Counts semitones with a4 at 69: "f+6" is 5 + 1 + 12 * 7 = 90, about 1480 hertz. The octave
    // is the last character, a single digit; in a note without a sign pitch[1] is that digit and
    // adds nothing.
    int note = CLASSES[pitch[0] - 'a'] + (pitch[1] == '+' ? 1 : pitch[1] == '-' ? -1 : 0) + 12 * (pitch.back() - '0' + 1);
    hertz = 440 * std::pow(2, (note - 69) / 12.0);
  } else {
    hertz = number(pitch);
  }
  // The wave channel sounds at half the frequency of a square channel for the same register, hence
  // the two constants: 440 hertz is 1750 on a square channel and 1899 on the wave channel. Pitches
  // must not go below 64 hertz, or 32 on the wave channel, where the register reaches 0.
  return int(std::lround(2048 - (channel == 7 ? 65536 : 131072) / hertz));
}

// Keeps the events in the order of the text, so a duty or sweep must stand before the notes it is
// meant for. A word that begins with none of the three command letters is read as a note.
static Value eventsOf(const EffectPart& part) {
  auto events = list();
  auto add = [&](std::string_view key, Value value) { events->append(table({{key, std::move(value)}})); };
  for (std::string_view word : words(part.text, " ")) {
    std::string_view rest = word.substr(1);
    if (word[0] == 'r') {
      add("rest", number(rest));
    } else if (word[0] == 'd') {
      add("duty", number(rest));
    } else if (word[0] == 's') {
      // Both numbers are required. The sign of the shift goes into a flag of its own: "s2.-3"
      // becomes pace 2, shift 3 and subtract true. Move_Splash sends "s0.0" behind its first note,
      // so that the later ones get a sweep of zero.
      int shift = number(words(rest, ".")[1]);
      add("pitchSweep", table({{"pace", number(rest)}, {"shift", std::abs(shift)}, {"subtract", shift < 0}}));
    } else {
      auto fields = words(word, "/");
      auto envelope = words(fields.at(1), ".");
      auto note = table({{"len", number(fields[0])}, {"volume", number(envelope[0])}, {"fade", number(envelope.at(1))}});
      bool noise = part.channel == 8;
      // On the noise channel "31" is 0x31, or 49; elsewhere the field is a note or hertz. at()
      // throws if it is missing.
      note->set(noise ? "parameter" : "frequency", noise ? number(fields.at(2), 16) : frequencyOf(fields.at(2), part.channel));
      add(noise ? "noiseNote" : "squareNote", note);
    }
  }
  return events;
}

// Channels 5 to 8 become hw 1 to 4, the numbers that songs use for their parts. A part's text must
// not be empty, as its first character picks the reader.
std::vector<Value> channelsOf(const Effect& effect) {
  std::vector<Value> channels;
  for (const EffectPart& part : effect.parts) {
    // An effect with fewer than three parts leaves the others at channel 0.
    if (!part.channel) continue;
    Value events;
    if (part.text[0] == '&') {
      // The tune begins at the first space, which readTune passes over. The space is required:
      // without it `tune` is npos and substr throws.
      size_t tune = part.text.find(' ');
      events = effectTune(part.channel - 4, number(part.text.substr(1)), part.text.substr(tune));
    } else {
      events = eventsOf(part);
    }
    channels.push_back(table({{"hw", part.channel - 4}, {"program", events}}));
  }
  return channels;
}

}  // namespace practice
