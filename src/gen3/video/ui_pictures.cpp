/*
 * Finds pictures by folder and name, loads them on first use and remembers them. A request looks
 * in sheets_, then asks the folder's manifest for the file, its size and its frames, and turns the
 * raw pixels into one image with the frames below one another. Failures are remembered as well, as
 * empty sheets or empty tables, so a missing file is not read again for each frame drawn.
 * Invalidating the caches forgets both, and references handed out before end there.
 */
#include "gen3/video/ui_pictures.hpp"

#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "gen3/session/cache_faults.hpp"

namespace gen3 {

UiPictures::UiPictures(Game& game, render::Assets& assets) : game_(game), assets_(assets) {
  entry_ = game.services.caches.add({.invalidate =
                                         [this] {
                                           manifests_.clear();
                                           sheets_.clear();
                                         },
                                     .release = {},
                                     .pictures = true});
}

// A mod's file comes before the edition's.
std::optional<std::string> UiPictures::read(const std::string& path) {
  const std::string whole = game_.cache.paths.CACHE_ROOT + "/" + path;
  if (auto bytes = assets_.read(whole)) return bytes;
  return game_.cache.read(whole);
}

// `frames` 0: as many as there are.
UiSheet UiPictures::load(const std::string& path, int w, int h, int frames) {
  constexpr int MOST = 4096;
  // The order matters: h is known to be at least 1 before it divides. With h 16, at most 4096 / 16
  // = 256 frames pass, so the image stays within 4096 pixels each way.
  if (!assets_.graphics || w < 1 || h < 1 || frames < 0 || w > MOST || h > MOST || frames > MOST / h) return {};
  const auto bytes = read(path);
  if (!bytes) return {};
  // A last frame that is cut short does not count: 5000 bytes of 16×16 pictures, at 1024 bytes
  // each, make 4 frames.
  if (!frames) frames = std::min(int(bytes->size() / (size_t(w) * size_t(h) * 4)), MOST / h);
  const auto picture = host::ImageData::raw(w, h * frames, *bytes);
  if (picture) return {assets_.graphics->newImage(*picture), w, h, frames};
  Logger::warn("picture %s cannot be read: %s", path, picture.error());
  return {};
}

const Table& UiPictures::manifest(std::string_view folder) {
  if (auto known = manifests_.find(folder); known != manifests_.end()) return *known->second;
  const std::string path = "ui/" + std::string(folder) + "/manifest.tdat";
  const auto bytes = read(path);
  const auto decoded = bytes ? SaveSerializer::decode(*bytes, {.allowArray = true}) : Result<Ref<Table>>();
  if (!decoded) reportCacheFault(path, "is damaged: " + decoded.error());
  const Ref<Table> listed = decoded.value_or(nullptr);
  // A list that cannot be decoded becomes an empty table, so callers need no null check and the
  // report is not repeated at each request.
  return *manifests_.emplace(folder, listed ? listed : table()).first->second;
}

const UiSheet& UiPictures::sheet(std::string_view folder, std::string_view name) {
  key_.assign(folder).append("/").append(name);  // kept: a frame asks for many
  if (auto known = sheets_.find(key_); known != sheets_.end()) return known->second;
  const Value row = manifest(folder).get(name);
  UiSheet made;
  // A row without a number of frames means 1, so load never works out the number from the bytes
  // for a listed picture.
  if (row.isTable())
    made = load("ui/" + std::string(folder) + "/" + std::string(row["file"].text()), row["w"].whole(), row["h"].whole(),
                std::max(row["frames"].whole(1), 1));
  return sheets_[std::string(folder) + "/" + std::string(name)] = made;
}

const UiSheet& UiPictures::file(const std::string& path, int w, int h) {
  // The size is not part of the key: the first call for a path settles it.
  if (auto known = sheets_.find(path); known != sheets_.end()) return known->second;
  return sheets_[path] = load(path, w, h, 0);
}

bool UiPictures::draw(std::string_view folder, std::string_view name, float x, float y, int frame) {
  const UiSheet& found = sheet(folder, name);
  // load makes an image only when there are graphics, so they need no check of their own below.
  if (!found.image) return false;
  assets_.graphics->draw(found.image, found.frame(frame), x, y);
  return true;
}

}  // namespace gen3
