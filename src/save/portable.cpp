/*
 * Turns facts about the host into an ordered list of candidate folders, then tries them until one
 * holds the marker and takes a write. `gameFolders` works on the paths alone; only `find` touches
 * the disk. It notes in `tried` each folder it looked at, so a caller can see why one was passed
 * over.
 */
#include "save/portable.hpp"

#include "base/format.hpp"
#include "base/logger.hpp"
#include "host/files.hpp"
#include "host/system.hpp"

namespace save {

ProgramPlace ProgramPlace::of(host::Files& files, host::System& system) {
  return {system.os(),
          files.sourceFolder(),
          files.sourceBase(),
          files.executable(),
          files.packaged(),
          system.env("APPIMAGE").value_or(""),
          system.env("FLATPAK_ID").has_value()};
}

static std::string parent(const std::string& path) {
  // "/a/b.exe" gives "/a". A path with no slash, one that ends in a slash, and one directly under
  // the root, such as "/b", give an empty text, which the callers take as no folder.
  size_t slash = path.rfind('/');
  return slash == std::string::npos || slash + 1 == path.size() ? "" : path.substr(0, slash);
}

// A packaged program mounts its contents elsewhere: the player put the marker beside the package.
static std::string packageFolder(const ProgramPlace& place) {
  // "/Games/Foo.app/Contents/Resources" is cut to "/Games/Foo", whose parent "/Games" is the
  // folder that holds the bundle.
  for (const std::string& path : {place.source, place.sourceBase})
    if (size_t inside = path.rfind(".app/Contents/"); inside != std::string::npos)
      if (std::string folder = parent(path.substr(0, inside)); !folder.empty()) return folder;
  return parent(place.appImage);
}

std::vector<std::string> gameFolders(const ProgramPlace& place) {
  if (place.os != "Windows" && place.os != "OS X" && place.os != "Linux") return {};
  std::vector<std::string> folders;
  for (const std::string& folder : {packageFolder(place), place.sourceBase, place.source})
    if (!folder.empty()) folders.push_back(folder);
  if (place.os == "Windows" && place.packaged && place.source.empty() && place.sourceBase.empty()) {
    std::string path = place.executable;
    // `parent` looks for forward slashes only.
    std::replace(path.begin(), path.end(), '\\', '/');
    path = parent(path);
    // "C:/game.exe" has been cut to "C:", which on Windows means the current folder of that drive
    // and not its root.
    if (path.ends_with(':')) path += '/';
    if (!path.empty()) folders.push_back(path);
  }
  return folders;
}

Portable Portable::find(const ProgramPlace& place, core::PersistenceFs& paths, host::Clock& clock, Random& chance) {
  Portable portable;
  if (place.flatpak) return portable;
  for (const std::string& folder : gameFolders(place)) {
    Try attempt{.path = folder, .marker = paths.getInfo(folder + "/portable.txt").has_value(), .reason = "no portable.txt"};
    if (attempt.marker) {
      // The clock and a random number make it unlikely that the probe meets an existing file,
      // which would be overwritten and then removed.
      std::string probe = folder + "/" + *format(".write_probe_%d_%d.tmp", clock.wall() % 100000000, chance.draw(0, 999999));
      attempt.writable = paths.write(probe, "ok").has_value();
      paths.remove(probe);
      attempt.reason = attempt.writable ? "" : "folder not writable";
      if (!attempt.writable) Logger::warn("portable rejected %s: %s", folder, attempt.reason);
    }
    // Folders without the marker are noted too, still with the first reason; their `writable`
    // stays false, so the search goes on.
    portable.tried.push_back(attempt);
    if (!attempt.writable) continue;
    portable.base = folder;
    break;
  }
  return portable;
}

}  // namespace save
