/*
 * Changes several files as one unit, using a journal that holds the old and new text of each.
 * commit() settles an earlier journal, checks the new one, compares the files with their old texts
 * and writes the journal; end() then does the work. It judges all files before it changes one, and
 * completes the journal, or undoes it if a file holds a foreign change. recover() takes the same
 * path for a journal left by an interruption. The journal is cleared last, so a run that stopped
 * halfway can be repeated. Both entry points hold the folder lock.
 */
#include "box/transaction.hpp"

#include <algorithm>
#include <set>

#include "base/format.hpp"
#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "core/game_version.hpp"
#include "host/folder_lock.hpp"
#include "save/save_meta.hpp"

namespace box {

// `.bak` receives the new text along with the file, `.box-bak` keeps the text from before the
// transaction, and `.tmp` is the copy that a game stages while saving.
static constexpr std::string_view OPTIONS_FILE = "options.tdat", BAK = ".bak", TMP = ".tmp", BOX_BAK = ".box-bak";

// --- files

auto Transaction::read(const std::string& name) -> Text {
  // None covers both a missing and an unreadable file. Where the difference matters, callers ask
  // getInfo as well.
  auto text = fs_.read(name);
  return text ? Text(std::move(*text)) : std::nullopt;
}

// Whether the file has exactly this text; none: it does not exist. Comparing sizes first avoids most reads.
bool Transaction::hasText(const std::string& name, const Value& text) {
  if (!text.isText()) return text.isNone() && !read(name);
  const auto info = fs_.getInfo(name);
  return info && size_t(info->size) == text.text().size() && text == read(name).value_or("");
}

Result<> Transaction::write(const std::string& name, std::string_view text) {
  if (const size_t folder = name.rfind('/'); folder != name.npos && !fs_.createDirectory(name.substr(0, folder)))
    return fail("Could not create the save directory.");
  if (auto done = fs_.write(name, text); !done) return fail(done.error().empty() ? "Could not write the save." : done.error());
  return read(name) == text ? Result<>() : fail("The save could not be verified after writing.");
}

Result<> Transaction::removed(const std::string& name, const char* refusal) {
  if (fs_.getInfo(name)) fs_.remove(name);
  return fs_.getInfo(name) ? fail(refusal) : Result<>();
}

Result<> Transaction::restore(const std::string& name, const Value& text) {
  return text.isText() ? write(name, text.text()) : removed(name, "Could not undo the unfinished Box transfer.");
}

// --- checking a journal

static bool between(std::string_view& text, std::string_view start, std::string_view end) {
  // The length test keeps `start` and `end` from sharing characters. `text` is shortened only on
  // success.
  if (text.size() < start.size() + end.size() || !text.starts_with(start) || !text.ends_with(end)) return false;
  text = text.substr(start.size(), text.size() - start.size() - end.size());
  return true;
}

static bool isSave(std::string_view path) {
  static constexpr size_t LONGEST_SCOPE = 69;
  if (!between(path, "saves/", ".tdat")) return false;
  const size_t slash = path.find('/');
  std::string_view scope = path.substr(0, slash), slot = slash == path.npos ? "" : path.substr(slash + 1);
  if (!between(slot, "slot", "") || !isDigits(slot)) return false;
  if (core::GameVersion::find(scope)) return true;
  if (scope.size() > LONGEST_SCOPE || !between(scope, "cart_", "") || scope.empty()) return false;
  auto letter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'); };
  // Paths also come from a journal on disk. With a letter or digit first and no slash, this part
  // cannot be `..` or lead into another folder.
  return letter(scope[0]) && std::ranges::all_of(scope, [&](char c) { return letter(c) || c == '.' || c == '_' || c == '-'; });
}

bool Transaction::assetValid(std::string_view path, std::string_view body) {
  static constexpr std::string_view SIGNATURE = "\x89PNG\r\n\x1a\n", SIZE("\0\0\x04\x70\0\0\x01\xB0", 8);  // 1136 × 432
  // A PNG has its width and height in bytes 16 to 23, after the 8-byte signature and the length
  // and type of the first chunk; hence the minimum of 24 bytes. The maximum is 2 MiB.
  return between(path, "box/showcase/", ".png") && isDigits(path) && body.size() >= 24 && body.size() <= 2097152 &&
         body.starts_with(SIGNATURE) && body.substr(16, 8) == SIZE;
}

Result<> Transaction::checkJob(int format, const JournalJob& job) const {
  const bool known = job.path == STORE || isSave(job.path) || (format == SYNC && (job.asset || job.path == OPTIONS_FILE));
  // The middle test demands exactly one of two things: the file is to be deleted, or it has a new
  // text.
  if (!known || job.deleted == job.after.isText() || (!job.before.isNone() && !job.before.isText()))
    return fail("Invalid Box transfer target.");
  if (job.asset) return assetValid(job.path, job.after.text()) ? Result<>() : fail("Invalid Box wallpaper.");
  if (job.deleted) return {};
  const auto record = job.made ? job.made : SaveSerializer::decode(job.after.text());
  if (!record) return fail("Invalid transfer save data.");
  if (job.path == STORE && links_.validateStore && !links_.validateStore(*record)) return fail("Invalid Box data.");
  return {};
}

Result<> Transaction::check(Journal& journal) const {
  static constexpr size_t MOST[] = {0, 2, 512, 512};
  auto& [format, jobs] = journal;
  if (format < TRANSFER || format > IDENTITY || jobs.empty() || jobs.size() > MOST[format]) return fail("Invalid Box transfer journal.");
  std::set<std::string_view> named;
  for (JournalJob& job : jobs) {
    // Both flags count in a sync only, and deletion only for saves. If a dropped `deleted` leaves
    // a job without a new text, checkJob refuses it.
    job.asset = format == SYNC && job.asset;
    job.deleted = format == SYNC && job.deleted && !job.asset && isSave(job.path);
    if (!named.insert(job.path).second) return fail("Invalid Box transfer target.");
    if (auto sound = checkJob(format, job); !sound) return sound;
  }
  if (!named.contains(STORE) && format != IDENTITY) return fail("The transfer does not include Box storage.");
  return {};
}

static Value rowOf(const JournalJob& job) {
  return table({{"path", job.path},
                {"before", job.before},
                {"after", job.after},
                {"deleted", job.deleted ? Value(true) : Value()},
                {"kind", job.asset ? Value("asset") : Value()}});
}

// Rows count from 1. A malformed row is not skipped: it becomes a job with what could be read,
// such as an empty path, so that check() refuses the whole journal instead of running part of it.
static std::vector<JournalJob> jobsOf(const Value& record) {
  std::vector<JournalJob> jobs;
  const Table* rows = record["jobs"].table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    const Value row = rows->get(double(i));
    jobs.push_back({std::string(row["path"].text()), row["before"], row["after"], row["deleted"].is(true), row["kind"] == "asset"});
  }
  return jobs;
}

// After a power cut a file may hold only the beginning of its text, followed by zeros.
static bool isTruncated(std::string_view now, std::string_view text) {
  // "abc" followed by zeros fits "abcdef", and so does the complete text. An empty file, or one of
  // zeros only, fits every text, because npos + 1 is 0.
  return text.starts_with(now.substr(0, now.find_last_not_of('\0') + 1));
}

// Asked when check() has refused a journal: does some file show that its jobs were already
// started? It reads the raw rows, since check() alters the flags of the jobs. A file that exists
// but cannot be read counts as started, because its state is unknown.
bool Transaction::partlyApplied(const Value& record) {
  const Table* rows = record["jobs"].table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    const Value row = rows->get(double(i));
    if (!row["path"].isText()) continue;
    const std::string path(row["path"].text());
    const Text now = read(path);
    if (!now && fs_.getInfo(path)) return true;
    if (now ? row["before"] == *now : row["before"].isNone()) continue;
    if ((row["deleted"].is(true) && !now) || (row["after"].isText() && now && isTruncated(*now, row["after"].text()))) return true;
  }
  return false;
}

// --- finishing a transaction

static Value markOf(std::string_view save) {
  const auto record = SaveSerializer::decode(save);
  return record ? (*record)->get("meta")[save::TRANSFER] : Value();
}

// The text that a game would load: if it was interrupted while saving, the newest text is only in the staged copy.
auto Transaction::current(const JournalJob& job) -> Result<Text> {
  auto there = [&](const std::string& name) -> Result<Text> {
    Text text = read(name);
    return text || !fs_.getInfo(name) ? Result<Text>(std::move(text)) : fail("A transfer save could not be read.");
  };
  auto now = there(job.path);
  if (!now || !isSave(job.path) || (*now && SaveSerializer::decode(**now))) return now;
  auto staged = there(job.path + std::string(TMP));
  // A staged copy that exists but cannot be read is an error, since it might hold the newest text.
  // One that is missing or does not decode is passed over in favour of what the save itself gave.
  return !staged || (*staged && SaveSerializer::decode(**staged)) ? staged : now;
}

// The answer decides what may be overwritten: `Expected` files may be, `Taken` ones are left
// alone, and a single `Foreign` one turns the whole transaction into an undo.
auto Transaction::compareFile(int format, const JournalJob& job, const Text& now) const -> FileState {
  if (now ? job.before == *now || job.after == *now : job.before.isNone() || job.deleted) return FileState::Expected;
  if (!now)
    return job.path == STORE ? FileState::Expected : FileState::Foreign;  // no other program writes the store, so it can be restored
  if (job.after.isNone()) return FileState::Foreign;
  // A transfer takes any text that does not decode for an interrupted write; the other formats
  // require the beginning of the new text.
  if (format == TRANSFER ? !SaveSerializer::decode(*now) : isTruncated(*now, job.after.text()))
    return FileState::Expected;  // an interrupted write
  // The game has saved since. `Taken`: it had loaded the transferred save, so the transfer is already part of it.
  const Value mark = job.path == STORE ? Value() : markOf(job.after.text());
  // With mark 4 in the old text and 5 in the new one, a file with 5 is `Taken` and one with 4 is
  // `Foreign`. If old and new had the same mark, it would not show which of them the game had
  // loaded.
  return !mark.isNone() && markOf(*now) == mark && !(markOf(job.before.text()) == mark) ? FileState::Taken : FileState::Foreign;
}

static constexpr const char* BUSY = "Another window is moving creatures. Try again in a moment.";

auto Transaction::recover() -> Result<Recovery> {
  const host::FolderLock alone(fs_.hostPath(""));
  return alone ? processJournal() : fail(BUSY);
}

// Also logged, since not every caller shows it to the player.
static Transaction::Recovery kept(std::string notice) {
  Logger::warn("%s", notice);
  return {.notice = std::move(notice)};
}

auto Transaction::processJournal() -> Result<Recovery> {
  const Text text = read(PATH);
  if (!text) return fs_.getInfo(PATH) ? fail("The pending Box transfer could not be read.") : Result<Recovery>(Recovery());
  const auto record = SaveSerializer::decode(*text);
  if (!record) {
    // commit() starts on the files only after it has read the journal back complete, so one that
    // does not decode is treated as not started.
    auto place = setAside(*text);
    if (!place) return fail(place.error());
    return kept("An unfinished Box transfer record was unreadable and was set aside at " + *place + ".");
  }
  Journal journal{(*record)->get("format").whole(), jobsOf(*record)};
  if (const auto sound = check(journal); !sound) {
    // Setting the record aside now would strand half-changed files. The error leaves the journal
    // in place, and later runs stop here too until it can be settled.
    if (partlyApplied(*record)) return fail(sound.error());
    auto place = setAside(*text);
    if (!place) return fail(place.error());
    return kept(sound.error() + " The unfinished Box transfer record was set aside at " + *place + ".");
  }
  return end(journal, *text);
}

auto Transaction::end(const Journal& journal, const std::string& text) -> Result<Recovery> {
  std::vector<FileState> found;
  for (const JournalJob& job : journal.jobs) {
    if ((job.after.isText() && hasText(job.path, job.after)) || (job.before.isText() && hasText(job.path, job.before))) {
      found.push_back(FileState::Expected);
      continue;
    }
    const auto now = current(job);
    if (!now) return fail(now.error());
    found.push_back(compareFile(journal.format, job, *now));
  }
  // The files belong together: keeping one job and dropping another could leave a creature in two
  // files or in none.
  return std::ranges::find(found, FileState::Foreign) == found.end() ? complete(journal, found) : undo(journal, found, text);
}

Result<> Transaction::apply(const JournalJob& job) {
  if (!hasText(job.path, job.after)) {
    // The old text is stored beside the file before the file is touched. A repeated run that finds
    // the new text in place skips this.
    if (job.before.isText())
      if (auto kept = write(job.path + std::string(BOX_BAK), job.before.text()); !kept) return kept;
    if (auto done = job.deleted ? removed(job.path, "Could not remove the synced save.") : write(job.path, job.after.text()); !done)
      return done;
  }
  const std::string backup = job.path + std::string(BAK), staged = job.path + std::string(TMP);
  if (job.deleted) {
    // For a missing save, current() turns to the staged copy, so a leftover could bring the
    // deleted save back.
    for (const std::string& copy : {backup, staged})
      if (auto done = removed(copy, "Could not remove a deleted save's recovery file."); !done) return done;
    return {};
  }
  // Afterwards file and backup agree, and neither shows the state before the transaction. undo()
  // recognises a backup written here by this text.
  if (!hasText(backup, job.after))
    if (auto done = write(backup, job.after.text()); !done) return done;
  return removed(staged, "Could not clear a stale save recovery file.");
}

void Transaction::notifyLinks(const Journal& journal, bool written) {
  const bool options = std::ranges::any_of(journal.jobs, [](const JournalJob& job) { return job.path == OPTIONS_FILE; });
  if (options && links_.forgetOptions) links_.forgetOptions();
  if (written && journal.format != SYNC && links_.savesWritten) links_.savesWritten();
}

auto Transaction::complete(const Journal& journal, const std::vector<FileState>& found) -> Result<Recovery> {
  // `Taken` files are skipped: writing the journal's text again would throw away what the game has
  // saved since.
  for (size_t i = 0; i < found.size(); ++i)
    if (found[i] == FileState::Expected)
      if (auto done = apply(journal.jobs[i]); !done) return fail(done.error());
  // Until this step succeeds, an interruption only leads to another run, in which apply() skips
  // what is already in place.
  if (auto done = removed(PATH, "The completed Box transfer journal could not be cleared."); !done) return fail(done.error());
  // Store and backup are equal now: both were just verified, or this journal does not contain them.
  const std::string store = STORE, old = store + std::string(BOX_BAK);
  const bool ours = std::ranges::any_of(journal.jobs, [](const JournalJob& job) { return job.path == STORE; });
  auto equal = [&] { return read(store) == read(store + std::string(BAK)) && fs_.getInfo(store); };
  if (fs_.getInfo(old) && (ours || equal())) fs_.remove(old);
  notifyLinks(journal, true);
  return Recovery{.applied = true};
}

// --- undoing a transaction

// If the old text in the journal is damaged, it must not replace a readable file.
bool Transaction::couldBeRead(const JournalJob& job) const {
  if (job.asset || !job.before.isText()) return true;
  const auto record = SaveSerializer::decode(job.before.text());
  return record && (job.path != STORE || !links_.validateStore || links_.validateStore(*record));
}

auto Transaction::undo(const Journal& journal, const std::vector<FileState>& found, const std::string& text) -> Result<Recovery> {
  // All old texts that will be needed are checked before the first is restored, so a damaged one
  // stops the undo with no file changed.
  for (size_t i = 0; i < found.size(); ++i)
    if (found[i] == FileState::Expected && !hasText(journal.jobs[i].path, journal.jobs[i].before) && !couldBeRead(journal.jobs[i]))
      return fail("Invalid transfer save data.");
  bool written = false;
  for (size_t i = 0; i < found.size(); ++i) {
    const JournalJob& job = journal.jobs[i];
    if (found[i] != FileState::Expected) continue;
    if (!hasText(job.path, job.before)) {
      if (auto done = restore(job.path, job.before); !done) return fail(done.error());
      written = true;
    }
    // The backup is turned back only if it holds this transaction's text. Any other content was
    // not written by apply() and stays.
    if (const std::string backup = job.path + std::string(BAK); job.after.isText() && hasText(backup, job.after))
      if (auto done = restore(backup, job.before); !done) return fail(done.error());
  }
  if (written) notifyLinks(journal, true);
  auto place = setAside(text);
  if (!place) return fail(place.error());
  return kept("A save changed while a Box transfer was pending. The transfer was undone and its record kept at " + *place + ".");
}

Result<std::string> Transaction::setAside(const std::string& text) {
  static constexpr int MOST = 1000;
  const std::string start = "box/conflicts/pending-" + std::to_string(clock_.wall()) + "-";
  for (int n = 1; n <= MOST; ++n) {
    const std::string place = start + std::to_string(n) + ".tdat";
    if (fs_.getInfo(place)) continue;
    // The copy is written before the journal is removed, so whichever step fails, the record still
    // exists in one place.
    if (auto done = write(place, text); !done) return fail(done.error());
    if (auto done = removed(PATH, "The unfinished Box transfer record could not be set aside."); !done) return fail(done.error());
    return place;
  }
  return fail("Too many unfinished Box transfer records are waiting in box/conflicts.");
}

// --- starting a transaction

Result<> Transaction::commit(Journal journal) {
  const host::FolderLock alone(fs_.hostPath(""));
  if (!alone) return fail(BUSY);
  // Has to come before the files are compared below, since settling an old journal can change
  // them. recover() is not used because the lock is already held here.
  if (auto settled = processJournal(); !settled) return fail(settled.error());
  if (auto sound = check(journal); !sound) return sound;
  auto rows = list();
  for (const JournalJob& job : journal.jobs) {
    // hasText takes an unreadable file for a missing one, so a job that creates a file asks
    // getInfo too.
    if (!hasText(job.path, job.before) || (job.before.isNone() && fs_.getInfo(job.path)))
      return fail("That save changed. Reload before transferring.");
    rows->append(rowOf(job));
  }
  const auto text = SaveSerializer::encode(table({{"format", journal.format}, {"jobs", rows}}));
  if (!text) return fail(text.error());
  // A reported failure does not matter if the journal can be read back with the right text.
  // Otherwise its remains are removed, and none of the jobs has touched a file yet.
  if (auto done = write(PATH, *text); !done && read(PATH) != *text) {
    fs_.remove(PATH);
    return done;
  }
  const auto ended = end(journal, *text);
  // An error from end() leaves the journal on disk, and the next recover() or commit() takes it up
  // again.
  if (!ended) return fail("Box transfer is pending: " + ended.error());
  // Reached without an error if a file changed between the comparison above and end(), so that
  // undo() took the jobs back.
  if (!ended->applied) return fail(ended->notice.empty() ? "The Box transfer was not applied." : ended->notice);
  return {};
}

}  // namespace box
