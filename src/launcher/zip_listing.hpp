// Lists the files of a ZIP archive from its directory, before anything is unpacked.
#pragma once

#include <string>
#include <vector>

#include "base/result.hpp"

namespace launcher {

struct ZipEntry {
  std::string name;
  uint64_t size = 0;  // unpacked
};
Result<std::vector<ZipEntry>> listZip(std::string_view bytes);

}  // namespace launcher
