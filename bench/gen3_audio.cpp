// How far ahead of time the music of generation 3 is: seconds of a song rendered in one second, all sixteen voices sounding.
#include <benchmark/benchmark.h>

#include "base/save_serializer.hpp"
#include "base/table.hpp"
#include "gen3/audio/m4a_worker.hpp"

namespace gen3::m4a {

// Renders a looping song with sixteen tracks and sets its playing time against the time the work
// takes. sixteenVoices() builds the whole pack in memory, as an index, songs and sample bytes, and
// loadPack() reads these through a function instead of from a disk. music() starts the song once
// and then renders one buffer per iteration, for each of three voice types.
static std::shared_ptr<const Pack> sixteenVoices(const char* type) {
  auto voice = table({{"type", type}, {"sample", 1}, {"decay", 250}, {"sustain", 200}, {"release", 200}});
  auto tracks = list();
  for (int t = 0; t < 16; ++t)
    tracks->append(list({list({0, "voice", 1}), list({0, "volume", 60}), list({0, "note", 40 + 3 * t, 100, 23}), list({24, "loop", 3})}));
  auto songs = table();
  songs->set(1, table({{"voices", list({voice})}, {"tracks", tracks}}));
  auto samples = table();
  samples->set(1, table({{"freq", 13379}, {"offset", 0}, {"length", 4000}, {"loop", 1000}}));
  std::string bytes;
  // A made-up wave of as many bytes as the sample's length above. The cast keeps the low eight
  // bits of the shifted square.
  for (int i = 0; i < 4000; ++i) bytes += char(i * i >> 6);
  std::map<std::string, std::string> files{{"/index.tdat", *SaveSerializer::encode(table({{"samples", samples}}))},
                                           {"/songs.tdat", *SaveSerializer::encode(songs)},
                                           {"/samples.bin", bytes}};
  return *loadPack([&](const std::string& path) -> Result<std::string> { return files.at(path); }, "");
}

static void music(benchmark::State& state, const char* type) {
  Slot slot;
  start(sixteenVoices(type), slot, 1);
  double seconds = 0;
  for (auto _ : state) seconds += renderBuffered(slot, BUFFER_SAMPLES).duration();
  // As a rate, the sum is divided by the time taken: 100 seconds of song rendered in half a second
  // show as 200.
  state.counters["times as fast as it plays"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}

BENCHMARK_CAPTURE(music, samples, "sample")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(music, squares, "square")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(music, noise, "noise")->Unit(benchmark::kMicrosecond);

}  // namespace gen3::m4a
