// `EasedValue`: an animated value that starts fast and slows down.
#pragma once

#include <algorithm>

namespace launcher {

class EasedValue {
 public:
  EasedValue() = default;
  explicit EasedValue(float at) : from_(at), to_(at) {}
  void set(float at) {
    from_ = to_ = at;
    age_ = 1;
  }
  void go(float to, float seconds) {
    if (to == to_) return;
    from_ = at();
    to_ = to;
    age_ = 0;
    rate_ = 1 / std::max(seconds, 1e-4f);
  }
  float at() const {
    float left = 1 - age_;
    return to_ + (from_ - to_) * left * left * left;
  }
  float target() const { return to_; }
  bool moving() const { return age_ < 1; }
  bool step(double dt) {  // true: the value has changed
    if (!moving()) return false;
    age_ = std::min(age_ + float(dt) * rate_, 1.f);
    return true;
  }

 private:
  float from_ = 0, to_ = 0, age_ = 1, rate_ = 1;
};

}  // namespace launcher
