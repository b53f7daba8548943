// Installing a mod: an archive is checked under a temporary name before it may stand beside the others.
#pragma once

#include <string>

#include "base/result.hpp"
#include "base/table.hpp"
#include "launcher/zip_listing.hpp"

namespace host {
class Files;
}

namespace launcher {

struct ModArchive {
  std::string id, name, version;
};

// Where the manifest lies: at the top, or in the one folder; empty: this is no mod.
std::string manifestIn(const std::vector<ZipEntry>& entries);
Result<ModArchive> checkMod(host::Files& files, std::string_view bytes);
Result<> storeMod(host::Files& files, const ModArchive& mod, std::string_view bytes);  // in the place of an older one

}  // namespace launcher
