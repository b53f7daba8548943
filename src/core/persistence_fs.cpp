#include "core/persistence_fs.hpp"

namespace core {

static const char* const NO_FOLDER = "not available: this system names no folder for saves";

std::vector<std::string> FolderFs::getDirectoryItems(const std::string& name) {
  return missing() ? std::vector<std::string>() : paths_.getDirectoryItems(full(name));
}

Result<> FolderFs::write(const std::string& name, std::string_view bytes) {
  if (missing()) return fail(NO_FOLDER);
  return paths_.write(full(name), bytes);
}

Result<std::string> FolderFs::read(const std::string& name) {
  if (missing()) return fail(NO_FOLDER);
  auto bytes = paths_.read(full(name));
  if (!bytes && !paths_.getInfo(full(name))) return fail("no file: " + name);
  return bytes;
}

bool FolderFs::createDirectory(const std::string& name) {
  if (missing() || name.empty() || name[0] == '/' || name.find("..") != std::string::npos) return false;
  if (name.find_first_of("\\:*?\"<>|") != std::string::npos) return false;
  if (std::any_of(name.begin(), name.end(), [](unsigned char c) { return c < 32 || c == 127; })) return false;
  return paths_.createDirectory(full(name));
}

std::string FolderFs::hostPath(const std::string& name) {
  if (missing()) return {};
  std::string path = full(name);
  std::replace(path.begin() + std::ptrdiff_t(folder_.size()), path.end(), '/', separator_);
  return path;
}

}  // namespace core
