// Four-channel music of generation 1 and an effect, rendered to PCM. `x` is how many times faster than it plays.
#include <benchmark/benchmark.h>

#include "base/table.hpp"
#include "sound/chip_asm.hpp"
#include "sound/chip_synth.hpp"

namespace sound {

// Composes a looping four-channel song from event tables, has ChipAsm turn it into a header with
// its data, and renders it over and over into one buffer. Two melodies, a bass and a drum beat
// keep all channels busy. The engine is made once and carries its position from one buffer to the
// next.
static SoundHeader song() {
  auto melody = [](int octave, int shift) {
    auto events = list({table({{"notetype", table({{"volume", 12}, {"fade", 4}})}}),
                        table({{"vibrato", table({{"delay", 8}, {"depth", 2}, {"rate", 3}})}}), table({{"octave", octave}})});
    // Steps of 5 modulo 12 pass through all twelve pitches: with shift 0 they begin 0, 5, 10, 3.
    // Lengths repeat 1 to 4.
    for (int i = 0; i < 32; ++i) events->append(table({{"pitch", (i * 5 + shift) % 12}, {"len", 1 + i % 4}}));
    // Events count from 1, and the first three are settings, so the loop returns to the first
    // note.
    events->append(table({{"loop", table({{"to", 4}})}}));
    return events;
  };
  auto bass = melody(3, 0);
  // Replaces the first event, the volume and fade of a melody, by a wave level.
  bass->set(1, table({{"notetype", table({{"waveLevel", 1}})}}));
  auto beat = list({table({{"drum", 1}, {"len", 2}}), table({{"drum", 2}, {"len", 2}}), table({{"loop", table({{"to", 1}})}})});
  auto hit = [](int volume, int parameter) { return list({table({{"volume", volume}, {"fade", 1}, {"parameter", parameter}})}); };
  auto drums = table();
  drums->set(1, hit(12, 0x55));
  drums->set(2, hit(9, 0x12));
  auto wave = list();
  // A triangle: 0 up to 15, then 15 down to 0.
  for (int i = 0; i < 32; ++i) wave->append(i < 16 ? i : 31 - i);
  Value made = ChipAsm::song(table({{"tempo", 160},
                                    {"waves", list({wave})},
                                    {"drums", drums},
                                    {"channels", list({table({{"program", melody(5, 0)}}), table({{"program", melody(4, 7)}}),
                                                       table({{"program", bass}}), table({{"program", beat}})})}}))
                   .value();
  return SoundHeader::of(made).value();
}

static void renderMusic(benchmark::State& state) {
  ChipSynth synth([](const std::string&, const std::string&) -> Result<std::string> { return fail("none"); }, int(state.range(0)));
  auto engine = synth.newEngine({}, song()).value();
  host::SoundData buffer = synth.newBuffer(ChipSynth::MUSIC_BUFFER_SAMPLES);
  for (auto _ : state) benchmark::DoNotOptimize(synth.renderInto(*engine, buffer, 0, buffer.frames()));
  // Seconds of sound per second of work: 100 buffers of half a second rendered in 0.1 s give 500.
  state.counters["x"] = benchmark::Counter(double(state.iterations()) * buffer.duration(), benchmark::Counter::kIsRate);
}
BENCHMARK(renderMusic)->Arg(44100)->Arg(22050);

}  // namespace sound
