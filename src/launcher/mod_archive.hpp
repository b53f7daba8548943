// Installs mods: an archive is checked under a temporary name before it is stored with the others.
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

// The path of the manifest, at the top or in the only folder; empty: not a mod.
std::string manifestIn(const std::vector<ZipEntry>& entries);
Result<ModArchive> checkMod(host::Files& files, std::string_view bytes);
Result<> storeMod(host::Files& files, const ModArchive& mod, std::string_view bytes);  // replaces an older version

}  // namespace launcher
