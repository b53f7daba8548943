#include "render/atlas_prefetch.hpp"

#include "render/renderer.hpp"
#include "render/sprite_renderer.hpp"

namespace render {

host::ImageData colorTiles(host::ImageData sheet, const TileColors& colors) {
  for (int y = 0; y < sheet.height(); ++y)
    for (int x = 0; x < sheet.width(); ++x) {
      size_t tile = size_t(y / 8 * 16 + x / 8) & 255;
      sheet.set(x, y, recolored(sheet.at(x, y), colors.palettes[colors.groups[tile] & 7]));
    }
  return sheet;
}

AtlasPrefetch::AtlasPrefetch(core::Game& game, Assets& assets, core::SessionLifecycle& lifecycle)
    : game_(game),
      assets_(assets),
      worker_({.name = "atlas", .capable = {}, .onStop = [this] { ready_.clear(); }}, lifecycle,
              [](const Job& job) {
                auto sheet = host::ImageData::decode(job.bytes);
                return Baked{job.key, job.epoch, sheet ? std::optional(colorTiles(std::move(*sheet), job.colors)) : std::nullopt};
              }),
      lane_(worker_) {
  entry_ = game.services.caches.add({.invalidate =
                                         [this] {
                                           lane_.bump();
                                           ready_.clear();
                                           atlases_.clear();
                                         },
                                     .release = {},
                                     .pictures = true});
}

std::string AtlasPrefetch::pathOf(std::string_view tileset) const {
  return std::string(game_.data->get("tilesets")[tileset]["image"].text());
}

void AtlasPrefetch::prefetch(const std::string& tileset) {
  if (!assets_.graphics || atlases_.contains(tileset) || ready_.get(tileset)) return;
  if (worker_.ensure() && !lane_.promote(tileset, false)) lane_.push(tileset, tileset, false);
}

Ref<host::Image> AtlasPrefetch::atlas(const std::string& tileset) {
  if (auto known = atlases_.find(tileset); known != atlases_.end()) return known->second;
  if (!assets_.graphics) return nullptr;
  lane_.forget(tileset);
  auto sheet = ready_.take(tileset);
  if (!sheet)
    if (auto grey = assets_.imageData(pathOf(tileset)))
      sheet = colorTiles(std::move(*grey), game_.renderer->palettes.tileColors(*game_.data, tileset));
  return atlases_[tileset] = sheet ? assets_.graphics->newImage(*sheet) : nullptr;
}

void AtlasPrefetch::update() {
  if (!worker_.running()) return;
  worker_.drain(2, [&](Baked baked) {
    if (!lane_.complete(baked.key, baked.epoch) || !baked.sheet || atlases_.contains(baked.key)) return false;
    ready_.set(baked.key, std::move(*baked.sheet));
    return true;
  });
  lane_.pump([&](auto& entry) -> std::optional<std::string> {
    auto bytes = assets_.read(pathOf(entry.item));
    if (!bytes) return {};
    worker_.push({entry.key, std::move(*bytes), lane_.epoch(), game_.renderer->palettes.tileColors(*game_.data, entry.item)});
    return entry.key;
  });
}

}  // namespace render
