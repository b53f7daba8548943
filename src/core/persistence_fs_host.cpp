/*
 * Passes host paths to the native file functions as they are, without the name checks of
 * `FolderFs`. It adds a fixed order for listings and a sync after writing.
 */
#include "core/persistence_fs.hpp"
#include "host/files.hpp"

namespace core {

using host::NativeFiles;

std::optional<PersistenceFs::Info> HostPaths::getInfo(const std::string& path) {
  auto info = NativeFiles::info(path);
  if (!info) return {};
  return Info{info->type == host::FileInfo::Type::Folder, info->size, info->modified};
}

std::vector<std::string> HostPaths::getDirectoryItems(const std::string& path) {
  auto items = NativeFiles::list(path);
  std::sort(items.begin(), items.end());
  return items;
}

Result<std::string> HostPaths::read(const std::string& path) { return NativeFiles::read(path); }
Result<> HostPaths::write(const std::string& path, std::string_view bytes) {
  auto written = NativeFiles::write(path, bytes);
  // Success needs both steps: a failed write returns its own error and skips the sync, and a
  // failed sync fails the write.
  return written ? NativeFiles::syncToDisk(path) : written;
}
bool HostPaths::remove(const std::string& path) { return NativeFiles::remove(path); }
bool HostPaths::createDirectory(const std::string& path) { return NativeFiles::createFolder(path); }

}  // namespace core
