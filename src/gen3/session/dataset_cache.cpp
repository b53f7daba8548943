/*
 * Finds the bytes for a path and decodes tables from them. An absolute path, or any path while an
 * explicit root is set, goes straight to the disk; other paths go to the active edition's cache,
 * and those that aren't generated can then fall back to the host's files. The explicit root is
 * asked for again in each call, so a change takes effect with the next read. Writing works only
 * for the active edition's cache.
 */
#include "gen3/session/dataset_cache.hpp"

#include "base/save_serializer.hpp"
#include "core/game.hpp"
#include "gen3/session/cache_faults.hpp"
#include "host/host.hpp"
#include "import/cache_fs.hpp"

namespace gen3 {

// Both folders change together, since the native one is built from the root just stored.
bool CachePaths::setRoot(std::string_view root) {
  if (root.empty()) return false;
  CACHE_ROOT = root;
  NATIVE_ROOT = CACHE_ROOT + "/native";
  return true;
}

std::string DatasetCache::explicitRoot() const {
  if (!cacheRootOverride.empty()) return cacheRootOverride;
  return services_.system ? services_.system->env("VASTREL_GBA_CACHE").value_or("") : "";
}

// `C:/maps` and `C:\maps` count as absolute, `C:maps` doesn't. The cast is needed because
// `isalpha` is undefined for negative values, which bytes above 127 can be.
bool DatasetCache::absolute(const std::string& path) {
  if (path.starts_with('/')) return true;
  return path.size() > 2 && std::isalpha(uint8_t(path[0])) && path[1] == ':' && (path[2] == '/' || path[2] == '\\');
}

static bool isGenerated(std::string_view path) { return path.starts_with("data/generated/") || path.starts_with("assets/generated/"); }

// Files that a cache may lack without a warning.
static bool mayLack(std::string_view path) {
  // Compared with the end of the path; the leading slash makes the whole file name match, not just
  // its tail.
  static constexpr std::string_view FILES[] = {"/mids_over.idx",    "/mids_mid.idx", "/anim_manifest.tdat",       "/battle_anims/pack.tdat",
                                               "/front_anims.tdat", "/header.json",  "/map_preview/manifest.tdat"};
  const bool made = path.find("/atlas_") != path.npos;  // atlases are created when they are first needed
  return made || std::ranges::any_of(FILES, [&](std::string_view file) { return path.ends_with(file); });
}

std::string DatasetCache::activePath(const std::string& path) const { return services_.versions.active().cachePrefix() + path; }

// Reads outside of the versioned cache: an absolute path, or one below `explicitRoot`.
std::optional<std::string> DatasetCache::fileBytes(const std::string& path) const {
  std::string place = path;
  if (!absolute(path)) {
    const std::string root = explicitRoot(), prefix = std::string(CachePaths::ROOT) + "/";
    if (root.empty()) return {};
    // With the root `/dev/gba`, `data/generated/gba/warps.tdat` becomes `/dev/gba/warps.tdat`; a
    // path without that prefix is appended whole.
    place = root + "/" + (path.starts_with(prefix) ? path.substr(prefix.size()) : path);
  }
  auto bytes = core::HostPaths().read(place);
  // An empty file counts as missing.
  return bytes && !bytes->empty() ? std::optional(std::move(*bytes)) : std::nullopt;
}

std::optional<std::string> DatasetCache::read(const std::string& path) {
  if (!versioned(path)) return fileBytes(path);
  if (auto bytes = files_ ? files_->readAt(activePath(path)) : services_.cache.readActive(path)) return bytes;
  if (isGenerated(path) && !mayLack(path)) reportCacheFault(activePath(path), "is missing");
  // Generated files never come from the host, so one that the cache lacks stays missing.
  if (isGenerated(path) || !services_.host) return {};
  auto own = services_.host->files().read(path);  // such as a mod's picture
  return own ? std::optional(std::move(*own)) : std::nullopt;
}

bool DatasetCache::exists(const std::string& path) {
  if (versioned(path) && files_ && files_->existsAt(activePath(path))) return true;
  // Answers here instead of through `read`, which would report the missing file as a fault.
  if (versioned(path) && files_ && isGenerated(path)) return false;
  return read(path).has_value();
}

Result<> DatasetCache::write(const std::string& path, std::string_view bytes) {
  if (!files_ || !versioned(path)) return fail("only the active edition's cache is written");
  const std::string before = files_->prefix();
  // Puts the old prefix back however the function is left, after the write has finished. `before`
  // is declared first and so outlives the reference to it.
  struct Restore {
    import::CacheFs& files;
    const std::string& prefix;
    ~Restore() { files.setPrefix(prefix); }
  } restore{*files_, before};
  files_->setPrefix(services_.versions.active().cachePrefix());
  return files_->write(path, bytes);
}

Result<Ref<Table>> DatasetCache::decodeTable(std::string_view bytes) {
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  limits.rootName = "data";
  return SaveSerializer::decode(bytes, limits);
}

Ref<Table> DatasetCache::loadDataTable(const std::string& path) {
  auto bytes = read(path);
  if (!bytes) return nullptr;
  auto read = decodeTable(*bytes);
  if (read) return *read;
  // Only damage is reported here; `read` has already dealt with a missing file.
  reportCacheFault(activePath(path), "is damaged: " + read.error());
  return nullptr;
}

std::optional<AssetWorkerSpec> DatasetCache::assetWorkerSpec(const std::string& root, std::string_view kind, const std::string& key) {
  // For the key `k`, a pair is recognised by `k/mids.idx` and anything else by `k.meta`. Only this
  // index is checked, not the files that belong to it.
  const std::string index = root + "/" + key + (kind == "pair" ? "/mids.idx" : ".meta");
  if (!files_ || !versioned(index) || !files_->existsAt(activePath(index))) return {};
  return AssetWorkerSpec{services_.versions.active().cachePrefix(), files_->root()};
}

}  // namespace gen3
