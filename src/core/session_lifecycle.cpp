/*
 * Holds the shutdown functions weakly, so that the owner of an `Entry` decides how long its
 * function counts.
 */
#include "core/session_lifecycle.hpp"

#include "base/guard.hpp"

namespace core {

SessionLifecycle::Entry SessionLifecycle::registerProcessShutdown(Shutdown shutdown) {
  auto entry = std::make_shared<Shutdown>(std::move(shutdown));
  shutdowns_.push_back(entry);
  return Entry(std::move(entry));
}

void SessionLifecycle::endProcess() {
  // A copy, because a shutdown may register another while the loop runs.
  auto shutdowns = shutdowns_;
  for (const auto& entry : shutdowns)
    if (auto shutdown = entry.lock()) (void)guard(*shutdown);
}

}  // namespace core
