// The overworld's tile sheets in the program's palettes. A worker colours those of maps nearby ahead of time; a sheet that is
// needed before that is coloured at once.
#pragma once

#include "core/worker_lane.hpp"
#include "render/assets.hpp"
#include "render/palette_fx.hpp"

namespace render {

host::ImageData colorTiles(host::ImageData sheet, const TileColors& colors);  // 8 × 8 tiles, 16 a row

class AtlasPrefetch {
 public:
  AtlasPrefetch(core::Game& game, Assets& assets, core::SessionLifecycle& lifecycle);

  void prefetch(const std::string& tileset);
  bool ready(const std::string& tileset) { return ready_.get(tileset) != nullptr; }
  Ref<host::Image> atlas(const std::string& tileset);  // null: there is no such sheet, or nothing can be drawn
  void update();                                       // once a frame

 private:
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
  std::string pathOf(std::string_view tileset) const;

  core::Game& game_;
  Assets& assets_;
  core::Worker<Job, Baked> worker_;
  core::Lane<std::string> lane_;  // tile sets
  core::Store<host::ImageData> ready_{16};
  std::map<std::string, Ref<host::Image>, std::less<>> atlases_;
  core::Caches::Entry entry_;
};

}  // namespace render
