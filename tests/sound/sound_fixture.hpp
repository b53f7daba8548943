// An edition that consists of a few sounds, and all players on a card in memory.
#pragma once

#include <thread>

#include "host/audio_fixture.hpp"
#include "host/system_scripted.hpp"
#include "host/threads.hpp"
#include "sound/sound.hpp"

namespace tests {

using base::list;
using base::Ref;
using base::table;
using base::Table;
using base::Value;

// One sound bank, number 2, at 0x4000.
struct Bank {
  // Byte 0 is address 0x4000 and the block ends at 0x4FFF. Indexes are not checked, so put must
  // stay in that range; what it leaves out stays 0xFF.
  std::string bytes = std::string(0x1000, '\xFF');
  void put(int address, std::initializer_list<int> values) {
    for (int value : values) bytes[size_t(address++ - 0x4000)] = char(value);
  }
  Bank() {
    // Begins at address 0x4100, which the wave banks of Players name. The product wraps to a byte:
    // i = 7 gives 259, stored as 3.
    for (int i = 0; i < 96; ++i) bytes[0x100 + size_t(i)] = char(i * 37);  // wave tables
    put(0x4200, {0x00, 0x10, 0x42});                                       // a song without end
    // Closes with its own address, low byte first (0x10, 0x42 is 0x4210), and so starts over,
    // where the other programs stop at 0xFF.
    put(0x4210, {0xD6, 0xC0, 0xE4, 0x0F, 0x4F, 0xFE, 0, 0x10, 0x42});
    put(0x4220, {0x00, 0x30, 0x42});  // a jingle of 60 frames
    put(0x4230, {0xD5, 0xC0, 0xE4, 0x0B, 0xFF});
    // Effects of 16 frames a note: the lower the address, the more important.
    put(0x4003, {0x04, 0x40, 0x42});                                                        // channel 5, 1 note
    // The top two bits of the first byte count the further entries, and the low bits name the
    // channel from 0: 0x44 is two entries beginning with channel 5, 0xC4 is four.
    put(0x4006, {0x44, 0x50, 0x42, 0x07, 0x40, 0x42});                                      // channel 5, 2 notes, and 8, half a note
    put(0x4012, {0x04, 0x50, 0x42});                                                        // channel 5, 2 notes
    put(0x4015, {0x06, 0x50, 0x42});                                                        // channel 7, 2 notes
    put(0x4018, {0xC4, 0x40, 0x42, 0x05, 0x40, 0x42, 0x06, 0x40, 0x42, 0x07, 0x60, 0x42});  // all channels
    put(0x4240, {0x2F, 0xF0, 0x00, 0x07, 0xFF});
    put(0x4250, {0x2F, 0xF0, 0x00, 0x07, 0x2F, 0xF0, 0x00, 0x06, 0xFF});
    put(0x4260, {0x2F, 0xF0, 0x33, 0xFF});
  }
};

// Makes a new table on each call, so a test can change one without touching another. Entries in
// more are set last and win over bank and address.
inline Value header(int address, std::initializer_list<std::pair<std::string_view, Value>> more = {}) {
  auto made = table({{"bank", 2}, {"address", address}});
  for (const auto& [key, value] : more) made->set(key, value);
  return made;
}

struct Players {
  // Threads are off unless asked for. The switch lives outside this object, so the destructor
  // turns it on again for whatever runs next.
  explicit Players(int generation = 1, bool plugged = true, bool threads = false) : speaker(plugged) {
    host::setThreadsAvailable(threads);
    auto place = table({{"bank", 2}, {"address", 0x4100}});
    auto waves = table({{"1", place}, {"2", place}});
    audio = table({{"programFile", "audio.bin"}, {"bankOrder", list({2})}, {"generation", generation}, {"waveBanks", waves}});
    audio->set("noiseHeaders", table());
    audio->set("songs", table());
    for (auto [label, address] : {std::pair("Music_Room", 0x4200), {"Music_Other", 0x4200}, {"Music_Jingle", 0x4220}})
      audio->child("songs").set(label, header(address, {{"generation", 1}}));
    audio->set("mapSongs", table({{"ROOM", "Music_Room"}}));
    audio->set("sfx", table({{"Beep", header(0x4003)}, {"Get_Item1", header(0x4012)}}));
    audio->set("cries", table());
    data = table({{"audio", audio}});
  }
  ~Players() { host::setThreadsAvailable(true); }

  // One audio tick, as the games run it.
  void tick(int count = 1) {
    for (int i = 0; i < count; ++i) {
      chip.pumpEffects();
      music.update(data);
      speaker.tick();
      ++ticks;
    }
  }
  // Tests the condition before each tick, so one that is already false gives 0. The limit of 2000
  // ends a wait for something that never stops.
  int ticksWhile(auto condition) {
    int before = ticks;
    while (condition() && ticks - before < 2000) tick();
    return ticks - before;
  }
  void deviceEvents() {  // what the shell does when the card has gone or come
    for (const std::string& name : speaker.posted()) {
      chip.setSuspended(name == "audiosuspend");
      if (name == "audioreset") {
        chip.rebuildPlayback();
        music.onDeviceReset();
      }
      sound.onDeviceReset();
    }
  }

  // The order matters: services and the players after it are initialised from members above them.
  // The file reader captures this, so a Players must stay where it was built.
  Speaker speaker;
  host::ScriptedSystem system;
  events::Runtime runtime;
  core::Caches caches;
  core::GameVersion versions;
  std::map<std::string, std::string> files{{"audio.bin", Bank().bytes}};
  sound::Services services{speaker.audio.get(),
                           speaker.clock,
                           system,
                           runtime,
                           caches,
                           versions,
                           [this](const std::string&, const std::string& path) -> base::Result<std::string> {
                             auto at = files.find(path);
                             if (at == files.end()) return base::fail("no file: " + path);
                             return at->second;
                           }};
  sound::ChipAudio chip{services};
  sound::AudioMix mix{services.audio};
  sound::Music music{services, chip, mix};
  sound::Sound sound{services, chip, music};
  // data holds audio itself, not a copy, so changes that a test makes through audio reach the
  // players that are given data.
  Ref<Table> audio, data;
  int ticks = 0;
};

}  // namespace tests
