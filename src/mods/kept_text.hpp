// Texts that mods keep. A text is never lost half-way: wherever the program stops, the old or the new one can be read.
#pragma once

#include <optional>
#include <string>

#include "core/persistence_fs.hpp"

namespace mods {

std::optional<std::string> readKept(core::PersistenceFs& fs, const std::string& path);
bool writeKept(core::PersistenceFs& fs, const std::string& path, std::string_view text);
bool eraseKept(core::PersistenceFs& fs, const std::string& path);
bool isStaged(std::string_view name);  // true: reserved for staged copies, so no mod may use the name

constexpr size_t spaceOf(size_t bytes) { return (bytes / 4096 + 1) * 4096; }  // disk space of a file, an empty one too
size_t sizeKept(core::PersistenceFs& fs, const std::string& folder);          // the same for all files below a folder

}  // namespace mods
