/*
 * Keeps weak references to caches and empties them on request, oldest first.
 */
#include "core/caches.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"

namespace core {

// The returned `Entry` is the sole lasting owner; dropping it unregisters the cache.
Caches::Entry Caches::add(Cache cache) {
  auto kept = std::make_shared<Cache>(std::move(cache));
  caches_.push_back(kept);
  return Entry(kept);
}

// `lock` keeps a cache alive during its own action. A failure is logged and the remaining caches
// still get their turn.
void Caches::each(const std::function<void(Cache&)>& action) {
  std::erase_if(caches_, [](const auto& cache) { return cache.expired(); });
  auto now = caches_;  // flushing one may add another
  for (const auto& weak : now)
    if (auto cache = weak.lock())
      if (auto done = guard([&] { action(*cache); }); !done) Logger::warn("cache not flushed: %s", done.error());
}

void Caches::flush(Reason reason) {
  each([&](Cache& cache) {
    if (cache.invalidate && (reason != Reason::Colours || cache.pictures)) cache.invalidate();
  });
}

void Caches::releaseSession() {
  each([](Cache& cache) {
    if (const auto& release = cache.release ? cache.release : cache.invalidate) release();
  });
}

}  // namespace core
