// `UiPictures`: the pictures of screens, as the edition's cache lists them: a folder for each kind of screen, frames by name. They load
// when they are first drawn. What the cache lacks is not drawn; pages draw plain shapes instead.
#pragma once

#include "gen3/session/game.hpp"
#include "render/assets.hpp"

namespace gen3 {

struct UiSheet {
  Ref<host::Image> image;  // null: there is nothing to draw
  int w = 0, h = 0, frames = 0;

  host::Quad frame(int n) const { return {0, float(std::clamp(n, 0, std::max(frames - 1, 0)) * h), float(w), float(h)}; }
};

class UiPictures {
 public:
  UiPictures(Game& game, render::Assets& assets);

  const Table& manifest(std::string_view folder);  // the list of a folder, also for data that are no pictures
  const UiSheet& sheet(std::string_view folder, std::string_view name);
  const UiSheet& file(const std::string& path, int w, int h);  // pixels that no manifest lists; below the cache's root
  std::optional<std::string> read(const std::string& path);    // a file as it is, below the cache's root
  bool draw(std::string_view folder, std::string_view name, float x, float y, int frame = 0);

 private:
  UiSheet load(const std::string& path, int w, int h, int frames);

  Game& game_;
  render::Assets& assets_;
  std::map<std::string, Ref<Table>, std::less<>> manifests_;
  std::map<std::string, UiSheet, std::less<>> sheets_;
  std::string key_;
  core::Caches::Entry entry_;
};

}  // namespace gen3
