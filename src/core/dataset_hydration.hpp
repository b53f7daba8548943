// What a freshly read dataset still lacks: the program's defaults, filled in only where the cache says nothing, before the mods. Works on
// the dataset it is given, whatever edition runs. Rooms that are built later pass in their share.
#pragma once

#include <functional>

#include "base/table.hpp"
#include "core/game_version.hpp"

namespace core {

struct DatasetHydration {
  std::function<void(Table& dataset, const Edition& edition)> overworld;  // field defaults, cabin doors, union rooms
  std::function<Value(const Value& items)> heldItems;                     // generation 2

  void apply(Table& dataset, const Edition& edition) const;
  void seedDefaults(Table& dataset, const Edition& edition) const;
  void applyGen2(Table& dataset) const;  // call it once for each dataset read
  static Ref<Table> seedGen2Field(Table& dataset);
};

}  // namespace core
