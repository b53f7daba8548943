// How worker threads read the program's files. On the Switch nothing is mounted over the plain paths, so the main thread
// hands its workers the prefix of the active edition's cache, and they look there first.
#pragma once

#include <functional>
#include <string>

#include "base/result.hpp"

namespace core {

class GameVersion;

struct WorkerFs {
  std::function<Result<std::string>(const std::string& path)> file;  // `read` of the program's files
  std::string prefix;                                                // empty: none

  Result<std::string> read(const std::string& path) const;

  // Empty but on the Switch ("NX"). Main thread only.
  static std::string activePrefix(std::string_view os, const GameVersion& versions);
};

}  // namespace core
