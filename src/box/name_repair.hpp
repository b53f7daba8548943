// `NameRepair`: names from Japanese cartridges that were once read with western letters. The cartridge's own bytes lie beside them.
#pragma once

#include "base/table.hpp"

namespace box {

struct NameRepair {                       // true: something changed. A second run changes nothing
  static bool save(const Value& save);    // of generation 3
  static bool store(const Value& state);  // the warehouse
};

}  // namespace box
