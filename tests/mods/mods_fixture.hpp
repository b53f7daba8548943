// A game's worth of services with mods in memory.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "core/input.hpp"
#include "host/files.hpp"
#include "mods/loader.hpp"
#include "tests_support.hpp"

namespace mods {

// The program's tree. An archive "a.zip" is what lies below "a.zip:/".
struct MemoryFiles final : host::Files {
  std::map<std::string, std::string> files;
  std::map<std::string, std::string> mounts;  // point → archive

  // A path below a mount point moves into its archive: with "a.zip" at "mods/a", "mods/a/main.lua"
  // becomes "a.zip:/main.lua". The slash in the comparison keeps "mods/ab" out. Where points nest,
  // the outer one wins, as it sorts first.
  std::string real(const std::string& path) const {
    for (const auto& [point, archive] : mounts)
      if (path.starts_with(point + "/")) return archive + ":" + path.substr(point.size());
    return path;
  }
  Result<std::string> read(const std::string& path) override {
    auto at = files.find(real(path));
    return at == files.end() ? Result<std::string>(fail("no file")) : at->second;
  }
  std::optional<host::FileInfo> info(const std::string& path) override {
    if (auto at = files.find(real(path)); at != files.end()) return host::FileInfo{host::FileInfo::Type::File, int64_t(at->second.size())};
    // Folders are not stored: one exists just as long as something lies in it, so `createFolder`
    // alone does not make it appear here.
    if (list(path).empty()) return {};
    return host::FileInfo{host::FileInfo::Type::Folder};
  }
  std::vector<std::string> list(const std::string& folder) override {
    std::set<std::string> names;
    // The slash comes before the call of `real`, so that a mount point itself leads into its
    // archive too.
    std::string prefix = real(folder.ends_with('/') ? folder : folder + "/");
    // The map is sorted, so everything below one folder is a single run of keys.
    for (auto at = files.lower_bound(prefix); at != files.end() && at->first.starts_with(prefix); ++at) {
      std::string name = at->first.substr(prefix.size(), at->first.find('/', prefix.size()) - prefix.size());
      // Listing "mods" meets both "mods/a.zip" and "mods/a.zip:/main.lua"; the cut at the colon
      // makes each "a.zip", and the set holds it once.
      names.insert(name.substr(0, name.find(':')));
    }
    return {names.begin(), names.end()};
  }
  Result<> write(const std::string& path, std::string_view bytes) override {
    files[path] = bytes;
    return Result<>();
  }
  bool remove(const std::string& path) override { return files.erase(path) > 0; }
  bool createFolder(const std::string&) override { return true; }
  // The archive needs an entry under its own plain name; entries below "a.zip:/" are not enough.
  bool mount(const std::string& archive, const std::string& point, bool) override {
    if (!files.contains(archive)) return false;
    mounts[point] = archive;
    return true;
  }
  bool unmount(const std::string&) override { return false; }
  std::string saveFolder() override { return "/nowhere"; }
  std::string sourceFolder() override { return {}; }
  std::string sourceBase() override { return {}; }
  std::string executable() override { return {}; }
  bool packaged() override { return false; }
};

struct ModsTest : testing::Test {
  tests::Bench bench;
  MemoryFiles files;
  NativeMods natives;
  Ref<Table> options = table();
  std::string playthrough = "run1";
  Ref<Table> data = table({
      {"moves",
       table({{"TACKLE", table({{"power", 35}, {"type", "NORMAL"}, {"tags", list({"contact"})}, {"anim", table({{"speed", 1}})}})}})},
      {"type_chart", table({{"types", table({{"FIRE", table({{"name", "FIRE"}})}})},
                            {"matchups", list({table({{"attacker", "WATER"}, {"defender", "FIRE"}, {"multiplier", 20}}),
                                               table({{"attacker", "FIRE"}, {"defender", "FIRE"}, {"multiplier", 5}})})}})},
      {"constants", table({{"growthRates", table({{"FAST", table({{"numerator", 4}})}})}})},
  });
  std::unique_ptr<ModLinks> links;
  Ref<Loader> loader;

  // The two functions read the fixture's fields when they are called, so a test can still change
  // `options` or `playthrough` after loading.
  ModLinks defaults() {
    return {.files = &files, .natives = &natives, .options = [this] { return options; }, .playthrough = [this] { return playthrough; }};
  }
  void add(const std::string& id, const std::string& script, const std::string& manifest = R"({"api": 3, "version": "1.0"})") {
    files.files["mods/" + id + "/manifest.json"] = manifest;
    files.files["mods/" + id + "/main.lua"] = "return function(mod)\n" + script + "\nend";
  }
  void load(const LoadMode& mode = {}) { load(defaults(), mode); }
  // Makes a new loader over the same services and data. `errors`, `loaded` and `call` speak of the
  // latest one and need a load before them.
  void load(ModLinks given, const LoadMode& mode = {}) {
    loader = make<Loader>(bench.services(), std::move(given));
    loader->load(data, mode);
  }
  std::vector<std::string> errors() const { return texts(loader->status->get("errors"), "message"); }
  std::vector<std::string> loaded() const { return texts(loader->status->get("loaded"), "id"); }
  static std::vector<std::string> texts(const Value& rows, std::string_view key) {
    std::vector<std::string> all;
    for (const auto& [i, row] : *rows.table()) all.push_back(toText(row[key]));
    return all;
  }
  // The built-in function ignores its arguments and returns `builtIn`, so a different result comes
  // from a handler on the hook.
  Results hook(events::Hook hook, std::initializer_list<Value> arguments, Results builtIn) {
    return bench.runtime.call(
        hook, [&](Args) { return builtIn; }, Args(arguments.begin(), arguments.size()));
  }
  Value call(const std::string& mod, const char* name) { return loader->exports->get(std::string_view(mod))[name].function()->call({})[0]; }
};

}  // namespace mods
