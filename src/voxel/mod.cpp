#include "voxel/mod.hpp"

#include "voxel/options.hpp"

namespace voxel {

void enter(mods::ModHandle& mod) {
  if (mod.generation && *mod.generation != 3) return mod.warn("Voxel Diorama (Gen 3) only runs on Gen 3 games; nothing installed");
  mod.defineOptions(optionRows());
  mod.published->set("version", mod.mod.manifest->get("version"));
}

}  // namespace voxel
