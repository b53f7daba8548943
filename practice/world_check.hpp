// Walks through a whole dataset as a player would, and lists its faults. For every edition whose maps have the forms of generations 1 and
// 2.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/data.hpp"

namespace practice {

// Everything that is named exists; warps and seams lead there and back; every person, sign and map can be reached on foot.
// `exists`: whether the cache has a file, by its path.
std::vector<std::string> worldFaults(const core::Data& data, const std::function<bool(const std::string&)>& exists);

// The same of generation 2, whose people run scripts.
std::vector<std::string> gen2WorldFaults(const core::Data& data, const std::function<bool(const std::string&)>& exists);

// Checks the map facts that generation 1's story relies on: the places of people, the cells where scenes begin and those that they cross.
// Only for maps that exist.
std::vector<std::string> storyFaults(const core::Data& data);

}  // namespace practice
