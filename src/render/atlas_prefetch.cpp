/*
 * Colours tile sheets on a worker and holds the finished ones until they are taken. `prefetch`
 * only queues a name; `update` collects finished sheets and then hands queued names to the worker
 * as jobs. Each job carries the lane's epoch, so that a sheet begun before the caches were
 * invalidated can be told from a current one.
 */
#include "render/atlas_prefetch.hpp"

#include "render/sprite_renderer.hpp"
#include "render/theme.hpp"

namespace render {

host::ImageData colorTiles(host::ImageData sheet, const TileColors& colors) {
  for (int y = 0; y < sheet.height(); ++y)
    for (int x = 0; x < sheet.width(); ++x) {
      // Tiles are numbered along rows of 16: pixel (20, 9) lies in column 2 of row 1, tile 18. The
      // mask keeps the number within 256 entries, so a taller sheet starts again at tile 0.
      size_t tile = size_t(y / 8 * 16 + x / 8) & 255;
      sheet.set(x, y, recolored(sheet.at(x, y), colors.palettes[colors.groups[tile] & 7]));
    }
  return sheet;
}

// Runs on the worker, so it uses nothing but the job. A sheet that cannot be decoded is still
// answered, without a picture, so that the lane learns the job is over.
static AtlasPrefetch::Baked bake(const AtlasPrefetch::Job& job) {
  auto sheet = host::ImageData::decode(job.bytes);
  return {job.key, job.epoch, sheet ? std::optional(colorTiles(std::move(*sheet), job.colors)) : std::nullopt};
}

AtlasPrefetch::AtlasPrefetch(core::Game& game, Value tilesets, Colours colours)
    : game_(game), tilesets_(std::move(tilesets)), colours_(std::move(colours)) {
  // Without a background `prefetch` and `update` do nothing, and `take` finds nothing.
  if (!game.services.lifecycle) return;
  background_.reset(
      new Background{{{.name = "atlas", .capable = {}, .onStop = [this] { ready_.clear(); }}, *game.services.lifecycle, bake}});
  entry_ = game.services.caches.add({.invalidate =
                                         [this] {
                                           background_->lane.bump();
                                           ready_.clear();
                                         },
                                     .release = {},
                                     .pictures = true});
}

void AtlasPrefetch::prefetch(const std::string& tileset) {
  if (!background_ || ready_.get(tileset) || !colours_(tileset)) return;
  // Pushed only when `promote` does not find the name in the lane, so a tile set is not queued
  // twice.
  if (background_->worker.ensure() && !background_->lane.promote(tileset, false)) background_->lane.push(tileset, tileset, false);
}

std::optional<host::ImageData> AtlasPrefetch::take(const std::string& tileset) {
  // Whoever takes a sheet either gets it now or colours it without help, so a request still
  // waiting is of no more use.
  if (background_) background_->lane.forget(tileset);
  return ready_.take(tileset);
}

void AtlasPrefetch::update() {
  if (!background_ || !background_->worker.running()) return;
  auto& worker = background_->worker;
  auto& lane = background_->lane;
  worker.drain(2, [&](Baked baked) {
    // `complete` comes first in the test, so that the lane is told even about a job without a
    // picture.
    if (!lane.complete(baked.key, baked.epoch) || !baked.sheet) return false;
    ready_.set(baked.key, std::move(*baked.sheet));
    return true;
  });
  lane.pump([&](auto& entry) -> std::optional<std::string> {
    // The file is read and the colours are asked for only now, as both may have changed since the
    // name was queued. If either is missing, no job is sent.
    auto bytes = Theme::of(game_).assets.read(tilesets_[entry.item]["image"].text());
    auto colours = colours_(entry.item);
    if (!bytes || !colours) return {};
    worker.push({entry.key, std::move(*bytes), lane.epoch(), std::move(*colours)});
    return entry.key;
  });
}

}  // namespace render
