// `OggReader`: Ogg Vorbis, decoded piece by piece from bytes in memory.
#pragma once

#include <memory>

#include "host/sound_data.hpp"

namespace host {

class OggReader {
 public:
  static std::unique_ptr<OggReader> open(std::shared_ptr<const std::string> bytes);  // null: not Ogg Vorbis, or more than two channels
  ~OggReader();

  int rate() const { return rate_; }
  int channels() const { return channels_; }
  size_t frames() const { return frames_; }
  SoundData read(size_t frames);  // fewer at the end, and then none
  void seek(size_t frame);

 private:
  struct File;
  OggReader();
  std::unique_ptr<File> file_;
  int rate_ = 0, channels_ = 0;
  size_t frames_ = 0;
};

}  // namespace host
