// `MapCatalog`: finds maps of the running edition by id, alias, constant, or group and number. The data is the cache's registry.
#pragma once

#include <map>
#include <optional>

#include "base/table.hpp"

namespace gen3 {

class MapCatalog {
 public:
  MapCatalog() : registry_(table()) {}
  void load(Ref<Table> registry);  // null: an edition without one

  struct Start {
    std::string map;
    int x = 0, y = 0;
    std::optional<std::string> healMap;
    int healX = 0, healY = 0;
  };
  std::optional<Start> newGameStart() const;

  std::string resolve(std::string_view name) const;       // the map of an alias; otherwise the name itself
  std::string forConst(std::string_view constant) const;  // "MAP_HOME_TOWN"; empty: this edition has none
  bool isGame3Map(std::string_view id) const { return !rowOf(id).isNone(); }
  std::string mapIdFor(int group, int num) const;     // empty: none
  std::string slotKeyFor(std::string_view id) const;  // "3_0"; empty: none
  std::optional<int> mapSection(std::string_view id) const;
  std::string_view tilesetOf(std::string_view pair) const { return registry_->get("pairTileset")[pair].text(); }

  const Table& maps() const { return registry_->child("maps"); }
  Value rowOf(std::string_view id) const { return registry_->get("maps")[id]; }
  Value operator[](const char* key) const { return registry_->get(key); }  // `voidFill`, `icePuzzle` …

 private:
  Ref<Table> registry_;
  std::map<std::pair<int, int>, std::string> bySlot_;
};

}  // namespace gen3
