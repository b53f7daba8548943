// `NameRepair`: corrects names from Japanese cartridges that an older version decoded with the Western character set. The original bytes
// are stored beside them.
#pragma once

#include "base/table.hpp"

namespace box {

struct NameRepair {                       // Both return true if something has changed; running them again changes nothing.
  static bool save(const Value& save);    // generation 3
  static bool store(const Value& state);  // the warehouse
};

}  // namespace box
