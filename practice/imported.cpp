/*
 * Builds an edition's practice cartridge, runs the importer over it in plain memory and loads the
 * resulting cache as a dataset. The import happens on the first request for an edition and is kept
 * in a map for the life of the program. Each Imported then takes its own copy of those files, so a
 * test that changes them leaves the kept ones as they were. Loading reads from that copy, and for
 * generation 2 it sets further tables over the ones the normal load gives.
 */
#include "practice/imported.hpp"

#include <stdexcept>

#include "core/dataset_hydration.hpp"
#include "import/importer.hpp"
#include "practice/practice.hpp"

namespace practice {

using base::Ref;
using base::Table;
using base::table;

// The importer reports a failure through the callback, not by throwing, so the message is kept and
// thrown once the job is no longer busy.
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
  // The cartridge itself is dropped, which leaves the manifest and what the importer wrote.
  files.files.erase("roms/practice");
  return files;
}

// Kept, since importing takes longer than most tests.
const import::MemoryFiles& importedFiles(const std::string& edition) {
  static std::map<std::string, import::MemoryFiles> known;
  auto at = known.find(edition);
  // If the import throws, nothing is stored and the next request tries again. References given out
  // earlier stay valid, as a map does not move its entries when it grows.
  if (at == known.end()) at = known.emplace(edition, importEdition(edition)).first;
  return at->second;
}

// The edition is declared before the files and so is set first; the lookup needs it after the id
// was moved away.
Imported::Imported(std::string id) : edition(std::move(id)), files(importedFiles(edition)) {
  versions.set(edition);
  load();
}

// What a game of generation 2 calls the tables that have another name in its cache.
static constexpr std::pair<std::string_view, std::string_view> SECOND_NAMES[] = {
    {"palettes", "gen2Palettes"},
    {"icons", "gen2Icons"},
    {"kivdex", "gen2Kivdex"},
    {"landmarks", "gen2Landmarks"},
    {"sprites", "gen2Sprites"},
    {"menu_gfx", "gen2MenuGfx"},
    {"intro", "gen2Intro"},
    {"credits", "gen2Credits"},
    {"diploma", "gen2Diploma"},
    {"trade", "gen2Trade"},
    {"trainers", "gen2Trainers"},
    {"encounters", "gen2Encounters"},
    {"battle_anims", "gen2BattleAnims"},
    {"constants", "gen2Constants"},
    {"maps", "gen2Maps"},
    {"tilesets", "gen2Tilesets"},
    {"roofs", "gen2Roofs"},
    {"field", "gen2Field"},
    {"marts", "gen2Marts"},
    {"scripts", "gen2Scripts"},
    {"std_scripts", "gen2StdScripts"},
    {"events", "gen2EventTables"},
    {"initial_events", "gen2InitialEvents"},
    {"text", "gen2Text"},
};

Ref<Table> Imported::gen2Dataset() {
  import::CacheFs cache(files);
  cache.setPrefix(edition + "/");
  auto tables = table();
  for (const char* name : {"font", "audio", "kivvet", "items", "moves", "type_chart", "trainers"})
    tables->set(name, core::Data::readTable(cache, name));
  // A file that the cache lacks is skipped, so its name stays unset.
  for (auto [file, name] : SECOND_NAMES)
    if (auto read = core::Data::readTable(cache, file)) tables->set(name, read);
  tables->set("trainers", tables->get("gen2Trainers"));
  // The file "text" went to "gen2Text" above; the plain name gets "rom_text" instead.
  tables->set("text", core::Data::readTable(cache, "rom_text"));
  return tables;
}

void Imported::load() {
  import::CacheFs cache(files);
  cache.setPrefix(edition + "/");
  if (auto loaded = data.load(cache, *core::GameVersion::find(edition), {}); !loaded) throw std::runtime_error(loaded.error());
  // The other generations need no more than the normal load.
  if (core::GameVersion::find(edition)->generation != 2) return;
  for (const char* name : {"rom_text", "scripts", "marts", "landmarks", "kivdex", "events", "initial_events", "icons", "palettes"})
    if (auto read = core::Data::readTable(cache, name)) data.tables()->set(name, read);
}

}  // namespace practice
