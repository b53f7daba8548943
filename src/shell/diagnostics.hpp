// After an error that nothing caught: writes a report for developers, and says where it lies.
#pragma once

#include <string>

#include "core/persistence_fs.hpp"
#include "host/system.hpp"

namespace shell {

struct Report {
  std::string message, hint, trace;
  std::string logPath;  // empty: it could not be written
  std::string summary() const;
};

struct Diagnostics {
  struct Moment {  // when it happened
    std::string version, edition, cart, mods;
  };
  // Writes "crash/<date>_<time>.txt" below `folder`; the newest ten stay. No options, no tokens.
  static Report report(core::PersistenceFs& folder, host::System& system, int64_t time, const Moment& moment, const std::string& message,
                       const std::string& trace);
  static std::string hintFor(std::string_view message, std::string_view edition);
};

}  // namespace shell
