// `IndexedPng`: palette places instead of colours. Reads PNG files of 8-bit indices (or greys, which then are the indices); shaders put
// the colours on.
#pragma once

#include <optional>
#include <vector>

#include "host/graphics.hpp"

namespace render {
class Assets;
}

namespace gen3 {

struct IndexedPng {
  int w = 0, h = 0;
  std::vector<uint8_t> index;             // row by row
  std::optional<std::string> plte, trns;  // the file's own colours, as stored

  static Result<IndexedPng> decode(std::string_view bytes);
  static Result<IndexedPng> load(render::Assets& assets, std::string_view path);

  host::ImageData indexImageData() const;  // all three colour channels hold the index
};

}  // namespace gen3
