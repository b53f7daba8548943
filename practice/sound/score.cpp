/*
 * Turns songs written as text into event programs for the four channels. For each section in a
 * song's order, lineOf reads a part's text, as a tune or as a figure that follows the chords, into
 * a Line of notes and voice changes in ticks, QUARTER to a quarter note. A Writer then makes
 * events of the Line and remembers speed and octave, so that it sends them only when they change.
 * The chord text sets a section's length, and each part must match it. effectTune takes the same
 * way for a single tune without chords.
 */
#include "practice/sound/score.hpp"

#include <charconv>
#include <stdexcept>
#include <string>

#include "base/table.hpp"

namespace practice {

using base::list;
using base::Ref;
using base::Table;
using base::table;
using base::Value;

// A sign's index plus 1 is the number of its drum, so the order must stay that of DRUM_EFFECTS in
// effects.cpp.
static constexpr std::string_view DRUM_SIGNS = "kshotc";

[[noreturn]] static void wrong(std::string_view where, std::string_view text, size_t at, std::string_view what) {
  throw std::runtime_error(std::string(where) + ": " + std::string(what) + " at \"" + std::string(text.substr(at, 24)) + "\"");
}

// Setting bit 0x20 makes capitals small, so chord names ("C") and tunes ("c") share the table.
// Only the letters a to g have an entry.
static int pitchClass(char letter) {
  static constexpr int CLASSES[] = {9, 11, 0, 2, 4, 5, 7};
  return CLASSES[(letter | 0x20) - 'a'];
}

// Keeps empty parts, as bars are counted with it: "C||G" has three. Even an empty text gives one
// part, so callers may take the first without a check.
static std::vector<std::string_view> partsOf(std::string_view text, char by) {
  std::vector<std::string_view> parts;
  for (size_t from = 0; from <= text.size();) {
    size_t to = std::min(text.find(by, from), text.size());
    parts.push_back(text.substr(from, to - from));
    from = to + 1;
  }
  return parts;
}

// "Bbm7/F" gives root 10, intervals 0, 3, 7 and 10, and bass 5. Without a slash the bass is the
// root.
static Chord readChord(std::string_view name) {
  // The -1 fills up chords of three tones and is left out of the result.
  static constexpr std::pair<std::string_view, std::array<int, 4>> KINDS[] = {
      {"", {0, 4, 7, -1}},    {"m", {0, 3, 7, -1}},  {"7", {0, 4, 7, 10}},   {"m7", {0, 3, 7, 10}},
      {"M7", {0, 4, 7, 11}},  {"6", {0, 4, 7, 9}},   {"m6", {0, 3, 7, 9}},   {"dim", {0, 3, 6, -1}},
      {"dim7", {0, 3, 6, 9}}, {"h7", {0, 3, 6, 10}}, {"sus", {0, 5, 7, -1}}, {"aug", {0, 4, 8, -1}}};
  auto tone = [&](std::string_view text, size_t& at) {
    int value = pitchClass(text[at++]);
    if (at < text.size() && text[at] == '#') {
      ++at;
      ++value;
    }
    if (at < text.size() && text[at] == 'b') {
      ++at;
      --value;
    }
    // Cb is 0 - 1, which the added 12 turns into 11; B# wraps to 0.
    return (value + 12) % 12;
  };
  auto halves = partsOf(name, '/');
  size_t at = 0;
  Chord chord;
  chord.root = chord.bass = tone(halves[0], at);
  for (const auto& [kind, intervals] : KINDS) {
    if (kind != halves[0].substr(at)) continue;
    for (int interval : intervals) {
      if (interval >= 0) chord.intervals.push_back(interval);
    }
  }
  if (chord.intervals.empty()) wrong("chord", name, 0, "unknown kind");
  // `at = 0` sets the position back and passes it by reference, so the bass is read from the start
  // of its half.
  if (halves.size() > 1) chord.bass = tone(halves[1], at = 0);
  return chord;
}

int barLength(const Song& song) { return song.beats * QUARTER; }

// Gives each chord with its first tick, counted from the start of the section. Names share their
// bar evenly: two in a bar of four beats begin at beats 0 and 2. A bar without a name adds no
// entry, so the chord before it holds on; for a pitched figure the first bar must therefore name
// one.
std::vector<std::pair<int, Chord>> chordsOf(const Song& song, int section) {
  std::vector<std::pair<int, Chord>> chords;
  int at = 0;
  for (std::string_view bar : partsOf(song.chords[section], '|')) {
    std::vector<std::string_view> names;
    for (std::string_view name : partsOf(bar, ' ')) {
      if (!name.empty()) names.push_back(name);
    }
    for (size_t i = 0; i < names.size(); ++i) chords.emplace_back(at + barLength(song) * int(i) / int(names.size()), readChord(names[i]));
    at += barLength(song);
  }
  return chords;
}

static int sectionLength(const Song& song, int section) { return int(partsOf(song.chords[section], '|').size()) * barLength(song); }

// "v12.3" → {12, 3}
static std::vector<int> numbers(std::string_view change) {
  std::vector<int> values;
  // Each number starts as 0 and stays so if its part has no digits, so the result is never empty:
  // "g" gives {0}.
  for (std::string_view part : partsOf(change.substr(1), '.'))
    std::from_chars(part.data(), part.data() + part.size(), values.emplace_back());
  return values;
}

static int floorOf(std::string_view voice, int otherwise) {
  for (std::string_view change : partsOf(voice, ' ')) {
    if (!change.empty() && change[0] == 'f') otherwise = numbers(change)[0];
  }
  return otherwise;
}

static void addNote(Line& line, int length, int pitch) {
  // Joins a rest to the one before it. Behind a voice change it stays a step of its own.
  if (pitch == Note::REST && !line.steps.empty() && line.steps.back().voice.empty() && line.steps.back().note.pitch == Note::REST)
    line.steps.back().note.length += length;
  else
    line.steps.push_back({{line.length, length, pitch}, {}});
  line.length += length;
}

static Line readTune(std::string_view where, std::string_view text, int bar) {
  Line line;
  int octave = 4, usual = QUARTER;
  size_t at = 0;
  auto length = [&] {
    int number = 0;
    auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), number);
    at = size_t(end - text.data());
    // "4" is a quarter and no number means the usual length. Each further dot adds half as much as
    // the last: "4." is 1.5 quarters, "4.." 1.75.
    int value = error == std::errc() ? 4 * QUARTER / number : usual;
    for (int half = value / 2; at < text.size() && text[at] == '.'; ++at, half /= 2) value += half;
    return value;
  };
  while (at < text.size()) {
    size_t start = at;
    char letter = text[at++];
    if (letter == ' ') continue;
    if (letter == '|') {
      // The sign adds no time and only checks the count so far. effectTune passes a bar of 1, with
      // which the check always holds.
      if (line.length % bar) wrong(where, text, start, "no full bar");
    } else if (letter == 'o') {
      octave = text[at++] - '0';
    } else if (letter == '<' || letter == '>') {
      octave += letter == '>' ? 1 : -1;
    } else if (letter == 'l') {
      usual = length();
    } else if (letter == '@') {
      size_t end = std::min(text.find(' ', at), text.size());
      line.steps.push_back({{line.length}, text.substr(at, end - at)});
      at = end;
    } else if (letter == '^') {
      int more = length();
      // Must directly follow a note or rest: behind '@' it would lengthen a voice step, which the
      // Writer does not play.
      line.steps.back().note.length += more;
      line.length += more;
    } else if (letter == 'r') {
      addNote(line, length(), Note::REST);
    } else if (letter >= 'a' && letter <= 'g') {
      // In octave 4 c is 60, and b+ is 72, the c above.
      int pitch = 12 * (octave + 1) + pitchClass(letter);
      for (; at < text.size() && (text[at] == '+' || text[at] == '-'); ++at) pitch += text[at] == '+' ? 1 : -1;
      addNote(line, length(), pitch);
    } else {
      wrong(where, text, start, "unknown sign");
    }
  }
  return line;
}

static int figurePitch(char sign, const Chord& chord, int floor) {
  // The lowest pitch of this tone at or above the floor: with floor 50, tone 0 gives 60. The
  // second + 12 is needed because % keeps the minus sign.
  auto above = [&](int tone) { return floor + ((tone - floor) % 12 + 12) % 12; };
  if (sign >= '1' && sign <= '9') {
    std::vector<int> tones;
    // The digits count chord tones upwards from the floor, not from the root: with floor 48, C
    // gives 48, 52, 55, 60 and so on, but G begins with 50, its fifth. The loop ends because
    // readChord never returns a chord without intervals.
    for (int pitch = floor; tones.size() < 9; ++pitch) {
      int interval = ((pitch - chord.root) % 12 + 12) % 12;
      if (std::find(chord.intervals.begin(), chord.intervals.end(), interval) != chord.intervals.end()) tones.push_back(pitch);
    }
    return tones[size_t(sign - '1')];
  }
  int root = above(chord.root);
  switch (sign) {
    case 'r':
      return above(chord.bass);
    case 'o':
      return above(chord.bass) + 12;
    case 't':
      return root + chord.intervals[1];
    case 'q':
      return root + chord.intervals[2];
    case 's':
      // A chord of three tones gets a minor seventh.
      return root + (chord.intervals.size() > 3 ? chord.intervals[3] : 10);
    default:
      // Tells readFigure that the sign is unknown. A rest in a figure is '.', while 'r' is the
      // bass.
      return Note::REST;
  }
}

static Line readFigure(std::string_view where, const Song& song, int section, std::string_view text, bool drums, int floor) {
  Line line;
  auto chords = chordsOf(song, section);
  auto bars = partsOf(text, '|');
  int total = sectionLength(song, section), bar = barLength(song);
  // The bars of the figure repeat until the section is full. Each round adds exactly one bar, so
  // the line ends at `total`.
  for (size_t n = 0; line.length < total; ++n) {
    std::string cells;
    for (char cell : bars[n % bars.size()]) {
      if (cell != ' ') cells += cell;
    }
    if (cells.empty() || bar % int(cells.size())) wrong(where, text, 0, "a grid that does not fit the bar");
    int cell = bar / int(cells.size());
    for (char sign : cells) {
      // Holds the last step, even over a bar line or a change of chord. As the very first sign it
      // has nothing to hold and ends in an error below.
      if (sign == '-' && !line.steps.empty()) {
        line.steps.back().note.length += cell;
        line.length += cell;
        continue;
      }
      const Chord* chord = nullptr;
      for (const auto& [at, next] : chords) {
        if (at <= line.length) chord = &next;
      }
      size_t drum = DRUM_SIGNS.find(sign);
      // Must come before the number is formed, as npos plus 1 would wrap to 0.
      if (sign != '.' && drums && drum == DRUM_SIGNS.npos) wrong(where, text, 0, "no such drum");
      int pitch = sign == '.' ? Note::REST : drums ? int(drum) + 1 : figurePitch(sign, *chord, floor);
      if (sign != '.' && pitch == Note::REST) wrong(where, text, 0, "unknown sign");
      addNote(line, cell, pitch);
    }
  }
  return line;
}

Line lineOf(const Song& song, const Part& part, int section) {
  std::string where = std::string(song.label) + " " + char('A' + section) + std::to_string(part.channel);
  std::string_view text = part.sections[section];
  int total = sectionLength(song, section);
  Line line;
  if (text.empty())
    addNote(line, total, Note::REST);
  else if (text[0] == '~')
    line = readFigure(where, song, section, text.substr(1), part.channel == 4, floorOf(part.voice, 48));
  else
    line = readTune(where, text, barLength(song));
  // Parts call their sections independently, so a short one would drift away from the others. The
  // message counts whole beats; a difference of less than a beat can show the same number twice.
  if (line.length != total)
    wrong(where, text, 0, std::to_string(line.length / QUARTER) + " beats in place of " + std::to_string(total / QUARTER));
  return line;
}

// Notes into events. A note's length is `speed` times 1 to 16 steps.
class Writer {
 public:
  Writer(int channel, int unit) : channel_(channel), unit_(unit), events_(list()) {}

  void event(std::string_view key, Value value) { events_->append(table({{key, std::move(value)}})); }

  void change(std::string_view voice) {
    for (std::string_view change : partsOf(voice, ' ')) {
      if (change.empty()) continue;
      auto values = numbers(change);
      // Missing numbers become 0, so "v12" means fade 0.
      values.resize(3);
      switch (change[0]) {
        case 'v':
        case 'w':
          volume_ = values[0];
          fade_ = values[1];
          // Volume and fade travel only in the notetype event; speed 0 makes setSpeed send one
          // before the next note. For 'w' the same two fields hold the wave's level and
          // instrument.
          speed_ = 0;
          break;
        case 'd':
          event("duty", values[0]);
          break;
        case 'b':
          event("vibrato", table({{"delay", values[0]}, {"depth", values[1]}, {"rate", values[2]}}));
          break;
        case 'g':
          gap_ = values[0];
          break;
        case 't':
          tongue_ = values[0];
          break;
        case 'f':
          break;
        default:
          wrong("voice", voice, 0, "unknown change");
      }
    }
  }

  void write(const Line& line) {
    speed_ = octave_ = 0;  // another section may have come before
    for (size_t i = 0; i < line.steps.size(); ++i) {
      const Line::Step& step = line.steps[i];
      if (!step.voice.empty()) {
        change(step.voice);
        continue;
      }
      bool again = i + 1 < line.steps.size() && line.steps[i + 1].note.pitch == step.note.pitch;
      // The gap is silence cut from the note's end, at most half of it. With "g2 t4" a note gets 2
      // ticks, or 4 if the next has the same pitch and must be heard as a new one.
      int gap = step.note.pitch == Note::REST || channel_ == 4 ? 0 : std::min(again ? std::max(gap_, tongue_) : gap_, step.note.length / 2);
      if (!speedFor((step.note.length - gap) / unit_))
        gap *= 2;  // a length of 3 or 4 beats, shortened a little, does not fit into one event
      // A note of 144 ticks with gap 2 leaves 142, which fits no speed, but gap 4 leaves 140, or
      // 14 times 10. For 192 neither 190 nor 188 fits, so it keeps its full length.
      if (!speedFor((step.note.length - gap) / unit_)) gap = 0;
      play(step.note.pitch, step.note.length - gap);
      if (gap) play(Note::REST, gap);
    }
  }

  Ref<Table> events() const { return events_; }

 private:
  // The speed at which so many steps are one event; 0: none.
  static int speedFor(int steps) {
    // The largest fitting speed wins: 48 steps give 12, for a length of 4, while 17 give 0.
    // Testing speed > 0 first avoids a division by zero.
    int speed = 15;
    while (speed > 0 && (steps % speed || steps / speed > 16)) --speed;
    return speed;
  }

  void play(int pitch, int length) {
    if (length % unit_) throw std::runtime_error("a note between two frames");
    for (int steps = length / unit_; steps > 0;) {
      // Keeping the current speed saves a notetype event.
      bool fits = speed_ && steps % speed_ == 0 && steps / speed_ <= 16;
      int speed = fits ? speed_ : speedFor(steps), part = steps;
      if (!speed) {  // only a rest may be split into several events
        if (pitch != Note::REST) throw std::runtime_error("a note too long");
        speed = 12;
        // A rest of 200 steps becomes 192 at speed 12, then 8 at speed 8. Fewer than 12 steps
        // always fit a speed, so the part is never 0. A note split like this would be struck
        // twice.
        part = std::min(192, steps / 12 * 12);
      }
      setSpeed(speed);
      steps -= part;
      if (pitch == Note::REST) {
        event("rest", part / speed);
      } else if (channel_ == 4) {
        events_->append(table({{"drum", pitch}, {"len", part / speed}}));
      } else {
        // The wave channel sounds an octave lower.
        int octave = pitch / 12 - (channel_ == 3 ? 1 : 2);
        // a4, pitch 69, is octave 3 on a square channel and 4 on the wave channel, with pitch 9 in
        // both.
        if (octave != octave_) event("octave", octave_ = octave);
        events_->append(table({{"pitch", pitch % 12}, {"len", part / speed}}));
      }
    }
  }

  void setSpeed(int speed) {
    if (speed == speed_) return;
    speed_ = speed;
    auto type = table({{"speed", speed}});
    if (channel_ == 3) {
      type->set("waveLevel", volume_);
      type->set("waveInstrument", fade_);
    }
    if (channel_ < 3) {
      type->set("volume", volume_);
      type->set("fade", fade_);
    }
    event("notetype", type);
  }

  int channel_, unit_;
  Ref<Table> events_;
  int volume_ = 0, fade_ = 0, gap_ = 0, tongue_ = 0, speed_ = 0, octave_ = 0;
};

std::vector<Value> channelsOf(const Song& song) {
  std::vector<Value> channels;
  for (const Part& part : song.parts) {
    if (!part.channel) continue;
    Writer main(part.channel, 1);
    // Only the first part in use carries the tempo, rounded to the nearest: 130 beats give 148.
    if (channels.empty()) main.event("tempo", (19200 + song.beatsPerMinute / 2) / song.beatsPerMinute);
    auto sections = table();
    bool goesRound = false;
    for (char letter : song.order) {
      // Small letters before the first capital are an intro that plays once: "aBC" calls A, sets
      // the label, calls B and C and loops to B. Without a capital the song ends.
      if (letter >= 'A' && letter <= 'Z' && !std::exchange(goesRound, true)) main.event("label", "round");
      int section = (letter | 0x20) - 'a';
      std::string name(1, char('A' + section));
      main.event("call", name);
      // A repeated section is only called again. 'a' and 'A' share one subroutine, written by a
      // fresh Writer that begins with the part's own voice, whatever played before.
      if (sections->has(Value(name))) continue;
      Writer writer(part.channel, 1);
      writer.change(part.voice);
      writer.write(lineOf(song, part, section));
      sections->set(Value(name), writer.events());
    }
    if (goesRound) main.event("loop", table({{"to", "round"}}));
    channels.push_back(table({{"hw", part.channel}, {"program", main.events()}, {"subroutines", sections}}));
  }
  return channels;
}

Value effectTune(int channel, int framesPerQuarter, std::string_view tune) {
  // A unit is one frame in ticks, so framesPerQuarter must divide QUARTER. At 12 an "r16" lasts 3
  // frames. Volume starts at 0, so the tune has to set its voice before the first note.
  Writer writer(channel, QUARTER / framesPerQuarter);
  writer.event("executeMusic", true);
  writer.write(readTune("effect", tune, 1));
  return writer.events();
}

}  // namespace practice
