// People are put together: a head from the front, from behind and from the left; a body likewise, standing and stepping. The views
// lie side by side with a column between them.
#pragma once

#include <string_view>

namespace practice::gen1 {

std::string_view headOf(std::string_view name);
std::string_view bodyOf(std::string_view name);

}  // namespace practice::gen1
