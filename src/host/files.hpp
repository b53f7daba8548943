// `Files`: the program's files as one tree: mounts made `first`, the save folder, other mounts, the program's own files. Writing goes to
// the save folder only. Paths with ".." never leave the tree. Reading works on any thread.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/result.hpp"

namespace host {

// Without the folders before it, whichever machine wrote them.
inline std::string_view fileName(std::string_view path) { return path.substr(path.find_last_of("/\\") + 1); }

struct FileInfo {
  enum class Type { File, Folder, Other } type;
  int64_t size = 0, modified = 0;  // bytes; seconds since 1970
  bool link = false;               // a symbolic link; all else is about what it points at
};

class Files {
 public:
  virtual ~Files() = default;
  virtual Result<std::string> read(const std::string& path) = 0;  // a missing file and an unreadable one differ in `info`
  virtual std::optional<FileInfo> info(const std::string& path) = 0;
  virtual std::vector<std::string> list(const std::string& folder) = 0;         // merged, sorted by bytes, no doubles
  virtual Result<> write(const std::string& path, std::string_view bytes) = 0;  // true only after every byte and the close
  virtual bool remove(const std::string& path) = 0;                             // a file or an empty folder
  virtual bool createFolder(const std::string& path) = 0;                       // parents too
  // A file, or a folder with all that is in it, within the save folder; all of it or nothing. False where something stands already.
  virtual bool move(const std::string&, const std::string&) { return false; }
  // A folder or ZIP: a host path, or a path in this tree. Again at the same point: success, and mounted anew when the
  // archive changed. Nothing can stand at two points.
  virtual bool mount(const std::string& archiveOrFolder, const std::string& point, bool first = false) = 0;
  virtual bool unmount(const std::string& archiveOrFolder) = 0;

  virtual std::string saveFolder() = 0;    // host paths from here on
  virtual std::string sourceFolder() = 0;  // the program's own files: `TARNWICK_SOURCE`, else found from the executable upwards
  virtual std::string sourceBase() = 0;    // the folder that holds the source folder or the packaged program
  virtual std::string executable() = 0;
  virtual bool packaged() = 0;  // the program's files lie right beside the executable
};

struct FilesOptions {
  std::string identity = "kivvet-keep";
  std::string saveFolder = {};  // empty: the user's data folder
  std::string program = {};     // argv[0]
};
Result<std::unique_ptr<Files>> openFiles(const FilesOptions& options);  // one at a time in a process

// Host paths outside the tree, UTF-8.
struct NativeFiles {
  static Result<std::string> read(const std::string& path);
  static Result<> write(const std::string& path, std::string_view bytes);
  static Result<> syncToDisk(const std::string& path);  // makes sure that what was written there outlasts a power cut
  static std::optional<FileInfo> info(const std::string& path);
  static std::vector<std::string> list(const std::string& folder);
  static bool createFolder(const std::string& path);
  static bool remove(const std::string& path);      // a file or an empty folder
  static bool removeTree(const std::string& path);  // links go, what they point at stays
};

}  // namespace host
