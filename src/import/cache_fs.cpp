/*
 * Keeps the generated files of each edition under a prefix of its own and lays those of one
 * edition over the shared folder names. Mounting checks the edition's marker, sets the prefix and
 * mounts both trees; reads of the active edition and writes then go through that prefix. A marker
 * counts only if its cache format and its edition both match.
 */
#include "import/cache_fs.hpp"

#include "base/save_serializer.hpp"
#include "core/version.hpp"

namespace import {

static constexpr std::string_view TREES[] = {"data/generated", "assets/generated"};

bool safePath(std::string_view path) {
  size_t part = 0;
  for (char c : path) {
    // Without the cast, bytes above 127 could be negative and be refused as control characters.
    if (c == '\\' || c == ':' || static_cast<unsigned char>(c) < 32 || c == 127) return false;
    // `part` is the length of the current part, so "a//b" fails at its second slash.
    if (c == '/' && part == 0) return false;
    part = c == '/' ? 0 : part + 1;
  }
  // A length of 0 here means an empty path or a slash at the end. The added slashes make ".."
  // match as a whole part only: "../a" is refused, "a..b" passes.
  return part > 0 && ("/" + std::string(path) + "/").find("/../") == std::string::npos &&
         ("/" + std::string(path) + "/").find("/./") == std::string::npos;
}

std::optional<std::string> CacheFs::readAt(const std::string& path) {
  if (!safePath(path)) return {};
  auto bytes = files_.read(path);
  return bytes ? std::optional(std::move(*bytes)) : std::nullopt;
}

bool CacheFs::existsAt(const std::string& path) {
  auto info = safePath(path) ? files_.info(path) : std::nullopt;
  return info && info->type == host::FileInfo::Type::File;
}

// Null stands for a missing file and for one that does not decode alike.
Ref<Table> CacheFs::loadActive(const std::string& path) {
  auto bytes = readActive(path);
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  return bytes ? SaveSerializer::decode(*bytes, limits).value_or(nullptr) : nullptr;
}

Result<> CacheFs::write(const std::string& path, std::string_view bytes) {
  bool generated = path.starts_with("data/generated/") || path.starts_with("assets/generated/");
  if (!safePath(path) || !generated) return fail("no place for generated files: " + path);
  // With the prefix "tobrin/", "data/generated/a" lands in "tobrin/data/generated/a".
  std::string full = prefix_ + path;
  files_.createFolder(full.substr(0, full.rfind('/')));
  return files_.write(full, bytes);
}

Result<> CacheFs::mount(std::string_view edition) {
  // The former edition goes first because both use the same mount points; if a later step fails,
  // no edition stays mounted.
  if (!mounted_.empty()) unmountVersion(mounted_);
  const core::Edition* row = core::GameVersion::find(edition);
  if (!row || !CacheMarker::read(files_, edition)) return fail("no imported data for " + std::string(edition));
  prefix_ = row->cachePrefix();
  for (std::string_view tree : TREES) {
    std::string folder = root() + "/" + prefix_ + std::string(tree);
    if (files_.info(prefix_ + std::string(tree)) && !files_.mount(folder, std::string(tree), true)) {
      // Takes back a first tree that did mount. It works because `mounted_` is still empty here,
      // which `unmountVersion` lets pass.
      unmountVersion(edition);
      return fail("could not open " + folder);
    }
  }
  mounted_ = edition;
  return {};
}

void CacheFs::unmountVersion(std::string_view edition) {
  const core::Edition* row = core::GameVersion::find(edition);
  if (!row || (!mounted_.empty() && mounted_ != edition)) return;
  for (std::string_view tree : TREES) files_.unmount(root() + "/" + row->cachePrefix() + std::string(tree));
  mounted_.clear();
}

std::optional<CacheMarker> CacheMarker::read(host::Files& files, std::string_view edition) {
  auto bytes = files.read(path(edition));
  if (!bytes) return {};
  auto marker = SaveSerializer::decode(*bytes);
  // Raising the cache number thus makes older caches count as absent.
  if (!marker || !((*marker)->get("cache") == core::Version::cache) || !((*marker)->get("edition") == edition)) return {};
  auto text = [&](const char* key) { return std::string((*marker)->get(key).text()); };
  return CacheMarker{text("revision"), text("sha1"), text("manifest")};
}

Result<> CacheMarker::write(host::Files& files, std::string_view edition, std::string_view behind) const {
  auto marker =
      table({{"cache", core::Version::cache}, {"edition", edition}, {"revision", revision}, {"sha1", sha1}, {"manifest", manifest}});
  return files.write(path(edition) + std::string(behind), SaveSerializer::encode(marker).value());
}

}  // namespace import
