// `Data`: the dataset of the active edition, one tree of tables shared by reference. Mods change it in place after
// the load and everybody sees it: read rows when you need them, never copy them into structs.
#pragma once

#include <optional>
#include <string>

#include "base/table.hpp"

namespace core {

// Files of the active edition's ROM cache, by path below its prefix ("data/generated/maps.tdat").
class CacheReader {
 public:
  virtual ~CacheReader() = default;
  virtual std::optional<std::string> readActive(const std::string& path) = 0;
};

class Data {
 public:
  Data() : tables_(table()) {}

  const Ref<Table>& tables() const { return tables_; }
  Value operator[](std::string_view name) const { return tables_->get(name); }  // "moves", "maps" …

  // One table of the cache as it stands there; none when it is missing or broken.
  static Ref<Table> readTable(CacheReader& cache, std::string_view name);

 private:
  Ref<Table> tables_;
};

}  // namespace core
