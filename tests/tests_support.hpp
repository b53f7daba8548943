// Services in plain memory, for the tests of every room.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "core/game.hpp"

namespace tests {

struct MemoryCache : core::CacheReader {
  std::map<std::string, std::string> files;
  std::optional<std::string> readActive(const std::string& path) override {
    auto at = files.find(path);
    return at == files.end() ? std::nullopt : std::optional(at->second);
  }
};

// Files in memory, with all the faults of a real disk.
struct MemoryFs : core::PersistenceFs {
  using Files = std::map<std::string, std::string>;
  Files files;
  std::set<std::string> folders;  // those that were made; a file implies its folder, too
  int64_t modified = 0;

  enum class Fault {
    Gone,          // everything has vanished, and nothing can be written
    Refused,       // nothing can be read or written
    CutShort,      // half of the bytes arrive, and the call fails
    SilentlyCut,   // half of the bytes arrive, and the call succeeds
    SilentlyLost,  // nothing happens, and the call succeeds
  } fault = Fault::Gone;
  int operations = 0;                     // calls so far
  int failFrom = 0, failCount = 0;        // the fault hits so many calls from this one on
  std::vector<Files>* moments = nullptr;  // gets a copy of the disk after every change, as if the program had stopped there

  std::optional<Info> getInfo(const std::string& name) override {
    if (fails() && fault == Fault::Gone) return {};
    if (auto at = files.find(name); at != files.end()) return Info{false, int64_t(at->second.size()), modified};
    return isFolder(name) ? std::optional(Info{true}) : std::nullopt;
  }
  std::vector<std::string> getDirectoryItems(const std::string& name) override {
    if (fails() && fault == Fault::Gone) return {};
    std::vector<std::string> items;
    std::string prefix = name.empty() ? "" : name + "/";
    for (auto at = files.lower_bound(prefix); at != files.end() && at->first.starts_with(prefix); ++at) {
      std::string item = at->first.substr(prefix.size(), at->first.find('/', prefix.size()) - prefix.size());
      if (items.empty() || items.back() != item) items.push_back(item);
    }
    return items;
  }
  base::Result<std::string> read(const std::string& name) override {
    if (fails() && fault <= Fault::Refused) return base::fail("input/output error");
    auto at = files.find(name);
    if (at == files.end()) return base::fail("no file: " + name);
    return at->second;
  }
  base::Result<> write(const std::string& name, std::string_view bytes) override {
    if (size_t end = name.rfind('/'); end != name.npos && !isFolder(name.substr(0, end))) return base::fail(name + ": no such folder");
    bool failing = fails(), silent = fault == Fault::SilentlyCut || fault == Fault::SilentlyLost;
    if (!failing || fault == Fault::CutShort || fault == Fault::SilentlyCut)
      change([&] { files[name] = bytes.substr(0, bytes.size() / 2); });
    if (!failing) change([&] { files[name] = bytes; });
    return failing && !silent ? base::fail("no space left on device") : base::Result<>();
  }
  bool remove(const std::string& name) override {
    if (fails()) return fault == Fault::SilentlyCut || fault == Fault::SilentlyLost;
    if (size_t end = name.rfind('/'); end != name.npos && files.contains(name)) folders.insert(name.substr(0, end));
    change([&] { files.erase(name); });
    return true;
  }
  bool createDirectory(const std::string& name) override {
    if (fails()) return false;
    for (size_t end = name.find('/'); end != name.npos; end = name.find('/', end + 1)) folders.insert(name.substr(0, end));
    folders.insert(name);
    return true;
  }

 private:
  bool isFolder(const std::string& name) const {
    auto below = files.lower_bound(name + "/");
    return folders.contains(name) || (below != files.end() && below->first.starts_with(name + "/"));
  }
  bool fails() { return ++operations >= failFrom && operations < failFrom + failCount; }
  template <class F>
  void change(F body) {
    body();
    if (moments) moments->push_back(files);
  }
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
  core::Pacing pacing{clock};
  base::Ref<core::Input> input = base::make<core::Input>();

  core::Services services() { return {runtime, versions, version, cache, persistence, caches, clock, chance, pacing, *input}; }
};

}  // namespace tests
