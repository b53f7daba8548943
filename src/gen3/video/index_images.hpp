// Pictures of palette places for the picture unit: layers of the background and sheets of sprites, each loaded once.
#pragma once

#include <map>

#include "host/graphics.hpp"
#include "render/assets.hpp"

namespace gen3 {

// The first colour channel is the index. With `bpp` 4 it holds row and colour, and the first colour of every row is transparent; with 8
// only index 0 is.
struct IndexLayer {
  Ref<host::Surface> image;  // null without graphics: nothing shows
  int w = 0, h = 0;          // the picture is spread over this many px
  int bpp = 4;

  uint32_t refs = 0;
};

struct IndexSheet {  // index 0 is transparent
  struct Corner {
    int x = 0, y = 0;
  };
  Ref<host::Surface> image;
  int w = 0, h = 0;
  int frameW = 0, frameH = 0;  // frames lie one below the other; height 0: the sprite's own …
  std::vector<Corner> rects;   // … but these lie where they are listed

  Corner corner(int frame, int height) const {
    if (size_t(frame) < rects.size()) return rects[size_t(frame)];
    return {0, frame * (frameH ? frameH : height)};
  }

  uint32_t refs = 0;
};

// The first request for a path decides its size and form; later ones get the same record.
class IndexImages {
 public:
  explicit IndexImages(render::Assets& assets);

  Result<Ref<IndexLayer>> indexLayer(std::string_view path, int w = 0, int h = 0, int bpp = 4);  // size 0: the picture's own
  Result<Ref<IndexSheet>> indexSheet(std::string_view path, int frameW = 0, int frameH = 0, std::vector<IndexSheet::Corner> rects = {});
  void clearCache();

 private:
  render::Assets& assets_;
  std::map<std::string, Ref<IndexLayer>, std::less<>> layers_;
  std::map<std::string, Ref<IndexSheet>, std::less<>> sheets_;
  core::Caches::Entry entry_;
};

}  // namespace gen3
