// `FolderLock`: lets one window of the program at a time change a folder that several share. The system lifts the lock when the program
// ends, even by a crash.
#pragma once

#include <string>

namespace host {

class FolderLock {
 public:
  // Waits at most `seconds` for another holder. Without a folder, or where files cannot be locked, it counts as ours.
  explicit FolderLock(const std::string& folder, double seconds = 3);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;
  explicit operator bool() const { return ours_; }

 private:
  int file_ = -1;
  bool ours_ = true;
};

// For as long as this process lives, and whatever replaces it: no other process can lock that folder.
void stayIn(const std::string& folder);

}  // namespace host
