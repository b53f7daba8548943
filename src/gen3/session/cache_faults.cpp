#include "gen3/session/cache_faults.hpp"

#include "base/logger.hpp"

namespace gen3 {

// Skips a message that the log already has, since a missing file may be requested again and again.
void reportCacheFault(const std::string& path, std::string_view fault) {
  const std::string line = "[game3/cache] " + path + " " + std::string(fault);
  for (const std::string& known : Logger::history())
    if (known.ends_with(line)) return;
  Logger::warn("%s", line);
}

}  // namespace gen3
