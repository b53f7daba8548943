#include "render/second_screen.hpp"

namespace render {

FIELDS(SecondScreen, enabled)

}  // namespace render
