/*
 * Vets a mod archive and puts it into the mods folder. `checkMod` tests the paths, number and
 * listed sizes of the entries before anything is written, then mounts a temporary copy just long
 * enough to read the manifest. The id it returns is what `storeMod` builds its paths from, so
 * `storeMod` relies on `checkMod` having accepted the same bytes. `storeMod` writes beside the
 * target, compares what arrived and swaps by renaming, so the former archive can be put back if
 * the last move fails.
 */
#include "launcher/mod_archive.hpp"

#include "base/budget.hpp"
#include "base/json.hpp"
#include "host/files.hpp"
#include "save/cart_manifest.hpp"

namespace launcher {

static constexpr std::string_view MANIFEST = "manifest.json";

std::string manifestIn(const std::vector<ZipEntry>& entries) {
  std::string folder;
  bool one = true;
  for (const ZipEntry& entry : entries) {
    if (entry.name == MANIFEST) return entry.name;
    // Without a slash `find` gives npos, and npos + 1 wraps to 0: "readme.txt" has an empty top
    // and rules out a single folder, while "a/b.txt" gives "a/".
    std::string top = entry.name.substr(0, entry.name.find('/') + 1);
    one &= !top.empty() && (folder.empty() || folder == top);
    folder = top;
  }
  for (const ZipEntry& entry : entries)
    if (one && entry.name == folder + std::string(MANIFEST)) return entry.name;
  return {};
}

// Compares whole segments: "a/../b" is refused, "a..b" is not. Backslash and colon are refused
// anywhere, since Windows takes them for separators and drives.
static bool staysInside(std::string_view path) {
  if (path.starts_with('/') || path.find_first_of("\\:") != path.npos) return false;
  while (!path.empty()) {
    size_t end = std::min(path.find('/'), path.size());
    if (path.substr(0, end) == "..") return false;
    path.remove_prefix(std::min(end + 1, path.size()));
  }
  return true;
}

Result<ModArchive> checkMod(host::Files& files, std::string_view bytes) {
  auto entries = listZip(bytes);
  if (!entries) return fail(entries.error());
  uint64_t size = 0;
  for (const ZipEntry& entry : *entries) {
    if (!staysInside(entry.name)) return fail("this mod would write outside of its folder: " + entry.name);
    size += entry.size;
  }
  if (entries->size() > budget::MOD_FILES || size > budget::MOD_UNPACKED) return fail("this mod is too large");
  std::string manifest = manifestIn(*entries);
  if (manifest.empty()) return fail("there is no manifest.json in it");

  static const std::string PART = "incoming/mod.part", POINT = "incoming/mod";
  files.createFolder("incoming");
  auto text = Result<std::string>(fail("the archive cannot be read"));
  if (auto written = files.write(PART, bytes); !written) return fail(written.error());
  if (files.mount(PART, POINT)) {
    const auto info = files.info(POINT + "/" + manifest);
    text = info && info->size > int64_t(budget::MOD_MANIFEST) ? fail("its manifest.json is too large") : files.read(POINT + "/" + manifest);
    files.unmount(PART);
  }
  files.remove(PART);
  if (!text) return fail(text.error());
  auto record = Json::decode(*text);
  if (!record) return fail("manifest.json cannot be read: " + record.error());
  if (!save::CartManifest::isId((*record)["id"])) return fail("its id may hold letters, digits, '_' and '-' only");
  std::string id((*record)["id"].text());
  auto shown = [&](const char* field, std::string_view otherwise) {
    return std::string(budget::cut((*record)[field].text(otherwise), budget::NAME));
  };
  return ModArchive{id, shown("name", id), shown("version", "")};
}

Result<> storeMod(host::Files& files, const ModArchive& mod, std::string_view bytes) {
  const std::string folder = "mods/" + mod.id, path = folder + ".zip", part = path + ".part", old = path + ".old";
  if (files.info(folder)) return fail(mod.name + " is installed as a folder, which comes first: remove that one");
  files.createFolder("mods");
  auto written = files.write(part, bytes);
  if (written && files.read(part).value_or("") != bytes) written = fail("the mod did not arrive whole");
  if (written) {
    files.unmount(path);
    files.remove(old);
    // Fails when no earlier archive is there; `replaces` is then false and there is nothing to
    // move back.
    const bool replaces = files.move(path, old);
    if (!files.move(part, path)) written = fail("the mod could not be put into its place");
    if (!written && replaces) files.move(old, path);
    files.remove(old);
  }
  files.remove(part);
  return written;
}

}  // namespace launcher
