/*
 * Hands out numbers to names in order of first use, keeping 0 for the empty name.
 */
#include "voxel/cells.hpp"

namespace voxel {

int NameNumbers::number(std::string_view name) {
  if (name.empty()) return 0;
  if (const auto known = numbers_.find(name); known != numbers_.end()) return known->second;
  names_.emplace_back(name);
  return numbers_[names_.back()] = int(names_.size()) - 1;
}

}  // namespace voxel
