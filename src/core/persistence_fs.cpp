/*
 * Keeps file access inside one folder. Each operation has `full` turn the relative name into a
 * path first; an empty path means refusal, which the method reports in its own way, and any other
 * path goes on to `paths_`.
 */
#include "core/persistence_fs.hpp"

namespace core {

std::string FolderFs::full(const std::string& name) const {
  if (folder_.empty() || name.find('\0') != name.npos) return {};
  // Both slashes split on every host, so "a\..\b" is refused like "a/../b". Only a whole part
  // equal to ".." counts: "a..b" passes.
  for (size_t from = 0, end = 0; end < name.size(); from = end + 1) {
    end = std::min(name.find_first_of("/\\", from), name.size());
    if (name.compare(from, end - from, "..") == 0) return {};
  }
  // The empty name stands for the folder itself.
  return name.empty() ? folder_ : folder_ + separator_ + name;
}

std::optional<PersistenceFs::Info> FolderFs::getInfo(const std::string& name) {
  std::string path = full(name);
  return path.empty() ? std::nullopt : paths_.getInfo(path);
}

std::vector<std::string> FolderFs::getDirectoryItems(const std::string& name) {
  std::string path = full(name);
  return path.empty() ? std::vector<std::string>() : paths_.getDirectoryItems(path);
}

static auto refused(const std::string& folder, const std::string& name) {
  return fail(folder.empty() ? "not available: this system names no folder for saves" : "no name of a file: " + name);
}

Result<> FolderFs::write(const std::string& name, std::string_view bytes) {
  std::string path = full(name);
  if (path.empty()) return refused(folder_, name);
  return paths_.write(path, bytes);
}

Result<std::string> FolderFs::read(const std::string& name) {
  std::string path = full(name);
  if (path.empty()) return refused(folder_, name);
  auto bytes = paths_.read(path);
  // Checked only after a failed read: a missing file is reported by its relative name, other
  // errors keep their own text.
  if (!bytes && !paths_.getInfo(path)) return fail("no file: " + name);
  return bytes;
}

bool FolderFs::remove(const std::string& name) {
  std::string path = full(name);
  return !path.empty() && paths_.remove(path);
}

bool FolderFs::createDirectory(const std::string& name) {
  // Stricter than `full`, which lets these characters through for the other operations.
  if (name.empty() || name[0] == '/' || name.find_first_of("\\:*?\"<>|") != std::string::npos) return false;
  if (std::any_of(name.begin(), name.end(), [](unsigned char c) { return c < 32 || c == 127; })) return false;
  std::string path = full(name);
  return !path.empty() && paths_.createDirectory(path);
}

std::string FolderFs::hostPath(const std::string& name) {
  std::string path = full(name);
  if (path.empty()) return {};
  // Starts behind `folder_`, which keeps the spelling it was given.
  std::replace(path.begin() + std::ptrdiff_t(folder_.size()), path.end(), '/', separator_);
  return path;
}

}  // namespace core
