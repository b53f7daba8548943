/*
 * Cuts single RGBA frames out of sheet files in the edition's cache and turns them into images.
 * Each image request first becomes a key of four numbers; only if `images_` has no usable entry
 * for it does the request's callback read the file through `frame`. With no graphics the image
 * methods return null before a picture is read, while `pixels` and `frame` still work.
 */
#include "gen3/creatures/dez_pics.hpp"

#include "gen3/creatures/kivvet.hpp"
#include "gen3/session/cache_faults.hpp"
#include "render/renderer.hpp"

namespace gen3 {

static constexpr int ALT_FORM_SPECIES = 410;
static constexpr size_t KEPT = 256;  // pictures in the cache; beyond that it is cleared

std::optional<host::ImageData> DezPics::frame(const std::string& file, int number, int side) {
  const std::string path = game_.cache.paths.CACHE_ROOT + "/" + file;
  const auto sheet = game_.cache.read(path);
  const size_t size = size_t(side) * size_t(side) * 4, at = size * size_t(std::max(0, number));
  // A missing file just gives no value; one that exists but can't fill a single frame is reported
  // as well.
  if (sheet && sheet->size() < size) reportCacheFault(path, "is damaged");
  if (!sheet || sheet->size() < size) return {};
  // A number past the end falls back to the first frame: in a 64-pixel sheet with two frames
  // (32768 bytes), number 2 would start at 32768 and so reads from 0.
  auto read = host::ImageData::raw(side, side, std::string_view(*sheet).substr(at + size <= sheet->size() ? at : 0, size));
  return read ? std::optional(std::move(*read)) : std::nullopt;
}

// Draws the four spots on the face. One byte of the personality shifts each of them.
static void drawSpots(host::ImageData& picture, uint32_t personality) {
  static constexpr int PLACES[4][2] = {{16, 8}, {32, 8}, {18, 24}, {34, 24}}, RADIUS = 4;
  for (const auto& [left, top] : PLACES) {
    // The low four bits shift the spot right and the high four down, both halved to 0 to 7: a byte
    // of 0xA6 gives 3 and 5. Even at full shift the discs don't overlap, so no pixel is darkened
    // twice.
    const int x = left + int(personality & 15) / 2, y = top + int(personality >> 4 & 15) / 2;
    personality >>= 8;
    for (int dy = -RADIUS; dy <= RADIUS; ++dy)
      for (int dx = -RADIUS; dx <= RADIUS; ++dx) {
        host::Pixel pixel = picture.at(x + dx, y + dy);
        // Keeps the disc round and leaves transparent pixels alone, so that a spot stays within
        // the creature's outline.
        if (dx * dx + dy * dy > RADIUS * RADIUS || !pixel.a) continue;
        pixel.g = uint8_t(pixel.g / 2);
        pixel.b = uint8_t(pixel.b / 2);
        picture.set(x + dx, y + dy, pixel);
      }
  }
}

std::optional<host::ImageData> DezPics::pixels(std::string_view side, const PicRequest& request) {
  auto fileOf = [&](int species) {
    return "kivvet/pics/" + std::string(side) + (request.shiny ? "_shiny/" : "/") + std::to_string(species) + ".rgba";
  };
  auto read = [&](int species, int number) { return frame(fileOf(species), number); };
  // In the second family the second frame belongs to the animation and is no other form.
  const bool edition = request.species == ALT_FORM_SPECIES && request.altForm && !game_.profile().dunmere();
  const bool letter = request.species > Kivvet::SPECIES_EGG && request.species < Kivvet::SPECIES_EGG + 28;
  // A letter without a picture file of its own is drawn with the first frame of `LETTER_SPECIES`.
  const bool own = !letter || game_.cache.exists(game_.cache.paths.CACHE_ROOT + "/" + fileOf(request.species));
  auto picture = own ? read(request.species, edition ? 1 : request.form) : read(Kivvet::LETTER_SPECIES, 0);
  if (picture && request.species == Kivvet::SPOT_SPECIES && side == "front") drawSpots(*picture, request.personality);
  return picture;
}

Ref<host::Image> DezPics::cachedImage(const Key& key, FunctionRef<std::optional<host::ImageData>()> make) {
  host::Graphics* graphics = game_.renderer ? game_.renderer->graphics : nullptr;
  if (!graphics) return nullptr;
  // A null entry counts as known, so a failed picture isn't read again until the cache is cleared;
  // an image that is no longer alive is made anew.
  if (auto known = images_.find(key); known != images_.end() && (!known->second || known->second->alive())) return known->second;
  if (images_.size() >= KEPT) images_.clear();
  const auto picture = make();
  return images_[key] = picture ? graphics->newImage(*picture) : nullptr;
}

Ref<host::Image> DezPics::image(Kind side, const PicRequest& request) {
  const uint32_t look = uint32_t(request.form) << 2 | uint32_t(request.shiny) << 1 | uint32_t(request.altForm);
  // For other species the personality stays out of the key; otherwise each individual would take
  // up its own entry for the same picture.
  const uint32_t spots = request.species == Kivvet::SPOT_SPECIES ? request.personality : 0;
  return cachedImage({side, uint32_t(request.species), look, spots}, [&] { return pixels(side == Front ? "front" : "back", request); });
}

Ref<host::Image> DezPics::ghostPic() {
  return cachedImage({Ghost}, [&] { return frame("kivvet/pics/ghost.rgba", 0); });
}

Ref<host::Image> DezPics::sheetPic(int species, int number, bool shiny) {
  // The lowest bit is the shiny flag, so shiny frame 1 gives 3.
  return cachedImage({Sheet, uint32_t(species), uint32_t(number) << 1 | uint32_t(shiny)}, [&] {
    return frame(std::string("kivvet/pics/front") + (shiny ? "_shiny/" : "/") + std::to_string(species) + ".rgba", number);
  });
}

Ref<host::Image> DezPics::icon(int species, int number) {
  return cachedImage({Icon, uint32_t(species), uint32_t(number)},
                     [&] { return frame("kivvet/icons/" + std::to_string(species) + ".rgba", number, ICON_SIDE); });
}

}  // namespace gen3
