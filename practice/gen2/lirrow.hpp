// Lirrow, the sister of this generation's first edition: the same town, with other wild creatures and other roofs.
#pragma once

#include <string_view>

#include "base/table.hpp"

namespace practice::gen2 {

void adaptLirrow(std::string_view file, const base::Value& table);  // for `Cartridge::adapt`

}  // namespace practice::gen2
