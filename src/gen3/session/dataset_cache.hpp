// `DatasetCache`: every file that the import of a generation-3 cartridge left behind is read through here. Which folder that is gets
// decided at each call: the active edition's cache, or one that somebody who works on the extraction named.
#pragma once

#include "base/table.hpp"
#include "core/data.hpp"

namespace core {
struct Services;
}
namespace import {
class CacheFs;
}

namespace gen3 {

// Where the tables lie, for code that builds paths itself.
struct CachePaths {
  static constexpr std::string_view ROOT = "data/generated/gba";
  std::string CACHE_ROOT{ROOT}, NATIVE_ROOT{std::string(ROOT) + "/native"};

  bool setRoot(std::string_view root);  // false for an empty one
  void reset() { setRoot(ROOT); }
};

struct AssetWorkerSpec {
  std::string prefix, directory;  // a worker reads `directory`/`prefix`path by itself
};

class DatasetCache final : public core::CacheReader {
 public:
  // Without `files` nothing can be written.
  DatasetCache(const core::Services& services, import::CacheFs* files) : services_(services), files_(files) {}

  std::optional<std::string> read(const std::string& path);
  std::optional<std::string> readActive(const std::string& path) override { return read(path); }
  bool exists(const std::string& path);
  Result<> write(const std::string& path, std::string_view bytes);  // into the active edition's cache alone
  Ref<Table> loadDataTable(const std::string& path);                // null: missing or damaged
  static Result<Ref<Table>> decodeTable(std::string_view bytes);    // of such a file; any thread
  // None: the files that a "pair" of tiles or a sprite sheet needs can be read on the main thread alone.
  std::optional<AssetWorkerSpec> assetWorkerSpec(const std::string& root, std::string_view kind, const std::string& key);

  std::string cacheRootOverride;  // an absolute folder; wins over VASTREL_GBA_CACHE
  std::string explicitRoot() const;
  CachePaths paths;

 private:
  bool versioned(const std::string& path) const { return !absolute(path) && explicitRoot().empty(); }
  static bool absolute(const std::string& path);
  std::string activePath(const std::string& path) const;
  std::optional<std::string> fileBytes(const std::string& path) const;

  const core::Services& services_;
  import::CacheFs* files_;
};

}  // namespace gen3
