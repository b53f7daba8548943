/*
 * Holds the fixed table of editions and, for each GameVersion, the active edition and the
 * cartridge revisions handed in. Editions are found by a linear search for their id, and an
 * edition's place in the table is also its index into revisions_. A digest leads back to an
 * edition only through those revisions, so nothing matches before setRevisions has run.
 */
#include "core/game_version.hpp"

#include <algorithm>

namespace core {

static constexpr std::string_view NEVRIN_FIXES[] = {"luckyNumberBoxes", "surfOntoNpc", "reflectOverflow", "sideWallArms"};

// The first row is the edition active at the start and the fallback of set. A further row needs a
// longer revisions_ too, as the array's size is written out in the header.
static constexpr Edition EDITIONS[] = {
    {"tobrin", "Tobrin", "Kivvet Tobrin", 1, "gen1"},
    {"semmet", "Semmet", "Kivvet Semmet", 1, "gen1"},
    {"vessik", "Vessik", "Kivvet Vessik", 1, "gen1"},
    {"ostrel", "Ostrel", "Kivvet Ostrel", 2, "pellan"},
    {"lirrow", "Lirrow", "Kivvet Lirrow", 2, "pellan"},
    {"nevrin", "Nevrin", "Kivvet Nevrin", 2, "nevrin", {}, 0, {}, false, NEVRIN_FIXES},
    {"brakken", "Brakken", "Kivvet Brakken", 3, "game3", "kestmar", 4, "#e64110", true},
    {"sollow", "Sollow", "Kivvet Sollow", 3, "game3", "kestmar", 5, "#26a24e", true},
    {"garrith", "Garrith", "Kivvet Garrith", 3, "game3", "dunmere", 2, "#b92e32", true},
    {"velmar", "Velmar", "Kivvet Velmar", 3, "game3", "dunmere", 1, "#355ec4", true},
    {"torvane", "Torvane", "Kivvet Torvane", 3, "game3", "dunmere", 3, "#1f9e6e", true},
};

bool Edition::fixed(std::string_view fault) const { return std::find(fixes.begin(), fixes.end(), fault) != fixes.end(); }

std::span<const Edition> GameVersion::editions() { return EDITIONS; }

const Edition* GameVersion::find(std::string_view id) {
  auto at = std::find_if(std::begin(EDITIONS), std::end(EDITIONS), [&](const Edition& e) { return e.id == id; });
  return at == std::end(EDITIONS) ? nullptr : at;
}

const Edition& GameVersion::set(std::string_view id) {
  const Edition* edition = find(id);
  active_ = edition ? edition : &EDITIONS[0];
  return *active_;
}

// Replaces the edition's earlier list, which ends references handed out to its entries; an unknown
// id is ignored.
void GameVersion::setRevisions(std::string_view id, std::vector<Revision> revisions) {
  if (const Edition* edition = find(id)) revisions_[edition - EDITIONS] = std::move(revisions);
}

const std::vector<Revision>& GameVersion::revisions(std::string_view id) const {
  // Static, so that the reference returned for an unknown id stays valid.
  static const std::vector<Revision> none;
  const Edition* edition = find(id);
  return edition ? revisions_[edition - EDITIONS] : none;
}

const Revision* GameVersion::revision(std::string_view id, std::string_view sha1) const {
  // An exact comparison: a digest with upper-case letters does not match a lower-case one.
  for (const Revision& revision : revisions(id))
    if (revision.sha1 == sha1) return &revision;
  return nullptr;
}

const Edition* GameVersion::forSha1(std::string_view sha1) const {
  // Should two editions list the same digest, the earlier row wins.
  for (const Edition& edition : EDITIONS)
    if (acceptsSha1(edition.id, sha1)) return &edition;
  return nullptr;
}

}  // namespace core
