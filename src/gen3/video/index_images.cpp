/*
 * Loads pictures of palette indices and keeps one record for each path, layers and sheets in
 * separate maps. A request looks in its map first; only successes are stored, so a path that
 * failed is read again next time. The constructor registers with the shared caches, whose
 * invalidation empties both maps.
 */
#include "gen3/video/index_images.hpp"

#include "gen3/video/indexed_png.hpp"

namespace gen3 {

IndexImages::IndexImages(render::Assets& assets)
    : assets_(assets), entry_(assets.services.caches.add({.invalidate = [this] { clearCache(); }})) {}

Result<Ref<IndexLayer>> IndexImages::indexLayer(std::string_view path, int w, int h, int bpp) {
  if (auto known = layers_.find(path); known != layers_.end()) return known->second;
  auto data = assets_.imageData(path);
  if (!data) return fail("cannot read " + std::string(path));
  auto layer = make<IndexLayer>();
  if (assets_.graphics) layer->image = assets_.graphics->newImage(*data);
  // Each side falls back by itself: `w` 0 with `h` 64 takes the picture's width and keeps 64.
  layer->w = w ? w : data->width();
  layer->h = h ? h : data->height();
  layer->bpp = bpp;
  return layers_[std::string(path)] = layer;
}

Result<Ref<IndexSheet>> IndexImages::indexSheet(std::string_view path, int frameW, int frameH, std::vector<IndexSheet::Corner> rects) {
  if (auto known = sheets_.find(path); known != sheets_.end()) return known->second;
  auto png = IndexedPng::load(assets_, path);
  if (!png) return fail(png.error());
  auto sheet = make<IndexSheet>();
  if (assets_.graphics) sheet->image = assets_.graphics->newImage(png->indexImageData());
  sheet->w = png->w;
  sheet->h = png->h;
  sheet->frameW = frameW;
  sheet->frameH = frameH;
  sheet->rects = std::move(rects);
  return sheets_[std::string(path)] = sheet;
}

void IndexImages::clearCache() {
  layers_.clear();
  sheets_.clear();
}

}  // namespace gen3
