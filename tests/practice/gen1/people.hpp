// The people, animals and small things that stand on maps.
#pragma once

#include <map>
#include <string_view>

namespace practice {

extern const std::map<std::string_view, std::string_view> HEADS, BODIES;

}  // namespace practice
