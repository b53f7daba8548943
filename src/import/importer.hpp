// `Importer`: recognises cartridge images and turns them into ROM caches. A new cache grows beside the old one and replaces it once it is
// whole: a failure leaves the edition as it was.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/clock.hpp"
#include "import/cache_fs.hpp"
#include "import/manifest.hpp"
#include "import/readers.hpp"

namespace import {

class Importer;

class ImportJob {
 public:
  // Called once for each start: the edition, or none and what is wrong.
  using Done = std::function<void(const std::string& edition, const std::string& message)>;

  bool start(const std::string& file);  // a host path, or one below `roms/` or `assets/practice/`. False while busy.
  void update();                        // once a frame: some 8 ms of work
  void cancel();                        // the edition stays as it was, and `Done` is not called
  ~ImportJob() { cancel(); }

  bool busy = false;
  double progress = 0;  // 0…1
  std::string step;     // the file being written
  std::string message;  // what went wrong last
  std::string edition;

 private:
  friend class Importer;
  ImportJob(Importer& importer, Done done) : importer_(importer), done_(std::move(done)) {}
  void fail(const std::string& what);
  void check();
  void write();

  Importer& importer_;
  Done done_;
  std::string image_, sha1_;
  const Manifest* manifest_ = nullptr;
  const Manifest::Revision* revision_ = nullptr;
  std::vector<CacheFile> files_;
  std::optional<Readers> readers_;
  size_t checked_ = 0, written_ = 0;
};

class Importer {
 public:
  Importer(host::Files& files, core::GameVersion& versions, host::Clock& clock);

  bool cacheReady(std::string_view edition);
  struct Info {
    std::string edition, revision, sha1;
  };
  std::optional<Info> cacheInfo(std::string_view edition);
  std::unique_ptr<ImportJob> newImportJob(ImportJob::Done done);

  struct Found {
    std::string path, name;
    std::string edition, revision;  // empty: not a cartridge image that any manifest knows
  };
  std::vector<Found> inbox();  // `roms/` in the save folder, then the practice images

  void onImported(std::function<void(const std::string& edition)> action) { imported_.push_back(std::move(action)); }
  const Manifests& manifests() const { return manifests_; }
  CacheFs& cache() { return cache_; }

 private:
  friend class ImportJob;
  void deleteLeftovers(std::string_view edition);  // deletes caches that were never finished or have been replaced
  bool replace(std::string_view edition);          // puts the new cache into its place: all of it, or nothing changes
  void undoInterruptedReplace(std::string_view edition);

  host::Files& files_;
  core::GameVersion& versions_;
  host::Clock& clock_;
  Manifests manifests_;
  CacheFs cache_;
  std::vector<std::function<void(const std::string&)>> imported_;
  struct Hashed {
    int64_t size, modified;
    std::string sha1;
  };
  std::map<std::string, Hashed> hashed_;
};

}  // namespace import
