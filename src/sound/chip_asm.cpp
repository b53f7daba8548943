/*
 * Translates authored tables of channels and events into the byte code of a song or a sound
 * effect. Each channel is first written to a `Stream` of its own, the main program before its
 * subroutines, with two zero bytes wherever an address belongs. `assemble` then joins the streams,
 * and `fillTargets` enters the addresses as soon as a channel's place in the blob is known. Errors
 * travel as exceptions, get their position from `placed`, and leave `ChipAsm::song` and
 * `ChipAsm::sfx` as a failed result.
 */
#include "sound/chip_asm.hpp"

#include <stdexcept>

#include "base/format.hpp"
#include "base/guard.hpp"
#include "base/table.hpp"
#include "sound/chip_synth.hpp"

namespace sound {

// The sum is 0x10000, so the last byte of the largest blob is at 0xFFFF.
static constexpr int START = 0x4000, MOST_BYTES = 0xC000;  // addresses have 16 bits

template <class... V>
[[noreturn]] static void refuse(std::string_view text, const V&... values) {
  throw std::runtime_error(format(text, values...).value());
}

static int wholeIn(const Value& value, std::string_view name, int low, int high) {
  // The fallback 0.5 is not whole, so a value without a number is refused by the integer test
  // below.
  double number = value.number(0.5);
  if (!std::isfinite(number) || number != std::floor(number)) refuse("%s must be an integer, got %s", name, toText(value));
  if (number < low || number > high) refuse("%s out of range %d-%d: %d", name, low, high, value);
  return int(number);
}
// Only an absent value gets `otherwise`; one of the wrong type or range is still refused.
static int wholeOr(const Value& value, std::string_view name, int low, int high, int otherwise) {
  return value.isNone() ? otherwise : wholeIn(value, name, low, high);
}

static const Value& record(const Value& value, std::string_view name) {
  if (!value.isTable()) refuse("%s must be a table", name);
  return value;
}

// Sign and magnitude in four bits: 3 stays 3, and −3 becomes 11, which is 8 for the sign plus 3.
static int fadeField(const Value& fade) {
  int value = wholeOr(fade, "fade", -7, 7, 0);
  return value < 0 ? 8 - value : value;
}

// Lengths from 1 to 16 are stored as 0 to 15 to fit into the low half of a byte. A missing length
// is 1 and gives 0.
static int lengthField(const Value& event) { return wholeOr(event["len"], "len", 1, 16, 1) - 1; }

static int pitchOf(const Value& event) {
  static constexpr std::pair<std::string_view, int> NAMES[] = {{"C", 0},  {"C#", 1}, {"Db", 1},  {"D", 2},   {"D#", 3}, {"Eb", 3},
                                                               {"E", 4},  {"F", 5},  {"F#", 6},  {"Gb", 6},  {"G", 7},  {"G#", 8},
                                                               {"Ab", 8}, {"A", 9},  {"A#", 10}, {"Bb", 10}, {"B", 11}};
  // An explicit pitch has precedence, and the note's name is then not looked at.
  if (!event["pitch"].isNone()) return wholeIn(event["pitch"], "pitch", 0, 11);
  Value note = event["note"];
  if (!note.isText()) refuse("note must be a name or an explicit pitch");
  for (auto [name, pitch] : NAMES) {
    if (note == name) return pitch;
  }
  refuse("unknown note %q", note);
}

// One channel: its bytes, its labels, and the places where an address is still missing.
struct Stream {
  // A reference that cannot be resolved while writing, since its label may come later and the
  // channel's place is not yet known. It keeps scope and event so that a late error can still name
  // its origin.
  struct Target {
    size_t at;  // offset of the two bytes
    Value to;
    size_t events;  // index of the list in `events` that `to` counts in
    int event;
    std::string scope;
  };
  int position = 0, hardware = 0;
  std::string bytes;
  std::map<std::string, size_t, std::less<>> labels;
  std::vector<std::vector<size_t>> events;  // offsets, one list for the main stream and each subroutine
  std::vector<Target> targets;
  // Empty in the main program; otherwise it names the subroutine and ends with a space, as it
  // stands directly before "event" in messages.
  std::string scope;
  int event = 0;

  void put(std::initializer_list<int> values) {
    // The cast keeps the low eight bits, so a caller may pass a larger number as the low byte of a
    // pair.
    for (int value : values) bytes += char(value);
  }
  void putTarget(const Value& to) {
    // The last list in `events` is the one being written, so a number as target counts within its
    // own main program or subroutine.
    targets.push_back({bytes.size(), to, events.size() - 1, event, scope});
    put({0, 0});
  }
};

// In the order in which an event's keys decide its kind.
struct Command {
  std::string_view key;
  void (*write)(Stream& out, const Value& value, const Value& event);
};

static void writeNote(Stream& out, const Value&, const Value& event) {
  if (out.hardware == 4) refuse("channel 4 plays drums, not notes");
  int pitch = pitchOf(event);
  // The pitch is in the high half, the length in the low one: "D#" with length 4 gives 0x33.
  // Pitches end at 11, so notes stay below 0xC0, where rests begin.
  out.put({pitch << 4 | lengthField(event)});
}

static void writeDrum(Stream& out, const Value& value, const Value& event) {
  if (out.hardware != 4) refuse("drums only play on channel 4");
  int drum = wholeIn(value, "drum", 0, 255), length = lengthField(event);
  // Drums up to 10 share a byte with their length; the others use the prefix 0xB0 and a second
  // byte. With length 2, drum 5 gives 0x51, and drum 20 gives 0xB1 0x14.
  if (drum < 11)
    out.put({drum << 4 | length});
  else
    out.put({0xB0 | length, drum});
}

static void writeNoteType(Stream& out, const Value& value, const Value&) {
  record(value, "notetype");
  out.put({0xD0 | wholeOr(value["speed"], "speed", 0, 15, 12)});
  // For channel 4 the command ends after the speed. A second byte here would be an extra byte in
  // the stream.
  if (out.hardware == 4) return;
  // The second byte has the same layout on the other channels, but channel 3 holds wave level and
  // instrument where channels 1 and 2 hold volume and fade.
  int high = out.hardware == 3 ? wholeOr(value["waveLevel"], "waveLevel", 0, 3, 0) : wholeOr(value["volume"], "volume", 0, 15, 0);
  int low = out.hardware == 3 ? wholeOr(value["waveInstrument"], "waveInstrument", 0, 15, 0) : fadeField(value["fade"]);
  out.put({high << 4 | low});
}

static void writeVibrato(Stream& out, const Value& value, const Value&) {
  record(value, "vibrato");
  int delay = wholeOr(value["delay"], "vibrato delay", 0, 255, 0), depth = wholeOr(value["depth"], "vibrato depth", 0, 15, 0);
  out.put({0xEA, delay, depth << 4 | wholeOr(value["rate"], "vibrato rate", 0, 15, 0)});
}

static void writeSlide(Stream& out, const Value& value, const Value&) {
  record(value, "slide");
  int length = wholeOr(value["len"], "slide len", 0, 255, 0), octave = wholeOr(value["octave"], "slide octave", 1, 8, 4);
  // The octave is stored reversed, 8 as 0 and 1 as 7. The pitch comes from the slide's own `pitch`
  // or `note`: octave 4 with "E" gives 0x44.
  out.put({0xEB, length, (8 - octave) << 4 | pitchOf(value)});
}

static void writeDutyPattern(Stream& out, const Value& value, const Value&) {
  record(value, "dutyPattern");
  int packed = 0;
  // Requires four entries, as a missing one is refused. The first ends up in the top two bits: 0,
  // 1, 2, 3 gives 0x1B.
  for (int i = 1; i <= 4; ++i) packed = packed << 2 | wholeIn(value[i], "dutyPattern", 0, 3);
  out.put({0xFC, packed});
}

static int envelope(const Value& value) { return wholeOr(value["volume"], "volume", 0, 15, 0) << 4 | fadeField(value["fade"]); }

static void writeSquareNote(Stream& out, const Value& value, const Value&) {
  record(value, "squareNote");
  int length = lengthField(value), shape = envelope(value), frequency = wholeOr(value["frequency"], "frequency", 0, 0x7FF, 0);
  // The frequency has 11 bits and goes low byte first: 0x70B is written as 0x0B 0x07.
  out.put({0x20 | length, shape, frequency & 0xFF, frequency >> 8});
}

static void writeNoiseNote(Stream& out, const Value& value, const Value&) {
  record(value, "noiseNote");
  int length = lengthField(value), shape = envelope(value);
  // Starts with the same byte as a square note but is one byte shorter, with a parameter in place
  // of the frequency.
  out.put({0x20 | length, shape, wholeOr(value["parameter"], "parameter", 0, 255, 0)});
}

static void writePitchSweep(Stream& out, const Value& value, const Value&) {
  record(value, "pitchSweep");
  int pace = wholeOr(value["pace"], "sweep pace", 0, 7, 0), shift = wholeOr(value["shift"], "sweep shift", 0, 7, 0);
  // Bit 3 holds the direction: pace 2 and shift 1 with `subtract` give 0x29.
  out.put({0x10, pace << 4 | (value["subtract"].truthy() ? 8 : 0) | shift});
}

// The first key found in this order decides, and later ones are not written: an event with `label`
// and `note` only sets the label. `rest` is either a length itself, or true with the length in
// `len`. `octave` is reversed as in a slide, so 8 gives 0xE0 and 1 gives 0xE7, just below
// `perfectPitch`.
static constexpr Command COMMANDS[] = {
    {"label",
     [](Stream& out, const Value& value, const Value&) {
       if (!value.isText()) refuse("label must be a name");
       // Writes no bytes, so the label denotes whatever follows. Labels belong to the whole
       // channel, subroutines included, and a repeated name replaces the earlier place.
       out.labels[std::string(value.text())] = out.bytes.size();
     }},
    {"note", writeNote},
    {"pitch", writeNote},
    {"rest", [](Stream& out, const Value& value,
                const Value& event) { out.put({0xC0 | (value.is(true) ? lengthField(event) : wholeIn(value, "len", 1, 16) - 1)}); }},
    {"drum", writeDrum},
    {"notetype", writeNoteType},
    {"octave", [](Stream& out, const Value& value, const Value&) { out.put({0xE0 | (8 - wholeIn(value, "octave", 1, 8))}); }},
    {"perfectPitch", [](Stream& out, const Value&, const Value&) { out.put({0xE8}); }},
    {"vibrato", writeVibrato},
    {"slide", writeSlide},
    {"duty",
     [](Stream& out, const Value& value, const Value&) {
       out.put({0xEC, wholeIn(value, "duty", 0, 3)});
     }},
    {"dutyPattern", writeDutyPattern},
    {"tempo",
     [](Stream& out, const Value& value, const Value&) {
       int tempo = wholeIn(value, "tempo", 0, 0xFFFF);
       // High byte first, unlike addresses and frequencies; `put` cuts the second value to its low
       // byte.
       out.put({0xED, tempo >> 8, tempo});
     }},
    {"pan",
     [](Stream& out, const Value& value, const Value&) {
       out.put({0xEE, wholeIn(value, "pan", 0, 255)});
     }},
    {"executeMusic", [](Stream& out, const Value&, const Value&) { out.put({0xF8}); }},
    {"call",
     [](Stream& out, const Value& value, const Value&) {
       out.put({0xFD});
       out.putTarget(value);
     }},
    {"ret", [](Stream& out, const Value&, const Value&) { out.put({0xFF}); }},
    {"loop",
     [](Stream& out, const Value& value, const Value&) {
       record(value, "loop");
       out.put({0xFE, wholeOr(value["count"], "loop count", 0, 255, 0)});
       out.putTarget(value["to"]);
     }},
    {"squareNote", writeSquareNote},
    {"noiseNote", writeNoiseNote},
    {"pitchSweep", writePitchSweep},
};

static void writeEvent(Stream& out, const Value& event) {
  if (!event.isTable()) refuse("event must be a table");
  for (const Command& command : COMMANDS) {
    if (Value value = event[command.key]; !value.isNone()) return command.write(out, value, event);
  }
  refuse("no command in event");
}

// Nothing is played past a return or a loop with count 0, so `writeEvents` need not add an end
// after them.
static bool endsItself(const Value& last) {
  Value loop = last["loop"];
  return last["ret"].truthy() || (loop.isTable() && loop["count"].number() == 0);
}

// Runs a step of one event; an error message gets the event's position.
template <class F>
static void placed(int channel, const std::string& scope, int event, F step) {
  // The step's own message is caught and thrown again behind its position, such as "ChipAsm:
  // channel 2 event 5: ".
  if (auto done = guard(step); !done) refuse("ChipAsm: channel %d %sevent %d: %s", channel, scope, event, done.error());
}

static void writeEvents(Stream& out, const Value& events) {
  if (!events.isNone()) record(events, "a list of events");
  out.events.emplace_back();
  Value last;
  // Events count from 1, and the list ends at its first gap.
  for (out.event = 1; !events[out.event].isNone(); ++out.event) {
    last = events[out.event];
    // Noted before the event is written, so that a loop to this event lands on its first byte.
    out.events.back().push_back(out.bytes.size());
    placed(out.position, out.scope, out.event, [&] { writeEvent(out, last); });
  }
  // An absent or empty list also comes here and becomes a single 0xFF.
  if (!endsItself(last)) out.put({0xFF});
}

static Stream writeChannel(const Value& channel, int position, const Value& tempo) {
  record(channel, "channel");
  // Without `hw`, the place in the list is the hardware channel, so a fifth channel must name one.
  double hardware = channel["hw"].isNone() ? position : channel["hw"].number();
  if (hardware != 1 && hardware != 2 && hardware != 3 && hardware != 4) refuse("ChipAsm: channel %d: hw must be 1-4", position);
  Stream out;
  out.position = position;
  out.hardware = int(hardware);
  // The tempo is written before the list of events begins. Errors call it event 0, and a loop to
  // event 1 does not repeat it.
  if (!tempo.isNone()) placed(position, "", 0, [&] { writeEvent(out, table({{"tempo", tempo}})); });
  writeEvents(out, channel["program"]);

  // Sorted by name, so the bytes do not depend on the order in which the table is walked.
  std::map<std::string, Value> subroutines;
  if (Value all = channel["subroutines"]; !all.isNone()) {
    for (const auto& [name, events] : *record(all, "subroutines").table()) {
      if (!name.isText()) refuse("ChipAsm: channel %d: a subroutine's name must be a text", position);
      subroutines.emplace(name.text(), events);
    }
  }
  for (const auto& [name, events] : subroutines) {
    // The name becomes an ordinary label at the subroutine's first byte, which is how `call` finds
    // it.
    out.labels[name] = out.bytes.size();
    out.scope = format("subroutine %q ", name).value();
    writeEvents(out, events);
  }
  return out;
}

// `base` is the size of the channels already in the blob. Labels are looked up in this stream
// alone, so one channel cannot jump into another.
static void fillTargets(Stream& stream, size_t base) {
  for (const Stream::Target& target : stream.targets) {
    placed(stream.position, target.scope, target.event, [&] {
      size_t offset = 0;
      if (target.to.isNumber()) {
        const auto& events = stream.events[target.events];
        int event = target.to.whole();
        // The comparison refuses fractions, and the list's size refuses events that were not
        // written.
        if (target.to != event || event < 1 || size_t(event) > events.size())
          refuse("loop target event %s does not exist", toText(target.to));
        offset = events[size_t(event) - 1];
      } else {
        auto label = target.to.isText() ? stream.labels.find(target.to.text()) : stream.labels.end();
        if (label == stream.labels.end()) refuse("unknown label %q", target.to);
        offset = label->second;
      }
      size_t address = START + base + offset;
      // Low byte first: base 0x20 and offset 5 give address 0x4025, stored as 0x25 0x40.
      stream.bytes[target.at] = char(address);
      stream.bytes[target.at + 1] = char(address >> 8);
    });
  }
}

static Value drumSegments(const Value& rows, const Value& id) {
  // Adding 7680, half of 15360, before the division rounds to the nearest sample.
  auto sample = [](double ticks) { return std::floor((ticks * ChipProgram::DRUM_RATE + 7680) / 15360); };
  auto orZero = [](const Value& value) { return value.isNone() ? Value(0) : value; };
  auto segments = list();
  double ticks = 0;
  for (int i = 1; !rows[i].isNone(); ++i) {
    Value row = rows[i];
    double length = row["len"].isNone() ? 1 : row["len"].number();
    // Put as a negation so that NaN is refused too.
    if (!(length >= 1 && length <= 16)) refuse("ChipAsm: drum %s row %d: len out of range 1-16", toText(id), i);
    // The sum stays in unrounded ticks, 256 for each unit of length. Rounding errors therefore do
    // not add up, and a segment starts at exactly the sample where the previous one ended.
    double end = ticks + length * 256;
    segments->append(table({{"startSample", sample(ticks)},
                            {"endSample", sample(end)},
                            {"volume", orZero(row["volume"])},
                            {"fade", orZero(row["fade"])},
                            {"parameter", orZero(row["parameter"])}}));
    ticks = end;
  }
  return segments;
}

static Value assemble(const Value& authored, bool song) {
  record(authored, "the program");
  Value channels = authored["channels"];
  if (!channels.isNone()) record(channels, "channels");
  std::vector<Stream> streams;
  for (int i = 1; !channels[i].isNone(); ++i) {
    // The tempo goes into a song's first channel; a sound effect's `tempo` is not read.
    streams.push_back(writeChannel(channels[i], i, song && i == 1 ? authored["tempo"] : Value()));
  }
  std::string blob;
  auto starts = list();
  for (Stream& stream : streams) {
    // Must come before the stream is appended, since the blob's size is the channel's base at this
    // moment.
    fillTargets(stream, blob.size());
    // Sound effects use the numbers 5 to 8: hardware channel 2 becomes 6.
    starts->append(table({{"number", stream.hardware + (song ? 0 : 4)}, {"address", START + blob.size()}}));
    blob += stream.bytes;
  }
  // Addresses beyond 16 bits have been cut by now, but the exception discards the blob that holds
  // them.
  if (blob.size() > MOST_BYTES) refuse("ChipAsm: %d bytes, and only %d can be addressed", blob.size(), MOST_BYTES);

  auto chip = table({{"blob", blob}, {"channels", starts}, {"waves", authored["waves"]}});
  if (Value drums = authored["drums"]; !drums.isNone()) {
    Table& segments = chip->child("drums");
    for (const auto& [id, rows] : *record(drums, "drums").table()) segments.set(id, drumSegments(rows, id));
  }
  chip->set("engine", authored["engine"].isNone() ? Value(1) : authored["engine"]);
  return table({{"chip", chip}});
}

Result<Value> ChipAsm::song(const Value& record) {
  return guard([&] { return assemble(record, true); });
}
Result<Value> ChipAsm::sfx(const Value& record) {
  return guard([&] { return assemble(record, false); });
}

}  // namespace sound
