// Walks through a whole dataset as a player would, and tells what is wrong with it. For every edition whose maps have the forms of
// generations 1 and 2.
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
std::vector<std::string> secondWorldFaults(const core::Data& data, const std::function<bool(const std::string&)>& exists);

// What the story of generation 1 relies on: who stands where, where scenes begin, which cells its walks cross. Of the maps there are.
std::vector<std::string> storyFaults(const core::Data& data);

}  // namespace practice
