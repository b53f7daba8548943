// Builds landscapes in small slices of each frame. Only the first one of a map is built at once, during the door's fade.
#include "voxel/bridge.hpp"

namespace voxel {

void start(Bridge& b, std::unique_ptr<Job>& slot, Site site) {
  slot = std::make_unique<Job>();
  Job* job = slot.get();
  job->site = std::make_shared<Site>(std::move(site));
  job->body = std::make_unique<Fiber>([&b, job] {
    build(b, job->site, [&b, job] {
      if (b.now() > job->deadline) Fiber::pause();
    });
  });
}

static void finished(Bridge& b, const Job& job) {
  const double ms = job.work * 1000;
  if (!job.site->ahead) {
    b.land.buildMs = ms;
    return;
  }
  if (const auto kept = b.wholes.kept.find(job.map()); kept != b.wholes.kept.end() && kept->second->ms == 0) kept->second->ms = ms;
  if (!job.neighbour()) return;
  ++b.wholes.nearDone;
  b.wholes.nearLast =
      *format("%s %d ms over %d frames, worst %.1f ms (%s)", job.map(), std::floor(ms), job.slices, job.worst * 1000, job.worstIn);
}

void step(Bridge& b, std::unique_ptr<Job>& slot, double budget) {
  if (!slot) return;
  Job& job = *slot;
  const double begun = b.now();
  job.deadline = begun + budget;
  const std::string_view phase = b.phase;
  const Result<bool> going = guard([&] { return job.body->resume(); });
  const double spent = b.now() - begun;
  job.work += spent;
  ++job.slices;
  if (spent > job.worst) {
    job.worst = spent;
    job.worstIn = phase.empty() || phase == b.phase ? std::string(b.phase) : std::string(phase) + ">" + std::string(b.phase);
  }
  b.passes.buildMs += spent * 1000;
  if (going && *going) return;
  const std::unique_ptr<Job> done = std::move(slot);
  if (!going) throw std::runtime_error(going.error());
  finished(b, *done);
}

void buildNow(Bridge& b, Site site) {
  const double begun = b.now();
  build(b, std::make_shared<Site>(std::move(site)));
  b.land.buildMs = (b.now() - begun) * 1000;
}

bool needsRebuild(Bridge& b, const MapCells& map, const CellRect& cells) {
  if (!b.land.built || !b.land.grid) return true;
  const Built& built = *b.land.built;
  return built.map != map.id || built.def != map.def || built.revision != map.revision || built.world != map.world() ||
         built.look != lookOf(b, map.def.get()) || built.detail != b.settings.reliefKey(b.preset()) || !built.cells.holds(cells);
}

}  // namespace voxel
