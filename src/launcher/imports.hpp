// `Imports`: a queue of cartridge images to import, one at a time.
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
  bool update();  // true: something has changed
  void cancel();  // cancels the current import; the next one starts
  bool busy() const { return job_ && job_->busy; }
  bool has(const std::string& path) const;  // running or waiting
  const import::ImportJob* job() const { return job_.get(); }
  size_t waiting() const { return queue_.size(); }

  std::string failure;                                       // message of the last failed import, until the next one starts
  std::map<std::string, std::string, std::less<>> failures;  // by edition, if it was recognised

 private:
  import::Importer& importer_;
  Links links_;
  std::unique_ptr<import::ImportJob> job_;
  std::deque<std::string> queue_;
  std::string path_;
};

}  // namespace launcher
