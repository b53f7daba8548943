// `KivdexText`: copies KIVDEX entries that mods have put on a species into the KIVDEX's own table, and lists new species at its end.
#pragma once

#include "base/table.hpp"

namespace gen2 {

struct KivdexText {
  static void apply(Table& data);
};

}  // namespace gen2
