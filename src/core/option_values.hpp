// How the modules behind an options row read a stored value and step to the next one.
#pragma once

#include <algorithm>
#include <optional>

#include "base/value.hpp"

namespace core {

// A number, or a text that reads as one: options, carts and mods bring both.
std::optional<double> readNumber(const Value& value);

// The entry that `value` names, else `otherwise`.
template <class List>
std::string_view chosen(const List& list, const Value& value, std::string_view otherwise) {
  for (std::string_view entry : list)
    if (value == entry) return entry;
  return otherwise;
}

// The next or previous entry; wraps at both ends.
template <class List, class T>
auto cycleEntry(const List& list, const T& entry, int direction) {
  int size = int(std::size(list)), at = int(std::find(std::begin(list), std::end(list), entry) - std::begin(list));
  return list[size_t(((at + direction) % size + size) % size)];
}

}  // namespace core
