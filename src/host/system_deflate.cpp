/*
 * Packs bytes into a zlib stream in one call and unpacks them in steps, with a ceiling on the size
 * of the result. `inflate` feeds input and grows the output round by round until the stream ends,
 * the limit is passed or zlib reports an error.
 */
#include <zlib.h>

#include "host/system.hpp"

namespace host {

std::string deflate(std::string_view bytes) {
  // Room for the worst case; `compress` then replaces `size` with the length it really used.
  uLongf size = compressBound(uLong(bytes.size()));
  std::string packed(size, '\0');
  compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()), uLong(bytes.size()));
  packed.resize(size);
  return packed;
}

Result<std::string> inflate(std::string_view bytes, size_t limit) {
  z_stream stream{};
  if (inflateInit(&stream) != Z_OK) return fail("out of memory");
  // Releases zlib's state on every return below.
  std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, &inflateEnd);
  std::string plain;
  const char* next = bytes.data();
  size_t left = bytes.size();
  while (true) {
    if (stream.avail_in == 0) {  // zlib counts in 32 bits
      stream.next_in = const_cast<Bytef*>(reinterpret_cast<const Bytef*>(next));
      stream.avail_in = uInt(std::min<size_t>(left, 1 << 30));
      next += stream.avail_in;
      left -= stream.avail_in;
    }
    // One byte beyond the limit tells a stream that just fits from one that goes on.
    size_t had = plain.size(), step = std::clamp<size_t>(bytes.size() * 4, 4096, 1 << 24), room = std::min(step, limit - had) + 1;
    // With a limit of 100 the first room is 101: a stream of 100 bytes leaves one free, one of 101
    // fills it and fails.
    plain.resize(had + room);
    stream.next_out = reinterpret_cast<Bytef*>(plain.data() + had);
    stream.avail_out = uInt(room);
    int status = ::inflate(&stream, Z_NO_FLUSH);
    plain.resize(had + room - stream.avail_out);
    // Past this check `had` is at most `limit` in the next round, so `limit - had` cannot wrap
    // around.
    if (plain.size() > limit) return fail("compressed data larger than allowed");
    if (status == Z_STREAM_END) return plain;
    // There was room for output, so Z_BUF_ERROR means that the input has run out. Empty input ends
    // here too.
    if (status != Z_OK) return fail(status == Z_BUF_ERROR ? "compressed data cut short" : "damaged compressed data");
  }
}

}  // namespace host
