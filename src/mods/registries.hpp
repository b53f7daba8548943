// Registries: how mods and the game's own modules add records to the dataset. The merged tables are the dataset's own: code that reads
// `data.moves` sees the game's and all mods' records alike.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/result.hpp"
#include "base/table.hpp"

namespace events {
class Runtime;
}

namespace mods {

struct RegistryRow;

// A record was merged; `fields`: what its mod wrote of it. Answers what is wrong with it.
using Changed = std::function<Result<>(std::string_view registry, const std::string& id, const Value& fields)>;

// Records by id. Each change answers the shared record, or none after a line in the error list, which begins with `line`: where
// in the mod it was asked for ("id/main.lua:7: ").
class Registry {
 public:
  Registry(events::Runtime& runtime, const RegistryRow& row, Ref<Table> data, int generation, const Changed& changed);

  // A new id. A record of the game itself does not replace one that is there already.
  Value add(const Value& id, const Value& record, std::string_view owner, std::string_view line = {});
  // Replaces the record whole, or adds it.
  Value override(const Value& id, const Value& record, std::string_view owner, std::string_view line = {});
  // Tables are folded in at every depth, lists whole.
  Value patch(const Value& id, const Value& fields, std::string_view owner, std::string_view line = {});
  Value get(std::string_view id, std::string_view owner = {}) const;  // map scripts: each mod has its own
  // Reports a fault in a record to the mod that changed it last. False: no mod did.
  bool blame(std::string_view id, const std::string& what) const;

  // While the mods' entries run, changes wait: an entry that fails takes its own with it.
  void collect() { collecting_ = true; }
  void withdraw(std::string_view owner);
  void merge();

 private:
  enum class Kind { Add, Override, Patch };
  struct Change {
    Kind kind;
    std::string id;
    Value record;
    std::string owner, line;
  };
  Value change(Change change, const Value& id);
  Value apply(const Change& change);
  Value refuse(const Change& change, const std::string& why) const;
  Table* home(bool make = false) const;

  events::Runtime& runtime_;
  const RegistryRow& row_;
  Ref<Table> data_;
  int generation_;
  const Changed& changed_;
  bool collecting_ = false;
  int typoChecksLeft_ =
      200;  // how many unknown fields are still examined for typing mistakes: each takes a while, and a mod may have thousands
  std::vector<Change> waiting_;
  std::map<std::string, Value, std::less<>> awaited_;  // whole records among the waiting changes, by id
  struct Author {
    std::string mod, line;
  };
  std::map<std::string, Author, std::less<>> authors_;
};

class Registries {
 public:
  Registries(events::Runtime& runtime, const Ref<Table>& data, int generation);

  Changed changed;  // set by a generation whose rules keep other tables than mods see

  // Every generation knows every name; a change to one that has no place in this one is reported.
  Registry& operator[](std::string_view name) { return registries_.at(name); }
  auto begin() { return registries_.begin(); }
  auto end() { return registries_.end(); }

  void collect();
  void withdraw(std::string_view owner);
  void merge();

 private:
  std::map<std::string_view, Registry> registries_;
};

}  // namespace mods
