// `AtlasPrefetch`: the overworld's tile sheets in the program's palettes: a worker colours ahead of time those of maps nearby. Code that
// needs a sheet earlier, or runs without a worker, colours it itself.
#pragma once

#include "core/game.hpp"
#include "core/worker_lane.hpp"
#include "render/palette_fx.hpp"

namespace render {

host::ImageData colorTiles(host::ImageData sheet, const TileColors& colors);  // 8 × 8 tiles, 16 a row

class AtlasPrefetch {
 public:
  using Colours = std::function<std::optional<TileColors>(const std::string& tileset)>;  // the current colours of a tile set; none: those
                                                                                         // of the picture
  AtlasPrefetch(core::Game& game, Value tilesets, Colours colours);

  void prefetch(const std::string& tileset);
  std::optional<host::ImageData> take(const std::string& tileset);  // none: it is not ready
  void update();                                                    // once a frame

  struct Job {
    std::string key, bytes;
    uint64_t epoch;
    TileColors colors;
  };
  struct Baked {
    std::string key;
    uint64_t epoch;
    std::optional<host::ImageData> sheet;
  };

 private:
  struct Background {
    core::Worker<Job, Baked> worker;
    core::Lane<std::string> lane{worker};  // tile sets
  };

  core::Game& game_;
  const Value tilesets_;
  const Colours colours_;
  core::Store<host::ImageData> ready_{16};
  std::unique_ptr<Background> background_;  // null without a `lifecycle` to end the worker
  core::Caches::Entry entry_;
};

}  // namespace render
