/*
 * Builds the archive in one pass: each entry's header and data go to `archive` while its directory
 * record gathers in `directory`, which follows at the end with the closing record.
 */
#include "touch/skin_zip.hpp"

#include <array>
#include <cstdint>

namespace touch {

static uint32_t crc32(std::string_view bytes) {
  static constexpr auto TABLE = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t i = 0; i < 256; ++i) {
      uint32_t value = i;
      for (int bit = 0; bit < 8; ++bit) value = value & 1 ? value >> 1 ^ 0xEDB88320 : value >> 1;
      table[i] = value;
    }
    return table;
  }();
  uint32_t sum = 0xFFFFFFFF;
  for (char byte : bytes) sum = TABLE[(sum ^ uint8_t(byte)) & 255] ^ sum >> 8;
  return ~sum;
}

static void put(std::string& to, uint64_t value, int bytes) {
  // Lowest byte first, as ZIP wants it: 20 in two bytes becomes 20, 0.
  for (int i = 0; i < bytes; ++i, value >>= 8) to += char(value);
}

std::string SkinZip::encode(std::span<const Entry> entries) {
  std::string archive, directory;
  for (const Entry& entry : entries) {
    std::string same;  // the part that both headers share
    put(same, 20, 2);  // version that can unpack it
    put(same, 0, 8);   // flags, method, time, date
    put(same, crc32(entry.data), 4);
    put(same, entry.data.size(), 4);
    put(same, entry.data.size(), 4);
    put(same, entry.name.size(), 2);
    put(same, 0, 2);

    directory += "PK\1\2";
    put(directory, 20, 2);
    directory += same;
    put(directory, 0, 10);
    // Where this entry's local header will start, so it is taken before that header is appended.
    // The first entry has 0; behind one with a 1-byte name and 5 bytes of data it is 30 + 1 + 5 =
    // 36.
    put(directory, archive.size(), 4);
    directory += entry.name;

    ((archive += "PK\3\4") += same) += entry.name;
    archive += entry.data;
  }
  size_t start = archive.size();
  ((archive += directory) += "PK\5\6");
  put(archive, 0, 4);
  put(archive, entries.size(), 2);
  put(archive, entries.size(), 2);
  put(archive, directory.size(), 4);
  put(archive, start, 4);
  put(archive, 0, 2);
  return archive;
}

}  // namespace touch
