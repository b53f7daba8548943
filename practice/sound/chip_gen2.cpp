/*
 * Assembles songs, effects, voices, drums and waves into the byte programs and banks of generation
 * 2, from the same events that generation 1 uses. Program turns one channel into bytes for a fixed
 * address, and Banks lays programs and their header together into one bank, opening a new one when
 * space runs out. gen2Sound puts the waves and drums first, then effects, voices and songs, and
 * notes where each lies in the audio table. The bytes are taken last, when nothing more can be
 * added.
 */
#include "practice/sound/chip_gen2.hpp"

#include <map>
#include <stdexcept>

#include "base/table.hpp"
#include "practice/sound/effects.hpp"

namespace practice {

using base::Ref;
using base::Table;
using base::table;
using base::Value;

namespace {

constexpr int WAVE_BYTES = 160;

enum Command : uint8_t {
  OCTAVE = 0xD0,
  NOTE_TYPE = 0xD8,
  TEMPO = 0xDA,
  DUTY = 0xDB,
  SWEEP = 0xDD,
  PLAY_MUSIC = 0xDF,
  VIBRATO = 0xE1,
  DRUMS = 0xE3,
  SIDES = 0xEF,
  LOOP = 0xFD,
  CALL = 0xFE,
  RETURN = 0xFF
};

// Volume in the upper four bits, fade in the lower, where 8 marks a negative one: volume 12 with
// fade 2 is 0xC2, with fade -3 it is 0xCB.
int envelope(const Value& note) {
  int fade = note["fade"].whole();
  return note["volume"].whole() << 4 | (fade < 0 ? 8 | -fade : fade);
}

// One channel's program, from the events that the assembler of generation 1 understands.
class Program {
 public:
  // Lays down the main program and then the subroutines, each closed by a return. Calls may point
  // to places that come later, so addresses are filled in only when all are known; a name without
  // a place throws.
  Program(const Value& channel, int number, int address) : channel_(number), address_(address) {
    main(channel["program"]);
    add(RETURN);
    if (Value parts = channel["subroutines"]; parts.isTable()) {
      for (const auto& [name, events] : *parts.table()) {
        places_[std::string(name.text())] = here();
        write(events);
        add(RETURN);
      }
    }
    for (auto [at, name] : calls_) {
      int place = places_.at(name);
      // Addresses have their low byte first.
      bytes_[at] = char(place & 255);
      bytes_[at + 1] = char(place >> 8);
    }
  }
  const std::string& bytes() const { return bytes_; }

 private:
  // The tune and the bass are heard in the middle, the accompaniment on one side.
  void main(const Value& events) {
    // Songs use channels 1 to 4 and effects 5 to 8, so these two lines touch songs only.
    if (channel_ == 2) add(SIDES, 0x0F);
    if (channel_ == 4) add(DRUMS, 0);
    write(events);
  }

  template <class... Byte>
  void add(Byte... more) {
    ((bytes_ += char(more)), ...);
  }
  int here() const { return address_ + int(bytes_.size()); }
  // Leaves two empty bytes and remembers where they are, for the constructor to fill.
  void pointTo(const Value& name) {
    add(0, 0);
    calls_.emplace_back(bytes_.size() - 2, std::string(name.text()));
  }

  void write(const Value& events) {
    for (const auto& [n, event] : *events.table()) {
      // The kind of an event is its first key, so that key must stay in front of others such as
      // "len".
      const Value first = event.table()->begin()->key;
      const std::string_view kind = first.text();
      const Value value = event[kind];
      if (kind == "pitch" || kind == "drum") {
        // Pitches move up by one because 0 in the upper four bits is a rest; drums already count
        // from 1. Pitch 4 with length 3 gives 0x52. Lengths from 1 to 16 fit.
        add((value.whole() + (kind == "pitch")) << 4 | (event["len"].whole() - 1));
      } else if (kind == "rest") {
        // Once an effect has switched to music, its rests are written as in a song.
        if (channel_ > 4 && !music_)
          silence(value.whole());
        else
          add(value.whole() - 1);
      } else if (kind == "notetype") {
        // The third byte depends on the channel: wave level and instrument, or an envelope. With
        // neither, the command has only its speed.
        bool wave = value["waveLevel"].isNumber(), loud = value["volume"].isNumber();
        add(NOTE_TYPE, value["speed"].whole());
        if (wave) add(value["waveLevel"].whole() << 4 | value["waveInstrument"].whole());
        if (loud) add(envelope(value));
      } else if (kind == "octave") {
        // Octaves are stored downwards: 1 is 0xD7 and 8 is 0xD0. Beyond that range the byte would
        // be another command.
        add(OCTAVE | (8 - value.whole()));
      } else if (kind == "tempo") {
        // High byte first, unlike addresses: 300 becomes 1, 44.
        add(TEMPO, value.whole() >> 8, value.whole() & 255);
      } else if (kind == "duty") {
        add(DUTY, value.whole());
      } else if (kind == "vibrato") {
        add(VIBRATO, value["delay"].whole(), value["depth"].whole() << 4 | value["rate"].whole());
      } else if (kind == "pitchSweep") {
        // Pace 2, subtracting, with shift 1 gives 0x29.
        add(SWEEP, value["pace"].whole() << 4 | int(value["subtract"].truthy()) << 3 | value["shift"].whole());
      } else if (kind == "squareNote") {
        // Four bytes, the frequency with its low byte first. A noise note has one parameter in its
        // place, so three.
        add(value["len"].whole() - 1, envelope(value), value["frequency"].whole() & 255, value["frequency"].whole() >> 8);
      } else if (kind == "noiseNote") {
        add(value["len"].whole() - 1, envelope(value), value["parameter"].whole());
      } else if (kind == "executeMusic") {
        add(PLAY_MUSIC);
        // Holds for the rest of the program, including the subroutines written after it.
        music_ = true;
      } else if (kind == "label") {
        // Adds no byte; it only names the address of whatever comes next.
        places_[std::string(value.text())] = here();
      } else if (kind == "call") {
        add(CALL);
        pointTo(value);
      } else if (kind == "loop") {
        add(LOOP, 0);  // without a number: for ever
        pointTo(value["to"]);
      } else {
        throw std::runtime_error("no such sound event: " + std::string(kind));
      }
    }
  }

  void silence(int frames) {  // effects have no rests: a note without loudness
    // The byte count must match that of a sounding note on the same channel, or the bytes after it
    // would be read wrongly.
    if (channel_ == 8)
      add(frames - 1, 0, 0);
    else
      add(frames - 1, 0, 0, 0);
  }

  int channel_, address_;
  bool music_ = false;
  std::string bytes_;
  // Labels and subroutines share these names.
  std::map<std::string, int> places_;
  std::vector<std::pair<size_t, std::string>> calls_;
};

class Banks {
 public:
  enum Kind { Song = 0, Sound = 4 };  // the number before their channels
  // Programs first, then the header that lists them. Gives the header's place.
  Value add(Kind kind, const std::vector<Value>& channels) {
    // Programs hold absolute addresses, so after opening a new bank they are assembled again for
    // it. The second try starts in an empty bank; what does not fit there never will.
    for (int tries = 0; tries < 2; ++tries) {
      std::string bytes, header;
      for (const Value& channel : channels) {
        int address = BANK_START + int(banks_.back().size() + bytes.size()), number = channel["hw"].whole() + kind;
        bytes += Program(channel, number, address).bytes();
        // The first byte also holds the number of channels less one in its top two bits. A song of
        // three channels that starts with channel 1 begins with 0x80, an effect on hardware
        // channel 4 alone with 0x07.
        header += char((header.empty() ? (channels.size() - 1) << 6 : 0) | size_t(number - 1));
        header += char(address & 255);
        header += char(address >> 8);
      }
      // Header and programs must share a bank, since the header's addresses name none.
      if (banks_.back().size() + bytes.size() + header.size() <= BANK_SIZE) {
        put(bytes);
        return place(put(header));
      }
      banks_.emplace_back();
    }
    throw std::runtime_error("a sound too long for a bank");
  }
  // Names the last bank, so it must be called before another one is opened.
  Value place(int address) const { return table({{"bank", FIRST_BANK + int(banks_.size()) - 1}, {"address", address}, {"generation", 2}}); }
  // Does not look at the space left; add checks that before it comes here.
  int put(const std::string& bytes) {  // → its address
    int address = BANK_START + int(banks_.back().size());
    banks_.back() += bytes;
    return address;
  }
  size_t used() const { return banks_.back().size(); }
  size_t count() const { return banks_.size(); }
  std::string all() const {
    std::string all;
    // Each bank is copied, so filling it up with zeros leaves the real one open for more.
    for (std::string bank : banks_) {
      bank.resize(BANK_SIZE);
      all += bank;
    }
    return all;
  }

 private:
  // Starts with one empty bank, so there is always a last one.
  std::vector<std::string> banks_{1};
};

std::string word(size_t value) { return {char(value & 255), char(value >> 8)}; }

// One kit: pointers by pitch, each to rows of length, envelope and noise.
Value writeDrums(Banks& banks) {
  // Entry 0 stays empty, as a note with 0 in its upper bits is a rest; the first drum is number 1.
  std::string kit = word(0), rows;
  // The kit's pointers begin after the two bytes that point to the kit itself, and the rows follow
  // them. With 3 drums the pointers take 8 bytes, so the first rows lie at base + 8.
  const size_t base = BANK_START + banks.used() + 2, size = 2 * (drums().size() + 1);
  for (const Effect& drum : drums()) {
    kit += word(base + size + rows.size());
    const Value events = channelsOf(drum)[0]["program"];
    for (const auto& [n, event] : *events.table()) {
      Value note = event["noiseNote"];
      rows += char(note["len"].whole() - 1);
      rows += char(envelope(note));
      rows += char(note["parameter"].whole());
    }
    // Ends the rows of this drum; without it the next drum's would be played on.
    rows += char(RETURN);
  }
  return banks.place(banks.put(word(base) + kit + rows));
}

}  // namespace

PracticeSound gen2Sound(std::span<const Song> own) {
  PracticeSound first = practiceSound("ostrel"), result;
  Banks banks;
  auto audio = table({{"generation", 2}, {"programFile", "data/generated/audio.bin"}});
  // The first generation has six waves; they are repeated to fill the table.
  Value waves = first.audio["waveBanks"]["1"];
  // Six waves of 16 bytes are 96 of the 160; the next line adds the first 64 again, so places 7 to
  // 10 repeat waves 1 to 4.
  std::string shapes = first.bytes.substr(size_t(waves["address"].whole() - BANK_START), WAVE_BYTES * 6 / 10);
  shapes += shapes.substr(0, WAVE_BYTES - shapes.size());
  audio->child("waveBanks").set("1", banks.place(banks.put(shapes)));
  audio->set("drumkits", writeDrums(banks));
  for (const Effect& effect : effects()) audio->child("sfx").set(effect.name, banks.add(Banks::Sound, channelsOf(effect)));
  auto voiceHeaders = base::list();
  for (const Effect& voice : voices()) voiceHeaders->append(banks.add(Banks::Sound, channelsOf(voice)));
  // The caller's songs come last, so they replace one with the same label.
  for (std::span<const Song> group : {placeSongs(), roadSongs(), battleSongs(), sceneSongs(), laterSongs(), own})
    for (const practice::Song& song : group) audio->child("songs").set(song.label, banks.add(Banks::Song, channelsOf(song)));
  // The banks are listed once all sounds are in, when their number is final.
  for (size_t i = 0; i < banks.count(); ++i) audio->child("bankOrder").append(FIRST_BANK + int(i));
  result.bytes = banks.all();
  result.audio = audio;
  result.voices = voiceHeaders;
  return result;
}

}  // namespace practice
