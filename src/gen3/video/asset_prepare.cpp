/*
 * Turns stored metatiles, palettes and sheets of people into pictures that are ready to draw. File
 * access goes through the functions of an `AssetFiles`, so the same code can serve the main thread
 * and a worker. `preparePair` decodes the ground and its palettes, adds the layers that match it
 * slot by slot, gets an atlas for each from the disk or by painting, and reads the animations
 * last. Without a usable ground or palette file it fails; damage to optional files is noted in
 * `damaged` and the rest goes on.
 */
#include "gen3/video/asset_prepare.hpp"

#include "base/digests.hpp"
#include "gen3/session/game.hpp"
#include "gen3/video/ui.hpp"
#include "host/files.hpp"

namespace gen3 {

std::optional<std::string> readPicture(Game& game, const std::string& path) {
  // The interface's assets come first, so that pictures of mods win over the cache; without an
  // interface only the cache is asked.
  if (auto bytes = game.ui ? game.ui->assets.read(path) : std::nullopt) return bytes;
  return game.cache.read(path);
}

AssetFiles AssetFiles::forMainThread(Game& game) {
  // Both functions hold a reference to the game, so it must outlive the returned object.
  return {.read = [&game](const std::string& path) { return readPicture(game, path); },
          .write =
              [&game](const std::string& path, std::string_view bytes) {
                const bool ofMods =
                    game.ui && !game.ui->assets.overrides()
                                    .empty();  // mods may change their pictures all the time, and each version would stay on the disk
                // The result is dropped because the file only saves work: without it the picture
                // is made again.
                if (!ofMods) (void)game.cache.write(path, bytes);
              }};
}

std::optional<AssetFiles> AssetFiles::forWorker(Game& game, const std::string& root, std::string_view kind, const std::string& name) {
  if (game.ui && !game.ui->assets.overrides().empty()) return {};  // pictures of mods may lie anywhere
  const auto spec = game.cache.assetWorkerSpec(root, kind, name);
  if (!spec) return {};
  // Both functions get a copy of this string and nothing of the game, so they can run while the
  // main thread changes it. Paths are appended without a separator, so the prefix must bring one
  // if it is needed.
  const std::string folder = spec->directory + "/" + spec->prefix;
  return AssetFiles{
      .read = [folder](const std::string& path) -> std::optional<std::string> {
        if (path.find("..") != path.npos) return {};  // a damaged list of films must not lead out of the folder
        auto bytes = host::NativeFiles::read(folder + path);
        return bytes ? std::optional(std::move(*bytes)) : std::nullopt;
      },
      .write = [folder](const std::string& path, std::string_view bytes) { (void)host::NativeFiles::write(folder + path, bytes); }};
}

static constexpr int SIZE = 16;

// Reads the low byte first: 0x34, 0x12 gives 0x1234. There is no bounds check, so callers test the
// size beforehand.
static int u16(std::string_view bytes, size_t at) { return uint8_t(bytes[at]) | uint8_t(bytes[at + 1]) << 8; }

std::optional<MetatileIndex> MetatileIndex::decode(std::string bytes) {
  if (bytes.size() < HEAD || !bytes.starts_with("IDX1")) return {};
  MetatileIndex made{.columns = u16(bytes, 4), .rows = u16(bytes, 6)};
  const size_t count = size_t(u16(bytes, 8)), places = size_t(made.columns) * size_t(made.rows);
  // These limits are what later code relies on. Every slot has a place in the grid, and all
  // numbers and pictures lie inside `bytes`. If `columns` is 0, `count` must be 0 too, so nobody
  // divides by it for a slot.
  if (places > 0x10000 || count > places || bytes.size() < HEAD + count * (2 + PICTURE)) return {};
  // The numbers of all metatiles come first, two bytes each, and their pictures follow.
  for (size_t i = 0; i < count; ++i) made.mids.push_back(uint16_t(u16(bytes, HEAD + 2 * i)));
  made.bytes = std::move(bytes);
  return made;
}

PreparedPair::Colours pairColours(std::string_view bytes) {
  PreparedPair::Colours made{};
  // With a short file, the colours it does not reach keep their initial value.
  for (size_t i = 0; i < made.size() && 2 * i + 1 < bytes.size(); ++i) {
    const int color = u16(bytes, 2 * i);
    // Scales 0 to 31 up to 0 to 255 and rounds to the nearest: 16 gives 4095 / 31 = 132, and 31
    // gives 255.
    auto wide = [](int five) { return uint8_t(((five & 31) * 255 + 15) / 31); };
    made[i] = {wide(color), wide(color >> 5), wide(color >> 10), 255};
  }
  return made;
}

void bakeAtlas(MetatileLayer& layer, const PreparedPair::Colours& colours) {
  const MetatileIndex& index = layer.index;
  const int w = index.columns * SIZE, h = index.rows * SIZE;
  if (layer.atlas.width() != w || layer.atlas.height() != h) layer.atlas = host::ImageData(w, h);
  PreparedPair::Colours shown = colours;
  // The first colour of each group of 16 becomes transparent, so that the layers below show
  // through.
  for (size_t i = 0; layer.clearZero && i < shown.size(); i += SIZE) shown[i] = {0, 0, 0, 0};
  for (size_t slot = 0; slot < index.mids.size(); ++slot) {
    const uint8_t* places = index.picture(slot);
    // With 8 columns, slot 9 lies in column 1 of row 1, so its corner is at 16, 16.
    const int left = int(slot) % index.columns * SIZE, top = int(slot) / index.columns * SIZE;
    for (int y = 0; y < SIZE; ++y) {
      host::Pixel* row = layer.atlas.row(top + y) + left;
      for (int x = 0; x < SIZE; ++x) row[x] = shown[*places++];
    }
  }
}

// Painted layers are kept beside the cartridge's files, under a name that identifies what they were made of.
static Result<> bakeLayer(const AssetFiles& files, const std::string& folder, const char* tag, MetatileLayer& layer,
                          const PreparedPair::Colours& colours) {
  if (files.cancelled()) return fail("asset preparation cancelled");
  const std::string_view palette(reinterpret_cast<const char*>(colours.data()), sizeof colours);
  // The hash covers the index and the colours but not `clearZero`. The tag keeps layers apart that
  // are painted differently from the same bytes.
  const std::string path = folder + "/atlas_" + tag + "_" + sha1(layer.index.bytes + std::string(palette)) + ".rgba";
  // A stored file that does not yield a picture of this size is ignored, and the layer is painted
  // again.
  if (const auto known = files.read(path))
    if (auto picture = host::ImageData::raw(layer.index.columns * SIZE, layer.index.rows * SIZE, *known)) {
      layer.atlas = std::move(*picture);
      return {};
    }
  bakeAtlas(layer, colours);
  const std::vector<host::Pixel>& pixels = layer.atlas.pixels();
  if (!files.cancelled()) files.write(path, {reinterpret_cast<const char*>(pixels.data()), pixels.size() * sizeof(host::Pixel)});
  return {};
}

// Needs `midToSlot`, the ground's columns and `over` to be set, so it runs after the layers are
// known. A missing manifest just means no animations; one that cannot be decoded is noted as
// damaged.
static void readAnimations(const AssetFiles& files, const std::string& folder, PreparedPair& pair) {
  constexpr size_t BYTES = SIZE * SIZE * sizeof(host::Pixel);
  const auto text = files.read(folder + "/anim_manifest.tdat");
  if (!text) return;
  const auto manifest = DatasetCache::decodeTable(*text);
  if (!manifest) pair.damaged.push_back(folder + "/anim_manifest.tdat");
  const Value rows = manifest ? (*manifest)->get("banks") : Value();
  if (!rows.isTable()) return;
  for (const auto& [n, row] : *rows.table())
    for (const char* file : {"file", "overFile"}) {
      const bool over = file == std::string_view("overFile");
      if (!row[file].isText() || !row["mids"].isTable() || (over && !pair.over)) continue;
      MetatileAnimation animation{.places = {}, .frames = {}, .over = over, .steps = std::max(row["steps"].whole(16), 1)};
      // Runs parallel to `places`: for each place, the position of its metatile within a frame of
      // the file.
      std::vector<size_t> known;  // metatiles that this pair lacks stay in the file
      size_t all = 0;
      for (const auto& [i, mid] : *row["mids"].table()) {
        if (const auto slot = pair.midToSlot.find(mid.whole()); slot != pair.midToSlot.end()) {
          const int columns = pair.ground.index.columns;
          animation.places.emplace_back(slot->second % columns * SIZE, slot->second / columns * SIZE);
          known.push_back(all);
        }
        // Counts metatiles that the pair lacks as well, because the file holds a picture for each
        // one listed and the offsets below depend on it.
        ++all;
      }
      const std::string path = folder + "/" + std::string(row[file].text());
      const auto bytes = files.read(path);
      // An empty `known` must stop here: if the row lists no metatiles, `all` is 0 and the
      // condition of the next loop would stay true forever.
      if (!bytes || known.empty()) continue;
      // Only whole frames are taken. With three metatiles listed and the first and third known,
      // frame 1 uses pictures 3 and 5. The result is ordered by frame, then by place.
      for (size_t frame = 0; (frame + 1) * all * BYTES <= bytes->size(); ++frame)
        for (size_t i : known)
          animation.frames.push_back(*host::ImageData::raw(SIZE, SIZE, std::string_view(*bytes).substr((frame * all + i) * BYTES, BYTES)));
      if (animation.frames.empty())
        pair.damaged.push_back(path);
      else
        pair.animations.push_back(std::move(animation));
    }
}

Result<PreparedPair> preparePair(const AssetFiles& files, const std::string& folder) {
  auto ground = files.read(folder + "/mids.idx"), palettes = files.read(folder + "/palettes.bin");
  if (!ground || !palettes) return fail("missing native blobs for " + folder.substr(folder.rfind('/') + 1));
  auto index = MetatileIndex::decode(std::move(*ground));
  if (!index) return fail("damaged metatiles in " + folder);
  PreparedPair made{.colours = pairColours(*palettes), .ground = {.index = std::move(*index)}};
  // A short palette file is noted but does not stop the pair, unlike a missing one.
  if (palettes->size() < 2 * made.colours.size()) made.damaged.push_back(folder + "/palettes.bin");
  const std::vector<uint16_t>& mids = made.ground.index.mids;
  for (size_t slot = 0; slot < mids.size(); ++slot) made.midToSlot.emplace(mids[slot], int(slot));

  // The others lie slot by slot over the ground.
  auto layer = [&](const char* file) -> std::optional<MetatileLayer> {
    auto bytes = files.read(folder + file);
    auto own = bytes ? MetatileIndex::decode(std::move(*bytes)) : std::nullopt;
    if (bytes && !own) made.damaged.push_back(folder + file);
    // A slot must mean the same metatile at the same place in every layer, so a layer with other
    // numbers or columns is left out. That case is not noted as damage.
    if (!own || own->mids != mids || own->columns != made.ground.index.columns) return {};
    return MetatileLayer{.index = std::move(*own), .clearZero = true, .atlas = {}};
  };
  made.over = layer("/mids_over.idx");
  if (made.over) made.middle = layer("/mids_mid.idx");
  for (size_t slot = 0; made.over && slot < mids.size(); ++slot) {
    const std::span places(made.over->index.picture(slot), MetatileIndex::PICTURE);
    // True if the upper layer shows at least one pixel in this slot. It follows the rule of
    // `clearZero`: index 32 is transparent, 33 is not.
    made.covers.push_back(std::ranges::any_of(places, [](uint8_t place) { return place % 16 != 0; }));
  }
  // Each step runs only if the one before succeeded, so a cancelled preparation ends with its
  // error and no half-finished pair.
  auto painted = bakeLayer(files, folder, made.over ? "u" : "flat", made.ground, made.colours);
  if (painted && made.over) painted = bakeLayer(files, folder, "o", *made.over, made.colours);
  if (painted && made.middle) painted = bakeLayer(files, folder, "m", *made.middle, made.colours);
  if (!painted) return fail(painted.error());
  readAnimations(files, folder, made);
  return made;
}

// --- people

Result<PreparedSheet> prepareSheet(const AssetFiles& files, const std::string& path) {
  constexpr int LARGEST = 256, MOST_FRAMES = 512;
  const std::string name = path.substr(path.rfind('/') + 1);
  const auto text = files.read(path + ".meta");
  const auto meta = text ? DatasetCache::decodeTable(*text) : fail("missing");
  // The pixels are read only if the description could be decoded, so either file missing leads to
  // the same error.
  auto pixels = meta ? files.read(path + ".rgba") : std::nullopt;
  if (!pixels) return fail("missing OW sheet " + name);
  auto number = [&](const char* field) { return (*meta)->get(std::string_view(field)).whole(); };
  PreparedSheet made{.pixels = {},
                     .width = number("width"),
                     .height = number("height"),
                     .frameCount = number("frameCount"),
                     .paletteSlot = number("paletteSlot")};
  auto within = [](int value, int most) { return value >= 1 && value <= most; };
  // Checked before the sizes are multiplied: the limits keep a sheet to at most 256 × 256 × 512
  // pixels, however wrong the description is.
  if (!within(made.width, LARGEST) || !within(made.height, LARGEST) || !within(made.frameCount, MOST_FRAMES))
    return fail("bad OW dimensions");
  const size_t frame = size_t(made.width) * size_t(made.height) * sizeof(host::Pixel), all = frame * size_t(made.frameCount);
  // One whole frame is the least that is accepted; a sheet that ends later is kept and marked by
  // `cutOff`, which has to be set before the resize hides the gap.
  if (pixels->size() < frame) return fail("truncated OW sheet");
  made.cutOff = pixels->size() < all;
  pixels->resize(all);  // the missing part is transparent
  // The frames lie below one another, so the picture is `frameCount` times as high as one frame.
  // The resize has made the bytes fit exactly.
  made.pixels = *host::ImageData::raw(made.width, made.height * made.frameCount, *pixels);
  return made;
}

}  // namespace gen3
