// `Diagnostics`: writes a crash report for developers after an unhandled error, and returns its path.
#pragma once

#include <string>

#include "core/persistence_fs.hpp"
#include "host/system.hpp"

namespace shell {

struct Report {
  std::string message, hint, trace;
  std::string logPath;  // empty: the report could not be written
  std::string summary() const;
};

struct Diagnostics {
  struct Moment {  // what was running at the time
    std::string version, edition, cart, mods;
  };
  // Writes "crash/<date>_<time>.txt" in `folder`, and keeps the newest ten. Reports contain no options and no tokens.
  static Report report(core::PersistenceFs& folder, host::System& system, int64_t time, const Moment& moment, const std::string& message,
                       const std::string& trace);
  static std::string hintFor(std::string_view message, std::string_view edition);
};

}  // namespace shell
