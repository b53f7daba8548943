// `Data`: the dataset of the active edition, one tree of tables shared by reference. Mods change it in place after the load: read rows when
// you need them, never copy them into structs.
#pragma once

#include <optional>
#include <string>

#include "base/result.hpp"
#include "base/table.hpp"

namespace core {

struct DatasetHydration;
struct Edition;
class PersistenceFs;

// Files of the active edition's ROM cache, by path below its prefix ("data/generated/maps.tdat").
class CacheReader {
 public:
  virtual ~CacheReader() = default;
  virtual std::optional<std::string> readActive(const std::string& path) = 0;
};

struct DataFolder {  // a folder of tables that replaces the cache's, for people who work on them
  PersistenceFs& paths;
  std::string path;  // the value of VASTREL_DATA_DIR
};

class Data {
 public:
  Data() : tables_(table()) {}

  // Reads every table and seeds what the cache lacks. A failure is a message for the player.
  Result<> load(CacheReader& cache, const Edition& edition, const DatasetHydration& hydration, const DataFolder* folder = nullptr);
  void unloadGenerated() { tables_->clear(); }  // what mods added goes as well

  const Ref<Table>& tables() const { return tables_; }
  Value operator[](std::string_view name) const { return tables_->get(name); }  // "moves", "maps" …

  struct Line {
    Value text;           // none: only a script can say it
    bool script = false;  // the cartridge runs code for this entry
  };
  Line resolveText(std::string_view map, std::string_view constant) const;  // `map`: its label, here and below
  Value textEntry(std::string_view map, std::string_view constant) const { return tables_->get("text_pointers")[map][constant]; }
  Value trainerHeader(std::string_view map, int object) const { return tables_->get("trainer_headers")[map][object]; }

  // The table at "a.b.c", made where it is missing.
  static Result<Ref<Table>> ensure(Table& dataset, std::string_view path);
  // One table of the cache as it stands there; none when it is missing or broken.
  static Ref<Table> readTable(CacheReader& cache, std::string_view name);

 private:
  Ref<Table> tables_;
};

}  // namespace core
