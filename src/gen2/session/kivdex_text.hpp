// `KivdexText`: entries of the creature book that mods patched onto a species find their way into the book's own table.
#pragma once

#include "base/table.hpp"

namespace gen2 {

struct KivdexText {
  static void apply(Table& data);
};

}  // namespace gen2
