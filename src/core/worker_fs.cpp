/*
 * Reads files for worker threads: a path is tried under the prefix first and, if that fails, as it
 * stands.
 */
#include "core/worker_fs.hpp"

#include "core/game_version.hpp"

namespace core {

std::string WorkerFs::activePrefix(std::string_view os, const GameVersion& versions) {
  return os == "NX" ? versions.active().cachePrefix() : "";
}

Result<std::string> WorkerFs::read(const std::string& path) const {
  if (!prefix.empty())
    if (auto bytes = file(prefix + path)) return bytes;  // an empty copy counts, too
  return file(path);
}

}  // namespace core
