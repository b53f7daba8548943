/*
 * Loads the JSON manifests of the editions and answers questions from them. The constructor asks
 * each known edition for its path, lets parse check the text and turn it into a Manifest, and
 * hands the digests to GameVersion, so that forSha1 can lead from a digest to an edition. A
 * missing manifest is skipped silently and a faulty one with a warning, so the others still load.
 * The lookups read the list built there and change nothing.
 */
#include "import/manifest.hpp"

#include "base/budget.hpp"
#include "base/digests.hpp"
#include "base/json.hpp"
#include "base/logger.hpp"

namespace import {

// Upper-case digits are refused because digests are compared as plain text later on.
static bool isSha1(std::string_view text) {
  return text.size() == 40 && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

Result<Manifest> Manifest::parse(std::string path, std::string_view edition, std::string_view text) {
  if (text.size() > budget::IMPORT_MANIFEST) return fail("larger than 16 MiB");
  auto root = Json::decode(text);
  if (!root) return fail(root.error());
  if (!((*root)["format"] == 1)) return fail("unknown format");
  if (!((*root)["edition"] == edition)) return fail("made for another edition");
  // The digest covers the raw text, so a changed blank alone gives another one.
  Manifest manifest{std::move(path), std::string(edition), sha1(text), {}, *root};
  const Table* revisions = (*root)["revisions"].table();
  for (size_t i = 1; revisions && i <= revisions->length(); ++i) {
    const Value& row = revisions->get(double(i));
    Revision revision{std::string(row["sha1"].text()), std::string(row["label"].text()), size_t(std::max(0, row["size"].whole())), {}};
    if (!isSha1(revision.sha1)) return fail("revision " + std::to_string(i) + " has no digest of 40 lower-case digits");
    // Places that are negative or no number are left out, so a row that names one is refused later
    // by the readers.
    if (const Table* places = row["at"].table())
      for (const auto& [name, place] : *places)
        if (place.whole(-1) >= 0) revision.places[toText(name)] = size_t(place.whole());
    manifest.revisions.push_back(std::move(revision));
  }
  return manifest;
}

const Manifest::Revision* Manifest::revision(std::string_view sha1) const {
  for (const Revision& revision : revisions)
    if (revision.sha1 == sha1) return &revision;
  return nullptr;
}

Manifests::Manifests(host::Files& files, core::GameVersion& versions) : versions_(versions) {
  // All editions are emptied before the first file is read: a digest left from an earlier reading
  // would count as taken below.
  for (const core::Edition& edition : core::GameVersion::editions()) versions.setRevisions(edition.id, {});
  for (const core::Edition& edition : core::GameVersion::editions()) {
    std::string path = edition.manifest();
    auto info = files.info(path);
    if (!info) continue;
    if (info->size > int64_t(budget::IMPORT_MANIFEST)) {
      Logger::warn("%s ignored: larger than 16 MiB", path);
      continue;
    }
    auto text = files.read(path);
    auto manifest = text ? Manifest::parse(path, edition.id, *text) : fail(text.error());
    if (!manifest) {
      Logger::warn("%s ignored: %s", path, manifest.error());
      continue;
    }
    std::vector<core::Revision> accepted;
    // Editions hand over their digests one by one, so of two that claim the same digest the
    // earlier in the list keeps it. The later manifest stays, without that revision.
    std::erase_if(manifest->revisions, [&](const Manifest::Revision& revision) {
      const core::Edition* taken = versions.forSha1(revision.sha1);
      if (taken) Logger::warn("%s: digest %s belongs to %s already", path, revision.sha1, taken->id);
      return taken != nullptr;
    });
    for (const auto& revision : manifest->revisions) accepted.push_back({revision.sha1, revision.label});
    versions.setRevisions(edition.id, std::move(accepted));
    manifests_.push_back(std::move(*manifest));
  }
}

const Manifest* Manifests::find(std::string_view edition) const {
  for (const Manifest& manifest : manifests_)
    if (manifest.edition == edition) return &manifest;
  return nullptr;
}

Value Manifests::code(std::string_view name) const {
  if (const Manifest* active = find(versions_.get()))
    if (Value value = active->root["codes"][name]; !value.isNone()) return value;
  for (const Manifest& manifest : manifests_)
    if (Value value = manifest.root["codes"][name]; !value.isNone()) return value;
  return {};
}

Ref<Table> Manifests::constants(const std::vector<std::string>& editions, std::string_view kind) const {
  auto rows = table();
  for (const std::string& edition : editions) {
    const Manifest* manifest = find(edition);
    Value given = manifest ? manifest->root["constants"][kind] : Value();
    // An edition without a manifest or without this kind adds nothing; the result may be an empty
    // table.
    if (!given.isTable()) continue;
    for (const auto& [name, number] : *given.table()) rows->insert(name, number);
  }
  return rows;
}

}  // namespace import
