// Limits for untrusted files and mods: bytes, pixels, steps. Each is far above what honest ones need; what exceeds it is refused, or cut
// where that is harmless.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace base::budget {

constexpr size_t MIB = size_t(1) << 20, GIB = size_t(1) << 30;

// Texts, in bytes
constexpr size_t NAME = 200, MESSAGE = 1000, LOG_LINE = 10'000, PAGE = 65536;

// One mod
constexpr size_t MOD_FILES = 10'000, MOD_UNPACKED = GIB, MOD_MANIFEST = MIB, MOD_FILE = 64 * MIB;
constexpr size_t MOD_MEMORY = 256 * MIB, MOD_BLOCK = 32 * MIB;                    // memory of its script; one text or list there
constexpr int64_t MOD_VALUES = 512 * MIB;                                         // how much mods may add to the game's own tables
constexpr int64_t MOD_ENTRY_STEPS = 1'000'000'000, MOD_CALL_STEPS = 100'000'000;  // instructions; the second takes a third of a second
constexpr size_t MOD_PIXELS = 64 * MIB;                                           // all its pictures together
constexpr size_t MOD_KEPT = 256 * MIB;                                            // bytes that it keeps on the player's disk
constexpr size_t MOD_RECORDS = 100'000;                                           // for one registry, of all mods together
constexpr size_t OPTIONS = 4 * MIB;                                               // the player's, which mods may change

// One cartridge image and its import
constexpr size_t IMAGE = 64 * MIB, IMPORT_MANIFEST = 16 * MIB;
constexpr size_t CACHE_FILE = 128 * MIB, CACHE_FILE_VALUES = 4'000'000;
constexpr size_t IMPORT = 512 * MIB, IMPORT_VALUES = 20'000'000;  // all its files together

// One skin of the touch controls
constexpr size_t SKIN_ARCHIVE = 512 * MIB, SKIN_CONFIG = 4 * MIB, SKIN_ART = 256 * MIB;  // the last: unpacked
constexpr size_t SKIN_PICTURE = 64 * MIB, SKIN_PICTURE_PIXELS = 32 * MIB, SKIN_PIXELS = 64 * MIB;

constexpr size_t SOUND_SAMPLES = 32 * MIB;  // a sound that is unpacked as a whole: some six minutes
// Answers of servers and other programs: kept in memory (mods are), a single record, written to a file.
constexpr size_t ANSWER = 512 * MIB, ANSWER_RECORD = 4 * MIB, DOWNLOAD = GIB;

// At most `most` bytes of a text, never half a letter.
constexpr std::string_view cut(std::string_view text, size_t most) {
  if (text.size() <= most) return text;
  while (most > 0 && (uint8_t(text[most]) & 0xC0) == 0x80) --most;
  return text.substr(0, most);
}

}  // namespace base::budget
