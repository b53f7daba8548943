// `FolderLock`: what several windows of the program share is changed by one of them at a time. It ends with the program, however that ends.
#pragma once

#include <string>

namespace host {

class FolderLock {
 public:
  // Waits so long for whoever has it. No folder, or a place that knows no locks: it is ours.
  explicit FolderLock(const std::string& folder, double seconds = 3);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;
  explicit operator bool() const { return ours_; }

 private:
  int file_ = -1;
  bool ours_ = true;
};

// For as long as this process lives, and whatever replaces it: nobody else has that folder to himself.
void stayIn(const std::string& folder);

}  // namespace host
