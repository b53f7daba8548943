// The backgrounds of pages: one scene each, in two soft tones.
#pragma once

#include <string_view>
#include <vector>

#include "practice/art/art.hpp"

namespace practice::gen3 {

Picture backdrops();              // eight of 240 × 160, one below the other
Picture wallpapers();             // sixteen of 168 × 136, for boxes
std::vector<uint16_t> pastels();  // the colours of both

struct Preview {  // 240 × 160
  std::string_view section;
  Picture picture;
  std::vector<uint16_t> colours;
};
std::vector<Preview> previews();  // of places that have one

}  // namespace practice::gen3
