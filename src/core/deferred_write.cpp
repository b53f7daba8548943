#include "core/deferred_write.hpp"

#include <limits>

#include "base/guard.hpp"

namespace core {

void DeferredWrite::schedule(std::string_view key, std::function<void()> write) {
  take(key);
  pending_.push_back({std::string(key), std::move(write), clock_.now() + DELAY});
}

bool DeferredWrite::isPending(std::string_view key) const {
  return std::any_of(pending_.begin(), pending_.end(), [&](const Entry& entry) { return entry.key == key; });
}

std::function<void()> DeferredWrite::take(std::string_view key) {
  auto at = std::find_if(pending_.begin(), pending_.end(), [&](const Entry& entry) { return entry.key == key; });
  if (at == pending_.end()) return nullptr;
  auto write = std::move(at->write);
  pending_.erase(at);
  return write;
}

// Removed from the list before it runs: a failing write is not tried again, and a write may schedule itself anew.
void DeferredWrite::run(std::string_view key) {
  if (auto write = take(key)) (void)guard(write);
}

void DeferredWrite::runDue(double now) {
  std::vector<std::string> keys;
  for (const Entry& entry : pending_)
    if (entry.due <= now) keys.push_back(entry.key);
  for (const std::string& key : keys) run(key);
}

void DeferredWrite::tick() {
  if (!pending_.empty()) runDue(clock_.now());
}

void DeferredWrite::flush() { runDue(std::numeric_limits<double>::infinity()); }

}  // namespace core
