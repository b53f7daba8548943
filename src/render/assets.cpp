/*
 * Looks files up by path and keeps two caches: from the path asked for to the file found, and from
 * the file found to its drawable image. `image` goes through `resolve` and then `imageData`, which
 * reads the bytes with the same search. Both caches are emptied together, as a change of mods can
 * make any path lead elsewhere.
 */
#include "render/assets.hpp"

#include "base/logger.hpp"
#include "host/host.hpp"

namespace render {

Assets::Assets(const core::Services& services, host::Graphics* graphics) : services(services), graphics(graphics) {
  // Invalidating only drops the references held here, while releasing first calls `release` on
  // each image, since others may still hold it.
  entry_ = services.caches.add({.invalidate = [this] { flush(); },
                                .release =
                                    [this] {
                                      for (auto& [path, image] : images_)
                                        if (image) image->release();
                                      flush();
                                    }});
}

void Assets::flush() {
  found_.clear();
  images_.clear();
}

void Assets::installLoader(Loader loader) {
  loader_ = std::move(loader);
  flush();
}

// With `bytes` the file is read at once, and that reading decides whether it exists.
Assets::Paths::const_iterator Assets::search(std::string_view path, std::string* bytes) {
  auto known = found_.find(path);
  // A known miss is final until the next flush, even for a read. A known hit is enough only when
  // no bytes are wanted, because the contents are not kept.
  if (known != found_.end() && (known->second.empty() || !bytes)) return known;
  std::string asked(path);
  host::Files* files = services.host ? &services.host->files() : nullptr;
  auto take = [&](const std::string& from, std::optional<std::string> read) {
    if (!read) return false;
    if (bytes) *bytes = std::move(*read);
    known = found_.insert_or_assign(asked, from).first;
    return true;
  };
  auto read = [&](const std::string& from) -> std::optional<std::string> {
    auto whole = files ? files->read(from) : fail("");
    return whole ? std::optional(std::move(*whole)) : std::nullopt;
  };
  // If the file a mod names cannot be read, the search goes on as if the mod had none.
  if (auto mods = loader_.findAsset ? loader_.findAsset(path) : std::nullopt; mods && take(*mods, read(*mods))) return known;
  if (take(asked, services.cache.readActive(asked)) || take(asked, read(asked))) return known;
  // The empty string records the miss, so a path without a file is not searched again on each
  // call.
  return found_.insert_or_assign(asked, "").first;
}

// The reference points into `found_` and is valid only until the next flush.
const std::string& Assets::resolve(std::string_view path) { return search(path)->second; }

std::optional<std::string> Assets::read(std::string_view path) {
  std::string bytes;
  return search(path, &bytes)->second.empty() ? std::nullopt : std::optional(std::move(bytes));
}

std::optional<host::ImageData> Assets::imageData(std::string_view path) {
  auto bytes = read(path);
  if (!bytes) return {};
  auto picture = host::ImageData::decode(*bytes);
  if (picture) return std::move(*picture);
  Logger::warn("picture %s cannot be read: %s", resolve(path), picture.error());
  return {};
}

Ref<host::Image> Assets::image(std::string_view path) {
  if (!graphics) return nullptr;
  std::string found = resolve(path);
  if (found.empty()) return nullptr;
  auto known = images_.find(found);
  if (known != images_.end()) return known->second;
  auto picture = imageData(path);
  // Stored under the found path, so two asked paths that lead to one file share an image. A null
  // is stored too, which keeps a broken picture from being decoded again at each draw.
  return images_[found] = picture ? graphics->newImage(*picture) : nullptr;
}

}  // namespace render
