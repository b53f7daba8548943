// `GameVersion`: the table of the eleven editions and the active one. Everything that differs by edition is read from it. Which cartridge
// images an edition accepts stands in its import manifest; the importer hands the digests in.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/rooms.hpp"

namespace core {

struct Edition {
  std::string_view id, label, displayName;
  int generation;
  std::string_view engine;          // "gen1", "pellan", "nevrin", "game3"
  std::string_view layout = {};     // generation 3: "kestmar", "dunmere"
  int gameCode = 0;                 // generation 3: 1…5; 0 = none
  std::string_view cartShell = {};  // "#rrggbb"
  bool beta = false;
  std::span<const std::string_view> fixes = {};  // faults that its own cartridge corrected

  std::string_view launcherName() const { return label; }
  std::string_view cartShape() const { return generation == 3 ? "gba" : "gb"; }
  std::string cachePrefix() const { return std::string(id) + "/"; }
  std::string saveSuffix() const { return id == "tobrin" ? "" : "_" + std::string(id); }
  std::string manifest() const { return "tools/rom_manifest" + saveSuffix() + ".json"; }
  bool fixed(std::string_view fault) const;
};

struct Revision {
  std::string sha1;   // 40 lower-case hexadecimal digits
  std::string label;  // may be empty
};

class GameVersion {
 public:
  static std::span<const Edition> editions();       // in the launcher's order
  static const Edition* find(std::string_view id);  // null for an id that is not in the table

  const Edition& set(std::string_view id);  // an unknown id selects "tobrin"
  const Edition& active() const { return *active_; }
  std::string_view get() const { return active_->id; }

  void setRevisions(std::string_view id, std::vector<Revision> revisions);
  const std::vector<Revision>& revisions(std::string_view id) const;
  const Revision* revision(std::string_view id, std::string_view sha1) const;
  bool acceptsSha1(std::string_view id, std::string_view sha1) const { return revision(id, sha1) != nullptr; }
  const Edition* forSha1(std::string_view sha1) const;

 private:
  const Edition* active_ = &editions()[0];
  std::array<std::vector<Revision>, 11> revisions_;
};

}  // namespace core
