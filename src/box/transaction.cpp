#include "box/transaction.hpp"

#include <algorithm>

#include "base/save_serializer.hpp"
#include "core/game_version.hpp"
#include "save/save_meta.hpp"

namespace box {

static constexpr std::string_view OPTIONS = "options.tdat", BAK = ".bak", TMP = ".tmp", BOX_BAK = ".box-bak";

// --- files

auto Transaction::read(const std::string& name) -> Text {
  auto text = fs_.read(name);
  return text ? Text(std::move(*text)) : std::nullopt;
}

Result<> Transaction::write(const std::string& name, const std::string& text) {
  if (const size_t folder = name.rfind('/'); folder != name.npos && !fs_.createDirectory(name.substr(0, folder)))
    return fail("Could not create the save directory.");
  if (auto done = fs_.write(name, text); !done) return fail(done.error().empty() ? "Could not write the save." : done.error());
  return read(name) == text ? Result<>() : fail("The save could not be verified after writing.");
}

Result<> Transaction::removed(const std::string& name, const char* refusal) {
  if (fs_.getInfo(name)) fs_.remove(name);
  return fs_.getInfo(name) ? fail(refusal) : Result<>();
}

Result<> Transaction::restore(const std::string& name, const Text& text) {
  return text ? write(name, *text) : removed(name, "Could not undo the unfinished Box transfer.");
}

// --- what a journal may say

static bool digits(std::string_view text) {
  return !text.empty() && std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

static bool between(std::string_view& text, std::string_view start, std::string_view end) {
  if (text.size() < start.size() + end.size() || !text.starts_with(start) || !text.ends_with(end)) return false;
  text = text.substr(start.size(), text.size() - start.size() - end.size());
  return true;
}

static bool isSave(std::string_view path) {
  static constexpr size_t LONGEST_SCOPE = 69;
  if (!between(path, "saves/", ".tdat")) return false;
  const size_t slash = path.find('/');
  std::string_view scope = path.substr(0, slash), slot = slash == path.npos ? "" : path.substr(slash + 1);
  if (!between(slot, "slot", "") || !digits(slot)) return false;
  if (core::GameVersion::find(scope)) return true;
  if (scope.size() > LONGEST_SCOPE || !between(scope, "cart_", "") || scope.empty()) return false;
  auto letter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'); };
  return letter(scope[0]) && std::ranges::all_of(scope, [&](char c) { return letter(c) || c == '.' || c == '_' || c == '-'; });
}

bool Transaction::assetValid(std::string_view path, std::string_view body) {
  static constexpr std::string_view SIGNATURE = "\x89PNG\r\n\x1a\n", SIZE("\0\0\x04\x70\0\0\x01\xB0", 8);  // 1136 × 432
  return between(path, "box/showcase/", ".png") && digits(path) && body.size() >= 24 && body.size() <= 2097152 &&
         body.starts_with(SIGNATURE) && body.substr(16, 8) == SIZE;
}

Result<> Transaction::checkJob(int format, const JournalJob& job) const {
  const bool known = job.path == STORE || isSave(job.path) || (format == SYNC && (job.asset || job.path == OPTIONS));
  if (!known || job.deleted == job.after.has_value()) return fail("Invalid Box transfer target.");
  if (job.asset) return assetValid(job.path, *job.after) ? Result<>() : fail("Invalid Box wallpaper.");
  if (job.deleted) return {};
  const auto record = SaveSerializer::decode(*job.after);
  if (!record) return fail("Invalid transfer save data.");
  if (job.path == STORE && links_.validateStore && !links_.validateStore(*record)) return fail("Invalid Box data.");
  return {};
}

static std::optional<std::string> textOf(const Value& value) {
  return value.isText() ? std::optional(std::string(value.text())) : std::nullopt;
}

auto Transaction::validated(const Value& record) const -> Result<Journal> {
  static constexpr size_t MOST[] = {0, 2, 512, 512};
  Journal journal{.format = record["format"].whole()};
  const Table* rows = record["jobs"].table();
  if (journal.format < TRANSFER || journal.format > IDENTITY || !rows || !rows->length() || rows->length() > MOST[journal.format])
    return fail("Invalid Box transfer journal.");
  for (size_t i = 1; i <= rows->length(); ++i) {
    const Value row = rows->get(double(i));
    JournalJob job{.path = std::string(row["path"].text()), .before = textOf(row["before"]), .after = textOf(row["after"])};
    job.asset = journal.format == SYNC && row["kind"] == "asset";
    job.deleted = journal.format == SYNC && row["deleted"].is(true) && !job.asset && isSave(job.path);
    const bool named = std::ranges::any_of(journal.jobs, [&](const JournalJob& other) { return other.path == job.path; });
    if (named || (!row["before"].isNone() && !job.before)) return fail("Invalid Box transfer target.");
    if (auto sound = checkJob(journal.format, job); !sound) return fail(sound.error());
    journal.jobs.push_back(std::move(job));
  }
  const bool store = std::ranges::any_of(journal.jobs, [](const JournalJob& job) { return job.path == STORE; });
  if (!store && journal.format != IDENTITY) return fail("The transfer does not include Box storage.");
  return journal;
}

// A power cut leaves the beginning of a text, and zeros where the rest should be.
static bool begins(std::string_view now, std::string_view text) { return text.starts_with(now.substr(0, now.find_last_not_of('\0') + 1)); }

bool Transaction::partlyApplied(const Value& record) {
  const Table* rows = record["jobs"].table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    const Value row = rows->get(double(i));
    if (!row["path"].isText()) continue;
    const std::string path(row["path"].text());
    const Text now = read(path);
    if (!now && fs_.getInfo(path)) return true;
    if (now == textOf(row["before"])) continue;
    if ((row["deleted"].is(true) && !now) || (row["after"].isText() && now && begins(*now, row["after"].text()))) return true;
  }
  return false;
}

// --- bringing it to an end

static Value markOf(const std::optional<std::string>& save) {
  const auto record = save ? SaveSerializer::decode(*save) : fail("");
  return record ? (*record)->get("meta")[save::TRANSFER] : Value();
}

// What a game would go on from: one that was cut off while it saved has left its newest text in the staged copy alone.
auto Transaction::current(const JournalJob& job) -> Result<Text> {
  auto there = [&](const std::string& name) -> Result<Text> {
    Text text = read(name);
    return text || !fs_.getInfo(name) ? Result<Text>(std::move(text)) : fail("A transfer save could not be read.");
  };
  auto now = there(job.path);
  if (!now || *now == job.before || *now == job.after || !isSave(job.path) || (*now && SaveSerializer::decode(**now))) return now;
  auto staged = there(job.path + std::string(TMP));
  return !staged || (*staged && SaveSerializer::decode(**staged)) ? staged : now;
}

auto Transaction::look(int format, const JournalJob& job, const Text& now) const -> Found {
  if (now == job.before || now == job.after) return Found::Expected;
  if (!now) return job.path == STORE ? Found::Expected : Found::Foreign;  // nobody else writes the store: it comes back
  if (!job.after) return Found::Foreign;
  if (format == TRANSFER ? !SaveSerializer::decode(*now) : begins(*now, *job.after)) return Found::Expected;  // a write that was cut
  // Somebody played on with it. Did he have what the transfer brought, and no longer what it took?
  const Value mark = job.path == STORE ? Value() : markOf(job.after);
  return !mark.isNone() && markOf(now) == mark && !(markOf(job.before) == mark) ? Found::Taken : Found::Foreign;
}

auto Transaction::recover() -> Result<Recovery> {
  const Text text = read(PATH);
  if (!text) return fs_.getInfo(PATH) ? fail("The pending Box transfer could not be read.") : Result<Recovery>(Recovery());
  const auto record = SaveSerializer::decode(*text);
  if (!record) {
    auto place = setAside(*text);
    if (!place) return fail(place.error());
    return Recovery{.notice = "An unfinished Box transfer record was unreadable and was set aside at " + *place + "."};
  }
  const auto journal = validated(*record);
  if (!journal) {
    if (partlyApplied(*record)) return fail(journal.error());
    auto place = setAside(*text);
    if (!place) return fail(place.error());
    return Recovery{.notice = journal.error() + " The unfinished Box transfer record was set aside at " + *place + "."};
  }
  std::vector<Found> found;
  for (const JournalJob& job : journal->jobs) {
    const auto now = current(job);
    if (!now) return fail(now.error());
    found.push_back(look(journal->format, job, *now));
  }
  return std::ranges::find(found, Found::Foreign) == found.end() ? complete(*journal, found) : undo(*journal, found, *text);
}

Result<> Transaction::apply(const JournalJob& job) {
  if (read(job.path) != job.after) {
    if (job.before)
      if (auto kept = write(job.path + std::string(BOX_BAK), *job.before); !kept) return kept;
    if (auto done = job.after ? write(job.path, *job.after) : removed(job.path, "Could not remove the synced save."); !done) return done;
  }
  const std::string backup = job.path + std::string(BAK), staged = job.path + std::string(TMP);
  if (!job.after) {
    for (const std::string& copy : {backup, staged})
      if (auto done = removed(copy, "Could not remove a deleted save's recovery file."); !done) return done;
    return {};
  }
  if (read(backup) != job.after)
    if (auto done = write(backup, *job.after); !done) return done;
  return removed(staged, "Could not clear a stale save recovery file.");
}

void Transaction::tell(const Journal& journal, bool written) {
  const bool options = std::ranges::any_of(journal.jobs, [](const JournalJob& job) { return job.path == OPTIONS; });
  if (options && links_.forgetOptions) links_.forgetOptions();
  if (written && journal.format != SYNC && links_.savesWritten) links_.savesWritten();
}

auto Transaction::complete(const Journal& journal, const std::vector<Found>& found) -> Result<Recovery> {
  for (size_t i = 0; i < found.size(); ++i)
    if (found[i] == Found::Expected)
      if (auto done = apply(journal.jobs[i]); !done) return fail(done.error());
  if (auto done = removed(PATH, "The completed Box transfer journal could not be cleared."); !done) return fail(done.error());
  const std::string store = STORE, old = store + std::string(BOX_BAK);
  if (const Text now = read(store); now && now == read(store + std::string(BAK)) && fs_.getInfo(old)) fs_.remove(old);
  tell(journal, true);
  return Recovery{.applied = true};
}

// --- taking it back

auto Transaction::undo(const Journal& journal, const std::vector<Found>& found, const std::string& text) -> Result<Recovery> {
  bool written = false;
  for (size_t i = 0; i < found.size(); ++i) {
    const JournalJob& job = journal.jobs[i];
    if (found[i] != Found::Expected) continue;
    if (read(job.path) != job.before) {
      if (auto done = restore(job.path, job.before); !done) return fail(done.error());
      written = true;
    }
    if (const std::string backup = job.path + std::string(BAK); job.after && read(backup) == job.after)
      if (auto done = restore(backup, job.before); !done) return fail(done.error());
  }
  if (written) tell(journal, true);
  auto place = setAside(text);
  if (!place) return fail(place.error());
  return Recovery{.notice =
                      "A save changed while a Box transfer was pending. The transfer was undone and its record kept at " + *place + "."};
}

Result<std::string> Transaction::setAside(const std::string& text) {
  static constexpr int MOST = 1000;
  const std::string start = "box/conflicts/pending-" + std::to_string(clock_.wall()) + "-";
  for (int n = 1; n <= MOST; ++n) {
    const std::string place = start + std::to_string(n) + ".tdat";
    if (fs_.getInfo(place)) continue;
    if (auto done = write(place, text); !done) return fail(done.error());
    if (auto done = removed(PATH, "The unfinished Box transfer record could not be set aside."); !done) return fail(done.error());
    return place;
  }
  return fail("Too many unfinished Box transfer records are waiting in box/conflicts.");
}

// --- a new one

static Value rowOf(const JournalJob& job) {
  auto value = [](const std::optional<std::string>& text) { return text ? Value(*text) : Value(); };
  return table({{"path", job.path},
                {"before", value(job.before)},
                {"after", value(job.after)},
                {"deleted", job.deleted ? Value(true) : Value()},
                {"kind", job.asset ? Value("asset") : Value()}});
}

Result<> Transaction::commit(Format format, const std::vector<JournalJob>& jobs) {
  if (auto settled = recover(); !settled) return fail(settled.error());
  auto rows = list();
  for (const JournalJob& job : jobs) rows->append(rowOf(job));
  const Ref<Table> record = table({{"format", int(format)}, {"jobs", rows}});
  if (auto sound = validated(record); !sound) return fail(sound.error());
  for (const JournalJob& job : jobs)
    if (read(job.path) != job.before || (!job.before && fs_.getInfo(job.path)))
      return fail("That save changed. Reload before transferring.");
  const auto text = SaveSerializer::encode(record);
  if (!text) return fail(text.error());
  if (auto done = write(PATH, *text); !done && read(PATH) != *text) {
    fs_.remove(PATH);
    return done;
  }
  const auto ended = recover();
  if (!ended) return fail("Box transfer is pending: " + ended.error());
  if (!ended->applied) return fail(ended->notice.empty() ? "The Box transfer was not applied." : ended->notice);
  return {};
}

}  // namespace box
