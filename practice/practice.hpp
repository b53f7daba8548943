// Practice editions: small made-up cartridges with names, drawings and tunes of our own. They go through the real importer; tests play on
// them, and so do players who have no cartridge yet.
#pragma once

#include <string>
#include <string_view>

namespace practice {

struct PracticeImage {
  std::string image, manifest;  // the bytes of the cartridge, and the JSON that tells the importer what lies where
};

// The same for the same edition, always. Empty for an edition that has none yet.
PracticeImage practiceImage(std::string_view edition);

}  // namespace practice
