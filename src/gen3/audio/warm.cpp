/*
 * Runs queued jobs as fibers: step() resumes the front one until its time is up, flush() drives a
 * named one to its end, and yield() inside a job returns control to whichever of them resumed it.
 */
#include "gen3/audio/warm.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"

namespace gen3 {

bool Warm::add(std::string key, int priority, std::function<void()> job) {
  if (std::ranges::find(jobs_, key, &Job::key) != jobs_.end()) return false;
  // Goes before the first job with a higher number, so jobs of equal priority keep their order of
  // arrival.
  auto place = std::ranges::find_if(jobs_, [&](const Job& other) { return other.priority > priority; });
  jobs_.insert(place, {std::move(key), priority, std::make_unique<Fiber>(std::move(job))});
  return true;
}

bool Warm::resume(Job& job) {
  Fiber* before = std::exchange(running_, job.fiber.get());
  auto more = guard([&] { return job.fiber->resume(); });
  // The earlier value is put back because a job may flush another one while it runs.
  running_ = before;
  if (!more) Logger::warn("[game3/warm] %s: %s", job.key, more.error());
  return more.value_or(false);
}

void Warm::flush(std::string_view key) {
  auto job = std::ranges::find(jobs_, key, &Job::key);
  if (job == jobs_.end() || job->fiber.get() == running_) return;  // a job may ask for the very sound that it makes
  while (resume(*job)) {
  }
  jobs_.erase(job);
}

void Warm::step() {
  for (double end = clock_.now() + SLICE; !jobs_.empty();) {
    auto job = jobs_.begin();
    if (!resume(*job)) jobs_.erase(job);
    if (clock_.now() >= end) return;
  }
}

void Warm::yield() {
  if (running_ && Fiber::current() == running_) Fiber::pause();
}

}  // namespace gen3
