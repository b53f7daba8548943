/*
 * Reads entry names and unpacked sizes from an archive's central directory, leaving the packed
 * data alone. The end record, searched from the back, gives the entry count and directory size,
 * and the entries are then walked in order.
 */
#include "launcher/zip_listing.hpp"

namespace launcher {

static uint64_t littleEndian(std::string_view bytes, size_t at, int count) {
  uint64_t value = 0;
  for (int i = count - 1; i >= 0; --i) value = value << 8 | uint8_t(bytes[at + size_t(i)]);
  return value;
}

Result<std::vector<ZipEntry>> listZip(std::string_view bytes) {
  static constexpr size_t TAIL = 22, HEAD = 46, COMMENT = 65535;
  auto broken = fail("this is no archive");
  if (bytes.size() < TAIL) return broken;
  // The end record has 22 bytes and a comment of at most 65535 may follow it, so a signature
  // further from the end doesn't count.
  size_t earliest = bytes.size() - std::min(bytes.size(), TAIL + COMMENT), end = bytes.rfind("PK\5\6");
  if (end == bytes.npos || end < earliest || end + TAIL > bytes.size()) return broken;

  std::vector<ZipEntry> entries;
  // Read the directory directly before the end record, and ignore the offset stored there, as the library that unpacks the archive does.
  const uint64_t count = littleEndian(bytes, end + 10, 2), size = littleEndian(bytes, end + 12, 4);
  // Keeps `end - size` from wrapping below zero.
  if (size > end) return broken;
  uint64_t at = end - size;
  for (uint64_t i = 0; i < count; ++i) {
    if (at + HEAD > end || bytes.substr(at, 4) != "PK\1\2") return broken;
    // `rest` covers the extra field and the entry's comment, which are only skipped.
    uint64_t name = littleEndian(bytes, at + 28, 2), rest = littleEndian(bytes, at + 30, 2) + littleEndian(bytes, at + 32, 2);
    if (at + HEAD + name > end) return broken;
    entries.push_back({std::string(bytes.substr(at + HEAD, name)), littleEndian(bytes, at + 24, 4)});
    at += HEAD + name + rest;
  }
  return entries;
}

}  // namespace launcher
