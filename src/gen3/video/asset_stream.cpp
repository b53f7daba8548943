/*
 * Queues pictures and other work to be prepared ahead, has a worker decode one job at a time, and
 * finishes the results on the main thread. Jobs enter through `prefetch` or `submit`; `poll` sends
 * work out and takes results back, and `update` runs at most one upload slice until
 * `frameComplete` is called. `get` takes a job out of the queue at whatever stage it is and does
 * the rest at once. Whether a job still holds work, an upload or slices tells how far it has come;
 * with none of them it is at the worker or has failed.
 */
#include "gen3/video/asset_stream.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "core/game.hpp"
#include "host/system.hpp"

namespace gen3 {

static double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

// A stop of the worker clears `active_`, as the result that `poll` waits for may never come.
// Without a lifecycle there is no worker, and `get` does everything itself.
Stream::Stream(const core::Services& services) : profiled_(services.system && services.system->env("VASTREL_ASSET_PROFILE") == "1") {
  if (!services.lifecycle) return;
  worker_.reset(
      new core::Worker<Sent, Prepared>({.name = "assets", .capable = {}, .onStop = [this] { active_ = 0; }}, *services.lifecycle, prepare));
}
Stream::~Stream() = default;

auto Stream::prepare(Sent job) -> Prepared {
  const double begun = now();
  auto made = guard([&] { return job.work([&] { return job.cancelled->load(std::memory_order_relaxed); }); });
  return {job.id, std::move(made), now() - begun};
}

void Stream::logProfile(const AssetStream& kind, const std::string& key, std::string_view phase, double seconds,
                        std::string_view route) const {
  if (profiled_) Logger::info("[game3/asset] %s=%s %s=%.3fms route=%s", kind.kind_, key, phase, seconds * 1000, route);
}

// --- the queue

// The most urgent one; of equals the one that has waited longest.
auto Stream::nextJob(FunctionRef<bool(const Job&)> fits) const -> std::shared_ptr<Job> {
  const std::shared_ptr<Job>* found = nullptr;
  for (const std::shared_ptr<Job>& job : queue_)
    if (fits(*job) && (!found || job->priority < (*found)->priority)) found = &job;
  return found ? *found : nullptr;
}

auto Stream::find(const AssetStream& kind, std::string_view key) const -> std::shared_ptr<Job> {
  return nextJob([&](const Job& job) { return job.owner == &kind && job.key == key; });
}

// The flag is shared with what was sent to the worker, so running work can stop early. `active_`
// stays set until the worker answers, and `acceptResult` then finds no job.
void Stream::cancel(FunctionRef<bool(const Job&)> which) {
  std::erase_if(queue_, [&](const std::shared_ptr<Job>& job) {
    if (!which(*job)) return false;
    *job->cancelled = true;
    return true;
  });
}

void Stream::cancelPending() {
  cancel([](const Job&) { return true; });
}

// `++serial_` makes 1 the first number, as 0 in `active_` means none.
void Stream::push(AssetStream& kind, const std::string& key, Work work, int priority, bool picture) {
  queue_.push_back(std::make_shared<Job>(Job{++serial_, &kind, key, priority, std::move(work), picture}));
}

// --- once a frame

void Stream::acceptResult(Prepared made) {
  active_ = 0;
  const std::shared_ptr<Job> job = nextJob([&](const Job& job) { return job.id == made.id; });
  if (!job) return;  // the result is no longer wanted
  logProfile(*job->owner, job->key, "decode", made.seconds, "worker");
  if (made.upload) job->upload = std::move(*made.upload);
  if (job->picture) return;  // a failed job stays in the list, so that it is not tried again
  // `job` keeps the entry alive once it is off the list, so its upload can still run.
  cancel([&](const Job& other) { return &other == job.get(); });
  if (job->upload) job->upload();
}

void Stream::poll() {
  if (active_)
    worker_->drain(1, [this](Prepared made) {
      acceptResult(std::move(made));
      return true;
    });
  if (active_) return;
  // With four decoded pictures waiting, a fifth stays undecoded until one of them is used or
  // dropped. Work from `submit` goes ahead regardless.
  const auto decoded = std::ranges::count_if(queue_, [](const auto& job) { return job->upload || job->slices; });
  const std::shared_ptr<Job> next = nextJob([&](const Job& job) { return job.work && (!job.picture || size_t(decoded) < MAX_DECODED); });
  if (!next || !hasWorker()) return;
  active_ = next->id;
  // Emptying `work` marks the job as sent, so that the next search passes over it.
  worker_->push({next->id, std::exchange(next->work, nullptr), next->cancelled});
}

void Stream::update() {
  poll();
  if (uploadedThisFrame_) return;
  const std::shared_ptr<Job> job = nextJob([](const Job& job) { return job.upload || job.slices; });
  if (!job) return;
  uploadedThisFrame_ = true;
  const double begun = now();
  // The fiber stays with the job between frames and goes on where the last slice paused.
  if (!job->slices) job->slices = std::make_unique<base::Fiber>(std::exchange(job->upload, nullptr));
  const auto more = guard([&] { return job->slices->resume(); });
  // A failed upload leaves the job without work or slices: `prefetch` still finds its key and does
  // not try again, whereas `get` makes it anew.
  if (!more) {
    Logger::warn("[game3/asset] %s: %s", job->key, more.error());
    job->slices = nullptr;
  } else if (!*more) {
    cancel([&](const Job& other) { return &other == job.get(); });
  }
  const double took = now() - begun;
  logProfile(*job->owner, job->key, "upload_step", took, took > UPLOAD_BUDGET ? "warm, over budget" : "warm");
}

// --- one kind

void AssetStream::prefetch(const std::string& key, std::optional<int> priority) {
  if (!stream_) return;
  if (const auto known = stream_->find(*this, key)) {
    known->priority = priority.value_or(known->priority);
    return;
  }
  const auto ours = std::ranges::count(stream_->queue_, this, &Stream::Job::owner);
  if (size_t(ours) >= Stream::MAX_PENDING) return;
  if (Stream::Work work = preparation_(key, WORKER)) stream_->push(*this, key, std::move(work), priority.value_or(1), true);
}

void AssetStream::submit(const std::string& key, Stream::Work work, int priority) {
  if (!stream_) return;
  stream_->cancel([&](const Stream::Job& job) { return job.owner == this && job.key == key; });
  stream_->push(*this, key, std::move(work), priority, false);
}

Result<> AssetStream::get(const std::string& key) {
  std::shared_ptr<Stream::Job> job;
  if (stream_) {
    stream_->poll();
    job = stream_->find(*this, key);
    stream_->cancel([&](const Stream::Job& other) { return &other == job.get(); });  // the worker need not go on
  }
  double begun = now();
  // A job still at the worker is not decoded: it is made a second time here, and the worker's
  // result is dropped later.
  const bool decoded = job && (job->upload || job->slices);
  Stream::Upload upload = job ? std::move(job->upload) : nullptr;
  if (!decoded) {
    auto made = preparation_(key, MAIN_THREAD)([] { return false; });
    if (!made) return fail(made.error());
    upload = std::move(*made);
    if (stream_) stream_->logProfile(*this, key, "decode", now() - begun, "sync");
    begun = now();
  }
  // Slices begun by `update` are finished from where they paused. A new upload needs a fiber too,
  // as it may call `Fiber::pause`.
  const auto slices = job && job->slices ? std::move(job->slices) : std::make_unique<base::Fiber>(std::move(upload));
  auto done = guard([&] {
    while (slices->resume()) {
    }
  });
  if (stream_) stream_->logProfile(*this, key, "upload", now() - begun, decoded ? "decoded" : "sync");
  return done;
}

void AssetStream::retain(FunctionRef<bool(const std::string& key)> wanted) {
  if (stream_) stream_->cancel([&](const Stream::Job& job) { return job.owner == this && !wanted(job.key); });
}

// Jobs hold a bare pointer to their kind, so the destructor calls this. The `Stream` must
// therefore outlive the kind.
void AssetStream::clear() {
  retain([](const std::string&) { return false; });
}

}  // namespace gen3
