// The diorama's options, in the order of the menu.
#pragma once

#include <string_view>

#include "base/value.hpp"

namespace voxel {

struct Option {
  struct Choice {
    std::string_view label, value;
  };
  std::string_view key, label, byDefault;
  Choice choices[5] = {};  // none: an on/off option
};

extern const Option OPTIONS[35];
Value optionRows();  // in the form that mods register options

}  // namespace voxel
