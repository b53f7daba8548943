// Saves of the practice editions as the program wrote them before generation 3 had battles. They must still load.
#pragma once

#include <fstream>
#include <iterator>

#include "tests_support.hpp"

namespace tests {

inline void putOlderSave(MemoryFs& disk, const std::string& name) {
  std::ifstream file("tests/save/older/" + name);
  disk.files[name] = {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace tests
