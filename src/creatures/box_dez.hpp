// `BoxDez`: a creature of generation 3 in the 80 bytes that a cartridge, a memory card and a link cable have for it. Records go out and
// come back with the names that they have in a save; level and stats are not there, for a creature in a box has none.
#pragma once

#include <optional>
#include <string>

#include "base/table.hpp"

namespace creatures {

struct BoxDez {
  static constexpr size_t SIZE = 80, NICKNAME = 10, TRAINER = 7;

  static bool present(std::string_view bytes) { return bytes.size() == SIZE && (bytes[19] & 2); }
  // Null: the wrong number of bytes. `isBadEgg`: the checksum is wrong.
  static Ref<Table> decode(std::string_view bytes);
  // A record or table. Numbers that are too large lose their upper bits, names that are too long their ends: check them first.
  static std::string encode(const Value& dez);
};

}  // namespace creatures
