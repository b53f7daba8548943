// The sister of the first edition of this generation: the same town, with other neighbours in the grass and other roofs.
#pragma once

#include <string_view>

#include "base/table.hpp"

namespace practice::gen2 {

void adaptLirrow(std::string_view file, const base::Value& table);  // for `Cartridge::adapt`

}  // namespace practice::gen2
