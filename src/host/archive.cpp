/*
 * Unpacks a ZIP archive held in memory, and separately gives a file the right to run. unzip finds
 * the end record, walks the central directory that it points to, and checks the offsets, name and
 * size of an entry before unpacking it. The first entry that fails ends the call with an error, so
 * a caller gets the whole list or nothing. unzip itself writes nothing to disk.
 */
#include "host/archive.hpp"

#include <zlib.h>

#include <filesystem>

namespace host {

size_t littleEndian(std::string_view bytes, size_t at, size_t count) {
  size_t value = 0;
  // Goes from the last byte to the first: 34 12 gives 0x12, then 0x1234. The caller must make sure
  // that the bytes are there.
  for (size_t i = count; i-- > 0;) value = value << 8 | uint8_t(bytes[at + i]);
  return value;
}

static bool staysInside(std::string_view path) {
  // The length 3 is given because the set holds a zero byte, at which a plain literal would end.
  if (path.empty() || path[0] == '/' || path.find_first_of(std::string_view("\\:\0", 3)) != path.npos) return false;
  // The end is included, so a slash at the end leaves an empty part and the path is refused.
  for (size_t start = 0, end; start <= path.size(); start = end + 1) {
    end = std::min(path.find('/', start), path.size());
    const std::string_view part = path.substr(start, end - start);
    if (part.empty() || part == "." || part == "..") return false;
  }
  return true;
}

static Result<std::string> unpacked(std::string_view packed, size_t method, size_t size) {
  constexpr size_t STORED = 0, DEFLATED = 8;
  if (method == STORED && packed.size() == size) return std::string(packed);
  if (method != DEFLATED) return fail("the archive is packed in an unknown way");
  z_stream stream{};
  // Negative window bits mean a bare deflate stream without a zlib header, which is what ZIP
  // holds.
  if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) return fail("out of memory");
  std::string plain(size + 1, '\0');  // one byte more, to tell whether the stream goes on
  stream.next_in = const_cast<Bytef*>(reinterpret_cast<const Bytef*>(packed.data()));
  stream.avail_in = uInt(packed.size());
  stream.next_out = reinterpret_cast<Bytef*>(plain.data());
  stream.avail_out = uInt(plain.size());
  const int status = ::inflate(&stream, Z_FINISH);
  const size_t made = stream.total_out;
  inflateEnd(&stream);
  if (status != Z_STREAM_END || made != size) return fail("the archive is damaged");
  plain.resize(size);
  return plain;
}

Result<std::vector<ArchivedFile>> unzip(std::string_view bytes, size_t limit) {
  constexpr size_t TAIL = 22, ROW = 46, HEAD = 30, LINK = 0xA, MOST = 0xFFFFFFFF;
  const auto damaged = fail("the archive is damaged");
  const size_t end = bytes.rfind("PK\5\6");
  if (bytes.size() > MOST || end == bytes.npos || end + TAIL > bytes.size()) return damaged;
  std::vector<ArchivedFile> files;
  size_t at = littleEndian(bytes, end + 16, 4);
  for (size_t i = littleEndian(bytes, end + 10, 2); i > 0; --i) {
    if (at + ROW > end || bytes.substr(at, 4) != "PK\1\2") return damaged;
    const size_t packed = littleEndian(bytes, at + 20, 4), size = littleEndian(bytes, at + 24, 4), name = littleEndian(bytes, at + 28, 2),
                 head = littleEndian(bytes, at + 42, 4);
    if (at + ROW + name > end || head + HEAD > end) return damaged;
    const std::string_view path = bytes.substr(at + ROW, name);
    // The upper half of the external attributes can hold a Unix mode, whose top four bits are the
    // type of file: 0xA1FF >> 12 is 0xA, a symbolic link.
    const bool link = littleEndian(bytes, at + 40, 2) >> 12 == LINK;
    // The lengths of name and extra field come from the local header, as they may differ from
    // those in the directory.
    const size_t data = head + HEAD + littleEndian(bytes, head + 26, 2) + littleEndian(bytes, head + 28, 2);
    const size_t method = littleEndian(bytes, at + 10, 2);
    // Moves on before folders are skipped below; otherwise the next turn would read the same row
    // again.
    at += ROW + name + littleEndian(bytes, at + 30, 2) + littleEndian(bytes, at + 32, 2);
    if (path.ends_with('/') && size == 0) continue;
    if (link || !staysInside(path)) return fail("the archive leads out of itself");
    // data is compared first, because end - data would wrap around if data lay beyond end.
    if (data > end || packed > end - data) return damaged;
    if (size > limit) return fail("the archive is larger than allowed");
    // The limit is for all files together: of 100, a file of 60 leaves 40, and a file of 50 then
    // fails before memory is taken for it.
    limit -= size;
    auto plain = unpacked(bytes.substr(data, packed), method, size);
    if (!plain) return fail(plain.error());
    files.push_back({std::string(path), std::move(*plain)});
  }
  return files;
}

Result<> allowToRun(const std::string& path) {
  using std::filesystem::perms;
  std::error_code error;
  // Replaces the present permissions with 0755. Given an error code, the call reports a failed
  // change through it and does not throw.
  std::filesystem::permissions(path, perms::owner_all | perms::group_read | perms::group_exec | perms::others_read | perms::others_exec,
                               error);
  return error ? fail(error.message()) : Result<>();
}

}  // namespace host
