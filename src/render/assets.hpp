// `Assets`: pictures by path. A running mod's comes before the edition's, the edition's before the program's own.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/game.hpp"
#include "host/graphics.hpp"

namespace render {

class Assets {
 public:
  Assets(const core::Services& services, host::Graphics* graphics);

  const core::Services services;
  host::Graphics* const graphics;  // null: there are paths and pixels, but nothing to draw

  Ref<host::Image> image(std::string_view path);                    // null: there is nothing to draw
  std::optional<host::ImageData> imageData(std::string_view path);  // decoded anew each time
  std::optional<std::string> read(std::string_view path);           // the file's bytes
  // The file that the search picks, empty for none. Mods' files keep their own paths ("save/mod-derived/…").
  const std::string& resolve(std::string_view path);
  bool exists(std::string_view path) { return !resolve(path).empty(); }

  struct Loader {
    std::function<std::optional<std::string>(std::string_view path)> findAsset;
    std::function<std::vector<std::string>()> overrides;
  };
  void installLoader(Loader loader = {});  // without one: no mods
  std::vector<std::string> overrides() const { return loader_.overrides ? loader_.overrides() : std::vector<std::string>(); }

 private:
  using Paths = std::map<std::string, std::string, std::less<>>;
  Paths::const_iterator search(std::string_view path, std::string* bytes = nullptr);
  void flush();

  Loader loader_;
  Paths found_;                                                  // by the path that was asked for
  std::map<std::string, Ref<host::Image>, std::less<>> images_;  // by the path that was found; null: cannot be drawn
  core::Caches::Entry entry_;
};

}  // namespace render
