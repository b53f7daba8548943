// `CacheFs`: the files of every edition's ROM cache, below `<edition id>/` in the save folder. Knows which edition is active; reads any
// other by its prefix. Main thread; workers read plain files below `root()`.
#pragma once

#include <optional>
#include <string>

#include "base/table.hpp"
#include "core/data.hpp"
#include "core/game_version.hpp"
#include "host/files.hpp"

namespace import {

// Whether a path stays in its folder: no "..", backslash, colon, control character, empty part or leading slash.
bool safePath(std::string_view path);

class CacheFs final : public core::CacheReader {
 public:
  explicit CacheFs(host::Files& files) : files_(files) {}

  std::optional<std::string> readAt(const std::string& path);  // "brakken/data/…": any edition, mounted or not
  bool existsAt(const std::string& path);
  std::optional<std::string> readActive(const std::string& path) override { return readAt(prefix_ + path); }
  Ref<Table> loadActive(const std::string& path);
  Result<> write(const std::string& path, std::string_view bytes);  // generated trees of the active edition only
  std::string root() { return files_.saveFolder(); }

  const std::string& prefix() const { return prefix_; }
  void setPrefix(std::string prefix) { prefix_ = std::move(prefix); }

  // "data/generated/" and "assets/generated/" mean this edition from now on, before the program's own files.
  Result<> mount(std::string_view edition);
  void unmountVersion(std::string_view edition);

 private:
  host::Files& files_;
  std::string prefix_ = "tobrin/", mounted_;
};

// Marks a cache as complete: an import writes it last.
struct CacheMarker {
  std::string revision, sha1, manifest;  // the manifest by its digest
  static std::string path(std::string_view edition) { return std::string(edition) + "/cache.tdat"; }
  static std::optional<CacheMarker> read(host::Files& files,
                                         std::string_view edition);  // none: there is no cache, or one of another format
  Result<> write(host::Files& files, std::string_view edition, std::string_view behind = "") const;  // `behind`: added to the usual name
};

}  // namespace import
