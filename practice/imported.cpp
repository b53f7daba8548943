#include "practice/imported.hpp"

#include <stdexcept>

#include "core/dataset_hydration.hpp"
#include "import/importer.hpp"
#include "practice/practice.hpp"

namespace practice {

static import::MemoryFiles importEdition(const std::string& edition) {
  import::MemoryFiles files;
  PracticeImage made = practiceImage(edition);
  files.files["roms/practice"] = std::move(made.image);
  files.files[core::GameVersion::find(edition)->manifest()] = std::move(made.manifest);
  core::GameVersion versions;
  host::ScriptedClock clock;
  import::Importer importer(files, versions, clock);
  std::string wrong;
  auto job = importer.newImportJob([&](const std::string&, const std::string& message) { wrong = message; });
  job->start("roms/practice");
  while (job->busy) job->update();
  if (!wrong.empty()) throw std::runtime_error(wrong);
  files.files.erase("roms/practice");
  return files;
}

// Importing takes longer than most of what is done with an edition.
const import::MemoryFiles& importedFiles(const std::string& edition) {
  static std::map<std::string, import::MemoryFiles> known;
  auto at = known.find(edition);
  if (at == known.end()) at = known.emplace(edition, importEdition(edition)).first;
  return at->second;
}

Imported::Imported(std::string id) : edition(std::move(id)), files(importedFiles(edition)) {
  versions.set(edition);
  load();
}

void Imported::load() {
  import::CacheFs cache(files, versions);
  cache.setPrefix(edition + "/");
  if (auto loaded = data.load(cache, *core::GameVersion::find(edition), {}); !loaded) throw std::runtime_error(loaded.error());
}

}  // namespace practice
