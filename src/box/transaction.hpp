// `Transaction`: several files change together or not at all. What they held and what they shall hold is first written into one journal.
// `recover` finishes a change that was interrupted, or undoes it where another program has written meanwhile. Call it before anything reads
// or removes a save: a waiting journal means that a creature is on its way. Of several windows one does this at a time.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "base/table.hpp"
#include "core/persistence_fs.hpp"
#include "host/clock.hpp"

namespace box {

struct JournalJob {
  std::string path;
  Value before, after;  // the whole file's text; none: the file does not exist
  bool deleted = false, asset = false;
  Ref<Table> made{};  // the record that `after` was encoded from, which saves decoding it for the check
};

class Transaction {
 public:
  static constexpr const char *PATH = "box/pending.tdat", *STORE = "box/storage.tdat";

  struct Links {  // each is optional
    std::function<Result<>(const Ref<Table>& store)> validateStore;
    std::function<void()> forgetOptions, savesWritten;
  };
  Transaction(core::PersistenceFs& fs, host::Clock& clock, Links links) : fs_(fs), clock_(clock), links_(std::move(links)) {}

  struct Recovery {
    bool applied = false;
    std::string notice;  // set if a journal was set aside
  };
  Result<Recovery> recover();
  Result<> commit(std::vector<JournalJob> jobs) { return commit({TRANSFER, std::move(jobs)}); }
  Result<> commitSync(std::vector<JournalJob> jobs) { return commit({SYNC, std::move(jobs)}); }
  Result<> commitIdentity(std::vector<JournalJob> jobs) { return commit({IDENTITY, std::move(jobs)}); }

  static bool assetValid(std::string_view path, std::string_view body);

 private:
  enum Format { TRANSFER = 1, SYNC = 2, IDENTITY = 3 };
  using Text = std::optional<std::string>;
  struct Journal {
    int format = 0;
    std::vector<JournalJob> jobs;
  };
  enum class FileState { Expected, Taken, Foreign };

  Result<> commit(Journal journal);
  Result<Recovery> processJournal();
  Result<> check(Journal& journal) const;
  Result<> checkJob(int format, const JournalJob& job) const;
  bool partlyApplied(const Value& record);
  Result<Text> current(const JournalJob& job);
  FileState compareFile(int format, const JournalJob& job, const Text& now) const;

  Result<Recovery> end(const Journal& journal, const std::string& text);
  Result<Recovery> complete(const Journal& journal, const std::vector<FileState>& found);
  Result<> apply(const JournalJob& job);
  Result<Recovery> undo(const Journal& journal, const std::vector<FileState>& found, const std::string& text);
  Result<std::string> setAside(const std::string& text);
  bool couldBeRead(const JournalJob& job) const;
  void notifyLinks(const Journal& journal, bool written);

  Text read(const std::string& name);
  bool hasText(const std::string& name, const Value& text);
  Result<> write(const std::string& name, std::string_view text);
  Result<> restore(const std::string& name, const Value& text);
  Result<> removed(const std::string& name, const char* else_);

  core::PersistenceFs& fs_;
  host::Clock& clock_;
  Links links_;
};

}  // namespace box
