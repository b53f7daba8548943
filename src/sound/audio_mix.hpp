// `AudioMix`: whether other programs go on sounding beside the game, where the system offers the choice.
#pragma once

#include <optional>

#include "host/audio.hpp"

namespace sound {

class AudioMix {
 public:
  explicit AudioMix(host::Audio* audio) : audio_(audio) {}
  bool set(bool mix) {  // false: nothing changed
    if (current_ == mix || !audio_ || !audio_->mixWithOthers(mix)) return false;
    current_ = mix;
    return true;
  }
  std::optional<bool> current() const { return current_; }

 private:
  host::Audio* audio_;
  std::optional<bool> current_;
};

}  // namespace sound
