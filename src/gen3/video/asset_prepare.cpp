#include "gen3/video/asset_prepare.hpp"

#include "gen3/video/ui.hpp"

namespace gen3 {

std::optional<std::string> readPicture(Game& game, const std::string& path) {
  if (auto bytes = game.ui ? game.ui->assets.read(path) : std::nullopt) return bytes;
  return game.cache.read(path);
}

static int u16(std::string_view bytes, size_t at) { return uint8_t(bytes[at]) | uint8_t(bytes[at + 1]) << 8; }

std::optional<MetatileIndex> MetatileIndex::decode(std::string bytes) {
  if (bytes.size() < HEAD || !bytes.starts_with("IDX1")) return {};
  MetatileIndex made{.columns = u16(bytes, 4), .rows = u16(bytes, 6)};
  const size_t count = size_t(u16(bytes, 8));
  if (count > size_t(made.columns) * size_t(made.rows) || bytes.size() < HEAD + count * (2 + PICTURE)) return {};
  for (size_t i = 0; i < count; ++i) made.mids.push_back(uint16_t(u16(bytes, HEAD + 2 * i)));
  made.bytes = std::move(bytes);
  return made;
}

PreparedPair::Colours pairColours(std::string_view bytes) {
  PreparedPair::Colours made{};
  for (size_t i = 0; i < made.size() && 2 * i + 1 < bytes.size(); ++i) {
    const int color = u16(bytes, 2 * i);
    auto wide = [](int five) { return uint8_t(((five & 31) * 255 + 15) / 31); };
    made[i] = {wide(color), wide(color >> 5), wide(color >> 10), 255};
  }
  return made;
}

void bakeAtlas(MetatileLayer& layer, const PreparedPair::Colours& colours) {
  constexpr int SIZE = 16;
  const MetatileIndex& index = layer.index;
  const int w = index.columns * SIZE, h = index.rows * SIZE;
  if (layer.atlas.width() != w || layer.atlas.height() != h) layer.atlas = host::ImageData(w, h);
  PreparedPair::Colours shown = colours;
  for (size_t i = 0; layer.clearZero && i < shown.size(); i += SIZE) shown[i] = {0, 0, 0, 0};
  for (size_t slot = 0; slot < index.mids.size(); ++slot) {
    const uint8_t* places = index.picture(slot);
    const int left = int(slot) % index.columns * SIZE, top = int(slot) / index.columns * SIZE;
    for (int y = 0; y < SIZE; ++y) {
      host::Pixel* row = layer.atlas.row(top + y) + left;
      for (int x = 0; x < SIZE; ++x) row[x] = shown[*places++];
    }
  }
}

Result<PreparedPair> preparePair(const ReadFile& read, const std::string& folder) {
  auto ground = read(folder + "/mids.idx"), palettes = read(folder + "/palettes.bin");
  if (!ground || !palettes) return fail("missing native blobs for " + folder);
  auto index = MetatileIndex::decode(std::move(*ground));
  if (!index) return fail("damaged metatiles in " + folder);
  PreparedPair made{.colours = pairColours(*palettes), .ground = {.index = std::move(*index)}};
  bakeAtlas(made.ground, made.colours);
  if (palettes->size() < 2 * made.colours.size()) made.damaged.push_back(folder + "/palettes.bin");
  // The others lie slot by slot over the ground.
  auto layer = [&](const char* file) -> std::optional<MetatileLayer> {
    auto bytes = read(folder + file);
    auto own = bytes ? MetatileIndex::decode(std::move(*bytes)) : std::nullopt;
    if (bytes && !own) made.damaged.push_back(folder + file);
    if (!own || own->mids != made.ground.index.mids || own->columns != made.ground.index.columns) return {};
    MetatileLayer baked{.index = std::move(*own), .clearZero = true};
    bakeAtlas(baked, made.colours);
    return baked;
  };
  made.over = layer("/mids_over.idx");
  made.middle = layer("/mids_mid.idx");
  return made;
}

}  // namespace gen3
