// The cost of Game Boy sound: what the music worker does all the time, and what an effect costs the frame that plays it.
#include <benchmark/benchmark.h>

#include "host/events_scripted.hpp"
#include "host/system_scripted.hpp"
#include "sound/music.hpp"

namespace sound {

namespace {

void put(std::string& bank, int address, std::initializer_list<int> values) {
  for (int value : values) bank[size_t(address++ - 0x4000)] = char(value);
}

// All four channels busy, with vibrato, duty patterns, short notes and drums.
std::string bank() {
  std::string bytes(0x4000, '\xFF');
  for (int i = 0; i < 96; ++i) bytes[size_t(0x100 + i)] = char(i * 37);
  put(bytes, 0x4000, {0xC0, 0x00, 0x42, 0x01, 0x20, 0x42, 0x02, 0x40, 0x42, 0x03, 0x60, 0x42});
  put(bytes, 0x4200, {0xD6, 0xC3, 0xEA, 2, 0x31, 0xE4, 0x03, 0x43, 0x73, 0x37, 0xFE, 0, 0x05, 0x42});
  put(bytes, 0x4220, {0xD6, 0xA0, 0xFC, 0xE4, 0xE5, 0x01, 0x41, 0x71, 0x31, 0xFE, 0, 0x24, 0x42});
  put(bytes, 0x4240, {0xD6, 0x10, 0xE3, 0x07, 0x47, 0xFE, 0, 0x42, 0x42});
  put(bytes, 0x4260, {0xD6, 0x01, 0x11, 0xC1, 0xFE, 0, 0x61, 0x42});
  put(bytes, 0x4010, {0x07, 0x80, 0x42});
  put(bytes, 0x4280, {0x23, 0xC1, 0x10, 0x23, 0x81, 0x11, 0xFF});
  // A cry of a second and a half on three channels.
  put(bytes, 0x4020, {0x84, 0xA0, 0x42, 0x05, 0xA0, 0x42, 0x07, 0xC0, 0x42});
  put(bytes, 0x42A0, {0x2F, 0xF7, 0x00, 0x07, 0x2F, 0xE7, 0x40, 0x07, 0x2F, 0xD7, 0x80, 0x07, 0xFD, 0xB0, 0x42, 0xFF});
  put(bytes, 0x42B0, {0x2F, 0xC7, 0x00, 0x06, 0x2F, 0xB4, 0x00, 0x05, 0x2F, 0xA2, 0x00, 0x04, 0xFF});
  put(bytes, 0x42C0, {0x2F, 0xF7, 0x33, 0x2F, 0xE7, 0x43, 0x2F, 0xD7, 0x53, 0x2F, 0xC4, 0x22, 0x2F, 0xB2, 0x11, 0xFF});
  return bytes;
}

Value header(int address) { return table({{"bank", 2}, {"address", address}}); }

struct Players {
  explicit Players(bool threads) { host::setThreadsAvailable(threads); }
  ~Players() { host::setThreadsAvailable(true); }

  Ref<Table> data = table({{"audio", table({{"programFile", "bank"},
                                            {"bankOrder", list({2})},
                                            {"waveBanks", table({{"1", table({{"bank", 2}, {"address", 0x4100}})}})},
                                            {"noiseHeaders", table({{"1", table({{"1", header(0x4010)}, {"12", header(0x4010)}})}})},
                                            {"songs", table({{"Song", header(0x4000)}})}})}});
  host::ScriptedEvents events;
  host::ScriptedCard none{false, {}};
  std::unique_ptr<host::Audio> audio = host::openAudio(events, host::systemClock(), &none);
  host::ScriptedSystem system;
  events::Runtime runtime;
  core::Caches caches;
  core::GameVersion versions;
  Services services{audio.get(),
                    host::systemClock(),
                    system,
                    runtime,
                    caches,
                    versions,
                    [](const std::string&, const std::string&) -> Result<std::string> { return bank(); }};
  ChipAudio chip{services};
  AudioMix mix{audio.get()};
  Music music{services, chip, mix};
};

}  // namespace

static void workerBuffer(benchmark::State& state) {
  Players players(false);
  WorkerChannels channels;
  ChipWorker worker(channels, players.services.readFile);
  channels.commands.push(PlaySong{1, *SoundHeader::of(header(0x4000)), true, SoundBanks::of(audioOf(players.data)), {}});
  double seconds = 0;
  for (auto _ : state) {
    worker.step();
    seconds += channels.song.pop()->data->duration();
  }
  state.counters["times as fast as it plays"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}

// An effect that was not rendered ahead: how long the frame that plays it must wait. The argument slows the effect down.
static void effectInAFrame(benchmark::State& state) {
  Players players(false);
  Ref<host::Source> source;
  for (auto _ : state) {
    source = *players.chip.newSfx(players.data, "Cry", header(0x4020), {.tempo = int(state.range(0))});
    source->play();
  }
  state.counters["seconds of sound"] = source->duration();
}

// What music costs a scripted run whose sound goes nowhere and that has no threads.
static void silentTick(benchmark::State& state) {
  Players players(false);
  players.audio->useTicks();
  players.music.play(players.data, "Song");
  for (auto _ : state) {
    players.music.update(players.data);
    players.audio->update();
    players.audio->advance(735);
  }
}

BENCHMARK(workerBuffer)->Unit(benchmark::kMicrosecond);
BENCHMARK(effectInAFrame)->Arg(0x80)->Arg(0x6000)->Unit(benchmark::kMillisecond);
BENCHMARK(silentTick)->Unit(benchmark::kMicrosecond);

}  // namespace sound
