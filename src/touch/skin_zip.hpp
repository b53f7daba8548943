// `SkinZip`: archives of skins as they leave the program: ZIP, everything stored without compression.
#pragma once

#include <span>
#include <string>

#include "base/rooms.hpp"

namespace touch {

struct SkinZip {
  struct Entry {
    std::string name, data;
  };
  static std::string encode(std::span<const Entry> entries);  // below 65,536 entries and 4 GiB
};

}  // namespace touch
