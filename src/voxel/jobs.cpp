// Builds landscapes in small slices of each frame. Only the first one of a map is built at once, during the door's fade.
#include "voxel/diorama.hpp"

namespace voxel {

// The body holds a plain pointer to the job, which stays valid when the slot is moved, as the Job
// itself keeps its place on the heap. The build pauses only where it ticks, so a slice overruns
// its deadline by the work left before the next tick.
void start(Diorama& b, std::unique_ptr<Job>& slot, BuildRequest request) {
  slot = std::make_unique<Job>();
  Job* job = slot.get();
  job->request = std::make_shared<BuildRequest>(std::move(request));
  job->body = std::make_unique<Fiber>([&b, job] {
    build(b, job->request, [&b, job] {
      if (b.now() > job->deadline) Fiber::pause();
    });
  });
}

static void onJobFinished(Diorama& b, const Job& job) {
  const double ms = job.work * 1000;
  if (!job.request->wholeMap) {
    b.land.buildMs = ms;
    return;
  }
  if (const auto kept = b.wholes.kept.find(job.map()); kept != b.wholes.kept.end() && kept->second->ms == 0) kept->second->ms = ms;
  if (!job.neighbour()) return;
  ++b.wholes.nearDone;
  b.wholes.nearLast = *format("%s %d ms over %d frames, worst %.1f ms (%s)", job.map(), std::floor(ms), job.slices, job.longestSlice * 1000,
                              job.longestSlicePhase);
}

void step(Diorama& b, std::unique_ptr<Job>& slot, double budget) {
  if (!slot) return;
  Job& job = *slot;
  const double begun = b.now();
  job.deadline = begun + budget;
  const std::string_view phase = b.phase;
  const Result<bool> going = guard([&] { return job.body->resume(); });
  const double spent = b.now() - begun;
  job.work += spent;
  ++job.slices;
  if (spent > job.longestSlice) {
    job.longestSlice = spent;
    // A slice that begins in "hf" and ends in "mesh" is noted as "hf>mesh".
    job.longestSlicePhase = phase.empty() || phase == b.phase ? std::string(b.phase) : std::string(phase) + ">" + std::string(b.phase);
  }
  b.frameState.buildMs += spent * 1000;
  if (going && *going) return;
  // Taken out of the slot before anything is thrown, so that a failed build is not resumed in the
  // next frame.
  const std::unique_ptr<Job> done = std::move(slot);
  if (!going) throw std::runtime_error(going.error());
  onJobFinished(b, *done);
}

// Without a tick the build runs through in one go.
void buildNow(Diorama& b, BuildRequest request) {
  const double begun = b.now();
  build(b, std::make_shared<BuildRequest>(std::move(request)));
  b.land.buildMs = (b.now() - begun) * 1000;
}

// The cells need only lie inside the built rectangle: with columns 0 to 40 built, asking for 5 to
// 30 keeps the landscape, while 5 to 41 calls for a new one.
bool needsRebuild(Diorama& b, const MapCells& map, const CellRect& cells) {
  if (!b.land.built || !b.land.grid) return true;
  const BuildInfo& built = *b.land.built;
  return built.map != map.id || built.def != map.def || built.revision != map.revision || built.world != map.world() ||
         built.look != lookOf(b, map.def.get()) || built.detail != b.settings.reliefKey(b.preset()) || !built.cells.holds(cells);
}

}  // namespace voxel
