// The mods that are installed: every folder and every archive below mods/, with what its manifest says. Needs no game.
#pragma once

#include <string>
#include <vector>

#include "base/result.hpp"
#include "base/table.hpp"

namespace core {
struct Edition;
}
namespace host {
class Files;
}

namespace mods {

struct InstalledMod {
  std::string id;
  std::string folder;             // where its files lie in the program's tree
  std::string archive;            // the archive they come from, where it is one
  Ref<Table> manifest = table();  // empty when it cannot be read
  std::string problem;            // why no game can run it
  std::string targetProblem;      // why it runs only when forced: its targets name no known game
  bool shipped = false;           // came with the program: may be native code
};

std::vector<InstalledMod> findMods(host::Files& files);

// A file of a mod, whole. Links are refused: they could lead to any file of the player.
Result<std::string> readOf(host::Files& files, const InstalledMod& mod, std::string_view innerPath, size_t most);

// Why this edition does not run it; empty: it does. `forced`: the player insists although the mod was not made for it.
std::string refusal(const InstalledMod& mod, const core::Edition& edition, bool forced);

// A path below a mod's own folder in its normal form; empty: it would leave the folder, or names nothing.
std::string innerPath(std::string_view path);

}  // namespace mods
