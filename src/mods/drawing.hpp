// `graphics` of a mod's handle: plain drawing inside the hooks that draw. The drawing state is restored after each of them.
#pragma once

#include "base/value.hpp"

namespace host {
class Graphics;
}

namespace mods {

struct ModHandle;

Value drawingFunctions(ModHandle& mod, host::Graphics& graphics);

}  // namespace mods
