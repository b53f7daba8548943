/*
 * Stands in for the real file system with a sorted map from full path to content. Folders exist in
 * two ways: as a name in the set of made folders, or because some file's path lies below them.
 * Looking up, listing, removing and moving folders all rest on the map's order, which puts the
 * paths below one folder next to each other. Writes and moves are counted, so that a test can
 * choose which one fails.
 */
#pragma once

#include <map>
#include <set>

#include "host/files.hpp"

namespace import {

// The file tree in plain memory; `failAt` and `failMoveAt` let one write or move fail.
struct MemoryFiles : host::Files {
  std::map<std::string, std::string> files;
  std::set<std::string> folders;  // those that were made
  // The counters rise before they are compared, so the first write is number 1 and -1 never
  // matches. With failAt = 2 the second write that finds its folder fails.
  int writes = 0, failAt = -1, moves = 0, failMoveAt = -1;
  std::vector<std::map<std::string, std::string>>* moments = nullptr;  // gets a copy of all files before each move

  Result<std::string> read(const std::string& path) override {
    auto at = files.find(path);
    if (at == files.end()) return fail("no file");
    return at->second;
  }
  std::optional<host::FileInfo> info(const std::string& path) override {
    if (auto at = files.find(path); at != files.end()) return host::FileInfo{host::FileInfo::Type::File, int64_t(at->second.size()), 0};
    // If any file lies below the folder, the first path not less than "path/" is one of them, so
    // one look is enough.
    auto below = files.lower_bound(path + "/");
    if (folders.contains(path) || (below != files.end() && below->first.starts_with(path + "/")))
      return host::FileInfo{host::FileInfo::Type::Folder};
    return {};
  }
  std::vector<std::string> list(const std::string& folder) override {
    std::vector<std::string> names;
    for (auto at = files.lower_bound(folder + "/"); at != files.end() && at->first.starts_with(folder + "/"); ++at) {
      std::string name = at->first.substr(folder.size() + 1);
      name = name.substr(0, name.find('/'));
      // Files of one subfolder follow each other, so comparing with the last name is enough to
      // list it once. Made folders without files do not appear.
      if (names.empty() || names.back() != name) names.push_back(name);
    }
    return names;
  }
  Result<> write(const std::string& path, std::string_view bytes) override {
    // A path without a slash needs no folder.
    if (size_t end = path.rfind('/'); end != path.npos && !info(path.substr(0, end))) return fail("no such folder");
    if (++writes == failAt) return fail("disk full");
    files[path] = bytes;
    return {};
  }
  bool remove(const std::string& path) override {
    // A folder goes only when no file is below it, and the made folders inside it go too.
    if (files.erase(path)) return true;
    return list(path).empty() &&
           std::erase_if(folders, [&](const std::string& folder) { return (folder + "/").starts_with(path + "/"); }) > 0;
  }
  bool createFolder(const std::string& path) override {
    // For "a/b/c" this adds "a" and "a/b"; the whole path follows.
    for (size_t end = path.find('/'); end != path.npos; end = path.find('/', end + 1)) folders.insert(path.substr(0, end));
    folders.insert(path);
    return true;
  }
  bool move(const std::string& from, const std::string& to) override {
    // The copy is taken before the checks, so a refused move leaves one too.
    if (moments) moments->push_back(files);
    if (!info(from) || info(to) || ++moves == failMoveAt) return false;
    // The slash keeps "a/bc" out of a move of "a/b".
    auto renamed = [&](const std::string& path) { return path == from || path.starts_with(from + "/"); };
    for (auto at = files.lower_bound(from); at != files.end() && at->first.starts_with(from);) {
      // The iterator steps on before its entry is erased, which would make it invalid.
      auto file = at++;
      if (renamed(file->first)) {
        files[to + file->first.substr(from.size())] = std::move(file->second);
        files.erase(file);
      }
    }
    // Goes through a copy, since the loop changes the set itself.
    for (const std::string& folder : std::set<std::string>(folders))
      if (renamed(folder)) {
        folders.insert(to + folder.substr(from.size()));
        folders.erase(folder);
      }
    return true;
  }
  bool mount(const std::string&, const std::string&, bool) override { return true; }
  bool unmount(const std::string&) override { return true; }
  std::string saveFolder() override { return "/save"; }
  std::string sourceFolder() override { return {}; }
  std::string sourceBase() override { return {}; }
  std::string executable() override { return {}; }
  bool packaged() override { return false; }
};

}  // namespace import
