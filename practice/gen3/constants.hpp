// The numbers behind constants that no rule fixes. Fixed ones stand here too, so that scripts can name them.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "practice/cartridge.hpp"

namespace practice::gen3 {

class Constants {
 public:
  explicit Constants(bool dunmere);

  void add(std::string_view kind, std::string_view name, const Value& number);
  Value find(std::string_view name) const;  // of any kind; none for an ordinary word
  int of(std::string_view name) const;      // must be there
  const Table* kind(std::string_view kind) const { return kinds_->get(kind).table(); }
  void write(Cartridge& cartridge) const;

  const std::map<std::string, int>& songs() const { return songs_; }  // music and effects, by name

 private:
  void number(std::string_view kind, std::string_view names, int first, std::string_view prefix = {});

  Ref<Table> kinds_ = table();
  std::map<std::string, Value, std::less<>> all_;
  std::map<std::string, int> songs_;
};

}  // namespace practice::gen3
