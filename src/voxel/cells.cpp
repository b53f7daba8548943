#include "voxel/cells.hpp"

namespace voxel {

int Names::number(std::string_view name) {
  if (name.empty()) return 0;
  const auto [found, isNew] = numbers_.try_emplace(std::string(name), int(names_.size()));
  if (isNew) names_.push_back(found->first);
  return found->second;
}

}  // namespace voxel
