// A file descriptor that closes itself.
#pragma once

#include <unistd.h>

#include <utility>

namespace host {

class Handle {
 public:
  Handle() = default;
  explicit Handle(int number) : number_(number) {}
  Handle(Handle&& o) noexcept : number_(std::exchange(o.number_, -1)) {}
  Handle& operator=(Handle&& o) noexcept {
    // Swapping hands the old descriptor to `o`, which closes it when it ends: at once for a
    // temporary, so `pipe = Handle()` closes the pipe.
    std::swap(number_, o.number_);
    return *this;
  }
  ~Handle() {
    if (number_ >= 0) close(number_);
  }
  int get() const { return number_; }
  explicit operator bool() const { return number_ >= 0; }

 private:
  int number_ = -1;
};

}  // namespace host
