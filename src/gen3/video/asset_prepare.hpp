// Makes the pictures of metatiles from an edition's files. Plain data in, plain data out: any thread may do it.
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/table.hpp"
#include "host/image_data.hpp"

namespace gen3 {

struct Game;
std::optional<std::string> readPicture(Game& game, const std::string& path);  // a mod's comes before the cartridge's. Main thread

// One layer of a tileset pair: 16×16 palette places for each metatile.
struct MetatileIndex {
  static constexpr size_t HEAD = 10, PICTURE = 256;
  int columns = 0, rows = 0;
  std::vector<uint16_t> mids;  // by slot
  std::string bytes;

  static std::optional<MetatileIndex> decode(std::string bytes);
  const uint8_t* picture(size_t slot) const {
    return reinterpret_cast<const uint8_t*>(bytes.data()) + HEAD + mids.size() * 2 + slot * PICTURE;
  }
};

struct MetatileLayer {
  MetatileIndex index;
  bool clearZero = false;  // the first colour of each row is a hole
  host::ImageData atlas;
};

struct PreparedPair {
  using Colours = std::array<host::Pixel, 256>;
  Colours colours{};
  MetatileLayer ground;
  std::optional<MetatileLayer> over, middle;
  std::vector<std::string> damaged;  // files that it does without
};

using ReadFile = std::function<std::optional<std::string>(const std::string& path)>;
Result<PreparedPair> preparePair(const ReadFile& read, const std::string& folder);
PreparedPair::Colours pairColours(std::string_view bytes);
void bakeAtlas(MetatileLayer& layer, const PreparedPair::Colours& colours);

}  // namespace gen3
