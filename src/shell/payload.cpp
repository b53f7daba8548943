/*
 * Checks, installs and starts updates that lie in a folder beside the installed program.
 * `verifyFeed` judges an offered update, and `install` unpacks it into a folder named after its
 * version and then writes `ready.json`. At a later start `begin` checks everything again, leaves
 * the mark `trying` and returns the program to run. The new program must call `markWorking`; if
 * the mark is still there at the next start, that version is noted as failed and removed.
 */
#include "shell/payload.hpp"

#include <array>
#include <charconv>
#include <filesystem>
#include <optional>

#include "base/digests.hpp"
#include "base/json.hpp"
#include "base/logger.hpp"
#include "core/version.hpp"
#include "host/archive.hpp"
#include "host/files.hpp"
#include "host/folder_lock.hpp"
#include "shell/signature.hpp"

namespace shell {

using host::NativeFiles;

// --- versions

static std::optional<std::array<int, 3>> parseVersion(std::string_view version) {
  std::array<int, 3> numbers{};
  const char *at = version.data(), *end = at + version.size();
  for (size_t i = 0; i < numbers.size(); ++i) {
    if (i && (at == end || *at++ != '.')) return {};
    const auto [next, error] = std::from_chars(at, end, numbers[i]);
    if (error != std::errc() || numbers[i] < 0) return {};
    at = next;
  }
  return at == end ? std::optional(numbers) : std::nullopt;
}

// Numbers are compared from left to right, so 1.10.0 is newer than 1.9.9. An unreadable `version`
// is never newer, but a readable one beats an unreadable `than`. That lets a missing note, read as
// empty text, stand in nobody's way.
bool isNewerVersion(std::string_view version, std::string_view than) {
  const auto one = parseVersion(version), other = parseVersion(than);
  return one && (!other || *one > *other);
}

// --- files in the folder

static std::string readyFile(const Payload::Place& place) { return place.folder + "/ready.json"; }
static std::string tryingFile(const Payload::Place& place) { return place.folder + "/trying"; }
static std::string failedFile(const Payload::Place& place) { return place.folder + "/failed"; }  // the newest one that failed to start

static std::string readText(const std::string& path) { return NativeFiles::read(path).value_or(""); }

static Value readNote(const Payload::Place& place) { return Json::decode(readText(readyFile(place))).value_or(Value()); }

// --- the feed

static Result<Payload> parse(const Payload::Place& place, std::string_view text) {
  const auto feed = Json::decode(text, 8);
  if (!feed) return fail("the feed cannot be read");
  const Value row = (*feed)["payloads"][std::string_view(place.platform)], minShell = (*feed)["minShell"];
  // `minShell` is the oldest shell that can run the update: 3 is refused by shell 2 and accepted
  // by shell 3. A feed without this number is refused.
  if (!((*feed)["payloadHost"] == core::Version::payloadHost) || !minShell.isNumber() || minShell.number() > core::Version::shell)
    return fail("the update is for another kind of package");
  Payload payload{.version = std::string((*feed)["version"].text()),
                  .url = std::string(row["url"].text()),
                  .sha512 = std::string(row["sha512"].text()),
                  .program = std::string(row["program"].text())};
  const double size = row["size"].number();
  // The range is checked while the size is still a `double`, because converting one that does not
  // fit into `size_t` is undefined.
  if (size < 1 || size > double(Payload::MAX_SIZE)) return fail("the update has no size that is allowed");
  payload.size = size_t(size);
  if (const Table* files = row["files"].table())
    for (const auto& [path, digest] : *files) payload.files.emplace(path.text(), digest.text());
  // The program must be among the listed files, so that its digest is checked like theirs.
  return payload.files.contains(payload.program) ? Result<Payload>(std::move(payload)) : fail("the update has no program");
}

// The signature is checked before the text is parsed, so no field of an unsigned feed is used.
Result<Payload> Payload::verifyFeed(const Place& place, std::string_view text, std::string_view signature) {
  if (!signedBy(place.key, text, signature)) return fail("the feed is not signed by us");
  auto payload = parse(place, text);
  if (!payload) return payload;
  // The note holds the signed feed as text inside its own JSON, hence the second decoding.
  const std::string last(Json::decode(readNote(place)["signed"].text()).value_or(Value())["version"].text());
  // The update must beat the running, the ready and the last failed version. With 1.2.0, 1.3.0 and
  // 1.4.0, version 1.4.0 is refused and 1.4.1 accepted.
  for (const std::string& known : {place.version, last, readText(failedFile(place))})
    if (!isNewerVersion(payload->version, known)) return fail("there is nothing newer");
  // The added slash keeps a folder such as `feed-old` from passing as `feed`.
  if (!place.feed.starts_with("https://") || !payload->url.starts_with(place.feed + "/") || payload->url.find("/..") != std::string::npos)
    return fail("the update lies in another place");
  return payload;
}

// --- unpacking

static Result<> unpack(const Payload& payload, const std::string& folder, std::string_view archive) {
  // Size and digest are compared before the archive is opened.
  if (archive.size() != payload.size || sha512(archive) != payload.sha512) return fail("the update is not what was signed");
  const auto files = host::unzip(archive, Payload::MAX_SIZE * 4);
  if (!files) return fail(files.error());
  if (files->size() != payload.files.size()) return fail("the update holds other files than were signed");
  // The digests are checked in a pass of their own, so that nothing is written if one file
  // differs.
  for (const host::ArchivedFile& file : *files) {
    const auto known = payload.files.find(file.path);
    if (known == payload.files.end() || known->second != sha512(file.bytes)) return fail("the update holds other files than were signed");
  }
  for (const host::ArchivedFile& file : *files) {
    const std::string path = folder + "/" + file.path;
    NativeFiles::createFolder(path.substr(0, path.rfind('/')));
    if (auto written = NativeFiles::write(path, file.bytes); !written) return written;
    // The contents must be on disk before `writeNote` announces them.
    if (auto settled = NativeFiles::syncToDisk(path); !settled) return settled;
  }
  return host::allowToRun(folder + "/" + payload.program);
}

// Replaces the note atomically, so that the previous update stays valid until then.
static Result<> writeNote(const Payload::Place& place, const Value& note) {
  const auto text = Json::encode(note);
  if (!text) return fail(text.error());
  const std::string part = readyFile(place) + ".part";
  auto done = NativeFiles::write(part, *text);
  // Without this the renamed note could be empty after a power cut.
  if (done) done = NativeFiles::syncToDisk(part);
  std::error_code error;
  if (done) std::filesystem::rename(part, readyFile(place), error);
  if (done && !error) return {};
  NativeFiles::remove(part);
  return done ? fail(error.message()) : done;
}

Result<> Payload::install(const Place& place, std::string_view archive, std::string_view text, std::string_view signature) const {
  // Another window may have installed it already.
  if (const auto still = verifyFeed(place, text, signature); !still) return fail(still.error());
  const std::string folder = place.folder + "/" + version;
  // Clears what an interrupted attempt left. The check above demands a version newer than the
  // ready one, so that one's folder is not touched, provided this payload came from the same feed
  // text.
  NativeFiles::removeTree(folder);
  auto done = unpack(*this, folder, archive);
  if (done) done = writeNote(place, table({{"signed", text}, {"signature", signature}}));
  if (!done) NativeFiles::removeTree(folder);
  return done;
}

// --- starting an update

static bool isIntact(const Payload& payload, const std::string& folder) {
  for (const auto& [path, digest] : payload.files) {
    const auto bytes = NativeFiles::read(folder + "/" + path);
    if (!bytes || sha512(*bytes) != digest) return false;
  }
  return true;
}

// Another window may run out of it.
static bool inUse(const std::string& folder) { return !host::FolderLock(folder, 0); }
// A folder in use is left alone; a later `begin` can clear it.
static void clear(const std::string& folder) {
  if (!inUse(folder)) NativeFiles::removeTree(folder);
}

static void discard(const Payload::Place& place, const std::string& version, std::string_view why) {
  Logger::warn("the update %s is taken away: %s", version, why);
  // The note goes first, so that an interruption cannot leave it pointing to a half-removed
  // folder.
  NativeFiles::remove(readyFile(place));
  // An empty version would name the whole update folder.
  if (!version.empty()) clear(place.folder + "/" + version);
  NativeFiles::remove(tryingFile(place));
}

// An empty result means that there is no update to start. The stored text is checked again from
// the signature on, because the files may have changed since `install`.
std::string Payload::begin(const Place& place) {
  const Value note = readNote(place);
  if (note.isNone()) return "";
  const std::string_view text = note["signed"].text();
  if (!signedBy(place.key, text, note["signature"].text())) {
    discard(place, "", "nobody signed for it");
    return "";
  }
  const auto payload = parse(place, text);
  if (!payload || !parseVersion(payload->version)) {
    discard(place, "", "it is for another program");
    return "";
  }
  const std::string folder = place.folder + "/" + payload->version;
  std::error_code none;
  // A missing file sets the error code and counts as not equal, so the checks below deal with it.
  if (std::filesystem::equivalent(folder + "/" + payload->program, place.program, none)) return "";  // it is already running
  if (!isNewerVersion(payload->version, place.version)) {
    discard(place, payload->version, "the installed program is as new");
    return "";
  }
  // While the folder is in use, another window may still be starting, so the mark does not yet
  // prove a failure. The failed version is written down before its note is removed, so that
  // `verifyFeed` does not offer it again.
  if (readText(tryingFile(place)) == payload->version && !inUse(folder)) {
    (void)NativeFiles::write(failedFile(place), payload->version);
    discard(place, payload->version, "it did not come up");
    return "";
  }
  if (!isIntact(*payload, folder)) {
    discard(place, payload->version, "it was changed");
    return "";
  }
  // Only names that read as versions are cleared, which spares `ready.json`, `trying` and
  // `failed`.
  for (const std::string& name : NativeFiles::list(place.folder))  // those before it
    if (name != payload->version && parseVersion(name)) clear(place.folder + "/" + name);
  // Without this mark a failed start would go unnoticed and be repeated, so the update is not
  // started.
  if (!NativeFiles::write(tryingFile(place), payload->version)) return "";
  return folder + "/" + payload->program;
}

void Payload::markWorking(const Place& place) { NativeFiles::remove(tryingFile(place)); }

}  // namespace shell
