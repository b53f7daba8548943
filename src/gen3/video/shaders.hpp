// Sources of this room's shaders, for `Graphics::newShader`. Colours stay whole 31sts in every pass, so pictures are exact.
#pragma once

#include <string_view>

namespace gen3::shaders {

// Any picture, faded, greyed and brightened as the palette would have been.
extern const std::string_view FX;

// The picture unit. Index pictures hold a palette place in their first channel; `colors` has the backgrounds' palette in row 0, the
// sprites' in row 1.
extern const std::string_view LAYER;
// Many sprites in one draw call: what differs between them travels in the draw colour.
//   r, g  where the picture's corner lies in the sheet
//   b     the palette place of index 0, + 256 × the alpha to write
//   a     width / 8, + 16 × height / 8, + 256 × turn, + 16384 in a doubled box
// `turn`: 1 mirrored, 2 upside down; from 4 on, less 4, the place in `matrices`.
extern const std::string_view SPRITE;
// Layers and sprites by priority, windows, colour effect. An alpha of sprites is 16 + 4 × priority, + 2 for the half transparent.
extern const std::string_view COMPOSE;

}  // namespace gen3::shaders
