// A practice edition as a game finds it: made, imported into plain memory, and loaded.
#pragma once

#include <string>

#include "core/data.hpp"
#include "core/game_version.hpp"
#include "practice/memory_files.hpp"

namespace practice {

// What the importer makes of an edition: once for each in a test program.
const import::MemoryFiles& importedFiles(const std::string& edition);

struct Imported {
  explicit Imported(std::string edition = "tobrin");  // throws when it fails
  void load();                                        // the dataset anew, without what was changed in it
  base::Ref<base::Table> gen2Dataset();               // of generation 2, under the names that its game has for the tables

  std::string edition;
  import::MemoryFiles files;  // the cache lies below "<edition>/"
  core::GameVersion versions;
  core::Data data;
};

}  // namespace practice
