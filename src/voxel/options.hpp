// What a player may choose for the diorama, in the order of the menu.
#pragma once

#include <string_view>

#include "base/value.hpp"

namespace voxel {

struct Option {
  struct Choice {
    std::string_view label, value;
  };
  std::string_view key, label, byDefault;
  Choice choices[5] = {};  // none: it is on or off
};

extern const Option OPTIONS[35];
Value optionRows();  // as mods hand them in

}  // namespace voxel
