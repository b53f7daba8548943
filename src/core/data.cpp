/*
 * Loads the dataset of an edition into one shared tree and looks things up in it. `load` reads the
 * modules in list order, from a developer's folder or from the cache, and then lets the hydration
 * seed defaults. Generation 3 reads no files and starts from empty tables. The lookups work on the
 * live tree, so they see later changes by mods.
 */
#include "core/data.hpp"

#include "base/format.hpp"
#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "core/dataset_hydration.hpp"
#include "core/game_version.hpp"
#include "core/persistence_fs.hpp"

namespace core {

// The name serves both as the file's name and as the key in the tree.
struct Module {
  std::string_view name;
  enum { Required, NotInGen2, Optional } need = Required;  // NotInGen2: empty where a generation-2 cache has none
};
static constexpr Module MODULES[] = {
    {"constants"},
    {"maps"},
    {"tilesets"},
    {"text"},
    {"text_pointers", Module::NotInGen2},
    {"trainer_headers", Module::NotInGen2},
    {"font"},
    {"sprites"},
    {"kivvet"},
    {"moves"},
    {"items"},
    {"type_chart"},
    {"trainers"},
    {"encounters"},
    {"field", Module::NotInGen2},
    {"battle_anims"},
    {"audio", Module::Optional},
    {"palettes", Module::Optional},
    {"icons", Module::Optional},
};

static Result<Ref<Table>> parse(std::string_view bytes) {
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  limits.rootName = "data";
  return SaveSerializer::decode(bytes, limits);
}

// Missing and undecodable files both come back as null, so callers cannot tell them apart.
Ref<Table> Data::readTable(CacheReader& cache, std::string_view name) {
  auto bytes = cache.readActive("data/generated/" + std::string(name) + ".tdat");
  return bytes ? parse(*bytes).value_or(nullptr) : nullptr;
}

// A given folder replaces the cache entirely: a module missing there is not looked up in the
// cache.
static Result<Ref<Table>> readModule(CacheReader& cache, std::string_view name, const DataFolder* folder) {
  if (folder) {
    auto read = folder->paths.read(folder->path + "/" + std::string(name) + ".tdat").and_then(parse);
    if (read) return read;
    return fail(*format("missing data module '%s/%s.tdat' (VASTREL_DATA_DIR).\n(%s)", folder->path, name, read.error()));
  }
  if (auto read = Data::readTable(cache, name)) return read;
  return fail(
      *format("missing generated data module 'data/generated/%s.tdat'.\nImport the ROM again or rebuild developer data.\n(nil)", name));
}

// Tables are stored as they are read, so after a failure the tree holds the modules that came
// before it.
Result<> Data::load(CacheReader& cache, const Edition& edition, const DatasetHydration& hydration, const DataFolder* folder) {
  for (const Module& module : MODULES) {
    Result<Ref<Table>> read = table();
    if (edition.generation != 3) read = readModule(cache, module.name, folder);
    if (read) {
      tables_->set(module.name, *read);
    } else if (module.need == Module::Optional) {
      // Set to none rather than skipped, so that nothing from an earlier load stays under this
      // name.
      tables_->set(module.name, {});
      Logger::warn("optional data module '%s' missing (feature disabled)", module.name);
    } else if (module.need == Module::NotInGen2 && edition.generation == 2) {
      tables_->set(module.name, table());
    } else {
      return fail(read.error());
    }
  }
  // Must follow the loop: the defaults depend on what was read, such as the dex size on the
  // species.
  hydration.seedDefaults(*tables_, edition);
  auto size = [&](const char* name) { return tables_->child(name).size(); };
  if (edition.generation == 3)
    Logger::info("generated data initialized for gen3 (self-contained runtime)");
  else
    Logger::info("generated data loaded (%d maps, %d species, %d moves)", size("maps"), size("kivvet"), size("moves"));
  return {};
}

// Tries the entry's own `text` first, then its `label`: "FooText" is looked up as "_FooText". A
// line found by label reports no script, even if the entry has `asm`.
Data::Line Data::resolveText(std::string_view map, std::string_view constant) const {
  const Value entry = textEntry(map, constant), lines = tables_->get("text");
  bool script = entry["asm"].truthy();
  if (Value text = lines[entry["text"].text()]; text.isText()) return {text, script};
  // Most wrappers only show one line, whose label is theirs with an underscore in front.
  if (Value label = entry["label"]; label.isText())
    if (Value text = lines["_" + std::string(label.text())]; text.isText()) return {text, false};
  return {{}, script};
}

// An empty path gives the dataset itself, and empty names are skipped, so "a..b" equals "a.b". A
// value that is no table is an error and is not overwritten, but tables made before it stay.
Result<Ref<Table>> Data::ensure(Table& dataset, std::string_view path) {
  Ref<Table> at(&dataset);
  for (std::string_view left = path; !left.empty();) {
    std::string_view name = left.substr(0, left.find('.'));
    // The last name has no dot behind it: for "boot" this removes 4 characters, not 5, which would
    // run past the end.
    left.remove_prefix(std::min(name.size() + 1, left.size()));
    if (name.empty()) continue;
    if (const Value& there = at->get(name); !there.isNone() && !there.isTable())
      return fail("'" + std::string(name) + "' in '" + std::string(path) + "' is no table");
    at = &at->child(name);
  }
  return at;
}

}  // namespace core
