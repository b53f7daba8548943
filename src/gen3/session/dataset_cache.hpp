// `DatasetCache`: reads all files that the import of a generation-3 cartridge has written. Each call decides on the folder: the active
// edition's cache, or one that a developer has set.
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

// The folders of the tables, for code that builds paths itself.
struct CachePaths {
  static constexpr std::string_view ROOT = "data/generated/gba";
  std::string CACHE_ROOT{ROOT}, NATIVE_ROOT{std::string(ROOT) + "/native"};

  bool setRoot(std::string_view root);  // false for an empty one
  void reset() { setRoot(ROOT); }
};

struct AssetWorkerSpec {
  std::string prefix, directory;  // a worker reads the file `directory`/`prefix`path itself
};

class DatasetCache final : public core::CacheReader {
 public:
  // `files` may be null; then nothing can be written.
  DatasetCache(const core::Services& services, import::CacheFs* files) : services_(services), files_(files) {}

  std::optional<std::string> read(const std::string& path);
  std::optional<std::string> readActive(const std::string& path) override { return read(path); }
  bool exists(const std::string& path);
  Result<> write(const std::string& path, std::string_view bytes);  // only into the active edition's cache
  Ref<Table> loadDataTable(const std::string& path);                // null: missing or damaged
  static Result<Ref<Table>> decodeTable(std::string_view bytes);    // the bytes of such a file; on any thread
  // For a "pair" of tilesets or a sprite sheet. No value: its files can only be read on the main thread.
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
