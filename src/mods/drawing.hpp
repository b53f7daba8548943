// `graphics` of a mod's handle: plain drawing inside the hooks that draw. Whatever state a mod leaves behind is put back.
#pragma once

#include "base/value.hpp"

namespace host {
class Graphics;
}

namespace mods {

struct ModHandle;

Value drawingFunctions(ModHandle& mod, host::Graphics& graphics);

}  // namespace mods
