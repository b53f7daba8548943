/*
 * Identifies a cartridge image by its SHA-1, makes every cache file once in memory as a trial,
 * makes them all again into ".new" trees and then swaps these in by renaming. The job advances in
 * small steps through two counters, first for checking, then for writing, and the importer does
 * the swap, setting the former parts aside as ".old". Only the marker makes a cache count, so the
 * order in which it moves is what allows an interrupted swap to be recognised and undone at the
 * next start.
 */
#include "import/importer.hpp"

#include <algorithm>
#include <array>

#include "base/budget.hpp"
#include "base/digests.hpp"
#include "base/logger.hpp"

namespace import {

static constexpr double FRAME_SHARE = 0.008;  // seconds of work in one update

Importer::Importer(host::Files& files, core::GameVersion& versions, host::Clock& clock)
    : files_(files), versions_(versions), clock_(clock), manifests_(files, versions), cache_(files) {
  for (const core::Edition& edition : core::GameVersion::editions()) undoInterruptedReplace(edition.id);
}

bool Importer::cacheReady(std::string_view edition) {
  if (!core::GameVersion::find(edition)) return false;
  auto marker = CacheMarker::read(files_, edition);
  const Manifest* manifest = manifests_.find(edition);
  // An edition without a manifest is content with any valid marker. With one, a changed digest
  // makes the cache stale until the next import.
  return marker && (!manifest || marker->manifest == manifest->digest);
}

std::optional<Importer::Info> Importer::cacheInfo(std::string_view edition) {
  auto marker = CacheMarker::read(files_, edition);
  if (!marker) return {};
  return Info{std::string(edition), marker->revision, marker->sha1};
}

std::unique_ptr<ImportJob> Importer::newImportJob(ImportJob::Done done) {
  return std::unique_ptr<ImportJob>(new ImportJob(*this, std::move(done)));
}

std::vector<Importer::Found> Importer::inbox() {
  std::vector<Found> found;
  for (const char* folder : {"roms", "assets/practice"}) {
    for (const std::string& name : files_.list(folder)) {
      Found row{std::string(folder) + "/" + name, name, {}, {}};
      auto info = files_.info(row.path);
      if (!info || info->type != host::FileInfo::Type::File) continue;
      // Only a file of the right size is worth a digest.
      for (const core::Edition& edition : core::GameVersion::editions()) {
        const Manifest* manifest = manifests_.find(edition.id);
        for (const auto& revision : manifest ? manifest->revisions : std::vector<Manifest::Revision>()) {
          if (int64_t(revision.size) != info->size) continue;
          Hashed& known = hashed_[row.path];
          // The digest is kept by path while size and time stay the same, so repeated calls do not
          // read the image again. An empty digest marks an entry that the lookup has just created.
          if (known.sha1.empty() || known.size != info->size || known.modified != info->modified)
            known = {info->size, info->modified, sha1(files_.read(row.path).value_or(""))};
          if (known.sha1 != revision.sha1) continue;
          row.edition = edition.id;
          row.revision = revision.label;
        }
      }
      found.push_back(std::move(row));
    }
  }
  return found;
}

static void removeTree(host::Files& files, const std::string& path) {
  const auto info = files.info(path);
  if (info && info->type == host::FileInfo::Type::Folder && !info->link)  // a link goes, what it points at stays
    for (const std::string& name : files.list(path)) removeTree(files, std::string(path).append("/").append(name));
  files.remove(path);
}

static constexpr const char *NEW = ".new", *OLD = ".old";

// The marker comes last, and goes first: without it nothing else counts.
static std::array<std::string, 3> partsOf(std::string_view edition) {
  const std::string folder(edition);
  return {folder + "/data/generated", folder + "/assets/generated", CacheMarker::path(edition)};
}

// After an interrupted swap the ".old" parts may be the only whole cache, so
// `undoInterruptedReplace` has to run before this; the constructor sees to that.
void Importer::deleteLeftovers(std::string_view edition) {
  for (const std::string& part : partsOf(edition))
    for (const char* kind : {NEW, OLD}) removeTree(files_, part + kind);
}

bool Importer::replace(std::string_view edition) {
  std::vector<std::pair<std::string, std::string>> moved;
  auto move = [&](const std::string& from, const std::string& to) {
    // A missing part is no failure: a first import has nothing to set aside.
    if (!files_.info(from)) return true;
    if (files_.move(from, to)) {
      moved.emplace_back(from, to);
      return true;
    }
    // Undone last move first, since a new part must leave its place before the old one can return
    // there.
    for (; !moved.empty(); moved.pop_back()) files_.move(moved.back().second, moved.back().first);
    return false;
  };
  const auto parts = partsOf(edition);
  // Backwards, the marker is the first to be set aside; forwards, the new marker is the last to
  // arrive. In between the edition has no marker and counts as having no cache.
  return std::all_of(parts.rbegin(), parts.rend(), [&](const std::string& part) { return move(part, part + OLD); }) &&
         std::ranges::all_of(parts, [&](const std::string& part) { return move(part + NEW, part); });
}

// Undoes a replacement during which the program ended.
void Importer::undoInterruptedReplace(std::string_view edition) {
  const std::string marker = CacheMarker::path(edition);
  // A marker in its place means that the swap was finished or never began. Without an old marker
  // there is nothing to return to.
  if (files_.info(marker) || !files_.info(marker + OLD)) return;
  // The marker returns last here too. If the program ends during this repair, the next start finds
  // the same signs and goes on with the parts that still have an ".old".
  for (const std::string& part : partsOf(edition)) {
    if (!files_.info(part + OLD)) continue;
    removeTree(files_, part);
    files_.move(part + OLD, part);
  }
}

void ImportJob::cancel() {
  // An idle job is left alone, so the destructor may call this after a finished import.
  if (!std::exchange(busy, false)) return;
  if (checked_ == files_.size()) importer_.deleteLeftovers(edition);  // a cache was begun already
  step.clear();
  // Swapping with an empty string releases the memory of the image, which `clear` need not do.
  std::string().swap(image_);
}

void ImportJob::fail(const std::string& what) {
  busy = false;
  step.clear();
  message = what;
  std::string().swap(image_);
  Logger::warn("import failed: %s", what);
  // Comes last, when the job is idle again, so the callback can start another import.
  if (done_) done_("", what);
}

bool ImportJob::start(const std::string& file) {
  if (busy) return false;
  busy = true;
  progress = 0;
  message.clear();
  edition.clear();
  step = host::fileName(file);

  // A path that is not found among the program's own files, or that starts with a slash, is taken
  // as a host path.
  bool inTree = safePath(file) && importer_.files_.info(file);
  auto info = inTree ? importer_.files_.info(file) : host::NativeFiles::info(file);
  Result<std::string> bytes = base::fail("");
  if (info && info->type == host::FileInfo::Type::File && info->size > 0 && info->size <= int64_t(budget::IMAGE))
    bytes = inTree ? importer_.files_.read(file) : host::NativeFiles::read(file);
  // The size is checked before reading, to keep a huge file out of memory, and again on what was
  // really read.
  if (!bytes || bytes->empty() || bytes->size() > budget::IMAGE) {
    fail("Could not read " + step + ".");
    // True means that the job took the file, not that it worked: the failure has already gone to
    // `Done`, before this returns.
    return true;
  }

  image_ = std::move(*bytes);
  sha1_ = sha1(image_);
  const core::Edition* found = importer_.versions_.forSha1(sha1_);
  manifest_ = found ? importer_.manifests_.find(found->id) : nullptr;
  revision_ = manifest_ ? manifest_->revision(sha1_) : nullptr;
  // Null both for an unknown digest and for an edition without a manifest.
  if (!revision_) {
    fail("This cartridge image is not supported. (SHA-1 " + sha1_ + ")");
    return true;
  }
  edition = found->id;
  auto files = filesOf(*manifest_);
  if (!files) {
    fail(files.error());
    return true;
  }
  files_ = std::move(*files);
  readers_.emplace(*manifest_, *revision_, image_);
  checked_ = written_ = 0;
  return true;
}

void ImportJob::update() {
  if (!busy) return;
  double end = importer_.clock_.now() + FRAME_SHARE;
  // At least one step runs in each update, however late it is. A step is never cut short, so one
  // large file can exceed the share.
  do {
    if (checked_ < files_.size())
      check();
    else
      write();
    // Checking counts for 30 percent and writing for 70: with 10 files checked and 5 written this
    // is (3 + 3.5) / 10 = 0.65.
    progress = files_.empty() ? 1 : (checked_ * 0.3 + written_ * 0.7) / double(files_.size());
  } while (busy && importer_.clock_.now() < end);
}

// Every row is read once, and the result thrown away, before anything on disk is touched.
void ImportJob::check() {
  step = files_[checked_].path;
  if (auto bytes = readers_->make(files_[checked_]); !bytes) return fail(bytes.error());
  if (++checked_ < files_.size()) return;
  // The second pass starts with fresh readers, and without remains of an earlier attempt that
  // could be swapped in with the new files.
  readers_.emplace(*manifest_, *revision_, image_);
  importer_.deleteLeftovers(edition);
}

void ImportJob::write() {
  if (written_ < files_.size()) {
    const CacheFile& file = files_[written_];
    step = file.path;
    std::string path = edition + "/" + file.path;
    // Turns "tobrin/data/generated/a" into "tobrin/data/generated.new/a", the name under which
    // `replace` looks for the tree.
    path.insert(path.find("/generated/") + std::string_view("/generated").size(), NEW);
    auto bytes = readers_->make(file);
    importer_.files_.createFolder(path.substr(0, path.rfind('/')));
    const Result<> done = bytes ? importer_.files_.write(path, *bytes) : base::fail(bytes.error());
    if (!done) {
      importer_.deleteLeftovers(edition);
      return fail("Could not write " + file.path + ".\n" + done.error());
    }
    ++written_;
    return;
  }
  const CacheMarker marker{revision_->label, sha1_, manifest_->digest};
  // Reached one step after the last file, so a new marker exists only beside complete trees. If it
  // cannot be written, the swap is not tried.
  const Result<> marked = marker.write(importer_.files_, edition, NEW);
  const bool whole = marked && importer_.replace(edition);
  // Needed either way: after success this removes the old cache, after a failure the new one.
  importer_.deleteLeftovers(edition);
  if (!whole) return fail("Could not write " + CacheMarker::path(edition) + "." + (marked ? "" : "\n" + marked.error()));
  busy = false;
  step.clear();
  std::string().swap(image_);
  Logger::info("imported %s (%s)", edition, revision_->label);
  // Those registered with `onImported` hear of the new cache before the job's own `Done` does.
  for (const auto& action : importer_.imported_) action(edition);
  if (done_) done_(edition, "");
}

}  // namespace import
