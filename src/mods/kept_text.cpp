/*
 * Writes texts by way of a staged copy beside the real file. writeKept stages the text, checks it
 * by reading it back, writes the real file and then drops the copy. readKept prefers a whole
 * staged copy and otherwise takes the real file.
 */
#include "mods/kept_text.hpp"

namespace mods {

static constexpr std::string_view STAGED = ".tmp";

bool isStaged(std::string_view name) { return name.ends_with(STAGED); }

// The staged copy begins with its length, so that a torn one is told from a whole one.
static std::optional<std::string> readStaged(core::PersistenceFs& fs, const std::string& path) {
  auto staged = fs.read(path + std::string(STAGED));
  if (!staged) return {};
  size_t line = staged->find('\n');
  // "hello" is staged as "5", a line break and the text; if only "hel" arrived, 3 differs from 5
  // and the copy is ignored.
  if (line == staged->npos || staged->substr(0, line) != std::to_string(staged->size() - line - 1)) return {};
  return staged->substr(line + 1);
}

std::optional<std::string> readKept(core::PersistenceFs& fs, const std::string& path) {
  if (auto staged = readStaged(fs, path)) return staged;  // the write that followed was interrupted
  auto text = fs.read(path);
  return text ? std::optional(std::move(*text)) : std::nullopt;
}

bool writeKept(core::PersistenceFs& fs, const std::string& path, std::string_view text) {
  std::string staged = path + std::string(STAGED);
  fs.createDirectory(path.substr(0, path.rfind('/')));
  if (!fs.write(staged, std::to_string(text.size()) + "\n" + std::string(text)) || readStaged(fs, path) != text) {
    fs.remove(staged);
    return false;
  }
  if (!fs.write(path, text)) return true;  // the staged copy is read instead
  auto back = fs.read(path);
  if (back && *back == text) fs.remove(staged);
  return true;
}

bool eraseKept(core::PersistenceFs& fs, const std::string& path) {
  // Both files must go, as a staged copy left behind would bring the erased text back.
  bool staged = fs.remove(path + std::string(STAGED));
  return fs.remove(path) || staged;
}

size_t sizeKept(core::PersistenceFs& fs, const std::string& folder) {
  size_t bytes = 0;
  for (const std::string& name : fs.getDirectoryItems(folder)) {
    const std::string path = std::string(folder).append("/").append(name);
    // A file of 5000 bytes counts as 8192, and leftover staged copies count too.
    if (auto info = fs.getInfo(path)) bytes += info->folder ? sizeKept(fs, path) : spaceOf(size_t(info->size));
  }
  return bytes;
}

}  // namespace mods
