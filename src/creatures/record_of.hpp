// Files and mods bring plain tables where the rules want records.
#pragma once

#include "base/object.hpp"

namespace creatures {

// A record as it is, or one made of a table's fields; null for anything else.
template <class T>
Ref<T> recordOf(const Value& value) {
  const Table* fields = value.table();
  if (!fields) return value.as<T>();
  auto record = make<T>();
  for (const auto& [name, field] : *fields)
    if (name.isText()) record->set(name.text(), field);
  return record;
}

}  // namespace creatures
