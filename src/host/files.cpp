#include "host/files.hpp"

#include <physfs.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <set>
#include <shared_mutex>

#include "host/archive.hpp"

namespace host {
namespace {

namespace fs = std::filesystem;

struct Close {
  void operator()(PHYSFS_File* file) const { PHYSFS_close(file); }
};
using OpenFile = std::unique_ptr<PHYSFS_File, Close>;

std::string failureText() { return PHYSFS_getErrorByCode(PHYSFS_getLastErrorCode()); }

std::string variable(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

std::string userFolder(const std::string& identity) {
  std::string data = variable("XDG_DATA_HOME"), home = variable("HOME");
  if (data.empty() && !home.empty()) data = home + "/.local/share";
  return data.empty() ? "" : data + "/hostkit/" + identity;
}

std::string absolute(const std::string& path) {
  if (path.empty()) return path;
  std::string full = fs::absolute(path).lexically_normal().string();
  while (full.size() > 1 && full.ends_with('/')) full.pop_back();
  return full;
}

std::string parent(const std::string& path) { return fs::path(path).parent_path().string(); }

// The nearest folder above the executable that holds the program's own files; none in a bare run.
std::string findSource(const std::string& executable) {
  std::error_code error;
  for (std::string folder = parent(executable); !folder.empty(); folder = parent(folder)) {
    if (fs::is_directory(folder + "/assets", error)) return folder;
    if (folder == parent(folder)) break;
  }
  return {};
}

// Size and time of an archive, to notice that it was replaced. Folders are read live.
using Stamp = std::pair<uintmax_t, fs::file_time_type::rep>;
Stamp stampOf(const std::string& path) {
  std::error_code error;
  if (!fs::is_regular_file(path, error)) return {};
  return {fs::file_size(path, error), fs::last_write_time(path, error).time_since_epoch().count()};
}

// Limits far above anything that is meant to be mounted: the library takes minutes over tens of thousands of files or folders, and keeps
// the whole path of each folder that a name leads through, so that one name of 64 KB takes 1 GB. The last record of a ZIP tells how many
// names there are; they stand right before it.
constexpr size_t MOST_FILES = 10000, MOST_FOLDERS = 16 << 20,
                 FOLDER = 1000;  // `MOST_FOLDERS` in bytes: each folder's path and `FOLDER` more
bool hasTooManyFiles(const std::string& path) {
  constexpr std::streamoff RECORD = 22, COMMENT = 65535;
  std::ifstream file(path, std::ios::binary | std::ios::ate);
  if (!file) return false;
  const std::streamoff size = file.tellg(), last = std::min(size, RECORD + COMMENT);
  std::string tail(size_t(last), '\0');
  file.seekg(size - last);
  file.read(tail.data(), last);
  const size_t at = tail.rfind("PK\5\6");
  if (at == tail.npos || at + size_t(RECORD) > tail.size()) return false;
  const bool more = at >= 20 && tail.compare(at - 20, 4, "PK\6\7") ==
                                    0;  // a ZIP64 record before it counts past 65,535, and the library believes that one
  const size_t files = littleEndian(tail, at + 10, 2);
  if (more || files > MOST_FILES) return true;
  file.seekg(size - last + std::streamoff(at) - std::streamoff(littleEndian(tail, at + 12, 4)));
  std::string row(46, '\0'), name;
  std::set<std::string> folders;
  for (size_t i = 0, bytes = 0; i < files && file.read(row.data(), std::streamsize(row.size())); ++i) {
    name.resize(littleEndian(row, 28, 2));
    file.read(name.data(), std::streamsize(name.size()));
    file.ignore(std::streamsize(littleEndian(row, 30, 2) + littleEndian(row, 32, 2)));
    for (size_t end; (end = name.find_last_of("/\\")) != name.npos && folders.insert(name.substr(0, end)).second; name.resize(end))
      if ((bytes += end + FOLDER) > MOST_FOLDERS) return true;
  }
  return false;
}

class PhysicalFiles final : public Files {
 public:
  explicit PhysicalFiles(const FilesOptions& options) {
    std::error_code error;
    executable_ = fs::read_symlink("/proc/self/exe", error).string();
    if (error) executable_ = absolute(options.program);
    std::string told = absolute(variable("TARNWICK_SOURCE"));
    source_ = told.empty() ? findSource(executable_) : told;
    packaged_ = told.empty() && !source_.empty() && source_ == parent(executable_);
    save_ = absolute(options.saveFolder.empty() ? userFolder(options.identity) : options.saveFolder);

    PHYSFS_permitSymbolicLinks(1);
    keepToZip();
    writable_ = !save_.empty() && NativeFiles::createFolder(save_) && PHYSFS_mount(save_.c_str(), nullptr, 1);
    mountSource();
  }
  ~PhysicalFiles() override { PHYSFS_deinit(); }

  Result<std::string> read(const std::string& path) override {
    std::shared_lock lock(mounting_);
    auto found = infoOf(path);
    // A folder would read as an empty file, and a pipe would never open.
    if (found && found->type != FileInfo::Type::File) return fail(path + ": is no file");
    OpenFile file(PHYSFS_openRead(path.c_str()));
    if (!file) return fail(path + ": " + failureText());
    PHYSFS_sint64 length = PHYSFS_fileLength(file.get());
    if (length < 0) return fail(path + ": of unknown length");
    std::string bytes;
    while (bytes.size() < size_t(length)) {  // in steps: an archive may claim any length
      size_t had = bytes.size(), step = std::min<size_t>(size_t(length) - had, 1 << 24);
      bytes.resize(had + step);
      if (PHYSFS_readBytes(file.get(), bytes.data() + had, step) != PHYSFS_sint64(step)) return fail(path + ": " + failureText());
    }
    return bytes;
  }

  std::optional<FileInfo> info(const std::string& path) override {
    std::shared_lock lock(mounting_);
    return infoOf(path);
  }

  std::vector<std::string> list(const std::string& folder) override {
    std::shared_lock lock(mounting_);
    std::unique_ptr<char*, decltype(&PHYSFS_freeList)> items(PHYSFS_enumerateFiles(folder.c_str()), &PHYSFS_freeList);
    std::vector<std::string> names;
    for (char** item = items.get(); item && *item; ++item)
      if (**item) names.emplace_back(*item);  // "a//b" in an archive has an empty name: following it would never end
    return names;
  }

  Result<> write(const std::string& path, std::string_view bytes) override {
    std::string place = inSave(path);
    if (place.empty()) return fail(path + ": no place in the save folder");
    return NativeFiles::write(place, bytes);
  }
  bool remove(const std::string& path) override {
    std::string place = inSave(path);
    return !place.empty() && NativeFiles::remove(place);
  }
  bool createFolder(const std::string& path) override {
    std::string place = inSave(path);
    return !place.empty() && NativeFiles::createFolder(place);
  }
  bool move(const std::string& from, const std::string& to) override {
    const std::string old = inSave(from), place = inSave(to);
    std::error_code error;
    if (old.empty() || place.empty() || fs::exists(fs::symlink_status(place, error))) return false;
    fs::rename(old, place, error);
    return !error;
  }

  bool mount(const std::string& archive, const std::string& point, bool first) override {
    std::unique_lock lock(mounting_);  // waits until no file is open: unmounting would take its archive away
    std::string path = archive.starts_with('/') ? absolute(archive) : hostPath(archive);
    Stamp stamp = stampOf(path);
    auto known = find(archive);
    if (known != mounts_.end()) {
      if (known->point != point) return false;
      if (known->path == path && known->stamp == stamp) return true;
      PHYSFS_unmount(known->path.c_str());
      mounts_.erase(known);
    }
    if (path.empty() || PHYSFS_getMountPoint(path.c_str())) return false;
    const auto info = NativeFiles::info(path);
    if (!info || info->type == FileInfo::Type::Other) return false;  // a pipe would never open
    if (info->type == FileInfo::Type::File && hasTooManyFiles(path)) return false;
    if (!first) PHYSFS_unmount(source_.c_str());
    bool done = PHYSFS_mount(path.c_str(), point.c_str(), !first);
    if (!first) mountSource();
    if (done) mounts_.push_back({archive, path, point, stamp});
    return done;
  }

  bool unmount(const std::string& archive) override {
    std::unique_lock lock(mounting_);
    auto known = find(archive);
    if (known == mounts_.end() || !PHYSFS_unmount(known->path.c_str())) return false;
    mounts_.erase(known);
    return true;
  }

  std::string saveFolder() override { return save_; }
  std::string sourceFolder() override { return source_; }
  std::string sourceBase() override { return packaged_ ? source_ : parent(source_); }
  std::string executable() override { return executable_; }
  bool packaged() override { return packaged_; }

 private:
  struct Mount {
    std::string name, path, point;  // `name`: as the caller gave it; `path`: on the host
    Stamp stamp;
  };
  std::vector<Mount>::iterator find(const std::string& name) {
    return std::find_if(mounts_.begin(), mounts_.end(), [&](const Mount& mount) { return mount.name == name; });
  }

  // Mounts nothing but ZIP. Of the kinds that the library knows, only ZIP says how much a file unpacks to; a tiny hostile archive of
  // another kind, named ".zip", could take all the memory there is.
  static void keepToZip() {
    std::vector<std::string> others;
    for (const PHYSFS_ArchiveInfo** kind = PHYSFS_supportedArchiveTypes(); kind && *kind; ++kind)
      if (std::string_view((*kind)->extension) != "ZIP") others.emplace_back((*kind)->extension);
    for (const std::string& kind : others) PHYSFS_deregisterArchiver(kind.c_str());
  }

  void mountSource() {  // searched after everything else
    if (!source_.empty()) PHYSFS_mount(source_.c_str(), nullptr, 1);
  }

  std::optional<FileInfo> infoOf(const std::string& path) const {
    PHYSFS_Stat stat;
    if (!PHYSFS_stat(path.c_str(), &stat)) return {};
    if (stat.filetype == PHYSFS_FILETYPE_SYMLINK) {
      auto target = NativeFiles::info(hostPath(path));
      return target ? target : FileInfo{FileInfo::Type::Other, 0, 0, true};
    }
    FileInfo::Type type = stat.filetype == PHYSFS_FILETYPE_REGULAR     ? FileInfo::Type::File
                          : stat.filetype == PHYSFS_FILETYPE_DIRECTORY ? FileInfo::Type::Folder
                                                                       : FileInfo::Type::Other;
    return FileInfo{type, type == FileInfo::Type::File ? stat.filesize : 0, std::max<PHYSFS_sint64>(stat.modtime, 0)};
  }

  // Where a file of the tree lies on the host; empty when it is inside an archive.
  static std::string hostPath(const std::string& path) {
    const char* holder = PHYSFS_getRealDir(path.c_str());
    if (!holder) return {};
    std::string_view point = PHYSFS_getMountPoint(holder), rest = path;
    while (rest.starts_with('/')) rest.remove_prefix(1);
    while (point.starts_with('/')) point.remove_prefix(1);
    if (rest.starts_with(point)) rest.remove_prefix(point.size());
    return std::string(holder) + "/" + std::string(rest);
  }

  // A host path in the save folder, for exactly the names that can also be read back.
  std::string inSave(const std::string& path) const {
    if (!writable_ || path.find_first_of(std::string_view(":\\\0", 3)) != std::string::npos) return {};
    std::string place = save_;
    for (const fs::path& part : fs::path(path).relative_path()) {
      if (part == "." || part == "..") return {};
      if (!part.empty()) place += "/" + part.string();
    }
    return place == save_ ? "" : place;
  }

  std::string executable_, source_, save_;
  bool packaged_ = false, writable_ = false;
  std::vector<Mount> mounts_;
  std::shared_mutex mounting_;
};

}  // namespace

Result<std::unique_ptr<Files>> openFiles(const FilesOptions& options) {
  if (PHYSFS_isInit()) return fail("the program's files are open already");
  if (!PHYSFS_init(options.program.empty() ? nullptr : options.program.c_str())) return fail(failureText());
  return std::make_unique<PhysicalFiles>(options);
}

}  // namespace host
