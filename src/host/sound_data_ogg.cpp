/*
 * Lets the vorbisfile library read a song from memory and hands out 16-bit frames on request.
 * `open` gives the library callbacks over the shared bytes and checks that all joined streams have
 * one format; `read` and `seek` then move the single position that the library keeps. Nothing here
 * locks, so one reader serves one thread at a time.
 */
#include "host/sound_data_ogg.hpp"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <bit>

namespace host {

// The library keeps a pointer to this struct for its callbacks, so it lives on the heap at a fixed
// address.
struct OggReader::File {
  ~File() {
    // After a failed open the library has already cleaned up, so only a successful one is undone.
    // `bytes` still exists here, as members go after this body.
    if (open) ov_clear(&vorbis);
  }
  std::shared_ptr<const std::string> bytes;
  size_t at = 0;
  OggVorbis_File vorbis{};
  bool open = false;
};

OggReader::OggReader() : file_(std::make_unique<File>()) {}
OggReader::~OggReader() = default;

// Songs may be several files joined together. The library recurses from one into the next: thousands would use up the stack.
static bool endless(std::string_view bytes) {
  constexpr int MOST = 100;
  int begun = 0;
  // Byte 5 of a page holds its flags: 2 counts as a begun stream, 0 and 4 do not.
  for (size_t at = bytes.find("OggS"); at != bytes.npos && at + 5 < bytes.size(); at = bytes.find("OggS", at + 4))
    begun += bytes[at + 5] >> 1 & 1;  // the first page of one
  return begun > MOST;
}

std::unique_ptr<OggReader> OggReader::open(std::shared_ptr<const std::string> bytes) {
  if (endless(*bytes)) return nullptr;
  static constexpr ov_callbacks CALLBACKS{
      [](void* to, size_t size, size_t count, void* from) -> size_t {
        auto* file = static_cast<File*>(from);
        size_t length = std::min(size * count, file->bytes->size() - file->at);
        std::memcpy(to, file->bytes->data() + file->at, length);
        file->at += length;
        return size ? length / size : 0;
      },
      [](void* from, ogg_int64_t offset, int whence) {
        auto* file = static_cast<File*>(from);
        int64_t size = int64_t(file->bytes->size());
        int64_t to = offset + (whence == SEEK_SET ? 0 : whence == SEEK_CUR ? int64_t(file->at) : size);
        // The end itself is a valid place: the library seeks there to learn the length.
        if (to < 0 || to > size) return -1;
        file->at = size_t(to);
        return 0;
      },
      nullptr,
      [](void* from) { return long(static_cast<File*>(from)->at); },
  };
  std::unique_ptr<OggReader> reader(new OggReader);
  File& file = *reader->file_;
  file.bytes = std::move(bytes);
  if (ov_open_callbacks(&file, &file.vorbis, nullptr, 0, CALLBACKS) != 0) return nullptr;
  file.open = true;
  const vorbis_info& first = *ov_info(&file.vorbis, 0);
  for (int i = 0; i < ov_streams(&file.vorbis); ++i) {  // songs may be several files joined together
    const vorbis_info& info = *ov_info(&file.vorbis, i);
    // `read` puts all streams into one buffer with a single rate and channel count, so they have
    // to agree.
    if (info.channels > 2 || info.channels != first.channels || info.rate != first.rate || info.rate <= 0) return nullptr;
  }
  reader->rate_ = int(first.rate);
  reader->channels_ = first.channels;
  reader->frames_ = size_t(std::max<ogg_int64_t>(0, ov_pcm_total(&file.vorbis, -1)));
  return reader;
}

SoundData OggReader::read(size_t frames) {
  SoundData data{rate_, channels_, {}};
  data.samples.resize(frames * channels_);
  char* to = reinterpret_cast<char*>(data.samples.data());
  size_t filled = 0, size = data.samples.size() * sizeof(int16_t);
  // One `ov_read` often gives fewer bytes than asked for, so it is repeated until the buffer is
  // full, the song ends or an error other than a hole comes up.
  while (filled < size) {
    int stream = 0;
    long count = ov_read(&file_->vorbis, to + filled, int(std::min<size_t>(size - filled, 65536)), std::endian::native == std::endian::big,
                         sizeof(int16_t), 1, &stream);
    if (count == OV_HOLE) continue;  // a damaged page: go on behind it
    if (count <= 0) break;
    filled += size_t(count);
  }
  data.samples.resize(filled / sizeof(int16_t));
  return data;
}

void OggReader::seek(size_t frame) { ov_pcm_seek(&file_->vorbis, ogg_int64_t(frame)); }

}  // namespace host
