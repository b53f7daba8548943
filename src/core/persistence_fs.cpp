#include "core/persistence_fs.hpp"

namespace core {

Result<std::string> FolderFs::read(const std::string& name) {
  auto bytes = paths_.read(full(name));
  if (!bytes && !paths_.getInfo(full(name))) return fail("no file: " + name);
  return bytes;
}

bool FolderFs::createDirectory(const std::string& name) {
  if (name.empty() || name[0] == '/' || name.find("..") != std::string::npos) return false;
  if (name.find_first_of("\\:*?\"<>|") != std::string::npos) return false;
  if (std::any_of(name.begin(), name.end(), [](unsigned char c) { return c < 32 || c == 127; })) return false;
  return paths_.createDirectory(full(name));
}

std::string FolderFs::hostPath(const std::string& name) {
  std::string path = full(name);
  std::replace(path.begin() + std::ptrdiff_t(folder_.size()), path.end(), '/', separator_);
  return path;
}

}  // namespace core
