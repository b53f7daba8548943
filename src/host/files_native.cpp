/*
 * Reads, writes, lists and removes files through std::filesystem and standard streams, with paths
 * and names as UTF-8 strings. Errors come back as values: `read`, `write` and `syncToDisk` carry a
 * message built from an error number, the rest have none to give. `syncToDisk` asks the system
 * directly and belongs after `write`, which only hands the bytes over.
 */
#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <fstream>

#include "host/files.hpp"

namespace host {
namespace {

namespace fs = std::filesystem;

fs::path native(std::string_view path) { return {std::u8string(path.begin(), path.end())}; }
std::string utf8(const fs::path& path) {
  std::u8string text = path.u8string();
  return {text.begin(), text.end()};
}

// A stream may fail without setting `errno`; 0 would read as success, so it becomes EIO.
tl::unexpected<std::string> failure(const std::string& path, int error) {
  return fail(path + ": " + std::generic_category().message(error ? error : EIO));
}

// The file clock may count from another epoch than Unix. Rounds down: half a second before 1970
// gives -1.
int64_t unixTime(fs::file_time_type time) {
  return std::chrono::floor<std::chrono::seconds>(std::chrono::file_clock::to_sys(time)).time_since_epoch().count();
}

// Opening a pipe could wait for ever.
bool isPipe(const std::string& path) {
  std::error_code error;
  return fs::is_fifo(native(path), error);
}

}  // namespace

Result<std::string> NativeFiles::read(const std::string& path) {
  std::error_code error;
  if (fs::is_directory(native(path), error)) return failure(path, EISDIR);
  if (isPipe(path) || fs::is_character_file(native(path), error)) return fail(path + ": is no file");  // a device never ends
  errno = 0;
  std::ifstream in(native(path), std::ios::binary);
  if (!in) return failure(path, errno);
  uintmax_t size = fs::file_size(native(path), error);
  // A file of 100 bytes is asked for 101, so the first read comes back short and ends the loop.
  // The size is only a hint: if the file has grown, the loop goes on.
  size_t step = error ? 4096 : size_t(std::min<uintmax_t>(size, 1 << 24)) + 1;  // one more, so that the end is noticed at once
  std::string bytes;
  while (in) {
    size_t had = bytes.size();
    bytes.resize(had + step);
    in.read(bytes.data() + had, std::streamsize(step));
    bytes.resize(had + size_t(in.gcount()));
  }
  if (in.bad()) return failure(path, errno);
  return bytes;
}

Result<> NativeFiles::write(const std::string& path, std::string_view bytes) {
  if (isPipe(path)) return fail(path + ": is no file");
  errno = 0;
  std::ofstream out(native(path), std::ios::binary | std::ios::trunc);
  if (out) out.write(bytes.data(), std::streamsize(bytes.size()));
  int error = errno;
  out.close();  // a full disk may show only here
  if (!out) return failure(path, error ? error : errno);
  return {};
}

Result<> NativeFiles::syncToDisk(const std::string& path) {
  int file = open(path.c_str(), O_WRONLY | O_CLOEXEC);
  bool done = file >= 0 && (fsync(file) == 0 || errno == EINVAL);  // some file systems do not support it
  // Kept now, because `close` may overwrite `errno`.
  int error = errno;
  if (file >= 0) close(file);
  return done ? Result<>() : failure(path, error);
}

std::optional<FileInfo> NativeFiles::info(const std::string& path) {
  std::error_code error;
  fs::path place = native(path);
  fs::file_status status = fs::status(place, error);
  // `status` follows a link and `symlink_status` does not: a link to a folder is a Folder with the
  // link flag set.
  bool link = fs::is_symlink(fs::symlink_status(place, error));
  if (!fs::exists(status)) {
    if (link) return FileInfo{FileInfo::Type::Other, 0, 0, true};  // the link points nowhere
    return {};
  }
  FileInfo info{FileInfo::Type::Other, 0, 0, link};
  if (fs::is_directory(status)) info.type = FileInfo::Type::Folder;
  if (fs::is_regular_file(status)) {
    info.type = FileInfo::Type::File;
    if (uintmax_t size = fs::file_size(place, error); !error) info.size = int64_t(size);
  }
  if (auto time = fs::last_write_time(place, error); !error) info.modified = unixTime(time);
  return info;
}

std::vector<std::string> NativeFiles::list(const std::string& folder) {
  std::vector<std::string> names;
  std::error_code error;
  for (fs::directory_iterator at(native(folder), error), end; !error && at != end; at.increment(error))
    names.push_back(utf8(at->path().filename()));
  // The system lists a folder in no fixed order.
  std::sort(names.begin(), names.end());
  return names;
}

bool NativeFiles::createFolder(const std::string& path) {
  std::error_code error;
  fs::create_directories(native(path), error);
  // `create_directories` returns false for a folder that was there already, so the outcome is
  // looked up instead.
  return fs::is_directory(native(path), error);
}

bool NativeFiles::remove(const std::string& path) {
  std::error_code error;
  return fs::remove(native(path), error);
}

bool NativeFiles::removeTree(const std::string& path) {
  std::error_code error;
  // A path that does not exist is no error here, while `remove` returns false for it.
  fs::remove_all(native(path), error);
  return !error;
}

}  // namespace host
