// Portable mode: with a "portable.txt" beside the program, everything that lasts goes into that folder instead of the
// user's own. Asked once at the start.
#pragma once

#include <string>
#include <vector>

#include "base/random.hpp"
#include "core/persistence_fs.hpp"
#include "host/clock.hpp"

namespace host {
class Files;
class System;
}  // namespace host

namespace save {

struct ProgramPlace {
  std::string os, source, sourceBase, executable;
  bool packaged = false;
  std::string appImage;  // the packaged file, when the program runs from one
  bool flatpak = false;

  static ProgramPlace of(host::Files& files, host::System& system);
};

std::vector<std::string> gameFolders(const ProgramPlace& place);  // best first; mods may lie there too

struct Portable {
  struct Try {
    std::string path;
    bool marker = false, writable = false;
    std::string reason;  // why the folder cannot be used
  };
  std::string base;  // empty: portable mode is off
  std::vector<Try> tried;

  static Portable find(const ProgramPlace& place, core::PersistenceFs& paths, host::Clock& clock, Random& chance);
};

}  // namespace save
