// Archives that come from outside, unpacked in memory.
#pragma once

#include <string>
#include <vector>

#include "base/result.hpp"

namespace host {

struct ArchivedFile {
  std::string path, bytes;
};
size_t littleEndian(std::string_view bytes, size_t at, size_t count);  // a number of so many bytes, the lowest first
// Unpacks a ZIP. Folders are skipped; a link, a path that leads out, or more than `limit` bytes in all refuse the whole archive.
Result<std::vector<ArchivedFile>> unzip(std::string_view archive, size_t limit);
Result<> allowToRun(const std::string& path);  // marks an unpacked program as executable

}  // namespace host
