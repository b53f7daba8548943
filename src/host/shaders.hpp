// Sources of shaders that several rooms share, for `Graphics::newShader`. Beside each stands the same calculation for one pixel in plain
// C++: texel and draw colour in, result out.
#pragma once

#include "host/graphics.hpp"

namespace host::shaders {

// Four greys become the colours c0 (lightest) … c3, by the first channel; alpha stays. Times the draw colour.
extern const std::string_view SHADE;
Color shade(Color texel, Color tint, const std::array<Color, 4>& colors);

// The first channel, in fifteenths, is the place in pal[16]; a texel less than half opaque shows nothing. Times the draw colour.
extern const std::string_view PALETTE;
Color palette(Color texel, Color tint, const std::array<Color, 16>& colors);

// Each channel moves `coeff` sixteenths of the way to `target` (0…31), in whole 31sts. `first` 1: the texel takes the
// draw colour before that, 0: the result does.
extern const std::string_view BLEND;
Color blend(Color texel, Color tint, float coeff, std::array<float, 3> target, bool first);

// A flat view of `size` px lies back by `angle`: from each point of the screen to the texel that lies there.
extern const std::string_view TILT;
std::pair<float, float> tilt(float x, float y, float width, float height, float angle);

}  // namespace host::shaders
