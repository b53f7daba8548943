// Makes the pictures of metatiles and of people from an edition's files. Plain data in, plain data out: any thread may do it.
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/result.hpp"
#include "host/image_data.hpp"

namespace gen3 {

struct Game;
std::optional<std::string> readPicture(Game& game, const std::string& path);  // the mods' picture comes before the cartridge's. Main thread

struct AssetFiles {
  std::function<std::optional<std::string>(const std::string& path)> read;
  std::function<void(const std::string& path, std::string_view bytes)>
      write;  // a failure does no harm: the picture is then made anew the next time
  std::function<bool()> cancelled = [] { return false; };

  static AssetFiles forMainThread(Game& game);  // reads on the main thread only
  // For a worker. None: the files under `root` and this name can only be read on the main thread.
  static std::optional<AssetFiles> forWorker(Game& game, const std::string& root, std::string_view kind, const std::string& name);
};

// One layer of a tileset pair: 16×16 palette places for each metatile.
struct MetatileIndex {
  static constexpr size_t HEAD = 10, PICTURE = 256;
  int columns = 0, rows = 0;
  std::vector<uint16_t> mids;  // metatile numbers by slot
  std::string bytes;

  static std::optional<MetatileIndex> decode(std::string bytes);
  const uint8_t* picture(size_t slot) const {
    return reinterpret_cast<const uint8_t*>(bytes.data()) + HEAD + mids.size() * 2 + slot * PICTURE;
  }
};

struct MetatileLayer {
  MetatileIndex index;
  bool clearZero = false;  // the first colour of each row is transparent
  host::ImageData atlas;
};

struct MetatileAnimation {                  // animated metatiles that share their frames
  std::vector<std::pair<int, int>> places;  // their places in the atlas
  std::vector<host::ImageData> frames;      // one after another, each with a picture for every place
  bool over = false;
  int steps = 16, shown = -1;

  int count() const { return int(frames.size() / places.size()); }
};

struct PreparedPair {
  using Colours = std::array<host::Pixel, 256>;
  Colours colours{};
  MetatileLayer ground;
  std::optional<MetatileLayer> over, middle;
  std::unordered_map<int, int> midToSlot;
  std::vector<bool> covers;  // by slot: whether a part of it lies over people's heads
  std::vector<MetatileAnimation> animations;
  std::vector<std::string> damaged;  // files that could not be used
};
Result<PreparedPair> preparePair(const AssetFiles& files, const std::string& folder);
PreparedPair::Colours pairColours(std::string_view bytes);
void bakeAtlas(MetatileLayer& layer, const PreparedPair::Colours& colours);

struct PreparedSheet {  // frames of equal size, one above the other
  host::ImageData pixels;
  int width = 16, height = 32, frameCount = 1, paletteSlot = 0;
  bool cutOff = false;  // the file ended early
};
Result<PreparedSheet> prepareSheet(const AssetFiles& files, const std::string& path);

}  // namespace gen3
