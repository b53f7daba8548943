/*
 * Works through queued images one at a time: add() ignores a path that is running or waiting, and
 * repeated update() calls drive the job or start the next one. The job object is reused, and its
 * callback reports success or failure through `links_`.
 */
#include "launcher/imports.hpp"

namespace launcher {

bool Imports::has(const std::string& path) const {
  return (busy() && path == path_) || std::find(queue_.begin(), queue_.end(), path) != queue_.end();
}

void Imports::add(std::string path) {
  if (!has(path)) queue_.push_back(std::move(path));
}

void Imports::cancel() {
  if (job_) job_->cancel();
}

bool Imports::update() {
  if (busy()) {
    job_->update();
    return true;
  }
  if (queue_.empty()) return false;
  if (!job_)
    job_ = importer_.newImportJob([this](const std::string& edition, const std::string& message) {
      if (!edition.empty()) return links_.added(edition, path_);
      failure = message;
      if (!job_->edition.empty()) failures[job_->edition] = message;
      links_.failed(message);
    });
  path_ = std::move(queue_.front());
  queue_.pop_front();
  failure.clear();
  job_->start(path_);
  // A new attempt clears the edition's old failure. If the job already ended within start(), its
  // fresh message has to stay.
  failures.erase(job_->busy ? job_->edition : "");
  return true;
}

}  // namespace launcher
