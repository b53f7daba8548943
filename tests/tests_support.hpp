// What tests of every room lend to a game: services in plain memory.
#pragma once

#include <map>

#include "core/game.hpp"

namespace tests {

struct MemoryCache : core::CacheReader {
  std::map<std::string, std::string> files;
  std::optional<std::string> readActive(const std::string& path) override {
    auto at = files.find(path);
    return at == files.end() ? std::nullopt : std::optional(at->second);
  }
};

struct MemoryFs : core::PersistenceFs {
  std::map<std::string, std::string> files;

  std::optional<Info> getInfo(const std::string& name) override {
    if (auto at = files.find(name); at != files.end()) return Info{false, int64_t(at->second.size())};
    auto below = files.lower_bound(name + "/");
    if (below != files.end() && below->first.starts_with(name + "/")) return Info{true, 0};
    return {};
  }
  std::vector<std::string> getDirectoryItems(const std::string& name) override {
    std::vector<std::string> items;
    std::string prefix = name.empty() ? "" : name + "/";
    for (auto at = files.lower_bound(prefix); at != files.end() && at->first.starts_with(prefix); ++at) {
      std::string item = at->first.substr(prefix.size(), at->first.find('/', prefix.size()) - prefix.size());
      if (items.empty() || items.back() != item) items.push_back(item);
    }
    return items;
  }
  base::Result<std::string> read(const std::string& name) override {
    auto at = files.find(name);
    if (at == files.end()) return base::fail("no file: " + name);
    return at->second;
  }
  base::Result<> write(const std::string& name, std::string_view bytes) override {
    files[name] = bytes;
    return {};
  }
  bool remove(const std::string& name) override { return files.erase(name) > 0; }
  bool createDirectory(const std::string&) override { return true; }
};

struct Bench {
  events::Runtime runtime;
  core::GameVersion versions;
  core::Version version;
  MemoryCache cache;
  MemoryFs persistence;
  core::Caches caches;
  host::ScriptedClock clock;
  base::ScriptedRandom chance;

  core::Services services() { return {runtime, versions, version, cache, persistence, caches, clock, chance}; }
};

}  // namespace tests
