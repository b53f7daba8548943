// Import manifests: all that the program cannot know about a cartridge. One JSON file per edition; a player's own in the
// save folder stands in for the shipped one.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/table.hpp"
#include "core/game_version.hpp"
#include "host/files.hpp"

namespace import {

struct Manifest {
  struct Revision {
    std::string sha1, label;
    size_t size = 0;
    std::map<std::string, size_t, std::less<>> places;  // name → offset in the image
  };
  std::string path, edition, digest;
  std::vector<Revision> revisions;
  Value root;  // lists, chars, tables, constants, codes …

  static Result<Manifest> parse(std::string path, std::string_view edition, std::string_view text);
  const Revision* revision(std::string_view sha1) const;
};

class Manifests {
 public:
  // Reads each once and hands the digests to the edition table.
  Manifests(host::Files& files, core::GameVersion& versions);

  const Manifest* find(std::string_view edition) const;
  // A constant that only manifests hold: from the active edition's, else from the first of the others that has it.
  Value code(std::string_view name) const;
  // Rows of one kind of constant, of the editions of a group in order; earlier ones win.
  Ref<Table> constants(const std::vector<std::string>& editions, std::string_view kind) const;

 private:
  core::GameVersion& versions_;
  std::vector<Manifest> manifests_;
};

}  // namespace import
