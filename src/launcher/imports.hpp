// `Imports`: cartridge images on their way onto the shelf, one at a time.
#pragma once

#include <deque>
#include <map>

#include "import/importer.hpp"

namespace launcher {

class Imports {
 public:
  struct Links {
    std::function<void(const std::string& edition, const std::string& path)> added;
    std::function<void(const std::string& message)> failed;
  };
  Imports(import::Importer& importer, Links links) : importer_(importer), links_(std::move(links)) {}

  void add(std::string path);
  bool update();  // true: something changed
  void cancel();  // the one that runs; the next has its turn
  bool busy() const { return job_ && job_->busy; }
  bool has(const std::string& path) const;  // on its way
  const import::ImportJob* job() const { return job_.get(); }
  size_t waiting() const { return queue_.size(); }

  std::string failure;                                       // of the newest one, until the next start
  std::map<std::string, std::string, std::less<>> failures;  // by edition, where it was known

 private:
  import::Importer& importer_;
  Links links_;
  std::unique_ptr<import::ImportJob> job_;
  std::deque<std::string> queue_;
  std::string path_;
};

}  // namespace launcher
