/*
 * Lists the mods below mods/ and decides whether a given edition runs one. findMods settles where
 * a mod's files lie, mounting an archive first, then readManifest fills the record or gives a
 * reason that lands in `problem`. A faulty mod stays in the list with that reason, so being listed
 * does not mean that it can run. Mismatched targets are kept apart from `problem`, because refusal
 * lets the player's force override them and nothing else.
 */
#include "mods/installed.hpp"

#include <algorithm>
#include <cctype>

#include "base/budget.hpp"
#include "base/json.hpp"
#include "core/game_version.hpp"
#include "core/version.hpp"
#include "host/files.hpp"

namespace mods {

// Ids under which the program keeps its own tables among those of the mods in a save.
static bool isTaken(std::string_view id) {
  static constexpr std::string_view OWN[] = {"brakken_game3", "fameChecker", "cartImport"};
  return std::find(std::begin(OWN), std::end(OWN), id) != std::end(OWN) || id.ends_with("_daycare");
}

// The cast matters: std::isalnum is undefined for negative values, which a plain char may hold for
// bytes from 128 on.
static bool isId(std::string_view id) {
  return !id.empty() && id.size() <= budget::NAME &&
         std::all_of(id.begin(), id.end(), [](char c) { return std::isalnum(uint8_t(c)) || c == '_' || c == '-'; });
}

// Refuses instead of repairing: "a/../b", "a//b" and "/a" all give an empty result. Only one
// trailing slash is dropped, so "a/" gives "a".
std::string innerPath(std::string_view path) {
  std::string clean;
  while (!path.empty()) {
    size_t end = std::min(path.find('/'), path.size());
    std::string_view part = path.substr(0, end);
    path.remove_prefix(std::min(end + 1, path.size()));
    bool plain = std::none_of(part.begin(), part.end(), [](char c) { return uint8_t(c) < 32 || c == '\\' || c == ':'; });
    if (part.empty() || part == "." || part == ".." || !plain) return {};
    clean += (clean.empty() ? "" : "/") + std::string(part);
  }
  return clean;
}

Result<std::string> readOf(host::Files& files, const InstalledMod& mod, std::string_view innerPath, size_t most) {
  // Looks at each step of the path, for "a/b.lua" first at "a" and then at "a/b.lua", so that a
  // link in a folder on the way is refused too. At the last step `end` is npos, and substr gives
  // the whole path.
  for (size_t end = 0; end != innerPath.npos;) {
    end = innerPath.find('/', end + 1);
    auto info = files.info(mod.folder + "/" + std::string(innerPath.substr(0, end)));
    if (!info) return fail("is not there");
    if (info->link) return fail("is a link");
    if (info->size > int64_t(most)) return fail("is too large");
  }
  return files.read(mod.folder + "/" + std::string(innerPath));
}

// `targets` must hold a table, which both callers check first. An edition of generation 3 matches
// "gen3" as well as its own id.
static bool isTarget(const Value& targets, const core::Edition& edition) {
  const std::string generation = "gen" + std::to_string(edition.generation);
  for (const auto& [i, target] : *targets.table())
    if (target == generation || target == edition.id) return true;
  return false;
}

// Returns the first reason against the mod, or an empty text. `mod.id` comes in as the folder or
// archive name and stays so unless the manifest gives an id.
static std::string readManifest(host::Files& files, InstalledMod& mod) {
  if (!files.info(mod.folder + "/manifest.json")) return "has no manifest.json";
  auto text = readOf(files, mod, "manifest.json", budget::MOD_MANIFEST);
  if (!text) return "manifest.json " + text.error();
  auto manifest = Json::decode(*text);
  if (!manifest) return "manifest.json cannot be read: " + manifest.error();
  if (!manifest->isTable()) return "manifest.json holds no record";
  mod.manifest = table();
  for (const auto& [key, value] : *manifest->table())
    mod.manifest->set(key, value.isText() ? Value(budget::cut(value.text(), key == "name" ? budget::NAME : budget::MESSAGE)) : value);
  if (Value id = mod.manifest->get("id"); !id.isNone()) mod.id = toText(id);
  if (!isId(mod.id)) return "its id may hold letters, digits, '_' and '-' only";
  if (isTaken(mod.id)) return "its id is a name that the program keeps for itself";

  Value api = mod.manifest->get("api");
  std::string asked = toText(api);
  if (api.isNone()) return "manifest.json does not say for which 'api' it was made";
  // Only the part before the first dot counts: "2.5" is compared as "2".
  if (asked.substr(0, asked.find('.')) != std::to_string(core::Version::modApi))
    return "was made for mod interface " + asked + ", this program offers " + std::to_string(core::Version::modApi);

  const Value targets = mod.manifest->get("targets");
  if (!targets.isNone() && !targets.isTable())
    mod.targetProblem = "manifest.json: its 'targets' must be a list, [\"" + toText(targets) + "\"]";
  // One known target among unknown ones is enough. An empty list sets no problem here, yet refusal
  // finds no match in it, so such a mod runs only when forced.
  if (targets.isTable() && targets.table()->length() > 0 &&
      !std::ranges::any_of(core::GameVersion::editions(), [&](const auto& edition) { return isTarget(targets, edition); }))
    mod.targetProblem = "was made for no game: '" + toText(targets[1]) + "' is none";
  if (const std::string main(mod.manifest->get("main").text("main.lua")); !mod.shipped && !files.info(mod.folder + "/" + main))
    return "has no file '" + main + "'";
  return {};
}

// Archives from the web often hold everything in one folder: then that one is the mod's.
static void stepInside(host::Files& files, InstalledMod& mod) {
  // A manifest at the top wins; the step inside is taken only when a single item lies there.
  if (files.info(mod.folder + "/manifest.json")) return;
  auto items = files.list(mod.folder);
  if (items.size() == 1 && files.info(mod.folder + "/" + items[0] + "/manifest.json")) mod.folder += "/" + items[0];
}

std::vector<InstalledMod> findMods(host::Files& files) {
  std::vector<InstalledMod> found;
  auto items = files.list("mods");
  for (const std::string& item : items) {
    InstalledMod mod;
    bool archive = item.ends_with(".zip");
    mod.id = archive ? item.substr(0, item.size() - 4) : item;
    mod.folder = (archive ? "mod_archives/" : "mods/") + mod.id;
    auto info = files.info("mods/" + item);
    // Equal sides mean a mismatch: a folder named like an archive, or a plain file that is none,
    // is passed over.
    if (!info || (info->type == host::FileInfo::Type::Folder) == archive) continue;
    if (archive && std::find(items.begin(), items.end(), mod.id) != items.end()) continue;  // the archive was unpacked beside itself
    if (archive) {
      mod.archive = "mods/" + item;
      if (!files.mount(mod.archive, mod.folder)) mod.problem = "the archive cannot be read";
      stepInside(files, mod);
    } else {
      mod.shipped = !host::NativeFiles::info(files.saveFolder() + "/" + mod.folder);
    }
    if (mod.problem.empty()) mod.problem = readManifest(files, mod);
    // Has to follow readManifest, which may change the id. The earlier mod stays as it is, and the
    // later one gets the problem.
    for (const InstalledMod& other : found)
      if (other.id == mod.id && mod.problem.empty()) mod.problem = "is installed twice: also as " + other.folder;
    found.push_back(std::move(mod));
  }
  return found;
}

std::string refusal(const InstalledMod& mod, const core::Edition& edition, bool forced) {
  if (!mod.problem.empty()) return mod.problem;
  const Value targets = mod.manifest->get("targets");
  // A mod without targets counts as made for generation 1; targets that are not a list match no
  // edition.
  const bool made = targets.isTable() ? isTarget(targets, edition) : targets.isNone() && edition.generation == 1;
  if (made || forced) return {};
  if (!mod.targetProblem.empty()) return mod.targetProblem;
  return "was not made for " + std::string(edition.displayName);
}

}  // namespace mods
