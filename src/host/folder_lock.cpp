/*
 * Takes an exclusive `flock` on a folder, trying again every 10 ms until the time is up; closing
 * the descriptor gives it back.
 */
#include "host/folder_lock.hpp"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <thread>

namespace host {

FolderLock::FolderLock(const std::string& folder, double seconds) {
  static constexpr std::chrono::milliseconds PAUSE(10);
  if (!folder.empty()) file_ = open(folder.c_str(), O_RDONLY | O_CLOEXEC);
  if (file_ < 0) return;
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  while (flock(file_, LOCK_EX | LOCK_NB) != 0) {
    if (errno == EINTR) continue;
    ours_ = errno != EWOULDBLOCK;
    if (ours_ || std::chrono::steady_clock::now() >= end) return;
    std::this_thread::sleep_for(PAUSE);
  }
  ours_ = true;
}

FolderLock::~FolderLock() {
  if (file_ >= 0) close(file_);
}

void stayIn(const std::string& folder) {
  // The descriptor stays open and has no O_CLOEXEC, so the shared lock lasts through an exec.
  if (const int file = open(folder.c_str(), O_RDONLY); file >= 0) (void)flock(file, LOCK_SH | LOCK_NB);
}

}  // namespace host
